// Functions that tell what kind of window this is, by its definition.
#pragma once

#include "windows/window/window.h"

inline bool IsList(Window window) { return WindowTypeOf(window) == wtList || WindowTypeOf(window) == wtPick; }
inline bool ShowsRecord(Window window) { return WindowTypeOf(window) == wtRecord || WindowTypeOf(window) == wtForm; }
inline bool HasSettings(Window window) {
  return WindowTypeOf(window) == wtBlock || WindowTypeOf(window) == wtBlockRows;
}
// The register whose records the window shows and stores. 0 for other windows, such as the settings of a report.
inline Register StoredIn(Window window) { return ShowsRecord(window) ? WindowRegister(window) : 0; }

// The definition of the rows in the window; null if it shows none.
inline const MatrixArea *MatrixOf(Window window) {
  const auto &matrices = WindowDefinition(window).matrices;
  return matrices.empty() || matrices[0].cellsPerRow < 1 || matrices[0].rowSize < 1 ? nullptr : &matrices[0];
}

// True if the user has to finish this window before he does anything else. The menus are disabled while it is current.
inline bool WorksAlone(const WindowDesc &definition) { return definition.placement == 1; }
// A pop-up belongs to the window from which it was opened. It floats above all other windows, and is never the current
// one.
inline bool IsPopup(const WindowDesc &definition) { return definition.placement == 2; }
