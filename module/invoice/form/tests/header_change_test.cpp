// A saved document gets another date, or goes abroad and comes back. Figures are worked out by hand.
#include "module/core/format/dates.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/dialogs/export/export_type_dialog.h"
#include "module/invoice/document/conversion/tests/foreign_trade.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

// Simulates a user who changes the header of documents, and compares what the tables hold
// afterwards with figures written down beforehand. THeaderUser opens the form, types a document,
// leaves the header page and saves; its two fields decide how the questions on the way are
// answered. Cases lean on documents of earlier ones: invoice 1 of AnotherDate is priced again in
// FromPriceLists, waybill 2 of WhileTyped goes abroad in AbroadAndBack. Some queries name only the
// kind of document and no number, so they need to run before other cases add more of that kind.
// The order in main provides for both.
struct THeaderUser : TTypingUser {
    int follows = mrYes;  // his answer when lines are to follow the header
    int terms = mrOk;     // how he leaves the window of the export type

    TAnswers Answers()
    {
        TAnswers answers = TTypingUser::Answers();
        // The usual answer is copied into plain before it is replaced, so other questions still
        // reach it. Only boxes with Yes, No and Cancel get follows. The lambda holds this, so the
        // user has to outlive the answers.
        answers.Question = [this, plain = answers.Question](const QString& text, int kind) {
            return kind == mkYesNoCancel ? follows : plain(text, kind);
        };
        answers.Form = [this, plain = answers.Form](TForm& box) {
            // The usual treatment of a window runs first, then the result of the export type
            // window is overwritten with terms. In the other order the usual answer could win over
            // it.
            plain(box);
            if (dynamic_cast<TIhrTipSecimi*>(&box))
                box.ModalResult = terms;
            return true;
        };
        return answers;
    }
    TGnlFatFrm& Start(TAltFat kind, const QString& stored = {})
    {
        for (TGnlFatFrm* form; (form = Form()); ProcessMessages())
            form->CloseForm();  // what was not confirmed is given up
        TFormAcInfo request;
        request.GnlFatNo = stored.isEmpty() ? QString() : stored.rightJustified(15, '0');
        request.CariKod = QString("120001");
        TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind, &request);
        ProcessMessages();
        return form;
    }
    // The price differs from the card on purpose, so a repricing shows: ten at 90 are 900, with
    // VAT 1080, while ten at 100 give 1200.
    void Type(TAltFat kind, const char* number)  // 10 at 90; the card says 100
    {
        Start(kind);
        Header(number);
        Enter("Kod");
        CHECK(Form()->Feed->Add({{"STK-001", 10, {{"Fiyat", 90.0}}}}));
        ProcessMessages();
    }
    void Save()
    {
        // Going to Kod leaves the header page first, which is where a changed date or type is
        // taken over and its question asked. Only then come the totals and their button.
        Enter("Kod");
        Totals();
        Form()->Toplamlar->ToplamOKBtn->Click();
        ProcessMessages();
    }
    // Calls the handler that decides on leaving the page, without turning the page, and returns
    // its verdict. An exception from the handler passes through to the caller, which
    // FromPriceLists relies on.
    bool LeaveHeaderOn(int days)
    {
        Form()->Tarih->SetDate(Today().addDays(days));
        bool allowed = true;
        Form()->bdyaChanging(Form()->KalemTS, allowed);
        return allowed;
    }
};

