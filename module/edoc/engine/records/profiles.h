// Profiles and types of documents as the tables number them.
#pragma once
#include <QString>

enum TEDocProfile : int {  // PROFILEID
    epBasic,
    epCommercial,  // its receiver accepts or refuses it
    epExport,
    epPublic,
    epWaybill,
    epMarket,  // HKS, the wholesale markets: invoices and waybills
    epEnergy,
    epDrugs,
    epIncentive,
    epIdis,  // building steel: invoices and waybills
    epArchive
};

enum TEFatTip : int {
    eftAcik,
    eftIade,
    eftIhracat,
    eftTevkifat,
    eftOzelMatrah,
    eftIstisna,
    eftSgk,
    eftKomisyoncu,
    eftKonaklama,
    eftSarj
};  // TIPI

inline TEDocProfile ProfileNumber(const QString& profileId)
{
    static constexpr std::pair<const char*, TEDocProfile> known[] = {{"TICARIFATURA", epCommercial},
        {"IHRACAT", epExport}, {"KAMU", epPublic}, {"TEMELIRSALIYE", epWaybill}, {"HKS", epMarket},
        {"HKSIRSALIYE", epMarket}, {"ENERJI", epEnergy}, {"ILAC_TIBBICIHAZ", epDrugs}, {"YATIRIMTESVIK", epIncentive},
        {"IDIS", epIdis}, {"IDISIRSALIYE", epIdis}, {"EARSIVFATURA", epArchive}};
    for (const auto& [id, number] : known)
        if (profileId == id)
            return number;
    return epBasic;
}

inline TEFatTip InvoiceTypeNumber(QString typeCode)
{
    if (typeCode.startsWith("YTB"))  // the same for an investment with an incentive
        typeCode.remove(0, 3);
    static constexpr std::pair<const char*, TEFatTip> known[] = {{"IADE", eftIade}, {"TEVKIFATIADE", eftIade},
        {"IHRACKAYITLI", eftIhracat}, {"TEVKIFAT", eftTevkifat}, {"OZELMATRAH", eftOzelMatrah}, {"ISTISNA", eftIstisna},
        {"SGK", eftSgk}, {"KOMISYONCU", eftKomisyoncu}, {"KONAKLAMAVERGISI", eftKonaklama}, {"SARJ", eftSarj},
        {"SARJANLIK", eftSarj}};
    for (const auto& [code, number] : known)
        if (typeCode == code)
            return number;
    return eftAcik;
}
