// The screen of capacity, opened from the menu: what the schedule asks of a station, the way to the work behind a page,
// what has no place, and the levelled schedule.
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/entry/exports.h"
#include "module/mrp/screens/capacity/capacity_form.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "platform/ui/tests/form_check.h"

// Monday of the current week, as dayOfWeek runs from 1 to 7: a Wednesday goes back 1 - 3 = -2
// days, a Sunday 1 - 7 = -6. The periods of the test are counted from here, so it does not depend
// on the day it runs.
static const QDate monday = QDate::currentDate().addDays(1 - QDate::currentDate().dayOfWeek());
// Offsets are in days, so Day(7) is the Monday of the second week and Day(21) that of the fourth.
static QString Day(int fromMonday) { return monday.addDays(fromMonday).toString("dd.MM"); }

static void Run(const QString& sql) { Database().run(sql.toStdString()); }
// The first cell of the first row; null reads as empty text.
static QString Text(const char* sql)
{
    return QString::fromStdString(std::string(Database().run(sql)->text(0, 0).value_or("")));
}
// A difference is printed and counted, but the test goes on, so one run shows all of them.
static void Expect(const char* what, const QString& found, const QString& expected)
{
    if (found != expected)
        std::printf("%s: %s\n  expected: %s\n", what, qPrintable(found), qPrintable(expected)), failures++;
}

// Two stations of one machine each work 40 hours a week. A cupboard takes an hour at the first one; in the second week
// sixty are wanted. Nothing tells how boxes are made.
static void MakeCompany()
{
    // What the test database holds in these tables goes first, or its machines and schedule lines
    // would mix with the expected ones.
    for (const char* table : {"mpstradetail", "mpstra", "mpsmas", "mrpplan", "mrp2param", "mrpmakine", "istasyon"})
        Run(QString("delete from tbl%1").arg(table));
    Run("insert into tblmrp2param (mps_periyot_tipi) values ('H')");
    Run("insert into tblistasyon (istkodu, istisim, vardiya1sure, std_vardiya1_eszaman_op) values"
        " ('DENEME', 'Deneme', 8, 1), ('DIGER', 'Diğer', 8, 1)");
    Run("insert into tblmrpmakine (inckeyno, demir_kodu, istkodu, durum, makinetipi, makinesayisi) values"
        " (901, 'D1', 'DENEME', 'A', '1', 1), (902, 'E1', 'DIGER', 'A', '1', 1)");
    // Four weeks from this Monday on. The comparison gives one shift from Monday to Friday and
    // none at the weekend, so 5 days of 8 hours make the 40 hours of a week.
    Run(Sql(
        "insert into tblistasyon_genel_takvim (istkodu, tarih, vardiyasay, tip) select istkodu, day,"
        " (extract(isodow from day) < 6)::int, 0 from tblistasyon, generate_series(%1::date, %1::date + 27, '1 day')"
        " day",
        monday.toString(Qt::ISODate)));
    Run("insert into tblstsabit (stok_kodu, stok_adi, olcu_br1) values ('DOLAP', 'Dolap', 'AD'), ('KUTU', 'Kutu',"
        " 'AD')");
    Run("insert into tblesnstmas (stokkodu, mamulmu, formul_toplami) values ('DOLAP', 'E', 1), ('KUTU', 'E', 1)");
    // 3600 seconds for one piece make the hour a cupboard takes. KUTU gets no such row although it
    // is marked as made, and so ends up among the work without a place.
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opno, opr_bil, istkodu, opmik, uretsure, gec_flag,"
        " gec_son_durum) values ('DOLAP', 'MONTAJ', 1, '0010', 'O', 'DENEME', 1, 3600, 0, 'E')");
    Run("insert into tblmpsmas (inckeyno, stok_kodu, mps_periyot_tipi) values (901, 'DOLAP', 'H'), (902, 'KUTU', 'H')");
    // Week 0 stays empty on purpose: levelling needs a free week ahead of the overfull week 1.
    const struct {
        int header, week;
        const char* stock;
        double quantity;
    } lines[] = {{901, 1, "DOLAP", 60}, {901, 3, "DOLAP", 4}, {902, 1, "KUTU", 5}};
    for (const auto& line : lines) {
        const QDate start = monday.addDays(7 * line.week);
        // The year comes with the number of the week, since a week around New Year may count to
        // another year than its Monday.
        const TPeriodNo week = GetPeriodNoOfDate(ptWeek, start);
        Run(Sql("insert into tblmpstra (isletme_kodu, sube_kodu, mpsmasid, stok_kodu, kod, yilkodu, periyot,"
                " yilperiyot, miktar, miktar2, kulmiktar, olcubr_miktar2, kayit_tipi, useredit, kumuletip,"
                " baslama_tarihi, bitis_tarihi)"
                " values (1, 0, %1, %2, %2, %3, %4, %5, %6, %6, %6, 1, 'F', 'H', 0, %7, %8)",
            line.header, line.stock, week.year, week.number, line.week + 1, line.quantity, start.startOfDay(),
            start.addDays(6).startOfDay()));
    }
}

