// Every way in which a document is calculated, with totals worked out by hand; then what must hold for any document.
#include "module/core/containers/record_tree.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/totals/discount_base.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"
#include <functional>
#include <map>
#include <random>

// Runs the calculation on documents built in memory and compares header totals. TDocument turns a
// TCase into a session with its special settings and a TGnlFat with its lines; ToplamOlustur then
// fills the header, and TotalsOf condenses that into a TTotals. Cases goes through a table worked
// out by hand, while Properties draws random documents and checks them against TotalApart, a
// second calculation that shares little with the first. The remaining tests look at due dates,
// typed discounts, averages of rates and lines that are deleted. A failed case raises the shared
// counter failures, which main returns.
struct TTotals {
    double gross = 0, lineDiscounts = 0, freeGoods = 0, general = 0, costs = 0, tax = 0, vat = 0, total = 0;
};
using TSettings = QHash<QString, QString>;
// Unless a case says otherwise, it is a sales invoice with prices without VAT, default parameters
// and no special settings. Amounts left out of expected are 0 and are checked as such.
struct TCase {
    const char* what;
    std::vector<TGnlKalem> lines;
    TTotals expected;
    std::function<void(TGnlFat&)> set = {};
    PARAM prm = {};
    TSettings settings = {};
    TAltFat kind = afSFat;
};

// The setter runs last, so it can override what the arguments filled in.
static TGnlKalem Goods(double quantity, double price, double vat, const std::function<void(TGnlKalem&)>& set = {})
{
    TGnlKalem line;
    line.STra_GCMIK = quantity;
    line.STra_BF = line.Yed_Bf = price;
    line.STra_KDV = vat;
    if (set)
        set(line);
    return line;
}

static double General(const TUstBilgiler& ust)
{
    // Adding doubles can leave a tail in the last binary digits, and Same compares with ==.
    // Rounding the sum removes it.
    return RoundToDecimals(ust.Gen_Isk[1].Tutar + ust.Gen_Isk[2].Tutar + ust.Gen_Isk[3].Tutar, 2);
}
static double Costs(const TUstBilgiler& ust)
{
    // These can be negative: a deduction or withheld income tax lowers the total through them.
    return RoundToDecimals(ust.Fat_AltM[1] + ust.Fat_AltM[2] + ust.Fat_AltM[3], 2);
}
static TTotals TotalsOf(const TUstBilgiler& ust)
{
    return {ust.BrutTutar, ust.Sat_IskT, ust.MFaz_IskT, General(ust), Costs(ust), ust.OTV, ust.KDV, ust.GenelToplam};
}
static bool Same(const TTotals& a, const TTotals& b)
{
    // There is no tolerance, because header amounts are rounded and a difference of one kurus is
    // an error.
    return a.gross == b.gross && a.lineDiscounts == b.lineDiscounts && a.freeGoods == b.freeGoods
        && a.general == b.general && a.costs == b.costs && a.tax == b.tax && a.vat == b.vat && a.total == b.total;
}
static void Print(const char* what, const TTotals& t)
{
    std::printf("    %s gross %.10g, line discounts %.10g, free goods %.10g, general %.10g, costs %.10g, tax %.10g, "
                "VAT %.10g, total %.10g\n",
        what, t.gross, t.lineDiscounts, t.freeGoods, t.general, t.costs, t.tax, t.vat, t.total);
}

// The order of the members matters. The session has to exist and be in force before the document
// is constructed, so that the settings of the case apply from the start, and it has to outlive the
// document. The scope holds the address of the session member, so an object of this type must not
// be copied.
struct TDocument {
    TBasisClass session;
    SessionScope inForce{&session};
    TGnlFat document;
    explicit TDocument(const TCase& c)
        : session({}, std::make_shared<TG_VClass>(), SpecialParams(c.settings)),
          document(nullptr, c.prm, c.kind, false, nullptr)
    {
        document.Ust.KDV_Dahilmi = false;
        // The header is set before any line is added, so set sees a document without lines. It
        // also comes after the default for KDV_Dahilmi, which it may change.
        if (c.set)
            c.set(document);
        // The line is taken by value, so the constant table keeps its lines whatever happens to
        // this one when it is added.
        for (TGnlKalem line : c.lines)
            document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
    }
};

// The rates of VAT add up to the header's VAT, and the parts of the total to the total.
static bool AddsUp(const TGnlFat& document)
{
    const TUstBilgiler& ust = document.Ust;
    double vat = 0;
    for (const TKdvDetay& rate : ust.KDVDetay.items)
        vat += rate.Tutar;
    // Tax withheld by the buyer and the packaging contribution have no field in TTotals; this sum
    // is where they are checked. In the packaging case 100 + 5 + 21 must give 126.
    const double total = ust.BrutTutar - ust.Sat_IskT - ust.MFaz_IskT - General(ust) + Costs(ust) + ust.OTV
        + ust.OTVTevTutar + ust.GekapTutar + ust.KDV;
    // A typed rounding is not among the parts. 1028.67 + 205.73 is 1234.40 while the total is
    // 1230, so the total is not tested when that parameter is set.
    return std::fabs(vat - ust.KDV) < 1e-6 && (document.Prm.Yuvarlama || std::fabs(total - ust.GenelToplam) < 1e-6);
}

static const auto Included = [](TGnlFat& d) { d.Ust.KDV_Dahilmi = true; };
static const auto General10 = [](TGnlFat& d) { d.Ust.Gen_Isk[1].Oran = d.Ust.Gen_Isk[2].Oran = 10; };
// The values are captured by copy, here and in the setters below, because the returned function is
// called long after the arguments are gone.
static const auto Two = [](double first, double second) {
    return [=](TGnlKalem& line) {
        line.STra_SatIsk = first;
        line.STra_SatIsk2 = second;
    };
};
// Flag 1 is the ordinary case. Flag 2 makes the tax count on purchases and be ignored on sales, as
// the cases below show.
static const auto Tax = [](double value, int flag = 1) {
    return [=](TGnlKalem& line) {
        line.OtvFlag = flag;
        line.Otvtut = value;
    };
};
static const auto Free = [](double quantity) { return [=](TGnlKalem& line) { line.STra_MALFISK = quantity; }; };
static const auto Base = [](double price) { return [=](TGnlKalem& line) { line.Stra_OTVFiyat = price; }; };
static const auto Carton = [](TGnlKalem& line) {
    line.SigaraStok = true;
    line.KartonBF = 60;
};

