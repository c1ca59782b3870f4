// Conditions as the company's script sees them: the rows of the further conditions to read, the result of the line to
// change.
#include "module/conditions/conditions.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_record.h"
#include "module/ui/scripting/core_script.h"
#include "module/ui/scripting/handles.h"
#include "module/ui/scripting/query_objects.h"

namespace {
struct KosulException : EKorvanWarning {
    explicit KosulException(const QString& text) : EKorvanWarning(text.toStdString()) {}
};

struct TScriptedLine {  // lives while the script runs
    const TGnlKalem& Kalem;
    const TUstBilgiler& Ust;
    std::vector<TKosulDetay>& Detaylar;
    TKosulDetay Sonuc;
};

template <class Data> class TPartOfLine : public TScriptObject {
public:
    TPartOfLine(std::weak_ptr<TScriptedLine> of, Data& shown) : line(std::move(of)), data(shown) {}
    Data& FData() const
    {
        if (line.expired())
            RaiseGone();
        return data;
    }
protected:
    const TScriptedLine& Line() const { return FData(), *line.lock(); }
    const std::weak_ptr<TScriptedLine> line;
private:
    Data& data;
};

int IndexWithin(int first, int last, int index)
{
    if (index < first || index > last)
        throw KosulException(QString("İstenen Index değeri %1 %2 arasında olmalı").arg(first).arg(last));
    return index;
}
template <int N> double& Nth(Numbered<double, N>& values, int index) { return values[IndexWithin(1, N, index)]; }

#define NUMBERED(Class, name, read, written) \
    { \
        name, [](Class& o, int i) { return Nth(read, i); }, \
            [](Class& o, int i, double value) { Nth(written, i) = value; } \
    }

class TKRangeIskontoCOM : public TPartOfLine<TRangeIskonto> {
public:
    using TPartOfLine::TPartOfLine;
    const TScriptMembers& Members() const override
    {
        using T = TKRangeIskontoCOM;
        static const TScriptMembers members("IKRangeIskonto",
            {SCRIPT_FIELD(T, "VarMi", o.FData().Varmi), SCRIPT_FIELD(T, "HangiIsk", o.FData().HangiIsk),
                {"MiktarMiTutarMi", [](T& o) { return o.FData().MiktarmiTutarmi; },
                    [](T& o, QString kind) { o.FData().MiktarmiTutarmi = kind.isEmpty() ? QChar('T') : kind[0]; }},
                NUMBERED(T, "Degerler", o.FData().Degerler, o.FData().Degerler),
                NUMBERED(T, "Iskler", o.FData().Iskler, o.FData().Iskler)});
        return members;
    }
};

class TKMalFazlasiCOM : public TPartOfLine<TMalFazlasi> {
public:
    using TPartOfLine::TPartOfLine;
    const TScriptMembers& Members() const override
    {
        using T = TKMalFazlasiCOM;
        static const TScriptMembers members("IKMalFazlasi",
            {SCRIPT_FIELD(T, "StokKod", o.FData().StokKod),
                NUMBERED(T, "Miktarlar", o.FData().Miktarlar, o.FData().Miktarlar),
                NUMBERED(T, "Fazlalar", o.FData().Fazlalar, o.FData().Fazlalar)});
        return members;
    }
};

#define DETAIL(name, field) \
    { \
        name, [](TKDetayCOM& o) { return o.FData().field; }, \
            [](TKDetayCOM& o, decltype(TKosulDetay::field) value) { o.Written().field = value; } \
    }

class TKDetayCOM : public TPartOfLine<TKosulDetay> {
public:
    using TPartOfLine::TPartOfLine;
    const TScriptMembers& Members() const override
    {
        using T = TKDetayCOM;
        static const TScriptMembers members("IKDetay",
            {DETAIL("Kod", Kod), DETAIL("BasTarih", BasTarih), DETAIL("BitTarih", BitTarih),
                DETAIL("StokKodu", StokKodu), DETAIL("RaporKodu", RaporKodu), DETAIL("Vade", Vade),
                DETAIL("TutarMi", Tutarmi), DETAIL("FiyatTarihi", FiyatTarihi), DETAIL("ListeFiyat", ListeFiyat),
                DETAIL("KalemDovTip", KalemDovTip), DETAIL("KalemBrutFiyat", KalemBrutFiyat),
                DETAIL("KalemMBrutFiyat", KalemMFBrutFiyat), DETAIL("IlaveSekli", IlaveSekli),
                DETAIL("IskToplamSekli", IskToplamSekli), DETAIL("SabitVadeTar", SabitVadeTar),
                DETAIL("CMHesapDahil", CMHesapDahil), DETAIL("CiroIskDahil", CiroIskDahil),
                DETAIL("PesinIskOran", PesinIskOran), DETAIL("GecikmeKatSayisi", GecikmeKatSayisi),
                DETAIL("VadeKodu", vadekodu), DETAIL("VadeHangiIsk", VADEHANGIISK),
                DETAIL("VadeIskontoTipi", VADEISKONTOTIPI), DETAIL("OlcuBR", OlcuBr),
                DETAIL("MalFIskIliski", MalFIskIliski), DETAIL("MalFiskGrupMu", MalFiskGrupMu),
                DETAIL("StokIliski", StokIliski),
                NUMBERED(T, "IskOranlari", o.FData().IskOranlari, o.Written().IskOranlari),
                SCRIPT_GET(T, "MalFazlasi", new TKMalFazlasiCOM(o.line, o.FData().MalFazlasi)),
                SCRIPT_GET(T, "DetayRangeIskonto", new TKRangeIskontoCOM(o.line, o.FData().DetayRangeIskonto)),
                SCRIPT_GET(
                    T, "EkKosulDetayRangeIskonto", new TKRangeIskontoCOM(o.line, o.FData().EkKosulDetayRangeIskonto)),
                SCRIPT_GET(T, "FireHangiIsk", o.FData().FireHangiIsk),
                SCRIPT_GET(T, "FireIskontoTipi", o.FData().FireIskontoTipi),
                SCRIPT_GET(T, "BelgeCariKodu", o.Line().Ust.Cari.Kod),
                SCRIPT_GET(T, "BelgeNumarasi", o.Line().Ust.FatIrs_No),
                SCRIPT_GET(T, "BelgeTarihi", o.Line().Ust.Tarih), SCRIPT_GET(T, "BelgeKod1", o.Line().Ust.Kod1),
                SCRIPT_GET(T, "BelgeKod2", o.Line().Ust.Kod2),
                SCRIPT_GET(T, "BelgeTipi", QChar(AltFatKod[o.Line().Ust.FtIrSip])),
                SCRIPT_GET(T, "BelgeTeslimCariKodu", o.Line().Ust.TesCari.Kod),
                SCRIPT_GET(T, "BelgeKosVadeGun", o.Line().Ust.KosVadeGunu),
                SCRIPT_GET(T, "KalemStokKodu", o.Line().Kalem.STra_KOD),
                SCRIPT_GET(T, "KalemYapKod", o.Line().Kalem.Yapkod),
                SCRIPT_GET(T, "KalemMiktar", o.Line().Kalem.STra_GCMIK)});
        return members;
    }
private:
    TKosulDetay& Written() const
    {
        if (&FData() != &Line().Sonuc)
            throw KosulException("Ek koşul detay bilgisine sahip nesnede bilgiler düzeltilemez");
        return FData();
    }
};
#undef DETAIL
#undef NUMBERED

class TKDetaylarCOM : public TPartOfLine<TScriptedLine> {
public:
    using TPartOfLine::TPartOfLine;
    const TScriptMembers& Members() const override
    {
        using T = TKDetaylarCOM;
        static const TScriptMembers members("IKDetaylar",
            {SCRIPT_GET(T, "DetaySayisi", o.FData().Detaylar.size()),
                SCRIPT_GET(T, "SonucDetay", new TKDetayCOM(o.line, o.FData().Sonuc)),
                {"Detay", [](T& o, int i) {
                     std::vector<TKosulDetay>& rows = o.FData().Detaylar;
                     return new TKDetayCOM(o.line, rows[size_t(IndexWithin(0, int(rows.size()) - 1, i))]);
                 }}});
        return members;
    }
};
}

// The script works on a copy: one that fails has changed nothing.
void TKosul::RunScript(const TGnlKalem& Kalem, std::vector<TKosulDetay>& extra, TKosulDetay& Sonuc)
{
    if (KosulPolitikaVBCode.isEmpty())
        throw KosulException(Msg(2834, "The condition policy is on, but there is"));
    const auto line = std::make_shared<TScriptedLine>(Kalem, *FatUst, extra, Sonuc);
    {
        KorvanCoreScript host;
        host.AddObject("KosulDetaylar", new TKDetaylarCOM(line, *line));
        host.AddObject("SonucDetay", new TKDetayCOM(line, line->Sonuc));
        host.AddObjectMaker("KorDB", [] { return new TKorIntXQuery; });
        host.ExecuteStatement(KosulPolitikaVBCode);
    }
    Sonuc = line->Sonuc;
}
