// A document is the same whichever way it comes in: typed in its window, sent as a text command, or read from a text file.
// Then it is changed, also by a text command that sends back the rest as it was read; approved and deleted in its window. After each step all that is new in the company has to be the same:
// the record, what was posted, the stock.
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
    std::vector<Value> values; // in the order of the window
    Value change;              // afterwards, in the window
    // Stores what the window begins with, when it is made from another document. Others send that with the values.
    std::function<Recid()> madeFrom = {};
  };

  WaysIn() { // the demo is open, for what else the documents need
    screen.machine.setClock(2026, 6, 30);
    makeDemo();
  }
  void comeInAlike(int windowClass, const std::vector<Document> &documents);

private:
  using Lines = std::vector<std::string>; // a record each

  using Change = std::function<void(Recid id)>;

  Lines live(int windowClass, const Document &document, const std::function<void()> &enter, const Change &change);
  void type(Window window, const Value &value);
  void typeAll(int windowClass, const Document &document);

  const std::filesystem::path fresh_ = screen.folder / "FRESH.ODB";
};
