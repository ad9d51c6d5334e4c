// The payments in a bank's file, as they are gathered into receipts. What cannot be read, or finds no invoice, is told at
// the end of the import by the numbers of its lines.
#pragma once

#include "exchange/import/mentions.h"
#include "modules/sales/receipts.h"

#include <map>
#include <optional>
#include <vector>

namespace bank {

class IncomingReceipts {
public:
  struct Head {
    tLongDate booked;
    Str<2> mode;
    std::string text = {};
    m4val rate = m4val::blank();
  };
  struct Payment {
    std::int32_t invoice;
    tLongDate paid;
    m4val amount;
    std::optional<std::string> text = {}; // else the name of the customer
    // Where the file names the customer, the invoice is not looked at, and there is no cash discount.
    std::optional<Str<20>> customer = {};
  };

  // That of the current line. It joins the receipt before it while day and payment mode are the same. For an invoice in
  // another currency it gets one of its own, in that.
  void add(const Head &head, const Payment &payment);
  void leaveOutLine();
  // On the line behind the payments that it counts. Some banks leave it out.
  void compareSum(const std::optional<m4val> &told);
  void store(); // the receipt so far
  void finish();

private:
  void begin(const Head &head);
  ReceiptVc::Row &addRow(const Payment &payment);
  void addAbroad(const Head &head, const Payment &payment, const InvoiceVc &invoice);
  m4val cashDiscount(const InvoiceVc &invoice, const Payment &payment);
  std::vector<ReceiptVc::Row> &earlierPayments(const tLongDate &booked);
  Record<ReceiptVc> takeRepeated();
  bool store(Record<ReceiptVc> &receipt);

  Record<ReceiptVc> receipt_;
  std::vector<std::int64_t> lines_;                          // of its payments
  std::map<std::int32_t, m4val> settled_;                    // by earlier lines of the file, in the invoice's currency
  std::map<tLongDate, std::vector<ReceiptVc::Row>> earlier_; // of other files, which this one has not repeated yet
  m4val sum_;                                                // since the last one that the bank told
  Mentions unread_, withoutInvoice_, withoutNumber_, otherSums_, repeated_;
  bool isEmpty_ = true;
};

} // namespace bank
