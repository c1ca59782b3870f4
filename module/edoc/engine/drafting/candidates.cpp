/*
 * Builds the SQL of bulk runs as text, from pieces that agree on their aliases: M the header, C
 * the card, W the data of a customer without a card, E the e-document. ApiAratabloMu splits the
 * work: rows of other programs go through the Api functions, saved documents through the Document
 * functions. For the latter, candidates, drafts and the check for other dates share the same
 * tables and conditions, so they agree on what fits. SourceKindOf decides which header table and
 * which FTIRSIP are read. Building the text already reads series, parameters and the session's
 * branch, so the session must stand in the right branch beforehand.
 */
#include "module/edoc/engine/drafting/candidates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/approved.h"
#include "module/edoc/engine/records/archive_records.h"
#include "module/edoc/engine/records/collection_links.h"
#include "module/edoc/engine/records/profiles.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/records/source_state.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/params/param_record.h"
#include <QLocale>

static const QString kWithoutCard = "000000000000000";  // the code of customers whose data stand in the document alone

static bool IsArchive(const TBatchEDocParams& params) { return params.EDocType == ebEArsiv; }

// While this is on, an archive run for sales abroad reads afSFat; while it is off, it reads
// afSProforma.
static const TSpecialParam foreignArchiveOfInvoices{
    "EARSIV", "FATURAYURTDISI", 43912, "Foreign e-archive drafts are made of invoices, not of proforma"};

// Exports and sales abroad may begin as proformas of the foreign trade module.
static bool ComesFromProforma(const TBatchEDocParams& params)
{
    if (params.ApiAratabloMu)
        return false;
    // The domestic case is excluded here: DisTicaretModulunden left on with efYurtici still gives
    // false, and SourceKindOf then answers afSFat.
    return IsArchive(params) ? params.YurtDisiBelge && !foreignArchiveOfInvoices.IsOn()
                             : params.DisTicaretModulunden && params.EFatBelgeTip != efYurtici;
}

TAltFat SourceKindOf(const TBatchEDocParams& params)
{
    // Indexed by TEIrsFlag, so the order must follow that enum and a new value needs an entry
    // here, or the read runs past the end. eiIhracKayitli (4) and eiIhracat (5) both land on
    // afSIrs.
    static constexpr TAltFat kWaybills[] = {afSIrs, afDepo, afAmbarC, afLokalDepo, afSIrs, afSIrs};
    if (params.EDocType == ebEIrsaliye)
        return kWaybills[params.EIrsBelgeTip];
    // Tested before the export rule below, so it wins. An e-invoice run with efIhracat gives
    // afSProforma when DisTicaretModulunden is set and afSIrs when it is not; efIhracKayitli
    // without it gives afSFat.
    if (ComesFromProforma(params))
        return afSProforma;
    // an export is invoiced to the customs by its waybill
    return !IsArchive(params) && !params.ApiAratabloMu && params.EFatBelgeTip == efIhracat ? afSIrs : afSFat;
}

// ---- Pieces

TFilterConditions BoundsOf(const TBatchEDocParams& params, bool withDates)
{
    // The conditions name columns of both M and C, so a statement that uses them has to join the
    // card as C, even if it selects nothing from it.
    TFilterConditions where;
    if (withDates)
        where.Within<QDateTime>("M.TARIH", {params.BasTarihi, params.BitTarihi});
    where.Within<QString>(BuyerOf(params), {params.BasCariKod, params.BitCariKod})
        .Within<QString>("M.FATIRS_NO", {params.BasBelgeNo, params.BitBelgeNo})
        .Within<QString>("M.PROJE_KODU", {params.BasProjeKodu, params.BitProjeKodu})
        .Equal(OwnText("M", "KOD1").text, params.Kod1)
        .Equal(OwnText("M", "KOD2").text, params.Kod2)
        .Equal("C.GRUP_KODU", params.CariGrupKodu);
    // Both the columns and the arrays are counted from 1: RAPOR_KODU1 goes with index 1,
    // RAPOR_KODU5 with index 5.
    for (int n = 1; n <= 5; n++)
        where.Within<QString>(QString("C.RAPOR_KODU%1").arg(n), {params.BasCariKodlar[n], params.BitCariKodlar[n]});
    return where;
}

