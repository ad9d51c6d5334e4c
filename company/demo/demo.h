// The demo company: Fjällvik Friluft sells outdoor equipment to shops, and to private customers in its own shop.
//
// Its documents are stored through the rules of the program, which check and post them. DEMO.TXT has no stock, open
// items, statistics or balances: the import works them out again.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "database/records/records.h"
#include "registers/InvoiceVc.h"
#include "registers/RcVc.h"
#include "registers/TransactionVc.h"
#include "values/ItemKind.h"

#include <algorithm>
#include <map>
#include <vector>

constexpr std::int16_t year = 2026;
inline tLongDate Day(int month, int day) {
  return {static_cast<std::int16_t>(day), static_cast<std::int16_t>(month), year};
}
constexpr tLongDate today{18, 12, year}; // the last day of the demo data

std::string In(const char *text); // converts UTF-8 to the program's character set

inline m4val Money(const char *amount) { return m4val(std::string_view(amount)); }

int Roll(int low, int high); // a random number; the same sequence in every run

// ---- customers, suppliers and items ---------------------------------------------------------------------------------

struct Customer {
  const char *code, *name, *street, *town, *phone, *category, *terms;
  int salesKind = 0; // 0 Sweden, 1 another EU country, 2 outside the EU
  const char *country = "SE", *currency = "";
  int orders = 6; // the customer places about twice as many orders in a year; 0: private customers, who buy in the shop
};
// The contact person of a customer, and the customer's VAT or registration number.
struct CustomerContact {
  const char *code, *person, *number;
};
constexpr CustomerContact contacts[] = {
    {"1001", "Karin Lindqvist", "559999-1019"}, {"1002", "Per Holmgren", "559999-1027"},
    {"1003", "Nils Blind", "969999-1031"},      {"1004", "Sara Öberg", "559999-1043"},
    {"1005", "Lena Ek", "802999-1059"},         {"1006", "Anders Björk", "559999-1068"},
    {"1007", "Maja Sundin", "802999-1075"},     {"2001", "Aino Virtanen", "FI99999991"},
    {"2002", "Katrin Brandt", "DE999999995"},   {"2003", "Ola Haugen", "999 999 999"},
};
constexpr Customer customers[] = {
    {"1001", "Åre Friluft AB", "Årevägen 12", "830 13 Åre", "0647-555 10", "TRADE", "30", 0, "SE", "", 12},
    {"1002", "Sportkällaren i Umeå AB", "Storgatan 41", "903 26 Umeå", "090-555 21", "TRADE", "30", 0, "SE", "", 10},
    {"1003", "Vildmarksboden HB", "Kungsgatan 8", "981 31 Kiruna", "0980-555 33", "TRADE", "20", 0, "SE", "", 8},
    {"1004", "Göteborgs Tält och Ryggsäck AB", "Linnégatan 30", "413 04 Göteborg", "031-555 48", "TRADE", "D", 0, "SE",
     "", 14},
    {"1005", "Scoutbutiken i Västerås", "Vasagatan 17", "722 15 Västerås", "021-555 52", "TRADE", "30", 0, "SE", "", 6},
    {"1006", "Södra Leden Turism AB", "Hamngatan 3", "392 31 Kalmar", "0480-555 60", "TRADE", "10", 0, "SE", "", 5},
    {"1007", "Jämtlands Fjällskola", "Skolgatan 2", "831 40 Östersund", "063-555 71", "TRADE", "30", 0, "SE", "", 5},
    {"2001", "Ulkoilma Oy", "Satamakatu 9", "65100 Vaasa", "+358 6 555 8", "ABR", "30", 1, "FI", "EUR", 7},
    {"2002", "Bergsport Brandt GmbH", "Alpenstraße 4", "87509 Immenstadt", "+49 8323 555", "ABR", "30", 1, "DE", "EUR",
     5},
    {"2003", "Fjellutstyr AS", "Torggata 6", "7011 Trondheim", "+47 73 555 00", "ABR", "30", 2, "NO", "NOK", 6},
    {"9000", "Customers in the shop", "", "", "", "PRIV", "C", 0, "SE", "", 0},
};

struct Supplier {
  const char *code, *name, *street, *town, *account, *costAccount, *terms;
  int vatKind = 0;
  const char *country = "SE", *currency = "";
};
constexpr Supplier suppliers[] = {
    {"501", "Kaitum Skor AB", "Industrivägen 5", "982 31 Gällivare", "555-1001", "2445", "30"},
    {"502", "Norrtextil AB", "Fabriksgatan 14", "506 30 Borås", "555-1002", "2445", "30"},
    {"503", "Zelte und Seile GmbH", "Werkstraße 20", "72458 Albstadt", "DE02 1203 0000 0000 2020 51", "2445", "30", 1,
     "DE"},
    {"504", "Gasol och Kök AB", "Depåvägen 1", "852 29 Sundsvall", "555-1004", "2445", "30"},
    {"505", "Kartförlaget i Norr AB", "Tryckargränd 3", "831 31 Östersund", "555-1005", "2445", "30"},
    {"601", "Storsjöns Fastigheter AB", "Strandgatan 1", "831 31 Östersund", "555-2001", "5010", "30"},
    {"602", "Frösö Energi AB", "Kraftgatan 7", "832 43 Frösön", "555-2002", "5020", "30"},
    {"603", "Fjällnet Telekom AB", "Box 100", "831 22 Östersund", "555-2003", "6211", "30"},
    {"604", "Mittfrakt AB", "Terminalvägen 9", "831 72 Östersund", "555-2004", "5710", "30"},
    {"605", "Siffror och Skatt AB", "Prästgatan 22", "831 31 Östersund", "555-2005", "6530", "20"},
};

