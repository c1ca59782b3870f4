// What the menus of the entry form do to many lines at once, and other ways than a field to say what a line has.
#pragma once
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/dialogs/lines/line_order_form.h"
#include "module/invoice/dialogs/lines/quick_fetch_form.h"
#include "module/invoice/dialogs/views/group_conditions_form.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/tests/detour_clerk.h"
#include "module/invoice/form/windows/date_dialog.h"
#include "module/ui/grids/cx_grid.h"
#include <QScopedValueRollback>

// False: it is not offered.
inline bool TDetourClerk::Choose(const char* command, const std::function<void(TForm&)>& fill)
{
    bool offered = false;
    // The dialog comes up while the command is still running, so what is to be done in it must be
    // set before Run. It is emptied afterwards so that a later window does not get the same
    // treatment.
    window = fill;
    Do([&](TGnlFatFrm& form) { offered = form.Menus->Run(command); });
    window = {};
    return offered;
}

// One line, or all. False: they don't have it, or the table is not offered.
inline bool TDetourClerk::ChangeLines(const char* member, TBulkMethod method, const QString& value, int line)
{
    const TGnlKalem* const chosen = line ? form->GnlFat->FGnlKalemler.GetKalem(PlaceOf(line)) : nullptr;
    bool changed = false;
    Choose("TopluKalemGuncelle", [&](TForm& box) {
        auto& table = dynamic_cast<TfrmTopluKalemGuncelleme&>(box);
        const auto& fields = table.Update.Fields;
        const auto field = std::ranges::find(fields, member, &TBulkField::member);
        if (field == fields.end() || !field->offered)
            return void(box.ModalResult = mrCancel);
        // With a chosen line just the row that points to that very object is ticked; otherwise the
        // rows whose Goods are not zero.
        for (const auto& each : table.Update.Lines)
            each->Secim = chosen ? each->line == chosen : Goods(*each->line) != 0;  // no gifts
        table.Update.Apply(member, method, value);
        // Taken from the table after Apply and before the click, while the box is still open. If
        // the command is not offered, changed simply stays false.
        changed = !table.Update.Changed().empty();
        box.Click(*table.tbKaydet);
    });
    return changed;
}

inline const char* OfTable(const QString& field)
{
    // A name that is not listed gives a null pointer, which FillInTable and Feed use as the test
    // whether the field can be set this way.
    static const QMap<QString, const char*> members{{"Miktar", "FMiktar"}, {"Fiyat", "FFiyat"},
        {"DovFiyat", "FDovFiyat"}, {"Iskonto1", "FIsk[1]"}, {"SatKDV", "FKDVOrani"}, {"DepoKod", "FDepoKodu"},
        {"GDKod", "FGirisDepoKodu"}};
    return members.value(field);
}
inline bool TDetourClerk::FillInTable(const TStep& step)
{
    const char* const member = OfTable(step.field);
    const int place = PlaceOf(step.part);
    if (!member || step.part == begun || place < 0)
        return false;
    // A line in its second or a later unit is refused, since the same number would mean another
    // quantity there.
    const bool isOther = form->GnlFat->FGnlKalemler.GetKalem(place)->Olcubr > 1;  // the table counts in the first unit
    const bool done = !isOther && ChangeLines(member, TBulkMethod::Set, step.text, step.part);
    // The line is shown again whether or not the table took the value, so the caller finds it in
    // the editor either way.
    ShowLine(step.part);
    return done;
}

// The window closes, and opens with the other one.
inline void TDetourClerk::ChangeView()
{
    aside = true;
    Do([](TGnlFatFrm& window) { window.Menus->Run("GridGrnmDeitir1"); });
    aside = false;
    Back();
    ShowPage(form->KalemTS);
}

