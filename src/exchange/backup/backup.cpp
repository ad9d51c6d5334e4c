#include "exchange/backup/backup.h"

#include "database/engine/damage.h"
#include "database/engine/widening.h"
#include "database/records/blocks.h"
#include "database/records/derived.h"
#include "database/records/records.h"
#include "definitions/compiler/scriptdefinitions.h"
#include "definitions/layouts.h"
#include "exchange/backup/sections.h"
#include "exchange/backup/statistics.h"
#include "lists/backup.h"
#include "messages/Import.h"
#include "modules/sales/statistics.h"
#include "registers/AttachedVc.h"
#include "registers/ItemStatusVc.h"
#include "registers/SerialStatusVc.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <sstream>

namespace {

// Notes are written last: when a restore reads a note, the record that it belongs to must be there already.
constexpr std::string_view atTheEnd = "AttachedVc";

std::vector<std::string> WordsOf(std::string_view text) {
  std::istringstream words{std::string(text)};
  return {std::istream_iterator<std::string>(words), {}};
}

// When documents have been deleted, a restore cannot compute the whole stock from the others. So the backup also has
// the quantities that the deleted documents had moved (`FirstQty`), and all serial numbers.
void WriteMovedBefore(SectionFile &file) {
  file.records(ItemStatusVc::number,
               [](const void *record) { return !static_cast<const ItemStatusVc *>(record)->FirstQty.isZero(); });
  file.records(SerialStatusVc::number);
}

// Leaves out notes whose record does not exist any more: older program versions deleted a record without its notes. If
// a part of the database cannot be read, the record may still exist, so all notes are written.
SectionFile::Wanted NotesToWrite() {
  return [knowsAll = D4WithoutDescription().empty()](const void *record) {
    const auto &note = *static_cast<const AttachedVc *>(record);
    const RecordBuffer noted(note.SourceReg);
    ResetRecordRows(note.SourceReg, noted.get());
    return ReadRecordById(note.SourceReg, note.SourceId, noted.get()) || !knowsAll || D4FoundDamage();
  };
}

} // namespace

void ForEachNamed(std::string_view names, const OnBlock &block, const OnRegister &records) {
  for (const std::string &name : WordsOf(names)) {
    const auto found = std::ranges::find(AllBlocks(), name, &BlockDesc::variable);
    if (found != AllBlocks().end())
      block(found->number);
    else if (const Register number = RecordTypeByName(name); number > 0)
      records(number);
  }
}

void ForEachOfBackup(const OnBlock &block, const OnRegister &records) {
  ForEachNamed(backupOrder, block, records);
  // All settings and registers that `backupOrder` does not name, such as those that a script of the company has added.
  std::set<std::string> known;
  for (const std::string_view names : {backupOrder, atTheEnd})
    for (std::string &name : WordsOf(names)) known.insert(std::move(name));
  for (const BlockDesc &desc : AllBlocks())
    if (!known.contains(desc.variable)) block(desc.number);
  for (Register number = 1; number <= LastRegister; number++)
    if (IsInBackup(number) && !known.contains(DescribeRecord(number).variable)) records(number);
  ForEachNamed(atTheEnd, block, records);
}

bool IsInBackup(Register number) {
  if (IsDerivedRegister(number)) return false; // the import makes its records from the documents
  return DescribeRecord(number).mainKey() && std::ranges::count(RegisterTrait::passing, number) == 0;
}

bool ComesWithBackup(Register number) {
  return IsInBackup(number) || number == ItemStatusVc::number || number == SerialStatusVc::number;
}

void ExportBackup(RcVc &) {
  StoreRememberedBlocks();
  SectionFile file(SectionFile::wholeCompany);
  std::vector<std::string> misnamed;
  // Whether a script has chosen a section name that is already in use. A restore would then overwrite other data.
  const auto isOfAnother = [&](const auto &description, bool isBlock) {
    if (!IsOfScript(isBlock, description.number) || OtherOwnerOfSection(description).empty()) return false;
    misnamed.push_back(description.variable);
    return true;
  };
  ForEachOfBackup(
      [&](BlockNumber number) {
        if (!isOfAnother(*FindBlockDesc(number), true)) file.settings(number);
      },
      [&](Register number) {
        if (!isOfAnother(DescribeRecord(number), false))
          file.records(number, number == AttachedVc::number ? NotesToWrite() : SectionFile::Wanted());
      });
  WriteMovedBefore(file);
  if (InvoicesWereDeleted()) WriteStatistics(file);
  file.lack(msg::SectionsNamedLikeOthers, misnamed);
  file.lack(msg::NoScriptDescribes, D4WithoutDescription());
}
