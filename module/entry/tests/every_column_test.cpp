// Every column of a document, of its lines and of the rows beside them holds a value of its own. Deleted and brought
// back, and in its copy, the document has them all. A new column, or a new table that knows documents or lines by their
// key, is in by itself; what has no value of its own or may differ stands below with its reason. "every_column_test
// all" shows these, too.
#include "module/bulk/engine/transfer/archive.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/source_roads.h"
#include "module/invoice/posting/tests/conversion_roads.h"
#include "module/invoice/posting/tests/typed_documents.h"
#include "module/orders/engine/supply/supplier_orders.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"

// Fills the columns of four saved documents, apart from listed exceptions, reads them back as a
// map from place to text, and compares that map with the one of a copy and of the document after
// its deletion and return. PartsOf derives from the schema which rows belong to a document; Fill
// and Left both walk its result, so they cannot disagree about it. Why looks columns up in the
// lists of exceptions. Further passes check what a document hands to the next one, that a loading
// is delivered once, and that the books survive a return. Differences add to the shared count of
// failures, which main returns.
static bool showAll = false;

struct TColumns {
    const char *names, *why;  // "table.column", or a whole table
};

// ---- What keeps the value that the save gave it

static const TColumns kOfTheSave[] = {
    {"tblsipamas tblsipamassahaek tblsipatrasahaek tblteklifmas tblproformamas", "documents of other kinds"},
    {"tblearsiv tblearsivmas tblefatura tblefatmas tbleirsmas tblemustahsil tblkargoislem tblpazaryerikargodurum",
        "of what was sent"},
    {"tblfaturev tblfiyfarkmas tblgecersizbelge tblfatuirsdovinfo tblkalemdetaydiibno tblcekilist",
        "of orders, price differences and exports"},
    {"*.kayittarihi *.kayityapankul *.duzeltmetarihi *.duzeltmeyapankul *.surum tblssatirac.inckeyno", "of the row"},
    {"tblfatuirssahaek.refinckeyno tblfatuirssahaek.yedek", "unused"},
    {"tblfatuirs.s_yedek1 tblsthar.sthar_sipnum tblsthar.sthar_sip_turu tblsthar.stra_sipkont tblsthar.irsaliye_no"
     " tblsthar.irsaliye_tarih tblsthar.irs_inckeyno tblsthar.stra_irskont tblsthar.ambar_kabulno tblsthar.baglanti_no"
     " tblsthar.i_yedek8 tblsthar.l_yedek9 tblkalemdetay.sevkbelgeno tblkalemdetay.musteriyesevk"
     " tblkalemdetay.sevksubedepo tblkalemdetay.iadefaturano tblkalemdetay.iadefaturatarihi tblkalemdetay.iadesirano"
     " tblsthar.maltarihi tblsthar.malsirasi",
        "names another document"},
    {"tblsthar.sira tblsthar.stok_kodu tblsthar.sthar_tarih tblsthar.sthar_gckod tblsthar.sthar_htur"
     " tblsthar.sthar_bgtip tblsthar.c_yedek6 tblsthar.update_kodu tblsthar.onaytipi tblsthar.onaynum"
     " tblsthar.sthar_carikod tblsthar.yapkod tblsthar.exporttype",
        "says what the line is"},
    {"tblsthar.sthar_gcmik tblsthar.sthar_gcmik2 tblsthar.cevrim tblsthar.olcubr tblsthar.sthar_nf tblsthar.sthar_bf"
     " tblsthar.sthar_iaf tblsthar.sthar_kdv tblsthar.sthar_satisk tblsthar.sthar_satisk2 tblsthar.stra_satisk3"
     " tblsthar.stra_satisk4 tblsthar.stra_satisk5 tblsthar.stra_satisk6 tblsthar.sthar_malfisk tblsthar.kkmalf"
     " tblsthar.sthar_dovtip tblsthar.sthar_dovfiat tblsthar.redmik tblsthar.firma_dovtut tblsthar.firma_dovmal"
     " tblsthar.exportmik tblsthar.sakliexportmik tblsthar.f_yedek3 tblsthar.f_yedek4 tblsthar.masrafpayi1"
     " tblsthar.masrafpayi2 tblsthar.masrafpayi3 tblsthar.sthar_odegun tblsthar.vade_tarihi tblsthar.isktipi"
     " tblkalemdetay.f_yedek1 tblkalemdetay.f_yedek2 tblkalemdetay.gendovisk1 tblkalemdetay.gendovisk2"
     " tblkalemdetay.gendovisk3 tblkalemdetay.genisk1 tblkalemdetay.genisk2 tblkalemdetay.genisk3"
     " tblkalemdetay.geniskoran1 tblkalemdetay.geniskoran2 tblkalemdetay.geniskoran3 tblkalemdetay.satdovisk1"
     " tblkalemdetay.satdovisk2 tblkalemdetay.satdovisk3 tblkalemdetay.satdovisk4 tblkalemdetay.satdovisk5"
     " tblkalemdetay.satdovisk6 tblkalemdetay.satisk1 tblkalemdetay.satisk2 tblkalemdetay.satisk3"
     " tblkalemdetay.satisk4 tblkalemdetay.satisk5 tblkalemdetay.satisk6 tblkalemdetay.sthar_tevkifat"
     " tblkalemdetay.stopajtutar tblkalemdetay.gekaptutar tblkalemdetay.gekapambalajtutar"
     " tblkalemdetay.sthar_dovnf tblkalemdetay.sthar_kur",
        "goods, money and terms, which the totals work out"},
    {"tblfatuirs.tarih tblfatuirs.tipi tblfatuirs.exporttype tblfatuirs.kdv_dahilmi tblfatuirs.update_kodu"
     " tblfatuirs.isletme_kodu tblfatuirs.yedek tblfatuirs.yedek22 tblfatuirs.c_yedek6 tblfatuirs.kapatilmis"
     " tblfatuirs.kontroleden tblfatuirs.kontrolkod2 tblfatuirs.onaytipi tblfatuirs.onaynum tblfatuirs.gib_fatirs_no",
        "says what the document is"},
    {"tblfatuirs.bruttutar tblfatuirs.sat_iskt tblfatuirs.mfaz_iskt tblfatuirs.gen_isk1t tblfatuirs.gen_isk2t"
     " tblfatuirs.gen_isk3t tblfatuirs.gen_isk1o tblfatuirs.gen_isk2o tblfatuirs.gen_isk3o tblfatuirs.dovtutgenisk1"
     " tblfatuirs.dovtutgenisk2 tblfatuirs.dovtutgenisk3 tblfatuirs.genisk1tip tblfatuirs.genisk2tip"
     " tblfatuirs.genisk3tip tblfatuirs.kdv tblfatuirs.fat_altm1 tblfatuirs.fat_altm2 tblfatuirs.fat_altm3"
     " tblfatuirs.dovtutekmal1 tblfatuirs.dovtutekmal2 tblfatuirs.dovtutekmal3 tblfatuirs.geneltoplam"
     " tblfatuirs.yuvarlama tblfatuirs.doviztut tblfatuirs.doviztip tblfatuirs.toplam_mik tblfatuirs.f_yedek3"
     " tblfatuirs.otvtevtutar tblfatuirs.naktevtutar tblfatuirs.fatkalem_adedi tblfatuirs.kdvoranlari"
     " tblfatuirs.hesapkurali"
     " tblfatuirs.fat_altm1_kdvoran tblfatuirs.fat_altm2_kdvoran tblfatuirs.fat_altm3_kdvoran tblfatuirs.odemegunu"
     " tblfatuirs.odemetarihi tblfatuvade",
        "money and terms, which the totals work out"},
};

