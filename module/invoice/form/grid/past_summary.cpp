#include "module/invoice/form/grid/past_summary.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/lines/line_list.h"
#include "module/ui/links/link_actions.h"
#include "platform/base/errors.h"

constexpr int SummaryYears = 4, SummaryTotalRow = 13;
static const SqlText YearAndMonth({.mssql = "DatePart(Year, STHAR_TARIH), DatePart(Month, STHAR_TARIH)",
    .oracle = "Extract(Year From STHAR_TARIH), Extract(Month From STHAR_TARIH)",
    .pg = "Extract(Year From STHAR_TARIH), Extract(Month From STHAR_TARIH)"});

TPastSummary::TPastSummary(TGnlFatFrm& entry, TWinControl* gridPage)
    : TFormPart(entry), page(gridPage), sales(GoesOut(AltFat))
{
    pnlTarih->SetVisible(false);
    btnSatis->SetVisible(bool(MayReadDocuments("1")));
    btnAlis->SetVisible(bool(MayReadDocuments("2")));
    tsOzet->SetCaption(Msg(23328, "By month"));  // made after the form has read its texts
    tsGecmis->SetCaption(Msg(23329, "Earlier invoices"));
    cmbmiktut->Items.AddStrings({"Miktar", "Tutar"});
    cmbmiktut->SetItemIndex(0);
    for (int back = 0; back < SummaryYears; back++)
        ncBrief->AddColumn(QString::number(Today().date().year() - back), 200, taRightJustify);
    ncBrief->SetRowCount(SummaryTotalRow + 1);
    ncBrief->SetColWidths(0, 80);
    int row = 1;
    for (const char* title : {"Ocak", "Şubat", "Mart", "Nisan", "Mayıs", "Haziran", "Temmuz", "Ağustos", "Eylül",
             "Ekim", "Kasım", "Aralık", "Toplam"})
        ncBrief->SetCells(0, row++, title);
    ncBrief->OnCellLook = Method(this, &TPastSummary::ncBriefLook);
}

void TPastSummary::ShowPastDocumentsPanel(const QString& stockCode)
{
    if (const Verdict may = MayReadDocuments(sales ? "1" : "2"); !may)
        RaiseWarning(may.reason);
    stock = stockCode;
    ShowPastSalesSummary();
    pnlTarih->SetVisible(true);
}

// The document in the form does not count.
void TPastSummary::ShowPastSalesSummary()
{
    const int year = Today().date().year();
    const TAltFat kind = sales ? afSFat : afAFat;
    const bool amounts = cmbmiktut->ItemIndex() == 1, own = GnlFat->Ust.FtIrSip == kind;
    TXQuery& q = *form.Query2;
    const QString months = q.Text(YearAndMonth);
    q.RecSQL("Select " + months
        + Sql(", Sum(STHAR_GCMIK), Sum(STHAR_GCMIK * %5), Count(Distinct STHAR_ACIKLAMA) From STHARTAMAM L"
              " Where STOK_KODU = %1 And STHAR_FTIRSIP = %2 And STHAR_TARIH >= %3 And STHAR_TARIH < %4"
              " And Coalesce(STHAR_HTUR, ' ') Not In ('L', 'M')",  // returns
            stock, QString(QChar(AltFatKod[kind])), QDate(year - SummaryYears + 1, 1, 1).startOfDay(),
            QDate(year + 1, 1, 1).startOfDay(), GrossPriceOf("L"))
        + (own ? Sql(" And Not (FISNO = %1 And STHAR_ACIKLAMA = %2)", QString(GnlFat->Ust.FatIrs_No),
               QString(GnlFat->Ust.Cari.Kod))
               : QString())
        + " Group By " + months);

    struct {
        long double value = 0;
        int customers = 0;
    } cells[SummaryYears][SummaryTotalRow + 1];
    for (; !q.Eof(); q.Next())
        for (const int row : {q.Fields(1).AsInteger(), SummaryTotalRow}) {
            auto& cell = cells[year - q.Fields(0).AsInteger()][row];
            cell.value += q.Fields(amounts ? 3 : 2).AsFloat();
            cell.customers += q.Fields(4).AsInteger();
        }
    const int decimals = GnlFat->NDSVal[amounts ? ndstTutar : ndstMiktar];
    for (int back = 0; back < SummaryYears; back++)
        for (int row = 1; row <= SummaryTotalRow; row++)
            ncBrief->SetCells(back + 1, row,
                cmbmiktut->Text() + ':' + FormatAmount(RoundToDecimals(cells[back][row].value, decimals))
                    + "\r\nCari:" + QString::number(cells[back][row].customers));
    lblAcik->SetCaption(sales ? "Geçmiş Tarihli Satış Özet Bilgileri" : "Geçmiş Tarihli Alış Özet Bilgileri");
    lblOzetStok->SetCaption(stock);
    const TKalemListesi& lines = GnlFat->FGnlKalemler.KlmList();
    const auto line = std::ranges::find_if(lines, [&](const TGnlKalemPtr& each) { return each->STra_KOD == stock; });
    frmHistory->ShowStokInfo(stock, line == lines.end() ? QString() : QString((*line)->MALADI), GnlFat->Ust, sales);
}

void TPastSummary::ncBriefLook(int col, int row, TCellLook& look)
{
    if (col == 0 || row == 0)
        return;
    look.text.replace("\r\n", "   ");  // a year fits into the panel
    look.color = row == SummaryTotalRow ? clRed : col % 2 ? clGreen : clMaroon;
}

void TPastSummary::SideClick(TComponent* button)
{
    sales = button == btnSatis;
    ShowPastSalesSummary();
}

void TPastSummary::btnCollapseClick(TComponent*)
{
    form.Grid->ncKalemGrid->SetFocus();
    pnlTarih->SetVisible(false);
}
