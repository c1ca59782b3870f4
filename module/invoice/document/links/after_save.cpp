// What the suite's other libraries do with a saved document: print it, tell the customer and the users. Those that are
// not installed are left out.
#include "module/invoice/document/links/after_save.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/banking/rules/cards/receipt_print.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/users_directory.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/posting_key.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "module/reports/rules/print/labels.h"
#include "module/reports/rules/print/print_object.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/ui/mail/send.h"
#include "platform/ui/questions.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/notify/notification.h"
#include <set>

// ---- Printing

bool BelgeYazdir(TGnlFat& Fat, const QString& Plaka, int DizaynNo, int YaziciIndex)
{
    // Only a document without lines in memory is prepared; one that has them is printed as it
    // stands.
    if (!Fat.FGnlKalemler.KalemAdedi())
        PrepareForPrinting(Fat);
    TFaturaBasimObj print(Fat);
    print.PlakaNo = Plaka;
    print.GlbDizaynId = DizaynNo;
    print.PrinterIndex = YaziciIndex;
    return print.Print();
}

void LaterStep(TGnlFat& saved, const std::function<void()>& work)
{
    // The document is already saved when such a step runs, so its failure must not look like a
    // failed save: it becomes a notice in the error list. Without a list it is swallowed.
    try {
        work();
    } catch (const std::exception& error) {
        if (saved.FHata)
            saved.FHata->Ekle(false, 9164, 0, THataTip::htBilgi,
                Msg(9164, "The document is saved, but a later step") + ' ' + QString::fromUtf8(error.what()));
    }
}

static void DeliverReceipt(const TGnlFat& fat, bool mail)
{
    TTahsilatBasimObj receipt(mail);
    receipt.SetParams(fat.Ust.FatIrs_No, fat.Ust.Cari.Kod, fat.Ust.Tarih, fat.BelgeEntegrefkey());
    receipt.Print();
}
void PrintCollectionReceipt(TGnlFat& Fat) { DeliverReceipt(Fat, false); }
void MailCollectionReceipt(TGnlFat& Fat)
{
    // The mail goes out only once a payment is posted under the document's key; the printed
    // receipt has no such condition.
    if (IsMailOn() && IsPaymentPosted(Fat.BelgeEntegrefkey()))
        DeliverReceipt(Fat, true);
}

bool PrintLineBarcode(TGnlFat& Fat, int KalemIndex, bool SeriEtiketi)
{
    return PrintLineLabels(Fat, KalemIndex, SeriEtiketi ? TLabelOf::Serials : TLabelOf::Line);
}

// True: the save may go on. Without the library there is no dossier to look at.
bool ShowDisTicaretInvoice(TGnlFat& Fat, THataForm&)
{
    // The function is empty where the library is not installed, so it is tested before the call. A
    // document without a number gives false as well.
    const auto show = GetModuleDLLProc<bool(TBasisClass&, const QString& number, const QString& customer)>(
        "DisTicaret", "DisTicaretFaturaGosterEx");
    return show && !Fat.Ust.FatIrs_No.isEmpty() && show(NeededSession(), Fat.Ust.FatIrs_No, Fat.Ust.Cari.Kod);
}

// ---- Messages

static bool IsCancellation(int source)
{
    // Both the note in the message text and the title of the notification depend on this list. A
    // new deed that cancels something has to be added here to get them.
    return source == 7 || source == 86 || source == 89 || source == 94 || source == 97
        || (source >= 100 && source <= 103);
}

static QString SourceNote(int source)
{
    // The note brings its own leading blank, because it is put straight behind the caption. The
    // "&" marks a shortcut key in captions and is taken out.
    return IsCancellation(source) ? " [" + Msg(1922, "&Cancel").remove('&') + ']'
        : source == icitBakiyeDusme
        ? " [" + Msg(1729, "is left in stock: the balance becomes") + ']'
        : QString();
}

