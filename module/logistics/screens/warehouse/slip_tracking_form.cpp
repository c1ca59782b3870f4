/*
 * Narrows the general invoice prequery down to warehouse documents and shows the matches in a grid
 * on a page of its own. The constructor hides what does not apply and sets up the columns.
 * RaporBtn1Click builds the query from the chosen restrictions, fills the grid and notes which
 * kind was listed; a double click opens the document from the row and that note.
 */
#include "module/logistics/screens/warehouse/slip_tracking_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/form_helpers.h"
#include "module/reports/engine/report_query.h"

TAmbar_dat_izleme::TAmbar_dat_izleme(TComponent* owner)
    : TFaturaRap_OnSorguForm(owner, "Ambar_dat_izleme", 37312, "BC5BAE97-F525-4AA9-81CE-0F68EC197992", fsWarehouse)
{
    RangesFollowFirst = true;
    // These controls come from the base form and are found by component name, so a name changed
    // there must be changed here too.
    for (const char* part : {"Tipi", "Tipi_L", "xCari_kodu_L", "xCari_kodu__1", "xReh_Cari_1", "xCari_kodu__2",
             "xReh_Cari_2", "chk_ResmiBelgeGosterilsin", "chk_subeler_dahil", "tbRaporTuru"})
        static_cast<TControl*>(FindComponent(part))->Hide();
    for (TTabSheet* page : {PrintTabSheet.get(), KisitTabSheet.get(), SiralamaTabSheet.get(), tsOlcek.get()})
        page->SetTabVisible(false);
    RaporBtn1->SetPopupMenu(nullptr);
    StatusBarInfo->SetSimplePanel(true);
    StatusBarInfo->SetVisible(true);
    FaturaListesi->CustomColumnsEnabled = false;
    // The names must match the columns selected in RaporBtn1Click. The branch is hidden but has to
    // stay, because the double click reads it from the row.
    FaturaListesi->StrColumns = {{Msg(1142, "Document number"), "FATIRS_NO", 150}, {Msg(503, "Date"), "TARIH", 100},
        {Msg(943, "Customer code"), "CARI_KODU", 130},
        {.Title = Msg(824, "Total"), .DataField = "GENELTOPLAM", .Width = 140, .NDSType = ndstTutar},
        {.Title = Msg(1111, "Branch code"), .DataField = "SUBE_KODU", .ColVisible = false}};
    FaturaListesi->InitGrid2();
    FaturaListesi->OnCellDblClick = Method(this, &TAmbar_dat_izleme::FaturaListesiDblClick);
}

void TAmbar_dat_izleme::DoShow()
{
    TFaturaRap_OnSorguForm::DoShow();
    tsGecmis->SetTabVisible(false);  // there is no result to keep
}

void TAmbar_dat_izleme::RaporBtn1Click(TComponent*)
{
    KolayKisitlar();
    StatusBarInfo->SetSimpleText(Msg(1263, "The report is being prepared"));
    const QString columns = "SELECT FATANA.FATIRS_NO, FATANA.TARIH, FATANA.CARI_KODU, FATANA.GENELTOPLAM, "
                            "FATANA.SUBE_KODU FROM FATANA";
    const TReportQuery query = TReportQuery(Data, columns, "FATANA").Of(Secenekler());
    // One row is enough to know that there is a match, and order does not matter for that. The
    // test comes before the grid is touched, so a search without a match leaves list, kind and
    // item as they were.
    if (!TXQuery().RecSQL(Sql("Select 1 From (%1) L Fetch First 1 Rows Only", SqlPiece{query.Unordered()})))
        return StatusBarInfo->SetSimpleText(Msg(37313, "There is no such document."));  // the former list stays
    FaturaListesi->SQL.SetText(query.Text("FATANA.FATIRS_NO"));
    FaturaListesi->Refresh();
    FaturaListesi->FocusRow(0);
    // Noted together with the list, since the user can choose another kind while the old rows are
    // still on show. With no item selected the index is -1, which becomes 0.
    listedKind = KindCode();
    listedItem = std::max(xBelgeTipi->ItemIndex(), 0);
    OnSorguPCont->SetActivePage(Faturalar);
    SetActiveControl(FaturaListesi);
    StatusBarInfo->SetSimpleText(Msg(1028, "Ready"));
}

void TAmbar_dat_izleme::FaturaListesiDblClick(TComponent*, int record, TGridCol*)
{
    // A negative record means that no row was hit.
    if (record < 0)
        return;
    const auto cell = [&](const char* column) {
        return FaturaListesi->View().Value(record, *FaturaListesi->GetColumnByPropName(column));
    };
    // Lives to the end of the function, so the document is opened under its own branch, which can
    // differ from the user's.
    const BranchScope there(cell("SUBE_KODU").toInt());
    FaturaDetayGoster(
        listedKind, cell("FATIRS_NO").toString(), cell("CARI_KODU").toString(), true, -1, listedItem, nullptr);
}
