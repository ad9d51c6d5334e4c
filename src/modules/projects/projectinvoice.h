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

// His address and terms. As with his orders, the invoice may go to somebody else, and have one VAT code for all its rows.
void TakeCustomerOfWork(const CustVc &customer, InvoiceVc &invoice);
void TakeProjectCustomer(const ProjectVc &project, InvoiceVc &invoice);
InvoiceVc TermsFor(const CustVc &customer); // as an invoice of today has them

// An invoice to the customer of the project, without rows or a number.
Record<InvoiceVc> NewProjectInvoice(const ProjectVc &project, const tLongDate &date);
// The lines that the project wants at its head, each group followed by an empty one. The heading stands below the code.
void AddHeadLines(InvoiceVc &invoice, const ProjectVc &project, std::string_view heading = {});

class ProjectInvoice {
public:
  ProjectInvoice(const ProjectVc &project, const tLongDate &date);

  void addHead(const ProjectVc &project, std::string_view heading);
  // Into a row of its own or one that it shares, as the methods of the project say.
  void add(const ProjectVc &project, const Due &due);
  // Last of all. No more than the invoice comes to: the rest is left for the next one.
  void deductPrepayments();

  // For one more source with the head of its project, and the deduction.
  bool hasRoom() const;
  // Other projects of the customer may follow, unless there are prepayments: all on an invoice count for one project.
  bool isSharedWith(const ProjectVc &project) const;

  // As a draft, together with the marks on its sources; one without any amount is dropped. When more came back than was
  // sold it is a credit note. False: it could not be stored, and the user has been told.
  bool store();

  const InvoiceVc &invoice() const { return *invoice_; }
  // In home currency, without VAT. Goods count for neither.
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
  std::vector<int> rowsOfSources_; // -1 for goods without a price
  std::map<std::string, int> sharedRows_;
  std::vector<Recid> work_;
  std::map<std::string, std::vector<int>> budgetRows_; // by project
};
