/*
 * Writes the state of the columns as compact JSON and brings it back. Layout lists them in their
 * present order and leaves out sort, group, filter and total where there is none. SetLayout
 * matches each entry to a column by field and changes nothing until every one has found its
 * column, so a text that does not fit leaves the view as it was.
 */
#include "platform/ui/grid/grid_view.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

QString TGridView::Layout() const
{
    QJsonArray list;
    for (const auto& col : cols) {
        QJsonObject one{{"field", col->Field}, {"width", col->Width}, {"visible", col->Visible}};
        if (col->SortPlace >= 0) {
            one["sort"] = col->SortPlace;
            one["down"] = col->Descending;
        }
        if (col->GroupPlace >= 0)
            one["group"] = col->GroupPlace;
        if (!col->Filter.isEmpty())
            one["filter"] = col->Filter;
        if (!col->OneOf.isEmpty())
            one["oneOf"] = QJsonArray::fromStringList(col->OneOf);
        // Stored as its number, so TGridTotal has to keep its order for saved layouts to stay
        // right.
        if (col->Total != gtNone)
            one["total"] = col->Total;
        if (col->Fixed)
            one["fixed"] = true;
        list += one;
    }
    return QString::fromUtf8(QJsonDocument(QJsonObject{{"columns", list}}).toJson(QJsonDocument::Compact));
}

bool TGridView::SetLayout(const QString& text)
{
    const QJsonArray list = QJsonDocument::fromJson(text.toUtf8()).object()["columns"].toArray();
    if (list.size() != ColCount() || list.isEmpty())
        return false;
    std::vector<std::pair<TGridCol*, QJsonObject>> found;  // columns without a field keep their place
    std::vector<TGridCol*> left;
    for (const auto& col : cols)
        left.push_back(col.get());
    for (const auto& entry : list) {
        const QJsonObject one = entry.toObject();
        const auto col = std::find_if(
            left.begin(), left.end(), [&](TGridCol* c) { return c->Field == one["field"].toString(); });
        if (col == left.end())
            return false;
        found.push_back({*col, one});
        // Taken out once matched, so two columns with the same field each get an entry of their
        // own.
        left.erase(col);
    }
    std::vector<std::unique_ptr<TGridCol>> ordered;
    for (auto& [col, one] : found) {
        col->Width = std::clamp(one["width"].toInt(col->Width), 2, 3000);
        // A column that is hidden and not offered to the user stays hidden whatever the text says.
        col->Visible = one["visible"].toBool(true) && (col->Visible || col->Listed);
        col->SortPlace = one["sort"].toInt(-1);
        col->Descending = one["down"].toBool();
        col->GroupPlace = one["group"].toInt(-1);
        col->Filter = one["filter"].toString();
        col->OneOf = one["oneOf"].toVariant().toStringList();
        const int total = one["total"].toInt();
        col->Total = total > gtNone && total <= gtAverage ? TGridTotal(total) : gtNone;
        col->Fixed = one["fixed"].toBool();
        // Moving leaves an empty pointer behind, so the places of the columns still to come do not
        // shift.
        ordered.push_back(std::move(cols[size_t(IndexOf(col))]));
    }
    cols = std::move(ordered);
    Refresh();
    return true;
}
