/*
 * Collects the serials of one document line, with or without a window, and hands them back to the
 * caller. OpenSerialEntry builds a TSeriGirisi from the line and its list, PrepareSerials fills in
 * what can be known beforehand, and TSeriFrm lets the user work on it. The truth lies in
 * entry.Rows: grid row n shows Rows[n-1], and an empty row below takes a new serial. A typed cell
 * is stored through cgSeriSetDataValue and Store, then CellDone moves on or closes, and CloseQuery
 * has the last word.
 */
#include "module/stock/dialogs/serial_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/stock/dialogs/list_window.h"
#include "module/ui/framework/neighbours.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

// Automatic single serials follow the quantity of their line: the user can neither add nor delete them.
static TSeriRed PrepareSerials(TSeriGirisi& entry, const TSeriAcilisi& how)
{
    const TSeriKalemi& line = entry.line;
    if (entry.Automatic() && line.Inckeyno2 < 1) {
        // Single serials are generated at each opening, so that they match the line's present
        // quantity. Others are kept once there are any.
        if (entry.Rows.empty() || entry.card.single)
            entry.Generate(how.AdvanceCounter);
        return {};
    }
    // A scanned barcode only starts an empty list; it adds nothing to serials that are already
    // there.
    if (!entry.Rows.empty() || how.BarkodSeriNo.isEmpty())
        return {};
    // A single serial stands for 1, even on a line of 5. Otherwise the serial takes the whole
    // line, or 1 while the line has no quantity.
    const double quantity = entry.card.single || line.Miktar == 0 ? 1 : line.Miktar;
    return entry.Add({SerialRecordFromBarcode(how.BarkodSeriNo, line.StokKodu, quantity)}).front();
}

double OpenSerialEntry(const TSeriKalemi& line, TSeriListesi& serials, const TSeriAcilisi& how)
{
    TSeriGirisi entry(line, serials);
    // Viewing must not generate or add anything.
    const TSeriRed refusal = how.ViewOnly ? TSeriRed() : PrepareSerials(entry, how);
    if (how.Show) {
        const TStockWindow<TSeriFrm> window(TForm::New<TSeriFrm>(entry, how));
        // With a window the refusal is only shown, so that the user can put it right there;
        // without one it is raised.
        window->lblUyari->SetCaption(refusal.text);
        window->ShowModal();
    } else if (refusal)
        RaiseWarning(refusal.text);
    // Only the filled rows go back, so a half-typed one is dropped. After viewing, the caller's
    // list is not assigned.
    if (!how.ViewOnly)
        serials = entry.Filled();
    // A line without a quantity takes the total of its serials.
    return line.Miktar == 0 ? entry.Entered() : line.Miktar;
}

// The order has to match the column constants and the texts in ShowRow. A column without a member
// pointer needs its own case in Store, because the default there writes through the pointer.
std::vector<TSerialColumn> SerialColumns()
{
    return {{Msg(-1995, "Details"), 58, ssAlways, nullptr, nullptr},
        {Msg(4, 696, "Prefix"), 52, ssAlways, nullptr, nullptr},
        {Msg(4, 1003, "Serial no"), 160, ssAlways, &TSeri_Rec::SeriNo, "SeriNo"},
        {Msg(4, 2347, "Serial no 2"), 100, ssAlways, &TSeri_Rec::SeriAcik, "SeriNo2"},
        {Msg(4, 2901, "Serial no 3"), 100, ssSeriNo3, &TSeri_Rec::SeriNo3, "SeriNo3"},
        {Msg(4, 2902, "Serial no 4"), 100, ssSeriNo4, &TSeri_Rec::SeriNo4, "SeriNo4"},
        {Msg(4, 599, "Quantity"), 84, ssAlways, nullptr, "Miktar"},
        {Msg(-6021, "Quantity 2"), 84, ssMiktar2, nullptr, "Miktar2"},
        {Msg(-1350, "Note 1"), 110, ssAlways, &TSeri_Rec::SeriAciklama1, "Aciklama1"},
        {Msg(-1351, "Note 2"), 110, ssAlways, &TSeri_Rec::SeriAciklama2, "Aciklama2"},
        {Msg(-5114, "Note 3"), 110, ssAciklama4, &TSeri_Rec::Aciklama4, "Aciklama3"},
        {Msg(4, 2903, "Note 4"), 110, ssAciklama5, &TSeri_Rec::Aciklama5, "Aciklama4"},
        {Msg(4, 2900, "Expiry date"), 146, ssSKT, nullptr, "SKT"},
        {Msg(4, 529, "Barcode"), 130, ssBarkod, &TSeri_Rec::Barkod, "Barkod"}};
}

