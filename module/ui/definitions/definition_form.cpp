/*
 * Runs a form in which one query feeds both the fields of a record and the list. The constructor
 * wires the events, Open loads the rows, and FindOrBegin moves to a typed key or begins a record
 * with it. A save is a Post of Tanim: BeforePost leads to the derived form's Check, which can stop
 * it by raising, and AfterPost to Written, which tells the user once the transaction is committed.
 */
#include "module/ui/definitions/definition_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/core/accounting/account_codes.h"
#include "module/ui/definitions/typed_record.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/framework/status_notice.h"
#include "platform/base/errors.h"

const TPickerDef DetailAccounts{"MUPLAN", {{"HESAP_KODU", "#1341"}, {"HS_ADI", "#1342"}}, "#9251", "AGM='M'"};

bool IsSpecialCode2(const QString& code)
{
    return TXQuery().RecSQL("select ozelkod from ozelkod2 where ozelkod=" + QuotedSQLStr(code));
}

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
    Tanim->AfterPost = Method(this, &TTanimFrm::Posted);
    Tanim->AfterDelete = Method(this, &TTanimFrm::Deleted);
    TanimDS->SetDataSet(Tanim);
    TanimDS->OnStateChange = Method(this, &TTanimFrm::TanimDSStateChange);
    TanimDS->OnDataChange = Method(this, &TTanimFrm::TanimDSDataChange);
    btnKaydet->SetKorButtonType(kbtnSaveRap);
    btnSil->SetKorButtonType(kbtnDelete);
    btnKapat->SetKorButtonType(kbtnClose);
    btnKapat->Cancel = true;
}

// After the last field stands a stop that cannot be seen: who types through the fields saves there.
void TTanimFrm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    // TTypedRecord sets OnCloseQuery itself and is owned by the form, so no pointer is kept. A
    // form's own question must be set before this line.
    if (!OnCloseQuery)  // a form may bring its own question
        new TTypedRecord(*this, *Tanim);
    auto* last = new TEdit(this, "SonEdt");
    SetupControl(last, UstPnl, {.chars = -1}, nullptr);
    last->OnEnter = Method(this, &TTanimFrm::LastEnter);
    Liste->OnDblClick = Method(this, &TTanimFrm::ListeDblClick);
}

void TTanimFrm::FieldsTyped()
{
    if (Tanim->State() < dsEdit)
        return FocusLater(Liste);
    // Stays ahead of Post: a refusal there leaves by an exception, and nothing after it would run.
    StartAtKey();  // or where the check sends the user
    Tanim->Post();
}

void TTanimFrm::BeforeDestruction()
{
    TanimDS->OnDataChange = {};  // the fields go before the dataset
    TanimDS->OnStateChange = {};
    TFormChild::BeforeDestruction();
}

void TTanimFrm::Columns(std::initializer_list<std::tuple<int, const char*, int>> columns)
{
    for (const auto& [title, field, width] : columns)
        Liste->AddColumn(InvoiceText(title).remove('&'), width).DataField = field;
}

// The statement must come without an order by, which is added here. ShowRecord runs even for an
// empty table, so a derived form must cope with having no record.
void TTanimFrm::Open(const QString& statement, const QString& order)
{
    Liste->SQL.SetText(statement + " order by " + order);
    Liste->SetSourceQuery(Tanim);
    Tanim->SQL.SetText(statement + " order by " + order);
    Tanim->Open();
    ShowRecord();
    btnSil->SetEnabled(!Tanim->IsEmpty());
}

void TTanimFrm::Activate()
{
    TFormChild::Activate();
    Record.SetDS(TanimDS);
}

void TTanimFrm::TanimDSStateChange(TComponent*)
{
    Record.KorButonSet();
    YapilanSB->SetPanel(0, {});
}

void TTanimFrm::TanimDSDataChange(TComponent*, TField* field)
{
    // A null field means that the record as a whole changed, not one value of it. While
    // FindOrBegin moves, finding holds this back.
    if (!field && !finding && Tanim->Active())
        ShowRecord();
}

void TTanimFrm::FindOrBegin(const TKeys& keys)
{
    const auto here = [&] {
        return std::ranges::all_of(
            keys, [&](const auto& key) { return Tanim->FieldByName(key.first).AsString() == key.second; });
    };
    // The typed key is that of the record at hand, so nothing moves and the other fields stay as
    // typed. A record being inserted counts too, even in an empty table.
    if ((!Tanim->IsEmpty() || Tanim->State() == dsInsert) && here())
        return;
    // Insert brings a blank record before its key is set; shown at that moment, it would empty the
    // key fields. One ShowRecord follows at the end.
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
        // Left set, it would keep later records from being shown.
        finding = false;
        throw;
    }
    finding = false;
    ShowRecord();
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
    // FormatAccountCode may rewrite code. On failure the field keeps what was typed.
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
    // The cast is unchecked, so only a TDBKEdit may have this handler.
    auto* edit = static_cast<TDBKEdit*>(sender);
    if (TField* account = edit->Field(); account && !TakeAccount(*account))
        FocusLater(edit);
}

void TTanimFrm::btnSilClick(TComponent*)
{
    if (!Tanim->IsEmpty())
        Tanim->Delete();
}

// A card may write more in the same transaction: the user reads that it is saved once that has ended.
void TTanimFrm::Posted(TXKorSet&)
{
    QStringList key = GetLogKeyData();
    key.removeAll(QString());  // a recipe without a variant
    // Key parts A1 and B give A1 / B; with none left, the text of the key field is used.
    Written(Msg(20121, "%1 was saved.").arg(key.isEmpty() ? Key()->Text() : key.join(" / ")));
}

void TTanimFrm::Deleted(TXKorSet&) { Written(Msg(20124, "The record was deleted.")); }

void TTanimFrm::Written(const QString& deed)
{
    // The form may be gone before the transaction ends, so the callback holds a reference that it
    // tests. After a rollback nothing is told.
    Tanim->DataBase().atEnd([form = TRef<TTanimFrm>(this), deed](bool committed) {
        if (committed && form)
            TellDeed(*form->YapilanSB, 0, deed);
    });
    btnSil->SetEnabled(!Tanim->IsEmpty());
    StartAtKey();
}
