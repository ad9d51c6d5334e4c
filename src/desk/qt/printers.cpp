#include "desk/qt/printers.h"

#include "desk/paths.h"
#include "desk/qt/surface.h"

#include <QFile>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <QProcess>
#include <QTemporaryFile>

#include <map>

namespace desk {
namespace {

constexpr int resolution = 600;
constexpr qreal leastMargin = 12; // points, also in a file, so that forms come out alike
constexpr char mark[] = "page setup 1";
constexpr int queueLimit = 15000; // milliseconds that the print queue may take for a job

// ---- the user's choice, as text ---------------------------------------------------------------------------------

struct Choice {
  QString printer; // empty: the default one
  QString file;    // a PDF instead of paper
  QPageSize::PageSizeId paper = QPageSize::A4;
  bool landscape = false;
  int copies = 1;
  int sides = QPrinter::DuplexNone;
};

Choice ChoiceOf(const PageSetup &setup) {
  const QStringList lines = QString::fromStdString(setup.data).split(QLatin1Char('\n'));
  Choice choice;
  if (lines.first() != QLatin1String(mark)) return choice;
  std::map<QString, QString> values;
  for (const QString &line : lines) values[line.section(QLatin1Char('='), 0, 0)] = line.section(QLatin1Char('='), 1);
  choice.printer = values[QStringLiteral("printer")];
  choice.file = values[QStringLiteral("file")];
  for (int id = 0; id <= QPageSize::LastPageSize; id++)
    if (QPageSize::key(QPageSize::PageSizeId(id)) == values[QStringLiteral("paper")])
      choice.paper = QPageSize::PageSizeId(id);
  choice.landscape = values[QStringLiteral("landscape")] == QLatin1String("1");
  choice.copies = std::clamp(values[QStringLiteral("copies")].toInt(), 1, 99);
  choice.sides = std::clamp(values[QStringLiteral("sides")].toInt(), 0, int(QPrinter::DuplexShortSide));
  return choice;
}

PageSetup SetupOf(const Choice &choice) {
  QString text = QLatin1String(mark);
  const auto add = [&](const char *name, const QString &value) {
    text += QStringLiteral("\n%1=%2").arg(QLatin1String(name), value);
  };
  add("printer", choice.printer);
  add("file", choice.file);
  add("paper", QPageSize::key(choice.paper));
  add("landscape", QString::number(choice.landscape));
  add("copies", QString::number(choice.copies));
  add("sides", QString::number(choice.sides));
  return {text.toStdString()};
}

bool Ask(Conversation &conversation, Choice &choice) {
  QPrinter printer(QPrinter::HighResolution);
  if (!choice.printer.isEmpty()) printer.setPrinterName(choice.printer);
  if (!choice.file.isEmpty()) printer.setOutputFileName(choice.file);
  printer.setPageSize(QPageSize(choice.paper));
  printer.setPageOrientation(choice.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
  printer.setCopyCount(choice.copies);
  printer.setDuplex(QPrinter::DuplexMode(choice.sides));
  QPrintDialog dialog(&printer, conversation.owner());
  dialog.setOptions(QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintShowPageSize);
  if (conversation.hold(dialog) != QDialog::Accepted) return false;
  choice.file = printer.outputFormat() == QPrinter::PdfFormat ? printer.outputFileName() : QString();
  choice.printer = choice.file.isEmpty() ? printer.printerName() : QString();
  choice.paper = printer.pageLayout().pageSize().id();
  choice.landscape = printer.pageLayout().orientation() == QPageLayout::Landscape;
  choice.copies = printer.copyCount();
  choice.sides = printer.duplex();
  return true;
}

// A file that is there already stays: the next one gets a number.
QString FreeName(const QString &file) {
  const QString name = file.endsWith(QLatin1String(".pdf"), Qt::CaseInsensitive) ? file.chopped(4) : file;
  QString free = name + QStringLiteral(".pdf");
  for (int n = 2; QFile::exists(free); n++) free = QStringLiteral("%1 %2.pdf").arg(name).arg(n);
  return free;
}

// ---- a job --------------------------------------------------------------------------------------------------------

class Job final : public PrintJob, private PainterSurface {
public:
  Job(Bytes title, const Choice &choice, bool asked, Dialogs &dialogs)
      : PainterSurface(Medium::paper), choice_(choice), asked_(asked), dialogs_(dialogs), printer_(QPrinter::HighResolution) {
    QMarginsF margins(leastMargin, leastMargin, leastMargin, leastMargin);
    if (choice.file.isEmpty()) {
      margins = margins | QPrinter(QPrinterInfo::printerInfo(choice.printer)).pageLayout().minimumMargins();
      spool_.open();
    }
    printer_.setOutputFormat(QPrinter::PdfFormat);
    printer_.setOutputFileName(choice.file.isEmpty() ? spool_.fileName() : choice.file);
    printer_.setResolution(resolution);
    printer_.setDocName(TextOf(title));
    printer_.setPageLayout({QPageSize(choice.paper), choice.landscape ? QPageLayout::Landscape : QPageLayout::Portrait,
                            margins, QPageLayout::Point});
  }

  ~Job() override { finish(); }

  bool finish() override {
    if (!painter_.isActive()) return !refused_;
    painter_.end();
    if (!isComplete()) {
      QFile::remove(printer_.outputFileName());
      return false;
    }
    return !choice_.file.isEmpty() || queue();
  }

  int dotsPerInchX() override { return printer_.logicalDpiX(); }
  int dotsPerInchY() override { return printer_.logicalDpiY(); }
  Point printable() override { return {printer_.width(), printer_.height()}; }

  void beginPage() override {
    if (painter_.isActive())
      printer_.newPage();
    else if (!refused_)
      refused_ = !painter_.begin(&printer_); // opens the first page
    onPage_ = painter_.isActive();
  }
  void endPage() override {
    clip({});
    onPage_ = false;
  }
  void cancel() override {
    if (!painter_.isActive()) return;
    painter_.end();
    QFile::remove(printer_.outputFileName());
  }
  Surface &page() override { return *this; }
  bool isFile() override { return !choice_.file.isEmpty(); }
  std::optional<PageSetup> answer() override { return asked_ ? std::optional(SetupOf(choice_)) : std::nullopt; }

private:
  QPainter *painter() override { return onPage_ && painter_.isActive() ? &painter_ : nullptr; }

  // Qt does not tell when the disk is full.
  bool isComplete() const {
    QFile file(printer_.outputFileName());
    return file.open(QIODevice::ReadOnly) && file.seek(file.size() - 6) && file.readAll() == "%%EOF\n";
  }

  bool queue() {
    static const char *const sides[] = {"one-sided", "one-sided", "two-sided-long-edge", "two-sided-short-edge"};
    QProcess lp;
    QStringList options{QStringLiteral("-n"), QString::number(choice_.copies),
                        QStringLiteral("-t"), printer_.docName(),
                        QStringLiteral("-o"), QStringLiteral("sides=") + QLatin1String(sides[choice_.sides])};
    if (!choice_.printer.isEmpty()) options << QStringLiteral("-d") << choice_.printer;
    lp.start(QStringLiteral("lp"), options << QStringLiteral("--") << spool_.fileName());
    if (lp.waitForFinished(queueLimit) && lp.exitCode() == 0) return true;
    const QString reason = QString::fromLocal8Bit(lp.readAllStandardError()).trimmed();
    dialogs_.error(BytesOf(reason.isEmpty() ? lp.errorString() : reason));
    return false;
  }

  Choice choice_;
  bool asked_;
  Dialogs &dialogs_;
  QTemporaryFile spool_;
  QPrinter printer_;
  QPainter painter_;
  bool onPage_ = false;
  bool refused_ = false; // the file could not be made
};

} // namespace

PageSetup PrintToFile(const std::filesystem::path &pdf) {
  Choice choice;
  choice.file = QString::fromStdString(pdf.string());
  return SetupOf(choice);
}

bool ChoosePrinter(Conversation &conversation, PageSetup &setup) {
  Choice choice = ChoiceOf(setup);
  if (!Ask(conversation, choice)) return false;
  setup = SetupOf(choice);
  return true;
}

std::unique_ptr<PrintJob> QtPrinters::start(Bytes title, const PageSetup &setup, bool ask) {
  Choice choice = ChoiceOf(setup);
  if (!choice.printer.isEmpty() && QPrinterInfo::printerInfo(choice.printer).isNull())
    choice.printer.clear(); // removed
  const bool nowhere = choice.file.isEmpty() && QPrinterInfo::defaultPrinter().isNull() && choice.printer.isEmpty();
  if (ask || nowhere) { // without a printer the user can still choose a file
    if (!Ask(conversation_, choice)) return nullptr;
  } else if (!choice.file.isEmpty()) {
    choice.file = FreeName(choice.file);
  }
  if (IsDatabaseFile(choice.file.toStdString())) {
    dialogs_.error("A database cannot be replaced. Choose another name");
    return nullptr;
  }
  return std::make_unique<Job>(title, choice, ask || nowhere, dialogs_);
}

} // namespace desk
