// Menus, dialogs and questions without a display.
#include "platform/ui/questions.h"
#include "platform/base/check.h"
#include "platform/ui/asking_between.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/menu.h"
#include <QScopedValueRollback>

// Without prepared answers a notice or an error returns mrOk at once, but a real question raises
// EUnanswered. An answer of mrNone counts as no answer, so the print question raises even while
// prepared is in force.
static void Questions()
{
    CHECK(AskUser("Kaydedildi", mkNotice) == mrOk && AskUser("Hata", mkError) == mrOk);
    for (int kind : {int(mkYesNo), int(mkYesNoCancel), 4, 8})
        CHECK_RAISES(EUnanswered, AskUser("Silinsin mi?", kind));
    TPreparedAnswers prepared({.Form = {},
        .Question = [](const QString& text, int) { return text.startsWith("Sil") ? mrYes : mrNone; },
        .Dialog = {}});
    CHECK(AskUser("Silinsin mi?", mkYesNo) == mrYes);
    CHECK_RAISES(EUnanswered, AskUser("Yazdırılsın mı?", mkYesNo));
}

// The user is asked while the deed is taken back, and its last run has all his answers.
static void AskedBetween()
{
    // Run one stops at the first question, run two at the second, and run three gets both answers
    // and reaches the end. That makes begun 3, while each question is put just once.
    bool inside = false;
    int begun = 0;
    QStringList asked, done;
    const TPreparedAnswers prepared({.Form = {},
        .Question =
            [&](const QString& text, int) {
                CHECK(!inside);
                asked += text;
                return text == "Silinsin mi?" ? mrYes : mrNo;
            },
        .Dialog = {}});
    AskingBetween([&] {
        // Puts inside back to false however the run is left, also when an open question throws out
        // of it. The answering function relies on this to see that no run is under way.
        const QScopedValueRollback open(inside, true);
        begun++;
        const bool deletes = AskUser("Silinsin mi?", mkYesNo) == mrYes,
                   prints = AskUser("Basılsın mı?", mkYesNo) == mrYes;
        // Reached in the last run alone, so done holds one entry: 1 for the yes and 0 for the no.
        done += QString("%1 %2").arg(deletes).arg(prints);
    });
    CHECK(begun == 3 && asked == QStringList({"Silinsin mi?", "Basılsın mı?"}) && done == QStringList{"1 0"});
}

static void FileDialogs()
{
    const char* excel = "Excel (*.xls;*.xlsx)|*.xls;*.xlsx";
    const char* all = "Excel|*.xls|Hepsi|*.*";
    // The extension is compared without regard to case, so .XLSX passes. In a filter of several
    // parts a match with one is enough: *.* lets the csv through.
    struct {
        const char* filter;
        const char* chosen;
        bool accepted;
    } cases[] = {
        {excel, "/belge/FİYAT.XLSX", true},
        {excel, "/belge/fiyat.csv", false},
        {excel, "/belge.xls/fiyat", false},  // the folder's extension does not count
        {all, "/belge/fiyat.csv", true},
        {"", "/belge/fiyat", true},
    };
    TOpenDialog& open = *new TOpenDialog(nullptr);
    // The answers prepared by the earlier tests ended with their scope, so nothing answers this
    // dialog.
    CHECK_RAISES(EUnanswered, open.Execute());
    for (const auto& c : cases) {
        // Declared before prepared, whose function writes to it, and empty anew for each case. A
        // refused file must produce a message, an accepted one none; Files holds the chosen path
        // either way.
        QString told;
        TPreparedAnswers prepared({.Form = {},
            .Question =
                [&](const QString& text, int) {
                    told = text;
                    return mrOk;
                },
            .Dialog =
                [&](TCommonDialog& dialog) {
                    // The cast holds because the dialogs run here are open and save dialogs, both
                    // file dialogs.
                    static_cast<TFileDialog&>(dialog).FileName = c.chosen;
                    return mrOk;
                }});
        open.Filter = c.filter;
        CHECK(open.Execute() == c.accepted && told.isEmpty() == c.accepted && open.Files == QStringList{c.chosen});
    }
    TSaveDialog& save = *new TSaveDialog(nullptr);
    // Added when the chosen name has no extension: fatura becomes fatura.xml.
    save.DefaultExt = "xml";
    TPreparedAnswers prepared({.Form = {}, .Question = {}, .Dialog = [](TCommonDialog& dialog) {
                                   static_cast<TFileDialog&>(dialog).FileName = "/belge/fatura";
                                   return mrOk;
                               }});
    CHECK(save.Execute() && save.FileName == "/belge/fatura.xml");
    open.Free();
    save.Free();
}

struct TMenuForm : TForm {
    using TForm::TForm;
    Own<TPopupMenu> Popup{this, "Popup"};
    MenuItem New{Popup, "New", {.text = "&Yeni"}};
    MenuItem Copy{Popup, "Copy", {.text = "Kopyala", .shortCut = "Ctrl+Shift+F2", .click = ON(Clicked)}};
    Ctl<TEdit> Field{this, "Field"};
    // Sets the state of Copy just before the menu is used, by the control it is used on, and
    // counts its runs so that Menus can tell when it was called.
    void Opens(TComponent*)
    {
        Copy->Enabled = Popup->PopupComponent == Field;
        opened++;
    }
    void Clicked(TComponent*) { clicked++; }
    int opened = 0, clicked = 0;
};

static void Menus()
{
    auto* form = TForm::New<TMenuForm>(nullptr);
    form->Popup->OnPopup = Method(form, &TMenuForm::Opens);
    form->SetPopupMenu(form->Popup);
    form->Show();
    // Field has no menu of its own and falls back to that of the form. Find ignores case and the &
    // mark, so yeni finds &Yeni.
    CHECK(PopupMenuOf(form->Field) == form->Popup && form->Popup->Find("yeni") == form->New);
    // Set wrong on purpose: the key works only if Opens runs first and enables the item again.
    form->Copy->Enabled = false;
    CHECK(form->Key(VK_F2, ssCtrl | ssShift) && form->clicked == 1 && form->opened == 1);  // its states were set before
    // No item has F3, so the key is not taken and OnPopup does not run.
    CHECK(!form->Key(VK_F3) && form->opened == 1);

    TMenuItem* sub = form->New->Add("Excel", Method(form, &TMenuForm::Clicked), "Ctrl+E");
    form->New->Visible = false;
    CHECK(!form->Key('E', ssCtrl));  // below a hidden item
    form->New->Visible = true;
    CHECK(form->Key('E', ssCtrl) && form->clicked == 2);
    // A disabled item ignores even a direct Click, so the count stays at 2.
    sub->Enabled = false;
    sub->Click();
    CHECK(form->clicked == 2);
    // Freeing an item takes it out of its parent's list and out of Find. Freeing New also empties
    // the form's handle to it, and Copy is left alone in the menu.
    sub->Free();
    CHECK(form->New->Items().empty() && !form->Popup->Find("Excel"));
    form->New->Free();
    CHECK(!form->New && form->Popup->Items().size() == 1);
    form->Free();
}

int main()
{
    Questions();
    AskedBetween();
    FileDialogs();
    Menus();
    return failures;
}
