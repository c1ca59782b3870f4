#include "module/data/writing/deleted_records.h"
#include "platform/database/connection.h"

int ArchiveDeletedRecord(const TDeletedRecord& record)
{
    const TBasisClass& session = NeededSession();
    const QByteArray utf16(reinterpret_cast<const char*>(record.json.utf16()), record.json.size() * 2);
    std::string columns = "isletme_kodu, sube_kodu, modul_no, program_no, kayityapankul, silinen_kayit",
                values = "$1,$2,$3,$4,$5,decode($6,'hex')";
    std::vector<db::Cell> cells{std::to_string(session.Company().IsletmeKodu), std::to_string(session.Branch()),
        std::to_string(record.program.module), std::to_string(record.program.program),
        session.State().KorvanUserName.left(12).toStdString(), utf16.toHex().toStdString()};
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
