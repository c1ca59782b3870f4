/*
 * Turns a trade document into the named values and lists that a print design reads. DesignDataOf
 * creates one DocumentFields object, whose Make fills a shared TDesignData: first the company and
 * the parties, then the header, instalments, sources, totals and lines. Where an e-document
 * supplies a title, number, party or shipment detail, that is preferred to what the document or
 * card holds. The steps of Make depend on each other, because later ones overwrite or blank fields
 * that earlier ones added. DesignModuleOf and PrintKeyOf stand apart from this and need only the
 * document's header and customer.
 */
#include "module/reports/rules/print/document_fields.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/admission.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/document/returns/sent_back.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/reports/rules/print/field_group.h"
#include "module/reports/rules/print/line_fields.h"
#include "module/reports/rules/print/printed_edocument.h"
#include "module/reports/rules/print/total_fields.h"

// The families of designs.
enum TDesignModule {
    // DesignModuleOf gives these numbers out as DIZAYNTIPI, so a new family needs a number of its
    // own and the present ones must stay as they are.
    dmSalesInvoice = 1,
    dmPurchaseInvoice = 2,
    dmSalesWaybill = 3,
    dmPurchaseWaybill = 4,
    dmCustomerOrder = 5,
    dmSupplierOrder = 6,
    dmTransfer = 7,
    dmSlip = 8,
    dmSalesRequest = 25,
    dmPurchaseRequest = 26,
    dmSalesOffer = 27,
    dmPurchaseOffer = 28,
};

int DesignModuleOf(const TGnlFat& document)
{
    // Several kinds share a family: proformas use the designs of invoices, and both slip
    // directions use one. A kind that is not listed gets 0.
    switch (document.Ust.FtIrSip) {
    case afSFat:
    case afSProforma:
    case afSBirIrs: return dmSalesInvoice;
    case afAFat:
    case afAProforma:
    case afAKProforma: return dmPurchaseInvoice;
    case afSIrs:
    case afSSIrs:
    case afSPSIrs: return dmSalesWaybill;
    case afAIrs:
    case afSAIrs:
    case afSPAIrs: return dmPurchaseWaybill;
    case afDepo:
    case afLokalDepo: return dmTransfer;
    case afASip: return dmSupplierOrder;
    case afSSip: return dmCustomerOrder;
    case afAmbarG:
    case afAmbarC: return dmSlip;
    case afAlTalep: return dmPurchaseRequest;
    case afAlTeklif: return dmPurchaseOffer;
    case afSatTalep: return dmSalesRequest;
    case afSatTeklif: return dmSalesOffer;
    }
    return 0;
}

QString PrintKeyOf(const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    // All five values go into one arg() call, which fills the places in a single pass, so a
    // percent sign with a digit inside a number or code is not taken for a place. The EFATURA
    // element is left out altogether for other customers.
    return QString("<YERKODU>%1</YERKODU>%2<TIP>%3</TIP><NO>%4</NO><CARI>%5</CARI>")
        .arg(QString::number(u.Sube), document.EFaturaCarisiMi() ? "<EFATURA>1</EFATURA>" : "",
            QString(AltFatKod[u.FtIrSip]), QString(u.FatIrs_No), QString(u.Cari.Kod));
}

namespace {
// Serves one document and one call of Make, since Make moves the collected data out at its end.
class DocumentFields : TFieldGroup {
public:
    using TFieldGroup::TFieldGroup;

