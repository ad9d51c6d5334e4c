// The text editor over the field or cell that the user edits. fields.h decides where and when it opens.
#pragma once

#include "windows/window/windowrecord.h"

// Open the editor with the whole text selected. The first one shows the value of the field, the second one `text`.
void OpenFieldEditorControl(Window window, const InputPlace &place, bool readOnly);
void OpenTextEditor(Window window, const InputPlace &place, bool readOnly, std::string_view text);
str255 EditorText(Window window);
void CloseEditor(Window window); // discards the typed text; the window takes the input

// The first click in a field selects its whole text, even if the editor was open before: after a store the user does
// not look where the editor is. The second click puts the caret where he clicked.
void EditorClicked(Window window);

void DrawEditorFrame(Window window); // a coloured frame, so that the user finds the editor

bool HasEditor(Window window);
// Start and end of the selection. Both are the place of the caret if nothing is selected.
std::pair<int, int> EditorSelection(Window window);
void SetEditSelection(Window window, int from, int to); // to -1: up to the end
void EditorReplaceSelection(Window window, std::string_view text);