// The formatter gives up on a table of this size.
// clang-format off
static const TCase kCases[] = {
    // Line discounts
    {"10 % and 10 %, one after the other", {Goods(1, 100, 20, Two(10, 10))},
        {.gross = 100, .lineDiscounts = 19, .vat = 16.2, .total = 97.2}},
    {"10 % and 5 % of the same price", {Goods(1, 100, 20, Two(10, 5))},
        {.gross = 100, .lineDiscounts = 15, .vat = 17, .total = 102}, {}, {}, {{"FATURA/KADEMESIZISKONTO", "E"}}},
    {"the price was 20 % higher than what remains", {Goods(1, 120, 20, Two(20, 0))},
        {.gross = 120, .lineDiscounts = 20, .vat = 20, .total = 120}, {}, {.Isk_Farkli_Hesap = 'E'}},
    {"the same, 10 % and 10 % together", {Goods(1, 100, 20, Two(10, 10))},
        {.gross = 100, .lineDiscounts = 16.67, .vat = 16.67, .total = 100}, {}, {.Isk_Farkli_Hesap = 'E'},
        {{"FATURA/KADEMESIZISKONTO", "E"}}},
    {"an amount a unit, then a rate",
        {Goods(2, 100, 20,
            [](TGnlKalem& l) {
                // The amount comes off first: 100 - 20 = 80, then 10 % of 80. 28 a unit makes 56
                // for two, and VAT is 20 % of 144.
                l.Isk_Flag = itTutar;
                l.STra_SatIsk = 20;
                l.STra_SatIsk2 = 10;
            })},
        {.gross = 200, .lineDiscounts = 56, .vat = 28.8, .total = 172.8}},
    {"an amount a unit, of goods that are given away",
        {Goods(0, 100, 20,
             [](TGnlKalem& l) {
                 // Nothing is paid for these two units, so their value of 200 goes to free goods
                 // in full. Counting 5 a unit as a line discount as well would take more off than
                 // there is.
                 l.STra_MALFISK = 2;
                 l.Isk_Flag = itTutar;
                 l.STra_SatIsk = 5;
             }),
            Goods(1, 10, 20)},
        {.gross = 210, .freeGoods = 200, .vat = 2, .total = 12}},
    {"an amount and a rate of the same price",
        {Goods(1, 100, 20,
            [](TGnlKalem& l) {
                // With this setting both discounts start from 100, so 5 + 10 = 15 comes off. One
                // after the other it would be 5 + 9.5.
                l.Isk_Flag = itTutar;
                l.STra_SatIsk = 5;
                l.STra_SatIsk3 = 10;
            })},
        {.gross = 100, .lineDiscounts = 15, .vat = 17, .total = 102}, {}, {}, {{"FATURA/KADEMESIZISKONTO", "E"}}},
    {"100 %", {Goods(3, 50, 20, Two(100, 0)), Goods(1, 10, 20)},
        {.gross = 160, .lineDiscounts = 150, .vat = 2, .total = 12}},
    // General discounts
    {"two general discounts, one after the other", {Goods(10, 100, 20)},
        {.gross = 1000, .general = 190, .vat = 162, .total = 972}, General10},
    {"two general discounts of the same price", {Goods(10, 100, 20)},
        {.gross = 1000, .general = 200, .vat = 160, .total = 960}, General10, {},
        {{"FATURA/KADEMESIZGENELISKONTO", "E"}}},
    {"an exempt line",
        {Goods(1, 100, 20,
             [](TGnlKalem& l) {
                 // The exemption covers the line's own 50 % as well as the general discounts. It
                 // stays at 100, while the other line falls to 81: VAT is 20 + 16.2.
                 l.IskontoMuaf = '1';
                 l.STra_SatIsk = 50;
             }),
            Goods(1, 100, 20)},
        {.gross = 200, .general = 19, .vat = 36.2, .total = 217.2}, General10},
    {"lines with rates of their own",
        {Goods(1, 100, 20, [](TGnlKalem& l) { l.KalemGenIskOran[1] = 10; }), Goods(1, 100, 10)},
        {.gross = 200, .general = 10, .vat = 28, .total = 218}},
    {"beside the header's rate",
        {Goods(1, 100, 20, [](TGnlKalem& l) { l.KalemGenIskOran[1] = 10; }), Goods(1, 100, 10)},
        {.gross = 200, .general = 15, .vat = 27.5, .total = 212.5}, [](TGnlFat& d) { d.Ust.Gen_Isk[1].Oran = 5; }},
    // Prices that include VAT: the buyer pays what was agreed
    {"included", {Goods(1, 100.05, 20)}, {.gross = 83.38, .vat = 16.67, .total = 100.05}, Included},
    {"included, general discount over two rates", {Goods(1, 120, 20), Goods(1, 110, 10)},
        {.gross = 203, .general = 23, .vat = 27, .total = 207}, [](TGnlFat& d) {
            // The discount is measured on prices with VAT: 10 % of 230 is 23. The lines then come
            // to 108 and 99 with VAT, 90 each without, and gross is 180 + 23 = 203 rather than
            // 200.
            Included(d);
            d.Ust.Gen_Isk[1].Oran = 10;
        }},
    {"included, VAT comes off first", {Goods(1, 120, 20, Two(10, 0))},
        {.gross = 100, .lineDiscounts = 10, .vat = 18, .total = 108}, Included, {.KDVDAHILONCEKDVDUSUL = 'E'}},
    {"included, VAT comes off first, each line's discount is rounded",  // 416.67 less 41.67, twice
        {Goods(1, 500, 20, Two(10, 0)), Goods(1, 500, 20, Two(10, 0))},
        {.gross = 833.33, .lineDiscounts = 83.34, .vat = 150, .total = 899.99}, Included,
        {.KDVDAHILONCEKDVDUSUL = 'E'}},
    {"included, three rates whose parts all end in half a kurus",
        {Goods(1, 1, 20), Goods(1, 1.01, 10), Goods(1, 3.33, 1)}, {.gross = 5.05, .vat = 0.29, .total = 5.34},
        Included},
    // Free goods: 12 delivered, 10 paid
    {"free goods", {Goods(10, 100, 20, Free(2))}, {.gross = 1200, .freeGoods = 200, .vat = 200, .total = 1200}},
    {"free goods, with their VAT", {Goods(10, 100, 20, Free(2))},
        {.gross = 1200, .freeGoods = 200, .vat = 240, .total = 1240}, {},
        {.MAL_FAZLASI_KDVSI = 'E', .MALFAZKDVSIBRUTNET = 'B'}},
    {"free goods, included", {Goods(10, 120, 20, Free(2))},
        {.gross = 1240, .freeGoods = 240, .vat = 200, .total = 1200}, Included},
    {"free goods, included, VAT comes off first", {Goods(10, 120, 20, Free(2))},
        {.gross = 1200, .freeGoods = 200, .vat = 200, .total = 1200}, Included, {.KDVDAHILONCEKDVDUSUL = 'E'}},
    // Special consumption tax: 10 a unit, or 25 % (a fraction of 100,000)
    {"tax by amount", {Goods(2, 100, 20, Tax(10))}, {.gross = 200, .tax = 20, .vat = 44, .total = 264}},
    {"tax by rate", {Goods(2, 100, 20, Tax(0.00025))}, {.gross = 200, .tax = 50, .vat = 50, .total = 300}},
    {"tax by rate, after a discount",
        {Goods(1, 100, 20,
            [](TGnlKalem& l) {
                // Tax returns a setter, which is applied to the line at once. The rate is taken of
                // what the discount leaves: 25 % of 80 is 20, and VAT is 20 % of 80 + 20.
                Tax(0.00025)(l);
                l.STra_SatIsk = 20;
            })},
        {.gross = 100, .lineDiscounts = 20, .tax = 20, .vat = 20, .total = 120}},
    {"tax by weight",
        {Goods(2, 100, 20,
            [](TGnlKalem& l) {
                // The amount is per unit of weight: 2 pieces x 0.5 x 10 = 10, and VAT is due on
                // 210.
                Tax(10)(l);
                l.ST_BRAGIR = 0.5;
            })},
        {.gross = 200, .tax = 10, .vat = 42, .total = 252}},
    {"tax by amount, included", {Goods(2, 132, 20, Tax(10))}, {.gross = 200, .tax = 20, .vat = 44, .total = 264},
        Included},
    {"tax by amount, included, VAT comes off first", {Goods(2, 132, 20, Tax(10))},
        {.gross = 200, .tax = 20, .vat = 44, .total = 264}, Included, {.KDVDAHILONCEKDVDUSUL = 'E'}},
    {"a gift that bears tax, included", {Goods(1, 120, 20), Goods(1, 0, 20, Tax(10))},
        {.gross = 90, .tax = 10, .vat = 20, .total = 120}, Included},
    {"tax by rate, included", {Goods(2, 150, 20, Tax(0.00025))}, {.gross = 200, .tax = 50, .vat = 50, .total = 300},
        Included},
    {"tax by rate, included, with free goods",
        {Goods(10, 150, 20,
            [](TGnlKalem& l) {
                // The buyer pays 10 x 150 = 1500. Without VAT that is 1250, without the tax 1000.
                // The free pieces are shown at their typed price, 300, so gross is 1300.
                Tax(0.00025)(l);
                Free(2)(l);
            })},
        {.gross = 1300, .freeGoods = 300, .tax = 250, .vat = 250, .total = 1500}, Included},
    {"tax by rate, included, 15 off each piece",
        {Goods(2, 150, 20,
            [](TGnlKalem& l) {
                // Two at 135 make 270, less VAT 225, less tax 180. The tax also comes out of the
                // discount: 15 / 1.25 = 12 a piece, hence 24, and gross is 180 + 24.
                Tax(0.00025)(l);
                l.Isk_Flag = itTutar;
                l.STra_SatIsk = 15;
            })},
        {.gross = 204, .lineDiscounts = 24, .tax = 45, .vat = 45, .total = 270}, Included},
    {"tax at least that of the purchase price",
        {Goods(1, 100, 20,
            [](TGnlKalem& l) {
                // 25 % of the purchase price of 120 is 30, more than the 25 due on the selling
                // price, and the larger one counts. VAT is 20 % of 130.
                Tax(0.00025)(l);
                Base(120)(l);
            })},
        {.gross = 100, .tax = 30, .vat = 26, .total = 156}, {}, {}, {{"FATURA/OTVALISFIYAT", "E"}}},
    {"the same, included",
        {Goods(1, 156, 20,
            [](TGnlKalem& l) {
                // The same invoice backwards: 156 / 1.2 = 130, less the tax of 30. Dividing by
                // 1.25 as for an ordinary rate would give a price of 104 instead of 100.
                Tax(0.00025)(l);
                Base(120)(l);
            })},
        {.gross = 100, .tax = 30, .vat = 26, .total = 156}, Included, {}, {{"FATURA/OTVALISFIYAT", "E"}}},
    {"tax waived", {Goods(1, 100, 20, Tax(10))}, {.gross = 100, .vat = 20, .total = 120},
        [](TGnlFat& d) { d.Ust.Kod2 = 'd'; }, {.Otv_Sifirla = 'E', .Otv_Sifir_Kod2 = 'D'}},
    {"tax withheld by the buyer",
        {Goods(1, 100, 20,
            [](TGnlKalem& l) {
                // The -1 in the header switches withholding on, and the calculation replaces it by
                // the amount, -10. VAT is still due on 110, so 100 + 10 - 10 + 22 = 122.
                Tax(10)(l);
                l.OtvTevkifat = true;
            })},
        {.gross = 100, .tax = 10, .vat = 22, .total = 122}, [](TGnlFat& d) { d.Ust.OTVTevTutar = -1; }},
    {"the same, included",
        {Goods(1, 132, 20,
            [](TGnlKalem& l) {
                // 132 less VAT is 110, less tax 100. The total falls short of the typed 132 by the
                // 10 that the buyer withholds.
                Tax(10)(l);
                l.OtvTevkifat = true;
            })},
        {.gross = 100, .tax = 10, .vat = 22, .total = 122}, [](TGnlFat& d) {
            Included(d);
            d.Ust.OTVTevTutar = -1;
        }},
    {"communication tax: without VAT, on top", {Goods(1, 120, 20, Tax(10))},
        {.gross = 100, .tax = 10, .vat = 20, .total = 130}, Included, {}, {{"FATURA/OZELILETISIMVERGISI", "E"}}},
    {"purchase, tax in the cost", {Goods(1, 100, 20, Tax(10, 2))}, {.gross = 100, .tax = 10, .vat = 22, .total = 132},
        {}, {.musteri_risk_borcalac = 'E'}, {}, afAFat},
    {"purchase, tax in the cost, included", {Goods(1, 132, 20, Tax(10, 2))},
        {.gross = 100, .tax = 10, .vat = 22, .total = 132}, Included, {.musteri_risk_borcalac = 'E'}, {}, afAFat},
    {"purchase offer, tax in the cost", {Goods(1, 100, 20, Tax(10, 2))},
        {.gross = 100, .tax = 10, .vat = 22, .total = 132}, {}, {.musteri_risk_borcalac = 'E'}, {}, afAlTeklif},
    {"no tax on exports", {Goods(1, 100, 0, Tax(10))}, {.gross = 100, .total = 100},
        [](TGnlFat& d) { d.Ust.Tipi = ftIhracat; }},
    {"goods for purchases only",
        {Goods(1, 100, 20,
            [](TGnlKalem& l) {
                // On a sale flag 2 does not apply. The 7 imitates a tax left from an earlier
                // calculation, which must not reach the totals either.
                Tax(10, 2)(l);
                l.SpecialTaxOfPiece = 7;
            })},
        {.gross = 100, .vat = 20, .total = 120}},
    {"packaging contribution",
        {Goods(1, 100, 20,
            [](TGnlKalem& l) {
                // The contribution belongs to the base of VAT: 20 % of 105 is 21.
                l.GekapStok = true;
                l.KalemDetay.GEKAPTutar = 5;
            })},
        {.gross = 100, .vat = 21, .total = 126}},
    // Part of the price without VAT
    {"special base", {Goods(1, 1000, 20, Base(800))}, {.gross = 1000, .vat = 40, .total = 1040}, {}, {},
        {{"FATURA/KDVOZELMATRAH", "E"}}},
    {"special base, included, with a discount",
        {Goods(1, 1000, 20,
            [](TGnlKalem& l) {
                // 900 remains after the discount, and only the 100 above the special base of 800
                // contains VAT, 16.67. Gross is 900 - 16.67 + 100.
                Base(800)(l);
                l.STra_SatIsk = 10;
            })},
        {.gross = 983.33, .lineDiscounts = 100, .vat = 16.67, .total = 900}, Included, {},
        {{"FATURA/KDVOZELMATRAH", "E"}}},
    {"special base, sold below it", {Goods(1, 700, 20, Base(800))}, {.gross = 700, .total = 700}, Included, {},
        {{"FATURA/KDVOZELMATRAH", "E"}}},
    {"silver",
        {Goods(1, 100, 20,
            [](TGnlKalem& l) {
                // The VAT of 10 is 20 % of 50, so these two values leave half of the price
                // untaxed.
                l.Kul_Mik = 5;
                l.Stra_OTVFiyat = 1000;
            })},
        {.gross = 100, .vat = 10, .total = 110}, {}, {}, {{"FATURA/GUMUSTEVKIFATUYGULAMASI", "E"}}},
    {"silver, included",
        {Goods(1, 110, 20,
            [](TGnlKalem& l) {
                // Here 10 of the 110 is VAT, and the totals equal those of the case before.
                l.Kul_Mik = 5;
                l.Stra_OTVFiyat = 1000;
            })},
        {.gross = 100, .vat = 10, .total = 110}, Included, {}, {{"FATURA/GUMUSTEVKIFATUYGULAMASI", "E"}}},
    {"cigarettes: VAT of the carton price", {Goods(2, 50, 20, Carton)}, {.gross = 100, .vat = 20, .total = 120},
        [](TGnlFat& d) { d.Ust.Cari.SigaraCari = true; }},
    {"cigarettes, included", {Goods(2, 55, 20, Carton)}, {.gross = 90, .vat = 20, .total = 110}, [](TGnlFat& d) {
          // VAT follows the carton price, not the selling price: 60 contains 10, twice makes 20.
          // The 110 paid less that leaves 90.
          Included(d);
          d.Ust.Cari.SigaraCari = true;
      }},
    {"VAT of the price before the discounts", {Goods(1, 100, 20, Two(10, 0))},
        {.gross = 100, .lineDiscounts = 10, .vat = 20, .total = 110}, {}, {.KDVHARICBRUTNET = 'E'}},
    {"investment incentive",
        {Goods(1, 120, 20,
             [](TGnlKalem& l) {
                 // The incentive takes the VAT out of the included price: 120 becomes 100 and the
                 // buyer pays 20 less than was typed. The second line has neither mark and keeps
                 // its VAT of 10.
                 l.StokMevzuat = 9;
                 l.KalemDetay.ExemptionCode = 308;
             }),
            Goods(1, 60, 20)},
        {.gross = 150, .vat = 10, .total = 160}, [](TGnlFat& d) {
            Included(d);
            d.Ust.YatirimTesvik = true;
        }},
    {"typed VAT of a withholding refund",
        {Goods(1, 0.5, 0, [](TGnlKalem& l) { l.KalemDetay.KdvTutar = 18; }),
            Goods(1, 100, 20, [](TGnlKalem& l) { l.KalemDetay.KdvTutar = 12; })},
        {.gross = 100.5, .vat = 30, .total = 130.5}, [](TGnlFat& d) { d.Ust.TevkifatIade = 1; }},
    // Extra costs
    {"freight with VAT, and a deduction", {Goods(1, 100, 10)}, {.gross = 100, .costs = 50, .vat = 30, .total = 180},
        [](TGnlFat& d) {
            // The freight adds VAT of 20 to the 10 of the goods, while the deduction of 50 leaves
            // VAT alone: 100 + 50 + 30 = 180.
            d.Ust.Fat_AltM[1] = 100;
            d.Ust.Fat_AltM[3] = -50;
        },
        {.NAKLIYE_KDV_ORANI = 20}},
    {"freight with VAT, prices included", {Goods(1, 100.05, 20)},
        {.gross = 83.38, .costs = 100, .vat = 36.67, .total = 220.05},
        [](TGnlFat& d) {
            // Included refers to the goods. VAT still comes on top of the freight, so 100.05 + 120
            // is to be paid.
            Included(d);
            d.Ust.Fat_AltM[1] = 100;
        },
        {.NAKLIYE_KDV_ORANI = 20}},
    {"freight by weight",
        {Goods(10, 100, 20,
            [](TGnlKalem& l) {
                // Freight is 10 pieces x 2 x 0.5 x the customer's factor of 3 = 30. No VAT rate
                // for freight is set, so VAT stays at 200.
                l.ST_BRAGIR = 2;
                l.ST_NAKT = 0.5;
            })},
        {.gross = 1000, .costs = 30, .vat = 200, .total = 1230}, [](TGnlFat& d) { d.Ust.Cari.NAKLIYE_KATSAYISI = 3; },
        {.FAT_ALTM1_VARMI = 'E', .FAT_ALTM1_HESAPLANSI = 'E'}},
    {"insurance fund, taxed as its goods", {Goods(2000, 10, 10)},
        {.gross = 20000, .costs = 10, .vat = 2001, .total = 22011}, {},
        {.FAT_ALTM2_VARMI = 'E', .FAT_ALTM2_HESAPLANSI = 'E', .SIGORTA_FON_ORANI = 0.5, .FON_BRUT_NET = 'N'}},
    {"region's freight discount",
        {Goods(10, 100, 20,
            [](TGnlKalem& l) {
                // 10 pieces x 2 x 3 = 60 comes off as a general discount, so it lowers the base of
                // VAT to 940.
                l.ST_BRAGIR = 2;
                l.BolgFarr = 3;
            })},
        {.gross = 1000, .general = 60, .vat = 188, .total = 1128}, {},
        {.ISKONTO5 = 'E', .ISKONTO5_TANIM = "Nakl-Isk", .ISKONTO5_HESAPLANSI = 'E', .BFISK_ILK = 'H'}},
    {"income tax withheld from a service",
        {Goods(1, 1000, 20,
             [](TGnlKalem& l) {
                 // 20 % of 1000 is held back, and the other line is not touched. VAT is due on the
                 // full 1100: 1100 - 200 + 220.
                 l.STra_KOD = "HIZ-01";
                 l.KalemDetay.StopajOran = 20;
             }),
            Goods(1, 100, 20)},
        {.gross = 1100, .costs = -200, .vat = 220, .total = 1120}, {}, {.STOPAJUYGULAMASI = 2}},
    {"accommodation tax", {Goods(1, 1000, 10, Base(1000))}, {.gross = 1000, .costs = 20, .vat = 100, .total = 1120},
        [](TGnlFat& d) { d.Ust.Konaklama = 1; }, {.KONAKLAMA = 3, .KONVERORAN = 2}},
    {"accommodation tax, diplomats", {Goods(1, 1000, 10, Base(1000))}, {.gross = 1000, .vat = 100, .total = 1100},
        [](TGnlFat& d) {
            // With this code the 2 % on the base of 1000, which was 20 in the case before, is
            // dropped, while VAT remains.
            d.Ust.Konaklama = 1;
            d.Ust.EfatOzelKod = 1;
        },
        {.KONAKLAMA = 3, .KONVERORAN = 2}},
    // Rounding and quantities
    {"halves go up, line by line", {Goods(3, 0.335, 20), Goods(3, 0.335, 20)},
        {.gross = 2.02, .vat = 0.4, .total = 2.42}},
    {"exact amounts until the end", {Goods(3, 0.335, 20), Goods(3, 0.335, 20)},
        {.gross = 2.01, .vat = 0.4, .total = 2.41}, {}, {}, {{"FATURA/YUVARLAMA", "E"}}},
    {"typed rounding", {Goods(1, 1028.67, 20)}, {.gross = 1028.67, .vat = 205.73, .total = 1230},
        [](TGnlFat& d) { d.Ust.Yuvarlama = -4.4; }, {.Yuvarlama = 2}},
    {"an amount line counts once", {Goods(3, 250, 20, [](TGnlKalem& l) { l.STra_HTUR = 'E'; })},
        {.gross = 250, .vat = 50, .total = 300}},
    {"a line without a quantity", {Goods(0, 250, 20)}, {.gross = 250, .vat = 50, .total = 300}},
    {"eight rates of VAT",
        {Goods(1, 100, 1), Goods(1, 100, 2), Goods(1, 100, 3), Goods(1, 100, 4), Goods(1, 100, 5), Goods(1, 100, 6),
            Goods(1, 100, 7), Goods(1, 100, 8)},
        {.gross = 800, .vat = 36, .total = 836}},
    {"no lines", {}, {}},
};
// clang-format on

