/*
 * Finds the card code for a tax number, asking the user when several usable cards share it and
 * telling him, as far as the choice allows, why none came back. An empty answer stands for no card
 * as well as for a cancelled list.
 */
#include "module/edoc/dialogs/accounts/customer_choice.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/incoming/matching.h"
#include "module/ui/pickers/grid_box.h"

static QString PickCustomerFromList(const std::vector<QStringList>& candidates)
{
    TKorGridBoxParams box{.Caption = Msg(-6367, "Choose the customer"),
        .ListSource = candidates,
        .ReturnField = "CARI_KOD",
        .ReturnRow = true,
        .Width = 500,
        .Height = 400,
        .DblClkOk = false,
        .FilterRow = true,
        .ColumnMoving = true,
        .ApplyBestFit = false,
        .ColumnAutoWidth = false,
        .CellAutoHeight = true};
    AddGridBoxColumn(box.Columns, Msg(5, 305, "Customer code"), ftString, "CARI_KOD", 130);
    AddGridBoxColumn(box.Columns, Msg(5, 307, "Customer name"), ftString, "CARI_ISIM", 330);
    // A closed box or an empty result counts as no choice.
    const bool chosen = ShowKorGridBox(box) && box.ReturnValue == 1 && !box.ResultList.empty();
    return chosen ? box.ResultList[0]["CARI_KOD"] : QString();
}

QString FindCustomersByTaxNumber(const QString& taxNumber, TCardChoice choice)
{
    const TTaxNumberCards cards = CardsWithTaxNumber(taxNumber);
    // The first column of a row is the card code. With two usable cards, First takes the upper one
    // and the other choices open the list.
    if (!cards.usable.empty())
        return cards.usable.size() == 1 || choice == TCardChoice::First
            ? cards.usable[0][0]
            : PickCustomerFromList(cards.usable);
    // The locked card is reported first, so its owner is not said to have none; an empty tax
    // number brings no message about a missing card.
    if (choice != TCardChoice::First && !cards.lastUnusable.isEmpty())
        ShowMessageDialog(Msg(-6237, "The customer with this number is locked.") + ' ' + Msg(40, 533, "Customer code:")
                + cards.lastUnusable,
            mkNotice);
    else if (choice == TCardChoice::AskOrTell && !taxNumber.isEmpty())
        ShowMessageDialog(Msg(4626, "The sender has no card."), mkNotice);
    return {};
}
