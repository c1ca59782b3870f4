// Lines that nobody types: ticked stocks, scans, proposals of other windows; and the lines of a long document.
#include "module/core/format/dates.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/dialogs/lines/priority_dialog.h"
#include "module/invoice/document/links/line_proposals.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/feed/line_loader.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/ui/framework/message_numbers.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/system/suite_libraries.h"

// Checks how lines reach an invoice form other than field by field: from a list of ticked stocks,
// a scanner, a recipe, a plan, a lookup or another window, and how a long document is read. A test
// starts a document with Begin, runs a menu command or types a code, and lets prepared answers or
// Propose stand for the window that would open. ExpectFed then reads the rows back from the
// database, mostly before the document is confirmed. The database, the company parameters and the
// object proposed are shared, so tests put parameters back, and some build on rows that earlier
// ones left.
static void ExpectFed(
    const char* number, const char* expected, const char* more = "trim_scale(sthar_bf)", const char* table = "sthar")
{
    // Without coalesce an empty document would give null instead of the empty string that tests
    // compare with. concat_ws leaves out nulls, so passing "null" as the extra column reduces a
    // line to its stock and quantity.
    Expect(number,
        QString("select coalesce(string_agg(concat_ws(' ',stok_kodu,trim_scale(sthar_gcmik),%1),',' order by sira),'') "
                "from %2 where fisno='%3'")
            .arg(more, table, QString(number).rightJustified(15, '0')),
        expected);
}

// Opens the form of a program and types the header as far as the stock code of the first line.
// Messages collected so far are dropped after opening, so a later look into told cannot be
// satisfied by an earlier document.
static TGnlFatFrm& Begin(TTypingUser& user, const char* number, int program = 1)
{
    TGnlFatFrm& form = *user.Open(program);
    user.told.clear();
    form.SayfaKontrol->SelectPage(form.UstTS);
    form.Numara->SetFocus();
    // The number is selected so that the typed one replaces what the form proposes instead of
    // being added to it.
    form.Numara->SelectAll();
    user.Header(number);
    user.Enter("Kod");
    return form;
}

struct TTicked {
    const char* stock;
    double quantity, price, discount;
};
// Runs the command for many stocks and plays the user in its dialog: go to the table, find each
// stock by its code, tick it, fill in its values and confirm. The answer holds references to the
// arguments and is in force only while this function runs.
static void TickStocks(TTypingUser& user, const std::vector<TTicked>& ticked)
{
    TAnswers answers = user.Answers();
    answers.Form = [&, others = answers.Form](TForm& box) {
        auto* grid = dynamic_cast<TKorvanCxGrid*>(box.FindComponent("Grd"));
        // A box without this grid is some other question, such as a message, and goes to the
        // answers that were prepared before.
        if (!grid)
            return others(box);
        box.Click(*static_cast<TControl*>(box.FindComponent("btnNextToTable")));
        TGridView& view = grid->View();
        for (const TTicked& each : ticked)
            for (int rec = 0; rec < view.Rows().Count(); rec++)
                if (view.Text(rec, *view.FindCol("STOK_KODU")) == each.stock) {
                    // The tick stands in the first column, whatever the order of the others.
                    view.SetValue(rec, view.Cols(0), true);
                    view.SetValue(rec, *view.FindCol("STHAR_GCMIK"), each.quantity);
                    for (const auto& [column, value] :
                        {std::pair{"STHAR_BF", each.price}, {"STHAR_SATISK", each.discount}})
                        if (const TGridCol* typed = view.FindCol(column))
                            view.SetValue(rec, *typed, value);
                }
        box.Click(*static_cast<TControl*>(box.FindComponent("btnTamam")));
        return true;
    };
    const TPreparedAnswers ticking(answers);
    CHECK(user.Form()->Menus->Run("CokluStokGiris"));
    ProcessMessages();
}

