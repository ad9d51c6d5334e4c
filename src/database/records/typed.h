// Finds, reads and stores records of a register that the code names. Business rules use these calls.
//
//   if (auto customer = Find<CustVc>(invoice.CustCode)) ...                   by the main key
//   if (auto item = Find(ItemSupplierVc::By::Vendor, supplier, code)) ...     by another key
//   if (Exists(BalanceVc::By::ObjAccKey, object.Code)) ...
//   if (auto rate = FindUpTo(ExchRateVc::By::CurncyCode, currency, date)) ... the last one up to the date
//
//   for (auto &item : Walk<ItemVc>()) ...                                     all, by the main key
//   for (auto &invoice : Walk(InvoiceVc::By::CustCode, customer.Code)) ...    those of a customer
//   for (auto &invoice : Walk(InvoiceVc::By::TransDate).from(first).to(last)) ...
//   for (auto &customer : Walk<CustVc>().within(SplitRange(spec.SelText1))) ... a range that the user typed
//
//   auto order = NewRecord<OrderVc>();
//   order->CustCode = invoice.CustCode;
//   if (int error = InsertRecord(order)) return error;
//
// Calls that find a record return a Record<T>. It owns its rows, and is false if there was no such record. The values
// that a call passes are compared with the first fields of the key, in their order. A value of the wrong type does not
// compile.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "database/records/needs.h"

#include <cstddef>
#include <iterator>
#include <optional>
#include <tuple>
#include <variant>
#include <vector>

// ---- finding ------------------------------------------------------------------------------------------------------

// Compares two values as a key does: below 0 if `a` comes first, 0 if they are equal, else above 0.
inline int KeyOrder(std::int32_t a, std::int32_t b) { return a < b ? -1 : a > b; }
inline int KeyOrder(const tLongDate &a, const tLongDate &b) { return DateCompare(a, b); }
inline int KeyOrder(const m4val &a, const m4val &b) { return M4ValCompare(a, b); }
template <std::size_t N> int KeyOrder(const Str<N> &a, const Str<N> &b) { return PStrCompare(a, b); }

template <class T, class... Fields, class... Values>
void SetKeyFields(T &record, const Key<T, Fields...> &key, const Values &...values) {
  static_assert(sizeof...(Values) <= sizeof...(Fields), "the key has fewer fields");
  const auto set = [&]<std::size_t... I>(std::index_sequence<I...>) {
    ((record.*key.fields.template get<I>() = values), ...);
  };
  set(std::index_sequence_for<Values...>());
}

// Whether two records have the same values in the first fields of the key.
template <std::size_t Count, class T, class... Fields>
bool SameKeyFields(const T &a, const T &b, const Key<T, Fields...> &key) {
  const auto same = [&]<std::size_t... I>(std::index_sequence<I...>) {
    return ((KeyOrder(a.*key.fields.template get<I>(), b.*key.fields.template get<I>()) == 0) && ...);
  };
  return same(std::make_index_sequence<Count>());
}

// Used by the calls below: `search` is FindRecordByKey or FindRecordBackByKey.
template <class Call, class T, class... Fields, class... Values>
bool SearchInto(Record<T> &record, Call search, bool exact, const Key<T, Fields...> &key, const Values &...values) {
  static_assert(sizeof...(Values) > 0, "values for the first fields of the key");
  SetKeyFields(*record, key, values...);
  Found found;
  search(T::number, key.name, record.buffer(), sizeof...(Values), exact, &found);
  record.id = found.id;
  return bool(record);
}

// Finds the first record that has the given values in the leading fields of the key.
template <class T, class... Fields, class... Values>
Record<T> Find(const Key<T, Fields...> &key, const Values &...values) {
  Record<T> record;
  SearchInto(record, FindRecordByKey, true, key, values...);
  return record;
}
template <class T, class... Values> Record<T> Find(const Values &...values) { return Find(T::By::main, values...); }

template <class T, class... Fields, class... Values>
bool Exists(const Key<T, Fields...> &key, const Values &...values) {
  Record<T> record;
  ResetRecordRows(T::number, record.buffer());
  return SearchInto(record, FindRecordByKey, true, key, values...);
}
template <class T, class... Values> bool Exists(const Values &...values) { return Exists(T::By::main, values...); }

// Finds the last record that has the given values in the leading fields of the key.
template <class T, class... Fields, class... Values>
Record<T> FindLast(const Key<T, Fields...> &key, const Values &...values) {
  Record<T> record;
  if (!SearchInto(record, FindRecordBackByKey, true, key, values...)) return {};
  return record;
}

// `FindUpTo(ExchRateVc::By::CurncyCode, currency, date)` finds the newest exchange rate of a currency up to a date. The
// last value is a limit, the others must be equal.
template <class T, class... Fields, class... Values>
Record<T> FindUpTo(const Key<T, Fields...> &key, const Values &...values) {
  Record<T> record;
  T wanted{};
  SetKeyFields(wanted, key, values...);
  if (!SearchInto(record, FindRecordBackByKey, false, key, values...)) return {};
  if (!SameKeyFields<sizeof...(Values) - 1>(*record, wanted, key)) return {};
  return record;
}

// ---- walking ------------------------------------------------------------------------------------------------------

// Reads records one after the other, in the order of a key. The loop may store and delete records. If a record moves to
// a later position, it comes again.
class KeyWalk {
public:
  KeyWalk(Register number, const char *key) : number_(number), key_(key) {}

  // Replaces `record` by the first record whose key is equal to or above the key in `record`. Compares only the first
  // `fields` fields of the key. If `fields` is 0, takes the first record in the index.
  bool first(void *record, int fields, Recid &id);
  bool next(void *record, Recid &id);

private:
  bool read(std::int32_t position, void *record, Recid &id);
  void remember(const void *record);

