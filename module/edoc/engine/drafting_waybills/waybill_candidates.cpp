/*
 * Builds the SQL for bulk e-waybills: one statement lists documents that still need a draft, the
 * other lists drafts with DURUM 1, and a check looks for drafts outside the chosen dates.
 * ApiAratabloMu chooses the source, saved documents in TBLFATUIRS or handed-in rows in TBLEIRSMAS.
 * The small helpers each give a piece of text that relies on shared aliases: M is the source row,
 * E the e-document and C the customer. Renaming an alias in one piece therefore breaks the
 * statements that put it together with the others.
 */
#include "module/edoc/engine/drafting_waybills/waybill_candidates.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/approved.h"
#include "module/edoc/engine/drafting/candidates.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/records/source_state.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"

static const TSpecialParam partsOfWaybills{
    "EFATURA", "PARCALIEIRSGETIR", 43914, "E-waybills of invoiced waybills gather the parts into which"};

// Both settings must agree. KindCodes and DocumentConditions both ask here, so the letters that
// are searched and the conditions on them change together.
bool CollectsWaybillParts() { return partsOfWaybills.IsOn() && GetFatParam(afSIrs).IrsaliyeParcalama == 'E'; }

bool ShowsLoadingNumber() { return LoadingNumberKept.IsOn(); }

// ---- Saved documents

static const char* KindCondition(const TBatchEDocParams& params)
{
    switch (params.EIrsBelgeTip) {
    case eiIrs: return "COALESCE(M.TIPI, 0) <> 6";
    case eiIhracKayitli: return "M.TIPI = 6 AND M.EXPORTTYPE = 5";
    // COALESCE matters here: with TIPI 6 and an empty EXPORTTYPE, a plain "<> 5" would be null and
    // drop the row. As 0 it falls under eiIhracat, so each waybill of TIPI 6 has one of the two
    // export kinds.
    case eiIhracat: return "M.TIPI = 6 AND COALESCE(M.EXPORTTYPE, 0) <> 5";
    case eiDAT: return "COALESCE(M.TIPI, 0) <> 6 AND COALESCE(M.YEDEK, ' ') NOT IN ('X', 'D')";
    case eiLokalDepo: return "M.YEDEK = 'D'";
    case eiAmbarC: return "M.YEDEK = 'X'";
    }
    return "";
}

static QStringList KindCodes(const TBatchEDocParams& params)
{
    if (!IsOfSalesWaybills(params))
        return {"8"};
    if (!params.FaturalanmisIrsaliyeler)
        return {"3"};
    return CollectsWaybillParts() ? QStringList{"A", "E"} : QStringList{"A"};
}

static QString SameWaybill(const char* condition)
{
    // The letter FTIRSIP is left out of the match on purpose: the condition on P names it, so a
    // row can find its own waybill under another letter.
    return QString("EXISTS (SELECT 1 FROM TBLFATUIRS P WHERE P.SUBE_KODU = M.SUBE_KODU AND P.FATIRS_NO = M.FATIRS_NO "
                   "AND P.CARI_KODU = M.CARI_KODU AND %1)")
        .arg(condition);
}

static TFilterConditions DocumentConditions(const TBatchEDocParams& params, bool withDates = true)
{
    TFilterConditions where = BoundsOf(params, withDates);
    if (!params.SubelerDahil)
        where.Add(Sql("M.SUBE_KODU = %1", NeededSession().Branch()));
    where.Add(Sql("M.FTIRSIP IN %1 AND M.EBELGE = 1", KindCodes(params))).Add(KindCondition(params));
    where.Add("EXISTS (SELECT 1 FROM TBLEIRSSERI S WHERE S.SERI = LEFT(M.FATIRS_NO, 3) "
              "AND COALESCE(S.C_YEDEK1, ' ') <> 'E')");
    if (IsOfSalesWaybills(params)) {
        // With rows 3 and E a waybill still has something to invoice and is left out. With A and E
        // just the A row passes, and with E alone the E row does, so it is not listed under both
        // letters.
        if (params.FaturalanmisIrsaliyeler)
            where.Add("NOT " + SameWaybill("P.FTIRSIP = '3'"))
                .Add("M.FTIRSIP = 'A' OR NOT " + SameWaybill("P.FTIRSIP = 'A'"));
        else if (CollectsWaybillParts())
            where.Add("NOT " + SameWaybill("P.FTIRSIP IN ('A', 'E')"));
    }
    return where;
}

// A waybill keeps its e-waybill when it is invoiced, under the letter that it had.
static QString EWaybillOf(const TBatchEDocParams& params)
{
    // This text serves both as a join condition and inside NOT EXISTS. YEDEK4 = 3 is what tells an
    // e-waybill from an e-invoice in TBLEFATURA.
    return Sql("E.SUBE_KODU = M.SUBE_KODU AND E.FATIRS_NO = M.FATIRS_NO AND E.FTIRSIP IN %1 AND E.YEDEK4 = 3",
        IsOfSalesWaybills(params) ? QStringList{"3", "A", "E"} : QStringList{"8"});
}

