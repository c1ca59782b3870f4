// What the forms of dispatch and of loading orders share. Three pages: the list of what is still open, which the
// derived form fills; the header; the lines with their editor. A document is typed, or built from marked rows.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/dispatch/dialogs/sort_form.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/dispatch/rules/measures.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"

struct TShippingTexts {  // message numbers
    int caption, unfinishedCaption;
    int sourceNumber;          // label of dbSipNO
    int hint;                  // follows 2842 on the header page of a document that is being built
    int askAppend, askCreate;  // before marked rows become lines
    int askLeave;              // an unfinished document
    int buildFailed;
    int noSources;  // the list is empty
    struct TButton {
        const char* name;
        int caption;
    } fetch, build, typeNew;
};

class TShippingForm : public TFormChild {
    const TShippingTexts texts;

public:
    TShippingForm(TComponent* owner, const char* name, TSevkTip tip, const TShippingTexts& texts);
    TShippingOrder Belge;
    TSevkTra Kalem;  // in the editor; INCKEYNO 0: a new one

    // clang-format off
    Ctl<TPageControl> pcSevk{this, "pcSevk", {.align = alClient}};
    Ctl<TTabSheet> tsSip{pcSevk, "tsSip"};  // the derived form puts its filters on top
    Ctl<TStatusBar> pnlTop{tsSip, "pnlTop", {.align = alBottom}};  // quantity and weight: listed, and marked
    Ctl<TPanel> pnlAlt{tsSip, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnGetir{pnlAlt, texts.fetch.name, {.msg = texts.fetch.caption, .click = ON(btnGetirClick)}};
    Ctl<TKorBitButton> btnSiralama{pnlAlt, "btnSiralama", {.msg = 3107, .click = ON(btnSiralamaClick)}};
    Ctl<TKorBitButton> btnHepsi{pnlAlt, "btnHepsi", {.msg = 32571, .click = ON(btnHepsiClick)}};
    Ctl<TKorBitButton> btnOlustur{pnlAlt, texts.build.name, {.msg = texts.build.caption, .click = ON(btnOlusturClick)}};
    Ctl<TKorBitButton> btnYeni{pnlAlt, texts.typeNew.name, {.msg = texts.typeNew.caption, .click = ON(btnYeniClick)}};
    Ctl<TMarkingGrid> sgSipDetay{tsSip, "sgSipDetay", {.align = alClient}};  // lines, or whole orders
    Own<TPopupMenu> SipDurum{this, "SipDurum"};
    MenuItem SipariKarlanmaDurumu1{SipDurum, "SipariKarlanmaDurumu1", {.text = "Sipariş Karşılama Durumu",
        .click = ON(SipariKarlanmaDurumu1Click)}};

    Ctl<TTabSheet> tsUst{pcSevk, "tsUst", {.text = "Sabit Bilgiler"}};
    Ctl<TGroupBox> grpUst{tsUst, "grpUst", {.msg = 32020}};
    Ctl<TKorEdit> dbNo{grpUst, "dbNo", {.label = 2315, .chars = 17, .max = 15, .button = "rbSevkMas",
        .lookup = &Documents, .exit = ON(dbNoExit), .change = ON(dbNoChange)}};
    Ctl<TKorMaskEdit> dbTar{grpUst, "dbTar", {.label = 503, .chars = 10, .documentDay = true}};
    Ctl<TKorEdit> dbKod1{grpUst, "dbKod1", {.label = 2524, .chars = 2, .max = 1}};
    Ctl<TKorEdit> dbKod2{grpUst, "dbKod2", {.label = 2525, .chars = 2, .max = 1}};
    Ctl<TGroupBox> grpAcik{tsUst, "grpAcik", {.msg = 32021}};
    Numbered<TKorEdit*, 10> dbAcik;
    Ctl<TKorBitButton> btnIleri{tsUst, "btnIleri", {.text = "İ&leri", .click = ON(btnIleriClick)}};
    Ctl<TKorBitButton> btnVazgec{tsUst, "btnVazgec", {.msg = 32022, .click = ON(btnYeniBelgeClick)}};
    Ctl<TStatusBar> sbMas{tsUst, "sbMas", {.align = alBottom}};

    Ctl<TTabSheet> tsKalem{pcSevk, "tsKalem", {.msg = 32023}};
    Ctl<TPanel> pnlKalem{tsKalem, "pnlKalem", {.align = alTop}};
    Ctl<TGroupBox> grpKaynak{pnlKalem, "grpKaynak", {.msg = 32024}};  // the derived form may add fields at its end
    Ctl<TKorEdit> dbSipNO{grpKaynak, "dbSipNO", {.label = 1621, .chars = 17, .max = 15, .button = "rhbrSipno",
        .exit = ON(SourceExit)}};
    Ctl<TKorEdit> dbKN{grpKaynak, "dbKN", {.label = 996, .chars = 5, .max = 5, .exit = ON(SourceExit)}};
    Ctl<TKorEdit> dbEdtDepKod{grpKaynak, "dbEdtDepKod", {.label = 508, .chars = 5, .max = 4, .button = "rhbrDepKod",
        .exit = ON(dbEdtDepKodExit)}};
    Ctl<TGroupBox> grpKalem{pnlKalem, "grpKalem", {.msg = 501}};
    Ctl<TKorEdit> Ekalan{grpKalem, "Ekalan", {.text = "Ek Alan", .chars = 18, .max = 200, .enter = ON(EkalanEnter),
        .exit = ON(EkalanExit)}};
    Ctl<TComboBox> cmbOlcuBr{grpKalem, "cmbOlcuBr", {.label = 32025, .chars = 6}};
    Ctl<TKorEdit> dbMik{grpKalem, "dbMik", {.label = 501, .chars = 12, .nds = ndstMiktar, .enter = ON(dbMikEnter),
        .exit = ON(dbMikExit)}};
    Ctl<TKorEdit> dbMalfazlasi{grpKalem, "dbMalfazlasi", {.label = 3136, .chars = 12, .nds = ndstMiktar}};
    Ctl<TKorEdit> Gcmik2{grpKalem, "Gcmik2", {.label = 3135, .chars = 12, .nds = ndstMiktar}};
    Ctl<TKorEdit> dbKAcik1{grpKalem, "dbKAcik1", {.label = 731, .chars = 18, .max = 100}};
    Ctl<TEdit> golge_kalem{grpKalem, "golge_kalem", {.chars = -1, .enter = ON(golge_kalemEnter)}};
    Ctl<TGroupBox> grpDetay{pnlKalem, "grpDetay", {.msg = 32026}};  // the derived form's; all its edits only show
    Ctl<TStatusBar> SbInfo{tsKalem, "SbInfo", {.align = alBottom}};
    Ctl<TStatusBar> SbInfo2{tsKalem, "SbInfo2", {.align = alBottom}};
    Ctl<TPanel> pnlBelge{tsKalem, "pnlBelge", {.align = alBottom}};
    Ctl<TKorBitButton> btnSevkTumSakla{pnlBelge, "btnSevkTumSakla", {.text = "&Sakla",
        .click = ON(btnSevkTumSaklaClick)}};
    Ctl<TKorBitButton> btnYazici{pnlBelge, "btnYazici", {.text = "Basım", .click = ON(btnYaziciClick)}};
    Ctl<TKorBitButton> btnYeniBelge{pnlBelge, "btnYeniBelge", {.text = "&Yeni Belge", .click = ON(btnYeniBelgeClick)}};
    Ctl<TKorBitButton> btnBelgeAkis{pnlBelge, "btnBelgeAkis", {.msg = 32576, .click = ON(btnBelgeAkisClick)}};
    Ctl<TKorvanCxGrid> xgKalem{tsKalem, "xgKalem", {.align = alClient}};  // record n is Belge.Lines()[n]

    Own<TPopupMenu> SipDurumKlm{this, "SipDurumKlm"};
    MenuItem SipariKarlanmaDurumu2{SipDurumKlm, "SipariKarlanmaDurumu2", {.text = "Sipariş Karşılama Durumu",
        .click = ON(SipariKarlanmaDurumu2Click)}};
    Own<TPopupMenu> UstBilgiPopup{this, "UstBilgiPopup"};
    MenuItem RiskBilgisiGster1{UstBilgiPopup, "RiskBilgisiGster1", {.text = "Risk Bilgisi Göster",
        .click = ON(RiskBilgisiGster1Click)}};
    // clang-format on

    void KorDSMes(TNavAction action) override;
    bool CloseQuery() override;
    std::optional<TBasimKey> BasimListesi() override;
    QStringList GetLogKeyData() const override { return {dbNo->Text().trimmed()}; }

protected:
    // ---- The derived form's part
    struct TMarked {
        std::vector<int> sources;  // for TShippingOrder::AddLines
        QStringList customers;
        bool cumulative = false;
        std::optional<Numbered<QString, 10>> notes;  // for a new header
    };
    virtual void ListSources() = 0;  // fills the first page anew
    virtual void ShowMarks() = 0;    // the totals of the list, and what can be pressed
    virtual TMarked Marked() = 0;
    virtual void btnHepsiClick(TComponent*) { sgSipDetay->MarkAll(true); }
    virtual void SipariKarlanmaDurumu1Click(TComponent*) = 0;
    virtual void PickSource() = 0;   // the picker of dbSipNO; ends in TakeSource
    virtual void ShowLines() = 0;    // Belge.Lines() into the grid, and the totals into SbInfo2
    virtual void ShowDetails() = 0;  // of Kalem and Source, which may be empty
    // Further fields; an override calls the base. TakeHeader and TakeLine answer false for what cannot be saved.
    virtual void ShowHeader();
    virtual bool TakeHeader();
    virtual void ShowLine();
    virtual bool TakeLine();
    virtual void ProposeFromSource();                 // into a new line, once its source is known
    virtual double EditorFactor() const = 0;          // a quantity is typed as so many times itself
    QString QuantityInBothUnits(double value) const;  // in the main unit, and in the editor's where that is another
    static QString CodeAndName(const QString& code, const QString& name);
    virtual bool MayComplete() { return true; }  // beside the risk
    virtual void Completed() {}                  // before the form leaves the document
    virtual QDateTime FulfilmentDate() { return Kalem.TesTar; }

    // ---- For the derived form
    void FormCreate(TComponent* sender) override;
    void Activate() override;
    void ApplyLinkValues(const std::vector<TControlValue>&) override;
    void SetUpList(TWinControl& filters, TRadioGroup& sorts, const TListSorting& own);
    TOpenOrderSort ChosenSort() const { return TOpenOrderSort(sortChoice->ItemIndex()); }
    void TakeSource(const QString& number, int line);
    void DeleteLines(const std::vector<int>& keys);                 // asks before the last one goes
    bool Refuse(const QString& why, TWinControl* field = nullptr);  // shows it; always false
    bool Allowed(TProgramOperation operation);                      // by the user's rights and days; tells him if not
    void ShowFulfilment(const QString& stock, const QString& variant, const QDateTime& until);
    static void ShowFacts(TStatusBar& bar, const std::vector<std::pair<int, QString>>& captionsAndValues);
    QString QuantityText(double quantity) const;

    const bool cumulative;  // the list shows whole orders
    QString SiralamaOrder;
    std::optional<TSourceLine> Source;  // of Kalem
    TErrorWindow errorWindow{this};
    THataForm HataForm{&errorWindow};

private:
    static const TPickerDef Documents;
    // shipping_form.cpp
    void rgSiralamaClick(TComponent*);
    void btnSiralamaClick(TComponent*);
    void btnGetirClick(TComponent*);
    void btnOlusturClick(TComponent*);  // asks for the header, then makes the lines
    void btnYeniClick(TComponent*);     // a document by hand
    void ShowPages(bool ofDocument);
    void ShowCaption();
    void pcSevkChanging(TComponent*, bool& allow);
    void pcSevkChange(TComponent*);
    void dbNoChange(TComponent*);
    void dbNoExit(TComponent*);
    bool OpenTypedNumber();
    bool LeaveHeader();
    void btnIleriClick(TComponent*);
    void BuildLines();
    void TellWhatWasLeftOut(const TAddedLines& added);
    void TellLostNumber();
    void DeleteDocument();
    void btnSevkTumSaklaClick(TComponent*);
    void btnYaziciClick(TComponent*);
    void btnYeniBelgeClick(TComponent*);
    // shipping_editor.cpp
    void SetUpEditor();
    void RefreshLines();
    void EditLine(int index);  // -1: a new one
    void LineChosen(TComponent*);
    void LineClicked(TComponent* sender, int, TGridCol*) { LineChosen(sender); }
    QStringList EditorValues() const;
    bool Typed() const { return EditorValues() != unchanged; }  // the user changed the line in the editor
    void rhbrSipnoClick(TComponent*) { PickSource(); }
    void SourceExit(TComponent*);
    void ReadSource();
    void dbEdtDepKodExit(TComponent*);
    bool TakesDimensions() const;
    void EkalanEnter(TComponent*);
    void EkalanExit(TComponent*);
    void dbMikEnter(TComponent*);
    void dbMikExit(TComponent*);
    double SecondQuantityFor(double typed) const;
    void golge_kalemEnter(TComponent*);
    bool PostLine();
    bool PostTypedLine() { return !Typed() || PostLine(); }
    void DeleteCurrentLine();
    void NavigateLines(TNavAction action);
    void UstBilgiPopupPopup(TComponent*);
    void RiskBilgisiGster1Click(TComponent*);
    void btnBelgeAkisClick(TComponent*);
    void SipariKarlanmaDurumu2Click(TComponent*);

    TRadioGroup* sortChoice = nullptr;
    TListSorting ownSorting{};
    std::optional<TMarked> building;
    TStockUnits units;                      // of the stock in the editor
    bool showing = false;                   // the program fills the grid
    QStringList unchanged;                  // the editor as it was filled
    QString appliedDimensions;              // dbMik follows them already
    bool quantityOfDimensions = false;      // dbMik holds the product of the dimensions, not yet divided
    std::optional<double> enteredQuantity;  // of dbMik, unless its dimensions were typed just now
};
