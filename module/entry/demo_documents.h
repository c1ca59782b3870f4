// Two months of trade for the demo company of an installation, so that lists and reports have something to show.
#pragma once
#include <QString>

// Each holds the one before it: the orders of today and the waybills are for trying the bulk runs, those of the desks
// for planning.
enum class TDemoExtent { TwoMonths, WithWaitingOrders, WithWaitingWaybills, WithPlannedOrders };

// Saves them as a user's own would be saved: all or none, and once in the company's life. Does nothing in another
// company or branch, nor where somebody has entered documents already.
void AddDemoDocuments(TDemoExtent extent = TDemoExtent::WithPlannedOrders);
void AddDemoLoadings();                                             // the last step of the waiting orders
void AddDemoWarehouse();                                            // slips, and transfers to the second branch
QString DispatchOrder(const QString& order);                        // the number of its dispatch order
void ShipWholeOrder(const QString& order, const QString& waybill);  // by dispatch order and loading
void AddDemoDepots();  // goods that are away for repair, and transfers: one waits for its approval
