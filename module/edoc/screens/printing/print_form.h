// Stored e-documents are listed, and the chosen ones printed or made into PDF files. Three programs share it.
#pragma once
#include "module/edoc/dialogs/printing/print_buttons.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

// The first column ticks the chosen rows; a click there adds a row or takes it away.
class TTickedList : public TKorvanGrid2 {
public:
    using TKorvanGrid2::TKorvanGrid2;
    // A null column is answered with false, so a caller need not test for one first. Other columns
    // are told apart by their field name alone.
    static bool IsTick(const TGridCol* column) { return column && column->Field == "checkedItem"; }
    void BuildColumns();  // the tick, and those of StrColumns
    void Press(int x, int y, unsigned shift) override;
    void DoublePress(int x, int y) override;
    bool KeyAction(uint16_t key, unsigned shift) override;
protected:
    void LookOf(int record, const TGridCol& column, TCellLook& look) const override;
};

// The fields, the list and the buttons are shared here, while a derived form supplies the query,
// the text of the cells, the question before a run and the document behind each row.
class TEDocPrintForm : public TFormChild {
public:
    // Names and picker are held as bare pointers and the form keeps a copy of the struct, so
    // whatever they point at has to outlive the form. String literals and static picker
    // definitions do.
    struct TDef {
        const char* name;
        int caption;
        TEBelge kind;
        const char *from, *to, *grid;  // names of controls
        const char* printedColumn;
        const TPickerDef* documents;
    };
    TEDocPrintForm(TComponent* owner, const TDef& def);
    bool NeedsFormNavigator() const override { return false; }
    // The print button doubles as the sign of a run: while it is disabled the window refuses to
    // close and the base class is not even asked. Code that disables it must enable it again on
    // every way out.
    bool CloseQuery() override { return btnBasim->Enabled() && TFormChild::CloseQuery(); }  // not during a run

    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    // The parent is declared above its children because members are built in the order of
    // declaration and each child takes its parent in its initialiser.
    Ctl<TPanel> pnlKisit{pnlUst, "pnlKisit", {.align = alLeft}};
    Ctl<TComboBox> cbDocType{pnlKisit, "cbDocType", {.text = "Belge Türü", .chars = 18, .change = ON(cbDocTypeChange)}};
    Ctl<TComboBox> cbTarihKisitTuru{pnlKisit, "cbTarihKisitTuru", {.text = "Tarih Kısıt Türü", .chars = 18}};
    Ctl<TKorMaskEdit> dtBaslangic, dtBitis;
    TCodeRangeFields xBelge_no;
    TCodeRangeFields xCari_kodu{pnlKisit, "xCari_kodu", {.text = "Cari Kod Aralığı", .lookup = &cards::Customers}};
    TCodeRangeFields xVergi_no{pnlKisit, "xVergi_no", {.text = "Vergi No Aralığı"}};
    Ctl<TGroupBox> gbPdf{pnlUst, "gbPdf", {.text = "PDF", .align = alClient}};
    Ctl<TCheckBox> cbPDFBas{gbPdf, "cbPDFBas", {.text = "PDF Olarak Basılsın"}};
    Ctl<TCheckBox> cbPdfBelgeBazinda{gbPdf, "cbPdfBelgeBazinda", {.text = "Belge Bazında PDF Oluşsun", .click = ON(cbPdfBelgeBazindaClick)}};
    Ctl<TCheckBox> cbBelgeNumaraDosyaAdi{gbPdf, "cbBelgeNumaraDosyaAdi", {.text = "Belge Numarası Dosya Adı Olarak Kullanılsın"}};
    Ctl<TGroupBox> GroupBox1{this, "GroupBox1", {.align = alClient}};
    Ctl<TTickedList> List;
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnSorgula{pnlAlt, "btnSorgula", {.text = "Ara", .click = ON(btnSorgulaClick)}};
    Ctl<TKorBitButton> btnBasim{pnlAlt, "btnBasim", {.text = "&Basım", .click = ON(btnBasimClick)}};
    // It shares its handler with btnBasim, so the handler has only the sender to tell the two
    // apart.
    Ctl<TKorBitButton> btnPrintOnlyUnprinted{pnlAlt, "btnPrintOnlyUnprinted", {.text = "Sadece Basım Yapılmayanlar Basılsın", .click = ON(btnBasimClick)}};
    // clang-format on
    void PrepareForm() { OpenList(); }

protected:
    // These functions are pure in this class, so nothing run by its constructor may reach them;
    // the derived part does not exist at that time.
    virtual QString ListSql() const = 0;
    virtual QString CellText(int record, const QString& column, const QString& stored) const = 0;  // as it is shown
    virtual TTableCondition ListedDocuments() const = 0;         // what the picker of numbers offers
    virtual bool MayBegin(const std::vector<int>& records) = 0;  // what the user is asked first
    virtual TEDocToPrint DocumentIn(int record) const = 0;
    virtual void ShowDocument(int record) = 0;
    // A form that overrides this has to call OpenList itself if the rows are to follow the chosen
    // type.
    virtual void cbDocTypeChange(TComponent*) { OpenList(); }

    void OpenList();
    void Loaded() override;
    void DoShow() override;
    QString Cell(int record, const char* column) const;
    void SetCell(int record, const char* column, const QString& text);
    TDateBounds Dates() const { return {dtBaslangic->Date(), dtBitis->Date()}; }
    // It is built after the controls above, so their initialisers may not read it. In the
    // constructor the parameter of the same name serves instead.
    const TDef def;

private:
    void LeaveLastNumber(TComponent*);
    void btnSorgulaClick(TComponent*) { OpenList(); }
    void btnBasimClick(TComponent* button);
    void cbPdfBelgeBazindaClick(TComponent*);
    void CellLook(int record, const TGridCol* column, TCellLook& look);
    void CellDblClick(TComponent*, int record, TGridCol*);
    std::vector<int> ChosenRecords(bool onlyUnprinted) const;
    void PrintRecords(bool onlyUnprinted);
};
