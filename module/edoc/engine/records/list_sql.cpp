/*
 * Builds the SELECT texts for the lists of envelopes, invoices and waybills from a filter; it runs
 * none of them and reads only the users' restrictions. TListStatement collects the lines, and
 * TDocumentListStatement adds what the two document lists share. Its calls follow the order of
 * SQL: the constructor opens the columns and ends in a comma, the list adds its own, then come
 * AddTables, further joins, AddConditions, further conditions and Sorted. A list of one branch
 * reads views and one of all branches reads tables under the same aliases, so the other lines fit
 * both.
 */
#include "module/edoc/engine/records/list_sql.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/records/texts.h"
#include "module/edoc/rules/codes/special_tax.h"

// The filters are compared with this text to tell whether a choice was made, so both sides have to
// take it from here.
static QString AllChoice() { return Msg(1175, "All"); }

// Members are initialised in the order of their declaration: OnayDurumu has to be declared before
// the two that copy it.
TEFatKisit::TEFatKisit() : OnayDurumu(AllChoice()), Senaryo(OnayDurumu), BasimDurumu(OnayDurumu) {}

namespace {
// Between, Range and OfBranch each add a line that starts with AND, so a WHERE with a condition
// has to be there before them.
class TListStatement {
public:
    TListStatement& operator<<(const QString& line) { return lines << line, *this; }
    // Both ends count. The upper one comes as a finished literal because the callers differ: some
    // extend it to the end of its day, others take the time as given.
    void Between(const QString& column, const QDateTime& from, const QString& toLiteral)
    {
        lines << Sql("AND %1 BETWEEN %2 AND %3", SqlPiece{column}, from, SqlPiece{toLiteral});
    }
    // An empty bound leaves its side open, and two empty ones add nothing.
    void Range(const char* column, const QString& first, const QString& last)
    {
        if (!first.isEmpty())
            lines << Sql("AND %1 >= %2", SqlPiece{column}, first);
        if (!last.isEmpty())
            lines << Sql("AND %1 <= %2", SqlPiece{column}, last);
    }
    void OfBranch(const TEFatKisit& filter)
    {
        if (!filter.subelerDahil)
            lines << Sql("AND EFATZARF.SUBE_KODU = %1", NeededSession().Branch());
    }
    QString Text() const { return TXQuery::SQLWithNoLock(lines.join('\n') + '\n'); }
private:
    QStringList lines;
};

// The views hold the session's branch alone.
QString ListedTable(const QString& view, const TEFatKisit& filter)
{
    // For EFATURA this gives "TBLEFATURA EFATURA" with all branches and "EFATURA" without, so
    // columns keep the same prefix.
    return filter.subelerDahil ? "TBL" + view + ' ' + view : view;
}

// Needs both EFATZARF and CASABIT among the tables of the statement.
constexpr char kEnvelopeColumns[] =
    "EFATZARF.ZARFID, EFATZARF.TARIH, EFATZARF.ZARFTIP, EFATZARF.CARI_KODU, EFATZARF.DURUM, "
    "EFATZARF.ACIKLAMA, CASABIT.CARI_ISIM, EFATZARF.PROFILEID, EFATZARF.YEDEK3, EFATZARF.INCKEYNO";

// The kind as people read it: the lists sort, filter and export it so.
QString EnvelopeTypeColumn()
{
    // Starts with a comma because it is put behind a list of columns. Another kind than these
    // three gives NULL.
    return Sql(", CASE EFATZARF.ZARFTIP WHEN 1 THEN %1 WHEN 2 THEN %2 WHEN 3 THEN %3 END ZARFTIPADI",
        DocumentTypeText(1), DocumentTypeText(2), DocumentTypeText(3));
}

QString EnvelopeStatusColumn()
{
    // Each code from 0 to lastCode that has a text becomes a WHEN; any other status, such as -1,
    // shows NULL. A text for a higher code appears only once this limit is raised.
    constexpr int lastCode = 1300;
    QString cases;
    for (int code = 0; code <= lastCode; ++code)
        if (const QString text = EnvelopeStatusText(code); !text.isEmpty())
            cases += Sql(" WHEN %1 THEN %2", code, text);
    return ", CASE EFATZARF.DURUM" + cases + " END DURUMADI";
}

void AddEnvelopeConditions(TListStatement& sql, const TEFatKisit& filter, int waybillCode)
{
    // COALESCE keeps envelopes without an FTIRSIP in the invoice lists: NULL <> 4 is not true and
    // would drop them. The callers pass 3 for sent and 4 for received envelopes.
    sql << Sql(filter.Irsaliye ? "AND EFATZARF.FTIRSIP = %1" : "AND COALESCE(EFATZARF.FTIRSIP, 0) <> %1", waybillCode);
    sql.OfBranch(filter);
    // 0 means no choice, so the filter cannot ask for envelopes of state 0 alone.
    if (filter.Durum != 0)
        sql << Sql("AND EFATZARF.DURUM = %1", filter.Durum);
}
}

