// Transports (64): the trip and its carrier, the documents that went along, and what it cost. The pages of documents
// and totals are there once the transport is stored.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/logistics/engine/transport/transport_confirmation.h"
#include "module/logistics/rules/transport/transport_documents.h"
#include "module/ui/controls/passed_fields.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"
#include "module/ui/pickers/card_pickers.h"
// Edits one transport through pages for its header and way, the documents it carries, and its
// measures, costs and posting. The bound controls share the one row of xqNakliye through
// dsNakliye; the number, the direction, the rate and the posting choices stand in plain controls,
// which the handlers carry over to the row or into the posting. Leaving the number opens a record,
// and entering the shadow field after the last one stores the header and turns to the documents.
// They are found, added and measured by the number on the row, so the header has to be stored
// first. The measures feed the costs, and the costs feed ConfirmTransport.
class TTypedRecord;

// Members are constructed in the order they stand here, and each control takes its parent, and
// often dsNakliye, in its initialiser. A control moved above its parent or above the data source
// would be handed something that does not exist yet.
class TNakliye : public TFormChild {
public:
    explicit TNakliye(TComponent* owner);

    // clang-format off
    Own<TXQuery> xqNakliye{this, "xqNakliye"};
    Own<TDataSource> dsNakliye{this, "dsNakliye"};
    Ctl<TStatusBar> SbInfo{this, "SbInfo", {.align = alBottom}};  // number and date
    Ctl<TPageControl> pcNakliye{this, "pcNakliye", {.align = alClient}};

