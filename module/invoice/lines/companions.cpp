// Rows beside the row of a line: notes, details, user-defined fields, and the links to the documents it came from.
// While a batch writer is on, they join it after their line, whose key it fills in.
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/text/text.h"
#include "module/data/writing/batch.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/storage/header_columns.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/lines/line_companions.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/lines/line_serials.h"
#include "module/invoice/params/param_record.h"
#include "platform/database/errors.h"
#include "platform/database/schema.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <set>

// Null tells the callers to write to the database at once, which is so whenever batch writing is
// switched off, even if a batch object exists.
static TFatBatchInsertUpdate* Batch(const TGnlFat& fat) { return fat.fEnableBatchInsUpd ? fat.batchInsUpd : nullptr; }

static void Note(const TGnlFat& fat, THataTip kind, const QString& text)
{
    if (fat.FHata)
        fat.FHata->Ekle(false, 0, 0, kind, text);
}

static void Delete(TGnlFat& fat, const QString& sql, int done = 1489, int failed = 1490)
{
    // The message of success and the flag follow once the statement has been handed over. A
    // failure notes the other message and goes on to the caller, so that the save stops there.
    try {
        if (TFatBatchInsertUpdate* batch = Batch(fat))
            batch->AddToExpressionList(sql);
        else
            TXQuery().Execute(sql);
    } catch (const std::exception&) {
        Note(fat, THataTip::htBilgi, GetModuleMessageText(failed, 1));
        throw;
    }
    Note(fat, THataTip::htBilgi, GetModuleMessageText(done, 1));
    fat.Flagler += fgInckeynoAl;
}

// The row being written goes into the batch or to the database.
static void Store(TGnlFat& fat, TXQuery& q)
{
    try {
        // The second argument tells the batch whether the line's key will come from a variable in
        // it, because the line itself is new.
        if (TFatBatchInsertUpdate* batch = Batch(fat))
            batch->GetFromXQuery(q, !batch->fVarForInckeyNO.isEmpty(), q.State());
        else
            q.Post();
    } catch (const std::exception&) {
        if (fat.FHata)
            fat.FHata->EkleOK(false, q.LastErr, {}, {});
        // The error is noted for the user and still thrown on, as the rows after it must not be
        // written.
        throw;
    }
}

// They stand in the branch of their line, which need not be that of the session.
static void Prepare(
    const TGnlFat& fat, TXQuery& q, const QString& table, const QStringList& keys, const QString& condition)
{
    // The query objects are shared by several tables, so everything that the previous table has
    // set is replaced before the rows are read. Callers that just want to insert pass "1=2", which
    // brings the columns and no row.
    q.Close();
    q.DefDBValExceptions = fat.SubeFiltresiz() || AndBranchOfLines(fat.Ust).isEmpty() ? "SUBE_KODU" : "";
    q.TableName = table;
    q.MasterFields.Clear();
    q.MasterFields.AddStrings(keys);
    q.RightChecking = q.DeleteWarning = false;
    q.AfterInsertOpr = aiNone;
    q.AfterUpdateOpr = auNone;
    q.RecSQL("SELECT * FROM " + table + " WHERE " + condition);
}

// Notes

void TLineRows::DeleteSatirAc(const TUstBilgiler& Ust, bool)
{
    // The notes go for the whole document at once, found by its kind, number and account.
    // InsertOrderedSatirAc then only adds rows and never looks for an old one.
    Delete(document,
        "DELETE FROM TBLSSATIRAC WHERE BGTIP = " + QuotedSQLStr(QChar(AltFatKod[Ust.FtIrSip]))
            + " AND FATNO = " + QuotedSQLStr(Ust.FatIrs_No) + " AND CKOD = " + QuotedSQLStr(Ust.Cari.Kod)
            + (document.SubeFiltresiz() ? QString() : AndBranchOfLines(Ust)));
}

