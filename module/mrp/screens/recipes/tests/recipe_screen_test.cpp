// The screen of recipes, opened from the menu: each way of loading them, routings, a configured order, and changes.
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/entry/exports.h"
#include "module/mrp/screens/recipes/recipe_form.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "platform/ui/tests/form_check.h"

static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// A cupboard has doors, which have glass; it is sawn and assembled. It can also be made of boards alone. A customer
// wants a mirror in place of the glass, and a lamp.
static void MakeRecipes()
{
    Run("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu, olcu_br1, olcu_br2) select code, lower(code), 0, 'AD',"
        " 'KG' from unnest(array['DOLAP', 'KAPAK', 'CAM', 'TAHTA', 'AYNA', 'LAMBA']) code");
    Run("insert into tblesnstmas (stokkodu, mamulmu, otorec, formul_toplami, bilesenmi) values"
        " ('DOLAP', 'E', 'H', 1, 'H'), ('KAPAK', 'E', 'E', 1, 'E'), ('CAM', 'H', 'H', 1, 'E'),"
        " ('TAHTA', 'H', 'H', 1, 'E')");
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opno, opr_bil, istkodu, opmik, uretsure, gec_flag,"
        " gec_son_durum) values ('DOLAP', 'KAPAK', 2, '0010', 'B', null, 0, 0, 0, 'E'),"
        " ('DOLAP', 'TAHTA', 5, '0020', 'B', null, 0, 0, 0, 'E'), ('DOLAP', 'KESME', 1, '0030', 'O', 'KES', 1, 60, 0,"
        " 'E'), ('KAPAK', 'CAM', 1, '0010', 'B', null, 0, 0, 0, 'E'),"
        " ('KAPAK', 'MONTAJ', 1, '0020', 'O', 'MNT', 1, 90, 0, 'E')");
    // The alternative has one line only, with a quantity found nowhere else, so the result shows
    // at once which recipe was loaded. The work order below does the same with 4.
    Run("insert into tblaltrec (mamul_kodu, alternatif_kodu, ham_kodu, miktar, opno, opr_bil, gec_flag, gec_son_durum)"
        " values ('DOLAP', 3, 'TAHTA', 9, '0050', 'B', 0, 'E')");
    Run("insert into tblisemri (isemrino, stok_kodu, miktar, kapali) values ('IE1', 'DOLAP', 5, 'H')");
    Run("insert into tblisemrirec (isemrino, mamul_kodu, ham_kodu, miktar, opno, opr_bil, gec_flag) values"
        " ('IE1', 'DOLAP', 'TAHTA', 4, '0010', 'B', 0)");
    // Leaves the row inserted below as the only plan.
    Run("delete from tblmrpplan");
    Run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stra_sipkont, sira, stok_kodu, sthar_gcmik) values"
        " (0, '6', 'S1', 1, 1, 'DOLAP', 1)");
    Run("insert into tblmrpplan (mamul_kodu, miktar, tarih, sipno, sipkont) values ('DOLAP', 1, now(), 'S1', 1)");
    Run("insert into tblconfigmas (configmas_id, baz_mamul_kodu, durumu) values (900, 'DOLAP', 'K')");
    // The key of the order line is given by the database, so it is read back by the number of the
    // order instead of being written here.
    Run("insert into tblconfigbelgeler (configmas_id, belge_id, belge_tipi)"
        " select 900, inckeyno, '6' from tblsipatra where fisno = 'S1'");
    // The first row puts AYNA in the place of CAM within KAPAK, the second adds two LAMBA to DOLAP
    // and so has no part to replace. The 0 as new quantity of the first leaves the shown quantity
    // at 1.
    Run("insert into tblconfigtra (configmas_id, tip, mamul_kodu, ham_kodu, yeni_ham_kodu, yeni_miktar, ust_recete_id)"
        " values (900, 'BIL', 'KAPAK', 'CAM', 'AYNA', 0, 0), (900, 'EKP', 'DOLAP', null, 'LAMBA', 2, 0)");
}

