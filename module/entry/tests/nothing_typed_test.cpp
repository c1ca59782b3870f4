// Opens every program and confirms at once, as somebody whose elbow lies on Enter: the first "Tamam" or "Kaydet", then
// Enter and F5, and No to every question. Nobody has typed a thing, so the tables stay as they were.
#include "module/core/session/login.h"
#include "module/entry/main_data_module.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/framework/programs.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/screen.h"

static void Confirm(TForm& form)
{
    const TRef<TForm> alive(&form);
    const auto open = [&] { return alive && form.Visible(); };
    if (TButton* button = ConfirmButton(form))
        form.Guard([&] { form.Click(*button); });
    ProcessMessages();
    for (const uint16_t key : {VK_RETURN, VK_F5})
        for (int i = 0; i < 5 && open(); i++) {
            form.Guard([&] { form.Key(key); });
            ProcessMessages();
        }
    if (open())
        form.Guard([&] { form.Close(); });
    ProcessMessages();
}

// A first look at what this transaction has written: most programs write nothing.
static QString Written()
{
    return Value("select sum(n_tup_ins + n_tup_upd + n_tup_del) from pg_stat_xact_user_tables");
}

// Rows that programs keep for themselves.
static bool Internal(const std::string& table) { return table == "tblisletmeler" || table == "dekontupdateresult"; }

int main()
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Form =
                                        [](TForm& form) {
                                            Confirm(form);
                                            return true;
                                        },
        .Question = [](const QString&, int kind) { return IsQuestion(kind) ? int(mrNo) : int(mrOk); },
        .Dialog = [](TCommonDialog&) { return int(mrCancel); }});
    auto& module = TFaturaMainForm::Of(*session);
    TState tables = Tables();
    for (const TProgramRow& program : ProgramTable()) {
        const QString written = Written();
        try {
            CHECK(module.Run(program.module, program.program));
        } catch (const EAbort&) {  // it asked before it opened
        }
        ProcessMessages();
        for (int i = 0; i < 5 && Screen().ActiveForm(); i++)
            Confirm(*Screen().ActiveForm());
        if (Written() == written)
            continue;
        ExpectSame(program.name, tables, Internal);
        tables = Tables();
    }
    module.Free();
    return failures;
}
