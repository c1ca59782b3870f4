/*
 * Collects money from one customer or from several in turn, by a payment link or on a payment
 * page. Entered gathers the fields, Valid checks them, and Start locks the button and hands the
 * job to the background worker. bgWorkerWork calls the service, and bgWorkerWorkComplete shows the
 * outcome and leads on to CustomerDone, which moves to the next customer or finishes. The job
 * type, its parameters and the service object are shared with the worker, so a new job must not
 * start before the last one has completed. Closing and destruction both wait for the worker.
 */
#include "module/banking/dialogs/online/collection_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/switches.h"
#include "module/core/text/text.h"
#include "module/ui/links/label_link.h"
#include "platform/system/shell.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

const TPickerDef TfrmETahsilatKayit::Customers{"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#34502"}}, "#34528"};

// The flag is read from the member waiting, not from the parameter, which has already been moved
// from. It stays true when the list later shrinks to one customer. The list must not be empty,
// since FormCreate reads its first entry.
TfrmETahsilatKayit::TfrmETahsilatKayit(
    TComponent* owner, std::vector<TCustomerDebt> customers, const QString& description)
    : TKorForm(owner, "frmETahsilatKayit", {.tag = 34604, .width = 900, .height = 420, .catalogue = 1}),
      waiting(std::move(customers)), fMultipleCollection(waiting.size() > 1), fDescription(description)
{}

void TfrmETahsilatKayit::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    CanDoSaveFormLayout = false;
    btnKapat->Cancel = true;
    tabBrowser->SetTabVisible(false);
    // With one customer neither tab is shown, and the code alone switches between the pages.
    tabForm->SetTabVisible(fMultipleCollection);
    pcMain->SetActivePage(tabForm);
    // Bound after the first page is set, so that this cannot be taken for a return from the
    // payment page, which would count the customer as done.
    pcMain->OnChange = Method(this, &TfrmETahsilatKayit::pcMainChange);
    bgWorker->OnWork = Method(this, &TfrmETahsilatKayit::bgWorkerWork);
    bgWorker->OnWorkComplete = Method(this, &TfrmETahsilatKayit::bgWorkerWorkComplete);
    pbProcess->SetStyle(pbstMarquee);
    pbProcess->SetVisible(false);
    // Name and tax number come from the customer's card and cannot be typed.
    edtCustomerName->SetEnabled(false);
    edtCustomerID->SetEnabled(false);
    edtPrice->TypeOfField = taDouble;
    edtPrice->Comma = true;
    edtPrice->SetAlignment(taRightJustify);
    edtPrice->Decimal = 2;
    LinkLabelOf(*edtCustomerCode, {5, 2}, "CARI_KOD");
    FillChoices();

    // The button belongs to the code field, which creates it under this name. The cast to a
    // reference throws if the name no longer fits.
    auto& picker = dynamic_cast<TControl&>(*FindComponent("rhbCustomerCode"));
    for (TControl* single : {static_cast<TControl*>(edtCustomerCode.get()), &picker}) {
        single->SetVisible(!fMultipleCollection);
        // A code given by the caller is fixed; without one the user may enter it.
        single->SetEnabled(waiting.at(0).Code.isEmpty());
    }
    cmbCustomerCode->SetVisible(fMultipleCollection);
    ShowCustomer(waiting[0]);
}

void TfrmETahsilatKayit::FillChoices()
{
    // Items and Values run in parallel: the text at an index is shown, the number at the same
    // index is what Value returns.
    const auto fill = [](TKorComboBox& box, std::initializer_list<std::pair<QString, int>> choices, int chosen) {
        box.SetStyle(csDropDownList);
        for (const auto& [text, value] : choices) {
            box.Items.Add(text);
            box.Values.Add(QString::number(value));
        }
        box.SetItemIndex(chosen);
    };
    const QString hour = Msg(-152, "Hour");
    // The link has to stay first, because IsLink tests for index 0.
    fill(*cmbCollectionType, {{Msg(-7478, "Payment link"), 0}, {Msg(-7479, "Instant collection"), 1}}, 0);
    // The default has number 0; the service's own entries are added behind it when the first job
    // completes.
    fill(*cmbCollectionFramework, {{Msg(-7480, "Default POS"), 0}}, 0);
    fill(*cmbLinkSendType,
        {{Msg(-1962, "E-mail"), lstMail}, {Msg(-3850, "SMS"), lstPhone}, {Msg(-7481, "E-mail and SMS"), lstBoth},
            {"Whatsapp", lstWhatsApp}},
        2);
    // The numbers are codes and not hours: 12 hours is sent as 3, and the day chosen at the start
    // as 4.
    fill(*cmbLinkTimeout,
        {{"1 " + hour, 1}, {"6 " + hour, 2}, {"12 " + hour, 3}, {"1 " + Msg(-780, "Day"), 4},
            {"1 " + Msg(-2674, "Week"), 6}},
        3);
    cmbCustomerCode->SetStyle(csDropDownList);
    for (const TCustomerDebt& debt : waiting)
        cmbCustomerCode->Items.Add(debt.Code);
    cmbCustomerCode->SetItemIndex(0);
    // Brings the dependent fields into line with the type chosen at the start.
    cmbCollectionTypeChange(nullptr);
}

