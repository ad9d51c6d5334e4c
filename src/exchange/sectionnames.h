// Names of sections that belong to no single register or block.
#pragma once

#include <string_view>

constexpr std::string_view backupBegin = "tb", backupEnd = "tbend";
constexpr std::string_view endIsMarked = "1"; // behind backupBegin, by programs that write backupEnd

constexpr std::string_view keyFigures = "nyckel1", formsOfDocuments = "defblock2", numberSeries = "tser4";
constexpr std::string_view statementRows = "kgrupp2";
constexpr std::string_view versionNumber = "seqnr", companyNumber = "compnr";
