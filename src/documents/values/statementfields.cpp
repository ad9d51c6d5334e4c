// The fields that customer statements and payment statements can print.
#include "blocks/PayStmtFormBlock.h"
#include "blocks/StatementFormBlock.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "documents/values/statements.h"
#include "lists/documents.h"
#include "lists/form-fields.h"
#include "output/runs.h"
#include "texts/CustomerLedger.h"
#include "texts/PrintJobs.h"
#include "texts/ReportWords.h"
#include "values/InvoiceKind.h"

namespace {

// Returns the number of a text, not the text itself, or 0 for a kind that is not listed. Interest
// counts as an invoice here, and both kinds of credit give the same word.
int StatementEntryKindText(int kind) {
  switch (kind) {
  case InvoiceKind::invoice:
  case InvoiceKind::interest: return texts::CustomerLedger::Invoice;
  case InvoiceKind::cash: return texts::CustomerLedger::CashInvoice;
  case InvoiceKind::credit:
  case StatementKind::creditOfCashInvoice: return texts::CustomerLedger::CreditNote;
  case StatementKind::payment: return texts::CustomerLedger::Receipt;
  case StatementKind::onAccount: return texts::ReportWords::OnAccount;
  default: return 0;
  }
}

// Serves both types of statement. They share all fields, and ofPeriod_ decides the title, the form
// and whether entryDays is printed.
class StatementValues final : public DocValues {
public:
  StatementValues(int kind, const Statement &statement)
      : statement_(statement), ofPeriod_(kind == DocType::paymentStatement) {
    const CustVc &customer = statement.customer;
    type = kind;
    entitle(ofPeriod_ ? texts::PrintJobs::PaymentStatement : texts::PrintJobs::CustomerStatement, customer.Name);
    // Assigns the whole form, so members that are not named here go back to their defaults. Set
    // other members after this line.
    form = {.block = ofPeriod_ ? PayStmtFormBlock::number : StatementFormBlock::number, .language = customer.LangCode};
    rowCount = static_cast<int>(statement.entries.size());
    recipient = RecipientOf(customer);
  }

  DocValue row(int code, int index) const override {
    const StatementEntry &entry = RowOrEmpty(statement_.entries, index);
    // Cash invoices and their credits are treated alike in the debit and credit columns.
    const bool isCash = entry.kind == InvoiceKind::cash || entry.kind == StatementKind::creditOfCashInvoice;
    const bool isOnAccount = entry.kind == StatementKind::onAccount;
    // Unlike StatementEntryKindText, this uses the names of the invoice kinds. std::abs lets a
    // kind with a negative number share the name of its positive counterpart. Amounts on account
    // are not invoices and have a text of their own.
    const auto kindText = [&] {
      return GetLangText(isOnAccount ? texts::ReportWords::OnAccount : InvoiceKindText(std::abs(entry.kind)));
    };
    switch (code) {
    case FormField::comment: return entry.comment;
    case FormField::reminderCount: return entry.reminders;
    case FormField::invoiceKind: return kindText();
    case FormField::dueDate: return entry.due;
    case FormField::entryDate: return entry.date;
    case FormField::entryNumber:
    case FormField::entryDocumentNumber: return entry.number;
    // Payment statements have no such column of days, and an amount on account has no due date to
    // count from.
    case FormField::entryDays: return When(!ofPeriod_ && !isOnAccount, {entry.daysLeft, ftLong});
    // daysLeft is below zero once the due date has passed: -5 prints 5. On the due date itself, it
    // is 0 and the entry is not late.
    case FormField::entryDaysLate: return When(entry.daysLeft < 0, -entry.daysLeft);
    case FormField::entryInterestOrAmount: return withCurrency(entry.change, entry);
    // A cash entry appears in both columns with its amount made positive, so it cancels itself
    // out: 50 in debit and 50 in credit. For other entries, the two formats decide what each
    // column shows.
    case FormField::entryDebit: return isCash ? DocValue(M4ValAbs(entry.change)) : DocValue(entry.change, ftDebit);
    case FormField::entryCredit: return isCash ? DocValue(M4ValAbs(entry.change)) : DocValue(entry.change, ftCredit);
    case FormField::entryBalance: return withCurrency(entry.balance, entry);
    case FormField::entryKindAndNumber:
      // An amount on account is printed without its number.
      return isOnAccount ? kindText().str() : kindText().str() + " " + IntToText(entry.number).str();
    case FormField::entryReference: return entry.ourContact;
    case FormField::kindWord: return GetLangText(StatementEntryKindText(entry.kind));
    default: return DocValue::unknown();
    }
  }

