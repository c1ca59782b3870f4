// The commands of the entry form: each on every kind, what they change, and that nothing of a saved document changes
// before its totals are confirmed. Then lines that come from values.
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/special_params.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/editor/rate.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/form/windows/date_dialog.h"
#include "module/invoice/dialogs/lines/line_order_form.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"

// Plays a user of the entry form against one test database and compares the screen, the lines in
// memory and the stored rows with worked figures. TMenuUser opens a form, brings a document to its
// lines or totals, runs menu commands and answers the windows that open; the test functions build
// on these steps and read the result back through the queries of Lines and Total. Document numbers
// are padded with zeros to 15 characters, so "1" is stored as 000000000000001, while a full number
// such as ARS000000000001 stays as it is. The tests share the session, the database and the
// failure count, and main runs them in a fixed order. What one test stores or switches on is there
// for the next: EDocuments reopens purchase invoice 9, which FollowUps saved.
static QString No(const QString& number) { return number.rightJustified(15, '0'); }

// A typing user who also answers the windows that commands open. Its three fields steer the
// handler built by Answers, which reads them at the moment a window opens, so a test can change
// them between two commands without preparing new answers.
struct TMenuUser : TTypingUser {
    QString typed{};     // into the next window, before Enter
    int windows = 0;     // that have opened
    bool agrees = true;  // else he leaves each window

    // Takes the answers of the base class and puts its own Form handler around theirs; a window
    // that has memAciklama still goes to the base handler. The handler keeps a pointer to this
    // object, so the user must stay in place for as long as the answers are in force.
    TAnswers Answers()
    {
        TAnswers answers = TTypingUser::Answers();
        answers.Form = [this, listens = answers.Form](TForm& box) {
            windows++;
            if (box.FindComponent("memAciklama"))
                return listens(box);
            // Alt+Down moves a line before the new order is stored, so that there is something to
            // save.
            if (auto* lines = dynamic_cast<TfrmKalemleriSirala*>(&box)) {
                lines->Key(VK_DOWN, ssAlt);
                lines->btnKaydet->Click();
            } else if (auto* prices = dynamic_cast<TComboBox*>(box.FindComponent("fiyattipi"))) {
                // Item 1 is the second price of the list; LineCommands sets satis_fiat2 beforehand
                // and expects just these prices on the lines.
                prices->SetItemIndex(1);
                box.ModalResult = mrOk;
            } else if (agrees) {
                // The exchange empties typed, so a second window opened by the same command gets
                // Enter alone and not the same keys again. Up to three Enters lead through the
                // fields to the button and stop as soon as the window has a result.
                box.Type(std::exchange(typed, {}).toUtf8().constData());
                for (int i = 0; i < 3 && !box.ModalResult; i++)
                    box.Type("\n");
            }
            // A window that is still without a result is closed here, or the test would hang in
            // it. The question about the same goods gets a plain no instead of a cancel.
            if (!box.ModalResult)
                box.ModalResult = box.Name() == "SameGoodsForm" ? mrNo : mrCancel;
            return true;
        };
        answers.Dialog = [](TCommonDialog&) { return mrCancel; };  // he has no printer
        return answers;
    }

    // Without a stored number the request asks for a new document; with one, the document of that
    // padded number is opened again. The messages are cleared before the form is created, so told
    // afterwards holds what was said from the opening on.
    TGnlFatFrm& Start(TAltFat kind, const QString& stored = {})
    {
        // Goes on until no form is found, with the messages processed after each closing, so that
        // a form left by an earlier test cannot be taken for the new one.
        for (TGnlFatFrm* form; (form = Form()); ProcessMessages())
            form->CloseForm();  // as if the program were killed
        TFormAcInfo request;
        request.GnlFatNo = stored.isEmpty() ? QString() : No(stored);
        request.CariKod = QString("120001");
        told.clear();
        TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind, &request);
        ProcessMessages();
        return form;
    }
    // Types the heading in the order of the form: number, place of issue for the two afAmbar
    // kinds, customer for all but afDepo. It ends in the stock code of the first line, where
    // feeding or typing can begin.
    TGnlFatFrm& AtLines(TAltFat kind, const char* number)
    {
        TGnlFatFrm& form = Start(kind);
        form.Type(number);
        form.Type("\n");
        if (kind == afAmbarG || kind == afAmbarC)
            Enter("CikisYeri", "F\n");  // to a customer
        if (kind != afDepo)
            Enter("CariKod", "120001\n");
        Enter("Kod");
        return form;
    }
    // Feeds 10 at 100 and 4 at 250, which makes 2,000, or 2,400 with VAT at 20 %; many tests below
    // expect this 2,400. A refusal is printed with the messages told and counted, and the test
    // goes on.
    TGnlFatFrm& AtTotals(TAltFat kind, const char* number)  // 2,000 and 400 of VAT
    {
        TGnlFatFrm& form = AtLines(kind, number);
        std::vector<TFedLine> lines{{"STK-001", 10, {{"Fiyat", 100.0}}}, {"STK-002", 4, {{"Fiyat", 250.0}}}};
        if (kind == afDepo)
            lines[0].fields.emplace_back("GDKod", "2");  // proposed for the next line
        if (!form.Feed->Add(lines))
            std::printf("%s is refused: %s\n", number, qPrintable(told.join(" "))), failures++;
        ProcessMessages();
        Totals();
        return form;
    }
    // Enter in an empty stock code ends the entry of lines and leads to the totals page. The check
    // stops a test from working on the wrong page unnoticed.
    void Totals() const
    {
        ProcessMessages();
        Enter("Kod", "\n");
        CHECK(Form()->SayfaKontrol->ActivePage() == Form()->KayitTS);
    }
    void Save()
    {
        Form()->Toplamlar->ToplamOKBtn->Click();
        ProcessMessages();
    }
    // Keys left over from an earlier command are overwritten here, so they cannot reach the window
    // of this one. A command that is not on offer counts as a failure.
    void Do(const char* command, const QString& keys = {})
    {
        typed = keys;
        if (!Form()->Menus->Run(command))
            std::printf("%s is not offered\n", command), failures++;
        ProcessMessages();
    }
};