static void AnotherDate(THeaderUser& user)
{
    // The due date is counted from the date of the line, not from today, so a document that moves
    // as a whole keeps its 30. The query names no number and expects a single sales invoice in the
    // database.
    const auto invoice = [](const char* what, const char* expected) {  // days of header, line, account; price; total
        Expect(what,
            "select concat_ws(' ',h.tarih::date-current_date,sthar_tarih::date-current_date,(select "
            "max(tarih::date)-current_date from cahar),vade_tarihi::date-sthar_tarih::date,trim_scale(sthar_bf),"
            "trim_scale(geneltoplam)) from fatuirs h join sthar on fisno=fatirs_no where ftirsip='1'",
            expected);
    };
    user.Type(afSFat, "1");
    user.Save();
    invoice("as typed", "0 0 0 30 90 1080");
    const TState saved = Tables();
    // Cancel keeps the user on the page with the new date still in the field, while the header has
    // the old one. No lets him go on and puts the field back. Yes moves both and marks the
    // document as changed. Yes comes last because the form it leaves open is the one that is saved
    // after the loop.
    for (const int answer : {mrCancel, mrNo, mrYes}) {
        TGnlFatFrm& form = user.Start(afSFat, "1");
        user.follows = answer;
        CHECK(user.LeaveHeaderOn(-1) == (answer != mrCancel));
        CHECK(form.GnlFat->Ust.Tarih == Today().addDays(answer == mrYes ? -1 : 0));
        CHECK(form.Tarih->Date() == Today().addDays(answer == mrNo ? 0 : -1));
        CHECK(form.FDegistirildi == (answer == mrYes));
        // Up to here the change lives in the form only: for each answer the tables must equal the
        // snapshot taken before the loop.
        ExpectSame("before the confirmation", saved);
    }
    user.Save();
    invoice("repriced", "-1 -1 -1 30 100 1200");
}

// VAT belongs to the price: the card's 100 are 120, as the 90 were 108.
static void WithVatInThePrice(THeaderUser& user)
{
    // 90 with 20 % is 108 and the line carries a rate of 0, so the total is simply ten times the
    // price, 1080. From the card 100 becomes 120 and the total 1200.
    const char* const amounts =
        "select concat_ws(' ',trim_scale(sthar_bf),sthar_kdv,trim_scale(geneltoplam)) from fatuirs "
        "join sthar on fisno=fatirs_no where fatirs_no like '%7'";
    Parameter("kdveklensin='E'");
    user.Type(afSFat, "7");
    user.Save();
    Expect("as typed", amounts, "108 0 1080");
    user.Start(afSFat, "7");
    user.follows = mrYes;
    CHECK(user.LeaveHeaderOn(-1));
    user.Save();
    Expect("repriced", amounts, "120 0 1200");
    TSampleDocument sold;
    // The invoice is cancelled again, because AnotherDate comes next and reads the sales invoices
    // without naming a number.
    CHECK((sold.Load("000000000000007") && sold.fat.Iptal(nullptr, true, false, true, fiDefault)) || sold.Tell());
    Parameter("kdveklensin='H'");
}

static void WhileTyped(THeaderUser& user)  // the rows follow at once, and keep their prices
{
    user.Type(afSIrs, "2");
    // Goes back to the header page while the waybill is still being typed. The query further down
    // runs before the save, so the new date must already be on the rows in the table, with the
    // typed 90 untouched.
    user.Form()->SayfaKontrol->SelectNextPage(false);
    ProcessMessages();
    user.Enter("Tarih");
    user.Form()->Tarih->SetDate(Today().addDays(-2));
    user.Enter("Kod");
    Expect("typed waybill",
        "select concat_ws(' ',sthar_tarih::date-current_date,irsaliye_tarih::date-current_date,trim_scale(sthar_bf)) "
        "from sthar where sthar_ftirsip='3'",
        "-2 -2 90");
    user.Save();
}

