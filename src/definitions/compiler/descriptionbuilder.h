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
  // `place` is the byte at which the field begins; -1: behind the fields added so far. A field of the type ftSecondName
  // is a second name for the bytes of another field. With -1, that is the field that is added next.
  void field(std::string_view name, FieldType type, int length, int flags, int place = -1);
  // Call this in place of field() if the line of a field has a mistake. Then no further mistakes are reported for lines
  // that use the field.
  void unknownField(std::string_view name);
  void mainKey(std::string_view name, bool automaticNumber);
  void otherKey(std::string_view name);
  void keySegment(std::string_view field);
  void beginRows(std::string_view name, int kinds);
  void rowKind(int kind); // begins the fields of another kind of row, in the same bytes as kind 1
  void rowField(std::string_view name, FieldType type, int length, int flags, int place = -1);
  int rowSize() const; // size of the longest kind of row so far
  void endRows();
  void end(); // ends the register or block
  // Checks limits for all registers together. Call it once, after the last description.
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
  std::set<std::string, std::less<>> unknown_; // names that unknownField was called with
  bool placeIsKnown_ = true;                   // whether the position of the next field is certain
  bool isMisplaced_ = false;                   // a field was reported to lie at a wrong place
  std::int16_t lastKeySlot_;
};
