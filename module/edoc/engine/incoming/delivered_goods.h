// Goods that a received invoice bills, and that are in stock already: they came with waybills which it names. Its lines
// take them over, with their warehouse and their order, as if the invoice had been made of the waybills.
#pragma once
#include "module/edoc/rules/model/ubl_node.h"
#include "module/invoice/document/links/named_waybills.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "platform/database/connection.h"

class TDeliveredGoods {
public:
    // "answered" are the waybills that the user has named, where the invoice names none.
    explicit TDeliveredGoods(TGnlFat& purchase, std::vector<TNamedWaybill> answered = {})
        : purchase(purchase), answered(std::move(answered))
    {}
    QString Read(const UblNode& invoice);  // why the invoice cannot be entered now; empty: nothing stands against it
    struct TBilledLine {
        TGnlKalem line;
        UblNode invoiceLine;
        bool waits = false;  // for its goods or their unit
    };
    // Invoices of the same waybills have billed its goods at more than twice the price, and left less than it bills:
    // nothing comes twice, and it asks for what they have become dearer since.
    bool AsksForMore(const std::vector<TBilledLine>& billed) const;
    // Before they are divided. Sizes may stand on the waybill alone: a line has the one that its supplier calls the
    // same there. Where nothing tells them apart and it matters, it waits for somebody to say it.
    void TellSizes(std::vector<TBilledLine>& billed) const;
    // The line, or a line for each waybill line that has some of its goods, those of the waybill that it names before
    // others. What none has stays by itself. So does a line that waits: the save that follows ties it to its waybills
    // (SetWaybillsAside).
    std::vector<TGnlKalem> Divide(const TBilledLine& billed, bool mayDivide);
    bool Named() const { return !waybills.isEmpty(); }
    const QStringList& Waybills() const { return waybills; }
    bool SomeAreMissing() const { return missing; }  // in waybills that the invoice names itself
    // After the lines: their goods came to another branch, with a warehouse receipt or before the opening, or a
    // purchase that was typed for this very e-invoice bills them. It may well name waybills that others have billed:
    // what these forgot, and freight, is a bill of its own.
    const QString& WhyNot() const { return whyNot; }
    bool NamesNone() const { return namesNone; }
    bool EnteredNone() const { return enteredNone; }  // of those that it names, if any
    // Before the save of the purchase, after it, and at its end. Nothing, where it takes none.
    void Hold();
    void TakeOver();
    std::vector<db::Bound> Links() const;

private:
    QString WaybillOf(const UblNode& invoiceLine) const;
    QString SizeOf(const TGnlKalem& line) const;
    void ReadOpening(const std::vector<TNamedWaybill>& named, const std::vector<TEnteredWaybill>& everywhere);
    void ReadReceipts(const QStringList& receipts);
    void ReadBilled(const QStringList& billed, double total);
    void ReadPaid(const std::vector<TNamedWaybill>& named);
    void ReadLines();
    struct TLine {
        int key = 0, place = 0, warehouse = 0, orderLine = 0;
        QString waybill, stock, variant, order, project, salesperson;
        QString code, name;  // as its supplier calls them
        QDateTime day;
        double open = 0, free = 0;
        std::vector<TWaybillPart> contents;  // of a parcel
    };
    TGnlFat& purchase;
    const std::vector<TNamedWaybill> answered;
    bool namesNone = false, enteredNone = false;
    std::vector<TEnteredWaybill> entered;
    QStringList waybills, forOthers;
    std::vector<TLine> lines;
    std::optional<QString> sortedFor;  // the waybill whose lines come first
    std::vector<TWaybillPart> parts;
    QHash<QString, QString> against;  // by stock: why nobody may bill it like this
    QString elsewhere;                // why not, where no waybill of this branch has brought them
    QString whyNot;
    QHash<QString, double> paid;  // what a piece costs on the invoices of its waybills, by stock
    bool missing = false;
    std::optional<WaybillParking> parking;
};
