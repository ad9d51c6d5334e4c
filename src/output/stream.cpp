/*
 * Turns the calls of the report writer into numbered operations, collects them in a chunk and
 * hands this to the receiver when it is long enough, or at once where the client should not wait,
 * as at the end of a page. The flag userBreak is shared with the rest of the program: a refused
 * chunk sets it, and add() then drops what follows. Whether values travel raw or as finished text
 * depends on formats.grouping, which start() sets, so start() has to come before the contents of a
 * report.
 */
#include "output/stream.h"

#include "core/userbreak.h"
#include "definitions/codedtexts.h"
#include "output/medium.h"
#include "output/runs.h"
#include "output/streamitems.h"
#include "output/textfile.h"

using namespace stream;

namespace {

constexpr std::size_t fullChunk = 10000; // bytes; a longer chunk is sent before the next operation is added

Blob BlobOf(Handle handle) {
  const auto bytes = HandleItems<const char>(handle);
  return {{bytes.begin(), bytes.end()}};
}

// Copies the bytes, as a field in a record may not be aligned for its type.
template <class T> T Copied(const FieldValue &value) {
  T copy;
  std::memcpy(static_cast<void *>(&copy), value.data(), sizeof copy);
  return copy;
}

} // namespace

// ---- chunks ---------------------------------------------------------------------------------------------------------

template <class Operation> void ReportStream::add(Operation operation) {
  if (refused_) userBreak = true; // the client wants no more output, even if userBreak was cleared since then
  if (userBreak) return;
  chunk_(Operation::number);
  operation.items(chunk_);
  // The size is tested after the operation was added, so an operation is not split between chunks.
  // With 9990 bytes waiting, one of 30 bytes makes 10020, and all of them are sent.
  if (chunk_.bytes().size() > fullChunk) flush();
}

template <class Operation> void ReportStream::send(Operation operation) {
  add(std::move(operation));
  flush();
}

template <class Operation> void ReportStream::finishWith(Operation operation) {
  // The end of a broken-off report is not sent to the client that waits for it: this client would take the report for
  // complete.
  if (!userBreak || !receiver_.waits) {
    // Written directly and not with add(), which would drop the end after a break. A client that
    // only prints for another user still gets it, unless it has refused a chunk itself.
    chunk_(Operation::number);
    operation.items(chunk_);
  }
  flush();
}

void ReportStream::flush() {
  if (chunk_.bytes().empty()) return;
  // The chunk is taken out first, so chunk_ is already empty while the receiver works. A refused
  // chunk is dropped and not offered again.
  const MessageWriter chunk = std::exchange(chunk_, MessageWriter(receiver_.foreign));
  if (refused_ || !receiver_.take(chunk)) refused_ = userBreak = true;
}

// Whether dates and amounts are sent unformatted, so that the client shows them in its own format. False for text
// files, whose format the export has set, and for clients with another character set.
bool ReportStream::receiverFormats() const { return formats.grouping && !receiver_.foreign; }
str255 ReportStream::portable(std::string_view coded) const {
  return receiverFormats() ? str255(coded) : ExpandCodedText(coded);
}

// ---- reports --------------------------------------------------------------------------------------------------------

void ReportStream::start(std::string_view title, bool) {
  // Has to be cleared before send(), or add() would drop the Start operation.
  userBreak = false;
  const MediumKind *medium = FindMedium(currentRun.Media);
  // Set before portable(title) is called, as receiverFormats() reads it. An unknown medium counts
  // as not meant for people, so its texts are sent expanded.
  formats.grouping = medium && medium->forPeople;
  send(Start{portable(title), currentRun});
}
void ReportStream::end() { finishWith(End{}); }
void ReportStream::pageSetup(const desk::PageSetup &setup) { add(PageSetup{{setup.data}}); }

void ReportStream::clearHeader() { add(ClearHeader{}); }
void ReportStream::headerLeft(int line, std::string_view text) { add(HeaderLeft{line, portable(text)}); }
void ReportStream::headerRight(int line, std::string_view text) { add(HeaderRight{line, portable(text)}); }
void ReportStream::headerDone() { add(HeaderDone{}); }

void ReportStream::beginLine(int height) { add(BeginLine{height}); }
void ReportStream::lineFeed(int height) { add(LineFeed{height}); }
void ReportStream::rule(int lastColumn, int pen) { add(Rule{lastColumn, pen}); }
void ReportStream::ruleBetween(int column, int lastColumn, int pen) { add(RuleBetween{column, lastColumn, pen}); }
void ReportStream::pageBreak(bool last) { add(PageBreak{last}); }

