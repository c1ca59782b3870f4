// What a loading order has beyond a dispatch order: truck and driver, units of its lines, and the truck's capacity.
#include "module/core/format/numbers.h"
#include "module/core/settings/shared_params.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/dispatch/rules/settings.h"
#include "module/dispatch/screens/loading/loading_form.h"
#include "module/dispatch/screens/reports/loading_lists.h"
#include "platform/ui/questions.h"

// Ties a truck and its driver to a loading order and weighs the order's lines against what the
// truck may carry. Plate and driver are checked when their fields are left, and again in
// TakeHeader before they reach Belge.Ust. ShowLines refills the grid from Belge.Lines() and renews
// truck and load, the two members that the gauge, the notice in TakeLine and the gate in
// MayComplete read, so a change of lines counts only once it has run.
GRID_FIELDS(TLoadingGridLine, GRID_FIELD(SIRA, .msg = 1928, .width = 48), GRID_FIELD(SIPNO, .msg = 2237, .width = 140),
    GRID_FIELD(STOKKODU, .msg = 500, .width = 100), GRID_FIELD(StokAdi, .msg = 1575, .width = 150),
    GRID_FIELD(SevkMiktar, .msg = 2207, .width = 116, .nds = ndstMiktar),
    GRID_FIELD(MIKTAR, .msg = 3131, .width = 140, .nds = ndstMiktar),
    GRID_FIELD(MALFISK, .msg = 3132, .width = 165, .nds = ndstMiktar), GRID_FIELD(TESCARI, .msg = 2682, .width = 140),
    GRID_FIELD(TesCariAdi, .msg = 2504, .width = 180), GRID_FIELD(SiparisNo, .msg = 1621, .width = 140),
    GRID_FIELD(SevkMalFisk, .msg = 2974, .width = 140, .nds = ndstMiktar),
    GRID_FIELD(YAPKOD, .msg = 3129, .width = 140), GRID_FIELD(YapAcik, .msg = 3130, .width = 180),
    GRID_FIELD(ACIK1, .msg = 731, .width = 160), GRID_FIELD(ACIK2, .msg = 1058, .width = 120),
    GRID_FIELD(F_YEDEK1, .msg = 3135, .width = 90, .nds = ndstMiktar))

const TPickerDef TFrmYukle::Trucks{
    "KAMYONSB", {{"PLAKA", "#2386"}, {"DARASI", "#2471"}, {"ISTIHABADEDI", "#2768"}}, "#2991"};
const TPickerDef TFrmYukle::Drivers{"KAMYONSOFOR",
    {{"SOFORISIM", "#2474"}, {"PLAKA", "#2386"}, {"EHL_IL", "#2475"}, {"EHL_NO", "#2476"}, {"EHL_TAR", "#3344"}},
    "#2773"};

// ---- Truck and driver

void TFrmYukle::OfferDrivers()
{
    // Remembered so that KamyonExit can tell a new plate from an untouched one, and
    // editSoforIsimExit judges the driver by the plate the picker is narrowed to.
    driversPlate = Kamyon->Text().trimmed();
    auto* picker = static_cast<TRehberBtn*>(FindComponent("rhbrSofor"));
    picker->LURestriction = {"PLAKA = $1", {driversPlate}};
    picker->SetEnabled(!driversPlate.isEmpty());
}

void TFrmYukle::ShowHeader()
{
    TShippingForm::ShowHeader();
    Kamyon->SetText(Belge.Ust.KAMYONNO);
    editSoforIsim->SetText(Belge.Ust.SOFORISIM);
    // Reads the plate from the field, so it has to follow the SetText above.
    OfferDrivers();
    if (std::ranges::any_of(Belge.Lines(), &TSevkTra::IRSFLAG))
        ShowMessageDialog(Msg(2795, "Documents were made of"), mkNotice);
}

void TFrmYukle::KamyonExit(TComponent*)
{
    const QString plate = Kamyon->Text().trimmed();
    if (plate == driversPlate)
        return;
    // A driver goes with his truck, so a new plate drops him. An unknown plate leaves driversPlate
    // as it was, and the next exit therefore checks it again.
    editSoforIsim->Clear();
    if (plate.isEmpty() || ReadTruck(plate))
        OfferDrivers();
    else
        Kamyon->SetFocus();
}

