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

// What the source tells besides the description itself, for those who use the header made from it.
struct SourceField {
  std::string note;
  FieldType aliasType = ftNone; // of a second name that reads the bytes in its own way
  bool isMark = false;          // tells what was made of the record: an import makes it again
};
struct SourceNotes {
  std::string title;                // "Invoices"
  std::string like;                 // the description whose fields it has
  std::vector<std::string> remarks; // about the whole
  std::vector<SourceField> fields, rowFields;
  std::map<int, std::string> rowKinds; // the name of each kind of row but the first
  std::vector<std::string> traits;     // what holds for it as a whole, of RegisterTraits or BlockTraits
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
  std::map<std::string, SourceNotes> notes; // by the name of the record variable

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
  std::map<std::string, std::string> sections_; // section of text backups, with whose it is
  SourceNotes *now_ = nullptr;
  std::string variable_, section_;
  int number_ = 0;
  bool isRegister_ = false, begun_ = false, inRows_ = false, inKeys_ = false;
};

// The word for a field type in the sources, such as `code`; its constant in scripts is that with "ft" before it.
struct FieldTypeWord {
  std::string_view word;
  FieldType type;
};
extern const std::vector<FieldTypeWord> FieldTypeWords;
