// VAT codes that approved documents use. These documents are printed and credited with the rates of their codes, so the
// rates must not change.
#pragma once

#include "blocks/VATCodesBlock.h"

bool HasApprovedDocuments(std::string_view code);
// Whether `code` has new rates although approved documents use this VAT code.
bool ChangesApproved(const VATCodesBlock &code);
