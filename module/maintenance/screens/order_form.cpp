/*
 * Runs the screen on which maintenance orders are listed, edited, closed, printed and deleted. The
 * member shown holds the order as it was last read; Typed builds a second one from the fields, and
 * comparing the two tells whether something would be lost. ListOrders fills the list, puts the
 * focus on an order and reads it into the fields, and most commands end there. Saving and deleting
 * go through the engine, whose refusals Accept turns into a warning at the field concerned. Two
 * flags, filling and stays, keep the grid's focus events from reading an order when they should
 * not.
 */
#include "module/maintenance/screens/order_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/maintenance/engine/printing.h"
#include "module/maintenance/rules/lookups.h"
#include "module/maintenance/rules/numbers.h"
#include "module/maintenance/screens/order_fields.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

static const TMenuGroups maintenanceMenu(320, {{"Bakim_Mi", 41010}});
static const TPrograms orderProgram(
    450, {{MakBkmModulu, BakimEmriProgrami, "Bakim_Mi", "BakimEmirleri__43__4", 41011, OpenProgram<TfrmBakimEmri>}});

const TPickerDef TfrmBakimEmri::Machines{
    "MRPMAKINE", {{"DEMIR_KODU", "#41023"}, {"DEMIR_ISMI", "#-9105"}, {"ISTKODU", "#41072"}}, "#41023"};
const TPickerDef TfrmBakimEmri::Resources{
    "URETKAYNAK", {{"KAYNAK_KODU", "#41023"}, {"KAYNAK_ISMI", "#-9105"}}, "#41023", "KAYNAKTIPI = 'D'"};
const TPickerDef TfrmBakimEmri::Workers{"MRPISCI", {{"SICILNO", "#41039"}, {"ISIM", "#41040"}}, "#41048"};
// The filter limits what the picker offers. A typed code is looked up without it, so an order with
// a template that is no longer active can still be shown and saved.
const TPickerDef TfrmBakimEmri::Templates{
    "BKMSB", {{"BKMKODU", "#41049"}, {"ACIKLAMA", "#-9105"}}, "#41049", "AKTIF = 'E'"};
const TPickerDef TfrmBakimEmri::States{
    "BKMDURUM", {{"DRMKODU", "#41051"}, {"ACIKLAMA", "#-9105"}}, "#41051", "AKTIF = 'E'"};
const TPickerDef TfrmBakimEmri::Failures{
    "UAKARIZASABIT", {{"ARIZAKODU", "#41053"}, {"ACIKLAMA", "#-9105"}}, "#41053", "AKTIF = 'E'"};
const TPickerDef TfrmBakimEmri::Works{"BKMTIP", {{"TIPKODU", "#41026"}, {"ACIKLAMA", "#-9105"}}, "#41026"};

TfrmBakimEmri::TfrmBakimEmri(TComponent* owner)
    : TFormChild(owner, "frmBakimEmri", {.tag = 41011, .width = 1320, .height = 650, .catalogue = 1})
{}

void TfrmBakimEmri::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    btnYazdir->SetKorButtonType(kbtnPrint);
    // In the order of the enums: the index is the value.
    for (const TMakTip kind : {mtMakine, mtKaynak})
        cmbMakTip->Items.Add(kind == mtKaynak ? Msg(16, 2660, "Resource") : Msg(43, 104, "Machine"));
    for (const TBakimEmriDurumu state : {bedrmKapandi, bedrmIlkEmir, bedrmDevamEdiyor})
        cmbDurum->Items.Add(BakimEmriDurumuMetni(state));
    for (const auto category : {bekDuzelticiOnleyici, bekAriza, bekOnleyici, bekIyilestirme})
        cmbKategori->Items.Add(BakimEmriKategorisiMetni(category));
    for (TDateTimePicker* moment :
        {dtTalep.get(), dtBaslangic.get(), dtBitis.get(), dtIslemBas.get(), dtIslemBit.get()}) {
        moment->SetFormat("dd.MM.yyyy HH:mm");
        // An unticked box means that there is no moment, which MomentIn answers as an invalid one.
        // The request time has no box because an order is always given one.
        moment->SetShowCheckbox(moment != dtTalep);
    }
    edtTalep->SetEnabled(false);

    pnlEk->Tables = {.TableName = "TBLBKMTALEPEK", .FieldDefModuleType = 2};
    pnlEk->DrawUserDefinedFields();
    // Without fields of the company's own the page is hidden and the engine gets no panel. Typed
    // and ShowNewOrder test that pointer before they read the panel.
    tsEk->SetTabVisible(pnlEk->UserDefinedFieldCount() > 0);
    if (tsEk->TabVisible()) {
        engine.KullaniciTanimliSaha = pnlEk;
        engine.OnKullaniciTanimliSahaBeforePost = [this](const TUretCustCtrlItemArray& items) {
            return pnlEk->BeforePost(items);
        };
    }
    pcEmir->OnChange = Method(this, &TfrmBakimEmri::pcEmirChange);
    PrepareLines();
    grdEmir->StrColumns = {{"#41022", "BELGENO", 138}, {"#41023", "CLC_DEMIR_KODU", 80}, {"#41024", "DURUM", 88}};
    grdEmir->AsyncBinding = false;
    grdEmir->OnFocusedChanged = Method(this, &TfrmBakimEmri::grdEmirFocusedChanged);
}

