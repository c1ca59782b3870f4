// Opens every program of the menu as a user does and walks through all its fields: nothing may overlap, stick out, lack
// its text or lead nowhere.
#include "module/core/messages/catalogue.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/entry/main_data_module.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/controls/table_search.h"
#include "module/ui/gallery/gallery.h"
#include "module/ui/links/label_link.h"
#include "module/ui/links/link_actions.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/tool_bar.h"
#include "platform/ui/grid/grid_control.h"
#include "platform/ui/tests/form_check.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "suite/cards/card_form.h"
#include "suite/companies/new_company.h"
#include <QDirIterator>
#include <QScopedValueRollback>
#include <QSet>

// Drives the real forms with keys and clicks and gathers what is wrong as sentences in one list,
// so that a single run shows every fault it meets. main checks the program table first, then lets
// OpenAll work through that table twice, once for the demo login and once for a company created a
// moment before. OpenAll puts prepared answers in the place of questions and modal forms, runs
// each program and hands its form to WalkThrough. There the checks that only read the form come
// first, and those that press something come later, because they may close or destroy it.
static QStringList faults;
static bool tryingKeys = false;  // what is refused then is no fault

// Only a link that is switched on and not empty is judged, by its pair of module and program
// number.
static void EveryLinkHasItsProgram(TForm& form)
{
    for (int i = 0; i < form.ComponentCount(); i++)
        if (auto* label = dynamic_cast<TKorLabel*>(form.Components(i)); label && label->KorFormLinkEnabled())
            if (const TKorFormLink& link = label->KorFormLink();
                !link.EmptyLink() && !HasProgram(link.ModulNo, link.ProgramNo))
                faults.append(QString("%1.%2 leads to %3/%4, which is not there")
                                  .arg(form.Name(), label->Name())
                                  .arg(link.ModulNo)
                                  .arg(link.ProgramNo));
}

// Sentences that the program says in boxes and messages. One is the hint of a box, too, and is said before its report.
// A link to the program's records fills fields that its form has, and "attach a link" can list the records.
static void LinksReachTheRecord(const TProgramRow& program, const TForm& form)
{
    const TKorLinkAction action = TKorFormlinkFactory::GetLinkAction(program.module, program.program);
    // No field shows the number of a shift plan; the log reads the values of its link by itself.
    const bool found = action == ActIUCVardiyaPlani || action == ActBelgeBazindaLogRaporu;
    // The name is looked up among the components of the form, so renaming a component there also
    // breaks the link that fills it. A control without a name asks for no field.
    for (const TKorFormLinkControl& control : TKorFormlinkFactory::GetKorLink(action, {}).Controls)
        if (!found && !control.CtrlName.isEmpty() && !form.FindComponent(control.CtrlName))
            faults.append(QString("%1: a link looks for %2").arg(program.name, control.CtrlName));
    // The result is dropped, as only the search itself matters here. The columns stand in one
    // string parted by spaces, so "a b" becomes two names.
    if (const TLinkLookup* lookup = LookupOf(action))
        TTableSearch(lookup->table, QString(lookup->columns).split(' '), {lookup->condition, {}}).Find({}, 1);
}

static QSet<QString> SpokenTexts()
{
    // Catches the first literal message number between the name of the call and the next
    // semicolon, even across lines: RaiseWarning(Msg(120, x)) gives 120. A number held in a
    // variable is not seen, and Refuse and Stop also stand for longer names that begin with them.
    static const QRegularExpression spoken(
        R"(\b(?:ShowMessageDialog|RaiseWarning|Report|Refuse\w*|Stop\w*)\([^;]*?\bMsg\(\s*(\d+),)");
    QSet<QString> texts;
    for (QDirIterator file(SuiteFolder() + "..", {"*.h", "*.cpp"}, QDir::Files, QDirIterator::Subdirectories);
         file.hasNext();) {
        const QString name = file.next();
        QFile source(name);
        // The test is on the path, so folders that begin with "build" and folders called "tests"
        // stay out at any depth.
        if (name.contains("/build") || name.contains("/tests/") || !source.open(QIODevice::ReadOnly))
            continue;
        // The & signs are taken out because HintsExplain compares whole texts, letter for letter.
        for (const auto& use : spoken.globalMatch(QString::fromUtf8(source.readAll())))
            if (const int number = use.captured(1).toInt(); number != 5413)
                texts += InvoiceText(number).remove('&');
    }
    return texts;
}

