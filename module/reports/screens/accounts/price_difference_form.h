// Price-difference invoices, program 69: choose the sources, mark those that count, and make the documents.
#pragma once
#include "module/reports/engine/accounts/price_differences.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

// Presents a form with two pages: the first takes the bounds for the source documents and the
// details of the documents to be made, the second shows a grid of sources. The controls are
// members built together with the form, and each takes its parent as an argument, so a page has to
// be declared before its groups and a group before its fields. Events reach the private methods
// through ON. The button panel and the status bar hang on the form itself and so stay in view on
// both pages. The options and the source rows are members, which lets them last from one event to
// the next.
class TFiyatFarkiOlusturma : public TFormChild {
    // Static, so one definition serves all instances and the fields below can take its address;
    // Customers is shared by the four customer fields.
    static const TPickerDef Customers, Stocks;
public:
    explicit TFiyatFarkiOlusturma(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TPageControl> SayfaKontrol{this, "SayfaKontrol", {.align = alClient}};
    Ctl<TTabSheet> tsOnsorgu{SayfaKontrol, "tsOnsorgu", {.msg = 28022}};
    Ctl<TGroupBox> KaynakGrp{tsOnsorgu, "KaynakGrp", {.msg = 27571}};
    // Shares KindChange with EFatCariGetir, so the handler runs for a change in either control.
    Ctl<TComboBox> Belge_Tipi{KaynakGrp, "Belge_Tipi", {.label = 1257, .chars = 24, .change = ON(KindChange)}};
    // In each range that has an exit handler it sits on the first bound alone; leaving the second
    // bound runs nothing declared here.
    Ctl<TNumberRangeEdit> edtNo1{KaynakGrp, "edtNo1", {.label = 27573, .chars = 17, .exit = ON(FirstBoundExit)}};
    // Both number buttons call PickNumber, which can tell them apart only by the component it
    // receives.
    Ctl<TRehberBtn> RehberBtn2{KaynakGrp, "RehberBtn2", {.click = ON(PickNumber)}};
    Ctl<TNumberRangeEdit> edtNo2{KaynakGrp, "edtNo2", {.chars = 17}};
    Ctl<TRehberBtn> RehberBtn3{KaynakGrp, "RehberBtn3", {.click = ON(PickNumber)}};
    Ctl<TKorMaskEdit> mskTar1{KaynakGrp, "mskTar1", {.label = 1242, .chars = 12}};
    Ctl<TKorMaskEdit> mskTar2{KaynakGrp, "mskTar2", {.chars = 12}};
    Ctl<TKorEdit> edtCari1{KaynakGrp, "edtCari1",
        {.label = 27575, .chars = 17, .max = 15, .button = "edtCari1Reh", .lookup = &Customers, .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> edtCari2{KaynakGrp, "edtCari2",
        {.chars = 17, .max = 15, .button = "edtCari2Reh", .lookup = &Customers}};
    Ctl<TKorEdit> edtTesCari1{KaynakGrp, "edtTesCari1",
        {.label = 28023, .chars = 17, .max = 15, .button = "edtTesCari1Reh", .lookup = &Customers, .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> edtTesCari2{KaynakGrp, "edtTesCari2",
        {.chars = 17, .max = 15, .button = "edtTesCari2Reh", .lookup = &Customers}};
    // Each bound of the two code ranges holds a single character, so a range here runs from one
    // one-character code to another.
    Ctl<TKorEdit> Kod1__1{KaynakGrp, "Kod1__1",
        {.label = 1117, .chars = 17, .max = 1, .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> Kod1__2{KaynakGrp, "Kod1__2", {.chars = 17, .max = 1}};
    Ctl<TKorEdit> Kod2__1{KaynakGrp, "Kod2__1",
        {.label = 1118, .chars = 17, .max = 1, .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> Kod2__2{KaynakGrp, "Kod2__2", {.chars = 17, .max = 1}};
    Ctl<TCheckBox> chbRaporAmacli{KaynakGrp, "chbRaporAmacli", {.msg = 28024}};
    Ctl<TCheckBox> EFatCariGetir{KaynakGrp, "EFatCariGetir", {.msg = 28025, .click = ON(KindChange)}};
    Ctl<TCheckBox> chbFiyatArtis{KaynakGrp, "chbFiyatArtis", {.msg = 28026}};
    Ctl<TCheckBox> cbIadeHesapKullan{KaynakGrp, "cbIadeHesapKullan", {.msg = 28027}};
    Ctl<TGroupBox> YeniGrp{tsOnsorgu, "YeniGrp", {.msg = 28028}};
    Ctl<TKorMaskEdit> Tarih{YeniGrp, "Tarih", {.label = 503, .chars = 12, .documentDay = true}};
    // Reacts to each change of the text, not on leaving the field as the range bounds do.
    Ctl<TKorEdit> Numara{YeniGrp, "Numara", {.label = 1580, .chars = 17, .max = 15, .change = ON(NumaraChange)}};
    Ctl<TKorEdit> ResmiBelgeNumarasi{YeniGrp, "ResmiBelgeNumarasi", {.label = -5229, .chars = 17, .max = 16}};
    Ctl<TKorEdit> StokKodu{YeniGrp, "StokKodu",
        {.label = 500, .chars = 17, .max = 35, .button = "StokKoduReh", .lookup = &Stocks}};
    Ctl<TKorMaskEdit> fiyatTarihi{YeniGrp, "fiyatTarihi", {.label = 28029, .chars = 12}};
    Ctl<TComboBox> StokEk{YeniGrp, "StokEk", {.label = 28030, .chars = 20}};
    Ctl<TCheckBox> basimyap{YeniGrp, "basimyap", {.msg = 28031}};
    Ctl<TCheckBox> chbBForm{YeniGrp, "chbBForm", {.msg = 28032}};
    Ctl<TTabSheet> tsListe{SayfaKontrol, "tsListe", {.msg = 28033}};
    Ctl<TStrGrid> sgListe{tsListe, "sgListe", {.align = alClient, .dblclick = ON(sgListeDblClick)}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TKorBitButton> TamamBtn{AltPnl, "TamamBtn", {.msg = 28034, .click = ON(TamamBtnClick)}};
    Ctl<TKorBitButton> btnTumu{AltPnl, "btnTumu", {.msg = 28035, .click = ON(MarkAllClick)}};
    Ctl<TKorBitButton> BitBtn1{AltPnl, "BitBtn1", {.msg = 28036, .click = ON(BitBtn1Click)}};
    Ctl<TKorBitButton> IptalBtn{AltPnl, "IptalBtn", {.msg = 9712, .click = ON(IptalBtnClick)}};
    Ctl<TStatusBar> sb{this, "sb", {.align = alBottom}};
    // clang-format on
private:
    TFiyatFarkiSecenekleri Options();
    // The tuples point at the edits owned by this form, so they must not be kept longer than the
    // form lives.
    std::vector<std::tuple<const char*, TKorEdit*, TKorEdit*>> Ranges();
    // Declared noreturn: it has to leave by an exception, and callers may treat the code after it
    // as unreachable. A body that came back would be undefined behaviour.
    [[noreturn]] void Refuse(TWinControl* field, const QString& reason);
    void ListSources();
    void ShowResult(const std::vector<TFiyatFarkiBelgesi>& documents);
    void KindChange(TComponent*);
    void PickNumber(TComponent* button);
    void NumaraChange(TComponent*);
    void FirstBoundExit(TComponent* edit);
    void TamamBtnClick(TComponent*);
    void sgListeDblClick(TComponent*);
    void MarkAllClick(TComponent*);
    void BitBtn1Click(TComponent*);
    void IptalBtnClick(TComponent*) { Close(); }
    // A copy of its own, apart from what Options() returns: later typing in the fields does not
    // alter it until a method assigns it again.
    TFiyatFarkiSecenekleri accepted;
    std::vector<TFiyatFarkiKaynagi> sources;  // the rows of the list
};
