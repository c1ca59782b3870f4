// What a completed slip gives out: paper, and messages to who gave the cheques. The completion form calls these after
// the commit; a failure is told and leaves the slip completed.
#pragma once
#include <QString>

bool BordroDizayniVarMi();                                               // the company has a design for slips
void BordroBasimDLL(int mdl, const QString& BordroNo);                   // by that design
void BordroDokumuAc(int mdl, const QString& BordroNo, bool Aciklamali);  // the pre-query of its report
void BordroBildirimleri(int mdl, const QString& BordroNo);  // e-mail and SMS, as far as the session has them
bool OnayBordrosuGoster(int OnayNo);  // as paper, to who approves it: no program opens it before; false: it is no slip
