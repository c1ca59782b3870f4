/*
 * Keeps the map position of one code in memory between the database, the geocoding library and the
 * form. The code arrives from a data field or the host, and the stored row is read only when the
 * menu opens or an action starts. An action works on a copy of the address, which StoreAddress
 * takes over once the library, and for typed addresses the host, has agreed. The flag valid tells
 * that the address was read or taken; without it nothing is shown on a map or saved.
 * SaveAddressInformation writes it through a connection that the host supplies.
 */
#include "module/ui/address/address_input.h"
#include "module/core/sql/bound_values.h"
#include "module/data/dataset/cells.h"
#include "platform/system/http_client.h"
#include "platform/ui/questions.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"
#include <QScopeGuard>

// Looks up an operation of the library by name and gives a reference that callers can use without
// a check: a missing library or operation raises a warning first.
template <class Operation> static Operation& GetLibraryProc(const QString& name)
{
    if (!HasSuiteLibrary(GeoCodeLibrary))
        RaiseWarning(GeoCodeLibrary + QString(" dosyası okunamadı"));
    Operation* operation = GetModuleDLLProc<Operation>(GeoCodeLibrary, name);
    if (!operation)
        RaiseWarning("Korvan Geocode uygulama dosyasından " + name + " yöntemi alınamadı");
    return *operation;
}

// The right depends on the action: recording for a new address, changing for a check of free text,
// viewing for the rest. This is asked for program 5/106, apart from the rights in the form's own
// program that Offers looks at.
static Verdict HasActionRight(TKorvanAdrActions action)
{
    return CheckDateLockForDate({5, 106}, action == naaInput ? poRecord : action == naaaCheck ? poChange : poView);
}

TAdrInput::TAdrInput(TComponent* owner, const char* name) : TALinkLabel(owner, name)
{
    TabStop = false;
    auto* menu = new TPopupMenu(this, "pmAdrAction");
    menu->OnPopup = Method(this, &TAdrInput::pmAdrActionPopup);
    // The captions must stand in the order of TKorvanAdrActions, because each item gets the next
    // action as its Tag and ItemClick casts it back. The third, -2255, gets 2, which is
    // naaShowMap.
    for (int action = naaInput; const int caption : {-2253, -2254, -2255, -2256, -2271})
        menu->Add(InvoiceText(caption), Method(this, &TAdrInput::ItemClick))->Tag = action++;
    SetPopupMenu(menu);
}

// --- the stored row

void TAdrInput::Clear()
{
    code.clear();
    address = {};
    valid = false;
}

void TAdrInput::SetAddressDataCode(const QString& newCode)
{
    // Setting the same code again keeps an address that was taken but not saved yet. Clear empties
    // the code too, so the new one is assigned after it.
    if (newCode != code)
        Clear();
    code = newCode;
}

void TAdrInput::SetDataFields(TDataSource* source, const QString& sourceDataField, const QString& targetDataField)
{
    // Both links know their field before either gets the source.
    sourceLink.SetDataField(sourceDataField);
    targetLink.SetDataField(targetDataField);
    sourceLink.SetDataSource(source);
    targetLink.SetDataSource(source);
}

void TAdrInput::TCodeLink::ShowValue()
{
    if (const TField* field = Field())
        frame.SetAddressDataCode(field->AsString());
}

// The blanks at both ends let callers append to it or put it behind a table name.
QString TAdrInput::AddressWhereText() const { return Sql(" WHERE KODTIPI = %1 AND KOD = %2 ", KeyType(), code); }

void TAdrInput::ReadAddressRecord()
{
    TXQuery q;
    // An address already read or taken is not read again, so a choice not yet saved is not
    // overwritten by the stored row. Without a row valid stays false.
    if (valid || code.trimmed().isEmpty()
        || !q.RecSQL("SELECT YOLID, KAPIID, DEXTMINLAT, DEXTMINLONG, DEXTMAXLAT, DEXTMAXLONG FROM TBLADRESMAS"
            + AddressWhereText()))
        return;
    address.YolId = q.Fields(0).AsString().toLongLong();
    address.KapiId = q.Fields(1).AsString().toLongLong();
    // The columns are selected in the order of the struct, both minima first; the statements that
    // save use another order. The picture URLs are not stored, so they stay empty after a read.
    address.DataExtent = {
        q.Fields(2).AsFloat(), q.Fields(3).AsFloat(), q.Fields(4).AsFloat(), q.Fields(5).AsFloat(), {}};
    valid = true;
}

