/*
 * Maps a group and an operation number to the C++ function that a script calls. The static `table`
 * is built from two lists in this file and the one that DefinitionBuiltins() returns;
 * ConnectBuiltins() adds others later, and FindBuiltin() reads an entry. BuiltinFor wraps a
 * function so that it takes its arguments from the script's stack and leaves its result there. A
 * function here ends the script by throwing a ScriptFault.
 */
#include "definitions/script/builtins.h"

#include "core/m4val.h"
#include "core/needs.h"
#include "core/services.h"
#include "definitions/buffers.h"
#include "definitions/compiler/scriptdefinitions.h"
#include "definitions/script/fault.h"
#include "definitions/script/script.h"

#include <array>

namespace {

// ---- system --------------------------------------------------------------------------------------------------

int CharCode(std::string_view text) { return text.empty() ? 0 : static_cast<signed char>(text[0]); }
bool True() { return true; }
bool False() { return false; }
int Nothing() { return 0; }
// At most 255, because ScriptArgument cuts longer texts before the call.
int Length(std::string_view text) { return static_cast<int>(text.size()); }
// The two unused parameters have to stay: CallWithStack counts them to know that it must drop two
// texts.
bool Unsupported(std::string_view, std::string_view) { return false; }
// Shows a number in a message box. Esc in the box ends the script, which may be an endless loop.
void ShowValue(double number) {
  if (!M4ErrorLogged(RealToText(number, 5))) throw ScriptFault{};
}
double Round(double number, int decimals) { return M4ValToReal(M4ValRound(RealToM4Val(number), decimals)); }

constexpr ScriptBuiltin systemBuiltins[] = {
    {4, BuiltinFor<CharCode>}, {5, BuiltinFor<True>},         {6, BuiltinFor<Nothing>},    {7, BuiltinFor<False>},
    {9, BuiltinFor<Length>},   {11, BuiltinFor<Unsupported>}, {12, BuiltinFor<ShowValue>}, {20, BuiltinFor<Round>},
};

// ---- rows and texts ------------------------------------------------------------------------------------------

// Ends the script if the row is of another register, as its size would be wrong.
void CheckRow(const ScriptRecord &record, const ScriptRow &row) {
  if (record.number != row.number) throw ScriptFault{"Pop_row with wrong datatype"};
}

int RowCount(ScriptRecord &record) { return MatRowCount(record.number, record.data); }
void GetRow(ScriptRecord &record, int number, ScriptRow row) {
  // Throws before the copy starts, so a row of another register does not reach MatRowGet.
  CheckRow(record, row);
  MatRowGet(record.number, record.data, number, row.data);
}
void PutRow(ScriptRecord &record, int number, ScriptRow row) {
  CheckRow(record, row);
  MatRowPut(record.number, record.data, number, row.data);
}
str255 TextOfNumber(int number) { return GetLangText(number); }

constexpr ScriptBuiltin recordBuiltins[] = {
    {111, BuiltinFor<RowCount>}, {112, BuiltinFor<GetRow>}, {113, BuiltinFor<PutRow>}, {115, BuiltinFor<TextOfNumber>}};

// ---- the table -----------------------------------------------------------------------------------------------

struct Table {
  // All entries start as null. An operation is one byte, so it cannot run past the 256 places.
  std::array<std::array<BuiltinCall, 256>, 4> calls{}; // by group and operation

  Table() {
    connect(BuiltinGroup::system, systemBuiltins);
    connect(BuiltinGroup::records, recordBuiltins);
    connect(BuiltinGroup::definitions, DefinitionBuiltins());
  }
  std::array<BuiltinCall, 256> &of(BuiltinGroup group) {
    // `system` gets index 0. The array has room for groups up to 3 above it, so a further group
    // needs a larger array.
    return calls[static_cast<int>(group) - static_cast<int>(BuiltinGroup::system)];
  }
  void connect(BuiltinGroup group, std::span<const ScriptBuiltin> builtins) {
    // If a number is connected twice, the later function replaces the earlier one.
    for (const ScriptBuiltin &builtin : builtins) of(group)[builtin.operation] = builtin.call;
  }
} table;

} // namespace

// Call this after `table` has been constructed, as its constructor starts from empty entries.
void ConnectBuiltins(BuiltinGroup group, std::span<const ScriptBuiltin> builtins) { table.connect(group, builtins); }

BuiltinCall FindBuiltin(BuiltinGroup group, std::uint8_t operation) { return table.of(group)[operation]; }
