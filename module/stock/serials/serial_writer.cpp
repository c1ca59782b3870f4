/*
 * Writes the serials of document lines to tblseritra and keeps them in step when lines change. The
 * public functions open a transaction or join the caller's, and most work through a SerialWriter,
 * which locks the stocks, reads the lines, and then deletes, inserts and checks. Checks come after
 * the writing, because they sum up the table as it then stands; a refusal is a raised warning that
 * keeps the function from committing. Where receipts have moved to another day, expiry dates that
 * were calculated from the old day follow at the end.
 */
#include "module/stock/serials/serial_writer.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/bound_values.h"
#include "module/core/text/text.h"
#include "module/stock/serials/serial_balances.h"
#include "module/stock/serials/serial_rules.h"
#include "platform/base/errors.h"
#include <map>

// Of the line h: serials are there from the day on which they came, whatever the day of the invoice that billed them.
static const SqlPiece kGoodsDay{
    "k_goods_day(h.sthar_tarih,h.sthar_ftirsip,h.irsaliye_no,h.irsaliye_tarih,h.maltarihi)"};

namespace {
class TSerialTransaction {  // its own, unless the caller has one
public:
    TSerialTransaction()
    {
        // Inside a caller's transaction own stays empty and commit does nothing, so the work here
        // stands or falls with what the caller does later.
        if (!Database().inTransaction())
            own.emplace(Database());
    }
    void commit()
    {
        if (own)
            own->commit();
    }
private:
    std::optional<db::Transaction> own;
};

struct TSplitHistory {  // of a row that later documents took from
    // From MIKTAR, INIT_MIKTAR and AKTARILAN_MIKTAR: what is left in the row, what it began with,
    // and what went on to other documents.
    double quantity = 0, initial = 0, passedOn = 0;
    int parent = 0;
};

// The order of calls matters. Delete comes before Insert, which carries over the history that
// Delete has kept; Check comes after both, since it reads the new balances; MovedReceipts needs
// the rows that Delete removed.
class SerialWriter {
public:
    SerialWriter(const QList<int>& keys, TSeriYazimi options);  // locks the stocks and reads the lines
    const CachedRows& Lines() const { return *lines; }
    void Delete();
    void Insert(const QHash<int, TSeriListesi>& serials);
    void Check() const;
    QHash<int, QDateTime> MovedReceipts() const;  // lines whose deleted serials came on another day, and that day
    QString OwnRows() const;
private:
    std::vector<db::Cell> Row(int line, const TSeri_Rec& serial) const;
    void CheckRemovedReceipts() const;
    // The line numbers as an SQL list, ready to stand after "in".
    const QString keys;
    const TSeriYazimi how;
    // removed is empty until Delete has run; Check takes that as a sign that nothing was removed.
    std::optional<CachedRows> lines, removed;
    std::optional<QStringList> written;  // none: all serials of the lines are checked
    // By line and serial number, as the new row of a serial has another INCKEYNO than the deleted
    // one.
    QHash<std::pair<int, QString>, TSplitHistory> history;
};
}

SerialWriter::SerialWriter(const QList<int>& lineKeys, TSeriYazimi options)
    : keys(KeyList(lineKeys)), how(std::move(options))
{
    // Warehouse 0 holds the total of all, and is the first of a stock in the order of locks.
    const std::string statements[] = {
        Sql("select 1 from tblstokph where depo_kodu=0 and (stok_kodu,sube_kodu) in (select stok_kodu,sube_kodu from"
            " tblsthar where inckeyno in %1) order by stok_kodu,sube_kodu,yapkod for no key update",
            SqlPiece{keys})
            .toStdString(),
        Sql("select h.*, %3 moved, (select max(s.inckeyno) from tblseritra s where s.stra_inc=h.inckeyno and %2)"
            " son_seri from tblsthar h where inckeyno in %1",
            SqlPiece{keys}, SqlPiece{OwnRows()}, kGoodsDay)
            .toStdString()};
    // The lock is a statement of its own before the read. At read committed, the second statement
    // then sees what the previous holder of the lock has committed. The fixed order of the locks
    // keeps two writers with common stocks from waiting for each other.
    lines.emplace(std::move(Database().runMany(statements).back()));
    // A key without a line gives fewer rows than keys. So does a key that is given twice, so the
    // keys must be distinct.
    if (lines->RowCount() != lineKeys.size())
        RaiseWarning(Msg(24001, "The line of these serials no longer"));
}

