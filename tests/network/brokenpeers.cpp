// Whatever a client sends to the server, at worst its own connection ends. Meanwhile a second client, `bystander`, can
// go on working.
#include "blocks/CompanyBlock.h"
#include "blocks/LanguagesBlock.h"
#include "database/records/route.h"
#include "definitions/language.h"
#include "network/peer.h"
#include "network/samples.h"
#include "registers/AccountVc.h"
#include "registers/InvoiceVc.h"
#include "registers/UnitVc.h"
#include "support/fuzz.h"

namespace {

// Plays clients that break off, lie about lengths or contents, or do not read, against a server
// that runs in the same process. The main tool is isDropped: a new client logs in, takes a lock
// and misbehaves, and then its connection, session and lock must be gone. A second client, logged
// in by the constructor, proves this by taking the same lock. Time is moved on by letTimePass, so
// no test has to wait. The destructor checks after each test that the database is undamaged.
class BrokenPeers : public Serving {
protected:
  BrokenPeers() { letIn(bystander); }
  ~BrokenPeers() override { EXPECT_FALSE(D4Damaged()); }

  // Lets a client take a lock and do `act`. Afterwards the server must have ended its connection and released its lock.
  testing::AssertionResult isDropped(const std::function<void(Peer &)> &act) {
    Peer peer(screen, port);
    if (!locks(letIn(peer))) return testing::AssertionFailure() << "the lock is stuck";
    act(peer);
    // The one session left is that of the bystander.
    if (peer.connected() || CountSessions() != 1) return testing::AssertionFailure() << "it is still there";
    if (!locks(bystander)) return testing::AssertionFailure() << "its lock is still there";
    // Gives the lock back. Otherwise the next call could not get it and would report a stuck lock.
    bystander.ask(28, cash);
    return testing::AssertionSuccess();
  }
  bool locks(Peer &peer) { return peer.ask(8, cash).items.starts_with(I16(1)); }
  // The clock has to move first, then the timers that are due are run, and at last the loop
  // handles what they have caused.
  void letTimePass(int milliseconds) {
    screen.machine.sleep(milliseconds);
    screen.network.remindNow();
    screen.loop.handleWaiting();
  }

