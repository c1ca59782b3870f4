/*
 * Builds the popup menus of the entry form and runs the steps after a save, both from tables that
 * static objects of other files fill at program start. The tables come first, because the
 * constructor of TFormMenus turns their rows into menu items that keep pointers to them. Opening a
 * menu makes a new TMenuContext, asks the rules of the rows and sets the items; a click makes
 * another context and runs the action or opens the screen. The boxes for the follow-ups are shown
 * before the save, and the run after it reads their state.
 */
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"

// ---- The tables. They are filled as the program starts.

namespace {
// Several files may use the same menu and place, hence the multimaps; rows with equal keys stand
// in the order in which they were registered. Nodes of a map do not move, so the pointers that
// TFormMenus keeps to rows outlive later insertions.
struct TMenuTables {
    std::multimap<std::pair<TMenuOf, int>, std::vector<TFormCommand>> commands;
    std::multimap<int, TFollowUp> followUps;
    std::map<std::string_view, TMenuAction> actions;
};
TMenuTables& MenuTables()
{
    // Made at the first call and not as a plain global, because the static objects that register
    // rows run in no fixed order across files and the tables must exist for the first of them.
    static TMenuTables tables;
    return tables;
}
}

TFormCommands::TFormCommands(TMenuOf menu, std::vector<TFormCommand> rows, int place)
{
    MenuTables().commands.emplace(std::pair(menu, place), std::move(rows));
}

TFollowUps::TFollowUps(std::initializer_list<TFollowUp> rows)
{
    for (const TFollowUp& row : rows)
        MenuTables().followUps.emplace(row.place, row);
}

TFormActions::TFormActions(std::initializer_list<std::pair<const char*, TMenuAction>> actions)
{
    // Names are kept as views, so they must be literals or live as long as the program. A name
    // that is already there keeps its first action; a second one is ignored.
    MenuTables().actions.insert(actions.begin(), actions.end());
}

static TMenuAction ActionOf(const TFormCommand& row)
{
    // An action given by name goes before the one in the row.
    const auto given = MenuTables().actions.find(row.name);
    return given == MenuTables().actions.end() ? row.action : given->second;
}

static bool CanAct(const TFormCommand& row)
{
    // A heading or a row that still waits for its action has neither action nor screen and fails
    // here. An action alone is not enough either if the row names a screen that is not present.
    return HasScreen(row.screen) && (ActionOf(row) || row.screen != TDocScreen::None);
}

// ---- What rules ask

template <class Question> static bool Once(std::optional<bool>& answer, Question ask)
{
    // The optional is tested for holding an answer and not for its value, so a kept false is not
    // asked again.
    if (!answer)
        answer = ask();
    return *answer;
}

QString TMenuContext::Stock() const
{
    // What is typed in the editor wins over the chosen line, even if the two differ. With neither,
    // the result is empty, and rules such as HasStock rely on that.
    const QString typed = TextOf(form.Kod);
    return typed.isEmpty() && line ? QString(line->STra_KOD) : typed;
}

bool TMenuContext::PrintLocked()
{
    return Once(printLocked, [&] { return form.Locks->IsPrinted(document); });
}

bool TMenuContext::ExportLocked()
{
    return Once(exportLocked, [&] { return form.Locks->IsExported(); });
}

bool TMenuContext::Settled()
{
    return Once(settled, [&] { return form.Locks->IsSettled(); });
}

bool TMenuContext::EInvoiced()
{
    return Once(
        eInvoiced, [&] { return IsEfaturaRecord(header.FatIrs_No, header.Cari.Kod, kind, false, header.TesCari.Kod); });
}

bool TMenuContext::HasChangeRight()
{
    return Once(changeRight, [&] {
        // A document that is not stored yet passes without the check of rights.
        return !IsStored(document) || CheckDocumentRight(document, poChange, GetDocumentKeyText(document), nullptr);
    });
}

