// KorvanCore, and its general routines.
#include "module/ui/scripting/core_objects.h"
#include "module/core/text/card_number.h"
#include "module/core/text/text.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/format/amount_in_words.h"
#include "module/core/format/calendar.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/scope.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/scripting/core_script.h"
#include "module/ui/scripting/graph_objects.h"
#include "module/ui/scripting/handles.h"
#include "module/ui/scripting/query_objects.h"
#include "module/ui/scripting/string_objects.h"
#include "platform/system/shell.h"
#include "platform/ui/dialogs.h"
#include <QRegularExpression>
#include <thread>

namespace {
class KorvanCore : public TScriptObject {
public:
    explicit KorvanCore(std::shared_ptr<const THandle> form) : fBynFormPtr(std::move(form)) {}
    const TScriptMembers& Members() const override
    {
        using T = KorvanCore;
        static const TScriptMembers members("ICore",
            {SCRIPT_GET(T, "KorLibWin32", CreateCoreWin32()), SCRIPT_GET(T, "KorLibDB", CreateCoreDB()),
                SCRIPT_GET(T, "KorLibDate", CreateCoreDate()), SCRIPT_GET(T, "KorLibScript", CreateCoreScript()),
                SCRIPT_GET(T, "KorLibEMail", CreateCoreEMail()), SCRIPT_GET(T, "KorLibSession", CreateCoreSession()),
                SCRIPT_GET(T, "KorLibGraph", CreateGraphUtil()),
                SCRIPT_GET(T, "KorLibRegistry", CreateRegistryForScript()),
                SCRIPT_GET(T, "KorLibLocalizationConvert", CreateCoreLocalizationConvert()),
                {"KorLibSMS",
                    [](QString reference, QDateTime begin, QDateTime) { return CreateCoreSMS(reference, begin); }},
                SCRIPT_GET(T, "KorLibBeyanname", CreateCoreBeyanname(*o.fBynFormPtr))});
        return members;
    }
private:
    const std::shared_ptr<const THandle> fBynFormPtr;
};

// One byte: its number, or a text that begins with it.
QChar FillCharacter(const TScriptValue& given)
{
    const TScriptValue plain = given.Plain();
    return plain.Type() == vbString ? (plain.RawText() + ' ').front() : QChar(plain.ToInt() & 0xFF);
}

void OpenKorvanForm(int module, int program, const TKorStrings& values)
{
    const TKorLinkAction action = TKorFormlinkFactory::GetLinkAction(module, program);
    if (action == ActNone || NeededSession().State().NoUIMode)
        return;
    TKorFormLink link = TKorFormlinkFactory::GetKorLink(action, {});
    for (int i = 0; i < std::min(values.List().Count(), int(link.Controls.size())); i++)
        link.Controls[size_t(i)].CtrlValue = values.List()[i];
    link.LinkExecute();
}

QString ChosenFile(const QString& filter)
{
    const std::unique_ptr<TOpenDialog, void (*)(TOpenDialog*)> dialog(
        new TOpenDialog(nullptr), [](TOpenDialog* d) { d->Free(); });
    dialog->Filter = filter;
    dialog->Options = {ofFileMustExist};
    return dialog->Execute() ? dialog->FileName : QString();
}

// The first day of the fiscal year that holds the working day, so many years on.
QDateTime FiscalYearStart(int firstMonth, int yearsOn)
{
    using namespace LocalizationConvert;
    const int month = firstMonth >= 1 && firstMonth <= 12 ? firstMonth : 1;
    const QDateTime today = NeededSession().WorkDate();
    return EnCodeToLocalDate(
        GetLocalYearFromDateTime(today) - (month > GetLocalMonthFromDateTime(today)) + yearsOn, month, 1);
}

std::optional<QDateTime> LocalDateOf(const QString& text)  // day, month and year in the session's calendar
{
    static const QRegularExpression parts(R"(^\s*(\d{1,2})[./-](\d{1,2})[./-](\d{4})\s*$)");
    const auto match = parts.match(text);
    const QDate day(match.captured(3).toInt(), match.captured(2).toInt(), match.captured(1).toInt(), SessionCalendar());
    return day.isValid() ? std::optional(day.startOfDay()) : std::nullopt;
}

QDateTime NeededLocalDate(const QString& text)
{
    const auto date = LocalDateOf(text);
    return date ? *date : throw script::MakeError(script::TypeMismatch, text);
}
}

TScriptValue CreateCore(std::shared_ptr<const THandle> declarationForm)
{
    return new KorvanCore(std::move(declarationForm));
}