QString BuildDocumentSmsText(const TGnlFat& Fat, int KaynakTuru)
{
    const TUstBilgiler& u = Fat.Ust;
    // This text serves the SMS and the notification alike. The due date is counted from the
    // document date: 1 March with a term of 30 days gives 31 March.
    return Msg(3123, "Dear customer,") + ' ' + u.FatIrs_No + ' ' + Msg(3120, "dated") + ' ' + DateText(u.Tarih) + ' '
        + Msg(3118, "is your") + ' ' + GetAltFatCaption(u.FtIrSip) + SourceNote(KaynakTuru) + ' '
        + Msg(3119, "document.") + ' ' + Msg(3121, "Amount") + ' '
        + FormatAmount(u.GenelToplam, {.decimals = 2, .fixed = true}) + ' ' + NeededSession().State().TamParaBr
        + Msg(3122, ", due on") + ' ' + DateText(u.Tarih.addDays(u.OdemeGunu)) + '.';
}

// A local transfer may bring goods to several customers' depots. Each owner hears of his: a message for each depot, and
// a mail for each stock that goes there.
static std::vector<const TGnlKalem*> Announced(const TGnlFat& fat, bool byStock)
{
    // Without byStock the first half of the key is empty, so the depot alone decides. Lines of
    // stock A to depot 5, B to 5 and A to 7 give two entries for SMS, but three for mail. The
    // first line of each key stands for the others. The pointers lead into the document's own
    // lines, so those must not be reloaded while the result is in use.
    std::set<std::pair<QString, int>> known;
    std::vector<const TGnlKalem*> lines;
    if (fat.Ust.FtIrSip == afLokalDepo)
        for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
            if (known.emplace(byStock ? QString(line->STra_KOD) : QString(), int(line->Gir_Depo_Kodu)).second)
                lines.push_back(&*line);
    // The null entry makes the callers' loops run exactly once for kinds other than local
    // transfers, and also for a local transfer without lines.
    if (lines.empty())
        lines.push_back(nullptr);  // the document as a whole
    return lines;
}

static TMailList SmsRecipient(const TGnlFat& fat, TIcIslemTipi deed, const TGnlKalem* line)
{
    const TAltFat kind = fat.Ust.FtIrSip;
    // A deed is news for the users registered for it, whatever the kind of document. Only without
    // a deed is the customer looked up.
    if (deed != icitNone)
        return GetNotificationRecipients(deed);
    // Slips, sales proformas and kinds without an outside operation have nobody to tell, and the
    // recipient stays empty.
    if (IsSlip(kind) || kind == afSProforma || DisIslemTipiOf(kind) == disitNone)
        return {};
    // With a line, the owner of the depot it goes to is told instead of the customer in the
    // header.
    const QString customer = line ? OwnerOfWarehouse(line->Gir_Depo_Kodu) : QString(fat.Ust.Cari.Kod);
    return GetCariEmailAddresses(customer, DisIslemTipiOf(kind), tipSMS);
}

static void SendDocumentSms(const TGnlFat& fat, TIcIslemTipi deed, const TGnlKalem* line)
{
    const TMailList recipient = SmsRecipient(fat, deed, line);
    // A message to a customer names his contact person; one about a deed names the user who is
    // logged in.
    SendSmsByLibrary({.Numbers = recipient.PhoneNumber,
        .Message = BuildDocumentSmsText(fat, deed),
        .Reference = fat.Ust.FatIrs_No,
        .AccountCode = fat.Ust.Cari.Kod,
        .PersonName = deed == icitNone ? recipient.AuthorizedPerson : NeededSession().State().KorvanUserName});
}

static void SendDocumentSms(const TGnlFat& fat, TIcIslemTipi deed)
{
    // Tested before recipients are sought, so with SMS switched off no contact is looked up.
    if (!NeededSession().State().SmsAcik)
        return;
    if (deed != icitNone)  // users hear of the document once
        return SendDocumentSms(fat, deed, nullptr);
    const TMailBatch failuresTogether;
    for (const TGnlKalem* line : Announced(fat, false))
        SendDocumentSms(fat, deed, line);
}

static QString NotificationTitle(const TGnlFat& fat, TIcIslemTipi deed)
{
    switch (deed) {
    case icitRiskLimitiAsildi: return Msg(5132, "Customer card");
    case icitBakiyeDusme: return Msg(5133, "Stock balance notice");
    case icitTalepIptal: return Msg(5105, "Document approved");
    case icitTeklifIptal: return Msg(5106, "Document refused");
    // The named deeds above go first. Of the others, cancellations share one title, and the rest
    // show the name of the document's kind.
    default: return IsCancellation(deed) ? Msg(16, 4833, "Document cancelled") : GetAltFatCaption(fat.FAltFat);
    }
}

