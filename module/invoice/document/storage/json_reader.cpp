// Texts come from files and other programs: whatever they hold, they give a whole document or an error that names the
// place, and change nothing.
#include "module/core/messages/catalogue.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/order_lines.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/storage/json_members.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/serials/serial_records.h"
#include "platform/base/errors.h"
#include <QJsonArray>
#include <QJsonDocument>

static constexpr qsizetype kMostLines = 20'000, kMostRates = 100;

[[noreturn]] static void Damaged(const QString& place)
{
    RaiseWarning(Msg(9754, "The text of the document cannot be read.").replace("%s", place));
}

static std::optional<double> ParseNumber(QString text)
{
    bool isNumber = false;
    const double value = text.replace(',', '.').toDouble(&isNumber);
    return isNumber && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

double JsonNumberToFloat(const QString& text) { return ParseNumber(text).value_or(0); }

namespace {
template <class E> struct Last;  // these choose rows of tables
template <> struct Last<TFatTip> {
    static constexpr int value = ftYurtDisi;
};
template <> struct Last<TIhrIthTip> {
    static constexpr int value = ftDPU;
};
template <> struct Last<THalFatTip> {
    static constexpr int value = int(THalFatTip::ftEirsaliye);
};
template <> struct Last<TSarjTip> {
    static constexpr int value = int(TSarjTip::ftSarjAnlik);
};
template <> struct Last<TIlacTip> {
    static constexpr int value = int(TIlacTip::ftIlac);
};
template <> struct Last<TIskTipi> {
    static constexpr int value = itTutar;
};

struct TPlace {  // is put into words only when something is wrong there
    const QString& path;
    const char* name;
    int index = -1;
    operator QString() const { return path + name + (index < 0 ? QString() : QString("[%1]").arg(index)); }
};

// A member without a value leaves its field as it is.
class TReader {
public:
    TReader(const QJsonObject& object, const QString& where) : json(object), path(where) {}
    template <class T> void operator()(const char* name, T& field) const
    {
        Read(json[QLatin1StringView(name)], TPlace{path, name}, field);
    }
    template <class T> void Kept(const char*, const T&) const {}
    void Always(const char* name, TCariKodu& field) const { field = json[QLatin1StringView(name)].toString(); }
    template <class F> void Object(const char* name, const F& members) const
    {
        const QJsonValue value = json[QLatin1StringView(name)];
        if (value.isUndefined())
            return;
        if (!value.isObject())
            Damaged(path + name);
        const TReader inner(value.toObject(), path + name + '.');
        members(inner);
    }
    template <class L, class F> void Objects(const char* name, L& list, const F& members) const
    {
        const QJsonArray values = Array(json[QLatin1StringView(name)], path + name);
        if constexpr (requires { list.resize(1); })  // a document may have more VAT rates than the usual seven
            if (values.size() > qsizetype(list.size()))
                list.resize(size_t(std::min(values.size(), kMostRates)));
        for (qsizetype i = 0; i < std::min(values.size(), qsizetype(list.size())); i++) {
            const TReader inner(values[i].toObject(), QString("%1%2[%3].").arg(path, name).arg(i));
            members(inner, list[size_t(i)]);
        }
    }
    static QJsonArray Array(const QJsonValue& value, const QString& place)
    {
        if (!value.isUndefined() && !value.isArray())
            Damaged(place);
        return value.toArray();
    }
private:
    static std::optional<double> Number(const QJsonValue& value, const TPlace& place)
    {
        if (value.isDouble())
            return value.toDouble();
        if (value.isBool())
            return value.toBool();
        if (value.toString().isEmpty() && !value.isObject() && !value.isArray())
            return {};
        const auto number = ParseNumber(value.toString());
        if (!number)
            Damaged(place);
        return number;
    }
    static QString Text(const QJsonValue& value, const TPlace& place)
    {
        if (value.isObject() || value.isArray())
            Damaged(place);
        return value.isString() ? value.toString() : value.toVariant().toString();
    }

    static void Read(const QJsonValue& value, const TPlace& place, QString& field)
    {
        if (const QString text = Text(value, place); !text.isEmpty())
            field = text;
    }
    // A note may lose its end. A code or a number that did would be another one.
    template <int N> static void Read(const QJsonValue& value, const TPlace& place, TText<N>& field)
    {
        const QString text = Text(value, place);
        if (const QString name = place.name; text.size() > N
            && (name.contains("kod", Qt::CaseInsensitive) || name.endsWith("no", Qt::CaseInsensitive)
                || name.endsWith("num", Qt::CaseInsensitive)))
            Damaged(place);
        if (!text.isEmpty())
            field = text;
    }
    static void Read(const QJsonValue& value, const TPlace& place, QChar& field)
    {
        if (const QString text = Text(value, place); !text.isEmpty())
            field = text[0];
    }
    static void Read(const QJsonValue& value, const TPlace& place, double& field)
    {
        field = Number(value, place).value_or(field);
    }
    static void Read(const QJsonValue& value, const TPlace& place, bool& field)
    {
        if (value.isString())
            field = value.toString().isEmpty()
                ? field
                : value.toString().compare("true", Qt::CaseInsensitive) == 0 || value.toString() == "1";
        else
            field = Number(value, place).value_or(field) != 0;
    }
    static void Read(const QJsonValue& value, const TPlace& place, QDateTime& field)
    {
        if (value.isString() ? !value.toString().isEmpty() : Number(value, place).has_value())
            field = DateOfJson(value.isString() ? JsonNumberToFloat(value.toString()) : value.toDouble());
    }
    static void Read(const QJsonValue& value, const TPlace& place, std::optional<int>& field)
    {
        if (const double number = Number(value, place).value_or(-1); number >= 0 && number <= 100)  // a rate
            field = int(number);
    }
    static void Read(const QJsonValue& value, const TPlace& place, QStringList& field)
    {
        for (const QJsonValue& each : Array(value, place))
            field += Text(each, place);
    }
    template <class T>
        requires std::is_integral_v<T> || std::is_enum_v<T>
    static void Read(const QJsonValue& value, const TPlace& place, T& field)
    {
        const auto number = Number(value, place);
        if (!number)
            return;
        double lowest = 0, highest;
        if constexpr (std::is_enum_v<T>)
            highest = Last<T>::value;
        else
            lowest = std::numeric_limits<T>::lowest(), highest = std::numeric_limits<T>::max();
        if (!(*number >= lowest && *number <= highest))
            Damaged(place);
        field = T(int64_t(*number));
    }
    template <class T, int N> static void Read(const QJsonValue& value, const TPlace& place, Numbered<T, N>& fields)
    {
        const QJsonArray values = Array(value, place);
        for (int i = 0; i < std::min(int(values.size()), N); i++)
            Read(values[i], TPlace{place.path, place.name, i}, fields.items[size_t(i)]);
    }
    const QJsonObject json;
    const QString path;
};
}

static TAltFat KindOf(const QJsonObject& root, bool letters)
{
    const auto first = [](const QJsonValue& value) {
        const QString text = value.toString();
        return text.isEmpty() ? QChar() : text[0];
    };
    if (letters)
        return FindAltFatByCode(first(root["Ftirsip"]), first(root["Ust"].toObject()["Yedek"]), true);
    const int kind = root["FtIrSip"].toInt(root.contains("FtIrSip") ? -1 : afSFat);
    if (kind < afSFat || kind > afAKProforma)
        Damaged("FtIrSip");
    return TAltFat(kind);
}

// With one statement. Where that does not serve, each line asks for its own card and learns which one is refused.
static TEmptyLines CardsOfLines(TGnlFat& document, const QJsonArray& lines)
{
    if (lines.isEmpty() || document.IsDepoBelgesi())
        return {};
    QStringList stocks;
    for (const QJsonValue& line : lines)
        stocks += line["STra_KOD"].toString();
    return EmptyLinesOf(document, stocks, document.Ust.Cari.LISTE_FIATI, true).value_or(TEmptyLines());
}

// The stock card gives what the text does not say.
static TGnlKalem PreparedLine(TGnlFat& document, const QString& stock, TEmptyLines& cards)
{
    const TUstBilgiler& u = document.Ust;
    if (!cards.contains(stock) && !document.KalemBulVeGetir(stock, u.Cari.LISTE_FIATI, true, cards[stock], nullptr))
        RaiseWarning("Geçersiz kalem bilgisi. Kalem  :" + stock);
    TGnlKalem line = cards[stock];
    const TAltFat kind = document.FAltFat;
    const bool taxedAbroad = (u.Exporttype == ftIhrKayit || u.Exporttype == ftIhrKurFarki) && kind != afAFat
        && kind != afAIrs && kind != afASip;
    const bool abroad = (u.Tipi == ftIhracat || u.Tipi == ftYurtDisi) && !taxedAbroad;
    if (abroad || document.IsDepoBelgesi() || FreesOfVat(u.Kod2, document.Prm))
        line.STra_KDV = 0;
    return line;
}

// They wait with their line, and are checked and written when the document is saved.
static std::shared_ptr<const TSeriListesi> DeSerializeKalemSeriList(const QJsonValue& value, const QString& place)
{
    TSeriListesi serials;
    for (const QJsonValue& element : TReader::Array(value, place)) {
        const QString where = place + QString("[%1]").arg(serials.size());
        const QJsonObject json = element.toObject();
        const TReader reader(json, where + '.');
        TSeri_Rec& serial = serials.emplace_back();
        QString expiry;
        for (const auto& [name, text] : {std::pair{"SERI_NO", &serial.SeriNo}, {"ACIK1", &serial.SeriAcik},
                 {"ACIK2", &serial.SeriAciklama1}, {"ACIK3", &serial.SeriAciklama2}, {"SERI_NO_3", &serial.SeriNo3},
                 {"SERI_NO_4", &serial.SeriNo4}, {"ACIKLAMA_4", &serial.Aciklama4}, {"ACIKLAMA_5", &serial.Aciklama5},
                 {"BARKOD", &serial.Barkod}, {"YEDEK1", &serial.HucreKodu}, {"SON_KULLANMA_TARIHI", &expiry}})
            reader(name, *text);
        reader("MIKTAR", serial.Miktar);
        reader("MIKTAR2", serial.Miktar2);
        serial.SKT = ParseDate(expiry).value_or(QDateTime());
        if (serial.SeriNo.isEmpty() || serial.Miktar < 0 || (!expiry.isEmpty() && !serial.SKT.isValid()))
            Damaged(where);
    }
    return serials.empty() ? nullptr : std::make_shared<TSeriListesi>(std::move(serials));
}

static void ReadLine(TGnlFat& document, const QJsonValue& value, int index, TXQuery& stocks, TEmptyLines& cards)
{
    const QString place = QString("Kalem[%1]").arg(index);
    if (!value.isObject())
        Damaged(place);
    const QJsonObject json = value.toObject();
    TGnlKalem line = PreparedLine(document, json["STra_KOD"].toString(), cards);
    line.KalemFlag = {kfYeniKalem};
    const TReader reader(json, place + '.');
    LineMembers(reader, line);
    reader("KosulMalFazlasiIsle", line.KosulMalFazlasiIsle);
    if (document.FSeriListe)
        line.Seriler = DeSerializeKalemSeriList(json["KalemSeriList"], place + ".KalemSeriList");
    line.KalemDetay.INCKEYNO = -1;
    line.KalemDetay.REFINCKEYNO = line.IncKeyNo;
    if (json["Sira"].toVariant().toString().isEmpty())
        line.Sira = index + 1;
    if (document.Prm.RefSor == 'E' && line.ReferansKodu.isEmpty())
        line.ReferansKodu = document.Prm.Refkod;
    document.FGnlKalemler.KalemEkleDuzelt(line, &stocks, true);
}

std::unique_ptr<TGnlFat> TGnlFat::JsonToFatura(const QString& Json, bool KarakterModu)
{
    QJsonParseError error;
    const QJsonDocument text = QJsonDocument::fromJson(Json.toUtf8(), &error);
    if (!text.isObject())
        Damaged(error.error ? error.errorString() + " (" + QString::number(error.offset) + ')' : QString("{}"));
    return DocumentOfJson(text.object(), KarakterModu);
}

std::unique_ptr<TGnlFat> DocumentOfJson(const QJsonObject& root, bool letters)
{
    const TAltFat kind = KindOf(root, letters);
    auto document = std::make_unique<TGnlFat>(nullptr, GetFatParam(kind), kind, false, nullptr, -1);
    const TReader reader(root, {});
    reader.Object("Ust", [&](const TReader& a) { HeaderMembers(a, document->Ust); });
    reader.Object("Fatuek", [&](const TReader& a) { ExtensionMembers(a, document->Ek); });
    RecordsBeside(reader, *document);
    TXQuery stocks;
    for (TCariMas* card : {&document->Ust.Cari, &document->Ust.TesCari})  // the rest of the card is as it is today
        if (const TCariKodu code = card->Kod; !code.isEmpty() && !CariBilgiGetir(code, *card, stocks))
            card->Kod = code;
    if (document->Ust.Cari.Kod == kWalkIn) {  // who it was stands in the document alone
        const TReader customer(root["Ust"]["Cari"].toObject(), "Ust.Cari.");
        CustomerColumns(TInText{customer}, document->Ust.Cari);
    }
    const QJsonArray lines = TReader::Array(root["Kalem"], "Kalem");
    if (lines.size() > kMostLines)
        Damaged("Kalem");
    TEmptyLines cards = CardsOfLines(*document, lines);
    for (qsizetype i = 0; i < lines.size(); i++)
        ReadLine(*document, lines[i], int(i), stocks, cards);
    return document;
}
