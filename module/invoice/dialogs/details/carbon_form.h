// The consumptions that make up the carbon footprint of an invoice. Each row is written at once.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/engine/details/carbon.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid.h"

// One row is edited at a time: the number inputs are bound to qryMain through dsMain, while the
// two combo boxes reach it through their change handlers and are set back from it by ShowType.
class TFrmKarAyHes : public TKorForm {
public:
    TFrmKarAyHes(TComponent* owner, const TUstBilgiler& header);

    // Declared ahead of the controls because their settings refer to dsMain, and C++ builds
    // members in the order of declaration.
    Own<TXQuery> qryMain{this, "qryMain"};
    Own<TDataSource> dsMain{this, "dsMain"};
    // clang-format off
    Ctl<TPanel> pnlTop{this, "pnlTop", {.align = alTop}};
    Ctl<TGroupBox> Panel1{pnlTop, "Panel1"};
    // Has no data source: a new type also changes the fuel and the unit, which TakeType sets
    // together.
    Ctl<TKorComboBox> TUKETIMTIPI{Panel1, "TUKETIMTIPI", {.label = 5865, .chars = 24, .change = ON(TUKETIMTIPIChange)}};
    Ctl<TDBNumber> UCUS_SURESI{Panel1, "UCUS_SURESI", {.label = 5866, .chars = 14, .nds = ndstMiktar, .source = dsMain,
        .field = "UCUS_SURESI"}};
    Ctl<TDBNumber> UCUS_SAYISI{Panel1, "UCUS_SAYISI", {.label = 5867, .chars = 14, .nds = ndstMiktar, .source = dsMain,
        .field = "UCUS_SAYISI"}};
    // Items hold the fuel names and Values the codes that are stored in the row.
    Ctl<TKorComboBox> YAKIT_TURU{Panel1, "YAKIT_TURU", {.label = 5868, .chars = 24, .change = ON(YAKIT_TURUChange)}};
    Ctl<TDBNumber> TUKETIM_MIKTARI{Panel1, "TUKETIM_MIKTARI", {.label = 5869, .chars = 14, .nds = ndstMiktar,
        .source = dsMain, .field = "TUKETIM_MIKTARI"}};
    // Shows the unit that TakeType or TakeFuel wrote; the constructor disables it, so it cannot be
    // typed over.
    Ctl<TDBKEdit> BIRIM{Panel1, "BIRIM", {.label = -202, .chars = 14, .source = dsMain, .field = "BIRIM"}};
    // Posts the row as soon as it gets the focus, by the same handler as btnKaydet, which then
    // sends the focus back to the type.
    Ctl<TEdit> GolgeText{pnlTop, "GolgeText", {.chars = -1, .enter = ON(GolgeTextEnter)}};
    Ctl<TKorvanGrid> grdMain{this, "grdMain", {.align = alClient}};
    Ctl<TPanel> Panel2{this, "Panel2", {.align = alBottom}};
    Ctl<TKorEdit> edtCO2{Panel2, "edtCO2", {.label = -7034, .chars = 16}};
    Ctl<TKorBitButton> btnKaydet{Panel2, "btnKaydet", {.msg = 9710, .click = ON(GolgeTextEnter)}};
    Ctl<TKorBitButton> btnSil{Panel2, "btnSil", {.msg = 9711, .click = ON(btnSilClick)}};
    Ctl<TKorBitButton> btnKapat{Panel2, "btnKapat", {.msg = 9712}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void Activate() override;
    void BeforeDestruction() override;
private:
    TField& Field(const char* name) { return qryMain->FieldByName(name); }
    // Reads the row and not the combo box, so after a new choice it gives the old type until
    // TakeType has stored the new one.
    TConsumptionType RowType() { return TConsumptionType(Field("TUKETIMTIPI").AsInteger()); }
    QString OfDocument() const;
    void ShowType();
    void TakeType(TConsumptionType type);
    void TakeFuel(int code);
    void Require(TWinControl* field, bool given);
    void TUKETIMTIPIChange(TComponent*);
    void YAKIT_TURUChange(TComponent*);
    void GolgeTextEnter(TComponent*);
    void btnSilClick(TComponent*);
    void dsMainDataChange(TComponent*, TField* field);
    // Gives a new row a type and a unit before the user enters anything; the row is in insert
    // state here, so TakeType may write to it.
    void qryMainAfterInsert(TXKorSet&) { TakeType(ctFlight); }
    void qryMainBeforePost(TXKorSet&);
    void ShowCO2Total(TXKorSet&);
    void grdMainWriteData(int row);

    // Copied from the header once and constant, so the rows read and the rows written carry the
    // same key while the form is open.
    const QString fFatirsNo, fFtirSip, fCariKodu;
};
