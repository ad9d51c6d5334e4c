// Record actions: numbered operations on one stored record, such as approving an invoice or printing it. Users start
// them from lists and windows. The program starts some by itself after a record is stored.
//
// A module lists its actions in a table, and registers them with AddActions():
//
//   const RecordAction InvoiceActions[] = {
//       Action<InvoiceVc>{.number = RecordActions::approveInvoice, .run = Approve, .afterStore = PrintApproved},
//       Action<InvoiceVc>{.number = RecordActions::printInvoice, .run = PrintInvoice, .whileEdited = Edited::runs},
//       Action<InvoiceVc>{.number = RecordActions::countInvoice, .mayRun = IsNotCounted, .run = CountInvoice},
//   };
//
// The record is stored without running its business rules, so the action has to do their work itself. All that it
// stores is in one database transaction.
//
// A user who starts an action needs the right to the register, and to the records that it creates (`makes`) and the
// documents that it prints (`prints`). An action that only prints needs no right to the register. These rights do not
// matter if the program starts the action itself.
#pragma once

#include "core/namelist.h"
#include "database/records/records.h"
#include "ledger/records/actionnumbers.h"

#include <functional>
#include <span>
#include <vector>

enum class ActionResult {
  done,
  changed, // the record is to be stored
  refused, // a message has told the user why
};

// Whether the action runs while a user is editing the record. Use `runs` only for actions that change no record.
enum class Edited {
  refused,
  runs,
};

template <class T> struct Action {
  int number = 0;
  bool (*mayRun)(const T &record) = nullptr; // false: it has run before, or it is too early
  ActionResult (*run)(T &record, Recid id) = nullptr;
  Edited whileEdited = Edited::refused;
  // Called when the changed record has been stored, for example to print it.
  void (*afterStore)(const T &record, Recid id) = nullptr;
  // The register in which the action creates records; 0 if it creates none.
  Register makes = 0;
  // Returns the kind of document that the action prints, such as DocType::invoice.
  int (*prints)(const T &record) = nullptr;
};

class RecordAction {
public:
  template <class T>
  RecordAction(const Action<T> &action)
      : number(action.number), record(T::number), makes(action.makes), whileEdited(action.whileEdited) {
    if (action.mayRun)
      mayRun = [rule = action.mayRun](const void *record) { return rule(*static_cast<const T *>(record)); };
    run = [rule = action.run](void *record, Recid id) { return rule(*static_cast<T *>(record), id); };
    if (action.afterStore)
      afterStore = [rule = action.afterStore](const void *record, Recid id) {
        rule(*static_cast<const T *>(record), id);
      };
    if (action.prints)
      prints = [rule = action.prints](const void *record) { return rule(*static_cast<const T *>(record)); };
  }

  int number;
  Register record, makes;
  Edited whileEdited;
  std::function<bool(const void *record)> mayRun;
  std::function<ActionResult(void *record, Recid id)> run;
  std::function<void(const void *record, Recid id)> afterStore;
  std::function<int(const void *record)> prints;
};

void AddActions(std::span<const RecordAction> actions);
bool HasRecordAction(int action, Register number);
const RecordAction *FindRecordAction(int action, Register number); // null for an unknown one
void ForgetActions();                                              // for tests, which add their own

// False if the record was not processed, because it was deleted, is being edited, or does not fit the action. An
// unknown action does nothing and returns true.
bool RunRecordAction(int action, Register number, Recid id);
// Runs the action on each record, and then FollowAction on those that were changed, for example to print them. To call
// FollowAction later, pass a list `changed`: it gets their ids.
void RunActionOnList(int action, Register number, std::span<const Recid> ids, std::vector<Recid> *changed = nullptr);
void FollowAction(int action, Register number, std::span<const Recid> changed);

// Runs an action on many records, even if some of them are refused. At the end, tell() shows the messages about all of
// them.
class ActionOnMany {
public:
  // With `changed`, the work after storing, such as printing, is left to the caller: `changed` gets the ids of the
  // changed records.
  ActionOnMany(int action, Register number, std::vector<Recid> *changed = nullptr);

  // Returns false if the caller has to stop, because a user is editing this record or the disk is full.
  bool run(Recid id);
  void leave(Recid id); // reports it as not processed
  void tell() const;

private:
  struct Said {
    int message;
    std::string text;
    NameList records = NameList();
  };
  void take(const std::vector<Said> &said, const std::string &name);

  const RecordAction *action_;
  Register number_;
  std::vector<Recid> *changed_;
  std::vector<Said> said_;
  NameList left_;
};
