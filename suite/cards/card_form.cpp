/*
 * Builds an entry window from a card definition, opens its table and guards what is stored and
 * deleted. The constructor turns the definition's fields into controls and lists them in parts,
 * keys first; FormCreate then opens the dataset and begins a new record, so parts must be complete
 * by then. ShowRecord keeps each value as it was read, and the checks, the question on closing and
 * the branch check compare with these copies. Check refuses by throwing, so a refused record stays
 * unwritten. A deletion asked of the dataset is taken over by BeforeDelete and done as one
 * transaction with the lines and owned rows.
 */
#include "suite/cards/card_form.h"
#include "module/core/accounting/account_codes.h"
#include "module/core/format/day_names.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/administrator.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/ui/controls/combos.h"
#include "module/ui/framework/form_services.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include "platform/ui/loss_question.h"
#include "suite/cards/card_lookups.h"
#include "suite/cards/card_values.h"
#include <QScopedValueRollback>

static TFormDef CardWindow(const TCardDef& card)
{
    return {
        .tag = card.title, .width = card.HasPages() || !card.lines.empty() ? 1120 : 900, .height = 600, .catalogue = 1};
}

// The order of card.keys must hold: the base form gets these names as its key, and OpenRecord
// later hands FindKey the texts in the same order.
static QStringList KeyColumns(const TCardDef& card)
{
    QStringList columns;
    for (const TCardField& key : card.keys)
        columns += key.column;
    return columns;
}

// --- the window

TCardForm::TCardForm(TComponent* owner, const TCardDef& def)
    : TTanimFrm(owner, def.name, CardWindow(def), def.table, KeyColumns(def)), card(def)
{
    TPageControl* pages = nullptr;
    // The parent of the next box. It starts as the top panel and moves on only when a group names
    // another page, so a group without a page lands beside the one before it.
    TWinControl* page = UstPnl;
    for (const TCardGroup& group : card.groups) {
        if (group.page && !pages)
            SetupControl(pages = new TPageControl(this, "Sayfalar"), UstPnl, {}, nullptr);
        // Groups of one page must follow one another. Only the last sheet is compared, so a page
        // that came back later would get a second sheet.
        if (group.page && group.page != page->Tag)
            SetupControl(page = new TTabSheet(this, "Sayfa" + QByteArray::number(pages->PageCount() + 1)), pages,
                {.msg = group.page}, nullptr);
        auto* box = new TGroupBox(this);
        SetupControl(box, page, {.msg = group.title}, nullptr);
        // The keys go into the first box, before its other fields. KeyParts and every use of
        // parts[0] rely on their standing first.
        if (parts.empty())
            for (const TCardField& key : card.keys)
                AddField(*box, key, true);
        for (const TCardField& field : group.fields)
            AddField(*box, field, false);
    }
    // Asked once, while the window is built. The label goes into the box of the first key, so the
    // groups must have been built by now.
    if (const QString notice = card.notice ? card.notice() : QString(); !notice.isEmpty()) {
        auto* label = new TKorLabel(this, "Uyari");
        SetupControl(label, parts[0].control->Parent(), {.text = notice.toUtf8().constData()}, nullptr);
        label->KorFormLink().ModulNo = card.remedy.module;
        label->KorFormLink().ProgramNo = card.remedy.program;
        label->SetKorFormLinkEnabled(true);
    }
    // Without branches, or for a card that is not shared, place stays null, which is why its later
    // uses test it first.
    if (card.shared && HasBranches()) {
        auto* box = new TGroupBox(this);
        SetupControl(box, pages->Pages(0), {.msg = 9721}, nullptr);  // a shared card has pages
        SetupControl(place = new TSubeIsletme(this, "SubeIsletme"), box, {}, nullptr);
    }
    // With pages the panel fills the window and the list becomes a strip at its right, which
    // OpenTable may widen for a card with lines.
    if (pages) {
        Liste->SetVisible(card.HasList());
        Liste->SetAlign(alRight);
        Liste->SetWidth(280);
        UstPnl->SetAlign(alClient);
    }
    AddLines();
    btnHareketler->SetVisible(card.movements.module != 0);
    Tanim->BeforePost = Method(this, &TCardForm::WriteWhole);
    Tanim->BeforeDelete = Method(this, &TCardForm::BeforeDelete);
}

