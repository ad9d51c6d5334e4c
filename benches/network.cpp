// Compares Ovrin's server with a simple server that has the same customers in SQLite: requests per second of 1, 10 and
// 50 clients. Each client sends its next request as soon as it has the answer.
//
// The SQLite server ("theirs") uses the same event loop, transport and messages, but checks nothing and runs no rules.
// It has an index for each key. SQLite has its default settings; a second server uses its write-ahead log (WAL), the
// usual way to make it faster. All three servers write a store to the disk before they answer.
#include "app/program.h"
#include "database/network/recordrequests.h"
#include "database/records/database.h"
#include "desk/screenless/server_desktop.h"
#include "registers/CustVc.h"
#include "support/bench.h"
#include "support/desktop.h"
#include "support/serverprocess.h"
#include "support/sqlite.h"

#include <csignal>
#include <random>
#include <sys/prctl.h>
#include <sys/wait.h>

namespace {

constexpr int Customers = 10000;

void Need(bool right, const char *what) {
  if (right) return;
  std::fprintf(stderr, "bench_network: %s failed\n", what);
  std::exit(1);
}

// Both databases are filled from this function, so they hold the same customers. As 7919 and 10000
// have no common factor, no two customers share a name: number 2 gets 15838 % 10000 = 5838. The
// version changes only the credit limit, so a store leaves the code and name as they were.
CustVc Customer(int number, int version = 0) {
  CustVc customer{.Code = std::to_string(100000 + number)};
  customer.Name = "Customer " + std::to_string(number * 7919 % Customers);
  customer.CreditLimit = version;
  return customer;
}

// A desktop with real sockets, whose events go to the transport.
struct Networked : desk::ServerDesktop, desk::Program {
  Networked() { desktop = &interface, loop.serve(this); }
  bool preview(const desk::Event &) override { return false; }
  void handle(const desk::Event &event) override {
    if (const auto *news = std::get_if<desk::SocketEvent>(&event)) HandleSocketEvent(*news);
  }
  void settled() override {}
  bool mayEndSession() override { return true; }
};

// ---- the SQLite server ----------------------------------------------------------------------------------------------

constexpr const char *Tables = R"(
  CREATE TABLE Customers(Id INTEGER PRIMARY KEY, Code TEXT, Name TEXT, Category TEXT, SearchKey TEXT, Department TEXT,
                         Closed INTEGER, Data BLOB);
  CREATE UNIQUE INDEX ByCode ON Customers(Code);
  CREATE INDEX ByName ON Customers(Name, Code);
  CREATE INDEX ByGroup ON Customers(Category, Code);
  CREATE INDEX ActCode ON Customers(Code) WHERE Closed = 0;
  CREATE INDEX ActName ON Customers(Name, Code) WHERE Closed = 0;
  CREATE INDEX ActGroup ON Customers(Category, Code) WHERE Closed = 0;
  CREATE INDEX ActSearchKey ON Customers(SearchKey, Code) WHERE Closed = 0;
  CREATE INDEX ActDepartment ON Customers(Department, Code) WHERE Closed = 0;)";

// Answers one client in the format of Ovrin's replies, so the same Client can measure both
// servers. The connections of a server share one database, which must outlive them.
class SqliteConnection : public Connection {
public:
  explicit SqliteConnection(Sqlite &sqlite) : Connection(RequestFraming), sqlite_(sqlite) {}

private:
  void receive(std::string_view message) override {
    RequestHeader header;
    const std::string_view body = ReadRequestHeader(message, header);
    MessageWriter reply;
    if (header.code == RequestCode::find || header.code == RequestCode::update) {
      // In both kinds of request, ten bytes come before the image of the record. This must agree
      // with what request::FindByMainKey and request::Update write.
      constexpr std::size_t beforeRecord = 10;
      const std::string_view image = body.substr(beforeRecord);
      CustVc customer;
      image.copy(reinterpret_cast<char *>(&customer), sizeof customer);
      Blob stored;
      const auto take = [&](sqlite3_stmt *row) {
        stored.bytes.assign(static_cast<const char *>(sqlite3_column_blob(row, 0)), sqlite3_column_bytes(row, 0));
      };
      // Also done for an update, and before it: the reply to an update carries the new image and
      // the one that was stored until then.
      sqlite_.read("SELECT Data FROM Customers WHERE Code = ?", take, customer.Code.view());
      if (header.code == RequestCode::find)
        reply(!stored.bytes.empty(), 0, 0, stored);
      else
        update(customer, image), reply(std::int16_t(), 0, 0, std::int16_t(), Blob{std::string(image)}, stored);
    } else {
      reply(std::int16_t(1), 1); // accepts every login
    }
    send(ReplyMessage({}, reply));
  }

