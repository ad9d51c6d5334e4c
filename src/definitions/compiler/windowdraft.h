// A window on its way from language/windows/ to its description: what it inherits from the habits of all windows, and
// how much room values take.
#pragma once

#include "definitions/compiler/windowbuilder.h"
#include "definitions/compiler/windowsource.h"

class WindowDraft {
public:
  WindowDraft(const WindowSource &source, const WindowSources &all, LanguageBuilder &language, WindowBuilder &builder);

  const WindowSource &source;
  const WindowSources &all;
  LanguageBuilder &language;
  WindowBuilder &builder;

  // Everything that a window says is translated here, before it is measured and gets its letter.
  std::string text(std::string_view english) const { return language.translated(english); }

  // Gives a caption a letter of its own.
  std::string withLetter(std::string caption);
  std::string withLetter(std::string caption, std::string_view field); // of a tick

  std::string caption(const PlaceSource &place) const;
  std::string habit(std::string_view name) const; // the caption of a field of that name
  // The window that a field is filled from: 0 for none.
  int pick(const PlaceSource &place, const FieldDesc &field) const;
  // Selections of codes turn them into capitals, as the fields of records do.
  FieldType selectionType(FieldType type, int pick) const;
  // What can be chosen, in the order of the list.
  std::vector<ChoiceSource> choices(const PlaceSource &place) const;
  int choiceList(const PlaceSource &place); // made for it when it has choices of its own; 0 for none
  const RecordDesc &record() const;         // that the window shows; one without fields for settings

private:
  std::string lettersTaken_; // that choose something with the keyboard
  std::string english(const PlaceSource &place) const;
  std::string englishHabit(std::string_view name) const;
  bool isRun() const; // tells what a report, an export or a maintenance is to do
  bool isOwnCode(const PlaceSource &place, int pick) const;
  const RecordDesc &recordOf(const WindowSource &window) const;
};

// The room that a value mostly needs, in a few steps, so that the edges of boxes line up.
int TypicalWidth(FieldType type, int length);
constexpr int longText = 60; // letters: names, comments
// Numbers end on one line, texts begin on one.
bool EndsAtEdge(FieldType type);
