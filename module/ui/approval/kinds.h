// The states and deeds of an approval, and the letters that the tables hold for them.
#pragma once
#include <QChar>

enum TWFDurum : uint8_t {
    wfDBeklemede,  // waits
    wfDOnaylanmis,
    wfDRed,
    wfDDelayed,  // overdue, and passed on
    wfDSilindi,  // the record was deleted
    wfDNone,
    wfDImzaliOnay,     // a signed approval
    wfPathTreeChanged  // sent back, because its path changed
};
constexpr char WFDurumLetter(TWFDurum state) { return "BORGSNIM"[state]; }

enum TWFDBOpType : uint8_t { wfOpInsert, wfOpUpdate, wfOpNone };
constexpr char WFDBOpTypeLetter(TWFDBOpType operation) { return "IUN"[operation]; }
constexpr TWFDBOpType WFDBOpTypeFromText(QChar letter)
{
    return letter == u'U' ? wfOpUpdate : letter == u'N' ? wfOpNone : wfOpInsert;
}

enum TWFProcessType : uint8_t { wfProInsert, wfProOnay, wfProRed, wfProNone, wfProDelayed, wfProBackAssignment };
enum TWFDelegationType : uint8_t { wfDelegateToNext, wfDelegateToFirst, wfDelegateToLast, wfDelegateToDefine };
enum TWFMailType : uint8_t {
    wfmailFirst,
    wfmailNext,
    wfmailEveryone,
    wfmailPreEveryone,
    wfmailLast,
    wfmailDefine,
    wfmailRecordOwner
};

constexpr int kManagerStep = 255;  // where overdue approvals may go
constexpr int kWorkflowModule = 38;