// Asks for the active form each time. The cast to a reference throws if another form is in front,
// which ends the test instead of letting it go on with the wrong screen.
static TfrmReceteRota& Form() { return dynamic_cast<TfrmReceteRota&>(*Screen().ActiveForm()); }

static void Wait()
{
    // Messages are handled once before the first question, so that what a click has only queued
    // gets its turn even when no run has started yet.
    do
        ProcessMessages();
    while (Form().IsRunning());
}

static void Press(TControl& button)
{
    Form().Click(button);
    Wait();
}

// Gives each row as place, code, quantity and replacement, so that one string tells both the order
// and the content of the grid.
static QString Shown()
{
    QStringList texts;
    for (int rec = 0; rec < Form().grdRecete->RowCount(); rec++) {
        const auto& row = *Form().grdRecete->GetItem<TReceteSatiri>(rec);
        // Trimming drops the blank left by an empty first or last field: an extra part has no
        // place and reads "LAMBA 2 LAMBA".
        texts += QStringList{row.Seviye, row.Kod, QString::number(row.Miktar), row.Siparisteki}.join(' ').trimmed();
    }
    return texts.join(", ");
}

// Clears the marks first, so that one row is chosen and not added to others. The loop goes on
// after a match: of two rows with the same code the last is chosen.
static void Choose(const char* code)
{
    for (int rec = 0; rec < Form().grdRecete->RowCount(); rec++)
        if (Form().grdRecete->GetItem<TReceteSatiri>(rec)->Kod == code) {
            Form().grdRecete->ClearSelection();
            Form().grdRecete->FocusGridRow(rec);
        }
}

// A difference is printed and counted but does not stop the test; main returns the count.
static void Expect(const char* what, const QString& found, const QString& expected)
{
    if (found != expected)
        std::printf("%s: %s\n  expected: %s\n", what, qPrintable(found), qPrintable(expected)), failures++;
}

// However the recipes are loaded, DOLAP has to come out the same. The loop takes its length from
// the combo box, so a loading added there is tested as well.
static void Loadings()
{
    const QString usual = "1 KAPAK 2, 1.1 CAM 1, 1.2 MONTAJ 1, 2 TAHTA 5, 3 KESME 1";
    TfrmReceteRota& form = Form();
    form.edtMamul->SetText("DOLAP");
    form.chkTumSeviye->SetChecked(true);
    form.chkUretimPlani->SetChecked(false);
    for (int loading = 0; loading < form.cmbYukleme->Items.Count(); loading++) {
        form.cmbYukleme->UserSelect(loading);
        Press(*form.btnGetir);
        Expect(qPrintable(form.cmbYukleme->Text()), Shown(), usual);
    }
    QStringList nodes;
    // One '>' for each level puts the depth of a node into the text. KAPAK has none: its routing
    // stands beside that of DOLAP, not below it.
    for (const TTreeNode* node : form.tvRota->Items.All())
        nodes += QString(node->Level(), '>') + node->Text().trimmed();
    Expect("routing", nodes.join(' '), "DOLAP >(KESME,0030,KES) KAPAK >(MONTAJ,0020,MNT)");

    form.cmbYukleme->UserSelect(0);
    form.edtAltNo->SetText("3");
    Press(*form.btnGetir);
    Expect("alternative", Shown(), "1 TAHTA 9");
    // Each field is emptied before the next one is used, or two wishes would be asked for at once.
    // At the end all three are empty again, as Changes expects.
    form.edtAltNo->SetText({});
    form.edtIsemri->SetText("IE1");
    Press(*form.btnGetir);
    Expect("work order", Shown(), "1 TAHTA 4");
    form.edtIsemri->SetText({});
    form.edtKonfig->SetText("900");
    Press(*form.btnGetir);
    Expect("configured", Shown(), "1 KAPAK 2, 1.1 CAM 1 AYNA, 1.2 MONTAJ 1, 2 TAHTA 5, 3 KESME 1, LAMBA 2 LAMBA");
    form.edtKonfig->SetText({});
}

