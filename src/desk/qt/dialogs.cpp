#include "desk/qt/dialogs.h"

#include "desk/charset.h"
#include "desk/paths.h"
#include "desk/qt/icons.h"
#include "desk/qt/printers.h"

#include <QApplication>
#include <QClipboard>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QFontDatabase>
#include <QKeyEvent>
#include <QMessageBox>
#include <QSortFilterProxyModel>
#include <QTextBrowser>
#include <QUrl>
#include <QVBoxLayout>

namespace desk {

int Conversation::hold(QDialog &dialog) {
  const bool busy = QGuiApplication::overrideCursor();
  if (busy) QGuiApplication::setOverrideCursor(Qt::ArrowCursor); // an hourglass would tell the user to wait
  const bool wasActive = owner()->isActiveWindow();
  dialog.setWindowModality(Qt::ApplicationModal);
  dialog.show();
  dialog.activateWindow();
  loop_.converse([&] { return !dialog.isVisible(); });
  dialog.hide();
  if (wasActive) owner()->activateWindow();
  if (busy) QGuiApplication::restoreOverrideCursor();
  return dialog.result();
}

constexpr int questionIcon = 901, errorIcon = 902, doneIcon = 903;

// ---- messages -----------------------------------------------------------------------------------------------------

namespace {

// Esc and the OK button both close the box. `escaped` shows that it was Esc.
class ErrorBox : public QMessageBox {
public:
  using QMessageBox::QMessageBox;
  bool escaped = false;

protected:
  void keyPressEvent(QKeyEvent *event) override {
    escaped = event->key() == Qt::Key_Escape;
    QMessageBox::keyPressEvent(event);
  }
};

} // namespace

bool QtDialogs::error(Bytes text) {
  ErrorBox box(QMessageBox::Warning, QString(), TextOf(text), QMessageBox::Ok, conversation_.owner());
  box.setTextFormat(Qt::PlainText);
  box.setIconPixmap(IconOf(errorIcon).pixmap(32));
  conversation_.hold(box);
  return !box.escaped;
}

void QtDialogs::tell(Bytes text) {
  QMessageBox box(QMessageBox::Information, QString(), TextOf(text), QMessageBox::Ok, conversation_.owner());
  box.setTextFormat(Qt::PlainText);
  box.setIconPixmap(IconOf(doneIcon).pixmap(32));
  conversation_.hold(box);
}

Answer QtDialogs::ask(Bytes text, Answer proposed) {
  QMessageBox box(QMessageBox::Question, QString(), TextOf(text),
                  QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel, conversation_.owner());
  box.setTextFormat(Qt::PlainText);
  box.setIconPixmap(IconOf(questionIcon).pixmap(32));
  box.setDefaultButton(proposed == Answer::yes  ? QMessageBox::Yes
                       : proposed == Answer::no ? QMessageBox::No
                                                : QMessageBox::Cancel);
  box.setEscapeButton(QMessageBox::Cancel);
  conversation_.hold(box);
  switch (box.clickedButton() ? box.standardButton(box.clickedButton()) : QMessageBox::Cancel) {
  case QMessageBox::Yes: return Answer::yes;
  case QMessageBox::No: return Answer::no;
  default: return Answer::cancel;
  }
}

// ---- files --------------------------------------------------------------------------------------------------------

namespace {

// Shows folders, and the files that match one of the patterns of the chosen filter. Case does not matter. The pattern
// "*." means files without an extension; Qt's own filters do not support it.
class MatchingFiles final : public QSortFilterProxyModel {
public:
  void choose(const std::string &patterns) {
    patterns_ = TextOf(patterns).split(QLatin1Char(';'), Qt::SkipEmptyParts);
    invalidateFilter();
  }

protected:
  bool filterAcceptsRow(int row, const QModelIndex &parent) const override {
    const auto *files = static_cast<QFileSystemModel *>(sourceModel());
    const QModelIndex index = files->index(row, 0, parent);
    if (files->isDir(index) || patterns_.isEmpty()) return true;
    const QString name = files->fileName(index);
    for (const QString &pattern : patterns_) {
      const bool matches = pattern == QLatin1String("*.*") ||
                           (pattern == QLatin1String("*.") && !name.contains(QLatin1Char('.'))) ||
                           (pattern.startsWith(QLatin1Char('*')) && pattern.size() > 2 &&
                            name.endsWith(QStringView(pattern).mid(1), Qt::CaseInsensitive));
      if (matches) return true;
    }
    return false;
  }