void TfrmBakimEmri::DoShow()
{
    TFormChild::DoShow();
    // The list was filled before the form was shown, as ApplyLinkValues does. Listing again would
    // replace the linked order with the newest one.
    if (grdEmir->Active())
        return;
    ListOrders(0);
    SetActiveControl(shown.FInckeyNo ? static_cast<TWinControl*>(grdEmir) : edtMakine);
}

// Links to an order, as in notices, name it by its number.
void TfrmBakimEmri::ApplyLinkValues(const std::vector<TControlValue>&)
{
    const QString number = BELGENO->Text().trimmed();
    engine.PrepareBakimEmriList({Sql("BE.BELGENO = %1", number)});
    const int key = engine.BakimEmriList.empty() ? 0 : engine.BakimEmriList[0].FInckeyNo;
    // The linked order may be closed, and would then be missing from the list, so that ListOrders
    // would fall back to the newest one.
    chkKapanan->SetChecked(true);
    ListOrders(key);
    if (!key && !number.isEmpty())
        ShowMessageDialog(Msg(43, 657, "%1 was not found").arg(number), mkNotice);
}

// ---- The list

// However many there are: the newest ones show at once. The company's own state tells more, until the order is closed.
static QString ListStatement(bool withClosed)
{
    // INCKEYNO has to stay the first column, as KeyInList reads column 0. A missing DURUMU counts
    // as a first order. An open order whose own state reads "Waiting for parts" shows that text;
    // once it is closed, it shows the text for closed.
    return Sql("Select INCKEYNO, BELGENO, CLC_DEMIR_KODU,"
               " Case When Coalesce(DURUMU, %1) <> %2 And CLC_ACIKLAMA <> '' Then CLC_ACIKLAMA"
               " When DURUMU = %2 Then %3 When DURUMU = %4 Then %5 Else %6 End DURUM"
               " From BKMTALEP_EKR%7 Order By BELGENO Desc",
        int(bedrmIlkEmir), int(bedrmKapandi), BakimEmriDurumuMetni(bedrmKapandi), int(bedrmDevamEdiyor),
        BakimEmriDurumuMetni(bedrmDevamEdiyor), BakimEmriDurumuMetni(bedrmIlkEmir),
        SqlPiece{
            withClosed ? QString() : Sql(" Where Coalesce(DURUMU, %1) <> %2", int(bedrmIlkEmir), int(bedrmKapandi))});
}

// No row gives 0, which is also the key of an order that is not stored, so callers test for a
// single value.
int TfrmBakimEmri::KeyInList(int record) const
{
    return record < 0 ? 0 : grdEmir->GridQuery().RowText(record, 0).toInt();
}

int TfrmBakimEmri::PlaceInList(int key)
{
    TXQuery& list = grdEmir->GridQuery();
    // The list is read in portions: when the rows at hand are used up, ReadOn fetches more, and
    // the loop ends when there are none left. A key that is not in the list therefore costs
    // reading all of it.
    for (int record = 0; record < list.RowCount() || list.ReadOn(); record++)
        if (KeyInList(record) == key)
            return record;
    return -1;
}

