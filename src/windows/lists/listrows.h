// The records of a list as texts: what a window draws, and what a server sends to the windows of its clients.
#pragma once

#include "database/network/requests.h"
#include "windows/window/windowrecord.h"

struct ListOrder {
  int windowClass = 0; // whose columns are shown
  std::string key;
  bool descending = false;
};
ListOrder OrderOf(Window window);

// So many from the position on, without an id where no record is.
std::vector<ListRow> ReadListRows(const ListOrder &order, std::int32_t first, int count);
Recid ReadListId(const ListOrder &order, std::int32_t position);

std::span<const Request> ListRequests(); // ReadListRows from a client
