// Journals of documents in memory: which account gets what, on which side. Every one adds up to 0, in both currencies.
#include "module/core/format/numbers.h"
#include "module/core/session/login.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/tests/sample_journal.h"
#include "platform/database/test_database.h"
#include <random>

// Posts sample documents to a ledger kept in memory and compares the lines that come out with
// expected journals. The table pairs each document with its journal in short form: "391-020 A 361"
// is a credit of 361 on account 391-01-020, B is a debit, and an ending of 001 is left out. Small
// functions change a line, a document or a company and are combined case by case. After the table
// come random documents, the texts on the lines, refusals and postings to the real tables. main
// first adds the accounts that these rely on. Failures are printed and counted in one number, the
// exit code.
static TGnlKalem Dollars(double quantity, double price, int detail = 1)
{
    // The lira price is ten times the dollar price, so Dollars(8, 10) is a line of 80 dollars and
    // 800 lira, with VAT of 20 %.
    return Goods(quantity, price * 10, 20, [=](TGnlKalem& l) {
        l.STra_DOVTIP = 1;
        l.STra_DOVFIAT = price;
        l.STMUHDKOD = detail;
    });
}

static const TDoc Included = [](TGnlFat& d) { d.Ust.KDV_Dahilmi = true; };
static const TDoc Returned = [](TGnlFat& d) { d.Ust.Tipi = ftIade; };
// Only the first of the general discounts is set. It works on what the line discounts leave: 900,
// 1000 and 400 less 5 % give the 2185 of the first case.
static const auto General = [](double rate) { return [=](TGnlFat& d) { d.Ust.Gen_Isk[1].Oran = rate; }; };
// The second rate applies to what the first one leaves. 1000 with 10 % and 5 % loses 100 and then
// 45, the 145 on account 611. With FATURA/KADEMESIZISKONTO the rates add up instead: 115 including
// VAT becomes 100 before its VAT of 20.
static const auto Discount = [](double first, double second = 0) {
    return [=](TGnlKalem& l) {
        l.STra_SatIsk = first;
        l.STra_SatIsk2 = second;
    };
};
// With flag 1 the amount counts for each piece and VAT is charged on it too: two pieces at 100
// with a tax of 10 give 20 on account 360 and VAT of 44, which is 20 % of 220.
static const auto Tax = [](double amount, int flag = 1) {
    return [=](TGnlKalem& l) {
        l.OtvFlag = flag;
        l.Otvtut = amount;
    };
};
// Income tax of 20 % is withheld from the line. This shows in the journal together with
// STOPAJUYGULAMASI and the settings of kIncomeTax.
static const auto Fee = [](TGnlKalem& l) { l.KalemDetay.StopajOran = 20; };
// The purchase account stands in group 360, where the tax is owed, and the sales account in 193,
// where it is a claim. The same fee of 100 therefore credits 20 in a purchase and debits 20 in a
// sale, and the other party's balance is 100 instead of 120 both times.
static const QHash<QString, QString> kIncomeTax{{"FATURA/STOPAJTUMSTOKLAR", "E"},
    {"FATURA/ALISSTOPAJHESABI", "360-02-001"}, {"FATURA/SATISSTOPAJHESABI", "193-01-001"}};
static const auto Project = [](const char* project) { return [=](TGnlKalem& l) { l.ProjeKodu = project; }; };
// Each kind of discount has its own number. The cases show 1 for the discounts of a line, 2 for
// free goods and 3 for the first general discount. Sales use 611-01-001 to 005 and purchases
// 153-02-001 to 005, and main adds to the chart of accounts the ones that it may lack.
static const TCompany OwnDiscounts = [](TG_VClass& c) {
    c.Ent_F.SalesDiscountIntegration = c.Ent_F.PurchaseDiscountIntegration = true;
    for (int k = 1; k <= 5; k++) {
        c.Ent_F.SalesDiscountAccCode[k] = "611-01-00" + QString::number(k);
        c.Ent_F.PurchaseAccCode[k] = "153-02-00" + QString::number(k);
    }
};
// OwnDiscounts switches both sides on, so the purchase side has to be switched off after that
// call. Purchases then keep their discount in the price: 100 less 10 % goes back to the supplier
// as 90.
static const TCompany OwnSalesDiscounts = [](TG_VClass& c) {
    OwnDiscounts(c);
    c.Ent_F.PurchaseDiscountIntegration = false;
};
// Accounts now come from the row of tblstmuhdetay that STMUHDKOD names, not from the company. Row
// 2, which main inserts, sends sales to 600-01-002.
static const TCompany ByStock = [](TG_VClass& c) { c.Ent_S.SalesAccDetail = c.Ent_S.PurchaseAccDetail = true; };
static const auto SpecialCode = [](char code) { return [=](TGnlFat& d) { d.Ust.Kod1 = code; }; };
// The document's special code 1 may now replace the sales account. It builds on ByStock, so the
// replacement comes from the stock's ledger detail.
static const TCompany BySpecialCode = [](TG_VClass& c) {
    ByStock(c);
    c.Ent_F.SpecialCode1SalesAcc = true;
    // CodeValue and SalesCode belong together by index: a document with 'Y' takes the account that
    // '2' stands for, which is satis_diger_1, set to 611-01-009 in main.
    c.Ent_F.CodeValue[1] = 'Y';
    c.Ent_F.SalesCode[1] = '2';
};
// Five tenths of the VAT are withheld. Of 1000 with VAT of 200, the customer pays 1100 and 100
// stays withheld. Where that 100 is posted depends on the settings of the case.
static const PARAM kWithheld{
    .FAT_ALTM2_VARMI = 'E', .FAT_ALTM2_TANIM = "TEVKİFAT", .TevkifatOraniPay = 5, .TevkifatOraniPayda = 10};

// The VAT is handed over as an amount, and the rate stays 0 unless the case names one. Without
// rates, 30 and 12 end up together as 42 on one account. With the rates 20, 10 and 1, each amount
// goes to the account of its rate.
static TGnlKalem Refunded(double price, double vat, int detail, double rate = 0)
{
    return Goods(1, price, rate, [=](TGnlKalem& l) {
        l.KalemDetay.KdvTutar = vat;
        l.STMUHDKOD = detail;
    });
}

// Three limits on what may be deducted: 30 % of an expense is lost, rent counts up to 5500, and
// the taxes of a car up to 150. A car of 1000 with VAT of 200 thus has 150 deducted and 50 posted
// to 689-01-002.
static const PARAM kExpenses{.c_yedek1 = 'E', .KKEGMASRAFORAN = 30, .KKEGKIRASINIR = 5500, .KKEGKDVOTVSINIR = 150};
// The rule picks the treatment in the cases: 1 limits the taxes of a car, 2 adds the taxes to the
// cost, 3 limits rent and 4 takes the percentage. The line carries its own account 770-01-001,
// which the journal uses because kExpenses sets c_yedek1.
static TGnlKalem Service(double price, int rule)
{
    return Goods(1, price, 20, [=](TGnlKalem& l) {
        l.STra_KOD = "HIZ-01";
        l.MuhasebeKodu = "770-01-001";
        l.StokMevzuat = rule;
    });
}

// Costs and accounts pair up by position: 100 goes to 760-01-001, 50 to 760-01-003, and the last,
// 1000, to 159-01-001. Goods of 1000 then cost 1150. The general discount of 10 % leaves no trace
// in the expected journals, and neither does VAT.
static const TDoc Imported = [](TGnlFat& d) {
    d.Flagler += fgIthalat;
    d.Ust.Gen_Isk[1].Oran = 10;
    d.Ust.Ithalat = {.Fob = 100,
        .TLFob = 1000,
        .Kur = 10,
        .Masraf = {{"760-01-001", "760-01-003", "", "", "", "159-01-001"}},
        .Tutar = {{100, 50, 0, 0, 0, 1000}}};
};
// Slips of the warehouse are posted only with this integration on, and SalesAcc3 is the goods
// account that they move. The cases built on it either keep this account or replace it with one
// from the stock's ledger detail.
static const TCompany Warehouses = [](TG_VClass& c) {
    c.Ent_F.WarehouseTransferIntegration = true;
    c.Ent_S.SalesAcc3 = "153-01-001";
};
static const TDoc MarketCommission = [](TGnlFat& d) {  // 80 and their VAT, and a levy
    d.Ust.HalFaturasi = THalFatTip::ftHalKomisyon;
    d.FatHalEkBilgiler.HKSKOMISYONTUTAR = 80;
    d.FatHalEkBilgiler.HKSKOMISYONKDVORAN = 20;
    d.FatHalEkBilgiler.HKSKOMISYONKDVTUTAR = 16;
    d.FatHalEkBilgiler.HKSRUSUMTUTAR = 10;
    // The three amounts are taken off the total as one: 80 + 16 + 10 = 106, and 1000 with VAT of
    // 200 leaves 1094. The journal splits them again, 90 to the cost account and 16 to VAT, so
    // this sum has to agree with the fields above.
    d.Ust.Fat_AltM[3] = -106;
};
// Index 3 matches Fat_AltM[3], where MarketCommission puts its sum. Both directions get the same
// account, so one company serves the purchase and the sale.
static const TCompany MarketFeeAccounts = [](TG_VClass& c) {
    c.Ent_F.SalesCostCode[3] = c.Ent_F.PurchaseCostCode[3] = "760-01-003";
};
// Slips of the warehouse need this mark to be posted at all. Without it the same goods give an
// empty journal, as the case "no cost centre" shows.
static const TDoc CostCentre = [](TGnlFat& d) { d.Ust.CikisYeri = 'M'; };
// The account is the one that the goods are used for, and it stands opposite the goods account.
// Lines with the same account and project are added up when projects are on: 30 and 5 for P1 and
// 10 for P2 give 35 and 10, against a single 45 on account 153.
static TGnlKalem Purpose(double quantity, double price, const char* account, const char* project = "")
{
    return Goods(quantity, price, 20, [=](TGnlKalem& l) {
        l.MuhasebeKodu = account;
        l.ProjeKodu = project;
    });
}

