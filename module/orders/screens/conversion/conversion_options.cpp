// The first two pages: the filter, and the options of the new documents.
#include "module/data/cards/official_number.h"
#include "module/data/value_lists.h"
#include "module/core/format/dates.h"
#include "module/core/sql/literals.h"
#include "module/invoice/dialogs/export/special_code_dialog.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/orders/screens/conversion/conversion_form.h"
#include "module/ui/framework/modal.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"
#include "module/ui/pickers/column_values.h"

namespace bulk_conversion {
using namespace run_fields;

// Each definition names the table, then pairs its columns with message numbers for their captions,
// then gives the title. The code column stands first, which matters because FilterExit checks
// typed codes against the first lookup field.
const TPickerDef TfrmSipToIrsFat::Conditions{"KOSULMAS", {{"KOSUL_KOD", "#1907"}, {"ACIKLAMA", "#731"}}, "#1907"};
const TPickerDef TfrmSipToIrsFat::Codes1{"OZELKOD1", {{"OZELKOD", "#32267"}, {"ACIKLAMA", "#731"}}, "#32267"};
const TPickerDef TfrmSipToIrsFat::Codes2{"OZELKOD2", {{"OZELKOD", "#32268"}, {"ACIKLAMA", "#731"}}, "#32268"};
// The last text is a fixed restriction. SetUpPickers adds the company's own ISLETME_KODU to it
// with And, so both conditions hold together.
const TPickerDef TfrmSipToIrsFat::Branches{
    "TBLSUBELER", {{"SUBE_KODU", "#1111"}, {"UNVAN", "#32326"}}, "#1111", "AKTIF='E' and ISLETME_KODU>-1"};
// DocTypeChange reads the table name from here again whenever the document type goes back from
// export to another one.
const TPickerDef TfrmSipToIrsFat::ExemptionCodes{
    "EFATOZELKODEKR", {{"KOD", "#32276"}, {"ACIKLAMA", "#731"}, {"TIPACK", "#530"}}, "#32276", "TIP<>4"};

// These flags are letters, where 'E' means yes. Both helpers ask the session at each call, so the
// fields, the columns and the merge options follow the same answer.
static bool UsesProjects() { return NeededSession().State().ProjeUygulamasiVar == 'E'; }
static bool UsesSalespersons() { return NeededSession().Company().PlasiyerVar == 'E'; }

// The tag tells the variants of the form apart: the base is 5554, a source of afASip adds 2 and a
// waybill as destination adds 1. Waybills from afASip thus get 5554 + 2 + 1 = 5557. The parameters
// in fPrm are those of the destination kind, not of the source.
TfrmSipToIrsFat::TfrmSipToIrsFat(TComponent* owner, TAltFat source, TAltFat destination, const QString& formId)
    : TFormChild(owner, "frmSipToIrsFat",
        {.tag = 5554 + (source == afASip ? 2 : 0) + IsWaybill(destination), .width = 1180, .height = 620}),
      fSourceDocType(source), fDestinationDocType(destination), FFormId(formId), fPrm(GetFatParam(destination))
{
    // The fields are counted from 1 to match fPrm.Ek_Aciklamalar. Their names matter too:
    // SetUpFilter finds the label of each one by adding "_L" to the name of the edit.
    for (int i = 1; i <= 16; i++) {
        edtFiltAdDesc[i] = new TKorEdit(this, qPrintable("edtFiltAdDesc" + QString::number(i)));
        SetupControl(edtFiltAdDesc[i], grpAdDesc, {.label = 1119, .chars = 10, .max = 100}, nullptr);
    }
}

// The order of the steps counts. SetUpColumns reads which filter fields SetUpFilter has enabled,
// and PageChange is connected after the first page has been chosen, so opening the form does not
// run it.
void TfrmSipToIrsFat::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    grdDocs->BindToList(orderList);
    SetUpFilter();
    SetUpPickers();
    SetUpNewDocument();
    SetUpColumns();
    InstallHooks();
    pcMain->SetActivePage(tsFilter);
    pcMain->OnChange = Method(this, &TfrmSipToIrsFat::PageChange);
    OnCloseQuery = Method(this, &TfrmSipToIrsFat::FormCloseQuery);
    if (LinesOutliveHeaders(fDestinationDocType))  // orders have no official number
        edtNewDocNo->MaxLength = OfficialNumberLength;
}

