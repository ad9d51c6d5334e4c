// The door of the form designer.
#pragma once

void JoinFormDesigner();