void TfrmBakimEmri::FocusInList(int key)
{
    const int place = key ? PlaceInList(key) : -1;
    // Moving the focus calls grdEmirFocusedChanged, which would read the order and overwrite the
    // fields. The flag has to be set before the grid is touched.
    filling = true;
    grdEmir->View().Refresh();  // others may have been read
    grdEmir->ClearSelection();
    if (grdEmir->FocusGridRow(place))
        grdEmir->Select(place, true);
    filling = false;
}

bool TfrmBakimEmri::ReadOrder(int key)
{
    // Answers false when the order is gone, and leaves the fields alone. What to show instead is
    // up to the caller.
    engine.PrepareBakimEmriList({Sql("BE.INCKEYNO = %1", key)});
    if (engine.BakimEmriList.empty())
        return false;
    // A copy, so that the order does not depend on the engine's list while the screen is being
    // filled.
    ShowOrder(TBakimEmri(engine.BakimEmriList[0]));
    return true;
}

void TfrmBakimEmri::FillList()
{
    // A refresh can move the focus as well; the order in the fields must not change because of it.
    filling = true;
    grdEmir->SQL.SetText(ListStatement(chkKapanan->Checked()));
    grdEmir->Refresh();
    filling = false;
}

void TfrmBakimEmri::chkKapananClick(TComponent*)  // the fields stay as they are
{
    FillList();
    // If the order shown is closed and closed ones were just hidden, its row is not found and none
    // is selected.
    FocusInList(shown.FInckeyNo);
}

void TfrmBakimEmri::ListOrders(int key)
{
    FillList();
    // Key 0, or one that the list does not have, falls back to the first row, which is the newest
    // order by number. An empty list leaves 0.
    if (!key || PlaceInList(key) < 0)
        key = grdEmir->GridQuery().RowCount() ? KeyInList(0) : 0;
    FocusInList(key);
    // Nothing to read, or it was deleted after the list was filled: the screen then offers a new
    // order.
    if (!key || !ReadOrder(key))
        ShowNewOrder();
}

void TfrmBakimEmri::grdEmirFocusedChanged(TComponent*)
{
    const int key = KeyInList(grdEmir->FocusedRecord());
    // Nothing to do when the program itself moves the focus, when no row has it, or when the order
    // is already in the fields. The last case also ends the matter after the focus was put back.
    if (filling || !key || key == shown.FInckeyNo)
        return;
    // The user chose to keep what was typed. The flag outlives this call, so that the click that
    // belongs to the same move does not ask a second time.
    stays = !MayLeave();
    if (stays)
        FocusInList(shown.FInckeyNo);
    else if (!ReadOrder(key))
        ListOrders(0);
}

// After "Yeni Emir" the row that has the focus is another order than the one in the fields.
void TfrmBakimEmri::grdEmirClick(TComponent* grid)
{
    // The flag is taken and cleared in one step: a click right after a refusal is swallowed, any
    // other is treated like a change of focus.
    if (!std::exchange(stays, false))
        grdEmirFocusedChanged(grid);
    // The call above may have set it again. Left standing, it would swallow the user's next click.
    stays = false;
}

// ---- The order in the fields

void TfrmBakimEmri::ShowOrder(const TBakimEmri& order)
{
    // Has to be found before shown is replaced. Reading the same order again, as after a save,
    // keeps the operation the user was at; another order begins without one.
    const int chosen = order.FInckeyNo == shown.FInckeyNo ? operation.FInckeyNo : 0;
    // ShowHeader takes its values from shown, not from the parameter.
    shown = order;
    ShowHeader();
    for (TControl* command : std::initializer_list<TControl*>{btnYazdir, btnSil})
        command->SetEnabled(order.FInckeyNo != 0);
    btnKapat->SetEnabled(order.FInckeyNo && order.FBakimEmriDurumu != bedrmKapandi);
    // Operations and expenses refer to the order's key, which a new order does not have yet.
    for (TTabSheet* page : {tsIslem.get(), tsMasraf.get()})
        page->SetTabVisible(order.FInckeyNo != 0);
    if (!order.FInckeyNo)
        pcEmir->SetActivePage(tsEmir);
    ShowOperations(chosen);
    // Expenses of the previous order must not stay. They are read now if their page is open,
    // otherwise when the user turns to it.
    expenses.fList.clear();
    if (pcEmir->ActivePage() == tsMasraf)
        ShowExpenses();
}