QString SerialWriter::OwnRows() const
{
    // With a cell given, deleting and looking for the last row are limited to that cell, and
    // serials of the line in other cells stay.
    const QString cell = how.HucreKodu.trimmed().isEmpty() ? QString() : Sql(" and yedek1=%1", how.HucreKodu);
    return "kayit_tipi='A' and stra_inc in " + keys + cell;
}

void SerialWriter::Delete()
{
    removed.emplace(Database().run(("delete from tblseritra where " + OwnRows() + " returning *").toStdString()));
    // Counts down so that, where a line has several rows of one serial, the row returned first is
    // written last and stays. Rows that passed nothing on and have no parent need no entry.
    for (int row = removed->RowCount() - 1; row >= 0; row--)
        if (removed->Float("AKTARILAN_MIKTAR", row) != 0 || removed->Integer("PARENT_ID", row))
            history[{removed->Integer("STRA_INC", row), removed->Text("SERI_NO", row)}] = {
                removed->Float("MIKTAR", row), removed->Float("INIT_MIKTAR", row),
                removed->Float("AKTARILAN_MIKTAR", row), removed->Integer("PARENT_ID", row)};
}

QHash<int, QDateTime> SerialWriter::MovedReceipts() const
{
    QHash<int, QDateTime> days;
    // Compares the days of the deleted rows with the line's goods day of now. A line whose
    // receipts came on 1 March and which now says 5 March stays in the result with 1 March; one
    // with an unchanged day is taken out again.
    for (int row = 0; row < removed->RowCount(); row++)
        if (removed->Flag("GCKOD", 'G', row) == 'G')
            days[removed->Integer("STRA_INC", row)] = removed->Date("TARIH", row);
    for (int row = 0; row < lines->RowCount(); row++)
        if (const int key = lines->Integer("INCKEYNO", row); days.value(key) == lines->Date("MOVED", row))
            days.remove(key);
    return days;
}

// The columns of Insert, up to those that all serials of a line share.
std::vector<db::Cell> SerialWriter::Row(int line, const TSeri_Rec& serial) const
{
    // A serial without history gets zeros here, so its initial quantity below is just its
    // quantity.
    const TSplitHistory old = history.value({line, serial.SeriNo});
    // Stores 0 as null. Check depends on it: it tests yedek4 for null.
    const auto whole = [](int value) { return value ? WholeCell(value) : db::Cell(); };
    const bool givenUp = serial.Yedek4 == line;  // by the invoice that bills it: it comes back without that
    // The initial quantity moves with the correction. Of 10 received, 4 went on and 6 are left;
    // corrected to 8, it becomes 8 - 6 + 10 = 12, which is the 8 left and the 4 passed on. The
    // order of the cells is that of the first 16 names in Insert.
    return {TextCell(serial.SeriNo), NumberCell(serial.Miktar), TextCell(serial.SeriAcik), TextCell(serial.SeriNo3),
        TextCell(serial.SeriNo4), NumberCell(serial.Miktar2), TextCell(serial.SeriAciklama1),
        TextCell(serial.SeriAciklama2), TextCell(serial.Aciklama4), TextCell(serial.Aciklama5),
        IsZeroDate(serial.SKT) ? db::Cell() : TextCell(FormatDateStr(serial.SKT)), TextCell(serial.Barkod),
        whole(serial.Yedek4), NumberCell(givenUp ? serial.Aktarilan : serial.Miktar - old.quantity + old.initial),
        NumberCell(givenUp ? serial.Aktarilan : old.passedOn), whole(givenUp ? 0 : old.parent)};
}

