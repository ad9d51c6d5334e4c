// What a project transaction has in place of the number of its invoice.
#pragma once

#include <cstdint>

constexpr std::int32_t NotInvoiced = -1, InvoicedElsewhere = -2;
