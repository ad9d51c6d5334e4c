/*
 * Reads the text files that describe registers and blocks and passes them line by line to the
 * builder, while titles, remarks, traits and other details that the builder does not take go into
 * `notes`. The constructor does all the work: for each folder it lists the files by number, reads
 * them one after the other and finally lets the builder count the keys. Within a file, readLine
 * acts on the first word of each line. The description is opened in the builder only when the
 * first field, key or rows need it, so lines that concern it as a whole have to stand before
 * these.
 */
#include "definitions/compiler/descriptionreader.h"

#include "definitions/compiler/format.h"
#include "definitions/compiler/words.h"

#include <algorithm>
#include <fstream>
#include <utility>

namespace fs = std::filesystem;

// clang-format off
const std::vector<FieldTypeWord> FieldTypeWords = {
    {"text", ftText},       {"code", ftCode},           {"upper", ftUpper},             {"password", ftPassword},
    {"number", ftNumber},   {"long", ftLong},           {"int", ftInt},                 {"int2", ftInt2},
    {"char", ftChar},       {"choice", ftValue},        {"date", ftDate},               {"stamp", ftStamp},
    {"amount", ftAmount},   {"debit", ftDebit},         {"credit", ftCredit},           {"negamount", ftNegated},
    {"dec0", ftDec0},       {"dec1", ftDec1},           {"dec3", ftDec3},               {"dec2to3", ftDec23},
    {"dec4", ftDec4},       {"dec5", ftDec5},           {"thousands", ftThousands},     {"millions", ftMillions},
    {"rows", ftRows},       {"data", ftHandle},         {"bytes", ftHandle2},           {"raw32", ftRaw32},
    {"alias", ftSecondName}, {"signpercent", ftSignPercent},
    // types that only windows use
    {"label", ftLabel},     {"byte", ftByte},           {"showupper", ftShowUpper},     {"longdate", ftLongDate},
    {"computed", ftComputed}, {"underscore", ftShowBlank}, {"percent", ftPercent},
};
// clang-format on

DescriptionReader::DescriptionReader(fs::path language, Faults &faults) : builder(faults), faults_(faults) {
  // The files are read in the order of the registers' and blocks' numbers, not of the file names.
  for (const auto &[folder, word] : {std::pair{"registers", "register"}, {"blocks", "block"}})
    readAll(sources(language / folder, word), word);
  // The number of keys concerns all registers, so a fault is reported for the folder and not for
  // the file read last.
  faults_.at((language / "registers").string(), 0);
  builder.finish();
}

// A description whose number is already taken is reported and skipped, so that no other mistakes are reported for it.
void DescriptionReader::readAll(const std::vector<Source> &sources, std::string_view word) {
  const int last = word == "register" ? LastRegister : 32767;
  // The sources are sorted by number, so equal numbers are neighbours. `before` stays at the
  // accepted file: if A, B and C all have number 5, both B and C are reported as already A.
  const Source *before = nullptr;
  for (const Source &source : sources) {
    if (before && before->number == source.number) {
      faults_.at(source.path.string(), 1);
      faults_.add(Format("{} {} is already {}{}", word, source.number, before->path.stem().string(),
                         NextFree(source.number, last, [&](int number) {
                           return std::ranges::count(sources, number, &Source::number) > 0;
                         })));
      continue;
    }
    read(source.path, false);
    before = &source;
  }
}

// Looks only at the first line of each text file to learn its number. A file whose first line is
// wrong is reported and left out, so none of its other lines are read.
std::vector<DescriptionReader::Source> DescriptionReader::sources(const fs::path &folder, std::string_view word) {
  std::vector<Source> found;
  for (const auto &entry : fs::directory_iterator(folder)) {
    if (entry.path().extension() != ".txt") continue;
    std::ifstream file(entry.path());
    std::string line;
    std::getline(file, line);
    std::string_view rest = line;
    faults_.at(entry.path().string(), 1);
    const bool right = TakeWord(rest) == word;
    const auto number = TakeNumber(rest);
    if (right && number)
      found.push_back({*number, entry.path()});
    else
      faults_.add(Format("the first line has to tell what it is: `{} 5 Name`", word));
  }
  // The order in which a folder lists its files is unspecified. Sorting equal numbers by path
  // makes it certain which of them is accepted.
  std::ranges::sort(found, {}, [](const Source &source) { return std::pair(source.number, source.path); });
  return found;
}

