// Invoices that another program has written, such as that of a shop. They may name what this company has never heard of.
#include "database/records/imports.h"
#include "database/records/records.h"
#include "definitions/language.h"
#include "ledger/amounts.h"
#include "ledger/newrecords.h"
#include "ledger/totals.h"
#include "ledger/users.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/invoices.h"
#include "registers/CustVc.h"
#include "registers/UserVc.h"

namespace {

void MakeCustomerOf(const InvoiceVc &invoice) {
  if (invoice.CustCode.empty() || Exists<CustVc>(invoice.CustCode)) return;
  Record<CustVc> customer;
  BlankAmounts(*customer);
  customer->Code = invoice.CustCode;
  customer->Name = invoice.Addr0;
  customer->Addr1 = invoice.Addr1;
  customer->Addr2 = invoice.Addr2;
  customer->Addr3 = invoice.Addr3;
  customer->PayDeal = invoice.PayDeal;
  customer->CustCat = invoice.CustCat;
  customer->SalesKind = invoice.SalesKind;
  StoreRecord(customer);
  TellAtImportEnd(msg::CreatedDuringImport, GetLangText(msg::CreatedCustomers));
}

void MakeItemOf(const InvoiceVc &invoice, const InvoiceVc::Row &row) {
  Record<ItemVc> item;
  BlankAmounts(*item);
  item->Code = row.ArtCode;
  item->Name = row.Spec;
  item->SalesAcc = row.SalesAcc;
  item->Price = MultiplyByRate(row.Price, invoice.ExchRate);
  item->PriceQty = row.PriceUnit;
  StoreRecord(item);
  TellAtImportEnd(msg::CreatedDuringImport, GetLangText(msg::CreatedItems));
}

// A file lets nobody in. And in a company without users nobody has to log in, which stays so.
void MakeSalesmanOf(const InvoiceVc &invoice) {
  if (invoice.SalesMan.empty() || CountRecords(UserVc::number) == 0 || Exists<UserVc>(invoice.SalesMan)) return;
  auto user = NewRecord<UserVc>();
  user->UserCode = invoice.SalesMan;
  LockOut(*user);
  StoreRecord(user);
}

} // namespace

void CompleteFromOtherProgram(InvoiceVc &invoice) {
  MakeCustomerOf(invoice);
  MakeSalesmanOf(invoice);
  for (InvoiceVc::Row &row : RowsOf(invoice)) {
    if (row.RowKind != SalesRow::item || row.ArtCode.empty()) continue;
    const auto item = Find<ItemVc>(row.ArtCode);
    if (!item) MakeItemOf(invoice, row);
    if (!item || !row.RowCost.isBlank()) continue;
    row.RowCost = item->CostPrice;
    SetMargin(invoice, row);
  }
}
