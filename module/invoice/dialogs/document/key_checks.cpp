// What the dialog of a document's key asks before anything is written. What binds a document to its customer (orders,
// deliveries, offers) is asked by the operation itself.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/dialogs/document/key_dialog.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/questions.h"

// Always returns false, so that a check can end in "return Refuse(...)" or "ok || Refuse(...)". An
// empty text only moves the focus, for cases where the reason is already known to the user or in
// the error list.
bool TGnlFatExt::Refuse(TWinControl* field, const QString& text)
{
    if (!text.isEmpty())
        fat.FHata->Ekle(true, 0, 0, THataTip::htIkaz, text);
    FocusAndSelect(field, true);
    return false;
}

// The checks run in order and stop at the first refusal, so the user gets one reason and one
// focused field at a time. The date comes early because the checks of the series and the delivery
// customer use it.
bool TGnlFatExt::Allowed()
{
    if (edtTesKod->Visible() && chbTeslimCariDegissin->Checked() && edtTesKod->Text().trimmed().isEmpty())
        return Refuse(edtTesKod, Msg(3109, "The linked customer is missing."));
    if (!Date().isValid())
        return Refuse(Tarih, Msg(23303, "The date is missing."));
    if (!NumberIsFree() || !SeriesFits() || !ProformaSeriesFits() || !SeriesHasNoGap() || !CustomerIsUsable()
        || !DeliveryFits() || !TaxpayerStays(true) || !CurrencyFits())
        return false;
    return !ResmiBelgeNo->Visible() || !ResmiBelgeNo->Text().trimmed().isEmpty() || Refuse(ResmiBelgeNo, {});
}

// Suppliers number their documents themselves: two of them may use one number.
bool TGnlFatExt::NumberIsFree()
{
    const QString number = Numara->Text();
    if (number.isEmpty())
        return Refuse(Numara, Msg(9757, "The document number is missing."));
    // A change of customer keeps the number, and the search would find the document itself.
    if (operation == fiKodDegis)
        return true;
    // For these two kinds the search is narrowed to the typed supplier; for the others no customer
    // is passed.
    const bool suppliers = kind == afAFat || kind == afAIrs;
    const auto taken = [&](TAltFat among) {
        return CheckDocumentExists(*Query, among, number, false, suppliers ? CariKod->Text() : QString());
    };
    if (taken(kind) || (kind == afSIrs && taken(afSSIrs)) || (kind == afAIrs && taken(afSAIrs)))  // also invoiced ones
        return Refuse(Numara, Msg(4046, "There is a document of this number"));
    // NumberTakenMessage answers with the number of a text, and 0 means that nothing stands
    // against the number.
    if (const int taken = operation != fiSatIrs ? NumberTakenMessage(kind, number) : 0)
        return Refuse(Numara, InvoiceText(taken));
    return true;
}

// The series of e-invoices is that of the customers who take them.
bool TGnlFatExt::SeriesFits()
{
    if (kind != afSFat || !fat.EFaturaVar)
        return true;
    // A copy is judged by whether the customer takes e-invoices today, the other operations by the
    // date of the document.
    const bool ofSeries = IsEfatSeri(*prm, Numara->Text(), nullptr, false, false, false, false),
               takes = GetEfatCariTarih(Customer(), operation == fiKopyala ? Today() : fat.Ust.Tarih);
    // Series and customer agree if both or neither are of e-invoices. A customer who takes them
    // with a number outside the series is refused only for fiSatFat, at the number; a number of
    // the series for one who doesn't take them is refused at the customer.
    if (operation == fiSatFat && takes && !ofSeries) {
        QString series;
        GetDocumentSeri(*prm, series);
        return Refuse(Numara, "E-Fatura Carisi İçin Belge Numarası " + series + " serisi ile başlamalıdır");
    }
    return !ofSeries || takes || Refuse(CariKod, "Bu Seri EFatura Carileri İçin Kullanılmaktadır!");
}

