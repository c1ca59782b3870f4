/*
 * Sends one mail over SMTP with libcurl and tells who was refused. SmtpSending checks the
 * addresses, builds headers and MIME parts, and runs the transfer. Since curl's result code
 * doesn't name single recipients, it listens to the conversation and matches each reply to the
 * RCPT command before it. Bad addresses are refused before anything is sent; a missing sender or
 * no usable recipient raises a warning instead of giving a result.
 */
#include "suite/mail/smtp.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"
#include "platform/system/curl_transfer.h"
#include "platform/system/files.h"
#include "platform/system/registry.h"
#include <QFileInfo>
#include <QRegularExpression>

QStringList AddressesOf(const QString& list)
{
    QStringList addresses;
    for (const QString& entry : list.split(';'))
        if (!entry.trimmed().isEmpty())
            addresses += entry.trimmed();
    return addresses;
}

namespace {
// Nothing in it can end a command or a header.
bool IsPlainAddress(const QString& address)
{
    // \A and \z bind the whole text; $ would also match before a last line break.
    static const QRegularExpression plain(R"(\A[^\s\x00-\x1F<>(),;:"@\\]+@[^\s\x00-\x1F<>(),;:"@\\]+\z)");
    return address.contains(plain);
}

// A text as headers hold it (RFC 2047): on one line, in pieces that do not cut a letter.
QByteArray HeaderWords(const QString& text, const char* between = "\r\n ")
{
    QByteArrayList words;
    for (QByteArray rest = text.simplified().toUtf8(); !rest.isEmpty();) {
        // 39 bytes make 52 characters of base64 and 64 with the marks around them, within the 75
        // that RFC 2047 allows.
        qsizetype size = std::min<qsizetype>(39, rest.size());
        // A byte 10xxxxxx continues a letter, so the cut moves back to where that letter begins.
        // In a row of "ş", two bytes each, 39 becomes 38.
        while (size < rest.size() && (rest[size] & 0xC0) == 0x80)
            size--;
        words += "=?UTF-8?B?" + rest.left(size).toBase64() + "?=";
        rest.remove(0, size);
    }
    return words.join(between);
}

// Port 0 gives 465 for Tls, 587 for StartTls and 25 without encryption.
QString SmtpUrl(const TSmtpServer& server)
{
    const bool tls = server.Security == TSmtpSecurity::Tls;
    const int usual = tls ? 465 : server.Security == TSmtpSecurity::StartTls ? 587 : 25;
    return (tls ? "smtps://" : "smtp://") + server.Host + ':' + QString::number(server.Port ? server.Port : usual);
}

// Serves for one mail. Curl holds a pointer to this object for Overhear, so it must stay where it
// is until the transfer ends.
class SmtpSending {
public:
    SmtpSending(const TSmtpServer& server, const TEPosta& m)
        : mail(m),
          curl(SmtpUrl(server), "smtp,smtps", std::chrono::seconds(MachineSetting("mail/timeout", "60").toInt()))
    {
        // Demands encryption: a server without STARTTLS makes the transfer fail before name and
        // password go out.
        if (server.Security == TSmtpSecurity::StartTls)
            curl.Set(CURLOPT_USE_SSL, long(CURLUSESSL_ALL));
        if (!server.User.isEmpty()) {
            curl.SetText(CURLOPT_USERNAME, server.User);
            curl.SetText(CURLOPT_PASSWORD, server.Password);
        }
        curl.Set(CURLOPT_VERBOSE, 1L);  // the conversation goes to Overhear, and nowhere else
        curl.Set(CURLOPT_DEBUGDATA, this);
        curl.Set(CURLOPT_DEBUGFUNCTION, Overhear);
    }

    TSmtpResult Run()
    {
        // Comes first, so that a mail nobody can get fails before files are read or a connection
        // is made.
        Address();
        AddPart(mail.Body.toUtf8(), mail.HtmlSupport ? "text/html; charset=utf-8" : "text/plain; charset=utf-8");
        for (const QString& file : mail.Files.split(';', Qt::SkipEmptyParts))
            Attach(file);
        curl.Set(CURLOPT_MIMEPOST, mime.get());
        if (curl.Run() != CURLE_OK)
            result.Failure = Failure();
        return result;
    }
private:
    // Fills the envelope's list and returns the same addresses for the header, folded after each
    // comma. The bad ones go to Refused and into neither.
    QByteArray Recipients(const QString& list)
    {
        QByteArrayList taken;
        for (const QString& address : AddressesOf(list))
            if (IsPlainAddress(address))
                recipients.Add('<' + taken.emplace_back(address.toUtf8()) + '>');
            else
                result.Refused.emplace_back(address, Msg(26010, "This is no e-mail address."));
        return taken.join(",\r\n ");
    }

