#include "modules/sales/otherprograms.h"

#include "blocks/SalesAccBlock.h"
#include "database/records/imports.h"
#include "database/records/records.h"
#include "definitions/language.h"
#include "ledger/money/amounts.h"
#include "ledger/money/totals.h"
#include "ledger/records/newrecords.h"
#include "ledger/users/users.h"
#include "messages/Import.h"
#include "modules/sales/documentdata.h"
#include "registers/CustVc.h"
#include "registers/UserVc.h"

namespace {

void TakeDelivery(const InvoiceVc &, CustVc &) {}
void TakeDelivery(const OrderVc &order, CustVc &customer) {
  customer.ShipAddr1 = order.DelAddr1;
  customer.ShipAddr2 = order.DelAddr2;
  customer.ShipAddr3 = order.DelAddr3;
  customer.Contact = order.CustContact;
  customer.DelTerms = order.DelTerms;
  customer.DelMode = order.DelMode;
}

template <class T> void MakeCustomerOf(const T &document) {
  if (document.CustCode.empty() || Exists<CustVc>(document.CustCode)) return;
  auto customer = NewRecord<CustVc>();
  BlankAmounts(*customer);
  customer->Code = document.CustCode;
  customer->Name = document.Addr0;
  customer->Addr1 = document.Addr1;
  customer->Addr2 = document.Addr2;
  customer->Addr3 = document.Addr3;
  customer->PayDeal = document.PayDeal;
  customer->CustCat = document.CustCat;
  customer->SalesKind = document.SalesKind;
  TakeDelivery(document, *customer);
  StoreRecord(customer);
  TellAtImportEnd(msg::CreatedDuringImport, GetLangText(msg::CreatedCustomers));
}

template <class T> void MakeItemOf(const T &document, const typename T::Row &row) {
  Record<ItemVc> item;
  BlankAmounts(*item);
  item->Code = row.ArtCode;
  item->Name = row.Spec;
  item->SalesAcc = row.SalesAcc;
  const PriceVat ofItems = {.isIncluded = Settings<SalesAccBlock>().InclVAT != 0};
  item->Price = MultiplyByRate(ConvertPrice(row.Price, VatOfPrice(document, row.VATCode), ofItems), document.ExchRate);
  item->PriceQty = row.PriceUnit;
  StoreRecord(item);
  TellAtImportEnd(msg::CreatedDuringImport, GetLangText(msg::CreatedItems));
}

// Creates a user for the salesperson of an imported invoice.
void MakeSalesmanOf(const InvoiceVc &invoice) {
  // In a company without users, no user is created: with a first user, everybody would have to log in.
  if (invoice.SalesMan.empty() || CountRecords(UserVc::number) == 0 || Exists<UserVc>(invoice.SalesMan)) return;
  auto user = NewRecord<UserVc>();
  user->UserCode = invoice.SalesMan;
  // A user from an import cannot log in until he is given a password.
  LockOut(*user);
  StoreRecord(user);
}

template <class T> void CompleteItemRows(T &document) {
  for (typename T::Row &row : RowsOf(document)) {
    if (row.RowKind != SalesRow::item || row.ArtCode.empty()) continue;
    const bool exists = Exists<ItemVc>(row.ArtCode);
    if (!exists) MakeItemOf(document, row);
    if (!exists || !row.RowCost.isBlank()) continue;
    if (!row.Margin.isBlank()) {
      SetCostByMargin(document, row); // the file has the margin, and the cost is worked out from it
      continue;
    }
    row.RowCost = Find<ItemVc>(row.ArtCode)->CostPrice;
    SetMargin(document, row);
  }
}

} // namespace

void CompleteFromOtherProgram(InvoiceVc &invoice) {
  MakeCustomerOf(invoice);
  MakeSalesmanOf(invoice);
  CompleteItemRows(invoice);
}

void CompleteFromOtherProgram(OrderVc &order) {
  if (Exists<OrderVc>(order.SerNr)) return;
  MakeCustomerOf(order);
  CompleteItemRows(order);
}
