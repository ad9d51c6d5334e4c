// How printed documents get to where they go: paper, a window, a line printer. A document is drawn element by element, in
// boxes of points from the top left of the page:
//
//   if (!RepDocOpen(-36, false, "Invoice 10001", "")) return;
//   RepDocStartPage({});
//   RepDocText("Invoice", box, style, {}, alignLeft, false);
//   RepDocEndPage();
//   RepDocClose();
//
// While a client is served it does all of that.
#pragma once

#include "core/pictures.h"
#include "registers/StyleVc.h"
#include "values/Medium.h"

#include <functional>
#include <memory>

// A text in the rows of a form is drawn that much further down.
struct FormRow {
  int row = 0, height = 0; // points
};
// A page of characters.
struct LinePrinterPage {
  std::int16_t lines = 66, spare1 = 0, spare2 = 0;
  bool formFeed = true; // at its end
};
// Who the document goes to: the client's program keeps it.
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

DocumentCalls &LocalDocument();                 // a client carries out here what its server sends
inline DocumentCalls *clientDocument = nullptr; // of the workstation that is being served (serving.h)

extern DocumentRecipient documentRecipient; // of the document that is being printed

// The destination is empty for the printer, a port for a line printer, "S" for a window; "K" before it means a cash-register
// printer. False: it cannot be opened, or the user gave up.
bool RepDocOpen(int document, bool ask, std::string_view title, std::string_view destination);
void RepDocClose();
void RepDocStartPage(std::string_view code);
void RepDocEndPage();
void RepDocPageLines(const LinePrinterPage &page);

// Alignments are those of core/printing.h.
void RepDocText(std::string_view text, const FormBox &box, const StyleVc &style, FormRow row, int alignment, bool clip);
void RepDocLine(const FormBox &box, const m4val &width); // from the top left to the bottom right
void RepDocFrame(const FormBox &box, const m4val &width);
void RepDocPicture(Handle bitmap, const FormBox &box, bool stretch, int medium);
void RepDocEps(Handle eps, const FormBox &box, const FormBox &bounds,
               std::string_view file); // only for PostScript devices
void RepDocStamp(int languageText);    // large and pale across the page
void RepDocStampOption(int form, int width, int height);

// Documents that are printed in one go, for as long as this lives; one that begins meanwhile is part of it. The user is
// asked for the printer only once. On paper each document is a job of its own; a file takes all of them, and is complete
// when the batch ends, or is not written at all.
class DocumentBatch {
public:
  // Asks for the printer also when no form does. On the medium Window the user only looks: all pages stand in one window,
  // whatever printer their forms name, and nothing counts as printed.
  explicit DocumentBatch(bool askPrinter = false, int medium = Medium::printer);
  ~DocumentBatch();
  DocumentBatch(const DocumentBatch &) = delete;

  void end() const;      // a document has failed, so that those after it are not tried
  bool hasEnded() const; // also by Esc
  // What the documents of the batch have in common, such as their forms, for who draws them. It lives as long as the batch.
  static std::shared_ptr<void> &Common();
  // The log has one line for all that has been printed.
  static void NotePrinted(std::string_view title);
  // Work that depends on the documents so far being out: it is done now, or when their file is complete, or never.
  static void WhenPrinted(std::function<void()> work);
  // What the user should know of the documents: it is told once at the end, however many of them say it.
  static void TellAtEnd(int message);

  struct State;
  static inline State *open = nullptr; // a request that is served meanwhile has its own (serving.h)

private:
  std::unique_ptr<State> own_; // of the outermost one
};

// In the form designer, on its window.
void FormDrawFrame(const FormBox &box, const m4val &width);
void FormDrawLine(const FormBox &box);
