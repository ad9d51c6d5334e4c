// Base class of tests that follow a user's story through the whole program. Each test runs twice: with the program
// alone, and with the program as the client of a server in a second process.
//
//   class Selling : public Journey {};
//   IN_BOTH_WAYS(Selling);
//
//   TEST_P(Selling, EndsInTheLedger) {
//     makeDemo();                    // or makeCompany(); the company is open now, and the test may add records to it
//     work({
//         [&] { logIn("demo", "demo"); },
//         [&] {
//           screen.choose("Sales ledger");
//           ...                      // keys, clicks, and every call that a client can make
//         },
//     });
//     EXPECT_EQ(...);                // the program has ended, and the test has the company open again
//   }
//
// The client and its server use real sockets, and the server's clock follows `screen.machine`. The messages that the
// user gets, alone or at a client, are in `screen.dialogs.errors`.
#pragma once

#include "support/desktop.h"
#include "support/serverprocess.h"

#include <gtest/gtest.h>

enum class JourneyWay { alone, asClient };

class Journey : public testing::TestWithParam<JourneyWay> {
public:
  using Steps = std::initializer_list<std::function<void()>>;

protected:
  Journey();
  ~Journey() override;

  void makeCompany(); // a new company has no users, so the program asks for no login
  void makeDemo();
  bool remakeCompany(const std::filesystem::path &backup); // replaces the company by the one in the text file `backup`
  // Runs the program from its start to its end. Each time the program waits for the user, the next step is done. The
  // program ends after the last step, unless a step has ended it before. Returns the exit code of the program.
  int work(Steps steps);

  bool asClient() const { return GetParam() == JourneyWay::asClient; }
  void logIn(std::string_view user, std::string_view password);
  std::string top(); // the title of the current window

  TestDesktop screen;
  const std::filesystem::path database = screen.folder / "COMPANY.ODB";
  std::optional<ServerProcess> server; // set while work() runs a client

private:
  int workAsClient();
};

inline void PrintTo(JourneyWay way, std::ostream *out) { *out << (way == JourneyWay::alone ? "Alone" : "AsClient"); }

#define IN_BOTH_WAYS(Fixture)                                                                                          \
  INSTANTIATE_TEST_SUITE_P(, Fixture, testing::Values(JourneyWay::alone, JourneyWay::asClient),                        \
                           testing::PrintToStringParamName())