// Makes the control that suits the field and appends it to parts, so the order of calls is the
// order of parts. The tests run from special to general: a key is a plain edit even if it has
// choices, and a tick wins over a number.
void TCardForm::AddField(TWinControl& parent, const TCardField& field, bool isKey)
{
    const char* name = isKey && field.linkName ? field.linkName : field.column;
    const QByteArray button = QByteArray(name) + "RehBtn";
    const QByteArray table = field.extension ? card.extension : card.table;
    // With an extension the name carries its table, so column KOD of table T is looked up as
    // T.KOD; without one it is plain KOD. Field uses this name later.
    const QByteArray bound = (card.extension ? table + '.' : QByteArray()) + field.column;
    TWinControl* control = nullptr;
    if (isKey)
        control = new TKorEdit(this, name);
    else if (field.tick)
        control = new TKorDbCheckBox(this, name);
    else if (!field.choices.empty() || field.dayOf) {
        auto* list = new TKorComboBox(this, name);
        list->SetStyle(csDropDownList);
        for (const TCardChoice& choice : field.choices) {
            list->Items.Add(InvoiceText(choice.label));
            list->Values.Add(choice.value);
        }
        control = list;
        // The period field must have been added before this one and must be a combo box: PartOf
        // throws for a column that is not in parts yet.
        if (field.dayOf)
            dynamic_cast<TKorComboBox&>(*PartOf(field.dayOf).control).OnChange = Method(this, &TCardForm::OfferDays);
    } else if (field.nds != ndstNone)
        control = new TDBNumber(this, name);
    else
        control = new TDBKEdit(this, name);
    // A key is not bound to the dataset. What is typed there stays in the control until TakeKey
    // carries it over, so KeyExit can first look for a stored record instead of changing the key
    // of the open one.
    SetupControl(control, &parent,
        {.msg = field.tick ? field.label : 0,
            .label = field.tick ? 0 : field.label,
            .chars = field.tick ? short(0) : field.chars,
            .nds = field.nds,
            .button = field.lookup ? button.constData() : nullptr,
            .source = isKey ? nullptr : TanimDS.get(),
            .field = isKey ? nullptr : bound.constData()},
        nullptr);
    if (field.lookup)
        ConnectLookup(*control, *field.lookup, InvoiceText(field.label));
    // Several codes or a group both need a lookup in the definition, because the button searched
    // for here is made only for a field with a lookup.
    if (field.several)
        dynamic_cast<TRehberBtn&>(*FindComponent(button)).MultipleChoice = true;
    if (field.groupField) {
        auto& picker = dynamic_cast<TRehberBtn&>(*FindComponent(button));
        picker.LUTableName.clear();  // its rows depend on another field
        picker.OnClick = Method(this, &TCardForm::PickWithinGroup);
    }
    if (field.readOnly)
        control->SetEnabled(false);
    if (isKey)
        control->OnExit = Method(this, &TCardForm::KeyExit);
    // def points into the card definition, which must outlive the form. Keys in turn hold pointers
    // into parts, so nothing may be appended once keys are in use.
    parts.push_back({&field, control, bound, {}});
}

// Refills each list of days from the kind in its period field: names for H and A, otherwise an
// empty, disabled list. For the box that has just been changed its own value counts, for the
// others the value in the record.
void TCardForm::OfferDays(TComponent* typed)
{
    for (const TPart& part : parts) {
        if (!part.def->dayOf)
            continue;
        const TPart& period = PartOf(part.def->dayOf);
        const QString kind =
            period.control == typed ? dynamic_cast<TKorComboBox&>(*typed).Value() : Field(period).AsString();
        auto& days = dynamic_cast<TKorComboBox&>(*part.control);
        days.Items.Clear();
        days.Values.Clear();
        if (kind == "H" || kind == "A")
            for (const QString& day : DayNames(kind == "H")) {
                days.Items.Add(day);
                // The stored value is the place in the list, counted after the name was added: the
                // first day gives 1, not 0.
                days.Values.Add(QString::number(days.Items.Count()));
            }
        days.SetEnabled(days.Items.Count());
        // Clearing the list dropped the choice, so the day of the record is set again once the new
        // entries stand.
        days.SetValue(Field(part).AsString());
    }
}

