// "E-Faturadan Genel Dekont Oluşturma": the lines that a received e-invoice proposes for a general voucher, which the
// user completes and saves.
#pragma once
#include "module/edoc/engine/booking/booking.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/passed_fields.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/tool_bar.h"

struct TDekontFaturasi {  // as lists of received e-documents know it
    int MasKey = 0;       // of TBLEFATMAS
    QString ZarfId, GibNo, CariKodu;
};

// For the menus of those lists. True: a voucher was made. Raises EKorvanWarning when the e-invoice stands for a
// document already, and when the user may not make vouchers on its day.
bool EFaturadanDekontOlustur(TComponent* owner, const TDekontFaturasi& invoice);

class TFrmEFaturaDekont : public TKorForm {
public:
    TFrmEFaturaDekont(TComponent* owner, const TDekontFaturasi& invoice);
    bool NeedsFormNavigator() const override { return false; }
    void KeyDown(uint16_t& key, unsigned shift) override;
    enum TColumn {
        cFisNo = 1,
        cTur,
        cHesapKodu,
        cHesapAdi,
        cBA,
        cDovizTL,
        cDovizTipi,
        cDovizTutari,
        cTutar,
        cValorGun,
        cMiktar,
        cAciklama,
        cProje,
        cPlasiyer,
        cExportRef,
        cExportTipi,
        cReferans,
        cBForm,
        cBFormCari,
        cIndKdv
    };

    // clang-format off
    Ctl<TToolBar> tbMenu{this, "tbMenu", {.align = alTop}};
    Ctl<TToolButton> btnKaydet{tbMenu, "btnKaydet", {.text = "Kaydet", .click = ON(btnKaydetClick)}};
    Ctl<TToolButton> btnSatirEkle{tbMenu, "btnSatirEkle", {.text = "Satır Ekle", .click = ON(btnSatirEkleClick)}};
    Ctl<TToolButton> btnSatirSil{tbMenu, "btnSatirSil", {.text = "Satır Sil", .click = ON(btnSatirSilClick)}};
    Ctl<TPanel> pnlUst{this, "pnlUst", {.at = {0, 0, 0, 128}, .align = alTop}};
    Ctl<TKorEdit> Seri{pnlUst, "Seri", {.text = "Seri Kodu", .chars = 4, .max = 2, .button = "SeriRhb",
        .lookup = &VoucherSeries, .exit = ON(SeriExit)}};
    Ctl<TKorEdit> SeriAciklama{pnlUst, "SeriAciklama", {.label = 731, .chars = 22}};
    Ctl<TKorMaskEdit> Tarih{pnlUst, "Tarih", {.text = "İşlem Tarihi", .chars = 12, .documentDay = true}};
    Ctl<TKorEdit> proje1{pnlUst, "proje1", {.text = "Proje Kodu", .chars = 15, .max = 15, .button = "ProjeRhb",
        .lookup = &Projects, .exit = ON(proje1Exit)}};
    Ctl<TKorEdit> plasiyer1{pnlUst, "plasiyer1", {.text = "Plasiyer Kodu", .chars = 15, .max = 15,
        .button = "PlasiyerRhb", .lookup = &Salespeople, .exit = ON(plasiyer1Exit)}};
    Ctl<TKorEdit> txtExportRefNo{pnlUst, "txtExportRefNo", {.text = "İhracat Referans No", .chars = 15, .max = 15,
        .button = "ExportRefRhb", .lookup = &ExportReferences, .exit = ON(txtExportRefNoExit)}};
    Ctl<TComboBox> cbExportIslemTipi{pnlUst, "cbExportIslemTipi", {.text = "Export İşlem Tipi", .chars = 20,
        .exit = ON(cbExportIslemTipiExit)}};
    Ctl<TKorEdit> MarafKod{pnlUst, "MarafKod", {.text = "Masraf Kodu", .chars = 15, .max = 15, .button = "MasrafRhb",
        .lookup = &ExpenseTypes, .exit = ON(MarafKodExit)}};
    Ctl<TKorCompGrid> ncgDekont{this, "ncgDekont", {.align = alClient, .dblclick = ON(ncgDekontDblClick)}};
    Ctl<TStatusBar> sbToplam{this, "sbToplam", {.align = alBottom}};
    // They lie over the cell that is typed into.
    Ctl<TKorEdit> edMetin{this, "edMetin", {.at = {0, 0, 90, 22}}};
    Ctl<TKorEdit> edTutar{this, "edTutar", {.at = {0, 0, 90, 22}, .max = 24, .nds = ndstTutar}};
    Ctl<TComboBox> cbListe{this, "cbListe", {.at = {0, 0, 90, 22}}};
    Ctl<TPanel> pnlKod{this, "pnlKod", {.at = {0, 0, 90, 22}, .exit = ON(pnlKodExit)}};
    Ctl<TRehberBtn> rhbKod{pnlKod, "rhbKod", {.at = {0, 0, 24, 22}, .align = alRight}};
    Ctl<TKorEdit> edKod{pnlKod, "edKod", {.align = alClient}};
    // clang-format on
private:
    static const TPickerDef VoucherSeries, Projects, Salespeople, ExportReferences, ExpenseTypes;
    TFaturaDekoTraItem& LineAt(int row) { return lines.at(size_t(row - 1)); }

    // voucher_form.cpp: the header, lines that come and go, and the saving
    void SetUpHeader();
    void Propose();
    void SeriExit(TComponent*);
    void proje1Exit(TComponent*);
    void plasiyer1Exit(TComponent*);
    void txtExportRefNoExit(TComponent*);
    void cbExportIslemTipiExit(TComponent*);
    void MarafKodExit(TComponent*);
    void ForEachLine(const std::function<void(TFaturaDekoTraItem&)>& change);
    void MasrafSatiriEkle(const QString& account);
    void btnSatirEkleClick(TComponent*);
    void btnSatirSilClick(TComponent*);
    void btnKaydetClick(TComponent*);
    bool LeaveField();  // false: the voucher is not ready to be saved

    // voucher_grid.cpp: the lines in cells
    void SetUpGrid();
    void ShowLines();
    void ShowLine(int row);
    void ToplamlariGoster();
    void FindEditor(TComponent*, int col, TWinControl*& editor);
    void MayEdit(TComponent*, int col, int row, bool& allowed);
    void GetCell(TComponent*, int col, int row, const QString& text);
    void SetCell(TComponent*, int col, int row, QString& text);
    void CellLook(int col, int row, TCellLook& look);
    void ncgDekontDblClick(TComponent*);
    void pnlKodExit(TComponent*);
    void EditorExit(TComponent*) { ncgDekont->ClearActiveControl(); }  // what was typed counts, wherever the user goes

    const TDekontFaturasi invoice;
    const TNDSVal decimals;
    int eFaturaKey = 0, dovizTipi = 0;
    std::vector<TFaturaDekoTraItem> lines;
    TPassedFields passed;
    int masrafSatiri = 0;  // the line that was added last for an expense type, from 1; 0: none
};
