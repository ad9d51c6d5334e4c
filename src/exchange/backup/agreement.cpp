#include "exchange/backup/agreement.h"

#include "database/records/importcounts.h"
#include "database/records/imports.h"
#include "database/records/records.h"
#include "exchange/import/import.h"
#include "exchange/import/mentions.h"
#include "exchange/text/fields.h"
#include "ledger/books/balances.h"
#include "ledger/books/monthtotals.h"
#include "messages/Import.h"
#include "output/writer.h"
#include "registers/CustStatVc.h"
#include "registers/ItemStatusVc.h"
#include "registers/OpenInvVc.h"
#include "registers/PurchInvVc.h"

#include <algorithm>
#include <limits>
#include <map>

namespace {

const FieldDesc amountField{.type = ftAmount};

struct SameCodes {
  bool operator()(const std::string &a, const std::string &b) const { return PStrCompare(a, b) < 0; }
};
using Figures = std::map<std::string, m4val, SameCodes>;

m4val LastTotal(Handle cells, int kinds, int kind) {
  return MonthTotals(cells, kinds).at(kind, std::numeric_limits<std::int16_t>::max());
}

// A damaged database is exported, and imported into a new company. Figures of these registers are then compared with
// those of the old company. `CustStatVc` has what each customer owes.
constexpr Register kept[] = {ItemStatusVc::number, OpenInvVc::number, CustStatVc::number, PurchInvVc::number,
                             BalanceVc::number};
constexpr std::string_view lostRecords = "lost";

// Returns a name and an amount that are checked after a restore, such as an item and its stock, or an account and its
// balance. The name is empty if the record is not checked.
std::pair<std::string, m4val> FigureOf(Register number, const void *record) {
  if (number == ItemStatusVc::number) {
    const auto &status = *static_cast<const ItemStatusVc *>(record);
    return {status.ItemCode.str() + (status.Location.empty() ? "" : " " + status.Location.str()), status.InStock};
  }
  if (number == OpenInvVc::number) {
    const auto &open = *static_cast<const OpenInvVc *>(record);
    return {std::to_string(open.InvNr), open.OpenVal};
  }
  if (number == CustStatVc::number) {
    const auto &customer = *static_cast<const CustStatVc *>(record);
    return {customer.CustCode.str(), LastTotal(customer.Cells, 5, 4)};
  }
  if (number == PurchInvVc::number) {
    const auto &invoice = *static_cast<const PurchInvVc *>(record);
    return {std::to_string(invoice.SerNr), invoice.RestVal};
  }
  const auto &balance = *static_cast<const BalanceVc *>(record);
  if (!balance.Object.empty()) return {};
  return {balance.Account.str(), LastTotal(balance.Cells, 4, 0) - LastTotal(balance.Cells, 4, 2)};
}

Figures FiguresHere(Register number) {
  Figures figures;
  const RecordBuffer record(number);
  const std::int32_t count = CountRecords(number);
  for (std::int32_t n = 1; n <= count; n++)
    if (ReadNthRecord(number, n, record.get())) figures.insert(FigureOf(number, record.get()));
  return figures;
}

int MessageOf(Register number) {
  switch (number) {
  case ItemStatusVc::number: return msg::StockDiffers;
  case BalanceVc::number: return msg::BalancesOfOldDiffer;
  case OpenInvVc::number: return msg::OpenInvoicesDiffer;
  case PurchInvVc::number: return msg::OpenPurchasesDiffer;
  default: return msg::DebtsDiffer;
  }
}

void Compare(Register number, const Figures &told) {
  const Figures here = FiguresHere(number);
  constexpr int most = 5; // names in one message, each with two amounts
  Mentions differing{NameList(most)};
  const auto compare = [&](const std::string &name, const m4val &before, const m4val &now) {
    if (name.empty() || M4ValRound(before - now, 2).isZero()) return;
    differing.add(name + " (" + FieldToFile(amountField, &before).str() + ", " + FieldToFile(amountField, &now).str() +
                  ")");
    importCounts.differing++;
  };
  for (const auto &[name, amount] : told) compare(name, amount, here.contains(name) ? here.at(name) : 0);
  for (const auto &[name, amount] : here)
    if (!told.contains(name)) compare(name, 0, amount);
  differing.tell(MessageOf(number));
}

} // namespace

bool Agreement::has(Register number) { return std::ranges::count(kept, number) > 0; }

void Agreement::add(Register number, const void *record) {
  auto [name, amount] = FigureOf(number, record);
  if (!name.empty() && !amount.isZero()) figures_.push_back({number, std::move(name), amount});
}

void Agreement::write(bool knowsDeleted, int lost) const {
  RepFieldValue(agreementSection);
  RepLineFeedOne();
  if (lost) {
    RepFieldValue(lostRecords);
    RepFieldValue(lost);
    RepLineFeedOne();
  }
  // Invoice 1001 was paid, so its record in `OpenInvVc` was deleted. If the damaged database no longer shows this
  // (`knowsDeleted` is false), 1001 would be written as open. So `OpenInvVc` is left out, and `CustStatVc` is written:
  // what each customer owes.
  const Register unknown = knowsDeleted ? CustStatVc::number : OpenInvVc::number;
  for (const Register number : kept) {
    if (number == unknown || leftOut_.contains(number)) continue;
    RepFieldValue(number);
    RepLineFeedOne();
    for (const Figure &figure : figures_) {
      if (figure.number != number) continue;
      RepFieldValue(number);
      RepFieldValue(figure.name);
      RepFieldValue(FieldToFile(amountField, &figure.amount));
      RepLineFeedOne();
    }
  }
  RepLineFeedOne();
}

void ReadAgreement() {
  std::map<Register, Figures> told; // control totals in the file, such as account balances
  while (importFile.nextRecord()) {
    const std::string first(importFile.field());
    if (first == lostRecords) {
      const int lost = TextToInt(importFile.field());
      TellAtImportEnd(msg::RecordsAreLost, std::to_string(lost));
      importCounts.differing += lost;
      continue;
    }
    const auto number = static_cast<Register>(TextToInt(first));
    const std::string name(importFile.field());
    if (!Agreement::has(number)) continue;
    // `told[number]` makes an entry for each register in the file, even for one without amounts.
    Figures &figures = told[number];
    if (!name.empty()) FieldFromFile(amountField, &figures[name], importFile.field());
  }
  // Deleted records may have come back. `CustStatVc` in the file is the sign for this.
  if (told.contains(CustStatVc::number)) {
    TellAtImportEnd(msg::DeletedMayBeBack);
    importCounts.differing++;
  }
  // Nested, so that this runs after all other work that is waiting for the end of the import.
  AtImportEnd([told] {
    AtImportEnd([told] {
      const FileFormats readable;
      // The result is not needed: this query also stores balances that are still waiting to be stored.
      AccountHasBalance({});
      for (const auto &[number, figures] : told) Compare(number, figures);
    });
  });
}
