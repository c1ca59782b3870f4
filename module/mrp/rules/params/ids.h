// Codes of a planning run as whole numbers: keys hold them, and comparing and hashing them costs nothing.
#pragma once
#include <QString>
#include <deque>
#include <string>
#include <unordered_map>

using TTextId = uint32_t;  // 0 is the empty text

class TTextIds {  // of one run and one thread
public:
    TTextIds();
    // All spellings of a code, with blanks around it or in small letters, have one id; the first one is its text.
    TTextId Of(std::string_view code);  // UTF-8, as a result of the database holds it
    TTextId Of(const QString& code) { return Of(std::string_view(code.toStdString())); }
    TTextId Of(const char* code) { return Of(std::string_view(code)); }
    const QString& Text(TTextId id) const { return texts.at(id); }
    int Count() const { return int(texts.size()); }

private:
    struct THash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    std::unordered_map<std::string, TTextId, THash, std::equal_to<>> spellings;
    std::deque<QString> texts;
};

struct TStockKey {  // a stock in one of its variants
    TTextId stock = 0, variant = 0;
    auto operator<=>(const TStockKey&) const = default;
};
template <> struct std::hash<TStockKey> {
    size_t operator()(const TStockKey& key) const noexcept { return size_t(key.stock) << 32 | key.variant; }
};

// The variant under which a stock is planned for all its variants at once.
inline const QString FamilyVariant = "999999999999999";
// The order number of a plan line that stands for no order.
inline const QString NoOrder = "000000000000000";
