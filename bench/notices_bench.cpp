// 500 SMS against the bare posts and inserts, and a notification to 500 users.
#include "bench/bench_database.h"
#include "module/ui/notify/notification.h"
#include "module/ui/sms/sms_session.h"
#include "suite/sms/tests/sms_server.h"
#include <QTemporaryDir>
#include "module/core/session/login.h"

// Sends 500 SMS through a session to a local server and compares them with the same number of bare
// posts and inserts, then sends one notification to 500 users. Logins, connections and round trips
// are counted against limits, since their number must not grow with the messages or the users.
constexpr int kMessages = 500;

static int Holds(const char* what, size_t count, size_t limit)
{
    std::printf("%-50s %zu (limit %zu)\n", what, count, limit);
    return count > limit;
}

static void SendSms()
{
    SMSKopru session(1, 1, "BENCH");
    session.yeniMesajOturumu();
    for (int i = 1; i <= kMessages; i++)
        session.MesajEkle("Sayın müşterimiz, faturanız kesildi.", "5000000001", i, "120001", "Ayşe Yılmaz");
    session.MesajlariGonder();
}

static void SendBare(PGconn* database, THttpRequest post)
{
    const THttpConnection line;
    // The post is a copy, so it may point to this local connection, which the 500 requests share.
    post.Connection = &line;
    PQclear(PQexec(database,
        "insert into smstra (sube_kodu, masinckeyno, mesaj, telno, durum) select 0, 1, 'Sayın müşterimiz',"
        " '00905000000001', 0 from generate_series(1, 500)"));
    for (int i = 0; i < kMessages; i++) {
        SendHttp(post);
        PQclear(PQexec(database, "insert into smslog (trainckeyno, queueid, response) values (1, 1001, '{}')"));
    }
}

int main()
{
    TBenchSession bench;
    const QTemporaryDir settings;
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, bench.database.login());
    const SessionScope inForce(session.get());
    const TLoopbackHttp server(SmsServiceAnswer);
    UseSmsService(server);
    SendSms();
    // Counted before the comparison, which calls SendSms again and would add further requests.
    int missed = Holds("500 SMS: logins", size_t(SmsCalls(server).count("Login")), 1);
    missed += Holds("500 SMS: connections", size_t(server.Connections()), 1);
    // Index 1 passes over the opening request, and the bare side repeats the one after it.
    THttpRequest post = server.Requests().at(1);
    post.Url = server.Url(post.Url);
    missed += Compare(
        "500 SMS", 2, 5, [&] { SendBare(bench.plain, post); }, SendSms);

    QStringList users;
    for (int user = 1; user <= kMessages; user++)
        users += QString::number(user);
    const db::ServerCalls calls;
    SendNotification("Duyuru", "Yarın sayım var.", users.join(';'));
    // 500 users may cost four round trips, so a statement for each user would fail.
    return missed + Holds("a notification to 500 users: round trips", calls.texts.size(), 4);
}