static void Cases()
{
    // Each document is calculated twice. The calculation writes into the header and lines it reads
    // from, so a result that is mistaken for input shows up as a second total that differs from
    // the first.
    for (const TCase& c : kCases) {
        TDocument d(c);
        d.document.ToplamOlustur();
        const TTotals first = TotalsOf(d.document.Ust);
        // Both are worked out before the second run, which overwrites the header that AddsUp
        // reads.
        const bool good = Same(first, c.expected), addsUp = AddsUp(d.document);
        d.document.ToplamOlustur();
        const TTotals second = TotalsOf(d.document.Ust);
        if (good && addsUp && Same(first, second))
            continue;
        std::printf("%s%s\n", c.what, addsUp ? "" : ": does not add up");
        Print("expected", c.expected);
        Print("first   ", first);
        Print("second  ", second);
        failures++;
    }
}

// What must hold for any document.

static TCase RandomDocument(std::mt19937& random)
{
    // Both ends are included, so upTo(9) is zero once in ten times. The conditions below use that
    // as a probability.
    const auto upTo = [&](int n) { return int(random() % unsigned(n + 1)); };
    TCase c{.what = "random", .lines = {}, .expected = {}};
    // Three documents in four have 1 to 21 lines, the fourth up to 400, where roundings add up.
    const int count = 1 + upTo(upTo(3) ? 20 : 399);
    for (int i = 0; i < count; i++) {
        static constexpr double kRates[] = {20, 20, 10, 1, 0, 8};
        // Quantities go from 1 to 41 in halves, so a line has a quantity above zero, and prices
        // from 0.01 to 1,000.00.
        TGnlKalem line = Goods(1 + upTo(80) / 2.0, (1 + upTo(99999)) / 100.0, kRates[upTo(5)]);
        line.STra_MALFISK = upTo(9) ? 0 : upTo(3);
        line.Isk_Flag = upTo(9) ? itOran : itTutar;
        // An amount is a tenth of the price, so it cannot exceed it. A rate is left out two times
        // in three and is otherwise at most 30 %.
        line.STra_SatIsk = line.Isk_Flag == itTutar ? RoundToDecimals(line.STra_BF / 10, 2)
            : upTo(2)                               ? 0
                                                    : upTo(300) / 10.0;
        line.STra_SatIsk2 = upTo(5) ? 0 : upTo(20);
        line.STra_SatIsk6 = upTo(9) ? 0 : upTo(20);
        line.IskontoMuaf = upTo(20) ? QChar() : QChar('1');
        // One line in sixteen bears a tax of about a twentieth of its price; the added 0.01 keeps
        // it from rounding to zero for the cheapest goods.
        if (!upTo(15))
            Tax(RoundToDecimals(line.STra_BF / 20 + 0.01, 2))(line);
        c.lines.push_back(line);
    }
    // The draws are made here and not inside set, so that the stored function gives the same
    // header whenever it is called. The first discount reaches 30 %, the second 5 %.
    const double first = upTo(2) * upTo(150) / 10.0, second = upTo(1) * upTo(50) / 10.0;
    const bool included = upTo(1);
    // Slot 2 is left out on purpose of the draw, so the calculation also meets a gap between two
    // discounts.
    c.set = [=](TGnlFat& d) {
        d.Ust.KDV_Dahilmi = included;
        d.Ust.Gen_Isk[1].Oran = first;
        d.Ust.Gen_Isk[3].Oran = second;
    };
    for (const char* setting : {"FATURA/KADEMESIZISKONTO", "FATURA/KADEMESIZGENELISKONTO"})
        if (!upTo(3))
            c.settings[setting] = "E";
    c.prm.Isk_Farkli_Hesap = upTo(4) ? 'H' : 'E';
    return c;
}

