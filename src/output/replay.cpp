/*
 * Carries out the output operations that a server sends, on this client's own report and document
 * output. Replay keeps what is open from one chunk to the next. For each chunk, carryOut() makes
 * an Operations object, which reads a number, decodes the operands and calls the run() for that
 * type. Replay::expect() has to come first, as it sets which medium and files the server may use.
 * If the user breaks off or a chunk cannot be read, breakOff() closes what is open.
 */
#include "output/replay.h"

#include "core/userbreak.h"
#include "output/needs.h"
#include "output/runs.h"
#include "output/streamitems.h"
#include "output/textfile.h"

using namespace stream;

namespace {

constexpr int highestLine = 1000, mostPageLines = 1000;
// The server may send at most so many bytes for one picture.
constexpr std::size_t largestPicture = largestEps + Eps::pieceSize;

// A height outside the range is cut to its nearest end and the line is still used: 1500 becomes
// 1000, and -1500 becomes -1000.
int Height(int height) { return std::clamp(height, -highestLine, highestLine); }

// False for elements far larger than any paper. These are left out, as drawing them would take very long.
bool Fits(const FormBox &box, const m4val &penOrFont = {}) {
  constexpr double largestPaper = 5000, widest = 500; // points
  const auto within = [](const m4val &points, double most) { return std::abs(M4ValToReal(points)) <= most; };
  return within(penOrFont, widest) &&
         std::ranges::all_of(std::array{box.top, box.left, box.bottom, box.right},
                             [&](const m4val &edge) { return within(edge, largestPaper); });
}

OwnedHandle HandleOf(const Blob &blob) {
  return OwnedHandle(M4HandleFrom(blob.bytes.data(), static_cast<std::int32_t>(blob.bytes.size())));
}

} // namespace

// Carries out what the server has sent, operation by operation. An operation that comes at the wrong time is ignored,
// such as a text before its report has begun.
class Operations {
public:
  Operations(Replay &replay, MessageReader &chunk) : replay_(replay), chunk_(chunk) {}

  // Carries out the next operation. An operation with an unknown number is skipped.
  void next() {
    std::int16_t number = 0;
    chunk_(number);
    const bool inReport = replay_.report_, inDocument = replay_.document_, onPage = replay_.page_;
    // The lists are tried in turn until one has the number, and the second argument tells whether
    // that operation counts now. So a StartPage on an open page is read but not run. The types in
    // the last list never run.
    oneOf<Text, Amount, BeginLine, LineFeed, Date, LanguageText, Moment, Rule, RuleBetween, PageBreak, End, ClearHeader,
          HeaderLeft, HeaderRight, HeaderDone, StatusText, FileText, EndFileLine, NextFile, FormatSection>(number,
                                                                                                           inReport) ||
        oneOf<FormText, FormLine, FormFrame, Bitmap, Stamp, EpsPiece, LastEpsPiece, EndPage>(number, onPage) ||
        oneOf<StartPage>(number, inDocument && !onPage) || oneOf<StampOption, CloseDocument>(number, inDocument) ||
        oneOf<Start>(number, !inDocument) || oneOf<OpenDocument>(number, !inReport && !onPage) ||
        oneOf<PageSetup, PageLines>(number, true) ||
        oneOf<ForeignPicture, ForeignPicturePiece, LastForeignPicturePiece>(number, false);
  }

private:
  template <class... Kinds> bool oneOf(std::int16_t number, bool counts) {
    return ((number == Kinds::number && (read<Kinds>(counts), true)) || ...);
  }
  // Reads the operands even when the operation does not count, as the next number in the chunk
  // comes after them. A type without a run() is read and dropped, and an operation whose reading
  // failed is not run.
  template <class Kind> void read(bool counts) {
    Kind operation{};
    operation.items(chunk_);
    if constexpr (requires { run(operation); })
      if (counts && !chunk_.failed()) run(operation);
  }

  // ---- reports
  void run(const Start &start) {
    const int medium = start.spec.Media;
    // The server's settings replace currentRun, so their medium is checked against the one the
    // user asked for. If the user asked for a window and the server names a file, the report goes
    // to the window.
    const bool allowed = medium == replay_.askedMedium_ || medium == Medium::window || medium == Medium::printer;
    currentRun = start.spec;
    if (!allowed || medium == replyText) currentRun.Media = Medium::window;
    replay_.report_ = true;
    report_.start(start.title, true);
  }
  void run(const End &) {
    report_.end();
    // The server waits to hear whether the exported file is complete. This is only known once the file is closed.
    if (replay_.isExport_) CloseOutputFile();
    replay_.report_ = formats.grouping = convertFileCodes = false;
  }
  void run(const PageSetup &setup) { report_.pageSetup({setup.operand.bytes}); }

  void run(const ClearHeader &) { report_.clearHeader(); }
  void run(const HeaderLeft &header) { report_.headerLeft(header.line, header.text); }
  void run(const HeaderRight &header) { report_.headerRight(header.line, header.text); }
  void run(const HeaderDone &) { report_.headerDone(); }

  void run(const BeginLine &line) { report_.beginLine(Height(line.operand)); }
  void run(const LineFeed &line) { report_.lineFeed(Height(line.operand)); }
  void run(const PageBreak &page) { report_.pageBreak(page.operand); }
  void run(const Rule &rule) { report_.rule(rule.lastColumn, rule.pen); }
  void run(const RuleBetween &rule) { report_.ruleBetween(rule.column, rule.lastColumn, rule.pen); }

