// What a stock brings into the line: defaults, names, and which fields are open for it. A later step may overwrite an
// earlier one: of the warehouses the last that applies counts.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/conditions/gifts.h"
#include "module/invoice/form/editor/currency.h"
#include "module/invoice/form/editor/rate.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/temporary_stock.h"
using namespace line_editor;

void TGnlFatFrm::SetUnitFromBarcode() { BirimSecimiDoldur(&FGnlKalem); }

static const TSpecialParam parcelCountOnly{
    "FATURA", "KARMAKOLIMIKTARAYARLA", 43822, "Stocks that are no mixed parcels take no second quantity."};

namespace {
struct StockDefaults {
    TGnlFatFrm& f;
    TGnlKalem& line;
    TXQuery& row = *f.KalemQ;
    TGnlFat& document = *f.GnlFat;
    TUstBilgiler& header = document.Ust;
    const PARAM& prm = *f.GnlPrm;
    const TAltFat kind = f.AltFat;
    const bool inserting = row.State() == dsInsert;
    const bool newStock = f.LineCodeChanged(line.STra_KOD);
    const bool newPlace = newStock && !f.OtherSize;  // where it lies, and whom it is for, is the same for all sizes
    const bool conditions = f.ConditionsApply();
    const bool priceFixed = f.ConditionLockedForLine(TextIn(row, "KOSULKODU"));  // by the condition
    const bool orderFixed = f.PriceDueNotFixedPerLine(TextIn(row, "STHAR_SIPNUM")) && f.FirstLineFlag();
    const bool service = IsHizmetKodu(line.STra_KOD);
    const bool asSent = StaysAsSent(f);

    void Open(TWinControl* field, bool on) const { ApplyControlRight(field, on, &f.NFDList); }
    void Picker(const char* name, bool on) const
    {
        if (auto* button = dynamic_cast<TControl*>(f.FindComponent(name)))
            button->SetEnabled(on);
    }
    void Set(const char* column, const QVariant& value) const { Column(row, column).Set(value); }

    void Price() const
    {
        if (!asSent || SentWithoutPrice(f))
            f.EditedPrice->StockEntered();
        if (!asSent && (!conditions || (!newStock && !CompoundInterest.IsOn())) && f.Iskonto1 && (inserting || newStock)
            && prm.SABISKMALBAZ == 'E' && IsTrade(header.FtIrSip))
            Set("STHAR_SATISK", header.Cari.ISKONTO_ORANI);
        if (document.Hediye)
            Set("STHAR_SATISK", 100.0);
    }

    void Names() const
    {
        if (line.STra_KOD == "KONFIG") {
            Set("EKALAN_NEDEN", "1");
            Set("EKALAN", f.Isim ? f.Isim->Text() : QString());
        } else
            Put(f.Isim, line.MALADI);
        if (!f.Muhisim)
            return;
        if (!IsSlip(kind))
            Picker("MuhasebeKoduRehBtn", service);
        // a slip names it for all lines
        const QString account = line.MuhasebeKodu.isEmpty() ? TextIn(row, "MUH_KODU") : QString(line.MuhasebeKodu);
        if (account.isEmpty())
            f.Muhisim->Clear();
        else if (f.Query->RecSQL("select hs_adi from muplan where hesap_kodu = " + QuotedSQLStr(account)))
            f.Muhisim->SetText(f.Query->Fields(0).AsString());
    }

    void Units() const
    {
        f.SetUnitFromBarcode();
        if (f.FarkliBirim) {
            if (newStock) {
                line.Stra_FiyatBirimi = line.Fiat_birimi;
                Set("LISTE_FIAT", int(line.Fiat_birimi));
            }
            if (f.FiyatBirimi)
                f.PriceFields->FillUnitList();
            Open(f.FarkliBirim, true);
            Picker("FarkliBirimRehBtn", f.FarkliBirim->Enabled());
        }
        if (f.EkAlan1 && newPlace && line.OBR[3] == "PL" && PalletQuantity.IsOn())
            Set("EKALAN", FormatAmount(line.BrCevrim[2]));
    }

