/*
 * Builds the SQL that finds the lines of one document in the table of its kind. LineStatement
 * turns the options of TKalemSorgusu into columns and joins, then into the conditions that
 * identify the document, and leaves the number and the customer in the text as %1 and %2.
 * BuildKalemSelect puts the values into the text, while BoundLines sends them along beside it. The
 * list of repeated columns is worked out once for a pair of tables and then shared by all threads
 * under a mutex.
 */
#include "module/invoice/lines/line_query.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/dialect.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "platform/database/schema.h"
#include <map>
#include <mutex>

// For these kinds the statement must not contain %2, because BuildKalemSelect then passes the
// number alone. Whatever in LineStatement mentions the customer is therefore guarded by this test.
static bool HasNoCustomer(TAltFat kind) { return OneOf(kind, {afDepo, afLokalDepo, afAmbarG, afAmbarC}); }

const char* KalemTablosu(TAltFat AltFat)
{
    // The same group number is compared with TABLOTIPI when the details are joined, so the two
    // uses have to agree.
    switch (BelgeTipiGrubu(QChar(AltFatKod[AltFat]))) {
    case 2: return "TBLSIPATRA";
    case 3: return "TBLTEKLIFTRA";
    case 4: return "TBLPROFORMATRA";
    default: return "TBLSTHAR";
    }
}

// The two sides of a transfer may belong to different branches.
const char* KalemGorunumu(TAltFat AltFat)
{
    // Adding 3 skips the letters TBL: the view of TBLSIPATRA is SIPATRA. A table named here
    // without that prefix would give a wrong view.
    const char* table = KalemTablosu(AltFat);
    return OneOf(AltFat, {afDepo, afLokalDepo, afAmbarG}) ? table : table + 3;
}

const char* KalemSahaEkTablosu(TAltFat AltFat)
{
    // Relies on the order of the enumeration: kinds from afAlTalep on have no such table, and a
    // kind inserted before it gets one.
    return AltFat < afAlTalep ? OneOf(AltFat, {afASip, afSSip}) ? "TBLSIPATRASAHAEK" : "TBLSTHARSAHAEK" : nullptr;
}

bool IsForBranches(const TUstBilgiler& Ust) { return Ust.SipIrsFatFlag == 'P' && IsSiparisVeyaTeklif(Ust.FtIrSip); }

QString AndBranchOfLines(const TUstBilgiler& Ust)
{
    return IsForBranches(Ust) ? QString() : " And SUBE_KODU = " + QString::number(Ust.Sube);
}

// The columns of a joined table that another table of the statement has too, each under the prefix of its own:
// ",KALEMDETAY.S_YEDEK1 KD_S_YEDEK1".
static QString OwnColumns(const char* lineTable, const char* alias, const char* prefix)
{
    struct Part {
        const char* alias;
        std::vector<const char*> tables;
    };
    // A statement may join several of these at once, so a column counts as repeated when any other
    // entry has it, even if that entry is not joined this time. The text then depends only on the
    // line table and the alias, which are the key of the cache.
    static const std::vector<Part> joined = {{"KALEMDETAY", {"TBLKALEMDETAY"}},
        {"FATURASTSABIT", {"TBLSTSABIT", "TBLSTSABITEK"}}, {"SSATIRAC", {"TBLSSATIRAC"}}};
    static std::map<std::string, QString> made;
    static std::mutex guard;
    // Held until the text is complete, since the reference points into the shared map. Callers get
    // a copy.
    const std::lock_guard lock(guard);
    QString& text = made[std::string(lineTable) + alias];
    if (!text.isNull())
        return text;
    const auto has = [](const std::vector<const char*>& tables, const std::string& column) {
        return std::ranges::any_of(tables, [&](const char* table) {
            const db::Table* known = db::CatalogueOf(table);
            return known && known->column(column);
        });
    };
    const Part& own = *std::ranges::find_if(joined, [&](const Part& part) { return !std::strcmp(part.alias, alias); });
    // Empty but no longer null, so that a pair without repeated columns is remembered too and not
    // worked out again.
    text = "";
    for (const char* table : own.tables)
        for (const db::Column& column : db::CatalogueOf(table)->columns) {
            const bool shared = has({lineTable}, column.name) || std::ranges::any_of(joined, [&](const Part& other) {
                return &other != &own && has(other.tables, column.name);
            });
            // The stock card view has two tables behind it, and a column of both may be listed
            // only once. The dot and the blank make the search match whole names: KODU is not
            // found in ",FATURASTSABIT.STOK_KODU ST_STOK_KODU".
            const QString name = QString::fromStdString(column.name).toUpper();
            if (shared && !text.contains('.' + name + ' '))
                text += QString(",%1.%2 %3%2").arg(alias, name, prefix);
        }
    return text;
}

