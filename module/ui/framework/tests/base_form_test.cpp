/*
 * Drives a small form on a real test database the way a user would, by keys, clicks and prepared
 * answers, and checks what the form, its navigator and its pickers do. TKodFrm is that form; it
 * writes down what reaches it, so main can check calls as well as results. The steps build on each
 * other: the current record, renamed rows and stored bounds carry over from one to the next. A
 * TPreparedAnswers object replies to windows and questions while it is in scope.
 */
#include "module/ui/framework/base_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/data_module.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/framework/navigator.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

static const TPickerDef Codes{"TBLCODES", {{"CODE", "Kod"}, {"NAME", "Ad"}}, "#-9106", "KIND = 'A'"};

struct TKodFrm : TFormChild {
    explicit TKodFrm(const TFormDef& def = {.tag = 1758, .width = 500, .height = 300})
        : TFormChild(nullptr, "KodFrm", def)
    {}
    // clang-format off
    Own<TXQuery> xqKod{this, "xqKod"};
    Own<TDataSource> dsKod{this, "dsKod"};
    // The data source must be declared above the edits, because their initialisers already use it.
    Ctl<TDBKEdit> Kod{this, "Kod", {.label = 1759, .button = "KodRehBtn", .lookup = &Codes, .source = dsKod,
        .field = "CODE"}};
    Ctl<TDBKEdit> Ad{this, "Ad", {.label = -9105, .source = dsKod, .field = "NAME"}};
    Ctl<TComboBox> Tur{this, "Tur"};
    Ctl<TKorBitButton> Yazdir{this, "Yazdir", {.text = "Yazdır", .click = ON(Print)}};
    Own<TPopupMenu> Menu1{this, "Menu1"};
    MenuItem Sil{Menu1, "Sil", {.msg = 1015}};
    // clang-format on
    void FormCreate(TComponent* sender) override
    {
        // Noted before the base class runs its own FormCreate, so main can tell that the caption
        // was there by then.
        seen = Caption();
        Yazdir->SetKorButtonType(kbtnPrint);
        xqKod->TableName = "TBLCODES";
        xqKod->MasterFields.SetText("CODE");
        dsKod->SetDataSet(xqKod);
        TFormChild::FormCreate(sender);
    }
    void Activate() override
    {
        TFormChild::Activate();
        // At the first showing the query is still closed and nothing is bound, so main binds the
        // record by hand after Open. A further form whose query is never opened stays unbound,
        // which the test of the form in front needs.
        if (xqKod->Active())
            Record.SetDS(dsKod);
    }
    // Adds the number of the action to a string, so one comparison checks which actions came, how
    // often and in what order.
    void KorDSMes(TNavAction action) override { heard += QString::number(action); }
    void Later(TComponent*) { heard += 'L'; }
    void Print(TComponent*) { printed++; }
    int printed = 0;
    QString seen, heard;
};

