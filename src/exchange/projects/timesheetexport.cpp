// Export 146: a line for each row of the time sheets. Rows that were struck out are left out.
#include "definitions/needs.h"
#include "exchange/projects/door.h"
#include "exchange/text/fieldlines.h"
#include "modules/projects/work.h"
#include "registers/ProjectVc.h"
#include "values/Country.h"

void ExportTimeSheets(const RcVc &spec) {
  const bool onlyHours = spec.Opt1;

  // Only Norwegian companies get a line of headings, with ten names in the same order as the ten
  // fields below.
  if (GetCountryCode() == Country::norway && CountRecords(TimeSheetVc::number) > 0)
    WriteLine({"Nummer", "Regdag", "Tekst", "Dato", "Medarb", "Prosj", "Artikkel", "Antall", "Spesifikasjon", "Leder"});
  for (auto &sheet : Walk<TimeSheetVc>().within(ParseIntRange(spec.SelText1)).breakable()) {
    // The period applies to the date of the sheet, not to the dates of its rows.
    if (!DateInRange(sheet->TransDate, spec.sStartDate, spec.sEndDate)) continue;
    // Each row becomes a line of its own that repeats the number, date and comment of its sheet.
    // With Opt1, only rows of hours are written.
    for (const TimeSheetVc::Row &row : sheet.rows())
      if (Counts(row) && (IsHours(row) || !onlyHours))
        WriteLine({sheet->SerNr, sheet->TransDate, sheet->Comment, row.RowDate, row.EMCode, row.PRCode, row.ArtCode,
                   row.Qty, row.RowText, Find<ProjectVc>(row.PRCode)->PRLeader});
    ShowExported(sheet->SerNr);
  }
}
