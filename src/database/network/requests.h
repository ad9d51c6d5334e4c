// Requests: calls that always run where the database is open. A client sends them to its server; other programs call
// them directly.
//
// Each request is a structure with its operands, their order in the message, and its work. It is written once, for
// client and server:
//
//   struct UserName {
//     static constexpr auto code = RequestCode::businessCall;
//     static constexpr std::int16_t subCommand = BusinessCall::userName; // only where the code has several
//     str255 user;
//     str255 name;                                   // a result; if the call fails, it keeps this first value
//
//     void body(auto &wire) { wire(user); }          // see codec.h
//     void reply(auto &wire) { wire(name); }         // may be left out
//     bool allowed() { return ...; }                 // whether the client's user has the right; may be left out
//     void serve() { name = Find<UserVc>(user)->UserName; }
//   };
//
//   str255 UserNameOf(std::string_view user) { return Performed(UserName{user}).name; }
//
// The folder of src that defines a request lists it, as `RequestOf<UserName>`, in a table that its door.cpp passes to
// AddRequests. Messages that serve() shows appear at the client, and CurrentSession() is the session of that client.
#pragma once

#include "database/network/headers.h"
#include "database/records/session.h"

#include <span>

// ---- the table ----------------------------------------------------------------------------------------------------------

struct Request {
  static constexpr std::int16_t noSubCommand = -1;

  RequestCode code;
  std::int16_t subCommand;
  bool (*serve)(MessageReader &body, MessageWriter &reply); // false: the body is malformed, and nothing was done
};

void AddRequests(std::span<const Request> requests);
// A request that is not in the table does nothing, and its reply is empty.
bool ServeRequest(RequestCode code, MessageReader &body, MessageWriter &reply);

template <class Call> bool ServeCall(MessageReader &body, MessageWriter &reply) {
  Call call{};
  call.body(body);
  if (!body.readWhole()) return false;
  bool allowed = true;
  if constexpr (requires { call.allowed(); }) allowed = call.allowed();
  if (HasRight(allowed)) call.serve();
  if constexpr (requires { call.reply(reply); }) call.reply(reply);
  return true;
}

template <class Call> constexpr std::int16_t SubCommandOf() {
  if constexpr (requires { Call::subCommand; }) return Call::subCommand;
  return Request::noSubCommand;
}

template <class Call> constexpr Request RequestOf = {Call::code, SubCommandOf<Call>(), ServeCall<Call>};

// ---- making a request --------------------------------------------------------------------------------------------

// Sends a request and waits for its reply (client.cpp). Returns false if the connection has ended, or if the user would
// not wait for a busy server. Then `reply` was not called, or could not read what came.
bool SendRequest(RequestCode code, const std::function<void(MessageWriter &)> &body,
                 const std::function<void(MessageReader &)> &reply);

template <class Call> bool AskServer(Call &call) {
  const auto body = [&](MessageWriter &wire) {
    if (SubCommandOf<Call>() != Request::noSubCommand) wire(SubCommandOf<Call>());
    call.body(wire);
  };
  return SendRequest(Call::code, body, [&](MessageReader &wire) {
    if constexpr (requires { call.reply(wire); }) call.reply(wire);
  });
}

// Runs the call here or, in a client, at the server. Returns false if the server has not done it.
template <class Call> bool Perform(Call &call) {
  if (IsClient()) return AskServer(call);
  call.serve();
  return true;
}

// Runs the call and returns it, so that its results can be used in the same expression.
template <class Call> Call &&Performed(Call &&call) {
  Perform(call);
  return std::forward<Call>(call);
}