void TCardForm::PickWithinGroup(TComponent* button)
{
    // The button leads to its edit, and the edit to its part. This works for buttons hooked up in
    // AddField, whose edits are all in parts.
    const auto part = std::ranges::find(
        parts, dynamic_cast<TRehberBtn&>(*button).LUCustomEdit.get(), [](const TPart& one) { return one.control; });
    const TCardField& field = *part->def;
    TPickerRequest request = PickerOf(*field.lookup, InvoiceText(field.label));
    // The group is read from its control at each click, so a group that was just typed already
    // narrows the rows.
    request.restriction = CodesWithin(*field.lookup, PartOf(field.groupField).control->Text().trimmed());
    if (const std::optional<TPickedRow> row = ShowTablePicker(request))
        SetControlText(part->control, row->Key());
}

// The order matters: the key types below come from the open dataset, and AfterInsert must be set
// before the first Insert, or that record would miss PlaceNewRecord.
void TCardForm::FormCreate(TComponent* sender)
{
    OnCloseQuery = Method(this, &TCardForm::OfferToSave);
    TTanimFrm::FormCreate(sender);
    OpenTable();
    if (place) {
        place->OfSession(TanimDS, QString(card.table) + ".ISLETME_KODU", QString(card.table) + ".SUBE_KODU");
        Tanim->AfterInsert = Method(this, &TCardForm::PlaceNewRecord);
    }
    for (const TPart& key : KeyParts())
        if (auto* edit = static_cast<TKorEdit*>(key.control); Field(key).DataType() == ftString)
            edit->MaxLength = key.def->most ? int(key.def->most) : Field(key).Size();
        else if (IsDateFieldType(Field(key).DataType()))
            edit->SetEditMask(GetDateEditMask());
    Tanim->Insert();
    SetAcceptDroppedFiles(1);
    StartAtKey();
}

void TCardForm::OpenTable()
{
    // A card that is nothing but its lines has several rows for one key. DISTINCT over the key
    // columns shows three rows of STK-001 as one record.
    const QString statement = card.IsItsLines()
        ? Sql("SELECT DISTINCT %1 FROM %2", SqlPiece{KeyColumns(card).join(", ")}, SqlPiece{card.table})
        : Sql("SELECT * FROM %1", SqlPiece{card.table})
            + (card.ofBranch ? " WHERE" + BranchCondition(NeededSession().Branch()) : QString());
    // A record belongs to the branch that makes it, unless the user says where.
    const bool namesBranch = std::ranges::any_of(
        parts, [](const TPart& part) { return !qstrcmp(part.def->column, "SUBE_KODU"); });
    Tanim->DefDBValExceptions = place ? "SUBE_KODU;ISLETME_KODU" : namesBranch ? "SUBE_KODU" : "";
    Tanim->SetLogIfEnabled(true);
    if (card.HasList()) {
        constexpr size_t mostColumns = 6;
        // The limit counts fields, not columns shown: with one choice field among the first six,
        // five columns appear. A field of 20 letters gets a width of 160; one of 5 gets 110, or 80
        // when the card has lines.
        for (const TPart& part : std::span(parts).first(std::min(parts.size(), mostColumns)))
            if (part.def->choices.empty())  // their stored values tell nobody anything
                Columns({{part.def->label, part.def->column, std::max(part.def->chars * 8, lines.empty() ? 110 : 80)}});
        if (!lines.empty()) {  // beside them it shows the keys, which tell its records apart
            constexpr int most = 420;
            int width = TStringGrid::BarSize + 4;
            // Column 0 is counted as well, so two keys add up columns 0, 1 and 2. Starting from a
            // list 280 wide, a sum of 300 gives 300 and a sum of 500 gives 420.
            for (int col = 0; col <= int(card.keys.size()) && col < Liste->ColCount(); col++)
                width += std::max(Liste->ColWidths(col), 0);
            Liste->SetWidth(std::clamp(width, Liste->Width(), most));
        }
        return Open(statement, KeyColumns(card).join(", "));
    }
    // Cards with a list have returned above, so an extension table is attached only for those
    // without one.
    Tanim->SuppTableName = card.extension;
    Tanim->PacketSize = 25;  // nobody sees more than one
    Tanim->RecSQL(statement);
}

// The comparison is exact, letter case included. An unknown column is a mistake in the definition
// or its rules, and its logic_error is not among the refusals that ImportRows catches for a single
// row.
TCardForm::TPart& TCardForm::PartOf(const char* column)
{
    for (TPart& part : parts)
        if (qstrcmp(part.def->column, column) == 0)
            return part;
    throw std::logic_error(std::string("the card has no field ") + column);
}

void TCardForm::ShowField(const char* column) { ShowPageOf(PartOf(column).control); }

