// What the checks of ledger records share. They answer as a check does: 0, or -1 when the user has been told what is wrong.
#pragma once

#include "blocks/CurrencyBlock.h"
#include "database/records/rules.h"
#include "ledger/books/entries.h"
#include "ledger/books/objects.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "registers/ObjectVc.h"

// Rows are on accounts that exist and may be used, with objects that they may have, and have an amount.
int CheckRows(const TransactionVc &transaction, const TransactionVc *stored);
int CheckRows(const SimulationVc &simulation, const SimulationVc *stored);
int CheckRows(const AccAmountVc &amounts, const AccAmountVc *stored);
int CheckRows(const PaySlipVc &slip, const PaySlipVc *stored);

int CheckBalance(const TransactionVc &transaction);
int CheckBalance(const SimulationVc &simulation);
int CheckBalance(const PaySlipVc &slip);

// Another date does not take real amounts out of a locked period.
template <class T> int CheckStoredDate(const T *stored) {
  const bool isLocked = stored && !SourceOf(*stored).simulated && IsDateLocked(stored->TransDate, T::number);
  return isLocked ? SetFieldError(msg::DateLocked, &T::TransDate) : 0;
}

// Codes that stand in lists, which commas and full stops part.
template <class T> int CheckListedCode(const T &record) {
  const std::string_view code = record.Code;
  if (code.empty()) return SetFieldError(msg::EnterValue, &T::Code);
  return code.find_first_of(",.") == code.npos ? 0 : SetFieldError(msg::CodeWithCommaOrStop, &T::Code);
}

// A document is in home currency, without a rate, or in a currency of the settings. A rate of 100 changes nothing: files
// of banks and other programs have it everywhere.
template <class T> int CheckCurrency(const T &document) {
  if (document.CurncyCode.empty())
    return document.ExchRate.isZero() || document.ExchRate == 100 ? 0
                                                                  : SetFieldError(msg::CurrencyNotValid, &T::ExchRate);
  if (FindSettings(&CurrencyBlock::CurrencyCode, document.CurncyCode)) return 0;
  return SetFieldError(msg::CurrencyNotValid, &T::CurncyCode);
}

// One that does not exist would get amounts which no report shows.
template <class T> int CheckObjectsExist(const T &record) {
  for (const Str<20> &object : ObjectsIn(record.Objects))
    if (!Exists<ObjectVc>(object)) return SetFieldError(msg::UnknownObjects, &T::Objects, object);
  return 0;
}

template <class T> Bringer BroughtBy(std::string_view code) {
  return {code, [](std::string_view of) { return ObjectList(Find<T>(of)->Objects); }};
}

// Kept by the invoices and payments of a sub-ledger, which may have closed it to everybody else.
bool IsControlAccount(std::string_view account);
