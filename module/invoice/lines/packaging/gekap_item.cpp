/*
 * Turns a quantity of one stock into its GEKAP amount. SetQuantity takes the quantity in the first
 * unit, keeps it in the unit asked for and has GekapTutarHesapla price it, which converts again to
 * the unit of the tariff. Conversions beyond the first unit need OlcuBrList filled beforehand.
 */
#include "module/invoice/lines/packaging/gekap_item.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"

QString DayanakAciklamasi(int dayanak)
{
    static const char* const texts[] = {"GEKAP Yönetmeliği Madde 5/10 kapsamında Araç",
        "GEKAP Yönetmeliği Madde 5/10 kapsamında Elektrikli ve Elektronik Eşya",
        "GEKAP Yönetmeliği Madde 5/11 kapsamında Araç",
        "GEKAP Yönetmeliği Madde 5/11 kapsamında Elektrikli ve Elektronik Eşya",
        "GEKAP Yönetmeliği Madde 5/12 kapsamında Metal Ambalaj",
        "GEKAP Yönetmeliği Madde 5/12 kapsamında Plastik Ambalaj",
        "GEKAP Yönetmeliği Madde 5/12 kapsamında Cam Ambalaj", "GEKAP Yönetmeliği Madde 5/12 kapsamında Ahşap Ambalaj",
        "GEKAP Yönetmeliği Madde 5/12 kapsamında Kağıt/Karton Ambalaj",
        "GEKAP Yönetmeliği Madde 5/12 kapsamında Kompozit Ambalaj", "GEKAP Yönetmeliği Madde 5/16 kapsamında"};
    return dayanak >= 1 && dayanak <= 11 ? texts[dayanak - 1] : "";
}

long double TGekapItem::PerFirstUnit(int unit) const
{
    if (unit <= 1)
        return 1;
    const auto found = OlcuBrList.find(unit);
    if (found == OlcuBrList.end() || found->second.pay == 0 || found->second.payda == 0)
        RaiseWarning(Msg(23000, "Stock %1 has no conversion factor for unit %2.").arg(StokKodu).arg(unit));
    // With pay 1 and payda 12, one of the first unit is 1/12 of this one.
    return (long double)found->second.pay / found->second.payda;
}

void TGekapItem::GekapTutarHesapla()
{
    // Cleared first, so that a unit that raises leaves 0 and not the amount from before.
    Tutar = 0;
    if (GekapDurumu != gdHesBey || !DepozitoKodu.isEmpty())
        return;
    // By way of the first unit: 2 at a factor of 1/12 are 24 of the first, and at 0.5 those are 12
    // of the tariff's unit.
    const long double quantity =
        OlcuBr == OlcuBrEsles ? Miktar : Miktar / PerFirstUnit(OlcuBr) * PerFirstUnit(OlcuBrEsles);
    Tutar = double(quantity * GekapTutar);
}

void TGekapItem::SetQuantity(double firstUnit, int unit)
{
    Miktar = double(firstUnit * PerFirstUnit(unit));
    OlcuBr = std::max(unit, 1);
    GekapTutarHesapla();
}

QString TGekapItem::OlcuBrStr() const
{
    const auto found = OlcuBrList.find(OlcuBr);
    return found == OlcuBrList.end() ? QString() : found->second.name;
}
