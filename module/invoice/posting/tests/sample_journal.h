// Journals of documents in memory, for tests: any document, settings and company.
#pragma once
#include "module/core/containers/record_tree.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "platform/base/check.h"
#include <functional>

using TDoc = std::function<void(TGnlFat&)>;
using TCompany = std::function<void(TG_VClass&)>;
// A case becomes a document, is posted into memory and is read back as text. The constructor of
// TJournal does all the work: it copies the demo session with the case's company and settings,
// fills the document, forms the totals and lets the ledger write into TKeeper. Text and AddsUp
// then only read the rows kept there, so nothing has to be called between building a TJournal and
// looking at it.
struct TCase {
    const char* what;
    std::vector<TGnlKalem> lines;
    const char* journal;  // "600 A 100": account, side (Borç, Alacak), amount
    TDoc set = {};
    PARAM prm = {};
    TCompany company = {};
    QHash<QString, QString> settings = {};
    TAltFat kind = afSFat;
};

inline TGnlKalem Goods(double quantity, double price, double vat, const std::function<void(TGnlKalem&)>& set = {})
{
    TGnlKalem line;
    line.STra_KOD = "STK-001";
    line.STra_GCMIK = quantity;
    line.STra_BF = line.Yed_Bf = price;
    line.STra_KDV = vat;
    line.STMUHDKOD = 1;
    if (set)
        set(line);
    return line;
}

struct TKeeper : TBaseARProvider {  // takes the lines as the ledger would
    std::vector<Enteg_rec> written;
    void ProcessOldRecord(const QString&) override {}
    // Empties AccList while taking it; a second call replaces the rows of the first, it does not
    // add to them.
    void ProcessNewRecord(const QString&) override { written = std::exchange(AccList, {}); }
    void ProcessLogRecord(const QString&, const QString&) override {}
};

// The sign turns the side round: -100 with a code ending in B is a debit, +100 with the same code
// a credit.
inline bool IsCredit(const Enteg_rec& line) { return (line.Tutar > 0) == line.MGecDK.endsWith('B'); }
inline QString Amount(double amount) { return QString::number(amount, 'f', 2).remove(".00"); }

struct TJournal {
    TBasisClass session;
    // Members are built in this order: the session must be in force, and the error list there,
    // before the document is made.
    SessionScope inForce{&session};
    THataForm errors;
    TGnlFat document;
    TKeeper ledger;
    bool posted = false;

    TJournal(const TBasisClass& demo, const TCase& c)
        : session(State(demo, c.settings.contains("projects")), Company(demo, c.company), SpecialParams(c.settings),
            demo.Login()),
          document(&errors, c.prm, c.kind, false, nullptr)
    {
        TUstBilgiler& ust = document.Ust;
        ust.KDV_Dahilmi = false;
        ust.Cari.Tip = c.kind == afAFat ? 'S' : 'A';
        ust.Cari.M_KOD = c.kind == afAFat ? "320-01-001" : "120-01-001";
        ust.Cari.Isim = "Demo Müşteri A.Ş.";
        ust.FatIrs_No = "000000000000001";
        ust.Entegre_Trh = ust.Tarih = DateOf(2026, 3, 5);
        // Runs after the default header, so a case can change any of it, and before the lines are
        // added.
        if (c.set)
            c.set(document);
        for (TGnlKalem line : c.lines)
            document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
        document.ToplamOlustur();
        // Withholding is worked out between two runs of the totals; without the second they would
        // not be formed again after it.
        if (document.Prm.FAT_ALTM2_TANIM == "TEVKİFAT") {
            document.Withholding.TevkifatOlustur(false);
            document.ToplamOlustur({.first = false});
        }
        if (document.Flagler.contains(fgIthalat))
            document.Totals.Ithalat_Dagit();
        TXQuery details;
        details.SQL.SetText("SELECT * FROM TBLSTMUHDETAY");
        details.DefaultDBValues.Add("Sube_Kodu=0");
        posted = document.Ledger.EntegreyeIsle(AltFatGC[c.kind], details, false, "key", false, false, ledger);
    }
    static TSessionState State(const TBasisClass& demo, bool projects)
    {
        TSessionState state = demo.State();
        state.ProjeUygulamasiVar = projects ? 'E' : 'H';
        state.OtomatikIslemTipi = 'E';
        return state;
    }
    static std::shared_ptr<const TG_VClass> Company(const TBasisClass& demo, const TCompany& change)
    {
        // A copy, so that a case's change does not reach the demo company shared by the other
        // cases.
        auto company = std::make_shared<TG_VClass>(demo.Company());
        if (change)
            change(*company);
        return company;
    }
    QString Text() const
    {
        QStringList lines;
        // 600-01-001 becomes "600", but 391-01-010 becomes "391-010": the ending is shown only
        // when it is not -001.
        for (const Enteg_rec& line : ledger.written)
            lines += line.Kod.left(3) + (line.Kod.endsWith("-001") ? QString() : line.Kod.right(4))
                + (IsCredit(line) ? " A " : " B ") + Amount(std::fabs(line.Tutar));
        return lines.join(", ");
    }
    bool AddsUp() const
    {
        // DovTut takes its sign from Tutar. No rows at all also add up, so look at posted or Text
        // as well.
        double local = 0, foreign = 0;
        for (const Enteg_rec& line : ledger.written) {
            local += line.Tutar;
            foreign += line.Tutar > 0 ? line.DovTut : -line.DovTut;
        }
        return std::fabs(local) < 1e-6 && std::fabs(foreign) < 1e-6;
    }
};