// ---- Envelopes

QString BuildEnvelopeListSql(const TEFatKisit& filter)
{
    TListStatement sql;
    // Received envelopes. VNO is the tax number on the customer's card, or the sender's where the
    // card or its number is missing.
    sql << QString("SELECT EFATZARF.SUBE_KODU, ") + kEnvelopeColumns
            + ", EFATZARF.KAYITTARIHI, COALESCE(CASABIT.VERGI_NUMARASI, EFATZARF.GONDERENVNO) VNO, EFATZARF.FTIRSIP"
            + EnvelopeTypeColumn()
        << "FROM " + ListedTable("EFATZARF", filter)
        << "LEFT OUTER JOIN TBLCASABIT CASABIT ON EFATZARF.CARI_KODU = CASABIT.CARI_KOD"
        << "WHERE EFATZARF.TIP = 2 AND EFATZARF.ZARFTIP <> 3";
    sql.Between("EFATZARF.TARIH", filter.DbFatBasTar, DateTimeToLocalStr(filter.DbFatBitTar.date().endOfDay()));
    AddEnvelopeConditions(sql, filter, 4);
    sql.Range("EFATZARF.CARI_KODU", filter.CariKodBas, filter.CariKodBit);
    return (sql << "ORDER BY EFATZARF.TARIH DESC").Text();
}

QString BuildEnvelopeListSqlWithProfile(const TEFatKisit& filter)
{
    TListStatement sql;
    // Sent envelopes. With Sorgula the list has those not yet at 1300, kind 3 included; without
    // it, every state but not kind 3.
    sql << QString("SELECT EFATZARF.SUBE_KODU, ") + kEnvelopeColumns
            + ", EFATZARF.KAYITTARIHI, EFATZARF.KAYITYAPANKUL, EFATZARF.FTIRSIP" + EnvelopeTypeColumn()
        << "FROM " + ListedTable("EFATZARF", filter)
        << "LEFT OUTER JOIN TBLCASABIT CASABIT ON EFATZARF.CARI_KODU = CASABIT.CARI_KOD"
        << "WHERE EFATZARF.TIP = 1" << (filter.Sorgula ? "AND EFATZARF.DURUM <> 1300" : "AND EFATZARF.ZARFTIP <> 3");
    sql.Between("EFATZARF.TARIH", filter.DbFatBasTar, DateTimeToLocalStr(filter.DbFatBitTar));
    AddEnvelopeConditions(sql, filter, 3);
    sql.Range("EFATZARF.CARI_KODU", filter.CariKodBas, filter.CariKodBit);
    return (sql << "ORDER BY EFATZARF.INCKEYNO DESC").Text();
}

