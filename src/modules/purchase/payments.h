// What payments to suppliers and to persons have in common. Both call their fields by the same names.
//
// A payment is approved first. This locks its rows, and the payment can go to the bank. It is posted when the bank has
// paid. Until then, its date, its exchange rate and the fee can be changed, and rows that the bank did not pay can be
// struck out.
#pragma once

#include "blocks/PayModesBlock.h"
#include "blocks/PurchAccBlock.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "messages/Common.h"
#include "messages/Payments.h"
#include "modules/purchase/documents.h"

template <class T> void CopyPayment(T &payment) {
  payment.EntryDate = payment.RegDate = Today();
  payment.ApprovedFlag = payment.SentFlag = payment.OKFlag = payment.HistoryDone = 0;
  TakeNumberAway(payment);
}
template <class T> void BeginPayment(T &payment) {
  BlankAmounts(payment);
  CopyPayment(payment);
}

// Fills in the texts of the payment mode, except where the user has typed his own.
template <class T> void PayModeTyped(T &payment, const T &before, const OpenedRecord &opened) {
  const auto keepTyped = [&](auto text) {
    if (opened.isTyped(text)) payment.*text = before.*text;
  };
  ApplyPaymentMode(payment);
  keepTyped(&T::Comment);
  if constexpr (requires { payment.PayModeInfo; }) keepTyped(&T::PayModeInfo);
}

template <class T> void KeepPayment(const T &stored, T &payment) {
  Keep(stored, payment, &T::HistoryDone);
  if (!stored.ApprovedFlag) return;
  const auto before = RowsOf(stored);
  const auto rows = RowsOf(payment);
  // A row that was struck out stays struck out.
  for (std::size_t i = 0; i < std::min(rows.size(), before.size()); i++)
    if (before[i].Excluded) rows[i].Excluded = 1;
}

// Works out the exchange rate from the amount in home currency that the bank has reported. The rate then counts as
// typed, so a new date does not replace it.
template <class T> void WorkOutRate(T &payment, int decimals, OpenedRecord &opened) {
  if (payment.CurPayVal.isZero()) return;
  payment.ExchRate = RateFrom(payment.BasePayVal - payment.BankFee, payment.CurPayVal, payment.CurncyCode, decimals);
  opened.typed(&T::ExchRate);
}

// ---- the check ------------------------------------------------------------------------------------------------------

template <class T> int CheckNumberAndApproval(T &payment, const T *stored) {
  if (const int error = CheckNumber(payment, stored)) return error;
  if (payment.OKFlag && !payment.ApprovedFlag) return SetFieldError(msg::ApproveBeforePosting, &T::SerNr);
  return CheckRecordDate(payment);
}

// The payment mode cannot be corrected after the approval, so an unknown one is refused when the payment is approved.
template <class T> int CheckModeToPay(const T &payment, const T *stored) {
  return CheckPaymentMode(payment, payment.ApprovedFlag && !(stored && stored->ApprovedFlag));
}

// ---- the posting ----------------------------------------------------------------------------------------------------

inline void PostExchangeGain(Posting &posting, const m4val &gain, std::string_view about) {
  const auto &accounts = Settings<PurchAccBlock>();
  posting.credit(gain.isNegative() ? accounts.LossAcc : accounts.GainAcc, gain, {.about = about});
}

// If the bank account is in the currency of the payment, the ledger row also has the amount in that currency. The job
// that revalues such accounts needs it.
template <class T>
LedgerRow AtBank(Posting &posting, const T &payment, const PayModesBlock &mode, const m4val &inCurrency,
                 LedgerRow row = {}) {
  row.text = mode.PMText;
  const AccountVc *account = payment.CurncyCode.empty() ? nullptr : posting.findAccount(mode.PMAccount);
  if (!account || account->CurncyCode != payment.CurncyCode) return row;
  const bool ownRow = row.ownRow;
  row = OwnRowIn(payment, inCurrency, row);
  row.ownRow = ownRow;
  return row;
}

// The sum of the payment rows that were already posted on the bank account, each by itself. PostBank() posts the
// payment's total less this sum.
struct ShownAtBank {
  m4val inCurrency, atHome;
  // The objects (such as cost centres) for exchange gains and rounding.
  ObjectList about;
};

// Posts what belongs to no single row: the bank's fee, which is always in home currency, and the money that leaves the
// bank account.
template <class T>
void PostBank(Posting &posting, const T &payment, const PayModesBlock *mode, const ShownAtBank &shown = {}) {
  if (!mode) return posting.refuse(msg::UnknownCode, payment.PayMode);
  const auto &accounts = Settings<PurchAccBlock>();
  posting.debit(accounts.FeeAcc, payment.BankFee, {.ownRow = true});
  const LedgerRow row = AtBank(posting, payment, *mode, payment.CurPayVal - shown.inCurrency, {.ownRow = true});
  const m4val feeInOwnRow = row.currency.empty() ? m4val() : payment.BankFee;
  posting.credit(mode->PMAccount, payment.BasePayVal - shown.atHome - feeInOwnRow, row);
  posting.credit(mode->PMAccount, feeInOwnRow, {.text = mode->PMText, .ownRow = true});
  PostExchangeGain(posting, MultiplyByRate(payment.CurPayVal, payment.ExchRate) + payment.BankFee - payment.BasePayVal,
                   shown.about);
  posting.balanceOn(accounts.RoundAcc, {.about = shown.about});
}
