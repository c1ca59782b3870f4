// An order from its first entry to its print, on its screen: operation, stocks, workers, slip, request, expenses.
#include "module/core/session/tests/as_program.h"
#include "module/core/sql/literals.h"
#include "module/entry/exports.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/maintenance/engine/printing.h"
#include "module/maintenance/screens/order_form.h"
#include "platform/system/suite_libraries.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "platform/ui/tests/form_check.h"

static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// The cast to a reference throws std::bad_cast when another form is active, so a test that has
// lost its screen stops here. The active form is asked for anew at each call.
static TfrmBakimEmri& Form() { return dynamic_cast<TfrmBakimEmri&>(*Screen().ActiveForm()); }

// Collects refusals caught in Press and, through the prepared answers in main, the texts of
// questions and messages. It starts empty because LeaveUntouched checks that nothing has been
// told.
static QStringList told;  // to the user, the last one last

// A refusal counts as an answer of the screen and goes into "told"; an exception of another type
// passes through and ends the test. Messages are processed afterwards, so work that the click has
// queued is done before the next check.
static void Press(TControl& button)
{
    try {
        Form().Click(button);
    } catch (const EKorvanWarning& refusal) {
        told += refusal.what();
    }
    ProcessMessages();
}

// Bearings and their fitting are bought from the company that has the contract for the saw.
static void Prepare()
{
    Run("insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) values ('730-91', 'Bakım', 'M', 'H', "
        "'H')");
    Run("insert into tblmasraf (mkod, aciklama, muhkod) values ('TESTERE', 'Panel testeresi', '730-91')");
    // Ties the machine to the expense code TESTERE, which the tests later type as the machine and
    // whose name the print must show.
    Run("update tblmrpmakine set masrafkodu = 'TESTERE' where inckeyno = 1");
    Run("update tblbkmsozmas set carikod = '120002'");
    TSampleDocument bought(afAFat);
    bought.Head("A00000000000077", "120002");
    // The price of 45 comes back in EnterOperation as the proposed price of STK-002, and the two
    // lines of this document are the two rows that BookExpense expects.
    bought.Line("STK-002", 12, 45);
    bought.Line("STK-004", 1, 250);
    // Tell runs only when Save has failed.
    CHECK(bought.Save() || bought.Tell());
}

// The company asks for the shift, too: by day, if nobody says otherwise.
static void AddOwnField()
{
    RunAsProgram("alter table tblbkmtalepek add vardiya varchar(20)");
    // PostgreSQL fixes the column list of a "select *" view when the view is made, so without this
    // the new column would be missing from it.
    RunAsProgram("create or replace view bkmtalepek as select * from tblbkmtalepek");
    Run("insert into tblurtyenialan (tip, alanadi, alantipi, baslik, componenttip, uzunluk, ondeger)"
        " values (2, 'VARDIYA', 1, 'Vardiya', 1, 20, 'Gündüz')");
    Run("insert into tblurtyenialantablo (tabloadi, tip, alanadi, aktif, gostersirasi, zorunlu)"
        " values ('TBLBKMTALEPEK', 2, 'VARDIYA', 'E', 1, 'H')");
}

// Has to run before the other steps, while "told" is still empty: a new order on an untouched
// screen must not raise a question. F6 then has to bring back the default of the added field,
// Gündüz, and not merely empty it.
static void LeaveUntouched()
{
    Press(*Form().btnYeni);
    CHECK(told.isEmpty());
    auto& shift = *Form().pnlEk->FieldControl("VARDIYA");
    shift.SetText("Gece");
    Form().Key(VK_F6);
    CHECK(shift.Text() == u"Gündüz");
}

static void EnterOrder()
{
    TfrmBakimEmri& form = Form();
    // Saved without a machine on purpose: the refusal must also put the cursor into the machine
    // field.
    Press(*form.btnKaydet);
    CHECK(told.last().contains("Makine seçilmedi") && form.ActiveControl() == form.edtMakine.get());
    form.edtMakine->SetText("TESTERE");
    form.edtPersonel->SetText("B-01");
    form.edtSablon->SetText("YILLIK");
    // The template takes effect when its field is left, so the cursor has to enter it and move on.
    form.FocusControl(form.edtSablon);
    form.FocusControl(form.edtEmirAciklama);  // the template stops the machine
    CHECK(form.chkDuruslu->Checked() && form.lblAdlar->Caption().contains("Yıllık bakım"));
    form.edtEmirAciklama->SetText("titriyor");
    Press(*form.btnKaydet);
    CHECK(form.BELGENO->Text() == u"000000000000001" && form.grdEmir->RowCount() == 1);
    // Nobody has typed an operation yet: both come from the template YILLIK.
    CHECK(form.grdIslem->RowCount() == 2 && form.grdPersonel->RowCount() == 1);
}

