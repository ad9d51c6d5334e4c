// Gathers the payments of a bank's file in receipts. At the end of the import, the user gets the numbers of the lines
// that could not be read or whose invoice was not found.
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
    std::optional<std::string> text = {}; // if it is missing, the name of the customer
    // Where the file names the customer, the invoice is not looked at, and there is no cash discount.
    std::optional<Str<20>> customer = {};
  };

  // Adds the payment of the current line. It joins the current receipt if that has the same date and payment mode. A
  // payment for an invoice in another currency gets a receipt of its own, in that currency.
  void add(const Head &head, const Payment &payment);
  void leaveOutLine();
  void nameLine(); // lists a line without a payment, such as a refund: the user has to check it
  // Compares the payments so far with the sum in the current line. Some banks leave the sum out.
  void compareSum(const std::optional<m4val> &told);
  void store(); // stores the current receipt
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
  std::vector<std::int64_t> lines_;       // line numbers of the payments in receipt_
  std::map<std::int32_t, m4val> settled_; // paid by earlier lines of the file, in the invoice's currency
  std::map<tLongDate, std::vector<ReceiptVc::Row>> earlier_; // payments of earlier files that are not repeated yet
  m4val sum_;                                                // of the payments since the last sum in the file
  Mentions unread_, withoutInvoice_, withoutNumber_, otherSums_, repeated_;
  bool isEmpty_ = true;
};

} // namespace bank
