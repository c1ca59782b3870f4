#include "module/invoice/posting/ledger/ledger_period.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"

bool IsLedgerPeriodControlled() { return GetCachedParamQueryBySQL("TBLBFORMMAS")->IsOn("EDEFTERBELGEKONTROL"); }

// Whoever handed in a month has handed in those before it. The year before may have later months that are open still,
// as an e-ledger begins in January. A branch may have handed in its own ledger alone.
bool IsLedgerPeriodOpen(const QDateTime& Tarih)
{
    if (!IsLedgerPeriodControlled())
        return true;
    const TBasisClass& session = NeededSession();
    return !session.Connection()
                .run("select 1 from korvan.tbledefter where yil_kodu>=$1 and ay_kodu>=$2 and isletme_kodu=$3 and"
                     " sirket=$4 and (sube_kodu=$5 or coalesce(subelerdahil,1)<>0)",
                    {std::to_string(YearOfDate(Tarih)), std::to_string(MonthOfDate(Tarih)),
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
