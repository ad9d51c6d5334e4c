// Each of these functions makes the document that prints a record. If a register has several documents, such as a
// delivery note and a picking list, `type` is the number of the document (lists/documents.txt).
#pragma once

#include "documents/values/values.h"
#include "registers/RcVc.h"
#include "registers/TimeEntryVc.h"

#include <map>
#include <memory>

struct AssetVc;
struct CashInVc;
struct CashOutVc;
struct ContractVc;
struct CustVc;
struct GoodsInVc;
struct InvoiceVc;
struct ItemVc;
struct OpenInvVc;
struct OrderVc;
struct PersPayVc;
struct POVc;
struct ProdVc;
struct ProjectVc;
struct QTVc;
struct ShipVc;
struct Statement;
struct StockMovVc;
struct StockOutVc;
struct SuppPayVc;
struct TimeSheetVc;
struct WorkOrderVc;

using DocPointer = std::unique_ptr<DocValues>;

// ---- sales ----------------------------------------------------------------------------------------------------------

DocPointer InvoiceDocument(int type, const InvoiceVc &invoice);
DocPointer QuotationDocument(const QTVc &quotation);
DocPointer OrderDocument(int type, const OrderVc &order);
DocPointer WorkOrderDocument(const WorkOrderVc &order);
DocPointer DeliveryDocument(int type, const ShipVc &shipment);
DocPointer ContractDocument(const ContractVc &contract);
// `counts` is true for a new reminder: after two reminders, it is printed as the third. If `counts` is false, the last
// reminder is printed again.
DocPointer ReminderDocument(const OpenInvVc &open, bool counts);
DocPointer StatementDocument(int type, const Statement &statement);

// ---- purchases and stock --------------------------------------------------------------------------------------------

DocPointer PurchaseOrderDocument(const POVc &order);
DocPointer GoodsReceiptDocument(const GoodsInVc &receipt);
DocPointer GoodsReceiptLabel(const GoodsInVc &receipt, int row);
DocPointer StockMovementDocument(const StockMovVc &movement);
DocPointer StockIssueDocument(const StockOutVc &issue);
DocPointer ProductionDocument(const ProdVc &production);

// ---- projects -------------------------------------------------------------------------------------------------------

// The approved time entries of one project, or of all projects, in the period that the user has chosen for printing.
class TimeOfProjects {
public:
  explicit TimeOfProjects(const RcVc &spec, std::string_view only = {});
  std::span<const TimeEntryVc> of(std::string_view project) const;

private:
  std::map<std::string, std::vector<TimeEntryVc>> byProject_;
};

DocPointer ProjectDocument(const ProjectVc &project, const TimeOfProjects &time);
DocPointer TimeSheetDocument(const TimeSheetVc &sheet);

// ---- money ----------------------------------------------------------------------------------------------------------

std::vector<DocPointer> SupplierPaymentDocuments(const SuppPayVc &payment); // one for each payee
DocPointer PersonPaymentDocument(const PersPayVc &payment);
DocPointer CashInDocument(const CashInVc &cash);
DocPointer CashOutDocument(const CashOutVc &cash);

// ---- labels ---------------------------------------------------------------------------------------------------------
// A label keeps a copy of its record, as a sheet collects many labels before it is printed.

DocPointer CustomerLabel(int type, const CustVc &customer);
DocPointer ItemLabel(const ItemVc &item);
DocPointer AssetLabel(const AssetVc &asset);
