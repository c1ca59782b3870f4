// Reports of single lines, chosen by ranges of codes: orders with their deliveries (31), waybills that were invoiced
// (52) and those that were not (156).
#pragma once
#include "module/conditions/dialogs/variant_restriction.h"
#include "module/reports/engine/orders/waybill_lines.h"
#include "module/reports/screens/accounts/list_forms.h"
#include "module/reports/screens/orders/order_report.h"
#include "module/ui/controls/range_fields.h"

// Base of the forms that choose lines by ranges. The first tab holds the kind of document, the
// days and the main codes, the second the codes of the stock card and the variants. Derived forms
// add their controls to these groups and read everything in their own RaporBtn1Click.
class TLineRangesForm : public TOnePageReportForm {
public:
    // clang-format off
    Ctl<TGroupBox> SecenekGrp{TabSheet1, "SecenekGrp", {.msg = 27571}};
    // The handler is virtual, so a change reaches the override of the derived form; the base
    // itself does nothing.
    Ctl<TComboBox> belge_tipi{SecenekGrp, "belge_tipi", {.label = 1112, .chars = 24, .change = ON(belge_tipiChange)}};
    Ctl<TKorMaskEdit> Tarih__1{SecenekGrp, "Tarih__1", {.label = 503, .chars = 12}};
    Ctl<TKorMaskEdit> tarih__2{SecenekGrp, "tarih__2", {.chars = 12}};
    Ctl<TKorEdit> cari_kodu__1{SecenekGrp, "cari_kodu__1", {.label = 943, .chars = 17, .max = 15,
        .button = "xreh_cari_kodu_1", .lookup = &ReportCustomers}};
    Ctl<TKorEdit> cari_kodu__2{SecenekGrp, "cari_kodu__2", {.chars = 17, .max = 15,
        .button = "xreh_cari_kodu_2", .lookup = &ReportCustomers}};
    Ctl<TKorEdit> stok_kodu__1{SecenekGrp, "stok_kodu__1", {.label = 500, .chars = 17, .max = 35,
        .button = "xReh_stok_kodu_1", .lookup = &ReportStocks}};
    Ctl<TKorEdit> Stok_kodu__2{SecenekGrp, "Stok_kodu__2", {.chars = 17, .max = 35,
        .button = "xReh_stok_kodu_2", .lookup = &ReportStocks}};
    // The constructor places it directly behind TabSheet1.
    Ctl<TTabSheet> TabSheet2{OnSorguPCont, "TabSheet2", {.msg = 28507}};
    Ctl<TGroupBox> StokKartiGrp{TabSheet2, "StokKartiGrp", {.msg = 28508}};
    // This pair and the three below it are read together by CardRanges, so a new range of the
    // stock card belongs there as well.
    Ctl<TKorEdit> Satici_kodu__1{StokKartiGrp, "Satici_kodu__1", {.label = 28509, .chars = 17, .max = 15,
        .button = "xReh_Sat_Kod_1", .lookup = &ReportCustomers}};
    Ctl<TKorEdit> satici_kodu__2{StokKartiGrp, "satici_kodu__2", {.chars = 17, .max = 15,
        .button = "Xreh_sat_kod_2", .lookup = &ReportCustomers}};
    Ctl<TKorEdit> stok_grup_kodu__1{StokKartiGrp, "stok_grup_kodu__1", {.label = 28510, .chars = 17, .max = 15}};
    Ctl<TKorEdit> stok_grup_kodu__2{StokKartiGrp, "stok_grup_kodu__2", {.chars = 17, .max = 15}};
    Ctl<TKorEdit> Stok_kod1__1{StokKartiGrp, "Stok_kod1__1", {.label = 28511, .chars = 17, .max = 15}};
    Ctl<TKorEdit> Stok_kod1__2{StokKartiGrp, "Stok_kod1__2", {.chars = 17, .max = 15}};
    Ctl<TKorEdit> stok_kod2__1{StokKartiGrp, "stok_kod2__1", {.label = 28512, .chars = 17, .max = 15}};
    Ctl<TKorEdit> stok_kod2__2{StokKartiGrp, "stok_kod2__2", {.chars = 17, .max = 15}};
    Ctl<TFrYapKodSorgula> FrYapKod{TabSheet2, "FrYapKod"};
    // clang-format on
protected:
    TLineRangesForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId, TFatSip mode);
    void FormCreate(TComponent* sender) override;
    // FormCreate calls it once too, so an override must cope with the initial state and not just
    // with a change by the user.
    virtual void belge_tipiChange(TComponent*) {}
    // Index 0 is sales, and so is -1, when nothing is chosen.
    bool Sales() const { return belge_tipi->ItemIndex() <= 0; }
    TStockCardRanges CardRanges() const;
    static QDateTime DayOf(const TKorMaskEdit& edit);  // raises when there is none
    // Sets the first and the last day of the current year, as LocalizationConvert reckons it, and
    // the edit mask of both fields. Static, so it serves any pair, such as the delivery days of a
    // derived form.
    static void SpanThisYear(TKorMaskEdit& first, TKorMaskEdit& last);
    // The end of the range takes its beginning when it is entered empty.
    void JoinRange(TKorEdit& first, TKorEdit& last);
    // The button must be a TRehberBtn with its LUCustomEdit set: the cast is unchecked, and the
    // picked key is written through that pointer.
    static void PickInto(TComponent* button, const TPickerRequest& request);
