/*
 * Builds and runs the main window of one session: a menu bar made from the module's menus and its
 * programs, a list of programs searched by typing, and a list of work left unfinished. A choice in
 * the program list or the program menus ends in Open, which puts the program first in `recent` and
 * has the module run it. `shown` and `left` are read by grid row, less one for the title, so they
 * must change together with their grids. Create loads `recent` before the first search, because
 * the order of the hits rests on it.
 */
#include "suite/shell/main_form.h"
#include "platform/system/error_log.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/screen.h"
#include <QFile>
#include <QSet>

static const QString Recent = "SON_PROGRAMLAR", WindowPlace = "ANA_PENCERE";

// By the program's number: suite/menu_subjects.txt.
static QHash<QString, QString> MenuSubjects()
{
    // A line is a subject, a tab and numbers parted by blanks: a subject before 1/7 and 1/8
    // becomes two entries. A number named twice keeps the later subject. Without the file the hash
    // is empty, and programs stand directly in their group.
    QHash<QString, QString> subjects;
    QFile file(SuiteFolder() + "menu_subjects.txt");
    if (file.open(QIODevice::ReadOnly))
        for (const QString& line : QString::fromUtf8(file.readAll()).split('\n'))
            if (!line.startsWith('#'))
                for (const QString& program : line.section('\t', 1).split(' ', Qt::SkipEmptyParts))
                    subjects[program] = InLanguage(line.section('\t', 0, 0));
    return subjects;
}

static void SetColumns(TStringGrid& list, std::initializer_list<std::pair<const char*, int>> columns)
{
    list.SetFixedCols(0);
    list.SetColCount(int(columns.size()));
    list.SetRowCount(1);
    list.RowSelect = true;
    int col = 0;
    for (const auto& [title, width] : columns) {
        list.SetCells(col, 0, InLanguage(title));
        list.SetColWidths(col++, width);
    }
}

// `search` keeps pointers into `programs`, which is const and declared before it, so the elements
// neither move nor die first. The order of these members in the class matters.
TMainForm::TMainForm(const TModuleExports& exports, TBasisClass& session)
    : TForm(nullptr, "MainForm"), module(exports), programs(exports.ProgramsOf(session)), subjects(MenuSubjects()),
      search(programs)
{
    Sirket->SetFontStyle({fsBold});
    Sirket->SetAlignment(taCenter);
    Sirket->SetLayout(tlCenter);
    SetBounds({0, 0, 1280, 640});
    Position = poScreenCenter;
    Menu = AnaMenu.get();

    TMenuItem* file = AnaMenu->Add(InLanguage("&Dosya"));
    file->Add(InLanguage("&Formu kapat"), Method(this, &TMainForm::KapatClick), "Ctrl+F4");
    file->Add(InLanguage("Şirket &değiştir..."), Method(this, &TMainForm::SirketDegistirClick));
    file->Add("-");
    file->Add(InLanguage("Çı&kış"), Method(this, &TMainForm::CikisClick), "Alt+F4");
    const std::vector<TMenuItem*> own = module.Menus(session);
    // Menus must give at least two entries, the last two being windows and help in that order; the
    // step back from the end relies on it.
    const auto last = own.end() - 2;  // windows and help stand behind the programs
    windows = *last;
    std::for_each(own.begin(), last, [this](TMenuItem* menu) { AnaMenu->Add(menu); });
    TMenuItem* group = nullptr;
    std::map<QString, TMenuItem*> parts;  // of the group
    for (size_t i = 0; i < programs.size(); i++) {
        // A group starts wherever the name differs from the program before, so programs of one
        // group must be neighbours: the order A, A, B, A would make three menus.
        if (i == 0 || programs[i].group != programs[i - 1].group) {
            group = AnaMenu->Add(programs[i].group);
            parts.clear();
        }
        const QString subject = subjects.value(NumberOf(programs[i]));
        // A reference, so that the submenu made below is kept in `parts` for the next program of
        // that subject; the first lookup leaves a null there. A program without a subject goes
        // straight into the group.
        TMenuItem*& part = subject.isEmpty() ? group : parts[subject];
        if (!part)
            part = group->Add(subject);
        part->Add(programs[i].caption, Method(this, &TMainForm::ProgramMenuClick))->Tag = intptr_t(i);
    }
    AnaMenu->Add(windows)->Add("-");
    // The separator counts among the fixed items. OpenFormsChanged removes whatever stands behind
    // this count, so a fixed item must be added before it is taken.
    arrangements = windows->Items().size();
    AnaMenu->Add(own.back());

    Bildirimler->Rare().AlignWithMargins = true;
    SetColumns(*Programlar, {{"Menü", 250}, {"Program", 750}, {"No", 80}});
    SetColumns(*Kalanlar, {{"Program", 300}, {"No", 180}, {"Cari", 560}, {"Tutar", 140}});
    Programlar->OnCellLook = Method(this, &TMainForm::ProgramLook);
    Programlar->Rare().OnResize = Kalanlar->Rare().OnResize = Method(this, &TMainForm::ListResize);
    Kalanlar->OnCellLook = Method(this, &TMainForm::KalanLook);
    Durum->AddPanel(260).SetText(module.GetCallerIndetifier(session));
    Durum->AddPanel(90);  // program in use
    Durum->AddPanel();    // notices of the module
}

