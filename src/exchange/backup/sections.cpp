#include "exchange/backup/sections.h"

#include "database/engine/damage.h"
#include "database/records/records.h"
#include "exchange/sectionnames.h"
#include "exchange/text/blockform.h"
#include "exchange/text/form.h"
#include "ledger/books/references.h"
#include "messages/Import.h"
#include "output/findings.h"
#include "output/needs.h"
#include "output/pagesetup.h"
#include "output/runs.h"
#include "output/writer.h"
#include "registers/AttachedVc.h"

#include <algorithm>
#include <tuple>

std::string_view SectionName(Register number) {
  const RecordDesc &desc = DescribeRecord(number);
  return desc.tag.empty() ? desc.name : desc.tag;
}
std::string_view SectionName(const BlockDesc &block) { return block.tag.empty() ? block.name : block.tag; }

void WriteSectionName(std::string_view name) {
  RepFieldValue(name);
  RepLineFeedOne();
}

// Writes the company's date order, decimal separator and character set: an import needs them to read the other
// sections.
void WriteFormatSection() {
  const std::uint32_t before = writtenCount; // restored at the end, as this section does not count as data
  WriteSectionName("format");
  RepFieldValue(formats.dateOrder);
  const unsigned char separator = formats.decimalSeparator.empty() ? '.' : formats.decimalSeparator[0];
  RepFieldValue(std::int16_t(separator));
  RepFieldValue(std::int16_t(OwnPlatformCode));
  RepLineFeedOne();
  RepLineFeedOne();
  writtenCount = before;
}

// ---- the file -------------------------------------------------------------------------------------------------------

SectionFile::SectionFile(Scope scope) : scope_(scope) {
  if (scope != some) {
    RepFieldValue(backupBegin);
    RepFieldValue(endIsMarked);
    for (int line = 0; line < 3; line++) RepLineFeedOne();
  }
  WriteFormatSection();
}

SectionFile::~SectionFile() {
  // The import reports a file without an end mark as incomplete.
  const bool isWhole = !unread_ && isWhole_ && !D4FoundDamage();
  // Marks the file as complete. For a damaged database, this means: it has all records that were still readable.
  if (scope_ == damagedCompany ? isWhole_ : scope_ == wholeCompany && isWhole) WriteSectionName(backupEnd);
  if (unread_) FailRun(msg::RecordsNotExported, IntToText(unread_));
}

void SectionFile::lack(int message, const std::vector<std::string> &names) {
  if (names.empty()) return;
  isWhole_ = false;
  std::string all;
  for (const std::string &name : names) all += (all.empty() ? "" : ", ") + name;
  FailRun(message, all);
}

// Once damage has been found, suppresses the engine's messages about it. One message at the end says how much is
// missing.
void SectionFile::goOnQuietly() {
  if (!saving_ && D4FoundDamage()) saving_.emplace();
}

// ---- registers ------------------------------------------------------------------------------------------------------

namespace {

// Returns the positions of all notes, sorted by their records. So backups before and after a restore are identical.
std::vector<std::int32_t> PlacesOfNotes() {
  // For each note: the register of its record, the position of the record there, and the position of the note among all
  // notes.
  std::vector<std::tuple<Register, std::int32_t, std::int32_t>> notes;
  std::int32_t place = 0;
  for (const auto &note : Walk<AttachedVc>()) {
    const RecordBuffer record(note->SourceReg);
    ResetRecordRows(note->SourceReg, record.get());
    Found found;
    if (ReadRecordById(note->SourceReg, note->SourceId, record.get()))
      FindRecord(note->SourceReg, record.get(), 0, true, &found);
    notes.emplace_back(note->SourceReg, found.position, ++place);
  }
  std::ranges::sort(notes);
  std::vector<std::int32_t> places;
  for (const auto &note : notes) places.push_back(std::get<2>(note));
  return places;
}

} // namespace

void SectionFile::records(Register number, const Wanted &wanted, const std::function<void(const void *record)> &write) {
  goOnQuietly();
  const TextForm form(number, scope_ == some ? TextOf::records : TextOf::backup);
  const RecordBuffer record(number);
  const std::vector<std::int32_t> places = number == AttachedVc::number ? PlacesOfNotes() : std::vector<std::int32_t>();
  const std::int32_t count = CountRecords(number);
  bool named = false;
  for (std::int32_t n = 1; n <= count && !PollUserBreak(); n++) {
    if (!ReadNthRecord(number, places.empty() ? n : places[n - 1], record.get())) {
      unread_++;
      goOnQuietly();
      continue;
    }
    if (wanted && !wanted(record.get())) continue;
    if (!std::exchange(named, true)) WriteSectionName(SectionName(number));
    if (write) {
      write(record.get());
    } else {
      form.write(record.get());
      RepLineFeedOne();
    }
    RepStatusText(GetRecordKeyText(number, record.get()), 1);
  }
  if (!named) return;
  RepLineFeedOne();
  RepLineFeedOne();
}

// ---- settings blocks ------------------------------------------------------------------------------------------------

void WriteBlockSection(const BlockDesc &block, const void *data, std::int32_t size) {
  // Several settings blocks can have the same section name. Their number tells them apart.
  const std::string_view name = SectionName(block);
  RepFieldValue(name);
  if (name == keyFigures) RepFieldValue(block.number);
  RepLineFeedOne();
  if (name == formsOfDocuments) {
    RepFieldValue(block.number);
    RepLineFeedOne();
  }
  BlockForm(block).write(data, size);
  RepLineFeedOne();
}

void SectionFile::settings(BlockNumber number) {
  goOnQuietly();
  const BlockDesc *block = FindBlockDesc(number);
  if (!block) return;
  OwnedHandle data;
  if (block->fixed()) {
    data = OwnedHandle(M4NewHandle(block->size));
    ReadBlock(number, M4HandleData(data.get()), block->size);
  } else {
    ReadBlockHandle(number, data.variable());
  }
  formats_.renew();
  const std::int32_t size = M4GetHandleSize(data.get());
  // Leaves out an empty list, except in a backup of the whole company: there, it tells the restore to empty the list.
  if (block->fixed() || size >= block->size || scope_ == wholeCompany)
    WriteBlockSection(*block, M4HandleData(data.get()), size);
}
