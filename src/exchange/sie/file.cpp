#include "exchange/sie/file.h"

#include "exchange/codes.h"
#include "exchange/import/import.h"
#include "exchange/import/mentions.h"
#include "exchange/months.h"
#include "exchange/sie/lines.h"
#include "exchange/text/characters.h"
#include "exchange/text/fixedwidth.h"
#include "messages/Import.h"
#include "output/textfile.h"

#include <set>

namespace {

template <std::size_t Length> Str<Length> AsCode(std::string_view text) {
  Str<Length> code;
  Str2Field(&code, ftCode, Length, text);
  return code;
}

// An example: in a ledger row, "DEP.1" would mean the two objects DEP and 1. So this code becomes DEP_1.
Str<20> AsObjectCode(std::string text) {
  std::ranges::replace(text, '.', '_');
  return AsCode<20>(text);
}

// Converts a line to the characters of this program. SIE files should have those of DOS, but some have those of
// Windows, or UTF-8.
std::string InOwnCharacters(std::string_view line) {
  if (std::ranges::none_of(line, [](char character) { return character & 0x80; })) return std::string(line);
  if (const auto own = FromUtf8Line(line)) {
    if (own->lacksLetters) importFile.linesLackingLetters.add(importFile.lineNumber());
    return own->text;
  }
  std::string text(line);
  std::ranges::transform(text, text.begin(), ConvertFromFileChar);
  // If the conversion from DOS letters has produced a "?" or a division sign, the line has Windows letters.
  const bool isOfDos = std::ranges::count(text, '?') == std::ranges::count(line, '?') && text.find('\xF7') == text.npos;
  return isOfDos ? text : std::string(line);
}

// Returns the series and number of a voucher, such as "A 17".
std::string NameOfVoucher(std::string_view series, const std::string &number) {
  constexpr std::size_t most = 20; // characters in the reference of a transaction
  if (number.empty() || number == "0" || number.size() >= most) return number;
  // A long series is cut off: users need the number to find the paper voucher.
  const std::string_view shown = series.substr(0, most - 1 - number.size());
  return shown.empty() ? number : std::string(shown) + " " + number;
}

// Reads the lines of a SIE file. The function for each label returns false if the line lacks a value that it needs.
class Reader {
public:
  explicit Reader(IncomingLedger &ledger) : ledger_(ledger) {}

  SieFile read() && {
    while (importFile.nextLine()) {
      const std::string line = InOwnCharacters(importFile.restOfLine());
      SieValues values(line);
      if (!values.atEnd() && !readLine(UpcasePStr(values.text()), values))
        ledger_.leaveOutLine(importFile.lineNumber());
      if (importFile.lineNumber() % 64 == 0) ShowImported(file_.companyName);
    }
    if (voucher_) TellFileIsCut(msg::ImportFileCut);
    addUnnamedObjects();
    // If the file has no total for an account in a month, uses the sum of its objects, such as departments.
    if (file_.type == 2)
      for (auto &[index, year] : ofObjects_)
        for (auto &[month, parts] : year.months) file_.years[index].months[month].merge(parts);
    return std::move(file_);
  }

private:
  bool readLine(std::string_view label, SieValues &values) {
    if (label == "#TRANS") return readRow(values);
    // #RTRANS is a row that was added later, and is repeated as #TRANS. #BTRANS is a row that was struck out.
    if (label == "{" || label == "#RTRANS" || label == "#BTRANS") return true;
    if (label == "}") return endVoucher();
    if (!label.starts_with('#')) return spoilVoucher();
    if (voucher_) endUnclosedVoucher();

    if (label == "#VER") return beginVoucher(values);
    if (label == "#IB") return readBalance(values, &SieYear::opening);
    if (label == "#UB") return readBalance(values, &SieYear::closing);
    if (label == "#RES") return readBalance(values, &SieYear::results);
    if (label == "#PSALDO") return readMonth(values);
    if (label == "#KONTO") return readAccount(values);
    if (label == "#KTYP") return readKind(values);
    if (label == "#DIM") return readDimension(values);
    if (label == "#OBJEKT") return readObject(values);
    if (label == "#RAR") return readYear(values);
    if (label == "#SIETYP") return readType(values);
    if (label == "#FNAMN") file_.companyName = values.text();
    if (label == "#ORGNR") file_.orgNumber = values.text();
    if (label == "#VALUTA") file_.currency = AsCode<5>(values.text());
    if (label == "#ADRESS") readAddress(values);
    return true; // an unknown label is no error: programs may add labels of their own
  }

  Str<10> nextAccount(SieValues &values) const {
    const Str<10> account = AsCode<10>(values.text());
    return translates_ ? Str<10>(TranslatedCode(account)) : account;
  }

  // ---- the company
  bool readType(SieValues &values) {
    const std::string type = values.text(); // 4E and 4I are type 4
    const bool isKnown = !type.empty() && type[0] >= '1' && type[0] <= '4';
    if (isKnown) file_.type = type[0] - '0';
    return isKnown;
  }
  void readAddress(SieValues &values) {
    values.text(); // skips the contact person
    for (std::string *line : {&file_.street, &file_.town, &file_.phone}) *line = values.text();
  }
  bool readYear(SieValues &values) {
    const auto index = values.year();
    if (index && values.atEnd()) return true; // a company in its first year has no dates for the year before
    const tLongDate first = values.date(), last = values.date();
    if (!index || first.empty() || last < first) return false;
    file_.years[*index].dates = {first, last};
    return true;
  }