// The formatter gives up on a table of this size.
// clang-format off
static const std::vector<TCase> kCases = {
    {"three lines, line and general discount", {Goods(10, 100, 20, Discount(10)), Goods(4, 250, 20), Goods(5, 80, 10)},
        "600 A 2185, 391-020 A 361, 391-010 A 38, 120 B 2584", General(5)},
    {"discount a unit, a line without VAT",
        {Goods(3, 33.37, 20,
             [](TGnlKalem& l) {
                 // The discount is now money for each piece, not a percentage: 3 x (33.37 - 2.50)
                 // = 92.61. With 29.33 and 250 that is 371.94, and the general discount of 3.3 %
                 // leaves 359.67.
                 l.Isk_Flag = itTutar;
                 l.STra_SatIsk = 2.5;
             }),
            Goods(7, 4.19, 10), Goods(1, 250, 0)},
        "600 A 359.67, 391-020 A 17.91, 391-010 A 2.84, 120 B 380.42", General(3.3)},
    {"prices include VAT", {Goods(2, 59.9, 20), Goods(3, 24.75, 10), Goods(1, 10.1, 1)},
        "600 A 177.33, 391-020 A 19.97, 391-010 A 6.75, 391 A 0.10, 120 B 204.15", Included},

    {"discounts on their own accounts",
        {Goods(10, 100, 20, Discount(10, 5)), Goods(10, 10, 20, [](TGnlKalem& l) { l.STra_MALFISK = 1; })},
        "600 A 1110, 611 B 145, 611-002 B 10, 611-003 B 95.50, 391-020 A 171.90, 120 B 1031.40", General(10), {},
        OwnDiscounts},
    {"the same, prices include VAT", {Goods(1, 120, 20, Discount(10))}, "600 A 102, 611 B 12, 391-020 A 18, 120 B 108",
        Included, {}, OwnDiscounts},
    {"both from what remains of the price", {Goods(1, 115, 20, Discount(10, 5))},
        "600 A 115, 611 B 15, 391-020 A 20, 120 B 120", {}, {.Isk_Farkli_Hesap = 'E'}, OwnDiscounts,
        {{"FATURA/KADEMESIZISKONTO", "E"}}},
    {"discounts by stock, general ones by document", {Goods(10, 100, 20, Discount(10))},
        "600 A 1000, 611-009 B 100, 611-003 B 90, 391-020 A 162, 120 B 972", General(10), {}, [](TG_VClass& c) {
            // Only the line discount moves to the stock's account. SalesDiscountSalesCode '2'
            // stands for satis_diger_1, so 100 goes to 611-01-009, while the general 10 % of the
            // remaining 900 stays on number 3 of OwnDiscounts.
            OwnDiscounts(c);
            c.Ent_F.ItemBasedDiscount = c.Ent_F.SalesDiscountItemBased = true;
            c.Ent_F.WhichDiscount = 'S';
            c.Ent_F.SalesDiscountSalesCode = '2';
        }},

    {"purchase", {Goods(10, 100, 20), Goods(1, 50, 1)}, "153 B 1050, 191-020 B 200, 191 B 0.50, 320 A 1250.50", {}, {},
        {}, {}, afAFat},
    {"goods given back to a supplier", {Goods(1, 100, 20)}, "153 A 100, 391-020 A 20, 120 B 120", Returned},
    {"goods that a customer gave back", {Goods(1, 100, 20)}, "610 B 100, 191-020 B 20, 320 A 120", Returned, {}, {},
        {}, afAFat},
    {"the same, sold with a discount that stands apart", {Goods(1, 100, 20, Discount(10))},
        "610 B 100, 611 A 10, 191-020 B 18, 320 A 108", Returned, {}, OwnSalesDiscounts,
        {{"FATURA/ALISIADEISK", "0"}}, afAFat},
    {"bought with one that does not", {Goods(1, 100, 20, Discount(10))}, "153 A 90, 391-020 A 18, 120 B 108", Returned,
        {}, OwnSalesDiscounts, {{"FATURA/ALISIADEISKENTEGRE", "0"}, {"FATURA/SATISIADEISK", "0"}}},
    {"a fee of which income tax is withheld", {Goods(1, 100, 20, Fee)}, "153 B 100, 360 A 20, 191-020 B 20, 320 A 100",
        {}, {.NAKLIYE_KDV_ORANI = 20, .STOPAJUYGULAMASI = 1}, {}, kIncomeTax, afAFat},
    {"a fee of ours", {Goods(1, 100, 20, Fee)}, "600 A 100, 193 B 20, 391-020 A 20, 120 B 100", {},
        {.STOPAJUYGULAMASI = 1}, {}, kIncomeTax},
    {"paid at once", {Goods(1, 100, 20)}, "600 A 100, 391-020 A 20, 100 B 120",
        [](TGnlFat& d) { d.Ust.Tipi = ftKapali; }},
    {"shown on the customer's account", {Goods(1, 100, 20)},
        "600 A 100, 391-020 A 20, 120 A 120, 120 B 120, 100 B 120", [](TGnlFat& d) { d.Ust.Tipi = ftKapali; },
        {.KAPALIFATURACARI = 'E'}},
    {"bought for cash", {Goods(1, 100, 20)}, "153 B 100, 191-020 B 20, 100 A 120",
        [](TGnlFat& d) { d.Ust.Tipi = ftKapali; }, {}, {}, {}, afAFat},

    {"accounts of the stocks",
        {Goods(1, 100, 20), Goods(1, 50, 20, [](TGnlKalem& l) { l.STMUHDKOD = 2; }), Goods(2, 10, 10)},
        "600 A 120, 600-002 A 50, 391-020 A 30, 391-010 A 2, 120 B 202", {}, {}, ByStock},
    {"accounts of the warehouse", {Goods(1, 100, 20, [](TGnlKalem& l) { l.DEPO_KODU = 3; }), Goods(1, 50, 20)},
        "610 A 100, 600 A 50, 391-020 A 30, 120 B 180", {}, {.LOKAL_MUH = 'E'}, ByStock},
    {"accounts of each rate", {Goods(1, 100, 20), Goods(1, 50, 10)},
        "600-020 A 100, 600-010 A 50, 391-020 A 20, 391-010 A 5, 120 B 175", [](TGnlFat& d) { d.Ust.Kod2 = 'R'; }, {},
        ByStock, {{"FATURA/SATISKDVDETAY", "R"}}},
    {"another account of the stock by special code 1", {Goods(1, 100, 20)}, "611-009 A 100, 391-020 A 20, 120 B 120",
        SpecialCode('Y'), {}, BySpecialCode},
    {"an account of special code 1", {Goods(1, 100, 20)}, "602 A 100, 391-020 A 20, 120 B 120", SpecialCode('Z'), {},
        BySpecialCode},
    {"given back with special code 1", {Goods(1, 100, 20)}, "611-009 A 100, 391-020 A 20, 120 B 120",
        [](TGnlFat& d) {
            // Both changes touch different fields, so their order does not matter. The code
            // outranks the account for returns here: 611-009 instead of 153.
            SpecialCode('Y')(d);
            Returned(d);
        },
        {}, BySpecialCode},
    {"with one that names no account", {Goods(1, 100, 20)}, "153 A 100, 391-020 A 20, 120 B 120",
        [](TGnlFat& d) {
            // 'X' is neither the value in BySpecialCode nor the code that main adds to
            // tblozelkod1, so the usual account for returns stays.
            SpecialCode('X')(d);
            Returned(d);
        },
        {}, BySpecialCode},
    {"the same where returns keep their account", {Goods(1, 100, 20)}, "153 A 100, 391-020 A 20, 120 B 120",
        [](TGnlFat& d) {
            // The code is the one that otherwise leads to 611-009. The setting alone keeps the
            // return on 153.
            SpecialCode('Y')(d);
            Returned(d);
        },
        {}, BySpecialCode, {{"FATURA/IADE_ISE_OZEL_KOD1_OLDUGUNDA_HESAP_DEGISMESIN", "0"}}},
    {"bought with special code 1", {Goods(1, 100, 20)}, "391-003 B 100, 191-020 B 20, 320 A 120", SpecialCode('Y'),
        {.OKOD1_ALMUHKODD = 'E', .ALIS_KODU_3 = '4', .ALIS_KODUN_DEGERI_3 = 'Y'}, ByStock, {}, afAFat},
    {"with their quantities", {Goods(3, 100, 20)}, "600 A 300, 611-009 A 3, 191-020 B 3, 391-020 A 60, 120 B 360", {},
        {}, ByStock, {{"FATURA/MIKTARNAZIMHESAP", "demo"}}},
    {"VAT on the accounts of the stocks", {Goods(1, 100, 20), Goods(1, 50, 20, [](TGnlKalem& l) { l.STMUHDKOD = 2; })},
        "600 A 100, 600-002 A 50, 391-003 A 30, 120 B 180", {}, {}, [](TG_VClass& c) {
            // VAT follows the stocks as well. The 20 and 10 of the two lines meet on 391-01-003,
            // which main writes into every ledger detail, instead of the account of the rate.
            ByStock(c);
            c.Ent_F.ItemBasedVAT = true;
        }},
    {"special code 1 chooses the account", {Goods(1, 100, 20)}, "600-002 A 100, 391-020 A 20, 120 B 120",
        [](TGnlFat& d) { d.Ust.Kod1 = 'Y'; }, {},
        [](TG_VClass& c) {
            // Without ByStock the replacement comes from the company itself: '3' stands for
            // SalesAcc2. The pair sits at index 2 here, so the search may not stop at the first
            // one.
            c.Ent_F.SpecialCode1SalesAcc = true;
            c.Ent_F.CodeValue[2] = 'Y';
            c.Ent_F.SalesCode[2] = '3';
            c.Ent_S.SalesAcc2 = "600-01-002";
        }},
    {"services on accounts of their own",
        {Goods(1, 100, 20),
            Goods(1, 50, 20,
                [](TGnlKalem& l) {
                    // The service's own account is used because c_yedek1 is 'E' in this case. The
                    // goods beside it keep the sales account of the company.
                    l.STra_KOD = "HIZ-01";
                    l.MuhasebeKodu = "600-01-002";
                })},
        "600 A 100, 600-002 A 50, 391-020 A 30, 120 B 180", {}, {.c_yedek1 = 'E'}},
    {"a service goes back to its supplier where it was bought",
        {Goods(1, 50, 20,
            [](TGnlKalem& l) {
                // No c_yedek1 here, and the line's own account is still the one credited, since
                // the service is returned.
                l.STra_KOD = "HIZ-01";
                l.MuhasebeKodu = "600-01-002";
            })},
        "600-002 A 50, 391-020 A 10, 120 B 60", Returned},
    {"goods of a waybill before their invoice", {Goods(10, 100, 20, Discount(10)), Goods(1, 50, 1)},
        "153 B 950, 159 A 950",
        [](TGnlFat& d) {
            // A waybill posts the goods without VAT: 900 after the discount and 50, against the
            // account in between.
            d.Flagler += fgAlisIrsMuh;
            d.Ust.AlisIrsKarsiKod = "159-01-001";
        },
        {}, {}, {}, afAIrs},
    {"their invoice", {Goods(10, 100, 20, Discount(10)), Goods(1, 50, 1)},
        "159 B 950, 191-020 B 180, 191 B 0.50, 320 A 1130.50",
        [](TGnlFat& d) {
            // The invoice empties the account in between, 950 against the 950 of the waybill, and
            // adds VAT and supplier. ByStock has no say here, because the goods themselves are on
            // their account already.
            d.Ust.Yedek = 'F';
            d.Ust.AlisIrsKarsiKod = "159-01-001";
        },
        {}, ByStock, {}, afAFat},
    {"customers share an account", {Goods(1, 100, 20)}, "600 A 100, 391-020 A 20, 602 B 120", {}, {},
        [](TG_VClass& c) {
            // All customers post to this account, so the debit of 120 moves from 120 to 602.
            c.Ent_C.CustomerAccDetail = false;
            c.Ent_C.CustomerAccCode = "602-01-001";
        }},
    {"VAT accounts of each month", {Goods(1, 100, 20)}, "600 A 100, 391-003 A 20, 120 B 120", {},
        {.KDVFARKLIKOD = 'E'}},
    {"one VAT account for all rates", {Goods(1, 100, 20), Goods(1, 100, 10)}, "600 A 200, 391-020 A 30, 120 B 230", {},
        {}, [](TG_VClass& c) { c.Ent_F.MultipleVAT = false; }},
    {"seven rates of VAT",
        {Goods(1, 100, 1), Goods(1, 100, 2), Goods(1, 100, 3), Goods(1, 100, 4), Goods(1, 100, 5), Goods(1, 100, 6),
            Goods(1, 100, 7)},
        "600 A 700, 391 A 1, 391 A 2, 391 A 3, 391 A 4, 391 A 5, 391 A 6, 391 A 7, 120 B 728", {}, {},
        [](TG_VClass& c) {
            // All seven rates share one account, yet each keeps a line of its own: 1 to 7 make 28
            // of VAT and 728 in total. Lines are therefore kept apart by rate and not by account
            // alone.
            c.Ent_F.VATCount = 7;
            for (int n = 1; n <= 7; n++) {
                c.Ent_F.VATRatio[n] = n;
                c.Ent_F.PromiseVATAccCode[n] = "391-01-001";
            }
        }},

    {"extra costs", {Goods(1, 100, 20)}, "600 A 100, 760 A 50, 760-003 B 5, 391-020 A 30, 120 B 175",
        [](TGnlFat& d) {
            // Index 1 is taxed at the rate of NAKLIYE_KDV_ORANI and index 3 is not: 50 adds 10 of
            // VAT, and -5 adds none and turns into a debit. 100 + 50 - 5 + 30 = 175.
            d.Ust.Fat_AltM[1] = 50;
            d.Ust.Fat_AltM[3] = -5;
        },
        {.NAKLIYE_KDV_ORANI = 20},
        [](TG_VClass& c) {
            // The indices are those of Fat_AltM above. A sum there and its account here have to
            // stay in step.
            c.Ent_F.SalesCostCode[1] = "760-01-001";
            c.Ent_F.SalesCostCode[3] = "760-01-003";
        }},
    {"commission of a market's agent", {Goods(1, 1000, 20)},
        "153 B 1000, 391-020 A 16, 760-003 A 90, 191-020 B 200, 320 A 1094", MarketCommission, {}, MarketFeeAccounts, {},
        afAFat},
    {"paid to him", {Goods(1, 1000, 20)}, "600 A 1000, 191-020 B 16, 760-003 B 90, 391-020 A 200, 120 B 1094",
        MarketCommission, {}, MarketFeeAccounts},
    {"special consumption tax", {Goods(2, 100, 20, Tax(10))}, "600 A 200, 360 A 20, 391-020 A 44, 120 B 264", {}, {},
        [](TG_VClass& c) { c.Ent_O.SalesAcc = "360-01-001"; }},
    {"tax in the cost of purchases", {Goods(1, 100, 20, Tax(10, 2))}, "153 B 110, 191-020 B 22, 320 A 132", {},
        {.musteri_risk_borcalac = 'E'}, {}, {}, afAFat},
    {"import", {Dollars(8, 10), Dollars(2, 10, 2)}, "153 B 1150, 760 A 100, 760-003 A 50, 320 A 1000", Imported, {},
        OwnDiscounts, {}, afAFat},
    {"by stock, costs posted elsewhere", {Dollars(8, 10), Dollars(2, 10, 2)}, "153 B 800, 153 B 200, 320 A 1000",
        Imported, {.ITHMUHYAZMA = 'E'}, ByStock, {}, afAFat},
    {"not on the supplier's account", {Dollars(10, 10)}, "153 B 1150, 760 A 100, 760-003 A 50, 159 A 1000",
        [](TGnlFat& d) {
            // The flag leaves the supplier out, and the last account of Imported, 159-01-001,
            // takes his 1000.
            Imported(d);
            d.Flagler += fgCariyeYazma;
        },
        {}, {}, {}, afAFat},
    {"rounded total", {Goods(1, 1028.67, 20)}, "600 A 1028.67, 689 B 4.40, 391-020 A 205.73, 120 B 1230",
        [](TGnlFat& d) { d.Ust.Yuvarlama = -4.4; }, {.Yuvarlama = 2}},
    {"deferred VAT of an export", {Goods(1, 100, 20)}, "600 A 100, 391-002 A 20, 391-003 B 20, 120 B 100",
        [](TGnlFat& d) {
            // The VAT is posted on both sides, 20 on one account and 20 on the other, so the
            // customer owes only the 100 of the goods.
            d.Ust.Tipi = ftIhracat;
            d.Ust.Exporttype = ftIhrKayit;
        },
        {.TecTerKdvKodu = "391-01-002", .BorcluKdvKodu = "391-01-003"}},

    {"withheld VAT below the invoice", {Goods(1, 1000, 20)}, "600 A 1000, 136 B 100, 391-020 A 200, 120 B 1100", {},
        kWithheld, [](TG_VClass& c) { c.Ent_F.SalesCostCode[2] = "136-01-001"; }},
    {"by a code", {Goods(1, 1000, 20)}, "600 A 1000, 391-002 B 180, 391-020 A 200, 120 B 1020",
        [](TGnlFat& d) { d.Ust.Kod2 = 'A'; }, kWithheld},
    {"by a code, of a purchase that is returned", {Goods(1, 1000, 20)},
        "153 A 1000, 191-010 B 180, 391-020 A 200, 120 B 1020",
        [](TGnlFat& d) {
            // Special code 2 finds row 'A' of tbltevkifatkod, whose 9 of 10 replace the 5 of 10 in
            // kWithheld: 180 of the 200 are withheld. The return of a purchase takes the purchase
            // account of that row, 191-01-010.
            Returned(d);
            d.Ust.Kod2 = 'A';
        },
        kWithheld},
    {"taken off the VAT", {Goods(1, 1000, 20), Goods(1, 100, 10)},
        "600 A 1100, 391-020 A 100, 391-010 A 5, 120 B 1205", {}, kWithheld, {}, {{"FATURA/TEVKIFAT", "K"}}},
    {"shown to the customer in full", {Goods(1, 1000, 20)}, "600 A 1000, 391-020 A 100, 120 B 1200, 120 A 100", {},
        kWithheld, {}, {{"FATURA/TEVKIFAT", "K"}, {"FATURA/TEVKIFATBORCALACAK", "E"}}},
    {"by line", {Goods(1, 1000, 20, [](TGnlKalem& l) { l.TDKod2 = "A"; }), Goods(1, 100, 20)},
        "600 A 1100, 391-002 A 20, 391-020 A 20, 120 B 1140", {}, kWithheld, {},
        {{"FATURA/TEVKIFAT", "K"}, {"FATURA/SATIRBAZITEVKIFAT", "KOD1"}}},

    {"refund of withheld VAT, by stock", {Refunded(100, 30, 1), Refunded(50, 12, 2)},
        "600 A 100, 600-002 A 50, 391-003 A 42, 120 B 192", [](TGnlFat& d) { d.Ust.TevkifatIade = 1; }, {},
        [](TG_VClass& c) {
            // The refunded amounts 30 and 12 become one 42 on 391-01-003, the VAT account of the
            // stocks, although the lines name no rate.
            ByStock(c);
            c.Ent_F.ItemBasedVAT = true;
        }},
    {"of purchases at several rates", {Refunded(1000, 100, 1, 20), Refunded(500, 25, 1, 10), Refunded(100, 0.5, 1, 1)},
        "153 A 1600, 391-020 A 100, 391-010 A 25, 391 A 0.50, 120 B 1725.50",
        [](TGnlFat& d) { d.Ust.TevkifatIade = 1; Returned(d); }},
    {"a purchase that withheld, returned", {Goods(1, 1000, 20), Goods(1, 100, 10)},
        "153 A 1100, 391-020 A 100, 391-010 A 5, 120 B 1205", Returned, kWithheld, {}, {{"FATURA/TEVKIFAT", "K"}}},
    {"a sale that withheld, returned", {Goods(1, 1000, 20), Goods(1, 100, 10)},
        "610 B 1100, 191-020 B 100, 191-010 B 5, 320 A 1205", Returned, kWithheld, {}, {{"FATURA/TEVKIFAT", "K"}},
        afAFat},
    {"by line, returned", {Goods(1, 1000, 20, [](TGnlKalem& l) { l.TDKod2 = "A"; }), Goods(1, 100, 10)},
        "153 A 1100, 391-002 A 20, 391-010 A 10, 120 B 1130", Returned, kWithheld, {},
        {{"FATURA/TEVKIFAT", "K"}, {"FATURA/SATIRBAZITEVKIFAT", "KOD1"}}},
    {"on an account of its own", {Refunded(100, 30, 1)}, "600 A 100, 391-002 A 30, 120 B 130",
        [](TGnlFat& d) { d.Ust.TevkifatIade = 1; }, {.TevkifatIadeKdvKod = "391-01-002"}},
    {"cigarettes",
        {Goods(2, 50, 20,
             [](TGnlKalem& l) {
                 l.SigaraStok = true;
                 l.KartonBF = 72;
             }),
            Goods(1, 100, 10)},
        "600 A 196, 391-002 A 4.80, 391-020 A 19.20, 391-010 A 10, 120 B 230",
        [](TGnlFat& d) { d.Ust.Cari.SigaraCari = true; }, {}, {}, {{"FATURA/SIGARAKDVKODU", "391-01-002"}}},
    {"cigarettes for cash, VAT included: the goods are the price less the carton's VAT",
        {Goods(2, 60, 20,
            [](TGnlKalem& l) {
                l.SigaraStok = true;
                l.KartonBF = 72;
            })},
        "600 A 96, 391-002 A 4.80, 391-020 A 19.20, 100 B 120",
        [](TGnlFat& d) {
            d.Ust.Cari.SigaraCari = d.Ust.KDV_Dahilmi = true;
            d.Ust.Tipi = ftKapali;
            d.Ust.KasaKodu = "00";
        },
        {}, {}, {{"FATURA/SIGARAKDVKODU", "391-01-002"}}},
    {"two projects", {Goods(1, 100, 20, Project("P1")), Goods(2, 100, 20, Project("P2"))},
        "600 A 100, 600 A 200, 391-020 A 20, 391-020 A 40, 120 B 120, 120 B 240", {}, {.RefSor = 'H'}, {},
        {{"FATURA/KDVPROJEREFBAZINDA", "E"}, {"projects", "E"}}},
    {"in dollars",
        {Goods(3, 423.8, 20,
             [](TGnlKalem& l) {
                 // The two lines do not convert at quite the same rate: 423.80 for 10 dollars is
                 // 42.38, while 14.83 for 0.35 is about 42.37. The dollar column has to add up all
                 // the same.
                 l.STra_DOVTIP = 1;
                 l.STra_DOVFIAT = 10;
             }),
            Goods(1, 14.83, 10,
                [](TGnlKalem& l) {
                    l.STra_DOVTIP = 1;
                    l.STra_DOVFIAT = 0.35;
                })},
        "600 A 1286.23, 391-020 A 254.28, 391-010 A 1.48, 120 B 1541.99", {}, {.DOVIZ_TAKIP = 'E'}},
    // Part of a purchase that may not be deducted: a rent of 6,500 counts up to 5,500
    {"rent above the limit", {Service(6500, 3)},
        "770 B 5500, 689-002 B 1000, 689-003 B 200, 191-020 B 1100, 320 A 7800", {}, kExpenses, {}, {}, afAFat},
    {"cost item with its taxes", {Service(1000, 2), Goods(1, 100, 20)},
        "153 B 100, 770-003 B 1200, 191-020 B 20, 320 A 1320", {}, kExpenses, {}, {}, afAFat},
    {"30 % of an expense", {Service(1000, 4)}, "770 B 700, 689-002 B 300, 689-003 B 60, 191-020 B 140, 320 A 1200", {},
        kExpenses, {}, {}, afAFat},
    {"taxes of a car above the limit", {Service(1000, 1)}, "770 B 150, 689-002 B 50, 770-003 B 1000, 320 A 1200", {},
        kExpenses, {}, {}, afAFat},
    {"packaging contribution",
        {Goods(1, 100, 20,
            [](TGnlKalem& l) {
                // The contribution of 5 is owed on the account in gekapsatishes, which main sets,
                // and it bears VAT: 20 % of 105 is 21.
                l.GekapStok = true;
                l.KalemDetay.GEKAPTutar = 5;
            })},
        "600 A 100, 360 A 5, 391-020 A 21, 120 B 126"},
    // Goods that change the warehouse
    {"transfer", {Goods(3, 10, 20), Goods(2, 5, 20)}, "153 A 40, 153 B 40", {}, {}, Warehouses, {}, afDepo},
    {"transfer on the account of purchases", {Goods(3, 10, 20), Goods(2, 5, 20)}, "153 A 40, 153 B 40", {}, {},
        [](TG_VClass& c) {
            // Warehouses has to run first, because the account that it sets is moved from there.
            // SalesAcc3 is left empty, so the transfer has to find 153 in PurchaseAcc.
            Warehouses(c);
            c.Ent_S.PurchaseAcc = std::exchange(c.Ent_S.SalesAcc3, {});
        },
        {}, afDepo},
    {"transfer by stock", {Goods(3, 10, 20), Goods(2, 5, 20, [](TGnlKalem& l) { l.STMUHDKOD = 2; })},
        "391-003 A 40, 391-003 B 40", {}, {},
        [](TG_VClass& c) {
            // Both ledger details name 391-01-003, so the goods meet in one line for each side
            // although the stocks differ.
            Warehouses(c);
            ByStock(c);
        },
        {}, afDepo},
    {"issue for a cost centre", {Purpose(3, 10, "770-01-001"), Purpose(2, 5, "770-01-001")}, "770 B 40, 153 A 40",
        CostCentre, {}, Warehouses, {}, afAmbarC},
    {"for two accounts", {Purpose(3, 10, "770-01-001"), Purpose(2, 5, "760-01-001")}, "770 B 30, 760 B 10, 153 A 40",
        CostCentre, {}, Warehouses, {}, afAmbarC},
    {"for two projects",
        {Purpose(3, 10, "770-01-001", "P1"), Purpose(2, 5, "770-01-001", "P2"), Purpose(1, 5, "770-01-001", "P1")},
        "770 B 35, 770 B 10, 153 A 45", CostCentre, {}, Warehouses, {{"projects", "E"}}, afAmbarC},
    {"receipt", {Purpose(3, 10, "770-01-001")}, "770 A 30, 153 B 30", CostCentre, {}, Warehouses, {}, afAmbarG},
    {"issue by stock", {Purpose(3, 10, "770-01-001")}, "770 B 30, 391-003 A 30", CostCentre, {},
        [](TG_VClass& c) {
            Warehouses(c);
            ByStock(c);
        },
        {}, afAmbarC},
    {"on the account that the company chose", {Purpose(3, 10, "770-01-001")}, "770 B 30, 153 A 30", CostCentre, {},
        [](TG_VClass& c) {
            // ByStock would lead to 391-003. The setting brings the company's 153 back, and this
            // takes effect because projects are on as well.
            Warehouses(c);
            ByStock(c);
        },
        {{"FATURA/AMBARHESKODGETIR", "9"}, {"projects", "E"}}, afAmbarC},
    {"which counts with projects or references alone", {Purpose(3, 10, "770-01-001")}, "770 B 30, 391-003 A 30",
        CostCentre, {},
        [](TG_VClass& c) {
            // The same company and setting, but without projects: the stock's account 391-003
            // stands.
            Warehouses(c);
            ByStock(c);
        },
        {{"FATURA/AMBARHESKODGETIR", "9"}}, afAmbarC},
    {"no cost centre", {Purpose(3, 10, "770-01-001")}, "", {}, {}, Warehouses, {}, afAmbarC},
    {"free of charge", {Goods(1, 100, 20)}, "", [](TGnlFat& d) { d.Flagler += fgBedelsizFat; }},
};
// clang-format on

