/*
 * Lists the earlier invoice lines of one stock with one customer and opens the invoice behind a
 * row. One table of columns drives the grid: the constructor adds a grid column for each entry,
 * ShowColumns hides those that the parameters switch off, and ShowStokInfo selects and writes the
 * values in the same order. ShowStokInfo also stores the kind and the customer, which a later
 * double click needs.
 */
#include "module/invoice/dialogs/views/history_frame.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"

namespace {
enum THistoryValue { hvText, hvNumber, hvDate };
// An entry joins a title, the SQL expression that supplies the value and the conditions for
// showing it. Select list and cells are matched by position alone, so a new column needs no change
// but its entry.
struct THistoryColumn {
    int title;
    const char* value;
    THistoryValue kind = hvText;
    // The parameter that must be 'E' for the column to be seen; null sets no such condition.
    QChar PARAM::*shownBy = nullptr;
    int discount = 0;  // its level
};
// Rows keep a first discount that is a rate divided by 100,000.
const THistoryColumn HistoryColumns[] = {{1114, "S.FISNO"}, {503, "S.STHAR_TARIH", hvDate}, {943, "C.CARI_KOD"},
    {1122, "C.CARI_ISIM"}, {501, "S.STHAR_GCMIK - Coalesce(S.STHAR_MALFISK,0)", hvNumber},
    {2669, "S.STHAR_GCMIK2", hvNumber}, {2037, "S.STHAR_MALFISK", hvNumber, &PARAM::MAL_FAZLASI_ISKONTOSU},
    {507, "S.STHAR_KDV", hvNumber}, {933, "S.STHAR_BF", hvNumber},
    {510, "S.STHAR_SATISK * Case When S.STHAR_SATISK > 0.001 Then 1 Else 100000 End", hvNumber,
        &PARAM::MAL_BAZI_ISKONTOSU, 1},
    {512, "S.STHAR_SATISK2", hvNumber, &PARAM::MAL_BAZI_ISKONTOSU, 2},
    {537, "S.STRA_SATISK3", hvNumber, &PARAM::MAL_BAZI_ISKONTOSU, 3},
    {2127, "S.STRA_SATISK4", hvNumber, &PARAM::MAL_BAZI_ISKONTOSU, 4},
    {2128, "S.STRA_SATISK5", hvNumber, &PARAM::MAL_BAZI_ISKONTOSU, 5},
    {2129, "S.STRA_SATISK6", hvNumber, &PARAM::MAL_BAZI_ISKONTOSU, 6},
    {515, "S.STHAR_DOVFIAT", hvNumber, &PARAM::DOVIZ_TAKIP}, {513, "S.STHAR_DOVTIP", hvNumber, &PARAM::DOVIZ_TAKIP},
    {961, "F.GENELTOPLAM", hvNumber}, {23327, "S.STHAR_IAF", hvNumber}, {1918, "S.EKALAN"},
    {1052, "S.STHAR_SIPNUM", hvText, &PARAM::FAT_SIPARIS_TAKIBI}, {892, "S.STHAR_ODEGUN", hvNumber, &PARAM::vade_gun},
    {926, "S.VADE_TARIHI", hvDate, &PARAM::vade_tar}, {508, "S.DEPO_KODU", hvNumber},
    {1907, "S.KOSULKODU", hvText, &PARAM::satirbazikosul}, {519, "S.STHAR_TESTAR", hvDate, &PARAM::SIPHERTES},
    {3059, "S.D_YEDEK10", hvDate, &PARAM::SIPHERTES}, {1368, "S.EKALAN1"},
    {-1520, "S.MUH_KODU", hvText, &PARAM::c_yedek1}, {1588, "S.PROJE_KODU"}};
// Column 0 holds the row number. The first table entry must stay the invoice number, because the
// double click reads it from FirstValueColumn.
constexpr int DetailColumn = 1, FirstValueColumn = 2;
}

TfrHistory::TfrHistory(TComponent* owner, const char* name) : TFrame(owner, name)
{
    FaturaListesi->SetColWidths(0, 40);
    FaturaListesi->SetCells(0, 0, " # ");
    FaturaListesi->AddColumn("  ", 30);
    for (const THistoryColumn& column : HistoryColumns)
        FaturaListesi
            ->AddColumn(
                GetModuleMessageText(column.title, 1), 80, column.kind == hvNumber ? taRightJustify : taLeftJustify)
            .ColMaxWidth = true;
}

