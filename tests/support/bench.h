// Measures two ways to do the same work and prints a line for the table of ./bench.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <cstdio>
#include <string>

// Keeps the compiler from optimising away the work that made `value`.
template <class T> void Keep(const T &value) { asm volatile("" : : "r"(&value) : "memory"); }

// Runs the work once, and returns the seconds that it took.
template <class Work> double Seconds(Work work) {
  const auto begin = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

// Returns the seconds for one item, when `work` handles `items` of them. Short work is repeated, and the fastest time
// counts, as other programs on the machine can only slow it down. Long work is done once.
template <class Work> double Measure(std::size_t items, Work work) {
  using Clock = std::chrono::steady_clock;
  constexpr std::chrono::duration<double> enough(0.2);
  std::chrono::duration<double> best(1e9), spent(0);
  while (spent < enough) {
    const auto begin = Clock::now();
    work();
    const std::chrono::duration<double> run = Clock::now() - begin;
    best = std::min(best, run);
    spent += run;
  }
  return best.count() / static_cast<double>(items);
}

inline std::string ShownTime(double seconds) {
  static constexpr const char *units[] = {"s", "ms", "us", "ns"};
  int unit = 0;
  for (; unit < 3 && seconds < 1; unit++) seconds *= 1000;
  char text[40];
  std::snprintf(text, sizeof text, "%.*f %s", seconds < 10 ? 2 : seconds < 100 ? 1 : 0, seconds, units[unit]);
  return text;
}

// `ours` and `theirs` are seconds for one item. The last column says how many times as fast ours is.
inline void PrintComparison(const std::string &name, double ours, double theirs) {
  std::printf("%-52s %14s %14s %7.2fx\n", name.c_str(), ShownTime(ours).c_str(), ShownTime(theirs).c_str(),
              theirs / ours);
  std::fflush(stdout);
}

template <class Ours, class Theirs> void Compare(const std::string &name, std::size_t items, Ours ours, Theirs theirs) {
  PrintComparison(name, Measure(items, ours), Measure(items, theirs));
}
