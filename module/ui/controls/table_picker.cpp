/*
 * Shows the rows of a table, or rows handed over by the caller, in a modal form with a search
 * field, and returns the chosen ones as texts by column name. TTableSearch finds the rows; the
 * form keeps their numbers in shown and fills the grid from them at each change of the search
 * text. ShowTablePicker returns one row, ShowMultiPicker those with a tick, and the functions
 * after them are ready-made requests. Nothing is returned when the user cancels.
 */
#include "module/ui/controls/table_picker.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/grids/str_grid.h"
#include "platform/base/dataset.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/screen.h"
#include <set>

namespace {
constexpr int Most = 200;  // rows shown at once

// Three numberings meet here. A grid row is one more than its place in shown, shown holds the row
// number in search, and a grid column is the search column plus multiple, the room for the ticks.
class TTabloRehberFrm : public TBasisKorForm {
public:
    // The pointer itself switches the ticks on: an empty list still gives the tick column, null
    // gives a picker for one row.
    TTabloRehberFrm(const TPickerRequest& request, const QStringList& names, const QStringList* tickedKeys = nullptr)
        : TBasisKorForm(nullptr, "TabloRehberFrm", {.width = WidthOf(request.columns.size()), .height = 460}),
          multiple(tickedKeys), columns(request.columns),
          search(request.rows.empty() ? TTableSearch(request.table, names, request.restriction)
                                      : TTableSearch(request.rows))
    {
        // The names may go on with return columns that are fetched but not displayed; this keeps
        // the search to the displayed ones.
        search.SearchedColumns = int(request.columns.size());
        search.Distinct = request.distinct;
        SetCaption(ResolveCaptionCodes(request.caption, true));
        Liste->SetFixedCols(0);
        Liste->OnCellLook = Method(this, &TTabloRehberFrm::ListeLook);
        Liste->Rare().OnResize = Method(this, &TTabloRehberFrm::ListeResize);
        if (multiple) {
            Liste->AddColumn(QString(), 30).ColEnabled = false;
            Liste->Rare().OnMouseUp = Method(this, &TTabloRehberFrm::ListeMouseUp);
            givenKeys = {tickedKeys->begin(), tickedKeys->end()};
        }
        SecimPnl->SetVisible(multiple);
        SecimPnl->SetTabOrder(BilgiSB->TabOrder());  // it stands above the status line
        Tamam->SetKorButtonType(kbtnOk);
        // The address tells the first column, the key, from the others: it starts at 150, they at
        // 240.
        for (const TPickerColumn& column : request.columns)
            Liste->AddColumn(QString::fromUtf8(column.title), &column == &request.columns[0] ? 150 : 240,
                column.amount ? taRightJustify : taLeftJustify);
        Liste->ColMoving = true;
        // Rows handed over by the caller stay in the order given.
        if (request.rows.empty())
            Liste->OnSort = Method(this, &TTabloRehberFrm::ListeSort);
        // Needs all columns in place, since the titles are part of the name under which the layout
        // is kept. A sorting that comes with the layout is passed to search next, before the first
        // Fill.
        Liste->KeepLayout("TabloRehber:" + Caption() + ':' + Liste->Rows(0).join('.'));
        if (Liste->SortedCol() >= 0)
            search.SortBy(Liste->SortedCol() - multiple, Liste->SortedDown());
        AraEdit->SetText(request.text);
        Fill();
    }
    // Up to 4 columns get 640; 5 get 800.
    static int WidthOf(size_t columns) { return std::max(640, 160 * int(columns)); }
    // With no hits the grid still has one blank data row, so the place is checked against shown
    // and -1 means no row.
    int Picked() const { return Liste->Row() - 1 < int(shown.size()) ? shown[size_t(Liste->Row() - 1)] : -1; }
    // A user who took all ticks away has chosen none, which touched tells apart from one who never
    // ticked.
    bool NothingTicked() const { return ticked.isEmpty() && givenKeys.isEmpty() && !touched; }
    // The key is a quick first test; IsTicked then decides, since two rows may share a key and
    // differ in another column. Without any key the table is not prepared at all.
    std::vector<int> Ticked()  // in the order of the table
    {
        std::vector<int> rows;
        QSet<QString> keys = givenKeys;
        for (const QStringList& row : std::as_const(ticked))
            keys += row[0];
        for (int row = 0, count = keys.isEmpty() ? 0 : search.Prepare(); row < count; row++)
            if (keys.contains(search.Text(row, 0)) && IsTicked(row))
                rows.push_back(row);
        return rows;
    }
    const TTableSearch& Rows() const { return search; }

private:
    Ctl<TPanel> UstPnl{this, "UstPnl", {.align = alTop}};
    Ctl<TEdit> AraEdit{UstPnl, "AraEdit", {.label = -9110, .chars = 50, .change = ON(AraEditChange)}};
    Ctl<TStrGrid> Liste{this, "Liste", {.align = alClient, .dblclick = ON(ListeDblClick)}};
    Ctl<TStatusBar> BilgiSB{this, "BilgiSB"};
    Ctl<TPanel> SecimPnl{this, "SecimPnl", {.align = alBottom}};
    Ctl<TKorBitButton> HepsiniSec{SecimPnl, "HepsiniSec", {.msg = -9403, .click = ON(HepsiClick)}};
    Ctl<TKorBitButton> SecimiKaldir{SecimPnl, "SecimiKaldir", {.msg = -9404, .click = ON(HepsiClick)}};
    Ctl<TKorBitButton> Tamam{SecimPnl, "Tamam", {.msg = -44, .click = ON(TamamClick)}};