// A new field of the header goes into ShowHeader, Typed and IsChanged, else what was typed is lost without a question.
void TfrmBakimEmri::ShowHeader()
{
    const TBakimEmri& order = shown;
    BELGENO->SetText(order.FBakimEmriNo);
    // The number can be chosen while the order is new, and is fixed once it is stored.
    BELGENO->SetEnabled(!order.FInckeyNo);
    cmbMakTip->SetItemIndex(order.FMakTip);
    // Called by hand so that the picker beside the machine field offers the cards of this order's
    // kind.
    cmbMakTipChange(nullptr);
    edtMakine->SetText(order.FKodu);
    edtPersonel->SetText(order.FPersonelKodu);
    edtSablon->SetText(order.FBakimKodu);
    edtSablon->SetEnabled(!order.FBakimTraId);  // its operations were copied
    dynamic_cast<TControl&>(*FindComponent("edtSablonBtn")).SetEnabled(!order.FBakimTraId);
    chkDuruslu->SetChecked(order.FDuruslu);
    cmbDurum->SetItemIndex(order.FBakimEmriDurumu);
    edtDurum->SetText(order.FDurumKodu);
    cmbKategori->SetItemIndex(order.FBakimEmriKategorisi);
    edtAriza->SetText(order.FArizaKodu);
    edtTalep->SetText(order.FTalepNo);
    ShowMoment(*dtTalep, order.FEmirTalepTarihi);
    dtMasraf->SetDateTime(dtTalep->DateTime().addMonths(-1));  // parts may have been bought before
    ShowMoment(*dtBaslangic, order.FBakimBasTar);
    ShowMoment(*dtBitis, order.FBakimBitTar);
    edtEmirAciklama->SetText(order.FEmirAciklama);
    edtBakimAciklama->SetText(order.FBakimAciklama);
    pnlEk->SetCustCtrlItemsValues(order.FKullaniciTanimliSahalar);
    ShowNames();
}

TBakimEmri TfrmBakimEmri::Typed() const
{
    // Begins as a copy, so that members without a field, such as the key, the maintenance record
    // and the approval number, survive the save. The code fields are looked up in the database on
    // every call, so this is not a cheap getter.
    TBakimEmri order = shown;
    order.FBakimEmriNo = BELGENO->Text().trimmed();
    order.FMakTip = MakTipOf(cmbMakTip->ItemIndex());
    order.FKodu = edtMakine->Text().trimmed();
    order.FMakKayId = KeyOfCode(order.FMakTip == mtKaynak ? kResources : kMachines, order.FKodu);
    order.FPersonelKodu = edtPersonel->Text().trimmed();
    order.FPersonelId = KeyOfCode(kWorkers, order.FPersonelKodu);
    order.FBakimKodu = edtSablon->Text().trimmed();
    order.FBakimId = KeyOfCode(kTemplates, order.FBakimKodu);
    order.FDuruslu = chkDuruslu->Checked();
    order.FBakimEmriDurumu = BakimEmriDurumuOf(cmbDurum->ItemIndex());
    order.FDurumKodu = edtDurum->Text().trimmed();
    order.FDurumId = KeyOfCode(kStates, order.FDurumKodu);
    order.FBakimEmriKategorisi = BakimEmriKategorisiOf(cmbKategori->ItemIndex());
    // The order stores this code itself and not a key. An unknown code becomes empty here without
    // a word, which is why SaveOrder calls NeedKnownCodes.
    order.FArizaKodu = StoredCode(kFailures, edtAriza->Text());
    order.FEmirTalepTarihi = dtTalep->DateTime();
    order.FBakimBasTar = MomentIn(*dtBaslangic);
    order.FBakimBitTar = MomentIn(*dtBitis);
    order.FEmirAciklama = edtEmirAciklama->Text().trimmed();
    order.FBakimAciklama = edtBakimAciklama->Text().trimmed();
    // Without the panel the values from shown are kept.
    if (engine.KullaniciTanimliSaha)
        order.FKullaniciTanimliSahalar = pnlEk->GetNewCustCtrlItemsInstance();
    return order;
}

