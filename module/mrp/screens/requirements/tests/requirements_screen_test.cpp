// The screen of material planning, opened from the menu: options, a run, its results, and those of another factory.
#include "module/entry/exports.h"
#include "module/mrp/engine/run/tests/planned_table.h"
#include "module/mrp/screens/requirements/requirements_form.h"
#include "platform/base/check.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "platform/ui/tests/form_check.h"

// Drives the material planning form as a user would, on a test database, and compares the text of
// its grids with expected rows. Open brings up a new form, Plan sets the dates and clicks the
// button, Wait pumps messages until the run ends, and Shown flattens a grid into one string for
// Expect. The three scenarios share the database and must keep their order: the second expects to
// find the results of the first run. A mismatch found by Expect is printed and counted in
// failures, which main returns, so one pass reports several differences.
static TfrmMalzemePlani& Form() { return dynamic_cast<TfrmMalzemePlani&>(*Screen().ActiveForm()); }

static void Wait(TfrmMalzemePlani& form)
{
    do
        ProcessMessages();
    while (form.IsRunning());
}

// Closes the session's forms first, so a reference from an earlier call must not be used
// afterwards; OtherOptions therefore holds a pointer and assigns it again.
static TfrmMalzemePlani& Open(TBasisClass& session)
{
    InvoiceModule()->CloseForms(session);
    ProcessMessages();
    InvoiceModule()->OpenModulProgram(session, 30, 991);
    Wait(Form());
    for (const QString& fault : FormFaults(Form()))
        std::printf("%s\n", qPrintable(fault)), failures++;
    return Form();
}

// A run leaves a results page in front, so the options page is brought back before the dates are
// set. The end of the range stays empty.
static void Plan(TfrmMalzemePlani& form)
{
    form.pcMain->SelectPage(form.tsSecenek);
    form.dtPlan.SetDates({QDate(2030, 3, 1).startOfDay(), {}});
    form.Click(*form.btnCalistir);
    Wait(form);
}

static QString Shown(TKorvanCxGrid& grid, std::initializer_list<const char*> columns)
{
    QStringList rows;
    for (int rec = 0; rec < grid.RowCount(); rec++) {
        QStringList cells;
        // Empty cells are left out, so an expected row does not tell which column was blank.
        // "12,000" is shown as "12".
        for (const char* column : columns)
            if (QString text = grid.View().Text(rec, *grid.GetColumnByPropName(column)); !text.isEmpty())
                cells += text.remove(",000");
        rows += cells.join(' ');
    }
    return rows.join(", ");
}

static void Expect(const char* what, const QString& found, const QString& expected)
{
    if (found != expected)
        std::printf("%s: %s\n  expected: %s\n", what, qPrintable(found), qPrintable(expected)), failures++;
}

static void ThreeLevels(TBasisClass& session)
{
    TfrmMalzemePlani& form = Open(session);
    CHECK(form.pcMain->ActivePage() == form.tsSecenek && form.lblRun->Caption().contains("yapılmadı"));
    Plan(form);
    CHECK(form.pcMain->ActivePage() == form.tsGereksinim && form.lblRun->Caption().endsWith(": 1"));
    // VIDA shows how a surplus moves on: 18 are missing on the 17th and 20 are ordered, which
    // leaves 2; on the 18th 26 are missing and 30 are ordered, which leaves 4.
    Expect("needs", Shown(*form.grdGereksinim, {"STOK_KODU", "TARIH", "URET_MIK", "NET_GEREK", "BUGUN_BAKIYE"}),
        "AYAK 18.03.2030 12 7 0, MASA 20.03.2030 10 6 0, VIDA 17.03.2030 36 18 2, VIDA 18.03.2030 30 26 4");
    Expect("proposals", Shown(*form.grdOneri, {"STOK_KODU", "TIP", "SIPMIK", "HABERTAR"}),
        "AYAK İş Emri 7 17.03.2030, MASA İş Emri 6 18.03.2030, VIDA Satıcı Siparişi 20 28.02.2030,"
        " VIDA Satıcı Siparişi 30 01.03.2030");
    const TGridCol& late = *form.grdOneri->GetColumnByPropName("HABERGEC");
    // Rows 2 and 3 are the VIDA orders of 28.02 and 01.03. The plan starts on 01.03, so the first
    // is late and the second, on the very day, is not.
    CHECK(form.grdOneri->View().Value(2, late).toBool() && !form.grdOneri->View().Value(3, late).toBool());

    // In the row order of the needs grid. The parts add up to the whole need: 5 + 7 = 12, 4 + 6 =
    // 10, 10 + 8 + 18 = 36, 2 + 2 + 26 = 30.
    const char* const covered[] = {"İş Emri 5 IE1, İş Emri Önerisi 7", "Depo Stoku 4, İş Emri Önerisi 6",
        "Depo Stoku 10, Satıcı Siparişi 8 A1, Satıcı Siparişi Önerisi 18",
        "Satıcı Siparişi Önerisi 2, Satın Alma Talebi 2 T1, Satıcı Siparişi Önerisi 26"};
    const char* const neededFor[] = {"MASA 12 S1 2", "MASA 10 S1 2", "AYAK 36 S1 2", "MASA 30 S1 2"};
    for (int rec = 0; rec < 4; rec++) {
        form.grdGereksinim->FocusGridRow(rec);
        Expect("covered by", Shown(*form.grdKarsilama, {"Kaynak", "Miktar", "BelgeNo"}), covered[rec]);
        Expect("needed for", Shown(*form.grdNeIcin, {"MAMKOD", "HAMMIK", "TEPESIPNO", "TEPESIPKONT"}), neededFor[rec]);
    }

    // A plan that ends before it begins is refused: it would only clear the last one.
    form.pcMain->SelectPage(form.tsSecenek);
    form.dtPlan.SetDates({QDate(2030, 3, 1).startOfDay(), QDate(2030, 2, 1).startOfDay()});
    CHECK_RAISES(EKorvanWarning, form.Click(*form.btnCalistir));
    CHECK(!form.IsRunning() && Rows("count(*) from mrp") == "4\n");
}