bool TAdrInput::HasLocalImages() const
{
    return TXQuery().RecSQL(
        "SELECT 1 FROM TBLADRESMAS" + AddressWhereText() + "AND (HARITABMP IS NOT NULL OR UYDUBMP IS NOT NULL)");
}

// Null without a URL.
static db::Cell DownloadImageFile(const TImageURL text, TDataBaseType kind)
{
    // A URL that fills all 512 characters has no closing zero; the search then ends at the end of
    // the array.
    const QString url = QString::fromUtf16(text.data(), std::ranges::find(text, u'\0') - text.begin());
    if (url.isEmpty())
        return {};
    THttpReply reply;
    try {
        reply = SendHttp({.Url = url});
    } catch (const EHttpError&) {  // told below, as a refusal of the server is
    }
    // An empty body counts as a failure too. The warning leaves SaveAddressInformation before its
    // first statement, so the stored row stays as it was.
    if (!reply.Ok() || reply.Body.isEmpty())
        RaiseWarning(url + " adresinden dosya indirilemedi.");
    return BlobParameter(std::string_view(reply.Body.constData(), size_t(reply.Body.size())), kind);
}

// A picture without a URL stays as it is stored.
void TAdrInput::SaveAddressInformation()
{
    // The connection stays null unless the host supplies one, and then nothing is saved.
    TKorvanBaseDbConnection* connection = nullptr;
    if (valid)
        OnGetADOConnection(connection);
    if (!connection)
        return;
    const TKorvanDataExtent extent = address.DataExtent;
    // The order is that of $1 to $10, which both statements share. Change all three together.
    const std::vector<db::Cell> values{std::to_string(address.YolId), std::to_string(address.KapiId),
        NumberCell(extent.minLatitude), NumberCell(extent.maxLatitude), NumberCell(extent.minLongitude),
        NumberCell(extent.maxLongitude), DownloadImageFile(address.HaritaURL, connection->kind()),
        DownloadImageFile(address.UyduURL, connection->kind()), WholeCell(KeyType()), TextCell(code)};
    const auto write = [&](const char* statement) { return connection->run(statement, values)->affected(); };
    // Updates first and inserts only when no row was affected. A null picture makes COALESCE keep
    // the stored one.
    if (!write("UPDATE TBLADRESMAS SET YOLID = $1, KAPIID = $2, DEXTMINLAT = $3, DEXTMAXLAT = $4, DEXTMINLONG = $5,"
               " DEXTMAXLONG = $6, HARITABMP = COALESCE($7, HARITABMP), UYDUBMP = COALESCE($8, UYDUBMP)"
               " WHERE KODTIPI = $9 AND KOD = $10"))
        write("INSERT INTO TBLADRESMAS (YOLID, KAPIID, DEXTMINLAT, DEXTMAXLAT, DEXTMINLONG, DEXTMAXLONG, HARITABMP,"
              " UYDUBMP, KODTIPI, KOD) VALUES ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10)");
}

// --- actions

bool TAdrInput::Offers(TKorvanAdrActions action) const
{
    // Every action needs a code. Showing and printing also need a known address, and printing is
    // not offered for adtFaturaTesCari. Entering and checking need the rights to change and to
    // record in the form's program, or CanInsertUpdate where the host decides for itself.
    if (code.trimmed().isEmpty())
        return false;
    if (action == naaPrintAdr && AddressDataType == adtFaturaTesCari)
        return false;
    if (action != naaInput && action != naaaCheck)
        return valid;
    const TProgramNo program{NeededSession().Module(), NeededSession().Program()};
    return CustomSecurityControl ? CanInsertUpdate
                                 : CheckDateLockForDate(program, poChange) && CheckDateLockForDate(program, poRecord);
}

void TAdrInput::pmAdrActionPopup(TComponent*)
{
    // Has to come before the loop, since Offers depends on valid.
    ReadAddressRecord();
    for (TMenuItem* item : PopupMenu()->Items()) {
        item->Visible = bool(HasActionRight(TKorvanAdrActions(item->Tag)));
        item->Enabled = Offers(TKorvanAdrActions(item->Tag));
    }
}

void TAdrInput::Click()
{
    // A missing code is told to the user; a missing right in the form's program makes the click do
    // nothing.
    if (code.trimmed().isEmpty())
        ShowMessageDialog(Msg(23658, "The code must not be empty."), mkNotice);
    else if (Offers(naaInput))
        DoAction(naaInput);
}