// The total calculated apart, straight from the rules, and rounded only where a line is.
static long double TotalApart(const TGnlFat& d, bool flatLines, bool flatGeneral)
{
    const bool included = d.Ust.KDV_Dahilmi;
    // With 'E' the rate is a surcharge on what remains: 120 at 20 % becomes 100. Otherwise it is
    // taken of the price, which gives 96.
    const auto less = [&](long double price, double rate) {
        return d.Prm.Isk_Farkli_Hesap == 'E' ? price / (1 + rate / 100.0L) : price * (1 - rate / 100.0L);
    };
    // Flat discounts add their rates before use: 10 and 10 leave 80 of 100. One after the other
    // they leave 81.
    const auto discounted = [&](long double price, std::initializer_list<double> rates, bool flat) {
        double together = 0;
        long double left = price;
        for (const double rate : rates) {
            together += rate;
            left = less(left, rate);
        }
        return flat ? less(price, together) : left;
    };
    // Flat general discounts are worked out one by one from the same value, not by adding the
    // rates. With 'E' this matters: 10 and 5 leave 909.09 + 952.38 - 1000 = 861.47 of 1000, while
    // one rate of 15 would leave 869.57.
    const auto general = [&](long double value) {
        const double first = d.Ust.Gen_Isk[1].Oran, second = d.Ust.Gen_Isk[3].Oran;
        return flatGeneral ? less(value, first) + less(value, second) - value : less(less(value, first), second);
    };
    long double total = 0;
    for (int i = 0; i < d.FGnlKalemler.KalemAdedi(); i++) {
        const TGnlKalem& line = *d.FGnlKalemler.GetKalem(i);
        // discounts and taxes by the piece count for free ones as well
        const long double pieces = line.STra_GCMIK + line.STra_MALFISK;
        // discounts leave the tax alone
        const long double taxInside = included ? line.Otvtut * (1 + line.STra_KDV / 100.0L) : 0;
        // The value of the free goods is spread over all pieces: with 10 at 100 and 2 free, each
        // counts as 100 - 200 / 12 = 83.33, and twelve of them make 1000 again. Tax within the
        // price is taken out first, together with the VAT on it.
        const long double listed = line.STra_BF - taxInside,
                          price = listed - RoundToDecimals(line.STra_MALFISK * line.STra_BF, 2) / pieces;
        const long double amount = line.Isk_Flag == itTutar ? line.STra_SatIsk : 0;
        // STra_SatIsk holds either an amount or a rate. It must not be used as both, so one of the
        // two is zero.
        const double first = amount != 0 ? 0 : line.STra_SatIsk;
        // of the line's amount
        long double value = price * pieces,
                    rounding = RoundToDecimals(double(line.STra_BF * pieces), 2) - line.STra_BF * pieces;
        if (line.IskontoMuaf != '1') {
            // An amount of 5 and a rate of 10 % on 100: flat, both are of 100 and leave 85; in
            // order, the rate applies to 95 and leaves 85.5.
            const long double left = flatLines
                ? discounted(price, {first, line.STra_SatIsk2, line.STra_SatIsk6}, true) - amount
                : discounted(price - amount, {first, line.STra_SatIsk2, line.STra_SatIsk6}, false);
            value -= RoundToDecimals(double((price - left) * pieces), 2);
            value = general(value);
            // The gap between the rounded line amount and the exact one is part of what general
            // discounts are taken of, so it shrinks with them.
            rounding = general(rounding);
        }
        const double tax = included ? 0 : line.Otvtut * double(pieces);
        // Prices that include VAT already contain it, so none is added. What the tax inside the
        // price amounted to comes back undiscounted.
        total += value + rounding + taxInside * pieces + RoundToDecimals(tax, 2)
            + (included ? 0 : (value + tax) * line.STra_KDV / 100);
    }
    return total;
}

