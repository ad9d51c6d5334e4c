// Checks a purchase invoice before it is stored. The check stops at the first fault, and the cursor goes to its field.
#include "blocks/PurchaseBlock.h"
#include "ledger/books/ledgerchecks.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/paymentreferences.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/numbers.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "messages/Payments.h"
#include "messages/Projects.h"
#include "messages/Purchases.h"
#include "messages/Sales.h"
#include "modules/purchase/documents.h"
#include "modules/purchase/purchaseinvoices.h"
#include "registers/UserVc.h"
#include "values/Country.h"

namespace {

using Row = PurchInvVc::Row;

// Returns 0 if the supplier is in order, otherwise the error that was set on the field. The
// supplier must be found before the currencies are compared, as the comparison reads his record.
int CheckSupplier(const PurchInvVc &invoice) {
  if (invoice.VECode.empty()) return SetFieldError(msg::EnterSupplier, &PurchInvVc::VECode);
  const auto supplier = Find<SupplierVc>(invoice.VECode);
  if (!supplier) return SetFieldError(msg::UnknownCode, &PurchInvVc::VECode, invoice.VECode);
  if (!IsSameCurrency(supplier->CurncyCode, invoice.CurncyCode))
    return SetFieldError(msg::WrongCurrency, &PurchInvVc::CurncyCode);
  return CheckCurrency(invoice);
}

// An invoice that names no credited invoice passes at once. Otherwise supplier and currency must
// agree and the credited invoice must have its OKFlag, because the posting takes the debt from
// that invoice and clears it on its payables account.
int CheckCredited(const PurchInvVc &invoice) {
  if (!NamesCreditedInvoice(invoice)) return 0;
  const auto refuse = [](int message, std::string_view text = {}) {
    return SetFieldError(message, &PurchInvVc::CredInv, text);
  };
  const auto credited = Find<PurchInvVc>(invoice.CredInv);
  if (!credited) return refuse(msg::CreditedInvoiceMissing);
  if (IsCreditNote(*credited)) return refuse(msg::CreditNoteCannotBeCredited);
  if (credited->VECode != invoice.VECode) return refuse(msg::InvoiceOfOtherSupplier, credited->VECode);
  if (!IsSameCurrency(credited->CurncyCode, invoice.CurncyCode)) return refuse(msg::WrongCurrency);
  return credited->OKFlag ? 0 : refuse(msg::InvoiceNotApproved);
}

// The approver is required only once OKFlag is set, so an invoice can be stored without one until
// then.
int CheckApprover(const PurchInvVc &invoice) {
  if (invoice.OKFlag && Settings<PurchaseBlock>().NeedAttest && !Exists<UserVc>(invoice.Attest))
    return SetFieldError(msg::EnterApprover, &PurchInvVc::Attest);
  return 0;
}

int CheckRow(const PurchInvVc &invoice, int place, const PurchInvVc *stored, Occasion occasion) {
  const Row &row = RowsOf(invoice)[place];
  if (!Counts(row)) return 0;
  if (const int error = occasion == Occasion::store ? CheckCostProject(invoice, place, msg::ProjectMissing) : 0)
    return error;
  // PrelFlag is read from the stored invoice. A new invoice, or one that gets the flag only now,
  // does not count as preliminary here.
  const bool isOnAccount = NamesCreditedInvoice(invoice) || (stored && stored->PrelFlag);
  if (const int error = CheckCostAccount(invoice, place, occasion, isOnAccount)) return error;
  if (!row.VATCode.empty() && !VatCodeExists(row.VATCode))
    return SetCellError<PurchInvVc>(msg::UnknownCode, place, &Row::VATCode, row.VATCode);
  return CheckCostQuantity(invoice, place);
}

} // namespace

int CheckPaymentReference(const PurchInvVc &invoice) {
  const bool isWrong = GetCountryCode() == Country::finland && !IsValidCheckDigit731(invoice.PayRef);
  return isWrong ? SetFieldError(msg::WrongCheckDigit, &PurchInvVc::PayRef) : 0;
}

int CheckPurchaseInvoice(PurchInvVc &invoice, const PurchInvVc *stored, Occasion occasion) {
  if (const int error = CheckNumberAndDate(invoice, stored)) return error;
  // On other occasions this block is skipped, but the number, the date, the rows and the balance
  // are still checked.
  if (occasion == Occasion::store) {
    for (const auto check :
         {CheckSupplier, CheckCredited, CheckObjectsExist<PurchInvVc>, CheckPaymentReference, CheckApprover})
      if (const int error = check(invoice)) return error;
    // The rate is checked once the invoice is approved or preliminary, unless it names a credited
    // invoice.
    const bool isPosted = (invoice.OKFlag || invoice.PrelFlag) && !NamesCreditedInvoice(invoice);
    if (const int error = isPosted ? CheckRate(invoice) : 0) return error;
    // Runs only after the checks above have passed, and before the rows and the difference are
    // checked.
    RecalcPurchaseInvoiceVat(invoice);
  }
  // A signed count, so that rows - 1 below gives -1 for an invoice without rows instead of
  // wrapping around.
  const int rows = static_cast<int>(RowsOf(invoice).size());
  for (int place = 0; place < rows; place++)
    if (const int error = CheckRow(invoice, place, stored, occasion)) return error;
  const m4val difference = PurchaseInvoiceDifference(invoice);
  if (difference.isZero()) return 0;
  // The error goes to the last row: place 2 of 3 rows, or place 0 if there are none.
  return SetCellError<PurchInvVc>(msg::RowsDoNotBalance, std::max(rows - 1, 0), &Row::Sum, M4ValToText(difference, 2));
}
