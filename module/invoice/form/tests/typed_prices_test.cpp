// The price that a line is offered, and what becomes of it when the user does not touch it.
#include "module/core/format/dates.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/lines/price_now.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/database/test_database.h"

// Types invoice lines into the form as a user would and checks which unit price, currency and
// foreign price come out, in the database or in the form itself. main runs two sets of scenarios
// on one test database, first with price lists in force, then with the prices on the stock cards.
// A scenario sets prices and parameters by SQL, refreshes the parameters, opens a form through
// Start, types and compares. Cards, parameters, rates and some purchases carry over from one
// scenario to the next, so their order counts. Mismatches add up in failures, which becomes the
// exit code.
static const QString kPrice = "select concat_ws(' ', trim_scale(round(sthar_bf, 4)), coalesce(sthar_dovtip, 0),"
                              " trim_scale(coalesce(sthar_dovfiat, 0))) from sthar where fisno = '000000000000001'";

// Clears documents and the stock figures kept beside them, so that the next document can be number
// 1 again, the number that kPrice reads. Cards, lists and parameters stay. Orders and offers are
// in other tables, which the scenarios that store them empty themselves.
static void ForgetDocuments()
{
    for (const char* table : {"tblsthar", "tblfatuirs", "tblcahar", "tblfatuno", "tblmuhagec", "tblstokph"})
        Run(QString("delete from ") + table);
}

// Opens a form of the given kind, new when stored is empty, otherwise on the document with that
// number. Forms still open are closed first, so a reference returned earlier must not be used
// after the next call.
static TGnlFatFrm& Start(TTypingUser& user, TAltFat kind, const QString& stored = {}, const char* customer = "120001")
{
    // Closing takes effect through the message queue, so messages are processed after each
    // CloseForm and before the user is asked again for an open form. The loop ends when none is
    // left.
    for (TGnlFatFrm* form; (form = user.Form()); ProcessMessages())
        form->CloseForm();
    TFormAcInfo request;
    request.GnlFatNo = stored;
    request.CariKod = QString(customer);
    TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind, &request);
    ProcessMessages();
    return form;
}

// Lamps are priced by the case of twelve: 144 lira, or 120 dollars at 40. The last dozen was bought at 12 each. The
// user types only how many he wants, then stores the line at once or walks through its other fields.
static void Finish(TTypingUser& user, TGnlFatFrm& form)
{
    // Going back to the code field closes the line just typed. That has to happen before the
    // totals page and its OK button save the document, or the line would not be in it.
    user.Enter("Kod");
    user.Totals();
    form.Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
}

// Runs six kinds of sale and purchase through four ways of typing: with entry in another unit off
// or on, and with the line stored at once or after a walk through its fields. The price must not
// depend on the way. source goes into the label alone; whether list or card is asked was settled
// when main opened the session.
static void OfferedPrices(TTypingUser& user, const char* source)
{
    const struct {
        const char* what;
        TAltFat kind;
        TFatTip type;
        bool dollars;
        // The three numbers are lira per piece, currency and foreign price per piece, as kPrice
        // joins them. A case at 144 lira gives 144 / 12 = 12, hence 12 0 0. A case at 120 dollars
        // gives 120 / 12 = 10 dollars, times 40 is 400 lira, hence 400 1 10.
        const char* expected;
    } cases[] = {{"sold", afSFat, ftAcik, false, "12 0 0"}, {"sold by waybill", afSIrs, ftAcik, false, "12 0 0"},
        {"returned to the supplier", afSFat, ftIade, false, "12 0 0"}, {"bought", afAFat, ftAcik, false, "12 0 0"},
        {"sold for dollars", afSFat, ftAcik, true, "400 1 10"},
        {"waybill for dollars", afSIrs, ftAcik, true, "400 1 10"}};
    for (const auto& [units, walks] : {std::pair{"H", false}, {"H", true}, {"E", false}, {"E", true}})
        for (const auto& each : cases) {
            ForgetDocuments();
            const char* const price = each.dollars ? "120" : "144";
            Run(QString(
                "update tblsfatuprm set doviz_takip = 'E', doviz_takip_hangisi = 1, farkli_birimden_giri = '%1';"
                "update tblafatuprm set doviz_takip = 'E', doviz_takip_hangisi = 1, farkli_birimden_giri = '%1'")
                    .arg(units));
            // Has to stand between the updates and Start: the form works with the parameters as
            // they were last read, not with what the table holds by now.
            RefreshFatParams();
            // pay_1 / payda_1 = 1 / 12 makes a piece the twelfth part of a KL, and fiat_birimi 2
            // says that prices are for the KL. PickedPrice sets no ratio of its own and still
            // counts on this one.
            Run(QString(
                "update tblstsabit set fiat_birimi = 2, olcu_br2 = 'KL', pay_1 = 1, payda_1 = 12, satis_fiat1 = 144,"
                " alis_fiat1 = 144, dov_satis_fiat = 120, dov_alis_fiat = 120, sat_dov_tip = %1, alis_dov_tip = %1"
                " where stok_kodu = 'STK-001'")
                    .arg(int(each.dollars)));
            // List and card get the same price and currency, so one table of expected values
            // serves both passes of main.
            Run(QString("update tblstokfiat set fiyat1 = %1, fiyatdoviztipi = %2 where stokkodu = 'STK-001'")
                    .arg(price)
                    .arg(int(each.dollars)));
            // ForgetDocuments has just emptied this table, so the purchase is entered anew in each
            // round: 12 pieces at 12, once for depot 0 and once for depot 1.
            Run("insert into tblstokph (sube_kodu, depo_kodu, stok_kodu, top_giris_mik, son_gir_br_fiat, "
                "son_gir_net_fiat)"
                " values (0, 0, 'STK-001', 12, 12, 12), (0, 1, 'STK-001', 12, 12, 12)");
            TGnlFatFrm& form = Start(user, each.kind);
            user.Header("1");
            // The type must be set before the stock code is typed, because the price is looked up
            // for the kind of document that the form shows at that moment.
            if (each.type == ftIade)
                form.DocumentType->Set(ftIade);
            user.Enter("Kod", "STK-001\n");
            user.Enter("Miktar", "3");
            // Walking ends in the code field, which stores the line on the way; F5 stores it from
            // the quantity field. Both must leave the same row behind.
            if (walks)
                user.Enter("Kod");
            else
                form.Key(VK_F5);
            ProcessMessages();
            Expect(
                qPrintable(QString("%1, from %2, units %3%4").arg(each.what, source, units, walks ? ", walking" : "")),
                kPrice, each.expected);
        }
}

