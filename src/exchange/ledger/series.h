// Files in which several series of vouchers each count from 1, where a fiscal year has one row of numbers: who comes first
// keeps his, and the others get the next free ones when all have come. Transactions that the company has already are known
// by their day and amounts, whatever number they got. One that got another number and has changed since is known by its day
// and its reference, and named. So is one of a document.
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
    byNumber,  // too: the file may have a second one like it
    byAmounts, // alone: the file has all vouchers of its days
    notAtAll,  // unless they have the same reference, too
  };
  // The file has the vouchers of that year. What the company has of other days is another one, whatever it is called.
  IncomingSeries(IncomingLedger &ledger, Known known, const DateRange &year = {})
      : ledger_(ledger), known_(known), year_(year) {}

  // Besides its transactions, what the company may have written into the file as a voucher.
  void addKnown(const PaySlipVc &slip);
  void addKnown(const AccAmountVc &amounts);

  void add(Record<TransactionVc> transaction); // Number -1: it had none
  void storeOthers(const std::function<void(const TransactionVc &)> &show = {});

private:
  using Name = std::pair<std::int16_t, std::int32_t>; // source and number
  struct Own {
    Name name = {0, -1};
    std::string reference = {};
  };
  using OfDay = std::multimap<std::string, Own>; // by their amounts; each answers for one voucher

  void addKnown(const TransactionVc &transaction);
  OfDay &knownOn(const tLongDate &day);
  bool isKnown(const TransactionVc &transaction);
  bool isOfAnotherFile(const TransactionVc &stored) const;
  bool hasNumberOfAnother(const TransactionVc &transaction) const;
  OfDay::iterator findChanged(const TransactionVc &transaction);
  bool hasChanged(const TransactionVc &transaction);

  IncomingLedger &ledger_;
  const Known known_;
  const DateRange year_; // empty where the file does not tell it
  std::map<tLongDate, OfDay> ofDays_;
  std::set<tLongDate> read_; // the days of the file
  std::set<Name> ofFile_; // transactions of the company that are vouchers of this file
  std::vector<Record<TransactionVc>> others_;
};
