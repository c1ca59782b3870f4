/*
 * Lists the movements of one customer or one stock and leads from a row to its document. A common
 * base form has the grid, printing and keys; each derived form builds its statement in Read,
 * passes it to ShowRows, and turns the focused row into a link in DocumentOfRow. Read remembers
 * what it last showed and returns early if nothing differs, unless DialogKey has set wanted.
 * OpenDocument runs the link, or leaves it in Chosen when the form is modal. The stock form can
 * also serve as a price list, which hands back Price instead.
 */
#include "suite/cards/movement_forms.h"
#include "module/core/format/numbers.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/exchange_rates.h"
#include "module/ui/approval/process.h"
#include "module/ui/controls/variant_search.h"
#include "module/ui/grids/grid_print.h"
#include "module/ui/links/link_actions.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"
#include "suite/cards/card_lookups.h"

THareketFrm::THareketFrm(TComponent* owner, const char* name, int title)
    : TKorForm(owner, name, {.tag = title, .width = 1080, .height = 580, .catalogue = 1})
{
    Position = poMainFormCenter;
    Liste->CustomColumnsEnabled = false;
    Liste->Editable = false;
    Liste->WhenEmpty = Msg(30690, "Type a code above, and press Enter.");
    Liste->OnCellDblClick = Method(this, &THareketFrm::ListeDblClick);
    Liste->OnKeyDown = Method(this, &THareketFrm::ListeKeyDown);
    lblOzet->SetAutoSize(false);
    lblOzet->SetWidth(640);
    btnFiyat->SetVisible(false);
    btnKapat->SetKorButtonType(kbtnClose);
    btnKapat->Cancel = true;
}

void THareketFrm::DoClose(TCloseAction& action)
{
    // A form that is not modal has no caller waiting and frees itself. A modal one has to outlive
    // its closing, because the caller still reads Chosen or Price from it.
    if (!Modal())
        action = caFree;
    TKorForm::DoClose(action);
}

// Ctrl+P prints the list also from the fields above it. F5 shows what has happened meanwhile, and so does Enter behind
// the code.
bool THareketFrm::DialogKey(uint16_t key, unsigned shift)
{
    // Assigned on each key rather than only set, so another key takes back a wish that was not
    // used. It has to be set before the base form handles the key, since that may already lead to
    // Read. Enter counts only in the upper panel; in the list it chooses a row.
    wanted = !shift && (key == VK_F5 || (key == VK_RETURN && UstPnl->Contains(ActiveControl())));
    return key == 'P' && shift == ssCtrl ? Click(*btnYazdir) : TKorForm::DialogKey(key, shift);
}

void THareketFrm::KorDSMes(TNavAction action)
{
    // Nothing is stored here: the post action just starts the reading.
    if (action == naPost)
        Read(this);
}

void THareketFrm::AddColumn(int title, const char* field, int width, TNDSType kind)
{
    Liste->StrColumns.push_back({.Title = InvoiceText(title), .DataField = field, .Width = width, .NDSType = kind});
}

void THareketFrm::ShowRows(const QString& statement, const QString& summary)
{
    // From the first reading on, an empty list means that nothing moved, no longer that a code is
    // awaited. The grid is closed while its statement is exchanged and opened again to run the new
    // one.
    Liste->WhenEmpty = Msg(30691, "No movements.");
    Liste->SetActive(false);
    Liste->SQL.SetText(statement);
    Liste->SetActive(true);
    lblOzet->SetCaption(summary);
}

QVariant THareketFrm::Current(const char* field)
{
    TXQuery& rows = Liste->GridQuery();
    const int row = Liste->FocusedRecord();
    // Without a focused row the value is invalid, which callers read as 0 or an empty text. The
    // value comes from the row that has the focus in the grid, not from the position of the query.
    return row < 0 ? QVariant() : rows.RowValue(row, FieldIndex(rows, field));
}