static void Properties()
{
    // The seed is fixed, so a document that fails comes again with the same number when the
    // program is run again.
    std::mt19937 random(20260105);
    // The first failure ends the loop, which keeps the output to the one document printed at the
    // bottom.
    for (int n = 0; n < 10000 && !failures; n++) {
        const TCase c = RandomDocument(random);
        TDocument d(c);
        d.document.ToplamOlustur();
        // The header is copied, because the later runs overwrite it and are compared with this
        // state. The lines are a reference and follow the document.
        const TUstBilgiler ust = d.document.Ust;
        const TGnlKalemler& lines = d.document.FGnlKalemler;
        CHECK(AddsUp(d.document));
        const long double apart = TotalApart(d.document, c.settings.contains("FATURA/KADEMESIZISKONTO"),
            c.settings.contains("FATURA/KADEMESIZGENELISKONTO"));
        // The two calculations round in different places, so with up to 400 lines they may drift
        // apart by some kurus.
        CHECK(std::fabs(double(apart) - ust.GenelToplam) < 0.1);  // what rounding each line and each rate adds up to

        std::map<double, long double> vat;
        long double net = 0, agreed = 0, lineDiscounts = 0, general = 0;
        int taxed = 0;
        for (int i = 0; i < lines.KalemAdedi(); i++) {
            // Calculated values come from GetYedekKalem; for the agreed price further down the
            // line is fetched through GetKalem, as it was entered.
            const TGnlKalem& line = *lines.GetYedekKalem(i);
            const TGnlKalemDetay& detail = line.KalemDetay;
            net += (long double)line.STra_NF * lines.HesMik(line);
            vat[line.STra_KDV] += line.SatirKdvTutari;
            taxed += line.SpecialTaxOfPiece != 0;
            agreed += lines.KalemTutar(*lines.GetKalem(i));
            lineDiscounts += (long double)detail.SatIsk1 + detail.SatIsk2 + detail.SatIsk3 + detail.SatIsk4
                + detail.SatIsk5 + detail.SatIsk6;
            general += (long double)detail.GenIsk1 + detail.GenIsk2 + detail.GenIsk3;
        }
        // The lines sum to the header; where prices include VAT, each rate rounds its net amount, and each line the tax
        // that comes off it.
        const double header = ust.BrutTutar - ust.Sat_IskT - ust.MFaz_IskT - General(ust);
        // With VAT on top, half a kurus is allowed. With VAT included, three rates and two taxed
        // lines, it is 0.0051 x (3 + 1 + 2) = 0.0306.
        CHECK(std::fabs(double(net) - header) < 0.0051 * (ust.KDV_Dahilmi ? double(vat.size()) + 1 + taxed : 1));
        CHECK(std::fabs(double(lineDiscounts) - ust.Sat_IskT) < 0.001
            && std::fabs(double(general) - General(ust)) < 0.001);
        // Looking up a rate creates an entry when there is none, as for unused slots with rate 0.
        // This loop therefore has to follow the check above, which counts the rates by the size of
        // the map.
        for (const TKdvDetay& rate : ust.KDVDetay.items)
            CHECK(std::fabs(double(vat[rate.Oran]) - rate.Tutar) < 0.0051);
        // With VAT included, what was agreed less the discounts is to be paid, and no rounding of
        // VAT may change that.
        if (ust.KDV_Dahilmi)
            CHECK(std::fabs(double(agreed) - ust.Sat_IskT - ust.MFaz_IskT - General(ust) - ust.GenelToplam) < 0.001);

        d.document.ToplamOlustur();
        CHECK(Same(TotalsOf(ust), TotalsOf(d.document.Ust)));
        // With first set to false the header's rates are taken as if just typed. Here no line has
        // rates of its own, so nothing may change.
        d.document.ToplamOlustur({.first = false});
        CHECK(Same(TotalsOf(ust), TotalsOf(d.document.Ust)));
        if (failures)
            std::printf("document %d: %d lines, VAT %s, discounts %g and %g %%\n", n, lines.KalemAdedi(),
                ust.KDV_Dahilmi ? "included" : "on top", ust.Gen_Isk[1].Oran, ust.Gen_Isk[3].Oran);
    }
}

