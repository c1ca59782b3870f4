// The window before a report: restrictions, order and breaks, scales, output options, drafts and kept results. A report
// derives from it, names its columns (stquery, FieldCaptions) and starts its run in RaporBtn1Click.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "module/ui/grids/hosting_grid.h"
#include "module/ui/reports/drafts/draft.h"
#include "module/ui/reports/prequery/prequery_model.h"
#include "module/ui/reports/result/saved_results.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/tool_bar.h"
// Naming the type is enough here, since this header mentions the result form only by reference and
// pointer. Code that uses its members needs the full definition.
class TRaporForm;

// Exports of the report extension library, which keeps pre-queries:
//     void OnSorguSakla(TBasisClass&, TOnSorguForm&)      bool OnSorguOku(TBasisClass&, TOnSorguForm&)
//     void OnSorguDoldur(TBasisClass&, TOnSorguForm&, int number)
class TOnSorguForm : public TKorForm {
public:
    // The identifier, a GUID, is what drafts and settings of the report are kept under; it never changes.
    TOnSorguForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId);
    const QString ReportUnqId;
    // Restriction rows and order fields name their columns by position in Data.columns. Code that
    // replaces or reorders the columns has to renew these positions too, or a restriction on
    // column 2 silently applies to whatever field stands there next.
    TPreQuery Data;

    // --- For the report (prequery_form.cpp, hand_over.cpp)
    Own<TXQuery> stquery{this, "stquery"};     // its columns are those that can be restricted; it should bring no rows
    QStringList FieldCaptions;                 // of its first columns; the others are not offered
    void SetHeaderTable(const QString& view);  // all columns of that view
    void AddMappingTableAndFields(const TKulSahaItem& table);
    void LoadFields();  // done when the form is shown; again after a change of the four above
    void SetWhereClause_NoSheet(TXQuery& query) const;
    void SetOrderByClause_NoSheet(TXQuery& query) const;
    void MoveRaporYapi(TRaporForm& result);  // hands everything over, shows it, and empties the lists here
    TRaporForm* ActiveRaporForm() const;     // of the last run; null when it was closed
    void ClearRestrictionData();
    void ShowChoices();  // after Data was changed from outside
    // It runs for the shell or the scheduler: the result is neither shown nor printed, and nobody is there to be
    // warned.
    bool FromRaporCalistir = false;

    // --- Drafts (saved_prequeries.cpp)
    QString StorageKey() const { return "3.0_" + ReportUnqId; }
    int ReportIncKeyNo = 0;                          // number of the draft that was loaded or saved last; 0: none
    int WantedDraft() const { return wantedDraft; }  // for OnSorguOku; 0: the user chooses
    void TaslakIDForRaporCalistir(int draft);  // loads it; raises unless it is this report's and the user's to use
    std::vector<TWinControl*> SavedControls() const;        // whose values belong to a pre-query
    void FillDynamicDates(TRaporTaslakBilgi& draft) const;  // a rule for each date here; those that it has stay
    bool isSchedulerForm() const override { return true; }

    bool NeedsFormNavigator() const override { return false; }
    bool DialogKey(uint16_t key, unsigned shift) override;
protected:
    // The body is empty, so in a report that does not override it the run button has no effect.
    virtual void RaporBtn1Click(TComponent*) {}
    virtual void OnSorguPContChange(TComponent*);
    // The list clicks, the start and end of a row edit, TaslakCB and the history selection all end
    // here, so an override runs often. It must not call KisitLBClick or ShowRestrictions, because
    // both lead back here and the calls would never end.
    virtual void UpdateControlStates();
    virtual bool AllowWebStylePrintLayout() const { return true; }
    virtual bool ShowTagField() const { return true; }
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void DoClose(TCloseAction& action) override;
    void Activate() override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
    // SourceOfColumn depends on this form of name when Data.StQueryViewName is empty: it cuts
    // "VIEW" out of "VIEW.CODE". A bare "CODE" would leave it with no table to select from.
    bool QualifiesColumns = true;  // names of columns begin with that of their view
