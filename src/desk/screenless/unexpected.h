// The exception that ends a test when the program does something unexpected.
#pragma once

#include <stdexcept>

namespace desk {

// The program asked a question for which the test has no answer, or waits for something that will never come. This
// exception makes the test fail.
struct UnexpectedInTest : std::logic_error {
  using std::logic_error::logic_error;
};

} // namespace desk