void TfrmETahsilatKayit::DoShow()
{
    TKorForm::DoShow();
    // The OK button stays locked until this job completes, so no payment can be requested before.
    Start(wtGetColFrameworks, Msg(-7463, "The list of virtual POS is being read"));
}

// ---- What is entered

// Nothing of the customer before stays: neither his telephone nor his debt.
void TfrmETahsilatKayit::ShowCustomer(const TCustomerDebt& debt)
{
    // A code that is not found gives an empty object, which clears the fields below.
    customer = TCollectionObject::OfCustomer(debt.Code).value_or(TCollectionObject{});
    edtCustomerCode->SetText(debt.Code);
    edtCustomerName->SetText(customer.CustomerName);
    edtCustomerID->SetText(customer.CustomerTaxID);
    edtCustomerPhone->SetText(customer.CustomerPhone);
    edtCustomerEMail->SetText(customer.CustomerEMail);
    edtPrice->SetFloat(debt.Amount != 0 ? debt.Amount : customer.Amount);
    // A description the user has typed survives a change of customer when there is one to collect
    // from; in a series each customer starts with the given text.
    if (edtDescription->Text().isEmpty() || fMultipleCollection)
        edtDescription->SetText(fDescription);
}

void TfrmETahsilatKayit::edtCustomerCodeExit(TComponent*)
{
    const QString code = edtCustomerCode->Text().trimmed();
    // An unchanged code must not read the card again, or a telephone or address typed in by hand
    // would be overwritten.
    if (code.isEmpty() || code == customer.CustomerCode)
        return;
    // The amount given at opening is kept for the new code; 0 makes ShowCustomer take the one from
    // the account.
    ShowCustomer({code, waiting[0].Amount});
    // No such customer: the user is sent back to the field.
    if (customer.CustomerCode.isEmpty())
        edtCustomerCode->SetFocus();
}

void TfrmETahsilatKayit::cmbCustomerCodeChange(TComponent*)
{
    // The box and waiting have the same order. With nothing selected, -1 turns into a huge index
    // and at() throws.
    ShowCustomer(waiting.at(size_t(cmbCustomerCode->ItemIndex())));
}

void TfrmETahsilatKayit::cmbCollectionTypeChange(TComponent*)
{
    cmbCollectionFramework->SetEnabled(!IsLink());
    for (TControl* ofLinks : std::initializer_list<TControl*>{
             cmbLinkSendType.get(), cmbLinkTimeout.get(), cbCustomPrice.get(), cbNotAddFee.get(), edtDescription.get()})
        ofLinks->SetEnabled(IsLink());
    // A link goes through the default POS, so an earlier choice is taken back.
    if (IsLink())
        cmbCollectionFramework->SetItemIndex(0);
    else
        cbCustomPrice->SetChecked(true);
}

TCollectionObject TfrmETahsilatKayit::Entered() const
{
    // Starts from the card, because title, tax number and tax office are not read from the fields.
    TCollectionObject entered = customer;
    entered.CustomerCode = edtCustomerCode->Text().trimmed();
    entered.CustomerPhone = edtCustomerPhone->Text().trimmed();
    entered.CustomerEMail = edtCustomerEMail->Text().trimmed();
    entered.Amount = edtPrice->AsFloat();
    entered.PaymentProviderID = cmbCollectionFramework->Value().toInt();
    entered.IsCustomAmount = cbCustomPrice->Checked();
    entered.Description = edtDescription->Text().trimmed();
    // The box says that no fee is added, so its value is turned round.
    entered.ApplyComission = !cbNotAddFee->Checked();
    entered.LinkSendType = cmbLinkSendType->Value().toInt();
    entered.LinkExpireDate = cmbLinkTimeout->Value().toInt();
    return entered;
}

