/*
 * Proposes a rate of exchange: the kind is settled first, then a rate agreed with the customer
 * goes before the general one of the day.
 */
#include "module/banking/rules/accounts/daily_rate.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"

int VarsayilanCevrim(const QString& CariKodu)
{
    // The card counts one higher than the kinds: 2 gives 1 (buying), while 0 and 1 leave the
    // choice to the company.
    if (const int onCard = CariKodu.isEmpty() ? 0 : GetCariDovizCevrim(CariKodu); onCard >= 2)
        return onCard - 1;
    return std::max<int>(NeededSession().Company().DovizCevrim, 1);
}

TGunlukKur GunlukKurOku(int DovTip, const QDateTime& Tarih, int Cevrim, const QString& CariKodu)
{
    const int kind = Cevrim == CevrimSecilsin ? VarsayilanCevrim(CariKodu) : Cevrim;
    if (TXQuery agreed; !CariKodu.isEmpty() && OpenCariKur(CariKodu, DovTip, Tarih, agreed)) {
        TXQuery currency;
        const bool known = currency.RecSQL(Sql("Select BIRIM From KUR Where SIRA = %1", DovTip));
        // GetCariKurValue gets the kind counted from 0; an unknown currency counts as a unit of 1.
        return {GetCariKurValue(kind - 1, agreed, known ? currency.Fields(0).AsInteger() : 1), true};
    }
    return {RateOn({.currency = DovTip, .day = Tarih, .kind = kind, .exactDay = true})};
}
