// Stores the company's settings, customers, suppliers, items, users, budgets and assets.
#include "blocks/CompanyBlock.h"
#include "blocks/PayModesBlock.h"
#include "definitions/language.h"
#include "demo.h"
#include "ledger/books/budgets.h"
#include "ledger/money/lookups.h"
#include "registers/AccessVc.h"
#include "registers/AssetVc.h"
#include "registers/BudgetVc.h"
#include "registers/CustVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/ObjectVc.h"
#include "registers/RecipeVc.h"
#include "registers/SupplierVc.h"
#include "registers/UserVc.h"
#include "values/AccessKind.h"
#include "values/CostPriceMode.h"

namespace {

// Stores the basic data on which the documents of the demo company rest. `Registers` copies the
// tables of demo.h into records, `People` adds an access group and the users, and `Company` writes
// the settings, the recipe of the set, the assets and the budgets. The records refer to each other
// by code only, so a code that is changed in one place must be changed in the others. The
// purchases of assets go to `Post`, which just collects them until `StoreTransactions` runs.
void Registers() {
  for (const auto &[code, name] : {std::pair("SHOP", "The shop"), {"WHOLE", "Wholesale"}}) {
    Record<ObjectVc> department;
    department->Code = code;
    department->Name = name;
    department->OTCode = "DEPT";
    StoreRecord(department);
  }
  for (const Customer &from : customers) {
    Record<CustVc> customer;
    customer->Code = from.code;
    customer->Name = In(from.name);
    customer->Addr1 = In(from.street);
    customer->Addr3 = In(from.town);
    customer->Objects = DepartmentOf(from);
    // Private customers, with 0 orders, have no entry in `contacts`. `Named` does not check
    // whether it finds one, so they must not get there.
    if (from.orders) {
      // The number is a VAT number only for another EU country: that of 2001 goes to `VATNr`,
      // while those of 1001 in Sweden and 2003 in Norway go to `OrgNr`.
      const CustomerContact &contact = Named(contacts, from.code);
      customer->Contact = In(contact.person);
      (from.salesKind == 1 ? customer->VATNr : customer->OrgNr) = contact.number;
    }
    customer->Phone = from.phone;
    customer->CustCat = from.category;
    customer->PayDeal = from.terms;
    customer->SalesKind = static_cast<std::int16_t>(from.salesKind);
    customer->Country = from.country;
    customer->CurncyCode = from.currency;
    customer->SalesMan = "SALES";
    customer->InterestFlag = customer->RemindFlag = 1;
    customer->CreditLimit = from.orders ? m4val(250000) : m4val::blank();
    StoreRecord(customer);
  }
  for (const Supplier &from : suppliers) {
    Record<SupplierVc> supplier;
    supplier->Code = from.code;
    supplier->Name = In(from.name);
    supplier->Addr1 = In(from.street);
    supplier->Addr3 = In(from.town);
    supplier->BankAccount = from.account;
    supplier->PurchAcc = from.costAccount;
    supplier->PayTerm = from.terms;
    supplier->VATKind = static_cast<std::int16_t>(from.vatKind);
    supplier->Country = from.country;
    // The first digit of the code decides: 501 to 505 deliver goods, 601 to 605 are costs. A new
    // supplier needs a code that fits.
    supplier->SuppCat = from.code[0] == '5' ? "GOODS" : "COST";
    StoreRecord(supplier);
  }
  for (const Item &from : items) {
    Record<ItemVc> item;
    item->Code = from.code;
    item->Name = In(from.name);
    item->Unit = from.unit;
    item->Price = Money(from.price);
    // A set has no cost price of its own: its cost is worked out from its parts.
    item->CostPrice = Money(from.cost).isZero() ? m4val::blank() : Money(from.cost);
    item->ItemType = static_cast<std::int16_t>(from.kind);
    item->Group = from.kind == ItemKind::time ? "SERV" : "GOODS";
    item->VATCode = from.vat;
    if (*from.vat) item->SalesAcc = std::string("S") + from.vat; // S2 stands for an account for each kind of sale
    item->CostPriceMode = CostPriceMode::lastCost;
    // Twice the largest order of a shop: 16 for TENT2, of which a shop orders up to 8. Items that
    // are not kept in stock have no minimum.
    item->MinLevel = from.kind == ItemKind::stocked ? m4val(2 * from.perOrder) : m4val::blank();
    for (m4val *nothing : {&item->ExtraCost, &item->Weight, &item->Volume, &item->MarkupPct, &item->CommPct,
                           &item->PriceQty, &item->UnitFactor})
      *nothing = m4val::blank();
    // The recipe has the same code as its item. `Company` stores it later, under KIT2.
    if (from.kind == ItemKind::madeOfComponents) item->Recipe = from.code;
    StoreRecord(item);
    // An item without a supplier is finished here. The lookup in `suppliers` below must find its
    // code.
    if (!*from.supplier) continue;
    Record<ItemSupplierVc> source;
    source->ItemCode = from.code;
    source->VECode = from.supplier;
    source->VEName = In(Named(suppliers, from.supplier).name);
    source->Description = In(from.name);
    source->PurchPrice = Money(from.cost);
    source->DefaultFlag = 1;
    source->DelDays = 7;
    StoreRecord(source);
  }
}

// The access group of sellers. It refuses the modules ledger and payroll, as payroll posts to the ledger. It also
// refuses the system module, in which they could give themselves more rights or export all data.
void GroupOfSellers() {
  constexpr int system = 2, ledger = 3, payroll = 11; // modules
  constexpr std::int16_t depreciation = 20;           // this maintenance creates ledger simulations
  Record<AccessVc> sales;
  sales->Code = "SALES";
  sales->Name = "Sales, without the ledger";
  // Adds a row for each entry that belongs to one of the three modules. `number` is a pointer to
  // the member that holds the entry's number, as windows keep it in `windowClass` and the other
  // lists in `number`.
  const auto refuse = [&](std::int16_t kind, const auto &entries, auto number) {
    for (const auto &entry : entries)
      if (std::ranges::count(std::array{system, ledger, payroll}, entry.module))
        AddRow(*sales, {.Kind = kind, .Id = entry.*number});
  };
  const Language &language = TheLanguage();
  refuse(AccessKind::window, language.registers, &NamedEntry::number);
  refuse(AccessKind::settings, language.windowList, &WindowEntry::windowClass);
  refuse(AccessKind::reportOrExport, language.reports, &JobEntry::number);
  refuse(AccessKind::reportOrExport, language.exports, &JobEntry::number);
  refuse(AccessKind::documentOrMaintenance, language.maintenances, &JobEntry::number);
  refuse(AccessKind::fileImport, language.imports, &JobEntry::number);
  // This row is added whatever module the maintenance belongs to.
  AddRow(*sales, {.Kind = AccessKind::documentOrMaintenance, .Id = depreciation});
  StoreRecord(sales);
}

void People() {
  // Comes first, so that the group SALES exists when the user who belongs to it is stored.
  GroupOfSellers();
  const struct {
    const char *code, *name, *password, *group;
  } users[] = {{"DEMO", "Eva Demosson", "demo", ""}, {"SALES", "Jonas Säljare", "sales", "SALES"}};
  for (const auto &from : users) {
    Record<UserVc> user;
    user->UserCode = from.code;
    user->UserName = user->DocUserCode = In(from.name);
    user->Password = from.password;
    user->AccessGroup = from.group;
    user->AccNumber = user->UserCode == "DEMO" ? "2893" : "2890"; // 2893 is for the owner, 2890 for employees
    user->HourPrice = 690;
    user->HourCost = 310;
    user->CommPct = *from.group ? 2 : m4val::blank();
    // Pointers to members let one loop set the same value in all these fields.
    for (const auto series : {&UserVc::PrefOrderNr, &UserVc::PrefShipmentNr, &UserVc::PrefInvoiceNr,
                              &UserVc::PrefGoodsReceiptNr, &UserVc::PrefReceiptNr, &UserVc::PrefTransactionNr,
                              &UserVc::PrefPurchaseInvNr, &UserVc::PrefSupplierPaymentNr})
      (*user).*series = -1;
    StoreRecord(user);
  }
}

void Budget(const char *account, int sum) {
  Record<BudgetVc> budget;
  budget->Account = account;
  budget->Comment = GetAccountName(account);
  budget->YearSum = sum;
  budget->SecondSum = m4val::blank();
  budget->EndDate = Day(12, 31);
  // One row for each month, with only its first day. The rows and the sum of the year must be in
  // place before `SpreadBudgetRows` is called.
  for (int month = 1; month <= 12; month++) AddRow(*budget, {.StartDate = Day(month, 1)});
  SpreadBudgetRows(*budget);
  StoreRecord(budget);
}

void Company() {
  CompanyBlock company = Settings<CompanyBlock>(); // start from the settings of a new company
  company.Name = In("Fjällvik Friluft AB");
  company.Addr1 = In("Strandgatan 18");
  company.Addr3 = In("831 31 Östersund");
  company.Phone = "063-555 00";
  company.OrgNr = "559999-0001";
  company.VATNr = "SE559999000101";
  company.BankAccount = "555-0001";
  company.PostGiro = "55 50 00-1";
  company.ExtraText = "Approved for F-tax";
  StoreSettings(company);

  // Payment files take the company's own account number from the text of the payment mode.
  std::vector modes(SettingsRows<PayModesBlock>().begin(), SettingsRows<PayModesBlock>().end());
  // The loop changes a copy of the rows, and `StoreBlock` then writes all of them back, also those
  // that stay as they were.
  for (PayModesBlock &mode : modes) {
    // The number is added after the existing text, so running this twice on the same settings
    // would add it twice.
    if (mode.PMCode == "B") mode.PMText = mode.PMText.str() + " " + company.BankAccount.str();
    if (mode.PMCode == "P") mode.PMText = mode.PMText.str() + " " + company.PostGiro.str();
  }
  // The length is in bytes, not in rows.
  StoreBlock(PayModesBlock::number, modes.data(), static_cast<int>(std::span(modes).size_bytes()));

  Record<RecipeVc> recipe;
  recipe->Code = recipe->Name = "KIT2";
  recipe->ProdQty = 1;
  for (const auto &[code, quantity] : kit) {
    const Item &item = Named(items, code);
    AddRow(*recipe, {.ItemCode = item.code, .Spec = item.name, .UseQty = quantity, .UnitCost = Money(item.cost)});
    // The cost of one set: 1790 + 2 * 760 + 2 * 205 + 375 + 2 * 31 = 4157.
    recipe->UseSum += Money(item.cost) * quantity;
  }
  StoreRecord(recipe);

  const struct {
    const char *code, *name, *kind;
    int month, value;
    const char *model;
  } assets[] = {{"VAN", "Delivery van", "CARS", 1, 238000, "5Y"},
                {"SHELVES", "Shelves of the warehouse", "EQUIP", 1, 74000, "5Y"},
                {"PC", "Computers", "COMP", 2, 36500, "3Y"}};
  for (const auto &from : assets) {
    Record<AssetVc> asset;
    asset->Code = from.code;
    asset->Name = from.name;
    asset->ATClass = from.kind;
    // 15 February 2026 is a Sunday, so the computers are bought on Monday the 16th. The row below
    // and the posting use this moved date too.
    asset->AcqDate = Workday(Day(from.month, 15));
    asset->AcqVal = asset->ListVal = from.value;
    asset->PriorDepr = asset->DispVal = m4val::blank();
    asset->Qty = 1;
    AddRow(*asset, {.TransDate = asset->AcqDate, .Model1 = from.model, .NewVal = m4val::blank()});
    StoreRecord(asset);
    // Cars are known by their class, but the other two only by their month: January means the
    // shelves, otherwise it is the computers. Another asset needs a new case here.
    const char *account = std::string_view(from.kind) == "CARS" ? "1240" : from.month == 1 ? "1220" : "1250";
    // VAT of 25% on top of the price. For the van this is 59500, so 297500 leaves the bank, and
    // the three amounts add up to zero.
    const m4val tax = M4ValRound(m4val(from.value) / 4, 2);
    Post(asset->AcqDate, from.name, {{account, from.value}, {"2641", tax}, {"1930", -tax - from.value}});
  }
  // Signs are as in the ledger: income is negative, costs are positive. Together they give
  // -204000, a planned profit of 204000.
  for (const auto &[account, sum] : std::initializer_list<std::pair<const char *, int>>{
           {"3001", -4600000}, {"4010", 2800000}, {"5010", 216000}, {"7210", 1050000}, {"7510", 330000}})
    Budget(account, sum);
}

} // namespace

// Call this before documents are made: contracts, for example, look up their customers without
// checking that they exist.
void StoreCompany() {
  Registers();
  People();
  Company();
}
