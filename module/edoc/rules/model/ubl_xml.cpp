// The tree as XML, and back.
#include "module/edoc/rules/model/ubl_schema.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"
#include "platform/system/xml.h"

namespace {
constexpr std::string_view Aggregates = "CommonAggregateComponents", Basics = "CommonBasicComponents";

// The place of the seal. The schema wants one element of a foreign namespace in it.
constexpr std::string_view UnsignedExtensions =
    "<ext:UBLExtensions><ext:UBLExtension><ext:ExtensionContent><Unsigned xmlns=\"urn:korvan:edoc\"/>"
    "</ext:ExtensionContent></ext:UBLExtension></ext:UBLExtensions>";

// The same pattern serves document namespaces and component libraries: "Invoice" gives
// UblNamespaces followed by "Invoice-2". Writing and reading both build their names here, so they
// agree.
std::string NamespaceOf(std::string_view library) { return std::string(UblNamespaces).append(library) + "-2"; }

class UblWriter {
public:
    QByteArray document(const UblElement& root)
    {
        // The root is written here and not by element(), because it carries the namespace
        // declarations on which the prefixes of the tags below it rely.
        put("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<", root.slot->tag);
        put(" xmlns=\"", NamespaceOf(root.slot->name), "\" xmlns:cac=\"", NamespaceOf(Aggregates));
        put("\" xmlns:cbc=\"", NamespaceOf(Basics), "\" xmlns:ext=\"", NamespaceOf("CommonExtensionComponents"));
        put("\">", UnsignedExtensions);
        contentAndEnd(root);
        return std::move(xml_);
    }

private:
    void put(const auto&... pieces) { (xml_.append(QByteArrayView(pieces)), ...); }

    void element(const UblElement& element)
    {
        put("<", element.slot->tag);
        for (const auto& [name, value] : element.attributes) {
            put(" ", name, "=\"");
            AppendXmlText(xml_, value);
            put("\"");
        }
        put(">");
        contentAndEnd(element);
    }

    // Text comes before the children, which recurse through element() in their stored order.
    // ReadUblElement fills one of the two, so a tree that was read has no mixed content.
    void contentAndEnd(const UblElement& parent)
    {
        AppendXmlText(xml_, parent.text);
        for (const auto& child : parent.children)
            element(*child);
        put("</", parent.slot->tag, ">");
    }

    QByteArray xml_;
};

std::shared_ptr<UblElement> ReadUblElement(const XmlElement& source, const UblSlot& slot)
{
    static const std::string aggregates = NamespaceOf(Aggregates), basics = NamespaceOf(Basics);
    auto element = std::make_shared<UblElement>(&slot);
    // A slot without a type is a leaf: it takes trimmed text and attributes, and elements below it
    // are not looked at.
    if (!slot.type) {
        element->text = source.text().trimmed();
        for (auto& [name, value] : source.attributes())
            element->attributes.emplace_back(name, value.trimmed());
        return element;
    }
    for (const XmlElement& child : source.children()) {
        // An unknown name and a known name in the wrong namespace are both dropped silently. A
        // place with a type must come from the aggregates, one without from the basics. The
        // extensions of a read document therefore do not enter the tree.
        const UblSlot* place = FindChildSlot(slot, child.name());
        if (place && child.namespaceUri() == (place->type ? aggregates : basics))
            element->children.push_back(ReadUblElement(child, *place));
    }
    // ShapeCheck finds children by binary search over the slot, so they must be sorted by it. The
    // stable sort keeps repeated elements, such as invoice lines, in the order of the source.
    if (!std::ranges::is_sorted(element->children, {}, &UblElement::slot))
        std::ranges::stable_sort(element->children, {}, &UblElement::slot);
    return element;
}
}

QByteArray UblNode::toXml() const
{
    kind();  // refuses a part
    return UblWriter().document(*element_);
}

UblNode UblNode::FromXml(const XmlElement& root)
{
    for (UblKind kind : UblKinds) {
        const UblSlot& slot = DocumentSlot(kind);
        // Name and namespace must both fit: an Invoice of a foreign namespace matches no kind and
        // ends in the warning below.
        if (root.name() == slot.name && root.namespaceUri() == NamespaceOf(slot.name))
            return UblNode(ReadUblElement(root, slot));
    }
    RaiseWarning(Msg(31001, "The XML is not a UBL document."));
}

UblNode UblNode::FromXml(const QByteArray& xml)
{
    try {
        return FromXml(XmlDocument(xml).root());
    } catch (const EXmlError& error) {
        RaiseWarning(Msg(31000, "The XML cannot be read: %1").arg(error.what()));
    }
}
