#include "exchange/commands/commands.h"

#include "database/network/needs.h"
#include "database/network/requests.h"
#include "database/records/cursors.h"
#include "database/records/locks.h"
#include "database/records/records.h"
#include "definitions/buffers.h"
#include "exchange/commands/questions.h"
#include "exchange/commands/reply.h"
#include "messages/Common.h"
#include "messages/Records.h"
#include "texts/SalesDocuments.h"
#include "windows/needs.h"

#include <algorithm>
#include <map>

namespace {

// ---- reading a request ----------------------------------------------------------------------------------------------

// Goes to the next line of the request, and returns its first field. The caller reads the other fields with field().
str255 NextText(ImportReader &request) {
  request.nextLine();
  return request.field();
}
std::int32_t NextNumber(ImportReader &request) { return TextToInt(NextText(request)); }

// Commands name a register by its view: "CustView" is the register CustVc. Returns 0 if there is no such register.
Register RegisterOfViewName(std::string_view name) {
  constexpr std::string_view ending = "View";
  std::string variable(name);
  if (name.size() > ending.size() && PStrCompare(name.substr(name.size() - ending.size()), ending) == 0)
    variable = std::string(name.substr(0, name.size() - ending.size())) + "Vc";
  const Register number = RecordTypeByName(variable);
  return number > 0 && DescribeRecord(number).mainKey() ? number : 0;
}

struct View {
  Register number;
  std::int16_t layout;
};
View NextView(ImportReader &request) {
  const Register number = RegisterOfViewName(NextText(request));
  return {number, static_cast<std::int16_t>(TextToInt(request.field()))};
}

// Whether the user may change the register. If not, the status of the reply says why.
bool MayChange(const View &view, CommandReply &reply) {
  if (!view.number) reply.status = Status::unknown;
  return view.number && HasRight(MayChangeRegister(view.number));
}

// ---- records --------------------------------------------------------------------------------------------------------

// Refuses a record if the text of a field cannot be read, such as a date "31.02.2026". Returns the error for the reply.
int RefuseUnread(Register number, const ImportReader::Unread &unread) {
  const std::string text = unread.field->name + " " + unread.text.str();
  if (unread.row < 0) return SetFieldError(texts::SalesDocuments::UnreadableField, text, unread.field->offset);
  return SetCellError(texts::SalesDocuments::UnreadableField, text, DescribeRecord(number).rowsOffset, unread.row,
                      unread.field->offset);
}

// Stores the record like one that a user has typed into a window, not like an imported record. So the business rules
// for typed records run, and those for imported records (`prepareImport`) do not.
void Store(ImportReader &request, CommandReply &reply) {
  const View view = NextView(request);
  const bool overwrite = TextToInt(request.field()) != 0;
  if (!MayChange(view, reply)) {
    reply.headOfStore(0);
    return reply.id(NoRecord);
  }
  const RecordBuffer record(view.number);
  Recid id = NoRecord;
  int result = 0;
  request.nextLine();
  if (!TextForm(view.number, view.layout).read(request, record.get()))
    ShowLangMessage(msg::TooManyRows);
  else if (!request.unread.empty())
    result = RefuseUnread(view.number, request.unread.front());
  else if (!RecordExists(view.number, record.get(), &id))
    result = InsertRecord(view.number, record.get(), id);
  else if (overwrite) // refused while a user has the record open: when he saves his window, this change would be lost
    result = IsRecordLocked(view.number, id) ? -1 : UpdateRecord(view.number, record.get(), id);
  else
    reply.status = Status::failed;
  // The record was refused without any message, so the reply gets this one.
  if (result != 0 && reply.status <= Status::granted) reply.status = msg::NotStored;
  reply.headOfStore(result);
  reply.id(id);
  reply.record(view.number, TextForm(view.number), record.get());
}

// Deletes the record as if a user did so in a window. The business rules run: they may refuse with a message, and they
// undo what the record has changed elsewhere, such as the stock.
void RemoveRecord(Register number, Recid id, CommandReply &reply) {
  const RecordBuffer record(number);
  if (!ReadRecordById(number, id, record.get()))
    reply.status = Status::failed;
  else if (!IsRecordLocked(number, id))
    DeleteRecord(number, record.get(), id);
}

void Remove(ImportReader &request, CommandReply &reply) {
  const View view = NextView(request);
  if (MayChange(view, reply)) RemoveRecord(view.number, NextNumber(request), reply);
  reply.head();
}

// ---- cursors --------------------------------------------------------------------------------------------------------

enum Direction { backward = -1, exactly = 0, forward = 1 };

Found SearchKey(Register number, std::string_view key, void *record, int fields, int direction) {
  Found found;
  if (direction == backward) FindRecordBackByKey(number, key, record, fields, false, &found);
  if (direction == exactly || direction == forward)
    FindRecordByKey(number, key, record, fields, direction == exactly, &found);
  return found;
}

void Open(ImportReader &request, CommandReply &reply) {
  const str255 name = NextText(request);
  const View view = NextView(request);
  const str255 key = NextText(request);
  const int fields = std::max(TextToInt(request.field()), 1);
  const int direction = NextNumber(request);
  const KeyDesc *known = DescribeRecord(view.number).findKey(key);
  if (!known || !OpenCursor(name, view.number, key)) {
    reply.status = known ? Status::failed : Status::unknown;
    reply.head();
    return reply.id(NoRecord);
  }
  const RecordBuffer record(view.number);
  request.nextLine();
  TextForm(view.number, view.layout).readAsItStands(request, record.get());
  const Found found =
      SearchKey(view.number, key, record.get(), std::min<int>(fields, known->segments.size()), direction);
  SetCursorPosition(name, found.position);
  if (found.id == NoRecord) reply.status = Status::failed;
  reply.head();
  reply.id(found.id);
  reply.record(view.number, TextForm(view.number), record.get());
}

// Returns the cursor that the next line of the request names. If it is not open, the status of the reply says so.
std::optional<NamedCursor> NextCursor(ImportReader &request, CommandReply &reply) {
  const auto cursor = GetCursor(NextText(request));
  if (!cursor) reply.status = Status::unknown;
  return cursor;
}

Recid Step(NamedCursor &cursor, int direction, void *record) {
  if (direction < backward || direction > forward) return NoRecord;
  const std::int64_t position = std::int64_t{cursor.position} + (direction == backward ? -1 : 1);
  cursor.position = static_cast<std::int32_t>(std::clamp<std::int64_t>(position, INT32_MIN, INT32_MAX));
  Recid id = NoRecord;
  return ReadNthRecordByKey(cursor.number, cursor.key, cursor.position, record, &id) ? id : NoRecord;
}

void Next(ImportReader &request, CommandReply &reply) {
  auto cursor = NextCursor(request, reply);
  if (!cursor) {
    reply.head();
    return reply.id(NoRecord);
  }
  const int direction = NextNumber(request), count = std::max(TextToInt(request.field()), 1);
  const TextForm form(cursor->number);
  const RecordBuffer record(cursor->number);
  for (int step = 0; step < count && !reply.isFull(); step++) {
    const Recid id = Step(*cursor, direction, record.get());
    if (id == NoRecord) reply.status = Status::failed;
    if (step == 0) reply.head();
    reply.id(id);
    if (id != NoRecord) reply.record(cursor->number, form, record.get());
  }
  SetCursorPosition(cursor->name, cursor->position);
}

void Measure(ImportReader &request, CommandReply &reply) {
  const auto cursor = NextCursor(request, reply);
  if (cursor) reply.status = Status::granted;
  reply.head();
  if (cursor) reply.line({{CountRecords(cursor->number), ftLong}, {cursor->position, ftLong}});
}

void Place(ImportReader &request, CommandReply &reply) {
  if (const auto cursor = NextCursor(request, reply)) SetCursorPosition(cursor->name, NextNumber(request));
  reply.head();
}

void Close(ImportReader &request, CommandReply &reply) {
  CloseCursor(NextText(request));
  reply.head();
}

// ---- the lock on the server -----------------------------------------------------------------------------------------
// A program that sends several commands which belong together can lock the server first. Until it releases the lock,
// the commands of all other programs are refused.

struct {
  std::int32_t session = 0;
  std::int64_t count = 0;
} serverLock;

bool IsLockedByOther() { return serverLock.count > 0 && serverLock.session != CurrentSession().id; }

void Lock(ImportReader &, CommandReply &reply) {
  serverLock = {CurrentSession().id, serverLock.count + 1};
  reply.status = Status::granted;
  reply.head();
}

void Release(ImportReader &, CommandReply &reply) {
  if (serverLock.count > 0) serverLock.count--;
  reply.head();
}

// ---- other commands -------------------------------------------------------------------------------------------------

void Execute(ImportReader &request, CommandReply &reply) {
  const auto answer = AnswerQuestion(NextText(request), request);
  if (!answer) reply.status = Status::unknown;
  reply.headOfStore(0);
  reply.add(answer.value_or("") + '\r');
}

void LogIn(TextSession &session, ImportReader &request, CommandReply &reply) {
  str255 user = NextText(request);
  session.loggedIn = CheckLogin(user, NextText(request));
  if (!session.loggedIn) EndTextSession(session);
  session.loggedIn ? reply.shortHead(Status::done) : reply.shortHead(Status::failed, "Login failed");
  reply.line({session.loggedIn ? "1" : "0"});
  reply.line({user});
}

void LogOut(TextSession &session, CommandReply &reply) {
  EndTextSession(session);
  reply.shortHead(Status::done);
}

// Runs a command of a user who has logged in. If the name is unknown, the reply has only its head.
void Run(std::string_view name, ImportReader &request, CommandReply &reply) {
  static const std::map<std::string_view, void (*)(ImportReader &, CommandReply &)> commands = {
      {"STORE", Store},           {"REMOVE", Remove},          {"OPENCURSOR", Open},   {"NEXTCURSOR", Next},
      {"MAXCURSOR", Measure},     {"SETCURSOR", Place},        {"CLOSECURSOR", Close}, {"LOCKSERVER", Lock},
      {"RELEASESERVER", Release}, {"EXECUTECOMMAND", Execute},
  };
  const auto found = commands.find(name);
  found == commands.end() ? reply.head() : found->second(request, reply);
}

} // namespace