QString BuyerOf(const TBatchEDocParams& params)
{
    // An empty CARI_KOD2 becomes NULL through NULLIF, so COALESCE falls back to CARI_KODU, as it
    // does for a real NULL. The filter, the join of the card, the selected code and the
    // registration test all use the text returned here, so they speak of the same customer.
    const QString second = "COALESCE(NULLIF(M.CARI_KOD2, ''), M.CARI_KODU)";
    if (params.EDocType == ebEIrsaliye && params.EIrsBelgeTip == eiLokalDepo)
        return second;
    // A C_YEDEK6 that is NULL or anything but 'F' takes the ELSE branch. Like the local depot
    // above, this kind does not look at TeslimCari.
    if (params.EDocType == ebEIrsaliye && params.EIrsBelgeTip == eiAmbarC)  // unless it is made out to an account
        return "CASE WHEN M.C_YEDEK6 = 'F' THEN M.CARI_KODU ELSE " + second + " END";
    return params.TeslimCari ? second : "M.CARI_KODU";
}

QString AmountColumns(bool netWithSpecialTax)
{
    // Each part is wrapped in COALESCE because a single NULL would make the whole sum NULL. With
    // BRUTTUTAR 100, GEN_ISK1T 10, FAT_ALTM1 5, F_YEDEK3 3 and the rest NULL, the net is 98 with
    // the special tax and 95 without it.
    QString net = "COALESCE(M.BRUTTUTAR, 0)";
    for (const char* discount : {"SAT_ISKT", "MFAZ_ISKT", "GEN_ISK1T", "GEN_ISK2T", "GEN_ISK3T"})
        net += QString(" - COALESCE(M.%1, 0)").arg(discount);
    for (const char* more : {"FAT_ALTM1", "FAT_ALTM2"})
        net += QString(" + COALESCE(M.%1, 0)").arg(more);
    if (netWithSpecialTax)
        net += " + COALESCE(M.F_YEDEK3, 0)";
    return "M.BRUTTUTAR, " + net + " NETTUTAR, M.KDV, M.F_YEDEK3 OTV, M.GENELTOPLAM, M.DOVIZTUT DOVIZTUTAR";
}

QString CurrencyName(const char* column)
{
    // MAX keeps the subquery to one value even if several rows of TBLEFATDOV carry the same code;
    // if none does, the name is NULL. The one arg call fills both places of %1.
    return QString("CASE WHEN COALESCE(%1, 0) = 0 THEN 'TL' ELSE (SELECT MAX(CURRENCYCODE) FROM TBLEFATDOV "
                   "WHERE KORVANCURRENCYCODE = CAST(%1 AS VARCHAR(20))) END")
        .arg(column);
}

QString YesOrNo(const QString& condition)
{
    // The condition is SQL and not a value, hence the SqlPiece. One that comes out NULL falls to
    // ELSE and reads as "No".
    return Sql("CASE WHEN %1 THEN %2 ELSE %3 END", SqlPiece{condition}, Msg(1085, "Yes"), Msg(1086, "No"));
}

QString WantedText(bool wanted)
{
    // The Turkish locale matters for the dotless i: "Hayır" becomes "HAYIR". TDraftRun::MakeAll
    // compares a column with this same function, so the spelling must come from here on both
    // sides.
    return QLocale(QLocale::Turkish).toUpper(wanted ? Msg(1085, "Yes") : Msg(1086, "No"));
}

