// In which unit the fields show the line that is being typed. The line itself counts in the first unit of its stock,
// whatever they show: a field that is entered shows goods in the unit of the line, and prices as they are meant.
#pragma once
#include "module/invoice/form/form_part.h"

class TShownUnits : public TFormPart {
public:
    explicit TShownUnits(TGnlFatFrm& entry) : TFormPart(entry) {}
    void Enter(const TWinControl* field);
    void Leave(const TWinControl* field);  // then all show the first unit again
    void Forget() { Show(nullptr); }       // another line comes into the editor
    void Follow() { Show(edited); }        // the line has got another unit, or one of another size
    // Who measures the unit of a line changes what a piece of it costs. A setting leaves stored lines their prices.
    bool PriceFollowsSize() const;

private:
    struct TFactors {  // so many as shown for each that the line holds
        double goods = 1, freeGoods = 1, price = 1, foreign = 1;
        bool named = false;  // the unit, in the captions
    };
    TFactors While(const TWinControl* field) const;
    void CountPrice(bool foreign, double unit, TFactors& shown) const;
    bool KeepsPriceOfUnit(bool foreign) const;
    void KeepPriceOfUnit(bool foreign) const;
    bool IsTimber() const;
    void Show(const TWinControl* field);
    void ShowCaptions() const;

    const TWinControl* edited = nullptr;
    bool named = false;
};
