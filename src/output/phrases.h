// A phrase is a line at the top of report pages that shows what the user has selected, such as "Invoices 100 to 200".
// The phrases of a report are listed in its door.cpp:
//
//   .head = {InPeriod(), Invoices(&Asked::SelText1), Salesperson(&Asked::SelText5)},
//
// Dates and numbers in phrases are not formatted yet (definitions/codedtexts.h). The program that shows the report does
// this, as it may be a client with other formats.
#pragma once

#include "blocks/CompanyBlock.h"
#include "output/pagehead.h"
#include "texts/Selections.h"

namespace phrases {

using Asked = RcVc;
namespace Selections = texts::Selections; // texts that many reports use

using Option = std::int16_t Asked::*;
using Date = tLongDate Asked::*;
using Amount = m4val Asked::*;
using Number = std::int32_t Asked::*;
// A text field of the user's settings for the report, such as SelText1. The fields have different lengths.
class Text {
public:
  template <std::size_t N>
  Text(Str<N> Asked::*field) : read_([field](const Asked &asked) { return (asked.*field).view(); }) {}
  std::string_view operator()(const Asked &asked) const { return read_(asked); }

private:
  std::function<std::string_view(const Asked &)> read_;
};

// ---- texts of the language, by their numbers ------------------------------------------------------------------------

Phrase Always(int text);
Phrase When(Option option, int text);
Phrase When(std::function<bool(const Asked &)> holds, Phrase phrase);
Phrase WhenSet(Text field, const std::function<Phrase(Text)> &phrase);
Phrase Either(Phrase first, Phrase second); // the second one when the first is empty

struct Choice {
  int value, text;
};
Phrase OneOf(Option option, std::vector<Choice> choices, int otherwise = 0);

struct Switch {
  Option option;
  int text;
};
// These phrases list the options that the user has switched on.
Phrase ListOf(std::vector<Switch> switches); // "Invoices, cash invoices and credit notes"
// Lists the options that are switched on, and adds the text `what` behind them: "Ordinary and credit" + " invoices". If
// all options are off, `none` comes before `what`: "No" + " invoices".
Phrase ListOf(std::vector<Switch> switches, int none, int what);
// The names of all options that are switched on, separated by `between`: "To deliver - To invoice".
Phrase Joined(std::string between, std::vector<Switch> switches);
Phrase OfTwo(Option first, Option second, std::array<int, 4> texts); // a text for: neither, the first, the second, both
Phrase WhetherApproved(Option notApproved, Option approved);

Phrase Detail(); // "Overview" or "Detailed", as the user chose
Phrase CustomerClasses();

// ---- a label and the value of a field -------------------------------------------------------------------------------

// Returns a label and the value of a field, such as "Salesperson AB". If the field is empty, returns an empty text.
Phrase Labelled(int text, Text field, std::string_view between = {});
Phrase Labelled(int text, Date date, std::string_view between = {});
Phrase Labelled(int text, Amount amount);
Phrase Labelled(int text, Number number);
// Prints a label and the field in quotation marks, such as: Text contains "cash"
Phrase Quoted(int text, Text field);
Phrase Plain(Text field);       // the field without a label
Phrase Salesperson(Text field); // "All salespersons" if the field is empty
Phrase Company(Str<60> CompanyBlock::*field);
Phrase VATNumber();

// ---- ranges ---------------------------------------------------------------------------------------------------------

Phrase Items(Text range);
Phrase ItemsOfGroup(Text range, Text group);
Phrase Customers(Text range);
Phrase Suppliers(Text range);
Phrase Projects(Text range);
Phrase Numbers(int all, int some, Text range);
Phrase Invoices(Text range);
Phrase SerialNumbers(Text range);

// ---- the ledger -----------------------------------------------------------------------------------------------------

Phrase InPeriod(Date start = &Asked::sStartDate, Date end = &Asked::sEndDate);
Phrase YearToDate();
Phrase StillOpen(); // if the period can still be changed: a text that says so
Phrase LastTransaction();
Phrase IncludingSimulations();
Phrase Accounts();
Phrase Objects(Text field = &Asked::SelText4);
Phrase ObjectType();
Phrase StatementColumns(bool balances);

} // namespace phrases
