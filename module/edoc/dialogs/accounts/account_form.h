// The data of a customer or supplier without a card, and on request his card. It fills header.Cari when it closes with
// mrOk, and only then.
#pragma once
#include "module/invoice/document/header_record.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/definition_form.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/container.h"

// The caller's header is held by reference and must outlive the form. Controls are also looked up
// by their quoted names, as the constructor does with "rbIlce" or "rbUlke", so a name changed here
// has to be changed there too.
class TMuhCariForm : public TKorForm {
public:
    // The purpose decides what is shown and saved: a sender gets the ledger panel and a proposed
    // card code, the other two get the group and report codes and begin with the walk-in code.
    enum TPurpose {
        Sender,        // of a received e-invoice: he must get a card
        WalkIn,        // the data may stay on the document
        StoredWalkIn,  // of a document that has its key already: they have to
    };
    TMuhCariForm(TComponent* owner, TUstBilgiler& header, const QDateTime& date, TPurpose purpose);
    bool NeedsFormNavigator() const override { return false; }
    // Set when the form is confirmed, so it is to be read after mrOk; it stays false when no card
    // was made.
    bool FMuhtelifTip = false;         // the document stays a miscellaneous one, though he has a card now
    // To be set before the user confirms, as SaveCard reads it. The stored data is found by the
    // header's branch, document kind and number.
    bool fMuhtelifCariKaydet = false;  // with the card, what the document has stored of him goes

    // The controls below keep the addresses of these definitions, which is why they are static.
    // ReportCodes counts from 0: RAPOR_KODU1 uses entry 0, RAPOR_KODU5 entry 4.
    static const TPickerDef Cards, Districts, Cities, Countries, PostalCodes, Groups, ReportCodes[5], Currencies;
    // clang-format off
    Ctl<TGroupBox> grpCari{this, "grpCari", {.msg = 31480}};
    // Decides whether a card is stored at all, also while it is hidden; Kod can be edited only
    // when it is checked.
    Ctl<TCheckBox> chbDBKaydet{grpCari, "chbDBKaydet", {.msg = 3306, .click = ON(chbDBKaydetClick)}};
    Ctl<TKorEdit> Kod{grpCari, "Kod", {.label = 943, .chars = 17, .max = 15, .button = "RehBtnFirmaKod", .lookup = &Cards, .exit = ON(KodExit)}};
    Ctl<TKorEdit> Isim{grpCari, "Isim", {.label = 916, .chars = 40, .max = 300}};
    Ctl<TComboBox> Tipi{grpCari, "Tipi", {.label = 530, .chars = 4}};
    Ctl<TKorEdit> VergiDaire{grpCari, "VergiDaire", {.label = 1107, .chars = 25, .max = 50}};
    Ctl<TKorEdit> VergiNo{grpCari, "VergiNo", {.label = 1108, .chars = 17, .max = 15, .exit = ON(VergiNoExit)}};
    Ctl<TKorEdit> TCNo{grpCari, "TCNo", {.label = -2579, .chars = 17, .max = 15, .exit = ON(TCNoExit)}};
    Ctl<TKorEdit> Adres{grpCari, "Adres", {.label = 921, .chars = 40, .max = 100}};
    Ctl<TKorEdit> Ilce{grpCari, "Ilce", {.label = 1089, .chars = 25, .max = 30, .button = "rbIlce", .lookup = &Districts}};
    Ctl<TKorEdit> Il{grpCari, "Il", {.label = 31481, .chars = 25, .max = 30, .button = "rbIl", .lookup = &Cities}};
    Ctl<TKorEdit> PostaKodu{grpCari, "PostaKodu", {.label = 2613, .chars = 9, .max = 8, .button = "rbPostaKod", .lookup = &PostalCodes}};
    Ctl<TKorEdit> Ulke{grpCari, "Ulke", {.label = 5733, .chars = 9, .max = 4, .button = "rbUlke", .lookup = &Countries}};
    // Visible means that the party counts as an e-invoice customer; the exit handlers of the two
    // numbers above switch it.
    Ctl<TLabel> lblEFatura{grpCari, "lblEFatura", {.msg = 31482}};

