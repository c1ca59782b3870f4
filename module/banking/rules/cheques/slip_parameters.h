// All that the completion of a received slip must know: how the company posts slips of its kind, and what the user
// chose. Nobody is asked once it begins.
#pragma once
#include "module/banking/rules/cheques/slip_parts.h"
#include <QHash>

struct TBordroParametreleri {
    int mdl = 9;  // 7 notes received, 9 cheques received
    QString belgeno{};

    // As the parameters of the kind say
    QChar carid = 'H';         // E: a movement for each cheque on the customer's account, else one for the slip
    QChar muhd = 'H';          // E: ledger lines for each cheque
    QChar sade_TL = 'E';       // E: the ledger gets no foreign amounts
    QChar kayitTar = 'H';      // E: movements have the day on which the cheques were entered, else AdatTarihi
    bool FCekSeriYaz = false;  // descriptions name the serial number

    // Typed
    QDateTime AdatTarihi{};     // from here the days to the average due date count
    QDateTime EntegreTarihi{};  // posting date in the ledger
    QString RaporKodu{}, RapKod{};
    QHash<QString, QString> HarAcikList{};  // descriptions of movements, by SC_NO
    int BagNo = 0;                          // contract

    // Answered, for a slip that is posted (dialogs/cheques/completion_questions.h)
    int dovtip = 0;  // currency and rate for cheques in lira
    double DovKur = 0;
    bool ParcalamaOK = false;  // it is shared out as ParcalamaList says
    TParcalamaList ParcalamaList{};
    bool ParBasim = false;  // and that is printed
    QString FRetPath{};     // path of its approval

    bool DovizVar() const { return dovtip > 0 && DovKur > 0; }
};

// What stands in the movements of the last completion alone.
struct TIslenmisBordro {
    QHash<QString, QString> HarAcikList{};  // descriptions that the user typed, by SC_NO
    int BagNo = 0;                          // contract
    QString RaporKodu{}, RapKod{};          // of one movement for the slip
    int dovtip = 0;                         // currency and rate of cheques in lira
    double DovKur = 0;
};
TIslenmisBordro IslenmisBordro(int mdl, const QString& BordroNo);

// As the parameters of the kind and the slip's rows say. The rest is proposed: what was typed at the last completion.
TBordroParametreleri BordroVarsayilanlari(int mdl, const QString& BordroNo);
