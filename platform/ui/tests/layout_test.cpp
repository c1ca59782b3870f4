/*
 * Checks how forms place their controls: automatic rows of fields, aligned and anchored panels,
 * labels that size themselves, and groups arranged from a list of items. Each part builds a form
 * of its own, changes it and compares bounds, then frees it. Changes to a form that is already
 * laid out mostly go through Event, and the bounds are read after it returns, when the new layout
 * must be in place. The text widths are checked first, as the label checks build on them.
 */
#include "platform/ui/layout/layout.h"
#include "platform/base/check.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/tests/form_check.h"
#include "platform/ui/grid/string_grid.h"

// The name lives in one static buffer that the next call overwrites, so it must be used up before
// Number is called again.
static const char* Number(const char* kind, int i)
{
    static char name[32];
    std::snprintf(name, sizeof name, "%s%d", kind, i);
    return name;
}

struct TRowsForm : TForm {  // header groups, pages with many fields and a grid, buttons, a status bar
    // The members are built before this body runs, so Header and More are there to take the
    // fields. Each Ctl made in the loops is a temporary, but its edit stays on the form and is
    // later found by name, as H1 is. The comma makes Reh() part of the first loop, so it runs
    // after each header field.
    TRowsForm(int header, int extra) : TForm(nullptr, "Rows")
    {
        static const char* texts[] = {
            "Numara", "Cari Kodu", "Tarih", "Teslim Tarihi", "Özel Kod 1", "Açıklama", "Plasiyer Kodu"};
        for (int i = 0; i < header; i++)
            Ctl<TEdit>(Header, Number("H", i),
                {.text = texts[i % 7], .max = short(i % 3 ? 15 : 8), .button = i % 4 ? nullptr : "Reh"})
                ->Member = nullptr,
         Reh();
        for (int i = 0; i < extra; i++)
            Ctl<TEdit>(More, Number("E", i), {.text = texts[i % 7], .max = 100})->Member = nullptr;
    }
    // Every fourth header field asks for a button Reh. Renaming the one found, with the component
    // count as suffix, frees the name before the next such field is made.
    void Reh()
    {
        if (TComponent* button = FindComponent("Reh"))
            button->SetName(QString("Reh%1").arg(ComponentCount()));
    }
    Ctl<TGroupBox> Header{this, "Header", {.text = "Belge"}};
    Ctl<TGroupBox> Customer{this, "Customer", {.text = "Cari"}};
    Ctl<TEdit> Title{Customer, "Title", {.text = "Ünvan", .max = 100}};
    Ctl<TCheckBox> Locked{Customer, "Locked", {.text = "Kilitli"}};
    Ctl<TMemo> Note{Customer, "Note", {.text = "Not"}};
    Ctl<TPageControl> Pages{this, "Pages"};
    Ctl<TTabSheet> Lines{Pages, "Lines", {.text = "Kalemler"}};
    Ctl<TStringGrid> Grid{Lines, "Grid"};
    Ctl<TTabSheet> More{Pages, "More", {.text = "Ek"}};
    Ctl<TEdit> Unseen{this, "Unseen", {.chars = -1}};
    Ctl<TButton> Ok{this, "Ok", {.text = "Tamam"}};
    Ctl<TButton> Quit{this, "Quit", {.text = "Vazgeç"}};
    Ctl<TStatusBar> Status{this, "Status"};
};

static void RowsFit()
{
    // Width 0 keeps the size the form takes on Show, which must then fit 1366 x 768; otherwise the
    // given size is the limit.
    struct {
        int header, extra, width, height;
    } cases[] = {{4, 3, 0, 0}, {12, 40, 0, 0}, {12, 40, 1366, 680}, {30, 10, 1366, 680}, {20, 10, 1100, 640},
        {12, 8, 1920, 1000}};
    for (const auto& c : cases) {
        TForm* form = TForm::New<TRowsForm>(c.header, c.extra);
        form->Show();
        if (c.width)
            form->Event([&] { form->SetBounds(0, 0, c.width, c.height); });
        CHECK(form->Width() <= (c.width ? c.width : 1366) && form->Height() <= (c.height ? c.height : 768));
        // The print and the count are one statement joined by a comma, so each fault adds one to
        // failures.
        for (const QString& fault : FormFaults(*form))
            std::printf("%s, with %d and %d fields at %d x %d\n", qPrintable(fault), c.header, c.extra, form->Width(),
                form->Height()),
                failures++;
        form->Free();
    }
}

