// Whether this program works alone, serves others or is served, as MOTCP.INI in the program's folder says: a text file
// with one section,
//
//   setuptcp
//   192.168.1.10        the server, for clients
//   1234                its port
//   1234                port on which a server listens; text commands come on the one two above. 0: any free one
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
  RunMode mode = RunMode::local; // without the file or its section; alone when the section names none
  Str<60> title;                 // empty: that of the program
};

NetworkSettings ReadNetworkSettings(const std::filesystem::path &file);
