// What the reports of orders and waybills share: columns, and the choices of their forms.
#pragma once
#include "module/reports/engine/orders/order_lines.h"
#include "module/reports/screens/module_report.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/list.h"
class TFrYapKodSorgula;

class TOrderReport : public TFaturaRaporThread {
public:
    using TFaturaRaporThread::TFaturaRaporThread;
protected:
    using TShown = std::function<bool()>;  // does this row show the column; none: every row does
    static TTextValue Only(const TShown& shown, TTextValue value);
    void LinkedColumn(const QString& title, TTextValue value, TKorLinkAction card, const TShown& shown = {});
    void VariantColumns(const TShown& shown = {});  // where the company has variants
    TTextValue GoodsName() const;                   // the line's own name for them, else the card's
    TTextValue ShownCustomer() const;               // the delivery customer where the row has one
    TTextValue ShownCustomerName() const;
    void OrderColumns(const QString& numberTitle, const TShown& shown = {});  // number, customer and his name
    TLinkValue MovementLink() const;
    void QuantityColumns(bool returns, const QString& remainingTitle, TNumberValue factor);
    double RemainingQuantity() const;
    void CompleteTotals(std::vector<TFreeCell>& totals) override;
};

extern const TPickerDef ReportCustomers, ReportStocks;

void OfferChoices(TComboBox& list, std::initializer_list<int> messages, int chosen);
void OfferChoices(TRadioGroup& group, std::initializer_list<int> messages, int chosen);
void FillOrderKinds(auto& list) { OfferChoices(list, {1238, 1239}, 0); }
inline void FillOrderStates(TComboBox& list) { OfferChoices(list, {538, 539, 1175}, int(TOrderState::Open)); }
inline void FillReservations(TRadioGroup& group) { OfferChoices(group, {1211, 1212, 1175}, int(TReservation::Any)); }
void FillUnits(TRadioGroup& group);

// A drop-down list's choice as a value of the enumeration that follows its items.
template <class Choice> Choice ChoiceOf(const auto& list, Choice last)
{
    return Choice(std::clamp(list->ItemIndex(), 0, int(last)));
}
TTextBounds RangeOf(const TKorEdit* first, const TKorEdit* last);  // of disabled edits: none
void EnableParts(TComponent& form, std::initializer_list<const char*> names, bool enabled);
QString VariantCondition(const TFrYapKodSorgula& frame, const QString& column);
