// Export 142: supplier payments as a file for the bank. payments.cpp chooses them, writes the file and marks them as
// sent. Each country has a source file here, with the formats of its banks.
#pragma once

#include "blocks/BankFileBlock.h"
#include "exchange/bank/leftout.h"
#include "exchange/bank/records.h"
#include "registers/PurchInvVc.h"
#include "registers/RcVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "texts/BankFiles.h"

#include <functional>
#include <optional>

namespace bank {

namespace why = texts::BankFiles;

// A payment row that the bank has to carry out. Discounts, and rows that were struck out, are not among them.
struct Transfer {
  int place; // row number in the payment, from 0
  SuppPayVc::Row row;
  Record<PurchInvVc> invoice; // empty (false) for a payment on account
  Record<SupplierVc> payee;   // the supplier in "Pay to" of the invoice, or else the supplier of the row
  // The account that gets the money. At first that of the row: payTo() and payToAccountsAmongBanks() can change it.
  std::string account;
  int remark = 0; // number of a message about this row for the user, or 0

  // Whether the amount is negative. A row without an amount is a credit if its invoice is a credit note.
  bool isCredit() const;
  bool hasSamePayee(const Transfer &other) const;
  std::string_view payeeName() const; // the name on the invoice, unless another company is paid ("Pay to")
};

std::string AsTyped(std::string_view account);

// A payment that is to be written into the file. It is sent with all its rows or not at all, as it will be posted as a
// whole.
class PaymentOrder {
public:
  explicit PaymentOrder(const SuppPayVc &payment);

  const SuppPayVc &payment;
  const std::string payingAccount; // the company's account: an IBAN, or only digits
  std::vector<Transfer> transfers;
  Records records;

  bool isIn(std::string_view currency) const { return payment.CurncyCode.empty() || payment.CurncyCode == currency; }
  m4val sum() const;
  tLongDate day() const; // the day on which the bank pays: the payment's date, or today if that has passed

  // The functions whose names begin with `refuse` or `need` keep the whole payment, or some of its rows, out of the
  // file. They report the reason to the user.
  void refuse(int reason, std::string_view detail = {}) {
    refusals_.add(reason, payment.SerNr, LeftOut::whole, detail);
  }
  void refuseRows(int reason, const std::function<bool(const Transfer &)> &which);
  void refuseStopped();
  void refuseCredited();
  void takeOffPaidAhead();
  void needPayingAccount();
  void needInvoices();
  void needPayees();
  // Sets the account of each transfer as the file needs it: `written` formats the account. Refuses rows without an
  // account.
  void payTo(std::string (*written)(std::string_view account));
  // Suppliers abroad can have their account number in the register "Banks". Then the money goes to that account. Call
  // this after payTo().
  void payToAccountsAmongBanks();

  // For formats without credit notes: deducts each credit from the largest row to the same payee.
  void setOffCredits();

  // Adds a transfer to the bank's file, or refuses it if one of its texts is too long for the file.
  void add(const Transfer &transfer, const Records &more);
  // Returns whether the payment may be sent. If not, `leftOut` gets the reasons.
  bool settle(LeftOut &leftOut);
  // Lists in `leftOut` what has changed since the approval, such as the payee's account. The payment is sent all the
  // same.
  void tellChanges(LeftOut &leftOut) const;

private:
  LeftOut refusals_;
};

// The format of the payment files for a country's banks.
struct PaymentFormat {
  std::function<void(PaymentOrder &order)> write;
  // Adds the records before and after the payments, if the format has any. The function may raise counters in
  // `settings`, which are stored once the file is written.
  std::function<Records(const Records &payments, const m4val &sum, BankFileBlock &settings)> frame = {};
  Records::Form form = {};
  bool inCodePage = false;        // the bank expects the character set of DOS, whatever the user has chosen
  std::string_view fileName = {}; // the name that the bank expects
  // If set, the file is written into the outbox folder of the bank's program. The file name contains this number, or
  // the next one that is free. If the number is 0, the file name contains the time.
  std::optional<int> outbox = {};
};

// Each function returns nothing if the user, or the company's settings, have chosen no valid format.
std::optional<PaymentFormat> SwedishPayments(const RcVc &spec);
std::optional<PaymentFormat> NorwegianPayments();
std::optional<PaymentFormat> FinnishPayments(const RcVc &spec);
std::optional<PaymentFormat> EstonianPayments(const RcVc &spec);

void WriteSwedishForeignPayment(PaymentOrder &order);

} // namespace bank
