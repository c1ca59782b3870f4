// Single lines of a shipping order: saving and deleting.
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/engine/notices.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/dispatch/rules/settings.h"
#include "module/stock/balance.h"

// What the user, or the source, says of a line.
static std::vector<std::pair<const char*, db::Cell>> ShippingLineCells(const TSevkTra& line)
{
    // InsertLines takes the column names from an empty line and the values from the real ones, so
    // the columns and their order must not depend on what the line holds. The line number, the
    // marks C_YEDEK1 and C_YEDEK2 and the stamps of user and time are left out, so an update does
    // not touch the first three.
    return {{"SIPNO", TextCell(line.SIPNO)}, {"SIPKONT", WholeCell(line.SIPKONT)}, {"TESCARI", TextCell(line.TESCARI)},
        {"NAKLIYESEKLI", WholeCell(line.NAKLIYESEKLI)}, {"TESLIMATYERI", WholeCell(line.TESLIMATYERI)},
        {"STOKKODU", TextCell(line.STOKKODU)}, {"YAPKOD", TextCell(line.YAPKOD)}, {"DEPO", WholeCell(line.DEPO)},
        {"MIKTAR", NumberCell(line.MIKTAR)}, {"MALFISK", NumberCell(line.MALFISK)}, {"ACIK1", TextCell(line.ACIK1)},
        {"ACIK2", TextCell(line.ACIK2)}, {"I_YEDEK1", WholeCell(line.I_YEDEK1)}, {"I_YEDEK2", WholeCell(line.I_YEDEK2)},
        {"F_YEDEK1", NumberCell(line.F_YEDEK1)}, {"F_YEDEK2", NumberCell(line.F_YEDEK2)}};
}

static db::Cell WriterCell() { return TextCell(NeededSession().State().KorvanUserName.left(12)); }
static db::Cell NowCell() { return TextCell(QDateTime::currentDateTime().toString("yyyy-MM-dd hh:mm:ss")); }

void TShippingOrder::InsertLines(const std::vector<TSevkTra>& fresh) const
{
    // These seven names must match the cells in shared plus the line number pushed after them,
    // position by position. The columns of ShippingLineCells follow in both.
    std::vector<std::string> columns{"SUBE_KODU", "TIP", "BELGENO", "C_YEDEK2", "KAYITYAPANKUL", "KAYITTARIHI", "SIRA"};
    for (const auto& [column, cell] : ShippingLineCells({}))
        columns.emplace_back(column);
    // Built once, so all lines of a call carry the same user and time. The S marks lines whose
    // goods are set aside; SetAsideFor looks for it later.
    const std::vector<db::Cell> shared{WholeCell(NeededSession().Branch()), WholeCell(Tip), TextCell(Ust.BELGENO),
        TextCell(SetsGoodsAside(Tip) ? "S" : ""), WriterCell(), NowCell()};
    std::vector<std::vector<db::Cell>> rows;
    for (const TSevkTra& line : fresh) {
        std::vector<db::Cell>& row = rows.emplace_back(shared);
        row.push_back(WholeCell(line.SIRA));
        for (auto& [column, cell] : ShippingLineCells(line))
            row.push_back(std::move(cell));
    }
    Database().insertMany("TBLSEVKTRA", columns, rows);
    // A closed document has an open line again.
    TXQuery().Execute("Update TBLSEVKMAS Set C_YEDEK1 = Null Where C_YEDEK1 Is Not Null And " + Where());
}

void TShippingOrder::UpdateLine(const TSevkTra& line) const
{
    // The first three parameters are fixed: key, user and time. Each further cell is added before
    // its marker is written, so the size of the vector is its number: SIPNO gets $4, SIPKONT $5,
    // and the last of the sixteen cells $19.
    std::vector<db::Cell> values{WholeCell(line.INCKEYNO), WriterCell(), NowCell()};
    QString sql = "Update TBLSEVKTRA Set DUZELTMEYAPANKUL = $2, DUZELTMETARIHI = $3";
    for (auto& [column, cell] : ShippingLineCells(line)) {
        values.push_back(std::move(cell));
        sql += QString(", %1 = $%2").arg(column).arg(values.size());
    }
    Database().run((sql + " Where INCKEYNO = $1").toStdString(), values);
}

int TShippingOrder::NextLineNumber() const
{
    // SaveLine asks for this after LockOrStoreHeader and in the same transaction as the insert.
    // The highest number counts, not the number of lines: with 1 and 4 left the next is 5, and a
    // deleted last number is given again.
    TXQuery q;
    q.RecSQL("Select Max(SIRA) From TBLSEVKTRA Where " + Where());
    return q.Fields(0).AsInteger() + 1;
}

