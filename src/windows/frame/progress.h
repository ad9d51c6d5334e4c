// The line that tells how far a long job is: ShowProgressText and CloseProgressWindow.
#pragma once

#include "output/needs.h"
#include "windows/window/window.h"

void DrawProgressText(Window window); // when it is painted anew

// While it is there, a job that takes longer than a moment tells how many records it has looked at, unless it tells more
// itself.
class CountsRecords {
public:
  explicit CountsRecords(bool counts = true);
  ~CountsRecords();
  CountsRecords(const CountsRecords &) = delete;
};
void CountRecord(); // for each that a job looks at
