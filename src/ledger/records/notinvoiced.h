// What a project transaction has in place of the number of its invoice.
#pragma once

#include "registers/ProjTransVc.h"

#include <cstdint>
#include <string_view>

constexpr std::int32_t NotInvoiced = -1, InvoicedElsewhere = -2;

// Also what a draft bills: it waits again when that is deleted.
bool IsWaitingForInvoice(const ProjTransVc &work);
bool HasWorkToInvoice(std::string_view project);
