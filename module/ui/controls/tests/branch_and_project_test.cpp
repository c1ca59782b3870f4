// Whose record it is: business unit and branch, branches that are left out, ranges of projects.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/controls/branch_panel.h"
#include "module/ui/controls/project_range.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"

// A small form around one record: the query reads tblowned by its key, the data source passes it
// on, and the branch panel is bound to the columns ISLETME and SUBE before the base class creates
// the form.
struct TTanimFrm : TKorForm {
    TTanimFrm() : TKorForm(nullptr, "TanimFrm") {}
    Own<TXQuery> Kayit{this, "Kayit"};
    Own<TDataSource> Kaynak{this, "Kaynak"};
    Ctl<TSubeIsletme> Yer{this, "Yer"};
    Ctl<TProjeRehber> Proje{this, "Proje"};
    Ctl<TEdit> Son{this, "Son"};
    void FormCreate(TComponent* sender) override
    {
        Kayit->TableName = "TBLOWNED";
        Kayit->MasterFields.SetText("KOD");
        Kayit->SQL.SetText("SELECT * FROM tblowned ORDER BY kod");
        Kaynak->SetDataSet(Kayit);
        Yer->SetFields(Kaynak, "ISLETME", "SUBE");
        TKorForm::FormCreate(sender);
    }
    QString Names() const { return Yer->IsletmeKoduAck->Caption() + '/' + Yer->SubeKoduAck->Caption(); }
};

// Opens the form as branch 2 of unit 1, or with unit 0 for a holding. The query is open before
// AfterOpen gets it, and the order by kod brings record A, of unit 1 and branch 2, first. The
// caller frees the form.
static TTanimFrm* Open(bool head, bool holding)
{
    auto* form = TForm::New<TTanimFrm>();
    form->Yer->Merkezmi = head;
    form->Yer->Holdingmi = holding;
    form->Yer->Isletme_Kodu = holding ? 0 : 1;
    form->Yer->Sube_Kodu = 2;
    form->Show();
    form->Kayit->Open();
    form->Yer->AfterOpen(*form->Kayit);
    form->Yer->IsletmeRehberiAyarla();
    form->Yer->SubeRehberiAyarla();
    return form;
}