// Builds a query that gives all lines of a document as one text, in the order of sira: the columns
// in values are joined by blanks and the lines by commas, as in "STK-001 2.5 100,STK-002 4 240.5".
// The detail row is found by the line key and the table type, 1 for sthar and 2 otherwise; the
// left join keeps lines that have no detail. The filter is the number without the kind, so
// documents in the same table need different numbers here.
static QString Lines(const char* number, const char* values, const char* table = "sthar")
{
    return QString("select string_agg(concat_ws(' ',%1),',' order by sira) from %2 l left join kalemdetay d on "
                   "d.refinckeyno=l.inckeyno and d.tablotipi=%4 where fisno='%3'")
        .arg(values, table, No(number), table == QString("sthar") ? "1" : "2");
}
static QString Total(const char* number)
{
    return "select trim_scale(geneltoplam)::text from fatuirs where fatirs_no='" + No(number) + '\'';
}

// ---- Lines from values

static void Feeding(TMenuUser& user)
{
    const QString rows = Lines("1", "stok_kodu,trim_scale(sthar_gcmik),trim_scale(sthar_bf)");
    TGnlFatFrm& form = user.AtLines(afSFat, "1");
    const struct {
        const char* name;
        TFedLine second;
    } refusals[] = {{"unknown stock", {"YOK", 1}}, {"no quantity", {"STK-002", 0}},
        {"no price", {"STK-002", 1, {{"Fiyat", 0.0}}}}, {"discount above 100", {"STK-002", 1, {{"Iskonto1", 101.0}}}},
        {"a field that the document lacks", {"STK-002", 1, {{"KunyeNo", "1"}}}}};
    // Feeds a good line followed by a bad one and expects neither to go in. Refused() counts from
    // 0, so 1 names the second line. The grid shows one data row even for a document without
    // lines, hence max(count, 1).
    const auto refuseAll = [&] {
        const TState before = Tables();
        const int count = form.KalemSayisi();
        for (const auto& [name, second] : refusals) {
            if (form.Feed->Add({{"STK-001", 1}, second}) || form.Feed->Refused() != 1 || form.KalemSayisi() != count
                || form.KalemListesi->DataRowCount() != std::max(count, 1))
                std::printf("%s went in\n", name), failures++;
            ExpectSame(name, before);
        }
    };
    // First on a document without lines and, further down, again on one with two, where the lines
    // already there must survive the refusal.
    refuseAll();
    // The first line has no price of its own and gets the 100 of its stock card; the second brings
    // 240.5, which must win over the card.
    CHECK(form.Feed->Add({{"STK-001", 2.5}, {"STK-002", 4, {{"Fiyat", 240.5}}}}));
    Expect("fed lines", rows, "STK-001 2.5 100,STK-002 4 240.5");
    // The lines are already stored, but until the totals are confirmed the heading is marked Y.
    Expect("unfinished", "select update_kodu from fatuirs where fatirs_no='" + No("1") + '\'', "Y");
    refuseAll();

    // The database refuses the last row: neither the lines nor what stands in the editor have changed.
    user.Enter("Kod", "STK-003\n");
    user.Enter("Miktar", "7\n");
    // "Not valid" makes PostgreSQL check new rows without looking at those already there. STK-001
    // passes and STK-005 fails, so the block breaks after its first good row.
    RunAsProgram("alter table tblsthar add constraint no_five check (stok_kodu<>'STK-005') not valid");
    try {
        form.Feed->Add({{"STK-001", 1}, {"STK-005", 1}});
        // The negated text is false, so this check fails whenever the feed returns without an
        // exception.
        CHECK(!"the failure is told");
    } catch (const std::exception&) {
    }
    RunAsProgram("alter table tblsthar drop constraint no_five");
    CHECK(form.KalemSayisi() == 2 && form.Kod->Text() == "STK-003" && form.Miktar->AsFloat() == 7);
    // Enter accepts the proposed price of 80, and going back to the stock code turns the editor
    // into the third line.
    user.Enter("Fiyat", "\n");
    user.Enter("Kod");
    Expect("typed after fed ones", rows, "STK-001 2.5 100,STK-002 4 240.5,STK-003 7 80");
    user.Totals();
    user.Save();
    Expect("their total", Total("1"), "2070.4");  // 1,212 at 20 % and 560 at 10 %
}

