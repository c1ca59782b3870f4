// The component gallery as a user works with it, on the demo company.
#include "module/ui/gallery/gallery.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/controls/picker.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

static TBilesenlerFrm* form = nullptr;
// One entry serves one window, so the entries must stand in the order in which the windows open.
static QStringList keys;  // what the user types into each window that opens

static QString Press(const char* name)
{
    // Click returns only after the windows it opened have been answered, so an entry left in keys
    // means that an expected window did not open. The result is the first panel of the status bar,
    // where the pages report.
    static_cast<TControl*>(form->FindComponent(name))->Click();
    CHECK(keys.isEmpty());
    return form->Durum->Panel(0);
}
static QString TextOf(const char* name) { return static_cast<TWinControl*>(form->FindComponent(name))->Text(); }

int main()
{
    // Locals are destroyed in reverse order, so the session ends before the database it was opened
    // on.
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers user({.Form = [](TForm& window) {
        if (keys.isEmpty())
            return false;
        // "120001++\n" splits into "120001", an empty part and "\n": the code is typed, Insert is
        // pressed once, then Enter is sent.
        for (const QString& part : keys.takeFirst().split('+'))  // "+" ticks a row
            if (part.isEmpty())
                window.Key(VK_INSERT);
            else
                window.Type(part.toUtf8());
        return true;
    }});
    form = TForm::New<TBilesenlerFrm>(nullptr);
    form->Show();

    keys = {"120002\n"};
    Press("AlanTS.CariBtn");
    CHECK(TextOf("AlanTS.Cari") == "120002");
    Press("AlanTS.Cari_L");  // opens his card
    // The card must now be the active form. It is freed only when its code field was found, so
    // that a failed check does not free the gallery form in its place.
    const auto* code = dynamic_cast<TWinControl*>(Screen().ActiveForm()->FindComponent("CARI_KOD"));
    CHECK(code && code->Text() == "120002");
    if (code)
        Screen().ActiveForm()->Free();
    keys = {"120001++\n"};
    Press("AlanTS.CarilerBtn");
    CHECK(TextOf("AlanTS.Cariler") == "120001");
    // Enter alone must return the same customer, which proves that the picker took over the
    // earlier choice.
    keys = {"\n"};  // the tick is still there
    Press("AlanTS.CarilerBtn");
    CHECK(TextOf("AlanTS.Cariler") == "120001");
    keys = {"\n"};
    Press("AlanTS.StokRehber");
    CHECK(!TextOf("AlanTS.Stok").isEmpty());

    keys = {"Ankara\n"};
    CHECK(Press("PencereTS.Metin") == "Ankara");
    keys = {"memur\n"};
    CHECK(Press("PencereTS.Kullanici") == "Demo Memur");
    keys = {"demo\n"};
    CHECK(Press("PencereTS.Kullanicilar").startsWith("Demo"));
    // The linked document has to exist before its picker opens; its date, 5 February 2026, is what
    // "05.02" looks for below.
    session->Connection().run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih) values (0, "
                              "'1', 'LNK1', '120001', '2026-02-05')");
    // Two windows open one after the other, so there are two entries.
    keys = {"satış fatura\n", "lnk 05.02\n"};  // the program, then the document: also by its date
    CHECK(Press("PencereTS.Baglanti").startsWith("LNK1 - "));
    form->Free();
    return failures;
}
