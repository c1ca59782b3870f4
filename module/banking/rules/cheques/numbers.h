// Numbers of cheques, notes and their slips: a letter and 14 digits. Each kind and branch has a row of the next ones.
// EKorvanWarning: the row is missing or incomplete.
#pragma once
#include <QString>

struct TCekSenetNumaralari {
    QString sira_no, alb_no, verb_no;  // of the next cheque or note, of the next slip received and given
};
TCekSenetNumaralari CekSenetNumaralari(int mdl);  // to show them; they stay free

// Take the next one. The row stays locked until the caller's transaction ends, so that nobody else gets the same.
QString SiradakiCekNo(int mdl);
QString SiradakiBordroNo(int mdl);  // of a slip received

QString CekSenetSerisi(int mdl);