void TMainForm::Create()
{
    TForm::Create();
    ShowCompany();
    recent = module.DesktopSetting(*session, Recent).split(' ', Qt::SkipEmptyParts);
    AraChange(nullptr);
    ShowLeftWork();
    OpenFormsChanged();
    if (const auto watch = GetModuleDLLProc<void(TBasisClass&, TButton&)>("Bildirim", "BildirimleriIzle"))
        watch(*session, *Bildirimler);
    else
        Bildirimler->Hide();
    if (const auto watch = GetModuleDLLProc<void(TBasisClass&, TComponent&)>("Script", "WatchScripts"))
        watch(*session, *this);
}

void TMainForm::ShowCompany()
{
    const QString company = module.CompanyAndBranch(*session);
    SetCaption(company + " - " + InLanguage("Korvan Fatura"));
    Sirket->SetCaption(company);
}

static void CompanyRenamed()
{
    // Without a main window the cast gives null and the news is dropped; Create reads the name
    // afresh for the next window.
    if (auto* main = dynamic_cast<TMainForm*>(Application().MainForm.get()))
        main->ShowCompany();
}
static const bool hearsOfNewTitles = (RegisterExport("Kabuk", "SirketAdiDegisti", CompanyRenamed), true);

bool TMainForm::CloseQuery() { return TForm::CloseQuery() && module.CloseForms(*session); }

static QString ThisScreen() { return QString("%1x%2").arg(Screen().Width()).arg(Screen().Height()); }

// As he left it, on the same screen.
void TMainForm::DoShow()
{
    TForm::DoShow();
    const QStringList place = module.DesktopSetting(*session, WindowPlace).split(' ');
    // The setting reads like "100 50 1280 640 0 1920x1080", the fifth field being 1 for maximized.
    // An empty one splits into a single empty field, and the window stays centred, as it does on a
    // screen of another size.
    if (place.size() != 6 || place[5] != ThisScreen())
        return;
    Position = poDesigned;
    SetBounds(place[0].toInt(), place[1].toInt(), place[2].toInt(), place[3].toInt());
    if (place[4].toInt())
        SetWindowState(wsMaximized);
}

void TMainForm::DoHide()
{
    TForm::DoHide();
    try {
        module.SaveDesktopSetting(*session, WindowPlace,
            QString("%1 %2 %3 %4 %5 ")
                    .arg(Left())
                    .arg(Top())
                    .arg(Width())
                    .arg(Height())
                    .arg(WindowState() == wsMaximized)
                + ThisScreen());
    } catch (const std::exception& error) {  // a comfort: the window closes without it
        LogError("main window", QString::fromUtf8(error.what()));
    }
}

void TMainForm::Activate()
{
    TForm::Activate();
    OpenFormsChanged();
    // Then all that is unfinished was left, the document that has just closed too. The page of first steps is its own.
    const bool alone = std::ranges::none_of(Screen().Forms(), [this](const TForm* form) {
        return form != this && form->Visible() && !form->Modal() && form->Owner() != this;
    });
    // An empty `left` switches off the filter in ShowLeftWork, so the list is read afresh and may
    // grow. While other forms are open it is read only if something is shown, and then it can only
    // shrink.
    if (alone)
        left.clear();
    if (alone || !left.empty())
        ShowLeftWork();
}

