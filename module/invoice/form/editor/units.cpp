// The unit in which a line is entered, and its two extra fields: dimensions (ebat) or netting, and a return's order.
#include "module/conditions/order_references.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/shown_field.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/editor/dimensions.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/editor/quantity.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/shown_units.h"

TUnitFields::TUnitFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    for (TComboBox* units : {form.FarkliBirim.get(), form.FiyatBirimi.get()})
        units->SetStyle(csDropDownList);  // a text that names none would count in the unit before it
    form.FarkliBirim->OnEnter = Method(this, &TUnitFields::FarkliBirimEnter);
    form.FarkliBirim->OnSameLine = Method(form.Line, &TLineInHand::CountInSameUnit);
    Picker("FarkliBirimRehBtn").OnClick = Method(this, &TUnitFields::FarkliBirimRehBtnClick);
    form.FiyatBirimi->OnChange = Method(this, &TUnitFields::FiyatBirimiChange);
    form.EkAlan1->OnEnter = Method(this, &TUnitFields::EkAlan1Enter);
    form.EkAlan1->OnExit = Method(this, &TUnitFields::EkAlan1Exit);
    form.EkAlan2->SetDataField("EKALAN1");
    form.EkAlan2->SetDataSource(form.KalemQDS);
    form.EkAlan2->OnExit = Method(this, &TUnitFields::EkAlan2Exit);
    Picker("EkAlan2Rhb").OnClick = Method(this, &TUnitFields::EkAlan2RhbClick);
}

// ---- Units

// After the quantity it names the first one, in which that stands then: another choice needs the line's own, and shows
// how many of it the line has.
void TUnitFields::FarkliBirimEnter(TComponent*)
{
    if (!HasLine() || row.Integer("OLCUBR") == 0)
        return;
    form.FarkliBirim->SetItemIndex(row.Integer("OLCUBR") - 1);
    form.Units->Enter(form.Line->GoodsField());
}

QString TUnitFields::UnitTableKey() const
{
    const TGnlKalem& line = form.FGnlKalem;
    switch (GnlPrm->OlcuBirimKodu.unicode()) {
    case '1': return line.STOK_KOD1;
    case '2': return line.STOK_KOD2;
    case '3': return line.STOK_KOD3;
    case '4': return line.STOK_KOD4;
    case '5': return line.STOK_KOD5;
    case '6': return line.STra_KOD;
    default: return line.STOK_GRKOD;
    }
}

// The factor from the table of units holds for this line only.
void TUnitFields::FarkliBirimRehBtnClick(TComponent*)
{
    if (!HasLine() || row.Integer("OLCUBR") == 0)
        return;
    const auto chosen = ShowTablePicker({.table = "STBIRIM",
        .columns = {{"OLCUBIRIMI", "#24046"}, {"PAY", "#1856", true}, {"PAYDA", "#1857", true}, {"ACIKLAMA", "#731"}},
        .restriction = {"KOD = $1", {UnitTableKey()}},
        .returnColumns = {"INCKEYNO"},
        .caption = "#24046"});
    if (!chosen
        || !form.Query2->RecSQL(
            Sql("Select PAY,PAYDA,OLCUBIRIMI From STBIRIM Where INCKEYNO = %1", (*chosen)["INCKEYNO"].toInt())))
        return;
    const TEditedRow found{*form.Query2};
    const int item = form.FarkliBirim->Items.IndexOf(found.Text("OLCUBIRIMI"));
    if (item < 0)
        return form.Report(Msg(22400, "The stock card does not have this unit."));
    if (found.Number("PAY") == 0 || found.Number("PAYDA") == 0)
        return form.Report(Msg(5310, "The unit has no conversion factor:"));
    form.FarkliBirim->SetItemIndex(item);
    form.Line->CountIn(uint8_t(item + 1), found.Number("PAY") / found.Number("PAYDA"));
}

