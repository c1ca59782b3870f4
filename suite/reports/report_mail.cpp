// A report's result or an e-document as the attachment of a mail, after the user has seen and completed its addresses.
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/mail/send.h"
#include "module/ui/reports/result/base_report_form.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/controls/list.h"
#include <QDir>
#include <QScopeGuard>

namespace {
// Modal window that collects addresses, subject, text and format, and leaves the sending to a
// callback. It closes with mrOk only when the callback returns true, so after a failure the user's
// input is still there for another try.
class TRaporPostaFrm : public TKorForm {
public:
    using TSend = std::function<bool(TEPosta mail, int format)>;  // false: it did not go, and the window stays
    TRaporPostaFrm(const TEPosta& proposal, const QStringList& formats, TSend send);
    bool NeedsFormNavigator() const override { return false; }
private:
    void btnGonderClick(TComponent*);
    const TSend send;
    Ctl<TKorEdit> Kime{this, "Kime", {.label = 27631, .chars = 50}};
    Ctl<TKorEdit> Bilgi{this, "Bilgi", {.label = 27632, .chars = 50}};
    Ctl<TKorEdit> Konu{this, "Konu", {.label = 27633, .chars = 50}};
    Ctl<TComboBox> Ek{this, "Ek", {.label = 27634, .chars = 50}};
    Ctl<TMemo> Mesaj{this, "Mesaj"};
    Ctl<TKorBitButton> btnGonder{this, "btnGonder", {.msg = 27635, .click = ON(btnGonderClick)}};
    Ctl<TKorBitButton> btnKapat{this, "btnKapat", {.msg = -9540}};
};

TRaporPostaFrm::TRaporPostaFrm(const TEPosta& proposal, const QStringList& formats, TSend sender)
    : TKorForm(nullptr, "RaporPostaFrm", {.tag = 27630, .width = 540, .height = 360}), send(std::move(sender))
{
    Position = poMainFormCenter;
    btnKapat->Cancel = true;
    btnKapat->ModalResult = mrCancel;
    btnGonder->SetKorButtonType(kbtnEMail);
    Kime->SetText(proposal.To);
    Bilgi->SetText(proposal.CC);
    Konu->SetText(proposal.Subject);
    // Only entries of the list can be chosen, so ItemIndex can serve the callback as an index into
    // the formats. The list must have at least one entry, as the first is preselected.
    Ek->SetStyle(csDropDownList);
    Ek->Items.AddStrings(formats);
    Ek->SetItemIndex(0);
}

void TRaporPostaFrm::btnGonderClick(TComponent*)
{
    // Without a recipient nothing is sent and no message appears; the focus moves to the empty
    // field.
    if (Kime->Text().trimmed().isEmpty()) {
        Kime->SetFocus();
        return;
    }
    for (const QString& address : (Kime->Text() + ';' + Bilgi->Text()).split(';'))
        if (!address.trimmed().isEmpty() && !IsValidEmail(address.trimmed()))
            RaiseWarning(Msg(27636, "This is no e-mail address:") + ' ' + address);
    if (send({.To = Kime->Text(),
                 .CC = Bilgi->Text(),
                 .Subject = Konu->Text(),
                 .Body = Mesaj->Text(),
                 .HtmlSupport = false},
            Ek->ItemIndex()))
        ModalResult = mrOk;
}

// The guard frees the window even when sending raises. The callback runs only inside ShowModal, so
// it may refer to local variables of the caller.
void ShowMailForm(const TEPosta& proposal, const QStringList& formats, const TRaporPostaFrm::TSend& send)
{
    auto* form = TForm::New<TRaporPostaFrm>(proposal, formats, send);
    const auto free = qScopeGuard([&] { form->Free(); });
    form->ShowModal();
}

// A result with a password goes only as a PDF that is protected by it.
void RaporPostala(TBasisClass&, TBasisRaporForm& result)
{
    const QString name = ReplaceFileNameChars(result.Caption().trimmed());
    // The order is a contract with the callback below: format 0 is the PDF, format 1 the workbook.
    QStringList files{name + ".pdf"};
    if (result.PdfPassWord.isEmpty())
        files += name + ".xlsx";
    ShowMailForm({.Subject = result.Caption()}, files, [&](TEPosta mail, int format) {
        mail.Files = NewAttachmentPath(files[format]);
        // The temporary file goes when the callback ends, whether the mail was sent, failed or
        // raised. A second try writes a new one.
        const auto remove = qScopeGuard([&] { QFile::remove(mail.Files); });
        result.RaporBook->PdfPassWord = result.PdfPassWord;
        // If writing fails, SendEPosta is not called and the window stays open.
        return result.RaporBook->Write(mail.Files, format == 0 ? bfPdf : bfExcel) && SendEPosta(mail);
    });
}

// The file is the caller's, so it is not removed afterwards. There is a single format, hence the
// ignored index.
void EFaturaEpostaGonder(
    TBasisClass&, int /*kind*/, const QString& to, const QString& cc, const QString& subject, const QString& file)
{
    ShowMailForm({.To = to, .CC = cc, .Subject = subject}, {QFileInfo(file).fileName()}, [&](TEPosta mail, int) {
        mail.Files = file;
        return SendEPosta(mail);
    });
}

// The value has no use of its own; initialising it runs the registrations when the library is
// loaded.
const bool mailExports = [] {
    RegisterExport(ReportExtensionLibrary, "RaporPostala", RaporPostala);
    RegisterExport(ReportExtensionLibrary, "EFaturaEpostaGonder", EFaturaEpostaGonder);
    return true;
}();
}
