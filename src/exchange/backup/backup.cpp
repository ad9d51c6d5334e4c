#include "exchange/backup/backup.h"

#include "database/records/blocks.h"
#include "database/records/derived.h"
#include "exchange/backup/sections.h"
#include "registers/ItemStatusVc.h"
#include "registers/SerialStatusVc.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <sstream>

namespace {

// By the names that scripts know them by.
constexpr std::string_view order =
    "FormatsBlock SysMakeBlock ConvAccBlock CompanyBlock FiscalYearsBlock CashInNrBlock CashOutNrBlock ReceiptNrBlock "
    "InvoiceNrBlock SuppPayNrBlock SimulationNrBlock OrderNrBlock ShipmentNrBlock GoodsInNrBlock QuotationNrBlock "
    "PurchOrderNrBlock ProductionNrBlock TransactionNrBlock TimeSheetNrBlock PurchInvNrBlock StockMoveNrBlock "
    "StockIssueNrBlock ExpenseNrBlock PersPayNrBlock LockDatesBlock PostingBlock VATCodesBlock AutoActionBlock "
    "CostModelBlock ObjTypeCheckBlock PrintersBlock PeriodsBlock FreightBlock RoundOffBlock CostAccBlock "
    "LanguagesBlock "
    "ReminderTextBlock BankFileBlock CountryVc CurrencyBlock AccessVc UserVc AccountVc ControlAccBlock PayPeriodBlock "
    "LocationVc ObjTypeVc ObjectVc RepDefsBlock BalRowVc ResRowVc BalRow1Vc BalRow2Vc BalRow3Vc BalRow4Vc BalRow5Vc "
    "ResRow1Vc ResRow2Vc ResRow3Vc ResRow4Vc ResRow5Vc FormulaListBlock KeyFiguresBlock KeyFigures1Block "
    "KeyFigures2Block KeyFigures3Block KeyFigures4Block KeyFigures5Block AutoTransVc SalesAccBlock PayTermsVc "
    "PayModesBlock PayMatrixBlock DelModeVc DelTermsVc InterestBlock AgeLimitsBlock IntCodeVc IntRateVc ContractVc "
    "DownPaymentBlock UnitVc AccConvBlock ContractClassBlock OrderClassVc QuoteClassBlock ProjectClassBlock "
    "InvoiceFormBlock ReminderFormBlock InterestFormBlock CashInvFormBlock CreditNoteFormBlock PickingFormBlock "
    "StatementFormBlock SuppPayFormBlock PayStmtFormBlock ShipmentForm2Block InvoiceForm2Block InvoiceForm3Block "
    "InvoiceForm4Block OrderFormBlock OrderForm2Block ShipmentFormBlock CustLabelFormBlock AssetLabelFormBlock "
    "QuotationFormBlock PurchOrderFormBlock StockMoveFormBlock StockIssueFormBlock ItemLabelFormBlock GoodsInFormBlock "
    "GoodsInLabelBlock ShipLabelFormBlock CustomerFormBlock ProjectFormBlock CashInFormBlock CashOutFormBlock "
    "TimeSheetFormBlock ContractFormBlock PersPayFormBlock SpareFormBlock PriceFormulaVc QtyLevelVc PriceListVc "
    "CustCatVc "
    "DiscMatrixVc PriceVc VariantGroupVc VariantVc ItemGroupVc ItemVc ItemSupplierVc StockBlock RecipePrintBlock "
    "CreditLimitBlock StockMovVc ProjectSetBlock PayTypeVc PayBracketVc PercentRuleVc WRVc DepartmentVc DocVc StyleVc "
    "EmplTypeVc PersonVc ProjectVc TimePriceVc CustPriceVc RecipeVc CustClassTypeVc CustClassVc CustVc ContactVc "
    "ExchRateVc "
    "QTVc OrderVc POVc GoodsInVc ShipVc StockOutVc ProjTransVc ProjBudgetVc InvSourceVc InvoiceVc ReceiptVc "
    "LastNumbersBlock AccAmountVc BFVc BudgetVc RevBudgetVc TransactionVc SimulationVc PaySlipVc ProdVc TimeSheetVc "
    "PurchAccBlock PurchaseBlock BankVc CashPayBlock SuppCatVc SupplierVc PurchInvVc SuppPayVc CustAccVc ExpenseVc "
    "PersPayVc DeprModelVc AssetClassBlock AssetVc BatchTextVc ActTypeVc TextTypeVc ActivityVc CounterVc CashInVc "
    "CashOutVc BankTransVc LinkedDocVc";

// They only live while the program runs, or belong to one machine.
constexpr std::string_view leftOut = "DocRowVc PageSetupVc PrintSelVc RcVc RepDefVc RsVc USRowVc";

// They tell the record that they belong to.
constexpr std::string_view atTheEnd = "AttachedVc";

std::vector<std::string> WordsOf(std::string_view text) {
  std::istringstream words{std::string(text)};
  return {std::istream_iterator<std::string>(words), {}};
}

// Stock comes back with the documents that moved it. What old ones moved that have been deleted has to be told.
void WriteMovedBefore(SectionFile &file) {
  bool isTold = false;
  file.records(ItemStatusVc::number, [&](const void *record) {
    const bool wasMoved = !static_cast<const ItemStatusVc *>(record)->FirstQty.isZero();
    isTold |= wasMoved;
    return wasMoved;
  });
  if (isTold) file.records(SerialStatusVc::number);
}

} // namespace

void ForEachNamed(std::string_view names, const OnBlock &block, const OnRegister &records) {
  for (const std::string &name : WordsOf(names)) {
    const auto found = std::ranges::find(AllBlocks(), name, &BlockDesc::variable);
    if (found != AllBlocks().end())
      block(found->number);
    else if (const Register number = RecordTypeByName(name); number > 0)
      records(number);
  }
}

void ForEachOfBackup(const OnBlock &block, const OnRegister &records) {
  ForEachNamed(order, block, records);
  // What is younger than the order, and what scripts of the company describe.
  std::set<std::string> known;
  for (const std::string_view names : {order, atTheEnd})
    for (std::string &name : WordsOf(names)) known.insert(std::move(name));
  for (const BlockDesc &desc : AllBlocks())
    if (!known.contains(desc.variable)) block(desc.number);
  for (Register number = 1; number <= LastRegister; number++)
    if (IsInBackup(number) && !known.contains(DescribeRecord(number).variable)) records(number);
  ForEachNamed(atTheEnd, block, records);
}

bool IsInBackup(Register number) {
  if (IsDerivedRegister(number)) return false; // it comes back with the documents
  const std::vector<std::string> names = WordsOf(leftOut);
  return DescribeRecord(number).mainKey() && std::ranges::find(names, DescribeRecord(number).variable) == names.end();
}

bool ComesWithBackup(Register number) {
  return IsInBackup(number) || number == ItemStatusVc::number || number == SerialStatusVc::number;
}

void ExportBackup(RcVc &) {
  StoreRememberedBlocks(); // the file has what is stored
  SectionFile file(SectionFile::wholeCompany);
  ForEachOfBackup([&](BlockNumber number) { file.settings(number); }, [&](Register number) { file.records(number); });
  WriteMovedBefore(file);
}
