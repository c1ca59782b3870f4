#include "module/invoice/form/feed/shared_reads.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/balance.h"

bool TSharedReads::Answer(const QString& question, const std::function<bool()>& read)
{
    if (!answers.contains(question))
        answers.insert(question, read());
    return answers.value(question);
}

double TSharedReads::Balance(const TGnlKalem& line, int branch, int depot, bool reserved)
{
    const auto [place, isNew] = places.try_emplace({branch, depot, reserved});
    if (isNew) {
        std::vector<TBakiyeSorgusu> questions;
        for (const TGnlKalemPtr& each : document.FGnlKalemler.KlmList())
            questions.push_back({.StokKod = each->STra_KOD,
                .YapKod = each->Yapkod,
                .SubeKod = branch,
                .DepoKod = depot,
                .StokAyirma = reserved,
                .Tarih = document.Prm.TarihselBakiye == 'E' ? document.Ust.Tarih : QDateTime()});
        const std::vector<double> balances = StokBakiyeleriGetir(document.FQuery2, questions);
        for (size_t i = 0; i < questions.size(); i++)
            place->second.insert({questions[i].StokKod, questions[i].YapKod}, balances[i]);
    }
    return place->second.value({line.STra_KOD, line.Yapkod});
}

SqlPiece TSharedReads::Keys() const
{
    QStringList keys;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        keys << QString::number(line->IncKeyNo) << QString::number(line->IncKeyNo2);
    return {keys.join(',')};
}

std::optional<double> TSharedReads::Stored(const char* goods, int key)
{
    const auto [read, isNew] = rows.try_emplace(goods);
    TXQuery& query = document.FQuery2;
    if (isNew)
        for (bool found = query.RecSQL(Sql("Select INCKEYNO, %1 From %2 Where INCKEYNO In (%3)", SqlPiece{goods},
                 SqlPiece{KalemTablosu(document.FAltFat)}, Keys()));
             found && !query.Eof(); query.Next())
            read->second.insert(query.Fields(0).AsInteger(), query.Fields(1).AsFloat());
    const auto row = read->second.constFind(key);
    return row == read->second.cend() ? std::nullopt : std::optional(*row);
}

bool TSharedReads::AnyLineHasStoredCells()
{
    return Answer("stored cells",
        [&] { return document.FQuery2.RecSQL(Sql("Select Distinct 1 From DEPHAR Where STHARINC In (%1)", Keys())); });
}
