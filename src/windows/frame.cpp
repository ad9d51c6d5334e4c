#include "windows/frame.h"
