// What the stock balance says to a line, and which price a line gets.
#include "module/conditions/conditions.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/reservations.h"
#include "module/ui/framework/status_notice.h"
#include "platform/base/errors.h"

// ---- Stock balance

bool TGnlFatFrm::SeparatedOrderStock(const QString& orderType) const
{
    return (AltFat == afSFat || AltFat == afSIrs) && GnlPrm->STOK_AYIR == 'E' && orderType.startsWith('S');
}

void TGnlFatFrm::WarnOfStock(const QString& stock, const QString& text)
{
    const QString warning = Msg(1728, "Stock:") + ' ' + stock + "\r\n" + text;
    StockWarnings[stock] = warning;
    TellInStatusLine(*this, QString(warning).replace("\r\n", "   "));
}

void TGnlFatFrm::TellStockWarnings()
{
    if (StockWarnings.isEmpty())
        return;
    for (const QString& warning : std::exchange(StockWarnings, {}))
        HataForm->Ekle(false, 0, 0, THataTip::htAcik, warning);
    HataForm->Kontrol();
}

// False: the line was cut to what is there, and the quantity keeps the focus.
bool TGnlFatFrm::CheckBalanceOfLine()
{
    const TEditedRow row{*KalemQ};
    const QString stock = row.Text("STOK_KODU");
    const int depot = row.Integer("DEPO_KODU");
    const double quantity = row.Number("STHAR_GCMIK");
    const bool reserved = GnlPrm->STOK_AYIR == 'E' && row.Text("STHAR_SIP_TURU").startsWith('S');
    // its goods have left already
    const bool fromWaybill = GnlPrm->IrsaliyeParcalama == 'E' && !row.Text("IRSALIYE_NO").isEmpty();
    const bool warns = quantity != 0 && GnlPrm->EKSI_BAKIYE_GOSTERIM == 'E' && GoesOut(AltFat);
    const bool limits = GnlPrm->SIPTE_STOK_KONT == 'E' && (AltFat == afSFat || AltFat == afSIrs || AltFat == afDepo)
        && !row.Text("STHAR_SIPNUM").isEmpty() && !reserved;
    const bool watched = !fromWaybill && (warns || limits)
        && GetDepoEksiBakiye(depot, *Query2, row.Integer("SUBE_KODU"));
    const double old = watched && !row.IsNew() ? TakenBefore(*this, stock, row.Text("YAPKOD"), depot) : 0;
    double left = 0;
    StockWarnings.remove(stock);
    if (watched && warns && !CheckWarehouseBalance()) {
        const double taken = quantity + row.Number("STHAR_MALFISK");
        left = GnlFat->KalemBakiye(false, *Query2, stock, NeededSession().Branch(), depot, row.Text("YAPKOD"),
                   SeparatedOrderStock(row.Text("STHAR_SIP_TURU")), false)
            - taken + old;
        const int decimals = GnlFat->NDSVal[ndstMiktar];
        if (RoundToDecimals(left, decimals) < 0 && taken > old) {  // who gives some back makes it no worse
            const QString figure = SBakiye ? FormatAmount(left, {.decimals = decimals}) : QString();
            WarnOfStock(stock, figure + ' ' + Msg(1729, "is left in stock: the balance becomes"));
        }
    }
    if (watched && limits) {
        left = GnlFat->KalemBakiye(false, *Query2, stock, GnlFat->FSube_Kodu, depot, row.Text("YAPKOD"), false, false)
            + old;
        if (quantity > left) {
            if (left >= 0)
                row.Set("STHAR_GCMIK", left);
            FocusAndSelect(Miktar, true);
            HataForm->Ekle(true, 0, 0, THataTip::htAcik,
                Msg(1734, "Quantity in the warehouse:") + ' ' + FormatAmount(left) + "\r\n"
                    + Msg(1735, "The quantity entered is larger."));
            return false;
        }
    }
    if (left >= 0 && GnlPrm->AsgariAzami == 'E' && !GnlFat->IsTalepTeklif())
        CheckMinMaxStock(Query2);
    return true;
}

