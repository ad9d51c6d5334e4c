// Reads and stores records in a program that has opened the database file itself. A client sends the same calls to its
// server instead (route.h). reading.cpp and storing.cpp define these functions.
#pragma once

#include "database/records/route.h"

// Called when the database could not store a change. The engine shows its message only at the server. So this call also
// sends one to the client that asked for the change.
void TellClientWhyNotStored();

inline std::string_view BytesOf(Handle data) {
  const auto bytes = HandleItems<const char>(data);
  return {bytes.data(), bytes.size()};
}

class LocalCalls : public RecordCalls {
public:
  bool find(Register number, std::string_view key, void *record, int fields, bool exact, Search search,
            Found &found) override;
  bool exists(Register number, const void *record, Recid *id) override;
  bool readById(Register number, Recid id, void *record) override;
  bool readNth(Register number, std::string_view key, std::int32_t n, void *record, Recid &id) override;
  bool readNthFromEnd(Register number, std::string_view key, std::int32_t n, void *record, Recid &id,
                      bool fromEnd) override;
  void step(Register number, std::string_view key, void *record, Recid &id, Search direction) override;
  std::int32_t count(Register number, std::string_view key) override;

  int insert(Register number, void *record, Recid &id) override;
  int update(Register number, void *record, void *stored, Recid &id) override;
  void remove(Register number, void *record, Recid &id) override;
  void store(Register number, void *record, bool update, Recid &id) override;
  void makeNew(Register number, void *record) override;
  void duplicate(Register number, void *record) override;

  bool lockAndRead(Register number, Recid id, void *record) override;
  void unlock(Register number, Recid id) override;
  bool lockRegister(Register number) override;
  void unlockRegister(Register number) override;

  Handle readBlock(BlockNumber number) override;
  int storeBlock(BlockNumber number, void *data, std::int32_t size, SettingsStore how) override;

  DatabaseSpace space() override;
};
