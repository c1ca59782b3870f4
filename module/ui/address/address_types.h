// What the module and the geocoding library exchange. The layout of the record is fixed, byte for byte.
#pragma once
#include <QString>
#include <array>
class TBasisClass;

using TImageURL = std::array<char16_t, 512>;  // ends with a zero where it is shorter

#pragma pack(push, 1)
struct TKorvanDataExtent {
    double minLatitude, minLongitude, maxLatitude, maxLongitude;
    char Reserved[51];
};
struct TKorvanAdres {
    int64_t YolId, KapiId;  // road and door
    TKorvanDataExtent DataExtent;
    TImageURL HaritaURL, UyduURL;  // pictures: map and satellite
    char Reserved[51];
};
#pragma pack(pop)
static_assert(sizeof(TKorvanAdres) == 2198);

enum TKorvanAdrActions : uint8_t { naaInput, naaaCheck, naaShowMap, naaShowSat, naaPrintAdr };
enum TAddressDataType : uint8_t {
    adtCustom,
    adtCari,
    adtSubeTanimlamalari,
    adtBnkSubeSabit,
    adtCariEPosta,
    adtBnkYetkiliKisi,
    adtDagitimPlasiyer,
    adtFaturaTesCari
};

// Its operations. Items of an address come one a line: street, district, city.
inline const char* const GeoCodeLibrary = "KorvanGeoCode";
using TOpenAddressWebService = int(TBasisClass&);
using TGetKorvanAddressFromFreeText = bool(int handle, const QString& text, TKorvanAdres&, QString& items);
using TCloseAddressWebService = void(int handle);
using TGetKorvanAdresWithDesc = bool(TBasisClass&, TKorvanAdres&, QString& items);
using TShowAndGetKorvanMap = bool(TBasisClass&, bool satellite, TKorvanAdres&);
using TShowLocalImageFiles = void(TBasisClass&, TKorvanAdrActions, const QString& where, const QString& header,
    const QString& body, TKorvanAdres&, bool& saveAndRepeat);