    // The chosen row stands out although the focus is in the search field.
    void ListeLook(int column, int row, TCellLook& look)
    {
        // The blank row of an empty list has no entry in shown, hence the check of the range
        // before the look-up.
        if (multiple && row && !column)
            look.tick = row <= int(shown.size()) && IsTicked(shown[size_t(row - 1)]) ? tkOn : tkOff;
        // The grid's own mark for one cell is switched off; the whole row is coloured instead.
        look.current = false;
        if (row && row == Liste->Row())
            look.background = 0xFBE3CF;
    }
    // The columns share the width by what they hold. The key is never cut; of the others the widest give way.
    void ListeResize(TComponent*)
    {
        const int first = multiple, count = Liste->ColCount() - first;
        std::vector<int> widths(size_t(count), 0);
        int spare = Liste->Width() - 18 - (multiple ? Liste->ColWidths(0) : 0);
        for (int column = 0; column < count; column++) {
            // The title and up to 39 rows are measured, which bounds the work on a long list.
            int& width = widths[size_t(column)];
            for (int row = 0; row < std::min(Liste->RowCount(), 40); row++)
                width = std::max(width, TextWidth(Liste->Cells(first + column, row)) + 20);
            spare -= width;
        }
        // Widths of 100, 300 and 200 in a space of 560 leave spare at -40: ten rounds take 4 each
        // from the widest, which ends at 260. It stops once the widest is below 60, even if the
        // columns still do not fit.
        for (; spare < 0 && count > 1; spare += 4) {
            int& widest = *std::max_element(widths.begin() + 1, widths.end());
            if (widest < 60)
                break;
            widest -= 4;
        }
        // Room left over is shared equally, the key included: 90 over three columns adds 30 to
        // each.
        for (int column = 0; column < count; column++)
            Liste->FitWidth(first + column, widths[size_t(column)] + std::max(spare, 0) / count);
        Liste->SetLeftCol(Liste->ColAt(0));
    }

