/*
 * Makes the e-document of a saved document, sends it if wished, and answers what is asked about
 * designs, series and mailboxes. SendAtOnce hands the wish to the converter, and Send then takes
 * either the archive path or the envelope path. Both paths gather their failures in the envelope
 * manager's Errors, which come back as text; an empty text means success. Exceptions from making
 * or sending also end up as text, so the caller reads the outcome from Key and Error.
 */
#include "module/edoc/engine/instant/instant_sending.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/records/rows.h"

// One whose envelope was refused is no draft any more.
static QString NotSent(int key, bool isEArsiv, const QString& reason)
{
    // Only a document outside the archive is looked up, and a filled zarfid tells that its
    // envelope exists though sending failed.
    const bool packed = !isEArsiv
        && edoc::Read("select 1 from tblefatura where inckeyno = $1 and zarfid is not null", {key}).Found();
    return (packed ? Msg(31387, "It was not sent; its envelope is in the outbox:") : Msg(5365, "It was not sent:"))
        + ' ' + reason;
}

static QString SendToArchive(const TInstantWish& wish, int key)
{
    TEnvelopeManager envelopes;
    TEArsivItem item{.fInckeyNo = key, .fGibFatirsNo = wish.GibFatirsNo};
    // The code has to be sent before the user can be asked for it. If he gives up, nothing goes
    // out and the draft stays.
    if (wish.Options.IsGIBEArsiv && wish.AskCode) {
        envelopes.Send2FACode();
        const std::optional<QString> code = wish.AskCode();
        if (!code)
            return wish.FatirsNo + ' ' + Msg(5426, "was not sent: the verification code is missing.");
        item.fTFACode = *code;
    }
    envelopes.SendEArchive({item});
    return envelopes.Errors.isEmpty() ? QString() : NotSent(key, true, envelopes.Errors.join('\n'));
}

static QString Send(const TInstantWish& wish, int key)
{
    if (wish.Options.IsEArsiv)
        return SendToArchive(wish, key);
    TEnvelopeManager envelopes;
    if (!envelopes.CheckEnvelopeDirectory())
        return envelopes.EnvelopeMainDir() + ' ' + Msg(5371, "is no folder that can be written to.");
    // The manager's settings must be in place before the envelopes are prepared, and the envelopes
    // prepared before they are sent.
    envelopes.Alias = wish.Alias;
    envelopes.AnlikBelge = true;
    envelopes.Irsaliye = wish.Options.Irsaliye;
    envelopes.PrepareEnvelopes({wish.FatirsNo});
    envelopes.SendDocumentToplu();
    return envelopes.Errors.isEmpty() ? QString() : NotSent(key, false, envelopes.Errors.join('\n'));
}

TInstantResult SendAtOnce(const TInstantWish& wish)
{
    TEfaturaManager manager;
    TEDocOptions options = wish.Options;
    // The assignment below replaces all options of the manager at once. These two are its own
    // values and not the wish's, so they are first copied into the set that overwrites them.
    options.TevkifatGenel = manager.TevkifatGenel;
    options.TevkifatGenelArsiv = manager.TevkifatGenelArsiv;
    static_cast<TEDocOptions&>(manager) = options;
    manager.AltFat = wish.AltFat;
    manager.DizaynNo = wish.DizaynNo;
    manager.OpenAttachList = wish.OpenAttachList;
    manager.AttachmentSor = bool(wish.OpenAttachList);
    TInstantResult result;
    try {
        manager.FaturaToEfatura(wish.FatirsNo, wish.Sube);
        // Kept before sending starts: if making the draft throws, Key is still 0 and the text says
        // that nothing was made; if sending throws, the draft is known and only the sending
        // failed.
        result.Key = manager.LastKey;
        if (!wish.DraftOnly)
            result.Error = Send(wish, result.Key);
    } catch (const std::exception& error) {
        result.Error = (result.Key ? Msg(5365, "It was not sent:") : Msg(5366, "The e-document was not made:")) + ' '
            + QString::fromUtf8(error.what());
    }
    return result;
}

// A branch's own design comes before that of all branches, and the company's before the one that came with the program.
// Without a name only those that are in use count.
static CachedRows Designs(TEDocDesignType type, const QString& name)
{
    // False sorts before true, so rows with an empty orijinal come first. A given name is found
    // whatever its basim says, because that test belongs to the case of no name.
    return edoc::Read(
        "select dizaynno, dznadi from dizaynsabit where dizayntipi = $1 and sube_kodu in (-1, $2)"
        " and (dznadi = $3 or $4 = 0 and basim = 'E') order by sube_kodu desc, orijinal is not null, dizaynno",
        {int(type), NeededSession().Branch(), name, int(name.size())});
}

int DesignNumberOf(const QString& name, TEDocDesignType type)
{
    const CachedRows found = Designs(type, name);
    // An empty name must give -2 although the query finds the usual design for it.
    return !name.isEmpty() && found.Found() ? found.Integer("dizaynno") : -2;
}

QString UsualDesignName(const QString& customer, TEDocDesignType type)
{
    // Takes everything from the third part on: "a;b;c" gives "c". With fewer parts the text is
    // empty and the first design in use is taken.
    const QString own = GetDesignName(customer, type).section(';', 2);
    return own.isEmpty() ? Designs(type, {}).Text("dznadi") : own;
}

bool IsInternetSeries(const QString& number)
{
    return edoc::Read("select 1 from efatseri where seri = $1 and c_yedek1 = 'A' and c_yedek2 = 'E'", {number.left(3)})
        .Found();
}

QStringList ReceiverAliases(const QString& vergiNo, const QString& cariKod, const QString& tesCariKod, bool irsaliye)
{
    // The delivery customer's card gets place 1, the other card 2 and the list 3. Without a
    // delivery customer the same code stands in both parameters, so that card gets place 1.
    const CachedRows rows = edoc::Read(irsaliye
            ? "select carieirsalias as alias, 1 + (cari_kod <> $3)::int place from casabitek where cari_kod in ($2, $3)"
              " union select eirsalias, 3 from eirscariekr where eirsvergi = $1 order by place, alias"
            : "select carialias as alias, 1 + (cari_kod <> $3)::int place from casabitek where cari_kod in ($2, $3)"
              " union select efatalias, 3 from efatcariekr where efatvergi = $1 order by place, alias",
        {vergiNo, cariKod, tesCariKod.isEmpty() ? cariKod : tesCariKod});
    QStringList aliases;
    for (int row = 0; row < rows.RowCount(); row++)
        if (const QString alias = rows.Text("alias", row).trimmed(); !alias.isEmpty() && !aliases.contains(alias))
            aliases += alias;
    return aliases;
}