static void EnterOperation()
{
    TfrmBakimEmri& form = Form();
    form.pcEmir->SelectPage(form.tsIslem);
    Press(*form.btnIslemYeni);
    // A stock line belongs to an operation, so it is refused until the new operation has been
    // saved.
    Press(*form.btnStokKaydet);
    CHECK(told.last().contains("önce işlemi kaydedin"));
    form.edtIslem->SetText("DEGISIM");
    Press(*form.btnIslemKaydet);
    // The template brought operations 1 and 2, so this one gets number 3.
    CHECK(form.grdIslem->RowCount() == 3 && form.edtIslemSira->Text() == u"3");
    form.FocusControl(form.edtStok);
    form.edtStok->SetText("STK-002");
    form.edtMiktar->SetText("4");
    form.FocusControl(form.edtMiktar);
    CHECK(form.edtFiyat->AsFloat() == 45);  // what they cost
    form.edtFiyat->SetText("60");           // somebody knows better, and goes through the code again
    // Passing through the unchanged stock code must not fetch the price again: 60 has to survive,
    // not fall back to 45.
    form.FocusControl(form.edtStok);
    form.FocusControl(form.edtMiktar);
    CHECK(form.edtFiyat->AsFloat() == 60);
    form.edtFiyat->SetText("45");
    Press(*form.btnStokKaydet);
    form.edtStok->SetText("STK-004");
    form.cmbHareket->UserSelect(shtHizmetKaydi);
    form.edtMiktar->SetText("1");
    form.FocusControl(form.edtMiktar);
    form.Key(VK_F5);  // saves the line in which it is pressed
    ProcessMessages();
    // Leaving the worker field fetches the wage. B-01 is replaced by B-02 before anything is
    // saved, so the wage must change from 350 to 400 and the grid ends with one worker, not two.
    for (const auto& [worker, wage] : {std::pair{"B-01", 350}, {"B-02", 400}}) {  // corrected, with his wage
        form.FocusControl(form.edtIsci);
        form.edtIsci->SetText(worker);
        form.FocusControl(form.edtUcret);
        CHECK(form.edtUcret->AsFloat() == wage);
    }
    Press(*form.btnPersonelKaydet);
    CHECK(form.grdStok->RowCount() == 2 && form.grdPersonel->RowCount() == 1);
}

// F6 drops what was typed into the record in which the cursor stands, and nothing else.
static void DropWhatWasTyped()
{
    TfrmBakimEmri& form = Form();
    form.edtEmirAciklama->SetText("durdu");
    // Leaves unsaved text in three records on the operations page, besides the changed description
    // of the order itself.
    for (const auto& [field, typed] : {std::pair<TKorEdit*, const char*>{form.edtStok, "STK-001"},
             {form.edtIsci, "B-01"}, {form.edtIslemAck, "iki kişiyle"}}) {
        form.FocusControl(field);
        field->SetText(typed);
    }
    // Joins the four fields into one string, so that each comparison also shows whether F6 touched
    // a field that it should have left alone.
    const auto typed = [&] {
        return QStringList{
            form.edtStok->Text(), form.edtIsci->Text(), form.edtIslemAck->Text(), form.edtEmirAciklama->Text()}
            .join('/');
    };
    // Each step builds on the one before. From "STK-001/B-01/iki kişiyle/durdu", F6 in the worker
    // field removes only B-01, then the operation loses its note, then the order returns to its
    // saved "titriyor", and last the stock code goes.
    for (const auto& [field, left] : {std::pair<TKorEdit*, const char*>{form.edtIsci, "STK-001//iki kişiyle/durdu"},
             {form.edtIslemAck, "STK-001///durdu"}, {form.edtEmirAciklama, "STK-001///titriyor"},
             {form.edtStok, "///titriyor"}}) {
        // The order's description is on another page than the other three, so the page is selected
        // before the field gets the focus.
        form.pcEmir->SelectPage(field == form.edtEmirAciklama.get() ? form.tsEmir : form.tsIslem);
        form.FocusControl(field);
        form.Key(VK_F6);
        if (typed() != left)
            std::printf("F6 in %s leaves %s\n", qPrintable(field->Name()), qPrintable(typed())), failures++;
    }
}

static void MakeDocuments()
{
    TfrmBakimEmri& form = Form();
    form.grdStok->FocusGridRow(0);
    // The line was saved with 4. The slip must take the 5 that is only typed, without a press on
    // the save button of the line.
    form.edtMiktar->SetText("5");  // counts as it stands there
    Press(*form.btnCikis);
    CHECK(told.last().contains("Ambar çıkış fişi B00000000000001: 5"));
    Press(*form.btnTalep);
    CHECK(told.last().contains("Satın alma talebi B00000000000001"));
    // A second press must not issue the same stock again; the line already carries the number of
    // its slip, as the next check shows.
    Press(*form.btnCikis);
    CHECK(told.last().contains("depodan çıkacak bir şey yok"));
    CHECK(!form.grdStok->GetItem<TBakimStokSatiri>(0)->Belge.isEmpty());
}

static void BookExpense()
{
    TfrmBakimEmri& form = Form();
    form.pcEmir->SelectPage(form.tsMasraf);
    CHECK(form.grdMasraf->RowCount() == 2);
    if (TBakimMasrafSatiri* line = form.grdMasraf->GetItem<TBakimMasrafSatiri>(1))
        line->Secim = true;
    Press(*form.btnMasrafKaydet);
    Expect("booked", "select string_agg(fisno || ' ' || sira, ',') from tblmakbkmmasraffat", "A00000000000077 2");
}

