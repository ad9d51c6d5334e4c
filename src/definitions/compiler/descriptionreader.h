// Reads registers and settings blocks in the plain notation of language/ (docs/language.md):
//
//   register 5 Invoices
//   section fakt1
//   field SerNr     number   @0 ; -1 until a number is given
//   field CustCode  code 20     ; customer who pays
//   key SerNr main: SerNr
#pragma once

#include "definitions/compiler/descriptionbuilder.h"
#include "definitions/compiler/traits.h"

#include <filesystem>
#include <map>

// What the generated C++ headers need to know about a field, in addition to its description.
struct SourceField {
  std::string note; // the remark behind the field, after a semicolon
  // An alias is a second name for the bytes of another field. This is the type of the value that it reads there.
  FieldType aliasType = ftNone;
  // Whether the field only notes that the program has already used the record, such as StatDone for statistics. An
  // import clears such fields.
  bool isMark = false;
};
struct SourceNotes {
  std::string title;                // such as "Invoices"
  std::string like;                 // name of another description whose fields this one also has
  std::vector<std::string> remarks; // about the register or block as a whole
  std::vector<SourceField> fields, rowFields;
  std::map<int, std::string> rowKinds; // names of the kinds from 2 on; kind 1, the ordinary row, needs none
  std::vector<std::string> traits;     // words such as `derived`, from lines such as `is derived`
};

constexpr Trait RegisterTraits[] = {
    {"derived", "Nobody types them: the rules make them from the documents."},
    {"passing", "They live only while the program runs, or belong to one machine."},
    {"fixed", "An import leaves those that exist as they are, and replaces all others."},
};
constexpr Trait BlockTraits[] = {
    {"kept", "Clients read them once, so nobody changes them while others are logged in."},
};

class DescriptionReader {
public:
  DescriptionReader(std::filesystem::path language, Faults &faults);

  DescriptionBuilder builder;
  std::map<std::string, SourceNotes> notes; // by the name of the register or block, such as "InvoiceVc"

private:
  struct Source {
    int number;
    std::filesystem::path path;
  };
  std::vector<Source> sources(const std::filesystem::path &folder, std::string_view word);
  void readAll(const std::vector<Source> &sources, std::string_view word);
  void read(const std::filesystem::path &path, bool included);
  void readLine(std::string_view line, const std::filesystem::path &path, bool included);
  void readHead(bool isRegister, std::string_view rest, const std::filesystem::path &path);
  void readField(std::string_view rest, std::string_view note);
  void readKey(std::string_view rest);
  void begin();

  Faults &faults_;
  std::map<std::string, std::string> sections_; // for each section of text backups, its register or block
  SourceNotes *now_ = nullptr;
  std::string variable_, section_;
  int number_ = 0;
  bool isRegister_ = false, begun_ = false, inRows_ = false, inKeys_ = false;
};

// An entry is, for example, {"choice", ftValue}: the files in language/ call this field type `choice`, scripts call it
// ftChoice, which is "ft" and the word.
struct FieldTypeWord {
  std::string_view word;
  FieldType type;
};
extern const std::vector<FieldTypeWord> FieldTypeWords;
