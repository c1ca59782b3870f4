// What can be done with a stored e-document, by its state and by the user's rights. Menus offer it, and whoever does it
// asks again.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/edoc/engine/documents/document_row.h"
#include "platform/base/value_types.h"

enum class TDocumentDeed : uint8_t {
    HandOver,      // to a user
    Check,         // mark it as checked
    MakePurchase,  // an invoice or a waybill
    Answer,        // accept it, or parts of a waybill
    Refuse,        // what stands for a purchase is not refused any more
    RebuildRows,   // the copies of its header and lines
    UndoMatch,
    MakeVoucher,
    ShowNote,  // of its answer
    ShowAnswer,
    ShowDocument,   // that it stands for
    CancelOutside,  // it was cancelled outside the system
};
using TDocumentDeeds = TSetOf<TDocumentDeed>;

TDocumentDeeds DeedsFor(const TEDocumentRow& invoice);
TDocumentDeeds DeedsForWaybill(const TEDocumentRow& waybill, QDate today);
Verdict RightTo(TDocumentDeed deed, bool waybill);

// Why it cannot be done with this one; nothing, if it can.
QString WhyNot(TDocumentDeed deed, const TEDocumentRow& row, const TDocumentDeeds& possible, bool waybill);
