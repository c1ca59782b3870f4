// The values of the session, to read. Who wants to change a parameter does it where rights are checked and logs
// written.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/session_settings.h"
#include "module/core/settings/special_params.h"
#include "module/ui/scripting/core_objects.h"
#include "module/ui/scripting/handles.h"
#include "platform/base/errors.h"
#include "platform/script/formats.h"
#include "platform/system/paths.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"
#include <QCoreApplication>

namespace {
using TAny = TScriptObject;
// The session is looked up again on each call and no reference is stored, which the static member
// tables below depend on. A table is built once and then serves every later object of its kind, so
// a reference to session data kept in it could outlive the session it came from. The same holds
// for the two functions that follow.
const TSessionState& State() { return NeededSession().State(); }
const TG_VClass& Company() { return NeededSession().Company(); }
// Used directly for the count, the list of names and the values without a group. Reads by group
// and key go through ReadableSetting, and writes go through SetSessionSetting, so this reference
// stays const.
const SpecialParams& Settings() { return NeededSession().Settings(); }

// Bounds check for the numbered fields that scripts read by index. N comes from the type of the
// field, so the limit follows the declaration and needs no second constant here. The value is
// returned as a copy.
template <class V, int N> V Entry(const Numbered<V, N>& values, int index)
{
    // Numbers run from 1 to N inclusive: with N = 5, 1 and 5 are answered while 0 and 6 raise. The
    // index comes straight from a script, so the check has to stand before the access.
    if (index < 1 || index > N)
        RaiseWarning("Hatalı sıra numarası.");
    // The script's number is used as it is, without subtracting one, because Numbered is addressed
    // with the same numbers that the check lets through.
    return values[index];
}

// Serves OnayliSurum of the core session, which asks by position. The ApprovedVersion object
// further down offers the same three fields by name, so a change to the fields concerns both.
int ApprovedVersionPart(int part)
{
    const TApprovedVersion& version = State().ApprovedVersion;
    // For a version 9.0.43, part 0 gives 9, part 1 gives 0 and part 2 gives 43. Any other part,
    // negative ones included, gives 0 instead of raising, so a caller cannot tell an unknown part
    // from a part that is really zero.
    return part == 0 ? version.Major : part == 1 ? version.Minor : part == 2 ? version.Release : 0;
}

// Members that both the IGV and the ICoreSession tables take in as their last argument. A name
// added here appears in both objects. Names whose value differs between the two do not belong
// here: LogSystemActive, for example, is the stored value in one and a comparison with 'E' in the
// other, so each table has its own entry.
const TScriptMembers& SharedValues()
{
    // Static because the two tables are given its address and are static themselves. It has to
    // live as long as they do, which a local table would not.
    static const TScriptMembers members("",
        {SCRIPT_GET(TAny, "DBType", State().DBType), SCRIPT_GET(TAny, "DBUser", State().DBUser),
            SCRIPT_GET(TAny, "DBHostName", State().DBHostName),
            SCRIPT_GET(TAny, "LogicalSegmentValue", State().LogicalSegmentValue),
            SCRIPT_GET(TAny, "KorvanUserId", State().KorvanUserId),
            SCRIPT_GET(TAny, "KorvanUserName", State().KorvanUserName),
            SCRIPT_GET(TAny, "KorvanGroupId", State().KorvanGroupId),
            SCRIPT_GET(TAny, "AdminKullanici", State().AdminKullanici),
            SCRIPT_GET(TAny, "KilitBaslangicTarih", State().KilitBaslangicTarih),
            SCRIPT_GET(TAny, "KilitBitisTarih", State().KilitBitisTarih),
            SCRIPT_GET(TAny, "AktifKorvanDilNo", State().AktifKorvanDilNo),
            SCRIPT_GET(TAny, "AktifModulNo", State().AktifModulNo),
            SCRIPT_GET(TAny, "AktifProgramNo", State().AktifProgramNo),
            SCRIPT_GET(TAny, "AktifMenuBaslik", State().AktifMenuBaslik),
            SCRIPT_GET(TAny, "SirketAdi", State().SirketAdi), SCRIPT_GET(TAny, "SirketYili", State().SirketYili),
            SCRIPT_GET(TAny, "KorvanSunucuAdi", State().KorvanSunucuAdi),
            SCRIPT_GET(TAny, "MusteriNumarasi", State().MusteriNumarasi),
            SCRIPT_GET(TAny, "RaporlarLogaYazilsin", State().RaporlarLogaYazilsin),
            SCRIPT_GET(TAny, "TamParaBr", State().TamParaBr),
            SCRIPT_GET(TAny, "OndalikliParaBr", State().OndalikliParaBr),
            SCRIPT_GET(TAny, "KorvanScriptSystemActive", State().KorvanScriptSystemActive),
            SCRIPT_GET(TAny, "KorvanUrunNumarasi", State().KorvanUrunNumarasi),
            SCRIPT_GET(TAny, "LogicalSegmentName", "SUBE_KODU")});
    return members;
}

// One object type for the four cheque and note records of the company, chosen by a pointer to the
// member. Kind must stay a template argument: each instantiation then has its own static table. As
// an ordinary parameter it would meet a single table, built on the first call, and all four kinds
// would answer with the record asked for first.
template <TEnt TG_VClass::*Kind> TScriptValue ChequeIntegration()
{
    // Kind is a compile-time constant, so the entries can name it without capturing anything. The
    // company is a different matter and is fetched through Company().
    static const TScriptMembers members("IIntegration",
        {SCRIPT_GET(TAny, "Integrated", (Company().*Kind).Integrated),
            SCRIPT_GET(TAny, "AccCode", (Company().*Kind).AccCode)});
    // Each call makes a new object over the one shared table. The object is given nothing but the
    // table, so two objects of the same kind read the same session data.
    return new TScriptLibrary(members);
}

// The customer and supplier accounts, all from Ent_C. Unlike the cheque records, this one has
// fields of its own and cannot share the template above.
TScriptValue CustomerAccountIntegration()
{
    static const TScriptMembers members("ICAIntegration",
        {SCRIPT_GET(TAny, "SupplierAccDetail", Company().Ent_C.SupplierAccDetail),
            SCRIPT_GET(TAny, "CustomerAccDetail", Company().Ent_C.CustomerAccDetail),
            SCRIPT_GET(TAny, "CustomerAccCode", Company().Ent_C.CustomerAccCode),
            SCRIPT_GET(TAny, "SupplierAccCode", Company().Ent_C.SupplierAccCode)});
    return new TScriptLibrary(members);
}

// The purchase and sales accounts of stock, from Ent_S. SalesAcc1 to SalesAcc3 are three separate
// fields and so three plain members, not one indexed member going through Entry.
TScriptValue InventoryIntegration()
{
    static const TScriptMembers members("IInventoryIntegration",
        {SCRIPT_GET(TAny, "PurchaseAccDetail", Company().Ent_S.PurchaseAccDetail),
            SCRIPT_GET(TAny, "PurchaseAcc", Company().Ent_S.PurchaseAcc),
            SCRIPT_GET(TAny, "PurchaseReturnAcc", Company().Ent_S.PurchaseReturnAcc),
            SCRIPT_GET(TAny, "SalesAccDetail", Company().Ent_S.SalesAccDetail),
            SCRIPT_GET(TAny, "SalesAcc", Company().Ent_S.SalesAcc),
            SCRIPT_GET(TAny, "SalesReturnAcc", Company().Ent_S.SalesReturnAcc),
            SCRIPT_GET(TAny, "SalesAcc1", Company().Ent_S.SalesAcc1),
            SCRIPT_GET(TAny, "SalesAcc2", Company().Ent_S.SalesAcc2),
            SCRIPT_GET(TAny, "SalesAcc3", Company().Ent_S.SalesAcc3)});
    return new TScriptLibrary(members);
}

// Nearly everything here comes from Ent_F of the company. The exception is
// SalesDiscountPurchaseChange, which is looked up in the cached general parameters, so it depends
// on that cache and not on the company record.
TScriptValue InvoiceIntegration()
{
    // The members with an index, from CodeValue to the last one, go through Entry and share its
    // rule: VATRatio(1) reads the first rate and VATRatio(0) raises. The limit is the size of the
    // array, not SalesCodeCount or VATCount, so a script that wants only the entries in use has to
    // compare with those counts itself.
    static const TScriptMembers members("IInvoiceIntegration",
        {SCRIPT_GET(TAny, "SalesInvoiceIntegration", Company().Ent_F.SalesInvoiceIntegration),
            SCRIPT_GET(TAny, "PurchaseInvoiceIntegration", Company().Ent_F.PurchaseInvoiceIntegration),
            SCRIPT_GET(TAny, "WarehouseTransferIntegration", Company().Ent_F.WarehouseTransferIntegration),
            SCRIPT_GET(TAny, "SpecialCode1SalesAcc", Company().Ent_F.SpecialCode1SalesAcc),
            SCRIPT_GET(TAny, "SalesCodeCount", Company().Ent_F.SalesCodeCount),
            SCRIPT_GET(TAny, "SalesDiscountIntegration", Company().Ent_F.SalesDiscountIntegration),
            SCRIPT_GET(TAny, "PurchaseDiscountIntegration", Company().Ent_F.PurchaseDiscountIntegration),
            SCRIPT_GET(TAny, "SpecialCode2Change", Company().Ent_F.SpecialCode2Change),
            SCRIPT_GET(TAny, "SpecialCode2Value", Company().Ent_F.SpecialCode2Value),
            SCRIPT_GET(TAny, "QuantityToLedger", Company().Ent_F.QuantityToLedger),
            // for scripts alone
            SCRIPT_GET(TAny, "SalesDiscountPurchaseChange", GetCachedParamQuery(PRM_GENEL)->IsOn("SAT_ISK_AL_DEGIS")),
            SCRIPT_GET(TAny, "MultipleVAT", Company().Ent_F.MultipleVAT),
            SCRIPT_GET(TAny, "VATCount", Company().Ent_F.VATCount),
            SCRIPT_GET(TAny, "ItemBasedDiscount", Company().Ent_F.ItemBasedDiscount),
            SCRIPT_GET(TAny, "WhichDiscount", Company().Ent_F.WhichDiscount),
            SCRIPT_GET(TAny, "PurchaseDiscountItemBased", Company().Ent_F.PurchaseDiscountItemBased),
            SCRIPT_GET(TAny, "SalesDiscountItemBased", Company().Ent_F.SalesDiscountItemBased),
            SCRIPT_GET(TAny, "PurchaseDiscountSalesCode", Company().Ent_F.PurchaseDiscountSalesCode),
            SCRIPT_GET(TAny, "SalesDiscountSalesCode", Company().Ent_F.SalesDiscountSalesCode),
            SCRIPT_GET(TAny, "WhichQuantity", Company().Ent_F.WhichQuantity),
            SCRIPT_GET(TAny, "RoundingAccCode", Company().Ent_F.RoundingAccCode),
            SCRIPT_GET(TAny, "RoundingCreditAccCode", Company().Ent_F.RoundingCreditAccCode),
            SCRIPT_GET(TAny, "ItemBasedVAT", Company().Ent_F.ItemBasedVAT),
            SCRIPT_GET(TAny, "SpecialCode2BasedVAT", Company().Ent_F.SpecialCode2BasedVAT),
            {"CodeValue", [](int i) { return Entry(Company().Ent_F.CodeValue, i); }},
            {"SalesCode", [](int i) { return Entry(Company().Ent_F.SalesCode, i); }},
            {"PurchaseAccCode", [](int i) { return Entry(Company().Ent_F.PurchaseAccCode, i); }},
            {"SalesDiscountAccCode", [](int i) { return Entry(Company().Ent_F.SalesDiscountAccCode, i); }},
            {"PurchaseCostCode", [](int i) { return Entry(Company().Ent_F.PurchaseCostCode, i); }},
            {"SalesCostCode", [](int i) { return Entry(Company().Ent_F.SalesCostCode, i); }},
            {"VATRatio", [](int i) { return Entry(Company().Ent_F.VATRatio, i); }},
            {"DiscountedVATAccCode", [](int i) { return Entry(Company().Ent_F.DiscountedVATAccCode, i); }},
            {"PromiseVATAccCode", [](int i) { return Entry(Company().Ent_F.PromiseVATAccCode, i); }},
            {"ReturnDiscountedVATAccCode", [](int i) { return Entry(Company().Ent_F.ReturnDiscountedVATAccCode, i); }},
            {"ReturnPayableVATAccCode", [](int i) { return Entry(Company().Ent_F.ReturnPayableVATAccCode, i); }}});
    return new TScriptLibrary(members);
}

// The levels of an account code. Seviyeler is limited by the size of its array and not by
// LevelCount: if the array holds 10 and LevelCount is 3, number 4 is still answered with whatever
// is stored there, and only 11 raises.
TScriptValue AccountRecord()
{
    static const TScriptMembers members("IAccountRecord",
        {SCRIPT_GET(TAny, "FixedLevels", Company().AccountRecord.FixedLevels),
            SCRIPT_GET(TAny, "LevelCount", Company().AccountRecord.LevelCount),
            {"Seviyeler", [](int i) { return Entry(Company().AccountRecord.Seviyeler, i); }}});
    return new TScriptLibrary(members);
}

// The approved version by name, where ApprovedVersionPart gives it by position. There is no
// unknown part to answer for here, since each field is a member of its own.
TScriptValue ApprovedVersion()
{
    static const TScriptMembers members("IApprovedVersion",
        {SCRIPT_GET(TAny, "Major", State().ApprovedVersion.Major),
            SCRIPT_GET(TAny, "Minor", State().ApprovedVersion.Minor),
            SCRIPT_GET(TAny, "Release", State().ApprovedVersion.Release)});
    return new TScriptLibrary(members);
}

// Turns a position in the list of settings into one half of its name: the group when the flag is
// set, otherwise the key. Groups, Keys and Values all use it, so the same index means the same
// setting in all three as long as the settings do not change in between.
QString SettingName(int index, bool group)
{
    // The list is taken once per call, so the check and the access below see the same names. A
    // position is only good until settings are added or reloaded, and scripts should not keep one
    // across AddPrgItem, LoadPrgItems or an assignment to Value.
    const QStringList names = Settings().Names();
    // Positions start at 0 here, unlike the numbers that Entry takes, so a script loops from 0 to
    // Count - 1. An empty list refuses every index.
    if (index < 0 || index >= names.size())
        script::Raise(script::SubscriptOutOfRange);
    // Only the first slash divides: "A/B/C" gives the group "A" and the key "B/C". A name that
    // begins with a slash, such as "/X", gives an empty group and the key "X", while one without
    // any slash gives the whole name as group and an empty key.
    return group ? names[index].section('/', 0, 0) : names[index].section('/', 1);
}

// Settings as scripts see them, by position or by group and key. This is the one object here that
// also changes something: AddPrgItem and assignments to Value write through SetSessionSetting, and
// LoadPrgItems reloads.
TScriptValue CustomParams()
{
    // Values splits the name at the index into group and key and then reads it like GrpStrValue
    // does, so both give the same text for the same setting. GrpIntVal, GrpDateVal and GrpDblVal
    // start from that text too and leave the conversion to TScriptValue, under the script's own
    // rules for numbers and dates.
    static const TScriptMembers members("ICustomPrm",
        {SCRIPT_GET(TAny, "Count", Settings().Count()), {"Groups", [](int i) { return SettingName(i, true); }},
            {"Keys", [](int i) { return SettingName(i, false); }},
            {"Values", [](int i) { return ReadableSetting(SettingName(i, true), SettingName(i, false)); }},
            {"FindGrpVal", [](QString group, QString key) { return HasSetting(group, key); }},
            {"LoadPrgItems", [] { ReloadSettings(); }},
            {"AddPrgItem",
                [](QString group, QString key, QString value) {
                    // Adds but never replaces. When the setting exists the call does nothing and
                    // raises nothing, so a script that needs to know whether its value was taken
                    // has to ask FindGrpVal first. Assigning to Value has no such test.
                    if (!HasSetting(group, key))
                        SetSessionSetting(group, key, value);
                }},
            // a name of the script's own is a key without a group
            {"Value", [](QString name) { return Settings().Text({}, name); },
                [](QString name, QString value) { SetSessionSetting({}, name, value); }},
            {"GrpStrValue", [](QString group, QString key) { return ReadableSetting(group, key); }},
            {"GrpIntVal", [](QString group, QString key) { return TScriptValue(ReadableSetting(group, key)).ToInt(); }},
            {"GrpDateVal",
                [](QString group, QString key) { return TScriptValue(ReadableSetting(group, key)).ToDateTime(); }},
            {"GrpDblVal", [](QString group, QString key) {
                 // Fetched at each call and not kept in the table, because the table outlives any
                 // one script and the current locale can be another one the next time.
                 const TScriptLocale& signs = *TScriptLocale::Current();
                 // Lets a number written with the other sign be read under the current locale.
                 // With '.' for groups and ',' for decimals, "12.5" becomes "12,5" and is read as
                 // twelve and a half. It follows that a group sign never groups here: "1.234"
                 // becomes "1,234", a little over one.
                 return TScriptValue(ReadableSetting(group, key).replace(signs.Group, signs.Decimal)).ToDouble();
             }}});
    return new TScriptLibrary(members);
}

// The branch codes as one text for SubeListesi, in the order of the company's list and with no
// spaces: 1, 2 and 5 give "1,2,5". An empty list gives an empty text.
QString BranchList()
{
    QStringList codes;
    // QString::number writes plain digits whatever the locale, so 1200 stays "1200". A
    // locale-aware conversion could put a group sign into a code, and where that is a comma one
    // branch would read as two.
    for (const int branch : Company().SubeListesi)
        codes += QString::number(branch);
    return codes.join(',');
}
}

