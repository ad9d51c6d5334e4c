/*
 * Turns field descriptions into plausible sample bytes, written straight into a raw record buffer
 * at the offset of each field. The type of a field mostly decides what it gets, and its name
 * settles some cases. Text goes through a lookup by field name first, then falls back to filler
 * words chosen by the length of the field. The number n picks the entry, so the same n gives the
 * same values on every call. Fields that match no case keep the bytes they had, so the caller must
 * hand over a cleared buffer.
 */
#include "samples.h"

#include "core/date.h"
#include "core/m4val.h"
#include "definitions/buffers.h"

#include <cstring>
#include <map>
#include <span>

namespace {

using Texts = std::vector<std::string_view>;

// Sample texts for the fields with these names. The first record gets the first text, and so on.
const std::map<std::string_view, Texts> KnownTexts = [] {
  // Entries at the same position belong together across these lists: record 0 gets ACME, Acme
  // Trading Limited and 12 Harbour Street. Keep their order in step when one changes.
  const Texts customers = {"ACME", "BAKERS", "CORALREEF", "DELTA", "EASTWOOD"};
  const Texts customerNames = {"Acme Trading Limited", "Baker & Sons", "Coral Reef Diving Centre",
                               "Delta Logistics plc", "Eastwood Primary School"};
  const Texts streets = {"12 Harbour Street", "The Old Mill", "Pier 7", "81-85 Long Lane", "4 Station Road"};
  // Has one entry for each street, so Floor 3 goes with 12 Harbour Street and Gate B with 81-85
  // Long Lane.
  const Texts more = {"Floor 3", "", "", "Gate B", ""};
  const Texts towns = {"SE1 7PB London", "OX1 2JD Oxford", "TQ1 2BG Torquay", "B1 1AA Birmingham", "YO1 9TT York"};
  const Texts items = {"CHAIR-OAK", "DESK-160", "LAMP-LED", "FREIGHT", "SHELF-5"};
  const Texts itemNames = {"Oak chair with armrests", "Desk, 160 x 80 cm", "Desk lamp, LED", "Freight and packing",
                           "Shelf, five boards"};
  const Texts people = {"JF", "MB", "TS", "AL", "RW"};
  const Texts names = {"Jane Fielding", "Marcus Bell", "Tom Sanders", "Anna Lindqvist", "Ruth Walker"};
  const Texts phones = {"+44 20 7946 0958", "01865 496 110", "01803 496 220", "0121 496 0330", "01904 496 440"};
  const Texts accounts = {"3010", "4010", "1510", "2440", "6540"};
  const Texts comments = {"Delivered in two parts", "Ring before delivery", "As agreed by telephone", "",
                          "Order of 12 March"};
  std::map<std::string_view, Texts> texts = {
      {"Addr2", more},
      {"Spec", itemNames},
      {"RowText", itemNames},
      {"Description", itemNames},
      {"Comment", comments},
      {"CustContact", names},
      {"Contact", names},
      {"UserName", names},
      {"PersonName", names},
      {"PerName", names},
      {"LeaderName", names},
      {"Objects", {"LONDON,SALES", "SALES"}},
      {"VATCode", {"1", "2"}},
      {"CurncyCode", {"EUR", "GBP", "SEK"}},
      {"LangCode", {"ENG", "SWE"}},
      {"PayDeal", {"30", "14"}},
      {"PayMode", {"B", "C"}},
      {"Unit", {"pcs", "m", "h"}},
      {"Password", {"secret"}},
      {"Email", {"jane.fielding@acme.example"}},
      {"StartTime", {"09:30", "14:00"}},
      {"VEName", {"Nordic Timber AB", "Lighthouse Lamps Ltd"}},
      {"VECode", {"TIMBER", "LIGHT"}},
      {"PRCode", {"WEBSHOP", "FAIR-24"}},
      {"Location", {"MAIN", "SHOP"}},
      {"Period2Str", {"01-01-2024:31-12-2024"}},
      {"Formula", {"RESULT(3000:3999)"}},
      {"SelText1", {""}},
      {"SelText2", {""}},
      {"SelText3", {""}},
      {"SelText4", {""}},
      {"SelText5", {""}},
      {"SelText6", {""}},
      {"SelText7", {""}},
      {"SelCode1", {""}},
      {"SelCode2", {""}},
  };
  const auto add = [&](const Texts &values, std::initializer_list<std::string_view> fields) {
    for (const std::string_view field : fields) texts[field] = values;
  };
  add(customers, {"CustCode", "AltCustCode", "InvCustCode", "DelCustCode"});
  add(customerNames, {"CustName", "Addr0", "ShipAddr0", "DelAddr0", "Name", "ProjName"});
  add(streets, {"Addr1", "ShipAddr1", "DelAddr1"});
  add(towns, {"Addr3", "ShipAddr3", "DelAddr3"});
  add(items, {"ArtCode", "ItemCode", "FrItem"});
  add(people, {"SalesMan", "OurContact", "EMCode", "PersonCode", "Sign", "UserCode", "Attest", "PRLeader"});
  add(phones, {"Phone", "Fax"});
  add(accounts, {"Account", "AccNumber", "SalesAcc", "ARAcc", "CostAcc", "StockAcc", "DebitAcc", "CreditAcc"});
  return texts;
}();

// Wraps round when n passes the end of a list: CurncyCode has three texts, so n = 4 gives 4 % 3 =
// 1, GBP. A list must not be empty, as the remainder would divide by zero, and n must not be
// negative.
std::string_view TextFor(const FieldDesc &field, int n) {
  if (const auto known = KnownTexts.find(field.name); known != KnownTexts.end())
    return known->second[n % known->second.size()];
  static const Texts codes = {"A", "B", "C", "D", "E"}, shortCodes = {"NORTH", "SOUTH", "EAST", "WEST", "SHOP"},
                     longCodes = {"HARBOUR", "MILL", "PIER", "LANE", "STATION"},
                     words = {"Some words about it", "Others", "A few more words", "Nothing special", "The last ones"};
  // With n = 1, a field of length 5 gets SOUTH, one of length 6 gets MILL and one of length 21
  // gets Others.
  const Texts &texts = field.length <= 2    ? codes
                       : field.length <= 5  ? shortCodes
                       : field.length <= 20 ? longCodes
                                            : words;
  return texts[n % texts.size()];
}

// Copies bytes because a field offset need not be aligned for Value. The type of the argument sets
// how many bytes are written, which is why callers cast to the exact width.
template <class Value> void Put(std::byte *place, const Value &value) { std::memcpy(place, &value, sizeof value); }

} // namespace

