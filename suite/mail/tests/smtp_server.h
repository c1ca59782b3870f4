// A mail server for tests. It refuses addresses that begin with "nobody".
#pragma once
#include "module/core/session/session.h"
#include "platform/system/loopback_server.h"
#include <QRegularExpression>
#include <atomic>

struct TReceivedMail {
    QStringList To;
    QString Text;

    // The body, then the attachments.
    QByteArrayList Parts() const
    {
        // The text keeps its CRLF line ends, on which this pattern rests: it steps over the
        // remaining header lines, takes the blank one and captures up to the next hyphen. Base64
        // has no hyphen, so the capture ends at the boundary line; the decoder skips the line
        // breaks inside it.
        static const QRegularExpression part("Content-Transfer-Encoding: base64\r\n(?:[^\r]+\r\n)*\r\n([^-]*)");
        QByteArrayList parts;
        for (const QRegularExpressionMatch& found : part.globalMatch(Text))
            parts += QByteArray::fromBase64(found.captured(1).toLatin1());
        return parts;
    }
};

class TTestSmtpServer {
public:
    enum TMood { Working, Silent, CutsOff };
    // Read in Serve without the guard, hence atomic.
    std::atomic<TMood> Mood = Working;

    TTestSmtpServer()  // becomes the session's server, and switches e-mail on
    {
        Database().run("update tblparam set epostavar='E', smtpsname='127.0.0.1', smtpguvenlik=2, smtpport=$1",
            {std::to_string(server.Port())});
        NeededSession().ParamDoldur();
    }
    std::vector<TReceivedMail> Take()
    {
        const std::lock_guard lock(guard);
        return std::exchange(received, {});
    }
private:
    void Serve(TLoopbackPeer& peer)
    {
        if (Mood == Silent)
            return peer.KeepSilent();
        TReceivedMail mail;
        peer.Write("220 test\r\n");
        // A blank line would still arrive as CRLF, so an empty string means that nothing more
        // came.
        for (QString line; !(line = peer.ReadLine()).isEmpty() && !line.startsWith("QUIT");) {
            const bool refused = line.startsWith("RCPT TO:<nobody");
            // "RCPT TO:<a@b>" gives "a@b>" after the first cut and "a@b" after the second.
            if (line.startsWith("RCPT") && !refused)
                mail.To += line.section('<', 1).section('>', 0, 0);
            if (line.startsWith("DATA")) {
                peer.Write("354 go on\r\n");
                while (!(line = peer.ReadLine()).isEmpty() && line != ".\r\n")
                    mail.Text += line;
                const std::lock_guard lock(guard);
                // Stored before the 250 goes out, so a client that saw success finds its mail in
                // Take. With CutsOff the mail is kept although no answer follows.
                received.push_back(mail);
                if (Mood == CutsOff)
                    return;
            }
            peer.Write(refused ? "550 no such user\r\n" : "250 ok\r\n");
        }
        peer.Write("221 bye\r\n");
    }
    std::mutex guard;
    std::vector<TReceivedMail> received;
    // Declared last: it starts after the guard and the list that Serve uses, and ends before them.
    TLoopbackServer server{[this](TLoopbackPeer& peer) { Serve(peer); }};
};
