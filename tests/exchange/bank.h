// Fixture: a company that exchanges files with its bank. Today is 5 March 2005.
#pragma once

#include "blocks/BankFileBlock.h"
#include "blocks/CompanyBlock.h"
#include "exchange/bank/door.h"
#include "files.h"
#include "support/values.h"
#include "values/Country.h"

#include <gmock/gmock.h>

struct BankFiles : TextFiles {
  BankFiles() { JoinBankFiles(); }

  static void settleIn(std::int16_t country, BankFileBlock files = {}) {
    CompanyBlock company = {.Name = desk::FromUtf8("Åre AB"),
                            .Addr3 = "830 13 Town",
                            .OrgNr = "1234567-8",
                            .BankAccount = "1234.56.78901",
                            .PostGiro = "47 11-0",
                            .BankCustNr = "987"};
    company.CountryCode = country;
    StoreSettings(company);
    StoreSettings(files);
  }
};

// Makes a file with records of `length` characters. In `lines`, `_9_` stands for nine blanks, and blanks at the end are
// left out. The file ends with an empty line, as every exported file does.
inline std::string Records(std::size_t length, std::initializer_list<std::string> lines) {
  std::string file;
  for (std::string line : lines) {
    for (std::size_t at; (at = line.find('_')) != line.npos;)
      line.replace(at, line.find('_', at + 1) + 1 - at, std::stoi(line.substr(at + 1)), ' ');
    file += line.append(length - std::min(length, line.size()), ' ') + "\r\n";
  }
  return file + "\r\n";
}
