// Withheld VAT: by one share for the document, by codes on the lines, with its limit; and documents in a foreign
// currency.
#include "module/core/containers/record_tree.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"

using TSettings = QHash<QString, QString>;
// One line of a test document. Its quantity is fixed at one, so the price is also the line's
// amount before VAT.
struct TLineCase {
    double price, vat;
    const char* code = "";
    bool exempt = false;
};

// An invoice with its own session and table of codes, totalled and ready to withhold. Members are
// built in the order they are declared, so the session is in force before the document is made;
// keep that order. The scope lasts as long as the object, which is why ByLine finishes with one
// document before it builds the next with other settings.
struct TWithheld {
    TBasisClass session;
    SessionScope inForce{&session};
    TGnlFat document;
    TWithheld(std::vector<TLineCase> lines, const TSettings& settings, PARAM prm = {})
        : session({}, std::make_shared<TG_VClass>(), SpecialParams(settings)),
          document(nullptr, Set(prm), afSFat, false, nullptr)
    {
        // Prices are without VAT: 5,000 at 20 per cent comes to 6,000.
        document.Ust.KDV_Dahilmi = false;
        document.Ust.Tarih = QDateTime(QDate(2026, 1, 5), QTime(14, 30));
        // The shares are FPay of FPayda: A withholds 5/10, B 9/10 and N 2/10. Code 0 has a zero
        // below the line, for the case that cannot be divided.
        document.Withholding.TevkifatQ = TTevkifatManager(
            {{.FKod = "A", .FPay = 5, .FPayda = 10, .FEDevletTevKod = 601},
                {.FKod = "B", .FPay = 9, .FPayda = 10, .FEDevletTevKod = 602}, {.FKod = "N", .FPay = 2, .FPayda = 10},
                {.FKod = "0", .FPay = 5, .FPayda = 0}});
        for (const TLineCase& c : lines) {
            TGnlKalem line;
            line.STra_GCMIK = 1;
            line.STra_BF = line.Yed_Bf = c.price;
            line.STra_KDV = c.vat;
            line.TDKod2 = c.code;
            if (c.exempt)
                line.KalemDetay.SetNotWithheld(true);
            document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
        }
        // Withholding starts from the VAT and the total, so these have to be there before the
        // first Withhold.
        document.ToplamOlustur();
    }
    // Switches on the extra amount with index 2, where the withheld VAT is put as a negative
    // figure. The parameters come by value, so the caller's own stay unchanged.
    static PARAM Set(PARAM prm)
    {
        prm.FAT_ALTM2_VARMI = 'E';
        prm.FAT_ALTM2_TANIM = "TEVKİFAT";
        return prm;
    }
    double Withhold(int times = 3)  // as the form does it, however often: the answer is the same each time
    {
        double amount = 0;
        // Later passes start from a total that is already reduced. With 2,100 less 315 the total
        // is 1,785, below a limit of 2,000, and the second pass must still withhold 315.
        for (int i = 0; i < times; i++) {
            document.Withholding.TevkifatOlustur(false);
            CHECK(i == 0 || amount == document.Ust.Fat_AltM[2]);
            amount = document.Ust.Fat_AltM[2];
            document.ToplamOlustur({.first = false});
        }
        return amount;
    }
    // The part of the withheld VAT that fell to one line, negative like the sum.
    double OfLine(int i) const { return document.FGnlKalemler.GetYedekKalem(i)->KalemDetay.STHAR_TEVKIFAT; }
};