TSeriFrm::TSeriFrm(TSeriGirisi& serials, const TSeriAcilisi& opening)
    : TKorForm(nullptr, "SeriFrm",
        {.tag = opening.Caption.isEmpty() ? 24011 : 0, .width = 1000, .height = 480, .catalogue = 1}),
      entry(serials), how(opening)
{
    Position = poMainFormCenter;
    KeyPreview = true;
    SetCaption(how.Caption);
    // ShowTotals fills these three by their index; the stock code stands in the fourth.
    for (int i = 0; i < 3; i++)
        sbInfo->AddPanel(230).SetAlignment(taRightJustify);
    sbInfo->AddPanel(10).SetText(entry.line.StokKodu);
    KapatBtn->SetCaption(Msg(-44, "&OK"));
    lblUyari->SetFontColor(clRed);
    lblUyari->SetLayout(tlCenter);
    memoUsedSerials->SetReadOnly(true);
    tsSerialUsed->SetTabVisible(false);
    tsOtoSeri->SetTabVisible(!how.ViewOnly && !entry.Automatic());
    tsSeri->SetTabVisible(!entry.Automatic());
    SeriSheet->SetActivePage(tsSeri);
    // The rows come last, since they are written into the columns that SetUpGrid adds.
    SetUpGrid();
    SetUpTools();
    ShowRows();
}

void TExpiryEdit::DoExit()
{
    std::optional<QDateTime> date;
    // Tries the typed text against today, then a month and a year later, and stops at the first
    // date not before the line's. With a line of 20 May, a completion to 10 May is passed over and
    // one to 10 June is taken. If none is late enough the last one stays. Text that gives no date
    // ends the search at once and sets nothing.
    for (const QDateTime& from : {Today(), Today().addMonths(1), Today().addYears(1)})
        if (date = CompleteDate(EditText(), from); !date || date->date() >= Came.date())
            break;
    if (date)
        SetDate(*date);
    TKorMaskEdit::DoExit();
}

void TSeriFrm::SetUpGrid()
{
    cgSeri->SetFixedCols(0);
    cgSeri->SetColCount(1);
    KorMaskEdit->SetEditMask(GetDateEditMask());
    KorMaskEdit->Came = entry.line.Tarih;
    for (int col = 0; const TSerialColumn& each : SerialColumns()) {
        const bool number = col == cQuantity || col == cQuantity2;
        // A field not in use is hidden and not left out, so that the index of each column stays
        // equal to its constant.
        cgSeri->AddColumn(each.title, each.width, number ? taRightJustify : taLeftJustify)
            .SetColVisible(SerialFieldInUse(each.field));
        // Columns of a kind share one editor, which is why a cell's text is loaded into it each
        // time.
        if (col == cExpiry)
            cgSeri->SetColumnControl(col, KorMaskEdit);
        else if (col != cDetail)
            cgSeri->SetColumnControl(col, number ? neDblField : neStrField);
        col++;
    }
    cgSeri->StrColumns(cDetail).ColEnabled = false;
    cgSeri->StrColumns(cPrefix).ColEnabled = entry.card.prefixEditable;
    cgSeri->OnCheckDataValue = Method(this, &TSeriFrm::cgSeriCheckDataValue);
    cgSeri->OnGetDataValue = Method(this, &TSeriFrm::cgSeriGetDataValue);
    cgSeri->OnSetDataValue = Method(this, &TSeriFrm::cgSeriSetDataValue);
    cgSeri->OnCellDone = Method(this, &TSeriFrm::CellDone);
    cgSeri->OnCellLook = Method(this, &TSeriFrm::cgSeriLook);
    cgSeri->OnKeyDown = Method(this, &TSeriFrm::cgSeriKeyDown);
    cgSeri->Rare().OnMouseUp = Method(this, &TSeriFrm::cgSeriMouseUp);
    cgSeri->SetPopupMenu(mnGrid.get());
}

