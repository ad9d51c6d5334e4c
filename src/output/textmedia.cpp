// Output without pages: text files, the clipboard, and replies to commands that other programs send as text. Columns,
// rules and headers are ignored.
#include "core/services.h"
#include "core/userbreak.h"
#include "messages/Reports.h"
#include "output/medium.h"
#include "output/needs.h"
#include "output/textfile.h"

namespace {

class TextFileMedium final : public ReportMedium {
public:
  bool start(std::string_view) override { return outputFile.isOpen(); }
  void end() override { outputFile.finish(!userBreak); }

  void text(const Place &, std::string_view text) override { outputFile.field(text); }
  void lineFeed(int) override { outputFile.endLine(); }

  void fileText(std::string_view text) override { outputFile.text(text); }
  void endFileLine() override { outputFile.endLine(); }
  void nextFile(int number) override {
    if (!userBreak) OpenOutboxFile(number);
  }
};

// ---- memory ---------------------------------------------------------------------------------------------------------

constexpr std::size_t largestText = 1 << 28;

std::string memory, reply;

class MemoryMedium : public ReportMedium {
public:
  explicit MemoryMedium(std::string &memory) : memory_(memory) {}

  void text(const Place &, std::string_view text) override { add(CutAtControlChar(text), "\t"); }
  void lineFeed(int) override { add({}, "\r"); }

protected:
  void add(std::string_view text, std::string_view separator) {
    if (memory_.size() + text.size() >= largestText) {
      ShowLangMessage(msg::NoMemoryForReport);
      userBreak = true;
      return;
    }
    memory_ += text;
    memory_ += separator;
  }

private:
  std::string &memory_;
};

// Collects the text, and puts it on the clipboard at the end: the user can paste it without opening a file.
class ClipboardMedium final : public MemoryMedium {
public:
  ClipboardMedium() : MemoryMedium(memory) {}

  void fileText(std::string_view text) override { add(text, {}); }
  void endFileLine() override { lineFeed(0); }
  void end() override {
    if (desktop && !userBreak) desktop->dialogs.setClipboard(memory);
  }
};

} // namespace

const std::string &TextInMemory() { return memory; }
std::string TakeReplyText() { return std::exchange(reply, {}); }

std::unique_ptr<ReportMedium> NewTextFileMedium() { return std::make_unique<TextFileMedium>(); }
std::unique_ptr<ReportMedium> NewMemoryMedium() {
  memory.clear();
  return NewAddingMemoryMedium();
}
std::unique_ptr<ReportMedium> NewAddingMemoryMedium() { return std::make_unique<ClipboardMedium>(); }
std::unique_ptr<ReportMedium> NewReplyMedium() { return std::make_unique<MemoryMedium>(reply); }
