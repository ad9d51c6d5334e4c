/*
 * Turns the description of each register and settings block into the text of a C++ struct with the
 * described layout, and saves it. A HeaderWriter puts together the text for one description and
 * hands each list of fields to a StructWriter, which adds members to one string and layout checks
 * to another; the two are joined at the end. A description and its SourceNotes run in parallel:
 * field i has its remark and alias type at index i, so both lists must keep the same order. The
 * trait lists follow once the headers are done, and all output goes through WriteIfChanged.
 */
#include "definitions/compiler/headerwriter.h"

#include "core/m4val.h"
#include "definitions/compiler/format.h"

#include <algorithm>
#include <fstream>
#include <sstream>
#include <tuple>

namespace fs = std::filesystem;

namespace {

std::string MemberType(FieldType type, int length) {
  if (IsTextType(type)) return Format("Str<{}>", length);
  if (IsAmountType(type)) return "m4val";
  if (IsHandleType(type)) return "Handle";
  if (type == ftDate) return "tLongDate";
  if (type == ftStamp) return "alignas(4) TimeStamp";
  // What is left is a whole number, whose width follows from its storage: 4 bytes give
  // std::int32_t, anything else std::int16_t. A new field type that is stored differently needs
  // its own line above, or the layout checks in the header can fail.
  return FieldStorage(type, length) == 4 ? "std::int32_t" : "std::int16_t";
}

// Decides which members start with ` = 0`. It excludes exactly the types for which MemberType
// returns something other than a plain integer, so the two must change together.
bool IsNumberType(FieldType type) {
  return !IsTextType(type) && !IsAmountType(type) && !IsHandleType(type) && type != ftDate && type != ftStamp;
}

// The fields of one kind of row, sorted by their offsets. In the source, a new field stands at the end, even if its
// bytes lie between those of older fields.
std::vector<std::size_t> FieldsInPlace(const std::vector<FieldDesc> &fields, int kind) {
  // Holds indexes instead of fields, because the caller also needs them to find the notes of each
  // field.
  std::vector<std::size_t> inPlace;
  for (std::size_t i = 0; i < fields.size(); ++i) {
    if (fields[i].kind != kind) continue;
    const auto liesBehind = [&](std::size_t other) {
      return fields[i].type != ftSecondName && fields[other].type != ftSecondName &&
             fields[other].offset > fields[i].offset;
    };
    // Inserts the field before the first one with a greater offset, or at the end. With offsets 0,
    // 4 and then 2, the list grows as 0; 0, 4; 0, 2, 4. Second names take no part in the
    // comparison: they are appended, and no later field is placed before them on account of their
    // offset.
    inPlace.insert(std::ranges::find_if(inPlace, liesBehind), i);
  }
  return inPlace;
}

// Writes the members of a structure to `text`. Checks of its layout go to `asserts`: these static_asserts are written
// to the header behind all structures.
class StructWriter {
public:
  StructWriter(std::string &text, std::string &asserts) : text_(text), asserts_(asserts) {}

