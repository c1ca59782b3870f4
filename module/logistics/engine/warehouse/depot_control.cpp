/*
 * Lets a user take waybills, count their goods by barcode and cut the waybills down to what was
 * counted. Take marks them in KONTROLEDEN with this connection and loads their lines, Count adds
 * to those lines, and ChooseSerials settles which serials remain where less was counted. Accept
 * then corrects or deletes each waybill through TCountedWaybill, all in one transaction, and marks
 * them as counted; Release gives the mark back instead. The keys and lines that these steps share
 * are filled together by Take and cleared together by Accept and Release.
 */
#include "module/logistics/engine/warehouse/depot_control.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/stock_codes.h"
#include "module/data/dataset/xquery.h"
#include "module/data/writing/live_connections.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/conversion/taken_costs.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/lines/line_cells.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/save/made_document.h"
#include "module/invoice/posting/save/stock_locks.h"
#include "module/logistics/rules/warehouse/counted_goods.h"
#include "module/ui/framework/cells.h"
#include "platform/base/errors.h"

static QString ForThisDatabase(const SqlText& text) { return text.For(Database().kind()); }

// ---- Which waybills

static constexpr int kCounted = -1;  // in KONTROLEDEN; else it is the connection of whoever counts them now

static QString OfBranch(TAltFat kind)
{
    return Sql("SUBE_KODU = %1 And FTIRSIP = %2", NeededSession().Branch(), AltFatKod[kind]);
}

QString OpenWaybills(TAltFat kind)
{
    // A mark left by a connection that is no longer live does not keep a waybill closed. Null is
    // read as 0, because a comparison with null would drop waybills that nobody has ever taken.
    return OfBranch(kind)
        + Sql(" And Coalesce(UPDATE_KODU, ' ') <> 'Y' And Coalesce(KONTROLEDEN, 0) <> %1 And Coalesce(KONTROLEDEN, 0)"
              " Not In (%2)",
            kCounted, SqlPiece{ForThisDatabase(kLiveConnections)});
}

std::vector<std::unique_ptr<TOpenWaybill>> ListOpenWaybills(
    TAltFat kind, const QString& number, const QString& customer)
{
    // The list is read without locks and may be out of date at once; Take tests the same condition
    // again on locked rows.
    QString condition = OpenWaybills(kind);
    if (!number.isEmpty())
        condition += Sql(" And FATIRS_NO = %1", number);
    if (!customer.isEmpty())
        condition += Sql(" And CARI_KODU = %1", customer);
    TXQuery q;
    // The condition stands in the inner Select, where its bare column names can only mean
    // TBLFATUIRS and cannot clash with those of the customer table.
    q.RecSQL(TXQuery::SQLWithNoLock(
        Sql("Select D.FATIRS_NO, D.TARIH, D.CARI_KODU, C.CARI_ISIM From (Select * From TBLFATUIRS Where %1) D"
            " Left Join TBLCASABIT C On C.CARI_KOD = D.CARI_KODU Order By D.FATIRS_NO, D.CARI_KODU",
            SqlPiece{condition})));
    std::vector<std::unique_ptr<TOpenWaybill>> waybills;
    for (; !q.Eof(); q.Next())
        waybills.push_back(std::make_unique<TOpenWaybill>(TOpenWaybill{.BelgeNo = q.Fields(0).AsString(),
            .Tarih = q.Fields(1).AsDateTime(),
            .CariKodu = q.Fields(2).AsString(),
            .CariIsim = q.Fields(3).AsString()}));
    return waybills;
}

// ---- The count

static QString OneOfPairs(const char* number, const char* customer, const auto& keys)
{
    QStringList pairs;
    for (const auto& key : keys)
        pairs += Sql("(%1, %2)", key.number, key.customer);
    // Number and customer are compared as a pair, since two customers may have waybills of the
    // same number. No pairs must match nothing, and an empty In () is not valid SQL, hence the
    // false condition.
    return pairs.isEmpty() ? QString("1 = 2") : QString("(%1, %2) In (%3)").arg(number, customer, pairs.join(", "));
}

// Parcels stand for their contents.
static QString CountedLines()
{
    // L_YEDEK9 = -1 marks a parcel, whose quantity stands in STHAR_GCMIK2. The Or makes it
    // necessary for the caller to put brackets around the result.
    const QString plain = "(L.STHAR_GCMIK > 0 And Coalesce(L.L_YEDEK9, 0) = 0)";
    return NeededSession().Company().KarmaKoli == 'E' ? plain + " Or (L.STHAR_GCMIK2 > 0 And L.L_YEDEK9 = -1)" : plain;
}

