// Values that ProjTransVc::InvNr has in place of an invoice number.
#pragma once

#include "registers/ProjTransVc.h"

#include <cstdint>
#include <string_view>

constexpr std::int32_t NotInvoiced = -1, InvoicedElsewhere = -2;

// True also for work that is in a draft of an invoice: if the draft is deleted, the work has to be invoiced again.
bool IsWaitingForInvoice(const ProjTransVc &work);
bool HasWorkToInvoice(std::string_view project);
