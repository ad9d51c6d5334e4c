#include "desk/qt/controls.h"

#include "desk/qt/keys.h"
#include "desk/qt/theme.h"

#include <QFontMetrics>
#include <QMouseEvent>

#include <algorithm>

namespace desk {

constexpr int longestText = 255;

// ---- editor -------------------------------------------------------------------------------------------------------

Editor::Editor(QWidget *parent, const Font &font, bool masked) : QLineEdit(parent) {
  setFrame(false);
  setFont(FontOf(font, Medium::screen));
  setMaxLength(longestText);
  setDragEnabled(false);
  setAcceptDrops(false);
  setContextMenuPolicy(Qt::NoContextMenu);
  setFocusPolicy(Qt::ClickFocus);
  if (masked) setEchoMode(QLineEdit::Password);
  // These margins move the text to where Surface::text() draws it. Without them, Qt would draw it at (2, 1).
  setAlignment(Qt::AlignLeft | Qt::AlignTop);
  setTextMargins(-1, roomAbove + baseline(font.height) - fontMetrics().ascent() - 1, 0, 0);
}

// The text has to end one pixel from the right edge of the box, as in a field that is not being edited. Without these
// margins, Qt would end it four pixels from there.
void Editor::alignRight() {
  setAlignment(Qt::AlignRight | Qt::AlignTop);
  setTextMargins(0, textMargins().top(), -3, 0);
}

void Editor::key(const KeyDown &key, const Typed *character) {
  if (character && character->character >= ' ') {
    const char byte = static_cast<char>(character->character);
    insert(TextOf(Bytes(&byte, 1)));
  } else if (character && character->character == '\b') {
    backspace();
  } else if (QKeyEvent event = MoveOf(key); event.key()) {
    keyPressEvent(&event);
  }
}

// Keeps the text selected while another window has the focus.
void Editor::focusOutEvent(QFocusEvent *) {
  QFocusEvent left(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
  QLineEdit::focusOutEvent(&left);
}

void Editor::mousePressEvent(QMouseEvent *event) {
  if (event->button() == Qt::LeftButton) QLineEdit::mousePressEvent(event);
}

void Editor::mouseReleaseEvent(QMouseEvent *event) {
  if (event->button() == Qt::LeftButton) QLineEdit::mouseReleaseEvent(event);
}

// A double-click selects a whole amount or date. Qt would select only a part, such as the decimals.
void Editor::mouseDoubleClickEvent(QMouseEvent *event) {
  if (event->button() != Qt::LeftButton) return;
  if (std::ranges::any_of(text(), [](QChar c) { return c.isLetter(); }))
    QLineEdit::mouseDoubleClickEvent(event);
  else
    selectAll();
}

// ---- list ---------------------------------------------------------------------------------------------------------

List::List(QWidget *parent, const Font &font) : QListView(parent) {
  setModel(&lines);
  setFont(FontOf(font, Medium::screen));
  setEditTriggers(NoEditTriggers);
  setUniformItemSizes(true);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
  setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  setTextElideMode(Qt::ElideRight);
  setFocusPolicy(Qt::ClickFocus);
}

void List::key(const KeyDown &key) {
  if (QKeyEvent event = MoveOf(key); event.key()) keyPressEvent(&event);
}

// ---- scroll bar ---------------------------------------------------------------------------------------------------

ScrollBar::ScrollBar(QtLoop &loop, WindowId window, QWidget *parent)
    : QScrollBar(Qt::Vertical, parent), loop_(loop), window_(window) {
  setTracking(false); // the program scrolls when the user lets go
  setRange(1, 1);
  setFocusPolicy(Qt::NoFocus);
  connect(this, &QScrollBar::actionTriggered, this, &ScrollBar::acted);
}

void ScrollBar::set(int largest, int position) {
  if (largest >= 0) setRange(1, std::max(largest, 1));
  if (position >= 0) setValue(position);
  before_ = -1;
}

void ScrollBar::step(ScrollStep step) { loop_.post(Scrolled{window_, id, step, sliderPosition()}); }

void ScrollBar::settle() {
  if (before_ >= 0) setValue(before_);
  before_ = -1;
}

// Tells the program how the user has moved the scroll bar, and undoes the move: the program decides on the position.
void ScrollBar::acted(int action) {
  const int before = value();
  switch (action) {
  case SliderSingleStepAdd: step(ScrollStep::lineDown); break;
  case SliderSingleStepSub: step(ScrollStep::lineUp); break;
  case SliderPageStepAdd: step(ScrollStep::pageDown); break;
  case SliderPageStepSub: step(ScrollStep::pageUp); break;
  case SliderToMinimum: step(ScrollStep::top); break;
  case SliderToMaximum: step(ScrollStep::bottom); break;
  case SliderMove:
    if (isSliderDown()) return;
    // Leaves the bar where the user has let it go, so that it does not jump back before the program has scrolled.
    before_ = before;
    step(ScrollStep::thumb);
    return;
  default: return;
  }
  setSliderPosition(before);
}

// ---- button -------------------------------------------------------------------------------------------------------

Button::Button(QWidget *parent, const QString &label) : QPushButton(label, parent) {
  setFocusPolicy(Qt::NoFocus); // if the button got the focus, the open field would be stored
  setAutoDefault(false);
}

} // namespace desk
