// "Seri Takibi": the window in which the serials of a line are entered, picked or looked at. Its grid shows the rows of
// a TSeriGirisi, and one more for the next serial.
#pragma once
#include "module/stock/serials/serial_entry.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/tool_bar.h"

struct TSeriAcilisi {
    QString BarkodSeriNo{};  // scanned for the line: its serial, when it has none yet
    QString Caption{};
    bool Show = true;            // false: the list is only prepared, and a refused scan raises a warning
    bool AdvanceCounter = true;  // automatic numbers are used up
    bool ViewOnly = false;
    bool CheckQuantities = false;  // of all rows against the stock, before it closes
};
// The list comes back as the user left it. Returns the quantity of the line: that of the serials when it had none.
double OpenSerialEntry(const TSeriKalemi& line, TSeriListesi& serials, const TSeriAcilisi& how = {});

class TExpiryEdit : public TKorMaskEdit {  // a day without its year is the next one after the goods came
public:
    using TKorMaskEdit::TKorMaskEdit;
    void DoExit() override;
    QDateTime Came;
};

class TSeriFrm : public TKorForm {
public:
    TSeriFrm(TSeriGirisi& serials, const TSeriAcilisi& how);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;
    void KeyDown(uint16_t& key, unsigned shift) override;
    void DataImportWizardShow(const QString& file = {}) override;
    // clang-format off
    enum TColumn { cDetail, cPrefix, cSerial, cSecond, cThird, cFourth, cQuantity, cQuantity2, cNote1, cNote2, cNote3,
        cNote4, cExpiry, cBarcode, ColumnCount };
    // clang-format on
protected:
    void DoShow() override;
    bool DialogKey(uint16_t key, unsigned shift) override;
private:
    // serial_form.cpp: the grid
    void SetUpGrid();
    void SetUpTools();
    void ShowRow(int row);
    void ShowRows();
    void ShowTotals();
    void Tell(const TSeriRed& refusal, bool aloud);
    void TellLeftOut(const std::vector<TSeriRed>& answers);
    TSeri_Rec* RowAt(int gridRow);  // null: the empty last one
    int FirstColumn() const { return entry.card.prefixEditable ? cPrefix : cSerial; }
    bool MayEnter(int col, int row);
    bool RowsAreFixed() const { return how.ViewOnly || (entry.Automatic() && entry.card.single); }
    void cgSeriCheckDataValue(TComponent*, int col, int row, bool& allowed) { allowed = MayEnter(col, row); }
    void cgSeriGetDataValue(TComponent*, int col, int row, const QString& text);
    void cgSeriSetDataValue(TComponent*, int col, int row, QString& text);
    void StoreExpiry(TSeri_Rec& row, const QDateTime& date);
    void ChangeExpiry(const QString& serial, const QDateTime& date);  // in all movements, if he says so
    TSeriRed Store(int col, int index);
    void CellDone(int col, int row);
    void NextEditableCell(int col, int row);
    void cgSeriLook(int col, int row, TCellLook& look);
    void cgSeriKeyDown(TComponent*, uint16_t& key, unsigned shift);
    void cgSeriMouseUp(TComponent*, TMouseButton, unsigned, int x, int y);

    // serial_form_tools.cpp
    void Change(const std::function<void()>& work);  // of many rows
    void tbYeniSatirClick(TComponent*);
    void tbSatirSilClick(TComponent*);
    void tbYapistirClick(TComponent*);
    void tbSeriRehberClick(TComponent*);
    void tbUretimSeriRehberClick(TComponent*);
    void Pick(TPickOrder order);
    void tbFIFOSeriClick(TComponent*);
    void tbFEFOSeriClick(TComponent*);
    void tbSKTGuncelleClick(TComponent*);
    void ExcelAktarimBtnClick(TComponent*);
    void BitSeriExit(TComponent*);
    void SeriMikExit(TComponent*);
    void btnLotSizeClick(TComponent*);
    void OnayBtnClick(TComponent*);
    void KapatBtnClick(TComponent*) { Close(); }

