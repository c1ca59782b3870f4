/*
 * Drives a tree view of four nodes, in a form with room for two rows, first by keys, then by code
 * and mouse. After each move it checks the selected node, the rows that are open to view and,
 * later, the scroll position. The steps build on one another: a key starts from the selection and
 * the open nodes that the key before it left.
 */
#include "platform/base/check.h"
#include "platform/ui/controls/tree_view.h"
#include "platform/ui/form.h"

struct TTreeForm : TForm {
    TTreeForm() : TForm(nullptr, "TreeForm") {}
    Ctl<TTreeView> Tree{this, "Tree", {.at = {0, 0, 200, 52}}};  // two rows
};

int main()
{
    auto* form = TForm::New<TTreeForm>();
    TTreeView& tree = *form->Tree;
    TTreeNode& a = tree.Items.Add("a");
    tree.Items.Add("İl");
    TTreeNode& b = tree.Items.AddChild(&a, "b");
    TTreeNode& c = tree.Items.AddChild(&b, "c");
    form->Show();
    // Items are indexed in tree order (a, b, c, İl) though "İl" was added second. Rows counts only
    // what open parents show.
    CHECK(tree.Items.Count() == 4 && &tree.Items[2] == &c && tree.Items.Rows().size() == 2);

    // After each key: the selected text, and the number of rows.
    const std::pair<uint16_t, const char*> steps[] = {{VK_DOWN, "a2"}, {VK_RIGHT, "a3"}, {VK_RIGHT, "b3"},
        {VK_RIGHT, "b4"}, {VK_END, "İl4"}, {VK_UP, "c4"}, {VK_LEFT, "b4"}, {VK_LEFT, "b3"}, {VK_HOME, "a3"}};
    for (const auto& [key, expected] : steps) {
        form->Key(key);
        CHECK(tree.Selected()->Text() + QString::number(tree.Items.Rows().size()) == expected);
    }
    form->Char('i');
    CHECK(tree.Selected()->Text() == "İl");

    tree.SetSelected(&c);  // opens the way, and scrolls
    // The rows are now a, b, c, İl. With b on top, c is the second row shown, which y = 30 hits.
    CHECK(b.Expanded() && tree.TopRow() == 1 && tree.GetNodeAt(30) == &c);
    tree.UserPress(25, 10);  // the mark of "b"
    CHECK(!b.Expanded() && tree.Selected() == &b);
    tree.Items.Delete(b);
    CHECK(tree.Selected() == &a && tree.Items.Count() == 2);
    tree.Items.Clear();
    CHECK(!tree.Selected() && !tree.GetNodeAt(10));
    form->Free();
    return failures;
}