const TLastSaved* TMenuContext::LastSaved() const
{
    // One entered line is enough to end this state, even before the document is stored.
    const bool blank = !IsStored(document) && !LineCount();
    return blank && !form.LastSaved.Number.isEmpty() ? &form.LastSaved : nullptr;
}

bool TMenuContext::LinesOpen()
{
    // The tests stop at the first that forbids a change. The result is kept as long as the context
    // lives, so an action that locks or changes something still sees the old answer.
    return Once(linesOpen, [&] {
        return form.FEnable && !form.Kod->ReadOnly() && !form.IsDifferentBranchOrder() && !PrintLocked()
            && !ExportLocked() && !form.Locks->IsSent() && !Settled() && !form.Locks->HasLockedStocks();
    });
}

bool TMenuContext::TotalsOpen() const { return form.Toplamlar->AmountsOpen(); }

bool TMenuContext::Change(const std::function<bool()>& work) const
{
    // On the lines page the line in the editor has to be left first. If it cannot be, the work is
    // not run and the result is false.
    return (form.SayfaKontrol->ActivePage() != form.KalemTS || form.LeaveLine()) && form.Edit->Change(work);
}

bool TMenuContext::ChangeLines(const std::function<void(TGnlKalem&)>& change) const
{
    return Change([&] {
        // Both lists are changed in one go, or the lines and their working copies would disagree
        // afterwards.
        for (const TKalemListesi* list : {&document.FGnlKalemler.KlmList(), &document.FGnlKalemler.YedKlmList()})
            for (const TGnlKalemPtr& each : *list)
                change(*each);
        return true;
    });
}

bool TMenuContext::Open(TDocScreen screen, int key) const
{
    // A screen opened from a locked form or one with a read-only stock code is told that it may
    // not edit.
    const bool editable = form.FEnable && !form.Kod->ReadOnly();
    return OpenScreen(screen,
        {.owner = &form,
            .document = document,
            .line = line,
            .editable = editable,
            .key = key,
            .done = form.Toplamlar ? &form.Toplamlar->Done : nullptr});
}

// ---- Menus

TFormMenus::TFormMenus(TGnlFatFrm& entry) : TFormPart(entry)
{
    const struct {
        TMenuOf menu;
        const char* name;
        std::vector<TControl*> controls;
    } places[] = {
        {TMenuOf::Document, "GnlFatPopUp", {form.UstTS, form.SipTS}},
        {TMenuOf::Number, "ppEfatNo", {form.Numara, form.IrsFatlastirTS}},
        {TMenuOf::LineList, "KalemListesiPopUp", {form.KalemListesi, form.KalemTS}},  // its keys work in the fields too
        {TMenuOf::LineEditor, "GenelPopUp", {form._KalemGrp}},
        {TMenuOf::Totals, "GnlFatInsertPopup", {form.KayitTS}},
        {TMenuOf::DueDates, "pmVadeDetay", {form.VadelereBolTS, form.Vadeler->VadeGunGrid}},
        {TMenuOf::Customer, "ppBagCari", {form.CariKod}},
        {TMenuOf::DeliveryCustomer, "TeslimCariKodPop", {form.TesKod}},
        {TMenuOf::Grid, "GridPopUp", {}},
    };
    // The array is filled by the value of the menu and not by the order of this table. The grid
    // menu is hung on no control here.
    for (const auto& [which, name, controls] : places) {
        TPopupMenu* menu = menus[size_t(which)] = new TPopupMenu(&form, name);
        menu->OnPopup = Method(this, &TFormMenus::MenuPopup);
        for (TControl* control : controls)
            control->SetPopupMenu(menu);
        MakeItems(which);
    }
}

void TFormMenus::MakeItems(TMenuOf menu)
{
    // Keys sort by menu and then by place, which is what puts lower places first in a menu.
    for (const auto& [place, rows] : MenuTables().commands) {
        if (place.first != menu)
            continue;
        for (const TFormCommand& row : rows) {
            auto* item = new TMenuItem(&form, row.name);
            item->Caption = QString::fromUtf8(row.text);
            item->ShortCut = QString::fromLatin1(row.shortCut);
            item->OnClick = Method(this, &TFormMenus::ItemClick);
            // The parent must have been made already, in an earlier row or at a lower place. If it
            // is not found, the item lands at the top level of the menu.
            const TItem* parent = row.parent ? Find(row.parent) : nullptr;
            (parent ? static_cast<TMenuItems*>(parent->item) : Menu(menu))->Add(item);
            items.push_back({menu, &row, item});
        }
    }
}