// Returns the numbers of wanted waybills that were no longer open; the others are taken all the
// same.
QStringList TDepotControl::Take(TAltFat wantedKind, const std::vector<TOpenWaybill*>& waybills)
{
    kind = wantedKind;
    std::vector<TKey> wanted, open;
    for (const TOpenWaybill* waybill : waybills)
        wanted.push_back({waybill->BelgeNo, waybill->CariKodu});
    db::Transaction whole(Database());
    TXQuery q;
    // For Update holds the rows until the mark is written, so two users cannot both find a waybill
    // open. The fixed order lets users with overlapping choices wait for each other instead of
    // locking crosswise.
    q.RecSQL(
        Sql("Select FATIRS_NO, CARI_KODU, %1 From TBLFATUIRS Where %2 And %3 Order By FATIRS_NO, CARI_KODU For Update",
            SqlPiece{ForThisDatabase(kThisConnection)}, SqlPiece{OpenWaybills(kind)},
            SqlPiece{OneOfPairs("FATIRS_NO", "CARI_KODU", wanted)}));
    for (; !q.Eof(); q.Next()) {
        open.push_back({q.Fields(0).AsString(), q.Fields(1).AsString()});
        // The same value in each row: the server's number for this connection, by which Taken
        // finds the waybills later.
        connection = q.Fields(2).AsInteger();
    }
    QStringList missing;
    for (const TKey& key : wanted)
        if (std::ranges::find(open, key) == open.end())
            missing += key.number;

    q.RecSQL(Sql("Select L.FISNO, L.STHAR_ACIKLAMA, L.STOK_KODU, S.STOK_ADI, S.OLCU_BR1, L.INCKEYNO,"
                 " Case When L.L_YEDEK9 = -1 Then 1 Else 0 End,"
                 " Case When L.L_YEDEK9 = -1 Then L.STHAR_GCMIK2 Else L.STHAR_GCMIK End, L.YAPKOD"
                 " From TBLSTHAR L Left Join TBLSTSABIT S On S.STOK_KODU = L.STOK_KODU"
                 " Where L.SUBE_KODU = %1 And L.STHAR_FTIRSIP = %2 And %3 And (%4)"
                 " Order By L.FISNO, L.STHAR_ACIKLAMA, L.STHAR_MALFISK, L.SIRA",
        NeededSession().Branch(), AltFatKod[kind], SqlPiece{OneOfPairs("L.FISNO", "L.STHAR_ACIKLAMA", open)},
        SqlPiece{CountedLines()}));
    std::vector<TKey> taken;
    std::vector<std::unique_ptr<TCountedLine>> found;
    for (; !q.Eof(); q.Next()) {
        const auto text = [&](int field) { return q.Fields(field).AsString(); };
        const double quantity = q.Fields(7).AsFloat();
        found.push_back(std::make_unique<TCountedLine>(TCountedLine{.BelgeNo = text(0),
            .CariKodu = text(1),
            .StokKodu = text(2),
            .YapKod = text(8),
            .StokAdi = QString(text(3) + ' ' + text(8)).trimmed(),
            .Birim = text(4),
            .Miktar = quantity,
            .Kalan = quantity,
            .Inckeyno = q.Fields(5).AsInteger(),
            .Koli = q.Fields(6).AsInteger() == 1}));
        // Comparing with the last key is enough because the rows come ordered by number and
        // customer. A waybill without lines to count gets no key and so is not marked.
        if (const TKey key{text(0), text(1)}; taken.empty() || taken.back() != key)
            taken.push_back(key);
    }
    // Nothing has been written yet, and keys and lines still hold what they held before the call.
    if (found.empty())
        return missing;
    TXQuery().Execute(Sql("Update TBLFATUIRS Set KONTROLEDEN = %1, SURUM = Coalesce(SURUM, 0) + 1 Where %2 And %3",
        connection, SqlPiece{OfBranch(kind)}, SqlPiece{OneOfPairs("FATIRS_NO", "CARI_KODU", taken)}));
    whole.commit();
    // The members change only after the commit, so a failed Take leaves the earlier state in
    // place.
    keys = std::move(taken);
    lines = std::move(found);
    return missing;
}

bool TDepotControl::AnythingCounted() const
{
    return std::ranges::any_of(lines, [](const auto& line) { return line->Sayilan != 0; });
}

