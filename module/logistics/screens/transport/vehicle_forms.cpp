/*
 * Three entry forms work on the tables ARACTIP, ARAC and KAMYONSOFOR. The key field of each form
 * is not bound to the record: leaving it hands the trimmed key to FindOrBegin, ShowRecord copies
 * the current record's key back into it, and Check sends the user back when the key is empty. In
 * TKamyon a type code copies the values of that type into the vehicle, and an owner code fetches
 * the owner's name. Drivers belong to a plate, so TKamyon keeps a map by plate for its list and
 * opens the drivers' form with the plate of the current record.
 */
#include "module/logistics/screens/transport/vehicle_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/ui/links/label_link.h"
#include "platform/base/errors.h"

const TPickerDef VehicleTypes{"ARACTIP",
    {{"ARACTIPKOD", "#2414"}, {"ACIKLAMA", "#731"}, {"BIRIMMALIYET", "#2397"}, {"ISTIHABHADDI", "#2362"}}, "#3191"};
const TPickerDef Vehicles{"ARAC", {{"ARACKODU", "#2358"}, {"PLAKA", "#2359"}}, "#2997"};

// After a post, and from the beginning, each of these forms stands ready for a new record.
static void BeginAnew(TXQuery& records)
{
    records.AfterOpenOpr = aoInsert;
    records.AfterInsertOpr = aiInsert;
    records.AfterUpdateOpr = auNext;
    records.AfterDeleteOpr = adInsert;
}

// ---- Types

TAracTip::TAracTip(TComponent* owner)
    : TTanimFrm(owner, "AracTip", {.tag = 37009, .width = 760, .height = 480}, "ARACTIP", {"ARACTIPKOD"})
{}

void TAracTip::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    Columns(
        {{2414, "ARACTIPKOD", 100}, {2415, "ACIKLAMA", 260}, {2416, "BIRIMMALIYET", 130}, {2417, "ISTIHABHADDI", 130}});
    // Set before Open, because the action after opening is one of those chosen here.
    BeginAnew(*Tanim);
    Open("select * from ARACTIP", "ARACTIPKOD");
}

void TAracTip::TipKodExit(TComponent*)
{
    // An empty code begins nothing, so the user can pass through the field without losing the
    // record on screen.
    if (const QString code = TipKod->Text().trimmed(); !code.isEmpty())
        FindOrBegin({{"ARACTIPKOD", code}});
}

void TAracTip::Check()
{
    if (Tanim->FieldByName("ARACTIPKOD").AsString().trimmed().isEmpty())
        SendBack(TipKod);
}

// ---- Vehicles

const TPickerDef TKamyon::Plates{"ARAC", {{"PLAKA", "#2386"}}, "#3193"};
const TPickerDef TKamyon::Owners{"CASABIT", {{"CARI_KOD", "#1121"}, {"CARI_ISIM", "#1122"}}, "#37008"};

TKamyon::TKamyon(TComponent* owner)
    : TSubeliTanimFrm(owner, "Kamyon", {.tag = 37010, .width = 1180, .height = 640}, "ARAC", {"ARACKODU"})
{
    // The name is not typed here, as FirmaKoduExit takes it from CASABIT.
    FirmaIsmi->SetReadOnly(true);
    LinkLabelOf(*FirmaKodu, {5, 2}, "CARI_KOD");
    // 65 is the program of vehicle types, and TipKod is the name of the code field on its form.
    LinkLabelOf(*TipKod, {1, 65}, "TipKod");
}

void TKamyon::FormCreate(TComponent* sender)
{
    TSubeliTanimFrm::FormCreate(sender);
    Columns({{2358, "ARACKODU", 80}, {2359, "PLAKA", 100}, {2512, "MODEL", 80}, {2513, "DARASI", 80},
        {37008, "FIRMA_KODU", 110}, {916, "FIRMA_ISMI", 160}, {2777, "RUH_NO", 90}, {2778, "RUH_TAR", 90},
        {2779, "TES_EDEN", 110}, {2387, "ISIM", 150}, {2774, "EHL_NO", 90}, {2775, "EHL_TAR", 90},
        {2776, "EHL_IL", 100}});
    // ListeWriteData looks each plate up in this map, so the map is read and the handler set
    // before Open brings the rows.
    ReadDrivers();
    Liste->OnWriteData = Method(this, &TKamyon::ListeWriteData);
    Open("select * from ARAC", "ARACKODU");
    UseBranches(*SubeIsletme);
    constexpr int packageWithoutBranches = 2;
    // Only the low byte tells the package: 0x0302 & 0xff gives 2 and hides the group. Check goes
    // by that visibility and then skips the branch checks as well.
    if ((NeededSession().State().KorvanUrunNumarasi & 0xff) == packageWithoutBranches)
        SubeGrp->SetVisible(false);
    // The handler found here is kept, since Begun calls it first. The exchange has to come before
    // the Insert below, or the first new record would miss the defaults that Begun sets.
    branchesBegun = std::exchange(Tanim->AfterInsert, Method(this, &TKamyon::Begun));
    BeginAnew(*Tanim);
    // Open ran before BeginAnew in this form, so the action after opening was not yet chosen and
    // the first new record is begun by hand.
    Tanim->Insert();
    StartAtKey();
}

