// "Çek girişi" and "Senet girişi": cheques or notes that customers gave, entered one by one on a slip. The slip is then
// completed, which posts it. The module that the form works for says which of the two it takes (papers.h).
#pragma once
#include "module/banking/dialogs/accounts/iban_edit.h"
#include "module/banking/engine/cheques/saving.h"
#include "module/banking/rules/cheques/givers.h"
#include "module/banking/rules/cheques/last_operation.h"
#include "module/banking/rules/cheques/numbers.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/ui/controls/document_images.h"
#include "module/ui/controls/small_data_controls.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/menu.h"

struct TBordroVereni {  // what the quick collection hands in
    QString CariKod, ProjeKodu, PlasiyerKodu;
};

struct TBordroOzeti {  // a slip as the status bars tell it
    int Adet = 0;
    double Tutar = 0, DovTutar = 0;
    int DovTip = 0;  // of the first one in a foreign currency
    int OrtGun = 0;  // days from the working day to the average due date
};
TQuestion<TBordroOzeti> BordroOzetiQuestion(int mdl, const QString& BordroNo, const QDateTime& From);

class TMusGiris : public TFormChild, public IIntegration {
public:
    // mdl: 7 notes, 9 cheques. A slip number opens that slip.
    static TMusGiris* GirisCreate(TComponent* owner, int mdl, const QString& BordroNo = {});
    // Not shown yet. It takes one cheque or note of the customer, completes its slip, and closes.
    static TMusGiris* TahsilGirisCreate(TComponent* owner, int mdl, const TBordroVereni& Veren);
    TMusGiris(TComponent* owner, int mdl, const QString& BordroNo, const std::optional<TBordroVereni>& collection);

    const int mcs;    // module of its kind
    QString TahSCNo;  // of the cheque or note that was saved for a collection

    // For the tools on a slip.
    const QString& AcikBordro() const { return openSlip; }
    const TBordroOzeti& Ozet() const { return figures; }
    bool IsNew() const { return giriz_input->State() == dsInsert; }
    bool Typing() const { return giriz_input->State() >= dsEdit; }
    bool IsSaved() const { return giriz_input->Active() && !IsNew() && !giriz_input->IsEmpty(); }
    bool FEnable = true;                  // false: the ledger has locked the slip
    QHash<QString, QString> HarAcikList;  // descriptions of the customer's movements, by number
    void BordroAc(
        const QString& BordroNo, const QString& ScNo = {});  // with a number it stands there, else on a new row
    bool ScNoAc(const QString& ScNo);                        // the slip of this one, at its row; false: there is none
    // false: it was not completed. YeniVeren: the customer to whom all of it goes over.
    bool BordroyuTamamla(bool asked, const QString& YeniVeren = {});

    QStringList GetLogKeyData() const override;
    void SetChangeLocked(bool Kilitli) override;
    QString WhyClosed(const TWinControl&) override { return WhyChangeLocked(this); }
    QString IntegrationKey() const override;
    bool IsIntegrated() const override { return true; }
    std::optional<TBasimKey> BasimListesi() override;
    bool CloseQuery() override;
    void WndProc(TMessage& message) override;

    // clang-format off
    Own<TXQuery> giriz_input{this, "giriz_input"};
    Own<TDataSource> girisDS{this, "girisDS"};
    Ctl<TStatusBar> StatusBar2{this, "StatusBar2"};
    Ctl<TStatusBar> StatusBar1{this, "StatusBar1"};

