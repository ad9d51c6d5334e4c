/*
 * Answers the questions that a form or list asks while it lays out a window: which caption,
 * keyboard letter, pick window, value list and width a field gets. Most answers are looked up in
 * steps, from what the window's source sets, through the defaults for all windows, to a rule that
 * works from the field's name or type. A caption is found in English first and then translated.
 * Two things change along the way: the set of letters already used, so the order of the calls
 * decides who gets which letter, and the value lists of the language, to which new ones are added.
 */
#include "definitions/compiler/windowdraft.h"

#include "desk/charset.h"

#include <algorithm>

namespace {

bool IsCapital(char letter) { return letter >= 'A' && letter <= 'Z'; }
bool IsSmall(char letter) { return letter >= 'a' && letter <= 'z'; }
char Small(char letter) { return IsCapital(letter) ? static_cast<char>(letter - 'A' + 'a') : letter; }
char Capital(char letter) { return IsSmall(letter) ? static_cast<char>(letter - 'a' + 'A') : letter; }

// The check box that approves a record has the keyboard letter O in all windows, if its caption contains an O.
constexpr std::string_view approval = "OKFlag";
// Without an O, the first character carries the letter. The constructor and withLetter both call
// this, so the letter reserved is the one marked later.
std::size_t PlaceOfApprovalLetter(std::string_view caption) {
  const std::size_t found = caption.find_first_of("Oo");
  return found == caption.npos ? 0 : found;
}

} // namespace

std::string NameAsCaption(std::string_view name) {
  std::string caption;
  for (std::size_t i = 0; i < name.size(); i++) {
    // A capital followed by another capital keeps its case: CustVATCode becomes "Cust VAT code".
    // There the V begins a word after a small letter, and the C begins one because a small letter
    // follows it.
    const bool shortened = i + 1 < name.size() && IsCapital(name[i + 1]); // an abbreviation, such as VAT
    const bool begins =
        i > 0 && IsCapital(name[i]) && (IsSmall(name[i - 1]) || (i + 1 < name.size() && IsSmall(name[i + 1])));
    if (begins) caption += ' ';
    caption += begins && !shortened ? Small(name[i]) : name[i];
  }
  return caption;
}

// Reserves the keyboard letter of the approval check box, before any other caption of the window gets its letter.
WindowDraft::WindowDraft(const WindowSource &source, const WindowSources &all, LanguageBuilder &language,
                         WindowBuilder &builder)
    : source(source), all(all), language(language), builder(builder) {
  for (const PageSource &page : source.pages)
    for (const PlaceSource &place : page.places)
      if (place.field == approval && source.type == wtRecord)
        if (const std::string name = caption(place); !name.empty())
          lettersTaken_ += Capital(name[PlaceOfApprovalLetter(name)]);
}

// The approval letter is not looked up among the taken ones, because the constructor has already
// put it there and the search would pass over it.
std::string WindowDraft::withLetter(std::string caption, std::string_view field) {
  if (field != approval || source.type != wtRecord) return withLetter(std::move(caption));
  return caption.insert(PlaceOfApprovalLetter(caption), "_");
}

// Takes the first letter or digit that is still free, ignoring case: if B is taken, "Bank fee"
// becomes "B_ank fee". If none is free, the caption comes back unchanged and has no keyboard
// letter.
std::string WindowDraft::withLetter(std::string caption) {
  for (std::size_t i = 0; i < caption.size(); i++) {
    const char letter = Capital(caption[i]);
    const bool usable = IsCapital(letter) || IsDigit(letter);
    if (!usable || lettersTaken_.find(letter) != lettersTaken_.npos) continue;
    lettersTaken_ += letter;
    return caption.insert(i, "_");
  }
  return caption;
}

std::string WindowDraft::englishHabit(std::string_view name) const {
  const auto found = all.habits.captions.find(name);
  return found != all.habits.captions.end() ? found->second : NameAsCaption(name);
}

std::string WindowDraft::english(const PlaceSource &place) const {
  // A caption that is set wins even if it is empty, so a source can leave a field without one.
  if (place.caption) return *place.caption;
  return englishHabit(place.as == ftDebit ? "Debit" : place.as == ftCredit ? "Credit" : place.field);
}

std::string WindowDraft::habit(std::string_view name) const { return text(englishHabit(name)); }
std::string WindowDraft::caption(const PlaceSource &place) const { return text(english(place)); }

int WindowDraft::pick(const PlaceSource &place, const FieldDesc &field) const {
  constexpr int today = -1, values = 562;
  // The order of these tests matters: a pick set by the window itself overrides the rules for
  // chosen values and dates, but not the one for fields that can't be edited.
  if (place.editable == Editable::never) return 0;
  if (const auto own = source.picks.find(place.field); own != source.picks.end()) return own->second;
  if (place.isChosen()) return values;
  if (field.type == ftDate) return today;
  // Windows that start a run look up the English caption in double quotes instead of the field
  // name, so the result does not depend on the language.
  const auto found = all.habits.picks.find(isRun() ? '"' + english(place) : place.field);
  return found == all.habits.picks.end() || isOwnCode(place, found->second) ? 0 : found->second;
}

