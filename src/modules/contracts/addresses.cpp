// The export of addresses for companies that send something out for each contract, such as a magazine. It has one
// address for each period that is due.
#include "modules/contracts/invoicing.h"
#include "output/writer.h"

namespace {

enum Order { byNumber, byCustomer, byPostCode };
enum Variant { fields, oneQuotedField };

std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (const char letter : text) quoted.append(letter == '"' ? 2 : 1, letter);
  return quoted + '"';
}

void WriteAddress(const ContractVc &contract, int variant) {
  const auto address = {&contract.Addr0, &contract.Addr1, &contract.Addr2, &contract.Addr3};
  if (variant == oneQuotedField) {
    std::string field = Quoted(IntToText(contract.SerNr));
    for (const auto *line : address) field += "," + Quoted(*line);
    RepFieldValue(field);
  } else {
    RepFieldValue(contract.SerNr);
    for (const auto *line : address) RepFieldValue(*line);
  }
  RepLineFeedOne();
}

} // namespace

void ExportContractAddresses(const RcVc &spec) {
  if (!HasPeriodToInvoice(spec)) return;
  const ContractRun run(spec);
  const auto write = [&](auto contracts) {
    for (auto &contract : std::move(contracts).breakable()) {
      if (!IsContractAsked(*contract, spec)) continue;
      for (auto due = DuePeriods(*contract, run.firstDayFor(*contract), run.sEndDate).size(); due > 0; due--)
        WriteAddress(*contract, spec.RepVariant);
    }
  };
  switch (spec.Opt1) {
  case byCustomer: return write(Walk(ContractVc::By::CustCode).within(SplitRange(spec.SelText2)));
  case byPostCode: return write(Walk(ContractVc::By::PostCode));
  default: return write(Walk<ContractVc>().within(ParseIntRange(spec.SelText1)));
  }
}