    void Quantities() const
    {
        if (f.ParamFlagSet()) {  // parcels are counted as such
            const bool parcel = f.Miktar2 && line.KoliStok;
            Open(f.Miktar, !parcel);
            if (parcel || parcelCountOnly.IsOn())
                Open(f.Miktar2, parcel);
            const bool ownFree = line.KoliStok && f.KoliMalFazlasi;
            if (ownFree)
                Set("STHAR_MALFISK", 0.0);
            Open(f.Malfazlasi, !ownFree);
        }
        if (f.dbyapkod)
            f.dbyapkod->MiktarDataField = f.Line->GoodsColumn();
        f.Gifts->LockQuantities();
        f.LockDispatchedQuantity(false);
        if (kind == afAIrs && WasOpened(document)
            && IsInspected(*f.Query2, header.FatIrs_No, IntegerIn(row, "INCKEYNO")))
            for (TWinControl* quantity : {f.Miktar.get(), f.Malfazlasi.get()})
                Open(quantity, false);
        f.LockWaybillFields();
    }

    // Fields of special invoices; each is closed where its kind does not apply.
    void SpecialFields() const
    {
        const TGnlKalemDetay& detail = line.KalemDetay;
        if (prm.HALFATURASI) {
            const bool on = header.HalFaturasi != THalFatTip::ftHalBos,
                       owner = on && header.HalFaturasi != THalFatTip::ftHalKomisyon;
            Open(f.KunyeNo, on);
            Open(f.MalSahibi, owner);
            Open(f.MalSahibiTCKN, owner);
            Put(f.KunyeNo, detail.KunyeNo);
            Put(f.MalSahibi, detail.MalSahibi);
            Put(f.MalSahibiTCKN, detail.MalSahibiTCKNO);
        }
        if (prm.SARJUYGULAMASI) {
            Open(f.SarjSeri, header.SarjFaturasi == TSarjTip::ftSarjAnlik);
            Put(f.SarjSeri, detail.SarjSeri);
        }
        const bool exempt = header.YatirimTesvik && (line.StokMevzuat == 9 || line.StokMevzuat == 10);
        Open(f.KalemIstisnaKod, exempt);
        Picker("KalemIstisnaKodRehBtn", exempt);
        Put(f.KalemIstisnaKod, exempt && detail.ExemptionCode > 0 ? QString::number(detail.ExemptionCode) : QString());
        Open(f.SubeKodu, f.IsDifferentBranchOrder());
        Picker("SubeKoduRehBtn", f.IsDifferentBranchOrder());
        Open(f.SatAcik, !document.SiparisMerkez());
        if (f.SatAcik)
            f.SatAcik->TabStop = false;  // the cursor stops in its fields
        const bool goesBack = OneOf(kind, {afSFat, afSIrs, afAFat, afAIrs}) && IsReturn(document.Ust.Tipi);
        Open(f.IadeFatNo, goesBack);
        Open(f.IadeFatTarih, goesBack);
        Picker("IadeFatNoRehBtn", goesBack);
        if (goesBack) {
            Put(f.IadeFatNo, detail.IadeFaturaNo);
            if (detail.IadeFaturaTarihi.isValid())
                Put(f.IadeFatTarih, DateText(detail.IadeFaturaTarihi));
        }
        Put(f.DiibNo, detail.DIIBNO);
        Put(f.aliciDIIBNo, detail.AliciDIIBNO);
        if (prm.GEKAPUYGULAMASI && f.gekapTutar) {
            Open(f.gekapTutar, line.GekapStok);
            Open(f.gekapAmbTutar, true);
            Put(f.gekapTutar, detail.GEKAPTutar);
            Put(f.gekapAmbTutar, detail.GEKAPAmbTutar);
        }
        if (f.IskDovTip)
            f.IskDovTip->SetEnabled(line.Isk_Flag == itTutar && f.DovTip && f.DovTip->Enabled());
        if (f.chbTevHesapla && IsSatirBaziTevkifat(header.FtIrSip)) {
            Open(f.chbTevHesapla, true);
            Tick(f.chbTevHesapla, !(newStock && WithholdingUnticked.IsOn()) && !detail.IsNotWithheld());
            if (newStock)  // the cursor may never pass the box
                f.chbTevHesaplaExit(f.chbTevHesapla);
        }
        if (kind == afSSip && IsFarkliSubeSipSevk()) {
            const bool free = line.Stok_SubeKod == -1 && header.Cari.Sube_Kodu == -1;
            Open(f.edtsevksubedepo, free);
            Put(f.edtsevksubedepo, QString::number(detail.SevkSubeDepo));
            Open(f.chkMusSevk, free && detail.SevkSubeDepo);
            Tick(f.chkMusSevk, detail.MusteriyeSevk == 'E');
        }
        if (f.stopajOran && (prm.ServicesHaveAccounts() || IsStopajTumStoklar())) {
            Open(f.stopajOran, service || IsStopajTumStoklar());
            Put(f.stopajOran, detail.StopajOran);
        }
        const bool lodging = prm.KONAKLAMA && document.IsFatura() && header.Konaklama;
        Open(f.KonVerOran, lodging);
        if (lodging && detail.AccommodationRate <= 0)
            line.KalemDetay.AccommodationRate = prm.KONVERORAN;
        if (lodging)
            Put(f.KonVerOran, detail.AccommodationRate);
        Open(f.kdvTutar, header.TevkifatIade == 1);
        Put(f.kdvTutar, detail.KdvTutar);
        Open(f.OTVFiyat,
            (IsOtvAlisFiyat() && document.IsSatisTarafi() && line.OtvFlag == 1)
                || (IsGumusTevkifat() && line.Kul_Mik != 0) || (IsOtvBirimAgirlik() && line.OtvFlag > 0)
                || IsKdvOzelMatrah() || lodging);
    }

