// Program 84, "E-Fatura Parametreleri": how the branch sends and receives e-invoices and e-waybills.
#pragma once
#include "module/edoc/screens/setup/parameter_base.h"

// Binds the controls of the e-invoice and e-waybill parameters to the branch's row and fills in
// the steps that the shared form leaves open. Most controls write straight to a column through
// dsEfatPrm; those wired to RulesClick also decide what else can be used. The checks, the question
// for a first series and the dependent writes run when the row is saved. Parents are declared
// before their children, because members are built in the order of declaration and each child is
// given its parent.
class TEParametreForm : public TEBelgeParametreFrm {
public:
    explicit TEParametreForm(TComponent* owner);
    // clang-format off
    Ctl<TPanel> pnlSol{this, "pnlSol", {.align = alLeft}};
    // Takes the width that pnlSol leaves, so it follows pnlSol.
    Ctl<TPanel> pnlSag{this, "pnlSag", {.align = alClient}};

    Ctl<TGroupBox> grpEFatura{pnlSol, "grpEFatura", {.msg = 31725}};
    // Besides opening the API key, 'E' here makes Lacks ask for an own unit: a save then wants two
    // letters if BIRIMKOD has none.
    Ctl<TKorDbCheckBox> dbchbEnteg{grpEFatura, "dbchbEnteg", {.text = "E-Fatura Uygulaması Kullanılsın",
        .source = dsEfatPrm, .field = "EFATENTEG", .click = ON(RulesClick)}};
    // Three characters, for instance "ABF", which is the series "AB" and an F. When it changes,
    // Written keeps the earlier unit in the list of series.
    Ctl<TDBKEdit> dbedtBirimKod{grpEFatura, "dbedtBirimKod", {.text = "Belge Birim Kod", .chars = 6, .max = 3,
        .source = dsEfatPrm, .field = "BIRIMKOD", .change = ON(UnitChange)}};
    Ctl<TDBKEdit> dbedtBirimEtiket{grpEFatura, "dbedtBirimEtiket", {.text = "Gönderici Birim Etiketi", .chars = 34,
        .max = 200, .source = dsEfatPrm, .field = "BIRIMETIKET"}};
    // Opens the link to the series list below it; the unit above stays usable either way.
    Ctl<TKorDbCheckBox> CokluBirimKod{grpEFatura, "CokluBirimKod", {.text = "Çoklu Belge Birim Kod Kullanılsın",
        .source = dsEfatPrm, .field = "COKLUBIRIM", .click = ON(RulesClick)}};
    Ctl<TALinkLabel> BtnScript{grpEFatura, "BtnScript", {.text = "Belge Birim Kodlarınızı Buradan Girebilirsiniz",
        .click = ON(BtnScriptClick)}};
    Ctl<TKorDbCheckBox> Ihracat{grpEFatura, "Ihracat", {.text = "İhracat Faturaları E-Fatura Olarak Oluşturulsun",
        .source = dsEfatPrm, .field = "IHRACAT", .click = ON(RulesClick)}};
    // Leads to the series of export invoices, despite its name; those of waybills are behind
    // BtnEIrsaliye.
    Ctl<TALinkLabel> BtnIrsaliye{grpEFatura, "BtnIrsaliye", {
        .text = "İhracat Faturaları Belge Birim Kodlarınızı Buradan Girebilirsiniz", .click = ON(BtnIrsaliyeClick)}};
    // Has no source, as it is a setting and not a column. FormCreate fills it and DoClose writes
    // it, so it takes effect without Save.
    Ctl<TKorCheckBox> chbIhrNoKontrol{grpEFatura, "chbIhrNoKontrol", {
        .text = "E-Fatura Kapsamına Girmeyen İhracat Belgesi Oluşturulabilsin"}};
    // FormCreate hides the field, its label and its button where withholding is chosen by invoice
    // line. A save refuses a code above 0 that is not defined.
    Ctl<TDBNumber> dbedtEfatTevKod{grpEFatura, "dbedtEfatTevKod", {.text = "E-Fatura Tevkifat Kodu", .chars = 8,
        .button = "rhbrEfatKod", .lookup = &WithholdingCodes, .source = dsEfatPrm, .field = "EFATTEVKOD"}};
    Ctl<TKorDbCheckBox> ProfileId{grpEFatura, "ProfileId", {.text = "E-Fatura Senaryosu Değiştirilebilsin",
        .source = dsEfatPrm, .field = "CHGPROFILEID"}};
    Ctl<TKorDbCheckBox> chkHarici{grpEFatura, "chkHarici", {
        .text = "Harici Yolla Yapılan İptallerde E-Fatura Silinebilsin", .source = dsEfatPrm,
        .field = "HARICIFATSIL"}};
    Ctl<TKorDbCheckBox> chkEfatMukKont{grpEFatura, "chkEfatMukKont", {
        .text = "E-Fatura Kaydı Sırasında Mükellefiyet Kontrol Edilsin", .source = dsEfatPrm,
        .field = "EFATMUKKONT"}};
    // Stores 0, 1 or 2 for no control, warn or refuse. Anything above the first entry opens
    // seEFaturaGun.
    Ctl<TKorComboBox> cmbEFaturaBelgeKontrol{grpEFatura, "cmbEFaturaBelgeKontrol", {
        .text = "E-Fatura Sıralı Belge Kontrolü", .chars = 20, .source = dsEfatPrm, .field = "EFATBELGEKONT",
        .change = ON(RulesClick)}};
    // Kept between 1 and 31 when it is left and again on saving: 45 becomes 31 and 0 becomes 1.
    // While it is disabled its value is not touched.
    Ctl<TDBNumber> seEFaturaGun{grpEFatura, "seEFaturaGun", {.text = "E-Fatura Belge Kontrolü Gün Sayısı", .chars = 4,
        .max = 2, .source = dsEfatPrm, .field = "EFATBELGEKONTGUN", .exit = ON(DaysExit)}};
    Ctl<TKorDbCheckBox> chkTahsLinkEklensin{grpEFatura, "chkTahsLinkEklensin", {
        .text = "Oluşturulacak TL Taslaklara Tahsilat Linki Eklensin", .source = dsEfatPrm, .field = "TAHSLINKEKLE",
        .click = ON(RulesClick)}};
    // Usable only while chkTahsLinkEklensin is checked; the rule has its own form.
    Ctl<TALinkLabel> btnTahsLinkEkle{grpEFatura, "btnTahsLinkEkle", {.text = "e-Tahsilat Linki Ekleme Kuralı",
        .click = ON(btnTahsLinkEkleClick)}};

