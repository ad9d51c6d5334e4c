// Record actions: numbered operations on one stored record, such as approving an invoice or printing it. Users start them
// from lists and windows, and rules start them after a store.
//
// A module exports its actions as a table, and its door adds them:
//
//   const RecordAction InvoiceActions[] = {
//       Action<InvoiceVc>{.number = RecordActions::approveInvoice, .run = Approve, .afterStore = PrintApproved},
//       Action<InvoiceVc>{.number = RecordActions::printInvoice, .run = PrintInvoice, .whileEdited = Edited::runs},
//       Action<InvoiceVc>{.number = RecordActions::countInvoice, .mayRun = IsNotCounted, .run = CountInvoice},
//   };
//
// An action stores its record without rules, so it does itself whatever the change has to cause. All that it stores is
// kept together or not at all.
//
// Who starts one needs the right to the register and to what it `makes`, or to what it `prints`. Rules need none.
#pragma once

#include "core/namelist.h"
#include "database/records/records.h"
#include "ledger/records/actionnumbers.h"

#include <functional>
#include <span>
#include <vector>

enum class ActionResult {
  done,
  changed, // the record is stored
  refused, // the user has been told why
};

// What happens when somebody is editing the record.
enum class Edited {
  refused,
  runs, // as printing does, which changes nothing else and goes on with the next record when one fails
};

template <class T> struct Action {
  int number = 0;
  bool (*mayRun)(const T &record) = nullptr; // false: it has run before, or it is too early
  ActionResult (*run)(T &record, Recid id) = nullptr;
  Edited whileEdited = Edited::refused;
  void (*afterStore)(const T &record, Recid id) = nullptr; // what follows a change
  Register makes = 0;                                      // records of another register
  int (*prints)(const T &record) = nullptr;                // a document or a report, by its number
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
const RecordAction *FindRecordAction(int action, Register number); // null for none
void ForgetActions();                                              // tests begin without any

// False when the record is gone, is being edited, may not run the action (now or again), or the action refused it. An
// action that nobody has added does nothing and is true.
bool RunRecordAction(int action, Register number, Recid id);
// On one record after the other.
void RunActionOnList(int action, Register number, std::span<const Recid> ids, std::vector<Recid> *changed = nullptr);
void FollowAction(int action, Register number, std::span<const Recid> changed);

// What is done with many records. One that is refused stays as it was, and the others have their turn. All that was said
// of them comes in one message: a client gets only the last one of a request, and a box for each keeps the user busy.
// Printing tells at once.
class ActionOnMany {
public:
  // With `changed` it leaves out `afterStore`, and tells the records for which FollowAction has to make up for that.
  ActionOnMany(int action, Register number, std::vector<Recid> *changed = nullptr);

  // False: there is no going on, as somebody is editing it, or the disk is full.
  bool run(Recid id);
  void leave(Recid id); // it gets no turn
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
