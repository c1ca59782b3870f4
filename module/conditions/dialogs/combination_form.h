// Several variants of a stock at once, with their quantities. The window shows one of four pages.
#pragma once
#include "module/conditions/variants/assortments.h"
#include "module/conditions/variants/variant_matrix.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/variant_choice.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/menu.h"

// Of features and values: codes make up the variant's own, and names may be the same.
QString CodeAndName(const QString& code, const QString& name);

struct TCombinationStock {                                           // what the pages work on
    explicit TCombinationStock(const TCombinationRequest& request);  // raises for a stock without features
    bool IsNewEntry() const { return std::ranges::none_of(Request.Lines, &TCmbFrmInputRec::KeyValue); }
    // What the document has of a variant in this assortment, warehouse, price group and project: the first line, with
    // the quantity of all of them. Or what was chosen for a new entry before.
    TCmbFrmInputRec InputValue(const QString& code) const { return earlier.value(code); }
    TKombinasyonKalemRec Line(const QString& code, double quantity) const;  // with the key of that line

    const TCombinationRequest Request;
    QString Name;  // of the stock, or of the assortment
    TEsnOzellikler Features;
    TKnownVariants Known;
private:
    QHash<QString, TCmbFrmInputRec> earlier;
};

class TCombinationPage : public TTabSheet {
public:
    using TTabSheet::TTabSheet;
    bool OwnsParts() const override { return true; }
    virtual TKorCompGrid& Grid() const = 0;
    // The variants of the page. Raises, with the cell at fault as the current one.
    virtual std::vector<TKombinasyonKalemRec> FillOutList() = 0;
    bool Typed() const { return typed; }  // the user has entered something
    int FirstInputColumn = 1;
protected:
    void Prepare(const TCombinationStock& of);  // the grid without columns, its events connected
    int AddColumn(const QString& title, int width, TAlignment alignment, TWinControl* editor = nullptr);
    void SetNumber(int col, int row, double value);
    // Enter among whole sets: down the column, and on to the button. A number is never typed into what stands beside
    // it.
    void GoDown(int col, int row, int lastRow);
    virtual void Take(int col, int row, TWinControl& editor) = 0;  // what was typed, into the model and the cells
    virtual void Offer(int, int, TWinControl& editor, const QString& text) { editor.SetText(text); }
    virtual bool Editable(int /*col*/, int /*row*/) const { return true; }
    virtual void Paint(int /*col*/, int /*row*/, TCellLook&) {}
    const TCombinationStock* stock = nullptr;
    bool typed = false;
private:
    void GetDataValue(TComponent*, int col, int row, const QString& text);
    void SetDataValue(TComponent*, int col, int row, QString& text);
    void CheckDataValue(TComponent*, int col, int row, bool& allowed) { allowed = Editable(col, row); }
    void CellLook(int col, int row, TCellLook& look);
};

// clang-format off
class TFixedCombinations : public TCombinationPage {  // a row for every combination
public:
    using TCombinationPage::TCombinationPage;
    void Build(const TCombinationStock& of);  // raises when there are too many for a list
    TKorCompGrid& Grid() const override { return *ncGiris; }
    std::vector<TKombinasyonKalemRec> FillOutList() override;
    Ctl<TKorCompGrid> ncGiris{this, "ncGiris", {.align = alClient}};
    Ctl<TKorEdit> neMiktar{this, "neMiktar", {.at = {0, 0, 80, 22}, .nds = ndstMiktar}};
private:
    struct TRow {
        TVaryant values;
        TKnownVariant variant;
        double quantity;
    };
    void ShowRows();
    void Take(int col, int row, TWinControl& editor) override;
    void Paint(int col, int row, TCellLook& look) override;
    void ncGirisKeyDown(TComponent*, uint16_t& key, unsigned shift);
    std::vector<TRow> rows;
};

