// From the menus: an export waybill with its packing list, a delivery customer, and what stands beside lines.
#include "module/core/format/dates.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/dialogs/details/carbon_form.h"
#include "module/invoice/dialogs/details/line_details_form.h"
#include "module/invoice/dialogs/details/short_questions.h"
#include "module/invoice/dialogs/export/export_details_form.h"
#include "module/invoice/dialogs/export/export_type_dialog.h"
#include "module/invoice/dialogs/export/special_code_dialog.h"
#include "module/invoice/dialogs/lines/expiry_dialog.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/setup/delivery/delivery_customers.h"
#include "module/invoice/setup/delivery/loading_days.h"
#include "module/invoice/setup/export/export_definitions.h"
#include "module/ui/framework/modal.h"
#include "module/ui/import/tests/importing_user.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include "platform/system/loopback_server.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/tests/form_check.h"
#include <QFile>
#include <deque>

// Works the module's windows as a user does, by keys, clicks and menu commands, and then reads the
// tables back with SQL. TWindowUser holds a queue of acts: a window that opens takes the next one,
// and an act that is left over fails the command that should have opened its window. The roads
// share one database and run in the order given in main, so definitions, customers and settings
// left by one are what a later one finds. Stored documents are looked up by numbers filled with
// zeros to fifteen places.
static QString No(const QString& number) { return number.rightJustified(15, '0'); }

// A typing user who also answers the windows that a command opens. A form reference from Start()
// or Program() holds until the next of these calls, because both close the open invoice forms
// first.
struct TWindowUser : TTypingUser {
    using TAct = std::function<void(TForm&)>;
    std::deque<TAct> acts{};  // at the next windows, in turn
    // What a file dialog gives back; set it before the command or button that asks for a file.
    QString file{};

    // Wraps the answers of the base class and keeps a pointer to this user, so the prepared
    // answers must go before the user does. In main they are declared after him and therefore
    // destroyed first.
    TAnswers Answers()
    {
        TAnswers answers = TTypingUser::Answers();
        answers.Form = [this, listens = answers.Form](TForm& window) {
            // Without a queued act, or when the window has a memAciklama, the base class answers.
            // Such a window uses up no act, so a message in between does not shift the queue.
            if (acts.empty() || window.FindComponent("memAciklama"))
                return listens(window);
            // The act is taken off before it runs, since it may open a window itself: the packing
            // act in PackingList clicks a button whose window must already find the act after it.
            const TAct act = acts.front();
            acts.pop_front();
            for (const QString& fault : dynamic_cast<TfrmKorExcelImport*>(&window) ? QStringList() : FormFaults(window))
                std::printf("%s\n", qPrintable(fault)), failures++;
            act(window);
            // Keys that do not finish a window leave it without a result. Closing it then counts
            // as giving up, which ShortQuestions uses by leaving out the last Enter.
            if (!window.ModalResult)
                window.Close();
            return true;
        };
        // Takes whatever common dialog comes for a file dialog, without a check, so no other kind
        // may open while these answers are in force.
        answers.Dialog = [this](TCommonDialog& dialog) {
            return static_cast<TFileDialog&>(dialog).FileName = file, mrOk;
        };
        return answers;
    }
    // Runs a menu command of the open form with one act for each window expected, nested ones
    // included. The messages are cleared first, so an act can count those of this command alone.
    void Do(const char* command, std::deque<TAct> atWindows)
    {
        acts = std::move(atWindows);
        told.clear();
        // An act still in the queue means that a window did not open; the messages printed with it
        // usually tell why.
        if (!Form()->Menus->Run(command) || !acts.empty())
            std::printf("%s is not offered, or a window is missing: %s\n", command, qPrintable(told.join(' '))),
                failures++;
        ProcessMessages();
    }
    // Opens a new document, or the stored one of that number, for customer 120001. What was not
    // saved in an open form is given up.
    TGnlFatFrm& Start(TAltFat kind, const QString& stored = {})
    {
        CloseAll();
        TFormAcInfo request;
        request.GnlFatNo = stored.isEmpty() ? QString() : No(stored);
        request.CariKod = QString("120001");
        TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind, &request);
        ProcessMessages();
        return form;
    }
    void CloseAll()
    {
        // Messages are processed after each closing, so that the form is gone before Form() is
        // asked again.
        for (TGnlFatFrm* form; (form = Form()); ProcessMessages())
            form->CloseForm();
    }
    void Pick(int line)
    {
        Form()->Event([&] { Form()->KalemGetir(line, true); });
    }
    // Selects the page directly. The check catches a form that refuses to leave the lines, as a
    // later click on OK would then tell nothing about the document.
    void Totals()
    {
        Form()->Event([&] { Form()->SayfaKontrol->SelectPage(Form()->KayitTS); });
        ProcessMessages();
        CHECK(Form()->SayfaKontrol->ActivePage() == Form()->KayitTS);
    }
    // Expects the totals page to be open, so the roads call Totals() first.
    void Save()
    {
        Form()->Toplamlar->ToplamOKBtn->Click();
        ProcessMessages();
    }
    // Opens a program by its module and program number and takes the form that is then active. If
    // that is of another type, the cast to a reference throws.
    template <class F> F& Program(int module, int program)
    {
        CloseAll();
        InvoiceModule()->OpenModulProgram(session, module, program);
        ProcessMessages();
        return dynamic_cast<F&>(*Screen().ActiveForm());
    }
};

