// The stack of a running script: its values, and the texts and records that belong to them.
//
// It has a fixed size. If it is full, a ScriptFault is thrown, and also if a value has another type than the caller
// asks for.
#pragma once

#include "core/handle.h"
#include "definitions/descriptions.h"
#include "definitions/script/words.h"

#include <array>
#include <memory>
#include <string_view>
#include <vector>

// A record variable of a script. `position` is where the script's next call of NextInKey continues to read; -1: at the
// start.
struct ScriptRecord {
  Register number;
  void *data;
  std::int32_t position = -1;
};
// A row variable of a script: one row of a record, such as an item line of an invoice. `number` is the register.
struct ScriptRow {
  Register number;
  void *data;
};

class ScriptStack {
public:
  static constexpr int mostValues = 100;
  static constexpr int textRoom = 2598;
  static constexpr int textVariable = 80; // characters that a text variable can hold

  ScriptStack() = default;
  ScriptStack(const ScriptStack &) = delete;
  ~ScriptStack() { dropTo(0); }

  int count() const { return count_; }
  void drop(int values = 1) { dropTo(count_ - values); }
  void dropTo(int count);

  void push(bool value) { add(ScriptType::boolean).whole = value; }
  void push(std::int16_t value) { add(ScriptType::integer).whole = value; }
  void push(int value) { push(static_cast<std::int16_t>(value)); }
  void push(double value) { add(ScriptType::real).real = value; }
  void push(std::string_view text, int room = 0);      // reserves at least `room` characters
  void pushCopy(int place);                            // the copy of a record refers to the same record
  void pushVariable(ScriptType type, Register number); // with an empty value

  // The value at position `place` of the stack, counted from the bottom.
  bool boolean(int place) const { return at(place, ScriptType::boolean, "Unkown type in Cvt_bool").whole != 0; }
  std::int16_t integer(int place) const { return at(place, ScriptType::integer, "Unkown type in Cvt_int").whole; }
  std::int16_t whole(int place) const; // an integer, or a boolean as 0 or 1
  double real(int place) const;        // any number, or a boolean as 0 or 1
  std::string_view text(int place) const;
  ScriptRecord &record(int place) const;
  ScriptRow row(int place) const;

  // A field of a record or row variable, as text.
  str255 field(int place, std::string_view name) const;
  void setField(int place, std::string_view name, std::string_view text);

  void store(int place); // copies the top value to this place; a text is cut off if the variable has less room
  void convertTop(ScriptType type, int decimals = 2);
  void widenTopText(); // reserves room for as many characters as a text variable can hold
  void joinTexts();    // appends the top text to the text below it, and drops the top one

private:
  void expectField(int place, std::string_view name) const;
  struct Text {
    std::uint16_t begin, length, room;
  };
  struct Value {
    ScriptType type;
    bool owner; // the record or row is freed when the value is dropped
    union {
      std::int16_t whole;
      double real;
      Text text;
      ScriptRecord *record;
    };
  };
  struct Owned {
    ScriptRecord record;
    Handle buffer;
    bool isRow;
    ~Owned();
  };

  Value &add(ScriptType type);
  const Value &at(int place) const;
  const Value &at(int place, ScriptType type, const char *message) const;

  int count_ = 0, textsUsed_ = 0;
  std::array<Value, mostValues> values_;
  std::array<char, textRoom> texts_;
  std::vector<std::unique_ptr<Owned>> owned_;
};
