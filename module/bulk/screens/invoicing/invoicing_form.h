// Programs 5 and 6: many waybills become invoices. Three pages: the options, the list to tick, and the run.
#pragma once
#include "module/bulk/engine/invoicing/invoicing_run.h"
#include "module/data/cards/official_number.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"
#include "module/ui/grids/str_grid.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"

namespace bulk_invoicing {
// A child form that turns waybills into invoices on three tabs. SetUpFilter() and SetUpInvoice()
// prepare the options page, and Filter() and Options() later read its controls into plain values
// for the engine. Entering the list page fills Rows, the user marks rows there, and
// TamamBtn2Click() hands copies of the marked ones to a TInvoicingRun. Run() drives that object on
// the third tab, while running points to it and keeps the form from closing. Controls are built in
// the order of declaration and take their parent as an argument, so a parent has to stand above
// its children.
class TTopFatFrm : public TFormChild {
public:
    TTopFatFrm(
        TComponent* owner, TAltFat waybills, const QString& formId);  // saved options are kept under the identifier
    bool NeedsFormNavigator() const override { return false; }
    void KorDSMes(TNavAction action) override;
    // Fixed for the life of the form: afSIrs is invoiced as afSFat, and every other kind given to
    // the constructor as afAFat. Both must stay above Prm, which is read with FatTip while the
    // members are being built.
    const TAltFat IrsTip, FatTip;
    // The grid is bound to this very list, and MayMark uses its record number as an index here.
    // After a refill the grid must be told with ApplyChanges(), as SayfaKontrolChange() does.
    TWaybillRows Rows;
    // The branches whose waybills are to be invoiced too. The list is emptied as soon as subeliFat
    // is found unticked, and Options() passes it on only while that box counts as ticked.
    QList<int> FSubeliste;
protected:
    void FormCreate(TComponent* sender) override;
private:
    // invoicing_options.cpp
    void SetUpFilter();
    void SetUpInvoice();
    void ProposeNumber();
    void OptionClick(TComponent*);
    void KirilimClick(TComponent*);
    void FatNoChange(TComponent*);
    void FatNoExit(TComponent* field);
    void FatTarExit(TComponent*);
    void IrsTar__2Exit(TComponent*);
    void KnownCodeExit(TComponent* field);
    void SeriesClick(TComponent* item);
    void BtnScriptClick(TComponent*);
    void vKisitNeedGuide(TComponent*, const QString& field, const QString& caption, TFieldType, QString& chosen);
    // Saving and loading both take their set of controls from here, so a field left out is neither
    // stored nor overwritten.
    std::vector<TWinControl*> SavedControls() const;
    void btnSaklaClick(TComponent*);
    void btnOkuClick(TComponent*);
    TWaybillFilter Filter() const;
    TInvoicingOptions Options() const;

    // invoicing_checks.cpp. False: the field that is to be mended has the focus.
    void TamamBtnClick(TComponent*);
    // Attached only at the end of FormCreate(). If allowed comes back false the old page stays,
    // which is how KorDSMes() notices a refusal.
    void SayfaKontrolChanging(TComponent*, bool& allowed);
    // Asked again by TamamBtn2Click() just before the run, as the fields may have changed since
    // the waybills were listed.
    bool OptionsFit();
    bool NumberFits(bool withGaps);
    bool HasRights();
    bool Refuse(TWinControl& field, const QString& why = {});

    // invoicing_pages.cpp
    void SetUpList();
    void SayfaKontrolChange(TComponent*);
    bool MayChoose(const TIrsaliyeBilgi& waybill) const;
    void ChooseAll(TComponent* sender);
    void SecimToplamlari();
    void TamamBtn2Click(TComponent*);
    // The caller keeps the options and the run. At the end the number, the approval and the
    // printing choice are copied from the options back to the fields.
    void Run(TInvoicingRun& run, TInvoicingOptions& options);
    void ShowProgress(const TGnlFat& invoice, TWaybillGroup waybills);
    void IptalBtnClick(TComponent*) { Close(); }
    void FormCloseQuery(TComponent*, bool& mayClose);