bool TfrmBakimEmri::IsChanged() const
{
    const auto content = [](const TBakimEmri& o) {
        QStringList own;
        for (const TUretCustCtrlItem& item : o.FKullaniciTanimliSahalar)
            own += item.CtrlValue;
        // Codes are compared, not keys, and moments by the minute: 10:15:42 as stored and 10:15:00
        // from the field count as equal. The order number is left out, so editing just the number
        // of a new order does not count as a change.
        return std::tuple(o.FMakTip, o.FKodu, o.FPersonelKodu, o.FBakimKodu, o.FDuruslu, o.FBakimEmriDurumu,
            o.FDurumKodu, o.FBakimEmriKategorisi, o.FArizaKodu, MinuteOf(o.FEmirTalepTarihi), MinuteOf(o.FBakimBasTar),
            MinuteOf(o.FBakimBitTar), o.FEmirAciklama, o.FBakimAciklama, own.join('\n'));
    };
    return content(Typed()) != content(shown) || AreLinesTyped() || AreExpensesTicked();
}

bool TfrmBakimEmri::MayDrop(bool typed)
{
    // With nothing typed no question is asked. Otherwise just a clear yes lets the changes go.
    return !typed || ShowMessageDialog(Msg(-6269, "The changes are not saved"), mkYesNoLoss) == mrYes;
}

// The form's own question comes first; if the user stays, the base class is not asked at all.
bool TfrmBakimEmri::CloseQuery() { return MayLeave() && TFormChild::CloseQuery(); }

std::vector<std::pair<TKorEdit*, const TBakimKodu*>> TfrmBakimEmri::Codes()
{
    // The one list of code fields with their card tables, used for showing names, for checking
    // before a save and for correcting the spelling. The machine field changes its table with the
    // kind that is chosen, so the list is built anew on each call.
    return {{edtMakine, cmbMakTip->ItemIndex() == mtKaynak ? &kResources : &kMachines}, {edtPersonel, &kWorkers},
        {edtSablon, &kTemplates}, {edtDurum, &kStates}, {edtAriza, &kFailures}};
}

void TfrmBakimEmri::ShowNames()
{
    QStringList names;
    for (const auto& [edit, cards] : Codes())
        if (!edit->Text().trimmed().isEmpty())
            names += NameOfCode(*cards, edit->Text());
    // Codes without a card give an empty name, which would leave a bare separator in the caption.
    names.removeAll(QString());
    lblAdlar->SetCaption(names.join("  ·  "));
}

// A code without a card would be lost when the order is saved.
void TfrmBakimEmri::NeedKnownCodes()
{
    // Stops at the first unknown code, opens its page and raises, so the caller does not get to
    // its next step.
    for (const auto& [edit, cards] : Codes())
        if (const QString code = edit->Text().trimmed(); !code.isEmpty() && StoredCode(*cards, code).isEmpty()) {
            pcEmir->SetActivePage(tsEmir);
            FocusLater(edit);
            RaiseWarning(Msg(43, 657, "%1 was not found").arg(code));
        }
}

// A template says whether the machine stands still.
void TfrmBakimEmri::CodeExit(TComponent* field)
{
    for (const auto& [edit, cards] : Codes())
        if (edit == field)
            ShowStoredCode(*edit, *cards);
    ShowNames();
    // Just a template that differs from the order's own may set the tick. Otherwise merely passing
    // through the field would undo what the user chose.
    if (field != edtSablon.get() || edtSablon->Text().trimmed() == shown.FBakimKodu)
        return;
    // No template, an unknown one, or kind 0 leaves the tick as it is.
    if (const int kind = KindOfTemplate(KeyOfCode(kTemplates, edtSablon->Text())).value_or(0))
        chkDuruslu->SetChecked(StopsMachine(kind));
}

void TfrmBakimEmri::cmbMakTipChange(TComponent*)
{
    // The sender is not used, so ShowHeader may pass null.
    const TPickerDef& cards = cmbMakTip->ItemIndex() == mtKaynak ? Resources : Machines;
    dynamic_cast<TRehberBtn&>(*FindComponent("edtMakineBtn")).Lookup(cards);
}

void TfrmBakimEmri::pcEmirChange(TComponent*)
{
    // Reading the expenses again would drop the ticks that are not saved yet, so with ticks the
    // page stays as the user left it.
    if (pcEmir->ActivePage() == tsMasraf && !AreExpensesTicked())
        ShowExpenses();
}

// ---- Commands