    TDesignData Make(const TGnlKalem* onlyLine)
    {
        data.Title = Title() + ' ' + u.FatIrs_No;
        data.LogKey = PrintKeyOf(document);
        // A negative branch belongs to no single one, so the company fields are then taken from
        // the session's branch.
        AddCompanyFields(data.Values, u.Sube < 0 ? NeededSession().Branch() : u.Sube);
        // Must come before the parties and the header, which both look at place.
        ReadPlaceInHouse();
        // Such a transfer has only the walk-in code as its customer, so an empty card is printed
        // in its place.
        const bool stays = Kind() == afLokalDepo && u.Cari.Kod == kWalkIn;  // goods on their way through the own house
        Party("Cari.", place ? *place : stays ? TCariMas() : u.Cari);
        Party("Teslim.", u.TesCari);
        // Runs while only company and party fields exist; the header fields added next are
        // therefore not touched here and look up the sent values themselves.
        TakeSentParties();
        Header();
        // Has to follow Header(), because it may blank the due date that Header() added.
        Instalments();
        Sources();
        AddTotalFields(document, data);
        data.Lists["Kalemler"] = LinesOnPaper(document, onlyLine, electronic.Goods);
        // data is a member, so it would be copied on return without the explicit move.
        return std::move(data);
    }
private:
    void Add(std::initializer_list<TDesignField> fields) { data.Values.insert(data.Values.end(), fields); }
    QString Title() const
    {
        // The order of the tests matters: proformas share a family with invoices and must be
        // caught before the general caption at the end. afSBirIrs is named for the same reason, as
        // its family is the sales invoice although it is titled a delivery note.
        if (!electronic.Title.isEmpty())
            return electronic.Title;
        if (OneOf(Kind(), {afSProforma, afAProforma, afAKProforma}))
            return Msg(26038, "Proforma invoice");
        if (module == dmSalesWaybill || Kind() == afSBirIrs)
            return Msg(26030, "Delivery note");
        if (Kind() == afLokalDepo)
            return Msg(4703, "Local depot transfer");
        return GetAltFatCaption(module == dmPurchaseWaybill ? afAIrs : Kind());
    }

    void Party(const std::string& role, const TCariMas& card)
    {
        // The role is the prefix of each name, so "Teslim." gives "Teslim.Kod", "Teslim.Unvan" and
        // so on. The title for e-documents wins over the card's name when it is filled.
        Add({{role + "Kod", card.Kod}, {role + "Unvan", card.EBelgeUnvan.isEmpty() ? card.Isim : card.EBelgeUnvan},
            {role + "Adres", card.Adres}, {role + "Ilce", card.Ilce}, {role + "Il", card.Il},
            {role + "PostaKodu", card.POSTAKODU}, {role + "Telefon", card.Tel},
            {role + "VergiDairesi", card.Vergi_Dairesi}, {role + "VKN", card.Vergi_Numarasi},
            {role + "TCKN", card.TCKimlikNo}});
    }

    // Cards have changed since: what was sent stays.
    void TakeSentParties()
    {
        // A sent party value replaces the card's only if the document names that party. With an
        // empty delivery customer, the "Teslim." fields keep what Party() wrote. A place in the
        // house is not overwritten either, and fields with other prefixes are replaced whenever a
        // sent value exists.
        for (TDesignField& field : data.Values) {
            const bool named = field.Name.starts_with("Cari.") ? !place && !u.Cari.Kod.isEmpty()
                : field.Name.starts_with("Teslim.")
                ? !u.TesCari.Kod.isEmpty()
                : true;
            if (const auto sent = electronic.Parties.find(field.Name); named && sent != electronic.Parties.end())
                field.Value = sent->second;
        }
    }

    // When and by whom. An object that has just been saved has not read its row.
    std::pair<QDateTime, QString> Written() const
    {
        if (u.KayitTarihi.isValid())
            return {u.KayitTarihi, u.KayitYapanKullanici};
        const CachedRows row(Database().run(Sql("Select KAYITTARIHI, KAYITYAPANKUL From %1 Where SUBE_KODU = %2 And "
                                                "FTIRSIP = %3 And FATIRS_NO = %4 And CARI_KODU = %5",
            SqlPiece{AltFatUstTablo[u.FtIrSip]}, u.Sube, AltFatKod[u.FtIrSip], QString(u.FatIrs_No),
            QString(u.Cari.Kod))
                                                .toStdString()));
        // No row means that the document is not stored yet, so the present moment and the
        // session's user stand in.
        if (!row.Found())
            return {QDateTime::currentDateTime(), NeededSession().State().KorvanUserName};
        return {row.Date("KAYITTARIHI"), row.Text("KAYITYAPANKUL")};
    }

    // A slip may name a cost centre, a stock or a group in the place of a customer.
    void ReadPlaceInHouse()
    {
        TXQuery q;
        QString named;  // "code :  account : name"
        // The tests run from left to right, so the lookup is made only for slips whose CikisYeri
        // is not F. When it fails, place stays empty and the customer's card is printed.
        if (!IsSlip(Kind()) || u.CikisYeri == 'F' || !GetMasrafAciklama(q, u.CikisYeri, u.Cari.Kod, true, named))
            return;
        place.emplace();
        place->Kod = u.Cari.Kod;
        // The last part is the name: "100 :  770 : Freight" gives "Freight".
        place->Isim = named.section(" : ", -1).trimmed();
    }

