/*
 * Works out what a form prints for a field code on one page. DocFieldValue asks the document for a
 * row value, then for a total, then for a head value, and falls back on the values that all
 * documents share, such as the company's address. The first known answer ends the search, even if
 * it is empty. So a document has to return DocValue::unknown() for a code that it does not have,
 * not an empty value.
 */
#include "documents/values/values.h"

#include "blocks/CompanyBlock.h"
#include "database/records/records.h"
#include "lists/form-fields.h"
#include "output/runs.h"

// Amounts are rounded to 2 decimals, even if they were calculated with more: 3 x 33.33333 is printed as 100.00.
DocValue::DocValue(const m4val &amount, FieldType type) {
  add(FieldValue(type == ftAmount ? M4ValRound(amount, 2) : amount, type).shown());
}

DocValue DocValue::unknown() {
  DocValue value;
  value.known_ = false;
  return value;
}

// Later lines move up into the gaps: "A", "", "C" gives two lines, and LineOf(block, 2) is then
// "C".
DocValue Lines(std::initializer_list<std::string_view> lines) {
  DocValue block;
  for (const std::string_view line : lines)
    if (!line.empty()) block.add(line);
  return block;
}

DocValue LineOf(const DocValue &block, int line) { return RowOrEmpty(block.lines(), line - 1); }
// Returns an empty value if the condition is false. The exception is DocValue::unknown(), which means "no such field":
// it is always returned as it is.
DocValue When(bool condition, DocValue value) { return condition || !value.isKnown() ? std::move(value) : DocValue(); }
DocValue FirstKnown(DocValue own, DocValue other) { return std::move(own.isKnown() ? own : other); }

void DocValues::entitle(int languageText, const DocValue &what) {
  title = GetLangText(languageText);
  title += what.text();
}

namespace {

DocValue CommonValue(const DocField &field, const DocPage &page) {
  const auto &company = Settings<CompanyBlock>();
  switch (field.code) {
  case FormField::copyText: return page.copyText;
  case FormField::companyName: return company.Name;
  case FormField::companyTelephone: return company.Phone;
  case FormField::companyFax: return company.Fax;
  case FormField::companyBankAccount: return company.BankAccount;
  case FormField::companyPaymentAccount: return company.PostGiro;
  case FormField::companyRegistrationNumber: return company.OrgNr;
  case FormField::companyVATNumber: return company.VATNr;
  case FormField::companyNameAndAddress: return Lines({company.Name, company.Addr1, company.Addr2, company.Addr3});
  case FormField::companyAddress: return Lines({company.Addr1, company.Addr2, company.Addr3});
  case FormField::page: return std::to_string(page.number) + "/" + std::to_string(page.count);
  case FormField::today: return Today();
  case FormField::period:
    return DateToText(currentRun.sStartDate).str() + " : " + DateToText(currentRun.sEndDate).str();
  case FormField::fixedText: return field.parameter;
  case FormField::companyText: return company.ExtraText;
  default: return DocValue::unknown();
  }
}

DocValue RowValues(const DocValues &document, int code, const DocPage &page) {
  // A page without rows still has to find out whether the field belongs to the rows. When()
  // empties a known value but lets unknown() through, so that the search goes on to totals and
  // head. row() must therefore accept index 0 even if there are no rows.
  if (page.lines.empty()) return When(false, document.row(code, 0));
  DocValue column;
  for (const DocLine &line : page.lines) {
    const DocValue value = document.row(code, line.row);
    if (!value.isKnown()) return value;
    // A row whose text takes three lines has parts 0, 1 and 2. Its quantity, for example, is added
    // as "5", "", "", which keeps the columns level with each other.
    column.add(line.part == 0 ? value.text() : std::string_view());
  }
  return column;
}

} // namespace

std::vector<DocLine> OneLineEach(int rows) {
  std::vector<DocLine> lines;
  for (int row = 0; row < rows; row++) lines.push_back({row});
  return lines;
}

DocValue DocFieldValue(const DocValues &document, int code, std::string_view parameter, const DocPage &page) {
  const DocField field{code, parameter, page.number};
  if (DocValue rows = RowValues(document, code, page); rows.isKnown()) return rows;
  // On page 1 of 3 a known total gives an empty value and ends the search here, so head() is not
  // asked for the same code.
  if (DocValue total = document.total(field); total.isKnown()) return When(page.number == page.count, std::move(total));
  if (DocValue head = document.head(field); head.isKnown()) return head;
  return CommonValue(field, page);
}

bool IsCommonField(int code) { return CommonValue({code}, {}).isKnown(); }
