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
  // Adds a draft that was left out. This is no error: if all other documents are in the file, the export has succeeded.
  void addDraft(std::int32_t document) { drafts_.add(document); }
  // Adds a message about a document that is exported all the same, such as "the account has changed".
  void remark(int message, std::string_view name) { remarks_[message].add(name); }

  bool empty() const { return names_.empty(); } // also true if only drafts were left out
  bool hasDrafts() const { return !drafts_.empty(); }
  // Call this at the end of the export: it lists the documents that were left out. Drafts are always left out, but if
  // an approved document was, the export fails.
  void tell(int heading) const;
  void tellWithoutFile(int heading) const; // for an export that has written no file

private:
  ClosingMessage message(int heading) const;

  // The documents that were left out, for each reason and its detail.
  std::map<std::pair<int, std::string>, std::vector<std::string>> names_;
  int ofDrafts_;
  NameList drafts_;
  std::map<int, NameList> remarks_;
  bool hasRows_ = false;
};

} // namespace bank
