// Opens every program at its first record, changes each field that can be typed, picked or ticked, and saves. Opened
// again, the program shows what was typed. A new program is in by itself; what it must not keep stands below.
#include "module/core/format/numbers.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/entry/main_data_module.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/framework/programs.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/screen.h"

static const struct {
    const char *program, *field, *reason;
} exceptions[] = {
    {"AcilisFisleri__11__990", "Aciklama", "each opening begins a voucher"},
    {"AcilisFisleri__11__990", "Tarih", "each opening begins a voucher"},
    {"AlisParametreleri__1__9", "cbSatirAc", "chooses whose notes are shown"},
    {"BasimDizaynlari__1__963", "Dizayn", "chooses which design is shown"},
    {"BasimDizaynlari__1__963", "Tur", "chooses whose designs are shown"},
    {"EDevletOzelKodlari__1__107", "cmbTip", "chooses which codes are shown"},
    {"EDevletOzelKodlari__1__108", "cmbTip", "chooses which codes are shown"},
    {"EPostaAyarlari__1__961", "Parola", "is never shown again"},
    {"SatisParametreleri__1__10", "cbSatirAc", "chooses whose notes are shown"},
    {"SeriNoDuzenleme__1__42", "Numara", "is shown once its series is typed"},
    {"SeriNoDuzenleme__1__42", "Seri", "chooses whose number is changed"},
    {"SirketParametreleri__22__994", "OzelAra", "searches"},
};

static bool IsException(const TProgramRow& program, const QString& field)
{
    return std::ranges::any_of(
        exceptions, [&](const auto& one) { return !qstrcmp(one.program, program.name) && field == one.field; });
}

static QStringList told;

static QString ValueOf(const TWinControl& field)
{
    if (const auto* box = dynamic_cast<const TCheckBox*>(&field))
        return box->Checked() ? "on" : "off";
    if (const auto* group = dynamic_cast<const TRadioGroup*>(&field))
        return QString::number(group->ItemIndex());
    const QString text = field.Text().trimmed();
    return IsFloatText(text) ? FormatAmount(ParseAmount(text)) : text;
}

// Somebody who types. What a field refuses he takes back, and goes on.
class TTypist {
public:
    TTypist(TForm& window, const TProgramRow& program, const QSet<QString>& refused)
        : form(&window), program(program), left(refused)
    {}

    // The first record of an empty table.
    void BeginWhereNothingIs()
    {
        const auto hasValue = [](TWinControl* field) {
            return field->DataLink() && !dynamic_cast<TCheckBox*>(field) && !field->Text().trimmed().isEmpty();
        };
        if (std::ranges::none_of(form->TabOrderList(), hasValue))
            Press(VK_F8);
    }

    void ChangeAll()
    {
        const std::vector<TWinControl*> all = form->TabOrderList();
        const std::vector<TRef<TWinControl>> fields(all.begin(), all.end());  // a change may make others anew
        const auto linked = [](TWinControl* field) { return field->DataLink() != nullptr; };
        const bool ofRecord = std::ranges::any_of(all, linked);  // then the others are its key
        for (const TRef<TWinControl>& field : fields) {
            if (!Open())
                return;
            const bool key = field && ofRecord && !linked(field.get());  // of a record that is there already, or begins
            if (!field || field->Chars < 0 || left.contains(field->Name()) || IsException(program, field->Name())
                || (key && !field->Text().trimmed().isEmpty()))
                continue;
            ShowPageOf(*field);
            if (field->Showing() && field->Usable())
                Change(field);
        }
    }
    QMap<QString, QString> Shown() const
    {
        QMap<QString, QString> values;
        for (const TRef<TWinControl>& field : changed)
            if (field)
                values[field->Name()] = ValueOf(*field);
        return values;
    }
    // Of what a refused save leads to: that field, or the one before it that made it necessary. Empty: neither changed.
    QString Culprit() const
    {
        if (!Open() || !form->ActiveControl())
            return {};
        const int stop = form->TabPosition(form->ActiveControl());
        const TWinControl* nearest = nullptr;
        for (const TRef<TWinControl>& field : changed)
            if (field && form->TabPosition(field.get()) <= stop
                && (!nearest || form->TabPosition(field.get()) > form->TabPosition(nearest)))
                nearest = field.get();
        return nearest ? nearest->Name() : QString();
    }
    bool Open() const { return form && form->Visible(); }
    void Press(uint16_t key)
    {
        if (Open())
            form->Guard([&] { form->Key(key); });
        ProcessMessages();
        for (int i = 0; form && i < form->ComponentCount(); i++)
            if (auto* worker = dynamic_cast<TKorBackgroundWorker*>(form->Components(i)))
                worker->WaitFor();
    }
private:
    void ShowPageOf(const TWinControl& field)
    {
        for (TWinControl* around = field.Parent(); around; around = around->Parent())
            if (auto* page = dynamic_cast<TTabSheet*>(around);
                page && page->TabVisible() && page->PageControl()->ActivePage() != page)
                form->Guard([&] { page->PageControl()->SelectPage(page); });
    }

