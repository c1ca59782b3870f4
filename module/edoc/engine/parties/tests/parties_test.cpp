/*
 * Builds parties from a sample branch and customer and compares their outlines, the values in
 * document order. The party tests make a TPartyDesk, whose design is written as a short text, and
 * either compare the result or catch the warning and look for a piece of its text. The branch
 * comes from the database, so main sets up TTwoCompanies first. The last test needs no desk: it
 * reads and writes the notaries' messages from their descriptions.
 */
#include "module/core/settings/special_params.h"
#include "module/edoc/engine/parties/tests/outline.h"
#include "module/edoc/engine/parties/notary_services.h"
#include "module/edoc/engine/parties/parties.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/edoc/engine/ubl/conversion.h"
#include "module/invoice/posting/tests/sample_document.h"

// Members are initialised in the order of declaration, so conversion must stay below options and
// codes, from which it is built.
struct TPartyDesk {
    explicit TPartyDesk(const QString& values = {}) : conversion(options, codes, DesignOf(values)) {}
    TEDocOptions options;
    TEDocCodes codes;
    TEDocConversion conversion;
};

// Has both numbers, so a test can empty the tax number and see the identity number take its place.
// The postal code is not set, hence the "-" after İzmir in outlines.
static TCariMas Customer()
{
    return {.Kod = "C1",
        .Tel = "555",
        .Il = "İzmir",
        .Isim = "Ada",
        .Adres = "Yol 1",
        .Ilce = "Konak",
        .Vergi_Dairesi = "Kordon",
        .Vergi_Numarasi = "1111111111",
        .ULKE_KODU = "TR",
        .TCKimlikNo = "22222222222"};
}

static void TheCompanySignsAndSupplies()
{
    // 1016 puts Beyoğlu in the place of Şişli and 1014 fills the web address, but for the supplier
    // alone: the signature keeps Şişli and an empty address.
    TPartyDesk desk("1012=MERSISNO|1013=77|1016=Beyoğlu|1024=4|1056=a@b|1014=www");
    const TOwnParty company(desk.codes);
    EXPECT_OUTLINE(company.FillSignatureAndSupplier("DMF1"),
        "VKN_TCKN:1234567890|-|VKN:1234567890|Demo Ticaret A.Ş.|Büyükdere Caddesi No: 12 Kat: "
        "4|Şişli|İstanbul|Türkiye|#Signature_DMF1");
    EXPECT_OUTLINE(company.FillSupplierParty(desk.conversion.Design, {"SEVKIYATNO=S=1"}),
        "www|VKN:1234567890|MERSISNO:77|SEVKIYATNO:S=1|Demo Ticaret A.Ş.|Büyükdere Caddesi No: 12 Kat: "
        "4|4|Beyoğlu|İstanbul|Türkiye|Mecidiyeköy|a@b");

    const struct {
        const char *change, *complaint;
    } cases[] = {
        {"vno = null", "girilmemiş"},
        {"tcno = vno", "Yalnızca Bir Tanesi"},
        {"ulkekodu = 'XX'", "Şube Parametrelerinde Ülke"},
        {"sehirkodu = 'XX'", "Şube Parametrelerinde Şehir"},
        {"ilce = null", "Şube Parametrelerinde İlçe"},
    };
    for (const auto& each : cases) {
        // Undoes the change at the end of each turn. If vno = null stayed, the next case would
        // copy a null into tcno and get the first complaint again.
        const db::Transaction undone(Database());
        Database().run(std::string("update tblsubeler set ") + each.change);
        CHECK(Complaint([&] { TOwnParty(desk.codes).FillSignatureAndSupplier("1"); }).contains(each.complaint));
    }

    const db::Transaction undone(Database());
    Database().run("update tblsubeler set vno = null, tcno = '10000000146', unvan = 'Ali Can'");
    const UblNode person = TOwnParty(desk.codes).FillSupplierParty({});
    EXPECT_OUTLINE(person.find("Party/PartyIdentification"), "TCKN:10000000146");
    EXPECT_OUTLINE(person.find("Party/Person"), "Ali Can|Ali Can");
}

