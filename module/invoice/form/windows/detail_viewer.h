// Shows one stored document of any kind, read-only: header, notes, lines, totals, files. FaturaDetayGoster
// (form_helpers.h) opens it.
#pragma once
#include "module/invoice/document/document.h"
#include "module/ui/controls/document_images.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "module/stock/serials/serial_records.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/menu.h"
#include <QHash>

// serial numbers by line number, of a document that is not in the database
struct TSeriSozlugu : QHash<int, TSeriListesi> {};

// The same as FaturaDetayGoster, to a user who is to agree: true, he pressed OK.
bool BelgeyiOnaylat(const QString& Kod, const TGnlFatNo& No, const TCariKodu& CariKod, int DepoTuru);

// The controls are members that build themselves: each names its parent first, be it the form or a
// member declared above it. C++ initialises members in the order of declaration, so a parent has
// to stand before its children; moving KalemTS above SayfaKontrol would hand it a parent that does
// not exist yet.
class TFatDetFrm : public TKorForm {
public:
    // With its lines, and its totals as they are to be shown
    TFatDetFrm(TComponent* owner, TGnlFat& document, bool mayPrint, const TSeriSozlugu* serials = nullptr);

    Ctl<TPageControl> SayfaKontrol{this, "SayfaKontrol", {.align = alClient}};
    Ctl<TTabSheet> KalemTS{SayfaKontrol, "KalemTS"};
    Ctl<TGroupBox> FaturaSabitGrp{KalemTS, "FaturaSabitGrp", {.msg = 1591, .align = alTop}};
    // Labels here are message numbers, while NldvColumnCaption names columns by text. 1580, 503
    // and 1121 are also the numbers of FATIRS_NO, TARIH and CARI_KODU there, so a renumbering has
    // to be made in both places.
    Ctl<TEdit> Numara{FaturaSabitGrp, "Numara", {.label = 1580, .chars = 17}};
    Ctl<TEdit> Tarih{FaturaSabitGrp, "Tarih", {.label = 503, .chars = 10}};
    Ctl<TEdit> CariKod{FaturaSabitGrp, "CariKod", {.label = 1121, .chars = 34}};
    Ctl<TEdit> edtTescari{FaturaSabitGrp, "edtTescari", {.label = 2682, .chars = 34}};
    Ctl<TEdit> ResmiBelgeNumarasi{FaturaSabitGrp, "ResmiBelgeNumarasi", {.label = 9755, .chars = 17}};
    Ctl<TEdit> Tipi{FaturaSabitGrp, "Tipi", {.label = 530, .chars = 12}};
    Ctl<TEdit> OzelKod1{FaturaSabitGrp, "OzelKod1", {.label = 728, .chars = 3}};
    Ctl<TEdit> OzelKod2{FaturaSabitGrp, "OzelKod2", {.label = 729, .chars = 3}};
    Ctl<TEdit> Aciklama{FaturaSabitGrp, "Aciklama", {.label = 509, .chars = 24}};
    Ctl<TEdit> exportrefnumara{FaturaSabitGrp, "exportrefnumara", {.label = 9760, .chars = 20}};
    Ctl<TEdit> BaglantiNo{FaturaSabitGrp, "BaglantiNo", {.label = 9761, .chars = 8}};
    Ctl<TEdit> TalepEden{FaturaSabitGrp, "TalepEden", {.label = 9762, .chars = 24}};
    Ctl<TEdit> kosulkodu{FaturaSabitGrp, "kosulkodu", {.label = 1907, .chars = 9}};
    Ctl<TEdit> projekodu{FaturaSabitGrp, "projekodu", {.label = 1588, .chars = 16}};
    Ctl<TEdit> testtar{FaturaSabitGrp, "testtar", {.label = 519, .chars = 10}};
    Ctl<TEdit> isttesttar{FaturaSabitGrp, "isttesttar", {.label = 3059, .chars = 10}};
    Ctl<TEdit> irsnolist{FaturaSabitGrp, "irsnolist", {.label = 9763, .chars = 34}};
    Ctl<TCheckBox> KDVDahil{FaturaSabitGrp, "KDVDahil", {.msg = 9764}};
    Ctl<TGroupBox> FaturaEkGrp{KalemTS, "FaturaEkGrp", {.msg = 9765, .align = alTop}};
    // alClient takes the room that the two boxes aligned to the top leave, so the list shrinks
    // when those boxes grow.
    Ctl<TStrGrid> KalemListesi{KalemTS, "KalemListesi", {.align = alClient}};
    // Held by Own and not by Ctl, with the form as owner: a popup menu has no place in the layout
    // of a page.
    Own<TPopupMenu> PopSeri{this, "PopSeri"};
    Ctl<TStatusBar> sbAltBilgi{KalemTS, "sbAltBilgi"};
    Ctl<TTabSheet> ToplamTS{SayfaKontrol, "ToplamTS", {.msg = 9766}};
    Ctl<TGroupBox> Toplamlar1Grp{ToplamTS, "Toplamlar1Grp", {.msg = 9767, .align = alLeft}};
    Ctl<TGroupBox> Toplamlar2Grp{ToplamTS, "Toplamlar2Grp", {.msg = 9768, .align = alLeft}};
    Ctl<TStrGrid> KdvListesi{Toplamlar2Grp, "KdvListesi", {.align = alClient}};  // all rates of the document
    Ctl<TLabel> lblIstisnaKod{Toplamlar2Grp, "lblIstisnaKod", {.align = alBottom}};
    Ctl<TLabel> lblOKC{Toplamlar2Grp, "lblOKC", {.align = alBottom}};
    // Fills what the two boxes on the left leave of the totals page.
    Ctl<TKorImage> NIfatura{ToplamTS, "NIfatura", {.align = alClient}};
    // Child of the form itself and not of a tab, so the buttons stay in reach whichever page is
    // open.
    Ctl<TPanel> AltGrp{this, "AltGrp", {.align = alBottom}};
    Ctl<TCheckBox> Basim{AltGrp, "Basim", {.msg = 9769}};
    Ctl<TKorBitButton> OKBtn{AltGrp, "OKBtn", {.msg = 1015}};
    Ctl<TKorBitButton> IptalBtn{AltGrp, "IptalBtn", {.msg = 1029}};
private:
    void ShowHeader();
    void ShowNotes();
    void ShowLines();
    void ShowTotals();
    void ShowIstisnaValue();
    void ShowOkcBilgi();
    // Takes its caption as text, unlike the fixed fields above with their message numbers, so it
    // suits captions known only at run time.
    TEdit* AddField(TWinControl* box, const QString& name, const QString& caption, const QString& text, int width);
    QString Requester() const;
    void SeriBilgileri1Click(TComponent*);  // of the line that is chosen
    // A reference to the caller's document, not a copy: the document must live longer than the
    // form.
    TGnlFat& fat;
    // Null unless the caller passes a dictionary, so test it before use. It too stays the caller's
    // and must outlive the form.
    const TSeriSozlugu* const serials;
};
