// The ledger transaction of a purchase invoice: debits costs and VAT, and credits the total to the payables account. A
// credit note swaps debit and credit.
#include "blocks/PurchAccBlock.h"
#include "blocks/SalesAccBlock.h"
#include "ledger/books/inbooks.h"
#include "ledger/money/terms.h"
#include "messages/Common.h"
#include "modules/purchase/documents.h"
#include "modules/purchase/payables.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/receivedgoods.h"
#include "values/PurchaseVATKind.h"

namespace {

class PurchasePosting {
public:
  PurchasePosting(const PurchInvVc &invoice, std::int16_t source)
      : invoice_(invoice), posting_(source, invoice.SerNr, invoice.TransDate,
                                    TextWithRate(invoice.VECode.str() + " " + invoice.VEName.str(), ", ", invoice)) {
    if (IsCreditNote(invoice)) posting_.turnSides();
  }

  Posting build() {
    postCosts();
    postVat();
    postTotal();
    if (posting_.transaction().SourceType == SourceType::purchaseInvoice) postDifferenceOnGoods();
    posting_.balanceOn(Settings<SalesAccBlock>().RoundAcc, {.about = ObjectsOfWhole(invoice_)});
    return std::move(posting_);
  }

private:
  m4val home(const m4val &amount) const { return MultiplyByRate(amount, invoice_.ExchRate); }

  void postCosts() {
    for (const PurchInvVc::Row &row : RowsOf(invoice_))
      if (Counts(row))
        posting_.debit(
            row.Account, home(row.Sum),
            OwnRowIn(invoice_, row.Sum, {.objects = row.Objects, .vatCode = row.VATCode, .text = row.Comment}));
  }

  // If VAT was typed but no row has a code with VAT, there is no account to post it on. The invoice is refused then.
  void postVat() {
    const InputVat vat = InputVatOf(invoice_);
    std::map<std::string, m4val> owed; // by account
    for (std::size_t i = 0; i < vat.byCode.size(); i++) {
      const VATCodesBlock &code = SettingsRows<VATCodesBlock>()[i];
      const m4val &ofCode = vat.byCode[i].second;
      posting_.debit(code.InputVATAcc, ofCode);
      if (invoice_.VATKind == PurchaseVATKind::reverseCharge) owed[AccountOfOwedVat(code).str()] += ofCode;
    }
    if (!vat.withoutCode.isZero()) posting_.refuse(msg::EnterVATCode);
    for (const auto &[account, sum] : owed) posting_.credit(account, sum, {.ownRow = true});
  }

  // Goods that were received before the invoice were posted on GoodsInAcc at the exchange rate of their receipt. The
  // invoice has to clear exactly that amount, so the difference goes to the account for exchange gains or losses.
  void postDifferenceOnGoods() {
    const m4val difference = DifferenceOnGoods(invoice_);
    posting_.credit(Settings<SalesAccBlock>().GoodsInAcc, difference, {.ownRow = true});
    posting_.debit(difference.isNegative() == IsCreditNote(invoice_) ? accounts_.LossAcc : accounts_.GainAcc,
                   difference, {.about = ObjectsOfWhole(invoice_), .ownRow = true});
  }

  void postTotal() {
    const m4val total = home(invoice_.InvTotal);
    const bool isCash = invoice_.InvType == PurchaseInvoiceKind::cash;
    const LedgerRow row = OwnRowIn(invoice_, invoice_.InvTotal, {.objects = isCash ? "" : invoice_.Objects.view()});
    if (posting_.transaction().SourceType == SourceType::preliminaryPurchaseInvoice)
      posting_.credit(accounts_.PrelCredAcc, total, row);
    else if (isCash)
      posting_.credit(cashAccount(), total, row);
    else if (const auto credited = CreditedInvoice(invoice_))
      postCredited(*credited);
    else
      posting_.credit(PayablesAccount(invoice_), total, row);
  }

  Str<10> cashAccount() const {
    const PayModesBlock *mode = FindPaymentModeByCode(invoice_.PayTerm);
    return mode ? mode->PMAccount : accounts_.CashAcc;
  }

  // For a credit note: the payables account is debited at the exchange rate of the credited invoice, but the costs are
  // credited at the rate of the credit note. The difference is an exchange gain or loss.
  void postCredited(const PurchInvVc &credited) {
    const m4val owed = PostedDebt(credited, posting_.transaction()).take(invoice_.InvTotal);
    posting_.credit(PayablesAccount(credited), owed,
                    OwnRowIn(credited, invoice_.InvTotal, {.objects = invoice_.Objects}));
    const m4val gain = owed - home(invoice_.InvTotal);
    posting_.debit(gain.isNegative() ? accounts_.LossAcc : accounts_.GainAcc, gain,
                   {.about = ObjectsOfWhole(invoice_)});
  }

  const PurchAccBlock &accounts_ = Settings<PurchAccBlock>();
  const PurchInvVc &invoice_;
  Posting posting_;
};

} // namespace

// VATVal is the VAT that the user has typed from the supplier's invoice. If it differs from the VAT that the program
// works out, the difference is added to the first VAT code that has VAT.
InputVat InputVatOf(const PurchInvVc &invoice) {
  const bool isTyped = !invoice.VATVal.isBlank();
  const bool hasVat = invoice.VATKind != PurchaseVATKind::noVAT && !(isTyped && invoice.VATVal.isZero());
  InputVat vat = {CostsByVatCode(invoice)};
  ConvertVatTotals(vat.byCode, invoice.ExchRate);
  m4val difference = MultiplyByRate(invoice.VATVal, invoice.ExchRate);
  for (std::size_t i = 0; i < vat.byCode.size(); i++) {
    VatTotal &total = vat.byCode[i];
    if (total.base.isBlank()) continue;
    total.second = hasVat ? CalcVatAmount(SettingsRows<VATCodesBlock>()[i].VATCode, total.base, false) : 0;
    difference -= total.second;
  }
  if (!isTyped || difference.isZero()) return vat;
  const auto first = std::ranges::find_if(vat.byCode, [](const VatTotal &total) { return !total.second.isZero(); });
  (first == vat.byCode.end() ? vat.withoutCode : first->second) += difference;
  return vat;
}

Posting PreliminaryPostingOf(const PurchInvVc &invoice) {
  return PurchasePosting(invoice, SourceType::preliminaryPurchaseInvoice).build();
}

bool HasClearedPreliminary(const PurchInvVc &stored) {
  return stored.PrelFlag && !stored.OKFlag && WasClearedAway(stored, SourceType::preliminaryPurchaseInvoice);
}

Posting PostingOf(const PurchInvVc &invoice) {
  Posting posting = PurchasePosting(invoice, SourceType::purchaseInvoice).build();
  if (const auto preliminary = Find<TransactionVc>(SourceType::preliminaryPurchaseInvoice, invoice.SerNr))
    posting.reverse(*preliminary);
  else if (const auto stored = Find<PurchInvVc>(invoice.SerNr); stored && HasClearedPreliminary(*stored))
    posting.reverse(PreliminaryPostingOf(*stored).transaction());
  return posting;
}
