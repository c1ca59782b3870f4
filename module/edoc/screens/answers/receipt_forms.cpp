/*
 * Asks the user how a received e-waybill is answered and puts the reply into the answer object.
 * AskReceiptAnswer first obtains a number, then chooses by FRed: a partial answer opens the line
 * form, which writes into the object itself, and any other opens the short form, whose results are
 * copied after OK. In the line form the grid cells hold the quantities as text until OK, when
 * TypedLines turns them back into answer lines. The last form is independent of these and only
 * returns which quantities a purchase waybill takes.
 */
#include "module/edoc/screens/answers/receipt_forms.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

// ---- The number of an answer

// Empty: the company has no series for answers.
static QString NextReceiptNumber(const QString& waybillNumber)
{
    // number stays empty when there is no series, because the second call is then skipped;
    // AskReceiptAnswer relies on that.
    QString series, number;
    GetEIrsYanitSeri(series);
    if (!series.isEmpty())
        GetEIrsYanitNo(series, true, waybillNumber, number);
    return number;
}

static bool AcceptReceiptNumber(TKorEdit& field)
{
    const QString number = field.Text().trimmed();
    // The first fault found is the one reported, and later checks do not run. An empty number is
    // thus never looked up among the used ones.
    const QString fault = number.isEmpty() ? Msg(4844, "The answer needs a number.")
        : EfatYanitVar(number)             ? Msg(4843, "This number has been used for another answer.")
        : !IsEIrsYanitSeri(number)         ? Msg(4842, "This series is not for answers.")
                                           : QString();
    if (fault.isEmpty())
        return true;
    ShowMessageDialog(fault, mkNotice);
    field.SetFocus();
    return false;
}

// ---- The whole waybill

TfrmIrsRedKabulAcik::TfrmIrsRedKabulAcik(
    TComponent* owner, const QString& caption, const QString& description, const QString& proposedNumber)
    : TKorForm(owner, "frmIrsRedKabulAcik", {.border = bsDialog, .catalogue = 1})
{
    Position = poMainFormCenter;
    SetCaption(caption.isEmpty() ? Msg(509, "Description") : caption);
    MakeCancelButton(*btnIptal);
    edtYanitNo->SetText(proposedNumber);
    memRedKabul->SetHeight(110);
    memRedKabul->SetText(description);
}

void TfrmIrsRedKabulAcik::btnTamamClick(TComponent*)
{
    if (!AcceptReceiptNumber(*edtYanitNo))
        return;
    RedKabulAcik = memRedKabul->Text();
    // Trimmed in the same way as in AcceptReceiptNumber, so the number stored is exactly the one
    // that was checked.
    YanitId = edtYanitNo->Text().trimmed();
    ModalResult = mrOk;
}

// ---- Line by line

TfrmIrsRedKabulParcali::TfrmIrsRedKabulParcali(
    TComponent* owner, TEIrsaliyeYanitObj& answer, const QString& proposedNumber)
    : TKorForm(owner, "frmIrsRedKabulParcali",
        {.tag = 31618, .width = 1320, .height = 560, .border = bsDialog, .catalogue = 1}),
      FYanitObj(answer)
{
    Position = poMainFormCenter;
    MakeCancelButton(*btnIptal);
    new TTypedFields(*this);
    edtIrsaliyeNo->SetText(answer.FIrsaliyeNo);
    // A sender without a VKN is shown by the TCKN.
    edtGonderenVKN->SetText(answer.FGonderenVKN.isEmpty() ? answer.FGonderenTCKN : answer.FGonderenVKN);
    edtGonderenUnvan->SetText(answer.FGonderenUnvan);
    // Read once, so that the day and the time of the answer belong to the same moment even around
    // midnight.
    const QDateTime now = QDateTime::currentDateTime();
    const std::tuple<TKorMaskEdit*, TDateTimePicker*, QDateTime> times[] = {
        {edtTarih, edtSaat, answer.FIrsaliyeTarih}, {edtYanitTarih, edtYanitSaat, now}};
    for (const auto& [day, time, value] : times) {
        day->SetEditMask(GetDateEditMask());
        day->SetDate(value.date().startOfDay());
        time->SetKind(dtkTime);
        time->SetDateTime(value);
    }
    // The waybill's own data is only for reading; the fields of the answer are in another group
    // and stay open.
    for (TControl* shown : grpIrsaliye->Controls())
        shown->SetEnabled(false);
    edtYanitNo->SetText(proposedNumber);
    ShowLines();
}