void TLineRows::InsertOrderedSatirAc(TGnlKalem& Kalem, bool)
{
    const TProfiled timing("GnlFat.HesaplaraIsle.InsertOrderedSatirAc");
    if (document.SiparisMerkez())
        return;
    // The query is prepared for the first line and stays open for those after it. It is prepared
    // again if it was closed or has served another table meanwhile.
    if (document.FQuery3.TableName != "TBLSSATIRAC" || !document.FQuery3.Active())
        Prepare(document, document.FQuery3, "TBLSSATIRAC", {"SUBE_KODU", "BGTIP", "FATNO", "CKOD", "SIRANO"}, "1=2");
    document.FQuery3.Insert();
    FGnlKalemler.AciklamaYaz(document.FQuery3, Kalem);
    Store(document, document.FQuery3);
}

void TGnlFat::InsertSatirAc(TGnlKalem& Kalem, bool UpdateMod) { LineRows.InsertOrderedSatirAc(Kalem, UpdateMod); }

// Details

static constexpr const char* kDetailTables[] = {"tblidisdetay", "tblyattesvikdetay", "tblefatilacdetay"};

// Serials and cells go back to the waybill that they came from, as long as it has its line. While that is set aside,
// its goods are nowhere: there serials wait without a quantity. "lines" is what follows a line's key: " in (1,2)".
static QStringList CompanionStatements(TAltFat AltFat, const QString& lines)
{
    // Lines of different kinds may have the same key in their own tables, so tablotipi is needed
    // beside it.
    const QString of = "tablotipi=" + QString::number(BelgeTipiGrubu(QChar(AltFatKod[AltFat]))) + " and refinckeyno"
        + lines;
    // The order matters: the rows of tblkalemdetaydiibno are found through tblkalemdetay and could
    // not be found any more once that is empty.
    QStringList sql{
        "delete from tblkalemdetaydiibno where refinckeyno in (select inckeyno from tblkalemdetay where " + of + ')',
        "delete from tblkalemdetay where " + of};
    for (const char* table : kDetailTables)
        sql += QString("delete from ") + table + " where " + of;
    if (const char* own = KalemSahaEkTablosu(AltFat))
        sql += QString("delete from ") + own + " where refinckeyno" + lines;
    // The line may stand on either side of such a link, as its source or as its target, and the
    // link goes in both cases.
    if (const QString place = KalemYeri(AltFat); !place.isEmpty())
        sql += "delete from tblfatkalemiliski where kalemyeri='" + place + "' and (satirinckeyno" + lines
            + " or relinckeyno" + lines + ')';
    if (AltFat == afSFat || AltFat == afAFat) {
        // What hangs on tblgekapkalemler goes before it, for the same reason as above.
        sql += "delete from tblgekapambalaj where kalemid in (select inckeyno from tblgekapkalemler where stharinckeyno"
            + lines + ')';
        sql += "delete from tblgekapkalemler where stharinckeyno" + lines;
        // Serials move back to the waybill's line before the deletions further down, which go by
        // stra_inc and would otherwise take them too. An update reads the old values throughout: a
        // serial with miktar 4 whose waybill waits gets 4 in init_miktar and aktarilan_miktar, and
        // 0 in miktar. yedek4 names the waybill's line, and is kept only while that waits.
        if (NeededSession().Company().SeriTakibi == 'E')
            sql += {TracesGone(" is not null and s.stra_inc" + lines),
                "update tblseritra s set stra_inc=w.inckeyno, belgeno=w.fisno, parent_id=null, yedek4=case when waits "
                "then w.inckeyno end, init_miktar=case when waits then s.miktar else s.init_miktar end, "
                "aktarilan_miktar=case when waits then s.miktar else s.aktarilan_miktar end, miktar=case when waits "
                "then 0 else s.miktar end from tblsthar i join tblsthar w on w.inckeyno=i.irs_inckeyno, lateral "
                "(select w.sthar_htur='N' waits) aside where s.stra_inc=i.inckeyno and cast(s.yedek4 as "
                "text)=cast(w.inckeyno as text) and i.inckeyno"
                    + lines};
        // f_yedek7 holds the key of the waybill's line. Once the cell has gone back there it is
        // set to 0, and the deletion from tbldephar below no longer finds the row.
        sql += "update tbldephar d set stharinc=w.inckeyno, depoharfisno=w.fisno, f_yedek7=0 from tblsthar w where "
               "w.inckeyno=d.f_yedek7 and d.stharinc"
            + lines;
    }
    // Rows of type 'A' give their quantity back to their parent before they are deleted, as the
    // sum is read from them. They are summed per parent because an update changes each row once,
    // however many rows join it. A parent with init_miktar 10, aktarilan_miktar 4 and miktar 6
    // that gets 3 back ends with 1 and least(10, 9, 9) = 9.
    if (QString(KalemTablosu(AltFat)).compare("TBLSTHAR", Qt::CaseInsensitive) == 0)
        sql += {"update tblseritra p set aktarilan_miktar=coalesce(p.aktarilan_miktar,0)-s.miktar, "
                "miktar=least(p.init_miktar,coalesce(p.miktar,0)+s.miktar,abs(p.init_miktar-coalesce(p.aktarilan_"
                "miktar,0)+s.miktar))"
                " from (select parent_id, sum(miktar) miktar from tblseritra where kayit_tipi='A' and parent_id>0 and "
                "stra_inc"
                + lines + " group by parent_id) s where p.inckeyno=s.parent_id",
            "delete from tblseritra where kayit_tipi='A' and stra_inc" + lines,
            "delete from tbldephar where stharinc" + lines};
    return sql;
}

