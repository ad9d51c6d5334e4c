// Writes and reads the content of messages between client and server (docs/network.md).
//
// MessageWriter and MessageReader have the same functions. So one template lists the items of a message for both:
//
//   void body(auto &wire) { wire(customer, quantity, date); }
//
//   std::int16_t, std::int32_t   2 and 4 bytes
//   bool                         as an int16
//   m4val                        its 16 bytes
//   tLongDate                    year, month, day
//   Str<n>, std::string(_view)   a length byte and the characters
//   Blob                         an int32 length and the bytes
//   Record<T>, RecordIn          a blob with the record and its rows
//   RcVc                         a blob with the settings that the user chose for a report or job
//
// Every item is padded to an even size. If the other program runs on a machine with another byte order, the message is
// `foreign`: numbers and characters are converted when it is written or read.
//
// The reader checks everything. If an item is too short or not valid, failed() returns true from then on, and the
// connection is closed.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "definitions/record.h"
#include "registers/RcVc.h"

#include <optional>
#include <string>

struct Blob {
  std::string bytes;
};

// The buffer for a record in a message. A client uses the buffer of its caller, and the server creates one.
class AnyRecord {
public:
  AnyRecord(void *callers = nullptr) : data_(callers) {}
  void *as(Register number) { return data_ ? data_ : data_ = own_.emplace(number).get(); }

private:
  void *data_;
  std::optional<RecordBuffer> own_;
};

// A record in a message. Reading it replaces the rows of `record`. If they have the same size as before, they keep
// their address.
struct RecordIn {
  Register number;
  AnyRecord &record;
  // The reply to a search contains a record even if none was found. Then `wanted` is false, and the record is ignored.
  bool wanted = true;
};

class MessageWriter {
public:
  explicit MessageWriter(bool foreign = false) : foreign_(foreign) {}

  template <class... Items> void operator()(const Items &...items) { (put(items), ...); }
  // These functions check what they write, as the reader does. If something is wrong, the message is not sent.
  void registerNumber(Register number);
  void blockNumber(BlockNumber number);
  void keyName(Register number, std::string_view key); // an empty name is the main key
  void block(BlockNumber number, const std::string &bytes);
  void raw(std::string_view bytes) { bytes_ += bytes; } // without padding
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
  // These functions fail if the register, the settings or the key do not exist in this program.
  void registerNumber(Register &number);
  void blockNumber(BlockNumber &number);
  void keyName(Register number, str255 &key);
  // Reads the settings with this number. Fails if their size is wrong.
  void block(BlockNumber number, std::string &bytes);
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
  template <std::size_t Capacity> void get(Str<Capacity> &text) { // a text that is too long is cut off
    if (const str255 whole = takeText(); !failed_) text = whole;
  }
  void get(std::string &text) {
    if (const str255 whole = takeText(); !failed_) text = whole;
  }
  void get(Blob &blob);
  void get(const RecordIn &item);
  template <class T> void get(Record<T> &record) { getRecord(T::number, record.buffer()); }
  void get(RcVc &spec);

  std::string_view take(std::size_t size); // also skips the padding after these bytes
  std::string_view takeBlob();
  str255 takeText();
  void getRecord(Register number, void *record);

  std::string_view bytes_; // the part that was not read yet
  bool foreign_, failed_ = false;
};