bool WindowDraft::isRun() const {
  return source.type == wtReportSpec || source.type == wtExportSpec || source.type == wtMaintSpec;
}

FieldType WindowDraft::selectionType(FieldType type, int pick) const {
  const auto window = std::ranges::find(all.windows, pick, &WindowSource::number);
  if (!isRun() || type != ftText || window == all.windows.end()) return type;
  const RecordDesc &record = recordOf(*window);
  const auto key = std::ranges::find(record.keys, true, &KeyDesc::main);
  // Only the first segment of the main key counts. If it is not a code, the picked window can
  // still ask for capitals through listsCodes.
  const bool isCode = key != record.keys.end() && record.fields[key->segments[0].field].type == ftCode;
  return isCode || window->listsCodes ? ftUpper : type;
}

// Whether the field is the record's own code, such as an account's number. The user types it, instead of choosing it
// from a list.
bool WindowDraft::isOwnCode(const PlaceSource &place, int pick) const {
  const auto window = std::ranges::find(all.windows, pick, &WindowSource::number);
  const auto key = std::ranges::find(record().keys, true, &KeyDesc::main);
  return key != record().keys.end() && window != all.windows.end() && window->record == source.record &&
         record().fields[key->segments[0].field].name == place.field;
}

const RecordDesc &WindowDraft::recordOf(const WindowSource &window) const {
  // Anything but a known constant that ends in "Vc" leads to record 0, so that entry has to exist.
  const int number = window.record.ends_with("Vc") ? language.constant(window.record).value_or(0) : 0;
  return language.language.records[number];
}
const RecordDesc &WindowDraft::record() const { return recordOf(source); }

std::vector<ChoiceSource> WindowDraft::choices(const PlaceSource &place) const {
  std::vector<ChoiceSource> choices;
  for (const ChoiceSource &choice : place.choices) choices.push_back({choice.value, text(choice.text)});
  if (!place.list) return choices;
  const Language &words = language.language;
  const auto list = std::ranges::find(words.valueLists, place.list, &ValueList::number);
  // An unknown list number gives no choices at all, not even those that the place sets itself.
  if (list == words.valueLists.end()) return {};
  for (const ValueList::Value &value : list->values) {
    // The binary search relies on the texts being sorted by number.
    const auto text = std::ranges::lower_bound(words.texts, value.text, {}, &LangText::number);
    choices.push_back({value.code, value.text && text != words.texts.end() ? desk::ToUtf8(text->text) : ""});
  }
  return choices;
}

int WindowDraft::choiceList(const PlaceSource &place) {
  constexpr int firstMade = 1000;
  if (place.list || place.choices.empty()) return place.list;
  // Fields with equal choices share a value list.
  const auto sameAs = [&](const ValueList &list) {
    const auto same = [&](const ChoiceSource &choice, const ValueList::Value &value) {
      return choice.value == value.code && language.langText(choice.text) == value.text;
    };
    // Lists numbered below firstMade are not shared, even if their values match. The order counts
    // too: the same choices in another order make a new list.
    return list.number >= firstMade && std::ranges::equal(place.choices, list.values, same);
  };
  const auto &lists = language.language.valueLists;
  if (const auto found = std::ranges::find_if(lists, sameAs); found != lists.end()) return found->number;
  int number = firstMade;
  // Takes the number after the highest one in use, but at least firstMade: lists 12 and 1003 give
  // 1004, list 12 alone gives 1000.
  for (const ValueList &list : lists) number = std::max(number, list.number + 1);
  language.beginValues(number);
  for (const ChoiceSource &choice : place.choices) language.value(choice.value, choice.text);
  return number;
}

int TypicalWidth(FieldType type, int length) {
  switch (type) {
  case ftDate: return 74;
  case ftStamp: return 120;
  case ftNumber:
  case ftLong: return 66;
  case ftInt:
  case ftInt2: return 44;
  case ftChar: return 20;
  case ftDec0:
  case ftDec1: return 52;
  case ftValue: return 120;
  case ftComputed:
    // A computed value without a length is as wide as an amount; with a length, it goes on to the
    // tests below.
    if (length == 0) return 92;
    break;
  default: break;
  }
  if (IsAmountType(type)) return 92;
  struct Step {
    int letters, width;
  };
  // The first step that holds the length decides, so the steps must stay in ascending order:
  // length 10 gives 92, length 12 gives 134, and anything above 60 gives 300.
  for (const Step step : {Step{2, 30}, {5, 52}, {10, 92}, {20, 134}, {30, 180}, {60, 210}})
    if (length <= step.letters) return step.width;
  return 300;
}

bool EndsAtEdge(FieldType type) {
  return IsAmountType(type) || type == ftNumber || type == ftLong || type == ftInt || type == ftInt2 ||
         type == ftPercent;
}