// What became of the document's lines that meet the condition, by their keys.
QHash<int, TLineFacts> TShippingOrder::LockOwnLines(const QString& condition) const
{
    // The condition uses bare column names, so it is applied to TBLSEVKTRA alone, inside a
    // subselect, before the join brings the same names in twice.
    const SqlPiece rows{Where() + " And " + condition};
    TXQuery q;
    // The rows are locked in a statement of their own because PostgreSQL allows no row locks
    // together with grouping. Going by key makes two sessions lock shared lines in the same order.
    q.RecSQL(Sql("Select INCKEYNO From TBLSEVKTRA Where %1 Order By INCKEYNO For Update", rows));
    // Loadings are joined to dispatch lines alone; a loading line keeps its own invoice mark and
    // counts no loadings. A dispatch line of 10 with loadings of 4 and 3 reports 7 loaded, and is
    // invoiced as soon as one of the two is.
    q.RecSQL(Sql("Select T.INCKEYNO, Count(L.INCKEYNO), Sum(L.MIKTAR), Max(Coalesce(L.IRSFLAG, T.IRSFLAG))"
                 " From (Select * From TBLSEVKTRA Where %1) T Left Join TBLSEVKTRA L"
                 " On T.TIP = 1 And L.TIP = 3 And L.SIPNO = T.BELGENO And L.SIPKONT = T.SIRA Group By T.INCKEYNO",
        rows));
    QHash<int, TLineFacts> facts;
    for (; !q.Eof(); q.Next())
        facts[q.Fields(0).AsInteger()] = {.loaded = q.Fields(2).AsFloat(),
            .hasLoadings = q.Fields(1).AsInteger() > 0,
            .invoiced = q.Fields(3).AsInteger() > 0};
    return facts;
}

double TShippingOrder::Balance(const TSevkTra& line, bool withSetAside) const
{
    TXQuery q;
    // The date of the document is passed when the parameter asks for historical balances;
    // otherwise an invalid date goes along.
    return StokBakiyeGetir(q,
        {.StokKod = line.STOKKODU,
            .YapKod = line.YAPKOD,
            .SubeKod = NeededSession().Branch(),
            .DepoKod = line.DEPO,
            .SiparisAyirma = line.Ayrilmis,
            .SevkAyirma = withSetAside,
            .Tarih = Prm.TarihselBakiye == 'E' ? Ust.TARIH : QDateTime()});
}

// What a stored line, or its loadings, have set aside in this warehouse, with what was delivered of that.
static double SetAsideFor(const TSevkTra& line)
{
    TXQuery q;
    // A marked line that is still open counts with its own quantity; otherwise the marked loadings
    // made from it are summed. Is Distinct From lets an empty C_YEDEK1 count as open, where a
    // plain comparison would give Null. A line moved to another warehouse matches no row, as its
    // goods wait in the old one.
    q.RecSQL(Sql("Select Case When D.C_YEDEK2 = 'S' And D.C_YEDEK1 Is Distinct From 'K' Then D.MIKTAR Else"
                 " (Select Sum(L.MIKTAR) From TBLSEVKTRA L Where D.TIP = 1 And L.TIP = 3 And L.SIPNO = D.BELGENO"
                 " And L.SIPKONT = D.SIRA And 'S' In (D.C_YEDEK2, L.C_YEDEK2)) End"
                 " From TBLSEVKTRA D Where D.INCKEYNO = %1 And Coalesce(D.DEPO, 0) = %2",
        line.INCKEYNO, line.DEPO));
    return q.Fields(0).AsFloat();
}

// What is set aside is there only for the line that it waits for.
void TShippingOrder::FitToStock(TSevkTra& line) const
{
    if (!ChecksStockBalance(Tip, Prm))
        return;
    // Must come before the balance is read, or two sessions could each set aside the same last
    // pieces.
    if (SetsGoodsAside(Tip))
        LockStockTotals({line});
    // With 5 free and 10 already set aside for this line, the line may take 15. Without adding its
    // own share back, saving it unchanged could cut it.
    const bool respects = RespectsGoodsSetAside(Tip);
    const double balance = Balance(line, !respects) + (respects ? SetAsideFor(line) : 0);
    // Depending on the setting, a quantity beyond the balance is refused or cut. The caller must
    // therefore go on with the quantity in line, not the one it passed in.
    if (Exceeds(line.MIKTAR, balance) && NothingBeyondStock.IsOn())
        throw ENotInStock(line.STOKKODU);
    CutTo(CutToBalance({line.MIKTAR, line.MALFISK}, balance), line);
}

// What a stored line holds of this source now: 0 when it names another one, which it may only while nothing is loaded.
// A closed line holds what was loaded of it.
static double HeldOfSource(const TSevkTra& line, const TLineFacts& facts)
{
    TXQuery q;
    // A closed line of 10 with 4 loaded holds 4 and gives 6 back to the source; an open one holds
    // the full 10.
    if (q.RecSQL(Sql("Select MIKTAR, C_YEDEK1 From TBLSEVKTRA Where INCKEYNO = %1 And SIPNO = %2 And SIPKONT = %3",
            line.INCKEYNO, line.SIPNO, line.SIPKONT)))
        return q.Fields(1).AsString() == "K" ? std::min(q.Fields(0).AsFloat(), facts.loaded) : q.Fields(0).AsFloat();
    if (facts.hasLoadings)
        throw EQuantityRefused(khtYuklemeEmriOlusturulmus);
    return 0;
}