void SerialWriter::Insert(const QHash<int, TSeriListesi>& serials)
{
    // The order must match the cells: the first 16 names belong to Row, and the 13 from kayit_tipi
    // on to ofLine.
    static const std::string columns[] = {"seri_no", "miktar", "acik1", "seri_no_3", "seri_no_4", "miktar2", "acik2",
        "acik3", "aciklama_4", "aciklama_5", "son_kullanma_tarihi", "barkod", "yedek4", "init_miktar",
        "aktarilan_miktar", "parent_id", "kayit_tipi", "stra_inc", "stok_kodu", "sube_kodu", "tarih", "belgeno",
        "belgetip", "haracik", "sipno", "gckod", "depokod", "karsiseri", "yedek1"};
    std::vector<std::vector<db::Cell>> rows;
    // From here on Check looks at the serials written here and no longer at whatever the lines
    // hold.
    written.emplace();
    for (int i = 0; i < lines->RowCount(); i++) {
        const auto of = [&](const char* column) { return TextCell(lines->Text(column, i)); };
        // Shared by the serials of a line. Direction and warehouse come from the line unless the
        // options name them: a direction other than G or C, or a warehouse of -1, means the line's
        // own. The date is the goods day, not the date of the document.
        const db::Cell ofLine[] = {"A", of("INCKEYNO"), of("STOK_KODU"), of("SUBE_KODU"), of("MOVED"), of("FISNO"),
            of("STHAR_HTUR"), of("STHAR_ACIKLAMA"), of("STHAR_SIPNUM"),
            how.GcKod == 'G' || how.GcKod == 'C' ? TextCell(how.GcKod) : of("STHAR_GCKOD"),
            how.DepoKodu == -1 ? WholeCell(lines->Integer("DEPO_KODU", i)) : WholeCell(how.DepoKodu),
            TextCell(how.KarsiSeri), TextCell(how.HucreKodu)};
        const int key = lines->Integer("INCKEYNO", i);
        // The hash must have an entry for every line of the writer, an empty list at least,
        // because the result of find is used without a test.
        for (const TSeri_Rec& serial : *serials.find(key)) {
            std::vector<db::Cell>& row = rows.emplace_back(Row(key, serial));
            row.insert(row.end(), std::begin(ofLine), std::end(ofLine));
            written->append(serial.SeriNo);
        }
    }
    Database().insertMany("tblseritra", columns, rows);
}

// Receipts that may bring a serial again, as a condition on their line h.
static QString MayReceiveAgain()
{
    if (SerialsComeAgain.IsOn())
        return "true";
    if (!SerialsMayRepeat.IsOn())
        return "false";
    if (SerialsMayRepeat.Value() != "I")
        return "true";
    return "(h.sthar_htur='L' or (coalesce(h.sthar_iaf,0)>0 and h.sthar_ftirsip='4' and h.sthar_htur='H'))";  // returns
}

static const TSpecialParam removedSerialsChecked{
    "FATURA", "SERIBAKKONT", 43845, "A serial cannot be removed from its receipt once it has left."};

