// Cheques and notes as a user types them, from the menu.
#include "module/banking/dialogs/cheques/completion_form.h"
#include "module/banking/dialogs/cheques/currency_dialog.h"
#include "module/banking/dialogs/cheques/movement_note.h"
#include "module/banking/dialogs/cheques/slip_entry.h"
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/dialogs/contracts/contract_form.h"
#include "module/banking/screens/open_items/tests/open_item_accounts.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/designs/design_library.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include <QScopeGuard>

// Opens the entry form for cheques (module 9) or notes (module 7) and works it as a user would:
// going from field to field, saving, deleting and completing slips. Most tests do so through
// TSlipUser, then compare the fields, the status bar, the messages in told and the stored rows.
// Windows that open on the way are answered by inDialog, which a test replaces before the step
// that opens them. Parameters are changed by SQL and must then be reloaded, since the program
// keeps them in memory. main() undoes the tables between tests, but not what is held in memory, so
// tests put that back themselves.
static void Run(const std::string& sql) { Database().run(sql); }

// A user with the entry form open. The constructor opens it from the menu and the destructor
// closes it if the test has not, so each test or case starts with a fresh form. Until a test sets
// its own inDialog, windows that come up are cancelled.
struct TSlipUser : TMenuUser {
    TRef<TMusGiris> form;
    explicit TSlipUser(int module)
    {
        inDialog = [](TForm& box) { box.ModalResult = mrCancel; };
        CHECK(TFaturaMainForm::Of(NeededSession()).Run(module, 3));
        ProcessMessages();
        form = &dynamic_cast<TMusGiris&>(*Screen().ActiveForm());
    }
    ~TSlipUser()
    {
        // form is a reference that a test may have emptied by closing the form, so it is asked
        // first.
        if (form)
            form->Close();
        ProcessMessages();
    }
    QString At() const { return Screen().ActiveForm()->ActiveControl()->Name(); }
    // Goes to the field and types the text there. Without a text it only goes there, which is
    // enough to set off what leaving the last field or entering this one does. A field that cannot
    // be reached is reported with the messages so far, and the test goes on.
    void Type(const char* field, const QString& text = {})
    {
        if (!TypeInto(field, text.toUtf8()))
            std::printf("no way to %s; at %s; told %s\n", field, qPrintable(At()), qPrintable(told.join('|'))),
                failures++;
        ProcessMessages();
    }
    // A post that is refused ends in EAbort, which is dropped here. Whether the record was saved
    // must therefore be read from the messages, the form or the table.
    void Save()
    {
        try {
            form->Event([&] { form->giriz_input->Post(); });
        } catch (const EAbort&) {
        }
        ProcessMessages();
    }
    void Delete()
    {
        try {
            form->Event([&] { form->giriz_input->Delete(); });
        } catch (const EAbort&) {
        }
        ProcessMessages();
    }
    // Enters one cheque or note, due the given number of days from today, and saves it. The
    // customer must be on the form already; from the second one on it is carried over.
    void Cheque(int days, const char* amount)
    {
        Type("vadetrh", DateText(Today().addDays(days)));
        Type("tutar", amount);
        Save();
    }
    // In these tests panel 1 holds the count of the slip, 3 its total, 5 the average days to the
    // due date and 7 the date they lead to.
    QString Panel(int i) const { return form->StatusBar1->Panel(i); }
};

