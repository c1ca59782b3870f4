/*
 * Answers questions about a document held in memory: which taxes and extra costs it carries, what
 * is payable, whether exemption codes are needed, and which price list or tolerance counts. The
 * answers come from the header, the lines and the settings record, none of which is changed; some
 * also ask cached settings, special parameters or the database. For returns, the tax rules turn to
 * the settings of the opposite side's invoices. Other rules build on one another, as the check of
 * registered exports does on the exemption code lookup.
 */
#include "module/invoice/document/document_rules.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "platform/system/suite_libraries.h"

// False for a document without lines, so callers that need an answer there must test the header
// themselves.
static bool AnyLine(const TGnlKalemler& lines, const auto& is)
{
    return std::any_of(
        lines.KlmList().begin(), lines.KlmList().end(), [&](const TGnlKalemPtr& line) { return is(*line); });
}

// The withheld VAT stands as a negative extra cost 2.
bool IsTevkifatUygulanir(const TGnlFat& Fat)
{
    return Fat.Prm.TEV_KDV_KOD_DEGIS == 'E' && Fat.Ust.Fat_AltM[2] < 0 && Fat.Prm.FAT_ALTM2_TANIM == "TEVKİFAT"
        && Fat.IsFatura() && !IsReturn(Fat.Ust.Tipi);
}

// Purchases go back by a sales invoice, sales by a purchase: the settings that they were invoiced by. Null: it is no
// return.
static std::shared_ptr<const CachedRows> SettingsOfReturned(const TGnlFat& Fat)
{
    // Without a session or database there are no settings to fetch; callers then treat the return
    // by the document's own settings.
    if (!IsReturn(Fat.Ust.Tipi) || !CurrentSession() || CurrentSession()->Login().database.empty())
        return {};
    return GetCachedParamQuery(Fat.IsSatisTarafi() ? PRM_AFATURA : PRM_SFATURA);
}

// The document's own setting wins when it is not 0. With 0 of its own, a return whose invoice
// settings say 3 gives 3.
int IncomeTaxCost(const TGnlFat& Fat)
{
    const int own = Fat.Prm.STOPAJUYGULAMASI;
    const auto returned = SettingsOfReturned(Fat);
    return own || !returned ? own : returned->Integer("STOPAJUYGULAMASI");
}

TStayTax AccommodationTax(const TGnlFat& Fat)
{
    if (Fat.Ust.Konaklama != 1)
        return {};
    const PARAM& prm = Fat.Prm;
    TStayTax tax{prm.KONAKLAMA, prm.KONVERORAN,
        Fat.Ust.Tipi == ftIade ? prm.KonaklamaVergisiIadeHesabi : prm.KonaklamaVergisiHesabi};
    // Cost, rate and account are replaced together, so that a rate from one set of settings never
    // meets an account from another.
    if (const auto returned = tax.cost ? nullptr : SettingsOfReturned(Fat))
        tax = {returned->Integer("KONAKLAMA"), returned->Float("KONVERORAN"), returned->Integer("KONVERIADEHES")};
    // A cost without a rate above 0 counts as no tax, so testing the cost alone is enough for a
    // caller.
    return tax.cost && tax.rate > 0 ? tax : TStayTax{};
}

bool VatIsCost(const TGnlFat& Fat)
{
    // A return whose settings cannot be fetched ends in PutsVatIntoPrices, which is false for
    // returns.
    const auto returned = SettingsOfReturned(Fat);
    return returned ? returned->IsOn("KDVEKLENSIN") : PutsVatIntoPrices(Fat);
}

bool PutsVatIntoPrices(const TGnlFat& Fat) { return Fat.Prm.KDVEKLENSIN == 'E' && !IsReturn(Fat.Ust.Tipi); }

bool KeptByForeignTrade(const TUstBilgiler& Ust) { return Ust.Tipi == ftIhracat && HasSuiteLibrary("DisTicaret"); }

