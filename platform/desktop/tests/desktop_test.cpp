// Real widgets, driven by events as a user makes them, over forms of this layer.
#include "platform/desktop/desktop.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/web_view.h"
#include "platform/ui/dropped_files.h"
#include "platform/ui/form.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "platform/ui/grid/string_grid.h"
#include <QAccessible>
#include <QApplication>
#include <QCalendarWidget>
#include <QContextMenuEvent>
#include <QImage>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QLabel>
#include <QMimeData>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTimer>
#include <unistd.h>

namespace {

// Sends mouse, key, drop and menu events to the Qt widgets behind real forms and checks what the
// forms then hold, show and report. Handlers of the test forms leave short marks in the shared
// list heard, which Heard() hands out and empties, so a check sees what came since the last call.
// Open, Press, Type and Click let waiting events run before they return. Anything with a loop of
// its own, such as a box, a modal form or a menu, blocks its caller, so the user's part is put on
// a timer beforehand. The tests run one after another in a single process and share the clipboard,
// heard and boxText.
QStringList heard;

// The form most tests share: Kod is the first field, Rehber a speed button beside it, and Sayfa
// has two pages with one field each. Its handlers turn events into marks: "+Kod" on entering,
// "-Kod" on leaving, "!Tamam" for a click, "~text" for a change.
class TTestForm : public TForm {
public:
    explicit TTestForm(TComponent* owner = nullptr) : TForm(owner, "TestForm")
    {
        SetBounds(0, 0, 500, 320);
        Position = poDesigned;
    }
    // clang-format off
    Ctl<TEdit> Kod{this, "Kod", {.at = {10, 10, 120, 24}, .enter = ON(Enter), .exit = ON(Exit)}};
    // Of the fields here, Isim alone reports changes, so typing into it adds a "~" mark for what
    // it holds; tests that compare marks exactly call Heard() first to drop these.
    Ctl<TEdit> Isim{this, "Isim", {.at = {10, 40, 220, 24}, .enter = ON(Enter), .exit = ON(Exit),
        .change = ON(Change)}};
    Ctl<TSpeedButton> Rehber{this, "Rehber", {.at = {134, 10, 24, 24}, .click = ON(Click_)}};
    Ctl<TButton> Tamam{this, "Tamam", {.at = {10, 280, 90, 28}, .click = ON(Click_)}};
    Ctl<TPageControl> Sayfa{this, "Sayfa", {.at = {10, 70, 400, 200}}};
    Ctl<TTabSheet> Bir{Sayfa, "Bir", {.text = "Bir", .at = {0, 28, 400, 172}}};
    Ctl<TEdit> Miktar{Bir, "Miktar", {.at = {10, 10, 100, 24}}};
    Ctl<TTabSheet> Iki{Sayfa, "Iki", {.text = "İki", .at = {0, 28, 400, 172}}};
    Ctl<TEdit> Fiyat{Iki, "Fiyat", {.at = {10, 10, 100, 24}, .enter = ON(Enter)}};
    // clang-format on
    bool mayClose = true, asks = false;
    // What a click on Rehber or Tamam does beyond its mark; while it is empty, the click is only
    // noted.
    std::function<void()> onClick;

