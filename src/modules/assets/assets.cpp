// Business rules for assets and depreciation models. Unknown codes are refused: an asset with an unknown model would
// never be written off, and one with an unknown class would be posted to the accounts of the first class.
#include "blocks/AssetClassBlock.h"
#include "ledger/books/settingschecks.h"
#include "ledger/records/deleting.h"
#include "messages/Common.h"
#include "modules/assets/depreciation.h"
#include "modules/assets/door.h"
#include "registers/AssetVc.h"
#include "registers/DeprModelVc.h"
#include "registers/SupplierVc.h"
#include "texts/NeededRecords.h"

namespace {

int ValidateAsset(AssetVc &asset, const AssetVc *, Occasion) {
  if (!asset.ATClass.empty() && !FindSettings(&AssetClassBlock::Code, asset.ATClass))
    return SetFieldError(msg::UnknownCode, &AssetVc::ATClass, asset.ATClass);
  for (int place = 0; const AssetVc::Row &row : RowsOf(asset)) {
    for (const auto model : {&AssetVc::Row::Model1, &AssetVc::Row::Model2})
      if (!(row.*model).empty() && !Exists<DeprModelVc>(row.*model))
        return SetCellError<AssetVc>(msg::UnknownCode, place, model, row.*model);
    place++;
  }
  return 0;
}

void SupplierTyped(AssetVc &asset, const AssetVc &, FieldRef) {
  if (const auto supplier = Find<SupplierVc>(asset.VECode)) asset.VEName = supplier->Name;
}

void BeginModel(DeprModelVc &model) { model.ModelKind = DepreciationModel::straightLine; }

bool MayDeleteModel(const DeprModelVc &model, bool show) {
  return MayDeleteUnless(IsUsedIn<AssetVc, &AssetVc::Row::Model1, &AssetVc::Row::Model2>(model.Code), show);
}

int CheckClasses(std::span<AssetClassBlock> classes) {
  const auto removed = FindRemovedCode(classes, &AssetClassBlock::Code, IsUsedIn<AssetVc, &AssetVc::ATClass>);
  if (!removed.empty()) return SetRowError(texts::NeededRecords::CodeInUse, 0, &AssetClassBlock::Code, removed);
  return CheckAccountsInRows<&AssetClassBlock::DeprCredAcc, &AssetClassBlock::DeprDebAcc>(classes);
}

} // namespace

std::span<const SettingsRules> AssetSettingsRules() {
  static const SettingsRules rules[] = {BlockRowRules<AssetClassBlock>{.check = CheckClasses}};
  return rules;
}

std::span<const RegisterRules> AssetRules() {
  static const RegisterRules rules[] = {
      Rules<AssetVc>{.validate = ValidateAsset,
                     .beforeUpdate = TellWhatToBook,
                     .typed = SupplierTyped,
                     .typedFields = {&AssetVc::VECode}},
      Rules<DeprModelVc>{.mayDelete = MayDeleteModel, .defaults = BeginModel, .typedFields = {&DeprModelVc::ModelKind}},
  };
  return rules;
}