// The first three characters of the numbers that become such e-documents; nothing where any number may.
static std::optional<QStringList> SeriesOf(const TBatchEDocParams& params)
{
    const bool archive = IsArchive(params), declaredExport = IsDeclaredExport(params);
    // The setting's value names the one side that stays bound to its series: "A" keeps archives
    // bound and frees e-invoices, "C" does the reverse, and another value frees both.
    const bool anySeries = AnyOfficialSeries.IsOn() && AnyOfficialSeries.Value() != (archive ? "A" : "C");
    // No value at all is not the same as an empty list: DocumentConditions then leaves the test of
    // the number out altogether.
    if (anySeries || IsNumaraKontrolYapma() || (archive && params.EArsivBelgeTip == eaGIB))
        return {};
    QStringList series;
    // Reads a column called seri, which is why the queries on birimkod below rename it.
    const auto add = [&](const CachedRows& rows) {
        for (int row = 0; row < rows.RowCount(); row++)
            series += rows.Text("seri", row);
    };
    if (archive) {
        series = params.SeriList;
        // Internet sales go by the series in SeriList alone; other archive runs add the unit codes
        // of the branch or of all branches.
        if (params.InternetTipliFatura)
            return series;
        if (params.SubelerDahil)
            add(edoc::Read("select birimkod seri from tblearsivprm where birimkod <> ''"));
        else
            series += QString(GetFatParam(afSFat).EARSIVBIRIMKOD);
        return series;
    }
    // A c_yedek1 that is NULL counts as a blank, so such a series is kept; without COALESCE the
    // comparison would drop it.
    add(edoc::Read(QString("select seri from tblefatseri where coalesce(c_yedek1, ' ') <> 'A'")
        + (declaredExport ? " and c_yedek2 = 'I'" : "")));
    // Declared exports stop here, with the series marked 'I', and get no unit code.
    if (declaredExport)
        return series;
    if (params.SubelerDahil)
        add(edoc::Read("select birimkod seri from tblefatprm where birimkod <> ''"));
    else
        series += QString(GetFatParam(afSFat).EFATBIRIMKOD);
    return series;
}

static QString OfBranch(const char* alias, const TBatchEDocParams& params)
{
    return params.SubelerDahil ? QString() : Sql("%1.SUBE_KODU = %2", SqlPiece{alias}, NeededSession().Branch());
}

// Of the one who is billed, on the day of the document. One without a card is known by his number.
static QString IsRegistered(const TBatchEDocParams& params)
{
    // An entry without EFATTARIH falls back to the document's own date and so counts as
    // registered. With a date of the 10th, a document of the 9th is not covered and one of the
    // 10th is.
    const QString listed = "EXISTS (SELECT 1 FROM EFATCARIEKR U WHERE COALESCE(U.EFATTARIH, M.TARIH) <= M.TARIH AND ";
    QString registered = listed + "U.KORCARI = " + BuyerOf(params) + ')';
    // W is joined by DocumentTables under this same flag; without it the alias would not exist in
    // the statement.
    if (params.MuhtelifFaturaGelsin)
        registered += " OR " + listed + "U.EFATVERGI IN (W.VERGI_NUMARASI, W.TCKIMLIKNO))";
    return registered;
}

// ---- Saved documents

static QString DocumentTables(const TBatchEDocParams& params)
{
    // LEFT JOIN keeps a document whose customer has no card; an inner join would lose it.
    // AltFatUstTablo gives the table for the same kind whose FTIRSIP DocumentConditions tests, so
    // both must go through SourceKindOf.
    return QString(AltFatUstTablo[SourceKindOf(params)])
        + " M LEFT JOIN TBLCASABIT C ON C.CARI_KOD = " + BuyerOf(params)
        + (params.MuhtelifFaturaGelsin ? " LEFT JOIN TBLMUHTELIFCASABIT W ON W.SUBE_KODU = M.SUBE_KODU AND "
                                         "W.FTIRSIP = M.FTIRSIP AND W.FATIRS_NO = M.FATIRS_NO"
                                       : "");
}

