/*
 * Sends cargo shipments one after another to the marketplace over a single login and notes what
 * became of each. SendCargo logs in and makes a TShipment per cargo, which checks the receiver's
 * data, takes a lock, compares the database with the caller's list, fetches the open cargo record
 * and posts. The record's key ties the steps together: it goes out with the request, and the
 * answer is looked up under it. A refusal or database error of one shipment ends in its
 * TCargoResult and the log, and the loop goes on.
 */
#include "module/logistics/engine/marketplace/cargo_sending.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/ui/controls/background_worker.h"
#include "platform/database/app_lock.h"
#include "platform/database/errors.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace marketplace {

bool IsTrueInReply(const QJsonValue& flag)
{
    return flag.toBool() || flag.toDouble() != 0 || flag.toString().compare("true", Qt::CaseInsensitive) == 0;
}

// ---- The cargo record

// Transfers between depots may go to no account.
static SqlPiece RecordsOf(const TCargo& cargo)
{
    // Coalesce lets an empty CustomerCode match a stored null, which a plain comparison would
    // never find.
    return {Sql("SUBE_KODU = %1 And FTIRSIP = %2 And FATIRS_NO = %3 And Coalesce(CARI_KODU, '') = %4",
        NeededSession().Branch(), CargoKindCode(cargo.DocType), cargo.DocNo, cargo.CustomerCode)};
}

// The condition doubles as the lock's name, so two sessions meet at one lock when they mean the
// same records. The prefix separates the two locks, since SendAlone already holds its own when
// EnsureCargoRecord takes the other.
static std::string LockName(const char* of, const TCargo& cargo) { return of + RecordsOf(cargo).text.toStdString(); }

void EnsureCargoRecord(TCargo& cargo)
{
    // Held from the search to the insert: otherwise two callers could both find no open record and
    // each make one, giving one shipment two keys.
    const db::AppLock oneRecord(Database(), LockName("cargo record ", cargo));
    TXQuery row;
    row.TableName = "TBLPAZARYERIKARGODURUM";
    row.MasterFields.SetText("INCKEYNO");
    row.GetLastRecordId = true;
    row.SequenceName = "PAZARYERIKARGODURUM_SEQ";
    row.AfterInsertOpr = aiLast;
    if (row.RecSQL(Sql("Select INCKEYNO, SUBE_KODU, FTIRSIP, FATIRS_NO, YEDEK, CARI_KODU From TBLPAZARYERIKARGODURUM"
                       " Where %1 And KARGOTAKIPNO Is Null",
            RecordsOf(cargo))))
        cargo.InckeyNo = row.FieldByName("INCKEYNO").AsInteger();
    else {
        row.Insert();
        row.FieldByName("SUBE_KODU").Set(NeededSession().Branch());
        row.FieldByName("FTIRSIP").Set(QString(CargoKindCode(cargo.DocType)));
        row.FieldByName("FATIRS_NO").Set(cargo.DocNo);
        row.FieldByName("YEDEK").Set(cargo.DATType);
        row.FieldByName("CARI_KODU").Set(cargo.CustomerCode);
        row.Post();
        cargo.InckeyNo = row.LastRecordId;
    }
    // The record's number, filled with zeros on the left to twelve places: 4711 becomes
    // 000000004711. A record found again therefore gives the same key.
    cargo.CargoKey = PadLeftChar(QString::number(cargo.InckeyNo), 12, '0');
}

// ---- Login

// The account is read anew: it is stored by another process, from the command line.
QString LogInForBranch(TPayerService& service, const QString& branch)
{
    const CachedRows account(Database().run(
        Sql("Select KULLANICI_ADI, SIFRE From TBLPAZARYERIPARAM Where SUBE_KODU = %1", branch.toInt()).toStdString()));
    if (account.Text("KULLANICI_ADI").isEmpty())
        return Msg(37502, "No account at the marketplace is stored for branch %1.").arg(branch);
    const QJsonValue reply = service.Login(account.Text("KULLANICI_ADI"), account.Text("SIFRE"));
    if (service.IsSuccessful())
        return {};
    // The service keeps the members of a JSON error answer, so the OAuth code can be read although
    // the request failed.
    if (reply["error"].toString() == "invalid_grant")
        return Msg(22, 1988, "The marketplace does not know this user name and password.");
    // Without a description, status stands in, which the service fills with the exception's text.
    const QString reason = JsonAsText(reply["error_description"]);
    return Msg(22, 1989, "The login at the marketplace failed:") + ' '
        + (reason.isEmpty() ? JsonAsText(reply["status"]) : reason);
}

// ---- Sending

