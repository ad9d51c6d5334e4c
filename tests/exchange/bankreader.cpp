/*
 * Checks payment files by cutting them into fixed columns or tagged lines and giving back the
 * orders found, together with the faults met on the way. ReadAsBank picks one function for each
 * format, and that function steps a Reader through the file. A call of next() replaces the current
 * record, and the column methods then look at that record, so a loop that stops on an unexpected
 * record leaves it in place for the closing check. A fault does not stop the reading: it is added
 * to the same BankReading as the orders, and from then on amounts are read as 0.
 */
#include "bankreader.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

// Takes off spaces only, at both ends. For a text of nothing but spaces, find_last_not_of gives
// npos, and npos + 1 wraps to 0, so that the whole text is erased.
std::string Trimmed(std::string text) {
  text.erase(text.find_last_not_of(' ') + 1);
  return text.erase(0, text.find_first_not_of(' '));
}

// Brings account numbers to one form, so that they can be compared however they were written:
// "063-1" becomes "631". Letters stay. A number of only zeros becomes empty.
std::string Account(std::string text) {
  std::erase_if(text, [](unsigned char character) { return !std::isalnum(character); });
  return text.erase(0, std::min(text.find_first_not_of('0'), text.size()));
}

class Reader {
public:
  // A length of 0 accepts lines of any length. Carriage returns are dropped, a last line without a
  // line break still counts, and empty lines at the end are removed, so that next() does not take
  // them for records.
  Reader(std::string_view file, std::size_t length) : length_(length) {
    std::string line;
    for (const char character : file) {
      if (character == '\n') lines_.push_back(std::exchange(line, {}));
      if (character != '\r' && character != '\n') line += character;
    }
    if (!line.empty()) lines_.push_back(line);
    while (!lines_.empty() && lines_.back().empty()) lines_.pop_back();
  }

  BankReading reading;

  // Reads the next record, which has one or several lines. False at the end of the file.
  bool next(int lines = 1) {
    // The old record stays when the file has ended. A closing check after a loop therefore sees
    // the last record read, and fails if that was a payment.
    if (at_ == lines_.size()) return false;
    record_.clear();
    for (; lines > 0; lines--) {
      // If the file ends inside a record of several lines, the missing ones count as empty, which
      // is a fault wherever a length is set.
      line_ = at_ < lines_.size() ? lines_[at_++] : "";
      need(length_ == 0 || line_.size() == length_, "length");
      record_ += line_;
    }
    // Pads with spaces, so that columns after the end of a short line read as blank. The longest
    // record here is 4 times 80 characters, which fits.
    record_.resize(400, ' ');
    return true;
  }
  // The last line as it stands in the file. Checks of the exact length need it, as the record is
  // padded.
  const std::string &line() const { return line_; }

  // Positions count from 1, as in the other column methods, hence the - 1.
  std::string text(std::size_t position, std::size_t width) { return Trimmed(record_.substr(position - 1, width)); }
  bool is(std::size_t position, std::string_view expected) {
    return record_.compare(position - 1, expected.size(), expected) == 0;
  }
  std::string account(std::size_t position, std::size_t width) { return Account(text(position, width)); }
  std::string day(std::size_t position) {
    const std::string day = record_.substr(position - 1, 6);
    // With six characters in the order year, month, day, comparing as text is the same as
    // comparing dates.
    need(day >= "000101" && day <= "631231" && day.find(' ') == day.npos, "day");
    return day;
  }
  // Reads digits that may be padded with spaces and may have a minus. The minus becomes a zero, so
  // that "-125" is read as "0125" and then negated. A blank field is a fault, not zero.
  std::int64_t number(std::size_t position, std::size_t width) {
    std::string digits = text(position, width);
    std::int64_t sign = 1;
    if (const std::size_t minus = digits.find('-'); minus != digits.npos) digits[minus] = '0', sign = -1;
    need(!digits.empty() && digits.find_first_not_of("0123456789") == digits.npos, "number `" + digits + "`");
    // Once there is a fault, the result is 0 and std::stoll is not called, as it would throw on
    // text without digits. Sums compared later can then add faults that only follow from the first
    // one.
    return reading.faults.empty() ? sign * std::stoll(digits) : 0;
  }
  // A credit has a letter in place of its last digit.
  std::int64_t credit(std::size_t position, std::size_t width) {
    // The place in the list is the digit: "-" is 0, J is 1 and R is 9. So "1234N" becomes "12345"
    // and the result is -12345.
    const std::size_t digit = std::string_view("-JKLMNOPQR").find(record_[position + width - 2]);
    need(digit != std::string_view::npos, "credit");
    // This changes the record itself, so a field can be read as a credit only once. The remainder
    // keeps the character a digit even when nothing was found.
    record_[position + width - 2] = static_cast<char>('0' + digit % 10);
    return -number(position, width);
  }

