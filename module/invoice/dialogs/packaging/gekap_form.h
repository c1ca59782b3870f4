// The recycling contribution (GEKAP) of invoices on three pages: documents, the lines of one, the packaging of a line.
// As a program of the menu it shows all documents; from an invoice only that one.
#pragma once
#include "module/data/cards/official_number.h"
#include "module/invoice/dialogs/packaging/item_fields.h"
#include "module/invoice/lines/packaging/gekap_engine.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
struct TUstBilgiler;
struct TGnlKalem;

// For a line that has its row, with the quantity that it has in memory. True: the line has taken the two amounts.
bool GekapKalemFormuAc(TComponent* owner, const TUstBilgiler& header, TGnlKalem& line);
void GekapIthalatFormuAc(TComponent* owner, const TUstBilgiler& header);

// For lines and packaging, showing a record copies it into AktifKalem or AktifAmbalaj and fills
// the fields from it. The save handlers read the fields back into that copy and hand it to
// GekapEngine. Each page relies on the record above it: KalemKaydet needs AktifBelge, and
// AmbalajKaydet needs AktifKalem.
class TfrmGekapGiris : public TKorForm {
public:
    explicit TfrmGekapGiris(TComponent* owner);
    void Create() override;
    void FaturadanAc(TGekapBelgeTip kind, const TUstBilgiler& header, const TInvoiceLine& line = {});
    void KorDSMes(TNavAction action) override;

    // clang-format off
    Ctl<TPageControl> pgMain{this, "pgMain"};

    Ctl<TTabSheet> tsBelgeler{pgMain, "tsBelgeler", {.msg = 23024}};
    Ctl<TComboBox> cmbBelgeTipi{tsBelgeler, "cmbBelgeTipi", {.label = 23027, .chars = 12, .change = ON(cmbBelgeTipiChange)}};
    Ctl<TKorEdit> edtFatNo{tsBelgeler, "edtFatNo", {.label = 1142, .chars = 17, .max = OfficialNumberLength, .button = "FatRehBtn"}};
    Ctl<TKorEdit> edtCari{tsBelgeler, "edtCari", {.label = 1592, .chars = 17, .max = 15}};
    // Focus that reaches this field starts BelgeKaydet through the enter event, so going on past
    // the last entry saves without a button. golgeText2 and GolgeText3 do the same for a line and
    // for a packaging row, so they belong after the fields whose values they save.
    Ctl<TKorEdit> GolgeText{tsBelgeler, "GolgeText", {.chars = -1, .enter = ON(BelgeKaydet)}};
    Ctl<TStrGrid> grdBelgeler{tsBelgeler, "grdBelgeler", {.dblclick = ON(SeciliBelgeyiGoster)}};

    Ctl<TTabSheet> tsKalemler{pgMain, "tsKalemler", {.msg = 23025}};
    Ctl<TGroupBox> grpStok{tsKalemler, "grpStok", {.msg = 23028}};
    Ctl<TKorEdit> edtSira{grpStok, "edtSira", {.label = 23029, .chars = 5}};
    Ctl<TKorEdit> edtStokKodu{grpStok, "edtStokKodu", {.label = 500, .chars = 20, .button = "RehberBtn1"}};
    Ctl<TKorEdit> edtStokAdi{grpStok, "edtStokAdi", {.label = 1575, .chars = 28}};
    // KalemGoster enables it for ktHarici lines only. TGekapFields::Calculate reads the quantity
    // and the unit only while this field is enabled, so the state of the control also decides
    // whose quantity counts.
    Ctl<TKorEdit> edtMiktar{grpStok, "edtMiktar", {.label = 501, .chars = 12, .nds = ndstMiktar, .exit = ON(KalemHesapla)}};
    Ctl<TComboBox> cmbOlcuBr{grpStok, "cmbOlcuBr", {.label = 23022, .chars = 8, .change = ON(KalemHesapla)}};
    Ctl<TGroupBox> grpTutar{tsKalemler, "grpTutar", {.msg = 23030}};
    Ctl<TKorEdit> edtBirimFiyat{grpTutar, "edtBirimFiyat", {.label = 23023, .chars = 12, .nds = ndstFiyat}};
    Ctl<TKorEdit> edtParaBirimi{grpTutar, "edtParaBirimi", {.label = 23031, .chars = 5}};
    Ctl<TKorEdit> edtGSTutar{grpTutar, "edtGSTutar", {.label = 961, .chars = 12, .nds = ndstTutar}};
    // The status affects the amount and also whether cmbDayanak can be used, so a change goes
    // through the same handler as quantity and unit.
    Ctl<TComboBox> cmbDurum{grpTutar, "cmbDurum", {.label = 23020, .chars = 24, .change = ON(KalemHesapla)}};
    Ctl<TComboBox> cmbDayanak{grpTutar, "cmbDayanak", {.label = 23021, .chars = 52}};
    // KalemKaydet asks for another focus on each of its paths. If the focus stayed here, the enter
    // event could not come again for a second attempt.
    Ctl<TKorEdit> golgeText2{grpTutar, "golgeText2", {.chars = -1, .enter = ON(KalemKaydet)}};
    Ctl<TStrGrid> grdKalemler{tsKalemler, "grdKalemler", {.dblclick = ON(SeciliKalemiGoster)}};
    Ctl<TButton> btnKalemEkle{tsKalemler, "btnKalemEkle", {.msg = 23032, .click = ON(btnKalemEkleClick)}};
    Ctl<TButton> btnStokEkle{tsKalemler, "btnStokEkle", {.msg = 23033, .click = ON(btnStokEkleClick)}};

