// Opens every program as a user who may only look, types into its fields, presses all that can be pressed, and lists
// the tables that he has written. A program that asks no right before it writes stands out here.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/entry/main_data_module.h"
#include "module/ui/framework/programs.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/tool_bar.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QSet>

// What he may write, and why. "*" is any program.
static const struct {
    const char *table, *programs, *reason;
} kRight[] = {
    {"korvanregistry", "*", "his own choices and layouts"},
};

static bool Expected(const QString& table, const QString& program)
{
    return std::ranges::any_of(kRight, [&](const auto& right) {
        return table == QLatin1StringView(right.table)
            && (*right.programs == '*' || QString(right.programs).split(' ').contains(program));
    });
}

// A trigger of each table notes its name; what is rolled back takes its note along.
static void Watch(const db::Login& login)
{
    db::Connect(login)->run(R"(do $body$ declare name regclass; begin
        create table public.written(name text primary key);
        create function public.note_write() returns trigger language plpgsql as
            $$ begin insert into public.written values (tg_table_name) on conflict do nothing; return null; end $$;
        for name in select oid from pg_class where relkind = 'r' and relnamespace::regnamespace::text in ('demo', 'korvan') loop
            execute format('create trigger zz_note after insert or update or delete on %s for each row'
                ' execute function public.note_write()', name);
        end loop; end $body$)");
}

static void MayOnlyLook()
{
    Database().run("delete from tblkullanprogp where kullanici_no = 2 or kullanici_no < 0");
    for (const TProgramRow& row : ProgramTable())
        Database().run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit,"
                       " duzeltme, silme) values (2, 0, $1, $2, 'E', 'H', 'H', 'H') on conflict do nothing",
            {std::to_string(row.module), std::to_string(row.program)});
}

class TPresser {
public:
    // Each thing once, by its name; false: nothing was left to press. The form may close under it.
    bool PressNext(TForm& form)
    {
        std::vector<TComponent*> parts;
        Collect(form, parts);
        for (TComponent* part : parts) {
            const QString name = form.ClassName() + '.' + part->Name() + Caption(*part);
            if (pressed.contains(name))
                continue;
            pressed += name;
            if (auto* item = dynamic_cast<TMenuItem*>(part))
                form.Guard([&] { item->Click(); });
            else
                form.Guard([&] { form.Click(*dynamic_cast<TControl*>(part)); });
            ProcessMessages();
            return true;
        }
        return false;
    }
    static void Fill(TForm& form)
    {
        const TRef<TForm> alive(&form);
        for (size_t i = 0; alive && form.Visible() && i < form.TabOrderList().size(); i++) {
            auto* field = dynamic_cast<TTextControl*>(form.TabOrderList()[i]);
            if (!field || !field->Showing() || !field->Usable() || !field->Text().isEmpty())
                continue;
            form.Guard([&] {
                form.FocusControl(field);
                form.Key(VK_F2, ssCtrl);  // the first of its picker
            });
            if (alive && field->Text().isEmpty())
                form.Guard([&] { form.Type("1\t"); });
            ProcessMessages();
        }
    }
private:
    static QString Caption(const TComponent& part)
    {
        const auto* item = dynamic_cast<const TMenuItem*>(&part);
        return item ? item->Caption : QString();
    }
    static void Collect(TComponent& owner, std::vector<TComponent*>& parts)
    {
        for (int i = 0; i < owner.ComponentCount(); i++) {
            TComponent* part = owner.Components(i);
            const auto* control = dynamic_cast<TControl*>(part);
            const auto* item = dynamic_cast<TMenuItem*>(part);
            if (control && control->Showing() && control->Usable()
                && (dynamic_cast<const TButton*>(control) || dynamic_cast<const TToolButton*>(control)))
                parts.push_back(part);
            if (item && item->Enabled && item->Visible && item->Items().empty() && item->OnClick)
                parts.push_back(part);
            Collect(*part, parts);
        }
    }
    QSet<QString> pressed;
};

int main(int argc, char** argv)
{
    const db::TestDatabase database(db::Companies::DemoAndPartner);
    Watch(database.login());
    const db::TestCase nothingStays(database);
    const std::string only = argc > 1 ? argv[1] : "";
    int depth = 0;
    TPresser* presser = nullptr;
    const TPreparedAnswers answers(
        {.Form =
                [&](TForm& form) {
                    const TRef<TForm> alive(&form);
                    depth++;
                    for (int i = 0; depth < 4 && alive && form.Visible() && !form.ModalResult && i < 30; i++)
                        if (!presser->PressNext(form))
                            break;
                    depth--;
                    if (alive && !form.ModalResult)
                        form.Close();
                    return true;
                },
            .Question = [](const QString&, int kind) { return IsQuestion(kind) ? int(mrYes) : int(mrOk); },
            .Dialog = [](TCommonDialog&) { return int(mrCancel); }});
    QStringList found;
    for (const TProgramRow& program : ProgramTable()) {
        const QString number = QString("%1/%2").arg(program.module).arg(program.program);
        if (!only.empty() && number.toStdString() != only)
            continue;
        {
            const auto administrator = LogIn({.user = "demo", .password = "demo"}, database.login());
            const SessionScope inForce(administrator.get());
            MayOnlyLook();
            Database().run("truncate public.written");
        }
        const auto session = LogIn({.user = "memur", .password = "memur"}, database.login());
        const SessionScope inForce(session.get());
        auto& module = TFaturaMainForm::Of(*session);
        TPresser one;
        presser = &one;
        for (int opened = 0; opened < 12; opened++) {
            module.Run(program.module, program.program);
            ProcessMessages();
            const TRef<TForm> form = Screen().ActiveForm();
            if (!form)
                break;
            TPresser::Fill(*form);
            bool more = true;
            for (int i = 0; i < 60 && form && form->Visible() && more; i++)
                more = one.PressNext(*form);
            while (!Screen().Forms().empty()) {
                const size_t before = Screen().Forms().size();
                Screen().Forms().back()->Free();
                ProcessMessages();
                if (Screen().Forms().size() >= before)
                    break;
            }
            if (!more)
                break;
        }
        const auto written = Database().run("select name from public.written order by 1");
        for (size_t row = 0; row < written->rows(); row++)
            if (const QString table = QString::fromUtf8(*written->text(row, 0)); !Expected(table, number))
                found += number + ' ' + table;
        module.Free();
        nothingStays.Undo();
        std::fflush(stdout);
    }
    for (const QString& one : found)
        std::printf("%s was written by a user who may only look\n", qPrintable(one)), failures++;
    return failures;
}
