// Registers the form designer with the windows.
#pragma once

void JoinFormDesigner();