  const std::string cash = I16(AccountVc::number) + I32(Find<AccountVc>("1910").id);
  const std::vector<SampleRequest> samples = SampleRequests();
  Peer bystander{screen, port};
};

TEST_F(BrokenPeers, MessagesCutAfterEveryByte) {
  // Both numbers are taken before the first message, so that a handle lost or a record stored by
  // any of the incomplete requests shows at the end.
  const std::size_t handles = M4HandlesInUse();
  const std::uint32_t stores = storeCount;
  for (const auto &[code, body, items] : samples) {
    // The head has 14 bytes, so the longest piece lacks just the last byte of the message.
    for (std::size_t size = 0; size < 14 + body.size(); size++)
      ASSERT_TRUE(isDropped([&](Peer &peer) {
        peer.send(peer.request(code, body).substr(0, size));
        // Odd sizes end with a closed connection, even ones with a client that falls silent in the
        // middle of a message. Both ways must lead to the same result.
        size % 2 ? peer.close() : letTimePass(LongestSilence);
        if (size == 0) peer.close(); // the server lets a client be silent between messages
      })) << "request "
          << code << " ends after " << size;
    if (body.starts_with(I16(7) + I16(-1))) continue; // the server does not read the rest of this request
    // Here the head has the right length, and the body is too short. Only the padding of the last item may be missing.
    for (std::size_t size = 0; size + 1 < body.size(); size++)
      ASSERT_TRUE(isDropped([&](Peer &peer) { peer.ask(code, body.substr(0, size)); }))
          << "request " << code << " has " << size << " bytes";
    // Two bytes more than the request needs are an error, too, though the length in the head is
    // right.
    ASSERT_TRUE(isDropped([&](Peer &peer) { peer.ask(code, body + I16(0)); })) << "request " << code << " has more";
  }
  EXPECT_EQ(storeCount, stores);
  EXPECT_EQ(M4HandlesInUse(), handles);
}

TEST_F(BrokenPeers, MessagesOfTheWrongLength) {
  // The length stands in the head from byte 2 on and counts the head, so less than 14 is
  // impossible. One byte more than is sent is a plausible length: the server waits for that byte,
  // and the connection ends when the time is up.
  for (const auto &[code, body, items] : samples)
    for (const std::int64_t length :
         {0L, -1L, 13L, 15 + std::ssize(body), LargestMessage + 1L, 0x7FFFFFFFL, 0x80000000L})
      ASSERT_TRUE(isDropped([&](Peer &peer) {
        peer.send(peer.request(code, body).replace(2, 4, I32(length)));
        if (length == 15 + std::ssize(body)) letTimePass(LongestSilence);
      })) << "request "
          << code << " of length " << length;
}

TEST_F(BrokenPeers, ItemsThatContradictTheirDescription) {
  const std::string units = I16(UnitVc::number), unit = Raw(UnitVc{"NEW"}), row = Raw(UnitVc::Row{});
  const std::string languages = I16(LanguagesBlock::number), company = I16(CompanyBlock::number);
  // The first byte of a text field is its length, and 255 is more than these fields can hold.
  const auto tooLong = [](std::string bytes) { return bytes.replace(0, 1, "\xFF"); };
  // A record is sent as its size, its fields, the size of its rows and the rows, where a size of
  // -1 stands for nothing. A row of a unit has 68 bytes. Each case breaks one of these rules, or
  // names something that does not exist.
  for (const auto &[fault, code, body] : std::initializer_list<std::tuple<const char *, int, std::string>>{
           {"no register", 13, I16(0)},
           {"beyond the registers", 13, I16(157)},
           {"a negative register", 42, I16(-5) + Text("")},
           {"no block", 1, I16(5)},
           {"no key", 42, units + Text("Nothing")},
           {"the list of another register", 24, units + I32(1) + I16(1) + I16(348) + Text("Code") + I16(0)},
           {"a negative number of rows", 24, I16(5) + I32(1) + I16(-1) + I16(348) + Text("SerNr") + I16(0)},
           {"no record", 3, units + I32(-1)},
           {"a negative size", 3, units + I32(-2) + unit + I32(-1)},
           {"a size beyond the message", 3, units + I32(0x7FFFFFFF) + unit + I32(-1)},
           {"a short record", 3, units + Bytes(unit)},
           {"rows that are missing", 3, units + Bytes(unit + I32(68))},
           {"rows that are denied", 3, units + Bytes(unit + I32(-1) + row)},
           {"half a row", 3, units + Bytes(unit + I32(34) + row.substr(0, 34))},
           {"a text beyond its field", 3, units + Bytes(tooLong(unit) + I32(-1))},
           {"a text beyond its cell", 3, units + Bytes(unit + I32(68) + tooLong(row))},
           {"short settings", 10, company + Bytes("Ovrin")},
           {"empty settings", 10, company + Bytes("")},
           {"half a row of settings", 10, languages + Bytes("Ovrin")},
           {"a text beyond its setting", 10, company + Bytes(tooLong(Raw(CompanyBlock{})))},
           {"a long acknowledgement", -1, I32(0)},
       })
    EXPECT_TRUE(isDropped([&](Peer &peer) { peer.ask(code, body); })) << fault;
  EXPECT_TRUE(isDropped([&](Peer &peer) { peer.send("GET / HTTP/1.0\r\n\r\n"); }));
  // Several of the requests carry this unit, and none may have stored it in part.
  EXPECT_FALSE(Exists<UnitVc>("NEW"));
}

TEST_F(BrokenPeers, NoHandleOfTheServerCanBeNamed) {
  // Test and server share a process, so this is a handle that the server could really open.
  const OwnedHandle secret(M4HandleFrom(Raw(UnitVc::Row{"NO", "secret"}).data(), sizeof(UnitVc::Row)));
  // The record is sent with the bare handle in its field. The server must take rows from the
  // message alone: the reply has none, and the handle is neither read nor freed.
  const std::string reply = bystander.ask(14, I16(UnitVc::number) + Image(UnitVc{.Rows = secret.get()})).items;
  EXPECT_EQ(reply, Image(UnitVc{}));
  EXPECT_TRUE(M4HandleData(secret.get()));
}

TEST_F(BrokenPeers, IdsThatNameSomethingElseInTheFile) {
  // Many of these ids belong to records of other registers. Asked for as invoices, they must give
  // the same empty answer as ids that do not exist, and the client stays connected.
  for (int id = -2; id < 200; id++)
    EXPECT_EQ(bystander.ask(23, I16(InvoiceVc::number) + I32(id) + I32(0)).items, I16(0) + Image(InvoiceVc{})) << id;
}

TEST_F(BrokenPeers, AMessageMayTakeItsTime) {
  // The limit applies to the pause between two bytes and not to the whole message. Two requests in
  // a row also show that the server finds the border between them.
  for (const char byte : bystander.request(0) + bystander.request(0)) {
    letTimePass(LongestSilence - 1);
    bystander.send({&byte, 1});
  }
  // After a complete message a client may be silent for as long as it likes.
  letTimePass(10 * LongestSilence);
  EXPECT_EQ(bystander.receive().items + bystander.receive().items, I32(3233) + I32(3233));
  EXPECT_TRUE(locks(bystander));
}

TEST_F(BrokenPeers, NobodyReadsTheReply) {
  // The connection is closed without receiving, so the server finds nobody there when it answers.
  for (const auto &[code, body, items] : samples)
    ASSERT_TRUE(isDropped([&](Peer &peer) { peer.post(peer.request(code, body)), peer.close(); }))
        << "request " << code;
}

// A request, and the places in its body where its numbers, dates and amounts stand.
struct Seed {
  int code;
  std::string body;
  std::vector<std::size_t> fields;

