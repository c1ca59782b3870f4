/*
 * Sends a document to its carrier and records the outcome. TCargoTurn holds a lock on the document
 * and refuses a second shipment. TCargoCompanyManager picks the carrier's implementation,
 * CallService runs the operation and sums up its result, and SaveCargoXMLLog writes the record.
 * Saving comes after the call, because the record takes the response and the result list from it.
 */
#include "module/logistics/engine/cargo/cargo_manager.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/ui/services/service_call.h"

// The four columns that identify a document. The lock's name is built from the same text, so what
// is locked and what is looked up are the same document.
static QString CargoDocumentIs(const TCargoSaveData& document)
{
    return Sql(" Where SUBE_KODU = %1 And FTIRSIP = %2 And FATIRS_NO = %3 And CARI_KODU = %4", NeededSession().Branch(),
        document.FFtirSip, document.FFatirsNo, document.FCariKod);
}

bool IsSentToCargo(const TCargoSaveData& document)
{
    const QString sql = "Select INCKEYNO From TBLKARGOISLEM" + CargoDocumentIs(document) + " And GONDERILDI = 'E'";
    return CachedRows(Database().run(sql.toStdString())).Found();
}

// The lock is tried, not waited for. It comes before the look at the record: otherwise two users
// could both find the document unsent and both send it. If a warning is raised, the lock member is
// destroyed with the unfinished object.
TCargoTurn::TCargoTurn(const TInitialCargoData& input)
    : lock(Database(), ("TBLKARGOISLEM" + CargoDocumentIs(input.FSaveData)).toStdString(), std::try_to_lock)
{
    if (!lock.Held())
        RaiseWarning(Msg(37410, "Somebody else is sending this document to the carrier right now."));
    // Other operations, such as cancelling, need a document that has been sent, so the check is
    // for new shipments.
    if (input.FOprType == scfCreateShipment && IsSentToCargo(input.FSaveData))
        RaiseWarning(Msg(3702, "This document has been sent to a carrier already."));
}

TCargoCompanyManager::TCargoCompanyManager(const TInitialCargoData& input)
    : FInitCargoData(input), CurrentCargoCompany(GetCargoCompany(input))
{
    // GetCargoCompany gives null for an operation the carrier does not support. Raising here means
    // that the other methods can use the pointer unchecked.
    if (!CurrentCargoCompany)
        RaiseWarning("Bu operasyon entegrasyon yapılan kargo şirketi tarafından desteklenmemektedir.");
}

QString TCargoCompanyManager::CallService()
{
    try {
        FResponseXML = CurrentCargoCompany->DoOperation();
    } catch (const EKorvanWarning& error) {
        // The error's text may repeat what was sent, so the password is taken out before the user
        // sees it.
        QString text = CargoCompanyName(FInitCargoData.FCargoCompany) + ' ' + Msg(-4268, "gave no result.") + '\n'
            + Msg(-4269, "The reason:") + '\n'
            + WithoutCargoPassword(QString::fromUtf8(error.what()), FInitCargoData.FLogin);
        // Two conditions: a request did go out, and the error leaves open what became of it. An
        // error before asking cannot have made a shipment.
        if (CurrentCargoCompany->Asked() && OutcomeIsUnknown(error))
            text += "\n\n" + Msg(37411, "It is not known whether the carrier has taken the shipment.");
        RaiseWarning(text);
    }
    // Reached after a call without an error, since the handler above ends by raising.
    BuildCheckedResult();
    return FResponseXML;
}

bool TCargoCompanyManager::IsResponseSuccessful() const
{
    const auto& items = CurrentCargoCompany->GetResultDataList();
    // An empty list is no success, though none_of would be true for it. Otherwise a single item
    // with an error code makes the whole response a failure.
    return !items.empty()
        && std::ranges::none_of(items, [](const TCargoResultItem& item) { return item.ErrorCode != 0; });
}

void TCargoCompanyManager::BuildCheckedResult()
{
    QStringList complaints;
    for (const TCargoResultItem& item : CurrentCargoCompany->GetResultDataList())
        if (item.ErrorCode)
            complaints += item.Complaint;
    // Several complaints are joined line by line, and may quote the login, hence the removal of
    // the password.
    FCheckedResultStr =
        IsResponseSuccessful() ? "Başarılı" : WithoutCargoPassword(complaints.join("\r\n"), FInitCargoData.FLogin);
}

// ---- The record

// A second shipment of the same document keeps the first record, and changes only whether it is on its way.
void TCargoCompanyManager::Record(const QString& now)
{
    const TCargoSaveData& key = FInitCargoData.FSaveData;
    const TBasisClass& session = NeededSession();
    const bool create = FInitCargoData.FOprType == scfCreateShipment;
    // "E" needs a success that is not a cancellation. A successful cancellation writes "H", after
    // which IsSentToCargo no longer finds the document and it can be sent again.
    const char* const sent = IsResponseSuccessful() && FInitCargoData.FOprType != scfCancelShipment ? "E" : "H";
    const std::string found = "Select INCKEYNO From TBLKARGOISLEM" + CargoDocumentIs(key).toStdString();
    if (CachedRows(Database().run(found)).Found()) {
        Database().run("Update TBLKARGOISLEM Set GONDERILDI = $1" + CargoDocumentIs(key).toStdString(), {sent});
        return;
    }
    const TCargoParamData* params = FInitCargoData.FRuntimeParam.get();
    // The operation is stored one higher than its enum value. For anything but a new shipment,
    // GONDERILDI and KARGOSAY stay null in a new row.
    Database().run("Insert Into TBLKARGOISLEM (ISLETME_KODU, SUBE_KODU, FTIRSIP, FATIRS_NO, CARI_KODU, INPUT_XML,"
                   " RESPONSE_XML, KARGOSIRKET, ISLEMKOD, GONDERIM_TARIHI, GONDERILDI, KARGOSAY, KAYITYAPANKUL,"
                   " KAYITTARIHI) Values ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13, $14)",
        {WholeCell(session.Company().IsletmeKodu), WholeCell(session.Branch()), TextCell(key.FFtirSip),
            TextCell(key.FFatirsNo), TextCell(key.FCariKod), TextCell(CurrentCargoCompany->SendingXML()),
            TextCell(FResponseXML), WholeCell(FInitCargoData.FCargoCompany), WholeCell(FInitCargoData.FOprType + 1),
            TextCell(now.left(10)), create ? db::Cell(sent) : db::Cell(),
            create && params ? WholeCell(params->FKargoSay) : db::Cell(), TextCell(session.State().KorvanUserName),
            TextCell(now)});
}

void TCargoCompanyManager::SaveCargoXMLLog()
{
    try {
        db::Transaction transaction(Database());
        Record(QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss"));
        transaction.commit();
    } catch (const std::exception& error) {
        // The shipment exists at the carrier even if its record could not be written. The message
        // therefore names the keys, by which the user can still find it.
        QStringList keys;
        for (const TCargoResultItem& item : CurrentCargoCompany->GetResultDataList())
            keys += item.Key;
        RaiseWarning("Kargo bilgileri kaydedilirken hata \r\n" + QString::fromUtf8(error.what()) + "\r\n\r\n"
            + Msg(37413, "The carrier has taken the shipment:") + ' ' + keys.join(", "));
    }
}
