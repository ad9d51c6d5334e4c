// Adds a year of business to the demo company, through the rules of the program.
#pragma once

// Makes this number of invoices, each with its order and delivery, and most with a payment. There are a tenth as many
// items and purchases, and a twentieth as many customers. Some documents stay open, and some invoices are paid late.
void DoBusiness(int invoices);
