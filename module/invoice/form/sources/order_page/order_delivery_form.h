// What is to be delivered or invoiced of the documents that the user picked: quantities, number and date of the new
// document, and where goods go that leave for a warehouse or an expense.
#pragma once
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/sources/order_page/order_list.h"
#include "module/invoice/lines/line_list.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/list.h"

struct TLineToDeliver {  // a row of the list
    QString BelgeNo;
    int KN = 0;  // number of the line in its document
    QString StokKodu, StokAdi, YapKod;
    double Acik = 0;                    // what is left of it
    double Miktar = 0, MalFazlasi = 0;  // what goes, and free goods with it
    double BirimFiyat = 0;
    QString SipTuru;                // S: reserved from stock
    double most = 0, mostFree = 0;  // that may go
    TGnlKalem* line = nullptr;
    bool typed = false, freeTyped = false;  // the user has typed a quantity, and one of free goods
    bool HasGoods() const { return Miktar > 0 || MalFazlasi > 0; }
};
GRID_FIELDS(TLineToDeliver, GRID_FIELD(BelgeNo, .msg = 1114, .width = 152), GRID_FIELD(KN, .msg = 996, .width = 66),
    GRID_FIELD(StokKodu, .msg = 500, .width = 110), GRID_FIELD(StokAdi, .msg = 1575, .width = 154),
    GRID_FIELD(YapKod, .msg = -1878, .width = 130), GRID_FIELD(Acik, .msg = 994, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(Miktar, .msg = 9845, .width = 104, .editable = true, .nds = ndstMiktar),
    GRID_FIELD(MalFazlasi, .msg = 2037, .width = 104, .editable = true, .nds = ndstMiktar),
    GRID_FIELD(BirimFiyat, .msg = 2050, .width = 100, .nds = ndstFiyat), GRID_FIELD(SipTuru, .msg = 2044, .width = 56))

class TSipOnaylama : public TKorForm {
public:
    TSipOnaylama(TComponent* owner, TAltFat kind, TGnlFat& source, const QString& delivery);
    // false: the error list says why there is nothing to transfer
    bool SipKalemleriYukle(const std::vector<TPickedDocument>& picks);
    TAltFat AltFat;  // what is made: the switch for transfers inside the branch changes it
    QDateTime YeniTarih() const;

    // clang-format off
    Ctl<TGroupBox> BelgeGrp{this, "BelgeGrp", {.msg = 9846}};
    Ctl<TEdit> UstNo{BelgeGrp, "UstNo", {.label = 1114, .chars = 16, .max = 15, .exit = ON(UstNoExit),
        .change = ON(UstNoChange)}};
    Ctl<TKorMaskEdit> UstTarih{BelgeGrp, "UstTarih", {.label = 503, .documentDay = true, .exit = ON(UstNoExit)}};
    Ctl<TEdit> YeniCari{BelgeGrp, "YeniCari", {.label = 943, .chars = 16, .max = 15, .button = "YeniCariReh"}};
    Ctl<TEdit> GibNo{BelgeGrp, "GibNo", {.text = "Resmi Belge No", .chars = 17, .max = 16}};
    Ctl<TCheckBox> chbBForm{BelgeGrp, "chbBForm", {.text = "B Formu"}};
    Ctl<TGroupBox> pnlAmbar{this, "pnlAmbar", {.msg = 9847}};
    Ctl<TComboBox> cmbCikis{pnlAmbar, "cmbCikis", {.text = "Çıkış Yeri", .change = ON(cmbCikisChange)}};
    Ctl<TEdit> edtMasraf{pnlAmbar, "edtMasraf", {.text = "Kod", .chars = 16, .max = 35, .button = "RehberBtn1"}};
    Ctl<TComboBox> cmbHareketTuru{pnlAmbar, "cmbHareketTuru", {.text = "Hareket Türü"}};
    Ctl<TGroupBox> pnlDepo{this, "pnlDepo", {.msg = 9847}};
    Ctl<TCheckBox> TransDepoSube{pnlDepo, "TransDepoSube", {.text = "Şube içi", .click = ON(TransDepoSubeClick)}};
    Ctl<TComboBox> GidDepo{pnlDepo, "GidDepo", {.text = "Gideceği Şube", .change = ON(TransDepoSubeClick)}};
    Ctl<TKorEdit> girisdepokodu{pnlDepo, "girisdepokodu", {.text = "Giriş Depo", .chars = 6, .button = "RhbDepo",
        .exit = ON(girisdepokoduExit)}};
    Ctl<TEdit> DCariKodu{pnlDepo, "DCariKodu", {.label = 943, .text = "Cari Kodu", .chars = 16, .max = 15,
        .button = "DCariKoduReh", .exit = ON(DCariKoduExit)}};
    Ctl<TKorvanCxGrid> SipKalemListesi{this, "SipKalemListesi"};
    Ctl<TPanel> pnlTus{this, "pnlTus", {.align = alBottom}};
    Ctl<TBitBtn> Tamam{pnlTus, "Tamam", {.msg = -44, .click = ON(TamamClick)}};
    Ctl<TBitBtn> Iptal{pnlTus, "Iptal", {.msg = -25}};
    // clang-format on
private:
    bool IsOfWaybills() const { return WaybillKinds.contains(source.FAltFat); }  // else of orders or offers
    bool IsReceived() const { return PurchaseKinds.contains(AltFat); }
    void PrepareHeader();
    void PrepareExpense();
    void PrepareWarehouse();
    TRehberBtn& Picker(const char* name);
    bool Refuse(TWinControl* field, const QString& why);
    // where the goods go
    int TargetBranch() const;
    void FollowTarget();
    void TransDepoSubeClick(TComponent*) { FollowTarget(); }
    void cmbCikisChange(TComponent*);
    bool WarehouseFits();
    bool DCariKoduKontrol();
    void girisdepokoduExit(TComponent*);
    void DCariKoduExit(TComponent*);
    bool ExpenseFits();
    bool TargetFits();
    void TakeWarehouse();
    void TakeExpense();
    void TamamClick(TComponent*);

    // order_delivery_lines.cpp
    bool MayGo(const TPickedDocument& pick, const TGnlKalem& line) const;
    void TakeOpenLines(const TPickedDocument& pick, TKalemListesi& taken);
    void KeepOpenLines(const TPickedDocument& pick, TKalemListesi& all);
    struct TRest {
        double proposed = 0, most = 0, free = 0;
    };
    TRest RestOf(const TGnlKalem& line, std::optional<double> surplus) const;
    bool OfferRest(const QString& number, TGnlKalem& line, std::optional<double> surplus);
    void ShowLines();
    void CheckQuantity(TComponent*, int record, TGridCol* column, QVariant& value);
    void TakeFreeGoodsOf(TLineToDeliver& row, double goods);
    bool AnythingGoes();
    QSet<int> LeftOut() const;                                           // keys of the rows that the user has set to 0
    static bool IsWithin(const QSet<int>& keys, const TGnlKalem& line);  // itself, or its parcel
    void TakeQuantities();
    void TakeParcels(TGnlKalem& parcel, const TLineToDeliver& row);

    // order_delivery_number.cpp
    void ProposeNumber(TAltFat kind);
    void OfferNumberInSeries();
    void UstNoExit(TComponent*);
    void UstNoChange(TComponent*);
    void ProposeOfficialNumber();
    bool NumberFits();
    bool SeriesFitsOrders();
    bool SeriesFitsCustomer();

    TGnlFat& source;         // the picked document; with several, the last, with all lines
    const QString delivery;  // the customer that gets the goods
    QString offered;         // number: a typed one stays
    std::vector<std::unique_ptr<TLineToDeliver>> lines;
    std::vector<int> branches;  // of the items of GidDepo
    TXQuery query;
};