// Keeps the pointer and not a copy of the keys, so pass a literal. A "\n" is the Enter key, which
// moves on to the next field or confirms.
static TWindowUser::TAct Types(const char* keys)
{
    return [keys](TForm& window) { window.Type(keys); };
}
static TWindowUser::TAct Clicks(const char* button)
{
    return [button](TForm& window) { window.Click(*static_cast<TControl*>(window.FindComponent(button))); };
}
// Starts in the given field, but keys after an Enter go to the fields that follow: "VARIL\nÇelik
// varil\n" fills the code and then the name.
static void Fill(TWinControl& field, const char* keys)
{
    field.SetFocus();
    field.Form()->Type(keys);
}
static void Leave(TForm& form)
{
    form.Close();
    ProcessMessages();
}
// For settings that the module keeps in memory: after the update they are read again, otherwise
// the forms would go on with the old values.
static void Change(const char* statement)
{
    Run(statement);
    ForgetParamQueries();
    RefreshFatParams();
}
// True only for the given type of error. Another type passes through to the caller, and work that
// ends without an error gives false.
template <class Error> static bool Raises(const std::function<void()>& work)
{
    try {
        work();
    } catch (const Error&) {
        return true;
    }
    return false;
}

// Leaves the package VARIL and the payment type 7 behind, which PackingList and DeletedDefinitions
// need.
static void ExportDefinitions(TWindowUser& user)
{
    auto& packages = user.Program<TfrmPaketTanim>(1, 121);
    Fill(*packages.txtKod, "VARIL\nÇelik varil\n");
    // The mark is still empty: the cursor is sent to it and nothing is stored. After it is typed,
    // the same button stores the package.
    packages.Guard([&] { packages.Click(*packages.btnKaydet); });
    CHECK(packages.txtMarka->Focused() && Value("select count(*) from paketmas where paket_kodu='VARIL'") == "0");
    packages.Type("MARKA\n");
    packages.Event([&] { packages.cmbCins->UserSelect(0); });
    packages.Click(*packages.btnKaydet);
    Expect("package", "select s_yedek1 || s_yedek2 from paketmas where paket_kodu='VARIL'", "MARKA1A");
    Leave(packages);

    auto& payments = user.Program<TfrmOdemeAcik>(1, 122);
    Fill(*payments.ODEMETIP, "007\nVesaik\n");
    payments.cmbOdemeKodu->SetFocus();
    payments.Event([&] { payments.cmbOdemeKodu->UserSelect(9); });
    payments.Event([&] { payments.PgOdeme->SelectPage(payments.TsOdemeAcik); });
    payments.Type("Vesaik mukabili\nCash against documents\n");
    // No button was clicked: leaving the last field stores the description. The typed 007 is kept
    // as the number 7, and the entry at index 9, counted from 0, gives code 10.
    Expect("payment type",
        "select concat_ws(' ', t.odemetip, s_yedek1, aciken) from ihrodemetip t join ihrodemeacik a on "
        "a.odemetip=t.inckeyno",
        "7 10 Cash against documents");
    Leave(payments);
}

