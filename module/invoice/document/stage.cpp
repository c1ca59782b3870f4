#include "module/invoice/document/stage.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/storage/stored_state.h"

Stage StageOf(const TGnlFat& document)
{
    if (!IsStored(document))
        return Stage::NotStored;
    const TUstBilgiler& asStored = document.EskiUst;
    return asStored.FatIrs_No.isEmpty() || asStored.Update_Kodu == 'Y' ? Stage::Unfinished : Stage::Finished;
}

bool SaveLeavesUnfinished(const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    const auto has = [&](TFlag flag) { return document.Flagler.contains(flag); };
    const bool waitsForBranch = u.Update_Kodu == 'Y' && document.FAltFat == afDepo && has(fgSakla) && !has(fgDorbex)
        && !TransferCariyeIslenir(document.Prm, u);
    return has(fgIncompleted) || (has(fgEfatura) && !has(fgEfaturaSakla)) || waitsForBranch;
}