    Ctl<TPanel> pnlust{this, "pnlust", {.at = {0, 0, 0, 74}, .align = alTop}};
    Ctl<TDBKEdit> sc_no{pnlust, "sc_no", {.label = 35110, .chars = 16, .source = girisDS, .field = "SC_NO"}};
    Ctl<TKorEdit> sc_alb_no{pnlust, "sc_alb_no", {.label = 35111, .chars = 16, .max = 15, .button = "sc_alb_no_rehber",
        .enter = ON(sc_alb_noEnter), .exit = ON(sc_alb_noExit)}};
    Ctl<TDBKEdit> sc_giristrh{pnlust, "sc_giristrh", {.label = 35112, .chars = 11, .source = girisDS, .field = "SC_GIRTRH", .documentDay = true,
        .enter = ON(sc_giristrhEnter), .exit = ON(sc_giristrhExit)}};
    Ctl<TDBKEdit> sc_verenk{pnlust, "sc_verenk", {.label = 35113, .chars = 16, .button = "verenk_rehber",
        .lookup = &cards::Customers, .source = girisDS, .field = "SC_VERENK", .exit = ON(sc_verenkExit),
        .dblclick = ON(sc_verenkDblClick)}};
    Ctl<TKorEdit> sc_verenk_ad{pnlust, "sc_verenk_ad", {.label = 35114, .chars = 18}};
    Ctl<TButton> bordro_bitir{pnlust, "bordro_bitir", {.msg = 35115, .at = {1160, 8, 148, 28}, .click = ON(bordro_bitirClick)}};

    Ctl<TScrollBox> pnlorta{this, "pnlorta", {.at = {0, 0, 0, 404}, .align = alTop}};
    Ctl<TGroupBox> pnlasilborclu{pnlorta, "pnlasilborclu", {.msg = 35116, .exit = ON(pnlasilborcluExit)}};
    Ctl<TDBRadioGroup> as_c{pnlasilborclu, "as_c", {.msg = 35117, .source = girisDS, .field = "AS_C", .click = ON(as_cClick)}};
    Ctl<TDBKEdit> ABorcluTCKIMLIK1{pnlasilborclu, "ABorcluTCKIMLIK1", {.label = 35118, .chars = 13,
        .source = girisDS, .field = "ASILBORCLUTCKIMLIKNO"}};
    Ctl<TDBKEdit> ABorcluVERGI_DNo{pnlasilborclu, "ABorcluVERGI_DNo", {.label = 35119, .chars = 13,
        .source = girisDS, .field = "ASILBORCLUVERGI_NUMARASI"}};
    Ctl<TDBKEdit> sc_aborclu{pnlasilborclu, "sc_aborclu", {.label = 35116, .chars = 24, .button = "AsilRehber",
        .lookup = &cards::Customers, .source = girisDS, .field = "SC_ABORCLU"}};
    Ctl<TKorEdit> ciro_eden{pnlasilborclu, "ciro_eden", {.label = 35120, .chars = 24}};

    Ctl<TGroupBox> pnlVade{pnlorta, "pnlVade", {.msg = 35121}};
    Ctl<TDBKEdit> rapor_kodu{pnlVade, "rapor_kodu", {.label = 35122, .chars = 3, .max = 1, .source = girisDS, .field = "RAPOR_KODU"}};
    Ctl<TDBKEdit> rap_kod{pnlVade, "rap_kod", {.label = 35123, .chars = 16, .source = girisDS, .field = "RAP_KOD"}};
    Ctl<TDBKEdit> ref_kodu{pnlVade, "ref_kodu", {.label = 35124, .chars = 16, .button = "RefKod_Rehber",
        .lookup = &References, .source = girisDS, .field = "REFKOD", .exit = ON(ref_koduExit)}};
    Ctl<TDBKEdit> vadetrh{pnlVade, "vadetrh", {.label = 35125, .chars = 11, .source = girisDS, .field = "VADETRH",
        .enter = ON(vadetrhEnter), .exit = ON(vadetrhExit)}};
    Ctl<TDBKEdit> sc_odetrh{pnlVade, "sc_odetrh", {.label = 35126, .chars = 11, .source = girisDS, .field = "SC_ODETRH",
        .exit = ON(sc_odetrhExit)}};

    Ctl<TDBRadioGroup> sc_yeri{pnlorta, "sc_yeri", {.msg = 35127, .source = girisDS, .field = "SC_YERI"}};