static void ManyStocks(TTypingUser& user)
{
    Begin(user, "1");
    // A discount of 150 % makes STK-002 impossible, and STK-001, which is in order by itself, must
    // not be entered either.
    TickStocks(user, {{"STK-001", 10, 100, 0}, {"STK-002", 4, 250, 150}});
    CHECK(user.told.join(' ').contains("STK-002: "));
    ExpectFed("1", "");  // all or none
    TickStocks(user, {{"STK-001", 10, 100, 10}, {"STK-002", 4, 250, 0}, {"STK-003", 5, 80, 0}});
    user.Totals();
    user.Enter("GenIsk1__2", "5\n");
    // After the line discount the goods are 900 + 1000 + 400 = 2300, and 5 % off leaves 855 + 950
    // + 380 = 2185. VAT is 20 % on the first two and 10 % on the third: 171 + 190 + 38 = 399,
    // together 2584.
    CHECK(user.Form()->Toplamlar->geneltoplam->Text() == "2.584,00");
    user.Confirm();
    // The net price carries both discounts: 100 less 10 % less 5 % is 85.5, while 250 and 80 lose
    // only the 5 %.
    ExpectFed("1", "STK-001 10 85.5,STK-002 4 237.5,STK-003 5 76", "trim_scale(round(sthar_nf,8))");

    Parameter("getirme_sirasi = 'E'");  // a stock may stand once
    Begin(user, "2");
    TickStocks(user, {{"STK-001", 10, 100, 0}});
    user.told.clear();
    // Unlike an impossible value, a stock that is already there stops only itself: STK-001 keeps
    // its 10 at 100, and STK-002 is still added.
    TickStocks(user, {{"STK-001", 5, 90, 0}, {"STK-002", 4, 250, 0}});
    CHECK(user.told.join(' ').contains("STK-001: "));
    ExpectFed("2", "STK-001 10 100,STK-002 4 250");
    Parameter("getirme_sirasi = 'H'");
}

// Where the company leaves prices and discounts of sales to its cards, no list of lines takes others.
static void ClosedPrices(TTypingUser& user)
{
    Parameter("sat_fiata_mud_etme='E',isk_vade_mudahale='E'");
    Begin(user, "25");
    // The price of 1 and the discount of 50 must not arrive; the line is expected with 250 and no
    // discount.
    TickStocks(user, {{"STK-002", 4, 1, 50}});
    TAnswers answers = user.Answers();
    answers.Form = [&](TForm& box) {
        box.Click(*static_cast<TControl*>(box.FindComponent("btnNextToTable")));
        CHECK(!static_cast<TControl*>(box.FindComponent("ComboBox6"))->Enabled());
        // The window is only looked at. Cancelling it leaves the document with the one line that
        // the check below expects.
        box.ModalResult = mrCancel;
        return true;
    };
    {
        const TPreparedAnswers fetching(answers);
        user.Form()->Menus->Run("Hzl1");
    }
    ExpectFed("25", "STK-002 4 250 0", "trim_scale(sthar_bf),trim_scale(sthar_satisk)");
    Parameter("sat_fiata_mud_etme='H',isk_vade_mudahale='H'");
}

static void Scans(TTypingUser& user)
{
    // The last digit of the stock code ends the barcode, so 8691 is STK-001 and 8692 is STK-002.
    // ForCustomerInDollars scans 8692 again and needs this row.
    Run("update tblstsabit set barkod1='869'||right(stok_kodu,1), satis_fiat1=12 where stok_kodu in "
        "('STK-001','STK-002')");
    Parameter("barkodluislem='E',miktar_bir_gelsin='E'");
    // ManyStocks left a document 2 unconfirmed, and its lines must not show up here. Four scans
    // give two lines, because a repeated code raises the quantity of the line that has it: 8691
    // comes three times.
    Begin(user, "2").Type("8691\n8692\n8691\n8691\n");
    ExpectFed("2", "STK-001 3,STK-002 1", "null");
    user.Line("STK-001", "2", "11");  // at another price
    user.Totals();
    user.Confirm();
    ExpectFed("2", "STK-001 3,STK-002 1,STK-001 2", "null");

    TGnlFatFrm& saved = *user.Open(1);
    saved.Type("2\n");
    user.Enter("Kod", "8692\n");
    // A scan into a saved document finds its line too: the second one goes from 1 to 2 in memory.
    // The table keeps the old quantity until the document is confirmed.
    CHECK(saved.KalemSayisi() == 3 && saved.GnlFat->FGnlKalemler.GetKalem(1)->STra_GCMIK == 2);
    ExpectFed("2", "STK-001 3,STK-002 1,STK-001 2", "null");
    user.Totals();
    user.Confirm();
    ExpectFed("2", "STK-001 3,STK-002 2,STK-001 2", "null");

    Begin(user, "3", 7).Type("8691\n8691\n");
    // Orders keep their lines in sipatra, and two scans make one line of 2 there as well.
    ExpectFed("3", "STK-001 2 1", "stra_sipkont", "sipatra");

    // The second scan comes while the first one waits for its quantity, or its price.
    Run("update tblstsabit set barkod1='8690000000012' where stok_kodu='STK-001'");
    TGnlFatFrm& purchase = *user.Open(2);
    user.Header("20", "320001");
    user.Enter("Kod");
    purchase.Type("8690000000012\n");
    // A scanner types blindly into whichever field has the focus, and 13 digits would pass for a
    // number. The field must keep the focus, store nothing and say so in the status bar; after
    // that a typed 2 is taken, and the price is tried the same way.
    for (const auto& [field, column] : {std::pair{"Miktar", "STHAR_GCMIK"}, {"Fiyat", "STHAR_BF"}}) {
        user.Enter(field, "8690000000012\n");
        CHECK(purchase.ActiveControl()->Name() == field && purchase.KalemQ->FieldByName(column).AsFloat() == 0
            && purchase.UstSB->SimpleText().contains("barkod"));
        user.Enter(field, "2\n");
    }

    // A line that is being typed can be given up, or doubled, like one that is there.
    Parameter("barkodluislem='H',miktar_bir_gelsin='H'");
    TGnlFatFrm& form = Begin(user, "21");
    form.Type("STK-002\n5\n");
    // F7 drops the line that is not stored yet: no line remains, and the emptied code field waits
    // for the next stock.
    form.Key(VK_F7);
    CHECK(form.KalemSayisi() == 0 && form.Kod->Focused() && form.Kod->Text().isEmpty());
    user.Line("STK-001", "3", "70");
    user.Enter("Kod", "STK-002\n");
    user.Enter("Miktar", "5\n");
    // The line of STK-002 is still being typed when it is copied, so the command has to store it
    // first; the document ends with two lines of 5.
    CHECK(form.Menus->Run("KalemKopyala"));
    ExpectFed("21", "STK-001 3,STK-002 5,STK-002 5", "null");
    Parameter("barkodluislem='H',miktar_bir_gelsin='H'");
}

