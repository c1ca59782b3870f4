// Reading and saving the parameters: everything on the screen in one transaction.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/demand_right.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/bound_values.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/setup/parameter_form.h"
#include "module/ui/controls/combos.h"
#include "module/ui/definitions/branches_follow.h"
#include "module/ui/framework/form_record.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/schema.h"
#include "platform/ui/controls/list.h"

static QString Quoted(const QString& text) { return '\'' + text + '\''; }

// ---- reading

void TParametreFrm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    // Decided first, because the label, the button, the read-only datasets and the last loop below
    // all go by it.
    mayChange = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poChange).allowed;
    YetkiLbl->SetVisible(!mayChange);
    btnTamam->SetEnabled(mayChange);
    IQ_Fat_Prm->MasterFields.Add("SUBE_KODU");
    IQ_Fat_Prm->AfterUpdateOpr = auNone;
    IQ_Fat_Prm->AfterInsertOpr = aiNone;
    IQ_Fat_Prm->FIsReadOnly = !mayChange;
    IQ_Fat_Prm->SQL.SetText("select * from " + IQ_Fat_Prm->TableName + " where " + IQ_Fat_Prm->WhereXValue());
    // Posting from the record navigator thus runs through Save() as well, so no way of storing the
    // row skips the checks.
    IQ_Fat_Prm->BeforePost = Method(this, &TParametreFrm::BeforePostRow);
    DS_Fat_Prm->OnStateChange = Method(this, &TParametreFrm::DS_Fat_PrmStateChange);
    OpenRow(*IQ_Fat_Prm);
    // The conditions run from cheap to dear: the query in TumSubelerLokalDepolu() is made only on
    // the sales side and only in the head office.
    isHeadOfficeOfDepots = side == 'S' && NeededSession().Company().MerkezMi && TumSubelerLokalDepolu();
    // Must come before the lines that force a control, such as the tick on IrsSakla, since it sets
    // the controls from what is stored and would undo them.
    ReadSettings();
    OfferDueDateByCondition();
    NameCosts();
    // ShowNotes() shows nothing while no kind is chosen, so the first one is taken here.
    static_cast<TComboBox*>(Find("cbSatirAc")->control)->SetItemIndex(0);
    if (auto* order = static_cast<TKorComboBox*>(Find("cbo_Siralama")->control);
        Fact("Serials") && order->Value() != "M")
        order->SetItemIndex(0);  // what counts then, whatever is stored
    if (WaybillsStay())
        Tick("IrsSakla", true);
    ShowNotes();
    ApplyRules();
    // Stands after ApplyRules() so that its result cannot leave a field enabled for somebody who
    // may only look. Groups are left out and keep their state.
    if (!mayChange)
        for (const TPart& part : parts)
            if (!part.group)
                part.control->SetEnabled(false);
}

void TParametreFrm::Activate()
{
    TFormChild::Activate();
    Record.SetParamDS(DS_Fat_Prm);
}

void TParametreFrm::DS_Fat_PrmStateChange(TComponent*) { Record.KorButonSetParam(); }

// Opens a query and remembers its values as the state that later changes are measured against.
// OffersFollow(), KeepFormer() and ReadAgain() compare with these values. Calling it again for the
// same query starts the comparison anew.
void TParametreFrm::OpenRow(TXQuery& query)
{
    query.Open();
    // The old entry goes first, so a query has one entry in the list, and the new one stands at
    // the back, where ReadAgain() looks for it.
    std::erase_if(edited, [&](const TEdited& row) { return row.query == &query; });
    TEdited& row = edited.emplace_back(&query);
    for (int i = 0; i < query.FieldCount(); i++)
        row.read.insert(query.Fields(i).FieldName(), query.Fields(i).AsString());
}

