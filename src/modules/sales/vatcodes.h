// VAT codes that approved documents use. These documents are printed and credited with the rates of their codes, so the
// rates must not change.
#pragma once

#include "blocks/VATCodesBlock.h"

bool HasApprovedDocuments(std::string_view code);
bool ChangesApproved(const VATCodesBlock &code); // whether `code` changes the rates of approved documents
