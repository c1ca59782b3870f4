#include "module/invoice/form/lines/list_titles.h"

TLineListTitles::TLineListTitles(TGnlFatFrm& entry) : TFormPart(entry)
{
    form.KalemListesi->OnFixedCellClick = Method(this, &TLineListTitles::TitleClick);
    form.KalemGosterGrp->OnExit = Method(this, &TLineListTitles::Dock);  // nobody types into fields that he cannot see
}

void TLineListTitles::TitleClick(TComponent* sender, int col, int row)
{
    TStrGrid& list = *form.KalemListesi;
    if (row >= list.FixedRows())
        return;
    if (col > 0)
        list.ShowKorEdit(list.CellRect(col, row).x + 1);
    else if (form.KalemGosterGrp->Align() == alClient)
        Dock(sender);
    else
        Spread();
}

void TLineListTitles::Spread()
{
    if (!form.KalemListesi->SetFocus())
        return;
    form.KalemGosterGrp->SetAlign(alClient);
    form.KalemGosterGrp->BringToFront();
}

void TLineListTitles::Dock(TComponent*)
{
    if (form.KalemGosterGrp->Align() == alClient)
        form.KalemGosterGrp->SetAlign(alNone);
}
