// Whether there is enough of what a line takes.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/lines/line_store.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/stock_reads.h"
using namespace line_editor;

// Judges whether the stock can bear a line, both for goods it takes and for a receipt that now
// brings less. CheckBalance starts the parts; the first two work out the balance to be expected
// and pass it to NegativeBalance, which warns or refuses, while the last compares an ordered
// quantity with what is there. BalanceOf supplies the balance without goods promised to unstored
// lines, and TakenBefore gives back what the line took earlier, so that its own goods are not
// counted twice.
bool LineStore::WatchesBalance(int depot, int branch) const
{
    return f.Feed->Once(
        QString("watched %1 %2").arg(depot).arg(branch), [&] { return GetDepoEksiBakiye(depot, *f.Query2, branch); });
}

// Rounds the balance itself, so callers pass the bare difference. At 2 decimals -0.001 becomes 0
// and raises nothing.
void LineStore::NegativeBalance(long double balance, int branch, bool stops) const
{
    const double left = RoundToDecimals(balance, document.NDSVal[ndstMiktar]);
    if (left >= 0)
        return;
    // stops is the caller's say. When false, the shortage is only listed, whatever the settings
    // and the warehouse demand.
    const bool forbidden = stops && prm.EKSIDE_CIKMA == 'E' && NeededSession().Company().LocalDepo != 'H'
        && IsDepoEksiBakiyeE(line.DEPO_KODU, *f.Query2, branch);
    const QString text = Msg(1728, "Stock:") + ' ' + line.STra_KOD + "\r\n"
        + FormatNDSValue(left, document.NDSVal[ndstMiktar]) + ' ' + Msg(1729, "is left in stock: the balance becomes");
    if (forbidden)
        Refuse(text, f.Miktar);
    f.HataForm->Ekle(false, 0, 0, THataTip::htAcik, text);
}

double StoredGoods(TGnlFatFrm& f, const char* goods, double typed)
{
    const int key = f.FEskiKalem.IncKeyNo;
    if (key <= 0 || f.FEskiKalem.KoliStok || !f.GnlFat->Onaylandimi())
        return typed;
    // Shared reads take the place of a query of its own; a key they do not hold falls back to the
    // typed value.
    if (TSharedReads* shared = f.Feed->SharedReads())
        return shared->Stored(goods, key).value_or(typed);
    return f.Query2->RecSQL(Sql("Select %1 From %2 Where INCKEYNO = %3", SqlPiece{goods},
               SqlPiece{KalemTablosu(f.GnlFat->FAltFat)}, key))
        ? f.Query2->Fields(0).AsFloat()
        : typed;
}

std::optional<TStoredMovement> StoredMovement(TGnlFatFrm& f, int key)
{
    TSharedReads* const shared = f.Feed->SharedReads();
    return shared ? shared->Movement(key) : ReadStoredMovement(*f.Query2, key);
}

double TakenBefore(TGnlFatFrm& f, bool newLine, const QString& stock, const QString& variant, int depot)
{
    const TGnlKalem& old = f.FEskiKalem;
    if (IsOrder(f.AltFat) || IsRequestOrOffer(f.AltFat))  // only what was delivered of them has left
        return !newLine && old.STra_KOD == stock && old.Yapkod == variant && old.DEPO_KODU == depot
            ? old.Delivered()
            : 0;
    // A new line has no movement of its own, yet the goods of deleted lines are still added below,
    // as the stored balance may count them as gone.
    const auto row = newLine ? std::nullopt : StoredMovement(f, old.IncKeyNo);
    return (row && row->In(stock, variant, depot) ? row->goods : 0)
        + TakenByDeletedLines(*f.GnlFat, *f.Query2, stock, variant, depot);
}

static const TSpecialParam ordersWatchStock{
    "FATURA", "EKSIBAKIYEKONTROL", 43819, "Customers' orders, requests and offers are checked for negative"};

// Without what other lines will take that have no row yet.
long double LineStore::BalanceOf(const QString& stock, const QString& variant, int depot, int branch) const
{
    const TGnlKalemler& lines = document.FGnlKalemler;
    const bool reserved = f.Balance->IsReserved(line.STra_SIP_TURU);
    long double waiting = 0;
    // GoesOut is tested in here, so for a receipt nothing is waiting and the balance is returned
    // whole.
    for (const TGnlKalemPtr& other : lines.KlmList())
        if (GoesOut(kind) && other->IncKeyNo <= 0 && (isNew || other.get() != f.FAktifKalem) && other->STra_KOD == stock
            && other->Yapkod == variant && other->DEPO_KODU == depot)
            waiting += lines.GCMFMik(*other);
    if (TSharedReads* shared = f.Feed->SharedReads())
        return shared->Balance(stock, variant, branch, depot, reserved) - waiting;
    return document.KalemBakiye(
               f.LinesAreStored(), *f.Query2, stock, branch, depot, variant, reserved, prm.TarihselBakiye == 'E')
        - waiting;
}

