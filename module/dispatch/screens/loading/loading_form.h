// The loading order (60): which dispatch lines go onto which truck, and how full it is.
#pragma once
#include "module/dispatch/engine/open_dispatches.h"
#include "module/dispatch/screens/shipping_form.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/pickers/card_pickers.h"

// Declares the loading order screen, built on the general shipping form. The base class drives the
// work and calls the overrides here to list the open dispatches, collect the marked ones and show
// or take the header and lines. The first page works on openLines and openDispatches, the truck
// part on the truck, its load and the drivers who belong to its plate. Which of the two lists the
// grid shows depends on whether the form works cumulatively, by whole dispatches, or line by line.
struct TLoadingGridLine : TSevkTra {};

// Parents such as tsSip, grpUst, grpDetay and grpKaynak come from the base class, which is built
// first, so the controls below can be hung on them in their initialisers.
class TFrmYukle : public TShippingForm {
public:
    explicit TFrmYukle(TComponent* owner);

    // clang-format off
    Ctl<TPageControl> pageSorgu{tsSip, "pageSorgu", {.align = alTop}};
    Ctl<TTabSheet> tsSorgu{pageSorgu, "tsSorgu", {.text = "Ön Sorgulama"}};
    Ctl<TGroupBox> grpSevk{tsSorgu, "grpSevk"};
    TDateRangeFields neTar{grpSevk, "neTar", 2336};
    // Its picker is narrowed in SetUpFilters to dispatches that can still be loaded.
    TCodeRangeFields neNo{grpSevk, "neNo", {.label = 2237, .lookup = &Dispatches, .padded = true}};
    TCodeRangeFields neCKod{grpSevk, "neCKod", {.label = 943, .lookup = &cards::Customers}};
    TCodeRangeFields TesCar{grpSevk, "TesCar", {.label = 2589, .lookup = &cards::Customers}};
    // Has no say in cumulative mode, where ListSources sorts by line.
    Ctl<TRadioGroup> rgSiralama{tsSorgu, "rgSiralama", {.msg = 32032}};
    Ctl<TTabSheet> tsDiger{pageSorgu, "tsDiger", {.msg = 32033}};
    Ctl<TGroupBox> grpCari{tsDiger, "grpCari"};
    TCodeRangeFields CariKod{grpCari, "CariKod", {.text = "Teslim Cari Kod1", .max = 8, .lookup = &cards::CustomerCodes1,
        .checked = true}};
    // Enabled only for a company whose PlasiyerVar is 'E'.
    TCodeRangeFields PlaKod{grpCari, "PlaKod", {.label = 518, .max = 8, .lookup = &cards::Salesmen, .checked = true}};
    // Read as numbers, unlike the other code ranges; SetUpFilters makes both ends integer fields
    // to match.
    TCodeRangeFields edtDepoKod{grpCari, "edtDepoKod", {.label = 508, .max = 4, .lookup = &cards::Depots}};
    Ctl<TGroupBox> grpKodlar{tsDiger, "grpKodlar"};
    Ctl<TKorEdit> neKod1{grpKodlar, "neKod1", {.label = 2524, .chars = 2, .max = 1}};
    Ctl<TKorEdit> neKod2{grpKodlar, "neKod2", {.label = 2525, .chars = 2, .max = 1}};
    Ctl<TGroupBox> grpNotlar{tsDiger, "grpNotlar"};
    Ctl<TKorEdit> neAcik1{grpNotlar, "neAcik1", {.label = 917, .chars = 18, .max = 100}};
    Ctl<TKorEdit> neAcik2{grpNotlar, "neAcik2", {.label = 918, .chars = 18, .max = 100}};
    Ctl<TKorEdit> neAcik3{grpNotlar, "neAcik3", {.label = 919, .chars = 18, .max = 100}};

    Ctl<TKorEdit> Kamyon{grpUst, "Kamyon", {.label = 2214, .chars = 17, .max = 15, .button = "KamyonRehbt",
        .lookup = &Trucks, .exit = ON(KamyonExit)}};
    Ctl<TKorEdit> editSoforIsim{grpUst, "editSoforIsim", {.label = 2773, .chars = 24, .max = 50, .button = "rhbrSofor",
        .lookup = &Drivers, .exit = ON(editSoforIsimExit)}};

    Ctl<TEdit> neCAdi{grpDetay, "neCAdi", {.label = 1447, .chars = 38}};
    Ctl<TEdit> neTesCari{grpDetay, "neTesCari", {.label = 2589, .chars = 38}};
    Ctl<TEdit> neSAdi{grpDetay, "neSAdi", {.label = 32036, .chars = 38}};
    Ctl<TEdit> neYapkod{grpDetay, "neYapkod", {.label = 3129, .chars = 38}};
    Ctl<TEdit> neSevkMik{grpDetay, "neSevkMik__1", {.label = 32574, .chars = 18}};
    // Created under the name neSevkMik__2, so a search by control name has to use that and not the
    // name of the member.
    Ctl<TEdit> neTesMik{grpDetay, "neSevkMik__2", {.chars = 18}};
    Ctl<TEdit> neStokMik{grpDetay, "neStokMik", {.label = 1188, .chars = 18}};
    Ctl<TLabel> Gauge_L{grpKaynak, "Gauge_L", {.msg = 32575}};
    Ctl<TProgressBar> Gauge{grpKaynak, "Gauge"};  // weight and tare against the capacity
    MenuItem opluMalAyrmaListesi1{SipDurumKlm, "opluMalAyrmaListesi1", {.msg = 32569, .click = ON(ShowPicking)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;
    void ListSources() override;
    void ShowMarks() override;
    // Gathers keys, customers and notes from whichever rows carry a mark, whole dispatches as well
    // as single lines.
    TMarked Marked() override;
    void btnHepsiClick(TComponent*) override;
    void SipariKarlanmaDurumu1Click(TComponent*) override;
    void PickSource() override;
    void ShowHeader() override;
    bool TakeHeader() override;
    void ShowLines() override;
    void ShowDetails() override;
    void ShowLine() override;
    bool TakeLine() override;
    double EditorFactor() const override;
    bool MayComplete() override;
    void Completed() override;

private:
    static const TPickerDef Dispatches, Trucks, Drivers;
    // loading_form_dispatches.cpp
    void SetUpFilters();
    void SetUpDispatchList();
    TOpenDispatchFilter Filter() const;
    // Here and in MayMark, rec is the index of a record in the list bound to the grid, so it must
    // be in range for that list.
    QString CustomerOfRow(int rec) const;
    // Hooked to the grid only when the setting for one customer per loading is on; otherwise
    // marking is free.
    bool MayMark(int rec) const;
    // loading_form_truck.cpp
    void SetUpLines();
    void OfferDrivers();
    void KamyonExit(TComponent*);
    void editSoforIsimExit(TComponent*);
    void ShowGauge();
    void Gcmik2Exit(TComponent*);
    void ShowPicking(TComponent*);

    // Filled in both modes, since whole dispatches are put together from these rows and the totals
    // are summed over them. It also carries the locked customers to be reported.
    TOpenList<TOpenDispatchLine> openLines;
    // Filled only in cumulative mode and empty otherwise, which lets ShowMarks and Marked go
    // through it without asking for the mode.
    std::vector<std::unique_ptr<TOpenDispatch>> openDispatches;
    std::vector<std::unique_ptr<TLoadingGridLine>> gridLines;
    QString driversPlate;  // whose drivers are offered
    TTruck truck;
    TLoad load;
};
