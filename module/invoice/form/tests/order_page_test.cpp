// A user types an order, makes a waybill and an invoice of it, and has the same books as with an invoice typed
// directly.
#include "module/core/containers/record_tree.h"
#include "module/core/settings/special_params.h"
#include "module/entry/exports.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/sources/order_page/order_delivery_form.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/tests/parcel.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/orders/dialogs/states/order_closing_form.h"
#include "platform/database/test_database.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/ui/tests/form_check.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

namespace {
// Plays the clerk: it opens the invoice module's forms, types into them, and answers the boxes
// that come up. The tests below set deliver to fill in the next delivery dialog, press the
// buttons, and compare the database with numbers worked out by hand. Whatever a box says collects
// in told; a test takes out what it expects, and Tell counts the rest as failures. The tests share
// one database and build on each other's documents, so their order in main matters.
struct TUser {
    TBasisClass& session;
    QStringList told{};
    // The answers call this through the user, so a test can replace it after they are installed.
    // It stays in force for later delivery dialogs until another one is assigned.
    std::function<void(TSipOnaylama&)> deliver = [](TSipOnaylama&) {};  // what he changes before he agrees

    // Looks the form up afresh, because converting a document brings another form to the front.
    // The cast to a reference throws if the active form is of another type.
    TGnlFatFrm& Form() const { return dynamic_cast<TGnlFatFrm&>(*Screen().ActiveForm()); }
    // Closes forms until none is left to close, then opens the program and returns its form.
    // Closing an unconfirmed document may ask a question; it is answered with yes and lands in
    // told. Take the new reference after a call, since the earlier form has been closed.
    TGnlFatFrm& Open(int program)
    {
        while (InvoiceModule()->CloseActiveModulForm(session))
            ProcessMessages();
        InvoiceModule()->OpenModulProgram(session, 1, program);
        ProcessMessages();
        return Form();
    }
    // The two lambdas keep a pointer to this user, so he must outlive the answers that are
    // installed from them. The dialogs with a type of their own are tested first, because the last
    // branch accepts whatever other box comes.
    TAnswers Answers()
    {
        TAnswers answers;
        answers.Form = [this](TForm& box) {
            if (auto* delivery = dynamic_cast<TSipOnaylama*>(&box)) {
                // The comma ties the counter to the printf, so that both belong to the loop
                // without braces. The same form is used all through these tests.
                for (const QString& fault : FormFaults(box))
                    std::printf("%s\n", qPrintable(fault)), failures++;
                deliver(*delivery);
                delivery->Tamam->Click();
                // No result after the click means that the dialog refused and would stay open. It
                // is cancelled so that the run goes on; the test then fails on what it expects,
                // not by hanging.
                if (!delivery->ModalResult)
                    delivery->ModalResult = mrCancel;
                return true;
            }
            if (auto* closing = dynamic_cast<TSipAcKapa_Form*>(&box)) {
                closing->tamam->Click();
                return true;
            }
            // Other boxes are closed with OK. If one has a field memAciklama, its text is kept
            // like that of a message, so that Tell or a CHECK sees it.
            for (TWinControl* field : box.TabOrderList())
                if (field->Name() == "memAciklama")
                    told.append(field->Text());
            box.ModalResult = mrOk;
            return true;
        };
        // Questions get yes and plain messages get OK. Both are recorded, so a test that provokes
        // a question has to take it out of told before it calls Tell.
        answers.Question = [this](const QString& text, int kind) {
            told.append(text);
            return IsQuestion(kind) ? int(mrYes) : int(mrOk);
        };
        return answers;
    }
    // Goes to the field by its name and types the text; a line feed at the end stands for the
    // Enter key, and without a text it just goes there. If the field can't be reached, it reports
    // where the focus is and what the status bar says, counts a failure and lets the test go on.
    void Enter(const char* field, const QString& text = {}) const
    {
        if (!TypeInto(field, text.toUtf8()))
            std::printf("no way to %s from %s: %s\n", field,
                Form().ActiveControl() ? qPrintable(Form().ActiveControl()->Name()) : "nowhere",
                qPrintable(Form().UstSB->SimpleText())),
                failures++;
    }
    // Short numbers are stored padded with zeros to 15 characters: A1 becomes 0000000000000A1. The
    // queries below look for the padded form or for its end.
    void Header(const char* number) const
    {
        Enter("Numara", QString(number) + '\n');
        Enter("CariKod", "120001\n");
    }
    // Ends by going back to Kod, where the next line begins, so calls can follow one another.
    // Without a discount the field Iskonto1 is not visited.
    void Line(const char* stock, const char* quantity, const char* price, const char* discount = nullptr) const
    {
        Enter("Kod", QString(stock) + '\n');
        Enter("Miktar", QString(quantity) + '\n');
        Enter("Fiyat", QString(price) + '\n');
        if (discount)
            Enter("Iskonto1", QString(discount) + '\n');
        Enter("Kod");
    }
    // The lines that most totals here rest on. Gross they are 1,000 + 1,000 + 400 = 2,400; after
    // the 10 percent on the first one, 900 + 1,000 + 400 = 2,300.
    void Lines() const
    {
        Line("STK-001", "10", "100", "10");
        Line("STK-002", "4", "250");
        Line("STK-003", "5", "80");
    }
    void Confirm(const char* discount = nullptr) const
    {
        // F5 is pressed from the page of the lines, so a form that still shows its header, as
        // after a conversion, is taken there first.
        if (Form().SayfaKontrol->ActivePage() != Form().KalemTS)
            Enter("Kod");
        Form().Key(VK_F5);
        ProcessMessages();
        if (discount)
            Enter("GenIsk1__2", QString(discount) + '\n');
        Enter("ToplamOKBtn", "\n");
    }
    // Call it when the expected messages have been removed: each text that is left is printed and
    // counted as a failure. It clears the list, so nothing is reported twice.
    void Tell()
    {
        for (const QString& text : std::as_const(told))
            std::printf("told: %s\n", qPrintable(text)), failures++;
        told.clear();
    }
};
}

