// Transfers of one own account in one direction: the list, and below it the record that is shown or entered.
#pragma once
#include "module/banking/dialogs/accounts/iban_edit.h"
#include "module/banking/engine/transfers/transfer_descriptions.h"
#include "module/banking/engine/transfers/transfer_entry.h"
#include "module/banking/engine/transfers/transfers.h"
#include "module/core/rights/program_rights.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/ui/controls/passed_fields.h"
#include "module/ui/definitions/definition_form.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/menu.h"

// Declares the window in which a user picks an own bank account and a direction, then lists,
// enters and saves transfers with their charges. The first page fills Hesap, and only then can the
// records be opened into QBnkLogTra, whose columns the bound controls of the later pages show and
// change. Exit handlers check a field as it is left and fill in those that depend on it. A save
// passes through the dataset's handlers before, during and after the post, which share the record
// in checked and saved. Exchange rates, charge groups and the memory of the shown record are state
// common to all these steps.
class TTransferGrid : public TKorvanGrid {  // amounts stand out: red those that come in, green those that go out
public:
    using TKorvanGrid::TKorvanGrid;
    TCellLook Look(int col, int row) const override;
};

struct TTahsilKodlari {  // what the quick collection hands in
    QString CariKod, ProjeKodu, PlasiyerKodu;
};

// Members are built in the order they are declared, and each control is handed its parent and
// often a data source, so both must stand above it. The private state at the end is built after
// the controls and destroyed before them, so a handler that ran while a control is being built or
// destroyed would find that state not yet, or no longer, alive.
class TFrmBnkHavale : public TFormChild, public IIntegration {
public:
    // The pointer is not the caller's to delete as long as an owner is given, because a component
    // is destroyed together with its owner.
    static TFrmBnkHavale* FrmBnkHavaleCreate(TComponent* owner, TBnkLogTraOpType kind);
    // Not shown yet. It takes one incoming transfer of the customer, and closes after the save.
    static TFrmBnkHavale* FrmTahsilBnkHavaleCreate(TComponent* owner, const TTahsilKodlari& codes);
    // An empty collection gives the ordinary form. With a value, the form is the one for a quick
    // collection, and this cannot change later because forCollection is const.
    TFrmBnkHavale(TComponent* owner, TBnkLogTraOpType kind, const std::optional<TTahsilKodlari>& collection);

    // Const, so a form keeps one kind of operation for life; another kind needs another form.
    const TBnkLogTraOpType FIslemTipi;
    // Before the first page has been left this is a default value, so code that can run earlier
    // must not rely on it.
    TBankaHesabi Hesap;                                   // the own account, once the first page is left
    QString TahRefNo;                                     // of the record that was saved last
    // GidHesKur serves two groups, the bank's charge and the tax on it, so a change of that rate
    // reaches both. The other charges have a rate of their own, as they may come from another
    // account.
    TDovizKur KarsiKur, CikHesKur, GidHesKur, DigMasKur;  // counterpart, own account, charge, other charges
    // Only the first choice counts as incoming. Any other index, also one that means nothing is
    // chosen, counts as outgoing. The answer follows the radio group and not the saved record.
    bool Gelen() const { return RGTip->ItemIndex() == 0; }

    // Takes the number that stands in the field at that moment, which may already differ from that
    // of the record last saved, kept in TahRefNo.
    QStringList GetLogKeyData() const override { return {ReferansNo->Text()}; }
    void SetChangeLocked(bool Kilitli) override { ledgerLocked = Kilitli; }
    // The control is ignored: the lock holds for the whole form, so each field gets the same
    // reason.
    QString WhyClosed(const TWinControl&) override { return WhyChangeLocked(this); }
    QString IntegrationKey() const override;
    bool IsIntegrated() const override { return true; }
    std::optional<TBasimKey> BasimListesi() override;
    std::optional<TBasimKey> MergeBasimListesi();
    void DataImportWizardShow(const QString& file = {}) override;
    void WndProc(TMessage& message) override;
    void KeyDown(uint16_t& key, unsigned shift) override;

    // clang-format off
    Own<TXQuery> QBnkHesSabit{this, "QBnkHesSabit"}, QBnkLogTra{this, "QBnkLogTra"};
    // The bound controls below receive DSBnkLogTra while they are built, so it has to stay above
    // them. The query comes first in turn, and members are destroyed in reverse, so the controls
    // go before the data they show.
    Own<TDataSource> DSBnkHesSabit{this, "DSBnkHesSabit"}, DSBnkLogTra{this, "DSBnkLogTra"};
    Ctl<TStatusBar> SBBakiye{this, "SBBakiye"}, SBHesap{this, "SBHesap"};
    Ctl<TPageControl> PCBnkHavale{this, "PCBnkHavale", {.align = alClient}};

