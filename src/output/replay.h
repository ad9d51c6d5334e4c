// How a client writes the reports that its server sends (stream.h) to its own printer, windows and files.
//
// The server is not trusted. It may fill a report window and print. It can write a file only if the user has chosen one
// for this report or export, and it can use only the ports of printers.
#pragma once

#include "database/network/codec.h"

class Replay {
public:
  // Call this before a report or job is requested. `asked` has the settings that the user chose for it. For output that
  // another user sends to this printer, `asked` is empty.
  void expect(const RcVc &asked);

  // Writes a part of the output that the server has sent. Returns false if the user has broken off, or the printer or
  // file has failed. Then the open report and document were closed, and later parts of them are ignored.
  bool carryOut(MessageReader &chunk);

  bool isOpen() const { return report_ || document_; } // a report or document has begun and not ended
  void breakOff();                                     // closes an open report or document as incomplete

private:
  friend class Operations;
  void closeDocument();

  int askedMedium_ = 0;
  bool isExport_ = false, severalFiles_ = false;
  bool report_ = false, document_ = false, page_ = false; // what is open now
  bool brokenOff_ = false;
  str255 destination_; // the destination of the open document
  std::string pieces_; // the parts of a picture that have arrived
};