static void ASlipOfThreeCheques()
{
    // The two customers get different salespersons, so that the rows show whether the correction
    // from 120002 to 120001 below took the salesperson along.
    Run("update tblcasabit set plasiyer_kodu = case cari_kod when '120001' then 'PL01' else 'PL02' end"
        " where cari_kod in ('120001', '120002')");
    Run("insert into tblcariplasiyer (plasiyer_kodu, plasiyer_aciklama) values ('PL01', 'Ayşe'), ('PL02', 'Ali')");
    // This switch lives in the session and not in a table, so undoing the test would not reset it.
    // The guard keeps a copy of the old value and puts it back after the form has been closed.
    QChar& salespersons = const_cast<TG_VClass&>(NeededSession().Company()).PlasiyerVar;
    const QScopeGuard before([&, was = salespersons] { salespersons = was; });
    salespersons = 'E';
    TSlipUser user(9);
    TMusGiris& form = *user.form;
    for (const QString& fault : FormFaults(form))
        std::printf("%s\n", qPrintable(fault)), failures++;
    CHECK(user.At() == "sc_alb_no" && form.sc_no->Text() == "A00000000000001" && form.nedtIBAN->Visible());
    user.Type("sc_verenk", "120002\n");  // the wrong customer
    form.Event([&] { form.sc_verenk->SetFocus(); });
    form.sc_verenk->SelectAll();
    user.Type("sc_verenk", "120001");
    user.Type("vadetrh", DateText(Today().addDays(10)));
    user.Type("Yeri", "0062/Garanti");
    user.Type("cekseri", "0099");
    CHECK(form.sc_verenk_ad->Text() == "Demo Müşteri A.Ş." && form.sc_aborclu->Text() == "Demo Müşteri A.Ş.");
    user.Type("tutar", "100");
    user.Save();
    // With the first cheque saved, the slip belongs to its customer, so the field is locked and
    // the next number is ready.
    CHECK(user.told.isEmpty() && form.sc_no->Text() == "A00000000000002" && !form.sc_verenk->Enabled());
    // The serial goes up by one and keeps its width, from 0099 to 0100.
    CHECK(form.cekseri->Text() == "0100" && form.Yeri->Text() == "0062/Garanti"
        && form.sc_verenk->Text() == "120001");  // as on the one before
    user.Cheque(10, "100");
    user.Cheque(31, "200");
    // 100 and 100 in 10 days, 200 in 31: 8200 / 400 = 20.5
    CHECK(user.Panel(1) == "3" && user.Panel(3) == "400,00" && user.Panel(5) == "21"
        && user.Panel(7) == DateText(Today().addDays(21)));
    // Each row joins the place P, the state B, the kind A and whether the payment date equals the
    // due date.
    Expect("stored",
        "select string_agg(sc_no||' '||sc_yeri||sc_sondur||as_c||(sc_odetrh=vadetrh)::text, ',' order by sc_no) from "
        "tblmcek",
        "A00000000000001 PBAtrue,A00000000000002 PBAtrue,A00000000000003 PBAtrue");
    Expect("whose collections", "select string_agg(distinct plasiyer_kodu, ',') from tblmcek", "PL01");

    // Back to the second one: its amount changes, and the form goes on to the third. A payment date of its own stays.
    Run("update tblmcek set sc_odetrh=vadetrh + interval '3 days', rapor_kodu='P', rap_kod='PARCA'");
    form.Event([&] { form.ScNoAc("A00000000000002"); });
    CHECK(form.edtSonIslem->Text() == "Giriş" && form.edtsonIslemTrh->Text() == DateText(Today()));
    user.Type("tutar", "150");
    user.Save();
    // The total is now 100 + 150 + 200. As a cheque follows on this slip, saving leads to that one
    // and not to a new record.
    CHECK(form.sc_no->Text() == "A00000000000003" && user.Panel(3) == "450,00");
    Expect("payment date", "select (sc_odetrh-vadetrh)::text from tblmcek where sc_no='A00000000000002'", "3 days");
    // A new record begun on a saved cheque is announced as an addition to the slip; giving it up
    // returns to the cheque it was begun from.
    form.Event([&] { form.giriz_input->Insert(); });
    user.Heard("Yeni kayıt bu bordroya eklenecek");
    form.Event([&] { form.giriz_input->Cancel(); });
    CHECK(form.sc_no->Text() == "A00000000000003");
    user.Delete();
    // Without the third cheque of 200, the total is 100 + 150, and the form stands on a new
    // record.
    CHECK(user.Panel(1) == "2" && user.Panel(3) == "250,00" && form.IsNew());
    CHECK(form.rapor_kodu->Text().isEmpty());  // that the slip was shared out is no trait of the next cheque

    // Who leaves now is asked: the slip is not posted.
    user.told.clear();
    form.Event([&] { form.Close(); });
    user.Heard("Bordro tamamlanmadan");
}

