// The order, waybill or request that the line in the editor comes from. However the user names a source line (by its
// number, by a picker, or by a quantity that is spread over his orders), TakeOver alone brings it into the editor.
#pragma once
#include "module/invoice/form/form_part.h"
#include "module/invoice/lines/open_quantities.h"

struct TReturnableLine;

class TLineSources : public TFormPart {
public:
    explicit TLineSources(TGnlFatFrm& entry);
    class TGivenUpGoods* const GivenUp;  // given_up_goods.h
    class TUnnamedOrders* const Orders;  // unnamed_orders.h

    enum TSource { Order, Waybill, Request, Offer };  // documents keep the numbers
    struct TLink {
        QString number;
        int lineNo = 0;
        bool operator==(const TLink&) const = default;
    };
    struct TOpenLine {  // a source line, and what the line in the editor may take of it
        TSipKalanKalem line;
        double goods = 0, freeGoods = 0;
        // as others have earned in its document
        bool OnlyFree() const { return line.Miktar == 0 && goods == 0 && freeGoods > 0; }
        double Pieces() const { return OnlyFree() ? freeGoods : goods; }
    };
    using TLinks = std::array<TLink, 4>;  // by TSource
    static TLink LinkOf(TSource source, const TGnlKalem& line);
    TSource SourceOf(const TGnlKalem& line) const;  // that its goods are taken of
    bool HasField(TSource source) const { return FieldsOf(source).number; }
    const TLinks& Taken() const { return taken; }               // by the line in the editor
    bool TakeOver(TSource source, const TOpenLine& openLine);   // false: the source line is gone
    void TakeAgain(TSource source, const TOpenLine& openLine);  // goods that came from there before
    void Unlink(TSource source);

    // line_sources.cpp
    void ShowLine();  // the editor has another line, or another stock
    // The number that was offered, where somebody clicks past it. Goods that the document has given up find theirs.
    void TakeProposed();
    bool IadedeSaticiSipGetir() const;  // a return gives back what an order of the other side delivered
    TAltFat OrderKind() const;
    bool StayWithSource(const TGnlKalem& before);  // its order or waybill may have that other size, too

    // open_sources.cpp
    TSipKalanSorgu QueryOf(TSource source, const QString& number) const;
    // What the line in the editor may take. tolerance: with what may be delivered beyond an order
    std::vector<TOpenLine> OpenLines(TSource source, const TSipKalanSorgu& query, bool tolerance = false) const;
    struct TPieces {
        double goods = 0, freeGoods = 0;
    };
    using TTaken = std::map<TOrderPlace, TPieces>;
    // What the document takes of each source line, beyond what its rows have taken before; deleted ones give it back.
    TTaken TakenBySave(TSource source) const;
    TTaken TakenByOthers(TSource source) const;  // than the line in the editor, and its row
    // An order has agreed on its free goods, and so has a waybill that is billed in parts: what the line's own may
    // still give. Without one: no limit.
    double FreeGoodsLeft() const;
    TPieces OpenFor(
        TSource source, const TGnlKalem& line) const;       // what its source has beside the document as it stands
    double FreeGoodsUpTo(double wanted, double had) const;  // more than it has only as far as the source has them left
    // Who takes all the goods that his source has left gets its free ones, whatever so many earn. Null: he leaves some.
    std::optional<double> FreeGoodsOfRest(double goods) const;

    void TakeShares(bool quantityChanged);  // source_shares.cpp
    // source_quantity.cpp
    void TakeTyped();  // of a source line that holds only free goods: they are a part of these

    // line_references.cpp
    void TakeAsAgreed(std::vector<TGnlKalem>& variants, const TGnlKalem& typed);
    void TakeSource(TGnlKalem& line, const TGnlKalem& from) const;  // the order, waybill or invoice line that it names

    // returned_lines.cpp
    void FollowReturnedUnit();
    bool HasCountedFree(const TGnlKalem& line) const;  // as one number with those that were paid for
    void CountReturned(TGnlKalem& typed);              // the free ones among what was typed as any goods
    void CheckReturnedPrice(const TGnlKalem& typed, const TGnlKalem* replaced);
    void StayWithInvoice(const QString& number);  // that the line named: it may have billed its other goods, too
    bool FindSaleAsSent();  // among those that the e-invoice of a return names, once its goods have theirs

private:
    struct TFields {
        TWinControl* number;
        TComboBox* lineNo;  // null: the first open line is taken
        const char *numberColumn, *lineColumn;
    };

    // line_sources.cpp
    TFields FieldsOf(TSource source) const;
    TAltFat KindOf(TSource source) const;
    bool Refuse(TWinControl* field, const QString& why);  // false
    struct TWhyNot {
        QString text{};  // empty: the document may take lines of it
        bool isOtherContract = false;
    };
    TWhyNot WhyNotOrder(const QString& number) const;
    TWhyNot WhyNotWaybill(const QString& number) const;
    TWhyNot WhyNotRequest(const QString& number) const;
    TWhyNot WhyNot(TSource source, const QString& number) const;
    bool IsUsable(TSource source, const QString& number) const { return WhyNot(source, number).text.isEmpty(); }
    bool MayTakeFrom(TSource source, const QString& number);  // the same; else the user has read why not
    std::vector<TOpenLine> LinesToChoose(TSource source, const QString& number) const;
    bool IsProposed(TSource source, const QString& number) const;
    void LeaveWithoutNumber(TSource source);
    void LeaveNumber(TSource source);
    void LeaveLineNumber(TSource source);
    void LeaveDiscountOfSource();
    void ListLineNumbers(TSource source, const std::vector<TOpenLine>& openLines);
    std::optional<TOpenLine> Chosen(TSource source, const std::vector<TOpenLine>& openLines);
    void Pick(TSource source);
    void SiparisNoExit(TComponent*) { LeaveNumber(Order); }
    void IrsaliyeNoExit(TComponent*) { LeaveNumber(Waybill); }
    void TalepNoExit(TComponent*) { LeaveNumber(Request); }
    void SipKontExit(TComponent*) { LeaveLineNumber(Order); }
    void IrsKontExit(TComponent*) { LeaveLineNumber(Waybill); }
    void TalepKontExit(TComponent*) { LeaveLineNumber(Request); }
    void SiparisNoRehBtnClick(TComponent*) { Pick(Order); }
    void IrsaliyeNoRehBtnClick(TComponent*) { Pick(Waybill); }
    void TalepNoRehBtnClick(TComponent*) { Pick(Request); }