    Ctl<TTabSheet> TSTip{PCBnkHavale, "TSTip", {.msg = 34042}};
    Ctl<TPanel> PnlTip{TSTip, "PnlTip", {.align = alTop}};
    Ctl<TRadioGroup> RGTip{PnlTip, "RGTip", {.msg = 34043}};
    // Not bound to a column. The typed code only selects an account in the list, through the exit
    // handler or the picker, and never writes into an account record.
    Ctl<TKorEdit> KorHesKodu{PnlTip, "KorHesKodu", {.label = 34010, .chars = 16, .max = 15, .button = "NRKorHesKodu",
        .exit = ON(KorHesKoduExit)}};
    // The button and a double click in the account list share one handler, so both ways off the
    // page behave alike.
    Ctl<TButton> BtnDigerSayfa{PnlTip, "BtnDigerSayfa", {.msg = 34044, .click = ON(NextPageClick)}};
    Ctl<TKorvanGrid> XGBnkHesSabit{TSTip, "XGBnkHesSabit", {.align = alClient, .dblclick = ON(NextPageClick)}};

    Ctl<TTabSheet> TSBilgi1{PCBnkHavale, "TSBilgi1", {.msg = 34045}};
    Ctl<TPanel> PnlKayit{TSBilgi1, "PnlKayit", {.align = alTop}};
    // The exit of a group fires when the focus leaves the group as a whole, not when it moves
    // between two fields inside. Work that needs several of these fields together belongs here
    // rather than in the exit of a single one.
    Ctl<TGroupBox> pnlRef{PnlKayit, "pnlRef", {.msg = 34046, .exit = ON(pnlGenelExit)}};
    // Without source and field, unlike its neighbours: typing another number here must not rename
    // the record that is shown. The exit handler decides what the number means.
    Ctl<TKorEdit> ReferansNo{pnlRef, "ReferansNo", {.label = 34047, .chars = 16, .max = 15, .button = "NRReferansNo",
        .exit = ON(ReferansNoExit)}};
    Ctl<TDBKEdit> BnkOpTarih{pnlRef, "BnkOpTarih", {.label = 34041, .chars = 11, .source = DSBnkLogTra,
        .field = "BNKOPTARIH", .documentDay = true, .exit = ON(BnkOpTarihExit)}};
    Ctl<TDBKEdit> EffektifTarih{pnlRef, "EffektifTarih", {.label = 34048, .chars = 11, .source = DSBnkLogTra,
        .field = "EFFEKTIFTARIH"}};
    Ctl<TDBKEdit> DekontNo{pnlRef, "DekontNo", {.label = 34049, .chars = 16, .source = DSBnkLogTra, .field = "DEKONTNO",
        .exit = ON(DekontNoExit)}};
    Ctl<TDBKEdit> yedek1{pnlRef, "yedek1", {.label = 34050, .chars = 16, .source = DSBnkLogTra, .field = "YEDEK1"}};
    Ctl<TComboBox> Durum{pnlRef, "Durum", {.label = 34014, .chars = 16, .change = ON(DurumChange)}};
    Ctl<TDBKEdit> KarsiHesKod{pnlRef, "KarsiHesKod", {.label = 34010, .chars = 16, .button = "NRKarsiHesKod",
        .source = DSBnkLogTra, .field = "KARSIHESKOD", .exit = ON(KarsiHesKodExit)}};
    // An unbound field that only shows a name. It does not follow the record by itself, so code
    // that changes the code beside it must refresh the name too. The same goes for the names of
    // bank, branch and ledger accounts.
    Ctl<TKorEdit> KarsiHesKodIsim{pnlRef, "KarsiHesKodIsim", {.label = 34052, .chars = 30}};
    Ctl<TKorEdit> hesap_bakiyesi{pnlRef, "hesap_bakiyesi", {.label = 34053, .chars = 16}};

