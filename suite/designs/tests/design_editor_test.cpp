// A design is copied, written beside its preview and saved; those of the program stay as they are.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/designs/design_kinds.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"
#include "platform/base/window_messages.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/page_view.h"
#include "platform/ui/controls/web_view.h"

static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// Opens the design editor on a stored sample invoice and lets a test use it as a user would, by
// the names of its components. Each test makes its own, so nothing typed in one is left for the
// next.
struct TEditor {
    TEditor()
    {
        // Stored before the form is opened, so that the preview has a document to show.
        TSampleDocument d;
        d.First();
        CHECK(d.Save());
        const auto row = std::ranges::find_if(
            ProgramTable(), [](const TProgramRow& one) { return one.module == 1 && one.program == 963; });
        form = row->open(owner);
    }
    ~TEditor() { owner.Free(); }
    // A component of another type than the one asked for throws std::bad_cast.
    template <class C> C& Part(const char* name) const { return dynamic_cast<C&>(*form->FindComponent(name)); }
    QString Preview() const
    {
        const TPages& pages = Part<TPageView>("Onizleme").Pages();
        return pages.empty() ? QString() : pages[0].PlainText();
    }
    QString Status() const { return Part<TStatusBar>("Durum").SimpleText(); }
    void Write(const QString& text) const
    {
        auto& memo = Part<TMemo>("Metin");
        form->FocusControl(&memo);
        memo.SelectAll();
        memo.InsertText(text);
        // Time is moved on and waiting messages are handled, so that work which the form puts off
        // after typing is done before the test looks.
        AdvanceTimers(400);
        ProcessMessages();
    }
    void Press(const char* button) const { Part<TControl>(button).Click(); }

    // Members are built before the constructor's body and destroyed after the destructor's, so
    // this scope covers the whole life of the form.
    const ProgramScope program{1, 963};
    TComponent& owner = *new TComponent(nullptr);
    TForm* form = nullptr;
};

static void CopyWriteSave()
{
    const TEditor editor;
    const QString before = editor.Part<TMemo>("Metin").Text();
    CHECK(editor.Preview().contains("Demo Müşteri A.Ş.") && editor.Status().startsWith("Programın dizaynı"));
    // A design of the program takes no typing: the text must be the same afterwards.
    editor.Write("page 1");
    CHECK(editor.Part<TMemo>("Metin").Text() == before);

    editor.Press("Kopyala");
    // FATURA is taken, so the copy gets the next name.
    CHECK(editor.Part<TEdit>("Ad").Text() == "FATURA2");
    editor.Write("band head\ntext \"Sayın {Cari.Unvan}\"");
    CHECK(editor.Preview() == "Sayın Demo Müşteri A.Ş.\n" && editor.Status().startsWith("Örnek"));
    // An unknown field is reported with its line, the second here, while the preview keeps the
    // last page that could be made.
    editor.Write("band head\ntext \"Sayın {Cari.Yok}\"");
    CHECK(editor.Status().startsWith("FATURA2 dizaynı, satır 2:") && editor.Preview().startsWith("Sayın Demo"));
    // Saving refuses the faulty text, marks the line in question and leaves the table without a
    // row.
    CHECK_RAISES(EKorvanWarning, editor.Press("Kaydet"));
    CHECK(editor.Part<TMemo>("Metin").SelText() == "text \"Sayın {Cari.Yok}\"");
    Expect("nothing stored", "select count(*) from tbldizaynsabit where dznadi = 'FATURA2'", "0");

    editor.Write("band head\ntext \"Sayın {Cari.Unvan}\"");
    // This is F5, which has to save just as the button does.
    editor.form->Key(VK_F1 + 4);
    CHECK(editor.Status() == "Kaydedildi.");
    Run("call ship_design(1, 'FATURA2', '', 'band head')");  // an update brings one of the same name
    // The user's text has 9 + 1 + 25 = 35 characters. The shipped one would have 9, so 35 shows
    // that the update left his design alone.
    Expect("own and shipped",
        "select string_agg(length(metin)::text, ' ' order by dznadi) from tbldizaynsabit"
        " where dizayntipi = 1 and dznadi in ('FATURA', 'FATURA2')",
        (QString::number(before.size()) + " 35").toUtf8());

    // The row changes behind the editor's back. Saving must then raise and keep the other text
    // instead of overwriting it.
    Run("update tbldizaynsabit set metin = 'band foot' where dznadi = 'FATURA2'");  // somebody else
    editor.Write("band head");
    CHECK_RAISES(EKorvanWarning, editor.Press("Kaydet"));
    Expect("his", "select metin from tbldizaynsabit where dznadi = 'FATURA2'", "band foot");
}

// Of the program's own design the user says when it is offered, and no more.
static void OfferedOrNot()
{
    const TEditor editor;
    editor.Part<TCheckBox>("Basim").SetChecked(false);
    editor.Press("Kaydet");
    // Two answers in one string: H says that the design is no longer offered for paper, true that
    // its text still has the checksum of the original.
    Expect("switched off",
        "select basim || (md5(metin) = orijinal) from tbldizaynsabit where dizayntipi = 1 and dznadi = 'FATURA'",
        "Htrue");
    editor.Press("Sil");
    Expect("still there", "select count(*) from tbldizaynsabit where dizayntipi = 1 and dznadi = 'FATURA'", "1");
}

static void MailsReachNothing()
{
    const TEditor editor;
    editor.Press("Kopyala");
    // The text asks for a local file and contains a script. The page given to the browser must
    // have its field filled and still carry the policy that forbids scripts.
    editor.Write("<p>{{Cari.Unvan}}</p><img src='file:///etc/hostname'><script>x()</script>");
    const QString page = editor.Part<TKorWebBrowser>("Web").Given();
    CHECK(page.contains("<p>Demo Müşteri A.Ş.</p>") && IsSealedPage(page) && page.contains("script-src 'none'"));
}

static void EveryKindIsOffered()
{
    // Whatever kind of design the database holds must also be known to the editor.
    const auto stored = Database().run("select distinct dizayntipi from tbldizaynsabit order by 1");
    const std::vector<TDesignKind> kinds = DesignKinds();
    for (size_t row = 0; row < stored->rows(); row++) {
        const int module = std::stoi(std::string(stored->text(row, 0).value()));
        if (std::ranges::none_of(kinds, [&](const TDesignKind& kind) { return kind.module == module; }))
            std::printf("nobody can write designs of kind %d\n", module), failures++;
    }
    // This needs a database without saved documents, where `newest` finds nothing. Kind 109 is
    // passed over without being asked.
    for (const TDesignKind& kind : kinds)  // a company without documents
        CHECK(kind.module == 109 || !kind.newest(kind.module));
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Questions are answered with yes and other messages with OK, so no window waits for a user.
    const TPreparedAnswers answers(
        {.Question = [](const QString&, int kind) { return IsQuestion(kind) ? mrYes : mrOk; }});
    for (const auto& test : {EveryKindIsOffered, CopyWriteSave, OfferedOrNot, MailsReachNothing}) {
        // Lives for one round of the loop, so that each test starts from the same data.
        const db::TestCase undone(database);
        test();
    }
    // The number of failures is the exit code; 0 means that all went well.
    return failures;
}
