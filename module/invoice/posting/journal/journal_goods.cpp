// The goods of an invoice. Their total is that of the header; where the company tells accounts, projects or branches
// apart, the lines give the shares.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/journal/journal_steps.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/posting/ledger/ledger_provider.h"

static constexpr TSatirTuru kYerli{0, 1513, 'N', true}, kDetayli{0, 1523, 'N', true}, kAlisIade{0, 1517, 'N', true},
    kAlis{0, 1519, 'N', true}, kSatis{0, 1521, 'N', true}, kMiktar{0, 1523, 'N'};

// The price of a parcel stands on the goods in it.
bool JournalBuilder::MalKalemi(const TGnlKalem& Kalem) const { return !(Kalem.KoliStok && IsGeneralParamOn()); }

// On purchases the company may take the special consumption tax into the cost of the goods; their returns follow.
// Deferred tax costs nothing.
bool JournalBuilder::OtvMalaDahil() const { return OtvFiyatta() && !IsIhracKayitli(Fat); }
bool JournalBuilder::OtvFiyatta() const
{
    const bool returned = Ust.Tipi == ftIade;
    if (Ust.FtIrSip == afAFat || Ust.FtIrSip == afAIrs || Ust.FtIrSip == afASip)
        return !returned && Prm.musteri_risk_borcalac == 'E';
    return returned && Direction == 'C' && Ust.OTV != 0 && !Oturum.Login().database.empty()
        && GetCachedParamQuery(PRM_AFATURA)->IsOn("C_YEDEK13");
}

bool JournalBuilder::KdvMaliyette() const
{
    return VatIsCost(Fat) && Fat.IsFatura() && Ust.Yedek != 'F' && !IsIhracKayitli(Fat);
}

// What a line adds to the goods: its net amount, and the discounts that have accounts of their own.
long double JournalBuilder::MalTutari(size_t Index) const
{
    const TGnlKalem& line = *Kalemler[Index];
    if (!MalKalemi(line))
        return 0;
    const double quantity = line.STra_HTUR == 'E' ? 1 : Fat.FGnlKalemler.HesMik(line);
    long double amount = (long double)line.STra_NF * quantity;
    const int inPrice = OtvFiyatta() && !ChargesCommunicationTax.IsOn();  // the communication tax never is part of it
    amount += (OtvMalaDahil() - inPrice) * (long double)line.SpecialTaxOfPiece * quantity;
    if (IskontoAyri)
        amount += (long double)line.ToplamMalFIsk * quantity;
    for (int k = 1; k <= 9; k++)
        amount += AyriIskonto(line, k);
    return amount;
}

long double JournalBuilder::Miktar(const TGnlKalem& Kalem) const
{
    return (long double)Fat.FGnlKalemler.GCMFMik(Kalem)
        * Fat.FGnlKalemler.KlmCvr(uint8_t(std::max(Sirket.Ent_F.WhichQuantity.digitValue(), 0)), Kalem);
}

// Invoices that the head office makes for its branches hold lines of each.
int JournalBuilder::Sube(const TGnlKalem& Kalem) const
{
    return Fat.SubeFiltresiz() && Kalem.Stra_SubeKodu >= 0 ? Kalem.Stra_SubeKodu : Oturum.Branch();
}

double JournalBuilder::MalToplami() const
{
    long double total = Ust.BrutTutar;
    if (!IskontoAyri) {
        total -= (long double)Ust.Sat_IskT + Ust.MFaz_IskT;
        for (const TGenIsk& discount : Ust.Gen_Isk.items)
            total -= discount.Tutar;
    } else if (Eczaci) {  // a pharmacist's first discount is part of the price
        for (const TGnlKalemPtr& line : Kalemler)
            total -= line->KalemDetay.SatIsk1;
    }
    if (OtvMalaDahil())
        total += Ust.OTV;
    if (KdvMaliyette())
        total += Ust.KDV;
    // worth what the supplier gets, and the costs that came on top where they are posted
    if (Fat.Flagler.contains(fgIthalat)) {
        total += (long double)Ust.Ithalat.TLFob - Ust.GenelToplam;
        for (int k = 1; k <= 5 && Prm.ITHMUHYAZMA != 'E'; k++)
            total += Ust.Ithalat.Tutar[k];
    }
    for (size_t i = 0; i < Kalemler.size(); i++)
        total -= GiderPayi(i);
    return Yuvarla(total);
}

