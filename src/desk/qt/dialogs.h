// Questions, file dialogs, help, clipboard.
#pragma once

#include "desk/qt/windows.h"

class QDialog;
class QFileDialog;
class QTextBrowser;

namespace desk {

// Shows a dialog and waits until the user closes it. Meanwhile, windows are repainted and the network goes on.
class Conversation {
public:
  Conversation(QtLoop &loop, QtWindows &windows) : loop_(loop), windows_(windows) {}

  QWidget *owner() const { return &windows_.frameWindow(); }
  int hold(QDialog &); // shows the dialog, and returns its result

private:
  QtLoop &loop_;
  QtWindows &windows_;
};

class QtDialogs final : public Dialogs {
public:
  explicit QtDialogs(Conversation &conversation) : conversation_(conversation) {}

  bool error(Bytes) override;
  void tell(Bytes) override;
  Answer ask(Bytes, Answer proposed) override;
  std::optional<std::string> openFile(const std::vector<FileFilter> &, int chosen, Bytes extension) override;
  std::optional<std::string> saveFile(const std::vector<FileFilter> &, int chosen, Bytes name) override;
  bool pageSetup(PageSetup &) override;
  void help(int topic) override;
  std::string clipboard() override;
  void setClipboard(Bytes) override;
  std::vector<std::string> fonts() override;

private:
  std::optional<std::string> chooseFile(QFileDialog &, const std::vector<FileFilter> &, int chosen);

  Conversation &conversation_;
  QTextBrowser *help_ = nullptr;   // belongs to the frame
  std::filesystem::path helpPage_; // the page that was opened last
  QString folder_;                 // where the user chose a file last
};

} // namespace desk