    Ctl<TGroupBox> pnlSonIslem{pnlorta, "pnlSonIslem", {.msg = 35146}};
    Ctl<TDBNumber> dovtip{pnlSonIslem, "dovtip", {.label = 35139, .chars = 5, .source = girisDS, .field = "DOVTIP"}};
    Ctl<TDBNumber> Dovtut{pnlSonIslem, "Dovtut", {.label = 35140, .chars = 16, .nds = ndstDovTutar, .source = girisDS, .field = "DOVTUT"}};
    Ctl<TDBNumber> kurfarki{pnlSonIslem, "kurfarki", {.label = 35141, .chars = 16, .nds = ndstTutar, .source = girisDS, .field = "KURFARKI"}};
    Ctl<TKorEdit> edtSonIslem{pnlSonIslem, "edtSonIslem", {.label = 35147, .chars = 20}};
    Ctl<TKorEdit> edtsonIslemTrh{pnlSonIslem, "edtsonIslemTrh", {.label = 35148, .chars = 11}};

    Ctl<TGroupBox> pnlCekBilgi{pnlorta, "pnlCekBilgi", {.msg = 35128}};
    Ctl<TDBKEdit> c_numara{pnlCekBilgi, "c_numara", {.label = 35129, .chars = 16, .source = girisDS, .field = "C_NUMARA"}};
    Ctl<TDBIBANEdit> nedtIBAN{pnlCekBilgi, "nedtIBAN", {.label = -4390, .chars = 26, .max = 26, .source = girisDS, .field = "IBANNO"}};
    Ctl<TDBDistCombo> Yeri{pnlCekBilgi, "Yeri", {.label = 35130, .chars = 20, .button = "NRBankaKodu",
        .source = girisDS, .field = "YERI"}};
    Ctl<TDBDistCombo> cekSube{pnlCekBilgi, "cekSube", {.label = 35131, .chars = 20, .button = "NRSubeKodu",
        .source = girisDS, .field = "CEK_SUBE"}};
    Ctl<TGroupBox> pnlSeri{pnlorta, "pnlSeri", {.msg = 35162}};
    Ctl<TDBDistCombo> cekIl{pnlSeri, "cekIl", {.label = 35132, .chars = 12, .source = girisDS, .field = "CEK_IL"}};
    Ctl<TDBDistCombo> cekIlce{pnlSeri, "cekIlce", {.label = 35133, .chars = 12, .source = girisDS, .field = "CEK_ILCE"}};
    Ctl<TDBKEdit> cekseri{pnlSeri, "cekseri", {.label = 35134, .chars = 12, .source = girisDS, .field = "CEKSERI",
        .exit = ON(cekseriExit)}};

    Ctl<TGroupBox> pnlTutar{pnlorta, "pnlTutar", {.msg = 35135}};
    Ctl<TDBKEdit> PLASIYER_KODU{pnlTutar, "PLASIYER_KODU", {.label = 35136, .chars = 10, .button = "plasiyer_rehber",
        .lookup = &cards::Salesmen, .source = girisDS, .field = "PLASIYER_KODU", .enter = ON(PLASIYER_KODUEnter),
        .exit = ON(PLASIYER_KODUExit)}};
    Ctl<TKorEdit> scr_plasiyer_kodu{pnlTutar, "scr_plasiyer_kodu", {.label = 35137, .chars = 18}};
    Ctl<TDBKEdit> proje_kodu{pnlTutar, "proje_kodu", {.label = 35138, .chars = 16, .button = "ProjeRehberBtn",
        .lookup = &cards::Projects, .source = girisDS, .field = "PROJE_KODU", .exit = ON(proje_koduExit)}};
    Ctl<TDBNumber> tutar{pnlTutar, "tutar", {.label = 35135, .chars = 16, .nds = ndstTutar, .source = girisDS, .field = "TUTAR",
        .enter = ON(tutarEnter), .exit = ON(tutarExit)}};

    Ctl<TGroupBox> pnlAcik{pnlorta, "pnlAcik", {.msg = 35142}};
    Ctl<TDBKEdit> aciklama1{pnlAcik, "aciklama1", {.label = 35143, .chars = 14, .source = girisDS, .field = "ACIKLAMA1"}};
    Ctl<TDBKEdit> aciklama2{pnlAcik, "aciklama2", {.label = 35144, .chars = 14, .source = girisDS, .field = "ACIKLAMA2"}};
    Ctl<TDBKEdit> aciklama3{pnlAcik, "aciklama3", {.label = 35145, .chars = 14, .source = girisDS, .field = "ACIKLAMA3"}};
    Ctl<TEdit> golge{pnlorta, "golge", {.chars = -1, .enter = ON(golgeEnter)}};

