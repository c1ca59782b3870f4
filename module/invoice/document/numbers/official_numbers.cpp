// Official numbers: three characters of the series, the year, nine digits. They are built from the document's own
// number: ABC000000000123 of 2026 becomes ABC2026000000123.
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/text/series_number.h"
#include "module/core/text/text.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/params/param_record.h"

// The text after "from" goes into the statement unchanged, so values belong in the $1 places and
// come through the list.
static bool Exists(const std::string& from, std::initializer_list<db::Cell> values)
{
    return NeededSession().Connection().run("select 1 from " + from, values)->rows() > 0;
}

static const TSpecialParam officialNumberNineDigits{
    "FATURA", "GIBFATIRSNOYILSONKAR", 43968, "Official numbers take nine digits of the document's own"};

// Gives thirteen characters, which follow the three of the series. With the setting on, a number
// ending in 123456789 gives 2026123456789 for 2026; with it off, a 0 takes the place of the ninth
// digit from the right: 2026023456789. An invalid date has the year 0 in Qt and gives 0000.
static QString YearAndDigits(const QString& number, const QDateTime& date)
{
    return QString("%1").arg(date.date().year(), 4, 10, QChar('0'))
        + (officialNumberNineDigits.IsOn() ? number.right(9) : '0' + number.right(8));
}

// The number's own series when it is one of that family.
static QString SeriesOf(const QString& number, bool archive)
{
    const QString series = number.left(3).toUpper();
    // A row without c_yedek1 belongs to the family that is not the archive; without coalesce the
    // comparison with null would drop it. An empty result means that the series is not listed
    // there.
    return Exists(std::string("efatseri where seri=$1 and coalesce(c_yedek1,' ')") + (archive ? "='A'" : "<>'A'"),
               {series.toStdString()})
        ? series
        : QString();
}

static QString OrGib(const QString& series) { return series.isEmpty() ? QString("GIB") : series; }

// With Acik off the number only goes to upper case. Where AnyOfficialSeries is on, its first three
// characters are taken without a look at efatseri, and GIB never steps in. Otherwise Seri counts;
// with SeriTuret the number's own letters replace it if they differ and are listed, and GIB does
// if they are not. GetGibFatIrsNo passes those same letters as Seri, so no lookup happens from
// there.
void GibFatIrsNoKontrol(
    const TGnlFatNo& No, const QString& Seri, bool Acik, QString& Sonuc, bool SeriTuret, const QDateTime& Tarih)
{
    const bool own = AnyOfficialSeries.IsOn();
    QString series = own ? No.left(3) : Seri;
    if (Acik && !own && SeriTuret && No.left(3).toUpper() != Seri.toUpper())
        series = SeriesOf(No, false);
    Sonuc = (Acik ? (own ? series : OrGib(series)) + YearAndDigits(No, Tarih) : QString(No)).toUpper();
}

// A series that neither CheckEArchiveSeries accepts nor efatseri lists for the archive becomes
// GIB.
void GibFatIrsNoYilKontrol(const TGnlFatNo& No, const QString&, bool Acik, QString& Sonuc, const QDateTime& Tarih)
{
    // The branch's own series need not be listed.
    const QString series = CheckEArchiveSeries(No.left(3).toUpper()) ? No.left(3) : SeriesOf(No, true);
    Sonuc = (Acik ? OrGib(series) + YearAndDigits(No, Tarih) : QString(No)).toUpper();
}

// The first three characters stay as they are: no lookup, no GIB and no change to upper case.
void GibNoYilSonuKontrol(const TGnlFatNo& No, QString& Sonuc, const QDateTime& Tarih)
{
    Sonuc = No.left(3) + YearAndDigits(No, Tarih);
}

// The type alone does not decide: with either of these two terms, or without EFATIHRACAT, the
// document is treated like any other.
static bool IsExport(TIhrIthTip terms, TFatTip type, const PARAM& prm)
{
    return type == ftIhracat && terms != ftIhrKayit && terms != ftIhrKurFarki && prm.EFATIHRACAT;
}

static const TSpecialParam purchaseGetsOfficial{
    "FATURA", "OTOALISFATNO", 43969, "Purchases of suppliers with e-invoices get an official number"};

