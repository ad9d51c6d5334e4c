// What purchase invoices, expenses and payments share: checks of their rows, and the texts and rows of their postings.
#pragma once

#include "blocks/PurchAccBlock.h"
#include "ledger/books/ledgerchecks.h"
#include "ledger/books/objects.h"
#include "ledger/books/posting.h"
#include "ledger/money/amounts.h"
#include "ledger/money/assumedrates.h"
#include "ledger/money/vat.h"
#include "ledger/records/approving.h"
#include "ledger/typing/follow.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "messages/Payments.h"
#include "messages/Projects.h"
#include "registers/ProjectVc.h"

template <class T> void TakeRate(T &document) {
  document.ExchRate = GetExchangeRate(document.CurncyCode, document.TransDate);
}
// Sets RowKind where it is missing. An approved document that is imported is not checked, and rows without RowKind
// would be left out of all sums and reports.
template <class T> void GiveRowsAKind(T &document) {
  for (auto &row : RowsOf(document))
    if (row.RowKind == 0) row.RowKind = 1;
}

// Fills in the text and the VAT code of a row from its account, unless the user has typed them.
template <class T>
void FollowAccount(T &document, FieldRef cell, typename T::Row (*fill)(const T &document, typename T::Row row)) {
  using Row = typename T::Row;
  Row &row = RowsOf(document)[cell.row];
  const Row is = fill(document, row);
  if (row.Comment.empty()) cell.opened->forgetTyped(&Row::Comment, cell.row);
  Brought<Row>(cell, fill).follow(row, is, &Row::Comment, &Row::VATCode);
}

// ---- the check ------------------------------------------------------------------------------------------------------
// The functions below return 0, or -1 after they have shown a message.

// Checks the account and the objects (such as cost centres) of a cost row. `isOnAccount` allows a closed account: the
// same cost was already posted on it, in the credited invoice or in the preliminary posting.
template <class T> int CheckCostAccount(const T &document, int place, Occasion occasion, bool isOnAccount = false) {
  using Row = typename T::Row;
  const Row &row = RowsOf(document)[place];
  if (row.Account.empty()) return SetCellError<T>(msg::EnterAccount, place, &Row::Account);
  const auto account = Find<AccountVc>(row.Account);
  if (!account) return SetCellError<T>(msg::UnknownAccount, place, &Row::Account, row.Account);
  if (occasion == Occasion::store && account->Closed && !isOnAccount)
    return SetCellError<T>(msg::ClosedAccountOrObject, place, &Row::Account, row.Account);
  if (occasion == Occasion::store && IsControlAccount(row.Account))
    return SetCellError<T>(msg::ControlAccount, place, &Row::Account);
  return CheckObjectList(row.Account, row.Objects) ? 0 : SetCellError<T>(0, place, &Row::Objects);
}
template <class T> int CheckCostQuantity(const T &document, int place) {
  const auto &row = RowsOf(document)[place];
  return row.ItemCode.empty() || row.Qty > 0 ? 0 : SetCellError<T>(msg::EnterValue, place, &T::Row::Qty);
}
template <class T> int CheckCostProject(const T &document, int place, int missing) {
  const Str<20> &code = RowsOf(document)[place].PRCode;
  if (code.empty()) return 0;
  const auto project = Find<ProjectVc>(code);
  if (!project) return SetCellError<T>(missing, place, &T::Row::PRCode, missing == msg::UnknownCode ? code.view() : "");
  return project->Closed ? SetCellError<T>(msg::ProjectClosed, place, &T::Row::PRCode) : 0;
}

// Checks a document that is being approved. Refuses rows that have an amount but no RowKind, as they would not be
// posted. Also refuses a foreign currency without an exchange rate.
template <class T> int CheckBeforePosting(T &document) {
  CompleteRate(document, TakeRate);
  if (const int error = document.OKFlag ? CheckRate(document) : 0) return error;
  for (int place = 0; const auto &row : RowsOf(document)) {
    if (document.OKFlag && !Counts(row) && !row.Excluded && !row.Sum.isZero())
      return SetCellError<T>(msg::RowWithoutKind, place, &T::Row::Sum);
    place++;
  }
  return 0;
}

// ---- the posting ----------------------------------------------------------------------------------------------------

// The text of the ledger transaction: the supplier or person, and in another currency the exchange rate.
template <class T> str255 TextWithRate(const std::string &whom, std::string_view between, const T &document) {
  if (document.CurncyCode.empty()) return whom;
  const std::string rate = document.CurncyCode.str() + " " + M4ValToText(RateOr100(document.ExchRate), 4).str();
  return whom.empty() ? rate : whom + std::string(between) + rate;
}

// Returns the account for the VAT that the company itself owes on a purchase (reverse charge). VAT codes for foreign
// purchases may have an output account for it. All others use the account in the settings.
inline const Str<10> &AccountOfOwedVat(const VATCodesBlock &code) {
  const auto &accounts = Settings<PurchAccBlock>();
  // A VAT code is for foreign purchases if its input account is not that of the domestic code.
  const VATCodesBlock *domestic = GetVatCodeData(accounts.VATCode0);
  const bool hasOwn = !code.OutputVATAcc.empty() && domestic && code.InputVATAcc != domestic->InputVATAcc;
  return hasOwn ? code.OutputVATAcc : accounts.RevVATAcc;
}

// A ledger row that also has the amount in the document's currency. `ownRow` keeps it from being added to a similar
// row.
template <class T> LedgerRow OwnRowIn(const T &document, const m4val &amount, LedgerRow row = {}) {
  row.inCurrency = amount;
  row.currency = document.CurncyCode;
  row.rate = RateOr100(document.ExchRate);
  row.ownRow = true;
  return row;
}
