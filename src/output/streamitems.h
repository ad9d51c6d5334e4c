// The operations by which a server sends reports to a client (docs/network.md), with their numbers and operands. They
// are defined once for stream.cpp, which writes them, and replay.cpp, which reads them.
#pragma once

#include "database/network/codec.h"
#include "output/calls.h"
#include "output/documents.h"

namespace stream {

// A number that is sent in two bytes.
class Word {
public:
  // Keeps the low 16 bits. Numbers from -32768 to 32767 are unchanged, but 40000 would become
  // -25536.
  Word(int number = 0) : number_(static_cast<std::int16_t>(number)) {}
  operator std::int16_t() const { return number_; }
  // Gives access to the stored number itself, so that code which fills a std::int16_t can fill a
  // Word.
  operator std::int16_t &() { return number_; }

private:
  std::int16_t number_;
};

// A Place in the form in which it is sent. The default argument lets a reader create an operation
// before it knows the operands.
struct Position {
  Position(const Place &place = {})
      : column(place.column), lastColumn(place.lastColumn), linkKind(place.linkKind), alignment(place.alignment),
        struck(place.struck), link(place.link) {}
  // Place is filled by position, so these values follow the order of its members, which differs
  // from the order below and from that on the wire.
  Place place() const { return {column, alignment, lastColumn, struck != 0, linkKind, link}; }
  // This call alone fixes the order on the wire, where link stands between linkKind and alignment.
  // Changing it changes the protocol for both sides.
  void items(auto &wire) { wire(column, lastColumn, linkKind, link, alignment, struck); }