private:
    void ShapePages();
    void FillChoices();
    void UseWebStylePrintLayout();
    void LoadUserDefinedFields(const TKulSahaItem& table);
    void ReadSaveFolder();
    // The page cannot be left while a row or an order field is being edited. Otherwise the editor
    // would stay open out of sight, with editedRow or editedOrder still set.
    void OnSorguPContChanging(TComponent*, bool& allowed) { allowed = Idle(); }
    void ListKeyDown(TComponent* list, uint16_t& key, unsigned shift);
    void TaslakCBClick(TComponent*) { UpdateControlStates(); }
    void imgShowPassClick(TComponent*);
    void btnRefreshClick(TComponent*);
    void ncOlcekGetDataValue(TComponent*, int col, int row, const QString& text);
    void ncOlcekSetDataValue(TComponent*, int col, int row, QString& text);
    // Both pages share this test, so an open edit on either one also blocks the lists and buttons
    // of the restriction page.
    bool Idle() const { return editedRow < 0 && editedOrder < 0; }
    // Raises for a column of -1, which is what a bracket row has, so callers look at the kind of
    // the row first.
    QString CaptionOf(int column) const { return Data.columns.at(size_t(column)).caption; }

    // restriction_page.cpp
    void IncBtn1Click(TComponent*);
    void ExcBtn1Click(TComponent*);
    // Only shows the selected row; the editors stay disabled until a double click opens it.
    // ShowRestrictions also calls this with a null sender, so the parameter must stay unused.
    void KisitLBClick(TComponent*);
    // An edit starts here by setting editedRow and finishes in EndRestrictionEdit, whether it is
    // confirmed or cancelled. Until ButtonTamamClick replaces it, the old row stays untouched in
    // Data.rows, so cancelling has nothing to restore.
    void KisitLBDblClick(TComponent*);
    void KisitTurComboChange(TComponent*);
    void ButtonTamamClick(TComponent*);
    void ButtonIptClick(TComponent*);
    // Serves both value buttons; the sender decides whether the first or the second edit receives
    // the value.
    void RehBtnClick(TComponent* button);
    void mnParAcClick(TComponent* item);
    void tbParBaslaClick(TComponent*);
    void tbParBitirClick(TComponent*);
    // Rows are only ever added at the end, which is why UpdateRestrictionStates judges what may
    // come next by the last row alone.
    void AddRestrictionRow(const TRestrictionRow& row);
    // Takes a place in Data.rows, or -1 to empty the editors. The row must be a condition, because
    // the column of a bracket cannot be looked up.
    void LoadRestrictionEditors(int row);
    void LayoutRestrictionEditors(int row);
    void EndRestrictionEdit();
    // Reads the operator from the combo and not from the row, so that layout, value type and
    // picking follow a choice that is not confirmed yet. The combo must therefore be set before
    // anything asks for the type or the edit of a row.
    TRestrictionOperator ChosenOperator(int row) const;
    TFieldType ValueType(int row) const;
    // The edit that holds value 0 or 1 under the operator now chosen. The answer changes with the
    // combo, so do not keep the reference across a change of operator.
    TTextControl& ValueEdit(int row, int which) const;
    void PickDistinctValue(TTextControl& edit);
    void PickValueList();
    void UpdateRestrictionStates();
    // To be called after each change of Data.rows, since list, summary, editors and button states
    // are all rebuilt from there. The argument is the row to select afterwards and may lie past
    // the end.
    void ShowRestrictions(int selected);

    // order_page.cpp
    void IncBtn2Click(TComponent*);
    void ExcBtn2Click(TComponent*);
    void OrderLBClick(TComponent*);
    void OrderLBDblClick(TComponent*);
    void SiraOkBtnClick(TComponent*);
    void SiraCancelBtnClick(TComponent*);
    void BreakOptionClick(TComponent*);
    void UpdateOrderStates();
    void ShowOrder(int selected);

    // hand_over.cpp
    void RunWithBook(bool classic, const std::function<void()>& run);
    // Reached from btnRaporTuru and from both items of pmReportStyle, so the sender is what tells
    // a click on the button from the choice of a style.
    void ReportStyleClick(TComponent* item);
    // This and the next three are const: whatever their names say, they cannot empty Data. Only
    // MoveRaporYapi, which is not const, is able to do that.
    void MoveOutputOptions(TRaporForm& result) const;
    void MovePrintSettings(TRaporForm& result) const;
    void MovePageHeader(TRaporForm& result) const;
    void MoveDraft(TRaporForm& result) const;

    // saved_prequeries.cpp
    void btnSaklaClick(TComponent*);
    void btnOkuClick(TComponent*);
    void HelpBtn1Click(TComponent*);
    void mniZamanlanmisGorevEkleClick(TComponent*);
    void LoadDefaultDraft();
    void UpdateDinamikTarihFields(const TRaporTaslakDinamikTarihList& rules);
    void ShowHistory();
    void HistorySelectionChanged(TComponent*) { UpdateControlStates(); }
    void btnRGSecAcClick(TComponent*);
    void btnRGSecSilClick(TComponent*);
    // Shared by btnRGSec and btnRGSecKaldir, which differ here only by the sender.
    void btnRGSecClick(TComponent* button);

    std::vector<int> offered;    // the column of each line of SahaLB
    std::vector<int> orderable;  // the same of OrderSahaLB and BaslikSaha
    // Places in Data.rows and Data.order of the entry being edited, -1 for none. Rows must not be
    // added or removed while one is set, or the confirmed values would land in another row.
    int editedRow = -1, editedOrder = -1;
    // Kept in the stored form, beside the joined text in Value1Edit. That text cannot be split
    // again reliably, as a value may itself contain a comma, so this list is what gets saved.
    QStringList listValues;  // of the roIn row in the editor
    int wantedDraft = 0;
    QString RapSvDir;  // the user's folder for reports
    std::vector<TRaporSonuc> history;
    TRef<TForm> activeResult;
