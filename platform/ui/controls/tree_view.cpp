#include "platform/ui/controls/tree_view.h"
#include "platform/ui/form.h"

// ---- A node

void TTreeNode::SetText(const QString& newText)
{
    text = newText;
    nodes.view.Changed(TChange::Items);
}

bool TTreeNode::Holds(const TTreeNode* node) const { return node && (node == this || Holds(node->parent)); }

void TTreeNode::SetExpanded(bool on, bool recurse)
{
    expanded = on;
    if (recurse)
        for (const auto& child : children)
            child->SetExpanded(on, true);
}

void TTreeNode::Expand(bool recurse)
{
    SetExpanded(true, recurse);
    nodes.Changed();
}

void TTreeNode::Collapse(bool recurse)
{
    SetExpanded(false, recurse);
    nodes.Changed();
    if (Holds(nodes.view.Selected()))
        nodes.view.SetSelected(this);
}

// ---- All nodes

void TTreeNodes::Changed()
{
    stale = true;
    view.Changed(TChange::Items);
}

TTreeNode& TTreeNodes::AddChild(TTreeNode* parent, const QString& text)
{
    TTreeNode& node = *(parent ? parent->children : top).emplace_back(new TTreeNode(*this, parent, text));
    Changed();
    return node;
}

void TTreeNodes::Delete(TTreeNode& node)
{
    if (node.Holds(view.Selected()))
        view.SetSelected(node.parent);
    std::erase_if(node.parent ? node.parent->children : top, [&](const auto& each) { return each.get() == &node; });
    Changed();
}

void TTreeNodes::Clear()
{
    view.SetSelected(nullptr);
    top.clear();
    Changed();
    view.SetTopRow(0);
}

void TTreeNodes::List(const TList& level, bool shown) const
{
    for (const auto& node : level) {
        all.push_back(node.get());
        if (shown)
            rows.push_back(node.get());
        List(node->children, shown && node->expanded);
    }
}

void TTreeNodes::Refresh() const
{
    if (!std::exchange(stale, false))
        return;
    all.clear();
    rows.clear();
    List(top, true);
}

const std::vector<TTreeNode*>& TTreeNodes::All() const
{
    Refresh();
    return all;
}

const std::vector<TTreeNode*>& TTreeNodes::Rows() const
{
    Refresh();
    return rows;
}

TTreeNode* TTreeNodes::FindData(intptr_t data) const
{
    const auto found = std::ranges::find(All(), data, &TTreeNode::Data);
    return found == all.end() ? nullptr : *found;
}

// ---- The control

TTreeView::TTreeView(TComponent* owner, const char* name) : TWinControl(owner, name)
{
    TabStop = true;
    parentColor = false;
}

int TTreeView::SelectedRow() const
{
    const std::vector<TTreeNode*>& rows = Items.Rows();
    return selected ? int(std::ranges::find(rows, selected) - rows.begin()) : -1;
}

void TTreeView::SetSelected(TTreeNode* node)
{
    if (std::exchange(selected, node) == node)
        return;
    for (TTreeNode* above = node ? node->Parent() : nullptr; above; above = above->Parent())
        if (!above->Expanded())
            above->Expand();
    if (const int row = SelectedRow(); row >= 0)
        SetTopRow(std::clamp(topRow, row - VisibleRowCount() + 1, row));
    Changed(TChange::Checked);
    OnChange(this);
}

void TTreeView::FullExpand()
{
    for (TTreeNode* node : std::vector(Items.All()))
        node->Expand();
}

void TTreeView::SetTopRow(int row)
{
    topRow = std::clamp(row, 0, std::max(0, int(Items.Rows().size()) - VisibleRowCount()));
    Changed(TChange::Scroll);
}

TTreeNode* TTreeView::GetNodeAt(int y) const
{
    const size_t row = size_t(topRow + (y - Border) / RowHeight);
    return y >= Border && row < Items.Rows().size() ? Items.Rows()[row] : nullptr;
}

bool TTreeView::OnButton(const TTreeNode& node, int x) const
{
    return node.Count() && (x - Border) / Indent == node.Level();
}

QString TTreeView::HintAt(int, int y) const { return GetNodeAt(y) ? GetNodeAt(y)->Text() : Hint(); }

void TTreeView::UserPress(int x, int y)
{
    TTreeNode* node = GetNodeAt(y);
    if (!node || !Usable())
        return;
    if (OnButton(*node, x))
        return node->Expanded() ? node->Collapse() : node->Expand();
    SetSelected(node);
    Click();
}

void TTreeView::SelectRow(int row)
{
    if (const std::vector<TTreeNode*>& rows = Items.Rows(); !rows.empty())
        SetSelected(rows[size_t(std::clamp(row, 0, int(rows.size()) - 1))]);
}

bool TTreeView::KeyAction(uint16_t key, unsigned shift)
{
    if (shift)
        return false;
    const int row = SelectedRow();
    const bool open = selected && selected->Count() && selected->Expanded();
    switch (key) {
    case VK_DOWN: SelectRow(row + 1); break;
    case VK_UP: SelectRow(row - 1); break;
    case VK_NEXT: SelectRow(row + VisibleRowCount()); break;
    case VK_PRIOR: SelectRow(row - VisibleRowCount()); break;
    case VK_HOME: SelectRow(0); break;
    case VK_END: SelectRow(INT_MAX); break;
    case VK_RIGHT:
        if (selected && selected->Count())
            open ? SelectRow(row + 1) : selected->Expand();
        break;
    case VK_LEFT:
        if (open)
            selected->Collapse();
        else if (selected && selected->Parent())
            SetSelected(selected->Parent());
        break;
    default: return false;
    }
    return true;
}

void TTreeView::CharAction(char16_t key)
{
    const std::vector<TTreeNode*>& rows = Items.Rows();
    const size_t next = size_t(SelectedRow() + 1);
    for (size_t i = 0; i < rows.size(); i++)
        if (TTreeNode* node = rows[(next + i) % rows.size()];
            !node->Text().isEmpty() && FoldedKey(node->Text()[0].unicode()) == FoldedKey(key))
            return SetSelected(node);
}

int TTreeNode::NextSerial()
{
    static std::atomic<int> last = 0;
    return ++last;
}