static QString DocumentColumns(const TBatchEDocParams& params)
{
    // MAX keeps the subquery to one value when a document has several rows in TBLFATUEK. Without
    // the setting the column stays, as empty text, so readers find ACIK9 either way.
    return "M.SUBE_KODU, M.FATIRS_NO, M.TARIH, " + BuyerOf(params) + " CARI_KODU, C.CARI_ISIM, " + AmountColumns(false)
        + ", 0 DOVIZBRUTTUTAR, " + CurrencyName("M.DOVIZTIP")
        + " DOVIZTIP, CASE WHEN COALESCE(M.DOVIZTIP, 0) = 0 THEN 1 ELSE 0 END YERLI, "
        + (ShowsLoadingNumber()
                ? "(SELECT MAX(N.ACIK9) FROM TBLFATUEK N WHERE N.SUBE_KODU = M.SUBE_KODU AND N.FKOD = M.FTIRSIP AND "
                  "N.FATIRSNO = M.FATIRS_NO AND N.CKOD = M.CARI_KODU)"
                : "''")
        + " ACIK9";
}

static SqlPiece DocumentTables(const TBatchEDocParams& params)
{
    return {"TBLFATUIRS M LEFT JOIN TBLCASABIT C ON C.CARI_KOD = " + BuyerOf(params)};
}

// Ends in AND, so the text of EWaybillOf has to follow it directly.
static const SqlPiece kUnsentDrafts{"TBLEFATURA E ON E.DURUM = 1 AND "};

bool HasWaybillDraftsOfOtherDates(const TBatchEDocParams& params)
{
    if (params.ApiAratabloMu)
        return false;
    // The date range is built apart and negated, while DocumentConditions leaves its dates out.
    // The other criteria thus stay as the user set them.
    TFilterConditions inside;
    inside.Within<QDateTime>("M.TARIH", {params.BasTarihi, params.BitTarihi});
    TFilterConditions where = DocumentConditions(params, false);
    where.Add("NOT (" + inside.Text().text + ')');
    return edoc::Read(Sql("SELECT 1 FROM %1 JOIN %2%3 WHERE %4 LIMIT 1", DocumentTables(params), kUnsentDrafts,
                          SqlPiece{EWaybillOf(params)}, where.Text()))
        .Found();
}

// ---- What other programs handed in

static QString ApiColumns()
{
    return "M.SUBE_KODU, M.FATIRS_NO, M.TARIH, M.CARIKOD CARI_KODU, M.CUST_CARI_ISIM CARI_ISIM, 0 BRUTTUTAR, "
           "0 NETTUTAR, 0 KDV, 0 OTV, M.GENELTOPLAM, 0 DOVIZTUTAR, 0 DOVIZBRUTTUTAR, "
        + CurrencyName("M.DOVIZTIP")
        + " DOVIZTIP, CASE WHEN COALESCE(M.DOVIZTIP, 0) = 0 THEN 1 ELSE 0 END YERLI, '' ACIK9";
}

static SqlPiece ApiConditions(int state)
{
    return {Sql("M.DURUM = %1 AND M.FTIRSIP = '3' AND M.SUBE_KODU = %2", state, NeededSession().Branch())};
}

// ---- Both

static SqlPiece DraftColumns()
{
    return {YesOrNo("E.YEDEK1 = 'E'") + " YEDEK1, E.GIB_FATIRS_NO, E.INCKEYNO, E.KAYITYAPANKUL"};
}

QString WaybillCandidatesSql(const TBatchEDocParams& params)
{
    // Rows of TBLEIRSMAS are converted by their key, so INCKEYNO is real here; saved documents go
    // by number and carry 0 below.
    if (params.ApiAratabloMu)
        return Sql("SELECT %1, '' KAYITYAPANKUL, M.INCKEYNO FROM TBLEIRSMAS M WHERE %2 ORDER BY M.TARIH, M.FATIRS_NO",
            SqlPiece{ApiColumns()}, ApiConditions(0));
    // Approval is asked for here and not in WaybillDraftsSql, which goes by the draft that exists
    // already.
    TFilterConditions where = DocumentConditions(params);
    where.Add(Approved("M").text).Add("NOT EXISTS (SELECT 1 FROM TBLEFATURA E WHERE " + EWaybillOf(params) + ')');
    return Sql("SELECT %1, M.KAYITYAPANKUL, 0 INCKEYNO FROM %2 WHERE %3 ORDER BY M.TARIH, M.FATIRS_NO",
        SqlPiece{DocumentColumns(params)}, DocumentTables(params), where.Text());
}

QString WaybillDraftsSql(const TBatchEDocParams& params)
{
    if (params.ApiAratabloMu)  // drafts of our own documents have such headers too; theirs has no number of its own
        return Sql("SELECT %1, %2 FROM TBLEIRSMAS M JOIN TBLEFATURA E ON E.INCKEYNO = M.EFATINCKEYNO AND E.DURUM = 1 "
                   "AND E.FATIRS_NO = LEFT(E.GIB_FATIRS_NO, 15) WHERE %3 ORDER BY M.TARIH, M.FATIRS_NO",
            SqlPiece{ApiColumns()}, DraftColumns(), ApiConditions(1));
    return Sql("SELECT %1, %2 FROM %3 JOIN %4%5 WHERE %6 ORDER BY M.TARIH, M.FATIRS_NO",
        SqlPiece{DocumentColumns(params)}, DraftColumns(), DocumentTables(params), kUnsentDrafts,
        SqlPiece{EWaybillOf(params)}, DocumentConditions(params).Text());
}