// Empty means no official number, as for a waybill that is not an export. Where invoices are sent
// and GetEfatCariTarih accepts the customer, the number is built, save for purchases without the
// setting. Failing that, sales invoices, and all these kinds where no invoices are sent, take the
// archive's form, or keep the plain number if there is no archive. What remains are purchases,
// export waybills and proformas: they get a built number, but NoKalsin leaves a purchase its own.
void GetGibFatIrsNo(TAltFat AltFat, const PARAM& Prm, const TCariMas& Cari, QString& Sonuc, bool NoKalsin,
    TIhrIthTip IhrTipi, TFatTip Tipi, const TGnlFatNo& No, const QDateTime& Tarih)
{
    Sonuc.clear();
    const bool invoice = AltFat == afSFat || AltFat == afAFat;
    if (!invoice && !(OneOf(AltFat, {afSIrs, afSProforma}) && IsExport(IhrTipi, Tipi, Prm)))
        return;
    Sonuc = No;
    const QString series = No.left(3);
    const bool sendsInvoices = Prm.EFATUYGULANSIN == 'E', sendsArchive = Prm.EARSIVUYGULANSIN == 'E',
               purchase = AltFat == afAFat;
    if (sendsInvoices && GetEfatCariTarih(Cari, Tarih)) {
        if (purchase && !purchaseGetsOfficial.IsOn())  // the supplier gives his invoices their numbers
            Sonuc.clear();
        else
            GibFatIrsNoKontrol(No, series, true, Sonuc, !purchase, Tarih);
    } else if (!sendsInvoices || AltFat == afSFat) {
        if (sendsArchive)
            GibFatIrsNoYilKontrol(No, series, true, Sonuc, Tarih);
    } else if (!purchase || !NoKalsin)
        GibFatIrsNoKontrol(No, series, true, Sonuc, true, Tarih);
}

static const TSpecialParam officialNumberMayRepeat{
    "FATURA", "GIBFATIRSNOKONTROL", 43970, "Nobody looks whether another document has the same official"};

// Only builds the question, so that a caller can run it when it likes; no value means that there
// is nothing to ask. A document numbered KendiNo may bear the same official number. An empty
// KendiNo exempts no numbered document.
static std::optional<db::Bound> GibFatIrsNoQuestion(
    TAltFat AltFat, const QString& GibNo, bool Ihracat, const TGnlFatNo& KendiNo)
{
    if (!OneOf(AltFat, {afSFat, afSIrs, afSProforma}) || GibNo.isEmpty() || officialNumberMayRepeat.IsOn()
        || (Ihracat && ExportsReachAccount.IsOn()))
        return {};
    const std::string documents =
                          "select from tblfatuirs where gib_fatirs_no=$1 and ftirsip in ('1','3') and fatirs_no<>$2",
                      proformas = "select from tblproformamas where gib_fatirs_no=$1 and fatirs_no<>$2";
    // A proforma is compared with other proformas only, the other kinds with both tables.
    return db::Bound{"select 1 where " + (AltFat == afSProforma ? "" : "exists (" + documents + ") or ") + "exists ("
            + proformas + ')',
        {GibNo.toStdString(), KendiNo.toStdString()}};
}

static std::optional<db::Bound> GibNoQuestion(TAltFat AltFat, const QString& GibNo, bool Atla)
{
    if (Atla || !OneOf(AltFat, {afSIrs, afDepo, afLokalDepo, afAmbarC}) || GibNo.isEmpty())
        return {};
    return db::Bound{"select 1 where exists (select from tblfatuirs where ebelge=1 and gib_fatirs_no=$1)"
                     " or exists (select from tblefatura where ftirsip in ('3','8') and gib_fatirs_no=$1)",
        {GibNo.toStdString()}};
}

// Without a question the database is not asked, and the answer is no.
static bool HasRows(const std::optional<db::Bound>& question)
{
    return question && NeededSession().Connection().run(question->sql, question->values)->rows() > 0;
}

bool GibFatIrsNoVar(TAltFat AltFat, const QString& GibNo, bool Ihracat, const TGnlFatNo& KendiNo)
{
    return HasRows(GibFatIrsNoQuestion(AltFat, GibNo, Ihracat, KendiNo));
}

bool GibNoKullanilmis(TAltFat AltFat, const QString& GibNo, bool Atla)
{
    return HasRows(GibNoQuestion(AltFat, GibNo, Atla));
}

std::optional<db::Bound> OfficialNumberQuestion(const TUstBilgiler& Ust, const TFlagler& Flagler)
{
    switch (Ust.EBelgeKont) {
    case 0:  // the invoice of an export may bear both numbers of its waybill
        // Only an export invoice passes its own number as the exempt one, since the waybill it
        // came from may have the same.
        return GibFatIrsNoQuestion(Ust.FtIrSip, Ust.Gib_Fatirs_No, Flagler.contains(fgDekIhrIth),
            Ust.FtIrSip == afSFat && Ust.Tipi == ftIhracat ? Ust.FatIrs_No : TGnlFatNo());
    case 1: return GibNoQuestion(Ust.FtIrSip, Ust.Gib_Fatirs_No, Flagler.contains(fgFatToIrs));
    default: return {};
    }
}

