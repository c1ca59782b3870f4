#include "platform/ui/controls/tag_editor.h"
#include "platform/base/property_table.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout.h"

PUBLISH(TTagEditor, TWinControl,
    PROP(TTagEditor, "Tags", const_cast<TStrings*>(&c.Tags), c.Tags.Assign(*v.value<TStrings*>())),
    PAIR(TTagEditor, Text), PAIR(TTagEditor, MultiLine), FIELD(TTagEditor, AllowDuplicates),
    FIELD(TTagEditor, OnChange))

constexpr int LeastField = 64;  // room that the field always has

class TTagField : public TEdit {
public:
    explicit TTagField(TTagEditor* tags) : TEdit(tags), editor(*tags) {}
    bool PopupKey(uint16_t key, unsigned) override  // before the form takes Enter and Esc for itself
    {
        if (key == VK_RETURN && !Text().isEmpty())
            return Next(), true;
        if (key == VK_ESCAPE) {
            editor.HideField();
            return editor.SetFocus(), true;
        }
        if (key != VK_BACK || !Text().isEmpty())
            return false;
        if (editor.Tags.Count())
            editor.Remove(editor.Tags.Count() - 1, this);
        return true;
    }
    void CharAction(char16_t key) override
    {
        if (key == ' ' && Text().isEmpty())
            return;
        if ((key == ' ' && editor.SpaceAccepts) || (key == ',' && editor.CommaAccepts)
            || (key == ';' && editor.SemicolonAccepts))
            return Next();
        TEdit::CharAction(key);
    }
    void DoExit() override
    {
        if (!editor.Accept())
            editor.HideField();
        TEdit::DoExit();
    }
private:
    void Next()
    {
        editor.Accept();  // one that is there already is dropped
        editor.ShowField();
    }
    TTagEditor& editor;
};

TTagEditor::TTagEditor(TComponent* owner, const char* name) : TWinControl(owner, name), field(new TTagField(this))
{
    TabStop = true;
    SetHeight(Spacing * 2 + TagHeight);
    field->SetParent(this);
    field->SetVisible(false);
    Tags.OnChange = [this] {
        Arrange();
        OnChange(this);
    };
}

void TTagEditor::SetMultiLine(bool on)
{
    multiLine = on;
    Arrange();
}

void TTagEditor::ClearTags()
{
    Tags.Clear();
    field->Clear();
}

// --- places

void TTagEditor::Arrange()
{
    const int width = ClientWidth(), cross = TextWidth("×");
    const auto row = [&](const auto& widthOf, bool crosses) {  // answers where it ends
        int x = Spacing;
        places.clear();
        for (const QString& tag : Tags.Lines()) {
            const int w = widthOf(tag);
            places.push_back({{x, Spacing, w, TagHeight}, crosses ? x + w - cross - Spacing : 0});
            x += w + Spacing;
        }
        return x;
    };
    const auto whole = [](const QString& tag) { return TextWidth(tag + " ×") + 2 * Spacing; };
    int rows = 1;
    if (!multiLine) {
        if (row(whole, true) + LeastField > width
            && row([](const QString& tag) { return TextWidth(tag) + 2 * Spacing; }, false) + LeastField > width
            && Tags.Count()) {
            const int most = std::max((width - 2 * Spacing - LeastField) / Tags.Count() - Spacing, 1);
            row([&](const QString& tag) { return std::min(TextWidth(tag) + 2 * Spacing, most); }, false);
        }
    } else {
        int x = Spacing, y = Spacing;
        places.clear();
        for (const QString& tag : Tags.Lines()) {
            const int w = std::min(whole(tag), std::max(width - 2 * Spacing, 1));
            if (x > Spacing && x + w + Spacing > width) {
                x = Spacing;
                y += TagHeight + Spacing;
                rows++;
            }
            places.push_back({{x, y, w, TagHeight}, x + w - cross - Spacing});
            x += w + Spacing;
        }
    }
    fieldX = places.empty() ? Spacing : places.back().box.x + places.back().box.w + Spacing;
    fieldY = places.empty() ? Spacing : places.back().box.y;
    if (multiLine && !places.empty() && fieldX + LeastField > width) {
        fieldX = Spacing;
        fieldY += TagHeight + Spacing;
        rows++;
    }
    field->SetBounds(fieldX, fieldY, std::max(width - fieldX - Spacing, 1), TagHeight);
    if (const int wanted = (Spacing + TagHeight) * rows + Spacing; multiLine && AutoHeight && wanted != Height())
        SetHeight(wanted);
    Repaint();
}

TTagEditor::THit TTagEditor::HitTest(int x, int y) const
{
    if (x >= fieldX && y >= fieldY)
        return {Field};
    for (size_t i = 0; i < places.size(); i++)
        if (const TBounds& b = places[i].box; x >= b.x && x <= b.x + b.w && y >= b.y && y <= b.y + b.h)
            return {int(i), places[i].cross && x >= places[i].cross};
    return {};
}

// --- texts

void TTagEditor::ShowField()
{
    field->Clear();
    field->SetVisible(true);
    field->SetFocus();
}

void TTagEditor::HideField()
{
    field->Clear();
    field->SetVisible(false);
}

bool TTagEditor::Accept()
{
    QString text = field->Text();
    void* object = nullptr;
    OnBeforeAccept(this, text, object);
    if (TrimInput)
        text = text.trimmed();
    if (text.isEmpty() || (!AllowDuplicates && Tags.Lines().contains(text)))
        return false;
    HideField();
    Tags.Add(text, object);
    OnTagAdded(this, Tags.Count(), text);
    return true;
}

void TTagEditor::Remove(int index, TComponent* sender)
{
    const QString text = Tags[index];
    Tags.Delete(index);
    OnTagRemoved(sender, index, text);
}

void TTagEditor::Copy() const { TClipboard::SetAsText(Tags.CommaText()); }

void TTagEditor::Paste()
{
    if (TClipboard::HasText())
        Tags.SetCommaText(Tags.Count() ? Tags.CommaText() + ',' + TClipboard::AsText() : TClipboard::AsText());
}

// --- mouse and keys

void TTagEditor::MouseDown(TMouseButton button, unsigned shift, int x, int y)
{
    pressed = HitTest(x, y);
    TWinControl::MouseDown(button, shift, x, y);
}

void TTagEditor::MouseUp(TMouseButton button, unsigned shift, int x, int y)
{
    const THit hit = HitTest(x, y);
    if (hit == std::exchange(pressed, THit())) {
        if (hit.tag == Field) {
            if (!field->Visible())
                ShowField();
        } else if (hit.tag >= 0 && button == mbLeft) {
            const QString text = Tags[hit.tag];
            bool may = !OnRemoveConfirm;
            if (!hit.cross)
                OnTagClick(this, hit.tag, text);
            else if (OnRemoveConfirm(this, hit.tag, text, may); may)
                Remove(hit.tag, this);
        }
    }
    TWinControl::MouseUp(button, shift, x, y);
}

bool TTagEditor::KeyAction(uint16_t key, unsigned shift)
{
    if (shift == ssCtrl && (key == 'C' || key == 'X' || key == 'V')) {
        key == 'V' ? Paste() : Copy();
        if (key == 'X')
            Tags.Clear();
        return true;
    }
    if (shift)
        return false;
    switch (key) {
    case VK_END: ShowField(); return true;
    case VK_INSERT: Paste(); return true;
    case VK_DELETE: Tags.Clear(); return true;
    default: return false;
    }
}

void TTagEditor::CharAction(char16_t key)
{
    if (key <= ' ' || key == 127)
        return;
    ShowField();
    field->CharAction(key);
}
