#include "exchange/networksettings.h"
#include "support/folder.h"

#include <gtest/gtest.h>

TEST(NetworkSettings, StandInATextFile) {
  TestFolder folder;
  const auto read = [&](std::string_view text) { return ReadNetworkSettings(folder.write("MOTCP.INI", text)); };
  const NetworkSettings client = read("setuptcp\n10.0.0.5\n2000\n3000\n3\nShop\n");
  EXPECT_EQ(client.server, "10.0.0.5");
  EXPECT_EQ(client.serverPort, 2000);
  EXPECT_EQ(client.listeningPort, 3000);
  EXPECT_EQ(client.mode, RunMode::client);
  EXPECT_EQ(client.title, "Shop");
  EXPECT_EQ(read("setuptcp\nbooks.harbour-shop.example\n").server, "books.harbour-shop.example");

  EXPECT_EQ(read("setuptcp\t\r\n\r\n99999\r\n\r\n\r\n").mode, RunMode::standalone);
  EXPECT_EQ(read("setuptcp\t\r\n\r\n99999\r\n\r\n\r\n").serverPort, 1234);
  EXPECT_EQ(read("something else\r\n").mode, RunMode::local);
  EXPECT_EQ(ReadNetworkSettings("/nowhere").mode, RunMode::local);
}
