// What covers a need, and what becomes of the documents that do.
#include "module/mrp/rules/balance/order_balance.h"
#include "platform/base/check.h"

// One need of 100 gets seven links of different kinds, and the expected totals are worked out from
// them by hand. The checks depend on each other's state: the later steps reduce and cancel what
// the first ones added, so a new link changes the numbers further down.
static void Links()
{
    const mrp::TStokCari subcontractor{.CariKodu = 7, .Fason = true}, works{.CariKodu = 8, .Fason_Isemri = true};
    TMRPSipProcessData need;
    need.Miktar = 100;
    need.BaglantiEkle({.Miktar = 10}, true, 99);
    need.BaglantiEkle({.BelgeTipi = btSiparis, .Miktar = 20, .SatSip_InckeyNo = 5}, true, 99);
    // In the sums below, the third argument counts only where the second is true and the link has
    // a new document number or raises an existing document: 25 here and 8 for the next link.
    need.BaglantiEkle({.BelgeTipi = btSiparis, .Miktar = 15, .YeniBelgeNo = 1, .StokCari = &subcontractor}, true, 25);
    need.BaglantiEkle(
        {.BelgeTipi = btSiparis, .Miktar = 5, .SatSip_InckeyNo = 6, .MiktarArtirimBaglantisi = true}, true, 8);
    // The second argument is false, so these 3 pieces count as new request quantity, but the 8
    // stay out of the newly created total.
    need.BaglantiEkle(
        {.BelgeTipi = btTalep, .Miktar = 3, .SatSip_InckeyNo = -1, .MiktarArtirimBaglantisi = true}, false, 8);
    need.BaglantiEkle(
        {.BelgeTipi = btIsemri, .Miktar = 12, .IsemriNoRec = 4, .PlanMiktari = 30, .StokCari = &works}, true, 9);
    need.BaglantiEkle(
        {.BelgeTipi = btIsemri, .Miktar = 7, .YeniBelgeNo = 2, .DevirdenGelenYeniBelgeKullanimi = true}, false, 0);

    // Raising an existing document counts as new: 15 + 5 = 20 of the 40 ordered. The 20 pieces of
    // document 5 do not.
    CHECK(need.StokMiktar == 10 && need.SiparisMiktar == 40 && need.YeniSipMiktar == 20);
    CHECK(need.TalepMiktar == 3 && need.YeniTalepMiktar == 3 && need.IsemriMiktar == 19 && need.YeniIsemriMiktar == 7);
    // The 62 are 40 ordered, 3 requested and 19 from work orders; stock is no document.
    CHECK(need.GereksinimMiktari() == 47 && need.ToplamBelgeMiktari() == 62);
    // 25 + 8 = 33. Work orders give 0, because the first exists already and the second was added
    // with false.
    CHECK(need.GetYeniYaratilanToplamBelgeMiktari() == 33 && need.GetYeniYaratilanToplamBelgeMiktari(btIsemri) == 0);
    CHECK(need.GetYeniYaratilanFasonMiktari() == 25 && need.GetYeniYaratilanFasonCariMiktari(8) == 0);
    CHECK(need.GetFasonIsemriBelgeMikari() == 12 && need.MamulGereksinimMiktari() == 30);
    CHECK(need.GetDevredenGirisMiktar() == 17);  // the stock, and the work order of an earlier need
    // The three are the new order of 15 and the two increases, of 5 and 3.
    CHECK(need.GetYeniSipTalepListesi().size() == 3 && need.GetIsEmriBaglantiList().size() == 2);
    // A document is found by kind and number together, so order 6 must not turn up as a request.
    CHECK(need.FindBaglantiData(btSiparis, 6) && !need.FindBaglantiData(btTalep, 6));
    CHECK(need.FindNewBaglantiData(btIsemri, 2) && need.GetIsemriBaglanti()->IsemriNoRec == 4);

    // 40 - 30 leaves 10 ordered, while the new part stops at 0 instead of falling to -10. The
    // stock total does not react to the increase on the next line.
    need.BelgeMiktarAzalt(btSiparis, 30, true);
    need.BelgeMiktarArttir(btDepo, 5, true);
    CHECK(need.SiparisMiktar == 10 && need.YeniSipMiktar == 0 && need.StokMiktar == 10);
    int freed = 0;
    // The callback runs once for each link that is dropped, hence 7. The totals are not
    // recalculated by the cancelling: the stock still reads 10 with an empty list.
    need.OnBeforeDestroyBaglantiBaseData = [&](TMRPSipProcessData&, TBaglantiBaseDataRec&) { freed++; };
    need.KullanimlariIptalEt(false);
    CHECK(freed == 7 && need.KarsilamaListesi().empty() && need.StokMiktar == 10);
}