// Three things must meet for a fault: the hint ends with a full stop, equals a spoken text exactly
// and differs from the control's own caption. A short hint without a full stop is therefore passed
// over.
static void HintsExplain(const TForm& form)
{
    // Static, so the sources are read once, at the first form, and the set serves all later forms
    // of both runs.
    static const QSet<QString> spoken = SpokenTexts();
    for (TWinControl* parent : form.TabOrderList())
        for (const TControl* control : parent->Controls())
            if (control->Hint().endsWith('.') && spoken.contains(control->Hint())
                && control->Hint() != QString(control->Caption()).remove('&'))
                faults.append(
                    form.Name() + '.' + control->Name() + " explains itself with a message: " + control->Hint());
}

static void EveryButtonHasAKey(const TForm& form)
{
    for (TWinControl* parent : form.TabOrderList())
        for (const TControl* control : parent->Controls()) {
            const auto* button = dynamic_cast<const TButton*>(control);
            const auto* tool = dynamic_cast<const TToolButton*>(control);
            // A TButton is reached when it is a tab stop, a tool button when it has a menu to drop
            // down. Everything that is neither counts as reached, so labels are not judged here.
            const bool reached = button ? button->TabStop : !tool || tool->DropdownMenu;  // F5 does what it begins with
            // What Tab does not reach is a fault only if it is visible and has a caption without
            // an access key. A button that shows just a picture passes.
            if (!reached && control->Visible() && !control->Caption().isEmpty() && !AccessKey(control->Caption()))
                faults.append(form.Name() + '.' + control->Name() + " is out of reach of the keyboard");
        }
}

// Who copies the official number of a document finds it by any range of numbers.
static void RangesTakeOfficialNumbers(TForm& form)
{
    static const QRegularExpression number("(Belge|Fatura|İrsaliye|Sipariş) (No|Numara)");
    for (TWinControl* each : form.TabOrderList()) {
        const auto* first = dynamic_cast<TTextControl*>(each);
        if (!first || first->MaxLength != 15 || !LabelOf(*first) || !LabelOf(*first)->Caption().contains(number))
            continue;
        // The other end of the range is found by its name: "No1" and "No" both lead to "No2". The
        // upper field itself looks for "No22", so a range is reported once, and a field without a
        // partner is no range.
        const QString name = first->Name(), second = (name.endsWith('1') ? name.chopped(1) : name) + '2';
        if (dynamic_cast<TTextControl*>(form.FindComponent(second)))
            faults.append(form.Name() + '.' + name + " cuts official numbers");
    }
}

// In January "28.12" is completed to the end of the year that has begun. Cards have days that count from then on.
static void DaysOfDocumentsAreConfirmed(TForm& form)
{
    // Anchored at both ends, so "Fatura Tarihi" fits but "Fatura Tarihi 1" does not. For the same
    // reason the & is removed from the caption before it is compared.
    static const QRegularExpression day(
        "^(Tarih|(Belge|Entegre|Fatura|Fiş|Giriş|İrsaliye|İşlem|Nakliye|Sevk) Tarihi)$");
    for (const TWinControl* each : form.TabOrderList()) {
        const auto* edit = dynamic_cast<const TCustomMaskEdit*>(each);
        // A masked edit is a date only if its mask says so; other controls count when they are a
        // TDateTimePicker.
        const bool isDate = edit ? edit->IsDateMask() : bool(dynamic_cast<const TDateTimePicker*>(each));
        const TKorLabel* label = LabelOf(*each);
        if (isDate && !each->DocumentDay && !each->Name().contains("__") && !dynamic_cast<TCardForm*>(&form) && label
            && QString(label->Caption()).remove('&').contains(day))
            faults.append(form.Name() + '.' + each->Name() + " takes a distant day without a question");
    }
}

