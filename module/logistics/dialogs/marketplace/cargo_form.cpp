#include "module/logistics/dialogs/marketplace/cargo_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/data/cards/customer.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/logistics/dialogs/marketplace/package_form.h"
#include "module/logistics/dialogs/marketplace/status_form.h"
#include "module/ui/links/label_link.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/ui/questions.h"

namespace marketplace {
GRID_FIELDS(TCargo, GRID_FIELD(Selected, .msg = 32786, .width = 56, .editable = true),
    GRID_FIELD(DocTypeName, .msg = 1257, .width = 175), GRID_FIELD(DocNo, .msg = 2200, .width = 140),
    GRID_FIELD(Date, .msg = 2425, .width = 90), GRID_FIELD(CustomerCode, .msg = 2201, .width = 120),
    GRID_FIELD(CustomerName, .msg = 2503, .width = 230),
    GRID_FIELD(PackageInfoName, .msg = -3710, .width = 130, .as = gcLink),
    GRID_FIELD(CargoCount, .msg = 3703, .width = 120))
}

const TPickerDef TfrmMarketPlaceCargoInfo::Customers{"CARISABITOTR",
    {{"CARI_KOD", "#2201"}, {"TCKIMLIKNO", "#2941"}, {"VERGI_NUMARASI", "#2940"}, {"VERGI_DAIRESI", "#2939"},
        {"CARI_ISIM", "#-243"}},
    "#1804"};

// What the job reports: its place in the list of shipments comes with "Sending".
enum TCargoFeedback { cfSending, cfLoggedIn = -98, cfStep = -99 };

TfrmMarketPlaceCargoInfo::TfrmMarketPlaceCargoInfo(TComponent* owner, const TGnlFat* aDoc)
    : TKorForm(owner, "frmMarketPlaceCargoInfo", {.tag = 5621, .width = 1080, .height = 600, .catalogue = 1}),
      modalForm(aDoc)
{
    Position = poMainFormCenter;
    if (!aDoc)
        return;
    fAltFat = aDoc->Ust.FtIrSip;
    documentDate = aDoc->Ust.Tarih;
    for (TKorEdit* edit : {edtDocNo__1.get(), edtDocNo__2.get()})
        edit->SetText(aDoc->Ust.FatIrs_No);
    if (aDoc->Ust.Cari.Kod != kWalkIn)  // of a transfer within the branch: no customer, and no filter
        for (TKorEdit* edit : {edtCustomerCode__1.get(), edtCustomerCode__2.get()})
            edit->SetText(aDoc->Ust.Cari.Kod);
}

TfrmMarketPlaceCargoInfo* TfrmMarketPlaceCargoInfo::AlterCreate(TComponent* Sender, const TGnlFat* aDoc)
{
    auto* form = TForm::New<TfrmMarketPlaceCargoInfo>(Sender, aDoc);
    if (!aDoc)
        form->Show();
    return form;
}

void TfrmMarketPlaceCargoInfo::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    tbMain->SetShowCaptions(true);
    cmbDocType->SetStyle(csDropDownList);
    cmbDocType->Items.AddStrings(
        {Msg(5623, "All"), GetAltFatCaption(afDepo), Msg(23, "Sales waybills"), Msg(19, "Sales invoices")});
    cmbDocType->SetItemIndex(0);
    for (TKorMaskEdit* day : {dtpDocDate__1.get(), dtpDocDate__2.get()})
        day->SetEditMask(GetDateEditMask());
    const int year = YearOfDate(IsZeroDate(documentDate) ? Today() : documentDate);
    dtpDocDate__1->SetDate(DateOf(year, 1, 1));
    dtpDocDate__2->SetDate(DateOf(year, 12, 31));
    LinkLabelOf(*edtCustomerCode__1, {5, 2}, "CARI_KOD");
    LinkLabelOf(*edtDocNo__1, {1, 1}, "NUMARA");
    dynamic_cast<TKorLabel&>(*FindComponent("edtDocNo_L")).OnKorlinkExecute = Method(
        this, &TfrmMarketPlaceCargoInfo::edtDocNo_LKorlinkExecute);
    for (const char* button : {"rhbDocNo1", "rhbDocNo2"})
        dynamic_cast<TRehberBtn&>(*FindComponent(button)).OnClick = Method(
            this, &TfrmMarketPlaceCargoInfo::rhbDocNoClick);
    grdOrderView->OnEdited = Method(this, &TfrmMarketPlaceCargoInfo::grdOrderViewEdited);
    grdOrderView->OnCellButton = Method(this, &TfrmMarketPlaceCargoInfo::colCargoInfoClick);
    bgWorker->OnWork = Method(this, &TfrmMarketPlaceCargoInfo::bgWorkerWork);
    bgWorker->OnWorkFeedback = Method(this, &TfrmMarketPlaceCargoInfo::bgWorkerWorkFeedback);
    bgWorker->OnWorkComplete = Method(this, &TfrmMarketPlaceCargoInfo::bgWorkerWorkComplete);
    grdOrderView->BindToList(listCargo);
    FillCargoFirms();
    SetSelectedCount(0);
    if (fAltFat)
        cmbDocType->SetItemIndex(*fAltFat == afSFat ? 3 : *fAltFat == afSIrs ? 2 : IsTransfer(*fAltFat) ? 1 : 0);
    cmbDocTypeChange(nullptr);
    if (modalForm)
        ReadDocuments();
}

