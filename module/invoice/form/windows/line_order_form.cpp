#include "module/invoice/form/windows/line_order_form.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/questions.h"

TfrmKalemleriSirala::TfrmKalemleriSirala(TComponent* owner, const TKalemListesi& lines)
    : TKorForm(owner, "frmKalemleriSirala", {.width = 640, .height = 420})
{
    for (const TGnlKalemPtr& line : lines)
        Lines.push_back(line.get());
    std::ranges::stable_sort(Lines, {}, &TGnlKalem::Sira);
    SetCaption("Kalem Sıralama");
    Position = poScreenCenter;
    KeyPreview = true;
    btnIptal->ModalResult = mrCancel;
    btnIptal->Cancel = true;
    Liste->SetColWidths(0, 40);
    Liste->SetCells(0, 0, "#");
    Liste->AddColumn("#500", 140);
    Liste->AddColumn("#1575", 220);
    Liste->AddColumn("Miktar", 90, taRightJustify).NDSType = ndstMiktar;
    Liste->AddColumn("Fiyat", 100, taRightJustify).NDSType = ndstFiyat;
    Liste->RefreshColumnsNDSValues();
    Show(0);
}

void TfrmKalemleriSirala::Show(int current)
{
    Liste->SetDataRowCount(int(Lines.size()));
    for (int i = 0; i < int(Lines.size()); i++) {
        const TGnlKalem& line = *Lines[size_t(i)];
        const int row = i + Liste->FixedRows();
        Liste->SetCells(0, row, QString::number(i + 1));
        Liste->SetCells(1, row, (line.Koli_Inc > 0 ? "--" : "") + QString(line.STra_KOD));
        Liste->SetCells(2, row, line.MALADI);
        Liste->SetNumber(3, row, line.STra_GCMIK + line.Stra_Exportmik);
        Liste->SetNumber(4, row, line.STra_BF);
    }
    Liste->SelectAndFocusCell(current + Liste->FixedRows(), 1);
}

// The line, with what belongs to it, changes places with the whole neighbour.
void TfrmKalemleriSirala::Move(bool down)
{
    const auto content = [&](size_t i) { return i < Lines.size() && Lines[i]->Koli_Inc > 0; };
    const auto end = [&](size_t i) {
        do
            i++;
        while (content(i));
        return i;
    };
    const size_t current = size_t(Liste->Row() - Liste->FixedRows());
    if (current >= Lines.size() || content(current))
        return;
    size_t first = current;
    if (!down) {
        if (current == 0)
            return;
        do
            first--;
        while (first > 0 && content(first));
    }
    const size_t middle = end(first);
    if (middle == Lines.size())
        return;
    const auto moved = std::rotate(Lines.begin() + std::ptrdiff_t(first), Lines.begin() + std::ptrdiff_t(middle),
        Lines.begin() + std::ptrdiff_t(end(middle)));
    isChanged = true;
    Show(down ? int(moved - Lines.begin()) : int(first));
}

void TfrmKalemleriSirala::KeyDown(uint16_t& key, unsigned shift)
{
    if (shift == ssAlt && (key == VK_UP || key == VK_DOWN)) {
        Move(key == VK_DOWN);
        key = 0;
    }
    TKorForm::KeyDown(key, shift);
}

void TfrmKalemleriSirala::btnKaydetClick(TComponent*)
{
    if (isChanged)
        ModalResult =
            ShowMessageDialog(Msg(5013, "Keep the new order of the lines?"), mkYesNo) == mrYes ? mrOk : mrCancel;
}