QString BuildEnvelopeListByDateSql(const QDateTime& from, const QDateTime& to)
{
    TListStatement sql;
    sql << QString("SELECT ") + kEnvelopeColumns + EnvelopeTypeColumn() + EnvelopeStatusColumn() << "FROM EFATZARF"
        << "LEFT OUTER JOIN CASABIT ON EFATZARF.CARI_KODU = CASABIT.CARI_KOD"
        << "WHERE 1 = 1";
    // The 1 = 1 above gives this AND something to follow. Nothing asks for TIP, so sent and
    // received envelopes are both listed.
    sql.Between("EFATZARF.TARIH", from, DateTimeToLocalStr(to.date().endOfDay()));
    return (sql << "ORDER BY EFATZARF.INCKEYNO DESC").Text();
}

QString BuildUnansweredEnvelopeListSql()
{
    TListStatement sql;
    // The left join leaves REFZARFID null where no answer refers to the envelope, and the last
    // condition keeps just those. Reading the table and not the view makes the list span all
    // branches. The constants fill columns that are not looked up.
    sql << "SELECT ZARF.INCKEYNO, ZARF.ZARFID, ZARF.TARIH, ZARF.DURUM, ZARF.ACIKLAMA, ZARF.ZARFTIP, ZARF.CARI_KODU,"
        << "0 CARI_ISIM, 0 YEDEK3, ZARF.SUBE_KODU FROM TBLEFATZARF ZARF"
        << "LEFT OUTER JOIN TBLEFATYANIT YANIT ON ZARF.ZARFID = YANIT.REFZARFID"
        << "WHERE ZARF.TIP = 2 AND ZARF.ZARFTIP <> 3 AND ZARF.DURUM <> 1300 AND YANIT.REFZARFID IS NULL"
        << "ORDER BY ZARF.TARIH DESC";
    return sql.Text();
}

// ---- Documents

// What one branch has laid down for the user.
static QString RestrictionsOf(int branch, bool allBranches)
{
    const TBasisClass& session = NeededSession();
    const CachedRows rows = edoc::Read(
        "select nesneadi, kolonadi, validationsql from tblefatkisit "
        "where kullanici_no in ($1, $2, -1) and sube_kodu = $3 order by nesneadi, kolonadi",
        {session.User(), session.State().KorvanGroupId, branch});
    QString text;
    QStringList customers;
    // Conditions on customers are alternatives, so one that fits is enough, while those on
    // TBLEFATMAS must all hold. Rows for another table are passed over.
    for (int row = 0; row < rows.RowCount(); ++row) {  // an administrator wrote them, as SQL
        const QString table = rows.Text("nesneadi", row);
        const QString condition = rows.Text("kolonadi", row) + ' ' + rows.Text("validationsql", row);
        if (table == "TBLCASABIT")
            customers << "(CASABIT." + condition + ')';
        else if (table == "TBLEFATMAS")
            text += "AND (TBLEFATMAS." + condition + ")\n";
    }
    if (customers.isEmpty())
        return text;
    const QString cards = allBranches ? "TBLCASABIT CASABIT " : "CASABIT ";
    // EFATURA belongs to the statement around this. A document without a customer code is allowed
    // by any permitted card with its number; one with a code needs that very card to be permitted.
    const QString allowed = "WHERE (" + customers.join(" OR ")
        + ")\nAND (EFATURA.CARI_KODU IS NULL OR CASABIT.CARI_KOD = EFATURA.CARI_KODU)";
    // Two columns are asked because a header has a person's number in CARI_TCKIMLIKNO and leaves
    // CARI_VERGINUMARASI empty.
    return text + "AND (TBLEFATMAS.CARI_VERGINUMARASI IN (SELECT VERGI_NUMARASI FROM " + cards + allowed
        + ")\nOR TBLEFATMAS.CARI_TCKIMLIKNO IN (SELECT TCKIMLIKNO FROM " + cards
        + "INNER JOIN CASABITEK ON CASABITEK.CARI_KOD = CASABIT.CARI_KOD " + allowed + "))\n";
}