void TSeriFrm::SetUpTools()
{
    tbYeniSatir->SetCaption(Msg(4, 2410, "New row"));
    tbSatirSil->SetCaption(Msg(4, 2411, "Delete row"));
    tbYapistir->SetCaption(Msg(4, 2413, "Paste"));
    tbSeriRehber->SetCaption(Msg(4, 2409, "Pick serials"));
    tbUretimSeriRehber->SetCaption(Msg(4, 2412, "Production tree"));
    tbFIFOSeri->SetCaption(Msg(4, 2416, "Pick by FIFO"));
    tbMenu->SetShowCaptions(true);
    tbMenu->SetEnabled(!RowsAreFixed());
    const bool dates = SerialFieldInUse(ssSKT);
    // FIFO needs the quantity of the line to know how much to pick, FEFO needs expiry dates.
    tbFIFOSeri->SetEnabled(entry.Outgoing() && entry.card.atReceipt && entry.line.Miktar > 0);
    tbFEFOSeri->SetEnabled(entry.Outgoing() && dates);
    tbSKTGuncelle->SetEnabled(dates && !entry.ExpiryIsFixed());
    btnSKTGuncelle->Visible = dates;
    // This button asks for ViewOnly itself, in addition to the state of its counterpart in the
    // menu.
    btnSKTGuncelle->Enabled = tbSKTGuncelle->Enabled() && !how.ViewOnly;
    if (!RowsAreFixed())
        SetAcceptDroppedFiles(1);
}

void TSeriFrm::DoShow()
{
    TKorForm::DoShow();
    cgSeri->SelectAndFocusCell(1, FirstColumn());
}

// ---- Showing

TSeri_Rec* TSeriFrm::RowAt(int gridRow)
{
    // Null for the heading and for the empty row at the end, which callers read as "a new serial".
    // The pointer holds only until a row is added or removed.
    return gridRow >= 1 && gridRow <= std::ssize(entry.Rows) ? &entry.Rows[size_t(gridRow - 1)] : nullptr;
}

void TSeriFrm::ShowRow(int gridRow)
{
    const TSeri_Rec* row = RowAt(gridRow);
    if (!row)
        return cgSeri->ClearRow(gridRow);
    const auto number = [&](double value) { return FormatNDSValue(value, entry.decimals); };
    // The texts follow SerialColumns, with the hidden columns included. The dots mark a row whose
    // details can be opened with a click, so they need a serial number.
    cgSeri->SetRows(gridRow,
        {row->SeriNo.isEmpty() ? "" : ".....", entry.card.prefix, row->SeriNo, row->SeriAcik, row->SeriNo3,
            row->SeriNo4, number(row->Miktar), number(row->Miktar2), row->SeriAciklama1, row->SeriAciklama2,
            row->Aciklama4, row->Aciklama5, IsZeroDate(row->SKT) ? QString() : DateText(row->SKT), row->Barkod});
}

void TSeriFrm::ShowRows()
{
    // Three serials give four rows, the last one for typing, or three when the rows are fixed. The
    // grid keeps at least one.
    cgSeri->SetDataRowCount(std::max(int(entry.Rows.size()) + !RowsAreFixed(), 1));
    for (int row = 1; row < cgSeri->RowCount(); row++)
        ShowRow(row);
    ShowTotals();
}

void TSeriFrm::ShowTotals()
{
    const auto show = [&](int panel, const QString& title, double value) {
        sbInfo->SetPanel(panel, title + ": " + FormatNDSValue(value, entry.decimals));
    };
    show(0, Msg(4, 2408, "Quantity of the line"), entry.line.Miktar);
    show(1, Msg(4, 2407, "Entered"), entry.Entered());
    // Rounded, so that no trace of the subtraction shows as a remainder. Below 0 means that more
    // was entered than the line has.
    show(
        2, Msg(4, 767, "Remaining"), RoundToDecimals((long double)entry.line.Miktar - entry.Entered(), entry.decimals));
}

void TSeriFrm::cgSeriLook(int col, int row, TCellLook& look)
{
    if (row < 1)
        return;
    const TSeri_Rec* serial = RowAt(row);
    look.bold = true;
    look.grey = col == cPrefix && !entry.card.prefixEditable;
    // Red marks a serial number whose row does not yet count as filled. The details column keeps
    // its blue even then.
    if (col == cDetail)
        look.color = clBlue;
    else if (serial && !serial->SeriNo.isEmpty() && !entry.IsFilledRow(*serial))
        look.color = clRed;
}

// Whoever scans is not stopped by a box: the reason stands below the grid.
void TSeriFrm::Tell(const TSeriRed& refusal, bool aloud)
{
    // An empty refusal clears the text of the one before.
    lblUyari->SetCaption(refusal.text);
    if (refusal && aloud)
        ShowMessageDialog(refusal.text, mkNotice);
}

