// The package types and payment types of export documents. With export e-invoices each needs its international code.
#pragma once
#include "module/invoice/setup/code_forms.h"
#include "module/ui/controls/small_data_controls.h"

// Two forms built alike edit export codes: an unbound key edit finds or begins the record, and
// bound controls fill its columns. Both override the same steps of the base form for building,
// showing and checking a record, and both add a handler that runs before a deletion. The payment
// form also runs a second query with its own data source, whose rows depend on the type chosen on
// its first page. The key of that type is passed between the pages in described.
class TfrmPaketTanim : public TSubeliTanimFrm {
public:
    explicit TfrmPaketTanim(TComponent* owner);
    static const TPickerDef Packages;
    // clang-format off
    Ctl<TGroupBox> pnKayit{UstPnl, "pnKayit"};
    // It is unbound: ShowRecord fills it from the record, and txtKodExit searches for what was
    // typed.
    Ctl<TKorEdit> txtKod{pnKayit, "txtKod", {.label = 4081, .chars = 16, .max = 15, .button = "rhbPaket", .lookup = &Packages,
        .exit = ON(txtKodExit)}};
    Ctl<TDBKEdit> txtaciklama{pnKayit, "txtaciklama", {.label = 509, .chars = 30, .source = TanimDS, .field = "ACIKLAMA"}};
    Ctl<TDBNumber> txtBosAgirlik{pnKayit, "txtBosAgirlik", {.label = 4082, .chars = 16, .nds = ndstMiktar, .source = TanimDS,
        .field = "BOS_AGIRLIK"}};
    Ctl<TDBDistCombo> cbGrup{pnKayit, "cbGrup", {.label = 862, .chars = 16, .source = TanimDS, .field = "GRUP"}};
    // This and the next control are hidden and not checked unless export e-invoices are on. Their
    // columns are S_YEDEK1 and S_YEDEK2, the names that Check and the list columns must use.
    Ctl<TDBKEdit> txtMarka{pnKayit, "txtMarka", {.label = 4083, .chars = 30, .source = TanimDS, .field = "S_YEDEK1"}};
    Ctl<TKorComboBox> cmbCins{pnKayit, "cmbCins", {.label = 4084, .chars = 30, .source = TanimDS, .field = "S_YEDEK2"}};
    Ctl<TDBNumber> txtmaxKG{pnKayit, "txtmaxKG", {.label = 4085, .chars = 16, .nds = ndstMiktar, .source = TanimDS,
        .field = "MAX_KG"}};
    Ctl<TDBNumber> txtMaxAd{pnKayit, "txtMaxAd", {.label = 4086, .chars = 16, .nds = ndstMiktar, .source = TanimDS,
        .field = "MAX_AD"}};
    Ctl<TDBNumber> txtHacim{pnKayit, "txtHacim", {.label = 23650, .chars = 16, .nds = ndstMiktar, .source = TanimDS,
        .field = "F_YEDEK1"}};
    Ctl<TGroupBox> SubeGrp{UstPnl, "SubeGrp", {.msg = 9721}};
    Ctl<TSubeIsletme> SubeIsl{SubeGrp, "SubeIsl"};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return txtKod; }
    void ShowRecord() override;
    void Check() override;
    // The values handed over are ignored. The exit handler reads the code from the key edit, so
    // the edit must already contain it.
    void ApplyLinkValues(const std::vector<TControlValue>&) override { txtKodExit(nullptr); }
private:
    void txtKodExit(TComponent*);
    void Deleting(TXKorSet&);
};