bool IsIhracKayitli(const TGnlFat& Fat)
{
    const TUstBilgiler& u = Fat.Ust;
    // A return is judged by the mark in its header JSON, not by its export type, and only if it is
    // an invoice.
    if (IsReturn(u.Tipi))
        return Fat.IsFatura() && HeaderJson(u)[kReturnsDeferredVat].toBool();
    return Fat.Totals.IsExportInvoice() && (u.Exporttype == ftIhrKayit || u.Exporttype == ftIhrKurFarki);
}

double OdenecekTutar(const TGnlFat& Fat)
{
    // With a total of 1200 that includes 200 of KDV and no OTV, a registered export leaves 1000 to
    // pay, other documents 1200. The cast keeps the sum in long double until it is rounded.
    return RoundToDecimals(Fat.Ust.GenelToplam - (IsIhracKayitli(Fat) ? (long double)Fat.Ust.KDV + Fat.Ust.OTV : 0),
        Fat.NDSVal[ndstTutar]);
}

bool KdvAyriIslenir(const TGnlFat& Fat)
{
    const PARAM& prm = Fat.Prm;
    // The comparison with a space keeps an unset code in the settings from matching documents
    // whose special codes are blank too. Registered exports are left out because nobody owes their
    // VAT.
    return prm.KDV_AYRILSIN == 'E' && prm.KDV_OZEL_KODU > ' '
        && (prm.KDV_OZEL_KODU == Fat.Ust.Kod1 || prm.KDV_OZEL_KODU == Fat.Ust.Kod2)
        && !Fat.Accounts.SiparisCariyeIslenirMi() && !IsIhracKayitli(Fat);
}

bool KdvSifirVar(const TGnlFat& Fat)
{
    return Fat.Ust.KDV == 0 || AnyLine(Fat.FGnlKalemler, [](const TGnlKalem& line) { return line.STra_KDV == 0; });
}

// Goods that cost nothing need a reason as well.
bool IstisnaGerekli(const TGnlFat& Fat)
{
    // Free goods must be above 0 before they are compared with the quantity, or a line with
    // neither would match as 0 == 0. The first discount counts as 100 percent only when its flag
    // says that it is a rate.
    return KdvSifirVar(Fat) || AnyLine(Fat.FGnlKalemler, [&](const TGnlKalem& line) {
        return line.STra_BF == 0 || (line.STra_MALFISK > 0 && line.STra_MALFISK == Fat.FGnlKalemler.GCMFMik(line))
            || (line.STra_SatIsk == 100 && line.Isk_Flag == itOran) || line.STra_SatIsk2 == 100
            || line.STra_SatIsk3 == 100 || line.STra_SatIsk4 == 100 || line.STra_SatIsk5 == 100
            || line.STra_SatIsk6 == 100 || Fat.Ust.Sat_IskT == Fat.Ust.GenelToplam;
    });
}

bool SigaraKalemVar(const TGnlFat& Fat)
{
    return Fat.Ust.Cari.SigaraCari && AnyLine(Fat.FGnlKalemler, [](const TGnlKalem& line) { return line.SigaraStok; });
}
bool KoliKalemVar(const TGnlKalemler& Kalemler)
{
    return AnyLine(Kalemler, [](const TGnlKalem& line) { return line.KoliStok || line.IsInParcel(); });
}
bool IsEIrsaliyeUygulanir(TAltFat AltFat, const PARAM& Prm)
{
    return Prm.EIRSALIYE || (AltFat == afLokalDepo && Prm.Konsinye == 'E');
}

static const TSpecialParam pharmacyOnWaybills{
    "FATURA", "ECZAUYGULAMASI", 43621, "Prices for pharmacists count on sales waybills, orders"};