const TFormMenus::TItem* TFormMenus::Find(const QString& name) const
{
    // The first match is returned, so names must be unique across all menus. The pointer goes into
    // a vector and is good only until another item is added.
    const auto found = std::ranges::find_if(items, [&](const TItem& each) { return each.item->Name() == name; });
    return found == items.end() ? nullptr : &*found;
}

TGnlKalem* TFormMenus::LineOf(TMenuOf menu) const
{
    // Once the grid exists it supplies the line for the list menu as well, in place of the list.
    if (form.Grid && (menu == TMenuOf::LineList || menu == TMenuOf::Grid))
        return form.Grid->Line();
    // Rows of the list count its fixed rows: with one fixed row, row 1 is the line with index 0.
    if (menu == TMenuOf::LineList)
        return GnlFat->FGnlKalemler.GetKalem(form.KalemListesi->Row() - form.KalemListesi->FixedRows());
    return menu == TMenuOf::LineEditor ? form.FAktifKalem : nullptr;
}

void TFormMenus::MenuPopup(TComponent* sender)
{
    // The position of the sender in the array is the value of its menu, so this handler may be
    // hung only on the menus made here. A new context for each opening means that kept answers do
    // not grow old.
    const TMenuOf menu = TMenuOf(std::ranges::find(menus, sender) - menus.begin());
    TMenuContext context(form, LineOf(menu));
    Prepare(*Menu(menu), context);
}

// Items that others have hung into the menu keep their state.
void TFormMenus::Prepare(TMenuItems& menu, TMenuContext& context)
{
    for (TMenuItem* item : menu.Items()) {
        const TItem* known = Find(item->Name());
        if (!known)
            continue;
        const TFormCommand& row = *known->row;
        const bool group = !item->Items().empty();
        item->Visible = (group || CanAct(row)) && (!row.shown || row.shown(context));
        // Items below a heading are prepared only after its own rule held, so their rules may rely
        // on it. BarkodBasm1 needs a line, and the rule of SeriEtiketiBasm1 below it uses that
        // line without asking. A heading whose items are all hidden disappears too.
        if (item->Visible && group) {
            Prepare(*item, context);
            item->Visible = std::ranges::any_of(item->Items(), &TMenuItem::Visible);
        }
        // The enabling rule is asked only for a visible item and may count on what the rule for
        // showing has checked. The caption below is asked under the same condition.
        item->Enabled = item->Visible && (!row.enabled || row.enabled(context));
        const bool isUnsaved = known->menu == TMenuOf::Document && !item->Enabled
            && (!context.saved || form.HasUnsavedChanges());
        item->WhyClosed = isUnsaved ? Msg(9781, "The document has unsaved changes. Save it first.") : QString();
        if (item->Visible && row.caption)
            item->Caption = row.caption(context);
    }
}

void TFormMenus::ItemClick(TComponent* sender)
{
    const TItem& clicked = *Find(sender->Name());
    const TFormCommand& row = *clicked.row;
    if (!CanAct(row))
        return;
    // Copied before the command runs, because the item may be gone when the end is logged.
    const QString caption = clicked.item->Caption;
    const TRef<TComponent> alive(this);  // a command may put another form in the place of this one
    GnlFat->Totals.InvoiceTraceLogWrite("PopUpStart", caption);
    TMenuContext context(form, LineOf(clicked.menu));
    if (const TMenuAction action = ActionOf(row))
        action(context);
    else
        context.Open(row.screen);
    if (alive)
        GnlFat->Totals.InvoiceTraceLogWrite("PopUpEnd", caption);
}