static const TSpecialParam quantityAccounts{"FATURA", "MIKTARNAZIMHESAP", 43730,
    "Short name of the company that also posts the quantities", TSpecialParam::Text};

// Where the goods of a line go.
TFisYeri JournalBuilder::MalYeri(const TGnlKalem& Kalem)
{
    const bool service = HizmetSatiriMi(Kalem);
    return Yer(service ? QString(Kalem.MuhasebeKodu) : DetayHesabi(Kalem), Kalem.ReferansKodu,
        DetayliEntegre() || service ? QString(Kalem.ProjeKodu) : QString());
}

std::vector<Enteg_rec> JournalBuilder::MalYerleri()
{
    std::vector<Enteg_rec> places(Kalemler.size());
    for (size_t i = 0; i < places.size(); i++) {
        places[i].Tutar = double(MalTutari(i));
        try {
            const TFisYeri place = MalYeri(*Kalemler[i]);
            places[i].Kod = place.Hesap;
            places[i].MuhRefKod = place.Referans;
            places[i].proje_kodu = place.Proje;
        } catch (const TDurdu&) {  // its card has lost its accounts
        }
        FormatAccountCode(places[i].Kod);
        NormalizeAccRecord(places[i]);
    }
    return places;
}

std::vector<Enteg_rec> TDocumentLedger::PlacesOfGoods()
{
    const BranchScope there(document.FSube_Kodu);
    TXQuery details;
    return JournalBuilder(document, QChar(AltFatGC[document.FAltFat]), details, {}, false).MalYerleri();
}

void JournalBuilder::MalSatirlari()
{
    const double total = MalToplami();
    if (Ust.Yedek == 'F'
        && !Fat.Flagler.contains(fgAlisIrsMuh)) {  // its waybills were posted: their account is balanced
        if (Ust.FtIrSip == afAFat && Fat.Onaylandimi())
            Hata.Ekle(false, 0, 0, THataTip::htBilgi, Msg(1865, "This invoice was made of a waybill that"));
        FisSatiriEkle(kDetayli, Yer(Ust.AlisIrsKarsiKod), total);
        return;
    }
    const bool byPlace = DetayliEntegre(), byDetail = DetayHesapli();
    const bool services = std::ranges::any_of(
        Kalemler, [&](const TGnlKalemPtr& line) { return HizmetSatiriMi(*line); });
    const bool again = std::ranges::any_of(Kalemler, [&](const TGnlKalemPtr& line) { return TakesReturnBack(*line); });
    if (!byPlace && !byDetail && !services && !again) {
        FisSatiriEkle(Direction == 'C' ? kSatis
                : IadeMi()             ? kAlisIade
                                       : kAlis,
            Yer(GenelMalHesabi()), total, Fat.FGnlKalemler.ToplamMiktar(Sirket.Ent_F.WhichQuantity, false));
        return;
    }
    const bool withVat = KdvMaliyette(), import = Fat.Flagler.contains(fgIthalat);
    TKovalar shares;
    for (size_t i = 0; i < Kalemler.size(); i++) {
        const TGnlKalem& line = *Kalemler[i];
        if (!MalKalemi(line))
            continue;
        TFisYeri place = MalYeri(line);
        if (byPlace || HizmetSatiriMi(line))
            place.Sube = Sube(line);
        else if (byDetail)
            place.Detay = DetayAnahtari(line);
        shares.Ekle(place, MalTutari(i) - GiderPayi(i) + (withVat ? KalemKdv(i) : 0), Miktar(line));
    }
    Satirlar(byPlace || services || !byDetail ? kYerli : kDetayli,
        withVat || import ? shares.Paylastir(total, Ondalik) : shares.Yuvarla(total, Ondalik, RoundingOfLines()));
    if (byDetail && quantityAccounts.IsOn()
        && quantityAccounts.Value().compare(Oturum.State().DatabaseName, Qt::CaseInsensitive) == 0)
        MiktarSatirlari();
}

// A company named in the setting keeps quantities, too: on memorandum accounts, other accounts 1 and 2 of the stocks.
void JournalBuilder::MiktarSatirlari()
{
    TKovalar quantities[2];
    for (const TGnlKalemPtr& line : Kalemler)
        for (const int side : {0, 1})
            quantities[side].Ekle(Yer(StokDetayi(*line).Sat_Hes_Kod[side + 1]), Miktar(*line));
    for (const int side : {0, 1})
        Satirlar(kMiktar, quantities[side].Yuvarla(0, Ondalik, 0), side ? -1 : 1);
}
