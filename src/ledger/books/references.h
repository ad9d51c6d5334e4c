// The names of ledger transactions: their source and number, such as INV.1234 for an invoice, or 2005.17 for the 17th
// transaction typed into fiscal year 2005.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"
#include "definitions/recid.h"
#include "registers/BankLineVc.h"
#include "registers/BankTransVc.h"
#include "registers/TransactionVc.h"

// Kinds of documents from which transactions are posted. `TransactionVc::SourceType` has one of these numbers. If a
// user has typed the transaction into the ledger, the field has the number of its fiscal year instead (`YearHandle`).
namespace SourceType {
constexpr std::int16_t invoice = 201;
constexpr std::int16_t receipt = 202;
constexpr std::int16_t purchaseInvoice = 203; // an approved one; before its approval it is preliminaryPurchaseInvoice
constexpr std::int16_t supplierPayment = 204;
constexpr std::int16_t goodsReceipt = 205;
constexpr std::int16_t shipment = 206;
constexpr std::int16_t expense = 207;
constexpr std::int16_t personPayment = 208;
constexpr std::int16_t stockMovement = 209;
constexpr std::int16_t preliminaryPurchaseInvoice = 210;
constexpr std::int16_t cashIn = 211;
constexpr std::int16_t cashOut = 212;
constexpr std::int16_t stockIssue = 213;
} // namespace SourceType

struct TransactionName {
  std::int16_t sourceType = 0;
  std::int32_t number = 0;
};

// The first part of a transaction number: INV.1234 was posted from an invoice, 2005.17 typed in fiscal year 2005.
str255 SourceTypeText(std::int16_t sourceType);         // empty if unknown
std::int16_t SourceTypeFromText(std::string_view text); // 0 for an unknown text

str255 FormatTransactionNumber(std::int16_t sourceType, std::int32_t number);
str255 TransactionNumberText(const TransactionVc &transaction);
TransactionName ParseTransactionNumber(std::string_view text); // such as "INV.1234" or "INV:1234"
Recid FindTransaction(std::string_view name);                  // NoRecord if there is none
struct TransactionRange {
  TransactionName from, to;
};
TransactionRange ParseTransactionRange(std::string_view text); // empty range for an unknown fiscal year

// Returns the text "12.3" for line 3 of bank statement 12. Empty if either number is 0.
str255 FormatNumberAndLine(std::int32_t number, std::int32_t line);
struct BankLineName {
  std::int32_t number;
  std::int16_t line;
};
BankLineName ParseNumberAndLine(std::string_view text); // separated by "." or ":"; 0 for a missing part
str255 RecordNumberAndLineText(const BankLineVc &line);
// The number of the bank line or transaction to which the row refers; empty if it refers to nothing.
str255 RowReferenceText(const TransactionVc::Row &row);
str255 TransactionRefText(const BankTransVc::Row &row);
str255 TransactionRefText(const BankLineVc &line);

// The main key of any record as text, as messages, lists and the log show it. Empty for registers without a main key.
str255 GetRecordKeyText(Register number, const void *record);
