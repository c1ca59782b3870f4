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

// A document is committed before its reservation goes, so whoever reads the reservations first misses none of them.
// They stand on a connection of their own: there they are seen at once, while the document's transaction is still open.
static std::shared_ptr<TKorvanBaseDbConnection> NumberConnection(const db::Login& own)
{
    db::Login login = own;
    login.key = "TBLDOCNUMBER";
    return ConnectionFor(login);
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

QString TDocNumberController::GetUniqueNumber()
{
    const auto numbers = NumberConnection(NeededSession().Login());
    const std::string me = kThisConnection.For(numbers->kind());
    const QString key = RestrictToPrefix() ? (FunctionId + ' ' + GetNumberPrefix(Number)).trimmed() : FunctionId;
    const std::string keyText = key.toStdString();
    Release();
    const auto above = [&](const QString& taken) {
        if (GetNumberPrefix(taken) == GetNumberPrefix(Number)
            && (taken.size() != Number.size() ? taken.size() > Number.size() : taken >= Number))
            Number = NextNumber(taken);
    };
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
        // on the thread's connection: its own documents count before their commit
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
                    above(QString::fromUtf8(reservations->text(i, 0).value_or("")));
                if (IsNumberUsed(Number)) {
                    above(GetLastNumber());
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
    return Number;
}
