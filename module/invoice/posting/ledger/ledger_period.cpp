#include "module/invoice/posting/ledger/ledger_period.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"

bool IsLedgerPeriodControlled() { return GetCachedParamQueryBySQL("TBLBFORMMAS")->IsOn("EDEFTERBELGEKONTROL"); }

// Whoever handed in a month has handed in all months before it. A branch may have done so for itself alone.
bool IsLedgerPeriodOpen(const QDateTime& Tarih)
{
    if (!IsLedgerPeriodControlled())
        return true;
    const TBasisClass& session = NeededSession();
    return !session.Connection()
                .run("select 1 from korvan.tbledefter where yil_kodu*12+ay_kodu>=$1 and isletme_kodu=$2 and sirket=$3"
                     " and (sube_kodu=$4 or coalesce(subelerdahil,1)<>0)",
                    {std::to_string(YearOfDate(Tarih) * 12 + MonthOfDate(Tarih)),
                        std::to_string(session.Company().IsletmeKodu), session.State().DatabaseName.toStdString(),
                        std::to_string(session.Branch())})
                ->rows();
}

bool CheckLedgerPeriod(QString& Metin, const QDateTime& Tarih)
{
    if (IsLedgerPeriodOpen(Tarih))
        return true;
    Metin = GetModuleMessageText(-6311).replace("%s", Tarih.toString("MM.yyyy"));
    return false;
}