// A lamp costs 10 dollars, the dollar 40 lira. So do three of them, whether documents and the card of the lamp know
// currencies or not, and whoever names the price: a list, the card, or a condition that sells at the list.
static void WorthOfDollars(TTypingUser& user, bool lists)
{
    // table is where the total of that kind of document is stored, since orders and offers have
    // their own. Purchases go to 320001, the others to the default customer.
    const struct {
        TAltFat kind;
        const char *table, *customer = "120001";
    } kinds[] = {{afSFat, "fatuirs"}, {afSIrs, "fatuirs"}, {afSSip, "sipamas"}, {afSatTeklif, "teklifmas"},
        {afAFat, "fatuirs", "320001"}, {afASip, "sipamas", "320001"}};
    // The condition changes the price by 0, so it must come out at the list price. It started 15
    // days ago and is therefore in force today. The header may be there already when the second
    // pass of main comes by, hence the conflict clause. ListInDollars uses LISTE as well and
    // relies on this insert.
    Run("insert into tblkosulmas (kosul_kod,kosraporkodu,sipdfiatfattlcev,kostabgirdegfiat,sipfyengectargun) values"
        " ('LISTE',0,'H','H','E') on conflict do nothing;"
        "insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,orantutar,degeri,iskoran2,kapatilmis) values"
        " ('LISTE',current_date-15,'STK-001','O',0,0,'H')");
    for (const bool documents : {true, false})
        for (const bool card : {true, false})
            for (const bool condition : {false, true})
                for (const auto& [kind, table, customer] : kinds) {
                    // Without lists the card is the one place that can say dollars. When it
                    // doesn't either, the 10 has no currency and there is nothing to check.
                    if (!lists && !card)
                        continue;
                    ForgetDocuments();
                    // ForgetDocuments leaves orders and offers alone. The query below has no
                    // condition on the number, so a row of an earlier round would be read along
                    // with the new one.
                    Run("delete from tblsipamas; delete from tblsipatra; delete from tblteklifmas; delete from "
                        "tbltekliftra");
                    for (const char* of : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
                        Run(QString(
                            "update %1 set doviz_takip = '%2', doviz_takip_hangisi = 1, farkli_birimden_giri = 'H',"
                            " c_yedek16 = '%3'")
                                .arg(of, documents ? "E" : "H", condition ? "E" : "H"));
                    RefreshFatParams();
                    // In the pass with lists the card holds 0 in both currencies, so 10 dollars
                    // can have come from the list alone; in the other pass the card holds the 10.
                    // The quotes belong to the value for kosulkodu, so that null goes in as a real
                    // null and not as text.
                    Run(QString(
                        "update tblstsabit set fiat_birimi = 1, satis_fiat1 = 0, alis_fiat1 = 0, sat_dov_tip = %1,"
                        " alis_dov_tip = %1, dov_satis_fiat = %2, dov_alis_fiat = %2 where stok_kodu = 'STK-001';"
                        "update tblstokfiat set fiyat1 = 10, fiyatdoviztipi = 1 where stokkodu = 'STK-001';"
                        "update tblcasabit set kosulkodu = %3 where cari_kod = '%4'")
                            .arg(int(card))
                            .arg(lists ? 0 : 10)
                            .arg(condition ? "'LISTE'" : "null", customer));
                    Start(user, kind);
                    user.Header("1", customer);
                    user.Enter("Kod", "STK-001\n");
                    user.Enter("Miktar", "3\n");
                    user.Enter("Kod");
                    user.Totals();
                    user.Confirm();
                    // Three at 10 dollars and 40 lira make 1200, and 20 percent VAT brings the
                    // total to 1440. The total shows an error that the price of the line alone
                    // would not, such as a currency applied twice.
                    Expect(qPrintable(QString("%1 dollars, documents %2, card %3, condition %4")
                                          .arg(AltFatKod[kind])
                                          .arg(documents)
                                          .arg(card)
                                          .arg(condition)),
                        QString("select trim_scale(round(geneltoplam, 2))::text from ") + table, "1440");
                }
    Run("update tblcasabit set kosulkodu = null");
    // From here on the price is still in dollars but the line must be in lira: 10 x 40 gives 400 0
    // 0, with no currency and no foreign price left on it. The setting belongs to the customer
    // parameters, which have their own refresh.
    Run("update tblcariparam set dovcari_belgede = 'E'");  // this customer buys in lira
    RefreshParamQuery(PRM_CARI);
    // The second rate, 0, leaves no way to turn dollars into lira. Then no line may be stored at
    // all, which is what the expected none stands for.
    for (const bool documents : {true, false})
        for (const char* rate : {"40", "0"}) {
            ForgetDocuments();
            Run(QString("update tblsfatuprm set c_yedek16 = 'H', doviz_takip = '%1'").arg(documents ? "E" : "H"));
            Run(QString("update doviz set dov_alis = %1").arg(rate));
            RefreshFatParams();
            TGnlFatFrm& form = Start(user, afSIrs);
            user.Header("1");
            user.Enter("Kod");
            // No field is named here: each key goes to whatever has the focus once the messages of
            // the key before are through. At the rate 0 one more Enter follows the stock code; at
            // 40 that step types nothing.
            for (const char* key : {"STK-001\n", *rate == '4' ? "" : "\n", "3\n", "\n", "\n", "\n", "\n", "\n", "\n"})
                form.Guard([&] { form.Type(key); }), ProcessMessages();
            Expect("bought in lira", kPrice, *rate == '4' ? "400 0 0" : "none");
        }
    // The following scenarios count on a dollar at 40 and on documents that may carry a currency,
    // so both are put back, and the condition flag below as well.
    Run("update doviz set dov_alis = 40; update tblcariparam set dovcari_belgede = 'H'");
    RefreshParamQuery(PRM_CARI);
    for (const char* of : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
        Run(QString("update %1 set c_yedek16 = 'H'").arg(of));
    RefreshFatParams();
}

// A list asks 10 dollars. Whoever takes the currency away pays them in lira, and a company that means the prices of its
// cards in their currency still goes by the list.
static void ListInDollars(TTypingUser& user)
{
    // currency is what gets typed into DovTip: null leaves the field alone, 0 gives the dollars
    // up. At 40 the list price becomes 10 x 40 = 400 lira in either case, and only the currency
    // and foreign price differ: 400 1 10 or 400 0 0. In the last case the user returns to the
    // quantity afterwards, which must not bring the dollars back.
    const struct {
        const char *what, *cardsAreForeign, *currency, *expected;
        bool condition = false, kindOfPrice = false;
        const char* quantityAgain = nullptr;
    } cases[] = {{"dollars", "H", nullptr, "400 1 10"}, {"lira", "H", "0\n", "400 0 0"},
        {"dollars, foreign cards", "E", nullptr, "400 1 10"}, {"lira, foreign cards", "E", "0\n", "400 0 0"},
        {"dollars by a condition", "H", nullptr, "400 1 10", true},
        {"lira by a condition", "H", "0\n", "400 0 0", true},
        {"lira, with a kind of price", "H", "0\n", "400 0 0", false, true},
        {"lira, then back to the quantity", "H", "0", "400 0 0", false, false, "3\n"}};
    // The card names dollars but has no price, so the 10 can only be the list's, even where card
    // prices are meant in the card's currency.
    Run("update tblstsabit set fiat_birimi = 1, satis_fiat1 = 0, sat_dov_tip = 1, dov_satis_fiat = 0 where stok_kodu = "
        "'STK-001';"
        "update tblstokfiat set fiyat1 = 10, fiyatdoviztipi = 1 where stokkodu = 'STK-001'");
    for (const auto& each : cases) {
        ForgetDocuments();
        Parameter(qPrintable(
            QString("doviz_takip = 'E', doviz_takip_hangisi = 1, satisfiat_dovfiat = '%1', c_yedek16 = '%2',"
                    " satir_bazi_fiat = '%3'")
                .arg(each.cardsAreForeign, each.condition ? "E" : "H", each.kindOfPrice ? "E" : "H")));
        Run(QString("update tblcasabit set kosulkodu = %1 where cari_kod = '120001'")
                .arg(each.condition ? "'LISTE'" : "null"));
        Start(user, afSFat);
        user.Header("1");
        user.Enter("Kod", "STK-001\n");
        user.Enter("Miktar", "3\n");
        if (each.currency)
            user.Enter("DovTip", each.currency);
        if (each.quantityAgain)
            user.Enter("Miktar", each.quantityAgain);
        user.Enter("Kod");
        Expect(each.what, kPrice, each.expected);
    }
    // Later scenarios set just the parameters they are about, so these three and the customer's
    // condition must not stay behind.
    Parameter("satisfiat_dovfiat = 'H', c_yedek16 = 'H', satir_bazi_fiat = 'H'");
    Run("update tblcasabit set kosulkodu = null");
}

// A price that was typed stays with who passes the kinds of prices, and changes with another kind.
static void KindOfPrice(TTypingUser& user)
{
    // With this on, the form has a field for the kind of price. The card asks 20 as its first
    // price and 18 as its second, and the list row is deleted so that these two are what the line
    // can be offered.
    Parameter("satir_bazi_fiat = 'E'");
    Run("update tblstsabit set fiat_birimi = 1, satis_fiat1 = 20, satis_fiat2 = 18, sat_dov_tip = 0 where stok_kodu ="
        " 'STK-001'; delete from tblstokfiat where stokkodu = 'STK-001'");
    for (const bool chooses : {false, true}) {
        ForgetDocuments();
        TGnlFatFrm& form = Start(user, afSFat);
        user.Header("1");
        user.Enter("Kod", "STK-001\n");
        user.Enter("Miktar", "3\n");
        // The 7 is typed without Enter and the focus is moved by hand, so the price is left the
        // way a user leaves it by clicking elsewhere. Passing through FiyatTipi must keep the 7;
        // one step down chooses the second kind and must replace it by 18.
        user.Enter("Fiyat", "7");
        form.FiyatTipi->SetFocus();
        if (chooses)
            form.Key(VK_DOWN);
        user.Enter("Kod");
        Expect(chooses ? "another kind" : "passed", kPrice, chooses ? "18 0 0" : "7 0 0");
    }
    Parameter("satir_bazi_fiat = 'H'");
}

// All lines of an export are in the currency of the first, whatever the next stock is priced in.
static void ExportInEuros(TTypingUser& user, const char* price, int currency)
{
    ForgetDocuments();
    Run(QString("update tblstokfiat set fiyat1 = %1, fiyatdoviztipi = %2 where stokkodu = 'STK-001'")
            .arg(price)
            .arg(currency));
    // The euro needs a rate of its own for today, and STK-002 is priced in it so that the first
    // line sets the currency of the document.
    Run("insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values (current_date, 2, 50, 50, "
        "50, 50);"
        "update tblstsabit set sat_dov_tip = 2 where stok_kodu = 'STK-002'");
    TGnlFatFrm& form = Start(user, afSIrs);
    user.Header("1");
    form.DocumentType->Set(ftIhracat);
    form.DocumentType->TipiChange(form.Tipi);
    form.IthIhr_tipi->SetItemIndex(0);
    form.exportrefnumara->SetText("IHR-1");
    {
        // Records the SQL sent while the first line is typed. Although five fields are entered,
        // the rate may be asked for just once. The comparison is by exact text, upper and lower
        // case and the trailing space included, so a query written differently would not be
        // counted.
        const db::ServerCalls heard;
        user.Enter("Kod", "STK-002\n");
        user.Enter("Miktar", "1\n");
        user.Enter("DovTip", "2\n");
        user.Enter("DovFiyat", "5\n");
        user.Enter("Kod");
        CHECK(std::ranges::count_if(heard.texts, [](const auto& sql) { return sql.find("From DOVIZ ") != sql.npos; })
            == 1);
    }
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "3\n");
    user.Enter("Kod");
    // The document has two lines, so the stock code is added to the query to single out the
    // second.
    Expect(qPrintable(QString("priced in %1, exported for euros").arg(currency)), kPrice + " and stok_kodu = 'STK-001'",
        "400 2 8");
    // The next call inserts the same rate again, and CostFromTheStart later buys STK-002 in lira.
    // Both need this undone.
    Run("delete from doviz where sira = 2; update tblstsabit set sat_dov_tip = 0 where stok_kodu = 'STK-002'");
}

// Goods without a price, of who is owed dollars or any currency: two and a half of what, he has to say.
static void ForeignPriceWithoutCurrency(TTypingUser& user)
{
    // List row and card prices of STK-005 are removed, so the form can offer neither a price nor a
    // currency, and the currency has to come from the user.
    Run("update tblafatuprm set doviz_takip = 'E', doviz_takip_hangisi = 1; update tblsfatuprm set doviz_takip = 'E',"
        " doviz_takip_hangisi = 1; delete from tblstokfiat where stokkodu = 'STK-005';"
        "update tblstsabit set alis_fiat1 = 0, satis_fiat1 = 0 where stok_kodu = 'STK-005'");
    RefreshFatParams();
    // Documents are not cleared between the rounds here, so every form gets a number of its own,
    // 70 to 77.
    int number = 70;
    for (const char* keeps : {"1", "99"})
        for (const TAltFat kind : {afSSip, afASip, afSIrs, afAIrs}) {
            Run(QString("update tblcasabit set doviz_tipi = %1 where cari_kod = '120001'").arg(keeps));
            TGnlFatFrm& form = Start(user, kind);
            user.Header(qPrintable(QString::number(number++)));
            user.Enter("Kod", "STK-005\n");
            user.Enter("Miktar", "10\n");
            // Emptied just before the foreign price is typed, so that the message found below
            // belongs to this price and not to an earlier step.
            user.told.clear();
            user.Enter("DovFiyat", "2,5\n");
            // The first attempt to leave must fail: no line, a message, and the focus on the
            // currency field. Because the focus is there, the 1 typed next needs no field name.
            // The second attempt stores the line at 2.5 x 40 = 100.
            form.Press(*form.Kod);
            const TGnlKalemler& lines = form.GnlFat->FGnlKalemler;
            CHECK(lines.KalemAdedi() == 0 && user.told.join(' ').contains("dövizli giriş"));
            CHECK(form.ActiveControl() == form.DovTip);
            form.Type("1\n");
            form.Press(*form.Kod);
            CHECK(lines.KalemAdedi() == 1 && lines.GetKalem(0)->STra_BF == 100);  // at 40
        }
    Run("update tblcasabit set doviz_tipi = 0 where cari_kod = '120001'");
}

// A card has a price in lira and one in dollars; a company may mean both in the currency of the card.
static void CardInDollars(TTypingUser& user)
{
    // lira and dollars are the two prices on the card and currency is the one it names. With
    // cardsAreForeign E, a 10 in the lira price means 10 dollars, hence 400 1 10; with H, a 100
    // stays 100 lira even if the card names dollars. In the last case the user types 12 dollars
    // himself, and 12 x 40 gives 480 1 12.
    const struct {
        const char *what, *cardsAreForeign, *lira, *dollars, *currency, *givenUp, *expected;
        bool buysInLira = false;
        const char* typed = nullptr;
    } cases[] = {{"10 dollars", "H", "0", "10", "1", "", "400 1 10"},
        {"10 dollars, given up", "H", "0", "10", "1", "0\n", "400 0 0"},
        {"10 dollars, bought in lira", "H", "0", "10", "1", "", "400 0 0", true},
        {"foreign card", "E", "10", "0", "1", "", "400 1 10"},
        {"foreign card, given up", "E", "10", "0", "1", "0\n", "400 0 0"},
        {"foreign card, bought in lira", "E", "10", "0", "1", "", "400 0 0", true},
        {"local card beside foreign ones", "E", "100", "0", "0", "", "100 0 0"},
        {"lira on a card that names dollars", "H", "100", "0", "1", "", "100 0 0"},
        {"the same, sold for 12 of these", "H", "100", "0", "1", "", "480 1 12", false, "12\n"}};
    // i / 2 picks the case and i % 2 says whether the field for the kind of price is on, so each
    // case runs twice in a row with the same expected result.
    for (int i = 0; i < 2 * int(std::size(cases)); i++) {  // the second time with a field for the kind of price
        const auto& each = cases[i / 2];
        ForgetDocuments();
        Parameter(qPrintable(QString("doviz_takip = 'E', doviz_takip_hangisi = 1, satisfiat_dovfiat = '%1',"
                                     " satir_bazi_fiat = '%2'")
                                 .arg(each.cardsAreForeign, i % 2 ? "E" : "H")));
        Run(QString("update tblstsabit set fiat_birimi = 1, satis_fiat1 = %1, dov_satis_fiat = %2, sat_dov_tip = %3"
                    " where stok_kodu = 'STK-001'; update tblcariparam set dovcari_belgede = '%4'")
                .arg(each.lira, each.dollars, each.currency, each.buysInLira ? "E" : "H"));
        RefreshParamQuery(PRM_CARI);
        Start(user, afSFat);
        user.Header("1");
        user.Enter("Kod", "STK-001\n");
        user.Enter("Miktar", "3\n");
        // An empty string means that the currency field is not visited. That differs from 0, which
        // is typed and gives the dollars up.
        if (*each.givenUp)
            user.Enter("DovTip", each.givenUp);
        if (each.typed)
            user.Enter("DovFiyat", each.typed);
        user.Enter("Kod");
        Expect(qPrintable(QString("%1, kind of price %2").arg(each.what).arg(i % 2)), kPrice, each.expected);
    }
    Parameter("satisfiat_dovfiat = 'H', satir_bazi_fiat = 'H'");
    Run("update tblcariparam set dovcari_belgede = 'H'");
    RefreshParamQuery(PRM_CARI);
}

// The picker shows what the list says of a case. The line gets the price of one lamp.
static void PickedPrice(TTypingUser& user)
{
    // Starts from the usual answers and replaces just the one for forms: the list is moved to the
    // cell 3, 1 and closed with OK, as if the user had picked that price.
    TAnswers picks = user.Answers();
    picks.Form = [](TForm& list) {
        dynamic_cast<TStrGrid&>(*list.FindComponent("FiyatListesi")).MoveTo(3, 1);
        list.ModalResult = mrOk;
        return true;
    };
    const TPreparedAnswers prepared(std::move(picks));
    for (const char* units : {"H", "E"}) {
        ForgetDocuments();
        Parameter(qPrintable(QString("farkli_birimden_giri = '%1'").arg(units)));
        Run("update tblstsabit set fiat_birimi = 2, sat_dov_tip = 0 where stok_kodu = 'STK-001'");
        Run("update tblstokfiat set fiyat1 = 144, fiyatdoviztipi = 0 where stokkodu = 'STK-001'");
        TGnlFatFrm& form = Start(user, afSFat);
        user.Header("1");
        user.Enter("Kod", "STK-001\n");
        user.Enter("Miktar", "3\n");
        // The 99 has to give way. A typed price otherwise stays on the line, so this shows that
        // picking from the list counts as the newer wish. The 144 picked is for a case and must
        // arrive as 144 / 12 = 12.
        user.Enter("Fiyat", "99");
        form.Extras->ChooseListPrice();
        user.Enter("Kod");
        Expect(qPrintable(QString("picked, units ") + units), kPrice, "12 0 0");
    }
}

// A purchase of a stock that no list prices is opened again, where lines take today's prices.
static void NoPriceToday(TTypingUser& user)
{
    ForgetDocuments();
    // No source of a price is left: card at 0, no list row, no currencies. The last purchase price
    // is cleared further down, after the purchase that writes it.
    Run("update tblstsabit set fiat_birimi = 1, sat_dov_tip = 0, alis_dov_tip = 0, satis_fiat1 = 0, alis_fiat1 = 0 "
        "where "
        "stok_kodu = 'STK-001'");
    Run("delete from tblstokfiat where stokkodu = 'STK-001'; update tblafatuprm set doviz_takip = 'H'");
    RefreshFatParams();
    TGnlFatFrm& bought = Start(user, afAIrs);
    user.Header("1", "320001");
    user.Line("STK-001", "12", "24");
    user.Totals();
    bought.Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
    Expect("bought", "select trim_scale(sthar_gcmik)||' x '||trim_scale(sthar_bf) from sthar", "12 x 24");
    Run("update tblstokph set son_gir_br_fiat = 0");
    // With this setting a reopened line looks for today's price. As there is none, the line must
    // keep its 24 and not fall to 0, even though its quantity changes from 12 to 10.
    WriteSetting("FATURA", "FIYATGUNCELLE", "E");
    TGnlFatFrm& form = Start(user, afAIrs, "000000000000001", "320001");
    user.Enter("Kod");
    // Page Up goes from the empty new line back to the stored one. Without it the quantity below
    // would be typed into a new line.
    form.Key(VK_PRIOR);
    ProcessMessages();
    user.Enter("Miktar", "10\n");
    user.Enter("Kod");
    user.Totals();
    form.Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
    Expect("no price today", "select trim_scale(sthar_gcmik)||' x '||trim_scale(sthar_bf) from sthar", "10 x 24");
    RemoveSetting("FATURA", "FIYATGUNCELLE");

    // Who leaves the price of a waybill out waits for its invoice, though that of the last purchase stands there; who
    // types it says that it is this one's, too, and who types 0 that it is a gift. So it stays when somebody counts the
    // goods again, whatever the card asks by then.
    for (const auto& [paid, price, kind] :
        {std::tuple{"", "", "4 W"}, {"", "0", "4 J"}, {"60", "", "4 W"}, {"60", "60", "4 J"}}) {
        ForgetDocuments();
        const auto type = [&](TAltFat what, const char* at) {
            TGnlFatFrm& document = Start(user, what);
            user.Header("1", "320001");
            user.Enter("Kod", "STK-001\n");
            user.Enter("Miktar", "3\n");
            if (*at)
                user.Enter("Fiyat", QString(at) + '\n');
            Finish(user, document);
        };
        if (*paid)
            type(afAFat, paid);
        type(afAIrs, price);
        // Keeps the first character of the column and fills up to eight with dashes, so the
        // reopened waybill has to manage with that first character.
        Run("update tblsthar set soyleyen = rpad(left(soyleyen, 1), 8, '-')");  // a received one has noted nothing else
        const auto cardAsks = [](const char* cost, const char* bringsIt) {
            Run(QString("update tblstsabit set alis_fiat1 = %1 where stok_kodu = 'STK-001'").arg(cost));
            Run(QString("update tblafatuprm set alis_fiati = '%1'").arg(bringsIt));
            RefreshFatParams();
        };
        // From now on the card offers 50, and it did not when the waybill was typed. Counting the
        // goods again must not turn this offer into a typed price.
        cardAsks("50", "E");
        TGnlFatFrm& again = Start(user, afAIrs, "000000000000001", "320001");
        user.Enter("Kod");
        again.Key(VK_PRIOR);
        ProcessMessages();
        user.Enter("Miktar", "4\n");
        Finish(user, again);
        // Takes the card's price away again, or the next round would be offered 50 before anything
        // was typed.
        cardAsks("0", "H");
        Expect("typed without a price, or with one",
            "select trim_scale(sthar_gcmik)||' '||maliyetturu from tblmaliyethareket where sthar_ftirsip='4'", kind);
    }
}

// Requests go by cost: 10 pieces were bought at 12, then 10 at 20. It stands there with the stock, and what the user
// types in its place stays, whatever becomes of the quantity.
static void CostFromTheStart(TTypingUser& user)
{
    ForgetDocuments();
    // These two purchases outlive this scenario: CostOfCorrectedSlip and CostOfMovedTransfer clear
    // nothing and calculate with the same 20 pieces.
    for (const auto& [number, price] : {std::pair{"1", "12"}, {"2", "20"}}) {
        Start(user, afAFat);
        user.Header(number);
        user.Line("STK-002", "10", price);
        user.Totals();
        user.Confirm();
    }
    const struct {
        const char *way, *atFirst, *ofFifteen;
    } cases[] = {{"A", "16", "16"}, {"D", "12", "14.6667"}};  // the average; what came first goes first
    for (const auto& [way, atFirst, ofFifteen] : cases) {
        Run(QString("update tblteklifprm set maliyet_tipi = '%1'").arg(way));
        RefreshFatParams();
        TGnlFatFrm& form = Start(user, afAlTalep);
        // Reads the price from the line still being edited, since nothing is saved here. Six
        // significant digits are what make 14.6667 comparable as text.
        const auto price = [&] { return QString::number(form.KalemQ->FieldByName("STHAR_BF").AsFloat(), 'g', 6); };
        const auto expect = [&](const char* when, const QString& expected) {
            if (price() != expected)
                std::printf("cost %s, %s: %s, not %s\n", way, when, qPrintable(price()), qPrintable(expected)),
                    failures++;
        };
        user.Header("1");
        user.Enter("Kod", "STK-002\n");
        expect("with the stock", atFirst);
        user.Enter("Miktar", "15\n");
        expect("with the quantity", ofFifteen);
        user.Enter("Fiyat", "50");
        // Going back to the quantity would calculate the cost anew if the 50 did not count as
        // typed. For five pieces that would be 16 or 12, so a lost 50 shows either way.
        form.Press(*form.Miktar);
        user.Enter("Miktar", "5\n");
        expect("typed", "50");
        form.Key(VK_F6);
    }
}

// The same goods leave by a slip, a box of fifteen. Only five have left, by what is typed later: those that came first.
static void CostOfCorrectedSlip(TTypingUser& user)
{
    // One KL is now fifteen pieces, so a quantity of 1 issues 15 at 14.6667, as in the scenario
    // before.
    Run("update tblsfatuprm set maliyet_tipi = 'D', farkli_birimden_giri = 'E';"
        "update tblstsabit set olcu_br2 = 'KL', pay_1 = 1, payda_1 = 15 where stok_kodu = 'STK-002'");
    RefreshFatParams();
    TGnlFatFrm& slip = Start(user, afAmbarC);
    user.Header("1", "OFIS");
    user.Enter("Kod", "STK-002\n");
    user.Enter("FarkliBirim", "KL\n");
    user.Enter("Miktar", "1\n");
    Finish(user, slip);
    const QString issued =
        "select trim_scale(sthar_gcmik)||' x '||round(sthar_bf,4) from sthar where sthar_ftirsip='8'";
    Expect("issued", issued, "15 x 14.6667");
    TGnlFatFrm& again = Start(user, afAmbarC, "000000000000001");
    user.Enter("Kod");
    again.Key(VK_PRIOR);
    ProcessMessages();
    // The slip's own fifteen must not count as gone while it is corrected. If they did, five
    // pieces would be left, those of the second purchase, and the cost would be 20 and not 12.
    user.Enter("FarkliBirim", "AD\n");
    user.Enter("Miktar", "5\n");
    Finish(user, again);
    Expect("corrected", issued, "5 x 12.0000");
    // The unit setting goes back to H. The way of costing stays, and the next scenario sets its
    // own.
    Run("update tblsfatuprm set farkli_birimden_giri = 'H'");
    RefreshFatParams();
}

// Corrected to another day and priced anew, a transfer still goes at what the goods have cost: 16 on average.
static void CostOfMovedTransfer(TTypingUser& user)
{
    Run("update tblsfatuprm set maliyet_tipi = 'A'");
    RefreshFatParams();
    // Gives the number of rows, their lowest price, the number of different dates, and the days
    // from today. A transfer writes two rows, so the 2 in front counts rows and is not the
    // quantity, which happens to be 2 as well.
    const QString moved = "select count(*)||' x '||round(min(sthar_bf),4)||' '||count(distinct sthar_tarih)||' '||"
                          "(min(sthar_tarih)::date-current_date) from sthar where fisno = '000000000000007'";
    TGnlFatFrm& form = Start(user, afLokalDepo);
    form.Type("7\n");
    user.Enter("Kod", "STK-002\n");
    user.Enter("GDKod", "2\n");
    user.Enter("Miktar", "2\n");
    Finish(user, form);
    // The average is still 320 / 20 = 16: the five pieces that left by the slip do not change what
    // the purchases cost on average.
    Expect("moved", moved, "2 x 16.0000 1 0");
    TGnlFatFrm& again = Start(user, afLokalDepo, "000000000000007");
    // Both rows have to follow the new date: one distinct date, one day from today. The cost must
    // be found again on that day and not be replaced by another price.
    user.Enter("Tarih", QDate::currentDate().addDays(1).toString("dd.MM.yyyy") + '\n');
    Finish(user, again);
    Expect("moved tomorrow", moved, "2 x 16.0000 1 1");
}

// It is sold for 80, and has never come in. What it costs is unknown: the books don't take the sales price for it.
static void CostIsUnknown(TTypingUser& user)
{
    ForgetDocuments();
    Run("update tblsfatuprm set maliyet_tipi = 'A'; update tblteklifprm set maliyet_tipi = 'A'");
    RefreshFatParams();
    // Slip and transfer go by cost and must show 0, while the offer is made to a customer and
    // shows the sales price.
    const std::pair<TAltFat, double> cases[] = {{afAmbarC, 0}, {afLokalDepo, 0}, {afSatTeklif, 80}};
    for (const auto& [kind, price] : cases) {
        TGnlFatFrm& form = Start(user, kind);
        if (kind == afLokalDepo)
            form.Type("1\n");
        else
            user.Header("1", kind == afAmbarC ? "OFIS" : "120001");
        user.Enter("Kod", "STK-003\n");
        if (const double shown = form.KalemQ->FieldByName("STHAR_BF").AsFloat(); shown != price)
            std::printf("unknown cost, kind %d: %g, not %g\n", kind, shown, price), failures++;
        form.Key(VK_F6);
    }
}

// Bought at 100 without VAT: what else comes in tells nothing about the next purchase.
static void LastPurchase(TTypingUser& user)
{
    ForgetDocuments();
    // The card has no purchase price, so what the form offers must come from earlier documents.
    Run("update tblafatuprm set kdv_sorulsun = 'E'; update tblstokparam set c_yedek4 = 'H'; update tblstsabit set "
        "fiat_birimi = 1, alis_fiat1 = 0, alis_dov_tip = 0 where stok_kodu = 'STK-001'");
    RefreshParamQuery(PRM_STOK);
    RefreshFatParams();
    const struct {
        const char* what;
        TAltFat kind;
        TFatTip type;
        bool withVat;
        double price;
        bool vatIsCost = false;
    } cases[] = {{"bought", afAFat, ftAcik, false, 100}, {"given back by a customer", afAFat, ftIade, false, 250},
        {"given back by waybill", afAIrs, ftIade, false, 250}, {"moved", afLokalDepo, ftAcik, false, 7},
        {"bought with VAT in its price", afAFat, ftAcik, true, 120},
        {"bought, VAT is part of the cost", afAFat, ftAcik, false, 100, true},
        {"with VAT in its price, which is part of the cost", afAFat, ftAcik, true, 120, true}};
    // Documents are not cleared between the cases. The first one sets the price, and those that
    // follow must leave it at 100: returns at 250 and a transfer at 7 because they are no
    // purchases, and 120 with VAT because that is 100 without.
    int number = 1;
    for (const auto& each : cases) {
        TSampleDocument document(each.kind);
        document.Head(
            qPrintable(QString::number(number++).rightJustified(15, '0')), each.type == ftIade ? "120001" : "320001");
        document.fat.Ust.Tipi = each.type;
        document.fat.Ust.KDV_Dahilmi = each.withVat;
        document.fat.Prm.KDVEKLENSIN = each.vatIsCost ? 'E' : 'H';
        if (each.kind == afLokalDepo)
            document.fat.Ust.Cari = {};
        document.Line("STK-001", 1, each.price);
        TGnlKalem& line = *document.fat.FGnlKalemler.IlkKalem();
        line.STra_IAF = each.type == ftIade ? 60 : 0;
        line.Gir_Depo_Kodu = each.kind == afLokalDepo ? 2 : 0;
        // Tell runs just when Save has failed, so that the reason is told along with the failed
        // check.
        CHECK(document.Save() || document.Tell());
        for (const bool withVat : {false, true}) {
            TGnlFatFrm& form = Start(user, afAFat);
            // 99 is not among the numbers saved above, 1 to 7, so this form starts a new document.
            // It is not saved, so it cannot become the last purchase itself.
            user.Header("99", "320001");
            // The box has to be switched before the stock is entered, since the price is offered
            // with the stock code: 100 without VAT, 120 with it.
            if (withVat)
                user.Enter("KDVDahil", " ");
            user.Enter("Kod", "STK-001\n");
            if (const double price = form.KalemQ->FieldByName("STHAR_BF").AsFloat();
                std::abs(price - (withVat ? 120 : 100)) > 1e-6)
                std::printf("%s, the next one %s VAT: %g\n", each.what, withVat ? "with" : "without", price),
                    failures++;
        }
    }
}

// The customer paid 120 with VAT, or 10 dollars at 36, and is offered the same again: without VAT, at the rate of
// today.
static void LastPrice(TTypingUser& user)
{
    const struct {
        const char* what;
        TAltFat kind;
        bool dollars, follows;  // this document follows currencies
        const char *expected, *onCard = "0", *currency = nullptr;
        bool vatIsCost = false;
        const char* lira = "0";
    } cases[] = {{"sold", afSFat, false, true, "100 0 0"}, {"offered", afSatTeklif, false, true, "100 0 0"},
        {"sold for dollars", afSFat, true, true, "400 1 10"}, {"and now in lira", afSFat, true, false, "400 0 0"},
        {"in lira, whatever the card says", afSFat, false, true, "100 0 0", "12"},
        {"sold for dollars, which are given up", afSFat, true, true, "400 0 0", "0", "0\n"},
        {"sold, VAT was part of the cost", afSFat, false, true, "100 0 0", "0", nullptr, true},
        {"whatever the card asks", afSFat, false, true, "100 0 0", "0", nullptr, false, "90"}};
    WriteSetting("FATURA", "STOKSONFIYAT", "E");
    for (const auto& each : cases) {
        ForgetDocuments();
        // sign turns the dollar price on the card into its currency: 12 gives 1 and 0 gives 0, so
        // one value per case is enough.
        Run(QString(
            "update tblstsabit set fiat_birimi = 1, satis_fiat1 = %2, sat_dov_tip = sign(%1), dov_satis_fiat = %1"
            " where stok_kodu = 'STK-001'")
                .arg(each.onCard, each.lira));
        Run("delete from tblteklifmas; delete from tbltekliftra");
        TSampleDocument before(each.kind);
        // Number 9 keeps the earlier document apart from the one typed below, which gets number 1
        // and is the one kPrice reads.
        before.Head("000000000000009");
        // Lira are saved with VAT included, so 120 must come back as 120 / 1.2 = 100. Dollars are
        // saved without it: 10 at 36 made 360, but at today's 40 the offer must be 400.
        before.fat.Ust.KDV_Dahilmi = !each.dollars;
        before.fat.Prm.KDVEKLENSIN = each.vatIsCost ? 'E' : 'H';
        before.Line("STK-001", 1, each.dollars ? 360 : 120);
        TGnlKalem& line = *before.fat.FGnlKalemler.IlkKalem();
        line.STra_DOVTIP = each.dollars ? 1 : 0;
        line.STra_DOVFIAT = each.dollars ? 10 : 0;
        CHECK(before.Save() || before.Tell());
        // Set after the earlier document is saved, so a sale for dollars can be followed by one
        // from a company that no longer tracks currencies. That one must be offered the 400 as
        // plain lira.
        for (const char* of : {"tblsfatuprm", "tblteklifprm"})
            Run(QString("update %1 set doviz_takip = '%2', doviz_takip_hangisi = 1").arg(of, each.follows ? "E" : "H"));
        RefreshFatParams();
        Start(user, each.kind);
        user.Header("1");
        user.Enter("Kod", "STK-001\n");
        user.Enter("Miktar", "3\n");
        if (each.currency)
            user.Enter("DovTip", each.currency);
        user.Enter("Kod");
        Expect(each.what,
            QString(kPrice).replace("sthar where", each.kind == afSFat ? "sthar where" : "tekliftra where"),
            each.expected);
    }
    // What was typed into a saved sale is not what the customer had paid before.
    ForgetDocuments();
    // The sale at 130 is opened again while the one at 100 is what the customer had paid before.
    // Since the two differ, the 130 must be recognised as typed, or it could be replaced by the
    // 100.
    for (const auto& [number, price] : {std::pair{"000000000000008", 100}, {"000000000000009", 130}}) {
        TSampleDocument sale(afSFat);
        sale.Head(number);
        sale.Line("STK-001", 1, price);
        CHECK(sale.Save() || sale.Tell());
    }
    TGnlFatFrm& form = Start(user, afSFat, "000000000000009");
    user.Enter("Kod");
    CHECK(form.KalemGetir(0, false) && form.PriceNow->IsTyped(*form.GnlFat->FGnlKalemler.IlkKalem()));
    RemoveSetting("FATURA", "STOKSONFIYAT");
}

int main()
{
    ChoosePapers = nullptr;  // the same goods on two papers moved twice
    db::TestDatabase database;
    for (const char* source : {"lists", "cards"}) {
        TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
        InvoiceModule()->InitDll(*session);
        {
            // The inner block ends before ModulKapat, so the answers, the user and the session
            // scope are gone before the session they belong to is closed.
            const SessionScope inForce(session);
            TTypingUser user{*session};
            const TPreparedAnswers answers(user.Answers());
            // The one rate makes the dollar 40 lira today. The list row has no price yet: the
            // scenarios only update it, which would do nothing if the row were missing. It can be
            // inserted again in the second pass because KindOfPrice deletes it at the end of the
            // first.
            Run("delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values"
                " (current_date, 1, 40, 40, 40, 40);"
                "insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, olcubr) values ('STK-001', 'A', "
                "'2020-01-01', -1, 1)");
            ForeignPriceWithoutCurrency(user);
            WorthOfDollars(user, source == QString("lists"));
            OfferedPrices(user, source);
            // The order matters: ListInDollars needs the condition from WorthOfDollars,
            // PickedPrice needs the case of twelve from OfferedPrices, and the two scenarios after
            // CostFromTheStart need its purchases.
            if (source == QString("lists"))
                ListInDollars(user), ExportInEuros(user, "10", 1), ExportInEuros(user, "400", 0), PickedPrice(user),
                    NoPriceToday(user), CostFromTheStart(user), CostOfCorrectedSlip(user), CostOfMovedTransfer(user),
                    CostIsUnknown(user);
            else
                CardInDollars(user), LastPurchase(user), LastPrice(user);
            KindOfPrice(user);
            // Switches the price lists off for the session that the next pass opens. This line,
            // and not the word in source, is what makes the second pass go by the cards.
            Run("update tblparam set fiat_sistemi = 'H'");
            if (failures)
                std::puts(qPrintable(user.told.join('\n')));
            user.Open(1);
        }
        InvoiceModule()->ModulKapat(session);
    }
    return failures;
}
