#include "module/conditions/condition_script.h"
#include "module/core/messages/catalogue.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_record.h"
#include "platform/base/errors.h"

TScriptHostMaker CreateScriptHost = nullptr;

static std::runtime_error Unknown(const QString& property)
{
    return KosulException(("Bilinmeyen özellik: " + property).toStdString());
}
static int Checked(int index, int first, int last)
{
    if (index < first || index > last)
        throw KosulException(QString("İstenen Index değeri %1 %2 arasında olmalı").arg(first).arg(last).toStdString());
    return index;
}
static bool Same(const char* name, const QString& property)
{
    return property.compare(QLatin1String(name), Qt::CaseInsensitive) == 0;
}

namespace {
// One list of properties each serves reading and writing: the functor answers true when the name is its own.
struct Getter {
    const QString& property;
    int index;
    QVariant& value;
    bool operator()(const char* name, const bool& field) const
    {
        return Same(name, property) && (value = field ? -1 : 0, true);
    }
    bool operator()(const char* name, const QChar& field) const
    {
        return Same(name, property) && (value = field.isNull() ? QString() : QString(field), true);
    }
    template <int N> bool operator()(const char* name, const TText<N>& field) const
    {
        return Same(name, property) && (value = QString(field), true);
    }
    template <int N> bool operator()(const char* name, const Numbered<double, N>& field) const
    {
        return Same(name, property) && (value = field[Checked(index, 1, N)], true);
    }
    template <class T>
        requires std::is_enum_v<T> || std::integral<T>
    bool operator()(const char* name, const T& field) const
    {
        return Same(name, property) && (value = int(field), true);
    }
    bool operator()(const char* name, const auto& field) const { return Same(name, property) && (value = field, true); }
};
struct Setter {
    const QString& property;
    int index;
    const QVariant& value;
    bool operator()(const char* name, bool& field) const
    {
        return Same(name, property) && (field = value.toInt() != 0, true);
    }
    bool operator()(const char* name, double& field) const
    {
        return Same(name, property) && (field = value.toDouble(), true);
    }
    bool operator()(const char* name, QDateTime& field) const
    {
        return Same(name, property) && (field = value.toDateTime(), true);
    }
    bool operator()(const char* name, QChar& field) const
    {
        return Same(name, property) && (field = value.toString().isEmpty() ? QChar('T') : value.toString()[0], true);
    }
    bool operator()(const char* name, QString& field) const
    {
        return Same(name, property) && (field = value.toString(), true);
    }
    template <int N> bool operator()(const char* name, TText<N>& field) const
    {
        return Same(name, property) && (field = value.toString(), true);
    }
    template <int N> bool operator()(const char* name, Numbered<double, N>& field) const
    {
        return Same(name, property) && (field[Checked(index, 1, N)] = value.toDouble(), true);
    }
    template <class T>
        requires std::is_enum_v<T> || std::integral<T>
    bool operator()(const char* name, T& field) const
    {
        return Same(name, property) && (field = T(value.toInt()), true);
    }
};
}

template <class Map> static bool DetailProperties(const Map& map, auto& d)
{
    return map("Kod", d.Kod) || map("BasTarih", d.BasTarih) || map("BitTarih", d.BitTarih)
        || map("StokKodu", d.StokKodu) || map("RaporKodu", d.RaporKodu) || map("Vade", d.Vade)
        || map("TutarMi", d.Tutarmi) || map("IskOranlari", d.IskOranlari) || map("FiyatTarihi", d.FiyatTarihi)
        || map("ListeFiyat", d.ListeFiyat) || map("KalemDovTip", d.KalemDovTip)
        || map("KalemBrutFiyat", d.KalemBrutFiyat) || map("KalemMBrutFiyat", d.KalemMFBrutFiyat)
        || map("IlaveSekli", d.IlaveSekli) || map("IskToplamSekli", d.IskToplamSekli)
        || map("SabitVadeTar", d.SabitVadeTar) || map("CMHesapDahil", d.CMHesapDahil)
        || map("CiroIskDahil", d.CiroIskDahil) || map("PesinIskOran", d.PesinIskOran)
        || map("GecikmeKatSayisi", d.GecikmeKatSayisi) || map("VadeKodu", d.vadekodu)
        || map("VadeHangiIsk", d.VADEHANGIISK) || map("VadeIskontoTipi", d.VADEISKONTOTIPI) || map("OlcuBR", d.OlcuBr)
        || map("MalFIskIliski", d.MalFIskIliski) || map("MalFiskGrupMu", d.MalFiskGrupMu)
        || map("StokIliski", d.StokIliski);
}

