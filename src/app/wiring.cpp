// Calls a function of every source folder that registers the folder's business rules, actions, windows and reports with
// the program. Each folder declares this function in its door.h.
#include "app/wiring.h"

#include "database/network/door.h"
#include "documents/designer/door.h"
#include "documents/door.h"
#include "exchange/backup/door.h"
#include "exchange/bank/door.h"
#include "exchange/import/door.h"
#include "exchange/ledger/door.h"
#include "exchange/lists/door.h"
#include "exchange/payroll/door.h"
#include "exchange/projects/door.h"
#include "exchange/sie/door.h"
#include "ledger/door.h"
#include "modules/assets/door.h"
#include "modules/bank/door.h"
#include "modules/cashregister/door.h"
#include "modules/contracts/door.h"
#include "modules/payroll/door.h"
#include "modules/projects/door.h"
#include "modules/purchase/door.h"
#include "modules/sales/door.h"
#include "modules/stock/door.h"
#include "output/door.h"
#include "reports/activities/door.h"
#include "reports/assets/door.h"
#include "reports/contracts/door.h"
#include "reports/ledger/door.h"
#include "reports/orders/door.h"
#include "reports/payroll/door.h"
#include "reports/projects/door.h"
#include "reports/purchase/door.h"
#include "reports/sales/door.h"
#include "reports/statements/door.h"
#include "reports/stock/door.h"
#include "reports/subledgers/door.h"
#include "windows/door.h"

void JoinTables() {
  JoinDatabase();
  JoinOutput();
  JoinWindows();
  JoinLedger();

  JoinSales();
  JoinContracts();
  JoinPurchase();
  JoinStock();
  JoinProjects();
  JoinAssets();
  JoinPayroll();
  JoinCashRegister();
  JoinBank();

  // When a record is stored, business rules run in the order in which they are added here. The rules that move goods
  // and update balances come last: by then, all others have filled in the document.
  AddRules(QuantityRules());
  AddRules(BookingRules());
  AddRules(LockedPeriodRules());

  JoinDocuments();
  JoinFormDesigner();

  JoinLedgerReports();
  JoinStatements();
  JoinAssetReports();
  JoinActivityReports();
  JoinSalesReports();
  JoinPurchaseReports();
  JoinSubLedgerReports();
  JoinPayrollReports();
  JoinProjectReports();
  JoinOrderReports();
  JoinContractReports();
  JoinStockReports();

  JoinBackups();
  JoinImports();
  JoinPayrollFiles();
  JoinProjectFiles();
  JoinLedgerFiles();
  JoinListExports();
  JoinSieFiles();
  JoinBankFiles();
}
