/*
 * Lists failure requests by date and decision, and lets one of them be entered, changed, deleted,
 * approved or rejected. List reads through the engine, ShowRows copies the engine's list into the
 * grid rows, and ShowRequest puts one request into the fields and keeps it in shown. Typed goes
 * the other way and builds a request from shown and the fields; comparing the two tells whether
 * anything would be lost. Commands therefore ask MayLeave before they replace the fields, or
 * refuse while there are changes. Messages share one label with the names of the codes, so they
 * are written after ShowRequest.
 */
#include "module/maintenance/screens/request_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/conditions.h"
#include "module/core/text/text.h"
#include "module/maintenance/rules/numbers.h"
#include "module/maintenance/screens/order_fields.h"
#include "module/ui/framework/programs.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

static const TPrograms requestProgram(460,
    {{MakBkmModulu, ArizaTalepProgrami, "Bakim_Mi", "ArizaTalepleri__43__22", 41230, OpenProgram<TfrmArizaTalep>}});

// The condition leaves out work stations without a department, as the query in StoredDepartment
// does.
const TPickerDef TfrmArizaTalep::Departments{
    "ISTASYON", {{"DEPARTMAN", "#41220"}, {"ISTISIM", "#41072"}}, "#41220", "DEPARTMAN <> ''"};

TfrmArizaTalep::TfrmArizaTalep(TComponent* owner)
    : TFormChild(owner, "frmArizaTalep", {.tag = 41230, .width = 1320, .height = 650, .catalogue = 1})
{}

// Any value other than approved or rejected reads as waiting. The filter and the Karar column
// share these words.
static QString DecisionText(int decision)
{
    switch (decision) {
    case toOnaylandi: return Msg(41231, "Approved");
    case toReddedildi: return Msg(41232, "Rejected");
    default: return Msg(41233, "Waiting");
    }
}

void TfrmArizaTalep::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    // The position in the list has to equal the stored decision: List puts ItemIndex straight into
    // its condition, and ApplyLinkValues sets it from ONAY_DURUM.
    for (const TTalepOnayi decision : {toKontrolEdilmedi, toOnaylandi, toReddedildi})
        cmbGoster->Items.Add(DecisionText(decision));
    // It has to stay last: its index lies above toReddedildi, which is how List knows to leave out
    // the condition.
    cmbGoster->Items.Add(Msg(41234, "All"));
    cmbGoster->SetItemIndex(0);
    // Here too the position is the stored value, since Typed takes ItemIndex as MAKTIP. The same
    // holds for the categories and priorities below; a new entry in between would shift what is
    // saved.
    for (const TMakTip kind : {mtMakine, mtKaynak})
        cmbMakTip->Items.Add(kind == mtKaynak ? Msg(16, 2660, "Resource") : Msg(43, 104, "Machine"));
    for (const auto category : {bekDuzelticiOnleyici, bekAriza, bekOnleyici, bekIyilestirme})
        cmbKategori->Items.Add(BakimEmriKategorisiMetni(category));
    for (const int priority : {0, 1, 2})
        cmbOncelik->Items.Add(TalepOncelikMetni(priority));
    dtTalep->SetFormat("dd.MM.yyyy HH:mm");
    TALEPKODU->SetEnabled(false);

    pnlEk->Tables = {.TableName = "TBLFAILUREPREQUISITIONEK", .FieldDefModuleType = 2};
    pnlEk->DrawUserDefinedFields();
    // Without fields of its own the panel is hidden and the engine gets no panel, and Typed then
    // leaves the stored values as they are.
    const bool ownFields = pnlEk->UserDefinedFieldCount() > 0;
    pnlEk->SetVisible(ownFields);
    // A content height of 60 gives a panel of 60, one of 300 is cut to 110, so that the list keeps
    // its room.
    pnlEk->SetHeight(std::min(pnlEk->ContentHeight(), 110));
    engine = std::make_unique<TTalepEngine>(TTalepEngineParam{.KullaniciTanimliSaha = ownFields ? pnlEk.get() : nullptr,
        .OnKullaniciTanimliSahaBeforePost = [this](const TUretCustCtrlItemArray& items) {
            return pnlEk->BeforePost(items);
        }});
    edtKontrol->SetEnabled(engine->KontrolYetkisi);  // whoever reported it reads why it was rejected
    // Without the right to decide the commands are not shown, and the tick column is not offered
    // below.
    for (TControl* command : std::initializer_list<TControl*>{btnOnayla, btnReddet})
        command->SetVisible(engine->KontrolYetkisi);
    // The grid works on this very vector. Whoever refills it has to call ApplyChanges afterwards,
    // as ShowRows does.
    grdTalep->BindToList(rows);
    grdTalep->OnFocusedChanged = Method(this, &TfrmArizaTalep::grdTalepFocusedChanged);
    OfferColumns(*grdTalep, {"Secim"}, engine->KontrolYetkisi);
}