void THareketFrm::ListeKeyDown(TComponent* sender, uint16_t& key, unsigned shift)
{
    if (key != VK_RETURN || shift)
        return;
    // Cleared before the row is acted on, so that the same Enter is not handled again elsewhere.
    key = 0;
    RowChosen(sender);
}

void THareketFrm::btnYazdirClick(TComponent*) { PrintGrid(Liste->View(), Caption(), {lblOzet->Caption()}); }

void THareketFrm::OpenDocument(TComponent*)
{
    // An empty list and a movement without a document both end in an empty link, and so in the
    // same message.
    const TKorFormLink link = Liste->FocusedRecord() < 0 ? TKorFormLink() : DocumentOfRow();
    if (link.EmptyLink())
        ShowMessageDialog(Msg(30328, "This movement has no document in this module."), mkNotice);
    else if (Modal()) {
        // The link is stored before ModalResult ends the dialog; the caller opens the document,
        // not this form.
        Chosen = link;
        ModalResult = mrOk;
    } else
        link.LinkExecute();
}

// --- of a customer

TCariHareketFrm::TCariHareketFrm(TComponent* owner) : THareketFrm(owner, "CariHareketFrm", 30178)
{
    ConnectLookup(*CARI_KOD, lookups::Customers, InvoiceText(30106));
    AddColumn(30255, "TARIH", 95);
    AddColumn(30329, "BELGE_NO", 150);
    AddColumn(30196, "ACIKLAMA", 290);
    AddColumn(30330, "VADE_TARIHI", 105);
    AddColumn(30331, "BORC", 130, ndstTutar);
    AddColumn(30332, "ALACAK", 130, ndstTutar);
    AddColumn(30191, "BAKIYE", 140, ndstTutar);
    AddColumn(1133, "DOVIZ_TUTARI", 120, ndstDovTutar);
    AddColumn(30497, "DOVIZ_BAKIYESI", 130, ndstDovTutar);
    AddColumn(669, "SUBE_KODU", 60);
    // Leaving a date without changing it costs nothing, as Read compares the bounds with those it
    // showed last.
    Tarih.From->OnExit = Tarih.To->OnExit = Method(this, &TCariHareketFrm::Read);
}

// The amount in the currency that the account is kept in: what he owes is positive.
static SqlPiece ForeignAmount(int currency)
{
    // DOVIZ_TUTAR gets its sign from the debit and credit beside it: a credit of 350 with 10 in
    // foreign currency counts as -10. Movements in another currency count as 0. For an account
    // without a foreign currency the piece is the constant 0, so the statements keep the same
    // columns.
    return {currency ? Sql("CASE WHEN DOVIZ_TURU = %1 THEN SIGN(COALESCE(BORC, 0) - COALESCE(ALACAK, 0)) *"
                           " COALESCE(DOVIZ_TUTAR, 0) ELSE 0 END",
                currency)
                     : QString("0")};
}

