// The records of a file for a bank, each told as the bank's own description has it: position, width, contents.
//
//   records.add(80, {
//       { 1,  2, "14"},
//       { 3, 10, Zeros(account)},
//       {13, 25, invoice.InvoiceNr},
//       {38, 12, Cents(row.Sum)},
//   });
//
// What no column covers is blank. A text that is too long is cut. An amount, an account or a reference never is: then the
// records do not fit, can tell what is too long, and must not be sent.
#pragma once

#include "exchange/text/fixedwidth.h"

#include <string>
#include <vector>

namespace bank {

// A plain text begins at the left, and is filled with blanks.
struct Contents {
  template <std::convertible_to<std::string_view> Text> Contents(const Text &text) : text(std::string_view(text)) {}

  std::string text;
  bool toTheRight = false, mayBeCut = true;
  char fill = ' ';
};
Contents Whole(std::string_view text);      // at the left
Contents WholeRight(std::string_view text); // behind blanks
Contents Zeros(std::string_view text = {}); // behind zeros
Contents Zeros(std::int32_t number);
Contents Cents(const m4val &amount); // behind zeros, with a minus before its digits
Contents ZerosBehind(Contents text);
Contents ToTheRight(Contents text);

struct Column {
  std::size_t position, width; // from 1
  Contents contents;
};
using Columns = std::initializer_list<Column>;

class Records {
public:
  Records() = default;
  Records(std::size_t length, Columns columns) { add(length, columns); }

  void add(std::size_t length, Columns columns);
  void add(std::string_view line); // as long as it is
  void add(const Records &more);
  void beginFile(); // what follows has a file of its own in the bank's outbox
  void fillIn(std::size_t record, Columns columns);
  void change(std::string (*letters)(std::string_view)); // of all so far

  bool fit() const { return tooLong_.empty(); }
  const std::string &tooLong() const { return tooLong_; }
  std::size_t size() const { return lines_.size(); }

  struct Form {
    std::size_t lineLength = std::string::npos; // longer records go on in the next line
    bool endsLastLine = true;                   // else the end of the file does
    bool numberedFiles = false;                 // in the outbox; else the clock names them
  };
  // As the whole file of the export that runs. True when it lies complete on the disk of its user.
  bool write(const Form &form) const;

private:
  std::vector<std::string> lines_;
  std::string tooLong_; // the first one
};

// ---- values ---------------------------------------------------------------------------------------------------------

std::string Digits(std::string_view text);
std::string Upper(std::string_view text);
std::string TodayYYMMDD();
std::string NowHHMM();

// For those who do not read national letters.
std::string PlainLetters(std::string_view text);   // A and O for the Swedish ones
std::string TelepayLetters(std::string_view text); // upper case, with brackets and a bar for the Norwegian ones

} // namespace bank
