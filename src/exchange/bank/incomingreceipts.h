// Gathers the payments of a bank's file in receipts. At the end of the import, a message names the lines that could not
// be read, or whose invoice was not found.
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
    std::optional<std::string> text = {}; // text of the row; without one, the row gets the name of the customer
    // Set if the file names the customer. Then the invoice is not looked up, and there is no cash discount.
    std::optional<Str<20>> customer = {};
  };

  // Adds the payment of the current line. It joins the current receipt if that has the same date and payment mode. A
  // payment for an invoice in another currency gets a receipt of its own, in that currency.
  void add(const Head &head, const Payment &payment);
  void leaveOutLine();
  // Compares the payments since the last sum in the file with the sum in the current line, if the bank has written one.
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
  std::map<std::int32_t, m4val> settled_; // paid by earlier lines of the file, for each invoice in its currency
  // Payments in stored receipts, by their date. A payment that was found again in this file is removed from the list.
  std::map<tLongDate, std::vector<ReceiptVc::Row>> earlier_;
  m4val sum_; // of all payments since the last sum in the file
  Mentions unread_, withoutInvoice_, withoutNumber_, otherSums_, repeated_;
  bool isEmpty_ = true;
};

} // namespace bank
