/*
 * Works a form of data controls as a user would, with focus, keys and clicks, and checks what
 * arrives in the record and on the screen. Edits are checked after the focus has moved on, since
 * leaving a control is what hands its value over. The second half runs the form's background
 * worker to a normal end, a cancelled one and a failed one, and finally frees the form during a
 * job. The probe form supplies the job and notes what the worker reports.
 */
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/memos.h"
#include "module/ui/controls/small_data_controls.h"
#include "module/ui/controls/variant_code.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

struct TProbeForm : TKorForm {
    TProbeForm() : TKorForm(nullptr, "ProbeForm") {}
    Own<TXQuery> Kayit{this, "Kayit"};
    // Stands before the controls because members are initialised in the order of declaration, and
    // several controls take it as their source.
    Own<TDataSource> Kaynak{this, "Kaynak"};
    Own<TKorBackgroundWorker> Isci{this, "Isci"};
    Ctl<TKorDBMemo> Not{this, "Not"};
    Ctl<TDBCheckListBox> Gunler{this, "Gunler", {.source = Kaynak, .field = "DAYS"}};
    Ctl<TDBDateTime> Tarih{this, "Tarih", {.source = Kaynak, .field = "DAY"}};
    Ctl<TDBDistCombo> Il{this, "Il", {.source = Kaynak, .field = "CITY"}};
    Ctl<TKorEdit> Stok{this, "Stok"};
    Ctl<TDBEsnekYap> YapKod{this, "YapKod", {.source = Kaynak, .field = "VARIANT"}};
    Ctl<TCRMSeperator> Baslik{this, "Baslik", {.text = "Ek bilgiler"}};
    Ctl<TPanel> Ek{this, "Ek"};
    void FormCreate(TComponent* sender) override
    {
        Baslik->SetOwnedPanel(Ek);
        // The order of the items is the order of the bits in DAYS: the first day counts 1, the
        // second 2, the third 4.
        Gunler->Items.SetText("Pzt\nSal\nÇar");
        Kayit->TableName = "TBLPROBE";
        Kayit->MasterFields.SetText("ID");
        Kayit->SQL.SetText("SELECT * FROM tblprobe");
        Kaynak->SetDataSet(Kayit);
        YapKod->SetStokKoduCtrl(Stok);
        TKorForm::FormCreate(sender);
    }
    // Runs on the worker's thread. It reports three steps, calls back into the form's thread and
    // notes its session's user, then ends as the flags say.
    void Work(TKorBackgroundWorker& worker)
    {
        for (int i = 1; i <= 3; i++)
            worker.ReportProgress(i);
        worker.Synchronize([this] { inHome = std::this_thread::get_id() == home; });
        // The job must have a session of its own, not the form's. Without one, or with the same
        // one, user becomes -1 and the check in main fails.
        user = CurrentSession() && CurrentSession() != session ? CurrentSession()->User() : -1;
        while (endless && !worker.CancellationPending())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        // Ending the loop is not enough: the job has to accept the cancellation for Complete to be
        // told of it.
        if (endless)
            worker.AcceptCancellation();
        if (fails)
            throw std::runtime_error("bozuldu");
    }
    // Collects the events in their order: "123." is a run that finished, "123x" one that was
    // cancelled.
    void Progress(TKorBackgroundWorker&, int percent) { heard += QString::number(percent); }
    void Complete(TKorBackgroundWorker&, bool cancelled) { heard += cancelled ? "x" : "."; }
    const std::thread::id home = std::this_thread::get_id();
    QString heard;
    int user = -1;
    // Plain flags without a lock, so main sets endless and fails only while no job is running.
    bool inHome = false, endless = false, fails = false;
};

