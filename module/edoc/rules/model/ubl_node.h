// A UBL document as a tree. Elements are named by paths without prefixes, and are written in the order of the schema
// whatever the order of setting. A name that the schema does not have at that place raises std::logic_error, in reading
// too.
//
//     UblNode invoice = UblNode::Document(UblKind::Invoice);
//     invoice.set("ID", number).set("IssueDate", date);
//     UblNode line = invoice.add("InvoiceLine");
//     line.set("Item/Name", name).setQuantity("InvoicedQuantity", 2, "C62").setAmount("Price/PriceAmount", 1.5, "TRY");
//
//     for (const UblNode& line : UblNode::FromXml(bytes).all("InvoiceLine"))
//         total += line.number("LineExtensionAmount");
#pragma once
#include <QDateTime>
#include <QString>
#include <memory>
#include <string_view>
#include <vector>

class XmlElement;
struct UblElement;

enum class UblKind { Invoice, CreditNote, DespatchAdvice, ReceiptAdvice, ApplicationResponse };
using UblPath = std::string_view;  // "Party/PostalAddress/CityName"; empty: the node itself

// A handle: its copies mean the same element. The node of an element that is not there is false and reads as empty.
class UblNode {
public:
    UblNode() = default;
    static UblNode Document(UblKind);            // with a new UUID and, where the kind has one, CopyIndicator false
    static UblNode Part(std::string_view name);  // stands alone until it is attached: Part("Party")
    static UblNode FromXml(const QByteArray&);   // of any kind; raises EKorvanWarning. Passes over unknown elements.
    static UblNode FromXml(const XmlElement&);   // a document within an envelope
    QByteArray toXml() const;                    // of a document: UTF-8, with the declaration and unsigned extensions

    // Building. Each step of a path is the first element of its name, and is made when there is none.
    UblNode make(UblPath);
    UblNode add(UblPath);                          // the last step is always a new element, after those of its name
    UblNode attach(UblPath, const UblNode& part);  // as add, with a copy of the part; nothing for a false part
    void remove(UblPath);                          // all elements of the last step's name
    void remove(const UblNode& child);

    // Values. All answer this node, so that calls can follow each other. An empty text gives an empty element.
    UblNode& set(UblPath, const QString&);
    UblNode& set(UblPath path, const char* text) { return set(path, QString::fromUtf8(text)); }
    UblNode& set(UblPath, QDate);
    UblNode& set(UblPath, QTime);
    UblNode& set(UblPath, const QDateTime&);  // its date or its time, as the element wants
    UblNode& set(UblPath path, bool value) { return set(path, value ? "true" : "false"); }
    // No zeros at the end; rates of exchange have up to 6 decimals, other numbers up to 8. A text element takes digits.
    UblNode& set(UblPath, long double number);
    template <class Number>
        requires std::is_arithmetic_v<Number>
    UblNode& set(UblPath path, Number number)
    {
        return set(path, static_cast<long double>(number));
    }
    UblNode& setIfAny(UblPath path, const QString& text) { return text.isEmpty() ? *this : set(path, text); }
    UblNode& addText(UblPath, const QString&);  // one more Note
    UblNode& setId(UblPath, const QString& id, const QString& schemeID);
    // Rounded to 2 decimals; prices (PriceAmount, PerUnitAmount) keep up to 8.
    UblNode& setAmount(UblPath, long double amount, const QString& currencyID);
    UblNode& setQuantity(UblPath, long double quantity, const QString& unitCode);  // measures too
    UblNode& setBinary(UblPath, const QByteArray& content, const QString& mimeCode, const QString& filename);
    UblNode& setAttribute(UblPath, std::string_view name, const QString& value);

    // Reading.
    explicit operator bool() const { return bool(element_); }
    bool operator==(const UblNode&) const = default;
    std::string_view name() const;
    UblKind kind() const;                     // of a document
    UblNode find(UblPath) const;              // the first of all(path)
    std::vector<UblNode> all(UblPath) const;  // through every element of each step: all("TaxTotal/TaxSubtotal")
    std::vector<UblNode> children() const;
    QString text(UblPath = {}) const;   // a received one is trimmed
    double number(UblPath = {}) const;  // 0 when missing or empty; raises EKorvanWarning for what is no number
    QDate date(UblPath = {}) const;     // null when missing or no date
    QTime time(UblPath = {}) const;
    bool flag(UblPath = {}) const;
    QByteArray binary(UblPath = {}) const;
    QString attribute(UblPath, std::string_view name) const;

    const UblElement* element() const { return element_.get(); }  // for this folder

private:
    explicit UblNode(std::shared_ptr<UblElement> element) : element_(std::move(element)) {}
    std::shared_ptr<UblElement> element_;
};

QString NewUuid();  // upper case, without braces