// Goods are priced in lira, and nobody is there to name the dollars of their customer.
static void ForCustomerInDollars(TTypingUser& user)
{
    Run("update tblcasabit set dovizlimi='E', doviz_tipi=1 where cari_kod='120001'");
    // Rates that are there for these days are removed first, so that the ones inserted below are
    // the only ones: 40 lira today and 32 yesterday.
    Run("delete from doviz where sira=1 and tarih>=current_date-1");
    Run("insert into doviz (sira, tarih, dov_alis, dov_satis) values (1, current_date, 40, 40),"
        " (1, current_date-1, 32, 32)");
    Parameter("doviz_takip='E',barkodluislem='E',miktar_bir_gelsin='E'");
    TGnlFatFrm& form = Begin(user, "22");
    form.Type("8692\n");
    const char* price = "trim_scale(sthar_bf),sthar_dovtip,trim_scale(sthar_dovfiat)";
    // The lira price leads and the dollars follow from it: 250 / 40 = 6.25. A scan has to work
    // this out without asking.
    ExpectFed("22", "STK-002 1 250 1 6.25", price);
    TickStocks(user, {{"STK-003", 5, 80, 0}});
    ExpectFed("22", "STK-002 1 250 1 6.25,STK-003 5 80 1 2", price);
    form.SayfaKontrol->SelectPage(form.UstTS);
    user.Enter("Tarih", DateText(Today().addDays(-1)) + '\n');  // they cost the same lira on another day
    form.SayfaKontrol->SelectPage(form.KalemTS);
    ProcessMessages();
    // Under yesterday's rate the lira prices stay and the dollars are worked out again: 250 / 32 =
    // 7.8125 and 80 / 32 = 2.5.
    ExpectFed("22", "STK-002 1 250 1 7.8125,STK-003 5 80 1 2.5", price);
    Run("update tblcasabit set dovizlimi='H', doviz_tipi=0 where cari_kod='120001'");
    Parameter("barkodluislem='H',miktar_bir_gelsin='H'");
}

// What the next window will hand over. A test fills it before it runs the command, and parts that
// nobody resets are still there for the tests that follow.
static TLineProposals proposed;
// Stands for the other window: it gives the form a copy of the prepared proposals and reports
// success, without showing anything.
static bool Propose(const TScreenCall& call)
{
    *call.proposals = proposed;
    return true;
}