// Sales invoices always follow the customer; other kinds only where that is set, on the sales side, and no returns.
bool IsEczaciBelgesi(const TUstBilgiler& Ust)
{
    const bool purchase = Ust.FtIrSip == afAFat || Ust.FtIrSip == afAIrs || Ust.FtIrSip == afASip
        || Ust.FtIrSip == afAmbarG || Ust.FtIrSip == afAlTalep || Ust.FtIrSip == afAlTeklif;
    // A sales invoice needs only the customer's mark; the setting is asked last, when the kind is
    // neither a purchase nor a return.
    return Ust.Cari.EczaciCari
        && (Ust.FtIrSip == afSFat || (!purchase && !IsReturn(Ust.Tipi) && pharmacyOnWaybills.IsOn()));
}

bool IsGeciciKdvSifirlama(const TGnlFat& Fat)
{
    return Fat.Prm.GEC_KDV_SIF_EKMAL == 'E' && FreesOfVat(Fat.Ust.Kod2, Fat.Prm);
}

bool HasDovizliKalem(const TGnlFat& Fat) { return Fat.Prm.DOVIZ_TAKIP == 'E' && Fat.Totals.DovizliKalemVarMi(); }

// The document's own code before that of the line before the first one on any line. -1 on the document: none at all.
int GetLineExemptionCode(const TGnlFat& Fat, int KalemIndex)
{
    const TGnlKalemler& lines = Fat.FGnlKalemler;
    // A document without lines gives 0 even if its header holds a code.
    if (!lines.KalemAdedi() || Fat.Ust.EfatOzelKod == -1)
        return 0;
    if (Fat.Ust.EfatOzelKod > 0)
        return Fat.Ust.EfatOzelKod;
    // The reserve list goes before the current lines, here and in the search below. An index that
    // finds no line counts as code 0.
    const TGnlKalem* line =
        lines.GetYedekKalem(KalemIndex) ? lines.GetYedekKalem(KalemIndex) : lines.GetKalem(KalemIndex);
    const int ofLine = line ? line->KalemDetay.ExemptionCode : 0;
    if (ofLine > 0)
        return ofLine;
    for (const TGnlKalemPtr& other : lines.GetYedekKalem(0) ? lines.YedKlmList() : lines.KlmList())
        if (other->KalemDetay.ExemptionCode > 0)
            return other->KalemDetay.ExemptionCode;
    return ofLine;
}

// Export-registered sales have codes of their own, and so have goods and buildings of an investment.
bool IsOzelKodIstisna(const QString& Kod, TIhrIthTip Tip, int EBelgeTipi)
{
    // Only an empty text passes here. A missing code that was turned into text is "0" and goes on
    // to the checks below.
    if (Kod.isEmpty())
        return true;
    if (Tip == ftIhrKayit)
        return QStringList{"701", "702", "703", "704"}.contains(Kod);
    // These two e-document types accept exactly one code each and never reach the table.
    if (EBelgeTipi == 9 || EBelgeTipi == 10)
        return Kod == (EBelgeTipi == 9 ? "308" : "339");
    return NeededSession()
        .Connection()
        .run("select 1 from efatozelkodekr where cast(kod as varchar(10))=$1", {Kod.toStdString()})
        ->rows();
}

QString MissingForRegisteredExport(const TGnlFat& Fat)
{
    constexpr int ofPermit = 702, permitLength = 11;
    const int code = GetLineExemptionCode(Fat, -1);
    // The code 0, for none, becomes "0", which is not among the registered codes, and so gives the
    // message.
    if (!IsOzelKodIstisna(QString::number(code), ftIhrKayit, 0))
        return "İhraç Kayıtlı Faturada Özel Kod Girilmelidir!";
    // Only code 702 asks for the permit number, and then on every line; the first line with a
    // wrong length is named.
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList())
        if (code == ofPermit && line->KalemDetay.AliciDIIBNO.size() != permitLength)
            return line->STra_KOD + " Alıcı DİİB No Bilgisi 11 Karakter Olmalıdır!";
    return {};
}

static const TSpecialParam riskTolerance{"FATURA", "RISKLIMITORAN", 44403,
    "Orders may pass the risk limit by this percentage, unless", TSpecialParam::Number};

