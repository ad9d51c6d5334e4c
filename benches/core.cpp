// Compares amounts (m4val) with the compiler's 128-bit decimals and the C library, and handles with std::map.
#include "core/date.h"
#include "core/handle.h"
#include "core/m4val.h"
#include "support/bench.h"

#include <cstdlib>
#include <decimal/decimal>
#include <map>
#include <memory>
#include <random>
#include <vector>

namespace {

using std::decimal::decimal128;

constexpr std::size_t count = 4096;

// Typical amounts of companies: up to some hundred millions, two decimals, one in four negative.
struct Amounts {
  std::vector<m4val> ours;
  std::vector<decimal128> theirs;
  std::vector<double> real;
  std::vector<std::string> texts;

  Amounts(int seed, long long largest) {
    std::mt19937_64 random(seed);
    for (std::size_t i = 0; i < count; i++) {
      const long long digits = 1 + static_cast<long long>(random() % 11);
      long long limit = 10;
      for (int digit = 1; digit < digits; digit++) limit *= 10;
      long long cents = static_cast<long long>(random() % std::min(limit, largest));
      if (random() % 4 == 0) cents = -cents;
      char text[40];
      std::snprintf(text, sizeof text, "%s%lld.%02lld", cents < 0 ? "-" : "", std::llabs(cents) / 100,
                    std::llabs(cents) % 100);
      texts.push_back(text);
      ours.push_back(m4val(std::string_view(text)));
      theirs.push_back(std::decimal::make_decimal128(cents, -2));
      real.push_back(static_cast<double>(cents) / 100);
    }
  }
};

template <class Value, class Operation>
auto ForAll(const std::vector<Value> &a, const std::vector<Value> &b, Operation operation) {
  return [&a, &b, operation] {
    for (std::size_t i = 0; i < count; i++) Keep(operation(a[i], b[i]));
  };
}

void CompareAmounts() {
  const Amounts a(1, 100'000'000'000), b(2, 10'000'000);
  const auto add = [](const auto &x, const auto &y) { return x + y; };
  const auto multiply = [](const auto &x, const auto &y) { return x * y; };
  const auto divide = [](const auto &x, const auto &y) { return x / y; };
  Compare("add two amounts / decimal128", count, ForAll(a.ours, b.ours, add), ForAll(a.theirs, b.theirs, add));
  const auto sum = [](const auto &values) {
    return [&values] {
      auto total = values[0];
      for (const auto &value : values) total += value;
      Keep(total);
    };
  };
  Compare("sum up amounts / decimal128", count, sum(a.ours), sum(a.theirs));
  Compare("multiply / decimal128", count, ForAll(a.ours, b.ours, multiply), ForAll(a.theirs, b.theirs, multiply));
  Compare("divide / decimal128", count, ForAll(a.ours, b.ours, divide), ForAll(a.theirs, b.theirs, divide));

  const auto format = [&](std::size_t i) { return M4ValToText(a.ours[i], 2); };
  const auto print = [&](std::size_t i) {
    std::array<char, 40> text;
    std::snprintf(text.data(), text.size(), "%.2f", a.real[i]);
    return text;
  };
  const auto read = [&](std::size_t i) { return TextToM4Val(a.texts[i]); };
  const auto scan = [&](std::size_t i) { return std::strtod(a.texts[i].c_str(), nullptr); };
  const auto each = [](auto operation) {
    return [operation] {
      for (std::size_t i = 0; i < count; i++) Keep(operation(i));
    };
  };
  Compare("amount to text / snprintf", count, each(format), each(print));
  Compare("text to amount / strtod", count, each(read), each(scan));
}

void CompareHandles() {
  constexpr std::size_t million = 1'000'000;
  constexpr int size = 64;
  Compare(
      "make, find and free a million handles / std::map", million,
      [] {
        std::vector<Handle> handles(million);
        for (Handle &handle : handles) handle = M4NewHandle(size);
        for (const Handle handle : handles) Keep(M4HandleData(handle));
        for (Handle &handle : handles) M4DisposeHandle(handle);
      },
      [] {
        std::map<int, std::unique_ptr<char[]>> blocks;
        for (std::size_t i = 0; i < million; i++) blocks.emplace(static_cast<int>(i), std::make_unique<char[]>(size));
        for (std::size_t i = 0; i < million; i++) Keep(blocks.find(static_cast<int>(i))->second.get());
        for (std::size_t i = 0; i < million; i++) blocks.erase(static_cast<int>(i));
      });
}

} // namespace

int main() {
  CompareAmounts();
  CompareHandles();
}