// Packs ten pieces of one line, lets two copies of the same list save one after the other, makes a
// save fail halfway, and renumbers the document. The same query reads the packing list after the
// first three steps.
static void PackingList(TWindowUser& user)
{
    const char* packed =
        "select string_agg(concat_ws(' ', gtip, paket_kodu, paket_no, konteyner_kodu, adet::float), ','"
        " order by inckeyno) from cekilist";
    TGnlFatFrm* form = &user.Start(afSIrs);
    user.Header("IHR000000000001");
    user.Enter("Tipi", "İhracat\n");
    user.Enter("IthIhr_tipi", "FOB\n");
    user.Line("STK-001", "10", "100");
    user.Line("STK-002", "4", "250");
    user.Pick(0);
    user.Do("GmrkTarifeKoduDeiiklii1", {Types("8471\n\n\n\n")});
    user.Pick(0);
    user.Do("DisTicKalemBilgileri1", {[](TForm& window) {
        window.Type("Vida");
        Clicks("btnTamam")(window);
    }});
    user.Totals();
    user.Do("hracatBilgileri1",
        {[&](TForm& window) {
             auto& details = dynamic_cast<TfrmIhracatEfat&>(window);
             Fill(*details.txtOdemeTipi, "99\n");
             CHECK(details.txtOdemeTipi->Focused());
             details.txtOdemeTipi->SetText("007");
             details.cboNakliyeTipi->SetItemIndex(4);
             for (const int line : {1, 0, 0}) {  // the second has no tariff code
                 details.cxgridKalemList->FocusGridRow(line);
                 details.Click(*details.btnPaketle);
             }
             CHECK(user.told.size() == 2);
         },
            Types("KOLI\n\n20DC\nC1\n4\n\n"), Types("VARIL\n2\n\n\n7\n\n")});
    user.Save();
    Expect("more than the line holds is not packed", packed, "8471 KOLI 0 20DC 4");
    Expect("details", "select sthar_gtip || ekbilgi1 from kalemdetay where sthar_gtip is not null", "8471Vida");

    form = &user.Start(afSIrs, "IHR000000000001");
    // Both are read from the same stored list before either is saved, as if two users had opened
    // it.
    TIhracatEfatObj mine(*form->GnlFat), theirs(*form->GnlFat);
    TIhracatCekiItem& carton = *mine.CekiItemList.at(0);
    CHECK(mine.EfatOdemeTip() == "10" && mine.NakliyeTipi == "4" && mine.GetPaketTypeCode("KOLI") == "CT");
    // Of 10 pieces 4 are packed, so 6 are open. The carton may grow to 4 + 6 = 10; 11 is refused,
    // and so is a negative quantity.
    CHECK(mine.KalemItemList[0]->Miktar == 6 && !mine.SetMiktar(carton, 11) && !mine.SetMiktar(carton, -1));
    // Each change fits its own copy: one adds 6 to the stored 4, the other raises the carton to
    // 10. Together they would pack 16, but the later save replaces the list, and one row of 10
    // remains.
    CHECK(theirs.SetMiktar(theirs.NewCekiItem(*theirs.KalemItemList[0]), 6) && mine.SetMiktar(carton, 10));
    theirs.SaveAndUpdate();
    mine.SaveAndUpdate();
    Expect("two users do not pack twice", packed, "8471 KOLI 0 20DC 10");

    mine.OdemeTipi = 1;
    // A package number of 99 characters makes the database refuse the save. The payment type
    // changed just before must not stay either: 7 is still stored, with the old packing list.
    carton.PaketNo = QString(99, 'x');
    CHECK(Raises<EKorDataBaseError>([&] { mine.SaveAndUpdate(); }));
    Expect("a failed save", QString("select odeme_sekli || ' ' || (%1) from ihrakredatif").arg(packed),
        "7 8471 KOLI 0 20DC 10");

    // The packing list has to move with the document: it is found under the new number, and no
    // dossier remains under the old one.
    TKeyChange renumbered{.number = QString("IHR000000000009")};
    CHECK(ChangeDocumentKey(*form->GnlFat, renumbered));
    CHECK(TIhracatEfatObj(*user.Start(afSIrs, "IHR000000000009").GnlFat).CekiItemList.size() == 1);
    Expect("one dossier", "select string_agg(dosyano, ',') from ihrdosyamas", QString("IHR000000000009"));
}

// Needs PackingList before it: KOLI and payment type 7 are in use there and can't be deleted,
// while VARIL was refused and is free.
static void DeletedDefinitions(TWindowUser& user)
{
    auto& packages = user.Program<TfrmPaketTanim>(1, 121);
    Fill(*packages.txtKod, "KOLI\n");
    CHECK(Raises<EKorvanWarning>([&] { packages.Click(*packages.btnSil); }));
    Fill(*packages.txtKod, "VARIL\n");
    packages.Click(*packages.btnSil);
    Expect("a package that was used stays", "select string_agg(paket_kodu, ',' order by paket_kodu) from paketmas",
        "KOLI,PALET");
    Leave(packages);

    auto& payments = user.Program<TfrmOdemeAcik>(1, 122);
    Fill(*payments.ODEMETIP, "7\n");
    CHECK(Raises<EKorvanWarning>([&] { payments.Click(*payments.btnSil); }));
    Fill(*payments.ODEMETIP, "2\n");
    payments.Event([&] { payments.PgOdeme->SelectPage(payments.TsOdemeAcik); });
    payments.Type("Bir\nOne\nİki\nTwo\n");
    payments.Click(*payments.btnAciklamaSil);
    // One description belongs to type 7 and two were typed for type 2; after one is deleted, 1 + 2
    // - 1 = 2 are left. Deleting type 2 then takes its last one along.
    Expect("one description is deleted", "select count(*) from ihrodemeacik", "2");
    payments.Event([&] { payments.PgOdeme->SelectPage(payments.TsOdemeTip); });
    payments.Click(*payments.btnSil);
    Expect("descriptions go with their type", "select string_agg(aciktr, ',') from ihrodemeacik", "Vesaik mukabili");
    Leave(payments);
}

