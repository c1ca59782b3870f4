// Gives a stored document another number or another customer, copies it, or makes a sales document of it.
#pragma once
#include "module/invoice/document/links/edocument_records.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"
struct TCariMas;

struct TKeyChange;

enum TGnlFatIslem : uint8_t { fiNoDegis, fiKodDegis, fiKopyala, fiSatFat, fiSatIrs };

struct TKeyResult {  // the document that the user wants to see now
    TAltFat kind = afSFat;
    TText<15> number, customer;
    TFlagler flags{};
    QStringList notes{};  // of its save, for him
};

// Why the number would leave a gap in its e-document series; empty where the user was asked and would rather not.
std::optional<QString> SeriesGapRefusal(
    TEBelge electronic, const PARAM& prm, TAltFat kind, const QString& number, const QDateTime& date);

class TGnlFatExt : public TKorForm {
public:
    // the document as it was read, with its lines; messages go to its error list
    TGnlFatExt(TComponent* owner, TGnlFat& document, TGnlFatIslem operation);
    TKeyResult Sonuc;  // after OK

    // clang-format off
    Ctl<TGroupBox> UstGrp{this, "UstGrp", {.msg = 1591, .align = alClient}};
    Ctl<TEdit> Numara{UstGrp, "Numara", {.label = 1580, .chars = 17, .max = 15, .exit = ON(NumaraExit),
        .change = ON(NumaraChange)}};
    Ctl<TEdit> CariKod{UstGrp, "CariKod", {.label = 1121, .chars = 17, .max = 35, .button = "DCariKoduReh",
        .exit = ON(CariKodExit)}};
    Ctl<TEdit> CariIsim{UstGrp, "CariIsim", {.label = 1122, .chars = 26}};
    Ctl<TEdit> edtTesKod{UstGrp, "edtTesKod", {.label = 3236, .chars = 17, .max = 15, .button = "TesKodReh"}};
    Ctl<TKorMaskEdit> Tarih{UstGrp, "Tarih", {.label = 503, .chars = 10, .documentDay = true}};
    Ctl<TEdit> ResmiBelgeNo{UstGrp, "ResmiBelgeNo", {.label = 9755, .chars = 17, .max = 16}};
    Ctl<TRadioGroup> RdgYurtIci{UstGrp, "RdgYurtIci"};
    Ctl<TCheckBox> chbTeslimCariDegissin{UstGrp, "chbTeslimCariDegissin", {.msg = 3239}};
    Ctl<TCheckBox> chbTesCariDegismesin{UstGrp, "chbTesCariDegismesin", {.msg = 3127}};
    Ctl<TCheckBox> TeslimMik{UstGrp, "TeslimMik", {.msg = 3237, .click = ON(TeslimMikClick)}};
    Ctl<TCheckBox> cbEksiAktar{UstGrp, "cbEksiAktar", {.msg = 3091}};
    Ctl<TCheckBox> EskiSip{UstGrp, "EskiSip", {.msg = 3238}};
    Ctl<TCheckBox> ekalan{UstGrp, "ekalan", {.msg = 2053}};
    Ctl<TCheckBox> chbBForm{UstGrp, "chbBForm", {.text = "B Formu"}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TKorBitButton> TamamBtn{AltPnl, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TKorBitButton> IptalBtn{AltPnl, "IptalBtn", {.msg = 1029}};
    Own<TPopupMenu> pmnBagCari{this, "pmnBagCari"};
    MenuItem mnBagCariSecim{pmnBagCari, "mnBagCariSecim", {.text = "Bağlantı Cari Seçimi",
        .click = ON(mnBagCariSecimClick)}};
    MenuItem ErsaliyeCariSeimi1{pmnBagCari, "ErsaliyeCariSeimi1", {.text = "E-İrsaliye Cari Seçimi",
        .click = ON(ErsaliyeCariSeimi1Click)}};
    // clang-format on
private:
    // key_dialog.cpp
    void Arrange();
    void ArrangePickers();
    QString ProposedNumber();
    void FollowCustomerWithNumber();
    void ProposeOfficialNumber();
    void NumaraChange(TComponent*);
    void NumaraExit(TComponent*);
    void CariKodExit(TComponent*);
    void TeslimMikClick(TComponent*) { cbEksiAktar->SetEnabled(TeslimMik->Checked()); }
    void mnBagCariSecimClick(TComponent*);
    void ErsaliyeCariSeimi1Click(TComponent*);
    void TamamBtnClick(TComponent*);
    void TakeContract();
    QString ChosenOfficial() const;
    QString ChosenReceiver() const;  // another delivery customer; empty: none is wanted
    QString NameOfAccount() const;   // of what stands in the field; empty: there is none
    bool AskForPapers(TKeyChange& change);
    bool Change();
    bool Copy();

    // key_checks.cpp. False: the user knows why not, and stands in the field
    bool Allowed();
    bool NumberIsFree();
    bool SeriesFits();
    bool ProformaSeriesFits();
    bool SeriesHasNoGap();
    bool CustomerIsUsable();
    bool TaxpayerStays(bool ask);
    bool CurrencyFits();
    bool DeliveryFits();
    bool Refuse(TWinControl* field, const QString& text);
    bool HasEInvoice() const;

    bool IsSlip() const { return ::IsSlip(fat.FAltFat); }
    bool MakesDocument() const { return operation >= fiKopyala; }
    bool IsSale() const { return operation >= fiSatFat; }
    TCariMas Customer() const;
    QDateTime Date() const;  // of the document that results

    TGnlFat& fat;
    const TGnlFatIslem operation;
    const TAltFat kind;                        // of the document that results
    const std::shared_ptr<const PARAM> prm;    // of that kind
    QString proposedNumber, proposedOfficial;  // until the user types his own, it follows number and customer
    QString contractOf;                        // the customer for whom Bagno was asked
    std::optional<int> Bagno;                  // the contract that was chosen
    Own<TXQuery> Query{this, "Query"};
};
