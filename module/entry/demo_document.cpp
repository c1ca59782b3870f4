/*
 * Enters demo documents through the same document engine that holds their header, lines and
 * totals. Begin fills the header, AddLine is called for each line and copies dates and terms from
 * that header, and Save makes the totals, runs the checks and books the result. The calls must
 * come in that order. A step that fails ends in a warning raised by Need.
 */
#include "module/entry/demo_document.h"
#include "module/banking/rules/cards/card_records.h"
#include "module/core/format/dates.h"
#include "module/data/cards/customer.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/params.h"
#include "module/orders/engine/states/order_states.h"
#include "platform/base/errors.h"

static constexpr int secondWarehouse = 50;

TDemoDocument::TDemoDocument(TAltFat kind)
    : program(KindProgram(kind)), fat(&errors, GetFatParam(kind), kind, false, &q)
{}

void TDemoDocument::Need(bool done)
{
    if (!done)
        RaiseWarning(fat.Ust.FatIrs_No + ": " + errors.HataMesajiGetir());
}

void TDemoDocument::Begin(const TDemoKey& key, const QDateTime& day, TDemoTerms terms, int due)
{
    TUstBilgiler& u = fat.Ust;
    // Set before the first Need, whose warning starts with this number.
    u.FatIrs_No = u.Gib_Fatirs_No = key.number;
    Need(CariBilgiGetir(key.customer, u.Cari, q));
    u.Tarih = u.FiiliTarih = u.Entegre_Trh = u.FiyatTarihi = u.KosulTarihi = u.DovBazTar = day;
    // due counts for orders, requests and offers only; other documents take the day itself.
    u.Siparis_Test = IsOrder(key.kind) || IsRequestOrOffer(key.kind) ? day.addDays(due) : day;
    // A dealer gets 45 days whatever the customer card says; the payment date below follows from
    // this figure.
    u.OdemeGunu = int16_t(terms == TDemoTerms::OfDealer ? 45 : u.Cari.VADE_GUNU);
    u.OdemeTarihi = day.addDays(u.OdemeGunu);
    u.Tipi = terms == TDemoTerms::Return ? ftIade : terms == TDemoTerms::ByCard ? ftKapali : ftAcik;
    if (terms == TDemoTerms::ByCard)
        u.KasaKodu = QString("00");
    if (terms == TDemoTerms::OfDealer)
        u.KosulKodu = QString("BAYI");
    // Comes after the general choice of Tipi because it replaces it with an order state.
    if (terms == TDemoTerms::Unapproved)
        u.Tipi = TFatTip(osWaiting);
}

// The lines are fetched only when the header was found, and either failure raises the warning.
void TDemoDocument::Load(const TDemoKey& key)
{
    Need(fat.BulVeGetir(key.kind, key.number, key.customer, true, false, false) && fat.KalemleriGetir(false));
}

void TDemoDocument::AddLine(const TDemoLine& wanted)
{
    TGnlKalem line;
    // Fetches the line for the stock code first; the wanted price, quantity and the rest are then
    // laid over it.
    Need(fat.KalemBulVeGetir(wanted.stock, 1, true, line, nullptr));
    line.STra_GCMIK = wanted.quantity;
    line.STra_BF = line.Yed_Bf = wanted.price;
    line.STra_SatIsk = wanted.discount;
    line.STra_IAF = wanted.cost;
    line.STra_MALFISK = wanted.free;
    line.STra_DOVFIAT = wanted.dollars;
    // The comparison gives 1 for a line with a dollar price and 0 for one without.
    line.STra_DOVTIP = wanted.dollars != 0;
    line.Stra_KosulK = fat.Ust.KosulKodu;
    line.STra_ODEGUN = fat.Ust.OdemeGunu;
    line.DEPO_KODU = 1;
    line.Stra_FiiliTar = fat.Ust.FiiliTarih;
    if (wanted.supplier)
        line.Ekalan = QString("E") + wanted.supplier;
    if (wanted.shippedFrom) {
        line.DEPO_KODU = secondWarehouse;
        line.KalemDetay.SevkSubeDepo = wanted.shippedFrom;
        line.KalemDetay.MusteriyeSevk = 'H';
    }
    if (IsOrder(fat.FAltFat) || IsRequestOrOffer(fat.FAltFat)) {
        line.STra_SIPKONT = fat.KontrolNoGetir(true) + 1;
        line.STra_testar = fat.Ust.Siparis_Test;
    }
    if (fat.FAltFat == afSSip)  // the own field that the demo company requires: a parcel for each dozen
        line.KulTanimSahaJson = QString(R"({"KOLISAYISI_6": %1})").arg(std::ceil(wanted.quantity / 12));
    Need(fat.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true));
}

void TDemoDocument::Save(TDemoTerms terms)
{
    fat.ToplamOlustur();
    // Withholding is worked out from finished totals and changes them, so they are made a second
    // time.
    if (terms == TDemoTerms::Withheld) {
        fat.Withholding.TevkifatOlustur(false);
        fat.ToplamOlustur({.first = false});
    }
    // Built after the totals, since the single card instalment covers the whole GenelToplam. It is
    // handed over only for ByCard.
    TKartListe paid{
        .Satirlar = {{.SozKodu = "FKART", .TaksitSay = 1, .Tutar = fat.Ust.GenelToplam, .TahTipi = ttKrediKarti}}};
    // Booking starts only if the checks pass. It opens no transaction of its own, so that is left
    // to the caller.
    Need(fat.HesapOncesiKontroller()
        && fat.HesaplaraIsle(
            &number, {.ownTransaction = false, .paid = terms == TDemoTerms::ByCard ? &paid : nullptr}));
}
