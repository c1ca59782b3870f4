// Two months of trade for the demo company of an installation, so that lists and reports have something to show.
#pragma once

enum class TDemoExtent { TwoMonths, WithWaitingOrders };  // the orders of today, for trying the bulk runs

// Saves them as a user's own would be saved: all or none, and once in the company's life. Does nothing in another
// company or branch, nor where somebody has entered documents already.
void AddDemoDocuments(TDemoExtent extent = TDemoExtent::WithWaitingOrders);
void AddDemoLoadings();  // the last step of the waiting orders
