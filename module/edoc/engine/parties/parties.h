// Who an e-document is from and to. A value of the print design goes before the card's. Each routine answers a part to
// be attached, and raises EKorvanWarning for the first thing that the party must have and lacks:
//
//     const TOwnParty company(conversion.Codes);
//     invoice.attach("Signature", company.FillSignatureAndSupplier(invoice.text("ID")));
//     invoice.attach("AccountingSupplierParty", company.FillSupplierParty(conversion.Design));
#pragma once
#include "module/edoc/rules/model/ubl_node.h"
#include <QStringList>
class TDesignValues;
class TEDocCodes;
class TEDocConversion;
class TGnlFat;
struct TCariMas;

struct TPartyCard {  // a party as the API tables or a customer's card have it
    QString Isim;
    QString Vergi_Numarasi, TCKimlikNo, Vergi_Dairesi;  // tax number, identity number, tax office
    QString Adres, Ilce, Il, PostaKodu, UlkeKodu;       // street, district, city, postal code, the country's code
    QString Eposta;
};
TPartyCard PartyCardOf(const TCariMas& customer);
TCariMas CustomerOfCard(const QString& code, const TPartyCard& card);

// The session's branch, read once.
class TOwnParty {
public:
    explicit TOwnParty(TEDocCodes& codes);
    UblNode FillSignatureAndSupplier(const QString& documentId) const;  // a Signature
    // A SupplierParty. Further identifications are "scheme=value".
    UblNode FillSupplierParty(const TDesignValues& design, const QStringList& identifications = {}) const;

private:
    TPartyCard branch;
    QString country, website;
};

// All that follow answer a CustomerParty.

struct TCustomerPartyRules {
    bool ForDespatch = false;
    bool RequireCityDistrict = true;
    const TGnlFat* Fat = nullptr;  // an invoice for charging a vehicle names its plate
    bool TeknolojiDestek = false;  // the customer must be a person
};
// TesCari, who takes the goods, becomes the agent party; without one, pass the customer twice. A foreign customer of an
// e-archive invoice gets, in Cari too, the identity number that stands for all foreigners.
UblNode FillCustomerParty(TEDocConversion&, TCariMas& Cari, const TCariMas& TesCari, const TCustomerPartyRules& = {});
UblNode FillCustomerPartyAPI(TEDocConversion&, const TPartyCard& customer);
UblNode FillApiDespatchCustomerParty(TEDocConversion&, const TPartyCard& customer);

// An export invoice is made out to the customs; who buys is its BuyerCustomerParty.
UblNode FillExportCustomsParty();
UblNode FillExportBuyerParty(TEDocConversion&, const TCariMas& Cari, const TCariMas& TesCari);
UblNode FillExportBuyerPartyAPI(TEDocConversion&, const TPartyCard& customer);

struct TProducerCard {  // the farmer of a producer receipt
    QString TCNO;       // or his tax number
    QString CariIsim, CariSoyisim, Adres, Il, Ilce;
};
UblNode FillProducerParty(const TDesignValues& design, const TProducerCard& producer);

// Who buys and who sells (a SupplierParty) when they are not the two that the goods travel between. The design alone
// names them; a false node when it does not.
UblNode FillBuyerCustomerParty(const TDesignValues& design);
UblNode FillSellerSupplierParty(const TDesignValues& design);