    static const TPickerDef Waybills, ExemptionCodes, Plates;
    const QString FFormId;
    // Read once in the constructor, for the kind of the invoice and not of the waybill. It must be
    // declared below FatTip.
    const PARAM Prm;
    TErrorWindow errorWindow{this};
    // Holds the address of errorWindow, so it has to be declared after it and is destroyed before
    // it.
    THataForm HataForm{&errorWindow};
    // Counted from 1 to 8, not from 0. The constructor makes the edits with the form as owner. Not
    // to be confused with Aciklama, which differs only in its capital and is a filter of its own.
    Numbered<TKorEdit*, 8> aciklama;
    // Tells MayChoose() who is asking. With OneByOne it may show a message or put a question; the
    // other two decide silently, and AllAccepted is the stricter of them. ChooseAll() sets the
    // value and puts OneByOne back.
    enum TChoosing : uint8_t { OneByOne, AllThatFit, AllAccepted } choosing = OneByOne;
    // The number the form itself last put into FatNo. As long as the field still shows it,
    // ProposeNumber() may replace it; another text there is taken as the user's.
    QString proposedNumber;
    QDateTime invoiceDay, lastWaybillDay;  // as these fields were left: the day of posting follows a new one
    // Points to a local object of TamamBtn2Click(), so it is set only inside Run() and must be
    // null again before that object goes.
    TInvoicingRun* running = nullptr;
public:
    // Keeps the columns of FATANA at hand for vKisit. vKisitNeedGuide() looks up field names in
    // it, so it has to stay open with the form.
    Own<TXQuery> xqKisit{this, "xqKisit"};
    // clang-format off
    Own<TPopupMenu> ppEFatNo{this, "ppEFatNo"}, IrsGridPopUp{this, "IrsGridPopUp"};
    Ctl<TPageControl> SayfaKontrol{this, "SayfaKontrol", {.align = alClient}};

    Ctl<TTabSheet> IrsKisitTS{SayfaKontrol, "IrsKisitTS", {.text = "İrs. sınırlama"}};
    Ctl<TPageControl> SayfaKontrolKisit{IrsKisitTS, "SayfaKontrolKisit", {.align = alClient}};
    Ctl<TTabSheet> IrsTanimTS{SayfaKontrolKisit, "IrsTanimTS", {.text = "İrsaliye tanım aralığı"}};
    Ctl<TGroupBox> IrsGrp{IrsTanimTS, "IrsGrp", {.msg = 36021}};
    TDateRangeFields IrsTar{IrsGrp, "IrsTar", 36022};
    TCodeRangeFields CarKod{IrsGrp, "CarKod", {.text = "Cari Kodu", .lookup = &cards::Customers, .copied = true}};
    TCodeRangeFields IrsNo{IrsGrp, "IrsNo", {.text = "İrsaliye Numarasi", .lookup = &Waybills, .padded = true}};
    // The place in the list is what counts, not the text: Filter() adds 1 to the index to get the
    // type. A new entry may therefore only go to the end.
    Ctl<TComboBox> TipAra__1{IrsGrp, "TipAra__1", {.text = "İrs. Tip Aralığı", .chars = 12}};
    Ctl<TComboBox> TipAra__2{IrsGrp, "TipAra__2", {.chars = 12}};
    TCodeRangeFields kosulkodu{IrsGrp, "kosulkodu", {.text = "Koşul Kodu", .max = 8, .lookup = &cards::Conditions}};
    Ctl<TKorEdit> PlaKod{IrsGrp, "PlaKod", {.text = "Plasiyer Kodu", .chars = 9, .max = 8, .button = "PlaKodBtn",
        .lookup = &cards::Salesmen}};
    Ctl<TKorEdit> Kod1{IrsGrp, "Kod1", {.text = "&Ozel Kod1", .chars = 2, .max = 1}};
    Ctl<TKorEdit> Kod2{IrsGrp, "Kod2", {.text = "Ozel Kod 2", .chars = 2, .max = 1}};
    Ctl<TKorEdit> Aciklama{IrsGrp, "Aciklama", {.text = "Aciklama", .chars = 16, .max = 15}};
    // Besides narrowing the list, a click can change the series of the proposed number and, for
    // purchases, shows ResmiBelgeNumarasi.
    Ctl<TCheckBox> EFatCariGetir{IrsGrp, "EFatCariGetir",
        {.text = "E-Fatura Carileri Getirilsin", .click = ON(OptionClick)}};
    Ctl<TCheckBox> chkParcali{IrsGrp, "chkParcali", {.text = "Parçalı kabul irsaliyeler faturalaştırılsın"}};
    Ctl<TCheckBox> subeliFat{IrsGrp, "subeliFat",
        {.text = "Şubelere Ait İrsaliyelerin Faturalaştırılması", .click = ON(OptionClick)}};
    Ctl<TALinkLabel> BtnScript{IrsGrp, "BtnScript",
        {.text = "Şube Seçimini Buradan Yapabilirsiniz", .click = ON(BtnScriptClick)}};

