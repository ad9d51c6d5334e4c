#include "core/rounding.h"

m4val RoundToDecimals(const m4val &value, int decimals) {
  if (decimals <= 2 || value.isBlank()) return M4ValRound(value, decimals);
  const m4val shifted = M4ValTimes100(value);
  if (!M4ValEqual(M4ValDiv100(shifted), value)) return value; // too large for M4ValTimes100: returned as it is
  return M4ValDiv100(RoundToDecimals(shifted, decimals - 2));
}
