// Parts that give handlers to fields of the line editor, and keep no state.
#pragma once
#include "module/invoice/form/form_part.h"
#include "module/invoice/form/lines/edited_row.h"
// Declared only: the class below returns it or takes it by reference, and an incomplete type is
// enough for that.
struct TListPrice;

// Base of the parts below. A part reads and writes the line through row and form, so that parts
// see each other's changes at once and have nothing of their own to keep in step.
class TEditorFields : public TFormPart {
protected:
    using TFormPart::TFormPart;
    // The focus also passes the fields while there is no line.
    bool HasLine() const { return form.KalemQ->State() >= dsEdit && !form.FGnlKalem.STra_KOD.isEmpty(); }
    // Without a line the order check is not even asked, so an exit handler can start with this
    // alone.
    bool LeftForward(const TWinControl* field) const { return HasLine() && form.ControlOrderCheck(field); }
    // The result is dereferenced after a static cast: the name must be that of a picker button on
    // this form.
    TRehberBtn& Picker(const char* name) const { return *static_cast<TRehberBtn*>(form.FindComponent(name)); }
    void PickInto(TWinControl* field, const char* column, const TPickerRequest& request) const
    {
        // Field and query are tested after the picker has closed, just before the write. Closing
        // it without a choice leaves the column as it was.
        if (const auto chosen = ShowTablePicker(request); chosen && field->Enabled() && form.KalemQ->Active())
            row.Set(column, chosen->Key());
    }

    // Made from the form's query when the part is built, so KalemQ must exist by then.
    const TEditedRow row{*form.KalemQ};
};

class TFreeGoodsFields : public TEditorFields {  // free_goods.cpp
public:
    // The handlers are bound to this object, which therefore has to live as long as the fields can
    // call them.
    explicit TFreeGoodsFields(TGnlFatFrm& entry);
private:
    // Serves both fields of free goods, the one in units and the one in parcels, and takes the
    // field from its argument.
    void MalfazlasiEnter(TComponent*);
    void MalfazlasiExit(TComponent*);
    void KoliMalFazlasiExit(TComponent*);
    void KonVerOranExit(TComponent*);
    // False sends the user back to the field, before the balance is looked at.
    bool CoversDelivered();
    void WarnOfNegativeBalance();
};

class TUnitFields : public TEditorFields {  // units.cpp
public:
    explicit TUnitFields(TGnlFatFrm& entry);
private:
    void FarkliBirimEnter(TComponent*);
    void FarkliBirimRehBtnClick(TComponent*);
    void FiyatBirimiChange(TComponent*);
    void EkAlan1Enter(TComponent*);
    void EkAlan1Exit(TComponent*);
    void EkAlan2Exit(TComponent*);
    void EkAlan2RhbClick(TComponent*);
    QString UnitTableKey() const;
    bool HasDimensions() const;
    QString DefaultDimensions();
    void CheckVolumeDimensions();
    bool IsUkraineInvoiceMode() const;
};

class TCurrencyChange : public TEditorFields {  // currency_change.cpp
public:
    explicit TCurrencyChange(TGnlFatFrm& entry);
private:
    void DovTipEnter(TComponent*);
    void DovTipExit(TComponent*);
    void PricesAtRenewedRate();
    bool AcceptCurrency(int currency);

    void TakeForeign(int currency);
    void TakeAnother(int currency);
    TListPrice BindingPrice();
    TListPrice KeptPrice(const TListPrice& binding, bool isListed);
    bool HasLiraAlone() const;
    void NeedRateForLira();

    void GoToLira();
    void SkipForeignFields();
    void TakePriceOfKindInLira();
    void ReturnToLira();
    void OfferInLira(const TListPrice& foreign);
    void NoteLeftPrice(const TListPrice& foreign, bool saidInLira);
};

class TLinePartyFields : public TEditorFields {  // line_parties.cpp
public:
    explicit TLinePartyFields(TGnlFatFrm& entry);
private:
    void saticikoduEnter(TComponent*);
    void saticikoduExit(TComponent*);
    void kaplamaExit(TComponent*);
    void KunyeNoExit(TComponent*);
    void MalSahibiExit(TComponent*);
    void MalSahibiTCKNExit(TComponent*);
    void DiibNoExit(TComponent*);
    void aliciDIIBNoExit(TComponent*);
    void chkMusSevkExit(TComponent*);
    void SubeKoduExit(TComponent*);
    void SubeKoduRehBtnClick(TComponent*);
    void STRATESCARIExit(TComponent*);
    void STRATesCariRehbtnClick(TComponent*);
    void YuklemeTarExit(TComponent*);
    void Kesin_PlanExit(TComponent*);
    void ProjeRehBtnClick(TComponent*);
    void Refuse(TWinControl* field, const QString& why);
};