// ---- The filter

std::optional<TAltFat> TfrmMarketPlaceCargoInfo::ChosenKind() const
{
    static constexpr std::optional<TAltFat> kinds[] = {std::nullopt, afDepo, afSIrs, afSFat};
    return kinds[std::clamp(cmbDocType->ItemIndex(), 0, 3)];
}

// Numbers are those of one kind.
void TfrmMarketPlaceCargoInfo::cmbDocTypeChange(TComponent*)
{
    const bool one = ChosenKind().has_value();
    for (const char* part : {"edtDocNo__1", "edtDocNo__2", "rhbDocNo1", "rhbDocNo2"})
        dynamic_cast<TControl&>(*FindComponent(part)).SetEnabled(one);
    dynamic_cast<TKorLabel&>(*FindComponent("edtDocNo_L")).SetKorFormLinkEnabled(one);
}

void TfrmMarketPlaceCargoInfo::edtDocNo_LKorlinkExecute(TComponent* label)
{
    if (const auto kind = ChosenKind())
        dynamic_cast<TKorLabel&>(*label).KorFormLink().ProgramNo = KindProgram(*kind).program;
}

// A code that does not exist keeps the focus; the first one fills an empty second one.
static void CheckCode(TWinControl* edit, TKorEdit& first, TKorEdit& second, const QString& statement)
{
    if (!TXQuery().RecSQL(statement))
        edit->SetFocus();
    else if (edit == &first && second.Text().trimmed().isEmpty())
        second.SetText(first.Text());
}

void TfrmMarketPlaceCargoInfo::edtCustomerCodeExit(TComponent* edit)
{
    auto& field = dynamic_cast<TKorEdit&>(*edit);
    if (const QString code = field.Text().trimmed(); !code.isEmpty())
        CheckCode(&field, *edtCustomerCode__1, *edtCustomerCode__2,
            Sql("Select CARI_KOD From CASABIT Where CARI_KOD = %1", code));
}

void TfrmMarketPlaceCargoInfo::edtDocNoExit(TComponent* edit)
{
    auto& field = dynamic_cast<TKorEdit&>(*edit);
    if (field.Text().trimmed().isEmpty() || !ChosenKind())
        return;
    CheckCode(&field, *edtDocNo__1, *edtDocNo__2,
        Sql("Select FATIRS_NO From FATUIRS Where FATIRS_NO = %1 And %2", field.Text(), SqlPiece{KindCondition()}));
}

