// Arranges the fields of a form in columns, from top to bottom. In a column all captions end at the same x, and all
// boxes begin at the same x.
//
//    Customer [          ]      Date [      ]
//        Name [          ]   Booked [      ]
#pragma once

#include <span>

struct FormPlace {
  int caption = 0; // width of the caption, which stands to the left of the box
  int width = 0, height = 0;
  bool breaks = false; // always begins a new column of the form
  bool beside = false; // in the same line as the field before it
  bool goesOn = false; // never begins a new column: the next line of an address, for example
  int x = 0, y = 0;    // corner of the box, calculated by the functions below
};

struct FormSize {
  int width = 0, height = 0;
};

constexpr int formLine = 22, captionGap = 6;

// Arranges the fields in this number of columns, of about the same height.
FormSize ArrangeForm(std::span<FormPlace> places, int columns);
// Arranges the fields in as many columns as fit into `width`, which gives the smallest height.
FormSize FitForm(std::span<FormPlace> places, int width);
// Arranges the fields in as few columns as `height` allows.
FormSize StackForm(std::span<FormPlace> places, int height);