    Ctl<TGroupBox> GbGonBilgi{PnlKayit, "GbGonBilgi", {.msg = 34051}};
    Ctl<TRadioGroup> RGRehber{GbGonBilgi, "RGRehber", {.msg = 34054, .click = ON(RGRehberClick)}};
    // Bank and branch share one exit handler because a branch code means something only together
    // with its bank.
    Ctl<TDBKEdit> KarsiBankaKodu{GbGonBilgi, "KarsiBankaKodu", {.label = 34015, .chars = 6, .button = "NRKarsiBankaKodu",
        .source = DSBnkLogTra, .field = "KARSIBANKAKODU", .exit = ON(PnlBankaSubeExit)}};
    Ctl<TKorEdit> KarsiBankaIsmi{GbGonBilgi, "KarsiBankaIsmi", {.label = 34011, .chars = 30}};
    Ctl<TDBKEdit> KarsiSubeKodu{GbGonBilgi, "KarsiSubeKodu", {.label = 34016, .chars = 6, .button = "NRKarsiSubeKodu",
        .source = DSBnkLogTra, .field = "KARSISUBEKODU", .exit = ON(PnlBankaSubeExit)}};
    Ctl<TKorEdit> KarsiSubeIsmi{GbGonBilgi, "KarsiSubeIsmi", {.label = 34012, .chars = 30}};
    Ctl<TDBKEdit> KarsiBankaHesNo{GbGonBilgi, "KarsiBankaHesNo", {.label = 34013, .chars = 20, .source = DSBnkLogTra,
        .field = "KARSIBANKAHESNO"}};
    Ctl<TDBIBANEdit> IBANNo{GbGonBilgi, "IBANNo", {.label = -4390, .chars = 28, .max = 40, .button = "NRIBANNo",
        .source = DSBnkLogTra, .field = "KARSIIBANNO", .exit = ON(IBANNoExit)}};
    Ctl<TKorEdit> KarsiIBANAcik{GbGonBilgi, "KarsiIBANAcik", {.label = 34055, .chars = 30}};

    Ctl<TGroupBox> pnlAcik{PnlKayit, "pnlAcik", {.msg = 34056}};
    Ctl<TDBNumber> DovizTutar{pnlAcik, "DovizTutar", {.label = 34057, .chars = 16, .nds = ndstDovTutar,
        .source = DSBnkLogTra, .field = "DOVIZTUTAR", .exit = ON(DovizTutarExit)}};
    Ctl<TDBNumber> Tutar{pnlAcik, "Tutar", {.label = 34058, .chars = 16, .nds = ndstTutar, .source = DSBnkLogTra,
        .field = "TUTAR", .exit = ON(TutarExit)}};
    // Bound to no column and without a change handler, so the choice is not part of the record and
    // has to be read from the control when it is needed.
    Ctl<TComboBox> Degissin{pnlAcik, "Degissin", {.label = 34059, .chars = 16}};
    Ctl<TDBKEdit> Aciklama{pnlAcik, "Aciklama", {.label = 731, .chars = 30, .source = DSBnkLogTra, .field = "ACIKLAMA"}};
    Ctl<TDBKEdit> KarsiAciklama{pnlAcik, "KarsiAciklama", {.label = 731, .chars = 30, .source = DSBnkLogTra,
        .field = "KARSIACIKLAMA"}};
    Ctl<TDBKEdit> YevAciklama{pnlAcik, "YevAciklama", {.label = 34060, .chars = 30, .source = DSBnkLogTra,
        .field = "YEVACIKLAMA"}};
    // References is a static member defined outside the class, so its address is valid here
    // although its declaration stands further down. All four reference code fields share it, and
    // also share one exit handler that tells them apart by the sender.
    Ctl<TDBKEdit> MuhRefKod{pnlAcik, "MuhRefKod", {.label = 34061, .chars = 16, .button = "NRMuhRefKod",
        .lookup = &References, .source = DSBnkLogTra, .field = "MUHREFKOD", .exit = ON(MuhRefKodExit)}};
    Ctl<TDBKEdit> ProjeKodu{pnlAcik, "ProjeKodu", {.label = 1588, .chars = 16, .button = "NRProjeKodu",
        .lookup = &cards::Projects, .source = DSBnkLogTra, .field = "PROJEKODU", .exit = ON(ProjeKoduExit)}};
    Ctl<TDBKEdit> PlasiyerKodu{pnlAcik, "PlasiyerKodu", {.label = 518, .chars = 16, .button = "NRPlasiyerKodu",
        .lookup = &cards::Salesmen, .source = DSBnkLogTra, .field = "PLASIYERKODU", .exit = ON(PlasiyerKoduExit)}};
    // Created after the last field of the group, so tabbing out of PlasiyerKodu lands here and the
    // enter handler acts as the end of the page. A field created below it would be reached too
    // late in the tab order.
    Ctl<TEdit> GolgeText1{pnlAcik, "GolgeText1", {.chars = -1, .enter = ON(GolgeText1Enter)}};
    Ctl<TTransferGrid> XGBnkHavale{TSBilgi1, "XGBnkHavale", {.align = alClient, .dblclick = ON(XGBnkHavaleDblClick)}};

