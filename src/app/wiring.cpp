// The one place that knows every table: what the rooms export reaches here those who use it.
#include "app/wiring.h"

#include "database/network/client.h"
#include "database/network/server.h"
#include "database/network/tables.h"
#include "database/network/upload.h"
#include "database/records/scripts.h"
#include "exchange/import/import.h"
#include "exchange/tables.h"
#include "ledger/requests.h"
#include "ledger/tables.h"
#include "modules/cashregister/tables.h"
#include "modules/contracts/tables.h"
#include "modules/payroll/tables.h"
#include "modules/projects/tables.h"
#include "modules/purchase/tables.h"
#include "modules/sales/credit.h"
#include "modules/sales/tables.h"
#include "modules/stock/tables.h"
#include "output/remoteruns.h"
#include "output/scripts.h"
#include "output/serving.h"
#include "reports/tables.h"
#include "windows/about.h"
#include "windows/listrows.h"
#include "windows/modules.h"
#include "windows/navigators.h"
#include "windows/reports.h"
#include "windows/serverstatus.h"

void JoinTables() {
  for (const auto rules : {
           // ledger
           AccountRules,
           TransactionRules,
           AutoTransactionRules,
           BudgetRules,
           LedgerSetupRules,
           UserRules,
           // sales
           CustomerRules,
           QuotationRules,
           OrderRules,
           InvoiceRules,
           ReceiptRules,
           ContractRules,
           // purchase
           SupplierRules,
           PurchaseOrderRules,
           PurchaseInvoiceRules,
           SupplierPaymentRules,
           ExpenseRules,
           // stock
           ItemRules,
           GoodsReceiptRules,
           ShipmentRules,
           StockMovementRules,
           ProductionRules,
           // projects, payroll, cash register
           ProjectRules,
           TimeSheetRules,
           PaySlipRules,
           CashRules,
           DraftsOnlyRules,
           QuantityRules,
           BookingRules,
       })
    AddRules(rules());

  for (const auto rules : {LedgerSettingsRules, SalesSettingsRules}) AddRules(rules());

  for (const auto actions : {TransactionActions, BookingActions, CustomerActions, InvoiceActions, ReceiptActions,
                             ContractActions, ShipmentActions, GoodsReceiptActions})
    AddActions(actions());

  for (const auto &contents : {ReportContents, AboutContents, ServerContents}) AddWindowContents(contents);
  for (const auto rules : {
           ReportWindowRules,
           NavigatorWindowRules,
           ModuleWindowRules,
           ServerWindowRules,
           EntryWindowRules,
           TransactionWindowRules,
           BudgetWindowRules,
           PickWindowRules,
           SalesWindowRules,
           ReceiptWindowRules,
           StockWindowRules,
           GoodsReceiptWindowRules,
           TimeSheetWindowRules,
           ProjectWorkWindowRules,
           CashWindowRules,
           SessionWindowRules,
       })
    AddWindowRules(rules());

  for (const auto requests :
       {RecordRequests, SessionRequests, ListRequests, LoginRequests, BusinessRequests, PriceRequests, RateRequests,
        CreditRequests, PickListRequests, WorkRequests, UploadRequests, RunRequests, ImportRequests, ActionRequests})
    AddRequests(requests());
  aroundRequest = WithRunOfItsOwn;
  replayChunk = ReplayChunk;

  for (const auto works : {BudgetWorks, SalesFollowUps, ShipmentWorks, ReceiptWorks, GoodsReceiptWorks})
    AddWorks(works());

  for (const auto runs : {LedgerReports, SalesReports}) reports.add(runs());
  for (const auto runs : {BudgetMaintenances, PostingMaintenances, SalesMaintenances, DatabaseMaintenances})
    maintenances.add(runs());
  AddListings(VoucherListings());
  AddActions(VoucherActions());
  ConnectBuiltins(BuiltinGroup::balances, ScriptBalanceCalls());
  for (const auto calls : {ScriptRecordCalls, ScriptReportCalls}) ConnectBuiltins(BuiltinGroup::records, calls());

  exports.add(SectionExports());
  imports.add(TextImports());
}
