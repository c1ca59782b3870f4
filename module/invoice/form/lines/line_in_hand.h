// The line that is being typed, as one record: its columns stand in the row of the editor, what its stock and its
// source say beside them in FGnlKalem. It counts first units of its stock, whatever its fields show (shown_units.h):
// nobody converts what he reads or writes here.
#pragma once
#include "module/invoice/form/form_part.h"

class TLineInHand : public TFormPart {
public:
    explicit TLineInHand(TGnlFatFrm& entry) : TFormPart(entry) {}

    TGnlKalem Record() const;  // as far as it is typed

    // What is asked for its stock goes by these, too.
    void SetVariant(const QString& code) const;
    void SetList(const QString& list) const;  // of prices
    bool HasSource() const;                   // it names an order, a waybill or a returned invoice

    // In row, record and field at once.
    void SetDiscounts(const TGnlKalem& line) const;  // those of that line
    void SetUnitOfPrice(int unit) const;             // 1 to 5
    void SetSpecialTaxPrice(double lira, double foreign) const;
    void SetWithheld(bool isWithheld) const;         // part of its VAT; documents without that choice pass over it
    void SetLevy(const TGnlKalemDetay& line) const;  // on packaging (GEKAP)

    double Goods() const;  // pieces, or parcels
    void SetGoods(double goods) const;
    bool HasGoodsAsTyped() const;      // by the user; 0 until then
    void Recount(double goods) const;  // the same counted otherwise: what was typed is typed still
    bool CountsParcels() const;        // in a field and a column of their own
    bool IsHeldApart() const;          // its goods wait for customs, or for an approval
    const char* GoodsColumn() const;   // that Goods reads
    TDBNumber* GoodsField() const;     // in which they are typed, in the unit of the line
    double FreeGoods() const;
    void SetFreeGoods(double goods) const;

    // Free goods that somebody has typed, here or in the source of the line; none: terms gave them.
    using TFreeGoods = TLineVisit::TFreeGoods;
    std::optional<TFreeGoods> TypedFreeGoods();
    void LeaveFreeGoods(const char* column);
    void CountFreeGoods(TFreeGoods typed);  // for the quantity and the unit that the line has by now
    void KeepFreeGoods(const TFreeGoods& typed);

    int Unit() const;  // 1 to 5, as the stock card names them
    void SetUnit(int unit) const;
    double UnitFactor() const;                              // so many of it are one of the first; 0: nobody knows
    double Said() const { return Goods() * UnitFactor(); }  // so many of its unit
    double InFirstUnit(double said) const;
    bool IsSaidInUnit() const;  // by whoever types: else documents ask for none
    bool HasSizeOfUnit();       // says why not
    // "size": how many of it are one of the first unit, when a user has named it; none: the program does.
    void CountIn(uint8_t unit, std::optional<double> size = {});
    double SizeOnCard(uint8_t unit);
    void CountInSameUnit(TComponent* unitField = nullptr);  // somebody has said it, or the stock, again
};