// The larger of the two session objects. Its own members hand out State() and Company() fields as
// they are stored, the smaller objects built above hang below it, and SharedValues supplies the
// rest. A script reaches a setting by way of GetBasisStackGlobalInterface, then CustomParams, then
// Value or one of the readers by group.
TScriptValue CreateBridgeGlobal()
{
    // Flags are passed on unconverted, so a script compares ProjeUygulamasiVar with 'E' here but
    // gets true or false from the core session. Existing scripts rely on the kind of value, so
    // neither form can take the place of the other. ResHesKod is numbered from 1 through Entry.
    static const TScriptMembers members("IGV",
        {SCRIPT_GET(TAny, "TotalUserCount", State().TotalUserCount),
            SCRIPT_GET(TAny, "ConcurrentUserCount", State().ConcurrentUserCount),
            SCRIPT_GET(TAny, "LogSystemActive", State().LogSystemActive),
            SCRIPT_GET(TAny, "OtomatikIslemTipi", State().OtomatikIslemTipi),
            SCRIPT_GET(TAny, "ProjeUygulamasiVar", State().ProjeUygulamasiVar),
            SCRIPT_GET(TAny, "DovizliMuhasebeVar", State().DovizliMuhasebeVar),
            SCRIPT_GET(TAny, "EPostaSistemiVar", State().EPostaSistemiVar),
            SCRIPT_GET(TAny, "SmtpServerName", State().SmtpServerName),
            SCRIPT_GET(TAny, "SmtpUserName", State().SmtpUserName),
            SCRIPT_GET(TAny, "OzelMaliyet", State().OzelMaliyet), SCRIPT_GET(TAny, "Yedek15", State().Yedek15),
            SCRIPT_GET(TAny, "IleriGuvenlikSistemi", State().IleriGuvenlikSistemi),
            SCRIPT_GET(TAny, "DuzeltEskiTut", State().DuzeltEskiTut),
            SCRIPT_GET(TAny, "DeskhubVarmi", State().DeskhubVarmi),
            SCRIPT_GET(TAny, "FormBaziGuvenlik", State().FormBaziGuvenlik),
            SCRIPT_GET(TAny, "IslTipBazHesKodDegisim", State().IslTipBazHesKodDegisim),
            SCRIPT_GET(TAny, "VeriTabaniKarakterCevir", State().VeriTabaniKarakterCevir),
            SCRIPT_GET(TAny, "SmsAcik", State().SmsAcik), SCRIPT_GET(TAny, "NoUIMode", State().NoUIMode),
            SCRIPT_GET(TAny, "DatabaseName", State().DatabaseName),
            SCRIPT_GET(TAny, "CalismaKulturNumarasi", State().CalismaKulturNumarasi),
            SCRIPT_GET(TAny, "Yedek34", State().Yedek34), SCRIPT_GET(TAny, "Dokuman", State().Dokuman),
            SCRIPT_GET(TAny, "KulHakDevir", State().KulHakDevir),
            SCRIPT_GET(TAny, "YetkiTalepSis", State().YetkiTalepSis),
            SCRIPT_GET(TAny, "YetkiTalepKullan", State().YetkiTalepKullan),
            SCRIPT_GET(TAny, "SessionState", State().SessionState),
            SCRIPT_GET(TAny, "LedgerIntegration", State().LedgerIntegration),
            SCRIPT_GET(TAny, "LedgerOnline", State().LedgerOnline),
            SCRIPT_GET(TAny, "LedgerReverseRecord", State().LedgerReverseRecord),
            SCRIPT_GET(TAny, "LocalDepo", Company().LocalDepo), SCRIPT_GET(TAny, "Promosyon", Company().Promosyon),
            SCRIPT_GET(TAny, "FiatSistemi", Company().FiatSistemi),
            SCRIPT_GET(TAny, "BirdenFazlaKasa", Company().BirdenFazlaKasa),
            SCRIPT_GET(TAny, "FirmaDovTipi", Company().FirmaDovTipi),
            SCRIPT_GET(TAny, "PlasiyerVar", Company().PlasiyerVar),
            SCRIPT_GET(TAny, "DovizTakibi", Company().DovizTakibi),
            SCRIPT_GET(TAny, "DovizCevrim", Company().DovizCevrim), SCRIPT_GET(TAny, "Crapkod", Company().Crapkod),
            SCRIPT_GET(TAny, "MhHesEnt", Company().MhHesEnt), SCRIPT_GET(TAny, "KfEntBorcKod", Company().KfEntBorcKod),
            SCRIPT_GET(TAny, "KfEntAlacKod", Company().KfEntAlacKod), SCRIPT_GET(TAny, "UserSor", Company().UserSor),
            SCRIPT_GET(TAny, "Yedek12", Company().Yedek12), SCRIPT_GET(TAny, "Yedek16", Company().Yedek16),
            SCRIPT_GET(TAny, "Yedek17", Company().Yedek17), SCRIPT_GET(TAny, "Yedek19", Company().Yedek19),
            SCRIPT_GET(TAny, "StokCYedek2", Company().StokCYedek2), SCRIPT_GET(TAny, "MuhYedek4", Company().MuhYedek4),
            SCRIPT_GET(TAny, "CariCYedek1", Company().CariCYedek1), SCRIPT_GET(TAny, "Yedek1", Company().Yedek1),
            SCRIPT_GET(TAny, "Yedek2", Company().Yedek2), SCRIPT_GET(TAny, "MuhRef", Company().MuhRef),
            SCRIPT_GET(TAny, "Yedek20", Company().Yedek20), SCRIPT_GET(TAny, "IsletmeKodu", Company().IsletmeKodu),
            SCRIPT_GET(TAny, "MerkezSubeKodu", Company().MerkezSubeKodu),
            SCRIPT_GET(TAny, "Yedek33", Company().Yedek33), SCRIPT_GET(TAny, "Yedek18", Company().Yedek18),
            SCRIPT_GET(TAny, "Yedek25", Company().Yedek25), SCRIPT_GET(TAny, "Yedek21", Company().Yedek21),
            SCRIPT_GET(TAny, "Yedek22", Company().Yedek22), SCRIPT_GET(TAny, "EsnekYap", Company().EsnekYap),
            SCRIPT_GET(TAny, "Yedek23", Company().Yedek23), SCRIPT_GET(TAny, "Yedek24", Company().Yedek24),
            SCRIPT_GET(TAny, "Yedek3", Company().Yedek3), SCRIPT_GET(TAny, "Yedek4", Company().Yedek4),
            SCRIPT_GET(TAny, "EsnAcikTip", Company().EsnAcikTip),
            SCRIPT_GET(TAny, "StokCYedek6", Company().StokCYedek6),
            SCRIPT_GET(TAny, "StokCYedek7", Company().StokCYedek7),
            SCRIPT_GET(TAny, "DetayliFiatListesi", Company().DetayliFiatListesi),
            SCRIPT_GET(TAny, "FisBas", Company().FisBas),
            {"ResHesKod", [](int i) { return Entry(Company().ResHesKod, i); }},
            SCRIPT_GET(TAny, "AccountRecord", AccountRecord()), SCRIPT_GET(TAny, "ApprovedVersion", ApprovedVersion()),
            SCRIPT_GET(TAny, "CustomParams", CustomParams()),
            SCRIPT_GET(TAny, "CustomerAccountIntegration", CustomerAccountIntegration()),
            SCRIPT_GET(TAny, "InventoryIntegration", InventoryIntegration()),
            SCRIPT_GET(TAny, "InvoiceIntegration", InvoiceIntegration()), SCRIPT_GET(TAny, "SubeListesi", BranchList()),
            SCRIPT_GET(TAny, "DBPassword", ""), SCRIPT_GET(TAny, "SmtpPassword", ""),
            {"EmptyText", [] { return ""; }, [](QString) {}},
            SCRIPT_GET(TAny, "CustomerNoteIntegration", ChequeIntegration<&TG_VClass::Ent_Ms>()),
            SCRIPT_GET(TAny, "CustomerChequeIntegration", ChequeIntegration<&TG_VClass::Ent_Mc>()),
            SCRIPT_GET(TAny, "OwnNoteIntegration", ChequeIntegration<&TG_VClass::Ent_Bs>()),
            SCRIPT_GET(TAny, "OwnChequeIntegration", ChequeIntegration<&TG_VClass::Ent_Bc>())},
        nullptr, &SharedValues());
    return new TScriptLibrary(members);
}

