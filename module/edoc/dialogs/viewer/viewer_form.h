// Shows one e-document, and prints, saves, mails and exports it.
#pragma once
#include "module/edoc/engine/showing/rendering.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/web_view.h"

struct TEDocumentView {
    QByteArray xml;
    TRenderKind kind = rkInvoice;
    int documentKey = 0, envelopeKey = 0;  // 0: none
    bool isEArsiv = false;
    bool approved = true;  // else it bears "RET"
    bool draft = false;
    bool printed = false;      // of a producer receipt; of the others it is read
    bool asksAnswer = false;   // the user chooses between refusing and accepting: FKabul
    QString styleSheetFile{};  // the caller's, and it stays; empty: the document's own, else ours
};

class TEFaturaGoruntulemeForm : public TKorForm {
public:
    TEFaturaGoruntulemeForm(TComponent* owner, TEDocumentView what);
    bool ShowFileContent();        // false: nothing can be shown, and the user was told
    bool PrintAndMark(bool asks);  // also unseen; unasked on the usual printer. False: nothing was printed
    bool NeedsFormNavigator() const override { return false; }

    bool FKabul = false;        // after it has closed
    bool fOnlyPDFPath = false;  // "save as PDF" asks for no folder, and fills the next
    QString fPDFPath;

    // clang-format off
    Ctl<TKorWebBrowser> korEFaturaBrowser{this, "korEFaturaBrowser", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TComboBox> cmbRedKabul{pnlAlt, "cmbRedKabul", {.chars = 10}};
    Ctl<TButton> btnBasim{pnlAlt, "btnBasim", {.msg = 31460, .click = ON(btnBasimClick)}};
    Ctl<TButton> btnPDFKaydet{pnlAlt, "btnPDFKaydet", {.msg = 31461, .click = ON(btnPDFKaydetClick)}};
    Ctl<TButton> btnGonderen{pnlAlt, "btnGonderen", {.msg = 31479, .click = ON(btnGonderenClick)}};
    Ctl<TButton> btnMail{pnlAlt, "btnMail", {.msg = 31462, .click = ON(btnMailClick)}};
    Ctl<TButton> btnPDF{pnlAlt, "btnPDF", {.msg = 31463, .click = ON(btnPDFClick)}};
    Ctl<TButton> btnExportInvoice{pnlAlt, "btnExportInvoice", {.msg = 31464, .click = ON(btnExportInvoiceClick)}};
    Ctl<TButton> btnExport{pnlAlt, "btnExport", {.msg = 31465, .click = ON(btnKaydetClick)}};
    // clang-format on
    bool DialogKey(uint16_t key, unsigned shift) override;

protected:
    ~TEFaturaGoruntulemeForm() override;
    void DoHide() override;
    void DoClose(TCloseAction& action) override;

private:
    TEBelge DocumentKind() const;
    QString Page() const;
    void btnGonderenClick(TComponent*);
    QString FileName() const;  // without an extension

    // viewer_actions.cpp
    void btnBasimClick(TComponent*);
    void btnPDFKaydetClick(TComponent*);
    void btnMailClick(TComponent*);
    void btnPDFClick(TComponent*);
    void btnExportInvoiceClick(TComponent*) { Export(false); }
    void btnKaydetClick(TComponent*) { Export(true); }
    bool MayPrintAgain();
    std::optional<QString> Print(bool asks);  // the printer's name; none: nothing was printed
    void MarkPrinted();
    QString MakePdf();
    QString MailAttachment();
    QString NewOwnFile(const QString& extension);
    void Export(bool envelope);
    QString ExportInto(const QString& folder, bool envelope);

    TEDocumentView view;
    const bool webViewMode;   // prints ask only for the printer, and leave the window open
    QString fhtml, withheld;  // the second: the sender's page, which is shown when the user asks for it
    QStringList tempFolders;  // go with the window
};

enum class TViewing { Beside, Modal };
void ShowEDocument(TComponent* owner, const TEDocumentView& view, TViewing how = TViewing::Modal);
// False: there is no such invoice.
bool ShowEArchiveDocument(TComponent* owner, int key, bool draft = false, TViewing how = TViewing::Modal);
bool ShowEMustahsilByKey(TComponent* owner, int key, bool draft = false, TViewing how = TViewing::Modal);  // likewise
