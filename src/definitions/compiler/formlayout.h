// Arranges the fields of a form in columns, from top to bottom. In a column all captions end at the same x, and all
// boxes begin at the same x.
//
//    Customer [          ]      Date [      ]
//        Name [          ]   Booked [      ]
#pragma once

#include <span>

struct FormPlace {
  int caption = 0; // width of the text that ends before the box
  int width = 0, height = 0;
  bool breaks = false; // begins a new column in any case
  bool beside = false; // stands in the same line as the place before
  bool goesOn = false; // belongs to the place before, and stays in its column
  int x = 0, y = 0;    // of the box; set by the functions below
};

struct FormSize {
  int width = 0, height = 0;
};

constexpr int formLine = 22, captionGap = 6;

// Arranges the places in so many columns of about the same height.
FormSize ArrangeForm(std::span<FormPlace> places, int columns);
// Takes as many columns as fit into the width, so that the form is as low as possible.
FormSize FitForm(std::span<FormPlace> places, int width);
// Takes as few columns as the height allows.
FormSize StackForm(std::span<FormPlace> places, int height);
