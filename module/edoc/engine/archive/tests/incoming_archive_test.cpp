// The provider's service, played by a server on this machine.
#include "module/core/format/dates.h"
#include "module/edoc/engine/archive/incoming_files.h"
#include "module/edoc/engine/archive/incoming_manager.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/system/files.h"
#include <QJsonArray>
#include <QJsonObject>

namespace {
struct TArchiveService {
    QStringList asked;                 // each request but signing in: its last word, the number it asks for, the page
    QHash<QString, QString> invoices;  // by number
    QHash<QString, QByteArray> documents;  // of issuers who keep them
    std::vector<QStringList> pages{{}};
    int namedPages = 0, signedIn = 0, failsAt = -1;
    bool refuses = false, forgets = false;

    THttpReply operator()(const THttpRequest& request)
    {
        const QJsonValue body = ParseJson(request.Body);
        const QString path = request.Url;
        if (path == "/api/ebelge/authenticate") {
            CHECK(body["username"] == "mali" && body["password"] == "gizli");
            CHECK(
                request.Headers.Value("client_id").size() == 36 && request.Headers.Value("client_secret").size() == 36);
            ++signedIn;
            return Reply(refuses
                    ? QJsonObject{{"authenticationStatus", "NOT_AUTHENTICATED"}, {"errorMessage", "Parola yanlış"}}
                    : QJsonObject{{"authenticationStatus", "AUTHENTICATED"}, {"token", QString::number(signedIn)}});
        }
        if (request.Headers.Value("token") != QString::number(signedIn) || std::exchange(forgets, false))
            return {401, {}, "{}"};
        if (asked.size() == failsAt)
            return {500, {}, "{}"};
        const QString word = path.section('/', -1), number = body["belgeNo"].toString();
        asked << (word + ' ' + body["aliciVkn"].toString() + number + ' ' + body["sayfaSayisi"].toString()).trimmed();
        if (word == "adimaDuzenlenen")
            return Reply({{"data", List(body)}});
        if (word == "alici")
            return Reply({{"data", Places()}});
        if (path.contains("document"))
            return Reply({{"value", QString::fromLatin1(documents.value(body["url"].toString()).toBase64())}});
        return Reply({{"data", QJsonObject{{"status", invoices.contains(number)}, {"xml", invoices.value(number)}}}});
    }

    static THttpReply Reply(const QJsonObject& reply) { return {200, {}, JsonText(reply).toUtf8()}; }

    QJsonObject List(const QJsonValue& asked) const
    {
        const int page = asked["sayfaSayisi"].toString().toInt();
        QJsonArray items;
        const bool has = asked["aliciVkn"] == PartnerTax && asked["bitisTarihi"] == Today().toString("yyyy-MM-dd");
        if (has)
            for (const QString& number : pages[std::min(size_t(page), pages.size() - 1)])
                items.append(QJsonObject{{"mukellefTckn", "  "}, {"mukellefVkn", DemoTax}, {"faturaNo", number},
                    {"duzenlemeTarihi", DateText(Today())}, {"gecerlilikTarihi", Today().toString("yyyy-MM-dd")}});
        return {{"resultListDenormalized", items}, {"totalPageCount", has ? namedPages : 0}};
    }

    QJsonObject Places() const
    {
        QJsonArray places;
        for (const QString& number : documents.keys())
            places.append(
                QJsonObject{{"belgeNo", number}, {"saticiVknTckn", DemoTax}, {"url", number}, {"urlOid", "1"}});
        return {{"status", true}, {"resultListURL", places}};
    }
};

UblNode ArchiveInvoice(int number) { return HandMadeInvoice(number, "EARSIVFATURA"); }
const TIncomingEArchiveUserInfo kUser{"mali", "gizli", PartnerTax, "10000000146"};

struct TFetching {
    explicit TFetching(TArchiveService& played) : service([&](const THttpRequest& request) { return played(request); })
    {
        WriteSetting("GELENEARSIV", "URL", service.Url(""));
        manager.emplace(kUser);
        manager->fOnReportProgress = [this](const QString& line) { told << line; };
    }
    QString Fetch(int days = 0)
    {
        told.clear();
        FetchIncomingEArchives(*manager, {.beginDate = Today().addDays(-days), .endDate = Today()});
        told.removeAll("");
        return told.join('\n');
    }
    const TLoopbackHttp service;
    std::optional<TGelenEArsivManager> manager;
    QStringList told;
};

QString StoredInvoices() { return Cells("select gib_fatirs_no, earchivesource from tblearsiv order by 1"); }
}

