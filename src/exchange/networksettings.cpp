/*
 * Reads the settings by position: after the line `setuptcp`, each call of `next` takes the first
 * field of the following line, so the calls must keep the order of the file. Missing lines count
 * as empty. Without the section, the defaults stay.
 */
#include "exchange/networksettings.h"

#include "core/m4val.h"
#include "exchange/text/reader.h"

// Zero is accepted only if it is written as "0", so an empty line gives the usual port. So does a
// number above 65535, such as 70000.
static std::uint16_t PortOr(std::uint16_t usual, std::string_view text) {
  const std::int32_t port = TextToInt(text);
  return (port > 0 || text == "0") && port <= 0xFFFF ? static_cast<std::uint16_t>(port) : usual;
}

NetworkSettings ReadNetworkSettings(const std::filesystem::path &path) {
  NetworkSettings settings;
  ImportReader file;
  if (!file.open(path)) return settings;
  while (file.nextLine())
    if (file.field() == "setuptcp") break;
  if (file.atEnd()) return settings;
  const auto next = [&] { return file.nextLine() ? file.field() : std::string_view(); };
  if (const auto server = next(); !server.empty()) settings.server = server;
  settings.serverPort = PortOr(settings.serverPort, next());
  settings.listeningPort = PortOr(settings.listeningPort, next());
  // If the section is there but its mode is missing or not a single digit from 0 to 3, the program
  // runs as `standalone`, not in the default mode `local`.
  const std::string_view mode = next();
  settings.mode =
      mode.size() == 1 && mode >= "0" && mode <= "3" ? static_cast<RunMode>(TextToInt(mode)) : RunMode::standalone;
  settings.title = next();
  return settings;
}