static void Cases(const TBasisClass& demo)
{
    for (const TCase& c : kCases) {
        // Building the journal already posts the document. An empty journal has to count as posted
        // too, as the two cases that expect "" do, so refusal and silence are different results.
        const TJournal journal(demo, c);
        if (journal.posted && journal.Text() == c.journal && journal.AddsUp())
            continue;
        std::printf("%s%s\n    got      %s\n    expected %s\n", c.what, journal.AddsUp() ? "" : ": does not add up",
            qPrintable(journal.Text()), c.journal);
        // Plain information is left out, and what remains tells why a posting was refused.
        for (const THataKayit& message : journal.errors.Mesajlar())
            if (message.HataTip != THataTip::htBilgi)
                std::printf("    %s\n", qPrintable(message.Aciklama));
        failures++;
    }
}

// Expenses that may not be deducted, dollars, cash and tiny amounts in any combination: the journal is accepted, adds
// up, and customer or cash have the total. What each account gets of the rest, journal_sums_test tells.
static void AnyDocument(const TBasisClass& demo)
{
    // With a fixed seed, a document that fails comes back under the same number in the next run.
    // Every call of one() uses up a number, so adding or moving one changes all documents after
    // it.
    std::mt19937 random(5);
    // Gives 0 to of - 1, and of must not be 0. Read one(2) as the toss of a coin and one(8) == 0
    // as one time in eight.
    const auto one = [&](int of) { return int(random() % unsigned(of)); };
    for (int i = 0; i < 1500; i++) {
        TCase c{.what = "any", .kind = one(2) ? afSFat : afAFat};
        const bool inDollars = one(3) == 0, services = one(2);
        // 1 to 12 lines, with quantities from 1 to 10.75 in quarters, prices from 0.01 to 500.00
        // and one of four rates of VAT.
        for (int n = 1 + one(12); n > 0; n--)
            c.lines.push_back(
                Goods(1 + one(40) / 4.0, (1 + one(50000)) / 100.0, (double[]){20, 10, 1, 0}[one(4)], [&](TGnlKalem& l) {
                    // Any number but 0 means no discount, so about a third of the lines draw one,
                    // up to 29 %. The free piece below works the same way, one line in eight.
                    l.STra_SatIsk = one(3) ? 0 : one(30);
                    l.STra_MALFISK = one(8) ? 0 : 1;
                    l.STMUHDKOD = 1 + one(2);
                    l.ProjeKodu = one(2) ? "P1" : "P2";
                    // Warehouse 3 and branch 1 need ledger details of their own, which is why main
                    // copies the rows for them.
                    l.DEPO_KODU = one(2) ? 3 : 0;
                    l.Stra_SubeKodu = int16_t(one(2));
                    // About one line in eight of a dollar document stays in lira, so both kinds
                    // meet in one journal.
                    if (inDollars && one(8)) {
                        l.STra_DOVTIP = 1;
                        // Rounding to four decimals makes the dollar price disagree a little with
                        // the lira: 0.01 lira becomes 0.0002 dollars, worth about 0.0085. The
                        // journal has to absorb such differences.
                        l.STra_DOVFIAT = RoundToDecimals(l.STra_BF / 42.38, 4);
                    }
                    // The smaller tax vanishes in two decimals even on 10.75 pieces, so a tax that
                    // is present may still amount to nothing.
                    if (one(6) == 0)
                        Tax(one(2) ? 1.37 : 0.00007, 1 + one(2))(l);
                    // Rules 1 to 4 are those of Service. 0 leaves the service without one of them.
                    if (services && one(2)) {
                        l.STra_KOD = "HIZ-01";
                        l.MuhasebeKodu = "770-01-001";
                        l.StokMevzuat = one(5);
                    }
                }));
        // These are drawn before the functions below and copied into them, so the functions give
        // the same document however often they are called.
        const bool included = one(2), returned = one(8) == 0, cash = one(4) == 0;
        // A return never withholds here. The second draw is skipped for returns, which is part of
        // the fixed sequence.
        const bool headOffice = one(8) == 0, withheld = !returned && one(4) == 0;
        const QChar code = one(4) ? QChar() : one(2) ? 'Y' : 'Z';
        const double general = one(2) ? 0 : one(100) / 10.0, freight = one(4) ? 0 : one(1000) / 10.0;
        c.set = [=](TGnlFat& d) {
            d.Ust.KDV_Dahilmi = included;
            // A return comes before cash: a document that drew both is posted as a return.
            d.Ust.Tipi = returned ? ftIade : cash ? ftKapali : ftAcik;
            d.Ust.Gen_Isk[1].Oran = d.Ust.Gen_Isk[3].Oran = general;
            d.Ust.Fat_AltM[1] = freight;
            d.Ust.Kod1 = code;
            // This mark and MerkezMi in the company below both come from headOffice and have to
            // agree.
            d.Ust.SipIrsFatFlag = headOffice ? 'X' : ' ';
        };
        // The limits are lower than in kExpenses, within reach of these prices: a rent of 300 is
        // already 100 above its limit.
        c.prm = {.c_yedek1 = services ? 'E' : 'H', .KKEGMASRAFORAN = 30, .KKEGKIRASINIR = 200, .KKEGKDVOTVSINIR = 50};
        c.prm.NAKLIYE_KDV_ORANI = one(2) ? 20 : 0;
        // The fields of kWithheld, set one by one, because assigning the whole would wipe the
        // parameters set just above.
        if (withheld) {
            c.prm.FAT_ALTM2_VARMI = 'E';
            c.prm.FAT_ALTM2_TANIM = "TEVKİFAT";
            c.prm.TevkifatOraniPay = 5;
            c.prm.TevkifatOraniPayda = 10;
        }
        c.prm.DOVIZ_TAKIP = 'E';
        c.prm.LOKAL_MUH = one(4) ? 'H' : 'E';
        c.prm.KAPALIFATURACARI = one(2) ? 'H' : 'E';
        c.prm.musteri_risk_borcalac = one(2) ? 'E' : 'H';
        for (const char* key :
            {"FATURA/KDVPROJEREFBAZINDA", "FATURA/BELGEBAZINDAYUVARLAMA", "FATURA/TEVKIFATBORCALACAK", "projects"})
            if (one(3) == 0)
                c.settings[key] = "E";
        const bool own = one(2), byStock = one(3) == 0;
        // Both changes may apply together. BySpecialCode includes ByStock, and special code 'Y' or
        // 'Z' in the document then finds its account.
        c.company = [=](TG_VClass& company) {
            if (own)
                OwnDiscounts(company);
            if (byStock)
                BySpecialCode(company);
            company.MerkezMi = headOffice;
            // Direction and return decide which of the four lists is read, so all are filled: 1
            // takes the freight and 2 the withheld VAT.
            for (auto* costs : {&company.Ent_F.SalesCostCode, &company.Ent_F.PurchaseCostCode,
                     &company.Ent_F.SalesReturnCostCode, &company.Ent_F.PurchaseReturnCostCode})
                (*costs)[1] = "760-01-001", (*costs)[2] = "136-01-001";
            company.Ent_O = {"360-01-001", "360-01-001", "360-01-001", "360-01-001"};
        };
        const TJournal journal(demo, c);
        const TUstBilgiler& ust = journal.document.Ust;
        // Adds up what customer and cash register hold together. A cash sale shown on the
        // customer's account has 120, -120 and -120, which leaves -120: the total with the sign
        // turned, so the sum with the total has to be 0.
        double customer = 0;
        for (const Enteg_rec& line : journal.ledger.written)
            if (line.Kod == journal.document.Ust.Cari.M_KOD || line.Kod == "100-01-001")
                customer += line.Tutar;
        if (journal.posted && journal.AddsUp() && std::fabs(customer + ust.GenelToplam) < 1e-6)
            continue;
        std::printf("document %d: %s, total %.2f\n    %s\n", i, journal.posted ? "posted" : "refused", ust.GenelToplam,
            qPrintable(journal.Text()));
        for (const THataKayit& message : journal.errors.Mesajlar())
            if (message.HataTip != THataTip::htBilgi)
                std::printf("    %s\n", qPrintable(message.Aciklama));
        // The count goes on from the table's failures. If ten cases failed there, the first bad
        // document already ends this loop.
        if (++failures > 10)
            return;
    }
}