    // Shown for a sender only. rgHesapTipi is read for the others too, and its preset first item
    // then gives 'Y'.
    Ctl<TGroupBox> pnlFat{this, "pnlFat", {.msg = 31483}};
    Ctl<TKorEdit> M_KOD{pnlFat, "M_KOD", {.label = 31484, .chars = 18, .max = 35, .button = "MuhRehberBtn", .lookup = &DetailAccounts, .exit = ON(M_KODExit)}};
    Ctl<TKorEdit> HesapAdi_Edit{pnlFat, "HesapAdi_Edit", {.label = 31485, .chars = 24}};
    Ctl<TKorEdit> edtKurFarkiBorc__1{pnlFat, "edtKurFarkiBorc__1", {.label = 31486, .chars = 18, .max = 35, .button = "kurFarkiBorcRehBtn", .lookup = &DetailAccounts, .exit = ON(KurFarkiBorcExit)}};
    Ctl<TKorEdit> edtKurFarkiBorc__2{pnlFat, "edtKurFarkiBorc__2", {.label = 31485, .chars = 24}};
    Ctl<TKorEdit> edtKurFarkiAlacak{pnlFat, "edtKurFarkiAlacak", {.label = 31487, .chars = 18, .max = 35, .button = "kurFarkiAlacakRehBtn", .lookup = &DetailAccounts, .exit = ON(KurFarkiAlacakExit)}};
    Ctl<TKorEdit> edtKurFarkiAlacakHesAdi{pnlFat, "edtKurFarkiAlacakHesAdi", {.label = 31485, .chars = 24}};
    Ctl<TCheckBox> DOVIZLIMI{pnlFat, "DOVIZLIMI", {.msg = 31488, .click = ON(DOVIZLIMIClick)}};
    Ctl<TKorEdit> DovizTipi{pnlFat, "DovizTipi", {.label = 31489, .chars = 4, .max = 3, .button = "DovizRehBtn", .lookup = &Currencies}};
    Ctl<TRadioGroup> rgHesapTipi{pnlFat, "rgHesapTipi", {.msg = 31490}};

    // Hidden for a sender, yet TypedCard still reads the group and report codes; ShowCard has
    // filled them from the header, so they pass through unchanged.
    Ctl<TGroupBox> pnlMuhtelif{this, "pnlMuhtelif", {.msg = 3305}};
    Ctl<TKorEdit> GRUP_KODU{pnlMuhtelif, "GRUP_KODU", {.label = 862, .chars = 10, .max = 8, .button = "rbCariGrup", .lookup = &Groups}};
    Ctl<TKorEdit> RAPOR_KODU1{pnlMuhtelif, "RAPOR_KODU1", {.label = 863, .chars = 10, .max = 8, .button = "rbKod1", .lookup = &ReportCodes[0]}};
    Ctl<TKorEdit> RAPOR_KODU2{pnlMuhtelif, "RAPOR_KODU2", {.label = 864, .chars = 10, .max = 8, .button = "rbKod2", .lookup = &ReportCodes[1]}};
    Ctl<TKorEdit> RAPOR_KODU3{pnlMuhtelif, "RAPOR_KODU3", {.label = -1954, .chars = 10, .max = 8, .button = "rbKod3", .lookup = &ReportCodes[2]}};
    Ctl<TKorEdit> RAPOR_KODU4{pnlMuhtelif, "RAPOR_KODU4", {.label = -1957, .chars = 10, .max = 8, .button = "rbKod4", .lookup = &ReportCodes[3]}};
    Ctl<TKorEdit> RAPOR_KODU5{pnlMuhtelif, "RAPOR_KODU5", {.label = -1960, .chars = 10, .max = 8, .button = "rbKod5", .lookup = &ReportCodes[4]}};
    Ctl<TCheckBox> chbMuhtelif{pnlMuhtelif, "chbMuhtelif", {.msg = 4377}};

    Ctl<TButton> TamamBtn{this, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    // The checks on leaving a field compare the active control with this button, so that
    // cancelling is possible with a wrong code in the field.
    Ctl<TButton> IptalBtn{this, "IptalBtn", {.msg = 1029}};
    // clang-format on
private:
    void ShowCard();
    TCariMas TypedCard() const;
    bool CodeIsTaken() const;
    // The text is a literal, so nobody has to free it.
    const char* Objection() const;  // null: none
    // False means that the user declined to save without a ledger account; the form then stays
    // open. On success the card carries the ledger code that was really used.
    bool SaveCard(TCariMas& card);
    // Answers whether the code may stand, which includes an empty one, and writes the account's
    // title into the second field.
    bool CheckLedgerAccount(TKorEdit& code, TKorEdit& name);

    void chbDBKaydetClick(TComponent*);
    void DOVIZLIMIClick(TComponent*);
    void KodExit(TComponent*);
    void VergiNoExit(TComponent*);
    void TCNoExit(TComponent*);
    void M_KODExit(TComponent*) { CheckCardAccount(); }
    bool CheckCardAccount();
    void KurFarkiBorcExit(TComponent*) { CheckLedgerAccount(*edtKurFarkiBorc__1, *edtKurFarkiBorc__2); }
    void KurFarkiAlacakExit(TComponent*) { CheckLedgerAccount(*edtKurFarkiAlacak, *edtKurFarkiAlacakHesAdi); }
    void TamamBtnClick(TComponent*);

    // Declared after the controls and so initialized after them: no control's initializer may use
    // these three.
    TUstBilgiler& header;
    const QDateTime FTarih;
    const TPurpose purpose;
};
