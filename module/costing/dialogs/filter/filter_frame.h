// Where users restrict the invoice lines of a cost distribution: by document, notes, stock and customer. The form that
// holds it calls LoadComponentValues once, gives the run button its work and reads SqlFilter or Configuration.
#pragma once
#include "module/costing/rules/distribution/cost_lists.h"
#include "module/costing/rules/filter/cost_filter.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/form.h"

class TFrameMaliyetFilter : public TFrame {
public:
    explicit TFrameMaliyetFilter(TComponent* owner, const char* name = "");
    void LoadComponentValues();
    void Clear();  // all documents of the year
    QString SqlFilter() const;
    TXMLFilterType Filter() const;
    void SetFilter(const TXMLFilterType& filter);
    QString Configuration() const { return Filter().Xml(); }
    void SetConfiguration(const QString& xml);   // raises for a text that is none, and is cleared then
    void LoadConfiguration(const QString& xml);  // tells the user in place of raising
    void SetControlsEnabled(bool on);            // the restrictions: its pages and the run button stay open
    bool OfGoods = false;                        // restricts what bears a cost
    std::function<TMaliyetDagitimAnahtarTipi()> OnGetMaliyetStharViewType = [] { return mdatOther; };

    struct TKullRow {  // a field that users defined, and its value
        TKorComboBox* field;
        TKorEdit* value;
    };
    std::array<TKorEdit*, 14> aciklama;            // aciklama1 ...
    TKorEdit *Stok_Grup, *CariSaticiKod;           // these take one code or several,
    std::array<TKorEdit*, 5> Stok_Kodlari;         // ... and so do Stok_Kod1 ...
    std::array<TKullRow, 3> Stok_Kull, Cari_Kull;  // cbStok_Kull1T with cbStok_Kull1V ...
    // clang-format off
    Ctl<TPageControl> pcUstKisitlar{this, "pcUstKisitlar", {.align = alClient}};
    Ctl<TTabSheet> tsUstGenelKisitlar{pcUstKisitlar, "tsUstGenelKisitlar", {.msg = 1256}};
    Ctl<TKorComboBox> BelgeTipi{tsUstGenelKisitlar, "BelgeTipi", {.label = 2198, .chars = 18}};
    Ctl<TKorComboBox> Tipi{tsUstGenelKisitlar, "Tipi", {.label = 530, .chars = 18}};
    Ctl<TNumberRangeEdit> BelgeNo{tsUstGenelKisitlar, "BelgeNo", {.label = 1325, .chars = 16, .button = "BelgeNo_R",
        .exit = ON(BelgeNoExit)}};
    Ctl<TNumberRangeEdit> BelgeNo2{tsUstGenelKisitlar, "BelgeNo2", {.chars = 16, .button = "BelgeNo2_R"}};
    Ctl<TKorEdit> Kod1{tsUstGenelKisitlar, "Kod1", {.label = 863, .chars = 8, .max = 8}};
    Ctl<TKorEdit> Kod2{tsUstGenelKisitlar, "Kod2", {.label = 864, .chars = 8, .max = 8}};
    Ctl<TDateTimePicker> Tarih{tsUstGenelKisitlar, "Tarih", {.label = 1242, .exit = ON(TarihExit)}};
    Ctl<TDateTimePicker> Tarih2{tsUstGenelKisitlar, "Tarih2"};

    Ctl<TTabSheet> tsUstEkKisitlar{pcUstKisitlar, "tsUstEkKisitlar", {.msg = 3416}};

    Ctl<TTabSheet> tsUstStokKisitlari{pcUstKisitlar, "tsUstStokKisitlari", {.msg = 3417}};
    Ctl<TKorEdit> Stok_Kod{tsUstStokKisitlari, "Stok_Kod", {.label = 500, .chars = 18, .max = 35,
        .button = "Stok_Kod_R", .lookup = &cards::Stocks, .exit = ON(Stok_KodExit)}};
    Ctl<TKorEdit> Stok_Kod_2{tsUstStokKisitlari, "Stok_Kod_2", {.chars = 18, .max = 35, .button = "Stok_Kod_2_R",
        .lookup = &cards::Stocks}};

    Ctl<TTabSheet> tsUstCariKisitlari{pcUstKisitlar, "tsUstCariKisitlari", {.msg = 3438}};
    Ctl<TKorEdit> CariKod{tsUstCariKisitlari, "CariKod", {.label = 1326, .chars = 16, .max = 15, .button = "CariKod_R",
        .lookup = &cards::Customers, .exit = ON(CariKodExit)}};
    Ctl<TKorEdit> CariKod2{tsUstCariKisitlari, "CariKod2", {.chars = 16, .max = 15, .button = "CariKod2_R",
        .lookup = &cards::Customers}};
    Ctl<TKorEdit> CariGrup{tsUstCariKisitlari, "CariGrup", {.label = 1123, .chars = 16, .max = 15,
        .button = "CariGrup_R", .lookup = &cards::CustomerGroups}};
    Ctl<TKorEdit> BagliCariKod{tsUstCariKisitlari, "BagliCariKod", {.label = 3236, .chars = 16, .max = 15,
        .button = "BagliCariKod_R", .lookup = &cards::Customers}};

    Ctl<TPanel> pnlUstFilter{this, "pnlUstFilter", {.align = alBottom}};
    Ctl<TKorBitButton> tbbUstFilterTemizle{pnlUstFilter, "tbbUstFilterTemizle", {.msg = 3429,
        .click = ON(tbbUstFilterTemizleClick)}};
    Ctl<TKorBitButton> tbbUstFilterCalistir{pnlUstFilter, "tbbUstFilterCalistir", {.msg = 3418}};
    // clang-format on
private:
    TKorEdit* AddCodes(const char* name, const char* button, int title, const TPickerDef& lookup);
    std::array<TKullRow, 3> AddKullRows(TWinControl& page, const QString& name);
    TRehberBtn& Picker(const TKorEdit& field);
    void LinkLabels();
    void SetDefaultDates();
    void SetDates(const QDateTime& first, const QDateTime& last);
    TPickerRequest DocumentRequest() const;
    void PickDocumentNumber(TKorEdit& target);
    static void ShowValueKind(const TKullRow& row);
    static void ShowKull(const TKullRow& row, const TXMLFilterType::TKull& stored);
    void BelgeNoExit(TComponent*) { begins[0].Leave(BelgeNo->Text(), *BelgeNo2, true); }
    void CariKodExit(TComponent*) { begins[1].Leave(CariKod->Text(), *CariKod2, true); }
    void Stok_KodExit(TComponent*) { begins[2].Leave(Stok_Kod->Text(), *Stok_Kod_2, true); }
    void TarihExit(TComponent*);
    void BelgeNo_RClick(TComponent*) { PickDocumentNumber(*BelgeNo); }
    void BelgeNo2_RClick(TComponent*) { PickDocumentNumber(*BelgeNo2); }
    void BelgeNo_LKorlinkExecute(TComponent*);
    void CodesPicked(TComponent* button);
    void KullaniciTanimliSahaExit(TComponent* list);
    void tbbUstFilterTemizleClick(TComponent*) { Clear(); }
    QDate fTarih;  // the first day as it was last left
    TRangeBegin begins[3];
};
