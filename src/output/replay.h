// A workstation carries out the report stream of its server (stream.h) on its own media.
//
// The stream is not believed. It may fill a report window and print; it writes a file only when the user has named one
// for this run, and no port but those of printers.
#pragma once

#include "database/network/codec.h"

class Replay {
public:
  // A run that the user here has asked for with that specification; with an empty one, what others send to this printer.
  void expect(const RcVc &asked);

  // Up to its end, or to the first operation that cannot be read. False: the user has broken off, or the medium has
  // failed; what was open has been closed then, and further chunks of the run are passed over.
  bool carryOut(MessageReader &chunk);

  bool isOpen() const { return report_ || document_; } // begun, and not ended
  void breakOff();                                     // closes that as incomplete

private:
  friend class Operations;
  void closeDocument();

  int askedMedium_ = 0;
  bool isExport_ = false, severalFiles_ = false;
  bool report_ = false, document_ = false, page_ = false; // open
  bool brokenOff_ = false;
  str255 destination_; // of the document
  std::string pieces_; // of a picture
};