static void WhatIsRefused()
{
    // A slip that was entered at place 1. Typing 123 below is filled up to this number and must be
    // refused.
    Run("insert into tblmcek (sube_kodu, sc_no, sc_alb_no, girildigiyer) values (0, 'A00000000000050', "
        "'000000000000123', 1)");
    // A protested cheque of customer 120002 with the serial 77. It is the ground for two warnings
    // further down, one about the customer and one about the serial.
    Run("insert into tblmcek (sube_kodu, sc_no, sc_alb_no, girildigiyer, sc_verenk, sc_yeri, sc_sondur, cekseri)"
        " values (0, 'A00000000000051', 'A00000000000000', 2, '120002', 'P', 'P', '77')");
    TSlipUser user(9);
    TMusGiris& form = *user.form;
    // Types into a field, presses Enter and expects both the message and the focus still in that
    // field. The messages are cleared first, so an earlier one cannot pass for this one.
    const auto refused = [&](const char* field, const char* text, const char* words) {
        user.told.clear();
        user.Type(field, text);
        form.Type("\n");
        ProcessMessages();
        user.Heard(words);
        if (user.At() != field)
            std::printf("%s let go of the focus to %s\n", field, qPrintable(user.At())), failures++;
    };
    refused("sc_alb_no", "123", "başka bir giriş yerine ait");
    // After the refusal the field shows the number of the open slip again.
    CHECK(form.sc_alb_no->Text() == "A00000000000001");
    form.sc_alb_no->SelectAll();
    refused("sc_alb_no", "A99999999999999", "büyük olamaz");
    refused("sc_verenk", "yok", "tanımlı değil");
    // Set only now, on the customer that other tests enter without trouble, so the refusal can
    // come from this column alone.
    Run("update tblcasabit set c_yedek1='C' where cari_kod='120001'");
    form.sc_verenk->SelectAll();
    refused("sc_verenk", "120001", "120001 kodlu cari bu belge");
    form.sc_verenk->SelectAll();
    user.told.clear();
    user.Type("sc_verenk", "120002");
    // Going on to the next field makes the form check the customer. The focus gets through, so the
    // message was a warning and no refusal.
    user.Type("vadetrh");
    user.Heard("protestolu çeki var");  // he may still give cheques
    refused("vadetrh", "", "Bu alanı doldurun");
    user.told.clear();
    form.Event([&] { form.tutar->SetFocus(); });  // who was sent back from there is not sent there again
    ProcessMessages();
    // One message and no second: being sent back to the field must not set off its check again.
    CHECK(user.At() == "vadetrh" && user.told.size() == 1);
    user.told.clear();
    user.Save();
    user.Heard("Bu alanı doldurun");
    // Saving finds the same empty field, keeps the record new and leads the user to the field.
    CHECK(form.IsNew() && user.At() == "vadetrh");

    // Entered after it fell due: the user is warned once, and may save.
    refused("vadetrh", qPrintable(DateText(Today().addDays(-1))), "vade tarihinden sonra");
    // The serial is in use on the cheque inserted above. The warning comes on leaving the field
    // for the amount, and the save after it goes through.
    user.Type("cekseri", "77");
    user.Type("tutar", "5");
    user.Heard("başka bir çekte");
    user.Save();
    Expect("saved", "select trim_scale(tutar) from tblmcek where sc_no='A00000000000001'", "5");
}

