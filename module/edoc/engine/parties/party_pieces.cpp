/*
 * Turns a card and the values of a print design into the elements of one Party. Names, tax office,
 * address and contact pass through Given, where a tag of 0 leaves the card's value and another
 * lets the design go first. PersonsNumberOf decides both the scheme of the number and whether a
 * Person is written. UblNode is a handle: what is written to party shows in the node it was made
 * from.
 */
#include "module/edoc/engine/parties/party_pieces.h"
#include "module/data/cards/customer.h"
#include "module/edoc/engine/ubl/design_values.h"
#include "platform/base/errors.h"

TPartyCard PartyCardOf(const TCariMas& customer)
{
    return {.Isim = customer.Isim,
        .Vergi_Numarasi = customer.Vergi_Numarasi,
        .TCKimlikNo = customer.TCKimlikNo,
        .Vergi_Dairesi = customer.Vergi_Dairesi,
        .Adres = customer.Adres,
        .Ilce = customer.Ilce,
        .Il = customer.Il,
        .PostaKodu = customer.POSTAKODU,
        .UlkeKodu = customer.ULKE_KODU};
}

TCariMas CustomerOfCard(const QString& code, const TPartyCard& card)
{
    return {.Kod = code,
        .Il = card.Il,
        .Isim = card.Isim,
        .Adres = card.Adres,
        .Ilce = card.Ilce,
        .Vergi_Dairesi = card.Vergi_Dairesi,
        .Vergi_Numarasi = card.Vergi_Numarasi,
        .POSTAKODU = card.PostaKodu,
        .TCKimlikNo = card.TCKimlikNo};
}

QString TPartyWriter::Given(int tag, const QString& otherwise) const
{
    return tag ? design.HeaderOr(tag, otherwise) : otherwise;
}

void TPartyWriter::Identify(const QString& scheme, const QString& id)
{
    party.add("PartyIdentification").setId("ID", id, scheme);
}

// The length of the tax number decides; its digits are not checked. 10000000146 in that field has
// 11 and is the answer itself, while 1234567890 has 10 and gives an empty one even if TCKimlikNo
// is filled.
QString PersonsNumberOf(const TPartyCard& card)
{
    constexpr int identityDigits = 11;  // of a company there are 10
    return card.Vergi_Numarasi.size() == identityDigits ? card.Vergi_Numarasi
        : card.Vergi_Numarasi.isEmpty()
        ? card.TCKimlikNo
        : QString();
}

void TPartyWriter::IdentifyByNumber(const TPartyCard& card)
{
    if (const QString person = PersonsNumberOf(card); !person.isEmpty())
        Identify("TCKN", person);
    else if (!card.Vergi_Numarasi.isEmpty())
        Identify("VKN", card.Vergi_Numarasi);
}

// A group counts for this party if the party's own Scheme tag has a value in it, so groups with
// just the agent's scheme are passed over for the customer. An empty id is still written.
void TPartyWriter::IdentifyByDesign()
{
    // The groups of a customer and of his agent are counted together.
    for (int group : design.Groups({1027, 1044}))
        if (const QString scheme = design.Header(tags.Scheme, group); !scheme.isEmpty())
            Identify(scheme, design.Header(tags.Id, group));
    if (const QString branch = Given(tags.BranchNumber); !branch.isEmpty())
        Identify("SUBENO", branch);
}

void TPartyWriter::Person(const QString& firstName, const QString& familyName)
{
    party.make("Person").set("FirstName", firstName).set("FamilyName", familyName);
}

void TPartyWriter::PersonWithoutTaxNumber(const TPartyCard& card)
{
    if (card.Vergi_Numarasi.isEmpty() || !PersonsNumberOf(card).isEmpty())
        Person(card.Isim, card.Isim);
}

void TPartyWriter::Name(const QString& name) { party.set("PartyName/Name", Given(tags.Name, name)); }

void TPartyWriter::TaxOffice(const QString& name)
{
    party.set("PartyTaxScheme/TaxScheme/Name", Given(tags.TaxOffice, name));
}

void TPartyWriter::Address(const TPartyCard& card, const QString& country, const TAddressDemands& demands)
{
    UblNode address = party.make("PostalAddress");
    // The text comes with the design already applied, so a design's city makes up for one lacking
    // on the card. The order of the calls below decides which lack is named first. With a null
    // complaint an empty element is written.
    const auto demanded = [&](UblPath path, const QString& text, const char* complaint) {
        if (complaint && text.isEmpty())
            RaiseWarning(complaint);
        address.set(path, text);
    };
    demanded("Country/Name", Given(tags.Country, country), demands.Country);
    demanded("CityName", Given(tags.City, card.Il), demands.City);
    demanded("CitySubdivisionName", Given(tags.District, card.Ilce), demands.District);
    address.set("StreetName", Given(tags.Street, card.Adres));
    address.setIfAny("BuildingName", Given(tags.BuildingName));
    address.setIfAny("BuildingNumber", Given(tags.BuildingNumber));
    address.setIfAny("PostalZone", Given(tags.PostalZone));
}

void TPartyWriter::PostalZone(const QString& code)
{
    party.set("PostalAddress/PostalZone", Given(tags.PostalZone, code));
}

// Replaces what was set before, so defaults must be written first; a tag without a value leaves
// them standing.
void TPartyWriter::DesignOnlyDetails()
{
    party.setIfAny("WebsiteURI", Given(tags.Website));
    party.setIfAny("Contact/ElectronicMail", Given(tags.Mail));
    party.setIfAny("Contact/Telephone", Given(tags.Telephone));
    party.setIfAny("Contact/Telefax", Given(tags.Fax));
    party.setIfAny("Person/FirstName", Given(tags.FirstName));
    party.setIfAny("Person/FamilyName", Given(tags.FamilyName));
}
