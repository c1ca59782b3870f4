/*
 * Judges a document in two ways: a walk over the tree compares it with its slots, and a compiled
 * schema file examines the XML text. Both return their findings as sentences, while a schema that
 * cannot be read raises a warning. ValidatedXml joins them: shape first, then writing the XML,
 * then the schema, and the first step with findings ends it. Compiled schemas are kept in one map
 * behind a mutex, shared by the callers.
 */
#include "module/edoc/rules/model/validation.h"
#include "module/edoc/rules/model/ubl_schema.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"
#include "platform/system/paths.h"
#include "platform/system/xml.h"
#include <QFileInfo>
#include <QRegularExpression>
#include <mutex>

namespace {
QString NameOfSlot(const UblSlot& slot) { return QString::fromLatin1(slot.name.data(), qsizetype(slot.name.size())); }

bool ValueFits(UblValue kind, const QString& text)
{
    // \z matches only at the very end, whereas $ would also accept a newline after the value. The
    // zone may be absent: "10:15:00", "10:15:00Z" and "10:15:00+03:00" all pass.
    static const QString zone = R"((Z|[+-]\d\d:\d\d)?\z)";
    static const QRegularExpression date(R"(^\d{4}-\d\d-\d\d)" + zone), time(R"(^\d\d:\d\d:\d\d(\.\d+)?)" + zone);
    using enum UblValue;
    switch (kind) {
    case None:
    case Text:
    case Binary: return true;
    // The pattern checks the form and QDate the calendar: "2024-02-30" matches the pattern but is
    // no valid date. The first ten characters are the date without its zone.
    case Date: return date.match(text).hasMatch() && QDate::fromString(text.left(10), Qt::ISODate).isValid();
    // Eight characters leave out fractions and zone, which the pattern has already checked.
    case Time: return time.match(text).hasMatch() && QTime::fromString(text.left(8), Qt::ISODate).isValid();
    case Flag: return text == "true" || text == "false" || text == "1" || text == "0";
    default: return IsUblNumber(text);
    }
}

const char* MandatoryAttribute(const UblSlot& slot, bool ofLine)
{
    switch (slot.value) {
    case UblValue::Amount: return "currencyID";
    case UblValue::Binary: return "mimeCode";
    case UblValue::Measure: return "unitCode";
    default: return ofLine && slot.name == "InvoicedQuantity" ? "unitCode" : nullptr;
    }
}

class ShapeCheck {
public:
    // The trail must hold the way to the current element while it is checked, since path() and the
    // depth test in checkValue read it. The push and the pop therefore enclose the recursion.
    void check(const UblElement& element)
    {
        trail_.push_back(&element);
        if (element.slot->type)
            checkChildren(element);
        else
            checkValue(element);
        trail_.pop_back();
    }

    QStringList findings;

private:
    void checkChildren(const UblElement& parent)
    {
        // The binary search needs the children sorted by slot, as ReadUblElement leaves them.
        for (const UblSlot* slot : parent.slot->type->mandatory)
            if (!std::ranges::binary_search(parent.children, slot, {}, &UblElement::slot))
                reportMissing(NameOfSlot(*slot));
        // Sorting puts equal slots side by side, so a comparison with the neighbour finds repeats.
        // Three elements where one is allowed give two findings.
        const UblSlot* before = nullptr;
        for (const auto& child : parent.children) {
            // The limit is tested before each child, not at each finding, so the list can grow
            // somewhat beyond it.
            if (findings.size() >= MostFindings)
                return;
            if (std::exchange(before, child->slot) == child->slot && !before->repeats)
                findings << Msg(31004, "%1 may stand only once.").arg(path() + '/' + NameOfSlot(*before));
            check(*child);
        }
    }

    void checkValue(const UblElement& element)
    {
        if (!ValueFits(element.slot->value, element.text))
            findings << Msg(31002, "%1 has a value that does not fit: %2").arg(path(), element.text.left(40));
        // Depth three means document, line and value, as in Invoice/InvoiceLine/InvoicedQuantity.
        const bool ofLine = trail_.size() == 3;  // not of the invoice line that carries a waybill's price
        const char* attribute = MandatoryAttribute(*element.slot, ofLine);
        if (attribute && std::ranges::none_of(element.attributes, [&](auto& its) { return its.first == attribute; }))
            reportMissing(QString("@") + attribute);
    }

    void reportMissing(const QString& name) { findings << Msg(31003, "%1 is missing.").arg(path() + '/' + name); }

    QString path() const
    {
        QString path = NameOfSlot(*trail_[0]->slot);
        for (size_t i = 1; i < trail_.size(); ++i) {
            path += '/' + NameOfSlot(*trail_[i]->slot);
            // An index is added only where the parent has several children of this slot, and it
            // counts from one: the second of three lines becomes "InvoiceLine[2]".
            const auto namesakes = std::ranges::equal_range(
                trail_[i - 1]->children, trail_[i]->slot, {}, &UblElement::slot);
            const auto self = std::ranges::find(namesakes, trail_[i], &std::shared_ptr<UblElement>::get);
            if (namesakes.size() > 1)
                path += QString("[%1]").arg(self - namesakes.begin() + 1);
        }
        return path;
    }

    static constexpr int MostFindings = 100;
    std::vector<const UblElement*> trail_;  // from the document to the element in hand
};

XmlSchema CompiledSchema(const QString& file)
{
    static std::mutex mutex;
    static std::map<QString, XmlSchema> schemas;
    const std::lock_guard lock(mutex);
    try {
        // The second argument goes to the XmlSchema constructor, which runs only for a file not
        // yet in the map. If it throws, no entry stays behind and the next call tries again.
        return schemas.try_emplace(file, file).first->second;
    } catch (const EXmlError& error) {
        if (!QFileInfo::exists(file))
            RaiseWarning("TXmlManager internal error." + file + " file not found");
        RaiseWarning(Msg(31005, "The schema %1 cannot be read: %2").arg(file, error.what()));
    }
}

void RefuseFindings(const QStringList& findings)
{
    constexpr int Shown = 10;
    if (!findings.isEmpty())
        RaiseWarning("XML Validation Error\n" + findings.mid(0, Shown).join('\n'));
}
}

QStringList UblFindings(const UblNode& document)
{
    document.kind();  // refuses a part
    ShapeCheck shape;
    shape.check(*document.element());
    return shape.findings;
}

QStringList SchemaFindings(UblKind kind, const QByteArray& xml, const QString& folder)
{
    // A missing folder means that this check is not wanted, so it yields no findings.
    if (!QFileInfo(folder).isDir())
        return {};
    // The schema is fetched outside the try block: trouble with it is raised to the caller, while
    // unreadable XML below becomes a finding. For an invoice the file is
    // maindoc/UBL-Invoice-2.1.xsd.
    const XmlSchema schema = CompiledSchema(folder + "/maindoc/UBL-" + NameOfSlot(DocumentSlot(kind)) + "-2.1.xsd");
    try {
        const std::vector<QString> findings = schema.findings(XmlDocument(xml).root());
        return {findings.begin(), findings.end()};
    } catch (const EXmlError& error) {
        return {Msg(31000, "The XML cannot be read: %1").arg(error.what())};
    }
}

QStringList SchemaFindings(UblKind kind, const QByteArray& xml)
{
    return SchemaFindings(kind, xml, GetProgramDir() + "XSD");
}

QByteArray ValidatedXml(const UblNode& document)
{
    // A document of the wrong shape stops here, before any XML is written.
    RefuseFindings(UblFindings(document));
    const QByteArray xml = document.toXml();
    RefuseFindings(SchemaFindings(document.kind(), xml));
    return xml;
}