long double LineStore::ThereForIt(int branch) const
{
    // With 5 in stock and 10 taken before by this line, 15 are there for it.
    return BalanceOf(line.STra_KOD, line.Yapkod, line.DEPO_KODU, branch)
        + TakenBefore(f, isNew, line.STra_KOD, line.Yapkod, line.DEPO_KODU);
}

void LineStore::CheckBalance() const
{
    // The setting governs only the first two checks; ordered goods have their own switch.
    if (prm.EKSI_BAKIYE_GOSTERIM == 'E') {
        CheckWhatGoesOut();
        CheckWhatCameLess();
    }
    CheckOrderedGoods();
}

void LineStore::CheckWhatGoesOut() const
{
    const int branch = NeededSession().Branch();
    const bool scanned = f.FlagBarkod && prm.BarkodluIslem == 'E',
               orderOrOffer = OneOf(kind, {afSSip, afSatTalep, afSatTeklif});
    // The cheap tests stand first, so the warehouse is asked about only if a shortage would
    // matter.
    if (GoesOut(kind) && (prm.EKSIDE_CIKMA == 'E' || f.ParamFlagSet() || scanned)
        && (!orderOrOffer || ordersWatchStock.IsOn()) && !f.Balance->SharesBalance()
        && WatchesBalance(line.DEPO_KODU, branch))
        NegativeBalance(ThereForIt(branch) - line.STra_GCMIK - line.STra_MALFISK, branch, !orderOrOffer);
}

// A receipt that shrinks or moves may leave too little for what went out since. What has not arrived is not taken back.
void LineStore::CheckWhatCameLess() const
{
    if (isNew || prm.EKSIDE_CIKMA != 'E' || !OneOf(header.FtIrSip, {afAFat, afAIrs, afDepo, afLokalDepo, afAmbarG})
        || !GetCachedParamQuery(PRM_STOK)->IsOn("GIR_IPT_EKSIBAKIYEKONTROL"))
        return;
    const bool transfer = IsTransfer(header.FtIrSip);
    const int branch = transfer ? -1 : NeededSession().Branch(), depot = transfer ? line.Gir_Depo_Kodu : line.DEPO_KODU;
    const auto row = StoredMovement(f, transfer ? f.FEskiKalem.IncKeyNo2 : f.FEskiKalem.IncKeyNo);
    // Without a stored receipt there is nothing that could shrink.
    if (!row)
        return;
    // The balance still holds the old receipt, so its goods come off and what stays is put back: 4
    // in stock, 10 before and 8 now leave 2. Raising a receipt needs no check.
    const double stays = row->In(line.STra_KOD, line.Yapkod, depot) ? line.STra_GCMIK + line.STra_MALFISK : 0;
    if (stays < row->goods && WatchesBalance(row->depot, branch))
        NegativeBalance(BalanceOf(row->stock, row->variant, row->depot, branch) - row->goods + stays, branch, true);
}

void LineStore::CheckOrderedGoods() const
{
    // Goods set aside for the order are exempt, since STOK_AYIR handles them apart from the free
    // stock.
    const bool setAside = line.STra_SIP_TURU == 'S' && prm.STOK_AYIR == 'E';
    if (line.STra_SIPNUM.isEmpty() || prm.SIPTE_STOK_KONT != 'E' || !OneOf(kind, {afSFat, afSIrs, afDepo}) || setAside
        || !WatchesBalance(line.DEPO_KODU, line.Stra_SubeKodu))
        return;
    // Rounded to the decimals of quantities first, so a quantity equal to the stock is not refused
    // over a tiny remainder.
    const double most = RoundToDecimals(ThereForIt(header.Sube), document.NDSVal[ndstMiktar]);
    if (line.STra_GCMIK > most)
        Refuse(Msg(1734, "Quantity in the warehouse:") + ' ' + FormatAmount(most) + "\r\n"
                + Msg(1735, "The quantity entered is larger."),
            f.Miktar);
}