std::vector<std::string> KalemEkleriniSil(TAltFat AltFat, const QString& Kalemler)
{
    // Nothing runs here: the caller gets the statements and has to keep their order. The keys are
    // set into the text as they stand, so there must be at least one, as "in ()" is no valid SQL.
    std::vector<std::string> statements;
    for (const QString& text : CompanionStatements(AltFat, " in (" + Kalemler + ')'))
        statements.push_back(text.toStdString());
    return statements;
}

std::vector<db::Bound> CompanionsGone(TAltFat kind, const std::vector<int>& lines)
{
    // One array serves all statements, and $1 may stand in a statement twice without being bound
    // twice. The order has to be kept here as well.
    const db::Cell keys = ArrayCell(lines, [](int key) { return QString::number(key); });
    std::vector<db::Bound> statements;
    for (const QString& text : CompanionStatements(kind, " = any($1::int[])"))
        statements.push_back({text.toStdString(), {keys}});
    return statements;
}

void ReadDetailRows(TGnlFat& document)
{
    // Lines that were never stored have no key and nothing to read, so they are left out.
    QHash<int, TGnlKalem*> lines;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->IncKeyNo > 0)
            lines.insert(line->IncKeyNo, line.get());
    if (lines.isEmpty())
        return;
    // Each table yields one array of rows per line, and the outer query joins these into one
    // object under the tables' names, like {"tblidisdetay": [{...}, {...}]}. The rows lose their
    // inckeyno, because they are written as new ones later.
    QStringList tables;
    for (const char* table : kDetailTables)
        tables += QString(
            "select refinckeyno, '%1' t, jsonb_agg(to_jsonb(d) - 'inckeyno' order by inckeyno) r from %1 d"
            " where tablotipi = $1 and refinckeyno = any($2::int[]) group by 1")
                      .arg(table);
    const CachedRows rows(Database().run(("select refinckeyno line, jsonb_object_agg(t, r)::text rows from ("
                                             + tables.join(" union all ") + ") a group by 1")
                                             .toStdString(),
        {std::to_string(BelgeTipiGrubu(QChar(AltFatKod[document.Ust.FtIrSip]))),
            ArrayCell(lines.keys(), [](int key) { return QString::number(key); })}));
    // The query asked for these keys alone, so each row finds its line. A line without details
    // gets no row and keeps the text it had.
    for (int row = 0; row < rows.RowCount(); row++)
        lines.value(rows.Integer("LINE", row))->EkSatirlar = rows.Text("ROWS", row);
}