// ---- What may differ once it is back, and in a copy

static const TColumns kMayDiffer[] = {
    {"*.kayittarihi *.kayityapankul *.duzeltmetarihi *.duzeltmeyapankul *.surum tblssatirac.inckeyno", "of the row"},
    {"tblsthar.sthar_kod1 tblsthar.sthar_kod2 tblsthar.fiyattarihi tblsthar.kosultarihi", "follows the header"},
    {"tblfatuirs.externalrefid", "remembers its term"},
};
// Added to kMayDiffer for copies alone. A document that is brought back gets no such allowance:
// its official number and its paper must be the old ones.
static const TColumns kMayDifferInCopies[] = {
    {"tblfatuirs.gib_fatirs_no", "its own"},
    {"tbleirsek.matbuno tbleirsek.matbutarih tbleirsek.matbukullanilsin", "a paper that went with the other one"},
};

// Gives the reason of the first entry that matches, or null if the column has no exception. An
// entry may name a whole table, one column of it, or a column of any table: "surum" of tblsthar is
// found as "*.surum" and gives "of the row". PartsOf asks with "*" as the column, which leaves
// just the whole tables, since no entry of kOfTheSave ends in ".*".
static const char* Why(std::span<const TColumns> lists, const QString& table, const QString& column)
{
    for (const TColumns& list : lists) {
        // Names are parted by single blanks. A literal that continues on the next line needs a
        // blank at the seam, or two names grow into one that matches nothing.
        const QStringList names = QString(list.names).split(' ');
        if (names.contains(table) || names.contains(table + '.' + column) || names.contains("*." + column))
            return list.why;
    }
    return nullptr;
}

// ---- What belongs to a document

struct TPaper {
    const char* name;
    TAltFat kind;
    QString number;
    const char* customer;
    // From "table.column" to a finished piece of SQL, so texts carry their own quotes. OwnValue
    // asks here before it asks kCodes.
    std::map<QString, QString> codes = {};  // of its kind alone
};

// The rows of one table that belong to a document. No SQL runs here; the key is turned into a
// condition by whoever needs it. When ofLine is set, the values speak of "l", so a statement is
// valid only if it also brings in LinesOf. The table is pointed to, not copied, and so belongs to
// the list of db::Tables.
struct TPart {
    const db::Table* table;
    std::vector<std::pair<QString, QString>> key;  // column and SQL of its value, where "l" is the line
    bool ofLine;
};

static bool Has(const db::Table& table, std::initializer_list<const char*> columns)
{
    return std::ranges::all_of(columns, [&](const char* name) { return table.column(name) != nullptr; });
}

// By the columns that name a document, or a line.
static std::vector<TPart> PartsOf(const TPaper& paper)
{
    // The official number is a subselect, not a value read now. It is worked out when a statement
    // runs, so the same part finds the right row even if the number was given or changed in the
    // meantime.
    const QString kind = QuotedSQLStr(QChar(AltFatKod[paper.kind])), number = QuotedSQLStr(paper.number),
                  customer = QuotedSQLStr(paper.customer),
                  official = "(select gib_fatirs_no from tblfatuirs where ftirsip=" + kind + " and fatirs_no=" + number
        + ')';
    std::vector<TPart> parts;
    for (const db::Table& table : db::Tables()) {
        if (!table.schema.empty() || Why(kOfTheSave, QString::fromStdString(table.name), "*"))
            continue;
        // The first branch that fits wins, so their order matters. A table with both tablotipi and
        // refinckeyno must be caught before the last branch, which would take it by refinckeyno
        // alone and mix in rows of another tablotipi. Tables that spell the key in their own way,
        // such as tblsthar, are named one by one. The last branch takes open tables only, because
        // refinckeyno by itself does not say that a line is meant.
        if (Has(table, {"ftirsip", "fatirs_no", "cari_kodu"}))
            parts.push_back({&table, {{"ftirsip", kind}, {"fatirs_no", number}, {"cari_kodu", customer}}, false});
        else if (table.name == "tblhalmasrafek" && paper.kind != afAFat)
            continue;
        else if (Has(table, {"fkod", "fatirsno", "ckod"}))
            parts.push_back({&table, {{"fkod", kind}, {"fatirsno", number}, {"ckod", customer}}, false});
        else if (table.name == "tbleirsek" && paper.kind == afSIrs)
            parts.push_back({&table, {{"gib_fatirs_no", official}, {"fatirs_no", number}}, false});
        else if (table.name == "tblsthar")
            parts.push_back(
                {&table, {{"sthar_ftirsip", kind}, {"fisno", number}, {"sthar_aciklama", customer}}, false});
        else if (table.name == "tblssatirac")
            parts.push_back(
                {&table, {{"bgtip", kind}, {"fatno", number}, {"ckod", customer}, {"sirano", "l.sira"}}, true});
        else if (Has(table, {"tablotipi", "refinckeyno"}))
            parts.push_back({&table, {{"tablotipi", "1"}, {"refinckeyno", "l.inckeyno"}}, true});
        else if (Has(table, {"refinckeyno"}) && table.open)
            parts.push_back({&table, {{"refinckeyno", "l.inckeyno"}}, true});
    }
    return parts;
}