// The limits agreed with the customer go first, then those of the warehouse, then those of the stock card.
void TGnlFatFrm::CheckMinMaxStock(TXQuery* query)
{
    const TEditedRow row{*KalemQ};
    const QString stock = row.Text("STOK_KODU"), branch = QString::number(NeededSession().Branch()),
                  depot = QString::number(row.Integer("DEPO_KODU"));
    const bool out = GoesOut(AltFat);
    const double moved = row.Number("STHAR_GCMIK") + row.Number("STHAR_MALFISK");
    const double balance = GnlFat->KalemBakiye(false, *query, stock, NeededSession().Branch(), row.Integer("DEPO_KODU"),
                               row.Text("YAPKOD"), SeparatedOrderStock(row.Text("STHAR_SIP_TURU")), false)
        + (out ? -moved : moved);
    const QString column = out ? "ASGARI_STOK" : "AZAMI_STOK";
    const auto limit = [&](const QString& table, const QString& more) {
        return query->RecSQL(TXQuery::SQLWithNoLock(
                   "Select " + column + " From " + table + " Where STOK_KODU = " + QuotedSQLStr(stock) + more))
            ? query->Fields(0).AsFloat()
            : 0;
    };
    double agreed = limit("CARISTOK", " And SUBE_KODU = " + branch);
    if (agreed <= 0)
        agreed = limit("STOK_MADABC", " And SUBE_KODU = " + branch + " And DEPO_KODU = " + depot);
    if (agreed <= 0 && !DepoKod)
        agreed = limit("STSABIT", {});
    const double beyond = out ? agreed - balance : balance - agreed;
    if (agreed > 0 && beyond > 0)
        WarnOfStock(stock,
            FormatAmount(beyond, {.decimals = GnlFat->NDSVal[ndstMiktar]}) + ' '
                + GetModuleMessageText(out ? 3270 : 3271, 1));
}

// Production sets leave the warehouse only as far as no other set needs them.
void TGnlFatFrm::CheckSetQuantity()
{
    const bool out = AltFat == afDepo || AltFat == afLokalDepo || AltFat == afAmbarC;
    if (!out || GnlPrm->URET_RECETE != 'E' || !DocumentsCountSets())
        return;
    const double before = FAktifKalem ? FAktifKalem->STra_GCMIK : 0,
                 added = ParseAmount(Miktar->Text()) - (TEditedRow{*KalemQ}.IsNew() ? 0 : before);
    if (!GnlFat->UretimSerbestMiktarKontrol(Kod->Text(), dbyapkod ? dbyapkod->GetYapKod() : QString(),
            DepoKod ? StrToIntNoSeparators(DepoKod->Text()) : 0, before, added)) {
        FocusAndSelect(Miktar, true);
        Abort();
    }
}

// ---- Price of a line

// The customer's list, then that of special code 1, then the first; a condition that sets the list by payment days, or
// for the line, goes before all.
int TGnlFatFrm::PriceListNumber(int ofCondition, int ofDetail, bool withTable)
{
    const TUstBilgiler& ust = GnlFat->Ust;
    int list = ust.Cari.LISTE_FIATI >= 1 && ust.Cari.LISTE_FIATI <= 4 ? ust.Cari.LISTE_FIATI : ofCondition;
    if (OzelKod1 && OzelKod1->ItemIndex() >= 0 && OzelKod1->ItemIndex() < 4) {
        if (const int digit = GnlPrm->OZEL_KOD1_SECIM[2 * OzelKod1->ItemIndex() + 2].digitValue(); digit > 0)
            list = digit;
    } else if (withTable && ozelkod1_tablodan)
        list = ReadOzelKod1(Query2, ozelkod1_tablodan->Text());
    if (list <= 0)
        list = 1;
    if (Kosul && ConditionsApply() && Kosul->FKosulMas.VadeBazindaListeFiyat)
        list = Kosul->FKosulGenel.ListeFiyat;
    return ofDetail > 0 ? ofDetail : list;
}