// What stands before the first day is carried over in one row, so that the balances go on from there.
static QString StatementOf(const QString& customer, int currency, const TDateBounds& days)
{
    const SqlPiece foreign = ForeignAmount(currency);
    // A sum without grouping gives one row even when nothing lies before the first day, then with
    // balance 0. SIRA 0 places it ahead of that day's numbered movements. Its columns must keep
    // the number and order of those in the second half of the union. Without a first day there is
    // nothing to carry over, and the piece is empty.
    const SqlPiece before{days.from.isValid()
            ? Sql("SELECT %1 TARIH, NULL BELGE_NO, %2 ACIKLAMA, NULL VADE_TARIHI, NULL BORC, NULL ALACAK,"
                  " COALESCE(SUM(COALESCE(BORC, 0) - COALESCE(ALACAK, 0)), 0) BAKIYE, NULL DOVIZ_TUTARI,"
                  " COALESCE(SUM(%4), 0) DOVIZ_BAKIYESI, NULL SUBE_KODU, NULL ACILIS, 0 SIRA"
                  " FROM RAPORCAHAR WHERE CARI_KOD = %3 AND TARIH < %1 UNION ALL ",
                days.from, Msg(30343, "Carried over"), customer, foreign)
            : QString()};
    // The upper bound is the day after the last one, exclusive, so that movements with a time of
    // day on the last day are included: up to 31 March becomes before 1 April.
    const SqlPiece within{(days.from.isValid() ? Sql(" AND TARIH >= %1", days.from) : QString())
        + (days.to.isValid() ? Sql(" AND TARIH < %1", days.to.addDays(1)) : QString())};
    // The balances are summed in the inner query over all movements of the customer, and the days
    // are cut outside it; cutting inside would start them from 0. With a debit of 100 before the
    // first day and a credit of 40 after it, the rows show 100 and then 60. "WHERE TRUE" lets the
    // conditions begin with AND or be missing. ACILIS takes the voucher number from the ninth
    // character of keys that begin with 11A, for DocumentOfRow.
    return Sql(
        "SELECT TARIH, BELGE_NO, ACIKLAMA, VADE_TARIHI, BORC, ALACAK, BAKIYE, DOVIZ_TUTARI, DOVIZ_BAKIYESI, SUBE_KODU,"
        " ACILIS, SIRA FROM (%1SELECT * FROM"
        " (SELECT TARIH, BELGE_NO, %4 ACIKLAMA, VADE_TARIHI, BORC, ALACAK, SUM(COALESCE(BORC, 0) - COALESCE(ALACAK, 0))"
        " OVER SO_FAR BAKIYE, %5 DOVIZ_TUTARI, SUM(%5) OVER SO_FAR DOVIZ_BAKIYESI, SUBE_KODU,"
        " CASE WHEN ENT_REF_KEY LIKE '11A%' THEN CAST(SUBSTR(ENT_REF_KEY, 9) AS INT) END ACILIS,"
        " INC_KEY_NUMBER SIRA FROM RAPORCAHAR CAHAR WHERE CARI_KOD = %2"
        " WINDOW SO_FAR AS (ORDER BY TARIH, INC_KEY_NUMBER ROWS UNBOUNDED PRECEDING)) M WHERE TRUE%3) H"
        " ORDER BY TARIH, SIRA",
        before, customer, within, WFObjProcess::MarkedDescription("CAHAR"), foreign);
}

void TCariHareketFrm::Read(TComponent*)
{
    const QString customer = CARI_KOD->Text().trimmed();
    const TDateBounds within = Tarih.Dates();
    // The wish is taken first in the condition, so it is used up whatever the other comparisons
    // say and cannot force a later reading.
    if (!std::exchange(wanted, false) && customer == shown && within.from == days.from && within.to == days.to)
        return;
    shown = customer;
    days = within;
    TXQuery kept;
    // 0 stands for an account that is not kept in a foreign currency; the amounts, the summary and
    // the two currency columns below all depend on it.
    const int currency =
        kept.RecSQL(Sql("SELECT DOVIZ_TIPI FROM CASABIT WHERE CARI_KOD = %1 AND DOVIZLIMI = 'E'", customer))
        ? kept.Fields(0).AsInteger()
        : 0;
    TXQuery card;
    // Debit and credit are summed within the chosen days, but the balance from the beginning up to
    // the last day, so that it agrees with the last row of the list. After 100 debit before the
    // first day and 40 credit since, the summary says 0, 40 and 60. No row comes back only if the
    // customer himself is missing.
    card.RecSQL(Sql(
        "SELECT CARI_ISIM, D.* FROM CASABIT, (SELECT SUM(BORC) FILTER (WHERE %2), SUM(ALACAK) FILTER (WHERE %2),"
        " SUM(COALESCE(BORC, 0) - COALESCE(ALACAK, 0)), SUM(%4) FROM RAPORCAHAR WHERE CARI_KOD = %1%3) D"
        " WHERE CARI_KOD = %1",
        customer, SqlPiece{days.from.isValid() ? Sql("TARIH >= %1", days.from) : "TRUE"},
        SqlPiece{days.to.isValid() ? Sql(" AND TARIH < %1", days.to.addDays(1)) : QString()}, ForeignAmount(currency)));
    const auto amount = [&](int field) { return FormatNDSValue(card.Fields(field).AsFloat(), 2); };
    const auto offer = [&](const char* field, bool on) {
        if (TGridCol* column = Liste->View().FindCol(field))
            column->Visible = column->Listed = on;
    };
    ShowRows(StatementOf(customer, currency, days),
        card.IsEmpty() ? Msg(30170, "%1 is not defined.").arg(customer)
                       : Msg(30344, "%1    Debit: %2   Credit: %3   Balance: %4")
                             .arg(card.Fields(0).AsString(), amount(1), amount(2), amount(3))
                + (currency ? "   " + amount(4) + ' ' + CurrencyNameOf(currency) : QString()));
    offer("DOVIZ_TUTARI", currency);
    offer("DOVIZ_BAKIYESI", currency);
    offer("SUBE_KODU", NeededSession().Company().MerkezMi && HasBranches());
    for (int i = 0; i < Liste->View().ColCount(); i++)  // the balance runs from day to day
        Liste->View().Cols(i).CanSort = Liste->View().Cols(i).Field == "TARIH";
}

