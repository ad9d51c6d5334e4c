#include "definitions/smalllanguage.h"

#include "definitions/compiler/descriptionbuilder.h"
#include "definitions/compiler/vocabulary.h"

#include <gtest/gtest.h>

namespace small {

namespace {

void Describe(Language &language) {
  Faults faults;
  DescriptionBuilder builder(faults);
  builder.beginRecord(items, "ItemVc", "item1");
  builder.field("Code", ftCode, 10, 0);
  builder.field("OldCode", ftSecondName, 0, 0, 0);
  builder.field("Name", ftText, 19, 16);
  builder.field("Colour", ftValue, colours, 0);
  builder.field("Price", ftDec3, 0, 0);
  builder.field("Changed", ftDate, 0, 0);
  builder.field("Sign", ftCode, 5, 0);
  builder.field("Secret", ftPassword, 12, 0);
  builder.mainKey("Code", false);
  builder.keySegment("Code");
  builder.otherKey("Name");
  builder.keySegment("Name");
  builder.keySegment("Price");
  builder.keySegment("Code");
  builder.end();

  builder.beginRecord(orders, "OrderVc", "order1");
  builder.field("SerNr", ftNumber, 0, 0);
  builder.field("Rows", ftRows, 0, 0);
  builder.mainKey("SerNr", true);
  builder.keySegment("SerNr");
  builder.beginRows("OrderRow", 2);
  builder.rowField("Kind", ftInt, 0, 0);
  builder.rowField("Item", ftCode, 10, 0);
  builder.rowField("Sum", ftAmount, 0, 0);
  builder.rowKind(2);
  builder.rowField("Kind", ftInt, 0, 0);
  builder.rowField("Text", ftText, 20, 0);
  builder.endRows();
  builder.end();

  builder.beginBlock(numbers, "NumbersBlock", "numbers");
  builder.field("Next", ftNumber, 0, 0);
  builder.field("Name", ftText, 20, 0);
  builder.end();
  builder.beginBlock(rates, "RatesBlock", "rates");
  builder.beginRows("-", 1);
  builder.rowField("Rate", ftDec5, 0, 0);
  builder.endRows();
  builder.end();
  builder.finish();
  EXPECT_TRUE(faults.list().empty()) << faults.list().front();

  for (RecordDesc &record : builder.records) {
    language.symbols.define(UpcasePStr(record.variable), skConstant, record.number);
    language.records[record.number] = record;
  }
  language.blocks = builder.blocks;
}

WindowDesc Window(std::int16_t windowClass, int texts) {
  WindowDesc window{.windowClass = windowClass, .type = wtPlain, .name = "Window"};
  window.texts.resize(texts, {.y = 20, .x = 10, .text = "Some text"}); // 20 bytes each
  return window;
}

} // namespace

Language SmallLanguage() {
  Language language;
  language.symbols = VocabularyTable();
  Describe(language);
  for (const auto &[name, number] : {std::pair{"OTHERLIST", 12}, {"ITEMCLASS", 12}, {"ITEMLISTCLASS", 700}})
    language.symbols.define(name, skConstant, number);

  language.reports = {{"Item list", 20, 115, 21, 0}, {"Order journal", 22, 116, 0, 6}};
  language.documents = {{"Order", 23, -17, 0, 6}};
  language.exports = {{"Items", 0, 3, 0, 8}};
  language.imports = {{"Items", 0, 4, 0, 8}};
  language.maintenances = {{"Recalculate", 24, 5, 0, 0}};
  language.favourites = {{20, 115, 21}};
  language.registers = {{"Items", "Items", 12, 8}, {"&Orders", "Orders", 14, 6}};
  language.modules = {{"S&tock", "Stock", 8, 0}, {"&Orders", "Orders", 6, 0}};
  language.windowList = {{"Items", 12, 8}};
  language.numberList = {{"Invoices", 5}};
  language.valueLists = {{1, {{0, 10001}, {1, 10002}}}, {colours, {{1, 10003}, {7, 10004}, {9, 10005}}}};
  language.menus = {{"File", 2, {{"New", 0, 'N', 1}, {"(-", 0, 0, 0}, {"Quit", 0, 'Q', 2}}}, {"Edit", 3, {}}};
  language.texts = {{-300, "below zero"}, {1, "one"},       {1005, ""},
                    {10001, "No"},        {10002, "Yes"},   {10003, "Red"},
                    {10004, "Blue"},      {10005, "Green"}, {32767, std::string(255, 'x')}};
  language.windows[0] = Window(0, 0);
  language.windows[12] = Window(12, 4);
  language.windows[700] = Window(700, 9);
  return language;
}

} // namespace small