private:
    // One handler serves the joined pairs and tells them apart by the field that was entered.
    void RangeEndEnter(TComponent* edit);
    // The fields are only borrowed; they are controls of the same form. The copy has to be kept
    // for each pair, since several pairs share the handler.
    struct TRange {
        TKorEdit *first, *last;
        QString copy;  // what the last got of the first
    };
    std::vector<TRange> ranges;
};

// The form for order lines with their deliveries. It adds a third tab for what is printed, and
// some of its controls depend on others: the kind of order enables the delivery customers, and the
// state of the order enables the approval.
class TTeslim_Baglantili_siparis_Rap : public TLineRangesForm {
    // Static, because the initialisers of the fields below take their addresses.
    static const TPickerDef Depots, Projects;
public:
    explicit TTeslim_Baglantili_siparis_Rap(TComponent* owner);
    // clang-format off
    Ctl<TNumberRangeEdit> siparis_nosu__1{SecenekGrp, "siparis_nosu__1", {.label = 28524, .chars = 17}};
    // Both buttons share one handler. Which field receives the number depends on the LUCustomEdit
    // that the constructor gives each button.
    Ctl<TRehberBtn> xReh_Sip_Kod_1{SecenekGrp, "xReh_Sip_Kod_1", {.click = ON(xReh_Sip_KodClick)}};
    Ctl<TNumberRangeEdit> Siparis_nosu__2{SecenekGrp, "Siparis_nosu__2", {.chars = 17}};
    Ctl<TRehberBtn> xReh_Sip_Kod_2{SecenekGrp, "xReh_Sip_Kod_2", {.click = ON(xReh_Sip_KodClick)}};
    // Unlike Tarih__1 and tarih__2, these days are not passed through DayOf, so leaving them empty
    // raises no warning.
    Ctl<TKorMaskEdit> testar__1{SecenekGrp, "testar__1", {.label = 519, .chars = 12}};
    Ctl<TKorMaskEdit> testar__2{SecenekGrp, "testar__2", {.chars = 12}};
    // Read with toInt(), so an empty or non-numeric text becomes depot 0.
    Ctl<TKorEdit> Depokodu__1{SecenekGrp, "Depokodu__1", {.label = 508, .chars = 7, .max = 5,
        .button = "RehberBtn1", .lookup = &Depots}};
    Ctl<TKorEdit> depokodu__2{SecenekGrp, "depokodu__2", {.chars = 7, .max = 5,
        .button = "RehberBtn2", .lookup = &Depots}};
    // The constructor enables these fields and their buttons by name, and only where
    // ProjeUygulamasiVar is 'E'. A new name here must be repeated there.
    Ctl<TKorEdit> projekod1__1{SecenekGrp, "projekod1__1", {.label = 27576, .chars = 17, .max = 15,
        .button = "ProjeRehberi1", .lookup = &Projects}};
    Ctl<TKorEdit> projekod1__2{SecenekGrp, "projekod1__2", {.chars = 17, .max = 15,
        .button = "ProjeRehberi2", .lookup = &Projects}};
    Ctl<TComboBox> xtipi{SecenekGrp, "xtipi", {.label = 530, .chars = 17, .change = ON(xtipiChange)}};
    // Disabled and set back to Any while xtipi stands on closed orders.
    Ctl<TComboBox> xOnay{SecenekGrp, "xOnay", {.label = 28513, .chars = 17}};
    Ctl<TComboBox> xKesinPlan{SecenekGrp, "xKesinPlan", {.label = 28514, .chars = 17}};
    Ctl<TKorEdit> Uretici_kodu__1{StokKartiGrp, "Uretici_kodu__1", {.label = 861, .chars = 17, .max = 35}};
    Ctl<TKorEdit> Uretici_kodu__2{StokKartiGrp, "Uretici_kodu__2", {.chars = 17, .max = 35}};
    Ctl<TGroupBox> TeslimatGrp{TabSheet2, "TeslimatGrp", {.msg = 28514}};
    // Enabled by belge_tipiChange only if the chosen kind of order has the field
    // FARKLI_TESLIM_YERI on its own side.
    Ctl<TKorEdit> tescarikod__1{TeslimatGrp, "tescarikod__1", {.label = 28506, .chars = 17, .max = 15,
        .button = "tescarireh1", .lookup = &ReportCustomers}};
    Ctl<TKorEdit> tescarikod__2{TeslimatGrp, "tescarikod__2", {.chars = 17, .max = 15,
        .button = "tescarireh2", .lookup = &ReportCustomers}};
    // This pair and the next three are numbers, not codes: both ends are read with AsFloat into a
    // TNumberRange.
    Ctl<TKorEdit> Siparis_Miktari__1{TeslimatGrp, "Siparis_Miktari__1", {.label = 28515, .chars = 17, .nds = ndstMiktar}};
    Ctl<TKorEdit> Siparis_Miktari__2{TeslimatGrp, "Siparis_Miktari__2", {.chars = 17, .nds = ndstMiktar}};
    Ctl<TKorEdit> Teslim_miktari__1{TeslimatGrp, "Teslim_miktari__1", {.label = 28516, .chars = 17, .nds = ndstMiktar}};
    Ctl<TKorEdit> Teslim_miktari__2{TeslimatGrp, "Teslim_miktari__2", {.chars = 17, .nds = ndstMiktar}};
    Ctl<TKorEdit> Bakiye_Miktari__1{TeslimatGrp, "Bakiye_Miktari__1", {.label = 1188, .chars = 17, .nds = ndstMiktar}};
    Ctl<TKorEdit> Bakiye_Miktari__2{TeslimatGrp, "Bakiye_Miktari__2", {.chars = 17, .nds = ndstMiktar}};
    Ctl<TKorEdit> Bakiye_tutari__1{TeslimatGrp, "Bakiye_tutari__1", {.label = 1227, .chars = 17, .nds = ndstTutar}};
    Ctl<TKorEdit> Bakiye_tutari__2{TeslimatGrp, "Bakiye_tutari__2", {.chars = 17, .nds = ndstTutar}};
    Ctl<TTabSheet> TabSheet3{OnSorguPCont, "TabSheet3", {.msg = 28517}};
    Ctl<TGroupBox> BasimGrp{TabSheet3, "BasimGrp", {.msg = 28517}};
    // Starts checked. Without it the columns of amounts are left out, but the quantities stay.
    Ctl<TCheckBox> chk_tutar_Basilsin{BasimGrp, "chk_tutar_Basilsin", {.msg = 28518}};
    Ctl<TCheckBox> chbIskontoDusulsun{BasimGrp, "chbIskontoDusulsun", {.msg = 28519}};
    Ctl<TCheckBox> chk_doviz_basilsin{BasimGrp, "chk_doviz_basilsin", {.msg = 3146}};
    // Goes into the line options, unlike most boxes of this group, which are options of the linked
    // deliveries.
    Ctl<TCheckBox> chbFarkVerenler{BasimGrp, "chbFarkVerenler", {.msg = 1237}};
    // Shows or hides the columns of the agreed and the promised date. The range of testar__1 and
    // testar__2 is passed on either way.
    Ctl<TCheckBox> siparistestar{BasimGrp, "siparistestar", {.msg = 28504}};
    Ctl<TCheckBox> TesCariBas{BasimGrp, "TesCariBas", {.msg = 3147}};
    Ctl<TCheckBox> chkUreticiKodu{BasimGrp, "chkUreticiKodu", {.msg = 28520}};
    Ctl<TCheckBox> chkDatKayitlariTeslim{BasimGrp, "chkDatKayitlariTeslim", {.msg = 28502}};
    Ctl<TRadioGroup> olcu_birimi{TabSheet3, "olcu_birimi", {.msg = 522}};
    // clang-format on
protected:
    void belge_tipiChange(TComponent*) override;
    void RaporBtn1Click(TComponent*) override;
private:
    // The handlers ask it too, for the state or kind chosen at that moment, so it must work before
    // the other fields are filled.
    TOrderLineOptions LineOptions() const;
    void xtipiChange(TComponent*);
    void xReh_Sip_KodClick(TComponent* button);
};

