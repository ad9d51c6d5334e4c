// Import 1: payments of customers, as banks in Finland and Norway report them. Each payment names its invoice by a
// reference. The payments become receipts that the user has to approve.
#include "blocks/BankFileBlock.h"
#include "database/records/imports.h"
#include "exchange/bank/door.h"
#include "exchange/bank/incomingreceipts.h"
#include "exchange/bank/lines.h"
#include "exchange/bank/records.h"
#include "exchange/import/mentions.h"
#include "exchange/text/columns.h"
#include "exchange/text/writtendays.h"
#include "ledger/money/paymentreferences.h"
#include "ledger/money/terms.h"
#include "messages/BankFiles.h"
#include "messages/Import.h"
#include "registers/OpenInvVc.h"
#include "values/Country.h"
#include "values/PaymentReferenceKind.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

using namespace bank;

namespace {

std::string Significant(std::string_view text) {
  std::string digits = Digits(text);
  return digits.erase(0, digits.find_first_not_of('0'));
}

// The last payment mode whose text has the number of the account, else the first payment mode of the settings.
Str<2> PaymentModeOf(std::string_view account) {
  const auto modes = SettingsRows<PayModesBlock>();
  Str<2> code = modes.empty() ? Str<2>() : modes.front().PMCode;
  for (const PayModesBlock &mode : modes)
    if (!Digits(mode.PMText).empty() && (BankAccountTo14Digits(mode.PMText) == BankAccountTo14Digits(account) ||
                                         Significant(mode.PMText) == Significant(account)))
      code = mode.PMCode;
  return code;
}

// ---- Finland --------------------------------------------------------------------------------------------------------

// Finds the invoice of a payment by the reference in the bank's file. The company's own references contain the invoice
// number. For other references, all invoices are read once, and their references compared.
class InvoicesByReference {
public:
  std::int32_t find(const Line &line) {
    const std::string reference = Significant(line.text(44, 20));
    const bool beginsWithNumber = Settings<BankFileBlock>().FormatKind == PaymentReferenceKind::numberAndCustomer;
    const std::int32_t own = beginsWithNumber ? line.number(44, 11, NoInvoice) : line.number(54, 9, NoInvoice);
    if (reference.empty()) return NoInvoice;
    if (Significant(Find<InvoiceVc>(own)->RefStr) == reference) return own;
    if (!all_) readAll();
    if (const auto found = all_->find(reference); found != all_->end()) return found->second;
    return beginsWithNumber && own > 0 ? own : NoInvoice;
  }

private:
  // If several invoices have the same reference, the last open one is meant.
  void readAll() {
    all_.emplace();
    for (auto &invoice : Walk<InvoiceVc>())
      if (const auto [place, isNew] = all_->try_emplace(Significant(invoice->RefStr), invoice->SerNr); !isNew)
        if (!place->first.empty() && Exists<OpenInvVc>(invoice->SerNr)) place->second = invoice->SerNr;
  }