// How many pieces of the first unit go into one of what the barcode stands on.
static double PiecesPerCode(const QString& code, const QString& stock)
{
    TXQuery q;
    if (!q.RecSQL(TXQuery::SQLWithNoLock(Sql("Select B.I_YEDEK1, S.PAY_1, S.PAYDA_1, S.PAY2, S.PAYDA2 From TBLSTOKBAR B"
                                             " Join TBLSTSABIT S On S.STOK_KODU = B.STOK_KODU"
                                             " Where B.BARKOD = %1 And B.STOK_KODU = %2",
            code, stock))))
        return 1;
    // ratio is the place of the first of two columns: 1 for PAY_1 and PAYDA_1, 3 for PAY2 and
    // PAYDA2. With PAY_1 = 1 and PAYDA_1 = 12, a barcode on unit 2 stands for 12 / 1 = 12 pieces.
    // Another unit, or a zero in either column, gives 1.
    const int unit = q.Fields(0).AsInteger(), ratio = unit == 2 ? 1 : 3;
    const double units = q.Fields(ratio).AsFloat(), ofFirst = q.Fields(ratio + 1).AsFloat();
    return (unit == 2 || unit == 3) && units != 0 && ofFirst != 0 ? ofFirst / units : 1;
}

// Books the scan on the first line of the stock that has room for all of it; a scan is not split
// over lines. With two lines of 5 and 4 counted on the first, a scan of 2 would make 6 there and
// goes to the second. Negative pieces take back, but never below 0 on a line. row is set only when
// the result is Done.
TCount TDepotControl::Count(const QString& code, int pieces, int* row)
{
    const QString text = code.trimmed();
    const TStokBulunan goods = FindStokByBarkod(text);
    const auto isIt = [&](const auto& line) {
        // A barcode without YapKod fits any line of its stock, one with YapKod only the lines that
        // carry the same.
        return line->StokKodu == goods.StokKodu && (goods.YapKod.isEmpty() || line->YapKod == goods.YapKod);
    };
    if (!goods || std::ranges::none_of(lines, isIt))
        return TCount::UnknownStock;
    const double quantity = pieces * PiecesPerCode(text, goods.StokKodu);
    const int decimals = GetNDSVal()[ndstMiktar];
    // Both sides are rounded before they are compared, or a sum such as 0.1 + 0.2 would exceed a
    // line of 0.3.
    const auto rounded = [&](double value) { return RoundToDecimals(value, decimals); };
    for (size_t i = 0; i < lines.size(); i++) {
        TCountedLine& line = *lines[i];
        const double counted = line.Sayilan + quantity;
        if (!isIt(lines[i]) || rounded(counted) > rounded(line.Miktar) || rounded(counted) < 0)
            continue;
        // The sum is kept unrounded, so that rounding errors of many scans do not add up; only the
        // remainder is rounded.
        line.Sayilan = counted;
        line.Kalan = rounded(line.Miktar - counted);
        if (row)
            *row = int(i);
        return TCount::Done;
    }
    return TCount::NoRoom;
}

// ---- Serials

static TSeriKalemi SerialLineOf(TAltFat kind, const TCountedLine& line)
{
    TXQuery q;
    q.RecSQL(TXQuery::SQLWithNoLock(
        Sql("Select YAPKOD, DEPO_KODU, STHAR_TARIH From TBLSTHAR Where INCKEYNO = %1", line.Inckeyno)));
    // The quantity is the counted one, not the stored one, since that is how much the chosen
    // serials must cover.
    return {.StokKodu = line.StokKodu,
        .YapKod = q.Fields(0).AsString(),
        .Miktar = line.Sayilan,
        .Gc = QChar(AltFatGC[kind]),
        .Tarih = q.Fields(2).AsDateTime(),
        .Inckeyno = line.Inckeyno,
        .Depo = q.Fields(1).AsInteger()};
}

