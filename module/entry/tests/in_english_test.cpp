// Who has chosen English reads no Turkish in the windows that he opens every day, but for data.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/entry/main_data_module.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/grid/grid_control.h"
#include "platform/ui/grid/string_grid.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "platform/ui/tests/form_check.h"
#include <QRegularExpression>

// Runs a fixed list of programs in a session with language 1 and reports texts that still hold a
// letter peculiar to Turkish. main opens a program, takes the active form and hands it to LookAt,
// which walks the tree of owned components and passes captions, hints and column titles to Look.
// Question texts reach Look from the prepared answers, while a program is running. Look works on
// its own copy of the text, because it first cuts out a name that is allowed to stay, and adds to
// the shared count of failures that main returns.
static void Look(const QString& where, QString text)
{
    static const QRegularExpression turkish("[çğışöüÇĞİŞÖÜ]");
    if (text.remove("İDİS").contains(turkish))
        std::printf("%s: %s\n", qPrintable(where), qPrintable(text)), failures++;
}

static void LookAt(TComponent& owner, const QString& where)
{
    // Follows ownership, not the layout on the screen, so components that are hidden at the moment
    // are read too.
    for (int i = 0; i < owner.ComponentCount(); i++) {
        TComponent& part = *owner.Components(i);
        const QString name = where + '.' + part.Name();
        // A control without a window has a caption and a hint to read. One with a window is read
        // by its caption, unless it is a field, whose text is data.
        if (auto* control = dynamic_cast<TControl*>(&part); control && !control->AsWindow()) {
            Look(name, control->Caption());
            Look(name + " (hint)", control->Hint());
        } else if (control && !control->AsWindow()->IsField()) {
            Look(name, control->Caption());
        }
        // Stands apart from the chain above, as do the two grid checks, so that a part is examined
        // for each kind it belongs to.
        if (auto* item = dynamic_cast<TMenuItem*>(&part))
            Look(name, item->Caption);
        // Row 0 is a heading when the grid has fixed rows; without them it would be data, so
        // nothing is read.
        if (auto* list = dynamic_cast<TStringGrid*>(&part))
            for (int col = 0; list->FixedRows() && col < list->ColCount(); col++)
                Look(name, list->Cells(col, 0));
        if (auto* grid = dynamic_cast<TGridControl*>(&part))
            for (int col = 0; col < grid->View().ColCount(); col++)
                Look(name, grid->View().Cols(col).Caption);
        // The name grows with the depth, as in "1/4.Panel.Button", so a printed line tells where
        // to look.
        LookAt(part, name);
    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo", .language = 1}, database.login());
    CHECK(
        LogIn({.user = "demo", .password = "demo"}, database.login())->State().AktifKorvanDilNo == 1);  // kept for him
    const SessionScope inForce(session.get());
    // Stands in for the user: a form shown for an answer is closed at once, and a question is read
    // by Look before it is answered with Yes.
    const TPreparedAnswers answers({.Form =
                                        [](TForm& form) {
                                            form.Close();
                                            return true;
                                        },
        .Question = [](const QString& text, int) { return Look("question", text), int(mrYes); }});
    auto& module = TFaturaMainForm::Of(*session);
    for (const auto& [number, program] :
        std::initializer_list<std::pair<int, int>>{{1, 1}, {1, 2}, {1, 3}, {1, 4}, {1, 5}, {1, 7}, {1, 8}, {1, 11},
            {1, 12}, {1, 24}, {1, 26}, {1, 80}, {1, 113}, {1, 116}, {1, 117}, {4, 16}, {4, 18}, {4, 994}, {5, 2},
            {5, 9}, {6, 15}, {6, 17}, {9, 3}, {11, 2}, {22, 991}, {22, 992}, {37, 13}, {40, 4}}) {
        CHECK(module.Run(number, program));
        ProcessMessages();
        // A program may leave no form active; then there is nothing to read and the loop goes on.
        if (TForm* form = Screen().ActiveForm()) {
            const QString name = QString("%1/%2").arg(number).arg(program);
            Look(name, form->Caption());
            LookAt(*form, name);
            for (const QString& fault : FormFaults(*form))
                std::printf("%s\n", qPrintable(fault)), failures++;
            form->Guard([&] { form->Close(); });
            ProcessMessages();
        }
    }
    // Freed by hand while the session, the answers and the database still exist, as they go when
    // main returns.
    module.Free();
    return failures;
}