void TCardForm::OfferToSave(TComponent*, bool& mayClose)
{
    // A new record that has only its key is no loss.
    const bool typed = std::ranges::any_of(std::span(parts).subspan(card.keys.size()), [&](const TPart& part) {
        const auto* edit = dynamic_cast<const TTextControl*>(part.control);
        return Field(part).AsString() != part.stored || (edit && edit->Focused() && edit->Modified);
    });
    // Returning here leaves mayClose as the caller set it.
    if (Tanim->State() < dsEdit || !(typed || std::ranges::any_of(lines, &TCardLines::Changed)))
        return;
    const int answer = ShowMessageDialog(
        Caption() + ' ' + TypedKey().Texts().join(' ') + '\n' + Msg(30166, "Save the changes?"), mkSaveChanges);
    if (answer == mrYes)
        Tanim->Post();
    // Yes and No both let the window close, No without writing. If the Post is refused, its
    // exception leaves before this point.
    mayClose = answer != mrCancel;
}

// Goes by the key as it was read, not by what may have been typed over it since.
void TCardForm::btnHareketlerClick(TComponent*) { OpenProgramAt(card.movements, card.keys[0].column, parts[0].stored); }

// Takes the copies that Changed, StoredKey and OfferToSave compare with. It must run whenever
// another record comes up, or they would judge it by the values of the one before.
void TCardForm::ShowRecord()
{
    for (TPart& part : parts)
        part.stored = Field(part).AsString();
    ShowKey();
    if (place) {
        place->AfterDataChange(*Tanim);
        // Read after the panel has taken over the record, so that CheckPlace can tell whether the
        // branch was changed.
        storedBranch = place->SubeKodu->AsInteger();
    }
    ReadLines();
    OfferDays(nullptr);
    const bool stored = Tanim->State() != dsInsert && !Tanim->IsEmpty();
    btnSil->SetEnabled(stored);
    btnHareketler->SetEnabled(stored);
    // AddField sets OnExit on the keys, which is how they are recognised here. The focus must not
    // be pulled back from a user who is typing a key or, as leavingKey tells, has just moved on to
    // the next field.
    const bool keyIsTyped = ActiveControl() && ActiveControl()->OnExit;
    if (Tanim->State() == dsInsert && !ImportDataFlag && !keyIsTyped && !leavingKey)
        StartAtKey();
}

// --- writing

void TCardForm::RefuseValue(const TPart& part, const QString& why)
{
    const QString text = InvoiceText(part.def->label) + ": " + why;
    // An import has nobody to answer a dialog, so the text travels in the exception and ends up
    // beside the row.
    if (ImportDataFlag)
        RaiseWarning(text);
    ShowMessageDialog(text, mkWarning);
    ShowField(part.def->column);
    // The page has to be shown before the focus can go to its control. Abort then ends the
    // operation without a second message.
    FocusLater(part.control);
    if (auto* edit = dynamic_cast<TTextControl*>(part.control))
        edit->SelectAll();
    Abort();
}

void TCardForm::Doubt(const char* column, const QString& what)
{
    const TPart& part = PartOf(column);
    const QString text = InvoiceText(part.def->label) + ": " + what;
    if (ImportDataFlag)
        return doubts.append(text);
    if (ShowMessageDialog(text + '\n' + Msg(30903, "Save it all the same?"), mkYesNo) == mrYes)
        return;
    ShowField(column);
    FocusLater(part.control);
    Abort();
}

// Asks for the key as it was read, so ShowRecord must have run for the record in question;
// DeleteWhole calls it first for this reason.
void TCardForm::RequireUnlocked(TProgramOperation operation)
{
    if (const Verdict free = MayChange(card.program, JoinKeyValues(StoredKey().Texts()), operation); !free)
        RaiseWarning(free.reason);
}

// The rights come before any look at the values. The card's own rule runs last and so finds fields
// that have passed their checks and codes that CheckCodes has already rewritten.
void TCardForm::Check()
{
    if (const QString why = AskAboutUser(); !why.isEmpty())
        RaiseWarning(why);
    if (Tanim->State() == dsInsert)
        CheckKey();
    else
        RequireUnlocked(poChange);
    for (const TPart& part : parts)
        CheckValue(part);
    if (place)
        CheckPlace();
    for (TCardLines* one : lines)
        one->Check();
    if (card.check)
        card.check(*this);
}