// ---- What a line says

static void Texts(const TBasisClass& demo)
{
    // One document and what its first ledger line has to say in four fields. Parameters and kind
    // come last, so a row may leave them out for a plain sale.
    struct TText {
        const char* what;
        TDoc set;
        const char* description;
        const char* number;
        const char* date;
        const char* type;
        PARAM prm = {};
        TAltFat kind = afSFat;
    };
    // A receipt of the till with report number 12. A sale pads the number to 0012, a return shows
    // 12.
    const TDoc receipt = [](TGnlFat& d) {
        d.Flagler += fgPosFisi;
        d.Ust.ZRaporNo = "12";
    };
    // The customer's name is cut to ten characters and own words to twenty. A sale shows no number
    // of its own unless an official one is set, while a purchase does. The date follows FiiliTarih
    // where it is given: 1 March instead of 5 March.
    const TText cases[] = {
        {"sale", {}, "Demo Müşte.FT.MIZ NO:000000000000001", "", "2026-03-05", "Fatura"},
        {"official number", [](TGnlFat& d) { d.Ust.Gib_Fatirs_No = "GIB2026000000007"; },
            "Demo Müşte.FT.MIZ NO:GIB2026000000007", "GIB2026000000007", "2026-03-05", "Fatura"},
        {"purchase, entered later", [](TGnlFat& d) { d.Ust.FiiliTarih = DateOf(2026, 3, 1); },
            "Demo Müşte.FT.NIZ NO:000000000000001", "000000000000001", "2026-03-01", "Fatura", {}, afAFat},
        {"own words", [](TGnlFat& d) { d.Ust.Aciklama = "Mart ayının ikinci siparişi"; },
            "Demo Müşte.Mart ayının ikinci s NO:000000000000001", "", "2026-03-05", "Fatura", {.FACIK_KUL = 'E'}},
        {"receipt", receipt, "ÖKC SATISLARI", "0012", "2026-03-05", "Z Raporu"},
        {"receipt of a return",
            [=](TGnlFat& d) {
                // The return is set after the receipt and leaves its flag in place, so both apply.
                receipt(d);
                d.Ust.Tipi = ftIade;
            },
            "05.03.2026/12 GID.P", "12", "2026-03-05", "Gider Pusulası"},
    };
    for (const TText& c : cases) {
        const TJournal journal(
            demo, {.what = c.what, .lines = {Goods(1, 100, 20)}, .set = c.set, .prm = c.prm, .kind = c.kind});
        // An empty record stands in when nothing was written, so a refused document fails in the
        // comparison below instead of reading past the end.
        const Enteg_rec line = journal.ledger.written.empty() ? Enteg_rec() : journal.ledger.written[0];
        const QString text = line.Aciklama + '|' + line.Belge_No + '|' + line.Belge_Tarih.toString("yyyy-MM-dd") + '|'
            + line.Belge_Tipi;
        if (text != QString("%1|%2|%3|%4").arg(c.description, c.number, c.date, c.type))
            std::printf("%s: %s\n", c.what, qPrintable(text)), failures++;
    }
    const TJournal shortened(demo, {.lines = {Goods(1, 100, 20)}, .settings = {{"GENEL/BELGENODUZENLE", "E"}}});
    CHECK(shortened.ledger.written.size() == 3
        && shortened.ledger.written[1].Aciklama == "Demo Müşteri A.Ş..FT.MIZ NO:1 KDVSI");

    // Where a line comes from, and the operation type that accounts and vouchers may follow
    struct TSource {
        TDoc set;
        TAltFat kind;
        // Two marks of the first line, MGecDK and RefKod, with a space between them.
        const char* expected;
        PARAM prm = {};
    };
    const TDoc cash = [](TGnlFat& d) { d.Ust.Tipi = ftKapali; };
    // A return turns the second mark around: a sale reads AI and a purchase SI. Cash changes the
    // first to KB, with or without the customer's account, but HIZLITAHSILAT keeps it at CB.
    const TSource sources[] = {{{}, afSFat, "CB SF"}, {{}, afAFat, "SA AF"}, {Returned, afSFat, "CB AI"},
        {Returned, afAFat, "SA SI"}, {cash, afSFat, "KB SF"}, {cash, afSFat, "KB SF", {.KAPALIFATURACARI = 'E'}},
        {cash, afSFat, "CB SF", {.HIZLITAHSILAT = 'E'}}, {CostCentre, afAmbarC, "DD AC"}};
    for (const TSource& c : sources) {
        // One line and one company serve all kinds: invoices are content with the goods, and the
        // slip finds its account in the line and its integration in Warehouses.
        const TJournal journal(demo,
            {.lines = {Purpose(1, 100, "770-01-001")},
                .set = c.set,
                .prm = c.prm,
                .company = Warehouses,
                .kind = c.kind});
        const QString source = journal.ledger.written.empty()
            ? QString()
            : journal.ledger.written[0].MGecDK + ' ' + journal.ledger.written[0].RefKod;
        if (source != c.expected)
            std::printf("%s instead of %s\n", qPrintable(source), c.expected), failures++;
    }

    // Card entries post the other side of both amounts.
    const TJournal card(demo,
        {.lines = {Dollars(3, 10.01), Dollars(1, 0.35)},
            .set = cash,
            .prm = {.DOVIZ_TAKIP = 'E', .HIZLITAHSILAT = 'E'}});
    // These entries do not add up to 0: what is left is the total of the document, in lira and in
    // dollars. The dollars are 30.03 + 0.35 = 30.38, with VAT 36.46.
    double local = 0, foreign = 0;
    for (const Enteg_rec& line : card.ledger.written)
        local += line.Tutar, foreign += line.DovTut;
    CHECK(std::fabs(local - card.document.Ust.GenelToplam) < 1e-6 && std::fabs(foreign - 36.46) < 1e-6);

    // Both sides of a slip belong to its project.
    const TJournal slip(demo,
        {.lines = {Purpose(3, 10, "770-01-001")},
            .set =
                [](TGnlFat& d) {
                    CostCentre(d);
                    d.Ust.Proje_Kodu = "P1";
                },
            .company = Warehouses,
            .settings = {{"projects", "E"}},
            .kind = afAmbarC});
    // The line itself names an empty project, so P1 can only come from the document.
    CHECK(slip.ledger.written.size() == 2
        && std::ranges::all_of(slip.ledger.written, [](const Enteg_rec& l) { return l.proje_kodu == "P1"; }));

    // Quantities in the unit that the ledger counts; lines of other branches name theirs.
    const auto line = [](int branch, double quantity) {
        // Each line has two free pieces that count in the quantity but not in the amount. Branch 0
        // has 12 + 8 = 20 pieces, at a factor of 0.5 that is 10, for 160 lira. Branch 1 has 6,
        // which is 3, for 40.
        return Goods(quantity, 10, 20, [=](TGnlKalem& l) {
            l.Stra_SubeKodu = int16_t(branch);
            l.BrCevrim[2] = 0.5;
            l.STra_MALFISK = 2;
        });
    };
    // Once with the setting and once without it. Only the marks of branch 1 differ: it is named as
    // E1 without the setting and not at all with it.
    for (const char* setting : {"FATURA/TOPLUFATORTAKMUHKAYIT", ""}) {
        const TJournal branches(demo,
            {.lines = {line(0, 10), line(1, 4), line(0, 6)},
                .set = [](TGnlFat& d) { d.Ust.SipIrsFatFlag = 'X'; },
                .company =
                    [](TG_VClass& c) {
                        c.MerkezMi = true;
                        c.Ent_F.QuantityToLedger = true;
                        c.Ent_F.WhichQuantity = '3';
                    },
                .settings = {{"projects", "E"}, {setting, "E"}}});
        // Amount, quantity, and the two fields that name a branch, with '-' where the first is
        // empty. Just the goods are collected, as the branches split them.
        QStringList goods;
        for (const Enteg_rec& l : branches.ledger.written)
            if (l.Kod.startsWith("600"))
                goods += QString("%1 %2 %3%4")
                             .arg(l.Tutar)
                             .arg(l.Miktar)
                             .arg(l.Yedek5.isNull() ? '-' : l.Yedek5.toLatin1())
                             .arg(l.Yedek9);
        if (const QString expected = *setting ? "160 10 -0,40 3 -0" : "160 10 -0,40 3 E1"; goods.join(',') != expected)
            std::printf("branches: %s\n", qPrintable(goods.join(','))), failures++;
    }

    // References stand on accounts that take them, projects on all.
    const auto of = [](const char* reference, const char* project) {
        // Reference and project are set on the line, and the document has project P9. Goods are
        // split by reference, M1 200 and M2 100. VAT and customer, whose accounts take no
        // reference, carry the document's P9.
        return Goods(1, 100, 20, [=](TGnlKalem& l) {
            l.ReferansKodu = reference;
            l.ProjeKodu = project;
        });
    };
    // Account 600-01-001 takes references because its mark 'R' in tblmuplan, set in main, equals
    // ResHesKod[2].
    const TJournal marked(demo,
        {.lines = {of("M1", "P1"), of("M2", "P1"), of("M1", "P1")},
            .set = [](TGnlFat& d) { d.Ust.Proje_Kodu = "P9"; },
            .prm = {.RefSor = 'E'},
            .company = [](TG_VClass& c) { c.ResHesKod[2] = "R"; },
            .settings = {{"projects", "E"}}});
    QStringList references;
    for (const Enteg_rec& l : marked.ledger.written)
        references += l.Kod.left(3) + ' ' + l.MuhRefKod + ' ' + l.proje_kodu + ' ' + Amount(l.Tutar);
    if (const char* expected = "600 M1 P1 200,600 M2 P1 100,391  P9 60,120  P9 -360"; references.join(',') != expected)
        std::printf("references: %s\n", qPrintable(references.join(','))), failures++;

    // The last line is the customer's: 30 dollars with VAT are 36, and 1525.68 lira stand as a
    // debit, negative. This holds even without DOVIZ_TAKIP.
    const TJournal dollars(demo, {.lines = {Goods(3, 423.8, 20, [](TGnlKalem& l) {
        l.STra_DOVTIP = 1;
        l.STra_DOVFIAT = 10;
    })}});
    const Enteg_rec& customer = dollars.ledger.written.back();
    CHECK(customer.Doviz_Tipi == 1 && customer.DovTut == 36 && customer.Tutar == -1525.68);
    const TJournal partly(demo, {.lines = {Dollars(1, 100), Goods(1, 500, 20)}, .prm = {.DOVIZ_TAKIP = 'E'}});
    CHECK(partly.ledger.written.back().DovTut == 120);  // as on his account: the lira are none
}

