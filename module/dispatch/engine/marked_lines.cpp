// Many lines of a shipping order at once, from the rows that the user marked.
#include "module/core/diagnostics/operation_log.h"
#include "module/core/settings/shared_params.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/engine/notices.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/dispatch/rules/measures.h"
#include "module/dispatch/rules/risk.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/stock/balance.h"
#include <map>

namespace {
// Turns marked source lines into lines of one shipping or loading order. The constructor locks the
// totals and reads the balances, and Build then checks the sources one by one and cuts them to the
// stock. `balances` is the shared state: what one line takes is gone for the next of the same
// place. An object serves for one Build, inside the transaction that writes the lines.
class TMarkedLines {
public:
    TMarkedLines(const TShippingOrder& order, std::vector<TSourceLine> marked);
    std::vector<TSevkTra> Build(int firstNumber, TRiskListesi& risk, bool cumulative, TAddedLines& result);

private:
    // Stock, variant, first warehouse of the pool, and whether an order keeps the goods: what others keep is not there
    // for the rest.
    using TPlace = std::tuple<QString, QString, int, bool>;
    TPlace PlaceOf(const TSevkTra& line) const
    {
        return {line.STOKKODU, line.YAPKOD, pools.FirstOf(line.DEPO), line.Ayrilmis};
    }
    void LockTotals() const;
    void ReadBalances();
    bool IsWatched(int warehouse);
    bool TakeOpenPart(TSourceLine& source) const;
    bool FitToStock(TSevkTra& line);
    void Allocate(std::vector<TSevkTra>& built);

    const TShippingOrder& order;
    std::vector<TSourceLine> sources;
    const bool checksBalance, setsAside;
    const TWarehousePools pools{NeededSession().Branch()};
    std::map<TPlace, double> balances;
    std::map<int, bool> watched;
    std::optional<TStockMeasures> measures;
};
}

TMarkedLines::TMarkedLines(const TShippingOrder& order, std::vector<TSourceLine> marked)
    : order(order), sources(std::move(marked)), checksBalance(ChecksStockBalance(order.Tip, order.Prm)),
      setsAside(SetsGoodsAside(order.Tip))
{
    // The lock comes before the read. Otherwise another user could set the same goods aside
    // between the two, and the balances would be out of date.
    if (setsAside)
        LockTotals();
    if (checksBalance || setsAside)
        ReadBalances();
}

void TMarkedLines::LockTotals() const
{
    std::vector<TSevkTra> lines;
    for (const TSourceLine& source : sources)
        lines.push_back(source.line);
    LockStockTotals(lines);
}

void TMarkedLines::ReadBalances()
{
    QStringList stocks;
    std::vector<TBakiyeSorgusu> questions;
    for (const TSourceLine& source : sources) {
        stocks += source.line.STOKKODU;
        questions.push_back({.StokKod = source.line.STOKKODU,
            .YapKod = source.line.YAPKOD,
            .SubeKod = NeededSession().Branch(),
            .DepoKod = source.line.DEPO,
            .SiparisAyirma = source.line.Ayrilmis,
            .SevkAyirma = !RespectsGoodsSetAside(order.Tip),
            .Tarih = order.Prm.TarihselBakiye == 'E' ? order.Ust.TARIH : QDateTime()});
    }
    TXQuery q;
    const std::vector<double> answers = StokBakiyeleriGetir(q, questions);
    // Sources of the same place write to one entry, so it holds the balance once and not a sum.
    for (size_t i = 0; i < sources.size(); i++)
        balances[PlaceOf(sources[i].line)] = answers[i];
    // FitToStock uses `measures` without asking whether it is there. It can, because it returns
    // earlier when checksBalance is off.
    if (checksBalance)
        measures.emplace(stocks);
}

bool TMarkedLines::IsWatched(int warehouse)
{
    const auto [known, fresh] = watched.try_emplace(warehouse);
    // The query runs once for each warehouse, however many lines name it.
    if (fresh) {
        TXQuery q;
        known->second = GetDepoEksiBakiye(warehouse, q, NeededSession().Branch());
    }
    return known->second;
}

// An order line that is used up still gives one unit of its over-delivery, for the user to correct.
bool TMarkedLines::TakeOpenPart(TSourceLine& source) const
{
    // With 100 ordered, a rate of 5 and 100 taken, 5 more are allowed and the line gets 1. With
    // 104.6 taken it gets the remaining 0.4, and with 105 nothing, so it counts as not open.
    if (source.line.MIKTAR <= 0 && order.Tip == stSevk && order.Prm.FAZTESORANKONT)
        source.line.MIKTAR = std::min(
            RoundToDecimals(source.quantity * (100.0L + source.rate) / 100 - source.taken, 8), 1.0);
    return source.open && source.line.MIKTAR > 0;
}

// False: the line is left out. Otherwise it is written, also when nothing of it is left.
bool TMarkedLines::FitToStock(TSevkTra& line)
{
    if (!checksBalance || !IsWatched(line.DEPO))
        return true;
    double& balance = balances[PlaceOf(line)];
    // With NothingBeyondStock a line that asks for too much is dropped whole. Without it the line
    // is cut to what is there.
    if (Exceeds(line.MIKTAR, balance) && NothingBeyondStock.IsOn())
        return false;
    const double ratio = measures->Ratio(line.STOKKODU, order.Tip == stSevk ? 1 : line.OlcuBr);
    const TQuantity cut = CutToWholeUnits({line.MIKTAR, line.MALFISK}, balance, ratio);
    CutTo(cut, line);
    // A loading order takes its goods from the balance at once, in the order of the marked rows.
    // For stSevk this is left to Allocate, which must first sort the lines; taking them here too
    // would count them twice.
    if (setsAside && order.Tip == stYukleme)
        balance -= cut.all;
    return true;
}