int TShippingOrder::SaveLine(TSevkTra line)
{
    const bool isNew = line.INCKEYNO == 0;
    Write([&] {
        // Comes first because everything after it relies on a stored header: a new document gets
        // its row and final number here, and the lines are written under that number.
        LockOrStoreHeader();
        const std::optional<TSourceLine> source = ReadSourceLine(Tip, Prm, line.SIPNO, line.SIPKONT, true);
        if (!source || !source->open)
            throw ESourceNotOpen();

        TLineFacts facts;
        if (!isNew) {
            // No row means the line went away after it was shown. Updating it regardless would
            // change nothing and still look saved.
            const QHash<int, TLineFacts> own = LockOwnLines(Sql("INCKEYNO = %1", line.INCKEYNO));
            if (own.isEmpty())
                RaiseWarning(Msg(32002, "Somebody deleted the line meanwhile."));
            facts = *own.begin();
        }
        // Stock, variant and set-aside state are taken from the source, whatever the caller sent.
        // FitToStock needs them, so they are set before it.
        line.STOKKODU = source->line.STOKKODU;
        line.YAPKOD = source->line.YAPKOD;
        line.Ayrilmis = source->line.Ayrilmis;
        FitToStock(line);
        facts.source = source->quantity;
        facts.rate = source->rate;
        // The quantity taken from the source includes what this line holds already. With 30 taken
        // and 10 of them by this line, others have 20. FitToStock has run by now, so the check
        // sees the quantity after any cut.
        facts.others = source->taken - (isNew ? 0 : HeldOfSource(line, facts));
        if (const TKontrolHataTipi answer = SevkYukMiktarKontrol(Tip, line.MIKTAR, facts); answer != khtBasarili)
            throw EQuantityRefused(answer);

        // The inner max keeps the upper bound from falling under 0, which clamp does not allow; a
        // quantity of -2 gives 0 free goods.
        line.MALFISK = std::clamp(line.MALFISK, 0.0, std::max(line.MIKTAR, 0.0));
        // A loading delivers where its dispatch line says, so these three fields are not the
        // user's to change.
        if (Tip == stYukleme) {
            line.TESCARI = source->line.TESCARI;
            line.NAKLIYESEKLI = source->line.NAKLIYESEKLI;
            line.TESLIMATYERI = source->line.TESLIMATYERI;
        }
        if (isNew) {
            line.SIRA = NextLineNumber();
            InsertLines({line});
        } else
            UpdateLine(line);
        return true;
    });
    // The insert returns no key, so a new line is found by its number in the lines that Write has
    // just read again. If it is not among them, the key is 0.
    const auto saved = isNew ? std::ranges::find(lines, line.SIRA, &TSevkTra::SIRA)
                             : std::ranges::find(lines, line.INCKEYNO, &TSevkTra::INCKEYNO);
    const int key = saved == lines.end() ? 0 : saved->INCKEYNO;
    SevkYukBildirimGonder({Tip, TShippingDeed::Changed, Ust, lines, {key}});
    return key;
}

void TShippingOrder::Remove(const QString& condition)
{
    if (!stored)
        return;
    // Header and lines are copied before anything is deleted, because afterwards Write refills or
    // clears them and the notice could not tell what was there.
    TShippingNotice notice{Tip, TShippingDeed::Deleted, Ust, lines, {}};
    Write([&] {
        LockOrStoreHeader();
        const QHash<int, TLineFacts> going = LockOwnLines(condition);
        // One line that may not go stops the whole deletion; the exception leaves Write before a
        // row is touched.
        for (const TLineFacts& facts : going)
            if (const TKontrolHataTipi answer = SevkYukSilmeKontrol(facts); answer != khtBasarili)
                throw EQuantityRefused(answer);
        notice.concerned = QSet<int>(going.keyBegin(), going.keyEnd());
        TXQuery q;
        q.Execute(Sql("Delete From TBLSEVKTRA Where %1 And %2", SqlPiece{Where()}, SqlPiece{condition}));
        // Without the Having, Max would return a row even for an empty table, and the header would
        // stay behind with no lines.
        stored = q.RecSQL("Select Max(SIRA) From TBLSEVKTRA Where " + Where() + " Having Count(*) > 0");
        if (!stored) {
            q.Execute("Delete From TBLSEVKMAS Where " + Where());
            // The object keeps the number and fields, so a line saved next stores the header anew,
            // as an open document.
            Ust.UPDATEKODU = 'Y';
        }
        return true;
    });
    // Sent after Write has returned, and not at all when no line met the condition.
    if (!notice.concerned.isEmpty())
        SevkYukBildirimGonder(notice);
}

void TShippingOrder::DeleteLines(const std::vector<int>& keys) { Remove("INCKEYNO In " + KeyList(keys)); }
// A condition that holds for each line empties the document, and Remove then deletes the header
// too.
void TShippingOrder::Delete() { Remove("1 = 1"); }
