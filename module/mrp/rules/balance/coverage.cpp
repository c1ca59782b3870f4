/*
 * Rebuilds, day by day, how the needs of one stock were covered, from the rows that a planning run
 * left in the tables. KarsilamaOku reads days, proposals and open documents and hands them to the
 * constructor, which does the whole distribution; Ihtiyac then only looks up its result. From day
 * to day a list of sources carries what is left, and Take moves quantities from it into the needs.
 * Needs and documents point at each other, so both live in deques, whose elements keep their
 * addresses as more are appended.
 */
#include "module/mrp/rules/balance/coverage.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/run/results.h"

namespace mrp {

static bool IsSome(double quantity) { return quantity > 1e-7; }  // the tables hold 8 decimals

TStokKarsilama::TKaynak TStokKarsilama::Document(TBelgeTipi kind, TTextId number, QDate due, double quantity)
{
    TSonucMRPProcessBaseData& document = documents.emplace_back();
    document.FInitBelgeNo = number;
    document.EskiTeslimTarihi = document.OnerilenTeslimTarihi = due;
    document.SiparisMiktari = document.EskiSiparisMiktari = quantity;
    return {{.BelgeTipi = kind, .TeslimTarihi = due, .ToplamBelgeMiktari = quantity, .SonucMRPProcessData = &document},
        quantity};
}

// What has counted of the documents that came due. Others may have been there when the run was made.
void TStokKarsilama::AddOpen(
    TBelgeTipi kind, double quantity, std::span<const TAcikBelgeSatiri> due, TKaynaklar& sources)
{
    // The quantity is dealt out to the documents in their order, each up to its own size: with 8
    // to share, documents of 5 and 6 get 5 and 3, while the link of the second still shows 6 as
    // its whole quantity.
    for (const TAcikBelgeSatiri& each : due) {
        if (each.Tip != kind || !IsSome(quantity))
            continue;
        TKaynak& source = sources.emplace_back(Document(kind, each.No, each.Tarih, each.Miktar));
        source.link.CariKoduRec = each.CariKodu;
        source.link.SatSip_InckeyNo = each.InckeyNo;
        source.link.IsemriNoRec = kind == btIsemri ? each.No : 0;
        source.left = std::min(each.Miktar, quantity);
        quantity -= source.left;
    }
    // What no document accounts for still covers needs, through one without a number. Its line is
    // -1 because 0 stands for a line not written yet, and GetYeniSipTalepListesi would list it as
    // new.
    if (IsSome(quantity))
        sources.emplace_back(Document(kind, 0, {}, quantity)).link.SatSip_InckeyNo = -1;
}

TStokKarsilama::TKaynaklar TStokKarsilama::Proposed(const TMRP& day, std::span<const TMrpSip> proposals)
{
    TKaynaklar sources;
    // With BugunIsemGiris 12, DevIsEm 2 and a proposed work order of 7, a remainder of 3 gets a
    // source of its own below.
    double ownWork = day.BugunIsemGiris - day.DevIsEm;
    for (const TMrpSip& each : proposals) {
        if (each.SipTar != day.Tarih)
            continue;
        // The letter in Sip_Isemri is itself the value of the enumerator: 'I' is btIsemri.
        TKaynak& source = sources.emplace_back(Document(TBelgeTipi(each.Sip_Isemri), 0, each.TesTar, each.SipMik));
        source.isNew = true;
        // Numbers run on across days, so a proposal that is left over never shares its number with
        // a later one. Being above 0, the number also keeps IsPlanned false.
        source.link.YeniBelgeNo = ++proposed;
        source.link.CariKoduRec = each.Satici_Kodu;
        source.link.BildirimTar = each.HaberTar;
        source.link.YukleGec = each.YukleGec;
        source.link.HaberGec = each.HaberGec;
        if (each.Sip_Isemri == 'I')
            ownWork -= each.SipMik;
    }
    if (IsSome(ownWork)) {  // made together with its product, without a work order of its own
        TKaynak& source = sources.emplace_back(Document(btIsemri, 0, day.Tarih, ownWork));
        source.link.YeniBelgeNo = ++proposed;
        source.link.BildirimTar = {};
    }
    return sources;
}

// Goes through the sources in their order and returns what they could not cover. The need gets a
// copy of the link, so the same source can serve later needs with another Miktar.
double TStokKarsilama::Take(TMRPSipProcessData& need, TKaynaklar& sources, double quantity)
{
    for (TKaynak& source : sources) {
        const double taken = std::min(source.left, quantity);
        if (!IsSome(taken))
            continue;
        source.link.Miktar = taken;
        // Only the first need that uses a new document is charged with making all of it: if it
        // takes 4 of a proposal of 10, its YeniYaratilanMiktar is 10, and that of the next user
        // stays 0.
        need.BaglantiEkle(source.link, std::exchange(source.isNew, false), source.link.ToplamBelgeMiktari);
        need.YedirilenMiktar += taken;
        if (TSonucMRPProcessBaseData* const document = source.link.SonucMRPProcessData) {
            document->YeniKullanimEkle(
                {.MRPSipData = &need, .KullanimTarihi = need.IhtiyacTarihi, .KullanimMiktari = taken});
            document->OnerilenMiktar += taken;
        }
        source.left -= taken;
        quantity -= taken;
    }
    return quantity;
}

// What earlier days have left is what the run has brought forward. Less: what is gone has paid for a balance below 0.
// More: the depots had it.
static void BringForward(auto& sources, double quantity)
{
    double there = 0;
    for (const auto& source : sources)
        there += source.left;
    for (auto& source : sources) {
        // Sources at the front lose first: with 3 and 5 left and a quantity of 4, the first gives
        // up 3 and the second 1.
        const double gone = std::clamp(there - std::max(quantity, 0.), 0., source.left);
        source.left -= gone;
        there -= gone;
    }
    std::erase_if(sources, [](const auto& source) { return !IsSome(source.left); });
    // The surplus goes in front, so that Take uses it before any document.
    if (IsSome(quantity - there))
        sources.insert(
            sources.begin(), {{.BelgeTipi = btDepo, .ToplamBelgeMiktari = quantity - there}, quantity - there});
}

// Plan lines for which stock does not count leave it to others: then more is lacking than there is too little.
static double FromWhatIsThere(const TMRP& day)
{
    // With UretMik 10, BrutGerek 10 and 4 there, a NetGerek of 6 is just the shortage, and the
    // result is 4. With a NetGerek of 10 it is 0, and what is there is spared.
    const double there = day.DevBakiye(), tooLittle = std::max(0., day.BrutGerek - there);
    const double wanted = IsSome(day.NetGerek - tooLittle) ? day.UretMik - day.NetGerek : day.UretMik;
    // The upper bound is kept at 0 or more, since std::clamp must not get one below the lower
    // bound.
    return std::clamp(wanted, 0., std::max(there, 0.));
}

TStokKarsilama::TStokKarsilama(
    std::span<const TMRP> Gunler, std::span<const TAcikBelgeSatiri> Belgeler, std::span<const TMrpSip> Oneriler)
{
    TKaynaklar there;
    size_t next = 0;
    for (const TMRP& day : Gunler) {
        const size_t first = next;
        // Documents dated before the first day fall to the first day. Each is offered on one day
        // only, as "next" never goes back.
        while (next < Belgeler.size() && Belgeler[next].Tarih <= day.Tarih)
            next++;
        const auto due = Belgeler.subspan(first, next - first);
        // Has to come before the open documents of the day are added: DevStok is compared with
        // what earlier days left, and would cut the new ones too.
        BringForward(there, day.DevStok);
        AddOpen(btSiparis, day.DevSip, due, there);
        AddOpen(btIsemri, day.DevIsEm, due, there);
        AddOpen(btTalep, day.DevTalep, due, there);
        TKaynaklar coming = Proposed(day, Oneriler);

        TMRPSipProcessData& need = needs.emplace_back();
        need.Miktar = day.UretMik;
        need.IhtiyacTarihi = day.Tarih;
        const double fromThere = FromWhatIsThere(day);
        const double lacking = Take(need, there, fromThere) + day.UretMik - fromThere;
        // Proposals cover the lack first, and only what they cannot cover falls back on the
        // sources spared above. What is open even then shows as KalanMiktar of the need.
        Take(need, there, Take(need, coming, lacking));
        // Used-up sources go along and are dropped by the next BringForward. Where isNew is still
        // set, a later need becomes the one that makes the document.
        for (TKaynak& left : coming) {
            left.link.DevirdenGelenYeniBelgeKullanimi = true;
            there.push_back(std::move(left));
        }
    }
}

const TMRPSipProcessData* TStokKarsilama::Ihtiyac(QDate Gun) const
{
    // Each day handed to the constructor has an entry, even with UretMik 0. The pointer is good as
    // long as this object lives.
    const auto need = std::ranges::find(needs, Gun, &TMRPSipProcessData::IhtiyacTarihi);
    return need == needs.end() ? nullptr : &*need;
}

// ---- From the tables

static std::vector<TMRP> DaysOf(const QString& ofStock)
{
    // Columns are read by position, so the fields below must keep the order of the select. The
    // constructor relies on ascending days.
    const auto result = Database().run(
        ("select tarih, uret_mik, brut_gerek, devstok, devsip, devtalep, devisem, net_gerek, bugunsipgiris,"
         " bugunisemgiris, bugun_bakiye from tblmrp where "
            + ofStock + " order by tarih")
            .toStdString());
    std::vector<TMRP> days;
    for (TRowReader row(*result); row.Next();) {
        TMRP& day = days.emplace_back();
        day.Tarih = row.Day();
        for (double* value : {&day.UretMik, &day.BrutGerek, &day.DevStok, &day.DevSip, &day.DevTalep, &day.DevIsEm,
                 &day.NetGerek, &day.BugunSipGiris, &day.BugunIsemGiris, &day.BugunBakiye})
            *value = row.Number();
    }
    return days;
}

static std::vector<TMrpSip> ProposalsOf(const QString& ofStock, TTextIds& ids)
{
    // Among the proposals of a day, this order decides which is used first and which number it
    // gets.
    const auto result = Database().run(
        ("select tarih, sipmik, satici_kodu, sip_isemri, siptar, testar, habertar, yuklegec, habergec from tblmrpsip"
         " where "
            + ofStock + " order by siptar, testar, inckeyno")
            .toStdString());
    std::vector<TMrpSip> proposals;
    for (TRowReader row(*result); row.Next();) {
        TMrpSip& each = proposals.emplace_back();
        each.Tarih = row.Day();
        each.SipMik = row.Number();
        each.Satici_Kodu = row.Code(ids);
        each.Sip_Isemri = row.Letter('S');
        each.SipTar = row.Day();
        each.TesTar = row.Day();
        each.HaberTar = row.Day();
        each.YukleGec = row.IsOn();
        each.HaberGec = row.IsOn();
    }
    return proposals;
}

std::unique_ptr<TStokKarsilama> KarsilamaOku(
    const TMRPPlants& Fabrikalar, const QString& FabrikaKodu, TStockKey Stok, TTextIds& ids)
{
    const QString ofStock = Sql("stok_kodu = %1 and coalesce(yapkod, '') = %2 and %3", ids.Text(Stok.stock),
        ids.Text(Stok.variant), Fabrikalar.PlantCondition(Fabrikalar.PlantFilter(FabrikaKodu)));
    const std::vector<TMRP> days = DaysOf(ofStock);
    std::vector<TAcikBelgeSatiri> documents;
    const std::optional<TSonCalisma> run = SonCalismaOku(Fabrikalar, FabrikaKodu);
    // If there are days but no last run, their open quantities still count, through the numberless
    // documents of AddOpen.
    if (run && !days.empty()) {
        const TMrpPar par = InitMrpPar();
        const QDate first = AcikBelgeBaslangici(run->Secenekler.BasTar, run->Baslangic.date());
        documents = StokunAcikBelgeleri({run->Secenekler, par, Fabrikalar, ids}, Stok, first, days.back().Tarih);
    }
    return std::make_unique<TStokKarsilama>(days, documents, ProposalsOf(ofStock, ids));
}

}  // namespace mrp
