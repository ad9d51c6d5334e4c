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
  Record<SupplierVc> supplier;

  // The amount tells. Only where there is none the invoice does.
  bool isCredit() const;
};

// One payment on its way into the file.
class PaymentOrder {
public:
  explicit PaymentOrder(const SuppPayVc &payment);

  const SuppPayVc &payment;
  const std::string payingAccount; // its digits
  std::vector<Transfer> transfers; // those that are left when it is written are in its records
  Records records;

  bool isIn(std::string_view currency) const { return payment.CurncyCode.empty() || payment.CurncyCode == currency; }
  m4val sum() const;

  void refuse(int reason) { refusal_ = reason; } // all of it
  void leaveOut(int reason, const std::function<bool(const Transfer &)> &which);
  void needInvoices();

  // Whether its records may be sent. What is not is added to the list.
  bool settle(LeftOut &leftOut) const;

private:
  int refusal_ = 0;
  LeftOut rows_;
  std::vector<std::string> creditsLeftOut_; // their suppliers
};

struct PaymentFormat {
  std::function<void(PaymentOrder &order)> write;
  // The whole file, where it has more than the records of its payments. It may count on in the settings, which are stored
  // when the file is.
  std::function<Records(const Records &payments, const m4val &sum, BankFileBlock &settings)> frame = {};
  Records::Form form = {};
  bool inCodePage = false; // of DOS, whatever the user has chosen
};

// Nothing when the choices or the company's settings give none.
std::optional<PaymentFormat> SwedishPayments(const RcVc &spec);
std::optional<PaymentFormat> NorwegianPayments();
std::optional<PaymentFormat> FinnishPayments(const RcVc &spec);
std::optional<PaymentFormat> EstonianPayments(const RcVc &spec);

void WriteSwedishForeignPayment(PaymentOrder &order);

} // namespace bank
