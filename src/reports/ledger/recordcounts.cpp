// Report 85: the number of records in each register that the menu offers.
#include "texts/RecordCounts.h"
#include "definitions/language.h"
#include "reports/ledger/door.h"
#include "reports/table.h"
#include "windows/frame/modules.h"

void RecordCounts(const RcVc &) {
  using namespace texts::RecordCounts;
  Report report(Title);
  Table table(report, {col::Text(Name, 0), col::Sum(Records, 350, ftDec0)});
  table.headings();
  for (const RecordDesc &desc : TheLanguage().records)
    if (const std::string_view name = NameInMenu(desc.number); !name.empty() && !desc.simple)
      table.line({name, m4val(CountRecords(desc.number))});
  table.total();
}
