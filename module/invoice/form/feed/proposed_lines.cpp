// Lines that another window or engine proposes: of other documents, of a recipe, of the master production plan; and
// new values for many lines.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/dialogs/lines/priority_dialog.h"
#include "module/invoice/document/conversion/transport_terms.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/line_proposals.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/extras/line_variants.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/form/menus/shared_rules.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/stock/reservations.h"

// The proposals go both ways: the caller may fill in what the screen needs, and the screen leaves
// its choice there. On false the callers stop before they add or change a line. The line is passed
// only by those who ask about one typed stock.
static bool AskProposals(TMenuContext& d, TDocScreen screen, TLineProposals& proposals, TGnlKalem* line = nullptr)
{
    return OpenScreen(screen, {.owner = &d.form, .document = d.document, .line = line, .proposals = &proposals});
}

// For values that may only replace something when they are there: an empty code leaves what the
// row already holds, while a plain Set would clear it.
static void SetGiven(const TEditedRow& row, const char* column, const QString& code)
{
    if (!code.isEmpty())
        row.Set(column, code);
}

// ---- Lines of other documents

static void TakePickedValues(TMenuContext& d, const TEditedRow& row, const THizliKalemKayit& picked)
{
    const TG_VClass& company = NeededSession().Company();
    if (d.form.stra_PlasKod)
        SetGiven(row, "PLASIYER_KODU", picked.fPlasiyerKod);
    // Written even when the picked code is empty, but only if the header has a condition as well.
    if (d.prm.satirbazikosul == 'E' && !d.header.KosulKodu.isEmpty())
        row.Set("KOSULKODU", picked.fKosulKod);
    if (d.prm.RefSor == 'E')
        row.Set("S_YEDEK1", picked.fRefKod);
    if (d.form.Proje)
        SetGiven(row, "PROJE_KODU", picked.fProjeKod);
    // The warehouse of the picked line goes first, then that of the header. If both are 0 the row
    // keeps its own.
    if (const int depot = picked.fDepoKod ? picked.fDepoKod : d.header.TopDepo; depot && company.LocalDepo == 'E')
        row.Set("DEPO_KODU", depot);
    if (picked.fGDepoKod && d.form.GDKod)
        row.Set("I_YEDEK8", picked.fGDepoKod);
    // A rate of 0 counts as not given, and a document whose rates are free takes none.
    if (picked.fKdvOran > 0 && !TVatRates(d.document).AreFree())
        row.Set("STHAR_KDV", picked.fKdvOran);
    if (company.EsnekYap)
        d.form.Line->SetVariant(picked.fYapKod);
    d.form.Feed->TakePrice(picked.fFiyat);
}

// Where a stock may stand once, the list ends before the first that is there.
static void FetchLines(TMenuContext& d)
{
    TLineProposals proposals;
    if (!d.form.LeaveLine() || !AskProposals(d, TDocScreen::LinesOfOthers, proposals))
        return;
    std::vector<TFedLine> lines;
    QSet<QString> stocks = d.form.Feed->StocksNotToRepeat();
    for (const THizliKalemKayit& picked : proposals.picked) {
        // For picked stocks A, B, A, C with the setting on, only A and B are added. The message
        // below follows from the count, 2 of 4.
        if (stocks.contains(picked.fStokKodu))
            break;
        if (d.prm.TekrarliStokKodu == 'E')
            stocks += picked.fStokKodu;
        // The function keeps references to the picked record and to d, so proposals has to outlive
        // the call of Add.
        lines.push_back({.stock = picked.fStokKodu,
            .quantity = picked.fMiktar,
            .overwrite = [&](const TEditedRow& row) { TakePickedValues(d, row, picked); }});
    }
    if (d.form.Feed->Add(lines) && lines.size() < proposals.picked.size())
        ShowMessageDialog(Msg(-6729, "A stock may stand once in the document."), mkNotice);
}

// ---- New values for many lines