void TUnitFields::FiyatBirimiChange(TComponent*)
{
    if (HasLine())
        row.Set("LISTE_FIAT", form.FiyatBirimi->ItemIndex() + 1);
}

// ---- Dimensions and netting

static bool MayMeasureAgain(const TEditedRow& row) { return row.IsNew() || !DimensionsCountOnce.IsOn(); }

static bool IsSoldByVolume(const TGnlFatFrm& form)
{
    return form.FGnlKalem.OBR[1].toUpper() == "M3" && form.GnlPrm->EBATHACIMHESAPLA == 'E';
}

static void MoveToExportQuantity(const TGnlFatFrm& form, const TEditedRow& row)
{
    if (!form.Line->IsHeldApart())
        return;
    row.Set("EXPORTMIK", row.Number("STHAR_GCMIK"));
    row.Set("STHAR_GCMIK", 0.0);
}

bool TUnitFields::HasDimensions() const
{
    return HasLine() && IsTradeKind(GnlFat->Ust.FtIrSip) && GnlPrm->EBAT_GIRILECEK == 'E'
        && GnlPrm->MiktarNetlestirilsin == 'H';
}

// Those of the chosen unit, or of the stock card; empty where they say nothing.
QString TUnitFields::DefaultDimensions()
{
    TXQuery& q = *form.Query2;
    const auto side = [&](const char* column) { return q.FieldByName(column).AsFloat(); };
    const QString stock = row.Text("STOK_KODU");
    if (form.FarkliBirim) {
        if (!q.RecSQL(Sql("Select EN,BOY,YUKSEKLIK From STBIRIM Where KOD = %1 And OLCUBIRIMI = %2", stock,
                form.FarkliBirim->Text())))
            return {};
        const QString text = DimensionText({side("EN"), side("BOY"), side("YUKSEKLIK")});
        return text == "0X0X0" ? QString() : text;
    }
    if (!q.RecSQL(Sql("Select PAY2,PAYDA2,EN,BOY,GENISLIK From STSABIT Where STOK_KODU = %1", stock)))
        return {};
    if (GnlPrm->EBATHACIMHESAPLA == 'E' && side("EN") > 0)
        return DimensionText({side("EN"), side("BOY"), side("GENISLIK")});
    const QString text = DimensionText({side("PAY2"), side("PAYDA2")});
    return text == "1X1" || text == "0X0" ? QString() : text;
}

// So many sides of a piece make the quantity; 0: it is not measured.
static int SidesOfPiece(const TGnlFatFrm& form)
{
    return form.FGnlKalem.OBR[1].toUpper() == "M2" ? 2 : IsSoldByVolume(form) ? 3 : 0;
}

// The quantity is that of so many pieces already: the cursor only passes.
static bool IsMeasured(const TGnlFatFrm& form, const TEditedRow& row)
{
    const QString text = row.Text("EKALAN");
    const double pieces = row.Number("STHAR_GCMIK2");
    const int sides = SidesOfPiece(form);
    return sides && pieces != 0 && text.contains('X')
        && RoundToDecimals(row.Number("STHAR_GCMIK") + row.Number("EXPORTMIK"), 8)
        == RoundToDecimals(pieces * SizeOfPiece(text, sides, form.GnlPrm->EBATLAR_KACA_BOLUNSU), 8);
}

void TUnitFields::EkAlan1Enter(TComponent*)
{
    if (!HasDimensions() || !row.IsNew() || !row.Text("EKALAN").isEmpty())
        return;
    row.Set("EKALAN", DefaultDimensions());
    form.EkAlan1->SelectAll();
}

void TUnitFields::EkAlan1Exit(TComponent*)
{
    if (!HasDimensions() || !row.Text("STHAR_SIPNUM").isEmpty() || !MayMeasureAgain(row) || IsMeasured(form, row)
        || (!row.IsNew() && row.Text("EKALAN") == form.FEskiKalem.Ekalan))
        return;
    if (const auto product = ProductOfDimensions(row.Text("EKALAN"))) {
        row.Set("STHAR_GCMIK", RoundToDecimals(*product, 8));
        MoveToExportQuantity(form, row);
    }
    CheckVolumeDimensions();
}

