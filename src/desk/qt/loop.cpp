#include "desk/qt/loop.h"

#include "desk/machine.h"

#include <QGuiApplication>
#include <QSessionManager>
#include <QSocketNotifier>
#include <QTimer>

namespace desk {

constexpr int pollInterval = 20; // milliseconds; when called again sooner, poll() does nothing

QtLoop::QtLoop() {
  auto *news = new QSocketNotifier(sockets.descriptor(), QSocketNotifier::Read, qApp);
  QObject::connect(news, &QSocketNotifier::activated, news, [this] {
    sockets.collect();
    if (endRequests_.take()) post(CloseAsked{frame});
  });
  // When the user logs off, the system asks whether this program can end, and waits for the answer. So mayEndSession()
  // is called here at once, and not through the event queue.
  const auto loggingOff = [this](QSessionManager &session) {
    if (program_ && session.allowsInteraction() && !program_->mayEndSession()) session.cancel();
    session.release();
  };
  QObject::connect(qGuiApp, &QGuiApplication::commitDataRequest, qGuiApp, loggingOff, Qt::DirectConnection);
}

long QtLoop::milliseconds() { return ThisMachine::clock(); }

bool QtLoop::pause(int milliseconds) {
  QTimer end; // wakes up processEvents() when the time is over
  end.setTimerType(Qt::PreciseTimer);
  if (milliseconds > 0) end.start(milliseconds);
  QCoreApplication::processEvents(milliseconds == 0 ? QEventLoop::AllEvents : QEventLoop::WaitForMoreEvents);
  return true;
}

bool QtLoop::poll() {
  if (milliseconds() - polled_ < pollInterval) return false;
  const bool escape = QueueLoop::poll();
  polled_ = milliseconds();
  return escape;
}

} // namespace desk
