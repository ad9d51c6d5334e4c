/*
 * Turns references to transactions and bank lines into the texts that users see, and such texts
 * back into numbers. A transaction is named by its source and number with a full stop between
 * them, where the source is a kind of document or a fiscal year. Formatting and parsing use the
 * same table and the same settings, so a text can be read back as long as the language and the
 * year codes stay the same.
 */
#include "ledger/books/references.h"

#include "blocks/FiscalYearsBlock.h"
#include "database/records/records.h"
#include "definitions/language.h"
#include "ledger/books/entries.h"
#include "ledger/records/documentkinds.h"
#include "ledger/records/periods.h"
#include "registers/BatchTextVc.h"
#include "registers/ContactVc.h"
#include "registers/WRVc.h"
#include "texts/Sources.h"

#include <algorithm>

namespace {

struct Source {
  std::int16_t type;
  int text;
};
// Used in both directions: a kind that is not listed here is shown without a name and cannot be
// typed.
constexpr Source sources[] = {
    {SourceType::invoice, texts::Sources::Invoice},
    {SourceType::receipt, texts::Sources::Receipt},
    {SourceType::purchaseInvoice, texts::Sources::PurchaseInvoice},
    {SourceType::supplierPayment, texts::Sources::SupplierPayment},
    {SourceType::goodsReceipt, texts::Sources::GoodsReceipt},
    {SourceType::shipment, texts::Sources::Delivery},
    {SourceType::stockIssue, texts::Sources::StockIssue},
    {SourceType::expense, texts::Sources::Expense},
    {SourceType::personPayment, texts::Sources::PersonalPayment},
    {SourceType::stockMovement, texts::Sources::StockMovement},
    {SourceType::preliminaryPurchaseInvoice, texts::Sources::PreliminaryPurchaseInvoice},
    {SourceType::cashIn, texts::Sources::CashIn},
    {SourceType::cashOut, texts::Sources::CashOut},
};

// Without a first part there is no full stop either: an unknown source and 17 give `17`.
str255 Joined(std::string_view first, std::int32_t number) {
  str255 text = first;
  if (!text.empty()) text += '.';
  text += IntToText(number);
  return text;
}

str255 LinkText(std::int32_t sourceType, std::int32_t number) {
  // Only if both are 0 is there no reference.
  return number == 0 && sourceType == 0 ? str255()
                                        : FormatTransactionNumber(static_cast<std::int16_t>(sourceType), number);
}

// Returns which field of the main key names the record for users. Usually it is the first one (0). But the key of a
// contact begins with his customer, and his own name comes second (1).
int NamingField(Register number) {
  switch (number) {
  case TransactionVc::number:
  case ContactVc::number:
  case BatchTextVc::number:
  case WRVc::number: return 1;
  default: return 0;
  }
}

} // namespace

str255 SourceTypeText(std::int16_t sourceType) {
  // One number holds two things: up to LastFiscalYearHandle it is the handle of a fiscal year,
  // above that a kind of document. With the year code 2026, transaction 17 is shown as `2026.17`.
  if (sourceType > LastFiscalYearHandle) {
    const auto source = std::ranges::find(sources, sourceType, &Source::type);
    return source == std::end(sources) ? str255() : GetLangText(source->text);
  }
  const auto *year = FindSettings(&FiscalYearsBlock::YearHandle, sourceType);
  return year ? str255(year->YearCode) : str255();
}

std::int16_t SourceTypeFromText(std::string_view text) {
  // Kinds of documents come first, so a fiscal year with the same code as one of their names would
  // not be found. The result 0 means that the source is unknown.
  for (const Source &source : sources)
    if (PStrCompare(GetLangText(source.text), text) == 0) return source.type;
  const auto *year = FindSettings(&FiscalYearsBlock::YearCode, text);
  return year ? year->YearHandle : 0;
}

str255 FormatTransactionNumber(std::int16_t sourceType, std::int32_t number) {
  return Joined(SourceTypeText(sourceType), number);
}
str255 TransactionNumberText(const TransactionVc &transaction) {
  return FormatTransactionNumber(transaction.SourceType, transaction.Number);
}

TransactionName ParseTransactionNumber(std::string_view text) {
  std::string typed(text);
  // SplitRange() divides at the colon, so `2026.17` becomes `2026:17` and then the parts 2026 and
  // 17.
  std::ranges::replace(typed, '.', ':');
  const TextRange parts = SplitRange(typed);
  return {SourceTypeFromText(parts.from), TextToInt(parts.to)};
}
Recid FindTransaction(std::string_view name) {
  const auto [sourceType, number] = ParseTransactionNumber(name);
  return Find<TransactionVc>(sourceType, number).id;
}
TransactionRange ParseTransactionRange(std::string_view text) {
  // The range is divided first, while the full stops are still there: `2026.1:2026.9` gives
  // `2026.1` and `2026.9`.
  const TextRange parts = SplitRange(text);
  const TransactionName from = ParseTransactionNumber(parts.from);
  // If the first number, such as 2026.17, has an unknown fiscal year, the range must be empty. Otherwise it would begin
  // with the first of all transactions.
  if (!parts.from.empty() && !from.sourceType) return {};
  return {from, ParseTransactionNumber(parts.to)};
}

str255 FormatNumberAndLine(std::int32_t number, std::int32_t line) {
  return number == 0 || line == 0 ? str255() : Joined(std::to_string(number), line);
}
BankLineName ParseNumberAndLine(std::string_view text) {
  // Without a separator, `point` is the length of the text, and the second min() keeps substr()
  // from starting beyond the end, which would throw. The line must fit into 16 bits: `12.3` gives
  // 12 and 3, but `12.40000` gives 12 and 32767. Numbers below 0 become 0.
  const std::size_t point = std::min(text.find_first_of(".:"), text.size());
  const int line = TextToInt(text.substr(std::min(point + 1, text.size())));
  return {std::max(TextToInt(text.substr(0, point)), 0), static_cast<std::int16_t>(std::clamp(line, 0, INT16_MAX))};
}

str255 RecordNumberAndLineText(const BankLineVc &line) {
  return FormatNumberAndLine(line.BankTransNr, line.BankLineNr);
}

str255 RowReferenceText(const TransactionVc::Row &row) {
  switch (row.RowKind) {
  case TransactionRow::account: return FormatNumberAndLine(row.BankTransNr, row.BankLineNr);
  case TransactionRow::referredBy:
  case TransactionRow::refersTo: {
    // Rows of these two kinds keep their reference in the layout of RefersToRow, so the kind must
    // be checked before the row is read this way.
    const auto &reference = RowAs<const TransactionVc::RefersToRow>(row);
    return FormatTransactionNumber(reference.RefSourceType, reference.RefNumber);
  }
  default: return {};
  }
}
str255 TransactionRefText(const BankTransVc::Row &row) { return LinkText(row.RefSourceType, row.RefNumber); }
str255 TransactionRefText(const BankLineVc &line) { return LinkText(line.RefSourceType, line.RefNumber); }

str255 GetRecordKeyText(Register number, const void *record) {
  const RecordDesc &desc = DescribeRecord(number);
  const KeyDesc *key = desc.mainKey();
  if (!key) return {};
  // The field is read from the raw bytes of the record, so `record` must really belong to the
  // register `number`. A register for which NamingField() returns 1 needs a main key with at least
  // two fields.
  const FieldDesc &field = desc.fields[key->segments[NamingField(number)].field];
  return Field2StrEx(static_cast<const std::byte *>(record) + field.offset, field.type, field.length);
}
