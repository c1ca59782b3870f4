/*
 * Two modal forms edit parts of an invoice's extension record in memory: the incentive
 * certificate, kept as JSON text, and the cash register receipt, kept in separate fields. Each
 * constructor fills the controls from the record, and the confirming button checks them, writes
 * them back and sets mrOk. Until then the record stays as it was, so cancelling needs no undo.
 * Both forms hold references, so the invoice must outlive them.
 */
#include "module/invoice/dialogs/details/document_details.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/ui/framework/modal.h"
#include <QJsonDocument>
#include <QJsonObject>

// --- the incentive certificate

TfrmYatirimTesvikBilgiGirisi::TfrmYatirimTesvikBilgiGirisi(TComponent* owner, TGnlFatEk& extension, bool editable)
    : TKorForm(owner, "frmYatirimTesvikBilgiGirisi", {.tag = 23620, .width = 380, .height = 150, .catalogue = 1}),
      fEk(extension)
{
    // Empty or unreadable text gives an empty object, and missing keys give empty strings, so the
    // form then opens blank.
    const QJsonObject stored = QJsonDocument::fromJson(fEk.EbelgeDetayJson.toUtf8()).object();
    edtYTBNo->SetText(stored["YTBNo"].toString());
    edtYTBTarih->SetEditMask(GetDateEditMask());
    edtYTBTarih->SetDate(ParseDate(stored["YTBTarih"].toString()).value_or(EmptyDate()));
    // The cancel button is left out, so a locked form can still be closed.
    for (TControl* part : std::initializer_list<TControl*>{edtYTBNo, edtYTBTarih, btnOk})
        part->SetEnabled(editable);
    MakeCancelButton(*btnIptal);
}

bool TfrmYatirimTesvikBilgiGirisi::YTBNoKontrol()
{
    // Blanks at either end do not count: "12345 " has five characters and is refused.
    if (edtYTBNo->Text().trimmed().size() == 6)
        return true;
    ShowMessageDialog(Msg(23623, "The number of the incentive certificate"), mkWarning);
    FocusLater(edtYTBNo);
    return false;
}

// Unlike the number check it shows no message and just moves the focus back.
bool TfrmYatirimTesvikBilgiGirisi::YTBTarihKontrol()
{
    if (!edtYTBTarih->Date().isValid())
        FocusLater(edtYTBTarih);
    return edtYTBTarih->Date().isValid();
}

void TfrmYatirimTesvikBilgiGirisi::edtYTBNoExit(TComponent*)
{
    // Without this exception, a user who wants to cancel would first be held up by the warning
    // about the number.
    if (ActiveControl() != btnIptal)
        YTBNoKontrol();
}

void TfrmYatirimTesvikBilgiGirisi::edtYTBTarihExit(TComponent*)
{
    // Going back to the number is allowed as well; otherwise a missing date would pull the focus
    // away from it.
    if (ActiveControl() != btnIptal && ActiveControl() != edtYTBNo)
        YTBTarihKontrol();
}

void TfrmYatirimTesvikBilgiGirisi::btnOkClick(TComponent*)
{
    // Repeated here because the checks on leaving a field do not prevent a click on this button.
    // The first failure ends the test, so the date is not looked at while the number is wrong.
    if (!YTBNoKontrol() || !YTBTarihKontrol())
        return;
    // The constructor reads this date back with ParseDate, so the pattern must remain one it
    // understands; 5 March 2024 is written as 05.03.24.
    const QJsonObject certificate{{"YTBNo", edtYTBNo->Text()}, {"YTBTarih", edtYTBTarih->Date().toString("dd.MM.yy")}};
    fEk.EbelgeDetayJson = QString::fromUtf8(QJsonDocument(certificate).toJson(QJsonDocument::Compact));
    ModalResult = mrOk;
}

// --- the receipt