// A stored document that withholds posts the same when no form has shown it.
static void WithheldAgain(const TBasisClass& demo)
{
    // Withholds 100 of the VAT of 200. With TEV_KDV_KOD_DEGIS the accounts come from
    // tbltevkifatkdvkod, where main puts 391-01-002 for sales.
    TCase stored{.lines = {Goods(1, 1000, 20)}, .prm = kWithheld, .company = [](TG_VClass& c) {
                     c.Ent_F.SalesCostCode[2] = "136-01-001";
                 }};
    stored.prm.TEV_KDV_KOD_DEGIS = 'E';
    TJournal withheld(demo, stored);
    const QString first = withheld.Text();
    // Empties the sums that were worked out earlier, as in a document just read, so the second
    // posting has to find them itself.
    withheld.document.Withholding.TevkifatKdvTop.Clear();
    TXQuery details;
    // The same ledger takes both postings, so equal texts also mean that the lines were not added
    // a second time. The last condition keeps two journals without any withheld VAT from passing
    // as equal.
    CHECK(withheld.document.Ledger.EntegreyeIsle('C', details, false, "key", false, false, withheld.ledger)
        && withheld.Text() == first && first.contains("391-002 A 100"));
}

// ---- Refused, and the reason says what is missing

static void Refusals(const TBasisClass& demo)
{
    // Each case has one thing missing, and the text beside it has to appear in the message: the
    // account, the rate, the cash register or the stock concerned.
    const std::pair<TCase, const char*> cases[] = {
        {{.what = "account",
             .lines = {Goods(1, 100, 20)},
             .company = [](TG_VClass& c) { c.Ent_S.SalesAcc = "600-01-999"; }},
            "600-01-999 hesabı hesap planında yok"},
        {{.what = "no account", .lines = {Goods(1, 100, 20)}, .company = [](TG_VClass& c) { c.Ent_S.SalesAcc = ""; }},
            "Satış satırı muhasebeye yazılamadı"},
        {{.what = "VAT rate", .lines = {Goods(1, 100, 18)}}, "%18"},
        {{.what = "customer", .lines = {Goods(1, 100, 20)}, .set = [](TGnlFat& d) { d.Ust.Cari.M_KOD = ""; }},
            "Carinin muhasebe hesabı tanımlı değil"},
        {{.what = "cash register",
             .lines = {Goods(1, 100, 20)},
             .set =
                 [](TGnlFat& d) {
                     d.Ust.Tipi = ftKapali;
                     // No cash register has this code, so the message has to name 77.
                     d.Ust.KasaKodu = "77";
                 }},
            "77 kasasının"},
        {{.what = "ledger detail",
             .lines = {Goods(1, 100, 20, [](TGnlKalem& l) { l.STMUHDKOD = 9; })},
             .company = ByStock},
            "STK-001"},
        {{.what = "discount account",
             .lines = {Goods(1, 100, 20, Discount(10))},
             .company = [](TG_VClass& c) { c.Ent_F.SalesDiscountIntegration = true; }},
            "İskonto satırı"},
    };
    for (const auto& [c, reason] : cases) {
        TJournal journal(demo, c);
        const QString said = journal.errors.HataMesajiGetir();
        // A refusal has three parts: not posted, not a single line left in the ledger, and a
        // reason that names the gap.
        if (journal.posted || !journal.ledger.written.empty() || !said.contains(reason))
            std::printf("%s: %s\n", c.what, qPrintable(said)), failures++;
    }
    // Totals that do not belong together are never evened out on some account.
    TJournal journal(demo, {.lines = {Goods(1, 100, 20)}});
    TXQuery details;
    // The document comes to 120 and its total now claims 121. Posting has to refuse and name the
    // difference of 1,00.
    journal.document.Ust.GenelToplam = 121;
    CHECK(!journal.document.Ledger.EntegreyeIsle('C', details, false, "key", false, false, journal.ledger)
        && journal.errors.HataMesajiGetir().contains("1,00"));
}