static void ANoteThatWasEndorsed()
{
    TSlipUser user(7);
    TMusGiris& form = *user.form;
    CHECK(!form.c_numara->Visible() && !form.nedtIBAN->Visible() && form.sc_no->Text() == "S00000000000001");
    user.Type("sc_verenk", "120001\n");
    // Choosing the second kind says that the note was passed on: the giver moves to ciro_eden, and
    // the debtor becomes empty and open for typing. With the first kind the debtor follows the
    // giver.
    form.Event([&] { form.as_c->UserSelect(1); });
    CHECK(form.sc_aborclu->Enabled() && form.sc_aborclu->Text().isEmpty()
        && form.ciro_eden->Text() == "Demo Müşteri A.Ş.");
    user.Type("sc_aborclu", "120002");
    // The giver is changed and changed back. Had either step copied the giver into the debtor
    // again, the name expected below would be lost.
    for (const char* giver : {"120002\n", "120001\n"}) {  // who gave it is put right; who owes it stays
        form.Event([&] { form.sc_verenk->SetFocus(); });
        form.sc_verenk->SelectAll();
        form.Type(giver);
    }
    user.Cheque(30, "1000");
    Expect("note", "select as_c||' '||sc_aborclu from tblmsen", "C Deneme Ticaret Ltd. Şti.");

    // Giving the next one up leads back to the last one; one that a collection took stays as it is.
    form.Event([&] { form.giriz_input->Cancel(); });
    ProcessMessages();
    CHECK(form.sc_no->Text() == "S00000000000001" && form.tutar->Enabled());
    // The collection refers to the note by its number. The note is opened again afterwards, as the
    // lock is checked on a freshly opened record.
    Run("insert into tbltahsilat (sube_kodu, tahtip, sozkodu) values (0, 3, 'S00000000000001')");
    form.Event([&] { form.ScNoAc("S00000000000001"); });
    CHECK(!form.tutar->Enabled());
    user.told.clear();
    user.Delete();
    user.Heard("silinemez");
}

static void AnotherUserTookTheNumbers()
{
    TSlipUser user(9);
    user.Type("sc_verenk", "120001");
    // The form was opened with number 1 proposed. This stores a cheque from another place under
    // the same slip and cheque number before the form saves its own.
    CekSenetEkle(9,
        {{"SC_ALB_NO", "A00000000000001"}, {"SC_VERENK", "120002"}, {"SC_GIRTRH", Today()}, {"TUTAR", 1},
            {"GIRILDIGIYER", 2}},
        "A00000000000001");
    user.told.clear();
    user.Cheque(10, "100");
    user.Heard("Bordro numarası A00000000000001 başka bir kullanıcı tarafından alındı; yerine A00000000000002");
    // The form goes on with the slip it has moved to, and counts its own cheque there but not the
    // other user's.
    CHECK(user.form->AcikBordro() == "A00000000000002" && user.Panel(1) == "1");
}