    Ctl<TTabSheet> TSBilgi2{PCBnkHavale, "TSBilgi2", {.msg = 34062}};
    Ctl<TGroupBox> GBIslemMasraf{TSBilgi2, "GBIslemMasraf", {.msg = 34063}};
    Ctl<TDBKEdit> GelGidKorHesKodu{GBIslemMasraf, "GelGidKorHesKodu", {.label = 34010, .chars = 16,
        .button = "NRGelGidKorHesKodu", .source = DSBnkLogTra, .field = "GELGIDKORHESKODU", .exit = ON(ChargeAccountExit)}};
    Ctl<TDBKEdit> GelGidMuhKodu{GBIslemMasraf, "GelGidMuhKodu", {.label = 1173, .chars = 16, .button = "NRGelGidMuhKodu",
        .lookup = &DetailAccounts, .source = DSBnkLogTra, .field = "GELGIDMUHKODU", .exit = ON(ChargeLedgerExit)}};
    Ctl<TKorEdit> GelGidMuhIsim{GBIslemMasraf, "GelGidMuhIsim", {.label = 1342, .chars = 24}};
    Ctl<TDBKEdit> GelGidMuhRefKod{GBIslemMasraf, "GelGidMuhRefKod", {.label = 34061, .chars = 16,
        .button = "NRGelGidMuhRefKod", .lookup = &References, .source = DSBnkLogTra, .field = "GELGIDMUHREFKOD",
        .exit = ON(MuhRefKodExit)}};
    Ctl<TDBKEdit> GelGidProjeKodu{GBIslemMasraf, "GelGidProjeKodu", {.label = 1588, .chars = 16,
        .button = "NRGelGidProjeKodu", .lookup = &cards::Projects, .source = DSBnkLogTra, .field = "GELGIDPROJEKODU",
        .exit = ON(ProjeKoduExit)}};
    Ctl<TDBNumber> GelGidDovizTutar{GBIslemMasraf, "GelGidDovizTutar", {.label = 34057, .chars = 16, .nds = ndstDovTutar,
        .source = DSBnkLogTra, .field = "GELGIDDOVIZTUTAR", .exit = ON(GelGidDovizTutarExit)}};
    Ctl<TDBNumber> GelGidTutar{GBIslemMasraf, "GelGidTutar", {.label = 34058, .chars = 16, .nds = ndstTutar,
        .source = DSBnkLogTra, .field = "GELGIDTUTAR", .exit = ON(GelGidTutarExit)}};

    Ctl<TGroupBox> GBBsmv{TSBilgi2, "GBBsmv", {.msg = 34064}};
    Ctl<TDBKEdit> VergiMuhKodu1{GBBsmv, "VergiMuhKodu1", {.label = 1173, .chars = 16, .button = "NRVergiMuhKodu1",
        .lookup = &DetailAccounts, .source = DSBnkLogTra, .field = "VERGIMUHKODU1", .exit = ON(ChargeLedgerExit)}};
    Ctl<TKorEdit> VergiMuhIsim1{GBBsmv, "VergiMuhIsim1", {.label = 1342, .chars = 24}};
    Ctl<TDBKEdit> VergiMuhRefKod1{GBBsmv, "VergiMuhRefKod1", {.label = 34061, .chars = 16, .button = "NRVergiMuhRefKod1",
        .lookup = &References, .source = DSBnkLogTra, .field = "VERGIMUHREFKOD1", .exit = ON(MuhRefKodExit)}};
    Ctl<TDBKEdit> VergiProjeKodu1{GBBsmv, "VergiProjeKodu1", {.label = 1588, .chars = 16, .button = "NRVergiProjeKodu1",
        .lookup = &cards::Projects, .source = DSBnkLogTra, .field = "VERGIPROJEKODU1", .exit = ON(ProjeKoduExit)}};
    // The tax and the other charges share this exit handler, while the bank's charge has its own,
    // because a change of that charge also concerns the tax on it.
    Ctl<TDBNumber> VergiDovizTutar1{GBBsmv, "VergiDovizTutar1", {.label = 34057, .chars = 16, .nds = ndstDovTutar,
        .source = DSBnkLogTra, .field = "VERGIDOVIZTUTAR1", .exit = ON(ChargeDovizTutarExit)}};
    Ctl<TDBNumber> VergiTutar1{GBBsmv, "VergiTutar1", {.label = 34058, .chars = 16, .nds = ndstTutar,
        .source = DSBnkLogTra, .field = "VERGITUTAR1"}};

