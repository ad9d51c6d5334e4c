// Stands in for the rooms above the one under test. The definitions are weak: where the real room is linked,
// its own ones are taken.
#include "core/needs.h"
#include "database/engine/needs.h"

__attribute__((weak)) str255 GetLangText(int number) {
  return number == 0 ? str255() : str255("text " + std::to_string(number));
}
__attribute__((weak)) str255 CurrentUserCode() { return {}; }
__attribute__((weak)) bool RunsAsServer() { return false; }

__attribute__((weak)) bool IsKeyMaintained(Register, std::string_view, const void *) { return true; }
__attribute__((weak)) bool OfferRawExport() { return true; }