void TfrmIrsRedKabulParcali::ShowLines()
{
    TKorCompGrid& grid = *ncgKalem;
    // The order must be that of TColumn, since cells are later addressed by those numbers. A
    // column without an editor cannot be changed by the user.
    const struct {
        QString title;
        int width;
        TWinControl* editor = nullptr;
    } columns[] = {{Msg(5009, "Line"), 70}, {Msg(1575, "Stock name"), 170}, {Msg(4796, "Waybill quantity"), 118},
        {Msg(4797, "Unit"), 72}, {Msg(4798, "Refused quantity"), 100, edtRejectMiktar}, {Msg(4799, "Unit"), 72},
        {Msg(4800, "Missing quantity"), 106, edtShortMiktar}, {Msg(4799, "Unit"), 72},
        {Msg(4801, "Surplus quantity"), 106, edtOverMiktar}, {Msg(4799, "Unit"), 72},
        {Msg(4802, "Received quantity"), 110, edtReceivedMiktar}, {Msg(4799, "Unit"), 72},
        {Msg(509, "Description"), 150, edtDescription}};
    grid.SetColWidths(0, -1);
    for (const auto& [title, width, editor] : columns) {
        // The count is taken before the column is added, so count + 1 is the number of the new
        // one: with two columns present it is 3, which is cQuantity. That column has no editor but
        // is still aligned as a number.
        const bool isNumber = (editor && editor != edtDescription) || grid.StrColumnCount() + 1 == cQuantity;
        grid.AddColumn(title, width, isNumber ? taRightJustify : taLeftJustify).ColEnabled = editor != nullptr;
        if (!editor)
            continue;
        editor->SetVisible(false);
        // SetColumnControl counts columns from zero, while SetCells and TColumn count from one.
        grid.SetColumnControl(grid.StrColumnCount() - 1, editor);
    }
    grid.OnGetDataValue = Method(this, &TfrmIrsRedKabulParcali::ncgKalemGetDataValue);
    grid.OnSetDataValue = Method(this, &TfrmIrsRedKabulParcali::ncgKalemSetDataValue);

    grid.SetDataRowCount(int(FYanitObj.FKalemList.size()));
    // Data rows begin at 1, so list element 0 is shown in row 1.
    for (int row = 1; const TEIrsaliyeYanitKalemObj& line : FYanitObj.FKalemList) {
        const QString quantity = FormatAmount(line.FIrsaliyeMiktar), &unit = line.FIrsaliyeOlcuBr;
        // The starting point is that everything arrived: a line of 10 shows 0 refused, 0 missing,
        // 0 surplus and 10 received. The texts follow the order of TColumn.
        const QStringList cells{QString::number(line.FSiraNo), line.FStokAdi, quantity, unit, "0", unit, "0", unit, "0",
            unit, quantity, unit, QString()};
        for (int column = 0; const QString& text : cells)
            grid.SetCells(++column, row, text);
        row++;
    }
}

void TfrmIrsRedKabulParcali::ncgKalemGetDataValue(TComponent*, int col, int, const QString& text)
{
    // The cast holds because ShowLines attaches nothing but TKorEdit editors.
    static_cast<TKorEdit*>(ncgKalem->FindColumnControl(col))->SetText(text);
}

// What is refused or missing was not received. A received quantity that somebody has typed stays.
void TfrmIrsRedKabulParcali::ncgKalemSetDataValue(TComponent*, int col, int row, QString& text)
{
    // Only the text parameter changes here; the cell itself still has its old value, which the
    // calculation below depends on.
    text = static_cast<TKorEdit*>(ncgKalem->FindColumnControl(col))->Text();
    if (col != cRejected && col != cShort)
        return;
    const auto at = [&](int column) { return ParseAmount(ncgKalem->Cells(column, row)); };
    // What would have been received under the old figures. With 10 on the waybill and refused
    // going from 0 to 3, this is 10; if the received cell also says 10, it becomes 10 + 0 - 3 = 7.
    // If missing then goes from 0 to 2, this is 7 and received becomes 5. Had the user typed 6
    // there, the comparison would fail and the 6 would stay.
    const double before = at(cQuantity) - at(cRejected) - at(cShort);
    // Compared as formatted text, so tiny rounding differences between doubles do not make a
    // calculated value look like a typed one.
    if (ncgKalem->Cells(cReceived, row) == FormatAmount(before))
        ncgKalem->SetCells(cReceived, row, FormatAmount(before + at(col) - ParseAmount(text)));
}

double TfrmIrsRedKabulParcali::QuantityAt(int column, int row) const
{
    const double quantity = TextToFloat(ncgKalem->Cells(column, row));
    // Zero is accepted. The row number in the message is also the position of the line in the
    // list, counted from one.
    if (quantity < 0)
        RaiseWarning(Msg(31633, "The quantity in line %1 cannot be below zero.").arg(row));
    return quantity;
}

