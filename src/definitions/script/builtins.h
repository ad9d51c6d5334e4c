// The functions and instructions that scripts can call.
//
// Each is a plain C++ function. The types of its parameters and result decide what the script passes and gets:
//
//   int RowCount(ScriptRecord &record) { return MatRowCount(record.number, record.data); }
//
//   constexpr ScriptBuiltin builtins[] = {{111, BuiltinFor<RowCount>}, ...};
//   ConnectBuiltins(BuiltinGroup::records, builtins);
//
//   BOOLEAN   bool
//   INTEGER   int
//   REAL      double
//   STRING    std::string_view, up to 255 characters; a result can also be a str255 or std::string
//   RECORD    ScriptRecord &
//   ROW       ScriptRow
//
// A name without quotes, such as Code in KeySegment(Code), also comes as a std::string_view.
//
// The symbol table (definitions/compiler/vocabulary.cpp) has the name of each function, its number, such as 111 for
// RowCount, and the types of its arguments. If these types differ from those of the C++ function, a script that calls
// it ends with a message.
#pragma once

#include "core/text.h"
#include "definitions/script/stack.h"

#include <span>
#include <type_traits>
#include <utility>

using BuiltinCall = void (*)(ScriptStack &);

struct ScriptBuiltin {
  std::uint8_t operation; // its number in the symbol table
  BuiltinCall call;
};

void ConnectBuiltins(BuiltinGroup group, std::span<const ScriptBuiltin> builtins);
BuiltinCall FindBuiltin(BuiltinGroup group, std::uint8_t operation); // null: the program has no such function

// File and line of the statement that is running. Built-ins name them when they find a mistake in their arguments.
struct ScriptPlace {
  std::string file;
  int line = 0;
};
ScriptPlace RunningScriptPlace();

// ---- how a C++ function is called with values of the stack ------------------------------------------------------

template <class T> decltype(auto) ScriptArgument(const ScriptStack &stack, int place) {
  if constexpr (std::is_same_v<T, bool>)
    return stack.boolean(place);
  else if constexpr (std::is_same_v<T, int>)
    return static_cast<int>(stack.integer(place));
  else if constexpr (std::is_same_v<T, double>)
    return stack.real(place);
  else if constexpr (std::is_same_v<T, std::string_view>)
    return stack.text(place).substr(0, str255::capacity);
  else if constexpr (std::is_same_v<T, ScriptRecord &>)
    return (stack.record(place));
  else {
    static_assert(std::is_same_v<T, ScriptRow>, "no type of the script language");
    return stack.row(place);
  }
}

template <class Result, class... Parameters> void CallWithStack(Result (*function)(Parameters...), ScriptStack &stack) {
  constexpr int count = sizeof...(Parameters);
  const int first = stack.count() - count;
  const auto call = [&]<int... I>(std::integer_sequence<int, I...>)->Result {
    return function(ScriptArgument<Parameters>(stack, first + I)...);
  };
  const auto places = std::make_integer_sequence<int, count>();
  if constexpr (std::is_void_v<Result>) {
    call(places);
    stack.drop(count);
  } else {
    const Result result = call(places);
    stack.drop(count);
    if constexpr (std::is_convertible_v<Result, std::string_view>)
      stack.push(std::string_view(result));
    else
      stack.push(result);
  }
}

template <auto function> constexpr BuiltinCall BuiltinFor = [](ScriptStack &stack) { CallWithStack(+function, stack); };