TWinControl* TfrmBakimEmri::FieldOf(TKayitResultMessageReasonType reason) const
{
    // Where a line's number has no field here, the line's main field stands in for it. A reason
    // without a field answers null, and the user then sees the message alone.
    switch (reason) {
    case rmrtBakimEmriNo: return BELGENO;
    case rmrtMakKayKod: return edtMakine;
    case rmrtPerKod: return edtPersonel;
    case rmrtBakimTipiDuruslu: return chkDuruslu;
    case rmrtBakBasTar: return dtBaslangic;
    case rmrtBakBitTar: return dtBitis;
    case rmrtIslemSayisi:
    case rmrtIslemSiraNo: return edtIslemSira;
    case rmrtIslemKodu: return edtIslem;
    case rmrtIslemBitTar: return dtIslemBit;
    case rmrtIslemStoguSiraNo:
    case rmrtIslemStoguStokKodu:
    case rmrtIslemStoguBelgeAcilmis: return edtStok;
    case rmrtIslemStoguMiktar: return edtMiktar;
    case rmrtIslemStoguBirimFiyat: return edtFiyat;
    case rmrtIslemPersoneliSiraNo:
    case rmrtIslemPersoneliPersonelKodu: return edtIsci;
    case rmrtIslemStoguStokHarTipUyumu:
    case rmrtIslemStoguStokHarStokDurumu:
    case rmrtIslemStoguStokHarStokBakiye: return grdStok;
    case rmrtKulTanSahaHata: return pnlEk;
    default: return nullptr;
    }
}

void TfrmBakimEmri::Accept(const TBakimEmriKayitResult& result)
{
    // Returns on success and raises otherwise, so the code after a call to Accept runs just when
    // the engine agreed.
    if (result)
        return;
    if (TWinControl* field = FieldOf(result.FMessageReasonType)) {
        // The page has to be in front before its field can take the focus.
        for (TTabSheet* page : {tsEmir.get(), tsIslem.get(), tsEk.get()})
            if (page->Contains(field))
                pcEmir->SetActivePage(page);
        FocusLater(field);
    }
    RaiseWarning(result.FMessageString);
}

// The keys are those of the record in which the cursor stands.
void TfrmBakimEmri::KorDSMes(TNavAction action)
{
    // A part of the screen with the buttons that its keys stand for. A null button means that the
    // key does nothing there.
    struct TPlace {
        const TWinControl* panel;
        TControl *save, *add, *remove;
        std::function<void()> showAgain;  // without what was typed
    };
    // The first match counts, so a narrower panel has to stand before one that may contain it. The
    // form itself is last and always matches, so the search cannot come back without a place.
    const TPlace places[] = {{pnlStok, btnStokKaydet, nullptr, btnStokSil, [this] { ShowStock(stock); }},
        {pnlPersonel, btnPersonelKaydet, nullptr, btnPersonelSil, [this] { ShowWorker(worker); }},
        {pnlIslem, btnIslemKaydet, btnIslemYeni, btnIslemSil, [this] { ShowOperation(); }},
        {tsMasraf, btnMasrafKaydet, nullptr, nullptr, [this] { ShowExpenses(); }},
        {this, btnKaydet, btnYeni, btnSil, [this] { ShowHeader(); }}};
    TFormChild::KorDSMes(action);
    const TPlace& place = *std::ranges::find_if(
        places, [this](const TPlace& each) { return each.panel == this || each.panel->Contains(ActiveControl()); });
    TControl* button = action == naPost ? place.save
        : action == naInsert            ? place.add
        : action == naDelete            ? place.remove
                                        : nullptr;
    // Keys take the way of the buttons, so both run the same code.
    if (button)
        Click(*button);
    else if (action == naCancel)
        place.showAgain();
}

void TfrmBakimEmri::btnYeniClick(TComponent*)
{
    if (!MayLeave())
        return;
    ShowNewOrder();
    FocusLater(edtMakine);
}

