/*
 * Looks a code up by its raw spelling first and normalises it only when that spelling is new, so a
 * repeated code costs one lookup.
 */
#include "module/mrp/rules/params/ids.h"
#include "module/core/text/text.h"

TTextIds::TTextIds() : spellings{{std::string(), 0}}, texts{QString()} {}

TTextId TTextIds::Of(std::string_view code)
{
    if (const auto known = spellings.find(code); known != spellings.end())
        return known->second;
    QString text = QString::fromUtf8(code.data(), qsizetype(code.size())).trimmed();
    for (const QChar sign : {'\t', '\n', '\r'})
        text.remove(sign);
    // The next free index of texts is the id, so the push_back below must follow whenever the key
    // is new. A code of blanks alone becomes the empty key and gets 0.
    const auto [place, isNew] = spellings.try_emplace(UpperCaseForDB(text).toStdString(), TTextId(texts.size()));
    const TTextId id = place->second;
    if (isNew)
        texts.push_back(text);
    // Remembers the raw spelling too, for the quick way out above.
    spellings.try_emplace(std::string(code), id);
    return id;
}