    Ctl<TTabSheet> tsSabit{pcNakliye, "tsSabit", {.msg = 37002}};
    Ctl<TPanel> pnlTip{tsSabit, "pnlTip", {.align = alTop}};
    // Not bound to the row: DirectionClick writes G for the first item and C otherwise. Incoming()
    // reads this group and not the column, so the group has to be set whenever another record is
    // shown.
    Ctl<TRadioGroup> rgGirisCikis{pnlTip, "rgGirisCikis", {.msg = 2514, .click = ON(DirectionClick)}};
    Ctl<TDBRadioGroup> rgNakliyeTipi{pnlTip, "rgNakliyeTipi", {.msg = 37011, .source = dsNakliye,
        .field = "NAKLIYETIPI"}};
    Ctl<TGroupBox> grpNakliye{tsSabit, "grpNakliye", {.msg = 37002}};
    // Not bound either, so typing here changes nothing on the row; leaving the field is what opens
    // a transport. The limit of 15 is the width to which FilledNumber pads.
    Ctl<TKorEdit> NakliyeNo{grpNakliye, "NakliyeNo", {.label = 2381, .chars = 17, .max = 15, .button = "NakliyeNoRehBtn",
        .lookup = &Transports, .exit = ON(NakliyeNoExit), .change = ON(NakliyeNoChange)}};
    Ctl<TDBKEdit> NakliyeTarihi{grpNakliye, "NakliyeTarihi", {.label = 2383, .chars = 12, .source = dsNakliye,
        .field = "NAKLIYETARIHI", .documentDay = true}};
    // Leaving it fills plate, driver and carrier from the vehicle, but only where they are still
    // blank.
    Ctl<TDBKEdit> AracKodu{grpNakliye, "AracKodu", {.label = 2358, .chars = 10, .button = "AracKoduRehBtn",
        .lookup = &VehiclesWithDrivers, .source = dsNakliye, .field = "ARACKODU", .exit = ON(AracKoduExit)}};
    Ctl<TDBKEdit> PlakaNo{grpNakliye, "PlakaNo", {.label = 2359, .chars = 17, .source = dsNakliye, .field = "PLAKANO"}};
    Ctl<TDBKEdit> Sofor{grpNakliye, "Sofor", {.label = 2387, .chars = 28, .source = dsNakliye, .field = "SOFOR"}};
    // Each change narrows the invoices offered for NakFatNo to this carrier, while the name beside
    // it is looked up only when the field is left.
    Ctl<TDBKEdit> NakCarKod{grpNakliye, "NakCarKod", {.label = 2781, .chars = 17, .button = "NakCarKodRehBtn",
        .lookup = &Carriers, .source = dsNakliye, .field = "NAKCARKOD", .exit = ON(NakCarKodExit),
        .change = ON(OfferMatching)}};
    Ctl<TLabel> NakCarIsim{grpNakliye, "NakCarIsim", {.chars = 34}};
    Ctl<TDBKEdit> NakFatNo{grpNakliye, "NakFatNo", {.label = 37012, .chars = 17, .button = "NakFatNoRehBtn",
        .lookup = &PurchaseInvoices, .source = dsNakliye, .field = "NAKFATNO", .exit = ON(NakFatNoExit)}};
    Ctl<TDBKEdit> Aciklama{grpNakliye, "Aciklama", {.label = 731, .chars = 34, .source = dsNakliye,
        .field = "ACIKLAMA"}};
    Ctl<TGroupBox> grpYol{tsSabit, "grpYol", {.msg = 37034}};
    // A change here restricts the picker of NeredenIlce to the districts of this province;
    // NereyeIl does the same for NereyeIlce.
    Ctl<TDBKEdit> NeredenIl{grpYol, "NeredenIl", {.label = 37013, .chars = 20, .button = "NeredenIlRehBtn",
        .lookup = &Provinces, .source = dsNakliye, .field = "NEREDEN_IL", .change = ON(OfferMatching)}};
    Ctl<TDBKEdit> NeredenIlce{grpYol, "NeredenIlce", {.label = 37014, .chars = 20, .button = "NeredenIlceRehBtn",
        .lookup = &Districts, .source = dsNakliye, .field = "NEREDEN_ILCE"}};
    Ctl<TDBKEdit> NereyeIl{grpYol, "NereyeIl", {.label = 37015, .chars = 20, .button = "NereyeIlRehBtn",
        .lookup = &Provinces, .source = dsNakliye, .field = "NEREYE_IL", .change = ON(OfferMatching)}};
    Ctl<TDBKEdit> NereyeIlce{grpYol, "NereyeIlce", {.label = 37016, .chars = 20, .button = "NereyeIlceRehBtn",
        .lookup = &Districts, .source = dsNakliye, .field = "NEREYE_ILCE"}};
    // Takes the focus after the last field of the page. Being entered is its whole purpose: that
    // event posts the header and moves on to the documents.
    Ctl<TEdit> golge_text{tsSabit, "golge_text", {.chars = -1, .enter = ON(golge_textEnter)}};

    Ctl<TTabSheet> tsBelge{pcNakliye, "tsBelge", {.msg = 37003}};
    Ctl<TPanel> pnlSorgu{tsBelge, "pnlSorgu", {.align = alTop}};
    Ctl<TRadioGroup> BelgeTip{pnlSorgu, "BelgeTip", {.msg = 2198, .click = ON(BelgeTipClick)}};
    Ctl<TGroupBox> grpSorgu{pnlSorgu, "grpSorgu", {.msg = 37031}};
    // Both days must be valid before anything is listed; ListDocuments sends the user back to the
    // first one that is not.
    TDateRangeFields neTar{grpSorgu, "neTar", 2318};
    TCodeRangeFields neNo{grpSorgu, "neNo", {.label = 1114, .lookup = &Documents, .checked = true, .copied = true,
        .padded = true}};
    TCodeRangeFields neCari{grpSorgu, "neCari", {.label = 943, .lookup = &cards::Customers, .checked = true,
        .copied = true}};
    Ctl<TPanel> pnlSecilmis{tsBelge, "pnlSecilmis", {.align = alBottom}};
    Ctl<TLabel> lblSecilmis{pnlSecilmis, "lblSecilmis", {.msg = 2394, .align = alTop}};
    Ctl<TMarkingGrid> xgSecilmisBelgeler{pnlSecilmis, "xgSecilmisBelgeler", {.align = alClient}};
    Ctl<TPanel> pnlBelge{tsBelge, "pnlBelge", {.align = alBottom}};
    Ctl<TKorBitButton> btnGetir{pnlBelge, "btnGetir", {.msg = 37000, .click = ON(btnGetirClick)}};
    Ctl<TKorBitButton> btnEkle{pnlBelge, "btnEkle", {.msg = 2391, .click = ON(btnEkleClick)}};
    Ctl<TKorBitButton> btnCikar{pnlBelge, "btnCikar", {.msg = 2392, .click = ON(btnCikarClick)}};
    Ctl<TKorBitButton> btnToplamlar{pnlBelge, "btnToplamlar", {.msg = 2393, .click = ON(btnToplamlarClick)}};
    Ctl<TMarkingGrid> sgTumBelgeler{tsBelge, "sgTumBelgeler", {.align = alClient}};

