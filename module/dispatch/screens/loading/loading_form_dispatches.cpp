// The first page of the loading order: filters, and the list of what is still to be loaded.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/dispatch/rules/settings.h"
#include "module/dispatch/screens/loading/loading_form.h"
#include "module/invoice/document/module_settings.h"
#include "module/ui/framework/programs.h"
#include "platform/ui/questions.h"

// Runs the first page of the loading order: it prepares the filters, lists the dispatches still
// open and turns the marks into the sources of a loading. FormCreate sets up filters, list and
// lines once; after that each ListSources reads the filters afresh and replaces the rows. Marks
// live in the Secim flag of the rows, from which ShowMarks takes the totals and buttons and Marked
// the result. In cumulative mode the grid holds whole dispatches, otherwise single lines, and the
// methods that deal with rows choose between the two lists accordingly.
static const TPrograms loadingPrograms(161, {{1, 60, "Kayit_Mi", "YklemeEmri1__1__60", 2177, OpenProgram<TFrmYukle>}});

// Secim is the one editable column, so marking is all a user can change in this list.
GRID_FIELDS(TOpenDispatchLine, GRID_FIELD(Secim, .msg = 9840, .width = 44, .editable = true),
    GRID_FIELD(Tarih, .msg = 503, .width = 86), GRID_FIELD(FisNo, .msg = 2237, .width = 140),
    GRID_FIELD(Sira, .msg = 1928, .width = 48), GRID_FIELD(CariKodu, .msg = 943, .width = 100),
    GRID_FIELD(CariAdi, .msg = 2503, .width = 160), GRID_FIELD(StokKodu, .msg = 500, .width = 100),
    GRID_FIELD(StokAdi, .msg = 1575, .width = 130),
    GRID_FIELD(SevkMiktar, .msg = 2207, .width = 116, .nds = ndstMiktar),
    GRID_FIELD(YuklemeMiktar, .msg = 2208, .width = 140, .nds = ndstMiktar),
    GRID_FIELD(Agirlik, .msg = 32577, .width = 112, .nds = ndstMiktar), GRID_FIELD(TesCari, .msg = 2682, .width = 140),
    GRID_FIELD(TesCariAdi, .msg = 2504, .width = 160), GRID_FIELD(YapKod, .msg = 3129, .width = 140),
    GRID_FIELD(YapAcik, .msg = 3130, .width = 180),
    GRID_FIELD(SevkMalFazlasi, .msg = 2974, .width = 140, .nds = ndstMiktar),
    GRID_FIELD(YuklemeMalFazlasi, .msg = 3132, .width = 165, .nds = ndstMiktar),
    GRID_FIELD(Aciklama, .msg = 731, .width = 160), GRID_FIELD(DepoKodu, .msg = 668, .width = 54),
    GRID_FIELD(Koli, .msg = 3280, .width = 50))

GRID_FIELDS(TOpenDispatch, GRID_FIELD(Secim, .msg = 9840, .width = 44, .editable = true),
    GRID_FIELD(Tarih, .msg = 503, .width = 86), GRID_FIELD(FisNo, .msg = 2237, .width = 140),
    GRID_FIELD(SiparisNo, .msg = 1621, .width = 140), GRID_FIELD(Cari_Kodu, .msg = 943, .width = 100),
    GRID_FIELD(Cari_Adi, .msg = 2503, .width = 280), GRID_FIELD(UstTestCari, .msg = 2589, .width = 110),
    GRID_FIELD(TopAgirlik, .msg = 2363, .width = 130, .nds = ndstMiktar),
    GRID_FIELD(TopHacim, .msg = 2792, .width = 110, .nds = ndstMiktar))

const TPickerDef TFrmYukle::Dispatches{"SEVKMAS",
    {{"BELGENO", "#2237"}, {"TARIH", "#503"}, {"KOD1", "#2524"}, {"KOD2", "#2525"}, {"ACIK1", "#731"}}, "#2176"};