// It speaks up when the program opens, and goes as it is done. What the user begins meanwhile is before him already.
void TMainForm::ShowLeftWork()
{
    constexpr int most = 6;
    // The amount is not part of the key, so an entry whose amount has changed still counts as the
    // same.
    const auto key = [](const TLeftWork& work) { return work.program + '\n' + work.number + '\n' + work.customer; };
    QSet<QString> before;
    for (const TLeftWork& work : left)
        before += key(work);
    left = module.LeftWork(*session);
    // With A and B shown before and B and C read now, only B stays.
    if (!before.isEmpty())
        std::erase_if(left, [&](const TLeftWork& work) { return !before.contains(key(work)); });
    Kalan->SetVisible(!left.empty());
    const int rows = int(left.size());
    Kalanlar->SetRowCount(rows + 1);
    for (int i = 0; i < rows; i++) {
        const TLeftWork& work = left[size_t(i)];
        Kalanlar->SetRows(i + 1, {work.program, work.number, work.customer, work.amount});
    }
    // The cursor keeps its row as far as the list allows. For an empty list the upper bound is 1,
    // because clamp must not get one below its lower bound.
    Kalanlar->MoveTo(0, std::clamp(Kalanlar->Row(), 1, std::max(rows, 1)));
    // Grows up to six entries: 2 entries give 4 row heights plus 16, and 10 give 8 plus 16, as 6
    // would.
    Kalan->SetHeight((std::min(rows, most) + 2) * Kalanlar->DefaultRowHeight() + 16);
}

void TMainForm::KalanAc(TComponent*)
{
    if (const int row = Kalanlar->Row(); row > 0 && size_t(row) <= left.size())
        std::function(left[size_t(row) - 1].open)();  // the list may be read again meanwhile
}

void TMainForm::ProgramLook(int col, int row, TCellLook& look)
{
    if (col == 1 && row > 0 && size_t(row) <= shown.size())
        look.icon = shown[size_t(row) - 1].program->icon;
}

// Names take what the other columns and the scroll bar leave.
void TMainForm::ListResize(TComponent* sender)
{
    auto& list = dynamic_cast<TStringGrid&>(*sender);
    const int name = &list == Programlar.get() ? 1 : 2;
    int room = list.Width() - TStringGrid::BarSize;
    for (int col = 0; col < list.ColCount(); col++)
        room -= col == name ? 0 : list.ColWidths(col);
    list.SetColWidths(name, std::max(200, room));
}

void TMainForm::AraChange(TComponent*)
{
    shown = search.Find(Ara->Text(), recent);
    // One row stays below the title even without a hit, for the advice: 0 hits make 2 rows, 5 make
    // 6.
    Programlar->SetRowCount(std::max(int(shown.size()), 1) + 1);
    if (shown.empty())
        Programlar->SetRows(
            1, {"", InLanguage("Böyle bir program yok. Başka bir sözcük deneyin; boş arama hepsini gösterir."), ""});
    for (size_t i = 0; i < shown.size(); i++) {
        const auto& [program, calledSo] = shown[i];
        const QString subject = subjects.value(NumberOf(*program));
        Programlar->SetRows(int(i) + 1,
            {subject.isEmpty() ? program->group : program->group + " / " + subject,
                calledSo.isEmpty() ? program->caption : program->caption + "  –  " + calledSo, NumberOf(*program)});
    }
    Programlar->MoveTo(0, 1);
}