// What the totals lead to beside amounts.

static void DueDates()
{
    const auto days = [](int days, double tax) {
        return [=](TGnlKalem& line) {
            line.STra_ODEGUN = int16_t(days);
            if (tax)
                Tax(tax)(line);
        };
    };
    // After 0.1 % off, the two lines at 30 days make 2 x 99.90 x 1.2 = 239.76, and the one at 60
    // days (99.90 + 10) x 1.1 = 120.89. Weighted by these amounts the average is 40.06 days, shown
    // as 40.
    TDocument d({.what = "",
        .lines = {Goods(1, 100, 20, days(30, 0)), Goods(1, 100, 10, days(60, 10)), Goods(2, 50, 20, days(30, 0))},
        .expected = {},
        .set =
            [](TGnlFat& d) {
                d.Ust.Gen_Isk[1].Oran = 0.1;
                d.DueDates.CarideBolunsun = true;
            },
        .prm = {.vade_gun = 'E'}});
    // The second round shows that the groups are built anew and not added to those of the first.
    for (int i = 0; i < 2; i++) {
        d.document.ToplamOlustur();
        CHECK(d.document.DueDates.VadeTop.Count() == 2 && d.document.DueDates.VadeTop.At(0).value.VadeGunu == 30
            && d.document.DueDates.VadeTop.At(0).value.Tutar == 239.76);
        CHECK(d.document.DueDates.VadeTop.At(1).value.Tutar == 120.89 && d.document.Ust.GenelToplam == 360.65
            && d.document.Ust.OdemeGunu == 40);
    }
    // A payment plan stays, and follows the total.
    d.document.Ust.OdeKod = "P";
    // Three instalments of 100 stand for a plan made for another total. They are scaled to 360.65:
    // a third is 120.2167, and the first instalment takes the difference, 120.21 + 120.22 +
    // 120.22. The code in OdeKod keeps them from being rebuilt from the days of the lines.
    d.document.DueDates.VadeTop.Clear();
    for (int i = 0; i < 3; i++)
        d.document.DueDates.VadeTop.Add(
            QString::number(i), {.VadeGunu = i, .ProjeKodu = {}, .Tutar = 100, .RaporKodu = {}});
    d.document.ToplamOlustur();
    CHECK(d.document.DueDates.VadeTop.At(0).value.Tutar == 120.21
        && d.document.DueDates.VadeTop.At(1).value.Tutar == 120.22
        && d.document.DueDates.VadeTop.At(2).value.Tutar == 120.22);
}

