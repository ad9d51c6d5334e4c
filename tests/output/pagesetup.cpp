/*
 * Saves, loads and deletes page setups in a company that is reopened on the way, with the answers
 * to the setup dialog lined up beforehand. A setup belongs to a report and the current user, or to
 * the number given as last argument.
 */
#include "output/pagesetup.h"
#include "support/company.h"

#include <gtest/gtest.h>

TEST(PageSetup, IsKeptForEachUserReportAndMachine) {
  Company company;
  CurrentSession().user = "ANN";
  auto &chosen = company.screen.dialogs.setups;
  chosen = {"tray 1", std::nullopt, "tray 2"};
  PageSetupDialog(5, false);
  PageSetupDialog(5, false); // the user cancels the dialog
  EXPECT_EQ(LoadPageSetup(5).data, "tray 1");
  PageSetupDialog(5, true);
  SavePageSetup(5, {"client's"}, 0);
  company.reopen();
  CurrentSession().user = "ANN";
  const std::size_t handles = M4HandlesInUse();
  EXPECT_EQ(LoadPageSetup(5).data, "tray 2");
  SavePageSetup(5, {"tray 2"});
  EXPECT_EQ(M4HandlesInUse(), handles);
  EXPECT_EQ(LoadPageSetup(5, 0).data, "client's");
  EXPECT_EQ(LoadPageSetup(6).data, "");
  CurrentSession().user = "BOB";
  EXPECT_EQ(LoadPageSetup(5).data, "");
  CurrentSession().user = "ANN";
  // The second call finds nothing left to delete and must do no harm; the setup under 0 stays.
  DeletePageSetup(5);
  DeletePageSetup(5);
  EXPECT_EQ(LoadPageSetup(5).data, "");
  EXPECT_EQ(LoadPageSetup(5, 0).data, "client's");
}