    void ListeSort(TComponent*)
    {
        search.SortBy(Liste->SortedCol() - multiple, Liste->SortedDown());
        Fill();
        search.ReadAhead();
        // The click on the title took the focus away, and typing must go on in the search field.
        AraEdit->SetFocus();
    }
    void AraEditChange(TComponent*) { Fill(); }
    void ListeMouseUp(TComponent*, TMouseButton button, unsigned, int x, int y)
    {
        int column = -1, row = -1;
        // A click on the title row gives place -1, which Tick ignores.
        if (button == mbLeft && Liste->MouseToCell(x, y, column, row) && !column)
            Tick(row - 1);
    }
    void ListeDblClick(TComponent*) { Pick(); }
    // Unlike Pick, this closes even an empty list, so that ticks set under another search text can
    // still be confirmed.
    void TamamClick(TComponent*) { ModalResult = mrOk; }
    // Serves both buttons: the sender says whether to tick or to clear.
    void HepsiClick(TComponent* sender)  // what is shown
    {
        touched = true;
        for (const int row : shown)
            SetTicked(row, sender == HepsiniSec);
        Liste->Repaint();
    }
    void Tick(int place)
    {
        if (place < 0 || place >= int(shown.size()))
            return;
        touched = true;
        SetTicked(shown[size_t(place)], !IsTicked(shown[size_t(place)]));
        Liste->Repaint();
    }
    // The raw texts of the displayed columns, without return columns and without the formatting of
    // amounts.
    QStringList Texts(int row) const
    {
        QStringList texts;
        for (int column = 0; column < int(columns.size()); column++)
            texts += search.Text(row, column);
        return texts;
    }
    // Two sources count: a key from the caller, which marks each row that has it, or a tick set
    // here, which needs all displayed texts to match.
    bool IsTicked(int row) const { return givenKeys.contains(search.Text(row, 0)) || ticked.contains(Texts(row)); }
    void SetTicked(int row, bool on)
    {
        // The caller's key goes first in either case. If it stayed, IsTicked would still say yes
        // after the tick is taken away.
        givenKeys -= search.Text(row, 0);
        on ? ticked += Texts(row) : ticked -= Texts(row);
    }
    // mrNone keeps the form open when there is nothing to pick.
    void Pick() { ModalResult = shown.empty() ? mrNone : mrOk; }

    static QString Shown(const QString& text, bool amount)
    {
        // An empty amount stays blank; converted, it would show as zero.
        return amount && !text.isEmpty() ? FormatNDSValue(text.toDouble(), 2) : text;
    }
    void Fill()
    {
        shown = search.Find(AraEdit->Text(), Most);
        Liste->ClearAllLines();
        // At least one data row stays, so that the cursor below has a row 1 to stand on.
        Liste->SetDataRowCount(std::max(int(shown.size()), 1));
        for (size_t i = 0; i < shown.size(); i++)
            for (int column = multiple; column < Liste->StrColumnCount(); column++)
                Liste->SetCells(column, int(i) + 1,
                    Shown(search.Text(shown[i], column - multiple), columns[size_t(column - multiple)].amount));
        // Back to the first hit, so that Enter right after typing takes it.
        Liste->MoveTo(multiple, 1);
        // Four cases: nothing without a search text, nothing for the text, more hits than are
        // shown, or the exact number.
        BilgiSB->SetPanel(0,
            shown.empty()
                ? AraEdit->Text().isEmpty() ? Msg(-20041, "Nothing is defined yet.") : GetModuleMessageText(-9101)
                : search.More() ? GetModuleMessageText(-9102).replace("%d", QString::number(Most))
                                : GetModuleMessageText(-9103).replace("%d", QString::number(shown.size())));
    }