// The contents of a parcel follow it.
static void UpdateLines(TMenuContext& d)
{
    if (!d.form.LeaveLine())
        return;
    const TKalemListesi& lines = d.document.FGnlKalemler.KlmList();
    TLineProposals proposals;
    // Works on a copy, so the document keeps its quantities while the window is open. Only lines
    // for which GiveBackTurnover returns true get an entry; it holds the quantity that the copy
    // has afterwards.
    for (const TGnlKalemPtr& line : lines)
        if (TGnlKalem whole = *line; d.form.Kosullar->GiveBackTurnover(whole))
            proposals.typedQuantities[line->Sira] = whole.STra_GCMIK;
    if (!AskProposals(d, TDocScreen::BulkUpdate, proposals))
        return;
    std::vector<std::pair<int, TGnlKalem>> changed;
    for (TKalemData& data : proposals.changed) {
        // The window names a line by its Sira, not by its place in the list. One that is no longer
        // found is passed over.
        const auto line = std::ranges::find(lines, data.FSira, [](const TGnlKalemPtr& each) { return each->Sira; });
        if (line == lines.end() || (*line)->IsInParcel())
            continue;
        // The change is prepared on a copy, together with the place of the line; the document
        // itself is changed by ChangeLines at the end.
        TGnlKalem& wanted = changed.emplace_back(int(line - lines.begin()), **line).second;
        // Compares with what the window was given, not with what the line holds. If a line of 8
        // was shown as 10 and comes back as 10, it keeps its 8. If it comes back as 12, the
        // turnover is given back first and 12 is put in. Lines without an entry are compared with
        // their own quantity.
        if (data.FMiktar == proposals.typedQuantities.value(data.FSira, wanted.STra_GCMIK))
            data.FMiktar = wanted.STra_GCMIK;
        else  // the budget is asked again
            d.form.Kosullar->GiveBackTurnover(wanted);
        data.PutInto(wanted);
    }
    d.form.Feed->ChangeLines(changed);
}

// ---- What recipes and plans share

// Tells what is missing in the warehouse. The balance where the company delivers no more than it has.
static double QuantityInStock(TMenuContext& d, const QString& stock, const QString& variant, int depot, double wanted)
{
    // The balance is read only if at least one of the two settings is 'E'.
    if (d.prm.EKSI_BAKIYE_GOSTERIM != 'E' && d.prm.EKSIDE_CIKMA != 'E')
        return wanted;
    const double balance = d.document.KalemBakiye(
        false, *d.form.Query2, stock, NeededSession().Branch(), depot, variant, false, false);
    if (wanted <= balance)
        return wanted;
    // The message only goes into the list here; the callers run Kontrol once they have asked for
    // every stock. With 10 wanted and a balance of 4 it names -6.
    d.form.HataForm->Ekle(false, 0, 0, THataTip::htAcik,
        Msg(1728, "Stock:") + ' ' + stock + "\r\n"
            + FormatAmount(balance - wanted, {.decimals = d.document.NDSVal[ndstMiktar]}) + ' '
            + Msg(1729, "is left in stock: the balance becomes"));
    // In that example 4 is returned with the setting and 10 without it. A negative balance gives
    // 0, which FetchRecipe takes as no line and TakePlannedDeliveries as a reason to keep the
    // planned quantity.
    return d.prm.bakiyekadargetir == 'E' ? std::max(balance, 0.0) : wanted;
}

static void TakeCostPrice(TMenuContext& d, const TEditedRow& row, double quantity)
{
    const QChar way = CostingOn(d.prm, d.document.Ust.Tarih);
    const bool foreign = way == 'P' || way == 'Q';  // of the card, in its currency
    // The currency is read from the row, so the stock must already have been put into it. Without
    // a currency, the ways 'P' and 'Q' leave the row as it is.
    const int currency = foreign ? row.Integer("STHAR_DOVTIP") : 0;
    if (foreign && !currency)
        return;
    const double cost = GetStokPhBakiye(
        {.Fat = d.document, .Kalem = d.form.FGnlKalem, .Miktar = quantity, .DovTip = currency});
    // A cost of 0 means that none was found, and the price that is there stays.
    if (cost == 0)
        return;
    row.Set("STHAR_DOVTIP", currency);
    // Only one of the two prices carries the cost. In a foreign currency it is this one, and
    // TakePrice gets 0; otherwise this one is cleared and STHAR_BF takes the cost.
    row.Set("STHAR_DOVFIAT", foreign ? cost : 0.0);
    if (foreign)
        return d.form.Feed->TakePrice(0);
    row.Set("STHAR_BF", cost);
    if (d.document.IsDepoBelgesi())
        row.Set("STHAR_IAF", cost);
}

// ---- The components of a recipe, in the place of their product

static const TSpecialParam suppliersOwnStocks{
    "FATURA", "CARISTOK", 43815, "Proposals for a supplier's order leave out what he is not known"};

