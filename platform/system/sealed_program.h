// Programs of ours that work on what strangers send: shut away, they see the system's libraries and their own, and no
// network, no home, no database and no other process. Whatever breaks one has gained nothing.
#pragma once
#include <QStringList>

// The command that starts a program of this folder so. Empty where the system has no bubblewrap, or forbids it.
QStringList SealedProgram(const QString& name, const QStringList& arguments = {});