std::string AnswerTextCommand(TextSession &session, std::string_view text, bool busy) {
  ImportReader request;
  request.openText(text);
  const str255 name = UpcasePStr(NextText(request));
  CommandReply reply(NextText(request));
  const bool logsIn = name == "LOGIN", logsOut = name == "LOGOUT";
  // If another program has locked the server, the command is refused at once. The program that has sent it has to try
  // again.
  if (IsLockedByOther() && !logsIn)
    reply.shortHead(Status::serverLocked);
  else if (!session.loggedIn && !logsIn && !logsOut)
    reply.shortHead(Status::failed);
  else if (busy)
    reply.shortHead(Status::busy);
  else if (logsIn)
    LogIn(session, request, reply);
  else if (logsOut)
    LogOut(session, reply);
  else
    Run(name, request, reply);
  return reply.take();
}

static bool HasName(std::string_view text, std::string_view name) {
  ImportReader request;
  request.openText(text);
  return UpcasePStr(NextText(request)) == name;
}
bool IsLoginCommand(std::string_view text) { return HasName(text, "LOGIN"); }
bool IsQuestionCommand(std::string_view text) { return HasName(text, "EXECUTECOMMAND"); }

void EndTextSession(TextSession &session) {
  const Session &work = session.work;
  if (serverLock.session == work.id) serverLock = {};
  ReleaseSessionLocks(work.id);
  CloseSessionCursors(work.id);
  session.loggedIn = false;
  session.work = {.id = work.id, .served = true, .sameMachine = work.sameMachine};
}
