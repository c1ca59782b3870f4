// "Cari Özel Hesap Kapatma": a customer's debits above, his credits below; the user marks rows on both sides and saves
// them as closed by each other. From the menu he names customer and filters first; after a document its rows come
// marked.
#pragma once
#include "module/banking/engine/open_items/matching.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"

// The mode is fixed at construction: with a document the rows come by key, without one the first
// page chooses them. The order of declaration matters, since members are made in that order: a
// control has to follow its parent, and Borc and Alacak have to follow the controls they refer to.
class TCOzelFormEx : public TKorForm {
public:
    // Without ofDocument the window frees itself on closing; with one, its maker has to free it.
    explicit TCOzelFormEx(TComponent* owner, std::optional<TDocumentRows> ofDocument = {});
    bool NeedsFormNavigator() const override { return false; }
    // For a document. The row of the other side that has this number comes marked, too. EAbort: a side has no rows.
    void FormGoster(const QString& TahCekSenNo = {});
    bool CloseQuery() override;

    // The .lookup entries below point to these; being static, they outlive each window.
    static const TPickerDef Customers, Currencies, Projects, Salespeople;
    // clang-format off
    Ctl<TPageControl> OzelHesapPControl{this, "OzelHesapPControl", {.align = alClient}};
    Ctl<TTabSheet> CariTSheet{OzelHesapPControl, "CariTSheet", {.msg = 34501}};
    Ctl<TPanel> pnlSecim{CariTSheet, "pnlSecim", {.align = alTop}};
    Ctl<TGroupBox> grpCari{pnlSecim, "grpCari", {.msg = 34501}};
    // SetUpFilters finds the picker by its .button name, so the name must be changed in both
    // places. The same holds for the other fields with a picker.
    Ctl<TKorEdit> CariKod_Edit1{grpCari, "CariKod_Edit1", {.label = 943, .chars = 15, .max = 15,
        .button = "CariRehberBtn", .lookup = &Customers, .exit = ON(CariKod_Edit1Exit)}};
    Ctl<TEdit> CariIsim_Edit1{grpCari, "CariIsim_Edit1", {.label = 34502, .chars = 30}};
    Ctl<TKorEdit> Carikod_2{grpCari, "Carikod_2", {.label = 34503, .chars = 15, .max = 15, .button = "SpeedButton1",
        .lookup = &Customers, .exit = ON(Carikod_2Exit)}};
    Ctl<TEdit> CariIsim_2{grpCari, "CariIsim_2", {.label = 34502, .chars = 30}};
    Ctl<TGroupBox> grpKisit{pnlSecim, "grpKisit", {.msg = -1224}};
    // This field and the next two share FilterExit; KnownFilter tells them apart by their
    // addresses.
    Ctl<TEdit> edtDov{grpKisit, "edtDov", {.label = -193, .chars = 15, .button = "RehbDovKisit",
        .lookup = &Currencies, .exit = ON(FilterExit)}};
    Ctl<TEdit> edtProje{grpKisit, "edtProje", {.label = -1851, .chars = 15, .button = "rehProje", .lookup = &Projects,
        .exit = ON(FilterExit)}};
    Ctl<TKorEdit> edtPlas{grpKisit, "edtPlas", {.label = -4257, .chars = 15, .button = "PlasKodRehBtn",
        .lookup = &Salespeople, .exit = ON(FilterExit)}};
    // Has neither a picker nor a check on leaving: the trimmed text goes into the filter as typed.
    Ctl<TKorEdit> edtRKod2{grpKisit, "edtRKod2", {.label = -1996, .chars = 15, .max = 15}};
    Ctl<TGroupBox> grpTarih{pnlSecim, "grpTarih", {.msg = 34504}};
    Ctl<TRadioGroup> VadeKayit_Tar{grpTarih, "VadeKayit_Tar"};
    // Tar__1 and Tar__2 are one range; VadeKayit_Tar says which date of a row is held against it.
    Ctl<TKorMaskEdit> Tar__1{grpTarih, "Tar__1", {.label = 34505, .chars = 10}};
    Ctl<TKorMaskEdit> Tar__2{grpTarih, "Tar__2", {.chars = 10}};
    Ctl<TPanel> pnlKapatma{CariTSheet, "pnlKapatma", {.align = alTop}};
    // This choice and grpFIFO stay open for a document, too: ListDocument reads both at each
    // listing, while the filters above are switched off.
    Ctl<TRadioGroup> AcKapHepsi{pnlKapatma, "AcKapHepsi", {.msg = 34507}};
    Ctl<TRadioGroup> grpFIFO{pnlKapatma, "grpFIFO", {.msg = 34508}};
    Ctl<TGroupBox> grpKapatma{pnlKapatma, "grpKapatma", {.msg = 34509}};
    Ctl<TComboBox> cmbParite{grpKapatma, "cmbParite", {.label = 34510, .chars = 14}};
    // Stands on the first page, and the way from there to the lists runs through btnIleriClick,
    // which reads them anew. Marks made in one mode are thus not carried into the other.
    Ctl<TCheckBox> CokKapat{grpKapatma, "CokKapat", {.msg = 34511}};
    // Adds a condition and an order of the user's own to the filter. DoClose keeps its state for
    // the next window opened from the menu.
    Ctl<TViewKisit> ViewKisitSiralaKisit{CariTSheet, "ViewKisitSiralaKisit", {.align = alClient}};
    Ctl<TPanel> pnlIleri{CariTSheet, "pnlIleri", {.align = alBottom}};
    Ctl<TKorBitButton> btnIleri{pnlIleri, "btnIleri", {.msg = 34512, .click = ON(btnIleriClick)}};

