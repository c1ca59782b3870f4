/*
 * Lets the user rearrange the lines of a document in a grid, and in a second small window asks for
 * the new place of a single line. The grid's rows form one flat list in which the contents of a
 * parcel follow its line, and IsContent and EndOf read the blocks from it. Buttons, Alt with an
 * arrow and dragging all end in Move, which reorders KalemList and renumbers it. The lines
 * themselves are only read; the new order is fetched through Lines.
 */
#include "module/invoice/dialogs/lines/line_order_form.h"
#include "module/core/messages/catalogue.h"
#include "platform/ui/questions.h"

TfrmKalemleriSirala::TfrmKalemleriSirala(TComponent* owner, const TKalemListesi& lines)
    : TKorForm(owner, "frmKalemleriSirala", {.width = 660, .height = 440})
{
    for (const TGnlKalemPtr& line : lines)
        KalemList.push_back(std::make_unique<TKalemSiralamaData>(TKalemSiralamaData{.line = line.get(),
            .StokKoduDisplay = (line->IsInParcel() ? "--" : "") + QString(line->STra_KOD),
            .StokAdi = line->MALADI,
            .Miktar = line->STra_GCMIK + line->Stra_Exportmik,
            .Fiyat = line->STra_BF}));
    // Stable, so lines with an equal Sira keep the order of the list. Contents must end up
    // directly behind their parcel, or EndOf misses them.
    std::ranges::stable_sort(KalemList, {}, [](const auto& row) { return row->line->Sira; });
    SetCaption("Kalem Sıralama");
    Position = poScreenCenter;
    KeyPreview = true;
    Rare().Constraints.MinWidth = 421;
    btnIptal->ModalResult = mrCancel;
    btnIptal->Cancel = true;
    cxGridKalem->SaveLayoutEnable = cxGridKalem->Adjustable = false;
    cxGridKalem->MultiSelect = cxGridKalem->RowMoving = true;
    cxGridKalem->OnRowMoved = Method(this, &TfrmKalemleriSirala::RowDropped);
    cxGridKalem->BindToList(KalemList);
    // Sorting by a column would part the rows on screen from the positions in KalemList.
    for (int i = 0; i < cxGridKalem->View().ColCount(); i++)
        cxGridKalem->View().Cols(i).CanSort = false;
    ShowRows();
    cxGridKalem->FocusRow(0);
}

std::vector<const TGnlKalem*> TfrmKalemleriSirala::Lines() const
{
    std::vector<const TGnlKalem*> lines;
    for (const auto& row : KalemList)
        lines.push_back(row->line);
    return lines;
}

void TfrmKalemleriSirala::ShowRows()
{
    for (int number = 0; const auto& row : KalemList)
        row->No = ++number;
    cxGridKalem->ApplyChanges();
}

bool TfrmKalemleriSirala::IsContent(int row) const
{
    return row >= 0 && row < int(KalemList.size()) && KalemList[size_t(row)]->line->IsInParcel();
}

int TfrmKalemleriSirala::EndOf(int row) const
{
    // Steps at least once, then over contents. With a parcel at 0, its contents at 1 and 2 and a
    // plain line at 3, EndOf(0) is 3 and EndOf(3) is 4. IsContent is false past the last row,
    // which ends the loop.
    do
        row++;
    while (IsContent(row));
    return row;
}

// The rows, each with its contents, gather in front of that one and stay chosen.
void TfrmKalemleriSirala::Move(const std::vector<int>& rows, int before)
{
    // A chosen content row is skipped by itself and moves only if its parcel is chosen too.
    QSet<const TGnlKalem*> moving;
    for (const int row : rows)
        for (int each = row; !IsContent(row) && each < EndOf(row); each++)
            moving += KalemList[size_t(each)]->line;
    const auto moves = [&](const auto& row) { return moving.contains(row->line); };
    const auto place = KalemList.begin() + before;
    // The movers before the place sink to its edge, and those after it rise to it. With A B C D E,
    // movers A and E and before = 2, the halves become B A and E C D, so the block starts at first
    // = 1.
    const int first = int(std::stable_partition(KalemList.begin(), place, std::not_fn(moves)) - KalemList.begin());
    std::stable_partition(place, KalemList.end(), moves);
    isChanged = true;
    ShowRows();
    cxGridKalem->FocusRow(first);
    cxGridKalem->ClearSelection();
    for (int row = first; row < first + moving.size(); row++)
        cxGridKalem->Select(row, true);
}

