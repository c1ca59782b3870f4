// Waybills, invoices and transfers from loading orders (61): a filter, the lines that wait, and what their documents
// are to be.
#pragma once
#include "module/dispatch/engine/documents/loading_run.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/list.h"

// Takes loading orders through two pages: the first holds the filters, the second the lines found
// and the fields that say what documents to make of them. FillList fills the list, Marked hands on
// the chosen lines, and RunOfFields checks the fields and packs them into one TLoadingRun. Both
// make buttons end in Run, which differs only in whether it is asked for e-invoices. FIslemBasladi
// and MarksChanged bracket the making, and the list and the proposed number are renewed afterwards
// if the form stays open or a run breaks off midway.
class TYukToIrsFrm : public TFormChild {
    // Static because the controls below keep the addresses of these definitions in their lookup
    // property.
    static const TPickerDef Loadings, Trucks, References, PaymentPlans, Warehouses;

public:
    explicit TYukToIrsFrm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TPageControl> YukToIrsPgCnt{this, "YukToIrsPgCnt", {.align = alClient}};
    Ctl<TTabSheet> OnSorguSheet{YukToIrsPgCnt, "OnSorguSheet", {.msg = 32513}};
    Ctl<TGroupBox> grpSorgu{OnSorguSheet, "grpSorgu", {.msg = 32514}};
    TDateRangeFields neTar{grpSorgu, "neTar", 27572};
    TCodeRangeFields neNo{grpSorgu, "neNo", {.label = 2238, .lookup = &Loadings, .padded = true}};
    TCodeRangeFields neCKod{grpSorgu, "neCKod", {.label = 943, .lookup = &cards::Customers}};
    TCodeRangeFields Kamyon{grpSorgu, "Kamyon", {.label = 2214, .lookup = &Trucks}};
    Ctl<TKorEdit> neKod1{grpSorgu, "neKod__1", {.label = 2524, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neKod2{grpSorgu, "neKod__2", {.label = 2525, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neAcik1{grpSorgu, "neAcik1", {.label = 917, .chars = 30, .max = 30}};
    Ctl<TKorEdit> neAcik2{grpSorgu, "neAcik2", {.label = 918, .chars = 30, .max = 30}};
    Ctl<TKorEdit> neAcik3{grpSorgu, "neAcik3", {.label = 919, .chars = 30, .max = 30}};
    Ctl<TKorBitButton> btnIleri{OnSorguSheet, "btnIleri", {.msg = 32515, .click = ON(btnIleriClick)}};

    Ctl<TTabSheet> YukEmirSheet{YukToIrsPgCnt, "YukEmirSheet", {.msg = 32516}};
    Ctl<TPanel> pnlBelge{YukEmirSheet, "pnlBelge", {.align = alTop}};
    Ctl<TGroupBox> pnlUst{pnlBelge, "pnlUst", {.msg = 32517}};
    // The order of its items matters: btnEfaturaClick selects item 1 by number and then calls
    // BelgeTipiChange itself.
    Ctl<TComboBox> BelgeTipi{pnlUst, "BelgeTipi", {.label = 1112, .chars = 17, .change = ON(BelgeTipiChange)}};
    Ctl<TKorEdit> IrsNo{pnlUst, "IrsNo", {.label = 1114, .chars = 17, .max = 15, .exit = ON(IrsNoExit),
        .change = ON(IrsNoChange)}};
    Ctl<TKorMaskEdit> IrsTar{pnlUst, "IrsTar", {.label = 503, .chars = 12, .documentDay = true, .exit = ON(IrsTarExit)}};
    // Counts only while enabled; otherwise RunOfFields posts on the date in IrsTar.
    Ctl<TKorMaskEdit> Enttar{pnlUst, "Enttar", {.label = 32518, .chars = 12, .documentDay = true}};
    Ctl<TKorEdit> ekAciklama{pnlUst, "ekAciklama", {.label = 731, .chars = 17, .max = 100}};
    Ctl<TKorEdit> konteynerno{pnlUst, "konteynerno", {.label = 32519, .chars = 17, .max = 100}};
    Ctl<TKorEdit> OdemeKodu{pnlUst, "OdemeKodu", {.label = 32520, .chars = 10, .max = 8, .button = "rbOdeme",
        .lookup = &PaymentPlans, .exit = ON(CodeExit)}};
    // Must be filled as well as known while enabled, unlike OdemeKodu, which only has to be known.
    // Disabled, it gives the run an empty reference.
    Ctl<TKorEdit> RefKod{pnlUst, "RefKod", {.label = 1343, .chars = 10, .max = 15, .button = "RehberBtn1",
        .lookup = &References, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> Refisim{pnlUst, "Refisim", {.chars = 14}};

    Ctl<TGroupBox> pnlOrta{pnlBelge, "pnlOrta", {.msg = 2485}};
    Ctl<TCheckBox> TransDepoSube{pnlOrta, "TransDepoSube", {.msg = 32521, .click = ON(TransDepoSubeClick)}};
    // RunOfFields reads the text of the chosen item with toInt, so items have to be bare numbers:
    // "3" gives branch 3, while "3 - North" would give 0.
    Ctl<TComboBox> GidDepo{pnlOrta, "GidDepo", {.label = 32522, .chars = 8, .change = ON(GidDepoChange)}};
    // The target warehouse of an afDepo run, where it is not required. An afLokalDepo run reads
    // girisdepokodu instead, under the same label.
    Ctl<TKorEdit> edtdepo{pnlOrta, "edtdepo", {.label = 32523, .chars = 8, .max = 7, .button = "RhbDepo",
        .lookup = &Warehouses, .exit = ON(CodeExit)}};
    // The target warehouse of an afLokalDepo run, and required there.
    Ctl<TKorEdit> girisdepokodu{pnlOrta, "girisdepokodu", {.label = 32523, .chars = 8, .max = 7, .button = "rbGirisDepo",
        .lookup = &Warehouses, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> CariKod{pnlOrta, "CariKod", {.label = 943, .chars = 17, .max = 15}};
    // Required for afDepo. For afLokalDepo it is read only while enabled, and required only when
    // chbEirsaliye is ticked.
    Ctl<TKorEdit> DCariKodu{pnlOrta, "DCariKodu", {.label = 32524, .chars = 15, .max = 15, .button = "CariRehBtn",
        .lookup = &cards::Customers, .exit = ON(CodeExit)}};

    // These boxes become the breaks of the run, the rules by which lines are split over documents.
    Ctl<TGroupBox> grpKirilim{pnlBelge, "grpKirilim", {.msg = 32525}};
    Ctl<TCheckBox> cbAcikKirilim{grpKirilim, "cbAcikKirilim", {.msg = 32526}};
    Ctl<TCheckBox> cbKosKirilim{grpKirilim, "cbKosKirilim", {.msg = 32527}};
    Ctl<TCheckBox> cbYukNoKirilim{grpKirilim, "cbYukNoKirilim", {.msg = 32528}};
    // Fills breaks.order, which the name of the control does not tell.
    Ctl<TCheckBox> cbDATKirilim{grpKirilim, "cbDATKirilim", {.msg = 32529}};
    Ctl<TCheckBox> cbProjeKirilim{grpKirilim, "cbProjeKirilim", {.msg = 32530}};
    // Unticked, the run gets -1 as stock code whatever cmbRaporKod shows.
    Ctl<TCheckBox> cbRaporKod{grpKirilim, "cbRaporKod", {.msg = 32531, .click = ON(OptionClick)}};
    Ctl<TComboBox> cmbRaporKod{grpKirilim, "cmbRaporKod", {.label = 32532, .chars = 12}};
    Ctl<TCheckBox> cbEvrakNo{grpKirilim, "cbEvrakNo", {.msg = 32533, .click = ON(OptionClick)}};
    // The most lines a document may have, read only while cbEvrakNo is ticked. Anything below 1 is
    // raised to 1, because 0 stands for the unticked box.
    Ctl<TKorEdit> edtKalemNo{grpKirilim, "edtKalemNo", {.label = 32534, .chars = 9, .max = 8, .exit = ON(edtKalemNoExit)}};

    Ctl<TGroupBox> grpSecenek{pnlBelge, "grpSecenek", {.msg = 32535}};
    // Decides whether MakeDocuments opens a print job at all.
    Ctl<TCheckBox> BasimCheck{grpSecenek, "BasimCheck", {.msg = 32536}};
    Ctl<TCheckBox> KosulChk{grpSecenek, "KosulChk", {.msg = 32537}};
    Ctl<TCheckBox> cbTevkifat{grpSecenek, "cbTevkifat", {.msg = 32538}};
    // Opens each document made once the run has ended. Like chbScrOpen it also keeps this form
    // open; with both unticked a successful run closes it.
    Ctl<TCheckBox> cbFisac{grpSecenek, "cbFisac", {.msg = 32539}};
    Ctl<TCheckBox> chbScrOpen{grpSecenek, "chbScrOpen", {.msg = 32540}};
    Ctl<TCheckBox> chbEirsaliye{grpSecenek, "chbEirsaliye", {.msg = 32541, .click = ON(chbEirsaliyeClick)}};
    // A running log: Run puts a heading in it and every saved document adds its number on a new
    // line.
    Ctl<TMemo> memFat{grpSecenek, "memFat"};

    Ctl<TMarkingGrid> sgYukDetay{YukEmirSheet, "sgYukDetay", {.align = alClient}};
    Ctl<TPanel> pnlAlt{YukEmirSheet, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> HepsiBtn{pnlAlt, "HepsiBtn", {.msg = 32542, .click = ON(HepsiBtnClick)}};
    Ctl<TKorBitButton> btnEirsBilgi{pnlAlt, "btnEirsBilgi", {.msg = 32543, .click = ON(btnEirsBilgiClick)}};
    Ctl<TKorBitButton> btnEfatura{pnlAlt, "btnEfatura", {.msg = 32544, .click = ON(btnEfaturaClick)}};
    Ctl<TKorBitButton> IrsOlusBtn{pnlAlt, "IrsOlusBtn", {.msg = 32545, .click = ON(IrsOlusBtnClick)}};
    // clang-format on

    void KorDSMes(TNavAction action) override;

protected:
    void FormCreate(TComponent* sender) override;

private:
    // loading_documents_form.cpp
    TAltFat Kind() const;
    void DeclareList();
    void OfferOptions();
    void OfferBranches();
    void Enable(TKorEdit& field, const char* button, bool on);
    void FillList();
    void btnIleriClick(TComponent*);
    void ProposeNumber(const QString& next);  // or that of the series in which such documents are numbered
    void BelgeTipiChange(TComponent*);
    void FollowKind();
    void TransDepoSubeClick(TComponent*);
    void GidDepoChange(TComponent*);
    void OptionClick(TComponent*);
    void chbEirsaliyeClick(TComponent*);
    void IrsNoChange(TComponent*);
    void IrsNoExit(TComponent*);
    void IrsTarExit(TComponent*);
    void edtKalemNoExit(TComponent*);
    bool IsKnown(const TKorEdit& field);
    void CodeExit(TComponent* field);
    void btnEirsBilgiClick(TComponent*);

    // The pointers own nothing and refer to lines of the list, so take what is needed from them
    // before FillList runs again. Run copies the keys out first for that reason.
    std::vector<TLoadedLine*> Marked() const { return sgYukDetay->Marked<TLoadedLine>(); }
    bool MayShareTransfer(const std::vector<TLoadedLine*>& lines) const;
    bool MayMark(int rec) const;
    void MarksChanged();
    void HepsiBtnClick(TComponent*);

    // loading_documents_run.cpp
    void Need(bool filled, TWinControl* field);
    TLoadingRun RunOfFields();
    void Run(bool eInvoices);
    // The caller owns made and passes it by reference, so that the links of documents already
    // saved survive an exception and Run can tell whether anything was done.
    void MakeDocuments(const std::vector<int>& keys, const TLoadingRun& run, std::vector<TKorFormLink>& made);
    void IrsOlusBtnClick(TComponent*) { Run(false); }
    void btnEfaturaClick(TComponent*);

    const PARAM GnlPrm;
    QString proposedNumber;
    QDateTime documentDay;  // as IrsTar was left: the day of posting follows a new one
    std::vector<std::unique_ptr<TLoadedLine>> listed;
    // Goes into the run only when chbEirsaliye is ticked; otherwise its content is ignored.
    TEIrsEkBilgiler FEIrsEkBilgiler;
    // True only while Run is making documents. MarksChanged is called after each change of it, so
    // that the controls can follow.
    bool FIslemBasladi = false;
};