// A change to all lines of a document that is being typed: one block, and nothing of it after a failure.
static void ManyLines(TMenuUser& user)
{
    TGnlFatFrm& form = user.AtLines(afSFat, "11");
    const TKalemListesi& lines = form.GnlFat->FGnlKalemler.KlmList();
    // Sets one price on all lines within a single change and returns how many calls went to the
    // server and the position of "commit" among them. A failing of n makes call n fail; the
    // default 0 is for runs that must go through. Without a commit, the position equals the number
    // of calls.
    const auto reprice = [&](double price, int failing = 0) {
        const db::ServerCalls calls(failing);
        try {
            form.Edit->Change([&] {
                for (const TGnlKalemPtr& line : lines)
                    line->STra_BF = line->Yed_Bf = price;
                return true;
            });
        } catch (const std::exception&) {
        }
        return std::pair(calls.texts.size(), std::ranges::find(calls.texts, "commit") - calls.texts.begin());
    };
    // Measures with 3 lines and then with 40. The second change may not need more calls than the
    // first, so the cost does not grow with the lines. The position below few proves that a commit
    // was found.
    CHECK(form.Feed->Add(std::vector<TFedLine>(3, {"STK-001", 1})));
    const auto [few, untilCommit] = reprice(10);
    CHECK(form.Feed->Add(std::vector<TFedLine>(37, {"STK-001", 1})));
    CHECK(reprice(20).first <= few && untilCommit > 0 && size_t(untilCommit) < few);
    const QString stored = "select trim_scale(sum(sthar_bf))::text from sthar where fisno='" + No("11") + '\'';
    int takenBack = 0;  // a block that fails is tried again in another form: that change goes through
    // Positions count from 0 and failing calls from 1, so this breaks, one after the other, the
    // calls that come before the commit, but not the commit itself.
    for (int failing = 1; failing <= untilCommit; failing++) {
        const TState before = Tables();
        const double old = lines.back()->STra_BF;
        // The price is a new one in each round, 21, 22 and so on, so finding the old price
        // afterwards means that the change was taken back.
        reprice(20 + failing, failing);
        // 40 lines of one price: the stored sum must be 40 times the price in memory, whether the
        // change went through or not.
        Expect("rows and lines agree", stored, QString::number(40 * lines.back()->STra_BF));
        if (lines.back()->STra_BF == old) {
            takenBack++;
            ExpectSame("a failed change", before);
        }
    }
    CHECK(takenBack >= untilCommit - 1);
    reprice(50);
    Expect("all repriced", stored, "2000");
}

// ---- What commands change

static void LineCommands(TMenuUser& user)
{
    // Lets orders have a delivery date for each line and lets prices be changed; both commands
    // below need it.
    Parameter("siphertes='E',fiat_degisim='E'");
    const QString rows = Lines("2", "trim_scale(sthar_bf),to_char(sthar_testar,'DD.MM.YYYY')", "sipatra");
    Run("update tblstsabit set satis_fiat2=case stok_kodu when 'STK-001' then 90 else 200 end");
    TGnlFatFrm& order = user.AtTotals(afSSip, "2");
    user.Do("FiyatGncelleme1");
    // 10 at 90 and 4 at 200 make 1,700, and with 20 % VAT 2,040.
    CHECK(order.Toplamlar->geneltoplam->AsFloat() == 2040);
    // The date command works on the lines, so their page has to be in front first.
    order.SayfaKontrol->SelectPage(order.KalemTS);
    user.Do("SipariTeslimTarihiDeitir1", "15.03.2031");
    Expect("written while it is typed", rows, "90 15.03.2031,200 15.03.2031");
}

