#pragma once
#include "module/edoc/rules/model/ubl_node.h"
#include "module/invoice/document/links/named_waybills.h"

// Many invoices name their waybills only where people read it: in a note, or in a further reference of that kind. There
// a whole official number counts alone, and may still be that of something else. None, where waybills stand in their
// own place.
std::vector<TNamedWaybill> WaybillsInNotes(const UblNode& invoice);