    Ctl<TGroupBox> GBDigerMasraf{TSBilgi2, "GBDigerMasraf", {.msg = 34065}};
    // The control and its column have different names here. Field() wants the column,
    // DIGMASKORHESKODU, and would not find the name of the control.
    Ctl<TDBKEdit> NEDigerMasHesKod{GBDigerMasraf, "NEDigerMasHesKod", {.label = 34010, .chars = 16,
        .button = "NRNEDigerMasHesKod", .source = DSBnkLogTra, .field = "DIGMASKORHESKODU", .exit = ON(ChargeAccountExit)}};
    Ctl<TDBKEdit> NEDigerMasrafMuhKod{GBDigerMasraf, "NEDigerMasrafMuhKod", {.label = 1173, .chars = 16,
        .button = "NRNEDigerMasrafMuhKod", .lookup = &DetailAccounts, .source = DSBnkLogTra, .field = "DIGMASMUHKODU",
        .exit = ON(ChargeLedgerExit)}};
    Ctl<TKorEdit> NEDigerMasrafMuhIsim{GBDigerMasraf, "NEDigerMasrafMuhIsim", {.label = 1342, .chars = 24}};
    Ctl<TDBKEdit> NEDigerMasrafRefKod{GBDigerMasraf, "NEDigerMasrafRefKod", {.label = 34061, .chars = 16,
        .button = "NRNEDigerMasrafRefKod", .lookup = &References, .source = DSBnkLogTra, .field = "DIGMASMUHREFKOD",
        .exit = ON(MuhRefKodExit)}};
    Ctl<TDBKEdit> NEDigerMasrafProjeKod{GBDigerMasraf, "NEDigerMasrafProjeKod", {.label = 1588, .chars = 16,
        .button = "NRNEDigerMasrafProjeKod", .lookup = &cards::Projects, .source = DSBnkLogTra,
        .field = "DIGMASPROJEKODU", .exit = ON(ProjeKoduExit)}};
    Ctl<TDBNumber> NEDigerMasrafDovTut{GBDigerMasraf, "NEDigerMasrafDovTut", {.label = 34057, .chars = 16,
        .nds = ndstDovTutar, .source = DSBnkLogTra, .field = "DIGMASDOVIZTUTAR", .exit = ON(ChargeDovizTutarExit)}};
    Ctl<TDBNumber> NEDigerMasrafTutar{GBDigerMasraf, "NEDigerMasrafTutar", {.label = 34058, .chars = 16,
        .nds = ndstTutar, .source = DSBnkLogTra, .field = "DIGMASTUTAR"}};
    Ctl<TDBCheckBox> DigMasTutarDus{GBDigerMasraf, "DigMasTutarDus", {.msg = 34066, .source = DSBnkLogTra,
        .field = "DIGMASTUTARDUS"}};
    // Its parent is the page and not one of the three groups, so the focus gets here only after
    // the last of them.
    Ctl<TEdit> GolgeText2{TSBilgi2, "GolgeText2", {.chars = -1, .enter = ON(GolgeText2Enter)}};

    Ctl<TTabSheet> tsCokMasraf{PCBnkHavale, "tsCokMasraf", {.msg = 34067}};
    Ctl<TKorvanGrid> xgCokluMasraf{tsCokMasraf, "xgCokluMasraf", {.align = alClient}};