// Lamps cost 100 on their card. The price list says 80 lira, then 3 dollars at 40.
static void FromPriceLists(THeaderUser& user)
{
    // The row goes into the insert as it stands, currency first and price second: 0,80 is 80 lira,
    // and ten with VAT are 960. 1,3 is 3 dollars, at 40 that makes 120 lira and a total of 1440.
    // In the third case the account is kept in dollars, so 80 lira are also shown as 2 dollars.
    const struct {
        int days;
        const char *row, *expected;
        int account = 0;  // the currency in which the customer's is kept
    } cases[] = {{-3, "0,80", "80 0 0 960"}, {-4, "1,3", "120 1 3 1440"}, {-3, "0,80", "80 1 2 960", 1},
        {-4, "1,3", "120 1 3 1440"}};
    Parameter("doviz_takip='E'");
    Run("delete from doviz");
    Run("insert into doviz (sira,tarih,dov_alis,dov_satis,eff_alis,eff_satis) values "
        "(1,current_date-4,40,40,40,40), (1,current_date-3,40,40,40,40)");
    // Each round opens the same invoice again. The days alternate between -3 and -4, both with a
    // rate, so that the date differs from the stored one every time.
    for (const auto& [days, row, expected, account] : cases) {
        Run("update tblcasabit set doviz_tipi = " + QString::number(account));
        Run("delete from tblstokfiat");
        Run(QString("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyatdoviztipi,fiyat1) values "
                    "('STK-001','S',current_date-9,-1,%1)")
                .arg(row));
        user.Start(afSFat, "1");
        user.Enter("Tarih");
        user.Form()->Tarih->SetDate(Today().addDays(days));
        user.Save();
        Expect(row,
            "select concat_ws(' ',trim_scale(sthar_bf),coalesce(sthar_dovtip,0),trim_scale(coalesce(sthar_dovfiat,0)),"
            "trim_scale(geneltoplam)) from fatuirs join sthar on fisno=fatirs_no where ftirsip='1'",
            expected);
    }
    Run("update tblcasabit set doviz_tipi = 0");
    TGnlFatFrm& form = user.Start(afSFat, "1");
    // No rate was entered for five days ago, and leaving the header throws. The document then has
    // to stay as the last round saved it, four days back and without a mark of change.
    form.DovBTar->SetDate(Today().addDays(-5));
    bool refused = false;
    try {
        user.LeaveHeaderOn(-5);  // a day without a rate
    } catch (const EKorvanWarning&) {
        refused = true;
    }
    CHECK(refused && form.GnlFat->Ust.Tarih == Today().addDays(-4) && !form.FDegistirildi);
    Parameter("doviz_takip='H'");
}

// Meanwhile the condition gives 10 % in place of 15.
static void UnderCondition(THeaderUser& user)
{
    Parameter("c_yedek16='E'");
    // The price list still holds the dollar row of the case before, and is turned back to 100
    // lira.
    Run("update tblstokfiat set fiyatdoviztipi=0, fiyat1=100");
    const auto line = [](const char* expected) {
        Expect("under a condition",
            "select concat_ws(' ',trim_scale(sthar_bf),trim_scale(sthar_nf),vade_tarihi::date-current_date) from sthar "
            "where fisno like '%04'",
            expected);
    };
    user.Start(afSFat);
    user.Header("4");
    user.Enter("Kosul_Kodu", "PESIN\n");
    user.Enter("Kod");
    CHECK(user.Form()->Feed->Add({{"STK-001", 10}}));
    user.Save();
    // 100 less 15 % is 85, due 7 days after the document. Once the rate is 10 and the document a
    // day older, the net price is 90 and the due date 6 days from today.
    line("100 85 7");
    Run("update tblkosdetay set degeri=10 where kosul_kod='PESIN'");
    user.Start(afSFat, "4");
    user.Enter("Tarih");
    user.Form()->Tarih->SetDate(Today().addDays(-1));
    user.Save();
    line("100 90 6");
    // It ended two days ago, and the day of the document decides.
    Run("update tblkosdetay set bitistarihi=current_date-2 where kosul_kod='PESIN'");
    // Dated today, the document lies after the end of the condition: no discount, and the 7 days
    // remain. Three days back it lies within, so 10 % come off and the due date is -3 + 7 = 4 days
    // away.
    for (const auto& [days, expected] : {std::pair(0, "100 100 7"), {-3, "100 90 4"}}) {
        user.Start(afSFat, "4");
        user.Enter("Tarih");
        user.Form()->Tarih->SetDate(Today().addDays(days));
        user.Save();
        line(expected);
    }
    Parameter("c_yedek16='H'");
}

