// What follows every change of the lines: sums in the status line, and what the pages let change.
#include "module/core/format/numbers.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/extras/item_views.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/totals/due_tab.h"
#include "platform/ui/layout/layout.h"

// The numbers of orders, waybills and requests take room only once a line comes from one.
void ShowSourceNumbers(TGnlFatFrm& form)
{
    const auto lists = [](const TComboBox* numbers) { return numbers && numbers->Items.Count(); };
    form._KalemDetGrp->SetVisible(lists(form.SipNoList) || lists(form.IrsNoList) || lists(form.TalepNoList));
}

static void FitToTexts(TStrGrid& list, int col)
{
    int width = std::max(72, TextWidth(list.Cells(col, 0)) + 24);
    for (int row = 1; row < list.RowCount(); row++)
        width = std::max(width, TextWidth(list.Cells(col, row)) + 14);
    list.FitWidth(col, width);
}

// Columns that no line fills take no room: price and amount stay in view.
static void ShowUsedColumns(TGnlFatFrm& form)
{
    QHash<QString, bool> used;  // by field
    const auto note = [&](std::initializer_list<const char*> fields, const auto& fills) {
        const bool any = std::ranges::any_of(
            form.GnlFat->FGnlKalemler.KlmList(), [&](const TGnlKalemPtr& line) { return bool(fills(*line)); });
        for (const char* field : fields)
            used[field] = any;
    };
    using Line = const TGnlKalem&;
    note({"dbyapkod", "dbYapAcik"}, [](Line line) { return !line.Yapkod.isEmpty(); });
    note({"SubeKodu"}, [&](Line line) { return line.Stra_SubeKodu != form.GnlFat->Ust.Sube; });
    note({"SiparisNo", "SipKont"}, [](Line line) { return !line.STra_SIPNUM.isEmpty(); });
    note({"IrsaliyeNo", "IrsKont"}, [](Line line) { return !line.Irsaliyeno.isEmpty(); });
    note({"TalepNo", "TalepKont"}, [](Line line) { return !line.Ambarkabulno.isEmpty(); });
    note({"Malfazlasi"}, [](Line line) { return line.STra_MALFISK != 0; });
    note({"DovTip", "DovFiyat", "DovKur"}, [](Line line) { return line.STra_DOVTIP != 0; });
    note({"gekapTutar", "gekapAmbTutar"},
        [](Line line) { return line.KalemDetay.GEKAPTutar != 0 || line.KalemDetay.GEKAPAmbTutar != 0; });
    note({"saticikodu"}, [](Line line) { return !line.Ekalan.isEmpty(); });
    note({"edtsevksubedepo"}, [](Line line) { return line.KalemDetay.SevkSubeDepo != 0; });
    TStrGrid& list = *form.KalemListesi;
    for (int i = 0; i < list.StrColumnCount(); i++) {
        TStrColumn& column = list.StrColumns(i);
        const auto shown = used.find(column.FocusControl ? column.FocusControl->Name() : column.DataField);
        if (shown == used.end() || !column.ColEnabled || *shown == column.ColVisible())  // rights go first
            continue;
        column.SetColVisible(*shown);
        if (*shown)
            FitToTexts(list, i + list.FixedCols());
    }
}

// Parcels count once, by their own price; their contents do not.
static void ShowAmount(TGnlFatFrm& f)
{
    const TGnlFat& document = *f.GnlFat;
    const TGnlKalemler& lines = document.FGnlKalemler;
    const auto text = [&](double value, TNDSType kind) {
        return FormatNDSValue(value, document.NDSVal[kind], document.NDSOndalikTipi);
    };
    double amount = lines.ToplamTutar(false), foreign = lines.ToplamDovTutar(false);
    if (f.ParamFlagSet()
        && std::ranges::any_of(lines.KlmList(), [](const TGnlKalemPtr& line) { return line->KoliStok; })) {
        long double own = 0, ownForeign = 0;
        for (const TGnlKalemPtr& line : lines.KlmList())
            if (line->IsParcel()) {
                own += (long double)line->STra_BF * line->STra_GCMIK2;
                ownForeign += (long double)line->STra_DOVFIAT * line->STra_GCMIK2;
            } else if (line->IsLoose()) {
                own += lines.KalemTutar(*line);
                ownForeign += lines.KalemDovTutar(
                    *line, uint8_t(document.NDSVal[ndstDovTutar]), uint8_t(document.NDSVal[ndstDovFiyat]));
            }
        amount = RoundToDecimals(own, document.NDSVal[ndstTutar]);
        foreign = RoundToDecimals(ownForeign, document.NDSVal[ndstDovTutar]);
    }
    f.MesajSB->SetPanel(11, (foreign ? text(foreign, ndstDovTutar) + '/' : QString()) + text(amount, ndstTutar));
}

