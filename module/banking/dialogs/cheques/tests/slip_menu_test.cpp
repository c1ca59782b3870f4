// The tools in the menu of a slip, from the program that it was entered in.
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/dialogs/cheques/tool_dialogs.h"
#include "module/banking/dialogs/cheques/completion_form.h"
#include "module/banking/engine/cheques/tests/sample_slips.h"
#include "module/core/session/login.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "platform/database/test_database.h"

// Opens the slip form through the main form and keeps it until the test ends. The constructor
// opens paper A00000000000011 at once, so EnterPapers has to run before a user is made. The
// destructor closes the form and lets the waiting messages run, so that the next test starts
// without it.
struct TToolUser : TMenuUser {
    TRef<TMusGiris> form;
    TToolUser()
    {
        CHECK(TFaturaMainForm::Of(NeededSession()).Run(9, 3));
        ProcessMessages();
        form = &dynamic_cast<TMusGiris&>(*Screen().ActiveForm());
        form->Event([&] { form->ScNoAc("A00000000000011"); });
    }
    ~TToolUser()
    {
        if (form)
            form->Close();
        ProcessMessages();
    }
    // The letter comes from the position of the item in the menu, so "BVT" means that items 0, 1
    // and 3 are enabled and item 2 is not. Moving an item in the menu changes what these letters
    // stand for.
    QString Offered(TWinControl* asker)  // a letter for each tool that can be chosen
    {
        QString letters;
        form->Event([&] { form->PopupMenu1->Open(asker); });
        for (int i = 0; i < 4; i++)
            if (form->PopupMenu1->Items()[size_t(i)]->Enabled)
                letters += "BVPT"[i];
        return letters;
    }
    // Opens the menu on CekSenet first, so the click meets the items as that opening has set them.
    // The messages are run before returning, so that a check after Choose sees the finished work.
    void Choose(TMenuItem* item)
    {
        form->Event([&] {
            form->PopupMenu1->Open(form->CekSenet);
            item->Click();
        });
        ProcessMessages();
    }
};

static void WhatIsOffered()
{
    EnterPapers({{1000}, {500}});
    TToolUser user;
    CHECK(user.Offered(user.form) == "BVT");  // the company has no projects
    // With the whole slip opened the form itself is new and holds no paper, so the same menu gives
    // nothing when asked from the form.
    user.form->Event([&] { user.form->BordroAc(SampleSlip); });
    CHECK(user.form->IsNew() && user.Offered(user.form).isEmpty());
    CHECK(user.Offered(user.form->CekSenet) == "BVT");  // the row under the mouse
    Database().run("update tblmcek set sc_yeri='C'");
    // The paper is opened again because its row was changed behind the form.
    user.form->Event([&] { user.form->ScNoAc("A00000000000011"); });
    CHECK(user.Offered(user.form).isEmpty());
}

static void NineMore()
{
    EnterPapers({{1000}});
    // Both values test a carry: 0099 and nine more is 0108 with its leading zero kept, and January
    // and nine months is October, which has a day 31 again.
    Database().run("update tblmcek set cekseri='0099', vadetrh='2027-01-31'");
    TToolUser user;
    user.inDialog = [](TForm& form) {
        auto& box = dynamic_cast<TfrmTopluCSGir&>(form);
        box.neAdet->SetText("9");
        box.neGun->SetText("31");
        // Item 1 is the fixed day, which makes the 31 a day of the month.
        box.rgVadeTip->SetItemIndex(1);
        box.Click(*box.Tamam);
    };
    user.Choose(user.form->opluekGirii1);
    // Ten is the first cheque and its nine copies, and the form still shows the one that was
    // copied.
    CHECK(user.form->StatusBar1->Panel(1) == "10" && user.form->sc_no->Text() == "A00000000000011");
    Expect("the last one", "select max(cekseri)||' '||to_char(max(vadetrh), 'DD.MM.YYYY') from tblmcek",
        "0108 31.10.2027");
}

static void TheSlipGetsAnotherDayAndGiver()
{
    EnterPapers({{1000}, {500}});
    BordroTamamlamaIsle(BordroVarsayilanlari(mdMusteriCek, SampleSlip));
    TToolUser user;
    user.inDialog = [](TForm& form) {
        auto& box = dynamic_cast<TFrmGirisTarDeg&>(form);
        box.YeniTarih->SetDate(Today().addDays(-1));
        box.Click(*box.Tamam);
    };
    user.Choose(user.form->mnGirTarihDegis);
    user.Heard("Giriş tarihi değişikliği işlemi yapılacaktır.");
    CHECK(user.form->sc_giristrh->Text() == DateText(Today().addDays(-1)));

    // Two dialogs come up in turn. The first takes the new code; whatever else comes must be a
    // Tbortam, since the cast to a reference throws on another form.
    user.inDialog = [](TForm& form) {
        if (auto* code = dynamic_cast<TfrmKodDegis*>(&form)) {
            code->YeniKod->SetText("120002");
            code->Click(*code->Tamam);
        } else
            form.Click(*dynamic_cast<Tbortam&>(form).tamam);
    };
    user.Choose(user.form->VerenKoduDeiiklii1);
    CHECK(Credits() == "120002 1000 31, 120002 500 31");  // days count from the entry date
    Expect("slip", "select distinct sc_verenk||' '||sc_aborclu from tblmcek", "120002 Deneme Ticaret Ltd. Şti.");
    CHECK(user.form->IsNew());  // as after every completion
}

int main()
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // The rows are undone after each test, as the next one enters its papers afresh and opens the
    // same paper number.
    for (const auto test : {WhatIsOffered, NineMore, TheSlipGetsAnotherDayAndGiver}) {
        test();
        nothingStays.Undo();
    }
    // The main form belongs to the session, so it is freed while the session still lives.
    TFaturaMainForm::Of(*session).Free();
    return failures;
}