bool TFormMenus::Offered(const char* name)
{
    const TItem* known = Find(name);
    if (!known)
        return false;
    // Sets the whole menu as if it were opening, so the states read below are those of this
    // moment.
    MenuPopup(Menu(known->menu));
    // Each heading above must be enabled as well, since an item below a hidden one keeps the state
    // of an earlier opening.
    for (TMenuItem* item = known->item; item; item = dynamic_cast<TMenuItem*>(item->Parent()))
        if (!item->Enabled)
            return false;
    return true;
}

bool TFormMenus::Run(const char* name)
{
    if (!Offered(name))
        return false;
    Find(name)->item->Click();
    return true;
}

TTabSheet* TFormMenus::PageOf(const char* name) const
{
    // Stands in the order of TMenuOf and is read by its value. A new menu needs its page at the
    // same position.
    TTabSheet* const pages[] = {form.UstTS, form.UstTS, form.KalemTS, form.KalemTS, form.KayitTS, form.VadelereBolTS,
        form.UstTS, form.UstTS, form.KalemTS};
    const TItem* known = Find(name);
    return known ? pages[size_t(known->menu)] : nullptr;
}

QStringList TFormMenus::Commands() const
{
    QStringList names;
    // Rules are not asked, so this also names commands that the present document would not offer.
    for (const TItem& each : items)
        if (CanAct(*each.row))
            names += each.row->name;
    return names;
}

// ---- After the save

// What the user has ticked stays ticked while the box shows.
void TFormMenus::ShowFollowUpBoxes(TWinControl& panel)
{
    TMenuContext context(form);
    for (const auto& [place, row] : MenuTables().followUps) {
        if (!row.box)
            continue;
        auto* box = dynamic_cast<TCheckBox*>(form.FindComponent(row.box));
        const bool shown = !form.IsBulkDocument() && HasScreen(row.screen) && (!row.shown || row.shown(context));
        // True only when the box comes into view, which is the moment to propose its tick.
        const bool appears = shown && (!box || !box->Visible());
        if (!box && !shown)
            continue;
        if (!box) {
            box = new TCheckBox(&form, row.box);
            box->SetCaption(QString::fromUtf8(row.what));
            box->SetParent(&panel);
        }
        box->SetVisible(shown);
        if (shown)
            SetControlVisibleRight(box, true, &form.NFDList);
        if (shown && row.caption)
            box->SetCaption(row.caption(context));
        // A box that stays in view is left alone. One that appears gets the answer of its rule, or
        // no tick without a rule; one that is hidden loses its tick.
        if (appears || !shown)
            box->SetChecked(shown && row.ticked && row.ticked(context));
    }
}

void TFormMenus::HideFollowUpBoxes()
{
    // Hiding is enough: the next ShowFollowUpBoxes sees the boxes appear and proposes their ticks
    // again, and RunFollowUps passes over hidden ones.
    for (const auto& [place, row] : MenuTables().followUps)
        if (auto* box = row.box ? dynamic_cast<TCheckBox*>(form.FindComponent(row.box)) : nullptr)
            box->SetVisible(false);
    form.Toplamlar->Basim->SetVisible(false);
    form.Toplamlar->cbKargoBasim->SetChecked(false);
}

void TFormMenus::RunFollowUps()
{
    // One context serves all steps, so an answer kept by an early step is also what the later ones
    // get.
    TMenuContext context(form);
    for (const auto& [place, row] : MenuTables().followUps)
        form.FollowUp(row.what, [&] {
            const auto* box = row.box ? dynamic_cast<TCheckBox*>(form.FindComponent(row.box)) : nullptr;
            // With a box, its state alone decides and the rule for showing is not asked again.
            // Returning leaves this step only, and the loop goes on with the next.
            if (row.box ? !box || !box->Visible() || !box->Checked() : row.shown && !row.shown(context))
                return;
            if (row.action)
                row.action(context);
            else
                OpenScreen(row.screen, {.owner = form.Owner(), .document = *GnlFat});
        });
}
