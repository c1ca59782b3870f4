#include "module/edoc/engine/exchange/stored_envelopes.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/edoc/engine/exchange/response_documents.h"
#include "module/edoc/engine/records/texts.h"
#include "module/edoc/engine/transport/folder_transport.h"
#include "module/edoc/rules/routines/small_routines.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include <QDir>

static QByteArray UserListOf(const QString& table)
{
    return edoc::ReadXml("select string_agg(array_to_string(array[identifier, alias, translate(title, chr(10) || "
                         "chr(13), '  '), efattype, "
                         "to_char(tarih, 'YYYY-MM-DD'), coalesce(profileid, 0)::text, coalesce(aktif, 'E')], '-|@@|-', "
                         "'') || chr(10), '') from "
            + table,
        {});
}

// A new folder knows the users that we know, and any one learns of a company that has begun with e-documents since.
static void Introduce(TFolderTransport& transport)
{
    static const QString known = "KnownToEDocTransport";
    TBasisClass& session = NeededSession();
    if (!transport.HasUserLists())
        transport.WriteUserLists(UserListOf("tblefatcari"), UserListOf("tbleirscari"));
    else if (!session.GetInternalObject<bool>(known)) {
        const QString begunHere = " where tarih is null";  // the authority's own lists say a day
        transport.AddUsers(UserListOf("tblefatcari" + begunHere), UserListOf("tbleirscari" + begunHere));
    }
    session.RegisterInternalObject(known, std::make_shared<bool>(true));
}

static const TSpecialParam exchangeFolder{"EFATURA", "TASIMAKLASORU", 43917,
    "Folder through which envelopes of e-documents go and come.", TSpecialParam::Text};

std::shared_ptr<EDocTransport> OpenEDocTransport()
{
    if (const auto own = NeededSession().GetInternalObject<EDocTransport>("EDocTransport"))
        return own;
    QString folder = exchangeFolder.Value();
    if (folder.isEmpty()) {
        folder = QDir(DataFolder()).filePath("edocument_transport");
        QDir().mkpath(folder);
    }
    const auto transport = std::make_shared<TFolderTransport>(folder);
    if (QFileInfo(folder).isDir())
        Introduce(*transport);
    return transport;
}

TEnvelopeParty OwnTaxpayer(int branch)
{
    const CachedRows row = edoc::Read(
        "select coalesce(nullif(vno, ''), tcno) vno, unvan from tblsubeler where sube_kodu = $1", {branch});
    if (row.Text("vno").isEmpty())
        RaiseWarning("Vergi No veya TC Kimlik No girilmemiş");
    return {.TaxNumber = row.Text("vno").trimmed(), .Title = row.Text("unvan")};
}

QString OwnSenderAlias(int branch, bool waybills)
{
    return GetCachedParamQuery(PRM_EFAT, branch)->Text(waybills ? "IRSBIRIMETIKET" : "BIRIMETIKET").trimmed();
}

TEnvelopeParty OwnSender(int branch, bool waybills)
{
    TEnvelopeParty party = OwnTaxpayer(branch);
    party.Alias = OwnSenderAlias(branch, waybills);
    if (party.Alias.isEmpty())
        RaiseWarning(Msg(31350, "The e-invoice parameters lack the sender's alias."));
    return party;
}

int InsertEnvelope(const TEnvelopeRow& row)
{
    const TEnvelopeHeader& header = row.Header;
    const QDateTime now = QDateTime::currentDateTime();
    return edoc::Insert("tblefatzarf",
        {{"sube_kodu", row.Branch}, {"zarfid", header.Id}, {"tip", row.Box}, {"zarftip", header.Type},
            {"ftirsip", row.Box + (row.Waybills ? 2 : 0)}, {"profileid", row.Profile}, {"cari_kodu", row.Customer},
            {"durum", row.Status}, {"aciklama", row.Remark.isEmpty() ? EnvelopeStatusText(row.Status) : row.Remark},
            {"gonderenvno", header.Sender.TaxNumber}, {"gonderenetiket", header.Sender.Alias},
            {"alicivno", header.Receiver.TaxNumber}, {"alicietiket", header.Receiver.Alias}, {"xmlveri", row.Xml},
            {"tarih", now}, {"kayittarihi", now}, {"kayityapankul", edoc::UserName()}});
}

TPackedEnvelope PackEnvelope(TEnvelopeRow row, UblKind kind, const std::vector<QByteArray>& documents)
{
    row.Header.Id = NewUuid();
    row.Header.Created = QDateTime::currentDateTime();
    row.Xml = EnvelopeXml(row.Header, kind, documents);
    return {InsertEnvelope(row), row.Header.Id};
}