// Common part of the two waybill forms. The derived class says by its constructor argument which
// of the two it is, and adds its own boxes to BasimGrp.
class TWaybillLinesForm : public TLineRangesForm {
public:
    // clang-format off
    Ctl<TNumberRangeEdit> irsaliye_nosu__1{SecenekGrp, "irsaliye_nosu__1", {.label = 28525, .chars = 17}};
    Ctl<TRehberBtn> RehBtnIrs1{SecenekGrp, "RehBtnIrs1", {.click = ON(RehBtnIrs1Click)}};
    Ctl<TNumberRangeEdit> irsaliye_nosu__2{SecenekGrp, "irsaliye_nosu__2", {.chars = 17}};
    // Uses the handler of the first button as well, so that handler has to go by its argument and
    // not by a fixed field.
    Ctl<TRehberBtn> RehBtnIrs2{SecenekGrp, "RehBtnIrs2", {.click = ON(RehBtnIrs1Click)}};
    Ctl<TGroupBox> BasimGrp{TabSheet1, "BasimGrp", {.msg = 28517}};
    Ctl<TCheckBox> icmal_l{BasimGrp, "icmal_l", {.msg = 28521}};
    // clang-format on
protected:
    TWaybillLinesForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId, bool invoiced);
    // Returned by value, so a derived form can complete the options before it passes them to Run.
    TWaybillLineOptions Options() const;
    void Run(const TWaybillLineOptions& options);