// A proforma becomes an export invoice and needs its series. Goods that the customer exports himself are invoiced at
// home. 0: the number fits.
static int ProformaSeriKontrol(
    const PARAM& prm, const QString& number, const TCariMas& customer, const TUstBilgiler& header)
{
    const auto ofSeries = [&](bool exports) { return IsEfatSeri(prm, number, nullptr, false, false, exports, false); };
    // Outside these two export types only one rule applies: with EFATIHRACAT on, the number must
    // be of the export series, else 4042.
    if (header.Exporttype != ftIhrKayit && header.Exporttype != ftIhrKurFarki)
        return prm.EFATIHRACAT && !ofSeries(true) ? 4042 : 0;
    if (prm.EFATIHRACAT && IsEfatSeri(prm, number, nullptr, false, false, true, true))  // whatever numbers exports take
        return 4043;
    if (prm.EFATUYGULANSIN != 'E')
        return 0;
    const bool takes = GetEfatCariTarih(customer, header.Tarih);
    // Both true or both false gives 0. A customer who takes e-invoices with a number outside their
    // series gives 4042, the reverse 4055.
    return takes == ofSeries(false) ? 0 : takes ? 4042 : 4055;
}

bool TGnlFatExt::ProformaSeriesFits()
{
    if (kind != afSProforma || IsNumaraKontrolYapma())
        return true;
    // Both numbers have to fit, and the focus goes to the first that does not.
    for (TEdit* field : {Numara.get(), ResmiBelgeNo.get()})
        if (const int refusal = ProformaSeriKontrol(*prm, field->Text(), Customer(), fat.Ust))
            return Refuse(field, GetModuleMessageText(refusal, 1));
    return true;
}

// Mode 1 asks, mode 2 refuses.
std::optional<QString> SeriesGapRefusal(
    TEBelge electronic, const PARAM& prm, TAltFat kind, const QString& number, const QDateTime& date)
{
    // Each kind of electronic document has its own setting. Whatever is none of the three gets
    // mode 0 and is not checked.
    const int mode = electronic == ebEFatura ? prm.EFatBelgeKont
        : electronic == ebEArsiv             ? prm.EARSIVBELGEKONT
        : electronic == ebEIrsaliye
        ? prm.EIrsBelgeKont
        : 0;
    QString missing;
    // Checking stops here if the mode is neither 1 nor 2 or if the series has no gap; otherwise
    // missing holds the number to be named.
    if ((mode != 1 && mode != 2) || BelgeTarihKontrol(number, missing, electronic, kind, date))
        return {};
    const QString text = Msg(5302, "The series lacks the number %s").replace("%s", missing) + "\r\n";
    if (mode == 2)
        return text + Msg(-6808, "You cannot continue.");
    // The empty braces give an optional without a value, which lets the number pass.
    if (ShowMessageDialog(text + Msg(3044, "Do you want to continue?"), mkYesNo) == mrYes)
        return {};
    // This optional does hold a value, an empty text: the user has said no himself, so
    // SeriesHasNoGap refuses without a further message.
    return QString();
}

bool TGnlFatExt::SeriesHasNoGap()
{
    // A change of customer leaves the number as it is, so it can open no gap.
    const auto refusal =
        operation == fiKodDegis ? std::nullopt : SeriesGapRefusal(GetEBelge(fat), *prm, kind, Numara->Text(), Date());
    return !refusal || Refuse(Numara, *refusal);
}

// Serves both the OK button and CariKodExit, which calls it as soon as the code is left.
bool TGnlFatExt::CustomerIsUsable()
{
    const QString code = CariKod->Text(), second = fat.Ust.Cari_Kod2;
    // NameOfAccount returns an empty text for an unknown code. A disabled field is not looked up,
    // since the user can't correct it.
    if (CariKod->Enabled() && NameOfAccount().isEmpty())
        return Refuse(CariKod, Msg(3179, "There is no such code."));
    // Slips with another exit place carry the code of an expense, a stock or the like, to which
    // the locks of customers do not apply.
    if (IsSlip() && fat.Ust.CikisYeri != 'F')
        return true;
    if (IsCariKilitli(*Query, code, 1, kind, 0))
        return Refuse(CariKod, Msg(3293, "The customer is locked."));
    // The dialog has no field for the second customer, so the focus goes to the number and the
    // text names the code.
    if (kind == afLokalDepo && !second.isEmpty() && IsCariKilitli(*Query, second, 1, kind, 0))
        return Refuse(Numara, second + ' ' + GetModuleMessageText(1369, 255));
    // CheckCariAltKod receives the error list itself, hence the refusal without a text.
    return IsRequestOrOffer(kind) || !CheckCariAltKod(*Query, fat.FHata, code) || Refuse(CariKod, {});
}

