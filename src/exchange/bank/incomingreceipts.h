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
    // Only if the file names the customer. Otherwise the customer and the cash discount come from the invoice.
    std::optional<Str<20>> customer = {};
  };

  // Adds the payment in the current line of the file. Payments with the same date and payment mode go into one receipt.
  // A payment for an invoice in another currency gets a receipt of its own, in that currency.
  void add(const Head &head, const Payment &payment);
  void leaveOutLine();
  // Banks write a sum after each group of payments. `told` is that sum: if the payments since the last sum give another
  // one, the message at the end of the import names the line.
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
  std::vector<std::int64_t> lines_;       // for each payment in receipt_, its line in the bank's file
  std::map<std::int32_t, m4val> settled_; // for each invoice, what earlier lines of the file have paid, in its currency
  // Payments of each date that are stored already. A payment in the file is compared with them, to find out whether an
  // earlier file had it, too.
  std::map<tLongDate, std::vector<ReceiptVc::Row>> earlier_;
  m4val sum_; // the payments since the last sum in the file, added up
  Mentions unread_, withoutInvoice_, withoutNumber_, otherSums_, repeated_;
  bool isEmpty_ = true;
};

} // namespace bank
