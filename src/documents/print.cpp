#include "documents/print.h"

#include "database/records/needs.h"
#include "messages.h"
#include "output/runs.h"
#include "output/writer.h"
#include "windows/needs.h"

#include <utility>

static std::map<int, Listing> table;

void AddListings(std::span<const Listing> listings) {
  for (const Listing &listing : listings) table.insert_or_assign(listing.report, listing);
}

void PrintDocument(int document, Register, void *record) {
  const auto found = table.find(document);
  if (found == table.end()) return ShowLangMessage(msg::NotInThisVersion);

  const RcVc before = std::exchange(currentRun, {.Media = Medium::printer, .rn = static_cast<std::int16_t>(document)});
  RepPageSetup(document);
  found->second.print(record);
  formats.grouping = false;
  currentRun = before;
}
