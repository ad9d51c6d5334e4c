// Tests the Qt desktop on a screen in memory. The test is the program that receives the events, and acts as the user.
#pragma once

#include "desk/qt/qtdesktop.h"
#include "desk/qt/windows.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QClipboard>
#include <QImage>
#include <QMainWindow>
#include <QTest>

#include <functional>
#include <string>
#include <vector>

namespace desk {

std::string Describe(const Event &); // "KeyDown down", "Typed 13 shift"

class Screened : public testing::Test, public Program {
protected:
  Screened();
  ~Screened() override;

  // How the program reacts to events. By default it handles no keys and does nothing.
  std::function<bool(const Event &)> onPreview;
  std::function<void(const Event &)> onEvent;
  std::vector<std::string> previewed, told;
  int settledCount = 0;

  bool preview(const Event &event) override;
  void handle(const Event &event) override;
  void settled() override { settledCount++; }
  bool mayEndSession() override { return true; }

  void happen(); // the main loop runs until nothing is left to do
  template <class Kind> int count() const {
    int n = 0;
    for (const Event &event : events) n += std::holds_alternative<Kind>(event);
    return n;
  }
  std::vector<Event> events;

  WindowId openWindow(int width = 200, int height = 100);
  Canvas &area(WindowId); // the part that the program draws on
  template <class Control> Control &control(WindowId window) { return *area(window).findChild<Control *>(); }
  QImage shown(WindowId); // a picture of the window with title and border

  Desktop &desktop;
  Windows &windows;
  Loop &loop;

private:
  bool roundOver_ = false;
};

} // namespace desk