  // ---- accounts and objects
  bool readAccount(SieValues &values) {
    const Str<10> number = nextAccount(values);
    if (number.empty()) return false;
    SieFile::Account &account = file_.accounts[number.str()];
    account.name = values.text();
    account.isNamed = true;
    return true;
  }
  bool readKind(SieValues &values) {
    const Str<10> number = nextAccount(values);
    if (!number.empty()) file_.accounts[number.str()].kind = UpcasePStr(values.text()).str()[0];
    return !number.empty();
  }
  bool readDimension(SieValues &values) {
    const Str<5> code = AsCode<5>(values.text());
    if (!code.empty()) file_.dimensions[code.str()] = values.text();
    return !code.empty();
  }
  bool readObject(SieValues &values) {
    const SieFile::Object object = {AsCode<5>(values.text()), AsObjectCode(values.text()), values.text()};
    if (!object.code.empty()) file_.objects.push_back(object);
    return !object.code.empty();
  }

  // Adds the objects that only stand in the rows of vouchers, without an #OBJEKT line.
  void addUnnamedObjects() {
    std::set<SieObjectName> known;
    for (const SieFile::Object &object : file_.objects) known.insert(object.key());
    for (const SieVoucher &voucher : file_.vouchers)
      for (const SieVoucher::Row &row : voucher.rows)
        for (const SieObjectName &name : row.objects)
          if (!name.second.empty() && known.insert(name).second) file_.objects.push_back({name.first, name.second, {}});
  }

  // ---- figures
  bool readBalance(SieValues &values, AmountsByAccount SieYear::*figures) {
    const auto index = values.year();
    const Str<10> account = nextAccount(values);
    const auto amount = values.amount();
    if (!index || account.empty() || !amount) return false;
    (file_.years[*index].*figures)[account.str()] += *amount;
    return true;
  }
  bool readMonth(SieValues &values) {
    const auto index = values.year();
    const tLongDate first = ParseYYYYMMDD(values.text() + "01");
    const Str<10> account = nextAccount(values);
    auto &years = values.list().empty() ? file_.years : ofObjects_;
    const auto amount = values.amount();
    if (!index || first.empty() || account.empty() || !amount) return false;
    years[*index].months[MonthOf(first).last][account.str()] += *amount;
    return true;
  }

  // ---- vouchers
  bool beginVoucher(SieValues &values) {
    SieVoucher &voucher = voucher_.emplace();
    const std::string series = values.text(), written = values.text();
    const std::int32_t number = ParseDigits(written).value_or(0);
    voucher.number = number > 0 ? number : -1;
    voucher.date = values.date();
    values.list(); // skips an opening brace, which some files have here in place of the text
    voucher.text = values.text();
    voucher.name = TakeVoucherName(voucher.text);
    if (voucher.name.empty()) voucher.name = NameOfVoucher(series, written);
    voucher.registered = values.date();
    line_ = importFile.lineNumber();
    isDamaged_ = voucher.date.empty();
    return true;
  }
  bool readRow(SieValues &values) {
    const Str<10> account = nextAccount(values);
    const std::vector<std::string> names = values.list();
    std::vector<SieObjectName> objects;
    for (std::size_t i = 0; i + 1 < names.size(); i += 2)
      objects.emplace_back(AsCode<5>(names[i]).str(), AsObjectCode(names[i + 1]).str());
    const auto amount = values.amount();
    values.date(); // not used: all rows of a transaction have the same date
    if (!voucher_ || account.empty() || !amount) return spoilVoucher();
    voucher_->rows.push_back({account, *amount, values.text(), std::move(objects)});
    return true;
  }
  bool spoilVoucher() {
    isDamaged_ = true;
    return false;
  }
  bool endVoucher() {
    if (!voucher_) return false;
    if (isDamaged_)
      ledger_.leaveOutLine(line_);
    else
      file_.vouchers.push_back(std::move(*voucher_));
    voucher_.reset();
    return true;
  }
  // Ends a voucher whose closing brace is missing. If its amounts do not add up to zero, rows are missing, too, and the
  // voucher is left out.
  void endUnclosedVoucher() {
    m4val sum;
    for (const SieVoucher::Row &row : voucher_->rows) sum += row.amount;
    isDamaged_ |= !sum.isZero();
    endVoucher();
  }

  IncomingLedger &ledger_;
  const bool translates_ = TranslatesCodes();
  SieFile file_;
  std::map<int, SieYear> ofObjects_;
  std::optional<SieVoucher> voucher_; // the voucher that is being read
  std::int64_t line_ = 0;             // line on which the current voucher begins
  bool isDamaged_ = false;
};

} // namespace

SieFile ReadSieFile(IncomingLedger &ledger) { return Reader(ledger).read(); }