// Captions of the line notes of a kind stand in a row of their own beside the notes themselves.
void TParametreFrm::ShowNotes()
{
    const auto* kinds = static_cast<const TKorComboBox*>(Find("cbSatirAc")->control);
    if (!On("c_yedek3") || kinds->ItemIndex() < 0)
        return;
    // One place for each kind, filled when the kind is first shown. The datasets are kept when
    // another kind is chosen, so changes in several kinds wait together until WriteAll() posts
    // them.
    xqSatirac.resize(size_t(kinds->Items.Count()));
    auto& query = xqSatirac[size_t(kinds->ItemIndex())];
    if (!query) {
        query = std::make_unique<TXQuery>();
        query->TableName = "SSATIRAC";
        query->MasterFields.AddStrings({"SUBE_KODU", "BGTIP", "FATNO", "CKOD", "SIRANO"});
        query->AfterUpdateOpr = auNone;
        query->AfterInsertOpr = aiNone;
        query->FIsReadOnly = !mayChange;
        const QString kind = kinds->Value();
        // The defaults repeat the conditions of the select below. If they differed, a newly added
        // row would be stored but not found the next time.
        query->DefaultDBValues.AddStrings({"BGTIP=" + kind, "FATNO=BASLIK", "CKOD=BASLIK", "SIRANO=0"});
        query->SQL.SetText("select * from ssatirac where " + query->WhereXValue() + " and bgtip=" + Quoted(kind)
            + " and fatno='BASLIK' and ckod='BASLIK' and sirano=0");
        OpenRow(*query);
    }
    dsssatirac->SetDataSet(query.get());
}

void TParametreFrm::ReadSettings()
{
    // The former value is put back at the end, so a call made while the flag is already set does
    // not clear it too early.
    const bool before = std::exchange(applying, true);
    for (const TPart& part : parts) {
        if (!part.row.setting)
            continue;
        const SpecialParams& stored = NeededSession().Settings();
        const QString key = part.row.setting, value = stored.Text("FATURA", key);
        // Kept as the state last read: WriteSettings() compares the lists with it and writes only
        // what differs.
        settings[key] = value;
        // A box is ticked when the setting exists at all, whatever its value. A list stores its
        // position counted from one: "3" selects index 2, while an empty value gives 0 and so
        // index -1, nothing chosen.
        if (auto* box = dynamic_cast<TCheckBox*>(part.control))
            box->SetChecked(stored.Has("FATURA", key));
        else
            static_cast<TKorComboBox*>(part.control)->SetItemIndex(value.toInt() - 1);
    }
    applying = before;
}

bool TParametreFrm::WaybillsStay() const
{
    const auto official = GetCachedParamQuery(PRM_EFAT);
    return side == 'S' && official->IsOn("EFATENTEG") && official->IsOn("IRSALIYE") && !WaybillsMayGo.IsOn();
}

// Looks for one branch of the company that speaks against it and is true when there is none. An
// empty local_depo counts against it, but a branch without a row in tblparam drops out of the join
// and is not counted.
bool TumSubelerLokalDepolu()
{
    return !NeededSession()
                .Connection()
                .run("select 1 from tblparam p join tblsubeler s using (sube_kodu) where s.isletme_kodu=$1 and "
                     "p.local_depo is distinct from 'E' limit 1",
                    {std::to_string(NeededSession().Company().IsletmeKodu)})
                ->rows();
}

// ---- checks

bool TParametreFrm::Refuse(const TPart& part, const QString& text)
{
    ShowMessageDialog(text, mkWarning);
    // The page has to be in front before its field can take the focus. The walk goes up through
    // all parents, so it does not matter how deep in panels the field lies.
    for (TWinControl* around = part.control->Parent(); around; around = around->Parent())
        if (auto* page = dynamic_cast<TTabSheet*>(around))
            ParametreKontrol->SetActivePage(page);
    FocusLater(part.control->AsWindow());
    // The result is false throughout, so that a check can show its message and fail in one return
    // statement.
    return false;
}

bool TParametreFrm::DepotFits()
{
    const TPart& depot = *Find("hizmetdepo");
    // A depot that is not usable under the present rules is not checked, even if a code is still
    // in its field.
    if (!depot.usable)
        return true;
    const int code = depot.link->Field()->AsInteger();
    if (!code)
        return Refuse(depot, GetModuleMessageText(1366));
    // The depot must belong to this branch and must not be locked; an empty depo_kilitle counts as
    // not locked. The message is shown only if no row comes back.
    return NeededSession()
               .Connection()
               .run("select 1 from tblstokdp where depo_kodu=$1 and sube_kodu=$2 and depo_kilitle is distinct from 'E'",
                   {std::to_string(code), std::to_string(NeededSession().Branch())})
               ->rows()
        || Refuse(depot, GetModuleMessageText(9688).replace("%s", QString::number(code)));
}

