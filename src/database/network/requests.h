// Requests: functions that have to run where the database is open. A client sends them to its server; any other program
// calls them directly.
//
// Each request is a structure with its parameters and results, their order in the message, and the function itself. It
// is written once, for client and server:
//
//   struct UserName {
//     static constexpr auto code = RequestCode::businessCall;
//     static constexpr std::int16_t subCommand = BusinessCall::userName; // only for codes with several requests
//     str255 user;
//     str255 name;                                   // a result; stays as it is if the request fails
//
//     void body(auto &wire) { wire(user); }          // see codec.h
//     void reply(auto &wire) { wire(name); }         // may be left out
//     bool allowed() { return ...; }                 // whether the client's user has the right; may be left out
//     void serve() { name = Find<UserVc>(user)->UserName; }
//   };
//
//   str255 UserNameOf(std::string_view user) { return Performed(UserName{user}).name; }
//
// A new request also needs a line in the door.cpp of its source folder, `RequestOf<UserName>`, in the table for
// AddRequests. Messages that serve() shows appear at the client. CurrentSession() is the session of that client.
#pragma once

#include "database/network/headers.h"
#include "database/records/session.h"

#include <span>

// ---- the table ----------------------------------------------------------------------------------------------------------

struct Request {
  static constexpr std::int16_t noSubCommand = -1;

  RequestCode code;
  std::int16_t subCommand;
  bool (*serve)(MessageReader &body, MessageWriter &reply); // false: the message has an error, and nothing was done
};

void AddRequests(std::span<const Request> requests);
// Runs the function of the request. If the code is unknown, does nothing, and leaves the reply empty.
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

// Sends a request and waits for its reply (client.cpp). Returns false if the connection has ended, or if the server was
// busy and the user has pressed Esc.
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

// Runs the request here or, in a client, at the server. Returns false if the server could not do it.
template <class Call> bool Perform(Call &call) {
  if (IsClient()) return AskServer(call);
  call.serve();
  return true;
}

// Runs the request and returns it with its results: `Performed(UserName{user}).name`.
template <class Call> Call &&Performed(Call &&call) {
  Perform(call);
  return std::forward<Call>(call);
}
