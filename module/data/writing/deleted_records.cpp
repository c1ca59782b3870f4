/*
 * Archives deleted records as the bytes of their JSON, and builds the statement that later changes
 * a text inside these bytes without parsing them. Both build the bytes with the same helper, and
 * the change finds its rows by search texts stored when archiving.
 */
#include "module/data/writing/deleted_records.h"
#include "module/core/sql/bound_sql.h"
#include "platform/database/connection.h"

// Two bytes for each code unit, in the machine's order. The hex digits are lower case like those
// of PostgreSQL's encode, which the replace in FollowInDeleted relies on.
static QByteArray Utf16Hex(const QString& text)
{
    return QByteArray(reinterpret_cast<const char*>(text.utf16()), text.size() * 2).toHex();
}

int ArchiveDeletedRecord(const TDeletedRecord& record)
{
    const TBasisClass& session = NeededSession();
    std::string columns = "isletme_kodu, sube_kodu, modul_no, program_no, kayityapankul, silinen_kayit",
                values = "$1,$2,$3,$4,$5,decode($6,'hex')";
    std::vector<db::Cell> cells{std::to_string(session.Company().IsletmeKodu), std::to_string(session.Branch()),
        std::to_string(record.program.module), std::to_string(record.program.program),
        session.State().KorvanUserName.left(12).toStdString(), Utf16Hex(record.json).toStdString()};
    // An empty text leaves its column out but keeps the numbering: keys A, empty, C fill key1 from
    // $7 and key3 from $8.
    const auto add = [&](const char* name, const QStringList& texts, int most) {
        for (qsizetype i = 0; i < texts.size(); i++)
            if (!texts[i].isEmpty()) {
                cells.push_back(texts[i].left(most).toStdString());
                columns += std::string(", ") + name + std::to_string(i + 1);
                values += ",$" + std::to_string(cells.size());
            }
    };
    add("key", record.keys, 50);
    add("infocolumn", record.infos, 100);
    const auto archived = session.Connection().run("insert into tblsilinenkayitlar (" + columns
            + ", kayittarihi) values (" + values + ",localtimestamp) returning inckeyno",
        cells);
    return std::stoi(std::string(archived->text(0, 0).value_or("0")));
}

std::string FollowInDeleted(const TRenamedInDeleted& renamed)
{
    // The closing quote belongs to the pattern, so 12 does not match the start of 123.
    const auto member = [&](const QString& value) {
        return QString(Utf16Hex(QString("\"%1\":\"%2\"").arg(QLatin1StringView(renamed.member), value)));
    };
    const QString before = member(renamed.before);
    return Sql("update tblsilinenkayitlar set silinen_kayit=decode(replace(encode(silinen_kayit,'hex'),%1,%2),'hex')"
               " where modul_no=1 and program_no in %3 and %4 and %5 in (key2,infocolumn3)"
               " and position(decode(%1,'hex') in silinen_kayit)>0",
        before, member(renamed.after), renamed.programs, renamed.rows, renamed.customer)
        .toStdString();
}
