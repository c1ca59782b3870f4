#include "platform/database/sql_text.h"

static std::vector<const SqlText*>& Registered()
{
    static std::vector<const SqlText*> texts;
    return texts;
}

SqlText::SqlText(const SqlTexts& texts) : SqlTexts(texts) { Registered().push_back(this); }
const std::vector<const SqlText*>& SqlText::All() { return Registered(); }