    Ctl<TTabSheet> BATSheet{OzelHesapPControl, "BATSheet", {.msg = 34513}};
    // The alignments here and at GroupBox4 are starting values; FormCreate exchanges them for a
    // credit document.
    Ctl<TGroupBox> GroupBox3{BATSheet, "GroupBox3", {.msg = 34514, .align = alTop}};
    Ctl<TKorvanCxGrid> cx_Borc_Grid{GroupBox3, "cx_Borc_Grid", {.align = alClient}};
    Ctl<TGroupBox> GroupBox4{BATSheet, "GroupBox4", {.msg = 34515, .align = alClient}};
    Ctl<TKorvanCxGrid> cx_Alacak_Grid{GroupBox4, "cx_Alacak_Grid", {.align = alClient}};
    Ctl<TSplitter> Splitter{BATSheet, "Splitter", {.at = {0, 0, 5, 5}, .align = alTop}};
    Ctl<TPanel> pnlAlt2{BATSheet, "pnlAlt2", {.align = alBottom}};
    Ctl<TGroupBox> GroupBox1{pnlAlt2, "GroupBox1", {.msg = 34516, .align = alLeft}};
    Ctl<TEdit> BorcNo{GroupBox1, "BorcNo", {.label = 34529, .chars = 11}};
    Ctl<TEdit> BorcAciklama{GroupBox1, "BorcAciklama", {.label = -201, .chars = 18}};
    Ctl<TEdit> BorcProje{GroupBox1, "BorcProje", {.label = -1851, .chars = 11}};
    Ctl<TEdit> edtOrtVBorc{GroupBox1, "edtOrtVBorc", {.label = 34517, .chars = 11}};
    // The two handlers belong together: AmountEnter notes the figure, and AmountExit converts only
    // a changed one. The credit field is wired the same way.
    Ctl<TKorEdit> BorcBakiye{GroupBox1, "BorcBakiye", {.label = 34518, .chars = 14, .enter = ON(AmountEnter),
        .exit = ON(AmountExit)}};
    Ctl<TEdit> edtBorcDovIsim{GroupBox1, "edtBorcDovIsim", {.label = -193, .chars = 8}};
    Ctl<TGroupBox> GroupBox2{pnlAlt2, "GroupBox2", {.msg = 34519, .align = alClient}};
    Ctl<TEdit> AlacakNo{GroupBox2, "AlacakNo", {.label = 34529, .chars = 11}};
    Ctl<TEdit> AlacakAciklama{GroupBox2, "AlacakAciklama", {.label = -201, .chars = 18}};
    Ctl<TEdit> AlacakProje{GroupBox2, "AlacakProje", {.label = -1851, .chars = 11}};
    Ctl<TEdit> edtOrtVAlacak{GroupBox2, "edtOrtVAlacak", {.label = 34520, .chars = 11}};
    Ctl<TKorEdit> AlacakBakiye{GroupBox2, "AlacakBakiye", {.label = 34518, .chars = 14, .enter = ON(AmountEnter),
        .exit = ON(AmountExit)}};
    Ctl<TEdit> edtAlacakDovIsim{GroupBox2, "edtAlacakDovIsim", {.label = -193, .chars = 8}};
    Ctl<TPanel> pnlDugmeler{pnlAlt2, "pnlDugmeler", {.align = alBottom}};
    // Both buttons share one handler, so the sender has to tell the side; SideOf knows each button
    // through TSide::Sil.
    Ctl<TKorBitButton> SilBtnBorc{pnlDugmeler, "SilBtnBorc", {.msg = 34521, .click = ON(SilBtnClick)}};
    Ctl<TKorBitButton> SilBtnAlacak{pnlDugmeler, "SilBtnAlacak", {.msg = 34522, .click = ON(SilBtnClick)}};
    Ctl<TKorBitButton> btnFIFO{pnlDugmeler, "btnFIFO", {.msg = 34523, .click = ON(btnFIFOClick)}};
    Ctl<TKorBitButton> KaydetBtn{pnlDugmeler, "KaydetBtn", {.msg = 34524, .click = ON(KaydetBtnClick)}};

