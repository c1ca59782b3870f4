#include "platform/ui/controls/edit.h"
#include "platform/base/check.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/form.h"

struct TEditForm : TForm {
    TEditForm() : TForm(nullptr, "EditForm") {}
    Ctl<TEdit> Isim{this, "Isim", {.change = ON(Changed)}};
    Ctl<TMaskEdit> Tarih{this, "Tarih"};
    Ctl<TMemo> Not{this, "Not"};
    Ctl<TEdit> Son{this, "Son"};
    void Changed(TComponent*) { changes++; }
    int changes = 0;
};
static TEditForm* form;

// What a user does: letters are typed, "<" Left, ">" Right, "[" Shift+Left, "]" Shift+Right, "^" Home, "$" End, "~"
// Backspace,
// "#" Delete, "(" Ctrl+Left, ")" Ctrl+Right, "{" Ctrl+Backspace, "@" Ctrl+A, "%" Ctrl+Z, "&" Ctrl+C, "=" Ctrl+X, "+"
// Ctrl+V.
static void Do(const char* keys)
{
    struct TKey {
        char sign;
        uint16_t key;
        unsigned shift;
    };
    static const TKey known[] = {{'<', VK_LEFT, 0}, {'>', VK_RIGHT, 0}, {'[', VK_LEFT, ssShift},
        {']', VK_RIGHT, ssShift}, {'^', VK_HOME, 0}, {'$', VK_END, 0}, {'~', VK_BACK, 0}, {'#', VK_DELETE, 0},
        {'(', VK_LEFT, ssCtrl}, {')', VK_RIGHT, ssCtrl}, {'{', VK_BACK, ssCtrl}, {'@', 'A', ssCtrl}, {'%', 'Z', ssCtrl},
        {'&', 'C', ssCtrl}, {'=', 'X', ssCtrl}, {'+', 'V', ssCtrl}};
    for (QChar c : QString::fromUtf8(keys)) {
        const auto key = std::ranges::find(known, char(c.unicode()), &TKey::sign);
        if (c.unicode() < 128 && key != std::end(known))
            form->Key(key->key, key->shift);
        else
            form->Char(c.unicode());
    }
}

static void Editing()
{
    const struct {
        const char* before;
        const char* keys;
        const char* after;
        int start, length;
    } cases[] = {{"", "Ağrı", "Ağrı", 4, 0}, {"eski", "yeni", "yeni", 4, 0},  // entering selected the old text
        {"abcd", "$<[x", "abxd", 3, 0}, {"abcd", "^>]]#", "ad", 1, 0}, {"abcd", "$~~", "ab", 2, 0},
        {"bir iki üç", "$((x", "bir xiki üç", 5, 0}, {"bir iki üç", "^))", "bir iki üç", 8, 0},
        {"bir iki üç", "${", "bir iki ", 8, 0}, {"abcd", "@<x", "xabcd", 1, 0}, {"abcd", "@>x", "abcdx", 5, 0},
        {"abcd", "^]]&$+", "abcdab", 6, 0}, {"abcd", "^]=$+", "bcda", 4, 0},
        {"", "uzun%", "", 0, 0},  // one run of typing is one step
        {"", "ab<c~d%%%%", "", 0, 0}, {"abc", "$d%", "abc", 3, 0}, {"abcdef", "@x%", "abcdef", 0, 6}};
    for (const auto& c : cases) {
        form->Son->SetFocus();
        form->Isim->SetText(QString::fromUtf8(c.before));
        form->Isim->ClearUndo();
        form->Isim->SetFocus();
        Do(c.keys);
        if (form->Isim->Text() != QString::fromUtf8(c.after) || form->Isim->SelStart() != c.start
            || form->Isim->SelLength() != c.length)
            std::printf("%s + %s: \"%s\" %d %d\n", c.before, c.keys, qPrintable(form->Isim->Text()),
                form->Isim->SelStart(), form->Isim->SelLength()),
                failures++;
    }
}

static void Limits()
{
    TEdit& edit = *form->Isim;
    edit.SetFocus();
    edit.SetText("");
    form->changes = 0;
    edit.MaxLength = 5;
    TClipboard::SetAsText("abc\ndef");
    edit.PasteFromClipboard();  // a line of its own in a one-line field
    CHECK(edit.Text() == "abc");
    edit.InsertText("12345", TInsert::Dropped);
    CHECK(edit.Text() == "abc12" && form->changes == 2);
    Do("x");
    CHECK(edit.Text() == "abc12" && form->changes == 2 && edit.Modified);
    edit.MaxLength = 16;  // the blanks of a number need no places
    const struct {
        const char *stood, *typed, *expected;
    } numbers[] = {{"", "EGE 2026 000000302\u00a0", "EGE2026000000302"}, {" EGE202600000030", "1", "EGE2026000000301"},
        {"EGE 2026", " 000000302", "EGE2026000000302"}, {"", "EGE 2026 0000003021", "EGE 2026 0000003"},
        {"", "Kat 3 No 5 Daire 1", "Kat 3 No 5 Daire"}};
    for (const auto& c : numbers) {
        edit.SetText(QString::fromUtf8(c.stood));
        edit.InsertText(QString::fromUtf8(c.typed), TInsert::Pasted);
        if (edit.Text() != c.expected)
            std::printf("%s + %s: %s\n", c.stood, c.typed, qPrintable(edit.Text())), failures++;
    }
    edit.MaxLength = 5;
    form->changes = 2;
    edit.SetText("by program");  // may be longer
    edit.SetText("by program");
    CHECK(form->changes == 3 && !edit.Modified);
    edit.MaxLength = 0;
    edit.SetReadOnly(true);
    Do("@x~+%");
    CHECK(edit.Text() == "by program");
    edit.SetReadOnly(false);
    edit.SetCharCase(ecUpperCase);
    Do("@ıi+");
    CHECK(edit.Text() == "IİABC");
    edit.SetCharCase(ecNormal);
    edit.SetPasswordChar(QChar(0x25CF));
    Do("@&=");
    CHECK(TClipboard::AsText() == "abc\ndef" && edit.Text() == "IİABC"
        && edit.DisplayText() == QString(5, QChar(0x25CF)));
    edit.SetPasswordChar({});
}