// Gives "table l where ...", a piece that fits behind "from" and "using", and that Left turns into
// a join by changing " where " to " on ". It therefore must contain that word once, and the alias
// has to stay "l", on which the keys of the parts rely. More conditions can be added with "and".
static QString LinesOf(const TPaper& paper)
{
    return Sql("tblsthar l where l.sthar_ftirsip=%1 and l.fisno=%2 and l.sthar_aciklama=%3", AltFatKod[paper.kind],
        paper.number, paper.customer);
}

// Columns belong to the alias "t", values may belong to "l": the key of a line's details becomes
// "t.tablotipi=1 and t.refinckeyno=l.inckeyno".
static QString Condition(const TPart& part)
{
    QStringList all;
    for (const auto& [column, value] : part.key)
        all += "t." + column + '=' + value;
    return all.join(" and ");
}

// Codes that somebody looks up.
static const std::map<QString, QString> kCodes{{"tblfatuirs.cari_kod2", "'120002'"}, {"tblfatuirs.halfat", "2"},
    {"tblfatuek.limitaltitevkifat", "'E'"}, {"tblfatuirs.sarjfat", "1"}, {"tblfatuirs.ilacfat", "1"},
    {"tblfatuirs.ebelgetip", "2"}, {"tblfatuirs.ebelge", "0"}, {"tblfatuirs.ehodbs", "'H'"},
    {"tblfatuirs.faturalasmayacak", "null"}, {"tblfatuirs.i_yedek8", "null"}, {"tblsthar.depo_kodu", "1"},
    {"tblsthar.kosulkodu", "null"}, {"tblfatuirs.konaklama", "0"}, {"tblfatuirs.tevkifatiade", "0"},
    {"tblfatuirs.bag_tutar", "0"}, {"tblfatuirs.gelsube_kodu", "0"}, {"tblfatuirs.gitsube_kodu", "0"},
    {"tblfatuirs.topdepo", "1"}, {"tblfatuirs.topgirdepo", "1"}, {"tblfatuirs.kosulkodu", "null"},
    {"tblfatuirs.odekod", "null"}, {"tblfatuirs.bform", "null"}, {"tblfatuirs.naktevkodu", "null"},
    {"tblkalemdetay.malsahibi", "null"}, {"tblkalemdetay.malsahibitckno", "null"}, {"tblfatuirs.externalappid", "null"},
    {"tblfatuirs.externalrefid", "null"}, {"tblsthar.liste_fiat", "2"}};

static QString OwnValue(const TPaper& paper, const QString& place, const db::Column& column, int n)
{
    for (const auto* codes : {&paper.codes, &kCodes})
        if (const auto code = codes->find(place); code != codes->end())
            return code->second;
    switch (column.type) {
    case db::ColumnType::Text:
        return QuotedSQLStr(column.size == 1 ? QString(QChar('A' + n % 26))
                                             : ("ş" + QString::number(n)).left(column.size ? column.size : 9));
    case db::ColumnType::DateTime: return QuotedSQLStr(QDate(2026, 1, 1).addDays(n % 300).toString(Qt::ISODate));
    case db::ColumnType::Number: return QString::number(n % 90 + 1) + ".25";
    case db::ColumnType::Integer: return QString::number(n % 90 + 1);
    default: return "null";
    }
}

static void Fill(const TPaper& paper)
{
    // Counts on through all tables, so that neighbouring columns differ and a value that lands in
    // the wrong one is noticed. Values do repeat in the end, numbers after 90 columns and letters
    // after 26.
    int n = 0;
    for (const TPart& part : PartsOf(paper)) {
        const QString table = QString::fromStdString(part.table->name);
        // The save has made rows in these three tables, with keys and totals that must stay, so
        // they are updated. For the other tables a row is put in, which replaces one that may be
        // there.
        const bool isThere = QStringList{"tblfatuirs", "tblsthar", "tblkalemdetay"}.contains(table);
        QStringList columns, values, changes;
        const auto isKey = [&](const QString& name) {
            return std::ranges::any_of(part.key, [&](const auto& key) { return key.first == name; });
        };
        for (const db::Column& column : part.table->columns) {
            const QString name = QString::fromStdString(column.name);
            // Left out are the columns that tie the row to its document, those the database
            // numbers itself, and those whose value the save worked out. Overwriting the last
            // would leave a document whose totals contradict its lines.
            if (isKey(name) || name == "sube_kodu" || column.autoInc || Why(kOfTheSave, table, name))
                continue;
            columns += name;
            values += OwnValue(paper, table + '.' + name, column, ++n);
            changes += name + '=' + values.last();
        }
        if (isThere) {
            Run(part.ofLine ? QString("update %1 t set %2 from %3 and %4")
                                  .arg(table, changes.join(','), LinesOf(paper), Condition(part))
                            : QString("update %1 t set %2 where %3").arg(table, changes.join(','), Condition(part)));
            continue;
        }
        // The schema's list does not contain "ozel", which main adds to the tables by hand, so the
        // loop above cannot meet it. Each open table that PartsOf returns needs this column, or
        // the insert fails.
        if (part.table->open) {
            columns += "ozel";
            values += "'own'";
        }
        for (const auto& [column, value] : part.key) {
            columns += column;
            values += value;
        }
        if (part.table->column("sube_kodu")) {
            columns += "sube_kodu";
            values += "0";
        }
        // The delete comes first because the save may have made such a row already, and a second
        // one would stand beside it. For a part of lines, the insert selects from the lines and
        // makes one row for each. These rows share their values, since OwnValue was asked once per
        // column.
        Run(part.ofLine ? QString("delete from %1 t using %2 and %3").arg(table, LinesOf(paper), Condition(part))
                        : QString("delete from %1 t where %2").arg(table, Condition(part)));
        Run(QString("insert into %1 (%2) select %3").arg(table, columns.join(','), values.join(','))
            + (part.ofLine ? " from " + LinesOf(paper) : QString()));
    }
}