void TfrmArizaTalep::DoShow()
{
    TFormChild::DoShow();
    // A form that already has a list or a stored request keeps it. Reading again would put the
    // first row into the fields without asking about changes.
    if (!rows.empty() || shown.INCKEYNO)
        return;
    List({});
    // An empty list has led to a new request, so typing starts at the machine.
    SetActiveControl(rows.empty() ? static_cast<TWinControl*>(edtMakine) : grdTalep);
}

// Notices of a request name it by its number.
void TfrmArizaTalep::ApplyLinkValues(const std::vector<TControlValue>&)
{
    const QString code = TALEPKODU->Text().trimmed();
    // Only the number counts here, not the filter, so the request is found whatever its date or
    // decision is.
    engine->ListeyiDoldur({Sql("CODE = %1", code)});
    const TTalep* talep = engine->TalepGetir(0);
    // Worked out before List, which refills the engine's list that talep points into. An empty
    // number is not reported as missing.
    const bool gone = !talep && !code.isEmpty();
    if (talep) {
        // The filter is moved to the request, or List would not find it. A rejected one of 3 March
        // sets the filter to rejected and both dates to 3 March.
        cmbGoster->SetItemIndex(talep->ONAY_DURUM);
        tarih.SetDates({talep->PREQDATE, talep->PREQDATE});
    }
    List(code);
    if (gone)
        ShowMessageDialog(Msg(41200, "Failure request %1 was not found").arg(code), mkNotice);
}

// ---- The list

void TfrmArizaTalep::btnListeleClick(TComponent*)
{
    // The number shown is passed on, so the same request stays in the fields if the filter still
    // lets it through.
    if (MayLeave())
        List(shown.CODE);
}

void TfrmArizaTalep::List(const QString& code)
{
    TFilterConditions filter;
    // The cast drops the time of day: a request of 14:30 on the last day still lies within the
    // range.
    filter.Within("Cast(PREQDATE As Date)", tarih.Dates());
    if (cmbGoster->ItemIndex() <= toReddedildi)
        filter.Add(Sql("ONAY_DURUM = %1", cmbGoster->ItemIndex()));
    static constexpr int most = 1000;  // who looks for older ones gives their dates
    engine->ListeyiDoldur(filter.Text(), most);
    ShowRows();
    // This points into the engine's list and holds only until that is filled again. A number that
    // is not in the list falls back to the first request.
    const TTalep* talep = engine->TalepGetir(code);
    if (!talep)
        talep = engine->TalepGetir(0);
    if (!talep)
        return ShowNewRequest();
    FocusRow(talep->INCKEYNO);
    ShowRequest(*talep);
    // A list of exactly 1000 is taken as cut off. This comes after ShowRequest, whose ShowNames
    // would overwrite the message.
    if (engine->TalepList().size() == most)
        Tell(Msg(41242, "The newest %1 requests are listed. Older ones are found by their dates").arg(most));
}

