// The two posting programs as their user sees them: what they ask, what they show afterwards, and when they stay.
#include "module/core/format/dates.h"
#include "module/core/settings/param_rows.h"
#include "module/logistics/screens/warehouse/slip_posting_form.h"
#include "module/logistics/screens/warehouse/transfer_posting_form.h"
#include "module/reports/screens/tests/report_run.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

// Runs both posting forms against a test database and checks their messages, the written rows and
// whether the form is still there. Movements() lays down the goods that Slips() and Transfers()
// post, so it has to come first. Dialogs never wait for a user: main() installs a reply that adds
// each text to told and gives questions the value of answer. TwoUsers() leaves the forms aside and
// lets two threads post under one key.
static void Run(const char* sql) { Database().run(sql); }
static QStringList told;
static int answer = mrYes;

// Opens the program through the main form, as a user would. The result is null if the active form
// is of another class.
template <class F> static F* Open(int program)
{
    CHECK(TFaturaMainForm::Of(NeededSession()).Run(1, program));
    return dynamic_cast<F*>(Screen().ActiveForm());
}
template <class F> static QString Press(F* form, TControl& button)
{
    // Emptied first, so the result holds only what this click brought up, with several texts
    // joined by |. The messages are processed before it is returned, so that delayed work such as
    // closing has been done when the caller looks.
    told.clear();
    form->Guard([&] { button.Click(); });
    ProcessMessages();
    return told.join('|');
}

// One issue of 250 in March, and one transfer of 40 between two branches.
static void Movements()
{
    Run("insert into tblsubeler (sube_kodu,isletme_kodu,unvan,merkezmi,aktif) values (1,1,'Şube','H','E')");
    for (const std::string table : {"tblparam", "tblstmuhdetay", "tblkasamas"}) {
        // The copy in a temporary table lets the branch be changed without naming the columns. It
        // is dropped in each round because the next one uses the same name.
        Database().run("create temp table copied as select * from " + table + " where sube_kodu=0");
        Database().run("update copied set sube_kodu=1");
        Database().run("insert into " + table + " select * from copied");
        Run("drop table copied");
    }
    // The issue is worth 4 x 62.5 = 250. The transfer is worth 4 x 10 = 40 and has two rows under
    // the number D1: out of branch 0 with 'C' and into branch 1 with 'G'.
    Run("insert into tblsthar (sube_kodu, stok_kodu, fisno, sthar_tarih, sthar_gcmik, sthar_nf, sthar_iaf, "
        "sthar_gckod, "
        "sthar_ftirsip, sthar_htur, c_yedek6, sthar_sip_turu, muh_kodu, ekalan, depo_kodu) values "
        "(0,'STK-001','C1',date '2026-03-05',4,70,62.5,'C','8','C','X','M','770-01-010','OFIS',1),"
        "(0,'STK-001','D1',date '2026-03-09',4,10,0,'C','8','B',null,null,null,null,1),"
        "(1,'STK-001','D1',date '2026-03-09',4,10,0,'G','9','B',null,null,null,null,1)");
    Run("update tblparam set muhenteg=1, muhcevrimici=1");
    // The settings were changed behind the program's back, so the session and the cached parameter
    // queries have to read them again.
    NeededSession().ParamDoldur();
    ForgetParamQueries();
}

static void Slips()
{
    auto* form = Open<Tambar_muh>(21);
    CHECK(form->yilkodu->Text() + form->AYKODU->Text() == Today().addMonths(-1).toString("yyyyMM"));
    form->AYKODU->Clear();
    // NeedMonth sets the focus and throws, so the form stays where it is with the month active.
    CHECK(Press(form, *form->tamam) == "Ay girilmelidir." && form->ActiveControl() == form->AYKODU);
    form->AYKODU->SetText("13");
    CHECK(Press(form, *form->tamam) == "Ay 1 ile 12 arasında olmalıdır.");
    form->AYKODU->SetText("3");
    form->yilkodu->SetText("2026");
    CHECK(!form->ChbMamulParcalamaDahil->Enabled());
    form->Event([&] { form->fisno_kiril->SetChecked(true); });
    CHECK(form->ChbMamulParcalamaDahil->Enabled());
    // Ticking the box brought a notice too, but Press empties told, so only the text of the
    // posting is left.
    CHECK(Press(form, *form->tamam) == "İşlem tamamlandı.");
    auto* result = dynamic_cast<TRaporForm*>(Screen().ActiveForm());
    CHECK(result);
    if (!result)
        return;
    result->WaitForReport();
    // No day was given, so the voucher bears the last day of March, with 250,00 on both sides.
    CHECK_ROWS(ReportRows(*result, {1, 2, 4, 6, 7}), "2026|3|31.03.2026|250,00|250,00");
    result->Close();

    // The period is posted: it is asked about, and closed once its month was handed in.
    CHECK(form->Caption().endsWith("Muhasebeleşmiş") && form->tamam->Enabled());
    // With No the posting must stop after the question. Yes is put back for the tests that follow.
    answer = mrNo;
    CHECK(Press(form, *form->tamam) == "Bu dönemin muhasebe fişi var. Yeniden muhasebeleştirilsin mi?");
    answer = mrYes;
    Run("insert into tblbformmas (sira, edefterbelgekontrol) values (1, 'E')");
    Database().run("insert into korvan.tbledefter (sirket, isletme_kodu, sube_kodu, yil_kodu, ay_kodu) values "
                   "($1, 1, 0, 2026, 3)",
        {NeededSession().State().DatabaseName.toStdString()});
    ForgetParamQueries();
    // The tab leaves the field, and aykoduExit then renews the state, which is what closes the
    // button.
    form->Type("03\t");
    CHECK(!form->tamam->Enabled());
    Run("delete from tblbformmas");
    ForgetParamQueries();

    // Another month has nothing to post: the form has done its work.
    form->AYKODU->SetText("04");
    // form must not be used once it has closed; alive turns empty then and can still be asked.
    const TRef<TForm> alive(form);
    // Text set by the program fires no exit, so the button would still be closed from March.
    form->tamam->SetEnabled(true);
    CHECK(Press(form, *form->tamam).isEmpty() && !alive);
}

