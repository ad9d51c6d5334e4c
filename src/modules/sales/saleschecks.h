// Checks that quotations, orders, invoices and contracts share. They return 0, or -1 after they have shown a message.
#pragma once

#include "ledger/books/ledgerchecks.h"
#include "ledger/money/totals.h"
#include "messages/Common.h"
#include "messages/Sales.h"
#include "messages/Stock.h"
#include "modules/sales/rowobjects.h"
#include "registers/CustVc.h"

template <class T> int CheckCustomer(const T &document) {
  if (document.CustCode.empty()) return SetFieldError(msg::EnterCustomer, &T::CustCode);
  return Exists<CustVc>(document.CustCode) ? 0 : SetFieldError(msg::UnknownCode, &T::CustCode, document.CustCode);
}

// Whether the payment terms `code` are for credit notes. Quotations and orders must not have such terms.
bool AreCreditTerms(std::string_view code);
template <class T> int CheckTerms(const T &document) {
  return AreCreditTerms(document.PayDeal) ? SetFieldError(msg::TermsForCreditNotes, &T::PayDeal, document.PayDeal) : 0;
}

// Whether a row may have this VAT code. The settings can demand that it is the VAT code of the row's account.
bool VatCodeSuitsAccount(std::string_view vatCode, std::string_view salesAccount, int salesKind);

// ---- item rows ------------------------------------------------------------------------------------------------------
// Calls all checks for each item row, and stops at the first error:
//   return CheckItemRows(quotation, ItemExists<QTVc>, SumHasItem<QTVc>, SumHasVatCode<QTVc>);

template <class T, class... Checks> int CheckItemRows(const T &document, Checks... checks) {
  for (int place = 0; place < std::ssize(RowsOf(document)); place++) {
    int error = 0;
    if (RowsOf(document)[place].RowKind == SalesRow::item && ((error = checks(document, place)) || ...)) return error;
  }
  return 0;
}

template <class T> int ItemExists(const T &document, int place) {
  const Str<20> &item = RowsOf(document)[place].ArtCode;
  return item.empty() || Exists<ItemVc>(item) ? 0 : SetCellError<T>(msg::UnknownCode, place, &T::Row::ArtCode, item);
}

template <class T> int SumHasItem(const T &document, int place) {
  const auto &row = RowsOf(document)[place];
  return row.Sum.isZero() || !row.ArtCode.empty() ? 0 : SetCellError<T>(msg::EnterItem, place, &T::Row::ArtCode);
}

template <class T> int SumHasVatCode(const T &document, int place) {
  const auto &row = RowsOf(document)[place];
  return row.Sum.isZero() || !row.VATCode.empty() ? 0 : SetCellError<T>(msg::EnterVATCode, place, &T::Row::VATCode);
}

Str<10> AccountOfSale(std::string_view account, int salesKind);
// Refuses objects (cost centres, projects) that do not exist. Also refuses the row if its account requires an object
// that neither the row nor its item, the document or the salesperson has.
template <class T> int SumHasObjects(const T &document, int place) {
  const auto &row = RowsOf(document)[place];
  if (row.Sum.isZero()) return 0;
  const Str<10> account = AccountOfSale(row.SalesAcc, document.SalesKind);
  if (CheckObjectList({}, row.Objects, BroughtBy<ItemVc>(row.ArtCode)) &&
      (!DemandsObjects(account) || HasRequiredObjects(account, ObjectsOfRow(document, row))))
    return 0;
  return SetCellError<T>(0, place, &T::Row::Objects);
}

template <class T> int AccountHasVatCode(const T &document, int place) {
  const auto &row = RowsOf(document)[place];
  if (VatCodeSuitsAccount(row.VATCode, row.SalesAcc, document.SalesKind)) return 0;
  return SetCellError<T>(msg::VATCodeOfAccountDiffers, place, &T::Row::VATCode);
}
