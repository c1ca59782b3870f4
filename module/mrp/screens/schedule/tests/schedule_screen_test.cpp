// The screen of the master schedule, opened from the menu: planned, typed over, saved, opened again, handed on.
#include "module/entry/exports.h"
#include "module/mrp/engine/schedule/tests/schedule_company.h"
#include "module/mrp/rules/params/backups.h"
#include "module/mrp/screens/schedule/schedule_form.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "platform/ui/tests/form_check.h"
#include <future>

using namespace schedule_test;

// Monday of the current week: dayOfWeek runs from 1 to 7, so a Monday adds 0 days and a Sunday
// takes off 6.
static const QDate monday = QDate::currentDate().addDays(1 - QDate::currentDate().dayOfWeek());
static QString Day(int fromMonday) { return monday.addDays(fromMonday).toString(Qt::ISODate); }

// Plays the user: opens the form, presses its buttons and answers its questions with answer. The
// texts of questions, notices and warnings all end up in asked.
struct TPlanner {
    TBasisClass& session;
    QStringList asked{};
    int answer = mrYes;
    TPreparedAnswers answers{{.Form =
                                  [](TForm& box) {
                                      box.ModalResult = mrOk;
                                      return true;
                                  },
        .Question =
            [this](const QString& text, int kind) {
                asked += text;
                return IsQuestion(kind) ? answer : int(mrOk);
            },
        .Dialog = {}}};

    TfrmAnaUretimPlani& Open()
    {
        // Forms left from an earlier step go first, so that the active form below is the one just
        // opened.
        while (InvoiceModule()->CloseActiveModulForm(session))
            ProcessMessages();
        InvoiceModule()->OpenModulProgram(session, 30, 990);
        auto& form = dynamic_cast<TfrmAnaUretimPlani&>(*Screen().ActiveForm());
        Wait(form);
        for (const QString& fault : FormFaults(form))
            std::printf("%s\n", qPrintable(fault)), failures++;
        return form;
    }
    void Wait(TPlanningForm& form) const
    {
        // Messages are handled at least once, even if nothing runs yet. A warning thrown out of
        // the loop is noted and the waiting goes on until the form's work has ended.
        do
            try {
                ProcessMessages();
            } catch (const EKorvanWarning& told) {  // as the program's loop shows it
                const_cast<TPlanner*>(this)->asked += QString::fromUtf8(told.what());
            }
        while (form.IsRunning());
    }
    void Press(TPlanningForm& form, TControl& button)
    {
        // Cleared first, so that afterwards asked holds just what this press brought up.
        asked.clear();
        form.Click(button);
        Wait(form);
    }
};

// The texts of one row for the columns tagged from up to, but not including, from + count.
// Starting at 0 leaves out the fixed columns, whose tags are negative.
static QString Cells(TKorvanCxGrid& grid, int rec, int from, int count)
{
    QStringList texts;
    for (int i = 0; i < grid.View().ColCount(); i++)
        if (const TGridCol& col = grid.View().Cols(i); col.Tag >= from && col.Tag < from + count)
            texts += grid.View().Text(rec, col);
    return texts.join(' ');
}
static QString Planned(TfrmAnaUretimPlani& form, int rec = 0) { return Cells(*form.grdPlan, rec, 0, 4); }
enum { Orders = 1, CumulatedATP = 6 };  // rows of the details

static void PlanAndSave(TPlanner& planner)
{
    TfrmAnaUretimPlani* form = &planner.Open();
    CHECK(form->lblRun->Caption().contains("yok") && !form->btnKaydet->Enabled());
    // Day 27 after a Monday is the Sunday of the fourth week, so there are four weekly periods.
    form->dtUfuk.SetDates({monday.startOfDay(), monday.addDays(27).startOfDay()});
    form->edtTahmin->SetText("T7");
    planner.Press(*form, *form->btnPlanla);  // without codes: what the forecast plan names, but for the chair
    CHECK(form->grdPlan->RowCount() == 2);
    Expect("planned", Planned(*form), "8 20 8 8");
    // The last week makes 9 and not the 5 of the forecast, because the order of 9 on day 24 is
    // larger.
    Expect("the other desk", Planned(*form, 1), "5 0 0 9");
    // The order of 10 on day 9 comes off the second week: 8, then 8 + 20 - 10 = 18, then 26 and
    // 34.
    Expect("promised up to then", Cells(*form->grdAyrinti, CumulatedATP, 0, 4), "8 18 26 34");

    // Typed over the third week; promises follow from there on.
    TGridCol& week = *form->grdPlan->View().FindCol("2");
    form->grdPlan->SetFocus();
    form->grdPlan->FocusCol(&week);
    form->Type("25\n");
    Expect("typed", Planned(*form), "8 20 25 8");
    // The third week makes 25 instead of 8. Its 17 more are added there and in the week after: 26
    // becomes 43 and 34 becomes 51.
    Expect("more to promise", Cells(*form->grdAyrinti, CumulatedATP, 0, 4), "8 18 43 51");
    form->grdPlan->FocusCol(&week);
    CHECK_RAISES(EKorvanWarning, form->Type("-1\n"));  // the editor stays open
    form->Key(VK_ESCAPE);
    Expect("as before", Planned(*form), "8 20 25 8");

    // Declining the one question must leave the table empty and the schedule unsaved.
    planner.answer = mrNo;
    planner.Press(*form, *form->btnKaydet);
    CHECK(planner.asked.size() == 1);
    Expect("nothing yet", Text("select count(*) from tblmpsmas"), "0");
    CHECK(!form->CloseQuery());  // the schedule would be lost
    planner.answer = mrYes;
    planner.Press(*form, *form->btnKaydet);
    // H marks calculated quantities and E the typed one. The two weeks in which DESK-B makes
    // nothing have no rows.
    Expect("saved",
        Text("select concat_ws('/', stok_kodu, miktar::float, useredit) from tblmpstra order by stok_kodu, "
             "baslama_tarihi"),
        "DESK-A/8/H DESK-A/20/H DESK-A/25/E DESK-A/8/H DESK-B/5/H DESK-B/9/H");
    planner.asked.clear();
    CHECK(form->CloseQuery() && planner.asked.isEmpty());

    // A large order comes. The first two weeks are frozen, the third one was typed: the last one makes up for it.
    Order({"S9", "DESK-A", qPrintable(Day(8)), 60});
    planner.Press(*form, *form->btnPlanla);
    // The second week now has orders of 70 against a forecast of 20, so 8 + 70 + 8 + 8 = 94 are
    // needed. The first three weeks stay at 8 + 20 + 25 = 53, which leaves 41 for the last.
    Expect("frozen and typed", Planned(*form), "8 20 25 41");
    form = &planner.Open();
    // The second planning was not saved, so the stored quantities come back.
    Expect("opened again", Planned(*form), "8 20 25 8");
    planner.Press(*form, *form->btnPlanla);
    // The same result as before shows that the mark of the typed week was read back with its
    // quantity.
    Expect("typed before it was saved", Planned(*form), "8 20 25 41");
}

