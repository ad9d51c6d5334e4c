// Report 85: how many records each register has. Those that live inside their keys are left out.
#include "texts/RecordCounts.h"
#include "definitions/language.h"
#include "reports/ledger/door.h"
#include "reports/table.h"

namespace {

// Those that only rules keep are in no menu.
std::string_view NameInMenu(Register number) {
  for (const NamedEntry &entry : TheLanguage().registers)
    if (GetWindowDef(entry.number).record == number) return entry.name;
  return {};
}

} // namespace

void RecordCounts(const RcVc &) {
  using namespace texts::RecordCounts;
  Report report(Title);
  Table table(report, {col::Text(Name, 0), col::Text(InMenu, 150), col::Sum(Records, 350, ftDec0)});
  table.headings();
  for (const RecordDesc &desc : TheLanguage().records)
    if (!desc.name.empty() && !desc.simple)
      table.line({desc.name, NameInMenu(desc.number), m4val(CountRecords(desc.number))});
  table.total();
}