static void OtherLinesAndUpdate(TTypingUser& user)
{
    Parameter("getirme_sirasi='E'");
    TGnlFatFrm& form = Begin(user, "4");
    const TScreenEntry others{TDocScreen::LinesOfOthers, Propose}, update{TDocScreen::BulkUpdate, Propose};
    // The third entry repeats STK-003 where a stock may stand once. The two lines before it stay,
    // but STK-001 behind it is not entered. STK-003 brings its own VAT of 1, while STK-002 names
    // none and gets 20.
    proposed.picked = {{.fStokKodu = "STK-003", .fFiyat = 9, .fKdvOran = 1, .fMiktar = 2},
        {.fStokKodu = "STK-002", .fFiyat = 5, .fMiktar = 1.5}, {.fStokKodu = "STK-003", .fMiktar = 1},
        {.fStokKodu = "STK-001", .fMiktar = 1}};
    CHECK(form.Menus->Run("Hzl1") && user.told.join(' ').contains("bir kez"));
    const char* priceAndVat = "trim_scale(sthar_bf),trim_scale(sthar_kdv)";
    ExpectFed("4", "STK-003 2 9 1,STK-002 1.5 5 20", priceAndVat);

    for (const TGnlKalemPtr& line : form.GnlFat->FGnlKalemler.KlmList())
        proposed.changed.push_back(TKalemData::Of(*line));
    // The new quantity alone would do, but the discount of 150 % on the other line is refused, and
    // then neither line changes. Once that discount is gone, both changes arrive.
    proposed.changed[0].FMiktar = 7;
    proposed.changed[1].FIsk[1] = 150;
    form.Menus->Run("TopluKalemGuncelle");
    ExpectFed("4", "STK-003 2 9 1,STK-002 1.5 5 20", priceAndVat);
    proposed.changed[1].FIsk[1] = 0;
    proposed.changed[1].FFiyat = 6;
    CHECK(form.Menus->Run("TopluKalemGuncelle"));
    ExpectFed("4", "STK-003 7 9 1,STK-002 1.5 6 20", priceAndVat);

    // A condition by the box changes nothing about what the other document has.
    Parameter("farkli_birimden_giri='E',c_yedek16='E'");
    Run("update tblstsabit set olcu_br2='KL',pay_1=1,payda_1=4 where stok_kodu='STK-002'");
    // The price condition is set to the second unit, four of which are one of the first or the
    // other way round; the line must still come over as 3 at 5, neither number converted.
    Run("update tblkosdetay set olcubr=2 where kosul_kod='PESIN' and stokkodu='STK-002'");
    proposed.picked = {{.fStokKodu = "STK-002", .fFiyat = 5, .fMiktar = 3}};
    TGnlFatFrm& boxes = *TGnlFatFrm::FormOlustur(nullptr, afSFat);
    ProcessMessages();
    user.Header("8");
    user.Enter("Kosul_Kodu", "PESIN\n");
    user.Enter("Kod");
    CHECK(boxes.Menus->Run("Hzl1"));
    ExpectFed("8", "STK-002 3 5", "trim_scale(sthar_bf)");
    Run("update tblkosdetay set olcubr=null where stokkodu='STK-002'");
    Parameter("getirme_sirasi='H',farkli_birimden_giri='H',c_yedek16='H'");
}

static void RecipeAndPlan(TTypingUser& user)
{
    const TScreenEntry recipe{TDocScreen::Recipe, Propose}, plan{TDocScreen::MasterPlan, Propose};
    // Two of the four entries give no line: the one marked 'Y' and the one with quantity 0. A
    // fraction such as 0.5 is kept.
    proposed.recipe = {{"STK-002", {}, 8}, {"STK-004", {}, 1, 'Y'}, {"STK-005", {}, 0}, {"STK-003", {}, 0.5}};
    Parameter("uret_recete='E',siphertes='E'");
    TGnlFatFrm& form = Begin(user, "5");
    form.Type("STK-001\n4\n");
    // A stock that is not registered as a product is refused, but the typed line stays, so the
    // command can run again below without typing it anew.
    CHECK(form.Menus->Run("ReceteGetirme") && user.told.join(' ').contains("mamul değil") && !form.KalemSayisi());
    Run("insert into tblesnstmas (stokkodu,mamulmu) values ('STK-001','E')");
    CHECK(form.Menus->Run("ReceteGetirme"));
    // The product is gone and its components stand in its place.
    ExpectFed("5", "STK-002 8,STK-003 0.5", "null");

    Run("insert into tblcaristok (stok_kodu,cari_kod,bastar,nakliye_suresi) values "
        "('STK-001','120001','2000-01-01',3)");
    // The planned day is the loading day, and the three days of transport are added for delivery:
    // 10 becomes 13 and 20 becomes 23. The entry without a date gives no line.
    proposed.deliveries = {{6, Today().addDays(10)}, {1, {}}, {4, Today().addDays(20)}};
    TGnlFatFrm& order = Begin(user, "6", 7);
    order.Type("STK-001\n");
    CHECK(order.Menus->Run("AnaretimPlanlamaBilgileri1"));
    ExpectFed("6", "STK-001 6 10 13,STK-001 4 20 23",
        "irsaliye_tarih::date-sthar_tarih::date,sthar_testar::date-sthar_tarih::date", "sipatra");
    ProcessMessages();
    {
        // The window asks for one day and sets it on both lines. The comma drops the result of
        // Type, because the answer has to be a bool.
        const TPreparedAnswers day({.Form = [](TForm& box) { return box.Type("05032031\n\n"), true; }});
        CHECK(order.Menus->Run("YklemeTarihdeg"));
    }
    ExpectFed("6", "STK-001 6 2031-03-05,STK-001 4 2031-03-05", "irsaliye_tarih::date", "sipatra");
    Parameter("uret_recete='H',siphertes='H'");
}

