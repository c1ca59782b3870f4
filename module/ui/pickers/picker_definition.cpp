#include "module/ui/pickers/picker_definition.h"
#include "platform/base/errors.h"
#include <QXmlStreamReader>

QString TKolonType::FieldName() const
{
    const qsizetype at = Adi.indexOf("Distinct ", 0, Qt::CaseInsensitive);
    return (at < 0 ? Adi : QString(Adi).remove(at, 9)).trimmed();
}

// --- Each element lists its attributes once, for reading and for writing.

namespace {
template <class T> constexpr bool IsNumber = std::is_integral_v<T> || std::is_enum_v<T>;

struct TReadAttributes {
    const QXmlStreamAttributes& all;
    const QString& element;

    void operator()(const char* name, QString& value) const { value = all.value(QLatin1StringView(name)).toString(); }
    void operator()(const char* name, bool& value) const
    {
        const auto text = all.value(QLatin1StringView(name));
        if (text.isNull())
            return;
        value = text.compare(u"true", Qt::CaseInsensitive) == 0;
        if (!value && text.compare(u"false", Qt::CaseInsensitive) != 0)
            Misfit(name, text);
    }
    template <class T>
        requires IsNumber<T>
    void operator()(const char* name, T& value) const
    {
        const auto text = all.value(QLatin1StringView(name));
        if (!text.isNull() && !Take(text, value))
            Misfit(name, text);
    }
    void Needed(const char* name, auto& value) const
    {
        if (!all.hasAttribute(QLatin1StringView(name)))
            Misfit(name, {});
        (*this)(name, value);
    }
    // what is no number leaves the default
    void Lenient(const char* name, auto& value) const { Take(all.value(QLatin1StringView(name)), value); }

private:
    template <class T> static bool Take(QStringView text, T& value)
    {
        bool number = false;
        const int read = text.toInt(&number);
        if (number && read == int(T(read)))
            value = T(read);
        return number;
    }
    [[noreturn]] void Misfit(const char* name, QStringView text) const
    {
        RaiseWarning(QString("%1/%2: \"%3\"").arg(element, QLatin1StringView(name), text));
    }
};

struct TWriteAttributes {
    QXmlStreamWriter& xml;
    void operator()(const char* name, const QString& value) const
    {
        if (!value.isEmpty())
            xml.writeAttribute(QLatin1StringView(name), value);
    }
    void operator()(const char* name, bool value) const
    {
        xml.writeAttribute(QLatin1StringView(name), value ? QString("true") : QString("false"));
    }
    template <class T>
        requires IsNumber<T>
    void operator()(const char* name, T value) const
    {
        xml.writeAttribute(QLatin1StringView(name), QString::number(int(value)));
    }
    void Needed(const char* name, const auto& value) const { (*this)(name, value); }
    void Lenient(const char* name, const auto& value) const { (*this)(name, value); }
};

void Attributes(const auto& take, TKolonType& kolon)
{
    take("Adi", kolon.Adi);
    take("Baslik", kolon.Baslik);
    take.Needed("SahaTipi", kolon.SahaTipi);
    take.Needed("Arama", kolon.Arama);
    take("NDSTipi", kolon.NDSTipi);
    take("Filter", kolon.Filter);
    take.Lenient("ColWidth", kolon.ColWidth);
}
void Attributes(const auto& take, TKolonlarType& kolonlar)
{
    take("GeriyeDonus", kolonlar.GeriyeDonus);
    take("IlkSiralama", kolonlar.IlkSiralama);
    take.Lenient("IlkSiralamaType", kolonlar.IlkSiralamaType);
}
void Attributes(const auto& take, TVeriTabaniType& base)
{
    take.Needed("AktifVT", base.AktifVT);
    take("KorvanPrg", base.KorvanPrg);
    take("VTTip", base.VTTip);
    take("VTSunucuAdi", base.VTSunucuAdi);
    take("VTAdi", base.VTAdi);
    take("VTKullanici", base.VTKullanici);
}
void Attributes(const auto& take, TParamType& param)
{
    take("DataField", param.DataField);
    take("DefaultValue", param.DefaultValue);
}
void Attributes(const auto& take, TAksiyonType& action)
{
    take.Needed("ID", action.ID);
    take("Caption", action.Caption);
    take("AktifSatir", action.AktifSatir);
}
void Attributes(const auto& take, TRehberType& rehber)
{
    take("Versiyon", rehber.Versiyon);
    take("ViewName", rehber.ViewName);
    take("type", rehber.type);
    take("Caption", rehber.Caption);
    take("CustomizationId", rehber.CustomizationId);
    take("Customized", rehber.Customized);
    take("GridYukle", rehber.GridYukle);
    take("SQL", rehber.SQL);
    take("NDSModulNo", rehber.NDSModulNo);
    take("NDSProgNo", rehber.NDSProgNo);
    take("Numara", rehber.Numara);
    take("OtoDegistir", rehber.OtoDegistir);
    take("Restriction", rehber.Restriction);
    take("Baslik", rehber.Baslik);
}
void Attributes(const auto& take, TSahaType& saha)
{
    take("SiraNo", saha.SiraNo);
    take("SortType", saha.SortType);
    take("SearchType", saha.SearchType);
    take("ColWidth", saha.ColWidth);
}
void Attributes(const auto& take, TKorvanRehberSonBilgiType& state)
{
    take.Needed("XMLHash", state.XMLHash);
    take.Needed("WinLeft", state.WinLeft);
    take.Needed("WinTop", state.WinTop);
    take.Needed("WinWidth", state.WinWidth);
    take.Needed("WinHeight", state.WinHeight);
    take("WindowState", state.WindowState);
    take.Needed("SolAlanGenislik", state.SolAlanGenislik);
}

// --- Elements

class Reader {
public:
    explicit Reader(const QString& text) : xml(text) {}
    // The root, or the next element within the one that was read last; false at its end.
    bool Next(const char* name)
    {
        while (xml.readNextStartElement()) {
            if (xml.name() == QLatin1StringView(name))
                return true;
            xml.skipCurrentElement();
        }
        Check();
        return false;
    }
    void Root(const char* name)
    {
        if (!xml.readNextStartElement() || xml.name() != QLatin1StringView(name)) {
            Check();
            RaiseWarning(QString("XML: <%1>?").arg(QLatin1StringView(name)));
        }
    }
    template <class T> T& Take(T& to)
    {
        const QXmlStreamAttributes all = xml.attributes();
        const QString element = xml.name().toString();
        Attributes(TReadAttributes{all, element}, to);
        return to;
    }
    QStringView Name() const { return xml.name(); }
    QString Attribute(const char* name) const { return xml.attributes().value(QLatin1StringView(name)).toString(); }
    bool Child()
    {
        const bool found = xml.readNextStartElement();
        Check();
        return found;
    }
    void Skip() { xml.skipCurrentElement(); }
private:
    void Check()
    {
        if (xml.hasError())
            RaiseWarning(QString("XML %1: %2").arg(xml.lineNumber()).arg(xml.errorString()));
    }
    QXmlStreamReader xml;
};

class Writer {
public:
    template <class T> void Element(const char* name, const T& value, const std::function<void()>& inside = {})
    {
        xml.writeStartElement(QLatin1StringView(name));
        Attributes(TWriteAttributes{xml}, const_cast<T&>(value));
        if (inside)
            inside();
        xml.writeEndElement();
    }
    QString text;
    QXmlStreamWriter xml{&text};
};

void ReadAction(Reader& in, TAksiyonType& action)
{
    in.Take(action);
    while (in.Next("params"))
        while (in.Next("param")) {
            in.Take(action.params.emplace_back());
            in.Skip();
        }
}

void ReadRehber(Reader& in, TRehberType& rehber)
{
    in.Take(rehber).FromText = true;
    while (in.Child())
        if (in.Name() == u"VeriTabani") {
            in.Take(rehber.VeriTabani);
            in.Skip();
        } else if (in.Name() == u"Kolonlar") {
            in.Take(rehber.Kolonlar);
            while (in.Next("Kolon")) {
                in.Take(rehber.Kolonlar.Kolon.emplace_back());
                in.Skip();
            }
        } else if (in.Name() == u"Aksiyonlar") {
            while (in.Next("Aksiyon"))
                ReadAction(in, rehber.Aksiyonlar.emplace_back());
        } else
            in.Skip();
}

void Write(Writer& out, const TRehberType& rehber)
{
    out.Element("Rehber", rehber, [&] {
        out.Element("VeriTabani", rehber.VeriTabani);
        out.Element("Kolonlar", rehber.Kolonlar, [&] {
            for (const TKolonType& kolon : rehber.Kolonlar.Kolon)
                out.Element("Kolon", kolon);
        });
        if (rehber.Aksiyonlar.empty())
            return;
        out.xml.writeStartElement("Aksiyonlar");
        for (const TAksiyonType& action : rehber.Aksiyonlar)
            out.Element("Aksiyon", action, [&] {
                out.xml.writeStartElement("params");
                for (const TParamType& param : action.params)
                    out.Element("param", param);
                out.xml.writeEndElement();
            });
        out.xml.writeEndElement();
    });
}
}