    Ctl<TGroupBox> grpGelen{pnlSol, "grpGelen", {.msg = 31733}};
    // Usable only if the company's LocalDepo is 'E'. The picker and the check on leaving are both
    // limited to depots of the branch.
    Ctl<TDBNumber> ebelgedepokodu{grpGelen, "ebelgedepokodu", {.text = "E-Belge Giriş Depo Kodu", .chars = 8,
        .button = "DepoRehberBtn", .lookup = &Depots, .source = dsEfatPrm, .field = "EBELGEDEPOKODU",
        .exit = ON(ebelgedepokoduExit)}};
    // Stores the position of the policy, 0 to 3, in the order in which the constructor adds the
    // texts.
    Ctl<TKorComboBox> cmbEIrsMikPol{grpGelen, "cmbEIrsMikPol", {
        .text = "Yanıtlanan E-irsaliyeden Alış İrs. Oluşturmada Miktar Politikası", .chars = 24, .source = dsEfatPrm,
        .field = "EIRSMIKPOL"}};

    Ctl<TGroupBox> grpEIrsaliye{pnlSag, "grpEIrsaliye", {.msg = 31726}};
    // Governs the rest of this group and EslIrs in the general group. With 'E' and no ordinary
    // waybill series, a save sets up the first one.
    Ctl<TKorDbCheckBox> Irsaliye{grpEIrsaliye, "Irsaliye", {.text = "E-Irsaliye Kullanılsın", .source = dsEfatPrm,
        .field = "IRSALIYE", .click = ON(RulesClick)}};
    Ctl<TDBKEdit> dbedtIrsBirimEtiket{grpEIrsaliye, "dbedtIrsBirimEtiket", {.text = "Irsaliye Gönderici Birim Etiketi",
        .chars = 34, .max = 200, .source = dsEfatPrm, .field = "IRSBIRIMETIKET"}};
    Ctl<TALinkLabel> BtnEIrsaliye{grpEIrsaliye, "BtnEIrsaliye", {
        .text = "E-İrsaliye Belge Birim Kodlarınızı Buradan Girebilirsiniz", .click = ON(BtnEIrsaliyeClick)}};
    Ctl<TKorDbCheckBox> chkSablon{grpEIrsaliye, "chkSablon", {
        .text = "Carideki E-İrsaliye Ek Bilgi Şablonu Kullanılsın", .source = dsEfatPrm, .field = "CARISABLON"}};
    Ctl<TKorDbCheckBox> chkEkBilgiZorunlu{grpEIrsaliye, "chkEkBilgiZorunlu", {
        .text = "E-İrsaliye Belgelerinde Ek Bilgi Girişi Zorunlu", .source = dsEfatPrm, .field = "EKBILGIZORUNLU"}};
    Ctl<TKorDbCheckBox> chkKabul{grpEIrsaliye, "chkKabul", {
        .text = "Kabul Yanıtı Gelmeyen İrsaliyeler Faturalaştırılmasın", .source = dsEfatPrm, .field = "IRSKABUL"}};
    Ctl<TKorDbCheckBox> chkTaslak{grpEIrsaliye, "chkTaslak", {
        .text = "Taslak Oluşturulmamış İrsaliyeler Faturalaştırılmasın", .source = dsEfatPrm, .field = "IRSTASLAK"}};
    Ctl<TKorDbCheckBox> chkEIrsMukKont{grpEIrsaliye, "chkEIrsMukKont", {
        .text = "E-İrsaliye Kaydı Sırasında Mükellefiyet Kontrol Edilsin", .source = dsEfatPrm,
        .field = "EIRSMUKKONT"}};
    Ctl<TKorComboBox> cmbEIrsaliyeBelgeKontrol{grpEIrsaliye, "cmbEIrsaliyeBelgeKontrol", {
        .text = "E-İrsaliye Sıralı Belge Kontrolü", .chars = 20, .source = dsEfatPrm, .field = "EIRSBELGEKONT",
        .change = ON(RulesClick)}};
    // Open only while waybills are used and a control mode other than the first is chosen.
    Ctl<TDBNumber> seEIrsaliyeGun{grpEIrsaliye, "seEIrsaliyeGun", {.text = "E-İrsaliye Belge Kontrolü Gün Sayısı",
        .chars = 4, .max = 2, .source = dsEfatPrm, .field = "EIRSBELGEKONTGUN", .exit = ON(DaysExit)}};

