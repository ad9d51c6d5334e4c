#include "output/header.h"

#include "blocks/CompanyBlock.h"
#include "database/records/records.h"
#include "definitions/codedtexts.h"
#include "definitions/language.h"
#include "output/runs.h"
#include "output/writer.h"
#include "texts/ReportPages.h"

namespace {

constexpr std::size_t longestHeading = 60;

} // namespace

void ReportHeaderLines(std::string_view title, std::string_view heading) {
  RepSetHeaderLeft(0, heading.empty() ? title : heading.substr(0, longestHeading));
  const tLongDate today = Today();
  RepSetHeaderRight(0, GetLangText(texts::ReportPages::Printed).str() + PackFieldValue(&today, ftDate).str());
  RepSetHeaderLeft(1, Settings<CompanyBlock>().Name);
}

void SelectionSummaryLines(const RcVc &spec) {
  const Run *run = reports.find(spec.rn);
  if (!run) return;
  int right = 1;
  for (const HeadLine &line : run->head) {
    if (line.left == beside) right = std::max(right, 2);
    const std::string words = line.phrase(spec);
    if (words.empty()) continue;
    if (line.left < 0)
      RepSetHeaderRight(right++, words);
    else
      RepSetHeaderLeft(line.left == beside ? right : line.left, words);
  }
}
