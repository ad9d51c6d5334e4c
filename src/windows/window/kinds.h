// Kinds of windows, by what their definition says.
#pragma once

#include "windows/window/window.h"

inline bool IsList(Window window) { return WindowTypeOf(window) == wtList || WindowTypeOf(window) == wtPick; }
inline bool ShowsRecord(Window window) { return WindowTypeOf(window) == wtRecord || WindowTypeOf(window) == wtForm; }
inline bool HasSettings(Window window) {
  return WindowTypeOf(window) == wtBlock || WindowTypeOf(window) == wtBlockRows;
}
// Whose record the window shows and stores, 0 for none. Windows that start a run have a record that is never stored.
inline Register StoredIn(Window window) { return ShowsRecord(window) ? WindowRegister(window) : 0; }

// Its rows; null when it shows none.
inline const MatrixArea *MatrixOf(Window window) {
  const auto &matrices = WindowDefinition(window).matrices;
  return matrices.empty() || matrices[0].cellsPerRow < 1 || matrices[0].rowSize < 1 ? nullptr : &matrices[0];
}

// It has to be finished first: the menus rest while it is current.
inline bool WorksAlone(const WindowDesc &definition) { return definition.placement == 1; }
// It floats above the frame, belongs to the window from which it was opened, and never becomes the current one.
inline bool IsPopup(const WindowDesc &definition) { return definition.placement == 2; }