  Word column, lastColumn, linkKind, alignment, struck;
  std::int32_t link;
};

void BoxItems(auto &wire, FormBox &box) { wire(box.left, box.top, box.right, box.bottom); }

// The number is not among the items: ReportStream writes it in front of them, as a reader needs it
// first to choose the type whose items() it calls. This holds for all operations below.
template <std::int16_t Number> struct WithoutOperands {
  static constexpr std::int16_t number = Number;
  void items(auto &) {}
};
// The number is part of the type, so BeginLine and LineFeed are different types although both have
// one Word as operand.
template <std::int16_t Number, class Operand> struct WithOperand {
  static constexpr std::int16_t number = Number;
  Operand operand;
  void items(auto &wire) { wire(operand); }
};

// ---- reports --------------------------------------------------------------------------------------------------------

struct Start {
  // ReportStream::start() copies currentRun into spec, so the client receives all settings of the
  // run along with the title.
  static constexpr std::int16_t number = 1;
  str255 title;
  RcVc spec;
  void items(auto &wire) { wire(title, spec); }
};
using End = WithoutOperands<12>;
using PageSetup = WithOperand<37, Blob>;

template <std::int16_t Number> struct HeaderText {
  static constexpr std::int16_t number = Number;
  Word line;
  str255 text;
  void items(auto &wire) { wire(line, text); }
};
using HeaderLeft = HeaderText<2>;
using HeaderRight = HeaderText<3>;
using ClearHeader = WithoutOperands<9>;
using HeaderDone = WithoutOperands<10>;

using BeginLine = WithOperand<5, Word>;  // operand: the height of the line
using LineFeed = WithOperand<6, Word>;   // operand: how far to move down
using PageBreak = WithOperand<11, bool>; // operand: true for the last page

struct Rule {
  static constexpr std::int16_t number = 7;
  Word lastColumn, pen;
  void items(auto &wire) { wire(lastColumn, pen); }
};
struct RuleBetween {
  static constexpr std::int16_t number = 8;
  Word column, lastColumn, pen;
  void items(auto &wire) { wire(column, lastColumn, pen); }
};

// If `coded` is true, the text still contains codes that the receiver has to expand in its own
// format. ReportStream sends false when it has expanded them itself.
struct Text {
  static constexpr std::int16_t number = 4;
  Position at;
  str255 text;
  bool fileCodes, coded;
  void items(auto &wire) {
    at.items(wire);
    wire(text, fileCodes, coded);
  }
};
struct LanguageText {
  static constexpr std::int16_t number = 14;
  Position at;
  Word text;
  // Lists the parts of the position one by one because lastColumn is not sent. Calling at.items()
  // here would add two bytes that the other side does not expect. After reading, lastColumn keeps
  // the value it had in the default Position.
  void items(auto &wire) { wire(at.column, at.linkKind, at.link, at.alignment, at.struck, text); }
};
struct Date {
  static constexpr std::int16_t number = 13;
  Position at;
  tLongDate date;
  void items(auto &wire) {
    at.items(wire);
    wire(date.day, date.month, date.year);
  }
};
struct Amount {
  static constexpr std::int16_t number = 15;
  Position at;
  Word type;
  m4val amount;
  void items(auto &wire) {
    at.items(wire);
    wire(type, amount);
    // Tested after the call above because, when reading, the type has only then arrived. When
    // writing, ReportStream::value() has already chosen this operation by the same test.
    wire.require(IsAmountType(static_cast<FieldType>(std::int16_t{type})));
  }
};
struct Moment {
  static constexpr std::int16_t number = 19;
  Position at;
  TimeStamp stamp;
  void items(auto &wire) {
    at.items(wire);
    // The number of parts is not sent, so both sides must agree on it. The reference lets a reader
    // store into the stamp.
    for (std::int16_t &part : stamp.parts) wire(part);
  }
};

// ---- text files -----------------------------------------------------------------------------------------------------

struct StatusText {
  static constexpr std::int16_t number = 16;
  str255 text;
  Word line;
  void items(auto &wire) { wire(text, line); }
};
// Holds one str255 at most. A longer text comes as several of these operations, and the line goes
// on until EndFileLine.
struct FileText {
  static constexpr std::int16_t number = 17;
  str255 text;
  bool fileCodes;
  void items(auto &wire) { wire(text, fileCodes); }
};
using FormatSection = WithoutOperands<18>;
using NextFile = WithOperand<34, Word>;
using EndFileLine = WithoutOperands<35>;

// ---- documents ------------------------------------------------------------------------------------------------------

struct OpenDocument {
  static constexpr std::int16_t number = 28;
  Word document;
  bool ask;
  str255 title, destination;
  void items(auto &wire) { wire(document, ask, title, destination); }
};
struct CloseDocument {
  static constexpr std::int16_t number = 30;
  DocumentRecipient recipient;
  void items(auto &wire) { wire(recipient.number, recipient.name, recipient.number2); }
};
using StartPage = WithOperand<26, str255>;
using EndPage = WithoutOperands<27>;
struct PageLines {
  static constexpr std::int16_t number = 32;
  LinePrinterPage page;
  // The spare values hold their place on the wire. Without them, a reader would take the wrong
  // bytes for formFeed.
  void items(auto &wire) { wire(page.lines, page.spare1, page.spare2, page.formFeed); }
};

struct FormText {
  static constexpr std::int16_t number = 24;
  str255 text;
  FormBox box;
  StyleVc style;
  Word row, rowHeight, alignment;
  bool clip;
  void items(auto &wire) {
    // The style is a record, so it is passed whole with its record number and not field by field.
    // It comes after the box and before the row.
    AnyRecord record(&style);
    wire(text);
    BoxItems(wire, box);
    wire(RecordIn{StyleVc::number, record}, row, rowHeight, alignment, clip);
  }
};
struct FormLine {
  static constexpr std::int16_t number = 22;
  FormBox box;
  m4val width;
  void items(auto &wire) {
    BoxItems(wire, box);
    wire(width);
  }
};
struct FormFrame {
  static constexpr std::int16_t number = 23;
  FormBox box;
  m4val width;
  // ReportStream::frame() gives it no value, so 0 is sent.
  Word spare;
  void items(auto &wire) {
    BoxItems(wire, box);
    wire(width, spare);
  }
};
// Operations carry no length of their own. A reader therefore has to run items() to the end even
// for a picture that it ignores, or it would not find the start of the next operation.
template <std::int16_t Number> struct AnyPicture {
  static constexpr std::int16_t number = Number;
  Blob data;
  FormBox box;
  bool stretch;
  Word medium;
  void items(auto &wire) {
    wire(data);
    BoxItems(wire, box);
    wire(stretch, medium);
  }
};
using Bitmap = AnyPicture<36>;
using Stamp = WithOperand<20, Word>; // a large pale text across the page; operand: its number in the language file
struct StampOption {
  static constexpr std::int16_t number = 29;
  Word form, width, height;
  void items(auto &wire) { wire(form, width, height); }
};

// A picture in EPS format. It is too long for one operation, so it is sent in pieces (EpsPiece, LastEpsPiece).
struct Eps {
  // Eps has no number, as it is not sent as an operation itself. A cut can fall in the middle of a
  // field, so the receiver has to join the data of all pieces before it reads these items.
  static constexpr std::size_t pieceSize = 2000;
  Blob text, preview;
  FormBox box, bounds;
  str255 file;
  Word spare1, spare2;
  void items(auto &wire) {
    wire(text, preview);
    BoxItems(wire, box);
    BoxItems(wire, bounds);
    wire(file, spare1, spare2);
  }
};
// The last piece has no place; its own operation number marks the end. A picture of up to 2000
// bytes comes as LastEpsPiece alone, without a piece 1 before it. As place is a Word, the count
// can reach 32767, which is enough for about 65 million bytes.
template <std::int16_t Number> struct Piece {
  static constexpr std::int16_t number = Number;
  Word place; // the position of this piece, from 1
  Blob data;
  void items(auto &wire) { wire(place, data); }
};
using EpsPiece = Piece<38>;
using LastEpsPiece = WithOperand<39, Blob>;

// Pictures in the format of another operating system. This program cannot draw them, so it reads and ignores them.
using ForeignPicture = AnyPicture<33>;
using ForeignPicturePiece = Piece<40>;
using LastForeignPicturePiece = WithOperand<41, Blob>;

} // namespace stream