class TTypedCombinations : public TCombinationPage {  // rows that the user adds, choosing or typing each value
public:
    using TCombinationPage::TCombinationPage;
    void Build(const TCombinationStock& of);
    TKorCompGrid& Grid() const override { return *ncGirisDinamik; }
    std::vector<TKombinasyonKalemRec> FillOutList() override;
    void AddRow(TComponent* = nullptr);
    void DeleteRow(TComponent* = nullptr);
    Ctl<TKorCompGrid> ncGirisDinamik{this, "ncGirisDinamik", {.align = alClient}};
    Ctl<TKorEdit> neDinMiktar{this, "neDinMiktar", {.at = {0, 0, 80, 22}, .nds = ndstMiktar}};
    Ctl<TKorEdit> neDinOzellik{this, "neDinOzellik", {.at = {0, 0, 80, 22}}};
    Ctl<TComboBox> cbSabitOz{this, "cbSabitOz", {.at = {0, 0, 80, 22}}};
private:
    struct TRow {
        TVaryant values;
        double quantity = 0;
    };
    const TEsnOzellik& FeatureAt(int col) const;
    void ShowRows();
    void Offer(int col, int row, TWinControl& editor, const QString& text) override;
    void Take(int col, int row, TWinControl& editor) override;
    void Paint(int col, int row, TCellLook& look) override;
    void ncGirisDinamikKeyDown(TComponent*, uint16_t& key, unsigned shift);
    std::vector<TRow> rows;
};

class TMatrixCombinations : public TCombinationPage {  // one feature across; with an assortment each row is a set
public:
    using TCombinationPage::TCombinationPage;
    void Build(const TCombinationStock& of, TVariantMatrix variants);
    TKorCompGrid& Grid() const override { return *ncAsorti; }
    std::vector<TKombinasyonKalemRec> FillOutList() override;
    Ctl<TPanel> pnlAsorti{this, "pnlAsorti", {.align = alTop}};
    Ctl<TKorEdit> neSetmik{pnlAsorti, "neSetmik", {.text = "Set Miktarı", .max = 7, .exit = ON(neSetmikExit)}};
    Ctl<TStatusBar> sbAsorti{this, "sbAsorti", {.align = alBottom}};
    Ctl<TKorCompGrid> ncAsorti{this, "ncAsorti", {.align = alClient, .dblclick = ON(ncAsortiDblClick)}};
    Ctl<TKorEdit> neAsortiMiktar{this, "neAsortiMiktar", {.at = {0, 0, 80, 22}, .nds = ndstMiktar}};
    Ctl<TKorEdit> neAsortiFiyat{this, "neAsortiFiyat", {.at = {0, 0, 80, 22}, .nds = ndstFiyat}};
    Own<TPopupMenu> AsortiPopUp{this, "AsortiPopUp"};
    MenuItem mnMiktarSifir{AsortiPopUp, "mnMiktarSifir", {.text = "Miktarları Temizle",
        .click = ON(mnMiktarSifirClick)}};
    int colAsortiDahil = -1, colAsortiTopMik = -1, colAsortiLot = -1, colSutunOzBas = -1, colAsortiFiyat = -1;
private:
    bool Sets() const { return !stock->Request.AsortiKodu.isEmpty(); }
    bool IsValueColumn(int col) const { return col >= colSutunOzBas && col < colAsortiFiyat; }
    const TVariantMatrix::TCell* CellAt(int col, int row) const;  // null outside the quantities
    void AddColumns();
    void CellDone(int col, int row) { GoDown(col, row, int(matrix.Rows.size())); }
    void ShowRow(int row);
    void ShowTotals();
    void ShowAll();
    void Take(int col, int row, TWinControl& editor) override;
    bool Editable(int col, int row) const override;
    void Paint(int col, int row, TCellLook& look) override;
    void ncAsortiSelectCell(TComponent*, int col, int row, bool& allowed);
    void ncAsortiDblClick(TComponent*);
    void ncAsortiKeyDown(TComponent*, uint16_t& key, unsigned shift);
    void neSetmikExit(TComponent*);
    void AsortiPopUpPopup(TComponent*);
    void mnMiktarSifirClick(TComponent*);
    TVariantMatrix matrix;
    std::vector<double> earlierPrices;  // of each row's lines, which may differ: one that is left alone is given to none
    int setsOfAll = -1;  // unless they differ
};

