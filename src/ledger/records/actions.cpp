#include "ledger/records/actions.h"

#include "core/services.h"
#include "core/userbreak.h"
#include "database/records/messagesto.h"
#include "database/records/numbering.h"
#include "definitions/language.h"
#include "ledger/books/references.h"
#include "ledger/records/documentkinds.h"
#include "messages/Jobs.h"
#include "messages/Records.h"
#include "output/closingmessage.h"
#include "texts/Selections.h"

#include <algorithm>
#include <map>
#include <optional>

namespace {

std::map<std::pair<int, Register>, RecordAction> table;

enum class Outcome {
  done,
  refused, // the action does not change this record; the next records are processed
  stopped, // a user is editing this record, or the disk is full: the next records are not processed
};

Outcome RunAndStore(const RecordAction &action, void *record, Recid id, ActionResult &result) {
  // Whether the action needs a database transaction. Not if it only prints or shows a window (Edited::runs).
  const bool hold = action.whileEdited != Edited::runs;
  // An Esc that the user pressed during an earlier record must not stop this one.
  std::optional<OwnBreak> own;
  if (hold) own.emplace(), BeginDbUpdate();
  result = action.run(record, id);
  if (result == ActionResult::changed) StoreRecord(action.record, record, true, id);
  if (hold && !EndDbUpdate()) return Outcome::stopped; // nothing was stored
  return result == ActionResult::refused ? Outcome::refused : Outcome::done;
}

// Runs the action on one record. If the caller passes a list `changed`, the id of a changed record is added to it, and
// the caller has to call `afterStore` later. Otherwise it is called here.
Outcome Run(const RecordAction &action, Recid id, std::vector<Recid> *changed = nullptr) {
  const RecordBuffer buffer(action.record);
  void *record = buffer.get();
  if (!ReadRecordById(action.record, id, record)) return ShowLangMessage(msg::RecordDeleted), Outcome::refused;
  if (action.mayRun && !action.mayRun(record)) return Outcome::refused;
  if (action.whileEdited == Edited::refused && IsRecordLocked(action.record, id)) return Outcome::stopped;
  ActionResult result;
  if (const Outcome outcome = RunAndStore(action, record, id, result); outcome != Outcome::done) return outcome;
  if (result != ActionResult::changed || !action.afterStore) return Outcome::done;
  changed ? changed->push_back(id) : action.afterStore(record, id);
  return Outcome::done;
}

// The number or code of a record, for messages. Empty when the record has been deleted.
std::string NameOf(Register number, Recid id) {
  const RecordBuffer record(number);
  if (!ReadRecordById(number, id, record.get())) return {};
  const std::int32_t *serial = FindDocumentKind(number) ? SerialNumberIn(number, record.get()) : nullptr;
  return serial ? std::to_string(*serial) : GetRecordKeyText(number, record.get()).str();
}

} // namespace

void AddActions(std::span<const RecordAction> actions) {
  for (const RecordAction &action : actions) table.insert_or_assign({action.number, action.record}, action);
}
const RecordAction *FindRecordAction(int action, Register number) {
  const auto found = table.find({action, number});
  return found == table.end() ? nullptr : &found->second;
}
bool HasRecordAction(int action, Register number) { return FindRecordAction(action, number) != nullptr; }
void ForgetActions() { table.clear(); }

bool RunRecordAction(int action, Register number, Recid id) {
  const RecordAction *found = FindRecordAction(action, number);
  return !found || Run(*found, id) == Outcome::done;
}

void RunActionOnList(int action, Register number, std::span<const Recid> ids, std::vector<Recid> *changed) {
  ActionOnMany work(action, number, changed);
  bool goesOn = true;
  for (const Recid id : ids) goesOn ? void(goesOn = work.run(id)) : work.leave(id);
  work.tell();
}

void FollowAction(int action, Register number, std::span<const Recid> changed) {
  const RecordAction *found = FindRecordAction(action, number);
  if (!found || !found->afterStore) return;
  const RecordBuffer record(number);
  for (const Recid id : changed)
    if (ReadRecordById(number, id, record.get())) found->afterStore(record.get(), id);
}

// ---- actions on many records ------------------------------------------------------------------------------------------

ActionOnMany::ActionOnMany(int action, Register number, std::vector<Recid> *changed)
    : action_(FindRecordAction(action, number)), number_(number), changed_(changed) {}

bool ActionOnMany::run(Recid id) {
  if (!action_) return true;
  // Actions that change no record, such as printing, show their messages at once.
  if (action_->whileEdited == Edited::runs) return Run(*action_, id, changed_), true;
  std::vector<Said> said;
  std::vector<Recid> changed;
  const Outcome outcome = [&] {
    // Collects the messages, to show them as one: a client gets only the last message of a request.
    const MessagesTo list([&](int message, std::string_view text) { said.push_back({message, std::string(text)}); });
    return Run(*action_, id, &changed);
  }();
  if (!said.empty()) take(said, NameOf(number_, id));
  if (outcome != Outcome::done) leave(id);
  if (changed_)
    changed_->insert(changed_->end(), changed.begin(), changed.end());
  else
    FollowAction(action_->number, number_, changed);
  return outcome != Outcome::stopped;
}

void ActionOnMany::leave(Recid id) {
  if (const std::string name = NameOf(number_, id); !name.empty()) left_.add(name);
}

void ActionOnMany::take(const std::vector<Said> &said, const std::string &name) {
  for (const Said &one : said) {
    const auto same = [&](const Said &other) { return other.message == one.message && other.text == one.text; };
    auto known = std::ranges::find_if(said_, same);
    if (known == said_.end()) known = said_.insert(known, one);
    if (!name.empty()) known->records.add(name);
  }
}

void ActionOnMany::tell() const {
  if (said_.empty()) return;
  // If there is only one message, and it names all records that were left out, they are not listed a second time.
  const bool isOneReason = said_.size() == 1 && left_.text() == said_.front().records.text();
  ClosingMessage message(said_.front().message);
  for (const Said &said : said_) {
    if (&said != &said_.front()) message.add(". " + GetLangText(said.message).str());
    message.add(said.text);
    if (!said.records.empty()) {
      message.add(" (" + GetLangText(texts::Selections::Number).str());
      message.add(said.records);
      message.add(")");
    }
    if (&said == &said_.front() && !isOneReason) message.add(msg::LeftAsTheyWere, left_);
  }
  message.tell();
}
