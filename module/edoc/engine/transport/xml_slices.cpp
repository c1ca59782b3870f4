/*
 * Cuts elements out of an XML text byte for byte. XmlSlices takes one tag after another from
 * TakeTag and keeps the open ones on a stack; when an element at the wanted path ends,
 * StandingAlone copies it and adds the namespace declarations it lacks. The tags are views into
 * the caller's text, so that text must stay unchanged while they are in use.
 */
#include "module/edoc/engine/transport/xml_slices.h"
#include <QRegularExpression>
#include <map>
#include <set>

namespace {
struct XmlTag {
    std::string_view text;  // from "<" to ">"
    bool closes() const { return text[1] == '/'; }
    bool isEmptyElement() const { return text.ends_with("/>"); }
    std::string_view name() const { return text.substr(1, text.find_first_of(" \t\r\n/>", 1) - 1); }
    std::string_view localName() const { return name().substr(name().find(':') + 1); }
};

// Takes the next tag from the text, passing over comments, CDATA and instructions.
std::optional<XmlTag> TakeTag(std::string_view& rest)
{
    const auto skipBehind = [&](size_t from, std::string_view end) {
        const size_t at = rest.find(end, from);
        rest.remove_prefix(at == rest.npos ? rest.size() : at + end.size());
    };
    for (size_t start; (start = rest.find('<')) != rest.npos;) {
        rest.remove_prefix(start);
        if (rest.starts_with("<!--"))
            skipBehind(4, "-->");
        else if (rest.starts_with("<![CDATA["))
            skipBehind(9, "]]>");
        else if (rest.starts_with("<?"))
            skipBehind(2, "?>");
        else {
            // A ">" within quotes doesn't end the tag, and the other kind of quote within a value
            // doesn't end the value.
            size_t end = 1;
            for (char quote = 0; end < rest.size() && (quote || rest[end] != '>'); ++end)
                if (rest[end] == quote || (!quote && (rest[end] == '"' || rest[end] == '\'')))
                    quote = quote ? 0 : rest[end];
            const XmlTag tag{rest.substr(0, end + 1)};
            rest.remove_prefix(tag.text.size());
            return tag;
        }
    }
    return std::nullopt;
}

using XmlDeclarations = std::map<QByteArray, QByteArray>;  // "xmlns:cac" -> the whole attribute

// A later declaration overwrites an earlier one of the same name, so ancestors must come from the
// root inwards for the nearest to win.
void AddDeclarations(XmlDeclarations& all, const XmlTag& tag)
{
    // The match includes the blank before the attribute, so declarations can be strung together as
    // they are.
    static const QRegularExpression attribute(R"(\s([^\s=]+)\s*=\s*(?:"[^"]*"|'[^']*'))");
    for (const QRegularExpressionMatch& found :
        attribute.globalMatch(QString::fromUtf8(tag.text.data(), qsizetype(tag.text.size()))))
        if (const QByteArray name = found.captured(1).toUtf8(); name == "xmlns" || name.startsWith("xmlns:"))
            all[name] = found.captured().toUtf8();
}

// Of tags and attributes: what stands between their start and a colon.
std::set<std::string_view> PrefixesIn(std::string_view xml)
{
    std::set<std::string_view> prefixes;
    // Text and values are searched too, so this may find too many prefixes. That does no harm, as
    // only those that an ancestor declares are looked up.
    size_t start = 0;  // of the name at hand, after its "<" or blank; 0: this is none
    for (size_t i = 0; i < xml.size(); i++)
        switch (xml[i]) {
        case '<':
        case ' ':
        case '\t':
        case '\r':
        case '\n': start = i + 1; break;
        case ':':
            if (start)
                prefixes.insert(xml.substr(start, i - start));
            start = 0;
        }
    return prefixes;
}

QByteArray StandingAlone(QByteArray element, const XmlTag& start, const std::vector<XmlTag>& ancestors)
{
    XmlDeclarations inherited, own;
    for (const XmlTag& ancestor : ancestors)
        AddDeclarations(inherited, ancestor);
    AddDeclarations(own, start);
    const std::set<std::string_view> used = PrefixesIn({element.constData(), size_t(element.size())});
    QByteArray lacking;
    // The default namespace is added even if nothing seems to use it, since names without a prefix
    // leave no trace in the set. mid(6) turns "xmlns:cac" into "cac".
    for (const auto& [name, declaration] : inherited)
        if (!own.contains(name) && (name == "xmlns" || used.contains(name.mid(6).toStdString())))
            lacking += declaration;
    return element.insert(qsizetype(1 + start.name().size()), lacking);
}
}

std::vector<QByteArray> XmlSlices(const QByteArray& xml, const std::vector<std::string_view>& path)
{
    std::vector<QByteArray> slices;
    std::vector<XmlTag> open;
    const auto atPath = [&] {
        // The root is open too but not part of the path: for {"List"} exactly two elements must be
        // open, and the second is compared.
        return open.size() == path.size() + 1
            && std::equal(path.begin(), path.end(), open.begin() + 1,
                [](std::string_view name, const XmlTag& tag) { return tag.localName() == name; });
    };
    std::string_view rest(xml.constData(), size_t(xml.size()));
    while (const std::optional<XmlTag> tag = TakeTag(rest)) {
        if (!tag->closes())
            open.push_back(*tag);
        if (open.empty() || (!tag->closes() && !tag->isEmptyElement()))
            continue;
        // An empty element was pushed just above and is taken off at once. After the pop the stack
        // holds only the ancestors, as atPath and StandingAlone need it, and the rest begins right
        // behind the element's end.
        const XmlTag start = open.back();
        open.pop_back();
        if (atPath())
            slices.push_back(
                StandingAlone(QByteArray(start.text.data(), rest.data() - start.text.data()), start, open));
    }
    return slices;
}

QByteArrayView WithoutXmlDeclaration(const QByteArray& xml)
{
    // Without a declaration only the byte order mark is left out. The blank after "<?xml" keeps
    // other instructions, such as xml-stylesheet, from being taken for one. The result points into
    // the given text and must not outlive it.
    const qsizetype start = xml.startsWith("\xEF\xBB\xBF") ? 3 : 0;
    const bool declared = QByteArrayView(xml).sliced(start).startsWith("<?xml ");
    return QByteArrayView(xml).sliced(declared ? xml.indexOf("?>") + 2 : start);
}
