// An invoice for projects while it is being put together. Nothing is stored or marked before `store`.
//
//   ProjectInvoice invoice(project, today);
//   invoice.addHead(project, {});
//   for (const Due &due : DueOf(project, cutOff, date)) invoice.add(project, due);
//   invoice.deductPrepayments();
//   invoice.store();
#pragma once

#include "modules/projects/due.h"
#include "modules/projects/prepayments.h"
#include "registers/InvSourceVc.h"
#include "registers/InvoiceVc.h"

#include <map>

// Copies the customer's address and terms into the invoice. If another customer pays the invoice, his terms are used.
void TakeCustomerOfWork(const CustVc &customer, InvoiceVc &invoice);
void TakeProjectCustomer(const ProjectVc &project, InvoiceVc &invoice);
InvoiceVc TermsFor(const CustVc &customer); // an invoice that only has the customer's terms of today

// An invoice to the customer of the project, without rows or a number.
Record<InvoiceVc> NewProjectInvoice(const ProjectVc &project, const tLongDate &date);
// Adds the lines that the project has chosen for the top of its invoices: the project's code with `heading` below it,
// its name, its remark and its other text lines. An empty line follows each of these groups.
void AddHeadLines(InvoiceVc &invoice, const ProjectVc &project, std::string_view heading = {});

class ProjectInvoice {
public:
  ProjectInvoice(const ProjectVc &project, const tLongDate &date);

  void addHead(const ProjectVc &project, std::string_view heading);
  // Adds the amount to a row of its own or to a shared row, depending on the project's
  // TimeInvMethod and OtherInvMethod.
  void add(const ProjectVc &project, const Due &due);
  // Deducts prepayments, but no more than the amount of the invoice: the next invoice deducts the rest. To be called
  // after all calls of add().
  void deductPrepayments();

  // Whether more work or goods can be added: the number of rows on an invoice is limited.
  bool hasRoom() const;
  // Whether this project can be on the same invoice. It needs the same customer, and neither project may have
  // prepayments left, as all prepayments on an invoice count for one project.
  bool isSharedWith(const ProjectVc &project) const;

  // Stores the invoice as a draft, and marks its work and goods as invoiced. Does nothing if the invoice has no amount.
  // Returns false, after a message, if it could not be stored.
  bool store();

  const InvoiceVc &invoice() const { return *invoice_; }
  // Totals of hours and of other work, in home currency and without VAT. Goods are in neither of them.
  m4val timeTotal = m4val::blank(), otherTotal = m4val::blank();

private:
  int rowFor(const std::string &owner, const InvoiceVc::Row &fresh, const std::string &sharedBy);
  void addWork(const ProjectVc &project, const Due &due);
  void addGoods(const Due &due);
  m4val billed() const;
  void addSource(const InvSourceVc::Row &source, int row);
  void markSources() const;
  std::int32_t creditedInvoice() const;
  void becomeCreditNote();

  Record<InvoiceVc> invoice_;
  Record<InvSourceVc> sources_;
  // rowsOfSources_[i] is the index of the invoice row that bills row i of sources_. -1 for goods without a price.
  std::vector<int> rowsOfSources_;
  std::map<std::string, int> sharedRows_;
  std::vector<Recid> work_;
  std::map<std::string, std::vector<int>> budgetRows_; // the invoiced budget rows by project
};
