// How a document is paid that is closed at once: in cash, by cards, or both.
#pragma once
#include "module/banking/card_records.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/button.h"

class TfrmOdemeGiris : public TKorForm {
public:
    TfrmOdemeGiris(TComponent* owner, const TGnlFat& document);

    // clang-format off
    Ctl<TGroupBox> grpOdeme{this, "grpOdeme", {.text = "Ödeme"}};
    Ctl<TKorEdit> KartKodu{grpOdeme, "KartKodu", {.label = 20103, .chars = 15, .max = 15, .button = "KartKoduRehBtn",
        .exit = ON(KartKoduExit)}};
    Ctl<TKorEdit> Taksit{grpOdeme, "Taksit", {.text = "Taksit", .chars = 4, .max = 2}};
    Ctl<TKorEdit> KartNo{grpOdeme, "KartNo", {.text = "Numara", .chars = 20, .max = 19}};
    Ctl<TKorEdit> Tutar{grpOdeme, "Tutar", {.text = "Tutar", .chars = 14, .nds = ndstTutar}};
    Ctl<TButton> btnEkle{grpOdeme, "btnEkle", {.text = "&Ekle", .click = ON(btnEkleClick)}};
    Ctl<TStrGrid> Liste{this, "Liste"};
    Ctl<TLabel> lblKalan{this, "lblKalan", {.chars = 30}};
    Ctl<TButton> btnSil{this, "btnSil", {.text = "&Sil", .click = ON(btnSilClick)}};
    Ctl<TButton> btnTamam{this, "btnTamam", {.text = "&Tamam", .click = ON(btnTamamClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
    // clang-format on
    std::vector<TTahsilatList> Satirlar;
private:
    void KartKoduExit(TComponent*);
    void btnEkleClick(TComponent*);
    void btnSilClick(TComponent*);
    void btnTamamClick(TComponent*);
    double Left() const;
    void ShowLines();
    bool FindCard(TTahsilatList& line) const;  // false: there is none, and the user was told
    const TGnlFat& document;
    const bool company;  // cards of the company
};

// None: the user went back. What was typed for the document earlier counts as long as it fits its total; where no
// dialog may open all is paid in cash.
std::optional<TKartListe> OdemeGir(TComponent* owner, const TGnlFat& document);
