/*
 * Edits the consumption rows stored for one document and shows their carbon total. The list, the
 * edited dataset and the total use the condition from OfDocument, so they cover the same rows.
 * Choosing a type or fuel writes the dependent fields into the current row through TakeType and
 * TakeFuel, and ShowType then adapts the inputs to that row. Posting runs qryMainBeforePost, which
 * checks the input, adds the document key and calculates CO2; the total is read again afterwards.
 */
#include "module/invoice/dialogs/details/carbon_form.h"
#include "module/invoice/document/header_record.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"

// The texts lie in the order of TConsumptionType, so type 2 reads message 5872. A new type needs
// its text at the matching number.
static QString ConsumptionName(int type) { return InvoiceText(5870 + type); }

TFrmKarAyHes::TFrmKarAyHes(TComponent* owner, const TUstBilgiler& header)
    : TKorForm(owner, "FrmKarAyHes", {.tag = 5864, .width = 860, .height = 560, .catalogue = 1}),
      fFatirsNo(header.FatIrs_No), fFtirSip(QChar(AltFatKod[header.FtIrSip])), fCariKodu(header.Cari.Kod)
{
    // An ampersand in a caption marks a shortcut key, so the name's are doubled to stay visible.
    // All values go in with one arg call, so a "%1" inside a name is not taken for a placeholder.
    Panel1->SetCaption(QString("%1 %2    %3 : %4    %5 : %6")
                           .arg(Msg(1785, "Document no:"), fFatirsNo, Msg(943, "Customer code"), fCariKodu,
                               Msg(1122, "Customer name"), QString(header.Cari.Isim).replace('&', "&&")));
    TUKETIMTIPI->SetStyle(csDropDownList);
    // Items follow the enum's order because ShowType and TUKETIMTIPIChange use the item index as
    // the type itself.
    for (int type = ctFlight; type <= ctWater; type++)
        TUKETIMTIPI->Items.Add(ConsumptionName(type));
    YAKIT_TURU->SetStyle(csDropDownList);
    BIRIM->SetEnabled(false);
    edtCO2->SetReadOnly(true);
    edtCO2->TabStop = false;
    MakeCancelButton(*btnKapat);

    qryMain->TableName = "FATURASURDURULEBILIRLIK";
    qryMain->MasterFields.Add("INCKEYNO");
    qryMain->AfterOpenOpr = aoInsert;
    qryMain->AfterDeleteOpr = adInsert;
    qryMain->AfterInsert = Method(this, &TFrmKarAyHes::qryMainAfterInsert);
    qryMain->BeforePost = Method(this, &TFrmKarAyHes::qryMainBeforePost);
    // Each of these events can change which stored rows count, so the total is read again after
    // all three.
    qryMain->AfterOpen = qryMain->AfterPost = qryMain->AfterDelete = Method(this, &TFrmKarAyHes::ShowCO2Total);
    dsMain->SetDataSet(qryMain);
    dsMain->OnDataChange = Method(this, &TFrmKarAyHes::dsMainDataChange);
}

// Two suppliers may give their invoices the same number.
QString TFrmKarAyHes::OfDocument() const
{
    // The leading blank lets callers put their select list directly in front.
    return Sql(" FROM FATURASURDURULEBILIRLIK WHERE FATIRS_NO = %1 AND FTIRSIP = %2 AND CARI_KOD = %3", fFatirsNo,
        fFtirSip, fCariKodu);
}

void TFrmKarAyHes::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    // The two name columns have no DataField; grdMainWriteData fills them from the codes in the
    // hidden columns.
    grdMain->AddColumn(Msg(5865, "Consumption type"), 170);
    grdMain->AddColumn(Msg(5868, "Fuel kind"), 120);
    for (const auto& [title, field] :
        {std::pair{5866, "UCUS_SURESI"}, {5867, "UCUS_SAYISI"}, {5869, "TUKETIM_MIKTARI"}}) {
        TStrColumn& column = grdMain->AddColumn(InvoiceText(title), 120, taRightJustify);
        column.DataField = field;
        column.NDSType = ndstMiktar;
    }
    grdMain->AddColumn(Msg(-202, "Unit"), 80).DataField = "BIRIM";
    // These two must stay last and in this order, since grdMainWriteData finds them by counting
    // back from the end.
    for (const char* code : {"TUKETIMTIPI", "YAKIT_TURU"}) {
        TStrColumn& column = grdMain->AddColumn(code);
        column.DataField = code;
        column.SetColVisible(false);
    }
    grdMain->CustomColumnsEnabled = false;
    grdMain->OnWriteData = Method(this, &TFrmKarAyHes::grdMainWriteData);
    const QString statement = "SELECT *" + OfDocument() + " ORDER BY INCKEYNO";
    grdMain->SQL.SetText(statement);
    grdMain->SetSourceQuery(qryMain);
    qryMain->RecSQL(statement);
}

void TFrmKarAyHes::grdMainWriteData(int row)
{
    // With one fixed column and the eight columns of FormCreate, names is 1 and codes is 1 + 8 - 2
    // = 7: the type is read from column 7 and the fuel from 8.
    const int names = grdMain->FixedCols(), codes = names + grdMain->StrColumnCount() - 2;
    const TFuelKind* fuel = FindFuelKind(grdMain->Cells(codes + 1, row).toInt());
    grdMain->SetCells(names, row, ConsumptionName(grdMain->Cells(codes, row).toInt()));
    grdMain->SetCells(names + 1, row, fuel ? InvoiceText(fuel->name) : QString());
}

void TFrmKarAyHes::Activate()
{
    TKorForm::Activate();
    Record.SetDS(dsMain);
}

