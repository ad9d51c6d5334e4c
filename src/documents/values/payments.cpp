// The fields that payments to suppliers, payments to persons, and cash register receipts can print.
#include "blocks/CashInFormBlock.h"
#include "blocks/CashOutFormBlock.h"
#include "blocks/PersPayFormBlock.h"
#include "blocks/SuppPayFormBlock.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "lists/documents.h"
#include "lists/form-fields.h"
#include "registers/BankVc.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/PersPayVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppPayVc.h"
#include "texts/PrintJobs.h"
#include "values/Country.h"

namespace {

constexpr std::int16_t paymentRow = 1; // the other kinds are discounts and write-offs, which are not paid

// ---- suppliers ------------------------------------------------------------------------------------------------------

struct PaidInvoice {
  SuppPayVc::Row row;
  Record<PurchInvVc> invoice; // empty for a payment on account, which is for no invoice

  // An invoice can name another payee than its supplier: if supplier A's invoice has B in
  // `PayToCode`, the money goes to B. Without an invoice, the supplier in the payment row is paid.
  // The result is a view into this object's data and must not outlive it.
  std::string_view payee() const { return invoice ? OwnOr(invoice->PayToCode, invoice->VECode) : row.VECode.view(); }
};

// One document for one payee of a payment; `SupplierPaymentDocuments` splits the rows. `rows` must
// not be empty, since the payee and several head fields are taken from the first row.
class SupplierPaymentValues final : public DocValues {
public:
  // `rows` has only rows that are paid to the same payee.
  SupplierPaymentValues(const SuppPayVc &payment, std::vector<PaidInvoice> rows)
      : payment_(payment), rows_(std::move(rows)) {
    type = DocType::supplierPayment;
    entitle(texts::PrintJobs::SupplierPayment, payee_->Name);
    form = {SuppPayFormBlock::number, SuppPayVc::number, payment.SerNr, payee_->LangCode};
    // For Sweden, the second language of the form holds the payment mode rather than a language.
    if (GetCountryCode() == Country::sweden) form.secondLanguage = payment.PayMode;
    // Counts `rows_`, because `rows` has already been moved from.
    rowCount = static_cast<int>(rows_.size());
    if (!payment.ApprovedFlag) stamp = Stamp::draft;
  }

  DocValue row(int code, int index) const override {
    const auto &[row, invoice] = RowOrEmpty(rows_, index);
    switch (code) {
    case FormField::comment: return row.Comment;
    case FormField::payeeAccountOrComment: return row.BankAccount;
    // For a payment on account, the invoice is an empty record, so the fields taken from it have
    // nothing to show.
    case FormField::paidInvoiceDate: return invoice->InvDate;
    case FormField::paidInvoiceDueDate: return invoice->DueDate;
    case FormField::paidAmount: return row.Sum;
    case FormField::paidInvoiceNumber: return invoice->InvoiceNr;
    default: return DocValue::unknown();
    }
  }

  DocValue head(const DocField &field) const override {
    const PaidInvoice &first = rows_.front();
    // The sum for this payee, not for the whole payment. If a payment has rows of 100 and 50 for A
    // and 70 for B, A's document shows 150. Rows of 100 and -120 give -20, so the document says
    // that there is nothing to pay.
    const m4val total = SumOf(rows_, [](const PaidInvoice &paid) { return paid.row.Sum; });
    switch (field.code) {
    case FormField::deliveryNameAndAddress: return AddressOf(*payee_);
    case FormField::total: return total > 0 ? DocValue(total) : DocValue(GetLangText(texts::Documents::NothingToPay));
    case FormField::totalInWords: return When(total > 0, AmountInWords(total, ftAmount, payment_.CurncyCode));
    case FormField::currency: return CurrencyOrHome(payment_.CurncyCode);
    // One comment is printed for all rows, that of the first. The bank account and the payment
    // reference are also taken from the first row.
    case FormField::text: return first.row.Comment;
    case FormField::supplierOrPayeeName: return payee_->Name;
    case FormField::receiptOrPaymentDate: return payment_.TransDate;
    case FormField::bankAccount: return first.row.BankAccount;
    case FormField::supplierPaymentReference: return first.invoice->PayRef;
    // `PayAccount` can be the code of a bank or an account as such. If no bank has that code, the
    // content of the field is printed unchanged.
    case FormField::bankNameOrAccount: return bank_ ? bank_->Name.view() : payee_->PayAccount.view();
    case FormField::bankText: return bank_->Addr1;
    case FormField::secondBankText: return bank_->Addr2;
    case FormField::paymentModeInformation: return payment_.PayModeInfo;
    case FormField::paymentMode: return payment_.Comment;
    case FormField::paymentNumber: return payment_.SerNr;
    case FormField::registrationDate: return {payment_.RegDate, ftLongDate};
    case FormField::supplierComment: return payee_->Comment;
    case FormField::invoicesOrRowNumber: return invoiceList();
    // For a field that the document does not have, other documents print " X ". A cheque must not have an " X " on it,
    // so here the field stays empty.
    default: return IsCommonField(field.code) ? DocValue::unknown() : DocValue();
    }
  }

private:
  str255 invoiceList() const {
    str255 list;
    for (const PaidInvoice &paid : rows_) PStrAppendItem(list, paid.invoice->InvoiceNr, str255::capacity);
    return list;
  }

