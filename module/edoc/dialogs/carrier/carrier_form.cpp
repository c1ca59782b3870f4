/*
 * Shows and edits the dispatch details of one document, working on the document's own record. The
 * constructor fills the controls from that record, and a template may replace the carrier's fields
 * in between. Only TamamBtnClick writes back, after all its checks have passed, so a cancelled
 * window leaves the record as it was. Once the document has an e-waybill, everything but the
 * cancel button is disabled.
 */
#include "module/edoc/dialogs/carrier/carrier_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/storage/header_columns.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/modal.h"

static const TScreenEntry carrierEntry{
    TDocScreen::CarrierDetails, [](const TScreenCall& call) {
        return NewDialog<TEIrsEkBilgiForm>(call.owner, call.document)->ShowModal() == mrOk;
    }};

TEIrsEkBilgiForm::TEIrsEkBilgiForm(TComponent* owner, TGnlFat& document)
    : TKorForm(owner, "EIrsEkBilgiForm", {.tag = 4812, .width = 1180, .catalogue = 1}), FGnlFat(document)
{
    const TEIrsEkBilgiler& record = document.EIrsEkBilgiler;
    const TUstBilgiler& u = document.Ust;
    Position = poMainFormCenter;
    MakeCancelButton(*IptalBtn);
    new TTypedFields(*this);
    SevkTarih->SetEditMask(GetDateEditMask());
    MatbuTar->SetEditMask(GetDateEditMask());
    // A record without a dispatch date starts from the session's work date and the clock's present
    // time. Day and time go to two controls, and TamamBtnClick joins them again.
    const QDateTime leaves =
        IsZeroDate(record.SEVKTAR) ? QDateTime(GetWorkDate().date(), QTime::currentTime()) : record.SEVKTAR;
    SevkTarih->SetDate(leaves.date().startOfDay());
    dbSaat->SetKind(dtkTime);
    dbSaat->SetDateTime(leaves);
    Carrier.Show(record);
    FocusLater(static_cast<TWinControl*>(FindComponent("PlakaNo")));  // the day stands there, and no template is needed
    chbMatbu->SetChecked(record.MATBUKULLANILSIN == 1);
    if (chbMatbu->Checked()) {
        MatbuNo->SetText(record.MATBUNO);
        MatbuTar->SetDate(record.MATBUTARIH);
    }
    // Called by hand so that the two fields of the printed form match the box from the start.
    chbMatbuClick(nullptr);
    // Stands last, so that nothing above can enable a control again. Disabling a group also blocks
    // the controls inside it.
    if (!u.FatIrs_No.isEmpty() && IsEIrsaliyeRecord(u.FatIrs_No, u.Cari.Kod, u.FtIrSip, u.CikisYeri, u.TesCari.Kod))
        for (TControl* part : Controls())  // the e-waybill is made: they can only be read
            part->SetEnabled(part == IptalBtn);
}

void TEIrsEkBilgiForm::chbMatbuClick(TComponent*)
{
    MatbuNo->SetEnabled(chbMatbu->Checked());
    MatbuTar->SetEnabled(chbMatbu->Checked());
    // The date may stay, because it is read only while the box is ticked.
    if (!chbMatbu->Checked())
        MatbuNo->SetText({});
}

void TEIrsEkBilgiForm::btnSablondanGetirClick(TComponent*)
{
    TXQuery q;
    if (!q.RecSQL(Sql("Select * From EIRSABLON Where TEMPLATEID = %1", TEMPLATEID->Text().trimmed())))
        return;
    // Read into a record of its own: the document's record must not change before the user
    // confirms. An unknown template leaves the fields alone.
    TEIrsEkBilgiler stored;
    ReadEIrsSablonRecord(q, stored);
    Carrier.Show(stored);
}

// The record of a run belongs to no document yet, and so to no day.
bool TEIrsEkBilgiForm::DispatchFits()
{
    const TUstBilgiler& u = FGnlFat.Ust;
    const QDateTime day = SevkTarih->Date();
    // Refused without a question; the caller puts the focus on the date.
    if (IsZeroDate(day))
        return false;
    // Only the days are compared, so goods leaving on the document's own day pass at any hour. For
    // a document of 10 May, a dispatch on 9 May asks first.
    if (u.FatIrs_No.isEmpty() || day.date() >= u.Tarih.date())
        return true;
    const QString early = Msg(5220, "The dispatch date lies before the document date.") + ' ' + DateText(u.Tarih);
    return ShowMessageDialog(early + ". " + Msg(3044, "Do you want to continue?"), mkYesNo) == mrYes;
}

void TEIrsEkBilgiForm::TamamBtnClick(TComponent*)
{
    if (!DispatchFits())
        return FocusLater(SevkTarih);
    if (!Carrier.DriversFit())
        return;
    const bool printed = chbMatbu->Checked();
    if (printed && MatbuNo->Text().trimmed().isEmpty())
        return FocusLater(MatbuNo);
    if (printed && IsZeroDate(MatbuTar->Date()))
        return FocusLater(MatbuTar);
    // Nothing is written above this point; a new check belongs before it, or a refused window
    // would leave a half-changed record.
    TEIrsEkBilgiler& record = FGnlFat.EIrsEkBilgiler;
    Carrier.Read(record);
    record.GIB_FATIRS_NO = FGnlFat.Ust.Gib_Fatirs_No;
    record.FATIRS_NO = FGnlFat.Ust.FatIrs_No;
    record.SEVKTAR = QDateTime(SevkTarih->Date().date(), dbSaat->Time());
    record.MATBUKULLANILSIN = printed;
    // Without the tick only the flag changes; the constructor reads number and date only when that
    // flag is 1.
    if (printed) {
        record.MATBUNO = MatbuNo->Text().trimmed();
        record.MATBUTARIH = MatbuTar->Date();
    }
    ModalResult = mrOk;
}