// False: it has no such column, or the document is saved and would lose what he has corrected.
inline bool TDetourClerk::FillInGrid(const TStep& step)
{
    const int place = PlaceOf(step.part);
    if (step.part == begun || place < 0 || !form->LinesAreStored())
        return false;
    // Looked up before the view changes. For a parcel OfParcels may name another column; if it
    // gives null, the field of the step itself is used.
    const char* const ofParcels =
        form->GnlFat->FGnlKalemler.GetKalem(place)->KoliStok ? OfParcels(step.field) : nullptr;
    ChangeView();
    // Stays -1 when the window has no grid. Then nothing is typed, but the view is still changed
    // back below.
    const int column = form->Grid ? form->Grid->ColumnOf(Field(ofParcels ? ofParcels : step.field)) : -1;
    const auto go = [&](int row) {
        Do([&](TGnlFatFrm& window) { window.Grid->ncKalemGrid->MoveTo(column, TEntryRows::FirstRow + row); });
    };
    if (column >= 0) {
        Do([](TGnlFatFrm& window) { window.Press(*window.Grid->ncKalemGrid); });
        go(place);
        Keys(step.text);
        // Places count from 0, so with three lines this goes to row 3, the one after the last, and
        // leaves the cell that was typed into.
        go(form->KalemSayisi());
    }
    ChangeView();
    // The window has been replaced twice since went was set, so it is reset before the line is
    // shown again.
    went = 0;
    ShowLine(step.part);
    return column >= 0;
}

inline bool TDetourClerk::FillInList(const TStep& step)
{
    // The list only serves a line that is begun and has no code yet, in a company without
    // EsnekYap.
    if (step.part != begun || !form->Kod->Text().trimmed().isEmpty() || NeededSession().Company().EsnekYap)
        return false;
    Choose("CokluStokGiris", [&](TForm& box) {
        box.Click(*static_cast<TControl*>(box.FindComponent("btnNextToTable")));
        TGridView& view = dynamic_cast<TKorvanCxGrid&>(*box.FindComponent("Grd")).View();
        // The first column is the tick. The loop does not stop at the first match, so each row
        // with this code is ticked.
        for (int row = 0; row < view.Rows().Count(); row++)
            if (view.Text(row, *view.FindCol("STOK_KODU")) == step.text)
                view.SetValue(row, view.Cols(0), true);
        box.Click(*static_cast<TControl*>(box.FindComponent("btnTamam")));
    });
    // The line counts as entered once nothing is begun any more, whatever Choose answered.
    return !begun;
}

// False: no other document has such goods, or the line gets what the window doesn't show.
inline bool TDetourClerk::Fetch(const TFedLine& line)
{
    static const QMap<QString, const char*> columns{
        {"Miktar", "STHAR_GCMIK"}, {"Fiyat", "STHAR_BF"}, {"SatKDV", "STHAR_KDV"}, {"DepoKod", "DEPO_KODU"}};
    // Checked before the window opens: a line with Iskonto1, for example, is turned away without
    // touching anything. It also means that each lookup in columns below finds its name.
    if (!std::ranges::all_of(line.fields, [](const auto& field) { return columns.contains(field.first); }))
        return false;
    bool found = false;
    Choose("Hzl1", [&](TForm& box) {
        auto& window = dynamic_cast<THizliKalem&>(box);
        // The early date lets old documents in as well, so that the goods are more likely to be
        // found.
        window.xTrh__1->SetDate(QDate(2000, 1, 1));
        window.btnNextToTable->Click();
        Settle();
        TGridView& view = window.cxgKalemler->View();
        int row = 0;
        // Stops at the first row with these goods; row equal to the count means there is none, and
        // the box is cancelled.
        while (row < view.Rows().Count() && view.Text(row, *view.FindCol("STOK_KODU")) != line.stock)
            row++;
        found = row < view.Rows().Count();
        if (!found)
            return void(box.ModalResult = mrCancel);
        // What the found document had is wiped before the given fields are written, or its price
        // and codes would come along. The quantity is not wiped, so without Miktar the row keeps
        // its own.
        for (const char* column : {"STHAR_BF", "STHAR_KDV", "DEPO_KODU"})
            view.SetValue(row, *view.FindCol(column), 0);
        for (const char* column : {"PLASIYER_KODU", "PROJE_KODU", "REFTRA", "KOSULTRA"})
            view.SetValue(row, *view.FindCol(column), QString());
        for (const auto& [field, value] : line.fields)
            view.SetValue(row, *view.FindCol(columns[field]), value);
        window.KorBitButton1->Click();
        window.KorBitButton3->Click();
    });
    return found;
}

