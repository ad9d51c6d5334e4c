// Functions that return the text that a document prints for a code, such as "30 days" for the payment terms 30. The
// text is in the language of the document. If a code does not exist, the text is empty, unless the comment at the
// function says something else.
#pragma once

#include "database/records/records.h"
#include "documents/values/invoicekinds.h"
#include "documents/values/values.h"
#include "registers/CustVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/SupplierVc.h"

#include <map>

// `code` is the code of payment terms or of a payment mode. If it is unknown, returns the text of the first payment
// terms.
str255 PaymentTermsText(std::string_view code, std::string_view language);
str255 DeliveryTermsText(std::string_view code, std::string_view language);
str255 DeliveryModeText(std::string_view code, std::string_view language);
str255 UnitText(std::string_view code, std::string_view language); // if there is no such unit, the code itself
str255 UserNameByCode(std::string_view code);
// An amount in words, as on cheques in the company's country. In some countries, the words include the currency. An
// empty `currency` is the home currency.
str255 AmountInWords(const m4val &amount, FieldType type, std::string_view currency);
str255 ObjectNamesText(std::string_view list);

Record<ItemSupplierVc> DefaultItemSupplierRecord(std::string_view item);
Record<SupplierVc> DefaultSupplierOfItem(std::string_view item);

DocumentRecipient RecipientOf(const CustVc &customer);

// The two parts of an address line such as "123 45 Town". A line of digits only is returned as the town.
struct PostalLine {
  std::string_view postalCode, town;
};
PostalLine SplitLeadingDigits(std::string_view line);
std::string_view LastFilled(std::initializer_list<std::string_view> lines);
inline std::string_view OwnOr(std::string_view own, std::string_view other) { return own.empty() ? other : own; }

// The text for a reminder: three lines for each of the levels 1, 2 and 3. From the fourth reminder on, the text of
// level 3 is used.
DocValue ReminderText(int level);
m4val ReminderFeeAmount(); // in home currency; blank when none is charged

// Reads each item of a document only once. If the item does not exist, the returned record converts to false, and its
// amounts are blank.
class ItemsOfDocument {
public:
  const Record<ItemVc> &operator[](std::string_view code) const;

private:
  mutable std::map<std::string, Record<ItemVc>, std::less<>> items_;
};

// Quantity times `each`. The result is blank if either of them is blank, as in rows that have only a text.
m4val Times(const m4val &quantity, const m4val &each);

template <class Rows, class Amount> m4val SumOf(const Rows &rows, Amount amountOf) {
  m4val sum = m4val::blank();
  for (const auto &row : rows) sum += std::invoke(amountOf, row);
  return sum;
}

// Returns the item's code as a text or as a bar code. The form field `code` decides which.
DocValue ItemCodeValue(int code, std::string_view item);
// Form fields that print data of the item: its unit and texts, and the weight and volume of one unit and of `quantity`
// units.
DocValue ItemValue(int code, const ItemVc &item, const m4val &quantity, std::string_view language);
