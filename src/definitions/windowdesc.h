// How each class of windows looks and what it shows, as described in the language file.
//
// Coordinates are pixels from the top left corner of the page. Negative ones count from its right or bottom edge.
// `page` is the number of the page on which an item lies; 0 is the part of the window that is always visible.
#pragma once

#include "core/rect.h"
#include "definitions/fieldtypes.h"

#include <string>
#include <vector>

enum WindowType : std::int16_t {
  wtNone = -1, // there is no window with this number
  wtPlain = 0,
  wtList = 1, // the records of a register
  wtPick = 2, // a list from which the user chooses the code for a field
  wtRecord = 3,
  wtReport = 4,
  wtBar = 5, // without a menu; stays open when the window that opened it is closed
  wtReportSpec = 6,
  wtExportSpec = 7,
  wtBlock = 8,     // settings
  wtBlockRows = 9, // settings that are a list of rows
  wtMaintSpec = 10,
  wtForm = 11, // record window with the form designer
};

enum class Editable : std::int16_t { never = 0, newOnly = 2, always = 3 };

// A field of the record. If the right edge of its box is negative, the field becomes wider with the window.
struct FieldItem {
  Rect box;                // box.top is the baseline of the text
  std::int32_t offset = 0; // position of the field in the record
  FieldType type = ftText;
  Editable editable = Editable::always;
  // How many characters a text can have. For the type ftValue, this is not a length but the number of its value list.
  std::int16_t length = 0;
  bool right = false;    // aligned to the right
  std::int16_t pick = 0; // class of the window in which the user can choose a value; 0: none
  std::int16_t page = 0;
  std::int16_t linked = -1; // the field to which Enter leads, as its byte offset in the record; -1: the next one
  std::string caption;
};

struct TextItem {
  std::int16_t y = 0, x = 0;
  bool right = false; // the text ends at x
  std::int16_t page = 0;
  std::string text;
};

enum class ControlKind : std::int16_t {
  button = 0,
  checkBox = 1,
  radioButton = 2,
  scrollBar = 16,
  pageTab = 32,
  tabButton = 64
};

struct ControlItem {
  Rect box;
  std::int16_t offset = -1; // offset of its value in the record; for a button the number of its command
  ControlKind kind = ControlKind::button;
  std::int16_t value = 0; // radioButton: the value that it sets; tabButton: the tab that it shows
  std::int16_t low = 0;   // scrollBar: the lowest position; checkBox: 1 if its value is calculated
  // The meaning depends on `kind`:
  // - scrollBar: the highest position
  // - pageTab: the page that it shows
  // - radioButton, tabButton: the number of its group
  std::int16_t high = 0;
  std::int16_t step = 0;
  std::uint8_t mnemonic = 0;         // the underlined letter, as a capital
  std::int16_t mnemonicPosition = 0; // in the caption, from 1
  std::int16_t page = 0;
  std::string caption;
};

struct ListArea {
  Rect box;
  std::int16_t scrollBar = 0; // index of the scroll bar in WindowDesc::controls
};

struct MatrixColumn {
  std::int16_t rowKind = 1;
  std::int32_t offset = 0; // position of the field in the row. -1: no field, each row shows the heading as a fixed text
  std::int16_t x = 0;
  FieldType type = ftText;
  Editable editable = Editable::always;
  std::int16_t length = 0;
  bool right = false;
  std::int16_t pick = 0;
  std::int16_t tab = 0; // the tab on which the column is shown, 0: on all
  std::string heading;
};

// The table in which a window shows the rows of its record. A window has one at most.
struct MatrixArea {
  Rect box;
  std::int16_t rowSize = 0;
  std::int16_t cellsPerRow = 0;
  // Fields and cells are numbered in the order in which Enter leads through them: first all fields, then the cells.
  // This is the number of the first cell.
  std::int16_t firstCell = 0;
  // Offsets of two fields in a row: the kind of the row, and the flag for a row that is struck out. -1: no such field.
  std::int16_t kindOffset = -1, closedOffset = -1;
  std::int16_t mostRows = 0;
  std::int16_t page = 0;
  std::int16_t scrollBar = 0;
};

struct ListColumn {
  static constexpr int ticked = 250;     // value list 250 is for flags: a column shows 1 as a tick, and 0 as nothing
  static constexpr int afterFigures = 8; // pixels between a right-aligned number and the next column
  std::int32_t offset = 0;
  std::int16_t x = 0, headingX = 0;
  std::int16_t typed = 0; // 1: the column shows the value as `type`, not as the type of the field
  FieldType type = ftText;
  std::int16_t length = 0;
  bool right = false;
  std::uint8_t mnemonic = 0;
  std::int16_t mnemonicPosition = 0;
  std::string key; // a click on the heading sorts the list by this key; empty: none
  std::string heading;
};

struct GroupFrame {
  Rect box;
  std::int16_t page = 0;
  std::string caption;
};

struct IconItem {
  std::int16_t icon = 0, pressedIcon = 0;
  std::int16_t x = 0, y = 0; // the centre of the icon
  std::int16_t command = 0, argument = 0;
  std::int16_t page = 0;
  std::string caption;
};

struct WindowPage {
  std::int16_t height = 0;
  bool toBottom = false;   // the page reaches to the bottom of the window
  std::int16_t focus = -1; // offset in the record of the field that gets the focus first
};

struct WindowMenuItem {
  std::string text; // "(-" draws a line
  std::int16_t shortcut = 0, item = 0;
};

struct WindowDesc {
  std::int16_t windowClass = 0;
  WindowType type = wtNone;
  std::string name;
  Rect place{100, 100, 200, 200};
  Rect listBox;                // the list of records; bottom is 0 if the window has none
  Rect limits{150, 150, 0, 0}; // least height and width, largest height and width; 0: no limit
  bool resizable = false;
  std::int16_t placement = 0;   // 1: greys the menus while it is open, 2: pop-up of the current window
  std::int16_t detailClass = 0; // for a list: class of the window that shows one of its records
  std::int16_t recordSize = 0;  // 0: the window shows no record
  std::int16_t record = 0;      // which register (database table) the window shows
  std::int16_t block = 0;       // which settings block the window shows
  std::int16_t note = 0;        // unused

  std::vector<FieldItem> fields;
  std::vector<TextItem> texts;
  std::vector<ControlItem> controls;
  std::vector<ListArea> listAreas;
  std::vector<MatrixColumn> columns;
  std::vector<MatrixArea> matrices;
  std::vector<ListColumn> listColumns;
  std::vector<GroupFrame> frames;
  std::vector<IconItem> icons;
  std::vector<WindowPage> pages;
  std::vector<WindowMenuItem> menu; // the window's own menu; its first item sends command 701

  bool defined() const { return type != wtNone; }
};
