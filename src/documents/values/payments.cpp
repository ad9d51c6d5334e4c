// The fields of what goes with money: payments to suppliers and persons, and the receipts of the cash register.
#include "blocks/CashInFormBlock.h"
#include "blocks/CashOutFormBlock.h"
#include "blocks/PersPayFormBlock.h"
#include "blocks/SuppPayFormBlock.h"
#include "documents/types.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "registers/BankVc.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/PersPayVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppPayVc.h"
#include "texts/PrintJobs.h"
#include "values/Country.h"

namespace {

constexpr std::int16_t paymentRow = 1; // the other kinds are discounts and write-offs, for which no money goes

// ---- suppliers ------------------------------------------------------------------------------------------------------

struct PaidInvoice {
  SuppPayVc::Row row;
  Record<PurchInvVc> invoice; // false for a payment on account

  std::string_view payee() const { return invoice ? OwnOr(invoice->PayToCode, invoice->VECode) : row.VECode.view(); }
};

class SupplierPaymentValues final : public DocValues {
public:
  // All rows are for the same payee.
  SupplierPaymentValues(const SuppPayVc &payment, std::vector<PaidInvoice> rows)
      : payment_(payment), rows_(std::move(rows)) {
    type = DocType::supplierPayment;
    entitle(texts::PrintJobs::SupplierPayment, payee_->Name);
    form = {SuppPayFormBlock::number, SuppPayVc::number, payment.SerNr, payee_->LangCode};
    if (GetCountryCode() == Country::sweden) form.secondLanguage = payment.PayMode;
    rowCount = static_cast<int>(rows_.size());
    if (!payment.ApprovedFlag) stamp = Stamp::draft;
  }

  DocValue row(int code, int index) const override {
    const auto &[row, invoice] = RowOrEmpty(rows_, index);
    switch (code) {
    case 69: return row.Comment;
    case 319: return row.BankAccount;
    case 320: return invoice->InvDate;
    case 321: return invoice->DueDate;
    case 322: return row.Sum;
    case 323: return invoice->InvoiceNr;
    default: return DocValue::unknown();
    }
  }

  DocValue head(const DocField &field) const override {
    const PaidInvoice &first = rows_.front();
    const m4val total = SumOf(rows_, [](const PaidInvoice &paid) { return paid.row.Sum; });
    switch (field.code) {
    case 3: return AddressOf(*payee_);
    case 77: return total > 0 ? DocValue(total) : DocValue(GetLangText(texts::Documents::NothingToPay));
    case 78: return When(total > 0, AmountInWords(total, ftAmount));
    case 88: return payment_.CurncyCode;
    case 160: return first.row.Comment;
    case 208: return payee_->Name;
    case 209: return payment_.TransDate;
    case 324: return first.row.BankAccount;
    case 325: return first.invoice->PayRef;
    case 326: return bank_ ? bank_->Name.view() : payee_->PayAccount.view();
    case 327: return bank_->Addr1;
    case 328: return bank_->Addr2;
    case 329: return payment_.PayModeInfo;
    case 330: return payment_.Comment;
    case 331: return payment_.SerNr;
    case 332: return {payment_.RegDate, ftLongDate};
    case 333: return payee_->Comment;
    case 334: return invoiceList();
    default: return IsCommonField(field.code) ? DocValue::unknown() : DocValue(); // no stray text on a cheque
    }
  }

private:
  str255 invoiceList() const {
    str255 list;
    for (const PaidInvoice &paid : rows_) PStrAppendItem(list, paid.invoice->InvoiceNr, str255::capacity);
    return list;
  }

  const SuppPayVc &payment_;
  const std::vector<PaidInvoice> rows_;
  const Record<SupplierVc> payee_ = Find<SupplierVc>(rows_.front().payee());
  const Record<BankVc> bank_ = Find<BankVc>(payee_->PayAccount.view());
};

// ---- persons --------------------------------------------------------------------------------------------------------

class PersonPaymentValues final : public RecordValues<PersPayVc> {
public:
  explicit PersonPaymentValues(const PersPayVc &payment)
      : RecordValues(DocType::personPayment, payment, PersPayFormBlock::number, texts::PrintJobs::PaymentToPerson) {
    std::ranges::copy_if(RowsOf(payment), std::back_inserter(rows_),
                         [](const PersPayVc::Row &row) { return !row.Excluded; });
    rowCount = static_cast<int>(rows_.size());
  }