void TFrmYukle::editSoforIsimExit(TComponent*)
{
    const QString driver = editSoforIsim->Text().trimmed();
    // Going back to the truck field is let through, as the plate may be what has to change.
    if (!driver.isEmpty() && ActiveControl() != Kamyon && !IsDriverOf(driversPlate, driver))
        editSoforIsim->SetFocus();
}

bool TFrmYukle::TakeHeader()
{
    const QString plate = Kamyon->Text().trimmed(), driver = editSoforIsim->Text().trimmed();
    // The exit handlers let empty fields pass, hence the second check. Belge.Ust is written only
    // when both hold, so a refusal leaves it as it was.
    if (!ReadTruck(plate))
        return Refuse(Msg(32584, "Choose a truck."), Kamyon);
    if (!IsDriverOf(plate, driver))
        return Refuse(Msg(32585, "Choose a driver of this truck."), editSoforIsim);
    Belge.Ust.KAMYONNO = plate;
    Belge.Ust.SOFORISIM = driver;
    return TShippingForm::TakeHeader();
}

// ---- Lines

void TFrmYukle::SetUpLines()
{
    const bool variants = NeededSession().Company().EsnekYap;
    cmbOlcuBr->SetEnabled(IsDegiskenOlcu());
    Gcmik2->OnExit = Method(this, &TFrmYukle::Gcmik2Exit);
    ShowField(*neYapkod, variants);
    xgKalem->BindToList(gridLines);
    OfferColumns(*xgKalem, {"YAPKOD", "YapAcik"}, variants);
    opluMalAyrmaListesi1->Visible = !LoadLimitIsFirm.IsOn();
}

void TFrmYukle::ShowLines()
{
    long double quantity = 0;
    // A set, so lines with the same TESCARI count once.
    QSet<QString> stops;
    gridLines.clear();
    for (const TSevkTra& line : Belge.Lines()) {
        gridLines.push_back(std::make_unique<TLoadingGridLine>(line));
        quantity += line.MIKTAR;
        stops += line.TESCARI;
    }
    xgKalem->ApplyChanges();
    // Without a known truck an empty one takes its place. Both members must be fresh before
    // ShowGauge, which reads nothing else.
    truck = ReadTruck(Belge.Ust.KAMYONNO).value_or(TTruck());
    load = LoadOfLines(Belge.Lines());
    ShowFacts(*SbInfo2,
        {{2214, Belge.Ust.KAMYONNO}, {2768, QuantityText(truck.capacity)}, {997, QuantityText(double(quantity))},
            {3300, QuantityText(load.weight + truck.tare)}, {2792, QuantityText(load.volume)},
            {3279, QString::number(stops.size())}});
    ShowGauge();
}

void TFrmYukle::ShowGauge()
{
    const int percent = truck.Percent(load.weight);
    Gauge->SetPosition(percent);
    // Up to 49 is green, 50 to 80 navy, and 81 is already red.
    Gauge->SetColor(percent < 50 ? clGreen : percent <= 80 ? clNavy : clRed);
    Gauge_L->SetCaption(Msg(32575, "Load") + QString(" %%1").arg(percent));
}

// EditorFactor and ShowLine both ask this: the factor becomes 1 just where the box shows the first
// unit, so figure and unit agree.
static const TSpecialParam loadingInMainUnit{
    "SEVKYUKLEME", "OLCUBIRIMIKULLANMA", 44332, "Loadings take quantities in the main unit"};

// Quantities are typed in the unit that was ordered, with CEVRIMYAP or without; or by the line's own measure.
double TFrmYukle::EditorFactor() const
{
    // The factor is typed units per main unit: with 1/12, 36 pieces show as 3, and a typed 2 means
    // 24.
    const double ordered = Source && !loadingInMainUnit.IsOn() ? Source->line.Cevrim : 1;
    const double factor = IsDegiskenOlcu() ? Kalem.F_YEDEK2 : ordered;
    // A measure or conversion that is not set must not turn a quantity into nothing, so it counts
    // as 1.
    return factor > 0 ? factor : 1;
}

void TFrmYukle::ShowLine()
{
    TShippingForm::ShowLine();
    // TakeLine stores the index plus one, which leaves 0 for "no unit chosen".
    if (Source && IsDegiskenOlcu() && Kalem.I_YEDEK2 > 0)
        cmbOlcuBr->SetItemIndex(Kalem.I_YEDEK2 - 1);
    else if (Source && loadingInMainUnit.IsOn())
        cmbOlcuBr->SetItemIndex(0);
}

