// "Hızlı Kalem Getirme": lines of other documents are looked for, ticked, and handed over with some values replaced.
#pragma once
#include "module/invoice/dialogs/lines/line_codes.h"
#include "module/invoice/document/links/line_proposals.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/container.h"

// The controls are members that name their parent, and members are initialised in the order of
// declaration, so a container has to stay above whatever lies in it. The form keeps a reference to
// the target document and reads it while it is open; the document must outlive the form.
class THizliKalem : public TKorForm {
public:
    THizliKalem(TComponent* owner, const TGnlFat& document);
    std::vector<THizliKalemKayit> RetVal;  // after OK, in the order in which they were found
    // Reads the restriction fields as they stand at the moment of the call and changes nothing.
    QString BuildLineQuery() const;

    // clang-format off
    Ctl<TPageControl> pgcKorGridBox{this, "pgcKorGridBox", {.align = alClient, .change = ON(HideFollowingTabs)}};
    Ctl<TTabSheet> tsKisit{pgcKorGridBox, "tsKisit", {.text = "Kaynak Belge Kısıtları"}};
    Ctl<TGroupBox> KisitGrp{tsKisit, "KisitGrp", {.align = alTop}};
    Ctl<TComboBox> xBelgeTipi{KisitGrp, "xBelgeTipi", {.text = "Belge Tipi", .chars = 22, .change = ON(xBelgeTipiChange)}};
    // The button name is what xBelgeTipiChange passes to FindComponent, so the two have to be
    // changed together. It differs from the name of the field in case and underscores.
    Ctl<TNumberRangeEdit> xBelge_no__1{KisitGrp, "xBelge_no__1", {.label = 23310, .chars = 17, .button = "xBelge_No_1"}};
    Ctl<TNumberRangeEdit> xBelge_no__2{KisitGrp, "xBelge_no__2", {.label = 23311, .chars = 17, .button = "xBelge_No_2"}};
    Ctl<TDateTimePicker> xTrh__1{KisitGrp, "xTrh__1", {.label = 23312}};
    Ctl<TDateTimePicker> xTrh__2{KisitGrp, "xTrh__2", {.label = 23313}};
    // PrepareRestrictions finds this button, and those of the next three fields, by the name given
    // here.
    Ctl<TEdit> xCari_kodu__1{KisitGrp, "xCari_kodu__1", {.label = 943, .chars = 17, .max = 15, .button = "xReh_Cari_1"}};
    Ctl<TEdit> Stok_kodu_edit{KisitGrp, "Stok_kodu_edit", {.label = 500, .chars = 17, .max = 35,
        .button = "srok_kodu_reh"}};
    Ctl<TKorEdit> projekod__1{KisitGrp, "projekod__1", {.label = 1588, .chars = 17, .max = 15,
        .button = "projekoduRehberBtn1"}};
    Ctl<TKorEdit> PLASIYER_KODU{KisitGrp, "PLASIYER_KODU", {.label = 518, .chars = 17, .max = 8, .button = "PlaRehberBtn"}};
    Ctl<TGroupBox> IleriKisit{tsKisit, "IleriKisit", {.text = "İleri Kısıt", .align = alClient}};
    // Conditions that the user puts together himself. Their SQL text is added to the query in
    // brackets.
    Ctl<TViewKisit> ViewKisit1{IleriKisit, "ViewKisit1", {.align = alClient}};
    Ctl<TPanel> KisitPnl{tsKisit, "KisitPnl", {.align = alBottom}};
    Ctl<TButton> btnNextToTable{KisitPnl, "btnNextToTable", {.text = "İ&leri", .click = ON(btnNextToTableClick)}};

    Ctl<TTabSheet> tsTablo{pgcKorGridBox, "tsTablo", {.text = "Kaynak Belge Kalemleri"}};
    Ctl<TKorvanGrid2> cxgKalemler{tsTablo, "cxgKalemler", {.align = alClient}};
    Ctl<TPanel> TabloPnl{tsTablo, "TabloPnl", {.align = alBottom}};
    Ctl<TButton> KorBitButton2{TabloPnl, "KorBitButton2", {.text = "&Geri", .click = ON(BackClick)}};
    Ctl<TButton> KorBitButton1{TabloPnl, "KorBitButton1", {.text = "İ&leri", .click = ON(ToOptionsClick)}};

