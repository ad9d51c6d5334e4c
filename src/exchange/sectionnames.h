// Names of sections in text files that have a meaning of their own. The other sections are named after a register or a
// settings block.
#pragma once

#include "output/textfile.h" // backupEnd

#include <string_view>

constexpr std::string_view backupBegin = "tb";
constexpr std::string_view endIsMarked = "1"; // follows `backupBegin` if the file has `backupEnd` at its end

constexpr std::string_view keyFigures = "nyckel1", formsOfDocuments = "defblock2", numberSeries = "tser4";
constexpr std::string_view statementRows = "kgrupp2";
constexpr std::string_view versionNumber = "seqnr", companyNumber = "compnr";

// The section of items without their rows, each on one line.
constexpr std::string_view itemLines = "artikelinfo1";
constexpr std::string_view itemLineColumns =
    "Code Name Unit MinLevel Objects SalesAcc Price ItemType Group - - CostPrice InvCode ExtraCost SerialMode Location "
    "Weight Volume Text1 DepCode MarkupPct Recipe CommPct ?OldRecipeMark Text2 CostPriceMode PriceDate PriceRule "
    "VATCode "
    "PriceQty Closed";