TScriptValue CreateCoreWin32()
{
    static const TScriptMembers members("ICoreWin32",
        {{"KorStrToFloat", [](QString text) { return TextToFloat(text); }},
            {"KorFloatToStr", [](double value) { return FloatToSQLStr(value).replace('.', NumberSigns().decimal); }},
            {"KorStrToInt", [](QString text) { return LocalStrToInt(text); }},
            {"KarekterDoldur",
                [](QString text, int length, TScriptValue fill) {
                    script::CheckTextLength(length);
                    return text.rightJustified(length, FillCharacter(fill));
                }},
            {"ShowKorvanMesaj", [](QString text, int kind) { return ShowMessageDialog(text, kind); }},
            {"AnaUygulamaSurumu", [] { return FormatVersion(); }},
            {"TamSayi",
                [](double value, uint8_t decimals) { return RoundToDecimals(value, std::min<int>(decimals, 15)); }},
            {"OnayliSurumKontrol",
                [](int major, int minor, int release) {
                    const TApprovedVersion& own = NeededSession().State().ApprovedVersion;
                    return std::tuple<int, int, int>(own.Major, own.Minor, own.Release)
                        >= std::tuple(major, minor, release);
                }},
            {"URLAc", [](QString address) { OpenWithShell(address); }},
            {"OpenFile", [](QString file) { OpenWithShell(file); }},
            {"OpenFolder", [](QString filter) { return ChosenFile(filter); }},
            {"KorvanIleSeslendir", [](QString) {}},  // this installation does not speak
            {"RaiseKorvanException", [](QString text) { RaiseWarning(RaisedByScript + text); }},
            {"Delay", [](int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }},
            {"ProcessMes", [] { ProcessMessages(); }}, {"GetNewStrList", [] { return new TKorStrings; }},
            {"KrediKartNoDogrula", [](QString number) { return KrediKartNoDogrula(number); }},
            {"OzelParamDegerOku", [](QString group, QString key) { return ReadableSetting(group, key); }},
            {"OzelParamVarMi", [](QString group, QString key) { return HasSetting(group, key); }},
            {"YaziIlePara", [](double amount, uint8_t decimals) { return YaziIleParaTr(decimals, amount); }},
            {"YaziIleParaIng",
                [](double amount, bool flag, uint8_t decimals) { return YaziIleParaEn(flag, decimals, amount); }},
            {"WinPostMessage",
                [](int window, int message, int w, int l) {
                    return PostMessage(THandle(window), PlainMessage(message), w, l);
                }},
            {"WinSendMessage",
                [](int window, int message, int w, int l) {
                    return SendMessage(THandle(window), PlainMessage(message), w, l);
                }},
            {"OpenKorvanForm",
                [](int module, int program, TKorStrings& values) { OpenKorvanForm(module, program, values); }}});
    return new TScriptLibrary(members);
}

TScriptValue CreateCoreDB()
{
    static const TScriptMembers members("ICoreDB",
        {{"DBDateStr", [](QDateTime date) { return FormatDateStr(date); }},
            {"DBFloatStr", [](double value) { return FloatToSQLStr(value); }},
            {"Trnk", [](QString text) { return QuotedSQLStr(text); }},
            {"DBNull", [] { return SQLNullFunctionName().trimmed(); }}, {"DBNullConstant", [] { return " NULL "; }},
            {"CrossDBTableName",
                [](QString database, QString table) {
                    return QualifiedTableName(database.trimmed(), table.trimmed());
                }},
            {"OperationLog", [](QString kind, QString text) { return WriteInternalLog(kind.toUpper() + "-NC", text); }},
            {"GetNewQuery", [] { return new TKorComQuery; }}});
    return new TScriptLibrary(members);
}

TScriptValue CreateCoreDate()
{
    static const TScriptMembers members("ICoreDate",
        {{"MaliBaslangicTarihi", [](int month) { return FiscalYearStart(month, 0); }},
            {"MaliBitisTarihi", [](int month) { return FiscalYearStart(month, 1).addDays(-1); }},
            {"AyinSonGunu", [](QDateTime date) { return date.date().daysInMonth(); }},
            {"DakikaBul",
                [](TScriptValue a, TScriptValue b) { return std::trunc((a.ToDate() - b.ToDate()) * 1440 + 0.5); }},
            {"SistemTarihi", [] { return QDate::currentDate().startOfDay(); }},
            {"SistemSaati",
                [] { return TScriptValue::Real(vbDate, QTime::currentTime().msecsSinceStartOfDay() / 86'400'000.0); }},
            {"Gun", [](QDateTime date) { return date.date().day(); }},
            {"Ay", [](QDateTime date) { return date.date().month(); }},
            {"Yil", [](QDateTime date) { return date.date().year(); }}});
    return new TScriptLibrary(members);
}

// The database stores the number of the session's own month, so months map to themselves.
TScriptValue CreateCoreLocalizationConvert()
{
    using namespace LocalizationConvert;
    static const TScriptMembers members("ICoreLocalizationConvert",
        {{"StrDateToStrFarsi",
             [](QString text) {
                 return IsFarsiCalendarActive() ? DateToLocalStr(TScriptValue(text).ToDateTime()) : text;
             }},
            {"StrFarsiToDate", [](QString text) { return NeededLocalDate(text); }},
            {"CanBeFarsiDate", [](QString text) { return IsFarsiCalendarActive() && LocalDateOf(text); }},
            {"DateToLocalStr", [](QDateTime date) { return DateToLocalStr(date); }},
            {"DateToDBMonth", [](QDateTime date) { return GetLocalMonthFromDateTime(date); }},
            {"DBMonthToFarsiMonth", [](uint8_t month) { return month; }},
            {"FarsiMonthToDBMonth", [](uint8_t month) { return month; }},
            {"FarsiDateToDBMonth", [](QString text) { return GetLocalMonthFromDateTime(NeededLocalDate(text)); }}});
    return new TScriptLibrary(members);
}
