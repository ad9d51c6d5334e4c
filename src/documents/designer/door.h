// JoinFormDesigner() registers the windows of the form designer.
#pragma once

void JoinFormDesigner();