  // `scope` is the full name of the structure, `size` its size in bytes.
  void members(const std::vector<FieldDesc> &fields, const std::vector<SourceField> &sources, int kind,
               std::string_view scope, std::string_view indent, int size) {
    // The column in which the remarks line up. Lines of more than 60 characters do not widen it;
    // their remark follows after one space.
    std::size_t width = 0;
    std::vector<std::pair<std::string, std::string>> lines;
    int end = 0;
    for (const std::size_t i : FieldsInPlace(fields, kind)) {
      const FieldDesc &field = fields[i];
      lines.emplace_back(member(field), sources[i].note);
      if (lines.back().first.size() <= 60) width = std::max(width, lines.back().first.size());
      // A second name has no bytes of its own, so it neither moves `end` nor gets an offset check.
      // If it reads the bytes as a type of its own, two functions follow it: the one for writing,
      // then the const one.
      if (field.type == ftSecondName) {
        if (sources[i].aliasType != ftNone)
          for (const bool constant : {false, true})
            lines.emplace_back(reader(fields, field, sources[i].aliasType, constant), "");
        continue;
      }
      // The fields come in the order of their offsets, so after the loop this is the end of the
      // last one.
      end = field.offset + field.storage();
      asserts_ += Format("static_assert(offsetof({}, {}) == {});\n", scope, field.name, field.offset);
    }
    for (const auto &[line, note] : lines) {
      text_.append(indent).append(line);
      if (!note.empty())
        text_.append(std::max<std::size_t>(width, line.size()) - line.size() + 1, ' ').append("// ").append(note);
      text_ += '\n';
    }
    // The structures are alignas(4), so the compiler itself adds up to 3 bytes at the end. Only a
    // larger gap needs a member: with `end` 10 and `size` 12 nothing is written, with `size` 20 it
    // is unused[10].
    if ((end + 3) / 4 * 4 < size) // rows of all kinds are as long as the longest
      text_ += Format("{}std::uint8_t unused[{}]", indent, size - end) + " = {};\n";
    asserts_ += Format("static_assert(sizeof({}) == {});\n", scope, size);
  }

private:
  static std::string member(const FieldDesc &field) {
    // Written as a comment only, since a real member would take up space and shift all fields
    // behind it.
    if (field.type == ftSecondName) return Format("// {}", field.name);
    std::string value;
    if (IsNumberType(field.type)) value = " = 0";
    // In a row of kind 2 or higher, the field at offset 0 starts with the number of the kind, so
    // that a newly made row already tells what it is. This replaces the ` = 0` from the line
    // above.
    if (field.kind > 1 && field.offset == 0) value = Format(" = {}", field.kind);
    return Format("{} {}{};", MemberType(field.type, field.length), field.name, value);
  }

  // A second name for a field (ftSecondName) may have another type. It becomes a function that reads the bytes of the
  // field as that type.
  static std::string reader(const std::vector<FieldDesc> &fields, const FieldDesc &field, FieldType type,
                            bool constant) {
    // Looks for the real field that begins at the same offset in the same kind of row. Without one
    // the result is empty, and only the commented name remains in the header.
    const auto under = std::ranges::find_if(fields, [&](const FieldDesc &other) {
      return other.type != ftSecondName && other.kind == field.kind && other.offset == field.offset;
    });
    if (under == fields.end()) return "";
    // A reference to an m4val at such an offset would be misaligned. So the value is passed by
    // copy, and since there is no reference to assign to, the variant that is not constant becomes
    // a function with `Set` before the name.
    if (IsAmountType(type) && field.offset % alignof(m4val) != 0) // copied, as it is not aligned for an m4val
      return constant ? Format("m4val {}() const { m4val v; std::memcpy(v.bytes.data(), &{}, sizeof v); return v; }",
                               field.name, under->name)
                      : Format("void Set{}(m4val v) { std::memcpy(static_cast<void *>(&{}), &v, sizeof v); }",
                               field.name, under->name);
    const std::string result = (constant ? "const " : "") + MemberType(type, field.length);
    return Format("{} &{}() {}{ return reinterpret_cast<{} &>({}); }", result, field.name, constant ? "const " : "",
                  result, under->name);
  }

