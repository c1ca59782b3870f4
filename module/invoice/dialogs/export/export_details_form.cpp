/*
 * Two windows edit the export data of one document. The main one shows payment type, transport
 * mode and two grids, one with the lines and the quantity they still have open, the other with the
 * packages; the small one makes or changes a single package. Both work on the same
 * TIhracatEfatObj, so packing shifts quantity between a line and its packages in memory, and
 * OnDataChanged redraws the two grids. Saving is left to CloseQuery, which first checks the
 * payment type, then copies the two header fields into the object.
 */
#include "module/invoice/dialogs/export/export_details_form.h"
#include "module/core/format/numbers.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/label_link.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

// The first column of each list must be the code column, because ShowNameOfCode searches by
// columns[0]. It reads ACIKLAMA by its fixed name, so each table needs that column too.
const TPickerDef TfrmAddCekiItem::PackageTypes{"PAKETMAS", {{"PAKET_KODU", "#23641"}, {"ACIKLAMA", "#509"}}, "#23642"},
    TfrmAddCekiItem::ContainerTypes{"IHRKONTEYNIRTIP", {{"TIP_KODU", "#23641"}, {"ACIKLAMA", "#509"}}, "#23643"},
    TfrmIhracatEfat::PaymentTypes{"IHRODEMETIP", {{"ODEMETIP", "#3824"}, {"ACIKLAMA", "#509"}}, "#4553"};

// False for a code that the list does not hold.
static bool ShowNameOfCode(const TPickerDef& list, const QString& code, TLabel& name)
{
    TXQuery q;
    // An empty code is unknown without asking the database.
    const bool known = !code.isEmpty()
        && q.RecSQL(
            Sql("SELECT ACIKLAMA FROM %1 WHERE %2 = %3", SqlPiece{list.table}, SqlPiece{list.columns[0].field}, code));
    // An unknown code clears the label, so the name of an earlier code does not stay beside it.
    name.SetCaption(known ? q.Fields(0).AsString() : QString());
    return known;
}

// Takes the most that the row may hold: what the line has left plus what the row already contains.
static QString TooMuchToPack(double open)
{
    return Msg(23644, "At most %1 of this line can be packed.").arg(FormatAmount(open));
}

// --- one package

TfrmAddCekiItem::TfrmAddCekiItem(
    TComponent* owner, TIhracatEfatObj& exportData, TIhracatCekiItem* changed, const TIhracatKalemItem& packed)
    : TKorForm(owner, "frmAddCekiItem", {.tag = 4376, .width = 560, .height = 230, .catalogue = 1}), data(exportData),
      item(changed), line(packed)
{
    LinkLabelOf(*txtPaketTipi, {1, 121}, "txtKod");
    LinkLabelOf(*txtKonteynirTip, {48, 17}, "txtKod");
    MakeCancelButton(*btnIptal);
}

void TfrmAddCekiItem::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    // A new package proposes everything the line still has open; a changed one starts from its own
    // quantity.
    txtmiktar->SetFloat(item ? item->Miktar : line.Miktar);
    if (!item)
        return;
    txtPaketTipi->SetText(item->PaketTip);
    txtPaketNo->SetText(item->PaketNo);
    txtKonteynirTip->SetText(item->KonteynerTip);
    txtKonteynirNo->SetText(item->KonteynerNo);
    // Called for their side effect, the names beside the codes. The results are not needed here.
    CodeFits(txtKonteynirTip);
    CodeFits(txtPaketTipi);
}

// A package needs its type; it need not stand in a container.
bool TfrmAddCekiItem::CodeFits(TKorEdit* field)
{
    // The lookup comes before the test for empty, so a container field that was emptied also loses
    // its old name before it is accepted.
    const bool fits = field == txtPaketTipi
        ? ShowNameOfCode(PackageTypes, field->Text(), *txtPaketTipiAck)
        : ShowNameOfCode(ContainerTypes, field->Text(), *txtKonteynirTipAck) || field->Text().isEmpty();
    if (!fits)
        FocusLater(field);
    return fits;
}