// In a list of all branches the session's restrictions hold for every row, and those of a row's branch besides.
QString BuildUserRestrictionSql(bool allBranches)
{
    const int own = NeededSession().Branch();
    QString text = RestrictionsOf(own, allBranches);
    if (!allBranches)
        return text;
    const CachedRows others = edoc::Read("select distinct sube_kodu from tblefatkisit where sube_kodu <> $1", {own});
    for (int row = 0; row < others.RowCount(); ++row) {
        const int branch = others.Integer("sube_kodu", row);
        // Rows of other branches pass by the first half. The 1 = 1 lets the restrictions, which
        // each start with AND, follow it: for branch 3 this gives AND (EFATURA.SUBE_KODU <> 3 OR
        // (1 = 1 AND (...))).
        if (const QString more = RestrictionsOf(branch, true); !more.isEmpty())
            text += Sql("AND (EFATURA.SUBE_KODU <> %1 OR (1 = 1 %2))\n", branch, SqlPiece{more});
    }
    return text;
}

namespace {
// What the two lists of documents share. `header` is TBLEFATMAS or TBLEIRSMAS.
class TDocumentListStatement : public TListStatement {
public:
    // Anything but kind 1 is treated as received. The call in `state` serves both as the DURUM
    // column and in AddStateCondition, so the list is filtered by what it shows.
    TDocumentListStatement(const TEFatKisit& filter, const QString& header, const QString& stateFunction)
        : sent(filter.ftirsip == "1"), filter(filter), header(header),
          state(SQLOwnerPrefix() + stateFunction + "(EFATZARF.ZARFID, EFATURA.UUID, EFATURA.FTIRSIP)")
    {
        *this << "SELECT EFATURA.SUBE_KODU, EFATZARF.INCKEYNO FATINCKEYNO, " + header
                + ".INCKEYNO, EFATURA.INCKEYNO EFATINCKEYNO,"
              << "EFATURA.GIB_FATIRS_NO, EFATURA.FATIRS_NO, " + header + ".TARIH,"
              << "COALESCE(EFATURA.KAYITTARIHI, " + header
                + ".TARIH) KAYITTARIHI, EFATURA.FTIRSIP, EFATURA.CARI_KODU CARI_KOD,"
              << "EFATURA.YEDEK1 BASIM, " + state + " DURUM, EFATURA.UUID, EFATURA.KAYITYAPANKUL, EFATZARF.ZARFID,"
              << "EFATZARF.KAYITYAPANKUL ZARFKAYITYAPANKUL, CAST(NULL AS VARCHAR(1)) XMLVERI,";
    }

    // The inner join leaves out documents that are in no envelope, as drafts are. The customer
    // tables are joined for sent documents alone, so columns and conditions may name them only
    // when `sent` is set.
    void AddTables()
    {
        *this << "FROM " + ListedTable("EFATURA", filter)
              << "LEFT OUTER JOIN " + header + " ON EFATURA.INCKEYNO = " + header + ".EFATINCKEYNO"
              << "INNER JOIN " + ListedTable("EFATZARF", filter) + " ON EFATZARF.ZARFID = EFATURA.ZARFID";
        if (sent)
            *this << "LEFT OUTER JOIN TBLCASABIT CASABIT ON CASABIT.CARI_KOD = EFATURA.CARI_KODU"
                  << "LEFT OUTER JOIN TBLCASABITEK CASABITEK ON CASABITEK.CARI_KOD = EFATURA.CARI_KODU";
    }

