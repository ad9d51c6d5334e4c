#include "windows/menus.h"

#include "output/needs.h"

void BuildFrameMenus() {}
void BuildRegisterMenu() {}
void BuildModuleMenu() {}
void CheckCurrentModule(int) {}
void MakeClassMenu(int) {}
void ForgetClassMenu(int) {}
void InsertClassMenu(Window) {}
void RemoveClassMenu(Window) {}
void EnableBarMenu(int, bool) {}
void EnableFrameMenus(bool) {}
void RestMenus(bool rest) { EnableFrameMenus(!rest); }
void EnableMenuItem(int, int, bool) {}
void EnableWindowMenuItem(Window, int, bool) {}
void RefreshMenus(Window) {}
void FrameCommand(int) {}
void FileCommand(Window, int) {}
void EditCommand(Window, int) {}
void RecordCommand(Window, int) {}
void PopUpModuleMenu() {}
void ShowHelp(int) {}