static void RowsAlign()
{
    auto* form = TForm::New<TRowsForm>(6, 3);
    form->Show();
    // Looks the control up anew on each call, so it gives the bounds after the latest change. The
    // name must exist, since the result of the cast is used unchecked.
    const auto edge = [&](const char* name) { return dynamic_cast<TControl*>(form->FindComponent(name))->Bounds(); };
    // Fields of a column share one left edge, which has to clear the label of H4 too, not just
    // their own labels.
    CHECK(edge("H1").x == edge("H2").x && edge("H1_L").x == edge("H2_L").x
        && edge("H1").x >= edge("H4_L").x + edge("H4_L").w);
    CHECK(edge("Title").x == edge("Locked").x && edge("Status").y + edge("Status").h == form->Height());
    CHECK(edge("Ok").y == edge("Quit").y && edge("Unseen").w == 0);
    // Kept to show that H3 moves up while H2 is hidden and returns to exactly the same place
    // afterwards.
    const int y = edge("H3").y;
    // leaves no hole, nor does its label
    form->Event([&] { dynamic_cast<TControl*>(form->FindComponent("H2"))->Hide(); });
    CHECK(edge("H3").y < y && edge("H2_L").w == 0);
    form->Event([&] { dynamic_cast<TControl*>(form->FindComponent("H2"))->Show(); });
    CHECK(edge("H3").y == y && edge("H2_L").w > 0);
    form->Free();
}

static void EdgesAndAnchors()
{
    struct TEdges : TForm {
        using TForm::TForm;
        Ctl<TPanel> Top{this, "Top", {.at = {.h = 40}, .align = alTop}};
        Ctl<TPanel> Second{this, "Second", {.at = {.h = 30}, .align = alTop}};
        Ctl<TPanel> Left{this, "Left", {.at = {.w = 100}, .align = alLeft}};
        Ctl<TPanel> Rest{this, "Rest", {.align = alClient}};
        Ctl<TPanel> Bottom{this, "Bottom", {.at = {.h = 20}, .align = alBottom}};
        Ctl<TEdit> Wide{Rest, "Wide", {.at = {10, 10, 100, 26}}};
        Ctl<TButton> Corner{Rest, "Corner", {.at = {300, 200, 80, 28}}};
    };
    auto* form = new TEdges(nullptr);
    form->SetBounds(0, 0, 500, 400);
    form->Wide->SetAnchors({akLeft, akTop, akRight});
    form->Corner->SetAnchors({akRight, akBottom});
    form->Realign();
    // Top and bottom panels take the full width before the left one gets its height: 400 - 40 - 30
    // - 20 = 310. Rest gets what remains, 500 - 100 = 400 wide, although Bottom is declared after
    // it. The inner parentheses keep the commas of TBounds from splitting the macro argument.
    CHECK((form->Second->Bounds() == TBounds{0, 40, 500, 30} && form->Left->Bounds() == TBounds{0, 70, 100, 310}));
    CHECK((form->Rest->Bounds() == TBounds{100, 70, 400, 310} && form->Bottom->Bounds() == TBounds{0, 380, 500, 20}));
    // Rest grows by 100 and 50. Wide is held at both sides and stretches from 100 to 200; Corner
    // is held right and below, so it moves from 300, 200 to 400, 250 and keeps its size.
    form->Event([&] { form->SetBounds(0, 0, 600, 450); });
    CHECK((form->Wide->Bounds() == TBounds{10, 10, 200, 26} && form->Corner->Bounds() == TBounds{400, 250, 80, 28}));
    form->Event([&] { form->Top->Hide(); });
    CHECK(form->Second->Top() == 0);
    form->Event([&] { form->Top->Show(); });  // comes back to its own place
    CHECK(form->Top->Top() == 0 && form->Second->Top() == 40);
    // Panels on the same edge are stacked by their position, so a top of 100 puts this one after
    // Second, at 30.
    form->Event([&] { form->Top->SetTop(100); });  // now behind the other
    CHECK(form->Second->Top() == 0 && form->Top->Top() == 30);
    form->Free();
}

