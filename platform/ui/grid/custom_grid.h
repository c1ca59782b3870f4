// What all grids share: how a cell looks, how a grid is drawn and scrolled. The grid knows every place in it; a
// renderer walks over the cells with Draw, shows two scroll bars, and hands the mouse back.
#pragma once
#include "platform/ui/control.h"

enum TTick : uint8_t { tkNone, tkOff, tkOn };
enum class TCellRole : uint8_t { Cell, Title, Group, Filter, Total };

struct TCellLook {
    QString text;  // what is shown; the value of the cell stays
    TColor color = clDefault, background = clDefault;
    TCellRole role = TCellRole::Cell;
    TAlignment alignment = taLeftJustify;
    TTick tick = tkNone;  // a box in place of the text
    bool bold = false, underline = false;
    bool grey = false;           // cannot be chosen
    bool selected = false;       // of a chosen row
    bool current = false;        // the one cell that the keys work on
    bool odd = false;            // every second row, for a slight shade
    int8_t sorted = 0;           // title: 1 upwards, -1 downwards
    TTick values = tkNone;       // title: a mark that opens the list of values; tkOn: some are chosen
    const char* icon = nullptr;  // name of a picture before the text
    bool italic = false, strikeout = false;
    int16_t fontPercent = 100;
    std::array<uint8_t, 4> borders{};  // left, right, top, bottom: pixels of a dark line
};

struct TScrollRange {
    int first = 0, page = 1, count = 0;
};  // all shown when page reaches count

class TCustomGrid : public TWinControl {
public:
    explicit TCustomGrid(TComponent* owner, const char* name = "") : TWinControl(owner, name)
    {
        TabStop = true;
        SetShowHint(true);
    }
    QString HintAt(int x, int y) const override;  // the whole text of a cell that is too narrow for it
    // Every cell that is at least partly in view, with its place in the grid. Lines run along its right and lower edge.
    using TDrawCell = std::function<void(const TBounds& at, const TCellLook& look)>;
    virtual void Draw(const TDrawCell& cell) const = 0;
    virtual TScrollRange Vertical() const = 0;
    virtual TScrollRange Horizontal() const = 0;
    virtual void ScrollVertically(int first) = 0;
    virtual void ScrollHorizontally(int first) = 0;
    // what a scroll bar covers of the right or the lower edge, where there is more to see
    static constexpr int BarSize = 13;

    // The left mouse button, in pixels of the grid.
    virtual void Press(int x, int y, unsigned shift) = 0;
    virtual void Drag(int x, int y) = 0;
    virtual void Lift(int x, int y) = 0;
    virtual void DoublePress(int x, int y) = 0;
    virtual bool CellTakesText() { return false; }  // the current one can be written into
    // of this place; null: that of the control
    virtual class TPopupMenu* MenuAt(int /*x*/, int /*y*/) { return nullptr; }
    virtual TCursor CursorAt(int /*x*/, int /*y*/) const { return crDefault; }
};