void TfrmAddCekiItem::CodeExit(TComponent* sender)
{
    // Somebody on the way to the cancel button is not held back by a wrong code.
    if (ActiveControl() != btnIptal)
        CodeFits(static_cast<TKorEdit*>(sender));
}

void TfrmAddCekiItem::btnTamamClick(TComponent*)
{
    // Stops at the first wrong field, and CodeFits has then already asked for the focus there.
    if (!CodeFits(txtPaketTipi) || !CodeFits(txtKonteynirTip))
        return;
    const double quantity = TextToFloat(txtmiktar->Text());
    if (quantity <= 0)
        return FocusLater(txtmiktar);
    // SetMiktar works on a row, so a new one must exist before its quantity can be tried. If the
    // quantity is refused, that row has to be taken out again below.
    TIhracatCekiItem& row = item ? *item : data.NewCekiItem(line);
    if (!data.SetMiktar(row, quantity)) {
        // Worked out before the removal, while row still refers to an existing item. With 30 open
        // on the line and 20 in this package, the message names 50.
        const double most = line.Miktar + row.Miktar;
        if (!item)
            data.RemoveCekiItem(row);
        ShowMessageDialog(TooMuchToPack(most), mkNotice);
        return FocusLater(txtmiktar);
    }
    row.PaketTip = txtPaketTipi->Text();
    // An empty package number is stored as "0", while an empty container number stays empty.
    row.PaketNo = txtPaketNo->Text().isEmpty() ? "0" : txtPaketNo->Text();
    row.KonteynerTip = txtKonteynirTip->Text();
    row.KonteynerNo = txtKonteynirNo->Text();
    // Comes after the texts are filled in, so that the grids are redrawn with the complete row.
    data.OnDataChanged();
    ModalResult = mrOk;
}

// --- the document

TfrmIhracatEfat::TfrmIhracatEfat(TComponent* owner, TGnlFat& document)
    : TKorForm(owner, "frmIhracatEfat", {.tag = 4499, .width = 1140, .height = 600, .catalogue = 1}), data(document)
{
    LinkLabelOf(*txtOdemeTipi, {1, 122}, "ODEMETIP");
    lblNot->SetFontColor(clHighlight);
    cboNakliyeTipi->SetStyle(csDropDownList);
    // Item index, value and text number run in step: mode 3 has text 4503 and value "3".
    // FormCreate uses the mode directly as the index, so the order must stay.
    for (int mode = 0; mode <= 9; mode++) {
        cboNakliyeTipi->Items.Add(InvoiceText(4500 + mode));
        cboNakliyeTipi->Values.Add(QString::number(mode));
    }
    MakeCancelButton(*btnKapat);
}

void TfrmIhracatEfat::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    txtOdemeTipi->SetText(QString::number(data.OdemeTipi));
    ShowNameOfCode(PaymentTypes, txtOdemeTipi->Text(), *txtOdemeTipiAck);
    // Text that is no number gives 0 and 12 becomes 9, so one of the ten items is selected
    // whatever was stored.
    cboNakliyeTipi->SetItemIndex(std::clamp(data.NakliyeTipi.toInt(), 0, 9));
    cxgridKalemList->BindToList(data.KalemItemList);
    cxgridKalemList->FocusGridRow(0);
    cxgridCekiList->BindToList(data.CekiItemList);
    cxgridCekiList->OnValidate = Method(this, &TfrmIhracatEfat::QuantityTyped);
    data.OnDataChanged = Method(this, &TfrmIhracatEfat::GridleriYenile);
}

void TfrmIhracatEfat::GridleriYenile()
{
    // Both are redrawn because packing changes the open quantity above as well as the rows below.
    cxgridKalemList->ApplyChanges();
    cxgridCekiList->ApplyChanges();
}