static TFilterConditions DocumentConditions(const TBatchEDocParams& params, bool withDates = true)
{
    const bool archive = IsArchive(params);
    TFilterConditions where = BoundsOf(params, withDates);
    where.Add(OfBranch("M", params)).Add(Sql("M.FTIRSIP = %1", AltFatKod[SourceKindOf(params)]));
    if (!params.MuhtelifFaturaGelsin)
        where.Add(Sql("M.CARI_KODU <> %1", kWithoutCard));

    // what is sold to an exporter stays in the country
    const char* const exported = "COALESCE(M.TIPI, 0) = 6 AND COALESCE(M.EXPORTTYPE, 0) NOT IN (5, 8)";
    // With TIPI 6, an EXPORTTYPE of 5 or 8 is a sale to an exporter, and any other, NULL included,
    // is an export. The COALESCE calls in the export test keep it from being NULL, so that NOT can
    // be put before it for archives.
    const char* const soldToExporter = "COALESCE(M.TIPI, 0) = 6 AND M.EXPORTTYPE IN (5, 8)";
    // Archives know just two cases: a document with TIPI 6 and EXPORTTYPE 5 belongs to the run
    // that is not for sales abroad.
    if (archive)
        where.Add((params.YurtDisiBelge ? "" : "NOT ") + QString("(%1)").arg(exported));
    else
        where.Add(params.EFatBelgeTip == efYurtici ? "COALESCE(M.TIPI, 0) <> 6"
                : params.EFatBelgeTip == efIhracat ? exported
                                                   : soldToExporter);
    if (const auto series = SeriesOf(params))
        where.Add(Sql("LEFT(M.FATIRS_NO, 3) IN %1", *series));
    return where;
}

static QString DocumentColumns(const TBatchEDocParams& params)
{
    // The name stored with the document goes before that of the card.
    const QString name = params.MuhtelifFaturaGelsin ? "COALESCE(W.CARI_ISIM, C.CARI_ISIM)" : "C.CARI_ISIM";
    return "M.SUBE_KODU, M.FATIRS_NO, M.TARIH, " + BuyerOf(params) + " CARI_KODU, " + name + " CARI_ISIM, "
        + AmountColumns() + ", 0 DOVIZBRUTTUTAR, " + CurrencyName("M.DOVIZTIP")
        + " DOVIZTIP, CASE WHEN COALESCE(M.DOVIZTIP, 0) = 0 THEN 1 ELSE 0 END YERLI";
}

static QString WantsPaymentLink()
{
    return Sql("CASE WHEN %1 THEN %2 ELSE %3 END", SqlPiece{CollectionLinkCondition("M")}, WantedText(true),
        WantedText(false));
}

static QString CandidateDocuments(const TBatchEDocParams& params)
{
    // Ends at E.FTIRSIP so that each use below can finish the comparison in its own way.
    const QString same = " E WHERE E.SUBE_KODU = M.SUBE_KODU AND E.FATIRS_NO = M.FATIRS_NO AND E.FTIRSIP ";
    // For FTIRSIP '1' the list below is '1' and '3', so an e-invoice made of the waybill blocks
    // the invoice too. For other kinds the CASE yields NULL, which matches nothing. A TBLEFATURA
    // row with YEDEK4 = 3 does not block, so its document remains a candidate.
    TFilterConditions where = DocumentConditions(params);
    // it goes out once, as the one or the other; the invoice of an export perhaps with its waybill
    where.Add(Approved("M").text)
        .Add("NOT EXISTS (SELECT 1 FROM TBLEFATURA" + same
            + "IN (M.FTIRSIP, CASE WHEN M.FTIRSIP = '1' THEN '3' END) AND COALESCE(E.YEDEK4, 0) <> 3)")
        .Add("NOT EXISTS (SELECT 1 FROM TBLEARSIV" + same + "= M.FTIRSIP)")
        .Add("NOT EXISTS (SELECT 1 FROM TBLGECERSIZBELGE G WHERE G.FTIRSIP = M.FTIRSIP AND G.FATIRS_NO = M.FATIRS_NO "
             "AND G.CARI_KODU = M.CARI_KODU)");
    // Archives take the negation of the test that e-invoices take, so apart from exports a
    // document is not offered to both for the same customer.
    if (IsArchive(params))
        where.Add("M.FATIRS_NO NOT LIKE 'GIB%'").Add("NOT (" + IsRegistered(params) + ')');
    else if (params.EFatBelgeTip != efIhracat)  // exports go to the customs
        where.Add(IsRegistered(params));
    // Without links the column is an empty text, which differs from WantedText(true), so MakeAll
    // asks for none.
    const bool withLinks = !IsArchive(params) && GetCachedParamQuery(PRM_EFAT)->IsOn("TAHSLINKEKLE");
    return Sql("SELECT %1, M.KAYITYAPANKUL, 0 INCKEYNO, %2 MATCHESTAHSLINKKURAL FROM %3 WHERE %4 "
               "ORDER BY M.TARIH, M.FATIRS_NO",
        SqlPiece{DocumentColumns(params)}, SqlPiece{withLinks ? WantsPaymentLink() : "''"},
        SqlPiece{DocumentTables(params)}, where.Text());
}