// ---- In the company's books: written, replaced, refused

static QString Live(const char* what)
{
    // Reads the rows of the books in their order as one string. The argument is an SQL expression
    // put into the query as it stands, and no rows give an empty string.
    TXQuery q;
    q.RecSQL(
        QString("select coalesce(string_agg(%1, ' ' order by sira),'') from tblmuhagec where kayittipi<>3").arg(what));
    return q.Fields(0).AsString();
}

// Posts the way a saved document does, in a transaction that is kept only on success.
// ProcessOldRecord has to come before EntegreyeIsle, which is told whether an earlier posting was
// found. Without the commit, the old rows come back when the transaction ends.
static bool Post(TGnlFat& document)
{
    TXQuery details;
    db::Transaction saved(*CurrentConnection());
    const auto ledger = createARProvider();
    ledger->ProcessOldRecord("key");
    const bool posted = document.Ledger.EntegreyeIsle(
        'C', details, ledger->GetOldRecFound(), "key", false, false, *ledger);
    if (posted)
        saved.commit();
    return posted;
}

static void InTheBooks(const TBasisClass& demo)
{
    // Takes the first case by its position. If another row moves to the top of the table, the sums
    // below no longer fit.
    TJournal journal(demo, kCases[0]);
    CHECK(Post(journal.document)
        && Live("heskod||' '||tutar") == "600-01-001 2185 391-01-020 361 391-01-010 38 120-01-001 -2584");
    // Twice the quantity: 1800 + 1000 + 400 = 3200, less 5 % is 3040. VAT at 20 % is 532, at 10 %
    // it stays 38, and the customer owes 3610.
    journal.document.FGnlKalemler.GetKalem(0)->STra_GCMIK = 20;
    // The totals have to be made again after a change of a line, because posting refuses totals
    // that do not fit the lines.
    journal.document.ToplamOlustur({.first = false});
    CHECK(Post(journal.document)
        && Live("heskod||' '||tutar") == "600-01-001 3040 391-01-020 532 391-01-010 38 120-01-001 -3610");

    // A refused one leaves what stood there, and a note that outlives the rollback.
    journal.document.FGnlKalemler.GetKalem(0)->STra_KDV = 18;
    journal.document.ToplamOlustur({.first = false});
    // No account is set up for 18 %, the same gap as in Refusals.
    CHECK(!Post(journal.document));
    // The four amounts of the second posting are back, followed by a fifth row of type 5 with
    // amount 0 and the note. The double spaces come from the empty text of the other rows.
    CHECK(Live("tutar::text||' '||case kayittipi when 5 then aciklama else '' end")
        == "3040  532  38  -3610  0 T:1 N:000000000000001 CK: FT.HATA");
}

