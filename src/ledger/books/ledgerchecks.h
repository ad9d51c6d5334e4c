// Checks shared by all ledger records. They return 0, or -1 after they have shown a message.
#pragma once

#include "blocks/CurrencyBlock.h"
#include "database/records/rules.h"
#include "ledger/books/entries.h"
#include "ledger/books/objects.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "registers/ObjectVc.h"

// Check the account, the amount and the cost centres of each row. `stored`: the record before the change; null if new.
int CheckRows(const TransactionVc &transaction, const TransactionVc *stored);
int CheckRows(const SimulationVc &simulation, const SimulationVc *stored);
int CheckRows(const AccAmountVc &amounts, const AccAmountVc *stored);
int CheckRows(const PaySlipVc &slip, const PaySlipVc *stored);

int CheckBalance(const TransactionVc &transaction);
int CheckBalance(const SimulationVc &simulation);
int CheckBalance(const PaySlipVc &slip);

// The date of a record in a locked period cannot be changed, as its amounts would leave that period. Simulations have
// no locked periods.
template <class T> int CheckStoredDate(const T *stored) {
  const bool isLocked = stored && !SourceOf(*stored).simulated && IsDateLocked(stored->TransDate, T::number);
  return isLocked ? SetFieldError(msg::DateLocked, &T::TransDate) : 0;
}

// For codes that are used in lists, where commas and full stops separate them: a code must not contain either.
template <class T> int CheckListedCode(const T &record) {
  const std::string_view code = record.Code;
  if (code.empty()) return SetFieldError(msg::EnterValue, &T::Code);
  return code.find_first_of(",.") == code.npos ? 0 : SetFieldError(msg::CodeWithCommaOrStop, &T::Code);
}

// Refuses an unknown currency. Also refuses an exchange rate for home currency, except 100: rates are for 100 units, so
// 100 means 1 to 1.
template <class T> int CheckCurrency(const T &document) {
  if (document.CurncyCode.empty())
    return document.ExchRate.isZero() || document.ExchRate == 100 ? 0
                                                                  : SetFieldError(msg::CurrencyNotValid, &T::ExchRate);
  if (FindSettings(&CurrencyBlock::CurrencyCode, document.CurncyCode)) return 0;
  return SetFieldError(msg::CurrencyNotValid, &T::CurncyCode);
}

// Amounts for a cost centre (or other object) that does not exist would be shown in no report.
template <class T> int CheckObjectsExist(const T &record) {
  for (const Str<20> &object : ObjectsIn(record.Objects))
    if (!Exists<ObjectVc>(object)) return SetFieldError(msg::UnknownObjects, &T::Objects, object);
  return 0;
}

template <class T> Bringer BroughtBy(std::string_view code) {
  return {code, [](std::string_view of) { return ObjectList(Find<T>(of)->Objects); }};
}

// Whether only invoices and payments may post on the account, because the company has closed it for typed transactions.
bool IsControlAccount(std::string_view account);