// Work orders are not counted, and each proposal is for a customer's order. The options come back as the user left
// them.
static void OtherOptions(TBasisClass& session)
{
    Run("update tblmrp2param set isemmamulbazinda = 'E', saticimussipbazplan = 'E'");
    TfrmMalzemePlani* form = &Open(session);
    CHECK(form->pcMain->ActivePage() == form->tsGereksinim);
    form->chkIsEmKontrol->SetChecked(false);
    form->chkMinStokBak->SetChecked(true);
    Plan(*form);
    // AYAK rises from 7 to 12, because the 5 of work order IE1 no longer count.
    Expect("for the order", Shown(*form->grdOneri, {"STOK_KODU", "SIPMIK", "TEPEMAM", "TEPESIPNO"}),
        "AYAK 12 MASA S1, MASA 6 MASA S1, VIDA 20 MASA S1, VIDA 30 MASA S1");
    form = &Open(session);
    CHECK(!form->chkIsEmKontrol->Checked() && form->chkMinStokBak->Checked() && form->chkBakKont->Checked());
    CHECK(form->dtPlan.Dates().from.date() == QDate(2030, 3, 1) && !form->edtIsEmNo.From->Enabled());
    form->chkIsEmKontrol->SetChecked(true);
}

static void OtherFactory(TBasisClass& session)
{
    Run("insert into tblurmsubedepo (fabrika_kodu, subedepo, sdkod) values ('F1', 0, 0), ('F2', 0, 7)");
    Run("update tblmrpplan set fabrika_kodu = 'F1'");
    Run("delete from tblmrp; delete from tblmrpsip; delete from tblmgpmas");
    TfrmMalzemePlani& form = Open(session);
    CHECK(form.Fabrika->Visible());
    form.Fabrika->SetPlantCode("F1");
    Plan(form);
    CHECK(form.grdGereksinim->RowCount() == 4);
    form.pcMain->SelectPage(form.tsSecenek);
    form.Fabrika->SetPlantCode("F2");
    // F2 has no run yet, so going to a results page must empty the grids that F1 filled.
    form.pcMain->SelectPage(form.tsOneri);
    CHECK(!form.grdOneri->RowCount() && !form.grdGereksinim->RowCount() && !form.grdKarsilama->RowCount());
    CHECK(form.lblRun->Caption().contains("yapılmadı"));
    Plan(form);
    CHECK(form.pcMain->ActivePage() == form.tsUyari && form.lbUyari->Items.Count() == 1);
    // The run for F2 may replace rows of its own factory only; the 4 of F1 must still be there.
    Expect("the first factory keeps its plan",
        QString::fromStdString(Rows("count(*) from mrp where fabrika_kodu = 'F1'")), "4\n");
}

int main()
{
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        PrepareTable();
        ThreeLevels(*session);
        OtherOptions(*session);
        OtherFactory(*session);
        InvoiceModule()->CloseForms(*session);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
