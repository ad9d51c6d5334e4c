/*
 * Turns the items of a message into bytes and back. The writer converts only copies, so the
 * caller's data stays as it was; the reader takes items from the front of a view of the message.
 * Records and settings go through the Pass functions in both directions, which clear handles, cut
 * long texts and change the byte order. A failed check sets a flag that is never cleared, so
 * callers can pass many items and ask failed() once at the end.
 */
#include "database/network/codec.h"

#include "database/network/layouts.h"
#include "database/records/session.h"
#include "definitions/convert.h"
#include "definitions/passwords.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr std::int32_t None = -1; // sent as length if there is no data

std::int16_t Swapped(std::int16_t number) { return static_cast<std::int16_t>(__builtin_bswap16(number)); }
std::int32_t Swapped(std::int32_t number) { return static_cast<std::int32_t>(__builtin_bswap32(number)); }

template <class T> std::string_view BytesOf(const T &value) {
  return {reinterpret_cast<const char *>(&value), sizeof value};
}

bool IsRegister(Register number) { return DescribeRecord(number).size > 0; }
bool IsKey(Register number, std::string_view key) { return key.empty() || DescribeRecord(number).findKey(key); }
bool FitsBlock(const BlockDesc &block, std::size_t size) {
  return size == 0 || (block.fixed() ? size == static_cast<std::size_t>(block.size) : size % block.size == 0);
}
// Returns null if the record has no rows. Some records have other data in place of rows, such as a long text.
const RowDesc *RowsInHandle(const RecordDesc &record) {
  return record.rows && record.handleOffset == record.rowsOffset ? &*record.rows : nullptr;
}

// ---- the form in which fields travel ------------------------------------------------------------------------------------
// These functions convert the fields of a message to the receiver's byte order. They return false if a text is longer
// than its field.

bool Pass(const std::vector<FieldDesc> &fields, int kind, char *data, bool foreign, Way way) {
  bool sound = true;
  for (const FieldDesc &field : fields) {
    // Rows can be of several kinds, each with its own fields. Fields of another kind must not be
    // touched in this row.
    if (field.kind != kind) continue;
    char *const value = data + field.offset;
    // A Handle is only valid in the program that made it.
    if (IsHandleType(field.type)) std::memset(value, 0, sizeof(Handle));
    // The first byte of a text is its length. If it says 40 in a field of 30, it becomes 30 and
    // the result is false. The writer ignores that result and sends the shortened text, while the
    // reader refuses the message.
    if (IsTextType(field.type) && static_cast<std::uint8_t>(*value) > field.length) {
      *value = static_cast<char>(field.length);
      sound = false;
    }
    if (foreign) ConvertFieldValue(field.type, field.length, value, way);
  }
  return sound;
}

bool PassRows(const RowDesc &description, std::span<char> rows, bool foreign, Way way) {
  bool sound = true;
  for (std::size_t begin = 0; begin + description.size <= rows.size(); begin += description.size) {
    auto kind = static_cast<std::int16_t>(description.kindOf(&rows[begin]));
    // A row from a foreign machine still has its kind in the sender's byte order: kind 2 arrives
    // as 512. It must be read before Pass() converts the row.
    if (foreign && way == Way::fromForeign && description.kinds > 1) kind = Swapped(kind);
    sound &= Pass(description.fields, kind, &rows[begin], foreign, way);
  }
  return sound;
}

bool PassHandleData(const RecordDesc &description, std::span<char> data, bool foreign, Way way) {
  if (const RowDesc *rows = RowsInHandle(description)) return PassRows(*rows, data, foreign, way);
  // Some records have monthly totals in place of rows. This data begins with the number of the first month, whose two
  // bytes are swapped for a machine with another byte order.
  const bool totals = foreign && std::ranges::count(description.fields, ftHandle, &FieldDesc::type) > 0;
  if (totals && data.size() >= 2) std::swap(data[0], data[1]);
  return true;
}

bool PassBlock(const BlockDesc &block, std::span<char> data, bool foreign, Way way) {
  if (!block.fixed()) return PassRows(*block.rows, data, foreign, way);
  return data.empty() || Pass(block.fields, 1, data.data(), foreign, way);
}

Handle &HandleOf(const RecordDesc &description, void *record) {
  return *reinterpret_cast<Handle *>(static_cast<char *>(record) + description.handleOffset);
}

} // namespace

// ---- writing ------------------------------------------------------------------------------------------------------------

void MessageWriter::pad() {
  // The reader skips padding by the size of each item, but this looks at the whole buffer. Both
  // agree only while each item begins at an even position, so raw() with an odd size needs pad()
  // before the next item.
  if (bytes_.size() % 2 != 0) bytes_ += '\0';
}