static void TotalsCommands(TMenuUser& user)
{
    // Prepares an invoice series ARS, a withholding code A of 5/10, the two extra amounts on the
    // totals page and 20 % VAT on freight.
    Run("update tblearsivprm set earsiventeg='E',birimkod='ARS'");
    Run("insert into tblefatseri (seri,c_yedek1) values ('ARS','A')");
    Run("insert into tbltevkifatkod (ozelkod,satis_hesap_kodu,alis_hesap_kodu,pay,payda,isletme_kodu,sube_kodu) values "
        "('A','391-01-020','391-01-020',5,10,-1,-1)");
    Parameter("fat_altm1_varmi='E',fat_altm2_varmi='E',fat_altm2_tanim='TEVKİFAT',nakliye_kdv_orani=20,c_yedek12='E'");
    TGnlFatFrm& form = user.Start(afSFat);
    form.SayfaKontrol->SelectPage(form.UstTS);
    user.Do("EArivBirimKodlar1");
    // The command fills in the first number of the series. It already has 15 characters, so the
    // queries below find it unchanged.
    CHECK(form.Numara->Text() == "ARS000000000001");
    user.Enter("Numara", "\n");
    user.Enter("CariKod", "120001\n");
    user.Enter("Kod");
    CHECK(form.Feed->Add({{"STK-001", 10}, {"STK-002", 4}}));
    ProcessMessages();
    user.Totals();
    const TToplamTab& totals = *form.Toplamlar;
    CHECK(totals.lblIstisnaKod->Visible() && totals.lblIstisnaKod->Caption() == "İstisna Kodu Yok");
    user.Do("stisnaOlmayanMuafiyetSebebi1");
    CHECK(totals.lblIstisnaKod->Caption() == "İstisna Olmayan Muafiyet");
    user.Do("stisnaTipAtama1", "311");
    CHECK(totals.lblIstisnaKod->Caption() == "İstisna Kodu:311");

    CHECK(!form.Menus->Offered("NakliyeKDVTevkifatHesapla"));  // there is no freight yet
    // Freight of 100 bears 20 of VAT: 2,400 + 120 = 2,520. Code A withholds 5/10 of that VAT, 10,
    // which leaves 2,510; resetting it brings back 2,520.
    user.Enter("altm1", "100\n");
    user.Do("NakliyeKDVTevkifatHesapla");
    CHECK(totals.geneltoplam->AsFloat() == 2510 && totals.lblNakliyeTevkifati->Caption().endsWith("A - 10,00"));
    user.Do("NakliyeKDVTevkifatSifirla");
    CHECK(totals.geneltoplam->AsFloat() == 2520 && !totals.lblNakliyeTevkifati->Visible());
    // Selected first, so that what is typed replaces the amount instead of being added to it. The
    // value is then refused: the cursor stays in the field and the total does not move.
    totals.altm2->SelectAll();
    user.Enter("altm2", "-2521\n");
    CHECK(form.ActiveControl() == totals.altm2 && totals.geneltoplam->AsFloat() == 2520);
    user.Enter("altm2", "420\n");  // withheld VAT is taken off
    CHECK(totals.geneltoplam->AsFloat() == 2100);
    user.Enter("altm2", "0\n");
    user.Enter("Yuvarlama", "-20\n");
    CHECK(totals.geneltoplam->AsFloat() == 2500);
    // The earlier rounding of -20 gave 2,500; rounding anew leads to 3,000.
    user.Do("YuvarlamaTekrarHesaplansn1");  // to thousands
    CHECK(totals.geneltoplam->AsFloat() == 3000);
    // Without freight the total is 2,400 again, and the typed rounding of -0.5 makes the 2,399.5
    // that is stored.
    user.Enter("altm1", "0\n");
    user.Enter("Yuvarlama", "-0,5\n");
    user.Save();
    Expect("rounded", Total("ARS000000000001"), "2399.5");
    Expect("exemption", Lines("ARS000000000001", "d.i_yedek1"), "311,311");
    Parameter("c_yedek12='H'");

    // The invoice of a waybill gets its number of the series, and its code, on the way.
    TGnlFatFrm& waybill = user.AtTotals(afSIrs, "3");
    TIrsFatTab& page = *waybill.IrsFat;
    page.FaturalastirBtn->Click();
    user.Do("EArivBirimKodlar1");
    // The unknown code 999 must leave the waybill open, which the check at the start of the second
    // round shows; 311 then lets the invoice through with the next number of the series.
    for (const char* code : {"999", "311"}) {
        CHECK(user.Form() == &waybill);
        page.edtIstisna->SetText(code);
        page.IrsFatlastirBtn->Click();
    }
    Expect("exemption of the new invoice", Lines("ARS000000000002", "d.i_yedek1"), "311,311");

    // Goods without VAT are sent with the usual code where nobody has typed one.
    Run("update tblstsabit set kdv_orani=0 where stok_kodu='STK-002'");
    TGnlFatFrm& untaxed = user.AtTotals(afSIrs, "5");
    untaxed.IrsFat->FaturalastirBtn->Click();
    user.Do("EArivBirimKodlar1");
    untaxed.IrsFat->IrsFatlastirBtn->Click();
    // One of the two goods still bears VAT, yet both lines carry the usual code.
    Expect("usual exemption", Lines("ARS000000000003", "d.i_yedek1"), "351,351");
    // Put back, since later tests reckon with 20 % on STK-002.
    Run("update tblstsabit set kdv_orani=20 where stok_kodu='STK-002'");
    Run("update tblearsivprm set earsiventeg='H'");
}

static void PaymentPlan(TMenuUser& user)
{
    Parameter("caride_bolunsun='E'");
    TGnlFatFrm& form = user.Start(afSFat);
    user.Header("4");
    // An unknown plan keeps the cursor in its field and is explained in the status bar. The field
    // is cleared so that the entry can go on.
    user.Enter("OdemeKodu", "YOK\n");
    CHECK(form.ActiveControl() == form.OdemeKodu && form.UstSB->SimpleText() == "Böyle bir ödeme planı yok.");
    form.OdemeKodu->Clear();
    user.Line("STK-001", "10", "100");
    user.Totals();
    user.Save();
    user.Do("YenidemePlan1", "3TAKSIT");
    form.Vadeler->VadeTamamBtn->Click();
    // Lists the instalments of an invoice as days after its date and amount, in order of the due
    // dates.
    const auto instalments = [](const char* number) {
        return "select string_agg(vade_tarihi::date-tarih::date||' '||trim_scale(borc),',' order by vade_tarihi) from "
               "cahar where belge_no='"
            + No(number) + '\'';
    };
    // 1,200 is split 2:3:3 into 300, 450 and 450, due after 0, 30 and 60 days. The 2,400 of the
    // waybill below gives 600, 900 and 900 in the same way.
    Expect("by the plan", instalments("4"), "0 300,30 450,60 450");

    // The invoice of a waybill is split on its way.
    TGnlFatFrm& waybill = user.AtTotals(afSIrs, "5");
    waybill.IrsFat->FaturalastirBtn->Click();
    // The instalments come first; the page for the number of the invoice opens once they are
    // confirmed.
    CHECK(waybill.SayfaKontrol->ActivePage() == waybill.VadelereBolTS);
    user.Do("YenidemePlan1", "3TAKSIT");
    waybill.Vadeler->VadeTamamBtn->Click();
    CHECK(waybill.SayfaKontrol->ActivePage() == waybill.IrsFatlastirTS);
    waybill.IrsFat->YenFatNo->SetText("6");
    waybill.IrsFat->IrsFatlastirBtn->Click();
    Expect("invoice of a waybill", instalments("6"), "0 600,30 900,60 900");
    Parameter("caride_bolunsun='H'");
}

