// Imports files in which several series of vouchers each count from 1, while a fiscal year of the company has only one
// transaction for each number. The first voucher with a number keeps it. The others get the next free numbers when the
// whole file has been read.
// Transactions that the company has already are recognised by their date and amounts, whatever number they got. If a
// renumbered one has changed since, it is recognised by its date and reference, and named in a message. The same holds
// for the transactions of documents.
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
    byNumber,  // by amounts and number: the file may have two vouchers with the same amounts
    byAmounts, // by amounts alone: the file has all vouchers of its days
    notAtAll,  // only by amounts together with the reference
  };
  // `year` is the fiscal year whose vouchers the file has. A transaction of the company outside it is another voucher,
  // even if it has the same number.
  IncomingSeries(IncomingLedger &ledger, Known known, const DateRange &year = {})
      : ledger_(ledger), known_(known), year_(year) {}

  // Adds records of the company, besides its transactions, that it may have exported as vouchers.
  void addKnown(const PaySlipVc &slip);
  void addKnown(const AccAmountVc &amounts);

  void add(Record<TransactionVc> transaction); // number -1: the voucher had none
  void storeOthers(const std::function<void(const TransactionVc &)> &show = {});

private:
  using Name = std::pair<std::int16_t, std::int32_t>; // source and number
  struct Own {
    Name name = {0, -1};
    std::string reference = {};
  };
  using OfDay = std::multimap<std::string, Own>; // by AmountsOf(); each entry matches one voucher

  void addKnown(const TransactionVc &transaction);
  OfDay &knownOn(const tLongDate &day);
  bool isKnown(const TransactionVc &transaction);
  bool isOfAnotherFile(const TransactionVc &stored) const;
  bool hasNumberOfAnother(const TransactionVc &transaction) const;
  OfDay::iterator findChanged(const TransactionVc &transaction);
  bool hasChanged(const TransactionVc &transaction);

  IncomingLedger &ledger_;
  const Known known_;
  const DateRange year_; // empty if the file does not have it
  std::map<tLongDate, OfDay> ofDays_;
  std::set<tLongDate> read_; // the days of the file
  std::set<Name> ofFile_;    // transactions of the company that are vouchers of this file
  std::vector<Record<TransactionVc>> others_;
};
