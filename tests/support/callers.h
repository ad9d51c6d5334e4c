// Connections to a ServerProcess that a test controls step by step. Unlike the program's own client, they can send a
// request without waiting for the reply, read slowly, and disconnect at any time. They throw when the server sends
// nothing for a minute.
#pragma once

#include "database/network/requests.h"
#include "database/network/workstation.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <stdexcept>
#include <unistd.h>

class Caller {
public:
  explicit Caller(int port) : socket_(socket(AF_INET, SOCK_STREAM, 0)) {
    const timeval patience{.tv_sec = 60};
    const int on = 1;
    setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    setsockopt(socket_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    const sockaddr_in address{AF_INET, htons(static_cast<std::uint16_t>(port)), {htonl(INADDR_LOOPBACK)}};
    if (connect(socket_, reinterpret_cast<const sockaddr *>(&address), sizeof address) != 0)
      throw std::runtime_error("no server");
  }
  ~Caller() { vanish(); }
  Caller(const Caller &) = delete;

  void write(std::string_view bytes) { ::send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
  void vanish() { close(std::exchange(socket_, -1)); }
  bool isDropped() { return take(1).empty(); } // waits until the server disconnects (true) or sends something (false)
  bool hasNews() const {
    char next;
    return recv(socket_, &next, 1, MSG_PEEK | MSG_DONTWAIT) >= 0;
  }

protected:
  // Reads one message. `lengthPlace` is the offset of its length field.
  std::string message(std::size_t lengthPlace) {
    std::int32_t length = 0;
    const std::string head = take(lengthPlace + sizeof length);
    if (head.empty()) throw std::runtime_error("the server has ended the connection");
    std::memcpy(&length, &head[lengthPlace], sizeof length);
    return head + take(length - head.size());
  }

  std::string take(std::size_t size) {
    std::string bytes(size, '\0');
    for (std::size_t have = 0; have < size;) {
      const auto got = recv(socket_, &bytes[have], size - have, 0);
      if (got < 0 && errno == EAGAIN) throw std::runtime_error("the server does not answer");
      if (got <= 0) return {};
      have += got;
    }
    return bytes;
  }

private:
  int socket_;
};

class TextCaller : public Caller {
public:
  using Caller::Caller;

  static std::string framed(std::string_view text) {
    MessageWriter message;
    message(static_cast<std::int32_t>(text.size() + 4));
    return message.bytes() + std::string(text);
  }
  std::string reply() { return message(0).substr(4); } // ends with two zero bytes
  std::string ask(std::string_view text) { return write(framed(text)), reply(); }
};

class WireCaller : public Caller {
public:
  WireCaller(int port, std::string_view user = {}, std::string_view password = {}, std::string_view name = "HERE")
      : Caller(port) {
    WorkstationLogin login{name};
    perform(login);
    session_ = login.session;
    ask(RequestCode::userLogin, user, password);
  }

  void tell(RequestCode code, const auto &...items) {
    MessageWriter body;
    body(items...);
    write(RequestMessage({session_, code}, body));
  }
  ReplyStatus ask(RequestCode code, const auto &...items) { return tell(code, items...), reply(); }
  template <class Call> ReplyStatus perform(Call &call) {
    MessageWriter body;
    call.body(body);
    write(RequestMessage({session_, Call::code}, body));
    return reply([&](MessageReader &items) { call.reply(items); });
  }

  // Waits for the next message, without acknowledging it. Returns true for a chunk of a report, false for a reply.
  bool takeChunk() {
    last_ = message(2);
    ReplyKind kind;
    const std::string_view body = ReadReplyHeader(last_, kind);
    if (kind == ReplyKind::reportChunk) stream += body;
    return unacknowledged_ = kind == ReplyKind::reportChunk;
  }
  // Waits for the reply to the last request. Acknowledges the chunks of a report that come before it.
  ReplyStatus reply(const std::function<void(MessageReader &)> &read = {}) {
    do
      if (unacknowledged_) tell(RequestCode::acknowledgement, false);
    while (takeChunk());
    ReplyKind kind;
    MessageReader items(ReadReplyHeader(last_, kind));
    ReplyStatus status;
    status.items(items);
    if (read && status.result == ReplyStatus::served) read(items);
    return status;
  }

  std::string stream; // the report chunks received so far

private:
  std::int32_t session_ = 0;
  std::string last_;
  bool unacknowledged_ = false;
};
