/*
 * Lists the returns of a premium's document and, once the user confirms, takes them off the cost
 * that the caller passed in. The form keeps its own copy of the returns but a reference to the
 * cost, so the cost must outlive it. Closing it by any way but btnTamam deducts nothing here.
 */
#include "module/costing/dialogs/distribution/premium_returns.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/modal.h"

bool PrimeEsasIadeGoster(const QString& faturaNo, const QString& cariKodu, QChar faturaTipi, TMaliyetFisTra& cost)
{
    return ShowModalForm<TPrimeEsasIade>(PrimIadeHareketleri(faturaNo, cariKodu, faturaTipi), cost) == mrOk;
}

TPrimeEsasIade::TPrimeEsasIade(const std::vector<THizmetSthar>& returns, TMaliyetFisTra& cost)
    : TKorForm(nullptr, "PrimeEsasIade", {.tag = 3634, .width = 1060, .height = 260, .catalogue = 1}), iadeler(returns),
      MaliyetFisTra(cost)
{
    Position = poDesktopCenter;
    lblHeader->SetWordWrap(true);
    btnTamam->SetKorButtonType(kbtnOk);
    btnIptal->SetKorButtonType(kbtnCancel);
    MakeCancelButton(*btnIptal);
    ShowReturns();
}

void TPrimeEsasIade::ShowReturns()
{
    // The order is that of the cells filled below: six texts, then a quantity and two amounts. The
    // kind also picks the alignment, as ndstNone counts as false and goes left.
    const struct {
        int title, width;
        TNDSType kind;
    } columns[] = {{1114, 150, ndstNone}, {943, 90, ndstNone}, {1122, 150, ndstNone}, {503, 90, ndstNone},
        {500, 100, ndstNone}, {1575, 150, ndstNone}, {501, 80, ndstMiktar}, {1128, 105, ndstTutar},
        {3425, 105, ndstTutar}};
    TStrGrid& grid = *grdPrimIadeFat;
    grid.SetFixedCols(1);
    grid.SetColCount(int(std::size(columns)) + 1);
    grid.SetColWidths(0, 12);
    grid.RowSelect = true;
    for (const auto& column : columns)
        grid.AddColumn(InvoiceText(column.title), column.width, column.kind ? taRightJustify : taLeftJustify).NDSType =
            column.kind;
    grid.RefreshColumnsNDSValues();
    // Without returns one blank row remains, since the grid is given at least one.
    grid.SetDataRowCount(std::max(1, int(iadeler.size())));
    // Row 0 holds the titles and column 0 is the narrow fixed one, so both counts start at 1.
    for (int row = 1; const THizmetSthar& returned : iadeler) {
        const QString texts[] = {returned.FatuirsFatuNo, returned.FatuirsCariKodu, returned.CariIsim,
            DateText(returned.StharTarih), returned.StSabitStokKodu, returned.StSabitStokAdi};
        for (int i = 0; i < int(std::size(texts)); i++)
            grid.SetCells(i + 1, row, texts[i]);
        grid.SetNumber(7, row, returned.StharMiktar1);
        grid.SetNumber(8, row, returned.StharBrutTut);
        grid.SetNumber(9, row, returned.StharNetTut);
        row++;
    }
}

void TPrimeEsasIade::btnTamamClick(TComponent*)
{
    // The deduction comes before the notice, which names what was reduced: net amounts when costs
    // are spread by amount, otherwise quantities. Setting ModalResult last makes
    // PrimeEsasIadeGoster return true.
    IadeleriDus(MaliyetFisTra, iadeler);
    ShowMessageDialog(MaliyetFisTra.DagitimTipi == dtTutar ? Msg(3636, "The net amounts of the returns")
                                                           : Msg(3637, "The quantities of the returns"),
        mkNotice);
    ModalResult = mrOk;
}