bool TParametreFrm::AccountsFit()
{
    // The two lists run in step: the code at a position came from the field at the same position.
    // This allows one lookup for all accounts and still leads the user to the right field.
    QStringList codes;
    std::vector<const TPart*> fields;
    for (const TPart& part : parts)
        if (part.usable && part.row.lookup && qstrcmp(part.row.lookup->table, "MUPLAN") == 0
            && !part.link->Field()->IsNull()) {
            codes += part.link->Field()->AsString();
            fields.push_back(&part);
        }
    const QStringList missing = codes.isEmpty() ? codes : MissingAccounts(codes);
    for (size_t i = 0; i < fields.size(); i++)
        if (missing.contains(codes[int(i)]))
            return Refuse(*fields[i], GetModuleMessageText(9686).replace("%s", codes[int(i)]));
    return true;
}

// An extra cost holds one tax, which goes to its own account.
bool TParametreFrm::CostsFit()
{
    const QString named = IQ_Fat_Prm->FieldByName("FAT_ALTM2_TANIM").AsString();
    // Maps the number of an extra cost to what holds it. If both lists name cost 3, the first one
    // takes it and the second is refused with the caption of the first. Cost 2 is taken from the
    // start when its name is TEVKİFAT.
    QHash<int, QString> taken;
    if (named == "TEVKİFAT")
        taken[2] = named;
    for (const char* list : {"cbo_Stopaj", "cbo_Konaklama"}) {
        const TPart& part = *Find(list);
        const int cost = part.usable ? part.link->Field()->AsInteger() : 0;
        if (cost && taken.contains(cost))
            return Refuse(part, Msg(21999, "Extra cost %1 is taken").arg(cost).arg(taken[cost]));
        // A list without a cost is entered under 0, which does no harm because 0 is never looked
        // up.
        taken[cost] = CaptionOf(part.row.column);
    }
    return true;
}

// Goes from single fields to combinations and ends with the checks that ask the database. The
// first refusal ends it, so the user gets one message at a time.
bool TParametreFrm::Fits()
{
    for (const TPart& part : parts) {
        const TParamRow& row = part.row;
        if (part.usable && row.required && part.link->Field()->IsNull())
            return Refuse(part, GetModuleMessageText(9703));
        // An upper limit below the lower one marks a field without a range.
        if (!part.usable || row.most < row.least)
            continue;
        const double value = part.link->Field()->AsFloat();
        if (value >= row.least && value <= row.most)
            continue;
        QString text = GetModuleMessageText(row.refusal ? row.refusal : 9684);
        // Each limit takes the first placeholder still left: with 0 and 100, "%s - %s" becomes "0
        // - 100". A text with a single placeholder gets the lower limit only.
        for (const double limit : {row.least, row.most})
            if (const qsizetype at = text.indexOf("%s"); at >= 0)
                text.replace(at, 2, QString::number(limit));
        return Refuse(part, text);
    }
    // Equal values pass: 10 with 10 is accepted, 11 with 10 is not.
    const TPart& share = *Find("tevkifatPay");
    if (share.link->Field()->AsFloat() > Find("TevkifatPayda")->link->Field()->AsFloat())
        return Refuse(share, GetModuleMessageText(9689));

    // Counts the lists that have a value. A list that this form does not have counts as empty.
    const auto chosen = [&](std::initializer_list<const char*> lists) {
        return std::ranges::count_if(lists, [&](const char* list) {
            const TPart* part = Find(list);
            return part && !part->link->Field()->IsNull();
        });
    };
    // The remainder is 0 for none and for all five, so both pass, while one to four filled lists
    // are refused.
    if (const auto fields = chosen(
            {"cmbIlacUrunNumarasi", "cmbIlacLotNo", "cmbIlacSeriNo", "cmbIlacSKT", "cmbIlacUretTarihi"});
        On("cbIlac") && fields % 5)
        return Refuse(*Find("cmbIlacUrunNumarasi"), GetModuleMessageText(5841));
    // Both or neither: exactly one filled list is refused.
    if (On("cbYatirimTesvik") && chosen({"cmbYTBMakineID", "cmbYTBMakineSiraNo"}) == 1)
        return Refuse(*Find("cmbYTBMakineID"), GetModuleMessageText(5903));
    return CostsFit() && DepotFits() && AccountsFit();
}

