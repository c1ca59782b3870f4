// Delivery customers (teslim cari): where goods go when that is not the document's customer. They are rows of the
// customer master in the hidden business unit -3.
#pragma once
#include "module/ui/address/address_input.h"
#include "module/ui/controls/small_data_controls.h"
#include "module/ui/definitions/definition_form.h"

// Edits one customer-master row at a time, with most inputs bound through TanimDS to columns of
// two tables, TBLCASABIT and CASABITEK. The code edit is unbound: the form hands it out as its
// key, and the exit handler acts on what was typed. Field and Extension are the shortcuts to the
// columns of each table, both read from the same Tanim set. The names and notices beside the
// inputs are plain labels, so code has to refresh them whenever the record or the input changes.
class TfrmTeslimCariPage : public TTanimFrm {
public:
    explicit TfrmTeslimCariPage(TComponent* owner);
    // They are static because the controls below keep their addresses in .lookup; one definition
    // serves every instance of the form.
    static const TPickerDef DeliveryCustomers, Customers, Districts, Cities, Countries, Plants;
    // clang-format off
    Ctl<TPageControl> pgTeslimCari{UstPnl, "pgTeslimCari"};
    // Members are constructed in the order of declaration, and each control takes its parent as
    // first argument. A parent must therefore stand above its children: page control, then sheet,
    // then group box, then edits.
    Ctl<TTabSheet> TsCari{pgTeslimCari, "TsCari", {.msg = 30102}};
    Ctl<TGroupBox> AdresGrp{TsCari, "AdresGrp"};
    // It has neither .source nor .field, so typing here changes no record. The code is acted on
    // when the edit is left. At most 15 characters are accepted, although the edit is 18 wide.
    Ctl<TKorEdit> CARI_KOD{AdresGrp, "CARI_KOD", {.label = 30106, .chars = 18, .max = 15, .button = "CariRehberBtn",
        .lookup = &DeliveryCustomers, .exit = ON(CARI_KODExit)}};
    Ctl<TDBKEdit> CARI_ISIM{AdresGrp, "CARI_ISIM", {.label = 30107, .chars = 40, .max = 100, .source = TanimDS,
        .field = "TBLCASABIT.CARI_ISIM"}};
    Ctl<TDBKEdit> CARI_ADRES{AdresGrp, "CARI_ADRES", {.label = 30108, .chars = 40, .source = TanimDS, .field = "TBLCASABIT.CARI_ADRES"}};
    Ctl<TDBKEdit> CARI_ILCE{AdresGrp, "CARI_ILCE", {.label = 30109, .chars = 18, .button = "NRCariILCE", .lookup = &Districts,
        .source = TanimDS, .field = "TBLCASABIT.CARI_ILCE"}};
    Ctl<TDBKEdit> CARI_IL{AdresGrp, "CARI_IL", {.label = 30110, .chars = 18, .button = "NRCariIL", .lookup = &Cities,
        .source = TanimDS, .field = "TBLCASABIT.CARI_IL"}};
    Ctl<TDBKEdit> UlkeKodu{AdresGrp, "UlkeKodu", {.label = 30112, .chars = 6, .button = "NRUlkeKodu", .lookup = &Countries,
        .source = TanimDS, .field = "TBLCASABIT.ULKE_KODU", .exit = ON(UlkeKoduExit)}};
    // No field is bound to this label, so it does not follow the record by itself. It has to be
    // filled whenever ULKE_KODU changes, on leaving the edit as well as on showing another record.
    Ctl<TLabel> UlkeAdi{AdresGrp, "UlkeAdi", {.chars = 24}};
    Ctl<TDBDistCombo> POSTAKODU{AdresGrp, "POSTAKODU", {.label = 30111, .chars = 18, .source = TanimDS, .field = "TBLCASABIT.POSTAKODU"}};
    Ctl<TAdrInput> Adres_L{AdresGrp, "Adres_L", {.msg = 23670}};
    Ctl<TGroupBox> VergiGrp{TsCari, "VergiGrp"};
    Ctl<TDBKEdit> CARI_TEL{VergiGrp, "CARI_TEL", {.label = 30113, .chars = 18, .source = TanimDS, .field = "TBLCASABIT.CARI_TEL"}};
    Ctl<TDBKEdit> FAX{VergiGrp, "FAX", {.label = 30114, .chars = 18, .source = TanimDS, .field = "TBLCASABIT.FAX"}};
    Ctl<TDBKEdit> dbneEmail{VergiGrp, "dbneEmail", {.label = 23671, .chars = 30, .source = TanimDS, .field = "TBLCASABIT.EMAIL"}};
    Ctl<TDBDistCombo> VERGI_DAIRESI{VergiGrp, "VERGI_DAIRESI", {.label = 30126, .chars = 18, .source = TanimDS,
        .field = "TBLCASABIT.VERGI_DAIRESI"}};
    // The tax number and the identity number below share one exit handler, so a change in either
    // leads to the same lookup.
    Ctl<TDBKEdit> VERGI_NUMARASI{VergiGrp, "VERGI_NUMARASI", {.label = 30127, .chars = 18, .source = TanimDS,
        .field = "TBLCASABIT.VERGI_NUMARASI", .exit = ON(ShowEInvoiceUser)}};
    // Unlike its neighbours this one is stored in CASABITEK, so code must reach it through
    // Extension and not through Field.
    Ctl<TDBKEdit> DBNETCKIMLIK1{VergiGrp, "DBNETCKIMLIK1", {.label = 30128, .chars = 18, .source = TanimDS,
        .field = "CASABITEK.TCKIMLIKNO", .exit = ON(ShowEInvoiceUser)}};
    Ctl<TLabel> lblEFatura{VergiGrp, "lblEFatura", {.chars = 26}};
    // The flag lies in TBLCASABIT but the customer it refers to, in the next edit, lies in
    // CASABITEK. A link is complete only when both tables are written.
    Ctl<TKorDbCheckBox> chkBagliCari{VergiGrp, "chkBagliCari", {.msg = -6807, .source = TanimDS,
        .field = "TBLCASABIT.TESLIMCARIBAGLIMI", .click = ON(chkBagliCariClick)}};
    Ctl<TDBKEdit> txtBagliCari{VergiGrp, "txtBagliCari", {.label = 30145, .chars = 18, .button = "RehberBtn1", .lookup = &Customers,
        .source = TanimDS, .field = "CASABITEK.BAGLICARIKOD"}};

