#include "definitions/compiler/smalledition.h"

#include <algorithm>

namespace {

constexpr int toolBar = 1, jobList = 9, moduleWindow = 13, aboutWindow = 18;
constexpr std::int16_t openRegister = 10, selectModule = 18; // the commands that icons send

// The small edition shows only five modules. Each of them also gets the registers, reports and other entries of the
// modules in `takesIn`. The numbers are those in lists/modules.txt.
struct Area {
  std::int16_t module, icon;
  std::vector<int> takesIn;
};
const std::vector<Area> &Areas() {
  static const std::vector<Area> areas = {
      {4, 39, {6, 9, 10, 15}}, // module 4, sales, icon 39; includes orders, projects, contracts and activities
      {5, 40, {7, 12}},        // module 5, purchases, icon 40; includes purchase orders and expenses
      {8, 41, {}},             // module 8, stock, icon 41; includes no other module
      {3, 42, {11, 13, 14}},   // module 3, ledger, icon 42; includes payroll, cash register and assets
      {2, 43, {}},             // module 2, system, icon 43; includes no other module
  };
  return areas;
}

// Moves the entries of other modules, such as their reports, to the five modules of the small edition.
template <class Entry, class Key> void Regroup(std::vector<Entry> &entries, Key Entry::*key) {
  std::vector<Entry> regrouped;
  for (const Entry &entry : entries)
    if (entry.module == 0 || std::ranges::count(Areas(), entry.module, &Area::module)) regrouped.push_back(entry);
  for (const Area &area : Areas())
    for (Entry entry : entries) {
      if (!std::ranges::count(area.takesIn, entry.module)) continue;
      entry.module = area.module;
      const auto same = [&](const Entry &other) { return other.module == entry.module && other.*key == entry.*key; };
      if (std::ranges::none_of(regrouped, same)) regrouped.push_back(entry);
    }
  entries = std::move(regrouped);
}

void PutIcons(WindowDesc &window, const Language &language) {
  constexpr int across = 10, stepX = 78, stepY = 58, margin = 12, top = 26, gap = 22, pressed = 50;
  const auto put = [&](int place, int y, std::int16_t icon, std::int16_t command, int argument, std::string caption) {
    window.icons.push_back({icon, std::int16_t(icon + pressed),
                            std::int16_t(margin + stepX / 2 + place % across * stepX),
                            std::int16_t(y + place / across * stepY), command, std::int16_t(argument), 0, caption});
  };

  int most = 0;
  for (int place = 0; const Area &area : Areas()) {
    const auto module = std::ranges::find(language.modules, area.module, &NamedEntry::number);
    put(place++, top, area.icon, selectModule, area.module, module == language.modules.end() ? "" : module->shortName);
    most = std::max<int>(most, std::ranges::count_if(language.registers, [&](const NamedEntry &entry) {
                           return entry.module == 0 || entry.module == area.module;
                         }));
  }

  // The icons that open registers have the same pictures as those in the tool bar. There are more registers than
  // pictures, so the pictures are repeated.
  std::vector<IconItem> pictures = language.windows[toolBar].icons;
  std::erase_if(pictures, [](const IconItem &icon) { return icon.command != openRegister; });
  for (int place = 0; place < most && !pictures.empty(); place++)
    put(place, top + stepY + gap, pictures[place % pictures.size()].icon, openRegister, place + 1, "");

  const int width = 2 * margin + across * stepX, height = top + gap + ((most + across - 1) / across + 1) * stepY - 4;
  Rect frame;
  frame.left = margin / 2, frame.top = top + stepY - 12, frame.right = width - margin / 2, frame.bottom = height - 6;
  window.frames = {{frame}};
  window.listBox = {};
  window.resizable = false;
  window.place.left = window.place.top = 4;
  window.place.right = static_cast<std::int16_t>(window.place.left + width);
  window.place.bottom = static_cast<std::int16_t>(window.place.top + height);
}

} // namespace

Language SmallEdition(Language language) {
  constexpr int widerPicture = 71;
  language.windows[jobList] = {};
  for (auto *jobs :
       {&language.reports, &language.documents, &language.exports, &language.imports, &language.maintenances})
    Regroup(*jobs, &JobEntry::number);
  Regroup(language.registers, &NamedEntry::number);
  Regroup(language.windowList, &WindowEntry::windowClass);
  PutIcons(language.windows[moduleWindow], language);
  language.windows[aboutWindow].place.right += widerPicture;
  return language;
}