static void Transfers()
{
    auto* form = Open<TDepTransFrm>(54);
    CHECK(form->yilKod->Text() + form->Ay->Text() == Today().addMonths(-1).toString("yyyyMM"));
    form->yilKod->SetText("2026");
    form->Ay->SetText("3");
    const TRef<TForm> alive(form);
    // Without the account for the difference the form complains and stays. The month has been
    // padded to 03 all the same.
    CHECK(Press(form, *form->OKBtn).contains("Transfer Fark Hesabı") && alive);
    CHECK(form->Ay->Text() == "03");
    form->Muh->SetText("393-01-001");
    CHECK(Press(form, *form->OKBtn).isEmpty() && !alive);
    const auto lines = Database().run("select string_agg(sube_kodu||' '||hes_kod||' '||ba||' '||trim_scale(tutar),', ' "
                                      "order by fisno, sira) from tblmuhfis where entegrefkey like '%DEPTRANSMUH'");
    // Each branch gets a voucher of its own with two lines of 40. The giving branch has 153-01-001
    // with ba 2 and the receiving one has it with ba 1; 393-01-001 takes the other side in both.
    CHECK(*lines->text(0, 0) == "0 153-01-001 2 40, 0 393-01-001 1 40, 1 153-01-001 1 40, 1 393-01-001 2 40");
}

// Two users post the same month at once. The second waits for the first, and then is told; the month is posted once.
static void TwoUsers()
{
    const ProgramScope program(1, 21);
    // Two lines of -5 and 5, which add up to zero, dated in May so that they stay clear of the
    // March postings.
    const auto voucher = [] {
        std::vector<TPeriodPosting::TVoucher> vouchers(1);
        for (const auto& [account, amount] : {std::pair{"153-01-001", -5.0}, {"770-01-010", 5.0}}) {
            Enteg_rec line = NewPeriodLine(DateOf(2026, 5, 31));
            line.Kod = account;
            line.Tutar = amount;
            vouchers[0].Satirlar.push_back(line);
        }
        return vouchers;
    };
    std::atomic<bool> begun = false;
    std::unique_ptr<TCoreThread> other;
    // The second posting is started from inside the first one's callback, while the first is still
    // at work. begun is set right before the second calls Replace. The loop also ends when the
    // thread has finished, or it would spin for ever if the thread failed before setting begun.
    TPeriodPosting({"TWICE"}, {0}).Replace([&] {
        other = std::make_unique<TCoreThread>([&] {
            TPeriodPosting second({"TWICE"}, {0});
            begun = true;
            second.Replace(voucher);
        });
        while (!begun && !other->Finished())
            std::this_thread::yield();
        return voucher();
    });
    // Wait passes on what the thread threw: the second user is told by a warning.
    CHECK_RAISES(EKorvanWarning, other->Wait());
    // One voucher has two lines; four would mean that both users had posted.
    CHECK(*Database().run("select count(*)::text from tblmuhfis where entegrefkey='TWICE'")->text(0, 0) == "2");
}

int main()
{
    // Declared first and so destroyed last, after the session that works on it.
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Question = [](const QString& text, int kind) {
        told += text;
        return IsQuestion(kind) ? answer : int(mrOk);
    }});
    Movements();
    Slips();
    Transfers();
    TwoUsers();
    TFaturaMainForm::End(*session);
    // The number of failed checks is the exit code, so 0 means that they all passed.
    return failures;
}
