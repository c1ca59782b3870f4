/*
 * Tests a proposed number against the series that the document needs and replaces it where it does
 * not fit. InOwnSeries first settles which e-document comes of it, then checks the proposed
 * series, and counts on in the configured one only if that check fails. Documents that stay on
 * paper take the opposite way and leave a series of e-waybills. NextOfSeries starts from typed
 * letters instead and shares the counting in NextIn. The statements here only read the lists of
 * series and the stored numbers.
 */
#include "module/invoice/document/numbers/own_series.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/params/param_record.h"

// The flag alone decides for all kinds but sales invoices. A sales invoice to an electronic
// customer still goes to the archive if EFATUYGULANSIN is off.
static TEBelge Becomes(const PARAM& prm, TAltFat kind, bool electronic)
{
    if (kind != afSFat)
        return electronic ? ebEIrsaliye : ebYok;
    return prm.EFATUYGULANSIN == 'E' && electronic ? ebEFatura : prm.EARSIVUYGULANSIN == 'E' ? ebEArsiv : ebYok;
}

// All branches see the series of e-waybills. A branch's own begins with the letters of its e-invoices.
static QString WaybillSeries(const PARAM& prm)
{
    // False sorts before true, so a series sharing two letters with EFATBIRIMKOD comes first: with
    // ABC there, ABX wins over AAA. If none matches, the first in the alphabet is taken.
    const auto row = NeededSession().Connection().run(
        "select seri from eirsseri where coalesce(c_yedek1, ' ') <> 'E' order by left(seri, 2) <> left($1, 2), seri"
        " limit 1",
        {prm.EFATBIRIMKOD.toStdString()});
    return row->rows() ? QString::fromUtf8(row->text(0, 0).value_or("")) : QString();
}

// On paper the last number that is in no series of e-waybills counts on: one taken from there would be missing in it.
// The first one begins the kind's own series, where the company has them.
static TGnlFatNo NextOnPaper(const PARAM& prm, TAltFat kind, const TGnlFatNo& proposed)
{
    if (!OneOf(kind, {afSIrs, afDepo, afLokalDepo, afAmbarC}) || !IsEIrsSeri(proposed, nullptr))
        return proposed;
    const auto last = NeededSession().Connection().run(
        "select fatirs_no from tblfatuirs where sube_kodu=$1 and ftirsip=$2 and left(fatirs_no, 3) not in"
        " (select seri from eirsseri) order by fatirs_no desc limit 1",
        {std::to_string(NeededSession().Branch()), std::string(1, AltFatKod[kind])});
    if (last->rows())
        return IncBelgeNo15(QString::fromUtf8(last->text(0, 0).value_or("")));
    // GetDefaultSeri gives a whole number, of which only the letter is used: M leads to
    // M00000000000001, and no default series to a leading 0.
    QString ofSeries;
    if (prm.FATURADA_SERI_VARMI == 'E')
        GetDefaultSeri(kind, ofSeries);
    return (ofSeries.isEmpty() ? QString('0') : ofSeries.left(1)) + "00000000000001";
}

// Of last year's series, say, documents stay valid; the next one is in it only where the branch uses several at a time.
static bool GoesOnIn(const QString& series, const QString& unit, TKorModulPrm parameters)
{
    // A branch without a series of its own accepts any here; the callers still test whether the
    // series is valid.
    return unit.isEmpty() || series.compare(unit, Qt::CaseInsensitive) == 0
        || GetCachedParamQuery(parameters)->IsOn("COKLUBIRIM");
}

// Each kind counts apart, but all e-waybills go out in the one series.
static TGnlFatNo NextIn(const QString& series, TAltFat kind)
{
    // The numbers are read without counting up, and only the highest is raised. If waybills stand
    // at 12 and transfers at 15, both go on with 16; raising each by itself would give a number
    // twice.
    const std::vector<TAltFat> waybills{afSIrs, afDepo, afLokalDepo, afAmbarC};
    TXQuery q;
    TGnlFatNo last;
    for (const TAltFat each : std::ranges::find(waybills, kind) != waybills.end() ? waybills : std::vector{kind}) {
        TGnlFatNo number;
        GetLastEfatNo(q, series, each, number, false);
        last = std::max(last, number);
    }
    return IncBelgeNo15(last);
}

TGnlFatNo InOwnSeries(const PARAM& prm, TAltFat kind, bool electronic, const TGnlFatNo& proposed)
{
    const TEBelge becomes = Becomes(prm, kind, electronic);
    if (becomes == ebYok)
        return NextOnPaper(prm, kind, proposed);
    const bool fits = becomes == ebEFatura ? GoesOnIn(proposed.left(3), prm.EFATBIRIMKOD, PRM_EFAT)
            && IsEfatSeri(prm, proposed, nullptr, false, false, false, false)
        : becomes == ebEArsiv
        ? GoesOnIn(proposed.left(3), prm.EARSIVBIRIMKOD, PRM_EARSIV) && CheckEArchiveSeries(proposed.left(3))
        : becomes == ebEIrsaliye ? IsEIrsSeri(proposed, nullptr)
                                 : true;
    if (fits)
        return proposed;
    const QString series = becomes == ebEFatura ? QString(prm.EFATBIRIMKOD)
        : becomes == ebEArsiv                   ? QString(prm.EARSIVBIRIMKOD)
                                                : WaybillSeries(prm);
    // Without a series to count in, a number that does not fit is still better than none, so the
    // proposed one stays.
    if (series.isEmpty() || series == "GIB")
        return proposed;
    return NextIn(series, kind);
}

TGnlFatNo InExportSeries(TAltFat kind, const TGnlFatNo& proposed)
{
    // The proposed number's own series sorts first if it is among those for exports, so such a
    // number is kept.
    const auto series = NeededSession().Connection().run(
        "select seri from efatseri where c_yedek2='I' and coalesce(c_yedek1,' ')<>'A' order by seri<>left($1,3), seri"
        " limit 1",
        {proposed.toStdString()});
    const QString letters = series->rows() ? QString::fromUtf8(series->text(0, 0).value_or("")) : QString();
    if (letters.isEmpty() || proposed.startsWith(letters))
        return proposed;
    TXQuery q;
    TGnlFatNo next;
    GetLastEfatNo(q, letters, kind, next, true);
    return next;
}

// The comparison minds upper and lower case. The two series of the parameters count even if
// neither table lists them.
TGnlFatNo NextOfSeries(const PARAM& prm, TAltFat kind, const QString& letters)
{
    if (letters.size() == 3
        && (letters == prm.EFATBIRIMKOD || letters == prm.EARSIVBIRIMKOD
            || NeededSession()
                   .Connection()
                   .run("select from efatseri where seri=$1 union all select from eirsseri where seri=$1",
                       {letters.toStdString()})
                   ->rows()))
        return NextIn(letters, kind);
    return {};
}
