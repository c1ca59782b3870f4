#include "module/invoice/form/known_codes.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/form/kind_groups.h"

static bool IsIn(TXQuery& q, const QString& table, const char* column, const QString& code, const QString& more = {})
{
    return q.RecSQL("Select * From " + table + " Where " + column + " = " + QuotedSQLStr(code) + more);
}

bool LedgerReferenceExists(TXQuery& q, const QString& code)
{
    return IsIn(q, "MUHAREF", "GRUP_KOD", code, QString(" And SUBE_KODU In (-1,%1)").arg(NeededSession().Branch()));
}

bool ProjectExists(TXQuery& q, const QString& code) { return IsIn(q, "PROJE", "PROJE_KODU", code, " And TUR = 'M'"); }

bool ConditionExists(TXQuery& q, const QString& code) { return IsIn(q, "KOSULMAS", "KOSUL_KOD", code); }

bool SpecialCode1Exists(TXQuery& q, const QString& code) { return IsIn(q, "OZELKOD1", "OZELKOD", code); }

bool SpecialCode2Exists(TXQuery& q, TAltFat kind, const QString& code, bool& givesPoints)
{
    if (code.trimmed().isEmpty() || !IsIn(q, "OZELKOD2", "OZELKOD", code))
        return false;
    if (TradeKinds.contains(kind) && !OfferKinds.contains(kind))
        givesPoints = q.FieldByName("ACIKLAMA").AsString().toUpper() == "PUAN";
    return true;
}

bool CustomerExists(TXQuery& q, const QString& code)
{
    const bool prospects = NeededSession().Module() == 40
        || NeededSession().Module() == 42;  // offers, customer relations
    return prospects ? IsIn(q, "CASABITTEK", "CARI_KOD", code) : CariKodVarMi(code, q);
}

bool SalespersonExists(TXQuery& q, const QString& code)
{
    return q.RecSQL(TXQuery::SQLWithNoLock("Select * From CARIPLASIYER Where PLASIYER_KODU = " + QuotedSQLStr(code)));
}

bool IsActiveContract(TXQuery& q, int contract)
{
    return !q.RecSQL(
               TXQuery::SQLWithNoLock("Select STATUS From BAGLANTI Where BAGLANTINO = " + QString::number(contract)))
        || q.Fields(0).AsString().isEmpty() || q.Fields(0).AsString().startsWith('A');
}

bool UsesLocalDepots(TXQuery& q, int branch)
{
    return q.RecSQL("Select LOCAL_DEPO From TBLPARAM Where SUBE_KODU = " + QString::number(branch))
        && q.Fields(0).AsString() == "E";
}

bool IsInspected(TXQuery& q, const QString& waybill, int lineKey)
{
    return q.RecSQL(TXQuery::SQLWithNoLock("Select KKNO From KKMAS Where IRSALIYENO = " + QuotedSQLStr(waybill)
        + " And INCKEYNO = " + QString::number(lineKey)));
}