// First a table of what becomes of a document, then how needs give up their shares of one, then
// lot sizes and least orders. The last two parts share one document, so their order matters.
static void Documents()
{
    using enum TSiparisSonuc;
    const QDate due(2026, 3, 2), later(2026, 3, 9);
    struct TCase {
        bool used, exists;
        double quantity, proposed, onTheWay;
        QDate wanted;
        TSiparisSonuc becomes;
    };
    // A document without a number is inserted if used and dropped if not. An existing one stays as
    // it is when quantity and date agree, 5 against 5.00005 being equal. Unused, it is deleted,
    // unless 2 pieces are on the way: then it is updated, or left alone when its quantity is 0
    // already.
    const TCase cases[] = {{true, false, 0, 5, 0, due, ssInsert}, {false, false, 0, 0, 0, due, ssCancelInsert},
        {true, true, 5, 5.00005, 0, due, ssReserved}, {true, true, 5, 6, 0, due, ssUpdate},
        {true, true, 5, 5, 0, later, ssUpdate}, {false, true, 5, 0, 0, due, ssDelete},
        {false, true, 5, 0, 2, due, ssUpdate}, {false, true, 0, 0, 2, due, ssNone}};
    for (int i = 0; const TCase& each : cases) {
        TMRPSipProcessData need;
        TSonucMRPProcessBaseData document;
        document.FInitBelgeNo = each.exists;
        document.EskiTeslimTarihi = due;
        document.OnerilenTeslimTarihi = each.wanted;
        document.SiparisMiktari = each.quantity;
        document.OnerilenMiktar = each.proposed;
        document.YoldakiMiktar = each.onTheWay;
        if (each.used)
            document.YeniKullanimEkle({.MRPSipData = &need, .KullanimMiktari = each.proposed});
        // CHECK cannot tell which row of the table failed, so the row number is printed first.
        if (document.SiparisSonuc() != each.becomes)
            printf("document %d becomes %d\n", i, int(document.SiparisSonuc()));
        CHECK(document.SiparisSonuc() == each.becomes);
        i++;
    }

    // Two needs use the document twice and once; the first one gives it up.
    TMRPSipProcessData early, late;
    early.IhtiyacTarihi = due;
    late.IhtiyacTarihi = later;
    TSonucMRPProcessBaseData document;
    document.OnerilenMiktar = 9;
    document.EskiTeslimTarihi = due;
    document.OnerilenTeslimTarihi = later;
    document.YeniKullanimEkle({.MRPSipData = &early, .KullanimMiktari = 2});
    document.YeniKullanimEkle({.MRPSipData = &late, .KullanimMiktari = 4});
    document.YeniKullanimEkle({.MRPSipData = &early, .KullanimMiktari = 3});
    // Only this link carries a plan quantity, which makes it the last plan link of the document.
    // For the late need the planned quantity is therefore carried over, for the early one it is
    // not.
    early.BaglantiEkle({.BelgeTipi = btSiparis, .PlanMiktari = 1, .SonucMRPProcessData = &document}, false, 0);
    CHECK(document.SonPlanBaglantisiniGetir().need == &early && document.PlandanKullanilanMiktarDevirMi(late)
        && !document.PlandanKullanilanMiktarDevirMi(early));
    // Both uses of the early need go at once: 9 - 2 - 3 = 4. The date stays, as the late need
    // still uses the document; without any user it returns to the old date.
    document.KullanimlariIptalEt(early);
    CHECK(document.OnerilenMiktar == 4 && document.MRPSipList.size() == 1 && document.OnerilenTeslimTarihi == later);
    CHECK(!document.SonPlanBaglantisiniGetir().link);
    document.KullanimlariIptalEt(late);
    CHECK(document.OnerilenMiktar == 0 && document.OnerilenTeslimTarihi == due);

    // Lots of 10: 7 become 10. Whole lots that are less than the least order are too little all the same.
    const mrp::TStokCari lots{.Kural = {.LotSize = 10, .SiparisPolitika = 'S'}}, least{.Kural = {.MinSipMiktar = 30}};
    // The lot size comes from the valid policy and the least order from the supplier's record, so
    // each limit can be tested on its own.
    document.GecerliPolitika = &lots;
    document.StokCari = &least;
    document.OnerilenMiktar = 7;
    document.YeniKullanimEkle({.MRPSipData = &late});
    CHECK(late.KontrolMinsipMikAndLotSize(document) && late.BelgeEslesmeLotSizeMiktarFazlaligindan
        && !late.BelgeEslesmeMinSipMiktenDolayi);
    // 20 is two whole lots but below 30; 30 meets both limits. The reason is noted on the need
    // that asks, even though the early one no longer uses the document.
    document.OnerilenMiktar = 20;
    CHECK(early.KontrolMinsipMikAndLotSize(document) && early.BelgeEslesmeMinSipMiktenDolayi);
    document.OnerilenMiktar = 30;
    CHECK(!early.KontrolMinsipMikAndLotSize(document));
}

int main()
{
    Links();
    Documents();
    return failures;
}