void TSeriFrm::TellLeftOut(const std::vector<TSeriRed>& answers)
{
    const auto refused = [](const TSeriRed& answer) { return bool(answer); };
    // However many rows were refused, the message gets their count and the reason of the first.
    // When none was, the label stays as it is.
    if (const auto first = std::ranges::find_if(answers, refused); first != answers.end())
        Tell({Msg(24025, "%1 rows were left out")
                     .arg(QString::number(std::ranges::count_if(answers, refused)), first->text)},
            false);
}

// ---- Typing

bool TSeriFrm::MayEnter(int col, int row)
{
    // Fixed rows of incoming goods can still be completed, for instance with a note, but not added
    // to; those of outgoing goods are closed altogether.
    if (how.ViewOnly || (RowsAreFixed() && (entry.Outgoing() || !RowAt(row))) || !cgSeri->StrColumns(col).ColVisible())
        return false;
    switch (col) {
    case cDetail: return false;
    case cPrefix: return entry.card.prefixEditable;
    case cQuantity: return !entry.card.single;
    // A row that does not exist yet has no index to ask the entry about, so its cell is open.
    case cExpiry: return !RowAt(row) || entry.MayEnterExpiry(row - 1);
    case cBarcode: return !RowAt(row) || entry.MayEnterBarcode(row - 1);
    default: return true;
    }
}

void TSeriFrm::cgSeriGetDataValue(TComponent*, int col, int, const QString& text)
{
    // The cast relies on SetUpGrid having given the column a text editor; the details column has
    // none and is never entered.
    auto* editor = static_cast<TTextControl*>(cgSeri->FindColumnControl(col));
    editor->SetText(text);
    editor->SelectAll();
}

// A serial has one date: another one than its other movements have is for all of them, or for none.
void TSeriFrm::StoreExpiry(TSeri_Rec& row, const QDateTime& date)
{
    // The same day again changes nothing and asks nothing.
    if (date.date() == row.SKT.date())
        return;
    const QDateTime known = row.SeriNo.isEmpty() ? QDateTime() : entry.KnownExpiry(row.SeriNo);
    // The row keeps its date here; ChangeExpiry deals with the serial as a whole. An emptied date
    // is ignored, since the other movements still have theirs.
    if (!IsZeroDate(known) && date.date() != known.date()) {
        if (!IsZeroDate(date))
            ChangeExpiry(row.SeriNo, date);
        return;
    }
    // Only incoming goods are questioned, and only when the date lies before the day of the line.
    // After a No the old date stays, and expiryRefused tells CellDone to remain in the cell.
    const bool expired = !entry.Outgoing() && !IsZeroDate(date) && date.date() < entry.line.Tarih.date();
    expiryRefused = expired
        && ShowMessageDialog(Msg(24062, "The expiry date %1 lies before").arg(DateText(date)), mkYesNoLoss) != mrYes;
    if (!expiryRefused)
        row.SKT = date;
}

TSeriRed TSeriFrm::Store(int col, int index)
{
    TSeri_Rec& row = entry.Rows[size_t(index)];
    const QString text = neStrField->Text().trimmed();
    switch (col) {
    case cPrefix: return text.isEmpty() ? TSeriRed() : entry.FillAutoSerial(index, text);
    // An unchanged serial in a filled row is not checked again. In an unfilled row it is, because
    // the first attempt may have been refused.
    case cSerial: return text == row.SeriNo && entry.IsFilledRow(row) ? TSeriRed() : entry.SetSerial(index, text);
    case cSecond: return entry.SetSecondSerial(index, text);
    case cQuantity: return entry.SetQuantity(index, neDblField->AsFloat());
    // The sign is dropped: -3 is stored as 3.
    case cQuantity2: row.Miktar2 = std::abs(neDblField->AsFloat()); return {};
    case cExpiry: StoreExpiry(row, KorMaskEdit->Date()); return {};
    default: row.*SerialColumns()[size_t(col)].text = text; return {};
    }
}

void TSeriFrm::cgSeriSetDataValue(TComponent*, int col, int row, QString& text)
{
    // Typing in the empty row creates its record first, since Store needs one, and the grid gets a
    // new empty row below.
    if (!RowAt(row)) {
        entry.Rows.emplace_back();
        cgSeri->AddNewLine();
    }
    const TSeriRed refusal = Store(col, row - 1);
    ShowRow(row);
    ShowTotals();
    // The grid gets back what is stored, not what was typed, so a refused value does not stay on
    // the screen.
    text = cgSeri->Cells(col, row);
    // A shortage opens a box, except in the serial column, where scanning must go on.
    Tell(refusal, refusal.shortage && col != cSerial);
}

