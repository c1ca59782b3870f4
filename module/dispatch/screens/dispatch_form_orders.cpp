// The first page of the dispatch order: filters, and the list of what is still to be dispatched.
#include "module/core/format/dates.h"
#include "module/core/settings/shared_params.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/dispatch/rules/settings.h"
#include "module/dispatch/screens/dispatch_form.h"
#include "module/invoice/document/module_settings.h"
#include "platform/ui/questions.h"

// Sets up the filters of the first page, reads them into a TOpenOrderFilter and lists what is
// still open, either as whole orders or as single order lines. The flag cumulative decides which,
// and it runs through everything: SetUpOrderList binds the grid to one of two lists, ListSources
// fills that list, and Marked reads marks of the matching row type. Every listing ends in
// ShowMarks, which renews the totals and the buttons. Marked then turns the marked rows into the
// sources, customers and notes that are handed on.
GRID_FIELDS(TOpenOrderLine, GRID_FIELD(Secim, .msg = 9840, .width = 44, .editable = true),
    GRID_FIELD(Tarih, .msg = 503, .width = 86), GRID_FIELD(FisNo, .msg = 1621, .width = 140),
    GRID_FIELD(SipKont, .msg = 996, .width = 54), GRID_FIELD(CariKodu, .msg = 943, .width = 104),
    GRID_FIELD(CariAdi, .msg = 2503, .width = 160), GRID_FIELD(StokKodu, .msg = 500, .width = 104),
    GRID_FIELD(StokAdi, .msg = 1575, .width = 130), GRID_FIELD(Miktar, .msg = 2679, .width = 100, .nds = ndstMiktar),
    GRID_FIELD(MalFazlasi, .msg = 2037, .width = 96, .nds = ndstMiktar),
    GRID_FIELD(TesMiktar, .msg = 2680, .width = 104, .nds = ndstMiktar),
    GRID_FIELD(SevkMiktar, .msg = 2681, .width = 90, .nds = ndstMiktar), GRID_FIELD(YapKod, .msg = 3129, .width = 140),
    GRID_FIELD(YapAcik, .msg = 3130, .width = 180), GRID_FIELD(TesCari, .msg = 2682, .width = 130),
    GRID_FIELD(DepoKodu, .msg = 668, .width = 54),
    GRID_FIELD(TesMalFazlasi, .msg = 3133, .width = 100, .nds = ndstMiktar),
    GRID_FIELD(SevkMalFazlasi, .msg = 3134, .width = 96, .nds = ndstMiktar),
    GRID_FIELD(TesTar, .msg = 2701, .width = 110), GRID_FIELD(KesinPlan, .msg = 3061, .width = 96),
    GRID_FIELD(SipTuru, .msg = 1828, .width = 80), GRID_FIELD(KosulKodu, .msg = 1907, .width = 100),
    GRID_FIELD(Koli, .msg = 3280, .width = 50))

GRID_FIELDS(TOpenOrder, GRID_FIELD(Secim, .msg = 9840, .width = 44, .editable = true),
    GRID_FIELD(USTTESTAR, .msg = 519, .width = 110), GRID_FIELD(FisNo, .msg = 1621, .width = 140),
    GRID_FIELD(Cari_Kodu, .msg = 943, .width = 110), GRID_FIELD(Cari_Adi, .msg = 2503, .width = 280),
    GRID_FIELD(UstTestCari, .msg = 2589, .width = 110),
    GRID_FIELD(TopAgirlik, .msg = 2363, .width = 130, .nds = ndstMiktar),
    GRID_FIELD(TopHacim, .msg = 2792, .width = 110, .nds = ndstMiktar))

const TPickerDef TfrmSevk::Orders{
    "SIPREHBER", {{"FATIRS_NO", "#1621"}, {"TARIH", "#503"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}}, "#1047"};
const TPickerDef TfrmSevk::Regions{"DAGBOLGESABIT", {{"KOD", "#32035"}, {"ACIKLAMA", "#731"}}, "#32035"};

