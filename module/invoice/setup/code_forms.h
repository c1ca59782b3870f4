// Codes that documents name: cost centres and withholding codes, each of a business unit and branch or of all.
#pragma once
#include "module/ui/definitions/definition_form.h"
#include "module/ui/controls/branch_panel.h"

// A derived form must hand its panel to UseBranches before a record is begun or checked, because
// AfterInsert and Check use the pointer without a test.
class TSubeliTanimFrm : public TTanimFrm {  // a record belongs to a business unit and a branch
protected:
    using TTanimFrm::TTanimFrm;
    // The panel is kept by pointer and not owned. It has to outlive its use here, which holds for
    // the derived forms because it is a member of each.
    void UseBranches(TSubeIsletme& panel);  // after the dataset was opened
    // An override has to call this one, or the unit and branch go untested.
    void Check() override;
    // An override has to call this one as well, or the panel keeps showing the place of the record
    // before.
    void ShowRecord() override;
private:
    // UseBranches connects this only after it has set the pointer.
    void AfterInsert(TXKorSet& set) { branches->AfterInsert(set); }
    TSubeIsletme* branches = nullptr;
};

// A record is looked up by MKOD alone, so a code means one cost centre whatever its branch.
// TfrmTevkGiris looks up by branch and unit too.
class TMasrafMerkezi : public TSubeliTanimFrm {
public:
    explicit TMasrafMerkezi(TComponent* owner);
    QStringList GetLogKeyData() const override { return {MKod->Text()}; }
    // clang-format off
    Ctl<TGroupBox> KodGrp{UstPnl, "KodGrp"};
    // Has no data source: ShowRecord fills it, and leaving it looks up the record. KodGrp has to
    // be declared above it, since members are built in the order of declaration and this one needs
    // its parent.
    Ctl<TKorEdit> MKod{KodGrp, "MKod", {.label = 1171, .chars = 15, .max = 15, .button = "MKodRehBtn",
        .lookup = &CostCentres, .exit = ON(MKodExit)}};
    Ctl<TDBKEdit> Aciklama{KodGrp, "Aciklama", {.label = 1172, .chars = 30, .source = TanimDS, .field = "ACIKLAMA"}};
    Ctl<TDBKEdit> MuhKod{KodGrp, "MuhKod", {.label = 1173, .chars = 20, .button = "MuhKodRehBtn",
        .lookup = &DetailAccounts, .source = TanimDS, .field = "MUHKOD", .exit = ON(AccountExit)}};
    Ctl<TDBKEdit> SatMuhKod{KodGrp, "SatMuhKod", {.label = 1461, .chars = 20, .button = "SatMuhKodRehBtn",
        .lookup = &DetailAccounts, .source = TanimDS, .field = "SATMUHKOD", .exit = ON(AccountExit)}};
    Ctl<TGroupBox> SubeGrp{UstPnl, "SubeGrp", {.msg = 9721}};
    Ctl<TSubeIsletme> SubeIsletme{SubeGrp, "SubeIsletme"};
    // clang-format on
    static const TPickerDef CostCentres;
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return MKod; }
    void ShowRecord() override;
    void Check() override;
private:
    void MKodExit(TComponent*);
    // Runs before a deletion and stops it with a warning when certain movements name the cost
    // centre.
    void Deleting(TXKorSet& set);
};

// The same OZELKOD may be defined for one branch, for a whole unit and for all, so branch and unit
// belong to the key.
class TfrmTevkGiris : public TSubeliTanimFrm {
public:
    explicit TfrmTevkGiris(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> KodGrp{UstPnl, "KodGrp"};
    Ctl<TKorEdit> OzelKod{KodGrp, "OzelKod", {.label = 9713, .chars = 8, .max = 8, .button = "OzelKodRehBtn",
        .lookup = &SpecialCodes, .exit = ON(OzelKodExit)}};
    Ctl<TDBKEdit> Aciklama{KodGrp, "Aciklama", {.label = 731, .chars = 30, .source = TanimDS, .field = "ACIKLAMA"}};
    // Numerator of the share whose denominator is Payda: 5 and 10 make five tenths.
    Ctl<TDBNumber> Pay{KodGrp, "Pay", {.label = 1856, .chars = 6, .source = TanimDS, .field = "PAY"}};
    Ctl<TDBNumber> Payda{KodGrp, "Payda", {.label = 1857, .chars = 6, .source = TanimDS, .field = "PAYDA"}};
    Ctl<TDBKEdit> BitisTarihi{KodGrp, "BitisTarihi", {.label = 9722, .chars = 12, .source = TanimDS,
        .field = "D_YEDEK7"}};
    Ctl<TGroupBox> HesapGrp{UstPnl, "HesapGrp", {.msg = 9723}};
    Ctl<TDBKEdit> AlisHesapKodu{HesapGrp, "AlisHesapKodu", {.label = 9724, .chars = 20, .button = "AlisHesapKoduRehBtn",
        .lookup = &DetailAccounts, .source = TanimDS, .field = "ALIS_HESAP_KODU", .exit = ON(AccountExit)}};
    Ctl<TDBKEdit> SatisHesapKodu{HesapGrp, "SatisHesapKodu", {.label = 9725, .chars = 20,
        .button = "SatisHesapKoduRehBtn", .lookup = &DetailAccounts, .source = TanimDS, .field = "SATIS_HESAP_KODU",
        .exit = ON(AccountExit)}};
    // Hidden by the constructor while no switch for electronic documents is on.
    Ctl<TDBNumber> EFatKod{HesapGrp, "EFatKod", {.label = 9726, .chars = 8, .button = "EFatKodRehBtn",
        .lookup = &EDocumentCodes, .source = TanimDS, .field = "I_YEDEK3"}};
    Ctl<TGroupBox> SubeGrp{UstPnl, "SubeGrp", {.msg = 9721}};
    Ctl<TSubeIsletme> SubeIsletme{SubeGrp, "SubeIsletme"};
    // clang-format on
    static const TPickerDef SpecialCodes, EDocumentCodes;
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return OzelKod; }
    void ShowRecord() override;
    void Check() override;
private:
    void OzelKodExit(TComponent*);
    // Reads the fields as they are now, including typed values, which is why the stored place is
    // kept apart in readAt.
    QStringList Place() const { return {Value("SUBE_KODU"), Value("ISLETME_KODU")}; }
    QString Value(const char* field) const { return Tanim->FieldByName(field).AsString(); }
    QStringList readAt;  // branch and business unit of the record that is shown, as it is stored
};