static void RaiseDocumentNotification(const TGnlFat& fat, TIcIslemTipi deed)
{
    // A plain save concerns the customer alone and raises no notification among users.
    if (deed == icitNone)
        return;
    // The link is built for each deed but handed on only when the risk limit was exceeded.
    const TKorFormLink risk = TKorFormlinkFactory::GetKorLink(ActCariRiskGirisi, {fat.Ust.Cari.Kod});
    BuildNotificationMessage(NotificationTitle(fat, deed), BuildDocumentSmsText(fat, deed), deed, ntOperation,
        deed == icitRiskLimitiAsildi ? &risk : nullptr);
}

void SendDocumentOnRequest(TGnlFat& Fat)
{
    TFaturaBasimObj mail(Fat, true);
    mail.OnRequest = true;
    const bool all = mail.Print();
    SendDocumentSms(Fat, icitNone);
    // Print also succeeds when there was nobody to mail. An empty MailedTo is therefore told
    // apart: either no contact was found, or e-mail is switched off altogether.
    if (all)
        ShowMessageDialog(!mail.MailedTo.isEmpty() ? Msg(26036, "Mails sent: %1").arg(mail.MailedTo.size())
                : IsMailOn()                       ? Msg(26037, "The customer has no contact who")
                                                   : Msg(26035, "E-mail is switched off."),
            mkNotice);
    else  // an address without consent fails silently
        ShowMessageDialog(
            Msg(26039, "Not every contact got the mail. Mails sent: %1").arg(mail.MailedTo.size()), mkWarning);
}

// It has three states: empty outside a TCustomerWaits, false inside one, and true once a message
// was held back. Each thread has its own, so a save in another thread is not held up.
static thread_local std::optional<bool> customerWaits;  // and whether something waits for him
TCustomerWaits::TCustomerWaits() { customerWaits = false; }
// Scopes must not be nested: the inner one would empty the state while the outer still counts on
// it. For the same reason WasToBeTold has to be asked while the object is alive.
TCustomerWaits::~TCustomerWaits() { customerWaits.reset(); }
bool TCustomerWaits::WasToBeTold() const { return customerWaits.value_or(false); }

void AfterSaveActions(TGnlFat& Fat, bool KalemlerYuklu, int KaynakTuru, bool YalnizIcIslem)
{
    const auto deed = TIcIslemTipi(KaynakTuru);
    // A caller that wants only the users told has nothing to do here without a deed.
    if (YalnizIcIslem && deed == icitNone)
        return;
    // Only the customer's messages are held back. A deed goes on to the users at once, even inside
    // a TCustomerWaits.
    if (customerWaits && deed == icitNone) {
        customerWaits = true;
        return;
    }
    // Holds the text of the last failure only; an earlier one is overwritten.
    QString failed;
    QStringList reached;
    bool all = true;
    // Each step catches its own error, so that a mail that fails does not keep the SMS or the
    // notification from going out.
    const auto step = [&](const auto& work) {  // one after the other, whatever happens to it
        try {
            work();
        } catch (const std::exception& error) {
            failed = QString::fromUtf8(error.what());
        }
    };
    step([&] {
        // Announced needs the lines to find the depots of a local transfer. They are fetched only
        // if mail is on, the caller has not said that they are loaded, and there are none in
        // memory.
        if (IsMailOn() && !KalemlerYuklu && !Fat.FGnlKalemler.KalemAdedi())
            Fat.KalemleriGetir(false);
        for (const TGnlKalem* line : Announced(Fat, true)) {
            TFaturaBasimObj mail(Fat, true, deed);
            mail.EPostaKalem = line;
            // The guard notes the addresses even when Print throws halfway, so mails already sent
            // are still counted. It is declared after the mail object and therefore runs before
            // that is destroyed.
            const auto counted = qScopeGuard([&] { reached += mail.MailedTo; });
            // The &= keeps an earlier failure in mind while the remaining lines are still mailed.
            all &= mail.Print();
        }
    });
    step([&] { SendDocumentSms(Fat, deed); });
    step([&] { RaiseDocumentNotification(Fat, deed); });
    // A contact may get a mail for several stocks, but is counted and named once.
    reached.removeDuplicates();
    // Results are reported only for messages to the customer and only with an error list; deeds
    // pass without a report.
    if (const bool told = deed == icitNone && Fat.FHata; told && !all)
        Fat.FHata->Ekle(false, 26039, 0, THataTip::htBilgi,
            Msg(26039, "Not every contact got the mail. Mails sent: %1").arg(reached.size()));
    else if (told && !reached.isEmpty())
        Fat.FHata->Ekle(false, 26119, 0, THataTip::htBilgi, Msg(26119, "Mailed to %1.").arg(reached.join(", ")));
    // Raised last, after all steps have run and the error list is filled.
    if (!failed.isEmpty())
        RaiseWarning(failed);
}

