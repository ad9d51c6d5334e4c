// Decides where records are read and stored: in the open database file or, in a client, at the server.
//
// All calls of records.h use the class RecordCalls below. LocalCalls (local.h) works on the open file, with business
// rules and locks. In a client, ServerRecords() sends each call to the server (database/network/).
#pragma once

#include "core/handle.h"
#include "database/engine/engine.h"
#include "database/records/database.h"

enum class SettingsStore {
  unchecked, // does not run the business rules
  byRules,   // runs the business rules
  byEditor,  // for a settings window: runs the business rules, and stores only the fields that the user has changed
};

class RecordCalls {
public:
  virtual ~RecordCalls() = default;

  // ---- reading. The key is never empty.
  virtual bool find(Register number, std::string_view key, void *record, int fields, bool exact, Search search,
                    Found &found) = 0;
  virtual bool exists(Register number, const void *record, Recid *id) = 0;
  virtual bool readById(Register number, Recid id, void *record) = 0;
  virtual bool readNth(Register number, std::string_view key, std::int32_t n, void *record, Recid &id) = 0;
  virtual bool readNthFromEnd(Register number, std::string_view key, std::int32_t n, void *record, Recid &id,
                              bool fromEnd) = 0;
  virtual void step(Register number, std::string_view key, void *record, Recid &id, Search direction) = 0;
  virtual std::int32_t count(Register number, std::string_view key) = 0;

  // ---- storing, with the rules, but without the actions that follow a store: records.cpp runs those
  virtual int insert(Register number, void *record, Recid &id) = 0;
  virtual int update(Register number, void *record, void *stored,
                     Recid &id) = 0; // `stored` gets the record as it was before the update
  virtual void remove(Register number, void *record, Recid &id) = 0;
  virtual void store(Register number, void *record, bool update, Recid &id) = 0;
  virtual void makeNew(Register number, void *record) = 0;
  virtual void duplicate(Register number, void *record) = 0;

  // ---- locks
  virtual bool lockAndRead(Register number, Recid id, void *record) = 0;
  virtual void unlock(Register number, Recid id) = 0;
  virtual bool lockRegister(Register number) = 0;
  virtual void unlockRegister(Register number) = 0;

  // ---- settings blocks, without the cache
  virtual Handle readBlock(BlockNumber number) = 0; // null if never stored; the caller frees the Handle
  // Stores the settings, and updates this program's cached copy of them.
  virtual int storeBlock(BlockNumber number, void *data, std::int32_t size, SettingsStore how) = 0;

  virtual DatabaseSpace space() = 0;
};

// Counts how often this program has stored or deleted a record. When this has changed, a loop over records looks up the
// one that it has read last, as its position in the index may be another one now.
extern std::uint32_t storeCount;

RecordCalls &LocalRecords();
RecordCalls &Route(); // LocalRecords() or, in a client, ServerRecords()
