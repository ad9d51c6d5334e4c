// Reads language/windows/: what every window shows, in the order in which people fill it in. windowlayout.h works out
// the positions.
//
//   window 41 ReceiptClass "Receipt"
//     record ReceiptVc
//     fields SerNr, TransDate, PayMode, Comment, (CurSum), BankSum, OKFlag
//     rows InvNr, CustCode, Spec, RecVal
//     menu 1 "Add cash discount"
//
// docs/language.md tells more.
#pragma once

#include "definitions/compiler/faults.h"
#include "definitions/compiler/traits.h"
#include "definitions/fieldtypes.h"
#include "definitions/windowdesc.h"

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

struct ChoiceSource {
  int value = 0;
  std::string text;
};

// An entry in the source of a window: a field, a column, or the word `rows`, which stands for the rows of the record.
struct PlaceSource {
  std::string field; // empty: only a text is shown
  std::optional<std::string> caption;
  Editable editable = Editable::always;
  FieldType as = ftNone; // shown as this type; ftNone: the type of the field
  int length = 0;        // how many characters are shown; 0: as many as the field has
  bool number = false;   // the user types the number; otherwise a field of type ftInt is a check box
  int list = 0;          // number of the value list from which the user chooses; 0: none
  std::vector<ChoiceSource> choices;
  std::optional<std::string> key; // a click on the heading sorts the list by this key
  bool breaks = false;            // begins a new column of the form
  bool beside = false;            // stands in the same line as the entry before it

  bool isRows() const { return field == "rows"; }
  bool isChosen() const { return list != 0 || !choices.empty(); }
};

struct PageSource {
  std::string caption;
  std::vector<PlaceSource> places;
};

struct ColumnSource : PlaceSource {
  int kind = 1, tab = 0; // tab 0: on all tabs
};

struct ButtonSource {
  std::string caption;
  int command = 0;
};

struct IconSource {
  int icon = 0, command = 0, argument = 0;
  std::string caption;
};

struct WindowSource {
  int number = 0;
  std::string className, title;
  Faults::Place place;

  WindowType type = wtNone;
  std::string record; // name of the register, settings or other record whose fields the window shows
  int opens = 0;      // for a list: the window for one of its records
  bool listBox = false, popUp = false, printerOnly = false;
  bool listsCodes = false;   // the list box shows codes from settings, such as payment modes
  int listBoxTop = 0;        // top of the list box; 0: at the margin
  int width = 0, height = 0; // 0: as the content needs it

  std::vector<PageSource> pages; // the first one is always visible
  std::vector<ColumnSource> columns;
  // Names of two fields that each row has. The first one contains the kind of the row, the second one is set if the row
  // is struck out.
  std::string rowKind, rowClosed;
  std::vector<ButtonSource> buttons;
  std::vector<IconSource> icons;
  std::vector<std::string> menu; // an empty text is a separator line
  std::map<std::string, int> picks;
  std::vector<std::string> traits; // words such as `readonly`, from lines such as `is readonly`

  bool isList() const { return type == wtList || type == wtPick; }
};

constexpr Trait WindowTraits[] = {
    {"numbered", "The first field is a number, which comes by itself: whoever begins a record begins in the second."},
    {"brought", "Others bring the records about: nobody begins one here."},
    {"readonly", "The record stays as it came."},
    {"freerows", "Rows are inserted and deleted anywhere."},
    {"shrinking", "Rows are deleted anywhere, and new ones come at the end."},
};

// Default captions and pick lists for all fields with the same name, unless the source of a window sets others.
struct WindowHabits {
  std::map<std::string, std::string, std::less<>> captions;
  // For each field the window from which the user picks its value. A key that begins with a quote, such as `"Customer`,
  // stands for all fields with that caption.
  std::map<std::string, int> picks;
};

class WindowSources {
public:
  WindowSources(const std::filesystem::path &language, Faults &faults);

  std::vector<WindowSource> windows; // sorted by number
  WindowHabits habits;

private:
  using Line = void (WindowSources::*)(std::string_view rest);
  struct Word {
    std::string_view word;
    Line read;
    bool ofWindow = true;
  };
  static const Word words[];

  void read(const std::filesystem::path &path);
  void caption(std::string_view rest);
  void pick(std::string_view rest);
  void window(std::string_view rest);
  void type(std::string_view word, std::string_view rest);
  void fields(std::string_view rest);
  void page(std::string_view rest);
  void columns(std::string_view rest, int kind, int tab);
  void rows(std::string_view rest) { columns(rest, 1, 0); }
  void tab(std::string_view rest) { columns(rest, kind_, tab_ + 1); }
  void kind(std::string_view rest);
  void rowKind(std::string_view rest) { windows.back().rowKind = rest; }
  void rowClosed(std::string_view rest) { windows.back().rowClosed = rest; }
  void trait(std::string_view rest);
  void size(std::string_view rest);
  void button(std::string_view rest);
  void icon(std::string_view rest);
  void menu(std::string_view rest);

  int number(std::string_view &rest);
  void end(std::string_view rest);

  Faults &faults_;
  bool inWindow_ = false;
  int kind_ = 1, tab_ = 0;
};

std::vector<PlaceSource> ReadPlaces(std::string_view text, Faults &faults);
