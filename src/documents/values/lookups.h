// What documents look up: the texts behind the codes of a record, in its language, and the items of its rows. A code that
// is not found prints nothing, unless it says otherwise.
#pragma once

#include "database/records/records.h"
#include "documents/values/invoicekinds.h"
#include "documents/values/values.h"
#include "registers/CustVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/SupplierVc.h"

#include <map>

// A payment mode may stand in place of the terms; the first terms stand in for a code that is neither.
str255 PaymentTermsText(std::string_view code, std::string_view language);
str255 DeliveryTermsText(std::string_view code, std::string_view language);
str255 DeliveryModeText(std::string_view code, std::string_view language);
str255 UnitText(std::string_view code, std::string_view language); // the code itself when the units do not have it
str255 UserNameByCode(std::string_view code);
// As cheques have it in the company's country, some with the name of the currency. None: home currency.
str255 AmountInWords(const m4val &amount, FieldType type, std::string_view currency);
str255 ObjectNamesText(std::string_view list);

Record<ItemSupplierVc> DefaultItemSupplierRecord(std::string_view item);
Record<SupplierVc> DefaultSupplierOfItem(std::string_view item);

DocumentRecipient RecipientOf(const CustVc &customer);

// "123 45 Town". A line without a letter is all town.
struct PostalLine {
  std::string_view postalCode, town;
};
PostalLine SplitLeadingDigits(std::string_view line);
std::string_view LastFilled(std::initializer_list<std::string_view> lines);
inline std::string_view OwnOr(std::string_view own, std::string_view other) { return own.empty() ? other : own; }

// Three lines for each of the levels 1 to 3, and those of the last for every further one.
DocValue ReminderText(int level);
m4val ReminderFeeAmount(); // in home currency; blank when none is charged

// The items of a document, each read once. One that does not exist is false, and its amounts are blank.
class ItemsOfDocument {
public:
  const Record<ItemVc> &operator[](std::string_view code) const;

private:
  mutable std::map<std::string, Record<ItemVc>, std::less<>> items_;
};

// Blank when either is: a row of text has no weight.
m4val Times(const m4val &quantity, const m4val &each);

template <class Rows, class Amount> m4val SumOf(const Rows &rows, Amount amountOf) {
  m4val sum = m4val::blank();
  for (const auto &row : rows) sum += std::invoke(amountOf, row);
  return sum;
}

// The fields 8 to 11, which show the code of an item in four ways.
DocValue ItemCodeValue(int code, std::string_view item);
// Those that come from the record of the item: its texts, and its weight and volume for one unit and for the quantity.
DocValue ItemValue(int code, const ItemVc &item, const m4val &quantity, std::string_view language);
