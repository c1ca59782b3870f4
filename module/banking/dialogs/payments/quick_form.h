// What the quick collection and the quick payment share: a header, one way to pay in the fields, all of them in the
// list. The rows stay in memory. Those of a document go back to the caller, who saves them with it; without a document
// the user types the header, and "Tamam" posts the receipt.
#pragma once
#include "module/banking/engine/payments/quick_receipt.h"
#include "module/banking/engine/payments/way_checks.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"

struct TQuickFormNames {  // scripts know the parts of the two forms by different names
    bool payment;
    int caption;  // of the cash module's catalogue
    const char *form, *entry, *kinds, *kindsTitle, *code, *codeButton, *codeName, *list, *menu;
    const char* advice = "";  // stands where refusals are told, while there is none
};

class TQuickCashForm : public TKorForm, public IIntegration {
    const TQuickFormNames names;
public:
    static const TPickerDef Registers, Currencies, References;
    const TTahsilatFormInput& Input() const { return input; }
    const std::vector<TTahsilatList>& Rows() const { return rows; }
    bool CloseQuery() override;
    void KorDSMes(TNavAction action) override;
    void SetChangeLocked(bool Kilitli) override;
    QString WhyClosed(const TWinControl&) override { return whyLocked; }
    QString IntegrationKey() const override { return input.Entegrefkey; }
    bool IsIntegrated() const override { return true; }

    // clang-format off
    Ctl<TGroupBox> pnlUst{this, "pnlUst", {.msg = 34289, .exit = ON(pnlUstExit)}};
    Ctl<TKorEdit> BelgeNo{pnlUst, "BelgeNo", {.label = 34270, .chars = 17, .max = 15, .button = "BelgeNoRhb"}};
    Ctl<TKorEdit> CariKodu{pnlUst, "CariKodu", {.label = 34271, .chars = 17, .max = 15, .button = "CariKoduRhb",
        .lookup = &cards::Customers, .exit = ON(CariKoduExit)}};
    Ctl<TKorEdit> CariKoduAck{pnlUst, "CariKoduAck", {.label = 34282, .chars = 21}};
    Ctl<TKorMaskEdit> IsTarih{pnlUst, "IsTarih", {.label = 34283, .chars = 10, .documentDay = true}};
    Ctl<TKorEdit> KsKodu{pnlUst, "KsKodu", {.label = 34284, .chars = 10, .max = 8, .button = "KsKoduRhb", .lookup = &Registers}};
    Ctl<TKorEdit> hesap_bakiyesi{pnlUst, "hesap_bakiyesi", {.label = 34285, .chars = 17, .nds = ndstTutar}};

