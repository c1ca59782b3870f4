// Trees. A script knows a node by its serial number.
#include "module/ui/scripting/handles.h"
#include "module/ui/scripting/wrappers/wrappers.h"
#include "platform/ui/controls/tree_view.h"

namespace {
// An empty handle ends in RaiseGone, so the wrappers below, which a script may keep after the tree
// is freed, reach its nodes through here.
TTreeNodes& NodesOf(const TRef<TTreeView>& tree)
{
    if (!tree)
        RaiseGone();
    return tree->Items;
}

// Searches the nodes afresh at each call. A node removed since the script got its number therefore
// raises, where a kept pointer would dangle.
TTreeNode& NodeOf(const TRef<TTreeView>& tree, int serial)
{
    const std::vector<TTreeNode*>& all = NodesOf(tree).All();
    const auto found = std::ranges::find(all, serial, &TTreeNode::Serial);
    if (found == all.end())
        RaiseGone();
    return **found;
}

// Serial 0 means "no node" and is fixed at construction, so an object from GetNewTreeNode stays
// detached and its text goes to "own" for good.
class TKorTreeNode : public TScriptObject {  // without a node it keeps a text of its own
public:
    TKorTreeNode(const TRef<TTreeView>& of, const TTreeNode* node) : tree(of), serial(node ? node->Serial : 0) {}
    const TScriptMembers& Members() const override
    {
        using T = TKorTreeNode;
        static const TScriptMembers members("IKorTreeNode",
            {SCRIPT_GET(T, "IntNodeAdr", o.serial),
                {"Text", [](T& o) { return o.serial ? NodeOf(o.tree, o.serial).Text() : o.own; },
                    [](T& o, QString text) {
                        if (o.serial)
                            NodeOf(o.tree, o.serial).SetText(text);
                        else
                            o.own = text;
                    }}});
        return members;
    }
private:
    const TRef<TTreeView> tree;
    const int serial;
    QString own;
};

class TKorTreeNodes : public TScriptObject {
public:
    explicit TKorTreeNodes(TTreeView& of) : tree(&of) {}
    const TScriptMembers& Members() const override
    {
        using T = TKorTreeNodes;
        // "Items" checks the index against the present count before it subscripts. It answers with
        // a serial, which a script can hand to "AddChild" as the parent.
        static const TScriptMembers members("IKorTreeNodes",
            {SCRIPT_GET(T, "Count", NodesOf(o.tree).Count()), SCRIPT_GET(T, "Clear", NodesOf(o.tree).Clear()),
                SCRIPT_GET(T, "GetNewTreeNode", new TKorTreeNode(o.tree, nullptr)),
                {"Add", [](T& o, QString text) { NodesOf(o.tree).Add(text); }},
                {"AddChild", [](T& o, int parent, QString text) { return o.AddChild(parent, text); }},
                {"Items", [](T& o, int i) { return NodesOf(o.tree)[ListIndex(i, NodesOf(o.tree).Count())].Serial; }}},
            "Items");
        return members;
    }
private:
    int AddChild(int parentSerial, const QString& text) const
    {
        // Parent 0 means none. Another serial is resolved before the insertion, so a stale one
        // raises and leaves the tree unchanged.
        TTreeNode* parent = parentSerial ? &NodeOf(tree, parentSerial) : nullptr;
        const int serial = NodesOf(tree).AddChild(parent, text).Serial;
        if (parent)
            parent->Expand(true);
        return serial;
    }
    const TRef<TTreeView> tree;
};
}

const TScriptMembers* TreeMembers(TComponent& component)
{
    using T = KorTComponent;
    using C = TTreeView;
    // With nothing selected, "Selected" gives an object whose IntNodeAdr is 0. Its setter swallows
    // the value: an assignment neither raises nor moves the selection.
    static const TScriptMembers members("IKorTTreeView",
        {SCRIPT_GET(T, "Items", new TKorTreeNodes(o.As<C>())),
            {"Selected", [](T& o) { return new TKorTreeNode(&o.As<C>(), o.As<C>().Selected()); }, [](TScriptValue) {}}},
        nullptr, &WinControlMembers());
    // Null tells the caller that this table does not fit. The same cast is what As<C>() in the
    // rows relies on.
    return dynamic_cast<C*>(&component) ? &members : nullptr;
}