// With the setting, a supplier is ordered only what he is known to deliver.
static bool CheckSupplierStock(TMenuContext& d, const QString& stock)
{
    // He knows a stock if CARISTOK pairs it with him or if its card names him as the supplier.
    // Other kinds of document pass without a query.
    return d.kind != afASip || !suppliersOwnStocks.IsOn()
        || d.form.Query2->RecSQL(Sql("Select STOK_KODU From CARISTOK Where STOK_KODU = %1 And CARI_KOD = %2 Union All "
                                     "Select STOK_KODU From STSABIT Where STOK_KODU = %1 And SATICI_KODU = %2",
            stock, QString(d.header.Cari.Kod)));
}

static bool IsManufactured(TMenuContext& d, const TGnlKalem& product)
{
    TXQuery& q = *d.form.Query2;
    // The database function finds the variant under which the recipe is kept, so a typed variant
    // need not have a recipe of its own. An empty and a null variant count as the same, and a
    // stock without a row is no product.
    return q.RecSQL(Sql("Select MAMULMU From ESNSTMAS Where STOKKODU = %1 And Coalesce(YAPKOD, '') ="
                        " k_recipe_variant(%1, %2)",
               QString(product.STra_KOD), QString(product.Yapkod)))
        && q.Fields(0).AsString() == "E";
}

// No more sets of materials leave than the work order has still to produce, with what it may produce beyond.
static QString WorkOrderRefusal(TMenuContext& d, const TGnlKalem& product, const TLineProposals& state)
{
    // An empty text means no objection, also where the check does not apply.
    if (d.prm.dat_isemribaktakip != 'E' || state.workOrder.isEmpty() || !DocumentsCountSets())
        return {};
    TXQuery& q = *d.form.Query2;
    // The surplus is a percentage of the ordered quantity: 200 ordered with a rate of 5 allow 10
    // more, so 50 still open become 60.
    const bool beyond = q.RecSQL(Sql("Select MIKTAR * FAZLAURORAN / 100 From ISEMRI, URMPAR Where ISFAZLAURYAP = 'E' "
                                     "And ISEMRINO = %1 And STOK_KODU = %2",
        state.workOrder, QString(product.STra_KOD)));
    const double open = state.workOrderOpen + (beyond ? q.Fields(0).AsFloat() : 0);
    if (open <= 0 || product.STra_GCMIK > open)
        return "İşemri miktarı üretimi gerçekleştirilmemiş işemri miktarından büyük olamaz.";
    // Sets that are already reserved count too: with 60 open and 25 reserved, 40 more would make
    // 65 and are refused.
    if (product.STra_GCMIK + state.workOrderReserved > open)
        return "İşemri için rezerve edilecek set miktarı isemri miktarını geçemez.";
    return {};
}

static void TakeProductValues(TMenuContext& d, const TEditedRow& row, const TGnlKalem& product)
{
    // These four are copied as they are, even when empty or zero. The codes that follow replace
    // those of the component only if the product has them.
    row.Set("DEPO_KODU", int(product.DEPO_KODU));
    row.Set("I_YEDEK8", int(product.Gir_Depo_Kodu));
    row.Set("EKALAN", QString(product.Ekalan));
    row.Set("IRSALIYE_NO", QString(product.Irsaliyeno));
    SetGiven(row, "PROJE_KODU", product.ProjeKodu);
    SetGiven(row, "PLASIYER_KODU", product.Plasiyer_Kodu);
    SetGiven(row, "S_YEDEK1", product.ReferansKodu);
    SetGiven(row, "MUH_KODU", product.MuhasebeKodu);
    if (!product.C_Yedek6.isNull())
        row.Set("C_YEDEK6", QString(product.C_Yedek6));
    if (!product.STra_SIP_TURU.isNull())
        row.Set("STHAR_SIP_TURU", QString(product.STra_SIP_TURU));
    if (d.Is(OrderKinds) && d.prm.SIPHERTES == 'E') {
        row.Set("STHAR_TESTAR", product.STra_testar);
        row.Set("IRSALIYE_TARIH", product.Irsaliyetar);
    }
    // Marks the line being fed as one that came from a recipe.
    d.form.FGnlKalem.KalemFlag += kfReceteden;
}

static const TSpecialParam componentsWithoutPrice{
    "FATURA", "RECETESIFIRFIYAT", 43816, "Materials that come from a recipe have no price."};

static TFedLine ComponentLine(TMenuContext& d, const TGnlKalem& product, const TReceteKalem& component, double quantity)
{
    // Product and material are held by reference, so the vectors they stand in must neither grow
    // nor go away until Feed has added the lines.
    const auto overwrite = [&d, &product, &component, quantity](const TEditedRow& row) {
        TakeProductValues(d, row, product);
        if (NeededSession().Company().EsnekYap)
            d.form.Line->SetVariant(component.HamYapKod);
        TakeCostPrice(d, row, quantity);
        // Has to come after TakeCostPrice, which would otherwise fill the prices again.
        if (componentsWithoutPrice.IsOn())
            for (const char* price : {"STHAR_BF", "STHAR_DOVFIAT"})
                row.Set(price, 0.0);
    };
    return {.stock = component.Ham_Kodu, .quantity = quantity, .overwrite = overwrite, .said = SaidBy::Offer};
}

