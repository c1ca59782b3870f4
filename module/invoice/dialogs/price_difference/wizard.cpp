/*
 * Runs the first two pages of a wizard that compares an invoice's prices with those of its orders
 * or of a price list. ShowPriceDifferenceForm loads the stored invoice and opens the form on it.
 * The first page's choices become a TComparison, from which btnGirisIleriClick makes
 * `differences`; FillGrids then copies that into two grids whose rows run in parallel. Selection
 * is kept in `differences`, and the grids and the status bar are refreshed from it after each
 * toggle. The pages must be passed in order, because GoTo hides the tabs of the others.
 */
#include "module/invoice/dialogs/price_difference/wizard.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

// Column numbers in the order of the AddColumn calls, with 0 for the marker column at the left.
// They must agree with AddColumns and with the cell order in DifferenceCells: gross price is the
// tenth column added and the eleventh string in the list, after the empty string for column 0.
enum TDifferenceColumn { dcSelected = 1, dcGross = 10, dcNet = 11, dcDifference = 22 };

TfrmFiyatFarki::TfrmFiyatFarki(TComponent* owner, TGnlFat& invoice)
    : TKorForm(owner, "frmFiyatFarki", {.tag = 3551, .width = 1180, .height = 640, .catalogue = 1}), FGnlfat(invoice)
{
    Position = poScreenCenter;
    KeyPreview = true;
    for (TButton* exit : {btnGirisCik.get(), btnOnCik.get(), btnOnIzleCik.get()})
        MakeCancelButton(*exit);
    // The later pages stay out of reach until GoTo shows them, as their contents depend on the
    // answers given before.
    tsSiparis->SetTabVisible(false);
    tsOnizle->SetTabVisible(false);

    edtFatNo->SetText(invoice.Ust.FatIrs_No);
    edtCariKod->SetText(invoice.Ust.Cari.Kod);
    edtTarih->SetText(DateText(invoice.Ust.Tarih));
    for (TKorEdit* shown : {edtFatNo.get(), edtCariKod.get(), edtTarih.get()}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    for (TKorMaskEdit* date : {Tarih.get(), edtFiyatTarihi.get()}) {
        date->SetEditMask(GetDateEditMask());
        date->SetDate(Today());
    }
    cmbFiyatFark->SetStyle(csDropDownList);
    // The position in this list is later cast to TInvoiceType, so the items must stay in the order
    // of InOrder and InPrice.
    cmbFiyatFark->Items.Add(Msg(3524, "Order lines"));
    cmbFiyatFark->Items.Add(Msg(3525, "Price list"));
    cmbFiyatFark->SetItemIndex(InOrder);
    // Called by hand so that the price list fields match the preselected choice from the start.
    cmbFiyatFarkChange(nullptr);
    rdgFiyat->Items.Add(Msg(505, "Gross price"));
    rdgFiyat->Items.Add(Msg(504, "Net price"));
    rdgFiyat->ShowItemIndex(0);
    for (const QString& kind : {Msg(685, "Invoice"), Msg(684, "Waybill"), Msg(683, "Order")})
        rdgOlusacakBelge->Items.Add(kind);
    rdgOlusacakBelge->ShowItemIndex(0);

    AddColumns(*ncFat);
    AddColumns(*ncSip);
    ncSip->TabStop = false;
    // Four panels in two pairs: 0 and 2 hold fixed captions, 1 and 3 the figures that
    // ShowDifferenceTotals writes.
    for (const int width : {110, 130, 160, 130})
        stFark->AddPanel(width);
    stFark->SetPanel(0, Msg(3544, "Price difference"));
    stFark->SetPanel(2, Msg(23014, "Total of the chosen lines"));
    SetUpNewDocumentPage();
}

// The price date and the option to include price drops have a meaning only against a price list.
// They are disabled but not cleared, so their values are still there when the user switches back.
void TfrmFiyatFarki::cmbFiyatFarkChange(TComponent*)
{
    edtFiyatTarihi->SetEnabled(cmbFiyatFark->ItemIndex() == InPrice);
    cbFiyatAzalisDahilEt->SetEnabled(cmbFiyatFark->ItemIndex() == InPrice);
}

void TfrmFiyatFarki::rdgOlusacakBelgeClick(TComponent*)
{
    const bool invoice = rdgOlusacakBelge->ItemIndex() == 0;
    cbIadeHesapKullan->SetEnabled(invoice);
    // A disabled box could otherwise keep a tick from before, when an invoice was still chosen.
    if (!invoice)
        cbIadeHesapKullan->SetChecked(false);
}

void TfrmFiyatFarki::GoTo(TTabSheet& page, TWinControl& field)
{
    // The target is made visible before it is activated, and the others are hidden only
    // afterwards, so the active page is not hidden at any point of the change.
    page.SetTabVisible(true);
    SayfaKontrol->SetActivePage(&page);
    for (TTabSheet* other : {tsGiris.get(), tsSiparis.get(), tsOnizle.get()})
        other->SetTabVisible(other == &page);  // each page is made from the one before it
    FocusLater(&field);
}

void TfrmFiyatFarki::PreviousPage(TComponent*)
{
    if (SayfaKontrol->ActivePage() == tsOnizle)
        GoTo(*tsSiparis, *ncFat);
    else
        GoTo(*tsGiris, *cmbFiyatFark);
}

void TfrmFiyatFarki::btnGirisIleriClick(TComponent*)
{
    const auto tell = [](const QString& text) { ShowMessageDialog(text, mkNotice); };
    if (!FGnlfat.FiyatFarkiVar())
        return tell(Msg(3554, "Only a purchase invoice"));
    // The second item of rdgFiyat, index 1, is the net price; index 0 means gross.
    const TComparison how{TInvoiceType(cmbFiyatFark->ItemIndex()), rdgFiyat->ItemIndex() == 1, edtFiyatTarihi->Date(),
        cbFiyatAzalisDahilEt->Checked()};
    if (how.against == InPrice && !how.priceDate.isValid())
        return FocusLater(edtFiyatTarihi);
    // Built afresh on each pass, so going back and forward again drops the selection made on the
    // second page. The order line test below needs the result, which is why it comes after.
    differences = TDifferences(FGnlfat, how);
    if (how.against == InOrder && !differences.HasOrderLines())
        return tell(Msg(3545, "No line of this invoice comes from an order."));
    if (HasPriceDifference(FGnlfat.Ust))
        return tell(Msg(3546, "A price difference was already made"));
    FillGrids();
    GoTo(*tsSiparis, *ncFat);
}

void TfrmFiyatFarki::AddColumns(TStrGrid& grid)
{
    const PARAM& prm = FGnlfat.Prm;
    const bool variants = NeededSession().Company().EsnekYap, foreign = prm.DOVIZ_TAKIP == 'E';
    const auto add = [&](const QString& title, int width, TAlignment alignment, bool shown = true) {
        grid.AddColumn(title, width, alignment).SetColVisible(shown);
    };
    add(Msg(4, 3867, "Chosen"), 55, taCenter);
    add(Msg(500, "Stock code"), 90, taLeftJustify);
    add(Msg(1575, "Stock name"), 130, taLeftJustify);
    add(Msg(3129, "Variant code"), 60, taLeftJustify, variants);
    add(Msg(3053, "Variant description"), 60, taLeftJustify, variants);
    add(Msg(2032, "Order number"), 150, taRightJustify);
    add(Msg(3537, "Order line"), 72, taRightJustify);
    add(Msg(501, "Quantity"), 65, taRightJustify);
    add(Msg(2450, "Free goods"), 65, taRightJustify, prm.MAL_FAZLASI_ISKONTOSU == 'E');
    add(Msg(3536, "Gross price"), 80, taRightJustify);
    add(Msg(504, "Net price"), 80, taRightJustify);
    add(Msg(513, "Currency"), 70, taRightJustify, foreign);
    add(Msg(515, "Foreign price"), 80, taLeftJustify, foreign);
    add(Msg(503, "Date"), 95, taRightJustify);
    // The first discount has a switch of its own; the others follow the number of steps. With
    // KADEMELI at 3, discounts 2 and 3 are shown and 4 to 6 hidden. Hidden columns are still
    // added, which keeps the column numbers fixed.
    for (int n = 1; n <= 6; n++)
        add(InvoiceText(3537 + n), 55, taRightJustify, n == 1 ? prm.MAL_BAZI_ISKONTOSU == 'E' : prm.KADEMELI >= n);
    add("Inckeyno", 60, taRightJustify, false);
    add(Msg(3544, "Price difference"), 90, taRightJustify);
    grid.MoveCol(dcDifference, dcNet + 1);  // in sight, beside the prices
    grid.SetColWidths(0, 40);
    grid.RowSelect = true;
    grid.OnCellLook = Method(this, &TfrmFiyatFarki::CellLook);
}

// Gives the cells of columns 0 to 21 in the order of AddColumns. The first two are empty because
// CellLook draws the marker and the tick; FillGrids appends the difference as column 22 for the
// invoice grid.
static QStringList DifferenceCells(const TGnlKalem& line, const TNDSVal& decimals)
{
    const auto number = [&](double value, TNDSType kind) { return FormatNDSValue(value, decimals[kind]); };
    QStringList cells{"", "", line.STra_KOD, line.MALADI, line.Yapkod, line.YapAcik, line.STra_SIPNUM,
        QString::number(line.STra_SIPKONT), number(line.STra_GCMIK, ndstMiktar), number(line.STra_MALFISK, ndstMiktar),
        number(line.STra_BF, ndstTutar), number(line.STra_NF, ndstTutar), QString::number(line.STra_DOVTIP),
        number(line.STra_DOVFIAT, ndstDovTutar), DateText(line.STra_TAR)};
    for (const double discount : {line.STra_SatIsk, line.STra_SatIsk2, line.STra_SatIsk3, line.STra_SatIsk4,
             line.STra_SatIsk5, line.STra_SatIsk6})
        cells += number(discount, discount < 100 ? ndstOran : ndstTutar);
    return cells << QString::number(line.IncKeyNo);
}

// Takes the line by value and overwrites the copy, so the invoice stays as it is. Name, variant
// and order number are kept from the invoice line, which lets DifferenceCells serve both grids.
static TGnlKalem AsOrdered(TGnlKalem line, const TOrderLineRec& order)
{
    line.STra_KOD = order.StokKodu;
    line.STra_GCMIK = order.Miktar;
    line.STra_MALFISK = order.MalFazlasi;
    line.STra_BF = order.BFiyat;
    line.STra_NF = order.NFiyat;
    line.STra_DOVFIAT = line.STra_DOVTIP = 0;
    line.STra_TAR = order.Tarih;
    line.IncKeyNo = order.IncKeyNo;
    // Iskonto is read from index 1 to 6, not from 0.
    for (int n = 1; double* discount : {&line.STra_SatIsk, &line.STra_SatIsk2, &line.STra_SatIsk3, &line.STra_SatIsk4,
                        &line.STra_SatIsk5, &line.STra_SatIsk6})
        *discount = order.Iskonto[n++];
    return line;
}

// Rows of the same number belong together; where the order's line is gone, its row stays empty.
void TfrmFiyatFarki::FillGrids()
{
    const bool orders = cmbFiyatFark->ItemIndex() == InOrder;
    lblSip->SetVisible(orders);
    ncSip->SetVisible(orders);
    for (TStrGrid* grid : {ncFat.get(), ncSip.get()}) {
        // Against orders, the second grid shows the other prices and the difference column is
        // hidden; against a price list it is the other way round. StrColumns counts from 0 without
        // the marker column, so column 22 is index 21 there, while SetColWidths takes 22 itself.
        grid->StrColumns(dcDifference - 1).SetColVisible(!orders);
        grid->SetColWidths(dcDifference, orders ? -1 : 90);
        grid->SetDataRowCount(int(differences.Rows.size()));
    }
    const TNDSVal& decimals = FGnlfat.NDSVal;
    for (int at = 1; const TDifferenceRow& row : differences.Rows) {
        ncFat->SetRows(at, DifferenceCells(*row.line, decimals) << FormatNDSValue(row.difference, decimals[ndstTutar]));
        // row.order may be null. The empty list still uses up the row number, so both grids stay
        // in step.
        ncSip->SetRows(at++, row.order ? DifferenceCells(AsOrdered(*row.line, *row.order), decimals) : QStringList());
    }
    ShowDifferenceTotals(nullptr);
}

void TfrmFiyatFarki::CellLook(int col, int row, TCellLook& look)
{
    if (row < 1 || row > int(differences.Rows.size()))
        return;
    // The marker follows the current row of ncFat in both grids, whichever of them is being drawn.
    if (col == 0)
        look.text = row == ncFat->Row() ? "-->" : "";
    else if (col == dcSelected)
        look.tick = differences.Rows[size_t(row - 1)].selected ? tkOn : tkOff;
    else if (col == dcGross || col == dcNet || col == dcDifference)
        look.color = clRed;
}

void TfrmFiyatFarki::KeyDown(uint16_t& key, unsigned shift)
{
    if (key != VK_SPACE || ActiveControl() != ncFat)
        return TKorForm::KeyDown(key, shift);
    // The key is used up here, so that the space does not also reach the grid.
    key = 0;
    ToggleRow(nullptr);
}

// Toggle may refuse, when the choice would mix dearer with cheaper lines. The cells are therefore
// written from the row's own state afterwards, not from what the user asked for.
void TfrmFiyatFarki::ToggleRow(TComponent*)
{
    if (!differences.Toggle(size_t(ncFat->Row() - 1)))
        ShowMessageDialog(Msg(5499, "Lines that were dearer and lines that were cheaper"), mkNotice);
    for (TStrGrid* grid : {ncFat.get(), ncSip.get()})
        grid->SetCells(dcSelected, ncFat->Row(), differences.Rows[size_t(ncFat->Row() - 1)].selected ? "E" : "H");
    ShowDifferenceTotals(nullptr);
}

void TfrmFiyatFarki::ShowDifferenceTotals(TComponent*)
{
    // On the heading row, 0 - 1 becomes the largest size_t, so the one comparison below covers
    // both that case and an empty list.
    const size_t row = size_t(ncFat->Row() - 1);
    if (row >= differences.Rows.size())
        return;
    ncSip->SetRow(ncFat->Row());
    stFark->SetPanel(1, FormatNDSValue(differences.Rows[row].difference, FGnlfat.NDSVal[ndstTutar]));
    stFark->SetPanel(3, FormatNDSValue(differences.Total(), FGnlfat.NDSVal[ndstTutar]));
}

// Works on a copy read again from storage, not on the caller's document. `errors` is declared
// before `stored`, which is given its address, and both outlive the modal dialog that refers to
// `stored`. An invoice without lines is treated like one that cannot be found.
bool ShowPriceDifferenceForm(TComponent* owner, const TGnlFat& invoice)
{
    THataForm errors;
    TGnlFat stored(&errors, invoice.Prm, invoice.FAltFat, false, nullptr, invoice.FSube_Kodu);
    if (!stored.BulVeGetir(invoice.FAltFat, invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod, true, false, false)
        || !stored.KalemleriGetir(false) || !stored.FGnlKalemler.KalemAdedi()) {
        ShowMessageDialog(Msg(23015, "The invoice is no longer there."), mkWarning);
        return false;
    }
    return NewDialog<TfrmFiyatFarki>(owner, stored)->ShowModal() == mrOk;
}

// Ties the screen's identifier to the function above, with the caller's document as the invoice.
static const TScreenEntry priceDifference{TDocScreen::PriceDifference,
    [](const TScreenCall& call) { return ShowPriceDifferenceForm(call.owner, call.document); }};
