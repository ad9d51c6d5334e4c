// Whether this program runs alone, as a server or as a client. MOTCP.INI in the program's folder says so, a text file
// with one section:
//
//   setuptcp
//   192.168.1.10        the server, for clients
//   1234                its port
//   1234                port on which a server listens; other programs send commands to this port + 2. 0: any free port
//   3                   1 alone, 2 server, 3 client
//   Shop in the harbour the title of the window
#pragma once

#include "core/text.h"
#include "database/records/session.h"

#include <cstdint>
#include <filesystem>

struct NetworkSettings {
  std::string server = "127.0.0.1";
  std::uint16_t serverPort = 1234, listeningPort = 1234;
  RunMode mode = RunMode::local; // `local` if there are no network settings
  Str<60> title;                 // empty: the program's own title
};

NetworkSettings ReadNetworkSettings(const std::filesystem::path &file);
