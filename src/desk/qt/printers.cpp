#include "desk/qt/printers.h"

#include "desk/paths.h"
#include "desk/qt/surface.h"

#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QGroupBox>
#include <QLibrary>
#include <QLineEdit>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinter>
#include <QPrinterInfo>
#include <QProcess>
#include <QPushButton>
#include <QTemporaryFile>

#include <cstring>
#include <map>
#include <utility>

namespace desk {
namespace {

constexpr int resolution = 600;
constexpr qreal leastMargin = 12; // points
constexpr char mark[] = "page setup 1";
// Milliseconds that the print service may take to answer a question, and to accept a job.
constexpr int answerLimit = 2000, queueLimit = 15000;

// ---- the print service --------------------------------------------------------------------------------------------

// Checks whether the print service answers. If not, gives Qt a wrong address for it: with the right one, Qt would
// search for printers for minutes. The user can still print to a PDF file.
void AskPrintService() {
  QProcess status;
  status.start(QStringLiteral("lpstat"), {QStringLiteral("-a")}); // lpstat -r would answer even when the service hangs
  const bool silent = status.waitForStarted(answerLimit) && !status.waitForFinished(answerLimit);
  if (silent) {
    status.kill();
    status.waitForFinished(answerLimit);
  }
  using SetServer = void (*)(const char *);
  static const auto setServer =
      reinterpret_cast<SetServer>(QLibrary::resolve(QStringLiteral("cups"), 2, "cupsSetServer"));
  if (setServer) setServer(silent ? "/dev/null" : nullptr);
}

// ---- the user's choice, as text ---------------------------------------------------------------------------------

struct Choice {
  QString printer; // empty: the default printer
  QString file;    // the PDF to write instead of printing; empty: print
  QPageSize::PageSizeId paper = QPageSize::A4;
  bool landscape = false;
  int copies = 1;
  int sides = QPrinter::DuplexNone;
  QStringList options;             // other options of the printer: names and values in turn
  int firstPage = 0, lastPage = 0; // chosen for one job; 0: all pages
};

constexpr char optionMark[] = "option ";

Choice ChoiceOf(const PageSetup &setup) {
  const QStringList lines = QString::fromStdString(setup.data).split(QLatin1Char('\n'));
  Choice choice;
  if (lines.first() != QLatin1String(mark)) return choice;
  std::map<QString, QString> values;
  for (const QString &line : lines) values[line.section(QLatin1Char('='), 0, 0)] = line.section(QLatin1Char('='), 1);
  choice.printer = values[QStringLiteral("printer")];
  choice.file = values[QStringLiteral("file")].section(QChar(0), 0, 0); // a zero character ends the name
  for (int id = 0; id <= QPageSize::LastPageSize; id++)
    if (QPageSize::key(QPageSize::PageSizeId(id)) == values[QStringLiteral("paper")])
      choice.paper = QPageSize::PageSizeId(id);
  choice.landscape = values[QStringLiteral("landscape")] == QLatin1String("1");
  choice.copies = std::clamp(values[QStringLiteral("copies")].toInt(), 1, 99);
  choice.sides = std::clamp(values[QStringLiteral("sides")].toInt(), 0, int(QPrinter::DuplexShortSide));
  choice.firstPage = values[QStringLiteral("first page")].toInt();
  choice.lastPage = values[QStringLiteral("last page")].toInt();
  for (const auto &[name, value] : values)
    if (name.startsWith(QLatin1String(optionMark))) choice.options << name.mid(int(std::strlen(optionMark))) << value;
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
  if (choice.firstPage > 0) {
    add("first page", QString::number(choice.firstPage));
    add("last page", QString::number(choice.lastPage));
  }
  for (qsizetype i = 0; i + 1 < choice.options.size(); i += 2)
    add((optionMark + choice.options[i].toStdString()).c_str(), choice.options[i + 1]);
  return {text.toStdString()};
}

enum class Asked { setup, job };

// Shows the stored options when the user opens the printer's options in Qt's print dialog. confirmed() tells whether he
// has pressed OK there.
class PrinterOptions final : public QObject {
public:
  PrinterOptions(QPrintDialog &dialog, const Choice &choice, Asked asked, const QString &file)
      : QObject(&dialog), dialog_(dialog), paper_(QPageSize::name(choice.paper)), file_(file), asked_(asked) {
    if (const auto at = choice.options.indexOf(QLatin1String("number-up")); at >= 0) onSheet_ = choice.options[at + 1];
    qApp->installEventFilter(this);
  }
  bool confirmed() const { return confirmed_; }

private:
  bool eventFilter(QObject *object, QEvent *event) override {
    if (event->type() != QEvent::Show) return false;
    // In the page setup, hides the choice of pages, which is made for each print job. Qt shows it again and again, so
    // it is hidden at each Show event.
    auto *pages = dialog_.findChild<QWidget *>(QStringLiteral("gbPrintRange"));
    if (object == &dialog_ && asked_ == Asked::setup && pages) pages->hide();
    if (auto *name = dialog_.findChild<QLineEdit *>(QStringLiteral("filename")); object == &dialog_ && name)
      if (!file_.isEmpty()) name->setText(std::exchange(file_, {}));
    if (!object->inherits("QPrintPropertiesDialog")) return false;
    auto *options = static_cast<QDialog *>(object);
    if (!confirmed_) {
      choose(*options, "pageSizeCombo", paper_, Qt::MatchExactly);
      choose(*options, "pagesPerSheetCombo", onSheet_ + QLatin1String(" ("), Qt::MatchStartsWith);
    }
    // Hides the choice of margins, as forms have their own.
    for (auto *box : options->findChildren<QGroupBox *>())
      if (box->findChild<QWidget *>(QStringLiteral("leftMargin"))) box->hide();
    connect(options, &QDialog::accepted, this, [this] { confirmed_ = true; });
    return false;
  }