void WriteDetailRows(TGnlFat& document)
{
    std::map<QString, QJsonArray> rows;
    const int group = BelgeTipiGrubu(QChar(AltFatKod[document.Ust.FtIrSip]));
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        // An empty text parses to an empty object, and such a line adds nothing.
        const QJsonObject tables = QJsonDocument::fromJson(line->EkSatirlar.toUtf8()).object();
        for (const char* table : kDetailTables)
            for (const QJsonValue& each : tables[QLatin1StringView(table)].toArray()) {
                QJsonObject row = each.toObject();
                // The rows may have been read from another document, so key and group are set to
                // those of this line. It must have its own key by now.
                row["refinckeyno"] = line->IncKeyNo;
                row["tablotipi"] = group;
                rows[table] += row;
            }
    }
    // The rows of all lines are gathered by table first, so that each table costs one insert
    // however many lines there are.
    for (const auto& [table, ofTable] : rows) {
        QStringList columns;
        // inckeyno is left out for the database to number the new rows. A column that the text
        // does not name is filled with null.
        for (const db::Column& column : db::CatalogueOf(table.toStdString())->columns)
            if (column.name != "inckeyno")
                columns += QString::fromStdString(column.name);
        Database().run(QString("insert into %1 (%2) select %2 from jsonb_populate_recordset(null::%1, $1::jsonb)")
                           .arg(table, columns.join(','))
                           .toStdString(),
            {QJsonDocument(ofTable).toJson(QJsonDocument::Compact).toStdString()});
    }
    // The texts are cleared after a commit and not sooner: when the transaction is rolled back,
    // the lines still have them for the next attempt. The reference to FQuery shows whether the
    // document is still there by then.
    if (!rows.empty())  // from then on they are changed where they stand
        Database().atEnd([alive = TRef<TXQuery>(&document.FQuery), &document](bool committed) {
            if (committed && alive)
                for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
                    line->EkSatirlar.clear();
        });
}

// A line that has none in memory keeps what is stored: not every way of loading reads them.
void SaveKalemDetayDiibNo(const TGnlFat& document)
{
    if (!OneOf(document.FAltFat, {afSFat, afSSip, afSProforma})
        || !GetCachedParamQuery(PRM_DISTICARET_IHR)->IsOn("COKLUDIIB"))
        return;
    QStringList lines, rows;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        if (line->KalemDetay.DiibNoList.isEmpty())
            continue;
        // A list that holds nothing but empty numbers puts its line here and adds no row, so what
        // is stored for the line is deleted and nothing takes its place.
        lines += QString::number(line->IncKeyNo);
        // The running count goes along as SIRA and keeps the numbers in the order of the lines and
        // of their lists.
        for (const QString& number : line->KalemDetay.DiibNoList)
            if (!number.isEmpty())
                rows += Sql("(%1, %2, %3)", rows.size(), line->IncKeyNo, number);
    }
    if (lines.isEmpty())
        return;
    const int group = BelgeTipiGrubu(QChar(AltFatKod[document.FAltFat]));
    TXQuery q;
    // Old numbers go first, for just the lines that brought a list. Both statements find them
    // through TBLKALEMDETAY, so the detail rows have to be stored before this is called.
    q.Execute(Sql("Delete From TBLKALEMDETAYDIIBNO Where TABLOTIPI = %1 And REFINCKEYNO In (Select INCKEYNO From "
                  "TBLKALEMDETAY Where TABLOTIPI = %1 And REFINCKEYNO In (%2))",
        group, SqlPiece{lines.join(',')}));
    // Branch and GTIP are taken from the detail row, and a line that has no such row gets no
    // number.
    if (!rows.isEmpty())
        q.Execute(Sql("Insert Into TBLKALEMDETAYDIIBNO (SUBE_KODU, REFINCKEYNO, TABLOTIPI, DIIBNO, GTIP) Select "
                      "D.SUBE_KODU, D.INCKEYNO, D.TABLOTIPI, V.DIIBNO, D.STHAR_GTIP From (Values %1) V (SIRA, KALEM, "
                      "DIIBNO) Join TBLKALEMDETAY D On D.TABLOTIPI = %2 And D.REFINCKEYNO = V.KALEM Order By V.SIRA",
            SqlPiece{rows.join(',')}, group));
}

