// The ledger transaction of a payment to suppliers: debits the payables account and credits the bank account. Cash
// discounts, the bank's fee, and exchange gains or losses go to accounts of their own.
#include "ledger/money/homecurrency.h"
#include "ledger/money/terms.h"
#include "modules/purchase/payables.h"
#include "modules/purchase/payments.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierpayments.h"
#include "values/PurchaseVATKind.h"

namespace {

using Row = SuppPayVc::Row;

class PaymentPosting {
public:
  explicit PaymentPosting(const SuppPayVc &payment)
      : payment_(payment), mode_(PaymentModeOrFirst(payment.PayMode)),
        posting_(SourceType::supplierPayment, payment.SerNr, payment.TransDate,
                 TextWithRate(firstSupplier(), "  ", payment)) {}

  Posting build() {
    for (const Row &row : RowsOf(payment_)) {
      if (!Counts(row)) continue;
      if (IsOnAccount(row))
        postOnAccount(row);
      else if (const auto invoice = Find<PurchInvVc>(row.InvSerNr))
        postPaid(row, *invoice);
    }
    shownAtBank_.about = CommonObjects(objects_);
    PostBank(posting_, payment_, mode_, shownAtBank_);
    return std::move(posting_);
  }

private:
  std::string firstSupplier() const {
    for (const Row &row : RowsOf(payment_))
      if (Counts(row))
        if (const auto supplier = Find<SupplierVc>(row.VECode))
          return supplier->Code.str() + "  " + supplier->Name.str();
    return {};
  }
  m4val home(const m4val &amount) const { return MultiplyByRate(amount, payment_.ExchRate); }
  std::string_view objectsOf(const Row &row) const { return accounts_.SupObjects ? row.Objects.view() : ""; }

  void postOnAccount(const Row &row) {
    const auto [known, isNew] = onAccount_.try_emplace(row.VECode.str());
    if (isNew) known->second = PostedOnAccount(row.VECode, payment_);
    const m4val paid = known->second.add(row.Sum, payment_.ExchRate);
    posting_.debit(accounts_.PrepayAcc, paid, OwnRowIn(payment_, row.Sum, {.objects = objectsOf(row)}));
    PostExchangeGain(posting_, paid - home(row.Sum), row.Objects);
  }

  void postPaid(const Row &row, const PurchInvVc &invoice) {
    const str255 text = IntToText(invoice.SerNr);
    const LedgerRow details = {.objects = objectsOf(row), .text = text};
    const ObjectList ofInvoice = objects_.emplace_back(ObjectsOfWhole(invoice));
    if (IsSameCurrency(invoice.CurncyCode, payment_.CurncyCode)) {
      // The debt was posted at the exchange rate of the invoice, so the same rate is used to settle it.
      const m4val owed = debts_.try_emplace(invoice.SerNr, invoice, posting_.transaction()).first->second.take(row.Sum);
      posting_.debit(PayablesAccount(invoice), owed, OwnRowIn(invoice, row.Sum, details));
      PostExchangeGain(posting_, owed - home(row.Sum), ofInvoice);
    } else {
      // The invoice is in another currency than the payment. This only happens with imported payments.
      posting_.debit(PayablesAccount(invoice), home(row.Sum), OwnRowIn(payment_, row.Sum, details));
    }
    if (row.RowKind == PaymentRow::payment) showAtBank(row);
    if (row.RowKind == PaymentRow::discount) postDiscount(row, invoice, ofInvoice);
  }

  // If the row has objects (such as cost centres), its amount gets a ledger row of its own on the bank account, with
  // these objects.
  void showAtBank(const Row &row) {
    if (row.Objects.empty() || !mode_) return;
    posting_.credit(mode_->PMAccount, home(row.Sum),
                    AtBank(posting_, payment_, *mode_, row.Sum, {.objects = row.Objects}));
    shownAtBank_.inCurrency += row.Sum;
    shownAtBank_.atHome += home(row.Sum);
  }

  // VAT can only be deducted if it was paid, so a cash discount lowers the input VAT, too.
  void postDiscount(const Row &row, const PurchInvVc &invoice, std::string_view about) {
    posting_.credit(accounts_.DiscAcc, home(row.Sum), {.about = about, .ownRow = true});
    if (accounts_.DiscVATAcc.empty() || invoice.VATKind != PurchaseVATKind::domestic) return;
    const m4val vat = home(M4ValRound(row.Sum * VatInTotal(invoice) / invoice.InvTotal, 2));
    posting_.debit(accounts_.DiscVATAcc, vat);
    posting_.credit(accounts_.InVATAcc, vat, {.ownRow = true});
  }

  const PurchAccBlock &accounts_ = Settings<PurchAccBlock>();
  const SuppPayVc &payment_;
  const PayModesBlock *const mode_;
  Posting posting_;
  std::vector<ObjectList> objects_;                // of each row's invoice
  std::map<std::int32_t, PostedDebt> debts_;       // by invoice
  std::map<std::string, PaidOnAccount> onAccount_; // by supplier
  ShownAtBank shownAtBank_;
};

} // namespace

Posting PostingOf(const SuppPayVc &payment) { return PaymentPosting(payment).build(); }
