// What the commands of the navigator do on each page of the entry form.
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/feed/line_loader.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/temporary_stock.h"
#include "module/ui/framework/message_numbers.h"

// ---- Pages beside the lines

static TButton* ConfirmingButton(const TGnlFatFrm& f)  // null: the page has none
{
    const TTabSheet* page = f.SayfaKontrol->ActivePage();
    return page == f.SipTS         ? f.Siparisler->SipAktarBtn.get()
        : page == f.KayitTS        ? f.Toplamlar->ToplamOKBtn.get()
        : page == f.VadelereBolTS  ? f.Vadeler->VadeTamamBtn.get()
        : page == f.IrsFatlastirTS ? f.IrsFat->IrsFatlastirBtn.get()
                                   : nullptr;
}

// What was just made of others has its lines, unless their goods want names.
static bool HasItsLines(const TGnlFatFrm& f)
{
    return f.KalemSayisi() && !f.GnlFat->Onaylandimi() && ConvertedFrom(*f.GnlFat) != Origin::ByHand
        && LineWithUnknownGoods(*f.GnlFat) < 0;
}

static void GoOnFromHeader(TGnlFatFrm& f)
{
    TPageControl& pages = *f.SayfaKontrol;
    pages.SelectNextPage(true);
    if (pages.ActivePage() == f.KosulTS)  // Enter stops at the conditions
        pages.SelectNextPage(true);
    if (pages.ActivePage() == f.KalemTS && HasItsLines(f))
        pages.SelectNextPage(true);
}

static void CommandOfHeader(TGnlFatFrm& f, TNavAction action)
{
    switch (action) {
    case naFirst:
    case naLast:
    case naNext:
    case naPrior: return f.Choice->ShowNeighbour(action);
    case naInsert: return f.Choice->BeginAnother();
    case naCancel: return f.Choice->Undo();
    case naDelete: return f.DeleteShownDocument();
    case naPost: return GoOnFromHeader(f);
    }
}

static void DeleteInstalment(TGnlFatFrm& f)
{
    TStrGrid& instalments = *f.Vadeler->VadeGunGrid;
    if (f.Locks->VoucherMayChange(false, true))
        f.GridSatiriSil(&instalments, instalments.Row() - instalments.FixedRows());
    PostMessage(f.Handle(), ToEntryForm::RefreshStatus);
}

static void CommandOfPage(TGnlFatFrm& f, TNavAction action)
{
    if (f.SayfaKontrol->ActivePage() == f.SipTS && action == naInsert)  // a new document begins on its header
        f.SayfaKontrol->SelectPage(f.UstTS);
    const TTabSheet* page = f.SayfaKontrol->ActivePage();
    if (page == f.UstTS)
        CommandOfHeader(f, action);
    else if (page == f.VadelereBolTS && action == naDelete)
        DeleteInstalment(f);
    else if (action != naPost)
        return;
    else if (TButton* confirm = ConfirmingButton(f))
        confirm->Click();
    else
        f.SayfaKontrol->SelectNextPage(true);
}

// ---- The lines

static void ShowLineAt(TGnlFatFrm& f, int index, int step)
{
    const TGnlKalemler& lines = f.GnlFat->FGnlKalemler;
    while (lines.GetKalem(index) && lines.GetKalem(index)->IsInParcel())  // what a parcel holds is changed with it
        index += step;
    TWinControl* field = f.ActiveControl();
    if (f.LeaveLine() && f.KalemGetir(index, false))
        FocusAndSelect(field, true);  // the cursor stays in its column
}

static void GoToNewLine(TGnlFatFrm& f)
{
    f.StartNewLine();
    f.KalemOkumalari(false);
}

static void BeginAnotherLine(TGnlFatFrm& f)
{
    if (f.KalemQ->State() == dsInsert)
        f.LeaveLine();  // after it comes the next one
    else if (f.Locks->VoucherMayChange(true, true) && f.LeaveLine()) {
        GoToNewLine(f);
        FocusAndSelect(f.Kod, false);
    }
}

static void DeleteLineInUse(TGnlFatFrm& f, int index)  // -1: it is not in the document yet
{
    const TStrGrid& list = *f.KalemListesi;
    if (f.ActiveControl() == &list) {
        const int chosen = list.Row() - list.FixedRows();
        if (chosen < f.KalemSayisi() && f.LeaveLine() && f.KalemGetir(chosen, true))
            f.AskDeleteLine(chosen);
    } else if (index >= 0)
        f.AskDeleteLine(index);
    else {
        GoToNewLine(f);
        FocusAndSelect(f.Kod, true);
    }
}

static void UndoLine(TGnlFatFrm& f, int index)  // as it was before it was typed into
{
    f.Offered = f.KalemGetir(index, true);
    if (!f.Offered)
        f.StartNewLine();
    f.KalemOkumalari(index >= 0);
    FocusAndSelect(f.Kod, true);
}

static void CommandOfLine(TGnlFatFrm& f, TNavAction action)
{
    const int count = f.KalemSayisi(), index = f.GnlFat->FGnlKalemler.KalemIndex(f.FAktifKalem),
              place = index < 0 ? count : index;  // a new one comes after the others
    switch (action) {
    case naFirst: return ShowLineAt(f, 0, 1);
    case naLast: return ShowLineAt(f, count - 1, -1);
    case naNext: return ShowLineAt(f, place + 1, 1);
    case naPrior: return ShowLineAt(f, place - 1, -1);
    case naInsert: return BeginAnotherLine(f);
    case naDelete: return DeleteLineInUse(f, index);
    case naCancel: return UndoLine(f, index);
    case naPost: return;  // ToolbarCommand
    }
}

void TGnlFatFrm::ToolbarCommand(TMessage& message)
{
    Loader->WaitFor();
    if (!GnlFat)
        return;
    if (const QString reason = WhyOnlyShown(); !reason.isEmpty())
        return Report(reason + ' ' + Msg(22715, "Ctrl+Tab shows its other pages."));
    const TNavAction action = TNavAction(message.WParam & 0x7F);
    if (SayfaKontrol->ActivePage() != KalemTS)
        return CommandOfPage(*this, action);
    if (Grid && Grid->Command(action))
        return;
    if (action != naPost) {
        CommandOfLine(*this, action);
        if (Grid)  // the editor may show another line, though the focus has stayed in its field
            Grid->FollowEditor();
    } else if (!FEnable || Locks->VoucherMayChange(false, true))  // what is only shown has its totals, too
        MoveToNextPage();
}
