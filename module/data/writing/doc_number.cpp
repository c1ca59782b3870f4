#include "module/data/writing/doc_number.h"
#include "module/core/session/session.h"
#include "module/data/writing/live_connections.h"
#include "platform/base/errors.h"
#include "platform/database/app_lock.h"
#include "platform/database/errors.h"

QString GetNumberPrefix(const QString& number)
{
    const auto digit = std::find_if(number.begin(), number.end(), [](QChar c) { return c.isDigit(); });
    return number.left(digit - number.begin());
}

QString NextNumber(const QString& number)
{
    QString next = number;
    for (qsizetype i = next.size() - 1; i >= 0 && next[i].isDigit(); i--) {
        if (next[i] != '9') {
            next[i] = QChar(next[i].unicode() + 1);
            return next;
        }
        next[i] = '0';
    }
    RaiseWarning(number + ": belge numarası serisinin sonuna gelindi. Yeni bir seri başlatın.");
}

TDocNumberController::TDocNumberController(const QString& number, const QString& functionId)
    : Number(number), FunctionId(functionId)
{}

TDocNumberController::~TDocNumberController()
{
    try {
        Release();
    } catch (const std::exception&) {
    }
}

QString TDocNumberController::Series() const
{
    return RestrictToPrefix() ? (FunctionId + ' ' + GetNumberPrefix(Number)).trimmed() : FunctionId;
}

// Asked on the thread's connection: its own documents count before their commit.
bool TDocNumberController::IsNumberUsed(const QString& number)
{
    const db::Bound question = UsedQuestion(number);
    return NeededSession().Connection().run(question.sql, question.values)->rows() > 0;
}

void TDocNumberController::RaiseAbove(const QString& taken)
{
    if (GetNumberPrefix(taken) == GetNumberPrefix(Number)
        && (taken.size() != Number.size() ? taken.size() > Number.size() : taken >= Number))
        Number = NextNumber(taken);
}

QString TDocNumberController::GetUniqueNumber()
{
    if (TKorvanBaseDbConnection& connection = NeededSession().Connection(); connection.kind() == dtPostgreSQL)
        TakeByLock(connection);
    else {
        TakeByRow();
        Answers = connection.runMany(std::exchange(Also, {}));
    }
    return Number;
}

// ---- PostgreSQL: a lock that ends with the transaction

// Each number of a transaction takes a place in the server's table of locks. A run that has this many tries to take the
// whole series instead; the others share it, and wait for such a run.
constexpr int kManyNumbers = 500;
static thread_local int numbersOfTransaction = 0;

// Whoever had the lock before has committed what the question sees after it. Both travel together.
void TDocNumberController::TakeByLock(TKorvanBaseDbConnection& connection)
{
    static const std::string kTake =
        "select case when $3::boolean and pg_try_advisory_xact_lock(hashtextextended($1,0)) then true"
        " when pg_try_advisory_xact_lock_shared(hashtextextended($1,0))"
        " then pg_try_advisory_xact_lock(hashtextextended($2,0)) end";
    if (!connection.inTransaction())
        throw std::logic_error("a document number is taken outside the transaction that uses it");
    if (!numbersOfTransaction++)
        connection.atEnd([](bool) { numbersOfTransaction = 0; });
    const std::string series = NeededSession().Login().company + '\n' + Series().toStdString();
    const std::vector<db::Bound> also = std::exchange(Also, {});
    for (bool counted = false;;) {
        const QString asked = Number;
        std::vector<db::Bound> questions{
            {kTake, {series, series + '\n' + asked.toStdString(), numbersOfTransaction > kManyNumbers ? "t" : "f"}},
            UsedQuestion(asked)};
        questions.insert(questions.end(), also.begin(), also.end());
        auto answers = connection.runMany(questions);
        const auto taken = answers[0]->text(0, 0);
        if (!taken) {
            connection.run("select pg_advisory_xact_lock_shared(hashtextextended($1,0))", {series});
            continue;
        }
        const bool used = answers[1]->rows();
        if (taken == "t" && !used) {
            answers.erase(answers.begin(), answers.begin() + 2);
            Answers = std::move(answers);
            return;
        }
        if (used && !std::exchange(counted, true))
            RaiseAbove(GetLastNumber());
        if (Number == asked)
            Number = NextNumber(asked);
    }
}

