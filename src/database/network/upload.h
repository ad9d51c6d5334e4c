// The file that a workstation sends to its server to have it imported. There is room for one at a time, beside the
// database; it goes when it has been used, or with its session.
#pragma once

#include "database/network/requests.h"

#include <filesystem>

// A client. False: the user has broken off or has been told what went wrong. `progress` gets the bytes sent so far.
bool UploadFile(const std::filesystem::path &file, std::string_view name,
                const std::function<void(std::int64_t sent)> &progress);

struct UploadedFile {
  std::filesystem::path file;
  str255 name; // at the workstation
};
std::optional<UploadedFile> CompleteUpload(); // of the current session, when all of it has been written
void DiscardUpload(std::int32_t session);
bool IsUploadOfOtherUnderWay(std::int32_t session);

std::span<const Request> UploadRequests();