// The road of a slip to its end: posted, corrected and posted again, cancelled.
static void CompletedAndCancelled()
{
    // Taken before the form opens, to compare with once everything is cancelled.
    const TState before = Tables();
    TSlipUser user(9);
    TMusGiris& form = *user.form;
    // Confirms the completion window. It is set only around the completions; in between, windows
    // are cancelled.
    const auto agree = [](TForm& box) { box.Click(*dynamic_cast<Tbortam&>(box).tamam); };
    user.Type("sc_verenk", "120001");
    user.Cheque(10, "100");
    user.Type("vadetrh", DateText(Today().addDays(20)));
    user.Type("tutar", "50");  // not saved yet: it belongs to the slip all the same
    user.inDialog = agree;
    const QString credits = "select string_agg(trim_scale(alacak)::text, ' ' order by belge_no) from tblcahar where "
                            "ent_ref_key like '09A%'";
    // The 50 still stand unsaved in the form. Completing must save them first, or only the 100
    // would be posted.
    form.Click(*form.bordro_bitir);
    ProcessMessages();
    user.Heard("Bordro tamamlandı");
    Expect("posted", credits, "100 50");
    // After completion the form stands on the next slip, empty and with the customer open for
    // typing again.
    CHECK(form.sc_alb_no->Text() == "A00000000000002" && form.sc_verenk->Enabled() && user.Panel(1) == "0");

    user.inDialog = [](TForm& box) { box.ModalResult = mrCancel; };
    form.Event([&] { form.ScNoAc("A00000000000002"); });
    // A cheque of a completed slip is changed. The account still has the old 50 until the slip is
    // completed once more.
    user.Type("tutar", "70");
    user.Save();
    user.inDialog = agree;
    form.Click(*form.bordro_bitir);
    ProcessMessages();
    user.Heard("daha önce tamamlanmış");
    // The second completion replaces the first posting. If it only added to it, there would be
    // four credits.
    Expect("posted again", credits, "100 70");

    user.inDialog = [](TForm& box) { box.ModalResult = mrCancel; };
    // Deleting the first of the two leaves the slip standing; deleting the other empties it, which
    // is announced and takes back its postings.
    for (const char* number : {"A00000000000002", "A00000000000001"}) {
        form.Event([&] { form.ScNoAc(number); });
        user.Delete();
    }
    user.Heard("son kayıt siliniyor");
    CHECK(form.IsNew() && form.sc_alb_no->Text() == "A00000000000002");
    // tblmcekno is left out of the comparison: the form goes on to slip 2 and does not offer 1
    // again.
    ExpectSame("cancelled", before, [](const std::string& table) { return table == "tblmcekno"; });
}

// A cheque is a payment: who owes something may give it under his contract, and it goes to a project that exists.
static void ContractAndProject()
{
    AddOpenItemCustomers();
    // Makes cheques ask for a contract. Customer 120202 gets a debt of 5 under contract 2001,
    // which must not bring up the message about a debit balance.
    WriteSetting("CEKSENET", "BAGLANTI_CEKNO", "E");
    Run("update tblbaglanti set alishesapkodu='340', chbakkontrol1='E' where baglantino=2001; update tblparam set "
        "yedek11='E';"
        "insert into tblcahar (cari_kod, baglanti_no, borc, alacak) values ('120202', 2001, 5, 0);"
        "insert into tblproje (proje_kodu, tur) values ('X1', 'M')");
    // Reads the changed parameters into the session; the form would otherwise go by the old ones.
    NeededSession().ParamDoldur();
    TSlipUser user(9);
    TMusGiris& form = *user.form;
    user.inDialog = [](TForm& box) {
        // The list of contracts is answered by choosing row 1 with Enter; other windows are
        // cancelled.
        if (auto* contracts = dynamic_cast<TBaglantiFrm*>(&box)) {
            contracts->BaglantiListesi->SetRow(1);
            contracts->Type("\n");
        } else
            box.ModalResult = mrCancel;
    };
    user.Type("sc_verenk", "120202");
    user.Type("vadetrh", DateText(Today().addDays(10)));
    CHECK(!user.told.join("").contains("borç bakiyesi"));
    // The unknown project must keep the cheque from being saved. The second pass corrects the same
    // record and saves it, so the count goes from 0 to 1.
    for (const auto& [project, saved] : {std::pair("YOKKI", "0"), {"X1", "1"}}) {
        form.Event([&] {
            form.giriz_input->FieldByName("TUTAR").Set(100);
            form.giriz_input->FieldByName("PROJE_KODU").Set(project);
        });
        user.Save();
        Expect(project, "select count(*) from tblmcek", saved);
    }
    Expect("contract", "select yedek9 from tblmcek", "2001");
    // Undoing the test resets the tables only, so the session must read the old values again
    // before the next test.
    RemoveSetting("CEKSENET", "BAGLANTI_CEKNO");
    Run("update tblparam set yedek11='H'");
    NeededSession().ParamDoldur();
}