void MessageWriter::put(std::int16_t number) { raw(BytesOf(foreign_ ? Swapped(number) : number)); }
void MessageWriter::put(std::int32_t number) { raw(BytesOf(foreign_ ? Swapped(number) : number)); }
void MessageWriter::put(const m4val &value) { raw(BytesOf(value)); }

void MessageWriter::put(std::string_view text) {
  text = text.substr(0, str255::capacity);
  // The length is written before the conversion, so ConvertText() must keep the number of
  // characters. The text "ab" takes 4 bytes: the length 2, two characters and a zero.
  bytes_ += static_cast<char>(text.size());
  raw(foreign_ ? ConvertText(text, Way::toForeign).view() : text);
  pad();
}

void MessageWriter::putBlob(std::string_view bytes) {
  put(static_cast<std::int32_t>(bytes.size()));
  raw(bytes);
  pad();
}

void MessageWriter::putFixedPart(const RecordDesc &description, const void *record) {
  raw({static_cast<const char *>(record), static_cast<std::size_t>(description.size)});
  char *const copy = bytes_.data() + bytes_.size() - description.size;
  // This must come before Pass(), while the copy is still in this machine's byte order.
  if (ServingClient()) HidePasswords(description.number, copy);
  Pass(description.fields, 1, copy, foreign_, Way::toForeign);
}

void MessageWriter::put(const RcVc &spec) {
  // This length must equal the description's size, which putFixedPart() writes, and must be even,
  // as no padding follows.
  put(static_cast<std::int32_t>(sizeof spec));
  putFixedPart(DescribeRecord(RcVc::number), &spec);
}

// The blob holds the fixed part, the size of the data and the data. A record of 100 bytes with 3
// rows of 20 gives a length of 164. Without data the length is 104, and None is sent as the size.
void MessageWriter::putRecord(Register number, const void *record) {
  const RecordDesc &description = DescribeRecord(number);
  require(IsRegister(number));
  if (failed_) return;
  const Handle handle = description.handleOffset >= 0 ? HandleOf(description, const_cast<void *>(record)) : Handle();
  const std::span<const char> data = HandleItems<const char>(handle);
  const auto size = static_cast<std::int32_t>(data.size());
  put(description.size + static_cast<std::int32_t>(sizeof size) + size);
  putFixedPart(description, record);
  put(M4HandleData(handle) ? size : None);
  raw({data.data(), data.size()});
  // This must come before pad(), while the data is still the very end of the buffer.
  PassHandleData(description, std::span(bytes_).last(data.size()), foreign_, Way::toForeign);
  pad();
}

void MessageWriter::registerNumber(Register number) {
  put(number);
  require(IsRegister(number) && (!IsClient() || IsAtServer(false, number)));
}

void MessageWriter::blockNumber(BlockNumber number) {
  put(number);
  require(FindBlockDesc(number) && (!IsClient() || IsAtServer(true, number)));
}

void MessageWriter::keyName(Register number, std::string_view key) {
  put(key);
  require(IsKey(number, key));
}

void MessageWriter::block(BlockNumber number, const std::string &bytes) {
  const BlockDesc *block = FindBlockDesc(number);
  require(block);
  if (failed_) return;
  // An older program may have stored settings with fewer or more bytes.
  std::string sent = bytes;
  // Fixed settings of 100 bytes are filled up with zeros if only 90 are stored, and 50 bytes of
  // 20-byte rows are cut to 40.
  if (!FitsBlock(*block, sent.size()))
    sent.resize(block->fixed() ? block->size : sent.size() / block->size * block->size);
  PassBlock(*block, sent, foreign_, Way::toForeign);
  putBlob(sent);
}

// ---- reading ------------------------------------------------------------------------------------------------------------

std::string_view MessageReader::take(std::size_t size) {
  require(size <= bytes_.size());
  // After the first failure nothing more is taken, and the get functions leave their targets as
  // they were.
  if (failed_) return {};
  const std::string_view taken = bytes_.substr(0, size);
  // An item of 5 bytes moves the position by 6. At the end of the message the padding may be
  // missing.
  bytes_.remove_prefix(std::min(size + size % 2, bytes_.size()));
  return taken;
}

void MessageReader::get(std::int16_t &number) {
  if (take(sizeof number).copy(reinterpret_cast<char *>(&number), sizeof number) && foreign_) number = Swapped(number);
}

void MessageReader::get(std::int32_t &number) {
  if (take(sizeof number).copy(reinterpret_cast<char *>(&number), sizeof number) && foreign_) number = Swapped(number);
}