// A work order of 100 with 60 still to make and 10 % beyond.
static void WorkOrderRecipe(TTypingUser& user)
{
    const TScreenEntry recipe{TDocScreen::Recipe, Propose};
    Run("insert into tblisemri (isemrino,stok_kodu,miktar) values ('IE1','STK-001',100)");
    Run("delete from tblurmpar");
    Run("insert into tblurmpar (dat_isemribaktakip,isfazlauryap,fazlauroran) values ('E','E',10)");
    WriteSetting("URETIM", "KONTROLSETMIKTAR", NeededSession().State().DBUser);
    Parameter("uret_recete='E'");
    // With no components in the recipe, a quantity that passes the checks ends in the message that
    // nothing is needed any more, which is the third case.
    proposed.recipe.clear();
    proposed.workOrder = "IE1";
    proposed.workOrderOpen = 60;
    const struct {
        const char* quantity;
        double reserved;
        const char* told;
    } cases[] = {{"71", 0, "büyük olamaz"}, {"70", 1, "rezerve"}, {"70", 0, "ihtiyacı kalmadı"}};
    for (const auto& each : cases) {
        Begin(user, "9").Type("STK-001\n");
        user.Enter("Miktar", QString(each.quantity) + '\n');
        // Propose copies the proposals when the window is called, so the reservation has to be set
        // before the command runs.
        proposed.workOrderReserved = each.reserved;
        CHECK(user.Form()->Menus->Run("ReceteGetirme") && user.told.join(' ').contains(each.told));
    }
    // Otherwise the work order and its open quantity would go along with the recipes of later
    // tests.
    proposed = {};
    Run("update tblurmpar set dat_isemribaktakip='H'");
    Parameter("uret_recete='H'");
}

// Of 10 products 3 are made, and materials for 2 more are there.
static void WorkOrderQuantity(TTypingUser& user)
{
    Run("insert into tblisemri (isemrino,stok_kodu,miktar) values ('0000000000000I7','STK-001',10)");
    Run("insert into tblstokurm (mamul_kodu,ham_kodu,miktar) values ('STK-001','STK-002',4)");
    Run("insert into tblurmsubedepo (subedepo,sdkod) values (0,0)");
    Run("insert into tblstokdp (sube_kodu,depo_kodu) values (0,97)");
    // One product takes 4 of STK-002, so the 9 reserved in this warehouse are enough for two whole
    // products, and one piece is left over.
    Run("insert into tblisemristokbakiye (isemri_no,stok_kodu,depo_kodu,rezerve_miktar) values "
        "('0000000000000I7','STK-002',97,9)");
    Run("insert into tblsthar (sube_kodu,stok_kodu,sthar_gckod,sthar_gcmik,sthar_sipnum,sthar_htur,sthar_bgtip) values "
        "(0,'STK-001','G',3,'0000000000000I7','C','U')");
    Parameter("uret_recete='E'");
    // With the setting the form offers 5, without it the full 10. The round without it comes last
    // and also clears what WorkOrderRecipe had written.
    for (const bool counts : {true, false}) {
        counts ? WriteSetting("URETIM", "KONTROLSETMIKTAR", NeededSession().State().DBUser)
               : RemoveSetting("URETIM", "KONTROLSETMIKTAR");
        TGnlFatFrm& form = *user.Open(75);
        user.Header(counts ? "14" : "15", "OFIS");
        user.Enter("Kod", "STK-001\n");
        user.Enter("InBelgeNo", "I7\n");
        CHECK(form.KalemQ->FieldByName("STHAR_GCMIK").AsFloat() == (counts ? 5 : 10));
    }
    // A quantity that comes with the line stands against the 10 that the work order would offer.
    // The short number I7 is stored filled up with zeros to 15 characters.
    CHECK(user.Form()->Feed->Add({{"STK-001", 2, {{"IsemriNo", "I7"}}}}));
    ExpectFed("15", "STK-001 2 0000000000000I7", "irsaliye_no");

    // The product of a work order moves in its quantity; the next line has its own again.
    Run("update tblurmpar set dat_isemribaktakip='E'");
    Parameter("uret_recete='E'");
    TGnlFatFrm& form = *user.Open(75);
    user.Header("16", "OFIS");
    user.Enter("Kod", "STK-001\n");
    user.Enter("InBelgeNo", "I7\n");
    CHECK(!form.Miktar->Enabled());
    // The lock belongs to the line and not to the form: without this step back, the quantity of
    // the next stock could not be typed, or Enter would pass over it.
    form.StartNewLine();
    user.Enter("Kod", "STK-002\n");
    CHECK(form.Miktar->Enabled() && form.Miktar->TabStop);
    Run("update tblurmpar set dat_isemribaktakip='H'");
    Parameter("uret_recete='H'");
}

