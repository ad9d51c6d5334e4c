// Petty cash: money from the bank, paid out for stamps and coffee.
#include "demo.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/CounterVc.h"

// Enters three counters, then cash receipts and payments through `Note`. The counters must come
// first, as `Note` reads the name of the counter without a check that it was found.
template <class T>
static void Note(const tLongDate &day, const char *counter, int sum, const char *who, const char *what) {
  auto cash = NewRecord<T>();
  cash->TransDate = Workday(day);
  cash->PayMode = "C";
  cash->CounterCode = counter;
  cash->CounterName = Find<CounterVc>(counter)->Name;
  cash->Total = sum;
  // Compiled only for a register that has this field.
  if constexpr (requires { cash->NetSum; }) cash->NetSum = sum;
  cash->Addr0 = In(who);
  cash->Comment = what;
  cash->Sign = "DEMO";
  cash->OKFlag = 1;
  Enter(cash);
}

void KeepPettyCash() {
  for (const CounterVc &from : {CounterVc{"BANK", "From the bank", "1930"},
                                {"OFFIC", "Stamps and stationery", "6110"},
                                {"STAFF", "Coffee for the staff", "7690"}}) {
    Record<CounterVc> counter(from);
    Enter(counter);
  }
  // Each round leaves 2000 - 440 - 615 = 945 in the cash box. The payments follow one and three
  // months later, so July's end in October.
  for (const int month : {1, 7}) {
    Note<CashInVc>(Day(month, 8), "BANK", 2000, "Eva Demosson", "The petty cash is filled");
    Note<CashOutVc>(Day(month + 1, 11), "OFFIC", 440, "Jonas Säljare", "Stamps");
    Note<CashOutVc>(Day(month + 3, 19), "STAFF", 615, "Lina Fjällman", "Coffee and buns");
  }
}
