// The filter as distribution keys keep it.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/costing/rules/filter/cost_filter.h"
#include "module/data/value_lists.h"
#include "platform/base/errors.h"
#include "platform/system/xml.h"

// ---- Writing

namespace {
// Appends to one UTF-8 buffer in the order of the calls. Texts are escaped by XmlText but element
// names are not, so names must be plain ones from the code.
class TFilterWriter {
public:
    void Value(const char* name, const QString& text)
    {
        xml += QByteArray("<") + name + '>' + XmlText(text) + "</" + name + '>';
    }
    void Value(const char* name, int number) { Value(name, QString::number(number)); }
    void Value(const char* name, const QDateTime& day) { Value(name, DateText(day)); }
    // Both ends are written even when empty, so a range always has its two elements.
    void Value(const char* name, const TXMLFilterType::TRange& range)
    {
        Element(name, [&] {
            Value("Baslangic", range.Baslangic);
            Value("Bitis", range.Bitis);
        });
    }
    // The marks around a list are not stored; MultipleVal tells instead that they were there. A
    // marked 'A','B' is kept as true with 'A','B', while a text with only the opening mark is no
    // list and is kept whole with false.
    void Codes(const char* name, const QString& codes)
    {
        const bool several = IsMultiValueText(codes);
        Element(name, [&] {
            Value("MultipleVal", QString(several ? "true" : "false"));
            Value("Baslangic", several ? StripMultiValueMarks(codes) : codes);
        });
    }
    void Kull(const TXMLFilterType::TKullFields& fields)
    {
        for (size_t i = 0; i < fields.size(); i++)
            Element(("Kull" + std::to_string(i + 1)).c_str(), [&] {
                Value("FieldName", fields[i].FieldName);
                // Stored as the number of the enumerator, 0 for text and 1 for integer, so the
                // order of TUserDefinedFieldType must not change.
                Value("FieldType", int(fields[i].FieldType));
                Value("FieldVal", fields[i].FieldVal);
            });
    }
    // The inner call must write to this same writer: whatever it appends lands between the two
    // tags.
    void Element(const char* name, const auto& inner)
    {
        xml += QByteArray("<") + name + '>';
        inner();
        xml += QByteArray("</") + name + '>';
    }
    QByteArray xml;
};
}

QString TXMLFilterType::Xml() const
{
    TFilterWriter out;
    out.Element("Filter", [&] {
        out.Element("FatuIrs", [&] {
            out.Value("BelgeTipi", FatuIrs.BelgeTipi);
            out.Value("Tipi", FatuIrs.Tipi);
            out.Value("BelgeNo", FatuIrs.BelgeNo);
            out.Value("CariKod", FatuIrs.CariKod);
            out.Value("Kod1", FatuIrs.Kod1);
            out.Value("Kod2", FatuIrs.Kod2);
            out.Value("CariGrupKod", FatuIrs.CariGrupKod);
            out.Element("Tarih", [&] {
                out.Value("Baslangic", FatuIrs.Tarih.Baslangic);
                out.Value("Bitis", FatuIrs.Tarih.Bitis);
            });
            out.Value("BagliCariKodu", FatuIrs.BagliCariKodu);
        });
        out.Element("FatuEk", [&] {
            for (size_t i = 0; i < FatuEk.size(); i++)
                out.Value(("A" + std::to_string(i + 1)).c_str(), FatuEk[i]);
        });
        out.Element("StSabit", [&] {
            // StokKod is a range of stock codes, whereas StokKod1 to StokKod5 below are code lists
            // from StokKodlari. The reader tells them apart by these exact names.
            out.Value("StokKod", StSabit.StokKod);
            out.Codes("StokGrup", StSabit.StokGrup);
            for (size_t i = 0; i < StSabit.StokKodlari.size(); i++)
                out.Codes(("StokKod" + std::to_string(i + 1)).c_str(), StSabit.StokKodlari[i]);
            out.Codes("CariSaticiKod", StSabit.CariSaticiKod);
            out.Kull(StSabit.Kull);
        });
        out.Element("CaSabit", [&] { out.Kull(CaSabit.Kull); });
    });
    return QString::fromUtf8(out.xml);
}

// ---- Reading: elements are found by name, wherever they stand

[[noreturn]] static void RefuseFilter(const QString& what)
{
    // The argument is the name of the element that failed or the parser's own message. Because
    // this never returns, callers may use their value right after the check.
    RaiseWarning(Msg(40300, "The restrictions cannot be read: %1").arg(what));
}

// A missing element reads as an empty text, so a caller that needs it must notice that itself. The
// name may also be a path, such as Tarih/Bitis.
static QString Text(const XmlElement& parent, std::string_view name) { return parent.find(name).text(); }

