// The order page: open orders and waybills are picked, and a new document is made of them.
#pragma once
#include "module/data/cards/official_number.h"
#include "module/invoice/form/form_part.h"
#include "module/invoice/form/sources/order_page/order_list.h"
#include "module/ui/grids/cx_grid.h"

class TSiparisTab : public TFormPart {
public:
    explicit TSiparisTab(TGnlFatFrm& entry) : TFormPart(entry) {}

    TOpenDocuments fDataList;  // rows of the order page

    // clang-format off
    Own<TPopupMenu> SipListPopUp{&form, "SipListPopUp"};
    MenuItem Tmnse1{SipListPopUp, "Tmnse1", {.text = "&Tümünü seç", .click = ON(Tmnse1Click)}};
    MenuItem mnHarDetay{SipListPopUp, "mnHarDetay", {.text = "Mal Detayı", .click = ON(mnHarDetayClick)}};
    MenuItem mnStBakiye{SipListPopUp, "mnStBakiye", {.text = "Stok Bakiye", .click = ON(mnStBakiyeClick)}};
    MenuItem tbChangeSipView{SipListPopUp, "tbChangeSipView", {.text = "&Asorti Görünümü",
        .click = ON(tbChangeSipViewClick)}};

    Ctl<TGroupBox> SipSecimGrp{form.SipTS, "SipSecimGrp", {.msg = 9858}};
    Ctl<TComboBox> BelgeTipi{SipSecimGrp, "BelgeTipi", {.text = "Belge Tipi", .chars = 10,
        .change = ON(BelgeTipiChange)}};
    Ctl<TEdit> SiparisNumarasi{SipSecimGrp, "SiparisNumarasi", {.text = "Belge Numarası", .chars = 17,
        .max = OfficialNumberLength, .button = "SipRehberbtn", .exit = ON(SiparisNumarasiExit)}};
    Ctl<TEdit> CariKodu{SipSecimGrp, "CariKodu", {.label = 943, .text = "Cari Kodu", .chars = 16, .max = 15,
        .button = "RehberBtn1"}};
    Ctl<TEdit> TeslimCariKodu{SipSecimGrp, "TeslimCariKodu", {.text = "Teslim Cari Kodu", .chars = 16, .max = 15,
        .button = "TeslimCariKodurehbtn"}};
    Ctl<TComboBox> KalemSiralama{SipSecimGrp, "KalemSiralama", {.text = "Sıralama", .chars = 13}};
    Ctl<TCheckBox> MalDetay{SipSecimGrp, "MalDetay", {.text = "Mal Detaylı", .click = ON(MalDetayClick)}};
    Ctl<TCheckBox> cbStokKisiti{SipSecimGrp, "cbStokKisiti", {.text = "Stok Kısıtı"}};
    Ctl<TCheckBox> chkFazTes{SipSecimGrp, "chkFazTes", {.text = "Fazla Teslimat Yapılmış Siparişler Getirilsin"}};
    Ctl<TButton> SiparisleriGetir{SipSecimGrp, "SiparisleriGetir", {.text = "&Belgeleri getir",
        .click = ON(SiparisleriGetirClick)}};
    Ctl<TKorvanCxGrid> cxgSiparisListesi{form.SipTS, "cxgSiparisListesi"};
    Ctl<TButton> SipAktarBtn{form.SipTS, "SipAktarBtn", {.msg = 1894, .click = ON(SipAktarBtnClick)}};
    // clang-format on

    TAltFat SourceKind() const;  // what the page lists
    bool ListsWaybills() const { return SourceKind() == form.IrsAltFat; }
    bool ListsLines() const { return MalDetay->Checked(); }  // else a row a document

    // order_page.cpp
    void PrepareOrderPage();  // hidden where the company does not follow orders
    bool OffersOrders() const;
    bool OffersWaybills() const;
    void PrepareChoice();
    void PrepareList();
    void PrepareNumberPicker();
    void BelgeTipiChange(TComponent*);
    void MalDetayClick(TComponent*);
    void PadNumber();
    void SiparisNumarasiExit(TComponent*);
    void ShowOrderColumns();
    void FillOrderWidth(TComponent*);
    void SiparisleriGetirClick(TComponent*);
    bool FindsDocument(bool ofFittingType);    // the one that is named above the list, open or not
    int WhyNothingIsOpen(bool isKnown) const;  // the message; known: there is the document

    // order_ticks.cpp
    void OrderRowClick(TComponent*, int record, TGridCol*);
    void OrderListKey(TComponent*, uint16_t& key, unsigned shift);
    void OrderTickChanging(TComponent*, int record, TGridCol*, bool& allowed);
    void OrderTicked(TComponent*, int record, TGridCol*);
    void OrderListFilterChanged(TComponent*);
    using TEWaybills = std::map<std::pair<QString, QString>, std::function<int(int line)>>;  // by number and customer
    // To ticking it beside the others: a message; 0: none. Each e-waybill is read once.
    int Objection(const TSiparisListesiData& row, TEWaybills& read);
    int EWaybillObjection(const TSiparisListesiData& row, TEWaybills& read);
    void Tmnse1Click(TComponent*);
    void tbChangeSipViewClick(TComponent*);
    const TSiparisListesiData* ChosenLine() const;  // null: none, or the row is a whole document
    void SipListPopUpPopup(TComponent*);
    void mnHarDetayClick(TComponent*);
    void mnStBakiyeClick(TComponent*);

    // order_making.cpp
    void SipAktarBtnClick(TComponent*);
    std::vector<TPickedDocument> PickedDocuments();
    std::vector<TPickedDocument> TypedDocument();  // the one whose number was typed; none: the user was told why
    void TellWhyItIsNotOpen();
    bool DeliveryCustomerExists();
    void GoOnWithoutSource();
    bool CustomerIsFree(const QString& code);
    bool MakeOfDocuments(const std::vector<TPickedDocument>& picked);
    bool Convert(TGnlFat& source, TGnlFatNo number, const QDateTime& date);
    void ContinueIn(const TUstBilgiler& header);  // the document that was made: the user goes on in it
private:
    QString proposedDelivery;  // came with the number: the user has not restricted the list to it
    QString listedFor;         // the customer whose documents were looked for last
};
