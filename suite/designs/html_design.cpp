/*
 * Fills an HTML page by replacing {{Name:format}} with a value and repeating {{#List}}...{{/List}}
 * for each row of the list. Fill calls itself for the inside of a block, but on ranges of the one
 * source string, so that a fault can still be traced to its line there.
 */
#include "platform/base/errors.h"
#include "suite/designs/design.h"
#include <QRegularExpression>

namespace {
struct HtmlFiller {
    const QString &name, &html;
    const TDesignData& data;

    QString Fill(qsizetype from, qsizetype to, const TFieldScope& scope) const
    {
        // The closing mark must name the same list as the opening one. Single braces do not match,
        // so {a:b} stays as it is.
        static const QRegularExpression mark(R"(\{\{#([\w.]+)\}\}(.*?)\{\{/\1\}\}|\{\{([^}:]*):?(\w*)\}\})",
            QRegularExpression::DotMatchesEverythingOption);
        QString filled;
        // A match that ends beyond `to` lies outside the block being repeated and is left to the
        // caller.
        for (auto found = mark.match(html, from); found.hasMatch() && found.capturedEnd() <= to;
             found = mark.match(html, from)) {
            filled += html.mid(from, found.capturedStart() - from);
            from = found.capturedEnd();
            if (!found.hasCaptured(1)) {
                const TDesignValue& value = At(
                    found, [&]() -> auto& { return scope[found.captured(3).toStdString()]; });
                // Escaping comes first, otherwise it would also turn the inserted <br> into
                // visible text.
                filled += FormatField(value, found.captured(4)).toHtmlEscaped().replace('\n', "<br>");
                continue;
            }
            // The surrounding scope stays reachable, so a block can use the document's fields
            // beside those of its row.
            for (const TDesignRow& row :
                At(found, [&]() -> auto& { return ListOf(data, found.captured(1).toStdString()); }))
                filled += Fill(found.capturedStart(2), found.capturedEnd(2), {row, &scope});
        }
        return filled + html.mid(from, to - from);
    }

    template <class Find> std::invoke_result_t<Find> At(const QRegularExpressionMatch& place, const Find& find) const
    {
        try {
            return find();
        } catch (const EKorvanWarning& fault) {
            RaiseDesignFault(name, int(html.left(place.capturedStart()).count('\n')) + 1, fault);
        }
    }
};
}

QString FillHtmlDesign(const QString& name, const QString& html, const TDesignData& data)
{
    return HtmlFiller{name, html, data}.Fill(0, html.size(), {data.Values});
}
