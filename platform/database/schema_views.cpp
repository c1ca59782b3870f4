#include "platform/database/schema_views.h"
#include "platform/database/errors.h"
#include "platform/database/schema.h"
#include "platform/database/schema_files.h"
#include <QCryptographicHash>
#include <QFileInfo>
#include <QRegularExpression>
#include <set>

namespace db {
void RunSchemaFile(PostgresConnection& connection, const QString& file)
{
    try {
        connection.native(ReadSchemaFile(file));
    } catch (const EConnectionError&) {  // not the file's fault
        throw;
    } catch (const EKorDataBaseError& error) {
        throw EKorDataBaseError(
            file.sliced(SchemaFolder().size()).toStdString() + ": " + error.what(), error.sql, error.state);
    }
}

// A company keeps a row "view MARK NAMES" for whatever its views were made of. An update makes those again whose source
// has changed since, and with them those that stood on them.

struct ViewSource {
    QString file;  // empty for the view that a table's file describes
    std::string text, mark, view;
    bool everyTime = false;  // routines do more than make views
};

static std::string ViewText(const Table& table)
{
    static const char* const conditions[] = {"", " where sube_kodu=k_sube()", " where sube_kodu in (-1,k_sube())",
        " where isletme_kodu=(select isletme_kodu from tblsubeler where sube_kodu=k_sube())"};
    return "create view " + table.view + " as select * from " + table.name + conditions[table.shows] + ";\n";
}

// Changes with the text, and with the columns of each table that it names: "*" stands for them.
static std::string MarkOf(const std::string& text)
{
    static const QRegularExpression word("\\w+");
    std::string all = text + kTextOrder;
    std::set<const Table*> named;
    for (auto words = word.globalMatch(QString::fromStdString(text)); words.hasNext();)
        if (const Table* table = CatalogueOf(words.next().captured().toStdString());
            table && named.insert(table).second)
            for (size_t i = 0; i < table->columns.size(); i++)
                all += table->columns[i].name + ' ' + table->types[i] + ',';
    return QCryptographicHash::hash(all, QCryptographicHash::Sha256).toHex().first(16).toStdString();
}

static std::vector<ViewSource> ViewSources()
{
    std::vector<ViewSource> sources;
    for (const Table& table : Tables())
        if (!table.view.empty()) {
            const std::string text = ViewText(table);
            sources.push_back({"", text, MarkOf(text), table.view});
        }
    for (const char* folder : {"views", "routines"})
        for (const QString& file : SchemaFiles(folder, "*.sql")) {
            const std::string text = ReadSchemaFile(file);
            sources.push_back({file, text, MarkOf(QFileInfo(file).fileName().toStdString() + text), "",
                folder == std::string_view("routines")});
        }
    return sources;
}

static std::vector<std::string> ViewsOf(
    PostgresConnection& connection, const std::string& company, const std::string& after)
{
    const auto rows = connection.run("select relname from pg_class where relkind='v' and oid>$2::oid and"
                                     " relnamespace=to_regnamespace(quote_ident($1))",
        {company, after});
    std::vector<std::string> names;
    for (size_t row = 0; row < rows->rows(); row++)
        names.emplace_back(*rows->text(row, 0));
    return names;
}

using MadeViews = std::map<std::string, std::string>;  // by the mark of their source: their names, each after a blank

// Leaves the views that are as they would be made now.
static MadeViews DropOutdatedViews(
    PostgresConnection& connection, const std::string& company, const std::vector<ViewSource>& sources)
{
    const auto rows = connection.run("select split_part(file,' ',2),regexp_replace(file,'^view \\w+','') from"
                                     " korvan.schema_files where company=$1 and file like 'view %'",
        {company});
    while (true) {  // what stood on a dropped view has gone with it, and the others of the same source follow
        std::set<std::string> outdated;
        for (const std::string& name : ViewsOf(connection, company, "0"))
            outdated.insert(name);
        MadeViews standing;
        for (size_t row = 0; row < rows->rows(); row++) {
            const std::string mark(*rows->text(row, 0)), names(*rows->text(row, 1));
            std::set<std::string> views;
            for (const QString& name : QString::fromStdString(names).split(' ', Qt::SkipEmptyParts))
                views.insert(name.toStdString());
            if (std::ranges::find(sources, mark, &ViewSource::mark) != sources.end()
                && std::ranges::includes(outdated, views)) {
                standing.emplace(mark, names);
                std::erase_if(outdated, [&](const std::string& name) { return views.contains(name); });
            }
        }
        if (outdated.empty())
            return standing;
        std::string names;
        for (const std::string& name : outdated)
            names += (names.empty() ? "" : ",") + QuotedName(name);
        connection.native("drop view " + names + " cascade");
    }
}

static void MakeViewsAndRoutines(
    PostgresConnection& connection, const std::string& company, const std::vector<ViewSource>& sources, MadeViews views)
{
    std::string ofTables;
    for (const ViewSource& source : sources)
        if (source.file.isEmpty() && views.emplace(source.mark, ' ' + source.view).second)
            ofTables += source.text;
    connection.native(ofTables);
    const auto last = [&] { return std::string(*connection.run("select max(oid) from pg_class")->text(0, 0)); };
    std::string before = last();
    for (const ViewSource& source : sources) {
        if (source.file.isEmpty() || (views.contains(source.mark) && !source.everyTime))
            continue;
        RunSchemaFile(connection, source.file);
        if (const std::vector<std::string> made = ViewsOf(connection, company, before); !made.empty()) {
            views[source.mark] = ' ' + Joined(made, " ");
            before = last();
        }
    }
    std::string rows;
    for (const auto& [mark, names] : views)
        rows += (rows.empty() ? "view " : ",view ") + mark + names;
    connection.run("delete from korvan.schema_files where company=$1 and file like 'view %'", {company});
    connection.run("insert into korvan.schema_files select $1,unnest(string_to_array($2,','))", {company, rows});
}

void ChangeTablesAndViews(PostgresConnection& connection, const std::string& company, const std::string& change)
{
    const std::vector<ViewSource> sources = ViewSources();
    MadeViews standing = DropOutdatedViews(connection, company, sources);
    connection.native(change);
    MakeViewsAndRoutines(connection, company, sources, std::move(standing));
}

// A column keeps its type while a view stands on it. So the views of all companies on these common tables go for the
// moment, and come back as they were: the companies' own turn may be months away.
void ChangeUnderViews(PostgresConnection& connection, const std::vector<std::string>& tables, const std::string& change)
{
    const auto views = connection.run(
        "with recursive above(view, depth) as ("
        " select r.ev_class, 1 from pg_depend d join pg_rewrite r on r.oid=d.objid"
        "  where d.classid='pg_rewrite'::regclass and d.refobjid=any(string_to_array($1,',')::regclass[])"
        " union select r.ev_class, depth+1 from above a join pg_depend d on d.refobjid=a.view"
        "  join pg_rewrite r on r.oid=d.objid where d.classid='pg_rewrite'::regclass and r.ev_class<>a.view)"
        " select view::regclass, format('create view %s as %s', view::regclass, pg_get_viewdef(view))"
        " from above group by view order by max(depth)",
        {Joined(tables)});
    std::vector<std::string> names;
    std::string again;
    for (size_t row = 0; row < views->rows(); row++) {
        names.emplace_back(*views->text(row, 0));
        again += *views->text(row, 1);
    }
    const auto policies = connection.run(
        "select string_agg(format('drop policy %I on %s;',polname,polrelid::regclass),'')"
        " from pg_policy where polrelid=any(string_to_array($1,',')::regclass[])",
        {Joined(tables)});  // apart.sql makes them again
    connection.native(std::string(policies->text(0, 0).value_or(""))
        + (names.empty() ? "" : "drop view " + Joined(names) + ';') + change + again);
}
}