  DocValue head(const DocField &field) const override {
    const Statement &statement = statement_;
    switch (field.code) {
    case FormField::nameAndAddress: return AddressOf(statement.customer);
    case FormField::customerCode: return statement.customer.Code;
    case FormField::customerVATNumber: return statement.customer.VATNr;
    case FormField::contactOrInvoicingRemark: return statement.customer.Contact;
    // A statement that does not ask for payment uses level 0, even if its entries have been
    // reminded of before.
    case FormField::highestReminderText: return ReminderText(statement.asks ? highestReminderLevel() : 0);
    case FormField::customerCurrency: return CurrencyOrHome(statement.currency);
    // Printed on the first page only, as the balance is carried in from before the first entry.
    case FormField::openingBalance: return When(field.page == 1, statement.opening);
    case FormField::ageingTotal: return statement.ageing.total;
    case FormField::ageingNotDue: return statement.ageing.notDue;
    case FormField::ageing1To15Days: return statement.ageing.upTo15;
    case FormField::ageing16To30Days: return statement.ageing.upTo30;
    case FormField::ageing31To60Days: return statement.ageing.upTo60;
    case FormField::ageingOver60Days: return statement.ageing.beyond;
    // Read from the current run and not from the statement, so the run's settings must still be in
    // place when the page is printed.
    case FormField::interestOrStartDate: return currentRun.SelDate1;
    case FormField::numberOverdue: return statement.overdueCount;
    case FormField::numberNotOverdue: return statement.notOverdueCount;
    default: return DocValue::unknown();
    }
  }

  DocValue total(const DocField &field) const override {
    using namespace InvoiceKind;
    const Statement &statement = statement_;
    // The fee is converted at today's rate to the currency of the statement. It is zero if the
    // statement does not ask for payment, so the totals with a fee then equal those without.
    const auto fee = [&] { return statement.asks ? statement.inItsCurrency(ReminderFeeAmount(), Today()) : m4val(); };
    switch (field.code) {
    case FormField::netSum: return statement.total;
    case FormField::sumOfInvoices: return changeBy({invoice, cash, credit, interest});
    case FormField::cashInvoicesLessPayments: return changeBy({cash}) - changeBy({StatementKind::payment});
    case FormField::sumWithoutCashInvoices:
    case FormField::sumOfInvoicesForBalance: return changeBy({invoice, credit, interest});
    // Payments lower the balance, so the sign is turned for printing: changes of -200 print as
    // 200.
    case FormField::sumOfPayments: return -changeBy({StatementKind::payment});
    // With 100 at the start and 250 at the end, this prints 150.
    case FormField::changeOfBalance: return statement.total - statement.opening;
    case FormField::interestTotal: return statement.interest;
    case FormField::totalWithInterest: return statement.total + statement.interest;
    case FormField::overdueWithInterest: return statement.overdue + statement.interest;
    case FormField::overdueSum: return statement.overdue;
    case FormField::notOverdueSum: return statement.notOverdue;
    case FormField::totalWithReminderFee: return statement.total + fee();
    case FormField::totalWithInterestAndFee: return statement.total + statement.interest + fee();
    default: return DocValue::unknown();
    }
  }

private:
  // Prints the currency behind an amount if it is not the currency of the statement.
  DocValue withCurrency(const m4val &amount, const StatementEntry &entry) const {
    // Both codes go through CurrencyOrHome, so an empty code and the code of the home currency
    // count as the same. Comparing the raw codes would print a currency behind amounts that do not
    // need one.
    const std::string_view currency = CurrencyOrHome(entry.currency);
    if (amount.isBlank() || currency == CurrencyOrHome(statement_.currency)) return amount;
    return M4ValToText(amount, 2).str() + " " + std::string(currency);
  }

  // Kinds that are not in the list add nothing. With an invoice of 100, a credit of -10 and a
  // payment of -40, the kinds invoice and credit give 90.
  m4val changeBy(std::initializer_list<int> kinds) const {
    return SumOf(statement_.entries, [&](const StatementEntry &entry) {
      return std::ranges::count(kinds, entry.kind) ? entry.change : m4val();
    });
  }

  int highestReminderLevel() const {
    // Starting at 0 makes a statement without entries count as never reminded.
    int level = 0;
    for (const StatementEntry &entry : statement_.entries) level = std::max(level, entry.reminders);
    return level;
  }

  // Not a copy: the statement must outlive this object.
  const Statement &statement_;
  const bool ofPeriod_;
};

} // namespace

// DocType::paymentStatement selects the payment statement. Any other type gets the title and form
// of a customer statement.
DocPointer StatementDocument(int type, const Statement &statement) {
  return std::make_unique<StatementValues>(type, statement);
}
