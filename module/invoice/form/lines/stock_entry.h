// A code that was typed, picked or scanned into the stock field becomes a stock, whose card goes over the row of the
// line. What was typed for the goods before, or sent by their supplier, stays as far as it fits the new ones.
#pragma once
#include "module/invoice/document/stage.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/line_sources.h"

class StockEntry {
    TGnlFatFrm& f;
    TXQuery& row = *f.KalemQ;
    TGnlFat& document = *f.GnlFat;
    const PARAM& prm = *f.GnlPrm;
public:
    StockEntry(TGnlFatFrm& form, QString code) : f(form), typed(std::move(code)) {}
    bool Find(const QString& code) const;
    bool FindStock();  // by code, barcode, scale or spelling
    // These raise when the line may not have it.
    void CheckExchange() const;  // of a stored line, before it gets another stock
    void CheckFound() const;
    void TakeCard();
    void TakeWeight();                    // of a scale
    void TakeAgain(const QString& size);  // the stock that the line has already
    void Finish(bool changed) const;      // after the fields that the card has opened

    const QString typed;
    const bool isNew = row.State() == dsInsert;
    const bool unknownBefore = f.FEskiKalem.STra_KOD == kTemporaryStock;  // of a received document
    const bool otherBefore = isNew && !f.FGnlKalem.MALADI.isEmpty();      // it was typed over
    std::optional<double> given{};  // a quantity that no unit changes: it was weighed, or the line had it

private:
    // Of a line that came with an e-document, and gets its stock now.
    struct TSent {
        bool goods, terms;  // it names them; they stay as it has said them
        bool counted;       // in a unit of ours
    };
    [[noreturn]] void Refuse(const QString& text) const;
    bool FindByBarcode(const QString& code);
    bool IsScaleBarcode() const;
    double ScaleWeight() const;
    bool FindAuxiliaryCard() const;
    bool IsFreeByAgreement() const;
    void TakeTermsOfDocument(const TSent& sent) const;
    QStringList KeptColumns(const TSent& sent) const;
    void WriteCard();
    void CountGoods(const TSent& sent);
    void CountIn(int unit) const;
    void KeepUnit();
    void KeepBoxes();
    void TakeWhatWasSent();
    void KeepSentGoods() const;
    int OtherUnit() const;

    const TGnlKalem& old = f.FEskiKalem;
    const QString invoice = f.FGnlKalem.KalemDetay.IadeFaturaNo;  // whose goods came back
    const bool agreedBefore = otherBefore                         // by their source, for the goods before
        && (line_editor::IntegerIn(row, "STRA_SIPKONT") > 0 || line_editor::IntegerIn(row, "STRA_IRSKONT") > 0
            || !invoice.isEmpty());
    const bool countedAsSource = f.UnitBy == TUnitBy::FormerSource
        || (!f.UnitNamed() && (agreedBefore || (!isNew && IsAgreedElsewhere(document, old))));
    const TGnlKalem counted =  // whose unit it keeps
        agreedBefore || f.UnitBy != TUnitBy::Stock ? f.FGnlKalem : old;
    QString assortment{};                                                         // whose code was typed
    const std::optional<TLineVisit::TFreeGoods> free = f.Line->TypedFreeGoods();  // they stay, as the quantity does
    const bool countedTogether = !isNew && f.Sources->HasCountedFree(old);        // with the paid ones
    double pieces = 1;                                                            // for one of the goods before
    const int currency = line_editor::IntegerIn(row, "STHAR_DOVTIP");             // of these
};
