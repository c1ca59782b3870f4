/*
 * Edits the pair of business unit and branch codes on a record, and keeps the separate list of
 * branches that a record leaves out. Once the session's flags and codes are set, the dataset
 * events drive the panel: AfterOpen decides whether it shows, AfterInsert puts in the first codes,
 * AfterDataChange refreshes the names and BeforePost checks the pair. Pickers and the buttons for
 * common records write through SetRecord, which ends in ShowNames, and that in turn sets through
 * Open what is enabled. Names are looked up in the database anew at each call.
 */
#include "module/ui/controls/branch_panel.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/right_request.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/ui/framework/form_services.h"
#include "platform/base/errors.h"

constexpr int Common = -1;  // belongs to all

TSubeIsletme::TSubeIsletme(TComponent* owner, const char* name) : TPanel(owner, name)
{
    for (TKorSpeedButton* button : {IsletmelerdeOrtakBtn.get(), SubelerdeOrtakBtn.get()}) {
        button->SetKorButtonType(kbtnSelectAll);
        button->SetHint(GetModuleMessageText(-9414));
        button->SetShowHint(true);
    }
    SubeHaricLbl->SetKorFormLinkEnabled(true);
    static_cast<TRehberBtn*>(FindComponent("IsletmeKoduRhb"))->OnClick = Method(this, &TSubeIsletme::IsletmeRehberi);
    static_cast<TRehberBtn*>(FindComponent("SubeKoduRhb"))->OnClick = Method(this, &TSubeIsletme::SubeRehberi);
}

void TSubeIsletme::SetFields(TDataSource* source, const QString& unit, const QString& branch)
{
    IsletmeKodu->SetDataField(unitField = unit);
    SubeKodu->SetDataField(branchField = branch);
    IsletmeKodu->SetDataSource(source);
    SubeKodu->SetDataSource(source);
}

void TSubeIsletme::OfSession(TDataSource* source, const QString& unit, const QString& branch)
{
    const TBasisClass& session = NeededSession();
    // The flags and codes have to stand before the calls below, since the two guide methods and
    // Open decide from them. A company with unit 0 makes the session a holding, one with unit 3
    // does not.
    Merkezmi = session.Company().MerkezMi;
    Isletme_Kodu = session.Company().IsletmeKodu;
    Holdingmi = Isletme_Kodu == 0;
    Sube_Kodu = session.Branch();
    SetFields(source, unit, branch);
    IsletmeRehberiAyarla();
    SubeRehberiAyarla();
    if (TXKorSet* record = Record())
        AfterOpen(*record);
}

// --- what the user may change

void TSubeIsletme::Open(bool unit, bool branch)
{
    // What the caller asks for is narrowed by who the user is: the unit controls need the holding,
    // the branch controls the head office. Open(true, true) in an ordinary branch therefore
    // disables both groups.
    for (const char* part : {"IsletmeKodu", "IsletmeKodu_L", "IsletmeKoduRhb", "IsletmelerdeOrtakBtn"})
        static_cast<TControl*>(FindComponent(part))->SetEnabled(unit && Holdingmi);
    for (const char* part : {"SubeKodu", "SubeKodu_L", "SubeKoduRhb", "SubelerdeOrtakBtn"})
        static_cast<TControl*>(FindComponent(part))->SetEnabled(branch && Merkezmi);
    const TXKorSet* record = Record();
    SubeHaricLbl->SetEnabled((Holdingmi || Merkezmi) && record && record->Active() && SubeKodu->AsInteger() == Common);
}

void TSubeIsletme::IsletmeRehberiAyarla()
{
    if (!Holdingmi && IsletmeKodu->Text().isEmpty())
        IsletmeKodu->SetText(QString::number(Isletme_Kodu));
    Open(Holdingmi, true);
}

void TSubeIsletme::SubeRehberiAyarla()
{
    if (!Holdingmi && !Merkezmi && SubeKodu->Text().isEmpty())
        SubeKodu->SetText(QString::number(Sube_Kodu));
    Open(Holdingmi, Holdingmi || Merkezmi);
}

// --- names and codes

TXKorSet* TSubeIsletme::Record() const
{
    return SubeKodu->DataSource() ? dynamic_cast<TXKorSet*>(SubeKodu->DataSource()->DataSet()) : nullptr;
}

static QString NameOf(const QString& statement)
{
    TXQuery names;
    return names.RecSQL(statement) ? names.Fields(0).AsString() : QString();
}

QString TSubeIsletme::UnitName(int code) const
{
    return NameOf(
        QString("SELECT ADI FROM TBLISLETMELER WHERE ISLETME_KODU = %1 AND ISLETME_KODU <> -1 AND AKTIF = 'E'")
            .arg(code));
}

