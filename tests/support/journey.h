// A story that goes through the whole program, told once and run twice: alone, and as the client of a server in a second
// process.
//
//   class Selling : public Journey {};
//   IN_BOTH_WAYS(Selling);
//
//   TEST_P(Selling, EndsInTheLedger) {
//     makeDemo();                    // or makeCompany(); it is open here, for whatever else the story needs
//     work({
//         [&] { logIn("demo", "demo"); },
//         [&] {
//           screen.choose("Sales ledger");
//           ...                      // keys, clicks, and every call that a client can make
//         },
//     });
//     EXPECT_EQ(...);                // the company is open here again
//   }
//
// A client's requests travel over real sockets, and its server has the date of `screen.machine`. What either says to the
// user stands in `screen.dialogs.errors`.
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

  void makeCompany(); // as a new one is: without users, so nobody is asked to log in
  void makeDemo();
  bool remakeCompany(const std::filesystem::path &backup); // it begins anew, with what stands in the text file
  // Runs the program from its start to its end, which comes after the last step at the latest. Each step is done when the
  // program waits for its user. The answer is that of the process.
  int work(Steps steps);

  bool asClient() const { return GetParam() == JourneyWay::asClient; }
  void logIn(std::string_view user, std::string_view password);
  std::string top(); // the title of the current window

  TestDesktop screen;
  const std::filesystem::path database = screen.folder / "COMPANY.ODB";
  std::optional<ServerProcess> server; // while a client works

private:
  int workAsClient();
};

inline void PrintTo(JourneyWay way, std::ostream *out) { *out << (way == JourneyWay::alone ? "Alone" : "AsClient"); }

#define IN_BOTH_WAYS(Fixture)                                                                                          \
  INSTANTIATE_TEST_SUITE_P(, Fixture, testing::Values(JourneyWay::alone, JourneyWay::asClient),                        \
                           testing::PrintToStringParamName())