QString TRehberType::XML() const
{
    Writer out;
    Write(out, *this);
    return out.text;
}

QString TKorvanRehberType::XML() const
{
    Writer out;
    out.xml.writeStartElement("KorvanRehber");
    out.xml.writeAttribute("Baslik", Baslik);
    for (const auto& rehber : Rehber)
        Write(out, *rehber);
    out.xml.writeEndElement();
    return out.text;
}

TKorvanRehberType LoadKorvanRehber(const QString& text)
{
    TKorvanRehberType definition;
    Reader in(text);
    in.Root("KorvanRehber");
    definition.Baslik = in.Attribute("Baslik");
    while (in.Next("Rehber"))
        ReadRehber(in, definition.Add());
    return definition;
}

QString TKorvanRehberSonBilgiType::XML() const
{
    Writer out;
    out.Element("KorvanRehberSonBilgi", *this, [&] {
        if (Sahalar.empty())
            return;
        out.xml.writeStartElement("Sahalar");
        for (size_t i = 0; i < Sahalar.size(); i++) {
            TSahaType saha = Sahalar[i];
            saha.SiraNo = int(i);
            out.Element("Saha", saha);
        }
        out.xml.writeEndElement();
    });
    return out.text;
}

TKorvanRehberSonBilgiType LoadKorvanRehberSonBilgi(const QString& text)
{
    TKorvanRehberSonBilgiType state;
    Reader in(text);
    in.Root("KorvanRehberSonBilgi");
    in.Take(state);
    while (in.Next("Sahalar"))
        while (in.Next("Saha")) {
            in.Take(state.Sahalar.emplace_back());
            in.Skip();
        }
    return state;
}

int DefinitionHash(const TRehberType& rehber)  // CRC-16/ARC
{
    unsigned hash = 0;
    for (const char c : rehber.XML().toUtf8()) {
        hash ^= uint8_t(c);
        for (int bit = 0; bit < 8; bit++)
            hash = hash & 1 ? hash >> 1 ^ 0xA001 : hash >> 1;
    }
    return int(hash);
}