    QString PartyRole() const
    {
        // place is tested first, since a slip that names one has no buyer or seller. The letters
        // M, S and A choose the word, and the rest are called a group.
        if (place)
            return u.CikisYeri == 'M' ? Msg(1038, "Expense")
                : u.CikisYeri == 'S'  ? Msg(500, "Stock code")
                : u.CikisYeri == 'A'  ? Msg(3227, "Main group")
                                      : Msg(3228, "Group");
        if (IsTransfer(Kind()))  // nothing is sold
            return Msg(26029, "Other party");
        return GoesOut(Kind()) ? Msg(26031, "Buyer") : Msg(26032, "Seller");
    }

    void Header()
    {
        // Approval is settled before the unsaved mark, so that a waiting document prints only as
        // unapproved.
        const bool unapproved = !IsApproved(u.OnayTipi);
        const bool unsaved = u.Update_Kodu == 'Y' && !unapproved;  // one that waits for approval has that mark too
        const bool ordered = IsOrder(Kind()) || IsRequestOrOffer(Kind());
        const bool shipped = module == dmSalesWaybill || module == dmPurchaseWaybill || IsTransfer(Kind());
        const auto [written, writer] = Written();
        // The number of the e-document goes before the one kept in the header. Below, it is
        // blanked when it equals the document's own number, so that the same number is not printed
        // twice.
        const QString official = electronic.Number.isEmpty() ? QString(u.Gib_Fatirs_No) : electronic.Number;
        // Dates that do not apply to the kind are passed as invalid ones. A time of exactly 00:00
        // is treated as a date without a time and leaves Saat empty. For shipped goods, SevkTarihi
        // falls back to the document's date when no actual one was entered.
        Add({{"Baslik", Title()}, {"No", u.FatIrs_No},
            {"ResmiNo", official == QString(u.FatIrs_No) ? QString() : official}, {"Ettn", electronic.Ettn},
            {"Karekod", electronic.SquareCode}, {"EBelgeUyarisi", electronic.Warning}, {"Tarih", u.Tarih},
            {"Saat", written.time() == QTime(0, 0) ? QDateTime() : written},
            {"Vade", IsInvoice(Kind()) ? u.OdemeTarihi : QDateTime()},
            {"TeslimTarihi", ordered ? u.Siparis_Test : QDateTime()},
            {"SevkTarihi",
                !shipped                       ? QDateTime()
                    : IsZeroDate(u.FiiliTarih) ? u.Tarih
                                               : u.FiiliTarih},
            {"CariRolu", PartyRole()}, {"CariDegil", DesignFlag(place.has_value())},
            {"Iade", DesignFlag(IsReturn(u.Tipi))}, {"Kaydedilmedi", DesignFlag(unsaved)},
            {"Onaylanmadi", DesignFlag(unapproved)}, {"KdvDahil", DesignFlag(u.KDV_Dahilmi)},
            {"Istisna", u.EfatOzelKod ? QString::number(u.EfatOzelKod) + ' ' + u.EfatOzelKodAciklama : QString()},
            {"Proje", u.Proje_Kodu}, {"Plasiyer", u.Pla_Kodu}, {"Aciklama", u.Aciklama}, {"Duzenleyen", writer},
            {"KalemAdedi", QString::number(lines.KalemAdedi())}});
        Shipment();
        std::vector<TDesignRow>& notes = data.Lists["Notlar"];
        // Notes are numbered from 1. With import costs, notes 4 to 8 are skipped, while 1 to 3 and
        // those from 9 on are still printed.
        const bool import = HoldsImportCosts(u.ExternalRefId);
        for (int i = 1; i <= int(document.Ek.Acik.items.size()); i++)
            if (const QString& note = document.Ek.Acik[i]; !note.isEmpty() && !(import && i >= 4 && i <= 8))
                notes.push_back({{"Not", note}});  // those hold the figures of the import
    }

    void Shipment()
    {
        const TEIrsEkBilgiler& typed = document.EIrsEkBilgiler;
        // Each detail is chosen by itself, so a sent plate can stand beside a typed carrier.
        const auto sentOr = [](const QString& sent, const QString& own) { return sent.isEmpty() ? own : sent; };
        Add({{"SevkZamani", electronic.Departure.isValid() ? electronic.Departure : typed.SEVKTAR},
            {"AracPlakasi", sentOr(electronic.Plate, typed.LICENSEPLATEID)},
            {"Tasiyici", sentOr(electronic.Carrier, typed.CARRIERNAME)},
            {"Sofor",
                sentOr(electronic.Drivers, (typed.DPERSON1FIRSTNAME + ' ' + typed.DPERSON1FAMILYNAME).trimmed())}});
    }