struct Item {
  const char *code, *name, *unit, *price, *cost, *supplier;
  const char *vat = "";
  int kind = ItemKind::stocked;
  int perOrder = 16; // the largest quantity that a shop orders at once
};
constexpr Item items[] = {
    {"BOOT-H", "Hiking boots, high", "PAIR", "1640", "870", "501"},
    {"BOOT-L", "Hiking shoes, low", "PAIR", "1120", "590", "501"},
    {"JACKET", "Shell jacket", "PCS", "1990", "1050", "502"},
    {"TROUS", "Trekking trousers", "PCS", "895", "455", "502"},
    {"SOCKS", "Woollen socks", "PAIR", "136", "58", "502", "", ItemKind::stocked, 80},
    {"BAG-3S", "Sleeping bag, three seasons", "PCS", "1480", "760", "502"},
    {"TENT2", "Tent for two", "PCS", "3120", "1790", "503", "", ItemKind::stocked, 8},
    {"TENT3", "Tent for three", "PCS", "4240", "2460", "503", "", ItemKind::stocked, 6},
    {"PACK65", "Backpack, 65 litres", "PCS", "1840", "980", "503"},
    {"MAT", "Sleeping mat", "PCS", "420", "205", "503", "", ItemKind::stocked, 30},
    {"STOVE", "Camping stove", "PCS", "720", "375", "504", "", ItemKind::stocked, 20},
    {"GAS", "Gas cartridge, 230 g", "PCS", "64", "31", "504", "", ItemKind::stocked, 120},
    {"BAR", "Energy bar", "PCS", "18", "8.5", "504", "2", ItemKind::stocked, 100},
    {"MAP-J", "Map of the Jämtland mountains", "PCS", "145", "72", "505", "3", ItemKind::stocked, 20},
    {"KIT2", "Camping set for two", "PCS", "7150", "0", "", "", ItemKind::madeOfComponents, 2},
    {"WORK", "Fitting out of shops, one hour", "H", "690", "310", "", "", ItemKind::time, 0},
};
struct Pieces {
  const char *item;
  int quantity;
};
constexpr Pieces kit[] = {{"TENT2", 1}, {"BAG-3S", 2}, {"MAT", 2}, {"STOVE", 1}, {"GAS", 2}};

// Department SHOP sells to private customers, WHOLE to shops.
inline const char *DepartmentOf(const Customer &customer) { return customer.orders ? "WHOLE" : "SHOP"; }

template <class T, std::size_t N> const T &Named(const T (&all)[N], std::string_view code) {
  return *std::ranges::find(all, code, [](const T &one) { return std::string_view(one.code); });
}

// ---- documents ------------------------------------------------------------------------------------------------------

// The next free number for a document of this register.
std::int32_t NextNumber(Register number, int first);
template <class T> std::int32_t Number(int first = 1) { return NextNumber(T::number, first); }

tLongDate Workday(const tLongDate &day);   // the day itself, or the next Monday if it is on a weekend
tLongDate WorkdayBy(const tLongDate &day); // the day itself, or the Friday before
inline tLongDate After(const tLongDate &day, int low, int high) { return Workday(DateAddDays(day, Roll(low, high))); }

m4val RateOf(std::string_view currency);

// Stores a document with all its rules. If a rule refuses it, the program ends with an error.
void Enter(Register number, void *document, Recid &id);
template <class T> void Enter(Record<T> &document) { Enter(T::number, document.buffer(), document.id); }

// ---- events of the year ---------------------------------------------------------------------------------------------

int &InStock(std::string_view item);

// sales.cpp
void TakeOrder(const Customer &customer, const tLongDate &day); // stores the order, its delivery, invoice and payment
void SellInShop(const tLongDate &day);
void CreditBoots(const tLongDate &day);
void StoreQuotations();
void Pay(const Record<InvoiceVc> &invoice, const tLongDate &day, const m4val &sum, int kind = 1);
void StoreWorkOrder();
void StoreReceipts(); // call this after all invoices were stored

// contracts.cpp
// Runs a job that makes draft invoices, and then approves them and marks them as printed.
std::vector<Record<InvoiceVc>> RunAndSend(void (*job)(const RcVc &), const RcVc &spec);
void SignContracts();
void InvoiceContractsOf(int month);
void ChargeInterest(); // call this after all receipts were stored

// projects.cpp
void StoreProjects(); // stores the projects and their time sheets
void InvoiceProjectsOf(int month);

// purchases.cpp
void FillUpStock(const Supplier &supplier, const tLongDate &day);
using SumsByVatCode = std::map<std::string, m4val>;
void TakePurchaseInvoice(const Supplier &supplier, const tLongDate &day, const SumsByVatCode &sums, const char *text,
                         const char *project = "");
void StorePaymentsToSuppliers();
void StoreExpenses(); // stores the expenses and their payments

// stock.cpp
void LookAfterStock(int month); // call this after the month's goods receipts were stored

// payroll.cpp
void Employ();
void PaySalaries(int month);
void PostSalariesBefore(const tLongDate &day);

// cash.cpp
void KeepPettyCash();

// ledger.cpp
struct Entry {
  std::string account;
  m4val sum; // positive: debit, negative: credit
  const char *department = "";
};
TransactionVc *Post(const tLongDate &day, const char *text, const std::vector<Entry> &entries); // null after today
void CloseQuarter(int lastMonth);
void ChargeDeliveriesToWholesale();
void SettleVAT();
void SimulateHolidayPay();
void StoreTransactions();

// company.cpp
void StoreCompany();
