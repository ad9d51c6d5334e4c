// Imports files in which several series of vouchers each count from 1. In the company, a number can be used only once
// in a fiscal year. So the first voucher with a number keeps it. The others get the next free numbers when the whole
// file has been read.
//
// A voucher that the company has already is not imported again. It is recognised by its date and amounts, as the
// company may have given it another number. If its amounts differ, it is recognised by its date and reference, and a
// message names it.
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
  // How to find out whether the company has a voucher of the file already. Its date has to be the same in any case.
  enum class Known {
    byNumber,  // recognised by its amounts and its number
    byAmounts, // recognised by its amounts
    notAtAll,  // recognised by its amounts and its reference
  };
  // `year` is the fiscal year of the file. The company may have used the same voucher numbers in other years.
  IncomingSeries(IncomingLedger &ledger, Known known, const DateRange &year = {})
      : ledger_(ledger), known_(known), year_(year) {}

  // A file that the company has exported itself also contains pay slips and account amounts, as vouchers. These calls
  // make sure that such vouchers are recognised, and not imported as transactions.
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
  // The key is the text from AmountsOf(). When a voucher of the file matches a transaction, the transaction is removed.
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
  std::set<Name> ofFile_;    // transactions of the company that are vouchers of this file
  std::vector<Record<TransactionVc>> others_;
};