// The line changes places with its whole neighbour.
void TfrmKalemleriSirala::Step(bool down)
{
    const int row = cxGridKalem->FocusedRecord();
    if (row < 0 || IsContent(row) || (down ? EndOf(row) == int(KalemList.size()) : row == 0))
        return;
    // Walks back over contents to the line that heads the block above.
    int above = row - 1;
    while (above > 0 && IsContent(above))
        above--;
    // Going down means landing behind the next block: in the example at EndOf, row 0 moves in
    // front of 4. Going up, row 3 moves in front of 0.
    Move({row}, down ? EndOf(EndOf(row)) : above);
}

void TfrmKalemleriSirala::RowDropped(TComponent*, int from, int to)
{
    // A drop on a content row is ignored, so that no parcel is split. Dragging a selected row
    // takes the whole selection along.
    if (!IsContent(from) && !IsContent(to))
        Move(cxGridKalem->Selected(from) ? cxGridKalem->SelectedRecords() : std::vector{from},
            to > from ? EndOf(to) : to);
}

void TfrmKalemleriSirala::KeyDown(uint16_t& key, unsigned shift)
{
    if (shift == ssAlt && (key == VK_UP || key == VK_DOWN)) {
        Step(key == VK_DOWN);
        // Cleared so that the base class does not act on the arrow as well.
        key = 0;
    }
    TKorForm::KeyDown(key, shift);
}

void TfrmKalemleriSirala::btnKaydetClick(TComponent*)
{
    // Each Move sets isChanged and nothing resets it, so moving a line there and back still asks.
    if (isChanged)
        ModalResult =
            ShowMessageDialog(Msg(5013, "Keep the new order of the lines?"), mkYesNo) == mrYes ? mrOk : mrCancel;
}

// ---- One line

TfrmKalemSira::TfrmKalemSira(TComponent* owner, int place, int lines)
    : TKorForm(owner, "frmKalemSira", {.width = 300, .height = 110, .border = bsDialog}), count(lines)
{
    SetCaption("Kalem Sıra Değiştir");
    Position = poScreenCenter;
    KeyPreview = true;
    edtSira->TypeOfField = taInteger;
    edtSira->SetText(QString::number(place));
    edtSira->SelectAll();
    btntamam->Default = btnIptal->Cancel = true;
    btnIptal->ModalResult = mrCancel;
}

int TfrmKalemSira::Ask(TComponent* owner, int place, int count)
{
    auto* dialog = New<TfrmKalemSira>(owner, place, count);
    const int chosen = dialog->ShowModal() == mrOk ? dialog->edtSira->AsInteger() : place;
    dialog->Free();
    return chosen;
}

void TfrmKalemSira::KeyDown(uint16_t& key, unsigned shift)
{
    if (edtSira->Focused() && (key == VK_UP || key == VK_DOWN)) {
        // Up raises the number and stops at count; down stops at 1.
        edtSira->SetText(QString::number(std::clamp(edtSira->AsInteger() + (key == VK_UP ? 1 : -1), 1, count)));
        key = 0;
    }
    TKorForm::KeyDown(key, shift);
}

void TfrmKalemSira::btntamamClick(TComponent*)
{
    // A number out of range leaves ModalResult unset, so the window stays open for another try.
    if (edtSira->AsInteger() >= 1 && edtSira->AsInteger() <= count)
        ModalResult = mrOk;
    else
        FocusControl(edtSira);
}