    Ctl<TGroupBox> pnlEntry{this, names.entry, {.msg = 34290}};
    Ctl<TRadioGroup> Kinds{pnlEntry, names.kinds, {.text = names.kindsTitle, .click = ON(KindChange)}};
    Ctl<TKorEdit> neKasaKod{pnlEntry, "neKasaKod", {.label = 34284, .chars = 17, .max = 8, .button = "neKasaKodRhb",
        .lookup = &Registers, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> Code{pnlEntry, names.code, {.text = "Havale/EFT Referans No", .chars = 17, .max = 15,
        .button = names.codeButton, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> CodeName{pnlEntry, names.codeName, {.label = 34286, .chars = 21}};
    Ctl<TButton> btnCekSen{pnlEntry, "btnCekSen", {.msg = 34291}};
    Ctl<TCheckBox> cbPuanKullan{pnlEntry, "cbPuanKullan", {.msg = 34292, .click = ON(PointsChange)}};
    Ctl<TKorEdit> TaksitSayisi{pnlEntry, "TaksitSayisi", {.label = 34272, .chars = 4, .max = 2, .exit = ON(FieldExit)}};

    Ctl<TGroupBox> pnlTutar{this, "pnlTutar", {.msg = 34275}};
    Ctl<TKorEdit> DovizTipi{pnlTutar, "DovizTipi", {.label = 34273, .chars = 4, .max = 3, .button = "DovizTipiRhb",
        .lookup = &Currencies, .exit = ON(DovizTipiExit)}};
    Ctl<TKorEdit> DovizTutari{pnlTutar, "DovizTutari", {.label = 34274, .chars = 17, .nds = ndstDovTutar, .change = ON(SumChange)}};
    Ctl<TKorEdit> Kur{pnlTutar, "Kur", {.label = 34287, .chars = 17, .nds = ndstKur, .enter = ON(KurEnter)}};
    Ctl<TKorEdit> Tutar{pnlTutar, "Tutar", {.label = 34275, .chars = 17, .nds = ndstTutar, .enter = ON(TutarEnter), .exit = ON(TutarExit), .change = ON(SumChange)}};
    Ctl<TKorEdit> KartNo{pnlTutar, "KartNo", {.label = 34288, .chars = 19, .max = 16, .exit = ON(FieldExit)}};
    Ctl<TKorEdit> CRapKod1{pnlTutar, "CRapKod1", {.label = 34276, .chars = 4, .max = 1}};
    Ctl<TKorEdit> CRapKod2{pnlTutar, "CRapKod2", {.label = 34277, .chars = 17, .max = 15}};
    Ctl<TKorEdit> ProjeKodu{pnlTutar, "ProjeKodu", {.label = 34278, .chars = 17, .max = 15, .button = "ProjeKoduRhb",
        .lookup = &cards::Projects, .exit = ON(FieldExit)}};
    Ctl<TKorEdit> PlasiyerKodu{pnlTutar, "PlasiyerKodu", {.label = 34279, .chars = 17, .max = 8, .button = "PlasiyerKoduRhb",
        .lookup = &cards::Salesmen, .exit = ON(FieldExit)}};
    Ctl<TKorEdit> ReferansKodu{pnlTutar, "ReferansKodu", {.label = 34280, .chars = 17, .max = 15, .button = "ReferansKoduRhb",
        .lookup = &References, .exit = ON(FieldExit)}};
    Ctl<TPanel> pnlacik{pnlTutar, "pnlacik"};
    Ctl<TKorEdit> neaciklama{pnlacik, "neaciklama", {.label = 34281, .chars = 19, .max = 100}};
    Ctl<TKorEdit> golge_text{pnlTutar, "golge_text", {.chars = -1, .enter = ON(golge_textEnter)}};

    Ctl<TPanel> pnlInfo{this, "pnlInfo"};
    Ctl<TLabel> lblInfo1{pnlInfo, "lblInfo1", {.chars = 90}};  // why a field was refused; what was saved
    Ctl<TLabel> lblInfo2{pnlInfo, "lblInfo2", {.chars = 28}};
    Ctl<TStrGrid> List{this, names.list, {.dblclick = ON(ListDblClick)}};
    Ctl<TPanel> pnlMenu{this, "pnlMenu", {.align = alBottom}};
    Ctl<TCheckBox> chkBasim{pnlMenu, "chkBasim", {.msg = 34293}};
    Ctl<TButton> btnSil{pnlMenu, "btnSil", {.msg = 34294, .click = ON(DeleteRow)}};
    Ctl<TButton> btnTamam{pnlMenu, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TButton> btnIptal{pnlMenu, "btnIptal", {.msg = 1029, .click = ON(btnIptalClick)}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TStatusBar> sbInfo{pnlAlt, "sbInfo"};  // cash, cards, all of it, and what is left to be paid
    Ctl<TPanel> pnlceksenet{this, "pnlceksenet", {.align = alBottom}};
    Ctl<TStatusBar> sbCekSenet{pnlceksenet, "sbCekSenet"};  // cheques, notes, transfers
    TPopupMenu* const pmList = new TPopupMenu(this, names.menu);
    MenuItem basim{pmList, "basim", {.text = "Basım", .click = ON(basimClick)}};
    // clang-format on
protected:
    // TutarKontrol: the rows must add up to the document's total
    TQuickCashForm(TComponent* owner, const TQuickFormNames& names, const TTahsilatFormInput& input, bool TutarKontrol);
    void DoShow() override;
    void Activate() override;
    void DoClose(TCloseAction& action) override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
    void FocusChanged(TWinControl* old, TWinControl* now) override;

    virtual void ShowKind(TTahsilatTipi kind) = 0;  // names the code field and gives it its picker
    void OfferKind(TTahsilatTipi kind, const QString& caption);
    TRehberBtn& PickerOf(const char* name) { return dynamic_cast<TRehberBtn&>(*FindComponent(name)); }
    void SetLabelOf(const TWinControl& field, const QString& text);
    bool OfDocument() const { return input.TopTutar > 0; }
    double Total(std::optional<TTahsilatTipi> kind = {}) const { return TotalOf(rows, kind); }
    static double TotalOf(const std::vector<TTahsilatList>& rows, std::optional<TTahsilatTipi> kind = {});
    void CodeExit(TComponent* sender);
    TTahsilatTipi Kind() const { return kinds.at(size_t(std::max(Kinds->ItemIndex(), 0))); }
    const TTahsilatList* StoredRow() const;  // in the fields as it is stored; null: it is new, or was changed
    bool HasOwnRow() const { return !OfDocument() && receipt && (!rows.empty() || RowIsTyped()); }
    // The stored row, or that in the fields or chosen in the list once its receipt is saved. `head` is the receipt's.
    std::optional<TTahsilatList> StoreRow(TTahsilatFormInput& head);

    TTahsilatFormInput input;
    std::optional<TQuickReceipt> receipt;  // without a document, once the header was left
    bool FBelgeDegistimi = false;
    bool locked = false;  // by the ledger, or because the bank has settled it
    QString whyLocked;    // what the ledger says
private:
    // quick_form.cpp
    void PrepareFields();
    void PrepareList();
    void ShowRows();
    void ShowTotals();
    void Tell(const QString& text, bool refusal);
    void TellOf(TWinControl* field, const QString& reason);  // until the field has another text
    void Refuse(TWinControl* field, const QString& reason);
    bool IsLeaving() const;
    bool MayWork();
    void btnTamamClick(TComponent*);
    void btnIptalClick(TComponent*) { Close(); }
    void basimClick(TComponent*);
    // quick_form_header.cpp
    void BeginReceipt();
    TWinControl* FirstOfHeader() const;
    bool IsBlank() const;
    void ShowCaption();
    void NameReceipt(const QString& number, const QString& customer, const QString& registerAndDay);
    void BelgeNoRhbClick(TComponent*);
    void CariKoduExit(TComponent*);
    bool NumberIsProposed() const { return !proposedNumber.isEmpty() && BelgeNo->Text() == proposedNumber; }
    bool NamesStoredReceipt() const;
    bool RegisterIsTyped() const;
    void FindRegister();
    bool TakeCustomer();
    bool ShowCustomer(const QString& code);
    void KeepUntyped(const TTahsilatFormInput& place);
    bool TakeFromWrongPlace();
    bool TakeRatesHere(TTahsilatList& row, const TTahsilatFormInput& place);
    void pnlUstExit(TComponent*);
    TQuickReceipt SaveReceipt();  // and begins the next one
    // quick_form_row.cpp
    TTahsilatList Typed() const;
    TKorEdit* EditOf(TWayField field) const;
    void ShowRow(const TTahsilatList& line);
    TTahsilatList Proposal(TTahsilatTipi kind) const;
    void NewRow();
    void EditRow(int index);
    void ListDblClick(TComponent*);
    void ListSelectCell(TComponent*, int, int row, bool&);
    void EnableFields();
    void KindChange(TComponent*);
    void KindKeyPress(TComponent*, char16_t& key);
    void PointsChange(TComponent*);
    void TakeReceipt();
    void FieldExit(TComponent* sender);
    void DovizTipiExit(TComponent* sender);
    void KurEnter(TComponent*);
    void TutarEnter(TComponent*);
    TWinControl* AmountField() const;
    double RateOfDay() const;
    void SettleAmounts();
    void TutarExit(TComponent*) { SettleAmounts(); }
    void SumChange(TComponent*) { sumTyped = sumTyped || Tutar->Modified || DovizTutari->Modified; }
    void golge_textEnter(TComponent*);
    bool RowIsTyped() const;
    bool PostRow();
    bool AskCustomerCurrency(TTahsilatList& line);  // false: he needs a rate, and none was given
    void DeleteRow(TComponent*);
    void RowsChanged();

    const bool FTutarKontrol;
    const int documentCurrency = input.DovTip;
    TWayChecks checks{names.payment, input};
    std::vector<TTahsilatTipi> kinds;  // as they are offered
    std::vector<TTahsilatList> rows;
    std::optional<size_t> edited;  // none: a new row is typed
    size_t opened = 0;             // as many rows had the receipt when its header was left
    TTahsilatList shown, settled;  // the row in the fields: as it came, and since its amounts were brought together
    QString GlbKartNo;             // of the last row, as it was typed; never stored
    QString checkedCustomer, shownReceipt;  // the cheque, note or transfer in the fields
    QString proposedNumber;                 // as long as it stands in the header, the receipt is a new one
    QString nextRegister = input.KsKodu;    // of the next new receipt, and its day
    QDateTime nextDay = input.KsTarihi;
    QString proposedRegister;  // for the header: the next one, or that of the stored receipt which it names
    TWinControl* refused = nullptr;
    QString refusedText;
    bool checkedAsStored = false, cardHasPoints = false, headerLeft = false;
    bool sumTyped = false;     // of the row in the fields, be it the same again
    bool goesThrough = false;  // the rows of a stored receipt, one after the other
};