class TSetCombinations : public TCombinationPage {  // whole sets only, with their prices and balances
public:
    using TCombinationPage::TCombinationPage;
    void Build(const TCombinationStock& of, TStokAsortiYapkod assortment);
    TKorCompGrid& Grid() const override { return *ncAsorti2; }
    std::vector<TKombinasyonKalemRec> FillOutList() override;
    Ctl<TPanel> pnlAsorti2{this, "pnlAsorti2", {.align = alTop}};
    Ctl<TKorEdit> fiyatgrubu{pnlAsorti2, "fiyatgrubu", {.text = "Fiyat Grubu", .chars = 12, .max = 30,
        .button = "fgrupRehber", .exit = ON(fiyatgrubuExit)}};
    Ctl<TEdit> fiyatgrubu_isim{pnlAsorti2, "fiyatgrubu_isim", {.chars = 20}};
    Ctl<TKorEdit> neAsorti2DepoKodu{pnlAsorti2, "neAsorti2DepoKodu", {.text = "Depo Kodu", .max = 5,
        .button = "DepoKodRehBtn", .exit = ON(neAsorti2DepoKoduExit)}};
    Ctl<TKorEdit> PrjKod{pnlAsorti2, "PrjKod", {.text = "Proje Kodu", .max = 15, .button = "rhbrPrjKod",
        .exit = ON(PrjKodExit)}};
    Ctl<TKorCompGrid> ncAsorti2{this, "ncAsorti2", {.align = alClient}};
    Ctl<TKorEdit> neAsorti2SetMik{this, "neAsorti2SetMik", {.at = {0, 0, 80, 22}, .max = 7}};
    Ctl<TKorEdit> neAsorti2Fiyat{this, "neAsorti2Fiyat", {.at = {0, 0, 80, 22}, .nds = ndstFiyat}};
    enum { colDeger = 1, colToplamMiktar, colFiyat, colSetMiktar, colBakiye, colOzellikBas };
private:
    void PrepareHeader();
    void CellDone(int, int row) { GoDown(colSetMiktar, row, ncAsorti2->DataRowCount()); }
    void TakeEarlierSets();
    void ReadPrices();
    void KeepShownPrices();
    bool DepotUsable() const;
    void ShowRows();
    void Take(int col, int row, TWinControl& editor) override;
    bool Editable(int col, int row) const override;
    void fiyatgrubuExit(TComponent*);
    void neAsorti2DepoKoduExit(TComponent*);
    void PrjKodExit(TComponent*);
    std::optional<TStokAsortiYapkod> sets;
    std::vector<double> shownPrices;    // of each row: one that is left alone is given to none
    std::vector<int> earlierSets;       // which the balance knows already
    QString pricedGroup;
    int depot = 0, currency = 0;
};

class TfrmComb : public TKorForm {
public:
    explicit TfrmComb(const TCombinationRequest& request);
    TCombinationPage& Page() const { return *static_cast<TCombinationPage*>(pcYapMatris->ActivePage()); }
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;
    std::vector<TKombinasyonKalemRec> Chosen;  // after OK; each has its code

    Ctl<TPanel> pnlBaslik{this, "pnlBaslik", {.align = alTop}};
    Ctl<TPageControl> pcYapMatris{this, "pcYapMatris"};
    Ctl<TFixedCombinations> tsSabit{pcYapMatris, "tsSabit"};
    Ctl<TTypedCombinations> tsDinamik{pcYapMatris, "tsDinamik"};
    Ctl<TMatrixCombinations> tsAsorti{pcYapMatris, "tsAsorti"};
    Ctl<TSetCombinations> TsAsorti2{pcYapMatris, "TsAsorti2"};
    Ctl<TKorBitButton> tbEkle{this, "tbEkle", {.text = "Ekle"}};
    Ctl<TKorBitButton> tbSil{this, "tbSil", {.text = "Sil"}};
    Ctl<TKorBitButton> tbSabitGec{this, "tbSabitGec", {.text = "Sabit Değer", .click = ON(tbSabitGecClick)}};
    Ctl<TKorBitButton> tbDinamik{this, "tbDinamik", {.text = "Dinamik Değer", .click = ON(tbDinamikClick)}};
    Ctl<TKorBitButton> btnOK{this, "btnOK", {.msg = -44, .click = ON(btnOKClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = -25}};
protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
private:
    TCombinationPage* BuildFirstPage();
    void SetFormType(TCombinationPage* page);
    void FocusGrid();
    void tbSabitGecClick(TComponent*);
    void tbDinamikClick(TComponent*);
    void btnOKClick(TComponent*);
    const TCombinationStock stock;
};
// clang-format on