TFrmYukle::TFrmYukle(TComponent* owner)
    : TShippingForm(owner, "FrmYukle", stYukleme,
        {.caption = 2177,
            .unfinishedCaption = 3204,
            .sourceNumber = 2237,
            .hint = 2849,
            .askAppend = 2825,
            .askCreate = 2826,
            .askLeave = 2828,
            .buildFailed = 32578,
            .noSources = 32580,
            .fetch = {"btnSevkDetay", 32570},
            .build = {"btnOlustur", 32572},
            .typeNew = {"btnYeniYuk", 32573}})
{
    // Set here because the sheet belongs to the base class and already exists when this body runs.
    tsSip->SetCaption(Msg(2496, "Dispatch"));
    pageSorgu->SetHeight(186);
}

void TFrmYukle::FormCreate(TComponent* sender)
{
    // The base goes first: the steps below work on its grid, panels and buttons.
    TShippingForm::FormCreate(sender);
    SetUpFilters();
    SetUpDispatchList();
    SetUpLines();
}

void TFrmYukle::SetUpFilters()
{
    neTar.SetYearOf(GetWorkDate());
    // The picker offers only dispatches with a line in YUKLEMEVIEW that meets
    // OpenDispatchCondition, so a number with nothing left to load is not proposed.
    neNo.Restrict(
        {QString("TIP = 1 And BELGENO In (Select FISNO From YUKLEMEVIEW Where %1)").arg(OpenDispatchCondition()), {}});
    QString deliveryCustomers;
    // Fills in the table from which delivery customers are picked; both ends of the range must
    // look in the same one.
    IsTeslimCariGosterme(deliveryCustomers);
    TesCar.From->Picker->LUTableName = TesCar.To->Picker->LUTableName = deliveryCustomers;
    edtDepoKod.From->TypeOfField = edtDepoKod.To->TypeOfField = taInteger;
    PlaKod.SetEnabled(NeededSession().Company().PlasiyerVar == 'E');
}

static const TSpecialParam oneCustomerPerLoading{
    "FATURA", "YUKLEMECARIKONTROL", 44303, "A loading takes dispatch lines of one customer only."};

void TFrmYukle::SetUpDispatchList()
{
    SetUpList(*pageSorgu, *rgSiralama, {"YUKLEMEVIEW", "YUKLEME", "YukSiralama", "YukSiralamaOrder"});
    // The grid is bound once to a member of the form. ListSources later changes the content of
    // that member and calls ApplyChanges, so the binding need not be repeated.
    if (cumulative)
        sgSipDetay->BindToList(openDispatches);
    else {
        sgSipDetay->BindToList(openLines.rows);
        OfferColumns(*sgSipDetay, {"YapKod", "YapAcik"}, NeededSession().Company().EsnekYap);
        OfferColumns(*sgSipDetay, {"Koli"}, NeededSession().Company().KarmaKoli == 'E');
    }
    // Left unset when the setting is off, and btnHepsiClick takes an unset MayMark to mean that
    // customers may be mixed.
    if (oneCustomerPerLoading.IsOn())
        sgSipDetay->MayMark = [this](int rec) { return MayMark(rec); };
    // Nothing is listed yet, so this shows zero totals and disables both buttons.
    ShowMarks();
}

TOpenDispatchFilter TFrmYukle::Filter() const
{
    // Filled by position, so the order here must stay that of the fields of TOpenDispatchFilter.
    // The empty braces at the end are the notes, set below.
    TOpenDispatchFilter filter{neTar.Dates(), neNo.Codes(), neCKod.Codes(), TesCar.Codes(), CariKod.Codes(),
        PlaKod.Codes(), edtDepoKod.Numbers(), neKod1->Text().trimmed(), neKod2->Text().trimmed(), {}};
    for (int note = 0; const TKorEdit* edit : {&*neAcik1, &*neAcik2, &*neAcik3})
        filter.notes[++note] = edit->Text().trimmed();
    return filter;
}

// ---- The list

void TFrmYukle::ListSources()
{
    // The sort chosen on the page applies only to single lines; whole dispatches are always built
    // from rows in line order.
    const TOpenOrderSort sort = cumulative ? TOpenOrderSort::ByLine : ChosenSort();
    openLines = ListOpenDispatchLines(Filter(), sort, SiralamaOrder);
    if (cumulative)
        openDispatches = WholeDispatches(openLines);
    // The grid has to take over the new rows before ShowMarks asks it for its row count.
    sgSipDetay->ApplyChanges();
    ShowMarks();
    // Comes last, so the list is already up to date behind the message that names the locked
    // customers.
    if (!openLines.locked.isEmpty())
        ShowMessageDialog(
            Msg(32579, "The lines of these locked customers") + '\n' + openLines.locked.join('\n'), mkNotice);
}

