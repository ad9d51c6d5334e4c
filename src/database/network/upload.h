// A client that imports a file sends it to its server first. The server stores it beside the database, and deletes it
// after the import, or when the client logs out. Only one client can do this at a time.
#pragma once

#include "database/network/requests.h"

#include <filesystem>

// Called by a client: sends the file to the server. Returns false if the user has pressed Esc, or after an error
// message.
bool UploadFile(const std::filesystem::path &file, std::string_view name,
                const std::function<void(std::int64_t sent)> &progress);

struct UploadedFile {
  std::filesystem::path file;
  str255 name; // the name that the client has sent
};
// Returns the file that the current client has sent, or nothing if it is not complete.
std::optional<UploadedFile> CompleteUpload();
void DiscardUpload(std::int32_t session);
bool IsUploadOfOtherUnderWay(std::int32_t session);

std::span<const Request> UploadRequests();
