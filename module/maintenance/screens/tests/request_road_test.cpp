// A failure on its screen: reported, approved into an order with the operations of its template, another one rejected.
#include "module/core/session/tests/as_program.h"
#include "module/core/sql/literals.h"
#include "module/entry/exports.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/maintenance/screens/request_form.h"
#include "module/ui/links/link_actions.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "platform/ui/tests/form_check.h"

static TfrmArizaTalep& Form() { return dynamic_cast<TfrmArizaTalep&>(*Screen().ActiveForm()); }

// Starts with an empty entry because last() needs a list that is not empty, and a check may come
// before anything has been told.
static QStringList told{""};  // to the user, the last one last

static void Press(TControl& button)
{
    try {
        Form().Click(button);
    } catch (const EKorvanWarning& refusal) {
        told += refusal.what();
    }
    ProcessMessages();
}

// The company asks for the shift, too.
static void AddOwnField()
{
    RunAsProgram("alter table tblfailureprequisitionek add vardiya varchar(20)");
    RunAsProgram("create or replace view failureprequisitionek as select * from tblfailureprequisitionek");
    Database().run("insert into tblurtyenialan (tip, alanadi, alantipi, baslik, componenttip, uzunluk)"
                   " values (2, 'VARDIYA', 1, 'Vardiya', 1, 20)");
    // Unlike on the order screen, the added field is mandatory here ('E' in the last column);
    // Report counts on the refusal that follows.
    Database().run("insert into tblurtyenialantablo (tabloadi, tip, alanadi, aktif, gostersirasi, zorunlu)"
                   " values ('TBLFAILUREPREQUISITIONEK', 2, 'VARDIYA', 'E', 1, 'E')");
}

// Saves twice: first with the button and no shift, which must be refused as "zorunlu", then with
// F5 once the shift is filled in. F5 does not go through Press, so a refusal is caught here as
// well. The caller checks how the second attempt ended.
static void Report(const char* machine, const char* worker, const char* plan)
{
    Form().Key(VK_F8);
    Form().edtMakine->SetText(machine);
    Form().edtPersonel->SetText(worker);
    Form().edtSablon->SetText(plan);
    Form().edtAciklama->SetText("Titriyor");
    Press(*Form().btnKaydet);
    CHECK(told.last().contains("zorunlu"));
    Form().pnlEk->FieldControl("VARDIYA")->SetText("Gece");
    try {
        Form().Key(VK_F5);
    } catch (const EKorvanWarning& refusal) {
        told += refusal.what();
    }
    ProcessMessages();
}

