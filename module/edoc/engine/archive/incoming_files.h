// E-archive invoices that came as files, and the cards of those who issued them.
#pragma once
#include <QStringList>

// Answers how many are new. A file that cannot be taken is told, and the others go on.
int ImportEArchiveFiles(const QStringList& files, QStringList& problems);

// A received invoice bears its sender's tax number until he is looked up, once: his card's code stands in its place
// then, or nothing where he has none.
void FindCardsOfIncomingSenders();