// Sizes that were chosen together are made each by its own recipe.
static std::vector<TGnlKalem> ProductsOf(TMenuContext& d, TGnlKalem typed)
{
    const double goods = line_editor::GoodsOf(typed);
    // Without a typed quantity the recipe is asked for one piece.
    typed.STra_GCMIK = goods != 0 ? goods : 1;
    // The number of the work order travels in this field: FetchRecipe reads it from here, and
    // TakeProductValues hands it on to each component.
    typed.Irsaliyeno = TextOf(d.form.IsemriNo);
    if (!d.form.dbyapkod || d.form.dbyapkod->KombKalemler.empty())
        return {typed};
    std::vector<TGnlKalem> products;
    for (const TKombinasyonKalemRec& size : d.form.dbyapkod->KombKalemler) {
        // Each size starts as a copy of the typed line and differs only in variant and quantity.
        TGnlKalem& product = products.emplace_back(typed);
        product.Yapkod = size.YapKod;
        product.STra_GCMIK = size.Miktar;
    }
    return products;
}

// A material that other sizes take, too, stands once.
static void AddMaterials(std::vector<TReceteKalem>& materials, const std::vector<TReceteKalem>& recipe)
{
    // Only materials of the earlier recipes are searched. A material that stands twice within one
    // recipe therefore stays on two lines, while 2 from one size and 3 from another become 5.
    const auto ofOthers = std::ptrdiff_t(materials.size());
    for (const TReceteKalem& component : recipe) {
        if (component.SarfMiktari <= 0 || component.OprBil == 'Y')
            continue;
        // Worked out anew on each pass, because push_back may move the vector and make older
        // iterators invalid.
        const auto end = materials.begin() + ofOthers;
        const auto same = std::find_if(materials.begin(), end,
            [&](const TReceteKalem& each) { return each.IsSameMaterial(component.Ham_Kodu, component.HamYapKod); });
        if (same == end)
            materials.push_back(component);
        else
            same->SarfMiktari = RoundToDecimals((long double)same->SarfMiktari + component.SarfMiktari, 8);
    }
}

// It is not to be moved itself, whatever becomes of its materials.
static void DropProduct(TMenuContext& d, const QString& stock)
{
    // Takes away the warning about the product along with its line, then leaves the cursor in the
    // emptied stock field.
    d.form.Balance->Warnings.remove(stock);
    d.form.StartNewLine();
    d.form.KalemOkumalari(false);
    FocusAndSelect(d.form.Kod, true);
}

