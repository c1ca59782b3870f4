#include "module/invoice/document/module_settings.h"
#include "module/core/format/dates.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/params/param_record.h"

// Without a session every setting is off.
static QString Value(const char* key, const char* group = "FATURA")
{
    return InvoiceSetting(key, group) ? ReadSettingValue(group, key) : QString();
}

bool IsMalFazlasiCiroPrimi() { return InvoiceSetting("MALFAZLASI", "CIROPRIMI"); }
QString GetMalFazlasiCiroPrimiParam() { return Value("MALFAZLASI", "CIROPRIMI"); }
bool IsOtvAlisFiyat() { return InvoiceSetting("OTVALISFIYAT"); }
bool IsGumusTevkifat() { return InvoiceSetting("GUMUSTEVKIFATUYGULAMASI"); }
bool IsOtvBirimAgirlik() { return InvoiceSetting("OTVBIRIMAGIRLIK"); }

// Withholding by line: of all documents, or of one side.
static const char* OfSide(TAltFat AltFat)
{
    return AltFatGC[AltFat] == 'G' ? "ALISSATIRBAZITEVKIFAT" : "SATISSATIRBAZITEVKIFAT";
}
bool IsSatirBaziTevkifat(TAltFat AltFat)
{
    return InvoiceSetting("SATIRBAZITEVKIFAT") || InvoiceSetting(OfSide(AltFat));
}
bool IsSatisSatirBaziTevkifat() { return IsSatirBaziTevkifat(afSFat); }
void GetSatirBaziTevkifatParam(TAltFat AltFat, QString& Sonuc)
{
    Sonuc = Value(InvoiceSetting(OfSide(AltFat)) ? OfSide(AltFat) : "SATIRBAZITEVKIFAT");
}

bool IsTeslimCariGosterme(QString& Tablo)
{
    const bool on = InvoiceSetting("TESLIMCARIGOSTERME", "CARI");
    Tablo = on ? "CASABITTESLIM" : "CASABIT";
    return on;
}
bool IsTeslimCariGoster()
{
    return InvoiceSetting("TESLIMCARIGOSTERME", "CARI") && CheckDateLockForDate({5, 125}, poView).allowed;
}
QString GetSevkTraTable()
{
    return InvoiceSetting("TESLIMCARIGOSTERME", "CARI") ? "SEVKTRAEKRWITHTESLIMCARI" : "SEVKTRAEKR";
}

QDateTime GetWorkDate() { return CurrentSession() ? CurrentSession()->WorkDate() : Today(); }
bool IsVersion5012() { return true; }
int GetSessionSirketYili() { return NeededSession().State().SirketYili; }

bool IsIhracatNumaraKontrol() { return InvoiceSetting("IHRACATNUMARAKONTROL", "EFATURA"); }
bool IsIhracatIrsaliyeKilitleme() { return InvoiceSetting("IHRACATIRSALIYEKILITLEME", "EFATURA"); }
bool IsKdvOzelMatrah() { return InvoiceSetting("KDVOZELMATRAH"); }

int GetIstisnaOnDeger()
{
    bool whole = false;
    const int code = Value("ISTISNAONDEGER").toInt(&whole);
    return whole ? code : 351;
}

bool IsNumaraKontrolYapma()  // the value names the companies
{
    return InvoiceSetting("NUMARAKONTROLYAPMA", "EFATURA")
        && Value("NUMARAKONTROLYAPMA", "EFATURA").split(';').contains(NeededSession().State().DatabaseName);
}

bool GetOtomatikIslemDepo(int Depo1, int Depo2)
{
    const QStringList depots = Value("OTOMATIKISLEM", "DINDEPO").split(';');
    const auto named = [&](int depot) { return depot && depots.contains(QString::number(depot)); };
    return depots == QStringList("0") || named(Depo1) || named(Depo2);
}

bool IsMiktarsizSeri()
{
    return InvoiceSetting("MIKTARSIZSERI") || (CurrentSession() && GetCachedParamQuery(PRM_SERI)->IsOn("MALFAZSERI"));
}
bool IsIadeSeri()
{
    return InvoiceSetting("IADESERI") || (CurrentSession() && GetCachedParamQuery(PRM_SERI)->IsOn("IADESERI"));
}

// Export documents reach the account only where that is set, and only from sales.
bool IsIrsIhrCariIsle(TFatTip Tipi, TAltFat AltFat)
{
    return Tipi != ftIhracat
        || ((AltFat == afSFat || AltFat == afSIrs || AltFat == afSBirIrs) && InvoiceSetting("IRS_IHR_CARI_ISLE"));
}

bool IsGumusTevkifatDovizliOzelFiyat() { return IsGumusTevkifat() && InvoiceSetting("GUMUSTEVKIFATDOVIZLIOZELFIYAT"); }
bool IsGumusTevkifatOzelFiyat() { return IsGumusTevkifat() && InvoiceSetting("GUMUSTEVKIFATOZELFIYAT"); }

int GetGumusTevkifatOzelFiyatTipi(const TGnlFat&)
{
    const int kind = IsGumusTevkifatOzelFiyat() ? Value("GUMUSTEVKIFATOZELFIYAT").toInt() : 1;
    return kind >= 1 && kind <= 4 ? kind : 1;
}

bool IsStopajTumStoklar() { return InvoiceSetting("STOPAJTUMSTOKLAR"); }
bool IsIrsMuhLastir() { return CurrentSession() && GetCachedParamQuery(PRM_AFATURA)->IsOn("IRSMUHLASTIR"); }
QString GetIrsMuhKod() { return GetCachedParamQuery(PRM_AFATURA)->Text("IRSMUHKOD"); }

bool GetKullaniciSifre()
{
    const auto prm = GetCachedParamQuery(PRM_PAZARYERI);
    return !prm->Text("KULLANICI_ADI").isEmpty() || !prm->Text("SIFRE").isEmpty();
}
bool IsFarkliSubeSipSevk() { return CurrentSession() && GetCachedParamQuery(PRM_SFATURA)->IsOn("FARKLISUBESIPSEVK"); }
bool ShowDocDialog(const PARAM& Prm) { return Prm.FATURADA_SERI_VARMI == 'E'; }

void EnsureHiddenIsletme()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    if (!database.run("select 1 from tblisletmeler where isletme_kodu=-3")->rows())
        database.run("insert into tblisletmeler (isletme_kodu,adi) values (-3,'INTERNAL(HIDDEN)')");
}
