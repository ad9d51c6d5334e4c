#include "database/network/requests.h"

#include <map>

static std::map<std::pair<RequestCode, std::int16_t>, Request> table;

void AddRequests(std::span<const Request> requests) {
  for (const Request &request : requests) table.insert_or_assign({request.code, request.subCommand}, request);
}

bool ServeRequest(RequestCode code, MessageReader &body, MessageWriter &reply) {
  std::int16_t subCommand = Request::noSubCommand;
  if (code == RequestCode::businessCall) body(subCommand);
  const auto found = table.find({code, subCommand});
  return found == table.end() ? !body.failed() : found->second.serve(body, reply);
}
