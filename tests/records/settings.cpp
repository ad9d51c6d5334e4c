// Settings blocks and their cache.
#include "support/company.h"

#include "blocks/CompanyBlock.h"
#include "blocks/FormatsBlock.h"
#include "blocks/LastNumbersBlock.h"
#include "blocks/PayModesBlock.h"
#include "database/engine/engine.h"
#include "database/records/blocks.h"
#include "definitions/needs.h"

#include <gmock/gmock.h>

namespace {

class SettingsBlocks : public testing::Test {
protected:
  Company company;
};

TEST_F(SettingsBlocks, AreEmptyUntilStoredAndStay) {
  EXPECT_TRUE(Settings<CompanyBlock>().Name.empty());
  EXPECT_TRUE(SettingsRows<PayModesBlock>().empty());

  CompanyBlock block;
  block.Name = "Acme Ltd";
  block.CountryCode = 5;
  EXPECT_EQ(StoreSettings(block), 0);
  const CompanyBlock &cached = Settings<CompanyBlock>();
  PayModesBlock modes[] = {{.PMCode = "C"}, {.PMCode = "B"}};
  EXPECT_EQ(StoreBlock(PayModesBlock::number, modes, sizeof modes), 0);
  EXPECT_EQ(SettingsRows<PayModesBlock>()[1].PMCode, "B");

  company.reopen();
  EXPECT_EQ(CompanyName(), "Acme Ltd");
  EXPECT_EQ(GetCountryCode(), 5);
  EXPECT_EQ(&Settings<CompanyBlock>(), &cached) << "who holds a reference keeps seeing the current settings";
  EXPECT_EQ(SettingsRows<PayModesBlock>().size(), 2u);

  StoreBlockHandle(PayModesBlock::number, {}); // the last row was deleted
  company.reopen();
  EXPECT_TRUE(SettingsRows<PayModesBlock>().empty());
}

TEST_F(SettingsBlocks, CopiesHaveTheSizeOfTheCaller) {
  // An older version of the program stored fewer fields.
  CompanyBlock block{.Name = "Acme Ltd", .CountryCode = 5};
  StoreBlock(CompanyBlock::number, &block, sizeof block.Name);
  std::memset(static_cast<void *>(&block), 0xFF, sizeof block);
  ReadBlock(CompanyBlock::number, &block, sizeof block);
  EXPECT_EQ(block.Name, "Acme Ltd");
  EXPECT_EQ(block.CountryCode, 0);
  char name[4];
  ReadBlock(CompanyBlock::number, name, sizeof name);
  EXPECT_EQ(std::string_view(name, 4), "\x08"
                                       "Acm");
}

TEST_F(SettingsBlocks, EditedOnesKeepWhatIsCountedMeanwhile) {
  constexpr BlockNumber number = LastNumbersBlock::number;
  RememberedSettings<LastNumbersBlock>().LastCustCode = "1007";
  ASSERT_TRUE(LockRegister(number));
  LastNumbersBlock edited;
  ReadBlock(number, &edited, sizeof edited);
  EXPECT_EQ(edited.LastCustCode, "1007") << "it is not on the disk yet";
  RememberedSettings<LastNumbersBlock>().LastCustCode = "1008";
  StoreRememberedBlocks();
  edited.PrefInvoiceNr = 5000;
  EXPECT_EQ(StoreEditedSettings(number, &edited, sizeof edited), 0);
  EXPECT_EQ(Settings<LastNumbersBlock>().LastCustCode, "1008");
  EXPECT_EQ(Settings<LastNumbersBlock>().PrefInvoiceNr, 5000);
  EXPECT_TRUE(LockRegister(number)) << "others may edit them now";
  UnlockRegister(number);
}

TEST_F(SettingsBlocks, RulesRefuseAndFollow) {
  static int stored = 0;
  stored = 0;
  const SettingsRules rules[] = {
      BlockRules<CompanyBlock>{
          .check = [](CompanyBlock &block) { return block.Name.empty() ? SetFieldError(0, &CompanyBlock::Name) : 0; },
          .stored = [](const CompanyBlock &) { stored++; },
      },
      BlockRowRules<PayModesBlock>{.check = [](std::span<PayModesBlock> modes) { return int(modes.size()) - 1; }},
  };
  AddRules(rules);
  CompanyBlock block{.Name = "Acme Ltd"};
  EXPECT_EQ(StoreSettings(block), 0);
  block.Name = "";
  EXPECT_EQ(StoreSettings(block), -1);
  EXPECT_EQ(stored, 1);
  EXPECT_EQ(CompanyName(), "Acme Ltd");

  PayModesBlock modes[3];
  EXPECT_EQ(StoreBlock(PayModesBlock::number, modes, sizeof modes), 2);
  textImportRuns = true;
  EXPECT_EQ(StoreBlock(PayModesBlock::number, modes, sizeof modes), 0);
  textImportRuns = false;
}

TEST_F(SettingsBlocks, TheFormatsAreInForceAtOnce) {
  EXPECT_EQ(Settings<FormatsBlock>().DateOrder, 0);
  EXPECT_EQ(M4ValToText(m4val("1.50"), 2), "1.50") << "a new company has none, and still writes decimals";
  EXPECT_EQ(DateToText({15, 1, 2026}), "1/15/2026");
  FormatsBlock block{.DateOrder = 1, .LongYear = 1, .DateSep = "/", .DecimalSep = ","};
  StoreSettings(block);
  EXPECT_EQ(DateToText({5, 3, 2005}), "5/3/2005");
  EXPECT_EQ(M4ValToText(m4val("1.50"), 2), "1,50");
  InitDefaultFormats();
  company.reopen();
  Settings<FormatsBlock>();
  EXPECT_EQ(DateToText({5, 3, 2005}), "5/3/2005");
  block.DecimalSep.clear();
  StoreSettings(block);
  EXPECT_EQ(DateToText({5, 3, 2005}), "5/3/2005");
  EXPECT_EQ(M4ValToText(m4val("1.50"), 2), "1.50");
  InitDefaultFormats();
}

TEST_F(SettingsBlocks, WhatRulesRememberIsKeptAtTheEnd) {
  RememberedSettings<LastNumbersBlock>().LastCustCode = "ACME";
  EXPECT_EQ(Settings<LastNumbersBlock>().LastCustCode, "ACME");
  company.reopen();
  EXPECT_EQ(Settings<LastNumbersBlock>().LastCustCode, "ACME");
}

TEST_F(SettingsBlocks, AreNotTakenFromAnOldView) {
  DVP *view = D4LockServerView();
  CompanyBlock block{.Name = "Acme Ltd"};
  StoreSettings(block);
  ForgetBlocks();
  D4SelectView(view);
  CompanyName();
  D4ReleaseServerView(view);
  EXPECT_EQ(CompanyName(), "Acme Ltd");
}

// When a hold (stores that are committed together or not at all) is undone, its settings are undone, too, also in the
// cache.
TEST_F(SettingsBlocks, FollowAnUndoneHold) {
  BeginDbUpdate();
  CompanyBlock block{.Name = "Acme Ltd"};
  StoreSettings(block);
  const std::string tooMuch(130000, 'x');
  Handle rows = M4HandleFrom(tooMuch.data(), tooMuch.size());
  RecordBuffer invoice(5);
  std::memcpy(static_cast<char *>(invoice.get()) + DescribeRecord(5).rowsOffset, &rows, sizeof rows);
  Recid id;
  StoreRecord(5, invoice.get(), false, id);
  EXPECT_FALSE(EndDbUpdate());
  EXPECT_EQ(CompanyName(), "");
}

} // namespace