void MessageReader::get(bool &flag) {
  std::int16_t number = flag;
  get(number);
  flag = (number & 0xFF) != 0;
}

void MessageReader::get(m4val &value) { take(sizeof value).copy(reinterpret_cast<char *>(&value), sizeof value); }

str255 MessageReader::takeText() {
  // If nothing is left, this asks for 1 byte, so that take() fails.
  const std::string_view item = take(1 + (bytes_.empty() ? 0 : static_cast<std::uint8_t>(bytes_[0])));
  if (failed_) return {};
  return foreign_ ? ConvertText(item.substr(1), Way::fromForeign) : str255(item.substr(1));
}

std::string_view MessageReader::takeBlob() {
  std::int32_t size = 0;
  get(size);
  require(size >= None);
  return take(std::max(size, 0));
}

void MessageReader::get(Blob &blob) {
  if (const std::string_view bytes = takeBlob(); !failed_) blob.bytes = bytes;
}

void MessageReader::get(RcVc &spec) {
  RcVc arrived{};
  char *const data = reinterpret_cast<char *>(&arrived);
  // A shorter image leaves the remaining fields zero, and a longer one is cut off.
  takeBlob().copy(data, sizeof arrived);
  require(Pass(DescribeRecord(RcVc::number).fields, 1, data, foreign_, Way::fromForeign));
  if (!failed_) spec = arrived;
}

void MessageReader::get(const RecordIn &item) {
  // An unwanted record must still be taken, or the next item would be read from its bytes.
  if (item.wanted && !failed_)
    getRecord(item.number, item.record.as(item.number));
  else
    takeBlob();
}

// Everything is checked and converted in a copy first. The record and its rows change only after
// the last check, so a bad message leaves them as they were.
void MessageReader::getRecord(Register number, void *record) {
  const RecordDesc &description = DescribeRecord(number);
  const std::string_view image = takeBlob();
  const std::size_t fixedSize = description.size, headSize = fixedSize + sizeof(std::int32_t);
  require(IsRegister(number) && image.size() >= headSize);
  if (failed_) return;

  std::int32_t dataSize = None;
  MessageReader(image.substr(fixedSize), foreign_).get(dataSize);
  std::string copy(image);
  const std::span<char> data = std::span(copy).subspan(headSize);
  const RowDesc *rows = RowsInHandle(description);
  require(dataSize >= None && data.size() == static_cast<std::size_t>(std::max(dataSize, 0)));
  // A record without a handle cannot take data, and 50 bytes cannot be rows of 20.
  require(dataSize == None || (description.handleOffset >= 0 && (!rows || dataSize % rows->size == 0)));
  require(!failed_ && Pass(description.fields, 1, copy.data(), foreign_, Way::fromForeign) &&
          PassHandleData(description, data, foreign_, Way::fromForeign));
  if (failed_) return;

  // A caller that has set DetachedRows gets the fixed part without the rows.
  const bool withData = dataSize != None && HandleOf(description, record) != DetachedRows;
  // If the size of the rows is the same as before, they keep their address: the caller may have pointers to them.
  const bool inPlace = withData && dataSize > 0 && M4GetHandleSize(HandleOf(description, record)) == dataSize;
  const Handle kept = inPlace ? HandleOf(description, record) : Handle();
  // The old handle must be freed or kept before memcpy() overwrites it with the fixed part.
  if (!inPlace) FreeRecordRows(number, record);
  std::memcpy(record, copy.data(), fixedSize);
  if (inPlace) std::memcpy(M4HandleData(kept), data.data(), dataSize);
  if (withData) HandleOf(description, record) = inPlace ? kept : M4HandleFrom(data.data(), dataSize);
}

void MessageReader::registerNumber(Register &number) {
  get(number);
  require(IsRegister(number));
}

void MessageReader::blockNumber(BlockNumber &number) {
  get(number);
  require(FindBlockDesc(number));
}

void MessageReader::keyName(Register number, str255 &key) {
  get(key);
  require(IsKey(number, key));
}

void MessageReader::block(BlockNumber number, std::string &bytes) {
  const BlockDesc *block = FindBlockDesc(number);
  std::string arrived(takeBlob());
  // The size is checked first, because PassBlock() writes at the offsets of the fields and could
  // run past the end of a short buffer. Unlike the writer, this does not adjust the size.
  require(block && FitsBlock(*block, arrived.size()) && PassBlock(*block, arrived, foreign_, Way::fromForeign));
  if (!failed_) bytes = std::move(arrived);
}