void FillTypical(const std::vector<FieldDesc> &fields, int kind, int n, std::byte *record) {
  static constexpr std::string_view amounts[] = {"1250.5", "86.35", "12480.9", "340.75", "7.25"};
  for (const FieldDesc &field : fields) {
    // A handle refers to memory elsewhere, so sample bytes would not make a valid one. Whoever
    // owns the record sets its handles.
    if (field.kind != kind || field.type == ftSecondName || IsHandleType(field.type)) continue;
    std::byte *place = record + field.offset;
    if (IsTextType(field.type)) {
      Str2Field(place, ftText, field.length, TextFor(field, n));
    } else if (IsAmountType(field.type)) {
      // Quantities become 2, 3, 4 and so on, never zero for n from 0. Other amounts come from the
      // list, where n = 5 starts again at 1250.5.
      const bool isSmall = field.type == ftDec1 || field.name.find("Qty") != field.name.npos || field.name == "Quant";
      Put(place, isSmall ? m4val(n + 2) : m4val(amounts[n % std::size(amounts)]));
    } else if (field.type == ftDate) {
      // Gives 12 March 2024 for n = 0, and stays within March up to n = 19.
      Put(place, tLongDate{static_cast<std::int16_t>(12 + n), 3, 2024});
    } else if (field.type == ftNumber || field.type == ftLong) {
      Put(place, std::int32_t(10250 + n));
    } else if (field.type == ftChar) {
      constexpr std::int16_t tick = 18;
      Put(place, n % 2 ? std::int16_t() : tick);
    } else if (field.name == "RowKind" || field.name == "Kind") {
      // Has to come before the general integer case, which would put 0 or 1 here depending on the
      // offset.
      Put(place, std::int16_t(1));
    } else if (field.type == ftInt || field.type == ftInt2 || field.type == ftValue) {
      // Only record 0 gets ones, and only at offsets divisible by 4: offset 8 holds 1, offset 10
      // holds 0.
      Put(place, std::int16_t(n == 0 && field.offset % 4 == 0));
    }
  }
}