static void TheDesignGoesBeforeTheCard()
{
    // In the third case group 5 has a scheme for both parties, B:x for the customer and BAYINO:b
    // for the agent. Group 2 has a scheme without an id, hence A:-, and group 6 an id alone, so it
    // is left out. In the last case the design identifies the agent by TCKN, and the number of the
    // card no longer stands beside it.
    const struct {
        const char* design;
        bool withAgent;
        const char* outline;
    } cases[] = {
        {"", false, "VKN:1111111111|Ada|Yol 1|Konak|İzmir|-|Türkiye|Kordon"},
        {"1030=Ad|1037=S|1031=D|1032=C|1034=L|1038=B|1039=9|1040=35|1029=w|1041=f|1042=t|1043=m|1057=F|1058=N|1055=7|"
         "1051=8",
            false, "w|VKN:1111111111|SUBENO:7|Ad|S|B|9|D|C|35|L|Kordon|t|f|m|F|N"},
        {"1044.5=BAYINO|1045.5=b|1027.2=A|1027.5=B|1028.5=x|1028.6=y", true,
            "VKN:1111111111|B:x|A:-|Ada|Yol 1|Konak|İzmir|-|Türkiye|Kordon|BAYINO:b|VKN:1111111111|Ada|Yol "
            "1|Konak|İzmir|-|Türkiye|Kordon|555"},
        {"1044=TCKN|1045=3|2057=Ad|2059=S|2038=D|2039=C|2042=06|2040=L|2041=V", true,
            "VKN:1111111111|Ada|Yol 1|Konak|İzmir|-|Türkiye|Kordon|TCKN:3|Ad|S|D|C|06|L|V|555"},
    };
    for (const auto& each : cases) {
        TPartyDesk desk(each.design);
        // FillCustomerParty may change the customer it gets, so each case has a fresh one. The
        // conditional below yields a copy, so the agent is a separate object.
        TCariMas customer = Customer();
        EXPECT_OUTLINE(
            FillCustomerParty(desk.conversion, customer, each.withAgent ? customer : TCariMas()), each.outline);
    }
}

static void WhatIsMissingIsNamed()
{
    // The second case empties the city as well, to show that the country is named first; the third
    // shows the city going before the district. passesAbroad tells what passes when city and
    // district are not required: number and country still are.
    const struct {
        void (*spoil)(TCariMas&);
        const char *ofCustomer, *ofAgent;
        bool passesAbroad;
    } cases[] = {
        {[](TCariMas& card) { card.Vergi_Numarasi = card.TCKimlikNo = ""; }, "Fatura Carisinin Vergi",
            "Teslim Carisinin Vergi", false},
        {[](TCariMas& card) { card.ULKE_KODU = "XX", card.Il = ""; }, "Fatura Carisinin Adres bilgilerinde Ülke",
            "Teslim Carisinin Adres bilgilerinde Ülke", false},
        {[](TCariMas& card) { card.Il = card.Ilce = ""; }, "Şehir Bilgisi", "İl Kodu", true},
        {[](TCariMas& card) { card.Ilce = ""; }, "Fatura Carisinin Adres bilgilerinde İlçe",
            "Teslim Carisinin Adres bilgilerinde İlçe", true},
    };
    TPartyDesk desk;
    TEDocConversion& conversion = desk.conversion;
    for (const auto& each : cases) {
        TCariMas whole = Customer(), spoilt = Customer();
        each.spoil(spoilt);
        CHECK(Complaint([&] { FillCustomerParty(conversion, spoilt, whole); }).contains(each.ofCustomer));
        CHECK(Complaint([&] { FillCustomerParty(conversion, whole, spoilt); }).contains(each.ofAgent));
        CHECK(Complaint([&] { FillCustomerPartyAPI(conversion, PartyCardOf(spoilt)); }).contains(each.ofCustomer));
        CHECK(Complaint([&] { FillExportBuyerPartyAPI(conversion, PartyCardOf(spoilt)); }).contains(each.ofCustomer));
        const QString abroad = Complaint(
            [&] { FillCustomerParty(conversion, spoilt, spoilt, {.RequireCityDistrict = false}); });
        CHECK(abroad.isEmpty() == each.passesAbroad);
    }
}

