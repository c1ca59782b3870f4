// The fields of a line: which a document kind has, and the columns of the list that follow from them.
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/layout/layout.h"

// Decides which fields of a document line are shown for the current kind, and builds the columns
// of the line list from what is left visible. ShowLineFields turns parameters, company settings
// and kind into flags, applies them through one table of control and condition, then sets
// captions, hints, rights and number formats. Last it collects the labels of visible fields and
// passes them to BuildLineListColumns. The order matters: the columns copy captions, number types
// and decimals, so these must be final by then. Some conditions read the visibility of header
// controls and of the KosulTS tab, which must be settled before the call.
void TGnlFatFrm::ShowLineFields()
{
    const PARAM& prm = *GnlPrm;
    const TG_VClass& company = session->Company();
    const TAltFat kind = AltFat;
    const bool trade = TradeKinds.contains(kind), invoice = InvoiceKinds.contains(kind),
               waybill = WaybillKinds.contains(kind), order = OrderKinds.contains(kind),
               transfer = TransferKinds.contains(kind), slip = SlipKinds.contains(kind),
               offer = OfferKinds.contains(kind);
    const bool depots = company.LocalDepo == 'E', projects = session->State().ProjeUygulamasiVar == 'E',
               currencies = prm.DOVIZ_TAKIP == 'E';
    // Transfer kinds get discounts only through DEPODA_ISKONTO. Slip kinds get none unless they
    // also count as transfers with that parameter on. Other kinds are discounted by default.
    const bool transferDiscount = transfer && prm.DEPODA_ISKONTO == 'E',
               discounted = (!transfer && !slip) || transferDiscount;
    // freeGoodsBack does not depend on the discount flags, so Malfazlasi can appear on an invoice
    // or waybill even with MAL_FAZLASI_ISKONTOSU off.
    const bool freeGoods = prm.MAL_FAZLASI_ISKONTOSU == 'E' && discounted,
               freeGoodsBack = prm.takesFreeGoodsBack && (invoice || waybill),
               discounts = prm.MAL_BAZI_ISKONTOSU == 'E' && discounted;
    // nothing to choose from without any
    const bool discountKinds = discounts && GetCachedParamQueryBySQL("ISKONTIP")->Found();
    // The first discount needs only discounts to be on; each further one needs KADEMELI to reach
    // its number. With KADEMELI at 3, Iskonto1 to iskonto3 show and Iskonto4 to iskonto6 stay
    // hidden; with 0, Iskonto1 still shows.
    const auto steps = [&](int n) { return discounts && (n == 1 || prm.KADEMELI >= n); };
    const bool dated = (order || offer) && prm.SIPHERTES == 'E', stay = prm.KONAKLAMA && invoice;
    // The kind picks the rule: afDepo looks at DEP_SIPNO, slips ask DepoSiparisNoGoster, and of
    // the rest only afSFat and afSIrs pass.
    const bool orderTracked = kind == afDepo ? prm.DEP_SIPNO == 'E'
        : slip                               ? DepoSiparisNoGoster()
                                             : kind == afSFat || kind == afSIrs;
    // Order numbers are typed on lines only while tracking is on and SIPARISFIFO is not 'E'.
    // afAFat and afAIrs then need ASIPMAZ; the kinds accepted by orderTracked need SSIPMAZ, except
    // afAmbarG, which uses ASIPMAZ as well.
    const bool orders = prm.FAT_SIPARIS_TAKIBI == 'E' && prm.SIPARISFIFO != 'E'
        && (((kind == afAFat || kind == afAIrs) && prm.ASIPMAZ == 'E')
            || (orderTracked && (kind == afAmbarG ? prm.ASIPMAZ : prm.SSIPMAZ) == 'E'));
    const bool splitting = prm.IrsaliyeParcalama == 'E' && invoice;
    const bool otherUnits = prm.FARKLI_BIRIMDEN_GIRI == 'E',
               supplierOrder = prm.MusSipSatSipOlus == 'E' && kind == afSSip;
    // One flag serves three places below: whether OTVFiyat is shown, which caption it gets and
    // whether it can be edited. Keeping them on the same flag stops the field from opening under
    // the wrong caption.
    const bool specialPrice = IsGumusTevkifat() || IsOtvBirimAgirlik() || (IsKdvOzelMatrah() && kind == afSFat) || stay;
    const bool inwardProcessing = kind == afSIrs || kind == afSSip || kind == afSatTalep || kind == afSatTeklif;
    const bool vat = prm.KDVDEGIS == 'E' && !transfer && !slip;

    // Every condition is evaluated while this array is built, before the loop changes anything. An
    // entry that reads Visible() of another control therefore sees the state from before this
    // method's changes. To give a kind a new field, add a row here; its column in the list follows
    // from its label.
    const std::pair<TControl*, bool> fields[] = {
        {Miktar2, prm.IKINCI_MIKTAR_GIRILS == 'E' || ParamFlagSet() || prm.OlcuBirimiTablodan == 'D'},
        {Malfazlasi, freeGoods || freeGoodsBack},
        {KoliMalFazlasi, (freeGoods || freeGoodsBack) && ParamFlagSet()},
        {Tutarmi, discounts && prm.YUZDE_SORULSUN == 'E'},
        {Iskonto1, steps(1)},
        {Iskonto2, steps(2)},
        {iskonto3, steps(3)},
        {Iskonto4, steps(4)},
        {iskonto5, steps(5)},
        {iskonto6, steps(6)},
        {Iskonto1tip, trade && steps(1) && discountKinds},
        {Iskonto2tip, trade && steps(2) && discountKinds},
        {Iskonto3tip, trade && steps(3) && discountKinds},
        {Iskonto4Tip, trade && steps(4) && discountKinds},
        {Iskonto5Tip, trade && steps(5) && discountKinds},
        {Iskonto6tip, trade && steps(6) && discountKinds},
        {SatKDV, vat},
        {kdvTutar, vat && kind == afSFat && prm.TevkifatIade == 'E'},
        {EkAlan1, (prm.EK_ALAN == 'E' || prm.EK_ALAN == 'B') && !slip && !supplierOrder},
        {EkAlan2, prm.c_yedek2 == 'E'},
        {AmbarEkAcik, slip},
        {SatAcik, prm.LinesHaveNotes() && trade},
        {SiparisNo, orders},
        {SipKont, orders && prm.SIPKN == 'E'},
        {IrsaliyeNo, splitting},
        {IrsKont, splitting},
        {TalepNo, kind == afAlTeklif || kind == afSatTeklif},
        {TalepKont, kind == afAlTeklif || kind == afSatTeklif},
        {KunyeNo, prm.HALFATURASI && (invoice || transfer || kind == afSIrs || kind == afAmbarC)},
        {MalSahibi, prm.HALFATURASI && invoice},
        {MalSahibiTCKN, prm.HALFATURASI && invoice},
        {SarjSeri, prm.SARJUYGULAMASI && invoice},
        {KalemIstisnaKod, prm.YATIRIMTESVIK && (invoice || kind == afSIrs)},
        {gekapTutar, prm.GEKAPUYGULAMASI && trade && !offer},
        {gekapAmbTutar, prm.GEKAPUYGULAMASI && trade && !offer},
        {edtsevksubedepo, kind == afSSip && IsFarkliSubeSipSevk()},
        {chkMusSevk, kind == afSSip && IsFarkliSubeSipSevk()},
        {chbTevHesapla, trade && IsSatirBaziTevkifat(kind)},
        {stopajOran,
            prm.STOPAJUYGULAMASI && (prm.ServicesHaveAccounts() || IsStopajTumStoklar()) && (invoice || waybill)},
        {KonVerOran, stay},
        {IadeFatNo, invoice || waybill},
        {IadeFatTarih, invoice || waybill},
        {DiibNo, inwardProcessing},
        {aliciDIIBNo, inwardProcessing},
        {SipTesTar, dated},
        {YuklemeTar, dated},
        {Kesin_Plan, dated},
        {FiiliTar, kind != afLokalDepo && (dated || !(order || offer))},
        {IsemriNo, prm.URET_RECETE == 'E' && (transfer || kind == afAmbarC)},
        {OTVFiyat, specialPrice || (IsOtvAlisFiyat() && AltFatGC[kind] == 'C')},
        {dovOTVFiyat, currencies && IsGumusTevkifatDovizliOzelFiyat()},
        {DepoKod, depots},
        {GDKod, kind == afDepo || (kind == afLokalDepo && depots)},
        {IadeMlyt, kind == afAFat || kind == afAIrs},
        {DovTip, currencies},
        {DovFiyat, currencies},
        {DovKur, currencies},
        {dovtutar, currencies},
        {IskDovTip, currencies && discounts && prm.YUZDE_SORULSUN == 'E'},
        {FiyatTipi, prm.SATIR_BAZI_FIAT == 'E' && !transfer},
        {MuhasebeKodu, prm.ServicesHaveAccounts() || slip},
        {Muhisim, prm.ServicesHaveAccounts() || slip},
        {MuhRefKod, prm.RefSor == 'E'},
        {Proje, projects},
        {stra_PlasKod, PlasKod && PlasKod->Visible()},
        {FarkliBirim, otherUnits},
        {FiyatBirimi, otherUnits && prm.FiyatbirimiSor == 'E'},
        {Odegun, prm.vade_gun == 'E' && prm.vade_tar != 'E'},
        {vadetar, prm.vade_tar == 'E' && trade},
        {Bolgef, prm.BOLGF_HERSATIR == 'E' && (invoice || waybill || transferDiscount)},
        {Stoktan_Ayirma, prm.STOK_AYIR == 'E' && kind == afSSip},
        {SatsipOlus, supplierOrder},
        {saticikodu, supplierOrder},
        {kaplama, prm.Kaplama == 'E' && (kind == afSFat || kind == afSIrs)},
        {dbyapkod, company.EsnekYap},
        {Stra_Kosul, KosulTS->TabVisible() && prm.satirbazikosul == 'E'},
        {SubeKodu, Farklisube && Farklisube->Visible()},
        {STRATESCARI, prm.FARKLI_TESLIM_YERI == 'E' && trade && prm.SATIRBAZITESLIMCARI == 'E'},
        // What stands below the line.
        {SipNoList, prm.FAT_SIPARIS_TAKIBI == 'E' && !offer},
        {IrsNoList, splitting},
        {TalepNoList, kind == afAlTeklif || kind == afSatTeklif},
        {SBakiye, bool(CheckDateLockForDate({4, 70}, poView))},
        {Vadeler->Taksitlisatisgrp, prm.CARIDE_BOLUNSUN == 'E' && prm.vade_gun != 'E' && prm.vade_tar != 'E'},
    };
    // A control may be null here and is then skipped. The statements after the loop use FiiliTar,
    // Kesin_Plan, Tutarmi and others directly, so those must exist for every kind, shown or not.
    for (const auto& [field, shown] : fields)
        if (field)
            field->SetVisible(shown);

    Extras->MakeNoteFields();
    // The same control carries two meanings: orders and offers show it only with SIPHERTES on,
    // under text 2055, while other kinds apart from afLokalDepo show it under text 2056.
    if (FiiliTar->Visible())
        SetLabel(FiiliTar, FormText(order || offer ? 2055 : 2056));
    // EK_ALAN shows the field with 'E' as well as 'B', but only 'B' replaces its caption. The
    // change has to come before the columns are built, because they copy the caption.
    if (prm.EK_ALAN == 'B')
        SetLabel(EkAlan1, FormText(2020, 255));
    // The unit weight wins when several reasons for a special price hold at once. If OTVFiyat is
    // visible merely because of IsOtvAlisFiyat, its caption is left alone.
    if (specialPrice)
        SetLabel(OTVFiyat, IsOtvBirimAgirlik() ? FormText(527, 4) : Msg(3655, "Special tax base"));
    Kesin_Plan->SetHint(Msg(2138, "Ticked: fixed, not ticked: planned"));
    Tutarmi->SetHint(Msg(2140, "Ticked: enter an amount, not ticked:"));

    // What the user may change. A tag fixes the state: later rights do not open the field again.
    const auto fixState = [this](TWinControl* field, bool open) {
        // The tag follows what Enabled() says after the rights were applied, not the wish in open.
        // A field that was to be open but was refused by a right is thus locked too.
        ApplyControlRight(field, open, &NFDList);
        SetControlLockTag(field, !field->Enabled());
    };
    fixState(Isim, !supplierOrder);
    fixState(Fiyat, PriceEntryAllowed());
    fixState(Tutar, UnitPriceFromAmount());
    fixState(dovtutar, false);
    // These fields are passed over when the user tabs through the line, whatever their rights are.
    for (TWinControl* shown :
        {static_cast<TWinControl*>(Isim), static_cast<TWinControl*>(Muhisim), static_cast<TWinControl*>(dovtutar)})
        shown->TabStop = false;
    // These calls bypass fixState, so they set no lock tag. When OTVFiyat is shown only because of
    // IsOtvAlisFiyat, specialPrice is false and the field is asked to be closed.
    ApplyControlRight(OTVFiyat, specialPrice, &NFDList);
    ApplyControlRight(dovOTVFiyat, IsGumusTevkifatDovizliOzelFiyat(), &NFDList);
    ApplyControlRight(IskDovTip, false, nullptr);
    ApplyControlRight(saticikodu, false, &NFDList);
    ApplyControlRight(Toplamlar->VadeTarih, prm.BAZTSOR == 'E' && trade, &NFDList);
    Put(IskDovTip, "0");
    // If both parameters are 'E', BENZIN decides and the quantity becomes the exact field, not the
    // price. Clearing NDSType while keeping a positive Decimal is also the mark by which
    // BuildLineListColumns recognises such a field.
    if (prm.TUTARDAN_BIRIM_FIATA == 'E' || prm.BENZIN == 'E') {
        TDBNumber& exact = prm.BENZIN == 'E' ? *Miktar : *Fiyat;  // worked out from the amount: all its decimals count
        exact.NDSType = ndstNone;
        exact.Decimal = 15;
    }
    // Four consecutive texts make up the base choice: 1766 to 1769 when AltFatGC is 'C', otherwise
    // 1772 to 1775. The entries are appended without clearing, so the list is expected to be empty
    // here.
    if (FiyatTipi->Visible()) {
        const int first = AltFatGC[kind] == 'C' ? 1766 : 1772;
        for (int n = 0; n < 4; n++)
            FiyatTipi->Items.Add(FormText(first + n));
        // The last price is left out only when FiatSistemi is 'E' and FiyatlarListeden is
        // something other than 'H'.
        if (company.FiatSistemi != 'E' || prm.FiyatlarListeden == 'H') {
            FiyatTipi->Items.Add(Msg(1770, "Last price"));
            if (AltFatGC[kind] == 'C')
                FiyatTipi->Items.Add(Msg(1771, "Cost price"));
        }
    }
    // The columns will follow the order of the group's children. A visible field that no label
    // points to through FocusControl gets no column.
    std::vector<TControl*> labels;
    for (TControl* part : _KalemGrp->Controls())
        if (auto* label = dynamic_cast<TLabel*>(part); label && label->FocusControl && label->FocusControl->Visible())
            labels.push_back(label);
    BuildLineListColumns(labels);
}

