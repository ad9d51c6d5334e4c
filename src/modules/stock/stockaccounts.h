// What the postings of all stock documents share.
#pragma once

#include "core/m4val.h"
#include "core/text.h"

#include <initializer_list>

// On which account goods lie: that of the first of the locations which has one, else `otherwise`, else the company's. An
// empty location is the main one.
Str<10> StockAccountOf(std::initializer_list<std::string_view> locations, std::string_view otherwise = {});

// The text of a ledger transaction tells the currency of its document, and the rate.
str255 TextWithRate(std::string_view text, std::string_view currency, const m4val &rate);
