// "Açılış Fişleri" (11/990): opening balances are typed, pasted or read from workbooks, posted whole and taken back
// whole.
#pragma once
#include "module/opening/engine/opening_voucher.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"

// Members are constructed in the order of their declaration, so a panel or tab must stand before
// the controls that name it as their parent.
class TAcilisFisiFrm : public TFormChild {
public:
    explicit TAcilisFisiFrm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;
    void DataImportWizardShow(const QString& file = {}) override;
    void TakeImported(TOpeningLines lines);  // after those of the page

    // clang-format off
    Ctl<TPanel> UstPnl{this, "UstPnl", {.align = alTop}};
    // Nine digits keep the number within an int: 999,999,999 is below 2,147,483,647.
    Ctl<TKorEdit> FisNo{UstPnl, "FisNo", {.label = 34830, .chars = 9, .max = 9, .button = "FisNoRehBtn", .lookup = &Vouchers,
        .exit = ON(FisNoExit)}};
    // Leaving the field moves the voucher to the chosen day at once, because rates depend on it.
    Ctl<TDateTimePicker> Tarih{UstPnl, "Tarih", {.label = 34706, .documentDay = true, .exit = ON(TakeDate)}};
    Ctl<TKorEdit> Aciklama{UstPnl, "Aciklama", {.label = 30196, .chars = 30, .max = 50}};
    // FormCreate looks up this field and its button by these names, to show them only where the
    // company's setting asks for a counter account.
    Ctl<TKorEdit> KarsiHesap{UstPnl, "KarsiHesap", {.label = 34831, .chars = 16, .max = 35, .button = "KarsiHesapRehBtn",
        .lookup = &Accounts}};
    Ctl<TPanel> ToplamPnl{this, "ToplamPnl", {.align = alTop}};
    Ctl<TLabel> lblToplam{ToplamPnl, "lblToplam"};
    // The tabs must stand in the order of TOpeningKind, since Page() turns the index of the active
    // one into a kind. A tab put between them would shift the kinds behind it.
    Ctl<TPageControl> Sayfalar{this, "Sayfalar", {.align = alClient}};
    Ctl<TTabSheet> CariTS{Sayfalar, "CariTS", {.msg = 34832}};
    Ctl<TKorvanCxGrid> Cariler{CariTS, "Cariler", {.align = alClient}};
    Ctl<TTabSheet> StokTS{Sayfalar, "StokTS", {.msg = 34833}};
    Ctl<TKorvanCxGrid> Stoklar{StokTS, "Stoklar", {.align = alClient}};
    Ctl<TTabSheet> BankaTS{Sayfalar, "BankaTS", {.msg = 34834}};
    Ctl<TKorvanCxGrid> Bankalar{BankaTS, "Bankalar", {.align = alClient}};
    Ctl<TTabSheet> KasaTS{Sayfalar, "KasaTS", {.msg = 34835}};
    Ctl<TKorvanCxGrid> Kasalar{KasaTS, "Kasalar", {.align = alClient}};
    Ctl<TPanel> KomutPnl{this, "KomutPnl", {.align = alBottom}};
    Ctl<TKorBitButton> btnExcel{KomutPnl, "btnExcel", {.msg = 34836, .click = ON(btnExcelClick)}};
    Ctl<TKorBitButton> btnSatirSil{KomutPnl, "btnSatirSil", {.msg = 34837, .click = ON(btnSatirSilClick)}};
    Ctl<TKorBitButton> btnKaydet{KomutPnl, "btnKaydet", {.msg = 9710, .click = ON(btnKaydetClick)}};
    Ctl<TKorBitButton> btnIsle{KomutPnl, "btnIsle", {.msg = 34838, .click = ON(btnIsleClick)}};
    Ctl<TKorBitButton> btnGeriAl{KomutPnl, "btnGeriAl", {.msg = 34839, .click = ON(btnGeriAlClick)}};
    Ctl<TKorBitButton> btnSil{KomutPnl, "btnSil", {.msg = 9711, .click = ON(btnSilClick)}};
    Ctl<TKorBitButton> btnKapat{KomutPnl, "btnKapat", {.msg = 9712, .click = ON(btnKapatClick)}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void KeyDown(uint16_t& key, unsigned shift) override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
private:
    static const TPickerDef Vouchers, Accounts;
    // The order is again that of the kinds. The &* makes a plain grid pointer out of the Ctl
    // wrapper.
    TKorvanCxGrid& Grid(int kind) { return *std::array{&*Cariler, &*Stoklar, &*Bankalar, &*Kasalar}[size_t(kind)]; }
    TOpeningKind Page() const { return TOpeningKind(Sayfalar->ActivePageIndex()); }
    // This gives the list itself and no copy, so what callers add or erase is changed in the
    // voucher.
    TOpeningLines& LinesOf(int kind) { return voucher.Kalemler[size_t(kind)]; }
    void SetUpGrid(TOpeningKind kind);
    void ShowOpening(TOpeningVoucher shown);
    // The pointer is only compared with the lines and not read through. Null means that no line is
    // being typed, so a fault anywhere on a page opens its column.
    void ShowLines(const TOpeningLine* typed = nullptr);  // each open page ends with an empty one
    void ShowTotals();
    void TakeHeader();
    void TakeDate(TComponent*);
    // Not const, because it ends the open edit before it looks.
    bool Changed();
    bool StandAt(int kind, const std::function<bool(const TOpeningLine&)>& wanted);  // false: there is none
    void ShowFirstRefusal();
    bool MayLeave();
    void FisNoExit(TComponent*);
    // A null column means that the code was changed.
    void CellEdited(TComponent* grid, int record, TGridCol*);
    void AddLines(TComponent* grid, int count);
    void LinesPasted(TComponent* grid);
    void CellButton(TComponent* grid, int record, TGridCol*);
    void btnExcelClick(TComponent*) { DataImportWizardShow(); }
    void btnSatirSilClick(TComponent*);
    void btnKaydetClick(TComponent*);
    void btnIsleClick(TComponent*);
    void btnGeriAlClick(TComponent*);
    void btnSilClick(TComponent*);
    void btnKapatClick(TComponent*) { Close(); }
    TOpeningVoucher voucher;
    // Covers the lines and a moved date; the header texts are compared in Changed(). It is cleared
    // when another voucher is shown and after a successful save or posting.
    bool changed = false;
};
