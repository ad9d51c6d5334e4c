#include "output/header.h"

#include "blocks/CompanyBlock.h"
#include "database/records/records.h"
#include "definitions/codedtexts.h"
#include "definitions/language.h"
#include "output/writer.h"
#include "texts/ReportPages.h"

namespace {

constexpr int vouchers = 25, simulationVouchers = 122; // pages of their own, without a head
constexpr std::size_t longestHeading = 60;

} // namespace

void ReportHeaderLines(int report, std::string_view title, std::string_view heading) {
  if (report == vouchers || report == simulationVouchers) return;
  RepSetHeaderLeft(0, heading.empty() ? title : heading.substr(0, longestHeading));
  RepSetHeaderRight(0, GetLangText(texts::ReportPages::Printed).str() + PackFieldValue(&CurrentDate, ftDate).str());
  RepSetHeaderLeft(1, Settings<CompanyBlock>().Name);
}
