#include "modules/projects/prepayments.h"

#include "blocks/ProjectSetBlock.h"
#include "core/needs.h"
#include "ledger/money/homecurrency.h"
#include "ledger/records/jobs.h"
#include "ledger/records/newrows.h"
#include "messages/Jobs.h"
#include "modules/projects/door.h"
#include "modules/projects/projectinvoice.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/downpayments.h"
#include "output/findings.h"
#include "registers/OrderVc.h"
#include "texts/ReportWords.h"

#include <map>
#include <tuple>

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
  std::int16_t inclVat;
  m4val sum, home;
  enum { ofOrder, ofOrderAsCustomer, ofProject } rank = ofOrder;
};

void AddAsked(std::vector<Asked> &all, const InvoiceVc &invoice, const Str<5> &ofCustomer) {
  if (IsCreditNote(invoice)) return;
  for (const InvoiceVc::Row &row : RowsOf(invoice)) {
    if (!IsAskedInAdvance(row)) continue;
    auto asked = std::ranges::find(all, invoice.CurncyCode, &Asked::currency);
    if (asked == all.end()) asked = all.insert(all.end(), {.currency = invoice.CurncyCode, .inclVat = invoice.InclVAT});
    asked->sum += row.Sum;
    asked->home += MultiplyByRate(row.Sum, invoice.ExchRate);
    const bool isOfOrder = invoice.OrderNr != -1 || row.OrdRow > 0;
    if (!isOfOrder)
      asked->rank = Asked::ofProject;
    else if (asked->rank == Asked::ofOrder && IsSameCurrency(invoice.CurncyCode, ofCustomer))
      asked->rank = Asked::ofOrderAsCustomer;
  }
}

bool AsksInAdvance(const InvoiceVc &invoice) {
  return !IsCreditNote(invoice) && std::ranges::any_of(RowsOf(invoice), IsAskedInAdvance);
}

// What was asked for and deducted so far, in home currency and without VAT.
struct Counted {
  m4val asked, deducted;

  bool isNothing() const { return asked.isZero() && deducted.isZero(); }
  void add(const InvoiceVc &invoice) {
    for (const InvoiceVc::Row &row : RowsOf(invoice)) {
      if (row.RowKind != SalesRow::downPayment) continue;
      const m4val net = AmountLessVat(row.VATCode, MultiplyByRate(row.Sum, invoice.ExchRate), invoice.InclVAT != 0);
      (row.Sum.isNegative() ? deducted : asked) += IsCreditNote(invoice) ? -net : net;
    }
  }
};

