/*
 * Keeps the parts of a slip in the table of its kind and sums a slip up to see whether it can be
 * shared out. Loading, testing and deleting share one condition, so they mean the same rows: the
 * session's branch, A_V 'A' and the slip's number. Adding does not remove what is there, so
 * whoever replaces the parts deletes them first.
 */
#include "module/banking/rules/cheques/slip_parts.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

// Begins with the table and ends within the Where, so a caller puts Select or Delete before it and
// may add Order By or Limit after it.
static SqlPiece PartsOfSlip(int mdl, const QString& slip)
{
    return {Sql("TBL%1 Where SUBE_KODU = %2 And A_V = 'A' And BORDRO_NO = %3", SqlPiece{ParcalamaTabloAdi(mdl)},
        NeededSession().Branch(), slip)};
}

TParcalamaList ParcalamaYukle(int mdl, const QString& BordroNo)
{
    TParcalamaList parts;
    TXQuery q;
    const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
    for (q.RecSQL(Sql("Select * From %1 Order By INCKEYNO", PartsOfSlip(mdl, BordroNo))); !q.Eof(); q.Next())
        parts.push_back({.CariKod = text("CARI_KODU"),
            .Aciklama = text("ACIKLAMA"),
            .Tip = text("TLDOVIZ") == "T" ? 'T' : 'D',
            .DovTip = q.FieldByName("DOVIZTIP").AsInteger(),
            .DovTut = q.FieldByName("DOVTUTAR").AsFloat(),
            .Tutar = q.FieldByName("TUTAR").AsFloat(),
            .Proje_Kodu = text("PROJE_KODU"),
            .CekSenNo = text("SC_NO"),
            .VadeTrh = q.FieldByName("VADETRH").AsDateTime(),
            .Cari_Acik = text("CARI_ACIKLAMA"),
            .Plasiyer_Kodu = text("PLASIYER_KODU")});
    return parts;
}

bool ParcalamaVarMi(int mdl, const QString& BordroNo)
{
    return TXQuery().RecSQL(Sql("Select 1 From %1 Limit 1", PartsOfSlip(mdl, BordroNo)));
}

QString ParcalamaSilme(int mdl, const QString& BordroNo) { return Sql("Delete From %1", PartsOfSlip(mdl, BordroNo)); }

void ParcalamaSil(int mdl, const QString& BordroNo) { TXQuery().Execute(ParcalamaSilme(mdl, BordroNo)); }

void ParcalamaEkle(int mdl, const QString& BordroNo, const TParcalamaList& Parcalar)
{
    // Only an empty text becomes NULL; one of blanks is stored as it is.
    const auto orNull = [](const QString& text) { return SqlPiece{text.isEmpty() ? "NULL" : QuotedSQLStr(text)}; };
    QStringList rows;
    for (const TParcalama& part : Parcalar)
        rows += Sql("(%1,'A',%2,%3,%4,%5,%6,%7,%8,%9,%10,%11,%12,%13)", NeededSession().Branch(), BordroNo,
            part.CariKod, orNull(part.Aciklama), part.Tip, part.Tutar, part.DovTip, part.DovTut,
            orNull(part.Proje_Kodu), orNull(part.CekSenNo), IsZeroDate(part.VadeTrh) ? QDateTime() : part.VadeTrh,
            orNull(part.Plasiyer_Kodu), orNull(part.Cari_Acik));
    // Values without a row is no valid SQL, so an empty list sends nothing.
    if (!rows.isEmpty())
        TXQuery().Execute(
            Sql("Insert Into TBL%1 (SUBE_KODU, A_V, BORDRO_NO, CARI_KODU, ACIKLAMA, TLDOVIZ, TUTAR, DOVIZTIP, DOVTUTAR,"
                " PROJE_KODU, SC_NO, VADETRH, PLASIYER_KODU, CARI_ACIKLAMA) Values %2",
                SqlPiece{ParcalamaTabloAdi(mdl)}, SqlPiece{rows.join(',')}));
}

// Being an aggregate, the query yields a row even for a slip without papers; the count of
// currencies is then 0 and nothing is returned. A missing DOVTIP counts as 0, lira.
std::optional<TParcalanacak> ParcalanacakBordro(int mdl, const QString& BordroNo)
{
    TXQuery q;
    q.RecSQL(Sql("Select Count(Distinct Coalesce(DOVTIP, 0)), Max(DOVTIP), Sum(TUTAR), Sum(DOVTUT) From %1"
                 " Where SC_ALB_NO = %2",
        SqlPiece{CekSenetTabloAdi(mdl)}, BordroNo));
    const bool foreign = NeededSession().Company().DovizTakibi == 'E';
    // Papers of types 0 and 1 count 2: refused where the company keeps foreign currencies,
    // accepted where it does not, since only TUTAR matters there.
    if (q.Fields(0).AsInteger() != 1 && (foreign || q.Fields(0).AsInteger() == 0))
        return std::nullopt;
    const TNDSVal decimals = GetNDSVal();
    TParcalanacak slip{.mdl = mdl, .belgeno = BordroNo};
    slip.SadeceTL = GetCachedParamQuery(mdl == mdMusteriSenet ? PRM_MSEN : PRM_MCEK)->IsOn("SADECE_TL");
    slip.Tutar = RoundToDecimals(q.Fields(2).AsFloat(), decimals[ndstTutar]);
    // Otherwise DovTip and DovTut stay 0 and the slip is shared out in lira.
    if (foreign && !slip.SadeceTL) {
        slip.DovTip = q.Fields(1).AsInteger();
        slip.DovTut = RoundToDecimals(q.Fields(3).AsFloat(), decimals[ndstDovTutar]);
    }
    return slip;
}
