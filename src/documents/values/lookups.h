// Look-ups for documents: the texts for the codes in a record, in the language of the record, and the items of its
// rows. For a code that does not exist, the text is empty, unless a comment says otherwise.
#pragma once

#include "database/records/records.h"
#include "documents/values/invoicekinds.h"
#include "documents/values/values.h"
#include "registers/CustVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/SupplierVc.h"

#include <map>

// The code may be that of payment terms or of a payment mode. If it is neither, returns the text of the first payment
// terms.
str255 PaymentTermsText(std::string_view code, std::string_view language);
str255 DeliveryTermsText(std::string_view code, std::string_view language);
str255 DeliveryModeText(std::string_view code, std::string_view language);
str255 UnitText(std::string_view code, std::string_view language); // if there is no such unit, the code itself
str255 UserNameByCode(std::string_view code);
// An amount in words, as on cheques in the company's country; in some countries with the currency. An empty `currency`
// means home currency.
str255 AmountInWords(const m4val &amount, FieldType type, std::string_view currency);
str255 ObjectNamesText(std::string_view list);

Record<ItemSupplierVc> DefaultItemSupplierRecord(std::string_view item);
Record<SupplierVc> DefaultSupplierOfItem(std::string_view item);

DocumentRecipient RecipientOf(const CustVc &customer);

// The parts of a line such as "123 45 Town". If the line has no letter, all of it is the town.
struct PostalLine {
  std::string_view postalCode, town;
};
PostalLine SplitLeadingDigits(std::string_view line);
std::string_view LastFilled(std::initializer_list<std::string_view> lines);
inline std::string_view OwnOr(std::string_view own, std::string_view other) { return own.empty() ? other : own; }

// The text for a customer's first, second or third reminder, three lines each. All further reminders have the text of
// the third.
DocValue ReminderText(int level);
m4val ReminderFeeAmount(); // in home currency; blank when none is charged

// Reads each item of a document only once. For an item that does not exist, the record is false, and its amounts are
// blank.
class ItemsOfDocument {
public:
  const Record<ItemVc> &operator[](std::string_view code) const;

private:
  mutable std::map<std::string, Record<ItemVc>, std::less<>> items_;
};

// Quantity times `each`. Blank if one of them is blank, as in rows that are only texts.
m4val Times(const m4val &quantity, const m4val &each);

template <class Rows, class Amount> m4val SumOf(const Rows &rows, Amount amountOf) {
  m4val sum = m4val::blank();
  for (const auto &row : rows) sum += std::invoke(amountOf, row);
  return sum;
}

// The form fields 8 to 11, which print the code of an item in four ways.
DocValue ItemCodeValue(int code, std::string_view item);
// The form fields that come from the record of the item: its texts, and the weight and volume of one unit and of the
// quantity.
DocValue ItemValue(int code, const ItemVc &item, const m4val &quantity, std::string_view language);
