#include "module/edoc/engine/incoming/parties.h"
#include "module/edoc/engine/incoming/import.h"
#include "module/edoc/engine/incoming/matching.h"

QString LastIdentification(const UblNode& party, const QStringList& schemes)
{
    QString number;
    for (const UblNode& id : party.all("PartyIdentification/ID"))
        if (schemes.contains(id.attribute({}, "schemeID")))
            number = id.text();
    return number;
}

TCariMas CardOf(const UblNode& party)
{
    TCariMas card;
    card.Vergi_Numarasi = LastIdentification(party, {"VKN"});
    card.TCKimlikNo = LastIdentification(party, {"TCKN"});
    card.Isim = party.text("PartyName/Name");
    if (card.Isim.isEmpty())
        card.Isim = (party.text("Person/FirstName") + ' ' + party.text("Person/FamilyName")).trimmed();
    card.Adres = party.text("PostalAddress/StreetName");
    card.Ilce = party.text("PostalAddress/CitySubdivisionName");
    card.Il = party.text("PostalAddress/CityName");
    card.ULKE_KODU = party.text("PostalAddress/Country/IdentificationCode");
    card.Vergi_Dairesi = party.text("PartyTaxScheme/TaxScheme/Name");
    return card;
}

TIncomingHeader EfaturaToAraTablo(const QByteArray& xml)
{
    const UblNode invoice = UblNode::FromXml(xml), totals = invoice.find("LegalMonetaryTotal");
    const UblNode buyer = invoice.find("AccountingCustomerParty/Party");
    const std::vector<UblNode> ids = buyer.all("PartyIdentification/ID");
    const QString number = ids.empty() ? QString() : ids.back().text();
    TIncomingHeader header{.FTarih = invoice.date("IssueDate"),
        .FCariKod = FindCustomerByTaxNumber(number),
        .FDovTip = OwnCurrencyOf(totals.attribute("LineExtensionAmount", "currencyID"), TCurrencyCodeList()),
        .FDovTutar = totals.number("PayableAmount"),
        .FGenelToplam = totals.number("TaxInclusiveAmount"),
        .FBrutTutar = totals.number("LineExtensionAmount")};
    if (header.FCariKod.isEmpty()) {
        header.FCariKod = header.FVergi_Numarasi = number;
        header.FAdres = buyer.text("PostalAddress/StreetName");
        header.FVergi_Dairesi = buyer.text("PartyTaxScheme/TaxScheme/Name");
        header.FCariUlkeAdi = buyer.text("PostalAddress/Country/Name");
        header.FCariIl = buyer.text("PostalAddress/CityName");
        header.FCariIlce = buyer.text("PostalAddress/CitySubdivisionName");
    }
    return header;
}