static void SeveralPages()
{
    const UblNode first = ArchiveInvoice(1), second = ArchiveInvoice(2), third = ArchiveInvoice(3);
    const QString numbers[] = {first.text("ID"), second.text("ID"), third.text("ID")};
    TArchiveService played;
    played.pages = {{numbers[0]}, {numbers[1], numbers[1]}, {numbers[2]}};
    played.namedPages = 3;
    played.invoices = {{numbers[0], first.toXml()}, {numbers[1], second.toXml()}};
    played.documents = {{numbers[2], "%PDF-1.7 three"}};
    TFetching fetching(played);
    QStringList told = fetching.Fetch().split('\n');
    told.sort();
    CHECK_SAME(told.join(' '), "1|#|3 2|#|3 3|#|3");
    CHECK_SAME(StoredInvoices(), QString("%1 1|%2 1|%3 2").arg(numbers[0], numbers[1], numbers[2]));
    CHECK_SAME(Cells("select distinct coalesce(cari_kodu, '-'), responsecode from tblearsiv"), "320100 -");
    CHECK_SAME(Cells("select geneltoplam, profileid from tblearsivmas order by inckeyno desc limit 1").right(2), "10");
    const int pdf = Cells("select inckeyno from tblearsiv where earchivesource = 2").toInt();
    CHECK(GetEArchiveDocument(pdf)->XMLBYTES == "%PDF-1.7 three" && GetEArchiveDocument(pdf)->XMLVERI.isEmpty());
    CHECK(played.asked.filter("adimaDuzenlenen").join('|')
        == QString("adimaDuzenlenen %1 0|adimaDuzenlenen %1 1|adimaDuzenlenen %1 2|adimaDuzenlenen 10000000146 0")
               .arg(PartnerTax));

    played.asked.clear();
    CHECK_SAME(fetching.Fetch(), "");  // what is stored is not asked for
    CHECK(played.asked.size() == 4 && played.signedIn == 1);
    CHECK(fetching.Fetch(14).isEmpty() && played.asked.filter("10000000146").size() == 4);  // a week at a time
    edoc::Run("delete from tblearsiv");
}

static void WhatGoesWrong()
{
    const UblNode invoice = ArchiveInvoice(4), other = ArchiveInvoice(5);
    const QString number = invoice.text("ID"), wrong = ArchiveInvoice(6).text("ID");
    TArchiveService played;
    TFetching fetching(played);
    played.refuses = true;
    CHECK_SAME(fetching.Fetch(), "Hata: Parola yanlış");
    played.refuses = false;

    played.pages = {{number, wrong, "YOK"}};
    played.invoices = {{number, invoice.toXml()}, {wrong, other.toXml()}};
    const QString told = fetching.Fetch();
    CHECK(told.contains("yerine") && told.contains("YOK"));
    CHECK_SAME(StoredInvoices(), number + " 1");
    CHECK(Cells("select infolog from tblefaturalog").contains("yerine"));

    edoc::Run("delete from tblearsiv");
    played.pages = {{number}};
    played.namedPages = 1'000'000;
    played.asked.clear();
    CHECK(fetching.Fetch().contains("bitmiyor") && played.asked.size() < 6);
    CHECK_SAME(StoredInvoices(), number + " 1");

    edoc::Run("delete from tblearsiv");
    played.namedPages = 0;
    played.forgets = true;
    const int signedIn = played.signedIn;
    CHECK_SAME(fetching.Fetch(), "1|#|1");
    CHECK(played.signedIn == signedIn + 1);

    edoc::Run("delete from tblearsiv");
    played.asked.clear();
    played.failsAt = 2;  // the XML
    CHECK(fetching.Fetch().contains("HTTP 500") && StoredInvoices().isEmpty());
    played.failsAt = -1;
    CheckServiceFaults([&](const THttpRequest& request) { return played(request); },
        [](const TLoopbackHttp& service, TServiceFault) {
            WriteSetting("GELENEARSIV", "URL", service.Url(""));
            QString told;
            TGelenEArsivManager manager(kUser);
            manager.fOnReportProgress = [&](const QString& line) { told += line; };
            manager.GetIncomingEarchives({.beginDate = Today(), .endDate = Today()});
            return told;
        });
    RemoveSetting("GELENEARSIV", "URL");
    CHECK(RefusalOf([] { TGelenEArsivService service(kUser); }).contains("GELENEARSIV / URL"));
}

static void FromFiles()
{
    const QTemporaryDir folder;
    const auto write = [&](const char* name, const QByteArray& text) {
        WriteWholeFile(folder.filePath(name), text);
        return folder.filePath(name);
    };
    const QStringList files{write("1.xml", ArchiveInvoice(7).toXml()), write("2.xml", "<html/>"),
        write("3.xml", HandMadeInvoice(8, "EARSIVFATURA", PartnerTax, "TRY", "1111111111").toXml())};
    QStringList problems;
    CHECK(ImportEArchiveFiles(files, problems) == 2 && problems.size() == 1 && problems[0].startsWith("2.xml: "));
    CHECK_SAME(Cells("select cari_kodu, responsecode from tblearsiv order by gib_fatirs_no"), "320100 -|- -");
    CHECK(ImportEArchiveFiles(files, problems) == 0);
}

int main()
{
    const TTwoCompanies companies;
    companies.InPartner([] {
        CHECK(!StoredIncomingUser());
        StoreIncomingUser(kUser);
        CHECK(StoredIncomingUser()->fPassword == "gizli");
        CHECK(!Cells("select malimuskulkodu, malimussifre, malimusvkn from tblearsivprm").contains("gizli"));
        SeveralPages();
        WhatGoesWrong();
        FromFiles();
    });
    return failures;
}
