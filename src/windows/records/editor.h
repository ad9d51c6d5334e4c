// The text editor that covers a field or cell while the user types in it. FocusField (fields.h) opens it.
#pragma once

#include "windows/window/windowrecord.h"

// Open the editor with the value of the field, or with `text`. The whole text is selected.
void OpenFieldEditorControl(Window window, const InputPlace &place, bool readOnly);
void OpenTextEditor(Window window, const InputPlace &place, bool readOnly, std::string_view text);
str255 EditorText(Window window);
void CloseEditor(Window window); // discards the typed text; to store it, call CommitFieldEdit (fields.h)

// The first click in a field selects its whole text, so that the next key replaces it. The second click puts the caret
// where the user has clicked.
void EditorClicked(Window window);

void DrawEditorFrame(Window window); // marks the field in which the user types

bool HasEditor(Window window);
// Start and end of the selected text. If nothing is selected, both are the position of the caret.
std::pair<int, int> EditorSelection(Window window);
void SetEditSelection(Window window, int from, int to); // `to` -1: selects up to the end of the text
void EditorReplaceSelection(Window window, std::string_view text);
