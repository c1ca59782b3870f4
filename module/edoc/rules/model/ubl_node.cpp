/*
 * Builds, changes and reads a tree of shared elements whose places are checked against the schema.
 * Writing calls go through Made, which creates what a path lacks. Reading calls go through
 * VisitPath, which creates nothing. Values are kept as text and converted on the way in and out.
 * Children stay sorted by the address of their slot, and the searches depend on that order, so new
 * ones go in through NewChild.
 */
#include "module/edoc/rules/model/ubl_schema.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"
#include <QUuid>
#include <charconv>

namespace {
using ElementRef = std::shared_ptr<UblElement>;

// Takes the first name off the path.
std::string_view NextStep(UblPath& path)
{
    const std::string_view step = path.substr(0, path.find('/'));
    // The last step has no slash after it, so the slash is counted only as far as the path
    // reaches: "A/B" leaves "B", and "B" leaves an empty path.
    path.remove_prefix(std::min(step.size() + 1, path.size()));
    return step;
}

// Takes the last name off the path.
std::string_view LastStep(UblPath& path)
{
    const size_t slash = path.rfind('/');
    // Without a slash, rfind gives npos, and npos + 1 wraps to 0: the whole path is the step, and
    // an empty path remains for the parent.
    const std::string_view step = path.substr(slash + 1);
    path = path.substr(0, slash == path.npos ? 0 : slash);
    return step;
}

// Binary search by the slot's address. It needs a slot out of the parent's own type and children
// in sorted order. When there are none, the empty range still marks where such a child belongs.
auto ChildrenIn(UblElement& parent, const UblSlot& slot)
{
    return std::ranges::equal_range(parent.children, &slot, {}, &UblElement::slot);
}

// Inserts after the last child of the same slot, so equal names keep the order of adding. The
// answer refers into the parent's vector and holds only until that vector changes.
const ElementRef& NewChild(UblElement& parent, const UblSlot& slot)
{
    return *parent.children.insert(ChildrenIn(parent, slot).end(), std::make_shared<UblElement>(&slot));
}

// Follows the first element of each name and creates the missing ones. The check for null comes
// before the one for an empty path, so Made(element_, {}) also serves as a test that the node is
// there.
const ElementRef& Made(const ElementRef& from, UblPath path)
{
    if (!from)
        throw std::logic_error("A UBL element that is not there cannot take " + std::string(path));
    if (path.empty())
        return from;
    const UblSlot& slot = ChildSlot(*from->slot, NextStep(path));
    const auto present = ChildrenIn(*from, slot);
    return Made(present.empty() ? NewChild(*from, slot) : present.front(), path);
}

// Only basic elements carry text. A slot with a type is an aggregate and is refused.
UblElement& MadeForValue(const ElementRef& from, UblPath path)
{
    UblElement& element = *Made(from, path);
    if (element.slot->type)
        throw std::logic_error(element.slot->tag + " takes no value");
    return element;
}

// Shows the visitor the elements at the path until he answers false.
bool VisitPath(const ElementRef& from, UblPath path, auto&& visitor)
{
    if (!from || path.empty())
        return !from || visitor(from);
    const UblSlot* slot = &ChildSlot(*from->slot, NextStep(path));
    const auto present = ChildrenIn(*from, *slot);
    if (present.empty())  // a misspelt name must not pass for an absent element
        while (!path.empty())
            slot = &ChildSlot(*slot, NextStep(path));
    // Each child gets the same remaining path, depth first. A false from the visitor ends the
    // search on all levels, while an absent element counts as true.
    return std::ranges::all_of(present, [&](const ElementRef& child) { return VisitPath(child, path, visitor); });
}

ElementRef CopyOf(const UblElement& element)
{
    // This copies the element but still shares its children, so the loop replaces each with a copy
    // of its own. Otherwise a change in the copy would show in the source.
    const ElementRef copy = std::make_shared<UblElement>(element);
    for (ElementRef& child : copy->children)
        child = CopyOf(*child);
    return copy;
}

// Replaces an attribute of the same name, so none stands twice. An empty value just removes it.
void PutAttribute(UblElement& element, std::string_view name, const QString& value)
{
    std::erase_if(element.attributes, [&](const auto& attribute) { return attribute.first == name; });
    if (!value.isEmpty())
        element.attributes.emplace_back(name, value);
}

// The shortest digits of the rounded number, filled with zeros up to the least count of decimals.
QString DecimalText(long double number, int leastDecimals, int mostDecimals)
{
    char digits[340];  // the largest double has 309
    char* end =
        std::to_chars(digits, std::end(digits), RoundToDecimals(number, mostDecimals), std::chars_format::fixed).ptr;
    char* const point = std::find(digits, end, '.');
    if (point == end && leastDecimals > 0)
        *end++ = '.';
    // The point itself counts in end - point. With two decimals wanted, "1.5" gives 2 and takes
    // one zero to become "1.50"; "2" becomes "2." above and then "2.00".
    while (leastDecimals > 0 && end - point <= leastDecimals)
        *end++ = '0';
    return QString::fromLatin1(digits, end - digits);
}

QString NumberText(const UblSlot& slot, long double number)
{
    // Only amounts are filled up with zeros. A quantity of 2 stays "2", while an amount of 2
    // becomes "2.00".
    if (slot.value != UblValue::Amount)
        return DecimalText(number, 0, slot.value == UblValue::Rate ? 6 : 8);
    const bool isPrice = slot.name == "PriceAmount" || slot.name == "PerUnitAmount";
    return DecimalText(number, 2, isPrice ? 8 : 2);
}

void PutNumber(UblElement& element, long double number) { element.text = NumberText(*element.slot, number); }
}

