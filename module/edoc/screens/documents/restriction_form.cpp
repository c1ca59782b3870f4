/*
 * Maintains the records of EFATKISIT, each a condition on one column of one table for a user or a
 * group. The base form holds the record in Tanim, while this form translates between its fields
 * and the controls. The member number is the chosen user or group, set through ShowUser; the text
 * boxes only display it. Once user, table and column are known, sahaAdiExit looks for an existing
 * record or begins one, and Check validates everything before writing the key fields.
 */
#include "module/edoc/screens/documents/restriction_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/controls/range_fields.h"
#include "platform/base/errors.h"

// One number column holds both kinds: above 0 is a user, below -1 a group. The value -1 stands for
// all and 0 for nobody, so neither picker offers them.
const TPickerDef TfrmKisit::Users{"REHKULLANP",
    {{"KULLANICI_NO", "#31571"}, {"KULLANICI_ISIM", "#-580"}, {"ISIM_SOYAD", "#31520"}}, "#-546", "KULLANICI_NO > 0"};
const TPickerDef TfrmKisit::Groups{
    "REHKULLANP", {{"KULLANICI_ISIM", "#-244"}, {"ISIM_SOYAD", "#31520"}}, "#-244", "KULLANICI_NO < -1"};

TfrmKisit::TfrmKisit(TComponent* owner)
    : TTanimFrm(owner, "frmKisit", {.tag = 31541, .width = 980, .height = 560, .catalogue = 1}, "EFATKISIT",
        {"KULLANICI_NO", "SUBE_KODU", "NESNEADI", "KOLONADI"})
{
    for (TComboBox* box : {kistur.get(), nesne.get(), sahaAdi.get()})
        box->SetStyle(csDropDownList);
    // ShowRecord selects by position, 0 for group and 1 for user, so the order must stay.
    kistur->Items.AddStrings({Msg(-1613, "Group"), Msg(-546, "User")});
    kistur->SetItemIndex(0);
    nesne->Items.AddStrings(kRestrictedTables);
    kulkodACK->SetEnabled(false);
    grKodACK->SetEnabled(false);
    Liste->OnWriteData = Method(this, &TfrmKisit::kulgrWriteData);
}

void TfrmKisit::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    Columns({{31576, "KULLANICI_NO", 130}, {31573, "NESNEADI", 130}, {31574, "KOLONADI", 180},
        {31575, "VALIDATIONSQL", 420}});
    Open("select * from EFATKISIT", "KULLANICI_NO, NESNEADI, KOLONADI");
}

void TfrmKisit::kulgrWriteData(int row)
{
    // Only the shown text changes: -1 becomes "ALL" and -5 becomes the code of group -5. A user's
    // number, or a group that is not found, stays as a number.
    const int column = Liste->FixedCols(), who = Liste->Cells(column, row).toInt();
    if (who == -1)
        Liste->SetCells(column, row, "ALL");
    else if (const auto group = who < -1 ? FindRestrictedUser(who) : std::nullopt)
        Liste->SetCells(column, row, group->code);
}

void TfrmKisit::ArrangeStatus()
{
    ShowField(*kulkod, !ForGroup(), "Rhb1");
    ShowField(*kulkodACK, !ForGroup());
    ShowField(*grKodgolge, ForGroup(), "rhb2");
    ShowField(*grKodACK, ForGroup());
}

void TfrmKisit::ShowUser(const std::optional<TRestrictedUser>& user)
{
    number = user ? user->number : 0;
    const bool group = user && user->IsGroup();
    kulkod->SetText(user && !group ? QString::number(user->number) : QString());
    kulkodACK->SetText(user && !group ? user->name : QString());
    grKodgolge->SetText(group ? user->code : QString());
    grKodACK->SetText(group ? user->name : QString());
}

