// Reports 3, 27 and 113: customers, suppliers, and what the suppliers sell.
#include "definitions/language.h"
#include "output/codelists.h"
#include "registers/CustCatVc.h"
#include "registers/CustVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/SupplierVc.h"
#include "reports/links.h"
#include "reports/sales/door.h"
#include "reports/table.h"
#include "reports/walks.h"
#include "texts/CustomerList.h"
#include "texts/InvoiceJournal.h"
#include "texts/ItemsBySupplier.h"
#include "texts/PurchaseOrderJournal.h"
#include "texts/SupplierList.h"

namespace {

// The label appears only together with a value. A field without one gives an empty string, so that
// a pair of two unfilled fields equals Pair() and PrintBlock() drops its line.
std::string Labelled(int label, std::string_view value) {
  return value.empty() ? std::string() : GetLangText(label).str().append(value);
}
// The comma depends on `second` alone: a partner without a contact gives just the name, with no
// comma left hanging after it.
std::string WithComma(std::string_view first, std::string_view second) {
  return std::string(first).append(second.empty() ? "" : ", ").append(second);
}

// Prints a code with two columns of text beside it, and leaves out empty lines.
using Pair = std::array<std::string, 2>;
void PrintBlock(Report &report, Table &table, std::string_view code, Link link, std::vector<Pair> lines) {
  // Erasing starts at the second line, because the first one carries the code and must stay even
  // if name and contact are empty. `lines` must therefore hold at least one pair. A line goes only
  // if both its sides are empty.
  lines.erase(std::remove(lines.begin() + 1, lines.end(), Pair()), lines.end());
  // Counted after the erasing: a customer with 5 filled lines out of 13 asks for room for 6, not
  // for 14.
  report.keepTogether(static_cast<int>(lines.size()) + 1);
  // std::exchange() hands out the code once and leaves an empty view behind, so that the code
  // stands beside the first line only.
  for (const auto &[left, right] : lines) table.line({{std::exchange(code, {}), link}, left, right});
  report.rule();
}

// Gives a fixed sequence of 13 pairs, left column first, in the order of printing. Fields that the
// customer lacks need no test here, because PrintBlock() removes the lines that stay empty.
std::vector<Pair> LinesOf(const CustVc &customer) {
  using namespace texts::CustomerList;
  // The heading of the delivery address needs at least one of the three address lines. Otherwise
  // its pair stays empty and vanishes with theirs.
  const bool isElsewhere = !customer.ShipAddr1.empty() || !customer.ShipAddr2.empty() || !customer.ShipAddr3.empty();
  return {{customer.Name.str(), customer.Contact.str()},
          {customer.Addr1.str(), Labelled(Tel, customer.Phone)},
          {customer.Addr2.str(), Labelled(Fax, customer.Fax)},
          {customer.Addr3.str()},
          {isElsewhere ? GetLangText(DeliveryAddress).str() : ""},
          {customer.ShipAddr1.str()},
          {customer.ShipAddr2.str()},
          {customer.ShipAddr3.str()},
          {Labelled(Category, customer.CustCat), Labelled(PriceList, customer.PriceList)},
          {Labelled(PaymentTerms, customer.PayDeal), Labelled(Salesperson, customer.SalesMan)},
          {Labelled(DeliveryTerms, customer.DelTerms), Labelled(DeliveryMode, customer.DelMode)},
          {customer.WarnText.str()},
          {Labelled(Comment, customer.WarnText2)}};
}

// The counterpart for suppliers. Print() picks between the two by the type of the record, so both
// must return the same kind of pairs.
std::vector<Pair> LinesOf(const SupplierVc &supplier) {
  using namespace texts::SupplierList;
  return {{supplier.Name.str(), supplier.Contact.str()},
          {supplier.Addr1.str(), Labelled(Tel, supplier.Phone)},
          {supplier.Addr2.str(), Labelled(Fax, supplier.Fax)},
          {supplier.Addr3.str()},
          {Labelled(Category, supplier.SuppCat), Labelled(Currency, supplier.CurncyCode)},
          {Labelled(PaymentTerms, supplier.PayTerm), Labelled(OurCustomerNo, supplier.CustNr)},
          {Labelled(Bank, supplier.BankCode), Labelled(ForeignBank, supplier.ForeignBank)},
          {Labelled(BankAccount, supplier.BankAccount), Labelled(PaymentAccount, supplier.PayAccount)},
          {supplier.Comment.str()},
          {Labelled(EMail, supplier.Email)}};
}

// In a list sorted by name SelText1 is a range of names, otherwise a range of codes.
AskedPartners PartnersOf(const RcVc &spec, std::string_view category) {
  // Codes and names are never both set: a list by name fills `names`, the two other orders fill
  // `codes`. Any value of Opt2 other than 1 and 2 gives the order by code.
  if (spec.Opt2 == 1) return {.names = spec.SelText1, .categories = category, .order = ListOrder::byName};
  return {
      .codes = spec.SelText1, .categories = category, .order = spec.Opt2 == 2 ? ListOrder::byGroup : ListOrder::byCode};
}

// Both lists use this table, whose headings are already printed when it is returned. It has three
// columns in either form, since Print() and PrintBlock() fill three cells in each row. Only the
// third changes its meaning: telephone with one line for each partner, contact and other details
// in a block.
Table TableOf(Report &report, bool oneLineEach) {
  using namespace texts::CustomerList;
  Table table(report, {col::Text(Code, 0),
                       oneLineEach ? col::Name(NameAndContact, 80, 390) : col::Name(NameAndAddress, 80, 295),
                       oneLineEach ? col::Figure(Telephone, 480) : col::Name(Contact, 300, 480)});
  table.headings();
  return table;
}

// Works for both registers, as long as the record has Code, Name, Contact and Phone, and LinkOf()
// and LinesOf() have an overload for it.
template <class T> void Print(Report &report, Table &table, const T &partner, bool oneLineEach) {
  if (!oneLineEach) return PrintBlock(report, table, partner.Code, LinkOf(partner), LinesOf(partner));
  table.line({{partner.Code, LinkOf(partner)}, WithComma(partner.Name, partner.Contact), partner.Phone});
}

} // namespace

