// Imports files in which several series of vouchers each count from 1. In the company, a number can be used only once
// in a fiscal year. So the first voucher with a number keeps it. The others get the next free numbers when the whole
// file has been read.
//
// If the company has a transaction already, it is recognised by its date and amounts, even if its number was changed.
// If its amounts have changed since, it is recognised by its date and reference, and a message names it. Transactions
// that were posted from documents are recognised in the same way.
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
  enum class Known {
    byNumber,  // recognises a voucher by amounts and number: the file may have two with the same amounts
    byAmounts, // recognises a voucher by its amounts alone: the file has all vouchers of its days
    notAtAll,  // recognises a voucher only if its amounts and its reference are the same
  };
  // `year` is the fiscal year whose vouchers the file has. A transaction of the company outside it is another voucher,
  // even if it has the same number.
  IncomingSeries(IncomingLedger &ledger, Known known, const DateRange &year = {})
      : ledger_(ledger), known_(known), year_(year) {}

  // Pay slips and account amounts of the company may come back as vouchers, in a file that it has exported itself.
  // These calls add them to the records by which such vouchers are recognised.
  void addKnown(const PaySlipVc &slip);
  void addKnown(const AccAmountVc &amounts);

  void add(Record<TransactionVc> transaction); // if the voucher has no number, the transaction has -1
  void storeOthers(const std::function<void(const TransactionVc &)> &show = {});

private:
  using Name = std::pair<std::int16_t, std::int32_t>; // source type and number of a transaction
  struct Own {
    Name name = {0, -1};
    std::string reference = {};
  };
  using OfDay = std::multimap<std::string, Own>; // by their AmountsOf(); an entry is removed when a voucher matches it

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
  std::set<Name> ofFile_;    // transactions of the company that are vouchers of this file
  std::vector<Record<TransactionVc>> others_;
};