static void Masks()
{
    const struct {
        const char* mask;
        const char* before;
        const char* keys;
        const char* shown;
        const char* text;
    } cases[] = {{"!90/90/0000;1;_", "", "^05072024", "05.07.2024", "05.07.2024"},
        {"!90/90/0000;1;_", "", "^5.7.2024", "05.07.2024", "05.07.2024"},  // a separator ends a short part
        {"!90/90/0000;1;_", "", "^05.07.24", "05.07.24__", "05.07.24  "},
        {"!90/90/0000;1;_", "", "^.5x", "5_.__.____",
            "5 .  .    "},  // nothing begun: no separator; letters are refused
        {"!90/90/0000;1;_", "", "", "__.__.____", "  .  .    "},
        {"!90/90/0000;1;_", "1.2.2024", "", "01.02.2024", "01.02.2024"},
        {"!90/90/0000;1;_", "01.02.2024", "$~~", "01.02.20__", "01.02.20  "},
        {"!90/90/0000;1;_", "01.02.2024", "^>>>#", "01._2.2024", "01. 2.2024"},
        {"!90/90/0000;1;_", "01.02.2024", "@3", "3_.__.____", "3 .  .    "},  // over the whole selection
        {"!90/90/0000;1;_", "01.02.2024", "@3%", "01.02.2024", "01.02.2024"},
        {"!90/90/0000;1;_", "", "^+", "17.03.1999", "17.03.1999"},  // pasted
        {"99:99;0;_", "", "^0830", "08:30", "0830"}, {"99:99;0;_", "", "^08", "08:__", "08"},
        {"!999999;0; ", "42", "", "    42", "42"}, {">LL-000;1;_", "", "^aı12", "AI-12_", "AI-12 "},
        {">LL<aa\\L;0;*", "", "^iIIi", "İIıiL", "İIıi"}, {"#99;0;_", "", "^-7x", "-7_", "-7"},
        {"", "plain", "$!", "plain!", "plain!"}};
    TMaskEdit& edit = *form->Tarih;
    TClipboard::SetAsText("17.03.1999");
    for (const auto& c : cases) {
        form->Son->SetFocus();
        edit.SetEditMask(QString::fromUtf8(c.mask));
        edit.SetText(QString::fromUtf8(c.before));
        edit.ClearUndo();
        edit.SetFocus();
        Do(c.keys);
        if (edit.EditText() != QString::fromUtf8(c.shown) || edit.Text() != QString::fromUtf8(c.text))
            std::printf("%s, %s + %s: \"%s\", \"%s\"\n", c.mask, c.before, c.keys, qPrintable(edit.EditText()),
                qPrintable(edit.Text())),
                failures++;
    }
    edit.SetEditMask("!90/90/0000;1;_");
    edit.SetText("");
    CHECK(edit.IsMasked() && edit.IsBlank());
    edit.ValidateEdit();
    edit.SetText("05.07");
    CHECK(!edit.IsBlank());
    CHECK_RAISES(std::invalid_argument, edit.ValidateEdit());
    edit.SetText("05.07.2024");
    edit.ValidateEdit();
    edit.SetTextFromOutside("06.08.2025");  // as pickers write
    CHECK(edit.Text() == "06.08.2025");
    TClipboard::SetAsText("2026-02-01\n");
    edit.SelectAll();
    edit.PasteFromClipboard();
    CHECK(edit.Text() == "01.02.2026");
}

static void Memo()
{
    TMemo& memo = *form->Not;
    memo.SetFocus();
    form->Type("bir\niki");
    CHECK(form->ActiveControl() == &memo && memo.Lines.Count() == 2 && memo.Lines[1] == "iki");
    memo.Lines.Add("üç");
    CHECK(memo.Text() == "bir\niki\nüç");
    Do("^x$");
    CHECK(memo.Lines[2] == "xüç" && memo.SelStart() == int(memo.Text().size()));
    memo.SetText("uzun satır\nbir\nson satır");
    memo.Select(7, 7);
    struct {
        uint16_t key;
        unsigned shift;
        int caret, chosen;
    } const moves[] = {
        {VK_DOWN, 0, 14, 0}, {VK_DOWN, 0, 18, 0}, {VK_DOWN, 0, 18, 0}, {VK_UP, ssShift, 14, 4}, {VK_PRIOR, 0, 3, 0}};
    for (const auto& move : moves) {
        form->Key(move.key, move.shift);
        CHECK(memo.Caret() == move.caret && memo.SelLength() == move.chosen);
    }
    memo.Lines.Clear();
    CHECK(memo.Text().isEmpty());
}

int main()
{
    form = TForm::New<TEditForm>();
    Editing();
    Limits();
    Masks();
    Memo();
    form->Free();
    return failures;
}
