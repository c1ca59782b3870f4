/*
 * Shows two kinds of grid: a long read-only list fed by a query, and a page for entering data in
 * cells. The list page sets its columns and query in the constructor, adds totals once it is
 * loaded, and reports the selection in the status line. The entry page ties edit controls to the
 * columns of one grid and binds the other to a vector of its own items. Both pages register
 * themselves at the end.
 */
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/controls/edits.h"
#include "module/ui/gallery/gallery.h"
#include "module/ui/grids/hosting_grid.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/list.h"

namespace {
// A hundred thousand documents that the database makes up. Titles, rows and the menu do what they do in every list.
class TBuyukListeTS : public TGallerySheet {
public:
    TBuyukListeTS(TComponent* owner, const char* name) : TGallerySheet(owner, name)
    {
        Liste->StrColumns = {{.Title = "#1329", .DataField = "BELGE_NO", .Width = 110},
            {.Title = "#503", .DataField = "TARIH", .Width = 90},
            {.Title = "#1121", .DataField = "CARI_KODU", .Width = 100},
            {.Title = "#-9105", .DataField = "CARI_ISIM", .Width = 210},
            {.Title = "#507", .DataField = "KDV", .Width = 110, .NDSType = ndstTutar},
            {.Title = "#824", .DataField = "TOPLAM", .Width = 130, .NDSType = ndstTutar},
            {.Title = "#-6140", .DataField = "KAPALI", .Width = 50, .CustomColType = ctCheckBox}};
        // Every value derives from n, so the rows are the same at each run. For n = 1 the row is
        // FTR0000001, 2025-01-02, 120.0007, "Marmara Çelik 7", 15.838, 95.028 and H. The array
        // counts from 1, hence the + 1 after the remainder.
        Liste->SQL.SetText(
            "SELECT 'FTR' || lpad(n::text, 7, '0') belge_no, date '2025-01-01' + n % 365 tarih, '120.' "
            "|| lpad((n * 7 % 900)::text, 4, '0') cari_kodu, "
            "(array['Ege Gıda','Marmara Çelik','Toros İnşaat','Karadeniz Fındık','Anadolu Tekstil'])[n "
            "% 5 + 1] || ' ' || n * 7 % 900 cari_isim, "
            "(n * 7919 % 900000) * 0.2 / 100.0 kdv, (n * 7919 % 900000) * 1.2 / 100.0 toplam, CASE WHEN "
            "n % 3 = 0 THEN 'E' ELSE 'H' END kapali FROM generate_series(1, 100000) n");
        Liste->ShowDataLoadMenu = true;
        Liste->SetFilterRow(true);
        // The session may be null and its database name may be empty; in both cases the list stays
        // inactive and runs no query.
        const TBasisClass* session = CurrentSession();  // the gallery opens without a database, too
        Liste->SetActive(session && !session->Login().database.empty());
        Liste->OnSelectionChanged = Method(this, &TBuyukListeTS::Selected);
    }
    void Loaded() override
    {
        // The base class goes first, and only then are the columns looked up. A missing column is
        // skipped, and a total that is already set is kept.
        TGallerySheet::Loaded();
        for (const char* field : {"KDV", "TOPLAM"})
            if (TGridCol* col = Liste->View().FindCol(field); col && col->Total == gtNone)
                col->Total = gtSum;
    }
    Ctl<TKorvanGrid2> Liste{this, "Liste", {.align = alClient}};
private:
    // Shows the number of selected records against the records in the view, such as "2 / 500".
    void Selected(TComponent*)
    {
        Tell(QString("%1 / %2").arg(Liste->SelectedRecords().size()).arg(Liste->View().Records().size()));
    }
};

struct TKalem {
    QString Kod, Ad;
    double Miktar = 0;
    bool Secim = false;
};
// Ties members of TKalem to grid columns. Only Secim and Miktar can be edited, and Miktar also
// carries a sum.
GRID_FIELDS(TKalem, GRID_FIELD(Secim, .msg = -6140, .width = 50, .editable = true),
    GRID_FIELD(Kod, .msg = 500, .width = 110), GRID_FIELD(Ad, .msg = 1575, .width = 170),
    GRID_FIELD(Miktar, .msg = 501, .width = 90, .editable = true, .nds = ndstMiktar, .total = gtSum))

// Entry in cells: at the left through controls of the form, at the right into the form's own objects. Both take rows
// from a spreadsheet.
class TGirisTS : public TGallerySheet {
public:
    TGirisTS(TComponent* owner, const char* name) : TGallerySheet(owner, name)
    {
        Giris->SetWidth(400);
        // The order of this table is the order of the columns: title number, width, and the
        // control that edits the cells.
        const struct {
            int title, width;
            TWinControl* control;
        } columns[] = {{500, 130, Kod}, {501, 90, Miktar}, {522, 100, Birim}};
        for (const auto& column : columns)
            Giris->SetColumnControl(Giris->StrColumnCount(),
                (Giris->AddColumn('#' + QString::number(column.title), column.width), column.control));
        Giris->SetColWidths(0, 40);
        Giris->SetRowCount(9);
        for (int row = 1; row < Giris->RowCount(); row++)
            Giris->SetCells(0, row, QString::number(row));
        Birim->Items.SetText("ADET\nKG\nMT");
        // This style allows a choice from the three units but no free text.
        Birim->SetStyle(csDropDownList);
        // Get and Set are a pair: the first carries a cell into its control, the second carries
        // the control back into the cell.
        Giris->OnGetDataValue = Method(this, &TGirisTS::Get);
        Giris->OnSetDataValue = Method(this, &TGirisTS::Set);
        Giris->OnAddLine = Method(this, &TGirisTS::AddLine);
        // Makes STK0001 to STK0012, with odd and even numbers taking different names and
        // quantities from 12.5 to 150. Holding them by unique_ptr keeps the address of each item
        // when the vector grows.
        for (int i = 1; i <= 12; i++)
            kalemler.push_back(std::make_unique<TKalem>(TKalem{
                QString("STK%1").arg(i, 4, 10, QChar('0')), i % 2 ? "Çelik vida 4x40" : "Ölçü şeridi", i * 12.5}));
        Secim->SaveLayoutEnable = false;
        // Binding comes after the vector is filled, so the grid finds all twelve items.
        Secim->BindToList(kalemler);
    }
    Ctl<TKorCompGrid> Giris{this, "Giris", {.align = alLeft}};
    Ctl<TKorEdit> Kod{this, "Kod", {.at = {0, 0, 100, 22}, .max = 35}};
    Ctl<TKorEdit> Miktar{this, "Miktar", {.at = {0, 0, 100, 22}, .nds = ndstMiktar}};
    Ctl<TComboBox> Birim{this, "Birim", {.at = {0, 0, 100, 22}}};
    Ctl<TKorvanCxGrid> Secim{this, "Secim", {.align = alClient}};
private:
    // The result is used unchecked by Get and Set, so they may run only for columns that were
    // given a control.
    TWinControl* ControlOf(int col) { return Giris->FindColumnControl(col); }
    void Get(TComponent*, int col, int, const QString& text) { ControlOf(col)->SetText(text); }
    void Set(TComponent*, int col, int, QString& text) { text = ControlOf(col)->Text(); }
    void AddLine(TComponent*)
    {
        // The line is added first, so the last index belongs to the new row: when 9 rows become
        // 10, the new one is numbered 9.
        Giris->AddNewLine();
        Giris->SetCells(0, Giris->RowCount() - 1, QString::number(Giris->RowCount() - 1));
    }
    std::vector<std::unique_ptr<TKalem>> kalemler;
};
const TGalleryPage longList(21, "BuyukListeTS", -9721, NewSheet<TBuyukListeTS>),
    entry(22, "GirisTS", -9722, NewSheet<TGirisTS>);
}
