/*
 * Lets the user narrow down sales or purchase invoices, fetches them and shows them for ticking.
 * GridDoldur hands all restrictions to ListInvoices, and each new result goes through Show, which
 * also tells the owning form by OnChanged. A change of the document type empties the list, so rows
 * of one kind never stand under the other. The grid works directly on Rows, which therefore has to
 * stay the same object.
 */
#include "module/bulk/screens/transfer/invoice_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"
#include "module/ui/pickers/column_values.h"

const TPickerDef BulkInvoices{"FATREHBER",
    {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"},
        {"GIB_FATIRS_NO", "#3739"}},
    "#1047"};

GRID_FIELDS(TFaturaData, GRID_FIELD(Secim, .text = "Seçim", .width = 56, .editable = true),
    GRID_FIELD(Durum, .text = "Durum", .width = 150), GRID_FIELD(FatirsNo, .text = "Fatura No", .width = 140),
    GRID_FIELD(TipDisplay, .text = "Fatura Tipi", .width = 110, .hidden = true),
    GRID_FIELD(Tarih, .text = "Tarih", .width = 90), GRID_FIELD(CariKodu, .text = "Cari Kodu", .width = 100),
    GRID_FIELD(CariIsim, .text = "Cari Adı", .width = 190),
    GRID_FIELD(CariTipDisplay, .text = "Cari Tipi", .width = 110),
    GRID_FIELD(GenelToplam, .text = "Genel Toplam", .width = 124, .nds = ndstTutar),
    GRID_FIELD(KorvanBelgeNo, .text = "Korvan Belge No", .width = 140, .as = gcLink))

void BindInvoiceRows(TMarkingGrid& grid, TFaturaDataList& rows)
{
    grid.BindToList(rows);
    // Holds the list by reference and looks the row up at each call, so it stays right when the
    // content is replaced. The list must outlive the grid's use of it.
    grid.MayMark = [&rows](int rec) { return rows[size_t(rec)]->Secilebilir(); };
}

TInvoiceList::TInvoiceList(TComponent* owner, const char* name) : TFrame(owner, name)
{
    pcKisit->SetHeight(180);
    belgeTip->SetStyle(csDropDownList);
    belgeTip->Items.AddStrings({Msg(1746, "Sales invoice"), Msg(1747, "Purchase invoice")});
    belgeTip->SetItemIndex(0);
    CariKod.LinkLabel(5, 2, "CARI_KOD");
    vkKisit->SetShowOrderTab(false);
    Grid->MarksChanged = [this] { OnChanged(); };
    vkKisit->OnNeedGuide = Method(this, &TInvoiceList::vkKisitNeedGuide);
}

void TInvoiceList::Loaded()
{
    TFrame::Loaded();
    BindInvoiceRows(*Grid, Rows);
    OfferColumns(*Grid, {"Durum", "CariTipDisplay", "KorvanBelgeNo"}, false);
    // The condition is never true: the query brings the columns for the restriction view without
    // reading a row.
    xqKisit->RecSQL("SELECT * FROM FATANA WHERE 1 = 2");
    vkKisit->Activate(xqKisit, FillInvoiceFieldCaptions(), "FATANA");
    // Sets up the number fields for the preset type, which no user event has done yet.
    belgeTipChange(this);
}

void TInvoiceList::Show(TFaturaDataList rows)
{
    Rows = std::move(rows);
    Grid->ApplyChanges();
    OnChanged();
}

void TInvoiceList::belgeTipChange(TComponent*)
{
    // Without exports, the lookup leaves out type 6 just as the list does.
    edtFatNo.Restrict({WithExports ? "FTIRSIP = $1" : "FTIRSIP = $1 And TIPI <> 6", {QChar(AltFatKod[Kind()])}});
    edtFatNo.LinkLabel(1, KindProgram(Kind()).program, "NUMARA");
    Show({});
}

void TInvoiceList::GridDoldur(TComponent*)
{
    Show(ListInvoices({Kind(), edtFatNo.Codes(), CariKod.Codes(), dtBasTar.Dates(), vkKisit->SQLTxt(), WithExports}));
}

void TInvoiceList::vkKisitNeedGuide(
    TComponent*, const QString& field, const QString& caption, TFieldType, QString& chosen)
{
    // Strips a table prefix, as in FATANA.TARIH, and takes the name from the query's own field, so
    // the column name in the SQL is not free text.
    const QString column = xqKisit->FieldByName(field.section('.', -1)).FieldName();
    PickColumnValue("FATANA", column, caption, chosen, Sql("FTIRSIP = %1", AltFatKod[Kind()]));
}
