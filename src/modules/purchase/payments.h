// What payments to suppliers and to persons have in common. Both call their fields by the same names.
//
// A payment is approved first, which locks its rows and lets it go to the bank. It is posted when the bank has made it;
// until then its day, its rate and the fee may change, and a row that the bank did not pay can be struck out.
#pragma once

#include "blocks/PayModesBlock.h"
#include "blocks/PurchAccBlock.h"
#include "ledger/money/rowsums.h"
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

template <class T> void KeepPayment(const T &stored, T &payment) {
  if (stored.OKFlag) return KeepAllBut(stored, payment);
  if (!stored.ApprovedFlag) return Keep(stored, payment, &T::HistoryDone);
  const Record<T> sent(payment);
  KeepAllBut(stored, payment, &T::TransDate, &T::ExchRate, &T::CurPayVal, &T::BasePayVal, &T::BankFee, &T::OKFlag);
  const auto rows = RowsOf(payment);
  for (std::size_t i = 0; i < std::min(rows.size(), sent.rows().size()); i++)
    if (sent.rows()[i].Excluded) rows[i].Excluded = 1;
}

// The bank has told what it made of the amount.
template <class T> void WorkOutRate(T &payment, int decimals) {
  if (!payment.CurPayVal.isZero())
    payment.ExchRate = RateFrom(payment.BasePayVal - payment.BankFee, payment.CurPayVal, payment.CurncyCode, decimals);
}

// ---- the check ------------------------------------------------------------------------------------------------------

template <class T> int CheckNumberAndApproval(T &payment, const T *stored) {
  if (const int error = CheckNumber(payment, stored)) return error;
  if (payment.OKFlag && !payment.ApprovedFlag) return SetFieldError(msg::ApproveBeforePosting, &T::SerNr);
  return CheckRecordDate(payment);
}

// ---- the posting ----------------------------------------------------------------------------------------------------

inline void PostExchangeGain(Posting &posting, const m4val &gain) {
  const auto &accounts = Settings<PurchAccBlock>();
  posting.credit(gain.isNegative() ? accounts.LossAcc : accounts.GainAcc, gain);
}

// What follows the rows: the fee, and the money that leaves the bank, as far as rows of their own have not `shown` it.
template <class T>
void PostBank(Posting &posting, const T &payment, const PayModesBlock *mode, const m4val &shown = 0) {
  if (!mode) return posting.refuse(msg::UnknownCode, payment.PayMode);
  const auto &accounts = Settings<PurchAccBlock>();
  posting.debit(accounts.FeeAcc, payment.BankFee, {.ownRow = true});
  posting.credit(mode->PMAccount, payment.BasePayVal - shown, {.text = mode->PMText, .ownRow = true});
  PostExchangeGain(posting, MultiplyByRate(payment.CurPayVal, payment.ExchRate) + payment.BankFee - payment.BasePayVal);
  posting.balanceOn(accounts.RoundAcc);
}
