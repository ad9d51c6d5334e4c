// Reads the rows of a list as texts. Windows draw them, and a server sends them to the windows of its clients.
#pragma once

#include "database/network/requests.h"
#include "windows/window/windowrecord.h"

struct ListOrder {
  int windowClass = 0; // class of the list, which has the columns
  std::string key;
  bool descending = false;
};
ListOrder OrderOf(Window window);

// Reads `count` rows from position `first` on. Where there is no record, the row's id is NoRecord.
std::vector<ListRow> ReadListRows(const ListOrder &order, std::int32_t first, int count);
Recid ReadListId(const ListOrder &order, std::int32_t position);

std::span<const Request> ListRequests(); // serves the ReadListRows of clients