// The constructor moves the base form's panels onto the first sheet, so the controls placed in
// UstPnl appear there although their declarations name no sheet. The descriptions live on the
// second sheet and have their own save and delete buttons.
class TfrmOdemeAcik : public TSubeliTanimFrm {
public:
    explicit TfrmOdemeAcik(TComponent* owner);
    static const TPickerDef PaymentTypes;
    // A set apart from Tanim lets descriptions be entered and posted without touching the record
    // of the type.
    Own<TXQuery> xqOdemeAciklama{this, "xqOdemeAciklama"};
    Own<TDataSource> dsOdemeAciklama{this, "dsOdemeAciklama"};
    // clang-format off
    Ctl<TPageControl> PgOdeme{this, "PgOdeme", {.align = alClient}};
    Ctl<TTabSheet> TsOdemeTip{PgOdeme, "TsOdemeTip", {.msg = 23652}};
    Ctl<TGroupBox> Panel1{UstPnl, "Panel1"};
    // Eight characters keep the number within an int: 99999999 is far below the limit of about 2.1
    // billion.
    Ctl<TKorEdit> ODEMETIP{Panel1, "ODEMETIP", {.label = 4639, .chars = 10, .max = 8, .button = "rhbOdemeTip",
        .lookup = &PaymentTypes, .exit = ON(ODEMETIPExit)}};
    Ctl<TDBKEdit> ACIKLAMA{Panel1, "ACIKLAMA", {.label = 509, .chars = 30, .source = TanimDS, .field = "ACIKLAMA"}};
    Ctl<TKorDbCheckBox> chkAkredetif{Panel1, "chkAkredetif", {.msg = 23654, .source = TanimDS, .field = "C_YEDEK1"}};
    // S_YEDEK1 holds the code of the payment means here, while the package form uses a column of
    // the same name for its mark. They belong to different tables.
    Ctl<TKorComboBox> cmbOdemeKodu{Panel1, "cmbOdemeKodu", {.label = 23655, .chars = 30, .source = TanimDS, .field = "S_YEDEK1"}};
    Ctl<TGroupBox> SubeGrp{UstPnl, "SubeGrp", {.msg = 9721}};
    Ctl<TSubeIsletme> SubeIsl{SubeGrp, "SubeIsl"};

    Ctl<TTabSheet> TsOdemeAcik{PgOdeme, "TsOdemeAcik", {.msg = 23653}};
    Ctl<TPanel> pnKayit{TsOdemeAcik, "pnKayit", {.align = alTop}};
    Ctl<TDBKEdit> txtAciklama{pnKayit, "txtAciklama", {.label = 23656, .chars = 70, .source = dsOdemeAciklama, .field = "ACIKTR"}};
    Ctl<TDBKEdit> txtAciklamaEN{pnKayit, "txtAciklamaEN", {.label = 23657, .chars = 70, .source = dsOdemeAciklama,
        .field = "ACIKEN"}};
    // Entering this edit saves the description, so tabbing on from the second text is enough and
    // the button is not needed.
    Ctl<TEdit> Golge_aciklama{pnKayit, "Golge_aciklama", {.chars = -1, .enter = ON(SaveDescription)}};
    Ctl<TKorvanGrid> xgOdemeAciklama{TsOdemeAcik, "xgOdemeAciklama", {.align = alClient}};
    Ctl<TPanel> pnAciklamaAlt{TsOdemeAcik, "pnAciklamaAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnAciklamaKaydet{pnAciklamaAlt, "btnAciklamaKaydet", {.msg = 9710, .click = ON(SaveDescription)}};
    Ctl<TKorBitButton> btnAciklamaSil{pnAciklamaAlt, "btnAciklamaSil", {.msg = 9711, .click = ON(DeleteDescription)}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void Activate() override;
    TWinControl* Key() override { return ODEMETIP; }
    void ShowRecord() override;
    void Check() override;
    // As with the packages, the code is taken from the key edit and not from the values.
    void ApplyLinkValues(const std::vector<TControlValue>&) override { ODEMETIPExit(nullptr); }
private:
    void ODEMETIPExit(TComponent*);
    void Deleting(TXKorSet&);
    void Deleted(TXKorSet&);
    // Sets described as well as deciding about the change, so it must run before LoadDescriptions.
    void PgOdemeChanging(TComponent*, bool& allowed);
    void LoadDescriptions(TComponent*);
    void SaveDescription(TComponent*);
    void DeleteDescription(TComponent*);
    void DescriptionBeforePost(TXKorSet&);
    // PgOdemeChanging sets it. LoadDescriptions selects by it and DescriptionBeforePost writes it
    // into each row, so a wrong value would attach texts to another type.
    int described = 0;        // INCKEYNO of the type whose descriptions are shown
    // Filled in the constructor and called at the end of Deleted; without that call the base
    // form's own work after a deletion would be lost.
    TXKorSet::Event written;  // what the base form does after a deletion
};
