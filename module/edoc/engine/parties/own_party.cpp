/*
 * Reads the session's branch from TBLSUBELER in the constructor and writes it in two ways: as the
 * signer of a document and as its supplier. The constructor lets through a branch with exactly one
 * of tax number and identity number, so the routines can tell by the empty one which they write.
 * City and country are turned into names there too, but an empty name is complained of later, in
 * Address. The signer comes from the branch alone; for the supplier the design goes first.
 */
#include "module/edoc/engine/parties/party_pieces.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/one_run.h"
#include "module/edoc/engine/ubl/conversion.h"
#include "platform/base/errors.h"

TOwnParty::TOwnParty(TEDocCodes& codes)
{
    const TBasisClass& session = NeededSession();
    const auto card = ReadOnce(Bind("Select * From TBLSUBELER Where SUBE_KODU = %1 And ISLETME_KODU = %2",
        session.Branch(), session.Company().IsletmeKodu));
    const CachedRows& row = *card;
    branch = {.Isim = row.Text("UNVAN"),
        .Vergi_Numarasi = row.Text("VNO"),
        .TCKimlikNo = row.Text("TCNO"),
        .Vergi_Dairesi = row.Text("VDAIRE"),
        .Adres = row.Text("ADRES"),
        .Ilce = row.Text("ILCE"),
        .UlkeKodu = row.Text("ULKEKODU")};
    if (branch.Vergi_Numarasi.isEmpty() && branch.TCKimlikNo.isEmpty())
        RaiseWarning("Vergi No veya TC Kimlik No girilmemiş");
    if (!branch.Vergi_Numarasi.isEmpty() && !branch.TCKimlikNo.isEmpty())
        RaiseWarning("Vergi No veya TC Kimlik No Alanlarından Yalnızca Bir Tanesi Girilmelidir!");
    // The city is looked up within its country, so UlkeKodu must be filled by now.
    branch.Il = codes.GetCityName(row.Text("SEHIRKODU"), branch.UlkeKodu);
    country = codes.GetCountryName(branch.UlkeKodu);
    website = row.Text("WEBADRESI");
}

UblNode TOwnParty::FillSignatureAndSupplier(const QString& documentId) const
{
    // The writer keeps a reference to the design, so this must outlive it; a temporary would be
    // gone once the writer was constructed. With every tag 0 it is never asked.
    static const TDesignValues noDesign;
    UblNode signature = UblNode::Part("Signature");
    signature.setId("ID", branch.Vergi_Numarasi.isEmpty() ? branch.TCKimlikNo : branch.Vergi_Numarasi, "VKN_TCKN");
    signature.set("DigitalSignatureAttachment/ExternalReference/URI", "#Signature_" + documentId);

    TPartyWriter signer(signature.make("SignatoryParty"), noDesign, {});
    signer.party.set("WebsiteURI", website);
    signer.IdentifyByNumber(branch);
    signer.PersonWithoutTaxNumber(branch);
    signer.Name(branch.Isim);
    signer.Address(branch, country,
        {"Şube Parametrelerinde Ülke kodu bilgisi boş geçilemez",
            "Şube Parametrelerinde Şehir kodu bilgisi boş geçilemez",
            "Şube Parametrelerinde İlçe bilgisi boş geçilemez"});
    return signature;
}

UblNode TOwnParty::FillSupplierParty(const TDesignValues& design, const QStringList& identifications) const
{
    constexpr TPartyTags tags{.Name = 1015,
        .Website = 1014,
        .Street = 1022,
        .BuildingName = 1023,
        .BuildingNumber = 1024,
        .District = 1016,
        .City = 1017,
        .PostalZone = 1025,
        .Country = 1019,
        .Mail = 1056};
    UblNode result = UblNode::Part("AccountingSupplierParty");
    TPartyWriter supplier(result.make("Party"), design, tags);
    // DesignOnlyDetails replaces this if the design has tag 1014, so that call must come later.
    supplier.party.set("WebsiteURI", website);
    supplier.IdentifyByNumber(branch);
    supplier.PersonWithoutTaxNumber(branch);
    if (const QString scheme = design.Header(1012); !scheme.isEmpty())
        supplier.Identify(scheme, design.Header(1013));
    // Cut at the first '=', so an id may hold more of them: SEVKIYATNO=S=1 gives scheme SEVKIYATNO
    // and id S=1.
    for (const QString& pair : identifications)
        supplier.Identify(pair.section('=', 0, 0), pair.section('=', 1));
    supplier.Name(NeededSession().State().SirketAdi);
    supplier.TaxOffice(branch.Vergi_Dairesi);
    supplier.Address(branch, country,
        {"Şube parametrelerindeki Ülke Kodu bilgisi boş geçilemez...",
            "Şube parametrelerindeki Şehir Kodu bilgisi boş geçilemez...",
            "Şube parametrelerindeki İlçe bilgisi boş geçilemez..."});
    supplier.DesignOnlyDetails();
    return result;
}