// False as soon as a line is left without serials for its count. Lines settled before that keep
// their choice, so the next call asks only for the rest.
bool TDepotControl::ChooseSerials(const std::function<void(const TSeriKalemi&, TSeriListesi&)>& ask)
{
    if (NeededSession().Company().SeriTakibi != 'E' || IsMiktarsizSeri())
        return true;
    const int decimals = GetNDSVal()[ndstMiktar];
    const auto cover = [&](const TSeriListesi& serials, const TCountedLine& line) {
        return RoundToDecimals(serials.Toplam(), decimals) == RoundToDecimals(line.Sayilan, decimals);
    };
    std::vector<TCountedLine*> missing;
    QList<int> lineKeys;
    for (const auto& line : lines) {
        if (line->Seriler && cover(*line->Seriler, *line))
            continue;  // he has told it before
        // The count has changed since the choice was made, so the old serials no longer add up to
        // it.
        line->Seriler.reset();
        // Nothing to choose here: parcels are left out, an uncounted line will be deleted, and a
        // line counted in full keeps its stored serials.
        if (line->Koli || line->Sayilan == 0 || line->Kalan == 0)
            continue;
        missing.push_back(line.get());
        lineKeys += line->Inckeyno;
    }
    const QHash<int, TSeriListesi> stored = lineKeys.isEmpty() ? QHash<int, TSeriListesi>() : LoadLineSerials(lineKeys);
    for (TCountedLine* line : missing) {
        TSeriListesi serials = stored.value(line->Inckeyno);
        if (serials.empty() || cover(serials, *line))
            continue;
        // A single record needs no question: of a lot of 10 with 7 counted, 7 remain.
        if (serials.size() == 1)  // a lot
            serials[0].Miktar = line->Sayilan;
        else
            ask(SerialLineOf(kind, *line), serials);
        if (!cover(serials, *line))
            return false;
        line->Seriler = std::make_shared<TSeriListesi>(std::move(serials));
    }
    return true;
}

// ---- The end of it

QString TDepotControl::Taken() const
{
    // The connection is part of the condition, so a waybill that somebody else has taken over
    // meanwhile is neither released nor marked as counted from here.
    return OfBranch(kind)
        + Sql(" And KONTROLEDEN = %1 And %2", connection, SqlPiece{OneOfPairs("FATIRS_NO", "CARI_KODU", keys)});
}

void TDepotControl::Release()
{
    // Keys and lines are dropped after the commit; if the update fails, the waybills are still
    // known and Release can be called again.
    if (!keys.empty()) {
        db::Transaction whole(Database());
        TXQuery().Execute(Sql(
            "Update TBLFATUIRS Set KONTROLEDEN = Null, SURUM = Coalesce(SURUM, 0) + 1 Where %1", SqlPiece{Taken()}));
        whole.commit();
    }
    keys.clear();
    lines.clear();
}

// The server may have lost us meanwhile, and let somebody else take them.
void TDepotControl::HoldWaybills() const
{
    TXQuery q;
    // Locks in the same order as Take. The rows stay held until Accept commits, so the mark cannot
    // change between this test and the corrections.
    q.RecSQL(Sql("Select FATIRS_NO, CARI_KODU From TBLFATUIRS Where %1 Order By FATIRS_NO, CARI_KODU For Update",
        SqlPiece{Taken()}));
    std::vector<TKey> ours;
    for (; !q.Eof(); q.Next())
        ours.push_back({q.Fields(0).AsString(), q.Fields(1).AsString()});
    for (const TKey& key : keys)
        if (std::ranges::find(ours, key) == ours.end())
            RaiseWarning(Msg(37301, "Waybill %1 is no longer yours to count").arg(key.number));
}

// Each waybill takes the orders, stocks and customers that it moves. Several of them would not do so in order.
void TDepotControl::HoldGoods() const
{
    // A single waybill has no others to be put in order with, so it takes its locks while it is
    // saved.
    if (Database().kind() != dtPostgreSQL || keys.size() < 2)
        return;
    StockLocks stocks;
    // The stocks of all waybills are gathered into one set of locks before the first waybill is
    // corrected; the customers follow, each named once.
    stocks.AddStored(Sql("sube_kodu = %1 and sthar_ftirsip = %2 and %3", NeededSession().Branch(), AltFatKod[kind],
        SqlPiece{OneOfPairs("fisno", "sthar_aciklama", keys)}));
    for (const QString& statement : stocks.Statements())
        Database().run(statement.toStdString());
    QStringList customers;
    for (const TKey& key : keys)
        customers += key.customer;
    customers.removeDuplicates();
    HoldCustomers(customers);
}