// Copies the engine's list as it is in memory, without reading the database. The rows are built
// anew, so earlier ticks are gone.
void TfrmArizaTalep::ShowRows()
{
    // Filling the grid can move its focus, and grdTalepFocusedChanged would take that for a choice
    // of the user.
    filling = true;
    rows.clear();
    for (const auto& talep : engine->TalepList())
        rows.push_back(std::make_unique<TArizaTalepSatiri>(TArizaTalepSatiri{.Key = talep->INCKEYNO,
            .No = talep->CODE,
            .Tarih = talep->PREQDATE,
            .Makine = talep->CLC_DEMIR_KODU,
            .Ad = talep->CLC_DEMIR_ISMI,
            .Ariza = talep->CLC_ARIZA_ACIKLAMA,
            .Aciklama = talep->DESCRIPTION,
            .Oncelik = TalepOncelikMetni(talep->ONCELIK),
            .Bildiren = talep->CLC_OWNERNAME,
            .Karar = DecisionText(talep->ONAY_DURUM),
            .Emir = talep->CLC_EMIRBELGENO}));
    grdTalep->ApplyChanges();
    filling = false;
}

void TfrmArizaTalep::FocusRow(int key)
{
    const auto row = std::ranges::find_if(rows, [key](const auto& each) { return each->Key == key; });
    // A new request has key 0 and no row; the focus then stays where it is.
    if (row == rows.end())
        return;
    filling = true;
    grdTalep->FocusGridRow(int(row - rows.begin()));
    filling = false;
}

void TfrmArizaTalep::grdTalepFocusedChanged(TComponent*)
{
    const auto* row = grdTalep->GetItem<TArizaTalepSatiri>(grdTalep->FocusedRecord());
    // The comparison of keys also keeps a return to the same row from asking about changes or
    // loading the fields again.
    if (filling || !row || row->Key == shown.INCKEYNO)
        return;
    const TTalep* talep = engine->TalepGetir(row->No);
    if (talep && MayLeave())
        ShowRequest(*talep);
    else {
        // The focus goes back to the request in the fields, and the click that belongs to this
        // move must not try the row again.
        stays = true;
        FocusRow(shown.INCKEYNO);
    }
}

// After "Yeni Talep" the row that has the focus is another request than the one in the fields.
void TfrmArizaTalep::grdTalepClick(TComponent* grid)
{
    // A click on the row that already has the focus changes no focus, so the handler is called
    // from here. If the user has just refused to leave, this one click is skipped.
    if (!std::exchange(stays, false))
        grdTalepFocusedChanged(grid);
    // The call above may have set it again. That refusal has had its click, and the next one must
    // count.
    stays = false;
}

// ---- The request in the fields

void TfrmArizaTalep::ShowRequest(const TTalep& talep)
{
    shown = talep;
    // Terminals may have reported what the lists do not offer.
    shown.KATEGORI = BakimEmriKategorisiOf(talep.KATEGORI);
    // A priority of 5 becomes 2 and one of -1 becomes 0. The correction goes into shown as well,
    // so that IsChanged does not take it for something the user typed.
    shown.ONCELIK = std::clamp(talep.ONCELIK, 0, 2);
    if (!talep.PREQDATE.isValid())
        shown.PREQDATE = talep.KAYITTARIHI;
    TALEPKODU->SetText(talep.CODE);
    cmbMakTip->SetItemIndex(MakTipOf(talep.MAKTIP));
    // Called here so that the picker of the machine field fits the type before the code is filled
    // in.
    cmbMakTipChange(nullptr);
    edtMakine->SetText(talep.CLC_DEMIR_KODU);
    edtPersonel->SetText(talep.CLC_SICILNO);
    edtAriza->SetText(talep.ARIZAKODU);
    cmbKategori->SetItemIndex(shown.KATEGORI);
    cmbOncelik->SetItemIndex(shown.ONCELIK);
    dtTalep->SetDateTime(shown.PREQDATE);
    edtDepartman->SetText(talep.DEPARTMAN);
    edtSablon->SetText(CodeOfKey(kTemplates, talep.IYEDEK2));
    for (TControl* field : {static_cast<TControl*>(edtSablon), static_cast<TControl*>(FindComponent("edtSablonBtn"))})
        field->SetEnabled(talep.CLC_EMIRBELGENO.isEmpty());  // the order has its operations
    edtAciklama->SetText(talep.DESCRIPTION);
    edtKontrol->SetText(talep.KONTROL_ACIKLAMA);
    pnlEk->SetCustCtrlItemsValues(talep.KullaniciTanimliSahalar);
    // Key 0 means not stored yet: there is nothing to delete or to decide on.
    for (TControl* command : std::initializer_list<TControl*>{btnSil, btnOnayla, btnReddet})
        command->SetEnabled(talep.INCKEYNO != 0);
    ShowNames();
}

