/*
 * Drives one form of pages, lists, buttons and fields by simulated keys, clicks and direct calls,
 * and checks both the resulting state and the events. Handlers append words to the shared string
 * heard, and Heard() returns and empties it, so a check sees just the events since the last call.
 * The groups run in a fixed order on the same form and leave their changes behind: Choices frees a
 * button, Freeing a whole page.
 */
#include "platform/base/check.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/tool_bar.h"

static QString heard;  // what handlers said, one after the other
// Members are built in the order they are declared, and a control takes its parent as the first
// argument, so a container has to stand above what lies on it: Sayfalar, then Bir, then BirEdit.
struct TControlsForm : TForm {
    TControlsForm() : TForm(nullptr, "ControlsForm") {}
    Ctl<TPageControl> Sayfalar{this, "Sayfalar"};
    Ctl<TTabSheet> Bir{Sayfalar, "Bir"};
    Ctl<TEdit> BirEdit{Bir, "BirEdit"};
    Ctl<TTabSheet> Iki{Sayfalar, "Iki"};
    Ctl<TPanel> Panel{Iki, "Panel"};
    Ctl<TComboBox> Tip{Panel, "Tip", {.change = ON(TipChange), .click = ON(TipClick)}};
    Ctl<TEdit> IkiEdit{Panel, "IkiEdit", {.label = 1}};
    Ctl<TTabSheet> Uc{Sayfalar, "Uc"};
    Ctl<TCheckBox> Kdv{Uc, "Kdv", {.click = ON(Say)}};
    Ctl<TRadioButton> Alis{Uc, "Alis", {.click = ON(Say)}};
    Ctl<TRadioButton> Satis{Uc, "Satis", {.click = ON(Say)}};
    Ctl<TRadioGroup> Yon{Uc, "Yon", {.click = ON(Say)}};
    Ctl<TCheckListBox> Liste{Uc, "Liste", {.click = ON(Say)}};
    Ctl<TDateTimePicker> Gun{Uc, "Gun", {.change = ON(Say)}};
    Ctl<TSpeedButton> Sol{Uc, "Sol", {.click = ON(Say)}};
    Ctl<TSpeedButton> Sag{Uc, "Sag", {.click = ON(Say)}};
    Ctl<TStatusBar> Durum{this, "Durum"};
    void Say(TComponent* sender) { heard += sender->Name() + ' '; }
    void TipChange(TComponent*) { heard += "change "; }
    void TipClick(TComponent*) { heard += "click "; }
    void TipSelect(TComponent*) { heard += "select "; }
    void TipDrop(TComponent*) { heard += "drop "; }
    void TipClose(TComponent*) { heard += "close "; }
    // Asked before the switch, so ActivePage() is still the page about to be left. With allow set
    // to false the switch is refused.
    void Changing(TComponent*, bool& allowed)
    {
        heard += "leave " + Sayfalar->ActivePage()->Name() + ' ';
        allowed = allow;
    }
    void Page(TComponent*) { heard += "at " + Sayfalar->ActivePage()->Name() + ' '; }
    void FreeSender(TComponent* sender) { sender->Free(); }
    void NameUnknownEvent() { SetupControl(new TLabel(this, "Etiket"), this, {.change = ON(Say)}, nullptr); }
    bool allow = true;
};
static TControlsForm* form;
static QString Heard() { return std::exchange(heard, {}).trimmed(); }

