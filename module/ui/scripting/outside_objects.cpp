// What reaches beyond the script: stored values, mail, SMS, a declaration form.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/framework/user_values.h"
#include "module/ui/mail/send.h"
#include "module/ui/scripting/core_objects.h"
#include "module/ui/scripting/string_objects.h"
#include "platform/base/errors.h"
#include "platform/system/paths.h"
#include "module/ui/sms/sms_session.h"
#include <QDir>

namespace {
struct KorRegistryException : std::runtime_error {
    using runtime_error::runtime_error;
};

// Open only remembers the key and whose it is; reads and writes build the full key anew through
// KeyFor. After Close the key is empty, so they raise until the next Open.
class KorvanRegistry : public TScriptObject {
public:
    const TScriptMembers& Members() const override
    {
        using T = KorvanRegistry;
        static const TScriptMembers members("IKorRegistry",
            {{"Open",
                 [](T& o, QString key, bool perUser) {
                     o.key = key.trimmed();
                     o.perUser = perUser;
                 }},
                SCRIPT_GET(T, "Close", o.key.clear()), SCRIPT_GET(T, "FullKey", RegistryKey(o.key, false, o.perUser)),
                {"ReadBool", [](T& o, QString name) { return (o.Number(name).ToInt() & 0xFF) != 0; }},
                {"ReadInteger", [](T& o, QString name) { return o.Number(name).ToInt(); }},
                {"ReadDate", [](T& o, QString name) { return TScriptValue::Real(vbDate, o.Number(name).ToDate()); }},
                {"ReadFloat", [](T& o, QString name) { return o.Number(name, TScriptValue::Null()).ToDouble(); }},
                {"ReadString", [](T& o, QString name) { return ReadRegistry(o.KeyFor(name), name).Text; }},
                {"WriteBool", [](T& o, QString name, bool value) { o.Write(name, {value ? -1 : 0}); }},
                {"WriteInteger", [](T& o, QString name, int value) { o.Write(name, {value}); }},
                {"WriteFloat", [](T& o, QString name, double value) { o.Write(name, {value}); }},
                {"WriteDate", [](T& o, QString name, TScriptValue value) { o.Write(name, {value.ToDate()}); }},
                {"WriteString", [](T& o, QString name, QString value) { o.Write(name, {.Text = value}); }}});
        return members;
    }
private:
    // Too long a key is refused here: in the database it would spoil the transaction that the script runs in.
    QString KeyFor(const QString& name) const
    {
        // Both the full key and the name are measured, and the longer one counts: 250 characters
        // pass, 251 raise InvalidCall.
        constexpr int Longest = 250;
        if (key.isEmpty() || name.trimmed().isEmpty())
            throw KorRegistryException("Korvan key/AName value cannot be null");
        const QString full = RegistryKey(key, false, perUser);
        if (std::max(full.size(), name.size()) > Longest)
            script::Raise(script::InvalidCall, name);
        return full;
    }
    TScriptValue Number(const QString& name, const TScriptValue& missing = 0) const
    {
        const auto number = ReadRegistry(KeyFor(name), name).Number;
        return number ? *number : missing;
    }
    void Write(const QString& name, const TRegistryRow& row) const { WriteRegistry(KeyFor(name), name, row); }
    QString key;
    bool perUser = true;
};

// The batch works by its lifetime alone: Send does not refer to it, and a mail can be sent with or
// without one. It ends at TopluEpostaIcinOturumKapat or with this object.
class KorvanCoreEMail : public TScriptObject {
public:
    const TScriptMembers& Members() const override
    {
        using T = KorvanCoreEMail;
        static const TScriptMembers members("ICoreEMail",
            {{"TopluEpostaIcinOturumAc",
                 [](T& o) {
                     // A second opening keeps the batch that is already there; emplace alone would
                     // end it and begin another.
                     if (!o.batch)
                         o.batch.emplace(!NeededSession().State().NoUIMode);
                 }},
                SCRIPT_GET(T, "TopluEpostaIcinOturumKapat", o.batch.reset()),
                {"EPostaGonder", [](QString to, QString cc, QString subject, QString files, QString body) {
                     return Send({.To = to, .CC = cc, .Subject = subject, .Files = files, .Body = body});
                 }}});
        return members;
    }
private:
    // Whoever has the program's passwords, its key or its database reaches every company; a script reaches its own.
    static void KeepProgramsFiles(const QString& files)
    {
        for (const QString& name : files.split(';', Qt::SkipEmptyParts))
            for (const QString& folder : {DataFolder(), DataFolder() + "postgres"})
                if (const QString own = QDir(folder).canonicalPath();
                    !own.isEmpty() && QFileInfo(name).canonicalFilePath().startsWith(own + '/'))
                    RaiseWarning("Programın veri klasöründeki dosyalar e-postaya eklenmez: " + name);
    }
    static bool Send(const TEPosta& mail)
    {
        // A failure reaches the script as a warning under one heading; exceptions not derived from
        // runtime_error pass unchanged.
        try {
            KeepProgramsFiles(mail.Files);
            return SendEPosta(mail);
        } catch (const std::runtime_error& error) {
            RaiseWarning(QString("Korvan Eposta\r\n") + error.what());
        }
    }
    std::optional<TMailBatch> batch;
};

// Collects messages in the bridge until Send hands them over together. The constructor opens the
// bridge's message session, so messages can be added at once.
class KorvanCoreSMS : public TScriptObject {
public:
    KorvanCoreSMS(const QString& reference, const QDateTime& begin)
        : bridge(NeededSession().Module(), NeededSession().Program(), reference)
    {
        bridge.yeniMesajOturumu(begin);
    }
    const TScriptMembers& Members() const override
    {
        using T = KorvanCoreSMS;
        const auto all = [](T& o) { return o.Send(); };
        const auto one = [](QString reference, QDateTime begin, QDateTime, QString text, QString to, QString code,
                             QString related) {
            // A bridge of its own, so messages collected in the calling object are neither sent
            // along nor renumbered.
            T single(reference, begin);
            single.Add(text, to, code, related);
            return single.Send();
        };
        static const TScriptMembers members("ICoreSMS",
            {{"MesajEkle",
                 [](T& o, QString text, QString to, QString code, QString related) { o.Add(text, to, code, related); }},
                {"MesajlariGonder", all}, {"MesajlariGonderSonuc", all}, {"MesajGonder", one},
                {"MesajGonderSonuc", one}});
        return members;
    }
private:
    void Add(const QString& text, const QString& numbers, const QString& code, const QString& related)
    {
        // Each permitted number becomes a message with its own running number. Two recipients
        // "A;B" take 1 and 2, the next call goes on with 3, and empty parts take none.
        for (const QString& number : PermittedSmsNumbers(numbers).split(';', Qt::SkipEmptyParts))
            bridge.MesajEkle(text, number, counter++, code, related);
    }
    QString Send()
    {
        try {
            // Tested when sending, not when adding, so a script can collect messages even while
            // SMS is switched off.
            if (!NeededSession().State().SmsAcik)
                RaiseWarning(Msg(33504, "SMS is switched off."));
            bridge.MesajlariGonder();
        } catch (const std::runtime_error& error) {
            RaiseWarning(QString("Mesaj gönderimi başarısız.\r\n") + error.what());
        }
        // Reached only after success; after a failure the numbering goes on where it was.
        counter = 1;
        return {};
    }
    SMSKopru bridge;
    int counter = 1;
};

// Reads are sent and wait for the form, while a write is posted and returns at once. The form is
// fixed at construction. Without one a read gives an empty text, a balance gives 0, and a write
// does nothing.
class KorvanCoreBeyanname : public TScriptObject {
public:
    explicit KorvanCoreBeyanname(THandle form) : fFormPtr(form) {}
    const TScriptMembers& Members() const override
    {
        using T = KorvanCoreBeyanname;
        constexpr int Longest = 255;
        static const TScriptMembers members("ICoreBeyanname",
            {{"GridDegerOku",
                 [](T& o, QString grid, int column, int row) {
                     return o.Ask(WM_BynGridDegerOku, TBynScriptCell{grid.left(Longest), column, row}).Value;
                 }},
                {"GridDegerYaz",
                    [](T& o, QString grid, int column, int row, QString value) {
                        auto cell = std::make_unique<TBynScriptCell>(
                            grid.left(Longest), column, row, value.left(Longest));
                        // The form owns the block only once the message is in its queue. If there
                        // is no form or posting fails, the pointer is not released and the block
                        // is deleted here.
                        if (o.fFormPtr && PostMessage(o.fFormPtr, WM_BynGridDegerYaz, 0, intptr_t(cell.get())))
                            std::ignore = cell.release();
                    }},
                {"MuhasebeHesapBakiye", [](T& o, TKorStrings& accounts, int period, int balance) {
                     return o
                         .Ask(WM_BynMuhHesapBakiye,
                             TBynScriptMuhHesapBakiyesiRecord{accounts.List().Lines(), period, balance})
                         .Sonuc;
                 }}});
        return members;
    }
private:
    // The block lies on this stack, so its address is valid only until SendMessage returns; the
    // form must answer within the call and not keep it.
    template <class Block> Block Ask(unsigned message, Block block) const
    {
        if (fFormPtr)
            SendMessage(fFormPtr, message, 0, intptr_t(&block));
        return block;
    }
    const THandle fFormPtr;
};
}

TScriptValue CreateRegistryForScript() { return new KorvanRegistry; }
TScriptValue CreateCoreEMail() { return new KorvanCoreEMail; }
TScriptValue CreateCoreSMS(const QString& reference, const QDateTime& begin)
{
    return new KorvanCoreSMS(reference, begin);
}
TScriptValue CreateCoreBeyanname(THandle form) { return new KorvanCoreBeyanname(form); }