    // The focus stays in the search field; the keys that it does not need move through the list.
    bool DialogKey(uint16_t key, unsigned shift) override
    {
        if (shift)
            return TBasisKorForm::DialogKey(key, shift);
        switch (key) {
        case VK_RETURN:
            // A focused button keeps its Enter; elsewhere Enter confirms the form, in a picker
            // with ticks too.
            if (dynamic_cast<TButton*>(ActiveControl()))
                return TBasisKorForm::DialogKey(key, shift);
            Pick();
            return true;
        case VK_INSERT:
            if (!multiple)
                return TBasisKorForm::DialogKey(key, shift);
            // Ticks and moves on, so that repeated Insert marks a run of rows.
            Tick(Liste->Row() - 1);
            return Liste->KeyAction(VK_DOWN, 0);
        case VK_ESCAPE: ModalResult = mrCancel; return true;
        case VK_UP:
        case VK_DOWN:
        case VK_PRIOR:
        case VK_NEXT: return Liste->KeyAction(key, 0);
        default: return TBasisKorForm::DialogKey(key, shift);
        }
    }
    void DoShow() override
    {
        // The base call comes first, as the width is compared afterwards. At 640 wide with 5
        // columns, 160 are missing: the form grows to 800 and moves 80 to the left, but not past
        // the edge.
        TBasisKorForm::DoShow();
        // All pickers of a program remember one size, which may be that of a narrow one.
        if (const int missing = std::min(WidthOf(columns.size()), Screen().Width()) - Width(); missing > 0)
            SetBounds({std::max(Left() - missing / 2, 0), Top(), Width() + missing, Height()});
        AraEdit->SetFocus();
        // The cursor goes behind the text given by the caller, so typing extends it.
        AraEdit->SetSelStart(int(AraEdit->Text().size()));
        search.ReadAhead();
    }

    const bool multiple;
    const std::vector<TPickerColumn> columns;
    bool touched = false;  // the user set or took away a tick
    TTableSearch search;
    std::vector<int> shown;
    // Ticks go by what a row holds: the rows get other numbers when the whole table has come.
    QSet<QStringList> ticked;
    QSet<QString> givenKeys;  // ticked by the caller
};

// Displayed columns come first and in their order, so the form can use one index for a column and
// for its text in search. A return column that is displayed already is not fetched twice.
QStringList ColumnsOf(const TPickerRequest& request)
{
    QStringList names;
    for (const TPickerColumn& column : request.columns)
        names += QString::fromLatin1(column.field);
    for (const QString& column : request.returnColumns)
        if (!names.contains(column, Qt::CaseInsensitive))
            names += column;
    return names;
}

TPickedRow RowOf(const TTableSearch& rows, int row, const QStringList& names)
{
    QStringList values;
    for (int column = 0; column < names.size(); column++)
        values += rows.Text(row, column);
    return {names, values};
}
using TOwnedPicker = std::unique_ptr<TTabloRehberFrm, decltype([](TForm* form) { form->Free(); })>;
}

// An unknown column is a mistake in the calling code, so it raises instead of giving an empty
// text.
QString TPickedRow::operator[](const QString& column) const
{
    const auto found = std::find_if(names.begin(), names.end(),
        [&](const QString& name) { return name.compare(column, Qt::CaseInsensitive) == 0; });
    if (found == names.end())
        throw std::invalid_argument("the picker was not asked for column " + column.toStdString());
    return values[found - names.begin()];
}

std::optional<TPickedRow> ShowTablePicker(const TPickerRequest& request)
{
    const QStringList names = ColumnsOf(request);
    const TOwnedPicker form(TForm::New<TTabloRehberFrm>(request, names));
    if (form->ShowModal() != mrOk || form->Picked() < 0)
        return {};
    return RowOf(form->Rows(), form->Picked(), names);
}

// No value means cancelled; an empty vector means that the user confirmed without any row.
std::optional<std::vector<TPickedRow>> ShowMultiPicker(const TPickerRequest& request, const QStringList& tickedKeys)
{
    const QStringList names = ColumnsOf(request);
    const TOwnedPicker form(TForm::New<TTabloRehberFrm>(request, names, &tickedKeys));
    if (form->ShowModal() != mrOk)
        return {};
    std::vector<TPickedRow> rows;
    // Where a choice is required and no tick was set or touched, the current row counts as chosen.
    // With noneAllowed the result stays empty.
    const bool current = !request.noneAllowed && form->NothingTicked() && form->Picked() >= 0;
    for (const int row : current ? std::vector{form->Picked()} : form->Ticked())
        rows.push_back(RowOf(form->Rows(), row, names));
    return rows;
}

