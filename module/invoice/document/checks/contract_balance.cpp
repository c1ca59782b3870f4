#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/stock/connection_balance.h"
#include "platform/base/errors.h"

void TGoodsChecks::BaglantiKontrol()
{
    if (const double rest = GetConnectionBalance({Ust.BaglantiNo, QChar(AltFatGC[FAltFat])}); rest < 0)
        RaiseWarning(Msg(1997, "Attention: the amount of the contract is") + "\r\n"
            + FormatNDSValue(rest, document.NDSVal[ndstTutar], document.NDSOndalikTipi));
}