static void FetchRecipe(TMenuContext& d)
{
    const auto typed = d.form.Feed->TypedLine();
    if (!typed)
        return;
    // Checked on the line as typed, before ProductsOf replaces its quantity by pieces or by those
    // of the sizes.
    if (const QString refusal = d.form.Yapilar->QuantityRefusal(*typed); !refusal.isEmpty()) {
        FocusAndSelect(d.form.Miktar, true);
        return d.form.Report(refusal);
    }
    std::vector<TGnlKalem> products = ProductsOf(d, *typed);
    // Every size is checked before the first recipe window opens, so the user does not choose
    // materials in vain.
    for (const TGnlKalem& product : products)
        if (!IsManufactured(d, product)) {
            FocusAndSelect(d.form.Kod, true);
            return d.form.Report((products.size() > 1 ? product.Yapkod + ": " : QString())
                + Msg(1383, "The stock is no product: it has no recipe."));
        }
    TLineProposals proposals;
    // All products are copies of one typed line, so the first one speaks for the work order of
    // all.
    proposals.workOrder = products[0].Irsaliyeno;
    if (d.Is(TransferKinds) || d.kind == afAmbarC)
        proposals.priority = AskAlternativePriority();
    std::vector<TReceteKalem> materials;
    for (TGnlKalem& product : products) {
        // Cancelling the window keeps the typed line; the warning clears it and is then passed on
        // to be shown.
        try {
            if (!AskProposals(d, TDocScreen::Recipe, proposals, &product))
                return;
        } catch (const EKorvanWarning&) {  // one of them is used up
            DropProduct(d, product.STra_KOD);
            throw;
        }
        // Can be asked only now, since the open and reserved quantities come from the window. No
        // line has been added yet, so a refusal for the last size leaves the document as it was.
        if (const QString refusal = WorkOrderRefusal(d, product, proposals); !refusal.isEmpty()) {
            FocusAndSelect(d.form.Miktar, true);
            return d.form.Report(refusal);
        }
        AddMaterials(materials, proposals.recipe);
    }
    if (proposals.workOrderLacksRecipe)
        d.form.Report(Msg(1384, "The work order has no recipe of its own:"));

    // From here on materials and products must not change, because the lines refer to them.
    std::vector<TFedLine> lines;
    for (const TReceteKalem& material : materials) {
        if (!CheckSupplierStock(d, material.Ham_Kodu))
            continue;
        // The whole need of a material is compared with the balance at once, as the sizes have
        // been summed already. A quantity of 0 gives no line.
        if (const double quantity = QuantityInStock(
                d, material.Ham_Kodu, material.HamYapKod, products[0].DEPO_KODU, material.SarfMiktari))
            lines.push_back(ComponentLine(d, products[0], material, quantity));
    }
    d.form.HataForm->Kontrol();
    DropProduct(d, products[0].STra_KOD);
    // Three endings are told apart: lines were offered but none was accepted, the work order needs
    // nothing more, or the recipe left nothing to offer.
    if (!lines.empty()) {
        // Refused may be negative; the first line is named then, which exists because the list is
        // not empty.
        if (!d.form.Feed->Add(lines))
            d.form.Report(Msg(22805, "The recipe gave no line: %1 could")
                              .arg(lines[size_t(std::max(d.form.Feed->Refused(), 0))].stock));
    } else if (materials.empty() && d.prm.dat_isemribaktakip == 'E' && !proposals.workOrder.isEmpty())
        d.form.Report(Msg(3272, "The work order needs no more materials."));
    else
        d.form.Report(Msg(1385, "The recipe gave no line."));
}

// ---- A line for each delivery that the plan proposes

static void TakePlannedDeliveries(TMenuContext& d)
{
    auto typed = d.form.Feed->TypedLine();
    TLineProposals proposals;
    if (!typed || !AskProposals(d, TDocScreen::MasterPlan, proposals, &*typed))
        return;
    const TGnlKalem& asked = *typed;
    QString period, extra;
    int deliveryDay = 0;
    // One lookup serves all deliveries, since they share stock and partner.
    const int daysOnTheWay = int(
        d.document.Transport.NakliyeSuresi(period, deliveryDay, extra, asked.STra_CARI_KOD, asked.STra_KOD));
    std::vector<TFedLine> lines;
    for (const TPlannedDelivery& delivery : proposals.deliveries) {
        // A proposal without a date gives no line.
        if (!delivery.date.isValid())
            continue;
        // A planned delivery is not dropped for lack of stock: 10 planned with 4 to be had may
        // become 4, but with nothing to be had they stay 10.
        const double inStock = QuantityInStock(d, asked.STra_KOD, asked.Yapkod, asked.DEPO_KODU, delivery.quantity),
                     quantity = inStock > 0 ? inStock : delivery.quantity;
        // The quantity is copied because it ends with each pass of the loop. The delivery stays a
        // reference into proposals, which lives until after Add.
        const auto overwrite = [&, quantity](const TEditedRow& row) {
            d.form.Line->SetVariant(asked.Yapkod);
            row.Set("DEPO_KODU", int(asked.DEPO_KODU));
            SetGiven(row, "PLASIYER_KODU", asked.Plasiyer_Kodu);
            row.Set("D_YEDEK10", Today());
            row.Set("IRSALIYE_TARIH", delivery.date);
            // A delivery on the 10th with 5 days on the way gets the 15th here, while
            // IRSALIYE_TARIH keeps the 10th.
            row.Set("STHAR_TESTAR", delivery.date.addDays(daysOnTheWay));
            // Where conditions apply, the price is left to them.
            if (!d.form.ConditionsApply())
                TakeCostPrice(d, row, quantity);
        };
        lines.push_back({.stock = asked.STra_KOD, .quantity = quantity, .overwrite = overwrite, .said = SaidBy::Offer});
    }
    d.form.HataForm->Kontrol();
    d.form.Feed->Add(lines);
}

static const TFormActions proposalActions{{"Hzl1", FetchLines}, {"TopluKalemGuncelle", UpdateLines},
    {"ReceteGetirme", FetchRecipe}, {"AnaretimPlanlamaBilgileri1", TakePlannedDeliveries}};