std::optional<TPickedRow> RCallKullanici()
{
    return ShowTablePicker({"KULLANP", {{"KULLANICI_NO", "#-9104"}, {"KULLANICI_ISIM", "#-9105"}},
        {"KULLANICI_NO > 0", {}}, {}, "#-9106"});
}

std::optional<TPickedRow> RCallModul()
{
    // The names are looked up as messages, so the rows are built in memory and the search can
    // match the text the user sees. A MODUL_AD of 12 fetches message -12. Callers ask for
    // MODUL_ADI, the name given here.
    TPickerRequest request{.columns = {{"MODUL_NO", "#-9104"}, {"MODUL_ADI", "#-9105"}}, .caption = "#-9107"};
    TXQuery modules;
    // names are messages
    for (modules.RecSQL("SELECT MODUL_NO, MODUL_AD FROM MODUL ORDER BY MODUL_NO"); !modules.Eof(); modules.Next())
        request.rows.push_back({modules.FieldByName("MODUL_NO").AsString(),
            GetModuleMessageText(-modules.FieldByName("MODUL_AD").AsInteger())});
    return ShowTablePicker(request);
}

std::optional<TPickedRow> ShowCurrencyPicker()
{
    return ShowTablePicker({"KUR", {{"SIRA", "#-9104"}, {"ISIM", "#-9105"}}, {}, {}, "#-9108"});
}

std::optional<TPickedRow> ShowCariMuhRehber()
{
    return ShowTablePicker(
        {"MUPLAN", {{"HESAP_KODU", "#-9104"}, {"HS_ADI", "#-9105"}}, {"AGM = 'M'", {}}, {}, "#-9476"});
}

static const char* const Shared = "SharedOperationType";

QString SharedOperationType()
{
    // Without a session, or before a type was chosen in it, the result is empty.
    const auto type = CurrentSession() ? CurrentSession()->GetInternalObject<QString>(Shared) : nullptr;
    return type ? *type : QString();
}

QString ShowSharedOperationTypePicker()
{
    const auto row = ShowTablePicker(
        {"REFERANS", {{"ENTEG_REF_KOD", "#-9104"}, {"ENTEG_ISIM", "#-9105"}}, {}, {}, "#-7228"});
    if (!row)
        return {};
    // The session keeps the first 8 characters while the caller gets the whole key. Cancelling
    // returns earlier and leaves the former type in place.
    NeededSession().RegisterInternalObject(Shared, std::make_shared<QString>(row->Key().left(8)));
    return row->Key();
}

void CallQuickView(const QString& fields, const QString& table, const QString& condition, const QString& value)
{
    QString where = condition.trimmed();
    if (where.startsWith("WHERE ", Qt::CaseInsensitive))
        where = where.mid(6);
    // Noted before the replacement removes the mark. The quoted form is replaced first: '$1' in
    // quotes would be a literal and not a parameter. The value is passed along only if the
    // condition asks for it.
    const bool asked = where.contains("$VAL", Qt::CaseInsensitive);
    where.replace("'$VAL'", "$1", Qt::CaseInsensitive).replace("$VAL", "$1", Qt::CaseInsensitive);
    // The request holds bare pointers into these byte arrays, so the list must be complete before
    // the first pointer is taken and must outlive the picker.
    std::vector<QByteArray> names;
    for (const QString& field : fields.split(',', Qt::SkipEmptyParts))
        names.push_back(field.trimmed().toLatin1());
    TPickerRequest request{
        .table = table.trimmed(), .columns = {}, .restriction = {where, asked ? QStringList(value) : QStringList()}};
    for (const QByteArray& name : names)
        request.columns.push_back({name.constData(), name.constData()});
    // The picked row is dropped: this only shows. Without fields nothing opens.
    if (!request.columns.empty())
        ShowTablePicker(request);
}
