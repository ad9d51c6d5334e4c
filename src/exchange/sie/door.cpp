#include "exchange/sie/door.h"

#include "exchange/import/import.h"

void JoinSieFiles() {
  const Run out[] = {{148, ExportSie}}, in[] = {{2, ImportSie}};
  exports.add(out);
  imports.add(in);
}