// SelectPage and SelectNextPage act for the user: they ask OnChanging and report to OnChange.
// SetActivePage acts for the program and fires neither.
static void Pages()
{
    TPageControl& pages = *form->Sayfalar;
    pages.OnChanging = Method(form, &TControlsForm::Changing);
    pages.OnChange = Method(form, &TControlsForm::Page);
    CHECK(pages.ActivePage() == form->Bir && form->BirEdit->SetFocus() && !form->IkiEdit->CanFocus()
        && !form->IkiEdit->SetFocus());
    form->allow = false;
    CHECK(!pages.SelectPage(form->Iki) && Heard() == "leave Bir" && form->BirEdit->Focused());
    form->allow = true;
    CHECK(pages.SelectPage(form->Iki) && Heard() == "leave Bir at Iki" && form->Tip->Focused());
    pages.SetActivePage(form->Bir);
    CHECK(Heard().isEmpty());
    form->Event([] {});  // the focus leaves the page that nobody sees
    CHECK(form->BirEdit->Focused());
    form->Iki->SetTabVisible(false);
    CHECK(pages.SelectNextPage(true) && Heard() == "leave Bir at Uc" && pages.SelectNextPage(true)
        && pages.ActivePage() == form->Bir);
    pages.SetActivePage(form->Iki);  // a hidden tab can be the active page
    CHECK(form->IkiEdit->SetFocus() && pages.HasTabRow());
    form->Bir->SetTabVisible(false);
    form->Uc->SetTabVisible(false);
    CHECK(!pages.HasTabRow() && pages.ActivePage() == form->Iki);
    for (TTabSheet* page : {form->Bir.get(), form->Iki.get(), form->Uc.get()})
        page->SetTabVisible(true);
    pages.SetActivePage(form->Bir);
    form->Bir->SetTabVisible(false);  // the next one takes its place
    CHECK(pages.ActivePage() == form->Iki);
    form->Bir->SetTabVisible(true);
    // The order becomes Uc, Bir, Iki. The active page is kept as a page, not as a number: Iki
    // moves from index 1 to 2 and stays active.
    form->Uc->SetPageIndex(0);
    CHECK(pages.ActivePage() == form->Iki && pages.Pages(0) == form->Uc && form->Bir->PageIndex() == 1);
    pages.SetTabsAtLeft(100);  // below each other: the pages lie beside them, arrows go up and down
    CHECK(pages.ClientRect().x == 100 && pages.ClientRect().y == 0 && !pages.KeyAction(VK_RIGHT, 0)
        && pages.KeyAction(VK_UP, 0) && pages.ActivePage() == form->Bir);
    pages.SetActivePage(form->Iki);
    pages.SetTabsAtLeft(0);
    auto* stray = new TTabSheet(form, "stray");
    CHECK_RAISES(std::invalid_argument, pages.SetActivePage(stray));
    // Words of switches that no check has read must not leak into the next test.
    Heard();
}

