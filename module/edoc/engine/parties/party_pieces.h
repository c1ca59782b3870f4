// What the parties of all kinds are made of.
#pragma once
#include "module/edoc/engine/parties/parties.h"

// Where in a print design a party's values stand. 0: no design can give that one.
struct TPartyTags {
    int Name = 0, TaxOffice = 0, Website = 0;
    int Street = 0, BuildingName = 0, BuildingNumber = 0, District = 0, City = 0, PostalZone = 0, Country = 0;
    int Scheme = 0, Id = 0;  // further identifications, one in each group
    int BranchNumber = 0;
    int Fax = 0, Telephone = 0, Mail = 0;
    int FirstName = 0, FamilyName = 0;
};

// What the user is told when an address lacks it. Null: it may be empty.
struct TAddressDemands {
    const char *Country = nullptr, *City = nullptr, *District = nullptr;
};

// His identity number, which may stand in the place of the tax number. Empty: it is a company.
QString PersonsNumberOf(const TPartyCard& card);

// Fills one Party. Where its tag has a value in the design, that goes before the one passed.
class TPartyWriter {
public:
    TPartyWriter(UblNode party, const TDesignValues& design, const TPartyTags& tags)
        : party(party), design(design), tags(tags)
    {}

    void Identify(const QString& scheme, const QString& id);
    void IdentifyByNumber(const TPartyCard& card);  // the tax number, else the identity number, else nothing
    void IdentifyByDesign();                        // those of its groups, then the number of the party's branch
    void Person(const QString& firstName, const QString& familyName);
    void PersonWithoutTaxNumber(const TPartyCard& card);  // the name is not split: it stands in both places
    void Name(const QString& name);
    void TaxOffice(const QString& name);
    void Address(const TPartyCard& card, const QString& country, const TAddressDemands& demands);
    void PostalZone(const QString& code);  // an empty one too; Address writes only that of the design
    void DesignOnlyDetails();              // web address, contact, and the person's names

    UblNode party;

private:
    QString Given(int tag, const QString& otherwise = {}) const;
    const TDesignValues& design;
    const TPartyTags tags;
};
