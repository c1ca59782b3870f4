#include "module/edoc/engine/exchange/response_manager.h"
#include "module/core/messages/catalogue.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/rules/model/validation.h"
#include "module/invoice/document/links/edocument_records.h"

// Marks it as answered, which only one of two users can do.
static UblNode TakeDocumentToAnswer(const QString& envelopeId, const QString& uuid, const char* kind)
{
    const QByteArray xml = edoc::ReadXml(
        "update tblefatura set responsecode = 1 where uuid = $1 and zarfid = $2 and ftirsip = $3 "
        "and coalesce(responsecode, 0) = 0 returning xmlveri",
        {uuid, envelopeId, kind});
    if (!xml.isEmpty())
        return UblNode::FromXml(xml);
    if (edoc::Read(
            "select 1 from tblefatyanit where refzarfid = $1 and zarfid = $2 and yedek3 is null", {uuid, envelopeId})
            .Found())
        RaiseWarning(Msg(31386, "The document has been answered, but its answer is still a draft."));
    RaiseWarning(Msg(31353, "The document has been answered meanwhile, or it is not there any more."));
}

QString TApplicationResponseManager::PrepareAppResponse(
    const QString& ZarfID, const QString& UUID, TYanitFlag Red, const QString& KabulRedNeden)
{
    TResponseRow row{.EnvelopeId = ZarfID, .Reference = UUID, .Letter = ResponseLetter(Red)};
    edoc::Atomically([&] {
        const UblNode invoice = TakeDocumentToAnswer(ZarfID, UUID, "2");
        if (invoice.text("ProfileID") != "TICARIFATURA")
            RaiseWarning(Msg(31354, "%1 is no commercial invoice. It takes no answer.").arg(invoice.text("ID")));
        if (Red == fgRed
            && edoc::Read("select 1 from tblefatura where uuid = $1 and ftirsip = '2' and fatirs_no <> ''", {UUID})
                   .Found())
            RaiseWarning(Msg(31355, "%1 has been booked. It cannot be refused.").arg(invoice.text("ID")));
        const UblNode response = ApplicationResponseTo(invoice, Red, KabulRedNeden);
        row.Id = response.text("UUID");
        row.Status = ResponseStatusOf(row.Letter, false);
        row.Xml = ValidatedXml(response);
        InsertResponseRow(row);
    });
    return row.Id;
}

static void SettleReceiptLines(TEIrsaliyeYanitObj& answer)
{
    for (TEIrsaliyeYanitKalemObj& line : answer.FKalemList) {
        if (answer.FRed != fgParcali) {
            line.FRejectedQuantity = answer.FRed == fgRed ? line.FIrsaliyeMiktar : 0;
            line.FReceivedQuantity = line.FIrsaliyeMiktar - line.FRejectedQuantity;
            line.FShortQuantity = line.FOverSupplyQuantity = 0;
        }
        if (std::min({line.FReceivedQuantity, line.FRejectedQuantity, line.FShortQuantity, line.FOverSupplyQuantity})
            < 0)
            RaiseWarning(Msg(31356, "Line %1 has a quantity below zero.").arg(line.FSiraNo));
        line.FDurum = ReceiptLineState(line);
    }
}

static QString TakeReceiptNumber(QString number, const QString& waybillNumber)
{
    edoc::LockName("numbers of receipt advices");
    QString series = number.left(3);
    if (number.isEmpty()) {
        GetEIrsYanitSeri(series);
        if (series.isEmpty())
            RaiseWarning(Msg(4841, "There is no series for answers to e-waybills."));
        GetEIrsYanitNo(series, true, waybillNumber, number);
    }
    if (number.size() != 16)
        RaiseWarning(Msg(31357, "The number of an answer has 16 characters."));
    if (edoc::Read(
            "select 1 from tblefatyanit y join tblefatzarf z on z.zarfid = y.zarfid and z.tip = 2 and z.zarftip = 1 "
            "where y.yedek9 = $1 and y.yedek10 = 'E'",
            {number})
            .Found())
        RaiseWarning("Göndermiş Olduğunuz Yanıt Numarası Daha Önceden Kullanılmıştır! ");

    QString last;
    GetEIrsYanitNo(series, false, number, last);
    TXQuery query;
    if (number > last && !UpdateEIrsYanitNo(query, series, afAIrs, number))
        RaiseWarning(Msg(31358, "The number of the answer could not be stored."));
    return number;
}

QString TApplicationResponseManager::PrepareDespatchResponse(TEIrsaliyeYanitObj& given)
{
    if (given.FKalemList.empty())
        RaiseWarning("İrsaliye - Kalem bilgilerine ulaşılamadı.");
    TEIrsaliyeYanitObj answer = given;
    SettleReceiptLines(answer);
    if (!answer.FYanitTarih.isValid())
        answer.FYanitTarih = QDateTime::currentDateTime();

    TResponseRow row{
        .EnvelopeId = answer.FZarfID, .Reference = answer.FUUID, .Letter = ResponseLetter(answer.FRed), .Mark = "E"};
    edoc::Atomically([&] {
        const UblNode waybill = TakeDocumentToAnswer(answer.FZarfID, answer.FUUID, "4");
        row.Number = answer.FYanitNo = TakeReceiptNumber(answer.FYanitNo, waybill.text("ID"));
        const UblNode advice = ReceiptAdviceTo(waybill, answer);
        row.Id = advice.text("UUID");
        row.Status = ResponseStatusOf(row.Letter, true);
        row.Xml = ValidatedXml(advice);
        InsertResponseRow(row);
        for (TEIrsaliyeYanitKalemObj& line : answer.FKalemList)
            line.FKalemAciklama.truncate(255);
        InsertEIrsYanitKalem(row.Id, answer.FKalemList);
    });
    given = answer;
    return row.Id;
}
