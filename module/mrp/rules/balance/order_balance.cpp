/*
 * Keeps the books on both sides of the balance: a need owns its links and running sums per kind of
 * document, and a document lists the needs that use it. The two sides do not update each other.
 * Whoever adds a link with BaglantiEkle also has to record the use and raise OnerilenMiktar at its
 * document, and a cancellation has to be made on both sides too. From its uses the document then
 * tells what has to become of it.
 */
#include "module/mrp/rules/balance/order_balance.h"

using TLink = TBaglantiBaseDataRec;
static bool IsMore(double value) { return value > 1e-10; }
static bool IsNew(const TLink& link) { return IsMore(link.YeniYaratilanMiktar); }

// ---- The need

TMRPSipProcessData::TSums TMRPSipProcessData::SumsOf(TBelgeTipi kind)
{
    // Gives references to the fields of the need, so that writing to them changes the need. Any
    // kind but a work order or a request ends at the sums for orders, so btDepo has to be sorted
    // out before.
    return kind == btIsemri ? TSums{IsemriMiktar, YeniIsemriMiktar}
        : kind == btTalep   ? TSums{TalepMiktar, YeniTalepMiktar}
                            : TSums{SiparisMiktar, YeniSipMiktar};
}

// The need owns a copy of the link. It has its own place on the heap, so the reference stays good
// while more links are added, until KullanimlariIptalEt frees them.
TLink& TMRPSipProcessData::BaglantiEkle(const TLink& BaglantiData, bool NewSonucData, double SiparisMiktari)
{
    TLink& link = *links.emplace_back(std::make_unique<TLink>(BaglantiData));
    if (link.BelgeTipi == btDepo) {
        StokMiktar += link.Miktar;
        return link;
    }
    // Sums grow by what the need uses, YeniYaratilanMiktar by the whole document: 4 used of a new
    // order of 10 add 4 to SiparisMiktar and YeniSipMiktar, but 10 to the link.
    BelgeMiktarArttir(link.BelgeTipi, link.Miktar, !link.IsPlanned());
    if (NewSonucData && (link.YeniBelgeNo > 0 || link.MiktarArtirimBaglantisi))
        link.YeniYaratilanMiktar += SiparisMiktari;
    return link;
}

void TMRPSipProcessData::BelgeMiktarArttir(TBelgeTipi BelgeTipi, double Quantity, bool YeniBelge)
{
    BelgeMiktarAzalt(BelgeTipi, -Quantity, YeniBelge);
}

void TMRPSipProcessData::BelgeMiktarAzalt(TBelgeTipi BelgeTipi, double Quantity, bool YeniBelge)
{
    if (BelgeTipi == btDepo)
        return;
    const auto [all, made] = SumsOf(BelgeTipi);
    // Taking 7 from 5 leaves 0, so adding the 7 again would not restore the 5.
    all = std::max(0.0, all - Quantity);
    if (YeniBelge)
        made = std::max(0.0, made - Quantity);
}

// Leaves MRPSipList of the documents as it is. The destructor comes through here as well, so the
// hook also runs when a need dies.
void TMRPSipProcessData::KullanimlariIptalEt(bool BelgeleriSifirla)
{
    YedirilenMiktar = 0;
    for (auto& link : links) {
        // Links before this one are already null in the list, so the hook must not search or sum
        // the links of this need, nor add any.
        if (OnBeforeDestroyBaglantiBaseData)
            OnBeforeDestroyBaglantiBaseData(*this, *link);
        link.reset();
    }
    links.clear();
    if (BelgeleriSifirla)
        StokMiktar = SiparisMiktar = YeniSipMiktar = TalepMiktar = YeniTalepMiktar = IsemriMiktar = YeniIsemriMiktar =
            0;
}

// The result keeps the order in which links were added and does not own them.
TMRPSipProcessData::TLinks TMRPSipProcessData::Chosen(const auto& fits) const
{
    TLinks chosen;
    for (const auto& link : links)
        if (fits(*link))
            chosen.push_back(link.get());
    return chosen;
}

static TLink* First(const TMRPSipProcessData::TLinks& list) { return list.empty() ? nullptr : list.front(); }