// Ten lamps came yesterday and left today: the sale cannot move before the purchase.
static void BeforeTheGoodsCame(THeaderUser& user)
{
    const auto move = [&](TAltFat kind, const char* number, int days) {
        user.Start(kind);
        user.Header(number);
        user.Enter("Tarih");
        user.Form()->Tarih->SetDate(Today().addDays(days));
        user.Enter("Kod");
        CHECK(user.Form()->Feed->Add({{"STK-002", 10, {{"Fiyat", 90.0}}}}));
        user.Save();
    };
    move(afAIrs, "5", -1);
    move(afSIrs, "6", 0);
    // Switched on only when both waybills are stored, so that the check meets them first when the
    // date is changed.
    Parameter("tarihselbakiye='E', eksi_bakiye_gosterim='E', ekside_cikma='E'");
    TGnlFatFrm& form = user.Start(afSIrs, "6");
    // Two days back the goods were not there yet: leaving is refused, the field returns to today
    // and nothing counts as changed. Yesterday, the day of the purchase itself, is allowed.
    CHECK(!user.LeaveHeaderOn(-2) && form.Tarih->Date() == Today() && !form.FDegistirildi);
    CHECK(user.LeaveHeaderOn(-1) && form.FDegistirildi);
    Parameter("tarihselbakiye='H', eksi_bakiye_gosterim='H', ekside_cikma='H'");
}

// The project that is agreed with the receiver is proposed once; what was typed since stays.
static void ProjectOfTheReceiver(THeaderUser& user)
{
    Run("insert into tblproje (proje_kodu,tur) values ('P','M'),('Q','M')");
    Run("insert into tblrefproje (cari_kod,proje_kodu) values ('120002','P')");
    Run("update tblparam set yedek11='E'");
    // The session keeps its parameters in memory, so after a change in tblparam they are read
    // again, here and once more at the end when the switch is taken back.
    user.session.ParamDoldur();
    TGnlFatFrm& form = user.Start(afDepo);
    form.Type("8\n");
    form.TransDepoSube->SetChecked(true);
    user.Enter("DCariKodu", "120002\n");
    CHECK(TextOf(form.ProjeUst) == "P");
    user.Enter("ProjeUst", "Q\n");
    // Passes through the receiver's field a second time without changing it. The proposal P must
    // not come again and overwrite the Q that was typed.
    form.SayfaKontrol->SelectPage(form.UstTS);
    FocusAndSelect(form.DCariKodu, true);
    form.Type("\n");
    CHECK(TextOf(form.DCariKodu) == "120002" && TextOf(form.ProjeUst) == "Q");
    Run("update tblparam set yedek11='H'");
    user.session.ParamDoldur();
}

// Both sides of a transfer to another branch follow its date and its second customer.
static void TransferToBranch(THeaderUser& user)
{
    Parameter("satistaek='E'");
    AddBranch();
    Run("insert into tblstokdp (depo_kodu,depo_ismi,sube_kodu,i_yedek1) values (9,'Şube deposu',1,1)");
    TGnlFatFrm* form = &user.Start(afDepo);
    form->Type("7\n");
    if (form->TransDepoSube)
        form->TransDepoSube->SetChecked(false);
    form->GidDepo->SetItemIndex(0);
    user.Enter("CariKod", "120001\n");
    user.Enter("DCariKodu", "120002\n");
    user.Enter("Kod");
    // An article restricted to branch 0 has to be refused by the feed, while the unrestricted
    // STK-001 goes in. The transfer therefore has exactly one line on either side.
    Run("update tblstsabit set sube_kodu=0 where stok_kodu='STK-002'");  // the branch could not sell it
    CHECK(!form->Feed->Add({{"STK-002", 1, {{"Fiyat", 90.0}}}}));
    CHECK(form->Feed->Add({{"STK-001", 1, {{"Fiyat", 90.0}}}}));
    user.Save();
    // Start closes the former form, so the pointer is taken anew before it is used again.
    form = &user.Start(afDepo, "7");
    form->SetActiveControl(form->DCariKodu);
    user.Enter("DCariKodu", "320001\n");
    user.Enter("Tarih");
    form->Tarih->SetDate(Today().addDays(-1));
    user.Save();
    // The transfer is stored as two documents with the same number, 8 for the side that gives and
    // 9 for the one that receives. Each has to carry its own customer on header and line, and both
    // the day before today.
    Expect("transfer",
        "select string_agg(concat_ws(' ',ftirsip,cari_kodu,tarih::date-current_date,sthar_aciklama,"
        "sthar_tarih::date-current_date),', ' order by ftirsip) from tblfatuirs h join tblsthar l on fisno=fatirs_no "
        "and "
        "l.sube_kodu=h.sube_kodu where fatirs_no like '%07'",
        "8 120001 -1 120001 -1, 9 320001 -1 320001 -1");
    // The second customer is now 320001, so no row of notes may be left under the former 120002.
    Expect("its notes", "select count(*) from tblfatuek where fatirsno like '%07' and ckod='120002'", "0");
}