  void need(bool holds, const std::string &what) {
    // at_ has already moved past the line just read, so it is that line's number counted from 1.
    if (!holds) reading.faults.push_back("line " + std::to_string(at_) + ": " + what);
  }
  BankOrder &order(const BankOrder &order) { return reading.orders.emplace_back(order); }

private:
  std::vector<std::string> lines_;
  std::string line_, record_;
  std::size_t at_ = 0, length_;
};

// ---- Sweden -----------------------------------------------------------------------------------------------------------

BankReading ReadBankgiro(std::string_view file) {
  // The outer loop takes one batch after another, each with its own opening, count and sum.
  Reader in(file, 80);
  while (in.next()) {
    in.need(in.is(1, "11"), "opening");
    const std::string from = in.account(3, 10);
    in.day(13);
    std::int64_t count = 0, sum = 0;
    while (in.next() && (in.is(1, "14") || in.is(1, "15"))) {
      // Records with 15 are subtracted, so the closing sum is the net of both kinds and may be
      // negative.
      const std::int64_t cents = in.number(38, 12) * (in.is(1, "14") ? 1 : -1);
      in.order({.from = from, .to = in.account(3, 10), .day = in.day(50), .about = in.text(13, 25), .cents = cents});
      count++, sum += cents;
    }
    in.need(in.is(1, "29") && in.account(3, 10) == from, "closing");
    in.need(in.number(13, 8) == count && in.number(21, 12) == sum, "sum");
  }
  return in.reading;
}

BankReading ReadPostgiro(std::string_view file) {
  Reader in(file, 100);
  in.need(in.next() && in.is(1, "0"), "opening");
  const std::string customer = in.text(2, 5);
  in.need(in.next() && in.is(1, "2") && in.text(2, 5) == customer, "company");
  const std::string from = in.account(7, 10);
  std::int64_t sum = 0;
  // Unlike bankgiro, there is one batch here, and nothing may follow its closing record.
  while (in.next() && (in.is(1, "53 ") || in.is(1, "63 "))) {
    const std::int64_t cents = in.number(45, 11) * (in.is(1, "5") ? 1 : -1);
    in.order({.from = from, .to = in.account(8, 10), .day = in.day(56), .about = in.text(18, 27), .cents = cents});
    sum += cents;
  }
  in.need(in.is(1, "7") && in.text(2, 5) == customer && in.account(7, 10) == from, "closing");
  // The sign of the total has a column of its own, after the twelve digits.
  in.need(in.number(19, 12) * (in.is(31, "-") ? -1 : 1) == sum, "sum");
  in.need(!in.next(), "end");
  return in.reading;
}

BankReading ReadAbroad(std::string_view file, bool isB) {
  Reader in(file, 80);
  while (in.next()) {
    in.need(in.is(1, "0") && in.is(79, isB ? "2 " : "20"), "opening");
    const std::string from = in.account(2, 8), day = in.day(73);
    std::int64_t crowns = 0, sum = 0;
    // A payment is a chain of records, 2, 3, 4, then 5 or 6, then 7, and each must repeat the
    // payee number of the first. Both amounts of record 5 or 6 have a total of their own in the
    // closing record.
    while (in.next() && in.is(1, "2")) {
      const std::string payee = in.text(2, 7);
      in.need(in.next() && in.is(1, "3") && in.text(2, 7) == payee, "address");
      in.need(in.next() && in.is(1, "4") && in.text(2, 7) == payee, "bank");
      const std::string to = in.account(isB ? 9 : 21, 30);
      in.need(in.next() && (in.is(1, "5") || in.is(1, "6")) && in.text(2, 7) == payee, "amount");
      const bool isCredit = in.is(1, "5");
      // The credit's own date may not be before the day of the batch, which is the day that the
      // order gets.
      if (isCredit) in.need(in.day(58) >= day, "a credit that has lapsed when the rest is paid");
      crowns += isCredit ? in.credit(34, 11) : in.number(34, 11);
      const std::int64_t cents = isCredit ? in.credit(66, 13) : in.number(66, 13);
      sum += cents;
      in.order(
          {.from = from, .to = to, .day = day, .about = in.text(9, 25), .cents = cents, .currency = in.text(55, 3)});
      in.need(in.next() && in.is(1, "7") && in.text(2, 7) == payee, "report");
    }
    in.need(in.is(1, "9") && in.account(2, 8) == from, "closing");
    in.need(in.number(10, 12) == crowns && in.number(64, 15) == sum, "sum");
  }
  return in.reading;
}