// The document's number is %1, its customer %2.
static QString LineStatement(const TKalemSorgusu& Sorgu)
{
    const TAltFat kind = Sorgu.AltFat;
    // Whatever is built with arg() below replaces its own %1 and %2 before it is appended. Calling
    // arg() on the whole statement would overwrite the places kept for the number and the
    // customer.
    const QString table = Sorgu.Yalin || Sorgu.FizikiTablo ? KalemTablosu(kind) : KalemGorunumu(kind);
    const TG_VClass* company = CurrentSession() ? &CurrentSession()->Company() : nullptr;
    // every order has it
    const QChar mark = OneOf(kind, {afASip, afSSip}) && Sorgu.Yedek == 'S' ? QChar() : Sorgu.Yedek;
    const QString code = QuotedSQLStr(QChar(AltFatKod[kind]));
    const bool alone = Sorgu.Yalin;
    const bool depotName = !alone && company && company->LocalDepo == 'E' && OneOf(kind, {afDepo, afLokalDepo});
    const bool variants = !alone && company && company->EsnekYap;
    const bool details = !alone && Sorgu.KalemDetay;
    const bool notes = !alone && Sorgu.Tam && !HasNoCustomer(kind)
        && !OneOf(kind, {afSSIrs, afSAIrs, afSPSIrs, afSPAIrs});
    const bool customerLock = !alone && Sorgu.Tam && !HasNoCustomer(kind) && !IsOracleOrAS400Database();
    const char* userFields = !alone && Sorgu.SahaEk ? KalemSahaEkTablosu(kind) : nullptr;
    // A bare condition may follow a delete, where the name of the view would not fit. With joins
    // the table has to be named, because columns such as SUBE_KODU stand in several of them.
    const auto column = [&](const char* name) { return Sorgu.SadeceSart ? QString(name) : table + '.' + name; };
    QString Sql;

    if (!Sorgu.SadeceSart) {
        Sql = Sorgu.IlkSatir ? "Select TOP 1 " : "Select ";
        Sql += Sorgu.Tam || Sorgu.Secim == "*" ? table + ".*" : Sorgu.Secim;
        if (details)
            Sql += ",KALEMDETAY.*" + OwnColumns(KalemTablosu(kind), "KALEMDETAY", DetailPrefix);
        if (Sorgu.Tam && !alone)
            Sql += ",FATURASTSABIT.*" + OwnColumns(KalemTablosu(kind), "FATURASTSABIT", StockPrefix);
        if (notes)
            Sql += ",SSATIRAC.*" + OwnColumns(KalemTablosu(kind), "SSATIRAC", NotesPrefix);
        // A subquery instead of a join, so that several terms for one customer and stock do not
        // multiply the line. Oracle and AS/400 get no CARISTOKKILIT column at all, so readers must
        // ask whether it is there.
        if (customerLock)  // the latest term of this customer and stock
            Sql += ",(SELECT TOP 1 KILIT FROM CARISTOK WHERE CARISTOK.STOK_KODU = " + table
                + ".STOK_KODU AND CARISTOK.CARI_KOD = %2 ORDER BY BASTAR DESC) CARISTOKKILIT";
        // A local transfer looks for the warehouse in the line's own branch, another one in all
        // the rest. There the code may occur more than once, and MAX keeps the subquery to a
        // single value.
        if (depotName)
            Sql += QString(",(SELECT MAX(DEPO_ISMI) FROM STOKDP WHERE STOKDP.DEPO_KODU = %1.I_YEDEK8").arg(table)
                + QString(" AND STOKDP.SUBE_KODU %1 %2.SUBE_KODU").arg(kind == afLokalDepo ? "=" : "<>", table)
                + ") CLC_DEPO_ISMI";
        if (variants)
            Sql += ",COALESCE(ESNYAPMAS.GEN_ACIK,ESNYAPMAS.YAPACIK) "
                   "CLC_YAPACIK,ESNSTMAS.YAPKODSATICIKILIT,ESNSTMAS.YAPKODMUSTERIKILIT,ESNSTMAS.YAPKODSATINALMAKILIT,"
                   "ESNSTMAS.YAPKODSATISKILIT,ESNSTMAS.YAPKODGENELKILIT";
        if (userFields)
            Sql += ",SAHAEK.*";
        Sql += " From " + table + '\n';

        if (variants)
            Sql += QString(
                " LEFT OUTER JOIN ESNYAPMAS ON (ESNYAPMAS.YAPKOD = %1.YAPKOD)\n"
                " LEFT OUTER JOIN ESNSTMAS ON (ESNSTMAS.YAPKOD = %1.YAPKOD AND ESNSTMAS.STOKKODU = %1.STOK_KODU)\n")
                       .arg(table);
        if (details)
            Sql += QString(" LEFT OUTER JOIN TBLKALEMDETAY KALEMDETAY ON (%1.INCKEYNO = KALEMDETAY.REFINCKEYNO AND "
                           "KALEMDETAY.TABLOTIPI = %2)\n")
                       .arg(table)
                       .arg(BelgeTipiGrubu(QChar(AltFatKod[kind])));
        if (Sorgu.Tam && !alone)
            Sql += QString(" LEFT OUTER JOIN FATURASTSABIT ON (%1.STOK_KODU = FATURASTSABIT.STOK_KODU)\n").arg(table);
        // Notes hang on the position of a line, not on its key. Whoever changes SIRA must change
        // SIRANO with it, or the line shows the note of another.
        if (notes)
            Sql += " LEFT OUTER JOIN TBLSSATIRAC SSATIRAC ON (SSATIRAC.SUBE_KODU = " + table
                + ".SUBE_KODU AND SSATIRAC.SIRANO = " + table + ".SIRA AND SSATIRAC.BGTIP = " + code
                + " AND SSATIRAC.FATNO = %1 AND SSATIRAC.CKOD = %2)\n";
        if (userFields)
            Sql += QString(" LEFT OUTER JOIN %2 SAHAEK ON (%1.INCKEYNO = SAHAEK.REFINCKEYNO)\n").arg(table, userFields);
    }

    Sql += " Where " + column("STHAR_FTIRSIP") + " = " + code + '\n';
    if (!Sorgu.GCKod.isNull())  // else both sides: lines without quantity stand on the receiving one whatever the kind
        Sql += "And " + column("STHAR_GCKOD") + " = " + QuotedSQLStr(Sorgu.GCKod) + '\n';
    Sql += "And " + column("STHAR_BGTIP") + " in (" + QuotedSQLStr(QChar(AltFatBGTip[kind])) + ",'I')\n";
    Sql += "And " + column("FISNO") + " = %1\n";
    if (!HasNoCustomer(kind))
        Sql += "And " + column("STHAR_ACIKLAMA") + " = %2\n";
    // A null or blank mark sets no condition. An invoice with mark M reads lines with M or I, a
    // transfer with mark M only those with M. Without a mark, afDepo leaves out X; the test for
    // null is needed because a comparison with null is never true in SQL.
    if (mark > ' ')
        Sql += "And " + column("C_YEDEK6")
            + (kind < afDepo ? " in (" + QuotedSQLStr(mark) + ",'I')" : " = " + QuotedSQLStr(mark))
            + '\n';  // I: lines of exports
    else if (kind == afDepo)
        Sql += "And (" + column("C_YEDEK6") + " <> 'X' or " + column("C_YEDEK6") + " Is null)\n";
    // The branch goes into the text without quotes, so it has to be a number.
    if (!Sorgu.Sube.isEmpty()
        && !(Sorgu.SubeFiltresiz && OneOf(kind, {afSFat, afASip, afSSip, afAlTeklif, afSatTeklif})))
        Sql += "And " + column("SUBE_KODU") + " = " + Sorgu.Sube + '\n';
    return Sql;
}

void BuildKalemSelect(const TKalemSorgusu& Sorgu, QString& Sql)
{
    const QString text = LineStatement(Sorgu);
    // The parameter hides the function of the same name, hence the colons.
    Sql = HasNoCustomer(Sorgu.AltFat) ? ::Sql(text, Sorgu.No) : ::Sql(text, Sorgu.No, Sorgu.CariKod);
}

db::Bound BoundLines(const TKalemSorgusu& wanted, const QString& before, const QString& after)
{
    // The pieces are joined before the values are bound, so %1 and %2 mean the number and the
    // customer in them as well. The condition brings its own leading blank and ends with a line
    // break.
    return Bind(TXQuery::SQLWithNoLock(before + LineStatement(wanted) + after), wanted.No, wanted.CariKod);
}
