// Texts of a design with fields in them, and where the fields find their values.
#pragma once
#include "module/ui/designs/design_data.h"

struct TFieldScope {
    const TDesignRow& Values;
    const TFieldScope* Outer = nullptr;
    const TDesignValue& operator[](const std::string& name) const;  // raises for an unknown one
};

bool IsFilled(const TDesignValue& value);  // neither empty nor zero
QString FormatField(const TDesignValue& value, const QString& format);
const std::vector<TDesignRow>& ListOf(const TDesignData& data, const std::string& name);  // raises, too

class TFieldText {
public:
    explicit TFieldText(const QString& text);  // raises for a bracket that stays open
    bool HasFields() const;
    QString Expand(const TFieldScope& scope, bool& filled) const;  // sets `filled` when one of its fields is
private:
    struct TPiece {
        QString words;  // before the field
        std::string field;
        QString format;
    };
    struct TPart {
        bool optional = false;
        std::vector<TPiece> pieces{{}};
    };
    std::vector<TPart> parts{{}};
};
