// Writes pictures of the module's forms, a file for each page: pictures FOLDER [MODULE/PROGRAM ...]. Without programs,
// of all of them. Works without a screen, on the database of the data folder.
#include "module/entry/exports.h"
#include "platform/database/server.h"
#include "platform/desktop/desktop.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"
#include <QApplication>
#include <QDir>
#include <QImage>
#include <cstdio>

static void Save(TForm& form, TWinControl& part, const QString& name)
{
    std::vector<TPageControl*> inner;
    const std::function<void(TWinControl&)> search = [&](TWinControl& box) {
        for (TControl* child : box.Controls())
            if (auto* pages = dynamic_cast<TPageControl*>(child))
                inner.push_back(pages);
            else if (TWinControl* window = child->AsWindow())
                search(*window);
    };
    search(part);
    bool saved = false;
    for (TPageControl* pages : inner) {
        TTabSheet* const first = pages->ActivePage();
        for (int i = 0; i < pages->PageCount(); i++)
            if (TTabSheet* page = pages->Pages(i); page->TabVisible() || page == first) {
                pages->SetActivePage(page);
                Save(form, *page, name + '-' + page->Name());
                saved = true;
            }
        pages->SetActivePage(first);
    }
    if (!saved && PictureOf(form).save(name + ".png"))
        std::puts(qPrintable(name + ".png"));
}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    const QStringList wanted = application.arguments().mid(2);
    if (argc < 2 || !QDir().mkpath(argv[1])) {
        std::fputs("pictures FOLDER [MODULE/PROGRAM ...]\n", stderr);
        return 2;
    }
    const TPreparedAnswers answers({.Question = [](const QString& text, int kind) {
        std::puts(qPrintable(text));
        return IsQuestion(kind) ? int(mrNo) : int(mrOk);
    }});
    const TModuleExports& module = *InvoiceModule();
    const db::Login login = db::PrepareDatabase();
    TBasisClass* session = module.OpenSession({.user = "DEMO", .password = "demo"}, &login);
    // opened before there is a renderer, so that no screen limits their size
    std::vector<std::pair<TForm*, QString>> forms;
    for (const TProgramInfo& program : module.Programs()) {
        const QString number = QString("%1/%2").arg(program.module).arg(program.program);
        if (!wanted.isEmpty() && !wanted.contains(number))
            continue;
        module.OpenModulProgram(*session, program.module, program.program);
        ProcessMessages();
        TForm* form = Screen().ActiveForm();
        if (form && (forms.empty() || forms.back().first != form))
            forms.emplace_back(form, QString(argv[1]) + '/' + QString(number).replace('/', '-'));
    }
    InstallDesktop();
    for (auto& [form, name] : forms)
        Save(*form, *form, name);
    module.ModulKapat(session);
}