// Without a code 9/10 of the VAT is withheld: 900 of 1,000, which leaves 5,100 of 6,000 to pay.
static void ByDocument()
{
    TWithheld usual({{5000, 20}}, {});
    CHECK(usual.Withhold() == -900 && usual.document.Ust.GenelToplam == 5100 && usual.OfLine(0) == -900);

    TWithheld code({{5000, 20}, {100, 10}}, {}, {.TEV_KDV_KOD_DEGIS = 'E'});
    // The code is found in either case of letter. A takes half of the VAT of both lines: 1,000 and
    // 10 give 505.
    code.document.Ust.Kod2 = 'a';
    CHECK(code.Withhold() == -505);
    // The tree is keyed by VAT rate first, so "20" finds the 500 withheld at that rate.
    CHECK(code.document.Withholding.TevkifatKdvTop.TryGetValue({"20"})
        && code.document.Withholding.TevkifatKdvTop.ResultArray[0]->Tutar == -500);
    // An empty key matches all entries, here one for each of the two rates.
    CHECK(code.document.Withholding.TevkifatKdvTop.TryGetValue({})
        && code.document.Withholding.TevkifatKdvTop.ResultArray.size() == 2);
    // Called with true it takes the withholding back: the amount is zero and the tree is emptied.
    code.document.Withholding.TevkifatOlustur(true);
    CHECK(code.document.Ust.Fat_AltM[2] == 0 && !code.document.Withholding.TevkifatKdvTop.Count());

    // A share that cannot be divided withholds nothing; it does not fall back to 9/10.
    TWithheld wrongCode({{5000, 20}}, {});
    wrongCode.document.Ust.Kod2 = '0';
    CHECK(wrongCode.Withhold() == 0);

    // The limit is compared with what the buyer owed before: 2,100 stays above 2,000 once 315 is withheld.
    TWithheld above({{1750, 20}}, {}, {.FAT_ALT_LIMIT = 2000});
    CHECK(above.Withhold() == -315 && above.document.Ust.GenelToplam == 1785);
    // The document is of 2026 and the new limit counts from 2027, so the former limit of 2,000
    // applies. Its 2,100 would not reach 5,000.
    TWithheld late({{1750, 20}}, {}, {.FAT_ALT_LIMIT = 5000, .SINIRYILI = 2027, .FAT_ALT_LIMIT_ONCEKI = 2000});
    CHECK(late.Withhold() == -315);
    // The total of 1,200 stays below the limit. The flag set next withholds all the same: 9/10 of
    // 200 is 180.
    TWithheld below({{1000, 20}}, {}, {.FAT_ALT_LIMIT = 2000});
    CHECK(below.Withhold() == 0);
    below.document.Ek.LimitAltiTevkifatHesaplandi = true;
    CHECK(below.Withhold() == -180);
}

static void OfFreight()
{
    const PARAM prm{.NAKLIYE_KDV_ORANI = 20, .FAT_ALT_LIMIT = 0, .TEV_KDV_KOD_DEGIS = 'E'};
    TWithheld freight({{1000, 20}}, {}, prm);
    freight.document.Ust.Fat_AltM[1] = 100;
    // The freight and its VAT have to be in the totals before they can be withheld: 100 at 20 per
    // cent adds 20 of VAT, of which N takes 2/10, or 4.
    freight.document.ToplamOlustur({.first = false});
    freight.document.Ust.NakTevKod = 'N';
    // the goods are not withheld
    CHECK(freight.Withhold() == -4 && freight.document.Ust.NakTevTutar == -4 && freight.OfLine(0) == 0);
    freight.document.Ust.Fat_AltM[1] = 0;  // it goes with the freight
    freight.document.ToplamOlustur({.first = false});
    CHECK(freight.document.Ust.Fat_AltM[2] == 0 && freight.document.Ust.GenelToplam == 1200);
    TWithheld both({{1000, 20}}, {}, prm);
    both.document.Ust.Fat_AltM[1] = 100;
    both.document.ToplamOlustur({.first = false});
    CHECK(both.Withhold() == -198);  // 9/10 of 220
    // Here the document was withheld before the freight got its code, so the goods keep their
    // 9/10: 180 of 200, and 4 of the freight's 20. That is 184, and 1,320 less 184 leaves 1,136.
    both.document.Ust.NakTevKod = 'N';
    CHECK(both.Withhold() == -184 && both.document.Ust.GenelToplam == 1136);
    // Goods and freight share the rate of 20 per cent, so one entry holds both amounts.
    CHECK(both.document.Withholding.TevkifatKdvTop.TryGetValue({})
        && both.document.Withholding.TevkifatKdvTop.ResultArray[0]->Tutar == -184);
}

