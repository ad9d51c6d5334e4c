/*
 * Builds the reply as one growing string: the tag, then a head, then ids and records. Messages
 * that arrive meanwhile set the status and text that a head prints, so a command does its work
 * before it writes the head.
 */
#include "exchange/commands/reply.h"

#include "database/records/needs.h"
#include "definitions/codedtexts.h"
#include "definitions/language.h"
#include "definitions/passwords.h"
#include "output/medium.h"
#include "output/runs.h"
#include "output/textfile.h"

#include <utility>

constexpr std::size_t fullReply = 1 << 20;

CommandReply::CommandReply(std::string_view tag)
    : messages_([this](int number, std::string_view text) {
        status = number;
        message_ = ExpandCodedText(text);
      }) {
  line({tag});
  currentRun.Media = replyText;
}

void CommandReply::head() {
  line({{status, ftLong}, GetLangText(status)});
  line({message_});
}
void CommandReply::headOfStore(int result) {
  const auto [field, row, column] = errorPosition;
  line({{status, ftLong}, GetLangText(status), {result, ftLong}, field, row, column});
  line({message_});
}
void CommandReply::shortHead(int status, std::string_view message) {
  line({{status, ftLong}, ""});
  line({message});
}

void CommandReply::line(std::initializer_list<FieldValue> fields) {
  // A TAB or CR inside a field would look like the end of a field or line, so the text is cut
  // there.
  for (const FieldValue &field : fields) text_.append(CutAtControlChar(field.shown())) += '\t';
  text_ += '\r';
}

void CommandReply::record(Register number, const TextForm &form, void *record) {
  // The stars go into the caller's record itself, so it must be stored before this call.
  HidePasswords(number, record);
  TakeReplyText(); // discards text that was written while the record was stored
  form.write(record);
  text_ += TakeReplyText();
  if (text_.back() != '\r') text_ += '\r';
  text_ += '\r';
}

bool CommandReply::isFull() const { return text_.size() >= fullReply; }
