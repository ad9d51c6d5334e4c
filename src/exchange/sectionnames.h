// Names of special sections in text files. Ordinary sections are named after a register or a settings block.
#pragma once

#include "output/textfile.h" // backupEnd

#include <string_view>

constexpr std::string_view backupBegin = "tb";
// A "1" after `backupBegin` tells that the file ends with `backupEnd`.
constexpr std::string_view endIsMarked = "1";

constexpr std::string_view keyFigures = "nyckel1", formsOfDocuments = "defblock2", numberSeries = "tser4";
constexpr std::string_view statementRows = "kgrupp2";
constexpr std::string_view versionNumber = "seqnr", companyNumber = "compnr";

// A part of the file with one line for each item. exchange/text/columns.h explains the marks "-" and "?".
constexpr std::string_view itemLines = "artikelinfo1";
constexpr std::string_view itemLineColumns =
    "Code Name Unit MinLevel Objects SalesAcc Price ItemType Group - - CostPrice InvCode ExtraCost SerialMode Location "
    "Weight Volume Text1 DepCode MarkupPct Recipe CommPct ?OldRecipeMark Text2 CostPriceMode PriceDate PriceRule "
    "VATCode "
    "PriceQty Closed";