void TfrHistory::ShowColumns()
{
    const PARAM prm = GetFatParam(kind);
    // With KADEMELI 3, discount levels 1 to 3 can be seen and 4 to 6 are hidden; a value of 0
    // counts as 1, so the first level remains. Columns that are no discount have level 0 and pass
    // this test.
    for (int place = 1; const THistoryColumn& column : HistoryColumns)
        FaturaListesi->StrColumns(place++).SetColVisible(
            (!column.shownBy || prm.*column.shownBy == 'E') && column.discount <= std::max<int>(prm.KADEMELI, 1));
    FaturaListesi->ApplyBestFit();
}

void TfrHistory::ShowStokInfo(const QString& stock, const QString& stockName, const TUstBilgiler& entered, bool sales)
{
    // Set before ShowColumns, which reads the parameters of this kind.
    kind = sales ? afSFat : afAFat;
    customer = entered.Cari.Kod;
    lblStok->SetCaption(Msg(3480, "Stock:") + ' ' + stock + (stockName.isEmpty() ? "" : '-' + stockName) + "    "
        + (sales ? Msg(3478, "Earlier sales invoices") : Msg(3479, "Earlier purchase invoices")));
    ShowColumns();
    QStringList values;
    // The expressions become the select list in table order. The first discount is brought to a
    // percentage there: a stored 0.00018 comes out as 18, and a stored 18 stays 18.
    for (const THistoryColumn& column : HistoryColumns)
        values += column.value;
    TXQuery q;
    // The joins drop movements without a matching customer or invoice header; Is Distinct From
    // keeps headers whose UPDATE_KODU is null. The entered number is excluded only when its kind
    // is the listed one, so a purchase invoice that shares its number with the entered sales
    // invoice still appears.
    q.RecSQL(Sql(
        "Select %1 From STHAR S Join CASABIT C On C.CARI_KOD = S.STHAR_ACIKLAMA Join FATUIRS F On F.FTIRSIP = "
        "S.STHAR_FTIRSIP And F.FATIRS_NO = S.FISNO And F.CARI_KODU = S.STHAR_ACIKLAMA And F.UPDATE_KODU Is Distinct "
        "From 'Y' Where S.STOK_KODU = %2 And "
        "S.STHAR_FTIRSIP = %3 And S.STHAR_ACIKLAMA = %4 And S.FISNO <> %5 Order By S.STHAR_TARIH Desc, S.FISNO Desc",
        SqlPiece{values.join(',')}, stock, AltFatKod[kind], customer,
        entered.FtIrSip == kind ? QString(entered.FatIrs_No) : QString(" ")));
    FaturaListesi->ClearAllLines();
    // Row 0 holds the titles, so data starts at 1 and the row count grows before the cells are
    // written.
    for (int row = 1; !q.Eof(); q.Next(), row++) {
        FaturaListesi->SetDataRowCount(row);
        FaturaListesi->SetCells(0, row, QString::number(row));
        FaturaListesi->SetCells(DetailColumn, row, "...");
        for (int i = 0; const THistoryColumn& column : HistoryColumns) {
            const TField& value = q.Fields(i);
            FaturaListesi->SetCells(FirstValueColumn + i++, row,
                column.kind == hvNumber     ? FormatAmount(value.AsFloat())
                    : column.kind == hvDate ? DateText(value.AsDateTime())
                                            : value.AsString());
        }
    }
}

void TfrHistory::FaturaListesiDblClick(TComponent*)
{
    const QString number = FaturaListesi->Cells(FirstValueColumn, FaturaListesi->Row());
    // Number, kind and customer all come from the last ShowStokInfo; a row without a number opens
    // nothing.
    if (FaturaListesi->Col() == DetailColumn && !number.isEmpty())
        FaturaDetayGoster(
            QString(QChar(AltFatKod[kind])), number, customer, false, NeededSession().Branch(), -1, nullptr);
}
