/*
 * Shows the lines of a return in a grid where the user names the purchase document for each and
 * enters how it is refunded. A source number is typed into the cell or picked from a list; both
 * ways store it in the TReturnRow first and then redraw the row with ShowRow. TamamBtnClick closes
 * the dialog only when no source is wrong and the refunds are entered. MatchReturn then hands the
 * refund list to the caller.
 */
#include "module/invoice/dialogs/returns/matching_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/dialogs/returns/refund_form.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/lines/line_record.h"
#include "module/ui/controls/table_picker.h"

TFrmIadeEsle::TFrmIadeEsle(TComponent* owner, const TGnlFat& document)
    : TKorForm(owner, "FrmIadeEsle", {.width = 1200, .height = 380, .catalogue = 1}), matching(document),
      FDecimal(document.NDSVal[ndstTutar])
{
    SetCaption("Detaylı İade Fatura Bilgileri");
    Position = poScreenCenter;
    MakeCancelButton(*IptalBtn);
    new TTypedFields(*this);
    KaynakFatura->SetVisible(false);

    TKorCompGrid& grid = *IadeEslemeGrid;
    grid.AddColumn("Stok Kodu", 100);
    grid.AddColumn("Stok Adı", 130);
    grid.AddColumn("Depo Kodu", 90, taRightJustify);
    grid.AddColumn("Miktar", 70, taRightJustify);
    for (const char* title : {"Birim Net Fiyat", "Birim Brüt Fiyat", "Kalem Tutar"})
        grid.AddColumn(title, 117, taRightJustify);
    grid.AddColumn("Kaynak Fatura", 145);
    grid.AddColumn("Ödeme Girişi", 105, taCenter);
    grid.AddColumn("İade Fatura Tarih", 125);
    grid.SetColWidths(0, 52);
    grid.SetCells(0, 0, "XSıra");
    grid.SetDataRowCount(int(matching.Rows.size()));
    for (int row = 1; row < grid.RowCount(); row++)
        ShowRow(row);
    // Puts the edit field into the source column. The index here counts from 0 without the row
    // number column, so column 8 is passed as 7.
    grid.SetColumnControl(colKalemEsle - 1, KaynakFatura);
    grid.OnGetDataValue = Method(this, &TFrmIadeEsle::GetSource);
    grid.OnSetDataValue = Method(this, &TFrmIadeEsle::SetSource);
    grid.OnCellLook = Method(this, &TFrmIadeEsle::CellLook);
    grid.Rare().OnMouseUp = Method(this, &TFrmIadeEsle::GridMouseUp);
}

void TFrmIadeEsle::DoShow()
{
    TKorForm::DoShow();
    // Starts the user in the source cell of the first line. The left column is set after the move,
    // so the view begins at the stock code even if the move scrolled.
    IadeEslemeGrid->MoveTo(colKalemEsle, 1);
    IadeEslemeGrid->SetLeftCol(1);
}

// Writes the whole grid row from the matching data, so whoever changes a row must call this
// afterwards. The list starts with column 0 and must keep the order of the AddColumn calls.
void TFrmIadeEsle::ShowRow(int at)
{
    const TReturnRow& row = RowAt(at);
    const TGnlKalem& line = *row.line;
    IadeEslemeGrid->SetRows(at,
        {QString::number(line.Sira), line.STra_KOD, line.MALADI, QString::number(line.DEPO_KODU),
            FormatAmount(line.STra_GCMIK), FormatNDSValue(row.netPrice, FDecimal),
            FormatNDSValue(line.STra_BF, FDecimal), FormatNDSValue(row.amount, FDecimal), row.source,
            Msg(5688, "Enter refund"), DateText(row.sourceDate)});
}

// The refund column looks like a link with three states: grey without a source, bold with a source
// but no refund yet, and plain once refunds are there.
void TFrmIadeEsle::CellLook(int col, int row, TCellLook& look)
{
    if (col != ColOdemeGir || row < 1)
        return;
    look.underline = true;
    look.grey = RowAt(row).source.isEmpty();
    look.bold = !look.grey && RowAt(row).refunds.empty();  // it waits for the user
}

void TFrmIadeEsle::GridMouseUp(TComponent*, TMouseButton button, unsigned, int x, int y)
{
    int col = 0, row = 0;
    // Row 0 is the heading and has no line behind it. EnterRefund takes the line from the grid's
    // current row, not from the row found here.
    if (button == mbLeft && IadeEslemeGrid->MouseToCell(x, y, col, row) && col == ColOdemeGir && row > 0)
        EnterRefund(nullptr);
}

void TFrmIadeEsle::GetSource(TComponent*, int, int, const QString& text) { KaynakFatura->SetText(text); }

static void TellNotBought(const TReturnRow& row, const QString& number)
{
    ShowMessageDialog(
        Msg(23002, "Stock %1 was not bought from this supplier").arg(row.line->STra_KOD, number), mkWarning);
}