using TLeft = std::map<QString, QString>;  // by "table.column row"

// Reads the rows of a document as text, under places such as "tblsthar.depo_kodu 2" for the second
// line. Going through JSON also catches columns that the schema does not list, like "ozel". Null
// and texts of nothing but blanks, zeros and dots are left out, so an empty column equals one that
// holds 0.00.
static TLeft Left(const TPaper& paper)
{
    TLeft left;
    for (const TPart& part : PartsOf(paper)) {
        const QString table = QString::fromStdString(part.table->name);
        // Rows get their number from the line they belong to, or from their own sira. Without
        // either, the window is ordered by the constant 1, which sets no order at all; that does
        // for a table with a single row per document.
        const bool ordered = part.table->column("sira");
        const auto rows = Database().run(
            QString("select n, key, value from (select row_number() over (order by %1) n, to_jsonb(t) r from %2 t%3 "
                    "where %4) t,"
                    " jsonb_each_text(r) where value is not null and value !~ '^[ 0.]*$'")
                .arg(part.ofLine  ? "l.sira"
                        : ordered ? "t.sira"
                                  : "1",
                    table, part.ofLine ? " join " + LinesOf(paper).replace(" where ", " on ") : QString(),
                    Condition(part))
                .toStdString());
        for (size_t i = 0; i < rows->rows(); i++) {
            const auto text = [&](int column) { return QString::fromUtf8(rows->text(i, column).value_or("")); };
            // Key columns and numbers given by the database differ in a copy by their nature, so
            // they are dropped. The document's own number becomes "#" wherever it stands in a
            // text, which makes original and copy comparable. Closing zeros go, too: 100.0500
            // turns into 100.05 and 20.000 into 20.
            const bool key = std::ranges::any_of(part.key, [&](const auto& one) { return one.first == text(1); });
            if (!key
                && !(part.table->column(text(1).toStdString()) && part.table->column(text(1).toStdString())->autoInc))
                left[QString("%1.%2 %3").arg(table, text(1), text(0))] =
                    text(2).replace(paper.number, "#").replace(QRegularExpression("(\\.\\d*[1-9])0+$|\\.0+$"), "\\1");
        }
    }
    return left;
}

// Goes through both maps in turn: the first pass finds what was lost or changed, the second what
// has come in. A changed value is met in both passes and counts twice, and each row counts by
// itself. Still, one line is printed per column, because the first text stored for it stays. An
// excused difference adds nothing to the failures and is printed only with showAll.
static void Compare(
    const TPaper& paper, const char* way, const TLeft& before, const TLeft& now, std::span<const TColumns> more)
{
    std::map<QString, QString> told;  // by column
    for (const auto& [first, second] : {std::pair{&before, &now}, {&now, &before}})
        for (const auto& [place, value] : *first) {
            const auto other = second->find(place);
            if (other != second->end() && other->second == value)
                continue;
            // Cuts off the row number, as the exceptions know columns and not rows:
            // "tblsthar.depo_kodu 2" becomes "tblsthar.depo_kodu".
            const QString column = place.section(' ', 0, 0);
            const char* why = Why(kMayDiffer, column.section('.', 0, 0), column.section('.', 1));
            if (!why)
                why = Why(more, column.section('.', 0, 0), column.section('.', 1));
            if (!why || showAll)
                told.emplace(column,
                    (first == &before ? value : QString("nothing")) + " -> "
                        + (first == &before ? (other == second->end() ? QString("nothing") : other->second) : value)
                        + (why ? QString("   (%1)").arg(why) : QString()));
            failures += !why;
        }
    for (const auto& [column, text] : told)
        std::printf("%s, %s: %s %s\n", paper.name, way, qPrintable(column), qPrintable(text));
}

// The files of the document, and of each line.
static QString Files(const TPaper& paper)
{
    // A line's file has the line's inckeyno behind an underscore in its code. The subselect turns
    // that key into the line's sira, so the text reads "line1" only if the file hangs on a line
    // that exists now. A file still under the key of a deleted line would read just "line". The
    // document's own file has no underscore, finds no line, and stays "whole".
    return Value(Sql("select string_agg(concat(dosyaadi, (select sira from tblsthar where "
                     "inckeyno::text=split_part(kod,'_',2))), ' '"
                     " order by kayitno) from tblevrak where starts_with(kod, %1) and tablotipi in (11, %2)",
        QChar(AltFatKod[paper.kind]) + paper.number + paper.customer, paper.kind <= afAFat ? 29 : 28));
}

