/*
 * Shows a TTreeView and passes the mouse on to it. Selection, open nodes and top row live in the
 * control, while the view owns just the scroll bar. A moved bar sets the control's top row, and
 * Take writes the control's state back into the bar.
 */
#include "platform/desktop/view.h"
#include "platform/ui/controls/tree_view.h"
#include <QScrollBar>

namespace {
class TreeView : public View {
public:
    TreeView(TTreeView& tree, QWidget* parent) : View(tree, parent), bar(Qt::Vertical, this)
    {
        QObject::connect(&bar, &QScrollBar::valueChanged, this, [this](int top) {
            // The bar lives on until the view is deleted, which is later than the moment its
            // control is freed.
            if (Alive())
                As<TTreeView>().SetTopRow(top);
        });
    }
protected:
    void resizeEvent(QResizeEvent*) override { bar.setGeometry(width() - 13, 1, 12, height() - 2); }

    void Take(TChanges changes) override
    {
        View::Take(changes);
        auto& tree = As<TTreeView>();
        // With 30 rows and room for 10 the top row may go up to 20. With 5 rows this is 0 and the
        // bar disappears.
        const int hidden = qMax(0, int(tree.Items.Rows().size()) - tree.VisibleRowCount());
        if (tree.TopRow() > hidden)  // rows went, or it has grown
            tree.SetTopRow(hidden);
        // Setting range and value would otherwise call SetTopRow from within the update.
        const QSignalBlocker quiet(&bar);
        bar.setPageStep(tree.VisibleRowCount());
        bar.setRange(0, hidden);
        bar.setValue(tree.TopRow());
        bar.setVisible(hidden > 0);
    }

    void Paint(QPainter& painter) override
    {
        constexpr int border = TTreeView::Border, indent = TTreeView::Indent, step = TTreeView::RowHeight;
        const auto& tree = As<TTreeView>();
        look::Field(painter, rect(), State(), ColorOf(tree.Color(), Lit() ? look::Surface : look::Locked));
        painter.setClipRect(rect().adjusted(border, border, -border, -border));
        // Asks with the same GetNodeAt as a double press does, and ends at the lower edge or after
        // the last node.
        for (int y = border; const TTreeNode* node = y < height() ? tree.GetNodeAt(y) : nullptr; y += step) {
            const QRect row(border, y, width() - 2 * border, step);
            const QRect mark(border + node->Level() * indent, y, indent, step);
            if (node == tree.Selected())
                painter.fillRect(row, Active() ? look::AccentPale : look::Dim);
            if (node->Count())
                look::Arrow(painter, mark, node->Expanded() ? Qt::DownArrow : Qt::RightArrow, look::Quiet);
            const QRect text = row.adjusted(mark.right() + 2, 0, -6, 0);
            painter.setPen(Lit() ? ColorOf(tree.Font().Color, look::Text) : look::Faint);
            painter.drawText(text, Qt::AlignVCenter | Qt::TextSingleLine,
                painter.fontMetrics().elidedText(node->Text(), Qt::ElideRight, text.width()));
        }
    }

    void Press(QPoint at, unsigned) override { As<TTreeView>().UserPress(at.x(), at.y()); }
    void Lift(QPoint) override {}  // the choice ran OnClick

    void DoublePress(QPoint at, unsigned shift) override
    {
        const auto& tree = As<TTreeView>();
        // Two quick clicks on a node's button count as two presses, not as a double click.
        if (const TTreeNode* node = tree.GetNodeAt(at.y()))
            tree.OnButton(*node, at.x()) ? Press(at, shift) : View::DoublePress(at, shift);
    }

    bool Wheel(int angle, bool sideways) override
    {
        if (sideways || !bar.isVisible())
            return false;
        // An angle of 120 moves three rows up, 60 moves one, since 1.5 is cut. The bar keeps the
        // value in range and its signal tells the control.
        bar.setValue(bar.value() - angle * 3 / 120);
        return true;
    }
private:
    QScrollBar bar;
};
}

View* MakeTree(TControl& control, QWidget* parent)
{
    auto* tree = dynamic_cast<TTreeView*>(&control);
    return tree ? new TreeView(*tree, parent) : nullptr;
}