// Is the price looked up in the lists now? A saved line keeps its price unless its stock changed or the price may be
// renewed.
bool TGnlFatFrm::PriceFromLists(bool isNewOrChanged)
{
    return NeededSession().Company().FiatSistemi == 'E'
        && (AltFat < afDepo || AltFat == afASip || AltFat == afSSip || GnlFat->IsTalepTeklif())
        && PriceUpdateAllowed(false) && !FirstLineFlag() && (isNewOrChanged || PriceEntryAllowed());
}

// Stocks in foreign currency are sold in lira by documents that follow none, and to customers who have none, where the
// company wants it.
bool TGnlFatFrm::LinesTakeCurrency() const
{
    const auto customers = GetCachedParamQuery(PRM_CARI);
    return DovTip
        && !(GnlFat->Ust.Cari.yedek1 != 'E' && customers->HasField("DOVCARI_BELGEDE")
            && customers->IsOn("DOVCARI_BELGEDE") && (AltFat <= afAIrs || IsOrder(AltFat)));
}

// Whatever names the price of the line. In its currency the lira follow from the rate, when that is known; else the
// line gets what it is worth on its day.
void TGnlFatFrm::OfferPrice(const TListPrice& found, bool inCurrency)
{
    const TEditedRow row{*KalemQ};
    const bool foreign = found.currency && inCurrency;
    row.Set("STHAR_DOVTIP", foreign ? found.currency : 0);
    row.Set("STHAR_DOVFIAT", foreign ? found.price : 0);
    row.Set("STHAR_BF", foreign ? 0 : InLira(found));
}

double TGnlFatFrm::InLira(const TListPrice& price)
{
    return price && price.currency
        ? GnlFat->FiyatYuvarla(price.price * NeedRate(RateOn(RateDay(), price.currency), FGnlKalem.STra_KOD))
        : price.price;
}

void TGnlFatFrm::TakeListPrice(const TGnlKalem& line, int list, const QString& group, bool fromCurrency)
{
    const TUstBilgiler& ust = GnlFat->Ust;
    const std::optional<int> currency = fromCurrency ? std::optional(DovTip->Text().toInt()) : std::nullopt;
    TListPrice price = PriceForLine(line,
        GetStockPrice({.A_S = PriceSide(ust),
            .StokKodu = line.STra_KOD,
            .CariKodu = group.isEmpty() ? QString(ust.Cari.Kod) : QString(),
            .Tarih = PriceDate(ust),
            .FiyatNo = list,
            .FiyatGrubu = group,
            .FiyatGrubuKullan = !group.isEmpty(),
            .SubeKodu = NeededSession().Branch(),
            .FiyatManager = FiyManObj.get()}),
        currency);
    const bool configured = line.DOVTIP == 0 && line.Yapilandir == 'E';  // its features name the price
    if (!price && GnlPrm->FiyatlarListeden == 'H' && !configured)
        price = PriceOnCard(*GnlPrm, PriceSide(ust), line, list);
    OfferPrice(price, LinesTakeCurrency() && !fromCurrency);
}

static const TSpecialParam returnAtLastPrice{
    "FATURA", "IADESONGIRFIY", 43644, "Purchases and returns take the price of the last purchase."},
    returnAtCardPrice{"FATURA", "IADESTOKFIY", 43645, "Returned purchases take the first price of the stock card."};