  DocValue row(int code, int index) const override {
    const PersPayVc::Row &row = RowOrEmpty(rows_, index);
    switch (code) {
    case 160: return row.PersonName;
    case 322: return {row.Sum, ftDec23};
    case 326: return row.BankAccount;
    case 350: return row.PersonCode;
    default: return DocValue::unknown();
    }
  }

  DocValue head(const DocField &field) const override {
    const PersPayVc &payment = record_;
    switch (field.code) {
    case 72: return payment.SerNr;
    case 73:
    case 77: return payment.CurPayVal;
    case 78: return AmountInWords(payment.CurPayVal, ftAmount);
    case 88: return payment.CurncyCode;
    case 172: return payment.ExchRate;
    case 203: return payment.BasePayVal;
    case 261: return payment.Sign;
    case 285: return payment.EntryDate;
    case 319: return payment.Comment;
    case 332: return payment.RegDate;
    case 339: return payment.BankFee;
    default: return DocValue::unknown();
    }
  }

private:
  std::vector<PersPayVc::Row> rows_; // but for those that are struck out
};

// ---- the cash register ----------------------------------------------------------------------------------------------

// Until the money is booked there is no receipt for it: the form stays empty.
template <class T> class CashValues final : public RecordValues<T> {
public:
  using RecordValues<T>::RecordValues;

  DocValue head(const DocField &field) const override { return this->record_.OKFlag ? booked(field.code) : DocValue(); }

private:
  DocValue booked(int code) const {
    const T &cash = this->record_;
    switch (code) {
    case 69: return cash.Comment;
    case 77: return cash.Total;
    case 78: return AmountInWords(cash.Total, ftAmount);
    case 92: return UserNameByCode(cash.Sign);
    case 179: return cash.SerNr;
    case 285: return cash.TransDate;
    case 350: return cash.Sign;
    default: return Own(code, cash);
    }
  }

  static DocValue Own(int code, const CashInVc &cash) {
    switch (code) {
    case 2: return AddressOf(cash);
    case 73: return cash.NetSum;
    case 74: return cash.VATSum;
    default: return DocValue::unknown();
    }
  }
  static DocValue Own(int code, const CashOutVc &cash) {
    return code == 2 ? DocValue(cash.Addr0) : DocValue::unknown();
  }
};

} // namespace

std::vector<DocPointer> SupplierPaymentDocuments(const SuppPayVc &payment) {
  std::vector<std::vector<PaidInvoice>> byPayee; // in the order in which they first appear
  for (const SuppPayVc::Row &row : RowsOf(payment)) {
    if (row.Excluded || row.RowKind != paymentRow) continue;
    PaidInvoice paid{row, Find<PurchInvVc>(row.InvSerNr)};
    if (paid.payee().empty()) continue;
    const auto same = std::ranges::find(byPayee, paid.payee(), [](const auto &rows) { return rows.front().payee(); });
    (same == byPayee.end() ? byPayee.emplace_back() : *same).push_back(std::move(paid));
  }
  std::vector<DocPointer> documents;
  for (auto &rows : byPayee) documents.push_back(std::make_unique<SupplierPaymentValues>(payment, std::move(rows)));
  return documents;
}

DocPointer PersonPaymentDocument(const PersPayVc &payment) { return std::make_unique<PersonPaymentValues>(payment); }

DocPointer CashInDocument(const CashInVc &cash) {
  return std::make_unique<CashValues<CashInVc>>(DocType::cashIn, cash, CashInFormBlock::number,
                                                texts::PrintJobs::CashIn);
}

DocPointer CashOutDocument(const CashOutVc &cash) {
  return std::make_unique<CashValues<CashOutVc>>(DocType::cashOut, cash, CashOutFormBlock::number,
                                                 texts::PrintJobs::CashOut);
}
