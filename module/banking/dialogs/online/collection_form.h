// "E-Tahsilat İle Ödeme Al": a customer gets a link by which he pays, or pays at once on the service's page.
#pragma once
#include "module/banking/engine/online/collection_service.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/web_view.h"

// Who is to pay and how much. An entry with neither opens the form for free entry, with the amount
// taken from the account of whoever is named.
struct TCustomerDebt {
    QString Code{};     // empty: the user names one customer after the other
    double Amount = 0;  // 0: what his account owes
};

// Entry form and payment page share one window as two sheets. A series of customers is worked off
// within the same form, while a single one may be fixed by the caller or typed in.
class TfrmETahsilatKayit : public TKorForm {
public:
    // Several customers are gone through one by one.
    TfrmETahsilatKayit(TComponent* owner, std::vector<TCustomerDebt> customers, const QString& description);
    bool NeedsFormNavigator() const override { return false; }
    // Asks first if a job is running, then if customers of a series are left.
    bool CloseQuery() override;

    // Static because the code field below keeps its address as the lookup.
    static const TPickerDef Customers;
    // clang-format off
    Ctl<TPageControl> pcMain{this, "pcMain", {.align = alClient}};
    Ctl<TTabSheet> tabForm{pcMain, "tabForm", {.msg = 34605}};
    Ctl<TPanel> pnlAlanlar{tabForm, "pnlAlanlar", {.align = alClient}};
    Ctl<TGroupBox> grpCari{pnlAlanlar, "grpCari", {.msg = 34501}};
    // Used for a single customer; in a series it is hidden but still holds the code that Entered
    // reads.
    Ctl<TKorEdit> edtCustomerCode{grpCari, "edtCustomerCode", {.label = 943, .chars = 15, .max = 15,
        .button = "rhbCustomerCode", .lookup = &Customers, .exit = ON(edtCustomerCodeExit)}};
    // Takes the place of the code field in a series. Its items follow the order of waiting.
    Ctl<TKorComboBox> cmbCustomerCode{grpCari, "cmbCustomerCode", {.label = 943, .chars = 26,
        .change = ON(cmbCustomerCodeChange)}};
    Ctl<TKorEdit> edtCustomerName{grpCari, "edtCustomerName", {.label = 34606, .chars = 28}};
    Ctl<TKorEdit> edtCustomerID{grpCari, "edtCustomerID", {.label = 34607, .chars = 15}};
    Ctl<TKorEdit> edtCustomerPhone{grpCari, "edtCustomerPhone", {.label = 34608, .chars = 15, .max = 100}};
    Ctl<TKorEdit> edtCustomerEMail{grpCari, "edtCustomerEMail", {.label = 34609, .chars = 28, .max = 255}};
    Ctl<TGroupBox> grpTahsilat{pnlAlanlar, "grpTahsilat", {.msg = 34610}};
    Ctl<TKorComboBox> cmbCollectionType{grpTahsilat, "cmbCollectionType", {.label = 34611, .chars = 22,
        .change = ON(cmbCollectionTypeChange)}};
    // Its value becomes the PaymentProviderID of the request.
    Ctl<TKorComboBox> cmbCollectionFramework{grpTahsilat, "cmbCollectionFramework", {.label = 34612, .chars = 22}};
    Ctl<TKorComboBox> cmbLinkSendType{grpTahsilat, "cmbLinkSendType", {.label = 34613, .chars = 22}};
    Ctl<TKorComboBox> cmbLinkTimeout{grpTahsilat, "cmbLinkTimeout", {.label = 34614, .chars = 22}};
    Ctl<TKorEdit> edtPrice{grpTahsilat, "edtPrice", {.label = 34518, .chars = 15, .max = 24}};
    // Is ticked and locked for an instant collection, and does not go back by itself when the link
    // is chosen again.
    Ctl<TCheckBox> cbCustomPrice{grpTahsilat, "cbCustomPrice", {.msg = 34615}};
    Ctl<TKorEdit> edtDescription{grpTahsilat, "edtDescription", {.label = -201, .chars = 36, .max = 250}};
    Ctl<TCheckBox> cbNotAddFee{grpTahsilat, "cbNotAddFee", {.msg = 34616}};
    Ctl<TPanel> pnlDugmeler{tabForm, "pnlDugmeler", {.align = alBottom}};
    Ctl<TKorBitButton> btnOk{pnlDugmeler, "btnOk", {.msg = -44, .click = ON(btnOkClick)}};
    Ctl<TKorBitButton> btnKapat{pnlDugmeler, "btnKapat", {.msg = -9540, .click = ON(btnKapatClick)}};
    Ctl<TTabSheet> tabBrowser{pcMain, "tabBrowser", {.msg = 34617}};
    Ctl<TKorWebBrowser> Browser{tabBrowser, "Browser", {.align = alClient}};
    // Shows the running job, the first fault found in the entry and the result.
    Ctl<TStatusBar> sbMain{this, "sbMain"};
    Ctl<TProgressBar> pbProcess{this, "pbProcess", {.at = {0, 0, 100, 6}, .align = alBottom}};
    // clang-format on
    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};
protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void DoClose(TCloseAction& action) override;
    void BeforeDestruction() override;
private:
    // Tells the worker which call to make and the completion what to do with the answer.
    enum TWorkType : uint8_t { wtGetColFrameworks, wtSendLink, wtSendInstant };
    void FillChoices();
    void ShowCustomer(const TCustomerDebt& debt);
    // Depends on the order in which FillChoices adds the two types.
    bool IsLink() const { return cmbCollectionType->ItemIndex() == 0; }
    TCollectionObject Entered() const;
    // Not const, since it also writes the fault to the status bar and moves the focus.
    bool Valid(const TCollectionObject& entered);
    void Start(TWorkType work, const QString& status);
    // May be called more than once: closing and destruction both do so.
    void Stop();
    void ShowPage(const QString& address);
    void CustomerDone();

    void edtCustomerCodeExit(TComponent*);
    void cmbCustomerCodeChange(TComponent*);
    void cmbCollectionTypeChange(TComponent*);
    void btnOkClick(TComponent*);
    void btnKapatClick(TComponent*) { Close(); }
    void pcMainChange(TComponent*);
    // Runs as the job itself and must keep away from the controls.
    void bgWorkerWork(TKorBackgroundWorker&);
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool cancelled);

    // Customers not yet done. CustomerDone removes them in a series; a single one stays.
    std::vector<TCustomerDebt> waiting;
    // Must be declared after waiting, because members are initialised in this order and its value
    // comes from there.
    const bool fMultipleCollection;
    const QString fDescription;
    TCollectionObject customer;  // as his card has it
    // Place and size before the payment page enlarged the window; set by ShowPage and restored on
    // the way back.
    TBounds entryBounds;
    // Never goes back to false: once set, completions are ignored.
    bool stopping = false;
    // The job's own while it runs.
    TECollectionService service;
    TWorkType fWorkType = wtGetColFrameworks;
    // What was entered when OK was clicked; the customer member keeps the state of the card.
    TCollectionObject colParams;
    // Filled by the first job and emptied when its completion moves the entries into the box.
    std::vector<TVirtualPos> frameworks;
};
