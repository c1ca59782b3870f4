// The page of the order: up to three fields, each of which may also break the report into groups.
#include "module/ui/reports/prequery/prequery_form.h"

void TOnSorguForm::ShowOrder(int selected)
{
    OrderLB->Items.Clear();
    for (const TOrderField& field : Data.order)
        OrderLB->Items.Add(CaptionOf(field.column));
    OrderLB->SetItemIndex(std::min(selected, OrderLB->Items.Count() - 1));
    KumDokCB->ShowState(Data.Kumule ? cbChecked : cbUnchecked);
    KirKaySay->ShowState(Data.KirKaySay ? cbChecked : cbUnchecked);
    OrderLBClick(nullptr);
}

void TOnSorguForm::UpdateOrderStates()
{
    OrderSahaLB->SetEnabled(Idle());
    OrderLB->SetEnabled(Idle());
    IncBtn2->SetEnabled(Idle() && Data.order.size() < TPreQuery::MostOrderFields);
    for (TControl* control : std::initializer_list<TControl*>{ExcBtn2, KumDokCB, KirKaySay})
        control->SetEnabled(Idle() && !Data.order.empty());
    for (TControl* control : std::initializer_list<TControl*>{SiralamaRG, DegisTopCB, SiraOKBtn, SiraCancelBtn})
        control->SetEnabled(editedOrder >= 0);
    BaslikSaha->SetEnabled(editedOrder == 0);
    BaslikSaha_L->SetEnabled(editedOrder == 0);
}

void TOnSorguForm::IncBtn2Click(TComponent*)
{
    if (OrderSahaLB->ItemIndex() < 0 || !IncBtn2->Enabled())
        return;
    const int column = orderable[size_t(OrderSahaLB->ItemIndex())];
    if (std::ranges::count(Data.order, column, &TOrderField::column))
        return;
    Data.order.push_back({.column = column});
    ShowOrder(int(Data.order.size()) - 1);
}

void TOnSorguForm::ExcBtn2Click(TComponent*)
{
    const int place = OrderLB->ItemIndex();
    if (place < 0)
        return;
    Data.order.erase(Data.order.begin() + place);
    if (place == 0)
        Data.BaslikSaha = -1;
    if (Data.order.empty())
        Data.Kumule = Data.KirKaySay = false;
    ShowOrder(place);
}

void TOnSorguForm::OrderLBClick(TComponent*)
{
    const int place = OrderLB->ItemIndex();
    const TOrderField shown = place < 0 ? TOrderField() : Data.order[size_t(place)];
    SiralamaRG->SetItemIndex(!shown.ascending);
    DegisTopCB->SetChecked(shown.sum);
    const auto heading = std::ranges::find(orderable, Data.BaslikSaha);  // the list begins with "none"
    BaslikSaha->SetItemIndex(heading == orderable.end() ? 0 : int(heading - orderable.begin()) + 1);
    UpdateControlStates();
}

void TOnSorguForm::OrderLBDblClick(TComponent*)
{
    editedOrder = OrderLB->ItemIndex();
    if (editedOrder < 0)
        return;
    OrderLBClick(nullptr);
    SiralamaRG->SetFocus();
}

void TOnSorguForm::SiraOkBtnClick(TComponent* sender)
{
    TOrderField& field = Data.order.at(size_t(editedOrder));
    field.ascending = SiralamaRG->ItemIndex() == 0;
    field.sum = DegisTopCB->Checked();
    if (editedOrder == 0)
        Data.BaslikSaha = BaslikSaha->ItemIndex() > 0 ? orderable[size_t(BaslikSaha->ItemIndex()) - 1] : -1;
    SiraCancelBtnClick(sender);
}

void TOnSorguForm::SiraCancelBtnClick(TComponent*)
{
    ShowOrder(std::exchange(editedOrder, -1));
    OrderLB->SetFocus();
}

void TOnSorguForm::BreakOptionClick(TComponent*)
{
    Data.Kumule = KumDokCB->Checked();
    Data.KirKaySay = KirKaySay->Checked();
}