void TfrmMarketPlaceCargoInfo::rhbDocNoClick(TComponent* button)
{
    const auto kind = ChosenKind();
    if (!kind)
        return void(ShowMessageDialog(Msg(5635, "Choose a kind of document."), mkError));
    TPickerRequest request{
        .table = kind == afSIrs ? "IRSREHBER" : "FATREHBER", .restriction = {KindCondition(), {}}, .caption = "#1047"};
    if (kind == afSIrs)
        request.columns = {{"FATIRS_NO", "#2312"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"},
            {"ACIKLAMA", "#731"}, {"DURUM", "#3971"}, {"S_YEDEK1", "#2782"}};
    else if (kind == afDepo)
        request.columns = {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#1762"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"},
            {"CARI_ISIM2", "#1122"}};
    else
        request.columns = {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"},
            {"ACIKLAMA", "#731"}, {"GIB_FATIRS_NO", "#3739"}};
    const auto picked = ShowTablePicker(request);
    if (!picked)
        return;
    TKorEdit& edit = button->Name() == "rhbDocNo1" ? *edtDocNo__1 : *edtDocNo__2;
    edit.SetText(PadLeftChar(picked->Key(), 15, '0'));
    edit.SetFocus();
}

void TfrmMarketPlaceCargoInfo::FillCargoFirms()
{
    firms = marketplace::CargoFirms();
    cmbCargoFirms->SetStyle(csDropDownList);
    for (const marketplace::TCargoBranch& firm : firms.Firms) {
        cmbCargoFirms->Items.Add(firm.Name);
        cmbCargoFirms->Values.Add(QString::number(firm.InckeyNo));
    }
    cmbCargoFirms->SetValue(QString::number(firms.Default));
}

const marketplace::TCargoBranch* TfrmMarketPlaceCargoInfo::ChosenFirm() const
{
    const int chosen = cmbCargoFirms->ItemIndex();
    return chosen < 0 ? nullptr : &firms.Firms.at(size_t(chosen));
}

// ---- Documents

// A button of the bar does not leave the field in which a code stands.
void TfrmMarketPlaceCargoInfo::btnGetDocsClick(TComponent*)
{
    if (grdOrderView->SetFocus())
        ReadDocuments();
}

void TfrmMarketPlaceCargoInfo::ReadDocuments()
{
    SetSelectedCount(0);
    listCargo.clear();
    documents.Open({.Kind = ChosenKind(),
        .Numbers = {edtDocNo__1->Text().trimmed(), edtDocNo__2->Text().trimmed()},
        .Customers = {edtCustomerCode__1->Text().trimmed(), edtCustomerCode__2->Text().trimmed()},
        .Dates = {dtpDocDate__1->Date(), dtpDocDate__2->Date()}});
    ReadOn();
}

// The first documents are on the screen; the others come between the user's keys and clicks.
void TfrmMarketPlaceCargoInfo::ReadOn()
{
    documents.ReadInto(listCargo);
    grdOrderView->ApplyChanges();
    if (documents.More())
        PostMessage(Handle(), ToCargoForm::ReadOn);
}

void TfrmMarketPlaceCargoInfo::WndProc(TMessage& message)
{
    if (message.Msg == ToCargoForm::ReadOn)
        return Event([this] {
            if (documents.More())
                ReadOn();
        });
    TKorForm::WndProc(message);
}

void TfrmMarketPlaceCargoInfo::SelectEvery(bool on)
{
    while (documents.More())
        documents.ReadInto(listCargo);
    grdOrderView->ApplyChanges();
    grdOrderView->CheckAll(*grdOrderView->GetColumnByPropName("Selected"), on);
    grdOrderViewEdited(nullptr, 0, nullptr);
}

void TfrmMarketPlaceCargoInfo::grdOrderViewEdited(TComponent*, int, TGridCol*)
{
    SetSelectedCount(int(std::ranges::count_if(listCargo, [](const auto& cargo) { return cargo->Selected; })));
}

void TfrmMarketPlaceCargoInfo::SetSelectedCount(int count)
{
    fSelectedCount = count;
    btnGetCargoStatus->SetEnabled(count != 0);
}

void TfrmMarketPlaceCargoInfo::colCargoInfoClick(TComponent*, int record, TGridCol*)
{
    if (auto* cargo = grdOrderView->GetItem<TCargo>(record))
        EditCargoPackages(this, *cargo);
}

void TfrmMarketPlaceCargoInfo::btnGetCargoStatusClick(TComponent*)
{
    std::vector<marketplace::TShippedDocument> chosen;
    for (const auto& cargo : listCargo)
        if (cargo->Selected)
            chosen.push_back({cargo->DocType, cargo->DocNo, cargo->CustomerCode});
    if (!ShowCargoStatus(this, std::move(chosen)))
        ShowMessageDialog(Msg(5615, "The chosen documents have no cargo record."), mkNotice);
}

// ---- Sending

void TfrmMarketPlaceCargoInfo::EnableWork(bool on)
{
    for (TControl* part : std::initializer_list<TControl*>{btnGetDocs.get(), btnSelectAll.get(), btnDeselectAll.get(),
             btnSendCargo.get(), btnGetCargoStatus.get(), grdOrderView.get(), cmbCargoFirms.get()})
        part->SetEnabled(on);
}

void TfrmMarketPlaceCargoInfo::btnSendCargoClick(TComponent*)
{
    if (!fSelectedCount)
        return void(ShowMessageDialog(Msg(-7341, "No document is ticked."), mkNotice));
    const marketplace::TCargoBranch* firm = ChosenFirm();
    if (!firm)
        return void(ShowMessageDialog(
            firms.Firms.empty() ? Msg(37522, "No cargo firm is entered.") : Msg(5624, "Choose a cargo firm."),
            mkNotice));
    sending.Firm = *firm;
    sending.Shipments.clear();
    for (const auto& cargo : listCargo)
        if (cargo->Selected)
            sending.Shipments.push_back(cargo.get());
    pbMain->SetMax(fSelectedCount);
    pbMain->SetPosition(0);
    EnableWork(false);
    bgWorker->Execute();
}

void TfrmMarketPlaceCargoInfo::bgWorkerWork(TKorBackgroundWorker& worker)
{
    errorMsg.clear();
    listSendResult.clear();
    sending.LoggedIn = [&] { worker.ReportFeedback(cfLoggedIn, 0); };
    sending.Begins = [&](size_t shipment) { worker.ReportFeedback(cfSending, int(shipment)); };
    sending.Done = [&] { worker.ReportFeedback(cfStep, 0); };
    errorMsg = marketplace::SendCargo(sending, listSendResult);
}

void TfrmMarketPlaceCargoInfo::bgWorkerWorkFeedback(TKorBackgroundWorker&, int id, int shipment)
{
    switch (id) {
    case cfStep: return pbMain->StepBy(1);
    case cfLoggedIn: return sbMain->SetPanel(0, Msg(22, 2016, "Logged in at the marketplace."));
    default:
        sbMain->SetPanel(0, Msg(5622, "Document %1 is being sent").arg(sending.Shipments.at(size_t(shipment))->DocNo));
    }
}

void TfrmMarketPlaceCargoInfo::bgWorkerWorkComplete(TKorBackgroundWorker&, bool cancelled)
{
    if (stopping)
        return;
    Event([this, cancelled] {
        for (const marketplace::TCargoResult& result : listSendResult)
            if (result.IsSuccessful && result.StatusMessage.isEmpty())
                result.Cargo->CargoCount++;
        grdOrderView->ApplyChanges();
        EnableWork(true);
        SetSelectedCount(fSelectedCount);
        sbMain->SetPanel(0, cancelled || !errorMsg.isEmpty() ? QString() : Msg(1893, "Done."));
        if (!errorMsg.isEmpty())
            ShowMessageDialog(errorMsg, mkError);
        else if (!listSendResult.empty())
            ShowResults();
    });
}

void TfrmMarketPlaceCargoInfo::ShowResults()
{
    TKorGridBoxParams box{.AOwner = this,
        .Caption = Msg(5636, "Results of the sending"),
        .Columns = {{Msg(22, 2053, "Cargo firm"), "CargoProvider"}, {Msg(-5191, "Cargo key"), "CargoKey"},
            {Msg(1257, "Kind of document"), "DocType"}, {Msg(2200, "Document no"), "DocNo"},
            {Msg(2425, "Date"), "Date"}, {Msg(2201, "Customer code"), "CustomerCode"},
            {Msg(2503, "Customer name"), "CustomerName"}, {Msg(3049, "Status"), "Status"},
            {Msg(37521, "Explanation"), "StatusDescription"}},
        .Width = 1220,  // document numbers and cargo keys are shown whole
        .Height = 400,
        .ShowButtons = false,
        .ColumnMoving = true,
        .ApplyBestFit = false,
        .CellAutoHeight = true};
    for (TGridColumn& column : box.Columns)
        column.Width = 100;
    box.Columns[0].Width = 120;
    box.Columns[3].Width = box.Columns[1].Width = 140;
    box.Columns.back().Width = 300;
    for (const marketplace::TCargoResult& result : listSendResult) {
        const TCargo& cargo = *result.Cargo;
        box.ListSource.push_back({result.CargoProvider, result.CargoKey, cargo.DocTypeName, cargo.DocNo,
            DateText(cargo.Date), cargo.CustomerCode, cargo.CustomerName,
            result.IsSuccessful ? Msg(-5289, "Succeeded") : Msg(-1513, "Failed"), result.StatusMessage});
    }
    ShowKorGridBox(box);
}

// ---- The way out

bool TfrmMarketPlaceCargoInfo::CloseQuery()
{
    if (bgWorker->IsWorking())
        return ShowMessageDialog(Msg(-6823, "The work is still running."), mkYesNo) == mrYes;
    return TKorForm::CloseQuery();
}

bool TfrmMarketPlaceCargoInfo::Stop()
{
    stopping = true;
    documents.Close();
    if (!bgWorker->IsWorking())
        return false;
    bgWorker->Cancel();
    bgWorker->WaitFor();
    return true;
}

// Who leaves while it sends is told what has gone out, and of which shipment nobody knows it.
void TfrmMarketPlaceCargoInfo::DoClose(TCloseAction& action)
{
    if (Stop() && !listSendResult.empty())
        ShowResults();
    TKorForm::DoClose(action);
    if (!modalForm)
        action = caFree;
}

void TfrmMarketPlaceCargoInfo::BeforeDestruction()
{
    Stop();
    TKorForm::BeforeDestruction();
}
