// Writes the sections of text files: a line with the name of a register, then its records, then empty lines.
//
//   void ExportOrders(RcVc &) {
//     SectionFile file;
//     file.records(OrderVc::number);
//   }
//
// docs/text-files.md describes them. exchange/import reads them back.
#pragma once

#include "database/engine/damage.h"
#include "exchange/text/fields.h"

#include <functional>
#include <optional>

class SectionFile {
public:
  // What the file contains: chosen registers, the whole company, or what is left of a damaged one. An import adds
  // `some` records to the company's own, and makes a whole company from the other two.
  enum Scope { some, wholeCompany, damagedCompany };

  // Writes the section `format`, which says how the file writes numbers and dates. They are written in this way until
  // the object is destroyed.
  explicit SectionFile(Scope scope = some);
  ~SectionFile(); // reports records that could not be read, so that nobody takes the file for complete
  SectionFile(const SectionFile &) = delete;

  using Wanted = std::function<bool(const void *record)>;
  // Writes the section of a register, or nothing if it has no records. `write` can write a record in another way than
  // field by field.
  void records(Register number, const Wanted &wanted = {}, const std::function<void(const void *record)> &write = {});
  void settings(BlockNumber number);
  // Shows `message` with the names of registers and settings that could not be written. Does nothing if there are none.
  void lack(int message, const std::vector<std::string> &names);

private:
  void goOnQuietly();

  const FileFormats formats_;
  const Scope scope_;
  int unread_ = 0;
  bool isWhole_ = true;
  std::optional<SavingWhatIsLeft> saving_;
};

void WriteSectionName(std::string_view name);
// Every register and settings block has a name for its section. If several share a name, the number of the register or
// block is written, too.
std::string_view SectionName(Register number);
std::string_view SectionName(const BlockDesc &block);

// Writes the section of a settings block. `data` may also come from another database, such as a damaged one.
void WriteBlockSection(const BlockDesc &block, const void *data, std::int32_t size);