// ---- Other databases: a row that everybody sees

// A document is committed before its reservation goes, so whoever reads the reservations first misses none of them.
// They stand on a connection of their own: there they are seen at once, while the document's transaction is still open.
static std::shared_ptr<TKorvanBaseDbConnection> NumberConnection(const db::Login& own)
{
    db::Login login = own;
    login.key = "TBLDOCNUMBER";
    return ConnectionFor(login);
}

void TDocNumberController::Release()
{
    if (reserved.isEmpty() || !CurrentSession())
        return;
    const TBasisClass& session = *CurrentSession();
    session.Connection().atEnd([login = session.Login(), number = std::exchange(reserved, {}).toStdString(),
                                   key = reservedFor.toStdString()](bool) {
        try {
            const auto numbers = NumberConnection(login);
            numbers->run(std::string("DELETE FROM TBLDOCNUMBER WHERE IPSNO=") + kThisConnection.For(numbers->kind())
                    + " AND FONKSIYON=$1 AND NUMARA=$2",
                {key, number});
        } catch (
            const std::exception&) {  // what was written stands; the reservation goes after the end of this connection
        }
    });
}

void TDocNumberController::TakeByRow()
{
    const auto numbers = NumberConnection(NeededSession().Login());
    const std::string me = kThisConnection.For(numbers->kind());
    const QString key = Series();
    const std::string keyText = key.toStdString();
    Release();
    // A reservation keeps others away; what was committed before it is seen after it. So the number is nobody else's.
    const auto take = [&] {
        try {
            numbers->run("INSERT INTO TBLDOCNUMBER (IPSNO,FONKSIYON,NUMARA) VALUES (" + me + ",$1,$2)",
                {keyText, Number.toStdString()});
        } catch (const EDuplicateKeyError&) {  // this very save may have it already
            if (!numbers
                     ->run("SELECT 1 FROM TBLDOCNUMBER WHERE IPSNO=" + me + " AND FONKSIYON=$1 AND NUMARA=$2",
                         {keyText, Number.toStdString()})
                     ->rows())
                return false;
        }
        reserved = Number;
        reservedFor = key;
        const bool used = IsNumberUsed(Number);
        if (used)
            Release();
        return !used;
    };
    try {
        if (!take()) {  // mostly the number is free, and nobody waits
            const db::AppLock lock(*numbers, keyText);
            do {
                numbers->run(std::string("DELETE FROM TBLDOCNUMBER WHERE IPSNO NOT IN (")
                    + kLiveConnections.For(numbers->kind()) + ")");
                const auto reservations = numbers->run(
                    "SELECT NUMARA FROM TBLDOCNUMBER WHERE FONKSIYON=$1 AND IPSNO<>" + me, {keyText});
                for (size_t i = 0; i < reservations->rows(); i++)
                    RaiseAbove(QString::fromUtf8(reservations->text(i, 0).value_or("")));
                if (IsNumberUsed(Number)) {
                    RaiseAbove(GetLastNumber());
                    while (IsNumberUsed(Number))
                        Number = NextNumber(Number);
                }
            } while (!take());
        }
    } catch (const EKorDataBaseError& error) {
        if (error.state == "42P01" && error.sql.find("TBLDOCNUMBER") != std::string::npos)
            RaiseWarning("TBLDOCNUMBER veritabanı nesnesi bulunamadı. Son set dosyaları ile ZAVuzavo uygulamasını "
                         "çalıştırmalısınız.");
        throw;
    }
}
