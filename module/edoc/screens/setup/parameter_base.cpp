/*
 * Opens, checks and saves the one row of e-document parameters on which the parameter forms are
 * built. The save button, the field behind the last group and the record navigator all end in
 * Save. It checks first, then posts the row and what depends on it in one transaction, and
 * refreshes the parameters after the commit. unitAsRead holds the last saved unit, against which a
 * change is noticed.
 */
#include "module/edoc/screens/setup/parameter_base.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/records/setup_checks.h"
#include "module/edoc/screens/setup/unit_code.h"
#include "module/ui/definitions/branches_follow.h"
#include "module/ui/definitions/typed_record.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/services/service_call.h"
#include "platform/base/errors.h"
#include "platform/system/secrets.h"
#include <QScopedValueRollback>

QString TDBSecretEdit::FieldText() const { return TDBKEdit::FieldText().isEmpty() ? QString() : kStoredSecret; }

void TDBSecretEdit::StoreValue()
{
    // The untouched placeholder must not be stored, or it would be enciphered over the real key.
    // An emptied field becomes null.
    if (Text() != kStoredSecret)
        Field()->Set(Text().isEmpty() ? QVariant() : QVariant(EncipherSecret(Text())));
}

const TPickerDef TEBelgeParametreFrm::WithholdingCodes{
    "EFATOZELKOD", {{"KOD", "#4640"}, {"ACIKLAMA", "#509"}}, "#1590", "TIP = 4"};

TEBelgeParametreFrm::TEBelgeParametreFrm(
    TComponent* owner, const char* name, const TFormDef& def, TKorModulPrm itsParameters)
    : TFormChild(owner, name, def), parameters(itsParameters)
{
    // PRM_EFAT selects EFATPRM; any other value leads to the e-archive table.
    xqEfatPrm->TableName = parameters == PRM_EFAT ? "EFATPRM" : "EARSIVPRM";
    xqEfatPrm->MasterFields.Add("SUBE_KODU");
    xqEfatPrm->AfterInsertOpr = aiNone;
    xqEfatPrm->AfterUpdateOpr = auNone;
    // Hooked so that a post from outside Save goes through the same checks.
    xqEfatPrm->BeforePost = Method(this, &TEBelgeParametreFrm::BeforePostRow);
    dsEfatPrm->SetDataSet(xqEfatPrm);
    dsEfatPrm->OnStateChange = Method(this, &TEBelgeParametreFrm::StateChange);
    btnSave->SetKorButtonType(kbtnSaveRap);
    btnKapat->SetKorButtonType(kbtnClose);
    btnKapat->Cancel = true;
}

void TEBelgeParametreFrm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    new TTypedRecord(*this, *xqEfatPrm);
    // The bottom panel is built before the groups of the derived form, so it is moved to the end
    // of the tab order.
    pnlAlt->SetTabOrder(ControlCount() - 1);
    xqEfatPrm->SQL.SetText("select * from " + xqEfatPrm->TableName + " where " + xqEfatPrm->WhereXValue());
    xqEfatPrm->Open();
    // Taken before the unit can be edited, because KeepEarlierUnit compares with it.
    unitAsRead = xqEfatPrm->FieldByName("BIRIMKOD").AsString();
    // Needs the open row, as the rules read the controls that are bound to it.
    ApplyRules();
}

void TEBelgeParametreFrm::Activate()
{
    TFormChild::Activate();
    Record.SetParamDS(dsEfatPrm);
}

void TEBelgeParametreFrm::StateChange(TComponent*) { Record.KorButonSetParam(); }

void TEBelgeParametreFrm::BeforeDestruction()
{
    // Unhooked first, so that a change of state during destruction does not reach a form that is
    // being taken apart.
    dsEfatPrm->OnStateChange = {};
    TFormChild::BeforeDestruction();
}

void TEBelgeParametreFrm::SaveBehind(TWinControl& lastGroup)
{
    // Entering this extra edit runs the save button's click. It has to be made after the other
    // fields of the group to be the last stop in it.
    auto* last = new TEdit(this, "txtGolge");
    SetupControl(last, &lastGroup, {.chars = -1}, nullptr);
    last->OnEnter = Method(this, &TEBelgeParametreFrm::btnSaveClick);
}

// ---- Rules

