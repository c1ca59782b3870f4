#include "platform/ui/controls/tick_list.h"
#include "platform/base/errors.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout.h"

TTickList::TTickList(TComponent* owner) : TPanel(owner)
{
    SetVisible(false);
    SetBevelOuter(bvRaised);
    Ara->OnChange = Method(this, &TTickList::Fill);
    Liste->OnClickCheck = Method(this, &TTickList::Ticked);
    OnExit = Method(this, &TTickList::Left);
}

void TTickList::Open(TControl& below, const TBounds& at, TLines newLines, TTick newTick)
{
    TForm* form = below.Form();
    if (!form)
        return;
    asker = below.AsWindow();
    lines = std::move(newLines);
    tick = std::move(newTick);
    int x = at.x, y = at.y + at.h;
    for (const TControl* control = &below; control && control != form; control = control->Parent()) {
        x += control->Left();
        y += control->Top();
        if (auto* box = dynamic_cast<const TScrollBox*>(control->Parent())) {
            x -= box->ScrollLeft();
            y -= box->ScrollTop();
        }
    }
    SetParent(form);
    Ara->SetText(QString());
    Fill(this);
    int wide = at.w;
    for (int i = 0; i < std::min(Liste->Items.Count(), 100); i++)
        wide = std::max(wide, TextWidth(Liste->Items[i]) + 50);
    wide = std::clamp(wide, 200, 420);
    const int high = std::min({36 + 22 * std::max(Liste->Items.Count(), 4), 320, form->ClientHeight()});
    SetBounds(std::max(std::min(x, form->ClientWidth() - wide), 0),
        std::max(std::min(y, form->ClientHeight() - high), 0), wide, high);
    Realign();
    SetVisible(true);
    BringToFront();
    Ara->SetFocus();
    form->CellKey = Method(this, &TTickList::Key);
}

void TTickList::Close()
{
    if (!Visible())
        return;
    if (!asker || !asker->SetFocus())  // leaving hides the list
        SetVisible(false);
}

void TTickList::Fill(TComponent*)
{
    const auto found = lines(Ara->Text());
    shown.clear();
    QStringList texts;
    for (const TLine& line : found) {
        if (texts.size() == Most) {
            texts += CommonText(9102).replace("%d", QString::number(Most));
            break;
        }
        texts += QString(line.text).replace('\n', ' ');
        shown.push_back(line.on);
    }
    Liste->Items.SetText(texts.join('\n'));
    for (size_t i = 0; i < shown.size(); i++)
        Liste->SetChecked(int(i), shown[i]);
    if (texts.size() > Most)
        Liste->SetItemEnabled(Most, false);
    Liste->SetTopIndex(0);
}

void TTickList::Ticked(TComponent*)
{
    for (size_t i = 0; i < shown.size(); i++)
        if (const bool on = Liste->Checked(int(i)); on != shown[i]) {
            shown[i] = on;
            tick(int(i), on);
        }
}

void TTickList::Key(uint16_t& key, unsigned)
{
    if (!Contains(Form()->ActiveControl()))
        return;
    if (key == VK_DOWN && Ara->Focused()) {
        if (Liste->ItemIndex() < 0)
            Liste->SetItemIndex(0);
        Liste->SetFocus();
    } else if (key == VK_RETURN || key == VK_ESCAPE)
        Close();
    else
        return;
    key = 0;
}
