// Where the record calls run: on the database that is open here or, in a client, at the server.
//
// records.h has a call for everything that somebody wants of the database; what all of them come down to stands here,
// once for each way. Rules, locks and the file belong to the local way. The network makes the other one, in which
// each call is a request, and hands it over as ServerRecords() (needs.h).
#pragma once

#include "core/handle.h"
#include "database/engine/engine.h"
#include "database/records/database.h"

enum class SettingsStore {
  unchecked, // without rules
  byRules,
  byEditor, // as well, from the window that has the lock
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

  // ---- storing, with the rules. Without the follow-up actions: records.cpp runs those where the user works.
  virtual int insert(Register number, void *record, Recid &id) = 0;
  virtual int update(Register number, void *record, void *stored,
                     Recid &id) = 0; // gives the record as it was
  virtual void remove(Register number, void *record, Recid &id) = 0;
  virtual void store(Register number, void *record, bool update, Recid &id) = 0;
  virtual void makeNew(Register number, void *record) = 0;
  virtual void duplicate(Register number, void *record) = 0;

  // ---- locks
  virtual bool lockAndRead(Register number, Recid id, void *record) = 0;
  virtual void unlock(Register number, Recid id) = 0;
  virtual bool lockRegister(Register number) = 0;
  virtual void unlockRegister(Register number) = 0;

  // ---- settings blocks, past the cache
  virtual Handle readBlock(BlockNumber number) = 0; // none when it was never stored; the caller owns it
  virtual int storeBlock(BlockNumber number, void *data, std::int32_t size, SettingsStore how) = 0; // renews the cache

  virtual DatabaseSpace space() = 0;
};

// Goes up with every store of this program: places in keys that were found before it may have moved.
extern std::uint32_t storeCount;

RecordCalls &LocalRecords();
RecordCalls &Route(); // the one in force
