// The goods of an invoice. Their total is that of the header; where the company tells accounts, projects or branches
// apart, the lines give the shares.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/posting/journal/journal_steps.h"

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

// What the goods of this total had cost on the waybills that they were posted with. Another rate, a new price and
// customs make them dearer.
double JournalBuilder::PostedWithWaybills(double total) const
{
    QStringList rows;
    for (const TGnlKalemPtr& line : Kalemler)
        rows += QString::number(line->Irs_Inckeyno);
    const CachedRows waybills(
        Database().run(Sql("select inckeyno, sthar_nf from tblsthar where inckeyno in %1", rows).toStdString()));
    QHash<int, double> prices;
    for (int row = 0; row < waybills.RowCount(); row++)
        prices[waybills.Integer("inckeyno", row)] = waybills.Float("sthar_nf", row);
    long double posted = 0;
    for (size_t i = 0; i < Kalemler.size(); i++) {
        const TGnlKalem& line = *Kalemler[i];
        const double price = prices.value(line.Irs_Inckeyno, line.STra_NF);
        posted += line.STra_NF == 0 ? 0 : MalTutari(i) * price / line.STra_NF;
    }
    return std::abs(double(total - posted)) < 0.01 * double(Kalemler.size()) ? total : Yuvarla(posted);
}

void JournalBuilder::MalSatirlari()
{
    double total = MalToplami();
    // the waybills of this invoice were posted: their account is balanced
    const bool posted = Ust.Yedek == 'F' && !Fat.Flagler.contains(fgAlisIrsMuh);
    if (posted) {
        if (Ust.FtIrSip == afAFat && Fat.Onaylandimi())
            Hata.Ekle(false, 0, 0, THataTip::htBilgi, Msg(1865, "This invoice was made of a waybill that"));
        const double waited = PostedWithWaybills(total);
        FisSatiriEkle(kDetayli, Yer(Ust.AlisIrsKarsiKod), waited);
        total = Yuvarla((long double)total - waited);
        if (total == 0)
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
        const bool service = HizmetSatiriMi(line);
        TFisYeri place = Yer(service ? QString(line.MuhasebeKodu) : DetayHesabi(line), line.ReferansKodu,
            byPlace || service ? QString(line.ProjeKodu) : QString());
        if (byPlace || service)
            place.Sube = Sube(line);
        else if (byDetail)
            place.Detay = DetayAnahtari(line);
        shares.Ekle(place, MalTutari(i) - GiderPayi(i) + (withVat ? KalemKdv(i) : 0), Miktar(line));
    }
    Satirlar(byPlace || services || !byDetail ? kYerli : kDetayli,
        withVat || import || posted ? shares.Paylastir(total, Ondalik)
                                    : shares.Yuvarla(total, Ondalik, 0.01 * double(Kalemler.size())));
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