  bool lessThan(const QModelIndex &a, const QModelIndex &b) const override {
    const auto *files = static_cast<QFileSystemModel *>(sourceModel());
    if (files->isDir(a) != files->isDir(b))
      return files->isDir(a) == (sortOrder() == Qt::AscendingOrder); // folders first
    return QSortFilterProxyModel::lessThan(a, b);
  }

private:
  QStringList patterns_;
};

} // namespace

std::optional<std::string> QtDialogs::chooseFile(QFileDialog &dialog, const std::vector<FileFilter> &filters,
                                                 int chosen) {
  MatchingFiles matching;
  QStringList labels;
  // Qt would filter the files by the pattern in the label. The pattern "(*)" matches all files, so only MatchingFiles
  // filters them.
  for (const FileFilter &filter : filters) labels << TextOf(filter.label) + QStringLiteral(" (*)");
  if (folder_.isEmpty()) folder_ = QString::fromStdString(ProgramFolder().string());
  dialog.setDirectory(folder_);
  dialog.resize(760, 480);
  dialog.setOption(QFileDialog::DontUseNativeDialog);
  dialog.setOption(QFileDialog::HideNameFilterDetails);
  dialog.setProxyModel(&matching);
  dialog.setNameFilters(labels);
  const auto choose = [&](const QString &label) {
    const auto at = labels.indexOf(label);
    if (at >= 0) matching.choose(filters[static_cast<std::size_t>(at)].pattern);
  };
  QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, choose);
  if (chosen >= 0 && chosen < labels.size()) {
    dialog.selectNameFilter(labels[chosen]);
    choose(labels[chosen]);
  }
  const bool accepted = conversation_.hold(dialog) == QDialog::Accepted && !dialog.selectedFiles().isEmpty();
  const std::string path = accepted ? dialog.selectedFiles().first().toStdString() : std::string();
  if (accepted) folder_ = dialog.directory().path();
  dialog.setProxyModel(nullptr);
  if (!accepted) return {};
  return NameOfPath(path);
}

std::optional<std::string> QtDialogs::openFile(const std::vector<FileFilter> &filters, int chosen, Bytes extension) {
  QFileDialog dialog(conversation_.owner());
  // Adds the extension only to new files. Qt would also add it to the name of an existing file without extension.
  std::optional<std::string> name = chooseFile(dialog, filters, chosen);
  if (name && !FileExists(LocalPath(*name)) && LocalPath(*name).extension().empty())
    name->append(".").append(extension);
  return name;
}

std::optional<std::string> QtDialogs::saveFile(const std::vector<FileFilter> &filters, int chosen, Bytes name) {
  QFileDialog dialog(conversation_.owner());
  dialog.setAcceptMode(QFileDialog::AcceptSave); // asks before it overwrites
  dialog.selectFile(TextOf(name));
  return chooseFile(dialog, filters, chosen);
}

// ---- the rest -----------------------------------------------------------------------------------------------------

bool QtDialogs::pageSetup(PageSetup &setup) { return ChoosePrinter(conversation_, setup); }

// The help window stays open while the user works, until he closes it with Esc. The program shows the help itself, as
// not every machine has a browser.
static QTextBrowser *OpenHelpWindow(QWidget *owner) {
  auto *window = new QDialog(owner);
  auto *pages = new QTextBrowser;
  pages->setFrameShape(QFrame::NoFrame);
  pages->document()->setDocumentMargin(20);
  auto *fill = new QVBoxLayout(window);
  fill->setContentsMargins(0, 0, 0, 0);
  fill->addWidget(pages);
  window->resize(720, std::min(owner->height() - 80, 900));
  return pages;
}

void QtDialogs::help(int topic) {
  const std::filesystem::path folder = ProgramFolder() / "help";
  std::filesystem::path page = folder / (std::to_string(topic) + ".html");
  if (topic == 0 || !FileExists(page)) page = folder / "index.html";
  if (!FileExists(page)) return;
  if (!help_) help_ = OpenHelpWindow(conversation_.owner());
  // If the page is already open, the user continues where he was reading.
  if (std::exchange(helpPage_, page) != page)
    help_->setSource(QUrl::fromLocalFile(QString::fromStdString(page.string())));
  QWidget *window = help_->window();
  window->setWindowTitle(help_->documentTitle());
  window->show();
  window->raise();
  window->activateWindow();
}

// Spreadsheets write special blanks and minus signs. Replaces them by those that a user types.
static QChar AsTyped(QChar letter) {
  switch (letter.unicode()) {
  case 0x00A0:
  case 0x2007:
  case 0x2009:
  case 0x202F: return QLatin1Char(' ');
  case 0x2010:
  case 0x2011:
  case 0x2012:
  case 0x2212: return QLatin1Char('-');
  default: return FromUnicode(letter.unicode()) ? letter : QLatin1Char(lackingLetter);
  }
}

std::string QtDialogs::clipboard() {
  QString text = QGuiApplication::clipboard()->text();
  std::ranges::transform(text, text.begin(), AsTyped);
  text.replace(QLatin1String("\r\n"), QLatin1String("\r")).replace(QLatin1Char('\n'), QLatin1Char('\r'));
  return BytesOf(text);
}

void QtDialogs::setClipboard(Bytes text) {
  QGuiApplication::clipboard()->setText(TextOf(text).replace(QLatin1Char('\r'), QLatin1Char('\n')));
}

std::vector<std::string> QtDialogs::fonts() {
  std::vector<std::string> names;
  for (const QString &family : QFontDatabase::families())
    if (!QFontDatabase::isPrivateFamily(family)) names.push_back(BytesOf(family));
  return names;
}

} // namespace desk