    Ctl<TTabSheet> tsToplamlar{pcNakliye, "tsToplamlar", {.msg = 37004}};
    Ctl<TGroupBox> grpOlcu{tsToplamlar, "grpOlcu", {.msg = 37004}};
    // btnToplamlarClick fills distance, weight and unit cost from the documents. btnHesaplaClick
    // then reads them from the row, so a figure changed by hand in between counts.
    Ctl<TDBNumber> ToplamMesafe{grpOlcu, "ToplamMesafe", {.label = 37017, .chars = 16, .nds = ndstMiktar,
        .source = dsNakliye, .field = "TOPLAMMESAFE"}};
    Ctl<TDBNumber> ToplamAgirlik{grpOlcu, "ToplamAgirlik", {.label = 37018, .chars = 16, .nds = ndstMiktar,
        .source = dsNakliye, .field = "TOPLAMAGIRLIK"}};
    Ctl<TDBNumber> BirimMaliyet{grpOlcu, "BirimMaliyet", {.label = 2397, .chars = 16, .nds = ndstFiyat,
        .source = dsNakliye, .field = "BIRIMMALIYET"}};
    // Zero means that the costs are in local currency only; InCurrency() asks for a value above
    // zero.
    Ctl<TDBNumber> DovTip{grpOlcu, "DovTip", {.label = 2757, .chars = 5, .button = "DovTipRehBtn",
        .lookup = &Currencies, .source = dsNakliye, .field = "DOVTIP", .exit = ON(DovTipExit)}};
    // Local currency for one unit of DovTip. It is not bound to the row and reaches the posting
    // only through TTransportPosting. At a rate of 40, a cost of 1000 shows as 25.
    Ctl<TKorEdit> neKur{grpOlcu, "neKur", {.label = 37023, .chars = 16, .max = 16, .nds = ndstKur,
        .exit = ON(neKurExit)}};
    // The order of its items has to follow the enumeration in btnHesaplaClick: weight, distance,
    // both, documents.
    Ctl<TRadioGroup> HesSekGrp{tsToplamlar, "HesSekGrp", {.msg = 2399}};
    Ctl<TKorBitButton> btnHesapla{tsToplamlar, "btnHesapla", {.msg = 2409, .click = ON(btnHesaplaClick)}};
    Ctl<TGroupBox> grpMaliyet{tsToplamlar, "grpMaliyet", {.msg = 37032}};  // a row for each cost
    Ctl<TGroupBox> grpKayit{tsToplamlar, "grpKayit", {.msg = 37033}};
    // Its item index is read as a TPostingChoice, so items and enumeration must keep the same
    // order. Change and exit share one handler, which therefore has to bear being run twice for
    // the same choice.
    Ctl<TComboBox> cmbkayitSecim{grpKayit, "cmbkayitSecim", {.label = 3325, .chars = 18, .exit = ON(cmbkayitSecimExit),
        .change = ON(cmbkayitSecimExit)}};
    Ctl<TComboBox> cmbalishesabi{grpKayit, "cmbalishesabi", {.label = 2296, .chars = 18}};
    Ctl<TComboBox> cmbDagitim{grpKayit, "cmbDagitim", {.label = 3331, .chars = 18}};
    // Open only for a cash posting, where btnTamamClick insists on it; any other choice empties
    // it.
    Ctl<TKorEdit> neKasaKod{grpKayit, "neKasaKod", {.label = 37029, .chars = 10, .max = 8, .button = "neKasaKodRehBtn",
        .lookup = &CashRegisters, .exit = ON(neKasaKodExit)}};
    // Open only for a voucher. Leaving it proposes the account in edtHesapKod that the company
    // keeps for this rate.
    Ctl<TKorEdit> edtKdvOran{grpKayit, "edtKdvOran", {.label = 37026, .chars = 10, .max = 24, .nds = ndstOran,
        .exit = ON(edtKdvOranExit)}};
    Ctl<TKorEdit> edtHesapKod{grpKayit, "edtHesapKod", {.label = 37027, .chars = 20, .max = 35,
        .button = "edtHesapKodRehBtn", .lookup = &LedgerAccounts}};
    Ctl<TKorMaskEdit> neVadeTarih{grpKayit, "neVadeTarih", {.label = 37028, .chars = 10}};
    Ctl<TKorBitButton> btnTamam{tsToplamlar, "btnTamam", {.text = "Tamam", .click = ON(btnTamamClick)}};
    // clang-format on