// Departments are written as their work stations have them, and may be typed in small letters.
static QString StoredDepartment(const QString& typed)
{
    if (typed.isEmpty())
        return {};
    // The exact spelling sorts first, because false comes before true. With both "Boya" and "BOYA"
    // stored, typing "BOYA" finds that one and not the other.
    const CachedRows rows(Database().run(
        "select departman from istasyon where departman <> '' group by departman order by departman <> $1",
        {typed.toStdString()}));
    for (int row = 0; row < rows.RowCount(); row++)
        if (const QString department = rows.Text("DEPARTMAN", row); SameCode(department, typed))
            return department;
    return typed;  // the engine refuses it
}

// Starts from a copy of shown, so whatever has no field here, such as the key and the decision,
// goes along unchanged. It looks codes up in the database and is more than a plain read of the
// fields.
TTalep TfrmArizaTalep::Typed() const
{
    TTalep talep = shown;
    // A combo box without a choice has index -1, which becomes the first type.
    talep.MAKTIP = std::max(cmbMakTip->ItemIndex(), 0);
    talep.CLC_DEMIR_KODU = edtMakine->Text().trimmed();
    // The stored key is kept while code and type are the same. Looking it up again could lead to
    // another machine with that code.
    if (talep.CLC_DEMIR_KODU != shown.CLC_DEMIR_KODU || talep.MAKTIP != shown.MAKTIP)  // machines may share a code
        talep.MAKINCKEYNO = KeyOfCode(talep.MAKTIP == mtKaynak ? kResources : kMachines, talep.CLC_DEMIR_KODU);
    talep.CLC_SICILNO = edtPersonel->Text().trimmed();
    talep.PERINCKEYNO = KeyOfCode(kWorkers, talep.CLC_SICILNO);
    const QString failure = StoredCode(kFailures, edtAriza->Text());
    talep.ARIZAKODU = failure.isEmpty() ? edtAriza->Text().trimmed() : failure;  // the engine refuses an unknown one
    talep.KATEGORI = cmbKategori->ItemIndex();
    talep.ONCELIK = cmbOncelik->ItemIndex();
    talep.PREQDATE = dtTalep->DateTime();
    talep.DEPARTMAN = StoredDepartment(edtDepartman->Text().trimmed());
    // A negative key marks a template that was not found; btnKaydetClick refuses it.
    talep.IYEDEK2 = KeyOfCode(kTemplates, edtSablon->Text());
    talep.DESCRIPTION = edtAciklama->Text().trimmed();
    if (pnlEk->Visible())
        talep.KullaniciTanimliSahalar = pnlEk->GetNewCustCtrlItemsInstance();
    return talep;
}

// Both sides go through the same function, so only these values count. The note of the decision is
// not among them: Decide saves it, not btnKaydetClick.
bool TfrmArizaTalep::IsChanged() const
{
    const auto content = [](const TTalep& t) {
        QStringList own;
        for (const TUretCustCtrlItem& item : t.KullaniciTanimliSahalar)
            own += item.CtrlValue;
        // The picker shows no seconds. A stored 08:15:42 would otherwise differ from the 08:15 in
        // the field and ask about changes nobody made.
        return std::tuple(t.MAKTIP, t.CLC_DEMIR_KODU, t.CLC_SICILNO, t.ARIZAKODU, t.KATEGORI, t.ONCELIK,
            MinuteOf(t.PREQDATE), t.DEPARTMAN, t.IYEDEK2, t.DESCRIPTION, own.join('\n'));
    };
    return content(Typed()) != content(shown);
}