namespace {
// Brings one waybill from its stored state to the counted one. Load comes first, then Take for
// each of its lines, then Save; Document comes last, because it hands the document over and leaves
// none behind.
class TCountedWaybill {
public:
    TCountedWaybill(TAltFat kind, THataForm& errors)
        : errors(errors), number(&errors),
          document(std::make_unique<TGnlFat>(&errors, GetFatParam(kind), kind, false, nullptr))
    {}
    void Load(const QString& no, const QString& customer);
    void Take(const TCountedLine& counted);
    void Save();
    std::unique_ptr<TGnlFat> Document() { return std::move(document); }
private:
    // Throws with the waybill's number, the reason and whatever the document has reported to
    // errors. An empty reason is used where those reports say enough.
    [[noreturn]] void Refuse(const QString& reason)
    {
        RaiseWarning((document->Ust.FatIrs_No + ": " + reason + '\n' + errors.HataMesajiGetir()).trimmed());
    }
    void FitCells();
    void NeedChangeable();
    THataForm& errors;
    TFaturaDocNumber number;
    std::unique_ptr<TGnlFat> document;
    std::optional<TTakenCosts> costs;
    // gone holds lines of which nothing was counted, smaller those whose quantity changed,
    // including the contents of a parcel. FitCells reads the cells of the latter alone.
    QSet<int> gone, smaller;  // keys of lines
    bool mayChange = false;
};
}

void TCountedWaybill::Load(const QString& no, const QString& customer)
{
    if (!document->BulVeGetir(document->FAltFat, no, customer, true, false, false) || !document->KalemleriGetir(false))
        Refuse(Msg(37302, "The waybill could not be read."));
    // Built from the document as stored, so it has to come before Take changes any line; Save asks
    // it whether the costs must follow.
    costs.emplace(*document);
}

// Goods that were put into cells of the warehouse, or picked there: the cells keep theirs as far as the count goes.
void TCountedWaybill::FitCells()
{
    if (smaller.isEmpty())
        return;
    TXQuery q;
    q.RecSQL(Sql("Select STHARINC, HUCREKODU, GC, NETMIKTAR From TBLDEPHAR Where STHARINC In %1 Order By HUCREKODU",
        SqlPiece{KeyList(smaller.values())}));
    QHash<int, TCellMoves> cells;
    for (; !q.Eof(); q.Next())
        cells[q.Fields(0).AsInteger()].push_back(
            {q.Fields(1).AsString(), QChar(q.Fields(2).AsString() == "G" ? 'G' : 'C'), q.Fields(3).AsFloat()});
    for (const TGnlKalemPtr& line : document->FGnlKalemler.KlmList()) {
        const auto stored = cells.constFind(line->IncKeyNo);
        if (stored == cells.constEnd())
            continue;
        TCellMoves kept;
        // The cells are filled in the order of their codes until the new quantity is used up. With
        // 6 in A, 4 in B and 7 counted, A keeps 6 and B keeps 1; a cell left with 0 is dropped.
        double open = CellQuantityOf(*line);
        for (TCellMove move : *stored) {
            move.quantity = std::min(move.quantity, open);
            open = RoundToDecimals((long double)open - move.quantity, document->NDSVal[ndstMiktar]);
            if (move.quantity > 0)
                kept.push_back(move);
        }
        line->Hucreler = std::make_shared<TCellMoves>(std::move(kept));
    }
}

// What was sent is corrected in the entry form alone, which asks whoever may.
void TCountedWaybill::NeedChangeable()
{
    // The status is asked at the first change only, once for each waybill. A waybill that was
    // counted in full never gets here, so it is accepted even if it was sent.
    if (!std::exchange(mayChange, true) && !EfatDurumKontrol(*document, poChange).text.isEmpty())
        Refuse(Msg(37314, "It was sent as an e-waybill"));
}

