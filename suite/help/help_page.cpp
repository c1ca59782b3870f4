/*
 * Builds the help for a window and shows it. The text joins the guide's page for the program with
 * a description read from the live form: its fields, hints and menu keys. The help window keeps
 * the pages visited and turns clicks on links into other pages or programs. Beside an ordinary
 * window it stays open; over a modal one, or without a window, it is modal itself, and then a
 * chosen program is started only after it has closed.
 */
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/key_help.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/programs.h"
#include "module/ui/links/form_link.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/web_view.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "suite/help/guide.h"

namespace {
using THelpRows = std::vector<QStringList>;  // a name, and what it means

// A doubled ampersand is a real one, a single one marks the access key. The doubled ones are
// parked as \x01 while the others are removed: "R&&D &List" becomes "R&D List".
QString PlainCaption(QString caption)
{
    return caption.replace("&&", "\x01").remove('&').replace('\x01', '&').trimmed();
}

QString HelpSection(const QString& title, const THelpRows& rows)
{
    // No rows, no heading: a section whose controls all lacked a name disappears here.
    if (rows.empty())
        return {};
    QString html = "<h2>" + title.toHtmlEscaped() + "</h2><table>";
    for (const QStringList& row : rows)
        html += "<tr><td width='230'><b>" + row[0].toHtmlEscaped() + "</b></td><td>" + row[1].toHtmlEscaped()
            + "</td></tr>";
    return html + "</table>";
}

// Everything is collected in the constructor and kept as text, so the form is not needed
// afterwards.
class THelpPage {
public:
    explicit THelpPage(const TForm& form)
    {
        Describe(form, Msg(33751, "Fields and buttons"));
        if (form.Menu)
            NoteKeys(*form.Menu);
    }
    QString Fields() const
    {
        QString html;
        for (const auto& [title, rows] : sections)
            html += HelpSection(title, rows);
        return html;
    }
    THelpRows keys;  // of its menus
private:
    // Searches only the siblings of the field, and goes by the label's FocusControl, not by its
    // place on the form. Null when no label points to it.
    static const TLabel* LabelOf(const TControl& field)
    {
        for (const TControl* sibling : field.Parent()->Controls())
            if (const auto* label = dynamic_cast<const TLabel*>(sibling); label && label->FocusControl.get() == &field)
                return label;
        return nullptr;
    }

    // Its hint, and what the control itself tells about its values.
    static QString Meaning(const TControl& control, const TLabel* label)
    {
        // The control's own hint comes first; the label's stands in only when that is empty.
        QStringList parts{control.Hint().isEmpty() && label ? label->Hint() : control.Hint()};
        const auto* combo = dynamic_cast<const TComboBox*>(&control);
        const auto* group = dynamic_cast<const TRadioGroup*>(&control);
        const auto* text = dynamic_cast<const TTextControl*>(&control);
        // Lists are cut after twelve entries, which keeps a long combo box from filling the page.
        if (combo || group)
            parts += PlainCaption((combo ? combo->Items : group->Items).Lines().mid(0, 12).join(" · "));
        else if (text && text->ReadOnly())
            parts += Msg(33754, "Only shown");
        else if (text && text->MaxLength)
            parts += Msg(33755, "At most %1 characters").arg(text->MaxLength);
        // Without this, an empty hint would leave a dash in front. A hint "Code" with a limit of
        // 14 reads "Code — At most 14 characters".
        parts.removeAll("");
        return parts.join(" — ");
    }

    void Add(const QString& section, const QStringList& row)
    {
        // A vector searched by title, not a map, keeps the sections in the order of the form.
        // Containers with the same caption share one section.
        auto found = std::ranges::find(sections, section, &std::pair<QString, THelpRows>::first);
        THelpRows& rows = found == sections.end() ? sections.emplace_back(section, THelpRows()).second : found->second;
        // A field without a label has no name to list and is dropped, as are exact repeats.
        if (!row[0].isEmpty() && !std::ranges::count(rows, row))
            rows.push_back(row);
    }