// What a customer or a stock began with. None: the movement came later.
static TKorFormLink OpeningVoucher(const QString& number, const char* field, const QString& code)
{
    return number.isEmpty()
        ? TKorFormLink()
        : TKorFormLink{.ModulNo = 11, .ProgramNo = 990, .Controls = {{"FisNo", number}, {field, code}}};
}

// A movement names only the number. Where a sale and a purchase share it, a debit is the sale's.
TKorFormLink TCariHareketFrm::DocumentOfRow()
{
    // Asked first because the invoice search below uses the branch of the session, where the same
    // number may belong to another document.
    if (const int branch = Current("SUBE_KODU").toInt(); branch != NeededSession().Branch())
        RaiseWarning(Msg(30022, "The document belongs to branch %1: open it there.").arg(branch));
    if (const int opening = Current("ACILIS").toInt())
        return OpeningVoucher(QString::number(opening), "CARI_KOD", shown);
    // The function comes from another library and is skipped if that is not there. It gets the key
    // number of the movement, which is exact, and so goes before the search by document number.
    if (const auto paid = GetModuleDLLProc<TKorFormLink(int)>("CariHareket", "OdemeBelgesi")) {
        const TKorFormLink payment = paid(Current("SIRA").toInt());
        if (!payment.EmptyLink())
            return payment;
    }
    const QString number = Current("BELGE_NO").toString();
    TXQuery invoice;
    // The first row decides. A debit sorts ascending and finds type 1, the sale, before type 2; a
    // credit sorts descending and finds the purchase first. If just one of them exists, it is
    // taken either way.
    if (!invoice.RecSQL(Sql("SELECT FTIRSIP FROM TBLFATUIRS WHERE SUBE_KODU = %1 AND FTIRSIP IN ('1', '2')"
                            " AND FATIRS_NO = %2 AND CARI_KODU = %3 ORDER BY FTIRSIP %4",
            NeededSession().Branch(), number, shown, SqlPiece{Current("BORC").toDouble() > 0 ? "ASC" : "DESC"})))
        return {};
    return TKorFormlinkFactory::GetKorLink(DocumentLinkAction(invoice.Fields(0).AsString(), {}), {number, shown});
}

// --- of a stock

TStokHareketFrm::TStokHareketFrm(TComponent* owner) : THareketFrm(owner, "StokHareketFrm", 30179)
{
    ConnectLookup(*STOK_KODU, lookups::Stocks, InvoiceText(30174));
    ConnectLookup(*CARI_KOD, lookups::Customers, InvoiceText(30106));
    AddColumn(30255, "STHAR_TARIH", 95);
    AddColumn(30329, "FISNO", 140);
    AddColumn(30106, "STHAR_ACIKLAMA", 110);
    AddColumn(30107, "CARI_ISIM", 220);
    AddColumn(30589, "YAPKOD", 120);
    AddColumn(30334, "DEPO_KODU", 65);
    AddColumn(30335, "GIRIS", 95, ndstMiktar);
    AddColumn(30336, "CIKIS", 95, ndstMiktar);
    AddColumn(30337, "STHAR_BF", 110, ndstFiyat);
    AddColumn(30338, "STHAR_NF", 110, ndstFiyat);
    auto& sizes = static_cast<TRehberBtn&>(*FindComponent("YAPKODRehBtn"));
    sizes.LUCustomEdit = YAPKOD.get();
    OfferVariants({});
}