    Ctl<TTabSheet> tsRapKod{pgTeslimCari, "tsRapKod", {.msg = 23672}};
    // No member is declared inside this box. The edits for the group and the report codes are kept
    // in codeFields instead.
    Ctl<TGroupBox> KodGrp{tsRapKod, "KodGrp"};
    Ctl<TGroupBox> TeslimGrp{tsRapKod, "TeslimGrp"};
    Ctl<TDBDistCombo> ACIK1{TeslimGrp, "ACIK1", {.label = 30115, .chars = 30, .source = TanimDS, .field = "TBLCASABIT.ACIK1"}};
    Ctl<TDBDistCombo> ACIK2{TeslimGrp, "ACIK2", {.label = 30116, .chars = 30, .source = TanimDS, .field = "TBLCASABIT.ACIK2"}};
    Ctl<TDBDistCombo> ACIK3{TeslimGrp, "ACIK3", {.label = 30117, .chars = 30, .source = TanimDS, .field = "TBLCASABIT.ACIK3"}};
    Ctl<TDBNumber> NakliyeSuresi{TeslimGrp, "NakliyeSuresi", {.label = 23673, .chars = 8, .source = TanimDS,
        .field = "TBLCASABIT.NAKLIYE_SURESI"}};
    // Neither of the two combos is bound to a field, and both carry the same label text. What is
    // chosen reaches the record only through their handlers.
    Ctl<TKorComboBox> TeslimatGunu__1{TeslimGrp, "TeslimatGunu__1", {.label = 23674, .chars = 22,
        .exit = ON(TeslimatGunu__1Exit), .change = ON(TeslimatGunu__1Change)}};
    Ctl<TKorComboBox> TeslimatGunu__2{TeslimGrp, "TeslimatGunu__2", {.label = 23674, .chars = 12,
        .change = ON(TeslimatGunu__2Change)}};

    Ctl<TTabSheet> TsKullTnm{pgTeslimCari, "TsKullTnm", {.msg = 23675}};
    Own<TPopupMenu> KodPopUp{this, "KodPopUp"};
    MenuItem Balayanlarinsonuncusu1{KodPopUp, "Balayanlarinsonuncusu1", {.msg = 23676, .click = ON(TakeLastCode)}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return CARI_KOD; }
    void ShowRecord() override;
    void Check() override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
private:
    // Fields of the set are named with their table, so Field("FAX") looks up "TBLCASABIT.FAX". A
    // bare column name would not say which of the two tables is meant.
    TField& Field(const QString& column) { return Tanim->FieldByName("TBLCASABIT." + column); }
    // The literal is wrapped in a QString first because two character pointers cannot be added.
    TField& Extension(const char* column) { return Tanim->FieldByName(QString("CASABITEK.") + column); }
    void AddCodeFields();
    void AddPlantField();
    void KullaniciSahalariniAyarla();
    void ConnectAddress();
    void OpenTable();

    void CARI_KODExit(TComponent*);
    void CARI_KODKeyDown(TComponent*, uint16_t& key, unsigned shift);  // Ctrl+Down: a quick look at his card
    void TakeLastCode(TComponent*);
    void Begun(TXKorSet&);
    void Posted(TXKorSet&);
    void Deleting(TXKorSet&);
    void Deleted(TXKorSet&);
    // Clearing allowed keeps the user on the present page.
    void pgTeslimCariChanging(TComponent*, bool& allowed);

    bool ShowCountry();
    void UlkeKoduExit(TComponent*);
    void DistrictPicked(TComponent* button);
    void ShowEInvoiceUser(TComponent*);
    void BagliCariAyarla();
    void chkBagliCariClick(TComponent*);
    bool ShowCodeName(size_t code);
    void CodeExit(TComponent* sender);
    void GiveAddress(bool forHtml, QString& text, bool& handled);
    void TakeAddress(const QStringList& items, bool& taken);
    // Hands out the address of the connection that Tanim itself uses, so the receiver works on the
    // same database session. The pointer is borrowed and lasts no longer than Tanim.
    void GiveConnection(TKorvanBaseDbConnection*& connection) { connection = &Tanim->DataBase(); }

    void ShowPeriod();
    void TeslimatGunu__1Change(TComponent*);
    void TeslimatGunu__1Exit(TComponent*);
    void TeslimatGunu__2Change(TComponent*);

    // Both are plain pointers, so clearing codeFields destroys no control.
    struct TCodeField {
        TDBKEdit* edit;
        TLabel* name;
    };
    // The order carries meaning: index 0 is the group, and the report codes start at index 1.
    std::vector<TCodeField> codeFields;  // the group, then the report codes
    QString invoiceCustomer;             // of the document that opened the form
    TXKorSet::Event written;             // what the base form does after a post or a deletion
};
