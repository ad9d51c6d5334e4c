#include "modules/projects/prepayments.h"

#include "blocks/ProjectSetBlock.h"
#include "core/needs.h"
#include "ledger/records/jobs.h"
#include "ledger/records/newrows.h"
#include "messages/Jobs.h"
#include "modules/projects/door.h"
#include "modules/projects/projectinvoice.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/downpayments.h"
#include "output/findings.h"
#include "texts/ReportWords.h"

namespace {

m4val PlannedUpTo(const ProjectVc &project, const tLongDate &day) {
  m4val sum = m4val::blank();
  for (const ProjectVc::Row &row : RowsOf(project))
    if (row.PlanDate <= day) sum += AmountOf(row);
  return sum;
}

// What was asked for in advance in one currency. That of the project's own prepayments counts before that of its orders,
// and among these the one that the customer has today: others never count for the project.
struct Asked {
  Str<5> currency;
  m4val sum, home;
  enum { ofOrder, ofOrderAsCustomer, ofProject } rank = ofOrder;
};

void AddAsked(std::vector<Asked> &all, const InvoiceVc &invoice, const Str<5> &ofCustomer) {
  if (IsCreditNote(invoice)) return;
  for (const InvoiceVc::Row &row : RowsOf(invoice)) {
    if (row.RowKind != SalesRow::downPayment || row.Sum <= 0) continue;
    auto asked = std::ranges::find(all, invoice.CurncyCode, &Asked::currency);
    if (asked == all.end()) asked = all.insert(all.end(), {.currency = invoice.CurncyCode});
    asked->sum += row.Sum;
    asked->home += MultiplyByRate(row.Sum, invoice.ExchRate);
    const bool isOfOrder = invoice.OrderNr != -1 || row.OrdRow > 0;
    if (!isOfOrder)
      asked->rank = Asked::ofProject;
    else if (asked->rank == Asked::ofOrder && invoice.CurncyCode == ofCustomer)
      asked->rank = Asked::ofOrderAsCustomer;
  }
}

// The project is read again: storing the invoice has added to its totals.
void MarkPlan(std::string_view code, const InvoiceVc &invoice) {
  auto project = Find<ProjectVc>(code);
  for (ProjectVc::Row &row : project.rows()) {
    if (row.PlanDate > invoice.InvDate || IsInvoiced(row)) continue;
    row.PlanInvNr = invoice.SerNr;
    row.PlanUser = CurrentUserCode().view();
  }
  StoreRecord(project);
}

// Below zero it is a deduction.
void AddPrepaymentRow(InvoiceVc &invoice, const m4val &amount, const DownPaymentPart &like = {}) {
  const Str<20> &item = Settings<ProjectSetBlock>().PrepayItem;
  InvoiceVc::Row row;
  InitRegisterRow(row, SalesRow::downPayment);
  row.Spec = GetLangText(texts::ReportWords::Prepayment);
  row.Sum = amount;
  row.SalesAcc = like.salesAccount.empty() ? GetItemSalesAccount(item, invoice.SalesKind) : like.salesAccount;
  row.VATCode = like.vatCode.empty() ? VatCodeOfWork(invoice, item) : like.vatCode;
  AddRow(invoice, row);
}

// Of the project that a client sends only the code is believed.
void InvoicePlanToday(ProjectVc &asked) {
  const std::uint32_t told = messageCount;
  const std::int32_t invoice = InvoicePlan(asked.Code, Today());
  if (invoice)
    ShowErrorMessage(msg::InvoiceMade, std::to_string(invoice));
  else if (messageCount == told)
    ShowLangMessage(msg::NothingDue);
}

} // namespace

m4val PrepaidCurrency::from(const InvoiceVc &invoice, const m4val &amount) const {
  return invoice.CurncyCode == code ? amount : DivideByRate(MultiplyByRate(amount, invoice.ExchRate), rate);
}
m4val PrepaidCurrency::into(const InvoiceVc &invoice, const m4val &amount) const {
  return invoice.CurncyCode == code ? amount : DivideByRate(MultiplyByRate(amount, rate), invoice.ExchRate);
}

// The invoices tell. Where they were cleared away, it is that of the customer.
PrepaidCurrency CurrencyOfPrepayments(const ProjectVc &project) {
  const auto customer = Find<CustVc>(project.CustCode);
  std::vector<Asked> all;
  if (!project.PrepaidInvoiced.isZero())
    for (const Str<20> &payer : {customer->Code, customer->InvCustCode})
      for (auto &invoice : Walk(InvoiceVc::By::CustCode, payer))
        if (invoice->PRCode == project.Code) AddAsked(all, *invoice, customer->CurncyCode);
  if (all.empty()) return {customer->CurncyCode, GetExchangeRate(customer->CurncyCode, Today())};
  const Asked &asked = *std::ranges::max_element(all, {}, &Asked::rank);
  return {asked.currency, asked.home * 100 / asked.sum};
}

std::int32_t InvoicePlan(std::string_view code, const tLongDate &day) {
  const auto project = Find<ProjectVc>(code);
  const m4val due = PlannedUpTo(*project, day) - project->PrepaidInvoiced;
  if (due <= 0) return 0;
  auto invoice = NewProjectInvoice(*project, day);
  if (const PrepaidCurrency prepaid = CurrencyOfPrepayments(*project); invoice->CurncyCode != prepaid.code) {
    invoice->CurncyCode = prepaid.code;
    TakeRate(*invoice);
  }
  AddHeadLines(*invoice, *project);
  AddPrepaymentRow(*invoice, due);
  SumTotals(*invoice);
  return StoreJobDocument(invoice, [&] { MarkPlan(code, *invoice); }) ? invoice->SerNr : 0;
}

PlanDue ProjectPlanDue(const ProjectVc &project, const tLongDate &day) {
  PlanDue plan = {.due = PlannedUpTo(project, day)};
  for (const ProjectVc::Row &row : RowsOf(project)) {
    const bool isFinal = row.PlanAmount == "=";
    plan.isFinal |= isFinal;
    if (isFinal || row.PlanDate <= day) plan.text = row.PlanText;
  }
  if (plan.isFinal) {
    plan.agreed = project.AgreedSum1 + project.AgreedSum2;
    plan.due = -PrepaymentToDeduct(project);
  }
  return plan;
}

m4val RateOfPrepayments(const ProjectVc &project) {
  return GetExchangeRate(CurrencyOfPrepayments(project).code, Today());
}

void DeductPrepayments(InvoiceVc &invoice, const m4val &amount) {
  if (amount.isZero()) return;
  if (amount < 0) return AddPrepaymentRow(invoice, -amount); // more was deducted than is left of them by now
  const PrepaidCurrency prepaid = CurrencyOfPrepayments(*Find<ProjectVc>(invoice.PRCode));
  const auto paidDown = [&](const InvoiceVc &other, const InvoiceVc::Row &row) {
    const bool isOfProject = other.PRCode == invoice.PRCode && other.OrderNr == -1 && row.OrdRow <= 0;
    return isOfProject ? prepaid.into(invoice, prepaid.from(other, row.Sum)) : m4val();
  };
  for (const DownPaymentPart &paid : DownPaymentParts(amount, {invoice.CustCode, invoice.AltCustCode}, paidDown))
    AddPrepaymentRow(invoice, -paid.left, paid);
}

std::span<const RecordWork> ProjectWorks() {
  static const RecordWork works[] = {{CreateFrom::prepaymentFromProject, InvoicePlanToday}};
  return works;
}