    void Discounts() const
    {
        Tick(f.Tutarmi, line.Isk_Flag == itTutar);
        const bool terms = !priceFixed && TermsMayChange(prm, kind);
        for (TWinControl* field : {static_cast<TWinControl*>(f.Iskonto1), static_cast<TWinControl*>(f.Iskonto2),
                 static_cast<TWinControl*>(f.iskonto3), static_cast<TWinControl*>(f.Iskonto4),
                 static_cast<TWinControl*>(f.iskonto5), static_cast<TWinControl*>(f.iskonto6)})
            Open(field, terms);
        Open(f.Fiyat, !orderFixed && !priceFixed);
        Open(f.Odegun, !orderFixed && terms);
        Open(f.vadetar, !orderFixed && terms);
        if (f.Stra_Kosul && !conditions) {
            Open(f.Stra_Kosul, false);
            Picker("Stra_KosulRehbtn", false);
        }
        // The freight discount of the header, else that of the stock.
        if (prm.ISKONTO5_HESAPLANSI == 'E' && (IsInvoiceOrWaybill(kind) || IsOrder(kind))
            && (!WasOpened(document) || inserting)) {
            line.BolgFarr = header.Bolge_Farki_Isk;
            if (line.BolgFarr == 0 && prm.BOLGF_HERSATIR == 'H')
                line.BolgFarr = line.ST_NAKT;
            Put(f.Bolgef, line.BolgFarr);
            Set("STHAR_GCMIK2", header.Bolge_Farki_Isk);
        }
    }

    void Boxes() const
    {
        if (line.STra_SIP_TURU == 'S')
            Tick(f.Stoktan_Ayirma, true);
        Tick(f.Kesin_Plan, line.C_Yedek6 == 'P');
        if (f.FEskiKalem.Ecza_fat_tip == 1)
            Tick(f.kaplama, true);
        if (!f.SatsipOlus)
            return;
        Picker("saticikodurehbtn", line.Ekalan.startsWith('E'));
        if (line.Ekalan.isEmpty())
            Put(f.saticikodu, QString());
        if (f.SatsipOlus->Checked())
            Put(f.saticikodu, f.FAmbarEkAcik);
    }

    void Vat() const
    {
        if (!asSent)
            Set("STHAR_KDV", line.STra_KDV);
        Open(f.SatKDV, true);
    }

    void Depots() const
    {
        if (f.DepoKod && newPlace) {
            const int usual = UsualWarehouse(f, line);
            if (usual  // a shared card may name another branch's
                && document.FGnlKalemler.GetLocalDepo(*f.Query2, int16_t(usual), 0, false, false, false))
                Set("DEPO_KODU", usual);
            else if ((prm.stok_lokal_depo == 'E' || prm.C_Yedek7 != 'E')
                && (inserting || IntegerIn(row, "DEPO_KODU") == 0))  // else the line has said where its goods lie
                Set("DEPO_KODU", int(f.FDep1));
            if (f.TOPLUDEPOKODU && header.TopDepo)
                Set("DEPO_KODU", int(header.TopDepo));
            FollowBranch(f);
        }
        if (f.GDKod && f.FDep2 > 0)
            Set("I_YEDEK8", int(f.FDep2));
        if (f.TopluGDepo && newPlace && header.TopGirDepo)
            Set("I_YEDEK8", int(header.TopGirDepo));
        if (IsTransfer(kind)) {
            const int own = NeededSession().Branch();
            Open(f.GDKod, UsesLocalDepots(*f.Query, kind == afLokalDepo ? own : header.GirisCikisKod.Giris));
            Open(f.DepoKod, UsesLocalDepots(*f.Query, kind == afLokalDepo ? own : header.GirisCikisKod.Cikis));
        }
        if (f.DepoKod && kind == afAIrs && QualityLocksWarehouse.IsOn()) {
            const bool inspected = GetCariStokKilit(*f.Query, header.Cari.Kod, line.STra_KOD, header.Tarih);
            if (inspected)
                Set("DEPO_KODU", 1);
            Open(f.DepoKod, !inspected);
        }
    }