TOKCGirisForm::TOKCGirisForm(TComponent* owner, TGnlFat& invoice)
    : TKorForm(owner, "OKCGirisForm", {.tag = 4518, .width = 460, .height = 260, .catalogue = 1}), document(invoice)
{
    const TGnlFatEk& receipt = document.Ek;
    // Decides for date and time together: without a stored receipt date the form offers the work
    // date and the current time.
    const bool dated = !IsZeroDate(receipt.OKCTarih);
    Fisno->SetText(receipt.OKCFisno);
    ZRaporNo->SetText(receipt.ZRaporNo);
    OKCSerino->SetText(receipt.OKCSeriNo);
    Tarih->SetEditMask(GetDateEditMask());
    Tarih->SetDate(dated ? receipt.OKCTarih : GetWorkDate());
    dbSaat->SetKind(dtkTime);
    dbSaat->SetDateTime(dated ? receipt.OKCTarih : QDateTime::currentDateTime());
    FillTypes();
    MakeCancelButton(*IptalBtn);

    const TUstBilgiler& header = document.Ust;
    TXQuery q;
    // Either condition locks the inputs and TamamBtn, leaving the receipt to be viewed and closed
    // with IptalBtn.
    if (IsEfaturaRecord(header.FatIrs_No, header.Cari.Kod, header.FtIrSip, false, {})
        || document.Accounts.OzelhesapKapatmaYapilmis(q))
        for (TControl* part :
            std::initializer_list<TControl*>{Fisno, Tarih, dbSaat, Tipi, ZRaporNo, OKCSerino, TamamBtn})
            part->SetEnabled(false);
}

void TOKCGirisForm::FillTypes()
{
    // The order must match the message texts from 4520 on: AVANS takes 4520, FATURA as the seventh
    // takes 4526 and the last code 4529.
    static const QStringList codes{"AVANS", "YEMEK_FIS", "E-FATURA", "E-FATURA_IRSALIYE", "E-ARSIV", "E-ARSIV_IRSALIYE",
        "FATURA", "OTOPARK", "FATURA_TAHSILAT", "FATURA_TAHSILAT_KOMISYONLU"};
    Tipi->SetStyle(csDropDownList);
    for (int message = 4520; const QString& code : codes) {
        Tipi->Items.Add(InvoiceText(message++));
        Tipi->Values.Add(code);
    }
    const bool registered = document.EFaturaCarisiMi();
    const QString stored = QString(document.Ek.OKCFisTip).toUpper();
    // A known stored type wins. Otherwise a registered customer gets E-FATURA if EFATUYGULANSIN is
    // 'E', an unregistered one E-ARSIV if EARSIVUYGULANSIN is 'E', and the rest FATURA.
    if (codes.contains(stored))
        Tipi->SetValue(stored);
    else if (registered && document.Prm.EFATUYGULANSIN == 'E')
        Tipi->SetValue("E-FATURA");
    else
        Tipi->SetValue(!registered && document.Prm.EARSIVUYGULANSIN == 'E' ? "E-ARSIV" : "FATURA");
}

// All checks come before the first assignment, so a refused entry leaves the record untouched.
void TOKCGirisForm::TamamBtnClick(TComponent*)
{
    if (Fisno->Text().trimmed().isEmpty())
        return FocusLater(Fisno);
    if (!Tarih->Date().isValid()) {
        ShowMessageDialog(Msg(-9502, "This value is not valid: %1").arg(Tarih->Text()), mkWarning);
        return FocusLater(Tarih);
    }
    for (TKorEdit* needed : {ZRaporNo.get(), OKCSerino.get()})
        if (needed->Text().trimmed().isEmpty())
            return FocusLater(needed);
    TGnlFatEk& receipt = document.Ek;
    receipt.OKCFisno = Fisno->Text();
    receipt.ZRaporNo = ZRaporNo->Text();
    receipt.OKCSeriNo = OKCSerino->Text();
    receipt.OKCTarih = Tarih->Date();
    // Follows the date, whose assignment replaces the whole value and would wipe out the time.
    // Building the time from its parts drops the milliseconds: 14:05:09.250 becomes 14:05:09.
    receipt.OKCTarih.setTime(QTime(dbSaat->Time().hour(), dbSaat->Time().minute(), dbSaat->Time().second()));
    receipt.OKCFisTip = Tipi->Value();
    ModalResult = mrOk;
}