// ---- saving

void TParametreFrm::WriteSettings()
{
    const auto hasList = [this](const char* setting) {  // its box only opens the list
        return std::ranges::any_of(parts, [&](const TPart& part) {
            return qstrcmp(part.row.setting, setting) == 0 && dynamic_cast<const TKorComboBox*>(part.control);
        });
    };
    // A box whose setting also has a list is skipped, as writing "E" would replace the number that
    // the list stores. The others are written only where they differ from the session's settings.
    for (const TPart& part : parts)
        if (const auto* box = dynamic_cast<const TCheckBox*>(part.control); box && part.row.setting
            && !hasList(part.row.setting)
            && box->Checked() != NeededSession().Settings().Has("FATURA", part.row.setting))
            box->Checked() ? WriteSetting("FATURA", part.row.setting, "E") : RemoveSetting("FATURA", part.row.setting);
    for (const TPart& part : parts) {
        const auto* list = part.row.setting ? dynamic_cast<const TKorComboBox*>(part.control) : nullptr;
        if (!list)
            continue;
        const QString key = part.row.setting;
        // A list without a rule, or with one that begins with '@', needs a choice to be stored.
        // Under any other rule a usable list counts even when nothing is chosen: index -1 is then
        // stored as "1". Index 2 becomes "3", and a list that is not usable loses its setting.
        const bool on = part.usable && (!part.row.rule || part.row.rule[0] == '@' ? list->ItemIndex() >= 0 : true);
        const QString value = on ? QString::number(std::max(list->ItemIndex(), 0) + 1) : QString();
        if (value == settings.value(key))
            continue;
        value.isEmpty() ? RemoveSetting("FATURA", key) : WriteSetting("FATURA", key, value);
    }
}

// Whether other branches may ship orders is decided by the head office for all of them; a new branch takes it over.
void TParametreFrm::FarkliSubeSipSevkAktar()
{
    if (side != 'S')
        return;
    const TG_VClass& company = NeededSession().Company();
    TField& shared = IQ_Fat_Prm->FieldByName("FARKLISUBESIPSEVK");
    const std::string unit = std::to_string(company.IsletmeKodu), own = std::to_string(NeededSession().Branch());
    TKorvanBaseDbConnection& connection = NeededSession().Connection();
    // The head office writes its value to the other branches of the company; its own row is left
    // to the dataset. A branch takes the value over only while its row is new, with "H" if the
    // office has none. An existing branch row stays as it is.
    if (company.MerkezMi)
        connection.run("update tblsfatuprm set farklisubesipsevk=$1 where sube_kodu<>$2 and sube_kodu in (select "
                       "sube_kodu from tblsubeler where isletme_kodu=$3)",
            {shared.AsString().toStdString(), own, unit});
    else if (IQ_Fat_Prm->State() == dsInsert)
        if (const auto office = connection.run(
                "select farklisubesipsevk from tblsfatuprm where sube_kodu=(select sube_kodu from tblsubeler where "
                "merkezmi='E' and isletme_kodu=$1 limit 1)",
                {unit});
            office->rows())
            shared.Set(QString::fromUtf8(office->text(0, 0).value_or("H")));
}