// ---- Norway -----------------------------------------------------------------------------------------------------------

BankReading ReadTelepay(std::string_view file) {
  Reader in(file, 80);
  std::int64_t records = 0, first = 0, left = 0; // `left`: what a transfer has beyond its invoices so far
  std::string from, to, day, currency;
  bool isClosed = false;
  while (in.next(4)) {
    in.need(!isClosed, "end");
    in.need(in.is(1, "AH100TBII") && in.is(41, "BETFOR"), "header");
    if (records == 0) first = in.number(14, 6);
    // The first record may have any number, and the following ones count up from it. The increment
    // comes after the comparison, so from here on `records` includes this record.
    in.need(in.number(14, 6) == first + records++, "sequence");
    const std::string name = in.text(47, 2);
    const bool isPart = name == "23" || name == "02" || name == "03" || name == "04";
    // A record that is not a part starts something new, so the transfer before it must be used up.
    // With a sum of 500, invoices of 700 D and 200 K leave 500 - 700 + 200 = 0. The record 99
    // checks the last transfer in the same way.
    in.need(isPart || left == 0, "the invoices of a transfer differ from its sum");
    in.need((records == 1) == (name == "00"), "opening");
    if (name != "00" && name != "99") from = in.account(60, 11);
    if (name == "21") {
      to = in.account(118, 11), day = in.day(81), left = in.number(269, 15), currency = "";
      in.need(in.day(289) == day, "value date");
    } else if (name == "23") {
      const std::int64_t cents = in.number(258, 15) * (in.is(273, "K") ? -1 : 1);
      in.need(in.is(273, "K") || in.is(273, "D"), "debit or credit");
      const std::string kid = in.text(201, 27);
      in.order({.from = from, .to = to, .day = day, .about = kid.empty() ? in.text(81, 40) : kid, .cents = cents});
      left -= cents;
    } else if (name == "01") {
      // Records 01 and 03 only store the day, the currency and the receiver. The orders come from
      // the 04 records after them, which use what was stored last.
      day = in.day(81), currency = in.text(120, 3);
    } else if (name == "03") {
      to = in.account(81, 35);
    } else if (name == "04") {
      in.order({.from = from,
                .to = to,
                .day = day,
                .about = in.text(81, 35),
                .cents = in.number(151, 15) * (in.is(166, "K") ? -1 : 1),
                .currency = currency});
    } else if (name == "99") {
      isClosed = true;
      // The count includes the closing record itself.
      in.need(in.number(104, 5) == records, "count");
    }
  }
  in.need(isClosed, "closing");
  return in.reading;
}

// ---- Finland ----------------------------------------------------------------------------------------------------------

BankReading ReadLM(std::string_view file, bool isLM02) {
  Reader in(file, 300);
  const std::string mark = isLM02 ? "LM02" : "LM  ";
  while (in.next()) {
    in.need(in.is(1, mark + "00"), "opening");
    const std::string from = in.account(7, 14);
    // Index 0 is for payments and 1 for credits. Both sums add positive amounts, and only the
    // order gets a minus for a credit.
    std::int64_t counts[2] = {}, sums[2] = {};
    while (in.next() && in.is(1, mark + "1")) {
      const bool isCredit = isLM02 && in.is(6, "2");
      in.need(isCredit || in.is(6, "0"), "kind");
      in.need(in.account(7, 14) == from, "account");
      const std::int64_t cents = in.number(187, 12);
      const std::string about = in.is(108, "1") ? in.account(109, 20) : in.text(119, 15);
      in.order({.from = from,
                .to = in.account(91, 14),
                .day = in.day(isLM02 ? 181 : 169),
                .about = about,
                .cents = isCredit ? -cents : cents});
      counts[isCredit]++, sums[isCredit] += cents;
    }
    in.need(in.is(1, mark + "90") && in.account(7, 14) == from, "closing");
    in.need(in.number(36, 6) == counts[0] && in.number(42, 13) == sums[0], "payments");
    in.need(in.number(55, 6) == counts[1] && in.number(61, 13) == sums[1], "credits");
    if (!isLM02) in.need(in.number(74, 13) == sums[0] - sums[1], "difference");
  }
  return in.reading;
}

// ---- Estonia ----------------------------------------------------------------------------------------------------------

