// Statistics of suppliers by month, and their history, which lists the invoices and payments of each.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "database/records/records.h"

struct SupplierFigures {
  // `invoiced` and `paid` add up amounts in different currencies, unconverted.
  m4val invoiced;  // with VAT
  m4val purchases; // without VAT, in home currency
  m4val paid;      // payments, as negative amounts
  m4val payables;  // change of the company's debt to the supplier, in home currency
  friend bool operator==(const SupplierFigures &, const SupplierFigures &) = default;
};

// The sum of the supplier's figures for the months from `first` to `last`.
SupplierFigures StatisticsOfSupplier(std::string_view supplier, const tLongDate &first, const tLongDate &last);
// Adds to the figures of the month of `date`. Adds nothing if `date` is empty.
void AddSupplierStatistics(std::string_view supplier, const tLongDate &date, const SupplierFigures &figures);

// The values of HistKind: invoices and payments in the history of a supplier, expenses and payments in that of a
// person.
namespace PurchaseHistory {
constexpr std::int16_t invoice = 0, expense = 0, payment = 1;
}

// For the histories of suppliers and of persons. A new entry replaces the one with the same main key.
template <class Entry> void AddToHistory(Entry entry) { InsertOrUpdateRecord(Entry::number, &entry, true); }
template <class Entry> bool IsInHistory(const Entry &entry) { return RecordExists(Entry::number, &entry); }
template <class Entry> void RemoveFromHistory(const Entry &entry) {
  if (Recid id; RecordExists(Entry::number, &entry, &id)) DeleteRecordByIdRaw(Entry::number, id);
}