// ---- Set-up

void TfrmSipToIrsFat::SetUpFilter()
{
    if (IsWaybill(fDestinationDocType))
        chkEInvoiceCustomers->SetCaption(Msg(5603, "Customers of e-waybills"));
    // The proposed period is the whole current month. On 15 February 2024 it runs from 1 February
    // to 1 March less one day, which is 29 February.
    const QDate today = Today().date(), first(today.year(), today.month(), 1);
    dtpFiltDate1->SetDateTime(first.startOfDay());
    dtpFiltDate2->SetDateTime(first.addMonths(1).addDays(-1).startOfDay());
    // FillFilter casts the index of this list to TOrderType, so the messages must stay in the
    // order of that enumeration.
    FillChoices(*cmbFiltOrderType, {-6434, 544, 545});
    Enable(*edtFiltCondition, fPrm.Kosul_Uygula == 'E');
    Enable(*edtFiltSalesPerson, UsesSalespersons());
    Enable(*edtFiltProject, UsesProjects());
    Enable(*edtFiltCode1, fPrm.OZEL_KOD1 == 'E');
    Enable(*edtFiltCode2, fPrm.OZEL_KOD2 == 'E');
    Enable(*edtFiltDescription, fPrm.ACIKLAMA == 'E');
    // Without MerkezMi the user cannot choose a branch: the field is locked and filled with the
    // branch of the session, and FillFilter still passes it on as a condition.
    Enable(*edtFiltBranch, NeededSession().Company().MerkezMi);
    if (!edtFiltBranch->Enabled())
        edtFiltBranch->SetText(QString::number(NeededSession().Branch()));

    grpAdDesc->SetEnabled((fSourceDocType == afSSip ? fPrm.SATISTAEK : fPrm.ALISTAEK) == 'E');
    for (int i = 1; i <= 16; i++) {
        auto& label = *static_cast<TControl*>(FindComponent(edtFiltAdDesc[i]->Name() + "_L"));
        const QString& own = fPrm.Ek_Aciklamalar[i];
        // A description that has a name in the parameters shows it; otherwise the third one, for
        // example, is called "Description 3".
        label.SetCaption(own.isEmpty() ? Msg(1119, "Description") + ' ' + QString::number(i) : own);
        Enable(*edtFiltAdDesc[i], grpAdDesc->Enabled());
    }

    // This memo is no input field. It carries the XML of the advanced filter, so that SaveFields
    // and LoadFields can treat it like any other control.
    memFilter->SetVisible(false);
    TXQuery described;  // the reports know what these columns are called
    // The condition 1=2 yields no rows but still describes the columns, and that is enough here
    // and for xqKisit below.
    described.RecSQL("Select * From SIPANA Where 1=2");
    xqKisit->RecSQL("Select * From SIPAMAS Where 1=2");
    QStringList captions = FillInvoiceFieldCaptions();
    // Captions and columns are matched by position: caption i gets the name of column i in front,
    // as NAME=caption. The list must therefore keep the column order of SIPANA and may not be
    // longer than it.
    for (int i = 0; i < captions.size(); i++)
        captions[i].prepend(described.Fields(i).FieldName().toUpper() + '=');
    vkFilter->Activate(xqKisit, captions, "MAS");
    vkFilter->OnNeedGuide = Method(this, &TfrmSipToIrsFat::NeedGuide);
}