static void AddVariantColumns(TStrGrid& list)
{
    // Unlike the columns made from labels, these two have no FocusControl; they are tied to their
    // values by the name in DataField.
    for (const auto& [name, title] :
        {std::pair{"dbyapkod", QString("Yap.Kodu")}, {"dbYapAcik", Msg(-201, "Description")}}) {
        TStrColumn& column = list.AddColumn(title, 100);
        column.DataField = name;
        column.ColMaxWidth = true;
    }
}

// One column a field of the line, in the order in which they are entered; it scrolls into view with its field.
void TGnlFatFrm::BuildLineListColumns(const std::vector<TControl*>& labels)
{
    TStrGrid& list = *KalemListesi;
    // Column 0 is the running number, wide enough for four digits and some padding.
    list.SetCells(0, 0, "#");
    list.SetColWidths(0, TextWidth("9999") + 16);
    for (TControl* part : labels) {
        // The unchecked cast relies on the caller: the vector may hold only labels whose
        // FocusControl is set, as ShowLineFields ensures.
        auto* field = static_cast<TLabel*>(part)->FocusControl.get();
        if (field == Muhisim || field == SatAcik)  // shown only for the line in the fields
            continue;
        const auto* number = dynamic_cast<TBoundNumberEdit*>(field);
        const auto* typed = dynamic_cast<TKorEdit*>(field);
        // Two unrelated edit classes can carry a number type. Anything else falls to ndstNone,
        // which means text and left alignment unless the field is exact.
        const TNDSType kind = number ? number->NDSType : typed ? typed->NDSType : ndstNone;
        // The caption sets the width above a minimum of 72, or 130 for Kod. A caption 60 wide
        // gives 84, one 40 wide gives 72 because 64 is too little. Isim ignores its caption.
        const int width = field == Isim ? 260 : std::max(field == Kod ? 130 : 72, TextWidth(part->Caption()) + 24);
        // Catches number fields without a type but with decimals, such as the price or quantity
        // set to 15 decimals in ShowLineFields. They are aligned right like the typed numbers.
        const bool exact = number && kind == ndstNone && number->Decimal > 0;
        TStrColumn& column = list.AddColumn(
            part->Caption(), width, kind == ndstNone && !exact ? taLeftJustify : taRightJustify);
        column.NDSType = kind;
        if (exact)
            column.Decimals = -1;  // as many as the number has
        column.FocusControl = field;
        column.ColMaxWidth = true;
        // The variant columns are added inside the loop so that they stand directly after the name
        // and not at the end of the list.
        if (field == Isim && dbyapkod && dbyapkod->Visible())
            AddVariantColumns(list);
    }
    list.SetDataRowCount(1);
}
