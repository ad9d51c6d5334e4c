/*
 * Joins several parts into one error message. The first message number becomes the heading, and
 * later ones are added to the text as new sentences. For a client, text() limits the lists of
 * names to the room in a str255.
 */
#include "output/closingmessage.h"

#include "database/records/session.h"
#include "definitions/language.h"
#include "output/needs.h"
#include "output/runs.h"

#include <algorithm>

// An empty list adds nothing, not even its message.
void ClosingMessage::add(int message, const NameList &names) {
  if (names.empty()) return;
  begin(message);
  add(names);
}

void ClosingMessage::add(int message, std::string_view text) {
  if (text.empty()) return;
  begin(message);
  add(text);
}

void ClosingMessage::begin(int message) {
  if (heading_)
    add(". " + GetLangText(message).str());
  else
    heading_ = message;
}

// How many characters each list of names may take. Space that a short list does not need is shared by the longer ones.
static std::size_t ShareOfEach(std::vector<std::size_t> lengths, std::size_t room) {
  std::ranges::sort(lengths);
  std::size_t share = room;
  for (std::size_t left = lengths.size(); const std::size_t length : lengths) {
    // With lengths 10, 50 and 100 and room for 120, the share grows from 40 to 55 to 60. The list
    // of 100 exceeds it, so 60 is the result: 10 + 50 + 60 = 120.
    share = room / left--;
    if (length > share) break;
    room -= length;
  }
  return share;
}

std::string ClosingMessage::text() const {
  std::size_t share = std::string::npos;
  if (ServingClient()) {
    std::size_t room = str255::capacity;
    std::vector<std::size_t> lengths;
    for (const Part &part : parts_) {
      // The room is unsigned, so without std::min() a long text would make it wrap around to a
      // huge number.
      room -= std::min(room, part.text.size());
      if (!part.names.empty()) lengths.push_back(part.names.text().size());
    }
    share = ShareOfEach(std::move(lengths), room);
  }
  std::string text;
  for (const Part &part : parts_) text += part.text + part.names.text(share);
  return text;
}

void ClosingMessage::tell() const {
  if (heading_) ShowErrorMessage(*heading_, text());
}
void ClosingMessage::tellAsFailure() const { FailRun(*heading_, text()); }