// Special codes without a table of their own are those that orders have.
void TfrmSipToIrsFat::SetUpPickers()
{
    for (const TKorEdit* codes : {edtFiltCustomer.get(), edtFiltCondition.get(), edtFiltSalesPerson.get(),
             edtFiltProject.get(), edtFiltCode1.get(), edtFiltCode2.get(), edtFiltBranch.get()})
        PickerOf(*codes)->MultipleChoice = true;
    OfferOrders(*edtFiltOrderNo1, fSourceDocType);
    OfferOrders(*edtFiltOrderNo2, fSourceDocType);
    const bool sales = fSourceDocType == afSSip;
    // The codes come either from a table of their own or from a lookup. In the second case the
    // table, the fields and the restriction of the picker are replaced as a set, since FilterExit
    // builds its query from the table and the first field.
    if (fPrm.OZELKOD1_TABLODANMI == 'E')
        LinkLabel(*edtFiltCode1, 1, 48, "ozelkod");
    else {
        LinkLabel(*edtFiltCode1, 1, sales ? 10 : 9, "OZEL_KOD1_SECIM11");
        TRehberBtn& picker = *PickerOf(*edtFiltCode1);
        // Sales and purchases have separate lookups for the first code, and the rows are limited
        // to the session's branch. The second code below has one lookup for both, told apart by
        // FTIRSIP.
        picker.LUTableName = sales ? "TOPSIPSATOZELKOD1REH" : "TOPSIPALOZELKOD1REH";
        picker.LUFields = {{"KOD1", "#32267"}};
        picker.LURestriction = {"SUBE_KODU=$1", {QString::number(NeededSession().Branch())}};
    }
    if (fPrm.OzelKod2_Tablodanmi == 'E')
        LinkLabel(*edtFiltCode2, 1, 43, "ozelkod");
    else {
        TRehberBtn& picker = *PickerOf(*edtFiltCode2);
        picker.LUTableName = "TOPSIPOZELKOD2REH";
        picker.LUFields = {{"KOD2", "#32268"}};
        picker.LURestriction = {"FTIRSIP=$1", {QChar(AltFatKod[fSourceDocType])}};
    }
    // A unit of 0 adds no restriction. Otherwise And keeps the condition from the definition of
    // Branches and narrows it to this unit.
    if (const int unit = NeededSession().Company().IsletmeKodu)
        PickerOf(*edtFiltBranch)->LURestriction.And("ISLETME_KODU=$1", {QString::number(unit)});
}

void TfrmSipToIrsFat::SetUpNewDocument()
{
    const TAltFat kind = fDestinationDocType;
    // The names must be those of controls on this form, because the result of FindComponent is
    // used directly. For other kinds than waybills the captions stay as designed.
    static const std::pair<const char*, int> waybillWords[] = {{"edtNewDocNo_L", 1625}, {"dtpNewDocDate_L", 529},
        {"dtpNewDocIntegrationDate_L", 519}, {"cmbNewDocType_L", 3627}, {"edtNewDocGIBNo_L", 4356},
        {"cmbNewDocTransformType_L", 5586}, {"chkApproveDocs", 5587}, {"chkNotAskDesignCode", 5588},
        {"chkOpenDocs", 5589}, {"edtNewDocDescription_L", 5590}};
    for (const auto& [name, message] : waybillWords)
        if (IsWaybill(kind))
            static_cast<TControl*>(FindComponent(name))->SetCaption(InvoiceText(message));
    dtpNewDocDate->SetDateTime(Today());
    dtpNewDocIntegrationDate->SetDateTime(Today());
    documentDay = Today().date();

    FillChoices(*cmbNewDocTransformType, {1052, 1967, 1119, 943});
    // This list runs parallel to the items of cmbNewDocTransformType: FillNewDoc looks the
    // breakdown up by the chosen index. An item and its breakdown must be added together. If
    // conditions are off and projects on, the project item has index 4, and breakdowns[4] is
    // ttProjectCode.
    breakdowns = {ttOrderNo, ttDeliveryCustomerCode, ttDescription, ttCustomerCode};
    for (const auto& [offered, message, breakdown] :
        {std::tuple{fPrm.Kosul_Uygula == 'E', 1907, ttConditionCode}, {UsesProjects(), 4495, ttProjectCode}})
        if (offered) {
            cmbNewDocTransformType->Items.Add(InvoiceText(message));
            breakdowns.push_back(breakdown);
        }
    const bool byLine = IsSatirBaziTevkifat(fSourceDocType);
    // The index is later cast to TTevkifatCalculationType, so the order of the messages is fixed.
    // With a calculation by line the choice is set to tctCalcAll and locked; otherwise it opens
    // only if FAT_ALTM2_TANIM has the expected word.
    FillChoices(*cmbTevkifat, {5062, 5061, 5591}, byLine ? tctCalcAll : tctDontCalc);
    Enable(*cmbTevkifat, fPrm.FAT_ALTM2_TANIM == "TEVKİFAT" && !byLine);
    // As above, the position in the list becomes the value, here of TFxUpdateType.
    FillChoices(*cmbFXUpdate, {5592, -809, -810, -811, -812});
    QStringList registers;
    TXQuery q;
    FillKasaList(q, registers, nullptr);
    cmbSafeCode->Items.AddStrings(registers);
    cmbSafeCode->SetItemIndex(0);

    chkPrint->SetChecked(true);
    chkNotInvoicable->SetEnabled(kind == afSIrs);
    chkEDispatch->SetEnabled(kind == afSIrs);
    chkEDispatch->SetChecked(kind == afSIrs && fPrm.EIRSALIYE);  // as a typed waybill begins
    chkTransitDispatch->SetEnabled(kind == afAIrs && fPrm.TRANSIT_IRS == 'E');
    chkBForm->SetEnabled(IsInvoice(kind));
    chkEHODBS->SetEnabled(kind == afSFat);
    chkYatirimTesvik->SetEnabled(kind == afSFat);
    // Both handlers are run by hand so that the dependent fields start in a state that fits the
    // ticks set above. OrderTypeChange also fills the list of document types and goes on to
    // DocTypeChange.
    OrderTypeChange(nullptr);
    OptionClick(nullptr);
}

