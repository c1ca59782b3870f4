/*
 * Lists the lines of the chosen orders so that they can be ticked, on top of the order report of
 * TSiparis_icmali. When the list page is entered, FillList builds the report's order query from
 * the options of the base form and joins it back to the order headers and lines. The rows go into
 * lines, to which the grid is bound, so a refill has to end with ApplyChanges.
 */
#include "module/orders/screens/tracking/due_date_form.h"
#include "module/core/session/session.h"
#include "module/core/sql/document_lines.h"
#include "module/data/dataset/xquery.h"
#include "module/reports/engine/report_query.h"
#include "module/ui/framework/programs.h"

// clang-format off
GRID_FIELDS(TTerminSatiri,
    GRID_FIELD(Selected, .msg = 32786, .width = 56, .editable = true),
    GRID_FIELD(BelgeNo, .msg = 1114, .width = 140),
    GRID_FIELD(Tarih, .msg = 503, .width = 94),
    GRID_FIELD(CariKodu, .msg = 943, .width = 100),
    GRID_FIELD(NetFiyat, .msg = 32787, .width = 96, .nds = ndstFiyat),
    GRID_FIELD(TalepEden, .msg = 32789, .width = 110),
    GRID_FIELD(ProjeKodu, .msg = 1588, .width = 104),
    GRID_FIELD(PlasiyerKodu, .msg = 518, .width = 120),
    GRID_FIELD(Kod1, .msg = 1117, .width = 104),
    GRID_FIELD(Kod2, .msg = 1118, .width = 104),
    GRID_FIELD(KdvDahil, .msg = 32790, .width = 100),
    GRID_FIELD(TesCariKod, .msg = 32791, .width = 110),
    GRID_FIELD(Sira, .msg = 32811))
// clang-format on

TForm* erminTarihiDeiiklii1__1__74Click(TComponent& owner)
{
    // The scope object needs a name so that it lives until the function returns; OpenProgram then
    // runs under program 1/27.
    const ProgramScope program(TProgramNo{1, 27});
    return OpenProgram<TFrmTerTarDeg>(owner);
}

TFrmTerTarDeg::TFrmTerTarDeg(TComponent* owner) : TSiparis_icmali(owner)
{
    xgGosterim->BindToList(lines);
    xgGosterim->OnCellDblClick = Method(this, &TFrmTerTarDeg::RowDblClick);
}

void TFrmTerTarDeg::OnSorguPContChange(TComponent* sender)
{
    // The list is filled before the base handler runs. If Data is not well formed, the rows stay
    // as they were.
    if (OnSorguPCont->ActivePage() == TSGosterim && Data.WellFormed())
        FillList();
    TSiparis_icmali::OnSorguPContChange(sender);
}

// A header's I_YEDEK8 is the user in charge; -1: everybody.
void TFrmTerTarDeg::FillList()
{
    KolayKisitlar();
    // The query becomes the derived table O below, where an order of its own would be of no use;
    // the outer Order By sorts the rows.
    const QString orders = TReportQuery(Data, "SELECT SIPANA.* FROM SIPANA", "SIPANA").Of(Secenekler()).Unordered();
    TXQuery q;
    // Min holds the subquery to one value. With 5 in I_YEDEK8 the name stored for user 5 is shown;
    // 0 is neither -1 nor above 0, so the name stays empty.
    q.RecSQL(Sql(R"(
        Select M.FATIRS_NO, M.TARIH, M.CARI_KODU, L.STHAR_NF, Case When M.I_YEDEK8 = -1 Then %2 Else
                (Select Min(KULLANICI_ISIM) From TBLKULLANP Where KULLANICI_NO = M.I_YEDEK8 And M.I_YEDEK8 > 0) End,
            L.PROJE_KODU, M.PLA_KODU, M.KOD1, M.KOD2, M.KDV_DAHILMI, M.CARI_KOD2, L.INCKEYNO, L.SIRA
        From (%1) O
            Join TBLSIPAMAS M On M.SUBE_KODU = O.SUBE_KODU And M.FTIRSIP = O.FTIRSIP And M.FATIRS_NO = O.FATIRS_NO
                And M.CARI_KODU = O.CARI_KODU
            Join TBLSIPATRA L On %3
        Order By M.FATIRS_NO, L.SIRA)",
        SqlPiece{orders}, Msg(40, 299, "All users"), LinesOfHeader("L", "M")));
    const auto text = [&](int field) { return q.Fields(field).AsString(); };
    // Cleared only after the query has run, so a query that throws leaves the old rows. The fields
    // are taken by position: the Select list, 0 to 12, must keep the order of the members of
    // TTerminSatiri that follow Selected.
    for (lines.clear(); !q.Eof(); q.Next())
        lines.push_back(std::make_unique<TTerminSatiri>(
            TTerminSatiri{false, text(0), q.Fields(1).AsDateTime(), text(2), q.Fields(3).AsFloat(), text(4), text(5),
                text(6), text(7), text(8), text(9), text(10), q.Fields(11).AsInteger(), q.Fields(12).AsInteger()}));
    xgGosterim->ApplyChanges();
    btnHepsi->SetEnabled(!lines.empty());
    btnHicbiri->SetEnabled(!lines.empty());
}

void TFrmTerTarDeg::MarkAll(TComponent* button)
{
    // True for btnHepsi, which ticks the column; another sender clears it.
    xgGosterim->CheckAll(*xgGosterim->GetColumnByPropName("Selected"), button == btnHepsi);
}

void TFrmTerTarDeg::RowDblClick(TComponent*, int record, TGridCol* column)
{
    // A record below 0 is no row. A double click on the tick column is left out, as that cell is
    // editable and a toggle here would come on top of the user's own clicks.
    if (TGridCol* tick = xgGosterim->GetColumnByPropName("Selected"); record >= 0 && column != tick)
        xgGosterim->Toggle(record, *tick);
}