// A serial that went out is there; a single piece is there once; where serials are unique to the product, none is
// received twice. Transfers and invoices of waybills receive nothing new. Variants are told apart where serials are
// chosen: a document whose serials were chosen before that can still be corrected.
void SerialWriter::Check() const
{
    QStringList stocks;
    for (int row = 0; row < lines->RowCount(); row++)
        stocks += lines->Text("STOK_KODU", row);
    // One pass over the movements of these serials, however many they are.
    const QString balances = Sql(
        "select inckeyno, stra_inc, stok_kodu, seri_no, gckod, yedek4, sum(net) over place bakiye,"
        " sum(net) over (place %1) o_gun,"
        " count(*) filter (where net>0 and belgetip is distinct from 'B') over place giris"
        " from (select *, case gckod when 'G' then miktar else -miktar end net from tblseritra"
        "  where stok_kodu in %2 and %4%3) o"
        " window place as (partition by seri_no, stok_kodu, depokod, sube_kodu)",
        SqlPiece{SerialParameter("TARIHSEL") ? "order by tarih" : ""}, stocks,
        SqlPiece{written ? Sql(" and seri_no in %1", *written) : QString()}, SqlPiece{CountedSerials(stocks)});
    // The windows need the movements of other lines too, so the lines are picked out after the
    // sums are made. The first filter drops rows that cannot be refused before the joins; the
    // second applies the card and the settings. Issues are rounded to the decimals of quantities,
    // so that a tiny negative rest is no shortage. One refused row is enough for the message, and
    // the lowest INCKEYNO is named.
    const QString sql = Sql(
        "with s as materialized (select * from (%1) b where stra_inc in %2"
        "  and case gckod when 'C' then round(o_gun,%3)<0 else bakiye>1 or giris>1 end)"
        " select s.seri_no, s.gckod from s join tblsthar h on h.inckeyno=s.stra_inc"
        " join tblstsabit k on k.stok_kodu=s.stok_kodu where case s.gckod when 'C' then k.seri_bak='E'"
        "  else not %4 and ((k.seri_mik='E' and k.seri_bak='E' and s.bakiye>1) or (%5 and s.giris>1 and s.yedek4 is "
        "null"
        "   and (h.sthar_ftirsip not in ('8','9') or h.c_yedek6='X'))) end"
        " order by s.inckeyno limit 1",
        SqlPiece{balances}, SqlPiece{keys}, GetNDSVal()[ndstMiktar], SqlPiece{MayReceiveAgain()},
        SqlPiece{SerialParameter("URUN_BAZINDA") ? "true" : "false"});
    const CachedRows refused(Database().run(sql.toStdString()));
    if (refused.Found())
        RaiseWarning(refused.Text("SERI_NO")
            + (refused.Flag("GCKOD") == 'C' ? ": " + Msg(4, 1008, "There is not enough of this serial")
                                            : ' ' + Msg(4, 1006, "is in stock already")));
    // Deleted rows no longer belong to any line, so the query above cannot find a receipt that has
    // vanished; its place is checked on its own.
    if (removed && removed->Found() && removedSerialsChecked.IsOn())
        CheckRemovedReceipts();
}

// Places: (stock, serial, warehouse, branch), as SQL
static bool AnyBelowZero(const QString& places, const QStringList& stocks)
{
    // Sums up all counted movements of each place, not just those of the caller's documents.
    // Stocks whose card keeps no balance may go below zero.
    return Database()
        .run(Sql("select 1 from tblseritra where (stok_kodu,seri_no,depokod,sube_kodu) in (%1) and %2"
                 " and stok_kodu in (select stok_kodu from tblstsabit where seri_bak='E')"
                 " group by stok_kodu,seri_no,depokod,sube_kodu"
                 " having sum(case gckod when 'G' then miktar else -miktar end)<0",
            SqlPiece{places}, SqlPiece{CountedSerials(stocks)})
                 .toStdString())
        ->rows();
}

// A receipt keeps the serials that have gone out since.
void SerialWriter::CheckRemovedReceipts() const
{
    QStringList stocks;
    QStringList receipts;
    for (int row = 0; row < removed->RowCount(); row++)
        if (removed->Flag("GCKOD", 'G', row) == 'G') {
            receipts += Sql("(%1,%2,%3,%4)", removed->Text("STOK_KODU", row), removed->Text("SERI_NO", row),
                removed->Integer("DEPOKOD", row), removed->Integer("SUBE_KODU", row));
            stocks += removed->Text("STOK_KODU", row);
        }
    // The replacements are in the table by now, so a serial that was merely rewritten does not
    // count as removed. With 6 of a lot gone, a receipt corrected from 10 to 7 leaves 1 and
    // passes; corrected to 5 it leaves -1 and is refused.
    if (!receipts.isEmpty() && AnyBelowZero("values " + receipts.join(','), stocks))
        RaiseWarning("CIKIS HAREKETI BULUNAN GIRIS SERI KAYITLARI SILINEMEZ");
}

