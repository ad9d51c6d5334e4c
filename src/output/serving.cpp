#include "output/serving.h"

#include "core/firstformats.h"
#include "core/needs.h"
#include "database/engine/engine.h"
#include "database/network/server.h"
#include "database/records/blocks.h"
#include "definitions/needs.h"
#include "output/documentcount.h"
#include "output/runs.h"
#include "output/stream.h"
#include "output/textfile.h"
#include "output/writer.h"

namespace {

template <class T> class Kept {
public:
  Kept(T &variable, T meanwhile) : variable_(variable), before_(std::exchange(variable, std::move(meanwhile))) {}
  ~Kept() { variable_ = std::move(before_); }
  Kept(const Kept &) = delete;

private:
  T &variable_, before_;
};

// Where the output goes while a server works for a client: to this client, to the client that has the chosen printer,
// or to this program's own printer and windows.
class RemoteOutput {
public:
  RemoteOutput() : outer_(std::exchange(innermost, this)) { sendTo(ServedSession()); }
  ~RemoteOutput() {
    sendTo(nullptr);
    innermost = outer_;
  }
  RemoteOutput(const RemoteOutput &) = delete;

  // Sends the output to the client of this session. If `session` is null, this program writes the output itself.
  void sendTo(const SessionPointer &session) {
    if (stream_) stream_->flush();
    stream_.reset();
    session_ = session;
    if (session) stream_ = std::make_unique<ReportStream>(receiverAt(session));
    clientReport = stream_.get();
    clientDocument = stream_.get();
  }

  const SessionPointer &session() const { return session_; }
  bool waitUntilTaken() {
    if (!stream_) return true;
    stream_->flush();
    return session_->outbox.waitUntilTaken(run_);
  }

  static inline RemoteOutput *innermost = nullptr;

private:
  ReportStream::Receiver receiverAt(const SessionPointer &session) {
    static std::int64_t runs = 0;
    const bool waits = session == ServedSession() && IsServingJob();
    run_ = ++runs;
    const auto take = [session, waits, run = run_](const MessageWriter &chunk) {
      const bool wanted = session->outbox.addChunk(run, chunk);
      // PollUserBreak finds out whether the client's user has stopped the report. Not all reports call it themselves.
      if (waits) PollUserBreak();
      return wanted;
    };
    return {take, session->platformCode, foreignFile, waits};
  }

  RemoteOutput *const outer_;
  const Kept<ReportCalls *> report_{clientReport, nullptr};
  const Kept<DocumentCalls *> document_{clientDocument, nullptr};
  SessionPointer session_;
  std::unique_ptr<ReportStream> stream_;
  std::int64_t run_ = 0; // the number of this output in session_->outbox
};

} // namespace

void WithRunOfItsOwn(const std::function<void()> &work) {
  const Kept run(currentRun, {});
  const Kept formatsOfRun(formats, FirstFormats);
  const Kept documents(documentsOfRun, {});
  const Kept fileCodes(convertFileCodes, false);
  const Kept lineHeight(reportLineHeight, 0);
  const Kept recipient(documentRecipient, {});
  const Kept<DocumentBatch::State *> batch(DocumentBatch::open, nullptr);
  UseCompanyFormats();
  RemoteOutput output;
  work();
}

bool SendOutputTo(std::string_view workstation) {
  const SessionPointer session = FindSessionByUser(workstation);
  if (!session || !RemoteOutput::innermost) return false;
  RemoteOutput::innermost->sendTo(session);
  return true;
}

OutputAtWorkstation::OutputAtWorkstation(std::string_view workstation) {
  RemoteOutput *output = RemoteOutput::innermost;
  if (!output) return;
  if (!SendOutputTo(workstation) && output->session() != ServedSession()) output->sendTo(ServedSession());
}

OutputAtWorkstation::~OutputAtWorkstation() {
  RemoteOutput *output = RemoteOutput::innermost;
  if (output && output->session() != ServedSession()) output->sendTo(ServedSession());
}

// Returns the user whose printer settings apply. A command from another program gets no user's settings.
str255 UserAtOutput() {
  const RemoteOutput *output = RemoteOutput::innermost;
  if (output && output->session()) return str255(output->session()->work.user);
  return ServingClient() ? str255() : CurrentUserCode();
}

bool WaitUntilOutputIsTaken() { return !RemoteOutput::innermost || RemoteOutput::innermost->waitUntilTaken(); }