// ---- Orders of customers with an account for deliveries: the amount moves between the two

bool PostOrderSubCodeTransfer(TGnlFat& Fat, TBaseARProvider& provider)
{
    const TUstBilgiler& u = Fat.Ust;
    // Nothing to post counts as done: the company has no such link to its accounts, or the total
    // is zero. A missing account code, on the other hand, gives false.
    if (NeededSession().Company().MhHesEnt != 'E' || u.GenelToplam == 0)
        return true;
    if (u.Cari.M_KOD.isEmpty() || u.Siparis.ChKodMKod.isEmpty())
        return false;
    Enteg_rec line;
    line.MGecDK = "DD";
    line.Tarih = line.EvrakTarihi = line.Belge_Tarih = u.Tarih;
    line.Kod = u.Cari.M_KOD;
    line.Aciklama = "SIPARIS NO : " + u.FatIrs_No;
    line.EntegrefKey = PostingKey(u, u.Siparis.ChKod, "S");
    line.Kull_Id = int16_t(NeededSession().User());
    line.KayitTipi = 1;
    line.yontem = 'E';
    line.Belge_No = u.FatIrs_No;
    line.Belge_Tipi = "Fatura";
    // The two lines cancel each other out. For an afSSip of 100 the customer's account gets -100
    // and the account for deliveries +100; for another kind the signs are reversed.
    line.Tutar = u.FtIrSip == afSSip ? -u.GenelToplam : u.GenelToplam;
    provider.AddToAccList(line);
    // Only account and amount change for the second line. Key, date and number stay the same,
    // which keeps the pair together.
    line.Kod = u.Siparis.ChKodMKod;
    line.Tutar = -line.Tutar;
    provider.AddToAccList(line);
    provider.ProcessNewRecord(QString::number(NeededSession().Branch()));
    return true;
}

// ---- Goods of other branches

bool SipSevkYetkiBakiyeYeterli(int Sube, int Depo, const QString& StokKodu, double Miktar, const QString& YapKod)
{
    // A line without a depot has no balance to check and passes.
    if (!Depo)
        return true;
    // An empty YapKod matches each configuration. Of several rows the one with the highest balance
    // decides; balances are not added up.
    const CachedRows stock(NeededSession().Connection().run(
        "select bakiye from sipsevkyetkireh where stok_kodu=$1 and "
        "depo_kodu=$2 and ($3='' or yapkod=$3) and yetsube_kodu=$4 "
        "order by bakiye desc limit 1",
        {StokKodu.toStdString(), std::to_string(Depo), YapKod.toStdString(), std::to_string(Sube)}));
    // A negative amount is treated as 0, so it still needs a balance above zero.
    return stock.Float("BAKIYE") > std::max(Miktar, 0.0);
}