// Takes lines as the SQL that follows "in". CountedSerials leaves out receipts whose line is in
// tblyolda, so the lines must stand there already for this to show anything: one piece in and one
// out give 0, but without the receipt -1.
void CheckReceiptsThatWaitAgain(const QString& lines)
{
    const CachedRows moved(
        Database().run(("select distinct stok_kodu from tblsthar where inckeyno in " + lines).toStdString()));
    QStringList stocks;
    for (int row = 0; row < moved.RowCount(); row++)
        stocks += moved.Text("STOK_KODU", row);
    if (!stocks.isEmpty()
        && AnyBelowZero(
            "select stok_kodu,seri_no,depokod,sube_kodu from tblseritra where gckod='G' and stra_inc in " + lines,
            stocks))
        RaiseWarning("CIKIS HAREKETI BULUNAN GIRIS SERI KAYITLARI SILINEMEZ");
}

QString RefreshSerialsStatement(const QString& lines)
{
    // The two lists are paired by position, so a column added to one needs its partner at the same
    // place in the other.
    const SqlPiece own{"s.tarih,s.gckod,s.belgeno,s.belgetip,s.haracik,s.depokod,s.sipno,s.stok_kodu"};
    const SqlPiece ofLine{kGoodsDay.text
        + ",h.sthar_gckod,h.fisno,h.sthar_htur,h.sthar_aciklama,coalesce(h.depo_kodu,0),h.sthar_sipnum,h.stok_kodu"};
    // Rows that already agree are not written again; "is distinct from" also finds differences
    // where one side is null. The alias is removed for the set list, where PostgreSQL does not
    // accept it.
    return Sql("update tblseritra s set (%1)=(%2) from tblsthar h where h.inckeyno=s.stra_inc and s.kayit_tipi='A'"
               " and s.stra_inc in %3 and (%4) is distinct from (%2)",
        SqlPiece{QString(own.text).remove("s.")}, ofLine, SqlPiece{lines}, own);
}

// A shelf life counts from the day on which a lot first came in. Where receipts have moved to another day (lines, and
// the day before), lots that expired by the old one get their new date in all movements.
static void FollowShelfLives(const QHash<int, QDateTime>& moved)
{
    if (moved.isEmpty() || !SerialParameter("SKT_RISKE_GORE_HESAPLANSIN"))
        return;
    QStringList before;
    for (auto line = moved.cbegin(); line != moved.cend(); ++line)
        before += Sql("(%1,cast(%2 as timestamp))", line.key(), line.value());
    // since is the earliest receipt of the lot in its branch after the change, which may belong to
    // another line than the one that moved.
    const CachedRows lots(Database().run(
        Sql("select s.stok_kodu, h.yapkod, s.seri_no, s.son_kullanma_tarihi,"
            " m.came before, (select min(e.tarih) from tblseritra e where e.stok_kodu=s.stok_kodu and"
            "  e.seri_no=s.seri_no and e.sube_kodu=s.sube_kodu and e.gckod='G') since"
            " from (values %1) m (line,came) join tblseritra s on s.stra_inc=m.line and s.kayit_tipi='A'"
            " join tblsthar h on h.inckeyno=m.line where s.son_kullanma_tarihi is not null order by s.stok_kodu",
            SqlPiece{before.join(',')})
            .toStdString()));
    TSeriKarti card;
    std::map<std::tuple<QString, QString, QDateTime>, QStringList> expiring;  // by stock, variant and new date
    for (int row = 0; row < lots.RowCount(); row++) {
        const QString stock = lots.Text("STOK_KODU", row);
        // Relies on the order by stock: the card is read once for each stock and not for each lot.
        if (row == 0 || stock != lots.Text("STOK_KODU", row - 1))
            card = ReadSerialCard(stock);
        const QDateTime old = card.GetRiskExpiry(lots.Date("BEFORE", row)),
                        now = card.GetRiskExpiry(lots.Date("SINCE", row));
        // Just a stored date that equals the one calculated from the old day is replaced, so a
        // date that was entered differently stays. With 30 days of shelf life, a receipt moved
        // from 1 to 5 March turns 31 March into 4 April, unless the lot has an earlier receipt.
        if (old != now && old.date() == lots.Date("SON_KULLANMA_TARIHI", row).date())
            expiring[{stock, lots.Text("YAPKOD", row), now}] += lots.Text("SERI_NO", row);
    }
    // Lots with the same stock, variant and new date go into one update.
    for (const auto& [of, serials] : expiring)
        UpdateExpiryDate({.StokKodu = std::get<0>(of), .YapKod = std::get<1>(of)}, serials, std::get<2>(of));
}

