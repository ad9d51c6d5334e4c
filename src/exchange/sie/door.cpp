/*
 * Adds the SIE export, as number 148, and the SIE import. The export proposes variant 4, which
 * includes the vouchers.
 */
#include "exchange/sie/door.h"

#include "exchange/import/import.h"
#include "reports/period.h"

void JoinSieFiles() {
  const Run out[] = {{.number = 148,
                      .body = ExportSie,
                      .propose = [](RcVc &spec) { spec.RepVariant = 4; },
                      .check = CoversWholeMonths}},
            in[] = {{sieImport, ImportSie}};
  exports.add(out);
  imports.add(in);
}