void TKamyon::Activate()
{
    TSubeliTanimFrm::Activate();
    // The form can be activated while the set is closed, and then there are no rows to refresh.
    if (!Tanim->Active())
        return;
    ReadDrivers();  // they may come from their own window
    Liste->Refresh();
}

void TKamyon::Begun(TXKorSet& set)
{
    constexpr int common = -1;
    branchesBegun(set);
    // In a company with IsletmeKodu 0, a new vehicle that is not already common to all gets 0 and
    // -1: a record begun with 1 and 3 ends as 0 and -1, while one begun with -1 stays as it was.
    if (NeededSession().Company().IsletmeKodu == 0 && set.FieldByName("ISLETME_KODU").AsInteger() != common) {
        set.FieldByName("ISLETME_KODU").Set(0);
        set.FieldByName("SUBE_KODU").Set(common);
    }
    set.FieldByName("RUH_TAR").Set(Today());
}

void TKamyon::ShowRecord()
{
    AracKodu->SetText(Tanim->FieldByName("ARACKODU").AsString());
    // Cleared for each record shown, or a type typed for the last vehicle would overwrite the
    // values of this one.
    typeEntered = false;
    TSubeliTanimFrm::ShowRecord();
}

void TKamyon::AracKoduExit(TComponent*)
{
    if (const QString code = AracKodu->Text().trimmed(); !code.isEmpty())
        FindOrBegin({{"ARACKODU", code}});
}

// A link may know the plate alone.
void TKamyon::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    // Only a plate that belongs to a vehicle is turned into its code. For an unknown plate the new
    // record is not cancelled and keeps what the link wrote.
    for (const TControlValue& value : values)
        if (TXQuery found; value.Name.compare("PLAKA", Qt::CaseInsensitive) == 0
            && found.RecSQL(Sql("Select ARACKODU From ARAC Where PLAKA = %1", value.Value))) {
            Tanim->Cancel();  // the link wrote it into the new record
            AracKodu->SetText(found.Fields(0).AsString());
        }
    // Loads the vehicle by the code that stands in the field, whether it came from the plate or
    // from the link itself. With an empty field this does nothing.
    AracKoduExit(nullptr);
}

void TKamyon::TipKodChange(TComponent*)
{
    // While the field merely follows the record, both texts are equal and the flag stays as it is.
    // Once set, it survives typing the old code again: from T1 to T2 and back to T1 still counts
    // as entered, so the values of T1 are fetched anew.
    typeEntered |= Tanim->Active() && TipKod->Text() != Tanim->FieldByName("ARACTIPKOD").AsString();
}

// A type that is entered, perhaps once more, gives the vehicle its values. Who only passes the field keeps his own.
void TKamyon::TipKodExit(TComponent*)
{
    const QString code = Tanim->FieldByName("ARACTIPKOD").AsString().trimmed();
    // The exchange uses the flag up, so a second pass through the field without typing leaves the
    // vehicle's own values alone.
    if (code.isEmpty() || !std::exchange(typeEntered, false))
        return;
    TXQuery type;
    // The flag is already cleared here, so leaving the field again without typing raises no second
    // complaint. Check looks the type up once more.
    if (!type.RecSQL(Sql("Select ACIKLAMA, ISTIHABHADDI, BIRIMMALIYET From ARACTIP Where ARACTIPKOD = %1", code)))
        return FocusLater(TipKod);
    if (!Tanim->Edit())
        return;
    // Columns pair with the Select by position, not by name: the type's ISTIHABHADDI, second in
    // both lists, goes into the vehicle's ISTIHABADEDI. Change both orders together.
    for (int i = 0; const char* column : {"ACIKLAMA", "ISTIHABADEDI", "BIRIMMALIYET"})
        Tanim->FieldByName(column).Set(type.Fields(i++).Value());
}

void TKamyon::FirmaKoduExit(TComponent*)
{
    const QString code = Tanim->FieldByName("FIRMA_KODU").AsString().trimmed();
    if (code.isEmpty())
        return;
    TXQuery owner;
    if (!owner.RecSQL(Sql("Select CARI_ISIM From CASABIT Where CARI_KOD = %1", code)))
        FocusLater(FirmaKodu);
    else if (const QString name = owner.Fields(0).AsString();
             name != Tanim->FieldByName("FIRMA_ISMI").AsString() && Tanim->Edit())
        Tanim->FieldByName("FIRMA_ISMI").Set(name);
}

void TKamyon::Check()
{
    const auto value = [&](const char* column) { return Tanim->FieldByName(column).AsString().trimmed(); };
    // An empty code is not missing, which makes owner and type optional. Plate and vehicle code
    // are tested for being empty instead.
    const auto missing = [](const char* statement, const QString& code) {
        return !code.isEmpty() && !TXQuery().RecSQL(Sql(statement, code));
    };
    if (missing("Select 1 From CASABIT Where CARI_KOD = %1", value("FIRMA_KODU")))
        SendBack(FirmaKodu);
    if (value("PLAKA").isEmpty())
        SendBack(Plaka);
    if (value("ARACKODU").isEmpty())
        SendBack(AracKodu);
    if (missing("Select 1 From ARACTIP Where ARACTIPKOD = %1", value("ARACTIPKOD")))
        SendBack(TipKod);
    if (SubeGrp->Visible())
        TSubeliTanimFrm::Check();
}

