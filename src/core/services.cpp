#include "core/services.h"

desk::Desktop *desktop = nullptr;
