#include "module/invoice/document/conversion/order_lines.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"

static int BranchOf(const TGnlKalem& line)
{
    return line.Stra_SubeKodu >= 0 ? line.Stra_SubeKodu : NeededSession().Branch();
}
// Each branch delivers its own lines of an order for several branches.
bool OrderLines::IsOfAnotherBranch(const TGnlKalem& line) const { return BranchOf(line) != fat.FSube_Kodu; }

bool OrderLines::IsReserved(const TGnlFat& document, const TGnlKalem& line)
{
    return line.STra_SIP_TURU == 'S' && document.Prm.STOK_AYIR == 'E';
}

double OrderLines::Tolerance(const TGnlKalem& line)
{
    if (!fat.Prm.FAZTESORANKONT)
        return 0;
    if (!tolerances) {
        QStringList stocks;
        for (const TGnlKalemPtr& each : fat.FGnlKalemler.KlmList())
            stocks += each->STra_KOD;
        tolerances = GetFazTesOranlari(fat.FQuery2, fat.Ust.Cari.Kod, stocks, fat.Prm, target.Tarih);
    }
    return tolerances->value(line.STra_KOD);
}

// Where more than ordered may be delivered, the rest follows in pieces of at most one unit.
OrderLines::TOpen OrderLines::OpenOf(const TGnlKalem& line)
{
    TGnlKalem& l = const_cast<TGnlKalem&>(line);
    const auto open = [&](double held, double delivered) {
        const double rest = RoundQuantity(held - delivered);
        return rest > 0 || !fat.Prm.FAZTESORANKONT
            ? std::max(rest, 0.0)
            : std::clamp(held * (1 + Tolerance(line) / 100) - delivered, 0.0, 1.0);
    };
    return {open(Goods(l), line.TesMik), std::max(FreeGoods(l) - line.TesMFMik, 0.0)};
}

bool OrderLines::IsWatched(const TGnlKalem& line)
{
    const auto [place, isNew] = watched.try_emplace({line.DEPO_KODU, BranchOf(line)});
    if (isNew)
        place->second = GetDepoEksiBakiye(line.DEPO_KODU, fat.FQuery, BranchOf(line));
    return place->second;
}

double OrderLines::Balance(int index)
{
    if (balances.empty()) {
        std::vector<TBakiyeSorgusu> questions;
        for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
            questions.push_back({.StokKod = line->STra_KOD,
                .YapKod = line->Yapkod,
                .SubeKod = BranchOf(*line),
                .DepoKod = line->DEPO_KODU,
                .StokAyirma = IsReserved(fat, *line),
                .Tarih = fat.Prm.TarihselBakiye == 'E' ? target.Tarih : QDateTime()});
        balances = StokBakiyeleriGetir(fat.FQuery2, questions);
        pools.emplace(fat.FSube_Kodu);
    }
    return balances.at(size_t(index));
}

void OrderLines::FitToStock(int index)
{
    TGnlKalem& line = *fat.FGnlKalemler.GetKalem(index);
    const TOpen open = OpenOf(line);
    if (fat.Prm.SIPTE_STOK_KONT != 'E' || line.KoliStok || IsHizmetKodu(line.STra_KOD) || IsOfAnotherBranch(line)
        || line.STra_HTUR == 'K' || open.goods + open.free <= 0 || !IsWatched(line))
        return;
    // Goods that are kept for orders are not there for the lines without such a claim.
    double left = Balance(index);
    const bool variants = NeededSession().Company().EsnekYap;
    for (int i = 0; i < index; i++) {
        const TGnlKalem& earlier = *fat.FGnlKalemler.GetKalem(i);
        if (earlier.STra_KOD == line.STra_KOD && pools->FirstOf(earlier.DEPO_KODU) == pools->FirstOf(line.DEPO_KODU)
            && (!variants || earlier.Yapkod == line.Yapkod) && !earlier.KalemFlag.contains(kfSil)
            && (IsReserved(fat, line) || !IsReserved(fat, earlier))) {
            const TOpen taken = OpenOf(earlier);
            left -= taken.goods + taken.free;
        }
    }
    const int decimals = fat.NDSVal[ndstMiktar];
    const double missing = RoundToDecimals((long double)open.goods + open.free - left, decimals);
    if (missing <= 0)
        return;
    if (fat.Prm.EKSI_BAKIYE_GOSTERIM == 'E' && fat.FHata)
        fat.FHata->Ekle(true, 0, 0, THataTip::htAcik,
            Msg(1728, "Stock:") + ' ' + line.STra_KOD + "\r\n" + FormatAmount(missing, {.decimals = decimals})
                + " Eksi bakiye");
    const double goods = std::clamp(left, 0.0, open.goods);
    TakePieces(line, goods, std::clamp(left - goods, 0.0, open.free));
    line.TesMik = line.TesMFMik = 0;
    DropParcel(line);  // it is not delivered in part
}