int main()
{
    db::TestDatabase database;
    {
        // This connection closes with the block, before the session starts.
        auto setUp = db::Connect(database.login());
        setUp->run("CREATE TABLE tblowned (kod varchar(15) PRIMARY KEY, isletme int, sube int)");
        setUp->run("INSERT INTO tblowned VALUES ('A', 1, 2), ('B', -1, -1)");
        setUp->run("INSERT INTO tblisletmeler (isletme_kodu, adi, aktif) VALUES (2, 'Depo', 'E')");
        // Branches 2 and 4 belong to unit 1, branch 3 to unit 2, and branch 4 is closed by its
        // last 'H'. The refusals and lists below rest on this.
        setUp->run("INSERT INTO tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) VALUES (2, 1, 'Kadıköy', "
                   "'H', 'E'), (3, 2, 'Gebze', 'H', 'E'), (4, 1, 'Eski', 'H', 'H')");
        setUp->run("INSERT INTO tblproje (proje_kodu, proje_aciklama) VALUES ('P1', 'Köprü'), ('P2', 'Yol')");
    }
    TBasisClass session({.KorvanUserId = 1, .ProjeUygulamasiVar = 'E', .AdminKullanici = true, .AktifModulNo = 1},
        std::make_shared<TG_VClass>(), {}, database.login());
    // Declared after the session, so it ends before the session does.
    SessionScope inForce(&session);

    TTanimFrm* form = Open(false, false);  // a branch sees its own codes and changes nothing
    CHECK(form->Names() == "Demo/Kadıköy" && !form->Yer->IsletmeKodu->Enabled() && !form->Yer->SubeKodu->Enabled());
    form->Free();

    form = Open(true, true);
    CHECK(form->Yer->IsletmeKodu->Enabled());
    form->Yer->SubeKodu->SetFocus();
    for (const char* refused : {"3\t", "4\t", "77\t"}) {  // of another unit, closed, unknown
        // What is typed replaces the refused code instead of being added to it.
        form->Yer->SubeKodu->SelectAll();
        form->Type(refused);
        CHECK(form->Yer->SubeKodu->Focused());
    }
    form->Yer->SubeKodu->SelectAll();
    // -1 is a valid owner: it stands for all branches.
    form->Type("-1\t");
    CHECK(form->Names() == "Demo/Hepsinde ortak" && form->Yer->BeforePost(*form->Kayit) == TSubeIsletme::Valid);
    {
        // Answers the list that ShowSubeKisit opens, so it has to exist before that call. "geb"
        // narrows the list to Gebze.
        TPreparedAnswers answers({.Form = [](TForm& list) {
            list.Key(VK_INSERT);  // the first branch; the search goes on with the ticks in place
            list.Type("geb");
            list.Key(VK_INSERT);
            list.Type("\n");
            return true;
        }});
        ShowSubeKisit("STSABIT", "STK-001", -1);
    }
    const auto left = session.Connection().run("SELECT string_agg(sube_kodu::text, ',' ORDER BY sube_kodu) FROM "
                                               "tblkodharichar WHERE tablename = 'TBLSTSABIT' AND kod = 'STK-001'");
    // Branch 2 was ticked before the search and 3 after it, so both being stored shows that the
    // first tick was kept.
    CHECK(left->text(0, 0) == "2,3");
    // Drops the -1 typed above, so that the record is back at 1/2 for the choice of units.
    form->Kayit->Cancel();
    for (const auto& [unit, owner] : {std::pair{"Demo\n", "1/2"}, {"Depo\n", "2/2"}}) {
        const TPreparedAnswers answers({.Form = [&](TForm& list) {
            list.Type(unit);
            return true;
        }});
        static_cast<TControl*>(form->Yer->FindComponent("IsletmeKoduRhb"))->Click();  // its branch stays
        CHECK(form->Yer->IsletmeKodu->Text() + '/' + form->Yer->SubeKodu->Text() == owner);
    }
    // The unit is now 2 but branch 2 belongs to unit 1, so the record must not be posted like
    // this.
    CHECK(form->Yer->BeforePost(*form->Kayit) == TSubeIsletme::BranchInvalid);
    form->Kayit->Cancel();
    {
        TPreparedAnswers answers({.Form = [](TForm& list) {
            list.Type("\n");
            return true;
        }});
        // The code contains a word of SQL, which must not split the condition. Its branch is
        // already stored, so confirming without a change has to leave exactly one row, neither
        // lost nor doubled.
        session.Connection().run(
            "INSERT INTO tblkodharichar (tablename, kod, sube_kodu) VALUES ('TBLSTSABIT', 'R AND D', 2)");
        ShowSubeKisit("STSABIT", "R AND D", -1);  // confirmed as it stands
        CHECK(session.Connection().run("SELECT 1 FROM tblkodharichar WHERE kod = 'R AND D' AND sube_kodu = 2")->rows()
            == 1);
    }
    // 'ALL' is common to all branches, 'BUT 2' is common but withheld from branch 2 by the row
    // below, and the other two belong to one branch each. Branch 0 sees all four.
    session.Connection().run(
        "INSERT INTO tblmasraf (mkod, sube_kodu) VALUES ('ALL', -1), ('OF 2', 2), ('BUT 2', -1), ('OF 3', 3)");
    session.Connection().run("INSERT INTO tblkodharichar (tablename, kod, sube_kodu) VALUES ('TBLMASRAF', 'BUT 2', 2)");
    for (const auto& [branch, codes] :
        {std::pair{"2", "ALL,OF 2"}, {"3", "ALL,BUT 2,OF 3"}, {"0", "ALL,BUT 2,OF 2,OF 3"}}) {
        // A connection for each branch, because set_config with false lasts as long as the
        // connection and would otherwise carry over to the session's own queries.
        const auto own = db::Connect(database.login());
        own->run(std::string("SELECT set_config('k.sube', '") + branch + "', false)");
        // The pattern keeps other codes of the test database out of the comparison.
        CHECK(own->run("SELECT string_agg(mkod, ',' ORDER BY mkod) FROM masraf WHERE mkod ~ 'ALL|OF |BUT'")->text(0, 0)
            == codes);
    }
    {
        // A user without administrator rights is in force for this block alone; afterwards the
        // first session counts again.
        TBasisClass clerk({.KorvanUserId = 2, .AktifModulNo = 1}, std::make_shared<TG_VClass>(), {}, database.login());
        SessionScope hisTurn(&clerk);  // may look at the record, and has no list to change
        CHECK_RAISES(EKorvanWarning, form->Yer->SubeHaricLbl->OnClick(form->Yer->SubeHaricLbl));
    }

    TProjeRehber& project = *form->Proje;
    CHECK(project.Visible() && project.SqlKisit().isEmpty());
    project.edtProjealt->SetFocus();
    // P9 is not among the projects, so leaving the field is refused.
    form->Type("P9\t");
    CHECK(project.edtProjealt->Focused());
    project.edtProjealt->SelectAll();
    form->Type("P1\t");
    // Entering the lower end alone sets the upper one to the same project, which makes a range of
    // one.
    CHECK(project.SqlTableNameKisit("F") == "( F.PROJE_KODU >= 'P1' AND F.PROJE_KODU <= 'P1')");
    // Set by code, P5 is not looked up, although no such project exists.
    project.edtProjeust->SetText("P5");
    project.edtProjealt->SetFocus();
    form->Type("\t");  // who only passes it keeps the end of the range
    CHECK(project.edtProjeust->Text() == "P5");
    project.edtProjealt->SetText("");
    project.edtProjeust->SetText("Ş'1");
    project.chkproje->SetChecked(true);
    // An empty lower end leaves only the upper condition, and the quote in the value is doubled.
    CHECK(project.SqlKisit() == "( PROJE_KODU <= 'Ş''1')");
    const QString kept = project.State();
    // An empty state clears the range and the tick; the kept one must bring both back, with the
    // quote as it was typed.
    project.SetState("");
    CHECK(!project.HasProjeKisit() && !project.IsKirilim());
    project.SetState(kept);
    CHECK(project.State() == kept && project.edtProjeust->Text() == "Ş'1");
    form->Free();
    // The failed checks become the exit code, so any failure makes the program end with an error.
    return failures;
}
