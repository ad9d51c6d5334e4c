// What the payroll module exports for the tables of the system. app/wiring.cpp joins them.
#pragma once

#include "database/records/rules.h"

std::span<const RegisterRules> PaySlipRules();