// The ledger of a month was handed in: no invoice moves out of it, and none into it.
static void ClosedMonth(THeaderUser& user)
{
    const auto move = [&](const char* number, int days) {
        user.Start(afSFat, number);
        user.Enter("Tarih");
        user.Form()->Tarih->SetDate(Today().addDays(days));
        user.Save();
    };
    user.follows = mrYes;
    for (const char* number : {"91", "92"}) {
        user.Type(afSFat, number);
        user.Save();
    }
    // Forty days back always lies in an earlier month, whatever the day of the test, since no
    // month has more than 31. While nothing is closed the ledger rows have to follow the invoice
    // there.
    move("91", -40);
    Expect("in an open month",
        "select string_agg(distinct (tarih::date-current_date)::text,' ') from tblmuhagec where kayittipi in (1,2) and "
        "entegrefkey like '%91120001'",
        "-40");
    Run("insert into tblbformmas (sira,edefterbelgekontrol) values (1,'E')");
    // Enters the month of that day as handed in for this company. The results of parameter queries
    // are dropped afterwards, as the form could otherwise go by what it asked before the insert.
    Run("insert into korvan.tbledefter (sirket,isletme_kodu,sube_kodu,yil_kodu,ay_kodu) select '"
        + user.session.State().DatabaseName
        + "',1,0,extract(year from day),extract(month from day) from (select current_date-40 as day) d");
    ForgetParamQueries();
    const TState closed = Tables();
    user.Start(afSFat, "92");
    // The two directions are tried apart: 92 of today may not enter the closed month, and 91,
    // which lies in it, may not come back to today. The snapshot proves that neither left a trace.
    CHECK(!user.LeaveHeaderOn(-40));
    move("91", 0);
    CHECK(user.told.last().contains("e-defteri"));
    ExpectSame("closed month", closed);
    Run("delete from tblbformmas");
    Run("delete from korvan.tbledefter");
    ForgetParamQueries();
}

