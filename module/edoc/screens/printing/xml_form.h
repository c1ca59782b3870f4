// Program 126: stored e-invoices, and e-waybills where the company wants it, are saved as XML files.
#pragma once
#include "module/edoc/engine/printing/xml_files.h"
#include "module/edoc/screens/printing/listed_documents.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

// One row of the grid. It is filled by designated initialisers, which must follow the order of
// declaration, so members may be moved only together with the code in KayitlariGetir.
struct TFaturaItem {
    bool Selected = true;
    QString GIBDocNumber, KorvanDocNumber;
    QDateTime Date, RecordDate;
    QString CustomerCode, CustomerName, TaxNumber;
    // Not a column of the grid: it carries the record key, the number and the identifiers that the
    // saving needs, and is copied into chosen when a run starts.
    TXmlToSave File;
};

class TTopluEfaturaXmlKaydetForm : public TFormChild {
public:
    explicit TTopluEfaturaXmlKaydetForm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;

    // clang-format off
    Ctl<TPanel> pnlKisit{this, "pnlKisit", {.align = alTop}};
    Ctl<TComboBox> cbDocType{pnlKisit, "cbDocType", {.text = "Fatura Tipi", .chars = 18, .change = ON(cbDocTypeChange)}};
    Ctl<TComboBox> cbTarihKisitTuru{pnlKisit, "cbTarihKisitTuru", {.text = "Tarih Kısıt Türü", .chars = 18}};
    Ctl<TKorMaskEdit> dtBaslangic{pnlKisit, "dtBaslangic", {.text = "Başlangıç Tarihi", .chars = 10}};
    Ctl<TKorMaskEdit> dtBitis{pnlKisit, "dtBitis", {.text = "Bitiş Tarihi", .chars = 10}};
    // It has no initialiser here because its picker definition is local to the source file; the
    // constructor supplies it.
    TCodeRangeFields edtDocNo;
    TCodeRangeFields edtCustomerNo{pnlKisit, "edtCustomerNo", {.text = "Cari Kodu Aralığı", .lookup = &cards::Customers,
        .copied = true}};
    // The constructor finds the button by the name given here to attach its click.
    Ctl<TEdit> folderEdit{pnlKisit, "folderEdit", {.text = "Kaydedilecek Klasör", .chars = 50, .button = "setDirButton"}};
    Ctl<TKorvanCxGrid> grdDocs{this, "grdDocs", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> tbGetRecords{pnlAlt, "tbGetRecords", {.text = "Kayıtları Getir", .click = ON(KayitlariGetir)}};
    Ctl<TKorBitButton> tbSelectAll{pnlAlt, "tbSelectAll", {.text = "Tümünü Seç", .click = ON(SecimDegistir)}};
    Ctl<TKorBitButton> tbUnselectAll{pnlAlt, "tbUnselectAll", {.text = "Tümünü Kaldır", .click = ON(SecimDegistir)}};
    Ctl<TKorBitButton> tbExport{pnlAlt, "tbExport", {.text = "Fatura Aktar", .click = ON(XmlKaydet)}};
    Ctl<TProgressBar> FProgressBar{pnlAlt, "FProgressBar"};
    Ctl<TStatusBar> StatusBar1{this, "StatusBar1", {.align = alBottom}};
    // clang-format on
    Own<TKorBackgroundWorker> Worker{this, "Worker"};

protected:
    void Loaded() override;

private:
    TListedEDocuments Listed() const;
    void cbDocTypeChange(TComponent*);
    void setDirButtonClick(TComponent*);
    void KayitlariGetir(TComponent*);
    void SecimDegistir(TComponent* button);
    // Besides testing, it stores the trimmed path in folderPath and makes the folder. It answers
    // false when no folder is typed, and a folder that cannot be made ends in a warning.
    bool FolderServes();
    void XmlKaydet(TComponent*);
    void ShowRun(bool on);
    void Work(TKorBackgroundWorker& worker);
    // The unnamed number is the constant 1 that Work sends along; count is how far the saving has
    // come.
    void Feedback(TKorBackgroundWorker&, int, int count);
    void Complete(TKorBackgroundWorker&, bool cancelled);

    // Each row is allocated on its own, so its address stays the same when the vector grows.
    std::vector<std::unique_ptr<TFaturaItem>> fFaturaList;
    // Feedback also reads the size of this list for its total, so it must not change during a run.
    std::vector<TXmlToSave> chosen;  // these three are the worker's while it runs
    QString folderPath;
    // Empty means that the run succeeded, which is why it is filled with a message before the
    // worker starts.
    QStringList failures;
};