void TEBelgeParametreFrm::Offer(bool on, std::initializer_list<const char*> names)
{
    for (const char* name : names) {
        // The name must belong to an existing control, for the result is used unchecked; only the
        // label may be missing.
        auto* control = static_cast<TControl*>(FindComponent(name));
        control->SetEnabled(on);
        if (auto* label = dynamic_cast<TLabel*>(FindComponent(LabelNameOf(name))))
            label->SetEnabled(on);
    }
}

void TEBelgeParametreFrm::OfferControlModes(TKorComboBox& list)
{
    list.SetStyle(csDropDownList);
    // The position is the stored number, and ApplyRules takes index 0 as no control, so the order
    // must stay.
    int mode = 0;
    for (const QString& text : {Msg(4007, "No control"), Msg(4008, "Warn"), Msg(4009, "Refuse")}) {
        list.Items.Add(text);
        list.Values.Add(QString::number(mode++));
    }
}

void TEBelgeParametreFrm::KeepDays(TDBNumber& days)
{
    // The field is set only if clamping changes it: 15 is left alone, 45 becomes 31.
    if (TField* field = days.Field(); field && days.Enabled())
        if (const int kept = std::clamp(field->AsInteger(), 1, 31); kept != field->AsInteger())
            field->Set(kept);
}

void TEBelgeParametreFrm::UnitChange(TComponent* sender) { FoldUnitCode(*static_cast<TDBKEdit*>(sender)); }

void TEBelgeParametreFrm::KeepEarlierUnit(bool archive)
{
    const QString unit = xqEfatPrm->FieldByName("BIRIMKOD").AsString();
    // Only a full unit other than GIB that has really changed is kept: from "ABF" to "CDF", "ABF"
    // is added to the series. One that is already listed is no error. Archive series carry the
    // mark 'A', by which their list finds them.
    if (unitAsRead.size() == 3 && unitAsRead != "GIB" && unitAsRead != unit)
        Database().run("insert into tblefatseri (seri, c_yedek1) values ($1, $2) on conflict do nothing",
            {unitAsRead.toStdString(), archive ? db::Cell("A") : db::Cell()});
}

void TEBelgeParametreFrm::Refuse(TWinControl* field, const QString& text)
{
    ShowMessageDialog(text, mkNotice);
    FocusLater(field);
    // Raises, so Check ends here, before Save has begun its transaction.
    Abort();
}

void TEBelgeParametreFrm::CheckWithholdingCode(TWinControl* field)
{
    if (const int code = xqEfatPrm->FieldByName("EFATTEVKOD").AsInteger(); code > 0 && !EFatOzelKodExists(code))
        Refuse(field, "Tanımsız Tevkifat Kodu");
}

// ---- Saving

void TEBelgeParametreFrm::Save()
{
    // A state below dsEdit means that nothing was edited. The row is then put into edit mode only
    // if something is lacking; otherwise there is nothing to save.
    if (xqEfatPrm->State() < dsEdit && !(Lacks() && xqEfatPrm->Edit()))
        return;
    // Checks and questions come before the transaction, so it is not held open while a dialog
    // waits.
    Check();
    const bool follow = AskWhetherBranchesFollow();
    // Post calls BeforePostRow, which would start Save again without this flag. It is reset even
    // when an exception leaves the method.
    const QScopedValueRollback now(writing, true);
    db::Transaction whole(Database());
    // The list names the table, for instance "TBLEFATPRM", or is empty if the branches are not to
    // follow.
    const TFollowingBranches others(
        follow ? std::vector{"TBL" + xqEfatPrm->TableName.toStdString()} : std::vector<std::string>());
    xqEfatPrm->Post();
    // Before unitAsRead is renewed below, since Written still needs the earlier unit.
    Written();
    others.Follow();
    // Reached only when the row, its dependent writes and the following branches have all gone
    // through.
    whole.commit();
    RefreshParamQuery(parameters);
    unitAsRead = xqEfatPrm->FieldByName("BIRIMKOD").AsString();
}

// Posted by the record navigator: what belongs to it is saved, too.
void TEBelgeParametreFrm::BeforePostRow(TXKorSet&)
{
    if (!writing)
        Save();
}

void TEBelgeParametreFrm::btnSaveClick(TComponent*)
{
    // If a check refuses, the exception skips Close and the form stays open for correction.
    Save();
    Close();
}
