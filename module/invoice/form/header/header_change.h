// Date, special codes and type stand on every line, too. When they change on a stored document, its lines follow.
#pragma once
class TGnlFatFrm;

// Takes the header page into the document, and asks first where lines are touched. As every change of a saved document,
// it reaches the tables when the totals are confirmed. False: nothing has changed, the user stays on the page.
bool CarryHeaderChanges(TGnlFatFrm& form);
