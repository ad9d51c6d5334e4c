// VAT codes that approved documents have. By their rates those are printed and credited.
#pragma once

#include "blocks/VATCodesBlock.h"

bool HasApprovedDocuments(std::string_view code);
bool ChangesApproved(const VATCodesBlock &code); // it has other rates than the stored one