// A notice tells of an order, also of a closed one.
static void FollowLink()
{
    Run("insert into tblbkmtalep (belgeno, durumu) values ('000000000000044', 0)");
    Form().TakeLinkValues(R"({"Controls": [{"Name": "BELGENO", "Value": "000000000000044"}]})");
    CHECK(Form().BELGENO->Text() == u"000000000000044" && Form().grdEmir->RowCount() == 2);
    Form().TakeLinkValues(R"({"Controls": [{"Name": "BELGENO", "Value": "000000000000001"}]})");
    // Deleted only after the screen has moved back to the first order, so that the last link names
    // an order that was there a moment ago and must be answered with a message.
    Run("delete from tblbkmtalep where belgeno = '000000000000044'");
    CHECK(Form().edtMakine->Text() == u"TESTERE");
    Form().TakeLinkValues(R"({"Controls": [{"Name": "BELGENO", "Value": "000000000000044"}]})");
    CHECK(told.last() == "000000000000044 bulunamadı.");
}

static void CloseAndPrint()
{
    TfrmBakimEmri& form = Form();
    form.pcEmir->SelectPage(form.tsIslem);
    Press(*form.btnIslemlerBitti);
    // Takes the slip number off the line behind the screen's back, so that STK-002 counts as not
    // issued and closing has to ask about it.
    Run("update tblbkmsbisstoktra set belgeno = null where stokkodu = 'STK-002'");
    form.edtStok->SetText("STK-004");  // was not taken either
    form.edtMiktar->SetText("2");
    Press(*form.btnKapat);
    // QStringList::contains compares whole entries, so the question must match word for word. It
    // names 2 for STK-004, which was typed but not saved; the prepared answer is yes, and the
    // order closes.
    CHECK(told.contains("Emrin şu stokları depodan çıkmadı:\nSTK-002: 5\nSTK-004: 2\nEmir yine de kapatılsın mı?"));
    CHECK(form.cmbDurum->ItemIndex() == bedrmKapandi && form.dtBitis->Checked());
    TBakimEmriKayitEngine engine;
    // FollowLink has removed its extra order, so the first entry of the list is the order under
    // test.
    engine.PrepareBakimEmriList();
    // The print function is looked up by name in the design library at run time, so that library
    // has to be there when the test runs.
    const auto print = GetModuleDLLProc<TDizaynBasimWithStream>(kDesignLibrary, "DizaynBasimWithStream");
    const QString page = print(
        NeededSession(), kMaintenanceDesigns, MaintenanceOrderDesignData(engine.BakimEmriList.at(0)));
    for (const char* text :
        {"000000000000001", "Panel testeresi", "titriyor", "Parça değişimi", "STK-002", "Selin Aydın"})
        if (!page.contains(text))
            std::printf("the print lacks %s\n", text), failures++;
    Press(*form.btnSil);
    // No order may be left, and NumberTakenMeanwhile relies on that when it expects the numbers 1
    // and 2.
    Expect("deleted", "select count(*) from tblbkmtalep", "0");
}

// Somebody else was offered the same number, and saved first.
static void NumberTakenMeanwhile()
{
    TfrmBakimEmri& form = Form();
    form.Key(VK_F6);
    // Takes the number that the form is showing, before the form saves. The other order keeps 1
    // and this one must be saved as 2, so the last digits read "1 2".
    Run(Sql("insert into tblbkmtalep (belgeno, durumu) values (%1, 1)", form.BELGENO->Text()));
    form.edtMakine->SetText("TESTERE");
    form.edtPersonel->SetText("B-01");
    Press(*form.btnKaydet);
    Expect("both", "select string_agg(right(belgeno, 1), ' ' order by belgeno) from tblbkmtalep", "1 2");
}

int main()
{
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        // Each question is recorded and answered with yes, so closing and deleting go ahead
        // without a user.
        const TPreparedAnswers answers({.Form = {}, .Question = [](const QString& text, int) {
                                            told += text;
                                            return int(mrYes);
                                        }});
        Prepare();
        AddOwnField();
        InvoiceModule()->OpenModulProgram(*session, 43, 4);
        ProcessMessages();
        const QStringList faults = FormFaults(Form());
        if (!faults.isEmpty())
            std::printf("%s\n", qPrintable(faults.join('\n'))), failures++;
        // The steps share one screen and one database, and each needs what the earlier ones left
        // behind, so their order cannot be changed freely.
        LeaveUntouched();
        EnterOrder();
        EnterOperation();
        DropWhatWasTyped();
        MakeDocuments();
        BookExpense();
        FollowLink();
        CloseAndPrint();
        NumberTakenMeanwhile();
        // The forms are closed while the session is still in force; the module is shut down after
        // that scope has ended.
        InvoiceModule()->CloseForms(*session);
    }
    InvoiceModule()->ModulKapat(session);
    // The exit code is the number of failures, so zero means success.
    return failures;
}