// A new line with the fields that are typed into it next; how many steps that is.
inline size_t TDetourClerk::Feed(std::span<const TStep> steps)
{
    Show(steps[0].part);
    const auto isOther = [&](const TStep& step) {
        return step.deed != TDeed::Type || std::tie(step.paper, step.part) != std::tie(steps[0].paper, steps[0].part);
    };
    // Counts up to the first step that is not typing or belongs to another paper or part: code,
    // Miktar and Fiyat of part 1 followed by Miktar of part 2 give 3. The first step must itself
    // be typing, so that the count is at least 1.
    const size_t count = size_t(std::ranges::find_if(steps, isOther) - steps.begin());
    TFedLine line{.stock = steps[0].text};
    for (const TStep& step : steps.subspan(1, count - 1)) {
        const TWinControl* const field = Field(step.field);
        // A field that is absent or hidden is left out of the line, yet its step is still counted
        // as dealt with.
        if (!field || !field->Visible())
            continue;
        // One field that cannot be fed gives up the whole line: 0 tells the caller that no step
        // was taken, and nothing has been added yet.
        if (!OfTable(step.field) && step.field != "Malfazlasi" && step.field != "DovKur")
            return 0;
        line.fields.emplace_back(step.field, ParseAmount(step.text));
    }
    if (steps[0].part != begun || !form->Kod->Text().trimmed().isEmpty())
        return 0;
    // Fetching is tried only if the step asks for it; when it finds nothing, the line is added
    // through the feed after all.
    if (steps[0].key != TKey::Fetch || !Fetch(line))
        Do([&](TGnlFatFrm& window) { window.Feed->Add({line}); });
    return begun ? 0 : count;
}

// ---- Commands

// The copy stays.
inline void TDetourClerk::CopyFirstLine()
{
    // A passing number for the original, so that the copy can take over its own while both exist.
    constexpr int first = 99;
    const int line = lines[0];
    ShowLine(line);
    if (Choose("KalemKopyala") && Count() == int(lines.size()) + 1) {
        lines[0] = first;
        lines.push_back(line);
        Delete(first);
    }
}

inline void TDetourClerk::MoveLastLine()
{
    const std::vector<int> places = Places();
    const int stands = went, moved = lines.back();  // the one in the editor comes after it
    form->KalemListesi->MoveTo(1, form->KalemListesi->FixedRows() + places.back());
    if (Choose("KalemSraDeitir1", [&](TForm& box) {
            auto& dialog = dynamic_cast<TfrmKalemSira&>(box);
            // Places count from 0 and the dialog from 1, hence the one added.
            dialog.edtSira->SetText(QString::number(places.front() + 1));
            box.Click(*dialog.btntamam);
        })) {
        // Our own list follows only if the command was offered: 1, 2, 3 becomes 3, 1, 2.
        std::erase(lines, moved);
        lines.insert(lines.begin(), moved);
    }
    went = stands;
}

inline void TDetourClerk::DoubleQuantities()
{
    // Five becomes ten and then five again, so the quantities end as they began. Halving is left
    // out if doubling changed nothing.
    if (ChangeLines("FMiktar", TBulkMethod::Multiply, "2"))
        ChangeLines("FMiktar", TBulkMethod::Divide, "2");
}

inline void TDetourClerk::RenewRates()
{
    Reopen();
    Choose("KurlarGncellensin1");
}

