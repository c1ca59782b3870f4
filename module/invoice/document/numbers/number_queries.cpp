/*
 * Says which table and which kinds a document number is looked for in, and turns a typed short or
 * official number into the stored one. The kinds that share numbers are named in one place, and
 * the SQL conditions here are built from that list. InSeries and InSeriesAnywhere run the same
 * search on different tables; where it finds nothing better, what was typed comes back unchanged.
 */
#include "module/invoice/document/numbers/number_queries.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/core/text/series_number.h"
#include "module/data/cards/official_number.h"
#include "module/invoice/document/header_record.h"

QString DocNumberTable(const TUstBilgiler& Ust) { return AltFatUstTablo[Ust.FtIrSip]; }

// Waybills share their numbers with those that an invoice has set aside, whole or in parts.
std::vector<TAltFat> KindsSharingNumbers(TAltFat AltFat)
{
    if (AltFat == afSIrs)
        return {afSIrs, afSSIrs, afSPSIrs, afSBirIrs};
    if (AltFat == afAIrs)
        return {afAIrs, afSAIrs, afSPAIrs};
    return {AltFat};
}

QStringList CodesSharingNumbers(TAltFat AltFat)
{
    QStringList codes;
    for (const TAltFat kind : KindsSharingNumbers(AltFat))
        codes += QChar(AltFatKod[kind]);
    return codes;
}

// The blanks at both ends are needed: UsedQuestion puts this straight between "where" and "and".
QString FtIrSipCondition(TAltFat AltFat) { return Sql(" FtIrSip In %1 ", CodesSharingNumbers(AltFat)); }

// Compares the table's name with its capitals, so the entry in AltFatUstTablo has to keep this
// spelling.
bool LinesOutliveHeaders(TAltFat AltFat) { return QString(AltFatUstTablo[AltFat]) == "TBLFATUIRS"; }

bool HasLinesWithoutHeader(const TUstBilgiler& header)
{
    // Other kinds are answered without a query. A header of any kind that shares the numbers is
    // enough for the lines to count as owned.
    return LinesOutliveHeaders(header.FtIrSip)
        && Database()
               .run(
                   Sql("select 1 from tblsubeler b join tblsthar l on l.sube_kodu=b.sube_kodu and l.sthar_ftirsip in %1"
                       " and l.fisno=%2 and l.sthar_aciklama=%3 where not exists (select from tblfatuirs"
                       " where ftirsip in %1 and fatirs_no=%2 and cari_kodu=%3) limit 1",
                       CodesSharingNumbers(header.FtIrSip), header.FatIrs_No, header.Cari.Kod)
                       .toStdString())
               ->rows();
}

// Purchase documents carry the numbers of the supplier.
bool IsCariKeyedKind(TAltFat AltFat)
{
    return AltFat == afAFat || AltFat == afAIrs || AltFat == afSAIrs || AltFat == afSPAIrs || AltFat == afAProforma
        || AltFat == afAKProforma;
}

static QString InSeriesOf(
    const char* table, const SqlPiece& first, TAltFat kind, const QString& typed, const QString& customer)
{
    // From a12 the plain form is 000000000000A12.
    const QString whole = WholeSeriesNumber(typed),
                  plain = typed.toUpper().rightJustified(15, '0');  // somebody may have called one so
    QStringList meant = NumbersOfOfficial(typed);
    if (meant.isEmpty() && !whole.isEmpty())
        meant = {plain, whole};
    if (meant.isEmpty())
        return typed;
    // The last one only might be meant: a document that bears the official number goes first.
    const CachedRows stored(Database().run(Sql(
        "select (array_agg(fatirs_no order by %6 fatirs_no=%4,fatirs_no))[1] number from %1"
        " where %2 and fatirs_no in %3%5",
        SqlPiece{table}, SqlPiece{FtIrSipCondition(kind)}, meant, meant.last(),
        SqlPiece{customer.isEmpty() || !IsCariKeyedKind(kind) ? QString() : Sql(" and cari_kodu=%1", customer)}, first)
                                               .toStdString()));
    const QString number = stored.Text("NUMBER");
    // If the plain form is the one stored, the text was meant literally and is left as typed.
    return number.isEmpty() || number == plain ? typed : number;
}

QString InSeries(TAltFat kind, const QString& typed, const QString& customer)
{
    return InSeriesOf(AltFatUstKaynak[kind], {}, kind, typed, customer);
}

QString InSeriesAnywhere(TAltFat kind, const QString& typed, const QString& customer)
{
    // False sorts before true, so this customer's documents come first, and among them those of
    // the session's branch.
    return InSeriesOf(AltFatUstTablo[kind], {Sql("cari_kodu<>%1,sube_kodu<>%2,", customer, NeededSession().Branch())},
        kind, typed, customer);
}
