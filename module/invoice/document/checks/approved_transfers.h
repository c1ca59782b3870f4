// Of a transfer the header says in Exporttype whether its receiver has to approve it. A new one takes what the settings
// say, in its save, and keeps that.
#pragma once
#include "module/invoice/document/header_record.h"
#include "module/invoice/params/param_record.h"

inline constexpr TIhrIthTip kNeedsApproval{1};

inline TIhrIthTip ApprovalOfNew(TAltFat transfer, const PARAM& prm)
{
    return (transfer == afDepo ? prm.DEP_TRANS_ONAYLI : prm.LokalDepoOnay) == 'E' ? kNeedsApproval : ftBosTip;
}

inline bool NeedsApproval(const TUstBilgiler& header)
{
    return IsTransfer(header.FtIrSip) && header.Exporttype == kNeedsApproval;
}
