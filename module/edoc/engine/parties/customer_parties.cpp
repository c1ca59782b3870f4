/*
 * Builds the customer, delivery, buyer and seller parties of outgoing e-documents as separate
 * nodes that the caller puts into its document. Values come from a customer card, from the
 * document's design, or from both; a set of tags tells the writer under which header numbers the
 * design holds each value. The filling functions choose the tags, the address fields that are
 * demanded and the order of the identifications, and the writer does the rest. What is mandatory
 * and missing raises a warning, while a buyer or seller that the design does not name gives an
 * empty node.
 */
#include "module/edoc/engine/parties/party_pieces.h"
#include "module/core/settings/declared_params.h"
#include "module/edoc/engine/ubl/conversion.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "platform/base/errors.h"

namespace {
// Header numbers of the design, by the field that they serve. Functions that must keep the design
// away from a field copy this set and put 0 there.
constexpr TPartyTags CustomerTags{.Name = 1030,
    .Website = 1029,
    .Street = 1037,
    .BuildingName = 1038,
    .BuildingNumber = 1039,
    .District = 1031,
    .City = 1032,
    .PostalZone = 1040,
    .Country = 1034,
    .Scheme = 1027,
    .Id = 1028,
    .BranchNumber = 1055,
    .Fax = 1041,
    .Telephone = 1042,
    .Mail = 1043,
    .FirstName = 1057,
    .FamilyName = 1058};
constexpr TPartyTags AgentTags{.Name = 2057,
    .TaxOffice = 2041,
    .Street = 2059,
    .District = 2038,
    .City = 2039,
    .PostalZone = 2042,
    .Country = 2040,
    .Scheme = 1044,
    .Id = 1045};
constexpr TPartyTags ApiCustomerTags{.Scheme = 1027, .Id = 1028, .BranchNumber = 1051};
constexpr TPartyTags PlainAgentTags{.Scheme = 1044, .Id = 1045};

// The texts are raised for an empty country, city and district, in that order.
constexpr TAddressDemands CustomerAddress{"Fatura Carisinin Adres bilgilerinde Ülke Kodu boş geçilemez....",
    "Fatura Carisinin Adres bilgilerinde Şehir Bilgisi boş geçilemez...",
    "Fatura Carisinin Adres bilgilerinde İlçe Bilgisi boş geçilemez..."};
constexpr TAddressDemands AgentAddress{"Fatura Teslim Carisinin Adres bilgilerinde Ülke Kodu boş geçilemez....",
    "Fatura Teslim Carisinin Adres bilgilerinde İl Kodu boş geçilemez....",
    "Fatura Teslim Carisinin Adres bilgilerinde İlçe Bilgisi boş geçilemez...."};
// Keeps the country's text alone, for documents in which city and district may stay empty.
constexpr TAddressDemands CountryOnly(const TAddressDemands& all) { return {all.Country}; }

bool HasNoNumber(const TPartyCard& card) { return card.Vergi_Numarasi.isEmpty() && card.TCKimlikNo.isEmpty(); }
bool IsNamed(const TCariMas& customer) { return !customer.Isim.isEmpty() && !customer.Kod.isEmpty(); }

// The check comes before the node is made, so the callers can rely on a card with a tax number or
// a person's number.
UblNode NewCustomerParty(const TPartyCard& card)
{
    if (HasNoNumber(card))
        RaiseWarning("Fatura Carisinin Vergi numarası boş geçilemez...");
    return UblNode::Part("AccountingCustomerParty");
}

// The setting holds the number of the document's note in which the value is typed.
QString NoteNamedBy(const TSpecialParam& setting, const TGnlFat& document)
{
    // A setting that is empty or no number reads as 0 and gives an empty text, like one beyond 16.
    // With the value 3 the text comes from Acik[3].
    const int note = setting.Value().toInt();
    return note >= 1 && note <= 16 ? QString(document.Ek.Acik[note]) : QString();
}

static const TSpecialParam chargedPlate{"EFATURA", "SARJPLAKA", 43944,
    "Number (1 to 16) of the document's note that holds the plate", TSpecialParam::Whole},
    chargedVehicle{"EFATURA", "SARJARACKIMLIK", 43945,
        "Number (1 to 16) of the document's note that holds the identity", TSpecialParam::Whole};

// The plate is required, the vehicle's identity is not. A plate setting that names no note ends in
// the same warning as an empty note.
void IdentifyChargedVehicle(TPartyWriter& customer, const TGnlFat& document)
{
    const QString plate = NoteNamedBy(chargedPlate, document), vehicle = NoteNamedBy(chargedVehicle, document);
    if (plate.isEmpty())
        RaiseWarning("PLAKA değeri boş geçilemez...");
    customer.Identify("PLAKA", plate);
    if (!vehicle.isEmpty())
        customer.Identify("ARACKIMLIKNO", vehicle);
}

// Looks through the identifications already written to the party, so it must be asked after the
// design has added its own.
bool HasTaxIdentification(const UblNode& party)
{
    return std::ranges::any_of(party.all("PartyIdentification/ID"), [](const UblNode& id) {
        const QString scheme = id.attribute({}, "schemeID");
        return scheme == "VKN" || scheme == "TCKN";
    });
}

// The design identifies first, and the card's number is needed only if that brought no VKN or
// TCKN. A delivery customer without a number therefore passes when the design supplies one.
void FillAgentParty(UblNode party, TEDocConversion& conversion, const TCariMas& TesCari, bool requireCityDistrict)
{
    const TPartyCard card = PartyCardOf(TesCari);
    TPartyWriter agent(party, conversion.Design, AgentTags);
    agent.Name(card.Isim);
    agent.IdentifyByDesign();
    if (!HasTaxIdentification(party)) {
        if (HasNoNumber(card))
            RaiseWarning("Teslim Carisinin Vergi Numarası ya da TC kimlik Nosu boş geçilemez...");
        agent.IdentifyByNumber(card);
    }
    agent.TaxOffice(card.Vergi_Dairesi);
    agent.Address(card, conversion.Codes.GetCountryName(card.UlkeKodu),
        requireCityDistrict ? AgentAddress : CountryOnly(AgentAddress));
    agent.PostalZone(card.PostaKodu);
    party.setIfAny("Contact/Telephone", TesCari.Tel);
}

// A design can add identifications to it, and change nothing.
void FillPlainParty(TPartyWriter writer, TEDocCodes& codes, const TPartyCard& card, const TAddressDemands& demands)
{
    writer.IdentifyByNumber(card);
    writer.IdentifyByDesign();
    writer.TaxOffice(card.Vergi_Dairesi);
    writer.Name(card.Isim);
    writer.Address(card, codes.GetCountryName(card.UlkeKodu), demands);
}

UblNode ApiCustomer(TEDocConversion& conversion, const TPartyCard& card)
{
    UblNode result = NewCustomerParty(card);
    TPartyWriter customer(result.make("Party"), conversion.Design, ApiCustomerTags);
    // The writer is handed over by value but writes to the same party node, so the person's
    // details below land in that party.
    FillPlainParty(customer, conversion.Codes, card, CustomerAddress);
    customer.PersonWithoutTaxNumber(card);
    return result;
}

// What the design says under 1064 and 1065 comes first; the card's name and tax number fill in
// where it says nothing.
void SetLegalEntity(UblNode party, const TDesignValues& design, const TPartyCard& card)
{
    party.set("PartyLegalEntity/RegistrationName", design.HeaderOr(1064, card.Isim));
    party.set("PartyLegalEntity/CompanyID", design.HeaderOr(1065, card.Vergi_Numarasi));
}

UblNode PartyOfDesign(
    const char* element, const TDesignValues& design, const TPartyTags& tags, const TAddressDemands& demands)
{
    UblNode result = UblNode::Part(element);
    TPartyWriter writer(result.make("Party"), design, tags);
    const QString id = design.Header(tags.Id), name = design.Header(tags.Name);
    // Without a scheme the length decides: an id of 11 characters is a TCKN, any other length a
    // VKN. For a TCKN the one name that the design has serves as both first name and family name.
    const QString scheme = design.HeaderOr(tags.Scheme, id.size() == 11 ? "TCKN" : "VKN");
    writer.Identify(scheme, id);
    if (scheme == "TCKN")
        writer.Person(name, name);
    writer.Name(name);
    writer.TaxOffice({});
    // No card stands behind this party, so empty values are passed and the address rests on the
    // design alone.
    writer.Address({}, {}, demands);
    return result;
}
}

