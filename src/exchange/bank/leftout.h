// What an export could not put into its file, and why. One message at the end shows all of it.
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
  // `ofDrafts` is the message for the user if nothing but drafts was left out.
  explicit LeftOut(int ofDrafts = msg::DraftsLeftOut) : ofDrafts_(ofDrafts) {}

  static constexpr int whole = -1; // the whole document, not one of its rows
  // Reasons are texts of the language (texts/BankFiles.h), which a detail may complete. Rows count from 0.
  void add(int reason, std::int32_t document, int row = whole, std::string_view detail = {});
  void add(const LeftOut &more);
  void addDraft(std::int32_t document) { drafts_.add(document); }                  // drafts alone are no failure
  void remark(int message, std::string_view name) { remarks_[message].add(name); } // about a document in the file

  bool empty() const { return names_.empty(); } // apart from drafts
  bool hasDrafts() const { return !drafts_.empty(); }
  void tell(int heading) const;            // as a failure of the export, unless it is empty
  void tellWithoutFile(int heading) const; // when no file was written

private:
  ClosingMessage message(int heading) const;

  std::map<std::pair<int, std::string>, std::vector<std::string>> names_; // by reason and detail
  int ofDrafts_;
  NameList drafts_;
  std::map<int, NameList> remarks_;
  bool hasRows_ = false;
};

} // namespace bank