    // Lies outside the page control, so that customer and totals stay in view on both pages.
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TEdit> CariKod_Edit2{pnlAlt, "CariKod_Edit2", {.label = 943, .chars = 12}};
    Ctl<TEdit> CariIsim_Edit2{pnlAlt, "CariIsim_Edit2", {.chars = 28}};
    Ctl<TKorEdit> CM_BORCT{pnlAlt, "CM_BORCT", {.label = 34525, .chars = 14, .nds = ndstTutar}};
    Ctl<TKorEdit> CM_ALACT{pnlAlt, "CM_ALACT", {.label = 34526, .chars = 14, .nds = ndstTutar}};
    Ctl<TKorEdit> BakiyeEdit{pnlAlt, "BakiyeEdit", {.label = 34527, .chars = 14, .nds = ndstTutar}};
    // clang-format on

    struct TSide {
        // Other() and the listing go by this value, so the two sides must differ in it.
        const bool Debit;
        // The controls are referred to, not owned; through these references one method serves both
        // sides.
        TKorvanCxGrid& Grid;
        TEdit &No, &Aciklama, &Proje, &Vade, &DovIsim;
        TKorEdit& Bakiye;  // what is to be closed
        TKorBitButton& Sil;
        // Holds the rows by smart pointer. A record number from the grid is a place in this list,
        // whatever order the grid shows, and each change needs Grid.ApplyChanges().
        TOpenRows Rows{};
        // Points into Rows and must not outlive them. Apart from a reload it is changed through
        // SetMarked, which keeps Secim in step. The first mark gives the currency of the side; the
        // last is the one whose details the panel shows and on which the menu acts.
        TPickedRows Marked{};  // in the order of marking
        // Amount times Kur gives a value that both sides can be compared by. 0 means that nothing
        // is converted: ShowSide clears it at each refresh, and ProposeAmounts sets it for a pair
        // in two currencies.
        double Kur = 0;        // of a pair in two currencies

