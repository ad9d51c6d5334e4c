// Collects the documents that an export has left out, with the reasons, for one message at the end of the export.
#pragma once

#include "messages/BankFiles.h"
#include "output/closingmessage.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace bank {

class LeftOut {
public:
  // `ofDrafts` is the message that the user gets if only drafts were left out.
  explicit LeftOut(int ofDrafts = msg::DraftsLeftOut) : ofDrafts_(ofDrafts) {}

  static constexpr int whole = -1; // stands for the whole document, in place of a row number
  // `reason` is a text from texts/BankFiles.h, and `detail` is appended to it. `row` counts from 0.
  void add(int reason, std::int32_t document, int row = whole, std::string_view detail = {});
  void add(const LeftOut &more);
  // A draft that was left out. If there are only drafts, the export has not failed.
  void addDraft(std::int32_t document) { drafts_.add(document); }
  // Adds a message about a document that is exported all the same, such as "the account has changed".
  void remark(int message, std::string_view name) { remarks_[message].add(name); }

  bool empty() const { return names_.empty(); } // drafts do not count
  bool hasDrafts() const { return !drafts_.empty(); }
  void tell(int heading) const; // shows the message. The export has failed, unless only drafts were left out
  void tellWithoutFile(int heading) const; // the same, if no file was written

private:
  ClosingMessage message(int heading) const;

  std::map<std::pair<int, std::string>, std::vector<std::string>> names_; // by reason and detail
  int ofDrafts_;
  NameList drafts_;
  std::map<int, NameList> remarks_;
  bool hasRows_ = false;
};

} // namespace bank
