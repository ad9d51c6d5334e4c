// Imports files with several series of vouchers. Of vouchers with the same number, such as A 1 and B 1, the first keeps
// it, and the others get free numbers.
#pragma once

#include "exchange/ledger/incoming.h"
#include "ledger/records/periods.h"
#include "registers/AccAmountVc.h"
#include "registers/PaySlipVc.h"

#include <functional>
#include <set>
#include <vector>

class IncomingSeries {
public:
  // When is an imported voucher the same as a stored one?
  // - `byNumber`: date and amounts agree, and the number is in use or the reference agrees
  // - `byAmounts`: date and amounts agree
  // - `notAtAll`: date, amounts and reference agree
  enum class Known {
    byNumber,
    byAmounts,
    notAtAll,
  };
  // `year` is the fiscal year of the file. The company may have used the same voucher numbers in other years.
  IncomingSeries(IncomingLedger &ledger, Known known, const DateRange &year = {})
      : ledger_(ledger), known_(known), year_(year) {}

  // An example: this company exported a pay slip as a voucher, and now imports the same file. If addKnown() was called
  // for the pay slip, the import skips its voucher. Without this, the salary would be booked twice.
  void addKnown(const PaySlipVc &slip);
  void addKnown(const AccAmountVc &amounts);

  // If the voucher has no number, `transaction->Number` has to be -1.
  void add(Record<TransactionVc> transaction);
  void storeOthers(const std::function<void(const TransactionVc &)> &show = {});

private:
  using Name = std::pair<std::int16_t, std::int32_t>; // source type and number of a transaction
  struct Own {
    Name name = {0, -1};
    std::string reference = {};
  };
  // The company's transactions of one day, by the text that AmountsOf() returns for them. A transaction is taken out of
  // this map when a voucher of the file has matched it, so that it matches only once.
  using OfDay = std::multimap<std::string, Own>;

  void addKnown(const TransactionVc &transaction);
  OfDay &knownOn(const tLongDate &day);
  bool isKnown(const TransactionVc &transaction);
  bool isOfAnotherFile(const TransactionVc &stored) const;
  bool hasNumberOfAnother(const TransactionVc &transaction) const;
  OfDay::iterator findChanged(const TransactionVc &transaction);
  bool hasChanged(const TransactionVc &transaction);

  IncomingLedger &ledger_;
  const Known known_;
  const DateRange year_; // empty if the file does not name its fiscal year
  std::map<tLongDate, OfDay> ofDays_;
  std::set<tLongDate> read_; // the days on which the file has vouchers
  std::set<Name> ofFile_;    // transactions that match a voucher of this file, or were imported from it
  std::vector<Record<TransactionVc>> others_;
};