// Each question is answered once properly and once or more so that it gives nothing: by no Enter
// at the end, by an unknown value, or by empty fields.
static void ShortQuestions(TWindowUser& user)
{
    user.acts = {Types("28022030\n"), Types("31022030")};
    // The operands run from left to right, in step with the two acts. The 31st of February is no
    // date and has no Enter after it, so the answer is today.
    CHECK(AskMiyadDate() == "28.02.2030" && AskMiyadDate() == DateText(Today()));
    for (const auto& [keys, plan] : {std::pair{"3TAKSIT\n", "3TAKSIT"}, {"3TAKSIT", ""}, {"NONE\n", ""}}) {
        user.acts = {Types(keys)};
        CHECK(OdemeKoduSor(nullptr) == plan);
    }
    user.acts = {Types("\n\n\n"), Types("\nREF\n\n")};
    CHECK(ShowModalForm<TIhrTipSecimi>(nullptr, true) == mrCancel);
    CHECK(ShowModalForm<TIhrTipSecimi>(nullptr, true) == mrOk);

    // An empty text is not accepted, and a text without Enter is given up with the window. In the
    // third case two empty Enters are refused first, and the window stays open for the text.
    for (const auto& [keys, text] : {std::pair{"\n\n", ""}, {"Numune", ""}, {"\n\nNumune\n\n", "Numune"}}) {
        const auto dialog = NewDialog<TfrmDescription>(nullptr);
        dialog->DescriptionRequired = true;
        user.acts = {Types(keys)};
        CHECK((dialog->ShowModal() == mrOk) == bool(*text) && dialog->Description == text);
    }

    const auto kinds = NewDialog<TfrmEfatOzelKod>(nullptr, nullptr);
    kinds->cmbIhrTip->SetItemIndex(3);
    user.acts = {Types("\n\n")};
    CHECK(kinds->ShowModal() == mrOk && kinds->EfatOzelKod == 704);
    const auto any = NewDialog<TfrmEfatOzelKod>(nullptr, &*user.Start(afSFat).GnlFat);
    user.acts = {Types("311\n\n")};
    CHECK(any->ShowModal() == mrOk && any->EfatOzelKod == 311);
}

// Fields that the company switches on, and the district that brings its city.
static void DeliveryCustomerExtras(TWindowUser& user)
{
    // The switches are set before the card is opened, because its extra fields are then looked up
    // by name.
    Change("update tblcariparam set baslik1='Rampa', baslik5='Kapı', grup_isimg='E'");
    auto& card = user.Program<TfrmTeslimCariPage>(5, 125);
    const auto field = [&](const char* name) -> TWinControl& {
        return dynamic_cast<TWinControl&>(*card.FindComponent(name));
    };
    Fill(*card.CARI_KOD, "T3\nÜçüncü\n");
    // Only the district is chosen; the city and the country in the stored row come with it.
    user.acts = {Types("Gebze\n")};
    card.Click(*static_cast<TControl*>(card.FindComponent("NRCariILCE")));
    card.Event([&] { card.pgTeslimCari->SelectPage(card.tsRapKod); });
    // DEPO is a new group, and with grup_isimg on, a window asks for its name.
    user.acts = {Types("Depolar\n")};
    Fill(field("GRUP_KODU"), "DEPO\n");
    card.Event([&] { card.pgTeslimCari->SelectPage(card.TsKullTnm); });
    Fill(field("KULL1N"), "2\nB\n");
    Expect("extras",
        "select concat_ws(' ', cari_ilce, cari_il, ulke_kodu, grup_isim, kull1n::float, kull1s, e.kayityapankul)"
        " from casabitteslim join casabitek e using (cari_kod) left join cagrup on grup_kod=grup_kodu where "
        "cari_kod='T3'",
        "Gebze Kocaeli TR Depolar 2 B DEMO");
    Fill(*card.CARI_KOD, "T3\n");
    Fill(*card.FAX, "123");
    card.Click(*card.btnKaydet);
    // The fax 123 is followed by the count of ordinary customers with this code: 0 gives "1230".
    Expect("changed, and no ordinary customer",
        "select fax || (select count(*) from casabit where cari_kod='T3') from casabitteslim where cari_kod='T3'",
        "1230");
    Leave(card);
}