// Reads the file that describes a register or settings block. `included` is true while another file copies the fields
// and keys of this one, by a line such as `like BalRowVc`.
void DescriptionReader::read(const fs::path &path, bool included) {
  std::ifstream file(path);
  std::string line;
  // An included file continues the description that is open, so its state has to stay.
  if (!included) {
    begun_ = inRows_ = inKeys_ = false;
    section_.clear();
  }
  for (int number = 1; std::getline(file, line); ++number) {
    // The builder reports to the same faults, so its mistakes also appear at this line.
    faults_.at(path.string(), number);
    readLine(line, path, included);
  }
  if (included) return;
  // A file without fields, keys or rows has not begun its description yet. Beginning it here lets
  // the builder report that it has no fields.
  begin();
  builder.end();
}

void DescriptionReader::readLine(std::string_view line, const fs::path &path, bool included) {
  const auto semicolon = line.find(';');
  const std::string_view note = semicolon == line.npos ? "" : Trimmed(line.substr(semicolon + 1));
  std::string_view rest = Trimmed(line.substr(0, semicolon));
  const std::string_view word = TakeWord(rest);

  // The head of an included file is skipped, so the description keeps its own number, name and
  // title. readHead has to come before the remark, as it selects the notes that receive it.
  if (word == "register" || word == "block") {
    if (!included) readHead(word == "register", rest, path);
    if (!included && !note.empty()) now_->remarks.emplace_back(note);
  } else if (word.empty()) {
    // A line with nothing but a note is a remark on the whole description. Those of an included
    // file are added too.
    if (!note.empty()) now_->remarks.emplace_back(note);
  } else if (word == "section") {
    if (included) return;
    section_ = TakeWord(rest);
    // Several registers may share a section of text backups. In such a section, each line names its register.
    const std::string share = rest == "shared" ? "shared" : variable_;
    // emplace leaves an existing entry as it is, so `owner` is the first to name the section. A
    // second use is accepted only if both say `shared`.
    const auto [owner, added] = sections_.emplace(section_, share);
    if (!added && (owner->second != share || share != "shared"))
      faults_.add(Format("section {} is also that of {}", section_, owner->second));
  } else if (word == "is") {
    const std::span<const Trait> traits = isRegister_ ? std::span<const Trait>(RegisterTraits) : BlockTraits;
    // Compares all the rest of the line, so a trait may consist of several words.
    if (std::ranges::find(traits, rest, &Trait::word) == traits.end())
      return faults_.add(Format("`is {}` is not understood", rest));
    now_->traits.emplace_back(rest);
  } else if (word == "inkeys") {
    // The builder gets this setting when the register begins, so behind the first field it would
    // come too late.
    if (begun_ || !isRegister_) return faults_.add("`inkeys` belongs to a register, before its fields");
    inKeys_ = true;
  } else if (word == "like") {
    const fs::path other = path.parent_path() / (std::string(rest) + ".txt");
    // An included file may not include another one. This also keeps files that name each other
    // from being read without end.
    if (included || !fs::exists(other)) return faults_.add(Format("{} is no description to be like", rest));
    now_->like = rest;
    // Reading the other file moves the place of faults there. If `like` is the last line, faults
    // from ending this description would otherwise be reported for the other file.
    const Faults::Place place = faults_.place();
    // If the other file has rows, `inRows_` stays set, and fields behind this line are fields of
    // rows too.
    read(other, true);
    faults_.at(place);
  } else if (word == "field") {
    readField(rest, note);
  } else if (word == "key") {
    readKey(rest);
  } else if (word == "rows") {
    // Rows can be the first thing in a description, as in a block that has no fields.
    begin();
    builder.beginRows("-", 1);
    inRows_ = true;
  } else if (word == "kind") {
    const auto kind = TakeNumber(rest);
    // The `rows` line already opens kind 1, so other kinds begin at 2.
    if (!inRows_ || !kind || *kind < 2 || rest.empty())
      return faults_.add("a kind of row is written `kind 2 ChangeRow`, behind the rows of kind 1");
    if (!now_->rowKinds.emplace(*kind, rest).second) faults_.add(Format("kind {} is there twice", *kind));
    builder.rowKind(*kind);
  } else {
    faults_.add(Format("a line cannot begin with `{}`", word));
  }
}

