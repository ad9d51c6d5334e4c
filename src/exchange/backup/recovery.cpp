// Writes what can still be read of a damaged database into a text file, from which a new company is restored.
#include "blocks/LockDatesBlock.h"
#include "core/namelist.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/engine/damage.h"
#include "database/engine/needs.h"
#include "database/engine/widening.h"
#include "database/records/fileform.h"
#include "database/records/records.h"
#include "definitions/needs.h"
#include "exchange/backup/agreement.h"
#include "exchange/backup/backup.h"
#include "exchange/backup/door.h"
#include "exchange/backup/sections.h"
#include "exchange/backup/statistics.h"
#include "exchange/sectionnames.h"
#include "exchange/text/form.h"
#include "exchange/text/references.h"
#include "messages/Import.h"
#include "output/needs.h"
#include "output/runs.h"
#include "output/writer.h"
#include "registers/ItemStatusVc.h"
#include "registers/SerialStatusVc.h"

#include <algorithm>
#include <map>
#include <optional>

namespace {

// The order in which registers and settings are written: first everything that a backup always has, then the others,
// such as statistics.
class Places {
public:
  Places() {
    ForEachOfBackup([this](BlockNumber number) { add(number, true); }, [this](Register number) { add(number, false); });
    for (Register number = 1; number <= LastRegister; number++)
      if (ComesWithBackup(number) || IsStatistics(number) || Agreement::has(number)) add(number, false);
  }
  int of(std::int16_t number, bool isBlock) const {
    const auto found = places_.find({isBlock, number});
    return found == places_.end() ? -1 : found->second;
  }

private:
  void add(std::int16_t number, bool isBlock) {
    places_.try_emplace({isBlock, number}, static_cast<int>(places_.size()));
  }

  std::map<std::pair<bool, std::int16_t>, int> places_;
};

class Recovery {
public:
  void run() {
    const Places places;
    // The records with serial numbers wait here until everything has been read. If some of them are lost, the others
    // may be wrong. Then it is better not to write them, if the import can compute them from the documents.
    std::vector<std::pair<StoredVersion, std::string>> units;
    const Recovered left = D4RecoverNewest(
        [&](std::int16_t number, bool isBlock) { return places.of(number, isBlock); },
        [&](const StoredVersion &version) {
          if (version.isBlock)
            writeBlock(version);
          else if (version.number == SerialStatusVc::number)
            units.emplace_back(version, std::string(static_cast<const char *>(version.data), version.length));
          else
            writeRecord(version);
        },
        [&](std::int64_t done, std::int64_t all) {
          const std::int64_t percent = done * 100 / std::max<std::int64_t>(all, 1);
          if (std::exchange(shown_, percent) != percent) RepStatusText(std::to_string(percent) + "%", 2);
          return !PollUserBreak();
        });
    if (userBreak) return;
    int missed = 0;
    for (const auto &[isBlock, number] : left.lost) {
      if (isBlock ? places.of(number, true) >= 0 : !comesWithDocuments(number))
        missed++;
      else if (!isBlock && left.knowsDeleted)
        agreement_.leaveOut(number);
    }
    // Whether some serial numbers could not be read.
    const bool lostUnits = std::ranges::any_of(
        left.lost, [](const RegisterOrBlock &of) { return !of.isBlock && of.number == SerialStatusVc::number; });
    // Leaves out the serial numbers if they are incomplete and the import can compute them itself.
    if (!lostUnits || !comesWithDocuments(SerialStatusVc::number))
      for (auto &[version, data] : units) version.data = data.data(), writeRecord(version);
    agreement_.write(left.knowsDeleted, missed);
    if (missed) FailRun(msg::RecordsAreLost, std::to_string(missed));
  }

private:
  // Whether the import can compute the records of this register from the documents. Stock, serial numbers and
  // statistics can be computed only if no documents have been deleted.
  bool comesWithDocuments(Register number) const {
    if (!number || IsInBackup(number)) return false;
    return !(deletes_ || wasMoved_) || !(ComesWithBackup(number) || IsStatistics(number));
  }

  static void writeNumber(const StoredVersion &version) {
    RepFieldValue(versionNumber);
    RepFieldValue(version.seqnr);
    RepLineFeedOne();
  }

  void writeBlock(const StoredVersion &version) {
    const BlockDesc &block = *FindBlockDesc(version.number);
    std::string data(static_cast<const char *>(version.data), version.length);
    if (block.fixed()) data.resize(block.size);
    ConvertBlockIfForeign(block, data.data(), static_cast<std::int32_t>(data.size()), Way::fromForeign);
    if (block.number == LockDatesBlock::number)
      deletes_ = !reinterpret_cast<const LockDatesBlock *>(data.data())->DeletionDate.empty();
    writeNumber(version);
    WriteBlockSection(block, data.data(), static_cast<std::int32_t>(data.size()));
  }

