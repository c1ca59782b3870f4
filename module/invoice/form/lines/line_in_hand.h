// The line that is being typed: how many goods it holds, and in which unit they are counted. It holds first units of
// its stock, whatever its fields show (shown_units.h): nobody converts what he reads or writes here.
#pragma once
#include "module/invoice/form/form_part.h"

class TLineInHand : public TFormPart {
public:
    explicit TLineInHand(TGnlFatFrm& entry) : TFormPart(entry) {}

    double Goods() const;  // pieces, or parcels
    void SetGoods(double goods) const;
    void Recount(double goods) const;  // the same counted otherwise: what was typed is typed still
    double FreeGoods() const;
    void SetFreeGoods(double goods) const;

    int Unit() const;  // 1 to 5, as the stock card names them
    void SetUnit(int unit) const;
    double UnitFactor() const;                              // so many of it are one of the first; 0: nobody knows
    double Said() const { return Goods() * UnitFactor(); }  // so many of its unit
    double InFirstUnit(double said) const;
    bool IsSaidInUnit() const;  // by whoever types: else documents ask for none
};
