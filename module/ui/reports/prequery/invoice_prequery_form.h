// The pre-query of the invoice, waybill and order reports: a first page with the restrictions that all of them offer,
// and a second one, TabSheet1, for the report's own options.
#pragma once
#include "module/ui/controls/range_fields.h"
#include "module/ui/reports/prequery/invoice_options.h"
#include "module/ui/reports/prequery/prequery_form.h"

// Which header a report lists: FATANA, SIPANA, FATANA again. With fsNone the report names its fields itself.
enum TFatSip : char { fsNone = 0, fsInvoices = 'F', fsOrders = 'S', fsWarehouse = 'A' };

QStringList FillInvoiceFieldCaptions();  // of the first 36 columns of FATANA

class TFaturaRap_OnSorguForm : public TOnSorguForm {
public:
    TFaturaRap_OnSorguForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId, TFatSip mode);
    const TFatSip FatSip;

    TFaturaRaporSecenekleri Secenekler() const;  // raises when a date is missing
    virtual void KolayKisitlar();                // the first page becomes Data.quickRows
    // What a report button begins with: quick restrictions, a new result form, the hand-over.
    TRaporForm& NewRaporForm();
    // User-defined fields, offered for restrictions; module/reports/engine/report_query.h joins their tables.
    void OfferCustomerFields();
    void OfferDocumentFields();
    void ClearFilters() { ClearRestrictionData(); }
protected:
    virtual QChar KindCode() const;  // of the chosen document kind
    void PadDocumentNumber(TKorEdit& edit);
    void AddQuickRow(const QString& column, TRestrictionOperator op, const QStringList& values);
    void FormCreate(TComponent* sender) override;
    virtual void xBelgeTipiChange(TComponent*) {}  // also after a change of Tipi
    void UpdateControlStates() override;
    bool RangesFollowFirst = false;     // leaving the first number or customer fills the second
    bool CustomerFollowsFirst = false;  // which also takes the place of another one
private:
    QChar WarehouseMark() const;
    bool OffersOrders() const { return KindCode() == '6' || KindCode() == '7'; }
    void xBelge_noExit(TComponent* edit);
    void xResmiBelge_noExit(TComponent* edit);
    void xCari_kodu__1Exit(TComponent*);
    void projekod__1Exit(TComponent*);
    void xBelge_NoClick(TComponent* button);
    void xResmiBelge_NoClick(TComponent* button);
    static const TPickerDef Customers, Groups, Codes1, Codes2, Projects;
    TRangeBegin number, officialNumber, customer, project;
public:
    // clang-format off
    Ctl<TTabSheet> GenelKisit0{OnSorguPCont, "GenelKisit0", {.msg = 27570}};
    Ctl<TGroupBox> BelgeGrp{GenelKisit0, "BelgeGrp", {.msg = 27571}};
    Ctl<TComboBox> xBelgeTipi{BelgeGrp, "xBelgeTipi", {.label = 1112, .chars = 24, .change = ON(xBelgeTipiChange)}};
    Ctl<TComboBox> Tipi{BelgeGrp, "Tipi", {.label = 1116, .chars = 24, .change = ON(xBelgeTipiChange)}};
    Ctl<TKorMaskEdit> xTrh__1{BelgeGrp, "xTrh__1", {.label = 27572, .chars = 12}};
    Ctl<TKorMaskEdit> xTrh__2{BelgeGrp, "xTrh__2", {.chars = 12}};
    Ctl<TKorEdit> xBelge_no__1{BelgeGrp, "xBelge_no__1", {.label = 27573, .chars = 17, .max = 16,
        .exit = ON(xBelge_noExit)}};
    Ctl<TRehberBtn> xBelge_No_1{BelgeGrp, "xBelge_No_1", {.click = ON(xBelge_NoClick)}};
    Ctl<TKorEdit> xBelge_no__2{BelgeGrp, "xBelge_no__2", {.chars = 17, .max = 16, .exit = ON(xBelge_noExit)}};
    Ctl<TRehberBtn> xBelge_No_2{BelgeGrp, "xBelge_No_2", {.click = ON(xBelge_NoClick)}};
    Ctl<TKorEdit> xResmiBelge_no__1{BelgeGrp, "xResmiBelge_no__1", {.label = 27574, .chars = 17, .max = 16,
        .exit = ON(xResmiBelge_noExit)}};
    Ctl<TRehberBtn> xResmiBelge_No_1{BelgeGrp, "xResmiBelge_No_1", {.click = ON(xResmiBelge_NoClick)}};
    Ctl<TKorEdit> xResmiBelge_no__2{BelgeGrp, "xResmiBelge_no__2", {.chars = 17, .max = 16,
        .exit = ON(xResmiBelge_noExit)}};
    Ctl<TRehberBtn> xResmiBelge_No_2{BelgeGrp, "xResmiBelge_No_2", {.click = ON(xResmiBelge_NoClick)}};
    Ctl<TKorEdit> xCari_kodu__1{BelgeGrp, "xCari_kodu__1", {.label = 27575, .chars = 17, .max = 15,
        .button = "xReh_Cari_1", .lookup = &Customers, .exit = ON(xCari_kodu__1Exit)}};
    Ctl<TKorEdit> xCari_kodu__2{BelgeGrp, "xCari_kodu__2", {.chars = 17, .max = 15, .button = "xReh_Cari_2",
        .lookup = &Customers}};
    Ctl<TKorEdit> projekod__1{BelgeGrp, "projekod__1", {.label = 27576, .chars = 17, .max = 15,
        .button = "projekoduRehberBtn1", .lookup = &Projects, .exit = ON(projekod__1Exit)}};
    Ctl<TKorEdit> projekod__2{BelgeGrp, "projekod__2", {.chars = 17, .max = 15, .button = "projekoduRehberBtn2",
        .lookup = &Projects}};
    Ctl<TKorEdit> xCari_group{BelgeGrp, "xCari_group", {.label = 1123, .chars = 17, .max = 15, .button = "GrupReh",
        .lookup = &Groups}};
    Ctl<TKorEdit> xKod1{BelgeGrp, "xKod1", {.label = 1117, .chars = 17, .max = 8, .button = "Kod1Reh",
        .lookup = &Codes1}};
    Ctl<TKorEdit> xkod2{BelgeGrp, "xkod2", {.label = 1118, .chars = 17, .max = 15, .button = "kod2Reh",
        .lookup = &Codes2}};
    Ctl<TCheckBox> chk_subeler_dahil{BelgeGrp, "chk_subeler_dahil", {.msg = 1262}};
    Ctl<TCheckBox> chk_ResmiBelgeGosterilsin{BelgeGrp, "chk_ResmiBelgeGosterilsin", {.msg = 27577}};
    Ctl<TTabSheet> TabSheet1{OnSorguPCont, "TabSheet1", {.msg = 27578}};  // shown when a report puts something on it
    // clang-format on
};