std::int64_t CentsOf(std::string amount) {
  const std::size_t point = amount.find('.');
  // Needs a point with two digits after it: in "12.50" the point is at 2 = 5 - 3, which gives
  // 1250, while "12.5" gives 0.
  return point == amount.size() - 3 ? std::stoll(amount.erase(point, 1)) : 0;
}

// Each payment order has several lines, and each line a tag and a value.
BankReading ReadTaggedLines(std::string_view file, BankFile kind) {
  const bool isMail = kind == BankFile::mail;
  Reader in(file, 0);
  std::map<std::string, std::string> values;
  // Turns the collected values into one order and empties them. It runs when the next order begins
  // and once more after the last line. With nothing collected it does nothing, so the first "::1"
  // adds no order.
  const auto finish = [&] {
    if (values.empty()) return;
    const auto value = [&](const std::string &tag) {
      in.need(!values[tag].empty(), tag);
      return values[tag];
    };
    BankOrder order = {.from = Account(value(isMail ? ":5 FROM ACCOUNT NO" : ":14 ")),
                       .to = Account(value(isMail ? ":9 BENEFICIARYS ACCOUNT NO" : ":6 ")),
                       .about = value(isMail ? ":11 DETAILS OF PAYMENT" : ":9 ")};
    std::string amount = value(isMail ? ":6 AMOUNT" : ":1 ");
    if (isMail) {
      in.need(amount.starts_with("EUR "), "currency");
      amount.erase(0, 4);
      const std::string months = "JANFEBMARAPRMAYJUNJULAUGSEPOCTNOVDEC", day = value(":4 VALUE DATE");
      // MAR is at 6 in the list, and 6 / 3 + 1 = 3. So 07-MAR-05 becomes 050307.
      const std::string month = std::to_string(months.find(day.substr(3, 3)) / 3 + 1);
      order.day = day.substr(7) + (month.size() < 2 ? "0" : "") + month + day.substr(0, 2);
    }
    order.cents = CentsOf(amount);
    in.order(order);
    values.clear();
  };
  while (in.next()) {
    const std::string &line = in.line();
    if (line.starts_with("::1")) finish();
    if (line.starts_with("::") || !line.starts_with(":")) continue;
    const std::size_t colon = line.find(':', 1);
    in.need(colon != line.npos, "tag");
    // The tag keeps its first colon and loses the second, as in the names that finish() asks for.
    // If a tag comes twice in an order, the last value counts.
    values[line.substr(0, colon)] = Trimmed(line.substr(colon + 1));
  }
  finish();
  return in.reading;
}

BankReading ReadMku(std::string_view file) {
  Reader in(file, 0);
  while (in.next()) {
    in.need(in.is(1, "MKU ") && in.is(8, "767") && in.is(180, "EUR") && in.line().size() == 182, "record");
    in.need(in.day(85) == in.day(99), "value date");
    in.order({.from = in.account(11, 14),
              .to = in.account(28, 14),
              .day = in.day(99),
              .about = in.text(105, 75),
              .cents = in.number(73, 12)});
    // Records are separated by an empty line. The last one may lack it, since Reader has removed
    // empty lines at the end.
    in.need(!in.next() || in.line().empty(), "empty line");
  }
  return in.reading;
}

BankReading ReadTtkm(std::string_view file) {
  Reader in(file, 0);
  while (in.next()) {
    // The mark in the last column shows that the text before it was padded to its full width.
    in.need(in.is(1, "TTKM") && in.is(132, "!") && in.line().size() == 132, "record");
    in.order({.from = in.account(19, 14),
              .to = in.account(53, 14),
              .day = in.text(17, 2) + in.text(15, 2) + in.text(13, 2),
              .about = in.text(82, 50),
              .cents = in.number(70, 12)});
    in.need(!in.next() || in.line().empty(), "empty line");
  }
  return in.reading;
}

} // namespace

BankReading ReadAsBank(BankFile kind, std::string_view file) {
  switch (kind) {
  case BankFile::bankgiro: return ReadBankgiro(file);
  case BankFile::postgiro: return ReadPostgiro(file);
  case BankFile::abroadA: return ReadAbroad(file, false);
  case BankFile::abroadB: return ReadAbroad(file, true);
  case BankFile::telepay: return ReadTelepay(file);
  case BankFile::lm: return ReadLM(file, false);
  case BankFile::lm02: return ReadLM(file, true);
  case BankFile::mail:
  case BankFile::tagged: return ReadTaggedLines(file, kind);
  case BankFile::mku: return ReadMku(file);
  case BankFile::ttkm: return ReadTtkm(file);
  }
  // Reached only with a value outside the enumeration. The result then has neither orders nor
  // faults.
  return {};
}
