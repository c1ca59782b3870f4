// Texts in a tree. The control knows which rows show, which is selected and what it has scrolled to; a renderer draws.
#pragma once
#include "platform/ui/control.h"
class TTreeNodes;
class TTreeView;

class TTreeNode {  // lives until it, a node above it, or all nodes are removed
public:
    const QString& Text() const { return text; }
    void SetText(const QString& newText);
    TTreeNode* Parent() const { return parent; }  // null at the top
    int Level() const { return parent ? parent->Level() + 1 : 0; }
    int Count() const { return int(children.size()); }
    TTreeNode& Item(int i) const { return *children.at(size_t(i)); }
    bool Expanded() const { return expanded; }
    void Expand(bool recurse = false);
    void Collapse(bool recurse = false);      // a selection below it moves up to it
    bool Holds(const TTreeNode* node) const;  // itself included
    intptr_t Data = 0;                        // the owner's key
    const int Serial = NextSerial();          // above 0, and never given again
private:
    friend class TTreeNodes;
    TTreeNode(TTreeNodes& all, TTreeNode* above, const QString& caption) : nodes(all), parent(above), text(caption) {}
    static int NextSerial();
    void SetExpanded(bool on, bool recurse);
    TTreeNodes& nodes;
    TTreeNode* const parent;
    QString text;
    std::vector<std::unique_ptr<TTreeNode>> children;
    bool expanded = false;
};

class TTreeNodes {
public:
    explicit TTreeNodes(TTreeView& owner) : view(owner) {}
    TTreeNode& Add(const QString& text) { return AddChild(nullptr, text); }  // at the top, after the others
    TTreeNode& AddChild(TTreeNode* parent, const QString& text);
    void Delete(TTreeNode& node);  // with what is below it
    void Clear();
    // Each node before those below it.
    const std::vector<TTreeNode*>& All() const;
    const std::vector<TTreeNode*>& Rows() const;  // those that nothing collapsed hides
    int Count() const { return int(All().size()); }
    TTreeNode& operator[](int i) const { return *All().at(size_t(i)); }
    TTreeNode* FindData(intptr_t data) const;
private:
    friend class TTreeNode;
    using TList = std::vector<std::unique_ptr<TTreeNode>>;
    void Changed();
    void List(const TList& level, bool shown) const;
    void Refresh() const;
    TTreeView& view;
    TList top;
    mutable std::vector<TTreeNode*> all, rows;
    mutable bool stale = false;
};

class TTreeView : public TWinControl {
public:
    explicit TTreeView(TComponent* owner, const char* name = "");
    TTreeNodes Items{*this};
    TTreeNode* Selected() const { return selected; }
    void SetSelected(TTreeNode* node);  // opens the way to it; a change runs OnChange
    int SelectedRow() const;            // -1: none
    void FullExpand();
    int TopRow() const { return topRow; }
    void SetTopRow(int row);

    static constexpr int RowHeight = 24, Indent = 18, Border = 2;
    int VisibleRowCount() const { return std::max(1, (Height() - 2 * Border) / RowHeight); }
    TTreeNode* GetNodeAt(int y) const;
    bool OnButton(const TTreeNode& node, int x) const;  // the mark that opens and closes it
    void UserPress(int x, int y);                       // the mark toggles; the text selects and runs OnClick
    QString HintAt(int x, int y) const override;        // the node's text
    bool KeyAction(uint16_t key, unsigned shift) override;
    void CharAction(char16_t key) override;  // the next row that begins with the letter
    TNotifyEvent OnChange;
private:
    void SelectRow(int row);
    TTreeNode* selected = nullptr;
    int topRow = 0;
};
