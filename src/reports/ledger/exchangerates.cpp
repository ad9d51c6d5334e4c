// Report 123: the rate of each currency on a day.
#include "texts/ExchangeRates.h"
#include "blocks/CurrencyBlock.h"
#include "ledger/money/amounts.h"
#include "reports/ledger/door.h"
#include "reports/table.h"

void ExchangeRates(const RcVc &spec) {
  // If the user clears the date that door.cpp proposes, today is used. The printed day and the
  // rates both come from `day`, so they agree in that case too.
  const tLongDate day = spec.SelDate1.empty() ? Today() : spec.SelDate1;
  Report report(texts::ExchangeRates::Title);
  report.line(20).at(0, day);
  Table table(report, {col::Text(0, 0), col::Figure(0, 140, ftDec4)});
  for (const auto &currency : SettingsRows<CurrencyBlock>())
    table.line({currency.CurrencyCode, GetExchangeRate(currency.CurrencyCode, day)});
}