// The notes and weekday boxes are made in loops here because their names and labels are numbered
// in sequence; the form is their owner.
TfrmSevk::TfrmSevk(TComponent* owner)
    : TShippingForm(owner, "frmSevk", stSevk,
        {.caption = 2176,
            .unfinishedCaption = 3205,
            .sourceNumber = 1621,
            .hint = 2843,
            .askAppend = 3346,
            .askCreate = 2818,
            .askLeave = 2822,
            .buildFailed = 3218,
            .noSources = 3063,
            .fetch = {"btnSipDetay", 32822},
            .build = {"btnOlustur", 32823},
            .typeNew = {"btnYeniSevk", 32824}})
{
    tsSip->SetCaption("Sipariş");
    pageSorgu->SetHeight(264);
    for (int note = 1; note <= 8; note++) {
        aciklama[note] = new TKorEdit(this, QString("aciklama%1").arg(note).toUtf8());
        // Labels count up from 1372, and the first four notes are shorter than the rest: note 4
        // gets label 1375 and 10 characters, note 5 gets label 1376 and 45.
        SetupControl(aciklama[note], tsEksaha,
            {.label = 1372 + (note - 1), .chars = 24, .max = short(note <= 4 ? 10 : 45)}, nullptr);
    }
    for (int day = 1; day <= 7; day++) {
        dbcbG[day] = new TCheckBox(this, QString("dbcbG%1").arg(day).toUtf8());
        // Message numbers count up from 32041, so day 3 gets 32043.
        SetupControl(dbcbG[day], tsDagitim, {.msg = 32041 + (day - 1)}, nullptr);
    }
}

void TfrmSevk::FormCreate(TComponent* sender)
{
    // The base has to come first, since the steps after it work with Belge.Prm, cumulative and the
    // grids.
    TShippingForm::FormCreate(sender);
    SetUpFilters();
    SetUpOrderList();
    SetUpLines();
}

void TfrmSevk::SetUpFilters()
{
    const TG_VClass& company = NeededSession().Company();
    neTar.SetYearOf(Today());
    neTesTar.SetYearOf(Today());
    // The picker offers just those orders that still have a line meeting OpenOrderCondition, the
    // condition PickSource also uses for its open lines.
    neNo.Restrict({QString("FTIRSIP = '6' And FATIRS_NO In (Select FISNO From SEVKSIPARIS Where %1)")
                       .arg(OpenOrderCondition(Belge.Prm)),
        {}});
    // Only the upper number has this handler, so the delivery dates are looked up once the range
    // is complete.
    neNo.To->OnExit = Method(this, &TfrmSevk::neNo__2Exit);
    QString deliveryCustomers;
    IsTeslimCariGosterme(deliveryCustomers);
    // Both ends of the range must search the same table, the one IsTeslimCariGosterme names.
    TesCar.From->Picker->LUTableName = TesCar.To->Picker->LUTableName = deliveryCustomers;
    neDepkod.SetVisible(company.LocalDepo == 'E');
    // Depots are numbers, unlike the other codes: the exit handler reads AsInteger and Filter
    // reads the range through Numbers.
    for (TRangeEdit* depot : {neDepkod.From.get(), neDepkod.To.get()}) {
        depot->TypeOfField = taInteger;
        depot->OnExit = Method(this, &TfrmSevk::neDepkodExit);
    }
    PlaKod.SetEnabled(company.PlasiyerVar == 'E');
    neKosulKodu.SetVisible(Belge.Prm.Kosul_Uygula == 'E');
    ProjeKod.SetVisible(NeededSession().State().ProjeUygulamasiVar == 'E');
    tsDagitim->SetTabVisible(DispatchByRegions.IsOn());
    // Single lines are already listed through the filter, so the choice makes sense only for whole
    // orders.
    chkApplySipatra->SetVisible(cumulative);
}