static void Attach(const TPaper& paper)
{
    // Code and table type must be put together here exactly as Files looks for them. The lines go
    // in by sira because Files sorts by kayitno.
    const QString code = QChar(AltFatKod[paper.kind]) + paper.number + paper.customer;
    Run(Sql("insert into tblevrak (tablotipi, kod, dosyaadi) values (11, %1, 'whole')", code));
    Run(Sql("insert into tblevrak (tablotipi, kod, dosyaadi) select %1, %2||inckeyno, 'line' from ",
            paper.kind <= afAFat ? 29 : 28, code + '_')
        + LinesOf(paper) + " order by sira");
}

// ---- The ways

static void Finish(const TPaper& paper)
{
    // Loads the document afresh from the database, so that what gets confirmed is what the copy or
    // the return has stored, not what is still in memory. Tell is reached only if the step before
    // it has failed.
    TSampleDocument d(paper.kind);
    CHECK(d.Load(qPrintable(paper.number)) || d.Tell());
    if (d.fat.DueDates.CarideBolunsun) {
        FatuVadeOku(d.fat);
        VadeleriUsteYaz(d.fat);
    }
    CHECK(Confirm(d) || d.Tell());
}

// Takes the first entry in the list of the kind's program as the latest. The kind must be among
// the programs, and something of it must have been deleted, since neither is checked. The caller
// has to keep the list as long as it uses the result, which is a reference to one of its records.
static const TSilinenKayit& LastDeleted(const std::vector<TSilinenBelgeDesteklenenProgram>& kinds, TAltFat kind)
{
    return *std::ranges::find(kinds, KindProgram(kind).program, [](const auto& each) {
        return each.program.program;
    })->SilinenKayitList.at(0);
}