// Requests and offers have rows of their own, and no screen: what changes here changes there, or a customer is offered
// another price than he is invoiced. Only purchase invoices have their suppliers' numbers.
void TParametreFrm::OffersFollow()
{
    const db::Table& offers = *db::CatalogueOf("TBLTEKLIFPRM");
    const std::string kinds = side == 'S' ? "('2', '3')" : "('0', '1')";
    for (const TEdited& row : edited)
        for (auto old = row.read.cbegin(); row.query == IQ_Fat_Prm.get() && old != row.read.cend(); ++old) {
            // Null when the offers have no such column, and the field is then passed over. The
            // name in the statement comes from this catalogue entry.
            const db::Column* column = offers.column(old.key().toStdString());
            const TField& field = row.query->FieldByName(old.key());
            const QString now = field.AsString();
            const bool amount = column && column->type == db::ColumnType::Number;
            // Only what differs from the values read is sent, one statement per column, so other
            // columns of those rows stay untouched. An emptied field is stored as null.
            if (column && now != old.value() && column->name != "faturada_seri_varmi")
                NeededSession().Connection().run(
                    "update tblteklifprm set " + column->name + " = $1 where sube_kodu = $2 and tip in " + kinds,
                    {now.isEmpty()   ? db::Cell()
                            : amount ? NumberCell(field.AsFloat())
                                     : db::Cell(now.toStdString()),
                        std::to_string(NeededSession().Branch())});
        }
}

// Some settings change in January alone. What is of December and comes late, or is put right, has those of its own
// year.
void TParametreFrm::KeepFormer(const QString& firstYear, const QStringList& settings)
{
    const auto row = std::ranges::find(edited, IQ_Fat_Prm.get(), &TEdited::query);
    const auto field = [&](const QString& column) -> TField& { return IQ_Fat_Prm->FieldByName(column); };
    // The name goes through the field, so that its spelling is the one under which OpenRow()
    // stored the value.
    const auto before = [&](const QString& column) { return row->read.value(field(column).FieldName()); };
    const auto isChanged = [&](const QString& column) { return field(column).AsString() != before(column); };
    // A year typed by the user counts before the present one.
    const int year = isChanged(firstYear) ? field(firstYear).AsInteger() : Today().date().year();
    // With last year stored and a limit raised from 100 to 120, the work goes on: the year moves
    // to this one and the _ONCEKI field gets 100. A second change within the same year stops here,
    // which keeps the 100 from being replaced by 120.
    if (before(firstYear).toInt() >= year || std::ranges::none_of(settings, isChanged))
        return;
    field(firstYear).Set(year);
    // Settings that did not change are copied too, since one year holds for the whole list. A
    // former value typed by the user himself is kept, and an empty one is not carried over.
    for (const QString& setting : settings)
        if (!isChanged(setting + "_ONCEKI") && !before(setting).isEmpty())
            field(setting + "_ONCEKI").Set(before(setting));
}

void TParametreFrm::WriteAll(bool branchesFollow)
{
    // Everything down to the commit belongs together: an exception on the way leaves it
    // uncommitted, and Save() then reads the rows again.
    db::Transaction together(NeededSession().Connection());
    const TFollowingBranches others(branchesFollow
            ? std::vector<std::string>{side == 'S' ? "TBLSFATUPRM" : "TBLAFATUPRM", "TBLTEKLIFPRM"}
            : std::vector<std::string>());
    // These steps need the row before it is posted: they set fields in it, compare it with what
    // was read, and ask whether it is new. KeepFormer() precedes OffersFollow() so that the years
    // and former values it sets reach the offers as well.
    if (IQ_Fat_Prm->State() >= dsEdit) {
        FarkliSubeSipSevkAktar();
        KeepFormer("SINIRYILI", {"FAT_ALT_LIMIT", "KKEGKIRASINIR", "KKEGKDVOTVSINIR"});
        KeepFormer("MALIYETYILI", {"MALIYET_TIPI"});
        OffersFollow();
        IQ_Fat_Prm->Post();
    }
    // Kinds that were never shown have no dataset.
    for (const auto& captions : xqSatirac)
        if (captions)
            captions->Post();
    WriteSettings();
    others.Follow();
    together.commit();
}

QString TParametreFrm::CaptionOf(const QString& column) const
{
    for (const TPart& part : parts)
        if (part.row.column && column.compare(QLatin1StringView(part.row.column), Qt::CaseInsensitive) == 0
            && part.row.text)
            return GetModuleMessageText(part.row.text).remove('&');
    return column;
}

