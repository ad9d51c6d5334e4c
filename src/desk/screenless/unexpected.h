// The exception that a simulated desktop throws when a test has not prepared it for what the program does.
#pragma once

#include <stdexcept>

namespace desk {

// The program did what the test is not prepared for: it asked a question that has no answer, or waits for something
// that will never come. Fails the test.
struct UnexpectedInTest : std::logic_error {
  using std::logic_error::logic_error;
};

} // namespace desk
