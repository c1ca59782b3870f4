// XML from outside: reading, checking against a schema, and turning into HTML. Every text is taken as hostile: no DTD
// and so no entities, limits on size and depth, and nothing in it reaches a file or the network.
#pragma once
#include <QString>
#include <limits>
#include <memory>
#include <stdexcept>
#include <string_view>
#include <vector>

struct _xmlDoc;
struct _xmlNode;
struct _xmlSchema;

// what() is the parser's own reason, in English.
struct EXmlError : std::runtime_error {
    using runtime_error::runtime_error;
};

// An element of an XmlDocument, good while that lives. One that is not there is false and reads as empty.
class XmlElement {
public:
    XmlElement(const _xmlNode* node = nullptr) : node_(node) {}
    explicit operator bool() const { return node_; }
    std::string_view name() const;  // without its prefix
    std::string_view namespaceUri() const;
    QString text() const;  // its own, not that of the elements in it
    QString attribute(const char* name) const;
    std::vector<std::pair<std::string_view, QString>> attributes() const;  // those without a namespace
    std::vector<XmlElement> children() const;
    XmlElement find(std::string_view path) const;    // "Sender/Identifier": names without prefixes, the first of each
    QByteArray source(bool indented = false) const;  // as a text of its own, with the namespaces that it needs

private:
    friend class XmlSchema;
    const _xmlNode* node_;
};

class XmlDocument {
public:
    static constexpr int MaxBytes = 200'000'000, MaxDepth = 100, MaxTags = 2'000'000, MaxAttributes = 1'000;
    explicit XmlDocument(const QByteArray& xml);  // raises EXmlError
    XmlElement root() const;
    _xmlDoc* handle() const { return document_.get(); }

private:
    std::shared_ptr<_xmlDoc> document_;
};

// A compiled schema; threads may share it. Its own files are trusted.
class XmlSchema {
public:
    explicit XmlSchema(const QString& file);  // raises EXmlError, also when a file that it imports is missing
    std::vector<QString> findings(const XmlElement& root) const;  // "path: reason"; none for a valid document

private:
    std::shared_ptr<_xmlSchema> schema_;
};

// XSLT 1.0 with EXSLT; the result is UTF-8 whatever the sheet asks for. The sheet can include, read and write nothing,
// and is stopped when it runs away. Raises EXmlError.
QByteArray TransformXml(const QByteArray& xml, const QByteArray& styleSheet);
// The same in a process of its own with a limit of time, for sheets of strangers: one step of theirs may last for ever.
QByteArray TransformXmlApart(const QByteArray& xml, const QByteArray& styleSheet);

// The one rule for XML from outside, whoever parses it: the text in UTF-8, as it came or rewritten. Raises EXmlError
// for another encoding than UTF-8, UTF-16, Latin-1 and the Turkish ones, for a DTD, and for markup that would hold a
// parser for hours or take all memory. Holds for parsers that stop at the first fault.
QByteArray PlainXml(const QByteArray& xml, int mostTags = std::numeric_limits<int>::max());
bool IsUtf8Xml(const QByteArray& xml);  // in fact, and by its declaration

// Appends the text as it may stand between tags or quotation marks. Characters that XML forbids are left out.
void AppendXmlText(QByteArray& xml, QStringView text);
QByteArray XmlText(QStringView text);
