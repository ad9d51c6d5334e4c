#include "desk/qt/qtdesktop.h"

#include "desk/machine.h"
#include "desk/qt/dialogs.h"
#include "desk/qt/menus.h"
#include "desk/qt/printers.h"
#include "desk/qt/theme.h"
#include "desk/qt/windows.h"

#include <QApplication>
#include <QLibraryInfo>
#include <QTranslator>

namespace desk {
namespace {

// Chooses the window system for Qt. As the first base class of QtDesktop, it is constructed before Qt starts.
struct Platform {
  Platform() {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM") && !qEnvironmentVariableIsEmpty("DISPLAY"))
      qputenv("QT_QPA_PLATFORM", "xcb"); // Wayland ignores the places of pop-ups
    // If the screen is scaled by 1.5, Qt would round this to 2. With PassThrough, it scales the program by 1.5, too.
    QGuiApplication::setHighDpiScaleFactorRoundingPolicy(Qt::HighDpiScaleFactorRoundingPolicy::PassThrough);
  }
};

class QtMachine final : public ThisMachine {
public:
  explicit QtMachine(QtWindows &windows) : windows_(windows) {}
  void beep() override { windows_.beep(); }

private:
  QtWindows &windows_;
};

struct QtDesktop : Platform, Desktop {
  QtDesktop(int &argc, char **argv)
      : Desktop{qtLoop, qtLoop.sockets, qtMachine, qtWindows, qtMenus, qtDialogs, qtPrinters}, application(argc, argv) {
  }

  struct Application : QApplication {
    Application(int &argc, char **argv) : QApplication(argc, argv) {
      setApplicationName(QStringLiteral("Ovrin"));
      setQuitOnLastWindowClosed(false);
      ApplyTheme(*this);
      if (ownTexts.load(QLocale(), QStringLiteral("qtbase"), QStringLiteral("_"),
                        QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        installTranslator(&ownTexts);
    }
    QTranslator ownTexts; // translates Qt's own dialogs
  } application;
  QtLoop qtLoop;
  QtWindows qtWindows{qtLoop};
  QtMachine qtMachine{qtWindows};
  QtMenus qtMenus{qtLoop, *qtWindows.frameWindow().menuBar()};
  Conversation conversation{qtLoop, qtWindows};
  QtDialogs qtDialogs{conversation};
  QtPrinters qtPrinters{conversation, qtDialogs};
};

} // namespace

std::shared_ptr<Desktop> OpenQtDesktop(int &argc, char **argv) { return std::make_shared<QtDesktop>(argc, argv); }

bool SaveScreenshot(Desktop &desktop, WindowId id, const std::filesystem::path &png) {
  QCoreApplication::processEvents();
  QWidget *widget = static_cast<QtDesktop &>(desktop).qtWindows.widget(id);
  return widget && widget->grab().save(QString::fromStdString(png.string()), "PNG");
}

} // namespace desk