  std::optional<std::map<std::string, std::int32_t>> all_;
};

// The first digit of a line says what it is: 0 begins a batch, 9 ends it, and 3 is a payment. If the bank takes a
// payment back, the line has a 1 at position 88.
void ReadFinnishFile(IncomingReceipts &receipts) {
  InvoicesByReference invoices;
  bool isOpen = false;
  while (importFile.nextLine()) {
    const Line line;
    if (line.isBlank()) continue;
    if (line.at(1) == '0' || line.at(1) == '9') {
      isOpen = line.at(1) == '0';
      if (!isOpen) receipts.compareSum(line.cents(8, 11));
      continue;
    }
    const auto amount = line.cents(78, 10);
    if (line.at(1) != '3' || line.at(88) != '0' || !amount || line.date(16).empty() || line.date(22).empty()) {
      receipts.leaveOutLine();
      continue;
    }
    std::string payer;
    for (std::size_t position = 64; position < 77; position++) payer += line.at(position);
    receipts.add({.booked = line.date(16), .mode = PaymentModeOf(line.text(2, 14)), .text = "Viitesuorituksia"},
                 {.invoice = invoices.find(line),
                  .paid = line.date(22),
                  .amount = *amount,
                  .text = payer + " / " + line.at(72)});
  }
  if (isOpen) TellFileIsCut(msg::ImportFileCut);
}

// ---- Norway ---------------------------------------------------------------------------------------------------------

// Finds the invoice of a payment by its KID, the payment reference in Norway.
class InvoicesByKid {
public:
  std::int32_t find(std::string_view text, const m4val &amount) {
    const std::string kid = PStrRemoveSpaces(text).str();
    if (kid.size() < 3) return NoInvoice;
    std::vector<std::int32_t> alike = withReference(kid);
    // The last digit is a check digit, which older program versions computed in another way. So it is not compared.
    std::ranges::copy(thatPrint(kid.substr(0, kid.size() - 1)), std::back_inserter(alike));
    if (!alike.empty()) return pay(alike, amount);
    const std::size_t end = kid.size() - 2, length = std::min<std::size_t>(end, 6);
    return ParseDigits(kid.substr(end - length, length)).value_or(NoInvoice);
  }

private:
  // Returns the invoices that have this payment reference (KID) in `RefStr`.
  static std::vector<std::int32_t> withReference(const std::string &kid) {
    std::vector<std::int32_t> found;
    for (const std::string &reference : {kid, InGroupsOfFive(kid)})
      for (auto &invoice : Walk(InvoiceVc::By::RefStr, reference)) found.push_back(invoice->SerNr);
    return found;
  }

  // Returns the invoices on which the payment reference `digits` was printed. It is computed again, as old invoices do
  // not store it.
  static std::set<std::int32_t> thatPrint(const std::string &digits) {
    std::set<std::int32_t> found;
    const auto add = [&](KidForm form, std::int32_t first, std::int32_t last) {
      for (auto &invoice : Walk<InvoiceVc>().from(first).to(last))
        if (KidWithoutCheckDigit(invoice->SerNr, invoice->CustCode, form) == digits) found.insert(invoice->SerNr);
    };
    constexpr std::size_t shortWidth = 6, longWidth = 8, behindLong = 2;
    if (digits.size() < shortWidth) return found;
    // The reference ends with the first six digits of the invoice number.
    const std::int32_t six = ParseDigits(digits.substr(digits.size() - shortWidth)).value_or(0);
    // The reference has room for only six digits of the invoice number, so 123456 may also mean 1234560 to 1234569.
    if (six > 0) add(KidForm::shortOne, six * 10, six * 10 + 9);
    // A short invoice number is filled up with zeros: 570000 may mean 57, 570, 5700, 57000 or 570000.
    for (std::int32_t number = six; number > 0; number = number % 10 ? 0 : number / 10)
      add(KidForm::shortOne, number, number);
    if (digits.size() < longWidth + behindLong) return found;
    const auto number = ParseDigits(digits.substr(digits.size() - longWidth - behindLong, longWidth));
    if (number) add(KidForm::longOne, *number, *number);
    return found;
  }

  // Chooses one of several invoices with the same payment reference: the invoice of which exactly this amount is open,
  // or else the oldest one that is still open.
  std::int32_t pay(const std::vector<std::int32_t> &alike, const m4val &amount) {
    auto meant = std::ranges::find_if(alike, [&](std::int32_t invoice) { return owed(invoice) == amount; });
    if (meant == alike.end())
      meant = std::ranges::find_if(alike, [&](std::int32_t invoice) { return owed(invoice) > 0; });
    if (meant == alike.end()) meant = alike.begin();
    owed(*meant) -= amount;
    return *meant;
  }

  m4val &owed(std::int32_t invoice) {
    const auto [known, isNew] = owed_.try_emplace(invoice);
    if (isNew) known->second = Find<OpenInvVc>(invoice)->OpenVal;
    return known->second;
  }

