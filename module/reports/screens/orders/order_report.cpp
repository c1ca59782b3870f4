/*
 * Builds the columns that order reports share as closures, which are declared once and evaluated
 * for each record; fields are captured by reference so that they follow the current row. Only
 * wraps a value in a visibility test, LinkedColumn uses the wrapped value for both text and link,
 * and the larger column groups are put together from these two. RemainingQuantity serves the
 * remaining column as well as the reports' own filters and amounts. The remaining functions fill
 * the choices of the forms and turn what was chosen into bounds or conditions.
 */
#include "module/reports/screens/orders/order_report.h"
#include "module/conditions/dialogs/variant_restriction.h"
#include "module/conditions/variants/variant_codes.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/links/link_actions.h"

// --- columns

TOrderReport::TTextValue TOrderReport::Only(const TShown& shown, TTextValue value)
{
    // An empty test means that every row shows the value; calling an empty std::function would
    // throw.
    if (!shown)
        return value;
    return [shown, value] { return shown() ? value() : QString(); };
}

void TOrderReport::LinkedColumn(const QString& title, TTextValue value, TKorLinkAction card, const TShown& shown)
{
    // Text and link share the wrapped value, so a cell that is hidden also hands an empty key to
    // its link.
    const TTextValue key = Only(shown, std::move(value));
    TextColumn(title, key, [card, key] { return LinkTo(card, key()); });
}

void TOrderReport::VariantColumns(const TShown& shown)
{
    if (!NeededSession().Company().EsnekYap)
        return;
    LinkedColumn(Msg(3139, "Variant code"), TextOf("YAPKOD"), ActYapilandirma, shown);
    TextColumn(Msg(3140, "Variant"), Only(shown, TextOf("CLC_YAPACIK")));
}

TOrderReport::TTextValue TOrderReport::GoodsName() const
{
    // Only null falls back to the card; a name stored as an empty string is shown as it is.
    return [&own = Field("EK_AD"), &card = Field("STOK_ADI")] { return (own.IsNull() ? card : own).AsString(); };
}

TOrderReport::TTextValue TOrderReport::ShownCustomer() const
{
    return [&other = Field("TESLIM_CARI"), &own = Field("CARI_KODU")] {
        return (other.IsNull() ? own : other).AsString();
    };
}

TOrderReport::TTextValue TOrderReport::ShownCustomerName() const
{
    return [&other = Field("TESLIM_CARI_ISIM"), &code = Field("CARI_KODU"), own = CustomerName()] {
        // For a customer code of fifteen zeros the name comes from CustomerName(), even where the
        // row has a delivery customer's name.
        return other.IsNull() || code.AsString() == u"000000000000000" ? own() : other.AsString();
    };
}

void TOrderReport::OrderColumns(const QString& numberTitle, const TShown& shown)
{
    TextColumn(numberTitle, Only(shown, TextOf("FATIRS_NO")), DocumentLink());
    LinkedColumn(Msg(1121, "Customer code"), ShownCustomer(), ActCasabit, shown);
    TextColumn(Msg(1122, "Customer name"), Only(shown, ShownCustomerName()));
}

TOrderReport::TLinkValue TOrderReport::MovementLink() const
{
    return [&kind = Field("HAR_FTIRSIP"), &mark = Field("HAR_YEDEK"), &number = Field("HAR_FISNO"),
               &customer = Field("HAR_CARI")]() -> TBasisRaporForm::TLinkMaker {
        if (number.IsNull())
            return {};
        // Program and key are worked out now and stored in the maker, so the link still opens this
        // row's document after the query has moved on.
        return [program = DocumentLinkAction(kind.AsString(), mark.AsString()),
                   key = QStringList{number.AsString(), customer.AsString()}] {
            return TKorFormlinkFactory::GetKorLink(program, key);
        };
    };
}

void TOrderReport::QuantityColumns(bool returns, const QString& remainingTitle, TNumberValue factor)
{
    // The helper itself may capture by reference, as it is used only within this call; the inner
    // closure outlives it and so copies value and factor.
    const auto quantity = [&](const QString& title, TNumberValue value) {
        SumColumn(title, ndstMiktar, [value, factor] { return value() * factor(); });
    };
    quantity(Msg(992, "Ordered"), NumberOf("SIPARIS_MIK"));
    quantity(Msg(993, "Delivered"), NumberOf("TESLIM_MIK"));
    if (returns)
        quantity(Msg(4945, "Returned"), NumberOf("IADE_MIK"));
    quantity(remainingTitle, [this] { return RemainingQuantity(); });
}

double TOrderReport::RemainingQuantity() const
{
    const long double ordered = Field("SIPARIS_MIK").AsFloat();
    // Returned goods count as open again: 10 - 4 + 1 = 7. Rounding removes binary residue, so 0.3
    // - 0.1 gives 0.2 and a range test at 0.2 is not missed by a hair.
    return RoundToDecimals(ordered - Field("TESLIM_MIK").AsFloat() + Field("IADE_MIK").AsFloat(), 8);
}

// Overwrites the first cell, so a report needs at least one column and should not begin with a
// summed one.
void TOrderReport::CompleteTotals(std::vector<TFreeCell>& totals) { totals[0] = {Msg(1130, "Total")}; }

// --- choices

const TPickerDef ReportCustomers{"CASABIT",
    {{"CARI_KOD", "#497"}, {"CARI_ISIM", "#1122"}, {"ACIK1", "#917"}, {"ACIK2", "#918"}, {"ACIK3", "#919"}}, "#943"};
const TPickerDef ReportStocks{"STSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#923"}}, "#500"};

void OfferChoices(TComboBox& list, std::initializer_list<int> messages, int chosen)
{
    list.SetStyle(csDropDownList);
    list.Items.Clear();
    for (const int message : messages)
        list.Items.Add(InvoiceText(message));
    list.SetItemIndex(chosen);
}

// Unlike the combo box version it does not clear the items: FillUnits adds its own first and then
// calls this with no messages, just to select one.
void OfferChoices(TRadioGroup& group, std::initializer_list<int> messages, int chosen)
{
    for (const int message : messages)
        group.Items.Add(InvoiceText(message));
    group.ShowItemIndex(chosen);
}

void FillUnits(TRadioGroup& group)
{
    group.Items.AddStrings(QStringList{"1", "2", "3"});
    OfferChoices(group, {}, 0);
}

TTextBounds RangeOf(const TKorEdit* first, const TKorEdit* last)
{
    // The first edit decides for both, so the two must be enabled and disabled together.
    return first->Enabled() ? TTextBounds{first->Text().trimmed(), last->Text().trimmed()} : TTextBounds();
}

void EnableParts(TComponent& form, std::initializer_list<const char*> names, bool enabled)
{
    // Each name must belong to a control of the form, because the result of the search is used
    // untested.
    for (const char* name : names)
        static_cast<TControl*>(form.FindComponent(name))->SetEnabled(enabled);
}

QString VariantCondition(const TFrYapKodSorgula& frame, const QString& column)
{
    // A hidden frame adds no restriction. Callers must expect an empty condition when there is
    // nothing to filter.
    const QString restriction = frame.Visible() ? frame.YapKodKisit() : QString();
    return HasVariantCodeFilter(restriction) ? BuildVariantCodeFilter(restriction, column) : QString();
}