void TfrmSipToIrsFat::SetUpColumns()
{
    // Several columns follow the enabled state of their filter fields, so a change in SetUpFilter
    // also changes the list. The payment code needs both CARIDE_BOLUNSUN as 'E' and Kosul_Uygula
    // as 'H'.
    const std::pair<const char*, bool> optional[] = {{"SpecialCode1", edtFiltCode1->Enabled()},
        {"SpecialCode2", edtFiltCode2->Enabled()},
        {"PaymentCode", fPrm.CARIDE_BOLUNSUN == 'E' && fPrm.Kosul_Uygula == 'H'},
        {"DeliveryCustomerCode", fPrm.FARKLI_TESLIM_YERI == 'E'}, {"ConditionCode", edtFiltCondition->Enabled()},
        {"SalePersonCode", edtFiltSalesPerson->Enabled()}, {"ProjectCode", edtFiltProject->Enabled()},
        {"Description", edtFiltDescription->Enabled()}, {"GenDisType1", fPrm.ISKONTO3 == 'E'},
        {"GenDisType2", fPrm.ISKONTO4 == 'E'}, {"GenDisType3", fPrm.ISKONTO5 == 'E'}};
    for (const auto& [column, shown] : optional)
        grdDocs->GetColumnByPropName(column)->Visible = shown;
    grdDocs->ApplyChanges();
    btnCreateDocs->SetEnabled(false);
    // The bar just moves, since the worker reports zeros instead of a share of the work done.
    pbCreateOrder->SetStyle(pbstMarquee);
    pbCreateOrder->SetVisible(false);
}

// ---- What follows the user's choices

void TfrmSipToIrsFat::OptionClick(TComponent*)
{
    chkNotAskDesignCode->SetEnabled(chkPrint->Checked());
    // A tick on a disabled box would still reach FillNewDoc, so this one is cleared when printing
    // is switched off.
    if (!chkPrint->Checked())
        chkNotAskDesignCode->SetChecked(false);
    const bool transit = chkTransitDispatch->Checked(), merge = chkMergeOrders->Checked();
    grpTransit->SetEnabled(transit);
    Enable(*edtDeliveryCustomer, transit);
    Enable(*edtRaiseRate, transit);
    // A transit waybill has its delivery customer and rate instead, so the description is closed
    // while transit is ticked, even if the parameters allow one.
    Enable(*edtNewDocDescription, !transit && fPrm.ACIKLAMA == 'E');
    Enable(*edtNewDocGIBNo, fDestinationDocType == afAFat && chkEInvoiceCustomers->Checked());
    chkMergeDifferentDescription->SetEnabled(merge);
    chkMergeDifferentCondition->SetEnabled(merge && fPrm.Kosul_Uygula == 'E');
    chkMergeDiffDelCustomer->SetEnabled(merge && fPrm.FARKLI_TESLIM_YERI == 'E');
    chkMergeDifferentProjectCode->SetEnabled(merge && UsesProjects());
    chkMergeDifferentSalesPerson->SetEnabled(merge && UsesSalespersons());
    lnkEDispatchInfo->SetEnabled(chkEDispatch->Checked() && MayAskCarrier());
    // A tick can change the series the number belongs to, so a proposal is made anew. Before the
    // first proposal there is nothing to renew, and ProposeNumber itself leaves a typed number
    // alone.
    if (!proposedNumber.isEmpty())
        ProposeNumber();
}