inline void TDetourClerk::ChangeDates()
{
    // A copy, because the first round changes the date in the document: it goes three days back
    // and then to this one again.
    const QDateTime own = form->GnlFat->Ust.FiiliTarih;
    for (const QDateTime& day : {own.addDays(-3), own})
        Choose("FiiliTarihDeitir1", [&](TForm& box) {
            auto& dialog = dynamic_cast<TfrmTesTarDeg&>(box);
            dialog.edtTesTar->SetDate(day);
            box.Click(*dialog.btntamam);
        });
}

// He takes the first of the free goods, as many as he may.
inline void TDetourClerk::RunGroupConditions()
{
    Choose("GrupKoullarnaltr1", [](TForm& box) {
        auto& dialog = dynamic_cast<TfrmKosGrp&>(box);
        dialog.Key(VK_SPACE);
        dialog.tbTumKaydet->Click();
        dialog.btnTamam->Click();
    });
}

// To the orders that he has not named.
inline void TDetourClerk::TieToOrders()
{
    // The totals are shown first, since the button is judged by whether it is visible.
    Show(kTotals);
    if (form->Toplamlar->SipariseBagla->Visible())
        Do([](TGnlFatFrm& window) { window.Click(*window.Toplamlar->SipariseBagla); });
}

// He has said of the other papers that none has his goods, and finds that one does.
inline void TDetourClerk::TieToPaper()
{
    {
        // The replacement holds only for this block, so Save meets a chooser that says no, and the
        // command below has the former one again.
        const QScopedValueRollback none(
            ChoosePapers, +[](const QString&, std::vector<TOtherPaper>&) { return false; });
        Save();
    }
    Show(kTotals);
    Choose("BelgesineBagla");
}

inline void TDetourClerk::GoAbroad()
{
    Reopen();
    // There and back: the second call undoes the first, and is made only if the first was offered.
    if (Choose("YurtiYurtD1"))
        Choose("YurtiYurtD1");
}

inline void TDetourClerk::RenewPrices(int list)
{
    Show(kTotals);
    Choose("FiyatGncelleme1", [&](TForm& box) {
        // Lists are numbered from 1 and the box from 0, so list 2 is index 1.
        dynamic_cast<TComboBox&>(*box.FindComponent("fiyattipi")).SetItemIndex(list - 1);
        box.ModalResult = mrOk;
    });
}

// "Miktar=5" gives it to all lines; what follows types their own again.
inline void TDetourClerk::Command(const QString& name)
{
    static const std::map<QString, void (TDetourClerk::*)()> commands{{"copied", &TDetourClerk::CopyFirstLine},
        {"moved", &TDetourClerk::MoveLastLine}, {"doubled", &TDetourClerk::DoubleQuantities},
        {"rates", &TDetourClerk::RenewRates}, {"dates", &TDetourClerk::ChangeDates},
        {"abroad", &TDetourClerk::GoAbroad}, {"tied", &TDetourClerk::TieToOrders}, {"paper", &TDetourClerk::TieToPaper},
        {"groups", &TDetourClerk::RunGroupConditions}};
    // The commands start from the lines page with no line left half entered.
    Back();
    ShowPage(form->KalemTS);
    EndLine();
    // "Miktar=5" splits into "Miktar" and "5"; "copied" has no sign, so its value is empty.
    const QString field = name.section('=', 0, 0), value = name.section('=', 1);
    // Needed before the commands run, as some take the first or last of the lines without asking.
    if (lines.empty())
        return;
    // A name without a value must be in the table above, or at throws; a value for a field that is
    // not visible is passed over.
    if (field == "list")
        RenewPrices(value.toInt());
    else if (const TWinControl* given = Field(field); given && given->Visible())
        ChangeLines(OfTable(field), TBulkMethod::Set, value);
    else if (value.isEmpty())
        (this->*commands.at(name))();
}