QString NewUuid() { return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper(); }

// After one sign, digits and at most one point must make up the whole length. "-1.5" passes with 2
// + 1 = 3; "1e5" fails, as 2 digits do not fill 3 characters. Empty text and a lone point fail for
// want of a digit.
bool IsUblNumber(QStringView text)
{
    if (text.startsWith(u'-') || text.startsWith(u'+'))
        text = text.mid(1);
    const auto digits = std::ranges::count_if(text, [](QChar c) { return c >= u'0' && c <= u'9'; });
    const auto points = std::ranges::count(text, QChar(u'.'));
    return digits > 0 && digits < 100 && points <= 1 && digits + points == text.size();
}

UblNode UblNode::Document(UblKind kind)
{
    UblNode document(std::make_shared<UblElement>(&DocumentSlot(kind)));
    document.set("UUID", NewUuid());
    if (kind != UblKind::ApplicationResponse)
        document.set("CopyIndicator", false);
    return document;
}

UblNode UblNode::Part(std::string_view name) { return UblNode(std::make_shared<UblElement>(&AggregateSlot(name))); }

UblNode UblNode::make(UblPath path) { return UblNode(Made(element_, path)); }

// The steps before the last reuse first elements, as in make, but the last is never looked up: two
// calls with "InvoiceLine" give two lines.
UblNode UblNode::add(UblPath path)
{
    const std::string_view name = LastStep(path);
    UblElement& parent = *Made(element_, path);
    return UblNode(NewChild(parent, ChildSlot(*parent.slot, name)));
}

UblNode UblNode::attach(UblPath path, const UblNode& part)
{
    if (!part)
        return {};
    // Copied before add touches the tree, so a part that contains this node is taken as it was.
    const ElementRef copy = CopyOf(*part.element_);
    const UblSlot* slot = Made(element_, {})->slot;
    for (UblPath rest = path; !rest.empty();)
        slot = &ChildSlot(*slot, NextStep(rest));
    // The walk above uses slots alone, so a part that does not fit raises before any element is
    // made. The names may differ. The type must be the same, because the slots of the copied
    // children point into it.
    if (slot->type != copy->slot->type || slot->value != copy->slot->value)
        throw std::logic_error(copy->slot->tag + " cannot stand as " + slot->tag);
    // The move below overwrites the new element's slot as well. With the part's old slot, the
    // element would break the order of its new parent's children.
    copy->slot = slot;
    const UblNode added = add(path);
    *added.element_ = std::move(*copy);
    return added;
}

void UblNode::remove(UblPath path)
{
    const std::string_view name = LastStep(path);
    // Unlike the building calls, this goes to every parent at the path. Erasing changes the
    // children of the visited parent, not the range being walked.
    VisitPath(element_, path, [&](const ElementRef& parent) {
        const auto present = ChildrenIn(*parent, ChildSlot(*parent->slot, name));
        parent->children.erase(present.begin(), present.end());
        return true;
    });
}

// Compares by identity, not content, and looks only at direct children. Other handles to the
// removed child keep it alive outside the tree.
void UblNode::remove(const UblNode& child) { std::erase(Made(element_, {})->children, child.element_); }

UblNode& UblNode::set(UblPath path, const QString& text)
{
    MadeForValue(element_, path).text = text;
    return *this;
}

UblNode& UblNode::set(UblPath path, QDate date) { return set(path, date.toString(Qt::ISODate)); }
UblNode& UblNode::set(UblPath path, QTime time) { return set(path, time.toString(Qt::ISODate)); }

UblNode& UblNode::set(UblPath path, const QDateTime& moment)
{
    // Looking up the slot already makes the element, and set then finds the same one. Everything
    // but a time element gets the date.
    const bool isTime = MadeForValue(element_, path).slot->value == UblValue::Time;
    return isTime ? set(path, moment.time()) : set(path, moment.date());
}

