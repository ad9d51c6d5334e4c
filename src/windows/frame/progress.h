// The small window that shows the progress of a long job. ShowProgressText (output/needs.h) opens it.
#pragma once

#include "output/needs.h"
#include "windows/window/window.h"

void DrawProgressText(Window window);

// While an object of this class exists, a job that takes longer than three seconds shows how many records it has read,
// unless the job shows a progress text of its own.
class CountsRecords {
public:
  explicit CountsRecords(bool counts = true);
  ~CountsRecords();
  CountsRecords(const CountsRecords &) = delete;
};
void CountRecord(); // PollUserBreak calls this for each record that a job reads