QString TSubeIsletme::BranchName(int code, int unit) const
{
    // The unit is part of the condition, so a branch 5 that stands under unit 3 alone gives no
    // name when asked for with unit 4.
    return NameOf(QString(
        "SELECT UNVAN FROM TBLSUBELER WHERE SUBE_KODU = %1 AND ISLETME_KODU = %2 AND SUBE_KODU <> -1 AND AKTIF = 'E'")
                      .arg(code)
                      .arg(unit));
}

void TSubeIsletme::ShowNames()
{
    const QString common = GetModuleMessageText(-9414);
    const int unit = IsletmeKodu->AsInteger(), branch = SubeKodu->AsInteger();
    // The text is tested before the number, so an empty edit shows no name whatever number it
    // yields. Unit -1 gives the branch the common caption too, and Open below then locks the
    // branch controls.
    IsletmeKoduAck->SetCaption(IsletmeKodu->Text().isEmpty() ? QString() : unit == Common ? common : UnitName(unit));
    SubeKoduAck->SetCaption(SubeKodu->Text().isEmpty() ? QString()
            : unit == Common || branch == Common       ? common
                                                       : BranchName(branch, unit));
    Open(true, unit != Common);
}

void TSubeIsletme::SetRecord(int unit, int branch)
{
    TXKorSet* record = Record();
    // Nothing is touched when there is no dataset or it refuses to be edited; otherwise both codes
    // change in the same edit.
    if (!record || !record->Edit())
        return;
    record->FieldByName(unitField).Set(unit);
    record->FieldByName(branchField).Set(branch);
    ShowNames();
}

// --- the dataset

void TSubeIsletme::AfterOpen(TXKorSet& set)
{
    SetVisible(set.FindField(unitField) && set.FindField(branchField));
    AfterDataChange(set);
}

void TSubeIsletme::AfterDataChange(TXKorSet&)
{
    if (Visible())
        ShowNames();
}

void TSubeIsletme::AfterInsert(TXKorSet&)
{
    if (!Visible())
        return;
    // The parameter counts for a holding or a head office. With it on, a holding starts with -1
    // and -1, and the head office of unit 3 with 3 and -1; branch 5 of unit 3 starts with 3 and 5
    // either way. Entegre overrides this with the session's unit and -1.
    const bool toAll = (Holdingmi || Merkezmi) && CardsAreShared.IsOn();
    if (Entegre)
        SetRecord(Isletme_Kodu, Common);
    else
        SetRecord(toAll && Holdingmi ? Common : Isletme_Kodu, toAll ? Common : Sube_Kodu);
    // Has to follow SetRecord, whose ShowNames calls Open with true for the unit and would give a
    // holding those controls back.
    if (Entegre)
        Open(false, Merkezmi);
}

TSubeIsletme::TFault TSubeIsletme::BeforePost(TXKorSet& set)
{
    if (!Visible())
        return Valid;
    // Reads the dataset, not the edits. The unit is checked first, so a record with two bad codes
    // reports UnitInvalid.
    const int unit = set.FieldByName(unitField).AsInteger(), branch = set.FieldByName(branchField).AsInteger();
    if (unit != Common && UnitName(unit).isEmpty())
        return UnitInvalid;
    return branch == Common || !BranchName(branch, unit).isEmpty() ? Valid : BranchInvalid;
}

// --- what the user does

void TSubeIsletme::IsletmeKoduExit(TComponent*)
{
    const int unit = IsletmeKodu->AsInteger();
    // An unknown or inactive unit brings the focus back and leaves the record alone. Unit -1 takes
    // the branch with it to -1.
    if (unit != Common && UnitName(unit).isEmpty()) {
        IsletmeKodu->SetFocus();
        return;
    }
    if (unit == Common)
        SetRecord(Common, Common);
    ShowNames();
}

void TSubeIsletme::SubeKoduExit(TComponent*)
{
    const int branch = SubeKodu->AsInteger();
    if (branch != Common && BranchName(branch, IsletmeKodu->AsInteger()).isEmpty())
        SubeKodu->SetFocus();
    else
        ShowNames();
}

void TSubeIsletme::IsletmeRehberi(TComponent*)
{
    TTableCondition active{"AKTIF = 'E' AND ISLETME_KODU > -1", {}};
    const auto row = ShowTablePicker(
        {"TBLISLETMELER", {{"ISLETME_KODU", "#-9104"}, {"ADI", "#-9105"}}, active, {}, "#-9411"});
    if (row)
        SetRecord(row->Key().toInt(), SubeKodu->AsInteger());
}