    static std::vector<TWinControl*> InReadingOrder(const TWinControl& container)
    {
        std::vector<TWinControl*> controls = container.TabList();
        // Tab sheets are put in page order; everything else gets -1 and so comes before them. The
        // sort must be stable, or those equal keys would lose their tab order. An edit between
        // sheets 2 and 0 gives edit, 0, 2.
        std::ranges::stable_sort(controls, {}, [](const TWinControl* control) {
            const auto* page = dynamic_cast<const TTabSheet*>(control);
            return page ? page->PageIndex() : -1;
        });
        return controls;
    }

    // Walks the containers recursively and passes the current section down. Rows go to the
    // innermost titled sheet or group box.
    void Describe(const TWinControl& container, const QString& section)
    {
        if (container.PopupMenu())
            NoteKeys(*container.PopupMenu());
        for (const TWinControl* control : InReadingOrder(container)) {
            const auto* page = dynamic_cast<const TTabSheet*>(control);
            // A sheet is judged by its tab, so pages behind the one in front are described too.
            // Whatever is skipped here is skipped with all it contains.
            if (page ? !page->TabVisible() : !control->Visible())
                continue;
            const QString caption = PlainCaption(control->Caption());
            if (control->IsField()) {
                const TLabel* label = LabelOf(*control);
                Add(section, {label ? PlainCaption(label->Caption()) : QString(), Meaning(*control, label)});
            } else if (dynamic_cast<const TButton*>(control) || dynamic_cast<const TCheckBox*>(control)
                || dynamic_cast<const TRadioButton*>(control) || dynamic_cast<const TRadioGroup*>(control)) {
                // These carry their own caption, so no label is looked up.
                Add(section, {caption, Meaning(*control, nullptr)});
            } else {
                const bool titled = (page || dynamic_cast<const TGroupBox*>(control)) && !caption.isEmpty();
                Describe(*control, titled ? caption : section);
            }
        }
    }

