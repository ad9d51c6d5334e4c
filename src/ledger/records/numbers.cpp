/*
 * Finds free serial numbers for documents, and checks numbers and dates before a document is
 * stored. NumberSeriesOf reads the series from the settings, FindSeriesOfDay narrows them down by
 * date and preference, and NextSerialNumber tries what is left. DrawNumber writes the result into
 * the document or reports why there is none, and CheckNumber calls it for documents that have no
 * number yet. In all these functions, -1 stands for no number.
 */
#include "ledger/records/numbers.h"

#include "database/records/session.h"
#include "ledger/records/documentkinds.h"
#include "ledger/records/nextcodes.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "messages/Records.h"
#include "messages/Settings.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/PurchInvVc.h"
#include "registers/QTVc.h"
#include "registers/ReceiptVc.h"
#include "registers/ShipVc.h"
#include "registers/SimulationVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/TransactionVc.h"

#include <algorithm>

namespace {

constexpr std::int32_t LastNumber = 99999999; // for registers without number series

bool Holds(const NumberSeries &series, std::int32_t serial) { return series.From <= serial && serial <= series.To; }
// A document without a date gets a number from the series of today.
bool IsValidAt(const NumberSeries &series, const tLongDate &date) {
  return DateInRange(date.empty() ? Today() : date, series.ValidFrom, series.ValidTo);
}

std::int32_t UsersNumber(Register number) {
  const auto &preferred = CurrentSession().firstNumbers;
  const auto found = preferred.find(number);
  return found == preferred.end() ? 0 : found->second;
}
// Gives 0, which means no preference, for kinds without such a field in the settings, such as
// expenses.
std::int32_t CompanysNumber(Register number) {
  const DocumentKind *kind = FindDocumentKind(number);
  return kind && kind->companyStart ? Settings<LastNumbersBlock>().*kind->companyStart : 0;
}

// Returns a reference into the record itself, so an assignment to it changes the document.
std::int32_t &SerialOf(const DocumentKind &kind, void *document) {
  return *reinterpret_cast<std::int32_t *>(static_cast<std::byte *>(document) + kind.serial);
}
std::int32_t SerialOf(const DocumentKind &kind, const void *document) {
  return SerialOf(kind, const_cast<void *>(document));
}

// `isUnclear` is set only together with more than one series. TellWhyNoNumber then lists them for
// the user.
struct SeriesOfDay {
  std::vector<NumberSeries> series; // in the order of the settings
  bool isUnclear = false;           // several are possible, and the user has to choose
};

// Returns the preferred number series if it is valid on that day, else all series that are valid.
SeriesOfDay FindSeriesOfDay(Register number, std::vector<NumberSeries> ofDay, const tLongDate &date,
                            std::int32_t within) {
  std::erase_if(ofDay, [&](const NumberSeries &series) { return !IsValidAt(series, date); });
  // The number series that the user prefers is used even if the caller asks for another one.
  if (within <= 0 || UsersNumber(number) > 0) within = PreferredSeriesNumber(number);
  // Without a preference, nothing is unclear: all series of the day are returned, and the caller
  // tries them one after the other.
  if (within <= 0) return {ofDay};
  auto preferred = ofDay;
  // With the series 2000-2999 and 3000-3999, the number 2001 leaves only the first. The number
  // 5001 leaves none, so both come back as unclear. If only one series is valid on that day, it is
  // used without a question.
  std::erase_if(preferred, [&](const NumberSeries &series) { return !Holds(series, within); });
  // Without a valid preferred series, the program does not guess: the user chooses among the others.
  return preferred.empty() ? SeriesOfDay{ofDay, ofDay.size() > 1} : SeriesOfDay{preferred};
}

// Reports why there is no free number. The date may be the reason, so it is checked first.
int TellWhyNoNumber(const DocumentKind &kind, const void *document, std::int32_t within) {
  if (const int error = CheckRecordDate(kind.number, document)) return error;
  const tLongDate date = GetRecordDate(kind.number, document);
  // Ledger transactions are numbered within a fiscal year, so a date outside all years can have no
  // number.
  if (kind.number == TransactionVc::number && FiscalYearHandle(date) == NoFiscalYear)
    return SetFieldError(msg::DateOutsideFiscalYears, {}, kind.date);
  // Repeats the search with the same arguments as NextSerialNumber, so the message names just the
  // series that were left to choose from, such as "2000-2999, 3000-3999".
  if (const auto [series, isUnclear] = FindSeriesOfDay(kind.number, NumberSeriesOf(kind.number), date, within);
      isUnclear) {
    std::string names;
    for (const NumberSeries &one : series)
      names += (names.empty() ? "" : ", ") + std::to_string(one.From) + "-" + std::to_string(one.To);
    return SetFieldError(msg::SeveralNumberSeries, names, kind.serial);
  }
  return SetFieldError(msg::NumberSeriesFull, {}, kind.serial);
}

} // namespace

