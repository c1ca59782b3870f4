/*
 * Types, clicks and pastes into a tag editor and checks its tags, events and layout. The form's
 * handlers write each event into one log, which Take returns and empties, so a check sees what
 * happened since the last Take. The tags carry over from step to step.
 */
#include "platform/ui/controls/tag_editor.h"
#include "platform/base/check.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/form.h"

struct TTagForm : TForm {
    TTagForm() : TForm(nullptr, "TagForm")
    {
        Etiket->OnTagAdded = Method(this, &TTagForm::Added);
        Etiket->OnTagRemoved = Method(this, &TTagForm::Removed);
        Etiket->OnTagClick = Method(this, &TTagForm::Clicked);
    }
    Ctl<TTagEditor> Etiket{this, "Etiket", {.at = {0, 0, 300, 36}}};
    Ctl<TEdit> Sonra{this, "Sonra"};
    QString heard;
    // Added counts from 1, so the first tag logs +1a, while the removal and click events count
    // from 0 and log b, the second tag, as 1b.
    void Added(TComponent*, int index, const QString& text) { heard += QString("+%1%2 ").arg(index).arg(text); }
    void Removed(TComponent*, int index, const QString& text) { heard += QString("-%1%2 ").arg(index).arg(text); }
    void Clicked(TComponent*, int index, const QString& text) { heard += QString("!%1%2 ").arg(index).arg(text); }
    void Click(int x)
    {
        Etiket->MouseDown(mbLeft, 0, x, 12);
        Etiket->MouseUp(mbLeft, 0, x, 12);
    }
    QString Take() { return std::exchange(heard, QString()).trimmed(); }
};

int main()
{
    auto* form = TForm::New<TTagForm>();
    TTagEditor& tags = *form->Etiket;
    form->Show();
    tags.SetFocus();
    // No sign follows iş, so it is still being typed and is not among the tags yet.
    form->Type("a, b;acil iş");  // each sign ends a text, a blank too
    CHECK(tags.Tags.CommaText() == "a,b,acil" && form->Take() == "+1a +2b +3acil");
    form->Type("\ta");
    CHECK(tags.Tags.Count() == 4 && form->Sonra->Text() == "a");  // leaving finishes the text
    tags.SetFocus();
    form->Type("b\nyeni\n");  // one that is there already is dropped
    CHECK(tags.Tags.CommaText() == "a,b,acil,iş,yeni");
    // With no text being typed, Backspace removes the last tag. The log still holds the additions
    // before it, hence endsWith.
    form->Key(VK_BACK);
    CHECK(tags.Tags.Count() == 4 && form->Take().endsWith("-4yeni"));
    form->Key(VK_ESCAPE);
    CHECK(tags.Focused());

    form->Click(tags.Places()[1].box.x + 2);
    // Places is read again for each click. A click on the cross removes the tag without reporting
    // a tag click as well.
    form->Click(tags.Places()[1].cross + 2);
    CHECK(form->Take() == "!1b -1b" && tags.Tags.Count() == 3);
    // Copy has to come before Delete, which empties the whole list here.
    form->Key('C', ssCtrl);
    form->Key(VK_DELETE);
    CHECK(tags.Tags.Count() == 0 && TClipboard::AsText() == "a,acil,iş");
    TClipboard::SetAsText("x y");
    form->Key('V', ssCtrl);
    CHECK(tags.Tags.Count() == 2);

    tags.SetWidth(110);  // too narrow for crosses: all of a box is the text
    CHECK(!tags.Places()[1].cross);
    tags.AutoHeight = true;
    tags.Tags.SetCommaText("birinci,ikinci,üçüncü");
    tags.SetMultiLine(true);
    // The tags no longer fit in one row, so the third box lies lower and the editor grows with it.
    CHECK(tags.Height() > 90 && tags.Places()[2].box.y > tags.Places()[0].box.y
        && tags.Places()[0].box.y == TTagEditor::Spacing);
    form->Free();
    return failures;
}