static SqlPiece UnsentDrafts(const TBatchEDocParams& params)
{
    // Follows the word JOIN in the statements, so a document without a draft drops out. For
    // archives a draft is unsent while EARSIVID is NULL, for e-invoices while DURUM is 1.
    return {IsArchive(params)
            ? "TBLEARSIV E ON E.SUBE_KODU = M.SUBE_KODU AND E.FTIRSIP = M.FTIRSIP AND E.FATIRS_NO = M.FATIRS_NO AND "
              "E.DURUM IS NOT NULL AND E.EARSIVID IS NULL"
            : "TBLEFATURA E ON E.SUBE_KODU = M.SUBE_KODU AND E.FTIRSIP = M.FTIRSIP AND E.FATIRS_NO = M.FATIRS_NO AND "
              "E.DURUM = 1 AND COALESCE(E.YEDEK4, 0) <> 3"};
}

static QString DraftColumns(const TBatchEDocParams& params)
{
    // The invoice branch selects empty texts so that both kinds answer the same columns. A YEDEK2
    // that is NULL reads as paper.
    return YesOrNo("E.YEDEK1 = 'E'") + " YEDEK1, E.GIB_FATIRS_NO, E.INCKEYNO, E.KAYITYAPANKUL, "
        + (IsArchive(params) ? Sql("CASE WHEN E.YEDEK2 = 'E' THEN %1 ELSE %2 END GONDERIM, E.YEDEK12 EPOSTAADR",
               Msg(-1962, "E-mail"), Msg(4658, "On paper"))
                             : "'' GONDERIM, '' EPOSTAADR");
}

static QString DocumentDrafts(const TBatchEDocParams& params)
{
    // Approval and registration are not tested again: a draft stays listed even if either has
    // changed since it was made.
    return Sql("SELECT %1, %2 FROM %3 JOIN %4 WHERE %5 ORDER BY M.TARIH, M.FATIRS_NO",
        SqlPiece{DocumentColumns(params)}, SqlPiece{DraftColumns(params)}, SqlPiece{DocumentTables(params)},
        UnsentDrafts(params), DocumentConditions(params).Text());
}

bool HasDraftsOfOtherDates(const TBatchEDocParams& params)
{
    // ApiConditions tests no dates, so nothing can lie outside of them.
    if (params.ApiAratabloMu)
        return false;
    TFilterConditions inside;
    inside.Within<QDateTime>("M.TARIH", {params.BasTarihi, params.BitTarihi});
    // The other conditions come without dates, and the date range is then added in the negative.
    // Since DocumentDrafts uses the same function, what is found here would be in its list but for
    // the date.
    TFilterConditions where = DocumentConditions(params, false);
    where.Add("NOT (" + inside.Text().text + ')');
    return edoc::Read(Sql("SELECT 1 FROM %1 JOIN %2 WHERE %3 LIMIT 1", SqlPiece{DocumentTables(params)},
                          UnsentDrafts(params), where.Text()))
        .Found();
}

