/*
 * Stores GEKAP records in three levels, documents, their lines and the packaging of a line, and
 * works out their amounts. The engine's lists mirror what was read or saved; saving and deleting
 * change the database first and the list after it. Product data comes from gekapstokbilgi, while a
 * stored item keeps the price and amount it was saved with until its quantity changes. Saving a
 * line or packaging locks the record above it, and deletions remove that upper record first, so
 * the two wait for each other. Invoice lines are tied to GEKAP lines by STHARINCKEYNO.
 */
#include "module/invoice/lines/packaging/gekap_engine.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"

namespace {
CachedRows Read(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }

// For statements that must hit a row, such as "update ... returning": no row back means that the
// record is gone, and the user is told so.
int KeyOf(const QString& sql)
{
    const CachedRows row = Read(sql);
    if (!row.Found())
        RaiseWarning(Msg(23001, "Somebody else has deleted this GEKAP record."));
    return row.Integer("INCKEYNO");
}

// One who adds to a record and one who deletes it wait for each other here.
void Lock(const char* table, int key)
{
    // The lock ends with the transaction, so callers open one first and write before they commit.
    KeyOf(Sql("select inckeyno from %1 where inckeyno=%2 for update", SqlPiece{table}, key));
}

// The key decides whether an entry is replaced or added, so it must be set before this is called.
template <class T> void Put(std::vector<T>& list, const T& saved)
{
    const auto known = std::ranges::find(list, saved.INCKEYNO, [](const T& item) { return item.INCKEYNO; });
    if (known == list.end())
        list.push_back(saved);
    else
        *known = saved;
}

template <class T> void Drop(std::vector<T>& list, int key)
{
    std::erase_if(list, [key](const T& item) { return item.INCKEYNO == key; });
}

// The condition goes to the end of the statement, so callers may add "order by" and "limit" to it,
// but it has to begin with a real condition, if only "true".
std::vector<TBelgeItem> ReadBelgeRows(const QString& condition)
{
    const CachedRows rows = Read("select * from gekapbelgelerekr where " + condition);
    std::vector<TBelgeItem> list;
    for (int i = 0; i < rows.RowCount(); i++)
        list.push_back({rows.Integer("INCKEYNO", i), TGekapBelgeTip(rows.Integer("TIP", i)), rows.Text("BELGENO", i),
            rows.Text("CARI_KODU", i), rows.Date("TARIH", i), rows.Float("STOKTUTAR", i),
            rows.Float("AMBALAJTUTAR", i)});
    return list;
}

void ReadUnits(const CachedRows& rows, int i, TGekapItem& item)
{
    const auto unit = [&](const char* name, const char* pay, const char* payda) {
        return TGekapUnit{rows.Text(name, i), rows.Float(pay, i), rows.Float(payda, i)};
    };
    // Units are counted from 1, and the first is the base unit without a ratio.
    item.OlcuBrList[1] = {rows.Text("OLCU_BR1", i)};
    item.OlcuBrList[2] = unit("OLCU_BR2", "PAY_1", "PAYDA_1");
    item.OlcuBrList[3] = unit("OLCU_BR3", "PAY2", "PAYDA2");
    // A denominator of 0 means that the product has no such unit; its slot stays as it was
    // created.
    if (rows.Float("IBR_PAYDA", i) != 0)
        item.OlcuBrList[4] = unit("IBR_OLCUBIRIMI", "IBR_PAY", "IBR_PAYDA");
    if (rows.Float("LBR_PAYDA", i) != 0)
        item.OlcuBrList[5] = unit("LBR_OLCUBIRIMI", "LBR_PAY", "LBR_PAYDA");
}

TGekapItem ReadProduct(const CachedRows& rows, int i)  // from the columns of GEKAPSTOKBILGI
{
    TGekapItem item;
    item.StokKodu = rows.Text("STOK_KODU", i);
    item.StokAdi = rows.Text("STOK_ADI", i);
    item.StokMevzuat = rows.Integer("STOKMEVZUAT", i);
    item.GekapDurumu = item.StokMevzuat == kGekapProduct || item.StokMevzuat == kGekapPackaging ? gdHesBey : gdYok;
    item.GEKAPKODU = rows.Text("KOD", i);
    item.GEKAPADI = rows.Text("AD", i);
    item.Grup = rows.Text("GRUP", i);
    item.Depozito = rows.Float("DEPOZITO", i);
    item.Carpan = rows.Float("CARPAN", i);
    // Amounts in KR are turned into TL: a TUTAR of 250 becomes 2.5, and the currency is changed
    // along with it.
    const bool inKurus = rows.Text("FIYATBIRIM", i) == "KR";
    item.ParaBirimi = inKurus ? "TL" : rows.Text("FIYATBIRIM", i);
    item.BirimFiyat = item.GekapTutar = rows.Float("TUTAR", i) / (inKurus ? 100 : 1);
    item.GekapOlcuBr = rows.Text("OLCUBIRIM", i);
    item.DepozitoKodu = rows.Text("DEPOZITOKODU", i);
    item.OlcuBrEsles = std::max(rows.Integer("OLCUBR", i), 1);
    ReadUnits(rows, i, item);
    // Collects the numbers of the columns DAYANAK1 to DAYANAK11 that are set to 1. If only the
    // third and the seventh are, the list is 3, 7.
    for (int basis = 1; basis <= 11; basis++)
        if (rows.Integer("DAYANAK" + QString::number(basis), i) == 1)
            item.Dayanaklar.push_back(basis);
    return item;
}

// The left join keeps stored items whose stock is no longer found in gekapstokbilgi. Sorting by
// key puts the oldest record first.
CachedRows ReadWithProducts(const char* table, const QString& condition)
{
    return Read(Sql("select * from %1 left join gekapstokbilgi using (stok_kodu) where %2 order by inckeyno",
        SqlPiece{table}, SqlPiece{condition}));
}

TGekapItem ReadStoredItem(const CachedRows& rows, int i, const char* amount)  // its amount is not calculated again
{
    // Product data goes in first, and the stored state and price are then laid over it. GekapTutar
    // keeps the present price from the product, which TakeQuantity needs when the quantity
    // changes.
    TGekapItem item = ReadProduct(rows, i);
    item.INCKEYNO = rows.Integer("INCKEYNO", i);
    item.GekapDurumu = TGekapDurum(rows.Integer("DURUM", i));
    item.Dayanak = rows.Integer("DAYANAK", i);
    item.Miktar = rows.Float("MIKTAR", i);
    item.OlcuBr = std::max(rows.Integer("OLCU_BR", i), 1);
    item.BirimFiyat = rows.Float("BIRIMFIYAT", i);
    item.Tutar = rows.Float(amount, i);
    return item;
}

// Inserts or updates the row of an item, with the columns that only its table has.
int WriteItem(const char* table, const TGekapItem& item, const char* ownColumns, const QString& ownValues)
{
    // ownColumns and ownValues are appended as they are, so they must match in number and order.
    const SqlPiece columns{QString("stok_kodu,durum,dayanak,miktar,olcu_br,birimfiyat,") + ownColumns};
    const SqlPiece values{Sql("%1,%2,%3,%4,%5,%6,%7", item.StokKodu, int(item.GekapDurumu), item.Dayanak, item.Miktar,
        item.OlcuBr, item.BirimFiyat, SqlPiece{ownValues})};
    if (!item.INCKEYNO)
        return KeyOf(Sql("insert into %1 (%2) values (%3) returning inckeyno", SqlPiece{table}, columns, values));
    // An update that finds no row raises the warning in KeyOf instead of passing silently.
    return KeyOf(Sql("update %1 set (%2)=(%3) where inckeyno=%4 returning inckeyno", SqlPiece{table}, columns, values,
        item.INCKEYNO));
}

// False: the item has that quantity already, and keeps the price of its day.
bool TakeQuantity(TGekapItem& item, double quantity, int unit)
{
    // A quantity of 0 or less is not taken over; the item keeps what it has.
    if (quantity <= 0)
        return false;
    TGekapItem changed = item;
    changed.SetQuantity(quantity, unit);
    // Compared after SetQuantity, so that both quantities are in the form the item stores. The
    // small margin keeps rounding noise from counting as a change and replacing the old price.
    if (changed.OlcuBr == item.OlcuBr && std::abs(changed.Miktar - item.Miktar) < 1e-7)
        return false;
    // Only a real change brings in the present price. The caller's item is written after this, so
    // it stays whole if nothing changed.
    changed.BirimFiyat = changed.GekapTutar;
    item = changed;
    return true;
}

// Takes the quantity from the invoice line in the database, not from what the caller has on
// screen. The result tells whether the item has to be saved.
bool TakeStoredQuantity(TBelgeKalem& tied)
{
    const CachedRows line = Read(Sql("select sthar_gcmik, olcubr from tblsthar where inckeyno=%1", tied.STHARINCKEYNO));
    if (!line.Found())
        RaiseWarning(Msg(23001, "Somebody else has deleted this GEKAP record."));
    return TakeQuantity(tied, line.Float("STHAR_GCMIK"), line.Integer("OLCUBR"));
}
}