void TfrmBakimEmri::ShowNewOrder()
{
    TBakimEmri order;
    // The number is offered, not reserved. Somebody else can store it first, which SaveOrder deals
    // with.
    order.FBakimEmriNo = YeniBakimEmriNo();
    // With several default states the smallest key is taken. The code is read along with the key
    // because the field shows the code.
    const CachedRows state(
        Database().run("select inckeyno, drmkodu from bkmdurum where isdefault = 'E' order by inckeyno limit 1"));
    order.FDurumId = state.Integer("INCKEYNO");
    order.FDurumKodu = state.Text("DRMKODU");
    if (engine.KullaniciTanimliSaha) {
        // The defaults are put into the panel and read back into the order, so that IsChanged
        // finds both sides equal and a fresh order does not count as typed.
        pnlEk->SetUserFieldDefaultValues();
        order.FKullaniciTanimliSahalar = pnlEk->GetNewCustCtrlItemsInstance();
    }
    ShowOrder(order);
}

void TfrmBakimEmri::SaveOrder(TBakimEmri order)
{
    // Before anything is written, so that a wrong code does not leave the lines saved and the
    // order not.
    NeedKnownCodes();
    // Typed lines and ticked expenses are saved first: ListOrders below reads the order again, and
    // what is still in the fields would be lost.
    SaveTypedLines();
    if (AreExpensesTicked())
        btnMasrafKaydetClick(nullptr);
    TBakimEmriKayitResult result = engine.BakimEmriKaydet(order);
    // Tried once more, and just for a new order that still has the number it was offered. A number
    // that the user typed is refused instead of being replaced. If the second attempt fails too,
    // Accept reports it.
    if (result.FMessageReasonType == rmrtBakimEmriNo && !order.FInckeyNo && order.FBakimEmriNo == shown.FBakimEmriNo) {
        // Somebody else was offered the same number.
        order.FBakimEmriNo = shown.FBakimEmriNo = YeniBakimEmriNo();
        BELGENO->SetText(order.FBakimEmriNo);
        result = engine.BakimEmriKaydet(order);
    }
    Accept(result);
    // A closed order would be missing from the list, and ListOrders would jump to the newest one.
    if (order.FBakimEmriDurumu == bedrmKapandi)
        chkKapanan->SetChecked(true);
    // For a new order this relies on the save having put the key into the order. Reading it again
    // also renews shown, so nothing counts as changed afterwards.
    ListOrders(order.FInckeyNo);
    Tell(Msg(41073, "Order %1 was saved").arg(order.FBakimEmriNo));
}

// Done now, unless the fields say when.
void TfrmBakimEmri::btnKapatClick(TComponent*)
{
    // Before the stocks are checked, so that a line just typed is counted. It stays saved even if
    // the user then decides not to close the order.
    SaveTypedLines();
    if (const QStringList stocks = engine.CikisiYapilmayanStoklar(shown); !stocks.isEmpty()
        && ShowMessageDialog(Msg(41245, "These stocks of the order were not taken") + '\n' + stocks.join('\n') + '\n'
                   + Msg(41246, "Close the order all the same?"),
               mkYesNoLoss)
            != mrYes)
        return;
    TBakimEmri order = Typed();
    const QDateTime now = QDateTime::currentDateTime();
    order.FBakimEmriDurumu = bedrmKapandi;
    // Just empty times are filled in. An order requested at 08:00 and closed at 17:00 without
    // times gets 08:00 to 17:00; a start that was typed is kept.
    if (IsZeroDate(order.FBakimBasTar))
        order.FBakimBasTar = order.FEmirTalepTarihi;
    if (IsZeroDate(order.FBakimBitTar))
        order.FBakimBitTar = now;
    SaveOrder(order);
}

void TfrmBakimEmri::btnYazdirClick(TComponent*)
{
    // The print is made from shown, so changes have to be stored and read back first. If the save
    // is refused it raises, and nothing is printed.
    if (IsChanged())
        SaveOrder(Typed());
    PrintMaintenanceOrder(shown);
}

void TfrmBakimEmri::btnSilClick(TComponent*)
{
    if (ShowMessageDialog(
            Msg(41074, "Delete order %1 with all of its operations? The slips").arg(shown.FBakimEmriNo), mkYesNoLoss)
        != mrYes)
        return;
    // Kept for the message, because ListOrders puts another order into shown.
    const QString number = shown.FBakimEmriNo;
    // Raises if the engine refuses, so the list is read anew and the deletion announced just when
    // it took place.
    Accept(engine.BakimEmriSil(shown));
    ListOrders(0);
    Tell(Msg(41075, "Order %1 was deleted").arg(number));
}