    Ctl<TGroupBox> grpGenel{pnlSag, "grpGenel", {.msg = 31727}};
    Ctl<TKorDbCheckBox> chkAliasSec{grpGenel, "chkAliasSec", {.text = "Cari Etiket Bilgisi Seçilebilsin",
        .source = dsEfatPrm, .field = "ALIASSEC"}};
    Ctl<TKorDbCheckBox> EslFat{grpGenel, "EslFat", {
        .text = "E-Fatura Eşleştirme Ekranı Fatura Girişinde Gösterilmesin", .source = dsEfatPrm,
        .field = "ESLFATGOSTERME"}};
    Ctl<TKorDbCheckBox> EslDek{grpGenel, "EslDek", {
        .text = "E-Fatura Eşleştirme Ekranı Dekont Girişinde Gösterilmesin", .source = dsEfatPrm,
        .field = "ESLDEKGOSTERME"}};
    // Stands among the general options but follows Irsaliye, unlike its two neighbours for
    // invoices and vouchers.
    Ctl<TKorDbCheckBox> EslIrs{grpGenel, "EslIrs", {
        .text = "E-İrsaliye Eşleştirme Ekranı İrsaliye Girişinde Gösterilmesin", .source = dsEfatPrm,
        .field = "ESLIRSGOSTERME"}};
    // Opens the folder field and its button; unchecking leaves the stored PATH in the row.
    Ctl<TKorDbCheckBox> chkZarfSaklansin{grpGenel, "chkZarfSaklansin", {.text = "E-Belge Zarf Dosyaları Saklansın",
        .source = dsEfatPrm, .field = "ZARFSAKLA", .click = ON(RulesClick)}};
    Ctl<TDBKEdit> dbedtPath{grpGenel, "dbedtPath", {.text = "Oluşturulacak Zarf Dizini", .chars = 34,
        .button = "btnPath", .source = dsEfatPrm, .field = "PATH"}};
    // Shows a placeholder instead of the stored key. Left alone it keeps the key, emptied it
    // removes it.
    Ctl<TDBSecretEdit> dbEdtApiKey{grpGenel, "dbEdtApiKey", {.text = "e-Vumo ApiKey", .chars = 34, .max = 50,
        .source = dsEfatPrm, .field = "APIKEY"}};
    // A setting without a column, handled like chbIhrNoKontrol.
    Ctl<TKorCheckBox> efatLogBasim{grpGenel, "efatLogBasim", {.text = "E-Fatura Basımları Loglansın"}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void DoClose(TCloseAction& action) override;
    void ApplyRules() override;
    void Check() override;
    void Written() override;
private:
    // Static, since the initializer of ebelgedepokodu takes its address.
    static const TPickerDef Depots;
    void BtnScriptClick(TComponent*);
    void BtnIrsaliyeClick(TComponent*);
    void BtnEIrsaliyeClick(TComponent*);
    void btnTahsLinkEkleClick(TComponent*);
    void btnPathClick(TComponent*);
    // The cast is unchecked, so this may only be wired to a TDBNumber.
    void DaysExit(TComponent* sender) { KeepDays(*static_cast<TDBNumber*>(sender)); }
    void ebelgedepokoduExit(TComponent*);
    // True keeps Save going on an unedited row, so that the missing series is asked for.
    bool Lacks() const override;
    void AskForFirstSeries();
    // The two settings as they were at opening; DoClose writes only what differs from them.
    bool exportsAsOpened = false, logAsOpened = false;
    QString firstSeries;  // two letters, while the row is saved that begins with e-documents
};