void TStokHareketFrm::OfferVariants(const QString& stock)
{
    // Variants need the company's setting, a code, and a stock that is marked for them; the query
    // runs only when the first two hold.
    const bool has = NeededSession().Company().EsnekYap && !stock.isEmpty()
        && TXQuery().RecSQL(Sql("SELECT 1 FROM STSABIT WHERE STOK_KODU = %1 AND YAPILANDIR = 'E'", stock));
    auto& sizes = static_cast<TRehberBtn&>(*FindComponent("YAPKODRehBtn"));
    SetLookup(sizes,
        {.table = "STOKYAPBAKIYE",
            .columns = {{"YAPKOD", "#30589"}, {"YAPACIK", "#30196"}, {"BAKIYE", "#30191", true}},
            .restriction = {"STOK_KODU = $1", {stock}},
            .caption = InvoiceText(30589)});
    YAPKOD->SetEnabled(has);
    sizes.SetEnabled(has);
    // Without this a variant left from the stock before would go on filtering a stock that has
    // none.
    if (!has)
        YAPKOD->Clear();
    if (TGridCol* column = Liste->View().FindCol("YAPKOD"))
        column->Visible = column->Listed = has;
}

void TStokHareketFrm::OfferPrices()
{
    // The visible button is also the sign of the price mode: RowChosen asks for it to decide
    // between taking a price and opening a document.
    btnFiyat->SetVisible(true);
    btnFiyat->OnClick = Method(this, &TStokHareketFrm::RowChosen);
    STOK_KODU->SetReadOnly(true);  // the price is for the stock of the caller's line
    static_cast<TControl*>(FindComponent("STOK_KODURehBtn"))->SetEnabled(false);
}

// Slips share their letters with transfers.
static SqlPiece MayReadPrices()
{
    // Builds the same keys as the list below, such as "1", "8" or "8X". COALESCE keeps a null out
    // of it, since null would make NOT IN unknown and hide the price.
    const QString kind =
        "COALESCE(STHAR_FTIRSIP, '') || CASE WHEN STHAR_FTIRSIP IN ('8', '9') AND C_YEDEK6 = 'X' THEN 'X' ELSE '' END";
    QStringList closed;
    for (const char* each : {"1", "2", "3", "4", "8", "9", "8X", "9X"})
        if (!MayReadDocuments(QString(each).left(1), QString(each).mid(1)))
            closed += each;
    // With nothing closed the piece is TRUE, because NOT IN needs a list with entries. If "8X"
    // alone is closed, rows of "8" still show their prices.
    return {closed.isEmpty() ? QString("TRUE") : Sql("%1 NOT IN %2", SqlPiece{kind}, closed)};
}