  // Updates only the column Data, so that SQLite need not change its indexes. Ovrin does not change its keys either.
  void update(const CustVc &customer, std::string_view image) {
    const OwnedHandle data(M4HandleFrom(image.data(), static_cast<std::int32_t>(image.size())));
    // Runs outside a transaction, so SQLite commits each update by itself, before the reply is
    // sent.
    sqlite_.run("UPDATE Customers SET Data = ? WHERE Code = ?", data, customer.Code.view());
  }

  Sqlite &sqlite_;
};

// Runs the SQLite server in a child process. The constructor returns only when the child has
// filled its table and listens, so port can be used at once.
class SqliteServer {
public:
  SqliteServer(const std::filesystem::path &file, const std::string &pragmas) {
    int told[2];
    // Output still in the buffers would otherwise be copied into the child and could be printed
    // twice.
    std::fflush(nullptr);
    Need(pipe(told) == 0 && (process_ = fork()) >= 0, "a second process");
    // serve does not return, so the child never goes on with the constructor or main.
    if (process_ == 0) serve(file, pragmas, told[1]);
    Need(read(told[0], &port, sizeof port) == sizeof port, "their start");
  }
  // The child's loop has no end of its own, so it is killed; waitpid then removes its process
  // entry.
  ~SqliteServer() { kill(process_, SIGKILL), waitpid(process_, nullptr, 0); }

  int port = 0;

private:
  [[noreturn]] void serve(const std::filesystem::path &file, const std::string &pragmas, int tell) {
    // Has the kernel kill the child when the parent ends, also when Need calls std::exit, which
    // does not run the destructors of main's variables.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    Sqlite sqlite(file, (pragmas + Tables).c_str());
    // One transaction for all rows; otherwise each of the 10000 inserts would be a commit of its
    // own.
    sqlite.run("BEGIN");
    for (int number = 0; number < Customers; number++) {
      const CustVc customer = Customer(number);
      const OwnedHandle data(D4RecordImage(CustVc::number, &customer));
      // Closed is 0 in every row, so the partial indexes hold all customers too.
      sqlite.run("INSERT INTO Customers VALUES(NULL, ?, ?, '', '', '', 0, ?)", customer.Code.view(),
                 customer.Name.view(), data);
    }
    sqlite.run("COMMIT");
    Networked own;
    // Port 0 lets the system choose a free one, which goes to the parent through the pipe.
    port = Listen(0, [&] { return std::make_shared<SqliteConnection>(sqlite); });
    Need(write(tell, &port, sizeof port) == sizeof port, "telling the port");
    own.loop.run([] { return false; });
    _exit(0);
  }

  int process_ = 0;
};

// ---- the clients --------------------------------------------------------------------------------------------------------

struct Load {
  const std::vector<Recid> &ids;
  int storesInHundred;
  // The fixed seed starts each measurement with the same series of draws, so both servers get the
  // same requests in the same order, as far as they get.
  std::mt19937 random{1};
  bool goesOn = false;
  long answered = 0;
  // Requests without an answer yet: ask adds one, receive takes one off, and a measurement ends
  // only at 0.
  int waiting = 0;
};

// Logs in with two requests, then sends look-ups and stores. It has just one request open at a
// time, so asked_ is enough to tell what a reply belongs to.
class Client : public Connection {
public:
  explicit Client(Load &load) : Connection(ReplyFraming), load_(load) {}

  void logIn() {
    MessageWriter body;
    body("bench", std::int16_t(1));
    ask(RequestCode::login, body);
  }

  void askNext() {
    const int number = static_cast<int>(load_.random() % Customers);
    // A draw of 0 to 99 is compared with the share: 0 never stores, 100 always does, and 10 stores
    // for the draws 0 to 9.
    if (std::cmp_less(load_.random() % 100, load_.storesInHundred)) {
      CustVc changed = Customer(number, static_cast<int>(load_.answered));
      // The record number comes from MakeOurs and is valid in Ovrin's database only; the SQLite
      // server finds the customer by code.
      ask(request::Update{{CustVc::number, &changed}, load_.ids[number]});
    } else {
      CustVc wanted{.Code = std::to_string(100000 + number)};
      ask(request::FindByMainKey{{CustVc::number, &wanted}, {}, 1, true});
    }
  }

private:
  template <class Call> void ask(Call &&call) {
    MessageWriter body;
    call.body(body);
    ask(Call::code, body);
  }
  void ask(RequestCode code, const MessageWriter &body) {
    // Counted before sending, so the request is open from the start.
    load_.waiting++;
    send(RequestMessage({session_, asked_ = code}, body));
  }

