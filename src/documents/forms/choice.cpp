#include "documents/forms/choice.h"

#include "blocks/InvoiceFormBlock.h"
#include "blocks/PrintersBlock.h"
#include "database/records/records.h"
#include "ledger/records/numbers.h"

#include <ranges>

namespace {

using FormEntry = InvoiceFormBlock; // used for all documents: their form settings have the same fields

bool IsForSeries(const FormEntry &entry, const FormWanted &wanted) {
  if (entry.SerNr == -1) return true;
  const auto series = wanted.series ? FindSeriesRange(wanted.series, wanted.serial) : std::nullopt;
  return series && series->From <= entry.SerNr && entry.SerNr <= series->To;
}

const FormEntry *FindEntry(std::span<const FormEntry> entries, const FormWanted &wanted, int copy) {
  for (const Str<5> &language : {wanted.language, wanted.secondLanguage})
    for (const FormEntry &entry : entries | std::views::reverse) {
      const bool isForCopy = entry.CopyNr == copy || (copy == 1 && entry.CopyNr == -1);
      if (isForCopy && (entry.LangCode.empty() || entry.LangCode == language) && IsForSeries(entry, wanted))
        return &entry;
    }
  // If no form fits, copy 1 is printed on the first form in the settings. Other copies are not printed then.
  return copy == 1 && !entries.empty() ? &entries.front() : nullptr;
}

// `name` is either a printer in the printer settings, or a user: then the document is printed at his workstation.
FormChoice SelectDocumentPrinter(std::string_view form, const Str<20> &name) {
  for (const PrintersBlock &printer : SettingsRows<PrintersBlock>())
    if (name.empty() || PStrCompare(printer.Printer, name) == 0) return {AsCode(form), printer.Port, printer.UserName};
  return {.form = AsCode(form), .user = name};
}

} // namespace

std::optional<FormChoice> DocChooseForm(const FormWanted &wanted, int copy) {
  const auto entries = wanted.block ? HandleItems<const FormEntry>(BlockRows(wanted.block)) : std::span<FormEntry>();
  const FormEntry *entry = FindEntry(entries, wanted, copy);
  if (copy > 1 && (!entry || entry->Form.empty())) return {};
  return entry ? SelectDocumentPrinter(entry->Form, entry->Printer) : FormChoice{AsCode(wanted.form)};
}

Str<20> AsCode(std::string_view name) {
  Str<20> code;
  Str2Field(&code, ftCode, code.capacity, name);
  return code;
}