    Ctl<TGroupBox> FatGrp{IrsTanimTS, "FatGrp", {.text = "Fatura bilgileri"}};
    Ctl<TKorMaskEdit> FatTar{FatGrp, "FatTar", {.text = "Fatura Tarihi", .documentDay = true, .exit = ON(FatTarExit)}};
    Ctl<TKorMaskEdit> EntTar{FatGrp, "EntTar", {.text = "Entegre Tarihi", .documentDay = true}};
    // Leaving this field and ResmiBelgeNumarasi runs the same handler, which tells them apart by
    // their address and pads or converts each in its own way.
    Ctl<TKorEdit> FatNo{FatGrp, "FatNo", {.text = "Fatura No", .chars = 17, .max = OfficialNumberLength, .exit = ON(FatNoExit),
        .change = ON(FatNoChange)}};
    Ctl<TKorEdit> ResmiBelgeNumarasi{FatGrp, "ResmiBelgeNumarasi", {.text = "Resmi Belge Numarası", .chars = 17,
        .max = 16, .exit = ON(FatNoExit)}};
    // Options() reads the code as a whole number, so an empty field gives 0.
    Ctl<TKorEdit> edtOzelKod{FatGrp, "edtOzelKod", {.text = "KDVsiz Belge İstisna Kodu", .chars = 8, .max = 7,
        .button = "rhbrEfatKod", .lookup = &ExemptionCodes, .exit = ON(KnownCodeExit)}};
    Ctl<TComboBox> KasKod{FatGrp, "KasKod", {.text = "Kapali İrsaliye icin kasa", .chars = 17}};
    Ctl<TComboBox> cmbTevkifat{FatGrp, "cmbTevkifat", {.text = "Tevkifat Hesaplama Şekli", .chars = 20}};
    // The index is cast to TKirilim, so the entries must stand in the order of that enumeration.
    Ctl<TComboBox> Kirilim{FatGrp, "Kirilim",
        {.text = "Faturalaştırma Kırılımı", .chars = 17, .change = ON(KirilimClick)}};
    Ctl<TCheckBox> Dov_Update{FatGrp, "Dov_Update",
        {.text = "Döviz Fiyatları Update Edilsin Mi ?", .click = ON(OptionClick)}};
    // Counts only while Dov_Update is ticked. Otherwise Options() gives 0 as the kind of rate,
    // whatever is selected here.
    Ctl<TComboBox> grpkurtip{FatGrp, "grpkurtip", {.text = "Döviz Kuru", .chars = 17}};
    Ctl<TCheckBox> chbBForm{FatGrp, "chbBForm", {.text = "B Formu"}};
    Ctl<TCheckBox> chkEHODBS{FatGrp, "chkEHODBS", {.text = "EHÖ DBS Kullanılsın"}};
    Ctl<TCheckBox> chkYatirimTesvik{FatGrp, "chkYatirimTesvik", {.text = "Yatırım Teşvik"}};

    Ctl<TGroupBox> IslemGrp{IrsTanimTS, "IslemGrp", {.msg = 32282}};
    Ctl<TCheckBox> IrsBir{IslemGrp, "IrsBir", {.text = "İrsaliye Birleştirilsin mi?"}};
    Ctl<TCheckBox> MallarBir{IslemGrp, "MallarBir", {.text = "Mallar Birlessinmi?"}};
    Ctl<TCheckBox> tescaribirlestir{IslemGrp, "tescaribirlestir", {.text = "Teslim Cari Farklı İrs. Birleştirilsin mi ?"}};
    Ctl<TCheckBox> KosulkoduBirlestir{IslemGrp, "KosulkoduBirlestir",
        {.text = "Koşul Kodu Farklı İrs. Birleştirilsin mi ?"}};
    Ctl<TCheckBox> ProjeKodBirlestir{IslemGrp, "ProjeKodBirlestir", {.msg = 3657}};
    Ctl<TCheckBox> PlasiyerkodBirlestir{IslemGrp, "PlasiyerkodBirlestir",
        {.text = "Plasiyer Kodu Farklı İrs. Birleştirilsin"}};
    Ctl<TCheckBox> TopOnay{IslemGrp, "TopOnay", {.text = "Faturalar Tek Tek Onay."}};
    Ctl<TCheckBox> DenBas{IslemGrp, "DenBas", {.text = "Deneme Basimi"}};
    Ctl<TCheckBox> BasimYapilsin{IslemGrp, "BasimYapilsin", {.text = "Basim"}};
    Ctl<TCheckBox> DizaynKodSorma{IslemGrp, "DizaynKodSorma", {.text = "Dizayn kodu tüm faturalar için sorulmasın"}};
    Ctl<TCheckBox> cbAcilsinmi{IslemGrp, "cbAcilsinmi", {.text = "Fatura(lar) otomatik açılsın mı?"}};

