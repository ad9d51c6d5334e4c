// Prints 1,000 invoices into one PDF. The limit is twice the time that Qt needs to draw the same texts into a PDF.
#include "app/wiring.h"
#include "core/services.h"
#include "desk/qt/qtdesktop.h"
#include "documents/papers.h"
#include "ledger/money/totals.h"
#include "output/pagesetup.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "support/bench.h"
#include "support/company.h"

#include <QPainter>
#include <QPrinter>

#include <cstdlib>
#include <sys/resource.h>

namespace {

constexpr int invoices = 1000, rowsEach = 12;

void MakeInvoices() {
  const DbUpdate together;
  for (int i = 0; i < 100; i++) {
    Record<CustVc> customer(CustVc{.Code = std::to_string(i), .VATNr = "SE556000000001"});
    Record<ItemVc> item(ItemVc{.Code = std::to_string(i), .Unit = "pcs"});
    StoreRecord(customer), StoreRecord(item);
  }
  for (int number = 1; number <= invoices; number++) {
    Record<InvoiceVc> invoice(InvoiceVc{.SerNr = number,
                                        .InvDate = {1, 3, 2026},
                                        .CustCode = std::to_string(number % 100),
                                        .PayDate = {31, 3, 2026},
                                        .Addr0 = "A customer with a name",
                                        .Addr1 = "High Street 12",
                                        .Addr3 = "123 45 Town",
                                        .OrderNr = -1,
                                        .OKFlag = 1,
                                        .InvType = 1});
    for (int row = 0; row < rowsEach; row++)
      AddRow(*invoice, {.RowKind = SalesRow::item,
                        .ArtCode = std::to_string((number + row) % 100),
                        .Quant = row + 1,
                        .Price = number,
                        .Sum = number * (row + 1),
                        .Spec = "An item with a text of some length"});
    SumTotals(*invoice);
    StoreRecord(invoice);
  }
}

// A form with twenty fields, a label for each, and seven columns of rows.
Record<DocVc> InvoiceForm() {
  Record<DocVc> form(DocVc{.Code = "INVOICE"});
  const auto add = [&](std::int16_t kind, int left, int top, std::int16_t code, std::int16_t align, int width = 70) {
    AddRow(*form, {.Kind = kind,
                   .Left = left,
                   .Top = top,
                   .Right = left + width,
                   .Bottom = top + 14,
                   .Text = "A label",
                   .Align = align,
                   .RowStep = 14,
                   .FieldCode = code});
  };
  int place = 0;
  for (const int code : {2, 62, 64, 73, 74, 77, 79, 81, 82, 83, 88, 109, 152, 153, 220, 221, 222, 300, 311, 315}) {
    add(FormElement::text, 30 + place % 4 * 140, 30 + place / 4 * 70, 0, alignLeft);
    add(FormElement::field, 90 + place % 4 * 140, 30 + place / 4 * 70, code, alignLeft);
    place++;
  }
  for (int left = 30; const int code : {8, 14, 13, 20, 15, 16, 18}) {
    const int width = code == 14 ? 215 : 50; // wide enough for the item's text on one line
    add(FormElement::field, left, 400, code, left < 200 ? alignLeft : alignRight, width);
    left += width + 5;
  }
  return form;
}

void PrintInvoices(int count) {
  RunBatch(DocType::invoice, ":" + std::to_string(count), [](RcVc &spec) { spec.SelMode = 2; });
}

void DrawWithQt(const desk::ScreenlessPrint &print, const std::filesystem::path &file) {
  constexpr int dots = 600, points = 72;
  QPrinter printer(QPrinter::HighResolution);
  printer.setOutputFileName(QString::fromStdString(file.string()));
  printer.setResolution(dots);
  QPainter painter(&printer);
  QFont font(QStringLiteral("Times New Roman"));
  font.setPixelSize(12 * dots / points);
  painter.setFont(font);
  for (const auto &page : print.pages) {
    if (page != print.pages.front()) printer.newPage();
    for (const desk::DrawnText &text : page->texts)
      painter.drawText(text.at.x * dots / points, text.at.y * dots / points, QString::fromLatin1(text.text));
  }
}

long PeakKilobytes() {
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  return usage.ru_maxrss;
}

} // namespace

int main(int count, char **arguments) {
  Company company;
  JoinTables();
  MakeInvoices();
  PrintAllOn(InvoiceForm());
  company.screen.printers.toFile = true;
  PrintInvoices(invoices); // records the texts that DrawWithQt draws

  setenv("QT_QPA_PLATFORM", "offscreen", 1);
  const auto qt = desk::OpenQtDesktop(count, arguments);
  auto &screen = company.screen;
  desk::Desktop printing{screen.loop,  screen.network, screen.machine, screen.windows,
                         screen.menus, screen.dialogs, qt->printers};
  desktop = &printing;
  SavePageSetup(DocType::invoice, desk::PrintToFile(company.screen.folder / "OURS.pdf"));

  const double theirs =
      Seconds([&] { DrawWithQt(*company.screen.printers.jobs.at(0), company.screen.folder / "QT.pdf"); });
  PrintInvoices(invoices / 10);
  const long before = PeakKilobytes();
  const double ours = Seconds([] { PrintInvoices(invoices); });
  const long grown = PeakKilobytes() - before;
  PrintComparison("1,000 invoices into a PDF / twice Qt's drawing", ours, 2 * theirs);
  std::printf("%-52s %11ld kB\n", "  memory beyond that for 100 invoices", grown);
  desktop = &company.screen.interface;
}