// In the middle of a collection: the form is a window of its own, and its slip is completed with the save.
static void ForACollection()
{
    TMenuUser user;
    QStringList opened;
    // Called once for each window, also while an earlier call is still running: the click on
    // bordro_bitir opens the completion window from inside the call that fills in the note.
    user.inDialog = [&](TForm& box) {
        opened += box.ClassName();
        if (auto* completion = dynamic_cast<Tbortam*>(&box))
            return void(box.Click(*completion->tamam));
        auto* form = dynamic_cast<TMusGiris*>(&box);
        if (!form)
            return void(box.ModalResult = mrCancel);
        CHECK(form->sc_verenk->Text() == "120001" && form->sc_aborclu->Text() == "Demo Müşteri A.Ş.");
        // The values go straight into the record and are not saved here. Completing has to save
        // the note itself.
        form->Event([&] {
            form->giriz_input->FieldByName("VADETRH").Set(Today().addDays(10));
            form->giriz_input->FieldByName("TUTAR").Set(250);
        });
        form->Click(*form->bordro_bitir);
        ProcessMessages();
    };
    // The caller gets the number of the new note back, once the form has closed.
    CHECK(TahsilCekSenetGiris(7, "120001", {}, {}) == "S00000000000001");
    Expect("credited", "select trim_scale(alacak) from tblcahar where ent_ref_key like '07A%'", "250");
}

// On the company's own forms a note is printed as soon as it is saved. A printer that fails takes nothing back.
static void ANoteIsPrintedAtOnce()
{
    // Static because the lambda below is turned into a plain function pointer by its plus sign and
    // so cannot capture anything.
    static QStringList printed;
    RegisterExport<TCekSenetBasim>(
        kChequeDesignLibrary, "CekSenetBasim",
        +[](TBasisClass&, int, const QString& table, int, const QString& number) {
            // Noted before the throw, so the failed second attempt counts as well.
            printed += table + ' ' + number;
            while (ProcessMessages()) {
            }  // as its window does
            if (printed.size() > 1)
                throw std::runtime_error("yazıcı kapalı");
            return true;
        });
    Run("update tblmsenpar set matbu_cek='E'");
    // Drops the remembered parameter rows, so that the form reads the value just written. The same
    // is done at the end for the tests that follow.
    ForgetParamQueries();
    TSlipUser user(7);
    user.Type("sc_verenk", "120001");
    user.Cheque(10, "100");
    CHECK(printed.join(',') == "MSEN S00000000000001" && user.told.isEmpty());
    user.Cheque(10, "100");
    user.Heard("yazıcı kapalı");
    // The second note is on the slip although its printing failed: the save comes first and
    // stands.
    CHECK(user.Panel(1) == "2");
    ForgetParamQueries();
}

// Where the account shows each cheque, its description is asked for with the due date, and not after each refusal.
static void TheDescriptionIsAskedForOnce()
{
    Run("update tblmcekpar set sc_caridetay='E'");
    ForgetParamQueries();
    TSlipUser user(9);
    int asked = 0;
    user.inDialog = [&](TForm& box) {
        // Counts only the window for the description; it is cancelled like the others.
        asked += dynamic_cast<THarAcikForm*>(&box) != nullptr;
        box.ModalResult = mrCancel;
    };
    user.Type("sc_verenk", "120001");
    user.Type("vadetrh");
    user.form->Type("\n");
    ProcessMessages();
    user.Heard("Bu alanı doldurun");
    // The empty due date was refused and the focus came back to it, but the window did not open a
    // second time.
    CHECK(user.At() == "vadetrh" && asked == 1);
    user.Cheque(10, "100");
    user.Type("vadetrh");
    // The next cheque is a new record, so it asks again.
    CHECK(asked == 2);
    ForgetParamQueries();
}