void TCardForm::CheckKey()
{
    const TCardKey key = WholeKey(TypedKey());
    const bool ofCompany = card.IsOfCustomerOrStock() || card.codesOfCompany;  // its code is taken in all branches
    // For a code that counts in all branches the search goes to TBL plus the table name instead of
    // the table itself. The branch condition falls away only with codesOfCompany.
    if (IsStored(key, ofCompany ? QString("TBL") + card.table : card.table, card.codesOfCompany))
        RefuseValue(parts[0], Msg(30167, "%1 was defined by another user, or in another").arg(key.Shown()));
    // The dataset is inserting already, so no second record begins: the completed key goes into
    // the fields, and initial values fill those that are still null.
    BeginRecord(key);  // the cursor may still stand in the key
}

// The record that has the mark which only one may have.
QString TCardForm::HolderOf(const TCardField& mark) const
{
    TXQuery q;
    const bool found = q.RecSQL(Sql("SELECT %1 FROM %2 WHERE %3 = 'E'", SqlPiece{card.keys[0].column},
        SqlPiece{card.table}, SqlPiece{mark.column}));
    return found ? q.Fields(0).AsString() : QString();
}

// What was stored long ago need not pass the rules of today, as long as it stays.
void TCardForm::CheckValue(const TPart& part)
{
    const TCardField& rule = *part.def;
    TField& field = Field(part);
    // A changed group brings its dependent field back under check, even if that field stayed the
    // same: its code may not belong to the new group.
    if (!Changed(part) && !(rule.groupField && Changed(rule.groupField)))
        return;
    const TFieldType type = field.DataType();
    if (const QString why = ValueFault(rule, type, field.Value()); !why.isEmpty())
        RefuseValue(part, why);
    // ValueFault has already decided whether the field may be empty; the checks below can count on
    // a value.
    if (IsEmptyValue(rule, type, field.Value()))
        return;
    // For a user of branch 2 the values 2 and -1 pass, while 3 is refused.
    if (!qstrcmp(rule.column, "SUBE_KODU") && field.AsInteger() != -1
        && field.AsInteger() != NeededSession().Branch())  // the record would be gone for who gives it away
        RefuseValue(part, Msg(-9502, "This value is not valid: %1").arg(field.AsInteger()));
    // A mark that was E and stays E has left above, so a record is not refused because of its own
    // mark.
    if (rule.single && field.AsString() == "E")
        if (const QString holder = HolderOf(rule); !holder.isEmpty())
            RefuseValue(part, Msg(30638, "%1 has this mark already.").arg(holder));
    // The rewritten account goes back into the field first, because CheckCodes reads the field
    // anew.
    if (QString account = field.AsString(); rule.lookup == &lookups::Accounts && FormatAccountCode(account))
        field.Set(account);
    // The first key of a card may have a lookup in the card's own table. A new code cannot be
    // found there yet, so it must not be looked up.
    const bool namesItself = rule.lookup && qstrcmp(rule.lookup->table, card.table) == 0 && &part == &parts[0];
    if (rule.lookup && !namesItself)
        CheckCodes(part);
}

// Of other cards. One field may name several.
void TCardForm::CheckCodes(const TPart& part)
{
    const TCardField& rule = *part.def;
    TField& field = Field(part);
    // During an import the codes found once are remembered for the rows that follow. A typed
    // record starts afresh, since the other tables may have changed meanwhile.
    if (!ImportDataFlag)
        knownCodes.clear();
    const QString group = rule.groupField ? Field(rule.groupField).AsString() : QString();
    QString codes = field.AsString();
    if (const QString why = CodeFault(rule, codes, group, knownCodes); !why.isEmpty())
        RefuseValue(part, why);
    // CodeFault may rewrite codes through its reference. The field is set only if the text
    // differs, so a code that was right stays untouched.
    if (codes != field.AsString())
        field.Set(codes);
}

