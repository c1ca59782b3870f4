// What happened on a customer's account or with a stock. The first rows show at once; a row opens its document.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/container.h"

class THareketFrm : public TKorForm {
public:
    bool NeedsFormNavigator() const override { return false; }
    Ctl<TPanel> UstPnl{this, "UstPnl", {.align = alTop}};
    Ctl<TKorvanGrid2> Liste{this, "Liste", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TLabel> lblOzet{AltPnl, "lblOzet"};
    Ctl<TKorBitButton> btnBelge{AltPnl, "btnBelge", {.msg = 30172, .click = ON(OpenDocument)}};
    Ctl<TKorBitButton> btnYazdir{AltPnl, "btnYazdir", {.msg = -9401, .click = ON(btnYazdirClick)}};
    Ctl<TKorBitButton> btnExcel{AltPnl, "btnExcel", {.msg = 30692, .click = ON(btnExcelClick)}};
    Ctl<TKorBitButton> btnFiyat{AltPnl, "btnFiyat", {.msg = 30173}};
    Ctl<TKorBitButton> btnKapat{AltPnl, "btnKapat", {.msg = 9712, .click = ON(btnKapatClick)}};
    TKorFormLink Chosen;  // by the user of a modal list: its caller opens the document once the list is gone
protected:
    THareketFrm(TComponent* owner, const char* name, int title);
    void AddColumn(int title, const char* field, int width, TNDSType kind = ndstNone);
    void ShowRows(const QString& statement, const QString& summary);
    QVariant Current(const char* field);       // of the row that the user stands on; nothing without one
    virtual TKorFormLink DocumentOfRow() = 0;  // empty: it has none
    virtual void RowChosen(TComponent* sender) { OpenDocument(sender); }
    virtual void Read(TComponent*) = 0;  // what the fields above the list name, unless it shows that already
    bool wanted = false;                 // it is read all the same
    void DoClose(TCloseAction& action) override;
    bool DialogKey(uint16_t key, unsigned shift) override;
    void KorDSMes(TNavAction action) override;
private:
    void OpenDocument(TComponent*);
    void btnYazdirClick(TComponent*);
    void btnExcelClick(TComponent*) { Liste->SendToExcel(); }
    void btnKapatClick(TComponent*) { Close(); }
    void ListeDblClick(TComponent* sender, int, TGridCol*) { RowChosen(sender); }
    void ListeKeyDown(TComponent* sender, uint16_t& key, unsigned shift);
};

class TCariHareketFrm : public THareketFrm {
public:
    explicit TCariHareketFrm(TComponent* owner);
    Ctl<TKorEdit> CARI_KOD{
        UstPnl, "CARI_KOD", {.label = 30106, .chars = 18, .max = 15, .button = "CARI_KODRehBtn", .exit = ON(Read)}};
    TDateRangeFields Tarih{UstPnl, "Tarih", 30255};  // without a date: from the first movement, to the last
private:
    void Read(TComponent*) override;
    TKorFormLink DocumentOfRow() override;
    QString shown;
    TDateBounds days;
};

class TStokHareketFrm : public THareketFrm {
public:
    explicit TStokHareketFrm(TComponent* owner);
    void OfferPrices();  // a row that is chosen ends the list with its price
    void Read(TComponent* = nullptr) override;
    double Price = 0;  // without VAT
    Ctl<TKorEdit> STOK_KODU{
        UstPnl, "STOK_KODU", {.label = 30174, .chars = 26, .max = 35, .button = "STOK_KODURehBtn", .exit = ON(Read)}};
    Ctl<TKorEdit> CARI_KOD{
        UstPnl, "CARI_KOD", {.label = 30106, .chars = 18, .max = 15, .button = "CARI_KODRehBtn", .exit = ON(Read)}};
    // Its list says how many there are of each size.
    Ctl<TKorEdit> YAPKOD{
        UstPnl, "YAPKOD", {.label = 30589, .chars = 16, .max = 15, .button = "YAPKODRehBtn", .exit = ON(Read)}};
private:
    TKorFormLink DocumentOfRow() override;
    void RowChosen(TComponent* sender) override;
    void OfferVariants(const QString& stock);
    QStringList shown;
};