// The amount of a new cheque, 100 at 40, is entered again. Its rate is that of the slip's day.
static void ForeignAmountsOfANewCheque()
{
    Run("update tblparam set doviz_takibi='E'; update tblcasabit set dovizlimi='E', doviz_tipi=case cari_kod"
        " when '120002' then 1 else 2 end where cari_kod in ('120002', '320001')");
    NeededSession().ParamDoldur();
    // Expected are currency, foreign amount and lira. In the second case the customer changes from
    // one in dollars to one in euros, and the cheque takes the new currency with its own rate: 100
    // at 49.20 are 4920. The third customer has lira, so the dollars chosen in the window must
    // survive the second round.
    const struct {
        const char *what, *first, *then, *expected;
        bool byEnter;
    } cases[] = {{"the same", "120002", "120002", "1 100 4000", true},
        {"a customer in euros", "120002", "320001", "2 100 4920", false},
        {"a customer in lira", "120001", "120001", "1 100 4000", true}};
    for (const auto& c : cases) {
        TSlipUser user(9);
        TMusGiris& form = *user.form;
        // In the cases with Enter the slip is dated yesterday, so that a window showing today's
        // date instead of the slip's would be noticed.
        const QDate day = Today().date().addDays(c.byEnter ? -1 : 0);
        user.Type("sc_giristrh", day.toString("dd.MM.yyyy"));
        // Enters the customer again and goes on to the amount. Arriving there opens the window for
        // the currency.
        const auto type = [&](const char* customer) {
            form.Event([&] { form.sc_verenk->SetFocus(); });
            form.sc_verenk->SelectAll();
            user.Type("sc_verenk", customer);
            user.Type("vadetrh", DateText(Today().addDays(10)));
            user.Type("tutar");
        };
        const auto answer = [&](const std::function<void(TDoviz_oku&)>& deed) {
            // The deed is copied into the callback, because the parameter it comes from is gone
            // when the window opens.
            user.inDialog = [deed](TForm& form) {
                if (auto* box = dynamic_cast<TDoviz_oku*>(&form))
                    deed(*box);
                else
                    form.ModalResult = mrCancel;
            };
        };
        answer([&](TDoviz_oku& box) {
            CHECK(box.Tarih->Date().date() == day);
            // The currency can be chosen only where the customer does not fix it, so 1 is typed
            // just for the customer in lira.
            if (box.doviz_tipi->Enabled())
                box.Type("1\n");
            box.kur->SetFloat(40);
            box.tutar->SetFloat(100);
            box.Click(*box.tamam);
        });
        type(c.first);
        answer([&](TDoviz_oku& box) {
            // Enter is pressed through the fields until the window closes, nine times at most so
            // that a window that never closes cannot hang the test. Nothing is typed, so passing
            // through must not alter the 100 or the 40.
            for (int i = 0; c.byEnter && i < 9 && box.ModalResult == mrNone; i++)
                box.Type("\n"), ProcessMessages();
            if (!c.byEnter)
                box.Click(*box.tamam);
        });
        type(c.then);
        const auto field = [&](const char* name) {
            return QString::number(form.giriz_input->FieldByName(name).AsFloat());
        };
        if (const QString found = field("DOVTIP") + ' ' + field("DOVTUT") + ' ' + field("TUTAR"); found != c.expected)
            std::printf("%s: %s\n", c.what, qPrintable(found)), failures++;
    }
    Run("update tblparam set doviz_takibi='H'");
    NeededSession().ParamDoldur();
}