    struct TCost {  // its controls are named after their columns; some costs lack the last two
        // The controls are created in SetUpCosts with the form as their owner, so nothing here is
        // to be deleted.
        TDBNumber* amount = nullptr;
        // Calculated from the amount and the rate by ShowInCurrency, never typed, and not bound to
        // a column.
        TKorEdit* inCurrency = nullptr;
        // Null where the cost has no such column: gross has neither, net has a withholding code
        // but no description. Loops over Costs must test before use.
        TDBKEdit *withholding = nullptr, *description = nullptr;
    };
    // Filled in the order of the table in SetUpCosts, so index 0 is gross, 1 is net and 2 to 5 are
    // the extra ones.
    std::array<TCost, 6> Costs;  // gross, net, and four extra ones

    QStringList GetLogKeyData() const override { return {NakliyeNo->Text().trimmed()}; }
    void KorDSMes(TNavAction action) override;
protected:
    void FormCreate(TComponent* sender) override;
    void Activate() override;
    void BeforeDestruction() override;
    // Runs the exit of the number by hand, so that a number standing there opens its transport as
    // a typed one does.
    void ApplyLinkValues(const std::vector<TControlValue>&) override { NakliyeNoExit(nullptr); }
private:
    static const TPickerDef Transports, VehiclesWithDrivers, Carriers, PurchaseInvoices, Provinces, Districts,
        Documents, Currencies, CashRegisters, LedgerAccounts, WithholdingCodes;
    // Values are item indexes of cmbkayitSecim. An empty choice is -1, which is below pcNone, so
    // "is posted" is asked as greater than pcNone.
    enum TPostingChoice : int { pcNone, pcCash, pcVoucher };

