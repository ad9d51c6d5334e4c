#include "database/network/upload.h"

#include "core/services.h"
#include "core/userbreak.h"
#include "database/network/needs.h"
#include "database/records/database.h"
#include "database/records/messagesto.h"
#include "database/records/needs.h"
#include "desk/paths.h"
#include "messages/Common.h"
#include "messages/Program.h"

#include <fstream>

namespace {

constexpr std::size_t PieceSize = 2000;
constexpr std::int64_t LargestUpload = 1 << 30;

// The file always gets this name, whatever name the client sends. So it cannot overwrite other files. The name begins
// with that of the open database.
std::filesystem::path UploadPlace() { return DatabasePath().concat(".UPLOAD"); }

struct Upload {
  std::int32_t session = 0; // session of the client that sends the file; 0: none
  UploadedFile arrived;
  std::ofstream out; // closed when the whole file has arrived
  std::int64_t size = 0;
  long heard = 0; // time when the client sent the last piece
} upload;

bool IsOwnAndOpen() { return upload.session == CurrentSession().id && upload.out.is_open(); }

void GiveUp() {
  DiscardUpload(upload.session);
  ShowLangMessage(msg::FileIncomplete);
}

struct OpenUpload {
  static constexpr auto code = RequestCode::openUpload;
  str255 name;

  void body(auto &wire) { wire(name); }
  // Every upload begins with this request. So the right to import is checked only here, and not for each piece of the
  // file.
  bool allowed() { return MayRunAnyImport(); }
  void serve() {
    DiscardUpload(upload.session);
    if (name.empty() || name.view().find_first_of(":/\\") != std::string_view::npos) return;
    // A file that other users of the machine cannot read: a backup contains the hashes of all passwords.
    desk::MakeFile(UploadPlace());
    upload = {CurrentSession().id, {UploadPlace(), name}, std::ofstream(UploadPlace(), std::ios::binary)};
    upload.heard = desktop->machine.milliseconds();
    if (!upload.out) GiveUp();
  }
};

struct WriteUpload {
  static constexpr auto code = RequestCode::writeUpload;
  std::int32_t offset;
  Blob piece;

  void body(auto &wire) { wire(offset, piece); }
  void serve() {
    if (!IsOwnAndOpen()) return;
    const std::int64_t end = offset + std::ssize(piece.bytes);
    if (offset < 0 || offset > upload.size || end > LargestUpload) return GiveUp();
    if (!upload.out.seekp(offset).write(piece.bytes.data(), std::ssize(piece.bytes))) return GiveUp();
    upload.size = std::max(upload.size, end);
    upload.heard = desktop->machine.milliseconds();
  }
};

struct CloseUpload {
  static constexpr auto code = RequestCode::closeUpload;
  std::int32_t size;

  void body(auto &wire) { wire(size); }
  void serve() {
    if (!IsOwnAndOpen()) return;
    upload.out.close();
    if (!upload.out) GiveUp();
  }
};

// Sends the request. Returns false if the server answers with a message, as it only does that if the upload has failed.
template <class Call> bool Accepted(Call call) {
  std::optional<std::pair<int, std::string>> said;
  const bool answered = [&] {
    const MessagesTo here([&](int number, std::string_view text) { said.emplace(number, text); });
    return AskServer(call);
  }();
  if (said) ShowErrorMessage(said->first, said->second);
  return answered && !said;
}

} // namespace

bool UploadFile(const std::filesystem::path &file, std::string_view name,
                const std::function<void(std::int64_t)> &progress) {
  std::ifstream in(file, std::ios::binary);
  if (!Accepted(OpenUpload{name})) return false;
  std::int32_t sent = 0;
  for (std::string piece(PieceSize, '\0'); in.read(piece.data(), PieceSize) || in.gcount() > 0;) {
    if (!Accepted(WriteUpload{sent, {piece.substr(0, in.gcount())}})) return false;
    progress(sent += static_cast<std::int32_t>(in.gcount()));
    if (PollUserBreak()) break;
  }
  if (in.eof() && !userBreak) return Accepted(CloseUpload{sent});
  if (!userBreak) ShowErrorMessage(msg::CannotFindOrOpen, name);
  Accepted(OpenUpload{}); // a request without a name cancels the upload, so that others can upload files
  return false;
}

std::optional<UploadedFile> CompleteUpload() {
  if (upload.session != CurrentSession().id || upload.out.is_open()) return {};
  return upload.arrived;
}

void DiscardUpload(std::int32_t session) {
  if (!session || upload.session != session) return;
  std::error_code ignored;
  std::filesystem::remove(upload.arrived.file, ignored);
  upload = {};
}

bool IsUploadOfOtherUnderWay(std::int32_t session) {
  return upload.session && upload.session != session && desktop->machine.milliseconds() - upload.heard < LongestSilence;
}

std::span<const Request> UploadRequests() {
  static constexpr Request requests[] = {RequestOf<OpenUpload>, RequestOf<WriteUpload>, RequestOf<CloseUpload>};
  return requests;
}
