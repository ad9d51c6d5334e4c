// Exports single registers and settings into a text file that any company can import.
#include "core/text.h"
#include "database/records/records.h"
#include "exchange/backup/backup.h"
#include "exchange/backup/door.h"
#include "exchange/backup/sections.h"
#include "output/needs.h"

namespace {

// A checkbox in the export's window, and the registers and settings that are exported if the user ticks it.
struct Choice {
  // Points to a field of the run's settings, not to a value, so one loop can test any checkbox.
  // Any value but zero counts as ticked.
  std::int16_t RcVc::*option;
  // Separated by spaces. ForEachNamed() passes over a name that is neither a block nor a register,
  // so a misspelt one is left out without a message.
  std::string_view names;
};

// The same option means something else in each table: `Opt5` is `AccConvBlock` here, but `CustVc`
// in `registers`. The run decides which table is read.
constexpr Choice settings[] = {
    {&RcVc::Opt5, "AccConvBlock"},
    {&RcVc::Opt6, "PayTermsVc"},
    {&RcVc::Opt7, "AccountVc"},
    {&RcVc::Opt8, "DiscMatrixVc"},
    {&RcVc::Opt9, "UnitVc"},
    {&RcVc::Opt10, "PayModesBlock"},
    {&RcVc::Opt12, "CompanyBlock FiscalYearsBlock"},
    {&RcVc::Opt13, "KeyFiguresBlock"},
    {&RcVc::Opt14, "ObjTypeVc"},
    {&RcVc::Opt15, "VATCodesBlock"},
    {&RcVc::Opt16, "BalRowVc ResRowVc FormulaListBlock"},
    {&RcVc::Opt17, "AutoTransVc"},
    {&RcVc::Opt18, "BFVc"},
    {&RcVc::Opt19, "BudgetVc"},
    {&RcVc::Opt20, "RevBudgetVc"},
    {&RcVc::Opt22, "RepDefsBlock BalRow1Vc BalRow2Vc BalRow3Vc BalRow4Vc BalRow5Vc ResRow1Vc ResRow2Vc ResRow3Vc "
                   "ResRow4Vc ResRow5Vc KeyFigures1Block KeyFigures2Block KeyFigures3Block KeyFigures4Block "
                   "KeyFigures5Block"},
};

constexpr Choice registers[] = {
    {&RcVc::Opt1, "ItemVc"},         {&RcVc::Opt2, "ItemGroupVc"},     {&RcVc::Opt3, "DocVc"},
    {&RcVc::Opt4, "ItemSupplierVc"}, {&RcVc::Opt5, "CustVc"},          {&RcVc::Opt6, "CustCatVc"},
    {&RcVc::Opt7, "CustAccVc"},      {&RcVc::Opt8, "LocationVc"},      {&RcVc::Opt9, "SupplierVc"},
    {&RcVc::Opt10, "ObjectVc"},      {&RcVc::Opt11, "UserVc"},         {&RcVc::Opt12, "ProjectVc"},
    {&RcVc::Opt13, "RecipeVc"},      {&RcVc::Opt14, "IntRateVc"},      {&RcVc::Opt15, "StyleVc"},
    {&RcVc::Opt16, "PriceListVc"},   {&RcVc::Opt17, "PriceFormulaVc"}, {&RcVc::Opt18, "PriceVc"},
    {&RcVc::Opt19, "AssetVc"},
};

// Sections are written in the order of the table, and within a choice in the order of its names.
void ExportChoices(const RcVc &spec, std::span<const Choice> choices) {
  SectionFile file;
  for (const Choice &choice : choices)
    if (spec.*choice.option)
      ForEachNamed(
          choice.names, [&](BlockNumber number) { file.settings(number); },
          [&](Register number) { file.records(number); });
}

// Returns a filter for the records whose number or code lies in `range`, such as 1000:1199.
SectionFile::Wanted KeyInRange(Register number, const str255 &range) {
  const KeyDesc *key = DescribeRecord(number).mainKey();
  // An empty filter lets all records through.
  if (range.empty() || !key) return {};
  // Finds the part of the key to compare with `range`: the first one that is not a year or a type.
  const auto found = std::ranges::find_if(key->segments, [](const KeySegment &part) { return part.type != ftInt; });
  // With a key of a year (`ftInt`) and a number (`ftLong`), the number is compared. If all parts
  // are `ftInt`, the first one is.
  const KeySegment &segment = found == key->segments.end() ? key->segments.front() : *found;
  // Holds the offset by value, as the filter is called after this function has returned.
  const auto field = [offset = segment.offset](const void *record) {
    return static_cast<const std::byte *>(record) + offset;
  };
  if (segment.type == ftNumber || segment.type == ftLong)
    return [field, range = ParseIntRange(range)](const void *record) {
      std::int32_t value;
      std::memcpy(&value, field(record), sizeof value);
      // Both ends are included, and -1 stands for an open end: 1000:1199 takes 1000 and 1199, but
      // not 1200.
      return (range.from == -1 || value >= range.from) && (range.to == -1 || value <= range.to);
    };
  // Other keys are compared as text in the order of PStrCompare(). Here an empty end is open.
  return [field, type = segment.type, range](const void *record) {
    const auto [from, to] = SplitRange(range);
    const str255 value = Field2Str(field(record), type);
    return (from.empty() || PStrCompare(value, from) >= 0) && (to.empty() || PStrCompare(value, to) <= 0);
  };
}

// `Opt1` is a register number here, not a checkbox. Registers that IsInBackup() refuses, such as
// those that the import computes, get no records in the file.
void ExportRecordsOfRegister(RcVc &spec) {
  const Register number = spec.Opt1;
  SectionFile file;
  if (IsInBackup(number)) file.records(number, KeyInRange(number, spec.SelText1));
}

} // namespace

std::span<const Run> SectionExports() {
  // Static, because the returned span only points to the array. OfferRawExport() and
  // RawExportAdvice() refer to run 155 by its number, so change it there too.
  static const Run runs[] = {
      {.number = 127, .body = ExportBackup, .hasWholeCompany = true},
      {129, [](RcVc &spec) { ExportChoices(spec, settings); }},
      {130, [](RcVc &spec) { ExportChoices(spec, registers); }},
      {.number = 155, .body = ExportDamaged, .hasWholeCompany = true},
      {156, ExportRecordsOfRegister},
  };
  return runs;
}
