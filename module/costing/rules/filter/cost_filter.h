// What restricts the invoice lines that a cost comes from, or those that bear it: the fields of the filter frame as
// plain values. Distribution keys keep two of them as XML; members are named as its elements.
#pragma once
#include <QDateTime>
#include <array>

enum TUserDefinedFieldType : uint8_t { udftString, udftInteger };

struct TXMLFilterType {
    struct TRange {
        QString Baslangic, Bitis;
    };
    struct TKull {  // a field that users defined in the cards must hold this value
        QString FieldName;
        TUserDefinedFieldType FieldType = udftString;
        QString FieldVal;
    };
    using TKullFields = std::array<TKull, 3>;

    struct {
        int BelgeTipi = 0, Tipi = 0;  // places in the boxes of the frame: 0 all, -1 none
        TRange BelgeNo, CariKod;
        QString Kod1, Kod2, CariGrupKod;
        struct {
            QDateTime Baslangic, Bitis;
        } Tarih;
        QString BagliCariKodu;
    } FatuIrs;
    std::array<QString, 14> FatuEk;  // notes of the invoice
    struct {
        TRange StokKod;
        // One code each, or a marked list of codes (module/data/value_lists.h)
        QString StokGrup;
        std::array<QString, 5> StokKodlari;
        QString CariSaticiKod;
        TKullFields Kull;
    } StSabit;
    struct {
        TKullFields Kull;
    } CaSabit;

    QString Xml() const;  // every element, without a declaration
};
// Raises EKorvanWarning for a text that is no such filter; a missing text is an empty one.
TXMLFilterType GetFilter(const QString& xml);

struct TFilterParts {  // whose restrictions count
    bool dates = true, notes = true;
};
// The condition on the columns of the cost views (suite/schema/views/costs.sql), a line for each restriction.
QString FilterSql(const TXMLFilterType& filter, const TFilterParts& parts);
// Its first two restrictions, alone: kind and type of the invoice
QStringList DocumentConditions(const TXMLFilterType& filter);
