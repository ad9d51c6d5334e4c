// Helps to lay out one window of language/windows/: finds the texts, pick lists and values of its fields. What the
// source of the window does not set is taken from the defaults for all windows (WindowHabits).
#pragma once

#include "definitions/compiler/windowbuilder.h"
#include "definitions/compiler/windowsource.h"

// Makes a caption of the name of a field: BankFee becomes "Bank fee", and VATCode "VAT code".
std::string NameAsCaption(std::string_view name);

class WindowDraft {
public:
  WindowDraft(const WindowSource &source, const WindowSources &all, LanguageBuilder &language, WindowBuilder &builder);

  const WindowSource &source;
  const WindowSources &all;
  LanguageBuilder &language;
  WindowBuilder &builder;

  // Translates a text of the window. This has to be done before the text is measured and gets its keyboard letter.
  std::string text(std::string_view english) const { return language.translated(english); }

  // Chooses a keyboard letter that no other caption of the window has, and puts an underscore before it.
  std::string withLetter(std::string caption);
  // Chooses the keyboard letter for the caption of a check box. The check box that approves a record has the letter O
  // in all windows, if its caption contains one.
  std::string withLetter(std::string caption, std::string_view field);

  std::string caption(const PlaceSource &place) const;
  std::string habit(std::string_view name) const; // default caption of a field with this name
  // The class of the window from which the user picks a value for the field; 0: none.
  int pick(const PlaceSource &place, const FieldDesc &field) const;
  // In a report window, a user may type "acme" to select the customer ACME. For such fields, this returns ftUpper,
  // which makes capitals of his letters. For others, it returns `type`.
  FieldType selectionType(FieldType type, int pick) const;
  // The values that can be chosen for a field, in the order of its value list.
  std::vector<ChoiceSource> choices(const PlaceSource &place) const;
  // Returns the number of the field's value list, which is created if necessary. 0: the field has none.
  int choiceList(const PlaceSource &place);
  const RecordDesc &record() const; // the database table that the window shows; empty if it shows settings

private:
  std::string lettersTaken_; // keyboard letters that the window uses already
  std::string english(const PlaceSource &place) const;
  std::string englishHabit(std::string_view name) const;
  bool isRun() const; // the window starts a report, an export or a maintenance
  bool isOwnCode(const PlaceSource &place, int pick) const;
  const RecordDesc &recordOf(const WindowSource &window) const;
};

// The width in pixels that most values of this type need. There are only a few widths, so that the edges of boxes line
// up.
int TypicalWidth(FieldType type, int length);
constexpr int longText = 60; // in characters: the length of names and comments
// Whether values of this type are aligned to the right, as numbers are.
bool EndsAtEdge(FieldType type);