// Only invoices are offered the export type: the waybill of an export order has it by itself.
void TfrmSipToIrsFat::OrderTypeChange(TComponent*)
{
    const int wanted = cmbFiltOrderType->ItemIndex();
    const bool exports = IsInvoice(fDestinationDocType) && wanted != otDomestic;
    FillChoices(*cmbNewDocType, {538, 539, 540, 541, 542});
    if (exports)
        cmbNewDocType->Items.Add(Msg(5843, "Export"));
    // Document types count from 1 and list items from 0, hence the minus one. Message 538 is type
    // 1 at index 0, and the added export item is the sixth, at index 5. Orders of type
    // otInternational preset it for invoices, and the field is then locked.
    cmbNewDocType->SetItemIndex((exports && wanted == otInternational ? ftIhracat : ftAcik) - 1);
    Enable(*cmbNewDocType, wanted != otInternational);
    DocTypeChange(nullptr);
}

void TfrmSipToIrsFat::DocTypeChange(TComponent*)
{
    Enable(*cmbSafeCode, IsInvoice(fDestinationDocType) && ChosenDocType() == ftKapali);
    Enable(*edtExceptionCode, fDestinationDocType == afSFat && ChosenDocType() != ftIhracat);
    // Codes for exports and for other types come from different sources, so a change of type drops
    // the code already entered.
    edtExceptionCode->SetText({});

    // The code of an export is not typed or looked up: it is one of four kinds.
    auto& picker = static_cast<TRehberBtn&>(*FindComponent("edtExceptionCodeBtn"));
    const bool exports = ChosenDocType() == ftIhracat;
    // The button stays usable for an export although the field is closed, because it is then the
    // way to set a code. OnClick leads to the dialog for exports and is emptied again for the
    // other types, which look in the table.
    picker.SetEnabled(fDestinationDocType == afSFat);
    picker.LUTableName = exports ? "" : ExemptionCodes.table;
    picker.OnClick = exports ? Method(this, &TfrmSipToIrsFat::AskExportCode) : TNotifyEvent();
}

void TfrmSipToIrsFat::AskExportCode(TComponent*)
{
    const auto dialog = NewDialog<TfrmEfatOzelKod>(this, nullptr);
    // OK without a chosen kind leaves the code as it was.
    if (dialog->ShowModal() == mrOk && dialog->EfatOzelKod > 0)
        edtExceptionCode->SetText(QString::number(dialog->EfatOzelKod));
}

void TfrmSipToIrsFat::NewDocNoChange(TComponent*)
{
    TXQuery q;
    GetNextFaturaNo(*edtNewDocNo, fPrm.FATURADA_SERI_VARMI, q, fDestinationDocType);
}

void TfrmSipToIrsFat::NewDocDateExit(TComponent*)
{
    // The official number can depend on the day, so leaving the date goes through the same check
    // as leaving the number.
    PostOnDay(*dtpNewDocDate, *dtpNewDocIntegrationDate, documentDay);
    NewDocNoExit(nullptr);
}

