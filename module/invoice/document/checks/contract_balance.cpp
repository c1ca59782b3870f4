#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/header_record.h"
#include "platform/base/errors.h"

// A line that stands for goods of a waybill counts from the moment when the waybill no longer does: an invoice sets it
// aside behind its own save.
double BaglantiBakiyesi(int BaglantiNo, QChar GCKod)
{
    const auto rest = NeededSession().Connection().run(
        "select coalesce((select tutar-coalesce(devirkap,0) from tblbaglanti where baglantino=$1),0)"
        "-coalesce((select sum(case when sthar_gckod=$2 then 1 else -1 "
        "end*sthar_nf*sthar_gcmik*(1+coalesce(sthar_kdv,0)/100)) from tblsthar m where baglanti_no>0 and baglanti_no=$1"
        " and ((sthar_gckod=$2 and sthar_htur between 'H' and 'K' and not exists (select 1 from tblsthar w where "
        "w.inckeyno=m.irs_inckeyno and w.sthar_htur='H')) or (sthar_gckod<>$2 and sthar_htur in ('L','M')))),0)"
        "-coalesce((select "
        "sum(sthar_nf*greatest(sthar_gcmik-coalesce(firma_dovtut,0),0)*(1+coalesce(sthar_kdv,0)/100)) from tblsipatra"
        " where baglanti_no>0 and baglanti_no=$1 and sthar_gckod=$2 and sthar_htur='H'),0)",
        {std::to_string(BaglantiNo), QString(GCKod).toStdString()});
    const double amount = QString::fromUtf8(*rest->text(0, 0)).toDouble();
    return std::abs(amount) < 0.000001 ? 0 : amount;
}

void TGnlFat::BaglantiKontrol()
{
    if (const double rest = BaglantiBakiyesi(Ust.BaglantiNo, QChar(AltFatGC[FAltFat])); rest < 0)
        RaiseWarning(Msg(1997, "Attention: the amount of the contract is") + "\r\n"
            + FormatNDSValue(rest, NDSVal[ndstTutar], NDSOndalikTipi));
}