namespace {
// One shipment's way through checks, request and storing. It is made for a single Send and refers
// to service, firm and cargo, which must outlive it.
class TShipment {
public:
    TShipment(TPayerService& service, const TCargoBranch& firm, TCargo& cargo)
        : service(service), log(service.Log()), firm(firm), cargo(cargo)
    {}

    TCargoResult Send()
    {
        cargo.CargoProvider = firm.Provider;
        log.InfoLog("Kargo gönderim işlemi", cargo.DocNo + " belgesine ait kargo gönderiliyor.");
        result = {.CargoProvider = firm.Provider, .CargoKey = cargo.CargoKey, .Cargo = &cargo};
        if (const QString missing = Missing(); !missing.isEmpty())
            Fail(missing, "Kargo gönderimi yapılamadı");
        else
            try {
                // The service turns failures of the request into a value, and Read catches those
                // of Store. So a database error that arrives below comes from the lock, the count,
                // the document check or the cargo record.
                SendAlone();
            } catch (const EKorDataBaseError& error) {  // before it went out: the others still can
                Fail(QString::fromUtf8(error.what()));
            }
        return result;
    }
private:
    QString Missing() const
    {
        // The first fault in this order is the one reported. The package list is tested for null
        // before empty() is called on it.
        const std::pair<bool, QString> faults[] = {{firm.Provider.isEmpty(), Msg(5624, "Choose a cargo firm.")},
            {cargo.CustomerName.isEmpty(), Msg(5625, "The receiver has no name.")},
            {cargo.TaxTCKNID.isEmpty(), Msg(5626, "The receiver has neither a tax number nor")},
            {cargo.Address.isEmpty(), Msg(5627, "The receiver has no address.")},
            {cargo.PostalCode.isEmpty(), Msg(5628, "The receiver has no postcode.")},
            {cargo.Distcrict.isEmpty(), Msg(5629, "The receiver has no district.")},
            {cargo.City.isEmpty(), Msg(5630, "The receiver has no city.")},
            {cargo.Country.isEmpty(), Msg(5631, "The receiver has no country code.")},
            {cargo.PhoneNumber.isEmpty(), Msg(5632, "The receiver has no telephone number.")},
            {cargo.EMail.isEmpty(), Msg(5633, "The receiver has no e-mail address.")},
            {!cargo.PackageInfoList || cargo.PackageInfoList->empty(), Msg(5634, "Enter the packages")}};
        for (const auto& [found, text] : faults)
            if (found)
                return text;
        return {};
    }

    // Two users may have the same document in their lists: it goes out for the first one.
    void SendAlone()
    {
        // Tries the lock instead of waiting, so the second user is answered at once. It is held
        // until this method returns, so the tracking number is stored before the next sender
        // counts.
        const db::AppLock alone(Database(), LockName("cargo sending ", cargo), std::try_to_lock);
        if (!alone.Held())
            return Fail(Msg(37508, "Somebody else is sending this document."));
        // CargoCount is the number of shipments the caller's list knew of. If it says 1 and two
        // records now have tracking numbers, the document went out meanwhile and this try ends.
        const CachedRows sent(Database().run(Sql("Select Count(*) SHIPMENTS From TBLPAZARYERIKARGODURUM Where %1"
                                                 " And KARGOTAKIPNO Is Not Null",
            RecordsOf(cargo))
                                                 .toStdString()));
        if (sent.Integer("SHIPMENTS") != cargo.CargoCount)
            return Fail(Msg(37503, "Somebody else has sent this document meanwhile."));
        if (!DocumentIsThere())
            return Fail(Msg(37504, "The document is no longer there."));
        // Comes after the checks, so a try that they end does not leave a new record behind.
        EnsureCargoRecord(cargo);
        const QJsonValue reply = service.PostCargo(cargo);
        if (service.IsSuccessful())
            return Read(reply);
        Fail((service.OutcomeUnknown() ? Msg(37505, "It is not known whether the marketplace") + '\n' : QString())
            + Whole(reply));
    }

    bool DocumentIsThere() const
    {
        // AltFatKod gives the letter used in the document table, which can differ from the one in
        // cargo records. Is Distinct From also lets a null UPDATE_KODU pass, which a plain <>
        // would drop.
        return TXQuery().RecSQL(Sql("Select 1 From TBLFATUIRS Where SUBE_KODU In (%1, -1) And FTIRSIP = %2"
                                    " And UPDATE_KODU Is Distinct From 'Y'"
                                    " And FATIRS_NO = %3 And %4 In (CARI_KODU, CARI_KOD2)",
            NeededSession().Branch(), AltFatKod[cargo.DocType], cargo.DocNo, cargo.CustomerCode));
    }

