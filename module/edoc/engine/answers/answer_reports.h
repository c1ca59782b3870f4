// The reports of answers: what they list, and what their user should do about an answer that did not arrive.
#pragma once
#include "module/reports/engine/report_query.h"

struct TYanitBazliFaturaParam {
    QString ResmiBelgeNo1{}, ResmiBelgeNo2{};
    QDateTime Tarih1{}, Tarih2{};
    QString ZarfId{}, FaturaId{}, YanitId{};  // parts of them
    QString Tipi{}, Durumu{};                 // FTIRSIP, and DURUM of the view; "-1": all
    bool YaniIdGoster = false;
    bool SadeceBasariliZarflar = false;  // only answers whose envelope has not arrived, whatever the name says
};
TReportQuery InvoiceAnswersQuery(const TPreQuery& data, const TYanitBazliFaturaParam& options);

struct TYanitBazliIrsaliyeParam : TYanitBazliFaturaParam {
    bool AmbarCikis = false;  // of kind 8: warehouse issue slips, else depot transfers
    bool MiktarGoster = false;
};
TReportQuery WaybillAnswersQuery(const TPreQuery& data, const TYanitBazliIrsaliyeParam& options);

QString YanitZarfDurumText(int status, const QString& remark);