static void ByLine()
{
    const TSettings byLine{{"FATURA/SATIRBAZITEVKIFAT", "E"}},
        byCustomer{{"FATURA/SATIRBAZITEVKIFAT", "E"}, {"FATURA/TEVKIFATCARIBAZINDA", "2"}};
    // Only the first two are withheld: half of 200 for A, and 9/10 of 300 for b. The others are
    // marked as not withheld, have no code, or have one that the table does not know.
    const std::vector<TLineCase> lines{
        {1000, 20, "A"}, {3000, 10, "b"}, {500, 20, "b", true}, {100, 20}, {200, 20, "X"}};
    // A code for which nothing was withheld has no entry and counts as zero. Entries bear the code
    // as typed on the line, so it is "b" here and not the table's "B".
    const auto sum = [](const TGnlFat& document, const char* code) {
        const TTevkifatDetay* found = document.Withholding.TevkifatTop.Find(code);
        return found ? found->Tutar : 0;
    };

    TWithheld all(lines, byLine, {.TEV_KDV_KOD_DEGIS = 'E'});
    CHECK(all.Withhold() == -370 && sum(all.document, "A") == -100 && sum(all.document, "b") == -270);
    CHECK(all.OfLine(0) == -100 && all.OfLine(1) == -270 && all.OfLine(2) == 0 && all.OfLine(3) == 0
        && all.OfLine(4) == 0);
    // The amount behind a code includes VAT: 1,000 and 200 for A. The lines come to 4,800 in all,
    // with VAT of 360 at 20 per cent and 300 at 10.
    const TTevkifatDetay& detail = *all.document.Withholding.TevkifatTop.Find("A");
    CHECK(detail.TevkifatKod == 601 && detail.TevkifatHesapTutar == 1200
        && all.document.Ust.GenelToplam == 4800 + 360 + 300 - 370);
    // When lines have codes, the key is the rate and then the code.
    CHECK(all.document.Withholding.TevkifatKdvTop.TryGetValue({"10", "b"})
        && all.document.Withholding.TevkifatKdvTop.ResultArray[0]->Tutar == -270);
    all.document.Ust.Kod2 = 'F';  // it bills a price difference: that is no code of withheld VAT
    all.document.Ust.Yedek = 'M';
    CHECK(all.Withhold() == -370 && all.document.Withholding.TevkifatKdvTop.TryGetValue({"10", "b"}));

    // Each code has to reach the limit by itself, unless the customer's card decides.
    TWithheld limited(lines, byLine, {.FAT_ALT_LIMIT = 2000});
    CHECK(limited.Withhold() == -270 && sum(limited.document, "A") == 0 && limited.OfLine(0) == 0
        && limited.OfLine(1) == -270);
    TWithheld always(lines, byCustomer, {.FAT_ALT_LIMIT = 2000});
    // E on the customer's card withholds for A too, though it is below the limit; H withholds
    // nothing and must also clear what the lines got before.
    always.document.Ust.Cari.kull2s = "E";
    always.document.ToplamOlustur();
    CHECK(always.Withhold() == -370);
    always.document.Ust.Cari.kull2s = "H";
    CHECK(always.Withhold() == 0 && always.OfLine(1) == 0);
}

static void Codes()
{
    const QDateTime day(QDate(2026, 1, 5), QTime(14, 30));
    // Three rows share the code and differ in FPay, which tells the checks which one was found.
    // The first has no last day and -1 in both fields; the second ended the day before; the third
    // is for FSubeKodu 5 only.
    TTevkifatManager codes({{.FKod = "A", .FPay = 1, .FIsletmeKodu = -1, .FSubeKodu = -1},
        {.FKod = "A", .FPay = 2, .FIsletmeKodu = 0, .FSubeKodu = -1, .FBitisTarihi = day.addDays(-1)},
        {.FKod = "A",
            .FPay = 3,
            .FIsletmeKodu = 0,
            .FSubeKodu = 5,
            .FBitisTarihi = QDateTime(day.date(), QTime(0, 0))}});
    CHECK(codes.FindKey(5, "a", day) && codes.FAktifTevKod.FPay == 3);  // the last day counts whole
    // No row is for 6 and the second has ended, so the general one is left.
    CHECK(codes.FindKey(6, "A", day) && codes.FAktifTevKod.FPay == 1);
    // A day earlier the second row is still valid and goes before the general one.
    CHECK(codes.FindKey(6, "A", day.addDays(-1)) && codes.FAktifTevKod.FPay == 2);
    // A failed search leaves FAktifTevKod as the last successful one set it, so the result has to
    // be looked at before the row is used.
    CHECK(!codes.FindKey(5, "B", day) && codes.FAktifTevKod.FPay == 2);
}

// A foreign price of zero makes STra_DOVTIP zero as well, which is a line in the company's own
// currency.
static TGnlKalem Priced(double quantity, double local, double foreign, double vat)
{
    TGnlKalem line;
    line.STra_GCMIK = quantity;
    line.STra_BF = line.Yed_Bf = local;
    line.STra_DOVFIAT = foreign;
    line.STra_DOVTIP = foreign != 0;
    line.STra_KDV = vat;
    return line;
}