// ---- What other programs handed in

static QString ApiColumns()
{
    // The header holds the customer's name itself, so neither C nor W is joined and the conditions
    // of BoundsOf cannot be used with these columns.
    return "M.SUBE_KODU, M.FATIRS_NO, M.TARIH, M.CARIKOD CARI_KODU, M.CARI_ISIM, M.BRUTTUTAR, 0 NETTUTAR, M.KDV, "
           "M.OTV, M.GENELTOPLAM, M.DOVIZTUTAR, M.DOVIZBRUTTUTAR, "
        + CurrencyName("M.DOVIZTIP") + " DOVIZTIP, CASE WHEN COALESCE(M.DOVIZTIP, 0) = 0 THEN 1 ELSE 0 END YERLI";
}

static QString ApiHeaders(const TBatchEDocParams& params) { return IsArchive(params) ? "TBLEARSIVMAS" : "TBLEFATMAS"; }

// Export invoices have a profile of their own.
static TFilterConditions ApiConditions(const TBatchEDocParams& params, int state)
{
    // State 0 is asked for by ApiCandidates and state 1 by ApiDrafts. The branch is the session's,
    // even with SubelerDahil.
    TFilterConditions where;
    where.Add(Sql("M.DURUM = %1 AND M.FTIRSIP = '1' AND M.SUBE_KODU = %2", state, NeededSession().Branch()));
    // An export with NotForCustom is not a declared one, so it is looked for among the other
    // profiles.
    if (!IsArchive(params))
        where.Add(Sql("M.PROFILEID %1 %2", SqlPiece{IsDeclaredExport(params) ? "=" : "<>"}, int(epExport)));
    return where;
}

static QString ApiCandidates(const TBatchEDocParams& params)
{
    // INCKEYNO is the key of the header row here; MakeAll hands it on as ApiKey, by which the row
    // is converted.
    return Sql("SELECT %1, '' KAYITYAPANKUL, M.INCKEYNO, '' MATCHESTAHSLINKKURAL FROM %2 M WHERE %3 "
               "ORDER BY M.TARIH, M.FATIRS_NO",
        SqlPiece{ApiColumns()}, SqlPiece{ApiHeaders(params)}, ApiConditions(params, 0).Text());
}

// Drafts of our own documents have such headers too; theirs has the document's number, not the official one.
static QString ApiDrafts(const TBatchEDocParams& params)
{
    const bool archive = IsArchive(params);
    // An official number ABC2024000001234, for example, needs a FATIRS_NO of ABC202400000123, its
    // first 15 characters.
    TFilterConditions where = ApiConditions(params, 1);
    where.Add("E.FATIRS_NO = LEFT(E.GIB_FATIRS_NO, 15)");
    where.Add(archive ? "E.EARSIVID IS NULL" : "E.DURUM = 1");
    // INCKEYNO comes from DraftColumns here and is the key of the draft, while ApiCandidates gives
    // that of the header.
    return Sql("SELECT %1, %2 FROM %3 M JOIN %4 E ON E.INCKEYNO = M.%5 WHERE %6 ORDER BY M.TARIH, M.FATIRS_NO",
        SqlPiece{ApiColumns()}, SqlPiece{DraftColumns(params)}, SqlPiece{ApiHeaders(params)},
        SqlPiece{archive ? "TBLEARSIV" : "TBLEFATURA"}, SqlPiece{archive ? "EARSINCKEYNO" : "EFATINCKEYNO"},
        where.Text());
}

QString CandidatesSql(const TBatchEDocParams& params)
{
    return params.ApiAratabloMu ? ApiCandidates(params) : CandidateDocuments(params);
}
QString DraftsSql(const TBatchEDocParams& params)
{
    return params.ApiAratabloMu ? ApiDrafts(params) : DocumentDrafts(params);
}