    void Change(const TRef<TWinControl>& field)
    {
        const QString before = field->Text(), value = ValueOf(*field);
        told.clear();
        if (!Enter(*field) || (field && ValueOf(*field) == value))
            return;
        Press(VK_TAB);
        if (told.isEmpty())
            return changed.push_back(field);
        if (!field || !Open() || !dynamic_cast<TCustomEdit*>(field.get()))
            return;
        form->Guard([&] { form->FocusControl(field.get()); });
        form->Guard([&] { field->SetTextFromOutside(before); });
        Press(VK_TAB);
    }

    // False: there is nothing that it would take.
    bool Enter(TWinControl& field)
    {
        if (auto* box = dynamic_cast<TCheckBox*>(&field)) {
            form->Guard([&] { form->Click(*box); });
            return true;
        }
        auto* list = dynamic_cast<TComboBox*>(&field);
        if (auto* group = dynamic_cast<TRadioGroup*>(&field); group || list) {
            const int count = list ? list->Items.Count() : group->Items.Count();
            const int next = ((list ? list->ItemIndex() : group->ItemIndex()) + 1) % std::max(count, 1);
            form->Guard([&] { list ? list->UserSelect(next) : group->UserSelect(next); });
            return count > 1;
        }
        if (auto* date = dynamic_cast<TDateTimePicker*>(&field)) {
            form->Guard([&] { date->UserPick(date->DateTime().addDays(-1)); });
            return true;
        }
        auto* edit = dynamic_cast<TCustomEdit*>(&field);
        if (!edit || edit->ReadOnly())
            return false;
        form->Guard([&] { form->FocusControl(edit); });
        if (!Open() || !edit->Focused())
            return false;
        if (TRehberBtn* picker = PickerOf(*edit)) {
            form->Guard([&] { form->Click(*picker); });
            return true;
        }
        edit->SelectAll();
        auto* mask = dynamic_cast<TCustomMaskEdit*>(edit);
        form->Guard([&] { form->Type(mask && mask->IsDateMask() ? "05012027" : "7"); });
        return true;
    }

    TRehberBtn* PickerOf(const TWinControl& field) const
    {
        for (int i = 0; i < form->ComponentCount(); i++)
            if (auto* picker = dynamic_cast<TRehberBtn*>(form->Components(i));
                picker && picker->LUCustomEdit == &field && picker->Usable())
                return picker;
        return nullptr;
    }

    const TRef<TForm> form;
    const TProgramRow& program;
    const QSet<QString>& left;
    std::vector<TRef<TWinControl>> changed;
};

static TForm* OpenAtFirstRecord(TFaturaMainForm& module, const TProgramRow& program)
{
    try {
        module.Run(program.module, program.program);
    } catch (const EAbort&) {
    }
    ProcessMessages();
    if (TForm* form = Screen().ActiveForm())
        form->Guard([&] { form->Key(VK_HOME, ssCtrl); });
    ProcessMessages();
    return Screen().ActiveForm();
}