TLink* TMRPSipProcessData::FindBaglantiData(TBelgeTipi BelgeTipi, int SatSip_InckeyNo) const
{
    // Finds orders and requests only: for a work order or depot stock the answer is null, whatever
    // the number.
    return First(Chosen([&](const TLink& link) {
        return link.IsSupply() && link.BelgeTipi == BelgeTipi && link.SatSip_InckeyNo == SatSip_InckeyNo;
    }));
}

TLink* TMRPSipProcessData::FindNewBaglantiData(TBelgeTipi BelgeTipi, int YeniBelgeNo) const
{
    return First(
        Chosen([&](const TLink& link) { return link.BelgeTipi == BelgeTipi && link.YeniBelgeNo == YeniBelgeNo; }));
}

TLink* TMRPSipProcessData::GetIsemriBaglanti() const { return First(GetIsEmriBaglantiList()); }

TMRPSipProcessData::TLinks TMRPSipProcessData::GetIsEmriBaglantiList() const
{
    return Chosen([](const TLink& link) { return link.BelgeTipi == btIsemri; });
}

TMRPSipProcessData::TLinks TMRPSipProcessData::GetYeniSipTalepListesi() const
{
    // An existing line counts too if this link makes it larger.
    return Chosen(
        [](const TLink& link) { return link.IsSupply() && (!link.SatSip_InckeyNo || link.MiktarArtirimBaglantisi); });
}

double TMRPSipProcessData::Sum(const auto& fits, double TLink::*value) const
{
    double sum = 0;
    for (const auto& link : links)
        if (fits(*link))
            sum += (*link).*value;
    return sum;
}

double TMRPSipProcessData::MamulGereksinimMiktari() const
{
    // Work orders made or enlarged count with all that is made, existing ones with their
    // PlanMiktari.
    return GetYeniYaratilanToplamBelgeMiktari(btIsemri) + GetPlanlananMiktar(btIsemri);
}

double TMRPSipProcessData::GetYeniYaratilanToplamBelgeMiktari() const
{
    return Sum(IsNew, &TLink::YeniYaratilanMiktar);
}

double TMRPSipProcessData::GetYeniYaratilanToplamBelgeMiktari(TBelgeTipi BelgeTipi) const
{
    return Sum(
        [&](const TLink& link) { return link.BelgeTipi == BelgeTipi && IsNew(link); }, &TLink::YeniYaratilanMiktar);
}

static bool IsSubcontracted(const TLink& link)
{
    // A link without terms is not taken as subcontracted, which also lets the caller below read
    // StokCari unchecked.
    return link.IsSupply() && IsNew(link) && link.StokCari && link.StokCari->Fason;
}

double TMRPSipProcessData::GetYeniYaratilanFasonMiktari() const
{
    return Sum(IsSubcontracted, &TLink::YeniYaratilanMiktar);
}

double TMRPSipProcessData::GetYeniYaratilanFasonCariMiktari(TTextId CariKodu) const
{
    return Sum([&](const TLink& link) { return IsSubcontracted(link) && link.StokCari->CariKodu == CariKodu; },
        &TLink::YeniYaratilanMiktar);
}

double TMRPSipProcessData::GetYeniAcilacakIsemriMiktari() const
{
    // Asking for a new number leaves out existing work orders that are only made larger; the sum
    // by kind above includes them.
    return Sum([](const TLink& link) { return link.BelgeTipi == btIsemri && link.YeniBelgeNo > 0 && IsNew(link); },
        &TLink::YeniYaratilanMiktar);
}

double TMRPSipProcessData::GetFasonIsemriBelgeMikari() const
{
    // Adds what this need uses, not what is made, so existing work orders count too.
    return Sum(
        [](const TLink& link) { return link.BelgeTipi == btIsemri && link.StokCari && link.StokCari->Fason_Isemri; },
        &TLink::Miktar);
}

double TMRPSipProcessData::GetPlanlananMiktar(TBelgeTipi BelgeTipi) const
{
    return Sum([&](const TLink& link) { return link.BelgeTipi == BelgeTipi && link.IsPlanned(); }, &TLink::PlanMiktari);
}

double TMRPSipProcessData::GetDevredenGirisMiktar() const
{
    // A link that itself makes the document brings nothing from earlier days, hence the test for
    // !IsNew. No link passes both this test and ofPlan, as IsPlanned excludes new numbers and
    // enlargements, so nothing is added twice.
    const auto ofNewDocument = [](const TLink& link) {
        return link.DevirdenGelenYeniBelgeKullanimi
            && ((link.YeniBelgeNo > 0 && !IsNew(link)) || link.MiktarArtirimdanKullanimBaglantisi);
    };
    const auto ofPlan = [](const TLink& link) {
        return link.IsPlanned() && IsMore(link.PlandanKullanilanMiktar) && link.PlandanKullanimDevirMi;
    };
    return StokMiktar + Sum(ofNewDocument, &TLink::Miktar) + Sum(ofPlan, &TLink::PlandanKullanilanMiktar);
}