// Plays the user of the screen: opens it, presses, follows links, and answers each question with
// what `answer` holds at that moment. The handler captures `this`, so a planner must stay where it
// was made.
struct TPlanner {
    TBasisClass& session;
    int answer = mrYes;
    QStringList asked{};
    TPreparedAnswers answers{{.Form = {}, .Question = [this](const QString& text, int) {
                                  asked += text;
                                  return answer;
                              }}};
    TfrmKapasitePlanlama* form = nullptr;

    void Open()
    {
        // Closes one form per round, and lets its messages through before the next one is tried.
        while (InvoiceModule()->CloseActiveModulForm(session))
            ProcessMessages();
        InvoiceModule()->OpenModulProgram(session, 30, 992);
        // Each opening sets the pointer anew; references into the former form must not be used
        // after it.
        form = dynamic_cast<TfrmKapasitePlanlama*>(Screen().ActiveForm());
        Wait();
        Expect("looks", FormFaults(*form).join('\n'), "");
    }
    void Wait() const
    {
        // Messages are handled at least once, even if nothing runs, so that what a click has
        // posted takes effect too.
        do
            ProcessMessages();
        while (form->IsRunning());
    }
    void Press(TControl& button) const
    {
        form->Click(button);
        Wait();
    }
    void Follow(const QString& link) const  // of the page
    {
        // The link has to stand in the page before it is followed. Those of the charts are exempt
        // from this.
        CHECK(form->wbKapasite->Given().contains("href=\"" + link + '"') || link.contains("Chart"));
        form->wbKapasite->UserNavigate("res:/" + link);
        ProcessMessages();
    }

    // The grid of work as one text in the order of its rows: date, stock, quantity and hours, such
    // as "DOLAP 20 20h" after its day.
    QString Work() const
    {
        QStringList rows;
        for (int rec = 0; rec < form->grdIsler->RowCount(); rec++) {
            const auto& row = *form->grdIsler->GetItem<TIsSatiri>(rec);
            rows +=
                QString("%1 %2 %3 %4h").arg(row.Tarih.toString("dd.MM"), row.StokKodu).arg(row.Miktar).arg(row.Sure);
        }
        return rows.join(", ");
    }
};

static void OpensWithTheSchedule(TPlanner& planner)
{
    planner.Open();
    const TfrmKapasitePlanlama& form = *planner.form;
    // The second week is asked for 60 hours and has 40, so 20 go to the free week before it. The 4
    // hours of the fourth week fit and stay.
    Expect("work", planner.Work(),
        QString("%1 DOLAP 20 20h, %2 DOLAP 40 40h, %3 DOLAP 4 4h").arg(Day(0), Day(7), Day(21)));
    CHECK(form.grdYerlesmeyen->RowCount() == 1);
    const auto& box = *form.grdYerlesmeyen->GetItem<TYerlesmeyenSatiri>(0);
    Expect("without a place", box.StokAdi + ' ' + QString::number(box.Miktar) + ' ' + box.Neden,
        "Kutu 5 Rotası veya makinesi tanımlı değil");
    // Only the split line of 60 counts as moved, and one moved line is enough to offer writing.
    CHECK(form.grdTasinan->RowCount() == 1 && form.btnYaz->Enabled());
}

// From the station to its machine, to the work of one week there, and back to all stations.
static void FollowsThePages(TPlanner& planner)
{
    const TKorWebBrowser& page = *planner.form->wbKapasite;
    planner.Follow("IstasyonDetail_0");
    CHECK(page.Given().contains("D1"));
    // A click in the chart narrows the list to the work behind one bar; opening the details of the
    // machine brings back all three rows.
    planner.Follow("MakineChartClick_1_0");
    Expect("work of a week", planner.Work(), Day(7) + " DOLAP 40 40h");
    planner.Follow("MakineDetail_0");
    CHECK(planner.form->grdIsler->RowCount() == 3);
    planner.Follow("Geri");
    CHECK(!page.Given().contains("D1") && page.Given().contains("IstasyonDetail_0"));
    // The other view tells the load in percent: 40 of 40 hours.
    planner.form->cmbGorunum->UserSelect(1);
    CHECK(page.Given().contains("100,00"));  // the second week is full
}

