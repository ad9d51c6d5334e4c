/*
 * Answers for windows without a rule of their own: requests for permission get true, events are
 * ignored, computed text is empty and the first focus field is 0. The functions read none of their
 * arguments and share no state, so they can be called in any order and have no effect on a window.
 */
#include "windows/genericrules.h"

bool GenericMayUseControl(Window, FieldRef) { return true; }
bool GenericMayEditRecord(Window) { return true; }
bool GenericMayEditField(Window, FieldRef, bool) { return true; }
bool GenericMayInsertRow(Window, int) { return true; }
bool GenericMayDeleteRow(Window, int) { return true; }
bool GenericMayCloseRow(Window, int) { return true; }
bool GenericBeforeQueueJob(Window) { return true; }
bool GenericBeforeDefaultAction(Window) { return true; }
bool GenericRowEnter(Window, FieldRef) { return true; }
void GenericActivated(Window) {}
void GenericAfterOpen(Window) {}
void GenericFieldFocused(Window, FieldRef) {}
void GenericFieldStored(Window, FieldRef, bool) {}
void GenericRowCleared(Window, int) {}
void GenericRowsChanged(Window, int) {}
void GenericButtonPressed(Window, FieldRef, bool) {}
void GenericMenuItem(Window, int) {}
void GenericRunOrPrint(Window) {}
void GenericPickSelected(Window) {}
void GenericAfterBlockStored(Window) {}
str255 GenericComputedText(Window, FieldRef) { return {}; }
void GenericStoreComputed(Window, FieldRef, std::string_view) {}
int FirstFocusField(int) { return {}; }