// The first fault in the list is the one reported, so an empty e-mail address gets its own message
// before the test of its form. A link by Whatsapp needs neither address nor number. Tax data and
// description matter for links alone.
bool TfrmETahsilatKayit::Valid(const TCollectionObject& entered)
{
    const int way = entered.LinkSendType;
    const bool mailed = IsLink() && (way == lstMail || way == lstBoth);
    const bool texted = IsLink() && (way == lstPhone || way == lstBoth);
    const std::tuple<bool, QString, TWinControl*> faults[] = {
        {entered.Amount < 0.005, Msg(-7466, "The amount must be above zero."), edtPrice},
        {entered.CustomerCode.isEmpty(), Msg(-7467, "Enter the customer code."), edtCustomerCode},
        {entered.CustomerName.isEmpty(), Msg(-7468, "The customer has no title."), edtCustomerName},
        {IsLink() && entered.CustomerTaxID.isEmpty(), Msg(-7469, "The customer has neither"), edtCustomerID},
        {IsLink() && entered.CustomerTaxOffice.isEmpty(), Msg(-7470, "The customer has no tax office."), nullptr},
        {mailed && entered.CustomerEMail.isEmpty(), Msg(-7471, "Enter the e-mail address."), edtCustomerEMail},
        {mailed && !IsValidEmail(entered.CustomerEMail), Msg(-7472, "The e-mail address is not valid."),
            edtCustomerEMail},
        {texted && entered.CustomerPhone.isEmpty(), Msg(-7473, "Enter the mobile number."), edtCustomerPhone},
        {IsLink() && entered.Description.isEmpty(), Msg(-7474, "Enter a description."), edtDescription}};
    for (const auto& [found, text, field] : faults)
        if (found) {
            sbMain->SetPanel(0, text);
            // Some faults have no field, and the title's field is disabled; then the message in
            // the status bar has to do.
            if (field && field->CanFocus())
                FocusLater(field);
            return false;
        }
    return true;
}

void TfrmETahsilatKayit::btnOkClick(TComponent*)
{
    edtCustomerCodeExit(nullptr);  // the button's key does not leave the field
    // A copy for the worker, so typing during the request does not change what is sent.
    colParams = Entered();
    if (!Valid(colParams))
        return;
    if (IsLink())
        Start(wtSendLink, Msg(-7475, "The payment link is being sent"));
    else
        Start(wtSendInstant, Msg(-7476, "The payment page is being prepared"));
}

// ---- The service

// The customer whose request is under way stays the chosen one.
void TfrmETahsilatKayit::Start(TWorkType work, const QString& status)
{
    // Must be set before Execute, as the worker chooses its call by it.
    fWorkType = work;
    sbMain->SetPanel(0, status);
    btnOk->SetEnabled(false);
    // While the POS list is being read, another customer may still be chosen.
    cmbCustomerCode->SetEnabled(work == wtGetColFrameworks);
    pbProcess->SetVisible(true);
    bgWorker->Execute();
}

// Touches no control: input and results pass through members that the form leaves alone until the
// job completes.
void TfrmETahsilatKayit::bgWorkerWork(TKorBackgroundWorker&)
{
    switch (fWorkType) {
    case wtGetColFrameworks: frameworks = service.GetCollectionFramework(); break;
    case wtSendLink: service.SendPaymentLink(colParams); break;
    case wtSendInstant: service.SendInstantCollection(colParams); break;
    }
}

