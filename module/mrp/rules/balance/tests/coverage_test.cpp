// What covers the needs of a stock, day after day, worked out by hand.
#include "module/mrp/rules/balance/coverage.h"
#include "platform/base/check.h"

using namespace mrp;
static QDate Day(int day) { return {2030, 3, day}; }

static void Expect(const TStokKarsilama& coverage, int day, const QString& expected)
{
    const TMRPSipProcessData* const need = coverage.Ihtiyac(Day(day));
    if (!need) {
        CHECK(expected.isEmpty());
        return;
    }
    QStringList found;
    for (const auto& link : need->KarsilamaListesi()) {
        const TTextId number = link->SonucMRPProcessData ? link->SonucMRPProcessData->FInitBelgeNo : 0;
        const QString name = link->YeniBelgeNo > 0 ? "+" + QString::number(link->YeniBelgeNo) : QString::number(number);
        found += QString("%1%2:%3").arg(QChar(link->BelgeTipi), name).arg(link->Miktar);
    }
    if (need->KalanMiktar() > 1e-7)
        found += QString("lacking %1").arg(need->KalanMiktar());
    if (found.join(' ') != expected)
        std::printf("day %d: %s instead of %s\n", day, qPrintable(found.join(' ')), qPrintable(expected)), failures++;
}

// 10 in stock, order 5 of 8 pieces for the 2nd, work order 6 of 4 pieces for the 7th. Boxes of 20 are ordered.
static void EarlierNeedsFirst()
{
    const TMRP days[] = {{.Tarih = Day(1), .UretMik = 6, .BrutGerek = 6, .DevStok = 10, .BugunBakiye = 4},
        {.Tarih = Day(4),
            .UretMik = 15,
            .BrutGerek = 15,
            .DevStok = 4,
            .DevSip = 8,
            .NetGerek = 3,
            .BugunSipGiris = 20,
            .BugunBakiye = 17},
        {.Tarih = Day(8),
            .UretMik = 19,
            .BrutGerek = 19,
            .DevStok = 17,
            .DevIsEm = 4,
            .BugunIsemGiris = 4,
            .BugunBakiye = 2}};
    const TAcikBelgeSatiri documents[] = {{.Tip = 'S', .No = 5, .InckeyNo = 50, .Tarih = Day(2), .Miktar = 8},
        {.Tip = 'I', .No = 6, .Tarih = Day(7), .Miktar = 4}};
    const TMrpSip proposals[] = {{.SipMik = 20, .Satici_Kodu = 9, .SipTar = Day(4), .HaberGec = true}};
    const TStokKarsilama coverage(days, documents, proposals);
    Expect(coverage, 1, "D0:6");
    Expect(coverage, 4, "D0:4 S5:8 S+1:3");
    Expect(coverage, 8, "S+1:17 I6:2");
    Expect(coverage, 5, "");

    const TMRPSipProcessData& need = *coverage.Ihtiyac(Day(4));
    CHECK(need.StokMiktar == 4 && need.SiparisMiktar == 11 && need.YeniSipMiktar == 3);
    CHECK(need.GetYeniYaratilanToplamBelgeMiktari() == 20 && need.KarsilamaListesi().back()->HaberGec);
    CHECK(coverage.Ihtiyac(Day(8))->GetYeniYaratilanToplamBelgeMiktari() == 0);  // it was made for the 4th
    CHECK(need.KarsilamaListesi().back()->SonucMRPProcessData->OnerilenMiktar == 20);
}

// The run counted 8 pieces of an order that has been delivered since, and 5 that are 3 now.
static void DocumentsHaveChanged()
{
    const TMRP days[] = {{.Tarih = Day(4), .UretMik = 8, .BrutGerek = 8, .DevSip = 8},
        {.Tarih = Day(8), .UretMik = 5, .BrutGerek = 5, .DevSip = 5}};
    const TAcikBelgeSatiri documents[] = {{.Tip = 'S', .No = 5, .Tarih = Day(7), .Miktar = 3}};
    const TStokKarsilama coverage(days, documents, {});
    Expect(coverage, 4, "S0:8");
    Expect(coverage, 8, "S5:3 S0:2");
}

static void Exceptions()
{
    // 5 pieces are owed already: they come out of what is ordered.
    const TMRP owed[] = {
        {.Tarih = Day(1),
            .UretMik = 10,
            .BrutGerek = 10,
            .DevStok = -5,
            .NetGerek = 15,
            .BugunSipGiris = 20,
            .BugunBakiye = 5},
        {.Tarih = Day(2), .UretMik = 6, .BrutGerek = 6, .DevStok = 5, .NetGerek = 1}};
    const TMrpSip more[] = {{.SipMik = 20, .SipTar = Day(1)}};
    Expect({owed, {}, more}, 1, "S+1:10");
    Expect({owed, {}, more}, 2, "S+1:5 lacking 1");

    // Stock does not count for this plan line: all of it is produced, and the stock stays for others.
    const TMRP untouched[] = {
        {.Tarih = Day(1),
            .UretMik = 10,
            .BrutGerek = 10,
            .DevStok = 30,
            .NetGerek = 10,
            .BugunIsemGiris = 10,
            .BugunBakiye = 30},
        {.Tarih = Day(2), .UretMik = 4, .BrutGerek = 4, .DevStok = 30, .BugunBakiye = 26}};
    // It is made together with its product, so that nothing is proposed.
    Expect({untouched, {}, {}}, 1, "I+1:10");
    Expect({untouched, {}, {}}, 2, "D0:4");

    // 5 are kept back: 12 are there, 10 needed, 3 ordered.
    const TMRP reserve[] = {{.Tarih = Day(1),
        .UretMik = 10,
        .BrutGerek = 15,
        .DevStok = 12,
        .NetGerek = 3,
        .BugunSipGiris = 3,
        .BugunBakiye = 5}};
    const TMrpSip few[] = {{.SipMik = 3, .SipTar = Day(1)}};
    Expect({reserve, {}, few}, 1, "D0:10");
}

int main()
{
    EarlierNeedsFirst();
    DocumentsHaveChanged();
    Exceptions();
    return failures;
}
