#include "ledger/records/actions.h"

#include "core/services.h"
#include "core/userbreak.h"
#include "database/records/numbering.h"
#include "database/records/session.h"
#include "definitions/language.h"
#include "ledger/records/documentkinds.h"
#include "messages/Records.h"
#include "texts/Selections.h"

#include <map>
#include <optional>

namespace {

std::map<std::pair<int, Register>, RecordAction> table;

// Of many documents the user has to be told which one cannot be approved.
class TellsNumber {
public:
  TellsNumber(Register number, void *record) {
    const std::int32_t *serial = FindDocumentKind(number) ? SerialNumberIn(number, record) : nullptr;
    if (!serial) return;
    name_ = " (" + GetLangText(texts::Selections::Number).str() + std::to_string(*serial) + ")";
    listen();
  }
  ~TellsNumber() { messageReceiver = before_; }
  TellsNumber(const TellsNumber &) = delete;

private:
  void listen() {
    messageReceiver = [this](int message, std::string_view text) { tell(message, text); };
  }
  void tell(int message, std::string_view text) {
    messageReceiver = before_;
    ShowErrorMessage(message, std::string(text) + name_);
    listen();
  }

  const MessageReceiver before_ = messageReceiver;
  std::string name_;
};

// False: it has to stop, or nothing of it was kept.
bool RunAndStore(const RecordAction &action, void *record, Recid id, ActionResult &result) {
  // Printing lets the user do other things meanwhile, which are no part of it.
  const bool hold = action.whileEdited != Edited::runs;
  std::optional<OwnBreak> own; // a record is approved in full also when the one before it was not printed
  if (hold) own.emplace(), BeginDbUpdate();
  result = action.run(record, id);
  if (result == ActionResult::changed) StoreRecord(action.record, record, true, id);
  return (!hold || EndDbUpdate()) && result != ActionResult::refused;
}

// With `changed`, what follows a change is left to the caller.
bool Run(const RecordAction &action, Recid id, bool isInList = false, std::vector<Recid> *changed = nullptr) {
  const RecordBuffer buffer(action.record);
  void *record = buffer.get();
  if (!ReadRecordById(action.record, id, record)) return ShowLangMessage(msg::RecordDeleted), false;
  if (action.mayRun && !action.mayRun(record)) return false;
  if (action.whileEdited == Edited::refused && IsRecordLocked(action.record, id)) return false;
  ActionResult result;
  std::optional<TellsNumber> teller;
  if (isInList && action.whileEdited != Edited::runs) teller.emplace(action.record, record);
  if (!RunAndStore(action, record, id, result)) return false;
  teller.reset();
  if (result != ActionResult::changed || !action.afterStore) return true;
  changed ? changed->push_back(id) : action.afterStore(record, id);
  return true;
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
  return !found || Run(*found, id);
}

void RunActionOnList(int action, Register number, std::span<const Recid> ids, std::vector<Recid> *changed) {
  const RecordAction *found = FindRecordAction(action, number);
  if (!found) return;
  const bool goesOn = found->whileEdited == Edited::runs;
  for (const Recid id : ids)
    if (!Run(*found, id, true, changed) && !goesOn) return;
}

void FollowAction(int action, Register number, std::span<const Recid> changed) {
  const RecordAction *found = FindRecordAction(action, number);
  if (!found || !found->afterStore) return;
  const RecordBuffer record(number);
  for (const Recid id : changed)
    if (ReadRecordById(number, id, record.get())) found->afterStore(record.get(), id);
}
