// A stored document stays with its customer while others of his belong to it.
#pragma once
#include "module/invoice/document/header_record.h"

QString WhyCustomerStays(const TUstBilgiler& stored);  // what the user is told; empty: it may go to another one