    TSeriGirisi& entry;
    const TSeriAcilisi how;
    bool expiryRefused = false;  // by who typed it
public:
    // clang-format off
    Ctl<TStatusBar> sbInfo{this, "sbInfo", {.align = alBottom}};
    Ctl<TPageControl> SeriSheet{this, "SeriSheet", {.align = alClient}};
    Ctl<TTabSheet> tsSeri{SeriSheet, "tsSeri", {.msg = 24012}};
    Ctl<TToolBar> tbMenu{tsSeri, "tbMenu", {.align = alTop}};
    Ctl<TToolButton> tbYeniSatir{tbMenu, "tbYeniSatir", {.click = ON(tbYeniSatirClick)}};
    Ctl<TToolButton> tbSatirSil{tbMenu, "tbSatirSil", {.click = ON(tbSatirSilClick)}};
    Ctl<TToolButton> tbYapistir{tbMenu, "tbYapistir", {.click = ON(tbYapistirClick)}};
    Ctl<TToolButton> tbSeriRehber{tbMenu, "tbSeriRehber", {.click = ON(tbSeriRehberClick)}};
    Ctl<TToolButton> tbUretimSeriRehber{tbMenu, "tbUretimSeriRehber", {.click = ON(tbUretimSeriRehberClick)}};
    Ctl<TToolButton> tbFIFOSeri{tbMenu, "tbFIFOSeri", {.click = ON(tbFIFOSeriClick)}};
    Ctl<TToolButton> ExcelAktarimBtn{tbMenu, "ExcelAktarimBtn", {.msg = 24016, .click = ON(ExcelAktarimBtnClick)}};
    Ctl<TToolButton> tbSKTGuncelle{tbMenu, "tbSKTGuncelle", {.msg = 24017, .click = ON(tbSKTGuncelleClick)}};
    Ctl<TToolButton> tbFEFOSeri{tbMenu, "tbFEFOSeri", {.msg = 24018, .click = ON(tbFEFOSeriClick)}};
    Ctl<TPanel> pnlAlt{tsSeri, "pnlAlt", {.at = {0, 0, 0, 34}, .align = alBottom}};
    Ctl<TSpeedButton> KapatBtn{pnlAlt, "KapatBtn", {.at = {0, 0, 96, 30}, .align = alRight,
        .click = ON(KapatBtnClick)}};  // takes no focus: what is being typed is kept
    Ctl<TLabel> lblUyari{pnlAlt, "lblUyari", {.align = alClient}};
    Ctl<TKorCompGrid> cgSeri{tsSeri, "cgSeri", {.align = alClient}};
    Ctl<TKorEdit> neStrField{tsSeri, "neStrField", {.at = {0, 0, 50, 22}, .max = TSeriGirisi::MostCharacters}};
    Ctl<TKorEdit> neDblField{tsSeri, "neDblField", {.at = {0, 0, 50, 22}, .max = 24, .nds = ndstMiktar}};
    Ctl<TExpiryEdit> KorMaskEdit{tsSeri, "KorMaskEdit", {.at = {0, 0, 50, 22}}};
    Own<TPopupMenu> mnGrid{this, "mnGrid"};
    MenuItem btnSKTGuncelle{mnGrid, "btnSKTGuncelle", {.msg = 24017, .click = ON(tbSKTGuncelleClick)}};

    Ctl<TTabSheet> tsOtoSeri{SeriSheet, "tsOtoSeri", {.msg = 24013}};
    Ctl<TKorEdit> Ondeger{tsOtoSeri, "Ondeger", {.label = 24019, .chars = 20, .max = 40}};
    Ctl<TKorEdit> BasSeri{tsOtoSeri, "BasSeri", {.label = 24020, .max = 7}};
    Ctl<TKorEdit> BitSeri{tsOtoSeri, "BitSeri", {.label = 24021, .max = 7, .exit = ON(BitSeriExit)}};
    Ctl<TKorEdit> SeriMik{tsOtoSeri, "SeriMik", {.label = 24022, .max = 7, .exit = ON(SeriMikExit)}};
    Ctl<TKorEdit> partiBuyuklugu{tsOtoSeri, "partiBuyuklugu", {.label = 24023, .max = 7, .exit = ON(SeriMikExit)}};
    Ctl<TKorBitButton> OnayBtn{tsOtoSeri, "OnayBtn", {.msg = -44, .click = ON(OnayBtnClick)}};
    Ctl<TKorBitButton> btnLotSize{tsOtoSeri, "btnLotSize", {.msg = 24024, .click = ON(btnLotSizeClick)}};

    Ctl<TTabSheet> tsSerialUsed{SeriSheet, "tsSerialUsed", {.msg = 24014}};
    Ctl<TLabel> lblUsedSerials{tsSerialUsed, "lblUsedSerials", {.msg = 24015, .align = alTop}};
    Ctl<TMemo> memoUsedSerials{tsSerialUsed, "memoUsedSerials", {.align = alClient}};
    // clang-format on
};

struct TSerialColumn {
    QString title;
    int width;
    TSeriSaha field;           // which option shows it
    QString TSeri_Rec::*text;  // null: a number, a date, or no field of the serial
    const char* importName;
};
std::vector<TSerialColumn> SerialColumns();  // by TSeriFrm::TColumn