// After a failure nothing was stored, whatever the datasets believe.
QStringList TParametreFrm::ReadAgain()
{
    QStringList others;
    // A copy, because OpenRow() removes and adds entries in the list while this loop runs.
    const std::vector<TEdited> before = edited;
    for (const TEdited& row : before) {
        QHash<QString, QString> own;
        // The user's changes are collected before Cancel() throws them away.
        for (auto old = row.read.cbegin(); old != row.read.cend(); ++old)
            if (const QString now = row.query->FieldByName(old.key()).AsString(); now != old.value())
                own.insert(old.key(), now);
        row.query->Cancel();
        row.query->Close();
        OpenRow(*row.query);
        const auto& fresh = edited.back().read;
        // Say 5 was read and the user typed 7. If the table still has 5, his 7 is put back. If it
        // has 6, somebody else was faster: the 6 stays and the caption is reported. If it has 7
        // already, there is nothing to do.
        for (auto mine = own.cbegin(); mine != own.cend(); ++mine)
            if (fresh.value(mine.key()) == row.read.value(mine.key()))
                row.query->FieldByName(mine.key()).Set(mine.value().isEmpty() ? QVariant() : QVariant(mine.value()));
            else if (fresh.value(mine.key()) != mine.value())
                others += CaptionOf(mine.key());
    }
    return others;
}

bool TParametreFrm::Save()
{
    for (const TPart& part : parts)
        if (part.link) {
            try {
                // The field being typed in may not have reached the dataset yet. A value it does
                // not accept is reported at that field like any failed check.
                part.link->UpdateRecord();
            } catch (const std::exception& refused) {
                return Refuse(part, QString::fromUtf8(refused.what()));
            }
        }
    // The values just taken over may change which fields are usable, and Fits() goes by that.
    ApplyRules();
    DemandRight({KorMdlNo, KorPrgNo}, poChange);
    if (!Fits())
        return false;
    // Asked before the transaction begins, so none stays open while the user thinks. Without a
    // change in the row there is no question.
    const bool branchesFollow = IQ_Fat_Prm->State() >= dsEdit && AskWhetherBranchesFollow();
    // Lets the Post() in WriteAll() pass through BeforePostRow(), which would otherwise call
    // Save() again.
    writing = true;
    try {
        WriteAll(branchesFollow);
        writing = false;
    } catch (const EKorDataBaseError&) {
        writing = false;
        NeededSession().ParamDoldur();
        const QStringList others = ReadAgain();
        ApplyRules();
        // If nobody else changed the same fields, the database error itself goes on to the caller.
        // Otherwise the user sees which fields now show another's value; the rest of his entries
        // are back in place for a new attempt.
        if (others.isEmpty())
            throw;
        ShowMessageDialog(GetModuleMessageText(9687).replace("%s", others.join(", ")), mkWarning);
        return false;
    }
    for (const TKorModulPrm kind : side == 'S' ? std::array{PRM_SFATURA, PRM_STALEP, PRM_STEKLIF}
                                               : std::array{PRM_AFATURA, PRM_ATALEP, PRM_ATEKLIF})
        RefreshParamQuery(kind);
    // Again a copy, since OpenRow() changes the list.
    for (const TEdited& row : std::vector(edited))
        OpenRow(*row.query);  // from here on changes count anew
    ReadSettings();
    typed->Begin();
    return true;
}

// Posted by the record navigator: the rest belongs to it.
void TParametreFrm::BeforePostRow(TXKorSet&)
{
    // A failed save aborts the post, so the navigator does not store what was refused.
    if (!writing && !Save())
        Abort();
}

void TParametreFrm::btnTamamClick(TComponent*)
{
    if (Save())
        Close();
}

// F5 saves, as in every form.
void TParametreFrm::KeyDown(uint16_t& key, unsigned shift)
{
    if (key != VK_F5 || shift)
        return TFormChild::KeyDown(key, shift);
    // Cleared so that the key is not handled a second time. The button is used rather than Save()
    // because it also closes the form.
    key = 0;
    btnTamam->Click();
}