static void LabelsFollowTheirText()
{
    struct TLabels : TForm {
        using TForm::TForm;
        Ctl<TLabel> Loose{this, "Loose", {.text = "Kod", .at = {10, 10}}};
        Ctl<TLabel> Fixed{this, "Fixed", {.text = "Kod", .at = {10, 40, 90, 18}}};
    };
    auto* form = TForm::New<TLabels>(nullptr);
    // Loose was given no width and takes that of its text, while the 90 given to Fixed outlasts
    // the longer caption below.
    CHECK((form->Loose->Bounds() == TBounds{10, 10, TextWidth("Kod"), 18}));
    form->Loose->SetCaption("Plasiyer Kodu");  // at once: others are placed after it
    form->Fixed->SetCaption("Plasiyer Kodu");
    CHECK(form->Loose->Width() == TextWidth("Plasiyer Kodu") && form->Fixed->Width() == 90);
    form->Free();
}

static void FieldGroups()
{
    struct TGroups : TForm {
        using TForm::TForm;
        Ctl<TGroupBox> Group{this, "Group", {.at = {0, 0, 200, 100}}};
        Ctl<TGroupBox> Header{this, "_FaturaSabitGrp", {.at = {0, 200, 50, 100}}};
    };
    auto* form = new TGroups(nullptr);
    std::vector<TLayoutItem> items;
    // Makes an edit and its label, both owned by the form but shown in the given group, and lists
    // them as one item. The edit is returned for the checks.
    const auto field = [&](TWinControl* in, const char* name, const char* labelName) {
        auto* edit = new TEdit(form, name);
        auto* label = new TLabel(form, labelName);
        edit->SetParent(in);
        label->SetParent(in);
        edit->SetBounds(0, 0, 100, 20);
        label->SetBounds(0, 0, 40, 10);  // a given size stays
        items.push_back({edit, label});
        return edit;
    };
    TEdit* a = field(form->Group, "A", "A_L");
    // Arranging destroys a hidden field along with its label. TRef turns null when that happens,
    // where a plain pointer would be left dangling.
    TRef<TEdit> b = field(form->Group, "B", "B_L");
    TEdit* c = field(form->Group, "C", "C_X");
    TEdit* d = field(form->Group, "D", "D_L");
    b->Hide();
    ArrangeGroupControls(form->Group, false, items);
    // The label keeps its height of 10 and starts at 10, so the edit follows right below it at 20.
    CHECK((a->Bounds() == TBounds{12, 20, 100, 20} && items[0].label->Bounds() == TBounds{12, 10, 40, 10}));
    CHECK(!b && !form->FindComponent("B_L"));
    // A second field beside the first would end at 12 + 100 + 100 = 212 at least, past the group's
    // width of 200.
    CHECK(d->Left() == 12 && d->Top() > c->Top() && c->TabOrder() < d->TabOrder());  // too wide for one row
    CHECK(form->Group->Height() == d->Top() + 20 + 10);

    items.clear();
    for (const char* name : {"E", "F", "G"})
        field(form->Header, name, (std::string(name) + "_L").c_str());
    items[0].main->Hide();
    // The items are now E, G, F. With E hidden and destroyed, G must come first in the tab order
    // although F was made earlier.
    std::swap(items[1], items[2]);
    ArrangeGroupControls(form->Header, true, items);  // the layout of the form sets them
    CHECK(!form->FindComponent("E") && form->Header->TabList()[0]->Name() == "G");
    form->Free();
}

int main()
{
    // A single & marks a key and takes no width, while && draws one &, so A&&B is wider than A&B.
    CHECK(TextWidth("") == 0 && TextWidth("&Kaydet") == TextWidth("Kaydet") && TextWidth("A&&B") > TextWidth("A&B"));
    // as the font draws it, or a pixel more
    CHECK(TextWidth("İskonto Oranı (%)") == 106 && TextWidth("İskonto Oranı (%)", true) == 111);
    RowsFit();
    RowsAlign();
    EdgesAndAnchors();
    LabelsFollowTheirText();
    FieldGroups();
    return failures;
}
