/*
 * Turns rows of text into the linked types and slots against which the element tree is checked.
 * Everything is built once, at the first question, and stays unchanged afterwards. That matters
 * because callers keep pointers to slots and compare and sort by their addresses. The standard
 * rows are read first, then the two Turkish tables adjust their flags, and only then are the
 * lookups made.
 */
#include "module/edoc/rules/model/ubl_schema.h"

namespace {
// The children are words with one space between them. Standard rows add content and a mark to each
// name, as slotOf reads them; the Turkish rows hold bare names.
struct TypeRow {
    std::string_view name, children;
};
// The first rows must be the documents in the order of UblKind, since the constructor finds their
// names by that index.
constexpr TypeRow StandardTypes[] = {
#include "module/edoc/rules/model/ubl_table.inc"
};

// Where UBL-TR is stricter than the standard.
constexpr TypeRow MandatoryInTurkey[] = {
    {"Invoice",
        "UBLVersionID CustomizationID ProfileID CopyIndicator UUID InvoiceTypeCode DocumentCurrencyCode "
        "LineCountNumeric Signature TaxTotal"},
    {"DespatchAdvice", "UBLVersionID CustomizationID ProfileID CopyIndicator UUID IssueTime Signature Shipment"},
    {"ReceiptAdvice", "UBLVersionID CustomizationID ProfileID CopyIndicator UUID DespatchDocumentReference Signature"},
    {"ApplicationResponse", "UBLVersionID CustomizationID ProfileID UUID DocumentResponse"},
    {"Address", "CitySubdivisionName CityName Country"},
    {"CommodityClassification", "ItemClassificationCode"},
    {"Communication", "ChannelCode Value"},
    {"Country", "Name"},
    {"CustomerParty", "Party"},
    {"DocumentReference", "IssueDate"},
    {"ExchangeRate", "CalculationRate"},
    {"ExternalReference", "URI"},
    {"FinancialAccount", "ID"},
    {"InvoiceLine", "InvoicedQuantity Price"},
    {"Item", "Name"},
    {"MonetaryTotal", "LineExtensionAmount TaxExclusiveAmount TaxInclusiveAmount"},
    {"OrderReference", "IssueDate"},
    {"Party", "PartyIdentification PostalAddress"},
    {"Person", "FirstName FamilyName"},
    {"ReceiptLine", "Item"},
    {"Response", "ReferenceID"},
    {"Signature", "SignatoryParty DigitalSignatureAttachment"},
    {"SupplierParty", "Party"},
    {"TaxTotal", "TaxSubtotal"},
};
// Takes away only the leave to repeat. Whether the child may be missing is left as it was.
constexpr TypeRow OnceInTurkey[] = {
    {"Invoice", "InvoicePeriod PaymentTerms"},
    {"ReceiptAdvice", "DespatchDocumentReference"},
    {"AllowanceCharge", "AllowanceChargeReason"},
    {"Contact", "Note"},
    {"DeliveryTerms", "SpecialTerms"},
    {"Despatch", "Instructions"},
    {"DespatchLine", "OrderLineReference"},
    {"DocumentResponse", "DocumentReference"},
    {"FinancialAccount", "PaymentNote"},
    {"InvoiceLine", "TaxTotal"},
    {"Item", "Description Keyword BrandName ModelName ManufacturersItemIdentification"},
    {"Party", "PartyName PartyTaxScheme Person"},
    {"PaymentMeans", "InstructionNote"},
    {"PaymentTerms", "Note"},
    {"Period", "Description"},
    {"Person", "IdentityDocumentReference"},
    {"ReceiptLine", "DespatchLineReference Item"},
    {"Shipment", "HandlingInstructions"},
    {"TaxCategory", "TaxExemptionReason"},
    {"TransportEquipment", "Description"},
    {"TransportHandlingUnit", "HandlingInstructions"},
};

std::vector<std::string_view> WordsOf(std::string_view text)
{
    std::vector<std::string_view> words;
    // Each step skips the word and one space: in "ID Name" the words start at 0 and 3. At the last
    // word find gives npos and substr stops at the end. A double space would yield an empty word,
    // which slotOf cannot take.
    for (size_t from = 0; from < text.size(); from += words.back().size() + 1)
        words.push_back(text.substr(from, text.find(' ', from) - from));
    return words;
}

// Owns all types and slots and links them by plain pointers. The constructor's order is binding:
// index stores addresses inside the places vectors, which must not grow any more, and gathers the
// mandatory slots from flags that tighten must already have set.
class Grammar {
public:
    Grammar()
    {
        for (const TypeRow& row : StandardTypes)
            for (std::string_view word : WordsOf(row.children))
                types[row.name].places.push_back(slotOf(word));
        tighten(MandatoryInTurkey, &UblSlot::mandatory, true);
        tighten(OnceInTurkey, &UblSlot::repeats, false);
        for (auto& [name, type] : types)
            index(type);
        for (UblKind kind : UblKinds) {
            const std::string_view name = StandardTypes[size_t(kind)].name;
            documents.push_back({.name = name, .type = &types.at(name), .tag = std::string(name)});
        }
    }

