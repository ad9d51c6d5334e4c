// A form is drawn in the designer with the mouse and the keys, and stored.
#include "classes/documents.h"
#include "database/records/records.h"
#include "documents/forms/drawing.h"
#include "registers/DocVc.h"
#include "support/journey.h"
#include "windows/frame/commands.h"
#include "windows/frame/shell.h"
#include "windows/records/fields.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Designer : public Journey {
protected:
  static constexpr int head = 32; // height of the window's part above the form

  Designer() { makeCompany(); }

  desk::WindowId shown() const { return WindowAt(window).shown; }
  void newForm() {
    window = OpenWindowOfClass(FormClass);
    screen.type("n", true);
    screen.type("MINE");
  }
  // Drags with the mouse, between two points of the form.
  void drag(desk::Point from, desk::Point to) {
    using desk::Mouse;
    for (const auto &[kind, at] : {std::pair(Mouse::press, from), {Mouse::move, to}, {Mouse::release, to}})
      screen.loop.post(Mouse{shown(), kind, {at.x, at.y + head}});
    screen.click(0, {});
  }
  void click(desk::Point at, bool shift = false) { screen.click(shown(), {at.x, at.y + head}, shift); }
  void draw(std::string_view tool, desk::Point from, desk::Point to, std::string_view typed = {}) {
    screen.clickText(shown(), tool);
    drag(from, to);
    screen.type(typed);
    ok();
  }
  void ok() { screen.press(desk::Key::enter, true); }

  // Returns the kind, the corners and the text of each element.
  static std::vector<std::string> described(const DocVc &form) {
    std::vector<std::string> all;
    for (const DocVc::Row &element : RowsOf(form)) {
      const auto [left, top, right, bottom] = BoxOf(element).pixels();
      all.push_back((std::stringstream() << element.Kind << ": " << left << ',' << top << ' ' << right << ',' << bottom
                                         << ' ' << element.Text.view())
                        .str());
    }
    return all;
  }
  std::vector<std::string> elements() const { return described(Shown<DocVc>(window)); }

  Window window = 0;
};
IN_BOTH_WAYS(Designer);

TEST_P(Designer, DrawsMovesResizesAndStoresAForm) {
  work({[&] {
    newForm();
    draw("Text", {50, 50}, {50, 50}, "Hello");
    draw("Line", {250, 103}, {200, 100}); // from right to left, and not quite level
    draw("Frame", {400, 300}, {300, 200});
    EXPECT_THAT(elements(), ElementsAre("3: 300,200 400,300 ", "2: 200,100 250,100 ", "1: 50,50 60,60 Hello"));
    EXPECT_TRUE(screen.windows.surface(shown()).shows("Hello"));

    drag({400, 300}, {280, 320}); // moves a corner past the opposite side
    drag({290, 250}, {291, 251}); // too short to move anything
    drag({290, 250}, {300, 240});
    drag({40, 40}, {260, 110}); // a frame that selects the other two
    screen.press(desk::Key::right);
    screen.press(desk::Key::up);
    EXPECT_THAT(elements(), ElementsAre("3: 290,190 310,310 ", "2: 201,99 251,99 ", "1: 51,49 61,59 Hello"));

    click({300, 250});
    screen.choose("Send to back");
    click({210, 99});
    screen.backspace();
    screen.choose("Copies...");
    screen.type("Original");
    ok();
    ok();
    EXPECT_EQ(top(), "Form MINE: View");
  }});
  EXPECT_THAT(screen.dialogs.errors, IsEmpty());
  const auto form = Find<DocVc>(Str<20>("MINE"));
  EXPECT_THAT(described(*form), ElementsAre("1: 51,49 61,59 Hello", "3: 290,190 310,310 "));
  EXPECT_EQ(form->CopyText1, "Original");
}

TEST_P(Designer, ChangesOnlyTheElementWhosePropertiesAreOpen) {
  work({[&] {
    newForm();
    draw("Text", {50, 50}, {150, 70}, "One");
    draw("Text", {50, 100}, {150, 120}, "Two");
    ok();

    screen.doubleClick(shown(), {70, 60 + head});
    ok();
    EXPECT_EQ(top(), "Form MINE: View") << "nothing was changed";

    screen.doubleClick(shown(), {70, 60 + head});
    const Window properties = shell.current;
    screen.type("First");
    const auto comesForward = [&](const std::function<void()> &attempt) {
      BringWindowForward(window);
      attempt();
      EXPECT_EQ(shell.current, properties) << "it lies hidden behind the form";
    };
    comesForward([&] { click({70, 110}); });
    comesForward([&] { screen.backspace(); });
    ok();
    EXPECT_THAT(elements(), ElementsAre("1: 50,100 150,120 Two", "1: 50,50 150,70 First"));
    ok();
  }});
}

} // namespace
