// Opens every program at its first record, changes each field that can be typed, picked or ticked, and saves. Opened
// again, the program shows what was typed. A new program is in by itself; what it must not keep stands below.
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/entry/main_data_module.h"
#include "module/entry/tests/typist.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/framework/programs.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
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
        TTypist typist(
            *form, [&](const QString& field) { return refused.contains(field) || IsException(program, field); });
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

int main(int count, char** names)
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers(TypistsAnswers());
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