std::optional<TBelgeItem> FindGekapDocument(TGekapBelgeTip kind, const QString& number, const QString& customer)
{
    const auto found = ReadBelgeRows(Sql("tip=%1 and belgeno=%2 and cari_kodu=%3", int(kind), number, customer));
    return found.empty() ? std::nullopt : std::optional(found.front());
}

TGekapItem NewGekapItem(const QString& stock)
{
    const CachedRows row = Read(Sql("select * from gekapstokbilgi where stok_kodu=%1", stock));
    return row.Found() ? ReadProduct(row, 0) : TGekapItem();
}

// A line without a key is not stored yet and cannot be tied to an invoice line, so it is made as
// ktHarici.
TBelgeKalem YeniKalemOlustur(const TInvoiceLine& line)
{
    TBelgeKalem made{NewGekapItem(line.stock), line.key, line.key ? ktBelge : ktHarici, line.sira};
    made.SetQuantity(line.quantity, line.unit);
    return made;
}

std::optional<TGekapAmounts> GekapAmountsOf(const TInvoiceLine& line)
{
    // If several records are tied to the line, the descending order makes the newest the one that
    // counts.
    const CachedRows row = Read(
        Sql("select *, (select sum(ambalajtutar) from tblgekapambalaj where kalemid=k.inckeyno) ambalaj"
            " from tblgekapkalemler k left join gekapstokbilgi using (stok_kodu)"
            " where stharinckeyno=%1 and tip=0 order by inckeyno desc",
            line.key));
    if (!line.key || !row.Found())
        return std::nullopt;
    TGekapItem item = ReadStoredItem(row, 0, "GEKAPTUTAR");
    // Works out the amount for the quantity the line has now, without saving anything. An
    // unchanged quantity gives the stored amount.
    TakeQuantity(item, line.quantity, line.unit);
    return TGekapAmounts{item.Tutar, row.Float("AMBALAJ")};
}