void DescriptionReader::readHead(bool isRegister, std::string_view rest, const fs::path &path) {
  isRegister_ = isRegister;
  number_ = TakeNumber(rest).value_or(0);
  // The name comes from the file, while the rest of the line is only the title.
  variable_ = path.stem();
  // Registers and blocks share these notes, so a register and a block with the same file name
  // collide here.
  const auto [entry, added] = notes.emplace(variable_, SourceNotes{});
  now_ = &entry->second;
  if (!added) faults_.add(Format("there are two descriptions {}", variable_));
  now_->title = rest;
}

// Begins the register or settings block in `builder`. This has to wait until the lines that describe it as a whole have
// been read, such as its section.
void DescriptionReader::begin() {
  // exchange returns the old value and sets the new one, so only the first call in a description
  // goes on.
  if (std::exchange(begun_, true)) return;
  if (section_.empty()) faults_.add("its section in text backups is missing: `section name`");
  if (isRegister_)
    builder.beginRecord(Register(number_), variable_, section_, inKeys_);
  else
    builder.beginBlock(BlockNumber(number_), variable_, section_);
}

void DescriptionReader::readField(std::string_view rest, std::string_view note) {
  begin();
  const std::string_view name = TakeWord(rest), typeWord = TakeWord(rest);
  const auto typeOf = [](std::string_view word) {
    return std::ranges::find(FieldTypeWords, word, &FieldTypeWord::word);
  };
  const auto type = typeOf(typeWord);
  if (type == FieldTypeWords.end()) {
    faults_.add(Format("{} has the unknown type `{}`", name, typeWord));
    // The builder then stays silent about keys that name this field.
    return builder.unknownField(name);
  }
  // A field of unknown type has returned above, so the notes and the builder get the same fields
  // in the same order.
  SourceField source{std::string(note)};
  std::string_view behind = rest;
  // An alias may name a type of its own behind the word `alias`. The word is read from a copy of
  // the line and taken off only if it is such a type; otherwise it is left for the length and
  // flags below.
  if (const auto own = typeOf(TakeWord(behind)); type->type == ftSecondName && own != FieldTypeWords.end()) {
    source.aliasType = own->type;
    rest = behind;
  }
  // A missing length becomes 0, which the builder reports for texts.
  const int length = TakeNumber(rest).value_or(0);
  int flags = 0, place = -1;
  while (!rest.empty()) {
    const std::string_view word = TakeWord(rest);
    // `@12` gives the place 12. If no whole number follows the sign, the word is reported as not
    // understood.
    const auto position = word[0] == '@' ? WholeNumber(word.substr(1)) : std::nullopt;
    if (word == "converted")
      flags |= FieldDesc::convertedCode;
    else if (word == "inner")
      flags |= FieldDesc::inner;
    else if (word == "mark")
      source.isMark = true;
    else if (position)
      place = *position;
    else
      faults_.add(Format("`{}` is not understood", word));
  }
  (inRows_ ? now_->rowFields : now_->fields).push_back(std::move(source));
  if (!inRows_) return builder.field(name, type->type, length, flags, place);
  // The kinds of rows share their bytes, like a union. None may need more of them than kind 1.
  const int size = builder.rowSize();
  // rowSize is that of the longest kind, rounded up to 4, so it grows only if this field reaches
  // beyond it. If kind 1 has 22 bytes, other kinds may use 24.
  builder.rowField(name, type->type, length, flags, place);
  if (!now_->rowKinds.empty() && builder.rowSize() > size)
    faults_.add(Format("these rows have {} bytes with {}, more than the {} of kind 1", builder.rowSize(), name, size));
}

// Reads a line such as `key SerNr main: SerNr` or `key CustCode: CustCode SerNr`.
void DescriptionReader::readKey(std::string_view rest) {
  begin();
  const auto colon = rest.find(':');
  if (colon == rest.npos) return faults_.add("a key is written `key Name: Field Field`");
  // Behind the name, the head may only have `main`, `main auto` or nothing; the fields follow the
  // colon in the order of their segments.
  std::string_view head = rest.substr(0, colon), fields = rest.substr(colon + 1);
  const std::string_view name = TakeWord(head);
  if (head == "main" || head == "main auto")
    builder.mainKey(name, head == "main auto");
  else if (head.empty())
    builder.otherKey(name);
  else
    faults_.add(Format("`{}` is not understood", head));
  while (!Trimmed(fields).empty()) builder.keySegment(TakeWord(fields));
}
