/*
 * Closes or opens order lines in bulk, without listing them first. FormCreate fills the choices
 * and fits the fields to the company's settings; the button then collects all ranges into one
 * structure and has the engine change the state of the lines within them. The direction chosen
 * also turns round the meaning of the stock condition.
 */
#include "module/orders/screens/states/range_closing_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/orders/engine/states/order_states.h"
#include "module/ui/framework/state_change.h"

TfrmOtomatikSiparisAcKapat::TfrmOtomatikSiparisAcKapat(TComponent* owner)
    : TFormChild(owner, "frmOtomatikSiparisAcKapat", {.tag = 32065, .catalogue = 1})
{}

void TfrmOtomatikSiparisAcKapat::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    const TG_VClass& company = NeededSession().Company();
    belgetipi->SetStyle(csDropDownList);
    belgetipi->Items.Add(Msg(1750, "Customer order"));
    // The order counts: OkBtnClick takes index 0 as customer orders and anything else as supplier
    // orders.
    belgetipi->Items.Add(Msg(1751, "Supplier order"));
    belgetipi->SetItemIndex(0);
    OfferOpenAndClose(*Islem_Tipi, false);
    Islem_Tipi->SetColumns(2);
    // Called by hand once, since the stock box has no caption until the direction is known.
    Islem_TipiClick(sender);
    CariKodu.LinkLabel(5, 2, "CARI_KOD");
    StokKodu.LinkLabel(4, 16, "STOK_KODUDB");
    PlasKod.LinkLabel(5, 6, "grup_kod");
    PlasKod.SetEnabled(company.PlasiyerVar == 'E');
    FrYapKod->SetVisible(company.EsnekYap);
    // Only the head office may include its branches, and there the box starts ticked. In a branch
    // it is off and cannot be changed.
    cbSubeDahil->SetEnabled(company.MerkezMi);
    cbSubeDahil->SetChecked(company.MerkezMi);
}

void TfrmOtomatikSiparisAcKapat::Islem_TipiClick(TComponent*)
{
    // When closing, the box picks orders that exceed the stock: with 50 open and 30 in stock the
    // line qualifies. When opening, it picks those below it, such as 20 against 30.
    SipStok->SetCaption(Closing() ? "Sipariş bakiyesi stok bakiyesinden büyük olanlar"
                                  : "Sipariş bakiyesi stok bakiyesinden küçük olanlar");
}

void TfrmOtomatikSiparisAcKapat::OkBtnClick(TComponent*)
{
    const TOrderLineRanges ranges{.customer = CariKodu.Codes(),
        .stock = StokKodu.Codes(),
        .salesman = PlasKod.Codes(),
        .variants = FrYapKod->YapKodKisit(),
        .ordered = SiparisTarihi.Dates(),
        .due = TeslimTarihi.Dates(),
        .open = SipBakiye.Numbers(),
        .byStock = SipStok->Checked(),
        .allBranches = cbSubeDahil->Checked(),
        .withoutDepotMovements = chkDatOlmasin->Checked()};
    RunStateChange([&] { SetOrderLinesState(belgetipi->ItemIndex() == 0 ? afSSip : afASip, ranges, Closing()); });
}
