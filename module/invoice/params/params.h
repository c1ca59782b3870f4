// The parameters that steer documents, as the branch's tables hold them. Their rows are read once and shared; every
// caller gets a record of its own, so that a change of the settings never reaches a document that is being worked on.
#pragma once
#include "module/invoice/params/param_record.h"

enum class TParamPart : uint8_t { Sales, Purchase, PurchaseRequest, PurchaseOffer, SalesRequest, SalesOffer };

// -1: the session's branch. GetFatParam (kind_rules.h) chooses the part
PARAM GetFatParamRecord(TParamPart part, int branch = -1);
void RefreshFatParams();  // after a change of the parameters