  std::string &text_, &asserts_;
};

std::string Remarks(const std::vector<std::string> &remarks, std::string_view indent) {
  std::string text;
  for (const std::string &remark : remarks) text += Format("{}// {}\n", indent, remark);
  return text;
}

// Makes the header for one description. Desc is RecordDesc for a register, and the description of
// a settings block otherwise; `if constexpr` keeps code that needs keys or a rows field away from
// blocks.
template <class Desc> class HeaderWriter {
public:
  static constexpr bool isRegister = std::is_same_v<Desc, RecordDesc>;
  static constexpr std::string_view folder = isRegister ? "registers" : "blocks";

  HeaderWriter(const Desc &desc, const SourceNotes &notes) : desc_(desc), notes_(notes) {}

  // `text_` starts afresh here but `asserts_` only grows, so each object is for one call.
  std::string header() {
    text_ = Format("// {} ({} {}). Made from language/{}/{}.txt: change that, not this.\n#pragma once\n\n",
                   notes_.title, isRegister ? "register" : "settings block", desc_.number, folder, desc_.variable);
    if (notes_.like.empty()) {
      text_ += "#include \"core/date.h\"\n#include \"core/m4val.h\"\n#include \"definitions/record.h\"\n\n";
      text_ += Remarks(notes_.remarks, "");
      body();
    } else {
      // A description that is like another inherits its members from that struct, and adds only
      // its own number and keys. The layout is checked in the header of the other one.
      text_ += Format("#include \"{}/{}.h\"\n\n", folder, notes_.like);
      text_ += Remarks(notes_.remarks, "");
      text_ += Format("struct {} : {} {\n{}{}};\n", desc_.variable, notes_.like, numberLine(), keysDeclaration());
    }
    // The keys and the checks name members of the struct, also of its nested rows, so they must
    // stand behind its closing brace.
    keys();
    return text_ + asserts_;
  }

private:
  std::string numberLine() const {
    return Format("  static constexpr {} number = {};\n", isRegister ? "Register" : "BlockNumber", desc_.number);
  }

  void body() {
    StructWriter members(text_, asserts_);
    text_ += Format("struct alignas(4) {} {\n{}\n", desc_.variable, numberLine());
    if constexpr (isRegister) {
      // The row structures are nested in the struct of the register and are written before its own
      // members.
      if (desc_.rows) rowStructs(members);
      members.members(desc_.fields, notes_.fields, 1, desc_.variable, "  ", desc_.size);
      // Must stand behind the members: the initializer of a static member can name only what is
      // already declared in the class.
      if (desc_.rows)
        text_ += Format("\n  static constexpr Handle {}::*rowsField = &{}::{};\n", desc_.variable, desc_.variable,
                        rowsField());
    } else if (desc_.rows) { // settings that are a list: the generated C++ struct is for one entry
      members.members(desc_.rows->fields, notes_.rowFields, 1, desc_.variable, "  ", desc_.rows->size);
    } else {
      members.members(desc_.fields, notes_.fields, 1, desc_.variable, "  ", desc_.size);
    }
    text_ += Format("{}};\n\n", keysDeclaration());
  }

  // Returns a line of the generated header.
  std::string_view keysDeclaration() const {
    if constexpr (isRegister)
      if (!desc_.keys.empty()) return "\n  struct By; // its keys\n";
    return "";
  }

  void keys() {
    if constexpr (isRegister) {
      if (desc_.keys.empty()) return;
      text_ += Format("struct {}::By {\n", desc_.variable);
      for (const KeyDesc &key : desc_.keys) {
        text_ += Format("  static constexpr auto {} = KeyOf<{}>(\"{}\"", key.name, desc_.variable, key.name);
        // A segment holds an index into the fields of the register, which becomes a pointer to
        // that member. A key `main` on SerNr in InvoiceVc has the argument `&InvoiceVc::SerNr`.
        for (const KeySegment &segment : key.segments)
          text_ += Format(", &{}::{}", desc_.variable, desc_.fields[segment.field].name);
        text_ += ");\n";
      }
      // Gives the first key that is marked as main a second, fixed name. It refers to that key, so
      // it comes after all of them.
      if (const auto main = std::ranges::find(desc_.keys, true, &KeyDesc::main); main != desc_.keys.end())
        text_ += Format("  static constexpr auto main = {};\n", main->name);
      text_ += "};\n\n";
    }
  }

  void rowStructs(StructWriter &members) {
    rowStruct(members, 1, "Row");
    for (const auto &[kind, name] : notes_.rowKinds) rowStruct(members, kind, name);
  }

  void rowStruct(StructWriter &members, int kind, const std::string &name) {
    if (kind > 1) text_ += Format("  // A row of kind {}: RowAs<{}::{}>(row).\n", kind, desc_.variable, name);
    text_ += Format("  struct alignas(4) {} {\n", name);
    // Each kind gets the complete list of row fields, from which FieldsInPlace picks its own. The
    // size is the same for all kinds, and members() fills up the shorter ones.
    members.members(desc_.rows->fields, notes_.rowFields, kind, desc_.variable + "::" + name, "    ", desc_.rows->size);
    text_ += "  };\n\n";
  }

  // Called only if the register has rows, and relies on one of its fields having the type ftRows.
  std::string rowsField() const { return std::ranges::find(desc_.fields, ftRows, &FieldDesc::type)->name; }

  const Desc &desc_;
  const SourceNotes &notes_;
  std::string text_, asserts_;
};

template <class Desc>
void WriteAll(const std::vector<Desc> &all, const DescriptionReader &descriptions, const fs::path &folder) {
  const fs::path place = folder / HeaderWriter<Desc>::folder;
  // The notes are looked up by the name of the description, and at() throws if there are none. A
  // new HeaderWriter for each description keeps their texts apart.
  for (const Desc &desc : all)
    WriteIfChanged(place / (desc.variable + ".h"), HeaderWriter(desc, descriptions.notes.at(desc.variable)).header());
}

template <class Desc>
std::string TraitsOf(const std::vector<Desc> &all, std::span<const Trait> traits, std::string_view type,
                     const DescriptionReader &descriptions) {
  std::vector<TraitHolder> holders;
  for (const Desc &desc : all) holders.push_back({desc.number, descriptions.notes.at(desc.variable).traits});
  return TraitLists(traits, type, holders);
}

// Writes registers/traits.h and blocks/traits.h. For each trait, such as `derived`, they list the registers or settings
// blocks that have it.
void WriteTraits(const DescriptionReader &descriptions, const fs::path &folder) {
  const auto head = [](std::string_view what, std::string_view scope) {
    return Format("// Made from language/{}/: change those, not this.\n#pragma once\n\n", what) +
           Format("#include \"definitions/descriptions.h\"\n\nnamespace {} {\n", scope);
  };
  // These are references to the lists in the builder, not copies.
  const auto &[records, blocks] = std::tie(descriptions.builder.records, descriptions.builder.blocks);
  WriteIfChanged(folder / "blocks" / "traits.h", head("blocks", "BlockTrait") +
                                                     TraitsOf(blocks, BlockTraits, "BlockNumber", descriptions) +
                                                     "\n} // namespace BlockTrait\n");
  std::string text = head("registers", "RegisterTrait") + TraitsOf(records, RegisterTraits, "Register", descriptions);
  text += "\n// Fields that tell what was made of a record. An import makes it again.\nstruct Mark {\n"
          "  Register number;\n  std::string_view field;\n};\nconstexpr Mark marks[] = {\n";
  for (const RecordDesc &record : descriptions.builder.records) {
    const std::vector<SourceField> &fields = descriptions.notes.at(record.variable).fields;
    for (std::size_t i = 0; i < record.fields.size(); i++)
      if (fields[i].isMark) text += Format("    {{}, \"{}\"},\n", record.number, record.fields[i].name);
  }
  WriteIfChanged(folder / "registers" / "traits.h", text + "};\n\n} // namespace RegisterTrait\n");
}

} // namespace

void WriteHeaders(const DescriptionReader &descriptions, const fs::path &folder) {
  WriteAll(descriptions.builder.records, descriptions, folder);
  WriteAll(descriptions.builder.blocks, descriptions, folder);
  WriteTraits(descriptions, folder);
}

void WriteIfChanged(const fs::path &path, std::string_view content) {
  std::ostringstream old;
  old << std::ifstream(path, std::ios::binary).rdbuf();
  // A missing file reads as empty, just like an existing empty one. Only the check for existence
  // makes sure that a missing file is created even if `content` is empty.
  if (fs::exists(path) && old.view() == content) return;
  fs::create_directories(path.parent_path());
  // Binary in both directions, so that line ends are compared and written as they are on each
  // platform.
  std::ofstream(path, std::ios::binary) << content;
}