    Ctl<TTabSheet> EksahaTS{SayfaKontrolKisit, "EksahaTS", {.text = "Ek saha tanım aralığı"}};
    Ctl<TGroupBox> EkAciklamalar{EksahaTS, "EkAciklamalar", {.msg = 32269}};
    Ctl<TGroupBox> EkGrp{EksahaTS, "EkGrp"};
    // The name given to the button is looked up as text in SetUpFilter(), so both places have to
    // change together.
    Ctl<TKorEdit> PlakaNo{EkGrp, "PlakaNo", {.text = "Plaka No", .chars = 12, .max = 20, .button = "PlakaNoRehbtn",
        .lookup = &Plates, .exit = ON(KnownCodeExit)}};
    Ctl<TKorEdit> edtAcik{EkGrp, "edtAcik", {.text = "Aciklama", .chars = 22, .max = 20}};
    Ctl<TTabSheet> tsvkisit{SayfaKontrolKisit, "tsvkisit", {.text = "İleri Tanım Aralığı"}};
    Ctl<TViewKisit> vKisit{tsvkisit, "vKisit", {.align = alClient}};
    // Never shown to the user. It carries the restrictions of vKisit as XML, so that they are
    // saved and loaded like the text of an ordinary field.
    Ctl<TMemo> KisitMemo{tsvkisit, "KisitMemo", {.at = {0, 0, 10, 10}}};
    Ctl<TPanel> pnlKisit{IrsKisitTS, "pnlKisit", {.align = alBottom}};
    Ctl<TKorBitButton> btnOku{pnlKisit, "btnOku", {.text = "&Oku", .click = ON(btnOkuClick)}};
    Ctl<TKorBitButton> btnSakla{pnlKisit, "btnSakla", {.text = "&Sakla", .click = ON(btnSaklaClick)}};
    Ctl<TKorBitButton> TamamBtn{pnlKisit, "TamamBtn", {.text = "&Tamam", .click = ON(TamamBtnClick)}};
    Ctl<TKorBitButton> IptalBtn{pnlKisit, "IptalBtn", {.msg = 1029, .click = ON(IptalBtnClick)}};

    Ctl<TTabSheet> IrsListeTS{SayfaKontrol, "IrsListeTS", {.text = "İrs. listesi"}};
    Ctl<TMarkingGrid> IrsListesi{IrsListeTS, "IrsListesi", {.align = alClient}};
    Ctl<TPanel> pnlListe{IrsListeTS, "pnlListe", {.align = alBottom}};
    // Visible for purchase waybills only. When ticked, the costs of the import are asked for
    // before the run, and giving up there closes the form.
    Ctl<TCheckBox> cbIthalat{pnlListe, "cbIthalat", {.text = "İthalat"}};
    Ctl<TKorBitButton> btnHepsi{pnlListe, "btnHepsi", {.text = "Hepsi", .click = ON(ChooseAll)}};
    Ctl<TKorBitButton> btnHicbiri{pnlListe, "btnHicbiri", {.text = "Hiçbiri", .click = ON(ChooseAll)}};
    Ctl<TKorBitButton> TamamBtn2{pnlListe, "TamamBtn2", {.text = "&Tamam", .click = ON(TamamBtn2Click)}};
    Ctl<TKorBitButton> BitBtn2{pnlListe, "BitBtn2", {.msg = 1029, .click = ON(IptalBtnClick)}};
    Ctl<TStatusBar> stToplam{IrsListeTS, "stToplam"};

    // Its tab is hidden except while Run() is at work, so the user cannot step into it by hand.
    Ctl<TTabSheet> IrsOnayTS{SayfaKontrol, "IrsOnayTS", {.text = "İrs. onaylama"}};
    Ctl<TGroupBox> FaturaUstGrp{IrsOnayTS, "FaturaUstGrp", {.text = "Fatura bilgileri", .align = alTop}};
    Ctl<TKorEdit> No{FaturaUstGrp, "No", {.text = "Fatura No", .chars = 17}};
    Ctl<TKorEdit> Tarih{FaturaUstGrp, "Tarih", {.text = "Fatura Tarihi", .chars = 11}};
    Ctl<TKorEdit> Cari{FaturaUstGrp, "Cari", {.text = "Cari Kodu", .chars = 40}};
    Ctl<TKorEdit> TopFatAdet{FaturaUstGrp, "TopFatAdet", {.text = "Adet", .chars = 6}};
    Ctl<TKorEdit> FatSira{FaturaUstGrp, "FatSira", {.text = "Sıra", .chars = 6}};
    Ctl<TKorEdit> FatKalem{FaturaUstGrp, "FatKalem", {.text = "Kalem", .chars = 6}};
    Ctl<TStrGrid> FatIrsler{IrsOnayTS, "FatIrsler", {.align = alClient}};
    Ctl<TStatusBar> IrsFatSB{IrsOnayTS, "IrsFatSB"};
    // clang-format on
};
}
