// The dispatch order: which lines of customer orders are to be shipped, to whom, and from which warehouse.
#pragma once
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/screens/shipping_form.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/pickers/card_pickers.h"

// Lets the user narrow down open customer orders by filters, mark entries in a list and edit the
// lines of a dispatch document. The flow common to shipping screens sits in TShippingForm, and the
// overrides here supply the list, the marks, the line editor and its checks. FormCreate runs the
// base first and then the three SetUp methods. The filter controls are read into listedBy when the
// list is made, and Marked hands that same copy on. The document grid shows gridLines, display
// copies that ShowLines rebuilds from Belge.
struct TDispatchGridLine : TSevkTra {
    // ShowLines words these from NAKLIYESEKLI and TESLIMATYERI, which the line itself holds as
    // numbers.
    QString Nakliye, TeslimYeri;  // in words
};

// Members are constructed in the order of their declaration, so a parent has to stand above the
// controls that name it: pageSorgu, then tsSorgu, then grpSiparis, then neTar.
class TfrmSevk : public TShippingForm {
public:
    explicit TfrmSevk(TComponent* owner);

    // clang-format off
    Ctl<TPageControl> pageSorgu{tsSip, "pageSorgu", {.align = alTop}};
    Ctl<TTabSheet> tsSorgu{pageSorgu, "tsSorgu", {.text = "Ön Sorgulama"}};
    Ctl<TGroupBox> grpSiparis{tsSorgu, "grpSiparis"};
    TDateRangeFields neTar{grpSiparis, "neTar", 528};
    TDateRangeFields neTesTar{grpSiparis, "neTesTar", 519};
    TCodeRangeFields neNo{grpSiparis, "neNo", {.label = 1621, .lookup = &Orders, .copied = true, .padded = true}};
    TCodeRangeFields neCKod{grpSiparis, "neCKod", {.label = 943, .lookup = &cards::Customers, .copied = true}};
    TCodeRangeFields TesCar{grpSiparis, "TesCar", {.text = "Teslim Cari", .lookup = &cards::Customers, .copied = true}};
    Ctl<TGroupBox> grpStok{tsSorgu, "grpStok"};
    TCodeRangeFields neStokKodu{grpStok, "neStokKodu", {.label = 500, .max = 35, .lookup = &cards::Stocks, .copied = true}};
    TCodeRangeFields neGrupKodu{grpStok, "neGrupKodu", {.label = 862, .max = 8, .lookup = &cards::StockGroups,
        .copied = true}};
    TCodeRangeFields SatKod{grpStok, "SatKod", {.text = "Satıcı Kodu", .lookup = &cards::Customers, .copied = true}};
    TCodeRangeFields neDepkod{grpStok, "neDepkod", {.label = 508, .max = 4, .lookup = &cards::Depots}};
    TCodeRangeFields PlaKod{grpStok, "PlaKod", {.label = 518, .max = 8, .lookup = &cards::Salesmen, .checked = true}};
    Ctl<TRadioGroup> rgSiralama{tsSorgu, "rgSiralama", {.msg = 32032}};

    Ctl<TTabSheet> tsDiger{pageSorgu, "tsDiger", {.msg = 32033}};
    Ctl<TGroupBox> grpCari{tsDiger, "grpCari"};
    TCodeRangeFields NECari_Kodu{grpCari, "NECari_Kodu", {.text = "Cari Kod1", .max = 8, .lookup = &cards::CustomerCodes1,
        .checked = true}};
    TCodeRangeFields NECariGrupKod{grpCari, "NECariGrupKod", {.text = "Cari Grup Kodu", .max = 8,
        .lookup = &cards::CustomerGroups, .checked = true}};
    TCodeRangeFields CariKod{grpCari, "CariKod", {.text = "Teslim Cari Kod1", .max = 8, .lookup = &cards::CustomerCodes1,
        .checked = true}};
    TCodeRangeFields CariGrKod{grpCari, "CariGrKod", {.text = "Teslim Cari Grup Kodu", .max = 8,
        .lookup = &cards::CustomerGroups, .checked = true}};
    TCodeRangeFields ProjeKod{grpCari, "ProjeKod", {.label = 1588, .lookup = &cards::Projects, .checked = true}};
    Ctl<TGroupBox> grpKodlar{tsDiger, "grpKodlar"};
    TCodeRangeFields neKosulKodu{grpKodlar, "neKosulKodu", {.label = 1907, .max = 8, .lookup = &cards::Conditions,
        .copied = true}};
    Ctl<TKorEdit> neKod1{grpKodlar, "neKod1", {.label = 1146, .chars = 2, .max = 1}};
    Ctl<TKorEdit> neKod2{grpKodlar, "neKod2", {.label = 1147, .chars = 2, .max = 1}};
    Ctl<TKorEdit> neAcik{grpKodlar, "neAcik", {.label = 731, .chars = 24, .max = 30}};
    // Matters when whole orders are marked: checked, Marked passes the filter to LinesOfOrders,
    // and unchecked it passes a null pointer.
    Ctl<TCheckBox> chkApplySipatra{grpKodlar, "chkApplySipatra", {.text = "Filtreler Sipariş Kalemlerine Uygulansın"}};
    Ctl<TTabSheet> tsEksaha{pageSorgu, "tsEksaha", {.text = "Ek Açıklamalar"}};
    // Made in the constructor and indexed from 1 to 8, the same numbers under which Filter stores
    // the notes.
    Numbered<TKorEdit*, 8> aciklama;
    Ctl<TTabSheet> tsDagitim{pageSorgu, "tsDagitim", {.msg = 32034}};
    Ctl<TKorEdit> neBolge{tsDagitim, "neBolge", {.label = 32035, .chars = 10, .max = 8, .button = "NRBolge",
        .lookup = &Regions}};
    // Indexed from 1 to 7; the index of a checked box is the day number that Filter adds to
    // weekdays.
    Numbered<TCheckBox*, 7> dbcbG;