static const TSpecialParam foreignersWithoutNumber{
    "EARSIV", "YABANCIMUSTERI", 43919, "The e-archive invoice of a foreign customer names him"};

UblNode FillCustomerParty(
    TEDocConversion& conversion, TCariMas& Cari, const TCariMas& TesCari, const TCustomerPartyRules& rules)
{
    // This changes the caller's customer, not a copy. It has to happen before the card is taken
    // from him, so that a foreigner without any number gets past the check in NewCustomerParty.
    if (!Cari.EFaturaCari && Cari.ULKE_KODU != "TR" && foreignersWithoutNumber.IsOn()) {
        Cari.TCKimlikNo = "11111111111";
        Cari.Vergi_Numarasi.clear();
    }
    TPartyCard card = PartyCardOf(Cari);
    UblNode result = NewCustomerParty(card);
    // Such a document must name a person. The tax number is cleared on the card alone, after the
    // person's number was found, so that the party is identified by the latter while the customer
    // keeps his own data.
    if (rules.TeknolojiDestek) {
        if (card.TCKimlikNo.isEmpty())
            card.TCKimlikNo = PersonsNumberOf(card);
        if (card.TCKimlikNo.isEmpty())
            RaiseWarning("Teknoloji Destek tipli belgede, cari TCKN değeri tanımlı olmalıdır.");
        card.Vergi_Numarasi.clear();
    }

    TPartyWriter customer(result.make("Party"), conversion.Design, CustomerTags);
    customer.IdentifyByNumber(card);
    customer.PersonWithoutTaxNumber(card);
    // The document is optional in the rules, so it is tested before its charging type is read.
    if (rules.Fat && rules.Fat->Ust.SarjFaturasi != TSarjTip::ftSarjBos)
        IdentifyChargedVehicle(customer, *rules.Fat);
    customer.IdentifyByDesign();
    customer.TaxOffice(card.Vergi_Dairesi);
    customer.Name(card.Isim);
    // Stands after customer.Name, so that the general name is the one that remains.
    if (rules.ForDespatch && Cari.Vergi_Numarasi == "5555555555")  // goods that leave before their buyers are known
        customer.party.set("PartyName/Name", "Muhtelif Müşteriler");
    customer.Address(card, conversion.Codes.GetCountryName(card.UlkeKodu),
        rules.RequireCityDistrict ? CustomerAddress : CountryOnly(CustomerAddress));
    customer.PostalZone(card.PostaKodu);
    customer.DesignOnlyDetails();
    // A delivery party is written only for a customer with both a code and a name.
    if (IsNamed(TesCari))
        FillAgentParty(result.make("Party/AgentParty"), conversion, TesCari, rules.RequireCityDistrict);
    return result;
}