void FollowStoredInvoice(const QString& number, const QString& customer)
{
    // The unit of the invoice line is renamed kalembirimi because ReadProduct reads an OLCUBR of
    // its own from the product. The join also asks for the same stock, so a line whose stock was
    // exchanged is left alone here.
    const CachedRows rows = Read(
        Sql("select k.*, s.*, h.sthar_gcmik, h.olcubr kalembirimi from tblgekapbelgeler b"
            " join tblgekapkalemler k on k.belgeid=b.inckeyno join gekapstokbilgi s using (stok_kodu)"
            " join tblsthar h on h.inckeyno=k.stharinckeyno and h.stok_kodu=k.stok_kodu"
            " where b.belgeno=%1 and b.cari_kodu=%2 order by k.inckeyno for update of k",
            number, customer));
    // Changes are gathered and sent together at the end; lines with the same quantity cause no
    // write and keep their old price.
    std::vector<std::string> changes;
    for (int i = 0; i < rows.RowCount(); i++) {
        TGekapItem item = ReadStoredItem(rows, i, "GEKAPTUTAR");
        if (TakeQuantity(item, rows.Float("STHAR_GCMIK", i), rows.Integer("KALEMBIRIMI", i)))
            changes.push_back(
                Sql("update tblgekapkalemler set miktar=%1, olcu_br=%2, birimfiyat=%3, gekaptutar=%4 where inckeyno=%5",
                    item.Miktar, item.OlcuBr, item.BirimFiyat, item.Tutar, item.INCKEYNO)
                    .toStdString());
    }
    if (!changes.empty())
        Database().runMany(changes);
}

