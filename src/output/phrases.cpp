/*
 * Builds the functions that put a user's selections into words for the head of a report. Each
 * factory copies its arguments into a lambda, which reads the settings only when it is called, so
 * one phrase can serve many runs. An empty result means that there is nothing to say, and the
 * combining phrases rely on this: Either tries its second phrase, and When returns an empty text
 * if its condition fails. Ranges of codes go through RangeOf, ranges of numbers through
 * NumbersAsked, and both use FromTo to join the two ends.
 */
#include "output/phrases.h"

#include "blocks/LastNumbersBlock.h"
#include "blocks/LockDatesBlock.h"
#include "database/records/records.h"
#include "definitions/codedtexts.h"
#include "definitions/language.h"
#include "output/needs.h"
#include "registers/ObjTypeVc.h"
#include "registers/ObjectVc.h"
#include "registers/ProjectVc.h"
#include "texts/CustomerSales.h"

namespace phrases {
namespace {

std::string Words(int text) { return GetLangText(text).str(); }
std::string Coded(const tLongDate &date) { return PackFieldValue(&date, ftDate).str(); }
std::string Coded(std::int32_t number) { return PackFieldValue(&number, ftNumber).str(); }

// Equal ends are shown once: 100 and 200 give "100 : 200", but 100 and 100 give "100".
std::string FromTo(std::string_view from, std::string_view to) {
  std::string words(from);
  if (from != to) words.append(" : ").append(to);
  return words;
}
// If SplitRange finds neither end, the text `all` stands alone. A single name is added as typed,
// not as the ends that SplitRange returned.
std::string RangeOf(std::string_view range, int all, int some) {
  const auto [from, to] = SplitRange(range);
  if (from.empty() && to.empty()) return Words(all);
  const bool isRange = range.find_first_of(",:;") != range.npos; // without these signs, it is one name
  return Words(some) + (isRange ? FromTo(from, to) : std::string(range));
}

// Lists the options that are on, such as "Cash invoices and credit notes", and begins with a capital.
std::string List(const Asked &asked, const std::vector<Switch> &switches) {
  std::vector<std::string> on;
  for (const auto &[option, text] : switches)
    if (asked.*option) on.push_back(Words(text));
  std::string words;
  for (std::size_t i = 0; i < on.size(); i++) {
    // With three options on, i = 1 gets the comma (2 < 3) and i = 2 gets the "and" (3 < 3 is
    // false): "A, B and C".
    if (i > 0) words += Words(i + 1 < on.size() ? Selections::CommaBetween : Selections::And);
    words += on[i];
  }
  // The test for empty is needed because substr(1) throws on an empty string.
  return UpcasePStr(words.substr(0, 1)).str() + (words.empty() ? "" : words.substr(1));
}

} // namespace

Phrase Always(int text) {
  return [=](const Asked &) { return Words(text); };
}
// `phrase` is not called unless the condition holds, so it may count on what the condition has
// checked.
Phrase When(std::function<bool(const Asked &)> holds, Phrase phrase) {
  return [=](const Asked &asked) { return holds(asked) ? phrase(asked) : std::string(); };
}
Phrase When(Option option, int text) {
  return [=](const Asked &asked) { return asked.*option ? Words(text) : std::string(); };
}
Phrase Either(Phrase first, Phrase second) {
  return [=](const Asked &asked) {
    const std::string words = first(asked);
    return words.empty() ? second(asked) : words;
  };
}

// The first choice with the same value wins. A value that is not among the choices gives `other`.
Phrase OneOf(Option option, std::vector<Choice> choices, int other) {
  return [=](const Asked &asked) {
    for (const auto &[value, text] : choices)
      if (asked.*option == value) return Words(text);
    return Words(other);
  };
}

Phrase ListOf(std::vector<Switch> switches) {
  return [=](const Asked &asked) { return List(asked, switches); };
}
// Unlike ListOf, puts the same separator between all texts, without an "and", and leaves the first
// letter as it is.
Phrase Joined(std::string between, std::vector<Switch> switches) {
  return [=](const Asked &asked) {
    std::string words;
    for (const auto &[option, text] : switches)
      if (asked.*option) words += (words.empty() ? "" : between) + Words(text);
    return words;
  };
}
// `what` follows in both cases, after the list or after the text `none`, so this phrase has
// something to say even with all options off.
Phrase ListOf(std::vector<Switch> switches, int none, int what) {
  return [=](const Asked &asked) {
    const std::string words = List(asked, switches);
    return (words.empty() ? Words(none) : words) + Words(what);
  };
}
// The index counts 1 for the first option and 2 for the second. So the texts stand in the order:
// neither, only the first, only the second, both.
Phrase OfTwo(Option first, Option second, std::array<int, 4> texts) {
  return [=](const Asked &asked) { return Words(texts[(asked.*first ? 1 : 0) + (asked.*second ? 2 : 0)]); };
}
Phrase WhetherApproved(Option notApproved, Option approved) {
  return OfTwo(
      notApproved, approved,
      {Selections::NothingChosen, Selections::NotApproved, Selections::Approved, Selections::ApprovedAndNotApproved});
}

Phrase Detail() { return OneOf(&Asked::RepVariant, {{0, Selections::Overview}, {1, Selections::Detailed}}); }
Phrase CustomerClasses() { return Labelled(texts::CustomerSales::CustomerClasses, &Asked::SelText7); }

// `between` is copied into a string, because the phrase is called later, when the characters
// behind the view may be gone.
Phrase Labelled(int text, Text field, std::string_view between) {
  return [=, between = std::string(between)](const Asked &asked) {
    const std::string_view value = field(asked);
    return value.empty() ? std::string() : Words(text).append(between).append(value);
  };
}
Phrase Plain(Text field) { return Labelled(0, field); }
Phrase Labelled(int text, Amount amount) {
  return [=](const Asked &asked) {
    if ((asked.*amount).isBlank()) return std::string();
    return Words(text) + ": " + PackFieldValue(&(asked.*amount), ftAmount).str();
  };
}
Phrase Labelled(int text, Date date, std::string_view between) {
  return [=, between = std::string(between)](const Asked &asked) {
    return (asked.*date).empty() ? std::string() : Words(text).append(between) + Coded(asked.*date);
  };
}
// -1 stands for a number that was not set. Zero is a real value and is printed.
Phrase Labelled(int text, Number number) {
  return [=](const Asked &asked) { return asked.*number == -1 ? std::string() : Words(text) + Coded(asked.*number); };
}
// The opening quotation mark is the last character of the text with the number `text`. Only the closing one is added
// here.
Phrase Quoted(int text, Text field) {
  return
      [=](const Asked &asked) { return field(asked).empty() ? std::string() : Words(text).append(field(asked)) + '"'; };
}
// Labelled returns an empty text if no salesperson was chosen, and that makes Either take the
// second phrase.
Phrase Salesperson(Text field) {
  return Either(Labelled(Selections::Salesperson, field), Always(Selections::AllSalespersons));
}

Phrase Range(int all, int some, Text field) {
  return [=](const Asked &asked) { return RangeOf(field(asked), all, some); };
}
Phrase Items(Text field) { return Range(Selections::AllItems, Selections::Item, field); }
Phrase Customers(Text field) { return Range(Selections::AllCustomers, Selections::Customers, field); }
Phrase Suppliers(Text field) { return Range(Selections::AllSuppliers, Selections::Supplier, field); }
// The group is added even if no items were chosen, so the line can name all items and then a
// group.
Phrase ItemsOfGroup(Text items, Text group) {
  return [=](const Asked &asked) {
    const std::string words = RangeOf(items(asked), Selections::AllItems, Selections::Item);
    if (group(asked).empty()) return words;
    return words + Words(Selections::Comma) + Words(Selections::ItemGroup).append(group(asked));
  };
}
// A text that is not a range of numbers is shown as the user typed it.
static std::string NumbersAsked(std::string_view typed) {
  // Ends of 100 and 200 give "100 : 200", and 200 and 100 give the typed text. An upper end of -1
  // is excepted, because it marks an end that is not set.
  const auto [from, to] = ParseIntRange(typed);
  return from > to && to != -1 ? std::string(typed) : FromTo(Coded(from), Coded(to));
}
Phrase Numbers(int all, int some, Text field) {
  return [=](const Asked &asked) {
    const auto [from, to] = ParseIntRange(field(asked));
    if (from == -1 && to == -1) return Words(all);
    std::string words = Words(some);
    // Some texts end with a blank and others do not. This keeps exactly one before the number.
    if (!words.ends_with(' ')) words += ' ';
    return words + NumbersAsked(field(asked));
  };
}
Phrase Invoices(Text field) { return Numbers(Selections::AllInvoices, Selections::Invoice, field); }
Phrase SerialNumbers(Text field) {
  return [=](const Asked &asked) {
    const auto [from, to] = ParseIntRange(field(asked));
    if (from == -1 && to == -1) return Words(Selections::AllNumbers);
    // One number takes the singular text. No blank is added here, unlike in Numbers(), so it must
    // come from the text itself.
    return Words(from == to ? Selections::Number : Selections::Numbers) + NumbersAsked(field(asked));
  };
}
Phrase Projects(Text field) {
  return [=](const Asked &asked) {
    const auto [from, to] = SplitRange(field(asked));
    const std::string words = RangeOf(field(asked), Selections::AllProjects, Selections::Project);
    // The name is looked up only for a single project. If no such project is found, the line shows
    // just what was typed.
    const auto single = from == to && !from.empty() ? Find<ProjectVc>(from) : Record<ProjectVc>();
    return single ? words + " " + single->Name.str() : words;
  };
}

// `phrase` is called here, once, to make the inner phrase. The lambda captures only `field`, so
// the reference to `phrase` is not kept.
Phrase WhenSet(Text field, const std::function<Phrase(Text)> &phrase) {
  return When([=](const Asked &asked) { return !field(asked).empty(); }, phrase(field));
}

Phrase InPeriod(Date start, Date end) {
  return [=](const Asked &asked) {
    const tLongDate &locked = Settings<LockDatesBlock>().LedgerLockDate, &last = asked.*end;
    if ((asked.*start).empty() && last.empty()) return std::string();
    const std::string words = Words(Selections::Period) + Coded(asked.*start) + " : " + Coded(last);
    // A period counts as locked when its last day is on or before the lock date: with a lock date
    // of 31 March, a period to 31 March is locked, one to 1 April is not.
    return !last.empty() && DateCompare(last, locked) <= 0 ? words + Words(Selections::Locked) : words;
  };
}
Phrase YearToDate() {
  return [](const Asked &asked) {
    const tLongDate start = YearToDateStart(asked);
    return start.empty() ? std::string() : Words(Selections::YearToDate) + Coded(start) + " : " + Coded(asked.sEndDate);
  };
}
Phrase LastTransaction() {
  return [](const Asked &) {
    // The date is read when the page head is made, so it is that of the moment of printing.
    return Words(Selections::LastTransaction) + Coded(Settings<LastNumbersBlock>().LastRegDate);
  };
}
Phrase IncludingSimulations() { return When(&Asked::Opt82, Selections::IncludingSimulations); }
Phrase StillOpen() {
  return When([](const Asked &asked) { return IsDateOpenForChange(asked.sEndDate); },
              Always(Selections::PreliminaryPeriodStillOpen));
}

Phrase Accounts() {
  return [](const Asked &asked) {
    const bool used = asked.Opt31 == 1;
    const std::string_view from = asked.SelCode1, to = asked.SelCode2;
    if (from.empty() && to.empty()) return Words(used ? Selections::UsedAccounts : Selections::AllAccounts);
    // A single account is named in the same words whether or not Opt31 is set. Otherwise, if just
    // one end is given, the other stays blank, as in " : 3000".
    if (from == to) return Words(Selections::Account) + asked.SelCode1.str();
    return Words(used ? Selections::UsedAccountsFrom : Selections::Accounts) + FromTo(from, to);
  };
}
Phrase Objects(Text field) {
  return [=](const Asked &asked) {
    const std::string_view list = field(asked);
    if (list.empty()) return std::string();
    const std::string words = Words(Selections::Objects);
    TextReader reader(list);
    const std::string_view code = reader.listItem();
    // At the end after one item means that the list has a single code. If its object is found, its
    // name is shown too; an unknown code or a longer list is shown as typed.
    if (reader.atEnd())
      if (const auto object = Find<ObjectVc>(code)) return words + object->Code.str() + "  " + object->Name.str();
    return words + std::string(list);
  };
}
Phrase ObjectType() {
  return [](const Asked &asked) {
    const auto type = Find<ObjTypeVc>(asked.SelText6);
    if (asked.SelText6.empty() || !type) return std::string();
    return Words(Selections::ObjectType) + type->Code.str() + (type->Name.empty() ? "" : "  " + type->Name.str());
  };
}
Phrase Company(Str<60> CompanyBlock::*field) {
  return [=](const Asked &) { return (Settings<CompanyBlock>().*field).str(); };
}
Phrase VATNumber() {
  return [](const Asked &) { return Words(Selections::VATRegNo) + ": " + Settings<CompanyBlock>().VATNr.str(); };
}
Phrase StatementColumns(bool balances) {
  return [=](const Asked &asked) {
    std::string words = Words(Selections::Columns);
    switch (asked.Opt83) {
    case 0: words += Words(balances ? Selections::OpeningChangeClosing : Selections::PeriodYearDate); break;
    case 1:
    case 4: words += Words(Selections::PeriodAndEarlierPeriod); break;
    case 2: words += Words(Selections::ActualAndBudget); break;
    case 3: words += Words(Selections::ActualAndRevisedBudget); break;
    }
    // Columns are compared in variants 2 and 3, and in variant 1 unless `balances` is set. Variant
    // 4 shares the words of variant 1 but does not mention percentages, even with Opt2 on.
    const bool compares = asked.Opt83 == 2 || asked.Opt83 == 3 || (asked.Opt83 == 1 && !balances);
    return asked.Opt2 && compares ? words + Words(Selections::WithPercentages) : words;
  };
}

} // namespace phrases