UblNode FillCustomerPartyAPI(TEDocConversion& conversion, const TPartyCard& customer)
{
    return ApiCustomer(conversion, customer).setIfAny("Party/Contact/ElectronicMail", customer.Eposta);
}

// The same customer appears twice, as buyer and as delivery party. The second time no address
// field is demanded, since ApiCustomer has already checked the same card.
UblNode FillApiDespatchCustomerParty(TEDocConversion& conversion, const TPartyCard& customer)
{
    UblNode result = ApiCustomer(conversion, customer);
    FillPlainParty(
        {result.make("Party/AgentParty"), conversion.Design, PlainAgentTags}, conversion.Codes, customer, {});
    return result;
}

// The customs authority stands as customer with fixed values, so neither card nor design is read;
// the foreign buyer is built by FillExportBuyerParty.
UblNode FillExportCustomsParty()
{
    UblNode result = UblNode::Part("AccountingCustomerParty");
    UblNode party = result.make("Party");
    party.setId("PartyIdentification/ID", "1460415308", "VKN");
    party.set("PartyName/Name", "GÜMRÜK VE TİCARET BAKANLIĞI BİLGİ İŞLEM DAİRESİ BAŞKANLIĞI");
    party.set("PartyTaxScheme/TaxScheme/Name", "Ulus");
    UblNode address = party.make("PostalAddress");
    address.set("StreetName", "Üniversiteler Mahallesi Dumlupınar Bulvarı").set("BuildingNumber", "151");
    address.set("CitySubdivisionName", "Çankaya").set("CityName", "Ankara").set("Country/Name", "Türkiye");
    return result;
}

UblNode FillExportBuyerParty(TEDocConversion& conversion, const TCariMas& Cari, const TCariMas& TesCari)
{
    const TPartyCard card = PartyCardOf(Cari);
    UblNode result = NewCustomerParty(card);
    TPartyTags tags = CustomerTags;
    // With 0 in place of these tags, the design's building name and number do not reach the
    // buyer's address.
    tags.BuildingName = tags.BuildingNumber = 0;

    TPartyWriter buyer(result.make("Party"), conversion.Design, tags);
    buyer.Identify("PARTYTYPE", "EXPORT");
    buyer.IdentifyByDesign();
    SetLegalEntity(buyer.party, conversion.Design, card);
    buyer.Name(card.Isim);
    // A country code that the list does not know is written as it stands, and no address field is
    // demanded.
    const QString country = conversion.Codes.GetCountryName(card.UlkeKodu);
    buyer.Address(card, country.isEmpty() ? card.UlkeKodu : country, {});
    // Without a postal code on the card the writer is not called, so a value of the design does
    // not appear alone.
    if (!card.PostaKodu.isEmpty())
        buyer.PostalZone(card.PostaKodu);
    buyer.DesignOnlyDetails();
    if (IsNamed(TesCari))
        FillPlainParty({result.make("Party/AgentParty"), conversion.Design, PlainAgentTags}, conversion.Codes,
            PartyCardOf(TesCari), CountryOnly(AgentAddress));
    return result;
}

