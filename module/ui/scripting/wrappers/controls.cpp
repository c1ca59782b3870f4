// Edits, memos, combo boxes, check lists, paint boxes and browsers.
#include "module/ui/scripting/graph_objects.h"
#include "module/ui/scripting/handles.h"
#include "module/ui/scripting/string_objects.h"
#include "module/ui/scripting/wrappers/wrappers.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/web_view.h"
#include "platform/ui/drawing/canvas.h"

namespace {
QString UnlessPassword(const KorTComponent& edit, const QString& text)
{
    return HoldsPassword(edit.Component()) ? QString() : text;
}

const TScriptMembers& EditMembers()
{
    using T = KorTComponent;
    using C = TTextControl;
    static const TScriptMembers members("IKorTCustomEdit",
        {{"Text", [](T& o) { return UnlessPassword(o, o.As<C>().Text()); },
             [](T& o, QString text) { o.As<C>().SetTextFromOutside(text); }},
            {"SelText", [](T& o) { return UnlessPassword(o, o.As<C>().SelText()); },
                [](T& o, QString text) { o.As<C>().SetSelText(text); }},
            {"SelLength", [](T& o) { return o.As<C>().SelLength(); },
                [](T& o, int length) { o.As<C>().SetSelLength(std::clamp(length, 0, INT32_MAX / 2)); }},
            WRAPPED_PAIR(C, SelStart), WRAPPED_PAIR(C, ReadOnly), WRAPPED_CALL(C, Clear), WRAPPED_CALL(C, SelectAll),
            SCRIPT_GET(T, "ClearSelection", o.As<C>().SetSelText({})), WRAPPED_CALL(C, CopyToClipboard),
            WRAPPED_CALL(C, CutToClipboard), WRAPPED_CALL(C, PasteFromClipboard), WRAPPED_CALL(C, Undo),
            WRAPPED_CALL(C, ClearUndo)},
        nullptr, &WinControlMembers());
    return members;
}

const TScriptMembers& MemoMembers()
{
    static const TScriptMembers members("IKorTMemo",
        {SCRIPT_GET(KorTComponent, "Lines", new TKorStrings(o.Component(), o.As<TMemo>().Lines)),
            WRAPPED_PAIR(TMemo, WordWrap)},
        nullptr, &EditMembers());
    return members;
}

struct TComboFlags : TComponent {  // stored as they come: all boxes behave alike in these
    explicit TComboFlags(TComboBox& box) : TComponent(&box) {}
    bool AutoCloseUp = false, AutoComplete = true;
};

const TScriptMembers& ComboBoxMembers()
{
    using T = KorTComponent;
    using C = TComboBox;
    static const TScriptMembers members("IKorTComboBox",
        {SCRIPT_GET(T, "Items", new TKorStrings(o.Component(), o.As<C>().Items)), WRAPPED_PAIR(C, ItemIndex),
            WRAPPED_PAIR(C, Sorted), WRAPPED_FIELD(C, DropDownCount),
            {"DropDowned", [](T& o) { return o.As<C>().DroppedDown(); },
                [](T& o, bool open) { o.As<C>().SetDroppedDown(open); }},
            SCRIPT_FIELD(T, "AutoCloseUp", ScriptsPartOf<TComboFlags>(o.As<C>()).AutoCloseUp),
            SCRIPT_FIELD(T, "AutoComplete", ScriptsPartOf<TComboFlags>(o.As<C>()).AutoComplete)},
        nullptr, &WinControlMembers());
    return members;
}

const TScriptMembers& CheckListMembers()
{
    using T = KorTComponent;
    using C = TCheckListBox;
    static const TScriptMembers members("IKorTCheckListBox",
        {{"GetChecked", [](T& o, int i) { return o.As<C>().Checked(ListIndex(i, o.As<C>().Items.Count())); }},
            {"SetChecked",
                [](T& o, int i, bool on) { o.As<C>().SetChecked(ListIndex(i, o.As<C>().Items.Count()), on); }}},
        nullptr, &WinControlMembers());
    return members;
}

const TScriptMembers& PaintBoxMembers()
{
    static const TScriptMembers members("IKorTPaintBox",
        {SCRIPT_GET(KorTComponent, "Canvas", WrapCanvas(o.As<TPaintBox>()))}, nullptr, &ControlMembers());
    return members;
}

// The page lives in another process: a script reads it, as "Document.body.innerText".
const TScriptMembers& DocumentMembers()
{
    using T = KorTComponent;
    using C = TKorWebBrowser;
    static const TScriptMembers members("HTMLDocument",
        {SCRIPT_GET(T, "Body", TScriptValue(&o)), SCRIPT_GET(T, "URL", o.As<C>().Url()),
            SCRIPT_GET(T, "InnerText", o.As<C>().SaveToString(wbsBodyText)),
            SCRIPT_GET(T, "InnerHTML", o.As<C>().SaveToString(wbsBodyHTML))});
    return members;
}

const TScriptMembers& BrowserMembers()
{
    using T = KorTComponent;
    using C = TKorWebBrowser;
    static const TScriptMembers members("IKorTWebBrowser",
        {{"Navigate", [](T& o, QString address) { o.As<C>().NavigateToURL(address); }},
            {"SetDisplayHTML", [](T& o, QString html) { o.As<C>().LoadFromString(html); }},
            SCRIPT_GET(T, "Document", o.As<C>().Loads() ? new T(o.Component(), DocumentMembers()) : nullptr)},
        nullptr, &WinControlMembers());
    return members;
}
}

const TScriptMembers* StandardControlMembers(TComponent& component)
{
    if (dynamic_cast<TMemo*>(&component))
        return &MemoMembers();
    if (dynamic_cast<TCustomEdit*>(&component))
        return &EditMembers();
    if (dynamic_cast<TComboBox*>(&component))
        return &ComboBoxMembers();
    if (dynamic_cast<TCheckListBox*>(&component))
        return &CheckListMembers();
    if (dynamic_cast<TPaintBox*>(&component))
        return &PaintBoxMembers();
    return dynamic_cast<TKorWebBrowser*>(&component) ? &BrowserMembers() : nullptr;
}