// Each is saved from its amount by F5. The window for the currency opens once for each.
static void ThreeChequesInDollars()
{
    Run("update tblparam set doviz_takibi='E'; update tblcasabit set dovizlimi='E', doviz_tipi=1 where "
        "cari_kod='120002'");
    NeededSession().ParamDoldur();
    TSlipUser user(9);
    int asked = 0;
    user.inDialog = [&](TForm& window) {
        auto* box = dynamic_cast<TDoviz_oku*>(&window);
        if (!box)
            return void(window.ModalResult = mrCancel);
        box->kur->SetFloat(40);
        // Each opening gives 100 more than the last. A window that opened twice for one cheque
        // would shift the amounts as well as the count.
        box->tutar->SetFloat(100 * ++asked);
        box->Click(*box->tamam);
    };
    user.Type("sc_verenk", "120002");
    for (int i = 0; i < 3; i++) {
        user.Type("vadetrh", DateText(Today().addDays(10)));
        user.Type("tutar");
        // F5 is pressed while the focus is in the amount, so saving must not open the window
        // again.
        user.form->Key(VK_F5);
        ProcessMessages();
    }
    Expect("dollars", "select string_agg(trim_scale(dovtut)::text, ' ' order by sc_no) from tblmcek", "100 200 300");
    CHECK(asked == 3);
    Run("update tblparam set doviz_takibi='H'");
    NeededSession().ParamDoldur();
}

// A saved one is corrected in dollars, and then in lira. The slip is opened by its short number.
static void ForeignAmountOfASavedCheque()
{
    Run("update tblparam set doviz_takibi='E'; update tblcasabit set dovizlimi='E', doviz_tipi=1 where "
        "cari_kod='120002'");
    NeededSession().ParamDoldur();
    TSlipUser user(9);
    TMusGiris& form = *user.form;
    double dollars = 100;
    int asked = 0;
    user.inDialog = [&](TForm& window) {
        auto* box = dynamic_cast<TDoviz_oku*>(&window);
        if (!box)
            return void(window.ModalResult = mrCancel);
        // The rate is given only the first time. Later the window must bring the 40 along from the
        // saved cheque.
        if (!asked++)
            box->kur->SetFloat(40);
        box->tutar->SetFloat(dollars);
        box->Click(*box->tamam);
    };
    user.Type("sc_verenk", "120002");
    user.Type("vadetrh", DateText(Today().addDays(10)));
    user.Type("tutar");
    user.Save();
    const auto expect = [](const char* row) {
        Expect("dollars, lira and rate",
            "select concat_ws(' ', trim_scale(dovtut), trim_scale(tutar), trim_scale(kur)) from tblmcek", row);
    };
    expect("100 4000 40");
    // The callback holds this variable by reference, so the next window enters 50.
    dollars = 50;
    const auto open = [&] {
        form.Event([&] { form.sc_alb_no->SetFocus(); });
        form.sc_alb_no->SelectAll();
        // The short a1 is read as the full slip number, capital letter included.
        form.Type("a1\n");
        ProcessMessages();
        CHECK(form.AcikBordro() == "A00000000000001");
        form.Event([&] { form.ScNoAc("A00000000000001"); });
        user.Type("tutar");
    };
    open();
    user.Save();
    // 50 dollars at the 40 kept from before are 2000 lira.
    expect("50 2000 40");
    open();
    user.Type("tutar", "2100");
    user.Save();
    // Lira typed over the amount leave the 50 dollars alone and change the rate: 2100 / 50 = 42.
    expect("50 2100 42");
    // Once for the new cheque and once for each of the two corrections; more would be allowed
    // here.
    CHECK(asked >= 3);
    Run("update tblparam set doviz_takibi='H'");
    NeededSession().ParamDoldur();
}

int main()
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    for (const auto test :
        {ASlipOfThreeCheques, WhatIsRefused, ANoteThatWasEndorsed, AnotherUserTookTheNumbers, CompletedAndCancelled,
            ContractAndProject, ForACollection, ANoteIsPrintedAtOnce, ForeignAmountsOfANewCheque, ThreeChequesInDollars,
            ForeignAmountOfASavedCheque, TheDescriptionIsAskedForOnce}) {
        test();
        // Gives each test its numbers from 1 again.
        nothingStays.Undo();
    }
    // The main form, from which TSlipUser opens the entry form, is freed while its session is
    // still in force; the session ends only when main() returns.
    TFaturaMainForm::Of(*session).Free();
    return failures;
}
