// How a client writes the reports that its server sends (stream.h) to its own printer, windows and files.
//
// The client does not trust the server. The server may fill a report window and print. It can write a file only if the
// user has chosen one for this report or export. It cannot open any other file or device.
#pragma once

#include "database/network/codec.h"

class Replay {
public:
  // Call this before the server sends a report. `asked` has the user's settings for it, or is empty if another user has
  // sent the report to this client's printer.
  void expect(const RcVc &asked);

  // Writes a part of the output that the server has sent. Returns false if the user has broken off, or the printer or
  // file has failed.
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
  str255 destination_; // where the open document is printed: a printer, a port or a window
  std::string pieces_; // the parts of a picture that have arrived
};