    // A map does not move its entries, so a slot can point to a type while others are still being
    // added.
    std::map<std::string_view, UblType> types;
    // By element name. When several types have a child of that name, the slot from the
    // alphabetically first type stays.
    std::map<std::string_view, const UblSlot*> aggregates;
    std::vector<UblSlot> documents;

private:
    // "Note:text*"
    UblSlot slotOf(std::string_view word)
    {
        using enum UblValue;
        static const std::map<std::string_view, UblValue> values{{"text", Text}, {"number", Number}, {"rate", Rate},
            {"amount", Amount}, {"quantity", Quantity}, {"measure", Measure}, {"date", Date}, {"time", Time},
            {"flag", Flag}, {"binary", Binary}};
        // Without a mark this is the last letter of the word, which means exactly one. '?' allows
        // none, '*' none or many, '+' one or many. "Note:text*" becomes an optional, repeating
        // text with the tag "cbc:Note".
        const char mark = word.back();
        word = word.substr(0, word.find_first_of("?*+"));
        // Every word needs its colon. Without one, the second substr starts beyond the end and
        // raises std::out_of_range.
        const std::string_view name = word.substr(0, word.find(':')), content = word.substr(name.size() + 1);

        UblSlot slot{.name = name, .mandatory = mark != '?' && mark != '*', .repeats = mark == '*' || mark == '+'};
        if (values.contains(content))
            slot.value = values.at(content);
        else
            slot.type = &types[content];
        slot.tag = (slot.type ? "cac:" : "cbc:") + std::string(name);
        return slot;
    }

    // Sets one flag on the listed children and leaves the others alone. A row for an unknown type
    // raises, but a child name that the type lacks is passed over, so check the spelling when
    // adding one.
    void tighten(std::span<const TypeRow> rows, bool UblSlot::*rule, bool value)
    {
        for (const TypeRow& row : rows)
            for (UblSlot& slot : types.at(row.name).places)
                if (std::ranges::count(WordsOf(row.children), slot.name))
                    slot.*rule = value;
    }

    void index(UblType& type)
    {
        for (const UblSlot& slot : type.places) {
            type.byName.emplace(slot.name, &slot);
            if (slot.mandatory)
                type.mandatory.push_back(&slot);
            if (slot.type)
                aggregates.emplace(slot.name, &slot);
        }
    }
};

const Grammar& TheGrammar()
{
    // Built at the first call, while other threads wait for it, and kept to the end of the
    // program, as the slot pointers require.
    static const Grammar grammar;
    return grammar;
}
}

const UblSlot& DocumentSlot(UblKind kind) { return TheGrammar().documents[size_t(kind)]; }

// Knows aggregates only. For other names, at raises std::out_of_range, which is a
// std::logic_error.
const UblSlot& AggregateSlot(std::string_view name) { return *TheGrammar().aggregates.at(name); }

// Null both for an unknown name and for a parent that is a basic element and so has no children.
const UblSlot* FindChildSlot(const UblSlot& parent, std::string_view name)
{
    if (!parent.type)
        return nullptr;
    const auto found = parent.type->byName.find(name);
    return found == parent.type->byName.end() ? nullptr : found->second;
}

const UblSlot& ChildSlot(const UblSlot& parent, std::string_view name)
{
    const UblSlot* slot = FindChildSlot(parent, name);
    if (!slot)
        throw std::logic_error("UBL has no " + std::string(name) + " in " + std::string(parent.name));
    return *slot;
}