    void AddConditions(bool waybills)
    {
        *this << "WHERE EFATZARF.DURUM <> 1230" << Sql("AND EFATZARF.TIP = %1", sent ? 1 : 2)
              << KindCondition(waybills);
        OfBranch(filter);
        // A document without a header row has no TARIH and falls out here, unless the filter goes
        // by the day of recording.
        Between(DateColumn(), filter.DbFatBasTar, DateTimeToLocalStr(filter.DbFatBitTar));
        // An empty choice asks for those without a mark, "All" adds nothing, and any other value
        // must match exactly.
        if (filter.BasimDurumu.isEmpty())
            *this << "AND (EFATURA.YEDEK1 = '' OR EFATURA.YEDEK1 IS NULL)";
        else if (filter.BasimDurumu != AllChoice())
            *this << Sql("AND EFATURA.YEDEK1 = %1", filter.BasimDurumu);
        if (!filter.GibNo.isEmpty())
            *this << Sql("AND EFATURA.GIB_FATIRS_NO LIKE %1", '%' + filter.GibNo + '%');
        Range("EFATURA.FATIRS_NO", filter.BelgeNoBas, filter.BelgeNoBit);
        Range("EFATURA.CARI_KODU", filter.CariKodBas, filter.CariKodBit);
        Range(sent ? "CASABIT.VERGI_NUMARASI" : "EFATURA.SENDERVNO", filter.VergiNoBas, filter.VergiNoBit);
        // The parentheses keep an OR within this text from reaching past the conditions before it.
        if (!filter.EfatWhereStr.isEmpty())
            *this << "AND (" + filter.EfatWhereStr + ')';
    }

    void AddStateCondition()
    {
        if (filter.OnayDurumu != AllChoice())
            *this << Sql("AND %1 = %2", SqlPiece{state}, filter.OnayDurumu);
    }

    // The key settles the order of documents with the same date. This closes the statement, so
    // nothing can be added afterwards.
    QString Sorted() { return (*this << "ORDER BY " + DateColumn() + " DESC, EFATURA.INCKEYNO DESC").Text(); }

    const bool sent;
private:
    QString DateColumn() const { return filter.TarihKisitTipi == "1" ? "EFATURA.KAYITTARIHI" : header + ".TARIH"; }

    QString KindCondition(bool waybills) const
    {
        if (waybills)  // a waybill keeps its e-waybill when it is invoiced, and then is of kind A or E
            return sent ? "AND EFATURA.FTIRSIP IN ('3', '8', '9', 'A', 'E') AND EFATZARF.FTIRSIP = 3"
                        : "AND EFATURA.FTIRSIP = '4' AND EFATZARF.FTIRSIP = 4";
        // Sent invoices have a fixed set of kinds, while received ones take the kind from the
        // filter. COALESCE keeps envelopes without an FTIRSIP, for which NOT IN would not be true.
        return (sent ? "AND COALESCE(EFATURA.YEDEK4, 0) <> 3 AND EFATURA.FTIRSIP IN ('1', 'P', '3')"
                     : Sql("AND EFATURA.FTIRSIP = %1", filter.ftirsip))
            + " AND COALESCE(EFATZARF.FTIRSIP, 0) NOT IN (3, 4)";
    }

    // Held by reference: the caller's filter has to outlive the statement.
    const TEFatKisit& filter;
    const QString header, state;
};

// Sums the tax rows of the header in the outer statement, and gives NULL where there is none.
// Codes are compared as text, so 0015 needs its zeros. The comma at the end expects another
// column.
QString TaxSum(const QStringList& codes, const char* name)
{
    return Sql(
        "(SELECT SUM(TAXAMOUNT) FROM TBLEFATMASTAX WHERE TAXTYPECODE IN %1 AND EFATMASINC = TBLEFATMAS.INCKEYNO) %2,",
        codes, SqlPiece{name});
}
}

