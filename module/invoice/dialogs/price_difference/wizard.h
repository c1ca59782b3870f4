// Three pages from a saved purchase invoice to the document that bills its price differences: how to compare, which
// lines, and the new document with its preview.
#pragma once
#include "module/invoice/engine/price_difference/price_dif.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/web_view.h"

bool ShowPriceDifferenceForm(TComponent* owner, const TGnlFat& invoice);  // as it is stored; true: a document was made

// The three pages share one form object, so later pages read the answers straight from the
// controls and from `differences`. Moving between pages goes through GoTo, which keeps one tab
// visible at a time.
class TfrmFiyatFarki : public TKorForm {
public:
    // The invoice is kept by reference and must outlive the form.
    TfrmFiyatFarki(TComponent* owner, TGnlFat& invoice);
    bool NeedsFormNavigator() const override { return false; }
    void KeyDown(uint16_t& key, unsigned shift) override;

    // clang-format off
    Ctl<TPageControl> SayfaKontrol{this, "SayfaKontrol", {.align = alClient}};

    Ctl<TTabSheet> tsGiris{SayfaKontrol, "tsGiris", {.text = "Bilgi"}};
    Ctl<TGroupBox> grpKaynak{tsGiris, "grpKaynak", {.text = "Kaynak Olarak Kullanılacak Fatura "}};
    Ctl<TKorEdit> edtFatNo{grpKaynak, "edtFatNo", {.text = "Fatura No:", .chars = 17}};
    Ctl<TKorEdit> edtCariKod{grpKaynak, "edtCariKod", {.text = "Cari Kod:", .chars = 17}};
    Ctl<TKorEdit> edtTarih{grpKaynak, "edtTarih", {.text = "Tarih:", .chars = 10}};
    // Decides what the prices are compared with. Its change handler enables the next two fields
    // for the price list and disables them for orders.
    Ctl<TComboBox> cmbFiyatFark{grpKaynak, "cmbFiyatFark", {.label = 23010, .chars = 24, .change = ON(cmbFiyatFarkChange)}};
    // Starts at today's date. If it is invalid when comparing with a price list, the wizard does
    // not go on but puts the focus back here; against orders it is not checked.
    Ctl<TKorMaskEdit> edtFiyatTarihi{grpKaynak, "edtFiyatTarihi", {.text = "Fiyat Tarihi", .chars = 10}};
    Ctl<TCheckBox> cbFiyatAzalisDahilEt{grpKaynak, "cbFiyatAzalisDahilEt", {.text = "Fiyatında Azalışı Olan Kalemler Dahil Edilsin"}};
    Ctl<TRadioGroup> rdgFiyat{tsGiris, "rdgFiyat", {.msg = 23011}};
    // Filled as invoice, waybill, order. rdgOlusacakBelgeClick relies on the invoice being item 0.
    Ctl<TRadioGroup> rdgOlusacakBelge{tsGiris, "rdgOlusacakBelge", {.msg = 3297, .click = ON(rdgOlusacakBelgeClick)}};
    Ctl<TCheckBox> cbIadeHesapKullan{tsGiris, "cbIadeHesapKullan", {.text = "Fişte İade Hesapları Kullanılsın"}};
    Ctl<TButton> btnGirisIleri{tsGiris, "btnGirisIleri", {.text = "İleri", .click = ON(btnGirisIleriClick)}};
    // Has no click handler, like the other two exit buttons: the constructor turns all three into
    // cancel buttons.
    Ctl<TButton> btnGirisCik{tsGiris, "btnGirisCik", {.text = "&Çıkış"}};

    Ctl<TTabSheet> tsSiparis{SayfaKontrol, "tsSiparis", {.text = "Ön Sorgu"}};
    Ctl<TLabel> lblFat{tsSiparis, "lblFat", {.text = "- Fatura Bilgileri"}};
    // Leads the second page: its current row is the one that is toggled, and a click on it
    // refreshes the figures in stFark and moves ncSip along.
    Ctl<TStrGrid> ncFat{tsSiparis, "ncFat", {.click = ON(ShowDifferenceTotals), .dblclick = ON(ToggleRow)}};
    Ctl<TLabel> lblSip{tsSiparis, "lblSip", {.text = "- Müşteri Sipariş Bilgileri"}};
    // Only follows ncFat: it has no handlers for clicks, is left out of the tab order and is
    // hidden when comparing with a price list.
    Ctl<TStrGrid> ncSip{tsSiparis, "ncSip"};
    Ctl<TButton> btnOnIleri{tsSiparis, "btnOnIleri", {.text = "İleri", .click = ON(btnOnIleriClick)}};
    Ctl<TButton> btnOnGeri{tsSiparis, "btnOnGeri", {.text = "&Geri", .click = ON(PreviousPage)}};
    Ctl<TButton> btnOnCik{tsSiparis, "btnOnCik", {.text = "&Çıkış"}};
    Ctl<TStatusBar> stFark{tsSiparis, "stFark", {.align = alBottom}};