  static void choose(const QDialog &options, const char *name, const QString &text, Qt::MatchFlag match) {
    auto *box = options.findChild<QComboBox *>(QLatin1String(name));
    if (const int at = box ? box->findText(text, match) : -1; at >= 0) box->setCurrentIndex(at);
  }

  QPrintDialog &dialog_;
  QString paper_, onSheet_ = QStringLiteral("1");
  QString file_; // the name to propose; empty: Qt proposes one
  Asked asked_;
  bool confirmed_ = false;
};

// Qt's key for the options of CUPS printers
constexpr auto optionsOfPrinter = QPrintEngine::PrintEnginePropertyKey(0xfe00);

// Proposes a file name for a PDF: the title of the print job, in the folder that the user chose in the page setup.
QString FileFor(Bytes title, const QString &ofSetup) {
  QString name = TextOf(title).trimmed();
  for (QChar &letter : name)
    if (letter == QLatin1Char('/') || letter < QLatin1Char(' ')) letter = QLatin1Char('-');
  if (name.isEmpty()) return ofSetup;
  return (ofSetup.isEmpty() ? QDir::homePath() : QFileInfo(ofSetup).path()) + QLatin1Char('/') + name +
         QStringLiteral(".pdf");
}

bool Ask(Conversation &conversation, Choice &choice, Asked asked, Bytes title = {}) {
  const QString file = FileFor(title, choice.file);
  QPrinter printer(QPrinter::HighResolution);
  if (!choice.printer.isEmpty()) printer.setPrinterName(choice.printer);
  if (!choice.file.isEmpty()) printer.setOutputFileName(file);
  printer.setPageSize(QPageSize(choice.paper));
  printer.setPageOrientation(choice.landscape ? QPageLayout::Landscape : QPageLayout::Portrait);
  printer.setCopyCount(choice.copies);
  printer.setDuplex(QPrinter::DuplexMode(choice.sides));
  QPrintDialog dialog(&printer, conversation.owner());
  QAbstractPrintDialog::PrintDialogOptions offered =
      QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintShowPageSize;
  if (asked == Asked::job) offered |= QAbstractPrintDialog::PrintPageRange; // only for one job, not for the setup
  dialog.setOptions(offered);
  for (const char *notKept : {"colorMode", "reverse", "collate", "pagesRadioButton", "pagesLineEdit"})
    if (auto *widget = dialog.findChild<QWidget *>(QLatin1String(notKept))) widget->hide();
  if (asked == Asked::setup)
    for (auto *buttons : dialog.findChildren<QDialogButtonBox *>())
      if (QPushButton *button = buttons->button(QDialogButtonBox::Ok)) button->setText(QStringLiteral("OK"));
  const PrinterOptions options(dialog, choice, asked, file);
  if (conversation.hold(dialog) != QDialog::Accepted) return false;
  choice.file = printer.outputFormat() == QPrinter::PdfFormat ? printer.outputFileName() : QString();
  const QString before = std::exchange(choice.printer, choice.file.isEmpty() ? printer.printerName() : QString());
  // If the user has not confirmed the printer's options, Qt returns its defaults. So the stored paper is kept.
  if (options.confirmed()) choice.paper = printer.pageLayout().pageSize().id();
  choice.landscape = printer.pageLayout().orientation() == QPageLayout::Landscape;
  choice.copies = printer.copyCount();
  choice.sides = printer.duplex();
  const QStringList chosen = printer.printEngine()->property(optionsOfPrinter).toStringList();
  if (options.confirmed() || choice.printer != before)
    choice.options = chosen;
  else if (const auto at = chosen.indexOf(QLatin1String("page-set")); at >= 0) // the choice of odd or even pages
    choice.options << chosen.mid(at, 2);
  choice.firstPage = printer.fromPage();
  choice.lastPage = printer.toPage();
  return true;
}

// Never overwrites a file: when the name is taken, the new file gets a number.
QString FreeName(const QString &file) {
  const QString name = file.endsWith(QLatin1String(".pdf"), Qt::CaseInsensitive) ? file.chopped(4) : file;
  QString free = name + QStringLiteral(".pdf");
  for (int n = 2; QFile::exists(free); n++) free = QStringLiteral("%1 %2.pdf").arg(name).arg(n);
  return free;
}

// Whether the chosen printer does not exist any more, or there is no printer at all.
bool LeadsNowhere(const Choice &choice) {
  if (!choice.file.isEmpty()) return false;
  AskPrintService();
  return (choice.printer.isEmpty() ? QPrinterInfo::defaultPrinter() : QPrinterInfo::printerInfo(choice.printer))
      .isNull();
}

// ---- a job --------------------------------------------------------------------------------------------------------

class Job final : public PrintJob, private PainterSurface {
public:
  Job(Bytes title, const Choice &choice, bool asked, Margins wanted)
      : PainterSurface(Medium::paper), choice_(choice), asked_(asked), printer_(QPrinter::HighResolution) {
    QMarginsF margins(leastMargin, leastMargin, leastMargin, leastMargin);
    if (choice.file.isEmpty()) {
      if (wanted == Margins::ofPrinter)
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
    if (!painter_.isActive()) {
      if (leavesOut(1)) reason_ = "it has none of the chosen pages";
      return !refused_ && reason_.empty();
    }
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

  std::string refusal() override { return reason_; }

  void beginPage() override {
    if (leavesOut(++pages_)) return;
    if (painter_.isActive())
      printer_.newPage();
    else if (!refused_)
      refused_ = !painter_.begin(&printer_); // also opens the first page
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
  bool leavesOut(int page) const {
    return choice_.firstPage > 0 && (page < choice_.firstPage || page > choice_.lastPage);
  }

  QPainter *painter() override { return onPage_ && painter_.isActive() ? &painter_ : nullptr; }

  // Qt reports no error when the disk is full, so this checks whether the PDF has its end.
  bool isComplete() const {
    QFile file(printer_.outputFileName());
    return file.open(QIODevice::ReadOnly) && file.seek(file.size() - 6) && file.readAll() == "%%EOF\n";
  }

  bool queue() {
    static const char *const sides[] = {"one-sided", "one-sided", "two-sided-long-edge", "two-sided-short-edge"};
    QProcess lp;
    QStringList options{QStringLiteral("-n"), QString::number(choice_.copies),
                        QStringLiteral("-t"), printer_.docName(),
                        QStringLiteral("-o"), QStringLiteral("sides=") + QLatin1String(sides[choice_.sides]),
                        QStringLiteral("-o"), QStringLiteral("media=") + QPageSize::key(choice_.paper)};
    for (qsizetype i = 0; i + 1 < choice_.options.size(); i += 2)
      if (!choice_.options[i + 1].isEmpty())
        options << QStringLiteral("-o") << choice_.options[i] + QLatin1Char('=') + choice_.options[i + 1];
    if (!choice_.printer.isEmpty()) options << QStringLiteral("-d") << choice_.printer;
    lp.start(QStringLiteral("lp"), options << QStringLiteral("--") << spool_.fileName());
    if (lp.waitForFinished(queueLimit) && lp.exitCode() == 0) return true;
    const QString reason = QString::fromLocal8Bit(lp.readAllStandardError()).trimmed();
    reason_ = BytesOf(reason.isEmpty() ? lp.errorString() : reason);
    return false;
  }

  Choice choice_;
  bool asked_;
  std::string reason_; // why the job was refused
  QTemporaryFile spool_;
  QPrinter printer_;
  QPainter painter_;
  int pages_ = 0;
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
  AskPrintService();
  Choice choice = ChoiceOf(setup);
  if (!Ask(conversation, choice, Asked::setup)) return false;
  setup = SetupOf(choice);
  return true;
}

std::unique_ptr<PrintJob> StartJob(Bytes title, const PageSetup &setup, Margins margins) {
  return std::make_unique<Job>(title, ChoiceOf(setup), false, margins);
}

std::unique_ptr<PrintJob> StartUnattended(Bytes title, const PageSetup &setup, Margins margins) {
  Choice choice = ChoiceOf(setup);
  if (LeadsNowhere(choice)) return nullptr;
  if (!choice.file.isEmpty()) choice.file = FreeName(choice.file);
  return std::make_unique<Job>(title, choice, false, margins);
}

std::unique_ptr<PrintJob> QtPrinters::start(Bytes title, const PageSetup &setup, bool ask, Margins margins) {
  Choice choice = ChoiceOf(setup);
  // When the chosen printer does not exist any more the user is asked: pay slips must not come out on another one.
  // Without any printer he can still choose a file.
  const bool nowhere = LeadsNowhere(choice);
  // Keeps the print dialog from hanging when the print service is down.
  if (ask && !choice.file.isEmpty()) AskPrintService();
  if (ask || nowhere) {
    if (!Ask(conversation_, choice, Asked::job, title)) return nullptr;
  } else if (!choice.file.isEmpty()) {
    choice.file = FreeName(choice.file);
  }
  if (IsDatabaseFile(choice.file.toStdString())) {
    dialogs_.error("A database cannot be replaced. Choose another name");
    return nullptr;
  }
  return std::make_unique<Job>(title, choice, ask || nowhere, margins);
}

} // namespace desk
