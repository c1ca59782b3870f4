#include "module/ui/definitions/definition_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/core/accounting/account_codes.h"
#include "module/ui/framework/data_module.h"
#include "module/ui/grids/query_rows.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

const TPickerDef DetailAccounts{"MUPLAN", {{"HESAP_KODU", "#1341"}, {"HS_ADI", "#1342"}}, "#9251", "AGM='M'"};

bool IsSpecialCode2(const QString& code)
{
    return TXQuery().RecSQL("select ozelkod from ozelkod2 where ozelkod=" + QuotedSQLStr(code));
}

// Asks before the form closes over what was typed. A record comes into edit by a change only; a new one may hold no
// more than its key and what it begins with.
class TTypedRecord : public TComponent {
public:
    explicit TTypedRecord(TTanimFrm& owner) : TComponent(&owner, "TypedRecord"), form(owner)
    {
        form.OnCloseQuery = Method(this, &TTypedRecord::Ask);
        form.CallWhenReady(Method(this, &TTypedRecord::Ready));
    }
private:
    void Ready(TComponent*)
    {
        defaults = std::exchange(form.Tanim->AfterInsert, Method(this, &TTypedRecord::Begun));
        begun = Values();
    }
    void Begun(TXKorSet& set)
    {
        defaults(set);
        begun = Values();
    }
    QStringList Values()
    {
        QStringList values;
        const QStringList keys = KeyFieldsOf(form.Tanim);
        for (int i = 0; i < form.Tanim->FieldCount(); i++) {
            const TField& field = form.Tanim->Fields(i);
            if (!keys.contains(field.FieldName().section('.', -1), Qt::CaseInsensitive))
                values += field.AsString();
        }
        return values;
    }
    bool Typed()
    {
        if (form.Tanim->State() != dsInsert)
            return form.Tanim->State() == dsEdit;
        auto* field = dynamic_cast<TTextControl*>(form.ActiveControl());  // not stored before it is left
        return (field && field->DataLink() && field->Modified) || (!begun.isEmpty() && Values() != begun);
    }
    void Ask(TComponent*, bool& allowed)
    {
        allowed = !Typed() || ShowMessageDialog(Msg(-6269, "The changes are not saved."), mkYesNoLoss) == mrYes;
    }
    TTanimFrm& form;
    TXKorSet::Event defaults;
    QStringList begun;
};

TTanimFrm::TTanimFrm(
    TComponent* owner, const char* name, const TFormDef& def, const char* table, const QStringList& keys)
    : TFormChild(owner, name, def)
{
    Tanim->TableName = table;
    Tanim->MasterFields.AddStrings(keys);
    Tanim->DefDBValExceptions = "ISLETME_KODU;SUBE_KODU";
    Tanim->AfterInsertOpr = aiNone;
    Tanim->AfterUpdateOpr = auNone;
    Tanim->BeforePost = Method(this, &TTanimFrm::BeforePost);
    Tanim->AfterPost = Tanim->AfterDelete = Method(this, &TTanimFrm::Written);
    TanimDS->SetDataSet(Tanim);
    TanimDS->OnStateChange = Method(this, &TTanimFrm::TanimDSStateChange);
    TanimDS->OnDataChange = Method(this, &TTanimFrm::TanimDSDataChange);
    btnKaydet->SetKorButtonType(kbtnSaveRap);
    btnSil->SetKorButtonType(kbtnDelete);
    btnKapat->SetKorButtonType(kbtnClose);
    btnKapat->Cancel = true;
}

// Behind the last field stands a stop that cannot be seen: who types through the fields saves there.
void TTanimFrm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    new TTypedRecord(*this);
    auto* last = new TEdit(this, "SonEdt");
    SetupControl(last, UstPnl, {.chars = -1}, nullptr);
    last->OnEnter = Method(this, &TTanimFrm::LastEnter);
    Liste->OnDblClick = Method(this, &TTanimFrm::ListeDblClick);
}

void TTanimFrm::FieldsTyped()
{
    if (Tanim->State() < dsEdit)
        return FocusLater(Liste);
    StartAtKey();  // or where the check sends the user
    Tanim->Post();
}

void TTanimFrm::BeforeDestruction()
{
    TanimDS->OnDataChange = {};  // the fields go before the dataset
    TFormChild::BeforeDestruction();
}

void TTanimFrm::Columns(std::initializer_list<std::tuple<int, const char*, int>> columns)
{
    for (const auto& [title, field, width] : columns)
        Liste->AddColumn(InvoiceText(title).remove('&'), width).DataField = field;
}

void TTanimFrm::Open(const QString& statement, const QString& order)
{
    Liste->SQL.SetText(statement + " order by " + order);
    Liste->SetSourceQuery(Tanim);
    Tanim->SQL.SetText(statement + " order by " + order);
    Tanim->Open();
    ShowKey();
    btnSil->SetEnabled(!Tanim->IsEmpty());
}

void TTanimFrm::Activate()
{
    TFormChild::Activate();
    if (TBasGFrmDM* module = GetMainForm())
        module->SetDS(TanimDS);
}

void TTanimFrm::TanimDSStateChange(TComponent*)
{
    if (TBasGFrmDM* module = GetMainForm(); module && Active())
        module->KorButonSet();
}

void TTanimFrm::TanimDSDataChange(TComponent*, TField* field)
{
    if (!field && !finding && Tanim->Active())
        ShowKey();
}

void TTanimFrm::FindOrBegin(const TKeys& keys)
{
    const auto here = [&] {
        return std::ranges::all_of(
            keys, [&](const auto& key) { return Tanim->FieldByName(key.first).AsString() == key.second; });
    };
    if ((!Tanim->IsEmpty() || Tanim->State() == dsInsert) && here())
        return;
    finding = true;
    try {
        QStringList values;
        for (const auto& key : keys)
            values += key.second;
        if (!Tanim->FindKey(values)) {
            Tanim->Insert();
            for (const auto& [name, value] : keys)
                Tanim->FieldByName(name).Set(value);
        }
    } catch (...) {
        finding = false;
        throw;
    }
    finding = false;
    ShowKey();
}

void TTanimFrm::Refuse(TWinControl* field, int message)
{
    ShowMessageDialog(GetModuleMessageText(message), mkWarning);
    SendBack(field);
}

void TTanimFrm::SendBack(TWinControl* field)
{
    FocusLater(field);
    Abort();
}

bool TTanimFrm::TakeAccount(TField& account)
{
    QString code = account.AsString();
    if (code.isEmpty())
        return true;
    if (!FormatAccountCode(code) || !MissingAccounts({code}).isEmpty())
        return false;
    if (code != account.AsString())
        account.Set(code);
    return true;
}

void TTanimFrm::CheckAccount(TWinControl* field, const char* column)
{
    if (!TakeAccount(Tanim->FieldByName(column)))
        Refuse(field, 9232);
}

void TTanimFrm::AccountExit(TComponent* sender)
{
    auto* edit = static_cast<TDBKEdit*>(sender);
    if (TField* account = edit->Field(); account && !TakeAccount(*account))
        FocusLater(edit);
}

void TTanimFrm::btnSilClick(TComponent*)
{
    if (!Tanim->IsEmpty())
        Tanim->Delete();
}

void TTanimFrm::Written(TXKorSet&)
{
    btnSil->SetEnabled(!Tanim->IsEmpty());
    StartAtKey();
}
