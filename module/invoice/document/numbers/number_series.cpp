#include "module/invoice/document/numbers/number_series.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/system/error_log.h"
#include "platform/ui/controls/edit.h"

static bool IsSeries(QChar letter, bool inUse) { return inUse && letter >= 'A' && letter <= 'Z'; }

// The row of a series. Issue slips are numbered apart from the transfers that share their letter.
static std::string RowOf(TXQuery& q, QChar Seri, bool SeriVar, TAltFat AltFat)
{
    return "where " + q.WhereXValue().toStdString() + " and tip='" + AltFatKod[AltFat] + "' and alttip "
        + (AltFat == afAmbarC ? "='X'" : "is null") + " and seri "
        + (IsSeries(Seri, SeriVar) ? "='" + std::string(1, char(Seri.toLatin1())) + "'" : "is null");
}

// One that somebody typed, such as 12-A or a supplier's 123B, has no successor: no series goes on from it.
static bool CountsOn(const TGnlFatNo& number)
{
    return !number.isEmpty() && number.back() >= '0' && number.back() <= '9';
}

void GetLastFaturaNo(TXQuery& q, QChar Seri, bool SeriVar, TGnlFatNo& No, bool Artir, TAltFat AltFat)
{
    No = (Seri.isNull() ? QChar(' ') : Seri) + QString(14, '0');
    if (const auto last = q.DataBase().run(
            "select numara from tblfatuno " + RowOf(q, Seri, SeriVar, AltFat) + " and numara ~ '[0-9]$'");
        last->rows())
        No = QString::fromUtf8(last->text(0, 0).value_or(""));
    if (No.startsWith(' '))
        No[0] = '0';
    if (Artir)
        No = IncBelgeNo15(No);
}

TGnlFatNo NextFaturaNo(TAltFat AltFat, QChar Seri)
{
    TXQuery q;
    TGnlFatNo next;
    const bool lettered = IsSeries(Seri, true);
    GetLastFaturaNo(q, lettered ? Seri : QChar('0'), lettered, next, true, AltFat);
    return next;
}

// With onlyForward a later number of the same series and length stays.
static void Write(TXQuery& q, QChar Seri, bool SeriVar, const TGnlFatNo& No, TAltFat AltFat, bool onlyForward)
{
    const std::string sameSeries = (No.left(1) + QString(std::max<qsizetype>(No.size() - 1, 0), '_')).toStdString();
    const std::string number = onlyForward ? "case when numara>=$1 and numara like $2 then numara else $1 end" : "$1";
    db::Bound update{
        "update tblfatuno set numara=" + number + ' ' + RowOf(q, Seri, SeriVar, AltFat), {No.toStdString()}};
    if (onlyForward)
        update.values.push_back(sameSeries);
    TKorvanBaseDbConnection& database = q.DataBase();
    if (database.run(update)->affected())
        return;
    const auto given = [](bool is, QChar letter) {
        return is ? db::Cell(std::string(1, char(letter.toLatin1()))) : db::Cell();
    };
    try {
        database.run("insert into tblfatuno (sube_kodu,tip,numara,seri,alttip) values ($1,$2,$3,$4,$5)",
            {std::to_string(NeededSession().Branch()), std::string(1, AltFatKod[AltFat]), No.toStdString(),
                given(IsSeries(Seri, SeriVar), Seri), given(AltFat == afAmbarC, 'X')});
    } catch (const EDuplicateKeyError&) {  // somebody else's first number came at the same moment
    }
}

bool UpdateFaturaNo(TXQuery& q, QChar Seri, bool SeriVar, const TGnlFatNo& No, TAltFat AltFat)
{
    try {
        Write(q, Seri, SeriVar, No, AltFat, false);
        return true;
    } catch (const EKorDataBaseError&) {
        return false;
    }
}

// After the document's commit: until then its number may be given up, and nobody waits for the row of the series. The
// document is saved, whatever happens here.
static void AfterCommit(const TGnlFatNo& No, const std::function<void(TXQuery&)>& write)
{
    NeededSession().Connection().atEnd([=](bool committed) {
        if (!committed || !CurrentSession())
            return;
        try {
            TXQuery q;
            write(q);
        } catch (const EKorDataBaseError& error) {
            LogError("last number " + No, QString::fromUtf8(error.what()));
        }
    });
}