int main()
{
    db::TestDatabase database;
    {
        auto setUp = db::Connect(database.login());
        setUp->set("k.sube", "0");
        setUp->run("CREATE TABLE tblprobe (id int PRIMARY KEY, days int, day timestamp, city varchar(20), variant "
                   "varchar(15))");
        setUp->run("INSERT INTO tblprobe VALUES (1, 5, '2026-02-05', 'İzmir', NULL), (2, 0, NULL, 'Ankara', NULL), (3, "
                   "0, NULL, 'İzmir', NULL)");
        setUp->run("INSERT INTO tblstsabit (stok_kodu, yapilandir) VALUES ('VAR1', 'E'), ('DUZ1', 'H')");
        // K1 belongs to VAR1 and B1 to VAR2. G1 names no stock and therefore fits VAR1 as well.
        setUp->run("INSERT INTO tblesnyapmas (yapkod, yapacik, yplndrstokkod) VALUES ('K1', 'Kırmızı', 'VAR1'), ('G1', "
                   "'Genel', NULL), ('B1', 'Başka', 'VAR2')");
    }
    auto company = std::make_shared<TG_VClass>();
    company->EsnekYap = true;
    TBasisClass session({.KorvanUserId = 1, .AdminKullanici = true, .AktifModulNo = 1}, company, {}, database.login());
    SessionScope inForce(&session);
    auto* form = TForm::New<TProbeForm>();
    form->Show();
    form->Kayit->Open();

    // The first record has DAYS 5, which is 1 + 4, so the first and third days are checked.
    CHECK(form->Gunler->Checked(0) && !form->Gunler->Checked(1) && form->Gunler->Checked(2)
        && form->Tarih->Date() == QDate(2026, 2, 5));
    form->Gunler->SetFocus();
    // Checking the second day adds 2, and 5 becomes 7 in the record once the focus moves to the
    // date.
    form->Gunler->UserCheck(1);
    form->Tarih->SetFocus();
    CHECK(form->Kayit->FieldByName("DAYS").AsInteger() == 7);
    form->Tarih->UserPick(QDate(2026, 3, 1).startOfDay());
    form->Il->SetFocus();
    CHECK(form->Kayit->FieldByName("DAY").AsDateTime().date() == QDate(2026, 3, 1));
    // Three records hold two different cities; the list shows each once and sorted.
    CHECK(form->Il->Items.Text().trimmed() == "Ankara\nİzmir");

    // Measured before the memo has the focus, as the height to which it must return.
    const int closed = form->Not->Height();  // a memo opens while it is written in
    form->Not->SetFocus();
    form->Not->InsertText("bir\niki");
    CHECK(form->Not->Height() == 3 * closed && form->Not->Hint() == "bir\niki");
    form->Il->SetFocus();
    CHECK(form->Not->Height() == closed);

    // Variants: only for a stock that has them, only codes that fit it.
    TDBEsnekYap& variant = *form->YapKod;
    form->Stok->SetFocus();
    // The tab leaves the field, and that makes the variant control look at the stock. DUZ1 has no
    // variants, so the control is disabled and its condition asks for records without a code.
    form->Type("DUZ1\t");
    CHECK(!variant.Enabled() && variant.GetYapKod().isEmpty()
        && variant.DBYapKod() == " ( YAPKOD IS NULL OR YAPKOD = '' ) ");
    form->Stok->SetFocus();
    form->Type("VAR1\t");
    CHECK(variant.Enabled());
    variant.dbeYapKod->SetFocus();
    CHECK_RAISES(EKorvanWarning, form->Type("B1\t"));  // another stock's
    CHECK(variant.dbeYapKod->Focused() && variant.edYapKodAcik->Text().isEmpty());
    // The refused B1 still stands in the field, so it is selected for K1 to replace it.
    variant.dbeYapKod->SelectAll();
    form->Type("K1\t");
    CHECK(!variant.dbeYapKod->Focused() && variant.edYapKodAcik->Text() == "Kırmızı"
        && variant.DBYapKod("Y") == " ( Y = 'K1' ) ");
    {
        // Answers the picker in place of a user while this block lasts: "genel" finds the row and
        // Enter takes it.
        TPreparedAnswers answers({.Form = [](TForm& picker) {
            picker.Type("genel\n");
            return true;
        }});
        static_cast<TRehberBtn*>(variant.FindComponent("rbYapKodlari"))->Click();
        CHECK(form->Kayit->FieldByName("VARIANT").AsString() == "G1");
    }

    form->Baslik->Click();  // folded away, also in the next form
    CHECK(!form->Ek->Visible());
    auto* next = TForm::New<TProbeForm>();
    CHECK(!next->Ek->Visible());
    next->Free();

    // The job reports to the thread that started it, ends when asked, and its error is told there.
    TKorBackgroundWorker& worker = *form->Isci;
    worker.OnWork = Method(form, &TProbeForm::Work);
    worker.OnWorkProgress = Method(form, &TProbeForm::Progress);
    worker.OnWorkComplete = Method(form, &TProbeForm::Complete);
    worker.Execute();
    // The job cannot have ended yet, as its Synchronize call needs this thread, which gets to it
    // in WaitFor. A second start is therefore refused, and so is a report from outside the job.
    CHECK_RAISES(std::logic_error, worker.Execute());
    CHECK_RAISES(std::logic_error, worker.ReportProgress(9));
    worker.WaitFor();
    CHECK(form->heard == "123." && form->inHome && form->user == 1 && !worker.IsWorking());
    form->endless = true;
    worker.Execute();
    // Cancel merely asks. The three steps come before the job looks for the request, so they are
    // still heard ahead of the "x".
    worker.Cancel();
    worker.WaitFor();
    CHECK(form->heard == "123.123x" && worker.IsCancelled());
    form->endless = false;
    form->fails = true;
    worker.Execute();
    // An exception thrown in the job comes out of WaitFor, on the thread that waits.
    CHECK_RAISES(std::runtime_error, worker.WaitFor());
    // fails is still set, so this job also throws after it has been told to stop, while the form
    // is being freed.
    form->endless = true;
    worker.Execute();
    form->Free();  // closing does not wait for ever
    return failures;
}
