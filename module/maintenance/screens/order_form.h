// "Bakım Emirleri" (43/4): the orders, and the one in the fields with its operations, what they use, and its expenses.
// All rules are those of the engine; a refusal puts the focus on the field that it is about.
#pragma once
#include "module/conditions/fields/field_panels.h"
#include "module/maintenance/engine/orders.h"
#include "module/maintenance/screens/order_rows.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/passed_fields.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"

struct TBakimKodu;

// Members are constructed in the order of their declaration, and a control takes its parent from
// the form or from a member above it: grdStok needs pnlStok, which needs tsIslem, which needs
// pcEmir. A control moved above its parent would be given one that is not constructed yet. The
// records, row lists and flags at the end come after all controls.
class TfrmBakimEmri : public TFormChild {
public:
    explicit TfrmBakimEmri(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;
    // The log gets the key data of the stored order, not of what is being typed in the fields.
    QStringList GetLogKeyData() const override { return shown.GetLogKeyData(); }
    // These are static because the edits below take their addresses in .lookup while the form is
    // still being constructed.
    static const TPickerDef Machines, Resources, Workers, Templates, States, Failures, Works;

    // clang-format off
    Ctl<TPanel> pnlListe{this, "pnlListe", {.at = {0, 0, 322, 100}, .align = alLeft}};
    Ctl<TCheckBox> chkKapanan{pnlListe, "chkKapanan", {.msg = 41020, .align = alTop, .click = ON(chkKapananClick)}};
    Ctl<TKorvanGrid2> grdEmir{pnlListe, "grdEmir", {.align = alClient, .click = ON(grdEmirClick)}};
    Ctl<TSplitter> splListe{this, "splListe", {.align = alLeft}};

    Ctl<TPageControl> pcEmir{this, "pcEmir", {.align = alClient}};
    Ctl<TTabSheet> tsEmir{pcEmir, "tsEmir", {.msg = 41046}};
    Ctl<TLabel> lblAdlar{tsEmir, "lblAdlar", {.chars = 110}};  // what the codes stand for
    Ctl<TGroupBox> grpNe{tsEmir, "grpNe"};
    // Links fill this field by its name.
    Ctl<TKorEdit> BELGENO{grpNe, "BELGENO", {.label = 41022, .chars = 17, .max = 15}};
    Ctl<TComboBox> cmbMakTip{grpNe, "cmbMakTip", {.label = 41047, .chars = 14, .change = ON(cmbMakTipChange)}};
    Ctl<TKorEdit> edtMakine{grpNe, "edtMakine", {.label = 41023, .chars = 17, .max = 35, .button = "edtMakineBtn",
        .lookup = &Machines, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> edtPersonel{grpNe, "edtPersonel", {.label = 41048, .chars = 17, .max = 15, .button = "edtPersonelBtn",
        .lookup = &Workers, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> edtSablon{grpNe, "edtSablon", {.label = 41049, .chars = 17, .max = 15, .button = "edtSablonBtn",
        .lookup = &Templates, .exit = ON(CodeExit)}};
    Ctl<TCheckBox> chkDuruslu{grpNe, "chkDuruslu", {.msg = 41050}};
    Ctl<TGroupBox> grpDurum{tsEmir, "grpDurum"};
    Ctl<TComboBox> cmbDurum{grpDurum, "cmbDurum", {.label = 41024, .chars = 17}};
    Ctl<TKorEdit> edtDurum{grpDurum, "edtDurum", {.label = 41051, .chars = 17, .max = 8, .button = "edtDurumBtn",
        .lookup = &States, .exit = ON(CodeExit)}};
    Ctl<TComboBox> cmbKategori{grpDurum, "cmbKategori", {.label = 41052, .chars = 17}};
    Ctl<TKorEdit> edtAriza{grpDurum, "edtAriza", {.label = 41053, .chars = 17, .max = 8, .button = "edtArizaBtn",
        .lookup = &Failures, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> edtTalep{grpDurum, "edtTalep", {.label = 41054, .chars = 17}};
    Ctl<TGroupBox> grpTarih{tsEmir, "grpTarih"};
    Ctl<TDateTimePicker> dtTalep{grpTarih, "dtTalep", {.label = 41055, .chars = 20}};
    Ctl<TDateTimePicker> dtBaslangic{grpTarih, "dtBaslangic", {.label = 41028, .chars = 20}};
    Ctl<TDateTimePicker> dtBitis{grpTarih, "dtBitis", {.label = 41029, .chars = 20}};
    Ctl<TGroupBox> grpAciklama{tsEmir, "grpAciklama"};
    Ctl<TKorEdit> edtEmirAciklama{grpAciklama, "edtEmirAciklama", {.label = 41056, .chars = 90, .max = 250}};
    Ctl<TKorEdit> edtBakimAciklama{grpAciklama, "edtBakimAciklama", {.label = 41057, .chars = 90, .max = 250}};

    Ctl<TTabSheet> tsIslem{pcEmir, "tsIslem", {.msg = 41058}};
    Ctl<TPanel> pnlIslem{tsIslem, "pnlIslem", {.at = {0, 0, 100, 270}, .align = alTop}};
    // A click has its own handler here, because changing the operation may ask the user a
    // question, and the focus change and the click that caused it must not both ask it.
    Ctl<TKorvanCxGrid> grdIslem{pnlIslem, "grdIslem", {.align = alClient, .click = ON(grdIslemClick)}};
    Ctl<TPanel> pnlIslemGir{pnlIslem, "pnlIslemGir", {.align = alBottom}};
    Ctl<TGroupBox> grpIslem{pnlIslemGir, "grpIslem"};
    Ctl<TKorEdit> edtIslemSira{grpIslem, "edtIslemSira", {.label = 41025, .chars = 4, .max = 15}};
    // There is no exit handler: the code is turned into a key by SaveOperation only, so a wrong
    // one is not noticed before saving.
    Ctl<TKorEdit> edtIslem{grpIslem, "edtIslem", {.label = 41026, .chars = 12, .max = 15, .button = "edtIslemBtn", .lookup = &Works}};
    Ctl<TGroupBox> grpIslemTarih{pnlIslemGir, "grpIslemTarih"};
    Ctl<TDateTimePicker> dtIslemBas{grpIslemTarih, "dtIslemBas", {.label = 41028, .chars = 18}};
    Ctl<TDateTimePicker> dtIslemBit{grpIslemTarih, "dtIslemBit", {.label = 41029, .chars = 18}};
    Ctl<TGroupBox> grpIslemAck{pnlIslemGir, "grpIslemAck"};
    Ctl<TKorEdit> edtIslemAck{grpIslemAck, "edtIslemAck", {.label = 41027, .chars = 24, .max = 250}};
    Ctl<TCheckBox> chkIslemBitti{grpIslemAck, "chkIslemBitti", {.msg = 41059}};
    // This saves more than the operation: a stock or worker that is typed but not saved goes with
    // it.
    Ctl<TKorBitButton> btnIslemKaydet{pnlIslemGir, "btnIslemKaydet", {.msg = 41084, .click = ON(btnIslemKaydetClick)}};
    Ctl<TKorBitButton> btnIslemYeni{pnlIslemGir, "btnIslemYeni", {.msg = 41061, .click = ON(btnIslemYeniClick)}};
    Ctl<TKorBitButton> btnIslemSil{pnlIslemGir, "btnIslemSil", {.msg = 41085, .click = ON(btnIslemSilClick)}};
    Ctl<TKorBitButton> btnIslemlerBitti{pnlIslemGir, "btnIslemlerBitti", {.msg = 41063, .click = ON(btnIslemlerBittiClick)}};
    Ctl<TSplitter> splIslem{tsIslem, "splIslem", {.align = alTop}};

    Ctl<TPanel> pnlStok{tsIslem, "pnlStok", {.align = alClient}};
    // The click shares the handler of the focus change. After a save the fields are emptied, but
    // the grid may still have its focus on a line; clicking that line changes no focus, and
    // without the click handler it could not be brought back into the fields.
    Ctl<TKorvanCxGrid> grdStok{pnlStok, "grdStok", {.align = alClient, .click = ON(grdStokFocusedChanged)}};
    Ctl<TPanel> pnlStokGir{pnlStok, "pnlStokGir", {.align = alBottom}};
    Ctl<TGroupBox> grpStok{pnlStokGir, "grpStok"};
    // Leaving this field also fills the quantity and the price, so it has a handler of its own
    // instead of CodeExit.
    Ctl<TKorEdit> edtStok{grpStok, "edtStok", {.label = 41031, .chars = 14, .max = 35, .button = "edtStokBtn",
        .lookup = &cards::Stocks, .exit = ON(edtStokExit)}};
    Ctl<TComboBox> cmbHareket{grpStok, "cmbHareket", {.label = 41033, .chars = 16}};
    Ctl<TGroupBox> grpStokMik{pnlStokGir, "grpStokMik"};
    Ctl<TKorEdit> edtMiktar{grpStokMik, "edtMiktar", {.label = 41034, .chars = 10, .max = 15, .nds = ndstMiktar}};
    Ctl<TKorEdit> edtFiyat{grpStokMik, "edtFiyat", {.label = 41035, .chars = 10, .max = 15, .nds = ndstFiyat}};
    Ctl<TKorBitButton> btnStokKaydet{pnlStokGir, "btnStokKaydet", {.msg = 41088, .click = ON(btnStokKaydetClick)}};
    Ctl<TKorBitButton> btnStokSil{pnlStokGir, "btnStokSil", {.msg = 41089, .click = ON(btnStokSilClick)}};
    // This button takes the ticked lines of the kinds shtUretimSarf and shtStokCikisi, btnTalep
    // those of shtHizmetKaydi. Lines of the kind shtBilgi go to neither.
    Ctl<TKorBitButton> btnCikis{pnlStokGir, "btnCikis", {.msg = 41064, .click = ON(btnCikisClick)}};
    Ctl<TKorBitButton> btnTalep{pnlStokGir, "btnTalep", {.msg = 41065, .click = ON(btnTalepClick)}};
    Ctl<TPanel> pnlPersonel{tsIslem, "pnlPersonel", {.at = {0, 0, 300, 100}, .align = alRight}};
    Ctl<TKorvanCxGrid> grdPersonel{pnlPersonel, "grdPersonel", {.align = alClient, .click = ON(grdPersonelFocusedChanged)}};
    Ctl<TPanel> pnlPersonelGir{pnlPersonel, "pnlPersonelGir", {.align = alBottom}};
    Ctl<TKorEdit> edtIsci{pnlPersonelGir, "edtIsci", {.label = 41048, .chars = 10, .max = 15, .button = "edtIsciBtn",
        .lookup = &Workers, .exit = ON(edtIsciExit)}};
    Ctl<TKorEdit> edtUcret{pnlPersonelGir, "edtUcret", {.label = 41041, .chars = 10, .max = 15, .nds = ndstFiyat}};
    Ctl<TKorBitButton> btnPersonelKaydet{pnlPersonelGir, "btnPersonelKaydet", {.msg = 41086, .click = ON(btnPersonelKaydetClick)}};
    Ctl<TKorBitButton> btnPersonelSil{pnlPersonelGir, "btnPersonelSil", {.msg = 41087, .click = ON(btnPersonelSilClick)}};
    Ctl<TSplitter> splPersonel{tsIslem, "splPersonel", {.align = alRight}};

    Ctl<TTabSheet> tsMasraf{pcEmir, "tsMasraf", {.msg = 41066}};
    Ctl<TPanel> pnlMasrafUst{tsMasraf, "pnlMasrafUst", {.align = alTop}};
    Ctl<TDateTimePicker> dtMasraf{pnlMasrafUst, "dtMasraf", {.label = 41093, .chars = 14, .change = ON(dtMasrafChange)}};
    // The ticks live in expenseRows until btnMasrafKaydet writes them; reading the list again
    // replaces them with the stored ones.
    Ctl<TKorvanCxGrid> grdMasraf{tsMasraf, "grdMasraf", {.align = alClient}};
    Ctl<TPanel> pnlMasraf{tsMasraf, "pnlMasraf", {.align = alBottom}};
    Ctl<TKorBitButton> btnMasrafKaydet{pnlMasraf, "btnMasrafKaydet", {.msg = 41067, .click = ON(btnMasrafKaydetClick)}};

    Ctl<TTabSheet> tsEk{pcEmir, "tsEk", {.msg = 41068}};
    Ctl<TUretKulTanSaha> pnlEk{tsEk, "pnlEk", {.align = alClient}};

    Ctl<TPanel> pnlKomut{this, "pnlKomut", {.align = alBottom}};
    Ctl<TKorBitButton> btnYeni{pnlKomut, "btnYeni", {.msg = 41069, .click = ON(btnYeniClick)}};
    Ctl<TKorBitButton> btnKaydet{pnlKomut, "btnKaydet", {.msg = 41090, .click = ON(btnKaydetClick)}};
    Ctl<TKorBitButton> btnKapat{pnlKomut, "btnKapat", {.msg = 41070, .click = ON(btnKapatClick)}};
    Ctl<TKorBitButton> btnYazdir{pnlKomut, "btnYazdir", {.msg = 41071, .click = ON(btnYazdirClick)}};
    Ctl<TKorBitButton> btnSil{pnlKomut, "btnSil", {.msg = 41091, .click = ON(btnSilClick)}};
    Ctl<TLabel> lblBilgi{pnlKomut, "lblBilgi", {.at = {12, 14, 560, 18}}};
    // clang-format on

    void KorDSMes(TNavAction action) override;

protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
private:
    // order_form.cpp
    void FillList();
    void ListOrders(int key);         // and shows the one with this key, or the newest
    int KeyInList(int record) const;  // 0: none
    int PlaceInList(int key);         // -1: it is not there
    void FocusInList(int key);
    bool ReadOrder(int key);  // and shows it as it is now; false: it is gone
    void ShowOrder(const TBakimEmri& order);
    void ShowNewOrder();
    void ShowHeader();  // of the order that is shown, without what was typed
    TBakimEmri Typed() const;
    bool IsChanged() const;
    bool MayLeave() { return MayDrop(IsChanged()); }
    // The caller says whether there is something to lose. On false it must leave the fields and
    // the records as they are.
    static bool MayDrop(bool typed);
    // What follows a call runs only when the engine agreed. That is why the lists are read again
    // after it and not before: a refusal skips that step.
    void Accept(const TBakimEmriKayitResult& result);  // raises its refusal, with the focus on the field
    TWinControl* FieldOf(TKayitResultMessageReasonType reason) const;
    void SaveOrder(TBakimEmri order);
    void Tell(const QString& text) { lblBilgi->SetCaption(text); }
    void grdEmirFocusedChanged(TComponent*);
    void grdEmirClick(TComponent*);
    void chkKapananClick(TComponent*);
    void cmbMakTipChange(TComponent*);
    void CodeExit(TComponent* field);
    std::vector<std::pair<TKorEdit*, const TBakimKodu*>> Codes();  // fields, and the cards that they name
    void NeedKnownCodes();
    void ShowNames();
    void pcEmirChange(TComponent*);
    void btnYeniClick(TComponent*);
    void btnKaydetClick(TComponent*) { SaveOrder(Typed()); }
    void btnKapatClick(TComponent*);
    void btnYazdirClick(TComponent*);
    void btnSilClick(TComponent*);

    // order_lines.cpp
    void PrepareLines();
    void ShowOperations(int key = 0);  // with the focus on the one with this key
    void ShowStocks();                 // of the operation in the fields
    void ShowWorkers();
    void ChooseOperation(const TBakimEmriIslemi& chosen);  // with its stocks and workers
    void ShowOperation();
    void ShowStock(const TBakimEmriIslemStogu& chosen);
    void ShowWorker(const TBakimEmriIslemPersoneli& chosen);
    void ShowExpenses();
    bool AreExpensesTicked() const;  // or not any more, and not saved
    // Returns a reference to the member operation, so it follows any later ChooseOperation. The
    // call itself may save and refill the fields of the stock and the worker; read them before it.
    const TBakimEmriIslemi& NeededOperation();
    bool IsOperationTyped() const;  // and not saved
    bool IsStockTyped() const;
    bool IsWorkerTyped() const;
    // The ticks of the expenses are not part of this; AreExpensesTicked answers for them.
    bool AreLinesTyped() const { return IsOperationTyped() || IsStockTyped() || IsWorkerTyped(); }
    void SaveOperation();
    void MakeDocuments(bool requests);
    void grdIslemFocusedChanged(TComponent*);
    void grdIslemClick(TComponent*);
    void grdStokFocusedChanged(TComponent*);
    void grdPersonelFocusedChanged(TComponent*);
    void btnIslemKaydetClick(TComponent*);
    void SaveTypedLines();
    void btnIslemYeniClick(TComponent*);
    void btnIslemSilClick(TComponent*);
    void btnIslemlerBittiClick(TComponent*);
    void edtIsciExit(TComponent*);
    void btnPersonelKaydetClick(TComponent*);
    void btnPersonelSilClick(TComponent*);
    void edtStokExit(TComponent*);
    void btnStokKaydetClick(TComponent*);
    void btnStokSilClick(TComponent*);
    void btnCikisClick(TComponent*) { MakeDocuments(false); }
    void btnTalepClick(TComponent*) { MakeDocuments(true); }
    void dtMasrafChange(TComponent*) { ShowExpenses(); }
    void btnMasrafKaydetClick(TComponent*);

    TBakimEmriKayitEngine engine;
    TBakimEmri shown;                 // in the fields, as it is stored, or was proposed
    // A copy and not a pointer into engine.BakimIslemList, because that list is prepared again by
    // every ShowOperations.
    TBakimEmriIslemi operation;       // key 0: a new one is typed
    TBakimEmriIslemStogu stock;       // the same
    TBakimEmriIslemPersoneli worker;  // the same
    // Remembers the code whose price is already in the fields, so that passing through the field
    // again does not overwrite a price typed by hand.
    TPassedFields passed;             // codes that bring a price
    // Its fList and expenseRows have the same length and order, and are matched by index. Neither
    // may be sorted or shortened alone.
    TBakimEmriMasrafFaturasiList expenses{0};
    // A plain flag and not a counter: ShowStocks and ShowWorkers set it to false when they end, so
    // it cannot be held over a call of them. ShowOperations therefore clears it before it calls
    // ChooseOperation.
    bool filling = false;  // lists are filled: their events do not count
    bool stays = false;    // the user does not leave what he typed: the click that asked him does not ask again
    // PrepareLines binds each row list to its grid once. After that the same list is cleared and
    // refilled in place, and ApplyChanges tells the grid.
    TBakimSatirlari<TBakimIslemSatiri> operationRows;
    TBakimSatirlari<TBakimStokSatiri> stockRows;
    TBakimSatirlari<TBakimPersonelSatiri> workerRows;
    TBakimSatirlari<TBakimMasrafSatiri> expenseRows;
};