static void ReportAndDecide()
{
    for (const QString& fault : FormFaults(Form()))
        std::printf("%s\n", qPrintable(fault)), failures++;
    // No worker has the code YOK, so the request stays unsaved with the cursor in that field, and
    // is corrected below instead of being entered again.
    Report("TESTERE", "YOK", "yillik");
    CHECK(told.last().contains("Personel bulunamadı") && Form().ActiveControl() == Form().edtPersonel.get());
    Form().edtPersonel->SetText("B-01");
    Form().edtDepartman->SetText("üretim");
    Press(*Form().btnKaydet);
    // The name typed in small letters must be replaced by the spelling on record; the same holds
    // for the template, typed as "yillik" and read back as YILLIK.
    CHECK(Form().edtDepartman->Text() == u"Üretim");
    Press(*Form().btnYeni);
    Form().Click(*Form().grdTalep);  // back to the first one
    CHECK(Form().TALEPKODU->Text() == u"000000000000001" && Form().edtSablon->Text() == u"YILLIK");
    Report("testere", "b-01", "");
    CHECK(Form().grdTalep->RowCount() == 2 && Form().TALEPKODU->Text() == u"000000000000002");

    Form().edtAciklama->SetText("Duruyor");
    // The changed description has not been saved, so approval must be refused first.
    Press(*Form().btnOnayla);
    CHECK(told.last().contains("önce talebi kaydedin"));
    Press(*Form().btnKaydet);
    // Both requests are marked, so one press must make two orders.
    Form().grdTalep->MarkAll(true);
    Press(*Form().btnOnayla);
    // The left join keeps an order without operations, and count over its null key gives 0. The
    // second request, approved first, has no template and gives 0; the first one has YILLIK and
    // gives 2.
    Expect("operations of the orders",
        "select string_agg(n::text, ' ' order by belgeno) from (select o.belgeno, count(i.inckeyno) n from tblbkmtalep "
        "o"
        " left join emirislem_ekr i on i.emir_id = o.inckeyno where o.reftip = 7 group by 1) x",
        "0 2");  // the newest request comes first
    Form().edtKontrol->SetText("Gerek yok");
    Press(*Form().btnReddet);  // the one in the fields, which has no operations
    CHECK(Form().grdTalep->GetItem<TArizaTalepSatiri>(0)->Karar == u"Reddedildi");
    // A request that has been decided cannot be deleted, and the refusal must leave the reason in
    // its field.
    Press(*Form().btnSil);
    CHECK(told.last().contains("silinemez") && Form().edtKontrol->Text() == u"Gerek yok");
    // Approval after a rejection must also clear the reason that was given for rejecting.
    Press(*Form().btnOnayla);  // for another reason
    CHECK(Form().grdTalep->GetItem<TArizaTalepSatiri>(0)->Karar == u"Onaylandı" && Form().edtKontrol->Text().isEmpty());
    Press(*Form().btnListele);  // nothing waits any more
    CHECK(Form().grdTalep->RowCount() == 0 && !Form().btnOnayla->Enabled());
    // The form is closed so that the link in main has to open the screen itself.
    Form().Close();
    ProcessMessages();
}

int main()
{
    const db::TestDatabase database;
    const TModuleExports& module = *InvoiceModule();
    TBasisClass& session = *module.OpenSession({"demo", "demo"}, &database.login());
    module.InitDll(session);
    {
        const SessionScope inForce(&session);
        // Questions get yes and plain messages get OK; both are recorded.
        const TPreparedAnswers answers({.Question = [](const QString& text, int kind) {
            told += text;
            return IsQuestion(kind) ? int(mrYes) : int(mrOk);
        }});
        AddOwnField();
        CHECK(module.OpenModulProgram(session, 43, 22));
        ProcessMessages();
        ReportAndDecide();
        // A notice leads to its request, whatever became of it.
        TKorFormlinkFactory::GetKorLink(ActMakBkmTalepKayitlari, {"000000000000002"}).LinkExecute();
        ProcessMessages();
        CHECK(Form().TALEPKODU->Text() == u"000000000000002" && Form().edtAciklama->Text() == u"Duruyor");
        CHECK(Form().pnlEk->FieldControl("VARDIYA")->Text() == u"Gece");
        // More undecided requests than the grid will show: of 1200 only 1000 may appear, and the
        // label must say that they are the newest.
        Database().run("insert into tblfailureprequisition (sube_kodu, code, preqdate) select 0, 'X' || n, '2025-03-01'"
                       " from generate_series(1, 1200) n");
        // An empty range lifts the limit on dates, so that it cannot hide the inserted requests.
        Form().tarih.SetDates({});
        Form().cmbGoster->UserSelect(toKontrolEdilmedi);
        ProcessMessages();
        CHECK(Form().grdTalep->RowCount() == 1000 && Form().lblBilgi->Caption().contains("En yeni"));
        // No request has this number, as the inserted codes begin with X, so the link must end in
        // a message.
        TKorFormlinkFactory::GetKorLink(ActMakBkmTalepKayitlari, {"000000000000099"}).LinkExecute();
        ProcessMessages();
        CHECK(told.last().startsWith("000000000000099 numaralı arıza talebi bulunamadı"));
        module.CloseForms(session);
    }
    module.ModulKapat(&session);
    return failures;
}
