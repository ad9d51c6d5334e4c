#include "windows/lists/choices.h"

#include "blocks/AssetClassBlock.h"
#include "blocks/ContractClassBlock.h"
#include "blocks/CurrencyBlock.h"
#include "blocks/LanguagesBlock.h"
#include "blocks/PayModesBlock.h"
#include "blocks/PeriodsBlock.h"
#include "blocks/PrintersBlock.h"
#include "blocks/ProjectClassBlock.h"
#include "blocks/QuoteClassBlock.h"
#include "blocks/VATCodesBlock.h"
#include "classes/system.h"
#include "core/services.h"
#include "database/records/records.h"
#include "windows/records/valuefields.h"
#include "windows/window/events.h"
#include "windows/window/windowrecord.h"

#include <algorithm>

namespace {

using Choices = std::vector<Choice>;

template <class Row, class Code, class Name> Choices FromSettings(Code Row::*code, Name Row::*name) {
  Choices choices;
  for (const Row &row : SettingsRows<Row>()) choices.push_back({(row.*code).str(), (row.*name).str()});
  return choices;
}

Choices Printers() {
  Choices choices;
  for (const PrintersBlock &printer : SettingsRows<PrintersBlock>()) choices.push_back({printer.Printer.str(), {}});
  return choices;
}

// The field gets the first and last day of the chosen period, not its code. So the field stays as it is if the period
// is changed later.
Choices Periods() {
  Choices choices;
  for (const PeriodsBlock &period : SettingsRows<PeriodsBlock>())
    choices.push_back(
        {DateToText(period.StartDate).str() + ":" + DateToText(period.EndDate).str(), period.Comment.str()});
  return choices;
}

Choices Fonts() {
  Choices choices;
  for (const std::string &font : desktop->dialogs.fonts()) choices.push_back({font, {}});
  return choices;
}

// When the user chooses a value, its name is typed into the field. If two values have the same name, such as a report
// and an export, the number of the second value is typed instead.
Choices Values(Window window) {
  Choices choices;
  const Window owner = WindowOwner(window);
  for (const ValueText &value : ValuesFor(owner, WindowFocusField(owner))) {
    const std::string name = value.text.str();
    const bool isTaken = std::ranges::count(choices, name, &Choice::code) != 0;
    choices.push_back(isTaken ? Choice{IntToText(value.code).str(), name} : Choice{name, {}});
  }
  return choices;
}

std::optional<Choices> KnownChoices(Window window) {
  switch (WindowClassOf(window)) {
  case PrintFontPickClass:
  case ScreenFontPickClass: return Fonts();
  case ValuePickClass: return Values(window);
  default: return ChoicesInSettings(WindowClassOf(window));
  }
}

} // namespace

std::optional<std::vector<Choice>> ChoicesInSettings(int windowClass) {
  switch (windowClass) {
  case PayModePickClass: return FromSettings(&PayModesBlock::PMCode, &PayModesBlock::PMText);
  case CurrencyPickClass: return FromSettings(&CurrencyBlock::CurrencyCode, &CurrencyBlock::Name);
  case LanguagePickClass: return FromSettings(&LanguagesBlock::Code, &LanguagesBlock::Name);
  case VATCodePickClass: return FromSettings(&VATCodesBlock::VATCode, &VATCodesBlock::VATText);
  case AssetClassPickClass: return FromSettings(&AssetClassBlock::Code, &AssetClassBlock::Name);
  case QuoteClassPickClass: return FromSettings(&QuoteClassBlock::Code, &QuoteClassBlock::Name);
  case ContractClassPickClass: return FromSettings(&ContractClassBlock::Code, &ContractClassBlock::Name);
  case ProjectClassPickClass: return FromSettings(&ProjectClassBlock::Code, &ProjectClassBlock::Name);
  case PrinterPickClass: return Printers();
  case PerSClass: return Periods();
  default: return {};
  }
}

void FillChoices(Window window, std::span<const Choice> choices) {
  if (!WindowHasListBox(window)) return;
  auto &codes = WindowAt(window).choices.emplace();
  std::vector<std::string> lines;
  for (const Choice &choice : choices) {
    codes.push_back(choice.code);
    lines.push_back(choice.name.empty() ? choice.code : choice.code + "\t" + choice.name);
  }
  desktop->windows.setLines(WindowAt(window).listBox, lines);
  ListBoxSelectFirst(window);
}

void FillKnownChoices(Window window) {
  if (const auto choices = KnownChoices(window)) FillChoices(window, *choices);
}

bool IsChoiceWindow(Window window) { return WindowAt(window).choices.has_value(); }

std::optional<std::string> ChosenCode(Window window) {
  const int line = ListBoxSelection(window);
  const auto &codes = WindowAt(window).choices;
  if (!codes || line < 0 || line >= std::ssize(*codes)) return {};
  return (*codes)[line];
}

str255 CodeInList(int windowClass, const void *record) {
  const auto &columns = GetWindowDef(windowClass).listColumns;
  if (columns.empty()) return {};
  const ListColumn &code = columns[0];
  if (code.type == ftComputed) return ComputedColumn(windowClass, record);
  return Field2StrEx(static_cast<const std::byte *>(record) + code.offset, code.type, code.length);
}
