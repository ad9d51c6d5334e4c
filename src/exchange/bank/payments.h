// Export 142: supplier payments as a file for the bank. payments.cpp chooses them, writes the file and marks them as sent;
// each country has a file here that tells what its banks want to read.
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

// A row that pays something: no discount, and not struck out.
struct Transfer {
  int place; // in the payment, from 0
  SuppPayVc::Row row;
  Record<PurchInvVc> invoice; // false for a payment on account
  Record<SupplierVc> payee;   // "Pay to" of the invoice before its supplier
  std::string account;        // that gets the money: the one in the row, unless the country has another rule
  int remark = 0;             // what the user should know of it: a message that its invoice completes

  // The amount tells. Only where there is none the invoice does.
  bool isCredit() const;
  bool hasSamePayee(const Transfer &other) const;
  std::string_view payeeName() const; // a supplier's as it stands on his invoice
};

std::string AsTyped(std::string_view account);

// One payment on its way into the file. It is sent whole or not at all: what the bank has not paid must not be posted.
class PaymentOrder {
public:
  explicit PaymentOrder(const SuppPayVc &payment);

  const SuppPayVc &payment;
  const std::string payingAccount; // of the company, in digits
  std::vector<Transfer> transfers;
  Records records;

  bool isIn(std::string_view currency) const { return payment.CurncyCode.empty() || payment.CurncyCode == currency; }
  m4val sum() const;
  tLongDate day() const; // on which the bank is to pay. No bank does so before today

  // What keeps it out of the file, and is told to the user: all of it, or some of its rows.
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
  void payTo(std::string (*written)(std::string_view account)); // as the file has accounts. Every row needs one
  void payToAccountsAmongBanks();                               // abroad, after it

  // For files that have no mark for a credit note: each is taken off the largest row to the same payee.
  void setOffCredits();

  void add(const Transfer &transfer, const Records &more); // must fit
  bool settle(LeftOut &leftOut);                           // whether its records may be sent. Else the list tells why
  void tellChanges(LeftOut &leftOut) const;                // since it was approved, that keep nothing out of the file

private:
  LeftOut refusals_;
};

// All that a country's banks want of a file. Its window stands in the row of the export (door.cpp).
struct PaymentFormat {
  std::function<void(PaymentOrder &order)> write;
  // The whole file, where it has more than the records of its payments. It may count on in the settings, which are stored
  // when the file is.
  std::function<Records(const Records &payments, const m4val &sum, BankFileBlock &settings)> frame = {};
  Records::Form form = {};
  bool inCodePage = false; // of DOS, whatever the user has chosen
  std::string_view fileName = {}; // that the bank wants it to have
  std::optional<int> outbox = {}; // the bank's program fetches it there, by that number (OpenOutboxFile)
};

// Nothing when the choices or the company's settings give none.
std::optional<PaymentFormat> SwedishPayments(const RcVc &spec);
std::optional<PaymentFormat> NorwegianPayments();
std::optional<PaymentFormat> FinnishPayments(const RcVc &spec);
std::optional<PaymentFormat> EstonianPayments(const RcVc &spec);

void WriteSwedishForeignPayment(PaymentOrder &order);

} // namespace bank
