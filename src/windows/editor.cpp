/*
 * Answers for every window that it has no editor: HasEditor is false, the text empty and the
 * selection 0 to 0.
 */
#include "windows/editor.h"

void OpenFieldEditorControl(Window, const InputPlace &, bool) {}
void OpenTextEditor(Window, const InputPlace &, bool, std::string_view) {}
str255 EditorText(Window) { return {}; }
void CloseEditor(Window) {}
bool HasEditor(Window) { return {}; }
std::pair<int, int> EditorSelection(Window) { return {}; }
void SetEditSelection(Window, int, int) {}
void EditorReplaceSelection(Window, std::string_view) {}
