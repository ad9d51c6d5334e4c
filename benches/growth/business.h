// A year of business of any size, added to the demo company through the rules of the program.
#pragma once

// With each invoice come its order, delivery and payment. There are a tenth as many items and purchases, a twentieth as
// many customers, and of everything else in proportion. Some of each kind stay open, and some are paid late.
void DoBusiness(int invoices);