// The stored details of all lines are read once in a transaction; each line then corrects its row, and an unchanged one
// costs no statement.
static void ReadDetails(TGnlFat& fat, const TGnlKalem& first)
{
    // The line at hand is added by itself, as it need not be in the list. Keys of 0 or less belong
    // to lines that are not stored.
    QSet<int> keys{first.IncKeyNo};
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        keys += {line->IncKeyNo, line->IncKeyNo2};
    keys.removeIf([](int key) { return key <= 0; });
    // This sets the table and its key fields and leaves the query open and empty, which is enough
    // if no line has been stored.
    Prepare(fat, fat.FQuery4, "TBLKALEMDETAY", {"TABLOTIPI", "REFINCKEYNO"}, "1=2");
    if (!keys.isEmpty())
        fat.FQuery4.RecSQL(Bind("Select * From TBLKALEMDETAY Where TABLOTIPI = %1 And REFINCKEYNO = Any(%2::int[])",
            GetBelgeGrubu(first), ArrayCell(keys, [](int key) { return QString::number(key); })));
}

void TLineRows::InsertOrderedKalemDetay(TGnlKalem& Kalem, bool, bool InitDetayValues)
{
    const TProfiled timing("GnlFat.HesaplaraIsle.InsertOrderedKalemDetay");
    if (InitDetayValues)
        KalemDetayFobCifAta(Kalem);
    // An empty TableName makes the next call read the details again.
    const auto forget = [query = TRef<TXQuery>(&document.FQuery4)] {  // what a transaction wrote may be rolled back
        if (query) {
            query->Close();
            query->TableName.clear();
        }
    };
    TKorvanBaseDbConnection& connection = document.FQuery4.DataBase();
    if (document.FQuery4.TableName != "TBLKALEMDETAY" || !document.FQuery4.Active()) {
        ReadDetails(document, Kalem);
        // It is registered once for each reading and runs after a commit as well as after a
        // rollback.
        if (connection.inTransaction())
            connection.atEnd([forget](bool) { forget(); });
    }
    const TFatBatchInsertUpdate* batch = Batch(document);
    const bool newLine = batch && !batch->fVarForInckeyNO.isEmpty();  // its key is not known before the batch runs
    // Looking for the key decides between changing a row and adding one. A new line in a batch is
    // not looked for, because the key that it has in memory is not the one it will get.
    const bool stored = !newLine && Kalem.IncKeyNo > 0
        && document.FQuery4.FindKey({QString::number(GetBelgeGrubu(Kalem)), QString::number(Kalem.IncKeyNo)});
    stored ? void(document.FQuery4.Edit()) : document.FQuery4.Insert();
    FGnlKalemler.KalemDetayYaz(document.FQuery4, Kalem);
    Store(document, document.FQuery4);
    // Without a transaction nobody calls at its end, so the rows are dropped at once and the next
    // line reads afresh.
    if (!connection.inTransaction())
        forget();

    // The document is linked to the waybill behind the line, and to its order where no waybill stands between them. A
    // conversion links the two itself, and an order is no delivery of the one that it names.
    if (document.Save.Converts != Origin::ByHand || IsOrder(Ust.FtIrSip) || IsRequestOrOffer(Ust.FtIrSip))
        return;
    const auto link = [this](const QString& number, const char* kind, const QDateTime& date) {
        if (!number.isEmpty())
            BelgeBagListEkle(number, Ust.FatIrs_No, kind, QChar(AltFatKod[Ust.FtIrSip]), Ust.Cari.Kod, date, Ust.Tarih);
    };
    // The comparison with afAIrs relies on the order of the kinds in TAltFat: those after it are
    // never taken as going back to an order.
    const bool ofWaybill = document.IsFatura() && !Kalem.Irsaliyeno.isEmpty(),
               backToOrder = Ust.FtIrSip <= afAIrs && Kalem.IsBackToOrder();  // open again in it
    if (ofWaybill)
        link(Kalem.Irsaliyeno, Ust.FtIrSip == afSFat ? "3" : "4", Kalem.Irsaliyetar);
    // The order is linked too where waybills are not kept, since the link through the waybill
    // would lead nowhere. Going back to an order turns the side round: outgoing goods give "6" and
    // incoming ones "7", but outgoing goods that go back give "7" and incoming ones "6".
    if (!ofWaybill || Prm.IrsSaklansin != 'E')
        link(Kalem.STra_SIPNUM, GoesOut(Ust.FtIrSip) != backToOrder ? "6" : "7", {});
}

