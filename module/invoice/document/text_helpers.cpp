#include "module/invoice/document/text_helpers.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/ui/questions.h"

void FormatNumberMask(int Ondalik, bool SifirGoster, bool SabitOndalik, QString& Sonuc, double Deger)
{
    Sonuc = FormatAmount(
        Deger, {.decimals = Ondalik, .fixed = SabitOndalik, .zeroAsText = SifirGoster || Ondalik != 0});
}

QDateTime StrToDateOrDefault(const QString& Metin, const QDateTime& Varsayilan)
{
    if (std::ranges::all_of(Metin, [](QChar c) { return QStringView(u" ./0").contains(c); }))
        return Varsayilan;
    if (const auto date = ParseDate(Metin))
        return *date;
    RaiseWarning('"' + Metin + "\" geçerli bir tarih değil.");
}

bool BeginDocTransaction(TXQuery& q)
{
    try {
        if (q.DataBase().begin())
            return true;
    } catch (const EKorDataBaseError&) {
    }
    ShowMessageDialog(Msg(1546, "The transaction could not be started."), mkError);
    return false;
}

void SetFieldValueIfChanged(TXQuery& q, const QString& Alan, const QVariant& Deger)
{
    TField& field = q.FieldByName(Alan);
    if (field.IsNull() && Deger.metaType().id() == QMetaType::QString && Deger.toString().trimmed().isEmpty())
        return;
    if (field.Value() != Deger)
        field.Set(Deger);
}

void SqlEqOrNull(const QString& Kolon, QChar Deger, QString& Sonuc)
{
    Sonuc = Kolon + (Deger.isNull() ? QString(" IS NULL") : " = " + QuotedSQLStr(Deger));
}

// One number, or a list of quoted ones.
void BelgeNoFilter(const QString& Numaralar, QString& Sonuc)
{
    if (!Numaralar.startsWith('\'')) {
        Sonuc = "AND BELGENO = " + QuotedSQLStr(Numaralar);
        return;
    }
    QStringList numbers;
    for (const QString& quoted : Numaralar.split(','))
        numbers += quoted.trimmed().remove('\'');
    Sonuc = "AND BELGENO IN " + MultiValueToSqlList(numbers);
}

// Zeros at the beginning and behind letters go. One behind a digit counts, and so does all that follows it: "A1000"
// stays.
QString BelgeNoDuzenle(const QString& No)
{
    if (No.size() == 16 || !PlainDocumentNumbers.IsOn())
        return No;
    QString text;
    for (qsizetype i = 0; i < No.size(); i++) {
        if (No[i] != '0')
            text += No[i];
        else if (!text.isEmpty() && text.back().isDigit())
            return text + No.mid(i);
    }
    return text;
}

QString GetDovizKurTipi(TAltFat AltFat)
{
    if (!CurrentSession() || CurrentSession()->Login().database.empty())
        return {};
    return GetCachedParamQueryBySQL("TBLBFORMMAS")
        ->Text(AltFat == afAFat    ? "ALISFATDOVKUR"
                : AltFat == afSFat ? "SATISFATDOVKUR"
                                   : "DIGERDOVKUR");
}
