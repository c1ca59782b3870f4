// What the tree is made of: the types of UBL 2.1 with their children, and the element. For this folder.
#pragma once
#include "module/edoc/rules/model/ubl_node.h"
#include <string>
#include <unordered_map>

enum class UblValue { None, Text, Number, Rate, Amount, Quantity, Measure, Date, Time, Flag, Binary };
struct UblType;

// The place of an element in its parent's type.
struct UblSlot {
    std::string_view name;
    const UblType* type = nullptr;            // of an aggregate
    UblValue value = UblValue::None;          // of a basic element
    bool mandatory = false, repeats = false;  // as UBL-TR has it
    std::string tag;                          // with its prefix
};

struct UblType {
    std::vector<UblSlot> places;  // in the schema's order, so that their addresses order the children
    std::vector<const UblSlot*> mandatory;
    std::unordered_map<std::string_view, const UblSlot*> byName;
};

struct UblElement {
    const UblSlot* slot;
    QString text;
    std::vector<std::pair<std::string, QString>> attributes;
    std::vector<std::shared_ptr<UblElement>> children;  // in the schema's order
};

constexpr std::string_view UblNamespaces = "urn:oasis:names:specification:ubl:schema:xsd:";
constexpr UblKind UblKinds[] = {UblKind::Invoice, UblKind::CreditNote, UblKind::DespatchAdvice, UblKind::ReceiptAdvice,
    UblKind::ApplicationResponse};

const UblSlot& DocumentSlot(UblKind);
const UblSlot& AggregateSlot(std::string_view name);                     // raises std::logic_error
const UblSlot& ChildSlot(const UblSlot& parent, std::string_view name);  // raises std::logic_error
const UblSlot* FindChildSlot(const UblSlot& parent, std::string_view name);

bool IsUblNumber(QStringView);  // digits with a point and a sign, nothing else
