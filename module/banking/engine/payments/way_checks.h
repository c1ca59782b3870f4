// Whether a way to pay may be saved as it was typed. Each check answers why not; an empty text: it is sound.
#pragma once
#include "module/banking/rules/cards/card_records.h"

enum class TWayField : uint8_t {
    Register,
    Code,
    Instalments,
    Currency,
    ForeignAmount,
    Amount,
    CardNumber,
    Project,
    Salesperson,
    Reference
};
struct TWayFault {
    TWayField field;
    QString reason;
};

struct TPaymentMeans {  // a cash register, a contract for customers' cards, or a card of the company
    QString name;
    int currency = 0;
    QString number{};  // of the company's card, masked
    bool points = false;
};

class TWayChecks {
public:
    TWayChecks(bool ofPayment, const TTahsilatFormInput& document) : payment(ofPayment), header(document) {}

    std::optional<TPaymentMeans> MeansOf(const TTahsilatList& line) const;  // contracts: those valid on the day
    QString FaultOf(TWayField field, const TTahsilatList& line) const;
    // All fields in their order. A sound collection by card learns the keys of its terms.
    std::optional<TWayFault> Check(TTahsilatList& line) const;

    QString knownNumber;  // masked, so it cannot be checked again: that of the stored row, or of the company's card
private:
    struct TTerms {
        int contract, terms;
    };
    std::optional<TTerms> TermsOf(const TTahsilatList& line) const;
    QString CodeFault(const TTahsilatList& line) const;
    QString InstalmentFault(const TTahsilatList& line) const;
    QString CardNumberFault(const TTahsilatList& line) const;
    const bool payment;
    const TTahsilatFormInput& header;
};

QString ValidContracts(const QDateTime& day);  // a condition on KRTSOZMAS
