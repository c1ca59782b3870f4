// One line was typed, and several go into the document: its goods have sizes, or came on several days.
#include "module/invoice/document/links/billed/brought_goods.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/conditions/gifts.h"
#include "module/invoice/form/extras/line_variants.h"
#include "module/invoice/form/extras/own_fields.h"
#include "module/invoice/form/lines/line_store.h"
#include "module/invoice/form/lines/price_now.h"
#include "module/invoice/form/lines/typed_line.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/divided_line.h"
#include "module/invoice/lines/document_parcels.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/who_said.h"
using namespace line_editor;

// The first takes the place of the line that was corrected; the others have done nothing yet.
static void BeginAnew(TGnlKalem& line)
{
    line.IncKeyNo = line.IncKeyNo2 = line.KalemDetay.INCKEYNO = line.KalemDetay.REFINCKEYNO = 0;
    line.ForgetDeliveries();
    line.KalemFlag = {};
}

static void BeginOthersAnew(std::vector<TGnlKalem>& lines) { std::for_each(lines.begin() + 1, lines.end(), BeginAnew); }

// All are stored, or none: then the typed line stands in the editor again, for another try.
static void StoreForTyped(TGnlFatFrm& f, const TGnlKalem& typed, const std::function<void(TKarmaKoliForm&)>& store)
{
    TGnlKalem* const edited = f.KalemQ->State() == dsInsert ? nullptr : f.FAktifKalem;
    const TGnlKalem before = f.FEskiKalem;
    TKarmaKoliForm editor{typed.KoliStok ? f.FKalemEditeGirme : f.FEsnekTekKalem, f.FTranBaslatma, f.FGnlKalem,
        f.FEskiKalem, f.FAktifKalem, *f.KalemQ};
    try {
        store(editor);
    } catch (...) {
        if (edited) {
            *edited = before;
            ShowRefusedLine(f, typed, f.GnlFat->FGnlKalemler.KalemIndex(edited));
        }
        f.FGnlKalem = typed;
        if (f.KalemQ->State() == dsInsert)
            ShowLine(f, typed);
        throw;
    }
}

// 10 shirts were typed at 100, one more of them free: 5 in S, 3 in M and 2 in L. Each size has the price and the terms
// of its own quantity, unless somebody typed them. The free shirt was typed for all together, and goes with the first.
static std::vector<TGnlKalem> LinesOfSizes(
    TGnlFatFrm& f, const std::vector<TKombinasyonKalemRec>& sizes, const TGnlKalem& typed, const TGnlKalem& asPriced)
{
    // A currency that was chosen after the price names that of the first size.
    const bool atOwnPrice = !f.PriceNow->IsTyped(asPriced) || (typed.STra_DOVTIP && !f.PriceNow->IsTyped(typed)),
               freeGoodsTyped = FreeGoods(typed) != 0 && !f.Kosullar->HasFreeGoodsAsGiven(typed);
    TGnlKalem none = typed;  // without goods, and without what they had earned together
    Goods(none) = 0;
    f.Kosullar->FollowQuantity(none, typed);
    const std::vector<TVariantPrice> prices = f.Yapilar->Prices.PricesOf(sizes, typed, atOwnPrice);
    std::vector<TGnlKalem> lines(sizes.size(), none);
    for (size_t i = 0; i < lines.size(); i++) {
        TGnlKalem& line = lines[i];
        f.Yapilar->TakeCombination(sizes[i], prices[i], line);
        f.Kosullar->FollowQuantity(line, none);
        if (freeGoodsTyped)
            FreeGoods(line) = i == 0 ? FreeGoods(typed) : 0;
        if (typed.KoliStok) {  // each size holds goods of its own
            line.KoliFiyatHesapla = f.PriceNow->IsTyped(line);
            f.PriceNow->GiveReturnCost(line);
        }
        f.Sahalar->TakeLine(line);
        f.Gifts->NoteRelations(line, f.KalemQ->State() == dsInsert || i > 0);
    }
    ShareAmounts(*f.GnlFat, lines);
    return lines;
}

bool TGnlFatFrm::AddCombinationLines()
{
    if (!dbyapkod || dbyapkod->KombKalemler.empty())
        return false;
    const auto sizes = dbyapkod->KombKalemler;
    const bool isNew = KalemQ->State() == dsInsert;
    const TGnlKalem typed = LineToStore(*this);
    if (const QString refusal = Yapilar->QuantityRefusal(typed); !refusal.isEmpty()) {
        HataForm->Ekle(false, 0, 0, THataTip::htIkaz, refusal);
        throw ERefusedLine(Line->GoodsField());
    }
    const TGnlKalem asPriced = Yapilar->Prices.AsPriced(typed);  // before the window named the first
    std::vector<TGnlKalem> lines = LinesOfSizes(*this, sizes, typed, asPriced);
    auto chosenAgain = qScopeGuard([&] { dbyapkod->KombKalemler = sizes; });  // each row that is opened clears them
    StoreForTyped(*this, typed, [&](TKarmaKoliForm& editor) {
        Sources->TakeAsAgreed(lines, asPriced.Yapkod.isEmpty() ? typed : asPriced);
        if (!isNew)
            BeginOthersAnew(lines);
        if (!isNew || !Gifts->AddWithGifts(lines))
            StoreLinesTogether(*GnlFat, lines, SipAltFat, editor);
    });
    chosenAgain.dismiss();
    return true;
}

// Their costs go by the day on which they came.
bool TGnlFatFrm::DivideByDelivery(const TGnlKalem& typed)
{
    if (KalemQ->State() == dsInsert || !CameWithEInvoice(*GnlFat, FEskiKalem) || typed.KoliStok || typed.IsInParcel()
        || !typed.Irsaliyeno.isEmpty() || typed.Seriler || FreeGoods(typed) != 0)
        return false;
    TGnlKalem counted = typed;
    SettleUnit(*GnlFat, FEskiKalem, counted);
    if (WaitsForUnit(*GnlFat, counted))
        return false;
    const std::vector<TDelivery> came = PiecesByDelivery(*GnlFat, counted);
    if (came.size() < 2)
        return false;
    std::vector<TGnlKalem> lines(came.size(), counted);
    for (size_t i = 0; i < lines.size(); i++) {
        lines[i].STra_GCMIK = came[i].pieces;
        lines[i].DEPO_KODU = int16_t(came[i].warehouse);
    }
    BeginOthersAnew(lines);
    ShareAmounts(*GnlFat, lines);
    StoreForTyped(*this, typed, [&](TKarmaKoliForm& editor) { StoreLinesTogether(*GnlFat, lines, SipAltFat, editor); });
    return true;
}