// The latest first: those are the prices that somebody looks for, without VAT whatever the document had. A waybill that
// its invoice took over moved nothing.
void TStokHareketFrm::Read(TComponent*)
{
    const QString stock = STOK_KODU->Text().trimmed(), customer = CARI_KOD->Text().trimmed();
    // Has to run before the variant is read, since it may clear that field. At the first reading
    // shown has no entries, and value(0) then gives an empty text.
    if (shown.value(0) != stock)
        OfferVariants(stock);
    QString variant = YAPKOD->Text().trimmed();
    // A text that is not a code with a balance is looked up among the variants of the stock, and
    // the code replaces it in the field and in the variable alike. If none is found, the text
    // filters as it was typed.
    if (!variant.isEmpty()  // what moved has its code
        && !TXQuery().RecSQL(Sql("SELECT 1 FROM STOKYAPBAKIYE WHERE STOK_KODU = %1 AND YAPKOD = %2", stock, variant)))
        if (const QString code = VariantCodeOf(variant, CodesWithin(lookups::Variants, stock)); !code.isEmpty())
            YAPKOD->SetText(variant = code);
    // The new key is stored in the same step that compares it with the old one. The three parts
    // stay apart in a list, so a stock and a customer cannot run together into the key of another
    // pair.
    if (const QStringList key{stock, customer, variant}; key == std::exchange(shown, key) && !wanted)
        return;
    wanted = false;
    const int branch = NeededSession().Branch();
    TXQuery card;
    card.RecSQL(
        Sql("SELECT STOK_ADI, (SELECT SUM(COALESCE(TOP_GIRIS_MIK, 0) - COALESCE(TOP_CIKIS_MIK, 0)) FROM TBLSTOKPH"
            " WHERE STOK_KODU = %1 AND SUBE_KODU = %2 AND DEPO_KODU = 0 AND (%3 = '' OR YAPKOD = %3)) FROM STSABIT"
            " WHERE STOK_KODU = %1",
            stock, branch, variant));
    // Prices that the user may not read become null in the statement itself, so they do not reach
    // the grid or its print, while the row and its quantity still show. STHAR_ACIKLAMA is matched
    // with the customer's code, and his name is read through it. An empty customer or variant
    // lifts its condition.
    ShowRows(Sql("SELECT STHAR_TARIH, FISNO, STHAR_ACIKLAMA, YAPKOD, DEPO_KODU, CASE WHEN %6 THEN %3 END STHAR_BF,"
                 " CASE WHEN %6 THEN %4 END STHAR_NF, INCKEYNO,"
                 " STHAR_FTIRSIP, C_YEDEK6,"
                 " (SELECT CARI_ISIM FROM TBLCASABIT WHERE CARI_KOD = STHAR_ACIKLAMA) CARI_ISIM,"
                 " CASE STHAR_GCKOD WHEN 'G' THEN STHAR_GCMIK END GIRIS, CASE STHAR_GCKOD WHEN 'C' THEN STHAR_GCMIK "
                 "END CIKIS"
                 " FROM STHAR WHERE STOK_KODU = %1 AND STHAR_GCMIK <> 0 AND (%2 = '' OR STHAR_ACIKLAMA = %2)"
                 " AND (%5 = '' OR YAPKOD = %5) ORDER BY STHAR_TARIH DESC, INCKEYNO DESC",
                 stock, customer, GrossPriceOf("STHAR"), NetPriceOf("STHAR"), variant, MayReadPrices()),
        card.IsEmpty()
            ? Msg(30170, "%1 is not defined.").arg(stock)
            : Msg(30333, "%1    Balance: %2")
                  .arg((card.Fields(0).AsString() + ' ' + variant).trimmed(), FormatAmount(card.Fields(1).AsFloat())));
}

TKorFormLink TStokHareketFrm::DocumentOfRow()
{
    // The prefix has seven characters, so "ACILIS-15" opens voucher 15. Such rows have to be
    // caught before the kind of document is asked for.
    if (const QString number = Current("FISNO").toString(); number.startsWith("ACILIS-"))
        return OpeningVoucher(number.mid(7), "STOK_KODU", shown.value(0));
    const TKorLinkAction kind = DocumentLinkAction(Current("STHAR_FTIRSIP").toString(), Current("C_YEDEK6").toString());
    if (kind == ActNone)
        return {};
    return TKorFormlinkFactory::GetKorLink(kind, {Current("FISNO").toString(), Current("STHAR_ACIKLAMA").toString()});
}

void TStokHareketFrm::RowChosen(TComponent* sender)
{
    if (!btnFiyat->Visible())
        return THareketFrm::RowChosen(sender);
    // A row whose price is hidden, or no focused row, gives 0 here. The price is stored before
    // ModalResult returns control to the caller.
    Price = Current("STHAR_BF").toDouble();
    ModalResult = mrOk;
}