    Ctl<TTabSheet> tsOnizle{SayfaKontrol, "tsOnizle", {.text = "Oluşacak Belge"}};
    Ctl<TGroupBox> grpYeni{tsOnizle, "grpYeni", {.text = "Yeni Belge", .align = alLeft}};
    Ctl<TKorMaskEdit> Tarih{grpYeni, "Tarih", {.label = 503, .chars = 10, .documentDay = true}};
    Ctl<TKorEdit> Numara{grpYeni, "Numara", {.label = 1142, .chars = 17, .max = 15, .exit = ON(NumaraExit), .change = ON(NumaraChange)}};
    Ctl<TComboBox> StokEk{grpYeni, "StokEk", {.label = 23012, .chars = 24, .change = ON(StokEkChange)}};
    Ctl<TKorEdit> StokKodu{grpYeni, "StokKodu", {.label = 500, .chars = 20, .max = 35, .button = "StokKoduReh", .exit = ON(StokKoduExit)}};
    Ctl<TCheckBox> chbKumule{grpYeni, "chbKumule", {.text = "Kümülasyon Yapılsın"}};
    Ctl<TComboBox> ozelkod1{grpYeni, "ozelkod1", {.text = "Özel Kod 1", .chars = 4}};
    Ctl<TKorEdit> ozelkod1_tablodan{grpYeni, "ozelkod1_tablodan", {.text = "Özel Kod 1", .chars = 4, .max = 1,
        .button = "ozelkod1_tablodanrehbtn", .exit = ON(ozelkod1_tablodanExit)}};
    Ctl<TCheckBox> chbBForm{grpYeni, "chbBForm", {.text = "B Formu"}};
    Ctl<TComboBox> cmbReferans{grpYeni, "cmbReferans", {.label = 23013, .chars = 24, .change = ON(cmbReferansChange)}};
    Ctl<TKorEdit> edtReferans{grpYeni, "edtReferans", {.text = "Referans Kodu", .chars = 15, .max = 15,
        .button = "rhbReferansKod", .exit = ON(edtReferansExit)}};
    Ctl<TKorWebBrowser> wb{tsOnizle, "wb"};
    Ctl<TButton> btnOnIzle{tsOnizle, "btnOnIzle", {.text = "Oluşacak Belge", .click = ON(btnOnIzleClick)}};
    Ctl<TButton> btnOnIzleKaydet{tsOnizle, "btnOnIzleKaydet", {.text = "&Kaydet", .click = ON(btnOnIzleKaydetClick)}};
    Ctl<TButton> btnOnIzleGeri{tsOnizle, "btnOnIzleGeri", {.text = "&Geri", .click = ON(PreviousPage)}};
    Ctl<TButton> btnOnIzleCik{tsOnizle, "btnOnIzleCik", {.text = "&Çıkış"}};
    // clang-format on
private:
    // wizard.cpp: the first two pages
    void cmbFiyatFarkChange(TComponent*);
    void rdgOlusacakBelgeClick(TComponent*);
    void btnGirisIleriClick(TComponent*);
    // Serves the back buttons of both later pages and tells them apart by the active page. From
    // the preview it returns to the line grids, otherwise to the first page.
    void PreviousPage(TComponent*);
    void GoTo(TTabSheet& page, TWinControl& field);
    void AddColumns(TStrGrid& grid);
    // Needs `differences` to be built for the comparison now chosen in cmbFiyatFark, since that
    // choice decides which columns and which grid are shown.
    void FillGrids();
    // Set as the look handler of both grids by AddColumns. It reads `differences`, so rows beyond
    // its size are left alone.
    void CellLook(int col, int row, TCellLook& look);
    void ToggleRow(TComponent*);
    // A click handler that is also called directly, by FillGrids and ToggleRow, to bring the
    // status bar up to date; the argument is not used.
    void ShowDifferenceTotals(TComponent*);

    // new_document_page.cpp
    void SetUpNewDocumentPage();
    void btnOnIleriClick(TComponent*);
    void PrepareNewDocumentPage(TAltFat kind);
    void NumaraChange(TComponent*);
    void NumaraExit(TComponent*);
    void StokEkChange(TComponent*);
    void StokKoduExit(TComponent*);
    void ozelkod1_tablodanExit(TComponent*);
    void cmbReferansChange(TComponent*);
    void edtReferansExit(TComponent*);
    void btnOnIzleClick(TComponent*);
    void btnOnIzleKaydetClick(TComponent*);
    // The name must be that of a TRehberBtn on this form: the cast does not check the type, and
    // the pointer is dereferenced without a test for null.
    TRehberBtn& Picker(const char* name) { return *static_cast<TRehberBtn*>(FindComponent(name)); }
    bool NumberFitsCustomer() const;  // if not, the user is told
    TWinControl* FaultyField();
    bool ApplyWizardSettings();

    // Not owned. ShowPriceDifferenceForm passes its local copy of the stored invoice, which lives
    // until ShowModal has returned.
    TGnlFat& FGnlfat;
    // Holds the compared rows and which of them are selected; empty until the first page has been
    // completed. The "E" and "H" in the grids are only a reflection of it.
    TDifferences differences;
    // Has no value when the form is made, and the handlers of the first two pages do not touch it.
    std::optional<TPriceDif> InvDifObj;
};