void TfrmSevk::SetUpOrderList()
{
    const TG_VClass& company = NeededSession().Company();
    SetUpList(*pageSorgu, *rgSiralama, {OpenOrderView(), "SS", "SevkSiralama", "SevkSiralaOrder"});
    // The grid is bound once, so cumulative has to be settled by now and keep its value. Marked
    // asks the grid for TOpenOrder or TOpenOrderLine by the same flag, and that type must agree
    // with the rows bound here.
    if (cumulative)
        sgSipDetay->BindToList(openOrders.rows);
    else {
        sgSipDetay->BindToList(openLines.rows);
        // These optional columns are declared for order lines and not for whole orders, which is
        // why they are offered in this branch alone.
        OfferColumns(*sgSipDetay, {"YapKod", "YapAcik"}, company.EsnekYap);
        OfferColumns(*sgSipDetay, {"KesinPlan"}, Belge.Prm.SIPHERTES == 'E');
        OfferColumns(*sgSipDetay, {"SipTuru"}, Belge.Prm.STOK_AYIR == 'E');
        OfferColumns(*sgSipDetay, {"KosulKodu"}, Belge.Prm.Kosul_Uygula == 'E');
        OfferColumns(*sgSipDetay, {"Koli"}, company.KarmaKoli == 'E');
    }
    // Nothing is listed yet, so this shows zero totals and disables both buttons.
    ShowMarks();
}

// ---- Filters

TOpenOrderFilter TfrmSevk::Filter() const
{
    // Takes a snapshot of the controls and changes none of them. Single texts are trimmed, so a
    // box holding just blanks counts as empty.
    TOpenOrderFilter filter;
    filter.ordered = neTar.Dates();
    filter.due = neTesTar.Dates();
    filter.number = neNo.Codes();
    filter.salesman = PlaKod.Codes();
    filter.condition = neKosulKodu.Codes();
    filter.project = ProjeKod.Codes();
    filter.customer = neCKod.Codes();
    filter.customerCode1 = NECari_Kodu.Codes();
    filter.customerGroup = NECariGrupKod.Codes();
    filter.deliveryCustomer = TesCar.Codes();
    filter.deliveryCode1 = CariKod.Codes();
    filter.deliveryGroup = CariGrKod.Codes();
    filter.stock = neStokKodu.Codes();
    filter.stockGroup = neGrupKodu.Codes();
    filter.seller = SatKod.Codes();
    filter.depot = neDepkod.Numbers();
    filter.kod1 = neKod1->Text().trimmed();
    filter.kod2 = neKod2->Text().trimmed();
    filter.aciklama = neAcik->Text().trimmed();
    for (int note = 1; note <= 8; note++)
        filter.notes[note] = aciklama[note]->Text().trimmed();
    filter.region = neBolge->Text().trimmed();
    // The boxes for days 1 and 3 give the list 1, 3; with no box checked the list stays empty.
    for (int day = 1; day <= 7; day++)
        if (dbcbG[day]->Checked())
            filter.weekdays.push_back(day);
    return filter;
}

void TfrmSevk::neNo__2Exit(TComponent*)
{
    const TTextBounds orders = neNo.Codes();
    const std::pair named(orders.from, orders.to);
    // The exchange stores the new range and returns the previous one for the comparison. Going
    // from 100-200 to 100-300 looks the dates up again, while leaving the field with 100-200
    // unchanged does not. A range without an upper number is remembered, but the dates stay as
    // they are.
    if (std::exchange(dated, named) != named && !orders.to.isEmpty())  // passing them keeps the dates that were typed
        neTesTar.SetDates(DueDatesOfOpenLines(orders));
}

void TfrmSevk::neDepkodExit(TComponent* sender)
{
    // The cast holds because SetUpFilters attaches this handler to the two depot fields and
    // nothing else.
    auto* depot = static_cast<TRangeEdit*>(sender);
    // An empty depot may be left; a number that IsDepoSubede does not accept brings the focus
    // back.
    if (!depot->Code().isEmpty() && !IsDepoSubede(depot->AsInteger()))
        depot->SetFocus();
}

