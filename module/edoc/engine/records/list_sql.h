// The statements of the lists of envelopes and e-documents. XMLVERI is NULL in them: GetDocumentContent reads the text
// of the row that is opened.
#pragma once
#include <QDateTime>
#include <QString>

struct TEFatKisit {
    TEFatKisit();            // with "all" in the three choices
    QString TarihKisitTipi;  // "1": by the day of recording, else by the document's
    QString ftirsip;         // "1": sent documents; else received ones of that kind
    QDateTime DbFatBasTar, DbFatBitTar;
    QString OnayDurumu, Senaryo, BasimDurumu;  // state, profile and printed mark: a code, or the text for "all"
    QString GibNo;                             // a part of the official number
    bool Irsaliye = false, subelerDahil = false;
    QString EfatWhereStr;  // a further condition, written by the program
    QString BelgeNoBas, BelgeNoBit, CariKodBas, CariKodBit, VergiNoBas, VergiNoBit;
    bool Sorgula = false;  // sent envelopes that are not finished, system envelopes too
    int Durum = 0;         // of the envelopes; 0: any
};

QString BuildEnvelopeListSql(const TEFatKisit& filter);             // received envelopes
QString BuildEnvelopeListSqlWithProfile(const TEFatKisit& filter);  // sent ones
QString BuildEnvelopeListByDateSql(const QDateTime& from, const QDateTime& to);
QString BuildUnansweredEnvelopeListSql();  // received ones without a system response
QString BuildEDocumentListSql(const TEFatKisit& filter);
QString BuildEWaybillListSql(const TEFatKisit& filter);
QString BuildUserRestrictionSql(
    bool allBranches = false);  // conditions on EFATURA and TBLEFATMAS, each after an AND; mostly empty