static void SpecialCustomers()
{
    TPartyDesk desk("1030=Ad");
    TCariMas customer = Customer();
    // Holds the customer by reference, so each call sees the changes made to him so far and the
    // order of the checks matters.
    const auto party = [&](const TCustomerPartyRules& rules) {
        return FillCustomerParty(desk.conversion, customer, {}, rules);
    };
    const auto ids = [&](const TCustomerPartyRules& rules) {
        return Outline(party(rules).all("Party/PartyIdentification"));
    };

    CHECK(ids({.TeknolojiDestek = true}) == "TCKN:22222222222");
    customer.TCKimlikNo = "";
    CHECK(Complaint([&] { party({.TeknolojiDestek = true}); }).startsWith("Teknoloji Destek"));

    customer.Vergi_Numarasi = "10000000146";  // a person's, typed into the only number that his card shows first
    for (const bool support : {false, true})
        CHECK(ids({.TeknolojiDestek = support}) == "TCKN:10000000146");
    CHECK(party({}).text("Party/Person/FamilyName") == customer.Isim);

    // With this number a despatch takes a fixed name, even before the design's 1030=Ad; an invoice
    // keeps Ad.
    customer.Vergi_Numarasi = "5555555555";
    CHECK(party({.ForDespatch = true}).text("Party/PartyName/Name") == "Muhtelif Müşteriler");
    CHECK(party({}).text("Party/PartyName/Name") == "Ad");

    TSampleDocument charging;
    charging.fat.Ust.SarjFaturasi = TSarjTip::ftSarj;
    charging.fat.Ek.Acik[16] = "34AB12";
    charging.fat.Ek.Acik[1] = "WV1";
    // The setting says which Acik field holds the plate. Field 17 was not filled above, so the
    // plate is lacking; 16 leads to 34AB12.
    WriteSetting("EFATURA", "SARJPLAKA", "17");
    CHECK(Complaint([&] { party({.Fat = &charging.fat}); }).startsWith("PLAKA"));
    WriteSetting("EFATURA", "SARJPLAKA", "16");
    WriteSetting("EFATURA", "SARJARACKIMLIK", "1");
    CHECK(ids({.Fat = &charging.fat}) == "VKN:5555555555|PLAKA:34AB12|ARACKIMLIKNO:WV1");

    WriteSetting("EARSIV", "YABANCIMUSTERI", "");
    CHECK(ids({}) == "VKN:5555555555");
    // Abroad the numbers are replaced in the card passed in, which is why the last check reads
    // customer itself. The tax number is emptied, so the party is written as a person, with Ada as
    // both names.
    customer.ULKE_KODU = "DE";
    TPartyDesk abroad("1034=Almanya");
    EXPECT_OUTLINE(FillCustomerParty(abroad.conversion, customer, {}),
        "TCKN:11111111111|Ada|Yol 1|Konak|İzmir|-|Almanya|Kordon|Ada|Ada");
    CHECK(customer.TCKimlikNo == "11111111111" && customer.Vergi_Numarasi.isEmpty());
}