static void VatComesBack(TMenuUser& user)
{
    WriteSetting("FATURA", "KDVGUNCELLE", "");
    // Makes X the special code that takes VAT off: 10 at 100 is then stored as 1,000, and as 1,200
    // after the change to Y.
    Parameter("ozel_kod2='E',gecici_kdv_sifirlama='E',kod2_skod='X'");
    user.Start(afSFat);
    user.Header("7");
    user.Enter("OzelKod2", "X\n");
    user.Line("STK-001", "10", "100");
    user.Totals();
    user.Save();
    user.Start(afSFat, "7");
    user.Enter("OzelKod2", "Y\n");
    Expect("not before the totals", Total("7"), "1000");
    user.Enter("Kod");
    user.Totals();
    user.Save();
    Expect("with VAT again", Total("7"), "1200");
}

// The line that is still in the editor is sorted with the others; a copy has the quantity and the free goods of its
// line.
static void CopiedAndSorted(TMenuUser& user)
{
    Parameter("mal_fazlasi_iskonto='E'");
    TGnlFatFrm& form = user.AtLines(afSFat, "20");
    // 8 sold and 2 free are stored as one quantity of 10. The copy must show 10 as well, not 8 or
    // 12.
    CHECK(form.Feed->Add({{"STK-001", 8, {{"Malfazlasi", 2.0}}}}));
    user.Do("KalemKopyala");
    user.Enter("Kod", "STK-002\n");
    user.Enter("Miktar", "3\n");
    // STK-002 is typed but not yet a line at this point; its place in the result shows that the
    // command took it in first.
    user.Do("KalemSraDeitir1");
    Expect("sorted", Lines("20", "sira,stok_kodu,trim_scale(sthar_gcmik)"), "1 STK-001 10,2 STK-001 10,3 STK-002 3");
    Parameter("mal_fazlasi_iskonto='H'");
}

// Opens a stored document and passes through its lines to the totals, with the messages processed
// after each page, so that what the pages do on entry has happened before a test goes on.
static TGnlFatFrm& ReopenedAtTotals(TMenuUser& user, TAltFat kind, const char* number)
{
    TGnlFatFrm& form = user.Start(kind, number);
    for (TTabSheet* page : {form.KalemTS.get(), form.KayitTS.get()}) {
        form.SayfaKontrol->SelectPage(page);
        ProcessMessages();
    }
    return form;
}

// What is typed on the totals of a saved waybill reaches its invoice.
static void TermOfInvoice(TMenuUser& user)
{
    user.AtTotals(afSIrs, "21");
    user.Save();
    TGnlFatFrm& form = ReopenedAtTotals(user, afSIrs, "21");
    // The 45 stands in the form alone, since the waybill is not saved again before it is invoiced.
    user.Enter("Vadegun", "45\n");
    form.IrsFat->FaturalastirBtn->Click();
    form.IrsFat->YenFatNo->SetText("22");
    form.IrsFat->IrsFatlastirBtn->Click();
    Expect("term", "select odemegunu from fatuirs where fatirs_no='" + No("22") + '\'', "45");
}