// Up and down choose while the user types; Enter opens.
bool TMainForm::DialogKey(uint16_t key, unsigned shift)
{
    if (!shift && key == VK_F4) {
        Search();
        return true;
    }
    if (!shift && ActiveControl() == Ara && (key == VK_UP || key == VK_DOWN)) {
        Programlar->MoveTo(
            0, std::clamp(Programlar->Row() + (key == VK_DOWN ? 1 : -1), 1, std::max(int(shown.size()), 1)));
        return true;
    }
    if (!shift && key == VK_RETURN && (ActiveControl() == Ara || ActiveControl() == Programlar)) {
        ProgramAc(nullptr);
        return true;
    }
    if (shift == ssAlt && key == 'K' && Kalan->Visible()) {
        FocusControl(Kalanlar);
        return true;
    }
    if (!shift && key == VK_RETURN && ActiveControl() == Kalanlar) {
        KalanAc(nullptr);
        return true;
    }
    return TForm::DialogKey(key, shift);
}

void TMainForm::ProgramAc(TComponent*)
{
    const int row = Programlar->Row();
    if (row < 1 || size_t(row) > shown.size())
        return;
    // Refers to the element in `programs`, not in `shown`: Open may run AraChange, which replaces
    // `shown` while this reference is still in use.
    const TProgramInfo& program = *shown[size_t(row) - 1].program;
    Ara->SetText("");  // the next search starts afresh
    Open(program);
}

void TMainForm::Open(const TProgramInfo& program)
{
    constexpr qsizetype kept = 8;
    const QString number = NumberOf(program);
    // With "1/7 2/3 1/9", opening 1/9 gives "1/9 1/7 2/3"; a ninth number drops off the end. A
    // program that is first already changes nothing, so nothing is saved or searched.
    if (recent.value(0) != number) {
        recent.removeAll(number);
        recent.prepend(number);
        recent.resize(std::min(recent.size(), kept));
        module.SaveDesktopSetting(*session, Recent, recent.join(' '));
        AraChange(nullptr);
    }
    // The form from which the user came is used once and then forgotten. It may be gone or hidden
    // by now, hence both tests. It is shown before the program runs, or it would cover the new
    // form.
    if (const TRef<TForm> before = std::exchange(from, {}); before && before->Visible())
        before->Show();  // comes to the front, and stays behind the new form
    module.ProgramCalistir(*session, program.module, program.program);
}

void TMainForm::ProgramMenuClick(TComponent* item) { Open(programs.at(size_t(item->Tag))); }

void TMainForm::OpenFormsChanged()
{
    while (windows->Items().size() > arrangements)
        windows->Items().back()->Free();
    std::map<THandle, TForm*> open;  // in the order of their opening, so that a number stays with its window
    for (TForm* form : Screen().Forms())
        if (form != this && form->Visible() && !form->Modal())
            open.emplace(form->Handle(), form);
    for (const auto& [handle, form] : open) {
        // Counted from behind the fixed items: with 4 of those and 6 items in all, the next window
        // is number 3.
        const int number = int(windows->Items().size() - arrangements) + 1;
        windows
            ->Add(QString(number < 10 ? "&%1  %2" : "%1  %2").arg(number).arg(form->Caption()),
                Method(this, &TMainForm::PencereClick))
            ->Tag = intptr_t(handle);
    }
    windows->Enabled = !open.empty();
    Changed(TChange::Look);  // the menu bar shows it
}

void TMainForm::PencereClick(TComponent* item)
{
    for (TForm* form : Screen().Forms())
        if (intptr_t(form->Handle()) == item->Tag)
            return form->Show();
}

void TMainForm::Search()
{
    // If the search is called from this window itself, the form noted earlier stays.
    if (TForm* active = Screen().ActiveForm(); active != this)
        from = TRef<TForm>(active);
    Show();
    FocusControl(Ara);
    Ara->SelectAll();  // a search that was left open is written over
}

void TMainForm::ShowWindow(int number)
{
    // The menu is rebuilt first so that the numbers match the open windows. Number 1 is the item
    // right behind the fixed ones; a number beyond the last does nothing.
    OpenFormsChanged();
    if (number == 0)
        Search();
    else if (arrangements + size_t(number) <= windows->Items().size())
        windows->Items()[arrangements + size_t(number) - 1]->Click();
}

void TMainForm::ProgramChanged(int number, int program)
{
    Durum->SetPanel(1, program ? QString("%1/%2").arg(number).arg(program) : QString());
}

void TMainForm::CloseProgram()
{
    module.CloseActiveModulForm(*session);
    OpenFormsChanged();
}
