#include "desk/qt/menus.h"

#include "desk/qt/theme.h"

#include <QCursor>

namespace desk {

QMenu *QtMenus::find(MenuId id) {
  const auto found = menus_.find(id);
  return found == menus_.end() ? nullptr : found->second;
}

QAction *QtMenus::find(MenuId id, int command) {
  if (QMenu *menu = find(id))
    for (QAction *action : menu->actions())
      if (!action->isSeparator() && action->data().toInt() == command) return action;
  return nullptr;
}

MenuId QtMenus::add(Bytes title, MenuId before) {
  auto *menu = new QMenu(TextOf(title), &bar_);
  menu->setObjectName(menu->title());
  QMenu *next = find(before);
  bar_.insertMenu(next ? next->menuAction() : nullptr, menu);
  menus_[++last_] = menu;
  return last_;
}

void QtMenus::remove(MenuId id) {
  delete find(id);
  menus_.erase(id);
}

void QtMenus::fill(MenuId id, const std::vector<MenuLine> &lines) {
  QMenu *menu = find(id);
  if (!menu) return;
  menu->clear();
  for (const MenuLine &line : lines) {
    if (line.command == 0) {
      menu->addSeparator();
      continue;
    }
    // Qt shows the text behind a TAB as the shortcut, but does not react to the key: the program does that.
    const QString shortcut = line.shortcut.empty() ? QString() : QStringLiteral("\t") + TextOf(line.shortcut);
    QAction *action = menu->addAction(TextOf(line.label) + shortcut);
    action->setData(line.command);
    QObject::connect(action, &QAction::triggered, menu, [this, number = line.command] { loop_.post(Command{number}); });
  }
}

// Qt opens a menu when the user presses Alt and the underlined letter of its title. A hidden menu has no title, so that
// its letter can open a visible menu.
void QtMenus::show(MenuId id, bool inBar) {
  QMenu *menu = find(id);
  if (!menu) return;
  menu->setTitle(inBar ? menu->objectName() : QString());
  menu->menuAction()->setVisible(inBar);
}

void QtMenus::enable(MenuId id, bool on) {
  if (QMenu *menu = find(id)) menu->menuAction()->setEnabled(on);
}

void QtMenus::enableCommand(MenuId id, int command, bool on) {
  if (QAction *action = find(id, command)) action->setEnabled(on);
}

void QtMenus::checkCommand(MenuId id, int command, bool on) {
  QAction *action = find(id, command);
  if (!action) return;
  action->setCheckable(on);
  action->setChecked(on);
}

void QtMenus::popUp(MenuId id) {
  QMenu *menu = find(id);
  if (menu) menu->popup(QCursor::pos() - QPoint(menu->sizeHint().width() / 2, 0));
}

} // namespace desk