QString TFrmYukle::CustomerOfRow(int rec) const
{
    return cumulative ? openDispatches[size_t(rec)]->Cari_Kodu : openLines.rows[size_t(rec)]->CariKodu;
}

// Where a truck serves one customer, the first marked row names him.
bool TFrmYukle::MayMark(int rec) const
{
    // Comparing with the first marked row is enough, since every later mark had to pass the same
    // test. For rows of customers A, B, A with the first marked, the third may be marked and the
    // second not. The first marked row itself compares equal, and with no mark at all any row will
    // do.
    for (int other = 0; other < sgSipDetay->RowCount(); other++)
        if (sgSipDetay->IsMarked(other))
            return CustomerOfRow(other) == CustomerOfRow(rec);
    return true;
}

void TFrmYukle::btnHepsiClick(TComponent*)
{
    const std::vector<int> shown = sgSipDetay->View().Records();
    // The front is read only while going through the rows, so an empty list does no harm.
    const auto ofAnother = [&](int rec) { return CustomerOfRow(rec) != CustomerOfRow(shown.front()); };
    // All or nothing: if the rows shown belong to more than one customer and the rule is on, none
    // is marked and the user is told why.
    if (sgSipDetay->MayMark && std::ranges::any_of(shown, ofAnother))
        ShowMessageDialog(Msg(32581, "A loading order takes"), mkNotice);
    else
        sgSipDetay->MarkAll(true);
}

void TFrmYukle::ShowMarks()
{
    // Totals cover the listed lines, with the marked share beside them. Lines of 10 and 5 still to
    // load, the first marked, give 15 in all and 10 marked.
    long double quantity = 0, weight = 0, markedQuantity = 0, markedWeight = 0;
    for (const auto& line : openLines.rows) {
        quantity += line->Unloaded();
        weight += line->Agirlik;
        markedQuantity += line->Secim ? line->Unloaded() : 0;
        markedWeight += line->Secim ? line->Agirlik : 0;
    }
    ShowFacts(*pnlTop,
        {{997, QuantityText(double(quantity))}, {32582, QuantityText(double(weight))},
            {32048, QuantityText(double(markedQuantity))}, {32583, QuantityText(double(markedWeight))}});
    btnHepsi->SetEnabled(sgSipDetay->RowCount() > 0);
    // In cumulative mode the mark sits on the dispatch and not on its lines, so the marked
    // quantity can be 0 while there is something to build; hence the second test. A marked line
    // with nothing left to load does not enable the button.
    btnOlustur->SetEnabled(
        markedQuantity > 0 || std::ranges::any_of(openDispatches, [](const auto& whole) { return whole->Secim; }));
}

TShippingForm::TMarked TFrmYukle::Marked()
{
    TMarked marked;
    QString lastDispatch;
    marked.cumulative = cumulative;
    // A marked dispatch brings in the keys of all its lines.
    for (const auto& whole : openDispatches)
        if (whole->Secim) {
            lastDispatch = whole->FisNo;
            marked.customers += whole->Cari_Kodu;
            marked.sources.insert(marked.sources.end(), whole->lines.begin(), whole->lines.end());
        }
    for (const auto& line : openLines.rows)
        if (line->Secim) {
            lastDispatch = line->FisNo;
            marked.customers += line->CariKodu;
            marked.sources.push_back(line->Key);
        }
    // One loading takes the notes of one dispatch, the last marked in list order: with 101 and 105
    // marked in that order, those of 105.
    if (LoadingCarriesNotes.IsOn())
        marked.notes = NotesOfDispatch(lastDispatch);
    return marked;
}

void TFrmYukle::SipariKarlanmaDurumu1Click(TComponent*)
{
    const int rec = sgSipDetay->FocusedRecord();
    // No row has the focus, as in an empty list, so there is nothing to look up.
    if (rec < 0)
        return;
    for (const TSourceLine& source : ReadSourceLines(stYukleme, Belge.Prm, {openLines.rows[size_t(rec)]->Key}, false))
        ShowFulfilment(source.line.STOKKODU, source.line.YAPKOD, source.line.TesTar);
}
