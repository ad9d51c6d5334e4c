// Imports a SIE file of another program: fiscal years, accounts and objects here, the rest in figures.cpp and
// vouchers.cpp.
#include "messages/Import.h"
#include "blocks/CompanyBlock.h"
#include "core/userbreak.h"
#include "database/network/needs.h"
#include "exchange/company.h"
#include "exchange/import/fiscalyears.h"
#include "exchange/sie/books.h"
#include "exchange/sie/door.h"
#include "exchange/sie/lines.h"
#include "exchange/sie/vataccounts.h"
#include "exchange/text/fixedwidth.h"
#include "ledger/books/transactions.h"
#include "ledger/money/homecurrency.h"
#include "registers/ObjTypeVc.h"
#include "registers/ObjectVc.h"
#include "values/AccountKind.h"

#include <ranges>
#include <set>

namespace {

// Whether `text` is the company's own text, which an export has cut off after `longest` characters.
bool IsCutFrom(std::string_view own, std::string_view text, std::size_t longest) {
  return PStrTrimRight(own.substr(0, longest)) == text;
}

template <std::size_t N> void Rename(Str<N> &own, std::string_view text, std::size_t longest = N) {
  if (!text.empty() && !IsCutFrom(own, text, longest)) own = text;
}

// Only a new company takes its name and address from the file. An accountant may return the file of last year, which
// can have an old address.
void StoreCompany(const SieFile &file) {
  if (HasBegun() || !MayChangeSettings(CompanyBlock::number)) return;
  CompanyBlock company = Settings<CompanyBlock>();
  Rename(company.Name, file.companyName, longestCompanyText);
  Rename(company.OrgNr, file.orgNumber);
  Rename(company.Addr3, file.town, longestCompanyText);
  Rename(company.Phone, file.phone);
  if (!file.street.empty() && !IsCutFrom(StreetOf(company), file.street, longestCompanyText)) {
    company.Addr1 = file.street;
    company.Addr2.clear();
  }
  StoreSettings(company);
}

// SIE has the same letter for equity and debts. So an account that the company has as equity keeps this type.
std::int16_t KindOf(char letter, std::int16_t before) {
  switch (letter) {
  case 'T': return AccountKind::asset;
  case 'S': return before == AccountKind::equity ? AccountKind::equity : AccountKind::liability;
  case 'I': return AccountKind::income;
  case 'K': return AccountKind::cost;
  default: return before;
  }
}

// Adds new accounts. If the company has an account already, only its name and type change.
void StoreAccounts(const SieFile &file) {
  for (const auto &[number, said] : file.accounts) {
    auto account = Find<AccountVc>(number);
    if (!account && !said.isNamed) continue;
    if (!account) account = ImportedAccount(number, {});
    Rename(account->Comment, said.name, longestAccountName);
    account->AccType = KindOf(said.kind, account->AccType);
    StoreRecord(account);
  }
}

void StoreObjectType(std::string_view code, std::string_view name) {
  auto type = Find<ObjTypeVc>(code);
  type->Code = code;
  Rename(type->Name, name);
  StoreRecord(type);
}

// Returns the company's object type for a dimension. Dimensions from 20 on mean something else in each program, so
// their type is looked up by its name.
std::string TypeOfDimension(const std::string &dimension, std::string_view name) {
  if (ParseDigits(dimension).value_or(0) >= firstFreeDimension && !name.empty())
    for (auto &type : Walk<ObjTypeVc>())
      if (type->Name == name) return type->Code.str();
  return dimension;
}

// Stores the objects of the file, such as projects and cost centres.
void StoreObjects(SieFile &file) {
  std::map<std::string, std::string, std::less<>> types; // the company's object type for each dimension
  for (const auto &[dimension, name] : file.dimensions)
    StoreObjectType(types[dimension] = TypeOfDimension(dimension, name), name);
  std::set<SieObjectName> leftOut;
  Mentions repeated;
  std::map<std::string, std::string> taken; // object codes that are in use, each with its dimension
  for (const SieFile::Object &said : file.objects) {
    const auto known = types.find(said.dimension.view());
    const Str<5> type(known == types.end() ? said.dimension.view() : known->second);
    auto object = Find<ObjectVc>(said.code);
    // In a SIE file, a project and a cost centre may have the same code. The company can have only one object with this
    // code, so the second one is left out.
    const bool isOfOther = object && !object->OTCode.empty() && object->OTCode != type;
    if (isOfOther || taken.try_emplace(said.code.str(), said.dimension.str()).first->second != said.dimension.view()) {
      if (leftOut.insert(said.key()).second) repeated.add("#OBJEKT " + said.dimension.str() + " " + said.code.str());
      continue;
    }
    if (!object) {
      object->Code = said.code;
      object->OTCode = type;
      object->Imported = 1;
      if (!type.empty() && !Exists<ObjTypeVc>(type)) StoreObjectType(type, {});
    }
    Rename(object->Name, said.name);
    StoreRecord(object);
  }
  repeated.tell(msg::SectionsNotImported);
  // Vouchers must not name the objects that were left out.
  for (SieVoucher &voucher : file.vouchers)
    for (SieVoucher::Row &row : voucher.rows)
      std::erase_if(row.objects, [&](const SieObjectName &name) { return leftOut.contains(name); });
}

} // namespace

void ImportSie(const RcVc &) {
  IncomingLedger ledger;
  SieFile file = ReadSieFile(ledger);
  if (userBreak) return;
  const VatAccounts vatAccounts;

  StoreCompany(file);
  std::vector<DateRange> years;
  for (const SieYear &year : file.years | std::views::values | std::views::reverse)
    if (!year.dates.first.empty()) years.push_back(year.dates);
  AddFiscalYears(years);
  StoreAccounts(file);
  if (file.type >= 3) StoreObjects(file);
  if (file.type != 4 && !file.vouchers.empty())
    TellAtImportEnd(msg::SectionsNotImported, "#VER (" + std::to_string(file.vouchers.size()) + ")");
  if (!HomeCurrency().empty() && IsForeign(file.currency)) TellAtImportEnd(msg::BooksInOtherCurrency, file.currency);
  StoreBooks(file, ledger);
  vatAccounts.tellUncounted();
}
