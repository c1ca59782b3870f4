#include "module/ui/links/form_link.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/plugins/services.h"
#include "platform/system/error_log.h"
#include "platform/system/paths.h"
#include "platform/system/whole_file.h"
#include "platform/system/zip_bytes.h"
#include "platform/ui/questions.h"
#include <QFile>
#include <QJsonArray>
#include <QJsonObject>
#include <QUuid>

bool TKorFormLink::isInitialLink() const
{
    return EmptyLink() || std::all_of(Controls.begin(), Controls.end(), [](const TKorFormLinkControl& c) {
        return c.CtrlValue.trimmed().isEmpty();
    });
}

bool TKorFormLink::isValid() const
{
    return EmptyLink()
        || (ModulNo > 0 && ProgramNo > 0 && !Controls.empty() && !Controls[0].CtrlValue.trimmed().isEmpty());
}

QString TKorFormLink::HashID() const
{
    QString all = QString::number(ModulNo) + QString::number(ProgramNo);
    for (const TKorFormLinkControl& control : Controls)
        all += control.CtrlValue + control.CtrlName;
    return QString::number(Crc32(all.toUtf8()));
}

QString TKorFormLink::ToString() const
{
    QString lines;
    for (const TKorFormLinkControl& control : Controls)
        lines += control.CtrlName + '=' + control.CtrlValue + "\r\n";
    return lines;
}

void TKorFormLink::InitRaporHint(bool detail)
{
    if (!detail) {
        RaporHint = GetModuleMessageText(-5416);
        return;
    }
    RaporHint = GetModuleName(ModulNo) + "\r\n" + GetProgramName({ModulNo, ProgramNo}) + "\r\n";
    for (const TKorFormLinkControl& control : Controls)
        RaporHint += "[ " + control.CtrlValue + " ]\r\n";
}

// --- JSON

// An empty value travels as a blank: the other program clears the field for it.
static QJsonArray ControlsOf(const TKorFormLink& link)
{
    QJsonArray controls;
    for (const TKorFormLinkControl& control : link.Controls)
        controls.append(QJsonObject{{"Value", control.CtrlValue.isEmpty() ? " " : control.CtrlValue},
            {"Name", control.CtrlName}, {"PropName", control.CtrlPropName}});
    return controls;
}

static QString Compact(const QJsonObject& object)
{
    return QString::fromUtf8(QJsonDocument(object).toJson(QJsonDocument::Compact));
}

QString TKorFormLink::ToJson() const { return Compact({{"Controls", ControlsOf(*this)}}); }
QString TKorFormLink::ToJsonFull() const
{
    return Compact({{"Modul", ModulNo}, {"Program", ProgramNo}, {"Description", Description}, {"RaporHint", RaporHint},
        {"Controls", ControlsOf(*this)}});
}

std::optional<TKorFormLink> TKorFormLink::Deserilize(const QString& json)
{
    const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8());
    if (!document.isObject())
        return {};
    TKorFormLink link;
    link.ModulNo = document["Modul"].toInt();
    link.ProgramNo = document["Program"].toInt();
    link.Description = document["Description"].toString();
    link.RaporHint = document["RaporHint"].toString();
    for (const QJsonValue& control : document["Controls"].toArray())
        link.Controls.push_back(
            {control["Name"].toString(), control["Value"].toString(), control["PropName"].toString()});
    return link;
}

// --- files

QString TKorFormLink::Savetofile() const
{
    const QString name = GetTempFolder() + QUuid::createUuid().toString() + ".korvanLnk";
    const QString reason = WhyNotWhole(name, [this](QIODevice& out) { out.write(ToJsonFull().toUtf8() + "\r\n"); });
    if (reason.isEmpty())
        return name;
    LogError("form link", reason);
    return {};
}

std::optional<TKorFormLink> TKorFormLink::ReadFile(const QString& name)
{
    constexpr qint64 longest = 1 << 20;
    QFile file(name);
    auto link = file.open(QIODevice::ReadOnly) && file.size() <= longest
        ? Deserilize(QString::fromUtf8(file.readAll()))
        : std::nullopt;
    if (!link)
        LogError("form link", name + " holds no link");
    return link;
}

// --- opening

void TKorFormLink::LinkExecute() const
{
    TKorFormLink link = *this;
    if (link.OnLinkBeforeExecute)
        link.OnLinkBeforeExecute(link);
    if (link.EmptyLink())
        return;
    if (link.SelfExecute)
        return link.SelfExecute(link);
    if (const Verdict opened = ExecuteKorvanForm({link.ModulNo, link.ProgramNo}, link.ToJson()); !opened)
        ShowMessageDialog(opened.reason, mkNotice);
}
