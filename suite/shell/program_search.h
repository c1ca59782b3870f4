// Finds programs by their names and by what people call them, which stands in suite/program_words.txt.
#pragma once
#include "module/entry/exports.h"

struct TFoundProgram {
    const TProgramInfo* program = nullptr;
    QString calledSo;  // the name by which people call it, where that one was found
};

QString NumberOf(const TProgramInfo& program);  // "1/7"

class TProgramSearch {
public:
    explicit TProgramSearch(const std::vector<TProgramInfo>& programs);  // they outlive it
    // The best first; among equals what was opened last, then the name of which most was typed, then the menu's order.
    std::vector<TFoundProgram> Find(const QString& typed, const QStringList& recent) const;
private:
    struct TEntry {
        const TProgramInfo* program;
        QStringList names;  // in the menu, among people; its number has none
        QStringList keys;   // the same as they are searched
        QString everything;
    };
    // `before`: what stands before each word in a name that has them all, though not as they were typed
    std::vector<TFoundProgram> Search(const QStringList& words, const QStringList& recent, const QString& before) const;
    std::vector<TEntry> entries;
};