void TUnitFields::CheckVolumeDimensions()
{
    if (IsSoldByVolume(form) && DimensionCount(row.Text("EKALAN")) < 3)
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, Msg(22401, "A volume needs three dimensions."));
}

// Pieces were typed: they go into the second quantity, and their area or volume becomes the quantity.
void TQuantityFields::TakePieces()
{
    const QString text = row.Text("EKALAN");
    const int sides = SidesOfPiece(form);
    if (GnlPrm->MiktarNetlestirilsin != 'H' || !MayMeasureAgain(row) || !sides || !text.contains('X')
        || IsMeasured(form, row))
        return;
    const double typed = row.Number("STHAR_GCMIK") + row.Number("EXPORTMIK");
    // The unit has converted it already; the second quantity counts that unit.
    if (GnlPrm->FARKLI_BIRIMDEN_GIRI == 'E') {
        const double factor = row.Integer("OLCUBR") > 1 ? form.Line->UnitFactor() : form.FGnlKalem.BrCevrim[1];
        return row.Set("STHAR_GCMIK2", RoundToDecimals(typed * factor, 8));
    }
    row.Set("STHAR_GCMIK2", typed);
    row.Set("STHAR_GCMIK", RoundToDecimals(typed * SizeOfPiece(text, sides, GnlPrm->EBATLAR_KACA_BOLUNSU), 8));
    MoveToExportQuantity(form, row);
    form.PriceFields->ShowAmount();
}

// The gross quantity stays as the second.
void TQuantityFields::TakeNet()
{
    const double factor = form.Line->IsSaidInUnit() ? form.Line->UnitFactor() : 1,
                 gross = RoundToDecimals(row.Number("STHAR_GCMIK") * factor, 8);
    const QString percentages = row.Text("EKALAN").replace(',', '.');
    if (gross == 0 || percentages.trimmed().isEmpty() || GnlFat->Ust.FtIrSip >= afAmbarG
        || !row.Text("STHAR_SIPNUM").isEmpty())
        return;
    const double before = row.Number("STHAR_GCMIK2");
    if (before != 0 && gross == RoundToDecimals(NettedQuantity(before, percentages), 8))
        return;  // the cursor only passed through a quantity that is net already
    row.Set("EKALAN", percentages);
    row.Set("STHAR_GCMIK2", gross);
    row.Set("STHAR_GCMIK", HeldOf(RoundToDecimals(NettedQuantity(gross, percentages), 8), factor));
}

// ---- The order that a return belongs to

bool TUnitFields::IsUkraineInvoiceMode() const
{
    return GnlFat->UkraynaFaturasiMi() && IsReturn(GnlFat->Ust.Tipi) && form.EkAlan2;
}

void TUnitFields::EkAlan2Exit(TComponent*)
{
    const QString order = TextOf(form.EkAlan2);
    if (!LeftForward(form.EkAlan2) || !IsUkraineInvoiceMode() || order.isEmpty())
        return;
    if (!OrderExistsForDirection({order, GnlFat->Ust.Cari.Kod, QChar(AltFatGC[GnlFat->Ust.FtIrSip])}))
        form.RefuseField(form.EkAlan2, 22704);
}

void TUnitFields::EkAlan2RhbClick(TComponent*)
{
    if (!HasLine())
        return;
    FocusAndSelect(form.EkAlan2, false);
    const TAltFat orders = GnlFat->Ust.FtIrSip == afSFat ? afASip : afSSip;  // a return goes the other way
    const QString chosen = SelectOrderNumber(
        {"CARI_KODU = $1 AND FTIRSIP = $2", {QString(GnlFat->Ust.Cari.Kod), QString(QChar(AltFatKod[orders]))}});
    if (!chosen.isEmpty())
        row.Set("EKALAN1", chosen);
}
