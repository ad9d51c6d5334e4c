#include "reports/ledger/sidesums.h"

#include "blocks/VATCodesBlock.h"
#include "ledger/money/lookups.h"
#include "texts/GeneralLedger.h"
#include "texts/TransactionJournal.h"

using namespace texts;

static Str<60> VATCodeName(std::string_view code) {
  const auto *row = FindSettings(&VATCodesBlock::VATCode, code);
  return row ? row->VATText.view() : "";
}

void SideSums::add(std::string_view code, const DebitAndCredit &amounts) {
  if (!code.empty()) sums_[std::string(code)] += amounts;
}

void SideSums::printByVATCode(Report &report, const Columns &columns) const {
  print(report, columns, GeneralLedger::VATCode, VATCodeName);
}
void SideSums::printByAccount(Report &report, const Columns &columns) const {
  print(report, columns, TransactionJournal::SumAccount, GetAccountName);
}

void SideSums::print(Report &report, const Columns &at, int heading, Str<60> (*nameOf)(std::string_view)) const {
  report.line();
  report.keepTogether(4);
  report.line()
      .label(at.code, heading)
      .skip(1)
      .labelRight(at.debit, GeneralLedger::Debit)
      .labelRight(at.credit, GeneralLedger::Credit);
  report.rule(at.code, at.credit, lightRule);
  DebitAndCredit total;
  for (const auto &[code, sums] : sums_) {
    report.line().at(at.code, code).at(at.name, nameOf(code)).right(at.debit, sums.debit).right(at.credit, sums.credit);
    total += sums;
  }
  report.rule(at.code, at.credit, lightRule);
  report.line().skip(2).right(at.debit, total.debit).right(at.credit, total.credit);
}