  Register number_;
  const char *key_;
  std::int32_t position_ = 0;
  // Value of the counter `storeCount` when the last record was read. If it has changed, records were stored since, and
  // `position_` may be wrong.
  std::uint32_t stores_ = 0;
  std::vector<std::byte> last_; // the record that was read last, without rows
};

// Whether the user has left this side of a range empty.
inline bool IsOpen(std::string_view code) { return code.empty(); }
inline bool IsOpen(std::int32_t number) { return number == -1; }
inline bool IsOpen(const tLongDate &date) { return date.empty(); }

// The records that have the same values as `start` in the first `Same` fields of the key.
template <std::size_t Same, class T, class... Fields> class KeyRange {
  using Limit = std::tuple_element_t<Same, std::tuple<Fields..., std::monostate>>;
  static constexpr bool limited = Same < sizeof...(Fields);

public:
  KeyRange(const Key<T, Fields...> &key, const T &start) : key_(key), start_(start) {}

  // Sets the lowest value for the next field of the key. An example: `Walk(InvoiceVc::By::CustCode,
  // customer).from(100)` reads the invoices of this customer from number 100 on.
  template <class Value> KeyRange from(const Value &value) && requires limited {
    start_.*key_.fields.template get<Same>() = value;
    from_ = true;
    return *this;
  }
  template <class Value> KeyRange to(const Value &value) && requires limited {
    to_.emplace() = value;
    return *this;
  }
  // Both limits at once, from a range that the user typed (SplitRange, ParseIntRange) or two dates. An empty
  // side is not limited.
  template <class Value> KeyRange within(const Value &first, const Value &last) && requires limited {
    if (!IsOpen(first)) std::move(*this).from(first);
    if (!IsOpen(last)) std::move(*this).to(last);
    return *this;
  }
  template <class Range> KeyRange within(const Range &range) && requires limited {
    return std::move(*this).within(range.from, range.to);
  }
  // The loop also ends when the user presses Esc. Use this for reports and long jobs, but not for business rules that
  // have to see every record.
  KeyRange breakable() && {
    breakable_ = true;
    return *this;
  }

  class Iterator {
  public:
    explicit Iterator(const KeyRange &range) : range_(range), walk_(T::number, range.key_.name) {
      *record_ = range.start_;
      settle(walk_.first(record_.buffer(), Same + range.from_, record_.id));
    }
    Iterator(const Iterator &) = delete;
    Record<T> &operator*() { return record_; }
    void operator++() { settle(walk_.next(record_.buffer(), record_.id)); }
    friend bool operator==(const Iterator &iterator, std::default_sentinel_t) { return iterator.atEnd_; }

  private:
    void settle(bool found) { atEnd_ = !found || !range_.holds(*record_) || (range_.breakable_ && PollUserBreak()); }

    const KeyRange &range_;
    KeyWalk walk_;
    Record<T> record_;
    bool atEnd_ = false;
  };
  Iterator begin() const { return Iterator(*this); }
  std::default_sentinel_t end() const { return {}; }

private:
  bool holds(const T &record) const {
    if constexpr (limited)
      if (to_ && KeyOrder(record.*key_.fields.template get<Same>(), *to_) > 0) return false;
    return SameKeyFields<Same>(record, start_, key_);
  }

  Key<T, Fields...> key_;
  T start_;
  bool from_ = false, breakable_ = false;
  std::optional<Limit> to_;
};

template <class T, class... Fields, class... Values>
KeyRange<sizeof...(Values), T, Fields...> Walk(const Key<T, Fields...> &key, const Values &...values) {
  T start{};
  SetKeyFields(start, key, values...);
  return {key, start};
}
template <class T, class... Values> auto Walk(const Values &...values) { return Walk(T::By::main, values...); }

// ---- storing ------------------------------------------------------------------------------------------------------

template <class T> Record<T> NewRecord() {
  Record<T> record;
  NewRecord(T::number, record.buffer());
  return record;
}
template <class T> int InsertRecord(Record<T> &record) { return InsertRecord(T::number, record.buffer(), record.id); }
template <class T> int UpdateRecord(Record<T> &record) { return UpdateRecord(T::number, record.buffer(), record.id); }
// Stores without business rules: updates the record if it was read from the database, else inserts it.
template <class T> void StoreRecord(Record<T> &record) {
  StoreRecord(T::number, record.buffer(), bool(record), record.id);
}
template <class T> bool InsertRecordUnchecked(Record<T> &record) {
  return InsertRecordUnchecked(T::number, record.buffer(), &record.id);
}
template <class T> void DeleteRecordById(const Record<T> &record) {
  DeleteRecordById(T::number, record.buffer(), record.id);
}

// ---- settings -----------------------------------------------------------------------------------------------------

// The settings of the company: Settings<SalesAccBlock>().ARAcc
template <class T> const T &Settings() { return *static_cast<const T *>(BlockLoad(T::number)); }
// Settings that the program itself changes, such as the last number used. They are stored when the database closes.
template <class T> T &RememberedSettings() { return *static_cast<T *>(BlockToChange(T::number)); }
// Settings that are a list of rows: for (auto &mode : SettingsRows<PayModesBlock>())
template <class T> std::span<const T> SettingsRows() { return HandleItems<const T>(BlockRows(T::number)); }
// The first row that has the value, null when there is none: FindSettings(&PayModesBlock::PMCode, receipt.PayMode)
template <class T, class Field, class Value> const T *FindSettings(Field T::*field, const Value &value) {
  for (const T &row : SettingsRows<T>())
    if (row.*field == value) return &row;
  return nullptr;
}
template <class T> int StoreSettings(T &block) { return StoreBlock(T::number, &block, sizeof block); }