static void AbroadAndBack(THeaderUser& user)
{
    // The same menu entry leads both ways, abroad for a document at home and home for one that is
    // abroad. Opening the document again first also drops an attempt that was not saved.
    const auto change = [&](TAltFat kind, const char* number) {
        CHECK(user.Start(kind, number).Menus->Run("YurtiYurtD1"));
        ProcessMessages();
    };
    const auto order = [](const char* what, const char* expected) {
        Expect(what,
            "select concat_ws(' ',coalesce(h.exporttype,0),trim_scale(sthar_kdv),trim_scale(geneltoplam)) from sipamas "
            "h join sipatra on fisno=fatirs_no where fatirs_no like '%03'",
            expected);
    };
    user.Type(afSSip, "3");
    user.Save();
    // Cancelling the window of the export type must leave the order as it was, neither changed nor
    // of the foreign type.
    user.terms = mrCancel;
    change(afSSip, "3");
    CHECK(!user.Form()->FDegistirildi && user.Form()->GnlFat->Ust.Tipi != ftYurtDisi);
    user.terms = mrOk;
    change(afSSip, "3");
    user.Save();
    // Abroad the ten at 90 stay 900 without VAT. At home the 20 % come back and make 1080.
    order("order abroad", "1 0 900");
    change(afSSip, "3");
    user.Save();
    order("order at home", "0 20 1080");

    const auto waybill = [](const char* what, const char* expected) {
        Expect(what,
            "select concat_ws(' ',tipi,trim_scale(sthar_gcmik),trim_scale(coalesce(exportmik,0)),trim_scale(sthar_kdv),"
            "trim_scale(geneltoplam)) from fatuirs join sthar on fisno=fatirs_no where ftirsip='3'",
            expected);
    };
    Parameter("ihrexportmik='H'");
    InstallForeignTrade();
    change(afSIrs, "2");
    user.Save();
    // Here the quantity moves too: abroad the 10 stand in exportmik and the ordinary quantity is
    // 0, at home it is the other way round.
    waybill("export waybill", "6 0 10 0 900");
    change(afSIrs, "2");
    user.Save();
    waybill("waybill at home", "2 10 0 20 1080");
}

// Rates that were agreed with the customer, and typed, come home as they went, whether or not it was saved abroad.
static void VatComesHome(THeaderUser& user)
{
    const auto rates = [](const char* what, const char* expected) {
        Expect(what,
            "select string_agg(trim_scale(sthar_kdv)::text, ' ' order by sira) from sipatra where fisno like '%09'",
            expected);
    };
    Run("update tblcasabitek set musteribazikdv='E' where cari_kod='120001'");
    // STK-001 has an agreed rate of 1 % for this customer, and STK-003 gets 10 % by hand. Neither
    // is the 20 % seen elsewhere, so a rate that was merely looked up again on the card would
    // show.
    Run("insert into tblcaristok (cari_kod,stok_kodu,bastar,satiskdvorani) values "
        "('120001','STK-001',current_date-9,1)");
    Parameter("kdvdegis='E'");
    user.Start(afSSip);
    user.Header("9");
    user.Line("STK-001", "1", "100");
    user.Enter("Kod", "STK-003\n");
    user.Enter("Miktar", "1\n");
    user.Enter("SatKDV", "10\n");
    user.Save();
    for (const bool saved : {false, true}) {
        for (int border = 0; border < 2; border++) {
            // In the first round the form stays open and the border is crossed twice before one
            // save. In the second the order is saved abroad with rates of 0 and opened again, so
            // the former rates have to survive in the database.
            if (border == 0 || saved)
                user.Start(afSSip, "9");
            CHECK(user.Form()->Menus->Run("YurtiYurtD1"));
            ProcessMessages();
            if (border == 0 && saved) {
                user.Save();
                rates("abroad", "0 0");
            }
        }
        user.Save();
        rates("at home", "1 10");
    }
    Run("delete from tblcaristok");
}

