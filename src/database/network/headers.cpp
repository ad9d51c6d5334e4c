/*
 * Puts the header before the content of a message and takes it off again. Requests, replies and
 * report chunks all begin with a mark and the length of the whole message, which Head() writes in
 * the byte order of the content. LengthOf() reads the same six bytes to tell how long an arriving
 * message is, so client and server must agree on this layout.
 */
#include "database/network/headers.h"

#include <algorithm>

namespace {

// Two equal bytes read the same in either byte order. ForeignMark needs its length, as a zero byte
// would end the string.
constexpr std::string_view OwnMark = "\1\1", ForeignMark{"\0\0", 2};
constexpr std::size_t MarkSize = 2, MarkAndLength = 6;
// Mark 2, length 4, session 4, code 2 and company 2 make 14; mark, length and kind make 8. These
// must match the items given to Head().
constexpr std::int32_t RequestHeadSize = 14, ReplyHeadSize = 8;

// Returns the length of the message that begins with `head`. Returns 0, which ends the connection, if the first bytes
// show that it does not come from a program like this one.
std::int32_t LengthOf(std::string_view head) {
  std::int32_t length = 0;
  if (head.starts_with(OwnMark) || head.starts_with(ForeignMark))
    MessageReader(head.substr(MarkSize), IsForeignMessage(head))(length);
  return length;
}

template <class... Items> MessageWriter Head(bool foreign, std::size_t length, const Items &...items) {
  MessageWriter head(foreign);
  head.raw(foreign ? ForeignMark : OwnMark);
  head(static_cast<std::int32_t>(length), items...);
  return head;
}

MessageReader AfterLength(std::string_view message) {
  return MessageReader(message.substr(MarkAndLength), IsForeignMessage(message));
}

} // namespace

const Framing RequestFraming = {MarkAndLength, RequestHeadSize, LengthOf};
const Framing ReplyFraming = {MarkAndLength, ReplyHeadSize, LengthOf};

RequestClass ClassOfRequest(RequestCode code) {
  // These lists must stay sorted for binary_search().
  static constexpr int reads[] = {-1, 0,  1,  2,  4,  6,  7,  13, 14, 15, 16, 17, 18, 19, 23, 24,  25,
                                  32, 34, 35, 36, 37, 38, 39, 40, 41, 42, 48, 49, 50, 51, 59, 7303};
  static constexpr int writes[] = {3, 5, 8, 9, 10, 26, 28, 29, 30, 33, 44, 52, 53, 54, 55, 56, 7301};
  static constexpr int longJobs[] = {11, 20, 21, 22, 27, 31, 43, 7302};
  const auto among = [&](std::span<const int> codes) {
    return std::ranges::binary_search(codes, static_cast<int>(code));
  };
  if (among(reads)) return RequestClass::read;
  if (among(writes)) return RequestClass::write;
  if (among(longJobs)) return RequestClass::longJob;
  // A code in none of the lists, such as 45 or an unknown one, counts as a file transfer.
  return code == RequestCode::report ? RequestClass::report : RequestClass::fileTransfer;
}

std::string RequestMessage(const RequestHeader &header, const MessageWriter &body) {
  const auto code = static_cast<std::int16_t>(header.code);
  return Head(body.foreign(), RequestHeadSize + body.bytes().size(), header.session, code, header.company).bytes() +
         body.bytes();
}

std::string ReplyMessage(ReplyStatus status, const MessageWriter &body) {
  // The status goes before the content, which is already complete, so it needs its own writer.
  MessageWriter first(body.foreign());
  status.items(first);
  const std::size_t length = ReplyHeadSize + first.bytes().size() + body.bytes().size();
  return Head(body.foreign(), length, static_cast<std::int16_t>(ReplyKind::reply)).bytes() + first.bytes() +
         body.bytes();
}

std::string ChunkMessage(const MessageWriter &body) {
  const auto kind = static_cast<std::int16_t>(ReplyKind::reportChunk);
  return Head(body.foreign(), ReplyHeadSize + body.bytes().size(), kind).bytes() + body.bytes();
}

bool IsForeignMessage(std::string_view message) { return message.starts_with(ForeignMark); }

std::string_view ReadRequestHeader(std::string_view message, RequestHeader &header) {
  std::int16_t code = 0;
  AfterLength(message)(header.session, code, header.company);
  header.code = static_cast<RequestCode>(code);
  // The message must have at least RequestHeadSize bytes, or substr() throws.
  return message.substr(RequestHeadSize);
}

std::string_view ReadReplyHeader(std::string_view message, ReplyKind &kind) {
  std::int16_t number = 0;
  AfterLength(message)(number);
  kind = static_cast<ReplyKind>(number);
  // If the kind is `reply`, the returned content still begins with the ReplyStatus.
  return message.substr(ReplyHeadSize);
}