void TCardForm::CheckPlace()
{
    // The first two cases have no break and rely on Refuse not coming back.
    switch (place->BeforePost(*Tanim)) {
    case TSubeIsletme::UnitInvalid: Refuse(place->IsletmeKodu, 9727);
    case TSubeIsletme::BranchInvalid: Refuse(place->SubeKodu, 9728);
    case TSubeIsletme::Valid: break;
    }
    const int branch = place->SubeKodu->AsInteger();
    // A new record has no documents yet, and a record given to -1 still covers them all.
    if (Tanim->State() == dsInsert || branch == storedBranch || branch == -1)
        return;
    // Looks for one row that names the card from outside the new branch. Moving from branch 1 to 2
    // is refused if a document of branch 1 names the card; documents of 2 or -1 do no harm. Tables
    // without a branch column are skipped.
    for (const TCardColumn& there : card.usedIn)  // whose documents would lose their card
        if (db::CatalogueOf(there.table)->column("sube_kodu")
            && TXQuery().RecSQL(Sql("SELECT 1 FROM %1 WHERE %2 AND SUBE_KODU NOT IN (%3, -1) LIMIT 1",
                SqlPiece{there.table}, NamesCard(there, StoredKey().Texts()), branch)))
            Refuse(place->SubeKodu, 30480);
}

void TCardForm::RequireUnused(const TCardKey& key)
{
    const bool here = card.ofBranch && !card.codesOfCompany;  // other branches cannot name it
    for (const TCardColumn& there : card.usedIn) {
        SqlPiece rows = NamesCard(there, key.Texts());
        if (here)
            rows.text += Sql(" AND SUBE_KODU In (%1, -1)", NeededSession().Branch());
        TXQuery used;
        // Asked from the card's own row: no row means that the card is gone, NULL that nothing in
        // this table names it, and 1 that it is in use.
        used.RecSQL(Sql("SELECT CASE WHEN EXISTS (SELECT 1 FROM %1 WHERE %2) THEN 1 END FROM %3 WHERE %4",
            SqlPiece{there.table}, rows, SqlPiece{card.table}, SqlPiece{KeyCondition(key)}));
        if (!used.IsEmpty() && !used.Fields(0).IsNull())
            RaiseWarning(Msg(30171, "%1 cannot be deleted: it has movements, or").arg(key.Shown()));
    }
}

// Must be called inside the transaction of DeleteWhole, since a row lock lasts only until its
// transaction ends.
void TCardForm::LockRecord(const TCardKey& key)
{
    const QString record = KeyCondition(key);
    TXQuery().RecSQL(Sql("SELECT 1 FROM %1 WHERE %2", SqlPiece{card.table}, SqlPiece{record}), card.table, record);
}

void TCardForm::BeforeDelete(TXKorSet&)
{
    // DeleteWhole itself calls Tanim->Delete, which comes back here. The flag lets that inner call
    // through; without it the deletion would start over.
    if (deleting)
        return;
    DeleteWhole();
    Abort();  // nothing is left for the deletion that has called this
}

// The look for movements and the deletion are one transaction, with the record locked. Whoever stores a line holds its
// card (routines/cards_in_use.sql).
void TCardForm::DeleteWhole()
{
    // Puts the key of the record back into the controls, so that TypedKey names the record to be
    // deleted and not something typed over it.
    ShowRecord();
    const TCardKey key = TypedKey();
    // The owned tables and SILINENKART know the card by its first key alone.
    const QString code = key[0].text;
    RequireUnused(key);  // before any lock: the totals of a stock that moves are in demand
    db::Transaction whole(Tanim->DataBase());
    TXQuery q;
    for (const auto& [table, column] : card.owns)  // stock totals come before the card in the lock order
        q.Execute(Sql("DELETE FROM %1 WHERE %2 = %3", SqlPiece{table}, SqlPiece{column}, code));
    LockRecord(key);
    RequireUnlocked(poDelete);
    // Asked a second time because a movement may have been stored between the first look and the
    // lock.
    RequireUnused(key);
    DeleteLines();
    if (card.IsOfCustomerOrStock())
        q.Execute(Sql("INSERT INTO SILINENKART (TABLO, KOD) VALUES (%1, %2)", QString(card.table), code));
    DeleteLockedData(card.program, JoinKeyValues(key.Texts()));
    // Both flags return to their old values even when the deletion throws. With DeleteWarning off
    // the dataset asks no question while the transaction is open.
    const QScopedValueRollback inner(deleting, true), asked(Tanim->DeleteWarning, false);
    // Where the card is only its lines, DeleteLines has already removed all there was.
    if (!card.IsItsLines())
        Tanim->Delete();
    if (card.written)
        card.written(*this);
    whole.commit();
    // The dataset took no part in this deletion, so it is read again and its AfterDelete is called
    // by hand, after the commit.
    if (card.IsItsLines()) {
        Tanim->ReFresh();
        Liste->Refresh();
        Tanim->AfterDelete(*Tanim);
    }
}
