/*
 * Turns the key that a form reports for its record into a log report, a tag editor, a link or a
 * lock dialog. The tag, link and lock tools stop when the key is blank, while the log widens to
 * the whole program instead. Links go both ways: GenerateLink builds one, CopyLink writes its JSON
 * as Base64 behind the scheme, and OpenLinkText turns such text back into a link and executes it.
 */
#include "module/ui/tools/record_tools.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/tools/lock_settings.h"
#include "platform/system/error_log.h"
#include "platform/ui/clipboard.h"

static constexpr QLatin1StringView Scheme("korvanapp://");

// Stricter than HasKey: for {"L1", ""} this is false and HasKey is true, so such a record can be
// tagged or linked, but its log is asked for as that of the program.
static bool IsComplete(const QStringList& key)
{
    return !key.isEmpty() && std::ranges::none_of(key, [](const QString& part) { return part.trimmed().isEmpty(); });
}
static bool HasKey(const QStringList& key)
{
    return std::ranges::any_of(key, [](const QString& part) { return !part.trimmed().isEmpty(); });
}

bool HasRecordTool(const char* mapping, TProgramNo program)
{
    const TBasisClass* session = CurrentSession();
    if (!session || session->Login().database.empty())
        return false;
    try {
        // The rows come from a cached query, so asking again for another program only repeats the
        // scan.
        const auto rows = GetCachedParamQueryBySQL(mapping);
        for (int row = 0; row < rows->RowCount(); row++)
            if (rows->Integer("MODUL_NO", row) == program.module && rows->Integer("PROGRAM_NO", row) == program.program)
                return true;
    } catch (const std::exception& error) {  // a tool that cannot be asked for is only missing
        LogError(mapping, QString::fromUtf8(error.what()));
    }
    return false;
}

void LogAc(TBasisKorForm& form) { LogAc({form.KorMdlNo, form.KorPrgNo}, form.GetLogKeyData()); }

void LogAc(TProgramNo program, const QStringList& key)
{
    const TSessionState& state = NeededSession().State();
    const bool record = IsComplete(key);
    // A complete key looks back ten years up to today. Otherwise the period comes from the session
    // state, and each end falls back by itself: a zero start becomes one year ago, a zero end
    // becomes today.
    const QDateTime first = record || IsZeroDate(state.KilitBaslangicTarih)
        ? Today().addYears(record ? -10 : -1)
        : state.KilitBaslangicTarih;
    const QDateTime last = record || IsZeroDate(state.KilitBitisTarih) ? Today() : state.KilitBitisTarih;
    // The values are handed over by position, so their order matters. The key stands last because
    // its number of parts varies.
    TKorFormlinkFactory::GetKorLink(ActBelgeBazindaLogRaporu,
        QStringList{DateText(first), DateText(last), "1", QString::number(program.module),
            QString::number(program.program), record ? "1" : "0"}
            + key)
        .LinkExecute();
}

void ShowTagEditor(TBasisKorForm& form, TKorvanTagType type)
{
    // A menu tag hangs on the caption of the form, so it needs no stored record and skips
    // ValidateLogKeyData.
    const QStringList key = type == nttMenu ? QStringList{form.Caption()} : form.GetLogKeyData();
    if (!HasKey(key) || (type == nttData && !form.ValidateLogKeyData())) {
        ShowMessageDialog(GetModuleMessageText(-6135), mkNotice);
        return;
    }
    ShowTagWizard({.program = {form.KorMdlNo, form.KorPrgNo}, .TagType = type, .key = key});
}

std::optional<TKorFormLink> GenerateLink(const TBasisKorForm& form)
{
    const TKorLinkAction action = TKorFormlinkFactory::GetLinkAction(form.KorMdlNo, form.KorPrgNo);
    const QStringList key = form.GetLogKeyData();
    if (action == ActNone || !HasKey(key))
        return std::nullopt;
    TKorFormLink link = TKorFormlinkFactory::GetKorLink(action, key);
    link.Description = form.Caption();
    return link;
}

void CopyLink(const TBasisKorForm& form)
{
    const auto link = GenerateLink(form);
    if (!link || !link->isValid()) {
        ShowMessageDialog(GetModuleMessageText(-6135), mkNotice);
        return;
    }
    TClipboard::SetAsText(Scheme + QString::fromLatin1(link->ToJsonFull().toUtf8().toBase64()));
    ShowMessageDialog(GetModuleMessageText(-6156).arg(link->Controls.at(0).CtrlValue), mkNotice);
}

void OpenLinkText(const QString& text)
{
    const QString given = text.trimmed();
    // Text without the scheme is taken as the JSON itself.
    const QString json = given.startsWith(Scheme, Qt::CaseInsensitive)
        ? QString::fromUtf8(QByteArray::fromBase64(given.mid(Scheme.size()).toLatin1()))
        : given;
    const auto link = TKorFormLink::Deserilize(json);
    if (link && !link->EmptyLink())
        link->LinkExecute();
    else
        ShowMessageDialog(GetModuleMessageText(-9550), mkNotice);
}

void ShowRecordLock(TBasisKorForm& form)
{
    if (HasKey(form.GetLogKeyData()) && form.ValidateLogKeyData())
        ShowLockSettings(form);
    else
        ShowMessageDialog(GetModuleMessageText(-6314), mkNotice);
}