bool TfrmArizaTalep::MayLeave()
{
    return !IsChanged() || ShowMessageDialog(Msg(-6269, "The changes are not saved"), mkYesNoLoss) == mrYes;
}

// The question about changes comes first; if the user stays, the base class is not asked at all.
bool TfrmArizaTalep::CloseQuery() { return MayLeave() && TFormChild::CloseQuery(); }

// The table of the machine field is chosen at the time of the call, so the result is not to be
// kept across a change of the type. The department is missing because StoredDepartment looks it up
// in its own way.
std::array<std::pair<TKorEdit*, const TBakimKodu*>, 4> TfrmArizaTalep::Codes() const
{
    return {{{edtMakine, cmbMakTip->ItemIndex() == mtKaynak ? &kResources : &kMachines}, {edtPersonel, &kWorkers},
        {edtAriza, &kFailures}, {edtSablon, &kTemplates}}};
}

void TfrmArizaTalep::ShowNames()
{
    QStringList names;
    for (const auto& [edit, table] : Codes())
        if (!edit->Text().trimmed().isEmpty())
            names += NameOfCode(*table, edit->Text());
    // Codes without a name leave empty texts, which would show up as bare separators.
    names.removeAll(QString());
    Tell(names.join("  ·  "));
}

void TfrmArizaTalep::CodeExit(TComponent* field)
{
    for (const auto& [edit, table] : Codes())
        if (edit == field)
            ShowStoredCode(*edit, *table);
    ShowNames();
}

void TfrmArizaTalep::cmbMakTipChange(TComponent*)
{
    const bool resource = cmbMakTip->ItemIndex() == mtKaynak;
    // The button is found by the name given in the header; renaming it there alone breaks this at
    // run time. The code in the field stays, and is looked up in the other table from now on.
    dynamic_cast<TRehberBtn&>(*FindComponent("edtMakineBtn"))
        .Lookup(resource ? TfrmBakimEmri::Resources : TfrmBakimEmri::Machines);
}

// ---- Commands

void TfrmArizaTalep::KorDSMes(TNavAction action)
{
    TFormChild::KorDSMes(action);
    // Navigator actions press the form's own buttons, so rights, questions and messages stay in
    // one place.
    for (const auto& [key, button] :
        {std::pair(naPost, btnKaydet.get()), {naInsert, btnYeni.get()}, {naDelete, btnSil.get()}})
        if (action == key)
            Click(*button);
    // Cancel puts the stored values back without asking. ShowRequest needs a copy, since it writes
    // to shown while it still reads its argument.
    if (action == naCancel)
        ShowRequest(TTalep(shown));
}

// Callers go straight on after this call, so a refusal has to leave them by way of RaiseWarning.
void TfrmArizaTalep::NeedRight(TProgramOperation operation) const
{
    if (const Verdict may = CheckDateLockForDate({KorMdlNo, KorPrgNo}, operation); !may)
        RaiseWarning(may.reason);
}

void TfrmArizaTalep::btnYeniClick(TComponent*)
{
    if (!MayLeave())
        return;
    ShowNewRequest();
    FocusLater(edtMakine);
}

void TfrmArizaTalep::ShowNewRequest()
{
    TTalep talep;
    talep.CODE = YeniArizaTalepNo();
    talep.OWNER = QString::number(NeededSession().User());
    talep.PREQDATE = QDateTime::currentDateTime();
    // The defaults are read back into the request, so they belong to shown and an untouched new
    // request does not count as changed.
    if (pnlEk->Visible()) {
        pnlEk->SetUserFieldDefaultValues();
        talep.KullaniciTanimliSahalar = pnlEk->GetNewCustCtrlItemsInstance();
    }
    ShowRequest(talep);
}

