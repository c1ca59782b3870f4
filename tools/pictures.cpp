// Writes pictures of the module's forms, a file for each page: pictures FOLDER [MODULE/PROGRAM ...]. Without programs,
// of all of them. Works without a screen, on the database of the data folder.
// pictures --typed LIST: those of a guide, beside the list. A line for each: its name, the program, its height and what
// a user types there, divided by tabs, as guide_reader.h reads it. He types in a new company; a line without a name
// enters what the others need. Where he types nothing, the picture shows what the data folder's own has.
#include "module/entry/exports.h"
#include "platform/database/server.h"
#include "platform/database/test_database.h"
#include "platform/desktop/desktop.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"
#include "suite/companies/new_company.h"
#include "suite/help/tests/guide_reader.h"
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

namespace {
struct TPicture {
    TForm* form;
    QString name;
    int height;
};
}

static const TNewCompany NewCompany{.ShortName = "LALE",
    .Title = "Lale Kırtasiye Ltd. Şti.",
    .TaxNumber = "1234567890",
    .TaxOffice = "Kadıköy",
    .Address = "Moda Caddesi 5",
    .District = "Kadıköy",
    .City = "istanbul",
    .Email = "bilgi@lale.example",
    .EDocumentSeries = "LK",
    .User = "DEMO",
    .Password = "demodemo"};

static void OpenTyped(const TModuleExports& module, const db::Login& login, const QString& list, bool typed,
    std::vector<TPicture>& pictures)
{
    QFile file(list);
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error(qPrintable(list + ": " + file.errorString()));
    TBasisClass* session = module.OpenSession(
        {.user = "DEMO", .password = typed ? NewCompany.Password : "demo"}, &login);
    for (const QString& line : QString::fromUtf8(file.readAll()).split('\n')) {
        const QStringList cells = line.split('\t');
        if (line.startsWith('#') || cells.size() != 4 || cells[3].isEmpty() == typed)
            continue;
        module.OpenModulProgram(*session, cells[1].section('/', 0, 0).toInt(), cells[1].section('/', 1).toInt());
        ProcessMessages();
        TGuideReader().Type(cells[3]);
        while (!typed && WaitMessage(1000))  // lists that are read or planned in the background
            ProcessMessages();
        if (cells[0].isEmpty())
            continue;
        pictures.push_back(
            {Screen().ActiveForm(), QFileInfo(list).dir().filePath(cells[0] + ".png"), cells[2].toInt()});
    }
}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    const QStringList wanted = application.arguments().mid(2);
    const bool typed = argc == 3 && qstrcmp(argv[1], "--typed") == 0;
    if (argc < 2 || (!typed && !QDir().mkpath(argv[1]))) {
        std::fputs("pictures FOLDER [MODULE/PROGRAM ...]\npictures --typed LIST\n", stderr);
        return 2;
    }
    const TPreparedAnswers answers({.Form =
                                        [](TForm& form) {  // warnings about a line
                                            form.ModalResult = mrOk;
                                            return true;
                                        },
        .Question =
            [](const QString& text, int kind) {
                std::puts(qPrintable(text));
                return IsQuestion(kind) ? int(mrNo) : int(mrOk);
            }});
    const TModuleExports& module = *InvoiceModule();
    const db::Login login = db::PrepareDatabase();
    if (typed) {
        const db::TestDatabase copy(db::Companies::Demo);
        db::Login own = copy.login();
        CreateCompany(NewCompany, own);
        own.company = NewCompany.ShortName.toLower().toStdString();
        std::vector<TPicture> pictures;
        OpenTyped(module, login, argv[2], false, pictures);
        OpenTyped(module, own, argv[2], true, pictures);
        InstallDesktop();
        for (const auto& [form, name, height] : pictures)
            if (const QImage whole = PictureOf(*form); whole.copy(0, 0, whole.width(), height).save(name))
                std::puts(qPrintable(name));
        return 0;
    }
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
