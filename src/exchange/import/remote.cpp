#include "exchange/import/remote.h"

#include "core/userbreak.h"
#include "database/network/upload.h"
#include "database/records/blocks.h"
#include "database/records/needs.h"
#include "exchange/import/import.h"
#include "exchange/status.h"
#include "exchange/tables.h"
#include "messages.h"
#include "output/remoteruns.h"

namespace {

template <RequestCode Code> struct ImportRequest {
  static constexpr auto code = Code;
  RcVc spec;
  std::int32_t size = 0; // the file tells it better

  void body(auto &wire) {
    if (code == RequestCode::import) wire(size);
    wire(spec);
  }
  // The others would go on with the settings that they have read.
  void serve() {
    currentRun = spec;
    const auto upload = CompleteUpload();
    if (CountSessions() >= 2)
      ShowLangMessage(msg::OthersLoggedIn);
    else if (!upload || !ImportTextFile(upload->file, upload->name))
      ShowLangMessage(msg::FileIncomplete);
    DiscardUpload(CurrentSession().id);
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