// What was paid last for the stock, and returns at the price of the purchase. That was for the first unit.
void TGnlFatFrm::TakePurchasePrice(TGnlKalem& line, int list, bool isPurchase)
{
    const TEditedRow row{*KalemQ};
    const bool variants = NeededSession().Company().EsnekYap;
    const QString variant = !variants ? QString()
        : line.Yapkod.isEmpty()       ? QString(" And YAPKOD Is Null")
                                      : " And YAPKOD = " + QuotedSQLStr(line.Yapkod);
    if (Query2->RecSQL(TXQuery::SQLWithNoLock("Select SON_GIR_BR_FIAT From TBLSONGIRIS Where STOK_KODU = "
            + QuotedSQLStr(line.STra_KOD) + " And " + WhereXValue() + variant)))
        line.SONGIRBFIAT = PriceInTermsOf(*GnlFat, Query2->Fields(0).AsFloat(), false, line.STra_KDV);
    const bool isReturn = GnlFat->Ust.Tipi == ftIade;
    double price = row.Number("STHAR_BF");
    if ((GnlPrm->OZEL_KOD1 == 'H' && !isReturn) || (returnAtLastPrice.IsOn() && PriceUpdateAllowed(false)))
        price = line.SONGIRBFIAT;
    if (GnlPrm->FiyatlarListeden == 'H' && returnAtCardPrice.IsOn() && (AltFat == afSFat || AltFat == afSIrs))
        price = CardPriceOf(line, 1);
    const double listed = CardPriceOf(line, list);
    if (GnlPrm->ALIS_FIATI == 'E')
        price = listed > 0 ? listed : line.SONGIRBFIAT;
    else if (isPurchase)
        price = line.SONGIRBFIAT > 0 ? line.SONGIRBFIAT : listed;
    row.Set("STHAR_BF", price);
}

void TGnlFatFrm::TakeCurrency(const TGnlKalem& line, int list, bool fromCurrency)
{
    const TEditedRow row{*KalemQ};
    const TUstBilgiler& ust = GnlFat->Ust;
    const bool free = PriceEntryAllowed(), foreign = line.DOVTIP > 0 || row.Integer("STHAR_DOVTIP") > 0;
    if (auto* picker = dynamic_cast<TRehberBtn*>(FindComponent("DovTipRehBtn")))
        ApplyPickerRight(picker, fromCurrency || (foreign && free), &NFDList);
    for (TWinControl* field : std::initializer_list<TWinControl*>{
             DovFiyat, DovKur, IsGumusTevkifatDovizliOzelFiyat() ? dovOTVFiyat.get() : nullptr})
        ApplyControlRight(field, DovTip->Enabled(), &NFDList);
    if (!DovTip->Enabled() && !RecordTreeHasCode(DovTip, &NFDList) && (!foreign || free)) {
        row.Set("STHAR_DOVTIP", 0);
        row.Set("STHAR_DOVFIAT", 0);
        SetDovKurText("0");
        if (dovOTVFiyat)
            dovOTVFiyat->SetText("0");
        return;
    }
    if (fromCurrency)  // the currency is given up, or the last price was in lira: that stands
        return;
    const bool listed = NeededSession().Company().FiatSistemi == 'E', exported = ust.Tipi == ftIhracat && YDovtip != 0;
    const bool dispatched = AltFat < afDepo || AltFat == afASip || AltFat == afSSip;
    const int currency = exported && dispatched ? YDovtip : line.DOVTIP;
    // A list, or the last price, has its own currency.
    const bool named = row.Number("STHAR_DOVFIAT") != 0 && (listed || SonFiyatKullanilsin());
    if (line.IncKeyNo > 0 && !PriceUpdateAllowed(false)) {
        row.Set("STHAR_DOVTIP", line.STra_DOVTIP);
        row.Set("STHAR_DOVFIAT", line.STra_DOVFIAT);
    } else if ((dispatched || AltFat == afSatTeklif) && exported && line.DOVTIP != YDovtip) {
        TListPrice asked{row.Number("STHAR_DOVFIAT"), row.Integer("STHAR_DOVTIP")};
        if (!asked)
            asked = {row.Number("STHAR_BF"), GnlPrm->satisfiat_dovfiat == 'E' ? line.DOVTIP : 0};
        if (asked && asked.currency != YDovtip)
            row.Set("STHAR_DOVFIAT", InLira(asked) / NeedRate(RateOn(RateDay(), YDovtip), line.STra_KOD));
        row.Set("STHAR_DOVTIP", YDovtip);
    } else if (named)
        return;
    else if (GnlPrm->satisfiat_dovfiat == 'E' && currency) {  // the card's sales price is meant in its currency
        row.Set("STHAR_DOVTIP", currency);
        if (dispatched || AltFat == afSatTeklif) {
            double price = listed ? row.Number("STHAR_BF") : row.Number("STHAR_DOVFIAT");
            if (price == 0)
                price = CardPriceOf(line, list >= 1 && list <= 4 ? list : 1);
            row.Set("STHAR_DOVFIAT", price);
        }
        if (row.Number("STHAR_DOVFIAT") != 0)
            row.Set("STHAR_BF", 0);
    } else if (!listed || !(dispatched || GnlFat->IsTalepTeklif())) {
        row.Set("STHAR_DOVTIP", currency);
        row.Set("STHAR_DOVFIAT", currency ? CardPriceOf(line, GoesOut(AltFat) ? 6 : 5) : 0);
        if (currency && row.Number("STHAR_DOVFIAT") != 0)
            row.Set("STHAR_BF", 0);  // it follows from the rate
    }
}

