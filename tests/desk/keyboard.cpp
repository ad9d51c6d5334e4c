// The events that the keys of different keyboards cause.
#include "desk/charset.h"
#include "desk/screen.h"

namespace desk {
namespace {

using KeyboardTest = Screened;
using Told = std::vector<std::string>;

TEST_F(KeyboardTest, KeyIsPreviewedFirstAsKeyThenAsCharacter) {
  const WindowId window = openWindow();
  const struct {
    int key;
    Qt::KeyboardModifiers held;
    const char *text;
    Told expected;
  } cases[] = {
      {Qt::Key_A, Qt::NoModifier, "a", {"KeyDown character A", "Typed 97"}},
      {Qt::Key_5, Qt::ControlModifier, "5", {"KeyDown none 5 ctrl"}},
      {Qt::Key_N, Qt::ControlModifier, "\x0e", {"KeyDown character N ctrl", "Typed 14 ctrl"}},
      {Qt::Key_Return, Qt::NoModifier, "\r", {"KeyDown enter", "Typed 13"}},
      {Qt::Key_Enter, Qt::ControlModifier, "\r", {"KeyDown enter ctrl", "Typed 10 ctrl"}},
      {Qt::Key_Tab, Qt::NoModifier, "\t", {"KeyDown tab", "Typed 9"}},
      {Qt::Key_Backtab, Qt::ShiftModifier, "", {"KeyDown tab shift", "Typed 9 shift"}},
      {Qt::Key_Tab, Qt::ControlModifier, "\t", {"KeyDown tab ctrl"}}, // handled in order, after keys typed before it
      {Qt::Key_F4, Qt::ControlModifier, "", {"KeyDown character W ctrl", "Typed 23 ctrl"}},
      {Qt::Key_Delete, Qt::NoModifier, "\x7f", {"KeyDown del"}},
      {Qt::Key_PageDown, Qt::NoModifier, "", {"KeyDown pageDown"}},
      {Qt::Key_Backspace, Qt::NoModifier, "\b", {"KeyDown character", "Typed 8"}},
      {Qt::Key_Insert,
       Qt::ShiftModifier,
       "",
       {"KeyDown character V ctrl", "Typed 22 ctrl"}}, // an older shortcut for pasting
      {Qt::Key_Adiaeresis, Qt::NoModifier, "\xC3\xA4", {"KeyDown character", "Typed 228"}},
      {Qt::Key_unknown, Qt::NoModifier, "\xD0\x96", {}}, // the character set has no such letter
  };
  for (const auto &c : cases) {
    previewed.clear();
    QKeyEvent press(QEvent::KeyPress, c.key, c.held, QString::fromUtf8(c.text));
    QApplication::sendEvent(&area(window), &press);
    happen();
    EXPECT_EQ(previewed, c.expected) << "key " << c.key;
  }
}

TEST_F(KeyboardTest, EditorGetsWhatTheProgramLetsPass) {
  const WindowId window = openWindow();
  const ControlId editor = windows.addEditor(window, {10, 10, 110, 26}, Font{}, false);
  windows.setText(editor, "1001");
  windows.select(editor, 0, -1);
  windows.focus(editor);
  onPreview = [](const Event &event) {
    const auto *typed = std::get_if<Typed>(&event);
    return typed && typed->character == 'x';
  };
  QTest::keyClicks(&control<Editor>(window), "2x3");
  QTest::keyClick(&control<Editor>(window), Qt::Key_Left);
  QTest::keyClick(&control<Editor>(window), Qt::Key_V, Qt::ControlModifier); // the program handles pasting by itself
  QTest::keyClicks(&control<Editor>(window), "7");
  EXPECT_EQ(windows.text(editor), "1001"); // the editor waits until the program has seen the keys
  happen();
  EXPECT_EQ(windows.text(editor), "273");
  EXPECT_EQ(windows.selection(editor), std::pair(2, 2));
}

// Keys that are typed before the next field is open must not be lost.
TEST_F(KeyboardTest, WhatIsTypedAheadGoesToTheFieldThatIsOpenedMeanwhile) {
  const WindowId window = openWindow();
  const ControlId first = windows.addEditor(window, {10, 10, 110, 26}, Font{}, false);
  windows.focus(first);
  ControlId second = 0;
  onPreview = [&](const Event &event) {
    const auto *typed = std::get_if<Typed>(&event);
    if (!typed || typed->character != 13) return false;
    EXPECT_EQ(windows.text(first), "ab");
    windows.remove(first);
    second = windows.addEditor(window, {10, 40, 110, 56}, Font{}, false);
    windows.focus(second);
    return true;
  };
  QWidget &typing = control<Editor>(window);
  QTest::keyClicks(&typing, "ab");
  QTest::keyClick(&typing, Qt::Key_Return);
  QTest::keyClicks(&typing, "cd");
  happen();
  EXPECT_EQ(windows.text(second), "cd");
}

TEST_F(KeyboardTest, MenuLetterAndShortcutShownAreNotTheSame) {
  const MenuId menu = desktop.menus.add("&File");
  desktop.menus.fill(menu, {{101, "&Open...", "Ctrl+O"}, {0, "", ""}, {112, "E&xit", ""}});
  desktop.menus.enableCommand(menu, 112, false);
  const WindowId window = openWindow();
  QTest::keyClick(&area(window), Qt::Key_O, Qt::ControlModifier);
  happen();
  EXPECT_EQ(count<Command>(), 0);
  QTest::keyClick(area(window).window(), Qt::Key_F, Qt::AltModifier);
  QWidget *open = QApplication::activePopupWidget();
  ASSERT_TRUE(open);
  QTest::keyClick(open, Qt::Key_X); // this item is disabled
  QTest::keyClick(open, Qt::Key_O);
  happen();
  EXPECT_EQ(told.back(), "Command 101");
  EXPECT_EQ(count<Command>(), 1);
  desktop.menus.remove(menu);
}

} // namespace
} // namespace desk