// Desks were bought at 50. One comes back by an invoice that is a return from its first line on, or becomes one later,
// before or after the save: it has cost 50. Nobody asks for the cost of what is a purchase in the end. The price of 85
// was typed and stays, until somebody wants new ones: 50 for a purchase, 80 for what was sold.
static void BecomesAReturn(THeaderUser& user)
{
    const auto cost = [](const char* what, const char* expected) {
        Expect(what,
            "select concat_ws(' ',sthar_htur,trim_scale(sthar_nf),trim_scale(sthar_iaf)) from tblsthar where "
            "sthar_ftirsip='2' and fisno like '%97'",
            expected);
    };
    // Changes the type on the header page and saves at once. With follows set to Yes, a saved
    // document gets new prices on the way.
    const auto turn = [&](TFatTip type) {
        TGnlFatFrm& form = *user.Form();
        form.SayfaKontrol->SelectPage(form.UstTS);
        form.DocumentType->Set(type);
        user.Save();
    };
    TSampleDocument bought(afAFat);
    bought.Head("000000000000096", "320001");
    bought.Line("STK-003", 10, 50);
    CHECK(bought.Save() || bought.Tell());
    user.follows = mrYes;
    // All three ways lead to a cost of 50, as one purchase of ten at 50 is the only receipt that
    // this case makes.
    for (const char* way : {"A", "E", "T"}) {  // the average, the last receipt, the last purchase
        Run(QString("update tblafatuprm set maliyet_tipi='%1'").arg(way));
        RefreshFatParams();
        user.Start(afAFat);
        user.Header("97");
        user.Enter("Kod");
        CHECK(user.Form()->Feed->Add({{"STK-003", 1, {{"Fiyat", 85.0}}}}));
        ProcessMessages();
        turn(ftIade);
        // The price typed before the first save stays 85 and the cost of 50 is added. As a
        // purchase the price becomes 50 with no cost, and turned back into a return it is 80 with
        // the cost of 50 again.
        cost("turned before the save", "L 85 50");
        user.Start(afAFat, "97");
        turn(ftAcik);
        cost("a purchase after all", "J 50 0");
        user.Start(afAFat, "97");
        turn(ftIade);
        cost("turned after the save", "L 80 50");
        TSampleDocument returned(afAFat);
        // Takes 97 away so that the next way begins with a new document and not with the one just
        // saved.
        CHECK((returned.Load("000000000000097") && returned.fat.Iptal(nullptr, true, false, true, fiDefault))
            || returned.Tell());
    }
    Run("update tblafatuprm set maliyet_tipi='A'");
    RefreshFatParams();
}

// What was sold at 90 is credited at 90, on whatever day, though the card says another price.
static void ReturnOnAnotherDate(THeaderUser& user)
{
    TSampleDocument sold;
    sold.Head("000000000000098");
    sold.Line("STK-003", 10, 90);
    CHECK(sold.Save() || sold.Tell());
    TSampleDocument returned(afAFat);
    returned.Head("000000000000099");
    returned.fat.Ust.Tipi = ftIade;
    returned.Line("STK-003", 2, 90);
    // The line just added is completed by hand: it names the invoice it comes from, which ties its
    // price to the 90 of that sale.
    TGnlKalem& line = *returned.fat.FGnlKalemler.SonKalem();
    line.KalemDetay.IadeFaturaNo = sold.fat.Ust.FatIrs_No;
    line.STra_IAF = 50;
    CHECK(returned.Save() || returned.Tell());
    user.Start(afAFat, "99");
    user.follows = mrYes;
    // Only messages from here on count. The question whether prices are to be set anew must not
    // appear, although the user would have said yes to it.
    user.told.clear();
    user.Enter("Tarih");
    user.Form()->Tarih->SetDate(Today().addDays(-1));
    user.Save();
    CHECK(!user.told.join(' ').contains("yeniden belirlensin"));
    Expect("a return on another date",
        "select concat_ws(' ',tarih::date-current_date,trim_scale(sthar_bf)) from tblfatuirs join tblsthar on "
        "fisno=fatirs_no where ftirsip='2' and sthar_ftirsip='2' and fatirs_no like '%99'",
        "-1 90");
}

int main()
{
    // Output goes out unbuffered, so the lines printed before a crash are not lost.
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        // The inner block ends the answers, the user and the session scope, in that order, before
        // the session itself is closed below.
        const SessionScope inForce(session);
        THeaderUser user{{*session}};
        const TPreparedAnswers answers(user.Answers());
        for (const auto road : {WithVatInThePrice, AnotherDate, WhileTyped, AbroadAndBack, FromPriceLists,
                 UnderCondition, BeforeTheGoodsCame, ProjectOfTheReceiver, TransferToBranch, ClosedMonth, VatComesHome,
                 BecomesAReturn, ReturnOnAnotherDate})
            road(user);
        if (failures)
            std::puts(qPrintable(user.told.join('\n')));
        user.Open(1);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