// The record that is shown; a new one begins without anybody.
void TfrmKisit::ShowRecord()
{
    // An empty table that is not in insert state has no record to read, hence 0. Then kistur keeps
    // its choice and the name fields are cleared.
    const int who = Tanim->IsEmpty() && Tanim->State() != dsInsert ? 0 : Tanim->FieldByName("KULLANICI_NO").AsInteger();
    if (who)
        kistur->SetItemIndex(who < -1 ? 0 : 1);
    ShowUser(FindRestrictedUser(who));
    nesne->SetItemIndex(nesne->Items.IndexOf(Tanim->FieldByName("NESNEADI").AsString()));
    // Must come before the column is selected, since it fills sahaAdi for the table and drops the
    // former choice.
    nesneChange(nullptr);
    sahaAdi->SetItemIndex(sahaAdi->Items.IndexOf(Tanim->FieldByName("KOLONADI").AsString()));
    ArrangeStatus();
}

void TfrmKisit::kisturSelect(TComponent*)
{
    ShowUser({});
    ArrangeStatus();
}

void TfrmKisit::kulkodExit(TComponent*)
{
    const int typed = kulkod->Text().trimmed().toInt();
    // Text that is not a number converts to 0 and is ignored like an empty field; an unchanged
    // number needs no new lookup.
    if (!typed || typed == number)
        return;
    const auto user = FindRestrictedUser(typed);
    // A group's number typed here counts as unknown: the fields are cleared, number becomes 0 and
    // the focus returns.
    ShowUser(user && !user->IsGroup() ? user : std::nullopt);
    if (!number)
        FocusLater(kulkod);
}

void TfrmKisit::grKodgolgeExit(TComponent*)
{
    const QString code = grKodgolge->Text().trimmed();
    if (code.isEmpty())
        return;
    ShowUser(FindRestrictedGroup(code));
    if (!number)
        FocusLater(grKodgolge);
}

void TfrmKisit::nesneChange(TComponent*)
{
    sahaAdi->Items.Clear();
    if (nesne->ItemIndex() >= 0)
        sahaAdi->Items.AddStrings(ColumnsOfRestricted(nesne->Text()));
    sahaAdi->SetItemIndex(-1);
}

void TfrmKisit::sahaAdiExit(TComponent*)
{
    // Searches only when all parts of the key are known; the fourth, the branch, is the session's.
    if (number && nesne->ItemIndex() >= 0 && sahaAdi->ItemIndex() >= 0)
        FindOrBegin(
            {{"KULLANICI_NO", QString::number(number)}, {"SUBE_KODU", QString::number(NeededSession().Branch())},
                {"NESNEADI", nesne->Text()}, {"KOLONADI", sahaAdi->Text()}});
}

void TfrmKisit::Check()
{
    // The first missing item gets the focus and Abort ends the check, so later tests can rely on
    // earlier ones.
    const auto need = [this](bool there, TWinControl* field) {
        if (!there) {
            FocusLater(field);
            Abort();
        }
    };
    need(number != 0, ForGroup() ? grKodgolge.get() : kulkod.get());
    need(nesne->ItemIndex() >= 0, nesne);
    need(sahaAdi->ItemIndex() >= 0, sahaAdi);
    const QString condition = Tanim->FieldByName("VALIDATIONSQL").AsString().trimmed();
    need(!condition.isEmpty(), SQL);
    if (const QString objection = ObjectionToRestriction(nesne->Text(), sahaAdi->Text(), condition);
        !objection.isEmpty()) {
        ShowMessageDialog(objection, mkError);
        need(false, SQL);
    }
    // The key is written only after all tests have passed, and from number rather than from the
    // text shown.
    Tanim->FieldByName("KULLANICI_NO").Set(number);
    Tanim->FieldByName("SUBE_KODU").Set(NeededSession().Branch());
    Tanim->FieldByName("NESNEADI").Set(nesne->Text());
    Tanim->FieldByName("KOLONADI").Set(sahaAdi->Text());
}
