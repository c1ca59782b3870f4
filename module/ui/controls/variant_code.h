// The variant code of a stock line: open only for stocks that have variants, checked against their codes, with its
// description.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/variant_choice.h"
#include "platform/ui/form.h"

class TDBEsnekYap : public TFrame {
public:
    explicit TDBEsnekYap(TComponent* owner, const char* name = "");
    // clang-format off
    // Where the company sells assortments, a line names one of them or a variant.
    Ctl<TKorSpeedButton> sbYapKodSec{this, "sbYapKodSec", {.msg = -2217, .click = ON(sbYapKodSecClick)}};
    Ctl<TKorSpeedButton> sbAsortiSec{this, "sbAsortiSec", {.click = ON(sbYapKodSecClick)}};
    Ctl<TDBKEdit> dbeYapKod{this, "dbeYapKod", {.label = -1878, .max = 15, .button = "rbYapKodlari",
        .exit = ON(dbeYapKodExit)}};
    Ctl<TEdit> edYapKodAcik{this, "edYapKodAcik", {.label = -1879}};
    Ctl<TKorEdit> neAsortiKod{this, "neAsortiKod", {.label = -5951, .max = 35, .button = "rbAsorti",
        .enter = ON(neAsortiKodEnter), .exit = ON(neAsortiKodExit)}};
    Ctl<TEdit> neAsortiAck{this, "neAsortiAck", {.label = -5950}};
    Ctl<TKorSpeedButton> sbAsortiComb{this, "sbAsortiComb", {.msg = -2248, .click = ON(sbAsortiCombClick)}};
    Ctl<TKorSpeedButton> sbWizard{this, "sbWizard", {.msg = -2247, .click = ON(sbWizardClick)}};
    Ctl<TKorSpeedButton> sbCombination{this, "sbCombination", {.msg = -2248, .click = ON(sbCombinationClick)}};
    Ctl<TKorSpeedButton> sbYapKodDetay{this, "sbYapKodDetay", {.msg = -9450, .click = ON(sbYapKodDetayClick)}};
    // clang-format on

    void Declare(const TDef& def) override;  // source and field are those of the code
    void Loaded() override;
    // whose text is the stock code; leaving it opens or closes the frame, unless the form calls Refresh itself
    void SetStokKoduCtrl(TWinControl* edit, bool follow = true);
    QString GetYapKod() const;  // empty while the frame is hidden or closed
    void SetYapKod(const QString& code);
    void SetAsortiKod(const QString& code);  // as if it were typed, where the company sells assortments
    bool StokKoduYapMi() const;              // the stock has variants
    bool CheckYapKod();                      // the code is one of the stock's, or of all stocks
    bool CheckFamilyKod() const { return AcceptFamilyKod || dbeYapKod->Text().trimmed() != FamilyCode; }
    QString DBYapKod(const QString& field = {}) const;  // a condition for the code
    TWinControl* Entry() const;                         // the edit that is shown
    void Refresh();                                     // another row: description and state

    // Several variants at once: the new row of the bound query becomes one row a variant when it is posted. Without the
    // field of the quantity the button does nothing. A form that makes its lines itself switches the attachment off and
    // takes KombKalemler.
    QString MiktarDataField;
    bool AttachOnBeforePost = true;
    std::vector<TKombinasyonKalemRec> KombKalemler;
    double KombMiktar() const;  // of all of them
    bool IsAsorti = false;
    // What the window is asked. OnBeforeCombination may add what the document knows; with its lines the window also
    // opens on a row that is being changed.
    TCombinationRequest Request;

    static constexpr const char* FamilyCode = "999999999999999";
    bool StokKoduKisitli = false;  // only codes made for the stock, and shared ones where the company shares codes
    bool AcceptFamilyKod = true;
    QString DepoKodu;
    TTableCondition RehberKisit;
    std::function<bool(const QString& stock)> KnownPlain;  // true spares the question: the stock has no variants
    TNotifyEvent OnBeforeCombination, OnBeforeWizard;
    TEvent<bool> OnAfterCombination, OnAfterWizard;  // done
protected:
    void ShowEntry(bool assortment);
private:
    void Open(bool on);
    void dbeYapKodChange(TComponent*) { sbYapKodDetay->SetEnabled(!GetYapKod().isEmpty()); }
    void sbYapKodDetayClick(TComponent*) { ShowVariantCodeDetail(GetYapKod()); }
    QString StockCode() const;
    TTableCondition CodesOfStock() const;
    void StockExit(TComponent* sender);
    QString CodeOf(const QString& typed) const;
    void dbeYapKodExit(TComponent*);
    void PickerClick(TComponent*);
    void sbWizardClick(TComponent*);
    void sbCombinationClick(TComponent*);
    void sbAsortiCombClick(TComponent*);
    void sbYapKodSecClick(TComponent* sender);
    void AssortmentPickerClick(TComponent*);
    void neAsortiKodEnter(TComponent*);
    void neAsortiKodExit(TComponent*);
    bool LeaveOtherFields();
    std::vector<TCmbFrmInputRec> InNewRow(const QString& assortment) const;
    void Combine(const QString& assortment);
    TXQuery* Query() const;
    void Attach();
    void QueryBeforePost(TXKorSet& set);
    void QueryAfterInsert(TXKorSet& set);
    void PostVariants(TXQuery& row);
    TXKorSet::Event itsBeforePost, itsAfterInsert;
    TRef<TWinControl> stock;
    bool assortmentChosen = false;  // by the two buttons
    TNotifyEvent itsExit;
};

class TEsnekYap : public TDBEsnekYap {  // beside a stock code that belongs to no query: one variant
public:
    explicit TEsnekYap(TComponent* owner, const char* name = "");
    void Loaded() override;
    void Clear() { SetYapKod({}); }
};
