// What a planner asks for: a schedule over a horizon, of certain stocks or groups.
#pragma once
#include "module/mrp/engine/schedule/mps_engine.h"
#include <QStringList>

namespace mps {

struct TMPSSecimi {
    TMPSOptions Schedule;
    QStringList Kodlar;  // stocks or codes of groups; none: all of the forecast plan, and all that customers wait for

    QString Serialize() const;  // JSON; each reads what the other wrote
    static TMPSSecimi Deserialize(const QString& json);
};

// As the saved schedule was planned; nothing: none was saved.
std::optional<TMPSSecimi> SavedChoice();

// With everything as it is now: stocks, orders, forecasts, and what the saved schedule makes in each period. A stock
// that comes in variants has a line for each of them. Raises a warning when there is nothing to plan.
TMPSEngine OpenSchedule(const TMPSSecimi& choice);

// What the planner has typed over, and what he leaves to the schedule again, for the same schedule when it is planned
// anew.
struct TMPSGirilen {
    QString Kod, YapKod;
    TPeriodNo Donem;
    std::optional<double> Miktar;  // none: he took back what was saved as typed
};
std::vector<TMPSGirilen> TypedQuantities(TMPSEngine& schedule);
void TypeAgain(TMPSEngine& schedule, const std::vector<TMPSGirilen>& typed);

}  // namespace mps
