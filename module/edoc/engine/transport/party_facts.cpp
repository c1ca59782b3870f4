/*
 * Reads name, address and tax number of a document's two sides, and writes such facts into a party
 * node. IssuerFacts and AddresseeFacts choose the party's path by the kind of document and hand
 * the node found there to the constructor. WriteTo is its counterpart and goes by the length of
 * TaxNumber to write either a person's two names or a party name.
 */
#include "module/edoc/engine/transport/party_facts.h"

TPartyFacts::TPartyFacts(const UblNode& party)
    : Name(party.text("PartyName/Name")), TaxOffice(party.text("PartyTaxScheme/TaxScheme/Name")),
      Street(party.text("PostalAddress/StreetName")), District(party.text("PostalAddress/CitySubdivisionName")),
      City(party.text("PostalAddress/CityName")), PostalCode(party.text("PostalAddress/PostalZone")),
      Country(party.text("PostalAddress/Country/Name")),
      CountryCode(party.text("PostalAddress/Country/IdentificationCode")), Email(party.text("Contact/ElectronicMail")),
      Website(party.text("WebsiteURI"))
{
    // A party may carry other ids too; the first one under VKN or TCKN that isn't empty wins.
    for (const UblNode& id : party.all("PartyIdentification/ID"))
        if (const QString scheme = id.attribute({}, "schemeID");
            TaxNumber.isEmpty() && (scheme == "VKN" || scheme == "TCKN"))
            TaxNumber = id.text();
    // Where only one name is known, it stands as first and as family name.
    const QString first = party.text("Person/FirstName"), family = party.text("Person/FamilyName");
    if (Name.isEmpty())
        Name = first == family ? first : (first + ' ' + family).trimmed();
}

void TPartyFacts::WriteTo(UblNode party) const
{
    party.setId("PartyIdentification/ID", TaxNumber, IsPerson() ? "TCKN" : "VKN");
    if (IsPerson()) {
        // "Ali Veli Kaya" becomes "Ali Veli" and "Kaya". A single word is written as both names,
        // which the constructor reads back as one.
        const QString first = Name.section(' ', 0, -2);
        party.set("Person/FirstName", Name.contains(' ') ? first : Name)
            .set("Person/FamilyName", Name.section(' ', -1));
    } else
        party.setIfAny("PartyName/Name", Name);
    party.setIfAny("WebsiteURI", Website).setIfAny("Contact/ElectronicMail", Email);
    party.setIfAny("PartyTaxScheme/TaxScheme/Name", TaxOffice);
    UblNode address = party.make("PostalAddress");
    address.setIfAny("StreetName", Street).setIfAny("PostalZone", PostalCode);
    // Written with set, so these elements exist even when empty.
    address.set("CitySubdivisionName", District).set("CityName", City).set("Country/Name", Country);
}

static std::pair<UblPath, UblPath> IssuerAndAddressee(UblKind kind)
{
    // A receipt advice goes back from the receiver of the goods, so its two paths are those of the
    // despatch advice exchanged.
    switch (kind) {
    case UblKind::DespatchAdvice: return {"DespatchSupplierParty/Party", "DeliveryCustomerParty/Party"};
    case UblKind::ReceiptAdvice: return {"DeliveryCustomerParty/Party", "DespatchSupplierParty/Party"};
    case UblKind::ApplicationResponse: return {"SenderParty", "ReceiverParty"};
    default: return {"AccountingSupplierParty/Party", "AccountingCustomerParty/Party"};
    }
}

TPartyFacts IssuerFacts(const UblNode& document)
{
    return TPartyFacts(document.find(IssuerAndAddressee(document.kind()).first));
}

TPartyFacts AddresseeFacts(const UblNode& document)
{
    return TPartyFacts(document.find(IssuerAndAddressee(document.kind()).second));
}

bool IsTaxNumber(const QString& text)
{
    // Compared with 0 to 9 because QChar's isDigit would also take the digits of other scripts.
    return (text.size() == 10 || text.size() == 11)
        && std::ranges::all_of(text, [](QChar c) { return c >= '0' && c <= '9'; });
}