    static QString Whole(const QJsonValue& reply)
    {
        const QJsonDocument document =
            reply.isArray() ? QJsonDocument(reply.toArray()) : QJsonDocument(reply.toObject());
        return QString::fromUtf8(document.toJson()).trimmed();
    }

    void Read(const QJsonValue& reply)
    {
        // The answer has a member named by the cargo key. If it is absent, the value is undefined,
        // its success is not true, and the user gets the whole reply as the reason.
        const QJsonValue answer = reply[cargo.CargoKey];
        const QString refusal = JsonAsText(answer["errorDescription"]), tracking = JsonAsText(answer["trackingNumber"]);
        if (!IsTrueInReply(answer["success"]) || !refusal.isEmpty() || tracking.isEmpty())
            return Fail(refusal.isEmpty() ? Whole(reply) : refusal);
        // Set before Store, because the marketplace has the shipment whatever the database does
        // next.
        result.IsSuccessful = true;
        try {
            Store(tracking);
        } catch (const std::exception& error) {
            result.StatusMessage = Msg(37506, "The marketplace has taken the shipment").arg(tracking) + '\n'
                + QString::fromUtf8(error.what());
            return log.ErrorLog("Kargo gönderim işlemi", cargo.DocNo + ": " + result.StatusMessage);
        }
        log.InfoLog("Kargo gönderim işlemi", cargo.DocNo + " belgesine ait kargo gönderim işlemi başarılı.");
    }

    void Store(const QString& tracking)
    {
        TKorvanBaseDbConnection& database = Database();
        db::Transaction all(database);
        const auto changed = database.run(
            Sql("Update TBLPAZARYERIKARGODURUM Set KARGOTAKIPNO = %1, KARGOSAGLAYICIID = %2, SONDURUM = %3"
                " Where INCKEYNO = %4",
                tracking, firm.InckeyNo, Msg(-7342, "Handed to the cargo firm"), cargo.InckeyNo)
                .toStdString());
        // An update that finds no row is no database error, so a record deleted since
        // EnsureCargoRecord shows only in this count.
        if (changed->affected() != 1)
            RaiseWarning(Msg(37507, "Its cargo record is gone."));
        const auto text = [](const QString& value) {
            return value.isEmpty() ? db::Cell() : db::Cell(value.toStdString());
        };
        const db::Cell now = QDateTime::currentDateTime().toString(Qt::ISODate).toStdString(),
                       user = text(NeededSession().State().KorvanUserName);
        std::vector<std::vector<db::Cell>> rows;
        // The values stand in the order of the column names below, so both lists must be changed
        // together.
        for (const auto& package : *cargo.PackageInfoList)
            rows.push_back({std::to_string(cargo.InckeyNo), std::to_string(package->PackageNo),
                FloatToSQLStr(package->Deci).toStdString(), FloatToSQLStr(package->Weight).toStdString(),
                text(package->ProductID), text(package->Barcode), text(package->Description), now, user});
        static const std::string columns[] = {
            "kargoid", "paketno", "desi", "agirlik", "urunkodu", "barkod", "aciklama", "kayittarihi", "kayityapankul"};
        database.insertMany("tblpazaryerikargopaket", columns, rows);
        all.commit();
        // Only after the commit, so a failed insert leaves the packages in the list. The emptied
        // list makes Missing refuse another sending until packages are entered again.
        cargo.PackageInfoList->clear();
    }

    void Fail(const QString& reason, const char* subject = "Kargo gönderim işlemi")
    {
        result.StatusMessage = reason;
        log.ErrorLog(subject, cargo.DocNo + " belgesine ait kargo gönderilemedi. Hata detayı: " + reason);
    }

    TPayerService& service;
    const TMarketPlaceLog& log;
    const TCargoBranch& firm;
    TCargo& cargo;
    TCargoResult result;
};
}

QString SendCargo(const TCargoSending& sending, std::vector<TCargoResult>& results)
{
    TPayerService service;
    if (const QString refused = LogInForBranch(service, sending.Firm.BranchCode); !refused.isEmpty())
        return refused;
    sending.LoggedIn();
    // Cancelling is looked at between shipments, so one that has begun is finished. Cancelled
    // during the third of five, the loop has added three results.
    for (size_t i = 0; i < sending.Shipments.size() && !TKorBackgroundWorker::JobOfThreadCancelled(); i++) {
        sending.Begins(i);
        results.push_back(TShipment(service, sending.Firm, *sending.Shipments[i]).Send());
        sending.Done();
    }
    return {};
}
}
