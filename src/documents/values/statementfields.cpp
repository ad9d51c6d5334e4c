// The fields of customer statements and payment statements.
#include "blocks/PayStmtFormBlock.h"
#include "blocks/StatementFormBlock.h"
#include "documents/types.h"
#include "documents/values/documents.h"
#include "documents/values/sales.h"
#include "documents/values/statements.h"
#include "output/runs.h"
#include "texts/CustomerLedger.h"
#include "texts/PrintJobs.h"
#include "values/InvoiceKind.h"

namespace {

int StatementEntryKindText(int kind) {
  switch (kind) {
  case InvoiceKind::invoice:
  case InvoiceKind::interest: return texts::CustomerLedger::Invoice;
  case InvoiceKind::cash: return texts::CustomerLedger::CashInvoice;
  case InvoiceKind::credit:
  case StatementKind::creditOfCashInvoice: return texts::CustomerLedger::CreditNote;
  case StatementKind::payment: return texts::CustomerLedger::Receipt;
  default: return 0;
  }
}

class StatementValues final : public DocValues {
public:
  StatementValues(int kind, const Statement &statement)
      : statement_(statement), ofPeriod_(kind == DocType::paymentStatement) {
    const CustVc &customer = statement.customer;
    type = kind;
    entitle(ofPeriod_ ? texts::PrintJobs::PaymentStatement : texts::PrintJobs::CustomerStatement, customer.Name);
    form = {.block = ofPeriod_ ? PayStmtFormBlock::number : StatementFormBlock::number, .language = customer.LangCode};
    rowCount = static_cast<int>(statement.entries.size());
    recipient = RecipientOf(customer);
  }

  DocValue row(int code, int index) const override {
    const StatementEntry &entry = RowOrEmpty(statement_.entries, index);
    const bool isCash = entry.kind == InvoiceKind::cash || entry.kind == StatementKind::creditOfCashInvoice;
    const auto kindText = [&] { return GetLangText(InvoiceKindText(std::abs(entry.kind))); };
    switch (code) {
    case 69: return entry.comment;
    case 219: return entry.reminders;
    case 220: return kindText();
    case 222: return entry.due;
    case 228: return entry.date;
    case 229:
    case 236: return entry.number;
    case 230: return When(!ofPeriod_, {entry.daysLeft, ftLong});
    case 231: return withCurrency(entry.change, entry);
    case 232: return isCash ? DocValue(M4ValAbs(entry.change)) : DocValue(entry.change, ftDebit);
    case 233: return isCash ? DocValue(M4ValAbs(entry.change)) : DocValue(entry.change, ftCredit);
    case 234: return withCurrency(entry.balance, entry);
    case 235: return kindText().str() + " " + IntToText(entry.number).str();
    case 237: return entry.ourContact;
    case 259: return GetLangText(StatementEntryKindText(entry.kind));
    default: return DocValue::unknown();
    }
  }

  DocValue head(const DocField &field) const override {
    using namespace InvoiceKind;
    const Statement &statement = statement_;
    const auto fee = [&] { return statement.inItsCurrency(ReminderFeeAmount(), Today()); };
    switch (field.code) {
    case 2: return AddressOf(statement.customer);
    case 73: return statement.total;
    case 79: return statement.customer.Code;
    case 109: return statement.customer.VATNr;
    case 135: return statement.customer.Contact;
    case 227: return ReminderText(highestReminderLevel());
    case 238: return changeBy({invoice, cash, credit, interest});
    case 239: return changeBy({cash}) - changeBy({StatementKind::payment});
    case 240:
    case 371: return changeBy({invoice, credit, interest});
    case 241: return -changeBy({StatementKind::payment});
    case 242: return statement.total - statement.opening;
    case 243: return statement.currency;
    case 244: return statement.interest;
    case 245: return statement.total + statement.interest;
    case 246: return statement.overdue + statement.interest;
    case 247: return When(field.page == 1, statement.opening);
    case 248: return statement.ageing.total;
    case 249: return statement.ageing.notDue;
    case 250: return statement.ageing.upTo15;
    case 251: return statement.ageing.upTo30;
    case 252: return statement.ageing.upTo60;
    case 253: return statement.ageing.beyond;
    case 254: return statement.overdue;
    case 255: return statement.notOverdue;
    case 256: return currentRun.SelDate1;
    case 257: return statement.overdueCount;
    case 258: return statement.notOverdueCount;
    case 390: return statement.total + fee();
    case 391: return statement.total + statement.interest + fee();
    default: return DocValue::unknown();
    }
  }

private:
  // An entry names its currency where that is not the statement's.
  DocValue withCurrency(const m4val &amount, const StatementEntry &entry) const {
    if (amount.isBlank() || entry.currency.empty() || entry.currency == statement_.currency) return amount;
    return M4ValToText(amount, 2).str() + " " + entry.currency.str();
  }

  m4val changeBy(std::initializer_list<int> kinds) const {
    return SumOf(statement_.entries, [&](const StatementEntry &entry) {
      return std::ranges::count(kinds, entry.kind) ? entry.change : m4val();
    });
  }

  int highestReminderLevel() const {
    constexpr int last = 3;
    int level = 0;
    for (const StatementEntry &entry : statement_.entries) level = std::max(level, entry.reminders);
    return std::min(level, last);
  }

  const Statement &statement_;
  const bool ofPeriod_;
};

} // namespace

DocPointer StatementDocument(int type, const Statement &statement) {
  return std::make_unique<StatementValues>(type, statement);
}