void TfrmSipToIrsFat::NewDocNoExit(TComponent*)
{
    const QString typed = edtNewDocNo->Text().trimmed();
    if (typed.isEmpty())
        return;
    // The number is brought into its full form first, as both the key below and the official
    // number are built from the text now in the field.
    edtNewDocNo->SetText(NumberOfNew(typed, fDestinationDocType));
    const TGnlFatNo number = edtNewDocNo->Text();
    const QDateTime day = dtpNewDocDate->DateTime();
    // This key holds what the official number depends on. For kinds keyed by the customer it is
    // the number alone; for the others the day and the document type belong to it.
    QStringList wanted{number};
    if (!IsCariKeyedKind(fDestinationDocType))  // the supplier has given his on whatever day
        wanted << day.toString() << QString::number(ChosenDocType());
    // The new key is stored and the former one compared in one step. Leaving the field twice with
    // the same number and day keeps the official number, even one changed by hand; moving the day
    // from 3 to 4 May gives a new key and a new official number, unless the supplier's number is
    // the key.
    if (std::exchange(officialFor, wanted) == wanted && !edtNewDocGIBNo->Text().isEmpty())
        return;
    QString official;
    // The length is that of the text as typed, before NumberOfNew: from 16 characters on it is
    // taken as the official number itself.
    if (typed.size() > 15 && IsCariKeyedKind(fDestinationDocType))  // the supplier's; ours follows from the number
        official = typed;
    else if (fDestinationDocType == afSIrs)
        GibNoYilSonuKontrol(number, official, day);
    else
        GetGibFatIrsNo(fDestinationDocType, fPrm, {}, official, false, ftBosTip, ChosenDocType(), number, day);
    edtNewDocGIBNo->SetText(official);
}

// The field keeps the focus unless its picker knows one of its codes.
void TfrmSipToIrsFat::FilterExit(TComponent* field)
{
    auto& edit = *static_cast<TKorEdit*>(field);
    if (edit.Text().isEmpty())
        return;
    const TRehberBtn& picker = *PickerOf(edit);
    // An aggregate without grouping returns a row even when nothing matches; the Having clause
    // removes it, so a row means that a code was found. The cast lets numeric code columns be
    // compared with the typed texts. A first order number that is found is copied to an empty
    // second one, making a range of one order.
    if (!TXQuery().RecSQL(Sql("Select Max(1) From %1 Where Cast(%2 As VarChar(35)) In %3 Having Count(*) > 0",
            SqlPiece{picker.LUTableName}, SqlPiece{picker.LUFields[0].field}, FilterValues(edit.Text()))))
        FocusLater(&edit);
    else if (&edit == edtFiltOrderNo1 && edtFiltOrderNo2->Text().isEmpty())
        edtFiltOrderNo2->SetText(edit.Text());
}

void TfrmSipToIrsFat::ExceptionCodeExit(TComponent*)
{
    if (IsOzelKodIstisna(edtExceptionCode->Text(), ftBosTip, 0))
        return;
    // A refused code stays in the field, but selected, so that typing replaces it.
    edtExceptionCode->SelectAll();
    FocusLater(edtExceptionCode);
}

void TfrmSipToIrsFat::NeedGuide(TComponent*, const QString& field, const QString&, TFieldType, QString& chosen)
{
    // The field may come with a table in front: of "MAS.X" the part after the last dot, X, is
    // looked up, and a name without a dot is taken whole. The values offered are limited to orders
    // of the source kind.
    const QString column = xqKisit->FieldByName(field.section('.', -1)).FieldName();
    PickColumnValue("SIPAMAS", column, field, chosen, Sql("FTIRSIP = %1", AltFatKod[fSourceDocType]));
}

// ---- Saved filters

// The number and the dates of the new documents belong to one run.
std::vector<TWinControl*> TfrmSipToIrsFat::SavedControls() const
{
    TControls controls = ValueControls({grpFilter, grpCodes, grpAdDesc, grpNewDoc, grpOptions, grpMerge, grpTransit},
        {edtNewDocNo, edtNewDocGIBNo, dtpNewDocDate, dtpNewDocIntegrationDate});
    // The memo is added by hand and put first. Saving and loading both take their list from here,
    // so they agree on which controls are stored.
    controls.insert(controls.begin(), memFilter);
    return controls;
}

void TfrmSipToIrsFat::btnWriteClick(TComponent*)
{
    // The filter must be copied into the memo before saving, because only the memo is among the
    // saved controls.
    memFilter->SetText(vkFilter->XMLData());
    SaveFields(FFormId, SavedControls());
}

void TfrmSipToIrsFat::btnReadClick(TComponent*)
{
    if (!LoadFields(FFormId, SavedControls()))
        return;
    // The way back: the memo has been loaded, and the advanced filter is rebuilt from it.
    // OptionClick then enables the fields that fit the loaded ticks. If nothing was loaded,
    // neither step is done.
    vkFilter->SetXMLData(memFilter->Text());
    OptionClick(nullptr);
}

