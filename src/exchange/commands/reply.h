// The reply to a command that another program has sent as text. Its lines end in CR, and each field ends in a TAB.
#pragma once

#include "database/records/messagesto.h"
#include "definitions/recid.h"
#include "exchange/text/form.h"
#include "output/value.h"

#include <string>

// The status of a reply. If there was an error message, the status is the number of this message instead.
namespace Status {
constexpr int done = -1, granted = 0, unknown = 3, failed = 5, serverLocked = 6, busy = 7;
}

// While an object of this class exists, messages are not shown to a user: the number of the last one becomes the status
// of the reply.
class CommandReply {
public:
  explicit CommandReply(std::string_view tag);

  // ---- a reply begins with one of these
  void head();
  // For the command STORE. If the record was refused, the reply also names the field with the error.
  void headOfStore(int result);
  void shortHead(int status, std::string_view message = {}); // for LOGIN, LOGOUT and commands that were refused

  void line(std::initializer_list<FieldValue> fields);
  void id(Recid id) { line({{id, ftLong}}); }
  // Adds a record and an empty line after it. Passwords are replaced by stars.
  void record(Register number, const TextForm &form, void *record);
  void add(std::string_view text) { text_ += text; }

  bool isFull() const; // commands that return many records stop when this is true
  std::string take() { return std::move(text_); }

  int status = Status::done;

private:
  str255 message_;
  std::string text_;
  const MessagesTo messages_;
};