// ---- Their drivers in the list

void TKamyon::ReadDrivers()
{
    drivers.clear();
    TXQuery all;
    for (all.RecSQL("Select PLAKA, SOFORISIM, EHL_NO, EHL_IL, EHL_TAR From KAMYONSOFOR"); !all.Eof(); all.Next()) {
        TDrivers& known = drivers[all.Fields(0).AsString()];
        // The count grows with each driver while the other values are overwritten. Three drivers
        // leave count 3 and the data of the last one read, which is why those data are used only
        // when the count is 1.
        known = {known.count + 1, all.Fields(1).AsString(), all.Fields(2).AsString(), all.Fields(3).AsString(),
            all.Fields(4).AsDateTime()};
    }
}

void TKamyon::ListeWriteData(int row)
{
    // Finds a grid column by its field, so the order in FormCreate may change. Index 1 with one
    // fixed column gives 2. A field that is not among the columns throws.
    const auto column = [&](const char* field) {
        for (int i = 0; i < Liste->StrColumnCount(); i++)
            if (Liste->StrColumns(i).DataField == field)
                return i + Liste->FixedCols();
        throw std::logic_error(field);
    };
    // An unknown plate yields a default entry with count 0 and adds nothing to the map.
    const TDrivers known = drivers.value(Liste->Cells(column("PLAKA"), row));
    if (known.count == 0)
        return;  // whoever stands in the vehicle's own row
    // With several drivers no single licence would be right, so those cells are emptied.
    const bool one = known.count == 1;
    Liste->SetCells(column("ISIM"), row, one ? known.name : Msg(37007, "Several drivers"));
    Liste->SetCells(column("EHL_NO"), row, one ? known.licence : QString());
    Liste->SetCells(column("EHL_TAR"), row, one ? DateText(known.date) : QString());
    Liste->SetCells(column("EHL_IL"), row, one ? known.province : QString());
}

// Of the vehicle above or, where none is begun, of the one that is chosen in the list.
void TKamyon::btnSoforClick(TComponent*)
{
    if (AracKodu->Text().trimmed().isEmpty() && Tanim->FieldByName("PLAKA").IsNull())
        Liste->SelectIntoSource();
    // The drivers' form selects by plate and writes it into its records, so it is not opened
    // without one.
    if (const QString plate = Tanim->FieldByName("PLAKA").AsString().trimmed(); plate.isEmpty())
        FocusLater(Plaka);
    else
        TKamyonSoforFrm::AlterCreate(Owner(), plate);
}

// ---- Drivers

TKamyonSoforFrm::TKamyonSoforFrm(TComponent* owner, const QString& plate)
    : TTanimFrm(
        owner, "KamyonSoforFrm", {.tag = 37006, .width = 760, .height = 480}, "KAMYONSOFOR", {"PLAKA", "SOFORISIM"}),
      plate(plate)
{}

// In force while it is used is the program of vehicles, or that of drivers in the library that keeps them.
TKamyonSoforFrm* TKamyonSoforFrm::AlterCreate(TComponent* Sender, const QString& plaka)
{
    const int module = NeededSession().Module();
    const TFormPlace place{.module = module, .program = module == 1 ? 66 : 3, .catalogue = 1};
    auto* form = DilCreate<TKamyonSoforFrm>(place, Sender, plaka);
    form->Show();
    return form;
}

void TKamyonSoforFrm::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    SetCaption(Msg(37006, "Drivers of the vehicle:") + ' ' + plate);
    Columns({{2474, "SOFORISIM", 220}, {2476, "EHL_NO", 130}, {3344, "EHL_TAR", 120}, {2475, "EHL_IL", 160}});
    BeginAnew(*Tanim);
    // Open begins a new record at once, so the handler that gives it its plate must be in place
    // before.
    Tanim->AfterInsert = Method(this, &TKamyonSoforFrm::Begun);
    Open(Sql("select * from KAMYONSOFOR where PLAKA = %1", plate), "SOFORISIM");
}

void TKamyonSoforFrm::Begun(TXKorSet& set)
{
    // No field on the form shows the plate. Without this line a new driver would belong to no
    // vehicle.
    set.FieldByName("PLAKA").Set(plate);
    set.FieldByName("EHL_TAR").Set(Today());
}

void TKamyonSoforFrm::SoforIsimExit(TComponent*)
{
    // Plate and name form the key together: the same name under another plate is another record.
    if (const QString name = SoforIsim->Text().trimmed(); !name.isEmpty())
        FindOrBegin({{"PLAKA", plate}, {"SOFORISIM", name}});
}

void TKamyonSoforFrm::Check()
{
    if (Tanim->FieldByName("SOFORISIM").AsString().trimmed().isEmpty())
        SendBack(SoforIsim);
}
