// Report 88: the contracts, one line for each, or each in full.
#include "ledger/money/vat.h"
#include "modules/contracts/invoicing.h"
#include "reports/contracts/door.h"
#include "reports/links.h"
#include "reports/table.h"
#include "reports/wholedocument.h"
#include "texts/Contracts.h"
#include "texts/InvoiceJournal.h"

using namespace texts::Contracts;
namespace words = texts::InvoiceJournal;

namespace {

// Prints one contract as a whole document: head, rows, then sums. The dates it runs between take
// the place of the reference, and ContractList gives that column the matching heading.
void PrintContractDetails(Report &report, const ContractVc &contract) {
  const std::string runs = DateToText(contract.StartDate).str() + " - " + DateToText(contract.EndDate).str();
  DocumentHead head = HeadOf(contract, contract.TransDate);
  head.reference = runs;
  head.mark = contract.Active ? 0 : NotActive;
  PrintHead(report, head);
  for (const ContractVc::Row &row : RowsOf(contract))
    if (HasAmount(row)) PrintRow(report, RowOf(row));
  // FrPrice is a field of the contract and not one of its rows, so it is printed as an extra row
  // with quantity 1 and the same amount as price and sum.
  if (!contract.FrPrice.isZero())
    PrintRow(report, {contract.FrItem, {}, 1, contract.FrPrice, m4val::blank(), contract.FrPrice, contract.FrVATCode});
  // For a kind of sale without VAT the amount is blank, not 0, and a note below the document says
  // why.
  const m4val vat = HasVat(contract.SalesKind) ? contract.VATSum : m4val::blank();
  // If prices include VAT, the net is worked out from the total: 125 with 25 VAT gives 100.
  // Otherwise the stored net sum is used.
  PrintSums(report, {.note = HasVat(contract.SalesKind) ? 0 : texts::Documents::NotAnOrdinarySale,
                     .net = contract.InclVAT ? contract.Total - vat : contract.NetSum,
                     .vat = vat,
                     .total = contract.Total,
                     .currency = contract.CurncyCode});
}

} // namespace

void ContractList(const RcVc &spec) {
  const bool detailed = spec.RepVariant == 1;
  const std::string_view item = spec.SelText3;

  Report report(Title);
  Table lines(report, {col::Text(words::No, 0), col::Text(words::Customer, 45), col::Name(0, 105, 290),
                       col::Text(Start, 300), col::Text(End, 360), col::Text(LastInvoiced, 420)});
  // This table prints no line for a contract. It only collects the totals by currency, which are
  // printed if the contracts are shown in full.
  Table totals(report, {col::Text(0, 0), col::Sum(0, documentSumColumn), col::Currency(0, 480)});
  detailed ? PrintHeadings(report, {.reference = Runs}) : lines.headings();
  std::int32_t count = 0;
  for (auto &contract : Walk<ContractVc>().within(ParseIntRange(spec.SelText1)).breakable()) {
    // The item selects whole contracts: one that has it is shown with all its rows and counted
    // with its full total.
    if (!IsContractAsked(*contract, spec) || !HasItem(*contract, item)) continue;
    count++;
    totals.count({{}, contract->Total, contract->CurncyCode});
    if (detailed)
      PrintContractDetails(report, *contract);
    else
      lines.line({{contract->SerNr, LinkOf(contract)},
                  {contract->CustCode, links::customer},
                  contract->Addr0,
                  contract->StartDate,
                  contract->EndDate,
                  contract->LastInvDate});
  }
  detailed ? totals.total() : lines.total();
  // Printed in both variants, and also if no contract was found, with 0.
  report.line().label(0, NumberOfContracts).at(105, count);
}