static void ScreenTotals()
{
    TDocument d({.what = "", .lines = {Goods(1, 100, 20), Goods(1, 100, 10)}, .expected = {}});
    // The lines give VAT of 20 + 10. The screen has 0.02 more, which goes to the rate of 20 %, and
    // the total follows the VAT to 230.02 rather than taking the screen's 230.
    TEkranToplamlari screen{.AktifPara = {.KDVToplam = 30.02, .GenelToplam = 230}, .DovizPara = {}};
    d.document.ToplamOlustur({.screen = &screen});
    CHECK(d.document.Ust.KDV == 30.02 && d.document.Ust.GenelToplam == 230.02
        && d.document.Ust.KDVDetay[1].Tutar == 20.02 && AddsUp(d.document));
}

static void RatesOfTypedDiscounts()
{
    // Of 1000, 100 is 10 %, and 90 is 10 % of the 900 that remains. With 'E' the rate refers to
    // what is left, 100 / 900 or 11.11 %, and again 90 / 810.
    for (const auto& [method, first, second] :
        {std::tuple(QChar('H'), 10.0, 10.0), {QChar('E'), 100 / 9.0, 100 / 9.0}}) {
        TDocument d({.what = "",
            .lines = {Goods(10, 100, 20)},
            .expected = {},
            .set = {},
            .prm = {.Isk_Farkli_Hesap = method}});
        d.document.Ust.Gen_Isk[1].Tutar = 100;
        d.document.Ust.Gen_Isk[2].Tutar = 90;
        // The amounts are typed before any calculation. This turns them into rates, from which
        // ToplamOlustur must arrive at the same amounts again.
        d.document.Totals.GenelIskOranHesapla();
        CHECK(std::fabs(d.document.Ust.Gen_Isk[1].Oran - first) < 1e-9
            && std::fabs(d.document.Ust.Gen_Isk[2].Oran - second) < 1e-9 && d.document.Ust.Gen_Isk[3].Oran == 0);
        d.document.ToplamOlustur();
        CHECK(d.document.Ust.Gen_Isk[1].Tutar == 100 && d.document.Ust.Gen_Isk[2].Tutar == 90);
    }
}

