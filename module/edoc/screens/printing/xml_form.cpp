/*
 * Lists stored e-documents by type, dates, numbers and customers, and saves the ticked ones as XML
 * files in a chosen folder. The fields are gathered into one description, which yields both the
 * query for the grid and the restriction of the number picker. A run first sets aside the files of
 * the ticked rows and the folder, then a background worker saves them and leaves its failures in a
 * member. The completion handler reads that member and tells the user how it went.
 */
#include "module/edoc/screens/printing/xml_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/edoc/dialogs/viewer/pdf_files.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/base/errors.h"
#include <QDir>

// The columns go by the names of the struct's members, and SecimDegistir finds the tick by the
// name "Selected". That column is the one the user can edit.
GRID_FIELDS(TFaturaItem, GRID_FIELD(Selected, .text = "Seç", .width = 44, .editable = true),
    GRID_FIELD(GIBDocNumber, .text = "GİB Belge Numarası", .width = 150),
    GRID_FIELD(KorvanDocNumber, .text = "Korvan Belge Numarası", .width = 150),
    GRID_FIELD(Date, .text = "Tarih", .width = 90), GRID_FIELD(RecordDate, .text = "Kayıt Tarihi", .width = 130),
    GRID_FIELD(CustomerCode, .text = "Cari Kodu", .width = 100),
    GRID_FIELD(CustomerName, .text = "Unvan", .width = 230),
    GRID_FIELD(TaxNumber, .text = "Vergi No / T.C. Kimlik No", .width = 150))

