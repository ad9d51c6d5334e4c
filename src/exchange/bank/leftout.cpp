#include "exchange/bank/leftout.h"

#include "definitions/language.h"
#include "texts/BankFiles.h"

namespace bank {

void LeftOut::add(int reason, std::int32_t document, int row, std::string_view detail) {
  const std::string ofRow = row == whole ? "" : GetLangText(texts::BankFiles::Row).str() + std::to_string(row + 1);
  names_[{reason, std::string(detail)}].push_back(std::to_string(document) + ofRow);
  hasRows_ |= row != whole;
}

void LeftOut::add(const LeftOut &more) {
  for (const auto &[reason, names] : more.names_)
    names_[reason].insert(names_[reason].end(), names.begin(), names.end());
  hasRows_ |= more.hasRows_;
}

// Lists the documents that were left out, by reason: `3, 7 (other payment mode); 4 row 2 (no account)`.
ClosingMessage LeftOut::message(int heading) const {
  constexpr std::size_t mostNames = 30; // the message lists at most 30 document numbers for each reason
  ClosingMessage message(heading);
  for (std::string_view between; const auto &[reason, names] : names_) {
    NameList list(mostNames);
    for (const std::string &name : names) list.add(name);
    message.add(std::exchange(between, "; "));
    message.add(list);
    message.add(" (" + GetLangText(reason.first).str() + reason.second + ")");
  }
  if (!drafts_.empty()) {
    message.add("; ");
    message.add(drafts_);
    message.add(" (" + GetLangText(texts::BankFiles::NotApproved).str() + ")");
  }
  if (hasRows_) message.add(GetLangText(texts::BankFiles::StrikeOut));
  return message;
}

void LeftOut::tell(int heading) const {
  ClosingMessage closing = empty() ? ClosingMessage() : message(heading);
  if (empty()) closing.add(ofDrafts_, drafts_);
  for (const auto &[remark, names] : remarks_) closing.add(remark, names);
  empty() ? closing.tell() : closing.tellAsFailure();
}

void LeftOut::tellWithoutFile(int heading) const {
  if (!empty()) return tell(heading);
  ClosingMessage nothing(msg::NothingToSend);
  nothing.add(ofDrafts_, drafts_);
  nothing.tell();
}

} // namespace bank