// Runs on the connection of the session in force, so main has to have set its SessionScope before.
static void Run(const QString& sql) { NeededSession().Connection().run(sql.toStdString()); }
// Takes the assignments of an SQL update as they stand, so several can be given with commas
// between them. The refresh is needed for the running module to see the new values. They stay set
// for the tests that follow, unless a test sets them back.
static void Parameter(const char* setting) { Run(QString("update tblsfatuprm set ") + setting), RefreshFatParams(); }

// Puts the books in one string: goods issued by warehouse, customer accounts, journal and sales
// invoices. trim_scale makes 100 and 100.00 the same text, and ftirsip='1' leaves out the waybill
// that lies between order and invoice. Each of the four parts needs at least one row, since
// joining a null with || makes the whole string null.
static QString Books()
{
    return Value(
        "select (select string_agg(concat_ws(' ',stok_kodu,depo_kodu,trim_scale(top_cikis_mik)),',' order by "
        "stok_kodu,depo_kodu) from stokph where top_cikis_mik<>0)"
        "||' | '||(select string_agg(concat_ws(' "
        "',cari_kod,tarih::date,vade_tarihi::date,trim_scale(borc),trim_scale(alacak),hareket_turu),',') from cahar)"
        "||' | '||(select string_agg(concat_ws(' ',heskod,trim_scale(tutar),trim_scale(miktar),aciklama),',' order by "
        "heskod,tutar) from muhagec where kayittipi in (1,2))"
        "||' | '||(select string_agg(concat_ws(' "
        "',fatirs_no,trim_scale(bruttutar),trim_scale(gen_isk1t),trim_scale(kdv),trim_scale(geneltoplam),update_kodu),'"
        ",') from fatuirs where ftirsip='1')");
}