    Ctl<TKorImage> NIceksenet{this, "NIceksenet", {.at = {0, 0, 330, 0}, .align = alRight}};
    Ctl<TKorvanGrid> CekSenet{this, "CekSenet", {.align = alClient, .dblclick = ON(CekSenetDblClick)}};

    Own<TPopupMenu> PopupMenu1{this, "PopupMenu1"};
    MenuItem opluekGirii1{PopupMenu1, "opluekGirii1", {.msg = 35250, .click = ON(opluekGirii1Click)}};
    MenuItem VerenKoduDeiiklii1{PopupMenu1, "VerenKoduDeiiklii1", {.msg = 35251, .click = ON(VerenKoduDeiiklii1Click)}};
    MenuItem TopluProjeKoduDegisikligi{PopupMenu1, "TopluProjeKoduDegisikligi", {.msg = 35252,
        .click = ON(TopluProjeKoduDegisikligiClick)}};
    MenuItem mnGirTarihDegis{PopupMenu1, "mnGirTarihDegis", {.msg = 35253, .click = ON(mnGirTarihDegisClick)}};
    // clang-format on
    static const TPickerDef References;
protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void Activate() override;
    void DoClose(TCloseAction& action) override;
    void BeforeDestruction() override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
private:
    // slip_form.cpp
    QString KindText(int number) const { return GetModuleMessageText(number, mcs); }
    bool IsCheque() const { return !SenetMi(mcs); }
    bool IsSet(const char* column) const { return settings->IsOn(column); }
    TField& Column(const char* column) const { return giriz_input->FieldByName(column); }
    QString ColumnText(const char* column) const { return Column(column).AsString(); }
    void SetDataModuleButtons(TComponent* = nullptr);
    void giriz_inputBeforeInsert(TXKorSet&);
    TSatirDegerleri RowToContinue() const;
    void yeni_kayit(TXKorSet&);  // proposes the values of a new row, and shows it
    void SetDefaults();
    void ContinueSlip(TSatirDegerleri before);
    void BeginSlip();
    void FocusFirst();
    void Eski_kayit();  // shows a stored row
    void CekSenetDblClick(TComponent*);
    void girisDSDataChange(TComponent*, TField* field);
    bool TakesChanges() const { return IsNew() || (IsSaved() && rowMayChange); }
    void ShowRow(const TBordroOzeti& slip, const std::optional<TVeren>& veren, const TCekSenetSonIslem& last);
    void degerleri_bul(const std::optional<TVeren>& veren);  // shows names of the row's codes
    void ShowGiver(const std::optional<TVeren>& veren);
    void ShowSlipFigures(const TBordroOzeti& slip);
    void ShowPicture();
    void ShowLastOperation(const TCekSenetSonIslem& last);

    // slip_layout.cpp
    bool LiraOnly() const;  // no foreign amounts are entered
    void FillChoices();
    void ArrangeForKind();
    void BuildListColumns();
    void BuildStatusBars();
    void SetControlEnabled(TWinControl* field, bool on);  // with its label and its picker
    // Opens the fields, or closes them. Whether the reference is open also depends on the giver (EnableReference).
    void read_only_ayarla(bool editable);
    void KeepListInView(TComponent*);
    void EnableDebtor();