void TLineRows::KalemDetayFobCifAta(TGnlKalem& Kalem)
{
    if (Ust.Tipi != ftIhracat && Ust.Tipi != ftYurtDisi)
        return;
    // The delivery term decides which of the two values gets the line's price in foreign currency.
    // The other is not cleared. There is no default, so that a compiler can warn when a new term
    // is missing here.
    switch (Ust.Exporttype) {
    case ftFob:
    case ftFot:
    case ftExw:
    case ftDAT:
    case ftDAP:
    case ftDDP:
    case ftDES:
    case ftDEQ:
    case ftDDU:
    case ftFCA:
    case ftFAS:
    case ftDPU: Kalem.KalemDetay.STHAR_FOB = Kalem.STra_DOVFIAT; break;
    case ftCIf:
    case ftCf:
    case ftDaf:
    case ftCIP:
    case ftCPT:
    case ftCFR: Kalem.KalemDetay.STHAR_CIF = Kalem.STra_DOVFIAT; break;
    case ftBosTip:
    case ftIhrKayit:
    case ftIhrKurFarki: break;
    }
}

// Links between documents

void TLineRows::BelgeBagListEkle(const QString& KaynakNo, const QString& No, const QString& KaynakKod,
    const QString& Kod, const QString& CariKod, const QDateTime& KaynakTarih, const QDateTime& Tarih)
{
    // BelgeBagListYaz reads these parts by their position, so their order must not change here
    // alone. Many lines of one waybill give the same text, which is kept once.
    const QString link = JoinPipeList({KaynakNo, No, KaynakKod, Kod, CariKod, DateText(KaynakTarih), DateText(Tarih)});
    if (!FBelgeBagList.contains(link))
        FBelgeBagList += link;
}

void TLineRows::BelgeBagListYaz()
{
    // Read in base 36, "7" stays 7 and "A" becomes 10.
    const auto kind = [](const QString& code) { return code.toInt(nullptr, 36); };  // letters follow the digits
    std::set<std::pair<QString, int>> written;
    // The list is emptied as it is taken, so a second call writes no link again.
    for (const QString& link : std::exchange(FBelgeBagList, {})) {
        const QStringList part = SplitPipeListEx(link);
        // Number and kind of the source make a link here. If the same waybill was noted with two
        // dates, the first one is written and the other passed over.
        if (!written.emplace(part[0], kind(part[2])).second)  // this document had another date or number meanwhile
            continue;
        // The source comes from the noted text, but number, account and date of this document are
        // those it has now. A date that cannot be read is left empty.
        BelgeBaglantiEkle({.No = part[0],
                              .CariKod = part[4],
                              .Tip = kind(part[2]),
                              .Tarih = ParseDate(part[5]).value_or(QDateTime())},
            {.No = Ust.FatIrs_No, .CariKod = Ust.Cari.Kod, .Tip = kind(part[3]), .Tarih = Ust.Tarih}, {});
    }
}

// User-defined fields

static bool HasUserFields(const TGnlKalemler& lines)
{
    return std::ranges::any_of(
        lines.KlmList(), [](const TGnlKalemPtr& line) { return !line->KulTanimSahaJson.isEmpty(); });
}