void CustomerList(const RcVc &spec) {
  const bool oneLineEach = spec.Opt1;
  // Parsed once before the walk, because every customer that gets so far is compared with the same
  // list.
  const CodeList classes = ParseCodeList(spec.SelText7);
  const AskedPartners asked = PartnersOf(spec, spec.SelText3);

  Report report(texts::CustomerList::Title);
  Table table = TableOf(report, oneLineEach);
  std::int32_t count = 0;
  // The range and the category are handed over in `asked`. The remaining choices are tested here,
  // and a customer must meet all of them. A return only skips this customer.
  ForCustomers(asked, [&](Record<CustVc> &customer) {
    if (!IsAsked(customer->SalesMan, spec.SelText2) || !IsAsked(customer->PriceList, spec.SelCode1)) return;
    if (!IsAsked(customer->PayDeal, spec.SelCode2) || !CodeListContainsAll(classes, customer->Classes)) return;
    // The group is announced before the customer is printed, so that its heading comes above the
    // first member. This is done only in the order by group, where customers of one category
    // follow each other.
    if (asked.order == ListOrder::byGroup)
      table.group({.key = customer->CustCat, .name = Find<CustCatVc>(customer->CustCat)->Name});
    Print(report, table, *customer, oneLineEach);
    // Reached only by customers that passed every test, so the number at the end equals the number
    // of customers printed.
    count++;
  });
  report.line(10);
  report.line().label(0, texts::CustomerList::NumberOfCustomers).at(120, count);
}

void SupplierList(const RcVc &spec) {
  Report report(texts::SupplierList::Title);
  Table table = TableOf(report, spec.Opt1);
  // The category of suppliers is read from SelText2, whereas CustomerList() reads that of
  // customers from SelText3.
  ForSuppliers(PartnersOf(spec, spec.SelText2),
               [&](Record<SupplierVc> &supplier) { Print(report, table, *supplier, spec.Opt1); });
}

void ItemsBySupplier(const RcVc &spec) {
  using namespace texts::ItemsBySupplier;
  const std::string_view items = spec.SelText1, suppliers = spec.SelText2;
  const bool bySupplier = spec.Opt3 == 2;

  Report report(Title);
  Table table(report,
              {col::Text(texts::InvoiceJournal::Item, 0), col::Text(texts::PurchaseOrderJournal::Supplier, 70),
               col::Text(SupplierItem, 125), col::Name(texts::InvoiceJournal::Text, 205, 350), col::Text(Default, 355),
               col::Figure(texts::InvoiceJournal::Price, 450, ftDec23), col::Currency(0, 480)});
  table.headings();
  // A generic lambda, so that one loop can serve both walks below, whatever their types are. It
  // tests both ranges for each offer, although the walk has already narrowed one of them.
  const auto print = [&](auto offers) {
    for (auto &offer : std::move(offers).breakable())
      if (IsInRange(offer->ItemCode, items) && IsInRange(offer->VECode, suppliers))
        table.line({{offer->ItemCode, links::item},
                    {offer->VECode, links::supplier},
                    offer->VEItemCode,
                    offer->Description,
                    std::string_view(offer->DefaultFlag ? " *" : ""),
                    offer->PurchPrice,
                    offer->CurncyCode});
  };
  // The order of the list decides which range limits the walk. By supplier, only offers of the
  // selected suppliers are read, and the loop then drops the items not asked for; otherwise it is
  // the other way round.
  if (bySupplier)
    print(Walk(ItemSupplierVc::By::Vendor).within(SplitRange(suppliers)));
  else
    print(Walk<ItemSupplierVc>().within(SplitRange(items)));
  table.total();
}