// Whoever has the right may type the number as he likes.
bool EfatNumaraKontrol(TAltFat AltFat, const PARAM& Prm, const TCariMas& Cari, TIhrIthTip IhrTipi, TFatTip Tipi,
    const TGnlFatNo& No, const QDateTime& Tarih)
{
    // A function, so that the right is asked about only once the kind of document is known to be
    // concerned.
    const auto bound = [] { return !CheckRight110(poOther); };
    const bool registered = (Prm.EFATUYGULANSIN == 'E' || Prm.EARSIVUYGULANSIN == 'E' || Prm.EFATIHRACAT)
        && GetEfatCariTarih(Cari, Tarih);
    // The first case that fits decides, even if it says no. A waybill to a registered customer is
    // therefore settled here and never reaches the test of EIRSALIYE below.
    if (Prm.EFATUYGULANSIN == 'E' && registered)
        return AltFat != afAFat && bound();
    if (Prm.EARSIVUYGULANSIN == 'E' && !registered && CheckEArchiveSeries(No.left(3)))
        return OneOf(AltFat, {afSFat, afSProforma}) && bound();
    if (!registered && IsExport(IhrTipi, Tipi, Prm) && IsEfatIhracatSeri(No.left(3)))
        return OneOf(AltFat, {afSIrs, afSProforma}) && bound();
    return OneOf(AltFat, {afSIrs, afDepo, afLokalDepo, afAmbarC}) && Prm.EIRSALIYE && bound();
}

static const TSpecialParam purchaseNumberForm{
    "EFATURA", "ALISFATNOYIL", 43971, "Purchase numbers keep the year of the e-invoice without", TSpecialParam::Text};

// ABC 2023 000000123: one character has to go, and a setting says which.
QString PurchaseNumberFromEInvoiceId(const QString& officialNumber)
{
    // Sixteen characters become fifteen. ABC2023000000123 gives ABC000000000123 without the
    // setting, ABC202300000123 with "4", and ABC023000000123 with any other value.
    if (!purchaseNumberForm.IsOn())
        return officialNumber.left(3) + "000" + officialNumber.right(9);
    if (purchaseNumberForm.Value() == "4")
        return officialNumber.left(7) + officialNumber.right(8);
    return officialNumber.left(3) + officialNumber.right(12);
}

// Two invoices of a supplier can shorten to the same number. If ABC2022000000123 is stored as
// ABC000000000123, then ABC2023000000123 gets ABC023000000123, the next form that is free. An
// invoice that is already stored keeps the number it has there.
QString PurchaseNumberFromEInvoiceId(const QString& officialNumber, TAltFat kind, const TCariKodu& supplier)
{
    const QString usual = PurchaseNumberFromEInvoiceId(officialNumber),
                  forms[] = {usual, officialNumber.left(3) + officialNumber.right(12),
                      officialNumber.left(7) + officialNumber.right(8)};
    // Documents without an official number are left out, so they do not make a form count as
    // taken.
    const auto stored = NeededSession().Connection().run(
        "select fatirs_no, gib_fatirs_no from fatuirs where ftirsip = $1 and cari_kodu = $2 and gib_fatirs_no <> ''"
        " and (gib_fatirs_no = $3 or fatirs_no in ($4, $5, $6))",
        {std::string(1, AltFatKod[kind]), supplier.toStdString(), officialNumber.toStdString(), forms[0].toStdString(),
            forms[1].toStdString(), forms[2].toStdString()});
    QStringList taken;
    for (size_t row = 0; row < stored->rows(); row++) {
        const QString number = QString::fromUtf8(*stored->text(row, 0));
        if (QString::fromUtf8(*stored->text(row, 1)) == officialNumber)
            return number;
        taken += number;
    }
    const auto* free = std::ranges::find_if(forms, [&](const QString& form) { return !taken.contains(form); });
    // With all forms taken the usual one is returned, so the result is not sure to be unused.
    return free == std::end(forms) ? usual : *free;
}

QString NumberOfNew(const QString& typed, TAltFat kind, const TCariKodu& supplier)
{
    // Longer than fifteen characters means a full official number, which has to be shortened. Only
    // for kinds numbered per supplier are the stored documents consulted.
    if (const QString official = AsOfficial(typed); official.size() > 15)
        return IsCariKeyedKind(kind) ? PurchaseNumberFromEInvoiceId(official, kind, supplier)
                                     : PurchaseNumberFromEInvoiceId(official);
    const QString number = typed.trimmed().toUpper();
    if (IsCariKeyedKind(kind))
        return PadLeftChar(number, 15, '0');
    // This gives something only for exactly three characters that name a series; any other text
    // goes on to NewNumber.
    const TGnlFatNo next = NextOfSeries(GetFatParam(kind), kind, number);
    return next.isEmpty() ? NewNumber(number) : QString(next);
}
