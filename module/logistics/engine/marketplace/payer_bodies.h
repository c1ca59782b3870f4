// The bodies of the client's requests, member by member as the marketplace names them.
#pragma once
#include "module/logistics/engine/marketplace/records.h"

namespace marketplace {
enum class TSending : uint8_t { New, Change };  // by POST, by PUT

struct TServiceFilter {
    const char* field;
    int op;  // the marketplace's number: 1 equals, 14 is none of a list
    TJson value;
};
QString FilterBody(std::initializer_list<TServiceFilter> filters);
inline const TServiceFilter kNotTransferred{"is_transferred", 1, 0};

QString BodyOf(const TBrand& brand);
QString BodyOf(const TCategory& category, TSending sending);
QString BodyOf(const TItem& item, TSending sending);
QString BodyOf(const TVariant& variant, TSending sending);
QString BodyOf(const TVariantOption& option);
QString BodyOf(const TVariantOptionValue& value, TSending sending);
QString BodyOf(const TOrder& order);
QString BodyOf(const TCargo& cargo);
QString OptionValueBody(const QString& id);  // of one that is deleted
}