void RefreshLineSerials(const QList<int>& lines)
{
    if (lines.isEmpty())
        return;
    const db::Cell own = ArrayCell(lines, [](int line) { return QString::number(line); });
    // The first statement has to run before the update, which overwrites the old days. It finds
    // lines whose serials differ in day, warehouse or stock, as those can upset a balance; the
    // update also brings the other columns in line.
    const db::Bound statements[] = {
        Bind("select s.stra_inc, min(s.tarih) filter (where s.gckod='G' and s.tarih<>%2) came"
             " from tblseritra s join tblsthar h on h.inckeyno=s.stra_inc where s.stra_inc=any(%1::int[])"
             " and (s.tarih,s.depokod,s.stok_kodu) is distinct from (%2,coalesce(h.depo_kodu,0),h.stok_kodu)"
             " group by 1",
            own, kGoodsDay),
        {RefreshSerialsStatement("(select unnest($1::int[]))").toStdString(), {own}}};
    TSerialTransaction transaction;
    const CachedRows moved(std::move(Database().runMany(statements).front()));
    QList<int> keys;
    QHash<int, QDateTime> receipts;
    for (int row = 0; row < moved.RowCount(); row++) {
        keys += moved.Integer("STRA_INC", row);
        // came is null where no receipt changed its day, as when just the warehouse did. Such a
        // line is checked, but its expiry dates stay.
        if (const QDateTime day = moved.Date("CAME", row); day.isValid())
            receipts[keys.back()] = day;
    }
    if (!keys.isEmpty())
        SerialWriter(keys, {}).Check();
    FollowShelfLives(receipts);
    transaction.commit();
}

// The lists replace what the lines had, so an empty list removes the serials of its line.
// FollowShelfLives comes after the insert because it looks for the earliest receipt among the new
// rows.
void ReplaceLineSerials(const QHash<int, TSeriListesi>& lines)
{
    if (lines.isEmpty())
        return;
    TSerialTransaction transaction;
    SerialWriter writer(lines.keys(), {});
    writer.Delete();
    writer.Insert(lines);
    writer.Check();
    FollowShelfLives(writer.MovedReceipts());
    transaction.commit();
}

static bool WaybillsAreSplit(QChar kind)
{
    // Kinds 1 and 3 ask the parameters PRM_SFATURA, 2 and 4 PRM_AFATURA; other kinds are not
    // split.
    const bool sale = kind == '1' || kind == '3';
    return (sale || kind == '2' || kind == '4')
        && GetCachedParamQuery(sale ? PRM_SFATURA : PRM_AFATURA)->IsOn("IRSALIYEPARCALAMA");
}