void TFrmYukle::ShowDetails()
{
    // Without a source the empty one blanks the fields, so nothing of the previous line stays.
    const TSourceLine source = Source.value_or(TSourceLine());
    neCAdi->SetText(CodeAndName(source.customer, source.customerName));
    neTesCari->SetText(CodeAndName(source.line.TESCARI, source.line.TesCariAdi));
    neSAdi->SetText(CodeAndName(source.line.STOKKODU, source.line.StokAdi));
    neYapkod->SetText(CodeAndName(source.line.YAPKOD, source.line.YapAcik));
    neSevkMik->SetText(QuantityInBothUnits(source.quantity));
    neTesMik->SetText(QuantityInBothUnits(source.passedOn));
    neStokMik->SetText(QuantityText(Source ? Belge.Balance(Kalem, true) : 0));
}

void TFrmYukle::PickSource()
{
    const std::optional<TPickedRow> row = ShowTablePicker({.table = "YUKLEMEVIEW",
        .columns = {{"FISNO", "#2984"}, {"SIRA", "#1928"}, {"CARI_ISIM", "#1122"}, {"STOK_KODU", "#500"},
            {"STOK_ADI", "#1575"}},
        .restriction = {OpenDispatchCondition(), {}},
        .caption = Msg(2176, "Dispatch order")});
    if (row)
        TakeSource(row->Key(), (*row)["SIRA"].toInt());
}

// With variable measures the second quantity says what the typed one comes to in the first unit.
void TFrmYukle::Gcmik2Exit(TComponent*)
{
    const double measured = Gcmik2->AsFloat();
    // F_YEDEK1 is rounded as quantities are, so a figure that merely repeats it is not taken for a
    // new entry.
    const bool typed = measured > 0 && measured != RoundToDecimals(Kalem.F_YEDEK1, GetNDSVal()[ndstMiktar]);
    if (!IsDegiskenOlcu() || Belge.Prm.OlcuBirimiTablodan != 'D' || !typed || cmbOlcuBr->ItemIndex() < 1)
        return;
    Kalem.MIKTAR = measured;
    // With 5 typed in dbMik and 20 here, MIKTAR is 20 and the factor 5 / 20 = 0.25, which
    // EditorFactor returns from now on. The field then goes to 0, so leaving it again does
    // nothing.
    Kalem.F_YEDEK2 = dbMik->AsFloat() / measured;
    Gcmik2->SetFloat(0);
}

bool TFrmYukle::TakeLine()
{
    if (!TShippingForm::TakeLine())
        return false;
    if (!Source || !Source->open)
        return Refuse(Msg(3210, "There is no such open dispatch line."), dbSipNO);
    if (IsDegiskenOlcu()) {
        Kalem.I_YEDEK2 = cmbOlcuBr->ItemIndex() + 1;
        if (Source->line.I_YEDEK1 == 0)  // what was measured in another unit is fixed, as a parcel is
            Kalem.I_YEDEK1 = std::max(cmbOlcuBr->ItemIndex(), 0);
    }
    // Under a firm limit nothing is said here; MayComplete stops the document instead.
    if (truck.Overloaded(load.weight) && !LoadLimitIsFirm.IsOn())
        ShowMessageDialog(Msg(2827, "The truck's capacity is exceeded."), mkNotice);
    return true;
}

// ---- The whole document

bool TFrmYukle::MayComplete()
{
    if (!truck.Overloaded(load.weight))
        return true;
    const QString warning = Msg(2827, "The truck's capacity is exceeded.");
    // Without a firm limit the user may overrule the warning; with one, completing is refused and
    // the focus goes back to the lines.
    if (!LoadLimitIsFirm.IsOn())
        return ShowMessageDialog(warning + ' ' + Msg(2819, "Go on?"), mkYesNo) == mrYes;
    ShowMessageDialog(warning, mkNotice);
    FocusLater(dbSipNO);
    return false;
}

void TFrmYukle::Completed()
{
    if (LoadLimitIsFirm.IsOn())
        ShowPicking(this);
}

void TFrmYukle::ShowPicking(TComponent*) { ShowPickingList(Owner(), Belge.Ust.BELGENO); }