  // `begin` is where the record starts in the body. Texts are left out. Other fields give a place
  // every two bytes, so a number of four bytes at 10 gives 10 and 12, and amounts one every seven.
  // Places behind the end are dropped, as a record may come without rows.
  void addFields(const std::vector<FieldDesc> &all, std::size_t begin) {
    for (const FieldDesc &field : all)
      for (int part = 0; part < field.storage() && !IsTextType(field.type); part += IsAmountType(field.type) ? 7 : 2)
        if (begin + field.offset + part < body.size()) fields.push_back(begin + field.offset + part);
  }
};

class RandomPeers : public BrokenPeers {
protected:
  // Collects valid requests to be spoiled later: the samples, the first and the last record of
  // each register that has any, and every report. The bystander must be logged in for this, which
  // the base class has done.
  RandomPeers() {
    for (const auto &[code, body, items] : samples)
      if (code != 32) seeds.push_back({code, body}); // no logins: checking a password is slow
    for (Register number = 1; number <= LastRegister; number++)
      if (const int count = CountRecords(number)) addStores(number, 1), addStores(number, count);
    for (const JobEntry &report : TheLanguage().reports) {
      const RcVc spec{.Media = 6, .rn = report.number};
      add(12, Text(""), RcVc::number, Bytes(Raw(spec)));
    }
  }

  // Overwrites up to five places of a valid message and keeps its size. With one chance in six
  // nothing is changed, so correct requests are mixed in.
  static std::string changed(Fuzz &fuzz, std::string message, const Seed &seed) {
    constexpr std::size_t head = 14, code = 10;
    const std::string extremes[] = {I16(0),      I16(1),          I16(-1),         I16(0x7FFF),
                                    I16(0x8000), I32(0x7FFFFFFF), I32(0x80000000L)};
    for (std::size_t changes = fuzz.below(6); changes > 0; changes--) {
      // One place in 50 is in the first ten bytes, which hold the length. A wrong length mostly
      // ends the connection at once, and little else would be tested if it were hit more often.
      std::size_t place = fuzz.below(50) ? code + fuzz.below(message.size() - code) : fuzz.below(code);
      // Seven times in eight a field of the record is hit instead, as long as the request has any.
      // Its places count from the body, so the head is added.
      if (!seed.fields.empty() && fuzz.below(8)) place = head + seed.fields[fuzz.below(seed.fields.size())];
      const std::string bytes = fuzz.below(2) ? std::string(1, fuzz.character()) : extremes[fuzz.below(7)];
      // What would reach beyond the end is cut off.
      bytes.copy(&message[place], message.size() - place);
    }
    return message;
  }

  std::vector<Seed> seeds;

private:
  void addStores(Register number, int n) {
    // The reply has two bytes, then the id in four, then the record, which is taken apart here for
    // the requests that store it.
    const std::string read = bystander.ask(2, I16(number) + I32(n) + Text("")).items;
    const std::string id = read.substr(2, 4), image = read.substr(6);
    // The record goes through request 14 first, and its answer is sent as a new record. The two
    // requests that name an existing id get the record as it was read.
    add(3, I16(number), number, bystander.ask(14, I16(number) + image).items);
    for (const int code : {9, 5}) add(code, I16(number) + id, number, image);
  }
  void add(int code, const std::string &first, Register number, const std::string &image) {
    const RecordDesc &record = DescribeRecord(number);
    Seed &seed = seeds.emplace_back(Seed{code, first + image});
    // The four bytes skipped are the size before the record. Behind the record stands the size of
    // the rows, another four. The places for rows lie in the first row.
    seed.addFields(record.fields, first.size() + 4);
    if (record.rows) seed.addFields(record.rows->fields, first.size() + 4 + record.size + 4);
  }
};

TEST_F(RandomPeers, DoNoHarm) {
  for (Fuzz fuzz; fuzz.goesOn();) {
    Peer peer(screen, port);
    letIn(peer);
    // Several messages on one connection let a request build on what earlier ones have left, until
    // the server ends it.
    for (int i = 0; i < 20 && peer.connected(); i++) {
      const Seed &seed = seeds[fuzz.below(seeds.size())];
      peer.send(changed(fuzz, peer.request(seed.code, seed.body), seed));
      peer.receive();
    }
    peer.close();
    ASSERT_TRUE(bystander.connected());
    // The other client may have ended this session, which is allowed.
    if (bystander.ask(0).result != 0) letIn(bystander);
    // Counted after the bystander has logged in again if necessary, so that exactly its session is
    // left.
    ASSERT_EQ(CountSessions(), 1);
    ASSERT_FALSE(HoldIsOpen());
  }
}

} // namespace