  // A reference, not a copy: the payment must live longer than its documents.
  const SuppPayVc &payment_;
  const std::vector<PaidInvoice> rows_;
  // Members are initialized in the order of their declaration. The payee needs `rows_`, and the
  // bank needs the payee, so these lines must stay in this order. The constructor's body can then
  // use all of them.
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
    // `row` takes its index from the filtered rows, so the count must be theirs too. If the second
    // of three rows is excluded, the count is 2, and index 1 is the payment's third row.
    rowCount = static_cast<int>(rows_.size());
    if (!payment.ApprovedFlag) stamp = Stamp::draft;
  }

  DocValue row(int code, int index) const override {
    const PersPayVc::Row &row = RowOrEmpty(rows_, index);
    switch (code) {
    case FormField::text: return row.PersonName;
    case FormField::paidAmount: return {row.Sum, ftDec23};
    case FormField::bankNameOrAccount: return row.BankAccount;
    case FormField::userCode: return row.PersonCode;
    default: return DocValue::unknown();
    }
  }

  DocValue head(const DocField &field) const override {
    const PersPayVc &payment = record_;
    switch (field.code) {
    case FormField::documentNumber: return payment.SerNr;
    case FormField::currency: return CurrencyOrHome(payment.CurncyCode);
    case FormField::exchangeRate: return payment.ExchRate;
    case FormField::planUser: return payment.Sign;
    case FormField::documentDate: return payment.EntryDate;
    case FormField::payeeAccountOrComment: return payment.Comment;
    case FormField::registrationDate: return payment.RegDate;
    case FormField::extraCostOrBankFee: return payment.BankFee;
    default: return DocValue::unknown();
    }
  }

  DocValue total(const DocField &field) const override {
    switch (field.code) {
    case FormField::netSum:
    // The totals are stored in the record and not added up from the rows. `CurPayVal` is put into
    // words with the payment's currency; `BasePayVal` is printed as a field of its own.
    case FormField::total: return record_.CurPayVal;
    case FormField::totalInWords: return AmountInWords(record_.CurPayVal, ftAmount, record_.CurncyCode);
    case FormField::totalCostOrPayment: return record_.BasePayVal;
    default: return DocValue::unknown();
    }
  }

private:
  std::vector<PersPayVc::Row> rows_; // without those that are struck out
};

// ---- the cash register ----------------------------------------------------------------------------------------------

// A record that is not approved is no receipt yet: its form is printed with empty fields.
template <class T> class CashValues final : public RecordValues<T> {
public:
  using RecordValues<T>::RecordValues;

  // `this->` is needed because the base class depends on `T`; the compiler would not find
  // `record_` without it.
  DocValue head(const DocField &field) const override { return this->record_.OKFlag ? booked(field.code) : DocValue(); }

private:
  DocValue booked(int code) const {
    const T &cash = this->record_;
    switch (code) {
    case FormField::comment: return Purpose(cash);
    case FormField::currency: return HomeCurrency();
    case FormField::total: return cash.Total;
    case FormField::totalInWords: return AmountInWords(cash.Total, ftAmount);
    case FormField::salesperson: return UserNameByCode(cash.Sign);
    case FormField::recordNumber: return cash.SerNr;
    case FormField::documentDate: return cash.TransDate;
    case FormField::userCode: return cash.Sign;
    // The type of the record selects the overload of `Own`, so the common fields above can be
    // shared by both kinds of receipts. A third kind would need its own overload.
    default: return Own(code, cash);
    }
  }

  static str255 Purpose(const T &cash) {
    // The comma is added only between two texts: "Front desk" and "Stamps" give "Front desk,
    // Stamps", and if one is empty, the other stands alone.
    const bool hasBoth = !cash.CounterName.empty() && !cash.Comment.empty();
    return cash.CounterName.str() + (hasBoth ? ", " : "") + cash.Comment.str();
  }

  static DocValue Own(int code, const CashInVc &cash) {
    switch (code) {
    case FormField::nameAndAddress: return AddressOf(cash);
    case FormField::netSum: return cash.NetSum;
    case FormField::vatSum: return cash.VATSum;
    default: return DocValue::unknown();
    }
  }
  static DocValue Own(int code, const CashOutVc &cash) {
    return code == FormField::nameAndAddress ? DocValue(cash.Addr0) : DocValue::unknown();
  }
};

} // namespace

// Makes one document for each payee, so rows for A, B and A give two documents: A with two rows,
// then B with one. If no row is left to pay, the result is empty. The documents refer to
// `payment`, which the caller must keep.
std::vector<DocPointer> SupplierPaymentDocuments(const SuppPayVc &payment) {
  std::vector<std::vector<PaidInvoice>> byPayee; // in the order in which the payees first appear
  for (const SuppPayVc::Row &row : RowsOf(payment)) {
    if (row.Excluded || row.RowKind != paymentRow) continue;
    PaidInvoice paid{row, Find<PurchInvVc>(row.InvSerNr)};
    // A row that names nobody to pay cannot belong to a document.
    if (paid.payee().empty()) continue;
    // The payee has to be compared before `paid` is moved into its group. A new group gets its
    // first row at once, so no group is empty, and `front()` is valid here and in
    // `SupplierPaymentValues`.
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
