/*
 * Makes the mail and the SMS about a slip for the customer who gave it. TCekSenetBasimObj opens
 * the slip's rows once, when it is constructed; EPostaHazirlik then sets addresses and subject,
 * and the body comes from StandartEPosta, as a table built here, or from DizaynEPosta, through the
 * design library. The SMS path needs no such object: it opens the rows itself and sends one text
 * to each contact with a phone number.
 */
#include "module/banking/engine/cheques/slip_mail.h"
#include "module/banking/rules/cheques/paper_lists.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/mail/send.h"
#include "platform/system/paths.h"

// Answers who gave them.
static QString OpenSlipForMail(TXQuery& rows, int mdl, const QString& slip)
{
    // The rows stay open in the caller's query for the table or the text. An empty answer means
    // that there are no rows or that the first one names no giver.
    const bool found = rows.RecSQL(
        Sql("Select * From TBL%1 Where SUBE_KODU = %2 And SC_ALB_NO = %3 Order By VADETRH, SC_NO",
            SqlPiece{CekSenetTabloAdi(mdl)}, NeededSession().Branch(), slip));
    return found ? rows.FieldByName("SC_VERENK").AsString() : QString();
}

// ---- Mail

TCekSenetBasimObj::TCekSenetBasimObj(int mdl, const QString& BordroNo)
    : TDizaynBasimObj(true, icitNone), mdl(mdl), slip(BordroNo), giver(OpenSlipForMail(rows, mdl, BordroNo))
{}

int TCekSenetBasimObj::GetModulID() const { return kSlipDesigns; }
QString TCekSenetBasimObj::GetDLLName() const { return kChequeDesignLibrary; }

void TCekSenetBasimObj::EPostaHazirlik()
{
    EPostaDisIslemTipi = disitCSAlVer;
    IrtibatList = GetCariEmailAddressesForDesign(giver, disitCSAlVer);
    // The subject is the same for cheques and notes, in English "Cheque Note Slip received
    // details"; the page title from SlipMailTitle tells them apart.
    EPostaKonu = QStringList{Msg(9, 1059, "Cheque"), Msg(9, 1060, "Note"), Msg(9, 1057, "Slip received"),
        Msg(9, 1058, "details")}
                     .join(' ');
}

void TCekSenetBasimObj::StandartEPosta()
{
    GorselMi = false;
    HTMLContent = BordroEPostaGovdesi(mdl, rows);
}

void TCekSenetBasimObj::DizaynEPosta()
{
    constexpr int received = 1;
    TBasisClass& session = NeededSession();
    const QString table = CekSenetTabloAdi(mdl);
    // The design decides which library function is used: a visual one goes out as PDF by way of
    // the temporary folder, another as HTML. Where the library lacks the function, the call is
    // skipped and HTMLContent stays as it was.
    GorselMi = IsVisualDesign(EPostaDizaynId);
    if (const auto asPdf = GetProcFromDLL<TBordroEPostaBasimWithPDF>("EPostaBasimWithPDF"); asPdf && GorselMi)
        asPdf(session, kSlipDesigns, table, slip, received, EPostaDizaynId, GetTempFolder(), HTMLContent);
    if (const auto asHtml = GetProcFromDLL<TBordroEPostaBasim>("EPostaBasim"); asHtml && !GorselMi)
        asHtml(session, kSlipDesigns, table, slip, received, EPostaDizaynId, HTMLContent);
}

static QString SlipMailTitle(int mdl)
{
    const QString received = Msg(9, 1057, "Slip received"), own = Msg(9, 1058, "details");
    const QString cheque = Msg(9, 1059, "Cheque"), note = Msg(9, 1060, "Note");
    switch (mdl) {
    case mdMusteriSenet: return note + ' ' + received;
    case mdMusteriCek: return cheque + ' ' + received;
    case mdBorcSenet: return note + ' ' + own;
    case mdBorcCek: return cheque + ' ' + own;
    default: return received;
    }
}

// The numbers select a layout in CekSenetHtmlTablosu and must change together with it.
static int SlipMailLayout(int mdl)
{
    switch (mdl) {
    case mdMusteriSenet: return 1;
    case mdMusteriCek: return 3;
    case mdBorcSenet: return 5;
    case mdBorcCek: return 6;
    default: return 0;
    }
}

QString BordroEPostaGovdesi(int mdl, TXQuery& Satirlar)
{
    // The query may stand anywhere after earlier use, and the giver is read from the current row.
    Satirlar.First();
    if (Satirlar.IsEmpty() || Satirlar.FieldByName("SC_VERENK").AsString().isEmpty())
        return {};
    THTML page;
    page.InitPage(SlipMailTitle(mdl));
    CekSenetHtmlTablosu(page, Satirlar, SlipMailLayout(mdl));
    page.DonePage();
    return page.GetHtmlText();
}

// ---- SMS

// Everybody is tried, whoever could not be reached.
void BordroSMSGonder(int mdl, const QString& BordroNo)
{
    TXQuery rows;
    const QString giver = OpenSlipForMail(rows, mdl, BordroNo);
    if (giver.isEmpty())
        return;
    // Made once before the loop, so every contact gets the same text.
    const QString text = OrtalamaVadeMetni(rows, Msg(9, 1057, "Slip received"));
    // Has to be a named object outside the loop: it lives until the function ends and so spans all
    // the sends.
    const TMailBatch failuresTogether;
    for (const TMailList& contact : GetCariEmailAddressesForDesign(giver, disitCSAlVer, tipSMS))
        if (!contact.PhoneNumber.trimmed().isEmpty())
            SendSmsByLibrary({contact.PhoneNumber, text, BordroNo, giver, contact.AuthorizedPerson});
}