int main()
{
    // The database has to exist before the login and the session before the first query, and at
    // the end they go in reverse order.
    const db::TestDatabase database;
    const auto demo = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(demo.get());
    TXQuery q;
    // Turns the short form into full codes: '159-001' becomes '159-01-001'. An account that the
    // chart already has is left alone, and one that a journal needs but nobody added would be
    // refused.
    q.Execute("insert into tblmuplan (hesap_kodu, hs_adi, agm) select left(code,4)||'01-'||right(code,3), code, 'M' "
              "from unnest(string_to_array("
              "'159-001,600-002,600-010,600-020,602-001,391-002,391-003,611-001,611-002,611-003,611-004,611-005,611-"
              "009,760-001,760-003,770-001,770-003,689-002,689-003', ',')) code on conflict do nothing");
    q.Execute(
        "insert into tblmuplan (hesap_kodu, agm) select '153-02-00'||n, 'M' from generate_series(1,5) n on conflict do "
        "nothing");
    // Ledger detail 2, which the cases use to tell two stocks apart. It has to be in place before
    // the next statement fills the further accounts of all rows.
    q.Execute("insert into tblstmuhdetay (sube_kodu, muh_detaykod, satis_hesabi, satistan_iade, alis_hesabi, "
              "alistan_iade) values (0, 2, '600-01-002', '610-01-001', '153-02-001', '153-02-001')");
    q.Execute("update tblstmuhdetay set satis_diger_1='611-01-009', satis_diger_2='191-01-020', "
              "satis_diger_3='391-01-003', satis_diger_4='191-01-020', satis_diger_5='391-01-003'");
    // The row for code 'A', 9 of 10. By line, 1000 with VAT of 200 keeps 20 of it, and this is
    // posted to the sales account 391-01-002 of the row.
    q.Execute("insert into tbltevkifatkod (ozelkod, satis_hesap_kodu, alis_hesap_kodu, pay, payda, isletme_kodu, "
              "sube_kodu) values ('A', '391-01-002', '191-01-010', 9, 10, -1, -1)");
    q.Execute("insert into tbltevkifatkdvkod (sube_kodu, modulno, tevkod, kdvoran, satis_hesap_kodu, alis_hesap_kodu) "
              "values (0, 1, '-1', 20, 'C', '391-01-002'), (0, 1, '-1', 20, 'G', '191-01-010')");
    q.Execute("update tblparam set kkegkdv='689-01-002', kkegdetaykdv='689-01-003', kkeggider='770-01-003', "
              "gekapsatishes='360-01-001'");
    // The same of warehouse 3, and of branch 1
    q.Execute(
        "insert into tblstmuhdetay select (jsonb_populate_record(d, jsonb_build_object('sube_kodu', b, 'muh_detaykod', "
        "muh_detaykod+w))).* from tblstmuhdetay d, (values (0,300), (1,0), (1,300)) more(b,w) where sube_kodu=0");
    // Detail 301 is detail 1 in warehouse 3, made by the copy just above, so this has to follow
    // it. Only branch 0 gets the different account, which tells "accounts of the warehouse" from a
    // plain sale.
    q.Execute("update tblstmuhdetay set satis_hesabi='610-01-001' where muh_detaykod=301 and sube_kodu=0");
    // Code 'Z' leads to an account here, while 'Y' is resolved by the company in BySpecialCode.
    q.Execute("insert into tblozelkod1 (ozelkod, hesap_kodu) values ('Z', '602-01-001')");
    q.Execute("update tblmuplan set hs_blkz='R' where hesap_kodu='600-01-001'");
    // All of these expect the parameters as set so far. The changes to tblparam further down would
    // move their expense accounts, so they come after.
    Cases(*demo);
    AnyDocument(*demo);
    WithheldAgain(*demo);
    Texts(*demo);
    Refusals(*demo);
    InTheBooks(*demo);

    // The accounts of expenses stand in the stocks' ledger details, and memorandum accounts keep what the tax office
    // will ask for.
    q.Execute("update tblparam set kkegstokbazinda='E', kkegnazimkullan='E', kkegkdv='0', kkegdetaykdv='1', "
              "kkeggider='2', kkegnazimborc='3', kkegnazimalacak='4'");
    // The digits count the further accounts of the ledger detail from 0: '0' is satis_diger_1, so
    // 1000 goes to 611-01-009, and '1' is satis_diger_2, so its VAT of 200 goes to 191-01-020.
    const TJournal rent(*demo, {.lines = {Service(6500, 3)}, .prm = kExpenses, .kind = afAFat});
    // '3' and '4' are the memorandum pair: 1000 + 200 = 1200 on both sides, which cancel out. The
    // rest, 5500 + 1000 + 200 + 1100, is the supplier's 7800.
    CHECK(rent.document.Ust.IndKdvKKEGMatrah == 1000 && rent.document.Ust.IndKDVEkDeger == -200 && rent.AddsUp()
        && rent.Text()
            == "770 B 5500, 611-009 B 1000, 191-020 B 200, 191-020 B 1200, 391-003 A 1200, 191-020 B 1100, 320 A 7800");
    q.Execute("update tblafatuprm set c_yedek1='E', kkegkirasinir=5500");  // back to its supplier the same way
    // The parameters are read again after the update. A return to a supplier is of the sales kind,
    // yet its limits come from the parameters of purchases, which were just changed in the table.
    RefreshFatParams();
    // Every line changes sides, the memorandum pair too. The VAT that may be deducted, 1100, moves
    // to 391-01-020, the account for returned purchases.
    const TJournal back(*demo, {.lines = {Service(6500, 3)}, .set = Returned, .prm = kExpenses});
    CHECK(back.AddsUp()
        && back.Text()
            == "770 A 5500, 611-009 A 1000, 191-020 A 200, 191-020 A 1200, 391-003 B 1200, 391-020 A 1100, 120 B 7800");
    // 0 when everything matched, which is what a test runner takes as success.
    return failures;
}