// The code T'1 carries a quote through storing, reading, an invoice and a refused deletion, so a
// statement that does not escape it would fail here.
static void DeliveryCustomer(TWindowUser& user)
{
    auto& card = user.Program<TfrmTeslimCariPage>(5, 125);
    // 120001 is an ordinary customer. Its code is refused for a delivery customer: the field is
    // emptied and keeps the cursor.
    card.Type("120001\n");
    CHECK(card.CARI_KOD->Focused() && card.CARI_KOD->Text().isEmpty());
    card.Type("T'1\nGebze deposu\n");
    // The two coordinates are typed once with a point and once with a comma; both must arrive as
    // numbers, 40.8025 and 29.43.
    user.acts = {Types("40.8025\n29,43\nLiman yolu 5\n\n\n\n")};
    card.Click(*card.Adres_L);
    card.Click(*card.chkBagliCari);
    Fill(*card.txtBagliCari, "120001");
    card.Event([&] { card.pgTeslimCari->SelectPage(card.tsRapKod); });
    card.Type("YENI\n");
    card.TeslimatGunu__1->SetFocus();
    card.Event([&] { card.TeslimatGunu__1->UserSelect(3); });
    // The window opens when the Tab below leaves the field. Of the two days loaded, 9 is dropped
    // and 4 is stored with its hour.
    user.acts = {[](TForm& window) {
        auto& days = dynamic_cast<TfrmYukPer&>(window);
        days.XmlYukle("<EKBILGILER><GUN><DEGER>9</DEGER><SAAT>10:00</SAAT></GUN><GUN><DEGER>4</DEGER><SAAT>08:30</"
                      "SAAT></GUN></EKBILGILER>");
    }};
    card.Type("\t");
    card.Click(*card.btnKaydet);
    Expect("delivery customer",
        "select concat_ws(' ', isletme_kodu, cari_adres, baglicarikod, grup_kod, teslimat_periyod_tipi, "
        "teslimat_extrainfo,"
        " dextminlat::float, dextmaxlong::float) from casabitteslim join casabitek using (cari_kod)"
        " join cagrup on grup_kod=grup_kodu join adresmas on kod=cari_kod and kodtipi=1 where cari_kod='T''1'",
        "-3 Liman yolu 5 120001 YENI C "
        "<EKBILGILER><YUKLEMEGUNLERI><GUNLUK><GUN><DEGER>4</DEGER><SAAT>08:30</SAAT></GUN></GUNLUK>"
        "</YUKLEMEGUNLERI></EKBILGILER> 40.8025 29.43");
    Fill(*card.CARI_KOD, "T2\nİkinci\n");
    card.Click(*card.btnKaydet);
    Fill(*card.CARI_KOD, "T'1\n");
    CHECK(card.CARI_ISIM->Text() == "Gebze deposu" && card.TeslimatGunu__1->ItemIndex() == 3
        && card.Liste->DataRowCount() == 2);
    Leave(card);
    // It receives goods also where the lists show all customers together.
    TCariMas receiver;
    TXQuery q;
    // With the setting or without it, T2 is found when a delivery customer is asked for, and not
    // by the plain lookup.
    for (const bool apart : {false, true}) {
        apart ? WriteSetting("CARI", "TESLIMCARIGOSTERME", "E") : RemoveSetting("CARI", "TESLIMCARIGOSTERME");
        CHECK(CariBilgiGetir("T2", receiver, q, {.deliveryCustomer = true}) && receiver.Isim == "İkinci");
        CHECK(!CariBilgiGetir("T2", receiver, q));
    }

    Change("update tblsfatuprm set farkli_teslim_yeri='E'");
    WriteSetting("CARI", "TESLIMCARIGOSTERME", "1");
    user.Start(afSFat);
    user.Header("2");
    user.Enter("TesKod", "T'1\n");
    user.Line("STK-001", "1", "100");
    user.Totals();
    user.Save();
    Expect("chosen in an invoice", "select cari_kod2 from fatuirs where fatirs_no='" + No("2") + '\'', "T'1");
    user.Start(afSFat, "2");
    // This program opens beside the invoice and not as a question, so there is no act; it is
    // picked up as the active form.
    user.Do("eslimCariKayt1", {});
    auto& again = dynamic_cast<TfrmTeslimCariPage&>(*Screen().ActiveForm());
    CHECK(again.CARI_ISIM->Text() == "Gebze deposu");
    CHECK(Raises<EKorvanWarning>([&] { again.Click(*again.btnSil); }));
    // T2 gets an address of its own, so that the deletion has something to take along. "T'10" is
    // the remaining address T'1 followed by 0 rows of T2 in casabitek.
    Run("insert into tbladresmas (kodtipi, kod) values (1, 'T2')");
    Fill(*again.CARI_KOD, "T2\n");
    again.Click(*again.btnSil);
    Expect("one that no document names is deleted with its place",
        "select string_agg(kod, ',') || (select count(*) from casabitek where cari_kod='T2') from adresmas", "T'10");
    Leave(again);
    Change("update tblsfatuprm set farkli_teslim_yeri='H'");
}