void TCountedWaybill::Take(const TCountedLine& counted)
{
    const TKalemListesi& lines = document->FGnlKalemler.KlmList();
    const auto found = std::ranges::find(
        lines, counted.Inckeyno, [](const TGnlKalemPtr& line) { return line->IncKeyNo; });
    const QString changed = Msg(37303, "Another user changed the line of stock %1").arg(counted.StokKodu);
    if (found == lines.end())
        Refuse(changed);
    // The line is only noted here; Save removes it, once it is known whether anything of the
    // waybill is left.
    if (counted.Sayilan == 0) {
        NeedChangeable();
        gone += counted.Inckeyno;
        return;
    }
    TGnlKalem& line = **found;
    // References into the line, so the assignments below change the document itself. Parcels keep
    // their quantities in other fields than plain goods.
    double& sold = counted.Koli ? line.STra_GCMIK2 : line.STra_GCMIK;
    double& free = counted.Koli ? line.KKMalF : line.STra_MALFISK;
    const int decimals = document->NDSVal[ndstMiktar];
    // The stored quantity is what was sold plus what was free: 10 and 2 make 12, and the count is
    // held against 12.
    const TGoods stored{RoundToDecimals((long double)sold + free, decimals), free};
    const double quantity = RoundToDecimals(counted.Sayilan, decimals);
    // Count does not go beyond the quantity that Take read, so a larger count here means that the
    // line has become smaller since.
    if (quantity > stored.quantity)
        Refuse(changed);
    const TGoods now = GoodsAsCounted(stored, quantity);
    if (now == stored)
        return;
    NeedChangeable();
    const TGnlKalem before = line;
    free = now.free;
    // GoodsAsCounted decides how much of the count is free, and the rest is sold: 9 counted with 1
    // free leaves 8 sold.
    sold = RoundToDecimals((long double)now.quantity - now.free, decimals);
    line.Seriler = counted.Seriler;
    smaller += line.IncKeyNo;
    if (!counted.Koli)
        return;
    // The contents are fitted to the parcel with the help of its former state, hence the copy made
    // before the change. Their quantities may shrink too, so their cells must be fitted as well.
    FitContents(*document, line, before);
    for (const TGnlKalemPtr& part : lines)
        if (part->Koli_Inc == line.IncKeyNo)
            smaller += part->IncKeyNo;
}

void TCountedWaybill::Save()
{
    TGnlKalemler& lines = document->FGnlKalemler;
    const auto isGone = [&](const TGnlKalem& line) {
        // The contents of a parcel go with it: Koli_Inc holds the key of the parcel that a line
        // belongs to.
        return gone.contains(line.IncKeyNo) || gone.contains(line.Koli_Inc);
    };
    // With no line left the waybill is deleted as a whole instead of being saved empty.
    if (std::ranges::all_of(lines.KlmList(), [&](const TGnlKalemPtr& line) { return isGone(*line); })) {
        if (!document->Iptal(&number, true, false, false, fiDefault))
            Refuse(Msg(5160, "The document was not deleted:"));
        return;
    }
    // From the end backwards, so that a removal does not shift the lines still to be looked at.
    for (int i = lines.KalemAdedi() - 1; i >= 0; i--)
        if (isGone(*lines.GetKalem(i)) && !lines.KalemSil(i))
            Refuse({});
    // Cells are fitted after the removal, so only the remaining lines get them.
    FitCells();
    const TUstBilgiler before = document->EskiUst;
    RenewTotals(*document, before);
    // Totals are formed once more only if the costs did change. The quantities are summed after
    // that, and the save is told that the totals are already there.
    if (costs->Follow())
        document->ToplamOlustur({.first = false});
    SumQuantities(*document);
    if (!TrySaveMade(*document, {.road = Road::CountedWaybill, .number = &number, .hasTotals = true}))
        Refuse({});
}

std::unique_ptr<TGnlFat> TDepotControl::Correct(const TKey& key, THataForm& errors) const
{
    TCountedWaybill waybill(kind, errors);
    waybill.Load(key.number, key.customer);
    // Lines with nothing counted are passed on as well; that is how Take learns which ones have to
    // go.
    for (const auto& line : lines)
        if (line->BelgeNo == key.number && line->CariKodu == key.customer)
            waybill.Take(*line);
    waybill.Save();
    return waybill.Document();
}

void TDepotControl::Accept()
{
    // Declared before the documents, which hold a pointer to it, so it is destroyed after them.
    THataForm errors;
    std::vector<std::unique_ptr<TGnlFat>> documents;  // their mails follow the commit
    {
        const NoDialogScope noQuestions;  // while others wait for these goods
        db::Transaction whole(Database());
        // Ownership is checked before any goods are locked, and every lock of HoldGoods is taken
        // before the first correction. If one waybill is refused, none is changed.
        HoldWaybills();
        HoldGoods();
        for (const TKey& key : keys)
            documents.push_back(Correct(key, errors));
        // From here on OpenWaybills leaves these waybills out for good, whichever connections are
        // live.
        TXQuery().Execute(Sql("Update TBLFATUIRS Set KONTROLEDEN = %1 Where %2", kCounted, SqlPiece{Taken()}));
        whole.commit();
    }
    // Reached only after the commit: when something was refused, the count is still there and can
    // be accepted again.
    keys.clear();
    lines.clear();
}