static void Combo()
{
    TComboBox& combo = *form->Tip;
    int lines[] = {10, 20, 30};
    combo.Items.Add("Açık", &lines[0]);
    combo.Items.Add("Kapalı", &lines[1]);
    combo.Items.Add("Muhtelif", &lines[2]);
    combo.OnDropDown = Method(form, &TControlsForm::TipDrop);
    combo.OnCloseUp = Method(form, &TControlsForm::TipClose);

    // One step and what has to follow: the events heard, the chosen index and the text. A case
    // starts from what the one before it left, so cases cannot be reordered or dropped on their
    // own.
    struct TCase {
        const char* what;
        std::function<void()> act;
        const char* events;
        int index;
        const char* text;
    };
    const auto key = [&](uint16_t k, unsigned shift = 0) { return [=] { form->Key(k, shift); }; };
    // Text matches an item regardless of case: "açık" picks index 0 but stays as written. Moving
    // through the open list fires nothing; Enter takes the line after the close event, Esc keeps
    // the old one. A line inserted above the chosen one shifts the index from 0 to 1 without an
    // event.
    const TCase cases[] = {{"by program", [&] { combo.SetItemIndex(1); }, "", 1, "Kapalı"},
        {"text of an item", [&] { combo.SetText("açık"); }, "change", 0, "açık"},
        {"free text", [&] { combo.SetText("Başka"); }, "change", -1, "Başka"},
        {"typed",
            [&] {
                combo.SelectAll();
                form->Type("Açık");
            },
            "change change change change", 0, "Açık"},
        {"arrow", key(VK_DOWN), "click change", 1, "Kapalı"}, {"open", key(VK_DOWN, ssAlt), "drop", 1, "Kapalı"},
        {"look", key(VK_DOWN), "", 1, "Kapalı"}, {"Esc", key(VK_ESCAPE), "close", 1, "Kapalı"},
        {"open again", key(VK_F4), "drop", 1, "Kapalı"}, {"look again", key(VK_UP), "", 1, "Kapalı"},
        {"Enter", key(VK_RETURN), "close click change", 0, "Açık"},
        {"the same again", [&] { combo.UserSelect(0); }, "", 0, "Açık"},
        {"line before it", [&] { combo.Items.Insert(0, "Yeni"); }, "", 1, "Açık"},
        {"OnSelect",
            [&] {
                // With OnSelect set, a choice reports to it and no longer to OnChange.
                combo.OnSelect = Method(form, &TControlsForm::TipSelect);
                combo.UserSelect(3);
            },
            "click select", 3, "Muhtelif"},
        {"read only",
            [&] {
                combo.SetReadOnly(true);
                combo.UserSelect(1);
                combo.SetReadOnly(false);
            },
            "", 3, "Muhtelif"},
        {"list only",
            [&] {
                combo.OnSelect = {};
                combo.SetStyle(csDropDownList);
                combo.SetText("Başka");
            },
            "", -1, ""},
        {"first letters", [&] { form->Type("ka"); }, "click change", 2, "Kapalı"},
        {"left, and looked for another",
            [&] {
                // Leaving the combo forgets the letters typed so far. Otherwise the "a" would be
                // added to "ka", and no item begins with "kaa".
                form->Key(VK_TAB);
                combo.SetFocus();
                form->Type("a");
            },
            "click change", 1, "Açık"},
        {"and back", [&] { form->Key(VK_DOWN); }, "click change", 2, "Kapalı"},
        {"its line goes", [&] { combo.Items.Delete(2); }, "", -1, ""},
        {"a word that begins like others",
            [&] {
                // The new lines get the indexes 3, 4 and 5. Letters add up to a prefix: "I" finds
                // 3, "II" finds 4, "III" finds 5, and the blank and the "s" still fit there, so
                // three choices are reported.
                for (const char* list : {"I sayılı", "II sayılı", "III sayılı"})
                    combo.Items.Add(list);
                form->Type("III s");
            },
            "click change click change click change", 5, "III sayılı"},
        {"the same letter again",
            [&] {
                // From index 5 the first "m" finds Mevcut at 6; the same letter again goes on to
                // the next match and wraps round to Muhtelif at 2.
                combo.Items.Add("Mevcut");
                form->Type("mm");
            },
            "click change click change", 2, "Muhtelif"},
        {"nothing left",
            [&] {
                combo.Items.Clear();
                form->Key(VK_DOWN);
            },
            "", -1, ""}};
    form->Sayfalar->SetActivePage(form->Iki);
    combo.SetFocus();
    Heard();
    for (const TCase& c : cases) {
        c.act();
        const QString events = Heard();
        // A mismatch is printed and counted but the run goes on, so later cases may fail merely
        // because they start from a wrong state.
        if (events != c.events || combo.ItemIndex() != c.index || combo.Text() != QString::fromUtf8(c.text))
            std::printf("combo, %s: \"%s\" %d \"%s\"\n", c.what, qPrintable(events), combo.ItemIndex(),
                qPrintable(combo.Text())),
                failures++;
    }
}