static const TPickerDef kListedNumbers{"EFATREHBER",
    {{"FATIRS_NO", "#4174"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"},
        {"GIB_FATIRS_NO", "#3739"}},
    "#1047"};

static const TSpecialParam exportsWaybillXml{
    "FATURA", "EIRSXMLAKTAR", 43959, "The export of XML files offers e-waybills too."};

TTopluEfaturaXmlKaydetForm::TTopluEfaturaXmlKaydetForm(TComponent* owner)
    : TFormChild(owner, "TopluEfaturaXmlKaydetForm", {.tag = 30603, .width = 1060, .height = 620, .catalogue = 1}),
      edtDocNo(
          pnlKisit, "edtDocNo", {.text = "Belge No Aralığı", .lookup = &kListedNumbers, .copied = true, .padded = true})
{
    for (TComboBox* box : {cbDocType.get(), cbTarihKisitTuru.get()})
        box->SetStyle(csDropDownList);
    // The order of the items carries meaning, because Listed works on the index: even is received,
    // odd is sent, and 2 or more is a waybill. Index 3 is thus a sales waybill. Without the
    // parameter the list ends at index 1.
    cbDocType->Items.AddStrings({Msg(21, "Purchase invoices"), Msg(19, "Sales invoices")});
    if (exportsWaybillXml.IsOn())
        cbDocType->Items.AddStrings({Msg(25, "Purchase waybills"), Msg(23, "Sales waybills")});
    cbTarihKisitTuru->Items.AddStrings({Msg(4584, "Day of record"), Msg(4585, "Day of the invoice")});
    cbDocType->SetItemIndex(0);
    cbTarihKisitTuru->SetItemIndex(0);
    for (TKorMaskEdit* date : {dtBaslangic.get(), dtBitis.get()})
        date->SetEditMask(GetDateEditMask());
    // The range reaches one day to either side of today: on the 10th it runs from the 9th to the
    // 11th.
    dtBaslangic->SetDate(Today().addDays(-1));
    dtBitis->SetDate(Today().addDays(1));
    edtCustomerNo.LinkLabel(5, 2, "CARI_KOD");
    // The button has no member of its own. It is looked up by the name that folderEdit gives in
    // its button option, so the two spellings must stay the same.
    static_cast<TRehberBtn*>(FindComponent("setDirButton"))->OnClick = Method(
        this, &TTopluEfaturaXmlKaydetForm::setDirButtonClick);
    FProgressBar->SetVisible(false);
    Worker->OnWork = Method(this, &TTopluEfaturaXmlKaydetForm::Work);
    Worker->OnWorkFeedback = Method(this, &TTopluEfaturaXmlKaydetForm::Feedback);
    Worker->OnWorkComplete = Method(this, &TTopluEfaturaXmlKaydetForm::Complete);
}

void TTopluEfaturaXmlKaydetForm::Loaded()
{
    TFormChild::Loaded();
    // The list is bound once. Later fills change the same vector in place and then tell the grid
    // through ApplyChanges.
    grdDocs->BindToList(fFaturaList);
    // Called by hand so that the number field has its restriction and its link before the user
    // first changes the type.
    cbDocTypeChange(this);
}

// ---- The list

TListedEDocuments TTopluEfaturaXmlKaydetForm::Listed() const
{
    return {.waybills = cbDocType->ItemIndex() >= 2,
        .received = cbDocType->ItemIndex() % 2 == 0,
        .dateKind = cbTarihKisitTuru->Text(),
        .dates = {dtBaslangic->Date(), dtBitis->Date()},
        .numbers = edtDocNo.Codes(),
        .customers = edtCustomerNo.Codes()};
}

void TTopluEfaturaXmlKaydetForm::cbDocTypeChange(TComponent*)
{
    const TListedEDocuments listed = Listed();
    edtDocNo.Restrict(listed.ForPicker());
    // The sum gives 1 for sales invoices, 2 for purchase invoices, 3 for sales waybills and 4 for
    // purchase waybills.
    edtDocNo.LinkLabel(1, (listed.waybills ? 3 : 1) + listed.received, "Numara");  // the program of that document
}

void TTopluEfaturaXmlKaydetForm::KayitlariGetir(TComponent*)
{
    // The query runs before the list is emptied, so if it raises an error the earlier rows are
    // still there.
    const CachedRows rows = edoc::Read(Listed().Sql());
    fFaturaList.clear();
    // Selected is not named here and keeps its default, so every row found starts out ticked.
    for (int row = 0; row < rows.RowCount(); row++)
        fFaturaList.push_back(std::make_unique<TFaturaItem>(TFaturaItem{.GIBDocNumber = rows.Text("GIB_FATIRS_NO", row),
            .KorvanDocNumber = rows.Text("FATIRS_NO", row),
            .Date = rows.Date("TARIH", row),
            .RecordDate = rows.Date("KAYITTARIHI", row),
            .CustomerCode = rows.Text("CARI_KOD", row),
            .CustomerName = rows.Text("SENDERNAME", row),
            .TaxNumber = rows.Text("SENDERVNO", row),
            .File = {rows.Integer("EFATINCKEYNO", row), rows.Text("GIB_FATIRS_NO", row), rows.Text("UUID", row),
                rows.Text("ZARFID", row)}}));
    grdDocs->ApplyChanges();
    if (!fFaturaList.empty())
        grdDocs->BestFit();
    StatusBar1->SetPanel(0, InLanguage(fFaturaList.empty() ? "Kayıt bulunamadı." : "Kayıtlar getirildi."));
}

void TTopluEfaturaXmlKaydetForm::SecimDegistir(TComponent* button)
{
    // Both buttons come here, and the sender decides: tbSelectAll ticks the rows, the other one
    // clears them.
    grdDocs->CheckAll(*grdDocs->GetColumnByPropName("Selected"), button == tbSelectAll);
}

// ---- Saving

void TTopluEfaturaXmlKaydetForm::setDirButtonClick(TComponent*)
{
    if (const QString folder = SelectFolderDialog("Klasör Seçiniz "); !folder.isEmpty())
        folderEdit->SetText(folder);
}

bool TTopluEfaturaXmlKaydetForm::FolderServes()
{
    // The trimmed path goes into a member because the worker takes it from there and not from the
    // control.
    folderPath = folderEdit->Text().trimmed();
    if (folderPath.isEmpty()) {
        folderEdit->SetFocus();
        return false;
    }
    // mkpath makes missing parent folders too and also succeeds when the folder is already there.
    // RaiseWarning is relied on not to return, since the code after this block answers true.
    if (!QDir().mkpath(folderPath)) {
        folderEdit->SetFocus();
        RaiseWarning(Msg(-5718, "The folder could not be made.") + '\n' + folderPath);
    }
    return true;
}

void TTopluEfaturaXmlKaydetForm::XmlKaydet(TComponent*)
{
    if (fFaturaList.empty() || !FolderServes())
        return;
    // The files are copied out of the rows, so the worker does not touch the list that the grid
    // shows.
    chosen.clear();
    for (const auto& item : fFaturaList)
        if (item->Selected)
            chosen.push_back(item->File);
    if (chosen.empty())
        return StatusBar1->SetPanel(0, Msg(-6871, "No document is chosen."));
    if (ShowMessageDialog(QString::number(chosen.size()) + ' ' + Msg(4604, "documents are going to be saved."), mkYesNo)
        != mrYes)
        return;
    // Complete takes an empty list for success. Should Work end by an exception before it assigns
    // its result, this text is what remains to be reported.
    failures = {Msg(-6872, "It could not be finished.")};  // until the worker comes to its end
    ShowRun(true);
    Worker->Execute();
}

void TTopluEfaturaXmlKaydetForm::ShowRun(bool on)
{
    // With these parts disabled the user can neither refill the list nor start a second run while
    // the worker uses the chosen files.
    for (TControl* part : std::initializer_list<TControl*>{pnlKisit, grdDocs, pnlAlt})
        part->SetEnabled(!on);
    // The maximum comes from chosen, so that has to be filled before a run is shown.
    FProgressBar->SetMax(int(chosen.size()));
    FProgressBar->SetPosition(0);
    FProgressBar->SetVisible(on);
    if (on)
        StatusBar1->SetPanel(0, Msg(4600, "Documents are being saved"));
}

void TTopluEfaturaXmlKaydetForm::Work(TKorBackgroundWorker& worker)
{
    // No control is touched here, because this runs on the worker; the count travels to Feedback
    // instead. The callback returns false once a cancellation is pending, which tells the saving
    // to stop.
    failures = SaveXmlFiles(chosen, folderPath, [&](int count) {
        worker.ReportFeedback(1, count);
        return !worker.CancellationPending();
    });
}

void TTopluEfaturaXmlKaydetForm::Feedback(TKorBackgroundWorker&, int, int count)
{
    FProgressBar->SetPosition(count);
    StatusBar1->SetPanel(0, Msg(4600, "Documents are being saved") + QString(" (%1/%2)").arg(count).arg(chosen.size()));
}

void TTopluEfaturaXmlKaydetForm::Complete(TKorBackgroundWorker&, bool)
{
    ShowRun(false);
    StatusBar1->SetPanel(
        0, failures.isEmpty() ? Msg(4605, "The documents were saved.") : Msg(-6872, "It could not be finished."));
    if (!failures.isEmpty())
        ShowMessageDialog(Msg(4609, "The documents could not be saved.") + '\n' + failures.join('\n'), mkError);
}

bool TTopluEfaturaXmlKaydetForm::CloseQuery()
{
    if (Worker->IsWorking()) {
        if (ShowMessageDialog(Msg(4709, "Documents are still being saved."), mkYesNo) != mrYes)
            return false;
        Worker->Cancel();
        // The worker writes to members of this form, so closing has to wait until it has stopped.
        Worker->WaitFor();
    }
    return TFormChild::CloseQuery();
}
