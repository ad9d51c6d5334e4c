// How a server sends reports and documents to a client: each call of the report writer becomes an operation, and many
// operations are sent together in a chunk. The client repeats the calls on its own printer or window (replay.h).
#pragma once

#include "database/network/codec.h"
#include "output/calls.h"
#include "output/documents.h"

#include <functional>

class ReportStream final : public ReportCalls, public DocumentCalls {
public:
  struct Receiver {
    // Sends a chunk. Returns false if the client wants no more: the report is then broken off.
    std::function<bool(const MessageWriter &chunk)> take;
    int platformCode = 0;
    bool foreign = false; // the client has another byte order and character set
    // Whether this client gets a reply when the report ends. It gets one if its own user has started the report, but
    // not if it only prints the report for another user.
    bool waits = false;
  };
  explicit ReportStream(Receiver receiver) : receiver_(std::move(receiver)), chunk_(receiver_.foreign) {}

  void flush(); // sends what has been written so far

  void start(std::string_view title, bool columns) override;
  void end() override;
  void clearHeader() override;
  void headerLeft(int line, std::string_view text) override;
  void headerRight(int line, std::string_view text) override;
  void headerDone() override;
  void beginLine(int height) override;
  void lineFeed(int height) override;
  void text(const Place &place, std::string_view text, bool coded) override;
  void languageText(const Place &place, int number) override;
  void value(const Place &place, const FieldValue &value, bool coded) override;
  void rule(int lastColumn, int pen) override;
  void ruleBetween(int column, int lastColumn, int pen) override;
  void pageBreak(bool last) override;
  void fileText(std::string_view text) override;
  void endFileLine() override;
  void nextFile(int number) override;
  void statusText(std::string_view text, int line) override;
  int platformCode() override { return receiver_.platformCode; }
  void pageSetup(const desk::PageSetup &setup) override;

  bool open(int document, bool ask, std::string_view title, std::string_view destination) override;
  void close(const DocumentRecipient &recipient) override;
  void startPage(std::string_view code) override;
  void endPage() override;
  void pageLines(const LinePrinterPage &page) override;
  void text(std::string_view text, const FormBox &box, const StyleVc &style, FormRow row, int alignment,
            bool clip) override;
  void line(const FormBox &box, const m4val &width) override;
  void frame(const FormBox &box, const m4val &width) override;
  void picture(Handle bitmap, const FormBox &box, bool stretch, int medium) override;
  void eps(Handle eps, const FormBox &box, const FormBox &bounds, std::string_view file) override;
  void stamp(int languageText) override;
  void stampOption(int form, int width, int height) override;

private:
  // add() collects operations, so that many are sent to the client together. send() adds one and sends them all.
  template <class Operation> void add(Operation operation);
  template <class Operation> void send(Operation operation);
  template <class Operation> void finishWith(Operation operation);
  bool receiverFormats() const;
  str255 portable(std::string_view coded) const;

  const Receiver receiver_;
  MessageWriter chunk_;
  bool refused_ = false;
};