void TSubeIsletme::SubeRehberi(TComponent*)
{
    TTableCondition active{"AKTIF = 'E' AND SUBE_KODU <> -1", {}};
    active.And("ISLETME_KODU = " + QString::number(IsletmeKodu->AsInteger()));
    const auto row = ShowTablePicker(
        {"TBLSUBELER", {{"SUBE_KODU", "#-9104"}, {"UNVAN", "#-9105"}}, active, {}, "#-9412"});
    if (row)
        SetRecord(IsletmeKodu->AsInteger(), row->Key().toInt());
}

void TSubeIsletme::IsletmelerdeOrtakClick(TComponent*) { SetRecord(Common, Common); }
void TSubeIsletme::SubelerdeOrtakClick(TComponent*) { SetRecord(IsletmeKodu->AsInteger(), Common); }

void TSubeIsletme::SubeHaricClick(TComponent*)
{
    TXKorSet* record = Record();
    if (!record || !record->MasterFields.Count())
        return;
    // The first word of the first master field names the key: an entry such as "KOD DESC" yields
    // KOD.
    const QString key = record->FieldByName(record->MasterFields[0].section(' ', 0, 0)).AsString().trimmed();
    const TBasisClass& session = NeededSession();
    if (const Verdict right = CheckDateLockForDate({session.Module(), session.Program()}, poChange);
        record->RightChecking && !right)
        throw ERightRefused(
            {session.Module(), session.Program()}, right);  // the list is written at once, not with the record
    if (!key.isEmpty())
        ShowSubeKisit(record->TableName, key, IsletmeKodu->AsInteger());
}

// --- branches that are left out

void ShowSubeKisit(const QString& table, const QString& key, int businessUnit)
{
    // Exclusion rows carry the full table name in capitals: "stok" and "tblStok" both become
    // TBLSTOK.
    const QString name = (table.startsWith("TBL", Qt::CaseInsensitive) ? QString() : "TBL") + table.toUpper();
    const auto ofRecord = [&](const QString& table) {
        return table + "TABLENAME = " + QuotedSQLStr(name) + " AND " + table + "KOD = " + QuotedSQLStr(key);
    };
    TXQuery branches;
    // The condition on the record stands in the join, not in WHERE, so branches without an
    // exclusion row stay in the result with H.KOD null. That null is what tells the unticked from
    // the ticked below.
    branches.RecSQL("SELECT S.SUBE_KODU, S.UNVAN, I.ADI, H.KOD FROM TBLSUBELER S LEFT JOIN TBLISLETMELER I ON "
                    "I.ISLETME_KODU = S.ISLETME_KODU"
                    " LEFT JOIN TBLKODHARICHAR H ON H.SUBE_KODU = S.SUBE_KODU AND "
        + ofRecord("H.") + " WHERE S.AKTIF = 'E' AND (S.MERKEZMI IS NULL OR S.MERKEZMI <> 'E') AND S.SUBE_KODU <> 32767"
        + (businessUnit == Common ? QString() : " AND S.ISLETME_KODU = " + QString::number(businessUnit))
        + " ORDER BY S.SUBE_KODU");
    TPickerRequest request{
        .columns = {{"SUBE_KODU", "#-9104"}, {"UNVAN", "#-9105"}}, .caption = "#-9413", .noneAllowed = true};
    QStringList listed, excluded;
    for (; !branches.Eof(); branches.Next()) {
        const QString code = branches.Fields(0).AsString();
        request.rows.push_back(
            {code, branches.Fields(2).AsString() + " Şube : " + code + " - " + branches.Fields(1).AsString()});
        listed += code;
        if (!branches.Fields(3).IsNull())
            excluded += code;
    }
    // Without rows nothing is asked or written, which also keeps the IN list below from being
    // empty. An empty choice is not the same as none: it goes on and removes the exclusions.
    const auto chosen = request.rows.empty() ? std::nullopt : ShowMultiPicker(request, excluded);
    if (!chosen)
        return;
    db::Transaction all(NeededSession().Connection());
    TXQuery query;
    // Replaces the exclusions of the listed branches and leaves those of others, such as inactive
    // ones, alone. With 1, 2 and 3 listed, 2 excluded before and 3 ticked now, the old row for 2
    // goes and one for 3 comes. Deleting first keeps a branch that stays ticked from being entered
    // twice.
    query.Execute("DELETE FROM TBLKODHARICHAR WHERE " + ofRecord({}) + " AND SUBE_KODU IN (" + listed.join(',') + ')');
    for (const TPickedRow& row : *chosen)
        query.Execute("INSERT INTO TBLKODHARICHAR (TABLENAME, KOD, SUBE_KODU) VALUES (" + QuotedSQLStr(name) + ", "
            + QuotedSQLStr(key) + ", " + row.Key() + ")");
    all.commit();
}
