// Arranges what people fill in: in columns, from top to bottom, so that captions end and boxes begin on one line.
//
//    Customer [          ]      Date [      ]
//        Name [          ]   Booked [      ]
#pragma once

#include <span>

struct FormPlace {
  int caption = 0; // width of the text that ends before the box
  int width = 0, height = 0;
  bool breaks = false; // begins a new column in any case
  bool beside = false; // stands in the line of the one before
  bool goesOn = false; // belongs below the one before
  int x = 0, y = 0;    // of the box: worked out
};

struct FormSize {
  int width = 0, height = 0;
};

constexpr int formLine = 22, captionGap = 6;

// Into so many columns of much the same height.
FormSize ArrangeForm(std::span<FormPlace> places, int columns);
// As low as the width allows.
FormSize FitForm(std::span<FormPlace> places, int width);
// As few columns as the height allows.
FormSize StackForm(std::span<FormPlace> places, int height);