static int Integer(const XmlElement& parent, const char* name)
{
    // An empty text is no number, so a missing element is refused here too; -1 for "none" passes.
    bool valid = false;
    const int number = Text(parent, name).trimmed().toInt(&valid);
    if (!valid)
        RefuseFilter(name);
    return number;
}

static QDateTime Day(const XmlElement& parent, const char* name)
{
    // Both 01.01.2024, as the writer puts it, and 2024-01-01 are understood. An empty day is
    // refused, since the condition needs both ends of the period.
    const auto day = ParseDate(Text(parent, name));
    if (!day)
        RefuseFilter(name);
    return *day;
}

static TXMLFilterType::TRange Range(const XmlElement& range)
{
    return {Text(range, "Baslangic"), Text(range, "Bitis")};
}

// Gives nothing when MultipleVal is neither true nor false, which includes an element that is
// missing altogether. The caller decides whether that is an error.
static std::optional<QString> Codes(const XmlElement& codes)
{
    const QString several = Text(codes, "MultipleVal").trimmed().toLower(), text = Text(codes, "Baslangic");
    if (several != "true" && several != "false")
        return {};
    // Puts back the marks that the writer took off; without them the condition would compare the
    // whole list as one code.
    return several == "true" ? "\r(" + text + ")\r" : text;
}

static QString NeededCodes(const XmlElement& parent, const QByteArray& name)
{
    const auto codes = Codes(parent.find(name.toStdString()));
    if (!codes)
        RefuseFilter(name);
    return *codes;
}

static TXMLFilterType::TKullFields KullFields(const XmlElement& parent)
{
    TXMLFilterType::TKullFields fields;
    for (size_t i = 0; i < fields.size(); i++) {
        const XmlElement kull = parent.find("Kull" + std::to_string(i + 1));
        // Lenient, unlike the numbers of the invoice: a missing or unreadable type counts as text,
        // and any number but 0 as integer. Missing elements leave an empty field, which adds no
        // condition.
        fields[i] = {Text(kull, "FieldName"), Text(kull, "FieldType").toInt() ? udftInteger : udftString,
            Text(kull, "FieldVal")};
    }
    return fields;
}

static TXMLFilterType ReadFilter(const XmlElement& root)
{
    TXMLFilterType filter;
    // The name of the root is not looked at, so a filter under another root is read just as well.
    const XmlElement invoice = root.find("FatuIrs"), notes = root.find("FatuEk"), stock = root.find("StSabit");
    auto& f = filter.FatuIrs;
    // Read first, so a document without the expected elements fails here and the message names
    // BelgeTipi.
    f.BelgeTipi = Integer(invoice, "BelgeTipi");
    f.Tipi = Integer(invoice, "Tipi");
    f.BelgeNo = Range(invoice.find("BelgeNo"));
    f.CariKod = Range(invoice.find("CariKod"));
    f.Kod1 = Text(invoice, "Kod1");
    f.Kod2 = Text(invoice, "Kod2");
    f.CariGrupKod = Text(invoice, "CariGrupKod");
    // The days lie one level deeper than their neighbours, hence the path.
    f.Tarih.Baslangic = Day(invoice, "Tarih/Baslangic");
    f.Tarih.Bitis = Day(invoice, "Tarih/Bitis");
    f.BagliCariKodu = Text(invoice, "BagliCariKodu");
    for (size_t i = 0; i < filter.FatuEk.size(); i++)
        filter.FatuEk[i] = Text(notes, "A" + std::to_string(i + 1));
    auto& s = filter.StSabit;
    s.StokKod = Range(stock.find("StokKod"));
    s.StokGrup = NeededCodes(stock, "StokGrup");
    for (size_t i = 0; i < s.StokKodlari.size(); i++)
        s.StokKodlari[i] = NeededCodes(stock, "StokKod" + QByteArray::number(int(i) + 1));
    s.CariSaticiKod = Codes(stock.find("CariSaticiKod")).value_or(QString());  // older filters have none
    s.Kull = KullFields(stock);
    filter.CaSabit.Kull = KullFields(root.find("CaSabit"));
    return filter;
}

TXMLFilterType GetFilter(const QString& xml)
{
    // Only the parser's errors are turned into a warning here; one raised by ReadFilter for a bad
    // element passes through unchanged. An empty text is no document and ends as a warning too.
    try {
        const XmlDocument document(xml.toUtf8());
        return ReadFilter(document.root());
    } catch (const EXmlError& error) {
        RefuseFilter(error.what());
    }
}
