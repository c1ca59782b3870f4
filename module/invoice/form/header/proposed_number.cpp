#include "module/invoice/form/header/proposed_number.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/params/param_record.h"

QString PastSlipNumbers(TAltFat kind, const QString& number)
{
    if (!TransferKinds.contains(kind) && kind != afAmbarG)
        return number;
    const auto slips = NeededSession().Connection().run(
        "select distinct fatirs_no from tblfatuirs where fatirs_no>=$1 and ftirsip in ('8','9') and yedek='X'",
        {number.toStdString()});
    QSet<QString> taken;
    for (int row = 0; row < int(slips->rows()); row++)
        taken += QString::fromUtf8(slips->text(row, 0).value_or(""));
    QString free = number;
    while (taken.remove(free))
        free = IncBelgeNo15(TGnlFatNo(free));
    return free;
}

QString TGnlFatFrm::NextOrdinaryNumber()
{
    QString next;
    if (GnlPrm->FATURADA_SERI_VARMI == 'E')
        GetDefaultSeri(AltFat, next);
    else if (AltFat != afAFat && AltFat != afAIrs) {
        TGnlFatNo number;
        GetLastFaturaNo(*Query2, '0', false, number, true, AltFat);
        next = PastSlipNumbers(AltFat, number);
    }
    return next;
}

// Customer and kind decide on the series. What the user typed stays.
void TGnlFatFrm::OfferFittingNumber()
{
    if (offered.isEmpty() || !NumberIsOffered() || IsStored(*GnlFat))
        return;
    const bool exported = IsExportWaybill() && !IsTicked(Ebelge);
    const QString next = exported
        ? InExportSeries(AltFat, offered)
        : InOwnSeries(*GnlPrm, AltFat, AltFat == afSFat ? TakesEInvoices() : IsTicked(Ebelge), offered);
    if (next == offered)
        return;
    TakeNumber(next);
    UstSB->SetPanel(1, next);
    if (Gib_Numara && (AltFat == afSFat || exported))
        Put(Gib_Numara, OfficialNumber(*this));
    else if (Ebelge)
        EbelgeExit(nullptr);
}
