// Builds the descriptions of windows. Their items are numbered in the order in which they are added.
//
//   WindowBuilder windows(language, faults);
//   windows.begin("Unit", 441, wtRecord);
//   windows.record("UnitVc");
//   windows.field(100, 20, 80, "Code", Editable::newOnly, "Code");
//   windows.end();
//
// Positions are in pixels; negative ones count from the right or bottom edge of the page. Texts are passed in UTF-8. In
// a caption, an underscore stands before the letter that selects the item with the keyboard; without an underscore it
// is the first letter. The builder reports a mistake, and goes on.
#pragma once

#include "definitions/compiler/languagebuilder.h"

class WindowBuilder {
public:
  WindowBuilder(LanguageBuilder &builder, Faults &faults) : builder_(builder), faults_(faults) {}

  // Begins a window. `recordType` is only for dialogs whose input is not stored: it lends them the fields of a record.
  // With "DocRowType", for example, the dialog can have the fields of DocRowVc.
  void begin(std::string_view name, int windowClass, WindowType type, std::string_view recordType = {});
  void end();

  void place(int left, int top, int right, int bottom);
  void listBox(int left, int top, int right, int bottom);
  // How small and how large the user can make the window. 0: no limit; -1: the width or height that place() has set.
  void limits(int leastWidth, int leastHeight, int mostWidth, int mostHeight);
  void record(std::string_view variable);
  void block(int number);
  void detailClass(int windowClass); // for a list: the window that shows one record
  void placement(int placement);
  void note(int number);

  // ---- fields, texts and controls ----
  void field(int x, int y, int width, std::string_view caption, Editable, std::string_view field, bool right = false,
             int pick = 0);
  void typedField(int x, int y, int width, std::string_view caption, FieldType, Editable, int length,
                  std::string_view field, bool right = false, int pick = 0);
  void periodField(int x, int y, std::string_view caption);
  void searchField(std::string_view caption); // the search line below a pick list
  void searchField(int x, int y, int width, std::string_view caption);
  // When the user presses Enter in the field that was added last, the focus goes to `field`.
  void linkedField(std::string_view field);
  void text(int x, int y, std::string_view text, bool endsAtX = false);
  void checkBox(int x, int y, int value, std::string_view caption, std::string_view field, bool isCalculated = false);
  void radioButton(int x, int y, int value, int group, std::string_view caption, std::string_view field);
  void radioGroup(int x, int y, int width, int count, std::string_view title); // a frame for the next `count` buttons
  void tabButton(int left, int top, int right, int bottom, int tab, int group, std::string_view caption);
  void button(int left, int top, int right, int bottom, int command, std::string_view caption);
  void scrollBar(int left, int top, int right, int bottom);
  void frame(int left, int top, int right, int bottom, std::string_view caption);
  void icon(int x, int y, int icon, int pressedIcon, int command, int argument, std::string_view caption);
  void menuItem(std::string_view text, int shortcut, int item);

  // ---- rows of the record ----
  void matrix(int left, int top, int right, int bottom, int mostRows); // call matrixScrollBar() next
  void matrixScrollBar();
  void matrixKind(std::string_view field);
  void matrixClosed(std::string_view field);
  void columnTab(int tab); // the tab with the columns that are added next; 0: all tabs
  void column(int rowKind, int x, std::string_view heading, std::string_view field, bool right = false, int pick = 0);
  void typedColumn(int rowKind, int x, FieldType, Editable, int length, std::string_view field, bool right = false,
                   int pick = 0, std::string_view heading = {}); // length -1: the column is as long as the field
  void labelColumn(int rowKind, int x, std::string_view heading, bool right = false);

  // ---- records of a list ----
  void listArea(int left, int top, int right, int bottom); // adds a scroll bar to the right of this area
  void listColumn(int x, int headingX, std::string_view heading, std::string_view field, bool right = false,
                  std::string_view key = {});
  void typedListColumn(int x, int headingX, std::string_view heading, FieldType, std::string_view field,
                       bool right = false, std::string_view key = {}, int length = -1);

  // ---- pages ----
  void page(int page, int height, bool toBottom, std::string_view caption, std::string_view focus);
  void pageTabs(int count); // their captions are 1, 2, 3 ...; call it before adding other controls
  void pageTab(int page, int left, int right, std::string_view caption);

  Faults &faults() { return faults_; }
  // If the record or its rows have no such field, these report a mistake and return null.
  const FieldDesc *findField(std::string_view name);
  const FieldDesc *findRowField(std::string_view name, int kind);

private:
  struct Caption {
    std::string text;
    std::uint8_t mnemonic = 0;
    std::int16_t position = 0;
  };
  Caption caption(std::string_view utf8);
  const std::vector<FieldDesc> *recordFields() const;
  const RowDesc *rows() const;
  int recordNumber() const;
  bool opened();
  void setRecordSize();
  void finishMatrix();
  ControlItem &control(Rect box, ControlKind kind, std::string_view caption = {});
  ControlItem *fieldControl(int x, int y, int extraWidth, ControlKind kind, std::string_view caption,
                            std::string_view field);
  MatrixColumn &addColumn(int rowKind, int x, std::string_view heading, bool right);

  LanguageBuilder &builder_;
  Faults &faults_;
  WindowDesc window_;
  std::string recordType_;
  bool open_ = false;
  std::int16_t page_ = 0, tab_ = 0;
  int radiosLeft_ = 0;
  std::int16_t radioEdge_ = 0;
};