// A click can close the form or take other pickers with it. The pickers are therefore collected
// first, and form and picker are tested again before each click.
static void OpenPickers(TForm& form)
{
    const TRef<TForm> alive(&form);
    std::vector<TRef<TRehberBtn>> pickers;
    for (int i = 0; i < form.ComponentCount(); i++)
        if (auto* picker = dynamic_cast<TRehberBtn*>(form.Components(i));
            picker && picker->Showing() && picker->Usable())
            pickers.emplace_back(picker);
    for (const TRef<TRehberBtn>& picker : pickers)
        if (alive && form.Visible() && picker) {
            form.Guard([&] { form.Click(*picker); });
            ProcessMessages();
        }
}

// Hears in the place of a form's own handlers what is left, and what is pressed or shown while something is still open.
class TWayOut : public TComponent {
public:
    // The watcher has no owner, so whoever creates it must free it, after GiveBack as long as the
    // form lives; otherwise the form's events would point to an object that is gone.
    explicit TWayOut(TForm& watched) : TComponent(nullptr), form(watched)
    {
        for (int i = 0; i < form.ComponentCount(); i++) {
            if (auto* field = dynamic_cast<TWinControl*>(form.Components(i)))
                Take(field->OnExit, Method(this, &TWayOut::Exit));
            if (auto* pages = dynamic_cast<TPageControl*>(form.Components(i)))
                Take(pages->OnChanging, Method(this, &TWayOut::Changing));
            if (auto* speed = dynamic_cast<TSpeedButton*>(form.Components(i)); speed && speed->OfField)
                continue;
            if (auto* tool = dynamic_cast<TToolButton*>(form.Components(i)); tool && tool->OfField)
                continue;
            auto* control = dynamic_cast<TControl*>(form.Components(i));
            // The control is null for a component that is none; the casts then give null as well,
            // and nothing is taken.
            if (dynamic_cast<TButton*>(control) || dynamic_cast<TSpeedButton*>(control)
                || dynamic_cast<TToolButton*>(control))
                Take(control->OnClick, Method(this, &TWayOut::Done));
        }
    }
    // The field and the way are set before the work because the handlers read them while it runs.
    // Messages are worked off here too, so that a click that was only posted still belongs to this
    // try.
    void Try(const char* how, TWinControl* from, const std::function<void()>& work)  // null: from an open cell
    {
        field = from;
        way = how;
        left = false;
        form.Guard(work);
        ProcessMessages();
    }
    void GiveBack()
    {
        for (const auto& restore : kept)
            restore();
    }
private:
    // Keeps a reference to the event and a copy of its former handler. The restoring step may
    // therefore run only while the component still exists.
    template <class E> void Take(E& event, const E& own)
    {
        kept.push_back([&event, before = event] { event = before; });
        event = own;
    }
    // Once the field was left, this stays true until the next try; the exit of another control
    // does not count.
    void Exit(TComponent* sender) { left = left || sender == field; }
    // Another page counts as an action like a click. It is then refused, so that the field remains
    // on the page that shows for the tries that follow.
    void Changing(TComponent* page, bool& allowed)
    {
        Done(page);
        allowed = false;
    }
    // For a field, the order of events decides: Exit and then Done is right, Done while left is
    // still false is a fault. For a cell there is no exit to hear, so the form must have no open
    // CellKey any more.
    void Done(TComponent* sender)
    {
        if (field ? !left : bool(form.CellKey))
            faults.append(form.Name() + '.' + sender->Name() + " comes by " + way + " before "
                + (field ? field->Name() : "the cell") + " was left");
    }
    TForm& form;
    std::vector<std::function<void()>> kept;
    TRef<TWinControl> field;
    QString way;
    bool left = false;
};

