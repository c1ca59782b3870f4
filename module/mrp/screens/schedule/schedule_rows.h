// The rows of a schedule's two grids, read from its lines as they are. Both have a column for each period.
#pragma once
#include "module/mrp/engine/schedule/mps_engine.h"
#include "module/ui/grids/cx_grid.h"

class TPeriodGrid : public TKorvanCxGrid {  // scrolls with the one above or below it
public:
    using TKorvanCxGrid::TKorvanCxGrid;
    TRef<TPeriodGrid> Beside;
    void ScrollHorizontally(int first) override;
};

enum TScheduleColumn : int8_t { scCode = -6, scName, scVariant, scUnit, scOnHand, scFigure };  // periods count from 0

class TScheduleRows : public TGridRows {  // what each line makes in each period; the user may type over it
public:
    void Show(mps::TMPSEngine* schedule);
    mps::TStockItem* Line(int rec) const { return rec >= 0 && rec < Count() ? lines[size_t(rec)] : nullptr; }
    int Count() const override { return int(lines.size()); }
    QVariant Get(int rec, const TGridCol& col) const override;
    // An emptied cell keeps its quantity until the next planning, which calculates it.
    void Set(int rec, const TGridCol& col, const QVariant& value) override;
    bool Delete(int) override { return false; }

private:
    mps::TMPSEngine* schedule = nullptr;
    std::vector<mps::TStockItem*> lines;
};

class TFigureRows : public TGridRows {  // what is behind the quantities of one line
public:
    const mps::TStockItem* Line = nullptr;
    int Count() const override;
    QVariant Get(int rec, const TGridCol& col) const override;
    void Set(int, const TGridCol&, const QVariant&) override {}
    bool Delete(int) override { return false; }
};