// Three bottles at 500 with a tax of 70 each, and two cigars at 150 with one of 25 %: all taxes are in the price. Who
// gives 100 lira off, and then 50, is paid as much less.
static void TypedDiscountsOfTaxedGoods()
{
    // Both taxes are inside the prices, so 3 x 500 + 2 x 150 = 1800 is to be paid.
    TDocument d({.what = "",
        .lines = {Goods(3, 500, 20, Tax(70)), Goods(2, 150, 20, Tax(0.00025))},
        .expected = {},
        .set = Included});
    TGnlFat& document = d.document;
    document.ToplamOlustur();
    CHECK(document.Ust.GenelToplam == 1800);
    for (const auto& [number, amount, total] : {std::tuple(1, 100, 1700), {2, 50, 1650}}) {
        // A rate applies to the price without the tax, so amount / 1800 would take off too little.
        // The base is asked for anew in each round, because the second discount works on what the
        // first has left; the first stays, hence 1650.
        document.Ust.Gen_Isk[number].Oran = double(amount / BaseOfGeneralDiscount(document, number) * 100);
        document.ToplamOlustur();
        CHECK(std::fabs(document.Ust.GenelToplam - total) < 0.011);
    }
}

// Two lines of 100. The first has 10 and 20 % off, the second 5 % of the header: 72 and 95. Then 5 % is typed for both,
// which leaves 76 and 95. Without the first line the header shows its own rate again.
static void RatesBesideAverages()
{
    // 100 x 0.9 x 0.8 = 72 and 100 x 0.95 = 95 make 167, with VAT 200.40. Afterwards the header
    // shows the average of 10 and 5, which is 7.5.
    TDocument d({.what = "",
        .lines = {Goods(1, 100, 20,
                      [](TGnlKalem& l) {
                          l.KalemGenIskOran[1] = 10;
                          l.KalemGenIskOran[2] = 20;
                      }),
            Goods(1, 100, 20)},
        .expected = {}});
    TGnlFat& document = d.document;
    TGenIsk& first = document.Ust.Gen_Isk[1];
    first.Oran = 5;
    document.ToplamOlustur();
    CHECK(document.Ust.GenelToplam == 200.4 && first.Oran == 7.5);
    // Typing over the average with first set to false gives the rate to both lines. The 20 % of
    // the first line is in the other slot and stays: 76 + 95 = 171, with VAT 205.20.
    first.Oran = 5;
    document.ToplamOlustur({.first = false});
    CHECK(document.Ust.GenelToplam == 205.2 && first.Oran == 5);
    document.ToplamOlustur();
    // The line that is left has 5 % and nothing in slot 2, so 95 with VAT is 114, and no average
    // of the deleted line may remain in either slot.
    CHECK(document.FGnlKalemler.KalemSil(0));
    document.ToplamOlustur({.first = false});
    CHECK(document.Ust.GenelToplam == 114 && first.Oran == 5 && document.Ust.Gen_Isk[2].Oran == 0);
}

static void ExemptionLimit()
{
    const auto exempt = [](TGnlKalem& line) { line.STOK_KOD2 = "K"; };
    // Two lines of 100 reach the limit but do not exceed it, so the three lines pay 60. With 101
    // the sum is 201, both lines of code K are exempt, and the third pays its 20.
    for (const double price : {100, 101}) {  // goods of code K are free of VAT above 200
        TDocument d({.what = "",
            .lines = {Goods(1, 100, 20, exempt), Goods(1, price, 20, exempt), Goods(1, 100, 20)},
            .expected = {},
            .set = {},
            .prm = {},
            .settings = {{"FATURA/KDVISTISNASAHA", "KOD2"}, {"FATURA/KDVISTISNA_K", "200"}}});
        d.document.ToplamOlustur();
        CHECK(d.document.Ust.KDV == (price == 100 ? 60 : 20)
            && d.document.Totals.KdvTop->Find("K")->NetToplam == 100 + price);
    }
}

// The income tax that is withheld of a lawyer goes with his line: of -80 nobody would pay 100 and their VAT.
static void GoesWithItsLine()
{
    // First 1000 + 100 less 20 % of 1000, plus VAT of 220, makes 1120. Once the line is deleted,
    // the deduction of 200 has to disappear from the header at the next calculation, leaving 100
    // and its VAT.
    TDocument d({"a lawyer and goods",
        {Goods(1, 1000, 20,
             [](TGnlKalem& l) {
                 l.STra_KOD = "HIZ-01";
                 l.KalemDetay.StopajOran = 20;
             }),
            Goods(1, 100, 20)},
        {}, {}, {.STOPAJUYGULAMASI = 3}});
    d.document.ToplamOlustur();
    CHECK(d.document.Ust.GenelToplam == 1120);
    d.document.FGnlKalemler.KalemSil(0);
    d.document.ToplamOlustur();
    CHECK(d.document.Ust.GenelToplam == 120);
}

int main()
{
    // The table comes before the random documents, whose loop does not start once something has
    // failed. A broken rule is then reported by a named case with its amounts.
    Cases();
    Properties();
    DueDates();
    ScreenTotals();
    RatesOfTypedDiscounts();
    TypedDiscountsOfTaxedGoods();
    RatesBesideAverages();
    ExemptionLimit();
    GoesWithItsLine();
    return failures;
}