void ReportStream::text(const Place &place, std::string_view text, bool coded) {
  // The last operand is true only if the codes are still in the text. If portable() has expanded
  // them, the client must not look for codes again.
  add(Text{place, coded ? portable(text) : str255(text), convertFileCodes, coded && receiverFormats()});
}
void ReportStream::languageText(const Place &place, int number) { add(LanguageText{place, number}); }

void ReportStream::value(const Place &place, const FieldValue &value, bool coded) {
  // A value without data is treated as text, so that Copied() does not read from a null pointer.
  // The types ftDec4 and ftDec5 also go as text, although they may count as amounts.
  const FieldType type = value.data() && receiverFormats() ? value.type() : ftText;
  if (type == ftDate)
    add(Date{place, Copied<tLongDate>(value)});
  else if (type == ftStamp)
    add(Moment{place, Copied<TimeStamp>(value)});
  else if (IsAmountType(type) && type != ftDec4 && type != ftDec5)
    add(Amount{place, type, Copied<m4val>(value)});
  else
    text(place, value.shown(), coded);
}

// ---- text files -----------------------------------------------------------------------------------------------------

void ReportStream::fileText(std::string_view text) {
  // Relies on str255 keeping no more than its capacity: each step sends the next part. A text of
  // twice the capacity and 10 characters makes three operations, and an empty text makes none.
  for (std::size_t done = 0; done < text.size(); done += str255::capacity)
    add(FileText{text.substr(done), convertFileCodes});
}
void ReportStream::endFileLine() { add(EndFileLine{}); }
void ReportStream::nextFile(int number) { add(NextFile{number}); }
void ReportStream::statusText(std::string_view text, int line) { add(StatusText{text, line}); }

// ---- documents ------------------------------------------------------------------------------------------------------

bool ReportStream::open(int document, bool ask, std::string_view title, std::string_view destination) {
  userBreak = false;
  send(OpenDocument{document, ask, portable(title), destination});
  // As send() hands the operation over at once, a refusal is already known here. After an earlier
  // refusal, add() sets userBreak again and the result is false too.
  return !userBreak;
}
void ReportStream::close(const DocumentRecipient &recipient) {
  finishWith(CloseDocument{recipient});
  formats.grouping = false;
}
void ReportStream::startPage(std::string_view code) { add(StartPage{code}); }
void ReportStream::endPage() { send(EndPage{}); }
void ReportStream::pageLines(const LinePrinterPage &page) { send(PageLines{page}); }

void ReportStream::text(std::string_view text, const FormBox &box, const StyleVc &style, FormRow row, int alignment,
                        bool clip) {
  // FormText has no operand that marks coded text, so the codes are expanded for every client.
  add(FormText{ExpandCodedText(text), box, style, row.row, row.height, alignment, clip});
}
void ReportStream::line(const FormBox &box, const m4val &width) { add(FormLine{box, width}); }
void ReportStream::frame(const FormBox &box, const m4val &width) { add(FormFrame{box, width}); }
void ReportStream::picture(Handle bitmap, const FormBox &box, bool stretch, int medium) {
  add(Bitmap{BlobOf(bitmap), box, stretch, medium});
}
void ReportStream::stamp(int languageText) { add(Stamp{languageText}); }
void ReportStream::stampOption(int form, int width, int height) { add(StampOption{form, width, height}); }

void ReportStream::eps(Handle eps, const FormBox &box, const FormBox &bounds, std::string_view file) {
  // The operation is first written to a buffer of its own, in the client's byte order, and its
  // bytes are then cut up without regard to the fields.
  MessageWriter whole(receiver_.foreign);
  Eps{BlobOf(eps), {}, box, bounds, file}.items(whole);
  std::string_view rest = whole.bytes();
  // 4500 bytes give pieces 1 and 2 of 2000 bytes, and the last 500 go into LastEpsPiece. Exactly
  // 2000 bytes skip the loop, so the last piece is not empty.
  for (int place = 1; rest.size() > Eps::pieceSize; rest.remove_prefix(Eps::pieceSize))
    add(EpsPiece{place++, {std::string(rest.substr(0, Eps::pieceSize))}});
  send(LastEpsPiece{{std::string(rest)}});
}
