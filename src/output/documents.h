// Writes documents, such as invoices, to paper, a window or a line printer:
//
//   if (!RepDocOpen(DocType::invoice, false, "Invoice 10001", "")) return;
//   RepDocStartPage({});
//   RepDocText("Invoice", box, style, {}, alignLeft, false);
//   RepDocEndPage();
//   RepDocClose();
//
// `box` is the area of the text on the page, in points from the top left corner.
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
  int row = 0, height = 0; // the number of the row, from 0, and the height of a row in points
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

// `destination` says where the document goes:
//
//   ""       to the printer
//   "LPT1"   to the line printer at this port
//   "KLPT1"  to the cash-register printer at this port
//   "S"      to a window
//
// Returns false if the destination cannot be opened, or if the user cancels the dialog.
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
// A server passes the EPS picture on to its client. Nothing is drawn on this computer.
void RepDocEps(Handle eps, const FormBox &box, const FormBox &bounds, std::string_view file);
void RepDocStamp(int languageText); // prints a large pale text across the page
void RepDocStampOption(int form, int width, int height);

// All documents that are printed while a DocumentBatch exists belong together: the user is asked for the printer only
// once, and a file gets all of them.
class DocumentBatch {
public:
  // With `askPrinter`, the user is asked for the printer even if no form requires it. With Medium::window, the
  // documents are only shown, and not marked as printed.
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
  // Calls `work` when the document has been printed, for example to mark the record as printed. Never calls it if the
  // batch only shows its documents (Medium::window).
  static void WhenPrinted(std::function<void()> work);
  // Shows a message about the documents when the batch ends: only once, however many documents ask for it.
  static void TellAtEnd(int message);

  struct State;
  // The batch to which printed documents now belong, or null. While a server works on the request of a client, it is
  // the batch of that request (serving.h).
  static inline State *open = nullptr;

private:
  // Null if the batch was made while another one existed: it has then joined that batch.
  std::unique_ptr<State> own_;
};

// For the form designer and the preview: draw in the current window.
void FormDrawFrame(const FormBox &box, const m4val &width);
void FormDrawLine(const FormBox &box);