    void Codes()
    {
        if (!newPlace)
            return;
        const bool otherBranch = f.SubeKodu && f.Farklisube && f.Farklisube->Checked() && line.Stok_SubeKod != -1;
        Set("SUBE_KODU", otherBranch ? int(line.Stok_SubeKod) : NeededSession().Branch());
        ProposeProjectAndReference(f, line, {});
        if (f.stra_PlasKod)
            Set("PLASIYER_KODU", QString(header.Pla_Kodu));
        if (f.MuhasebeKodu && prm.ServicesHaveAccounts() && service && TextIn(row, "MUH_KODU").isEmpty())
            Set("MUH_KODU", AccountOfService(document, line.STMUHDKOD));
        if (f.SiparisNo && TextIn(row, "STHAR_SIPNUM").isEmpty() && kind != afDepo)
            Set("STHAR_SIPNUM", f.FSipNo);
        if (f.TalepNo && TextIn(row, "AMBAR_KABULNO").isEmpty())
            Set("AMBAR_KABULNO", f.FTalepNo);
        if (f.STRATESCARI || IsInvoiceOrWaybill(kind))
            Set("STHAR_CARIKOD", header.Cari_Kod2.isEmpty() ? QString(header.Cari.Kod) : QString(header.Cari_Kod2));
    }

    int DaysOfLineBefore() const  // that a new line takes over; 0: it doesn't
    {
        if (MeanTermAnyway.IsOn())
            return f.FGun;
        const TGnlKalem* last = GoesOut(kind) || !IsTrade(kind) ? nullptr : document.FGnlKalemler.SonKalem();
        return last ? last->STra_ODEGUN : 0;
    }

    void Dates() const
    {
        if ((f.FiiliTar || kind == afSSip) && !Column(row, "D_YEDEK10").AsDateTime().isValid())
            Set("D_YEDEK10", header.FiiliTarih);
        if ((f.Odegun || f.vadetar) && inserting && (!conditions || MeanTermAnyway.IsOn())) {
            const int days = DaysOfLineBefore();
            Set("STHAR_ODEGUN", days ? days : int(header.Cari.VADE_GUNU));
        }
        if (f.vadetar && IsZeroDate(Column(row, "VADE_TARIHI").AsDateTime())) {
            if (!IntegerIn(row, "STHAR_ODEGUN"))
                Set("STHAR_ODEGUN", int(header.OdemeGunu));
            Set("VADE_TARIHI", header.Tarih.addDays(IntegerIn(row, "STHAR_ODEGUN")));
        }
    }

    // The rate stands between the two prices.
    void Currency() const
    {
        if (!f.DovFiyat)
            return;
        const bool foreign = line.DOVTIP > 0 || header.Cari.DOVIZ_TIPI != 0, entry = f.PriceEntryAllowed(),
                   open = !orderFixed && !priceFixed && foreign && entry;
        for (TWinControl* field : {static_cast<TWinControl*>(f.DovFiyat), static_cast<TWinControl*>(f.DovKur)})
            Open(field, open);
        Picker("DovTipRehBtn", open);
        const bool closed = (!entry && NumberIn(row, "STHAR_DOVFIAT") > 0 && !orderFixed)
            || (priceFixed && newStock && prm.kosuldegismesin == 'E');
        if (closed && IntegerIn(row, "STHAR_DOVTIP") > 0) {
            const double rate = f.Rate->OfLine();
            Set("STHAR_BF", document.FiyatYuvarla(NumberIn(row, "STHAR_DOVFIAT") * rate));
            f.Rate->SetWithPrices(rate);
        } else if (!f.Feed->SharedReads())
            f.Currency->EnsureRateAndLira();
    }
};
}

