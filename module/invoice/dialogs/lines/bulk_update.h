// One field of many lines is changed by one method. The work is done on copies of the lines, and knows no window.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/document/links/line_proposals.h"
#include "platform/ui/grid/grid_rows.h"

// Keeps an editable row for the lines of an invoice document and changes one chosen field in the
// rows that are ticked. A caller builds TBulkUpdate on the document, takes a TBulkField from
// Fields and a method from MethodsOf for its kind, ticks rows through Secim and calls Apply.
// Original and Differs compare a row with its former state by index, and Changed hands the outcome
// back, so the caller decides whether it reaches the document.
struct TBulkLine : TKalemData {
    bool Secim = false;
    QString StokKodu, StokAdi, YapKod, YapAcik;
    double DovizKur = 1;
    const TGnlKalem* line = nullptr;  // as it is in the document
};
// The form finds its columns by these member names, so a TBulkField whose member has no column
// here cannot be shown. Secim alone is marked editable; the other values change through
// TBulkUpdate.
GRID_FIELDS(TBulkLine, GRID_FIELD(Secim, .text = "Seç", .width = 44, .editable = true),
    GRID_FIELD(FSira, .text = "Sıra", .width = 48), GRID_FIELD(StokKodu, .text = "Stok Kodu", .width = 100),
    GRID_FIELD(StokAdi, .text = "Stok Adı", .width = 160), GRID_FIELD(YapKod, .text = "Yapkod", .width = 90),
    GRID_FIELD(YapAcik, .text = "Yap.Açık.", .width = 100),
    GRID_FIELD(FMiktar, .text = "Miktar", .width = 80, .nds = ndstMiktar),
    GRID_FIELD(FMiktar2, .text = "Miktar2", .width = 80, .nds = ndstMiktar),
    GRID_FIELD(FFiyat, .text = "Fiyat", .width = 90, .nds = ndstFiyat),
    GRID_FIELD(FDovTip, .text = "Dv.Tip", .width = 70),
    GRID_FIELD(FDovFiyat, .text = "Döv.Fiyat", .width = 90, .nds = ndstDovFiyat),
    GRID_FIELD(FMuhRefKodu, .text = "Muh.Ref.Kodu", .width = 110),
    GRID_FIELD(FDepoKodu, .text = "Depo Kodu", .width = 96), GRID_FIELD(FProjeKodu, .text = "Proje Kodu", .width = 100),
    GRID_FIELD(FVadeGunu, .text = "Vade Günü", .width = 96),
    GRID_FIELD(FVadeTarihi, .text = "Vade Tarihi", .width = 100),
    GRID_FIELD(FKosulKodu, .text = "Koşul Kodu", .width = 100), GRID_FIELD(FKDVOrani, .text = "KDV Oranı", .width = 96),
    GRID_FIELD(FTeslimCari, .text = "Teslim Cari", .width = 100),
    GRID_FIELD(FFiiliTarih, .text = "Fiili Tarih", .width = 100),
    GRID_FIELD(FYuklemeTarih, .text = "Yükleme Tarihi", .width = 120),
    GRID_FIELD(FSipTesTarih, .text = "Sip.Tes.Tarihi", .width = 120),
    GRID_FIELD(FGirisDepoKodu, .msg = 666, .width = 110),
    GRID_FIELD(FIsk[1], .msg = -7332, .width = 90, .nds = ndstTutar),
    GRID_FIELD(FIsk[2], .msg = -7333, .width = 90, .nds = ndstTutar),
    GRID_FIELD(FIsk[3], .msg = -7334, .width = 90, .nds = ndstTutar),
    GRID_FIELD(FIsk[4], .msg = -7335, .width = 90, .nds = ndstTutar),
    GRID_FIELD(FIsk[5], .msg = -7336, .width = 90, .nds = ndstTutar),
    GRID_FIELD(FIsk[6], .msg = -7337, .width = 90, .nds = ndstTutar),
    GRID_FIELD(FMuhasebeKodu, .msg = -7439, .width = 120))

enum class TBulkKind : uint8_t { Number, Code, Date, Days };
enum class TBulkMethod : uint8_t { RaisePercent, LowerPercent, Multiply, Add, Subtract, Set, Divide };
// The form fills its method list from this vector and later reads the choice back by index, so the
// order for a kind must be the same on each call.
std::vector<TBulkMethod> MethodsOf(TBulkKind kind);
QString NameOf(TBulkMethod method);

struct TBulkField {
    QString member;  // of TBulkLine, as its columns name it
    int message;
    TBulkKind kind;
    bool offered;
};

class TBulkUpdate {
public:
    explicit TBulkUpdate(TGnlFat& document, const QHash<int, double>& typedQuantities = {});  // by FSira
    // Const, because the form keeps pointers to the elements.
    const std::vector<TBulkField> Fields;
    // The index of a line here is the record number that the grid passes to Original and Differs.
    std::vector<std::unique_ptr<TBulkLine>> Lines;  // without the contents of parcels

    // To the ticked lines, all or none. Raises EKorvanWarning with the reason.
    void Apply(const QString& member, TBulkMethod method, const QString& value);
    void Revert();  // the ticked lines are as in the document

    QVariant Original(int index, const QString& member) const;
    bool Differs(int index, const QString& member) const;
    // Returned by value, so the result outlives the dialog that owns this object.
    std::vector<TKalemData> Changed() const;
private:
    struct TStep;
    TBulkLine CopyOf(const TGnlKalem& line);
    bool IsKnown(const TStep& step) const;
    bool Applies(const TStep& step, const TBulkLine& copy) const;
    bool Change(const TStep& step, TBulkLine& copy);
    bool Follow(const QString& member, TBulkLine& copy);
    double Rate(std::optional<int> kind, int currency, const TBulkLine& copy);
    double Rounded(long double value, TNDSType kind) const;

    // A reference, so the document must outlive this object.
    TGnlFat& document;
    std::vector<TBulkLine> originals;
    // Lines that agree in all four parts of the key share one rate. An absent kind is a key of its
    // own, distinct from kind 0.
    std::map<std::tuple<std::optional<int>, int, QString, QDateTime>, double> rates;
};
