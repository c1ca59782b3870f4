// Several users on one database, with real commits: document numbers, a row that two of them change, and a table too
// large to read at once.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/writing/doc_number.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include <thread>

struct TUser {  // a user at a machine of his own: one a thread
    explicit TUser(const db::TestDatabase& database)
        : session({.KorvanUserName = "DENEME"}, std::make_shared<TG_VClass>(), {}, database.login())
    {}
    TBasisClass session;
    SessionScope inForce{&session};
};

struct TNumber : TDocNumberController {
    explicit TNumber(const QString& first) : TDocNumberController(first, "FATURA") {}
    bool IsNumberUsed(const QString& number) override
    {
        return q.RecSQL("select 1 from fatuirs where ftirsip='1' and fatirs_no='" + number + "'");
    }
    QString GetLastNumber() override
    {
        q.RecSQL("select max(fatirs_no) from fatuirs where ftirsip='1' and fatirs_no like 'N%'");
        return q.Fields(0).AsString();
    }
    TXQuery q;
};

static void SaveDocuments(const db::TestDatabase& database, int count, bool together)
{
    const TUser user(database);
    TXQuery q;
    std::vector<std::unique_ptr<TNumber>> numbers;
    std::optional<db::Transaction> all;
    if (together)
        all.emplace(q.DataBase());
    for (int i = 0; i < count; i++) {
        std::optional<db::Transaction> one;
        if (!together)
            one.emplace(q.DataBase());
        TNumber number("N00000000000001");
        q.Execute("insert into fatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu) values (0,'1','"
            + number.GetUniqueNumber() + "','X')");
        if (one)
            one->commit();
    }
    if (all)
        all->commit();
}

static void Numbers(const db::TestDatabase& database)
{
    std::vector<std::thread> users;
    for (const auto& [count, together] : {std::pair(300, false), {300, false}, {10, true}})
        users.emplace_back(SaveDocuments, std::ref(database), count, together);
    for (std::thread& user : users)
        user.join();
    const TUser user(database);
    TXQuery q;
    q.RecSQL("select count(*), count(distinct fatirs_no) from fatuirs where fatirs_no like 'N%'");
    CHECK(q.Fields(0).AsInteger() == 610 && q.Fields(1).AsInteger() == 610);
    CHECK(!q.RecSQL("select 1 from tbldocnumber"));  // no reservation outlives its document
    TNumber next("N00000000000001");
    CHECK(next.GetUniqueNumber() > "N00000000000610");
    CHECK(GetNumberPrefix("AB012") == "AB" && GetNumberPrefix("7A") == "" && NextNumber("A0199") == "A0200");
    CHECK_RAISES(EKorvanWarning, NextNumber("A99"));
}

static void OpenCustomer(TXQuery& q, const char* code)
{
    q.TableName = "CASABIT";
    q.MasterFields.Add("CARI_KOD");
    q.RightChecking = q.DeleteWarning = false;
    q.AfterUpdateOpr = auNone;
    q.RecSQL("select * from casabit");
    CHECK(q.FindKey({code}));
}

static void SameCustomer(const db::TestDatabase& database)
{
    const TUser user(database);
    TXQuery mine;
    mine.Execute("insert into tblcasabit (sube_kodu,cari_kod,cari_isim,cari_il) values (0,'ORTAK','Eski','Ankara')");
    OpenCustomer(mine, "ORTAK");
    std::thread([&] {
        const TUser other(database);
        TXQuery theirs;
        OpenCustomer(theirs, "ORTAK");
        theirs.FieldByName("CARI_ISIM").Set("Onların");
        theirs.Post();
    }).join();
    mine.FieldByName("CARI_ISIM").Set("Benim");
    CHECK_RAISES(EKorDataBaseError, mine.Post());  // else the last one would win, and nobody would know
    CHECK(mine.LastErr.ErrMes.contains("başka bir kullanıcı") && mine.State() == dsEdit);
    mine.Cancel();
    mine.FieldByName("CARI_IL").Set("İzmir");  // another field of the same row disturbs nobody
    mine.Post();
    mine.ReFresh();
    CHECK(mine.FieldByName("CARI_ISIM").AsString() == "Onların" && mine.FieldByName("CARI_IL").AsString() == "İzmir");
    std::thread([&] {
        const TUser other(database);
        TXQuery theirs;
        OpenCustomer(theirs, "ORTAK");
        theirs.Delete();
    }).join();
    CHECK_RAISES(EKorDataBaseError, mine.Delete());
}

static void LargeTable(const db::TestDatabase& database)
{
    const TUser user(database);
    TXQuery q;
    q.Execute("insert into tblcasabit (sube_kodu,cari_kod,cari_isim) select 0,'K'||lpad(g::text,8,'0'),'Müşteri' from "
              "generate_series(1,300000) g");
    q.Execute("analyze tblcasabit");
    const auto start = std::chrono::steady_clock::now();
    OpenCustomer(q, "K00250000");
    q.Next();
    CHECK(q.FieldByName("CARI_KOD").AsString() == "K00250001");
    q.Last();
    CHECK(q.FieldByName("CARI_KOD").AsString() == "K00300000");
    q.Prior();
    CHECK(q.FieldByName("CARI_KOD").AsString() == "K00299999");
    const double passed = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    CHECK(passed < 250 || !std::printf("%f ms\n", passed));  // 10 on a quiet machine, more than 1000 without pages
}

int main()
{
    const db::TestDatabase database;
    Numbers(database);
    SameCustomer(database);
    LargeTable(database);
    return failures;
}
