// Numbers of cheques and notes, and the average day on which several of them fall due.
#pragma once
#include <QString>

// 15 characters: the letter of the module's series with 14 digits after it, else digits alone. Modules: 7 notes
// received, 8 given, 9 cheques received, 10 given; any other has no series.
QString GetCekSenetSeri(const QString& number, int module);

class TOrtalamaVade {  // weighted by the amounts
public:
    // the average of all so far, to the nearest day; 0 without an amount
    int AddWeightedDueDay(int day, double amount);
private:
    double weighted = 0, amounts = 0;
};
