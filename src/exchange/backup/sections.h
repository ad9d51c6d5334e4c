// Sections of text files, as exports write them: a name, what belongs to it, and empty lines.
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
  // A backup of the whole company is restored, and so is what is left of a damaged one. Others are added to what is there.
  enum Scope { some, wholeCompany, damagedCompany };

  // Says first how the file writes numbers and dates, which it does until the end.
  explicit SectionFile(Scope scope = some);
  ~SectionFile(); // tells the user when records could not be read: a short file never passes as a good one
  SectionFile(const SectionFile &) = delete;

  using Wanted = std::function<bool(const void *record)>;
  // Nothing for a register without any. `write` is for those that are not written as their description says.
  void records(Register number, const Wanted &wanted = {}, const std::function<void(const void *record)> &write = {});
  void settings(BlockNumber number);
  void lack(int message, const std::vector<std::string> &names); // what cannot be written; nothing when there are none

private:
  void goOnQuietly();

  const FileFormats formats_;
  const Scope scope_;
  int unread_ = 0;
  bool isWhole_ = true;
  std::optional<SavingWhatIsLeft> saving_;
};

void WriteSectionName(std::string_view name);
// Every register and block has a name for its section. Some share one, which then tells the number.
std::string_view SectionName(Register number);
std::string_view SectionName(const BlockDesc &block);

// The section of a block from data that was found somewhere.
void WriteBlockSection(const BlockDesc &block, const void *data, std::int32_t size);