static const TSpecialParam serialsStayOpen{
    "FATURA", "SERIOTOKAPATMA", 43833, "The window of serial numbers does not close by itself when they"};

void TSeriFrm::CellDone(int col, int row)
{
    const TSeri_Rec* serial = RowAt(row);
    const bool filled = serial && entry.IsFilledRow(*serial);
    if (col == cSerial && entry.card.single) {  // one scan after the other; a refused one is typed over
        // "filled" adds one row: after a good scan in row 4 the cursor goes to row 5, after a
        // refused one it stays in 4.
        cgSeri->MoveTo(cSerial, row + filled);
        return;
    }
    // The flag is cleared in any column, so an old refusal cannot hold a later cell.
    if (std::exchange(expiryRefused, false) && col == cExpiry) {  // he types the right one
        cgSeri->MoveTo(col, row);
        return;
    }
    // Either of the two parameters keeps the window open.
    const bool staysOpen = serialsStayOpen.IsOn() || SerialParameter("OTOKAPAMA");
    if (col == cQuantity && filled && entry.Complete() && !staysOpen)
        Close();
    else
        NextEditableCell(col, row);
}

void TSeriFrm::NextEditableCell(int col, int row)
{
    // Goes right to the next cell that may be entered and that the grid accepts. After the last
    // column it continues in the row below; in the last row the cursor stays.
    while (++col < ColumnCount)
        if (MayEnter(col, row) && cgSeri->MoveTo(col, row))
            return;
    if (row + 1 < cgSeri->RowCount())
        cgSeri->MoveTo(FirstColumn(), row + 1);
}

bool TSeriFrm::DialogKey(uint16_t key, unsigned shift)
{
    // Enter closes only from the empty row and only when the entry is complete; otherwise it moves
    // on like Tab.
    const bool done = key == VK_RETURN && ActiveControl() == cgSeri && !RowAt(cgSeri->Row()) && entry.Complete();
    if ((key == VK_ESCAPE || done) && !shift)  // Enter in the empty row, as among the lines of a document
        Close();
    else if ((key == VK_RETURN || key == VK_TAB) && !shift && ActiveControl() == cgSeri)
        NextEditableCell(cgSeri->Col(), cgSeri->Row());
    else
        return TKorForm::DialogKey(key, shift);
    return true;
}

void TSeriFrm::KeyDown(uint16_t& key, unsigned shift)
{
    if (key == VK_F5 && !shift) {
        // The key is cleared so that nobody else handles it after the window has.
        key = 0;
        return KapatBtn->Click();
    }
    if (key != VK_F2 || shift != ssCtrl)
        return TKorForm::KeyDown(key, shift);
    key = 0;
    if (!RowsAreFixed())
        tbSeriRehberClick(nullptr);
}

void TSeriFrm::cgSeriKeyDown(TComponent*, uint16_t& key, unsigned shift)
{
    const bool paste = key == 'V' && shift == ssCtrl;
    if (!paste && (shift || (key != VK_INSERT && key != VK_DELETE)))
        return;
    // The key is taken even when the rows are fixed, so the grid cannot insert or delete on its
    // own.
    const uint16_t pressed = std::exchange(key, 0);
    if (RowsAreFixed())
        return;
    if (paste)
        tbYapistirClick(nullptr);
    else if (pressed == VK_INSERT)
        tbYeniSatirClick(nullptr);
    else
        tbSatirSilClick(nullptr);
}

void TSeriFrm::cgSeriMouseUp(TComponent*, TMouseButton button, unsigned, int x, int y)
{
    int col = 0, row = 0;
    // RowAt is tested for null before its serial is read, since the click may fall on the heading
    // or the empty row. This works while viewing, too.
    if (button == mbLeft && cgSeri->MouseToCell(x, y, col, row) && col == cDetail && RowAt(row)
        && !RowAt(row)->SeriNo.isEmpty())
        ShowSeriInfo(entry.line.StokKodu, RowAt(row)->SeriNo);
}

bool TSeriFrm::CloseQuery()
{
    if (how.ViewOnly)
        return true;
    // The cell's editor is put away first, because CloseCheck has to judge the rows as they are
    // after the last entry.
    cgSeri->ClearActiveControl();
    const TSeriRed refusal = entry.CloseCheck(how.CheckQuantities);
    Tell(refusal, true);
    // Any refusal keeps the window open, and the base class is asked only when there is none.
    return !refusal && TKorForm::CloseQuery();
}