    // Waybills with their dates, and orders.
    void Sources()
    {
        QStringList waybills, orders;
        for (const TGnlKalemPtr& line : lines.KlmList()) {
            // The waybill number is joined with its date before duplicates are removed, so one
            // number with two dates is listed twice. On other kinds than invoices, the lines add
            // no waybills.
            if (IsInvoice(u.FtIrSip) && !line->Irsaliyeno.isEmpty())
                waybills += (line->Irsaliyeno + ' ' + DateText(line->Irsaliyetar)).trimmed();
            if (!line->STra_SIPNUM.isEmpty())
                orders += line->STra_SIPNUM;
        }
        waybills.removeDuplicates();
        orders.removeDuplicates();
        // Used only when no line names a waybill.
        if (waybills.isEmpty())
            waybills = document.Waybills.EskiIrsListe;
        const bool movesGoods = std::ranges::any_of(lines.KlmList(),
            [&](const TGnlKalemPtr& line) { return MovesStock(document, *line) && line->STra_GCMIK > 0; });
        // IrsaliyeYerine marks a sales invoice that stands in for a waybill: none is listed, and
        // at least one line with a positive quantity moves stock.
        Add({{"Irsaliyeler", waybills.join(", ")},
            {"IrsaliyeYerine", DesignFlag(Kind() == afSFat && waybills.isEmpty() && movesGoods)},
            {"Siparisler", orders.join(", ")}, {"IadeEdilenler", ReturnedInvoices().join(", ")}});
    }

    // Whose goods come back, as their seller calls them.
    QStringList ReturnedInvoices() const
    {
        QStringList invoices;
        if (!IsReturn(u.Tipi))
            return invoices;
        const QHash<QString, QString> official = OfficialNumbersOfReturned(document);
        // The official number is printed where one is known, otherwise the number in the line.
        // Several lines returned from one invoice give a single entry.
        for (const TGnlKalemPtr& line : lines.KlmList())
            if (const QString number = line->KalemDetay.IadeFaturaNo; !number.isEmpty())
                invoices +=
                    (official.value(number, number) + ' ' + DateText(line->KalemDetay.IadeFaturaTarihi)).trimmed();
        invoices.removeDuplicates();
        return invoices;
    }

    // When the customer's account expects its parts. One alone is the due date above.
    void Instalments()
    {
        // Asking for the list creates it, so "Vadeler" exists, though empty, on kinds that have no
        // instalments.
        std::vector<TDesignRow>& dues = data.Lists["Vadeler"];
        if (!IsInvoice(Kind()))
            return;
        // Parts due on the same day are summed into one row, so two parts on day 30 count as one
        // due date and the list stays empty.
        const CachedRows rows(Database().run(Bind(
            "Select ODEMEGUNU, Sum(TUTAR) TUTAR From TBLFATUVADE Where SUBE_KODU = %1 And FKOD = %2 And FATIRSNO = %3"
            " And CKOD = %4 Group By ODEMEGUNU Order By ODEMEGUNU",
            u.Sube, AltFatKod[u.FtIrSip], u.FatIrs_No, u.Cari.Kod)));
        // ODEMEGUNU counts days from the document's date: for 1 March, 30 and 60 give 31 March and
        // 30 April.
        for (int i = 0; rows.RowCount() > 1 && i < rows.RowCount(); i++)
            dues.push_back(
                {{"Vade", u.Tarih.addDays(rows.Integer("ODEMEGUNU", i))}, {"Tutar", Money(rows.Float("TUTAR", i))}});
        // With several dates listed, a single due date would mislead, so it is emptied. The result
        // of find is used unchecked, which relies on Header() having added "Vade".
        if (!dues.empty())
            std::ranges::find(data.Values, "Vade", &TDesignField::Name)->Value = QString();
    }

    // These initialisers read document, which the base class has set by then.
    const int module = DesignModuleOf(document);
    const TPrintedEDocument electronic = EDocumentOf(document);
    std::optional<TCariMas> place;
    TDesignData data;
};
}

TDesignData DesignDataOf(const TGnlFat& document, const TGnlKalem* onlyLine)
{
    // Needs a name, so that it lives until Make has returned; an unnamed object would be gone
    // before the first text is fetched.
    const TWordsOnPaper turkish;
    return DocumentFields(document).Make(onlyLine);
}