// The tables that this transaction has changed, with the number of changes.
static QMap<QString, int> Written()
{
    const CachedRows rows(Database().run(
        "select relname, n_tup_ins + n_tup_upd + n_tup_del as changes from pg_stat_xact_user_tables"
        " where n_tup_ins + n_tup_upd + n_tup_del > 0"));
    QMap<QString, int> changes;
    for (int i = 0; i < rows.RowCount(); i++)
        changes[rows.Text("RELNAME", i)] = rows.Integer("CHANGES", i);
    return changes;
}

// Logs and what the program remembers of its users keep no field.
static bool HasStored(const QMap<QString, int>& before)
{
    const auto now = Written();
    return std::ranges::any_of(now.keys(), [&](const QString& table) {
        return before.value(table) != now[table] && table != "korvanregistry" && table != "tblinternallog";
    });
}

static void CloseAll()
{
    for (int i = 0; i < 5 && Screen().ActiveForm(); i++) {
        TForm& form = *Screen().ActiveForm();
        form.Guard([&] { form.Close(); });
        ProcessMessages();
    }
}

// What was typed, once it is saved. Where the save refuses a field, the next try leaves that one alone.
static QMap<QString, QString> TypeAndSave(
    TFaturaMainForm& module, const TProgramRow& program, const std::function<void()>& undo)
{
    QSet<QString> refused;
    for (int i = 0; i < 20; i++) {
        TForm* const form = OpenAtFirstRecord(module, program);
        if (!form || dynamic_cast<TOnSorguForm*>(form))  // a report keeps nothing
            return {};
        TTypist typist(*form, program, refused);
        const auto before = Written();
        typist.BeginWhereNothingIs();
        typist.ChangeAll();
        const QMap<QString, QString> typed = typist.Shown();
        told.clear();
        typist.Press(VK_F5);
        const QString stop = typist.Culprit();
        if (const bool stored = HasStored(before); stored || told.isEmpty()) {
            CloseAll();
            return stored ? typed : QMap<QString, QString>();
        }
        CloseAll();
        undo();
        if (stop.isEmpty())
            return {};
        refused += stop;
    }
    return {};
}

// False: the program keeps nothing, or refuses it.
static bool KeepsWhatWasTyped(TFaturaMainForm& module, const TProgramRow& program, const std::function<void()>& undo)
{
    const QMap<QString, QString> typed = TypeAndSave(module, program, undo);
    if (const TForm* form = typed.isEmpty() ? nullptr : OpenAtFirstRecord(module, program))
        for (const auto& [name, value] : typed.asKeyValueRange())
            if (const auto* field = dynamic_cast<const TWinControl*>(form->FindComponent(name));
                field && ValueOf(*field) != value)
                std::printf("%s: %s was left as \"%s\", now it shows \"%s\"\n", program.name, qPrintable(name),
                    qPrintable(value), qPrintable(ValueOf(*field))),
                    failures++;
    CloseAll();
    return !typed.isEmpty();
}

// Of a picker the second row, which is not what the field begins with.
static bool PickOrLeave(TForm& form)
{
    if (form.ClassName() == "TabloRehberFrm") {
        form.Key(VK_DOWN);
        form.Key(VK_RETURN);
    }
    if (!form.ModalResult)
        form.Close();
    return true;
}

int main(int count, char** names)
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Form = PickOrLeave,
        .Question =
            [](const QString& text, int kind) {
                if (!IsQuestion(kind))
                    told += text;
                return IsQuestion(kind) ? int(mrYes) : int(mrOk);
            },
        .Dialog = [](TCommonDialog&) { return int(mrCancel); }});
    const auto undo = [&] {
        nothingStays.Undo();
        session->ParamDoldur();
        RefreshFatParams();
    };
    auto& module = TFaturaMainForm::Of(*session);
    int keeping = 0;
    for (const TProgramRow& program : ProgramTable()) {
        constexpr int documents[] = {1, 2, 3, 4, 7, 8, 11, 12, 75};  // they have tests of their own
        if (program.module == 1 && std::ranges::find(documents, program.program) != std::end(documents))
            continue;
        if (count > 1 && !QString(program.name).contains(names[1]))  // to look at one program
            continue;
        keeping += KeepsWhatWasTyped(module, program, undo);
        undo();
    }
    CHECK(count > 1 || keeping > 85);  // else the walk has lost its way
    module.Free();
    return failures;
}
