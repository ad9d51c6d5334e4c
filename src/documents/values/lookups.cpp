/*
 * Turns the codes stored in records into the texts and values that documents print. The text
 * functions for terms, delivery modes and units find the register record of a code and pass it to
 * `NameIn`, which chooses the translation or else the plain name. `ItemsOfDocument` keeps the
 * items it has read, also missing ones, for as long as the object lives. The field switches
 * `ItemCodeValue` and `ItemValue` answer a code they do not know with `DocValue::unknown()`, so a
 * caller can use them as its last resort.
 */
#include "documents/values/lookups.h"

#include "blocks/InterestBlock.h"
#include "blocks/ReminderTextBlock.h"
#include "documents/values/barcodes.h"
#include "ledger/books/objects.h"
#include "ledger/money/lookups.h"
#include "ledger/money/terms.h"
#include "lists/form-fields.h"
#include "registers/DelModeVc.h"
#include "registers/DelTermsVc.h"
#include "registers/ObjectVc.h"
#include "registers/UnitVc.h"
#include "registers/UserVc.h"

namespace {

// Takes the first row with the language's code. An empty language matches no row, not even one
// whose own code is empty, so it gives the plain name.
template <class T> str255 NameIn(std::string_view language, const Record<T> &record) {
  for (const auto &row : record.rows())
    if (!language.empty() && row.LangCode == language) return str255(row.Spec);
  return str255(record->Name);
}

} // namespace

str255 PaymentTermsText(std::string_view code, std::string_view language) {
  const auto terms = ReadPaymentTerm(code);
  // `ReadPaymentTerm` can return other terms than those asked for, so comparing the codes shows
  // whether `code` exists. If not, it is tried as a payment mode, and after that the terms that
  // were read are used.
  if (terms->TermCode != code)
    if (const PayModesBlock *mode = FindPaymentModeByCode(code)) return str255(mode->PMText);
  return NameIn(language, terms);
}

str255 DeliveryTermsText(std::string_view code, std::string_view language) {
  return NameIn(language, Find<DelTermsVc>(code));
}

str255 DeliveryModeText(std::string_view code, std::string_view language) {
  return NameIn(language, Find<DelModeVc>(code));
}

str255 UnitText(std::string_view code, std::string_view language) {
  return code.empty() ? code : OwnOr(NameIn(language, Find<UnitVc>(code)), code);
}

str255 UserNameByCode(std::string_view code) { return str255(Find<UserVc>(code)->UserName); }

str255 ObjectNamesText(std::string_view list) {
  constexpr std::size_t longest = 250;
  str255 names;
  for (const Str<20> &code : ObjectsIn(list)) {
    const auto object = Find<ObjectVc>(code);
    // A name that does not fit is left out, but a shorter one after it can still be added. The
    // separator is not counted, so the result can be two characters longer than `longest`.
    if (!object || names.size() + object->Name.size() > longest) continue;
    if (!names.empty()) names += ", ";
    names += object->Name;
  }
  return names;
}

Record<ItemSupplierVc> DefaultItemSupplierRecord(std::string_view item) {
  return Find(ItemSupplierVc::By::DefaultChoice, item, std::int16_t(1));
}

Record<SupplierVc> DefaultSupplierOfItem(std::string_view item) {
  const auto offer = DefaultItemSupplierRecord(item);
  return offer ? Find<SupplierVc>(offer->VECode) : Record<SupplierVc>();
}

DocumentRecipient RecipientOf(const CustVc &customer) { return {customer.Contact.view(), customer.Name, customer.Fax}; }

PostalLine SplitLeadingDigits(std::string_view line) {
  // "Letter" means any character above '9', so blanks and hyphens stay in the code. The `unsigned
  // char` makes bytes above 127 count as letters too. "123 45 Town" is split at the T; the code
  // "123 45 " then loses its last blank. Both parts are views into `line`, which must outlive
  // them.
  const auto letter = std::ranges::find_if(line, [](unsigned char character) { return character > '9'; });
  if (letter == line.end()) return {{}, line};
  std::string_view code(line.begin(), letter);
  if (code.ends_with(' ')) code.remove_suffix(1);
  return {code, {letter, line.end()}};
}

std::string_view LastFilled(std::initializer_list<std::string_view> lines) {
  std::string_view last;
  for (const std::string_view line : lines) last = OwnOr(line, last);
  return last;
}

DocValue ReminderText(int level) {
  const auto &texts = Settings<ReminderTextBlock>();
  constexpr int last = 3; // all further reminders have the text of this level
  // Level 5 becomes 3. Level 0 or less matches no case and gives an empty value.
  switch (std::min(level, last)) {
  case 1: return Lines({texts.Level1Text1, texts.Level1Text2, texts.Level1Text3});
  case 2: return Lines({texts.Level2Text1, texts.Level2Text2, texts.Level2Text3});
  case 3: return Lines({texts.Level3Text1, texts.Level3Text2, texts.Level3Text3});
  default: return {};
  }
}

// Looking the item up through a temporary `ItemsOfDocument` makes the price blank if no fee item
// is set or it does not exist.
m4val ReminderFeeAmount() { return ItemsOfDocument()[Settings<InterestBlock>().FeeItem]->Price; }

const Record<ItemVc> &ItemsOfDocument::operator[](std::string_view code) const {
  if (const auto known = items_.find(code); known != items_.end()) return known->second;
  Record<ItemVc> item = code.empty() ? Record<ItemVc>() : Find<ItemVc>(code);
  // Blank amounts make `Times` return blank for a missing item. The record is stored as well, so
  // the same code is not searched again. Adding to a `std::map` does not move its elements, so
  // references returned earlier stay valid.
  if (!item) item->Price = item->CostPrice = item->Weight = item->Volume = m4val::blank();
  return items_.emplace(code, std::move(item)).first->second;
}

m4val Times(const m4val &quantity, const m4val &each) {
  return quantity.isBlank() || each.isBlank() ? m4val::blank() : quantity * each;
}

DocValue ItemCodeValue(int code, std::string_view item) {
  switch (code) {
  case FormField::item: return item;
  case FormField::itemWithBlanks: return {item, ftShowBlank};
  case FormField::itemAsCode39: return Code39Text(item);
  case FormField::itemAsEAN13: return Ean13Text(item);
  default: return DocValue::unknown();
  }
}

DocValue ItemValue(int code, const ItemVc &item, const m4val &quantity, std::string_view language) {
  switch (code) {
  case FormField::unit: return UnitText(item.Unit, language);
  case FormField::itemText: return item.Text1;
  case FormField::rowVolume: return Times(quantity, item.Volume);
  case FormField::rowWeight: return Times(quantity, item.Weight);
  case FormField::secondItemText: return item.Text2;
  case FormField::unitWeight: return item.Weight;
  case FormField::unitVolume: return item.Volume;
  default: return DocValue::unknown();
  }
}
