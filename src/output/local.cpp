// The part of the report writer that prints a report, shows it in a window, or writes it to a text file.
#include "core/services.h"
#include "core/userbreak.h"
#include "definitions/codedtexts.h"
#include "definitions/language.h"
#include "output/medium.h"
#include "output/needs.h"
#include "output/pagesetup.h"
#include "output/runs.h"
#include "output/writer.h"
#include "texts/Program.h"

namespace {

// The reply medium has no row here: start() finds no kind for it and makes no medium, and
// writing() picks reply_ instead.
constexpr MediumKind media[] = {
    // number, forPeople (thousands are separated), showsProgress, make
    {Medium::printer, true, true, NewPrinterMedium},
    {Medium::window, true, true, NewWindowMedium},
    {Medium::linePrinter, true, true, NewLinePrinterMedium},
    {Medium::textFile, false, true, NewTextFileMedium},
    {textInMemory, false, true, NewMemoryMedium},
    {addedTextInMemory, false, false, NewAddingMemoryMedium},
};

// Compares as unsigned char, because where char is signed an accented letter is negative and would
// pass for a control character. An empty text is plain.
bool IsPlain(std::string_view text) {
  return std::none_of(text.begin(), text.end(), [](unsigned char c) { return c < ' '; });
}
str255 InWords(std::string_view text) { return IsPlain(text) ? str255(text) : ExpandCodedText(text); }

// PagedMedium grows its header to the line number it gets and then indexes it, so a negative or
// huge number has to be stopped here.
bool IsHeaderLine(int line) { return line >= 0 && line < headerLines; }

class Local final : public ReportCalls {
public:
  void start(std::string_view title, bool columns) override {
    end(); // ends a report that was left open
    userBreak = false;
    const MediumKind *kind = FindMedium(currentRun.Media);
    formats.grouping = kind && kind->forPeople;
    // Leaves before RestMenus(true): without a medium, end() returns at once and would not enable
    // the menus again.
    if (!kind) return;
    RestMenus(true);
    if (kind->showsProgress) ShowProgressText(GetLangText(texts::Program::PreparingTheOutput));
    medium_ = kind->make();
    // A medium that refuses to start is kept, with userBreak set: writing() then returns silence_,
    // while end() still closes the medium and enables the menus.
    if (!medium_->start(InWords(title)))
      userBreak = true;
    else if (columns)
      medium_->setColumns(currentRun);
  }
  // Does nothing on a second call, since medium_ is null by then. It does not test userBreak, so a
  // report that was broken off is closed too.
  void end() override {
    if (!medium_) return;
    medium_->end();
    medium_.reset();
    CloseProgressWindow();
    RestMenus(false);
  }

  void clearHeader() override { writing().clearHeader(); }
  void headerLeft(int line, std::string_view text) override {
    if (IsHeaderLine(line) || line == goingOnLine) writing().headerLeft(line, InWords(text));
  }
  void headerRight(int line, std::string_view text) override {
    if (IsHeaderLine(line)) writing().headerRight(line, InWords(text));
  }
  void headerDone() override { writing().headerDone(); }

  void beginLine(int height) override { writing().beginLine(height); }
  void lineFeed(int height) override { writing().lineFeed(height); }
  void text(const Place &place, std::string_view text, bool coded) override {
    // Control characters are expanded only if the caller says that the text is coded. Other text
    // is passed on as it is, cut to the capacity of a str255.
    if (coded && !IsPlain(text)) return writing().text(place, ExpandCodedText(text));
    writing().text(place, text.substr(0, str255::capacity));
  }
  void languageText(const Place &place, int number) override { text(place, GetLangText(number), true); }
  void value(const Place &place, const FieldValue &value, bool coded) override {
    if (const auto plain = value.asItIs()) return text(place, *plain, coded);
    // The formatted form of a number or date is not expanded, even if the caller asks for coded
    // text.
    text(place, value.shown(), coded && IsTextType(value.type()));
  }
  void rule(int lastColumn, int pen) override { writing().rule(lastColumn, pen); }
  void ruleBetween(int column, int lastColumn, int pen) override { writing().ruleBetween(column, lastColumn, pen); }
  void pageBreak(bool last) override { writing().pageBreak(last); }

  void fileText(std::string_view text) override { writing().fileText(text); }
  void endFileLine() override { writing().endFileLine(); }
  void nextFile(int number) override { writing().nextFile(number); }
  void statusText(std::string_view text, int line) override {
    if (currentRun.Media == Medium::textFile) ShowStatusText(text, line);
  }

  int platformCode() override { return OwnPlatformCode; }
  void pageSetup(const desk::PageSetup &setup) override { pageSetupOfRun = setup; }

private:
  // The medium to write to now. Before start(), and after a report was broken off, nothing is written. Only the reply
  // to a command from another program (replyText) needs no start().
  ReportMedium &writing() {
    // Tested before userBreak and medium_, so neither can silence a reply.
    if (currentRun.Media == replyText) return *reply_;
    return medium_ && !userBreak ? *medium_ : silence_;
  }

  std::unique_ptr<ReportMedium> medium_;
  const std::unique_ptr<ReportMedium> reply_ = NewReplyMedium();
  ReportMedium silence_;
};

} // namespace

desk::PageSetup pageSetupOfRun;

const MediumKind *FindMedium(int number) {
  const auto *kind =
      std::find_if(std::begin(media), std::end(media), [&](const MediumKind &kind) { return kind.number == number; });
  return kind == std::end(media) ? nullptr : kind;
}

ReportCalls &LocalReport() {
  // Made on the first call and shared by later callers, so an unfinished report stays open between
  // calls until end() or the next start().
  static Local local;
  return local;
}