QVariant TKDetayCOM::Get(const QString& property, int index)
{
    QVariant value;
    const Getter get{property, index, value};
    const TUstBilgiler& u = *FKosul.FatUst;
    if (DetailProperties(get, std::as_const(FData)) || get("FireHangiIsk", FData.FireHangiIsk)
        || get("FireIskontoTipi", FData.FireIskontoTipi) || get("BelgeCariKodu", u.Cari.Kod)
        || get("BelgeNumarasi", u.FatIrs_No) || get("BelgeTarihi", u.Tarih) || get("BelgeKod1", u.Kod1)
        || get("BelgeKod2", u.Kod2) || get("BelgeTipi", QChar(AltFatKod[u.FtIrSip]))
        || get("BelgeTeslimCariKodu", u.TesCari.Kod) || get("KalemStokKodu", FKalem.STra_KOD)
        || get("BelgeKosVadeGun", u.KosVadeGunu) || get("KalemYapKod", FKalem.Yapkod)
        || get("KalemMiktar", FKalem.STra_GCMIK))
        return value;
    throw Unknown(property);
}

void TKDetayCOM::Set(const QString& property, const QVariant& value, int index)
{
    if (FReadOnly)
        throw KosulException("Ek koşul detay bilgisine sahip nesnede bilgiler düzeltilemez");
    if (!DetailProperties(Setter{property, index, value}, FData))
        throw Unknown(property);
}

std::unique_ptr<TConditionScriptObject> TKDetayCOM::Object(const QString& property, int)
{
    if (Same("MalFazlasi", property))
        return std::make_unique<TKMalFazlasiCOM>(FData.MalFazlasi);
    if (Same("DetayRangeIskonto", property))
        return std::make_unique<TKRangeIskontoCOM>(FData.DetayRangeIskonto);
    return Same("EkKosulDetayRangeIskonto", property)
        ? std::make_unique<TKRangeIskontoCOM>(FData.EkKosulDetayRangeIskonto)
        : nullptr;
}

template <class Map> static bool RangeProperties(const Map& map, auto& r)
{
    return map("VarMi", r.Varmi) || map("MiktarMiTutarMi", r.MiktarmiTutarmi) || map("Degerler", r.Degerler)
        || map("Iskler", r.Iskler) || map("HangiIsk", r.HangiIsk);
}
template <class Map> static bool FreeGoodsProperties(const Map& map, auto& m)
{
    return map("StokKod", m.StokKod) || map("Miktarlar", m.Miktarlar) || map("Fazlalar", m.Fazlalar);
}

QVariant TKRangeIskontoCOM::Get(const QString& property, int index)
{
    QVariant value;
    return RangeProperties(Getter{property, index, value}, std::as_const(FData)) ? value : throw Unknown(property);
}
void TKRangeIskontoCOM::Set(const QString& property, const QVariant& value, int index)
{
    if (!RangeProperties(Setter{property, index, value}, FData))
        throw Unknown(property);
}
QVariant TKMalFazlasiCOM::Get(const QString& property, int index)
{
    QVariant value;
    return FreeGoodsProperties(Getter{property, index, value}, std::as_const(FData)) ? value : throw Unknown(property);
}
void TKMalFazlasiCOM::Set(const QString& property, const QVariant& value, int index)
{
    if (!FreeGoodsProperties(Setter{property, index, value}, FData))
        throw Unknown(property);
}

QVariant TKDetaylarCOM::Get(const QString& property, int)
{
    return Same("DetaySayisi", property) ? QVariant(int(FList.size())) : throw Unknown(property);
}
void TKDetaylarCOM::Set(const QString& property, const QVariant&, int) { throw Unknown(property); }
std::unique_ptr<TConditionScriptObject> TKDetaylarCOM::Object(const QString& property, int index)
{
    if (Same("Detay", property))
        return std::make_unique<TKDetayCOM>(
            FKalem, true, FList[size_t(Checked(index, 0, int(FList.size()) - 1))], FKosul);
    return Same("SonucDetay", property) ? std::make_unique<TKDetayCOM>(FKalem, false, FResultDetay, FKosul) : nullptr;
}

void TKosul::RunScript(const TGnlKalem& Kalem, std::vector<TKosulDetay>& extra, TKosulDetay& Sonuc)
{
    if (KosulPolitikaVBCode.isEmpty())
        throw KosulException(Msg(2834, "The condition policy is on, but there is").toStdString());
    if (!CreateScriptHost)
        RaiseWarning(Msg(25000, "The conditions of this company are decided by a script"));
    const std::unique_ptr<TConditionScriptHost> host = CreateScriptHost();
    TKDetaylarCOM details(Kalem, extra, Sonuc, *this);
    TKDetayCOM result(Kalem, false, Sonuc, *this);
    TXQuery database;
    host->AllowUI = true;
    host->AddObject("KosulDetaylar", details);
    host->AddObject("SonucDetay", result);
    host->AddObject("KorDB", database);
    host->ExecuteStatement(KosulPolitikaVBCode);
}