// ---- For the engine

void TfrmSipToIrsFat::FillFilter()
{
    // The engine works from this copy and not from the controls. An export as document type
    // overrides the order type of the first page, so that such a run reads international orders.
    filter = {.SourceDocType = fSourceDocType,
        .CustomerCode = edtFiltCustomer->Text(),
        .OrderDateBegin = dtpFiltDate1->DateTime(),
        .OrderDateEnd = dtpFiltDate2->DateTime(),
        .OrderNoBegin = edtFiltOrderNo1->Text(),
        .OrderNoEnd = edtFiltOrderNo2->Text(),
        .OrderType = ChosenDocType() == ftIhracat ? otInternational : TOrderType(cmbFiltOrderType->ItemIndex()),
        .ConditionCode = edtFiltCondition->Text(),
        .SalePersonCode = edtFiltSalesPerson->Text(),
        .ProjectCode = edtFiltProject->Text(),
        .SpecialCode1 = edtFiltCode1->Text(),
        .SpecialCode2 = edtFiltCode2->Text(),
        .Description = edtFiltDescription->Text(),
        .BranchCode = edtFiltBranch->Text(),
        .OnlyEDocCustomers = chkEInvoiceCustomers->Checked(),
        .AdvancedFilter = vkFilter->SQLTxt(),
        .AdvancedOrder = vkFilter->OrderTxt()};
    for (int i = 1; i <= 16; i++)
        filter.AdditionalDescriptions[i] = edtFiltAdDesc[i]->Text();
}

void TfrmSipToIrsFat::FillNewDoc()
{
    // The whole structure is replaced, so members not named here, such as KeepsWithheld and
    // VatOfCards, fall back to their defaults until btnCreateDocsClick sets them.
    // EDispatchAdditionalInfo has no control on these pages and is carried over from the old
    // value, which is still there while the new one is built.
    newDoc = {.DestinationDocType = fDestinationDocType,
        .DocNo = edtNewDocNo->Text(),
        .DocDate = dtpNewDocDate->Date().startOfDay(),
        .DocIntegrationDate = dtpNewDocIntegrationDate->Date().startOfDay(),
        .DocType = ChosenDocType(),
        .GIBDocNo = edtNewDocGIBNo->Text(),
        .ExceptionCode = edtExceptionCode->Text(),
        .TransformType = breakdowns.at(size_t(cmbNewDocTransformType->ItemIndex())),
        .TevkifatCalculationType = TTevkifatCalculationType(cmbTevkifat->ItemIndex()),
        .InvoiceSafeCode = cmbSafeCode->Text(),
        .NotInvoicable = chkNotInvoicable->Checked(),
        .BForm = chkBForm->Checked(),
        .EDispatch = chkEDispatch->Checked(),
        .TransitDispatch = chkTransitDispatch->Checked(),
        .DocDescription = edtNewDocDescription->Text(),
        .Print = chkPrint->Checked(),
        .ApproveDocs = chkApproveDocs->Checked(),
        .FXUpdateType = TFxUpdateType(cmbFXUpdate->ItemIndex()),
        .NotAskDesignCode = chkNotAskDesignCode->Checked(),
        .MergeOrders = chkMergeOrders->Checked(),
        .MergeDifferentDeliveryCustomer = chkMergeDiffDelCustomer->Checked(),
        .MergeDifferentCondition = chkMergeDifferentCondition->Checked(),
        .MergeDifferentProjectCode = chkMergeDifferentProjectCode->Checked(),
        .MergeDifferentSalesPerson = chkMergeDifferentSalesPerson->Checked(),
        .MergeDifferentDescription = chkMergeDifferentDescription->Checked(),
        .EDispatchAdditionalInfo = newDoc.EDispatchAdditionalInfo,
        .DeliveryCustomerCode = edtDeliveryCustomer->Text(),
        .TransitRaiseRate = edtRaiseRate->AsFloat(),
        .EHODBS = chkEHODBS->Checked(),
        .YatirimTesvik = chkYatirimTesvik->Checked()};
}
}
