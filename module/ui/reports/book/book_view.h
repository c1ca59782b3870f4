// A book on the screen: column letters, row numbers, frozen panes, a tab for each sheet, typing into cells.
#pragma once
#include "module/ui/reports/book/report_book.h"
#include "platform/ui/grid/custom_grid.h"

class TBookView : public TCustomGrid {
public:
    TBookView(TComponent* owner, IRaporBook& book) : TCustomGrid(owner, "RaporBook"), book(book) {}
    IRaporBook& Book() const { return book; }
    void Outdated();  // cheap enough for every cell that is written
    void ShowActiveCell();
    // 0 for the row of letters and the column of numbers; false: there is no cell
    bool CellAt(int x, int y, int& row, int& col) const;

    void Draw(const TDrawCell& cell) const override;
    TScrollRange Vertical() const override;
    TScrollRange Horizontal() const override;
    void ScrollVertically(int first) override;
    void ScrollHorizontally(int first) override;
    QString HintAt(int x, int y) const override;
    TCursor CursorAt(int x, int y) const override;
    void Press(int x, int y, unsigned shift) override;
    void Drag(int x, int y) override;
    void Lift(int x, int y) override;
    void DoublePress(int x, int y) override;
    bool PopupKey(uint16_t key, unsigned shift) override;
    bool KeyAction(uint16_t key, unsigned shift) override;
    void CharAction(char16_t key) override;
    void DoExit() override;
private:
    struct TBand {  // a row or column in view
        int number, start, size;
    };
    using TBands = std::vector<TBand>;
    TBands RowBands() const;
    TBands ColumnBands() const;
    TBands Tabs() const;
    int Scaled(int pixels) const { return pixels * book.ViewScale() / 100; }
    int RowPixels(int row) const;
    int NumbersWidth() const;
    int RoomHeight() const;
    bool LinkAt(int x, int y, int& row, int& col) const;
    int EdgeAt(int x, int y) const;  // the column whose right edge is there; 0: none
    TCellLook Look(int row, int col) const;
    void DrawRow(const TBand& row, const TBands& columns, const TDrawCell& cell) const;
    void MoveTo(int row, int col, bool extend);
    void EndTyping();
    IRaporBook& book;
    std::optional<QString> typed;
    int endRow = 1, endCol = 1;  // the corner of the selection that moves
    int sizing = 0;              // the column whose edge the mouse holds
    mutable bool outdated = false;
};