int PackSystemResponse(const TEnvelopeRow& answered)
{
    const TEnvelopeHeader& header = answered.Header;
    const int code = answered.Status == ecCompleted ? ecDelivered : answered.Status;
    const UblNode response = SystemResponseTo(
        header, code, answered.Remark.isEmpty() ? EnvelopeStatusText(code) : answered.Remark);
    const QByteArray xml = response.toXml();
    const int key = PackEnvelope({.Header = {.Type = etSystem, .Sender = header.Receiver, .Receiver = header.Sender},
                                     .Waybills = answered.Waybills,
                                     .Branch = answered.Branch},
        UblKind::ApplicationResponse, {xml})
                        .Key;
    InsertResponseRow({.Id = response.text("UUID"),
        .EnvelopeId = header.Id,
        .Reference = header.Id,
        .Status = code,
        .CarrierKey = key,
        .Xml = xml});
    return key;
}

int PackSystemResponse(int envelopeKey)
{
    const CachedRows row = edoc::Read(
        "select zarfid, zarftip, ftirsip, sube_kodu, durum, aciklama, tarih, gonderenvno, gonderenetiket, "
        "alicivno, alicietiket, yedek3 from tblefatzarf where inckeyno = $1 and tip = 2 and zarftip <> 3 for update",
        {envelopeKey});
    if (!row.Found())
        RaiseWarning(Msg(31351, "The envelope is not there any more."));
    if (!row.IsNull("yedek3"))
        return row.Integer("yedek3");

    const int status = row.Integer("durum");
    const int key = PackSystemResponse(
        {.Header = {.Id = row.Text("zarfid"),
             .Type = TEnvelopeType(row.Integer("zarftip")),
             .Sender = {row.Text("gonderenvno"), row.Text("gonderenetiket")},
             .Receiver = {row.Text("alicivno"), row.Text("alicietiket")},
             .Created = row.Date("tarih")},
            .Waybills = row.Integer("ftirsip") == 4,
            .Branch = row.Integer("sube_kodu"),
            .Status = status,
            .Remark = status == ecCompleted ? QString() : row.Text("aciklama")});
    edoc::Run("update tblefatzarf set yedek3 = $2 where inckeyno = $1", {envelopeKey, key});
    return key;
}

QString RefusalSentence(const QString& envelopeId, const TTransportState& state)
{
    return Msg(31384, "The envelope %1 was refused: %2 %3")
        .arg(envelopeId, EnvelopeStatusText(state.Code), state.Text)
        .trimmed();
}

bool NoteEnvelopeState(int key, const TTransportState& state)
{
    const QString text = state.Text.isEmpty() ? EnvelopeStatusText(state.Code) : state.Text;
    const QDateTime now = QDateTime::currentDateTime();
    const CachedRows envelope = edoc::Read(
        "update tblefatzarf set durum = $2, aciklama = $3, guncellemetarihi = $4 "
        "where inckeyno = $1 and durum not in ($2, 1230, 1300) returning zarfid, zarftip, ftirsip",
        {key, state.Code, text, now});
    if (!envelope.Found())
        return false;
    const bool waybills = envelope.Integer("ftirsip") == 3, failed = IsFailureStatus(state.Code);
    edoc::Log(LogKindOf(waybills), envelope.Text("zarfid") + ": " + QString::number(state.Code) + ' ' + text);

    if (envelope.Integer("zarftip") == etAnswers) {
        const QString letter = edoc::Read("select yedek1 from tblefatyanit where yedek3 = $1", {key}).Text("yedek1");
        edoc::Run("update tblefatyanit set durum = $2 where yedek3 = $1",
            {key, failed ? state.Code : ResponseStatusOf(letter, waybills)});
    } else if (envelope.Integer("zarftip") == etSystem && !failed)
        edoc::Run(
            "update tblefatzarf set durum = 1300, aciklama = $2, guncellemetarihi = $3 where tip = 2 and durum = 1200 "
            "and zarfid in (select refzarfid from tblefatyanit where yedek3 = $1)",
            {key, EnvelopeStatusText(ecCompleted), now});
    return true;
}

void KeepEnvelopeFile(int branch, const QString& id, const QByteArray& zip)
{
    const auto parameters = GetCachedParamQuery(PRM_EFAT, branch);
    if (!parameters->IsOn("ZARFSAKLA") || parameters->Text("PATH").isEmpty() || !IsUuid(id))
        return;
    const QDir folder(QString("%1/%2_%3/%4")
                          .arg(parameters->Text("PATH"), GetEDocFolderCompanyName())
                          .arg(NeededSession().Company().IsletmeKodu)
                          .arg(TodayText()));
    try {
        if (!folder.mkpath("."))
            RaiseWarning(folder.path() + " oluşturulurken hata oluştu!..");
        WriteWholeFile(folder.filePath(id + ".zip"), zip);
    } catch (const EKorvanWarning& error) {  // it is only a copy of what the tables hold
        edoc::Log(edoc::lkInvoice, error.what());
    }
}