    Own<TPopupMenu> PopupMenu1{this, "PopupMenu1"};
    MenuItem TersKayt1{PopupMenu1, "TersKayt1", {.msg = 34068, .click = ON(TersKayt1Click)}};
    MenuItem KaydptalEt1{PopupMenu1, "KaydptalEt1", {.msg = 34069, .click = ON(KaydptalEt1Click)}};
    MenuItem mnDurum{PopupMenu1, "mnDurum", {.msg = 34014}};
    // The four print items share one handler, which receives the clicked item and must tell them
    // apart by it. A new print item therefore needs its own case there.
    MenuItem HavaleEftBasm1{PopupMenu1, "HavaleEftBasm1", {.msg = 34726, .click = ON(PrintClick)}};
    MenuItem opluHavaleEftBasm1{PopupMenu1, "opluHavaleEftBasm1", {.msg = 34720, .click = ON(PrintClick)}};
    MenuItem HavaleEftTalimatBasm1{PopupMenu1, "HavaleEftTalimatBasm1", {.msg = 34727, .click = ON(PrintClick)}};
    MenuItem opluHavaleEftBasm2{PopupMenu1, "opluHavaleEftBasm2", {.msg = 34728, .click = ON(PrintClick)}};
    // The caption is written out here instead of being a message number like the others, so it
    // stays Turkish in any language of the program.
    MenuItem KarlkszekSenetdemesi1{PopupMenu1, "KarlkszekSenetdemesi1", {.text = "Karşılıksız Çek/Senet Ödemesi",
        .click = ON(KarlkszekSenetdemesi1Click)}};
    MenuItem CarIzleMItem{PopupMenu1, "CarIzleMItem", {.msg = 34070, .click = ON(CarIzleMItemClick)}};
    MenuItem mnOnlineHesapOzeti{PopupMenu1, "mnOnlineHesapOzeti", {.msg = 34076, .click = ON(mnOnlineHesapOzetiClick)}};
    // clang-format on
    static const TPickerDef References;
protected:
    void FormCreate(TComponent* sender) override;
    void Activate() override;
    void DoClose(TCloseAction& action) override;
    void BeforeDestruction() override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
private:
    // Lets one set of methods work on all three charges. The pointers are borrowed from the form's
    // controls and are not to be deleted. Hesap is null for the tax, so it must be tested before
    // use; ChargeOf finds the right group from the field that fired.
    struct TChargeFields {  // the fields of one charge
        TDBKEdit* Hesap;    // the tax has that of its charge
        TDBKEdit *MuhKodu, *RefKod, *ProjeKodu;
        TKorEdit* MuhIsim;
        TDBNumber *DovizTutar, *Tutar;
        TDovizKur* Kur;
        bool RefVar = false;  // its ledger account needs a reference code
    };
    // The same check runs at three moments. Showing a record must not bother the user with
    // questions or change what was stored, whereas leaving a field or saving may have to stop him.
    enum class TMoment : uint8_t { Exit, Display, Save };

    // transfer_form.cpp
    void PrepareFields();
    void OpenAccounts();
    void NameByKind();
    void AddGridColumns();
    // Pickers are not members but come into being by the name in the button entry of a field, so
    // they are looked up by that text. A name changed in one place only is not noticed by the
    // compiler. It serves fields with a button but no lookup, such as KorHesKodu.
    void OnPicker(const char* button, void (TFrmBnkHavale::*click)(TComponent*));
    // The column is looked up by name at run time, so a misspelt one shows only when the line is
    // reached. The query has to be open.
    TField& Field(const char* column) const { return QBnkLogTra->FieldByName(column); }
    void SetTextField(const char* column, const QString& text);  // cut to the column
    // Relies on the order of the dataset states, in which dsInactive and dsBrowse come before
    // dsEdit and dsInsert after it. Both correcting and entering therefore count as typing.
    bool Typing() const { return QBnkLogTra->State() >= dsEdit; }
    bool IsNew() const { return QBnkLogTra->State() == dsInsert; }
    // Still true while a stored record is being corrected, since only an insert is excluded.
    // Active is asked first so that a closed query is never asked whether it is empty. An open
    // query without rows gives false.
    bool IsSaved() const { return QBnkLogTra->Active() && !IsNew() && !QBnkLogTra->IsEmpty(); }
    bool MayCorrect() const;
    void SetControlEnabled(TWinControl* field, bool on);  // with its label and its picker
    void SetEditControlsEnabled();
    // The reason may be left out for a refusal the user has already been told about; the focus
    // goes back all the same.
    void Return(TWinControl* field, const QString& reason = {});  // a field that was left wrong takes the focus back
    void ShowPage(TWinControl* field);
    bool CheckBankAccount();
    // A data source passes a null field when the whole row has changed, for example after moving
    // to another account, and a field when just that one changed.
    void DSBnkHesSabitDataChange(TComponent*, TField*);
    void XGBnkHesSabitSelectCell(TComponent*, int col, int row, bool& allow);
    void TakeMarkedAccount(TComponent*) { XGBnkHesSabit->SelectIntoSource(); }
    void KorHesKoduExit(TComponent*);
    void NRKorHesKoduClick(TComponent*);
    // Needs no check of its own: moving on through the page control asks the changing handler,
    // just as a click on a tab does.
    void NextPageClick(TComponent*) { PCBnkHavale->SelectNextPage(true); }
    // Setting allow to false keeps the present page. This is the gate that makes sure an account
    // is known before the record pages use Hesap.
    void PCBnkHavaleChanging(TComponent*, bool& allow);
    void PCBnkHavaleChange(TComponent*);
    QString ListCondition() const;
    void OpenRecords();
    void FillStatusBars();
    void SetDataModuleButtons(TComponent* = nullptr);