  void writeRecord(const StoredVersion &version) {
    const Register number = version.number;
    const RecordBuffer record(number);
    D4RecordUnpack(number, record.get(), version.data, version.length);
    if (foreignFile) ConvertRecordByteOrder(number, record.get(), Way::fromForeign);
    if (Agreement::has(number)) agreement_.add(number, record.get());
    if (IsStatistics(number)) {
      if (deletes_) writeSection(number, [&] { WriteMonthsOf(number, record.get()); });
      return;
    }
    if (!IsInBackup(number) && !(ComesWithBackup(number) && tellsMovedBefore(number, record.get()))) return;
    // Writes how new the record is, so that the import never replaces a newer one.
    if (IsInBackup(number)) writeNumber(version);
    if (std::exchange(formOf_, number) != number) form_.emplace(number, TextOf::backup);
    writeSection(number, [&] {
      form_->write(record.get());
      RepLineFeedOne();
    });
  }

  static void writeSection(Register number, const std::function<void()> &write) {
    WriteSectionName(SectionName(number));
    write();
    RepLineFeedOne();
  }

  bool tellsMovedBefore(Register number, const void *record) {
    if (number != ItemStatusVc::number) return true;
    // `FirstQty` is the stock that no stored document explains, for example because the documents were deleted.
    const bool wasMoved = !static_cast<const ItemStatusVc *>(record)->FirstQty.isZero();
    wasMoved_ |= wasMoved;
    return wasMoved;
  }

  Agreement agreement_;
  std::optional<TextForm> form_; // the layout of the register `formOf_`, whose records are being written
  Register formOf_ = 0;
  bool deletes_ = false, wasMoved_ = false;
  std::int64_t shown_ = -1; // the percentage that the status window shows
};

} // namespace

void ExportDamaged(RcVc &) {
  // The company's own number and date formats may be lost, so the file always has the same ones.
  const FormatSettings before = formats;
  formats.dateOrder = 0;
  formats.decimalSeparator = ".";
  {
    const SavingWhatIsLeft saving;
    SectionFile file(SectionFile::damagedCompany);
    Recovery().run();
    if (!userBreak) file.lack(msg::NoScriptDescribes, D4WithoutDescription());
  }
  formats = before;
}

std::string RawExportAdvice(const std::filesystem::path &company) {
  return "build/runjob " + company.string() +
         " export 155 FILE.TXT writes what can still be read, and build/newcompany NEW.ODB FILE.TXT makes a new "
         "company of that";
}

bool OfferRawExport() {
  if (insteadOfRawExport) return insteadOfRawExport(), false;
  currentRun = {};
  currentRun.Media = Medium::textFile;
  currentRun.rn = 155;
  RunExportJob();
  return !userBreak;
}

constexpr int onlyCheck = 1;

// Names the records whose end the repair had to cut off. They stay in the database, and the user has to type the
// missing part again.
static void TellCutRecords() {
  NameList cut;
  for (const auto &[of, id] : D4CutShort()) {
    if (of.isBlock) {
      const BlockDesc *block = FindBlockDesc(of.number);
      cut.add(block ? block->variable : std::to_string(of.number));
      continue;
    }
    const RecordBuffer record(of.number);
    ResetRecordRows(of.number, record.get());
    if (ReadRecordById(of.number, id, record.get())) cut.add(NameOfRecord(of.number, record.get()));
  }
  if (cut.empty()) return;
  M4Log(msg::RecordsWereCut, cut.text());
  ShowErrorMessage(msg::RecordsWereCut, cut.text());
}

static void CheckDatabaseLinks(RcVc &spec) {
  const bool repairs = spec.RepVariant != onlyCheck;
  const int lost = D4CutLostLinks(repairs, [](std::int64_t place, std::int64_t size) {
    if (place % (1 << 20) != 0) return true;
    ShowProgressText(std::to_string(place) + " (" + std::to_string(size) + ")");
    return !PollUserBreak();
  });
  CloseProgressWindow();
  if (lost == 0) return;
  const std::string told = "Links lost = " + std::to_string(lost);
  M4Log(0, told);
  ShowErrorMessage(0, told);
  if (repairs) TellCutRecords();
}

std::span<const Run> DatabaseMaintenances() {
  static const Run runs[] = {
      {.number = 26, .body = CheckDatabaseLinks, .propose = [](RcVc &spec) { spec.RepVariant = onlyCheck; }}};
  return runs;
}