        TPickedRows Shown() const;  // as the grid has filtered and sorted them
        // Takes the whole new list, not an addition to the old one.
        void SetMarked(TPickedRows rows);
    };
    // The values follow the order of TSide's members. Two text fields exchanged here would still
    // compile and show each other's contents.
    TSide Borc{true, *cx_Borc_Grid, *BorcNo, *BorcAciklama, *BorcProje, *edtOrtVBorc, *edtBorcDovIsim, *BorcBakiye,
        *SilBtnBorc};
    TSide Alacak{false, *cx_Alacak_Grid, *AlacakNo, *AlacakAciklama, *AlacakProje, *edtOrtVAlacak, *edtAlacakDovIsim,
        *AlacakBakiye, *SilBtnAlacak};

    void MarkRow(TSide& side, TGridKayit& row);  // as a double click does
    void TumSecKaldir(TSide& side, bool mark);   // all that are shown
    void KapatilmisHareketlerAc(const TGridKayit& row);
    void BelgeDetayAc(const TGridKayit& row);
protected:
    void FormCreate(TComponent* sender) override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
    void DoClose(TCloseAction& action) override;
private:
    // closing_form.cpp: the first page, the lists, the way out
    void SetUpChoices();
    void SetUpFilters();
    void SetUpRestriction();
    void ViewKisitSiralaKisitNeedGuide(
        TComponent*, const QString& field, const QString& caption, TFieldType, QString& value);
    QStringList Codes() const;
    void ShowCustomers();
    bool TakeCustomer(TKorEdit& code, TEdit& name);
    bool KnownFilter(TCustomEdit& field);
    TCustomerRowFilter Filter() const;
    void HareketleriGetir();
    void ListDocument();
    bool FlagAtilsinMi() const;
    void FlagKontrolIleri();
    void ReleaseMarks();
    [[noreturn]] void GiveUp(const QString& reason);
    void CariKod_Edit1Exit(TComponent*);
    void Carikod_2Exit(TComponent*);
    void FilterExit(TComponent* sender);
    void btnIleriClick(TComponent*);
    void OzelHesapPControlChange(TComponent*);

    // closing_marks.cpp: the grids, and the panel of what is marked
    void SetUpGrid(TSide& side);
    void SetUpMenu(TSide& side);
    TSide& SideOf(const TComponent* part);
    // Gives a changeable side even for a const one; Convert reads from the one and writes to the
    // other in this way.
    TSide& Other(const TSide& side) { return side.Debit ? Alacak : Borc; }
    bool CokluKapatma() const { return CokKapat->Checked(); }
    bool FarkliDovTipKapama() const;
    void SecimPaneliniGuncelle();
    void ShowSide(TSide& side);
    void ProposeAmounts();
    double RateOf(const TGridKayit& row) const;
    void Convert(const TSide& from, double amount);
    void CellDblClick(TComponent* grid, int record, TGridCol* column);
    void CellTicked(TComponent* grid, int record, TGridCol*);
    void CellLink(TComponent* grid, int record, TGridCol* column);
    void MenuPopup(TComponent* menu);
    void MenuClick(TComponent* item);
    void AmountEnter(TComponent* sender);
    void AmountExit(TComponent* sender);
    void btnFIFOClick(TComponent*);

    // closing_save.cpp: what writes
    void NeedMarks();
    void NeedRightToUndo();
    std::vector<TClosingPair> TypedPair(const TClosingRules& rules);
    std::vector<TClosingPair> MarkedPairs(const TClosingRules& rules);
    void KaydetBtnClick(TComponent*);
    void SilBtnClick(TComponent* sender);

    // Whether it has a value is the mode of the window. State and SortedBy in it are rewritten
    // from the controls at each listing.
    std::optional<TDocumentRows> document;
    // Empty means that no row of the other side is to come marked.
    QString fTahCekSenNo;
    // Kept apart from Codes(), since the fields may be changed while the old marks still stand.
    QStringList heldCustomers;  // whose in-use marks this window has set
    TSide* driving = nullptr;   // for whose rows the others were picked
    // Set by MenuPopup and used by MenuClick, which relies on the menu having opened first.
    TSide* menuSide = nullptr;
    // One value serves both amount fields, as only one of them can have the focus.
    double enteredAmount = 0;
    bool KapatmaYapildi = false;  // since the lists were entered
    bool leaving = false;         // nothing is asked any more
};
