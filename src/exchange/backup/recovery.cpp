// What can still be read of a damaged database, as a text file from which a new company is restored.
#include "blocks/FormatsBlock.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/engine/engine.h"
#include "database/engine/needs.h"
#include "database/records/fileform.h"
#include "definitions/needs.h"
#include "exchange/backup/backup.h"
#include "exchange/backup/door.h"
#include "exchange/backup/sections.h"
#include "exchange/sectionnames.h"
#include "exchange/text/form.h"
#include "exchange/text/references.h"
#include "output/needs.h"
#include "output/runs.h"
#include "output/writer.h"
#include "registers/AccountVc.h"
#include "registers/AttachedVc.h"
#include "registers/CustVc.h"
#include "registers/ReceiptVc.h"
#include "registers/SuppPayVc.h"

#include <map>

namespace {

// Documents come after what they refer to, payments after what they pay, notes after everything.
constexpr int lastPass = 4;
int PassOf(bool isBlock, std::int16_t number) {
  if (isBlock) return !FindBlockDesc(number) ? 0 : number == FormatsBlock::number ? lastPass : 1;
  if (!IsInBackup(number)) return 0;
  if (number == AttachedVc::number) return lastPass;
  if (number == CustVc::number || number == AccountVc::number) return 1;
  return number == ReceiptVc::number || number == SuppPayVc::number ? 3 : 2;
}

class Recovery {
public:
  void run() {
    // The file holds every version of a record that nothing was written over since. Only the newest one counts.
    for (int pass = 0; pass <= lastPass && !userBreak; pass++)
      D4RawRecover(
          [&](std::int16_t number, bool isBlock) {
            const int own = PassOf(isBlock, number);
            return pass == 0 ? own > 0 : own == pass;
          },
          [&](const StoredVersion &version) { pass == 0 ? note(version) : write(version); },
          [&](std::int64_t place, std::int64_t size) {
            const std::int64_t percent = place * 100 / std::max<std::int64_t>(size, 1);
            if (std::exchange(shown_, percent) != percent) RepStatusText(std::to_string(percent) + "%", 2);
            return !PollUserBreak();
          });
    // Letting a million go at once would keep a server from answering.
    while (!newest_.empty() && !PollUserBreak()) newest_.erase(newest_.begin());
  }

private:
  std::string keyOf(const StoredVersion &version) const {
    const std::string kind = (version.isBlock ? "B" : "R") + std::to_string(version.number) + ":";
    if (version.isBlock) return kind;
    const RecordBuffer record(version.number);
    unpack(version, record.get());
    return kind + MainKeyText(version.number, record.get()).str();
  }

  static void unpack(const StoredVersion &version, void *record) {
    D4RecordUnpack(version.number, record, version.data, version.length);
    if (foreignFile) ConvertRecordByteOrder(version.number, record, Way::fromForeign);
  }

  void note(const StoredVersion &version) {
    std::int32_t &newest = newest_[keyOf(version)];
    newest = std::max(newest, version.seqnr);
  }

  void write(const StoredVersion &version) {
    if (newest_[keyOf(version)] != version.seqnr) return;
    RepFieldValue(versionNumber);
    RepFieldValue(version.seqnr);
    RepLineFeedOne();
    if (version.isBlock) {
      const BlockDesc &block = *FindBlockDesc(version.number);
      std::string data(static_cast<const char *>(version.data), version.length);
      if (block.fixed()) data.resize(block.size);
      ConvertBlockIfForeign(block, data.data(), static_cast<std::int32_t>(data.size()), Way::fromForeign);
      WriteBlockSection(block, data.data(), static_cast<std::int32_t>(data.size()));
    } else {
      const RecordBuffer record(version.number);
      unpack(version, record.get());
      WriteSectionName(SectionName(version.number));
      TextForm(version.number).write(record.get());
      RepLineFeedOne();
      RepLineFeedOne();
    }
  }

  std::map<std::string, std::int32_t> newest_; // by key
  std::int64_t shown_ = -1;                    // percent
};

} // namespace

void ExportDamaged(RcVc &) {
  // The settings may be lost, so they decide nothing.
  const FormatSettings before = formats;
  formats.dateOrder = 0;
  formats.decimalSeparator = ".";
  {
    SectionFile file(SectionFile::wholeCompany);
    Recovery().run();
  }
  formats = before;
}

bool OfferRawExport() {
  if (!rawExportAdvice.empty()) return M4ErrorBox(rawExportAdvice), false;
  currentRun = {};
  currentRun.Media = Medium::textFile;
  currentRun.rn = 155;
  RunExportJob();
  return !userBreak;
}

static void CheckDatabaseLinks(RcVc &spec) {
  constexpr int onlyCheck = 1;
  const int lost = D4CutLostLinks(spec.RepVariant != onlyCheck, [](std::int64_t place, std::int64_t size) {
    if (place % (1 << 20) != 0) return true;
    ShowProgressText(std::to_string(place) + " (" + std::to_string(size) + ")");
    return !PollUserBreak();
  });
  CloseProgressWindow();
  if (lost > 0) M4ErrorLogged("Links lost = " + std::to_string(lost));
}

std::span<const Run> DatabaseMaintenances() {
  static const Run runs[] = {{26, CheckDatabaseLinks}};
  return runs;
}