// Goes on from where Loadings stops, with DOLAP chosen and the first loading selected, and each
// step works on the tables that the step before has changed.
static void Changes()
{
    TfrmReceteRota& form = Form();
    form.edtAltNo->SetText("3");
    Press(*form.btnGetir);
    Choose("TAHTA");
    // A line of an alternative can be copied into the usual recipe but not deleted from here.
    CHECK(form.btnReceteyeAl->Enabled() && !form.btnKalemSil->Enabled());
    CHECK(!form.btnReceteSil->Enabled());  // the usual recipe, which is not shown
    Press(*form.btnReceteyeAl);
    form.edtAltNo->SetText({});
    Press(*form.btnGetir);
    Expect("taken over", Shown(), "1 KAPAK 2, 1.1 CAM 1, 1.2 MONTAJ 1, 2 TAHTA 5, 3 KESME 1, 4 TAHTA 9");
    Choose("KAPAK");
    CHECK(!form.btnReceteyeAl->Enabled() && form.btnKalemSil->Enabled());
    Press(*form.btnKalemSil);
    // No press of btnGetir comes before this: deleting has to load the recipe again by itself. The
    // glass and the assembly go too, since they were shown only below the doors, and the numbers
    // close up.
    Expect("without doors", Shown(), "1 TAHTA 5, 2 KESME 1, 3 TAHTA 9");

    Run("update tblstsabit set pay_1 = 3, payda_1 = 10 where stok_kodu = 'DOLAP'");  // a KG has 3.333 of them
    Press(*form.btnGetir);
    form.pcMain->SelectPage(form.tsUst);
    form.edtToplam->SetText("4");
    // Entry 1 is the second unit of the product, KG.
    form.cmbBirim->UserSelect(1);
    form.chkOtoRec->SetChecked(true);
    Press(*form.btnUstKaydet);
    CHECK(form.edtToplam->AsFloat() == 4 && form.cmbBirim->Text() == "KG" && form.chkOtoRec->Checked());
    // 4 KG at 10 pieces to 3 KG is 40 / 3 = 13.333333. Both sides are rounded to six places
    // because the fraction does not end. PostgreSQL gives a true condition as the text "t".
    const auto pieces = [] {
        return Database()
                   .run("select round(formul_toplami, 6) = round(40 / 3.0, 6) from tblesnstmas where"
                        " stokkodu = 'DOLAP'")
                   ->text(0, 0)
            == "t";
    };
    CHECK(pieces());
    // Saving what is merely shown must leave the stored 13.333333 as it is.
    Press(*form.btnUstKaydet);  // nothing was typed
    CHECK(pieces());
    form.pcMain->SelectPage(form.tsRecete);
    // Enabled now, since the usual recipe is on the screen.
    Press(*form.btnReceteSil);
    Expect("nothing is left", Shown(), "");
    CHECK(!form.btnReceteSil->Enabled() && form.lblRun->Caption().contains("reçete yok"));
}

int main()
{
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        // The inner block ends the scope and the answers before the session is closed below.
        const SessionScope inForce(session);
        // Answers yes to every question, so the deletions do not wait for a user.
        const TPreparedAnswers answers({.Form = {}, .Question = [](const QString&, int) { return int(mrYes); }});
        // Has to come before the screen is opened, which loads a recipe without being asked.
        MakeRecipes();
        InvoiceModule()->OpenModulProgram(*session, 30, 993);
        Wait();
        CHECK(Form().grdRecete->RowCount() > 0);  // the first recipe of the company
        Expect("looks", FormFaults(Form()).join('\n'), "");
        Loadings();
        Changes();
        InvoiceModule()->CloseForms(*session);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