  std::map<std::int32_t, m4val> owed_;
};

tLongDate DayFirst(const Line &line, std::size_t position) {
  const auto part = [&](std::size_t offset) { return std::string(line.text(position + offset, 2)); };
  return ParseYYMMDD(part(4) + part(2) + part(0));
}

// Records 10 and 89 begin and end the file. Records 20 and 88 begin and end the payments into one account. Record 30 is
// a payment, and records 31 and 32 have more details of it.
void ReadNorwegianRecords(IncomingReceipts &receipts) {
  InvoicesByKid invoices;
  Str<2> mode = PaymentModeOf({});
  bool isOpen = false;
  while (importFile.nextLine()) {
    const Line line;
    const int kind = line.number(7, 2);
    if (line.text(3, 4) == "0000") isOpen = kind == 10;
    if (kind == 88) receipts.compareSum(line.cents(25, 17));
    if (line.isBlank() || line.text(3, 4) == "0000" || kind == 31 || kind == 32 || kind == 88) continue;
    if (kind == 20) {
      mode = PaymentModeOf(line.text(25, 11));
      continue;
    }
    const tLongDate day = ReadDayOfBank(line.text(16, 6)).value_or(tLongDate());
    const auto amount = line.cents(33, 17);
    if (kind != 30 || !amount || line.at(32) == '-' || day.empty() || line.isCutBefore(74))
      receipts.leaveOutLine();
    else
      receipts.add({.booked = day, .mode = mode, .rate = 100},
                   {.invoice = invoices.find(line.text(50, 25), *amount), .paid = day, .amount = *amount});
  }
  if (isOpen) TellFileIsCut(msg::ImportFileCut);
}

// Reads a list whose first line may be a heading. Amounts are written in the company's number format.
void ReadNorwegianList(IncomingReceipts &receipts) {
  enum { code, name, invoice = 3, date, amount = 6, count };
  const FieldDesc &received = *DescribeRecord(ReceiptVc::number).rows->find("RecVal");
  for (bool mayBeHeading = true; importFile.nextLine(); mayBeHeading = false) {
    if (Line().isBlank()) continue;
    importFile.rereadLine();
    std::array<str255, count> fields;
    for (str255 &field : fields) field = importFile.field();
    const auto paid = ReadDayOfBank(fields[date]);
    const auto sum = ReadWrittenAmount(fields[amount]);
    // If the file ends right behind an amount, digits may be missing there. The amount is complete only if it has two
    // decimals.
    const std::string_view typed = fields[amount];
    const bool isWhole =
        importFile.lineWasEnded() || (typed.size() > 3 && typed.find_last_of(".,") == typed.size() - 3);
    if (mayBeHeading && !paid && !sum) continue;
    if (!paid || !sum || !isWhole) {
      receipts.leaveOutLine();
      continue;
    }
    importFile.doubtfulAmounts.add(received, typed, importFile.lineNumber());
    receipts.add({.booked = *paid, .mode = PaymentModeOf({}), .rate = 100},
                 {.invoice = ParseDigits(PStrRemoveSpaces(fields[invoice])).value_or(NoInvoice),
                  .paid = *paid,
                  .amount = *sum,
                  .text = fields[name].str(),
                  .customer = UpcasePStr(fields[code]).view()});
  }
}

void ReadNorwegianSingles(IncomingReceipts &receipts) {
  while (importFile.nextLine()) {
    const Line line;
    if (line.isBlank()) continue;
    const tLongDate paid = DayFirst(line, 2);
    const auto amount = line.cents(35, 11);
    if (!amount || paid.empty()) {
      receipts.leaveOutLine();
      continue;
    }
    const std::int32_t invoice = line.number(28, 6, NoInvoice);
    receipts.add(
        {.booked = paid, .mode = PaymentModeOf(line.text(8, 7)), .text = Significant(line.text(8, 7)), .rate = 100},
        {.invoice = invoice, .paid = paid, .amount = *amount, .text = Find<InvoiceVc>(invoice)->CustCode.str()});
    receipts.store();
  }
}

} // namespace

void ImportBankReferencePayments(const RcVc &) {
  enum { fixedColumns, withTabs, oneReceiptALine };
  const int country = GetCountryCode(), format = Settings<BankFileBlock>().ImportFormat;
  if (country != Country::finland && country != Country::norway) return FailRun(msg::NoBankFileFormat);
  importFile.readAsOthersWrite();
  IncomingReceipts receipts;
  if (country == Country::finland)
    ReadFinnishFile(receipts);
  else
    (format == withTabs          ? ReadNorwegianList
     : format == oneReceiptALine ? ReadNorwegianSingles
                                 : ReadNorwegianRecords)(receipts);
  receipts.finish();
}
