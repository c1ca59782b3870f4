/*
 * Lets the user restrict stocks by fields of their cards or order lines and turns the answer into
 * a query of stock codes. A parameter picks the view when the window is built; an empty read of
 * that view supplies the fields, and the user's last restriction is loaded on top. OK tries the
 * query out before it saves the restriction and closes. AskStockRestriction then takes the query
 * text from the window, which must still exist.
 */
#include "module/stock/dialogs/stock_restriction.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/user_values.h"
#include "module/ui/pickers/column_values.h"

namespace {
struct TRestrictedField {
    const char* column;
    int caption;
    int number = 0;  // after the caption
};
constexpr TRestrictedField kRestrictedFields[] = {{"STOK_KODU", 500}, {"STOK_ADI", 1575}, {"GRUP_KODU", 862},
    {"KOD_1", 22313, 1}, {"KOD_2", 22313, 2}, {"KOD_3", 22313, 3}, {"KOD_4", 22313, 4}, {"KOD_5", 22313, 5},
    {"URETICI_KODU", 861}, {"SATICI_KODU", 22314}, {"DEPO_KODU", 508}, {"OLCU_BR1", 22315}, {"BARKOD1", 22316, 1},
    {"BARKOD2", 22316, 2}, {"BARKOD3", 22316, 3}, {"SATIS_FIAT1", 22317, 1}, {"ALIS_FIAT1", 22318, 1},
    {"KDV_ORANI", 22319}, {"ASGARI_STOK", 22320}, {"AZAMI_STOK", 22321}, {"BAKIYE", 22322},
    // only of order lines
    {"FISNO", 5488}, {"CARI_KODU", 943}, {"STHAR_TARIH", 2318}, {"STHAR_TESTAR", 519}, {"STHAR_GCMIK", 501},
    {"FIRMA_DOVTUT", 993}, {"STHAR_BF", 505}, {"YAPKOD", 2983}, {"KOSULKODU", 1907}, {"PROJE_KODU", 1588},
    {"PLASIYER_KODU", 518}, {"STHAR_CARIKOD", 1967}, {"EKALAN", 1619}, {"EKALAN1", 1368}};
const char* const kRestrictionKey = "1.0";
}

std::vector<TKisitField> StockRestrictionFields(TXQuery& view)
{
    std::vector<TKisitField> fields;
    // Columns the view lacks are skipped, so one table serves both views and its sequence is the
    // sequence offered.
    for (const auto& [column, caption, number] : kRestrictedFields)
        if (const TField* field = view.FindField(column))
            fields.push_back(
                {column, GetModuleMessageText(caption, 1) + (number ? QString(" %1").arg(number) : QString()),
                    field->DataType()});
    return fields;
}

static const TSpecialParam restrictsByOrders{
    "FATURA", "SIPARISKISIT", 43834, "Stocks are restricted by the columns of orders"};

TfrmFatStokKisit::TfrmFatStokKisit()
    : TKorForm(nullptr, "frmFatStokKisit", {.tag = 22312, .width = 720, .height = 440, .catalogue = 1}),
      view(restrictsByOrders.IsOn() ? "SIPDETAYOTR" : "STOKANA")
{
    Position = poMainFormCenter;
    // Brings no rows, only the columns with their types, which StockRestrictionFields looks up on
    // the next line.
    xqKisit->RecSQL(Sql("Select * From %1 Where 1=2", SqlPiece{view}));
    vKisit->Activate(StockRestrictionFields(*xqKisit));
    vKisit->SetShowOrderTab(false);
    vKisit->OnNeedGuide = Method(this, &TfrmFatStokKisit::vKisitNeedGuide);
    if (const QString last = TUserValues::Read(kRestrictionKey, "Hizlikisit"); !last.isEmpty())
        vKisit->SetXMLData(last);
    btnTamam->SetKorButtonType(kbtnOk);
    btnIptal->Cancel = true;
    btnIptal->ModalResult = mrCancel;
}

QString TfrmFatStokKisit::StockQuery() const
{
    const QString condition = vKisit->SQLTxt().trimmed();
    // The brackets let more conditions be added: with A Or B, the And 1=2 of the trial must rule
    // out both sides, not just B.
    return condition.isEmpty() ? condition : "Select STOK_KODU From " + view + " Where (" + condition + ')';
}

void TfrmFatStokKisit::btnTamamClick(TComponent*)
{
    ModalResult = mrNone;  // a restriction that cannot run is told, and stays to be mended
    // The server checks the whole statement but returns no rows. If it fails, neither the save nor
    // mrOk is reached; an empty restriction skips the trial and is accepted.
    if (const QString stocks = StockQuery(); !stocks.isEmpty())
        TXQuery().RecSQL(stocks + " And 1=2");
    TUserValues::Write(kRestrictionKey, "Hizlikisit", vKisit->XMLData());
    ModalResult = mrOk;
}

void TfrmFatStokKisit::vKisitNeedGuide(
    TComponent*, const QString& field, const QString& caption, TFieldType, QString& value)
{
    PickColumnValue(view, xqKisit->FieldByName(field).FieldName(), caption, value);
}

QString AskStockRestriction()
{
    // Freed on every way out, an exception included, but only after StockQuery has read the
    // controls.
    const std::unique_ptr<TfrmFatStokKisit, void (*)(TForm*)> window(
        TForm::New<TfrmFatStokKisit>(), [](TForm* shown) { shown->Free(); });
    return window->ShowModal() == mrOk ? window->StockQuery() : QString();
}
