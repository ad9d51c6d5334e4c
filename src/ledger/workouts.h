// What is worked out in a record while it is being edited, such as a payment that is spread over invoices. Windows start
// it by its kind (CreateFrom in windows/needs.h).
//
//   std::span<const RecordWork> ReceiptWorks() {
//     static const RecordWork works[] = {{CreateFrom::receiptSplit, SpreadPayments}};
//     return works;
//   }
#pragma once

#include "windows/needs.h"

#include <functional>

class RecordWork {
public:
  template <class T>
  RecordWork(CreateFrom::Kind kind, void (*work)(T &record))
      : kind(kind), run([work](void *record) { work(*static_cast<T *>(record)); }) {}

  CreateFrom::Kind kind;
  std::function<void(void *record)> run;
};

void AddWorks(std::span<const RecordWork> works);
