// What quality control has to say about the lines of purchases. Without its parameters nothing is asked of the
// database.
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/line_rules.h"

static std::shared_ptr<const CachedRows> Parameters() { return GetCachedParamQueryBySQL("TBLKKPARAM"); }

bool GetKKParam(TXQuery&, TAltFat AltFat, TFatTip Tipi)
{
    // False is returned only for purchase waybills and returned purchases, when parameters exist,
    // KKSERINEREDE is 'K' and, for returns, IADEDEKK is on.
    const bool isReturn = AltFat == afAFat && Tipi == ftIade;
    if (AltFat != afAIrs && !isReturn)
        return true;
    const auto prm = Parameters();
    return !prm->Found() || (isReturn && !prm->IsOn("IADEDEKK")) || prm->Flag("KKSERINEREDE", 'Z') != 'K';
}

bool GetKKNoForIrsaliye(TXQuery& q, const TGnlFatNo& IrsNo, int KalemKey)
{
    // True means that no inspection is recorded. A key of -1 asks about the whole waybill, a
    // higher one about that line alone.
    QString sql = "SELECT KKNO FROM KKMAS WHERE IRSALIYENO = " + QuotedSQLStr(IrsNo) + " AND STHAR_GCKOD = 'G'";
    if (KalemKey > -1)
        sql += " AND INCKEYNO = " + QString::number(KalemKey);
    return !q.RecSQL(TXQuery::SQLWithNoLock(sql));
}

static const TSpecialParam qualityByGroup{"FATURA", "KALITE_STOKGRUP_ESLESME_KONTROLEDILSIN", 43830,
    "Groups of stocks name what is inspected, not the plans"};

// A group names what is inspected; a free pass names what is not.
static bool NeedsInspection(TXQuery& q, const QString& customer, const QString& stock)
{
    const bool byGroup = qualityByGroup.IsOn();
    // An empty customer or stock in a row stands for any, but a row that names neither is ignored,
    // or it would apply to all goods.
    const bool found = q.RecSQL(
        QString("SELECT 1 FROM %1 K INNER JOIN KKDEP D ON (K.DEPKODU = D.KOD) WHERE D.DEPARTMANTIPI = 'SA' AND K.AKTIF "
                "= 'E'%2 AND (K.CARIKODU = %3 OR K.CARIKODU IS NULL)"
                " AND (K.STOKKODU = %4 OR K.STOKKODU IS NULL) AND (K.CARIKODU IS NOT NULL OR K.STOKKODU IS NOT NULL)")
            .arg(byGroup ? "KKCARISTOK" : "KKCARISTOKMUAYENE", byGroup ? "" : " AND K.C_YEDEK1 = 'E'",
                QuotedSQLStr(customer), QuotedSQLStr(stock)));
    // A hit means the opposite in the two tables: with groups it demands an inspection, with plans
    // it frees from one. So without any row, groups ask for nothing and plans ask for an
    // inspection.
    return found == byGroup;
}

static const TSpecialParam qualityIsRequired{
    "FATURA", "KALITE_ZORUNLU", 43831, "Goods are not invoiced before they were inspected."};

bool CheckKKKabul(const TGnlKalem& Kalem, int Tur, bool Saklanmis)
{
    // True lets the line pass. Each test up to the search for a result can only let it pass early;
    // returns and purchases have switches of their own.
    if (!Parameters()->IsOn(Tur == ftIade ? "IADEDEKK" : "SATINALMADAKK"))
        return true;
    TXQuery q;
    // Only warehouses that belong to a purchasing department of quality control are checked.
    // STra_ACIK serves as the customer's code here, as Warehouses writes it.
    if (!q.RecSQL(QString("SELECT KOD FROM KKDEP WHERE DEPARTMANTIPI = 'SA' AND DEPOKODU = %1").arg(Kalem.DEPO_KODU))
        || !NeedsInspection(q, Kalem.STra_ACIK, Kalem.STra_KOD))
        return true;
    int key = Kalem.IncKeyNo;
    // Inspections are kept under the key of the waybill line, so a stored invoice line must find
    // that one first; 0 says that there is none.
    if (Saklanmis)  // the waybill line that the invoice line came from was inspected
        key = q.RecSQL(Sql("SELECT INCKEYNO FROM STHAR WHERE FISNO = %1 AND STHAR_FTIRSIP IN ('B','F') AND "
                           "STHAR_CARIKOD = %2 AND STRA_IRSKONT = %3",
                  Kalem.Irsaliyeno, Kalem.STra_CARI_KOD, Kalem.Stra_IrsKont))
            ? q.Fields(0).AsInteger()
            : 0;
    // Only a record with an accepted or rejected quantity and a decision on the whole lot counts;
    // a missing decision is read as 'H', which is none.
    if (q.RecSQL(Sql(
            "SELECT KKNO FROM KKMAS WHERE IRSALIYENO = %1 AND STOKKODU = %2 AND STHAR_ACIKLAMA = %3 AND STHAR_HTUR = "
            "'H' AND INCKEYNO = %4"
            " AND (KABULMIKTAR <> 0 OR SKABULMIK <> 0 OR REDMIKTAR <> 0) AND COALESCE(TUM_PARTI_KABUL_RED,'H') <> 'H'",
            Kalem.Irsaliyeno, Kalem.STra_KOD, Kalem.STra_ACIK, key)))
        return !q.Fields(0).AsString().isEmpty();
    // Without a result the line passes, unless one of the two parameters makes the inspection
    // compulsory.
    return !qualityIsRequired.IsOn() && !Parameters()->IsOn("IRS_KKONT_ZORUNLU");
}
