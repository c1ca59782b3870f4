// Vehicle types (65), vehicles (66) and the drivers of a vehicle. A check that fails sends the user to the field.
#pragma once
#include "module/invoice/setup/code_forms.h"

// A const at namespace scope is private to its source file unless declared extern, so the
// definitions need this declaration in sight to be usable by other forms.
extern const TPickerDef VehicleTypes, Vehicles;

// Keeps the types whose description, limit and unit cost TKamyon copies into a vehicle. A later
// change here does not reach vehicles that took the values before.
class TAracTip : public TTanimFrm {
public:
    explicit TAracTip(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> TipGrp{UstPnl, "TipGrp"};
    // Has no source or field, unlike the edits below. Its text is a key to search by, and
    // ShowRecord has to fill it.
    Ctl<TKorEdit> TipKod{TipGrp, "TipKod", {.label = 2414, .chars = 10, .max = 8, .button = "TipKodRehBtn",
        .lookup = &VehicleTypes, .exit = ON(TipKodExit)}};
    Ctl<TDBKEdit> Aciklama{TipGrp, "Aciklama", {.label = 2415, .chars = 30, .source = TanimDS, .field = "ACIKLAMA"}};
    Ctl<TDBNumber> BirimMaliyet{TipGrp, "BirimMaliyet", {.label = 2416, .chars = 14, .nds = ndstFiyat,
        .source = TanimDS, .field = "BIRIMMALIYET"}};
    Ctl<TDBNumber> IstihabHaddi{TipGrp, "IstihabHaddi", {.label = 2417, .chars = 14, .nds = ndstMiktar,
        .source = TanimDS, .field = "ISTIHABHADDI"}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return TipKod; }
    void ShowRecord() override { TipKod->SetText(Tanim->FieldByName("ARACTIPKOD").AsString()); }
    void Check() override;
    // The values themselves are not looked at: the code is read from TipKod, so it must already
    // stand there.
    void ApplyLinkValues(const std::vector<TControlValue>&) override { TipKodExit(nullptr); }
private:
    void TipKodExit(TComponent*);
};

// Keeps the vehicles, each with its type, owner and branch. The list also shows the driver, who is
// not a column of ARAC but is written in row by row from KAMYONSOFOR.
class TKamyon : public TSubeliTanimFrm {
public:
    explicit TKamyon(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> AracGrp{UstPnl, "AracGrp", {.msg = 37046}};
    // Searched by and not bound to the record, so ShowRecord sets its text.
    Ctl<TKorEdit> AracKodu{AracGrp, "AracKodu", {.label = 2358, .chars = 10, .max = 8, .button = "AracKoduRehBtn",
        .lookup = &Vehicles, .exit = ON(AracKoduExit)}};
    // Bound to the record and without an exit handler, so choosing a plate here does not load the
    // vehicle that has it. Only ApplyLinkValues goes from a plate to a vehicle.
    Ctl<TDBKEdit> Plaka{AracGrp, "Plaka", {.label = 2359, .chars = 16, .button = "PlakaRehBtn", .lookup = &Plates,
        .source = TanimDS, .field = "PLAKA"}};
    Ctl<TDBKEdit> Model{AracGrp, "Model", {.label = 2512, .chars = 20, .source = TanimDS, .field = "MODEL"}};
    Ctl<TDBNumber> Darasi{AracGrp, "Darasi", {.label = 2513, .chars = 14, .nds = ndstMiktar, .source = TanimDS,
        .field = "DARASI"}};
    // The two handlers work as a pair: change notes that the user typed a code, and exit fetches
    // the type's values only if that was noted.
    Ctl<TDBKEdit> TipKod{AracGrp, "TipKod", {.label = 2414, .chars = 10, .button = "TipKodRehBtn",
        .lookup = &VehicleTypes, .source = TanimDS, .field = "ARACTIPKOD", .exit = ON(TipKodExit),
        .change = ON(TipKodChange)}};
    Ctl<TDBKEdit> Aciklama{AracGrp, "Aciklama", {.label = 731, .chars = 28, .source = TanimDS, .field = "ACIKLAMA"}};
    // Starts as the type's ISTIHABHADDI, whose label it shares, but is the vehicle's own value and
    // can be altered here.
    Ctl<TDBNumber> IstihabAdedi{AracGrp, "IstihabAdedi", {.label = 2417, .chars = 14, .nds = ndstMiktar,
        .source = TanimDS, .field = "ISTIHABADEDI"}};
    Ctl<TDBNumber> BirimMaliyet{AracGrp, "BirimMaliyet", {.label = 2416, .chars = 14, .nds = ndstFiyat,
        .source = TanimDS, .field = "BIRIMMALIYET"}};
    Ctl<TGroupBox> SahipGrp{UstPnl, "SahipGrp", {.msg = 37047}};
    Ctl<TDBKEdit> FirmaKodu{SahipGrp, "FirmaKodu", {.label = 37008, .chars = 16, .button = "FirmaKoduRehBtn",
        .lookup = &Owners, .source = TanimDS, .field = "FIRMA_KODU", .exit = ON(FirmaKoduExit)}};
    // Kept in the vehicle's record as a copy of the owner's name, renewed when the user leaves
    // FirmaKodu.
    Ctl<TDBKEdit> FirmaIsmi{SahipGrp, "FirmaIsmi", {.label = 916, .chars = 28, .source = TanimDS,
        .field = "FIRMA_ISMI"}};
    Ctl<TDBKEdit> RuhNo{SahipGrp, "RuhNo", {.label = 2777, .chars = 16, .source = TanimDS, .field = "RUH_NO"}};
    Ctl<TDBKEdit> RuhTar{SahipGrp, "RuhTar", {.label = 2778, .chars = 12, .source = TanimDS, .field = "RUH_TAR"}};
    Ctl<TDBKEdit> TesEden{SahipGrp, "TesEden", {.label = 2779, .chars = 28, .source = TanimDS, .field = "TES_EDEN"}};
    // Hidden in the package without branches, and Check then leaves the branches out.
    Ctl<TGroupBox> SubeGrp{UstPnl, "SubeGrp", {.msg = 9721}};
    Ctl<TSubeIsletme> SubeIsletme{SubeGrp, "SubeIsletme"};
    Ctl<TKorBitButton> btnSofor{AltPnl, "btnSofor", {.msg = 37005, .click = ON(btnSoforClick)}};
    // clang-format on
    static const TPickerDef Plates, Owners;
protected:
    void FormCreate(TComponent* sender) override;
    void Activate() override;
    TWinControl* Key() override { return AracKodu; }
    void ShowRecord() override;
    void Check() override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
private:
    // Runs after every insert, the branch handler's defaults first and its own on top of them.
    void Begun(TXKorSet& set);
    void AracKoduExit(TComponent*);
    void TipKodChange(TComponent*);
    void TipKodExit(TComponent*);
    void FirmaKoduExit(TComponent*);
    void btnSoforClick(TComponent*);
    // Replaces the whole map. The caller refreshes the list, as Activate does.
    void ReadDrivers();
    void ListeWriteData(int row);

    // A count of 0 means no driver, 1 makes the other fields valid, and more than 1 means they
    // belong to whichever driver was read last.
    struct TDrivers {  // of one plate
        int count = 0;
        QString name, licence, province;  // of the only one
        QDateTime date;
    };
    // By plate as KAMYONSOFOR holds it. The lookup is exact, so a plate written differently in
    // ARAC finds no drivers.
    QHash<QString, TDrivers> drivers;
    bool typeEntered = false;       // by the user, since the record is shown
    TXKorSet::Event branchesBegun;  // what a form with branches does with a new record
};

// Shows the drivers of one plate only. The plate is fixed when the form is made, so another
// vehicle needs another form.
class TKamyonSoforFrm : public TTanimFrm {
public:
    // Use AlterCreate to open the form, as it also settles the program under which it runs.
    TKamyonSoforFrm(TComponent* owner, const QString& plate);
    static TKamyonSoforFrm* AlterCreate(TComponent* Sender, const QString& plaka);  // shown
    // clang-format off
    Ctl<TGroupBox> SoforGrp{UstPnl, "SoforGrp"};
    // The second half of the key, with the plate as the first. Not bound to the record, so
    // ShowRecord fills it.
    Ctl<TKorEdit> SoforIsim{SoforGrp, "SoforIsim", {.label = 2474, .chars = 30, .max = 50, .exit = ON(SoforIsimExit)}};
    Ctl<TDBKEdit> EhlNo{SoforGrp, "EhlNo", {.label = 2476, .chars = 16, .source = TanimDS, .field = "EHL_NO"}};
    Ctl<TDBKEdit> EhlTar{SoforGrp, "EhlTar", {.label = 3344, .chars = 12, .source = TanimDS, .field = "EHL_TAR"}};
    Ctl<TDBKEdit> EhlIl{SoforGrp, "EhlIl", {.label = 2475, .chars = 20, .source = TanimDS, .field = "EHL_IL"}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return SoforIsim; }
    void ShowRecord() override { SoforIsim->SetText(Tanim->FieldByName("SOFORISIM").AsString()); }
    void Check() override;
private:
    void Begun(TXKorSet& set);
    void SoforIsimExit(TComponent*);
    const QString plate;  // drivers hang on it, not on the vehicle's code
};