// The customer takes goods on Wednesdays, and they travel for two days.
static void LoadingDate(TTypingUser& user)
{
    Run("insert into tblcaristok (cari_kod,bastar,nakliye_suresi,teslimat_periyod_tipi,teslimat_gunu) values "
        "('120001','2020-01-01',2,'H',4)");
    Parameter("siphertes='E'");
    TGnlFatFrm& order = Begin(user, "18", 7);
    order.Type("STK-002\n");
    user.Enter("SipTesTar", "15.01.2027\n");
    // 15 January 2027 is a Friday. The last Wednesday before it is the 13th, and two days of
    // travel lead to Monday the 11th.
    CHECK(order.KalemQ->FieldByName("IRSALIYE_TARIH").AsDateTime() == DateOf(2027, 1, 11));

    // On that Monday the company is closed, by the installation's own calendar.
    RegisterExport(
        OwnLibrary, "GenelVadeBul",
        +[](TBasisClass&, int, const QString& customer, const QDateTime& day, int, int, int, int) {
            return day.addDays(customer.isEmpty() ? -3 : 0);
        });
    Parameter("yukgunfirmatak='E'");
    TGnlFatFrm& closed = Begin(user, "19", 7);
    closed.Type("STK-002\n");
    user.Enter("SipTesTar", "15.01.2027\n");
    CHECK(closed.KalemQ->FieldByName("IRSALIYE_TARIH").AsDateTime() == DateOf(2027, 1, 8));
    Parameter("yukgunfirmatak='H',siphertes='H'");
    // Only the row without a stock goes; the one for STK-001 from RecipeAndPlan is still needed by
    // Pickers.
    Run("delete from tblcaristok where cari_kod='120001' and stok_kodu is null");
}

// A value for a field that the stock has filled, and which Enter passes over.
static void GivenFields(TTypingUser& user)
{
    TGnlFatFrm& form = Begin(user, "10");
    CHECK(form.Feed->Add({{"STK-001", 1, {{"DepoKod", 1}}}, {"STK-002", 2, {{"DepoKod", 2}}}}));
    ExpectFed("10", "STK-001 1 1,STK-002 2 2", "depo_kodu");
}