static void FillUserFields(TXQuery& row, const TGnlKalem& line, TAltFat kind)
{
    // A text that is no valid JSON gives no values, and the row then gets nothing but its key.
    const QJsonObject values = OwnFieldsOfKind(QJsonDocument::fromJson(line.KulTanimSahaJson.toUtf8()).object(), kind);
    // Names without a column in the table are passed over. A REFINCKEYNO in the text is ignored,
    // as it may belong to the line from which the text was copied.
    for (auto value = values.begin(); value != values.end(); ++value)
        if (TField* field = row.FindField(value.key());
            field && value.key().compare("REFINCKEYNO", Qt::CaseInsensitive) != 0) {
            // JSON has no dates, so the text is parsed for date columns. The other values go in as
            // they are.
            const bool isDate = field->DataType() == ftDate || field->DataType() == ftDateTime;
            field->Set(isDate ? QVariant(ParseDate(value->toString()).value_or(QDateTime())) : value->toVariant());
        }
    row.FieldByName("REFINCKEYNO").Set(line.IncKeyNo);
}

void TLineRows::DeleteKalemSahaEk(const TUstBilgiler& Ust)
{
    const char* table = KalemSahaEkTablosu(Ust.FtIrSip);
    // If no line in memory has such fields, the stored rows stay: they may simply not have been
    // loaded.
    if (!table || !HasUserFields(FGnlKalemler))
        return;
    QString lines;
    // This writes a query for the keys of the document's lines into "lines". It works while those
    // lines are still stored, so it has to run before they are deleted.
    BuildKalemSelect(
        {.AltFat = Ust.FtIrSip,
            .No = Ust.FatIrs_No,
            .CariKod = Ust.Cari.Kod,
            .Yedek = Ust.Yedek,
            .Secim = "INCKEYNO",
            .Sube = document.SubeFiltresiz() ? QString() : QString::number(FSube_Kodu),
            .SubeFiltresiz = Ust.SipIrsFatFlag == 'P',
            .Yalin = true},
        lines);
    Delete(document, QString("DELETE FROM %1 WHERE REFINCKEYNO IN (%2)").arg(table, lines), 5822, 5823);
}

void TLineRows::InsertOrderedKalemSahaEk(TGnlKalem& Kalem)
{
    const char* table = KalemSahaEkTablosu(Ust.FtIrSip);
    if (!table || Kalem.KulTanimSahaJson.isEmpty())
        return;
    // As with the notes, the query stays open from line to line. The kind of document decides the
    // table, so its name is compared as well.
    if (document.FQuery5.TableName != table || !document.FQuery5.Active())
        Prepare(document, document.FQuery5, table, {"REFINCKEYNO"}, "1=2");
    // A row is always added here and never looked for, which relies on DeleteKalemSahaEk having
    // cleared the old ones.
    document.FQuery5.Insert();
    FillUserFields(document.FQuery5, Kalem, Ust.FtIrSip);
    Store(document, document.FQuery5);
}

void TGnlKalemler::InsertKulTanimSahalar(const TGnlKalem& aGnlKalem)
{
    const char* table = KalemSahaEkTablosu(FFatObj.Ust.FtIrSip);
    if (!table || aGnlKalem.KulTanimSahaJson.isEmpty() || !FFatObj.HeaderRows.KulTanimSahaBelgeler(FFatObj.Ust.FtIrSip))
        return;
    TXQuery row;
    // This serves a single line outside the writing of a whole document. It has a query of its own
    // and looks for the stored row, so the line must already have its key.
    Prepare(FFatObj, row, table, {"REFINCKEYNO"}, "REFINCKEYNO = " + QString::number(aGnlKalem.IncKeyNo));
    row.SetLogIfEnabled(true);
    // A row that was found is changed, and one is added otherwise, so that the line never has two.
    if (!row.FFound)
        row.Insert();
    FillUserFields(row, aGnlKalem, FFatObj.Ust.FtIrSip);
    // It is posted directly and does not pass through Store, so a batch that is switched on does
    // not hold it back.
    row.Post();
}