    Ctl<TTabSheet> tsAmbalaj{pgMain, "tsAmbalaj", {.msg = 23026}};
    Ctl<TLabel> lblKalem{tsAmbalaj, "lblKalem", {.chars = 80}};  // whose packaging it is
    Ctl<TGroupBox> grpAmbalaj{tsAmbalaj, "grpAmbalaj", {.msg = 23026}};
    // Leaving the field loads the item of the typed code into AktifAmbalaj. Until that has
    // happened there is nothing for AmbalajHesapla to calculate or AmbalajKaydet to save.
    Ctl<TKorEdit> edtAmbalajKod{grpAmbalaj, "edtAmbalajKod", {.label = 500, .chars = 20, .max = 35, .button = "RehberBtn2",
        .exit = ON(edtAmbalajKodExit)}};
    Ctl<TKorEdit> edtAmbalajAd{grpAmbalaj, "edtAmbalajAd", {.label = 1575, .chars = 28}};
    Ctl<TKorEdit> edtMiktar2{grpAmbalaj, "edtMiktar2", {.label = 501, .chars = 12, .nds = ndstMiktar, .exit = ON(AmbalajHesapla)}};
    Ctl<TComboBox> cmbOlcuBr2{grpAmbalaj, "cmbOlcuBr2", {.label = 23022, .chars = 8, .change = ON(AmbalajHesapla)}};
    // Not one of packagingFields, since lines have no such mark. Whatever shows, clears or saves a
    // packaging row must therefore handle this box separately.
    Ctl<TCheckBox> chkBirincil{grpAmbalaj, "chkBirincil", {.text = "Birincil Ambalaj"}};
    Ctl<TGroupBox> grpTutar2{tsAmbalaj, "grpTutar2", {.msg = 23030}};
    Ctl<TKorEdit> edtBirimFiyat2{grpTutar2, "edtBirimFiyat2", {.label = 23023, .chars = 12, .nds = ndstFiyat}};
    Ctl<TKorEdit> edtParaBirimi2{grpTutar2, "edtParaBirimi2", {.label = 23031, .chars = 5}};
    Ctl<TKorEdit> edtGSTutar2{grpTutar2, "edtGSTutar2", {.label = 961, .chars = 12, .nds = ndstTutar}};
    Ctl<TComboBox> cmbDurum2{grpTutar2, "cmbDurum2", {.label = 23020, .chars = 24, .change = ON(AmbalajHesapla)}};
    Ctl<TComboBox> cmbDayanak2{grpTutar2, "cmbDayanak2", {.label = 23021, .chars = 52}};
    Ctl<TKorEdit> GolgeText3{grpTutar2, "GolgeText3", {.chars = -1, .enter = ON(AmbalajKaydet)}};
    Ctl<TStrGrid> grdAmbalaj{tsAmbalaj, "grdAmbalaj", {.dblclick = ON(SeciliAmbalajiGoster)}};