void TAdrInput::DoAction(TKorvanAdrActions action)
{
    // Checked here as well, because a click or a host gets here without the menu.
    if (const Verdict right = HasActionRight(action); !right)
        RaiseWarning(right.reason);
    ReadAddressRecord();
    // Stored pictures are looked for only when showing or printing, and they go before the online
    // map. Printing needs them, so without any it ends in a warning.
    if (action == naaInput)
        EnterNewAddress();
    else if (action == naaaCheck)
        ParseFreeText();
    else if (HasLocalImages())
        ShowLocalImages(action);
    else if (action == naaPrintAdr)
        RaiseWarning("Yerel sistemde harita/uydu resim bilgisi bulunamadı");
    else
        ShowMap(action == naaShowSat);
}

void TAdrInput::EnterNewAddress()
{
    // The library fills a copy, so a cancelled entry or a refusal by the host leaves the current
    // address alone.
    TKorvanAdres entered = address;
    QString items;
    if (GetLibraryProc<TGetKorvanAdresWithDesc>("GetKorvanAdresWithDesc")(NeededSession(), entered, items)
        && AcceptAddress(items))
        StoreAddress(entered);
}

std::optional<QString> TAdrInput::AskAddress(bool forHtml)
{
    // OnGetAddress goes before the event with a sender. An unhandled event gives no value, which
    // callers can tell from an empty text.
    QString text;
    bool handled = false;
    if (OnGetAddress)
        OnGetAddress(forHtml, text, handled);
    else
        OnGetAddressWSender(this, forHtml, text, handled);
    return handled ? std::optional(text) : std::nullopt;
}

void TAdrInput::ParseFreeText()
{
    const std::optional<QString> text = AskAddress(false);
    if (!text)
        return;
    if (text->trimmed().isEmpty())
        RaiseWarning("KorvanGeoCode.Parsing: Adres bilgisi boş geçilemez");
    // All three operations are fetched before the service is opened, so a missing one raises while
    // there is nothing to close.
    auto& open = GetLibraryProc<TOpenAddressWebService>("OpenAddressWebService");
    auto& close = GetLibraryProc<TCloseAddressWebService>("CloseAddressWebService");
    auto& parse = GetLibraryProc<TGetKorvanAddressFromFreeText>("GetKorvanAddressFromFreeText");
    const int service = open(NeededSession());
    // Closes the service on every way out, also when parsing or the host raises. A handle of 0 is
    // not closed.
    const auto closed = qScopeGuard([&] { service ? close(service) : void(); });
    QString items;
    if (TKorvanAdres found = address; parse(service, text->trimmed(), found, items) && AcceptAddress(items))
        StoreAddress(found);
}

void TAdrInput::ShowMap(bool satellite)
{
    // Only the position can change on the map, so the host is not asked to accept address items
    // here.
    TKorvanAdres shown = address;
    if (GetLibraryProc<TShowAndGetKorvanMap>("ShowAndGetKorvanMap")(NeededSession(), satellite, shown))
        StoreAddress(shown);
}

void TAdrInput::ShowLocalImages(TKorvanAdrActions action)
{
    auto& show = GetLibraryProc<TShowLocalImageFiles>("ShowLocalImageFiles");
    const QString header =
        HTMLHeader.trimmed().isEmpty() ? "<h3>" + Msg(-2272, "Address information") + "</h3>" : HTMLHeader;
    // The exchange resets the flag before each round, so the pictures are shown again only if the
    // library sets it. The address is then saved at once, and the next round finds the new
    // pictures.
    for (bool again = true; std::exchange(again, false);) {
        show(NeededSession(), action, AddressWhereText(), header, AskAddress(true).value_or(QString()), address, again);
        if (again)
            SaveAddressInformation();
    }
}

bool TAdrInput::AcceptAddress(const QString& items)
{
    // The host gets one item per line and has to set taken; otherwise the address is dropped.
    bool taken = false;
    OnSetAddress(items.split('\n'), taken);
    return taken;
}

void TAdrInput::StoreAddress(const TKorvanAdres& taken)
{
    // If the target field cannot be edited, the address is not taken over and the old one stays.
    // Without a target field it is kept in memory only.
    if (targetLink.Field() && !targetLink.Edit())
        return;
    address = taken;
    valid = true;
    // UpdateRecord has the target field set to its own text, so the record counts as changed
    // although the value is the same.
    targetLink.Modified();
    targetLink.UpdateRecord();
}