    // transport_form.cpp: the record
    void FillLists();
    void LinkLabels();
    // Only the first item counts as incoming; with nothing chosen the index is -1 and the
    // transport is taken as outgoing.
    bool Incoming() const { return rgGirisCikis->ItemIndex() == 0; }
    // A stored row that is being edited still counts as stored. Only a new row, or a query without
    // a row, does not.
    bool IsStored() const { return xqNakliye->State() != dsInsert && !xqNakliye->IsEmpty(); }
    // The number on the row, which can differ from the text in NakliyeNo while the user types
    // another one. Documents and costs go by this one.
    QString Number() const { return xqNakliye->FieldByName("NAKLIYENO").AsString(); }
    QString Value(const char* column) const { return xqNakliye->FieldByName(column).AsString().trimmed(); }
    double Amount(const char* column) const { return xqNakliye->FieldByName(column).AsFloat(); }
    void SetAmount(const char* column, double value);
    TRehberBtn& PickerOf(const TWinControl& field);
    void DropChanges();
    void BeginNew();
    void OpenNumber(const QString& number);
    void ShowRecord();
    void ShowPages();
    void BindNavigator();
    void dsNakliyeStateChange(TComponent*) { BindNavigator(); }
    void dsNakliyeDataChange(TComponent*, TField* field);
    void AfterInsert(TXKorSet& set);
    void AfterCancel(TXKorSet&);
    void AfterPost(TXKorSet&) { ShowPages(); }
    void CheckPosted();
    void BeforePost(TXKorSet&);
    void BeforeDelete(TXKorSet&);
    void SendBack(TTabSheet& page, TWinControl& field);  // ends the post
    void pcNakliyeChanging(TComponent*, bool& allowed);
    void pcNakliyeChange(TComponent*);

    // transport_header.cpp: the fields of the first page
    void DirectionClick(TComponent*);
    void NakliyeNoChange(TComponent*);
    void NakliyeNoExit(TComponent*);
    void AracKoduExit(TComponent*);
    void NakCarKodExit(TComponent*);
    // False only for a code that is not found; an empty code passes, since a transport may go
    // without a carrier.
    bool ShowCarrier();
    void NakFatNoExit(TComponent*);
    void OfferMatching(TComponent*);  // districts of the province, invoices of the carrier
    void golge_textEnter(TComponent*);

    // transport_pages.cpp: documents and totals
    void SetUpDocuments();
    void BelgeTipClick(TComponent*);
    void ListDocuments();
    void btnGetirClick(TComponent*) { ListDocuments(); }
    void btnEkleClick(TComponent*);
    void btnCikarClick(TComponent*);
    void btnToplamlarClick(TComponent*);
    void SetUpCosts();
    void AllowWithholding();
    using TRated = std::pair<int, QDateTime>;  // a currency and a day
    // The currency and day now on the row, to be compared with the member rated.
    TRated Rated() const;
    void DovTipExit(TComponent*);
    void neKurExit(TComponent*);
    void CostExit(TComponent*);
    void WithholdingEnter(TComponent* sender);
    void WithholdingExit(TComponent* sender);
    void btnHesaplaClick(TComponent*);
    bool InCurrency() const { return xqNakliye->FieldByName("DOVTIP").AsInteger() > 0; }
    void SumUp();
    void ShowInCurrency();
    void cmbkayitSecimExit(TComponent*);
    void neKasaKodExit(TComponent*);
    void edtKdvOranExit(TComponent*);
    bool MayCountTwice();
    void btnTamamClick(TComponent*);

    // The grids are bound to these two lists, so ListDocuments assigns new contents to them and
    // then has the grids apply the change.
    TTransportDocuments freeDocuments, carriedDocuments;
    // Has to stand before HataForm, which takes its address.
    TErrorWindow errorWindow{this};
    THataForm HataForm{&errorWindow};
    TKorLabel* withholdingCodes = nullptr;  // title of their column
    // Starts as currency 0 with an invalid day. DovTipExit replaces it each time and fetches a
    // rate when the pair has changed.
    TRated rated;                           // what the shown rate is for
    TPassedFields passed;
    bool writing = false;  // a deed of several steps writes the row, not the user
    TTypedRecord* typed = nullptr;
    // NakliyeNoChange sets it only while the field has the focus, so a number written by code does
    // not count. NakliyeNoExit clears it as it reads it.
    bool numberEntered = false;  // by the user, since the record is shown
};