// An address service that gives pictures: they are stored with the place.
static void AddressPictures()
{
    // The picture begins with a zero byte, so the length is given to QByteArray, which would
    // otherwise stop there. It also shows whether the bytes are cut on their way to the table.
    const TLoopbackHttp maps([](const THttpRequest& request) {
        return THttpReply{request.Url == "/gone" ? 404 : 200, {}, QByteArray("\0\xff", 2) + request.Url.toLatin1()};
    });
    struct THost : TComponent {
        using TComponent::TComponent;
        void Connect(TKorvanBaseDbConnection*& connection) { connection = &NeededSession().Connection(); }
    } host(nullptr);
    // Static, so that the function registered below can read it without a capture, and so that it
    // outlives this call.
    static TKorvanAdres found;
    RegisterExport<TShowAndGetKorvanMap>(GeoCodeLibrary, "ShowAndGetKorvanMap",
        [](TBasisClass&, bool, TKorvanAdres& address) { return address = found, true; });
    // The array starts out filled with zeros, which end the copied text; an address must therefore
    // be shorter than the array.
    const auto text = [](const QString& url) {
        TImageURL letters{};
        std::ranges::copy(url.toStdU16String(), letters.begin());
        return letters;
    };
    const auto save = [&](const QString& map, const QString& satellite) {
        found.HaritaURL = text(map);
        found.UyduURL = text(satellite);
        auto* frame = new TAdrInput(&host);
        frame->AddressCustomCode = 7;
        frame->OnGetADOConnection = Method(&host, &THost::Connect);
        frame->SetAddressDataCode("K1");
        frame->DoAction(naaShowMap);
        frame->SaveAddressInformation();
    };
    const char* stored =
        "select concat_ws(' ', encode(haritabmp,'hex'), encode(uydubmp,'hex')) from adresmas where kodtipi=10007";
    // The map arrives, but the satellite picture gives 404: the save raises a warning and writes
    // no row at all.
    CHECK(Raises<EKorvanWarning>([&] { save(maps.Url("/m"), maps.Url("/gone")); }));
    Expect("no half address", "select count(*) from adresmas where kodtipi=10007", "0");
    save(maps.Url("/m"), {});
    // 00 ff is the fixed start of the reply, and 2f 6d are the letters of "/m". concat_ws skips
    // nulls, so the picture without an address adds nothing.
    Expect("the map", stored, "00ff2f6d");
}

// Gives the statement, not the counts: details of drugs, labels and machines, in this order. It
// looks at the number alone and not at the kind of document, so a road needs different numbers for
// a waybill and its invoice.
static QString DetailCounts(const char* number)
{
    QStringList counts;
    for (const char* table : {"efatilacdetay", "idisdetay", "yattesvikdetay"})
        counts += QString("(select count(*) from %1 d join sthar l on l.inckeyno=d.refinckeyno where fisno='%2')")
                      .arg(table, No(number));
    return "select concat_ws(' ', " + counts.join(',') + ')';
}

static void ImportsFile(TWindowUser& user, TForm& window)
{
    auto& wizard = dynamic_cast<TfrmKorExcelImport&>(window);
    wizard.txtFileName->SetText(user.file);
    // At most six steps, so a wizard that refuses a page can't hold the test forever; it is then
    // closed without a result.
    for (int step = 0; step < 6 && !wizard.ModalResult; step++)
        PressNext(wizard);
}

static TGnlFatFrm& WithBox(TWindowUser& user, TAltFat kind, const char* number, const char* box, const char* stock)
{
    TGnlFatFrm& form = user.Start(kind);
    user.Header(number);
    form.Event([&] { static_cast<TCheckBox*>(form.FindComponent(box))->SetChecked(true); });
    user.Line(stock, "3", "100");
    user.Pick(0);
    return form;
}