// The number of the user goes before that of the company. A negative number counts as no
// preference and becomes 0.
std::int32_t PreferredSeriesNumber(Register number) {
  const std::int32_t users = UsersNumber(number);
  return std::max(users > 0 ? users : CompanysNumber(number), 0);
}

std::int32_t NextFreeNumberInRange(Register number, std::int32_t from, std::int32_t to, const tLongDate &date) {
  const RecordBuffer record(number);
  // For transactions, the field SourceType of the search record takes the fiscal year of the date,
  // so that the search stays within that year. Without a year there is no number.
  if (number == TransactionVc::number) {
    const std::int16_t year = FiscalYearHandle(date);
    if (year == NoFiscalYear) return -1;
    static_cast<TransactionVc *>(record.get())->SourceType = year;
  }
  return NextFreeNumber(number, record.get(), from, to);
}

// Registers without series count from 1 to LastNumber. Otherwise the first series with a free
// number wins, in the order of the settings: if 1000-1999 is full, 3000-3999 is tried next. The
// result is -1 if all are full, none is valid on the date, or the user has to choose.
std::int32_t NextSerialNumber(Register number, const tLongDate &date, std::int32_t within) {
  const auto allSeries = NumberSeriesOf(number);
  if (allSeries.empty()) return NextFreeNumberInRange(number, 1, LastNumber, date);
  const auto [ofDay, isUnclear] = FindSeriesOfDay(number, allSeries, date, within);
  if (isUnclear) return -1;
  for (const NumberSeries &series : ofDay)
    if (const std::int32_t next = NextFreeNumberInRange(number, series.From, series.To, date); next != -1) return next;
  return -1;
}

bool IsNumberInSeries(Register number, std::int32_t serial, const tLongDate &date) {
  // Without this line, a register that has no series would accept -1 as a number.
  if (serial == -1) return false;
  const auto allSeries = NumberSeriesOf(number);
  return allSeries.empty() || std::ranges::any_of(allSeries, [&](const NumberSeries &series) {
           return Holds(series, serial) && IsValidAt(series, date);
         });
}

// ---- the check of a document ----------------------------------------------------------------------------------------

int DrawNumber(Register number, void *document, std::int32_t within) {
  // The register must be one of the document kinds. GiveNextNumber and HasNumberOfItsDay accept
  // other registers too.
  const DocumentKind &kind = *FindDocumentKind(number);
  std::int32_t &serial = SerialOf(kind, document);
  // If there is no free number, -1 is written into the document, so it still counts as not
  // numbered and the next attempt draws again.
  serial = NextSerialNumber(number, GetRecordDate(number, document), within);
  return serial == -1 ? TellWhyNoNumber(kind, document, within) : 0;
}

// Keeps a number that is already there. Unlike DrawNumber, it sets no error when it fails, and
// only returns false.
bool GiveNextNumber(Register number, void *document) {
  const DocumentKind *kind = FindDocumentKind(number);
  if (!kind || SerialOf(*kind, document) != -1) return true;
  return (SerialOf(*kind, document) = NextSerialNumber(number, GetRecordDate(number, document))) != -1;
}

bool HasNumberOfItsDay(Register number, const void *document) {
  const DocumentKind *kind = FindDocumentKind(number);
  return !kind || IsNumberInSeries(number, SerialOf(*kind, document), GetRecordDate(number, document));
}

// Returns 0 or an error, and may write a new number into the document. `taken` is the message for
// a number that another document has.
int CheckNumber(Register number, void *document, const void *stored, int taken) {
  const DocumentKind &kind = *FindDocumentKind(number);
  const std::int32_t serial = SerialOf(kind, document);
  const tLongDate date = GetRecordDate(number, document);
  // A drawn number comes from a series that is valid on the date, so it needs none of the checks
  // below.
  if (serial == -1) return DrawNumber(number, document);
  // Only a new or changed number is looked up in the register, because a stored document with its
  // old number would find itself.
  const bool typed = !stored || serial != SerialOf(kind, stored);
  if (typed && RecordExists(number, document)) return SetFieldError(taken, {}, kind.serial);
  // When the date of a ledger record changes, its number must be in a series that is valid on the new date.
  const bool moved = kind.lock == LockGroup::ledger && stored && date != GetRecordDate(number, stored);
  // If the series 1000-1999 is valid for one year only, transaction 1500 cannot move to a date in
  // the next year. An invoice can keep its number when its date changes, as its lock group is not
  // `ledger`. A document with the same number and date also passes if the series were changed in
  // the settings since.
  if ((typed || moved) && !IsNumberInSeries(number, serial, date))
    return SetFieldError(msg::OutsideNumberSeries, {}, kind.serial);
  return 0;
}

