// The menu bar of the frame.
#pragma once

#include "desk/qt/loop.h"

#include <QMenu>
#include <QMenuBar>

#include <map>

namespace desk {

// Keeps each menu under an id and posts a chosen line to the loop as a Command, to be handled
// later.
class QtMenus final : public Menus {
public:
  QtMenus(QtLoop &loop, QMenuBar &bar) : loop_(loop), bar_(bar) {}

  MenuId add(Bytes title, MenuId before) override;
  void remove(MenuId) override;
  void fill(MenuId, const std::vector<MenuLine> &) override;
  void show(MenuId, bool inBar) override;
  void enable(MenuId, bool) override;
  void enableCommand(MenuId, int command, bool) override;
  void checkCommand(MenuId, int command, bool) override;
  void popUp(MenuId) override;

private:
  QMenu *find(MenuId);
  // Skips separators, whose missing data would read as command 0.
  QAction *find(MenuId, int command);

  QtLoop &loop_;
  QMenuBar &bar_;
  // The bar is the menus' Qt parent; remove() deletes menu and entry together.
  std::map<MenuId, QMenu *> menus_;
  // Raised before use: the first id is 1, and removal frees none.
  MenuId last_ = 0;
};

} // namespace desk