void OrderLines::DropParcel(const TGnlKalem& line)
{
    const int parcel = line.Koli_Inc;
    if (!IsGeneralParamOn() || parcel <= 0)
        return;
    for (const TGnlKalemPtr& each : fat.FGnlKalemler.KlmList())
        if (each->Koli_Inc == parcel || each->IncKeyNo == parcel)
            each->KalemFlag += kfSil;
}

void OrderLines::DropWhenDelivered(int index)
{
    TGnlKalem& line = *fat.FGnlKalemler.GetKalem(index);
    const TOpen open = OpenOf(line);
    if (line.STra_HTUR != 'K' && !IsOfAnotherBranch(line) && (open.goods > 0 || open.free > 0))  // K: closed
        return;
    line.KalemFlag += kfSil;
    DropParcel(line);
}

void OrderLines::TakeOpenPart(TGnlKalem& line)
{
    const TOpen open = OpenOf(line);
    TakePieces(line, open.goods, open.free);
    line.ForgetDeliveries();
}

// Goods that wait on a dispatch order are not delivered, but they are not the order's to deliver any more.
static QString WaitingDispatches(TXQuery& q, const QStringList& orders)
{
    QStringList dispatches;
    for (q.RecSQL(Sql("Select Distinct BELGENO From TBLSEVKTRA Where TIP = 1 And SIPNO In %1 And "
                      "KSF_SEVKYUKKALMIKGETIR(SIPNO, SIPKONT, 1) > 0 Order By BELGENO",
             orders));
         !q.Eof(); q.Next())
        dispatches += q.Fields(0).AsString();
    return dispatches.isEmpty()
        ? QString()
        : "\r\n" + Msg(32837, "Its goods wait on the dispatch order %1").arg(dispatches.join(", "));
}

std::vector<TUstBilgiler> OrderLines::RemoveMarked()
{
    QStringList read;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        read += line->STra_FATIRSNO;
    fat.FGnlKalemler.KalemleriSil(kfSil);
    std::vector<TUstBilgiler> orders;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        if (std::ranges::any_of(
                orders, [&](const TUstBilgiler& order) { return order.FatIrs_No == line->STra_FATIRSNO; }))
            continue;
        TUstBilgiler& order = orders.emplace_back();
        order.FtIrSip = fat.Ust.FtIrSip;
        order.FatIrs_No = line->STra_FATIRSNO;
        order.Cari.Kod = line->STra_ACIK.trimmed();
        order.Tarih = line->STra_TAR;
    }
    if (orders.empty() && fat.FHata)
        fat.FHata->Ekle(false, 0, 0, THataTip::htAcik,
            Msg(1479, "Nothing is left to deliver of the order.") + WaitingDispatches(fat.FQuery2, read) + "\r\n"
                + Msg(1480, "No document was made."));
    return orders;
}

std::optional<TEmptyLines> EmptyLinesOf(TGnlFat& document, QStringList stocks, uint8_t priceList, bool checked)
{
    stocks.removeDuplicates();
    TXQuery cards;
    cards.RecSQL(Bind("Select S.*, (Select Top 1 KILIT From CARISTOK K Where K.STOK_KODU = S.STOK_KODU"
                      " And K.CARI_KOD = %1 Order By BASTAR Desc) CARISTOKKILIT From FATURASTSABIT S"
                      " Where S.STOK_KODU = Any(%2::text[])",
        document.Ust.Cari.Kod, ArrayCell(stocks)));
    TEmptyLines lines;
    for (; !cards.Eof(); cards.Next()) {
        const QString stock = cards.FieldByName("STOK_KODU").AsString();
        if (!document.KalemBulVeGetir(stock, priceList, checked, lines[stock], &cards))
            return std::nullopt;
        if (document.IsDepoBelgesi())
            lines[stock].STra_KDV = 0;
    }
    return lines;
}
