/*
 * Decides whether an invoice bills a price difference: one of its notes has to state it, or every
 * line has to name it in its item or note.
 */
#include "module/edoc/rules/codes/price_difference.h"
#include "module/core/text/text.h"
#include <QRegularExpression>

static bool Holds(const UblNode& node, UblPath path, const QRegularExpression& words)
{
    // The text is folded first, so the patterns below must be spelled without Turkish letters.
    return std::ranges::any_of(
        node.all(path), [&](const UblNode& text) { return TurkishToAscii(text.text()).contains(words); });
}

bool SaysPriceDifference(const UblNode& invoice)
{
    constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;
    // "... fiyat farkı faturasıdır.", and not "... fiyat farkı faturası kesilir."
    static const QRegularExpression named("\\bfiyat\\s+fark", anyCase),
        stated("\\bfiyat\\s+fark(i|lari)?(dir)?(\\s+(iade|fatura|bedel|tutar)\\w*)*\\s*($|[.;:!\n(])", anyCase);
    // all_of also holds for an empty list: without the check, an invoice with no lines would pass.
    const std::vector<UblNode> lines = invoice.all("InvoiceLine");
    return Holds(invoice, "Note", stated) || (!lines.empty() && std::ranges::all_of(lines, [](const UblNode& line) {
        return Holds(line, "Item/Name", named) || Holds(line, "Item/Description", named) || Holds(line, "Note", named);
    }));
}