// Of two documents that are saved at once the higher number stays.
bool StoreFaturaNo(QChar Seri, bool SeriVar, TAltFat AltFat, const TGnlFatNo& No)
{
    if (CountsOn(No))
        AfterCommit(No, [=](TXQuery& q) { Write(q, Seri, SeriVar, No, AltFat, true); });
    return true;
}

// Unless somebody has gone on from it meanwhile.
void GiveUpFaturaNo(QChar Seri, bool SeriVar, TAltFat AltFat, const TGnlFatNo& No, const TGnlFatNo& last)
{
    AfterCommit(No, [=](TXQuery& q) {
        const std::string given = No.toStdString(), now = last.toStdString();
        q.DataBase().run(
            "update tblfatuno set numara=$1 " + RowOf(q, Seri, SeriVar, AltFat) + " and numara=$2", {now, given});
        q.DataBase().run("update tblefatuno set numara=$1 where sube_kodu=$2 and seri=$3 and tip=$4 and numara=$5",
            {now, std::to_string(GetEfatNoSubeKodu()), No.left(3).toStdString(), std::string(1, AltFatKod[AltFat]),
                given});
    });
}

void GetNextFaturaNo(TCustomEdit& Edit, QChar SeriVar, TXQuery& q, TAltFat AltFat)
{
    const QString typed = Edit.Text().toUpper();
    if (SeriVar != 'E' || typed.size() != 1 || (typed[0] != ' ' && !IsSeries(typed[0], true)))
        return;
    TGnlFatNo next;
    GetLastFaturaNo(q, typed[0], true, next, true, AltFat);
    Edit.SetText(next);
    Edit.Select(1, 15);
}

void GetDefaultSeri(TAltFat AltFat, QString& Sonuc)
{
    Sonuc.clear();
    TXQuery q;
    const TAltFat named =
        AltFat == afLokalDepo ? afDepo : AltFat;  // one series for all transfers, unless it has its own
    const auto row = q.DataBase().run("select defseri from fatuseri where tip in ($1, $2) order by tip <> $1 limit 1",
        {std::to_string(int(AltFat)), std::to_string(int(named))});
    if (!row->rows() || !row->text(0, 0) || row->text(0, 0)->empty())
        return;
    TGnlFatNo next;
    const QChar series = QString::fromUtf8(*row->text(0, 0)).toUpper()[0];
    GetLastFaturaNo(q, series, true, next, true, AltFat);
    if (AltFatKod[AltFat] == AltFatKod[afAmbarC]) {  // slips and transfers count apart, but no number serves both
        TGnlFatNo other;
        GetLastFaturaNo(q, series, true, other, true, AltFat == afAmbarC ? afDepo : afAmbarC);
        next = std::max(next, other);
    }
    Sonuc = next;
}

// The digits at the end go up by one. They may grow by a place while there is room, also before the letters; after
// that the series is at its end.
static QString Next(const QString& number, int width)
{
    qsizetype digits = 0;
    while (digits < number.size() && number[number.size() - 1 - digits] >= '0'
        && number[number.size() - 1 - digits] <= '9')
        digits++;
    if (!digits)
        return number;
    QString next = number;
    for (qsizetype i = next.size() - 1; i >= next.size() - digits; i--) {
        if (next[i] != '9') {
            next[i] = QChar(next[i].unicode() + 1);
            return next;
        }
        next[i] = '0';
    }
    if (next.size() == width && number.startsWith('0'))
        next.remove(0, 1);
    if (next.size() == width)
        RaiseWarning(number + ": belge numarası serisinin sonuna gelindi. Yeni bir seri başlatın.");
    return next.insert(next.size() - digits, '1');
}

TGnlFatNo IncBelgeNo15(const TGnlFatNo& No) { return Next(No, 15); }
TText<16> IncBelgeNo16(const TText<16>& No) { return Next(No, 16); }
