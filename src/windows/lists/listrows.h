// Reads the rows of a list as texts. Windows draw them, and a server sends them to the windows of its clients.
#pragma once

#include "database/network/requests.h"
#include "windows/window/windowrecord.h"

struct ListOrder {
  int windowClass = 0; // class of the list window; its description in the language file names the columns
  std::string key;
  bool descending = false;
};
ListOrder OrderOf(Window window);

// Reads `count` rows from position `first` on. Rows after the last record have the id NoRecord.
std::vector<ListRow> ReadListRows(const ListOrder &order, std::int32_t first, int count);
Recid ReadListId(const ListOrder &order, std::int32_t position);

std::span<const Request> ListRequests(); // for the server: the functions that answer clients that read list rows