    // transfer_record.cpp
    void QBnkLogTraAfterInsert(TXKorSet&);
    void QBnkLogTraAfterCancel(TXKorSet&);
    // Abort ends the operation silently before the row is touched, so a transfer cannot vanish
    // through the dataset's own delete. Undoing one goes through the menu, where a reversal and a
    // cancellation are separate commands.
    void QBnkLogTraBeforeDelete(TXKorSet&) { Abort(); }
    // The field is null when another row is shown or the row is read again, so it must be tested
    // before its name is asked.
    void DSBnkLogTraDataChange(TComponent*, TField* field);
    void ShowRecord();
    void SetChargePages();
    void ReferansNoExit(TComponent*);
    void NRReferansNoClick(TComponent*);
    void BnkOpTarihExit(TComponent*);
    void TakeBankValueDate(TComponent*);
    void DurumChange(TComponent*);
    void XGBnkHavaleDblClick(TComponent*) { FocusLater(ReferansNo); }

    // transfer_counterpart.cpp
    QString TransferWord() const;
    THavaleAciklamalari UsualDescriptions() const;
    void SetDefaultDescriptions();
    void pnlGenelExit(TComponent*);
    void DekontNoExit(TComponent*);
    // No value means accepted; a value means refused, even when the text is empty. Callers must
    // test whether there is a value, not whether the text is empty: a refusal with an empty reason
    // would otherwise pass as accepted. The three checks below answer in the same way.
    std::optional<QString> KarsiHesKodKontrol(TMoment mode);  // refused: the reason, which may be empty
    std::optional<QString> CheckCustomer(TMoment mode);
    std::optional<QString> CheckCounterAccount(TMoment mode);
    std::optional<QString> TakeCounterCurrency(TMoment mode, int currency, bool ask);
    void ProposeForCustomer(const QString& salesman);
    void ShowCustomerBalance();
    void SetCounterBank(const QString& bank, const QString& branch, const QString& number, const QString& iban);
    void KarsiHesKodExit(TComponent*);
    void NRKarsiHesKodClick(TComponent*);
    void RGRehberClick(TComponent*);
    void PnlBankaSubeExit(TComponent*);
    void PickCustomersAccount(TComponent*);
    void PickCounterBank(TComponent* button);
    void IBANNoExit(TComponent*);
    void IBANNoBankPart(TComponent*, const QString& part);
    void IBANNoAccountPart(TComponent*, const QString& part);
    void AskUpdateBankCode();
    void AskUpdateAccountNo();
    void ShowIBANInfo();
    void MuhRefKodExit(TComponent* sender);
    void ProjeKoduExit(TComponent* sender);
    void PlasiyerKoduExit(TComponent*);

    // transfer_amounts.cpp
    void AskRate(TDovizKur& rate, bool currencyMayChange = false);
    void AskRatesAgain();
    void FollowRates();
    void TakeRatesOf(const THavaleKaydi& record);
    std::optional<TDovDegisenSaha> Following() const;
    void DovizTutarExit(TComponent*);
    void TutarExit(TComponent*);
    // Returns a reference to the member itself, not a copy, so what is noted in it, such as
    // RefVar, is still there at the next event.
    TChargeFields& ChargeOf(const TComponent* field);
    bool ShowChargeLedger(TChargeFields& charge);
    void ProposeCharges();
    void ChargeTyped(TChargeFields& charge);
    void EnableChargeFields();
    void TakeChargeAccount(TChargeFields& charge);
    void ChargeAccountExit(TComponent* sender) { TakeChargeAccount(ChargeOf(sender)); }
    void PickChargeAccount(TComponent* button);
    void ChargeLedgerExit(TComponent* sender);
    void ChargeDovizTutarExit(TComponent* sender);
    void GelGidDovizTutarExit(TComponent* sender);
    void GelGidTutarExit(TComponent*);

    // transfer_saving.cpp
    [[noreturn]] void StopAt(TWinControl* field, const QString& reason = {});
    void GolgeText1Enter(TComponent*);
    void GolgeText2Enter(TComponent*);
    // The dataset calls this before it writes, then QBnkLogTraWriteRow, and the one after the post
    // only when the writing succeeded. Each handler gets nothing but the dataset, so what one
    // finds out reaches the next through members such as checked and saved.
    void QBnkLogTraBeforePost(TXKorSet&);
    void QBnkLogTraWriteRow(TXKorSet&);
    void QBnkLogTraAfterPost(TXKorSet&);
    // A save can start while the focus is still in a field whose exit handler has not run. Values
    // that depend on that field would then be old, so this has to come before the checks.
    void SettleLastField();
    void CheckFields();
    void CheckIBAN();
    void CheckCounterBank();
    int CheckChargeAccount(const TChargeFields& fields);
    // The currency is handed in because not every group can supply one: the tax has no account
    // field and takes the currency of the charge it belongs to.
    void CheckCharge(const TChargeFields& fields, TMasrafGrubu& charge, int currency);
    THavaleKaydi CheckedRecord();
    void Confirm(const THavaleKaydi& record);
    void AfterPosting(const THavaleSonucu& posted);
    void WMBnkHesSabitYenile(bool nextRecord);