public:
    // clang-format off
    Ctl<TPageControl> OnSorguPCont{this, "OnSorguPCont", {.align = alClient}};

    // Members are constructed in the order of their declaration and each control is given its
    // parent, so a parent has to stand above its children. Moving a group below its own controls
    // would hand them an object that does not exist yet.
    Ctl<TTabSheet> KisitTabSheet{OnSorguPCont, "KisitTabSheet", {.msg = -1224}};
    Ctl<TGroupBox> SahaGrp{KisitTabSheet, "SahaGrp", {.msg = 27510, .align = alLeft}};
    // A double click runs the same handler as IncBtn1, also when that button is disabled; the
    // handler checks the button itself.
    Ctl<TListBox> SahaLB{SahaGrp, "SahaLB", {.align = alClient, .dblclick = ON(IncBtn1Click)}};
    Ctl<TPanel> KisitOkPnl{KisitTabSheet, "KisitOkPnl", {.align = alLeft}};
    Ctl<TKorSpeedButton> IncBtn1{KisitOkPnl, "IncBtn1", {.at = {7, 90, 30, 30}, .click = ON(IncBtn1Click)}};
    Ctl<TKorSpeedButton> ExcBtn1{KisitOkPnl, "ExcBtn1", {.at = {7, 126, 30, 30}, .click = ON(ExcBtn1Click)}};
    Ctl<TGroupBox> KisitGrp{KisitTabSheet, "KisitGrp", {.msg = 27511, .align = alClient}};
    Ctl<TToolBar> tbParantez{KisitGrp, "tbParantez", {.align = alTop}};
    Ctl<TToolButton> tbParBasla{tbParantez, "tbParBasla", {.msg = 27512, .click = ON(tbParBaslaClick)}};
    Ctl<TToolButton> tbParBitir{tbParantez, "tbParBitir", {.msg = 27513, .click = ON(tbParBitirClick)}};
    // Has one line for each entry of Data.rows, brackets included, so its item index is used
    // directly as the row number.
    Ctl<TListBox> KisitLB{KisitGrp, "KisitLB", {.align = alClient, .click = ON(KisitLBClick),
        .dblclick = ON(KisitLBDblClick)}};
    Ctl<TGroupBox> KisitPanel{KisitTabSheet, "KisitPanel", {.msg = 27514, .align = alRight}};
    // The item index is cast straight to TRestrictionOperator, so the items must follow the enum
    // from roEqual (0) to roIn (9). An item inserted in the middle would change the meaning of
    // those after it.
    Ctl<TComboBox> KisitTurCombo{KisitPanel, "KisitTurCombo", {.at = {14, 34, 226, 24},
        .change = ON(KisitTurComboChange)}};
    // Lies at the same place as Tarih1, and Value2Edit at that of Tarih2. LayoutRestrictionEditors
    // shows at most one of each pair: the masked one for dates, this one for other types and for
    // lists.
    Ctl<TKorEdit> Value1Edit{KisitPanel, "Value1Edit", {.at = {14, 68, 200, 24}}};
    Ctl<TKorMaskEdit> Tarih1{KisitPanel, "Tarih1", {.at = {14, 68, 200, 24}}};
    Ctl<TRehberBtn> RehBtn1{KisitPanel, "RehBtn1", {.at = {214, 68, 26, 24}, .click = ON(RehBtnClick)}};
    Ctl<TLabel> VeLabel{KisitPanel, "VeLabel", {.msg = -1216, .at = {14, 96, 60, 18}}};
    Ctl<TKorEdit> Value2Edit{KisitPanel, "Value2Edit", {.at = {14, 118, 200, 24}}};
    Ctl<TKorMaskEdit> Tarih2{KisitPanel, "Tarih2", {.at = {14, 118, 200, 24}}};
    Ctl<TRehberBtn> RehBtn2{KisitPanel, "RehBtn2", {.at = {214, 118, 26, 24}, .click = ON(RehBtnClick)}};
    // Item 0 means that the condition holds, item 1 that it is negated. The second text also
    // appears in the summary, in square brackets.
    Ctl<TRadioGroup> NotRG{KisitPanel, "NotRG", {.msg = 27515, .at = {14, 152, 226, 64}}};
    // Item 0 is And, item 1 is Or. The summary takes its joining words from these items too.
    Ctl<TRadioGroup> AndOrRG{KisitPanel, "AndOrRG", {.msg = 27516, .at = {14, 222, 226, 64}}};
    Ctl<TKorBitButton> ButtonTamam{KisitPanel, "ButtonTamam", {.msg = 27517, .at = {14, 296, 110, 28},
        .click = ON(ButtonTamamClick)}};
    Ctl<TKorBitButton> ButtonIpt{KisitPanel, "ButtonIpt", {.msg = -1313, .at = {130, 296, 110, 28},
        .click = ON(ButtonIptClick)}};
    Ctl<TPanel> KisitOzetPnl{KisitTabSheet, "KisitOzetPnl", {.align = alBottom}};
    Ctl<TMemo> KisitOzet{KisitOzetPnl, "KisitOzet", {.align = alClient}};  // all rows in words
    Own<TPopupMenu> pmParantez{this, "pmParantez"};
    // Its Enabled state is more than looks: tbParBaslaClick reads it to decide which bracket a
    // plain click on the toolbar adds.
    MenuItem mnParAc{pmParantez, "mnParAc", {.text = "(", .click = ON(mnParAcClick)}};
    MenuItem mnAndParAc{pmParantez, "mnAndParAc", {.text = "And (", .click = ON(mnParAcClick)}};
    MenuItem mnOrParAc{pmParantez, "mnOrParAc", {.text = "Or (", .click = ON(mnParAcClick)}};
    MenuItem mnNotParAc{pmParantez, "mnNotParAc", {.text = "Not (", .click = ON(mnParAcClick)}};

    Ctl<TTabSheet> SiralamaTabSheet{OnSorguPCont, "SiralamaTabSheet", {.msg = -1225}};
    Ctl<TGroupBox> OrderSahaGrp{SiralamaTabSheet, "OrderSahaGrp", {.msg = 27510, .align = alLeft}};
    // The place of a line here is not a column number; orderable translates it, as offered does
    // for SahaLB.
    Ctl<TListBox> OrderSahaLB{OrderSahaGrp, "OrderSahaLB", {.align = alClient, .dblclick = ON(IncBtn2Click)}};
    Ctl<TPanel> OrderOkPnl{SiralamaTabSheet, "OrderOkPnl", {.align = alLeft}};
    Ctl<TKorSpeedButton> IncBtn2{OrderOkPnl, "IncBtn2", {.at = {7, 90, 30, 30}, .click = ON(IncBtn2Click)}};
    Ctl<TKorSpeedButton> ExcBtn2{OrderOkPnl, "ExcBtn2", {.at = {7, 126, 30, 30}, .click = ON(ExcBtn2Click)}};
    Ctl<TGroupBox> OrderGrp{SiralamaTabSheet, "OrderGrp", {.msg = 27518, .align = alClient}};
    Ctl<TListBox> OrderLB{OrderGrp, "OrderLB", {.align = alClient, .click = ON(OrderLBClick),
        .dblclick = ON(OrderLBDblClick)}};
    Ctl<TPanel> KirilimPnl{OrderGrp, "KirilimPnl", {.align = alBottom}};
    // Shares BreakOptionClick with KirKaySay, so a change to that handler affects both boxes.
    Ctl<TCheckBox> KumDokCB{KirilimPnl, "KumDokCB", {.msg = 27519, .click = ON(BreakOptionClick)}};
    Ctl<TCheckBox> KirKaySay{KirilimPnl, "KirKaySay", {.msg = 27520, .click = ON(BreakOptionClick)}};
    Ctl<TGroupBox> SiralamaPanel{SiralamaTabSheet, "SiralamaPanel", {.msg = 27521, .align = alRight}};
    Ctl<TRadioGroup> SiralamaRG{SiralamaPanel, "SiralamaRG", {.msg = -1225, .at = {14, 34, 226, 64}}};
    Ctl<TCheckBox> DegisTopCB{SiralamaPanel, "DegisTopCB", {.msg = 27522, .at = {14, 108, 226, 22}}};
    Ctl<TLabel> BaslikSaha_L{SiralamaPanel, "BaslikSaha_L", {.msg = 27523, .at = {14, 142, 226, 18}}};
    // Data.BaslikSaha holds a column number or -1, whereas this box counts lines, so the two must
    // be translated through orderable and never assigned directly.
    Ctl<TComboBox> BaslikSaha{SiralamaPanel, "BaslikSaha", {.at = {14, 164, 226, 24}}};
    // Uses the same message number as ButtonTamam, and SiraCancelBtn the same as ButtonIpt, so a
    // changed message text shows on both pages.
    Ctl<TKorBitButton> SiraOKBtn{SiralamaPanel, "SiraOKBtn", {.msg = 27517, .at = {14, 204, 110, 28},
        .click = ON(SiraOkBtnClick)}};
    Ctl<TKorBitButton> SiraCancelBtn{SiralamaPanel, "SiraCancelBtn", {.msg = -1313, .at = {130, 204, 110, 28},
        .click = ON(SiraCancelBtnClick)}};

    Ctl<TTabSheet> tsOlcek{OnSorguPCont, "tsOlcek", {.msg = 27524}};
    Ctl<TKorCompGrid> ncOlcek{tsOlcek, "ncOlcek", {.align = alClient}};
    Ctl<TKorEdit> nedOlcek{tsOlcek, "nedOlcek", {.at = {0, 0, 90, 22}}};

    Ctl<TTabSheet> PrintTabSheet{OnSorguPCont, "PrintTabSheet", {.msg = -1243}};
    Ctl<TRadioGroup> EkranYazici{PrintTabSheet, "EkranYazici", {.msg = 1920}};
    Ctl<TRadioGroup> LandScape{PrintTabSheet, "LandScape", {.msg = 27525}};
    Ctl<TGroupBox> AyarPanel{PrintTabSheet, "AyarPanel", {.msg = 27526}};
    // Unlike cbSakTas, this box refreshes the control states on each click.
    Ctl<TCheckBox> TaslakCB{AyarPanel, "TaslakCB", {.msg = 27527, .click = ON(TaslakCBClick)}};
    Ctl<TCheckBox> cbSakTas{AyarPanel, "cbSakTas", {.msg = 27528}};
    Ctl<TKorEdit> Perfore{AyarPanel, "Perfore", {.label = 27529, .chars = 4, .max = 3}};
    Ctl<TGroupBox> YaziciGrp{PrintTabSheet, "YaziciGrp", {.msg = -1245}};
    Ctl<TKorEdit> Kopya{YaziciGrp, "Kopya", {.label = 27530, .chars = 4, .max = 2}};
    Ctl<TCheckBox> YaziciAyar{YaziciGrp, "YaziciAyar", {.msg = 27531}};
    Ctl<TGroupBox> HeaderFooter{PrintTabSheet, "HeaderFooter", {.msg = 27532}};
    Ctl<TKorEdit> Baslik{HeaderFooter, "Baslik", {.label = 27533, .chars = 30, .max = 100}};
    Ctl<TComboBox> SirketAdi{HeaderFooter, "SirketAdi", {.label = 27534, .chars = 30}};
    Ctl<TCheckBox> BaslikYaz{HeaderFooter, "BaslikYaz", {.msg = 27535}};
    Ctl<TCheckBox> TarihSaat{HeaderFooter, "TarihSaat", {.msg = 27536}};
    Ctl<TCheckBox> SayfaNo{HeaderFooter, "SayfaNo", {.msg = 27537}};
    Ctl<TCheckBox> SifirBasma{HeaderFooter, "SifirBasma", {.msg = 27538}};
    Ctl<TGroupBox> DosyaGrp{PrintTabSheet, "DosyaGrp", {.msg = 27539}};
    Ctl<TKorEdit> ExcelDosya{DosyaGrp, "ExcelDosya", {.label = 27540, .chars = 30}};
    Ctl<TKorEdit> TextDosya{DosyaGrp, "TextDosya", {.label = 27541, .chars = 30}};
    Ctl<TKorEdit> HTMLDosya{DosyaGrp, "HTMLDosya", {.label = 27542, .chars = 30}};
    Ctl<TKorEdit> PdfDosya{DosyaGrp, "PdfDosya", {.label = 27543, .chars = 30}};
    Ctl<TKorEdit> PdfPassWordEdit{DosyaGrp, "PdfPassWordEdit", {.label = 27544, .chars = 16}};
    Ctl<TKorSpeedButton> imgShowPass{DosyaGrp, "imgShowPass", {.click = ON(imgShowPassClick)}};
    Ctl<TCheckBox> cbSignFiles{DosyaGrp, "cbSignFiles", {.msg = 27545}};

    Ctl<TTabSheet> tsGecmis{OnSorguPCont, "tsGecmis", {.msg = 27546}};
    Ctl<TKorvanCxGrid> grdGecmis{tsGecmis, "grdGecmis"};
    Ctl<TKorBitButton> btnRGSecAc{tsGecmis, "btnRGSecAc", {.msg = 27547, .click = ON(btnRGSecAcClick)}};
    Ctl<TKorBitButton> btnRGSecSil{tsGecmis, "btnRGSecSil", {.msg = 27548, .click = ON(btnRGSecSilClick)}};
    Ctl<TKorBitButton> btnRGSec{tsGecmis, "btnRGSec", {.msg = 27549, .click = ON(btnRGSecClick)}};
    Ctl<TKorBitButton> btnRGSecKaldir{tsGecmis, "btnRGSecKaldir", {.msg = 27550, .click = ON(btnRGSecClick)}};

    // A child of the form and not of the page control, so the buttons stay in view whichever page
    // is open.
    Ctl<TPanel> Button_Panel{this, "Button_Panel", {.align = alBottom}};
    Ctl<TToolBar> tbRaporTuru{Button_Panel, "tbRaporTuru", {.at = {12, 5, 130, 30}}};
    Ctl<TToolButton> btnRaporTuru{tbRaporTuru, "btnRaporTuru", {.msg = 27551, .click = ON(ReportStyleClick)}};
    // Bound to the virtual handler, so a report starts its run by overriding that and need not
    // touch the button.
    Ctl<TKorBitButton> RaporBtn1{Button_Panel, "RaporBtn1", {.msg = 27552, .click = ON(RaporBtn1Click)}};
    Ctl<TKorBitButton> btnOku{Button_Panel, "btnOku", {.msg = 27553, .click = ON(btnOkuClick)}};
    Ctl<TKorBitButton> btnSakla{Button_Panel, "btnSakla", {.msg = 27554, .click = ON(btnSaklaClick)}};
    Ctl<TKorBitButton> HelpBtn1{Button_Panel, "HelpBtn1", {.msg = 27555, .click = ON(HelpBtn1Click)}};
    Ctl<TKorBitButton> btnRefresh{Button_Panel, "btnRefresh", {.msg = 27556, .click = ON(btnRefreshClick)}};
    Ctl<TStatusBar> StatusBarInfo{this, "StatusBarInfo"};  // hidden, unless a report shows it
    Own<TPopupMenu> pmReportStyle{this, "pmReportStyle"};
    // The items of this menu carry their captions as literals, where the buttons take a message
    // number, so a new wording has to be entered here.
    MenuItem FormulaOne1{pmReportStyle, "FormulaOne1", {.text = "Rapor F1", .click = ON(ReportStyleClick)}};
    MenuItem SpreadSheet1{pmReportStyle, "SpreadSheet1", {.text = "Rapor DevX", .click = ON(ReportStyleClick)}};
    MenuItem mniZamanlanmisGorevEkle{pmReportStyle, "mniZamanlanmisGorevEkle", {.text = "Zamanlanmış Görevlere Ekle",
        .click = ON(mniZamanlanmisGorevEkleClick)}};
    // clang-format on
};
