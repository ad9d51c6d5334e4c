#include "exchange/text/blockform.h"

#include "blocks/AccConvBlock.h"
#include "blocks/CompanyBlock.h"
#include "blocks/CurrencyBlock.h"
#include "blocks/DownPaymentBlock.h"
#include "blocks/FormatsBlock.h"
#include "blocks/SalesAccBlock.h"
#include "database/records/imports.h"
#include "database/records/records.h"
#include "messages/Common.h"
#include "output/writer.h"

#include <algorithm>

namespace {

constexpr std::int32_t largestBlock = 1 << 20; // bytes; only a damaged file has a larger settings block

struct BlockLayout {
  BlockNumber number;
  std::string_view lines; // the columns of each line in the text file, in the notation of columns.h
  std::size_t alwaysThere = 1;
};
constexpr BlockLayout layouts[] = {
    {CompanyBlock::number,
     "Name / Addr1 / Addr2 / Addr3 / / OrgNr Phone Fax BankAccount PostGiro Spare1 Spare2 Spare3 BankCustNr / "
     "StatementSign0 StatementSign1 StatementSign2 StatementSign3 StatementSign4 LedgerSign0 LedgerSign1 LedgerSign2 "
     "LedgerSign3 LedgerSign4 ExportSign0 ExportSign1 ExportSign2 ExportSign3 ExportSign4 / "
     "Spare4 ObjectsFocus AmountFocus SideCheck Spare5 / YearStart YearEnd VATNr",
     6},
    {DownPaymentBlock::number, "PayDeal ArtCode Percent ExclVAT / Text1 / Text2 / Text3 / Text4", 5},
};

// Values for empty columns of a settings block. In all other columns, empty means 0 or an empty text.
constexpr struct {
  BlockNumber number;
  std::string_view column, meaning;
} emptyColumns[] = {
    {SalesAccBlock::number, "UpdStock", "1"},
    {CurrencyBlock::number, "CurrencyRounding", "2"}, // two decimals, as almost every currency has cents
};

// Fills in fields that files of older program versions, or files written by hand, do not have.
void Complete(BlockNumber number, void *data, std::int32_t size) {
  if (number == AccConvBlock::number)
    for (AccConvBlock &row : std::span(static_cast<AccConvBlock *>(data), size / sizeof(AccConvBlock)))
      if (row.SalesAcc1.empty()) row.SalesAcc1 = row.SalesAcc0;
  if (number == FormatsBlock::number) {
    auto &formats = *static_cast<FormatsBlock *>(data);
    if (formats.DecimalSep.empty()) formats.DecimalSep = ".";
    if (formats.ThousandSep.empty()) formats.ThousandSep = " ";
  }
}

} // namespace

BlockForm::BlockForm(const BlockDesc &block) : block_(block), alwaysThere_(1) {
  const auto *layout = std::ranges::find(layouts, block.number, &BlockLayout::number);
  if (layout == std::end(layouts)) {
    lines_.push_back(ColumnsOf(block.fixed() ? block.fields : block.rows->fields));
    for (const auto &[number, name, meaning] : emptyColumns)
      for (TextColumn &column : lines_.front())
        if (block.number == number && column.name == name) column.whenEmpty = meaning;
    return;
  }
  lines_ = ParseColumns(layout->lines, [&](std::string_view name) { return block.find(name); });
  alwaysThere_ = layout->alwaysThere;
  std::vector<const TextLine *> lines;
  for (const TextLine &line : lines_) lines.push_back(&line);
  const TextLine left = ColumnsLeft(block.fields, lines);
  lines_.back().insert(lines_.back().end(), left.begin(), left.end());
}

void BlockForm::write(const void *data, std::int32_t size) const {
  if (block_.fixed()) {
    for (const TextLine &columns : lines_) {
      LineWriter().put(columns, data);
      RepLineFeedOne();
    }
    return;
  }
  const auto *rows = static_cast<const std::byte *>(data);
  for (std::int32_t at = 0; at + block_.size <= size; at += block_.size) {
    LineWriter line;
    line.put(lines_.front(), rows + at);
    line.neverEmpty();
    RepLineFeedOne();
  }
}

OwnedHandle BlockForm::read(ImportReader &file) const {
  OwnedHandle data(M4NewHandle(block_.fixed() ? block_.size : 0));
  if (block_.fixed()) {
    ReadBlock(block_.number, M4HandleData(data.get()), block_.size);
    for (std::size_t i = 0; i < lines_.size() && file.nextLine(); i++) {
      if (i >= alwaysThere_ && !file.holdsData()) break;
      // If a line consists of a single text field, an empty line clears the field. In other lines, fields that are
      // missing at the end keep their values.
      const bool isOneText = lines_[i].size() == 1;
      ReadColumns(file, lines_[i], M4HandleData(data.get()), {}, isOneText ? Missing::isEmpty : Missing::stays);
    }
  } else {
    for (std::int32_t size = 0; file.nextRecord(); size += block_.size) {
      if (size + block_.size > largestBlock) {
        TellAtImportEnd(msg::TooManyRows);
        break;
      }
      GrowHandleZeroed(data.variable(), size + block_.size);
      ReadColumns(file, lines_.front(), static_cast<std::byte *>(M4HandleData(data.get())) + size);
    }
  }
  if (!file.hasAllFields) Complete(block_.number, M4HandleData(data.get()), M4GetHandleSize(data.get()));
  return data;
}
