#include "exchange/bank/leftout.h"

#include "database/records/needs.h"
#include "definitions/language.h"
#include "output/runs.h"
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

// `3, 7 (other payment mode); 4 row 2 (no account). Strike out ...`
std::string LeftOut::text() const {
  constexpr std::size_t mostNames = 30; // for each reason
  std::string text;
  for (const auto &[reason, names] : names_) {
    if (!text.empty()) text += "; ";
    for (std::size_t i = 0; i < std::min(names.size(), mostNames); i++) text += (i ? ", " : "") + names[i];
    if (names.size() > mostNames) text += " ... +" + std::to_string(names.size() - mostNames);
    text += " (" + GetLangText(reason.first).str() + reason.second + ")";
  }
  if (!drafts_.empty()) text += "; " + drafts_.text() + " (" + GetLangText(texts::BankFiles::NotApproved).str() + ")";
  if (hasRows_) text += GetLangText(texts::BankFiles::StrikeOut).str();
  return text;
}

void LeftOut::tell(int message) const {
  if (!empty())
    FailRun(message, text());
  else if (!drafts_.empty())
    ShowErrorMessage(ofDrafts_, drafts_.text());
}

void LeftOut::tellWithoutFile(int message) const {
  if (!empty()) return tell(message);
  const std::string drafts = drafts_.empty() ? "" : ". " + GetLangText(ofDrafts_).str() + drafts_.text();
  ShowErrorMessage(msg::NothingToSend, drafts);
}

} // namespace bank