  void run(const Text &text) {
    convertFileCodes = text.fileCodes;
    report_.text(text.at.place(), text.text, text.coded);
  }
  void run(const LanguageText &text) { report_.languageText(text.at.place(), text.text); }
  void run(const Date &date) { report_.value(date.at.place(), date.date, false); }
  void run(const Moment &moment) { report_.value(moment.at.place(), moment.stamp, false); }
  void run(const Amount &amount) {
    report_.value(amount.at.place(), {amount.amount, static_cast<FieldType>(std::int16_t{amount.type})}, false);
  }

  // ---- text files
  void run(const StatusText &status) { report_.statusText(status.text, status.line); }
  void run(const FileText &text) {
    convertFileCodes = text.fileCodes;
    report_.fileText(text.text);
  }
  void run(const EndFileLine &) { report_.endFileLine(); }
  void run(const FormatSection &) { WriteFormatSection(); }
  // Begins the next file. The server may do this only for an export that writes several files.
  void run(const NextFile &file) {
    chunk_.require(replay_.severalFiles_);
    if (replay_.severalFiles_) report_.nextFile(file.operand);
  }

  // ---- documents
  void run(const OpenDocument &open) {
    // Closes a document that is still open at another printer or window.
    if (open.destination != replay_.destination_) replay_.closeDocument();
    // The server must not make this client write a file.
    currentRun.Media = Medium::printer;
    // Set before open(), so that closeDocument() also closes a document whose opening failed. Such
    // a failure sets userBreak, which ends the loop in carryOut().
    replay_.document_ = true;
    replay_.destination_ = open.destination;
    if (!document_.open(open.document, open.ask, open.title, open.destination)) userBreak = true;
  }
  void run(const CloseDocument &close) {
    // closeDocument() hands this global to close(), so it must be set first.
    documentRecipient = close.recipient;
    replay_.closeDocument();
  }
  void run(const StartPage &page) {
    replay_.page_ = true;
    document_.startPage(page.operand);
  }
  void run(const EndPage &) {
    replay_.page_ = false;
    document_.endPage();
  }
  void run(const PageLines &lines) {
    chunk_.require(lines.page.lines <= mostPageLines);
    if (!chunk_.failed()) document_.pageLines(lines.page);
  }

  void run(const FormText &text) {
    // Tests the box where its row puts it. With a row height of 60 points, row 100 is 6000 points
    // further on, so its text is left out even if the box itself starts at 0.
    if (Fits(text.box.moved(0, text.row * text.rowHeight), int{text.style.FontSize2}))
      document_.text(text.text, text.box, text.style, {text.row, text.rowHeight}, text.alignment, text.clip);
  }
  void run(const FormLine &line) {
    if (Fits(line.box, line.width)) document_.line(line.box, line.width);
  }
  void run(const FormFrame &frame) {
    if (Fits(frame.box, frame.width)) document_.frame(frame.box, frame.width);
  }
  void run(const Bitmap &bitmap) {
    if (Fits(bitmap.box)) document_.picture(HandleOf(bitmap.data).get(), bitmap.box, bitmap.stretch, currentRun.Media);
  }
  void run(const Stamp &stamp) { document_.stamp(stamp.operand); }
  void run(const StampOption &option) { document_.stampOption(option.form, option.width, option.height); }

  void run(const EpsPiece &piece) {
    // Piece 1 starts a new picture and drops what is left of one that was not completed.
    if (piece.place == 1) replay_.pieces_.clear();
    replay_.pieces_ += piece.data.bytes;
    chunk_.require(replay_.pieces_.size() <= largestPicture);
  }
  void run(const LastEpsPiece &piece) {
    // Joined, the pieces form one message with the items of an Eps, so they get a reader of their
    // own, and require() passes its failure on to the chunk. The exchange leaves pieces_ empty for
    // the next picture.
    const std::string whole = std::exchange(replay_.pieces_, {}) + piece.operand.bytes;
    MessageReader items(whole, chunk_.foreign());
    Eps eps{};
    eps.items(items);
    chunk_.require(!items.failed());
    if (!items.failed()) document_.eps(HandleOf(eps.text).get(), eps.box, eps.bounds, eps.file);
  }

  Replay &replay_;
  MessageReader &chunk_;
  ReportCalls &report_ = LocalReport();
  DocumentCalls &document_ = LocalDocument();
};

void Replay::expect(const RcVc &asked) {
  askedMedium_ = asked.Media;
  isExport_ = asked.ExportJobMark != 0;
  // Looks up the export by the number the user asked for, not by settings from the server. For a
  // report or an unknown number, severalFiles_ becomes false.
  const Run *run = isExport_ ? exports.find(asked.rn) : nullptr;
  severalFiles_ = run && run->severalFiles;
  brokenOff_ = false;
}

bool Replay::carryOut(MessageReader &chunk) {
  Operations operations(*this, chunk);
  while (!chunk.atEnd() && !userBreak && !brokenOff_) operations.next();
  if (userBreak || chunk.failed()) {
    // Stays set until the next expect(), so later chunks of the same run are not carried out and
    // carryOut() returns false for them.
    brokenOff_ = true;
    breakOff();
  }
  return !brokenOff_;
}

// Does nothing when all is closed, so a call after a complete run leaves userBreak as it was.
// Otherwise userBreak is set before anything is closed, as the output looks at it then:
// Printer::endPage() leaves out the footer.
void Replay::breakOff() {
  if (!isOpen()) return;
  userBreak = true;
  if (std::exchange(report_, false)) LocalReport().end();
  closeDocument();
  formats.grouping = convertFileCodes = false;
}

// The page has to end before its document. Each flag is cleared before the call it guards, so
// calling this again does nothing.
void Replay::closeDocument() {
  if (std::exchange(page_, false)) LocalDocument().endPage();
  if (std::exchange(document_, false)) LocalDocument().close(documentRecipient);
}