int CheckRecordDate(Register number, const void *document) {
  const DocumentKind &kind = *FindDocumentKind(number);
  const tLongDate date = GetRecordDate(number, document);
  if (date.empty())
    return SetFieldError(kind.lock == LockGroup::ledger ? msg::EnterTransactionDate : msg::EnterDate, {}, kind.date);
  if (IsDateLocked(date, number)) return SetFieldError(msg::DateLocked, {}, kind.date);
  return 0;
}

// ---- number series --------------------------------------------------------------------------------------------------

std::vector<NumberSeries> NumberSeriesOf(Register number) {
  const BlockNumber block = SeriesBlockOfRegister(number);
  if (!block) return {};
  OwnedHandle rows;
  ReadBlockHandle(block, rows.variable());
  // The entries are copied into a vector, so the result does not depend on the handle.
  const auto series = HandleItems<NumberSeries>(rows.get());
  return {series.begin(), series.end()};
}

// Searches from the end, so the later entry wins where ranges overlap: with 1000-1999 and then
// 1500-2500, the number 1700 gives the second. The dates of validity play no part.
std::optional<NumberSeries> FindSeriesRange(Register number, std::int32_t serial) {
  const auto allSeries = NumberSeriesOf(number);
  for (auto series = allSeries.rbegin(); series != allSeries.rend(); ++series)
    if (Holds(*series, serial)) return *series;
  return {};
}

void AddNumberSeriesEntry(Register number, const NumberSeries &series) {
  const BlockNumber block = SeriesBlockOfRegister(number);
  if (!block) return;
  auto allSeries = NumberSeriesOf(number);
  // All four values must match. The same range with other dates of validity is a separate entry,
  // for example for another year.
  const auto isEqual = [&](const NumberSeries &other) {
    return other.From == series.From && other.To == series.To && other.ValidFrom == series.ValidFrom &&
           other.ValidTo == series.ValidTo;
  };
  if (std::ranges::any_of(allSeries, isEqual)) return;
  allSeries.push_back(series);
  const int size = static_cast<int>(allSeries.size() * sizeof(NumberSeries));
  const OwnedHandle rows(M4NewHandle(size));
  // Without memory for the new list, the settings stay as they were.
  if (!rows) return;
  std::memcpy(M4HandleData(rows.get()), allSeries.data(), size);
  StoreBlockHandle(block, rows.get());
}

// Several kinds can share a register: 4 and 5 both give purchase invoices. An unknown kind gives
// 0.
Register SeriesKindRegister(int kind) {
  static const std::pair<Register, std::vector<int>> registers[] = {
      {TransactionVc::number, {1, 3, 7, 8, 14, 15}},
      {SimulationVc::number, {2}},
      {PurchInvVc::number, {4, 5}},
      {SuppPayVc::number, {6, 9}},
      {InvoiceVc::number, {10, 11, 16}},
      {ReceiptVc::number, {12, 13}},
      {OrderVc::number, {17}},
      {ShipVc::number, {18}},
      {GoodsInVc::number, {19, 20}},
      {QTVc::number, {21}},
      {TimeSheetVc::number, {22}},
  };
  for (const auto &[number, kinds] : registers)
    if (std::ranges::count(kinds, kind)) return number;
  return 0;
}

Str<20> NextSupplierCode() {
  Str<20> last = Settings<LastNumbersBlock>().LastVECode;
  // If no user has entered a supplier yet, the last code of the imported suppliers is used.
  if (last.empty()) last = LastCode<SupplierVc>();
  // Only codes of one to nine digits are counted up. After 1007 comes 1008, or 1009 if 1008 is
  // already in use. For a code with letters, such as S100, nothing is proposed.
  const bool isNumber = !last.empty() && last.size() < 10 && PStrDigitsOnly(last) == last.view();
  return isNumber ? NextFreeCode<SupplierVc>(last) : Str<20>();
}