// F5, Enter on the button that confirms, a click on any button and another page: what stands in the open field comes
// first.
static void WhatIsTypedComesFirst(TForm& form)
{
    const TRef<TForm> alive(&form);
    const auto order = form.TabOrderList();
    // Takes the first edit that a user can really type into and that the form itself owns, which
    // leaves out edits owned by another component.
    const auto typed = std::ranges::find_if(order, [](TWinControl* each) {
        const auto* edit = dynamic_cast<TCustomEdit*>(each);
        return edit && !edit->ReadOnly() && edit->TabStop && edit->CanFocus() && edit->Owner() == edit->Form();
    });
    // Without such a field the grids further down are not tried either.
    if (typed == order.end())
        return;
    const TRef<TWinControl> field(*typed);
    // The plain pointers in order may dangle after the first key, so from here on only these
    // references are used.
    const std::vector<TRef<TWinControl>> controls(order.begin(), order.end());
    std::vector<TRef<TControl>> buttons;
    for (int i = 0; i < form.ComponentCount(); i++)
        if (auto* control = dynamic_cast<TControl*>(form.Components(i)); control && control->Showing()
            && control->Usable()
            && (dynamic_cast<TButton*>(control) || dynamic_cast<TSpeedButton*>(control)
                || dynamic_cast<TToolButton*>(control)))
            buttons.emplace_back(control);
    // The Question answer in OpenAll reads this flag and lets errors pass meanwhile. The former
    // value comes back however the function is left.
    const QScopedValueRollback trying(tryingKeys, true);
    auto* watch = new TWayOut(form);
    // Each try begins with the focus back in the field, since the one before may have moved it,
    // and is dropped if the form or the field is gone.
    const auto from = [&](const char* way, const std::function<void()>& work) {
        if (alive && form.Visible() && field && field->CanFocus()) {
            form.Guard([&] { form.FocusControl(field); });
            watch->Try(way, field, work);
        }
    };
    from("F5", [&] { form.Key(VK_F5); });
    from("Ctrl+Tab", [&] { form.Key(VK_TAB, ssCtrl); });
    for (const TRef<TControl>& button : buttons)
        from("a click", [&] {
            // Pickers are left to OpenPickers, which clicks them after the form has its own
            // handlers back.
            if (button && !dynamic_cast<TRehberBtn*>(button.get()))
                form.Click(*button);
        });
    for (const TRef<TWinControl>& control : controls)
        if (auto* grid = alive ? dynamic_cast<TGridControl*>(control.get()) : nullptr;
            grid && grid->CanFocus() && grid->Editable)
            for (int i = 0; i < grid->View().ColCount(); i++)
                if (TGridCol& column = grid->View().Cols(i); column.Visible && column.Editable) {
                    bool open = false;
                    form.Guard([&] { open = grid->SetFocus() && grid->FocusRow(0) && grid->BeginEdit(&column); });
                    if (open)
                        watch->Try("F5", nullptr, [&] { form.Key(VK_F5); });
                    // One column for each grid is enough: the first that is visible and editable,
                    // even if its cell could not be opened.
                    break;
                }
    // Giving back writes into the form's components, so it is done only if the form still exists.
    // The watcher is freed in both cases.
    if (alive)
        watch->GiveBack();
    watch->Free();
}

static void WalkThrough(TForm& form)
{
    faults += FormFaults(form);
    EveryLinkHasItsProgram(form);
    HintsExplain(form);
    EveryButtonHasAKey(form);
    RangesTakeOfficialNumbers(form);
    DaysOfDocumentsAreConfirmed(form);
    const TRef<TForm> alive(&form);
    // A modal form is walked from inside the Form answer in OpenAll, which closes it afterwards.
    // It gets only the reading checks and the Tab keys.
    if (!form.Modal())
        WhatIsTypedComesFirst(form);
    if (alive && form.Visible() && !form.Modal())
        OpenPickers(form);
    if (!alive || !form.Visible())
        return;
    const size_t stops = form.TabOrderList().size();
    // One Tab more than the list has entries, so that the focus also goes past the last one: 5
    // entries take 6 keys.
    for (size_t i = 0; alive && form.Visible() && i <= stops; i++) {
        form.Guard([&] { form.Key(VK_TAB); });
        ProcessMessages();
    }
    if (alive && form.Visible() && !form.Modal()) {
        TButton* leave = nullptr;
        for (int i = 0; i < form.ComponentCount() && !leave; i++)
            if (auto* button = dynamic_cast<TButton*>(form.Components(i));
                button && button->Cancel && button->Visible())
                leave = button;
        form.Guard([&] { leave ? leave->Click() : form.Close(); });
        ProcessMessages();
        // A form that stays open after its cancel button is reported and then closed directly, as
        // the next program would otherwise find it as the active form.
        if (leave && alive && form.Visible())
            faults += form.Name() + '.' + leave->Name() + " leaves the form open";
        if (alive && form.Visible())
            form.Guard([&] { form.Close(); });
    }
    ProcessMessages();
}