    // Goes through submenus as well, even below items that have no shortcut themselves. The same
    // key with another caption is kept as a separate row.
    void NoteKeys(const TMenuItems& menu)
    {
        for (const TMenuItem* item : menu.Items()) {
            const QStringList row{item->ShortCut, PlainCaption(item->Caption)};
            if (item->Visible && !item->ShortCut.isEmpty() && !std::ranges::count(keys, row))
                keys.push_back(row);
            NoteKeys(*item);
        }
    }
    std::vector<std::pair<QString, THelpRows>> sections;
};

// A listed program gives its caption and numbers, like "Invoices (5/2)". Failing that the window's
// caption serves, and without a window the plain word for help.
QString HelpTitle(const TForm* form, int module, int program)
{
    for (const TProgramRow& row : ProgramTable())
        if (row.module == module && row.program == program)
            return QString("%1 (%2/%3)").arg(PlainCaption(InvoiceText(row.caption))).arg(module).arg(program);
    return form ? form->Caption() : Msg(33750, "Help");
}

QString HelpDocument(const QString& body)
{
    return "<html><head><meta charset='utf-8'><style>body, td, th {font-family: Inter, sans-serif; font-size: 13px;"
           " color: #1b2430} body {margin: 16px 24px; line-height: 1.5} h1 {font-size: 20px} h2 {font-size: 15px;"
           " color: #1f5fbf} td, th {padding: 2px 8px 2px 0; vertical-align: top; text-align: left} a {color: #1f5fbf}"
           " img {max-width: 100%; border: 1px solid #c8ccd2} hr {border: 0; border-top: 1px solid #c8ccd2}"
           " code {font-family: Inter, sans-serif; background: #eceef2; padding: 1px 5px; border-radius: 3px}"
           "</style></head><body>"
        + body + "</body></html>";
}

QString GuideLinks() { return "<h2>" + Msg(33756, "Pages of the guide") + "</h2>" + GuideContents(); }

// First the task, then the window with its fields.
QString HelpHtml(const TForm* form, int module, int program)
{
    // Empty when no page covers the program. The links to all pages then open the document;
    // otherwise they close it.
    const QString guide = GuidePageOf(module, program);
    const QString title = HelpTitle(form, module, program);
    QString html = (guide.isEmpty() ? GuideLinks() : GuideHtml(guide)) + "<hr><h1>" + title.toHtmlEscaped() + "</h1>";
    if (form) {
        const THelpPage page(*form);
        // The caption is added only if the title does not begin with it already, as it does
        // whenever HelpTitle fell back on it.
        if (!title.startsWith(form->Caption()))
            html += "<p>" + form->Caption().toHtmlEscaped() + "</p>";
        html += page.Fields() + HelpSection(Msg(33752, "Keys of this window"), page.keys);
    }
    return HelpDocument(html + HelpSection(Msg(33753, "Keys of all windows"), CommonKeys())
        + (guide.isEmpty() ? QString() : GuideLinks()));
}

// The window for help in all its forms. The last entry of pages is the one on view; Show adds to
// them and GeriClick takes away.
class TYardimFrm : public TForm {
public:
    explicit TYardimFrm(const QString& html, TComponent* owner = nullptr, int width = 860) : TForm(owner, "YardimFrm")
    {
        SetCaption(Msg(33750, "Help"));
        SetBounds({0, 0, width, 680});
        Position = poScreenCenter;
        Kapat->SetCaption(Msg(-9540, "&Close"));
        Geri->SetCaption(Msg(33758, "&Back"));
        Geri->SetEnabled(false);
        MakeCancelButton(*Kapat);
        Sayfa->OnBeforeNavigate2 = Method(this, &TYardimFrm::SayfaBeforeNavigate);
        Show(html);
        Sayfa->TabStop = true;  // so that End, Home and the page keys scroll it
        FocusControl(Sayfa);
    }
    Ctl<TKorWebBrowser> Sayfa{this, "Sayfa", {.align = alClient}};
    // Must be declared before the two buttons, which take it as their parent while the members are
    // initialised in this order.
    Ctl<TPanel> DugmePnl{this, "DugmePnl", {.align = alBottom}};
    Ctl<TButton> Geri{DugmePnl, "Geri", {.click = ON(GeriClick)}};
    Ctl<TButton> Kapat{DugmePnl, "Kapat", {.click = ON(KapatClick)}};
    // Each call is a step forward in the history, so the Back button becomes available from the
    // second page on. The using line below keeps the inherited Show() callable, which this
    // overload would otherwise hide.
    void Show(const QString& html)
    {
        pages += html;
        Geri->SetEnabled(pages.size() > 1);
        Sayfa->LoadFromString(html);
    }
    using TForm::Show;
    // Set only by ShowBeside; F1 has a window to return to only then.
    TRef<TForm> About;      // the window beside which it stands
    TKorFormLink Chosen;    // the program whose link has ended the modal help
    bool Searches = false;  // or the key that leads to the search has
protected:
    bool DialogKey(uint16_t key, unsigned shift) override
    {
        if (key == VK_LEFT && shift == ssAlt) {
            // The key counts as handled even on the first page, where there is nothing to go back
            // to.
            GeriClick(nullptr);
            return true;
        }
        if (key == VK_F1 && !shift && About) {  // back to typing, with the page in view
            About->Show();
            return true;
        }
        if (key != VK_F4 || shift || !Host)
            return TForm::DialogKey(key, shift);
        // While the help is modal the search cannot be started from here: the wish is noted, the
        // window ends, and ShowHelp passes the key on.
        if (Modal()) {
            Searches = true;
            ModalResult = mrOk;
        } else
            Host->KeyPressed(THostKey::Back, 0);
        return true;
    }
    void DoClose(TCloseAction& action) override
    {
        // A window that is not modal frees itself on closing. A modal one must survive it, because
        // ShowHelp still reads Chosen and Searches.
        if (!Modal())
            action = caFree;
        TForm::DoClose(action);
    }
    void WndProc(TMessage& message) override
    {
        // Posted by SayfaBeforeNavigate, with the module in WParam and the program in LParam.
        if (message.Msg == WM_USER)
            Guard([&] { OpenProgram({.ModulNo = int(message.WParam), .ProgramNo = int(message.LParam)}); });
        else
            TForm::WndProc(message);
    }
private:
    void KapatClick(TComponent*) { Close(); }
    void GeriClick(TComponent*)
    {
        if (pages.size() < 2)
            return;
        // The page on view is dropped and the one before it taken out as well, since Show appends
        // it again. From A, B, C this leaves A, B.
        pages.removeLast();
        Show(pages.takeLast());
    }
    void OpenProgram(const TKorFormLink& program)
    {
        // Beside a window the program opens at once; in the modal help it is left in Chosen for
        // ShowHelp.
        if (!Modal())
            return program.LinkExecute();
        Chosen = program;
        ModalResult = mrOk;
    }
    // Its links lead to other pages of the guide, to programs ("5/2") and nowhere else.
    void SayfaBeforeNavigate(TComponent*, const QString& target, bool& cancel)
    {
        // The browser never follows a link itself; new content comes only through Show.
        cancel = true;
        // "5/2" gives 5 and 2. A page link such as "yedek.md" gives 0 and 0, and is recognised by
        // its name before the first dot, which is tried first.
        const int module = target.section('/', 0, 0).toInt(), program = target.section('/', 1).toInt();
        if (const QString page = target.section('.', 0, 0); HasGuidePage(page))
            Show(HelpDocument(GuideHtml(page) + "<hr>" + GuideLinks()));
        else if (HasProgram(module, program))
            PostMessage(Handle(), WM_USER, module, program);  // once the page is done with the click
    }
    QStringList pages;  // the way to this one
};

constexpr int besideWidth = 470, titleHeight = 32;

// Its steps can be read while they are typed.
void ShowBeside(TForm& form, const QString& html)
{
    // The help belongs to the form, so each form has at most one. Asking again adds a page to it,
    // and Back leads to the earlier one.
    auto* help = dynamic_cast<TYardimFrm*>(form.FindComponent("YardimFrm"));
    if (help)
        help->Show(html);
    else {
        help = TForm::New<TYardimFrm>(html, &form, besideWidth);
        // The constructor asked for the centre of the screen; that has to be undone for the bounds
        // below to count.
        help->Position = poDesigned;
        // The title height is taken off twice, above and below: a screen of 1920 by 1080 puts the
        // help at x 1450, 1016 high.
        help->SetBounds(
            {Screen().Width() - besideWidth, titleHeight, besideWidth, Screen().Height() - 2 * titleHeight});
        help->About = TRef<TForm>(&form);
    }
    help->Show();
}

void ShowHelp(TForm* form, int module, int program)
{
    // A modal window would block a help beside it, so only other windows get one.
    if (form && !form->Modal())
        return ShowBeside(*form, HelpHtml(form, module, program));
    // The results are copied out so that the dialog's pointer goes out of scope before a program
    // is opened or the search key sent.
    const auto [chosen, searches] = [&] {
        const auto help = NewDialog<TYardimFrm>(HelpHtml(form, module, program));
        help->ShowModal();
        return std::pair(help->Chosen, help->Searches);
    }();
    if (searches)
        Host->KeyPressed(THostKey::Back, 0);
    else
        chosen.LinkExecute();
}

// After a company was founded: both windows fill the screen, and whoever closes a program is back at the steps.
void ShowFirstSteps(TForm& main)
{
    constexpr int gap = 8;
    ShowBeside(main, HelpDocument(GuideHtml("ilk-adimlar") + "<hr>" + GuideLinks()));
    // The main window takes what the help leaves free: 1920 - 470 - 8 gives a width of 1442.
    main.SetBounds({0, titleHeight, Screen().Width() - besideWidth - gap, Screen().Height() - 2 * titleHeight});
}

// Backups are a command of the machine's administrator: whoever looks for them here reads how it goes.
TForm* OpenBackupPage(TComponent& owner)
{
    // Owned by the caller but without About, so F1 has no special meaning in it.
    auto* form = TForm::New<TYardimFrm>(HelpDocument(GuideHtml("yedek") + "<hr>" + GuideLinks()), &owner);
    form->Show();
    return form;
}
const TPrograms backupProgram(990, {{1, 964, "Islemler_Mi", "Yedekleme__1__964", 33757, OpenBackupPage}});

// Only the side effect counts: the lambda runs during static initialisation and makes both
// functions known by name.
[[maybe_unused]] const bool helpRegistered = [] {
    RegisterExport<TShowKorvanHelp>("Yardim", "ShowKorvanHelp", ShowHelp);
    RegisterExport("Yardim", "IlkAdimlar", ShowFirstSteps);
    return true;
}();
}