UblNode& UblNode::set(UblPath path, long double number)
{
    PutNumber(MadeForValue(element_, path), number);
    return *this;
}

UblNode& UblNode::addText(UblPath path, const QString& text)
{
    // The empty path means the new element itself. Answering this node lets the next call add a
    // sibling.
    add(path).set({}, text);
    return *this;
}

UblNode& UblNode::setId(UblPath path, const QString& id, const QString& schemeID)
{
    UblElement& element = MadeForValue(element_, path);
    element.text = id;
    PutAttribute(element, "schemeID", schemeID);
    return *this;
}

UblNode& UblNode::setAmount(UblPath path, long double amount, const QString& currencyID)
{
    UblElement& element = MadeForValue(element_, path);
    PutNumber(element, amount);
    PutAttribute(element, "currencyID", currencyID);
    return *this;
}

UblNode& UblNode::setQuantity(UblPath path, long double quantity, const QString& unitCode)
{
    UblElement& element = MadeForValue(element_, path);
    PutNumber(element, quantity);
    PutAttribute(element, "unitCode", unitCode);
    return *this;
}

UblNode& UblNode::setBinary(UblPath path, const QByteArray& content, const QString& mimeCode, const QString& filename)
{
    UblElement& element = MadeForValue(element_, path);
    element.text = QString::fromLatin1(content.toBase64());
    PutAttribute(element, "mimeCode", mimeCode);
    PutAttribute(element, "encodingCode", "Base64");
    PutAttribute(element, "filename", filename);
    return *this;
}

UblNode& UblNode::setAttribute(UblPath path, std::string_view name, const QString& value)
{
    PutAttribute(MadeForValue(element_, path), name, value);
    return *this;
}

std::string_view UblNode::name() const { return element_ ? element_->slot->name : ""; }

// Compares the slot's address, not the name, so a part, an inner element or a false node raises.
UblKind UblNode::kind() const
{
    for (UblKind kind : UblKinds)
        if (element_ && element_->slot == &DocumentSlot(kind))
            return kind;
    throw std::logic_error("Not a UBL document: " + std::string(name()));
}

// The first match may lie under a later parent. If only the second TaxTotal has a TaxSubtotal,
// find("TaxTotal/TaxSubtotal") answers that one, whereas make would create one in the first
// TaxTotal.
UblNode UblNode::find(UblPath path) const
{
    UblNode first;
    VisitPath(element_, path, [&](const ElementRef& element) {
        first.element_ = element;
        return false;
    });
    return first;
}

std::vector<UblNode> UblNode::all(UblPath path) const
{
    std::vector<UblNode> nodes;
    VisitPath(element_, path, [&](const ElementRef& element) {
        nodes.push_back(UblNode(element));
        return true;
    });
    return nodes;
}

std::vector<UblNode> UblNode::children() const
{
    std::vector<UblNode> nodes;
    if (element_)
        for (const ElementRef& child : element_->children)
            nodes.push_back(UblNode(child));
    return nodes;
}

QString UblNode::text(UblPath path) const
{
    const UblNode node = find(path);
    return node ? node.element_->text : QString();
}

double UblNode::number(UblPath path) const
{
    const UblNode node = find(path);
    const QString digits = node.text();
    if (!digits.isEmpty() && !IsUblNumber(digits))
        RaiseWarning(Msg(31002, "%1 has a value that does not fit: %2")
                         .arg(QLatin1String(node.name().data(), node.name().size()), digits.left(40)));
    return digits.toDouble();
}

// A zone may follow a date or a time. The day and the hour are taken as the sender wrote them.
QDate UblNode::date(UblPath path) const { return QDate::fromString(text(path).left(10), Qt::ISODate); }
// Eight characters are hours, minutes and seconds: "09:15:30.250+03:00" is read as 09:15:30.
QTime UblNode::time(UblPath path) const { return QTime::fromString(text(path).left(8), Qt::ISODate); }

// XML Schema writes true in these two ways. Any other text, and an absent element, is false.
bool UblNode::flag(UblPath path) const
{
    const QString word = text(path);
    return word == "true" || word == "1";
}

// fromBase64 skips characters outside its alphabet by default, so line breaks within the content
// do no harm.
QByteArray UblNode::binary(UblPath path) const { return QByteArray::fromBase64(text(path).toLatin1()); }

QString UblNode::attribute(UblPath path, std::string_view name) const
{
    if (const UblNode node = find(path))
        for (const auto& [its, value] : node.element_->attributes)
            if (its == name)
                return value;
    return {};
}