    Ctl<TKorEdit> dbTesCari{grpKaynak, "dbTesCari", {.label = 2589, .chars = 17, .max = 15, .button = "rhbrTesCari",
        .lookup = &cards::Customers, .exit = ON(dbTesCariExit)}};
    Ctl<TComboBox> ncNakliyeSekli{grpKaynak, "ncNakliyeSekli", {.label = 2171, .chars = 12}};
    Ctl<TComboBox> ncTesYeri{grpKaynak, "ncTesYeri", {.label = 2172, .chars = 12}};
    Ctl<TEdit> neCAdi{grpDetay, "neCAdi", {.label = 1447, .chars = 38}};
    Ctl<TEdit> neTesCari{grpDetay, "neTesCari", {.label = 2589, .chars = 38}};
    Ctl<TEdit> neSAdi{grpDetay, "neSAdi", {.label = 32036, .chars = 38}};
    Ctl<TEdit> neYapKod{grpDetay, "neYapKod", {.label = 3129, .chars = 38}};
    Ctl<TEdit> neMik{grpDetay, "neMik__1", {.label = 32037, .chars = 18}};
    // The component's name differs from the member's, so a lookup with FindComponent needs
    // neMik__2. It shows the delivered quantity, next to the ordered one in neMik.
    Ctl<TEdit> neTesMik{grpDetay, "neMik__2", {.chars = 18}};
    Ctl<TEdit> neSevkMik{grpDetay, "neSevkMik__1", {.label = 32038, .chars = 18}};
    Ctl<TEdit> neStokMik{grpDetay, "neSevkMik__2", {.chars = 18}};
    MenuItem Kayitsil{SipDurumKlm, "Kayitsil", {.msg = 3089, .click = ON(KayitsilClick)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;
    void ListSources() override;
    void ShowMarks() override;
    TMarked Marked() override;
    void SipariKarlanmaDurumu1Click(TComponent*) override;
    void PickSource() override;
    void ShowLines() override;
    void ShowDetails() override;
    void ShowLine() override;
    bool TakeLine() override;
    double EditorFactor() const override;
    // The last day of the delivery range as it stands on the screen now, which may differ from the
    // range the list was made with.
    QDateTime FulfilmentDate() override { return neTesTar.To->Date(); }

private:
    // Their addresses go into the initialisers of neNo and neBolge, so they must be declared as
    // members; the definitions are in dispatch_form_orders.cpp.
    static const TPickerDef Orders, Regions;
    // dispatch_form_orders.cpp
    void SetUpFilters();
    void SetUpOrderList();
    TOpenOrderFilter Filter() const;
    void neNo__2Exit(TComponent*);
    void neDepkodExit(TComponent* sender);
    // dispatch_form_lines.cpp
    void SetUpLines();
    void dbTesCariExit(TComponent*);
    bool TakeDeliveryCustomer();
    bool WithinRisk();
    void KayitsilClick(TComponent*);

    // The filter as it was when the list was made. Marked uses this and not the controls, so that
    // what is typed afterwards cannot change which lines of a listed order are taken.
    TOpenOrderFilter listedBy;
    std::pair<QString, QString> dated;  // the orders that the dates of delivery are those of
    // ListSources fills openOrders when cumulative is set and openLines otherwise. ShowMarks and
    // the notice about locked customers go through both lists and count on the other one being
    // empty.
    TOpenList<TOpenOrderLine> openLines;
    TOpenList<TOpenOrder> openOrders;
    // The grid is bound to this vector, so a change to it has to be followed by ApplyChanges.
    std::vector<std::unique_ptr<TDispatchGridLine>> gridLines;
};
