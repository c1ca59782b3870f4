/*
 * Answers questions about invoicing from special parameters, cached parameter records and the
 * session, so that callers need not know where a setting is kept. Most answers are a plain yes or
 * no; others turn a raw value into a usable one, with a fallback where it is out of range.
 * LimitOfYear and CostingOn also choose between a former and a present value by the day of the
 * document.
 */
#include "module/invoice/document/module_settings.h"
#include "module/core/format/dates.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/params/param_record.h"

static const TSpecialParam turnoverBonus{"CIROPRIMI", "MALFAZLASI", 43622,
    "The turnover premium is given as free goods. The value marks", TSpecialParam::Text},
    otvOfPurchasePrice{
        "FATURA", "OTVALISFIYAT", 43305, "The special consumption tax is charged on the purchase price."},
    silverWithholding{
        "FATURA", "GUMUSTEVKIFATUYGULAMASI", 43306, "The VAT of silver is charged on what its price exceeds"};

bool IsMalFazlasiCiroPrimi() { return turnoverBonus.IsOn(); }
QString GetMalFazlasiCiroPrimiParam() { return turnoverBonus.Value(); }
bool IsOtvAlisFiyat() { return otvOfPurchasePrice.IsOn(); }
bool IsGumusTevkifat() { return silverWithholding.IsOn(); }
bool IsOtvBirimAgirlik() { return OtvByOwnValue.IsOn(); }

// Withholding by line: of all documents, or of one side.
static const TSpecialParam& OfSide(TAltFat AltFat)
{
    return AltFatGC[AltFat] == 'G' ? PurchasesWithholdByLine : SalesWithholdByLine;
}
bool IsSatirBaziTevkifat(TAltFat AltFat) { return WithholdsByLine.IsOn() || OfSide(AltFat).IsOn(); }
bool IsSatisSatirBaziTevkifat() { return IsSatirBaziTevkifat(afSFat); }
void GetSatirBaziTevkifatParam(TAltFat AltFat, QString& Sonuc)
{
    // The setting of the side goes before the general one, whose value is returned whenever that
    // of the side is off.
    Sonuc = (OfSide(AltFat).IsOn() ? OfSide(AltFat) : WithholdsByLine).Value();
}

bool IsTeslimCariGosterme(QString& Tablo)
{
    // Tablo is filled in either case, so the caller can read from it without looking at the
    // result.
    const bool on = DeliveryCustomersApart.IsOn();
    Tablo = on ? "CASABITTESLIM" : "CASABIT";
    return on;
}
bool IsTeslimCariGoster() { return DeliveryCustomersApart.IsOn() && CheckDateLockForDate({5, 125}, poView).allowed; }
// Bound only by the exact value 1; with another value that counts as on, delivery customers are
// kept apart but not bound.
bool DeliveryCustomersAreBound() { return DeliveryCustomersApart.Value() == "1"; }
QString GetSevkTraTable() { return DeliveryCustomersApart.IsOn() ? "SEVKTRAEKRWITHTESLIMCARI" : "SEVKTRAEKR"; }

// Works without a session too, and then gives today's date.
QDateTime GetWorkDate() { return CurrentSession() ? CurrentSession()->WorkDate() : Today(); }
bool IsVersion5012() { return true; }
int GetSessionSirketYili() { return NeededSession().State().SirketYili; }

static const TSpecialParam exportWaybillsOpen{
    "EFATURA", "IHRACATIRSALIYEKILITLEME", 44603, "Waybills that belong to an export file are not locked."},
    specialVatBase{"FATURA", "KDVOZELMATRAH", 43311, "Goods with a special base are charged VAT on what their price"};

bool IsIhracatNumaraKontrol() { return ExportNumbersFree.IsOn(); }
bool IsIhracatIrsaliyeKilitleme() { return exportWaybillsOpen.IsOn(); }
bool IsKdvOzelMatrah() { return specialVatBase.IsOn(); }

static const TSpecialParam usualExemption{"FATURA", "ISTISNAONDEGER", 43312,
    "Exemption code that lines without VAT begin with; without it 351.", TSpecialParam::Whole};

int GetIstisnaOnDeger()
{
    // Text that is not a whole number falls back to 351: "302" gives 302, "30x" gives 351.
    bool whole = false;
    const int code = usualExemption.Value().toInt(&whole);
    return whole ? code : 351;
}

static const TSpecialParam numbersUnchecked{"EFATURA", "NUMARAKONTROLYAPMA", 43965,
    "Short names, with ; between them, of the companies whose", TSpecialParam::Text};

bool IsNumaraKontrolYapma()  // the value names the companies
{
    // Names are compared whole, with upper and lower case told apart and blanks kept: "A;B" names
    // B, "A; B" does not.
    return numbersUnchecked.IsOn()
        && numbersUnchecked.Value().split(';').contains(NeededSession().State().DatabaseName);
}