    void Address()
    {
        const QString sender = mail.KimdenMail.trimmed();
        if (!IsPlainAddress(sender))
            RaiseWarning(Msg(26011, "The sender's address is missing or wrong."));
        const QByteArray to = Recipients(mail.To), cc = Recipients(mail.CC);
        // The list is null while nothing was added. The warning takes the result with it, so the
        // caller sees one failure and no refused addresses.
        if (!recipients.Get())
            RaiseWarning(Msg(26010, "This is no e-mail address."));
        headers.Add("Date: " + QDateTime::currentDateTimeUtc().toString(Qt::RFC2822Date).toLatin1());
        headers.Add("Message-ID: <" + (NewGuidText() + '@' + sender.section('@', 1)).toUtf8() + '>');
        headers.Add("From: " + HeaderWords(mail.SenderName) + " <" + sender.toUtf8() + '>');
        headers.Add("To: " + to);  // an empty header is left out
        headers.Add("Cc: " + cc);
        headers.Add("Subject: " + HeaderWords(mail.Subject));
        curl.Set(CURLOPT_HTTPHEADER, headers.Get());
        curl.SetText(CURLOPT_MAIL_FROM, '<' + sender + '>');
        curl.Set(CURLOPT_MAIL_RCPT, recipients.Get());
        // One refused recipient doesn't stop the mail for the others. The transfer may then
        // succeed, and only Overhear knows of the refusal.
        curl.Set(CURLOPT_MAIL_RCPT_ALLLOWFAILS, 1L);
    }

    curl_mimepart* AddPart(const QByteArray& content, const char* type)
    {
        curl_mimepart* part = curl_mime_addpart(mime.get());
        // Curl copies the content, so callers may pass temporaries.
        curl_mime_data(part, content.constData(), size_t(content.size()));
        curl_mime_type(part, type);
        curl_mime_encoder(part, "base64");
        return part;
    }

    void Attach(const QString& file)
    {
        const QString name = QFileInfo(file).fileName();
        // A name outside printable ASCII is encoded, with a space between the pieces because a
        // line break would split the quoted file name.
        const bool plain = std::ranges::all_of(name, [](QChar c) { return c >= ' ' && c <= '~'; });
        const char* type = name.endsWith(".pdf", Qt::CaseInsensitive) ? "application/pdf" : "application/octet-stream";
        curl_mime_filename(
            AddPart(ReadWholeFile(file), type), (plain ? name.toLatin1() : HeaderWords(name, " ")).constData());
    }

    static int Overhear(CURL*, curl_infotype kind, char* data, size_t size, SmtpSending* self)
    {
        // The data has no closing zero; only size tells where it ends.
        const auto line = [&] { return QString::fromUtf8(data, qsizetype(size)).trimmed(); };
        if (kind == CURLINFO_HEADER_OUT && line().startsWith("RCPT TO:<"))
            self->asked = line().section('<', 1).section('>', 0, 0);
        else if (kind == CURLINFO_HEADER_IN)
            self->Answered(line());
        return 0;
    }

    void Answered(const QString& line)
    {
        answer = line;
        // Taking the address out of asked ties it to this one reply, so later errors aren't held
        // against it. Replies beginning with 2 accept.
        if (const QString address = std::exchange(asked, {}); !address.isEmpty() && !line.startsWith('2'))
            result.Refused.emplace_back(address, line);
    }

    QString Failure() const
    {
        if (answer.startsWith("354"))  // "go on", and then nothing
            return Msg(26012, "The server did not confirm the mail.") + " (" + curl.Reason() + ')';
        // The server's own refusal says more than curl's code. Without one, as when the connection
        // fails, curl's reason is left.
        return answer.startsWith('4') || answer.startsWith('5') ? answer : curl.Reason();
    }

    const TEPosta& mail;
    TCurlList headers, recipients;
    TCurlTransfer curl;
    // Must stand after curl, whose handle it needs, and is freed before it.
    const std::unique_ptr<curl_mime, decltype(&curl_mime_free)> mime{curl_mime_init(curl.Handle()), curl_mime_free};
    QString asked, answer;  // the recipient that waits for an answer; the server's last line
    TSmtpResult result;
};
}

TSmtpResult SendBySmtp(const TSmtpServer& server, const TEPosta& mail) { return SmtpSending(server, mail).Run(); }