static void ImportAtNewRate(TMenuUser& user)
{
    Run("update tblafatuprm set doviz_takip='E'");
    // The program keeps these parameters in memory, so a change made straight in the database has
    // to be read in again.
    RefreshFatParams();
    TGnlFatFrm& form = user.AtLines(afAIrs, "23");
    CHECK(form.Feed->Add({{"STK-001", 10, {{"Fiyat", 10.0}}}}));
    // The currency, the foreign price of 5 and the import file are set directly on the document
    // instead of being typed.
    TGnlKalem& line = *form.GnlFat->FGnlKalemler.IlkKalem();
    line.STra_DOVTIP = 1;
    line.STra_DOVFIAT = 5;
    TUstBilgiler& header = form.GnlFat->Ust;
    form.FDisTicBelgesi = true;
    header.Tipi = ftIhracat;
    header.Exportrefno = QString("D-1");
    Run("delete from tbldisticparam; insert into tbldisticparam (dis_tic_tipi,ekmalguncelle) values (1,'E')");
    ForgetParamQueries();
    // Two costs belong to file D-1 and one to D-2. Only 30 + 20 = 50 may be counted, converted at
    // the rate into Fat_AltM[1].
    Run("insert into tblithekmaliyet (fatirs_no,cari_kod,ftirsip,dosyano,dovtut) select '" + No("23")
        + "','120001','4',d,t from (values ('D-1',30),('D-1',20),('D-2',7)) v(d,t)");
    const double rate = form.Rate->On(DateOf(form.DovBTar), 1);
    user.told.clear();
    form.UpdateExchangeRates(true);
    // The line was fed at 10. With a rate above 2, the foreign price of 5 comes to more than 10,
    // so the new price cannot be mistaken for the old one.
    CHECK(rate > 2 && user.told.size() == 2 && header.Fat_AltM[1] == RoundToDecimals(50 * rate, 2));
    CHECK(std::abs(line.STra_BF - 5 * rate) < 0.01);

    // Both ways of not getting a new rate must put the old date back and leave the price alone: in
    // the first round he says no to the question about the import waybill, in the second he
    // agrees.
    for (const bool refused : {true, false}) {  // by the second answer; there is no rate
        TAnswers answers = user.Answers();
        answers.Question = [&, listens = answers.Question](const QString& text, int kind) {
            return text.startsWith("İthalat irsaliyesinin") && refused ? int(mrNo) : listens(text, kind);
        };
        const TPreparedAnswers prepared(answers);
        const QString before = form.DovBTar->Text();
        form.DovBTar->SetText(refused ? "15.01.2026" : "01.01.2000");
        form.UpdateExchangeRates(true);
        CHECK(form.DovBTar->Text() == before && std::abs(line.STra_BF - 5 * rate) < 0.01);
    }

    header.Tipi = ftIade;  // what comes back keeps the rate of its invoice
    line.KalemDetay.IadeFaturaNo = "1";
    line.STra_BF = 90;
    user.told.clear();
    form.UpdateExchangeRates(true);
    CHECK(user.told.isEmpty() && line.STra_BF == 90);
}

// ---- Windows of other areas

static QStringList opened;
template <TDocScreen screen> static bool Fake(const TScreenCall& call)
{
    opened += QString::number(int(screen));
    call.document.Ek.OKCSeriNo = QString("OKC-1");
    call.document.FatHalEkBilgiler.MasrafToplamTutar = 10;
    if (call.line && screen == TDocScreen::LinePackaging)
        call.line->KalemDetay.GEKAPTutar = 5;
    return screen != TDocScreen::EDocumentChoice;
}

static void FollowUps(TMenuUser& user)
{
    TGnlFatFrm* form = &user.AtTotals(afAFat, "8");
    CHECK(form->Toplamlar->chbfiyatFarki->Visible() && form->Menus->Offered("mnKarbon"));
    // The first follow-up throws. The second must still be opened, the failure must be told under
    // the name of its step, and the invoice must stay saved.
    const TScreenEntry fails{
        TDocScreen::CostDistribution, [](const TScreenCall&) -> bool { throw EKorvanWarning("yok"); }};
    const TScreenEntry follows{TDocScreen::PriceDifference, Fake<TDocScreen::PriceDifference>};
    form = &user.AtTotals(afAFat, "9");
    form->Toplamlar->cbMaliyetDagitim->SetChecked(true);
    form->Toplamlar->chbfiyatFarki->SetChecked(true);
    user.Save();
    CHECK(opened.size() == 1 && user.told.join(' ').contains("Maliyet Dağ.: yok"));
    Expect("saved all the same", Total("9"), "2400");
}

static void ReturnIsMatched(TMenuUser& user)
{
    static int asked = 0;
    // The sum takes in the comparison before the comma, so asked grows by one when refunds are
    // handed over, and the window then answers true. It is static so that a lambda without
    // captures can reach it.
    const TScreenEntry matching{
        TDocScreen::ReturnMatching, [](const TScreenCall& call) { return asked += call.refunds != nullptr, true; }};
    Parameter("alisiadedet='E'");
    // The ordinary invoice comes first and must leave the count at 0; the return then brings it to
    // 1. In the other order the comparison would not hold.
    for (const auto& [number, type] : {std::pair("26", ftAcik), {"27", ftIade}}) {
        user.AtTotals(afSFat, number).GnlFat->Ust.Tipi = type;
        user.Save();
        CHECK(asked == (type == ftIade));
        Expect("saved", Total(number), "2400");
    }
    Parameter("alisiadedet='H'");
}

static void Cargo(TMenuUser& user)
{
    static int chosen = -1;
    // Puts two functions in the place of the cargo module. The plus sign turns each lambda into a
    // plain function pointer.
    RegisterExport(
        "Kargo", "FillCarrierList", +[](TBasisClass&) {
            return QStringList{"Kara", "Hava"};
        });
    RegisterExport(
        "Kargo", "OpenKargoForFatura",
        +[](TBasisClass&, const QString&, const QString&, TAltFat, const QDateTime&, uint8_t carrier, bool labels) {
            // Keeps the carrier only if labels are wanted too, so the later 1 proves that both
            // choices arrived. The exception then plays a cargo service that fails after the
            // invoice is stored.
            chosen = labels ? carrier : -1;
            throw EKorvanWarning("kapalı");
        });
    WriteSetting("FATURA", "KARGO_KULLANIM", "");
    TGnlFatFrm& form = user.AtTotals(afSFat, "24");
    const TToplamTab& totals = *form.Toplamlar;
    CHECK(totals.cbKargoAd->Showing() && !totals.cbKargoAd->Enabled());
    totals.cbKargo->SetChecked(true);
    // Cargo is ticked but no carrier is chosen: saving stops and the cursor goes to the list.
    user.Save();
    CHECK(form.ActiveControl() == totals.cbKargoAd && !totals.fToplamOkFinished);
    totals.cbKargoAd->SetItemIndex(1);
    totals.cbKargoBasim->SetChecked(true);
    user.Save();
    CHECK(chosen == 1 && user.told.join(' ').contains("Kargo gönderimi esnasında hata oluştu!"));
    Expect("saved before the cargo", Total("24"), "2400");
    RemoveSetting("FATURA", "KARGO_KULLANIM");
}