static void Choices()
{
    form->Sayfalar->SetActivePage(form->Uc);
    form->Kdv->SetChecked(true);  // also by program
    form->Kdv->SetChecked(true);
    CHECK(Heard() == "Kdv");
    // ShowState changes the mark without an event, unlike SetChecked; ShowItemIndex below does the
    // same for the group.
    form->Kdv->ShowState(cbUnchecked);
    CHECK(Heard().isEmpty());
    form->Kdv->AllowGrayed = true;
    form->Kdv->SetFocus();
    form->Key(VK_SPACE);
    CHECK(form->Kdv->State() == cbGrayed && !form->Kdv->Checked());
    form->Key(VK_SPACE);
    CHECK(form->Kdv->Checked() && Heard() == "Kdv Kdv");

    form->Alis->SetChecked(true);
    form->Satis->Click();
    CHECK(!form->Alis->Checked() && Heard() == "Alis Satis");
    form->Satis->SetFocus();
    form->Key(VK_UP);
    CHECK(form->Alis->Checked() && form->Alis->Focused() && Heard() == "Alis");

    form->Yon->Items.SetText("Giriş\nÇıkış");
    form->Yon->ShowItemIndex(1);
    form->Yon->SetItemIndex(0);
    CHECK(Heard() == "Yon");
    form->Yon->SetItemIndex(7);
    CHECK(form->Yon->ItemIndex() == -1);
    form->Yon->Items.SetText("&Giriş\nÇı&kış");
    CHECK(form->Key('K', ssAlt) && form->Yon->ItemIndex() == 1 && form->ActiveControl() == form->Yon);

    TCheckListBox& list = *form->Liste;
    list.OnClickCheck = Method(form, &TControlsForm::Say);
    list.Items.SetText("a\nb\nc\nd");
    list.SetChecked(2, true);
    list.SetItemEnabled(1, false);
    Heard();
    list.UserCheck(1);
    list.UserCheck(3);
    CHECK(Heard() == "Liste" && list.Checked(2) && list.Checked(3) && !list.Checked(1));
    list.Items.Delete(3);
    list.Items.Add("yeni");
    CHECK(!list.Checked(3));  // its mark went with the old line
    list.MultiSelect = true;
    list.UserSelect(0);
    list.UserSelect(2, ssShift);
    CHECK(list.SelCount() == 3);
    list.UserSelect(1, ssCtrl);
    CHECK(list.SelCount() == 2 && !list.Selected(1) && list.ItemIndex() == 1);

    form->Sol->GroupIndex = form->Sag->GroupIndex = 1;
    form->Kdv->SetFocus();
    Heard();
    CHECK(form->Click(*form->Sol) && form->Click(*form->Sag) && form->Kdv->Focused() && form->Sag->Down()
        && !form->Sol->Down());
    form->Sag->SetEnabled(false);
    form->Sag->Click();
    CHECK(Heard() == "Sol Sag");
    form->Sol->OnClick = Method(form, &TControlsForm::FreeSender);
    // The handler frees the button while its Click() is still running; afterwards the form's
    // member reads as null.
    form->Sol->Click();
    CHECK(!form->Sol);
}

static void Dates()
{
    TDateTimePicker& day = *form->Gun;
    day.MinDate = QDate(1990, 1, 1);
    // changes is the number of OnChange calls. A typed day is remembered while month and year
    // follow: from 30.04.2027, 31 is cut to 30 and changes nothing, then March brings 31.03. From
    // 05.02.2027, 29 becomes 28, the first change, and the year 2028 brings 29.02., the second. A
    // date before MinDate becomes MinDate, and month 13 is not taken.
    const struct {
        const char* start;
        const char* keys;
        const char* text;
        int changes;
    } cases[] = {{"05.07.2024", "1208", "12.08.2024", 2}, {"05.07.2024", "3.8.", "03.08.2024", 2},
        {"31.01.2024", ">2.", "29.02.2024", 1}, {"05.07.2024", "+", "06.07.2024", 1},
        {"30.04.2027", "31.03.2027", "31.03.2027", 1}, {"05.02.2027", "29022028", "29.02.2028", 2},
        {"05.02.2027", "31.", "28.02.2027", 1}, {"05.07.2024", ">>1980", "01.01.1990", 1},
        {"05.07.2024", ">13", "05.07.2024", 0}, {"05.07.2024", "", "05.07.2024", 0},
        {"01.01.1990", "-", "01.01.1990", 0}};
    for (const auto& c : cases) {
        // Leaving the field and entering it again puts the input back on the day, wherever the
        // last case stopped.
        form->Kdv->SetFocus();
        day.SetText(c.start);
        day.SetFocus();
        Heard();
        for (const char* key = c.keys; *key; key++)
            *key == '>'       ? form->Key(VK_RIGHT)
                : *key == '+' ? form->Key(VK_UP)
                : *key == '-' ? form->Key(VK_DOWN)
                              : form->Char(char16_t(*key));
        const int changes = int(Heard().count("Gun"));
        if (day.Text() != c.text || changes != c.changes)
            std::printf("%s + %s: %s, %d changes\n", c.start, c.keys, qPrintable(day.Text()), changes), failures++;
    }
    day.SetText("nonsense");
    CHECK(day.Text() == "01.01.1990");
    day.SetKind(dtkTime);
    day.SetText("08:30");
    CHECK(day.Time() == QTime(8, 30) && day.Date() == QDate(1990, 1, 1));
}

