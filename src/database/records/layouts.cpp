#include "database/records/layouts.h"

#include "core/userbreak.h"
#include "database/records/database.h"
#include "definitions/compiler/needs.h"
#include "definitions/needs.h"
#include "texts/Opening.h"

static int Follow(bool mayBreakOff) {
  const OwnBreak own;
  bool shown = false;
  const int result = D4FollowDescriptions([&](std::int32_t done, std::int32_t all) {
    shown = true;
    const std::int64_t percent = std::int64_t(done) * 100 / all;
    ShowProgressText(GetLangText(texts::Opening::AdaptingDatabase).str() + std::to_string(percent) + "%");
    return !mayBreakOff || !PollUserBreak();
  });
  if (shown) CloseProgressWindow();
  return result;
}

int FollowDescriptions() { return Follow(true); }

// ---- for scripts, which can describe new registers while a company is open -----------------------------------------

static bool IsOpenHere() { return DatabaseIsOpen() && !IsClient(); }

bool FitsOpenCompany(const Layout &layout) { return !IsOpenHere() || D4CanFollow(layout); }
bool HasStoredInCompany(const Layout &layout) { return IsClient() || (IsOpenHere() && D4HasStored(layout)); }
bool FollowNewDescriptions() { return !IsOpenHere() || Follow(false) == 0; }
