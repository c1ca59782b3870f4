// Who a finished document is from and to.
#pragma once
#include "module/edoc/rules/model/ubl_node.h"

struct TPartyFacts {
    TPartyFacts() = default;
    explicit TPartyFacts(const UblNode& party);
    void WriteTo(UblNode party) const;  // with all that a party must have, though it may be empty

    QString TaxNumber;  // or a person's identity number
    QString Name, TaxOffice, Street, District, City, PostalCode, Country, CountryCode, Email, Website;
    bool IsPerson() const { return TaxNumber.size() == 11; }
};

TPartyFacts IssuerFacts(const UblNode& document);
TPartyFacts AddresseeFacts(const UblNode& document);  // of an export invoice, the customs
bool IsTaxNumber(const QString& text);                // ten digits, or a person's eleven
