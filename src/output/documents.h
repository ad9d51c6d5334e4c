// Writes printed documents, such as invoices, to paper, a window or a line printer. A document is drawn element by
// element, in boxes of points from the top left of the page:
//
//   if (!RepDocOpen(-36, false, "Invoice 10001", "")) return;
//   RepDocStartPage({});
//   RepDocText("Invoice", box, style, {}, alignLeft, false);
//   RepDocEndPage();
//   RepDocClose();
//
// While a server works for a client, these calls go to the client, which draws the document.
#pragma once

#include "core/pictures.h"
#include "registers/StyleVc.h"
#include "values/Medium.h"

#include <functional>
#include <memory>

// For texts in the rows of a form: the text is drawn row * height further down.
struct FormRow {
  int row = 0, height = 0; // points
};
// The page length of a line printer.
struct LinePrinterPage {
  std::int16_t lines = 66, spare1 = 0, spare2 = 0;
  bool formFeed = true; // sent at the end of the page
};
// Who the document goes to. A server sends this to the client at the end of the document.
struct DocumentRecipient {
  Str<20> number;
  Str<60> name;
  Str<20> number2;
};

class DocumentCalls {
public:
  virtual ~DocumentCalls() = default;

  virtual bool open(int document, bool ask, std::string_view title, std::string_view destination) = 0;
  virtual void close(const DocumentRecipient &recipient) = 0;
  virtual void startPage(std::string_view code) = 0;
  virtual void endPage() = 0;
  virtual void pageLines(const LinePrinterPage &page) = 0;

  virtual void text(std::string_view text, const FormBox &box, const StyleVc &style, FormRow row, int alignment,
                    bool clip) = 0;
  virtual void line(const FormBox &box, const m4val &width) = 0;
  virtual void frame(const FormBox &box, const m4val &width) = 0;
  virtual void picture(Handle bitmap, const FormBox &box, bool stretch, int medium) = 0;
  virtual void eps(Handle eps, const FormBox &box, const FormBox &bounds, std::string_view file) = 0;
  virtual void stamp(int languageText) = 0;
  virtual void stampOption(int form, int width, int height) = 0;
};

// Draws on this computer's printers and windows. A client also uses it for the documents that its server sends.
DocumentCalls &LocalDocument();
inline DocumentCalls *clientDocument = nullptr; // set while a client is served (serving.h)

extern DocumentRecipient documentRecipient; // for the document that is being printed

// The destination is empty for the printer, a port such as "LPT1" for a line printer, or "S" for a window. A "K" in
// front marks a cash-register printer. Returns false when the destination cannot be opened, or the user cancels the
// dialog.
bool RepDocOpen(int document, bool ask, std::string_view title, std::string_view destination);
void RepDocClose();
void RepDocStartPage(std::string_view code);
void RepDocEndPage();
void RepDocPageLines(const LinePrinterPage &page);

// The values of `alignment` are in core/printing.h.
void RepDocText(std::string_view text, const FormBox &box, const StyleVc &style, FormRow row, int alignment, bool clip);
void RepDocLine(const FormBox &box, const m4val &width); // from the top left to the bottom right
void RepDocFrame(const FormBox &box, const m4val &width);
void RepDocPicture(Handle bitmap, const FormBox &box, bool stretch, int medium);
void RepDocEps(Handle eps, const FormBox &box, const FormBox &bounds,
               std::string_view file); // only printed by PostScript devices
void RepDocStamp(int languageText);    // prints a large pale text across the page
void RepDocStampOption(int form, int width, int height);

// All documents that are printed while a DocumentBatch exists belong to it. A batch that is made inside another one
// joins it. The user is asked for the printer only once. On paper each document is a print job of its own. When the
// user prints to a file, all documents go into one file, which is written at the end of the batch, or not at all.
class DocumentBatch {
public:
  // With `askPrinter` the user is asked for the printer even when no form requires it. With Medium::window the
  // documents are only shown: all pages are in one window, whatever printer their forms name, and the documents are not
  // marked as printed.
  explicit DocumentBatch(bool askPrinter = false, int medium = Medium::printer);
  ~DocumentBatch();
  DocumentBatch(const DocumentBatch &) = delete;

  void end() const;      // call it when a document has failed: the documents after it are not printed
  bool hasEnded() const; // whether end() was called, or the user has pressed Esc
  // Data that the documents of the batch share, such as their forms. The code that draws them sets it; it is freed with
  // the batch.
  static std::shared_ptr<void> &Common();
  // Notes a printed document for the log, which gets one line for the whole batch.
  static void NotePrinted(std::string_view title);
  // Calls `work` when the document has been printed, so that it can mark the record as printed. For paper this is at
  // once, for a file at the end of the batch. If the document is only shown in a window, `work` is never called.
  static void WhenPrinted(std::function<void()> work);
  // Shows a message about the documents when the batch ends: only once, however many documents ask for it.
  static void TellAtEnd(int message);

  struct State;
  // The outermost batch. On a server, each request of a client has its own (serving.h).
  static inline State *open = nullptr;

private:
  std::unique_ptr<State> own_; // only the outermost batch has it
};

// For the form designer and the preview: draw in the current window.
void FormDrawFrame(const FormBox &box, const m4val &width);
void FormDrawLine(const FormBox &box);