    Ctl<TTabSheet> tsAktarim{pgcKorGridBox, "tsAktarim", {.text = "Aktarım Seçenekleri"}};
    Ctl<TPanel> SecenekPnl{tsAktarim, "SecenekPnl", {.align = alClient}};
    // The two headings stand at the left edges, 160 and 376, of the combo boxes and edits that
    // MakeOptionRow places. They end at 12 + 20 = 32, just above the first row at 36.
    Ctl<TLabel> Secenek_L{SecenekPnl, "Secenek_L", {.text = "Aktarım Seçeneği", .at = {160, 12, 200, 20}}};
    Ctl<TLabel> SabitDeger_L{SecenekPnl, "SabitDeger_L", {.text = "Sabit Değer", .at = {376, 12, 160, 20}}};
    Ctl<TPanel> AktarimPnl{tsAktarim, "AktarimPnl", {.align = alBottom}};
    Ctl<TButton> KorBitButton4{AktarimPnl, "KorBitButton4", {.text = "&Geri", .click = ON(BackClick)}};
    // Also gets the focus when ShowPage opens the last page.
    Ctl<TButton> KorBitButton3{AktarimPnl, "KorBitButton3", {.text = "&Kaydet", .click = ON(KaydetClick)}};
    // clang-format on
private:
    // A value of the lines that the user may change: in the list for one line, on the last page for all.
    struct TOption {
        // The column name ties everything together: it is the name in the query, the data field of
        // the grid and the key for ValueOf. These are bare pointers, so they have to point to text
        // that lasts, such as literals.
        const char *column, *title, *comboName, *editName;
        TLineCode code;
        // Tested as a truth value to tell numbers from text, so ndstNone has to count as zero.
        TNDSType number;
        // False when the document has no place for the value; ValueOf then clears it whatever the
        // source line holds.
        bool used;
        // The three pointers are set by MakeOptionRow and stay null for an option that gets no
        // row. Building options anew after that would lose them.
        TComboBox* combo = nullptr;
        TKorEdit* edit = nullptr;
        TRehberBtn* picker = nullptr;
    };
    void DeclareOptions();
    void MakeOptionRow(TOption& option, int top);
    void PrepareRestrictions();
    void PrepareList();
    void CheckCode(TWinControl* field, TLineCode kind, TRehberBtn* picker);
    QString DocumentTypeCondition() const;
    QString SerialCondition() const;
    // An empty QVariant means that the value is not handed over.
    QVariant ValueOf(int record, const char* column) const;
    void ShowPage(TTabSheet* page);

    void xBelgeTipiChange(TComponent*);
    void CodeExit(TComponent* field);
    void ViewKisit1NeedGuide(TComponent*, const QString& field, const QString& caption, TFieldType, QString& value);
    void CellValidate(TComponent*, int record, TGridCol* column, QVariant& value);
    void CellEdited(TComponent*, int record, TGridCol* column);
    void CellLook(int record, const TGridCol* column, TCellLook& look);
    void OptionChange(TComponent*);
    void HideFollowingTabs(TComponent*);
    void btnNextToTableClick(TComponent*);
    void ToOptionsClick(TComponent*) { ShowPage(tsAktarim); }
    // Any sender other than KorBitButton2 leads to the list, so a further button for the first
    // page would need a case here.
    void BackClick(TComponent* button) { ShowPage(button == KorBitButton2 ? tsKisit : tsTablo); }
    void KaydetClick(TComponent*);

    const TGnlFat& document;
    std::vector<TOption> options;
    // One shorter than the list of kinds, whose first item stands for all of them.
    QStringList sources;                        // conditions of the kinds that he may see, as the list names them
    // Lets CodeExit find out from the sender which kind of code it has to check.
    QHash<const TComponent*, TLineCode> codes;  // of the fields that take one
};
