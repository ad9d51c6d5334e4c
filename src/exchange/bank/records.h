// Builds the records of a file for a bank. Each column is given as in the bank's own description: position, width,
// contents.
//
//   records.add(80, {
//       { 1,  2, "14"},
//       { 3, 10, Zeros(account)},
//       {13, 25, invoice.InvoiceNr},
//       {38, 12, Cents(row.Sum)},
//   });
//
// Positions without a column are blank. A text that is too long is cut off, but never an amount, an account or a
// reference. If one of these is too long, fit() is false, tooLong() returns it, and the records must not be sent.
#pragma once

#include "exchange/text/fixedwidth.h"

#include <string>
#include <vector>

namespace bank {

// The text of a column. A plain text is left-aligned, filled up with blanks, and cut off if it is too long.
struct Contents {
  template <std::convertible_to<std::string_view> Text> Contents(const Text &text) : text(std::string_view(text)) {}

  std::string text;
  bool toTheRight = false, mayBeCut = true;
  char fill = ' ';
};
Contents Whole(std::string_view text);      // left-aligned; a text that is too long is an error, see Records::fit()
Contents WholeRight(std::string_view text); // right-aligned; a text that is too long is an error, see Records::fit()
Contents Zeros(std::string_view text = {}); // with leading zeros; a text that is too long is an error
Contents Zeros(std::int32_t number);
Contents Cents(const m4val &amount); // in cents, with leading zeros: 12.50 in six columns is 001250
Contents ZerosBehind(Contents text);
Contents ToTheRight(Contents text);

struct Column {
  std::size_t position, width; // positions count from 1
  Contents contents;
};
using Columns = std::initializer_list<Column>;

class Records {
public:
  Records() = default;
  Records(std::size_t length, Columns columns) { add(length, columns); }

  void add(std::size_t length, Columns columns);
  void add(std::string_view line); // a whole line of any length, without columns
  void add(const Records &more);
  void beginFile(); // the records that follow go into another file in the bank's outbox
  void fillIn(std::size_t record, Columns columns);
  // Applies `letters`, such as PlainLetters(), to all records so far: some banks cannot read national letters.
  void change(std::string (*letters)(std::string_view));

  bool fit() const { return tooLong_.empty(); }
  const std::string &tooLong() const { return tooLong_; }
  std::size_t size() const { return lines_.size(); }

  struct Form {
    std::size_t lineLength = std::string::npos; // longer records continue on the next line of the file
    bool endsLastLine = true;                   // false: the last line has no line end
    bool numberedFiles = false;                 // true: the files in the outbox are named by number; false: by the time
  };
  // Writes all records as the file of the current export. Returns true if the file is complete on the user's disk.
  bool write(const Form &form) const;

private:
  std::vector<std::string> lines_;
  std::string tooLong_; // the first text that did not fit
};

// ---- values ---------------------------------------------------------------------------------------------------------

std::string Digits(std::string_view text);
std::string Upper(std::string_view text);
std::string TodayYYMMDD();
std::string NowHHMM();

// Replace national letters, for banks that cannot read them.
std::string PlainLetters(std::string_view text);   // replaces the Swedish letters by A and O
std::string TelepayLetters(std::string_view text); // upper case; writes the three Norwegian letters as [ { |

} // namespace bank