static void OtherOptions(TPlanner& planner)
{
    TfrmKapasitePlanlama& form = *planner.form;
    // Without levelling the 60 hours stay in a week of 40, which makes 150 percent. One period is
    // overloaded, and as nothing moves there is nothing to write.
    form.cmbDenge->UserSelect(kdpDengeYapma);
    form.cmbBolme->UserSelect(kbpBolme);
    planner.Press(*form.btnPlanla);
    CHECK(form.wbKapasite->Given().contains("150,00") && !form.btnYaz->Enabled());
    CHECK(form.lblRun->Caption().contains("1 dönemde iş kapasiteyi aşıyor"));
    // Restricted to the boxes, the plan has no work at a machine, only the one line without a
    // place.
    form.vKisit->AddFilter("STOK_ADI", otEquals, "Kutu");
    planner.Press(*form.btnPlanla);
    CHECK(form.grdIsler->RowCount() == 0 && form.grdYerlesmeyen->RowCount() == 1);

    // The form is a new one from here on, so `form` above is no longer used and each access goes
    // through the planner.
    planner.Open();  // as it was left
    CHECK(planner.form->cmbDenge->ItemIndex() == kdpDengeYapma && planner.form->cmbBolme->ItemIndex() == kbpBolme);
    CHECK(planner.form->vKisit->SQLTxt().contains("Kutu") && planner.form->grdIsler->RowCount() == 0);
    // Back to levelling without a filter, and planned again, as the next steps start from this
    // schedule.
    planner.form->vKisit->SetFullData({});
    planner.form->cmbDenge->UserSelect(kdpGeriDengeYap);
    planner.form->cmbBolme->UserSelect(kbpFarkliPeriyodMakine);
    planner.Press(*planner.form->btnPlanla);
}

// Of lots of 25 one fits into the first week, another one into the second, which has to take the third as well.
static void LotsAndMachines(TPlanner& planner)
{
    Run("insert into tblcaristok (stok_kodu, siparis_politika, lot_size) values ('DOLAP', 'S', 25)");
    const TfrmKapasitePlanlama& form = *planner.form;
    form.chkLot->SetChecked(true);
    planner.Press(*form.btnPlanla);
    // 60 are made as three lots, which is 75, and the 4 of the last line as one lot of 25. The
    // first week has room for one lot only, since two would take 50 of its 40 hours.
    Expect("lots", planner.Work(),
        QString("%1 DOLAP 25 25h, %2 DOLAP 50 50h, %3 DOLAP 25 25h").arg(Day(0), Day(7), Day(21)));
    CHECK(form.grdTasinan->RowCount() == 1 && form.grdTasinan->GetItem<TTasinanSatiri>(0)->Miktar == 25);
    CHECK(form.grdYerlesmeyen->RowCount() == 1);
    // Reset here, but only the next planning takes notice of it.
    form.chkLot->SetChecked(false);

    // This range leaves out D1, the one machine at the station of the cupboards. All three lines
    // then wait with the quantities first asked for, neither split nor moved.
    form.edtMakine.From->SetText("E1");  // the other machine
    planner.Press(*form.btnPlanla);
    QStringList waiting;
    for (int rec = 0; rec < form.grdYerlesmeyen->RowCount(); rec++)
        waiting += QString::number(form.grdYerlesmeyen->GetItem<TYerlesmeyenSatiri>(rec)->Miktar);
    Expect("without machines", waiting.join(' '), "5 60 4");
    // Planned once more without the range, as the step that writes needs a schedule with a moved
    // line.
    form.edtMakine.From->SetText({});
    planner.Press(*form.btnPlanla);
}

static void WritesTheSchedule(TPlanner& planner)
{
    // The stored lines as one text sorted by date and stock. The cast to float drops trailing
    // zeros, so that 60 reads as "60".
    const char* const saved = "select string_agg(concat_ws(' ', to_char(baslama_tarihi, 'DD.MM'), stok_kodu,"
                              " miktar::float), ', ' order by baslama_tarihi, stok_kodu) from tblmpstra";
    // After a no the table must still hold the lines as MakeCompany wrote them.
    planner.answer = mrNo;
    planner.Press(*planner.form->btnYaz);
    Expect("not yet", Text(saved), QString("%1 DOLAP 60, %1 KUTU 5, %2 DOLAP 4").arg(Day(7), Day(21)));
    planner.answer = mrYes;
    planner.Press(*planner.form->btnYaz);
    // The line of 60 has become two. That of the boxes keeps its week, as work without a place is
    // not moved.
    Expect("levelled", Text(saved),
        QString("%1 DOLAP 20, %2 DOLAP 40, %2 KUTU 5, %3 DOLAP 4").arg(Day(0), Day(7), Day(21)));
    // One question per press, and none in all the steps before. What is written no longer differs
    // from the plan, so the button goes off.
    CHECK(planner.asked.size() == 2 && !planner.form->btnYaz->Enabled());
}

int main()
{
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        // The scope ends before the session is closed below, and the forms are closed while it
        // still holds.
        const SessionScope inForce(session);
        MakeCompany();
        TPlanner planner{*session};
        OpensWithTheSchedule(planner);
        FollowsThePages(planner);
        OtherOptions(planner);
        LotsAndMachines(planner);
        WritesTheSchedule(planner);
        InvoiceModule()->CloseForms(*session);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