// An e-waybill names its carrier, and is either drafted or sent.
static void EWaybill(TMenuUser& user)
{
    static QStringList done;
    Run("update tblefatprm set irsaliye='E',ekbilgizorunlu='E'");
    Run("insert into tbleirsseri (seri) values ('EIR')");
    RefreshFatParams();
    const TScreenEntry drafts{TDocScreen::EWaybillDrafts, [](const TScreenCall&) { return done += "draft", true; }};
    const TScreenEntry sends{TDocScreen::SendEDocument, [](const TScreenCall&) { return done += "send", true; }};
    // Writes the carrier before it answers. The first call finds one entry in done and returns
    // false, the second finds two and returns true.
    const TScreenEntry carrier{TDocScreen::CarrierDetails, [](const TScreenCall& call) {
                                   call.document.EIrsEkBilgiler.CARRIERVKN = QString("1234567890");
                                   done += "carrier";
                                   return done.size() > 1;  // he leaves it the first time
                               }};
    TGnlFatFrm& form = user.AtTotals(afSIrs, "EIR000000000001");
    const TToplamTab& totals = *form.Toplamlar;
    // Drafting is preset and bars sending; once the ticks are swapped, sending bars drafting.
    CHECK(totals.chkEIrsTaslakOlus->Checked() && !totals.chkSendEBelge->Enabled());
    totals.chkEIrsTaslakOlus->SetChecked(false);
    totals.chkSendEBelge->SetChecked(true);
    CHECK(!totals.chkEIrsTaslakOlus->Enabled());
    user.Save();
    // What a window wrote before it was left must not stay in the document, so the carrier is
    // still empty here.
    CHECK(!totals.fToplamOkFinished && form.GnlFat->EIrsEkBilgiler.CARRIERVKN.isEmpty());
    user.Save();
    CHECK(done.join(' ') == "carrier carrier send");
    Run("update tblefatprm set irsaliye='H',ekbilgizorunlu='H'");
    RefreshFatParams();
}

// The key with which the faked viewer was last opened; EDocuments expects the record that it has
// linked.
static int shownRecord = 0;

static void EDocuments(TMenuUser& user)
{
    Run("update tblefatprm set efatenteg='E',irsaliye='E'");
    Run("insert into tblefatura (inckeyno,sube_kodu,ftirsip,gib_fatirs_no) values (77,0,'2','ABC2026000000077')");
    RefreshFatParams();
    const TScreenEntry choice{TDocScreen::EDocumentChoice, [](const TScreenCall& call) {
                                  call.document.fFatnoLinkedEfatnoId = 77;
                                  return true;
                              }};
    const TScreenEntry view{TDocScreen::EDocumentView, [](const TScreenCall& call) {
                                shownRecord = call.key;
                                return true;
                            }};
    const char* const linked = "select coalesce(fatirs_no,'-') from tblefatura where inckeyno=77";
    // Relies on invoice 9 being stored already. A link that does not exist yet cannot be
    // cancelled.
    CHECK(!user.Start(afAFat, "9").Menus->Offered("EFaturaEletirmeptali1"));
    user.Do("EFaturaEletir1");
    Expect("linked", linked, No("9"));
    // Opened anew, so that the menu goes by the stored link. While linked, the number of the
    // invoice may not be changed.
    user.Start(afAFat, "9");
    user.Do("EFaturaGrntle1");
    CHECK(shownRecord == 77 && !user.Form()->Menus->Offered("NumaraDeg"));
    user.Do("EFaturaEletirmeptali1");
    Expect("released", linked, "-");

    // A waybill that went out is locked, but still gets its invoice.
    Run("update tblefatprm set efatenteg='H',irsaliye='H'");
    RefreshFatParams();
    user.AtTotals(afSIrs, "10");
    user.Save();
    // Marks the waybill as sent directly in the tables, without sending anything, and then opens
    // it again so that the form reads the mark.
    Run("update tblfatuirs set ebelge=1 where fatirs_no='" + No("10") + '\'');
    Run("insert into tblefatura (inckeyno,sube_kodu,ftirsip,fatirs_no,cari_kodu,yedek4) values (78,0,'3','" + No("10")
        + "','120001',3)");
    TGnlFatFrm& sent = ReopenedAtTotals(user, afSIrs, "10");
    CHECK(sent.IrsFat->FaturalastirBtn->CanFocus() && !sent.Toplamlar->ToplamOKBtn->Enabled());
    CHECK(!sent.Menus->Offered("KalemKopyala") && !sent.Menus->Offered("FiyatGncelleme1"));
}

// ---- Every command on every kind, given up

