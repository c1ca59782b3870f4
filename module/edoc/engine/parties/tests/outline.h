// Short ways to write a design's values and a part of a document in tests.
#pragma once
#include "module/edoc/engine/ubl/design_values.h"
#include "module/edoc/rules/model/ubl_node.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"

// "1030=Name|1027.2=in group 2|2003@0=of the first line"
inline TDesignValues DesignOf(const QString& values, TDesignValues design = {})
{
    for (const QString& entry : values.split('|', Qt::SkipEmptyParts)) {
        const QString key = entry.section('=', 0, 0);
        const bool ofLine = key.contains('@');
        design.Add({.Tag = key.left(4).toInt(),
            .Line = ofLine ? key.mid(5).toInt() : -1,
            .Level = ofLine ? 2 : 1,
            .Group = ofLine ? 0 : key.mid(5).toInt(),
            .Value = entry.section('=', 1)});
    }
    return design;
}

// The values in the order of the document, each after its scheme, unit or currency; "-" is an empty element.
inline QString Outline(const std::vector<UblNode>& nodes)
{
    QStringList values;
    for (const UblNode& node : nodes) {
        const QString kind = node.attribute({}, "schemeID") + node.attribute({}, "unitCode")
            + node.attribute({}, "currencyID");
        if (!node.children().empty())
            values << Outline(node.children());
        else
            values << (kind.isEmpty() ? kind : kind + ':') + (node.text().isEmpty() ? "-" : node.text());
    }
    return values.join('|');
}
inline QString Outline(const UblNode& node) { return Outline(std::vector{node}); }

#define EXPECT_OUTLINE(nodes, expected) \
    do { \
        if (const QString found = Outline(nodes); found != (expected)) \
            std::printf("%s:%d: %s\n", __FILE__, __LINE__, qUtf8Printable(found)), failures++; \
    } while (0)

inline QString Complaint(const auto& work)  // empty when there is none
{
    try {
        work();
        return {};
    } catch (const EKorvanWarning& warning) {
        return warning.what();
    }
}
