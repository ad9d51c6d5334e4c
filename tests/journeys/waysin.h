// A document has to be the same whichever way it comes in: typed in its window, sent as a text command, or read from a
// text file. Afterwards the test changes, approves and deletes the document. The change is typed in the window, or sent
// as a text command that has all other fields as they were read. After each step, all records that the step has added
// or changed have to be the same in the three ways: the document, its transaction, the stock.
//
//   TEST_P(WaysIn, OfGoodsReceipts) {
//     comeInAlike(GoodsInClass, {{.name = "in dollars",
//                                 .values = {{&GoodsInVc::CurncyCode, "usd"}, {0, &GoodsInVc::Row::ItemCode, "tent3"}},
//                                 .change = {0, &GoodsInVc::Row::Qty, "3"}}});
//   }
#pragma once

#include "database/records/fieldref.h"
#include "support/journey.h"
#include "windows/window/window.h"

#include <set>
#include <vector>

class WaysIn : public Journey {
protected:
  struct Value {
    template <class T, class Field> Value(Field T::*field, std::string_view text) : place(field), text(text) {}
    template <class Row, class Field>
    Value(int row, Field Row::*column, std::string_view text) : place(column), row(row), text(text) {}

    FieldPlace place;
    int row = -1;
    std::string text;
  };
  struct Document {
    std::string name;
    std::vector<Value> values; // in the order of the window's fields
    Value change;              // made after the document was stored
    // For a document that is made from another one, such as a delivery from an order: stores the new document, which
    // the window then opens. Text commands and files only have `values`, which names the order.
    std::function<Recid()> madeFrom = {};
  };

  WaysIn() { // the demo company is open afterwards, so a test can add records that its documents need
    screen.machine.setClock(2026, 6, 30);
    makeDemo();
  }
  void comeInAlike(int windowClass, const std::vector<Document> &documents);

private:
  using Lines = std::vector<std::string>; // a record in each line

  using Change = std::function<void(Recid id)>;

  Lines live(int windowClass, const Document &document, const std::function<void()> &enter, const Change &change);
  void type(Window window, const Value &value);
  void typeAll(int windowClass, const Document &document);

  const std::filesystem::path fresh_ = screen.folder / "FRESH.ODB";
};