// Unlike the buyer made from a customer card, this one must have country, city and district, and
// the design's identifications come before PARTYTYPE.
UblNode FillExportBuyerPartyAPI(TEDocConversion& conversion, const TPartyCard& customer)
{
    UblNode result = NewCustomerParty(customer);
    TPartyWriter buyer(
        result.make("Party"), conversion.Design, {.Scheme = ApiCustomerTags.Scheme, .Id = ApiCustomerTags.Id});
    buyer.IdentifyByDesign();
    buyer.Identify("PARTYTYPE", "EXPORT");
    // The writer was given no tag for the branch number, so it is read from the design and written
    // here.
    if (const QString branch = conversion.Design.Header(ApiCustomerTags.BranchNumber); !branch.isEmpty())
        buyer.Identify("SUBENO", branch);
    SetLegalEntity(buyer.party, conversion.Design, customer);
    buyer.Name(customer.Isim);
    buyer.Address(customer, conversion.Codes.GetCountryName(customer.UlkeKodu), CustomerAddress);
    return result;
}

UblNode FillProducerParty(const TDesignValues& design, const TProducerCard& card)
{
    if (card.TCNO.isEmpty())
        RaiseWarning("Fatura Carisinin TC Kimlik Numarası boş geçilemez...");
    TPartyTags tags = CustomerTags;
    // Keeps the design from replacing the producer's name and the fixed country.
    tags.Name = tags.Country = 0;

    UblNode result = UblNode::Part("AccountingCustomerParty");
    TPartyWriter producer(result.make("Party"), design, tags);
    // TCNO may hold either number: 11 characters make a TCKN, any other length a VKN, and only
    // then is the trade name written. First name and family name are written in both cases.
    const bool isPerson = card.TCNO.size() == 11;
    producer.Identify(isPerson ? "TCKN" : "VKN", card.TCNO);
    producer.IdentifyByDesign();
    if (!isPerson)
        producer.Name(card.CariIsim);
    producer.Person(card.CariIsim, card.CariSoyisim);
    producer.Address({.Adres = card.Adres, .Ilce = card.Ilce, .Il = card.Il}, "TÜRKİYE", CustomerAddress);
    producer.DesignOnlyDetails();
    return result;
}

UblNode FillBuyerCustomerParty(const TDesignValues& design)
{
    constexpr TPartyTags tags{.Name = 1124,
        .TaxOffice = 1130,
        .Street = 1125,
        .District = 1126,
        .City = 1127,
        .PostalZone = 1128,
        .Country = 1129,
        .Scheme = 1122,
        .Id = 1123};
    // The party is optional, but it begins only with both scheme and id. FillSellerSupplierParty
    // is content with the id and lets its length decide the scheme.
    if (design.Header(tags.Scheme).isEmpty() || design.Header(tags.Id).isEmpty())
        return {};
    UblNode buyer = PartyOfDesign("BuyerCustomerParty", design, tags, CustomerAddress);
    // Each group must have both scheme and id or neither; half a pair raises. Group 0 is checked
    // too but not added again, because PartyOfDesign has already written it.
    for (int group : design.Groups({tags.Scheme, tags.Id})) {
        const QString scheme = design.Header(tags.Scheme, group), id = design.Header(tags.Id, group);
        if (scheme.isEmpty() != id.isEmpty())
            RaiseWarning("BuyerCustomer-PartyIdentification sahaları boş geçilemez....");
        if (group != 0 && !id.isEmpty())
            buyer.add("Party/PartyIdentification").setId("ID", id, scheme);
    }
    return buyer;
}

UblNode FillSellerSupplierParty(const TDesignValues& design)
{
    constexpr TPartyTags tags{.Name = 1103,
        .TaxOffice = 1109,
        .Street = 1104,
        .District = 1105,
        .City = 1106,
        .PostalZone = 1107,
        .Country = 1108,
        .Scheme = 1102,
        .Id = 1101};
    // No text is passed for the address, so a seller without country, city or district is
    // accepted.
    return design.Header(tags.Id).isEmpty() ? UblNode() : PartyOfDesign("SellerSupplierParty", design, tags, {});
}
