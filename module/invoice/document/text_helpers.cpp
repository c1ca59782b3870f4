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

// Zeros at the beginning and after letters go. One after a digit counts, and so does all that follows it: "A1000"
// stays. After the first zeros that went, letters begin anew and digits end it: "AB00CD0012" is "ABCD12".
QString BelgeNoDuzenle(const QString& No)
{
    if (No.size() == 16 || !PlainDocumentNumbers.IsOn())
        return No;
    const auto withoutZeros = [](const QString& text) {
        return text.mid(std::ranges::find_if(text, [](QChar c) { return c != '0'; }) - text.begin());
    };
    const QString text = withoutZeros(No);
    const qsizetype zero = text.indexOf('0');
    if (zero < 0 || text[zero - 1].isDigit())
        return text;
    const QString tail = withoutZeros(text.mid(zero));
    const bool letters = !tail.isEmpty() && tail[0] >= 'A' && tail[0] <= 'Z';
    return text.left(zero) + (letters ? BelgeNoDuzenle(tail) : tail);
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
