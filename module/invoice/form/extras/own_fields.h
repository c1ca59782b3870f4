// The company's own fields of the header and of a line. Their values travel as JSON in the header's and the line's
// record, and are written with them; the two queries only hold what the panels show.
#pragma once
#include "module/conditions/fields/field_panels.h"
#include "module/invoice/form/form_part.h"

class TOwnFields : public TFormPart {
public:
    explicit TOwnFields(TGnlFatFrm& entry);
    void Draw();  // where the kind has such fields; else nothing is read

    void ShowHeader();   // what the document holds; defaults where it holds nothing
    bool TakeHeader();   // false: a required one is empty, and the user knows
    bool EnterHeader();  // true: the first one has the focus

    void ShowLine(const TGnlKalem* line);  // null: the defaults
    void TakeLine(TGnlKalem& line);        // ends with EAbort when a required one is empty
    bool EnterLine();                      // true: the first one has the focus
    QString TypedLine();                   // to compare

    bool ByUser = false;  // he goes from field to field himself: only that leads through those of a line

    // clang-format off
    Own<TXQuery> xqUstKullaniciSahaTanim{&form, "xqUstKullaniciSahaTanim"};
    Own<TXQuery> xqKalemlerKullaniciSahaTanim{&form, "xqKalemlerKullaniciSahaTanim"};

    Ctl<TPanel> pnlUstKulTanimSaha{form.UstTS, "pnlUstKulTanimSaha", {.align = alBottom}};
    Ctl<TCRMSeperator> sepUstKulTanimSaha{pnlUstKulTanimSaha, "sepUstKulTanimSaha",
        {.text = "Kullanıcı Tanımlı Sahalar", .align = alTop}};
    Ctl<TPnlCRMKulAlan> kulTanimSahaUst{pnlUstKulTanimSaha, "kulTanimSahaUst", {.align = alClient}};
    Ctl<TEdit> KalemlereGecEdit3{pnlUstKulTanimSaha, "KalemlereGecEdit3", {.chars = -1,
        .enter = ON(KalemlereGecEdit3Enter)}};

    Ctl<TPanel> pnlKalemlerKulTanimSaha{form.tsClassic, "pnlKalemlerKulTanimSaha", {.align = alBottom}};
    Ctl<TCRMSeperator> sepKalemlerKulTanimSaha{pnlKalemlerKulTanimSaha, "sepKalemlerKulTanimSaha",
        {.text = "Kullanıcı Tanımlı Sahalar", .align = alTop}};
    Ctl<TPnlCRMKulAlan> kulTanimSahaKalemler{pnlKalemlerKulTanimSaha, "kulTanimSahaKalemler", {.align = alClient}};
    Ctl<TEdit> edtGolgeKultanimSaha{pnlKalemlerKulTanimSaha, "edtGolgeKultanimSaha", {.chars = -1,
        .enter = ON(edtGolgeKultanimSahaEnter)}};
    // clang-format on
private:
    void DrawPanel(TCRMSeperator& bar, TPnlCRMKulAlan& panel, TXQuery& values, const QString& table);
    bool RequiredFieldsFilled(TCRMSeperator& bar, TPnlCRMKulAlan& panel);
    void PanelFolded(TComponent* bar);
    void EnlargeClick(TComponent* bar);
    void KalemlereGecEdit3Enter(TComponent*) { form.SayfaKontrol->SelectNextPage(true); }
    void edtGolgeKultanimSahaEnter(TComponent*) { form.StoreCurrentLine(kulTanimSahaKalemler); }
};
