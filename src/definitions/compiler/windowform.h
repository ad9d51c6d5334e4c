// A form in a window: measures its fields, check boxes and sets of choices, and positions them.
#pragma once

#include "definitions/compiler/formlayout.h"
#include "definitions/compiler/windowdraft.h"

#include <span>

class WindowForm {
public:
  // `run` is for windows that start a report, export or maintenance: a frame surrounds each set of radio buttons. In
  // other windows, radio buttons have a caption to their left, as fields have.
  enum class Style { record, run };
  WindowForm(WindowDraft &draft, std::span<const PlaceSource> places, Style style = Style::record);

  bool empty() const { return pieces_.empty(); }
  void fit(int width) { size = FitForm(places_, width); }       // uses as many columns as fit into the width
  void stack(int height) { size = StackForm(places_, height); } // uses as few columns as the height allows
  // Aligns the last column with the bottom of the form instead of the top.
  void lowerLastColumn();
  void put(int x, int y); // the top left corner; negative: from the right or bottom

  FormSize size;

private:
  struct Piece {
    enum Kind { box, checkBox, choices, frame } kind = box;
    const PlaceSource *source = nullptr;
    const FieldDesc *field = nullptr;
    std::string caption;
    std::vector<ChoiceSource> options;
    int width = 0, length = 0;
    bool inLine = false; // radio buttons stand beside each other
  };
  void add(const PlaceSource &place);
  void addFrame(const PlaceSource &place);
  void measureChoices(Piece &piece, FormPlace &room) const;
  void measureBox(Piece &piece, FormPlace &room) const;
  FieldType typeOf(const Piece &piece) const;
  void alignFrames();
  void putBox(const Piece &piece, int x, int y) const;
  void putChoices(const Piece &piece, int x, int y) const;
  void putFrame(std::size_t number, int x, int y) const;

  WindowDraft &draft_;
  Style style_;
  std::vector<Piece> pieces_;
  std::vector<FormPlace> places_;
};