    // slip_fields.cpp
    void Return(TWinControl* field, const QString& reason = {});  // a field that was left wrong takes the focus back
    void SendBack(TWinControl* field);
    QString SlipNumber(const QString& typed) const;
    void sc_alb_noEnter(TComponent*);
    void sc_alb_noExit(TComponent*);
    void ChooseSlip(const QString& number);
    void sc_alb_no_rehberClick(TComponent*);
    void sc_giristrhEnter(TComponent*);
    void sc_giristrhExit(TComponent*);
    std::optional<QString> WhyNotGiver(const std::optional<TVeren>& veren);  // refused: the reason, which may be empty
    void sc_verenkExit(TComponent*);
    void sc_verenkDblClick(TComponent*);
    bool AskContract();
    bool ProjectExists() const;  // the one that is typed
    void WarnOfGiver(const TVeren& veren);
    void EnableReference(const std::optional<TVeren>& veren);
    void as_cClick(TComponent*);
    void pnlasilborcluExit(TComponent*);
    void IdentityKeyPress(TComponent*, char16_t& key);
    void AsilRehberClick(TComponent* button);
    void vadetrhEnter(TComponent*);
    void vadetrhExit(TComponent*);
    bool TakeDueDate();
    void sc_odetrhExit(TComponent*);
    void FindPaymentDay(TComponent*);
    void PLASIYER_KODUEnter(TComponent*);
    void PLASIYER_KODUExit(TComponent*);
    bool ShowSalesperson();
    void proje_koduExit(TComponent*);
    void ref_koduExit(TComponent*);
    void cekseriExit(TComponent*);
    void tutarEnter(TComponent*);
    void tutarExit(TComponent*);
    void FitRate();
    void PickBank(TComponent* button);
    void LinkToBank(TComponent* label);

    // slip_saving.cpp
    [[noreturn]] void StopAt(TWinControl* field, const QString& reason = {});
    void golgeEnter(TComponent*);
    void CheckRow();
    void CheckSeries();
    void giriz_inputBeforePost(TXKorSet&);
    void giriz_inputWriteRow(TXKorSet&);
    void giriz_inputAfterPost(TXKorSet&);
    void NoteOtherNumbers(const TKayitNo& shown, const TKayitNo& saved);
    void PrintNote(const QString& number);
    void bordro_listesini_yenile(bool isNew);  // reads the slip again
    void giriz_inputBeforeCancel(TXKorSet&);
    void giriz_inputAfterCancel(TXKorSet&);
    void giriz_inputBeforeDelete(TXKorSet&);
    void CancelSlip();
    void BeginAnew(TComponent* = nullptr);
    void GoToLastRow(const QString& slip);
    void bordro_bitirClick(TComponent*);
    void FinishCollection();

    // slip_menu.cpp
    void PrepareMenu();
    void GoToListedRow();
    void PopupMenu1Popup(TComponent*);
    void SaveTypedRow();
    void SlipChanged();
    void opluekGirii1Click(TComponent*);
    void VerenKoduDeiiklii1Click(TComponent*);
    void TopluProjeKoduDegisikligiClick(TComponent*);
    void mnGirTarihDegisClick(TComponent*);

    // What it was opened for, and with.
    const QString FSecBordroNo;                       // the slip that was asked for
    const std::optional<TBordroVereni> FromHizliTah;  // a collection
    const std::shared_ptr<const CachedRows> settings;
    const TNDSVal FNDSVal = GetNDSVal();
    const TNDSOndalikTipi FNDSOndalikTipi = GetNDSOndalikTipi();

    // The slip in the list.
    QString openSlip;
    TBordroOzeti figures;
    int BaglantiNo = 0;         // contract of the giver
    bool slipCompleted = true;  // and nothing was saved since
    bool notesChanged = false;  // HarAcikList
    // Opening: the rows of a slip are being read. Outdated: one was saved or deleted, and they will be read again.
    enum class TRows { Shown, Opening, Outdated } rows = TRows::Shown;

    // The row in the fields.
    TSatirDegerleri shownRow;   // before anything was typed
    bool rowMayChange = false;  // and be deleted
    QString slipBefore;         // slip number as its field was entered
    QDateTime followedDue;      // due date that the payment date has followed
    QString proposedFor;        // the giver whose project and name were proposed
    bool backAtDue = false;     // a refusal, not the user, leads to the due date

    // A new one.
    TSatirDegerleri rowBefore;        // it goes on with its slip and takes much of it over; empty: it begins a slip
    TCekSenetNumaralari nextNumbers;  // as they were when it began
    QString proposedSlip;

    // Where the form goes on once a row is saved or given up.
    QString correctedRow;  // that was saved last
    QString rowAfterCancel;
    QString otherNumbers;  // than those that were shown: the user is told
};
