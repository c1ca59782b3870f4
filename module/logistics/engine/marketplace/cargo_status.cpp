/*
 * Finds the shipments that belong to documents and refreshes their last known status from the
 * marketplace. AddWaybillsOfInvoices can first widen the list of documents, ShipmentsOf turns it
 * into the cargo records that have a tracking number, and AskForCargoStatus asks for those one by
 * one and writes each answer back to its record. The record's number, carried in TCargoInfo, links
 * the answer to its row.
 */
#include "module/logistics/engine/marketplace/cargo_status.h"
#include "module/invoice/document/kind_rules.h"
#include "module/logistics/engine/marketplace/cargo_sending.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/ui/controls/background_worker.h"
#include <QJsonDocument>
#include <QJsonObject>
#include <set>

namespace marketplace {

void AddWaybillsOfInvoices(std::vector<TShippedDocument>& documents)
{
    QHash<QString, QString> receivers;
    for (const TShippedDocument& document : documents)
        if (document.DocType == afSFat)
            receivers[document.DocNo] = document.CustomerCode;
    // Without a sales invoice there is nothing to look up, and the query would get an empty In
    // list.
    if (receivers.isEmpty())
        return;
    const CachedRows lines(Database().run(
        Sql("Select Distinct FISNO, IRSALIYE_NO From TBLSTHAR Where SUBE_KODU = %1 And STHAR_FTIRSIP = '1'"
            " And FISNO In %2 And IRSALIYE_NO Is Not Null Order By FISNO, IRSALIYE_NO",
            NeededSession().Branch(), QStringList(receivers.keys()))
            .toStdString()));
    // Each waybill takes over the receiver of its invoice: an invoice for C7 made from W1 and W2
    // adds two entries, both for C7. A waybill already in the list may come twice here;
    // ShipmentsOf drops repeats.
    for (int row = 0; row < lines.RowCount(); row++)
        documents.push_back({afSIrs, lines.Text("IRSALIYE_NO", row), receivers[lines.Text("FISNO", row)]});
}

TCargoInfoList ShipmentsOf(const std::vector<TShippedDocument>& documents)
{
    // Number, kind and receiver of one document belong together.
    std::set<std::tuple<QString, QString, QString>> wanted;
    QStringList numbers;
    for (const TShippedDocument& document : documents)
        if (wanted.insert({document.DocNo, CargoKindCode(document.DocType), document.CustomerCode}).second)
            numbers += document.DocNo;
    const CachedRows rows(Database().run(
        Sql("Select KD.INCKEYNO, KD.FTIRSIP, KD.YEDEK, KD.FATIRS_NO, KD.CARI_KODU, KD.SONDURUM, KD.KARGOTAKIPNO,"
            " KF.KARGOSUBE, KF.SUBE_KODU KARGOSUBEKODU From TBLPAZARYERIKARGODURUM KD"
            " Join TBLPAZARYERIKARGOFIRMA KF On KF.INCKEYNO = KD.KARGOSAGLAYICIID"
            " Where KD.KARGOTAKIPNO Is Not Null And KD.SUBE_KODU = %1 And KD.FATIRS_NO In %2 Order By KD.INCKEYNO",
            NeededSession().Branch(), numbers)
            .toStdString()));
    TCargoInfoList list;
    for (int row = 0; row < rows.RowCount(); row++) {
        const auto text = [&](const char* column) { return rows.Text(column, row); };
        // The query narrows by number only, so it also brings records of another kind or receiver
        // that share the number. They are sorted out here.
        if (!wanted.contains({text("FATIRS_NO"), text("FTIRSIP"), text("CARI_KODU")}))
            continue;
        // The row has matched a kind letter by now, so FTIRSIP is not empty and [0] is valid.
        // YEDEK holds the DATType stored with the record, needed because the letter is the same
        // for all sales waybills.
        const TAltFat kind = FindAltFatByCode(text("FTIRSIP")[0], FirstCharOrDefault(text("YEDEK"), ' '), true);
        list.push_back(std::make_unique<TCargoInfo>(TCargoInfo{.InckeyNo = rows.Integer("INCKEYNO", row),
            .DocType = GetAltFatCaption(kind),
            .DocNo = text("FATIRS_NO"),
            .CustomerCode = text("CARI_KODU"),
            .TrackingNumber = text("KARGOTAKIPNO"),
            .LastStatus = text("SONDURUM"),
            .Provider = text("KARGOSUBE"),
            .CargoFirmBranch = text("KARGOSUBEKODU")}));
    }
    return list;
}

static QString StatusNow(TPayerService& service, const TCargoInfo& shipment)
{
    const TMarketPlaceLog& log = service.Log();
    const QString subject = "Kargo sorgulama işlemi", number = shipment.TrackingNumber;
    log.InfoLog(subject, number + " sorgulama işlemi başladı.");
    const QJsonValue reply = service.GetCargoStatus(shipment.Provider, number);
    if (!service.IsSuccessful()) {
        log.ErrorLog(subject,
            number + " kargosunu sorgularken hata oluştu. Hata detayı: "
                + QString::fromUtf8(QJsonDocument(reply.toObject()).toJson()).trimmed());
        // The caller stores this text as the status, just like a real answer; the details are only
        // in the log.
        return "Kargoyu sorgularken hata oluştu.";
    }
    log.InfoLog(subject, number + " sorgulama başarılı.");
    // The request itself has succeeded here, but the marketplace may still report a failure in its
    // answer. Its flag decides which member holds the text.
    return JsonAsText(reply[IsTrueInReply(reply["success"]) ? "deliveryInformation" : "errorMessage"]);
}

QString AskForCargoStatus(const TCargoInfoList& rows, const std::function<void(size_t)>& begins)
{
    TPayerService service;
    QString loggedIn;
    for (size_t i = 0; i < rows.size() && !TKorBackgroundWorker::JobOfThreadCancelled(); i++) {
        const TCargoInfo& shipment = *rows[i];
        // Logs in only when the branch differs from the row before: branches 1, 1, 2, 1 need three
        // logins. Rows sorted by branch save requests, but any order works.
        if (std::exchange(loggedIn, shipment.CargoFirmBranch) != shipment.CargoFirmBranch)
            if (const QString refused = LogInForBranch(service, shipment.CargoFirmBranch); !refused.isEmpty())
                return refused;
        if (begins)
            begins(i);
        const QString status = StatusNow(service, shipment);
        if (TKorBackgroundWorker::JobOfThreadCancelled())  // he gave up waiting: nothing is known
            break;
        // Stored row by row, so answers already received are kept when a later login is refused or
        // the user cancels.
        Database().run(
            Sql("Update TBLPAZARYERIKARGODURUM Set SONDURUM = %1 Where INCKEYNO = %2", status, shipment.InckeyNo)
                .toStdString());
    }
    return {};
}
}