private:
    void RehBtnIrs1Click(TComponent* button);
    // Const, so one form object cannot switch between the two reports.
    const bool invoiced;
};

// Adds two further ranges of invoice numbers: one in number fields, the other in text fields of at
// most 16 characters with an exit handler of their own.
class TFaturalanmisIrsRaporu : public TWaybillLinesForm {
public:
    explicit TFaturalanmisIrsRaporu(TComponent* owner);
    // clang-format off
    Ctl<TNumberRangeEdit> fatura_nosu__1{SecenekGrp, "fatura_nosu__1", {.label = 28526, .chars = 17}};
    Ctl<TRehberBtn> RehBtnFat1{SecenekGrp, "RehBtnFat1", {.click = ON(RehBtnFat1Click)}};
    Ctl<TNumberRangeEdit> fatura_nosu__2{SecenekGrp, "fatura_nosu__2", {.chars = 17}};
    Ctl<TRehberBtn> RehBtnFat2{SecenekGrp, "RehBtnFat2", {.click = ON(RehBtnFat1Click)}};
    Ctl<TKorEdit> Resmifatra_nosu__1{SecenekGrp, "Resmifatra_nosu__1", {.label = -5229, .chars = 17, .max = 16,
        .exit = ON(ResmifatraExit)}};
    Ctl<TRehberBtn> RehBtnResmiFat1{SecenekGrp, "RehBtnResmiFat1", {.click = ON(RehBtnResmiFat1Click)}};
    Ctl<TKorEdit> Resmifatra_nosu__2{SecenekGrp, "Resmifatra_nosu__2", {.chars = 17, .max = 16,
        .exit = ON(ResmifatraExit)}};
    Ctl<TRehberBtn> RehBtnResmiFat2{SecenekGrp, "RehBtnResmiFat2", {.click = ON(RehBtnResmiFat1Click)}};
    Ctl<TCheckBox> cbFaturayaGoreGrupla{BasimGrp, "cbFaturayaGoreGrupla", {.msg = 28522}};
    // clang-format on
protected:
    void RaporBtn1Click(TComponent*) override;
private:
    void RehBtnFat1Click(TComponent* button);
    void RehBtnResmiFat1Click(TComponent* button);
    void ResmifatraExit(TComponent* edit);
};

// Overrides belge_tipiChange, which therefore also runs once when the form is created.
class TFaturalanmamisIrsaliyeler : public TWaybillLinesForm {
public:
    explicit TFaturalanmamisIrsaliyeler(TComponent* owner);
    Ctl<TCheckBox> chkFaturalasmayacak{BasimGrp, "chkFaturalasmayacak", {.msg = 28523}};
protected:
    void belge_tipiChange(TComponent*) override;
    void RaporBtn1Click(TComponent*) override;
};