static void OtherKindsOfCustomer()
{
    // The design gives more than some routines take. Those for the API keep the card's name Ada
    // and have SUBENO from 1051, which is 8; FillExportBuyerParty takes Ad, and 7 from 1055.
    TPartyDesk desk("1027.1=A|1028.1=a|1044.2=B|1045.2=b|1055=7|1051=8|1065=id|1030=Ad|1038=B|2057=X|1057=F");
    TEDocConversion& conversion = desk.conversion;
    TCariMas foreigner = Customer();
    // An export buyer shows this code itself as his country, where FillCustomerParty would
    // complain of it.
    foreigner.ULKE_KODU = "XX";
    TPartyCard person = PartyCardOf(Customer());
    person.Vergi_Numarasi = "", person.Eposta = "m", person.PostaKodu = "35";

    EXPECT_OUTLINE(FillCustomerPartyAPI(conversion, person),
        "TCKN:22222222222|A:a|SUBENO:8|Ada|Yol 1|Konak|İzmir|Türkiye|Kordon|m|Ada|Ada");
    EXPECT_OUTLINE(FillApiDespatchCustomerParty(conversion, person),
        "TCKN:22222222222|A:a|SUBENO:8|Ada|Yol 1|Konak|İzmir|Türkiye|Kordon|Ada|Ada|TCKN:22222222222|B:b|Ada|Yol "
        "1|Konak|İzmir|Türkiye|Kordon");
    EXPECT_OUTLINE(FillExportBuyerParty(conversion, foreigner, Customer()),
        "PARTYTYPE:EXPORT|A:a|SUBENO:7|Ad|Yol 1|Konak|İzmir|XX|Ada|id|F|VKN:1111111111|B:b|Ada|Yol "
        "1|Konak|İzmir|Türkiye|Kordon");
    EXPECT_OUTLINE(FillExportBuyerPartyAPI(conversion, person),
        "A:a|PARTYTYPE:EXPORT|SUBENO:8|Ada|Yol 1|Konak|İzmir|Türkiye|Ada|id");

    TProducerCard farmer{"10000000146", "Ali", "Can", "Köy", "Muğla", "Ula"};
    EXPECT_OUTLINE(FillProducerParty({}, farmer), "TCKN:10000000146|Köy|Ula|Muğla|TÜRKİYE|Ali|Can");
    // Ten digits make it a tax number, and Ali now stands as the party's name too. The design
    // replaces just the first name, so the person is F Can.
    farmer.TCNO = "1111111111";
    EXPECT_OUTLINE(
        FillProducerParty(conversion.Design, farmer), "VKN:1111111111|A:a|SUBENO:7|Ali|Köy|B|Ula|Muğla|TÜRKİYE|F|Can");
    CHECK(Complaint([] { FillProducerParty({}, {}); }).contains("TC Kimlik"));

    // A scheme without a number does not name a party. Once both are there the country is
    // demanded, while a missing street stays an empty element.
    CHECK(!FillBuyerCustomerParty(DesignOf("1122=VKN")) && !FillSellerSupplierParty({}));
    CHECK(Complaint([] { FillBuyerCustomerParty(DesignOf("1122=VKN|1123=1")); }).contains("Ülke"));
    EXPECT_OUTLINE(
        FillBuyerCustomerParty(DesignOf("1122=VKN|1123=1|1124=N|1126=D|1127=C|1129=L")), "VKN:1|N|-|D|C|L|-");
}

static void TheRegisterOfTaxpayersAnswers()
{
    // SonucReferansNO does not fit in 32 bits, so it must be read as a wider number. A single
    // IsAdresi is read as a list of one, and MeslekListesi leads straight to its items.
    const TSoapRecord answer(notary::TaxpayerMessages(), "TuzelSahisMukellefMerkezBilgiSorguResponse",
        XmlDocument("<a><TuzelSahisMukellefMerkezBilgiSorguResult><SonucKod>1</SonucKod><SonucReferansNO>9876543210"
                    "</SonucReferansNO><Unvan>Ada A.Ş.</Unvan><IsAdresi><IlAdi>İzmir</IlAdi></IsAdresi><MeslekListesi>"
                    "<Meslek><MeslekKodu>1</MeslekKodu></Meslek><Meslek><MeslekKodu>2</MeslekKodu></Meslek>"
                    "</MeslekListesi></TuzelSahisMukellefMerkezBilgiSorguResult></a>")
            .root());
    const TSoapRecord& found = answer.Records("TuzelSahisMukellefMerkezBilgiSorguResult").at(0);
    CHECK(found.Whole("SonucKod") == 1 && found.Whole("SonucReferansNO") == 9876543210
        && found.Text("Unvan") == "Ada A.Ş." && found.Records("IsAdresi").at(0).Text("IlAdi") == "İzmir"
        && found.Records("MeslekListesi").at(1).Text("MeslekKodu") == "2");

    // An int that was not set is sent as 0, a text is left out: ID comes from the base Kayit,
    // while its KayitDurumu is missing.
    const TSoapRecord user = TSoapRecord(notary::IdentityMessages(), "DisKullaniciKimlik").Set("KimlikNOTipi", "TCKN");
    QStringList sent;
    for (const TSoapElement& element : user.Elements())
        sent += element.name + ('=' + element.text);
    CHECK(sent == QStringList({"ID=0", "KimlikNOTipi=TCKN"}));
}

int main()
{
    const TTwoCompanies companies;
    TheCompanySignsAndSupplies();
    TheDesignGoesBeforeTheCard();
    WhatIsMissingIsNamed();
    OtherKindsOfCustomer();
    // Writes settings and does not put them back, so a test placed after it would run with them.
    SpecialCustomers();
    TheRegisterOfTaxpayersAnswers();
    return failures;
}