// ---- The list

void TfrmSevk::ListSources()
{
    // Stored before reading, so that Marked can later apply exactly the filter this list was made
    // with.
    listedBy = Filter();
    if (cumulative)
        openOrders = ListOpenOrders(Belge.Prm, listedBy);
    else
        openLines = ListOpenOrderLines(Belge.Prm, listedBy, ChosenSort(), SiralamaOrder);
    // The grid must take over the new rows first, because ShowMarks asks it for the number of
    // rows.
    sgSipDetay->ApplyChanges();
    ShowMarks();
    // Adding the two lists avoids another case for cumulative. The notice appears after the list
    // is already on the screen.
    if (const QStringList locked = openOrders.locked + openLines.locked; !locked.isEmpty())
        ShowMessageDialog(Msg(32039, "The orders of these locked customers") + '\n' + locked.join('\n'), mkNotice);
}

void TfrmSevk::ShowMarks()
{
    long double quantity = 0, weight = 0, markedQuantity = 0, markedWeight = 0;
    // Marks can stand in either list: the orders decide the starting value, and a marked line in
    // the loop below can only turn it to true.
    bool marked = std::ranges::any_of(openOrders.rows, [](const auto& order) { return order->Secim; });
    for (const auto& line : openLines.rows) {
        // With undelivered quantities of 10 and 5 and just the second line marked, the totals show
        // 15 and the marked figure 5.
        quantity += line->Undelivered();
        weight += line->Agirlik;
        if (line->Secim) {
            marked = true;
            markedQuantity += line->Undelivered();
            markedWeight += line->Agirlik;
        }
    }
    ShowFacts(*pnlTop,
        {{997, QuantityText(double(quantity))}, {2363, QuantityText(double(weight))},
            {32048, QuantityText(double(markedQuantity))}, {32049, QuantityText(double(markedWeight))}});
    // Marking everything needs at least one row, and building a document needs at least one mark.
    btnHepsi->SetEnabled(sgSipDetay->RowCount() > 0);
    btnOlustur->SetEnabled(marked);
}

TShippingForm::TMarked TfrmSevk::Marked()
{
    TMarked marked;
    QStringList orders;
    marked.cumulative = cumulative;
    if (cumulative) {
        for (const TOpenOrder* order : sgSipDetay->Marked<TOpenOrder>()) {
            orders += order->FisNo;
            marked.customers += order->Cari_Kodu;
        }
        // Whole orders have to be broken down into their lines here, whereas marked lines already
        // carry the key that is needed.
        marked.sources = LinesOfOrders(orders, chkApplySipatra->Checked() ? &listedBy : nullptr);
    } else
        for (const TOpenOrderLine* line : sgSipDetay->Marked<TOpenOrderLine>()) {
            // An order number is added once for each marked line, so two marked lines of one order
            // put it into the list twice.
            orders += line->FisNo;
            marked.customers += line->CariKodu;
            marked.sources.push_back(line->Key);
        }
    // The notes are read only when the setting asks for them; otherwise they keep their default
    // value.
    if (LoadingCarriesNotes.IsOn())
        marked.notes = NotesOfOrders(orders);
    return marked;
}

void TfrmSevk::SipariKarlanmaDurumu1Click(TComponent*)
{
    const std::vector<TOpenOrderLine*> marked = sgSipDetay->Marked<TOpenOrderLine>();
    // The first marked line goes before the focused one, and when there is neither, nothing opens.
    if (const TOpenOrderLine* line =
            marked.empty() ? sgSipDetay->GetItem<TOpenOrderLine>(sgSipDetay->FocusedRecord()) : marked[0])
        ShowFulfilment(line->StokKodu, line->YapKod, FulfilmentDate());
}
