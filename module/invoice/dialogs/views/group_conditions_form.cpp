/*
 * Lets the user share out the free goods that groups of document lines have earned among the
 * stocks offered for them. The constructor fills the three grids once; after that a changed
 * quantity goes through Left, which works out what its group still has, and ShowTaken, which
 * brings the group rows up to date. The outcome is read from Offered and WantsDiscounts once the
 * window was closed with OK.
 */
#include "module/invoice/dialogs/views/group_conditions_form.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/lines/line_record.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

// Keeps a reference to earned, not a copy, so that object must live as long as the form.
TfrmKosGrp::TfrmKosGrp(TComponent* owner, const TGnlFat& document, const TGroupConditions& earned, bool written)
    : TKorForm(owner, "frmKosGrp", {.width = 740, .height = 480, .catalogue = 1}), groups(earned),
      discountsWritten(written)
{
    SetCaption("Kosul Grup İşlemleri");
    Position = poScreenCenter;
    // One row is added per group, without gaps, so rows[i] belongs to groups[i]; ShowTaken relies
    // on it.
    for (size_t i = 0; i < groups.size(); i++) {
        const TKosulDetay& row = groups[i].KosDet;
        const QString name = row.StokKodu.isEmpty() ? QString(row.RaporKodu) : QString(row.StokKodu);
        rows.emplace_back(new TGroupRow{row.Kod, name, groups[i].HakMiktar, 0, groups[i].IskOran});
        for (const TFreeStock& stock : FreeStocksOf(groups[i], document))
            Offered.emplace_back(new TMalFazlasiInfo{i, row.Kod, stock.code, stock.name, stock.balance});
        for (const TGnlKalem* line : groups[i].FreeGoods)
            entered.emplace_back(new TMalFazlasiInfo{
                i, row.Kod, line->STra_KOD, line->MALADI, 0, line->STra_GCMIK + line->STra_MALFISK});
    }
    for (TKorvanCxGrid* grid : {Kosullar.get(), Stoklar.get(), sgDetay.get()})
        grid->SaveLayoutEnable = grid->Adjustable = false;
    Kosullar->BindToList(rows);
    Stoklar->BindToList(Offered);
    sgDetay->BindToList(entered);
    sgDetay->Editable = sgDetay->GetColumnByPropName("Bakiye")->Visible = Kosullar->TabStop = false;
    Stoklar->Editable = !GroupTermsWhole.IsOn();  // else all that is left, or nothing
    Stoklar->OnCellDblClick = Method(this, &TfrmKosGrp::StockChosen);
    Stoklar->OnKeyDown = Method(this, &TfrmKosGrp::StockKey);
    Stoklar->OnValidate = Method(this, &TfrmKosGrp::QuantityValidate);
    Stoklar->OnEdited = Method(this, &TfrmKosGrp::QuantityEdited);
    ShowTaken();
    Stoklar->FocusRow(0);
    Stoklar->FocusCol(Stoklar->GetColumnByPropName("Miktar"));
    pcKosGrp->SetActivePage(tsMalFazlasi);
    tbTumKaydet->SetEnabled(!groups.empty());
    btnIptal->Cancel = true;
    btnIptal->ModalResult = mrCancel;
    SetActiveControl(Stoklar);
}

double TfrmKosGrp::Left(size_t group) const
{
    // With 10 earned, Taken() 4, Surplus() 1 and offered quantities of 3 and 2, 2 are left.
    // Rounding removes binary remainders, so that btnTamamClick can compare with exactly 0.
    long double left = (long double)groups[group].HakMiktar - groups[group].Taken() + groups[group].Surplus();
    for (const auto& stock : Offered)
        left -= stock->group == group ? stock->Miktar : 0;
    return RoundToDecimals(left, 8);
}

void TfrmKosGrp::ShowTaken()
{
    for (size_t i = 0; i < rows.size(); i++)
        rows[i]->Alinan = rows[i]->HakMiktar - Left(i);
    Kosullar->ApplyChanges();
    Stoklar->ApplyChanges();
}

// The stock takes what its group has left, or gives back what it took.
void TfrmKosGrp::StockChosen(TComponent*, int record, TGridCol*)
{
    // With 2 in the stock and 3 left the quantity becomes 5; the next choice finds nothing left
    // and sets it to 0.
    if (auto* stock = Stoklar->GetItem<TMalFazlasiInfo>(record))
        stock->Miktar = Left(stock->group) > 0 ? stock->Miktar + Left(stock->group) : 0;
    ShowTaken();
}

void TfrmKosGrp::StockKey(TComponent*, uint16_t& key, unsigned)
{
    if (key != VK_SPACE)
        return;
    StockChosen(nullptr, Stoklar->FocusedRecord(), nullptr);
    key = 0;
}

void TfrmKosGrp::QuantityValidate(TComponent*, int record, TGridCol*, QVariant& value)
{
    const TMalFazlasiInfo& stock = *Offered[size_t(record)];
    // Left has already subtracted this stock's own quantity, so it is added back: 2 taken and 3
    // left allow 5. The floor of 0 serves groups whose lines hold too much.
    const double most = std::max(stock.Miktar + Left(stock.group), 0.0);
    if (value.toDouble() < 0 || value.toDouble() > most)
        RaiseWarning(Msg(23326, "At most %1 can be taken.").arg(FormatAmount(most)));
}

void TfrmKosGrp::tbTumKaydetClick(TComponent*)
{
    WantsDiscounts = true;
    FocusControl(btnTamam);
    tbTumKaydet->SetEnabled(false);
}

void TfrmKosGrp::btnTamamClick(TComponent*)
{
    bool complete = WantsDiscounts || discountsWritten || groups.empty();
    for (size_t i = 0; i < groups.size(); i++)
        complete = complete && Left(i) == 0;
    const QString warning = Msg(3042, "Lines of the group condition are") + "\r\n"
        + Msg(3043, "Apply the condition again.");
    // With the switch on, an incomplete distribution is only reported and the window stays open;
    // with it off, Yes closes the window all the same.
    if (!complete && TiedGoodsStayTogether.IsOn())
        ShowMessageDialog(warning, mkNotice);
    else if (complete || ShowMessageDialog(warning + "\r\n" + Msg(3044, "Do you want to continue?"), mkYesNo) == mrYes)
        ModalResult = mrOk;
}
