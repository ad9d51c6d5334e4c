// Random input for a test. By default a test tries inputs for 0.3 seconds, and they are the same each time. With
// FUZZ_SECONDS=600 it tries inputs for ten minutes, and they are new each time.
//
//   for (Fuzz fuzz; fuzz.goesOn();) Read(std::string(fuzz.below(100), fuzz.character()));
#pragma once

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <random>

class Fuzz {
public:
  Fuzz() {
    if (const char *seconds = std::getenv("FUZZ_SECONDS")) {
      end_ = Clock::now() + std::chrono::seconds(std::atoi(seconds));
      const auto seed = std::random_device()();
      random.seed(seed);
      std::printf("random numbers from %u\n", seed); // a failure can be repeated with this seed
    }
  }

  bool goesOn() const { return Clock::now() < end_; }
  std::size_t below(std::size_t limit) { return random() % limit; }
  char character() { return static_cast<char>(random()); }

  std::mt19937 random{1};

private:
  using Clock = std::chrono::steady_clock;
  Clock::time_point end_ = Clock::now() + std::chrono::milliseconds(300);
};