// Of a component 3 are in the warehouse, bought at 7; a priority is asked where goods go to production.
static void RecipeFromStock(TTypingUser& user)
{
    const TScreenEntry recipe{TDocScreen::Recipe, Propose};
    user.Open(2);
    user.Header("11", "320001");
    user.Line("STK-005", "3", "7");
    user.Totals();
    // Only the confirmed purchase puts the 3 pieces at 7 into the warehouse.
    user.Confirm();
    Parameter("uret_recete='E',eksi_bakiye_gosterim='E',bakiyekadargetir='E',maliyet_tipi='A'");
    proposed.recipe = {{"STK-005", {}, 5000}};
    Begin(user, "12").Type("STK-001\n1\n");
    // The recipe wants 5000 and 3 are there, so the warning names 3 - 5000 = -4997. The line is
    // cut to the 3 that exist, at the cost of 7.
    CHECK(user.Form()->Menus->Run("ReceteGetirme") && user.told.join(' ').contains("-4.997"));
    ExpectFed("12", "STK-005 3 7");

    // One of them is refused: nothing leaves, the product least of all.
    Parameter("bakiyekadargetir='H',ekside_cikma='E'");
    TGnlFatFrm& form = Begin(user, "24");
    form.Type("STK-001\n1\n");
    CHECK(form.Menus->Run("ReceteGetirme") && user.told.join(' ').contains("STK-005 eklenemedi"));
    // The typed product and the collected warnings must be cleared as well, or they would appear
    // with the next line.
    CHECK(form.FGnlKalem.STra_KOD.isEmpty() && form.Balance->Warnings.isEmpty());
    ExpectFed("24", "");
    Parameter("uret_recete='H',eksi_bakiye_gosterim='H',ekside_cikma='H'");

    // Enter and F5 must both close the box with OK and give back the typed 4.
    for (const uint16_t key : {VK_RETURN, VK_F5}) {
        const TPreparedAnswers priority({.Form = [&](TForm& box) {
            box.Type("4");
            box.Key(key);
            return box.ModalResult == mrOk;
        }});
        CHECK(AskAlternativePriority() == 4);
    }
}

// The picked stock stands in its field as if typed.
static void Pickers(TTypingUser& user)
{
    // The row for this customer and stock comes from RecipeAndPlan; without it the update would
    // change nothing.
    Run("update tblcaristok set caristok_kodu='M-1' where stok_kodu='STK-001'");
    TGnlFatFrm& form = Begin(user, "13");
    user.Line("STK-002", "1", "5");
    const TPreparedAnswers first({.Form = [](TForm& picker) { return picker.Key(VK_RETURN), true; }});
    for (const auto& [command, stock] : {std::pair{"CariStokReh", "STK-001"}, {"ustkalemstokrehberi", "STK-002"}})
        CHECK(form.Menus->Run(command) && form.Kod->Text() == stock);
}

// The receiver that the form passes to SetEvent. The exports are plain functions that cannot
// capture anything, so it is kept here; ResetEvent sets it back to null.
static void (*handOver)(const QString&);
static void OwnLookup(TTypingUser& user)
{
    RegisterExport(
        OwnLibrary, "SetEvent", +[](void (*receiver)(const QString&)) { handOver = receiver; });
    RegisterExport(
        OwnLibrary, "ResetEvent", +[] { handOver = nullptr; });
    RegisterExport(
        OwnLibrary, "OzelRehberCagir", +[](TBasisClass&, const int& digit) -> QString {
            // Digit 1 only returns a code. Digit 2 also hands over fields, with the quantity
            // before the stock and one name that does not exist; digit 3 hands over a quantity
            // without a stock.
            if (digit > 1)
                handOver(digit == 2 ? "STHAR_GCMIK=3\r\nSTOK_KODU=STK-002\r\nYOK=1" : "STHAR_GCMIK=3");
            return "STK-001";
        });
    TGnlFatFrm& form = Begin(user, "7");
    form.Key('1', ssCtrl);
    CHECK(form.Kod->Text() == "STK-001");
    form.Kod->SetText(QString());
    form.Perform(ToEntryForm::CustomerLookup, '1');  // another window presses the key
    CHECK(form.Kod->Text() == "STK-001");
    CHECK_RAISES(EKorvanWarning, form.Key('3', ssCtrl));
    // The receiver is taken back even when the lookup ends in an exception.
    CHECK(!handOver);
    form.Key('2', ssCtrl);
    // The stock handed over wins against the returned STK-001, and the quantity of 3 survives
    // although it came first.
    CHECK(form.FGnlKalem.STra_KOD == "STK-002" && form.Miktar->AsFloat() == 3);
}