void TfrmETahsilatKayit::bgWorkerWorkComplete(TKorBackgroundWorker&, bool)
{
    // The form is on its way out, so its controls are left as they are.
    if (stopping)
        return;
    Event([this] {
        pbProcess->SetVisible(false);
        sbMain->SetPanel(0, {});
        btnOk->SetEnabled(true);
        cmbCustomerCode->SetEnabled(true);
        // The button lost the focus when it was locked. After the POS list the focus stays where
        // it is, since the user may already be typing.
        if (fWorkType != wtGetColFrameworks)
            FocusControl(btnOk);
        if (!service.fIsSuccessful)
            ShowMessageDialog(
                Msg(-7464, "The collection service reports an error:") + ' ' + service.fErrorMessage, mkError);
        else if (fWorkType == wtSendLink)
            CustomerDone();
        else if (fWorkType == wtSendInstant)
            ShowPage(service.fReturnUrl);
        // Emptied as it is read, so a later job does not add the same entries again.
        for (const TVirtualPos& pos : std::exchange(frameworks, {})) {
            cmbCollectionFramework->Items.Add(pos.Name);
            cmbCollectionFramework->Values.Add(QString::number(pos.Id));
        }
    });
}

void TfrmETahsilatKayit::ShowPage(const QString& address)
{
    if (IsWebStyleDesktop()) {
        ShowMessageDialog(Msg(-7487, "The payment page opens in your browser."), mkNotice);
        OpenWithShell(address);
        // The outside browser reports nothing back, so the customer counts as done once the page
        // is opened.
        return CustomerDone();
    }
    constexpr int pageHeight = 600;
    entryBounds = Bounds();
    Browser->NavigateToURL(address);
    // In a series the tabs are the way back to the entry page, and going back completes the
    // customer.
    tabBrowser->SetTabVisible(fMultipleCollection);
    pcMain->SetActivePage(tabBrowser);
    // Grows by the same amount above and below: from a height of 420 to 600 the top moves up by
    // 90, but not beyond the edge of the screen at 0.
    SetBounds(
        {entryBounds.x, std::max(entryBounds.y - (pageHeight - entryBounds.h) / 2, 0), entryBounds.w, pageHeight});
}

// Who leaves the page is done with that customer.
void TfrmETahsilatKayit::pcMainChange(TComponent*)
{
    if (pcMain->ActivePage() != tabForm)
        return;
    // Clears the page, so that the next customer does not begin with the last one's payment.
    Browser->LoadFromString({});
    tabBrowser->SetTabVisible(false);
    SetBounds(entryBounds);
    CustomerDone();
}

void TfrmETahsilatKayit::CustomerDone()
{
    // Both lists lose the same index and so stay in step. A single customer stays in waiting,
    // because edtCustomerCodeExit still takes the amount from there.
    if (fMultipleCollection) {
        const int done = cmbCustomerCode->ItemIndex();
        waiting.erase(waiting.begin() + done);
        cmbCustomerCode->Items.Delete(done);
    }
    if (fMultipleCollection && !waiting.empty()) {
        cmbCustomerCode->SetItemIndex(0);
        ShowCustomer(waiting[0]);
        return sbMain->SetPanel(0, Msg(-7465, "Done. The next customer is shown."));
    }
    sbMain->SetPanel(0, Msg(-1644, "The work is done."));
    ShowMessageDialog(sbMain->Panel(0), mkNotice);
    // A field open for entry means the user may go on with another customer; with a fixed code or
    // a finished series the form closes.
    if (!edtCustomerCode->Enabled())
        Close();
}

// ---- The way out

bool TfrmETahsilatKayit::CloseQuery()
{
    // A yes lets the form close, and Stop then waits for the job to end.
    if (bgWorker->IsWorking())
        return ShowMessageDialog(Msg(-6823, "The work is still running."), mkYesNo) == mrYes;
    if (fMultipleCollection && !waiting.empty())
        return ShowMessageDialog(Msg(-7477, "Some customers have not been asked to pay yet."), mkYesNoLoss) == mrYes;
    return TKorForm::CloseQuery();
}

void TfrmETahsilatKayit::Stop()
{
    // Set before waiting, so that a completion that still arrives does nothing.
    stopping = true;
    if (!bgWorker->IsWorking())
        return;
    bgWorker->Cancel();
    // The worker uses members of this form and must have ended before they are destroyed.
    bgWorker->WaitFor();
}

void TfrmETahsilatKayit::DoClose(TCloseAction& action)
{
    Stop();
    TKorForm::DoClose(action);
}

void TfrmETahsilatKayit::BeforeDestruction()
{
    // Covers a form that is destroyed without being closed. After a normal close the worker is
    // idle and Stop returns at once.
    Stop();
    TKorForm::BeforeDestruction();
}
