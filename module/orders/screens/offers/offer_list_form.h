// What the conversions of requests and offers share: a page of filters, the open lines to tick, and a page for the
// documents that are to be made. The report button makes them.
#pragma once
#include "module/invoice/document/error_list.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/params/param_record.h"
#include "module/orders/engine/offers/offer_conversion.h"
#include "module/ui/reports/prequery/prequery_form.h"

// Shown, under its own program. With a number it begins with the lines of that request or offer; with the
// selection keys of lines, with these ticked.
TForm* OpenOfferConversion(
    TComponent* owner, TTekSipOlTip way, const QString& number = {}, const QStringList& selection = {});

class TfrmTekSipOlus : public TOnSorguForm {
public:
    TOpenOfferLines Lines;
    QSet<QString> FSelectionList;  // ticked when the list is filled next; also lines that its filters hide just now
protected:
    TfrmTekSipOlus(TComponent* owner, const char* name, TTekSipOlTip way, const QString& number);
    // Reads the page of the new documents. False: a field is wrong, and has the focus.
    virtual bool ReadRun(TOfferRun& run) = 0;
    virtual void Made(const std::vector<TOlusanBelge>&) {}
    virtual void ProposeNumber();
    bool Refuse(TWinControl* field, const QString& why = {});
    bool NumberIsFree(const QString& number, const QString& refusal);
    bool CodeExists(const TKorEdit& field, const char* statement);  // or the field is empty, or disabled
    void KeepUnknownCode(TKorEdit& field, const char* statement);   // as it is left
    void Enable(TKorEdit* field, const char* picker, bool enabled);
    TChosenOfferLines SeciliKayitlar() const;
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void OnSorguPContChange(TComponent* sender) override;
    void UpdateControlStates() override;
    bool ShowTagField() const override { return false; }
    virtual void BelgeNoExit(TComponent*);
    virtual void BelgeNoChange(TComponent*);
    static const TPickerDef Customers, Projects;
    const TTekSipOlTip Tip;
    const TOfferWay Way;
    const PARAM TargetPrm;
    TXQuery QTmp;
private:
    void ShapeList();
    void FillList();
    void RaporBtn1Click(TComponent*) override;
    void ShowMade(const std::vector<TOlusanBelge>& made);
    TAltFat KindOf(bool request) const;  // of the named request or offer
    void NumberExit(TComponent* edit);
    void PrjKoduExit(TComponent*);
    void PickNumber(TComponent* button);
    void BelgeNoEnter(TComponent*);
    void MarkAll(TComponent* button);
    void RowDblClick(TComponent*, int record, TGridCol* column);
    void FilterChanged(TComponent*);
    void RowLook(int record, const TGridCol*, TCellLook& look);
    const QString openedFor;
    TErrorWindow errorWindow{this};
    THataForm HataForm{&errorWindow};
public:
    // clang-format off
    Ctl<TTabSheet> TSOnSorgu{OnSorguPCont, "TSOnSorgu", {.msg = 32751}};
    Ctl<TKorEdit> TalepNo{TSOnSorgu, "TalepNo", {.label = 32754, .chars = 17, .max = 15, .exit = ON(NumberExit)}};
    Ctl<TRehberBtn> NRTalepNo{TSOnSorgu, "NRTalepNo", {.click = ON(PickNumber)}};
    Ctl<TKorMaskEdit> TalTarih{TSOnSorgu, "TalTarih", {.label = 32755, .chars = 12}};
    Ctl<TKorEdit> TeklifNo{TSOnSorgu, "TeklifNo", {.label = 32756, .chars = 17, .max = 15, .exit = ON(NumberExit)}};
    Ctl<TRehberBtn> NRTeklifNo{TSOnSorgu, "NRTeklifNo", {.click = ON(PickNumber)}};
    Ctl<TKorMaskEdit> TekTarih{TSOnSorgu, "TekTarih", {.label = 32757, .chars = 12}};
    Ctl<TKorEdit> TekCariKodu{TSOnSorgu, "TekCariKodu", {.label = 32758, .chars = 17, .max = 15,
        .button = "NRTekCariKodu", .lookup = &Customers}};
    Ctl<TCheckBox> StokKodSira{TSOnSorgu, "StokKodSira", {.msg = 32759}};
    Ctl<TCheckBox> chbMuhtelifCari{TSOnSorgu, "chbMuhtelifCari", {.msg = 32760}};

    Ctl<TTabSheet> TSGosterim{OnSorguPCont, "TSGosterim", {.msg = 32752}};
    Ctl<TKorvanCxGrid> cxgGosterim{TSGosterim, "cxgGosterim", {.align = alClient}};
    Ctl<TPanel> pnlSecim{TSGosterim, "pnlSecim", {.align = alBottom}};
    Ctl<TButton> btnHepsi{pnlSecim, "btnHepsi", {.msg = 32761, .click = ON(MarkAll)}};
    Ctl<TButton> btnHicbiri{pnlSecim, "btnHicbiri", {.msg = 32762, .click = ON(MarkAll)}};

    Ctl<TTabSheet> tsOlusBelge{OnSorguPCont, "tsOlusBelge", {.msg = 32753}};
    Ctl<TGroupBox> BelgeGrp{tsOlusBelge, "BelgeGrp", {.msg = 32753}};
    Ctl<TKorEdit> BelgeNo{BelgeGrp, "BelgeNo", {.label = 32763, .chars = 17, .max = 15, .enter = ON(BelgeNoEnter),
        .exit = ON(BelgeNoExit), .change = ON(BelgeNoChange)}};
    Ctl<TKorMaskEdit> BelgeTarih{BelgeGrp, "BelgeTarih", {.label = 503, .chars = 12, .documentDay = true}};
    Ctl<TKorMaskEdit> TesTarih{BelgeGrp, "TesTarih", {.label = 519, .chars = 12}};
    Ctl<TKorEdit> PrjKodu{BelgeGrp, "PrjKodu", {.label = 1588, .chars = 17, .max = 15, .button = "NRPrjKodu",
        .lookup = &Projects, .exit = ON(PrjKoduExit)}};
    Ctl<TGroupBox> SecenekGrp{tsOlusBelge, "SecenekGrp", {.msg = 32764}};
    Ctl<TCheckBox> cbProjeKirilim{SecenekGrp, "cbProjeKirilim", {.msg = 32765}};
    Ctl<TCheckBox> cbTalepKapat{SecenekGrp, "cbTalepKapat", {.msg = 32767}};
    // clang-format on
};