static void Drugs(TWindowUser& user)
{
    QFile file(user.file = NewTempFile("pts.xml"));
    CHECK(file.open(QIODevice::WriteOnly));
    // GTIN 869 is the barcode that main gives to STK-003. Serial numbers 1 and 2 belong to it;
    // number 3 is of another product and must be left out.
    file.write("<t><carrier><productList GTIN='869' expirationDate='2028-03-31'><serialNumber>1</serialNumber>"
               "<serialNumber>2</serialNumber></productList><productList "
               "GTIN='7'><serialNumber>3</serialNumber></productList></carrier></t>");
    file.close();
    TGnlFatFrm& waybill = WithBox(user, afSIrs, "3", "chbIlac", "STK-003");
    user.Do("mnIlacDetayEkle1", {Clicks("btnTamam")});
    Expect("those of this stock",
        "select string_agg(sirano || ' ' || sonkultar::date, ',' order by inckeyno) from efatilacdetay",
        "1 2028-03-31,2 2028-03-31");
    user.Totals();
    waybill.IrsFat->FaturalastirBtn->Click();
    waybill.IrsFat->YenFatNo->SetText("4");
    waybill.IrsFat->IrsFatlastirBtn->Click();
    Expect("drugs follow to the invoice", DetailCounts("4"), "2 0 0");

    user.Start(afSFat, "4");
    user.Enter("Kod");
    user.Pick(0);
    user.Do("mnIlacDetayIzleSil1", {[](TForm& list) {
        Clicks("btnTumunuSec")(list);
        Clicks("btnTamam")(list);
    }});
    Expect("deleted", DetailCounts("4"), "0 0 0");

    user.file = WorkbookOf({"GTIN", InvoiceText(5782), InvoiceText(5785), InvoiceText(5784), InvoiceText(5783)},
        {{"869", "P1", "", "31.03.2028", "9"}, {"869", "P1", "", "31.03.2028", ""}});  // a drug needs its serial number
    user.Do("mnIlacDetayEkleExcel1", {[&](TForm& window) { ImportsFile(user, window); }});
    Expect("from a sheet",
        "select string_agg(concat_ws(' ', urunno, sirano, urettar, sonkultar::date), ',') from efatilacdetay where "
        "partino='P1'",
        "869 9 2028-03-31");
}

// Types labels, brings more from a sheet, and then deletes the line they belong to.
static void Labels(TWindowUser& user)
{
    TGnlFatFrm& form = WithBox(user, afSIrs, "5", "chbIdis", "STK-001");
    user.file = WorkbookOf({"Sevkiyat No", "Etiket No"}, {{"SE-7654321", "CD7654321"}, {"SE-1", "CD7654322"}});
    user.Do("mnIDISDetay",
        {[&](TForm& window) {
             auto& labels = dynamic_cast<TLineDetailsForm&>(window);
             // A11234567, one letter and eight digits, is refused and the cursor stays in the
             // field; two letters and seven digits are accepted below.
             labels.Type("SE-1234567\nA11234567\n");
             CHECK(user.told.size() == 1 && labels.Second->Focused());
             // With the first value pinned, the cursor returns to the second field: AB0000002 gets
             // SE-1234567 without typing it again. The small letters of ab1234567 are stored as
             // typed.
             labels.Event([&] { labels.PinFirst->SetChecked(true); });
             labels.Second->SetText("ab1234567");
             labels.Type("\nAB0000002\n");
             labels.Click(*labels.btnImportExcel);
         },
            [&](TForm& window) {
                ImportsFile(user, window);
                // The second row, with SE-1, must be marked as failed; the first one is stored all
                // the same, which makes three labels.
                CHECK(States(dynamic_cast<TfrmKorExcelImport&>(window)).endsWith('F'));
            }});
    Expect("labels", "select string_agg(sevkiyatno || etiketno, ',' order by inckeyno) from idisdetay",
        "SE-1234567ab1234567,SE-1234567AB0000002,SE-7654321CD7654321");

    // Made while the line still exists, like a window left open. After the deletion it must refuse
    // to add, or a label would stay without a line.
    const TLineDetails late(ShipmentRows, *form.GnlFat->FGnlKalemler.IlkKalem());
    form.Event([&] { form.KalemSilOlayi(0, *form.GnlFat->FGnlKalemler.IlkKalem()); });
    CHECK(Raises<EKorvanWarning>([&] { late.Add({{"SE-1234567", "AB1234567"}}); }));
    Expect("gone with the line", "select count(*) from idisdetay", "0");
}