// The price on which special consumption tax is taken, where the company keeps one of its own.
void TGnlFatFrm::TakeSpecialTaxPrice(TGnlKalem& line, bool fromLists, const QString& group)
{
    const TEditedRow row{*KalemQ};
    const int list = GetGumusTevkifatOzelFiyatTipi(*GnlFat);
    if (!fromLists) {
        row.Set("OTVFIYAT", CardPriceOf(line, list));
        return;
    }
    const TUstBilgiler& ust = GnlFat->Ust;
    const TListPrice found = PriceForLine(line,
        GetStockPrice({.A_S = PriceSide(ust),
            .StokKodu = line.STra_KOD,
            .CariKodu = group.isEmpty() ? QString(ust.Cari.Kod) : QString(),
            .Tarih = PriceDate(ust),
            .FiyatNo = list,
            .FiyatGrubu = group,
            .FiyatGrubuKullan = !group.isEmpty(),
            .SubeKodu = NeededSession().Branch()}));
    const bool foreign = DovTip && dovOTVFiyat && found.currency != 0;
    if (foreign) {
        line.KalemDetay.DovOtvFiyat = found.price;
        dovOTVFiyat->SetFloat(found.price);
    }
    row.Set("OTVFIYAT", foreign ? 0 : InLira(found));
}