  void receive(std::string_view message) override {
    load_.waiting--;
    ReplyKind kind;
    MessageReader items(ReadReplyHeader(message, kind));
    ReplyStatus status;
    std::int16_t first = -1;
    status.items(items);
    items(first);
    if (asked_ == RequestCode::login) {
      items(session_);
      MessageWriter nobody;
      nobody("", "");
      // Sent within the same call that counted the login as answered, so the wait for all answers
      // cannot end between the two steps.
      return ask(RequestCode::userLogin, nobody);
    }
    if (asked_ == RequestCode::userLogin) return;
    // The first value must be 1 for a look-up, meaning found, and 0 for a store. A wrong answer
    // ends the program, so it is never counted as a fast one.
    Need(status.result == ReplyStatus::served && first == (asked_ == RequestCode::find), "a request");
    load_.answered++;
    if (load_.goesOn) askNext();
  }

  Load &load_;
  std::int32_t session_ = 0;
  RequestCode asked_{};
};

// Returns the best of three measurements, as other programs on the machine can only make a server slower.
double RequestsEachSecond(int port, int count, Load load) {
  constexpr int turn = 400; // milliseconds
  Networked own;
  const auto allAnswered = [&] { own.loop.wait([&] { return load.waiting == 0; }, 0); };
  std::vector<std::shared_ptr<Client>> clients;
  for (int i = 0; i < count; i++) {
    Need(Connect("127.0.0.1", port, clients.emplace_back(std::make_shared<Client>(load))), "connecting");
    clients.back()->logIn();
  }
  allAnswered();
  double best = 0;
  for (int turns = 0; turns < 3; turns++) {
    load.answered = 0;
    // The time includes the wait for the last answers, as these are counted too. 4000 answers in
    // 0.41 seconds give about 9756 a second.
    const double seconds = Seconds([&] {
      load.goesOn = true;
      for (const auto &client : clients) client->askNext();
      own.loop.wait([] { return false; }, turn);
      load.goesOn = false;
      allAnswered();
    });
    best = std::max(best, static_cast<double>(load.answered) / seconds);
  }
  CloseAllSockets();
  M4WaitTicks(50); // gives the server time to close these connections
  // The pointer leads to the interface of own, which is destroyed on return.
  desktop = nullptr;
  return best;
}

// Returns the record numbers, with the customer's number as index. The database is closed at the
// end, before main starts the server on the same file.
std::vector<Recid> MakeOurs(const std::filesystem::path &file) {
  std::vector<Recid> ids(Customers);
  const bool made = CreateDatabase(file, [&] {
    const DbUpdate together;
    for (int number = 0; number < Customers; number++) {
      CustVc customer = Customer(number);
      StoreRecord(CustVc::number, &customer, false, ids[number]);
    }
  });
  Need(made && CloseAllWindowsAndDb(), "making the company");
  return ids;
}

} // namespace

int main() {
  // The 0 keeps a TMPDIR that is already set.
  setenv("TMPDIR", "/var/tmp", 0); // the database is on a disk, not in memory
  TestDesktop screen;
  Need(LoadLanguage().empty(), "loading the language file");
  const std::vector<Recid> ids = MakeOurs(screen.folder / "OURS.ODB");
  const ServerProcess ours(screen.folder / "OURS.ODB", screen.machine.now());
  const SqliteServer plain(screen.folder / "plain.db", "");
  // With FULL, SQLite syncs the log at each commit, so here too a store is on the disk before the
  // answer.
  const SqliteServer tuned(screen.folder / "tuned.db", "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL;");

  struct Case {
    const char *name;
    int storesInHundred, port;
  };
  // Five cases with three numbers of clients each give 15 lines. Ovrin's server is measured anew
  // for each, right before its rival, so both meet similar conditions.
  for (const auto &[name, stores, port] : {Case{"look-ups", 0, plain.port},
                                           {"look-ups (theirs with WAL)", 0, tuned.port},
                                           {"stores", 100, plain.port},
                                           {"stores (theirs with WAL)", 100, tuned.port},
                                           {"1 store in 10 (theirs with WAL)", 10, tuned.port}})
    for (const int clients : {1, 10, 50}) {
      const double we = RequestsEachSecond(ours.port(), clients, {ids, stores});
      const double they = RequestsEachSecond(port, clients, {ids, stores});
      const std::string title =
          "server, " + std::to_string(clients) + (clients == 1 ? " client: " : " clients: ") + name;
      // The last column is above 1 when Ovrin's server answers more requests.
      std::printf("%-52s %12.0f/s %12.0f/s %7.2fx\n", title.c_str(), we, they, we / they);
      std::fflush(stdout);
    }
}
