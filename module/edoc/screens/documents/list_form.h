// The list of stored e-documents, a row for each: filters above, what the chosen one holds below. Invoices and waybills
// add what is done with them.
#pragma once
#include "module/edoc/dialogs/run/background_run.h"
#include "module/edoc/engine/documents/deeds.h"
#include "module/edoc/engine/documents/document_list.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/list.h"
#include <QSet>

constexpr TColor kRefusedColor = 0xEEE9FF, kCheckedColor = 0xFFE8E5;

class TBelgeBazliListe : public TFormChild {
public:
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override { return Run->MayClose() && TFormChild::CloseQuery(); }
    void RefreshList(TComponent* = nullptr);
    std::vector<int> SelectedKeys() const;  // of TBLEFATURA, in shown order
    bool LocateRow(int key);
    TEFatKisit Filter() const;  // as it is set above the list

    static const TPickerDef Documents;
    // clang-format off
    Ctl<TPanel> pnlKisit{this, "pnlKisit", {.at = {0, 0, 0, 126}, .align = alTop}};
    Ctl<TComboBox> cbTarihKisitTuru{pnlKisit, "cbTarihKisitTuru", {.label = 4328, .chars = 16}};
    Ctl<TDateTimePicker> dtFatBegin{pnlKisit, "dtFatBegin", {.label = 4329}};
    Ctl<TDateTimePicker> dtFatEnd{pnlKisit, "dtFatEnd", {.label = 4330}};
    Ctl<TComboBox> ddSenaryo{pnlKisit, "ddSenaryo", {.label = 3720, .chars = 17}};
    Ctl<TComboBox> ddOnayDurumu{pnlKisit, "ddOnayDurumu", {.label = 3744, .chars = 17}};
    Ctl<TComboBox> ddBasimDurumu{pnlKisit, "ddBasimDurumu", {.label = 3743, .chars = 17}};
    Ctl<TKorEdit> txtGibNo{pnlKisit, "txtGibNo", {.label = 4331, .chars = 18, .max = 16}};
    TCodeRangeFields xBelge_no{pnlKisit, "xBelge_no", {.label = 1325, .lookup = &Documents, .padded = true}};
    TCodeRangeFields xCari_kodu;
    TCodeRangeFields xVergi_no{pnlKisit, "xVergi_no", {.label = 4884}};
    Ctl<TCheckBox> chbTumSubeler{pnlKisit, "chbTumSubeler", {.msg = 1262}};
    Ctl<TFlowPanel> pnlTuslar{this, "pnlTuslar", {.align = alTop}};
    Ctl<TKorBitButton> btnSorgula{pnlTuslar, "btnSorgula", {.msg = 31508, .click = ON(RefreshList)}};
    Ctl<TKorBitButton> btnYeniler{pnlTuslar, "btnYeniler", {.msg = 31533, .click = ON(FetchNew)}};
    Ctl<TKorBitButton> btnExcel{pnlTuslar, "btnExcel", {.msg = 31509, .click = ON(btnExcelClick)}};
    Ctl<TKorBitButton> KalemBilgileriileAktar1{pnlTuslar, "KalemBilgileriileAktar1", {.msg = 5471, .click = ON(ExportWithLines)}};
    Ctl<TKorBitButton> btnEslestir{pnlTuslar, "btnEslestir", {.msg = 5300}};  // of received invoices
    Ctl<TLabel> lblKontrol{pnlTuslar, "lblKontrol", {.msg = 3749}};
    Ctl<TLabel> lblRed{pnlTuslar, "lblRed", {.msg = -4755}};
    Ctl<TGroupBox> grpListe{this, "grpListe", {.msg = 2787, .align = alClient}};
    Ctl<TKorvanGrid2> cxzarf2{grpListe, "cxzarf2", {.align = alClient}};
    Ctl<TSplitter> Splitter1{this, "Splitter1", {.at = {0, 0, 5, 5}, .align = alBottom}};
    Ctl<TPanel> pnlDetay{this, "pnlDetay", {.at = {0, 0, 0, 190}, .align = alBottom}};
    Ctl<TGroupBox> grpKalem{pnlDetay, "grpKalem", {.msg = -5125, .align = alClient}};
    Ctl<TKorvanGrid2> grdKalemListesi{grpKalem, "grdKalemListesi", {.align = alClient}};
    Ctl<TPanel> pnlSag{pnlDetay, "pnlSag", {.at = {0, 0, 620, 0}, .align = alRight}};
    Ctl<TGroupBox> grpVergi{pnlSag, "grpVergi", {.msg = 4332, .at = {0, 0, 370, 0}, .align = alLeft}};
    Ctl<TKorvanGrid2> lvVergiler{grpVergi, "lvVergiler", {.align = alClient}};
    Ctl<TGroupBox> grpOzet{pnlSag, "grpOzet", {.msg = 4333, .align = alClient}};
    Ctl<TMemo> InvoiceLog{grpOzet, "InvoiceLog", {.align = alClient}};
    Own<TEDocRun> Run{this, "Run"};
    // clang-format on

protected:
    TBelgeBazliListe(TComponent* owner, const char* name, int caption, TDocumentListKind kind);
    void FormCreate(TComponent* sender) override;

    int FocusedKey() const { return KeyOf(cxzarf2->FocusedRecord()); }  // 0: the list is empty
    TEDocumentRow ReadRow(int key) const { return ReadEDocumentRow(key, Kind.waybills); }
    virtual TDocumentDeeds DeedsOf(const TEDocumentRow& row) const = 0;
    // Reads the chosen row again, and works on it only while the deed is possible and allowed. True from the work: the
    // list is read again.
    bool ChooseBranch(TEDocumentRow& row) const;
    void Do(TDocumentDeed deed, const std::function<bool(TEDocumentRow& row)>& work);
    void OfferFor(std::initializer_list<std::pair<TMenuItem*, TDocumentDeed>> items);  // as a menu opens
    void NeedHeader(TEDocumentRow& row);                                               // makes it where it is missing
    void RebuildRows();
    void WriteErrorToInvoiceLog(const QString& line);
    // One that waits for its user is not called made.
    void TellPurchase(const class TGnlFat& purchase, const QString& made, const QString& missing) const;
    void OpenPurchase(const class TGnlFat& purchase);
    const TDocumentListKind Kind;

private:
    int KeyOf(int record, const char* column = "EFATINCKEYNO") const;
    void RefreshAt(int key);
    void ChosenChanged(TComponent*) { CallLater(Method(this, &TBelgeBazliListe::ShowDetails)); }
    void ShowDetails(TComponent*);
    bool RebuildOnce(int key);
    void ShowDocument(TComponent*, int record, TGridCol*);
    void CellLook(int record, const TGridCol* column, TCellLook& look);
    void FetchNew(TComponent*);
    void btnExcelClick(TComponent*) { cxzarf2->SendToExcel(); }
    void ExportWithLines(TComponent*);

    QSet<int> rebuilt;  // envelopes whose rows were made anew unasked: once is enough
    int shown = 0;      // the document whose details are shown
};