    bool CloseQuery() override
    {
        // Noted also when the answer is no, so a refused close can be told from one that was not
        // asked about.
        heard << "close?";
        return mayClose;
    }
    void Enter(TComponent* sender) { heard << "+" + sender->Name(); }
    void Exit(TComponent* sender)
    {
        heard << "-" + sender->Name();
        // Opens a box in the middle of a change of focus, before the next control is entered.
        if (asks)
            AskUser("Kod boş kalsın mı?", mkYesNo);
    }
    void Over(TComponent*, TComponent*, int, int, bool& accept) { accept = true; }
    // The source stands first: dragging Isim onto Kod leaves "Isim>Kod".
    void Drop(TComponent* target, TComponent* source, int, int) { heard << source->Name() + ">" + target->Name(); }
    void Files(const QStringList& files) { heard << files; }
    void Change(TComponent* sender) { heard << "~" + static_cast<TEdit*>(sender)->Text(); }
    void Click_(TComponent* sender)
    {
        heard << "!" + sender->Name();
        if (onClick)
            onClick();
    }
    void KeyDown(uint16_t& key, unsigned shift) override
    {
        if (key == VK_F1)
            heard << "F1";
        // The key goes on to the base class after it is noted, so the form's normal key handling
        // still runs.
        TForm::KeyDown(key, shift);
    }
};

// Empties the list as it reads it. Two calls in one condition therefore see different marks, and
// their order matters.
QString Heard() { return std::exchange(heard, {}).join(' '); }

void Turn()  // everything that is waiting
{
    // Handling one event may post another, so a single pass could leave work behind; five passes
    // let such chains run out.
    for (int i = 0; i < 5; i++)
        QApplication::processEvents();
}

void Open(TForm& form)
{
    form.Show();
    // Waits until some widget has the focus, for at least two seconds (400 times 5 ms) before
    // giving up. Giving up is no failure here; the checks that follow then find no focus.
    for (int i = 0; i < 400 && !QApplication::focusWidget(); i++) {  // a real screen takes its time
        Turn();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    Turn();
}

// Sends a key to where a user's key would land: to an open popup, or the widget focused inside it,
// before the focus of the application. Without a target it fails the check and sends nothing.
void Press(int key, const QString& text = {}, Qt::KeyboardModifiers with = Qt::NoModifier)
{
    QWidget* const popup = QApplication::activePopupWidget();
    QWidget* to = !popup ? QApplication::focusWidget() : popup->focusWidget() ? popup->focusWidget() : popup;
    CHECK(to);
    if (!to)
        return;
    QKeyEvent down(QEvent::KeyPress, key, with, text), up(QEvent::KeyRelease, key, with, text);
    // The press may destroy its own widget, for instance by closing a popup; the release is then
    // left out.
    const QPointer<QWidget> alive(to);
    QApplication::sendEvent(to, &down);
    if (alive)
        QApplication::sendEvent(to, &up);
    Turn();
}

void Type(const QString& text)
{
    // For ASCII letters the key code is the capital's, 'a' giving 65. Others, such as 'ğ', come
    // with key 0 and their text alone, so a field has to go by the text.
    for (QChar letter : text)
        Press(letter.unicode() < 128 ? letter.toUpper().unicode() : 0, letter);
}

void Click(QWidget* widget, QPoint at = {8, 8})
{
    // A handler of the press can delete the widget, so this is looked at again before the release.
    const QPointer<QWidget> alive(widget);
    for (auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease})
        if (alive) {
            // Qt reports the buttons still held after the event: the left one for a press, none
            // for a release.
            QMouseEvent event(type, at, widget->mapToGlobal(QPointF(at)), Qt::LeftButton,
                type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
            QApplication::sendEvent(widget, &event);
        }
    Turn();
}

// The label texts of the last box that Answer dealt with; emptied when a new answer is prepared.
QString boxText;
// Presses a button of the next box that opens, from inside its own loop.
void Answer(const QString& caption)
{
    boxText.clear();
    // To be called before the box opens, as opening it blocks the caller. The timer fires in
    // whatever loop runs next, and while no modal window is there it sets itself again.
    QTimer::singleShot(0, qApp, [caption] {
        QWidget* box = QApplication::activeModalWidget();
        if (!box)
            return Answer(caption);
        // Read before the click, since the click ends the box.
        for (auto* label : box->findChildren<QLabel*>())
            boxText += label->text();
        // The '&' that marks a shortcut letter is taken out, so callers give the caption as it is
        // seen.
        for (auto* button : box->findChildren<QPushButton*>())
            if (button->text().remove('&') == caption)
                return button->click();
    });
}

void KeysAndMouse()
{
    auto* form = TForm::New<TTestForm>();
    Open(*form);
    CHECK(QApplication::focusWidget() == WidgetOf(form->Kod));
    form->Isim->Tag = 958;  // as test tools find it, read it and write into it
    // The accessible name is the control's name and its Tag, "Isim_958". A text written this way
    // must reach the control itself and not just the widget.
    QAccessibleInterface* field = QAccessible::queryAccessibleInterface(WidgetOf(form->Isim));
    field->setText(QAccessible::Value, "Ayşe");
    CHECK(field->text(QAccessible::Name) == "Isim_958" && field->text(QAccessible::Value) == "Ayşe"
        && form->Isim->Text() == "Ayşe");
    form->Isim->SetText(QString());
    Heard();
    Type("ığş");
    Press(Qt::Key_Tab);
    // Kod has no change handler, so its three letters leave no mark and just the move to Isim is
    // heard.
    CHECK(form->Kod->Text() == "ığş" && Heard() == "-Kod +Isim");
    Type("Yıldız");
    CHECK(form->Isim->Text() == "Yıldız");
    // A letter composed by an input method comes as a commit, without a key press.
    QInputMethodEvent composed;
    composed.setCommitString("â");
    QApplication::sendEvent(QApplication::focusWidget(), &composed);
    // Backspace takes the "â" away again, and Shift+Left selects the "z". Pasting "ız AŞ" over it
    // turns "Yıldız" into "Yıldı" + "ız AŞ", and one undo brings the "z" back.
    Press(Qt::Key_Backspace);
    Press(Qt::Key_Left, {}, Qt::ShiftModifier);
    TClipboard::SetAsText("ız AŞ");
    Press(Qt::Key_V, "\x16", Qt::ControlModifier);
    CHECK(form->Isim->Text() == "Yıldıız AŞ");
    Press(Qt::Key_Z, "\x1a", Qt::ControlModifier);
    CHECK(form->Isim->Text() == "Yıldız");

    Heard();
    Click(WidgetOf(form->Rehber));  // takes no focus, but comes after what was typed
    // The field is left before the click is handled and entered again after it, so its exit
    // handler has seen the typed text by then, although the focus ends where it was.
    CHECK(Heard() == "-Isim !Rehber +Isim" && form->ActiveControl() == form->Isim);
    // With OfField set, the click brings neither exit nor enter for the field it belongs to.
    form->Rehber->OfField = true;
    Click(WidgetOf(form->Rehber));  // a picker works with it: nothing is left
    CHECK(Heard() == "!Rehber" && form->ActiveControl() == form->Isim);
    Click(WidgetOf(form->Kod));
    CHECK(Heard() == "-Isim +Kod" && QApplication::focusWidget() == WidgetOf(form->Kod));
    CHECK(form->Kod->SelText() == "ığş");  // what is typed next takes its place
    // The field has the focus by now, so this click sets the cursor and drops the selection that
    // the first one made.
    Click(WidgetOf(form->Kod));
    CHECK(form->Kod->SelLength() == 0);
    // With KeyPreview the form's KeyDown hears the key although Kod has the focus.
    form->KeyPreview = true;
    Press(Qt::Key_F1);
    CHECK(Heard() == "F1");
    // Kod has the focus at this point. It must move on, and the form and Qt must agree on where it
    // went.
    form->Kod->SetEnabled(false);
    Turn();
    CHECK(form->ActiveControl() != form->Kod && QApplication::focusWidget() == WidgetOf(form->ActiveControl()));

    form->Isim->Rare().DragAutomatic = true;
    form->Kod->SetEnabled(true);
    form->Kod->Rare().OnDragOver = Method(form, &TTestForm::Over);
    form->Kod->Rare().OnDragDrop = Method(form, &TTestForm::Drop);
    Turn();
    Heard();
    QWidget* from = WidgetOf(form->Isim);
    // The move ends 15 pixels above Isim. Isim stands at y 40, so that is y 25 of the form, within
    // Kod, which covers 10 to 34. The events still go to Isim, as a widget keeps the mouse while a
    // button is held.
    for (auto [type, y] : {std::pair(QEvent::MouseButtonPress, 5), std::pair(QEvent::MouseMove, -15),
             std::pair(QEvent::MouseButtonRelease, -15)}) {
        QMouseEvent event(
            type, QPoint(20, y), from->mapToGlobal(QPointF(20, y)), Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(from, &event);
    }
    // Just the end is compared, because the press may first leave marks of the focus.
    CHECK(Heard().endsWith("Isim>Kod"));
    form->Free();
}

// What a field holds when the cursor comes is typed over, also after a click into it; the next click goes into the
// text.
void FirstClicks()
{
    auto* form = TForm::New<TTestForm>();
    // Puts a control to the right of the form's fields; the form owns it, so freeing the form is
    // enough.
    const auto add = [&](auto* field, int y) {
        field->SetBounds(250, y, 120, 24);
        field->SetParent(form);
        return field;
    };
    auto* secret = add(new TEdit(form, "Sifre"), 10);
    secret->SetPasswordChar('*');
    auto* combo = add(new TComboBox(form, "Tip"), 40);
    auto* day = add(new TDateTimePicker(form, "Gun"), 70);
    Open(*form);
    for (TTextControl* field : {static_cast<TTextControl*>(form->Isim), static_cast<TTextControl*>(secret),
             static_cast<TTextControl*>(combo)}) {
        field->SetText("1250");
        field->SetFocus();
        // Clicks the given number of times, types "5" and returns the text. A lone "5" means that
        // the old text was selected; a longer text means that the cursor stood in it.
        const auto typed = [&](int clicks) {
            for (int i = 0; i < clicks; i++)
                Click(WidgetOf(field));
            Type("5");
            return field->Text();
        };
        CHECK(typed(1) == "5");  // came by key
        field->SelectAll();      // a program wants it to be typed over
        // The first call types over the selection and leaves "5". In the second the click goes
        // into the text, giving "55", hence the size of 2; the two calls must run in this order.
        CHECK(typed(1) == "5" && typed(1).size() == 2);
        field->SelectAll();
        // The first click leaves the selection alone and the second one sets the cursor, so "55"
        // grows to three characters.
        CHECK(typed(2).size() == 3);
        // The focus has to be elsewhere for the next click to count as an arrival.
        form->Kod->SetFocus();
        CHECK(typed(1) == "5");  // came by the click itself
    }
    // A point within the year of the date field, so a click that goes into the text picks the
    // year.
    const QPoint atYear(58, 8);
    const struct {
        bool byKey;
        int clicks;
        const char* typed;
        // Each case starts at 30.04.2027. After one click the whole date is typed, with or without
        // dots; the 31 comes while the month is still April and must last until the 12 is typed.
        // After two clicks the year is chosen, so "2025" gives 30.04.2025.
        QDate result;
    } cases[] = {{false, 1, "31.12.2026", {2026, 12, 31}}, {true, 1, "31122026", {2026, 12, 31}},
        {true, 2, "2025", {2025, 4, 30}}, {false, 2, "2025", {2025, 4, 30}}};
    for (const auto& c : cases) {
        // Leaves the date field, so each case enters it anew.
        form->Kod->SetFocus();
        day->SetDate({2027, 4, 30});
        if (c.byKey)
            day->SetFocus();
        for (int i = 0; i < c.clicks; i++)
            Click(WidgetOf(day), atYear);
        Type(c.typed);
        CHECK(day->Date() == c.result);
    }
    form->Free();
}

// Whether the files may be dropped there; then they are.
bool DropFile(TControl& on, const QPoint& at = {5, 5})
{
    // The events just point to this data, so it has to outlive them; sendEvent returns after they
    // are handled.
    QMimeData data;
    data.setUrls({QUrl::fromLocalFile("/tmp/fatura.pdf")});
    QWidget* widget = WidgetOf(&on);
    QDragEnterEvent enter(at, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(widget, &enter);
    QDragMoveEvent move(at, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(widget, &move);
    QDropEvent drop(at, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    // As in a real drag, the drop follows only where the last move was accepted. The result is the
    // answer to that move.
    if (move.isAccepted())
        QApplication::sendEvent(widget, &drop);
    Turn();
    return move.isAccepted();
}

// Files belong to who takes them, and are never text for a field.
void DroppedFiles()
{
    struct TFilePanel : TPanel {
        using TPanel::TPanel;
        void WndProc(TMessage& message) override
        {
            // Says yes to WM_DROPFILES whatever it carries, but leaves a mark only if LParam is
            // set, so a bare question is not taken for a drop. Other messages get the result 0.
            message.Result = message.Msg == WM_DROPFILES;
            if (message.Result && message.LParam)
                heard << "panel";
        }
    };
    auto* form = TForm::New<TTestForm>();
    auto* panel = new TFilePanel(form, "Belgeler");
    panel->SetBounds(260, 10, 100, 50);
    panel->SetParent(form);
    auto* inside = new TEdit(form, "Aciklama");
    inside->SetBounds(5, 5, 50, 24);
    inside->SetParent(panel);
    Open(*form);
    Heard();
    // Nobody on the way up from Kod takes files yet, so it refuses them. The field inside the
    // panel accepts them on behalf of its parent.
    CHECK(!DropFile(*form->Kod) && DropFile(*inside) && Heard() == "panel");
    form->OnDropFiles = Method(form, &TTestForm::Files);
    CHECK(DropFile(*form->Kod) && Heard() == "/tmp/fatura.pdf" && DropFile(*panel) && Heard() == "panel");
    CHECK(form->Kod->Text().isEmpty() && inside->Text().isEmpty());
    form->Free();
}

void Pages()
{
    auto* form = TForm::New<TTestForm>();
    Open(*form);
    CHECK(WidgetOf(form->Miktar) && !WidgetOf(form->Fiyat));  // made when its page opens
    Heard();
    // The point lies on the second tab. The change of page must make Fiyat's widget, show it and
    // give it the focus.
    Click(WidgetOf(form->Sayfa), {60, 10});
    CHECK(form->Sayfa->ActivePage() == form->Iki && WidgetOf(form->Fiyat) && WidgetOf(form->Fiyat)->isVisible()
        && !WidgetOf(form->Miktar)->isVisible());
    CHECK(form->ActiveControl() == form->Fiyat && QApplication::focusWidget() == WidgetOf(form->Fiyat));
    // Hiding the tab of the open page leads back to the other page; the widget of Fiyat stays but
    // is no longer visible.
    form->Iki->SetTabVisible(false);
    Turn();
    CHECK(form->Sayfa->ActivePage() == form->Bir && !WidgetOf(form->Fiyat)->isVisible());

    // A control that joins an open page gets its widget without the page being opened again, at
    // the bounds it was given before it had a parent.
    auto* late = new TEdit(form, "Sonradan");
    late->SetBounds(120, 10, 80, 24);
    late->SetParent(form->Bir);
    Turn();
    CHECK(WidgetOf(late) && WidgetOf(late)->isVisible() && WidgetOf(late)->geometry() == QRect(120, 10, 80, 24));
    late->Hide();
    Turn();
    late->Show();
    late->SetFocus();  // shown and focused in one handler
    Turn();
    CHECK(QApplication::focusWidget() == WidgetOf(late));
    // A control hidden from the start has no widget until it is shown, yet SetFocus right after
    // Show must still reach it.
    auto* hidden = new TEdit(form, "Gizli");
    hidden->SetBounds(210, 10, 80, 24);
    hidden->SetVisible(false);
    hidden->SetParent(form->Bir);
    Turn();
    CHECK(!WidgetOf(hidden));
    hidden->Show();
    hidden->SetFocus();
    Turn();
    CHECK(WidgetOf(hidden) && QApplication::focusWidget() == WidgetOf(hidden));
    // The focused field goes first, then the others of this page. The focus must end on a control
    // that is left, known to both the form and Qt.
    hidden->Free();
    late->Free();
    form->Miktar->Free();
    Turn();
    CHECK(form->ActiveControl() && QApplication::focusWidget() == WidgetOf(form->ActiveControl()));
    form->Free();
}

void Closing()
{
    auto* form = TForm::New<TTestForm>();
    Open(*form);
    QWidget* window = WidgetOf(form);
    Heard();
    form->mayClose = false;
    // Closing by the window itself asks CloseQuery too; a refusal leaves both the form and its
    // window visible. Marks of the focus may stand beside "close?", so it is looked for among
    // them.
    CHECK(!window->close() && form->Visible() && window->isVisible() && Heard().contains("close?"));
    form->mayClose = true;
    window->close();
    Turn();
    CHECK(!form->Visible() && !window->isVisible());

    // The same form opens again after it was closed, as closing does not free it.
    Open(*form);
    auto* next = TForm::New<TTestForm>();
    form->Close();
    next->Show();  // in its place: what lies behind them is never seen
    // Close() leaves the old window on the screen for now, so both are visible until the new one
    // can cover it.
    CHECK(window->isVisible() && WidgetOf(next)->isVisible());
    // Runs events until the old window goes, with waits of at most 10 ms.
    while (window->isVisible())
        QApplication::processEvents(QEventLoop::WaitForMoreEvents, 10);
    next->Free();
    form->Free();
}

void Errors()
{
    auto* form = TForm::New<TTestForm>();
    Open(*form);
    // An error that leaves a handler has to end as a message to the user and must not pass through
    // Qt's event loop.
    form->onClick = [] { throw EKorvanWarning("Stok kodu bulunamadı"); };
    // Prepared before the click, because Click returns only after the box is closed.
    Answer("Tamam");
    Click(WidgetOf(form->Tamam));
    CHECK(boxText.contains("Stok kodu bulunamadı"));
    Type("5");  // the program goes on
    CHECK(QApplication::activeModalWidget() == nullptr);
    form->FocusControl(form->Kod);
    form->asks = true;  // the box has eaten the release: the press counts for nothing but the focus
    Answer("Hayır");
    Heard();
    Click(WidgetOf(form->Tamam));
    // Leaving Kod opened the box, so there is "-Kod" but no "!Tamam": the focus moved and the
    // button was not clicked.
    CHECK(Heard() == "-Kod" && form->ActiveControl() == form->Tamam);
    form->asks = false;

    form->onClick = [form] { form->Release(); };  // frees itself in its own handler
    // A reference that turns empty when the form is gone. The form frees itself here, so this test
    // does not free it at the end.
    const TRef<TForm> alive(form);
    Click(WidgetOf(form->Tamam));
    CHECK(!alive);
}

void ModalForms()
{
    auto* form = TForm::New<TTestForm>();
    // Setting ModalResult asks the form to close with that result; CloseQuery can still refuse.
    form->onClick = [form] { form->ModalResult = mrOk; };
    form->mayClose = false;  // the first try is refused
    int tries = 0;
    // The user's part, run from timers inside ShowModal. It comes back every 5 ms until two tries
    // are made, so it may start before the form is ready.
    std::function<void()> user = [&] {
        QWidget* button = WidgetOf(form->Tamam);
        if (button && form->Modal() && QApplication::focusWidget()) {
            // The value before the increase counts: 0 refuses the first try, 1 allows the second.
            form->mayClose = tries++;
            Click(WidgetOf(form->Kod));
            // The click into Kod selects what it holds. End drops the selection, so the second
            // "abc" is added and shows that the text outlived the refusal: "abcabc".
            Press(Qt::Key_End);
            Type("abc");
            Click(button);
        }
        if (tries < 2)
            QTimer::singleShot(5, qApp, user);
    };
    QTimer::singleShot(0, qApp, user);
    // The window is gone once ShowModal returns, but the form and its texts can be read until
    // Free.
    CHECK(form->ShowModal() == mrOk && tries == 2 && form->Kod->Text() == "abcabc" && !WidgetOf(form));
    form->Free();
}

// A worker asks and opens a form of its own; both appear here while it sleeps.
void Workers()
{
    int answer = 0, result = 0;
    QString typed;
    // Atomic because this thread reads it while the worker runs; the worker's other results are
    // read only after join().
    std::atomic<bool> ended = false;
    // AskUser and ShowModal hold the worker until they are answered, so this thread must keep
    // handling events or neither would return.
    std::thread worker([&] {
        answer = AskUser("Devam edilsin mi?", mkYesNo);
        auto* form = TForm::New<TTestForm>();
        form->onClick = [form] { form->ModalResult = mrOk; };
        result = form->ShowModal();
        typed = form->Kod->Text();
        form->Free();
        ended = true;
    });
    Answer("Evet");
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&] {
        auto* form = dynamic_cast<TTestForm*>(Screen().ActiveForm());
        if (!form || !WidgetOf(form->Tamam) || !QApplication::focusWidget())
            return;
        // Stopped before typing, since Type runs events and the timer would otherwise enter this
        // handler again.
        user.stop();
        Type("Işık");
        Click(WidgetOf(form->Tamam));
    });
    user.start(5);
    // The wait is limited to 10 ms, so the end of the worker is noticed even if no event comes.
    while (!ended)
        QApplication::processEvents(QEventLoop::WaitForMoreEvents, 10);
    worker.join();
    CHECK(answer == mrYes && boxText.contains("Devam edilsin mi?") && result == mrOk && typed == "Işık");
}

}

// Where the browser engine is missing, a stranger's page still opens no file of this machine.
static void SealedPages()
{
    // A plain red picture of 200 by 200 pixels; red on the page then means that this file was
    // read.
    const QString picture = NewTempFile("red.png");
    QImage red(200, 200, QImage::Format_RGB32);
    red.fill(Qt::red);
    CHECK(red.save(picture));
    struct TPageForm : TForm {
        TPageForm() : TForm(nullptr, "PageForm") { SetBounds(0, 0, 400, 300); }
        Ctl<TKorWebBrowser> Belge{this, "Belge", {.align = alClient}};
    };
    auto* form = TForm::New<TPageForm>();
    TKorWebBrowser* const page = form->Belge;
    form->Show();
    // Loads the page and looks at one pixel in ten each way, which cannot miss an area as large as
    // the picture.
    const auto shows = [&](const QString& html) {
        page->LoadFromString(html);
        SettleDesktop();
        const QImage seen = WidgetOf(page)->grab().toImage();
        for (int y = 0; y < seen.height(); y += 10)
            for (int x = 0; x < seen.width(); x += 10)
                if (seen.pixelColor(x, y) == QColor(Qt::red))
                    return true;
        return false;
    };
    // The page as it stands does show the file. Without this, the refusals below would prove
    // nothing.
    CHECK(shows("<img src='" + picture + "'>"));
    // Five ways to name a picture, each as a bare path and as a file address; the last hides it in
    // a style sheet that is itself given as data.
    for (const char* kind : {"", "file://"})
        for (const char* way :
            {"<img src='%1'>", "<body background='%1'>", "<style>body{background-image:url(%1)}</style>",
                "<table width=200 height=200 style='background-image:url(%1)'><tr><td>.</table>",
                "<link rel=stylesheet href=\"data:text/css,body{background-image:url('%1')}\">"})
            CHECK(!shows(SealedPage(QString(way).arg(kind + picture))));
    const auto inPage = [](const char* kind, const QByteArray& content) {
        return SealedPage(QString("<img src='data:image/%1;base64,%2'>").arg(kind, content.toBase64()));
    };
    // Sealing must not cost a page the pictures it carries within itself.
    CHECK(shows(inPage("png", ReadWholeFile(picture))));
    // A drawing that comes as data but points to the file from inside; the label of its type is
    // not enough to judge it by.
    const QByteArray drawing = "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink'"
                               " width='200' height='200'><image width='200' height='200' xlink:href='"
        + picture.toUtf8() + "'/></svg>";
    for (const char* kind : {"svg+xml", "png"})  // whatever it says to be
        CHECK(!shows(inPage(kind, drawing)));
    form->Free();
}

// The menu key opens the menu of the row that has the focus, not of the one that lies in the middle.
static void MenuKey()
{
    struct TListForm : TForm {
        TListForm() : TForm(nullptr, "ListForm") { SetBounds(0, 0, 400, 300); }
        Ctl<TStringGrid> Liste{this, "Liste", {.align = alClient}};
    };
    auto* form = TForm::New<TListForm>();
    form->Liste->SetRowCount(9);
    form->Show();
    form->Liste->SetRow(2);
    SettleDesktop();
    QWidget* const list = WidgetOf(form->Liste);
    // Both events carry the same point in row 5, and the reason alone decides. The key leaves row
    // 2 chosen, the mouse moves to row 5; the key comes first, as the mouse changes the row.
    for (const auto& [reason, row] : {std::pair(QContextMenuEvent::Keyboard, 2), {QContextMenuEvent::Mouse, 5}}) {
        const TBounds fifth = form->Liste->CellRect(1, 5);
        QContextMenuEvent asked(reason, {fifth.x + 5, fifth.y + 5}, {});
        QApplication::sendEvent(list, &asked);
        CHECK(form->Liste->Row() == row);
    }
    form->Free();
}

// Letters lead through a menu as through a list; one that is marked opens its item.
static void LettersInAMenu()
{
    struct TMenuForm : TForm {
        TMenuForm() : TForm(nullptr, "MenuForm")
        {
            SetBounds(0, 0, 400, 300);
            for (const char* item : {"Yenile", "Şubeye Aktar", "-", "Sil", "&Yazdır", "Şablon"})
                Menu->Add(item, Method(this, &TMenuForm::Chosen));
            // "Sil" is disabled, so the letter "s" has to pass over it.
            Menu->Items()[3]->Enabled = false;
        }
        void Chosen(TComponent* item) { heard << static_cast<TMenuItem*>(item)->Caption; }
        // Made before the body of the constructor runs, so the items can be added there.
        TPopupMenu* Menu = new TPopupMenu(this);
    };
    auto* form = TForm::New<TMenuForm>();
    form->Show();
    SettleDesktop();
    // "s" finds "Ş" too, and a second letter goes on to the next match. "y" takes "&Yazdır", whose
    // letter is marked, although "Yenile" stands above it. "x" matches nothing, so Return chooses
    // nothing.
    for (const auto& [letters, chosen] :
        {std::pair("s", "Şubeye Aktar"), {"S", "Şubeye Aktar"}, {"şş", "Şablon"}, {"y", "&Yazdır"}, {"x", ""}}) {
        heard.clear();
        QTimer::singleShot(0, [letters = QString(letters)] {
            QWidget* const menu = QApplication::activePopupWidget();
            for (const QChar letter : letters + '\r') {
                const int key = letter == '\r' ? int(Qt::Key_Return) : letter.toUpper().unicode();
                QKeyEvent pressed(QEvent::KeyPress, key, {}, letter);
                // A marked letter closes the menu at once; the Return after it must not go to a
                // menu that is gone. The pointer is compared before it is used.
                if (QApplication::activePopupWidget() == menu)
                    QApplication::sendEvent(menu, &pressed);
            }
            // Closes a menu in which nothing was chosen, as Popup would otherwise not return.
            if (QWidget* const open = QApplication::activePopupWidget())
                open->close();
        });
        form->Menu->Popup(10, 10);
        CHECK(heard.join(' ') == chosen);
    }
    form->Free();
}

// Cut, copy and paste stand above what a form offers in the field.
static void FieldMenu()
{
    auto* form = TForm::New<TTestForm>();
    auto* menu = new TPopupMenu(form);
    menu->Add("Risk");
    form->Kod->Rare().PopupMenu = menu;
    form->Kod->SetText("M001");
    Open(*form);
    // Another text first, so "M001" on the clipboard can only come from the copy below.
    TClipboard::SetAsText("x");
    QStringList offered;
    QTimer::singleShot(0, [&] {
        for (QAction* action : QApplication::activePopupWidget()->actions()) {
            // The shortcut stands behind a tab in the text of an action and is cut off.
            offered += action->text().section('\t', 0, 0);
            if (offered.back() == "Kopyala")
                action->trigger();
        }
        QApplication::activePopupWidget()->close();
    });
    QContextMenuEvent asked(QContextMenuEvent::Mouse, {5, 5}, {});
    QApplication::sendEvent(WidgetOf(form->Kod), &asked);
    // The two spaces come from the separator, whose text is empty. "M001" was copied whole without
    // being selected by hand, as Kod had just been entered.
    CHECK(offered.join(' ') == "Kes Kopyala Yapıştır  Risk" && TClipboard::AsText() == "M001");
    form->Free();
}

// A date opens a calendar by key and by its button; keys and clicks choose there. It speaks the language of its form.
static void Calendars()
{
    static TBasisClass* const english = reinterpret_cast<TBasisClass*>(&heard);  // nobody looks into it
    // Replaces the lookup of texts for this test and puts it back when the function ends, however
    // that happens. Any number gives "en" in the English session and "tr" otherwise.
    const QScopedValueRollback texts(
        CommonText, +[](int) { return QString(CurrentSession() == english ? "en" : "tr"); });
    TTestForm* form = nullptr;
    {
        // The session holds only while the form is made. The calendar opens later, outside it, and
        // must still be English.
        const SessionScope inForce(english);
        form = TForm::New<TTestForm>();
    }
    auto* day = new TMaskEdit(form, "Gun");
    day->SetBounds(250, 10, 130, 24);
    day->SetParent(form);
    day->SetEditMask("!90/90/0000;1;_");
    day->SetText("28.02.2027");
    Open(*form);
    day->SetFocus();
    Turn();
    Press(Qt::Key_Down, {}, Qt::AltModifier);
    CHECK(day->DroppedDown() && QApplication::activePopupWidget());
    CHECK(QApplication::activePopupWidget()->findChild<QCalendarWidget*>()->locale().language() == QLocale::English);
    // One day after 28.02.2027 is 01.03.2027, as 2027 is no leap year. Return takes it, selects
    // the ten characters and marks the field as modified.
    Press(Qt::Key_Right);
    Press(Qt::Key_Return, "\r");
    CHECK(!day->DroppedDown() && day->Text() == "01.03.2027" && day->SelLength() == 10 && day->Modified);
    // The field is 130 wide, so x 122 is on the button at its right edge.
    Click(WidgetOf(day), {122, 8});
    CHECK(day->DroppedDown());
    Press(Qt::Key_Right);
    // Escape drops the day that was moved to and gives the focus back to the field.
    Press(Qt::Key_Escape);
    CHECK(!day->DroppedDown() && day->Text() == "01.03.2027" && day->Focused());
    // A field that is read-only opens no calendar, as there is nothing it could take from it.
    day->SetReadOnly(true);
    Press(Qt::Key_Down, {}, Qt::AltModifier);
    CHECK(!day->DroppedDown());
    form->Free();
}

// Who is to tell a message to others copies it.
static void CopiedMessage()
{
    // Copies from inside the box's loop, then closes the box so that AskUser returns.
    QTimer::singleShot(0, [] {
        QWidget* const box = QApplication::activeModalWidget();
        QKeyEvent copy(QEvent::KeyPress, Qt::Key_C, Qt::ControlModifier, "\x03");
        QApplication::sendEvent(box, &copy);
        box->close();
    });
    AskUser("Stok kodu bulunamadı.\nKartını açın.", mkWarning);
    // The line break has to survive, and no title or caption of a button may be added.
    CHECK(TClipboard::AsText() == "Stok kodu bulunamadı.\nKartını açın.");
}

int main(int argc, char** argv)
{
    // The program replaces itself with one that has an argument, so the second start passes this
    // test and goes on. execl returns only if it fails, and its -1 then ends the run as an error.
    if (argc == 1)  // started again as test tools start the program
        return execl("/proc/self/exe", argv[0], "-uiautomation", nullptr);
    QApplication application(argc, argv);
    // Comes after the application object and before the first form, as the tests need real
    // widgets.
    InstallDesktop();
    KeysAndMouse();
    FirstClicks();
    DroppedFiles();
    Pages();
    Closing();
    Errors();
    ModalForms();
    Workers();
    SealedPages();
    MenuKey();
    LettersInAMenu();
    FieldMenu();
    Calendars();
    CopiedMessage();
    return failures;
}