void TGnlFatFrm::RecalcLinePrice(TGnlKalem& line, TControl* trigger)
{
    const TEditedRow row{*KalemQ};
    TUstBilgiler& ust = GnlFat->Ust;
    const bool fromCurrency = trigger && trigger == DovTip, conditions = ConditionsApply(),
               changed = row.IsNew() || LineCodeChanged(line.STra_KOD);
    const bool compound = CompoundInterest.IsOn();
    line.Olcubr = uint8_t(row.Integer("OLCUBR"));  // it may have a price of its own

    // A document under conditions hands the line to them.
    if (conditions && (changed || compound)) {
        if (changed && row.Text("KOSULKODU").trimmed().isEmpty()
            && (GnlPrm->KosulKoduFatseri != 'E' || !ust.Kod2.isNull()))
            row.Set("KOSULKODU", QString(ust.KosulKodu));
        if (!compound || GnlFat->IsSiparis())
            try {
                ApplyConditionTermsToLine(&line, fromCurrency);
            } catch (const EAbort&) {
                throw;
            } catch (const std::exception& error) {
                HataForm->Ekle(true, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
                FocusAndSelect(Kod, false);
                throw;
            }
        return;
    }
    int ofCondition = 0, ofDetail = 0;
    QString group;
    if (conditions) {
        ofCondition = Kosul->FKosulGenel.ListeFiyat;
        Kosul->DetayVer({.Kalem = &line,
                            .OdemeGun = ust.OdemeGunu,
                            .Tarih = ust.KosulTarihi,
                            .VarsayilanFiyatTarihi = ust.FiyatTarihi},
            Kosuldetay);
        ofDetail = Kosuldetay.ListeFiyat;
        group = Kosuldetay.FIYATGRUBU;
        if (!TermsRenewedAlways.IsOn()) {
            Kosuldetay = TKosulDetay();
            Kosul->FKosulDetay.IskOranlari = TIskontolar();
        }
    } else {
        if (PricesOfGroup.IsOn())
            group = ust.Cari.FIYATGRUBU;
        if (MeanTermAnyway.IsOn() && ust.Cari.VADE_GUNU != 0)
            FGun = int16_t(ust.Cari.VADE_GUNU);
    }

    const bool lastPrice = LastPriceProposed.IsOn();
    if ((GoesOut(AltFat) || AltFat == afAmbarG) && AltFat <= afSatTeklif) {
        if (line.DOVTIP == 0 && !lastPrice)
            row.Set("STHAR_BF", line.Yed_Bf);
        if (FlagBarkod && GnlPrm->BarkodluIslem == 'E' && GnlPrm->miktar_bir_gelsin == 'E')
            TakeCostOfStock(*this);
        if (!row.IsNew() && PriceFollowsChoice.IsOn())
            row.Set("STHAR_BF", CardPriceOf(line, 1));
    }
    line.KartonBF = line.Fiyatlar[4];
    if (Fiyat && Fiyat->Text().isEmpty())
        row.Set("STHAR_BF", line.Yed_Bf);
    if (FarkliBirim && !FarkliBirim->Focused()) {
        ApplyControlRight(FarkliBirim, !(line.OBR[2] + line.OBR[3]).isEmpty(), &NFDList);
        if (auto* picker = dynamic_cast<TRehberBtn*>(FindComponent("FarkliBirimRehBtn")))
            picker->SetEnabled(false);
    }

    const bool fromLists = PriceFromLists(changed);
    int list = PriceListNumber(ofCondition, ofDetail, false);
    if (fromLists)
        TakeListPrice(line, list, group, fromCurrency);
    bool paidInLira = false;
    if (SonFiyatKullanilsin() && row.Number("STHAR_BF") == 0) {
        SonFiyatGetir();
        paidInLira = row.Number("STHAR_BF") != 0 && ust.Tipi != ftIhracat;
        if (row.Number("STHAR_BF") == 0 && row.Number("STHAR_DOVFIAT") == 0)
            row.Set("STHAR_BF", line.Yed_Bf);
    }
    if (line.SigaraStok && ust.Cari.SigaraCari)
        row.Set("STHAR_GCMIK2", line.KartonBF);

    const bool priced = row.Number("STHAR_BF") != 0 || row.Number("STHAR_DOVFIAT") != 0;
    const bool purchase = AltFat == afAFat || AltFat == afAIrs || AltFat == afASip || AltFat == afAlTalep
        || AltFat == afAlTeklif;
    const bool salesReturn = (AltFat == afSFat || AltFat == afSIrs) && line_editor::IsReturn(*GnlFat)
        && !line_editor::ReturnsInvoice(*this);
    if ((purchase && (!priced || (PriceUpdateAllowed(false) && !fromLists)) && GnlPrm->satisfiat_dovfiat != 'E'
            && GnlPrm->FiyatlarListeden == 'H')
        || salesReturn) {
        list = PriceListNumber(0, ofDetail, true);
        TakePurchasePrice(line, list, purchase);
    }
    if (DovTip)
        TakeCurrency(line, list, fromCurrency || paidInLira);
    else if (changed && !fromLists && IsTradeKind(AltFat) && !IsTransfer(AltFat) && line.DOVTIP > 0
        && (GnlPrm->satisfiat_dovfiat == 'E' || row.Number("STHAR_BF") == 0))
        OfferPrice(PriceOnCard(*GnlPrm, PriceSide(ust), line, list), false);
    // A saved line keeps its price where nobody knows another one.
    if (!changed && row.Number("STHAR_BF") == 0 && row.Number("STHAR_DOVFIAT") == 0) {
        row.Set("STHAR_BF", FEskiKalem.STra_BF);
        row.Set("STHAR_DOVFIAT", FEskiKalem.STra_DOVFIAT);
        row.Set("STHAR_DOVTIP", FEskiKalem.STra_DOVTIP);
    }
    if (IsGumusTevkifatOzelFiyat() && line.Kul_Mik != 0 && changed)
        TakeSpecialTaxPrice(line, fromLists, group);
}