static const TSpecialParam dispatchCustomerOrder{"SEVKYUKLEME", "SIPREZCASABITSORT", 44315,
    "Columns of the customer's card, with ; between them, by which", TSpecialParam::Text};

// The values of the customer's card by which the company ranks those who want the same stock on the same day.
static QHash<QString, QString> CustomerRanks(const std::vector<TSevkTra>& lines)
{
    QHash<QString, QString> ranks;
    const QStringList columns = ColumnsOfSetting(dispatchCustomerOrder, "TBLCASABIT");
    // Without such columns all customers rank alike, and Allocate goes by stock and day alone.
    if (columns.isEmpty())
        return ranks;
    QStringList customers;
    for (const TSevkTra& line : lines)
        customers += line.TESCARI;
    customers.removeDuplicates();
    TXQuery q;
    q.RecSQL(
        Sql("Select CARI_KOD RANKED, %1 From TBLCASABIT Where CARI_KOD In %2", SqlPiece{columns.join(',')}, customers));
    // The values are compared as text, so they are padded to 50 places: 9 then comes before 10.
    // The equal width also makes the first column decide before the second one. Field 0 is the
    // customer and takes no part.
    for (; !q.Eof(); q.Next())
        for (int column = 1; column < q.FieldCount(); column++)
            ranks[q.Fields(0).AsString()] += PadLeftChar(q.Fields(column).AsString(), 50, '0');
    return ranks;
}

// The stock goes to the earliest delivery first.
void TMarkedLines::Allocate(std::vector<TSevkTra>& built)
{
    const QHash<QString, QString> ranks = CustomerRanks(built);
    // Lines that are equal in stock, day and rank keep the order in which they were marked. SIRA
    // was given before, so sorting changes who gets goods first but not the line numbers.
    std::ranges::stable_sort(built, {},
        [&](const TSevkTra& line) { return std::tuple(line.STOKKODU, line.TesTar.date(), ranks.value(line.TESCARI)); });
    for (TSevkTra& line : built) {
        if (!IsWatched(line.DEPO))
            continue;
        double& balance = balances[PlaceOf(line)];
        const TQuantity share = AllocateFrom({line.MIKTAR, line.MALFISK}, balance);
        CutTo(share, line);
        // The next line of the same place sees only the rest: a balance of 10 and a share of 6
        // leave 4. Lines of warehouses that are not watched keep their quantity and take nothing
        // from it.
        balance -= share.all;
    }
}

std::vector<TSevkTra> TMarkedLines::Build(int firstNumber, TRiskListesi& risk, bool cumulative, TAddedLines& result)
{
    std::vector<TSevkTra> built;
    QSet<QString> openOrders;
    for (TSourceLine& source : sources) {
        TSevkTra& line = source.line;
        if (!TakeOpenPart(source)) {
            result.notOpen += cumulative ? line.SIPNO : QString("%1 / %2").arg(line.SIPNO).arg(line.SIPKONT);
            continue;
        }
        openOrders += line.SIPNO;
        const bool hasAmount = order.Tip == stSevk && !cumulative;
        // Worked out before FitToStock can cut the line, so the risk is asked about the whole open
        // quantity. Loading orders and cumulative lines go in with 0.
        const double amount = hasAmount ? GetSipKalemTutar(source.price, source.vat, line.MIKTAR) : 0;
        if (!FitToStock(line)) {
            result.notInStock += line.STOKKODU;
            continue;
        }
        if (risk.CariRiskAsildi(source.customer, amount)) {
            result.risky.push_back({source.customer, amount});
            continue;
        }
        if (cumulative)
            line.TESCARI = source.headerDeliveryCustomer;
        // Counts only accepted lines, so those left out make no gaps: from 5 on, with two built,
        // the next one is 7.
        line.SIRA = firstNumber + int(built.size());
        built.push_back(line);
    }
    if (setsAside && order.Tip == stSevk)
        Allocate(built);
    result.notInStock.removeDuplicates();
    result.notOpen.removeDuplicates();
    // Matters for cumulative lines, whose entries are bare order numbers: an order with one
    // used-up line and one open line is not reported. Entries such as "A1 / 2" match no order
    // number and stay.
    result.notOpen.removeIf([&](const QString& number) { return openOrders.contains(number); });  // only a part of it
    return built;
}

TAddedLines TShippingOrder::AddLines(const std::vector<int>& sources, TRiskListesi& risk, bool cumulative)
{
    TAddedLines result;
    int first = 0;
    Write([&] {
        // The header is locked before the next number is read, so that two users who add to the
        // same order do not get the same line numbers.
        LockOrStoreHeader();
        first = NextLineNumber();
        TMarkedLines marked(*this, ReadSourceLines(Tip, Prm, sources, true));
        const std::vector<TSevkTra> built = marked.Build(first, risk, cumulative, result);
        result.written = int(built.size());
        if (!built.empty())
            InsertLines(built);
        else if (first == 1)  // no header stays without a line, in the caller's transaction either
            TXQuery().Execute("Delete From TBLSEVKMAS Where " + Where());
        return !built.empty();
    });
    if (result.written == 0)
        return result;

    WriteInternalLog("TBLSEVKTRA",
        Ust.BELGENO + (Tip == stSevk ? " numaralı sevk belgesi oluşturuldu" : " numaralı yükleme belgesi oluşturuldu"));
    TShippingNotice notice{Tip, TShippingDeed::Created, Ust, lines, {}};
    if (Tip == stSevk)  // a loading order is told of as a whole
        std::erase_if(notice.lines, [&](const TSevkTra& line) { return line.SIRA < first; });
    SevkYukBildirimGonder(notice);
    return result;
}