    // open_sources.cpp
    TTaken TakenBy(TSource source, const TGnlKalem* leftOut) const;
    void GiveBack(TSource source, const QSet<int>& rows, TTaken& taken) const;
    std::vector<TOpenLine> OpenOnOrders(
        TSource source, const TSipKalanSorgu& query, const TTaken& taken, bool tolerance) const;
    std::vector<TOpenLine> OpenOnWaybills(const TSipKalanSorgu& query) const;
    std::optional<TOpenLine> Linked(const TLinks& links) const;  // nothing is open where it is gone

    // source_terms.cpp. "former": the links that the line in the editor had until now
    struct TAgreed {
        TGnlKalem line;           // of the source, in the terms of this document
        bool isRenewed = false;   // its condition asks for the terms of today
        bool isSent = false;      // the terms are those of an e-invoice
        bool keepsPrice = false;  // that was said here before
    };
    std::optional<TGnlKalem> ReadSource(TSource source, const TOpenLine& openLine);
    bool IsAtTodaysRate(TSource source) const;
    TAgreed TermsHere(TSource source, const TOpenLine& openLine, TGnlKalem&& there, const TLinks& former);
    void ConvertPrice(TSource source, const TOpenLine& openLine, TGnlKalem& line);
    bool RenewByCondition(TSource source, TGnlKalem& line);                   // true: its terms are those of today
    bool KeepSaid(TGnlKalem& line, bool isSent, const TLinks& former) const;  // true: the price stays
    std::optional<TGnlKalem> AgreedWith(TSource source) const;  // for all goods that the line is a part of
    bool IsTypedHere(const TGnlKalem& line, int term, const TGnlKalem& agreed) const;
    void TakeOwnTerms(const TGnlKalem& agreed);  // in the place of these

    // source_takeover.cpp: what is called Take... writes into the editor
    void TakeDetails(TGnlKalem& there);
    void TakeTerms(const TGnlKalem& agreed);
    void TakeNames(const TGnlKalem& agreed);
    void TakePrice(TGnlKalem agreed, bool atTodaysRate);
    void TakeDocumentDiscounts(TSource source, const TOpenLine& openLine, const TAgreed& agreed);
    void TakeSpecialTax(const TGnlKalem& line);
    void TakeLink(TSource source, const TOpenLine& openLine, const TGnlKalem& line);
    void TakeWhatWaybillNames(const TGnlKalem& line);
    void TakeWithheldShare(TSource source, TGnlKalem line);
    void LockOrderedPrices(bool locked);  // ordered_prices.cpp

    // source_quantity.cpp
    bool TakesGoodsOf(TSource source) const;
    void TakeGoods(TSource source, const TOpenLine& openLine, const TGnlKalem& agreed, const TLinks& former);
    void TakeSizeOfUnit(const TGnlKalem& source);
    void CountAsSource(const TGnlKalem& source);
    void TakeUnit(const TGnlKalem& source);
    void TakeQuantity(double goods, double freeGoods);
    void TakeAsFree(const TOpenLine& openLine);
    void SellFreeGoodsOf(const TLinks& former);

    // source_shares.cpp
    double PiecesPerPaidNow() const;
    void ShareWithFree();
    void ShareDiscount(double change);
    void ShareSpecialTax(double piecesPerPaidBefore);
    std::optional<int> SharingLine(TSource source) const;

    // line_references.cpp
    void ConnectReferences();
    void IsemriExit(TComponent*);
    void IsemriEditInRehberClick(TComponent*);
    void SipTesTarExit(TComponent*);
    void SatsipOlusClick(TComponent*);

    // returned_lines.cpp
    void TakePriceOfParcel(TGnlKalem& parcel, TAltFat kind, int key, double importCosts = 1);
    void TakeReturnedLevy();
    void NameReturnedInvoice(const QString& number, const QDateTime& date, int place);
    bool ReadReturned(const TReturnableLine& source, TGnlFat& invoice, TGnlKalem& billed);
    bool CostsAsBilled(const TGnlKalem& typed, const TReturnableLine& source);
    bool TakeReturnedLine(const TReturnableLine& source);
    void IadeFatNoExit(TComponent*);
    void IadeFatTarihExit(TComponent*);
    void IadeFatNoRehBtnClick(TComponent*);

    TLinks taken;              // passing the fields again leaves what was typed since
    TPieces rest;              // that its source had left when the line took it
    double piecesPerPaid = 1;  // 1.2 where 2 free ones went with 10 when price and discounts were agreed
};
