#include "module/edoc/engine/answers/answer_reports.h"
#include <set>

static constexpr char kAll[] = "-1", kAwaiting[] = "";

static TReportQuery AnswersQuery(
    const TPreQuery& data, const char* view, const TYanitBazliFaturaParam& options, const char* awaitingChoice)
{
    TReportQuery query(data, QString("SELECT * FROM ") + view, view);
    query.Between("GIB_FATIRS_NO", options.ResmiBelgeNo1, options.ResmiBelgeNo2);
    if (options.Tarih1.isValid())
        query.Where(Sql("FATURA_TARIH >= %1", options.Tarih1));
    if (options.Tarih2.isValid())
        query.Where(Sql("FATURA_TARIH < %1", options.Tarih2.addDays(1)));
    for (const auto& [column, part] :
        {std::pair{"YANITID", options.YanitId}, {"FATURA_ID", options.FaturaId}, {"FATURA_ZARFID", options.ZarfId}})
        if (!part.isEmpty())
            query.Where(Sql("%1 LIKE %2", SqlPiece{column}, '%' + part + '%'));
    if (options.Tipi != kAll)
        query.Where(Sql("FTIRSIP = %1", options.Tipi));
    if (options.Durumu != kAll)
        query.Where(Sql("DURUM = %1", options.Durumu == awaitingChoice ? QString(kAwaiting) : options.Durumu));
    if (options.SadeceBasariliZarflar)
        query.Where("YANIT_ZARF_DURUMU <> 1300 OR YANIT_ZARF_DURUMU IS NULL");
    return query;
}

TReportQuery InvoiceAnswersQuery(const TPreQuery& data, const TYanitBazliFaturaParam& options)
{
    return AnswersQuery(data, "YANITBAZLIFAT_RAP", options, "3");
}

TReportQuery WaybillAnswersQuery(const TPreQuery& data, const TYanitBazliIrsaliyeParam& options)
{
    TReportQuery query = AnswersQuery(data, "YANITBAZLIIRS_RAP", options, "4");
    if (options.Tipi == "8")
        query.Where(options.AmbarCikis ? "YEDEK = 'X'" : "YEDEK <> 'X'");
    return query;
}

QString YanitZarfDurumText(int status, const QString& remark)
{
    static const std::set<int> sendAgain{1161, 1170, 1175, 1176, 1180, 1182, 1183, 1190, 1195, 1215},
        answerAgain{1150, 1160, 1162, 1171, 1172, 1177, 1181, 1230}, wait{1200, 1220};
    const QString advice = (status >= 1100 && status <= 1149) || sendAgain.contains(status)
        ? "Yanıt için Zarf tekrar gönder işlemi yapılmalıdır"
        : answerAgain.contains(status) ? "Yanıt için zarf sil işlemi yapılıp tekrar yanıt gönderilmelidir"
        : status == 1163 ? "Yanıt zarfı daha önceden gönderildiği için herhangi bir işlem yapılmamalıdır"
        : wait.contains(status)
        ? "Yanıt zarfı ile ilgili süreç GİB tarafında devam ettiği için herhangi bir işlem yapılmamalıdır"
        : remark;
    return QString::number(status) + " - " + advice;
}