void TFrmKarAyHes::BeforeDestruction()
{
    dsMain->OnDataChange = {};  // the fields go before the dataset
    TKorForm::BeforeDestruction();
}

// --- the inputs follow the type

void TFrmKarAyHes::dsMainDataChange(TComponent*, TField* field)
{
    // A null field means that the row as a whole changed, not a single field. Single edits are
    // passed over here, so TakeType and YAKIT_TURUChange call ShowType themselves.
    if (!field && qryMain->Active())
        ShowType();
}

void TFrmKarAyHes::ShowType()
{
    const TConsumptionType type = RowType();
    TUKETIMTIPI->SetItemIndex(type);
    UCUS_SURESI->SetEnabled(type == ctFlight);
    UCUS_SAYISI->SetEnabled(type == ctFlight);
    TUKETIM_MIKTARI->SetEnabled(type != ctFlight);
    YAKIT_TURU->SetEnabled(!FuelKindsOf(type).empty());
    // The fuels depend on the type, so the list is rebuilt for each row; Items and Values must
    // stay in step.
    YAKIT_TURU->Items.Clear();
    YAKIT_TURU->Values.Clear();
    for (const int code : FuelKindsOf(type)) {
        YAKIT_TURU->Items.Add(InvoiceText(FindFuelKind(code)->name));
        YAKIT_TURU->Values.Add(QString::number(code));
    }
    // Comes after the fill, so that the stored code can be found among the new values.
    YAKIT_TURU->SetValue(Field("YAKIT_TURU").AsString());
}

// Writes fields, so the row must already be in edit or insert state. A type with fuels starts with
// the last one of its list and takes that fuel's unit; a type without fuels gets an empty fuel and
// a fixed unit.
void TFrmKarAyHes::TakeType(TConsumptionType type)
{
    Field("TUKETIMTIPI").Set(int(type));
    if (const std::span<const int> fuels = FuelKindsOf(type); !fuels.empty())
        TakeFuel(fuels.back());
    else {
        Field("YAKIT_TURU").Set({});
        Field("BIRIM").Set(type == ctFlight ? Msg(-152, "Hour") : type == ctElectricity ? "kWh" : "m3");
    }
    ShowType();
}

// The code must be one that FindFuelKind knows, as those from FuelKindsOf are: the result is used
// without a null test.
void TFrmKarAyHes::TakeFuel(int code)
{
    Field("YAKIT_TURU").Set(code);
    Field("BIRIM").Set(FindFuelKind(code)->unit);
}

void TFrmKarAyHes::TUKETIMTIPIChange(TComponent*)
{
    // Read before Edit, which may signal a data change and let ShowType set the box back to the
    // stored type.
    const auto chosen = TConsumptionType(TUKETIMTIPI->ItemIndex());
    if (qryMain->Edit())
        TakeType(chosen);
}

void TFrmKarAyHes::YAKIT_TURUChange(TComponent*)
{
    if (const int chosen = YAKIT_TURU->Value().toInt(); chosen && qryMain->Edit())
        TakeFuel(chosen);
    // Puts the box back to the row's own fuel if nothing was chosen or the row could not be
    // edited.
    ShowType();
}

// --- writing

void TFrmKarAyHes::GolgeTextEnter(TComponent*)
{
    FocusLater(TUKETIMTIPI);  // or where the check sends the user
    if (qryMain->State() >= dsEdit)
        qryMain->Post();
}

void TFrmKarAyHes::btnSilClick(TComponent*)
{
    // A row still being entered has nothing stored to delete, so a row must first be taken over
    // from the grid.
    if (qryMain->State() == dsInsert && !grdMain->SelectIntoSource())
        return;
    qryMain->Delete();
}

void TFrmKarAyHes::Require(TWinControl* field, bool given)
{
    if (given)
        return;
    // Must precede Abort, which leaves by exception and so also stops the post that called this
    // check.
    FocusLater(field);
    Abort();
}

void TFrmKarAyHes::qryMainBeforePost(TXKorSet&)
{
    // Only the inputs that belong to the type are read below. The others keep their initial values
    // and are written back so, which clears what was typed under an earlier type.
    TConsumption row{RowType()};
    if (row.type == ctFlight) {
        row.flightHours = Field("UCUS_SURESI").AsFloat();
        row.flights = Field("UCUS_SAYISI").AsFloat();
        Require(UCUS_SURESI, row.flightHours > 0);
        Require(UCUS_SAYISI, row.flights > 0);
    } else {
        row.quantity = Field("TUKETIM_MIKTARI").AsFloat();
        row.fuel = Field("YAKIT_TURU").AsInteger();
        Require(TUKETIM_MIKTARI, row.quantity > 0);
        // Types without fuels pass; for the rest the code must be a known one.
        Require(YAKIT_TURU, FuelKindsOf(row.type).empty() || FindFuelKind(row.fuel));
    }
    // The same three values that OfDocument filters by; without them the posted row would not show
    // up in this form.
    Field("FATIRS_NO").Set(fFatirsNo);
    Field("FTIRSIP").Set(fFtirSip);
    Field("CARI_KOD").Set(fCariKodu);
    Field("UCUS_SURESI").Set(row.flightHours);
    Field("UCUS_SAYISI").Set(row.flights);
    Field("TUKETIM_MIKTARI").Set(row.quantity);
    Field("CO2").Set(CarbonOf(row));
}

void TFrmKarAyHes::ShowCO2Total(TXKorSet&)
{
    TXQuery total;
    // Sums in the database, so a row still being typed does not count. CO2 values adding up to
    // 3000 give 3.
    total.RecSQL("SELECT SUM(CO2) / 1000" + OfDocument());
    edtCO2->SetText(FormatNDSValue(total.Fields(0).AsFloat(), 4));
}
