/*
 * Gives the forms that choose lines by ranges their common behaviour: preset days, range ends that
 * follow their beginnings, and pickers that fill a field. JoinRange registers a pair of fields,
 * and RangeEndEnter later finds that pair by the field that was entered. Derived constructors may
 * join further pairs of their own.
 */
#include "module/reports/screens/orders/line_forms.h"
#include "module/core/format/calendar.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"

TLineRangesForm::TLineRangesForm(
    TComponent* owner, const char* name, int caption, const QString& reportUnqId, TFatSip mode)
    : TOnePageReportForm(owner, name, caption, reportUnqId, mode)
{
    TabSheet2->SetPageIndex(TabSheet1->PageIndex() + 1);
    SpanThisYear(*Tarih__1, *tarih__2);
    JoinRange(*cari_kodu__1, *cari_kodu__2);
    FrYapKod->SetVisible(NeededSession().Company().EsnekYap);
    LandScape->SetItemIndex(1);
}

void TLineRangesForm::FormCreate(TComponent* sender)
{
    TOnePageReportForm::FormCreate(sender);
    OpenOn(TabSheet1);
    // Called by hand so that a derived form adjusts its controls to the initial kind. In the
    // constructor the call would not reach the override.
    belge_tipiChange(sender);
}

TStockCardRanges TLineRangesForm::CardRanges() const
{
    return {.group = RangeOf(stok_grup_kodu__1, stok_grup_kodu__2),
        .code1 = RangeOf(Stok_kod1__1, Stok_kod1__2),
        .code2 = RangeOf(stok_kod2__1, stok_kod2__2),
        .supplier = RangeOf(Satici_kodu__1, satici_kodu__2)};
}

QDateTime TLineRangesForm::DayOf(const TKorMaskEdit& edit)
{
    if (!edit.Date().isValid())
        RaiseWarning(Msg(27579, "Enter the first and the last day of the report."));
    return edit.Date();
}

void TLineRangesForm::SpanThisYear(TKorMaskEdit& first, TKorMaskEdit& last)
{
    first.SetEditMask(GetDateEditMask());
    last.SetEditMask(GetDateEditMask());
    first.SetDate(LocalizationConvert::GetFirstDayDateofYear(Today()));
    last.SetDate(LocalizationConvert::GetLastDayDateOfYear(Today()));
}

void TLineRangesForm::JoinRange(TKorEdit& first, TKorEdit& last)
{
    ranges.push_back({&first, &last, {}});
    last.OnEnter = Method(this, &TLineRangesForm::RangeEndEnter);
}

void TLineRangesForm::RangeEndEnter(TComponent* edit)
{
    for (auto& [first, last, copy] : ranges)
        if (last == edit)
            FollowBegin(first->Text().trimmed(), *last, copy);
}

void TLineRangesForm::PickInto(TComponent* button, const TPickerRequest& request)
{
    // A picker closed without a row leaves the field as it was.
    if (const std::optional<TPickedRow> row = ShowTablePicker(request))
        static_cast<TRehberBtn*>(button)->LUCustomEdit->SetText(row->Key());
}
