// Whom a received e-invoice names.
#pragma once
#include "module/data/cards/customer.h"
#include "module/edoc/rules/model/ubl_node.h"

QString LastIdentification(const UblNode& party, const QStringList& schemes);  // his number: VKN, TCKN
TCariMas CardOf(const UblNode& party);                                         // as far as the invoice knows it
