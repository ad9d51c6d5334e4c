// The editor that lies over the place being edited; fields.h decides where and when.
#pragma once

#include "windows/window/windowrecord.h"

// With the whole text selected: the value as the place shows it, or another text.
void OpenFieldEditorControl(Window window, const InputPlace &place, bool readOnly);
void OpenTextEditor(Window window, const InputPlace &place, bool readOnly, std::string_view text);
str255 EditorText(Window window);
void CloseEditor(Window window); // and gives the window the input; what was typed is lost

// The first click selects the text, whether the editor was there already or not: after a store nobody looks where it is.
// The next one puts the caret where it hits.
void EditorClicked(Window window);

void DrawEditorFrame(Window window); // by which the user finds it

bool HasEditor(Window window);
// Both are the caret when nothing is selected.
std::pair<int, int> EditorSelection(Window window);
void SetEditSelection(Window window, int from, int to); // to -1: up to the end
void EditorReplaceSelection(Window window, std::string_view text);