// In the order of their days, since the first tells how the others are counted. When all has been credited, the next one
// is the first again, also on the same day.
std::vector<Asked> AskedInAdvance(const ProjectVc &project, const Str<5> &currencyOfCustomer) {
  std::map<std::tuple<tLongDate, bool, std::int32_t>, Record<InvoiceVc>> invoices;
  for (const std::string &payer : PayersOf(project))
    for (auto &invoice : Walk(InvoiceVc::By::CustCode, Str<20>(payer)))
      if (invoice->PRCode == project.Code)
        invoices.emplace(std::tuple(invoice->InvDate, !IsCreditNote(*invoice), invoice->SerNr), invoice);
  std::vector<Asked> all;
  Counted counted;
  for (const auto &[order, invoice] : invoices) {
    if (counted.isNothing() && AsksInAdvance(*invoice)) all.clear();
    AddAsked(all, *invoice, currencyOfCustomer);
    counted.add(*invoice);
  }
  return all;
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

std::set<std::string> PayersOf(const ProjectVc &project) {
  std::set<std::string> payers = {project.CustCode.str(), Find<CustVc>(project.CustCode)->InvCustCode.str()};
  for (const ProjectVc::Row &row : RowsOf(project))
    if (IsInvoiced(row)) payers.insert(Find<InvoiceVc>(row.PlanInvNr)->CustCode.str());
  for (auto &order : Walk(OrderVc::By::PRCode, project.Code))
    if (!order->DownPayInv.isZero()) payers.merge(PayersOf(*order));
  payers.erase("");
  return payers;
}

m4val PrepaidTerms::into(const InvoiceVc &invoice, std::string_view codeOfRow, const m4val &amount) const {
  const m4val same =
      invoice.CurncyCode == currency ? amount : DivideByRate(MultiplyByRate(amount, rate), invoice.ExchRate);
  if (inclVat == (invoice.InclVAT != 0)) return same;
  return ConvertPrice(same, {inclVat, codeOfRow, invoice.SalesKind}, VatOfPrice(invoice, codeOfRow));
}
m4val PrepaidTerms::net(const m4val &amount, const m4val &rateOfDay) const {
  return AmountLessVat(vatCode, MultiplyByRate(amount, rateOfDay), inclVat);
}

static PrepaidTerms TermsOfCustomer(const ProjectVc &project) {
  InvoiceVc next;
  TakeProjectCustomer(project, next);
  return {next.CurncyCode, GetExchangeRate(next.CurncyCode, Today()), next.InclVAT != 0,
          VatCodeOfWork(next, Settings<ProjectSetBlock>().PrepayItem)};
}

// The invoices tell. Where they were cleared away, it is as the customer has it.
PrepaidTerms TermsOfPrepayments(const ProjectVc &project) {
  PrepaidTerms terms = TermsOfCustomer(project);
  const std::vector<Asked> all = AskedInAdvance(project, terms.currency);
  if (all.empty()) return terms;
  const Asked &asked = *std::ranges::max_element(all, {}, &Asked::rank);
  if (!HasPrepayments(project) && asked.rank != Asked::ofProject) return terms; // those of orders never counted
  terms.currency = asked.currency, terms.rate = asked.home * 100 / asked.sum, terms.inclVat = asked.inclVat != 0;
  return terms;
}
PrepaidTerms TermsOfNextPrepayment(const ProjectVc &project) {
  return HasPrepayments(project) ? TermsOfPrepayments(project) : TermsOfCustomer(project);
}

std::int32_t InvoicePlan(std::string_view code, const tLongDate &day) {
  const auto project = Find<ProjectVc>(code);
  const m4val due = PlannedUpTo(*project, day) - project->PrepaidInvoiced;
  if (due <= 0) return 0;
  auto invoice = NewProjectInvoice(*project, day);
  const PrepaidTerms prepaid = TermsOfNextPrepayment(*project);
  invoice->InclVAT = prepaid.inclVat;
  if (invoice->CurncyCode != prepaid.currency) {
    invoice->CurncyCode = prepaid.currency;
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

void DeductPrepayments(InvoiceVc &invoice, const m4val &left, m4val room) {
  if (left.isZero()) return;
  const auto project = Find<ProjectVc>(invoice.PRCode);
  const PrepaidTerms prepaid = TermsOfPrepayments(*project);
  if (left < 0) { // more was deducted than is left of them by now
    if (const m4val back = prepaid.into(invoice, prepaid.vatCode, -left); !back.isZero())
      AddPrepaymentRow(invoice, back);
    return;
  }
  const auto paidDown = [&](const InvoiceVc &other, const InvoiceVc::Row &row) {
    const bool isOfProject = other.PRCode == invoice.PRCode && other.OrderNr == -1 && row.OrdRow <= 0;
    return isOfProject ? prepaid.from(other, row.VATCode, row.Sum) : m4val();
  };
  for (const DownPaymentPart &paid : DownPaymentParts(left, PayersOf(*project), paidDown)) {
    const m4val deducted = std::min(prepaid.into(invoice, paid.vatCode, paid.left), room);
    if (deducted <= 0) continue;
    AddPrepaymentRow(invoice, -deducted, paid);
    room -= deducted;
  }
}

std::span<const RecordWork> ProjectWorks() {
  static const RecordWork works[] = {{CreateFrom::prepaymentFromProject, InvoicePlanToday, InvoiceVc::number}};
  return works;
}