void TGEKAPEngine::FillBelgeList(int most)
{
    BelgeList = ReadBelgeRows(Sql("true order by inckeyno desc limit %1", most));
}

void TGEKAPEngine::FillBelgeListForReport(
    TGekapBelgeTip pTip, const QString& pFatNo1, const QString& pFatNo2, const QDateTime& Tar1, const QDateTime& Tar2)
{
    QStringList conditions{"true"};
    if (pTip != btHepsi)
        conditions += Sql("tip=%1", int(pTip));
    // A range of numbers is applied only within one kind of document. With btHepsi it is ignored,
    // and a zero first date drops the date range.
    if (pTip != btHepsi && !pFatNo1.isEmpty())
        conditions += Sql("belgeno between %1 and %2", pFatNo1, pFatNo2);
    if (!IsZeroDate(Tar1))
        conditions += Sql("tarih between %1 and %2", Tar1, Tar2);
    BelgeList = ReadBelgeRows(conditions.join(" and ") + " order by inckeyno");
}

void TGEKAPEngine::FillKalemList(int BelgeID, int onlyOfLine)
{
    // With onlyOfLine 0 the test reads "0 in (0, ...)" and is true for each line of the document.
    // With 57 only lines tied to key 57 pass.
    const CachedRows rows = ReadWithProducts(
        "tblgekapkalemler", Sql("belgeid=%1 and %2 in (0,stharinckeyno)", BelgeID, onlyOfLine));
    KalemList.clear();
    for (int i = 0; i < rows.RowCount(); i++)
        KalemList.push_back({ReadStoredItem(rows, i, "GEKAPTUTAR"), rows.Integer("STHARINCKEYNO", i),
            TKalemTip(rows.Integer("TIP", i)), rows.Integer("SIRA", i)});
}

void TGEKAPEngine::FillAmbalajList(int KalemID)
{
    const CachedRows rows = ReadWithProducts("tblgekapambalaj", Sql("kalemid=%1", KalemID));
    AmbalajList.clear();
    for (int i = 0; i < rows.RowCount(); i++)
        AmbalajList.push_back({ReadStoredItem(rows, i, "AMBALAJTUTAR"), rows.IsOn("BIRINCILAMBALAJ", i)});
}

void TGEKAPEngine::BelgeKaydet(TBelgeItem& Belge)
{
    // Saving the same document twice gives the same key. The update changes nothing, but it is
    // needed: with "do nothing" a conflict would return no row, and KeyOf would report the
    // document as deleted.
    Belge.INCKEYNO = KeyOf(Sql("insert into tblgekapbelgeler (tip,belgeno,cari_kodu) values (%1,%2,%3)"
                               " on conflict (belgeno,cari_kodu,tip) do update set tip=excluded.tip returning inckeyno",
        int(Belge.Tip), Belge.BelgeNo, Belge.CariKodu));
    Put(BelgeList, Belge);
}

// Works on a copy, so a failure before the commit leaves the caller's item and the list untouched.
void TGEKAPEngine::KalemKaydet(const TBelgeItem& Belge, TBelgeKalem& Kalem)
{
    TBelgeKalem saved = Kalem;
    db::Transaction transaction(Database());
    if (!saved.INCKEYNO) {
        // Holding the document makes two users who add lines at once take turns. Otherwise both
        // could read the same highest SIRA or each insert a record for the same invoice line.
        Lock("tblgekapbelgeler", Belge.INCKEYNO);
        const CachedRows others = Read(Sql("select max(inckeyno) filter (where stharinckeyno=%1) ayni, max(sira) sira"
                                           " from tblgekapkalemler where belgeid=%2 and tip=%3",
            saved.STHARINCKEYNO, Belge.INCKEYNO, int(saved.Tip)));
        // If the invoice line already has a record, its key turns the insert into an update. Other
        // lines are numbered on: after a highest SIRA of 4 comes 5.
        if (saved.Tip == ktBelge)
            saved.INCKEYNO = others.Integer("AYNI");
        else
            saved.Sira = others.Integer("SIRA") + 1;
    }
    // The table gets the quantity of the stored invoice line. Kalem keeps the caller's quantity
    // and receives only the key and number below.
    if (saved.Tip == ktBelge)
        TakeStoredQuantity(saved);
    saved.INCKEYNO = WriteItem("tblgekapkalemler", saved, "belgeid,tip,sira,gekaptutar,stharinckeyno",
        Sql("%1,%2,%3,%4,%5", Belge.INCKEYNO, int(saved.Tip), saved.Sira, saved.Tutar, saved.STHARINCKEYNO));
    transaction.commit();
    Kalem.INCKEYNO = saved.INCKEYNO;
    Kalem.Sira = saved.Sira;
    Put(KalemList, Kalem);
}