std::vector<TEIrsaliyeYanitKalemObj> TfrmIrsRedKabulParcali::TypedLines() const
{
    // Works on a copy, so a bad quantity in a later line leaves the answer as it was. Row n of the
    // grid must still belong to element n - 1.
    std::vector<TEIrsaliyeYanitKalemObj> lines = FYanitObj.FKalemList;
    for (int row = 0; TEIrsaliyeYanitKalemObj & line : lines) {
        row++;
        line.FReceivedQuantity = QuantityAt(cReceived, row);
        line.FRejectedQuantity = QuantityAt(cRejected, row);
        line.FShortQuantity = QuantityAt(cShort, row);
        line.FOverSupplyQuantity = QuantityAt(cOver, row);
        // The unit columns cannot be edited, so all four quantities carry the unit of the waybill
        // line.
        line.FReceivedQuantityOlcuBr = line.FRejectedQuantityOlcuBr = line.FShortQuantityOlcuBr =
            line.FOverSupplayQuantityOlcuBr = line.FIrsaliyeOlcuBr;
        line.FKalemAciklama = ncgKalem->Cells(cDescription, row);
        // Comes last because the state is derived from the line, whose quantities must already be
        // filled in.
        line.FDurum = ReceiptLineState(line);
    }
    return lines;
}

void TfrmIrsRedKabulParcali::btnTamamClick(TComponent*)
{
    // Has to come before the cells are read: an editor still open may hold text that has not
    // reached its cell.
    ncgKalem->ClearActiveControl();
    if (!AcceptReceiptNumber(*edtYanitNo))
        return;
    const QDateTime day = edtYanitTarih->Date();
    if (!day.isValid())
        return FocusLater(edtYanitTarih);
    // This is the step that can raise, so it precedes the other assignments; on a bad quantity
    // nothing in the answer has changed and the form stays open.
    FYanitObj.FKalemList = TypedLines();
    FYanitObj.FYanitTarih = QDateTime(day.date(), edtYanitSaat->Time());
    FYanitObj.FYanitNo = edtYanitNo->Text().trimmed();
    // Names are appended to the note already there, and an empty one adds nothing. With an empty
    // note and the names A and B the result is " Teslim Eden:A Teslim Alan:B".
    for (const auto& [person, title] :
        {std::pair{edtTeslimEden.get(), " Teslim Eden:"}, {edtTeslimAlan.get(), " Teslim Alan:"}})
        if (const QString name = person->Text().trimmed(); !name.isEmpty())
            FYanitObj.FUstAciklama += title + name;
    ModalResult = mrOk;
}

// ---- Both, for those who answer

bool AskReceiptAnswer(TComponent* owner, TEIrsaliyeYanitObj& answer)
{
    // Obtained before a form opens, so nobody fills one in that could not be numbered. It is only
    // a proposal: the user may change it, and it is checked on OK.
    const QString number = NextReceiptNumber(answer.FIrsaliyeNo);
    if (number.isEmpty()) {
        ShowMessageDialog(Msg(4841, "There is no series for answers to e-waybills."), mkNotice);
        return false;
    }
    // The line form has already written into the answer by the time it returns OK, so nothing is
    // copied here.
    if (answer.FRed == fgParcali)
        return NewDialog<TfrmIrsRedKabulParcali>(owner, answer, number)->ShowModal() == mrOk;

    const bool refuses = answer.FRed == fgRed;
    // Kept in a variable because its results are read after it has closed.
    const auto form = NewDialog<TfrmIrsRedKabulAcik>(owner,
        refuses ? Msg(4735, "Reason for refusing") : Msg(4736, "Note on accepting"),
        refuses ? Msg(4856, "All goods were refused.") : Msg(4857, "All goods were accepted."), number);
    if (form->ShowModal() != mrOk)
        return false;
    // Replaces the note, unlike the line form, which adds to it. After a cancel this is not
    // reached and the answer is unchanged.
    answer.FUstAciklama = form->RedKabulAcik;
    answer.FYanitNo = form->YanitId;
    return true;
}

// ---- The quantities of the purchase waybill

TfrmEirsmikPol::TfrmEirsmikPol(TComponent* owner)
    : TKorForm(owner, "frmEirsmikPol", {.tag = 31619, .border = bsDialog, .catalogue = 1})
{
    Position = poMainFormCenter;
    MakeCancelButton(*btnIptal);
    cmbMiktarPol->SetStyle(csDropDownList);
    // The position in the list is the value returned: 0 for the waybill, 1 for accepted, 2 for
    // accepted and surplus. The order therefore has to follow TEirsMiktarFlag.
    cmbMiktarPol->Items.AddStrings({Msg(5775, "Quantities of the waybill"), Msg(5776, "Accepted quantities"),
        Msg(5777, "Accepted and surplus quantities")});
    cmbMiktarPol->SetItemIndex(0);
}

void TfrmEirsmikPol::btnTamamClick(TComponent*)
{
    // With nothing selected the index is -1, which becomes 0, the quantities of the waybill.
    SelectedMiktar = std::max(cmbMiktarPol->ItemIndex(), 0);
    ModalResult = mrOk;
}