void TfrmArizaTalep::btnKaydetClick(TComponent*)
{
    // A request without a key is a new record, any other a change, and each has its own right.
    NeedRight(shown.INCKEYNO ? poChange : poRecord);
    TTalep talep = Typed();
    if (talep.IYEDEK2 < 0) {
        FocusLater(edtSablon);
        RaiseWarning(Msg(43, 657, "%1 was not found").arg(InvoiceText(41049)));
    }
    if (engine->EkBilgilerKontrolu(talep))
        return;  // the panel has told why, and stands on the field
    try {
        engine->Kaydet(talep);
    } catch (const ETalepEngineError& refusal) {
        // The engine names the column it refuses; this table leads from there to the field. A
        // column not listed moves no focus, but the error is still passed on.
        const std::pair<const char*, TWinControl*> fields[] = {{"MAKINCKEYNO", edtMakine}, {"PERINCKEYNO", edtPersonel},
            {"DEPARTMAN", edtDepartman}, {"ARIZAKODU", edtAriza}};
        for (const auto& [column, field] : fields)
            if (qstrcmp(column, refusal.Column) == 0)
                FocusLater(field);
        throw;
    }
    // The list is shown from the engine's memory, so the saved request can stay visible even if
    // the filter would no longer find it.
    ShowRows();
    FocusRow(talep.INCKEYNO);
    ShowRequest(talep);
    Tell(Msg(41235, "Request %1 was saved").arg(talep.CODE));
}

void TfrmArizaTalep::btnSilClick(TComponent*)
{
    NeedRight(poDelete);
    // A copy, because List replaces shown before the last message needs the number.
    const QString code = shown.CODE;
    if (ShowMessageDialog(Msg(41236, "Delete request %1?").arg(code), mkYesNoLoss) != mrYes)
        return;
    engine->Sil(code);
    List({});
    Tell(Msg(41237, "Request %1 was deleted").arg(code));
}

// Those that are ticked; without a tick the one in the fields.
void TfrmArizaTalep::Decide(bool approve)
{
    // The decision is made on what is stored, and showAgain would overwrite what has been typed.
    if (IsChanged())
        RaiseWarning(Msg(41238, "Please save the request first"));
    QStringList codes;
    for (const TArizaTalepSatiri* row : grdTalep->Marked<TArizaTalepSatiri>())
        codes += row->No;
    if (codes.isEmpty())
        codes += shown.CODE;
    // Onay_Red gets no numbers; the choice reaches it through SELECTED. Every request is set, so
    // marks of an earlier decision are cleared.
    for (const auto& talep : engine->TalepList())
        talep->SELECTED = codes.contains(talep->CODE);
    const auto showAgain = [&] {  // what was decided stays in the list until it is read again
        const int key = shown.INCKEYNO;
        ShowRows();
        FocusRow(key);
        if (const TTalep* talep = engine->TalepGetir(shown.CODE))
            ShowRequest(*talep);
    };
    const TTalepOnayi decision = approve ? toOnaylandi : toReddedildi;
    QString note = edtKontrol->Text().trimmed();
    // If a request was rejected with "no spare part" and is now approved with the note untouched,
    // that text is dropped. A note that was rewritten is kept.
    if (shown.ONAY_DURUM != decision && note == shown.KONTROL_ACIKLAMA)
        note.clear();  // it is the reason for the opposite
    try {
        engine->Onay_Red(approve, note);
    } catch (...) {
        // Fields and list follow the engine's state after a failure too, then the error goes on to
        // the caller.
        showAgain();
        throw;
    }
    showAgain();
    // Counts what now has the decision, not what was ticked: if three were ticked and one stayed
    // waiting, the message says 2.
    const auto done = std::ranges::count_if(engine->TalepList(),
        [&](const auto& talep) { return codes.contains(talep->CODE) && talep->ONAY_DURUM == decision; });
    Tell((approve ? Msg(41239, "Approved requests: %1") : Msg(41240, "Rejected requests: %1")).arg(done));
}