bool TGnlFatExt::DeliveryFits()
{
    const QString code = ChosenReceiver(), payer = CariKod->Text();
    TCariMas receiver;
    // No other receiver was asked for, so there is nothing to check.
    if (code.isEmpty())
        return true;
    // The flag tells the lookup that the code is that of a separate delivery customer; it is off
    // if the payer himself receives the goods.
    if (!CariBilgiGetir(code, receiver, *Query, {.deliveryCustomer = code != payer}))
        return Refuse(edtTesKod, code + ' ' + Msg(3235, "is not the code of a customer."));
    const int refusal = WhyNotDelivered(fat, receiver, payer, Date());
    return !refusal || Refuse(edtTesKod, InvoiceText(refusal));
}

// Asks by the keys that the document has now, not by what is typed, so the answer does not change
// while the user edits the fields.
bool TGnlFatExt::HasEInvoice() const
{
    return IsEfaturaRecord(fat.Ust.FatIrs_No, fat.Ust.Cari.Kod, kind, false, fat.Ust.TesCari.Kod);
}

// What the tax office has seen moves only between the accounts of one taxpayer.
bool TGnlFatExt::TaxpayerStays(bool ask)
{
    const TUstBilgiler& u = fat.Ust;
    // These operations, or an unchanged code, do not move the document to another account.
    if (operation == fiNoDegis || operation == fiKopyala || CariKod->Text() == u.Cari.Kod)
        return true;
    // Compares the typed account with the tax and identity numbers of the present customer. It is
    // a lambda so that the lookup runs only once an electronic document is found.
    const auto same = [&] { return VergiNoKayitli(CariKod->Text(), u.Cari.Vergi_Numarasi, u.Cari.TCKimlikNo); };
    if (HasEInvoice() && !same())
        return Refuse(CariKod, Msg(5319, "An e-invoice can only move to an account"));
    if (operation != fiKodDegis || !IsEArsivRecord(u.FatIrs_No, kind, false))
        return true;
    // CariKodExit passes false and so skips this question while the user is still typing; OK
    // passes true. A no ends the check without a message.
    if (ask && ShowMessageDialog(Msg(4064, "The document is an e-archive invoice."), mkYesNo) != mrYes)
        return false;
    return same() || Refuse(CariKod, Msg(4063, "An e-archive invoice can only move to an"));
}

// A customer whose account is kept in foreign currency takes only such prices; others may be denied them.
bool TGnlFatExt::CurrencyFits()
{
    // Depends on the order of the kinds: those after afAIrs are left out unless they are orders. A
    // code without a row in CASABIT has no currency rule and passes.
    if (operation == fiNoDegis || operation == fiKopyala || (kind > afAIrs && !IsOrder(kind))
        || !Query->RecSQL(Sql("Select DOVIZLIMI, DOVIZ_TIPI From CASABIT Where CARI_KOD = %1", CariKod->Text())))
        return true;
    const bool foreign = Query->Fields(0).AsString() == "E", hasCurrency = Query->Fields(1).AsInteger() != 0;
    const auto any = [&](auto fits) {
        return std::ranges::any_of(fat.FGnlKalemler.KlmList(), [&](const TGnlKalemPtr& line) { return fits(*line); });
    };
    // A line counts as local if it has a price but no foreign one: STra_BF 100 with STra_DOVFIAT 0
    // does, STra_BF 0 does not. Lines of the group KURFARKI are exempt.
    const auto local = [](const TGnlKalem& line) {
        return line.STra_BF != 0 && line.STra_DOVFIAT == 0 && line.STOK_GRKOD != "KURFARKI";
    };
    if (foreign && hasCurrency && prm->DOVIZ_TAKIP == 'E' && any(local))
        return Refuse(CariKod, Msg(1866, "Documents of this customer are in foreign"));
    const auto customers = GetCachedParamQuery(PRM_CARI);
    // HasField comes first because the settings table may lack this column, and the rule then does
    // not apply.
    if (operation == fiKodDegis && !foreign && customers->HasField("DOVCARI_BELGEDE")
        && customers->IsOn("DOVCARI_BELGEDE") && any([](const TGnlKalem& line) { return line.STra_DOVTIP > 0; }))
        return Refuse(CariKod, Msg(5420, "This customer takes no lines in foreign"));
    return true;
}