bool TMRPSipProcessData::KontrolMinsipMikAndLotSize(const TSonucMRPProcessBaseData& SonucData)
{
    // A copy, so that switching off MpsTepeMamul does not touch the shared terms.
    TSiparisKurali rule = SonucData.GecerliPolitika->Kural;
    rule.MpsTepeMamul = false;
    const double proposed = SonucData.OnerilenToplamMiktar();
    // The assignment sets the mark and returns true at once, so the least order is looked at only
    // when lots give no reason. Neither mark is cleared here.
    if (!SonucData.MRPSipList.empty() && SipVerPolitika(proposed, rule) > proposed)
        return BelgeEslesmeLotSizeMiktarFazlaligindan = true;
    // Compares only what needs use, without what is delivered, set aside or on its way: 3 used
    // with a MinSipMiktar of 5 sets the mark.
    if (SonucData.OnerilenMiktar < SonucData.StokCari->Kural.MinSipMiktar)
        return BelgeEslesmeMinSipMiktenDolayi = true;
    return false;
}

// ---- The document

TSiparisSonuc TSonucMRPProcessBaseData::SiparisSonuc() const
{
    using enum TSiparisSonuc;
    constexpr double tolerance = 1e-4;
    if (!FInitBelgeNo)
        return MRPSipList.empty() ? ssCancelInsert : ssInsert;
    // An unused document with something on its way is not deleted. It stays untouched once all of
    // it is delivered, and is updated otherwise.
    if (MRPSipList.empty())
        return YoldakiMiktar <= 0 ? ssDelete : KullanilabilirMiktar() <= tolerance ? ssNone : ssUpdate;
    // With SiparisMiktari 10, 4 delivered and 6 used, the total is 10 and the document stays if
    // its date does too. With 5 used it is 9, and an update follows.
    const bool same = std::abs(OnerilenToplamMiktar() - SiparisMiktari) <= tolerance
        && OnerilenTeslimTarihi == EskiTeslimTarihi;
    return same ? ssReserved : ssUpdate;
}

void TSonucMRPProcessBaseData::KullanimlariIptalEt(const TMRPSipProcessData& MRPSipData)
{
    // The need is recognised by its address. One need may have several uses here, and each takes
    // its own quantity off.
    std::erase_if(MRPSipList, [&](const TKullanimData& use) {
        if (use.MRPSipData != &MRPSipData)
            return false;
        OnerilenMiktar -= use.KullanimMiktari;
        return true;
    });
    // With nobody left to ask for another date, the one that was read applies again.
    if (MRPSipList.empty()) {
        OnerilenTeslimTarihi = EskiTeslimTarihi;
        ToplamKapasitePlanMik = 0;
    }
}

TSonucMRPProcessBaseData::TPlanUse TSonucMRPProcessBaseData::LastPlanUse(const auto& fits) const
{
    // Goes back from the latest use, but through the links of each need from the front. The needs
    // are read through their pointers, so they must still exist.
    for (auto use = MRPSipList.rbegin(); use != MRPSipList.rend(); ++use)
        if (fits(*use->MRPSipData))
            for (const auto& link : use->MRPSipData->KarsilamaListesi())
                if (link->SonucMRPProcessData == this && IsMore(link->PlanMiktari))
                    return {use->MRPSipData, link.get()};
    return {};
}

bool TSonucMRPProcessBaseData::PlandanKullanilanMiktarDevirMi(const TMRPSipProcessData& MRPSipData) const
{
    // Any other day counts, earlier or later; the link found turns into true, null into false.
    return LastPlanUse([&](const TMRPSipProcessData& need) {
        return need.IhtiyacTarihi != MRPSipData.IhtiyacTarihi;
    }).link;
}

TSonucMRPProcessBaseData::TPlanUse TSonucMRPProcessBaseData::SonPlanBaglantisiniGetir() const
{
    return LastPlanUse([](const TMRPSipProcessData&) { return true; });
}