// The entry point that leads to the other objects: GetBasisStackGlobalInterface returns the IGV
// object, and nothing in that one leads back here. Most members are worked out from session,
// process or folders rather than copied.
TScriptValue CreateCoreSession()
{
    // KorvanUrunTipi keeps the low seven bits of the product number: 130 gives 2, and 5 stays 5.
    // The whole number is in SharedValues. TekMakine is true for a login host that begins with a
    // slash, as a path does, and false for a machine name. Flags compared with 'E' are false for
    // anything else, a small 'e' included, while DovizliMuhasebeVar is true for any value but 0.
    // ApplicationMainFormId is 0 as long as there is no main form, so a script must not take it
    // for a window without looking.
    static const TScriptMembers members("ICoreSession",
        {SCRIPT_GET(TAny, "TerminalServer", false),
            SCRIPT_GET(TAny, "TekMakine", NeededSession().Login().host.starts_with('/')),
            SCRIPT_GET(TAny, "KorvanUrunTipi", State().KorvanUrunNumarasi & 0x7F),
            SCRIPT_GET(TAny, "ApplicationId", QString::number(QCoreApplication::applicationPid())),
            SCRIPT_GET(TAny, "ApplicationInstance", QCoreApplication::applicationPid()),
            SCRIPT_GET(
                TAny, "ApplicationMainFormId", Application().MainForm ? Application().MainForm->WindowHandle() : 0),
            SCRIPT_GET(TAny, "KorUserCountServiceId", ""), SCRIPT_GET(TAny, "NTLoginName", State().LoginName),
            SCRIPT_GET(TAny, "NTClientName", State().ComputerName), SCRIPT_GET(TAny, "PathForRoot", SuiteFolder()),
            SCRIPT_GET(TAny, "PathForProg", GetProgramDir()),
            SCRIPT_GET(TAny, "LogSystemActive", State().LogSystemActive == 'E'),
            SCRIPT_GET(TAny, "ProjeUygulamasiVar", State().ProjeUygulamasiVar == 'E'),
            SCRIPT_GET(TAny, "DovizliMuhasebeVar", State().DovizliMuhasebeVar != 0),
            SCRIPT_GET(TAny, "EPostaSistemiVar", State().EPostaSistemiVar == 'E'),
            SCRIPT_GET(TAny, "EnterTusDestegiVar", State().EnterSupport),
            SCRIPT_GET(TAny, "KorvanSeslendirmeVar", false),
            SCRIPT_GET(TAny, "EntegrasyonTarihi", NeededSession().WorkDate()),
            SCRIPT_GET(TAny, "GetBasisStackGlobalInterface", CreateBridgeGlobal()),
            {"OnayliSurum", [](int part) { return ApprovedVersionPart(part); }},
            {"EkModulVar", [](int) { return true; }}},
        nullptr, &SharedValues());
    return new TScriptLibrary(members);
}
