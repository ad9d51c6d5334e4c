/*
 * Lets a running script add registers, blocks, texts, lists, menus and windows to the Language in
 * use. The table near the end ties instruction numbers to functions, and what a script has begun
 * stays in `work` between instructions. Steps that can report a mistake run inside `Do`, which
 * shows the mistakes and sets `work.faulty`. A description or window is built step by step, and
 * its end instruction completes it only if no step failed. Simple list entries go straight into
 * the Language. Texts for a builder are converted to UTF-8, while those stored directly stay in
 * the character set of the language.
 */
#include "definitions/compiler/scriptdefinitions.h"

#include "definitions/compiler/descriptionbuilder.h"
#include "definitions/compiler/format.h"
#include "definitions/compiler/needs.h"
#include "definitions/compiler/windowbuilder.h"
#include "definitions/script/script.h"
#include "desk/charset.h"

#include <algorithm>
#include <memory>

namespace {

using Text = std::string_view;

// Entries of the Language hold 16-bit numbers. A value outside -32768 to 32767 wraps around
// without a message: 70000 becomes 4464.
std::int16_t Short(int number) { return static_cast<std::int16_t>(number); }

// What the running script has begun to define, but not yet finished: a database table, settings, texts or a window.
struct Work {
  // The builders below are given a reference to this object, so it has to outlive them. Members
  // are destroyed in reverse order, which is why it stands before them.
  Faults faults;
  std::unique_ptr<DescriptionBuilder> description;
  std::unique_ptr<LanguageBuilder> language;
  std::unique_ptr<WindowBuilder> windows;
  bool faulty = false; // the current description or window has a mistake
  // Starts as true, so values that no ValuesBegin introduces are dropped.
  bool skipsValues = true;
  bool foreignTarget = false;
} work;

constexpr int databaseOfOtherVersion = 1555;

// Carries out a line of a script, such as `MainKey(Code, kaNone)`, and shows the mistakes in it.
template <class Step> void Do(Step step) {
  const ScriptPlace place = RunningScriptPlace();
  // Emptied before each step, so a mistake is shown once. A `Do` inside a step would empty it too
  // and lose what the outer step had found, so run them one after the other.
  work.faults = {};
  work.faults.at(place.file, place.line);
  step();
  for (const std::string &fault : work.faults.list()) TellOfScript(fault);
  // Stays set through later steps that succeed, until the next description or window begins.
  work.faulty = work.faulty || !work.faults.list().empty();
}

// Made anew for a single instruction, so what a builder remembers itself is gone at the next one.
// A window needs it for longer and keeps its builder in `work.language`.
LanguageBuilder NewLanguageBuilder() { return LanguageBuilder(EditLanguage(), work.faults); }

// Scripts are written in the character set of the language, the builders take UTF-8.
std::string Utf8(Text text) { return desk::ToUtf8(text); }

// ---- registers and blocks ---------------------------------------------------------------------------------------

void BeginDescription() {
  work.faulty = false;
  std::int16_t lastSlot = 1;
  // The builder is told the highest slot that any key has, including keys that scripts have
  // defined before. With slots 3 and 7 in use it gets 7, without any keys 1.
  for (const RecordDesc &record : TheLanguage().records)
    for (const KeyDesc &key : record.keys) lastSlot = std::max(lastSlot, key.slot);
  work.description = std::make_unique<DescriptionBuilder>(work.faults, lastSlot);
}

// After a mistake the description is still begun, so that the lines for its fields find a builder
// and are checked too; `DescriptionEnd` then discards it. With `simple` a mistake is added in
// every case, so such a register does not get defined.
template <bool simple> void RecordBegin(Text name, Text variable, Text section) {
  Do([&] {
    BeginDescription();
    const Register number = SymbolValue(name);
    if (!DescribeRecord(number).fields.empty()) work.faults.add("Already defined " + std::string(variable));
    if (simple)
      work.faults.add(Format("{} would be kept whole inside its keys, where it can never be changed", variable));
    work.description->beginRecord(number, variable, section, simple);
    work.description->records.back().name = name;
  });
}
void BlockBegin(Text name, Text variable, Text section) {
  Do([&] {
    BeginDescription();
    const BlockNumber number = SymbolValue(name);
    if (FindBlockDesc(number)) work.faults.add("Already defined " + std::string(variable));
    if (name.size() > 20) work.faults.add("Too long cname");
    work.description->beginBlock(number, variable, section);
    work.description->blocks.back().name = name;
  });
}

template <class Step> void Describe(Step step) {
  Do([&] {
    if (work.description)
      step(*work.description);
    else
      work.faults.add("this belongs to no register or block");
  });
}

void Field(Text name, int type, int length, int flags) {
  Describe([&](DescriptionBuilder &builder) { builder.field(name, FieldType(type), length, flags); });
}
void MainKey(Text name, int numbering) {
  Describe([&](DescriptionBuilder &builder) { builder.mainKey(name, numbering == 1); });
}
void OtherKey(Text name) {
  Describe([&](DescriptionBuilder &builder) { builder.otherKey(name); });
}
void KeySegment(Text field) {
  Describe([&](DescriptionBuilder &builder) { builder.keySegment(field); });
}
void RowsBegin(Text, Text name, int kinds) {
  Describe([&](DescriptionBuilder &builder) { builder.beginRows(name, kinds); });
}
void RowField(Text name, int type, int length, int flags) {
  Describe([&](DescriptionBuilder &builder) { builder.rowField(name, FieldType(type), length, flags); });
}
void RowKind(int kind) {
  Describe([&](DescriptionBuilder &builder) { builder.rowKind(kind); });
}
void RowsEnd() {
  Describe([&](DescriptionBuilder &builder) { builder.endRows(); });
}
// Ends registers and blocks alike. The checks come in stages: the builder finishes and may report
// mistakes, then the section name has to pass, then stored data has to fit. What fails at one
// stage does not reach the next and is not defined.
void DescriptionEnd() {
  Describe([&](DescriptionBuilder &builder) {
    builder.end();
    builder.finish();
  });
  // Moved out first, so that whatever the outcome, no description is open afterwards and stray
  // field lines are reported.
  const auto made = std::move(work.description);
  if (!made || work.faulty) return;
  // Each register needs a section name of its own in text backups. Reports a mistake if the name is taken.
  const auto hasOwnSection = [](const auto &description) {
    const std::string owner = OtherOwnerOfSection(description);
    // Refuses a register if its name is taken, but not if the company already has data in it: the data could not be
    // read any more.
    if (owner.empty() || HasStoredInCompany(LayoutOf(description))) return true;
    Do([&] { work.faults.add(Format("section {} is also that of {}", description.tag, owner)); });
    return false;
  };
  // True means that the description can be used, because the company's stored records fit its
  // layout. `NoteOfScript` runs before that is known, so also for a description that is then
  // refused.
  const auto isTaken = [](const auto &description, bool isBlock) {
    NoteOfScript(isBlock, description.number);
    const bool fits = FitsOpenCompany(LayoutOf(description));
    if (!fits) Do([] { work.faults.add(GetLangText(databaseOfOtherVersion)); });
    return fits;
  };
  // `&&` keeps the order: a register refused for its section does not reach the second check. The
  // description is moved only after both checks have read it.
  for (RecordDesc &record : made->records)
    if (hasOwnSection(record) && isTaken(record, false)) DefineRecord(std::move(record));
  for (BlockDesc &block : made->blocks)
    if (hasOwnSection(block) && isTaken(block, true)) DefineBlock(std::move(block));
  // Comes after the loops, since it works with the descriptions that they have just put in place.
  FollowNewDescriptions();
}

// ---- texts, lists and menus ---------------------------------------------------------------------------------------

// If the language has a text with this number, that text is kept.
void LangText(int number, Text text) {
  const auto &texts = TheLanguage().texts;
  // The search relies on `texts` being sorted by number. `::LangText` is the entry type, which the
  // function of the same name hides here.
  if (std::ranges::binary_search(texts, number, {}, &::LangText::number)) return;
  Do([&] { NewLanguageBuilder().langText(number, Utf8(text)); });
}

void ValuesBegin(int list) {
  const auto &lists = TheLanguage().valueLists;
  // A script cannot change a value list that exists already.
  work.skipsValues = std::ranges::find(lists, list, &ValueList::number) != lists.end();
  if (!work.skipsValues) Do([&] { NewLanguageBuilder().beginValues(list); });
}
void Value(int code, Text text) {
  // A script may repeat a list that the language has; its values are then passed over without a
  // message.
  if (!work.skipsValues) Do([&] { NewLanguageBuilder().value(code, Utf8(text)); });
}
void TextValue(Text text, int code) { Value(code, text); }
void ValuesEnd() { work.skipsValues = true; }

// The pointer to a member selects the list, so one function serves all kinds of jobs. The name is
// stored as it is: like the script, the Language holds texts in the character set of the language.
template <auto list> void JobOf(Text name, int specification, int number, int opens, int module) {
  (EditLanguage().*list)
      .push_back({std::string(name), Short(specification), Short(number), Short(opens), Short(module)});
}
void DocumentEntry(Text name, int specification, int number, int opens, int module) {
  if (number == -1) Do([] { work.faults.add("Doc( rn = -1"); });
  JobOf<&Language::documents>(name, specification, number, opens, module);
}
template <auto list> void PlainJobOf(Text name, int specification, int number, int module) {
  JobOf<list>(name, specification, number, 0, module);
}
void FavouriteEntry(int, int specification, int report, int opens) {
  EditLanguage().favourites.push_back({Short(specification), Short(report), Short(opens)});
}
void AddNamed(std::vector<NamedEntry> &list, Text name, Text shortName, int number, int second) {
  constexpr std::size_t longest = 40;
  // Counted in bytes: 40 pass, 41 are refused and the entry is not added. If both are too long,
  // the message is about `name`.
  if (name.size() > longest || shortName.size() > longest)
    return Do([&] { work.faults.add(name.size() > longest ? "Too long mnm" : "Too long inm"); });
  list.push_back({std::string(name), std::string(shortName), Short(number), Short(second)});
}
void RegisterEntry(Text name, Text shortName, int window, int module) {
  AddNamed(EditLanguage().registers, name, shortName, window, module);
}
// The instruction gives the module last, but it becomes the main number of the entry, and `second`
// goes behind it.
void ModuleEntry(Text name, Text shortName, int second, int module) {
  AddNamed(EditLanguage().modules, name, shortName, module, second);
}
void WindowEntry(Text name, int window, int module) {
  EditLanguage().windowList.push_back({std::string(name), Short(window), Short(module)});
}
void NumberEntry(Text name, int number) { EditLanguage().numberList.push_back({std::string(name), Short(number)}); }

// In scripts an underscore stands before the letter that is underlined, in the language file an ampersand.
std::string MenuText(Text text) {
  std::string marked(text);
  // The first underscore becomes the mark and the others are removed: `_Save_as` gives `&Saveas`.
  // A single one at the very end has no letter to underline and is removed as well, so `Print_`
  // gives `Print`.
  if (const auto mark = marked.find('_'); mark != marked.npos && mark + 1 < marked.size()) marked[mark] = '&';
  std::erase(marked, '_');
  return marked;
}
void MenuBegin(int number, Text title) { EditLanguage().menus.push_back({MenuText(title), Short(number), {}}); }
void MenuItem(Text text, int first, int shortcut, int item) {
  // `back()` of an empty list is undefined, so an item before the first menu is dropped.
  if (TheLanguage().menus.empty()) return;
  EditLanguage().menus.back().items.push_back({MenuText(text), Short(first), Short(shortcut), Short(item)});
}
void Nothing() {}

// ---- windows --------------------------------------------------------------------------------------------------------

template <class Step> void Build(Step step) {
  Do([&] {
    if (work.windows)
      step(*work.windows);
    else
      work.faults.add("this belongs to no window");
  });
}

void WindowEnd() {
  // After a mistake the window is not finished, but its builder is released all the same, so the
  // next window can begin.
  if (!work.faulty) Build([](WindowBuilder &builder) { builder.end(); });
  work.windows.reset();
}
void WindowBegin(Text name, int windowClass, int type, Text recordType) {
  if (work.windows) {
    // The open window is ended before the message, because the message sets `faulty` and
    // `WindowEnd` would then skip `end`. A window without mistakes up to here is thus still
    // finished.
    WindowEnd();
    Do([] { work.faults.add("EndRd missing"); });
  }
  work.faulty = false;
  Do([&] {
    // The language builder can be replaced here because `WindowEnd` has released the window
    // builder that was made from the old one.
    work.language = std::make_unique<LanguageBuilder>(EditLanguage(), work.faults);
    work.windows = std::make_unique<WindowBuilder>(*work.language, work.faults);
    work.windows->begin(Utf8(name), windowClass, WindowType(type), recordType);
  });
}

// Turns a member function of WindowBuilder into an instruction of the script language with the same parameters.
template <auto member> struct Call;
// Takes the parameter types out of the member's own type, so `Direct<&WindowBuilder::place>`
// follows when the parameters of `place` change.
template <class... Parameters, void (WindowBuilder::*member)(Parameters...)> struct Call<member> {
  static void run(Parameters... parameters) {
    Build([&](WindowBuilder &builder) { (builder.*member)(parameters...); });
  }
};
// Fits members whose arguments need no change. Where a text has to become UTF-8 or a number a type
// such as FieldType, a function below does it.
template <auto member> constexpr BuiltinCall Direct = BuiltinFor<Call<member>::run>;

void FieldItem(int x, int y, int width, Text caption, int editable, Text field, int right, int pick) {
  Build([&](WindowBuilder &b) { b.field(x, y, width, Utf8(caption), Editable(editable), field, right, pick); });
}
void TypedFieldItem(int x, int y, int width, Text caption, int type, int editable, int length, Text field, int right,
                    int pick) {
  Build([&](WindowBuilder &b) {
    b.typedField(x, y, width, Utf8(caption), FieldType(type), Editable(editable), length, field, right, pick);
  });
}
void PeriodItem(int x, int y, Text caption) {
  Build([&](WindowBuilder &b) { b.periodField(x, y, Utf8(caption)); });
}
void SearchItem(Text caption) {
  Build([&](WindowBuilder &b) { b.searchField(Utf8(caption)); });
}
void TextItem(int x, int y, Text text, int style) {
  Build([&](WindowBuilder &b) { b.text(x, y, Utf8(text), style == 1); });
}
void CheckBox(int x, int y, int value, Text caption, Text field) {
  Build([&](WindowBuilder &b) { b.checkBox(x, y, value, Utf8(caption), field); });
}
void RadioButton(int x, int y, int value, int group, Text caption, Text field) {
  Build([&](WindowBuilder &b) { b.radioButton(x, y, value, group, Utf8(caption), field); });
}
void RadioGroup(int x, int y, int width, int count, Text title) {
  Build([&](WindowBuilder &b) { b.radioGroup(x, y, width, count, Utf8(title)); });
}
void TabButton(int left, int top, int right, int bottom, int tab, int group, Text caption) {
  Build([&](WindowBuilder &b) { b.tabButton(left, top, right, bottom, tab, group, Utf8(caption)); });
}
void PushButton(int left, int top, int right, int bottom, int command, Text caption) {
  Build([&](WindowBuilder &b) { b.button(left, top, right, bottom, command, Utf8(caption)); });
}
void GroupFrame(int left, int top, int right, int bottom, Text caption) {
  Build([&](WindowBuilder &b) { b.frame(left, top, right, bottom, Utf8(caption)); });
}
void IconEntry(int x, int y, int icon, int pressed, int command, int argument, Text caption) {
  Build([&](WindowBuilder &b) { b.icon(x, y, icon, pressed, command, argument, Utf8(caption)); });
}
void OwnMenuItem(Text text, int shortcut, int item) {
  Build([&](WindowBuilder &b) { b.menuItem(Utf8(text), shortcut, item); });
}
void MatrixArea(int left, int top, int right, int bottom, Text, int mostRows) {
  Build([&](WindowBuilder &b) { b.matrix(left, top, right, bottom, mostRows); });
}
void MatrixColumn(int kind, int x, Text heading, int, Text field, int right, int pick) {
  // A heading of "-1" stands for none, and the builder then gets an empty text.
  Build([&](WindowBuilder &b) { b.column(kind, x, heading == "-1" ? "" : Utf8(heading), field, right, pick); });
}
void TypedMatrixColumn(int kind, int x, int type, int editable, int length, Text field, int right, int pick) {
  Build([&](WindowBuilder &b) {
    b.typedColumn(kind, x, FieldType(type), Editable(editable), length, field, right, pick);
  });
}
void LabelColumn(int kind, int x, Text heading, int right) {
  Build([&](WindowBuilder &b) { b.labelColumn(kind, x, Utf8(heading), right); });
}
void ListColumn(int x, int headingX, Text heading, Text field, int right, Text key) {
  Build([&](WindowBuilder &b) { b.listColumn(x, headingX, Utf8(heading), field, right, key); });
}
void PlainListColumn(int x, int headingX, Text heading, Text field, int right) {
  ListColumn(x, headingX, heading, field, right, {});
}
void TypedListColumn(int x, int headingX, Text heading, int type, Text field, int right, Text key) {
  Build([&](WindowBuilder &b) { b.typedListColumn(x, headingX, Utf8(heading), FieldType(type), field, right, key); });
}
void PageBegin(int page, int height, int toBottom, Text caption, Text focus) {
  Build([&](WindowBuilder &b) { b.page(page, height, toBottom, Utf8(caption), focus); });
}
void PageTabs(int, int count) {
  Build([&](WindowBuilder &b) { b.pageTabs(count); });
}
void WindowNote(int) {}

// The language file always gets the byte order of this machine. So BuildTarget has no effect, and ForeignTarget only
// returns which byte order the script has asked for.
int ForeignTarget() { return work.foreignTarget; }
void BuildTarget(Text, int, int foreign, int) { work.foreignTarget = foreign != 0; }
void BuildNote(Text) {}

// BuiltinFor is given nothing but the function, so a change to its parameters changes how scripts
// have to call the instruction. DescriptionEnd stands here twice, because registers and blocks
// each have an end instruction.
constexpr ScriptBuiltin builtins[] = {
    {27, BuiltinFor<RecordBegin<false>>},
    {36, BuiltinFor<RecordBegin<true>>},
    {28, BuiltinFor<Field>},
    {29, BuiltinFor<MainKey>},
    {31, BuiltinFor<OtherKey>},
    {30, BuiltinFor<KeySegment>},
    {32, BuiltinFor<DescriptionEnd>},
    {33, BuiltinFor<RowsBegin>},
    {34, BuiltinFor<RowField>},
    {37, BuiltinFor<RowKind>},
    {35, BuiltinFor<RowsEnd>},
    {38, BuiltinFor<BlockBegin>},
    {39, BuiltinFor<DescriptionEnd>},
    {40, BuiltinFor<LangText>},
    {41, BuiltinFor<ValuesBegin>},
    {42, BuiltinFor<Value>},
    {90, BuiltinFor<TextValue>},
    {43, BuiltinFor<ValuesEnd>},
    {83, BuiltinFor<JobOf<&Language::reports>>},
    {84, BuiltinFor<DocumentEntry>},
    {86, BuiltinFor<PlainJobOf<&Language::exports>>},
    {87, BuiltinFor<PlainJobOf<&Language::imports>>},
    {85, BuiltinFor<PlainJobOf<&Language::maintenances>>},
    {88, BuiltinFor<FavouriteEntry>},
    {81, BuiltinFor<RegisterEntry>},
    {80, BuiltinFor<ModuleEntry>},
    {82, BuiltinFor<WindowEntry>},
    {89, BuiltinFor<NumberEntry>},
    {91, BuiltinFor<MenuBegin>},
    {92, BuiltinFor<MenuItem>},
    {93, BuiltinFor<Nothing>},
    {44, BuiltinFor<ForeignTarget>},
    {101, BuiltinFor<BuildTarget>},
    {99, BuiltinFor<Nothing>},
    {100, BuiltinFor<BuildNote>},

    {45, BuiltinFor<WindowBegin>},
    {46, BuiltinFor<WindowEnd>},
    {47, Direct<&WindowBuilder::place>},
    {78, Direct<&WindowBuilder::listBox>},
    {48, Direct<&WindowBuilder::limits>},
    {49, Direct<&WindowBuilder::record>},
    {71, Direct<&WindowBuilder::block>},
    {51, Direct<&WindowBuilder::detailClass>},
    {94, Direct<&WindowBuilder::note>},
    {79, Direct<&WindowBuilder::placement>},
    {72, BuiltinFor<WindowNote>},
    {50, BuiltinFor<FieldItem>},
    {70, BuiltinFor<TypedFieldItem>},
    {69, BuiltinFor<PeriodItem>},
    {55, BuiltinFor<SearchItem>},
    {56, Direct<&WindowBuilder::linkedField>},
    {74, BuiltinFor<TextItem>},
    {63, BuiltinFor<CheckBox>},
    {68, BuiltinFor<RadioButton>},
    {67, BuiltinFor<RadioGroup>},
    {77, BuiltinFor<TabButton>},
    {95, BuiltinFor<PushButton>},
    {97, Direct<&WindowBuilder::scrollBar>},
    {52, Direct<&WindowBuilder::listArea>},
    {57, BuiltinFor<MatrixArea>},
    {58, Direct<&WindowBuilder::matrixKind>},
    {59, Direct<&WindowBuilder::matrixClosed>},
    {62, Direct<&WindowBuilder::matrixScrollBar>},
    {60, BuiltinFor<MatrixColumn>},
    {61, BuiltinFor<LabelColumn>},
    {75, BuiltinFor<TypedMatrixColumn>},
    {76, Direct<&WindowBuilder::columnTab>},
    {53, BuiltinFor<ListColumn>},
    {54, BuiltinFor<PlainListColumn>},
    {73, BuiltinFor<TypedListColumn>},
    {65, BuiltinFor<PageBegin>},
    {66, BuiltinFor<PageTabs>},
    {102, BuiltinFor<GroupFrame>},
    {96, BuiltinFor<IconEntry>},
    {64, BuiltinFor<OwnMenuItem>},
};

} // namespace

// The span points into a constant array that lives as long as the program, so callers can keep it.
std::span<const ScriptBuiltin> DefinitionBuiltins() { return builtins; }

// Gives an empty text if the section is free. `butFor` is compared by address, so a description
// under test is not its own owner, but a copy of one in the Language would find the original.
static std::string OwnerOfSection(std::string_view section, const void *butFor) {
  for (const RecordDesc &record : TheLanguage().records)
    if (&record != butFor && record.size > 0 && record.tag == section) return record.variable;
  for (const BlockDesc &block : AllBlocks())
    if (&block != butFor && block.tag == section) return block.variable;
  // Names with a meaning of their own, such as `format`, count as taken although no description
  // has them.
  return IsSectionOfTextFiles(section) ? "older text files" : "";
}
std::string OtherOwnerOfSection(const RecordDesc &record) { return OwnerOfSection(record.tag, &record); }
std::string OtherOwnerOfSection(const BlockDesc &block) { return OwnerOfSection(block.tag, &block); }
