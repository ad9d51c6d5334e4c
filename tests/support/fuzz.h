// Input of any content, made at random. In a normal run a test looks for a moment, always at the same inputs;
// FUZZ_SECONDS=600 looks longer, each time at others.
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
      std::printf("random numbers from %u\n", seed); // to have the same again after a failure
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
