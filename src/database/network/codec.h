// The items of binary messages (docs/network.md), written and read.
//
// Writer and reader have the same calls. So the order of a message's items is written once, for both sides:
//
//   void body(auto &wire) { wire(customer, quantity, date); }
//
//   std::int16_t, std::int32_t   2 and 4 bytes
//   bool                         as an int16
//   m4val                        its 16 bytes
//   tLongDate                    year, month, day
//   Str<n>, std::string(_view)   a length byte and the characters
//   Blob                         an int32 length and the bytes
//   Record<T>, RecordIn          a blob with the record's image
//   RcVc                         a blob with the run specification
//
// Every item is padded to an even size. A `foreign` message has the byte order and the characters of the other kind of
// machine; callers only see those of their own machine.
//
// The reader checks everything that it reads. If an item is cut short or contradicts its description, the reader has
// failed: it leaves all further items unchanged, and the connection to the sender is closed.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "definitions/record.h"
#include "registers/RcVc.h"

#include <optional>
#include <string>

struct Blob {
  std::string bytes; // also empty if the message says that there is no data
};

// A record of any register, as the operand of a request. It lies in the caller's buffer or, at the server, in a buffer
// of its own.
class AnyRecord {
public:
  AnyRecord(void *callers = nullptr) : data_(callers) {}
  void *as(Register number) { return data_ ? data_ : data_ = own_.emplace(number).get(); }

private:
  void *data_;
  std::optional<RecordBuffer> own_;
};

// An AnyRecord as an item of a message. Reading replaces the rows of the buffer, unless they are DetachedRows. If the
// number of rows stays the same, they stay at their address.
struct RecordIn {
  Register number;
  AnyRecord &record;
  bool wanted = true; // false: the reader skips the record, such as after a search that found nothing
};

class MessageWriter {
public:
  explicit MessageWriter(bool foreign = false) : foreign_(foreign) {}

  template <class... Items> void operator()(const Items &...items) { (put(items), ...); }
  // These functions make the same checks as the reader. If one fails, the writer has failed, and the message is never
  // sent.
  void registerNumber(Register number);
  void blockNumber(BlockNumber number);
  void keyName(Register number, std::string_view key);      // empty: the main key
  void block(BlockNumber number, const std::string &bytes); // a blob with the settings
  void raw(std::string_view bytes) { bytes_ += bytes; }     // as they are, not padded
  void rest(std::string_view bytes) { raw(bytes); }
  void require(bool holds) { failed_ |= !holds; }

  bool foreign() const { return foreign_; }
  bool failed() const { return failed_; }
  const std::string &bytes() const { return bytes_; }

private:
  void put(std::int16_t number);
  void put(std::int32_t number);
  void put(bool flag) { put(static_cast<std::int16_t>(flag)); }
  void put(const m4val &value);
  void put(const tLongDate &date) { (*this)(date.year, date.month, date.day); }
  void put(std::string_view text);
  void put(const char *text) { put(std::string_view(text)); }
  void put(const Blob &blob) { putBlob(blob.bytes); }
  void put(const RecordIn &item) { putRecord(item.number, item.record.as(item.number)); }
  template <class T> void put(const Record<T> &record) { putRecord(T::number, record.buffer()); }
  void put(const RcVc &spec);

  void putBlob(std::string_view bytes);
  void putRecord(Register number, const void *record);
  void putFixedPart(const RecordDesc &description, const void *record);
  void pad();

  std::string bytes_;
  bool foreign_, failed_ = false;
};

class MessageReader {
public:
  explicit MessageReader(std::string_view bytes, bool foreign = false) : bytes_(bytes), foreign_(foreign) {}

  template <class... Items> void operator()(Items &&...items) { (get(items), ...); }
  // These fail if the register, block or key is not described in this program.
  void registerNumber(Register &number);
  void blockNumber(BlockNumber &number);
  void keyName(Register number, str255 &key);
  void block(BlockNumber number, std::string &bytes); // fails if the last row, or the block, is incomplete
  void rest(std::string_view &bytes) { bytes = take(bytes_.size()); }
  void require(bool holds) { failed_ |= !holds; }

  bool foreign() const { return foreign_; }
  bool failed() const { return failed_; }
  bool atEnd() const { return failed_ || bytes_.empty(); }
  bool readWhole() const { return !failed_ && bytes_.empty(); } // true if no byte is left over

private:
  void get(std::int16_t &number);
  void get(std::int32_t &number);
  void get(bool &flag);
  void get(m4val &value);
  void get(tLongDate &date) { (*this)(date.year, date.month, date.day); }
  template <std::size_t Capacity> void get(Str<Capacity> &text) { // cut off if it is too long
    if (const str255 whole = takeText(); !failed_) text = whole;
  }
  void get(std::string &text) {
    if (const str255 whole = takeText(); !failed_) text = whole;
  }
  void get(Blob &blob);
  void get(const RecordIn &item);
  template <class T> void get(Record<T> &record) { getRecord(T::number, record.buffer()); }
  void get(RcVc &spec);

  std::string_view take(std::size_t size); // skips the padding, too
  std::string_view takeBlob();
  str255 takeText();
  void getRecord(Register number, void *record);

  std::string_view bytes_; // not read yet
  bool foreign_, failed_ = false;
};