QString BuildEDocumentListSql(const TEFatKisit& filter)
{
    TDocumentListStatement sql(filter, "TBLEFATMAS", "EFATDURUM");
    sql << "TBLEFATMAS.CARI_ISIM SENDERNAME, TBLEFATMAS.CARI_ILCE, TBLEFATMAS.CARI_IL,"
        << (sql.sent ? "COALESCE(TBLEFATMAS.CARI_VERGINUMARASI, TBLEFATMAS.CARI_TCKIMLIKNO, CASABIT.VERGI_NUMARASI, "
                       "CASABITEK.TCKIMLIKNO) SENDERVNO,"
                     : "EFATURA.SENDERVNO,")
        << "TBLEFATMAS.DOVIZTIP, KUR.ISIM DOVTIPISIM,"
        << "(CASE WHEN TBLEFATMAS.DOVIZTIP <> 0 THEN TBLEFATMAS.DOVIZTUTAR ELSE 0 END) DOVIZTUTAR,"
        << "TBLEFATMAS.GENELTOPLAM, TBLEFATMAS.KDV, TBLEFATMAS.KDV1T, TBLEFATMAS.KDV2T, TBLEFATMAS.KDV3T,"
        << "TBLEFATMAS.KDV4T, TBLEFATMAS.KDV5T, TBLEFATMAS.KDV6T, TBLEFATMAS.PROFILEID, TBLEFATMAS.TIPI,"
        << "TBLEFATMAS.I_YEDEK2 KULLANICI_NO, KULLANP.ISIM_SOYAD KULLANICI_ISIM," << TaxSum(SpecialTaxCodes, "OTV")
        << TaxSum({"4080", "4081"}, "OIV") << TaxSum({"0015"}, "TAXKDV") << "TBLEFATMAS.S_YEDEK2 KONTROLACIKLAMA,"
        << "(CASE WHEN " + SQLLengthExpr("TBLEFATMAS.S_YEDEK2") + " > 0 THEN 1 ELSE 0 END) KONTROLDURUM,"
        << "EFATURA.YEDEK7, EFATURA.YEDEK10, F1.TIPI TIPI2";
    sql.AddTables();
    // Left joins, so that a missing currency, user or invoice of the module leaves its columns
    // empty and does not drop the document.
    sql << "LEFT OUTER JOIN KUR ON KUR.SIRA = TBLEFATMAS.DOVIZTIP"
        << "LEFT OUTER JOIN KULLANP ON KULLANP.KULLANICI_NO = TBLEFATMAS.I_YEDEK2"
        << "AND KULLANP.SUBE_KODU = COALESCE(TBLEFATMAS.KULSUBEKODU, TBLEFATMAS.SUBE_KODU)"
        << "LEFT OUTER JOIN TBLFATUIRS F1 ON F1.SUBE_KODU = EFATURA.SUBE_KODU"
        << "AND F1.FATIRS_NO = EFATURA.FATIRS_NO AND F1.CARI_KODU = EFATURA.CARI_KODU"
        << "AND F1.FTIRSIP = EFATURA.FTIRSIP";
    sql.AddConditions(filter.Irsaliye);
    // Waybills stop here: state, scenario and the users' restrictions apply to invoices only.
    if (filter.Irsaliye)
        return sql.Sorted();
    sql.AddStateCondition();
    if (filter.Senaryo != AllChoice())
        sql << Sql("AND TBLEFATMAS.PROFILEID = %1", filter.Senaryo.toInt());
    // The restrictions name TBLEFATMAS and EFATURA, which this statement has, and hold for
    // received invoices alone.
    if (!sql.sent)
        sql << BuildUserRestrictionSql(filter.subelerDahil);
    return sql.Sorted();
}

QString BuildEWaybillListSql(const TEFatKisit& filter)
{
    TDocumentListStatement sql(filter, "TBLEIRSMAS", "EIRSDURUM");
    sql << (sql.sent ? "TBLEIRSMAS.CUST_CARI_ISIM SENDERNAME, CASABIT.VERGI_NUMARASI SENDERVNO, CASABITEK.TCKIMLIKNO,"
                     : "TBLEIRSMAS.SUPP_CARI_ISIM SENDERNAME, EFATURA.SENDERVNO,")
        << "TBLEIRSMAS.CUST_CARI_ILCE, TBLEIRSMAS.CUST_CARI_IL, EFATZARF.PROFILEID";
    sql.AddTables();
    // Passes true whatever filter.Irsaliye says, as this list has waybills only.
    sql.AddConditions(true);
    sql.AddStateCondition();
    return sql.Sorted();
}
