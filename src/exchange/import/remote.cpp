#include "exchange/import/remote.h"

#include "core/userbreak.h"
#include "database/network/upload.h"
#include "database/records/blocks.h"
#include "database/records/needs.h"
#include "definitions/language.h"
#include "exchange/import/door.h"
#include "exchange/import/import.h"
#include "exchange/status.h"
#include "messages/Program.h"
#include "output/remoteruns.h"

#include <ranges>

namespace {

// A reply has room for one message, and an import may end with several. The gravest is the last, and so comes first.
void WithOneMessage(const std::function<void()> &work) {
  std::vector<std::pair<int, std::string>> said;
  const MessageReceiver reply =
      std::exchange(messageReceiver, [&](int number, std::string_view text) { said.emplace_back(number, text); });
  work();
  messageReceiver = reply;
  if (said.empty()) return;
  auto [number, text] = said.back();
  for (const auto &[earlier, detail] : said | std::views::reverse | std::views::drop(1))
    text += ". " + GetLangText(earlier).str() + detail;
  ShowErrorMessage(number, text);
}

void ImportUpload() {
  const auto upload = CompleteUpload();
  if (CountSessions() >= 2) // the others would go on with the settings that they have read
    ShowLangMessage(msg::OthersLoggedIn);
  else if (!upload || !ImportTextFile(upload->file, upload->name))
    ShowLangMessage(msg::FileIncomplete);
  DiscardUpload(CurrentSession().id);
}

template <RequestCode Code> struct ImportRequest {
  static constexpr auto code = Code;
  RcVc spec;
  std::int32_t size = 0; // the file tells it better

  void body(auto &wire) {
    if (code == RequestCode::import) wire(size);
    wire(spec);
  }
  void serve() {
    currentRun = spec;
    WithOneMessage(ImportUpload);
  }
};

} // namespace

void ImportAtServer(const std::filesystem::path &file) {
  userBreak = false;
  if (!UploadFile(file, importFile.name, [](std::int64_t sent) { ShowFileProgress(sent, importFile.size()); })) return;
  ImportRequest<RequestCode::importUpload> request{currentRun};
  const RunAtServer run;
  AskServer(request);
  ForgetBlocks();
  UseCompanyFormats();
}

std::span<const Request> ImportRequests() {
  static constexpr Request requests[] = {RequestOf<ImportRequest<RequestCode::import>>,
                                         RequestOf<ImportRequest<RequestCode::importUpload>>};
  return requests;
}