void TGEKAPEngine::AmbalajKaydet(const TBelgeKalem& Kalem, TAmbalaj& Ambalaj)
{
    db::Transaction transaction(Database());
    // Keeps the line from being deleted while packaging is added to it; if it is already gone,
    // this raises the warning.
    Lock("tblgekapkalemler", Kalem.INCKEYNO);
    const int key = WriteItem("tblgekapambalaj", Ambalaj, "kalemid,ambalajtutar,birincilambalaj",
        Sql("%1,%2,%3", Kalem.INCKEYNO, Ambalaj.Tutar, Ambalaj.BirincilAmbalaj ? "E" : "H"));
    transaction.commit();
    // Set only after the commit, so a failed insert does not leave a key that belongs to no row.
    Ambalaj.INCKEYNO = key;
    Put(AmbalajList, Ambalaj);
}

void TGEKAPEngine::BelgeSil(int BelgeID)
{
    // The order matters. Deleting the document waits for anyone adding a line, and locking the
    // lines waits for anyone adding packaging. Then the packaging goes, and the lines last,
    // because the packaging is found through them.
    const QString lines = Sql("from tblgekapkalemler where belgeid=%1", BelgeID);
    const std::string statements[] = {Sql("delete from tblgekapbelgeler where inckeyno=%1", BelgeID).toStdString(),
        Sql("select 1 %1 for update", SqlPiece{lines}).toStdString(),
        Sql("delete from tblgekapambalaj where kalemid in (select inckeyno %1)", SqlPiece{lines}).toStdString(),
        Sql("delete %1", SqlPiece{lines}).toStdString()};
    Database().runMany(statements);
    Drop(BelgeList, BelgeID);
}

void TGEKAPEngine::KalemSil(int KalemID)
{
    // The line goes first: this waits for a running AmbalajKaydet, and the second statement then
    // also removes the packaging it added.
    const std::string statements[] = {Sql("delete from tblgekapkalemler where inckeyno=%1", KalemID).toStdString(),
        Sql("delete from tblgekapambalaj where kalemid=%1", KalemID).toStdString()};
    Database().runMany(statements);
    Drop(KalemList, KalemID);
}

void TGEKAPEngine::AmbalajSil(int AmbalajID)
{
    Database().run(Sql("delete from tblgekapambalaj where inckeyno=%1", AmbalajID).toStdString());
    Drop(AmbalajList, AmbalajID);
}

TBelgeKalem TGEKAPEngine::FollowInvoiceLine(const TBelgeItem& Belge, const TInvoiceLine& line)
{
    // Replaces KalemList with the records of this invoice line alone.
    FillKalemList(Belge.INCKEYNO, line.key);
    // No record yet, or the line now has another stock. In the second case KalemKaydet finds the
    // old record by the line's key and overwrites it, so no second one arises.
    if (KalemList.empty() || KalemList.front().StokKodu != line.stock) {
        TBelgeKalem made = YeniKalemOlustur(line);
        KalemKaydet(Belge, made);
        return made;
    }
    TBelgeKalem item = KalemList.front();
    // First the database is brought in step with the stored invoice line, if its quantity changed.
    if (TakeStoredQuantity(item))
        KalemKaydet(Belge, item);
    // Then the quantity on the caller's line is applied in memory only. It is stored once the
    // invoice itself is saved and its lines are followed again.
    TakeQuantity(item, line.quantity, line.unit);
    Put(KalemList, item);
    return item;
}
