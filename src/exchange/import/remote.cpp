#include "exchange/import/remote.h"

#include "core/userbreak.h"
#include "database/network/upload.h"
#include "database/records/blocks.h"
#include "database/records/needs.h"
#include "exchange/import/door.h"
#include "exchange/import/import.h"
#include "exchange/status.h"
#include "messages/Moving.h"
#include "messages/Program.h"
#include "output/remoteruns.h"

#include <algorithm>

namespace {

void ImportUpload() {
  const auto upload = CompleteUpload();
  if (CountSessions() >= 2) // other clients would go on with settings that they have read before
    ShowLangMessage(msg::OthersLoggedIn);
  else if (!upload || !ImportTextFile(upload->file, upload->name))
    ShowLangMessage(msg::FileIncomplete);
  DiscardUpload(CurrentSession().id);
}

template <RequestCode Code> struct ImportRequest {
  static constexpr auto code = Code;
  RcVc spec;
  std::int32_t size = 0; // size of the file: comes with RequestCode::import, and is ignored
  ImportMessages said = {};

  void body(auto &wire) {
    if (code == RequestCode::import) wire(size);
    wire(spec);
  }
  void reply(MessageWriter &wire) {
    for (const auto &[number, text] : said) {
      auto code = static_cast<std::int16_t>(number);
      str255 detail = text;
      wire(code, detail);
    }
  }
  void reply(MessageReader &wire) {
    while (!wire.atEnd()) {
      std::int16_t code = 0;
      str255 detail;
      wire(code, detail);
      said.emplace_back(code, detail.str());
    }
  }
  void serve() {
    currentRun = spec;
    said = SaidBy(ImportUpload);
    // Other programs than our clients get only the problems: the messages after `ImportDone`.
    ImportMessages complaints = said;
    const auto done = std::ranges::find(complaints, msg::ImportDone, &ImportMessages::value_type::first);
    if (done != complaints.end()) complaints.erase(complaints.begin(), done + 1);
    ShowTogether(complaints);
  }
};

} // namespace

void ImportAtServer(const std::filesystem::path &file) {
  userBreak = false;
  if (!UploadFile(file, importFile.name, [](std::int64_t sent) { ShowFileProgress(sent, importFile.size()); })) return;
  ImportRequest<RequestCode::importUpload> request{currentRun};
  const RunAtServer run;
  const ImportMessages status = SaidBy([&] { AskServer(request); });
  ShowTogether(request.said.empty() ? status : request.said);
  ForgetBlocks();
  UseCompanyFormats();
}

std::span<const Request> ImportRequests() {
  static constexpr Request requests[] = {RequestOf<ImportRequest<RequestCode::import>>,
                                         RequestOf<ImportRequest<RequestCode::importUpload>>};
  return requests;
}