// Leaves quantities and the set of serials as they are. The header columns follow the line, and
// the notes come from the list; an entry without a row number is passed over.
static void RefreshSerialNotes(const TSeriListesi& list, int line)
{
    std::vector<std::string> statements{RefreshSerialsStatement(KeyList({line})).toStdString()};
    QStringList notes;
    for (const TSeri_Rec& serial : list)
        if (serial.SiraNo)
            notes += Sql("(%1,%2,%3,%4,%5,%6,%7)", serial.SiraNo, UpperCaseForDB(serial.SeriNo.trimmed()),
                serial.SeriAcik, serial.SeriAciklama1, serial.SeriAciklama2, serial.Aciklama4, serial.Aciklama5);
    // Row number, serial and line must all agree, so an entry whose serial was changed does not
    // put its notes on another one. Empty notes become null.
    if (!notes.isEmpty())
        statements.push_back(
            Sql("update tblseritra s set acik1=nullif(a1,''), acik2=nullif(a2,''), acik3=nullif(a3,''),"
                " aciklama_4=nullif(a4,''), aciklama_5=nullif(a5,'') from (values %1) n (sira,seri,a1,a2,a3,a4,a5)"
                " where s.inckeyno=n.sira and upper(trim(s.seri_no))=n.seri and s.stra_inc=%2",
                SqlPiece{notes.join(',')}, line)
                .toStdString());
    Database().runMany(statements);
}

void CopyLineSerials(const TSeriListesi& List, int IncKeyNo, const TSeriYazimi& how)
{
    TSerialTransaction transaction;
    SerialWriter writer({IncKeyNo}, how);
    // The highest row that the line has in this cell, or 0. It decides between adding and
    // refreshing, and marks below which rows are new.
    const int lastRow = writer.Lines().Integer("SON_SERI");
    // If serials are there already, they are replaced where waybills are split; elsewhere just
    // their notes change, and neither insert nor check follows. ForceInsert puts the new ones
    // beside the old.
    if (lastRow && !how.ForceInsert) {
        if (!WaybillsAreSplit(writer.Lines().Flag("STHAR_FTIRSIP"))) {
            RefreshSerialNotes(List, IncKeyNo);
            return transaction.commit();
        }
        writer.Delete();
    }
    writer.Insert({{IncKeyNo, List}});
    try {
        writer.Check();
    } catch (const EKorvanWarning&) {
        // The warning is no SQL error, so a transaction of the caller could go on and commit the
        // refused rows. They are told by a number above lastRow and taken out before the warning
        // travels on.
        Database().run(
            Sql("delete from tblseritra where %1 and inckeyno>%2", SqlPiece{writer.OwnRows()}, lastRow).toStdString());
        throw;
    }
    transaction.commit();
}

// Acts on issues that have no serials yet and returns the quantity it picked; for other lines that
// is 0. The writer is made first, so its lock is held before the balances are read, and two issues
// of a stock do not pick the same serials.
double RunFifoSerialRecord(int IncKeyNo)
{
    TSerialTransaction transaction;
    SerialWriter writer({IncKeyNo}, {});
    const CachedRows& line = writer.Lines();
    TSeriListesi picked;
    if (line.Flag("STHAR_GCKOD") == 'C' && !line.Integer("SON_SERI")) {
        // Without the project rule, project is nullopt and not an empty text, which would itself
        // be a value to compare with.
        const auto stock = ReadSerialBalances({.StokKodu = line.Text("STOK_KODU"),
            .YapKod = line.Text("YAPKOD"),
            .Depo = line.Integer("DEPO_KODU"),
            .Sube = line.Integer("SUBE_KODU"),
            .Tarih = line.Date("MOVED"),
            .project = IsFifoProjectSerial() ? std::optional(line.Text("PROJE_KODU")) : std::nullopt});
        const double quantity = line.Float("STHAR_GCMIK") + line.Float("EXPORTMIK");  // free goods are part of it
        picked = PickSerials(stock, quantity, TPickOrder::Fifo, GetNDSVal()[ndstMiktar]);
        writer.Insert({{IncKeyNo, picked}});
    }
    transaction.commit();
    return picked.Toplam();
}