int main()
{
    db::TestDatabase database;
    {
        auto setUp = db::Connect(database.login());
        setUp->run("CREATE TABLE tblcodes (code varchar(10) PRIMARY KEY, name varchar(30), kind char)");
        // The names carry a ş, which the picker test later looks for as a plain capital S.
        for (const char* code : {"A1", "A2", "A3"})
            setUp->run("INSERT INTO tblcodes VALUES ($1, $2, 'A')", {code, std::string(code) + " şeker"});
    }
    // Module 1 and program 7 are the numbers that the form must take over when it is created.
    TBasisClass session({.KorvanUserId = 1, .AdminKullanici = true, .AktifModulNo = 1, .AktifProgramNo = 7},
        std::make_shared<TG_VClass>(), {}, database.login());
    SessionScope inForce(&session);
    auto* module = TDataModule::New<TBasGFrmDM>(nullptr);

    auto* form = TForm::New<TKodFrm>();
    // Created without an owner, the form must end up belonging to the data module.
    CHECK(form->Owner() == module && form->Visible() && form->KorMdlNo == 1 && form->KorPrgNo == 7);
    // Texts are there before the form's own creation; a hint is only what reads like one.
    CHECK(form->seen == GetModuleMessageText(1758) && form->Hint().isEmpty());
    CHECK(static_cast<TControl*>(form->FindComponent("Kod_L"))->Caption() == GetModuleMessageText(1759));
    CHECK(form->Sil->Caption == GetModuleMessageText(1015) && form->FindComponent("KodRehBtn"));
    ProcessMessages();
    CHECK(form->KorFormIsReady());
    auto* second = TForm::New<TKodFrm>();  // the same program once more
    // The name KodFrm is taken, so the second form gets a number behind it.
    CHECK(second->Owner() == module && second->Name() == "KodFrm_1");
    // Keeps this form's layout from being stored, so the bounds checked at the end can only be
    // those of the first form.
    second->CanDoSaveFormLayout = false;
    second->Close();
    ProcessMessages();

    // The navigator moves the form's dataset, by button and by key.
    form->xqKod->SQL.SetText("SELECT * FROM tblcodes ORDER BY code");
    form->xqKod->Open();
    form->Record.SetDS(form->dsKod);
    // On the first record with nothing changed there is a next one to go to, but nothing to post.
    CHECK(form->FormNavigator() && form->FormNavigator()->Button(nkNext).Enabled()
        && !form->FormNavigator()->Button(nkPost).Enabled());
    form->FormNavigator()->Button(nkNext).Click();
    CHECK(form->Kod->Text() == "A2" && form->heard == "2");
    form->Ad->SetFocus();
    // Print is bound to the click of Yazdir alone, so the count shows that Ctrl+P reached that
    // button while the focus was in Ad.
    form->Key('P', ssCtrl);
    CHECK(form->printed == 1);
    form->Key(VK_NEXT);
    CHECK(form->Kod->Text() == "A3");
    // Goes back from A3 to A1, the record that is now renamed, saved with F5 and read again.
    form->Key(VK_HOME, ssCtrl);
    form->Ad->SelectAll();
    form->Type("yeni");
    form->Record.KorButonSet();
    CHECK(!form->Record.ButtonEnabled(nkNext) && form->Record.ButtonEnabled(nkPost));
    form->Key(VK_F5);
    // Read through a connection of its own, so the new name must have reached the database and not
    // just the dataset.
    CHECK(db::Connect(database.login())->run("SELECT name FROM tblcodes WHERE code = 'A1'")->text(0, 0) == "yeni");

    // A form in front that has bound nothing moves and deletes nothing, least of all the record behind it.
    form->Record.KorButonSet();
    auto* front = TForm::New<TKodFrm>();
    front->CanDoSaveFormLayout = false;
    front->EnableDbNavigationMenu();
    CHECK(module->ActiveForm() == front && form->Record.ButtonEnabled(nkDelete));
    // A deletion let through by mistake would now go ahead without a question, and the checks
    // below would notice it.
    form->xqKod->DeleteWarning = false;
    const QString shown = form->Kod->Text();
    for (const TNavKind kind : {nkNext, nkInsert, nkDelete, nkPost}) {
        CHECK(!front->FormNavigator()->Button(kind).Enabled());
        // Called directly as well, since a disabled button would hide whether the action itself is
        // refused.
        front->Record.NavButtonClick(kind);
        CHECK(form->xqKod->State() == dsBrowse && form->Kod->Text() == shown && front->heard.isEmpty());
    }
    for (const uint16_t key : {VK_F8, VK_F7, VK_F5, VK_NEXT})  // it hears of the keys and may act itself
        front->Key(key);
    // One digit for each key in turn: F8 gives 4, F7 gives 7, F5 gives 6 and Page Down gives 2,
    // the same 2 as the next button gave above.
    CHECK(form->xqKod->State() == dsBrowse && form->Kod->Text() == shown && front->heard == "4762");
    // What happens to the record behind it changes the buttons of its own form.
    form->xqKod->Edit();
    form->Record.KorButonSet();
    CHECK(form->FormNavigator()->Button(nkPost).Enabled() && !front->FormNavigator()->Button(nkPost).Enabled());
    form->xqKod->Cancel();
    front->Close();
    ProcessMessages();
    form->Show();
    CHECK(form->FormNavigator()->Button(nkNext).Enabled());

    // Enter goes on, a second request replaces the first, Ctrl+F2 opens the picker of the field.
    form->heard.clear();
    form->CallLater(Method(form, &TKodFrm::Later));
    form->CallLater(Method(form, &TKodFrm::Later));
    ProcessMessages();
    CHECK(form->heard == "L");
    form->Kod->SetFocus();
    form->Key(VK_RETURN);
    CHECK(form->ActiveControl() == form->Ad);
    // A new row gives the picked code somewhere to go; it is cancelled after both pickers, so
    // nothing is stored.
    form->xqKod->Insert();
    form->Kod->SetFocus();
    {
        TPreparedAnswers answers({.Form = [](TForm& picker) {
            CHECK(picker.Caption() == GetModuleMessageText(-9106));
            // A1 is called yeni by now, so the first match is A2 and the Down key goes on to A3.
            // Case, the ş and the order of the words must not matter.
            picker.Type("SEKER a");
            picker.Key(VK_DOWN);
            picker.Key(VK_RETURN);
            return true;
        }});
        form->Key(VK_F2, ssCtrl);
        CHECK(form->Kod->Text() == "A3");
    }
    {
        TPreparedAnswers answers({.Form = [](TForm& picker) {
            picker.Key(VK_ESCAPE);
            return true;
        }});
        auto* button = static_cast<TRehberBtn*>(form->FindComponent("KodRehBtn"));
        button->Click();
        // Leaving the picker with Escape must give no row and keep the code chosen before.
        CHECK(!button->Row && form->Kod->Text() == "A3");
    }
    form->xqKod->Cancel();

    // Keys that fill a field leave alone what cannot be typed into.
    auto* code = new TKorEdit(form, "Sabit");
    code->SetParent(form);
    code->SetFocus();
    form->Type("12");
    // Read-only comes first, while the text is still "12". Once open, Ctrl+Enter fills it up to
    // "00012", and FillField then replaces that with "77".
    for (const bool open : {false, true}) {
        code->SetReadOnly(!open);
        form->Key(VK_RETURN, ssCtrl);
        CHECK(code->Text() == (open ? "00012" : "12"));
        FillField(code, "77");
        CHECK(code->Text() == (open ? "77" : "12"));
    }
    auto* button = new TButton(form, "Dugme");
    button->SetCaption("Sil");
    button->SetParent(form);
    button->SetFocus();
    form->Key(VK_RETURN, ssCtrl);
    // The same key on a button must not take its caption for a text to fill.
    CHECK(button->Caption() == "Sil");

    // In January the end of December is often the year before.
    for (const auto& [days, asks] : {std::pair(-360, false), {-400, true}, {14, false}, {358, true}}) {
        bool asked = false;
        TPreparedAnswers answers({.Question = [&](const QString&, int) {
            asked = true;
            return int(mrNo);
        }});
        // The answer is no, so the result must be false exactly when a question came. The call
        // stands left of &&, so asked is set before it is compared.
        CHECK(ConfirmDistantDate(NeededSession().WorkDate().addDays(days)) != asks && asked == asks);
    }
    // Who types such a day for a document stays in its field until he has confirmed it, and is asked once.
    auto* typedDay = new TKorMaskEdit(form, "Gun");
    typedDay->SetEditMask(GetDateEditMask());
    for (TWinControl* field :
        {static_cast<TWinControl*>(typedDay), static_cast<TWinControl*>(new TDateTimePicker(form))}) {
        field->SetParent(form);
        for (const bool ofDocument : {false, true})
            for (const bool byClick : {false, true}) {
                field->DocumentDay = ofDocument;
                int asked = 0, answer = mrNo;
                // Counts the question and then gives the present value of answer, which is caught
                // by reference and changes to yes halfway.
                TPreparedAnswers answers({.Question = [&](const QString&, int) { return asked++, answer; }});
                const auto leave = [&] {
                    if (byClick)
                        form->Press(*form->Ad);
                    else
                        form->Key(VK_TAB);
                    // True when the focus has really moved, whether by Tab or by a click on Ad.
                    return form->ActiveControl() != field;
                };
                field->SetFocus();
                CHECK(leave() && !asked);  // nothing was typed
                field->SetFocus();
                // The click round types 359 days ahead instead of 358, so the day differs from the
                // one that the Tab round left in the field.
                form->Type(NeededSession().WorkDate().addDays(358 + byClick).toString("ddMMyyyy").toUtf8());
                // A plain field is left without a question. One for a document keeps the focus
                // after the no, with one question asked.
                CHECK(leave() != ofDocument && asked == ofDocument);
                answer = mrYes;
                field->SetFocus();
                // Leaving again asks a second time, and the yes lets the user go; the last try
                // below must add no third question.
                CHECK(leave() && asked == 2 * ofDocument);
                field->SetFocus();
                CHECK(leave() && asked == 2 * ofDocument);
            }
    }

    // Bounds come back; the form frees itself.
    form->SetBounds(100, 80, 640, 400);
    // Turns empty when the form is freed, so it can be tested after form itself points to nothing.
    const TRef<TForm> alive(form);
    form->Key(VK_ESCAPE);
    ProcessMessages();
    CHECK(!alive);
    form = TForm::New<TKodFrm>();
    // The definition asks for a width of 500, so 640 can only come from the bounds stored when the
    // first form closed.
    CHECK(form->Left() == 100 && form->Width() == 640);
    form->ImportDataFlag = true;
    form->Close();
    ProcessMessages();
    // While ImportDataFlag is set, Close must leave the form open.
    CHECK(form->Visible());
    form->SetData("Deneme", 5);
    // Stored as "Deneme" and found as "DENEME": the name is matched without regard to case, and an
    // unknown one raises.
    CHECK(form->GetData("DENEME") == 5);
    CHECK_RAISES(std::invalid_argument, form->GetData("yok"));
    // The form that would not close is still owned by the module and goes with it.
    module->Free();
    return failures;
}