static void EveryProgramHasItsOwnNumberAndAMenu()
{
    QSet<QString> numbers;
    for (const TProgramRow& row : ProgramTable()) {
        // Module 3 with program 12 gives "__3__12", and the name of the row must end with exactly
        // that.
        const QString number = QString("__%1__%2").arg(row.module).arg(row.program);
        if (numbers.contains(number) || !QString(row.name).endsWith(number))
            faults.append(QString(row.name) + ": its number is taken, or is not the one in its name");
        numbers.insert(number);
        // A group that is missing from the menus is as wrong as one that is there twice.
        if (std::ranges::count(MenuGroups(), QString(row.group), &TMenuGroup::name) != 1)
            faults.append(QString(row.name) + ": its menu is not registered once");
    }
}

static void OpenAll(const db::TestDatabase& database, const TLoginRequest& user)
{
    const db::TestCase nothingStays(database);
    const auto session = LogIn(user, database.login());
    const SessionScope inForce(session.get());
    // Set by the Form answer below. A program that showed only a modal form has closed it by the
    // time Run returns, and must not count as one that opened nothing.
    bool wasModal = false;
    const TPreparedAnswers answers({.Form =
                                        [&](TForm& form) {
                                            wasModal = true;
                                            WalkThrough(form);
                                            form.Close();
                                            return true;
                                        },
        .Question =
            [](const QString& text, int kind) {
                // Only errors are faults, and only while no keys are being tried; other messages
                // are simply confirmed.
                if (kind == mkError && !tryingKeys)
                    faults.append(text);
                // A program may ask before it opens.
                return kind != mkYesNo ? int(mrOk) : Screen().ActiveForm() ? int(mrNo) : int(mrYes);
            },
        .Dialog = [](TCommonDialog&) { return int(mrCancel); }});

    // The archive of deleted documents opens only where it is switched on.
    Database().run("insert into silinenkayitlarparam values (1, 'E', 'H') on conflict do nothing");
    // A row that is already there stays as it is.
    Database().run("insert into silinenkayitlar_belgetipi values (1, 1, 'E', 365, 'E') on conflict do nothing");
    auto& module = TFaturaMainForm::Of(*session);
    for (const TProgramRow& program : ProgramTable()) {
        wasModal = false;
        CHECK(module.Run(program.module, program.program));
        ProcessMessages();
        if (TForm* form = Screen().ActiveForm()) {
            // Must come before WalkThrough, after which the form may no longer exist.
            LinksReachTheRecord(program, *form);
            WalkThrough(*form);
        } else if (!wasModal)  // a job that runs under a small window has ended by now
            std::printf("%s opens no form\n", program.name), failures++;
    }
    // The name of the database tells the two runs apart. Each fault also raises the count that
    // main returns.
    for (const QString& fault : faults)
        std::printf("%s: %s\n", qPrintable(session->State().DatabaseName), qPrintable(fault)), failures++;
    // Emptied so that the second run does not print and count the faults of the first again.
    faults.clear();
    // Freed here, while the session and the prepared answers are still in force.
    module.Free();
}

int main()
{
    OfferGallery();
    // Needs no database. What it finds waits in the list until the first OpenAll prints it.
    EveryProgramHasItsOwnNumberAndAMenu();
    const db::TestDatabase database;
    OpenAll(database, {.user = "demo", .password = "demo"});

    const TNewCompany newcomer{.ShortName = "YENI",
        .Title = "Yeni A.Ş.",
        .TaxNumber = "1234567890",
        .TaxOffice = "Konak",
        .Address = "Gül Sokak",
        .District = "Konak",
        .City = "İzmir",
        .User = "ilk",
        .Password = "parola"};
    // The company and its user must exist before the second run can log in with them.
    CreateCompany(newcomer, database.login());
    OpenAll(database, {.user = newcomer.User, .password = newcomer.Password, .company = newcomer.ShortName});
    // Zero, and so success for the caller, only if nothing was counted.
    return failures;
}
