// The file that a workstation sends to its server to have it imported. The server keeps one such file at a time, beside
// the database. The file is deleted after the import, or when its session ends.
#pragma once

#include "database/network/requests.h"

#include <filesystem>

// For clients. Returns false if the user has broken off, or if the upload has failed; then a message was shown.
// `progress` gets the bytes sent so far.
bool UploadFile(const std::filesystem::path &file, std::string_view name,
                const std::function<void(std::int64_t sent)> &progress);

struct UploadedFile {
  std::filesystem::path file;
  str255 name; // its name at the workstation
};
std::optional<UploadedFile> CompleteUpload(); // of the current session; none until the whole file has arrived
void DiscardUpload(std::int32_t session);
bool IsUploadOfOtherUnderWay(std::int32_t session);

std::span<const Request> UploadRequests();