static void GivenUp(TMenuUser& user)
{
    // The sequence starts at 0 and the screens at 1, so n + 1 runs from the first screen up to and
    // including SendEDocument.
    [&]<size_t... n>(std::index_sequence<n...>) {
        (TScreenEntry(TDocScreen(n + 1), Fake<TDocScreen(n + 1)>), ...);
    }(std::make_index_sequence<size_t(TDocScreen::SendEDocument)>());
    WriteSetting("FATURA", "SATIRBAZITEVKIFAT", "KOD_1");
    WriteSetting("FATURA", "TEVKIFATSIFIRLA", "");
    Run("update tblafatuprm set siralama_turu='M'");
    Parameter("siralama_turu='M',doviz_takip='E',fat_altm1_hesaplansi='E',fat_altm2_hesaplansi='E'");
    // These commands store something of their own once their window is confirmed, so he leaves the
    // windows they open.
    const QStringList ownDeeds{
        "NumaraDeg", "KodDeg", "Kopyalama", "TeklifOlustur1", "SiparisOlustur1", "KalemDokmanEkleme1"};
    QSet<QString> run;
    for (int number = 100; const TAltFat kind : {afSFat, afAFat, afSIrs, afAIrs, afASip, afSSip, afDepo, afAmbarG,
                               afAmbarC, afAlTalep, afSatTalep, afAlTeklif, afSatTeklif}) {
        const QByteArray name = QByteArray::number(++number);
        const QStringList commands = user.AtTotals(kind, name).Menus->Commands();
        user.Save();
        const TState saved = Tables();
        TGnlFatFrm* form = nullptr;
        for (const QString& command : commands) {
            // The form is used again for the next command while it is still in front and
            // unchanged. Otherwise the stored document is opened afresh, so that no command starts
            // from what another one left in memory.
            if (!form || user.Form() != form || form->FDegistirildi)
                form = &user.Start(kind, name);
            CHECK(!form->GnlFat->IsYeni());
            const QByteArray item = command.toLatin1();
            for (TTabSheet* page : {form->KalemTS.get(), form->Menus->PageOf(item)}) {
                form->SayfaKontrol->SelectPage(page);
                ProcessMessages();
            }
            user.agrees = !ownDeeds.contains(command);
            // Not every command is offered on every kind, so a refusal is no failure here; the
            // list at the end catches commands that never ran at all.
            if (!form->Menus->Run(item))
                continue;
            ProcessMessages();
            run += command;
            if (command == "GridGrnmDeitir1") {  // back to the classic view
                CHECK(user.Form()->Menus->Run(item));
                ProcessMessages();
                form = nullptr;
            }
            ExpectSame(item + ' ' + name, saved);
            // Another form in front means that this one may be gone, so the pointer is dropped and
            // not followed again.
            if (user.Form() != form)
                form = nullptr;
        }
    }
    // These commands change the document and matter most to the comparison. Each must have run on
    // at least one kind, or the test would pass without having tried it.
    for (const char* changing : {"KalemKopyala", "FiiliTarihDeitir1", "SipariTeslimTarihiDeitir1", "evkifatSfrla1",
             "evkifatSfrla2", "FiyatGncelleme1", "btnKalemleriSirala", "KalemSraDeitir1", "KurlarGncellensin1",
             "DvizDeeriSfrlama1", "TekrarEkMaliyet1Hesaplansnm1", "btnLimitAltiTevkifatHesapla", "YenidemePlan1"})
        if (!run.contains(changing))
            std::printf("%s was never offered\n", changing), failures++;
}

// The document was sent 10 days ago, so day 10 is today. A date before the sending or after today
// is refused, and with sevenDays also one later than day 7: day 8 fails for that reason, while day
// 10 passes without the limit.
static void DateLimits()
{
    const QDateTime sent = QDate::currentDate().addDays(-10).startOfDay();
    for (const auto& [days, sevenDays, fits] : {std::tuple(-1, false, false), {0, true, true}, {7, true, true},
             {8, true, false}, {10, false, true}, {11, false, false}}) {
        auto* dialog = TForm::New<TfrmTesTarDeg>(nullptr, QString(), QString(), sevenDays, sent);
        dialog->edtTesTar->SetDate(sent.addDays(days));
        // The button is clicked without showing the window; TesTar is valid afterwards only if the
        // date was accepted.
        dialog->btntamam->Click();
        CHECK(dialog->TesTar.isValid() == fits);
        dialog->Free();
    }
}

int main()
{
    // Without a buffer, what was printed before a crash is not lost.
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    {
        // The inner block ends the answers, the user and both scopes before the session they work
        // in is closed.
        const SessionScope inForce(session);
        const ProgramScope invoices(1, 1);
        TMenuUser user{{*session}};
        const TPreparedAnswers answers(user.Answers());
        Feeding(user);
        ManyLines(user);
        LineCommands(user);
        TotalsCommands(user);
        PaymentPlan(user);
        VatComesBack(user);
        CopiedAndSorted(user);
        TermOfInvoice(user);
        ImportAtNewRate(user);
        FollowUps(user);
        ReturnIsMatched(user);
        Cargo(user);
        EWaybill(user);
        EDocuments(user);
        GivenUp(user);
        DateLimits();
    }
    InvoiceModule()->ModulKapat(session);
    // The number of failures is the exit code, so 0 means that all checks held.
    return failures;
}
