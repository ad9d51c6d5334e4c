// Puts the descriptions of registers and settings blocks together, call by call in the order of the source.
//
// Both ways to write them end here: the plain notation of language/ and the built-ins RecordBegin, Field, MainKey
// and their sisters. What cannot be right is reported, and the building goes on to find the next mistake.
#pragma once

#include "definitions/compiler/faults.h"
#include "definitions/descriptions.h"

#include <set>

class DescriptionBuilder {
public:
  // Keys have a place each in the database, from lastKeySlot + 1 on.
  explicit DescriptionBuilder(Faults &faults, std::int16_t lastKeySlot = 1)
      : faults_(faults), lastKeySlot_(lastKeySlot) {}

  void beginRecord(Register number, std::string_view variable, std::string_view section, bool simple = false);
  void beginBlock(BlockNumber number, std::string_view variable, std::string_view section);
  // `place` is the byte where the field has to lie, or -1. A second name (ftSecondName) lies there, or where the
  // next field will.
  void field(std::string_view name, FieldType type, int length, int flags, int place = -1);
  // It has been told already what is wrong with it, and what follows from that is not.
  void unknownField(std::string_view name);
  void mainKey(std::string_view name, bool automaticNumber);
  void otherKey(std::string_view name);
  void keySegment(std::string_view field);
  void beginRows(std::string_view name, int kinds);
  void rowKind(int kind); // its fields lie over those of kind 1
  void rowField(std::string_view name, FieldType type, int length, int flags, int place = -1);
  int rowSize() const; // so far: that of the longest kind
  void endRows();
  void end(); // of the register or block
  // Checks what no single description shows. Call it once, when everything is there.
  void finish();

  std::vector<RecordDesc> records;
  std::vector<BlockDesc> blocks;

private:
  std::vector<FieldDesc> *openFields();
  void place(std::vector<FieldDesc> &fields, std::int32_t &end, FieldDesc field, int place);
  void key(std::string_view name, bool main, bool automaticNumber);
  void checkKeys(const RecordDesc &record);

  Faults &faults_;
  RecordDesc *record_ = nullptr; // one of the two is open
  BlockDesc *block_ = nullptr;
  RowDesc *rows_ = nullptr;
  std::int16_t kind_ = 1;
  std::int32_t kindEnd_ = 0;
  std::set<std::string, std::less<>> unknown_; // fields of the register or block
  bool placeIsKnown_ = true;                   // of the next field
  bool isMisplaced_ = false;                   // some field, perhaps because one before it is too long
  std::int16_t lastKeySlot_;
};