static void ShowDueDates(TGnlFatFrm& f)
{
    const TStrGrid& grid = *f.Vadeler->VadeGunGrid;
    long double sum = 0;
    for (int row = 1; !grid.Cells(1, 1).isEmpty() && row < grid.RowCount(); row++)
        sum += TextToFloat(grid.Cells(4, row));
    const TGnlFat& document = *f.GnlFat;
    const double formed = RoundToDecimals(sum, document.NDSVal[ndstTutar]), total = document.Ust.GenelToplam;
    const auto text = [&](double value) {
        return FormatNDSValue(value, document.NDSVal[ndstTutar], document.NDSOndalikTipi);
    };
    f.Vadeler->VadeBolSB->SetPanel(1, text(formed));
    f.Vadeler->VadeBolSB->SetPanel(3, text(total - formed));
    if (!f.Vadeler->DueDateEntryTag())  // else a payment plan or the lines hold the fields
        f.Vadeler->LockDueDateEntry(grid.RowCount() >= 31 && total > formed, false);
    f.Vadeler->VadeTamamBtn->SetEnabled(!formed || text(formed) == text(total));
}

static void FillNumberList(TGnlFatFrm& f, TComboBox* list, const QStringList& numbers, const QString& current)
{
    if (!list)
        return;
    list->Items.Clear();
    list->Items.AddStrings(numbers);
    list->SetItemIndex(f.FAktifKalem ? int(numbers.indexOf(current)) : int(numbers.size()) - 1);
    ApplyControlRight(list, !numbers.isEmpty(), &f.NFDList);
}

static void EnablePart(TGnlFatFrm& f, const char* name, bool on)
{
    if (auto* control = dynamic_cast<TControl*>(f.FindComponent(name)))
        control->SetEnabled(on);
}

// A document that has lines keeps its number and its warehouses.
static void OpenHeaderFields(TGnlFatFrm& f)
{
    EnablePart(f, "NumRehBtn", !f.KalemSayisi());
    f.OpenPicker(f.CariKod, f.CariKod->Enabled());
    for (TWinControl* field : {static_cast<TWinControl*>(f.HareketTuru), static_cast<TWinControl*>(f.CikisYeri)})
        if (field && f.DCariKodu)
            ApplyControlRight(field, f.DCariKodu->Enabled(), &f.NFDList);
    if (f.TransDepoSube) {
        f.TransDepoSube->SetEnabled(f.Numara->Enabled());
        const bool otherBranch = f.TransDepoSube->Enabled() && !f.TransDepoSube->Checked();
        if (f.GidDepo)
            f.GidDepo->SetEnabled(otherBranch);
        EnablePart(f, "CariRehBtn", otherBranch);
        EnablePart(f, "DCariKoduReh", f.TransDepoSube->Enabled());
    }
    if (f.AltFat == afLokalDepo && f.GDKod && f.DepoKod && f.GnlPrm->C_Yedek7 != 'E') {
        ApplyControlRight(f.DepoKod, !f.KalemSayisi(), &f.NFDList);
        ApplyControlRight(f.GDKod, f.DepoKod->Enabled(), &f.NFDList);
    }
}

static void ShowQuantity(TGnlFatFrm& f)
{
    const TGnlFat& document = *f.GnlFat;
    TUstBilgiler& header = f.GnlFat->Ust;
    header.Toplam_Mik = document.FGnlKalemler.ToplamMiktar('1', false);
    header.Toplam_Mal_Agirligi = document.FGnlKalemler.ToplamMiktar('1', true);
    Put(f.TopMik, header.Toplam_Mik);
    f.MesajSB->SetPanel(13, FormatNDSValue(header.Toplam_Mik, document.NDSVal[ndstMiktar], document.NDSOndalikTipi));
}

static void ListSources(TGnlFatFrm& f)
{
    const TGnlKalemler& lines = f.GnlFat->FGnlKalemler;
    const TGnlKalem* line = f.FAktifKalem;
    QStringList orders, waybills, requests;
    lines.NumaraListesi(orders, false, nullptr);
    lines.NumaraListesi(waybills, true, nullptr);
    lines.TalepNumaraListesi(requests);
    FillNumberList(f, f.SipNoList, orders, line ? QString(line->STra_SIPNUM) : QString());
    FillNumberList(f, f.IrsNoList, waybills, line ? QString(line->Irsaliyeno) : QString());
    FillNumberList(f, f.TalepNoList, requests, line ? QString(line->Ambarkabulno) : QString());
    ShowSourceNumbers(f);
}

void TGnlFatFrm::RefreshAfterLineChange(TMessage&)
{
    if (!GnlFat)
        return;
    if (SayfaKontrol->ActivePage() == VadelereBolTS)
        return ShowDueDates(*this);
    if (UstSB)
        UstSB->SetPanel(1, GnlFat->Ust.FatIrs_No);
    ShowLinePlace();
    if (!VadelereBolTS->TabVisible() || OneOf(AltFat, {afSFat, afAFat, afSIrs, afAIrs, afASip, afSSip}))
        KayitTS->SetTabVisible(KalemSayisi() > 0);
    OpenHeaderFields(*this);
    ShowQuantity(*this);
    ListSources(*this);
    ShowAmount(*this);
    if (!Grid)
        ShowUsedColumns(*this);
    LinesPageResize(KalemListesi);
    if (Grid)
        Grid->RebuildGrid();
    ItemViews->RefreshPerspectiveView();
}