double RiskLimitTutar(TAltFat AltFat, double Oran, double Tutar)
{
    // Other kinds get 0 even when a percentage is passed in. For an order of 10000, a rate of 8
    // gives 800; a rate of 0 with a setting of 5 gives 500.
    if (AltFat != afSSip || !riskTolerance.IsOn())
        return 0;
    return OranTutar(Tutar, Oran > 0 ? Oran : riskTolerance.Amount(), 1);
}

QString BelgeIliskileri(const TUstBilgiler& Ust)
{
    // Number, kind letter and customer code form one key without separators, so rows are found
    // only if they were stored in the same order.
    return "KALEMYERI = '" + QString(KalemYeri(Ust.FtIrSip))
        + "' And ANAHTAR = " + QuotedSQLStr(Ust.FatIrs_No + QChar(AltFatKod[Ust.FtIrSip]) + Ust.Cari.Kod);
}

int PriceNumberOf(const TUstBilgiler& Ust, const PARAM& Prm)
{
    const auto isList = [](int number) { return number >= 1 && number <= 4; };
    int ofCode = 0;  // many codes have nothing to do with prices
    if (Prm.OZEL_KOD1 == 'E' && Ust.Kod1 > ' ') {
        // The loop runs downwards and overwrites, so the lowest matching pair stays: if A stands
        // at 5 with 4 after it and at 1 with 2 after it, the result is 2. From the table, only the
        // first character of the field is read.
        if (TXQuery q; Prm.OZELKOD1_TABLODANMI == 'E') {
            if (q.RecSQL(Sql("Select HANGIFIYAT From OZELKOD1 Where OZELKOD = %1", QString(Ust.Kod1))))
                ofCode = q.Fields(0).AsString().left(1).toInt();
        } else
            for (int i = 7; i >= 1; i -= 2)  // pairs of a code and a number; the first one that fits
                if (Prm.OZEL_KOD1_SECIM[i] == Ust.Kod1)
                    ofCode = Prm.OZEL_KOD1_SECIM[i + 1].digitValue();
    }
    // A number outside 1 to 4, such as the -1 that digitValue gives for a letter, falls back to
    // the customer's list.
    return isList(ofCode) ? ofCode : isList(Ust.Cari.LISTE_FIATI) ? Ust.Cari.LISTE_FIATI : 0;
}

static const TSpecialParam transferReachesAccount{
    "FATURA", "OZELKOD2DEPOCARI", 43717, "Transfers with K as special code 2 reach the customer's account."};

bool IsSalesWaybillOption(const PARAM& Prm, TAltFat AltFat) { return Prm.OZEL_NAKLIYE == 'E' && AltFat == afSIrs; }
bool TransferCariyeIslenir(const PARAM& Prm, const TUstBilgiler& Ust)
{
    return Prm.DEP_TRANS_CARIYE == 'E' || (Ust.Kod2 == 'K' && transferReachesAccount.IsOn());
}
bool IsGeneralParamOn() { return CurrentSession() && CurrentSession()->Company().KarmaKoli == 'E'; }
bool CariHareketGerekli(const TGnlFat& Fat) { return Fat.Ust.GenelToplam != 0 || ZeroReachesAccount.IsOn(); }

double FiyatFarkHesapla(bool OranMi, double Yeni, double Eski, double Oran)
{
    // The rate raises the new price before the old one is taken off: 100 against 95 at 10 percent
    // gives 15. Without OranMi the rate is ignored and the result is 5.
    return double((OranMi ? Yeni * (1 + Oran / 100.0L) : (long double)Yeni) - Eski);
}
bool FiyatFarkPozitif(bool OranMi, double Yeni, double Eski, double Oran)
{
    return FiyatFarkHesapla(OranMi, Yeni, Eski, Oran) > 0;
}
double OranTutar(double a, double b, double c) { return double((long double)a * b * c / 100); }
// A limit of 0 means no limit, so even a negative value passes.
bool FloatGreaterOrZero(double Deger, double Sinir) { return Sinir == 0 || Deger >= Sinir; }