static void Cancel(TAltFat kind, const char* number)
{
    TSampleDocument d(kind);
    const ProgramScope program(KindProgram(kind));
    // Tell runs just when loading or cancelling has failed, because || stops at the first success.
    CHECK((d.Load(number) && d.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || d.Tell());
}

// Types invoice A1 and notes the books, cancels it, then reaches an invoice A1 again by way of
// order S1 and waybill W1. The number has to be the same both times, because it is part of the
// string that is compared.
static void Chain(TUser& user)
{
    user.Open(1);
    user.Header("A1");
    user.Lines();
    user.Confirm("5");
    const QString typed = Books();
    // Takes the typed invoice out of the books, so that they hold one invoice again at the end,
    // and so that the number A1 can be given a second time.
    Cancel(afSFat, "0000000000000A1");

    user.Open(7);
    user.Header("S1");
    user.Lines();
    user.Confirm("5");
    user.Tell();
    // Set after the first invoice was typed: from here on the form for waybills or invoices opens
    // on the page of the orders and no longer on its header.
    Parameter("fat_siparis_takibi='E',irssaklansin='E',irsaliyeparcalama='E'");
    TGnlFatFrm& form = user.Open(3);
    for (const QString& fault : FormFaults(form))
        std::printf("%s\n", qPrintable(fault)), failures++;
    CHECK(form.SayfaKontrol->ActivePage() == form.SipTS && form.ActiveControl() == form.Siparisler->SiparisNumarasi);
    user.Enter("CariKodu", "120001\n");
    user.Enter("MalDetay", " ");
    user.Enter("SiparisleriGetir", " ");
    CHECK(form.Siparisler->fDataList.size() == 3 && form.Siparisler->fDataList[0]->Tip == "Yurt İçi"
        && form.ActiveControl() == form.Siparisler->cxgSiparisListesi);
    // Space marks the focused row and Down goes to the next, so the three lines of S1 are picked
    // by keyboard alone.
    for (int i = 0; i < 3; i++) {
        form.Key(VK_SPACE);
        form.Key(VK_DOWN);
    }
    user.deliver = [](TSipOnaylama& box) { box.UstNo->SetText("W1"); };
    form.Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    user.Tell();
    // The delivery dialog has closed and the form shows the header of the new waybill, under the
    // number given in the dialog.
    CHECK(form.SayfaKontrol->ActivePage() == form.UstTS && form.Numara->Text() == "0000000000000W1"
        && form.GnlFat->FAltFat == afSIrs);
    // Written before the totals page is shown, which takes the box's first state from it. Box and
    // setting are both put back below, so that neither this confirmation nor later documents
    // depend on them.
    WriteSetting("FATURA", "BASIM", "1");
    user.Enter("Kod");
    form.Key(VK_F5);
    ProcessMessages();
    CHECK(form.Toplamlar->Basim->Checked());  // it is new, though its lines are not
    form.Toplamlar->Basim->SetChecked(false);
    RemoveSetting("FATURA", "BASIM");
    user.Enter("ToplamOKBtn", "\n");
    user.Tell();
    // After the 5 percent the goods come to 2,300 x 0.95 = 2,185. Tax is 20 percent on the first
    // two lines, 1,900 x 0.95 x 0.2 = 361, and 10 percent on the third, 400 x 0.95 x 0.1 = 38.
    // Together that is 2,584.
    Expect("waybill",
        "select concat_ws(' ',fatirs_no,trim_scale(geneltoplam),update_kodu) from fatuirs where ftirsip='3'",
        "0000000000000W1 2584");

    TGnlFatFrm& invoice = user.Open(1);
    CHECK(invoice.SayfaKontrol->ActivePage() == invoice.SipTS && invoice.Siparisler->BelgeTipi->Enabled());
    // The focus starts in the number field; Shift+Tab goes back to the kind of document, and Down
    // changes it from orders.
    invoice.Key(VK_TAB, ssShift);
    invoice.Key(VK_DOWN);                   // waybills
    user.Enter("SiparisNumarasi", "w1\n");  // its whole document, without a look at the list
    user.deliver = [](TSipOnaylama& box) { box.UstNo->SetText("A1"); };
    invoice.Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    // No discount is typed here. The 5 percent has to come along from the order through the
    // waybill, or the books differ.
    user.Confirm();
    user.Tell();
    // The whole strings are compared and both are printed, so a difference shows in which part of
    // the books it lies.
    if (const QString books = Books(); books != typed)
        std::printf("typed:     %s\nconverted: %s\n", qPrintable(typed), qPrintable(books)), failures++;
}

// A part of an order, with a quantity that was typed, then the rest; the list knows what is left. Refusals say why.
static void Parts(TUser& user)
{
    for (const auto& [number, customer] : {std::pair("S2", "120001"), {"S3", "120002"}}) {
        user.Open(7);
        user.Enter("Numara", QString(number) + '\n');
        user.Enter("CariKod", QString(customer) + '\n');
        user.Lines();
        user.Confirm();
    }
    // Reads what has been delivered of each line of S2, in the order of the lines.
    const QString delivered = "select string_agg(trim_scale(firma_dovtut)::text,',' order by sira) from sipatra where "
                              "fisno='0000000000000S2'";
    TGnlFatFrm* form = &user.Open(3);
    user.Enter("SiparisNumarasi", "s9\n");
    // No order S9 exists yet, so the form says so and puts the focus back on the number.
    // Instalments and ShareOfFreight make their orders much later.
    form->Siparisler->SipAktarBtn->Click();
    CHECK(
        user.told == QStringList("Sipariş bulunamadı.") && form->ActiveControl() == form->Siparisler->SiparisNumarasi);
    user.told.clear();
    form->Siparisler->SiparisNumarasi->SetText("");
    user.Enter("MalDetay", " ");
    user.Enter("SiparisleriGetir", " ");
    // Three lines of S2 and three of S3, for the list is fetched without a customer. Row 3 is the
    // first line of S3.
    CHECK(form->Siparisler->fDataList.size() == 6);
    for (const int row : {0, 1, 3}) {  // the last one belongs to another customer
        form->Siparisler->cxgSiparisListesi->FocusRow(row);
        form->Key(VK_SPACE);
    }
    CHECK(form->Siparisler->fDataList[1]->Selected && !form->Siparisler->fDataList[3]->Selected
        && form->UstSB->SimpleText().contains("başka bir cariye"));
    user.deliver = [](TSipOnaylama& box) {
        box.UstNo->SetText("W1");  // there is one
        TGridCol* const quantity = box.SipKalemListesi->View().FindCol("Miktar");
        box.SipKalemListesi->FocusRow(0);
        box.SetActiveControl(box.SipKalemListesi);
        box.SipKalemListesi->FocusCol(quantity);
        // Types into the cell as a user would. A quantity that is refused throws when the edit
        // ends; the second EndEdit gives the edit up, so that the next call can begin a new one.
        const auto type = [&](const char* text) {
            CHECK(box.SipKalemListesi->BeginEdit(quantity));
            box.ActiveControl()->SetText(text);
            try {
                box.SipKalemListesi->EndEdit(true);
                return true;
            } catch (const std::exception&) {
                box.SipKalemListesi->EndEdit(false);
                return false;
            }
        };
        TLineToDeliver& first = *box.SipKalemListesi->GetItem<TLineToDeliver>(0);
        NoteWhoSaid(*first.line, LineTerm::FreeGoods, SaidBy::User);
        first.mostFree = first.MalFazlasi = 2;  // who leaves the goods out leaves out what comes with them
        // Free goods follow the quantity: at 0 they drop to 0, and at 4 they come back up to
        // mostFree, which is 2.
        CHECK(type("0") && first.MalFazlasi == 0 && type("4") && first.MalFazlasi == 2);
        first.mostFree = first.MalFazlasi = 0;
        NoteWhoSaid(*first.line, LineTerm::FreeGoods, SaidBy::Offer);
        // Of the 10 ordered all 10 are open, so 11 is refused. The 4 that follows is what the
        // waybill gets.
        CHECK(!type("11") && type("4"));
        // The first click happens here, with W1 still in the field, and is refused. The new number
        // is then confirmed by the click in Answers, after this function returns.
        box.Tamam->Click();
        CHECK(!box.ModalResult && box.ActiveControl() == box.UstNo);
        box.UstNo->SetText("W2");
    };
    form->Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    CHECK(user.told == QStringList("Bu numarada bir belge var."));
    user.told.clear();
    // Asked before the waybill is confirmed: the order counts the goods as delivered as soon as
    // they are taken over. STK-002 goes in full, and STK-003 was not picked.
    Expect("part", delivered, "4,4,0");
    user.Confirm();
    user.Tell();

    form = &user.Open(3);  // what is left, by the order's number alone
    user.Enter("SiparisNumarasi", "S2\n");
    user.deliver = [](TSipOnaylama& box) { box.UstNo->SetText("W3"); };
    form->Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    // Of STK-001 the 10 - 4 = 6 are left. STK-002 has nothing open and gives no line.
    Expect("rest",
        "select string_agg(stok_kodu||' '||trim_scale(sthar_gcmik),',' order by sira) from sthar where "
        "fisno='0000000000000W3'",
        "STK-001 6,STK-003 5");
    Expect("all", delivered, "10,4,5");
    // Opening a form closes W3 first. With that its goods go back to the order, which stands again
    // as W2 left it.
    user.Open(3);  // not confirmed: he is asked, and gives it up
    CHECK(!user.told.isEmpty());
    user.told.clear();
    Expect("given back", delivered, "4,4,0");
}

// The button on the totals page.
static void WholeWaybill(TUser& user)
{
    TGnlFatFrm& form = user.Open(3);
    user.Enter("SipAktarBtn", "\n");  // nothing picked: on to the header
    user.Enter("Numara", "W2\n");
    user.Enter("Kod");
    form.Key(VK_F5);
    ProcessMessages();
    user.Enter("FaturalastirBtn", "\n");
    CHECK(form.SayfaKontrol->ActivePage() == form.IrsFatlastirTS && form.ActiveControl() == form.IrsFat->YenFatNo);
    for (const QString& fault : FormFaults(form))
        std::printf("%s\n", qPrintable(fault)), failures++;
    user.Enter("YenFatNo", "A1\n");
    form.IrsFat->IrsFatlastirBtn->Click();
    CHECK(form.ActiveControl() == form.IrsFat->YenFatNo && form.UstSB->SimpleText() == "Bu numarada bir belge var.");
    user.Enter("YenFatNo", "A2\n");
    user.Enter("IrsFatlastirBtn", "\n");
    ProcessMessages();
    user.Tell();
    // The active form is now that of the invoice, so it is looked up again; it is confirmed
    // already, without a visit to its totals page.
    CHECK(user.Form().GnlFat->FAltFat == afSFat && user.Form().Numara->Text() == "0000000000000A2"
        && user.Form().GnlFat->Onaylandimi());
    // W2 holds 4 at 100 less 10 percent and 4 at 250: 360 + 1,000 = 1,360, and with 20 percent tax
    // 1,632. The customer's account has to be charged with the same sum.
    Expect("invoice",
        "select concat_ws(' ',trim_scale(geneltoplam),(select trim_scale(sum(borc)) from cahar where "
        "belge_no=fatirs_no)) from fatuirs where ftirsip='1' and fatirs_no='0000000000000A2'",
        "1632 1632");
}

// A line that is typed takes its order by the picker: price, quantity and terms come with it.
static void PickedLine(TUser& user)
{
    Parameter("ssipmaz='E'");  // each line names its order
    TGnlFatFrm& form = user.Open(3);
    user.Enter("SipAktarBtn", "\n");
    user.Header("W5");
    user.Enter("Kod", "STK-001\n");
    // S2 is the order of this customer that still has STK-001 open, so the picker can fill it in
    // and go on to the quantity.
    static_cast<TRehberBtn*>(form.FindComponent("SiparisNoRehBtn"))->Click();
    CHECK(form.ActiveControl() == form.Miktar && form.SiparisNo->Text() == "0000000000000S2");
    user.Enter("Miktar", "2\n");
    user.Enter("Kod");
    user.Confirm();
    user.Tell();
    // Price and discount were not typed: 100 and the net 90 come from the order's line with its 10
    // percent.
    Expect("line",
        "select concat_ws(' ',sthar_sipnum,trim_scale(sthar_gcmik),trim_scale(sthar_bf),trim_scale(round(sthar_nf,8))) "
        "from sthar where fisno='0000000000000W5'",
        "0000000000000S2 2 100 90");
    // The 4 of waybill W2 and these 2.
    Expect("order",
        "select trim_scale(firma_dovtut)::text from sipatra where fisno='0000000000000S2' and stok_kodu='STK-001'",
        "6");
}

// Orders go to the second warehouse; a request becomes an offer, and the offer an order, by the menu of the document.
static void OtherWays(TUser& user)
{
    Parameter("dep_sipno='E'");
    TGnlFatFrm* form = &user.Open(11);
    user.Enter("SiparisNumarasi", "S3\n");
    user.deliver = [](TSipOnaylama& box) {
        box.UstNo->SetText("L1");
        box.girisdepokodu->SetText("1");  // there they are
        // The quantity is changed past the grid's editor, so the mark that a user typed it has to
        // be set by hand.
        TLineToDeliver& first = *box.SipKalemListesi->GetItem<TLineToDeliver>(0);
        const double all = std::exchange(first.Miktar, 0);
        first.typed = true;  // left out, and taken back when he is refused
        // Goods can't be moved to the warehouse they are in, so the dialog refuses and goes to
        // that field. The message names STK-002 but not STK-001, whose quantity was 0 at that
        // moment.
        box.Tamam->Click();
        CHECK(!box.ModalResult && box.ActiveControl() == box.girisdepokodu);
        first.Miktar = all;
        box.girisdepokodu->SetText("2");
    };
    form->Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    CHECK(user.told.size() == 1 && user.told[0].contains("STK-002") && !user.told[0].contains("STK-001"));
    user.told.clear();
    // A transfer writes each line twice: with C out of warehouse 1 and with G into warehouse 2.
    // All ten of STK-001 go, because the quantity was put back before the second click.
    Expect("transferred",
        "select string_agg(concat_ws(' ',sthar_gckod,depo_kodu,stok_kodu,trim_scale(sthar_gcmik)),',' order by "
        "sthar_gckod,sira) from sthar where fisno='0000000000000L1'",
        "C 1 STK-001 10,C 1 STK-002 4,C 1 STK-003 5,G 2 STK-001 10,G 2 STK-002 4,G 2 STK-003 5");
    CHECK(form->Numara->Text() == "0000000000000L1");

    // The transfer is closed here and not by Open, because the request below is opened with
    // FormOlustur. What the closing asks is dropped.
    while (InvoiceModule()->CloseActiveModulForm(user.session))
        ProcessMessages();
    user.told.clear();
    {
        TSampleDocument request(afSatTalep);
        request.First("T00000000000001");
        CHECK(request.Save() || request.Tell());
    }
    TFormAcInfo stored;
    stored.GnlFatNo = "T00000000000001";
    stored.CariKod = "120001";
    // Opens the stored request by its number. The offer and the order made of it then become the
    // active form in turn, which is why they are fetched with Form.
    TGnlFatFrm* request = TGnlFatFrm::FormOlustur(nullptr, afSatTalep, &stored);
    ProcessMessages();
    CHECK(request->Menus->Offered("TeklifOlustur1") && request->Menus->Offered("SiparisOlustur1"));
    user.deliver = [](TSipOnaylama& box) { box.UstNo->SetText("O1"); };
    request->Menus->Run("TeklifOlustur1");
    ProcessMessages();
    TGnlFatFrm& offer = user.Form();
    CHECK(offer.AltFat == afSatTeklif && offer.Numara->Text() == "0000000000000O1");
    CHECK(!offer.Menus->Offered("TeklifOlustur1"));
    user.deliver = [](TSipOnaylama& box) {
        box.UstNo->SetText("S4");
        // The order may go to another customer than the request, which was for 120001.
        box.YeniCari->SetText("120002");
    };
    CHECK(offer.Menus->Run("SiparisOlustur1"));
    ProcessMessages();
    CHECK(user.Form().AltFat == afSSip && user.Form().Numara->Text() == "0000000000000S4");
    Expect("ordered",
        "select concat_ws(' ',cari_kodu,trim_scale(bruttutar)) from sipamas where fatirs_no='0000000000000S4'",
        "120002 2400");
    user.Tell();
}

// With its last open line an order is closed, when the company wants to be asked.
static void Closing(TUser& user)
{
    user.Open(7);
    user.Header("S5");
    user.Line("STK-001", "3", "10");
    user.Line("STK-002", "2", "10");
    user.Confirm();
    Parameter("sipkapa='E'");
    const QString state = "select string_agg(sthar_htur||' '||(select tipi from sipamas where fatirs_no=fisno),',' "
                          "order by sira) from sipatra where fisno='0000000000000S5'";
    // W6 delivers the first line alone: it is marked K, the other stays H and the order stays at
    // 2. W7 delivers the rest, and then both lines are K and the order is at 1.
    for (const auto& [number, first, expected] : {std::tuple("W6", true, "K 2,H 2"), {"W7", false, "K 1,K 1"}}) {
        TGnlFatFrm& form = user.Open(3);
        user.Enter("SiparisNumarasi", "S5\n");
        user.deliver = [&](TSipOnaylama& box) {
            box.UstNo->SetText(number);
            if (first) {
                box.SipKalemListesi->View().SetValue(1, *box.SipKalemListesi->View().FindCol("Miktar"), 0);
                box.SipKalemListesi->GetItem<TLineToDeliver>(1)->typed = true;
            }
        };
        form.Siparisler->SipAktarBtn->Click();
        ProcessMessages();
        user.Confirm();
        // The message has to come exactly once in each round. It is removed, so that Tell reports
        // just what was not expected.
        CHECK(user.told.removeAll("İşlem tamamlandı.") == 1);
        user.Tell();
        Expect(number, state, expected);
    }
    Parameter("sipkapa='H'");
}

// Purchases: the supplier numbers them, and his official number stays.
static void Purchases(TUser& user)
{
    // Purchases keep these settings in a table of their own, which Parameter does not touch.
    Run("update tblafatuprm set fat_siparis_takibi='E',irssaklansin='E',irsaliyeparcalama='E'"), RefreshFatParams();
    user.Open(8);
    user.Enter("Numara", "P1\n");
    user.Enter("CariKod", "320001\n");
    user.Lines();
    user.Confirm();
    TGnlFatFrm* form = &user.Open(4);
    user.Enter("SiparisNumarasi", "P1\n");
    user.deliver = [](TSipOnaylama& box) {
        box.FocusControl(box.UstNo);
        // An official number has 16 characters and a document number 15. So ABI2026000000005 is
        // kept whole as the official one, and the document number loses the first digit of the
        // year: ABI026000000005.
        box.Type("abi2026000000005");
    };
    form->Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    user.Confirm();
    Expect("purchase waybill", "select fatirs_no || ' ' || gib_fatirs_no from fatuirs where ftirsip='4'",
        "ABI026000000005 ABI2026000000005");
    form = &user.Open(2);
    form->Key(VK_TAB, ssShift);
    form->Key(VK_DOWN);
    form->Siparisler->SiparisleriGetir->Click();
    form->Siparisler->Tmnse1->Click();
    user.deliver = [](TSipOnaylama& box) {
        box.UstNo->SetText("P3");
        box.GibNo->SetText("ABC2026000000001");
    };
    form->Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    user.Confirm();
    user.Tell();
    // The same lines without a discount on the total: 1,900 with 20 percent tax is 2,280, and 400
    // with 10 percent is 440, together 2,720.
    Expect("purchase",
        "select concat_ws(' ',fatirs_no,gib_fatirs_no,cari_kodu,trim_scale(geneltoplam),update_kodu) from fatuirs "
        "where ftirsip='2'",
        "0000000000000P3 ABC2026000000001 320001 2720");
}

// Opens a purchase waybill, on its totals.
static TGnlFatFrm& PurchaseWaybill(TUser& user, const char* number, int currency)
{
    {
        // The program is in force just while the waybill is built and saved; the block ends before
        // the form is opened.
        const ProgramScope waybills(KindProgram(afAIrs));
        TSampleDocument waybill(afAIrs);
        waybill.Head(number, "320001");
        waybill.fat.Ust.FiyatTarihi = waybill.fat.Ust.Siparis_Test = waybill.fat.Ust.Tarih;
        waybill.Line("STK-001", 10, 100);
        waybill.fat.FGnlKalemler.GetKalem(0)->STra_DOVTIP = currency;
        // In a foreign currency the price is 10, against 100 in local money. That makes the rate
        // 10 and the value 10 x 100 = 1,000, which Import finds on the page.
        waybill.fat.FGnlKalemler.GetKalem(0)->STra_DOVFIAT = currency ? 10 : 0;
        CHECK(waybill.Save() || waybill.Tell());
    }
    TGnlFatFrm& form = user.Open(4);
    user.Enter("SipAktarBtn", "\n");
    user.Enter("Numara", QString(number) + '\n');
    user.Enter("CariKod", "320001\n");
    user.Enter("Kod");
    form.Key(VK_F5);
    ProcessMessages();
    return form;
}

static void ExpectLedger(const char* step, const char* number, const char* journal)
{
    // Of '%%1%' just the %1 is replaced, so I8 gives the pattern '%I8%'. Amounts are signed, debit
    // above and credit below zero, and the lines of a balanced entry add up to 0.
    Expect(step,
        QString("select string_agg(heskod||' '||trim_scale(tutar),',' order by sira) from muhagec where kayittipi<>3 "
                "and entegrefkey like '%%1%'")
            .arg(number),
        journal);
}

// A foreign supplier's waybill: the invoice names its rate, and what it cost on the way.
static void Import(TUser& user)
{
    TGnlFatFrm& form = PurchaseWaybill(user, "W8", 1);
    user.Enter("IthalatBtn", "\n");
    CHECK(form.SayfaKontrol->ActivePage() == form.IrsFatlastirTS && form.IrsFat->IthalatKur->Text() == "10,0000"
        && form.IrsFat->IthalatBedel__2->Text() == "1.000,00");
    for (const QString& fault : FormFaults(form))
        std::printf("%s\n", qPrintable(fault)), failures++;
    user.Enter("YenFatNo", "I8\n");
    user.Enter("GibIrsFat", "IMP2026000000001\n");
    user.Enter("IthalatKur", "12\n");
    user.Enter("MasrafKod1__2", "50\n");
    // A cost without an account is refused, and the focus goes to the account that is missing.
    form.IrsFat->IrsFatlastirBtn->Click();
    CHECK(form.ActiveControl() == form.IrsFat->MasrafKod1__1);
    user.Enter("MasrafKod1__1", "760-01-010\n");
    user.Enter("IrsFatlastirBtn", "\n");
    ProcessMessages();
    user.Tell();
    // Ten pieces at 10 and a rate of 12 make 1,200 for the supplier. The 50 for the way are added
    // to the value of the goods, which gives 1,250.
    ExpectLedger("import", "I8", "153-01-001 1250,760-01-010 -50,320-01-001 -1200");
    // A second confirmation has to replace the entry and not add to it, and the rate of 12 has to
    // hold.
    user.Enter("Kod");  // he looks at it, and confirms it once more
    user.Confirm();
    user.Tell();
    ExpectLedger("import confirmed again", "I8", "153-01-001 1250,760-01-010 -50,320-01-001 -1200");
}

// Goods go to the ledger with their waybill; the invoice answers them on the account that he chose.
static void PostedWaybill(TUser& user)
{
    TGnlFatFrm* form = &PurchaseWaybill(user, "W9", 0);
    for (const QString& fault : FormFaults(*form))
        std::printf("%s\n", qPrintable(fault)), failures++;
    user.Enter("MuhKayitBtn", "\n");
    // The same page serves for posting a waybill and for invoicing it. Here it asks for an
    // account, and hides the invoice number and the import fields.
    CHECK(form->ActiveControl() == form->IrsFat->MuhKod && !form->IrsFat->YenFatNo->Visible()
        && !form->IrsFat->IthalatGrp->Visible());
    user.Enter("MuhKod", "381-01-001\n");
    user.Enter("IrsFatlastirBtn", "\n");
    ProcessMessages();
    user.Tell();
    ExpectLedger("posted", "W9", "153-01-001 1000,381-01-001 -1000");

    form = &user.Open(4);
    user.Enter("SipAktarBtn", "\n");
    user.Enter("Numara", "W9\n");
    user.Enter("CariKod", "320001\n");
    user.Enter("Kod");
    form->Key(VK_F5);
    ProcessMessages();
    user.Enter("FaturalastirBtn", "\n");
    // The account chosen at posting is offered again, since the invoice has to clear it: 1,000 in
    // credit by the waybill, 1,000 in debit by the invoice.
    CHECK(form->IrsFat->MuhKod->Visible() && form->IrsFat->MuhKod->Text() == "381-01-001");
    user.Enter("YenFatNo", "I9\n");
    user.Enter("GibIrsFat", "ABC2026000000009\n");
    user.Enter("IrsFatlastirBtn", "\n");
    ProcessMessages();
    user.told.clear();  // why this one stays as it is
    ExpectLedger("invoice", "I9", "381-01-001 1000,191-01-020 200,320-01-001 -1200");
}

// An order of 1,200 is due in two instalments of one and three quarters: its waybill proposes them.
static void Instalments(TUser& user)
{
    Parameter("fat_siparis_takibi='E',caride_bolunsun='E',vade_gun='H',vade_tar='H'");
    {
        const ProgramScope orders(KindProgram(afSSip));
        TSampleDocument order(afSSip);
        order.Head("0000000000000S8");
        order.Line("STK-001", 10, 100);
        // Ten at 100 are 1,200 with tax, so 300 after 30 days and 900 after 90 cover the whole
        // sum.
        order.fat.DueDates.VadeTop.Add(order.fat.DueDates.VadeProjeKey(1, {}), {.VadeGunu = 30, .Tutar = 300});
        order.fat.DueDates.VadeTop.Add(order.fat.DueDates.VadeProjeKey(2, {}), {.VadeGunu = 90, .Tutar = 900});
        CHECK(order.Save() || order.Tell());
    }
    TGnlFatFrm& form = user.Open(3);
    user.Enter("SiparisNumarasi", "S8\n");
    user.deliver = [](TSipOnaylama& box) { box.UstNo->SetText("W10"); };
    form.Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    user.Confirm();
    const TStrGrid& dues = *form.Vadeler->VadeGunGrid;
    // Confirming the totals leads to the page of the instalments instead of ending the document;
    // VadeTamamBtn ends it. Row 0 of the grid is its heading, so the instalments start in row 1.
    CHECK(form.SayfaKontrol->ActivePage() == form.VadelereBolTS);
    for (const auto& [row, days, amount] : {std::tuple{1, "30", "300,00"}, {2, "90", "900,00"}})
        CHECK(dues.Cells(1, row) == days && dues.Cells(4, row) == amount);
    user.Enter("VadeTamamBtn", "\n");
    ProcessMessages();
    user.Tell();
    // Set back, so that the confirmations of later tests don't stop at this page.
    Parameter("caride_bolunsun='H'");
}

// Where more may be delivered than was ordered, a second clerk still hears that somebody else took the goods that his
// window shows as open.
static void TwoClerks(TUser& user)
{
    Parameter("fat_siparis_takibi='E',c_yedek6='E'");
    const auto order = [](TSampleDocument& document, const char* number, double pieces) {
        document.Head(number);
        document.Line("STK-001", pieces, 100);
    };
    // Each round has an order of 100 of its own, of which the other clerk takes nothing, 40 or
    // all. If he took any, this window's delivery is not added: the order shows his 40, not 140.
    for (const auto& [number, meanwhile, delivered] : {std::tuple("1", 0, "100"), {"2", 40, "40"}, {"3", 100, "100"}}) {
        const QByteArray name = QByteArray("0000000000000T") + number;
        {
            const ProgramScope orders(KindProgram(afSSip));
            TSampleDocument document(afSSip);
            order(document, name, 100);
            CHECK(document.Save() || document.Tell());
        }
        TGnlFatFrm& form = user.Open(3);
        user.Enter("SiparisNumarasi", name + '\n');
        user.deliver = [&](TSipOnaylama& box) {
            box.UstNo->SetText(QString("T1") + number);
            if (!meanwhile)
                return;
            // Saved while the dialog is already open, so the dialog still shows 100 as open when
            // it is confirmed. The order's number and line on the other waybill make it count for
            // that order.
            TSampleDocument other(afSIrs);
            order(other, "0000000000000U" + QByteArray(number), meanwhile);
            TGnlKalem& line = *other.fat.FGnlKalemler.SonKalem();
            line.STra_SIPNUM = QString(name);
            line.STra_SIPKONT = 1;
            CHECK(other.Save() || other.Tell());
        };
        form.Siparisler->SipAktarBtn->Click();
        ProcessMessages();
        // Takes the messages and empties told in one step, so a round does not see those of the
        // one before.
        CHECK(std::exchange(user.told, {}).join(' ').contains("Başka bir kullanıcı almış") == (meanwhile > 0));
        Expect("delivered",
            QString("select trim_scale(firma_dovtut)::text from tblsipatra where fisno='%1'").arg(QString(name)),
            delivered);
    }
    Parameter("c_yedek6='H'");
}

// Ten lamps for 1,000 and ten chairs for 500 bear a freight of 60. A waybill that is corrected bears what is left of
// its share, until somebody types another one, and the rest of the order bears the rest.
static void ShareOfFreight(TUser& user)
{
    Parameter("fat_siparis_takibi='E',fat_altm1_varmi='E',fat_altm1_tanim='NAKLİYE'");
    const_cast<TG_VClass&>(user.session.Company()).Ent_F.SalesCostCode.items.fill("600-01-001");
    {
        const ProgramScope orders(KindProgram(afSSip));
        TSampleDocument order(afSSip);
        order.Head("0000000000000S9");
        order.Line("STK-001", 10, 100);
        order.Line("STK-002", 10, 50);
        order.fat.Ust.Fat_AltM[1] = 60;
        CHECK(order.Save() || order.Tell());
    }
    const auto deliver = [&](const char* number) {
        user.Open(3);
        user.Enter("SiparisNumarasi", "S9\n");
        user.deliver = [=](TSipOnaylama& box) { box.UstNo->SetText(number); };
        user.Form().Siparisler->SipAktarBtn->Click();
        ProcessMessages();
    };
    // Fetches a line by its index from 0, changes the quantity and goes back to Kod, which puts
    // the line back into the document.
    const auto correct = [&](int line, const char* quantity) {
        user.Enter("Kod");
        CHECK(user.Form().KalemGetir(line, true));
        user.Enter("Miktar", QString(quantity) + '\n');
        user.Enter("Kod");
    };
    const auto freight = [](const char* step, const char* expected, const char* number = "W11") {
        Expect(step,
            QString("select string_agg(trim_scale(fat_altm1)::text, ' ') from tblfatuirs where fatirs_no like '%%1'")
                .arg(number),
            expected);
    };
    deliver("W11");
    freight("all", "60");
    correct(0, "4");
    // 400 of lamps and 500 of chairs are 900, and 4 percent of that is 36. With five chairs it is
    // 650 and 26, and without chairs 400 and 16.
    freight("four lamps", "36");
    correct(1, "5");  // the list says 250
    freight("five chairs", "26");
    Expect("prices of the order",
        "select string_agg(trim_scale(sthar_bf)::text, ' ' order by sira) from tblsthar where fisno like '%W11'",
        "100 50");
    user.Form().KalemGetir(1, true);
    user.Form().AskDeleteLine(1);
    CHECK(user.told.removeAll("Kalem silinsin mi?") == 1);
    freight("no chairs", "16");
    user.Confirm();
    // Five lamps bear 4 percent of 500, which is 20. Then 25 is typed at six lamps, and it stays
    // when the quantity goes back to five, where the share would be 20 again.
    for (const auto& [quantity, typed, expected] : {std::tuple("5", "", "20"), {"6", "25", "25"}, {"5", "", "25"}}) {
        user.Open(3);
        user.Enter("SipAktarBtn", "\n");
        user.Enter("Numara", "W11\n");
        correct(0, quantity);
        user.Form().Key(VK_F5);
        ProcessMessages();
        if (*typed)
            user.Enter("altm1", QString(typed) + '\n');
        user.Enter("ToplamOKBtn", "\n");
        freight(quantity, expected);
    }
    deliver("W12");
    freight("the rest", "35", "W12");  // 25 of 60 were charged
    user.Confirm();

    TGnlFatFrm& invoice = user.Open(1);
    invoice.Key(VK_TAB, ssShift);
    invoice.Key(VK_DOWN);  // waybills
    user.Enter("SiparisNumarasi", "w12\n");
    user.deliver = [](TSipOnaylama& box) { box.UstNo->SetText("A12"); };
    invoice.Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    freight("its invoice", "35", "A12");
    correct(0, "3");
    freight("three of five lamps", "28", "A12");  // 800 of 1,000
    user.Confirm();
    user.Tell();
    Parameter("fat_altm1_varmi='H'");
}

// Each kind counts for itself, except that transfers share their numbers with the warehouse slips.
static void SameNumbers(TUser& user)
{
    // Switched off so that the invoice is typed straight from its header, and on again for the
    // waybill that is made of the order.
    Parameter("fat_siparis_takibi='H',irsaliyeparcalama='H'");
    for (const int program : {1, 7}) {
        user.Open(program);
        user.Header("77");
        user.Line("STK-001", "1", "100");
        user.Confirm();
    }
    Parameter("fat_siparis_takibi='E'");
    TGnlFatFrm& form = user.Open(3);
    user.Enter("SiparisNumarasi", "77\n");
    user.deliver = [](TSipOnaylama& box) { box.UstNo->SetText("77"); };
    form.Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    user.Confirm();
    user.Tell();
    // Invoice and waybill have the same number as the order, and still neither is tied to the
    // other: update_kodu is empty in both.
    Expect("both",
        "select string_agg(ftirsip,',' order by ftirsip) from fatuirs where fatirs_no='000000000000077' and "
        "update_kodu is null",
        "1,3");
    TGnlFatFrm& invoice = user.Open(1);
    invoice.Key(VK_F8);  // leaves the orders
    ProcessMessages();
    CHECK(invoice.SayfaKontrol->ActivePage() == invoice.UstTS && invoice.ActiveControl() == invoice.CariKod);

    Parameter("fat_siparis_takibi='H'");
    TSampleDocument slip(afAmbarC);
    slip.Head("0000000000000L2");
    slip.Line("STK-001", 1, 100);
    CHECK(slip.Save() || slip.Tell());
    TGnlFatFrm& transfer = user.Open(11);
    transfer.Key(VK_F8);
    ProcessMessages();
    // L1 was the transfer in OtherWays and L2 is the warehouse slip above, so the number proposed
    // for the next transfer is L3.
    CHECK(transfer.Numara->Text() == "0000000000000L3");
    user.Tell();
}

// Of ten parcels that were ordered four go first, then the rest: each with what it holds, also when it is corrected.
static void ParcelsInParts(TUser& user)
{
    // A parcel line is marked with -1 in l_yedek9 and counts its pieces in sthar_gcmik2. The lines
    // of its contents hold the key of their parcel line there and count in sthar_gcmik.
    const auto goods = [](const char* number, const char* expected) {
        Expect(number,
            QString("select string_agg(trim_scale(case l_yedek9 when -1 then sthar_gcmik2 else sthar_gcmik end)::text,"
                    " ' ' order by sira) from sthar where fisno like '%%1'")
                .arg(number),
            expected);
    };
    const auto delivered = [](const char* expected) {
        Expect("delivered",
            "select string_agg(trim_scale(firma_dovtut)::text, ' ' order by sira) from sipatra where fisno like '%V30'",
            expected);
    };
    user.Open(7);
    user.Header("V30");
    user.Enter("Kod", "KOLI\n");
    user.Enter("Miktar2", "10\n");
    user.Enter("Fiyat", "100\n");
    user.Confirm();
    // A parcel holds two of one thing and three of another, so 4 parcels give 4 8 12. Where
    // nothing is typed the dialog keeps what is open: 6 parcels, 6 12 18.
    for (const auto& [number, typed, held] : {std::tuple("V10", "4", "4 8 12"), {"V20", "", "6 12 18"}}) {
        TGnlFatFrm& form = user.Open(3);
        user.Enter("SiparisNumarasi", "V30\n");
        user.deliver = [&](TSipOnaylama& box) {
            box.UstNo->SetText(number);
            TKorvanCxGrid& grid = *box.SipKalemListesi;
            TGridCol* const quantity = grid.View().FindCol("Miktar");
            grid.FocusRow(0);
            box.SetActiveControl(box.SipKalemListesi);
            grid.FocusCol(quantity);
            if (!*typed)
                return;
            CHECK(grid.BeginEdit(quantity));
            box.ActiveControl()->SetText(typed);
            grid.EndEdit(true);
        };
        form.Siparisler->SipAktarBtn->Click();
        ProcessMessages();
        user.Confirm();
        user.told.clear();
        goods(number, held);
    }
    delivered("10 20 30");
    // As it was saved until the held goods followed their parcel. An update mends it.
    Run("update tblsthar held set l_yedek9 = ordered.inckeyno from tblsipatra ordered where ordered.fisno like '%V30'"
        " and ordered.l_yedek9 = -1 and held.l_yedek9 > 0 and held.fisno like '%V20'");
    // Before this the contents of V20 point to the parcel line of the order and not to that of
    // their own waybill. The correction below finds them again just if the script has mended that.
    Run(ReadWholeFile(SuiteFolder() + "schema/company/9_parcels_of_orders.sql"));
    user.Open(3);
    user.Enter("SipAktarBtn", "\n");
    user.Enter("Numara", "V20\n");
    user.Enter("Kod");
    CHECK(user.Form().KalemGetir(0, true));
    user.Enter("Miktar2", "5\n");
    user.Enter("Kod");
    user.Confirm();
    user.told.clear();
    // With 5 parcels in place of 6 the contents follow to 10 and 15, and the order counts 4 + 5 =
    // 9 parcels as delivered.
    goods("V20", "5 10 15");
    delivered("9 18 27");

    Parameter("dep_sipno='E'");
    TGnlFatFrm& transfer = user.Open(11);
    user.Enter("SiparisNumarasi", "V30\n");
    user.deliver = [](TSipOnaylama& box) {
        box.UstNo->SetText("K4");
        box.girisdepokodu->SetText("2");
    };
    transfer.Siparisler->SipAktarBtn->Click();
    ProcessMessages();
    user.told.clear();
    // One parcel is left, with 2 and 3 pieces in it. The join shows that contents going out belong
    // to the parcel line going out, and those coming in to the one coming in.
    Expect("both sides of the last one",
        "select string_agg(concat(l.sthar_gckod, trim_scale(l.sthar_gcmik), p.sthar_gckod), ' ' order by l.sthar_gckod,"
        " l.sira) from sthar l join sthar p on p.inckeyno = l.l_yedek9 where l.fisno like '%K4'",
        "C2C C3C G2G G3G");
}

int main()
{
    // Without a buffer the lines printed so far are seen even if the program crashes.
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    {
        const SessionScope inForce(session);
        WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
        const ProgramScope invoices(1, 1);
        TUser user{*session};
        // Declared after the user, so it is destroyed before him and no answer is left that points
        // to him.
        const TPreparedAnswers answers(user.Answers());
        Chain(user);
        Parts(user);
        WholeWaybill(user);
        PickedLine(user);
        Closing(user);
        AddParcel(database.login());
        // The session has loaded its parameters already, so they are read again after the parcel
        // is added, and once more when karma_koli is switched off.
        session->ParamDoldur();
        ParcelsInParts(user);
        Run("update tblparam set karma_koli='H'");
        session->ParamDoldur();
        OtherWays(user);
        Purchases(user);
        Import(user);
        PostedWaybill(user);
        Instalments(user);
        TwoClerks(user);
        ShareOfFreight(user);
        SameNumbers(user);
    }
    // The block above has ended the answers and scopes that use the session before it is closed.
    // The number of failures is the exit code, so 0 means that all went well.
    InvoiceModule()->ModulKapat(session);
    return failures;
}
