#include "ledger/books/autotransactions.h"

#include "core/storedtexts.h"
#include "database/records/rules.h"
#include "ledger/books/ledgerchecks.h"
#include "ledger/books/objects.h"
#include "ledger/door.h"
#include "ledger/money/lookups.h"
#include "ledger/money/vat.h"
#include "messages/Common.h"
#include "registers/AutoTransVc.h"

namespace {

using Template = AutoTransVc::Row;

constexpr std::string_view replaceAbove = "!", asAbove = "#", balance = "=";

// ---- amounts --------------------------------------------------------------------------------------------------------

// Calculates a text with numbers, + - * / and brackets. Ignores everything from the first other character on.
class Calculation {
public:
  explicit Calculation(std::string_view text) : rest_(text) {}

  m4val sum() {
    m4val value = product();
    for (char sign; (sign = take("+-"));) value = sign == '+' ? value + product() : value - product();
    return value;
  }

private:
  m4val product() {
    m4val value = factor();
    for (char sign; (sign = take("*/"));) value = sign == '*' ? value * factor() : value / factor();
    return value;
  }
  m4val factor() {
    if (take("-")) return -factor();
    if (take("(")) {
      const m4val value = sum();
      take(")");
      return value;
    }
    rest_.remove_prefix(std::min(rest_.find_first_not_of(' '), rest_.size()));
    const std::size_t length = StoredNumberLength(rest_);
    const m4val value = StoredAmount(rest_.substr(0, length));
    rest_.remove_prefix(length);
    return value;
  }
  // Reads the next character if it is one of `characters`; else returns 0.
  char take(std::string_view characters) {
    rest_.remove_prefix(std::min(rest_.find_first_not_of(' '), rest_.size()));
    if (rest_.empty() || characters.find(rest_.front()) == characters.npos) return 0;
    const char taken = rest_.front();
    rest_.remove_prefix(1);
    return taken;
  }

  std::string_view rest_;
};

m4val PartOf(std::string_view percentage, const m4val &amount) {
  const bool wholeUnits = percentage.ends_with("%%");
  return M4ValPercentOf(Calculation(percentage).sum(), amount, wholeUnits ? 0 : 2);
}

void FillAmounts(AutoRow &row, const Template &from, const AutoRow &above, const m4val &difference) {
  if (from.DebitText == balance || from.CreditText == balance) {
    (difference.isNegative() ? row.debit : row.credit) = M4ValAbs(difference);
    row.balances = true;
    return;
  }
  // A percentage means a part of the amounts in the row above. In CreditText, it also exchanges debit and credit.
  if (from.DebitText.view().ends_with('%')) {
    row.debit = PartOf(from.DebitText, above.debit);
    row.credit = PartOf(from.DebitText, above.credit);
  } else if (from.CreditText.view().ends_with('%')) {
    row.debit = PartOf(from.CreditText, above.credit);
    row.credit = PartOf(from.CreditText, above.debit);
  } else {
    if (!from.DebitText.empty()) row.debit = M4ValRound(Calculation(from.DebitText).sum(), 2);
    if (!from.CreditText.empty()) row.credit = M4ValRound(Calculation(from.CreditText).sum(), 2);
  }
}

// ---- texts ----------------------------------------------------------------------------------------------------------

template <std::size_t N, std::size_t M> Str<N> Filled(const Str<M> &from, const Str<N> &above, bool emptyAsAbove) {
  return from == asAbove || (emptyAsAbove && from.empty()) ? above : Str<N>(from);
}

AutoRow RowFrom(const Template &from, const AutoRow &above, bool replaces) {
  AutoRow row;
  row.account = from.Account == replaceAbove ? above.account : Filled(from.Account, above.account, replaces);
  row.objects = ExpandObjectList(Filled(from.Objects, above.objects, replaces));
  row.text = Filled(from.RowText, above.text, replaces);
  // A row can split off some of the amount above it, for example for another department. It has the same account then,
  // and no text of its own. Such a row also gets the same VAT code.
  const bool isShare = replaces || (from.Account == asAbove && from.RowText.empty());
  row.vatCode = Filled(from.VATCode, above.vatCode, isShare);
  if (!row.text.empty() || row.account.empty()) return row;
  row.text = GetAccountName(row.account);
  if (!row.vatCode.empty()) return row;
  row.vatCode = Find<AccountVc>(row.account)->VATCode;
  row.vatOfAccount = true;
  return row;
}

// ---- the register of autotransactions -------------------------------------------------------------------------------

int Validate(AutoTransVc &transaction, const AutoTransVc *, Occasion) {
  if (const int error = CheckListedCode(transaction)) return error;
  for (int i = 0; const Template &row : RowsOf(transaction)) {
    const bool isCopied = row.Account.empty() || row.Account == replaceAbove || row.Account == asAbove;
    if (!isCopied && !Exists<AccountVc>(row.Account))
      return SetCellError<AutoTransVc>(msg::UnknownAccount, i, &Template::Account, row.Account);
    if (!row.VATCode.empty() && row.VATCode != asAbove && !VatCodeExists(row.VATCode))
      return SetCellError<AutoTransVc>(msg::UnknownCode, i, &Template::VATCode, row.VATCode);
    i++;
  }
  return 0;
}

} // namespace

std::optional<AutoRows> ExpandAutoTransaction(std::string_view code, const AutoRow *above, m4val difference) {
  if (code.empty()) return {};
  const auto found = Find<AutoTransVc>(code);
  if (!found) return {};
  const AutoRow base = above ? *above : AutoRow();
  AutoRows result;
  for (int i = 0; const Template &from : found.rows()) {
    const bool replaces = above && i == 0 && from.Account == replaceAbove;
    if (replaces) {
      result.replaceAbove = true;
      difference -= base.net();
    }
    AutoRow row = RowFrom(from, base, replaces);
    FillAmounts(row, from, base, difference);
    difference += row.net();
    const bool hasNoAmount = from.DebitText.empty() && from.CreditText.empty();
    if (result.unfinished < 0 && (row.account.empty() || hasNoAmount)) {
      result.unfinished = i;
      result.needsAccount = row.account.empty();
    }
    result.rows.push_back(row);
    i++;
  }
  return result;
}

std::span<const RegisterRules> AutoTransactionRules() {
  static const RegisterRules rules[] = {Rules<AutoTransVc>{.validate = Validate}};
  return rules;
}
