#include "module/invoice/form/windows/date_dialog.h"
#include "module/core/format/dates.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/header_access.h"

TfrmTesTarDeg::TfrmTesTarDeg(
    TComponent* owner, const QString& caption, const QString& label, bool sevenDays, const QDateTime& eInvoiceDate)
    : TKorForm(owner, "frmTesTarDeg", {.width = 340, .height = 120}), EfaturPrm(sevenDays), efaturaTarih(eInvoiceDate)
{
    SetCaption(caption.isEmpty() ? Msg(3117, "Change the delivery date of the order") : caption);
    if (!label.isEmpty())
        SetLabel(edtTesTar, label);
    edtTesTar->SetEditMask(GetDateEditMask());
    edtTesTar->SetDate(Today());
    btntamam->Default = true;
    btnIptal->Cancel = true;
    btnIptal->ModalResult = mrCancel;
}

QDateTime TfrmTesTarDeg::Ask(TComponent* owner, const QString& caption, const QString& label)
{
    auto* dialog = New<TfrmTesTarDeg>(owner, caption, label);
    const QDateTime day = dialog->ShowModal() == mrOk ? dialog->TesTar : QDateTime();
    dialog->Free();
    return day;
}

bool TfrmTesTarDeg::DateFits()
{
    const QDateTime day = edtTesTar->Date();
    const qint64 later = efaturaTarih.daysTo(day);
    if (day.isValid() && efaturaTarih.isValid() && (later < 0 || day > Today()))
        ShowMessageDialog(Msg(22003, "The date must lie between that of the"), mkNotice);
    else if (day.isValid() && efaturaTarih.isValid() && EfaturPrm && later > 7)
        ShowMessageDialog(Msg(4976, "The date is more than seven days after"), mkNotice);
    else if (day.isValid())
        return true;
    FocusAndSelect(edtTesTar, true);
    return false;
}

void TfrmTesTarDeg::edtTesTarExit(TComponent*)
{
    if (ActiveControl() != btnIptal)
        DateFits();
}

void TfrmTesTarDeg::btntamamClick(TComponent*)
{
    if (!DateFits())
        return;
    TesTar = edtTesTar->Date();
    ModalResult = mrOk;
}
