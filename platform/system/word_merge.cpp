#include "platform/system/word_merge.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/xml.h"
#include <QFile>
#include <QRegularExpression>
#include <libxml/tree.h>
#include <map>
#include <ranges>
#include <zip.h>

namespace word {
using Nodes = std::vector<xmlNode*>;
using Values = std::function<QString(const QString& field)>;
constexpr const char* MainPart = "word/document.xml";

[[noreturn]] static void Refuse(const QString& file)
{
    RaiseWarning(QString("\"%1\" bir Word belgesi olarak okunamadı.").arg(file));
}

// The parts of the archive that may hold fields, by name.
static std::map<std::string, QByteArray> ReadParts(const QString& file)
{
    static const QRegularExpression wanted(R"(^word/(document|settings|(header|footer)\d*)\.xml$)");
    const std::unique_ptr<zip_t, void (*)(zip_t*)> archive(
        zip_open(QFile::encodeName(file).constData(), ZIP_RDONLY, nullptr), zip_discard);
    std::map<std::string, QByteArray> parts;
    zip_stat_t member;
    zip_uint64_t room = 64'000'000;  // for all parts together: a small archive can unpack to any size
    for (zip_uint64_t i = 0; archive && zip_stat_index(archive.get(), i, 0, &member) == 0; i++) {
        if (!wanted.match(member.name).hasMatch())
            continue;
        const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> in(zip_fopen_index(archive.get(), i, 0), zip_fclose);
        if (!in || member.size > room)
            Refuse(file);
        room -= member.size;
        QByteArray& content = parts[member.name] = QByteArray(qsizetype(member.size), 0);
        if (zip_fread(in.get(), content.data(), member.size) != content.size())
            Refuse(file);
    }
    if (!parts.contains(MainPart))
        Refuse(file);
    return parts;
}

static XmlDocument Parse(const QByteArray& part, const QString& file)
{
    try {
        return XmlDocument(part);
    } catch (const EXmlError&) {
        Refuse(file);
    }
}

static QByteArray Written(const XmlDocument& part)
{
    xmlChar* text = nullptr;
    int size = 0;
    xmlDocDumpMemoryEnc(part.handle(), &text, &size, "UTF-8");
    const std::unique_ptr<xmlChar, xmlFreeFunc> owned(text, xmlFree);
    return QByteArray(reinterpret_cast<const char*>(text), size);
}

// ---- The tree. Word's own prefix is "w"; drawings have elements of the same names.

static bool Is(const xmlNode* node, const char* name)
{
    return node->type == XML_ELEMENT_NODE && xmlStrEqual(node->name, BAD_CAST name) && node->ns
        && xmlStrstr(node->ns->href, BAD_CAST "wordprocessingml");
}

static Nodes Children(xmlNode* parent, const char* name = nullptr)
{
    Nodes found;
    for (xmlNode* child = parent ? parent->children : nullptr; child; child = child->next)
        if (!name || Is(child, name))
            found.push_back(child);
    return found;
}

static xmlNode* Child(xmlNode* parent, const char* name, size_t place = 0)
{
    const Nodes all = Children(parent, name);
    return place < all.size() ? all[place] : nullptr;
}

// What a field is made of. A piece is removed whole, so nothing is ever looked for inside one.
static bool IsPiece(const xmlNode* node) { return Is(node, "fldChar") || Is(node, "instrText") || Is(node, "t"); }

static Nodes Descendants(xmlNode* parent, const char* name)
{
    Nodes found;
    for (xmlNode* child : Children(parent)) {
        if (Is(child, name))
            found.push_back(child);
        if (child->type == XML_ELEMENT_NODE && !IsPiece(child))
            std::ranges::copy(Descendants(child, name), std::back_inserter(found));
    }
    return found;
}

static QString Taken(xmlChar* text)
{
    const std::unique_ptr<xmlChar, xmlFreeFunc> owned(text, xmlFree);
    return QString::fromUtf8(reinterpret_cast<const char*>(text));
}

static void Remove(xmlNode* node)
{
    xmlUnlinkNode(node);
    xmlFreeNode(node);
}

static xmlNode* CopyOf(xmlNode* node, xmlNode* futureParent)  // without declaring the namespaces again
{
    xmlNode* copy = nullptr;
    xmlDOMWrapCloneNode(nullptr, node->doc, node, &copy, node->doc, futureParent, 1, 0);
    return copy;
}

static xmlNode* NewLike(xmlNode* other, const char* name)
{
    return xmlNewDocNode(other->doc, other->ns, BAD_CAST name, nullptr);
}

// ---- Fields

static void PutTextBefore(xmlNode* place, const QString& value)
{
    static const QRegularExpression lineBreak("\r\n|\n\r|\n|\r");
    const QStringList lines = value.split(lineBreak);
    for (qsizetype i = 0; i < lines.size(); i++) {
        if (i > 0)
            xmlAddPrevSibling(place, NewLike(place, "br"));
        xmlNode* text = xmlAddPrevSibling(place, NewLike(place, "t"));
        xmlNodeSetSpacePreserve(text, 1);
        xmlNodeSetContent(text, BAD_CAST XmlText(lines[i]).constData());
    }
}

static QString MergeFieldName(const QString& instruction)  // empty: a field of another kind
{
    static const QRegularExpression field(
        R"(^\s*MERGEFIELD\s+"?([^"\s\\]+))", QRegularExpression::CaseInsensitiveOption);
    return field.match(instruction).captured(1);
}

static void FillTypedNames(xmlNode* within, const Values& value)
{
    static const QRegularExpression name("«([^«»]*)»");
    for (xmlNode* node : Descendants(within, "t")) {
        const QString text = Taken(xmlNodeGetContent(node));
        QString filled;
        qsizetype done = 0;
        for (const QRegularExpressionMatch& found : name.globalMatch(text)) {
            filled += text.mid(done, found.capturedStart() - done) + value(found.captured(1).trimmed());
            done = found.capturedEnd();
        }
        if (done == 0)
            continue;
        PutTextBefore(node, filled + text.mid(done));
        Remove(node);
    }
}

// Each field becomes its name between « and », in the format of its first run.
static void FlattenSimpleFields(xmlNode* root)
{
    for (xmlNode* field : Descendants(root, "fldSimple") | std::views::reverse) {
        const QString name = MergeFieldName(Taken(xmlGetProp(field, BAD_CAST "instr")));
        if (name.isEmpty())
            continue;
        xmlNode* run = xmlAddPrevSibling(field, NewLike(field, "r"));
        if (xmlNode* format = Child(Child(field, "r"), "rPr"))
            xmlAddChild(run, CopyOf(format, run));
        xmlNewTextChild(run, run->ns, BAD_CAST "t", BAD_CAST("«" + name + "»").toUtf8().constData());
        Remove(field);
    }
}

// The long form is spread over runs: a mark "begin", the instruction, "separate", what was shown last, "end".
static void FlattenLongFields(xmlNode* root)
{
    struct TOpenField {
        Nodes pieces;
        QString instruction{};
    };
    std::vector<TOpenField> open;
    Nodes pieces;
    for (xmlNode* run : Descendants(root, "r"))
        std::ranges::copy_if(Children(run), std::back_inserter(pieces), IsPiece);
    for (xmlNode* piece : pieces) {
        const QString mark = Taken(xmlGetProp(piece, BAD_CAST "fldCharType"));
        if (mark == "begin")
            open.emplace_back();
        if (open.empty())
            continue;
        open.back().pieces.push_back(piece);
        if (Is(piece, "instrText"))
            open.back().instruction += Taken(xmlNodeGetContent(piece));
        if (mark != "end")
            continue;
        if (const QString name = MergeFieldName(open.back().instruction); !name.isEmpty()) {
            PutTextBefore(open.back().pieces.front(), "«" + name + "»");
            std::ranges::for_each(open.back().pieces, Remove);
        }
        open.pop_back();
    }
}

// ---- Records

static xmlNode* RepeatedRow(xmlNode* root) { return Child(Child(Child(root, "body"), "tbl"), "tr", 1); }

static Values OfRecord(const TWordMerge& merge, int record)
{
    return [&merge, record](const QString& field) { return merge.Value(record, field); };
}

static void GrowTable(xmlNode* root, const TWordMerge& merge)
{
    xmlNode* const row = RepeatedRow(root);
    xmlNode* const blank = CopyOf(row, row->parent);
    const std::unique_ptr<xmlNode, void (*)(xmlNode*)> owned(blank, xmlFreeNode);
    FillTypedNames(root, OfRecord(merge, 0));
    xmlNode* last = row;  // what stands below the row, such as a total, stays at the end
    for (int record = 1; record < merge.Records; record++) {
        last = xmlAddNextSibling(last, CopyOf(blank, row->parent));
        FillTypedNames(last, OfRecord(merge, record));
    }
}

// Each copy is a section, and so begins a page.
static void RepeatBody(xmlNode* body, const TWordMerge& merge)
{
    xmlNode* const page = Child(body, "sectPr") ? Child(body, "sectPr") : xmlAddChild(body, NewLike(body, "sectPr"));
    Nodes content = Children(body);
    std::erase_if(content, [&](xmlNode* node) { return node == page || node->type != XML_ELEMENT_NODE; });
    for (int record = 0; record < merge.Records; record++) {
        if (record > 0) {
            xmlNode* format = xmlAddChild(xmlAddPrevSibling(page, NewLike(body, "p")), NewLike(body, "pPr"));
            xmlAddChild(format, CopyOf(page, format));
        }
        for (xmlNode* node : content)
            FillTypedNames(xmlAddPrevSibling(page, CopyOf(node, body)), OfRecord(merge, record));
    }
    std::ranges::for_each(content, Remove);
}

static void FillPart(xmlNode* root, const TWordMerge& merge)
{
    // The result is no template: Word must not ask for the template's data source.
    std::ranges::for_each(Children(root, "mailMerge"), Remove);
    FlattenSimpleFields(root);
    FlattenLongFields(root);
    if (merge.GrowTable && RepeatedRow(root))
        GrowTable(root, merge);
    else if (xmlNode* body = Child(root, "body"))
        RepeatBody(body, merge);
    else
        FillTypedNames(root, OfRecord(merge, 0));
}
}

void MergeWordDocument(const QString& document, const TWordMerge& merge, const QString& result)
{
    std::map<std::string, QByteArray> parts = word::ReadParts(document);
    for (auto& [name, content] : parts) {
        const XmlDocument part = word::Parse(content, document);
        word::FillPart(xmlDocGetRootElement(part.handle()), merge);
        content = word::Written(part);
    }
    WriteWholeFile(result, ReadWholeFile(document));
    for (const auto& [name, content] : parts)
        WriteZipMember(result, name.c_str(), content);
}