static const TSpecialParam automaticCells{
    "DINDEPO", "OTOMATIKISLEM", 43810, "Warehouses, with ; between them, whose cells are booked", TSpecialParam::Text};

bool GetOtomatikIslemDepo(int Depo1, int Depo2)
{
    // A lone 0 stands for all warehouses. Otherwise one of the two has to be listed: with "3;7" a
    // move from 3 to 5 is automatic, one from 4 to 5 is not. A warehouse number 0 means none and
    // does not match, even in a list like "0;3".
    const QStringList depots = automaticCells.Value().split(';');
    const auto named = [&](int depot) { return depot && depots.contains(QString::number(depot)); };
    return depots == QStringList("0") || named(Depo1) || named(Depo2);
}

bool IsMiktarsizSeri()
{
    // Either place can switch it on. The session is checked first, so the cached record is not
    // asked for without one.
    return SerialsWithoutQuantity.IsOn() || (CurrentSession() && GetCachedParamQuery(PRM_SERI)->IsOn("MALFAZSERI"));
}
bool IsIadeSeri()
{
    return ReturnsAskSerials.IsOn() || (CurrentSession() && GetCachedParamQuery(PRM_SERI)->IsOn("IADESERI"));
}

// Export documents reach the account only where that is set, and only from sales.
bool IsIrsIhrCariIsle(TFatTip Tipi, TAltFat AltFat)
{
    return Tipi != ftIhracat
        || ((AltFat == afSFat || AltFat == afSIrs || AltFat == afSBirIrs) && ExportsReachAccount.IsOn());
}

static const TSpecialParam silverInForeign{
    "FATURA", "GUMUSTEVKIFATDOVIZLIOZELFIYAT", 43313, "The special price of silver is in a foreign currency."},
    silverPriceNumber{"FATURA", "GUMUSTEVKIFATOZELFIYAT", 43314, "Number (1 to 4) of the price on the stock card",
        TSpecialParam::Whole};

bool IsGumusTevkifatDovizliOzelFiyat() { return IsGumusTevkifat() && silverInForeign.IsOn(); }
bool IsGumusTevkifatOzelFiyat() { return IsGumusTevkifat() && silverPriceNumber.IsOn(); }

int GetGumusTevkifatOzelFiyatTipi(const TGnlFat&)
{
    // Text that is no number becomes 0, and like 7 or any other number outside 1 to 4 it ends as
    // price 1.
    const int kind = IsGumusTevkifatOzelFiyat() ? silverPriceNumber.Value().toInt() : 1;
    return kind >= 1 && kind <= 4 ? kind : 1;
}

bool IsStopajTumStoklar() { return AllGoodsWithhold.IsOn(); }
bool IsIrsMuhLastir() { return CurrentSession() && GetCachedParamQuery(PRM_AFATURA)->IsOn("IRSMUHLASTIR"); }
QString GetIrsMuhKod() { return GetCachedParamQuery(PRM_AFATURA)->Text("IRSMUHKOD"); }

bool GetKullaniciSifre()
{
    const auto prm = GetCachedParamQuery(PRM_PAZARYERI);
    // One of the two fields is enough to count as set up.
    return !prm->Text("KULLANICI_ADI").isEmpty() || !prm->Text("SIFRE").isEmpty();
}
bool IsFarkliSubeSipSevk() { return CurrentSession() && GetCachedParamQuery(PRM_SFATURA)->IsOn("FARKLISUBESIPSEVK"); }
bool ShowDocDialog(const PARAM& Prm) { return Prm.FATURADA_SERI_VARMI == 'E'; }

void EnsureHiddenIsletme()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    // Looked up first, so that calling this again does not insert a second row.
    if (!database.run("select 1 from tblisletmeler where isletme_kodu=-3")->rows())
        database.run("insert into tblisletmeler (isletme_kodu,adi) values (-3,'INTERNAL(HIDDEN)')");
}

double LimitOfYear(const PARAM& prm, const QDateTime& day, double limit, double former)
{
    // With SINIRYILI 2024, a former limit of 100 and a present one of 150, a document of 2023 gets
    // 100 and one of 2024 gets 150. A former limit of 0 counts as unknown, and like an invalid day
    // it leads to the present one.
    return former > 0 && day.isValid() && day.date().year() < prm.SINIRYILI ? former : limit;
}

QChar CostingOn(const PARAM& prm, const QDateTime& day)
{
    const QChar former = prm.MALIYET_TIPI_ONCEKI;
    // The same choice by MALIYETYILI, except that a blank letter marks the former way as unknown.
    // The year itself already belongs to the present way.
    return former > ' ' && day.isValid() && day.date().year() < prm.MALIYETYILI ? former : prm.MALIYET_TIPI;
}
