// A line of a SIE file: a label and its values, separated by blanks or TABs.
//
//   #TRANS 3010 {1 "10" 6 "P 1"} -1250.00 20260105 "A \"good\" sale"
//
// Amounts have a point and dates are YYYYMMDD, whatever formats the company has.
#pragma once

#include "blocks/CompanyBlock.h"
#include "core/date.h"
#include "core/m4val.h"

#include <optional>
#include <string>
#include <vector>

// Longer texts are cut off in a SIE file.
constexpr std::size_t longestAccountName = 30, longestCompanyText = 40;

// Dimensions up to 19 mean the same in all programs. From 20 on, each program has its own.
constexpr int firstFreeDimension = 20;

// Both lines of the address, as a SIE file has only one field for the street.
inline std::string StreetOf(const CompanyBlock &company) {
  return company.Addr1.str() + (company.Addr1.empty() || company.Addr2.empty() ? "" : ", ") + company.Addr2.str();
}

// The number on a paper voucher, such as A 17, is written after the text of the voucher: Rent [A 17].
std::string WithVoucherName(std::string_view text, std::string_view name);
std::string TakeVoucherName(std::string &text); // removes the name from `text`, and returns it; empty if there is none

class SieLine {
public:
  explicit SieLine(std::string_view label) { word(label); }
  SieLine &indented();

  SieLine &word(std::string_view text); // for a text without blanks
  SieLine &number(int number) { return word(IntToText(number)); }
  SieLine &text(std::string_view text, std::size_t most = str255::capacity);
  SieLine &date(const tLongDate &date);
  SieLine &amount(const m4val &amount);
  SieLine &quantity(const m4val &quantity);

  void write() const; // writes the line into the file of the export

private:
  std::string line_;
};

// Reads the values of a line, one after the other. If the line has no more values, they are empty.
class SieValues {
public:
  explicit SieValues(std::string_view line) : rest_(line) { skipBlanks(); }

  bool atEnd() const { return rest_.empty(); }
  std::string text(); // the next value, which may have quotes
  tLongDate date();
  std::optional<int> year(); // 0: the year of the file, -1: the year before
  std::optional<m4val> amount();
  std::vector<std::string> list(); // the values in braces; none if the next value has no braces

private:
  void skipBlanks();
  std::size_t closingQuote() const;

  std::string_view rest_;
};
