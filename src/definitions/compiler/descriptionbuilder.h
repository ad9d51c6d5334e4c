// Builds the descriptions of registers and settings blocks: which fields, rows and keys they have. Each line of a
// description becomes a call of this class.
//
// A description is written either in the files of language/, or in a script with the built-ins RecordBegin, Field,
// MainKey and so on. When the class finds a mistake, it reports it and continues, to find further ones.
#pragma once

#include "definitions/compiler/faults.h"
#include "definitions/descriptions.h"

#include <set>

class DescriptionBuilder {
public:
  // Each key gets a number that is unique in the database (KeyDesc::slot). The first key gets lastKeySlot + 1.
  explicit DescriptionBuilder(Faults &faults, std::int16_t lastKeySlot = 1)
      : faults_(faults), lastKeySlot_(lastKeySlot) {}

  void beginRecord(Register number, std::string_view variable, std::string_view section, bool simple = false);
  void beginBlock(BlockNumber number, std::string_view variable, std::string_view section);
  // Adds a field that begins at byte `place`; -1: behind the other fields. With the type ftSecondName, only gives the
  // field there a second name.
  void field(std::string_view name, FieldType type, int length, int flags, int place = -1);
  // Call this in place of field() if the line of a field has a mistake. Then no further mistakes are reported for lines
  // that use the field.
  void unknownField(std::string_view name);
  void mainKey(std::string_view name, bool automaticNumber);
  void otherKey(std::string_view name);
  void keySegment(std::string_view field);
  void beginRows(std::string_view name, int kinds);
  // A register can have rows of several kinds, which use the same bytes for different fields. The fields that are added
  // after this call belong to rows of this kind.
  void rowKind(int kind);
  void rowField(std::string_view name, FieldType type, int length, int flags, int place = -1);
  int rowSize() const; // size of the longest kind of row so far
  void endRows();
  void end(); // ends the register or block
  // To be called last: reports if the registers (database tables) have too many keys (indexes) in total.
  void finish();

  std::vector<RecordDesc> records;
  std::vector<BlockDesc> blocks;

private:
  std::vector<FieldDesc> *openFields();
  void place(std::vector<FieldDesc> &fields, std::int32_t &end, FieldDesc field, int place);
  void key(std::string_view name, bool main, bool automaticNumber);
  void checkKeys(const RecordDesc &record);

  Faults &faults_;
  RecordDesc *record_ = nullptr; // the register or block that is being described
  BlockDesc *block_ = nullptr;
  RowDesc *rows_ = nullptr;
  std::int16_t kind_ = 1;
  std::int32_t kindEnd_ = 0;
  // Fields with a mistake that was already reported. Keys that use them are not reported.
  std::set<std::string, std::less<>> unknown_;
  // False after a field whose type is not understood: the position of the next field is then not checked.
  bool placeIsKnown_ = true;
  bool isMisplaced_ = false; // whether the description names a wrong position for a field
  std::int16_t lastKeySlot_;
};