// Another window changes the line that is edited, and deletes lines.
static void Companion(TTypingUser& user)
{
    TGnlFatFrm& form = Begin(user, "14");
    user.Line("STK-001", "1", "5");
    // Code 10 deletes the line with the given index. There is no index 7, so the form has to
    // report it and leave the document alone.
    form.Perform(ToEntryForm::FromCompanion, 10, 7);
    CHECK(user.told.join(' ').contains("Silinecek kalem"));
    CHECK(form.KalemGetir(0, false));
    form.KalemQ->Edit();
    form.KalemQ->FieldByName("STHAR_GCMIK").Set(4);
    // Code 20 stores the line that is being edited, here with the quantity of 4 set directly in
    // its dataset, and moves on to the last page.
    form.Perform(ToEntryForm::FromCompanion, 20);
    CHECK(form.SayfaKontrol->ActivePage() == form.KayitTS);
    ExpectFed("14", "STK-001 4 5");
    form.SayfaKontrol->SelectPage(form.KalemTS);
    CHECK(form.KalemGetir(0, false));
    // The line to delete is open in the editor at this moment, and it must go all the same.
    form.Perform(ToEntryForm::FromCompanion, 10, 0);
    ExpectFed("14", "");
}

static void LongDocument(TTypingUser& user)
{
    TSampleDocument sample;
    sample.Head("000000000000008");
    sample.fat.Ust.FiyatTarihi = sample.fat.Ust.DovBazTar = sample.fat.Ust.Tarih;
    // Exactly the smallest number of lines that is read in the background; one fewer would not
    // test the loader.
    for (int i = 0; i < TLineLoader::LeastLines; i++)
        sample.Line("STK-001", 1, 10);
    sample.fat.ToplamOlustur();
    TFaturaDocNumber number(&sample.errors);
    CHECK(sample.fat.HesaplaraIsle(&number));
    const auto atLines = [&]() -> TGnlFatFrm& {
        TGnlFatFrm& form = *user.Open(1);
        form.Type("8\n");
        form.SayfaKontrol->SelectPage(form.KalemTS);
        return form;
    };

    TGnlFatFrm* form = &atLines();
    // While the lines are read the pages are locked and the caption says so. This has to be
    // checked before WaitFor, which ends that state.
    CHECK(form->Loader->IsWorking() && !form->SayfaKontrol->Enabled() && form->Caption().contains("okunuyor"));
    form->Loader->WaitFor();
    CHECK(form->KalemSayisi() == 500 && form->KalemListesi->DataRowCount() == 500 && form->Kod->Focused());
    user.Line("STK-002", "1", "100");
    user.Totals();
    // 500 lines of 10 and one of 100 make 5100, and 20 % VAT brings it to 6120.
    CHECK(form->Toplamlar->geneltoplam->Text() == "6.120,00");
    user.Confirm();
    Expect("corrected", "select count(*)||' '||trim_scale(sum(sthar_gcmik*sthar_nf)) from sthar where fisno like '%08'",
        "501 5100");

    // The form is closed while its loader is still at work, and it has to be gone once the
    // messages are processed.
    atLines().Close();
    ProcessMessages();
    CHECK(!user.Form());

    Parameter("fat_altm2_varmi='E',fat_altm2_tanim='TEVKİFAT'");
    Run("update tblfatuirs set externalrefid='{\"WithheldAsBilled\":true}' where fatirs_no like '%08';"
        "update tblkalemdetay set f_yedek1=5, f_yedek2=10");
    form = &atLines();
    form->Loader->WaitFor();
    CHECK(form->GnlFat->FGnlKalemler.IlkKalem()->KalemDetay.Withheld.part == 5);
    form->Close();

    form = user.Open(1);
    form->Type("8\n");
    // The table disappears after the header was read and before the lines are, so the loader
    // itself meets the error.
    RunAsProgram("alter table tblkalemdetay rename to gone");
    form->SayfaKontrol->SelectPage(form->KalemTS);
    user.told.clear();
    form->Loader->WaitFor();
    CHECK(!user.told.isEmpty());
    // A document whose lines could not be read must not take new ones, yet the user has to be able
    // to leave the page.
    CHECK(form->Kod->ReadOnly() && form->SayfaKontrol->Enabled());
    RunAsProgram("alter table gone rename to tblkalemdetay");

    WriteSetting("BELGE", "THREADSIZ", "");
    // With this setting all 501 lines are there at once, without WaitFor.
    CHECK(atLines().KalemSayisi() == 501);
}

int main()
{
    // The order matters: Scans gives the barcodes, RecipeAndPlan registers the product and the
    // customer's stock, and LongDocument ends by writing a setting under which the lines are no
    // longer read in the background.
    return WorkInDemo(
        {ManyStocks, ClosedPrices, Scans, ForCustomerInDollars, OtherLinesAndUpdate, RecipeAndPlan, WorkOrderRecipe,
            WorkOrderQuantity, LoadingDate, GivenFields, RecipeFromStock, Pickers, OwnLookup, Companion, LongDocument});
}