static void MachinesAndDocumentDetails(TWindowUser& user)
{
    WithBox(user, afSFat, "6", "chbYatirimTesvik", "STK-002");
    user.Do("mnYatirimTesvik1", {[](TForm& window) {
        auto& machines = dynamic_cast<TLineDetailsForm&>(window);
        // Rows count from 0: M'1 without a serial number, M2 and M3. Row 1 becomes M22 and keeps
        // S2, row 2 is deleted, and M4 comes from the sheet afterwards.
        machines.Type("M'1\n\nM2\nS2\nM3\nS3\n");
        machines.Event([&] { machines.EditRow(1); });
        machines.Type("M22\n\n");
        machines.Event([&] { machines.EditRow(2); });
        machines.Click(*machines.btnDelete);
    }});
    user.file = WorkbookOf({"Makine ID", "Makine Sıra No"}, {{"M4", "S4"}});
    user.Do("mnYatirimTesvik1", {Clicks("btnImportExcel"), [&](TForm& window) { ImportsFile(user, window); }});
    user.Totals();
    user.Do("mnYatirimTesvikBilgi", {Types("123456\n05022026\n\n")});
    user.Do("mnKarbon", {[](TForm& window) {
        auto& carbon = dynamic_cast<TFrmKarAyHes&>(window);
        carbon.Type("\n2\n3\n");
        carbon.Event([&] { carbon.TUKETIMTIPI->UserSelect(ctHeatingFuel); });
        CHECK(carbon.YAKIT_TURU->Value() == "5" && carbon.BIRIM->Text() == "Lt");
        carbon.Type("\n\n100\n");
        // 336.1033 + 296.1 = 632.2033 kg, shown in tonnes with four decimals.
        CHECK(carbon.edtCO2->Text() == "0,6322");  // 336.1033 and 296.1 kg
        CHECK(carbon.grdMain->Cells(carbon.grdMain->FixedCols() + 1, 2) == "Fuel Oil");
    }});
    user.Save();

    TGnlFatFrm& form = user.Start(afSFat, "6");
    CHECK(form.GnlFat->Ek.EbelgeDetayJson == R"({"YTBNo":"123456","YTBTarih":"05.02.26"})");
    user.Enter("Kod");
    user.Totals();
    user.Do("KCBilgiGirii1", {Types("F1\n\n\n\nZ1\nS1\n\n")});
    user.Save();
    // The machines hang on the key of their line, so saving the document again must not lose that
    // link.
    Expect("machines outlive a correction",
        "select string_agg(concat_ws(' ', makineid, makinesirano), ',' order by d.inckeyno) from yattesvikdetay d"
        " join sthar l on l.inckeyno=d.refinckeyno",
        "M'1,M22 S2,M4 S4");
    TGnlFatFrm& saved = user.Start(afSFat, "6");
    CHECK(saved.GnlFat->Ek.OKCFisno == "F1" && saved.GnlFat->Ek.OKCSeriNo == "S1");
    saved.Key(VK_F7);
    ProcessMessages();
    // The two counts are added, so 0 means that both tables are empty.
    Expect("gone with the document",
        "select count(*) + (select count(*) from yattesvikdetay) from faturasurdurulebilirlik", "0");
}

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    {
        const SessionScope inForce(session);
        const ProgramScope invoices(1, 1);
        TWindowUser user{{*session}};
        const TPreparedAnswers answers(user.Answers());
        // The series of the number that PackingList types, IHR000000000001, has to be known
        // beforehand.
        Run("insert into tblefatseri (seri, c_yedek2) values ('IHR', 'I')");
        Change("update tblefatprm set efatenteg='E', ihracat='E'");
        ExportDefinitions(user);
        PackingList(user);
        DeletedDefinitions(user);
        // Switched off again, so that the roads below work with ordinary documents.
        Change("update tblefatprm set efatenteg='H', ihracat='H'");
        ShortQuestions(user);
        DeliveryCustomer(user);
        DeliveryCustomerExtras(user);
        AddressPictures();
        Run("update tblstsabit set barkod1='869' where stok_kodu='STK-003'");
        // Drugs uses STK-003 and the machines use STK-002, so these two get their own values;
        // STK-001, which carries the labels, gets 0.
        Run("update tblstsabitek set stokmevzuat=case stok_kodu when 'STK-003' then 7 when 'STK-002' then 9 else 0 "
            "end");
        Change("update tblsfatuprm set ilacfaturasi='E', yatirimtesvik='E', idisfaturasi='E', okcbilgi='E'");
        Drugs(user);
        Labels(user);
        MachinesAndDocumentDetails(user);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