static QString Html(const TGnlFat& fat, const TGnlKalem& line)
{
    const TUstBilgiler& u = fat.Ust;
    QString body = "<table width=\"100%\">";
    const auto row = [&](int label, const QString& value) {
        // Values are escaped because names may contain "<" or "&", which would break the table.
        body += "<tr><td align=\"left\">" + InvoiceText(label).toHtmlEscaped() + "</td><td align=\"left\">"
            + value.toHtmlEscaped() + "</td></tr>";
    };
    row(1592, u.Cari.Kod + ' ' + u.Cari.Isim);
    row(1142, u.FatIrs_No);
    row(503, DateText(u.Tarih));
    row(519, DateText(u.Siparis_Test));
    row(926, DateText(u.OdemeTarihi));
    body += "</table><table width=\"100%\"><tr>";
    // The seven captions stand in the order of the seven values below; a column has to be added or
    // moved in both lists.
    for (const int caption : {500, 1575, 508, 5546, 501, 5517, 519})
        body += "<th>" + InvoiceText(caption).toHtmlEscaped() + "</th>";
    body += "</tr><tr>";
    // The quantity is computed from the working copy of the line where there is one, otherwise
    // from the line itself.
    const TGnlKalem* prepared = fat.FGnlKalemler.GetYedekKalem(fat.FGnlKalemler.KalemIndex(&line));
    for (const QString& value : {QString(line.STra_KOD), QString(line.MALADI), QString::number(line.DEPO_KODU),
             QString::number(line.KalemDetay.SevkSubeDepo),
             FormatNDSValue(fat.FGnlKalemler.HesMik(prepared ? *prepared : line), fat.NDSVal[ndstMiktar]),
             QString(line.KalemDetay.MusteriyeSevk), DateText(line.STra_testar)})
        body += "<td align=\"center\">" + value.toHtmlEscaped() + "</td>";
    return body + "</tr></table>";
}

void SipSevkYetkiBildir(const TGnlFat& Fat)
{
    if (Fat.FAltFat != afSSip || !IsFarkliSubeSipSevk())
        return;
    const int branch = NeededSession().Branch();
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList()) {
        // Only lines that are supplied from a branch depot and already have a dispatch number are
        // reported.
        if (!line->KalemDetay.SevkSubeDepo || line->KalemDetay.SevkBelgeNo.isEmpty())
            continue;
        // A row with depot -1 holds for all depots. The descending order puts the row of the
        // line's own depot before it: for depot 5, the row with 5 comes first and -1 is the
        // fallback.
        const CachedRows wishes(NeededSession().Connection().run(
            "select * from tblsipsevkyetki where yetsube_kodu=$1 and depo_kodu in (-1,$2) order by depo_kodu desc",
            {std::to_string(branch), std::to_string(line->DEPO_KODU)}));
        if (!wishes.Found())
            continue;
        QStringList addresses;
        // single sign-on numbers of users or their own, or plain addresses
        for (const QString& entry : wishes.Text("BILKULLANICI").split(';', Qt::SkipEmptyParts)) {
            bool isNumber = false;
            const int user = entry.trimmed().toInt(&isNumber);
            // A number may fit one user's single sign-on number and another's own number. "is
            // distinct from" is false for the sign-on match, and false sorts first, so that user
            // is taken. It also copes with a null sign-on number.
            const CachedRows card(NeededSession().Connection().run(
                "select email,ssouserid from tblkullanp where $1::int in (ssouserid,kullanici_no) order by "
                "ssouserid is distinct from $1::int limit 1",
                {std::to_string(user)}));
            // What is not the number of a known user is taken as an address as it stands. A known
            // user without an address is left out of the mail, but can still get the notification.
            if (!isNumber || !card.Found())
                addresses += entry.trimmed();
            else if (!card.Text("EMAIL").isEmpty())
                addresses += card.Text("EMAIL");
            if (isNumber && card.Found() && wishes.IsOn("BILMES"))
                SendNotification(wishes.Text("BILMESTITLE"),
                    Msg(5549, "Branch %1 asks for the dispatch of stock")
                        .arg(branch)
                        .arg(QString(line->STra_KOD), QString(Fat.Ust.FatIrs_No)),
                    card.Text("SSOUSERID"));
        }
        // One mail goes out for each line, to all addresses gathered for it, while notifications
        // go to each user separately.
        if (wishes.IsOn("BILEPOSTA"))
            SendEPosta({.To = addresses.join(';'), .Subject = wishes.Text("BILMESTITLE"), .Body = Html(Fat, *line)});
    }
}