    // transfer_output.cpp
    void PrintClick(TComponent* item);

    // transfer_menu.cpp
    void AddStatusItems();
    void PopupMenu1Popup(TComponent*);
    // The same test serves the opening of the menu, where an item is merely greyed, and the click,
    // where the user should hear why. Only the latter wants tell.
    bool IsRecordLocked(TProgramOperation operation, bool tell) const;
    void TersKayt1Click(TComponent*);
    void KaydptalEt1Click(TComponent*);
    void mnDurum1Click(TComponent* item);
    void CarIzleMItemClick(TComponent*);
    void KarlkszekSenetdemesi1Click(TComponent*);
    void mnOnlineHesapOzetiClick(TComponent*);
    void BeginAnew();

    // A copy, so the caller's codes need not outlive the call that creates the form.
    const std::optional<TTahsilKodlari> forCollection;
    // The initialisers read the controls, so these groups must stay below them. The order follows
    // TChargeFields: account, ledger account, reference, project, name, the two amounts and the
    // rate. Swapping two fields of the same type would compile and silently mix them up.
    TChargeFields bankCharge{GelGidKorHesKodu, GelGidMuhKodu, GelGidMuhRefKod, GelGidProjeKodu, GelGidMuhIsim,
        GelGidDovizTutar, GelGidTutar, &GidHesKur};
    // Null stands for the missing account field. The rate is that of bankCharge, by the same
    // pointer, so there is no second rate to keep in step.
    TChargeFields chargeTax{nullptr, VergiMuhKodu1, VergiMuhRefKod1, VergiProjeKodu1, VergiMuhIsim1, VergiDovizTutar1,
        VergiTutar1, &GidHesKur};
    TChargeFields otherCharge{NEDigerMasHesKod, NEDigerMasrafMuhKod, NEDigerMasrafRefKod, NEDigerMasrafProjeKod,
        NEDigerMasrafMuhIsim, NEDigerMasrafDovTut, NEDigerMasrafTutar, &DigMasKur};
    // Read once when the form is built. A change of the setting reaches only forms opened later.
    const TNDSVal decimals = GetNDSVal();
    // Has to be a copy, because the bound controls write into the dataset and the earlier values
    // could not be told from it afterwards.
    THavaleKaydi asShown;                    // the record as it was shown, before anything was typed
    THavaleKaydi checked;                    // as it is to be saved
    THavaleSonucu saved;                     // last
    // Each member has a default, so assigning an empty TMemory clears everything at once and a new
    // member needs one too. What must outlast the change to another record belongs outside, as
    // lastSeries does.
    struct TMemory {                         // of the record that is shown: ShowRecord begins it anew
        TWinControl* lastChanged = nullptr;  // by the user
        // Makes a later change of the charge visible. If the tax was written for a charge of 100
        // and GELGIDTUTAR is now 120, the two differ and the tax no longer belongs to the charge.
        double taxedCharge = 0;              // GELGIDTUTAR, when its tax was written
        // Follows the latest entry: after an amount in DovizTutar it is true, and typing in Tutar
        // afterwards makes it false. False also stands for nothing typed yet.
        bool foreignTyped = false;           // last, and not the amount in lira
        bool staysInLira = false;            // the customer pays lira beside his own currency
        TPassedFields passed{};
        // Comparing a description with the last proposal shows whether the user has changed it, so
        // that a new proposal need not overwrite his words.
        THavaleAciklamalari described{};  // as the descriptions were proposed last
        QString proposedFor{};            // the customer whose salesperson was proposed
    } memory;
    QString lastSeries;             // of the reference number that was typed last
    // These lie outside memory, so beginning a new record does not clear them along with it. They
    // must be renewed or emptied whenever another IBAN is shown.
    QString ibanBank, ibanAccount;  // what the IBAN says
    // False until a record has been judged, so nothing can be typed before that.
    bool mayType = false;           // the record that is shown may be typed into
    bool ledgerLocked = false;
};
