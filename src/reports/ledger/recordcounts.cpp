// Report 85: how many records each register has. Those that live inside their keys are left out.
#include "texts/RecordCounts.h"
#include "definitions/language.h"
#include "reports/ledger/door.h"
#include "reports/table.h"

void RecordCounts(const RcVc &) {
  using namespace texts::RecordCounts;
  Report report(Title);
  Table table(report, {col::Text(Name, 0), col::Text(Section, 150), col::Sum(Records, 350, ftDec0)});
  table.headings();
  for (const RecordDesc &desc : TheLanguage().records)
    if (!desc.name.empty() && !desc.simple && !desc.name.starts_with("Tr"))
      table.line({desc.variable, desc.name, m4val(CountRecords(desc.number))});
  table.total();
}