static void Containers()
{
    form->IkiEdit->SetEnabled(false);
    form->Panel->SetEnabled(false);
    CHECK(!form->Tip->Enabled());
    form->Panel->SetEnabled(true);
    CHECK(form->Tip->Enabled() && form->IkiEdit->Enabled());  // also the one that was disabled on its own

    form->Durum->SetPanel(2, "Hazır");
    CHECK(
        form->Durum->PanelCount() == 3 && form->Durum->Panels(2).Text() == "Hazır" && form->Durum->Panel(9).isEmpty());

    TWinControl& panel = *form->Panel;  // combo, edit
    auto* third = new TEdit(form, "third");
    third->SetParent(&panel);
    // Taking a place moves the others: third pushes the combo to 1 and the edit to 2, then the
    // combo takes 2 and the edit goes back to 1. Freeing third closes the gap.
    third->SetTabOrder(0);
    CHECK(panel.TabList() == std::vector<TWinControl*>({third, form->Tip, form->IkiEdit}));
    form->Tip->SetTabOrder(form->IkiEdit->TabOrder());
    CHECK(panel.TabList() == std::vector<TWinControl*>({third, form->IkiEdit, form->Tip}));
    third->Free();
    CHECK(panel.TabList() == std::vector<TWinControl*>({form->IkiEdit, form->Tip}) && form->Tip->TabOrder() == 1);
    // The panel itself lies on Iki, so it cannot become Iki's parent.
    CHECK_RAISES(std::invalid_argument, form->Iki->SetParent(&panel));
    CHECK_RAISES(std::invalid_argument, form->NameUnknownEvent());  // it would never run

    panel.SetColor(clCream);
    panel.SetFontStyle({fsBold});
    auto* label = static_cast<TLabel*>(form->FindComponent("IkiEdit_L"));
    CHECK(label && label->FocusControl == form->IkiEdit && label->Color() == clCream
        && label->Font().Style.contains(fsBold));
    CHECK(
        form->IkiEdit->Color() == clDefault && form->Tip->Font() == panel.Font() && form->Bir->Font() != panel.Font());
    // One setting of its own cuts the label off with the whole font it has by then, so it stays
    // bold when the panel returns to its parent's font and the combo loses the bold.
    label->SetFontColor(clRed);
    panel.SetParentFont(true);
    CHECK(label->Font().Color == clRed && label->Font().Style.contains(fsBold)
        && !form->Tip->Font().Style.contains(fsBold));
    panel.Rare().Constraints.MinWidth = 100;
    panel.SetBounds(1, 2, 50, 60);
    CHECK(panel.Bounds() == (TBounds{1, 2, 100, 60}) && panel.Prop("Width") == 100);

    TScrollBox& box = *new TScrollBox(form, "box");
    box.SetBounds(0, 0, 100, 100);
    label->SetParent(&box);
    label->SetBounds(10, 300, 50, 20);
    // The label ends at 300 + 20 = 320 and the box is 100 high, so 220 is the least scroll that
    // shows it whole, and also the furthest one possible. Top() remains the place in the content
    // and does not move with the scroll.
    box.ScrollIntoView(label);
    CHECK(box.ScrollTop() == 220 && label->Top() == 300);
    box.ScrollTo(0, 10000);
    CHECK(box.ScrollTop() == 220);
    box.SetParent(form);
    auto* low = new TEdit(form, "low");
    low->SetParent(&box);
    low->SetBounds(0, 10, 50, 20);
    CHECK(low->SetFocus() && box.ScrollTop() == 10);  // what has the focus can be seen
    box.SetBounds(0, 0, 400, 400);
    LayOut(box);
    CHECK(box.ScrollTop() == 0);  // everything fits
}

// Has to run last: it destroys the page Iki, whose controls the earlier tests use.
static void Freeing()
{
    form->Sayfalar->SetActivePage(form->Iki);
    form->IkiEdit->SetFocus();
    form->Iki->Free();  // a page goes with everything on it, the focused field too
    CHECK(!form->Iki && !form->Panel && !form->IkiEdit && !form->ActiveControl());
    // An empty event is enough for the form to find another control for the focus.
    form->Event([] {});
    CHECK(form->ActiveControl() && form->ActiveControl()->CanFocus());
}

int main()
{
    form = TForm::New<TControlsForm>();
    Pages();
    Combo();
    Choices();
    Dates();
    Containers();
    Freeing();
    form->Free();
    return failures;
}
