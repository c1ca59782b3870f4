#include "module/invoice/document/links/moved_lots.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "platform/ui/questions.h"

namespace {
struct TLot {
    QString stock, number, documents;  // that have taken some of it
    double balance = 0;
};
}

static QHash<QString, TLot> Balances(const QString& lots)
{
    const CachedRows rows(Database().run(
        ("select concat_ws('|',sube_kodu,depokod,stok_kodu,seri_no) place,stok_kodu,seri_no,"
         "sum(case gckod when 'G' then miktar else -miktar end) balance,array_to_string("
         "(array_agg(distinct belgeno) filter (where gckod='C'))[1:5],', ') documents from tblseritra where "
            + lots + " and kayit_tipi in ('A','D') group by sube_kodu,depokod,stok_kodu,seri_no")
            .toStdString()));
    QHash<QString, TLot> found;
    for (int row = 0; row < rows.RowCount(); row++)
        found[rows.Text("PLACE", row)] = {rows.Text("STOK_KODU", row), rows.Text("SERI_NO", row),
            rows.Text("DOCUMENTS", row), rows.Float("BALANCE", row)};
    return found;
}

TLotChange::TLotChange(TGnlFat& document) : document(document)
{
    if (!document.FSeriListe || StageOf(document) != Stage::Finished)
        return;
    QList<int> lines = document.FGnlKalemler.SilinenSatirlar.values();
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        lines << line->IncKeyNo << line->IncKeyNo2;
    const CachedRows brought(
        Database().run(Bind("select distinct sube_kodu,depokod,stok_kodu,seri_no from tblseritra where gckod='G' and"
                            " stra_inc=any(%1::int[])",
            ArrayCell(lines, [](int line) { return QString::number(line); }))));
    QStringList places;
    for (int row = 0; row < brought.RowCount(); row++)
        places += Sql("(%1,%2,%3,%4)", brought.Integer("SUBE_KODU", row), brought.Integer("DEPOKOD", row),
            brought.Text("STOK_KODU", row), brought.Text("SERI_NO", row));
    if (places.isEmpty())
        return;
    lots = "(sube_kodu,depokod,stok_kodu,seri_no) in (" + places.join(',') + ')';
    for (const auto& [place, lot] : Balances(lots).asKeyValueRange())
        before[place] = lot.balance;
}

void TLotChange::Tell(bool typed) const
{
    if (lots.isEmpty())
        return;
    const int decimals = document.NDSVal[ndstMiktar];
    QStringList told;
    for (const auto& [place, lot] : Balances(lots).asKeyValueRange())
        if (const double missing = RoundToDecimals(-lot.balance, decimals);
            missing > 0 && RoundToDecimals(before[place] - lot.balance, decimals) > 0)
            told += Msg(24061, "%3 more of lot %1 (%2) have left than came")
                        .arg(lot.number, lot.stock, FormatAmount(missing), lot.documents);
    if (told.isEmpty())
        return;
    if (typed)
        Database().atEnd([text = told.join('\n')](bool committed) {
            if (committed)
                ShowMessageDialog(text, mkNotice);
        });
    else if (document.FHata)
        for (const QString& text : told)
            document.FHata->Ekle(false, 24061, 0, THataTip::htBilgi, text);
}
