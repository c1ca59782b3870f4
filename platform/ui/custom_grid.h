// What all grids share: how a cell looks, how a grid is drawn and scrolled. The grid knows every place in it; a renderer walks over
// the cells with Draw, shows two scroll bars, and hands the mouse back.
#pragma once
#include "platform/ui/control.h"

enum TTick : uint8_t { tkNone, tkOff, tkOn };
enum class TCellRole : uint8_t { Cell, Title, Group, Filter, Total };

struct TCellLook {
    static constexpr TColor Theme = 0x20000000;         // the renderer's own colour
    QString text;                                       // what is shown; the value of the cell stays
    TColor color = Theme, background = Theme;
    TCellRole role = TCellRole::Cell;
    uint8_t alignment = 0;                              // 0 left, 1 right, 2 centre
    TTick tick = tkNone;                                // a box in place of the text
    bool bold = false, underline = false;
    bool grey = false;                                  // cannot be chosen
    bool selected = false;                              // of a chosen row
    bool current = false;                               // the one cell that the keys work on
    bool odd = false;                                   // every second row, for a slight shade
    int8_t sorted = 0;                                  // title: 1 upwards, -1 downwards
    const char* icon = nullptr;                         // name of a picture before the text
};

struct TScrollRange { int first = 0, page = 1, count = 0; };      // all shown when page reaches count

class TCustomGrid : public TWinControl {
public:
    using TWinControl::TWinControl;
    // Every cell that is at least partly in view, with its place in the grid. Lines run along its right and lower edge.
    using TDrawCell = std::function<void(const TBounds& at, const TCellLook& look)>;
    virtual void Draw(const TDrawCell& cell) const = 0;
    virtual TScrollRange Vertical() const = 0;
    virtual TScrollRange Horizontal() const = 0;
    virtual void ScrollVertically(int first) = 0;
    virtual void ScrollHorizontally(int first) = 0;
};