static void SomebodyElse(TPlanner& planner, const db::Login& login)
{
    TfrmAnaUretimPlani& form = planner.Open();
    const QString before = Text("select string_agg(inckeyno::text, ',' order by inckeyno) from tblmpstra");
    // Held in an optional so that reset can let go of the lock in the middle of the test.
    std::optional<TPlanningLock> planning(std::in_place, TMRPPlants::Load(), QString());
    planner.Press(form, *form.btnKaydet);
    // The save fails while the lock is held: a second text comes up besides the question, and the
    // button stays enabled for another try.
    CHECK(planner.asked.size() == 2 && form.btnKaydet->Enabled());
    planning.reset();

    // A save that has to wait is given up.
    std::promise<void> locked, released;
    std::thread other([&] {
        // The thread logs in for itself, because a table lock holds up only other database
        // sessions.
        const auto session = LogIn({"demo", "demo"}, login);
        const SessionScope inForce(session.get());
        db::Transaction blocking(Database());
        Run("lock table tblmpstra in access exclusive mode");
        locked.set_value();
        released.get_future().wait();
    });
    locked.get_future().wait();
    // Click and not Press: Press would wait for the end of a save that cannot end while the table
    // is locked.
    form.Click(*form.btnKaydet);
    ProcessMessages();
    CHECK(form.IsRunning() && !form.pcMain->Enabled());
    // Here Press is right, since giving up ends the work it waits for.
    planner.Press(form, *form.btnVazgec);
    CHECK(form.lblRun->Caption().contains("değişmedi") && form.pcMain->Enabled());
    // A form that is closed meanwhile goes by itself once the work has ended.
    form.Click(*form.btnKaydet);
    ProcessMessages();
    form.Close();
    // The table is still locked, so the form can only go if its work is broken off.
    while (dynamic_cast<TfrmAnaUretimPlani*>(Screen().ActiveForm()))
        ProcessMessages();
    // Before join, which would otherwise wait for a thread that itself waits for this promise.
    released.set_value();
    other.join();
    // The keys are compared and not just their number, so rows written anew under other keys would
    // show as well.
    Expect("unchanged", Text("select string_agg(inckeyno::text, ',' order by inckeyno) from tblmpstra"), before);
}

static void Transfer(TPlanner& planner)
{
    TfrmAnaUretimPlani& form = planner.Open();
    form.pcMain->SelectPage(form.tsAktarim);
    planner.Wait(form);
    const int lines = form.grdAktarim->RowCount();
    CHECK(lines > 3 && form.btnAktar->Enabled());
    // The lines come marked; this takes the mark off the first, hence lines - 1 below.
    form.grdAktarim->ToggleMark(0);
    planner.Press(form, *form.btnAktar);
    Expect("all but one", Text("select count(*) from tblmrpplan where mpsflag = 'X'"), QString::number(lines - 1));
    form.grdAktarim->MarkAll(false);
    // With no line marked the click itself raises the warning, before any work starts, and the
    // plan handed on earlier stays.
    CHECK_RAISES(EKorvanWarning, form.Click(*form.btnAktar));
    Expect("the plan stays", Text("select count(*) from tblmrpplan where mpsflag = 'X'"), QString::number(lines - 1));

    // Days for which nothing is scheduled leave nothing to hand on.
    form.dtAktarim.SetDates({monday.addYears(5).startOfDay(), monday.addYears(5).startOfDay()});
    planner.Press(form, *form.btnListele);
    CHECK(planner.asked.size() == 1 && form.grdAktarim->RowCount() == 0 && !form.btnAktar->Enabled());
}

// Sets up a company with forecasts and orders, then runs the three parts in an order they depend
// on: the later two need the schedule that PlanAndSave stores. The number of failures is the exit
// code, so 0 means success.
int main()
{
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        // In a block of its own, so that the scope has ended before the session is closed below.
        const SessionScope inForce(session);
        MakeCompany();
        Forecast("DESK-A", monday, {8, 20, 8, 8});
        Forecast("DESK-B", monday, {5, 0, 0, 5});
        Forecast("CHAIR", monday, {5});
        Order({"S1", "DESK-A", qPrintable(Day(9)), 10});
        Order({"S2", "DESK-B", qPrintable(Day(24)), 9});
        TPlanner planner{*session};
        PlanAndSave(planner);
        SomebodyElse(planner, database.login());
        Transfer(planner);
        InvoiceModule()->CloseForms(*session);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
