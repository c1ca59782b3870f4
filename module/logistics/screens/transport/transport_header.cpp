// The first page of a transport: number, vehicle, carrier and the way.
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/logistics/rules/transport/transport_numbers.h"
#include "module/logistics/screens/transport/transport_form.h"

// Reacts to the fields of the first page: it completes what the user typed, fills in what follows
// from it and narrows the pickers of dependent fields. Numbers are brought to one padded form
// before they are compared or stored. Lookups that fail send the focus back instead of raising an
// error. The last handler posts the header, reads it again and turns to the documents.
static QString FilledNumber(const QString& text)
{
    const QString number = text.trimmed().toUpper();
    // "a12" becomes twelve zeros and A12; a longer text is left as it is. An empty one stays
    // empty, or clearing the field would yield a number of fifteen zeros.
    return number.isEmpty() ? number : number.rightJustified(15, '0');
}

void TNakliye::DirectionClick(TComponent*)
{
    if (!xqNakliye->Active() || !xqNakliye->Edit())
        return;
    xqNakliye->FieldByName("GIRISCIKIS").Set(Incoming() ? "G" : "C");
    PickerOf(*NakliyeNo).LURestriction = {"GIRISCIKIS = $1", {Incoming() ? "G" : "C"}};
    AllowWithholding();
}

// One letter, or a blank, names a series: its next number is proposed, with the digits ready to be typed over.
void TNakliye::NakliyeNoChange(TComponent*)
{
    numberEntered |= NakliyeNo->Focused();
    if (NakliyeNo->Text().size() != 1 || !NakliyeNo->Focused())
        return;
    const QChar series = NakliyeNo->Text().toUpper()[0];
    if (series != ' ' && (series < 'A' || series > 'Z'))
        return;
    NakliyeNo->SetText(ProposedTransportNumber(series, Incoming()));
    NakliyeNo->Select(1, 15);
}

// The number of the transport that is shown, entered once more, reads it again.
void TNakliye::NakliyeNoExit(TComponent*)
{
    if (NakliyeNo->Text().trimmed().isEmpty())
        return;
    const QString number = FilledNumber(NakliyeNo->Text());
    // Merely passing through the field must not read the record again, as that would touch changes
    // in progress; only a number typed by the user does.
    const bool again = std::exchange(numberEntered, false) && IsStored();
    NakliyeNo->SetText(number);
    if (number != Number() || again)
        OpenNumber(number);
}

void TNakliye::AracKoduExit(TComponent*)
{
    const QString code = Value("ARACKODU");
    if (code.isEmpty())
        return;
    TXQuery vehicle;
    // A driver is taken from KAMYONSOFOR only if the plate has exactly one there; with two, Having
    // drops the row and the name stays blank.
    if (!vehicle.RecSQL(Sql("Select PLAKA, Coalesce(ISIM, (Select Min(S.SOFORISIM) From KAMYONSOFOR S"
                            " Where S.PLAKA = ARAC.PLAKA Having Count(*) = 1)), FIRMA_KODU From ARAC"
                            " Where ARACKODU = %1",
            code)))
        return FocusLater(AracKodu);
    for (int i = 0; const char* column : {"PLAKANO", "SOFOR", "NAKCARKOD"})
        if (const QString known = vehicle.Fields(i++).AsString();
            Value(column).isEmpty() && !known.isEmpty() && xqNakliye->Edit())
            xqNakliye->FieldByName(column).Set(known);
    ShowCarrier();
}

bool TNakliye::ShowCarrier()
{
    TXQuery carrier;
    const QString code = Value("NAKCARKOD");
    const bool known = !code.isEmpty()
        && carrier.RecSQL(Sql("Select CARI_ISIM From CASABIT Where CARI_KOD = %1", code));
    NakCarIsim->SetCaption(known ? carrier.Fields(0).AsString() : QString());
    return known || code.isEmpty();
}

void TNakliye::NakCarKodExit(TComponent*)
{
    if (!ShowCarrier())
        FocusLater(NakCarKod);
}

void TNakliye::NakFatNoExit(TComponent*)
{
    // Compared in its padded form, so passing an unchanged number does not put the row into edit.
    if (const QString number = FilledNumber(NakFatNo->Text()); number != Value("NAKFATNO") && xqNakliye->Edit())
        xqNakliye->FieldByName("NAKFATNO").Set(number);
}

void TNakliye::OfferMatching(TComponent*)
{
    PickerOf(*NeredenIlce).LURestriction = {"SEHIRADI = $1", {NeredenIl->Text().trimmed()}};
    PickerOf(*NereyeIlce).LURestriction = {"SEHIRADI = $1", {NereyeIl->Text().trimmed()}};
    // Set afresh each time, so that clearing the carrier offers all purchase invoices again.
    PickerOf(*NakFatNo).LURestriction = {"FTIRSIP = '2'", {}};
    if (const QString carrier = NakCarKod->Text().trimmed(); !carrier.isEmpty())
        PickerOf(*NakFatNo).LURestriction.And("CARI_KODU = $1", {carrier});
}

// After the last field: the header is stored, and the documents follow.
void TNakliye::golge_textEnter(TComponent*)
{
    FocusLater(NakliyeNo);  // or where a check sends the user
    // A row that is only being browsed has nothing to post.
    if (xqNakliye->State() >= dsEdit)
        xqNakliye->Post();
    OpenNumber(Number());
    if (pcNakliye->SelectPage(tsBelge))
        FocusLater(BelgeTip);
}