    Ctl<TCheckBox> chkStharUpdate{this, "chkStharUpdate", {.text = "Hesaplanan Tutarları Belgeye Taşı"}};
    Ctl<TButton> btnKapat{this, "btnKapat", {.msg = 23034, .click = ON(btnKapatClick)}};
    // clang-format on
protected:
    void Activate() override;
    void DoClose(TCloseAction& action) override;
private:
    // gekap_form.cpp: the form and its documents
    TRehberBtn& Picker(const char* name) { return *static_cast<TRehberBtn*>(FindComponent(name)); }
    static void FillGrid(TStrGrid& grid, const std::vector<QStringList>& rows);
    // Row 0 holds the headings, so row 3 stands for list[2]. On row 0 the subtraction gives -1,
    // which as size_t is larger than any list, and the answer is nullptr; the same goes for an
    // empty list. The grid must have been filled in the order of the list. The pointer goes into
    // the list itself, so copy the item before the list is filled again.
    template <class T> static const T* FocusedItem(const TStrGrid& grid, const std::vector<T>& list)
    {
        return size_t(grid.Row() - 1) < list.size() ? &list[size_t(grid.Row() - 1)] : nullptr;
    }
    static bool MayWrite(bool isNew);  // if not, the user is told
    static bool ConfirmDelete(const QString& question);
    void btnKapatClick(TComponent*) { Close(); }
    void pgMainChange(TComponent*);
    void BelgeleriGetir();
    void ReadMoreDocuments(TComponent*);
    TTableCondition InvoicesOfKind() const;
    void cmbBelgeTipiChange(TComponent*);
    void FatRehBtnClick(TComponent*);
    void OpenInvoice(TComponent*);
    void YeniBelge(TComponent*);
    void SeciliBelgeyiGoster(TComponent*);
    void BelgeGoster(const TBelgeItem& document);
    void BelgeKaydet(TComponent*);
    void BelgeSil(TComponent*);

    // gekap_lines.cpp: lines and packaging
    void KalemleriGoster();
    void KalemGoster(const TBelgeKalem& line);
    void SeciliKalemiGoster(TComponent*);
    void KalemTemizle(TComponent*);
    void KalemHesapla(TComponent*);
    void KalemKaydet(TComponent*);
    void KalemSil(TComponent*);
    void btnKalemEkleClick(TComponent*);
    void btnStokEkleClick(TComponent*);
    void RehberBtn1Click(TComponent*);
    void AmbalajlariGoster();
    void SeciliAmbalajiGoster(TComponent*);
    void AmbalajTemizle(TComponent*);
    void edtAmbalajKodExit(TComponent*);
    void AmbalajHesapla(TComponent*);
    void AmbalajKaydet(TComponent*);
    void AmbalajSil(TComponent*);

    // These groups hold references to the controls, which are bound while the form is constructed.
    // Members are initialised in the order of their declaration, so both groups must stay below
    // the controls that they name. The order of the values is that of the members of TGekapFields.
    const TGekapFields lineFields{*edtStokKodu, *edtStokAdi, *edtMiktar, *cmbOlcuBr, *edtBirimFiyat, *edtParaBirimi,
        *edtGSTutar, *cmbDurum, *cmbDayanak};
    const TGekapFields packagingFields{*edtAmbalajKod, *edtAmbalajAd, *edtMiktar2, *cmbOlcuBr2, *edtBirimFiyat2,
        *edtParaBirimi2, *edtGSTutar2, *cmbDurum2, *cmbDayanak2};
    // Owns KalemList and AmbalajList, from which the two lower grids are filled.
    TGEKAPEngine GekapEngine;
    // The handlers for lines dereference it without asking, so a document must be active before
    // the page of lines can be used.
    std::optional<TBelgeItem> AktifBelge;
    // A copy, not a pointer into KalemList: it may hold a line that is not saved yet, with
    // INCKEYNO 0, and it outlives a new filling of the list.
    std::optional<TBelgeKalem> AktifKalem;
    // Empty while no packaging row is chosen and no code has been accepted. INCKEYNO 0 in it means
    // a new row, any other value a change of that row.
    std::optional<TAmbalaj> AktifAmbalaj;
    bool FromFatura = false;
    int documentsWanted = 200;  // more come when the user scrolls to the end
};