static void ForeignCurrency()
{
    TGnlFat document(nullptr, {.NAKLIYE_KDV_ORANI = 20}, afSFat, false, nullptr);
    document.NDSVal = {{0, 2, 2, 2, 3, 8, 4, 4, 4}};
    TUstBilgiler& ust = document.Ust;
    ust.KDV_Dahilmi = false;
    ust.Gen_Isk[1].Oran = 10;
    TGnlKalem first = Priced(2, 300, 10, 20), second = Priced(1, 155, 5, 10), local = Priced(1, 100, 0, 20);
    second.Isk_Flag = itTutar;
    second.STra_SatIsk = 31;  // a fifth of 155: 1 of 5
    for (TGnlKalem* line : {&first, &second})
        document.FGnlKalemler.KalemEkleDuzelt(*line, nullptr, true);
    // Totalling twice must change nothing. Locally 600 and 155 less 31 make 724; a tenth off
    // leaves 651.6, and VAT of 108 and 11.16 brings it to 770.76.
    for (int i = 0; i < 2; i++) {  // 20 + 4 less a tenth; VAT 3.6 and 0.36
        document.ToplamOlustur();
        CHECK(ust.BrutTutar == 755 && ust.Sat_IskT == 31 && ust.Gen_Isk[1].Tutar == 72.4 && ust.KDV == 119.16
            && ust.GenelToplam == 770.76);
        CHECK(ust.DovizBrutToplam == 25 && ust.Sat_IskDovT == 1 && ust.Gen_Isk[1].DovTutar == 2.4
            && ust.DovizKdvTut == 3.96 && ust.DovizTut == 25.56);
    }
    // The second line's rate comes from its own prices, 155 / 5 = 31. Its 5 less 1 and less 0.4
    // leave 3.6, compared with a tolerance because it is not rounded.
    const TGnlKalemDetay& detail = document.FGnlKalemler.GetKalem(1)->KalemDetay;
    CHECK(std::fabs(detail.STHAR_DOVNF - 3.6) < 1e-9 && detail.Sthar_Kur == 31 && detail.SatDovIsk1 == 1
        && detail.GenDovIsk1 == 0.4);
    // Totalling has to leave the digits in NDSVal as they were set above.
    CHECK(document.NDSVal[ndstTutar] == 2 && document.Totals.BrutDovTopBul() == 25);

    // A line in the company's currency counts nothing in the other one. Extra costs are converted by the document's
    // rate, here 34.2.
    document.FGnlKalemler.KalemEkleDuzelt(local, nullptr, true);
    // The rate is the local gross of 855 divided by the foreign one of 25, so 342 becomes 10.
    ust.Fat_AltM[1] = 342;
    document.ToplamOlustur();
    CHECK(ust.DovizBrutToplam == 25 && ust.Fat_AltMDetay[1] == 10
        && document.FGnlKalemler.GetKalem(2)->KalemDetay.STHAR_DOVNF == 0);
    // All local VAT, 119.16 + 18 + 68.4 = 205.56, divided by 34.2 gives 6.011. With 21.6 for the
    // goods and 10 for the costs that makes 37.611.
    CHECK(ust.DovizKdvTut == 6.011 && ust.DovizTut == 37.611);
    // A foreign amount given for the extra cost goes before the converted one: 12.5 instead of 10
    // raises the total by 2.5, while the VAT stays.
    ust.ExternalAppId = TFatAltMDovTut{.FFatAltMTip = "EkMaliyet1", .FDovTut = 12.5}.ToJson();
    document.ToplamOlustur();
    CHECK(ust.Fat_AltMDetay[1] == 12.5 && ust.DovizTut == 40.111);

    // Without lines there is no foreign gross to take a rate from. The totals have to be zero
    // although the extra cost and its given amount still stand.
    document.FGnlKalemler.KalemleriSil();
    document.ToplamOlustur();
    CHECK(ust.DovizBrutToplam == 0 && ust.DovizTut == 0 && ust.Gen_Isk[1].DovTutar == 0);
}

// No database is needed: TWithheld makes its session in memory, and Codes and ForeignCurrency open
// none.
int main()
{
    ByDocument();
    OfFreight();
    ByLine();
    Codes();
    ForeignCurrency();
    return failures;
}