// Deletes the document, finds it in the archive and restores it from there. The loaded document
// ends with its block, before the archive is opened. The archive must be read after the deletion,
// as it would not list the document otherwise, and "kinds" has to live until the restoring is done
// because "row" refers into it.
static void BringBack(const TPaper& paper)
{
    {
        TSampleDocument d(paper.kind);
        CHECK((d.Load(qPrintable(paper.number)) && d.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || d.Tell());
    }
    const auto kinds = OpenArchive(1);
    const TSilinenKayit& row = LastDeleted(kinds, paper.kind);
    RestoreDocument(row, *SilinenFaturaGetir(row));
    Finish(paper);
}

// The copy's number differs in its thirteenth character: A00000000000001 becomes A00000000000701.
// Length and beginning stay, and with them the series. A paper's number must therefore have at
// least 13 characters. The result keeps customer and codes, so PartsOf and Left work on it as on
// the original.
static TPaper Copy(const TPaper& paper)
{
    TPaper copy = paper;
    copy.number[12] = '7';
    TSampleDocument d(paper.kind);
    TDocumentCopy request{.number = copy.number};
    CHECK((d.Load(qPrintable(paper.number)) && CopyDocument(d.fat, request)) || d.Tell());
    Finish(copy);
    return copy;
}

// The books of each document that can come back, plain and difficult.
static void TheSameBooks(const db::TestCase& company)
{
    std::vector<TDocument> documents(std::begin(kDocuments), std::end(kDocuments));
    documents.push_back({"purchase at the produce exchange", afAFat,
        [](TGnlFat& fat) {
            fat.Ust.HalFaturasi = THalFatTip::ftHalKomisyon;
            fat.FatHalEkBilgiler.HKSKOMISYONORAN = 8;
            fat.FatHalEkBilgiler.HKSKOMISYONKDVORAN = 20;
        },
        {"FATUPRM.HALFATURASI"}, "320001"});
    documents.push_back({"sale to somebody without a card", afSFat,
        [](TGnlFat& fat) {
            fat.Ust.Tipi = ftMuhtelIf;
            fat.Ust.Cari.Isim = "Ayşe";
            fat.Ust.Cari.Vergi_Numarasi = "1234567890";
        },
        {}, "000000000000000"});
    const auto person = [] {
        return Value("select max(concat_ws(' ', cari_isim, vergi_numarasi)) from tblmuhtelifcasabit");
    };
    for (const TDocument& document : documents) {
        // Relies on the order of the kinds in TAltFat: what comes after afAIrs is left out.
        if (document.kind > afAIrs)
            continue;
        // The order counts: the settings are made after Undo, so that they are not taken back with
        // the last document's changes, and the parameters are refreshed after the settings, before
        // anything is typed.
        company.Undo();
        for (const QString& setting : document.needs)
            Turn(setting);
        RefreshFatParams();
        const ProgramScope program(KindProgram(document.kind));
        CHECK(Type(document));
        TBooks before = ReadBooks();
        const QString customer = person();
        const TPaper paper{document.name, document.kind, kNumber, document.customer};
        BringBack(paper);
        CHECK_TEXT(person(), customer);
        TBooks now = ReadBooks();
        const auto isFirst = [](const QString& due) { return due.contains("sirano 1,"); };
        // Instalments that appear after the return are forgiven only if there were none before and
        // each of them is the first. A row with "sirano 2," keeps the entry, and the comparison
        // reports it.
        if (before["due"].isEmpty() && std::ranges::all_of(now["due"], isFirst))  // one due day is the header's
            now.erase("due");
        if (const QString difference = Difference(before, now); !difference.isEmpty())
            std::printf("%s:\n%s", document.name, qPrintable(difference)), failures++;
        Copy(paper);
        // Original and copy are both there by now, so one distinct total means that theirs agree.
        Expect(document.name,
            Sql("select count(distinct geneltoplam) from tblfatuirs where ftirsip=%1", AltFatKod[document.kind]), "1");
    }
}

// ---- From one document to the next

// Its goods are bought for the customer.
static bool OfSupplier(const TTaking& wanted)
{
    // The line's extra text names the supplier, and MayStay's list therefore excuses this column
    // for the road.
    Run(Sql("update tblsipatra set ekalan='E320001' where fisno=%1", wanted.sources[0]));
    std::vector<TSipOlusSecim> lines;
    for (const auto& line : SipOlusAdayListesi({}))
        lines.push_back(*line);
    THataForm errors;
    const auto made = MakeSupplierOrders(lines, {.firstNumber = wanted.number}, errors);
    // Success is exactly one order, and a saved one. Otherwise the collected errors are printed,
    // and the comma makes the whole expression false.
    return (made.size() == 1 && made[0].Saved) || (std::printf("%s\n", qPrintable(errors.HataMesajiGetir())), false);
}

// The line is typed, and names its source. Notes and instalments have pages of their own.
static const db::TestDatabase* company;
template <bool ofWaybill> static bool ByItsNumber(const TTaking& wanted)
{
    // The typing reports its problems through the shared count, so the road is judged by whether
    // that count has grown.
    const int before = failures;
    const QString owed = Value("select max(irs_cari) from tblsfatuprm");  // a waybill that is owed has no parts
    // Turns on the settings for naming a source in the line, and c_yedek3 and caride_bolunsun the
    // opposite way. The second call, with 'H', thus brings these two back to the 'E' that main
    // gave them, and irs_cari to the value read before.
    const auto set = [](QChar named, const QString& owed) {
        Run(Sql("update tblsfatuprm set fat_siparis_takibi=%1, ssipmaz=%1, irsaliyeparcalama=%1, irs_cari=%2, "
                "c_yedek3=%3, caride_bolunsun=%3",
            named, owed, named == 'E' ? 'H' : 'E'));
        RefreshFatParams();
    };
    set('E', "H");
    Work(*company, {[&](TTypingUser& user) {
        Begin(user, 1, qPrintable(wanted.number));
        Draw(user, "STK-001", ofWaybill ? "IrsaliyeNo" : "SiparisNo", qPrintable(wanted.sources[0]), "10");
        Finish(user);
    }});
    set('H', owed);
    return failures == before;
}

static const TRoad kMoreRoads[] = {{"supplier's order", afSSip, afASip, OfSupplier},
    {"order in the line", afSSip, afSFat, ByItsNumber<false>},
    {"waybill in the line", afSIrs, afSFat, ByItsNumber<true>}};

// Roads are "all" or names parted by a comma and a blank, spelled as in the tables of roads.
// Columns without a table belong to the header. "*" excuses the whole header but no line, while
// "tblkalemdetay.*" excuses that table.
static const struct {
    const char *roads, *columns, *why;
} kMayStay[] = {
    {"all", "dovbaztar fiyattarihi", "its own days"},
    {"all", "tblsthar.fiyattarihi tblsthar.kosultarihi tblsthar.sthar_kod1 tblsthar.sthar_kod2", "follows the header"},
    {"automatic waybills", "tblsthar.ekalan tblsthar.ekalan_neden", "names the order"},
    {"loadings", "tblsthar.plasiyer_kodu tblsthar.proje_kodu tblsthar.ekalan_neden", "where the company has them"},
    {"loadings", "tblsthar.kolipayi tblsthar.yedek13 tblsthar.iskontomuaf tblsthar.firma_dovtip",
        "of parcels and of the stock's card"},
    {"bulk orders, bulk invoicing, loadings, offer run", "pla_kodu proje_kodu", "those of the lines"},
    {"bulk orders, bulk invoicing, loadings",
        "ambar_kblno kosvadegunu ks_kodu sirano topdepo topgirdepo f_yedek4 exportrefno",
        "the run says it for all sources, or the lines know it"},
    {"loadings", "aciklama brmaliyet cari_kod2 exfiilitarih exgumrukno exgumtarih", "the truck's own"},
    {"order in the line, waybill in the line", "*", "the invoice has a header already"},
    {"order in the line, waybill in the line",
        "tblsthar.ekalan_neden tblsthar.fiyatesasi tblsthar.esasdovtip tblsthar.soyleyen tblkalemdetay.isk1dovtut"
        " tblkalemdetay.iskdovtip",
        "codes with a meaning, which these values have not"},
    {"order in the line, waybill in the line",
        "tblsthar.kolipayi tblsthar.yedek13 tblsthar.firma_dovtip tblkalemdetay.b_yedek1 tblkalemdetay.f_yedek6"
        " tblkalemdetay.gelenbirim tblkalemdetay.gelenfiyat tblkalemdetay.gelenmiktar tblkalemdetay.iademaliyeti",
        "of parcels, of what a supplier has sent, of returns, or worked out for the line"},
    {"supplier's order",
        "ambar_kblno brmaliyet ebelgetip exfiilitarih exgumrukno exgumtarih exportrefno f_yedek4 halfat ilacfat"
        " kosultarihi kosvadegunu ks_kodu sarjfat sirano topdepo topgirdepo tblkalemdetay.*",
        "of the sale"},
    {"supplier's order",
        "tblsthar.ecza_fat_tip tblsthar.ekalan tblsthar.ekalan1 tblsthar.ekalan_neden tblsthar.esasdovtip"
        " tblsthar.esaskuru tblsthar.firma_dovtip tblsthar.fiyatesasi tblsthar.iskontomuaf tblsthar.kolipayi"
        " tblsthar.liste_fiat tblsthar.liste_no tblsthar.muh_kodu tblsthar.otvfiyat tblsthar.promasyon_kodu"
        " tblsthar.redneden tblsthar.s_yedek2 tblsthar.saticimik tblsthar.satisk1tip tblsthar.satisk2tip"
        " tblsthar.satisk3tip tblsthar.satisk4tip tblsthar.satisk5tip tblsthar.satisk6tip tblsthar.soyleyen"
        " tblsthar.yedek13",
        "of the sale; its extra text names the supplier"},
};

static QString HeaderTable(TAltFat kind)
{
    return IsOrder(kind) ? "tblsipamas" : IsRequestOrOffer(kind) ? "tblteklifmas" : "tblfatuirs";
}
static QString LineTable(TAltFat kind) { return QString(KalemTablosu(kind)).toLower(); }
// A condition for one row, not the row itself, so it can be used in an update, in a select and
// inside another subselect. The inckeyno settles which line is first if two have the same sira.
static QString FirstLine(TAltFat kind, const QString& number)
{
    return Sql("inckeyno=(select inckeyno from %1 where sthar_ftirsip=%2 and fisno=%3 order by sira, inckeyno limit 1)",
        SqlPiece{LineTable(kind)}, AltFatKod[kind], number);
}

// What a document passes on: its header, its first line, and what stands beside that.
static const struct {
    // An order's header is in tblsipamas, yet its columns are looked up as "tblfatuirs.…", so
    // kOfTheSave and kCodes hold for it without being written twice.
    const char* like;  // the table above whose exceptions hold here, too
    QString (*table)(TAltFat);
    QString (*where)(TAltFat, const QString& number);
} kPassedOn[] = {
    {"tblfatuirs", HeaderTable,
        [](TAltFat kind, const QString& number) {
            return Sql("ftirsip=%1 and fatirs_no=%2", AltFatKod[kind], number);
        }},
    {"tblsthar", LineTable, FirstLine},
    {"tblkalemdetay", [](TAltFat) { return QString("tblkalemdetay"); },
        [](TAltFat kind, const QString& number) {
            return Sql("tablotipi=%1 and refinckeyno=(select inckeyno from %2 where %3)",
                BelgeTipiGrubu(QChar(AltFatKod[kind])), SqlPiece{LineTable(kind)}, SqlPiece{FirstLine(kind, number)});
        }},
};

// Leaves out null and zero as Left does, but knows neither row numbers nor the "#" for the
// document's number, as the condition is meant to find one row. If it finds none, the result is
// empty and each column of the source counts as not passed on.
static TLeft RowOf(const QString& table, const QString& where)
{
    TLeft row;
    const auto columns = Database().run(
        Sql("select key, value from %1 h, jsonb_each_text(to_jsonb(h)) where %2 and value is not null"
            " and value !~ '^[ 0.]*$'",
            SqlPiece{table}, SqlPiece{where})
            .toStdString());
    for (size_t i = 0; i < columns->rows(); i++)
        row[QString::fromUtf8(columns->text(i, 0).value_or(""))] = QString::fromUtf8(columns->text(i, 1).value_or(""));
    return row;
}

static bool MayStay(const TRoad& road, const QString& place, const QString& what)
{
    // A place such as "tblsthar.ekalan" is also covered by "tblsthar.*", and a header's column
    // such as "pla_kodu" by "*".
    const QString all = place.contains('.') ? place.section('.', 0, 0) + ".*" : QString("*");
    const auto* why = std::ranges::find_if(kMayStay, [&](const auto& each) {
        const QStringList columns = QString(each.columns).split(' ');
        return (QString(each.roads) == "all" || QString(each.roads).split(", ").contains(road.name))
            && (columns.contains(place) || columns.contains(all));
    });
    if (why == std::end(kMayStay) || showAll)
        std::printf("%s: %s %s %s\n", road.name, qPrintable(place), qPrintable(what),
            why == std::end(kMayStay) ? "" : why->why);
    return why != std::end(kMayStay);
}

// What the source says, and who made the next document of it does not.
static void AlongTheRoads()
{
    std::vector<TRoad> roads(std::begin(kRoads), std::end(kRoads));
    roads.insert(roads.end(), std::begin(kMoreRoads), std::end(kMoreRoads));
    for (const TRoad& road : roads) {
        Forget();
        Run("delete from tblfatuek; delete from tblssatirac");
        const QString from = "S00000000000001", to = "T00000000000001";
        SaveSource(road.from, from, false);
        int n = 0;
        std::vector<TLeft> before;
        for (const auto& [like, table, where] : kPassedOn) {
            const QString rows = where(road.from, from);
            QStringList changes, names;
            for (const db::Column& column : db::CatalogueOf(table(road.from).toStdString())->columns) {
                const QString name = QString::fromStdString(column.name), place = QString(like) + '.' + name;
                // Besides the columns kept from the save, those that identify the source are not
                // touched: with another number or kind, neither the condition above nor the road
                // would find it again.
                if (column.autoInc || Why(kOfTheSave, like, name)
                    || QStringList{"ftirsip", "fatirs_no", "cari_kodu", "sube_kodu", "siparis_test", "d_yedek10",
                        "fisno", "sthar_ftirsip", "sthar_aciklama", "tablotipi", "refinckeyno", "sthar_testar"}
                           .contains(name))
                    continue;
                names += name;
                changes += name + '=' + OwnValue({}, place, column, ++n);
            }
            Run(Sql(
                "update %1 set %2 where %3", SqlPiece{table(road.from)}, SqlPiece{changes.join(',')}, SqlPiece{rows}));
            // Read back after the update, so that both sides of the later comparison have the form
            // in which the database writes values. Columns that were not filled are then dropped,
            // as their equality or difference would say nothing about the road.
            before.push_back(RowOf(table(road.from), rows));
            std::erase_if(before.back(), [&](const auto& column) { return !names.contains(column.first); });
        }
        if (!road.take({.sources = {from}, .number = to})) {
            std::printf("%s: not taken\n", road.name), failures++;
            continue;
        }
        // Asks for the number instead of trusting the wanted one. The source has to be excluded
        // because both can be in one table: a waybill and the invoice made of it are both in
        // tblfatuirs.
        const QString made = Value(
            Sql("select max(fatirs_no) from %1 where fatirs_no<>%2", SqlPiece{HeaderTable(road.to)}, from));
        for (size_t i = 0; const auto& [like, table, where] : kPassedOn) {
            const TLeft now = RowOf(table(road.to), where(road.to, made));
            for (const auto& [column, value] : before[i++]) {
                const auto other = now.find(column);
                // Only what the source had is looked for. A column that the next document's table
                // lacks cannot be passed on and is no failure, and what the new document has
                // beyond the source is not examined.
                if ((other != now.end() && other->second == value)
                    || !db::CatalogueOf(table(road.to).toStdString())->column(column.toStdString()))
                    continue;
                const QString place = like == QString("tblfatuirs") ? column : QString(like) + '.' + column;
                failures += !MayStay(
                    road, place, value + " -> " + (other == now.end() ? QString("nothing") : other->second));
            }
        }
    }
}

// ---- What it had taken

// A truck's goods leave once, whether its waybill comes back or another one delivers them.
static void ALoadingLeavesOnce()
{
    Forget();
    WriteSetting("SEVKYUKLEME", "YUKTEKRARKULLAN", "E");
    SaveSource(afSSip, "S00000000000001", false);
    // One character for each row, so the expected "0" or "1" also says that there is a single
    // loading.
    const QString number = "L00000000000001",
                  loaded = "select string_agg(irsflag::text, '') from tblsevktra where tip = 3";
    CHECK(Loadings({.sources = {"S00000000000001"}, .number = number}));
    const ProgramScope waybills(KindProgram(afSIrs));
    Cancel(qPrintable(number), afSIrs);
    Expect("free again", loaded, "0");
    const auto kinds = OpenArchive(1);
    const TSilinenKayit& row = LastDeleted(kinds, afSIrs);
    RestoreDocument(row, *SilinenFaturaGetir(row));
    Expect("delivered", loaded, "1");
    Cancel(qPrintable(number), afSIrs);
    CHECK(MakeDocumentsOfLoadings(
              Keys("tip=3"), {.kind = afSIrs, .number = "L00000000000002", .date = Today(), .postingDate = Today()})
              .documents
        == 1);
    // The archive is read again because the first list was made before the second deletion. By now
    // the other waybill has delivered the goods, so restoring the first has to be refused with a
    // warning.
    const auto again = OpenArchive(1);
    const TSilinenKayit& late = LastDeleted(again, afSIrs);
    CHECK_RAISES(EKorvanWarning, RestoreDocument(late, *SilinenFaturaGetir(late)));
    RemoveSetting("SEVKYUKLEME", "YUKTEKRARKULLAN");
}

int main(int count, char**)
{
    // Without a buffer, what was printed is already out if the program ends abruptly.
    std::setbuf(stdout, nullptr);
    // Any argument will do; its text is not looked at.
    showAll = count > 1;
    const db::TestDatabase database;
    company = &database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    KeepDeleted();
    Run("insert into silinenkayitlar_belgetipi values (1, 2, 'E', 30, 'E')");
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        Run(QString("update %1 set satistaek='E', alistaek='E', c_yedek3='E', caride_bolunsun='E',"
                    " halfaturasi='E'")
                .arg(table));
    Run("update tblefatprm set irsaliye='E'; update tblcasabitek set ehodbscari='E';"
        "insert into tbleirsseri (seri) values ('ACI') on conflict do nothing");
    NameCosts(false);
    // Stands for a column that an installation has added itself. Fill writes it by name, and Left
    // finds it through the JSON of the row.
    for (const char* table : {"tblfatuirssahaek", "tblstharsahaek"})
        RunAsProgram(QString("alter table %1 add ozel text").arg(table));
    const TPaper papers[] = {{"sale", afSFat, "A00000000000001", "120001",
                                 {{"tblfatuirs.bform", "'E'"}, {"tblfatuirs.ehodbs", "'E'"},
                                     {"tblfatuirs.naktevkodu", "'Q'"}, {"tblkalemdetay.malsahibi", "'Ali'"}}},
        {"purchase", afAFat, "B00000000000001", "320001", {{"tblfatuirs.halfat", "1"}, {"tblfatuirs.bform", "'E'"}}},
        {"sales waybill", afSIrs, "ACI000000000001", "120001",
            {{"tblfatuirs.faturalasmayacak", "'E'"}, {"tblfatuirs.ebelge", "1"}}},
        {"purchase waybill", afAIrs, "D00000000000001", "320001"}};
    for (const TPaper& paper : papers) {
        const ProgramScope program(KindProgram(paper.kind));
        SaveOrder(
            paper.number, paper.customer, {{"STK-001", 4, 100.05}, {"STK-003", 3, 33.33}},
            [](TGnlFat& fat) {
                if (!fat.IsFatura())
                    fat.Ust.Tipi = ftAcik;
                fat.Ust.Gen_Isk[1].Oran = 10;
                fat.Ust.Fat_AltM[1] = 20;
                fat.Ust.Bolor[1] = 200, fat.Ust.Gunler[1] = 15;
                fat.Ust.Bolor[2] = 300, fat.Ust.Gunler[2] = 45;
            },
            paper.kind);
        Fill(paper);
        Attach(paper);
        // Read once, right after the filling, and used for both comparisons. The copy is made
        // before the original is deleted, so a value lost on the way back cannot be mistaken for
        // one that the copying lost.
        const TLeft before = Left(paper);
        const TPaper copy = Copy(paper);
        Compare(paper, "copied", before, Left(copy), kMayDifferInCopies);
        CHECK_TEXT(Files(copy), "whole line1 line2");
        BringBack(paper);
        CHECK_TEXT(Files(paper), "whole line1 line2");
        Compare(paper, "brought back", before, Left(paper), {});
    }
    AlongTheRoads();
    ALoadingLeavesOnce();
    Forget();
    Prepare();
    Run("update tblsfatuprm set muhtelifcarikaydet='E'");
    TheSameBooks(db::TestCase(database));
    return failures;
}