// Writes a code back as a plain number before looking it up, so "05" is searched as "5". Empty
// text and "0" pass as no payment type; another unknown code takes the focus back and gives false.
bool TfrmIhracatEfat::OdemeTipiKontrol()
{
    const QString typed = txtOdemeTipi->Text().trimmed();
    const int code = StrToIntNoSeparators(typed);
    if (code)
        txtOdemeTipi->SetText(QString::number(code));
    if (ShowNameOfCode(PaymentTypes, txtOdemeTipi->Text(), *txtOdemeTipiAck) || typed.isEmpty() || typed == "0")
        return true;
    FocusLater(txtOdemeTipi);
    return false;
}

void TfrmIhracatEfat::PackLine(TComponent*)
{
    const auto* line = cxgridKalemList->GetItem<TIhracatKalemItem>(cxgridKalemList->FocusedRecord());
    if (!OdemeTipiKontrol() || !line)
        return;
    // The order decides which message appears. A line with nothing left to pack matches none of
    // the cases, and the click then does nothing.
    if (line->Gtip.isEmpty())
        ShowMessageDialog(Msg(4554, "A line without a customs tariff code"), mkNotice);
    else if (line->KalemInckeyno <= 0)
        ShowMessageDialog(Msg(5796, "Save the line and try again."), mkNotice);
    else if (line->Miktar > 0)
        ShowModalForm<TfrmAddCekiItem>(this, data, nullptr, *line);
}

void TfrmIhracatEfat::ChangePackage(TComponent*)
{
    // The form needs the source line as well, since its open quantity limits how far the package
    // can grow.
    if (auto* item = cxgridCekiList->GetItem<TIhracatCekiItem>(cxgridCekiList->FocusedRecord()))
        ShowModalForm<TfrmAddCekiItem>(this, data, item, *data.LineOf(*item));
}

void TfrmIhracatEfat::SeileniSil1Click(TComponent*)
{
    if (auto* item = cxgridCekiList->GetItem<TIhracatCekiItem>(cxgridCekiList->FocusedRecord()))
        data.RemoveCekiItem(*item);
}

void TfrmIhracatEfat::QuantityTyped(TComponent*, int record, TGridCol*, QVariant& value)
{
    TIhracatCekiItem& item = *cxgridCekiList->GetItem<TIhracatCekiItem>(record);
    // The typed value is applied by SetMiktar itself. The limit in the warning is calculated as in
    // the package window.
    if (!data.SetMiktar(item, value.toDouble()))
        RaiseWarning(TooMuchToPack(data.LineOf(item)->Miktar + item.Miktar));
}

// False keeps the window open. The questions come before the copying, so a close that is refused
// there leaves payment type and transport mode in data as they were.
bool TfrmIhracatEfat::CloseQuery()
{
    if (!TKorForm::CloseQuery() || !OdemeTipiKontrol())
        return false;
    if (data.CekiItemList.empty() && ShowMessageDialog(Msg(4510, "The packing list is empty."), mkYesNo) != mrYes)
        return false;
    data.OdemeTipi = StrToIntNoSeparators(txtOdemeTipi->Text());
    data.NakliyeTipi = cboNakliyeTipi->Value();
    return Save();
}

// The window has no other way out, so a failure offers one.
bool TfrmIhracatEfat::Save()
{
    try {
        data.SaveAndUpdate();
        return true;
    } catch (const std::runtime_error& error) {
        // The inner brackets are needed: error.what() + '\n' alone would move a char pointer by
        // ten places instead of joining texts. Only a yes lets the window close with the changes
        // lost.
        return ShowMessageDialog(error.what() + ('\n' + Msg(23645, "Close without saving?")), mkYesNoLoss) == mrYes;
    }
}

static const TScreenEntry exportDetailsScreen{TDocScreen::CustomsDetails,
    [](const TScreenCall& call) { return ShowModalForm<TfrmIhracatEfat>(call.owner, call.document) == mrOk; }};