void ShowBalance(TGnlFatFrm& f, const TGnlKalem& line, int depot)
{
    if (!f.SBakiye)  // the user may not see it
        return;
    const bool severalVariants = f.dbyapkod && f.dbyapkod->KombKalemler.size() > 1;
    if (severalVariants || (line.Yapilandir == 'E' && line.Yapkod.isEmpty() && NeededSession().Company().EsnekYap)) {
        f.SBakiye->Clear();
        return f.MesajSB->SetPanel(15, {});
    }
    TGnlFat& document = *f.GnlFat;
    if (f.AltFat == afLokalDepo && f.GnlPrm->C_Yedek7 == 'H')
        depot = IntegerIn(*f.KalemQ, "DEPO_KODU");
    const double balance = document.KalemBakiye(false, *f.Query2, line.STra_KOD, NeededSession().Branch(), depot,
        line.Yapkod, f.Balance->IsReserved(line.STra_SIP_TURU), false);
    f.SBakiye->SetFloat(balance);
    f.MesajSB->SetPanel(15, FormatNDSValue(balance, document.NDSVal[ndstMiktar], document.NDSOndalikTipi));
}

static void ClearLine(TGnlFatFrm& f)
{
    TXQuery& row = *f.KalemQ;
    for (TWinControl* field : {static_cast<TWinControl*>(f.Isim), static_cast<TWinControl*>(f.Muhisim),
             static_cast<TWinControl*>(f.saticikodu), static_cast<TWinControl*>(f.Bolgef)})
        Put(field, QString());
    for (const char* column : {"STHAR_KDV", "STHAR_BF", "STHAR_DOVTIP", "STHAR_DOVFIAT"})
        Column(row, column).Set(0);
    for (TCheckBox* box :
        {f.Tutarmi.get(), f.SatsipOlus.get(), f.Stoktan_Ayirma.get(), f.Kesin_Plan.get(), f.kaplama.get()})
        Tick(box, false);
    if (f.Kesin_Plan)
        Column(row, "C_YEDEK6").Set("K");
    Put(f.SBakiye, 0.0);
    Put(f.Tutar, 0.0);
}

void TGnlFatFrm::PrepareLineFields(TGnlKalem* line, bool found)
{
    if (!line)
        return;
    if (!found)
        return ClearLine(*this);
    Sources->ShowLine();
    StockDefaults defaults{*this, *line};
    defaults.Codes();
    defaults.Depots();
    defaults.Units();
    const bool seen = !Feed->SharedReads();  // else one of many lines, which brings its own price
    if (seen) {
        defaults.Price();
        defaults.Names();
    }
    defaults.Quantities();
    defaults.SpecialFields();
    defaults.Vat();
    defaults.Discounts();
    defaults.Boxes();
    defaults.Dates();
    defaults.Currency();
    if (seen)
        ShowBalance(*this, *line);
}

QString UsualReference(const TGnlFatFrm& f)
{
    return IsOrder(f.AltFat) && f.KalemQ->State() == dsInsert && !f.MuhRef.isEmpty()
        ? f.MuhRef
        : QString(f.GnlPrm->Refkod);
}

void ProposeProjectAndReference(TGnlFatFrm& f, const TGnlKalem& line, const QString& variant)
{
    if (!f.Proje && !f.MuhRefKod)
        return;
    const TUstBilgiler& header = f.GnlFat->Ust;
    const bool inHouse = f.AltFat == afLokalDepo || (IsSlip(f.AltFat) && header.CikisYeri != 'F');
    const QString account = inHouse ? QString(header.Cari_Kod2) : QString(header.Cari.Kod);
    const bool waitsForVariant = variant.isEmpty() && line.Yapilandir == 'E' && NeededSession().Company().EsnekYap;
    const TRefProje agreed = waitsForVariant
        ? TRefProje()
        : GetRefProjeKodu({.customer = account, .variant = variant, .stock = line.STra_KOD});
    const TRefProje codes = CodesOfLine(header, agreed, UsualReference(f));
    if (f.Proje)
        Column(*f.KalemQ, "PROJE_KODU").Set(codes.ProjeKodu);
    if (f.MuhRefKod)
        Column(*f.KalemQ, "S_YEDEK1").Set(codes.ReferansKodu);
}
