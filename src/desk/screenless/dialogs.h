// Menus, dialogs and printing without a screen. They record what was shown, asked and printed, so that tests can read
// it.
#pragma once

#include "desk/screenless/surface.h"

#include <deque>
#include <set>

namespace desk {

struct ScreenlessMenu {
  MenuId id;
  std::string title;
  std::vector<MenuLine> lines;
  bool inBar = true, enabled = true;
  std::set<int> disabled = {}, checked = {}; // command numbers of disabled and of ticked menu lines
};

class ScreenlessMenus : public Menus {
public:
  std::vector<ScreenlessMenu> all; // in the order in which the menu bar shows them
  std::vector<MenuId> poppedUp;

  ScreenlessMenu *titled(Bytes title); // null when no menu has this title
  // Returns the command of the menu line with this label (without "&"), or 0 if no enabled line has it.
  int commandOf(Bytes label);

  MenuId add(Bytes title, MenuId before) override;
  void remove(MenuId) override;
  void fill(MenuId, const std::vector<MenuLine> &) override;
  void show(MenuId id, bool inBar) override { at(id).inBar = inBar; }
  void enable(MenuId id, bool on) override { at(id).enabled = on; }
  void enableCommand(MenuId, int command, bool) override;
  void checkCommand(MenuId, int command, bool) override;
  void popUp(MenuId id) override { poppedUp.push_back(id); }

private:
  std::vector<ScreenlessMenu>::iterator find(MenuId);
  ScreenlessMenu &at(MenuId);

  ScreenlessMenu nowhere_ = {};
  MenuId last_ = 0;
};

// Tests set the answers in advance. A question without an answer throws UnexpectedInTest.
class SimulatedDialogs : public Dialogs {
public:
  std::deque<Answer> answers;
  std::deque<std::optional<std::string>> files;  // what file dialogs return; nothing: cancelled
  std::deque<std::optional<std::string>> setups; // what page setup dialogs return; nothing: cancelled
  std::vector<std::string> errors, questions;    // what was shown and asked
  Answer proposedAnswer = Answer::yes;           // the answer that the last question proposed
  std::vector<int> helpTopics;
  std::string clip;
  std::vector<std::string> fontNames = {"Mono", "Sans", "Serif"};

  bool escapesErrors = false; // whether the simulated user closes error messages with Esc
  // What the program passed to the last file dialog.
  std::vector<FileFilter> filters;
  int chosenFilter = 0;
  std::string proposed; // name or extension that the file dialog proposed

  std::string lastError() const { return errors.empty() ? std::string() : errors.back(); }

  bool error(Bytes text) override {
    errors.emplace_back(text);
    return !escapesErrors;
  }
  Answer ask(Bytes, Answer proposed) override;
  std::optional<std::string> openFile(const std::vector<FileFilter> &, int chosen, Bytes extension) override;
  std::optional<std::string> saveFile(const std::vector<FileFilter> &, int chosen, Bytes name) override;
  bool pageSetup(PageSetup &) override;
  void help(int topic) override { helpTopics.push_back(topic); }
  std::string clipboard() override { return clip; }
  void setClipboard(Bytes text) override { clip = text; }
  std::vector<std::string> fonts() override { return fontNames; }
};

struct ScreenlessPrint {
  std::string title;
  PageSetup setup;
  bool asked = false; // the user was asked for the printer
  bool ended = false, cancelled = false;
  std::vector<std::unique_ptr<ScreenlessSurface>> pages;
};

// A4 at 72 dots an inch, so that a dot is a point.
class ScreenlessPrinters : public Printers {
public:
  int dotsPerInchX = 72, dotsPerInchY = 72;
  Point printable = {595, 842};
  bool cancel = false; // the user closes the dialog, or there is no printer
  bool full = false;   // simulates a full disk: jobs fail
  bool toFile = false; // jobs are written to a file, not to paper
  std::vector<std::shared_ptr<ScreenlessPrint>> jobs;

  std::unique_ptr<PrintJob> start(Bytes title, const PageSetup &, bool ask, Margins) override;
};

} // namespace desk
