// How a workstation carries out the report stream of its server (stream.h) on its own media.
//
// The server is not trusted. It may fill a report window and print. It can write a file only when the user has chosen
// one for this report or export, and it can use only the ports of printers.
#pragma once

#include "database/network/codec.h"

class Replay {
public:
  // Prepares for the output of the report or job `asked`, which this user has started. An empty specification stands
  // for output that other users send to this printer.
  void expect(const RcVc &asked);

  // Carries out a chunk up to its end, or to the first operation that cannot be read. Returns false when the user has
  // broken off, or the medium has failed. Then the open report and document have been closed, and later chunks for them
  // are skipped.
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