// A typed number must exist; its quantity and price are not compared.
void TFrmIadeEsle::SetSource(TComponent*, int, int at, QString& text)
{
    TReturnRow& row = RowAt(at);
    const QString typed = KaynakFatura->Text().trimmed();
    // An unchanged cell is left alone, which saves the search for purchases.
    if (typed == row.source)
        return;
    if (typed.isEmpty())
        TReturnMatching::SetSource(row, {}, {});
    else if (const auto found = matching.Purchases(row, typed.rightJustified(15, '0')); !found.empty())
        TReturnMatching::SetSource(row, found.front().number, found.front().date);
    else
        TellNotBought(row, typed);
    ShowRow(at);
    // Hands the stored value back to the grid. After a failed search that is the previous source,
    // so the rejected number does not stay in the cell.
    text = row.source;
}

void TFrmIadeEsle::LookUpSource(TComponent*)
{
    const int at = IadeEslemeGrid->Row();
    TReturnRow& row = RowAt(at);
    const std::vector<TPurchaseLine> purchases = matching.Purchases(row);
    if (purchases.empty()) {
        ShowMessageDialog(
            Msg(23003, "Stock %1 was never bought from this supplier.").arg(row.line->STra_KOD), mkNotice);
        return;
    }
    const QByteArray sira = Msg(4, 963, "Line").toUtf8(), depot = Msg(4, 556, "Warehouse code").toUtf8(),
                     quantity = Msg(4, 599, "Quantity").toUtf8();
    TPickerRequest request{.columns = {{"FISNO", "Kaynak Belge No"}, {"STHAR_TARIH", "#503"}, {"SIRA", sira},
                               {"DEPO_KODU", depot}, {"STHAR_GCMIK", quantity}},
        .caption = Msg(4174, "Purchase invoices")};
    for (const TPurchaseLine& line : purchases)
        request.rows.push_back({line.number, DateText(line.date), QString::number(line.sira),
            QString::number(line.depot), FormatAmount(line.quantity)});
    const std::optional<TPickedRow> picked = ShowTablePicker(request);
    if (!picked)
        return;
    // An invoice can hold the same stock on several lines, so the number alone is not enough;
    // Value(2) is the SIRA column, counted from 0. The result is dereferenced at once, which
    // relies on the picker's rows having been made from `purchases`.
    const TPurchaseLine& chosen = *std::ranges::find_if(purchases, [&](const TPurchaseLine& line) {
        return line.number == picked->Key() && line.sira == picked->Value(2).toInt();
    });
    TReturnMatching::SetSource(row, chosen.number, chosen.date);
    ShowRow(at);
    KaynakKalemKontrol(*row.line, chosen);
}

// Both only inform.
void TFrmIadeEsle::KaynakKalemKontrol(const TGnlKalem& line, const TPurchaseLine& purchase) const
{
    if (purchase.quantity < line.STra_GCMIK)
        ShowMessageDialog("Seçtiğiniz alış faturasındaki miktar iade etmek istediğiniz miktardan küçüktür.", mkNotice);
    // Compared at two decimals, so 10.001 and 10.004 count as the same price, while 10.00 and
    // 10.01 give the notice. The gross price of the return line is the one compared.
    if (RoundToDecimals(purchase.price, 2) != RoundToDecimals(line.STra_BF, 2))
        ShowMessageDialog("Seçtiğiniz alış faturasındaki fiyat ile iade faturasındaki fiyat farklıdır.", mkNotice);
}

void TFrmIadeEsle::EnterRefund(TComponent*)
{
    TReturnRow& row = RowAt(IadeEslemeGrid->Row());
    // The refund depends on the source, so without one this call only offers the purchases. The
    // user has to ask for the refund again after picking.
    if (row.source.isEmpty())
        return LookUpSource(nullptr);
    NewDialog<TFrmFirmaKKIadeTur>(this, TRefundRequest{matching.CardsOf(row), row.amount}, row.refunds)->ShowModal();
    // Redrawn whatever the dialog returned, because the look of the refund cell depends on whether
    // row.refunds is empty.
    ShowRow(IadeEslemeGrid->Row());
}

void TFrmIadeEsle::TamamBtnClick(TComponent*)
{
    // Leaves the cell editor before the rows are checked. Wrong sources are reported ahead of
    // missing refunds.
    IadeEslemeGrid->ClearActiveControl();
    if (const TReturnRow* wrong = matching.WrongSource()) {
        TellNotBought(*wrong, wrong->source);
        // `wrong` points into matching.Rows, so its distance from the start gives the grid row:
        // the third element is at distance 2 and stands in row 3.
        IadeEslemeGrid->MoveTo(colKalemEsle, int(wrong - matching.Rows.data()) + 1);
    } else if (matching.RefundsEntered())
        ModalResult = mrOk;
    else
        ShowMessageDialog("İade Faturası için ödeme kaydı girilmemiştir.", mkNotice);
}

static bool MatchReturn(const TScreenCall& call)
{
    // Without a user interface nobody could answer, so the match counts as not made.
    if (NeededSession().State().NoUIMode)
        return false;
    const auto dialog = NewDialog<TFrmIadeEsle>(call.owner, call.document);
    if (dialog->ShowModal() != mrOk)
        return false;
    *call.refunds = dialog->GetOdemeIadeList();
    return true;
}

static const TScreenEntry returnMatching{TDocScreen::ReturnMatching, MatchReturn};
