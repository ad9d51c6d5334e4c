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

// A row of a payment that pays something: it is no discount, and not struck out.
struct Transfer {
  int place; // in the payment, from 0
  SuppPayVc::Row row;
  Record<PurchInvVc> invoice; // false for a payment on account
  Record<SupplierVc> payee;   // the supplier in "Pay to" of the invoice, else its own supplier
  std::string account;        // gets the money: the account in the row, unless the country's format has another rule
  int remark = 0;             // message to the user about this row, with the number of its invoice; 0: none

  // Whether the row is a credit, by the sign of its amount. If it has no amount, its invoice decides.
  bool isCredit() const;
  bool hasSamePayee(const Transfer &other) const;
  std::string_view payeeName() const; // for a supplier, the name on his invoice
};

std::string AsTyped(std::string_view account);

// One payment on its way into the file. It is sent with all its rows or not at all, as all of it will be posted.
class PaymentOrder {
public:
  explicit PaymentOrder(const SuppPayVc &payment);

  const SuppPayVc &payment;
  const std::string payingAccount; // the company's account: an IBAN, or only digits
  std::vector<Transfer> transfers;
  Records records;

  bool isIn(std::string_view currency) const { return payment.CurncyCode.empty() || payment.CurncyCode == currency; }
  m4val sum() const;
  tLongDate day() const; // on which the bank is to pay: the payment's date, but not before today

  // These keep the whole payment or some of its rows out of the file, and report the reason to the user.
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
  // `written` formats accounts for the file. Every row needs an account.
  void payTo(std::string (*written)(std::string_view account));
  void payToAccountsAmongBanks(); // for payments abroad; call it after payTo

  // For formats without credit notes: deducts each credit from the largest row to the same payee.
  void setOffCredits();

  void add(const Transfer &transfer, const Records &more); // refuses the row if they do not fit
  bool settle(LeftOut &leftOut); // whether the payment may be sent. If not, `leftOut` gets the reasons
  // Lists what has changed since the approval, but does not keep the payment out of the file.
  void tellChanges(LeftOut &leftOut) const;

private:
  LeftOut refusals_;
};

// The format of the payment files for a country's banks. The row of the export in door.cpp names its window.
struct PaymentFormat {
  std::function<void(PaymentOrder &order)> write;
  // Adds the records before and after the payments, if the format has any. It may raise counters in `settings`, which
  // are stored once the file is written.
  std::function<Records(const Records &payments, const m4val &sum, BankFileBlock &settings)> frame = {};
  Records::Form form = {};
  bool inCodePage = false;        // the code page of DOS, whatever the user has chosen
  std::string_view fileName = {}; // the name that the bank expects
  std::optional<int> outbox = {}; // number of the outbox where the bank fetches it (OpenOutboxFile)
};

// They return nothing if the run specification or the company's settings name no valid format.
std::optional<PaymentFormat> SwedishPayments(const RcVc &spec);
std::optional<PaymentFormat> NorwegianPayments();
std::optional<PaymentFormat> FinnishPayments(const RcVc &spec);
std::optional<PaymentFormat> EstonianPayments(const RcVc &spec);

void WriteSwedishForeignPayment(PaymentOrder &order);

} // namespace bank
