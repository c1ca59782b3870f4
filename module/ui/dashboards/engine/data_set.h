// A data set ("veri seti"): where the rows of a widget come from. A row of DWVERISETI.
#pragma once
#include "module/ui/dashboards/engine/rest_client.h"

enum TVeriKaynagi : uint8_t { vkKorvan, vkMSSQL, vkREST, vkWebPage };

struct TSQLCon {
    QString VTSunucu, UName, Passw, DBName;  // of another database; the password stays enciphered until it is used
    QString Sorgu;                           // what follows "SELECT "
};

struct TVeriSeti {
    int INCKEYNO = 0;
    QString KOD, ACK;
    TVeriKaynagi VERIKAYNAGI = vkKorvan;
    bool YetkiVar = true;  // may be read
    TSQLCon SQLConn;
    TVRClient RESTCLIENT;
    QString WebAddress;
    std::shared_ptr<const db::Result> GivenRows;  // in place of any source: a chart of what is on the screen
    TWidgetRows Dataset;

    // From the current row of a query over DWVERISETI. A secret that was entered in the clear is enciphered there.
    void Prepare(TDataSet& row);
    void Refresh(const QStringList& filter = {});  // reads the source again; only this filter counts

    static bool CustomWidgetHakKontrol(int dataSet);
    static bool CustomWidgetViewHakKontrol(int branch, int user, const QString& view);  // the view is not closed to him
    static bool CustomWidgetSerbestRaporHakKontrol();                                   // he may use the free reports
};
