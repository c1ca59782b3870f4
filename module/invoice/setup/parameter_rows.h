// What stands on a parameter screen, as data: pages, groups, and a row for each control with the column that it edits
// and when it can be used. The form makes the controls, keeps the rules and stores the values.
#pragma once
#include "module/ui/controls/table_picker.h"
#include <span>

struct TParamItem {     // one choice of a list
    const char* value;  // what the column holds
    int text;           // message; a negative one of the common catalogue; 0: as written beside it
    const char* written = "";
    uint8_t option = 0;  // field of serial numbers that the company must have switched on
};
using TParamItems = std::span<const TParamItem>;

enum class TParamKind : uint8_t { Page, Group, Check, Text, Number, List, Radio, Link, Note };

// A rule names controls, parted by blanks; all must hold. "IrsSakla" is ticked, "!IRS_CARI" is not, "cmbRisk=EC" shows
// one of these codes,
// "@Serials" is a fact of the company; a control that the screen lacks does not count. A check box that cannot be used
// is cleared, a list shows its first item, others keep their value.
struct TParamRow {
    TParamKind kind;
    const char* name;    // of the control
    int text;            // message of its caption or label
    const char* column;  // null: none, or that of a setting
    TParamItems items{};
    const char* rule = nullptr;
    const char* existsWith = nullptr;  // a rule for the whole control, asked once
    const char* off = nullptr;         // stored while the rule does not hold
    const char* ticked = "E";
    const char* unticked = "H";
    const char* yes = "";  // of a list: code that the "E" of older rows stands for
    // special parameter of the group FATURA: exists while ticked, holds the number of the item
    const char* setting = nullptr;
    const char* picker = nullptr;  // name of its button
    const TPickerDef* lookup = nullptr;
    int module = 0, program = 0;      // opened by its label,
    const char* linkField = nullptr;  // with the value in this field
    int told = 0;                     // message when the user ticks it
    int hint = 0;
    int refusal = 0;              // message for a value outside its limits
    double least = 0, most = -1;  // without limits most is the smaller one
    short chars = 0;
    TNDSType nds = ndstNone;
    bool keeps = false, beside = false, hidden = false;  // beside: in the line of the control before it
    bool required = false;                               // while it can be used
    char side = 0;  // 'S': only on the sales screen, 'A': only on that of purchases

    constexpr TParamRow With(auto change) const
    {
        TParamRow row = *this;
        change(row);
        return row;
    }
    constexpr TParamRow When(const char* r) const
    {
        return With([&](TParamRow& row) { row.rule = r; });
    }
    constexpr TParamRow Needs(const char* r) const
    {
        return With([&](TParamRow& row) { row.existsWith = r; });
    }
    constexpr TParamRow Off(const char* value) const
    {
        return With([&](TParamRow& row) { row.off = value; });
    }
    constexpr TParamRow Keeps() const
    {
        return With([](TParamRow& row) { row.keeps = true; });
    }
    constexpr TParamRow Ticked(const char* value) const
    {
        return With([&](TParamRow& row) { row.ticked = value; });
    }
    constexpr TParamRow Unticked(const char* value) const
    {
        return With([&](TParamRow& row) { row.unticked = value; });
    }
    constexpr TParamRow Yes(const char* code) const
    {
        return With([&](TParamRow& row) { row.yes = code; });
    }
    constexpr TParamRow Setting(const char* key) const
    {
        return With([&](TParamRow& row) {
            row.setting = key;
            row.column = nullptr;
        });
    }
    constexpr TParamRow Picks(const char* button, const TPickerDef& def) const
    {
        return With([&](TParamRow& row) {
            row.picker = button;
            row.lookup = &def;
        });
    }
    constexpr TParamRow Opens(int m, int p, const char* field) const
    {
        return With([&](TParamRow& row) {
            row.module = m;
            row.program = p;
            row.linkField = field;
        });
    }
    constexpr TParamRow Told(int message) const
    {
        return With([&](TParamRow& row) { row.told = message; });
    }
    constexpr TParamRow Hint(int message) const
    {
        return With([&](TParamRow& row) { row.hint = message; });
    }
    constexpr TParamRow Between(double from, double to, int message = 0) const
    {
        return With([&](TParamRow& row) {
            row.least = from;
            row.most = to;
            row.refusal = message;
        });
    }
    constexpr TParamRow AtLeast(double from) const { return Between(from, 1e15, 9685); }
    constexpr TParamRow Wide(short characters) const
    {
        return With([&](TParamRow& row) { row.chars = characters; });
    }
    constexpr TParamRow Amount() const
    {
        return With([](TParamRow& row) {
            row.nds = ndstTutar;
            row.chars = 14;
        });
    }
    constexpr TParamRow Beside() const
    {
        return With([](TParamRow& row) { row.beside = true; });
    }
    constexpr TParamRow Required() const
    {
        return With([](TParamRow& row) { row.required = true; });
    }
    constexpr TParamRow Hidden() const
    {
        return With([](TParamRow& row) { row.hidden = true; });
    }
    constexpr TParamRow OnSales() const
    {
        return With([](TParamRow& row) { row.side = 'S'; });
    }
    constexpr TParamRow OnPurchases() const
    {
        return With([](TParamRow& row) { row.side = 'A'; });
    }
};

// Without a column a control edits the one with its own name.
constexpr TParamRow Page(const char* name, int text, int subject = 0)
{
    return TParamRow{TParamKind::Page, name, text, nullptr}.Hint(subject);
}
constexpr TParamRow Group(const char* name, int text) { return {TParamKind::Group, name, text, nullptr}; }
constexpr TParamRow Check(const char* name, int text, const char* column = nullptr)
{
    return {TParamKind::Check, name, text, column ? column : name};
}
constexpr TParamRow Text(const char* name, int text, const char* column = nullptr)
{
    return {TParamKind::Text, name, text, column ? column : name};
}
constexpr TParamRow Number(const char* name, int text, const char* column = nullptr)
{
    return TParamRow{TParamKind::Number, name, text, column ? column : name}.Wide(6);
}
constexpr TParamRow List(const char* name, int text, TParamItems items, const char* column = nullptr)
{
    return {TParamKind::List, name, text, column ? column : name, items};
}
constexpr TParamRow Radio(const char* name, int text, TParamItems items, const char* column = nullptr)
{
    return {TParamKind::Radio, name, text, column ? column : name, items};
}
constexpr TParamRow Choice(const char* name, int text, TParamItems items)
{
    return {TParamKind::List, name, text, nullptr, items};
}
constexpr TParamRow Link(const char* name, int text) { return {TParamKind::Link, name, text, nullptr}; }
// caption of a line note
constexpr TParamRow Note(const char* name, int text) { return {TParamKind::Note, name, text, name}; }

std::vector<TParamRow> SalesParameters();
std::vector<TParamRow> PurchaseParameters();
