/*
 * Keeps printer settings as raw bytes in the DevMode handle of a record, found by user, platform
 * and number; the dialog starts from the stored settings and saves them only if it returns true.
 */
#include "output/pagesetup.h"

#include "core/services.h"
#include "database/records/records.h"
#include "registers/PageSetupVc.h"

static Record<PageSetupVc> Stored(int number, int platform, std::string_view user = CurrentUserCode()) {
  return Find<PageSetupVc>(user, platform, number);
}

desk::PageSetup LoadPageSetup(int number, int platform, std::string_view user) {
  const auto stored = Stored(number, platform, user);
  const auto data = HandleItems<char>(stored->DevMode);
  return {std::string(data.begin(), data.end())};
}

void SavePageSetup(int number, const desk::PageSetup &setup, int platform) {
  // Empty settings are not stored, and a record that exists keeps its old ones.
  if (setup.data.empty()) return;
  auto record = Stored(number, platform);
  const bool isNew = !record;
  if (isNew) {
    record = NewRecord<PageSetupVc>();
    SetKeyFields(*record, PageSetupVc::By::main, CurrentUserCode(), platform, number);
  }
  // The record holds a handle to the bytes, so the old one is released before the new one takes
  // its place.
  M4DisposeHandle(record->DevMode);
  record->DevMode = M4HandleFrom(setup.data.data(), static_cast<std::int32_t>(setup.data.size()));
  isNew ? InsertRecord(record) : UpdateRecord(record);
}

void DeletePageSetup(int number, int platform) {
  if (auto stored = Stored(number, platform)) DeleteRecord(PageSetupVc::number, stored.buffer(), stored.id);
}

void PageSetupDialog(int number, bool afresh) {
  if (afresh) DeletePageSetup(number);
  desk::PageSetup setup = LoadPageSetup(number);
  if (desktop->dialogs.pageSetup(setup)) SavePageSetup(number, setup);
}
